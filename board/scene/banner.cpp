// Before play begins, a banner shows the level's goals and sends them flying to their places in the HUD.
#include <algorithm>

#include "app/kit/kit.h"
#include "board/hud/hud.h"
#include "board/pieces/looks.h"
#include "board/scene/game_scene.h"
#include "board/tutorials/tutorial_manager.h"
#include "economy/inventory.h"
#include "economy/popup_id.h"
#include "engine/api.h"
#include "popups/popup_manager.h"
#include "stage/store.h"
#include "state/shared_game_data.h"

using namespace stage;

namespace {

// Builds the goal banner on a dimming layer and starts the level when it is gone. The whole show
// is queued at once as timed actions: goal number i, counted from 0, leaves at firstFlight + i *
// betweenFlights, so three goals leave at 2, 2.3 and 2.6 seconds. Each icon then flies to its twin
// in the HUD, which is uncovered on arrival. A tap in a short window before the first flight takes
// a shorter way. Both ways end in starExecution, so one has to cancel the other.
constexpr float firstFlight = 2, betweenFlights = 0.3f;

// The right half is the same picture mirrored and is a child of the left one, so moving the
// returned sprite moves both halves and the title.
Sprite* addRibbon(Node* dim) {
  const Vec2 middle = MultiResolutionData::CenterCenter();
  Sprite* left =
      addSprite(dim, "banner_back.png", middle, {.name = "backGmt", .anchor = {1, 0.5f}, .passOpacity = true});
  addSprite(left, "banner_back.png", left->size.at(1, 0.5f), {.anchor = {0, 0.5f}, .flipX = true});
  HelperAdd::addTextTitles(left, left->toLocal(middle + Vec2{0, 32}), localisedText(text::goal),
                           {.size = 14, .outline = 1, .outlineColour = colour::berry, .z = 10});
  return left;
}

Node* addGoals(Node* dim) {
  Node* goals = dim->add(HelperAdd::addIconsObjective({.countBox = true}), 10000, "objectives");
  goals->anchor = {0.5f, 0.5f};
  goals->position = MultiResolutionData::CenterCenter({0, 10});
  goals->passOpacity = true;
  return goals;
}

// The HUD has the goals in the rules engine's order, which need not be the level's. A score has no icon there.
void flyToHud(GameScene* board, Node* icon, int index) {
  const Node* twin = goalIcon(SharedGameData::getSingleton()->levelMeta->goals[index].code);
  // Without a twin the icon heads for the score banner, or for the goals board if there is none;
  // place is then -1.
  const Node* home = twin ? twin : board->targetScoreBanner ? board->targetScoreBanner : board->objectivesBoard;
  const int place = twin ? twin->tag - GOAL_ICON_TAG - 1 : -1;
  const Scale own = icon->scale;
  // This runs when the flight is due, so the target is where the HUD stands at that moment. It is
  // converted because moveTo works in the space of the icon's parent.
  icon->run(seq(
      sound("objOutSound"), moveTo(icon->parent()->toLocal(home->worldPosition()), 0.55f).easeInOut(2),
      [=] { board->fadeObjective(place); }, fadeOut(0.1f), removeSelf()));
  // Growing and shrinking take 0.25 + 0.3 = 0.55 seconds, as long as the flight, so the icon lands
  // at its own scale.
  icon->run(seq(scaleTo({own.x + 0.5f, own.y + 0.5f}, 0.25f).easeIn(2), scaleTo(own, 0.3f).easeOut(2)));
}

void sendGoalHome(GameScene* board, Node* goals, int index) {
  // The children are numbered from 1: goal 0 owns "iconObj1", "labelObj1" and "backLabelObj1".
  // Those that do not exist are skipped.
  const std::string number = std::to_string(index + 1);
  const float wait = firstFlight + betweenFlights * float(index);
  auto appear = [](Node* node) {
    node->opacity = 0;
    node->run(fadeIn(0.3f));
  };

  if (Node* icon = goals->child("iconObj" + number)) {
    appear(icon);
    icon->run(after(wait, [=] { flyToHud(board, icon, index); }));
  }
  for (const char* name : {"labelObj", "backLabelObj"}) {
    Node* count = goals->child(name + number);
    if (!count) continue;
    appear(count);
    count->run(after(wait, all(moveBy({0, -3}, 0.4f), after(0.2f, fadeOut(0.2f))), removeSelf()));
  }
}

void cutShort(GameScene* board, Node* dim) {
  if (!board->bannerSkipWindow || board->bannerSkipped) return;
  board->bannerSkipWindow = false;
  board->bannerSkipped = true;
  AudioManager::getSingleton()->stopAllSoundEffects();
  AudioManager::getSingleton()->stopMusic();

  for (Node* part : dim->children()) {
    part->stop();
    part->run(seq(fadeOut(0.1f), removeSelf()));
  }
  // Drops the timed ending queued by initObjectiveStart, which would otherwise call starExecution
  // a second time.
  dim->stop();
  dim->run(seq(
      fadeOut(0.1f), [board] { board->starExecution(); }, removeSelf()));
  // No icon has flown yet, so the HUD goals are handled here. The board is taken to hold three
  // children for each goal: 6 children give goals 0 and 1.
  for (int goal = 0; goal < int(board->objectivesBoard->children().size()) / 3; ++goal) board->fadeObjective(goal);
}

}  // namespace

void GameScene::initObjectiveStart() {
  bannerSkipped = bannerSkipWindow = false;
  Node* dim = hudLayer->add(make<ColourLayer>(Rgba{0, 0, 0, 100}), 10000, "backLGmt");
  dim->listen(
      {.began = [](Touch) { return true; }, .ended = [this, dim](Touch) { cutShort(this, dim); }, .swallow = true});

  Sprite* ribbon = addRibbon(dim);
  ribbon->run(after(0.3f, sound("objInSound")));
  // Taps count only between 1 and 2 seconds; the window closes as the first icon leaves, so
  // cutShort does not meet a flight under way.
  ribbon->run(after(1, [this] { bannerSkipWindow = true; }));
  ribbon->run(after(2, [this] { bannerSkipWindow = false; }));

  Node* goals = addGoals(dim);
  const int count = int(SharedGameData::getSingleton()->levelMeta->goals.size());
  for (int index = 0; index < count; ++index) sendGoalHome(this, goals, index);

  // The max keeps a level without goals at 2 seconds instead of 1.7.
  const float lastFlight = firstFlight + betweenFlights * float(std::max(count - 1, 0));
  const Vec2 drop{0, -MultiResolutionData::getWinSize().h};
  ribbon->run(seq(fadeIn(0.3f), delay(lastFlight), all(moveBy(drop, 0.55f).easeIn(2), after(0.2f, fadeOut(0.35f)))));
  // With three goals the dimming starts to lift at 2.6 + 0.55 = 3.15 seconds, when the last icon
  // has landed, and takes one second more.
  dim->run(after(lastFlight + 0.55f, fadeOut(1), removeSelf(), [this] { starExecution(); }));
}

void GameScene::starExecution() {
  apij2c("go");
  AudioManager::getSingleton()->playMusicLevel(SharedGameData::getSingleton()->getCurrentLevel(), false);
  store::Together noticeAndFreeBoosters;
  if (const int booster = TutorialManager::getSingleton()->takeUnlockedBooster()) {
    BoosterManager::getSingleton()->currentItemType = booster;
    PopUpManager::getSingleton()->ShowPopUp(POWERUP_UNLCOKED, parent());
  }
}

void GameScene::addPreGameBooster() {
  SharedGameData& game = *SharedGameData::getSingleton();
  BoosterManager& stock = *BoosterManager::getSingleton();
  std::string command = "addbooster";
  for (int item : {ITEM_STRIPE, ITEM_BOMB, ITEM_COLORBOMB}) {
    const bool chosen = stock.isBoosterSelected(item);
    // Each item adds its word before the skip below, since the position tells the engine which one
    // is meant: the bomb alone gives "addbooster 0 2 0".
    command += chosen ? " 2" : " 0";
    if (!chosen) continue;
    powerUpUseWrapper(item);
    stock.addRemoveItem(item, -1, "unknown");
    // Clearing the choice keeps a second call from using up the same booster again.
    stock.setIsBoosterSelected(item, false);
    game.setBoosterCounter(game.getBoosterCounter() + 1);
  }
  apij2c(command.c_str());
}
