/*
 * Command line for the console and the measurements: the first word chooses what to do, and
 * without one the lines of standard input go to the engine. The exit code is 0 for success, 1 for
 * a transcript that differs and 2 for a wrong call.
 */
#include <iostream>
#include <string_view>

#include "tools/console.h"
#include "tools/measure.h"

int main(int count, char** words) {
  std::string_view what = count > 1 ? words[1] : "";
  if (what.empty()) {
    for (std::string line; std::getline(std::cin, line);) console::run(line);
    return 0;
  }
  if (what == "check" && count > 2) {
    bool same = true;
    // &= does not stop at the first failure, so every transcript is replayed and reported.
    for (int i = 2; i < count; ++i) same &= console::check(words[i]);
    return same ? 0 : 1;
  }
  if (what == "signature") {
    std::cout << measure::signature() << std::endl;
    return 0;
  }
  if (what == "bench") {
    measure::bench();
    return 0;
  }
  std::cerr << "rules              runs the lines of standard input\n"
               "                   = LINE prints the result; !settle !load N !peek N !loadtest N !srand48 N\n"
               "rules check FILE.. replays transcripts\n"
               "rules signature    one number for all that the engine answers on fixed boards\n"
               "rules bench        how fast it is\n";
  return 2;
}
