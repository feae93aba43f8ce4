/*
 * Reads the words of the command line into Options and sets up the stage from them. readOptions
 * walks the words with one index that readOption moves on; the first complaint ends the walk, and
 * what was read before it stays in the options. prepareStage names the assets before it opens the
 * view and sets the notch afterwards, because the notch is scaled by the height the view really
 * got.
 */
#include "host/options.h"

#include <malloc.h>

#include <charconv>

#include "app/application.h"
#include "core/words.h"
#include "stage/files.h"

using namespace stage;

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

// The whole word has to be the number: from_chars stops at the p of 720px, short of the end, and
// that is refused. A number out of range is refused too, but by then it already stands in pixels.
bool readPixels(std::string_view word, int least, int& pixels) {
  const auto [end, error] = std::from_chars(word.data(), word.data() + word.size(), pixels);
  return error == std::errc() && end == word.data() + word.size() && pixels >= least && pixels <= 4096;
}

// Takes one option and its values off the front of the words that are left.
std::string readOption(const std::vector<std::string>& words, size_t& at, Options& options) {
  // Behind the last word this gives an empty one, so a missing value fails like a wrong one.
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
  // Checked once all words are read, as --size may come after --notch. With a height of 1280 the
  // two may add up to 640, but not to 641.
  return 2 * (options.notchTop + options.notchBottom) > options.height ? "--notch takes more than half the screen" : "";
}

bool readNumbers(const std::vector<std::string>& words, std::vector<int>& numbers) {
  if (words.size() > numbers.size()) return false;
  for (size_t i = 0; i < words.size(); ++i) {
    // Stored before it is checked, so a refused word has already replaced the usual number.
    numbers[i] = toInt(words[i]);
    if (!isWhole(words[i]) || numbers[i] < (i == 0 ? 1 : 0)) return false;
  }
  return true;
}

bool prepareStage(const Options& options, bool window) {
  // Large pictures come and go. Left to itself the allocator soon takes them into its heap, and keeps the holes.
  mallopt(M_MMAP_THRESHOLD, 128 * 1024);
  files::setAssets(options.assets.empty() ? ASSETS : options.assets);
  if (!view::open(GameApp::title, options.width, options.height, window)) return false;
  // With 1280 asked for and 960 given this is 0.75, and a notch of 90 becomes 67.5.
  const float shrunk = view::pixels().h / float(options.height);  // a window may be smaller than was asked for
  view::setNotch(options.notchTop * shrunk, options.notchBottom * shrunk);
  return true;
}
