// A map that is only looked at leaves Java and the disk alone.
#include <sys/inotify.h>
#include <unistd.h>

#include "tests/map/on_map.h"

using namespace stage;

namespace {

// Notices when a file of the folder is opened, written, moved or removed.
class FolderWatch {
 public:
  explicit FolderWatch(const std::string& folder) { inotify_add_watch(watch, folder.c_str(), IN_ALL_EVENTS); }
  ~FolderWatch() { close(watch); }

  bool touched() {
    char events[4096];
    return read(watch, events, sizeof events) > 0;
  }

 private:
  const int watch = inotify_init1(IN_NONBLOCK);
};

struct Visit {
  const char* name;
  int level;
  const char* steps;
  std::function<void()> before;
  std::vector<std::string> callsIn24Seconds;
};

const Visit visits[] = {
    {"WithAllLives", 35, "", [] {}, {}},
    {"WaitingForALife", 35, "", losesAllLives, {}},
    {"BeforeAPortal", 31, "set isPortalLocked true", [] {}, {}},
    {"InAnEvent", 35, "", [] { OnMap::playEvent(EVENT_VIPPAS_ROOM, 2); }, {}},
    // Only the platform knows whether mail has come: it is asked every twelve seconds.
    {"LoggedInWithPicturesMissing",
     5,
     "java pictures off; java session on; wait 2",
     [] {},
     {"isSessionActive", "readRequests", "isSessionActive", "readRequests"}},
};

struct Polls : OnMap, testing::WithParamInterface<Visit> {
  Polls() : OnMap({.java = true}) {}
};

TEST_P(Polls, CostNothingWhileNothingChanges) {
  begin(GetParam().level);
  PLAY(GetParam().steps);
  GetParam().before();
  comeBack();
  pass(5);

  javaSide->takeCalls();
  FolderWatch disk(files::writable());
  pass(24);
  EXPECT_EQ(javaSide->takeCalls(), GetParam().callsIn24Seconds);
  EXPECT_FALSE(disk.touched());

  events().setParallelCurrentLevel(7);
  EXPECT_TRUE(disk.touched()) << "the watch itself works";
}

INSTANTIATE_TEST_SUITE_P(, Polls, testing::ValuesIn(visits), [](const auto& one) { return one.param.name; });

}  // namespace
