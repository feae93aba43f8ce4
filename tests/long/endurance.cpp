// Plays round after round of map, popups and level, with pictures drawn and sounds decoded, and proves that the process
// neither grows nor slows down.
//
// The Java machine gets a small heap of fixed size, all of it in memory from the start. So its garbage is not taken
// for growth, and objects that the game never lets go of end the run.
#include <GLES2/gl2.h>
#include <malloc.h>
#include <unistd.h>

#include <algorithm>
#include <ctime>
#include <fstream>
#include <random>

#include "app/transition.h"
#include "board/scene/game_scene.h"
#include "core/words.h"
#include "economy/inventory.h"
#include "economy/lives.h"
#include "economy/parallel_events.h"
#include "host/board_steps.h"
#include "host/script.h"
#include "host/sight.h"
#include "map/map_layer.h"
#include "popups/popup.h"
#include "stage/stage.h"
#include "state/keys.h"
#include "state/level_numbers.h"
#include "state/shared_game_data.h"

using namespace stage;

namespace {

constexpr double mostGrowth = 10, mostMemory = 350;  // MB
constexpr double javaMachine = 60;                   // MB on top of that: its libraries, its code and that heap
constexpr double noise = 1.3;                        // by which the time of the same frames differs on a busy machine

constexpr PopUpId popupsOnMap[] = {
    LEVEL_START,      BUY_BOOSTER,      GEM_STORE,          GET_LIVES,          DAILY_SPIN,
    ACHIEVEMENTS,     MAILBOX,          MORE_SETTINGS,      SELECT_LANGUAGE,    REQUEST_LIVES,
    REQUEST_TICKETS,  NEW_INVITE,       FACEBOOK_LOGIN,     FACEBOOK_BENEFITS,  RATE_US,
    FEEDBACK,         NEWS_FEEDS,       FREE_GEMS,          MAGICAL_DEAL_OFFER, SPECIAL_DEAL_OFFER,
    REMOVE_ADS_OFFER, BALLOON_POP_INFO, PARALLEL_START,     PARALLEL_PRIZE,     PURCHASE_GEMS_DONE,
    PURCHASE_FAIL,    UNLOCK_PORTAL,    FACEBOOK_UNLOCK_NEW};
constexpr PopUpId popupsOnBoard[] = {EXIT, ABOUT_TO_LOSE, LOSE, BUY_BOOSTER};

// The processor time of a frame's two halves, in ms, and for each that of a fixed piece of work of its kind, done
// between the frames: on a shared machine the same work takes up to twice as long from one minute to the next.
struct Pace {
  double moving, drawing, sorting, filling;

  Pace onMachineOf(const Pace& other) const {
    return {moving * other.sorting / sorting, drawing * other.filling / filling, other.sorting, other.filling};
  }
  bool isSlowerThan(const Pace& other) const {
    constexpr double unfelt = 0.02;  // an idle screen moves in microseconds, which differ by more than the noise
    return moving > other.moving * noise + unfelt || drawing > other.drawing * noise;
  }
};

struct Figures {
  double memory, heap;  // MB: all that the process holds, and what is allocated
  Pace map, board;
};

double residentMegabytes() {
  long all = 0, resident = 0;
  std::ifstream("/proc/self/statm") >> all >> resident;
  return double(resident * sysconf(_SC_PAGESIZE)) / 1e6;
}

// Of this thread, which also fills the pixels: those of the sound and of Java do not count.
double millisecondsOf(void (*work)()) {
  timespec start, end;
  clock_gettime(CLOCK_THREAD_CPUTIME_ID, &start);
  work();
  clock_gettime(CLOCK_THREAD_CPUTIME_ID, &end);
  return double(end.tv_sec - start.tv_sec) * 1e3 + double(end.tv_nsec - start.tv_nsec) / 1e6;
}

void sortRandomNumbers() {
  std::vector<unsigned> numbers(30000);
  std::ranges::generate(numbers, std::minstd_rand());
  std::ranges::sort(numbers);
}

void drawToTheEnd() {
  draw();
  glFinish();
}

void fillScreenTwice() {
  view::clear();
  Painter painter;
  for (int layer = 0; layer < 2; ++layer) painter.fill(view::size(), Blend::normal);
  painter.flush();
  glFinish();
}

// Without a graphics card, filling all pixels would take three quarters of the run's time. Pictures are still decoded,
// sent and drawn from.
void fillOnlyACorner(bool on) {
  glScissor(0, 0, 64, 64);
  (on ? glEnable : glDisable)(GL_SCISSOR_TEST);
}

Pace timeFrames() {
  constexpr int samples = 40;
  Pace pace{};
  for (int sample = 0; sample < samples; ++sample) {
    pace.moving += millisecondsOf([] { pass(0.25f); }) / 15 / samples;
    pace.drawing += millisecondsOf(drawToTheEnd) / samples;
    pace.sorting += millisecondsOf(sortRandomNumbers) / samples;
    pace.filling += millisecondsOf(fillScreenTwice) / samples;
  }
  return pace;
}

class Veteran {
 public:
  Veteran(Session& session, int seed) : session(session), dice(seed) {
    session.becomePlayer(780);
    for (const char* lesson : {key::chestForFirstTime, key::isBalloonFirstTime1, key::isBalloonFirstTime2}) {
      store::set(lesson, false);
    }
    store::set(key::parallelState, PARALLEL_READY);
    if (session.javaSide) session.javaSide->tell("session on");
    session.launch();
    game().dailyOfferPending = game().achievementsOfferPending = false;
    fillOnlyACorner(true);
    drawNowAndThen();
    session.arrive();
    tourMap();
  }

  void playRound() {
    const int level = chooseLevel();
    goToMap();
    session.drag({2, 280}, {2, float(80 + below(400))});
    for (int shown = 0; shown < 3; ++shown) lookAt(popupsOnMap[below(std::size(popupsOnMap))]);
    if (below(10) == 0) session.away(below(3600));

    LivesCounter::getSingleton()->replenishAllLives();
    openLevel(session, level);
    if (below(8) == 0) return win();
    for (int moves = 0; moves < 3 && playBestMove(session);) ++moves;
    if (awaitTurn(session)) lookAt(popupsOnBoard[below(std::size(popupsOnBoard))]);
  }

  // Always on the same two screens.
  Figures measure() {
    Figures figures;
    goToMap();  // after a win it offers the next level, which must not lie over the map that is timed
    measuring = true;
    fillOnlyACorner(false);
    events().setParallelEventNum(1);
    events().startPlay();
    events().setIsParallel(false);
    popups().clearPopUps();
    srand48(1);
    openLevel(session, 100);
    awaitTurn(session);
    figures.board = timeFrames();
    goToMap();
    figures.map = timeFrames();
    figures.memory = residentMegabytes();
    figures.heap = double(mallinfo2().uordblks + mallinfo2().hblkhd) / 1e6;
    fillOnlyACorner(true);
    measuring = false;
    return figures;
  }

 private:
  static SharedGameData& game() { return *SharedGameData::getSingleton(); }
  static ParallelManager& events() { return *ParallelManager::getSingleton(); }
  int below(size_t limit) { return int(dice() % limit); }

  // Besides each map and popup. Without a graphics card every frame would take too long.
  void drawNowAndThen() {
    post([this] {
      if (!measuring && ++frames % 150 == 0) draw();
      drawNowAndThen();
    });
  }

  // A sheet of the map is decoded when it is first drawn, and then stays. That is no growth, so all come before
  // round 1.
  void tourMap() {
    for (int level = 1; level < 780; level += 26) {
      game().setcurrentLevel(level);
      goToMap();
    }
    for (int event = 1; event <= 8; ++event) {
      enterEvent(event, 1);
      goToMap();
    }
  }

  void enterEvent(int event, int level) {
    events().setParallelEventNum(event);
    events().startPlay();
    events().setIsParallel(true);
    events().setParallelProgressLevel(level);
    events().setParallelCurrentLevel(level);
  }

  // And the world in which it lies.
  int chooseLevel() {
    events().setIsParallel(below(4) == 0);
    if (!events().getIsParallel()) {
      game().setcurrentLevel(1 + below(779));
      return game().getCurrentLevel();
    }
    const int event = 1 + below(8), level = 1 + below(events().getNumLvPerEvent(event));
    enterEvent(event, level);
    return eventLevel(event, level);
  }

  void goToMap() {
    game().dailyOfferPending = game().achievementsOfferPending = false;
    present(TransitionTipOutGameMap::scene());
    session.pass(0.1f);
    if (!session.passUntil([] { return sight::screen() == "map"; })) throw StepError("the map does not come");
    session.pass(1);
    popups().clearPopUps();
    draw();
  }

  void lookAt(PopUpId id) {
    BoosterManager::getSingleton()->currentItemType = ITEM_MINEBUG;
    popups().ShowPopUp(id);
    session.pass(1);
    draw();
    popups().clearPopUps();
  }

  void win() {
    Words none("");
    winStep(session, none);
    if (!session.passUntil([] { return Popup::top(); })) throw StepError("the win is not told");
    session.pass(2);
  }

  Session& session;
  std::mt19937 dice;
  int frames = 0;
  bool measuring = false;
};

void tell(int rounds, bool java, const Figures& figures) {
  std::fprintf(stderr,
               "%s Java, round %d: %.1f MB (%.1f allocated); ms to move and to draw: map %.3f %.1f, board %.3f %.1f\n",
               java ? "with" : "without", rounds, figures.memory, figures.heap, figures.map.moving, figures.map.drawing,
               figures.board.moving, figures.board.drawing);
}

void judge(const Figures& first, const Figures& last, bool java) {
  if (last.memory > first.memory + mostGrowth) throw StepError("the process has grown");
  if (last.heap > first.heap + mostGrowth) throw StepError("more memory is allocated");
  if (last.memory > mostMemory + (java ? javaMachine : 0)) throw StepError("the process is too large");
  if (last.map.isSlowerThan(first.map) || last.board.isSlowerThan(first.board)) {
    throw StepError("the frames have become slower");
  }
}

void endure(int rounds, int seed) {
  Options options;
  options.java = seed % 2;
  Session session(options);
  session.logFile = stdout;
  Veteran veteran(session, seed);
  const int firstRounds = std::min(10, rounds);
  Figures first{};
  for (int round = 1; round <= rounds; ++round) {
    veteran.playRound();
    if (const std::string missing = session.takeMissing(); !missing.empty()) throw StepError(missing);
    if (session.javaSide) session.javaSide->takeCalls();
    if (round == firstRounds) tell(round, options.java, first = veteran.measure());
  }
  if (rounds == firstRounds) return;  // too few to compare
  Figures last = veteran.measure();
  last.map = last.map.onMachineOf(first.map);
  last.board = last.board.onMachineOf(first.board);
  tell(rounds, options.java, last);
  judge(first, last, options.java);
}

}  // namespace

int main(int count, char** words) {
  std::vector<int> numbers = {300, 0};
  if (!readNumbers({words + 1, words + count}, numbers)) {
    std::fputs("endure [ROUNDS [SEED]]    an odd seed plays with Java\n", stderr);
    return 2;
  }
  if (!std::freopen("/dev/null", "w", stdout)) return 2;  // the game's log, which must not be kept
  setenv("SDL_AUDIODRIVER", "dummy", 1);
  // With threads of its own the software renderer queues pictures, the more the busier the machine is, and each place
  // in that queue holds on to its textures until it is used again: those of boards that are long gone would count.
  setenv("LP_NUM_THREADS", "0", 1);
  setenv("JAVA_TOOL_OPTIONS", "-Xms16m -Xmx16m -XX:+AlwaysPreTouch", 1);
  try {
    endure(numbers[0], numbers[1]);
  } catch (const StepError& error) {
    std::fprintf(stderr, "The game does not endure: %s.\n", error.what());
    return 1;
  }
}
