// The row of stars and the goal panel of the level start, win and lose popups.
#include "economy/event_floors.h"
#include "economy/parallel_events.h"
#include "economy/timed_items.h"
#include "popups/above.h"
#include "popups/catalogue/catalogue.h"
#include "popups/panels/pieces.h"
#include "state/shared_game_data.h"

using namespace stage;
using namespace catalogue;

namespace {

// Draws the stars and the goal board of the level popups. addStars fills the slots of one table
// with grey stars and lays yellow ones over those whose threshold the score reaches, letting them
// drop in if asked. addObjectivePanel chooses a board by mode, then fills a single content node
// with goal icons, a lost life, the score or what was collected in an event. Both read the shared
// singletons when called, so later changes don't show.
struct StarSlot {
  Vec2 offset;
  float rotation;
  const char* sound;
};
// The index ties a slot to its threshold in starScores and to its turn in the drop.
constexpr StarSlot starSlots[] = {{{-62, 5}, -28, "starPop1"}, {{0, 20}, 0, "starPop2"}, {{62, 5}, 28, "starPop3"}};

void dropIn(Node* star, float height, float wait, const char* sound) {
  // The star must already stand in its slot, as this position is the target of the fall.
  const Vec2 slot = star->position;
  star->position.y = height;
  star->opacity = 0;
  // Unseen until the wait is over, then shown almost at once. It lands, is squashed to 0.8 by 0.6
  // and returns to 0.7, the scale that addStar gave it.
  star->run(after(
      wait, fadeIn(0.01f), moveTo(slot, 0.4f), [sound] { playSound(sound); }, scaleTo({0.8f, 0.6f}, 0.1f),
      scaleTo(0.7f, 0.1f)));
}

// Drawn twice as large and halved, so that it stays sharp.
Label* addSharpText(Node* parent, Vec2 at, std::string words, TextStyle style) {
  auto* label = HelperAdd::addTextTitles(parent, at, std::move(words), style);
  label->scale = 0.5f;
  return label;
}

void showLostLife(Node* content) {
  const bool costsLife = !ShopManager::getSingleton()->isLivesUnlimited();
  auto* heart = addSprite(content, costsLife ? "bigHeart.png" : "heartlimitless.png",
                          content->size.at(0.5f, 0.25f) + Vec2{0, 20});
  if (costsLife) addSharpText(heart, heart->size.at(0.45f, 0.55f), "-1", {.size = 32, .outline = 1});
}

void showScore(Node* content) {
  // Both labels share this point: the caption stands on it with anchor 0, the number hangs below
  // it with anchor 1.
  const Vec2 at = content->size.at(0.5f, 0.4f);
  addSharpText(content, at, localisedText(text::resultScore),
               {.size = 32, .colour = colour::cocoa, .anchor = {0.5f, 0}});
  addSharpText(content, at, std::to_string(SharedGameData::getSingleton()->currentScore),
               {.size = 46, .colour = colour::cocoa, .anchor = {0.5f, 1}});
}

void showCollected(Node* content) {
  auto* events = ParallelManager::getSingleton();
  const char* frame = event_floors::collectableFrame(events->getParallelCurrentLevel());
  addSprite(content, frame, content->size.at(0.5f, 0.25f) + Vec2{0, 26},
            {.scale = events->getParallelEventNum() == EVENT_MOON ? 0.8f : 1});
  addSharpText(content, content->size.at(0.5f, 0.4f) - Vec2{0, 6}, std::to_string(above::eventCollected()),
               {.size = 36, .colour = colour::cocoa, .anchor = {0.5f, 1}});
}

}  // namespace

void PopUpManager::addStars(Vec2 position, bool animate, Node* parent) {
  auto* game = SharedGameData::getSingleton();
  // Before a level the stars show the best score so far, in other popups the score just played.
  const float score = topId() == LEVEL_START ? game->getBestScore(game->getCurrentLevel()) : game->currentScore.get();
  auto addStar = [&](const char* picture, const StarSlot& slot) {
    return addSprite(parent, picture, position + slot.offset, {.z = 2, .scale = 0.7f, .rotation = slot.rotation});
  };

  for (const StarSlot& slot : starSlots) addStar("grey_star.png", slot);
  for (int i = 0; i < 3; ++i) {
    // Reaching the threshold exactly is enough: 1000 points earn a star set at 1000.
    if (game->starScores[i] > score) continue;
    Node* star = addStar("yellow_strar.png", starSlots[i]);
    // Waits of 0.3, 0.6 and 0.9 with falls of 0.4 make the drops overlap slightly.
    if (animate) dropIn(star, position.y + 20 + 0.75f * view::size().h, 0.3f * (i + 1), starSlots[i].sound);
  }
}

void PopUpManager::addObjectivePanel(Vec2 position, Node* parent, int mode) {
  switch (mode) {
    case PANEL_WON:
      panel::addGoalBoard(parent, position, text::youWin, 22);
      break;
    case PANEL_LOST:
      panel::addGoalBoard(parent, position, text::tryAgain, 20);
      break;
    // A mode that is none of the three also gets this board, but its content node stays empty.
    default:
      panel::addGoalBoard(parent, position, text::goal, 25);
  }

  auto* content = parent->add(make<Node>(), 10);
  content->size = {320, 87};
  content->anchor = {0.5f, 0.5f};
  content->position = position + Vec2{0, 12};
  if (mode == PANEL_GOAL) {
    content->add(HelperAdd::addIconsObjective())->position = {0, -3};
  } else if (mode == PANEL_LOST) {
    showLostLife(content);
  } else if (mode == PANEL_WON) {
    const bool collecting = ParallelManager::getSingleton()->getIsParallel() && event_floors::exist();
    (collecting ? showCollected : showScore)(content);
  }
}
