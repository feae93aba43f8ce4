/*
 * Plays a script against a Session, one line after the other. playScript strips blanks and
 * remarks, and playStep looks up the first word in the table of steps and hands the others to that
 * step's function, which takes its values from the front of Words. Whatever does not fit is thrown
 * as a StepError, mostly through require; playScript catches it, and the script ends there with a
 * report.
 */
#include "host/script.h"

#include <algorithm>
#include <cctype>
#include <istream>

#include "core/words.h"
#include "host/sight.h"
#include "popups/catalogue/catalogue.h"
#include "popups/popup_manager.h"
#include "stage/stage.h"

using namespace stage;

namespace {

// Ten years of 365 days, in seconds: 3650 * 86400.
constexpr int lastLevel = 781, tenYears = 315'360'000;

void require(bool holds, const std::string& otherwise) {
  if (!holds) throw StepError(otherwise);
}

void playerStep(Session& session, Words& words) { session.becomePlayer(words.whole(1, lastLevel)); }

void setStep(Session&, Words& words) {
  const std::string key = words.word(), value = words.rest();
  if (value == "true" || value == "false") {
    store::set(key, value == "true");
  } else if (isWhole(value)) {
    store::set(key, toInt(value));
  } else {
    // Quotes keep a text from being taken for another kind: "12" in quotes is stored as the text
    // 12, without them as a number. The check of the size keeps a lone quote from counting as both
    // ends.
    const bool quoted = value.size() > 1 && value.starts_with('"') && value.ends_with('"');
    store::set(key, quoted ? value.substr(1, value.size() - 2) : value);
  }
  store::flush();
}

// The kind of a setting is found by asking twice with different defaults. When both answers agree,
// they came from the store and not from the default. A key that holds nothing fails both tests and
// leaves the word nothing, so a script can also check that a setting is not there.
void storedStep(Session&, Words& words) {
  const std::string key = words.word(), wanted = words.rest();
  std::string value = store::get(key, "nothing");
  if (store::get(key, 0) == store::get(key, 1)) value = std::to_string(store::get(key, 0));
  if (store::get(key, false) == store::get(key, true)) value = store::get(key, false) ? "true" : "false";
  require(value == wanted, "the setting holds " + value);
}

void tapStep(Session& session, Words& words) { session.tap(words.point()); }

void dragStep(Session& session, Words& words) {
  // Read in a statement of its own, so that the first two numbers are surely the start.
  const Vec2 from = words.point();
  session.drag(from, words.point());
}

void pressStep(Session& session, Words& words) {
  // The look comes before the search, as the screen may change while it waits.
  session.look();
  const auto button = sight::button(words.rest());
  require(button.has_value(), "no such button is to be seen");
  session.tap(button->at);
}

void keyStep(Session& session, Words& words) {
  require(words.word() == "back", "the only key is back");
  session.launch();
  input::key(Key::back);
  session.pass(0.1f);
}

void typeStep(Session& session, Words& words) {
  session.launch();
  require(TextField::attached(), "no field has the keyboard");
  input::type(words.rest());
}

void waitStep(Session& session, Words& words) {
  // Words::number lets a minus through, so it is refused here. A whole day is 5,184,000 frames,
  // each of them played.
  const float seconds = words.number();
  require(seconds >= 0 && seconds <= 86400, "a wait lasts from no time to a day");
  session.pass(seconds);
}

void untilStep(Session& session, Words& words) {
  const std::string text = words.rest();
  require(session.passUntil([&] { return sight::shows(text); }), "it has not been shown for a minute");
}

void absentStep(Session& session, Words& words) {
  session.launch();
  require(!sight::shows(words.rest()), "it is shown");
}

// A negative number turns the clock back.
void awayStep(Session& session, Words& words) { session.away(words.whole(-tenYears, tenYears)); }

void restartStep(Session& session, Words&) { session.restart(); }

// What greets the player on the map comes within its first second. Some of it has no close button.
void closeGreeting(Session& session) {
  session.pass(1.5f);
  if (PopUpManager::getSingleton()->topId() != TERMS_CONSENT) PopUpManager::getSingleton()->clearPopUps();
  if (const auto closesDailyGift = sight::button("x_button.png")) session.tap(closesDailyGift->at);
  session.pass(0.5f);
}

void popupStep(Session& session, Words& words) {
  const int id = words.whole(0, 999);
  require(catalogue::has(id), "there is no such popup");
  // Only a game that has just arrived is greeted. Later popup steps leave alone what is already
  // open.
  if (session.arrive()) closeGreeting(session);
  PopUpManager::getSingleton()->ShowPopUp(id);
  session.pass(0.1f);
  require(PopUpManager::getSingleton()->topId() == id, "it is not on top");
}

void javaStep(Session& session, Words& words) {
  require(session.javaSide.has_value(), "the program was started without --java");
  const std::string result = session.javaSide->tell(words.rest());
  if (!result.empty()) std::fprintf(session.terminal, "%s\n", result.c_str());
}

void lookStep(Session& session, Words&) {
  session.launch();
  std::fputs(sight::describe().c_str(), session.terminal);
  // Without this the text could wait in the buffer when the output goes to a pipe or a file.
  std::fflush(session.terminal);
}

void shotStep(Session& session, Words& words) {
  session.launch();
  require(shot().save(words.rest()), "the picture cannot be written");
}

constexpr struct {
  std::string_view name;
  void (*play)(Session&, Words&);
} steps[] = {
    {"player", playerStep},   {"set", setStep},     {"stored", storedStep},     {"tap", tapStep},
    {"drag", dragStep},       {"press", pressStep}, {"key", keyStep},           {"type", typeStep},
    {"wait", waitStep},       {"until", untilStep}, {"absent", absentStep},     {"away", awayStep},
    {"restart", restartStep}, {"popup", popupStep}, {"monkey", monkeyStep},     {"career", careerStep},
    {"look", lookStep},       {"shot", shotStep},   {"level", levelStep},       {"board", boardStep},
    {"swap", swapStep},       {"cell", cellStep},   {"autoplay", autoplayStep}, {"win", winStep},
    {"java", javaStep},
};

// Wants a trimmed line, so that an indented # still stands at the front. Further on, a # needs a
// blank on both sides: "wait 2 # for the map" leaves "wait 2", while "press Level #3" stays whole.
std::string withoutRemark(const std::string& line) {
  return line.substr(0, line.starts_with('#') ? 0 : line.find(" # "));
}

void playStep(Session& session, Words words) {
  if (words.empty()) return;
  const std::string name = words.word();
  const auto* step = std::ranges::find_if(steps, [&](const auto& step) { return step.name == name; });
  require(step != std::end(steps), "there is no such step");
  step->play(session, words);
  // Asked only after the step has been played, so a line with too many words has had its effect
  // before it fails.
  require(words.empty(), "the line has more words than the step takes");
  // Taking the complaints also empties them, so each step answers only for what came up since the
  // last one.
  const std::string missing = session.takeMissing();
  require(missing.empty(), missing);
}

// The \r is there for scripts with Windows line ends. A text of nothing but blanks becomes empty.
std::string trimmed(const std::string& text) {
  const size_t from = text.find_first_not_of(" \t\r");
  return from == text.npos ? "" : text.substr(from, text.find_last_not_of(" \t\r") + 1 - from);
}

}  // namespace

std::string playScript(Session& session, std::istream& script, const std::string& name) {
  std::string line;
  // Empty lines and remarks are counted too, so the number is the one an editor shows.
  for (int number = 1; std::getline(script, line); ++number) {
    line = withoutRemark(trimmed(line));
    try {
      playStep(session, Words(line));
    } catch (const StepError& error) {
      // A script s.txt whose third line is "tap 5" ends with "s.txt:3: tap 5: a word is missing."
      // What the screen shows is added only if there is a scene, and before the launch there may
      // be none.
      return name + ":" + std::to_string(number) + ": " + trimmed(line) + ": " + error.what() + ".\n" +
             (scene() ? sight::describe() : "");
    }
  }
  return "";
}

// The rest is kept trimmed at all times. That is why empty() means that no word is left, and why
// word() can cut at the first blank.
Words::Words(std::string line) : left(trimmed(line)) {}

std::string Words::word() {
  require(!empty(), "a word is missing");
  const size_t end = std::min(left.find_first_of(" \t"), left.size());
  // From "10  20" this gives "10" and leaves "20". The new rest is worked out before the exchange,
  // and the cut is made on the old one.
  return std::exchange(left, trimmed(left.substr(end))).substr(0, end);
}

std::string Words::rest() {
  require(!empty(), "a word is missing");
  return std::exchange(left, "");
}

int Words::whole(int least, int most) {
  const std::string digits = word();
  const int value = toInt(digits);
  require(isWhole(digits) && value >= least && value <= most,
          digits + " is no whole number from " + std::to_string(least) + " to " + std::to_string(most));
  return value;
}

float Words::number() {
  const std::string digits = word();
  // A minus is allowed only in front, as the search begins behind it. The last sign must be a
  // digit, so .5 and -2.5 pass, while 5. and a lone minus do not. word() never gives an empty
  // text, so back() has something to read.
  const bool plain = digits.find_first_not_of(".0123456789", digits.starts_with('-')) == digits.npos &&
                     std::ranges::count(digits, '.') <= 1 && std::isdigit(uint8_t(digits.back()));
  require(plain, digits + " is no number");
  return float(toDouble(digits));
}

Vec2 Words::point() {
  const float x = number();
  return {x, number()};
}
