// The progress on the device and the one in the cloud belong to two accounts, and the player chooses between them.
#include "popups/catalogue/catalogue.h"
#include "popups/panels/pieces.h"
#include "state/shared_game_data.h"

using namespace stage;
using namespace panel;

namespace catalogue {
namespace {

// The anchor at the middle of the top edge keeps `top` fixed, so a longer translation grows
// downwards and not into what stands above. The line height is reduced by 4 before the text is
// scaled, so that the fit is worked out for the tightened lines.
void addHangingText(Node* frame, Vec2 top, TextId words, Size fit) {
  Label* label = addBody(frame, top, words, 12);
  label->anchor = {0.5f, 1};
  label->setLineHeight(label->lineHeight() - 4);
  HelperAdd::scaleTextToFit(label, fit.w, fit.h);
}

void addChoice(Popup& popup, float up, AccountButton tag, TextId caption, Phrase consequence) {
  Node* board = addNineSlice(popup.frame, "achievements/boards.png", {0.85f * popup.frame->size.w, 55},
                             popup.fromBottom(up), {.z = 10, .anchor = {0.5f, 0}});
  const auto [w, h] = board->size;
  // At scale 0.7 half the button takes 0.35 of its frame's width, so a centre 0.4 from the right
  // edge leaves 0.05 as a margin.
  HelperAdd::addButton(board, {w - 0.4f * frameSize("blue_button.png").w, h / 2}, localisedText(caption),
                       {.frame = "blue_button.png", .scale = 0.7f, .tag = tag}, runs(&PopUpManager::syncCallback));
  // The consequence hangs on the left edge and shrinks to 0.55 of the board's width, which keeps
  // long translations off the button.
  HelperAdd::addText(board, {5, h / 2 + 2}, consequence,
                     {.size = 8,
                      .colour = colour::cocoa,
                      .z = 10,
                      .anchor = {0, 0.5f},
                      .align = Align::left,
                      .shrinkTo = {0.55f * w, h - 10}});
}

void addAccountPicture(Node* row, const char* picture, float x, float scale) {
  addPhoto(addSprite(row, "whiteFrame.png", {x, 0}, {.scale = scale}), make<Sprite>(picture),
           {.heightShare = 0.8f, .offset = {}});
}

// The dots stand 10 apart around `x`, and the middle one is drawn smaller.
void addDots(Node* row, float x) {
  for (int step : {-10, 0, 10}) addSprite(row, "kiklaki.png", {x + step, 0}, {.scale = step == 0 ? 0.8f : 1});
}

// The account that has just logged in has no progress yet. One of the two choices must be taken.
void offerNewGame(Popup& popup, Node* row) {
  std::string keeping = localisedText(text::continueFromLevelHint);
  // The level has to be put into the translated text before the text goes to the board, as
  // addChoice only shows what it is given.
  SharedGameData::replaceString(keeping, "<level>", std::to_string(SharedGameData::getSingleton()->getProgressLevel()));
  addChoice(popup, 81.5f, ACCOUNT_CLOUD_PROGRESS, text::newGame, text::newGameHint);
  addChoice(popup, 21, ACCOUNT_DEVICE_PROGRESS, text::continueFromLevel, keeping);
  // multipleAccounts has already hung syncCallback on the close button, so hiding the button is
  // what takes that way out.
  popup.closeItem->visible = false;
  addAccountPicture(row, "me.png", -45, 1);
  addDots(row, 0);
  addSprite(row, "sync.png", {45, 0});
}

// Here the player may back out. ACCOUNT_CANCEL has the value of POPUP_CLOSE_ITEM_TAG, and the
// close button stays visible.
void offerOverwriting(Popup& popup, Node* row) {
  addChoice(popup, 81.5f, ACCOUNT_CANCEL, text::accountsCancel, text::accountsCancelHint);
  addChoice(popup, 21, ACCOUNT_CLOUD_PROGRESS, text::overwriteProgress, text::overwriteProgressHint);
  addAccountPicture(row, "me.png", -80, 0.8f);
  addDots(row, -42);
  addSprite(row, "sync.png", {});
  addDots(row, 42);
  addAccountPicture(row, "pandaProfile.png", 80, 0.8f);
}

}  // namespace

void multipleAccounts(Popup& popup) {
  const bool newAccount = popups().fbMultipleVariant;
  popup.resize(popup.frame->size, {0.4f, 0.4f});
  popup.onClose(runs(&PopUpManager::syncCallback));
  addTitle(popup.frame, popup.fromTop(44), text::multipleAccounts, 16, {190, 0});

  const Vec2 statement = popup.fromTop(72), question = popup.fromBottom(153);
  addHangingText(popup.frame, statement,
                 newAccount ? text::progressOfAnotherAccount : text::deviceProgressOfAnotherAccount, {220, 100});
  addHangingText(popup.frame, question, text::howToContinue, {220, 0});
  Node* row = popup.frame->add(make<Node>(), 1);
  // The statement is placed from the top and the question from the bottom, so the row follows the
  // frame's height: it lies 0.7 of the way down from the start of the one to the start of the
  // other.
  row->position = statement + 0.7f * (question - statement);
  if (newAccount) return offerNewGame(popup, row);
  offerOverwriting(popup, row);
}

}  // namespace catalogue
