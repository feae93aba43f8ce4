// What actions are made of. For the layer's own use.
#pragma once

#include "stage/node.h"

namespace stage {

constexpr double moment = 1e-6;  // what is this close to its end has ended

struct Ease {
  enum Kind { none, in, out, inOut, inExp, inOutSine, bounceOut, bounceInOut } kind = none;
  float rate = 1;
  double operator()(double t) const;
};

// An action while it runs on a node.
struct Run {
  Node* node;
  std::unique_ptr<Step> step;
  int tag;
  unsigned from;        // the first frame in which it may go on
  bool begun = false;   // its first frame takes no time
  bool ended = false;   // by stop() or with its node; freed at the end of the frame
  Run* next = nullptr;  // on the same node
};

// An action holds a resting step; running it copies the step with all that it is made of, and only the copy changes.
struct Step {
  double length = 0;  // seconds
  virtual ~Step() = default;
  virtual std::unique_ptr<Step> copy() const = 0;
  virtual std::unique_ptr<Step> eased(Ease ease) const;
  // Goes on by `time`. True when it has ended: then `time` is what it has left over, and it may begin again.
  // Once the run has ended only steps without length still begin.
  virtual bool go(Run& run, double& time) = 0;
};

}  // namespace stage
