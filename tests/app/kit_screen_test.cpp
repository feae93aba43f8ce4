// Anchors, the base layer's signs, sound and the game state's helpers for screens.
#include <filesystem>
#include <set>

#include "app/kit/sound_lists.h"
#include "core/words.h"
#include "platform/sync_interface.h"
#include "state/clock.h"
#include "tests/app/kit.h"

using namespace stage;
using Screen = MultiResolutionData;

TEST_F(Kit, AnchorsKeepToTheSafeAreaOnceThereIsACutOut) {
  const float height = view::size().h;
  const Size node{20, 10};
  // The edge is 309 + 10 + 1 = 320 across, and the height loses half the node's 10 and the
  // offset's 2. A centred anchor ignores the offset's x, so the 40 leaves 160 as it is, while the
  // 10 lifts the bottom from 5 to 15.
  EXPECT_EQ(Screen::rightTop(node, {-1, -2}), Vec2(309, height - 7));
  EXPECT_EQ(Screen::CenterBottom(node, {40, 10}), Vec2(160, 15));

  view::setNotch(155, 45);  // leaves the points from 20 to 500
  // Needed after setNotch, so that the anchors are worked out from the new cut-out.
  Screen::initScreenPositioningVariables();
  // The edges keep to 20 and 500, half a node inside: 495 above and 25 below. The middle is 250,
  // half of 500, and not 260, the midpoint of what is left. The GameScene and Shop anchors pay no
  // heed to the cut-out.
  const std::pair<Vec2, Vec2> places[] = {
      {Screen::leftTop(node), {10, 495}},
      {Screen::CenterTop(node), {160, 495}},
      {Screen::leftCenter(node), {10, 250}},
      {Screen::CenterCenter(), {160, 250}},
      {Screen::LeftBottom(node), {10, 25}},
      {Screen::rightBottom(node), {310, 25}},
      {Screen::CenterTopGameScene(node), {160, height - 5}},
      {Screen::CenterCenterGameScene(), {160, height / 2}},
      {Screen::LeftBottomShop(node), {10, 5}},
  };
  for (const auto& [found, wanted] : places) EXPECT_EQ(found, wanted) << wanted.x << ", " << wanted.y;
}

TEST_F(Kit, CellsLieAroundTheMiddleWithRowsFromTheTop) {
  auto* game = SharedGameData::getSingleton();
  game->tileSize = {35, 35};
  game->boardColumns = game->boardRows = 9;
  const Vec2 middle = game->calculatePosOfObject(4, 4);
  EXPECT_FLOAT_EQ(middle.x, 160);
  EXPECT_NEAR(middle.y, view::size().h / 2 - 28, 0.001);
  // One cell on is 35 to the right and 35 down. The third argument adds 17.5 and 18 to that, which
  // gives 52.5 and -17.
  EXPECT_NEAR((game->calculatePosOfObject(5, 5, {1, 1}) - middle - Vec2{52.5f, -17}).length(), 0, 0.001);
}

TEST_F(Kit, TheSyncSignShowsItsResultAndKeepsTheLostConnectionAway) {
  const auto signs = [] { return countSprites(scene(), ""); };
  // An end without a start, while no sync runs, must put up nothing.
  screen->syncEnded(true);
  screen->checkSynchProgress();
  pass(0.1f);
  EXPECT_EQ(signs(), 0);

  // Both calls announce the same sync and the lost connection comes on top, yet one sign stands.
  SyncInterface::getSingleton()->isSyncRunning = true;
  screen->checkSynchProgress();
  screen->syncStarted();
  screen->wifiConnectionLost();
  pass(1);
  EXPECT_EQ(signs(), 1);
  EXPECT_TRUE(sight::shows("syncing.png"));

  screen->syncEnded(false);
  pass(1);
  EXPECT_TRUE(sight::shows("notsynced.png"));
  // The result is gone 1.8 seconds after the end, and only then can the sign for the connection
  // have its turn.
  pass(0.8f);
  EXPECT_EQ(signs(), 0);

  screen->wifiConnectionLost();
  pass(0.5f);
  EXPECT_TRUE(sight::shows("wifiactive.png"));
  pass(1.3f);
  EXPECT_EQ(signs(), 0);
}

TEST_F(Kit, NewsForAScreenThatHasGoneIsDropped) {
  screen->syncStarted();
  // The screen goes between the news and the next frame, so a sign put up late would be found as a
  // child of the scene.
  screen->remove();
  sweep();
  pass(0.1f);
  EXPECT_TRUE(scene()->children().empty());
}

TEST_F(Kit, TheSecondFingerIsHeldBackOnlyWhileTheGuardedScreenIsThere) {
  int touches = 0;
  // The count is above zero after the increment, so the listener returns false and claims no
  // touch; it only counts those that get through.
  scene()->listen({.began = [&](Touch) { return ++touches < 0; }});
  const auto touchWith = [](int finger) {
    input::down(finger, {100, 100});
    input::up(finger, {100, 100});
  };
  screen->blockMultitouch();
  touchWith(0);
  // Finger 0 is already up by now, so the guard goes by the finger's number and not by how many
  // are down.
  touchWith(1);
  EXPECT_EQ(touches, 1);
  screen->remove();
  touchWith(1);
  EXPECT_EQ(touches, 2);
}

TEST_F(Kit, EffectsObeyTheSwitchAndTheRestriction) {
  auto* audio = AudioManager::getSingleton();
  audio->setSoundEnabled(false);
  EXPECT_EQ(playSound("match1"), 0);
  audio->setSoundEnabled(true);
  playSound("cbmkw2");
  // From here on match1, bossDazed and the music named empty stay unheard, while the voice and the
  // level's music still play.
  audio->effectsRestricted = true;
  playSound("match1");
  audio->playSoundEffectPitchStereo("bossDazed", 1, 0);
  playSound("voices/glimmerTrove");
  audio->playMusic("empty", true);
  audio->playMusicLevel(7);
  // The effect asked for as cbmkw2 is heard as cbmkn, and level 7 gets music2.
  EXPECT_EQ(heard,
            (std::vector<std::string>{"sound_effects_android/cbmkn.ogg",
                                      "sound_effects_android/voices/glimmerTrove.ogg", "music_android/music2.ogg"}));

  audio->setMusicEnabled(false);
  restart();
  // The singleton is fetched afresh, as a pointer from before the restart may no longer hold.
  EXPECT_FALSE(AudioManager::getSingleton()->isMusicEnabled());
  EXPECT_TRUE(AudioManager::getSingleton()->isSoundEnabled());
}

TEST_F(Kit, AnAllergicPlayerHearsAtMostSixEffectsInTwoSeconds) {
  SharedGameData::getSingleton()->soundAllergy = true;
  playSound("match1");  // one with the first of the six, as they begin in the same frame
  for (int i = 0; i < 6; ++i) {
    EXPECT_GT(playSound("match1"), 0);
    // Starts a new frame without moving the clock, so that the six count singly but fall into the
    // same moment.
    step(0);
  }
  game_clock::pass(1);
  EXPECT_EQ(playSound("match1"), -1);
  game_clock::pass(1);
  EXPECT_GT(playSound("match1"), 0);
  // Eight calls were granted, but the first two share a frame and are heard as one; the refused
  // one is not heard.
  EXPECT_EQ(heard.size(), 7u);
}

TEST_F(Kit, EveryEffectOfALevelIsLoadedBeforehand) {
  std::set<std::string> preloaded{"splashSound"};
  // The lists hold names parted by blanks, without folder root or extension, as the files' names
  // are cut below.
  for (const auto list : {sounds::ofTheGame, sounds::rare}) {
    for (const std::string& name : splitWords(list)) preloaded.insert(name);
  }
  for (int i = 1; i <= 20; ++i) preloaded.insert("voices/" + filledIn(SharedGameData::getVoiceExpression(i), "!", ""));

  const auto folder = std::filesystem::path(files::find("sound_effects_android/buttons.ogg")).parent_path();
  for (const auto& file : std::filesystem::recursive_directory_iterator(folder)) {
    if (file.path().extension() != ".ogg") continue;
    const std::string name = file.path().lexically_relative(folder).replace_extension();
    // Erasing checks both ways at once: a file that is in no list erases nothing, and a name still
    // left at the end has no file.
    EXPECT_EQ(preloaded.erase(name), 1u) << name << " is not in the lists";
  }
  for (const std::string& name : preloaded) ADD_FAILURE() << name << " has no file";
}

TEST_F(Kit, TheFirstLevelsHaveTheirOwnTipsAndLaterOnesTakeTurns) {
  struct Case {
    int level, turn;
    const char* picture;
  };
  auto* game = SharedGameData::getSingleton();
  // Turn 8 gives level 12 the second picture but level 2 the first, and turn 7 the other way round
  // for level 4, so the early levels do not follow the turn.
  for (const Case& c : {Case{2, 8, "1"}, {4, 7, "2"}, {12, 7, "1"}, {12, 8, "2"}}) {
    game->setcurrentLevel(c.level);
    game->tipIndexIn = c.turn;
    // The ending after the number keeps tipMystery1 from matching a picture such as tipMystery10.
    EXPECT_TRUE(game->getTipSpriteIn().starts_with(std::string("tips/tipMystery") + c.picture + ".png$")) << c.level;
  }
}

TEST_F(Kit, ChildrenAreFoundAlongAPath) {
  Node* first = screen->add(make<Node>(), 0, "a");
  first->tag = 4;
  Node* second = first->add(make<Node>(), 0, 5);
  // A null name ends the path, so "b" is not looked for; a name that is not found gives null and
  // is logged with its position.
  EXPECT_EQ(SharedGameData::getChildWithNames(screen, "a", nullptr, "b"), first);
  EXPECT_EQ(SharedGameData::getChildWithNames(screen, "a", "b", "c"), nullptr);
  EXPECT_EQ(takeLog().back(), "getChildWithNames arg2 not found b");
  EXPECT_EQ(SharedGameData::getChildWithTags(screen, 4, 5), second);
  // The tag 0 ends the path as null does for names, here before the first step, so the start
  // itself comes back.
  EXPECT_EQ(SharedGameData::getChildWithTags(screen, 0, 5, 5), screen);
  EXPECT_EQ(SharedGameData::getChildWithTags(nullptr, 4), nullptr);
}

TEST(AnalyticsNames, FollowColourAndMarker) {
  // The letter after "object" gives the colour and the mark behind it the kind: c with a bar is
  // red_striped, l with F is purple_wrap.
  const std::pair<const char*, const char*> names[] = {{"objectc|.png", "red_striped"},
                                                       {"objectlF.png", "purple_wrap"},
                                                       {"objecta.png", "green"},
                                                       {"egg.png", "bear"},
                                                       {"objectg.png", ""}};
  for (const auto& [sprite, name] : names) EXPECT_EQ(SharedGameData::convertSpriteNameToName(sprite), name);
}
