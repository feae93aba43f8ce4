/*
 * Checks how level descriptions, patches and saved scores turn into goals, stars, unlocked levels
 * and analytics numbers. load sends made-up lines through apic2j and then completes the current
 * level's data, while patch adds configuration text for a numbered level and applies the
 * configuration anew. Both change the shared game state. A patched level is loaded again to get
 * its new lines, whereas the map's questions are answered without loading it.
 */
#include "core/words.h"
#include "economy/parallel_events.h"
#include "engine/api.h"
#include "state/configurations.h"
#include "tests/state/player.h"

using namespace stage;

namespace {

constexpr int noLevel = 9999;  // the catalogue leaves this number out

struct Levels : Game {
  Levels() { start(); }
  // A made-up level, as the engine would tell of it.
  LevelMeta& load(const std::string& lines) {
    // The reset comes first, so that the lines of an earlier load do not add up. Stars and goals
    // are worked out after the last line, because a later line can replace an earlier one.
    game().resetAndInitMeta(noLevel);
    for (const std::string& line : splitWords("init 8 7 4\n" + lines, "\n")) apic2j(("meta " + line).c_str());
    game().calculateStars();
    game().parsek3Meta();
    return *game().levelMeta;
  }
  void patch(int level, const std::string& lines) {
    // Texts gather over several calls, so that more than one level can be patched in a test.
    Configurations::getSingleton()->levelPatchTexts.push_back("0X" + std::to_string(level) + "X2_7_1_0~" + lines);
    game().levelPatchTables.clear();
    game().setCongigurationValues();
  }
};

TEST_F(Levels, ShowTheirGoals) {
  struct {
    const char* lines;
    int kind;
    const char *mainIcon, *goals;
  } cases[] = {
      {"goal score 5000\ngoal moves 25", 1, "gamePlayIcons/stars.png", "s objectb.png 5000"},
      {"goal score 5000\ngoal moves 0\ngoal time 90", 6, "gamePlayIcons/stars.png", "s objectb.png 5000"},
      {"goal color 0 30\ngoal color 5 12", 3, "gamePlayIcons/unwrap.png", "ea objecta.png 30, ef objectf.png 12"},
      {"goal order eb 10", 3, "gamePlayIcons/unwrap.png", "eb objectb.png 10"},
      {"goal order c% 8", 4, "gamePlayIcons/popupsakkinc.png", "c% object%.png 8"},
      {"goal order ea_ 8", 3, "gamePlayIcons/himalaya_snails.png", "ea_ objecta_.png 8"},
      {"goal order el 9", 2, "objectl.png", "el objectl.png 9"},
      {"goal order elA 9", 2, "gamePlayIcons/color_jellies.png", "elA objectlA.png 9"},
      {"goal order jam 60", 17, "choco.png", "jam choco.png 60"},
      {"goal gold 4", 5, "objectk.png", "k objectk.png 4"},
      {"goal ghost -1", 7, "object#.png", "g object#.png -1"},
      {"goal ghost 0", 0, nullptr, ""},
      {"goal pumpkin auto\nsupp pumpkin 6\nl1 pump 1,2 3,4", 9, "pump3.png", "p pump3.png 6"},
      {"goal order eegg 10", 10, "objecteg.png", "eegg objecteg.png 10"},
      {"flags reskin 1\ngoal order eegg 10", 15, "robix_objective.png", "eegg robix_objective.png 10"},
      {"goal order etede 5", 13, "keysObjective.png", "etede keysObjective.png 5"},
      {"flags reskin 2\ngoal order etede 5", 16, "koufetta.png", "etede objectiveCandy.png 5"},
      {"flags reskin 3\ngoal order etede 5", 19, "objectiveCake.png", "etede objectiveCake.png 5"},
      {"goal order ebee 25\ngoal order ea 3", 18, "gamePlayIcons/unwrap.png",
       "ebee bee_objective.png 25, ea objecta.png 3"},
      {"goal order el 30\ngoal order ebee 25\nl1 bee,,1 1,1", 18, "objectiveFireFly.png",
       "el objectl.png 30, ebee objectiveFireFly.png 25"},
  };
  // The kind need not come from the first goal: bees give 18 even when listed second. A count of 0
  // for ghosts is no goal, while -1 is one. With auto, the pumpkins' count comes from the supp
  // line, here 6. No moves but a time gives kind 6 and mode 2.
  for (auto& one : cases) {
    SCOPED_TRACE(one.lines);
    LevelMeta& meta = load(one.lines);
    EXPECT_EQ(meta.goalKind, one.kind);
    std::string goals;
    for (const LevelGoal& goal : meta.goals)
      goals += (goals.empty() ? "" : ", ") + goal.code + " " + goal.picture + " " + std::to_string(goal.count);
    EXPECT_EQ(goals, one.goals);
    // The case without a goal has a null icon, which must not be compared with a string.
    if (one.kind) {
      EXPECT_EQ(meta.mainIcon, one.mainIcon);
    }
    EXPECT_EQ(meta.goalMode, one.kind == 6 ? 2 : 0);
  }
  // The two values that the line leaves out become 1.
  EXPECT_EQ(load("boss 4 20 3").bossValues, (std::array{4, 20, 3, 1, 1}));
}

TEST_F(Levels, GiveStars) {
  // The later star2 line wins. The third star starts at the score goal of 5000 and the first at
  // 1000, though neither has a line of its own. Reaching a limit exactly is enough.
  load("star2 1\ngoal score 5000\nstar2 4000");
  std::pair<int, int> cases[] = {{999, 0}, {1000, 1}, {3999, 1}, {4000, 2}, {5000, 3}};
  for (auto [score, stars] : cases) EXPECT_EQ(game().getStarsScore(score), stars);
}

TEST_F(Levels, HelpMoreTheMoreOftenTheyWereLost) {
  std::pair<int, int> cases[] = {{0, -10}, {2, 5}, {9, 20}};
  for (auto [fails, moves] : cases) {
    // Set before load, which picks from both lists by the number of losses: none takes the first
    // entries, -10 and 1, two losses take 5 and 3, and nine take the last ones, 20 and 3.
    game().totalFailsLevel = fails;
    load("semtmoveadd -10 -8 5 20\nsemt 1 2 3\nflags size 6 9");
    EXPECT_EQ(game().semtValues[3], moves);
    EXPECT_EQ(game().emt, std::min(fails, 2) + 1);
  }
  EXPECT_EQ(game().boardColumns, 6);
  EXPECT_EQ(game().boardRows, 9);
}

TEST_F(Levels, AnswerTheMapWithoutBeingLoaded) {
  constexpr int chest = 102005;
  // The value 1x gives chest type 1 without hiding the level, unlike the plain 1 in ArePatched.
  patch(7, "flags noplay 1x");
  load("goal gold 4");
  auto before = game().levelMetaLines;
  EXPECT_EQ(game().getChestType(chest), 2);
  EXPECT_TRUE(game().getIsLevelHiden(chest));
  EXPECT_FALSE(game().getIsLevelHiden(7));
  EXPECT_EQ(game().getChestType(7), 1);
  EXPECT_EQ(game().getLevelRewards(chest),
            (std::map<std::string, std::string>{{"hammer", "1"}, {"hor_rocket", "1"}, {"crystals", "10"}}));
  EXPECT_EQ(game().findParentdependLevel(chest), 41);
  // Questions about other levels must leave the loaded one alone: its number, its lines and the 8
  // columns from its init line.
  EXPECT_EQ(game().metaLevel, noLevel);
  EXPECT_EQ(game().levelMetaLines, before);
  EXPECT_EQ(game().boardColumns, 8);
}

TEST_F(Levels, SideLevelsWaitForWhatTheyDependOn) {
  patch(2, "flags depend 2 main:29 main:29-1 main:30");  // two of the three
  patch(3, "flags depend 0 main:29-1 main:9-9");
  patch(4, "flags hard 1");
  game().updateStarsVector();
  EXPECT_EQ(game().getInternalNumberOfLevel("main:29-1"), 101001);
  EXPECT_EQ(game().getInternalNumberOfLevel("quest4:3"), 30003);
  EXPECT_EQ(game().getInternalNumberOfLevel("main:9-9"), -1);
  EXPECT_TRUE(game().checkHasDepent(101001) && game().checkIsHard(4) && !game().checkIsHard(3));

  // One digit each for 101001, 2, 3 and 4. Level 2 has one condition met once 29 is won, and the
  // second when 101001 has a score, not when its row is inserted with 0. Level 3 stays closed, as
  // main:9-9 is no level, and so does level 4, which has no depend line.
  auto open = [&] {
    std::string open;
    for (int level : {101001, 2, 3, 4}) open += game().okToUnlockLevel(level) ? "1" : "0";
    return open;
  };
  EXPECT_EQ(open(), "0000");
  database().DeveloperMode(30);  // level 29 is won
  EXPECT_EQ(open(), "1000");
  database().InsertBalloonUserDataScores(101001, 0, 0, 0);
  EXPECT_EQ(open(), "1000");
  database().UpdateBalloonUserDataScores(101001, 50, 0, 1);
  EXPECT_EQ(open(), "1100");
  database().InsertBalloonUserDataScores(102001, 50, 0, 0);
  // Clears 101001 too, which belongs to the same group, so level 2 closes again; 102001 in the
  // next group keeps its 50.
  game().resetChestScoresForLevel(101002);
  EXPECT_EQ(open(), "1000");
  EXPECT_EQ(database().selectBalloonUserDataLevelX(102001), 50);
}

TEST_F(Levels, StarsOfAllPlayedLevelsAreCounted) {
  for (int level = 1; level <= 4; ++level) patch(level, "star1 1000\nstar2 2000\nstar3 3000");
  game().updateStarsVector();
  database().UpdateData({3000, 9000, 1500, 0});
  game().updateStarsVector();
  EXPECT_EQ(game().starsPerLevel, (std::vector{3, 3, 1, 0}));
  // This matches the two levels with three stars; it is not the sum, which would be 7.
  EXPECT_EQ(game().getStarsCounter(), 2);
  ParallelManager::getSingleton()->setIsParallel(true);
  game().updateStarsVector();
  EXPECT_EQ(game().getStarsCounter(), 2) << "an event has its own";
  ParallelManager::getSingleton()->setIsParallel(false);

  // Unlocks beyond the number that the catalogue lacks. Its entry, at the level minus one, must
  // exist and hold 0.
  database().DeveloperMode(noLevel + 1);
  game().updateStarsVector();
  EXPECT_EQ(game().starsPerLevel[noLevel - 1], 0);
}

TEST_F(Levels, AreNumberedForAnalytics) {
  // 30001 loses 9000, 40001 loses 18000, and 50001 and 101000 lose 27000, while 40000 itself
  // stays. A side level is 30000 plus ten times its group plus its last digits: 171003 gives 30000
  // + 710 + 3 = 30713. During an event 101001 counts as an event level and loses 27000, giving
  // 74001.
  std::pair<int, int> cases[] = {{780, 780},     {29999, 29999}, {30001, 21001},  {39999, 30999},  {40000, 40000},
                                 {40001, 22001}, {50001, 23001}, {101000, 74000}, {101001, 30011}, {171003, 30713}};
  for (auto [level, number] : cases) EXPECT_EQ(game().convertLevelFormat(level), number);
  EXPECT_TRUE(game().isBalloonLevel(101001));
  ParallelManager::getSingleton()->setIsParallel(true);
  EXPECT_EQ(game().convertLevelFormat(101001), 74001);
  EXPECT_FALSE(game().isBalloonLevel(101001));
  EXPECT_EQ(game().getLevelFromInternalUsingLastDigits(101003, 3), 3);
}

TEST_F(Levels, ArePatched) {
  game().setcurrentLevel(5);
  Texts lines = game().levelMetaLines;
  const size_t goals = game().levelMeta->goals.size();
  EXPECT_FALSE(game().getIsLevelHiden(5));
  // The star1 line replaces the level's own where it stands, and the others are appended in order.
  // The line break at the end adds no empty line.
  patch(5, "star1 900\nsemt 7 7\ngoal ghost 3\nflags noplay 1\nsemtbegin 4\n");
  game().setcurrentLevel(5);

  std::ranges::replace_if(
      lines, [](auto& line) { return line.starts_with("meta star1 "); }, "meta star1 900");
  lines.insert(lines.end(), {"semt 7 7", "meta goal ghost 3", "meta flags noplay 1", "meta semtbegin 4"});
  EXPECT_EQ(game().levelMetaLines, lines);
  ASSERT_EQ(game().levelMeta->goals.size(), goals + 1);
  EXPECT_EQ(game().levelMeta->goals.back().picture, "object#.png");
  EXPECT_EQ(game().semtValues[4], 4);
  EXPECT_TRUE(game().getIsLevelHiden(5));
  // The patch goes before what is heard later, so emt keeps its 7.
  apic2j("meta semt 1 1");
  EXPECT_EQ(game().emt, 7);
}

TEST_F(Levels, RememberWhetherAPatchCameAfterALoss) {
  database().DeveloperMode(15);
  struct {
    int level, fails, version;
    const char* single;
  } steps[] = {{15, 0, 2, "T"}, {15, 2, 2, "T"}, {14, 2, 9, "T"}, {15, 2, 3, "F"}, {15, 2, 3, "T"}};
  // A version that is new after losses gives F, and the same one again gives T. Version 9 is for
  // level 14, not the highest unlocked level, and leaves no trace: the stored number ends as 3.
  for (auto& step : steps) {
    game().totalFailsLevel = step.fails;
    game().setPatchVersionForLevel(step.level, step.version);
    EXPECT_EQ(game().isSinglePatch(15), step.single);
  }
  EXPECT_EQ(store::get(key::LevelSinglePatch, 0), 3);

  // An event has its own losses and its own note.
  const int eventLevel = ParallelManager::getSingleton()->getParallelCurrentLevelOffset();
  game().totalFailsLevel = 0;
  game().an_totalFailsLevelParallel = 1;
  game().setPatchVersionForLevel(eventLevel, 1);
  EXPECT_EQ(game().isSinglePatch(eventLevel), "F");
  EXPECT_EQ(game().isSinglePatch(15), "T");
}

}  // namespace
