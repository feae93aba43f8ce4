/*
 * Drives the popup manager through openings, closings, answers of the store and changes of scene,
 * and checks which popups are left. The tests start a game from a script, open popups by id, then
 * compare the ids that are showing, listed from the lowest to the top one, or only the top or
 * bottom id. `isAtRest` is the shared check that no layer, dark background or touch lock is left
 * over; it fails while the top popup is still on its way in or out.
 */
#include <random>
#include <set>

#include "economy/lives.h"
#include "economy/purchases.h"
#include "platform/tickets.h"
#include "tests/popups/popups.h"
#include "tests/popups/specimens.h"

using namespace stage;

namespace {

// Nothing is locked, the top popup stands in the middle, and the screen is dark exactly while one is open.
testing::AssertionResult isAtRest() {
  auto& manager = popups();
  int layers = 0, dims = 0;
  for (Node* child : scene()->children()) {
    layers += child->z() == POPUP_LAYER_Z;
    dims += child->z() == POPUP_DIM_Z;
  }
  const Popup* top = Popup::top();
  // Without a strip this holds; with one, some open popup must have use for it, though not
  // necessarily the top one.
  const bool stripIsRight = !manager.leaderboardStrip || std::ranges::any_of(sight::popups(), hasFriendsStrip);
  // The comparison with null counts as 0 or 1: three open popups need three layers but still one
  // dark background, and an empty stack needs none of either.
  if (layers == std::ssize(manager.popupStack) && dims == (top != nullptr) && stripIsRight &&
      !(manager.touchLockListener && manager.touchLockListener->on) &&
      (!top || (!top->leaving && std::abs(top->position.x) < 0.1f && top->scale == 1.f)))
    return testing::AssertionSuccess();
  return testing::AssertionFailure() << layers << " layers and " << dims << " dark backgrounds\n" << sight::describe();
}

TEST_F(Popups, SomeAreRefusedAndSomeMakeRoom) {
  // `left` is what remains, lowest first. In the fourth case WIN takes the place of the store and
  // FACEBOOK_LOADING goes when VIDEO_FAIL opens, which leaves WIN and VIDEO_FAIL. Negative ids
  // open nothing.
  const struct {
    std::vector<int> opened, left;
  } cases[] = {
      {{LEVEL_START, LEVEL_START}, {LEVEL_START}},
      {{FACEBOOK_PROGRESS_CHANGED}, {FACEBOOK_PROGRESS_CHANGED}},
      {{EXIT, FACEBOOK_PROGRESS_CHANGED}, {EXIT}},
      {{GEM_STORE, WIN, FACEBOOK_LOADING, VIDEO_FAIL}, {WIN, VIDEO_FAIL}},
      {{FACEBOOK_LOADING, VIDEO_FAIL}, {VIDEO_FAIL}},
      {{FACEBOOK_SHARE_VICTORY, FREE_GEMS, WIN}, {FREE_GEMS, WIN}},
      {{-1, -4, INT_MIN}, {}},
      {{0, 1, 2, POPUP_BLOCKER_TAG, POPUP_DIM_TAG, INT_MAX}, {0, 1, 2, POPUP_BLOCKER_TAG, POPUP_DIM_TAG, INT_MAX}},
  };
  begin("player 12");
  for (const auto& [opened, left] : cases) {
    for (int id : opened) open({id});
    // Two ids of the last case equal the tags of the blocker and the dark background, so taking
    // the blocker away must not take the popup with the same number.
    popups().removeBlocker();
    EXPECT_EQ(sight::popups(), left);
    EXPECT_TRUE(isAtRest());
    popups().clearPopUps();
    EXPECT_TRUE(isAtRest());
  }
}

TEST_F(Popups, NoneOpensOnTheLoadingScreen) {
  PLAY("player 12");
  ASSERT_TRUE(passUntil([] { return sight::screen() == "loading"; }));
  popups().ShowPopUp(GEM_STORE);
  EXPECT_THAT(sight::popups(), IsEmpty());
}

TEST_F(Popups, ClosingBringsBackThePopupBelowAndItsStrip) {
  begin("player 12");
  open({LEVEL_START, VIDEO_FAIL});
  // Both texts belong to LEVEL_START, which must not show through while VIDEO_FAIL lies over it.
  EXPECT_FALSE(sight::shows("Play!") || sight::shows("Play with Friends!"));
  PLAY("press OK; wait 0.3");
  EXPECT_TRUE(sight::shows("Play!") && sight::shows("Play with Friends!"));
  PLAY("key back; wait 0.3; absent Play with Friends!");
  EXPECT_THAT(sight::popups(), IsEmpty());
  EXPECT_TRUE(isAtRest());
}

TEST_F(Popups, TheBackKeyWaitsForTheEntranceAndCannotCloseEverything) {
  begin("player 12");
  // No time is given between the opening of popup 117, which is VIDEO_FAIL, and the key, so the
  // key falls into the entrance and must do nothing.
  PLAY("popup 117; key back; wait 1");
  EXPECT_THAT(sight::popups(), ElementsAre(VIDEO_FAIL));
  for (int id : {GEM_STORE, FACEBOOK_LOADING}) {
    open({id});
    PLAY("key back; wait 1");
    EXPECT_EQ(popups().topId(), id);
  }
}

TEST_F(Popups, OneThatOpensWhileTheSceneChangesGoesWithTheOldScene) {
  begin("player 12");
  open({LEVEL_START});
  popups().buttonRestartMap();
  // Both calls come before another frame has passed since the restart was asked for, and what they
  // open must not outlive the old scene.
  popups().ShowPopUp(VIDEO_FAIL);
  popups().purchaseFailed();
  pass(0.1f);
  EXPECT_THAT(sight::popups(), IsEmpty());
  pass(3);
  // Clearing and opening once more shows that the manager has kept nothing of the old scene: a
  // leftover would upset the counts in `isAtRest`.
  popups().clearPopUps();
  open({EXIT});
  EXPECT_TRUE(isAtRest());
}

TEST_F(Popups, TheBoardUnderANewBoosterThawsByEveryRoad) {
  begin("player 12; level 11; autoplay 0");
  // The probe drifts to the right for as long as the actions of the screen run, so a frozen board
  // shows as a position that has not changed after half a second.
  Node* probe = popups().screen()->add(make<Node>());
  probe->run(forever(moveBy({1, 0}, 1)));
  auto moves = [&] {
    const float before = probe->position.x;
    pass(0.5f);
    return probe->position.x > before;
  };
  // Decides which booster the popup hands out, here the one counted in `rowCount`, which grows by
  // 3 at each opening.
  inventory().currentItemType = ITEM_ROW;
  // Closing the popup and clearing the whole stack are separate ways out, and each must let the
  // board run again. The second round also shows that a thawed board can be frozen anew.
  for (auto road : {&PopUpManager::closeCallback, &PopUpManager::clearPopUps}) {
    const int before = inventory().rowCount;
    open({POWERUP_UNLCOKED});
    EXPECT_EQ(inventory().rowCount, before + 3);
    EXPECT_FALSE(moves());
    (popups().*road)(nullptr);
    EXPECT_TRUE(moves());
  }
}

// Openings, closings and answers of the store in any order and at any moment.
TEST_F(Popups, EveryOrderOfEventsComesToRest) {
  constexpr int ids[] = {LEVEL_START, GEM_STORE,          FACEBOOK_LOADING, GET_LIVES,
                         DAILY_SPIN,  MAGICAL_DEAL_OFFER, VIDEO_FAIL};
  // The fixed seed gives the same events and pauses on each run, so a failing round can be
  // repeated.
  std::mt19937 random(7);
  auto any = [&] { return ids[random() % std::size(ids)]; };
  // Opening is listed twice and so comes up in 2 of 12 draws, which keeps the stack from being
  // empty too often.
  const std::function<void()> events[] = {
      [&] { popups().ShowPopUp(any()); },
      [&] { popups().ShowPopUp(any()); },
      [&] { popups().removeCurrentAndPopCallback(nullptr, any()); },
      [&] { popups().removeCurrent2AndPopCallback(nullptr, any()); },
      [&] { popups().removeAllAndPopCallback(nullptr, any()); },
      [&] { popups().purchaseSuccesfull(random() % 2 ? PurchaseKind::offer : PurchaseKind::gems); },
      [] { popups().purchaseFailed(); },
      [] { popups().closeCallback(); },
      [] { popups().executeCloseCallbackOfLastPopUp(); },
      [] { popups().removeAllCallback(); },
      [] { popups().removeAllExceptFrontLayer(); },
      [] { popups().reload(); },
  };
  begin("player 12");
  for (int round = 0; round < 120; ++round) {
    for (int i = 0; i < 6; ++i) {
      events[random() % std::size(events)]();
      // About a third of the events follow one another without time between them; the others wait
      // up to 11/60 of a second, often too short for an animation to end.
      pass(random() % 3 == 0 ? 0 : random() % 12 / 60.f);
    }
    pass(1.8f);
    // The stack is not cleared between rounds, so each builds on what the last one left; the test
    // stops at the first failure because later rounds would only inherit it.
    ASSERT_TRUE(isAtRest()) << "round " << round;
  }
}

TEST_F(Popups, NewsFromOutsideLeavesAFinishedLevelItsWayOn) {
  const std::function<void()> news[] = {
      [] { popups().purchaseSuccesfull(PurchaseKind::gems); },
      [] { popups().purchaseSuccesfull(PurchaseKind::offer); },
      [] { popups().removeAllAndPopCallback(nullptr, VIDEO_FAIL); },
      [] {
        for (int id : {FACEBOOK_LOADING, VIDEO_FAIL}) popups().ShowPopUp(id);
      },
  };
  begin("player 12; level 11");
  // These two popups carry the choices that lead on from the level. Even the call that removes all
  // must keep them at the bottom, or the player would be left with a finished board.
  for (int id : {WIN, ABOUT_TO_LOSE}) {
    for (const auto& arrive : news) {
      open({id});
      arrive();
      pass(2);
      EXPECT_EQ(popups().bottomId(), id);
      popups().clearPopUps();
    }
  }
}

// The parameter is the script that `begin` plays, so the same checks run on different screens.
struct LatePurchase : Popups, testing::WithParamInterface<const char*> {};

// Whatever is on top when the store answers stays, and can be used once the thanks have been read.
TEST_P(LatePurchase, TakesNoPopupAwayButTheOfferThatIsSold) {
  // The pairs for which the popup on top has to go. MAGICAL_DEAL_OFFER goes when an offer is
  // bought, but stays when gems are.
  const std::set<std::pair<int, PurchaseKind>> sold = {{MAGICAL_DEAL_OFFER, PurchaseKind::offer},
                                                       {BALLOON_DEAL_OFFER, PurchaseKind::offer},
                                                       {REMOVE_ADS_OFFER, PurchaseKind::adsOff}};
  // Several specimens may show the same popup in different variants; the set tries each id once.
  std::set<int> ids;
  for (const Specimen& specimen : specimens()) ids.insert(specimen.id);
  ids.erase(FACEBOOK_LOADING);           // it goes with the next popup, whichever that is
  ids.erase(FACEBOOK_PROGRESS_CHANGED);  // it opens over no other
  begin(GetParam());
  for (int id : ids) {
    for (auto kind : {PurchaseKind::gems, PurchaseKind::offer, PurchaseKind::lobbyOffer, PurchaseKind::adsOff}) {
      if (kind == PurchaseKind::lobbyOffer && id == SPECIAL_DEAL_OFFER) continue;  // the map is built anew
      SCOPED_TRACE(testing::Message() << "popup " << id << ", purchase " << int(kind));
      LivesCounter::getSingleton()->replenishAllLives();
      open({LEVEL_START, id});
      popups().purchaseSuccesfull(kind);
      pass(1.5f);
      // Gems bring a popup of thanks over the one being tested, which has to be closed first. When
      // the thanks are themselves the popup being tested, pressing OK would close the very thing
      // to be checked.
      if (kind == PurchaseKind::gems && id != PURCHASE_GEMS_DONE) {
        EXPECT_EQ(popups().topId(), PURCHASE_GEMS_DONE);
        PLAY("press OK; wait 0.5");
      }
      // Comparing two truths checks both directions: a sold offer must be gone, and anything else
      // must still be on top.
      EXPECT_EQ(popups().topId() == id, !sold.contains({id, kind}));
      EXPECT_TRUE(isAtRest() && !popups().topFrame()->isSuspended());
      EXPECT_EQ(popups().bottomId(), LEVEL_START);
      popups().clearPopUps();
    }
  }
}

INSTANTIATE_TEST_SUITE_P(, LatePurchase, testing::Values("player 30", "player 30; level 22; autoplay 0"));

TEST_F(Popups, ALatePurchaseLeavesTheWayThroughAnOpenPortal) {
  begin("player 31; set chestForFirstTime false; set isBalloonFirstTime1 false; set parallel_state 4");
  TicketManager::getSingleton()->unlockPortal(PORTAL_BY_WAITING);
  EXPECT_TRUE(sight::shows("SALE!"));
  // Both answers arrive before any time has passed since the portal was unlocked.
  inAppManager::getSingleton()->purchaseSuccesfull("OFFER03");
  popups().purchaseSuccesfull(PurchaseKind::gems);
  PLAY("until purchased successfully!; wait 1; press OK; wait 2");
  EXPECT_FALSE(sight::shows("SALE!"));
  PLAY("press OK; wait 6; press 31; until Level 31");
}

TEST_F(Popups, EveryOtherVisitOfTheStoreEndsInADealOnceItsPriceIsKnown) {
  begin("player 12");
  auto dealFollows = [&] {
    open({GEM_STORE});
    EXPECT_TRUE(play("press x_button.png; wait 1"));
    const bool deal = popups().topId() == MAGICAL_DEAL_OFFER;
    popups().clearPopUps();
    return deal;
  };
  // Without prices there is no deal. Once they are set, the next visit ends without one and the
  // visit after that with one.
  EXPECT_FALSE(dealFollows());
  inAppManager::getSingleton()->setProductVectorData("1#2#3#4#5#6#7#8#9#10#11", "");
  EXPECT_FALSE(dealFollows());
  EXPECT_TRUE(dealFollows());
}

TEST_F(Popups, ADoubleTapOpensTheStoreOrClosesIt) {
  begin("player 12");
  open({GEM_STORE});
  const Vec2 corner = sight::button("x_button.png").value().at;  // the gem counter lies there too
  popups().clearPopUps();
  // 0 stands for no popup below, so the double taps are tried on the bare map and over
  // BUY_BOOSTER.
  for (int below : {0, int(BUY_BOOSTER)}) {
    if (below) open({below});
    // The first pair of taps opens the store, and its second tap must not close it again. The next
    // pair closes it, and its second tap must not reopen it through the gem counter.
    for (bool opens : {true, false}) {
      pass(1);
      input::tap(corner);
      pass(0.25f);
      input::tap(corner);
      pass(1);
      EXPECT_EQ(popups().topId() == GEM_STORE, opens);
    }
  }
}

TEST_F(Popups, ADoubleTapOnACloseButtonPressesNothingBelowIt) {
  begin("player 30");
  // The time runs from the first touch to the second tap, and the finger lifts after 0.1. So the
  // second tap follows the release by 0.1, 0.25 and 0.4 seconds, and only the last may open the
  // popup again.
  for (auto [seconds, opensAgain] : {std::pair{0.2f, false}, {0.35f, false}, {0.5f, true}}) {
    open({ACHIEVEMENTS});
    const Vec2 close = sight::button("x_button.png").value().at;  // the map's button for them lies there too
    input::down(0, close);
    pass(0.1f);
    input::up(0, close);
    pass(seconds - 0.1f);
    input::tap(close);
    pass(1);
    EXPECT_EQ(popups().topId() == ACHIEVEMENTS, opensAgain) << seconds;
  }
}

TEST_F(Popups, TextFieldsStopGrowingButAlwaysShrink) {
  begin("player 12");
  for (auto [tag, most] : {std::pair{1, 55}, {2, 255}}) {
    auto* field = scene()->add(make<TextField>("", "Arial", 12, Size{100, 20}, Align::left), 0, tag);
    popups().watchTextField(field);
    field->attach();
    // 300 is more than either limit. The letter takes two bytes in UTF-8, so a limit counted in
    // bytes would stop the field too early.
    for (int i = 0; i < 300; ++i) input::type("ü");
    EXPECT_EQ(letters(field->text()), most);
    input::erase();
    EXPECT_EQ(letters(field->text()), most - 1);
  }
}

}  // namespace
