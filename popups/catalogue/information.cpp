// The consent at the first start, the achievements, the question about notifications, and news from afar.
#include "app/loading.h"
#include "core/words.h"
#include "platform/sync_interface.h"
#include "popups/catalogue/catalogue.h"
#include "popups/panels/lists.h"
#include "state/configurations.h"
#include "state/keys.h"
#include "state/shared_game_data.h"

using namespace stage;
using namespace panel;

namespace catalogue {
namespace {

// A new player goes straight into the first level.
void enterGame(Popup& popup) {
  constexpr int releasingAssets = 1;
  popup.frame->suspend();
  // A key that was never stored reads as false here, so the board opens only when isFirstRun2 is
  // stored as true; otherwise the map comes.
  SharedGameData::getSingleton()->replaceScene(OLayer::current<LoadingScene>(), releasingAssets,
                                               store::get(key::isFirstRun2, false) ? SCENE_BOARD : SCENE_MAP);
}

// Works in two passes, because the scroll view needs the whole height before a row can be placed.
// Each cell carries its own height in its tag. Rows with tags 30 and 50 give 30 + 20 + 50 + 20 =
// 120; the first then stands at y 105 and the second at 105 - 50 = 55.
void addNewsRows(Node* frame, const std::string& message, float left) {
  constexpr float gap = 20;
  std::vector<Label*> rows;
  float height = 0;
  for (const std::string& paragraph : splitWords(message, "$")) {
    // A paragraph for which no cell comes back adds neither a row nor height, so it leaves no hole
    // in the list.
    if (Label* row = popups().addNewsCell(frame, paragraph, {})) height += rows.emplace_back(row)->tag + gap;
  }
  const Size view{frame->size.w - 60, 0.68f * frame->size.h};
  Node* list = addScrollView(frame, view, {view.w, height}, {25, 0.17f * frame->size.h}, 20);
  list->scale = 1.05f;
  float y = height - 15;
  for (Label* row : rows) {
    list->add(row, 10)->position = {view.w / 2 + left, y};
    y -= row->tag + gap;
  }
}

}  // namespace

void termsConsent(Popup& popup) {
  // Stored while the popup is being built, not at a press, so the key tells that the terms were
  // shown and says nothing of the answer.
  store::set(key::IsGDPRShown, true);
  store::flush();
  // Without the close button the two buttons below lead on, and both end in enterGame.
  popup.closeItem->visible = false;
  addTitle(popup.frame, popup.fromTop(40), text::importantMessage, 20, {200, 60});
  addBody(popup.frame, popup.fromTop(140), text::mustAcceptTerms, 18, {220, 160})->setZ(15);
  const ButtonStyle style{.scale = 0.8f, .tag = 1};
  HelperAdd::addButton(popup.frame, popup.fromTop(280, -60), localisedText(text::acceptTerms), style,
                       [&popup] { enterGame(popup); });
  HelperAdd::addButton(popup.frame, popup.fromTop(280, 60), localisedText(text::readMore), style, [&popup] {
    SyncInterface::getSingleton()->openURLLink(PRIVACY_PAGE);
    enterGame(popup);
  });
}

void achievements(Popup& popup) {
  SharedGameData::getSingleton()->checkPlayDate();
  // The height must be settled before anything is placed, since fromTop counts from the upper edge
  // of the frame.
  makeTall(popup, 0.86f);
  addStarPattern(popup.frame);
  Node* plate = addTitlePlate(popup.frame, popup.fromTop(70), text::achievementsTitle);
  HelperAdd::addSpineVippa(plate, {plate->size.w / 2, plate->size.h - 26});
  popups().addAchievements(popup.frame, popup.fromTop(10));
}

void enableNotifications(Popup& popup) {
  addTitle(popup.frame, popup.fromTop(41), text::enableNotifications, 18, {200, 0});
  addBody(popup.frame, popup.fromTop(78), text::dontMissAThing, 12, {220, 0})->colour = colour::darkBrown;
  auto addBenefit = [&](TextId words, float down, const char* picture, float scale) {
    popups().addNotPopUpCell(popup.frame, popup.fromTop(down), localisedText(words), {0.5f, 1}, scale, picture);
  };
  addBenefit(text::benefitDailyGift, 98, "mystery.png", 1);
  addBenefit(text::benefitSales, 151, "gemIc.png", 0.45f);
  addBenefit(text::benefitFullLives, 207, "bigHeart.png", 0.85f);

  // Builds a handler for one way out of the popup. The choice is copied into it, because the
  // handler runs after this call has ended.
  auto answer = [](NotificationChoice choice) {
    return [choice](Item* item) { popups().enableNotifications(item, choice); };
  };
  HelperAdd::addButton(popup.frame, popup.fromTop(288, 60), localisedText(text::enable), {.scale = 0.8f, .tag = 1},
                       answer(NOTIFICATIONS_ENABLE));
  HelperAdd::addButton(popup.frame, popup.fromTop(288, -60), localisedText(text::notNow),
                       {.frame = "grey_button.png", .scale = 0.8f, .tag = 1, .outlineColour = {60, 60, 60}},
                       answer(NOTIFICATIONS_NOT_NOW));
  popup.onClose(answer(NOTIFICATIONS_CLOSE));
}

void newsFeeds(Popup& popup) {
  auto* settings = Configurations::getSingleton();
  makeTall(popup);
  Node* frame = popup.frame;
  frame->name = "requestLives";
  // With a frame 400 high the lower line stands at 61.2 and the upper one at 348 - 1.2 = 346.8;
  // the news scrolls between them.
  const float h = frame->size.h, lowerLine = 0.15f * h + 1.2f;
  Node* upperLine = addSprite(frame, "grammoua.png", popup.fromBottom(0.87f * h - 1.2f), {.z = 21, .name = "line1"});
  addSprite(frame, "grammoua.png", popup.fromBottom(lowerLine),
            {.z = 21, .tag = lowerLineTag, .name = "line2", .flipY = true});
  // The shift of the rows follows from the width of the line: 250 wide gives 4 - 100 = -96 from
  // the middle of the view.
  addNewsRows(frame, settings->getValueFromJSON(CONF_MESSAGE_TEXT), 4 - 0.4f * upperLine->size.w);
  addTitle(frame, popup.fromBottom(0.92f * h), settings->getValueFromJSON(CONF_MESSAGE_TITLE), 24, {220, 0});
  HelperAdd::addButton(frame, popup.fromBottom(0.56f * lowerLine), localisedText(text::gemsOk),
                       {.frame = "blue_button.png", .tag = 1}, runs(&PopUpManager::closeCallback));
  addStarPattern(frame);
}

}  // namespace catalogue
