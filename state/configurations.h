// Settings that can be tuned from afar: built-in defaults, and the values of the last document that was read.
#pragma once

#include <array>
#include <map>
#include <mutex>
#include <string>
#include <vector>

#include "core/shared.h"
#include "core/singleton.h"

namespace stage {
struct Response;
}

// Every value is a text, which its reader converts. The numbers are fixed.
enum configurationKeysIndex {
  CONF_RATE_AT = 0,
  CONF_RATE_BUILD_MIN = 1,
  CONF_STRIPE_PRICE = 2,
  CONF_BOMB_PRICE = 3,
  CONF_COLORBOMB_PRICE = 4,
  CONF_STRIPE_NUM = 5,
  CONF_BOMB_NUM = 6,
  CONF_COLORBOMB_NUM = 7,
  CONF_KIND_PRICE = 8,
  CONF_MINEBUG_PRICE = 9,
  CONF_ROW_PRICE = 10,
  CONF_GRAPPLE_PRICE = 11,
  CONF_COLUMN_PRICE = 12,
  CONF_UNDO_PRICE = 13,
  CONF_CONTINUE_PRICE = 14,
  CONF_CONTINUE_PRICE_2 = 15,
  CONF_CONTINUE_PRICE_3 = 16,
  CONF_FULL_LIVES_PRICE = 17,
  CONF_UNLOCK_WORLD_PRICE = 18,
  CONF_UNLOCK_WORLD_PRICE_2 = 19,
  CONF_UNLOCK_WORLD_PRICE_3 = 20,
  CONF_LEADERBOARD_FREE_ATTEMPTS = 21,
  CONF_KIND_NUM = 22,
  CONF_MINEBUG_NUM = 23,
  CONF_ROW_NUM = 24,
  CONF_GRAPPLE_NUM = 25,
  CONF_COLUMN_NUM = 26,
  CONF_UNDO_NUM = 27,
  CONF_FREE_BOOSTERS = 28,
  CONF_GEMS_PACK_1 = 29,
  CONF_GEMS_PACK_2 = 30,
  CONF_GEMS_PACK_3 = 31,
  CONF_GEMS_PACK_4 = 32,
  CONF_GEMS_PACK_5 = 33,
  CONF_GEMS_PACK_6 = 34,
  CONF_GEMS_PACK_7 = 35,
  CONF_OLD_GEMS_PACK_1 = 41,
  CONF_OLD_GEMS_PACK_2 = 42,
  CONF_OLD_GEMS_PACK_3 = 43,
  CONF_OLD_GEMS_PACK_4 = 44,
  CONF_OLD_GEMS_PACK_5 = 45,
  CONF_FREE_GEMS_NUM = 46,
  CONF_RATE_CLOSE = 47,
  CONF_RATE_NO = 48,
  CONF_ENGINE_STUP = 49,
  CONF_INVITATIONS = 50,
  CONF_INVITE_NUM = 51,
  CONF_INVITE_POPUP = 52,
  CONF_INVITE_POPUP_COUNTER = 53,
  CONF_INVITE_RECOMMENDED = 54,
  CONF_EXTRA_LIFE_SLOT_PRICE = 55,
  CONF_UNLIMITED_LIVES_PRICE = 56,
  CONF_EXTRA_MOVES_PRICE = 57,
  CONF_UNLIMITED_LIVES_SECONDS = 58,
  CONF_PORTAL_SECONDS = 59,
  CONF_EXTRA_MOVES_PLAYS = 60,
  CONF_NOTIFICATIONS = 61,
  CONF_EXTRA_MOVES_PER_LEVEL = 62,
  CONF_GAME_VERSION = 63,
  CONF_FORCED_UPDATE = 64,
  CONF_UPDATE_TEXT_FORCED = 65,
  CONF_UPDATE_TEXT = 66,
  CONF_UPDATE_TITLE = 67,
  CONF_INVITE_SECONDS = 68,
  CONF_ASK_FRIENDS_SECONDS = 69,
  CONF_WEIGHT_INVITE = 70,
  CONF_WEIGHT_REPLAY = 71,
  CONF_WEIGHT_INVITE_MESSAGE = 72,
  CONF_WEIGHT_INVITE_PAGE = 73,
  CONF_WEIGHT_SOCIABLE = 74,
  CONF_WEIGHT_STICK_TOGETHER = 75,
  CONF_MESSAGE_TEXT = 76,
  CONF_MESSAGE_TITLE = 77,
  CONF_MESSAGE_ID = 78,
  CONF_MESSAGE_VERSION = 79,
  CONF_TEST_CATEGORIES = 80,
  CONF_HARVEST_ANALYTICS = 81,
  CONF_NOTIFICATION_LEVEL = 82,
  CONF_NOTIFICATION_OFFSET = 83,
  CONF_ASSIST_LOG = 84,
  CONF_ASSIST_STEP = 85,
  CONF_ASSIST_BREAK = 86,
  CONF_NEAR_MISS_SHARE = 87,
  CONF_QUIT_MOVES_SHARE = 88,
  CONF_ASSIST_INCREASE = 89,
  CONF_ASSIST_DAYS = 90,
  CONF_ASSIST_FAILS = 91,
  CONF_OFFERS = 92,
  CONF_BUNDLE_OFFERS = 93,
  CONF_BUNDLE_ITEMS = 94,
  CONF_BUNDLE_PRICE = 95,
  CONF_DAILY_GIFTS = 96,
  CONF_DAILY_LEVEL = 98,
  CONF_SPIN_ITEMS = 99,
  CONF_SPIN_DAYS = 100,
  CONF_SPIN_PRICE = 101,
  CONF_SOCIAL_GEMS = 102,
  CONF_RATE_LINK = 103,
};

class Configurations : public Singleton<Configurations> {
 public:
  void init();  // also asks for both documents

  std::string getValueFromJSON(configurationKeysIndex index);  // "" for a number without a setting
  int intValue(configurationKeysIndex index);                  // 0 for what is no number
  double realValue(configurationKeysIndex index);
  std::string builtInValue(configurationKeysIndex index);  // for a list that came damaged

  // Once an installation: the number that decides which variant of the documents this player gets.
  void createUserABCTestingID();
  int convertToASCII(const std::string& text);

  void downloadJSONFile();
  void downloadLvlPatchesJSONFile();
  void getConfigurationsJSON(const std::string& path);
  void getLevelPatchesJSON(const std::string& path);
  void readStoredSettings();  // the last copies of both, which hold until the server has answered
  void readStoredLevelPatches();
  void httpRequestUnixTime();

  // One for each patch read in this process: "GROUPxLEVELxVERSION...~", then its lines. The x are capitals.
  std::vector<std::string> levelPatchTexts;

  Shared<double> friendsDataTimeThreshold = 7200;  // seconds; the Java side keeps it here
  Shared<std::string> decodedUserId;

 private:
  void askApplication();
  void takeLevelPatches(std::string text);
  void addToConfigurationsHashMaps(configurationKeysIndex index, std::string key, std::string defaultValue);
  void deletePreviousJSONFile(const std::string& path);
  void onJSONHttpRequestCompleted(const stage::Response& response);
  void onLvlHttpRequestCompleted(const stage::Response& response);
  void onTimeHttpRequestCompleted(const stage::Response& response);

  struct Default {
    std::string key, value;
  };
  std::array<Default, CONF_RATE_LINK + 1> settings;
  std::mutex guard;  // Java threads ask for settings too
  std::map<std::string, std::string> downloadedValues;
};

// The hosts that are asked for documents and time; without a name nothing is asked. Set by the build, or by tests.
struct RemoteHosts {
  std::string content, time;
};
extern RemoteHosts remoteHosts;

// The header line that tells the content host who asks and what for. It is logged behind the title.
std::string userAgent(const std::string& playerId, const char* purpose, const char* logTitle);
