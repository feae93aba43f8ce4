// The stack of open popups, which stand on a screen above one shared dark background, and the panels and buttons that
// they are made of. Open one with `PopUpManager::getSingleton()->ShowPopUp(GEM_STORE)`. All of it belongs to the stage
// thread.
#pragma once

#include <map>
#include <string>
#include <string_view>
#include <vector>

#include "core/shared.h"
#include "core/singleton.h"
#include "economy/popup_id.h"
#include "economy/products.h"
#include "stage/field.h"
#include "stage/menu.h"
#include "stage/scroll.h"
#include "stage/sprite.h"
#include "state/friend_records.h"

// On the popup parent
constexpr int POPUP_DIM_TAG = 2563, POPUP_STRIP_TAG = 3, POPUP_BLOCKER_TAG = 4;
constexpr int POPUP_DIM_Z = 100, POPUP_LAYER_Z = 101, POPUP_STRIP_Z = 102, POPUP_BLOCKER_Z = 103, POPUP_LOCK_Z = 104;
// In a popup layer, in its frame, and in that menu
constexpr int POPUP_FRAME_TAG = 2, POPUP_CLOSE_MENU_TAG = 453, POPUP_CLOSE_ITEM_TAG = 100;
constexpr int POPUP_SEARCH_FIELD_TAG = 1;  // such a field takes fewer letters than any other

class PopUpManager : public Singleton<PopUpManager> {
 public:
  using Node = stage::Node;
  using Vec2 = stage::Vec2;
  using Text = const std::string&;

  void init() {}
  ~PopUpManager() { clearMailMessages(); }

  // Opening (opening.cpp)
  void ShowPopUp(int id, Node* parent = nullptr);  // null: the running scene
  void ShowPopUpCallback(Node* sender, int id);    // on the popup parent
  void showPopUpAsynchProgress(int, Node*) {}

  // The stack (stack.cpp)
  Node* parent() const;  // what the popups stand on; the running scene while none is open
  int topId() const;     // -1 while none is open
  int bottomId() const;
  Node* topFrame() const;  // null while none is open
  Node* bottomFrame() const;
  Node* screen() const;  // the layer of the map or the board under the popups, or null
  void forgetPopUps();   // for who builds a new scene: empties the stack and leaves the nodes to the old one

  // These take popups away at once, without a sound.
  void removeAllCallback(Node* sender = nullptr);  // the top one only
  void clearPopUps(Node* sender = nullptr);
  void removeAllExceptFrontLayer(Node* sender = nullptr);
  void removeAllPopsCallback(Node* sender = nullptr);
  void removeAllExceptFirst(Node* sender = nullptr);
  void clearAllButWayOn();  // leaves the popups that lead on
  void clearUnderTop();     // likewise, and leaves the top one
  void removePopUp(Node* layer);

  void lockTouch(float seconds);  // ends by itself
  void unlockTouchCallback(Node* sender = nullptr);
  void executeCloseCallbackOfLastPopUp();  // the back key
  void addBlocker();                       // while the platform's store is at work
  void removeBlocker();
  void countTime(stage::Label* label);

  // What a text field asks before it changes; true refuses. `watchTextField` connects the two.
  void watchTextField(stage::TextField* field);
  bool onTextFieldAttachWithIME(stage::TextField*) { return false; }  // the keyboard may always come and go
  bool onTextFieldDetachWithIME(stage::TextField*) { return false; }
  bool onTextFieldInsertText(stage::TextField* field, std::string_view typed);
  bool onTextFieldDeleteBackward(stage::TextField* field);

  // Closing with an animation (closing.cpp)
  void closeCallback(Node* sender = nullptr);
  void removeCurrentAndPopCallback(Node* sender, int id);
  void removeCurrent2AndPopCallback(Node* sender, int id);
  void removeAllAndPopCallback(Node* sender, int id);

  // Brings the changing parts of all open popups up to date (reload.cpp)
  void reload();

  // Answers of the platform's store, each shown a moment later (purchase_results.cpp)
  void purchaseSuccesfull(PurchaseKind kind);
  void purchaseFailed();
  void purchaseFailedAlreadyOwn();
  void purchaseSuccesfullCallback(Node* sender);
  void purchaseSuccesfullCallbackOffer(Node* sender);
  void purchaseFailedCallback(Node* sender);
  void purchaseFailedAlreadyOwnCallback(Node* sender);
  void buttonRestartMap(Node* sender = nullptr);

  // Paying with gems (payments.cpp)
  void useGemsAboutToLoseCallback(Node* sender);
  void close_AboutToLose_Callback(Node* sender);
  void useGemsBuyBoosterCallback(Node* sender);
  void addRemoveGemsCallback(Node* sender, int delta, const char* reason);

  // Into a level and out of it (level_buttons.cpp)
  void startGame(Node* sender = nullptr);
  void buttonWinPopUp(Node* sender);
  void buttonLosePopUp(Node* sender);
  void buttonExitPopUp(Node* sender);
  void buttonBeatBoss(Node* sender);
  void buttonUnlockPowerUps(Node* sender);

  // Stars and goals (panels/level_panels.cpp), boosters (panels/boosters.cpp)
  void addStars(Vec2 position, bool animate, Node* parent);
  void addObjectivePanel(Vec2 position, Node* parent, int mode);
  void addBoostersPanel(Vec2 position, Node* parent, int = 0);
  void addMysteryGiftAnimation(Vec2 position, float, Node* prize, Node* parent, int = 0);

  // The friends' scores under the level popups (panels/friends_strip.cpp)
  void addLeaderBoard(Vec2, Node* parent, bool refresh);
  void placeStrip();  // it is in sight under a level popup, and sinks under every other
  void removeLeaderBoard(Node* sender = nullptr);
  void buttonConnectLeaderBoard(Node* sender);
  void buttonInvite(Node* sender);
  void leaderBoardGems(Node* sender, int, int count, int state);
  void restartLeaderBoardLevel(Node* sender);
  void goToMapLeaderBoard(Node* sender);
  void shareFBLeaderBoard(Node*) {}
  void callLeaderBoardGameCenter(Node* sender);

  // Small panels (panels/decorations.cpp)
  void addRays(Vec2 position, float scale, Node* parent, int z);
  void addTextWithIcon(Node* parent, Vec2 position, stage::Rgb colour, Text text, Text font, int fontSize,
                       float maxLineWidth);
  void addParallelRewards(Node* parent, Vec2 position);
  void addParticlesOnOpenChest(Node* sender, Node* target);
  void addVippiWindowPicture(Vec2 position, Node* parent, Text frame);
  void addNotPopUpCell(Node* parent, Vec2 position, Text text, Vec2 anchor, float iconScale, Text iconFrame);
  void addSnowOnPopUp(Node* popup);
  void checkFriendPicture(Node* holder, Node* placeholder, Text file, float heightShare, Vec2 offset);

  // The gem store (panels/gem_store.cpp)
  void openGemStore(Node* parent);
  stage::Item* addOfferCell(Node* parent, Vec2 position, Text, Text amountText, Vec2 anchor, float pictureScale,
                            Text pictureFrame, Product product, Text name, float height, float width, int badge);
  void offerBtnCallbacks(Node* sender, Product product);
  bool pricesAreLoaded(Product product);
  void addGemsButton(bool enabled);
  void showGemsButton(bool on);
  void buttonShopBackLayer(Node* sender);
  void addAWPriceCell(Text text, float scale, float iconScale, float fontSize, Text icon, int tag);

  // Ways to more lives (panels/lives.cpp)
  void addCell(Node* parent, Vec2 position, std::string caption, Vec2 anchor, float pictureScale, Text pictureFrame,
               float height, float width, int kind);
  void buttonGetLives(Node* sender);
  void unlimitedLives();
  void openGetLives(Node* sender = nullptr);
  void updateCoolDownButtons(Node* ask);
  void updateLabello(Node* frame, Text = {}, Text = {});
  void addLivesOffers(Node* frame);  // all that GET_LIVES shows, in place of what the frame held
  void addUnlRankBtnLbl(Node* sender, stage::Menu* menu, Node* pocket);

  // The wheel (panels/daily_spin.cpp)
  void addDailySpin(Node* parent);

  // The buttons of the social network's popups (social_buttons.cpp)
  void buttonConnect(Node* sender);
  void buttonNoFriendsPermission(Node* sender);
  void facebookCallbackSpecial(Node* sender);
  void syncCallback(Node* sender);
  void syncFailedClb(Node* sender);
  void buttonFbSuccess(Node* sender);
  void buttonFbSessionError(Node* sender);
  void buttonFbErrorPopUp(Node* sender);
  void buttonFbSuccesfullyLogOut(Node* sender);
  void playCallback(Node* sender);
  void buttonNewProgress(Node* sender);
  void buttonUpdateVersion(Node* sender);
  void buttonShowMap(Node* sender);
  void buttonUnlockNWorld(Node* sender);
  void buttonShareVicory(Node* sender);
  void facebookSharedSucceedRemovePopUpShare();
  void sharedIsSuccesfull();
  void openWin(Node* sender = nullptr);  // in place of the top popup, which only closes when no level was won
  void openGameCenter(Node*) {}
  void updateVideoRewardVisibility() {}

  // Rating, settings and notifications (settings_buttons.cpp)
  void buttonRateUsPopUp(Node* sender);
  void buttonMoreSettingsPopUp(Node* sender);
  void buttonClearData(Node* sender);
  void changeLanguage(Node* sender);
  void enableNotifications(Node* sender, int choice);

  // What lists and running texts are made of (panels/lists.cpp)
  stage::Toggle* addToggleButton(Vec2 position, Text caption, Text baseFrame, Text firstIcon, Text secondIcon,
                                 float scale, int tag, Node* parent, bool startOnFirst);
  void addScrollbarFuncNew2(Node* parent, Node* layer, stage::ScrollView* list, Vec2 position, bool active);
  void scheduleScrollUpdate(Node* layer);  // the thumb follows the list
  void addSearchBar(Node* parent, float x, float y, int tag, Text name);
  void updateTextField(stage::TextField* field, bool);
  void refineInvitableList(Vec2, Text, bool) {}
  stage::Label* addNewsCell(Node* popup, Text text, Vec2 position, float = 0);  // in no parent; null without a text
  void animateCredits(Node* sender, stage::ScrollView* credits);

  // Asking friends for lives and keys (panels/friends_list.cpp)
  void addLives(Vec2 centre, Node* parent);  // hearts or keys, as fits the top popup
  void tabFunctions(Node* sender, int tab, Node* frame);
  void addFriendsList(Vec2 position, stage::Size size);
  void addInvitableList(Vec2, stage::Size, bool) {}
  void buttonRequestLives(Node* sender);
  void AskForTicketsCallback(Node* sender);
  void faceBookRequestRespond(bool failed, bool closeNow);
  void buttonSendLives(Node* sender);
  void buttonAskForKeys(Node* sender);
  void buttonGoldenTickets(Node* sender);
  void inviteBtns(Node* sender);
  void invCardFnc(Node* sender);

  // The mailbox (panels/mailbox.cpp)
  void addMailListNew(Vec2 position, stage::Size size);
  void checkIfMessageLivesMailbox();
  void buttonMailbox(Node* sender);
  void respondRequestMailbox(Text kind, bool accepted, const std::vector<std::string>& ids);
  void clearMailMessages();

  // Achievements (panels/achievements.cpp)
  void addAchievements(Node* parent, Vec2 position);

  // Balloons (panels/balloons.cpp)
  void addBalloonsBehindPopUp(Vec2 position, Node* parent, Text frame);
  void addBalloonsOnYouLose(Vec2 position, Node* parent, int = 0);
  void addPanelWithBalloonsTitleDescription(Vec2 position, Node* parent, int, Text, Text description);
  void addChestRewards(Node* parent, Vec2 position, const std::map<std::string, std::string>& rewards, int level);
  void addTouchListenerOnBalloon(Node* balloon);  // with these four
  bool onTouchBegan(stage::Touch touch, Node* balloon);
  void onTouchMoved(stage::Touch, Node*) {}
  void onTouchEnded(stage::Touch touch, Node* balloon);
  void onTouchCancelled(stage::Touch, Node*) {}

  std::vector<Node*> popupStack;  // bottom first, each tagged with its PopUpId; a layer that goes leaves it by itself
  stage::Weak<Node> popupParent;  // see parent()
  stage::Size popupSize;          // of the frame that was built last
  stage::Weak<Node> dimLayer, leaderboardStrip, blocker, touchLockLayer;
  stage::Weak<stage::Listener> touchLockListener;
  bool quitConfirmShown = false;  // giving up a balloon level has been questioned
  std::string textFieldText;      // of the field that is being edited, before its last change
  std::vector<stage::Ref<Node>> priceCells;

  Shared<std::string> fbErrorTitle, fbErrorText;  // of FACEBOOK_ERROR; from any thread
  Shared<bool> fbMultipleVariant = false;         // which FB_MULTIPLE opens; from any thread
  int friendsTab = 1;                             // 1 those who play, 2 all
  bool sendLivesMode = false, friendsSearchFlag = false, scrollThumbDragging = false;
  std::string lastSearchText;
  std::vector<Messagerequestscell*> mailMessages;  // of the MAILBOX that opened last; owned
  int mailboxReplyCount = 0;                       // since it opened
  int selectedLanguage = 1;
};
