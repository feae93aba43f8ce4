// The popups before and after a level.
#include "economy/inventory.h"
#include "economy/lives.h"
#include "platform/analytics.h"
#include "popups/above.h"
#include "popups/catalogue/catalogue.h"
#include "popups/panels/pieces.h"
#include "state/database.h"
#include "state/level_numbers.h"
#include "state/shared_game_data.h"

using namespace stage;
using namespace panel;

namespace catalogue {
namespace {

SharedGameData& game() { return *SharedGameData::getSingleton(); }
AnalyticsManagerV2& analytics() { return *AnalyticsManagerV2::getSingleton(); }

// The number follows the word at once, so a space between them must come from the text itself. It
// is the number that numberInWorld gives, not the plain level index.
std::string levelTitle(TextId word) {
  return localisedText(word) + std::to_string(numberInWorld(game().getCurrentLevel()));
}

// Called by both the start and the lose popup, so that a booster picked for one attempt is not
// still picked for the next.
void deselectBoosters() {
  for (int item : {ITEM_STRIPE, ITEM_BOMB, ITEM_COLORBOMB})
    BoosterManager::getSingleton()->setIsBoosterSelected(item, false);
}

Node* addHardBanner(Node* frame, Vec2 at) {
  auto* banner = addSprite(frame, "hardLevelBanner.png", at, {.z = 2});
  HelperAdd::addTextTitles(banner, banner->centre() + Vec2{0, 7}, levelTitle(text::level),
                           {.size = 17, .outline = 1, .outlineColour = {145, 0, 68}, .z = 1, .shrinkTo = {135, 0}});
  HelperAdd::addTextTitles(banner, banner->centre() - Vec2{0, 10}, localisedText(text::hardLevel),
                           {.size = 11, .shrinkTo = {135, 0}})
      ->setShadow({0, 0, 0, 100}, {1, -1});
  return banner;
}

void addStartBanner(Popup& popup) {
  const bool hard = game().checkIsHard(game().getCurrentLevel());
  const Vec2 at = popup.fromTop(50);
  // Both ways give back a node, so the mascot can sit on either banner at the same share of its
  // size.
  Node* banner = hard ? addHardBanner(popup.frame, at) : addTitlePlate(popup.frame, at, levelTitle(text::level));
  HelperAdd::addSpineVippa(banner, banner->size.at(0.5f, 0.42f));
}

// The chest that stands at the level's button, and opens with the level.
void addChestPreview(Node* frame) {
  struct Look {
    const char* picture;
    Rgb outline;
    float shift;
  };
  // Indexed by chestType; entry 0 also serves types outside 1 to 3. Type 2 gives the pink chest
  // with its caption at 54.4 - 4 = 50.4, type 9 the wooden one at 54.4.
  constexpr Look looks[] = {{"WoodenChestPop.png", colour::brown, 0},
                            {"WoodenChestPop.png", colour::brown, -3},
                            {"PinkChestPop.png", {111, 23, 128}, -4},
                            {"GoldChestPop.png", {148, 87, 14}, -7}};
  const auto button = above::chestOfLevel(game().getCurrentLevel());
  // Nothing is shown when the level has no such button, when the button has no chest, or when the
  // chest is open already.
  if (!button || !button->hasChest || button->open) return;
  const Look& look = looks[button->chestType >= 1 && button->chestType <= 3 ? button->chestType : 0];

  auto* chest = addSprite(frame, look.picture, {38.4f, 350}, {.z = 2});
  scatterSparkles(chest, 9, {40, 30});
  auto* caption = HelperAdd::addTextTitles(frame, {54.4f + look.shift, 350 - 0.4f * chest->size.h},
                                           localisedText(text::unlocksNext),
                                           {.size = 12, .outline = 2, .outlineColour = look.outline, .z = 2});
  caption->setLineHeight(caption->lineHeight() - 10);
  caption->rotation = -11;
}

// What the win and lose popups of an ordinary level begin with.
void addResultHeading(Popup& popup, TextId word) {
  Node* plate = addTitlePlate(popup.frame, popup.fromTop(50), levelTitle(word));
  HelperAdd::addSpineVippa(plate, plate->size.at(0.5f, 1) - Vec2{0, 25});
  // The leaderboard hangs on the popup's parent, not in the frame.
  popups().addLeaderBoard({}, popup.parent(), false);
  // levelStart writes another value into the same field, so the popup built last decides the
  // source.
  analytics().inviteSource = "GameScne_Leaderboard_Invite";
}

Item* addShareButton(Node* frame, Vec2 at, Phrase caption, const char* picture, float scale) {
  // Sharing goes to the same callback as the other buttons of the win popups; the tag WIN_SHARE is
  // what sets it apart.
  return HelperAdd::addButtonPermission(
      frame, at, caption, {.frame = picture, .scale = scale, .tag = WIN_SHARE, .needs = {.network = true}},
      runs(&PopUpManager::buttonWinPopUp));
}

void winOrdinary(Popup& popup) {
  Node* frame = popup.frame;
  const Press press = runs(&PopUpManager::buttonWinPopUp);
  popups().addStars(popup.fromBottom(255), true, frame);
  addResultHeading(popup, text::resultLevel);
  popups().addObjectivePanel(popup.fromBottom(160), frame, PANEL_WON);

  HelperAdd::addButton(frame, {80, 63}, "", {.frame = "rpl_btn.png", .scale = 1.2f, .tag = WIN_REPLAY}, press);
  Item* share = addShareButton(frame, {160, 63}, "", "fbs_btn.png", 1.2f);
  HelperAdd::addTextTitles(
      share, {share->size.w / 2, 5}, localisedText(text::share),
      {.size = 14, .outline = 2, .outlineColour = colour::blue, .z = 1, .shrinkTo = {share->size.w + 6, 0}});
  HelperAdd::addButton(frame, {240, 63}, "", {.frame = "fwd_btn.png", .scale = 1.2f, .tag = WIN_NEXT}, press);
}

void winBalloon(Popup& popup) {
  shapeForBalloons(popup, {320, 351});
  addBalloonTitle(popup, text::youWin);
  addBigPicture(popup.frame, "balloon_win_big_pic.png", {159, 204});
  addCaptionUnderPicture(popup, text::oneStepCloser, 0.3f);

  // Both buttons are first made without a place, because their widths are known only once the
  // captions are in them.
  Item* share = addShareButton(popup.frame, {}, text::share, "fb_new_blue.png", 1);
  Item* next = HelperAdd::addButton(popup.frame, {}, localisedText(text::next), {.scale = 0.9f, .tag = WIN_NEXT},
                                    runs(&PopUpManager::buttonWinPopUp));
  const float shareWidth = share->box().size.w, nextWidth = next->box().size.w;
  // Centres the pair with 10 points between them. Widths of 140 and 100 give a shift of 20: share
  // stands at 20 - 70 - 5 = -55 and reaches from -125 to 15, next stands at 20 + 50 + 5 = 75 and
  // reaches from 25 to 125. The int drops the fraction, as 20.5 becomes 20.
  const int shift = (shareWidth - nextWidth) / 2;
  share->position = popup.fromBottom(51, shift - shareWidth / 2 - 5);
  next->position = popup.fromBottom(51, shift + nextWidth / 2 + 5);
}

bool lostUnbeatenLevel() {
  // Tells a failure from a retry. On a balloon level a last win of 0 is taken as not yet won;
  // elsewhere the newest level is the unbeaten one.
  const int level = game().getCurrentLevel();
  if (game().isOnBalloonLevel()) return DatabaseHelper::getSingleton()->getLastWinForLevel(level) == 0;
  return game().isOnNewestLevel();
}

void reportRetry() {
  analytics().sendEvent("Level_Retry", {{"Level", std::to_string(game().getCurrentLevel())},
                                        {"Emt", std::to_string(game().engineStatus[STATUS_EMTMOVEADD])},
                                        {"Success", "0"},
                                        {"Progress", std::to_string(game().getProgressLevel())},
                                        {"Patch", game().getBuildPatchVersion()}});
}

void reportFailure() {
  using std::to_string;
  const int level = game().getCurrentLevel();
  const auto& status = game().engineStatus;
  // Ordinary levels use the fail counter, balloon levels the database. bookLoss raises the counter
  // only after this event, so on an ordinary level the loss at hand is not yet in the number.
  int played = game().getFailCounter();
  if (game().isOnBalloonLevel()) played = DatabaseHelper::getSingleton()->getPlaysForLevel(level);
  // Moves_Left is STATUS_MOVEMAX less STATUS_MOVECUR: 25 and 18 give 7.
  analytics().sendEvent("Level_Failed", {{"Level", to_string(level)},
                                         {"Gameplay", to_string(game().levelMeta->goalKind)},
                                         {"Objects_Left", to_string(above::getObjectsLeft())},
                                         {"Emt", to_string(status[STATUS_EMTMOVEADD])},
                                         {"Times_Played", to_string(played)},
                                         {"Grid", "0"},
                                         {"Grid_Init_Moves", to_string(status[STATUS_MOVEMAX])},
                                         {"Moves_Left", to_string(status[STATUS_MOVEMAX] - status[STATUS_MOVECUR])},
                                         {"Objects_pos", game().filterdumpObject(game().dumpObjectText)},
                                         {"Patch", game().getBuildPatchVersion()},
                                         {"Single_Patch", game().isSinglePatch(level)}});
}

void bookLoss() {
  // A loss on a level that does not count as unbeaten ends here: it is reported as a retry, and
  // this function neither counts nor saves it.
  if (!lostUnbeatenLevel()) return reportRetry();
  reportFailure();
  // A balloon level skips the counter, as its number of plays comes from the database.
  if (!game().isOnBalloonLevel()) game().countFail();
  game().savePersistantOnUserDefaults();
}

void loseOrdinary(Popup& popup) {
  addResultHeading(popup, text::level);
  popups().addStars(popup.fromBottom(270), false, popup.frame);
  popups().addObjectivePanel(popup.fromBottom(183), popup.frame, PANEL_LOST);
  popups().addBoostersPanel(popup.fromBottom(110), popup.frame);
  HelperAdd::addButton(popup.frame, popup.fromBottom(43), "",
                       {.frame = "rpl_btn.png", .scale = 1.1f, .tag = LOSE_REPLAY},
                       runs(&PopUpManager::buttonLosePopUp));
}

// The whole chest starts again, but first the balloons show how far the player had come.
void loseBalloon(Popup& popup) {
  shapeForBalloons(popup, {320, 429});
  addBalloonTitle(popup, text::youLose);
  popups().addBalloonsOnYouLose(popup.fromBottom(229), popup.frame);
  addBigPicture(popup.frame, "balloon_lose_big_pic.png", {159, 204});
  // bookLoss has run by now, so a failure is reported before the scores are reset.
  game().resetChestScoresForLevel(game().getCurrentLevel());
  addCaptionUnderPicture(popup, text::goalNotReached, 0.25f);
  HelperAdd::addButton(popup.frame, popup.fromBottom(49), localisedText(text::restart), {.tag = LOSE_REPLAY},
                       runs(&PopUpManager::buttonLosePopUp));
}

}  // namespace

void levelStart(Popup& popup) {
  Node* frame = popup.frame;
  if (game().isOnBalloonLevel()) {
    // The new size and place come before the rest, as the banner, the panels and the button are
    // counted from the frame's edges.
    popup.resize({320, 350});
    popup.centreFrame(-30);
    addBalloonBunch(popup, 30);
  } else {
    popups().addLeaderBoard({}, popup.parent(), false);
    popups().addStars(popup.fromBottom(270), false, frame);
  }
  deselectBoosters();
  addStartBanner(popup);
  popups().addObjectivePanel(popup.fromBottom(183), frame, PANEL_GOAL);
  popups().addBoostersPanel(popup.fromBottom(110), frame);
  analytics().inviteSource = "Map_Leadeboard_Invite";
  analytics().connectSource = "Map_Leadeboard_Connect";
  HelperAdd::addButton(frame, popup.fromBottom(40), localisedText(text::play), {.tag = 1},
                       runs(&PopUpManager::startGame));
  addChestPreview(frame);
  addStarPattern(frame);

  // Stands last, so that the popup for lives opens over a start popup that is already complete.
  if (!LivesCounter::getSingleton()->canPlay()) popups().ShowPopUpCallback(nullptr, GET_LIVES);
}

void win(Popup& popup) {
  (game().isOnBalloonLevel() ? winBalloon : winOrdinary)(popup);
  // Closing runs the same callback as the buttons of the win popups, with WIN_CLOSE in place of
  // their tags.
  popup.onClose(runs(&PopUpManager::buttonWinPopUp), WIN_CLOSE);
  addStarPattern(popup.frame);
}

void lose(Popup& popup) {
  deselectBoosters();
  // The loss is booked while the level's state is still there to report: the score is cleared just
  // below, and loseBalloon resets the scores of the chest.
  bookLoss();
  game().currentScore = 0;
  (game().isOnBalloonLevel() ? loseBalloon : loseOrdinary)(popup);
  popup.onClose(runs(&PopUpManager::buttonLosePopUp), LOSE_CLOSE);
  addStarPattern(popup.frame);
}

}  // namespace catalogue
