// For a library, which other threads may call long before it is given one to run on.
#pragma once

namespace stage {

void reserveStage();  // no thread counts as the stage thread until one has claimed the stage

}  // namespace stage
