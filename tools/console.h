// Speaks with the rules engine line by line and answers it as a scene would: sprites are numbered from 2.
#pragma once

#include <functional>
#include <string>

namespace console {

// Receives "< LINE" for every line that leaves the engine and "= N" for results that were asked for.
extern std::function<void(const std::string&)> print;

// Runs a line of input: engine lines (with \n, \r, \t and \\), "= LINE" for a result, or a "!" word of the console.
int run(const std::string& line);

// A new engine, as after the start of the program.
void restart();

// Sends "happen" for as long as the engine asks to be called again.
void settle();

// Replays a transcript and shows its first difference on standard error. "> " begins input, "< " output and "= " a
// result; "pick WORDS" compares only events of these words from there on, "pick" alone all of them again.
bool check(const std::string& file);

}  // namespace console
