// Effects of the whole screen: a hit on the boss, praise for a big move, points over a cell, the web fountain.
#include <algorithm>
#include <cmath>
#include <utility>

#include "app/kit/kit.h"
#include "board/pieces/looks.h"
#include "board/pieces/piece.h"
#include "board/scene/game_scene.h"
#include "core/words.h"
#include "state/shared_game_data.h"

using namespace stage;

namespace {

// Five lines of praise for each size of move; 0 for a move that earns none.
int firstVoiceFor(int worth) {
  // Counts the thresholds reached, then turns the count into the first line of its group: 15 gives
  // 1, 20 gives 6, 25 gives 11 and 35 gives 16. Below 15 the result is 0.
  constexpr int thresholds[] = {15, 20, 25, 35};
  const int reached = int(std::ranges::count_if(thresholds, [=](int threshold) { return worth >= threshold; }));
  return reached ? 5 * reached - 4 : 0;
}

// Called from the delayed action in shoutSomething, so it reads the line number kept on the board.
// The same words give both the praise on screen and the name of the voice file.
void speak(const GameScene& board) {
  const int line = board.shoutVoiceIndex;
  const std::string words = SharedGameData::getVoiceExpression(line);
  HelperAdd::animateVippa(board.shelfCharacter, 0, SharedGameData::getVoiceExpressionDuration(line));
  playSound("voices/" + words.substr(0, words.size() - 1));  // without the exclamation mark
}

void throwConfetti(Node* hud) {
  constexpr const char* frames[] = {"win_star_blue.png", "win_confetti1.png", "win_confetti2.png", "win_confetti3.png"};
  const Size window = MultiResolutionData::getWinSize();
  const Vec2 middle{std::trunc(window.w / 2), std::trunc(window.h / 2)};
  for (int i = 0; i < 40; ++i) {
    // A share of the way from the centre to a corner, as the direction below is the centre's own
    // vector turned a little further for each flake. Flake 0 goes straight up instead.
    const float reach = randomBetween(0.1f, 0.5f);
    const float spin = float(150 + randomBelow(210));
    const Vec2 direction = i ? turned(middle, 10 * float(i)) : Vec2{0, 100};
    Sprite* flake = addSprite(hud, frames[i % 4], middle, {.opacity = 0});
    flake->run(spinning(2, eitherWay(spin)));
    // The wait matches that of the praise. The fade ends at 1.3 + 0.5 = 1.8 seconds, together with
    // the movement, and only then is the flake removed.
    flake->run(
        after(0.3f, all(fadeIn(0.01f), moveBy(direction * reach, 1.8f), after(1.3f, fadeOut(0.5f))), removeSelf()));
  }
}

// More points are written larger.
float scaleOfPoints(const std::string& text) {
  // The length of the text decides first, then the value: "500" gives 0.9, "550" gives 1, "3000"
  // gives 1.1, "4000" gives 1.3 and "5000" gives 1.5. A two-digit text gets 0.7.
  const int points = toInt(text);
  if (text.size() == 3) return points <= 500 ? 0.9f : 1;
  if (text.size() != 4) return 0.7f;
  return points <= 3050 ? 1.1f : points < 5000 ? 1.3f : 1.5f;
}

}  // namespace

Action GameScene::popUpAndRise() {
  // Takes 0.6 + 1.8 = 2.4 seconds in all. The fade is over 1.3 seconds into the rise, so the end
  // of the climb is unseen.
  return seq(all(scaleTo(1, 0.6f), fadeIn(0.3f)).easeOut(2), all(moveBy({0, 30}, 1.8f), after(0.8f, fadeOut(0.5f))),
             removeSelf());
}

void GameScene::hitBoss(float wait) {
  hitBoss2(wait);
  // Reads and clears the warning in one step, so the boss is dazed once for each warning. The flag
  // and the counter change at once; only sound and animation wait.
  if (!std::exchange(bossWarned, false)) return;
  bossCounter = 5;
  run(after(wait, sound("bossDazed")));
  HelperAdd::animateBoss(shelfCharacter, wait, 0.2f, BOSS_DAZED);
}

void GameScene::hitBoss2(float wait) {
  // Scale 0 hides the flash until the wait is over; it then fades during the second half of its
  // growth.
  addSprite(hudLayer, "first_explo.png", topOfScreen({-3, -45}), {.z = 1002, .scale = 0.f})
      ->run(after(wait, sound("hitBoss"), all(scaleTo(1.5f, 0.5f), after(0.25f, fadeOut(0.25f))), removeSelf()));
  HelperAdd::animateBoss(shelfCharacter, wait, 0.2f, BOSS_FROWN);
}

void GameScene::shoutSomething(int worth) {
  const int first = firstVoiceFor(worth);
  if (!first || levelEnded || lossSignalled) return;
  // Picks one of the five lines of the group: a worth of 22 gives 6 to 10. The number is stored
  // because speak needs it 0.3 seconds later.
  shoutVoiceIndex = SharedGameData::RandomInt(first, first + 4);

  Label* praise = HelperAdd::addTextTitles(
      hudLayer, MultiResolutionData::CenterCenter(), SharedGameData::getVoiceExpression(shoutVoiceIndex),
      {.size = 24, .outline = 2, .outlineColour = colour::berry, .z = 10, .tag = SHOUT_TAG});
  praise->scale = 0;
  praise->opacity = 0;
  praise->run(after(
      0.3f, [this] { speak(*this); }, popUpAndRise()));
  // The steps add up to 0 (-15 + 30 - 15), so the label sways around its column while the other
  // action lifts it. The loop has no end of its own and lasts until popUpAndRise removes the
  // label.
  praise->run(forever(moveBy({-15, 0}, 0.5f).easeOut(1.5f), moveBy({30, 0}, 1).easeInOut(1.5f),
                      moveBy({-15, 0}, 0.5f).easeIn(1.5f)));
  throwConfetti(hudLayer);
}

void GameScene::showFeedbackText(const std::string& text, float col, float row, char letter, float start) {
  const Rgb ink = SharedGameData::returnColorViaType(letter);
  // Subtracts as int and stops at 0, so a dark channel does not wrap round to a bright one: 255
  // becomes 155 and 60 becomes 0.
  auto darker = [](uint8_t channel) { return uint8_t(std::max(channel - 100, 0)); };
  Label* points = add(make<Label>(text, font::title, 18), order::points);
  points->position = boardPoint({col, row});
  points->scale = 0;
  points->colour = ink;
  points->setOutline({darker(ink.r), darker(ink.g), darker(ink.b)}, 1);

  // Converts engine time to seconds, which the actions expect.
  const float wait = start * stepSeconds;
  points->run(after(wait, scaleTo(scaleOfPoints(text), 0.6f).bounceOut(), delay(0.5f),
                    all(scaleTo(0, 0.2f), fadeOut(0.2f)), removeSelf()));
  // A zigzag beside the scaling: sideways the steps cancel out, upwards they add up to 18. It
  // lasts 1.2 seconds, within the 1.3 that the label lives after the wait.
  points->run(after(wait, moveBy({3, 3}, 0.2f), moveBy({-6, 6}, 0.4f), moveBy({6, 6}, 0.4f), moveBy({-3, 3}, 0.2f)));
}

void GameScene::addWebFountain(Vec2 at, Node* shelf) {
  Sprite* fountain = addSprite(shelf, "webMain.png", at, {.name = "fount", .anchor = {0.5f, 0}});
  addSprite(fountain, "webDrop1.png", fountain->size.at(0.55f, 0.98f), {.anchor = {1, 1}})
      ->run(forever(frames({"webDrop1.png", "webDrop2.png", "webDrop3.png"}, 0.4f, true)));
  Sprite* timer = addSprite(shelf, "webTimer.png", at + Vec2{0.3f * fountain->size.w, 15}, {.name = "labelBack"});
  // The count shown is the last of the level's boss values, so that list must not be empty.
  const int moves = SharedGameData::getSingleton()->levelMeta->bossValues.back();
  HelperAdd::addTextTitles(
      timer, {28, 23}, std::to_string(moves),
      {.size = 14, .outlineColour = colour::white, .colour = {120, 10, 51}, .z = 1, .name = "Label"});
}

void GameScene::addSprayEffect(Rgb tint) {
  const Size window = MultiResolutionData::getWinSize();
  const Vec2 nozzle{window.w / 2, window.h * 4 / 7};
  addSprite(hudLayer, "spray_circle.png", nozzle, {.scale = 0.f, .colour = tint})
      ->run(seq(all(scaleTo(6, 3), fadeOut(3)), removeSelf()));
  for (int i = 0; i < 16; ++i) {
    // A random direction, with half the window's width as its length.
    const Vec2 way = towards(randomBetween(0, 360), window.w / 2);
    Sprite* blob = addSprite(hudLayer, "webeffect.png", nozzle, {.scale = i < 8 ? 0.6f : 0.8f, .colour = tint});
    blob->run(spinning(1));
    // The fade starts after 1 second and ends with the movement at 1.5.
    blob->run(seq(all(moveBy(way, 1.5f).easeOut(2), after(1, fadeOut(0.5f))), removeSelf()));
  }
}

// The particles are a child of the board and not of hudLayer, so the position is in the board's
// space.
void GameScene::createExpCallback(Vec2 at) { add(make<Particles>("water.plist"), order::water)->position = at; }
