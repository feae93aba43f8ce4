// The log, and the way onto the stage thread. All of it may be called from any thread.
#pragma once

#include <cstdio>
#include <functional>
#include <string_view>

namespace stage {

void log(std::string_view text);  // as it is, in one piece, to standard error or the sink
void logf(const char* format, ...) __attribute__((format(printf, 1, 2)));
void logTo(std::function<void(std::string_view)> sink);  // nothing: back to standard error

// The game's prints, for whoever works on it. They go nowhere until someone wants them: the program that starts the
// game, or the environment variable GLIMMER_PRINTS, which sends them to standard output.
void print(const char* format, ...) __attribute__((format(printf, 1, 2)));
void printTo(std::FILE* file);

void post(std::function<void()> task);  // runs on the stage thread in the next frame

void runTasks();       // the first part of a frame: what was posted before this moment
void dropTasks();      // for reset()
void claimStage();     // the calling thread is the stage thread from now on
bool onStageThread();  // true for every thread until one has claimed the stage

}  // namespace stage
