// The state of the game that every screen shares: the player's levels and counters, what is known of the level that was
// loaded last, and notes that live as long as the program runs.
#pragma once

#include <array>
#include <functional>
#include <map>
#include <string>
#include <unordered_map>
#include <utility>
#include <vector>

#include "core/shared.h"
#include "core/singleton.h"
#include "stage/node.h"
#include "state/friend_records.h"
#include "state/level_meta.h"

class GameScene;
class OLayer;

enum SceneTarget { SCENE_MAP = 4, SCENE_BOARD = 5 };

// The engine's last status line: the order in which it is kept.
enum EngineStatus {
  STATUS_EMTMOVEADD,
  STATUS_GAMESTATUS,
  STATUS_MOVECUR,
  STATUS_MOVEHAPP,
  STATUS_MOVEMAX,
  STATUS_SCORE,
  STATUS_GOAL_SCORE,
  STATUS_MATCH3,
  STATUS_MATCH4,
  STATUS_MATCH5,
  STATUS_MATCHT,
  STATUS_MATCHL,
  STATUS_MATCHS,
  STATUS_USEWRAPPED,
  STATUS_USESTRIPED,
  STATUS_LEN,
  STATUS_DIAGONAL,
  STATUS_WIN_ANIMATION,  // written by the win animation
  STATUS_UNDO,
  STATUS_BLOCK,
  STATUS_COUNT
};

// What a level and its popups leave for the map that is built next.
struct LevelExitFlags {
  bool newLevelUnlocked = false;    // the player's portrait travels to it
  bool reopenLevelStart = false;    // of the current level
  bool reopenBalloonChest = false;  // the player comes back from one of its levels
  bool levelsReplaced = false;      // by the cloud's: the player stands where they end, and plays none before

  bool operator==(const LevelExitFlags&) const = default;
};

class SharedGameData : public Singleton<SharedGameData>, public LoadedLevel {
 public:
  void init();

  // Levels and counters (game_state.cpp)
  void setcurrentLevel(int level);  // on the main map; also loads what is known of it; never one the catalogue lacks
  int getCurrentLevel();            // the one played or chosen, in whatever world, by its number in the catalogue
  int getBestScore(int level);      // the player's, on a main level or, inside an event, on a level of it
  int getProgressLevel();           // the highest unlocked main level
  static bool validateLevel(int level) { return level >= 1 && level <= 999999; }
  void savePersistantOnUserDefaults();
  void retrieveFromUserDefaults();
  bool isOnNewestLevel();  // the highest unlocked one of the world that is played
  int getFailCounter();    // tries lost on it
  void countFail();        // one more
  void increaseCounterPlay();
  void checkPlayDate();
  int getDaysInRowCounter() { return CounterDaysInRow; }
  void setMatchCounter(int n) { CounterMatch = n; }
  int getMatchCounter() { return CounterMatch; }
  void setMatch5Counter(int n) { CounterMatch5 = n; }
  int getMatch5Counter() { return CounterMatch5; }
  void setBlockCounter(int n) { CounterBlocks = n; }
  int getBlockCounter() { return CounterBlocks; }
  void setBossDefeatCounter(int n) { CounterBoss = n; }
  int getBossDefeatCounter() { return CounterBoss; }
  void setBoosterCounter(int n) { CounterBoosters = n; }
  int getBoosterCounter() { return CounterBoosters; }
  int getStarsCounter() { return CounterStars; }
  void setQuited(bool on) { quited = on; }
  bool getQuited() { return quited; }
  void setChestUnlock(bool on);
  bool getChestUnlock() { return chestUnlock; }
  std::string getBuildPatchVersion();
  void resetMapFlags();  // all `levelExitFlags` but `reopenLevelStart` and `levelsReplaced`
  // Boosters and lessons become those of a player at this level (board/tutorials/tutorial_manager.cpp).
  void resetAllProgressReleaseMode(int level);
  void resetAllProgress(int level);  // the scores and the current level too
  stage::Size getWinSize();

  // Level numbers and side levels (level_numbers.cpp)
  static constexpr int mainLevels = 780;  // on the map; the catalogue has more
  static const char* const chestLevelTable;
  static const std::vector<int>& sideLevels();  // of all chests, ascending
  bool isBalloonLevel(int level);
  bool isOnBalloonLevel() { return isBalloonLevel(getCurrentLevel()); }
  int getInternalNumberOfLevel(const std::string& id);  // -1 for an unknown one
  void updateLevelInternalNumberIds();
  int getLevelFromInternalUsingLastDigits(int n, int digits);
  int convertLevelFormat(int level);  // as analytics count levels
  bool okToUnlockLevel(int level);
  void setChestLevelsVector(std::vector<BalloonLvData> levels) { chestLevels = std::move(levels); }
  std::vector<BalloonLvData> getChestLevelsVector() { return chestLevels; }
  void resetChestScoresForLevel(int level);

  // What definitions say (level_meta.cpp, level_goals.cpp). Those that are asked for a level by its number leave the
  // loaded one as it is.
  void resetAndInitMeta(int level);  // loads and parses
  bool loadMeta(int level);          // loads only; false when the catalogue has no such level
  bool hasDefinition(int level) { return definitionOf(level).exists; }
  void calculateStars();
  void parsek3Meta();
  std::string goalPicture(std::string_view code) const;  // of any goal, as the loaded level shows it
  int getStarsScore(int score);
  bool findHard();
  bool findDepent();
  std::vector<std::string> getDepentLevelsLevels(int level);
  int findParentdependLevel(int level);
  bool getIsLevelHiden(int level);
  int getChestType(int level);
  std::map<std::string, std::string> getLevelRewards(int level);
  void updateStarsVector();
  void updateHardDependVector();
  bool checkIsHard(int level);
  bool checkHasDepent(int level);
  int calculateRemainObjectives(int gamePlayType);  // as the HUD shows them (board/hud/goals.cpp)

  // Patches from afar (level_patches.cpp)
  void setCongigurationValues();
  void patchMetak3(int level);
  void isSinglePatchExist(int level);
  void setPatchVersionForLevel(int level, int version);
  std::string isSinglePatch(int level);  // "T" or "F"

  // Lines of the rules engine (engine_lines.cpp). The receiver of all lines passes on those that begin with "meta",
  // "dumpstatus", "dumpobj", "mapdatabegin", "mapdataend" or "c"; true for these.
  bool hearEngine(const char* line);
  void bananasplit(const char* line);
  std::string filterdumpObject(std::string line);

  // Mailbox (mailbox.cpp). Who reads a list owns its records; who hands one over keeps them.
  static std::vector<Messagerequestscell*> readMessagerequestscell();
  static void insertMessagerequestscell(const std::vector<Messagerequestscell*>& messages);  // in front
  static void mailLivesFromMascot(int lives);  // prizes come this way, so that none is lost to full lives
  static void deleteMessagerequestcellFile();
  // Drops the others. What `keep` stores for a message reaches the disk in one step with its going.
  static void keepMessages(const std::function<bool(const Messagerequestscell&)>& keep);
  static void writeDueMail();
  static void filterMessageRequestFileLogOut();
  static int getLivesOfMailbox();
  static void useLivesOfMailbox();  // as many as there is room for (economy/lives.cpp)

  // Texts, numbers, dates (helpers.cpp)
  static int split(const std::string& text, const std::string& delimiter, std::string* out, int capacity);
  static std::vector<std::string> splitStringToVector(const std::string& text, const std::string& delimiter);
  static std::string to_string(long long number);
  static std::string numberTostring(int n);  // 1st, 2nd, 3rd
  static bool replace(std::string& text, const std::string& from, const std::string& to);
  static bool replaceString(std::string& text, const std::string& from, const std::string& to);
  static bool replaceAll(std::string& text, const std::string& from, const std::string& to);
  static float RandomFloat(float lo, float hi);
  static int RandomInt(int lo, int hi);
  static int rdn(int year, int month, int day);
  static int datesDifference(int year1, int month1, int day1, int year2, int month2, int day2);
  static int daysSince(int year, int month, int day);  // to today
  static int daysSince(const std::string& date);       // 5-3-2026; what is no such date lies long ago
  static int getTimeYearNow();
  static int getTimeMonthNow();
  static int getTimeDayNow();
  static std::string getTodaysDate();                                  // 05/03/2026
  static std::string getCurrentDate();                                 // 5-3-2026
  static std::string getDate(long long time);                          // likewise, of Unix seconds
  static bool checkDates(const std::string& a, const std::string& b);  // b is before a
  static long getCurrentTime();                                        // Unix seconds
  static long getCurrentSystemTime();
  static long getCurrentCpuCycles() { return 0; }
  static float scaleToFit(stage::Size content, stage::Size box, stage::Size margin);
  static float scaleWithLineToFit(float lineWidth, float maxWidth);

  // Cells, colours, voices and tips (app/kit/presentation.cpp). Rows count from the top.
  stage::Vec2 calculatePosOfObject(float col, float row, stage::Vec2 offset = {0.5f, 0.5f});
  stage::Vec2 calculatePosOfObjectDefaultTile(float col, float row);
  stage::Vec2 calculatePosOfObjectHUD(float col, float row, float = 0);  // in the world
  void initTileSize();
  static stage::Rgb getColor3BviaType(int type);    // blue for what is no colour letter
  static stage::Rgb returnColorViaType(char type);  // white for it
  static std::string getVoiceExpression(int i);     // 1 to 20
  static float getVoiceExpressionDuration(int i);
  static std::string spritePowerUpCauseAboutToLose(int loseCause);
  std::string getTipSpriteIn();  // picture, "$", caption
  std::string getTipSpriteOut() { return getTipSpriteIn(); }
  static std::string convertSpriteNameToName(const std::string& sprite);  // for analytics

  // Scenes, memory and children (app/kit/scenes.cpp)
  void replaceScene(OLayer* from, int mode, int target);  // modes 1 and 2 release the assets of `from` first
  void removeTexture(const std::string& name, bool withPlist, const std::string& ext);
  void cleanMemory();
  void cleanMapScene();
  void cleanGameScene();
  static stage::Node* getChildWithNames(stage::Node* parent, const char* first, const char* second = nullptr,
                                        const char* third = nullptr, const char* fourth = nullptr,
                                        const char* fifth = nullptr);
  static stage::Node* getChildWithTags(stage::Node* parent, int first, int second = 0, int third = 0);

  static constexpr stage::Rgb GIFTS_GREEN_{90, 215, 48}, GIFTS_BLUE_{0, 165, 235}, GIFTS_RED_{237, 30, 37},
      GIFTS_ORANGE_{236, 108, 5}, GIFTS_YELLOW_{254, 245, 78}, GIFTS_VIOLET_{243, 66, 187};
  static constexpr stage::Rgba GIFTS_GREEN{90, 215, 48}, GIFTS_BLUE{0, 165, 235}, GIFTS_RED{237, 30, 37},
      GIFTS_ORANGE{236, 108, 5}, GIFTS_YELLOW{254, 245, 78}, GIFTS_VIOLET{243, 66, 187};
  static constexpr stage::Rgb PASTOURMAS_COLOR_FULL{0, 0, 0}, PASTOURMAS_COLOR_ROUNDED{0, 0, 0},
      MPEIKON_COLOR{6, 74, 194}, FONT_COLOR{37, 94, 163};
  static constexpr stage::Rgba MPEIKON_STROKE_COLOR{200, 200, 200};
  static inline const std::string assetFormat = ".png";

  static inline long long timeOfAppOpening = 0;  // Unix seconds
  static inline long long cpuTicksOnStart = 0;

  Shared<int> currentLevel = 0;  // main or side level; an event has its own
  Shared<bool> soundAllergy = false, isFacebookLoginSuccesfull = false;
  int rateAskLevel = 0;
  bool isRatedAlgoStart = false;
  int notificationAskLevel = 0;
  std::vector<std::map<int, std::pair<std::string, std::string>>> levelPatchTables;  // level to version and lines
  std::vector<BalloonLvData> chestLevels;                                            // of the chest tapped last
  int gameBackgroundShade = 170;
  GameScene* runningGameScene = nullptr;
  std::string currentSceneName;
  bool inputEnabled = false;
  Shared<int> currentScore = 0;
  std::array<float, 3> starScores{};
  LevelExitFlags levelExitFlags;
  bool chestUnlock = false;
  stage::Size tileSize, defaultTileSize;
  LevelMeta* levelMeta = &meta;
  bool quited = false;
  std::vector<int> starsPerLevel;
  bool dailyOfferPending = false, achievementsOfferPending = false;
  int CounterMatch = 0, CounterMatch5 = 0, CounterBlocks = 0, CounterBoss = 0, CounterBoosters = 0, CounterStars = 0,
      CounterDaysInRow = 0;
  int totalFailsWorld = 0, totalFailsLevel = 0, an_totalFailsLevelParallel = 0;
  int winStreak = 0;
  int failColourPieces = 0;
  int rtLD = 0;
  std::array<int, STATUS_COUNT> engineStatus{};
  std::string dumpObjectText;
  int tipIndexIn = 0, tipIndexOut = 0;
  std::string mapDataText;
  bool mapDataCollecting = false;
  std::string buildPatchVersion;
  bool nearMissLoss = false;
  bool isEating = false;
  int storeCloseCounter = 0, loseCloseCounter = 0;
  bool hasBoughtThisSession = false;
  bool anHasSendUnique = false;
  std::vector<int> hardLevels, dependLevels;
  std::map<int, int> levelPatchVersions;  // level to version
  bool useSafeArea = false;
  std::map<std::string, std::string> internalLevelIds;

 private:
  const LevelDefinition& definitionOf(int level);
  void forgetDefinitions();
  std::vector<std::string> patchLines(int level);
  void hearMeta(std::string line);

  LevelMeta meta;
  std::unordered_map<int, LevelDefinition> definitions;
};
