#include "host/options.h"

#include <malloc.h>

#include <charconv>

#include "app/application.h"
#include "core/words.h"
#include "stage/files.h"

using namespace stage;

const char usage[] = R"(Glimmer Trove. The mouse is the finger, Escape the back key.

  --java               with a stand-in for the phone's application: store, videos, friends, cloud
  --dev                with the developer tools, and --log. A tap in the upper left corner of a level opens the
                       editor, DEV on the map the developer's menu, and its item ACHIEVEMENTS the list of popups
  --size WxH           device pixels (720x1280)
  --notch TOP BOTTOM   pixels taken off the safe area
  --data FOLDER        where progress is kept
  --log                the game's log on the terminal instead of log.txt in that folder
  --assets FOLDER      where pictures, sounds and fonts lie

Without a window, as fast as it goes, and as a new player unless --data is given:

  --script FILE        play these steps, then end; - is standard input
  --shot FILE          write a picture of the screen as a png (after the script), then end

A script has one step on each line; # begins a remark. Points count from the lower left corner of a screen
320 wide, cells as column,row from the upper left. TEXT is a caption, some words of one, or a picture's name.

  player LEVEL         first of all: one who has given consent and won all levels below
  set KEY VALUE        a stored setting: true, false, a number, or a text (in "" if it looks like those)
  press TEXT           tap X Y          drag X Y X Y     key back         type TEXT
  swap C,R C,R         cell C,R         autoplay [MOVES] each waits for the player's turn; autoplay also after its moves
  win                  autoplay with as many moves as it takes, for stories that go on after a win
  wait SECONDS         until TEXT       a minute at most
  away SECONDS         to the background and back
  restart              the game is killed and started again
  level N              popup N          short cuts
  board LINE | LINE    a board of random gifts with these level lines, such as: l1 a- 4,4 | goal order ea 20
                       (a bunny is #0 there)
  java WORDS           tells the stand-in how to behave
  monkey STEPS SEED    random input and some good moves; fails when nothing can be pressed for a minute, when a
                       board keeps the turn, or when there is no way back to the map, which it takes every 200 steps
  career LEVEL SEED [FOLDER]             plays by touches until that level is won, with the chests and events on the
                       way; fails when he is stuck, loses what he earned or is shown what is not so. Pictures of
                       the road go into the folder
  absent TEXT          stored KEY VALUE fail unless it is so
  look                 shot FILE        the screen in words, as a picture

The words for the stand-in. Of each setting the usual value stands first; they are kept with the progress.

  network on|off       purchase works|fails|owned|cancelled       video works|none|capped|skipped
  session off|on       logged in at once     login works|fails|newAccount|otherAccount
  friends N            permission on|off|refused     pictures on|off     requests work|fail
  cloud LEVEL          the cloud's progress          mail life|key|askLife|askKey [N]
  activity there|gone  throwing none|all|METHOD      call CLASS.METHOD [VALUES]
  got METHOD [VALUES]  fails unless the game has called it
)";

namespace {

constexpr struct {
  const char* word;
  bool Options::*flag;
} switches[] = {
    {"--help", &Options::help}, {"--java", &Options::java}, {"--dev", &Options::dev}, {"--log", &Options::log}};

constexpr struct {
  const char* word;
  std::string Options::*name;
} names[] = {{"--data", &Options::data},
             {"--script", &Options::script},
             {"--shot", &Options::shot},
             {"--assets", &Options::assets}};

bool readPixels(std::string_view word, int least, int& pixels) {
  const auto [end, error] = std::from_chars(word.data(), word.data() + word.size(), pixels);
  return error == std::errc() && end == word.data() + word.size() && pixels >= least && pixels <= 4096;
}

// Takes one option and its values off the front of the words that are left.
std::string readOption(const std::vector<std::string>& words, size_t& at, Options& options) {
  const auto next = [&] { return at < words.size() ? words[at++] : std::string(); };
  const std::string word = next();
  for (const auto& option : switches) {
    if (word != option.word) continue;
    options.*option.flag = true;
    return "";
  }
  for (const auto& option : names) {
    if (word != option.word) continue;
    options.*option.name = next();
    return (options.*option.name).empty() ? word + " needs a name behind it" : "";
  }
  if (word == "--size") {
    const auto sides = splitWords(next(), "x");
    const bool fine =
        sides.size() == 2 && readPixels(sides[0], 160, options.width) && readPixels(sides[1], 160, options.height);
    return fine ? "" : "--size needs a width and a height from 160 to 4096, as in 720x1280";
  }
  if (word == "--notch") {
    const bool fine = readPixels(next(), 0, options.notchTop) && readPixels(next(), 0, options.notchBottom);
    return fine ? "" : "--notch needs two numbers of pixels, as in --notch 90 60";
  }
  return word + " is unknown";
}

}  // namespace

std::string readOptions(const std::vector<std::string>& words, Options& options) {
  for (size_t at = 0; at < words.size();) {
    if (std::string problem = readOption(words, at, options); !problem.empty()) return problem;
  }
  options.log |= options.dev;
  return 2 * (options.notchTop + options.notchBottom) > options.height ? "--notch takes more than half the screen" : "";
}

bool prepareStage(const Options& options, bool window) {
  // Large pictures come and go. Left to itself the allocator soon takes them into its heap, and keeps the holes.
  mallopt(M_MMAP_THRESHOLD, 128 * 1024);
  files::setAssets(options.assets.empty() ? ASSETS : options.assets);
  if (!view::open(GameApp::title, options.width, options.height, window)) return false;
  const float shrunk = view::pixels().h / float(options.height);  // a window may be smaller than was asked for
  view::setNotch(options.notchTop * shrunk, options.notchBottom * shrunk);
  return true;
}
