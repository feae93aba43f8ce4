// Whatever is due on arrival, and whatever happens meanwhile, a player who answers what is shown gets the map back.
#include <random>

#include "app/settings_panel.h"
#include "economy/videos.h"
#include "popups/popup.h"
#include "tests/map/on_map.h"

using namespace stage;

namespace {

// Deals a random arrival, disturbs it twice, answers what is shown and then asks whether the map
// works. The choices draw on dice and are noted in story, so that a failure tells what led to it.
// The rounds of one seed share a game and a sequence of numbers, so repeating a late round means
// running those before it as well.
class Coincidences : public OnMap, public testing::WithParamInterface<int> {
 protected:
  void dealArrival() {
    // A value listed twice is twice as likely: 30 has two chances in nine here. The current level
    // below equals the newest one in at least half of the deals for the same reason.
    const int level = pick("level", {1, 13, 29, 30, 30, 31, 35, 42, 781});
    game().resetAllProgress(level);
    game().setcurrentLevel(pick("current", {level, level, level, 1, 29, 101001}));
    game().levelExitFlags = {flip("won"), flip("reopen"), flip("side level", 6)};
    game().setChestUnlock(flip("chest"));
    game().setQuited(flip("quit", 4));
    game().dailyOfferPending = flip("daily");
    game().achievementsOfferPending = flip("achievements");
    VideoManager::getSingleton()->noAdsPopupRequested = flip("no ads", 6);
    for (const char* flag : {key::chestForFirstTime, key::isBalloonFirstTime1, key::isBalloonFirstTime2,
                             key::isFirstTimeBuy, key::isPortalLocked, key::isFireworksTutStart,
                             key::isFireworksTutMoreGifts, key::isMoonTutStart, key::isMoonTutMoreGifts}) {
      store::set(flag, flip(flag));
    }
    game().resetChestScoresForLevel(101001);
    if (flip("chest won", 5)) winChest(1, 2);
    if (flip("no lives", 4)) losesAllLives();

    // The rounds share one game, so the event of the round before is ended before a new state is
    // dealt.
    events().expire();
    events().setIsParallel(false);
    store::set(key::parallelState, pick("event state", {PARALLEL_IDLE, PARALLEL_READY, PARALLEL_READY}));
    // Two rounds in three stop here and arrive on the main map.
    if (!flip("in event", 3)) return;
    playEvent(pick("event", {EVENT_VIPPAS_ROOM, EVENT_FIREWORK, EVENT_MOON}), pick("at", {1, 3, 5, 11, 18}));
    // This has to follow playEvent, which stores the floors behind the player as claimed.
    if (flip("floors unclaimed")) store::set(key::fireworkFloor, 1);
    // The counters are numbered from 0, so 2 and 10 belong to the event levels 3 and 11, both of
    // which can be dealt above.
    for (int gate : {2, 10}) {
      events().setFireworksCounter(gate, 9);
      events().setMoonCounter(gate, 9);
    }
  }

  // The uneven delays let the disturbance fall before, during or after what the arrival shows. The
  // taps go to fixed points of the screen, whatever lies on top there at that moment.
  void interrupt() {
    pass(pick("after", {0.f, 0.1f, 0.2f, 0.3f, 0.9f, 1.f, 3.4f, 4.9f}));
    auto& popups = *PopUpManager::getSingleton();
    const std::pair<const char*, std::function<void()>> interruptions[] = {
        {"gear",
         [&] {
           tap({20, 20});
         }},
        {"daily button",
         [&] {
           tap({view::size().w - 30, 25});
         }},
        {"lives",
         [&] {
           tap({60, view::size().h - 20});
         }},
        {"drag",
         [&] {
           drag({20, 300}, {20, 150});
         }},
        {"back key", [] { input::key(Key::back); }},
        {"news", [&] { popups.ShowPopUp(PURCHASE_FAIL); }},
        {"news for all popups", [&] { popups.removeAllAndPopCallback(nullptr, PURCHASE_FAIL); }},
        {"days away", [&] { away(300000); }},
        {"answer", [&] { answer(); }},
    };
    const auto& [name, happen] = interruptions[dice() % std::size(interruptions)];
    story += std::string(name) + "; ";
    happen();
  }

  // False when nothing asks for an answer.
  bool answer() {
    // Away from the map there is nothing to press, but the answer counts as given, so that the
    // caller keeps waiting instead of taking the silence for the end.
    if (!MapLayer::onScreen()) return true;
    if (map().underPopUp()) {
      // A popup that hides its close item has to be left by its own button. If neither button is
      // found, the result is false and the caller tries again later.
      if (!Popup::top()->closeItem->visible) return press("Claim!") || press("Let's Play!");
      input::key(Key::back);
      return true;
    }
    if (press("x_button.png")) return true;
    if (sight::shows("settings/plus.png")) return press("settings/button.png");
    const auto hand = sight::find("chest_tut_hand.png");
    if (hand) tap(hand->node->position - Vec2{0, 25});
    return hand || press("Skip");
  }

  // There may be no button for the newest level, as with 781 on a road of 780, and then there is
  // nothing to be unlocked. In ticket mode a locked newest level is accepted too.
  bool allWorks() {
    MapLevel* newest = map().levelButton(map().progressLevel);
    return map().child<Settings>(SETTINGS_TAG)->gearMenu->enabled && isFree() &&
           (!newest || map().ticketMode || newest->levelState != LEVEL_LOCKED);
  }

  // The test parameter is the seed, so running the same parameter again deals the same rounds.
  std::mt19937 dice{unsigned(GetParam())};
  std::string story;

 private:
  bool press(const char* words) {
    const auto button = sight::button(words);
    if (button) tap(button->at);
    return button.has_value();
  }

  bool flip(const char* name, int oneIn = 2) {
    const bool yes = dice() % oneIn == 0;
    if (yes) story += std::string(name) + "; ";
    return yes;
  }

  template <class T>
  T pick(const char* name, std::initializer_list<T> choices) {
    const T choice = choices.begin()[dice() % choices.size()];
    story += std::string(name) + " " + testing::PrintToString(choice) + "; ";
    return choice;
  }
};

TEST_P(Coincidences, NeverLeaveTheMapLocked) {
  begin(35);
  for (int round = 0; round < 12; ++round) {
    story.clear();
    dealArrival();
    comeBack();
    interrupt();
    interrupt();
    // One popup may follow another after a pause, so it takes three quiet waits in a row, six
    // seconds, to count as finished. If answers are needed at the first two waits, the loop ends
    // after the fifth. Twenty waits are the limit, and a map that still asks for something then
    // fails the check below.
    for (int waited = 0, quiet = 0; waited < 20 && quiet < 3; ++waited) {
      pass(2);
      quiet = answer() ? 0 : quiet + 1;
    }
    EXPECT_TRUE(!answer() && allWorks()) << story << "\n" << sight::describe();
  }
}

// The end of the range is excluded, so the seeds are 1, 2 and 3, which makes 36 arrivals.
INSTANTIATE_TEST_SUITE_P(, Coincidences, testing::Range(1, 4));

}  // namespace
