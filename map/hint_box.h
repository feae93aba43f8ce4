// A short message in the lower half of the screen that comes and goes by itself.
#pragma once

#include <string>

#include "stage/node.h"

// The text is shrunk to `textBox`.
stage::Node* showHintBox(const std::string& message, stage::Size size = {242.5f, 59.15f},
                         stage::Size textBox = {230, 60});
