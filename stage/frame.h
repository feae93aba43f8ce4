// The program's application object, its loop, and the running scene.
#pragma once

#include "stage/node.h"
#include "stage/view.h"

namespace stage {

using Scene = Node;

struct App {  // the program's one application object
  virtual ~App() = default;
  virtual GlFormat glFormat() const { return {}; }
  virtual bool launch() = 0;  // once, before the first frame
  virtual void background() = 0;
  virtual void foreground() = 0;
  virtual void turned() {}  // the screen has another shape than at the launch
};

int run(App& app);         // launch, then events, step and draw until quit()
void step(float seconds);  // one frame, without drawing
void pass(float seconds);  // frames of 1/60 s: what tests call
void draw();               // the running scene onto the screen
Image shot();              // draws, then reads the screen back
void quit();               // any thread; the game goes to the background first
void setAway(bool away);   // any thread: the running loop goes to the background, or comes back
void halt();               // no frames until resume()
void resume();
Scene* scene();             // the running scene or null
void present(Scene* next);  // takes over at the end of the frame
void reset();               // everything as at program start, for tests

}  // namespace stage
