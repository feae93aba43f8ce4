// The log, and the way onto the stage thread. All of it may be called from any thread.
#pragma once

#include <functional>
#include <string_view>

namespace stage {

void log(std::string_view text);  // as it is, in one piece, to standard error or the sink
void logf(const char* format, ...) __attribute__((format(printf, 1, 2)));
void logTo(std::function<void(std::string_view)> sink);  // nothing: back to standard error
void post(std::function<void()> task);                   // runs on the stage thread in the next frame

void runTasks();       // the first part of a frame: what was posted before this moment
void dropTasks();      // for reset()
void claimStage();     // the calling thread is the stage thread from now on
bool onStageThread();  // true for every thread until one has claimed the stage

}  // namespace stage
