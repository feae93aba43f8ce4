// For one source of a benchmark: draw calls are built and counted, but their pixels are not filled.
#pragma once

#include <GLES2/gl2.h>

inline int drawCalls = 0;

// Takes the place of the graphics library's own.
extern "C" void glDrawElements(GLenum, GLsizei, GLenum, const void*) { ++drawCalls; }
