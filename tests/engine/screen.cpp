/*
 * Rebuilds the visible board from event lines and compares it with the engine's cells. receive
 * handles killsprites, create and put at once and queues the timed at and ta lines; play sorts the
 * queue by time and applies it, with ta events run backwards. difference is meaningful only after
 * play, since queued moves do not show before.
 */
#include "tests/engine/screen.h"

#include <algorithm>
#include <cmath>
#include <sstream>

#include "engine/glogic.h"

namespace {

// Two spaces in a row yield an empty word, so an empty argument does not shift the positions of
// those after it.
std::vector<std::string> split(const std::string& line) {
  std::vector<std::string> words;
  std::istringstream text(line);
  for (std::string word; std::getline(text, word, ' ');) words.push_back(word);
  return words;
}

// Motions by their event word: where "from x y" and "to x y" stand among the words.
struct Motion {
  const char* word;
  size_t from, to;
  bool leaves;  // the sprite ends, or played backwards begins, off the board
};
// Word 0 is the event and word 1 the sprite, so "move 7 1 2 1 3" starts at words 2 and 3 and ends
// at 4 and 5. bossput names a single place.
constexpr Motion motions[] = {{"move", 2, 4, false},         {"usermove", 3, 5, false},    {"gingermove", 3, 5, false},
                              {"ginger2move", 3, 5, false},  {"ginger3move", 3, 5, false}, {"ginger4move", 3, 5, false},
                              {"ginger6move", 3, 5, false},  {"grapplemove", 3, 5, false}, {"shufflemove", 2, 4, false},
                              {"shufflemove2", 2, 4, false}, {"pocus", 3, 5, false},       {"hocus", 3, 5, true},
                              {"bossput", 2, 2, false}};

}  // namespace

void Screen::put(int id, const std::string& x, const std::string& y) {
  auto sprite = sprites.find(id);
  // A sprite that is not shown stays away, where indexing the map would create it.
  if (sprite == sprites.end()) return;
  sprite->second.x = int(std::lround(std::stod(x)));
  sprite->second.y = int(std::lround(std::stod(y)));
}

void Screen::receive(const std::string& line) {
  std::vector<std::string> words = split(line);
  if (words.empty()) return;
  if (words[0] == "killsprites") {
    sprites.clear();
    waiting.clear();
    counts.clear();
    // The first create after this gets number 2. The numbers must agree with the sprite numbers in
    // the engine's cells, by which difference compares.
    last = 1;
  } else if (words[0] == "create") {
    show(++last, words.size() > 1 ? words[1] : "");
  } else if (words[0] == "put") {
    put(std::stoi(words[1]), words[2], words[3]);
  } else if ((words[0] == "at" || words[0] == "ta") && words.size() > 5) {
    // In "at 0 0.5 0.25 move 7 1 2 1 3" the event starts at 0.5 and ends at 0.75; its own words
    // begin at move.
    double start = std::stod(words[2]);
    waiting.push_back({words[0] == "ta", start, start + std::stod(words[3]), {words.begin() + 4, words.end()}});
  }
}

void Screen::play() {
  // A replay first brings back what its lines will move.
  for (const Event& event : waiting) {
    if (!event.backwards) continue;
    // This has to happen before any event is applied, as put and transform pass over a sprite that
    // is not shown. Without a name in the line the sprite stays gone.
    if (event.words[0] == "away" && event.words.size() > 7) show(std::stoi(event.words[1]), event.words[7]);
    if (event.words[0] == "hocus" && event.words.size() > 11) show(std::stoi(event.words[1]), event.words[11]);
  }
  // What began last shows last, also when it is played backwards.
  auto moment = [](const Event& event) { return event.backwards ? event.end : event.start; };
  // A forward event from 0.5 to 0.75 is placed at 0.5, a backward one at 0.75. Events of the same
  // moment must keep the order they arrived in, hence the stable sort.
  std::stable_sort(waiting.begin(), waiting.end(),
                   [&](const Event& a, const Event& b) { return moment(a) < moment(b); });
  for (const Event& event : waiting) apply(event);
  waiting.clear();
}

void Screen::apply(const Event& event) {
  const std::vector<std::string>& words = event.words;
  // A missing argument reads as 0, so the conversions to numbers still have something to convert.
  auto word = [&](size_t i) { return i < words.size() ? words[i] : std::string("0"); };
  int id = std::atoi(word(1).c_str());
  if (words[0] == "progress") {
    // The moves are told as they stand, everything else as it grows.
    const int before = std::atoi(word(5).c_str()), now = std::atoi(word(6).c_str());
    int& count = counts[word(4)];
    // With a count of 7 and a step from 2 to 3 this gives 8 forwards and 6 backwards.
    count = word(4) == "y" ? now : event.backwards ? count - now + before : count + now - before;
  }
  if (words[0] == "away") {
    if (event.backwards)
      put(id, word(2), word(3));
    else
      sprites.erase(id);
  }
  if (words[0] == "transform" && sprites.count(id)) show(id, event.backwards ? word(3) : word(2));
  for (const Motion& motion : motions) {
    if (words[0] != motion.word) continue;
    size_t place = event.backwards ? motion.from : motion.to;
    // Played backwards, pocus and bossput are undone by removing the sprite, while hocus returns
    // it to its starting place.
    bool gone = event.backwards ? words[0] == "pocus" || words[0] == "bossput" : motion.leaves;
    if (gone)
      sprites.erase(id);
    else
      put(id, word(place), word(place + 1));
  }
}

std::string Screen::difference() const {
  const glogic& g = gl();
  std::string problem;
  std::map<int, Sprite> expected;
  for (int c = 0; c < g.ncells; ++c) {
    auto expect = [&](int id, const std::string& name) {
      // Numbers of 0 and below mean no sprite.
      if (id > 0) expected[id] = {name, g.xof(c), g.yof(c)};
    };
    for (const layerwords& layer : layers) {
      const cellrec& cell = g.crec[c];
      auto text = &layer == &layers[1] ? papersz : charsz;
      expect(cell.*layer.sprite, text(ic2vantorel(cell.*layer.code), cell.*layer.count));
    }
    // An empty name is left out of the comparison, so only presence and place count for these
    // sprites.
    for (int id : g.crec[c].cornersprite) expect(id, "");
    for (int id : g.clay[c].decosprite) expect(id, "");
    for (int id : g.clay[c].retsprite) expect(id, "");
  }
  for (const auto& [id, piece] : expected) {
    auto shown = sprites.find(id);
    std::string what = "sprite " + std::to_string(id) + " \"" + piece.name + "\" at " + std::to_string(piece.x) + "," +
                       std::to_string(piece.y);
    if (shown == sprites.end()) return what + " is not on the screen";
    const Sprite& sprite = shown->second;
    if (sprite.x != piece.x || sprite.y != piece.y)
      return what + " is shown at " + std::to_string(sprite.x) + "," + std::to_string(sprite.y);
    if (!piece.name.empty() && sprite.name != piece.name) return what + " is shown as \"" + sprite.name + "\"";
  }
  for (const auto& [id, sprite] : sprites)
    if (!expected.count(id))
      return "sprite " + std::to_string(id) + " \"" + sprite.name + "\" at " + std::to_string(sprite.x) + "," +
             std::to_string(sprite.y) + " is no piece";
  // A kind that no progress line has named counts as 0.
  auto counted = [&](const std::string& kind, int value) {
    auto shown = counts.find(kind);
    const int count = shown == counts.end() ? 0 : shown->second;
    if (count != value)
      problem = kind + " is shown as " + std::to_string(count) + " instead of " + std::to_string(value);
  };
  counted("s", g.score);
  counted("y", g.movecur);
  counted("g", g.ghostsdone);
  counted("p", g.pumpson);
  counted("k", g.goldgot);
  for (int row = 0; row < orderrows; ++row) counted(glogic::orderkinds[row], g.orders[row].ocount);
  return problem;
}
