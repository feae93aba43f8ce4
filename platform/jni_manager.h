// The methods of the host activity, one member each. Where the Java side cannot be reached nothing happens, and the
// answer is false or empty. May be called from any thread.
#pragma once

#include <string>

#include "core/singleton.h"

class jniManager : public Singleton<jniManager> {
 public:
  bool init() { return true; }

  // Game services
  void connectTappedJNI();
  void disconnectTappedJNI();
  void showAchievmentsJNI();
  void achievementsTappedJNI();
  void leaderBoardTappedJNI();
  void showLeaderBoardsJNI();
  void resetAchievmentsJNI();
  void loadLeaderBoardsJNI();
  void setisUpdateAchievementsNeedJNI();
  void loadAchievementsJNI();
  void submitScoreLeaderBoardJNI(const std::string& id, int score);
  void updateAchievementJNI(const std::string& id, int percent);

  // Videos and the store: the outcome comes back through the exports.
  void cacheVideoJNI(int video);
  void showVideoJNI(int video);
  void showInterstitial();
  bool isPlacementCappedReached(const std::string& placement);
  bool isRewardVideoReady();
  void showRewardVideo(const std::string& placement);
  void requestProductsJNI();
  bool buyProduct(const std::string& productId);  // false when the call failed
  void openGooglePlayLinkJNI();
  void googlePlayClearOpenJNI();

  // The device
  void simulateHomeButtonJNI();
  void getAdvId();  // the Java side answers by storing it
  std::string getDeviceId();
  std::string getLanguageAndLocale();  // "en-US"
  void logEventD2DJNI(const std::string& first, const std::string& second);
  void playSoundEffect(const std::string& file, bool loop);

  // For trying the connection
  void testBoolJNI();
  void showAlertViewJNI();
  std::string testStaticStringJNI();
};
