// The words with which the desktop program is started.
#pragma once

#include <string>
#include <vector>

struct Options {
  bool help = false, java = false, dev = false, log = false;
  int width = 720, height = 1280;     // device pixels
  int notchTop = 0, notchBottom = 0;  // taken off the safe area
  std::string data = {};              // empty: the desktop's own folder, or for a script one that goes away
  std::string script = {}, shot = {};
  std::string assets = {};  // empty: those of this build

  bool windowed() const { return script.empty() && shot.empty(); }
};

extern const char usage[];

// What is wrong with the words, as a sentence; empty when nothing is.
std::string readOptions(const std::vector<std::string>& words, Options& options);

// The numbers behind the name of a tool take the place of the usual ones, which it begins with. False when there are
// too many, or when one is no number from 0 on, the first no number from 1 on.
bool readNumbers(const std::vector<std::string>& words, std::vector<int>& numbers);

// Tells the stage where the assets lie and opens the view. False when it cannot be opened.
bool prepareStage(const Options& options, bool window);
