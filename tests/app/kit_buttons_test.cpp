// Labels, items and buttons.
#include "economy/popup_id.h"
#include "economy/purchases.h"
#include "economy/videos.h"
#include "platform/sync_interface.h"
#include "tests/app/kit.h"

using namespace stage;
using namespace HelperAdd;

// Drives the labels, menu items and buttons of the kit through simulated touches and simulated
// time. Most tests put one control on the fixture's screen, press at a shared point in its middle
// and let seconds pass, then look at the callback's count, the sounds heard, the popups or the
// frames in sight. The order of touch and time matters, because buttons animate, ignore quick
// repeats and look for prices and videos as time goes by.
constexpr Vec2 middle{160, 280};

TEST_F(Kit, AFirstWordIsCutAfterElevenBytesButNotInsideACharacter) {
  // "Christopher" has exactly 11 bytes and already gets the dot, while "Alexandria" with 10 does
  // not. The é fills bytes 11 and 12 and the € bytes 11 to 13, so a cut after byte 11 would split
  // them; the character is kept whole and only what follows it is dropped.
  const std::pair<const char*, const char*> cases[] = {
      {" \t Anna Smith", "Anna"},      {"Alexandria\nB", "Alexandria"},  {"Christopher Lee", "Christopher."},
      {"Alexandriaé", "Alexandriaé."}, {"Alexandria€s", "Alexandria€."}, {"  ", ""}};
  for (const auto& [name, shown] : cases) EXPECT_EQ(addText(screen, {}, name, {.fit = Fit::firstWord})->text(), shown);
}

TEST_F(Kit, LabelsShrinkToFitAndNeverGrow) {
  const std::string words = "A rather long line of words";
  const Size natural = addText(screen, {}, words)->size;
  Label* roomy = addText(screen, {}, words, {.size = 30, .fit = Fit::box, .box = {1000, 1000}});
  EXPECT_EQ(roomy->box().size, natural);
  // A tall box is filled to 80 % of its height, 8 of 10, and a width to 85 %, 85 of 100. The box
  // height of 1 in the width case has no effect.
  EXPECT_NEAR(addText(screen, {}, words, {.fit = Fit::tallBox, .box = {1000, 10}})->box().size.h, 8, 0.01);
  EXPECT_NEAR(addText(screen, {}, words, {.fit = Fit::width, .box = {100, 1}})->box().size.w, 85, 0.01);
  // An empty text has no width to divide by, so its scale must stay 1.
  EXPECT_EQ(addText(screen, {}, "", {.fit = Fit::box, .box = {10, 10}})->scale, Scale(1));

  // The function returns the factor and leaves the label's scale alone. It measures the unscaled
  // text: at scale 3 the answers are still 1 and 0.5.
  roomy->scale = 3;
  EXPECT_EQ(scaleTextToFit(roomy, 1000, 1000), 1);
  EXPECT_EQ(roomy->scale, Scale(3));
  EXPECT_FLOAT_EQ(scaleTextToFit(roomy, natural.w / 2), 0.5f);
  EXPECT_FLOAT_EQ(scaleTextToFit(roomy, natural.w * 0.7f, natural.h), 0.5f);  // two lines in the height of one
}

TEST(Texts, AreFilledInWithoutPrintf) {
  EXPECT_EQ(formatted("Level %d of 100%%", 7), "Level 7 of 100%");
  // Only the first placeholder has a value. The "%d" that the value brings along is not filled in
  // again, and placeholders left over stay as they are written.
  EXPECT_EQ(formatted("%s and %s %n %", "50%d"), "50%d and %s %n %");
}

TEST_F(Kit, AButtonClicksShrinksAndComesBackHoweverFastItIsTapped) {
  int presses = 0;
  auto* button = addButton(screen, middle, "Play", {.scale = 0.8f}, [&] { ++presses; });
  input::down(0, middle);
  pass(0.2f);
  // Held down, the button shrinks to nine tenths of its own scale: 0.8 * 0.9 = 0.72.
  EXPECT_FLOAT_EQ(button->scale.x, 0.72f);
  EXPECT_TRUE(button->getSelectedImage()->visible);
  EXPECT_EQ(heard, std::vector<std::string>{"sound_effects_android/buttons.ogg"});
  input::up(0, middle);
  // These taps arrive 0.05 seconds apart, while the button is still moving. If it took its current
  // scale for its resting one, it would end smaller than 0.8. The release above and five taps make
  // six presses.
  for (int i = 0; i < 5; ++i) {
    pass(0.05f);
    input::tap(middle);
  }
  pass(0.2f);
  EXPECT_EQ(presses, 6);
  EXPECT_EQ(button->scale, Scale(0.8f));
  EXPECT_FALSE(button->getSelectedImage()->visible);

  button->setDisabledImage(make<Sprite>("blue_button.png"));
  button->setEnabled(false);
  tap(middle);
  // A disabled button refuses the forced call as well as the touch.
  button->forceExecuteCallback();
  EXPECT_EQ(presses, 6);
  EXPECT_TRUE(sight::shows("blue_button.png"));
  EXPECT_FALSE(sight::shows("green_button.png"));
}

TEST_F(Kit, AButtonWhoseCallbackWasTakenAwayDoesNothing) {
  // The old callback fails the test if it still runs, and the tap must not call the empty one.
  addButton(screen, middle, "Play", {}, [] { ADD_FAILURE(); })->setCallback({});
  EXPECT_NO_THROW(tap(middle));
}

TEST_F(Kit, AnItemTakesTheSizeOfANewPictureAndKeepsOneThatIsGivenTwice) {
  auto* picture = make<Sprite>("green_button.png");
  auto* item = CustomMenuItemSprite::create(picture, picture, picture);
  // The picture is already the item's child and serves all three states, so setting it again must
  // neither drop it nor add it twice.
  item->setNormalImage(picture);
  EXPECT_EQ(item->children(), std::vector<Node*>{picture});
  item->setFrame("x_button.png");
  EXPECT_EQ(item->size, frameSize("x_button.png"));
  // The empty prefix matches every frame name, so this counts all sprites directly under the item.
  EXPECT_EQ(countSprites(item, ""), 2);
}

TEST_F(Kit, APermissionButtonIgnoresDoubleTapsAndTapsDuringASync) {
  int presses = 0;
  addButtonPermission(screen, middle, "Ask", {}, [&] { ++presses; });
  input::tap(middle);
  pass(0.08f);
  // This tap comes 0.08 seconds after the first and is ignored; the next, at 0.13, counts. The
  // ignored tap does not start the wait anew, or the third, only 0.05 seconds later, would be lost
  // too.
  input::tap(middle);
  EXPECT_EQ(presses, 1);
  pass(0.05f);
  input::tap(middle);
  EXPECT_EQ(presses, 2);

  // The pause lets the wait for double taps run out, so that only the sync can be what stops the
  // next tap.
  pass(1);
  SyncInterface::getSingleton()->isSyncRunning = true;
  tap(middle);
  EXPECT_EQ(presses, 2);
}

struct MissingNeed : Kit, testing::WithParamInterface<std::pair<Needs, int>> {};

TEST_P(MissingNeed, OpensItsPopupInsteadOfActing) {
  const auto [needs, popup] = GetParam();
  addButtonPermission(screen, middle, "Ask", {.needs = needs}, [] { ADD_FAILURE(); });
  tap(middle);
  EXPECT_EQ(sight::popups(), std::vector{popup});
}

// When several needs are missing, the popup is that of the first: network before session, session
// before friends permission.
INSTANTIATE_TEST_SUITE_P(Offline, MissingNeed,
                         testing::Values(std::pair{Needs{.network = true, .socialSession = true}, FACEBOOK_ERROR},
                                         std::pair{Needs{.socialSession = true, .friendsPermission = true},
                                                   FACEBOOK_LOGIN},
                                         std::pair{Needs{.friendsPermission = true}, FACEBOOK_NO_FRIENDS_PERMISSION}));

TEST_F(Kit, AStorePriceButtonWakesWhenItsPriceArrives) {
  auto* button = addButtonLoadingAsynch(screen, middle, Product::gems2, {.frame = "green_button"});
  pass(1.5f);
  EXPECT_EQ(button->opacity, 100);
  tap(middle);
  EXPECT_EQ(sight::popups(), std::vector<int>{FACEBOOK_ERROR}) << "there is no network";
  // Prices come as one text split by "#", and this product takes the second of the eleven. The
  // button finds it by itself within the next second.
  inAppManager::getSingleton()->setProductVectorData("$1#$2#$3#$4#$5#$6#$7#$8#$9#$10#$11", "");
  pass(1);
  EXPECT_EQ(button->opacity, 255);
  EXPECT_TRUE(sight::shows("$2"));
}

TEST_F(Kit, AVideoButtonHidesWhileThereIsNoVideo) {
  auto* button = addButtonVideo(screen, middle, REWARDED_GEMS, {.keepChecking = true});
  // With `keepChecking` the button is made even without a video, and merely hidden.
  ASSERT_TRUE(button);
  pass(0.1f);
  EXPECT_FALSE(button->visible);
}

// Level 17 is the last without the button. The plain game fixture is used because the kit's own
// starts its player at 18.
TEST_F(Game, ThereIsNoVideoButtonBeforeLevelEighteen) {
  becomePlayer(17);
  launch();
  auto* parent = make<Node>();
  EXPECT_EQ(addButtonVideo(parent, middle, REWARDED_MOVES), nullptr);
  EXPECT_TRUE(parent->children().empty());
}
