// The mascot as a teacher, on the board and on the map: she fades in, then her speech box, and the words are typed.
#pragma once

#include <string>

#include "app/kit/menu_items.h"
#include "stage/label.h"

constexpr int SPEECH_BOX_TAG = 1111;  // in the caller's parent
constexpr int SPEECH_TAG = 10;        // in the box

stage::Size teacherSize();

// Returns the box. The words are fitted to `width`.
stage::Node* addTeacher(stage::Node* parent, stage::Vec2 at, const std::string& words, float width);
void typeSpeech(stage::Node* box, const std::string& words, float width, float wait);  // in place of what it says
void addSpeechButton(stage::Node* box, const std::string& caption, const std::string& frame, Press press);
