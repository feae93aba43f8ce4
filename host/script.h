// Scripts: what a player does, one step on each line. `usage` in options.cpp lists the steps.
#pragma once

#include <iosfwd>
#include <string>

#include "host/session.h"

// Plays all lines. Returns nothing when they went well, else which line could not be done, why, and what the screen
// showed. A line also fails when the game asked for an asset that does not exist.
std::string playScript(Session& session, std::istream& script, const std::string& name);

// The words behind a step's name. Each reader takes from the front, and throws a StepError when they do not fit.
class Words {
 public:
  explicit Words(std::string line);
  bool empty() const { return left.empty(); }
  std::string word();
  std::string rest();
  int whole(int least, int most);
  float number();
  stage::Vec2 point();

 private:
  std::string left;
};

// The steps that have a file of their own.
void monkeyStep(Session& session, Words& words);
void careerStep(Session& session, Words& words);
void levelStep(Session& session, Words& words);
void boardStep(Session& session, Words& words);
void swapStep(Session& session, Words& words);
void cellStep(Session& session, Words& words);
void autoplayStep(Session& session, Words& words);
void winStep(Session& session, Words& words);
