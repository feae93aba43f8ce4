// Actions: values that say how a node changes over time. Copy them, keep them, run them many times.
#pragma once

#include <functional>
#include <memory>
#include <string>
#include <type_traits>
#include <vector>

#include "stage/base.h"

namespace stage {

class Node;
struct Step;  // step.h
struct Ease;

struct Curve {  // cubic; control points 1 and 2
  Vec2 end, c1, c2;
};
using Path = std::function<Vec2(float t)>;  // offset from the start, t from 0 to 1
using Update = std::function<void(float t)>;

class Action {
 public:
  Action() = default;  // nothing: false as a condition, skipped in a sequence
  template <class F>
  requires(std::is_invocable_v<F> || std::is_invocable_v<F, Node*>) Action(F call) {
    if constexpr (std::is_invocable_v<F, Node*>) {
      *this = calling(std::move(call));
    } else {
      *this = calling([call = std::move(call)](Node*) mutable { call(); });
    }
  }
  explicit operator bool() const { return step != nullptr; }
  double length() const;  // seconds

  Action easeIn(float rate) const;  // an ease takes a whole sequence or group as well; a bounce one step only
  Action easeOut(float rate) const;
  Action easeInOut(float rate) const;
  Action easeInExp() const;
  Action easeInOutSine() const;
  Action bounceOut() const;
  Action bounceInOut() const;

  std::shared_ptr<const Step> step;

 private:
  static Action calling(std::function<void(Node*)> call);
  Action eased(Ease ease) const;
};

Action seq(std::vector<Action> steps);
Action all(std::vector<Action> members);  // together, as long as the longest
Action repeat(int times, std::vector<Action> steps);
Action forever(std::vector<Action> steps);

template <class... A>
requires(std::is_convertible_v<A, Action>&&...) Action seq(A... steps) {
  return seq(std::vector<Action>{Action(std::move(steps))...});
}
template <class... A>
requires(std::is_convertible_v<A, Action>&&...) Action all(A... members) {
  return all(std::vector<Action>{Action(std::move(members))...});
}
template <class... A>
requires(std::is_convertible_v<A, Action>&&...) Action repeat(int times, A... steps) {
  return repeat(times, std::vector<Action>{Action(std::move(steps))...});
}
template <class... A>
requires(std::is_convertible_v<A, Action>&&...) Action forever(A... steps) {
  return forever(std::vector<Action>{Action(std::move(steps))...});
}

Action delay(float seconds);
Action moveBy(Vec2 distance, float seconds);
Action moveTo(Vec2 place, float seconds);
Action jumpBy(Vec2 distance, float height, float seconds);
Action jumpTo(Vec2 place, float height, float seconds);
Action curveTo(Curve curve, float seconds);
Action scaleBy(Scale factor, float seconds);
Action scaleTo(Scale to, float seconds);
Action rotateBy(float degrees, float seconds);
Action rotateTo(float degrees, float seconds);
Action skewTo(Vec2 degrees, float seconds);
Action tintTo(Rgb to, float seconds);
Action fadeTo(int opacity, float seconds);
Action fadeIn(float seconds);
Action fadeOut(float seconds);
Action frames(std::vector<std::string> names, float secondsEach, bool restore = false);
Action tween(float from, float to, float seconds, std::function<void(float)> set);
Action place(Vec2 at);
Action show();
Action hide();
Action removeSelf();
Action along(std::function<Path(Vec2 start)> begin, float seconds);  // a path of our own that adds up like a move
Action timed(std::function<Update(Node*)> begin, float seconds);     // any other step of our own

}  // namespace stage
