// The goals on the HUD: their icons and counters, and all else that moves with them.
#include <algorithm>
#include <string_view>
#include <utility>

#include "app/kit/kit.h"
#include "board/hud/hud.h"
#include "board/pieces/piece.h"
#include "board/scene/game_scene.h"
#include "core/words.h"
#include "economy/parallel_events.h"
#include "popups/above.h"
#include "state/shared_game_data.h"

using namespace stage;

namespace {

// A new pulse or health change stops the one still running on the same node by these numbers.
constexpr int PULSE_ACTION = 542, HEALTH_ACTION = 1;
constexpr const char* flashName = "flash";

bool startsWithOneOf(std::string_view word, std::string_view letters) {
  return !word.empty() && letters.find(word[0]) != letters.npos;
}

// The icon bears the code as its name, and showGoal finds it by that.
Node* addGoalIcon(Node* objectives, const std::string& code, Vec2 at) {
  Sprite* icon = addSprite(objectives, "empty.png", at, {.z = 2, .name = code, .scale = 0.9f, .passOpacity = true});
  HelperAdd::addIconSprites(icon, code, SharedGameData::getSingleton()->goalPicture(code));
  // A code with 'c' in front ends at 0.8 - 0.12 = 0.68, and one whose scale addIconSprites leaves
  // alone at 0.9 - 0.12 = 0.78. The pulse comes to rest at the same figures, so change both
  // together.
  if (code[0] == 'c') icon->scale = 0.8f;
  icon->scale = {icon->scale.x - 0.12f, icon->scale.y - 0.12f};
  return icon;
}

// A count falls below zero when more is collected than was asked. It is cut to zero here, or the
// surplus of one goal would hide what another lacks: 3 and -2 make 3, not 1.
int stillMissing(const GameScene& board) {
  int sum = 0;
  for (auto& [code, count] : board.objectiveCounts) sum += std::max(count, 0);
  return sum;
}

// A flash takes the place of the last one, or a cascade would pile up dozens.
void flash(Node* node, float wait) {
  auto* sprite = dynamic_cast<Sprite*>(node);
  // An icon's earlier flash is one of its children, so pulse passes it in here too; its name keeps
  // it from getting a flash of its own.
  if (!sprite || !sprite->picture() || sprite->name == flashName) return;
  sprite->remove(flashName);
  auto* light = addSprite(sprite, sprite->picture(), sprite->centre(),
                          {.name = flashName, .opacity = 0, .flipX = sprite->flipX, .flipY = sprite->flipY});
  // Blended this way, the copy brightens the picture beneath instead of covering it.
  light->blend = Blend::screen;
  light->run(after(wait, fadeIn(0.1f), delay(0.2f), fadeOut(0.1f), removeSelf()));
}

void pulse(Node* icon, const std::string& code, float wait) {
  for (Node* part : icon->children()) flash(part, wait);
  flash(icon, wait);
  // The scale to end at. All steps go to absolute scales, so a pulse that cuts off another still
  // leaves the icon at its proper size.
  float rest = startsWithOneOf(code, "+/@%&_") ? 0.73f : code[0] == 'c' ? 0.68f : 0.78f;
  icon->stop(PULSE_ACTION);
  icon->run(after(wait, scaleTo({rest - 0.1f, rest + 0.1f}, 0.1f).easeOut(2),
                  scaleTo({rest + 0.1f, rest - 0.1f}, 0.2f).easeInOut(2), scaleTo(rest, 0.1f).easeIn(2)),
            PULSE_ACTION);
}

// The number is copied now, so each waiting call shows the count of its own step, whatever has
// been collected since.
void showLater(Label* label, int number, float wait) {
  label->run(after(wait, [=] { GameScene::changeAnyLabelText(label, std::to_string(number)); }));
}

// The counter waits for the collected piece to fly in.
void showGoal(Node* objectives, const std::string& code, int missing, When when) {
  // The three are siblings named after the code by addInterfaceObjective. A kind that is no goal
  // of this level has none of them and ends here.
  Node *icon = objectives->child(code), *tick = objectives->child(code + "tick");
  auto* counter = objectives->child<Label>(code + "label");
  if (!icon || !tick || !counter) return;
  // The tick itself remembers whether the goal was met, so the sound comes only on the change.
  // When a move is taken back and something is missing again, the tick goes and the counter
  // returns.
  bool wasMet = tick->visible, met = missing <= 0;
  if (!wasMet) pulse(icon, code, when.wait());
  if (met && !wasMet) playSound("odone");
  tick->visible = met;
  counter->visible = !met;
  showLater(counter, std::max(missing, 0), when.wait() + when.seconds() + 1);
}

void showBossHealth(const GameScene& board, When when) {
  // Only a shelf with the boss on it has this child; a fountain or a chest may stand there
  // instead.
  Node* back = board.hudLayer->child("shelf")->child("progressBack");
  if (!back) return;
  auto* bar = back->child<Bar>("progressBar");
  // With 40 asked and 10 still missing the bar goes to 25. A total of zero leaves it full and
  // avoids the division.
  float health = board.objectiveTotal ? float(stillMissing(board)) * 100 / float(board.objectiveTotal) : 100;
  // The tween below takes its starting value now, not after the wait, so the old one must not move
  // the bar in the meantime.
  bar->stop(HEALTH_ACTION);
  bar->run(after(when.wait(), tween(bar->percent, health, when.seconds(), [=](float now) { bar->percent = now; })),
           HEALTH_ACTION);
}

// Once in a player's life: it pays to play on for the chest.
void tellToKeepMatching(GameScene& board) {
  auto& events = *ParallelManager::getSingleton();
  if (board.movesLeft < 1 || stillMissing(board) > 0 || events.getTutorialMoves()) return;
  // Noted before the notice opens, since further pieces collected in the same move come through
  // here too.
  events.tutorialMoves = true;
  events.setTutorialMoves(true);
  showNotice(board.hudLayer, localisedText(text::lessonKeepMatching),
             {.at = MultiResolutionData::CenterTop({}, {0, -110}), .seconds = 5.1f, .scale = 0.9f});
}

// When a move is taken back, pieces is negative and the gifts are subtracted again.
void collectForEvent(GameScene& board, const std::string& code, int pieces, When when) {
  if (countsForEvent(code)) {
    board.eventCollected += pieces;
    if (board.eventCounterLabel) showLater(board.eventCounterLabel, board.eventCollected, when.wait() + when.seconds());
  }
  if (chestColour()) tellToKeepMatching(board);
}

}  // namespace

bool countsForEvent(const std::string& goal) {
  if (!inCollectingEvent()) return false;
  // The braces make a string of two letters; parentheses would repeat the gift's letter 'e' times,
  // which is 101.
  if (const char gift = chestColour()) return goal == std::string{'e', gift};
  return goal == "etede" || goal == "eiccr" || goal == "k";
}

// The first call for a code builds its icon, tick and counter. Later calls only set the count and
// the text, and leave objectiveTotal alone, as it is the full health of the boss.
void GameScene::addInterfaceObjective(const std::string& code, int done, int target) {
  if (code.empty()) return;
  int remaining = objectiveCounts[code] = target - done;
  if (auto* counter = objectivesBoard->child<Label>(code + "label")) return counter->setText(std::to_string(remaining));

  objectiveTotal += remaining;
  // Each goal adds three children, so with six on the board the next is number 3. Any other child
  // added to this board would upset the numbering and the tags.
  int number = int(objectivesBoard->children().size()) / 3 + 1;
  // Goals beyond the last slot share it.
  Vec2 slot = objectiveSlots[std::min<size_t>(number, objectiveSlots.size()) - 1];
  Node* icon = addGoalIcon(objectivesBoard, code, slot);
  icon->tag = GOAL_ICON_TAG + number;
  addSprite(objectivesBoard, "pinkTick.png", slot + Vec2{17, -13},
            {.z = 3, .name = code + "tick", .anchor = {1, 0}, .scale = 0.9f, .visible = false});
  Node* counter = HelperAdd::addTextTitles(objectivesBoard, slot + Vec2{17, -18}, std::to_string(remaining),
                                           {.size = 13,
                                            .outline = 1,
                                            .outlineColour = colour::berry,
                                            .z = 10,
                                            .tag = GOAL_COUNTER_TAG + number,
                                            .name = code + "label",
                                            .anchor = {1, 0},
                                            .align = Align::left});
  // The start banner shows them earlier, as its own icons fly in.
  for (Node* node : {icon, counter}) {
    node->opacity = 0;
    node->run(after(5, fadeIn(1)));
  }
}

// The index counts from 0 and the tags from 1, so index 0 finds 1001 and 2001.
void GameScene::fadeObjective(int index) {
  for (int firstTag : {GOAL_ICON_TAG, GOAL_COUNTER_TAG}) {
    if (Node* node = objectivesBoard->child(firstTag + index + 1)) node->run(fadeIn(0.05f));
  }
}

// The first letter of the kind decides: 's' is score, 'y' is moves, and anything else is a goal.
void GameScene::progressMonster(const Progress& progress, When when) {
  const std::string& code = progress.kind;
  if (code.empty()) return;
  int direction = when.reverse ? -1 : 1;
  // Going from 2 to 5 gives 3, and -3 when the move is taken back, so the code below need not tell
  // the two apart.
  int down = (progress.down1 - progress.down0) * direction, up = (progress.up1 - progress.up0) * direction;

  if (code[0] == 's') {
    setScore(down, when.start, when.duration);
    if (progress.down1 >= 1 && !when.reverse)
      showFeedbackText(std::to_string(down), progress.cell.col, progress.cell.row, progress.mark, 0);
    return;
  }
  if (code[0] == 'y') {
    // This is the balance itself and not a change, so it replaces movesLeft.
    movesLeft = progress.up1 - progress.down1;
    return updateMoveLabel(movesLeft);
  }
  // The count must be brought up to date first: the boss's health and the event's notice both add
  // up objectiveCounts.
  showGoal(objectivesBoard, code, objectiveCounts[code] += up - down, when);
  if (bossActive) showBossHealth(*this, when);
  if (inCollectingEvent()) collectForEvent(*this, code, down, when);
}

int GameScene::getObjectsLeft() {
  auto* board = current<GameScene>();
  return board ? stillMissing(*board) : 0;
}

int GameScene::calculateAvailableBoostObjects() const {
  return int(std::ranges::count_if(
      pieces, [](const object* piece) { return kind::isColour(piece->type) && piece->typeSpecial == mark::none; }));
}

int above::getObjectsLeft() { return GameScene::getObjectsLeft(); }
bool above::isLevelWon() { return runningBoard() && runningBoard()->winBooked; }
int above::eventCollected() { return runningBoard() ? runningBoard()->eventCollected : 0; }

std::map<std::string, int> above::objectiveCounts() {
  if (GameScene* board = runningBoard()) return board->objectiveCounts;
  return {};
}

// Reads the numbers off the labels, not objectiveCounts, so it lags behind until the waiting label
// changes have run.
int SharedGameData::calculateRemainObjectives(int gamePlayType) {
  const GameScene* board = runningGameScene;
  if (!board) return 0;
  auto shown = [](const Label* label) { return label ? toInt(label->text()) : 0; };
  if (gamePlayType == GOAL_KIND_SCORE) {
    const Label* target = board->hudLayer ? board->hudLayer->child<Label>(TARGET_NUMBER_TAG) : nullptr;
    // Goes below zero once the score shown has passed the target.
    return target ? shown(target) - shown(board->scoreLabel) : 0;
  }
  if (!board->objectivesBoard) return 0;
  int left = 0;
  for (Node* child : board->objectivesBoard->children()) {
    // Icons are numbered from 1001 and counters from 2001, so this bound passes over the icons.
    if (child->tag >= GOAL_COUNTER_TAG) left += shown(dynamic_cast<Label*>(child));
  }
  return left;
}
