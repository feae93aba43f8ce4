#include "engine/glogic.h"

glogic& gl() {
  static glogic engine;
  return engine;
}

int apij2c(const char* lines) { return gl().apij2c(lines); }
