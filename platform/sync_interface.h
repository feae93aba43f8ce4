// The social network and the cloud copy of the progress, both of which live on the Java side, and all that is known of
// them here. Java threads read and write the `Shared` fields while the game runs. Without a Java side nothing happens
// and every question is answered with false or an empty text.
#pragma once

#include <string>
#include <vector>

#include "core/shared.h"
#include "core/singleton.h"
#include "stage/http.h"
#include "stage/picture.h"
#include "state/above.h"

class SyncInterface : public Singleton<SyncInterface>, public SocialData {
 public:
  using Messages = std::vector<Messagerequestscell*>;

  bool init();

  // Network and pictures (sync_interface.cpp)
  bool isNetworkAvailable();
  std::string getImagesDirectory();
  std::string findDownloadedPath(const std::string& file);  // "" when it is not there, or is no plain file name
  // A friend's picture by its file name, or by its path in the images directory as leaderboard rows have it. Empty
  // until it is downloaded whole, so ask again later; empty for ever when the name leads out of the directory.
  stage::Picture friendPicture(const std::string& file);

  // Login, cloud copy, invitations (sync_interface.cpp)
  // The three steps of a login return whether the Java side has taken the call; a popup tells their outcome later.
  bool isFacebookSessionActive();
  bool signInToFacebook();
  void signOutOfFacebook();
  void cancelLogin();
  bool continueFacebookLoginForNewUser(bool variant, int choice);
  void didFinishConnectingWithFacebook(const std::string& id);
  bool UserFriendsPermissions();
  bool callFriendsPermission();
  void setUserFriendsPermissions(int granted);
  void updateUserDataParse();  // uploads the progress
  void updateResetedUserParse(int first, int second, const std::vector<int>& scores);
  void developModeSetParseObject(int first, int second);
  void InviteFriends();
  void InviteFriendsViaFBMessenger();
  void sendSmsInv();
  void sendMailInv() {}
  void ShareDialog();
  void resetInviteTime();
  void saveAndSynchAchievments();
  void retrieveAchievmentsCounters();

  // Told to the running screen, unless that is the loading screen (app/sync_news.cpp)
  void startSyncing();
  void endSyncing(bool succeeded);
  void wifiLost();
  void connectionOn();
  void connectionOff();

  // Requests and the mailbox (friend_requests.cpp)
  // False when the call failed, so that no answer will come.
  bool requestToFriends(const std::vector<std::string>& friendIds, const std::string& data, const std::string& kind);
  void mailBoxRequests(Messages messages);  // answers the selected ones; received lives are the caller's business
  void updateTicketCloud();
  void ReadRequests();
  void updateMailboxLabel();
  Messages compareRequests(const Messages& incoming);  // these, then the stored ones (caller's to delete); no repeats
  static bool sortViaFriendsId(const Messagerequestscell* a, const Messagerequestscell* b);  // keys first
  std::vector<std::string> getVerifiedInvitedFriends();
  void resetInvitedFriends();

  // Dialogs, versions, the server's date (native_dialogs.cpp)
  void showNativePopup(const std::string& title, const std::string& message, const std::string& tag,
                       const std::vector<std::string>& buttons);
  void showIDPopup();
  void showUpdateNativePopup();
  void showUpdatedProgressPopup(bool variant);
  std::string getGameVersion();  // both are "0" without a Java side
  std::string getBuildVersion();
  std::string generateUserDecodedID();
  void sendMail(const std::string& = {});  // to the support
  bool openURLLink(const std::string& link);
  void openFAQ() {}
  void getParallelWorldConfigurations() {}
  void updateProgressWorld() {}
  void getServerTime();
  void onHttpRequestCompleted(const stage::Response& response);

  // Texts and scores (native_dialogs.cpp)
  std::vector<std::string> splitStringToVector(const std::string& text, const std::string& delimiter);
  std::string getValueFromVectorBasedOnPrefix(const std::vector<std::string>& lines, const std::string& prefix);
  int getCompletedLevelsCount();
  int findCompletedLevels(const std::vector<int>& scores, int from, int to);
  int findSecondLevelWithZeroScore(const std::vector<int>& scores, int from, int to);

  Shared<bool> current_friends_permission = false;
  Shared<bool> isSyncRunning = false;
  Shared<int> sharing_Type = 0;   // 0 a won level, 1 a friend who was passed
  Shared<int> friendsPassed = 0;  // by the score of the last won level
  Shared<int> friendsPlayed = 0;  // what the achievements count
  Shared<std::string> userDecodedID;
  std::vector<Livesrequestscell*> inviteFriendCells;
  Shared<std::vector<std::string>> ticketsystem;      // the tickets that the cloud holds
  Shared<std::vector<std::string>> verifiedRequests;  // ids of the requests that were answered last
  Shared<int> counterRequestMailbox = 0;              // replies that the mailbox waits for
  Shared<bool> isFinalFacebookWindowRequest = false;  // the last batch of a request is under way
  std::string serverDate = "0-0-0000";

  // Kept here for the Java side.
  Shared<int> friendsDataState = 0, tempProgressWorld = 0, lastUpdatedAt = 0;
  Shared<int> invitedFriends = 0, unlockPortalInvitedFriends = 0, shareCount = 0;
  Shared<bool> shouldSyncOnActive = false, askForFriendsRequest = false, giveGemsConnect = false;
  Shared<bool> isReadyToReadRequest = true, IsMultipleFacebookAccountPopupActive = false;
  Shared<std::string> userEncodedId;
  Shared<std::vector<std::string>> selectedInvitableFriends;
};
