/*
 * Connects text lines with the rules engine in both directions. run() passes input to the engine,
 * which answers through apic2j() while the call is still running; receive() prints that line,
 * keeps the sprite count and the wish to be called again, and returns the sprite number. check()
 * puts its own function in place of `print` to collect the answers and compare them with a
 * transcript. The engine and the state here are global, so restart() must reset both.
 */
#include "tools/console.h"

#include <cstdlib>
#include <fstream>
#include <iostream>
#include <set>
#include <sstream>
#include <vector>

#include "engine/glogic.h"

namespace console {

std::function<void(const std::string&)> print = [](const std::string& line) { std::cout << line << std::endl; };

namespace {

// The number given last; the first "create" after a reset makes it 2.
int lastsprite = 1;
bool callagain = false;

bool begins(const std::string& line, const char* word) { return line.rfind(word, 0) == 0; }

std::string unescaped(const std::string& text) {
  std::string plain;
  for (size_t i = 0; i < text.size(); ++i) {
    // Finds the place of the letter in "nrt\", which is also the place of its character in the
    // string below. An unknown escape such as \q stays as it is, backslash included.
    size_t escape = text[i] == '\\' && i + 1 < text.size() ? std::string("nrt\\").find(text[i + 1]) : std::string::npos;
    if (escape == std::string::npos) {
      plain += text[i];
      continue;
    }
    plain += "\n\r\t\\"[escape];
    // Skips the letter as well, so an escaped backslash followed by n does not turn into a line
    // break.
    ++i;
  }
  return plain;
}

struct word {
  const char* name;
  int (*run)(int number);
};
// A result other than 0 is reported as a missing level; the words that cannot fail return 0
// through the comma.
constexpr word words[] = {
    {"!settle", [](int) { return settle(), 0; }},
    {"!load", k3loadlevel},
    {"!peek", k3peeklevel},
    {"!loadtest", [](int level) { return gl().dok3loadtest(level); }},
    {"!srand48", [](int seed) { return srand48(seed), 0; }},
};

int runword(const std::string& line) {
  std::istringstream text(line);
  std::string name;
  // Stays 0 when the word comes without a number.
  int number = 0;
  text >> name >> number;
  for (const word& row : words) {
    if (name != row.name) continue;
    int result = row.run(number);
    if (result) std::cerr << "no level " << number << std::endl;
    return result;
  }
  std::cerr << "unknown: " << line << std::endl;
  return 1;
}

int receive(const std::string& line) {
  print("< " + line);
  if (begins(line, "killsprites")) lastsprite = 1;
  if (begins(line, "create ")) ++lastsprite;
  if (begins(line, "happ ")) callagain = true;
  if (begins(line, "ready ")) callagain = false;
  return lastsprite;
}

}  // namespace

int run(const std::string& line) {
  if (begins(line, "= ")) {
    // The engine's lines are printed during this call, so the result follows them.
    int result = run(line.substr(2));
    print("= " + std::to_string(result));
    return result;
  }
  if (begins(line, "!")) return runword(line);
  return apij2c(unescaped(line).c_str());
}

void restart() {
  gl() = glogic();
  // Lives outside the engine object, so the assignment above does not reset it.
  k3loadreal = 1;
  lastsprite = 1;
  callagain = false;
}

void settle() {
  // receive() changes callagain while run() is at work. The limit ends the loop on a board that
  // never comes to rest.
  for (int calls = 0; callagain && calls < 500; ++calls) run("happen");
}

bool check(const std::string& file) {
  std::ifstream transcript(file);
  if (!transcript) {
    std::cerr << file << ": cannot be read" << std::endl;
    return false;
  }
  restart();

  std::set<std::string> picked;
  std::vector<std::string> answers;
  auto before = std::exchange(print, [&](const std::string& line) {
    // The event word of a timed line stands behind its id, start and duration.
    std::istringstream text(line);
    std::string sign, word;
    text >> sign >> word;
    // In "< at 7 0 20 move" the four reads pass 7, 0 and 20 and end on "move".
    if (word == "at" || word == "ta") text >> word >> word >> word >> word;
    // Results count whatever was picked.
    if (sign == "=" || picked.empty() || picked.count(word)) answers.push_back(line);
  });

  int number = 0;
  size_t compared = 0;
  std::string input, problem;
  auto differ = [&](const std::string& expected) {
    std::string got = compared < answers.size() ? answers[compared] : "nothing more";
    problem = file + ":" + std::to_string(number) + ": after \"" + input + "\"\n  expected " + expected +
              "\n  got      " + got;
  };
  for (std::string line; problem.empty() && std::getline(transcript, line);) {
    ++number;
    if (begins(line, "> ") || begins(line, "pick")) {
      // New input closes the comparison of the previous one, so an answer still left over is a
      // difference. The same check after the loop serves the last input.
      if (compared < answers.size()) {
        differ("nothing more");
        break;
      }
      answers.clear();
      compared = 0;
    }
    if (begins(line, "> ")) {
      run(input = line.substr(2));
    } else if (begins(line, "pick")) {
      std::istringstream text(line.substr(4));
      picked.clear();
      for (std::string word; text >> word;) picked.insert(word);
    } else if (begins(line, "< ") || begins(line, "= ")) {
      if (compared >= answers.size() || answers[compared] != line)
        differ(line);
      else
        ++compared;
    }
  }
  if (problem.empty() && compared < answers.size()) differ("nothing more");
  print = before;
  if (!problem.empty()) std::cerr << problem << std::endl;
  return problem.empty();
}

}  // namespace console

int apic2j(const char* line) { return console::receive(line); }
