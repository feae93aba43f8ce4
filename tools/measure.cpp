#include "tools/measure.h"
uint32_t measure::signature() { return 0; }
void measure::bench() {}
