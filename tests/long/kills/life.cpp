/*
 * Runs the game in a forked child and brings back what its player saw. In the child, a signal
 * handler counts the changes to the player's folder and can end the process at a chosen one, while
 * a diary sends what changes from frame to frame through a pipe. The parent may kill by the clock
 * instead; it reads the pipe until the child is gone and then collects its exit status. The write
 * count ties both sides together, as each line of the diary says between which writes a change was
 * seen.
 */
#include "tests/long/kills/life.h"

#include <fcntl.h>
#include <poll.h>
#include <sqlite3.h>
#include <sys/inotify.h>
#include <sys/stat.h>
#include <sys/wait.h>
#include <unistd.h>

#include <atomic>
#include <csignal>
#include <cstring>
#include <map>
#include <sstream>

#include "board/scene/game_scene.h"
#include "economy/inventory.h"
#include "economy/lives.h"
#include "economy/parallel_events.h"
#include "economy/timed_items.h"
#include "engine/glogic.h"
#include "platform/tickets.h"
#include "popups/popup.h"
#include "stage/stage.h"
#include "state/clock.h"
#include "state/shared_game_data.h"

using namespace stage;
using namespace std::chrono;

namespace {

// ---- in the game's process ------------------------------------------------------------------------------------------

int folderWatch, fatalWrite;
// Raised in a signal handler, which may interrupt any thread, and read by the frames.
std::atomic<int> writes = 0;

// Signals can merge, so one call reads all events that are waiting. The count starts at 1, so a
// fatalWrite of 0 never matches. errno is put back because the interrupted code may be about to
// read it.
void countWrites(int) {
  const int error = errno;
  alignas(inotify_event) char events[4096];
  for (ssize_t length; (length = read(folderWatch, events, sizeof events)) > 0;) {
    // Events differ in length: a name of len bytes follows each header.
    for (char* at = events; at < events + length; at += sizeof(inotify_event) + ((inotify_event*)at)->len) {
      if (++writes == fatalWrite) kill(getpid(), SIGKILL);
    }
  }
  errno = error;
}

// The system signals each write as it returns, whichever thread or library has made it.
void watchWrites(const std::string& folder, int fatal) {
  fatalWrite = fatal;
  folderWatch = inotify_init1(IN_NONBLOCK);
  // Must come before O_ASYNC is set, as an unhandled SIGIO ends the process. O_NONBLOCK is
  // repeated below because F_SETFL replaces the flags, and a blocking read would hang the handler
  // after the last event.
  std::signal(SIGIO, countWrites);
  if (inotify_add_watch(folderWatch, folder.c_str(), IN_CREATE | IN_MODIFY | IN_MOVED_TO | IN_DELETE) < 0 ||
      fcntl(folderWatch, F_SETOWN, getpid()) < 0 || fcntl(folderWatch, F_SETFL, O_NONBLOCK | O_ASYNC) < 0) {
    throw StepError("the folder cannot be watched");
  }
}

std::atomic<bool> diskIsFull = false;

// For SQLite alone: what is written to the settings must outlive a kill. What a file holds can still be replaced, as on
// a real disk, or no start could take back the half of a change that a kill has left.
void letDiskBeFull() {
  ssize_t (*write)(int, const void*, size_t, off_t) = [](int file, const void* bytes, size_t count, off_t at) {
    struct stat old = {};
    // In a file of 4096 bytes, 1024 bytes at 3072 are still written, but the same at 4096 would
    // make it grow and fail.
    if (!diskIsFull || (fstat(file, &old) == 0 && at + off_t(count) <= old.st_size))
      return pwrite(file, bytes, count, at);
    errno = ENOSPC;
    return ssize_t(-1);
  };
  sqlite3_initialize();
  sqlite3_vfs* system = sqlite3_vfs_find(nullptr);
  // Which of the two SQLite calls depends on how it was built.
  for (const char* name : {"pwrite", "pwrite64"}) system->xSetSystemCall(system, name, sqlite3_syscall_ptr(write));
  // Full from the launch on, until the first frame of the diary compares the progress with
  // noRoomBefore.
  diskIsFull = true;
}

using View = std::map<std::string, std::string>;

// Unlimited lives are rounded to the nearest half hour, or the countdown would fill the diary:
// 3600 and 3000 seconds both give 2. Things missing from a view, such as a level once its board is
// left, keep their last value in the diary.
View whatThePlayerHas(const Errand& errand) {
  auto& inventory = *BoosterManager::getSingleton();
  auto& events = *ParallelManager::getSingleton();
  auto& game = *SharedGameData::getSingleton();
  const long long unlimited = ShopManager::getSingleton()->getUnlimitedLivesSecondsLeft();
  View view = {{"gems", std::to_string(inventory.gems)},
               {"progress", std::to_string(game.getProgressLevel())},
               {"portal", TicketManager::getSingleton()->isTicketMode() ? "closed" : "open"},
               {"event", std::to_string(events.getParallelProgressLevel())},
               {"unlimited", std::to_string((unlimited + 900) / 1800)}};  // half hours of lives
  for (ItemType item : {ITEM_STRIPE, ITEM_BOMB, ITEM_COLORBOMB, ITEM_MINEBUG, ITEM_KIND, ITEM_UNDO, ITEM_ROW,
                        ITEM_GRAPPLE, ITEM_COLUMN}) {
    view["booster:" + std::to_string(item)] = inventory.NumOfBooster(item);
  }
  if (errand.livesInMailbox) {
    view["lives+mail"] = std::to_string(LivesCounter::getSingleton()->getRemainingLives()) + "+" +
                         std::to_string(SharedGameData::getLivesOfMailbox());
  }
  if (auto* board = OLayer::current<GameScene>(); board && !Popup::top()) {
    const int level = events.getIsParallel() ? events.getParallelCurrentLevel() : game.getCurrentLevel();
    const std::string name = "level:" + std::to_string(level);
    if (!gl().iswinning()) {
      view[name] = "begun";
    } else if (board->winArmed) {
      view[name] = "won";  // since the winning swap, which is seconds before the shows
    }
  }
  return view;
}

// Goes through a pipe, so what is told survives the kill.
struct Diary {
  const Errand& errand;
  int pipe;
  View told = {};
  int writesBefore = 0;

  void keepEveryFrame() {
    post([this] {
      for (const auto& [what, value] : whatThePlayerHas(errand)) {
        // Nothing has been told at first, so the first frame writes down everything it finds.
        if (std::exchange(told[what], value) == value) continue;
        // With 40 before and 43 now, the change belongs to writes 41 to 43. Neither name nor value
        // may hold a blank, since readDiary() splits at blanks.
        dprintf(pipe, "%s %s %d %d\n", what.c_str(), value.c_str(), writesBefore, writes.load());
      }
      diskIsFull = SharedGameData::getSingleton()->getProgressLevel() < errand.noRoomBefore;
      writesBefore = writes;
      keepEveryFrame();
    });
  }
};

// Must not return: the child has a copy of the caller's stack and would go on with the caller's
// work, down to removing its folders.
[[noreturn]] void beTheGame(const std::string& folder, const Errand& errand,
                            const std::function<void(Session&)>& play) {
  try {
    if (!std::freopen("/dev/null", "w", stdout)) _exit(1);  // the game's own prints
    Options options;
    options.java = errand.java;
    options.data = folder;
    Session session(options);
    play(session);
    _exit(0);
  } catch (const StepError& error) {
    std::fprintf(stderr, "%s\n", error.what());
    _exit(1);
  }
}

// ---- in the killer's ------------------------------------------------------------------------------------------------

bool endsByKill(pid_t game) {
  int status = 0;
  waitpid(game, &status, 0);
  const bool killed = WIFSIGNALED(status) && WTERMSIG(status) == SIGKILL;
  // Exit status 0 means that the errand was finished, and gives false.
  if (!killed && status != 0) throw StepError(WIFSIGNALED(status) ? strsignal(WTERMSIG(status)) : "the game gave up");
  return killed;
}

std::vector<Sighting> readDiary(int pipe) {
  std::stringstream text;
  char part[4096];
  for (ssize_t length; (length = read(pipe, part, sizeof part)) > 0;) text.write(part, length);
  close(pipe);
  std::vector<Sighting> diary;
  for (Sighting one; text >> one.what >> one.value >> one.writesBefore >> one.writesAfter;) diary.push_back(one);
  return diary;
}

}  // namespace

// A process of its own keeps the game's singletons out of the parent, so that each later life
// starts with fresh ones.
void prepareFolder(const std::string& folder, const Errand& errand) {
  const pid_t game = fork();
  if (game == 0) beTheGame(folder, errand, [&](Session& session) { prepare(session, errand); });
  endsByKill(game);
}

Life live(const std::string& folder, const Errand& errand, int livesBefore, Kill when) {
  int ends[2];
  if (pipe(ends) != 0) throw StepError("there is no pipe");
  const auto start = steady_clock::now();
  const pid_t game = fork();
  if (game < 0) throw StepError("there is no process");
  if (game == 0) {
    Diary diary{errand, ends[1]};
    beTheGame(folder, errand, [&](Session& session) {
      // Before the launch, so that the writes of the start are counted and can be fatal too.
      watchWrites(folder, when.afterWrites);
      if (errand.noRoomBefore) letDiskBeFull();
      // The third life, with two before it, starts 600 seconds late.
      game_clock::pass(300 * livesBefore);
      session.launch();
      diary.keepEveryFrame();
      carryOut(session, errand);
    });
  }
  // While the parent held this end open, the pipe would never report its end, neither to poll nor
  // to read.
  close(ends[1]);
  // No events are asked for, so lines of the diary do not wake the poll; a hang-up is reported
  // regardless.
  pollfd end = {ends[0], 0, 0};
  if (when.afterTime.count() && poll(&end, 1, int(when.afterTime.count())) == 0) kill(game, SIGKILL);

  // The diary is read first: a child blocked on a full pipe would never end if it were waited for
  // before.
  Life life{.diary = readDiary(ends[0]), .killed = endsByKill(game)};
  // Counts up to the last change that was seen; later writes are left out.
  life.writes = life.diary.empty() ? 0 : life.diary.back().writesAfter;
  life.time = duration_cast<milliseconds>(steady_clock::now() - start);
  return life;
}
