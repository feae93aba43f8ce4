/*
 * Sets up the teacher in a parent node: her figure, her speech box and the typed words, each
 * started by its own delay. addTeacher hands its new box to typeSpeech, and the same box can go to
 * typeSpeech again for the next words or to addSpeechButton for a button.
 */
#include "app/kit/speech.h"

#include <utility>

#include "app/kit/kit.h"

using namespace stage;

namespace {

constexpr const char* teacher = "tutorials/body.png";

}  // namespace

Size teacherSize() { return frameSize(teacher); }

Node* addTeacher(Node* parent, Vec2 at, const std::string& words, float width) {
  addSprite(parent, teacher, at, {.z = 1, .opacity = 0})->run(after(0.3f, fadeIn(0.2f)));
  auto* box = addNineSlice(parent, "tutbox.png", {242.5f, 84.5f}, at + Vec2{130, -5},
                           {.tag = SPEECH_BOX_TAG, .opacity = 0, .passOpacity = true});
  box->visible = false;  // a button that is merely clear still takes touches
  box->run(after(1, show(), fadeIn(0.2f)));
  // Typing starts at 1.2 seconds, just when the box, shown at 1, has finished its fade of 0.2.
  typeSpeech(box, words, width, 1.2f);
  return box;
}

// The label is fitted to the whole text before it is emptied.
void typeSpeech(Node* box, const std::string& words, float width, float wait) {
  box->remove(SPEECH_TAG);
  Label* speech =
      HelperAdd::addText(box, box->centre() + Vec2{13, 0}, words,
                         {.size = 10, .colour = colour::black, .z = 12, .tag = SPEECH_TAG, .shrinkTo = {width, 55}});
  speech->setText("");
  // The time grows with the bytes of the text: 100 bytes take 1.8 seconds.
  speech->run(after(wait, ProgressiveTypingLetters(words, 0.018f * float(words.size()))));
}

void addSpeechButton(Node* box, const std::string& caption, const std::string& frame, Press press) {
  addSprite(box, "next_btn_speech.png", {box->size.w * 0.73f, 3});
  HelperAdd::addButton(box, box->size.at(0.74f, 0), caption, {.frame = frame, .scale = 0.65f}, std::move(press))
      ->run(forever(scaleTo({0.65f, 0.6f}, 0.5f).easeInOut(2), scaleTo({0.6f, 0.65f}, 1).easeInOut(2)));
}
