/*
 * Time and drawing are kept apart: step() and pass() advance the stage by frames, while draw() and
 * shot() paint the running scene without advancing it. present() merely stores a scene in coming,
 * and the next frame swaps it in after tasks, timers and actions have run. halt() stops frames and
 * draw() until resume() or reset().
 */
#include "stage/frame.h"

#include <malloc.h>

#include <cmath>

#include "stage/audio.h"
#include "stage/http.h"
#include "stage/input.h"
#include "stage/label.h"
#include "stage/log.h"
#include "stage/tree.h"

namespace stage {
namespace {

// Never torn down: the game's own statics may ask for the scene to the last.
auto& running = *new Ref<Scene>;
auto& coming = *new Ref<Scene>;

bool changeScene() {
  // Emptied first, so that a scene presented while the old one leaves is kept for the next frame.
  const Ref<Scene> next = std::exchange(coming, nullptr);
  if (!next || next == running) return false;
  if (running) Tree::leave(running);
  running = next;
  Tree::enter(running);
  return true;
}

// A scene leaves tens of megabytes in small holes, which a desktop's allocator would keep for ever.
void giveBackMemory() {
#ifdef __GLIBC__
  malloc_trim(0);
#endif
}

void frame(double seconds) {
  if (Tree::halted) return;
  ++Tree::frame;
  Tree::time += seconds;
  runTasks();
  Tree::callTimers(seconds);
  Tree::stepActions(seconds);
  const bool changed = changeScene();
  Tree::cleanUp();
  if (changed) giveBackMemory();
}

void paint() {
  view::clear();
  Painter painter;
  if (running) running->draw(painter);
  painter.flush();
}

}  // namespace

void step(float seconds) { frame(seconds); }

void pass(float seconds) {
  // 0.1 s gives 6 frames: the small subtraction keeps a product just above 6 from being rounded up
  // to 7.
  for (int left = int(std::ceil(seconds * 60 - 0.001f)); left > 0; --left) frame(1.0 / 60);
}

void draw() {
  if (Tree::halted || !view::isOpen()) return;
  paint();
  view::show();
}

Image shot() {
  if (!view::isOpen()) return {};
  paint();
  return view::read();
}

void halt() {
  if (Tree::halted) return;
  Tree::cancelTouches();
  Tree::halted = true;
  view::keep();
}

void resume() { Tree::halted = false; }

Scene* scene() { return running; }
void present(Scene* next) { coming = next; }

void reset() {
  claimStage();
  coming = nullptr;
  if (running) Tree::leave(running);
  // Emptied a second time, in case a scene was presented while the old one was left.
  running = coming = nullptr;
  Tree::halted = Tree::quitting = false;
  input::enable(false);
  input::enable(true);
  http::reset();
  audio::reset();
  dropTasks();
  Tree::cleanUp();
  fonts::reset();
  textures::reset();
  view::close();
}

}  // namespace stage
