// Actions, patterns, characters and icons.
#include "economy/inventory.h"
#include "tests/app/kit.h"

using namespace stage;
using namespace HelperAdd;

namespace {

// Checks how the kit's drawn things look and move: typed text, curved paths, patterns, confetti,
// the animated characters and the goal icons. Tests build a node on the fixture's screen, advance
// time in chosen steps, and compare positions, scales, frame names or the number of sprites with a
// given name prefix. Such counts see direct children only, so each must be asked of the very node
// that holds the sprites. Pictures asked for in vain are noted by the fixture, which lets a test
// pass by merely drawing everything.
Node* addPanel(Node* parent, Size size) {
  Node* panel = parent->add(make<Node>());
  panel->size = size;
  return panel;
}

bool near(Vec2 a, Vec2 b) { return (a - b).length() < 0.01f; }

}  // namespace

TEST_F(Kit, ATextIsTypedByteByByte) {
  const std::string words(37, 'x');
  Label* label = addText(screen, {}, "");
  label->run(ProgressiveTypingLetters(words, 2));
  step(0);
  step(1);
  // Halfway, 37 * 1 / 2 = 18.5 bytes are due, and the half is rounded down.
  EXPECT_EQ(label->text().size(), 18u);
  step(1);
  EXPECT_EQ(label->text(), words);
}

TEST_F(Kit, PathsBendAndEndWhereTheyShouldBesideAnotherMove) {
  constexpr Curve relative{.end = {100, 0}, .c1 = {0, 80}, .c2 = {100, 80}};
  constexpr Curve absolute{.end = {110, 10}, .c1 = {10, 90}, .c2 = {110, 90}};
  struct Case {
    Action path;
    Vec2 halfway, end;
    bool turns;
  };
  // From {10, 10}, the middle of the Bezier is 3/8 of both control points plus 1/8 of the end:
  // {50, 60} further, thus {60, 70}. The Souvla paths take the same points but rise only 40 by
  // then. The reversed one runs from the end back to the start, so it goes left.
  const Case cases[] = {{BezierByWithRotation(relative, 2), {60, 70}, {110, 10}, true},
                        {BezierToWithRotation(absolute, 2), {60, 70}, {110, 10}, true},
                        {SouvlaBy(relative, 2), {60, 50}, {110, 10}, false},
                        {SouvlaTo(absolute, 2), {60, 50}, {110, 10}, false},
                        {SouvlaBy(reversed(relative), 2), {-40, 50}, {-90, 10}, false}};
  for (const Case& c : cases) {
    Node* node = screen->add(make<Node>());
    node->position = {10, 10};
    node->run(c.path);
    // A second move runs on the same node. Paths must add their own change to the position instead
    // of setting it, or the 2 and then 4 points to the right would be lost.
    node->run(moveBy({4, 0}, 2));
    step(0);
    step(1);
    EXPECT_TRUE(near(node->position, c.halfway + Vec2{2, 0})) << &c - cases;
    step(1);
    EXPECT_TRUE(near(node->position, c.end + Vec2{4, 0})) << &c - cases;
    // The angle follows the path's own way during the last step, without the other move: from {60,
    // 70} to {110, 10} is 50 right and 60 down, and atan(60 / 50) is 50.2 degrees.
    EXPECT_NEAR(node->rotation, c.turns ? 50.2 : 0, 0.1);  // falling to the right
  }
}

TEST_F(Kit, TheStarPatternFadesInItsOutermostRows) {
  const Size tile = frameSize("patstar.png");
  Node* panel = addPanel(screen, {5 * tile.w, 7.5f * tile.h});
  addPattern(panel, "patstar.png", 180);
  // The panel of 5 by 7.5 tiles holds eight rows of four stars. Six rows are plain, and the
  // outermost two use the faded frames, whose names the first prefix does not match.
  EXPECT_EQ(countSprites(panel, "patstar"), 6 * 4);
  EXPECT_EQ(countSprites(panel, "down_faded_star"), 4);
  EXPECT_EQ(countSprites(panel, "up_faded_star"), 4);

  Node* narrow = addPanel(screen, {2 * tile.w, 300});
  addPattern(narrow, "patstar.png", 180);
  EXPECT_TRUE(narrow->children().empty());
}

TEST_F(Kit, AMissingFrameGivesNoPatternAndAnEmptySprite) {
  addPattern(screen, "nothing.png", 180);
  addStripePattern(screen, "nothing.png", 180);
  addCirclePattern(screen, "nothing.png", 180);
  EXPECT_TRUE(screen->children().empty());
  // A sprite without a picture has no width to divide by, so the fitting factor is 1.
  EXPECT_EQ(fitWidth(addCentred(screen, "nothing.png"), 50), 1);
  EXPECT_TRUE(addButton(screen, {}, "Play", {.frame = "nothing.png"}));
  const std::string missing = takeMissing();
  EXPECT_NE(missing, "");
  // Five calls asked for the frame, yet it is noted once: the first and last places of the name
  // are the same. The check above is needed because both searches also agree when nothing is
  // found.
  EXPECT_EQ(missing.find("nothing.png"), missing.rfind("nothing.png"));
}

TEST_F(Kit, ConfettiClearsItselfAway) {
  addFireworkAnim(screen, {160, 300});
  pass(1.1f);
  EXPECT_EQ(countSprites(screen, "winPart"), 70);
  pass(2.2f);
  EXPECT_EQ(countSprites(screen, "winPart"), 0);
}

TEST_F(Kit, TheBossRagesOnceIsDazedOnceAndCalmsDown) {
  Node* boss = addBoss(screen, {160, 300});
  Node* head = boss->child(part::bossHead);
  // Each phase is asked for twice in a row, so a second rage, sound or set of stars would show in
  // the counts.
  const auto twice = [&](int phase) {
    for (int i = 0; i < 2; ++i) animateBoss(boss, 0.1f, 1, phase);
    pass(1.5f);
  };
  twice(BOSS_RAGE);
  EXPECT_EQ(countSprites(boss, "Boss/rage"), 1);
  EXPECT_EQ(heard, std::vector<std::string>{"sound_effects_android/bossAttack.ogg"});

  twice(BOSS_DAZED);
  EXPECT_EQ(countSprites(head, "Boss/star"), 5);
  EXPECT_EQ(countSprites(boss, "Boss/rage") + countSprites(head, "Boss/mouthAngry"), 0);
  EXPECT_TRUE(sight::shows("Boss/mouthNormal.png"));
  const Scale still = boss->scale;
  // While dazed, the boss holds its scale; once calm, it moves again.
  pass(0.5f);
  EXPECT_EQ(boss->scale, still);

  twice(BOSS_CALM);
  EXPECT_EQ(countSprites(head, "Boss/star"), 0);
  EXPECT_NE(boss->scale, still);

  // The hand hangs on the screen beside the boss, not under it. Without it the boss does not start
  // to rage.
  screen->remove(part::bossRightHand);
  twice(BOSS_RAGE);
  EXPECT_EQ(countSprites(boss, "Boss/rage"), 0);
}

TEST_F(Kit, ThePandaNeverShowsThreeArms) {
  addPanda(screen, {160, 300}, false);
  // The arm is found by its place among the children, so this index depends on the order in which
  // the panda is put together.
  const auto* waving = screen->child("panda")->children()[2];  // next after the two resting arms
  const auto* resting = screen->child("panda")->child(part::pandaRightArm);
  int waves = 0;
  bool wasUp = false;
  for (int i = 0; i < 900; ++i) {
    pass(0.1f);
    const bool up = waving->scale.y == 1;
    ASSERT_FALSE(up && resting->opacity > 0) << i;
    // Counts only the moments at which the arm goes up, not each step it stays there. The 900
    // steps are 90 seconds, and without the minimum of three waves a panda that never moves would
    // pass.
    waves += up && !wasUp;
    wasUp = up;
  }
  EXPECT_GE(waves, 3);
}

TEST_F(Kit, TheMascotTalksAndThenClosesHerMouth) {
  Node* mascot = addVippa(screen, {160, 300});
  animateVippa(screen, 0, 1);
  animateVippa(mascot, 0.5f, 0.7f);
  // The second talk starts after 0.5 seconds and lasts 0.7, so it ends at 1.2. The looks at 0.55
  // and 1.25 fall just after its start and its end.
  pass(0.55f);
  EXPECT_TRUE(sight::shows("vippa/mouth.png"));
  pass(0.7f);
  EXPECT_TRUE(sight::shows("vippa/happy_mouth_close.png"));
}

TEST_F(Kit, GoalsStandSideBySideAndAnEndlessOneHidesItsCount) {
  // The goals are written straight into the loaded level. A count of -1 marks the endless one,
  // whose label exists but stays hidden unless ghost counts are asked for.
  SharedGameData::getSingleton()->levelMeta->goals = {
      {"ea", "objecta.png", 5}, {"ec&", "objectc&.png", 6}, {"g", "object#.png", -1}};
  Node* strip = addIconsObjective();
  EXPECT_EQ(strip->child("iconObj2")->position.x, 160);
  EXPECT_EQ(strip->child("iconObj3")->position.x, 160 + 1.5f * frameSize("empty.png").w);
  EXPECT_EQ(strip->child<Label>("labelObj2")->text(), "6");
  EXPECT_FALSE(strip->child("labelObj3")->visible);
  EXPECT_TRUE(addIconsObjective({.showGhostCounts = true})->child("labelObj3")->visible);
}

TEST_F(Kit, AGoalsIconIsComposedWhereNoFrameShowsIt) {
  // `frame` is what the icon itself ends up with, and `parts` the number of sprites laid on it.
  // Where "empty.png" remains, the parts alone make the picture; "unknown.png" stands in when
  // nothing fits.
  constexpr struct {
    const char *code, *picture, *frame;
    size_t parts;
  } icons[] = {
      {"eegg", "objecteg.png", "objecteg.png", 0}, {"g", "object#.png", "empty.png", 1},
      {"e@", "object@.png", "empty.png", 3},       {"ec&", "objectc&.png", "objectc@.png", 0},
      {"ec%", "objectc%.png", "objectc%.png", 1},  {"elA", "objectlA.png", "objectlA.png", 1},
      {"ca", "objecta.png", "objecta.png", 2},     {"ex", "objectx.png", "unknown.png", 0},
  };
  for (const auto& [code, picture, frame, parts] : icons) {
    Sprite* icon = addSprite(screen, "empty.png", {});
    addIconSprites(icon, code, picture);
    EXPECT_EQ(icon->picture().name(), frame) << code;
    EXPECT_EQ(icon->children().size(), parts) << code;
  }
}

// The fixture fails a test that has asked for a picture in vain.
TEST_F(Kit, EveryGoalOfTheCatalogueAndEveryItemHasItsPictures) {
  int levelsWithGoals = 0;
  for (int level = 1; level <= 780; ++level) {
    SharedGameData::getSingleton()->resetAndInitMeta(level);
    levelsWithGoals += !addIconsObjective()->children().empty();
  }
  // Guards against a catalogue that fails to load: levels without goals ask for no pictures, and
  // the loop would pass without having checked anything.
  EXPECT_GE(levelsWithGoals, 100);
  for (int item = 0; item <= ITEM_OFFER_NO_BUYER; ++item) {
    BoosterManager::getSingleton()->SpriteIconOfBooster(item);
    BoosterManager::getSingleton()->SpriteIconOfBoosterDisable(item);
  }
}
