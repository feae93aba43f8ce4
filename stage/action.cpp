/*
 * Changes nodes over time: the functions at the end build actions, and the steps above them do the
 * work. Sequences and groups take their own copies of the steps, because `go` changes a step while
 * an Action shares it as const. `go` gets the time to use up, returns false while it needs more,
 * and on true leaves the unused rest in the same variable for whatever follows. A step that keeps
 * state resets it when it is over, so that a repeat can run it again. An ease bends t inside one
 * timed step, but the flow of time around a sequence or group.
 */
#include "stage/action.h"

#include <algorithm>
#include <cmath>
#include <numbers>
#include <optional>

#include "stage/sprite.h"
#include "stage/step.h"

namespace stage {
namespace {

constexpr double pi = std::numbers::pi;

// Picks one of four parabolas by t * 2.75. For t = 0.5 that is 1.375, so the second arc: away is
// about -0.045, and the result 0.0156 + 0.75 = 0.7656. t must not exceed 1, or the search would
// leave the table; Ease passes only values that keep to this.
double bounce(double t) {
  struct Arc {
    double end, middle, lowest;
  };
  constexpr Arc arcs[] = {{1, 0, 0}, {2, 1.5, 0.75}, {2.5, 2.25, 0.9375}, {2.75, 2.625, 0.984375}};
  const Arc* arc = arcs;
  while (t * 2.75 > arc->end) ++arc;
  const double away = t - arc->middle / 2.75;
  return 7.5625 * away * away + arc->lowest;
}

// Exact at both ends.
float mix(float from, float to, float t) { return from * (1 - t) + to * t; }
// The cast cuts off the fraction, so 0.5 is added to round: halfway from 0 to 255 gives 128.
uint8_t mix(uint8_t from, uint8_t to, float t) { return uint8_t(mix(float(from), float(to), t) + 0.5f); }

// A step that changes its node over time. `begin(node)` reads what it starts from, and returns what sets the node for a
// t from 0 to exactly 1.
template <class Begin>
struct Timed : Step {
  Begin begin;
  // Empty between runs. It is filled at the first `go`, so the node's state is read when the
  // step's turn comes and not when the action is built.
  std::optional<std::invoke_result_t<Begin&, Node*>> update;
  double elapsed = 0;
  Ease ease;

  Timed(Begin begin, double seconds) : begin(std::move(begin)) { length = std::max(seconds, 0.0); }
  std::unique_ptr<Step> copy() const override { return std::make_unique<Timed>(*this); }

  std::unique_ptr<Step> eased(Ease with) const override {
    // A second ease cannot replace the first one, so it goes around this step as a Warp.
    if (ease.kind != Ease::none) return Step::eased(with);
    auto step = std::make_unique<Timed>(*this);
    step->ease = with;
    return step;
  }

  bool go(Run& run, double& time) override {
    // After the run has ended, only steps without a noticeable length still take effect.
    if (run.ended && length > moment) return false;
    if (!update) {
      update.emplace(begin(run.node));
      elapsed = 0;
    }
    elapsed += time;
    // The tolerance keeps a rounding error from costing one more frame. The last update gets
    // exactly 1, whatever the ease.
    const bool over = elapsed + moment >= length;
    (*update)(over ? 1.0f : float(ease(std::max(elapsed / length, 0.0))));
    if (!over) return false;
    update.reset();
    // With a length of 0.5 and 0.52 elapsed, 0.02 goes on to the next step. The rest can be
    // slightly below 0 when the tolerance ended this step early, hence the lower limit of 0 on t
    // above.
    time = elapsed - length;
    return true;
  }
};

// Leaves the time as it is, so the next step in a sequence still gets all of it in the same frame.
struct Call : Step {
  std::function<void(Node*)> call;
  explicit Call(std::function<void(Node*)> call) : call(std::move(call)) {}
  std::unique_ptr<Step> copy() const override { return std::make_unique<Call>(*this); }
  bool go(Run& run, double&) override {
    call(run.node);
    return true;
  }
};

struct Delay : Step {
  double elapsed = 0;
  explicit Delay(double seconds) { length = std::max(seconds, 0.0); }
  std::unique_ptr<Step> copy() const override { return std::make_unique<Delay>(*this); }
  bool go(Run& run, double& time) override {
    if (run.ended && length > moment) return false;
    elapsed += time;
    if (elapsed + moment < length) return false;
    time = std::exchange(elapsed, 0) - length;
    return true;
  }
};

// Steps that are copied with what they belong to.
struct Steps : std::vector<std::unique_ptr<Step>> {
  explicit Steps(const std::vector<Action>& actions) {
    for (const Action& action : actions) {
      // Empty actions are dropped here, so the containers can use their entries without a null
      // check.
      if (action) push_back(action.step->copy());
    }
  }
  // The copies that Sequence and Group make of themselves rely on this: pointers alone could not
  // be copied.
  Steps(const Steps& other) : vector() {
    reserve(other.size());
    for (const auto& step : other) push_back(step->copy());
  }
};

// One after another, for a number of rounds; below 0: for ever.
struct Sequence : Step {
  Steps steps;
  int rounds, round = 0;
  // The step in progress, kept from one frame to the next.
  size_t at = 0;
  double roundLength = 0;

  Sequence(const std::vector<Action>& actions, int rounds) : steps(actions), rounds(rounds) {
    for (const auto& step : steps) roundLength += step->length;
    // An infinite length spreads to whatever contains this sequence, and keeps an ease from being
    // applied to it.
    length = rounds < 0 ? std::numeric_limits<double>::infinity() : roundLength * rounds;
  }
  std::unique_ptr<Step> copy() const override { return std::make_unique<Sequence>(*this); }

  bool go(Run& run, double& time) override {
    // A round without length lasts one frame, and that frame's time is used up.
    const bool brief = roundLength <= moment;
    if (brief && round > 0) {
      if (run.ended) return false;
      time = 0;
    }
    for (;;) {
      for (; at < steps.size(); ++at) {
        // Each finished step takes its part out of `time`: of 0.3, a delay of 0.1 leaves 0.2 for
        // the step after it.
        if (!steps[at]->go(run, time)) return false;
      }
      at = 0;
      if (++round == rounds) {
        round = 0;
        return true;
      }
      // Stays at 1 so that an endless count cannot overflow, while still telling that the first
      // round is over.
      if (rounds < 0) round = 1;
      // Without this stop, an endless sequence of mere calls would never leave the loop. Three
      // rounds of one call thus take three frames.
      if (run.ended || brief) return false;
    }
  }
};

struct Group : Step {
  Steps members;
  // Members that have finished are skipped until the whole group is over; another `go` would start
  // them again.
  std::vector<bool> over;

  explicit Group(const std::vector<Action>& actions) : members(actions), over(members.size()) {
    for (const auto& member : members) length = std::max(length, member->length);
  }
  std::unique_ptr<Step> copy() const override { return std::make_unique<Group>(*this); }

  bool go(Run& run, double& time) override {
    bool all = true;
    double left = time;
    for (size_t i = 0; i < members.size(); ++i) {
      if (over[i]) continue;
      double own = time;
      over[i] = members[i]->go(run, own);
      all = all && over[i];
      // The member that ends last decides what is left: with lengths 0.1 and 0.25 and a frame of
      // 0.3, the rests are 0.2 and 0.05, and 0.05 goes on.
      left = std::min(left, own);
    }
    if (!all) return false;
    over.assign(over.size(), false);
    time = left;
    return true;
  }
};

// Lets time run unevenly for a whole sequence or group. Time never runs backwards there, so it cannot bounce.
struct Warp : Step {
  std::unique_ptr<Step> inner;
  Ease ease;
  // Real time so far, and the share of eased time that the inner step has already received.
  double elapsed = 0, given = 0;
  bool innerOver = false;

  Warp(std::unique_ptr<Step> step, Ease ease) : inner(std::move(step)), ease(ease) { length = inner->length; }
  std::unique_ptr<Step> copy() const override { return std::make_unique<Warp>(inner->copy(), ease); }

  bool go(Run& run, double& time) override {
    elapsed += time;
    const bool over = elapsed + moment >= length;
    // With a length of 2 and an ease-in of rate 2, one second gives 2 * 0.25 = 0.5. Where the
    // curve falls back, `given` holds the value, so the inner step gets 0 and not a negative time.
    const double until = std::max(given, length * (over ? 1 : ease(std::max(elapsed / length, 0.0))));
    double part = until - given;
    given = until;
    if (!innerOver) innerOver = inner->go(run, part);
    // The inner step may finish a little early through its tolerance, or need more frames than its
    // length tells, as with repeated calls at its end. So both must be over.
    if (!over || !innerOver) return false;
    time = elapsed - length;
    elapsed = given = 0;
    innerOver = false;
    return true;
  }
};

Action made(std::unique_ptr<Step> step) {
  Action action;
  action.step = std::move(step);
  return action;
}

template <class Begin>
Action over(double seconds, Begin begin) {
  return made(std::make_unique<Timed<Begin>>(std::move(begin), seconds));
}

struct Point {
  double x, y;
};

// Moves add to whatever else moves the node. The place without this step's part is kept in double precision, so that a
// move that is alone ends exactly where it should.
template <class Offset>
struct Travel {
  Node* node;
  Offset offset;  // from the start, for t
  double x = node->position.x, y = node->position.y;
  Vec2 last = node->position;

  void operator()(float t) {
    // Takes in what others did since the last update: if 10 was written and the node is now at 13,
    // the base moves by 3.
    x += double(node->position.x) - last.x;
    y += double(node->position.y) - last.y;
    const auto by = offset(t);
    // `last` keeps the rounded floats that were written, so an untouched node gives a difference
    // of exactly 0 next time.
    node->position = last = {float(x + by.x), float(y + by.y)};
  }
};
template <class Offset>
Travel(Node*, Offset) -> Travel<Offset>;

// The added arc is 0 at both ends and reaches `height` at t = 0.5; a height of 0 gives a plain
// move.
auto straight(Point way, double height) {
  return [=](double t) { return Point{way.x * t, way.y * t + 4 * height * t * (1 - t)}; };
}

// A cubic Bézier curve whose points are relative to the start. The start itself is therefore 0 and
// its term is left out.
auto bent(Point c1, Point c2, Point end) {
  return [=](double t) {
    const double u = 1 - t, a = 3 * u * u * t, b = 3 * u * t * t, c = t * t * t;
    return Point{a * c1.x + b * c2.x + c * end.x, a * c1.y + b * c2.y + c * end.y};
  };
}

Point between(Vec2 from, Vec2 to) { return {double(to.x) - from.x, double(to.y) - from.y}; }

}  // namespace

double Ease::operator()(double t) const {
  // The ends pass unchanged because not every curve meets them: inExp would begin at 2^-10 instead
  // of 0.
  if (kind == none || t <= 0 || t >= 1) return t;
  switch (kind) {
    case in:
      return std::pow(t, rate);
    case out:
      return std::pow(t, 1 / rate);
    case inOut:
      // The second half mirrors the first: with rate 2, 0.25 gives 0.125 and 0.75 gives 0.875.
      return t < 0.5 ? 0.5 * std::pow(2 * t, rate) : 1 - 0.5 * std::pow(2 - 2 * t, rate);
    case inExp:
      return std::exp2(10 * (t - 1));
    case inOutSine:
      return 0.5 * (1 - std::cos(pi * t));
    case bounceOut:
      return bounce(t);
    case bounceInOut:
      return t < 0.5 ? 0.5 * (1 - bounce(1 - 2 * t)) : 0.5 * bounce(2 * t - 1) + 0.5;
    default:
      return t;
  }
}

std::unique_ptr<Step> Step::eased(Ease ease) const {
  // Too short to show an ease, or endless and so without an end to measure t against: such steps
  // stay as they are.
  if (length <= moment || std::isinf(length)) return copy();
  return std::make_unique<Warp>(copy(), ease);
}

double Action::length() const { return step ? step->length : 0; }

Action Action::eased(Ease ease) const { return step ? made(step->eased(ease)) : Action(); }
Action Action::easeIn(float rate) const { return eased({Ease::in, rate}); }
Action Action::easeOut(float rate) const { return eased({Ease::out, rate}); }
Action Action::easeInOut(float rate) const { return eased({Ease::inOut, rate}); }
Action Action::easeInExp() const { return eased({Ease::inExp}); }
Action Action::easeInOutSine() const { return eased({Ease::inOutSine}); }
Action Action::bounceOut() const { return eased({Ease::bounceOut}); }
Action Action::bounceInOut() const { return eased({Ease::bounceInOut}); }

Action Action::calling(std::function<void(Node*)> call) { return made(std::make_unique<Call>(std::move(call))); }

Action seq(std::vector<Action> steps) { return repeat(1, std::move(steps)); }
Action all(std::vector<Action> members) { return made(std::make_unique<Group>(members)); }
Action repeat(int times, std::vector<Action> steps) {
  // A count below 1 must not reach Sequence, which takes a negative one as endless.
  return times > 0 ? made(std::make_unique<Sequence>(steps, times)) : Action();
}
Action forever(std::vector<Action> steps) { return made(std::make_unique<Sequence>(steps, -1)); }

Action delay(float seconds) { return made(std::make_unique<Delay>(seconds)); }

Action moveBy(Vec2 distance, float seconds) { return jumpBy(distance, 0, seconds); }
Action moveTo(Vec2 place, float seconds) { return jumpTo(place, 0, seconds); }

Action jumpBy(Vec2 distance, float height, float seconds) {
  return over(seconds, [=](Node* node) { return Travel{node, straight({distance.x, distance.y}, height)}; });
}

Action jumpTo(Vec2 place, float height, float seconds) {
  // The distance is measured when the step begins. If something else shifts the node meanwhile, it
  // ends at `place` plus that shift.
  return over(seconds, [=](Node* node) { return Travel{node, straight(between(node->position, place), height)}; });
}

Action curveTo(Curve curve, float seconds) {
  return over(seconds, [=](Node* node) {
    const Vec2 from = node->position;
    return Travel{node, bent(between(from, curve.c1), between(from, curve.c2), between(from, curve.end))};
  });
}

Action along(std::function<Path(Vec2 start)> begin, float seconds) {
  return over(seconds, [begin = std::move(begin)](Node* node) { return Travel{node, begin(node->position)}; });
}

// Multiplies the scale found at the start, so two runs by 2 give 4 times the size. Unlike moves,
// scale steps overwrite each other when they run together.
Action scaleBy(Scale factor, float seconds) {
  return over(seconds, [=](Node* node) {
    const Scale from = node->scale;
    return [=](float t) { node->scale = {mix(from.x, from.x * factor.x, t), mix(from.y, from.y * factor.y, t)}; };
  });
}

Action scaleTo(Scale to, float seconds) {
  return over(seconds, [=](Node* node) {
    const Scale from = node->scale;
    return [=](float t) { node->scale = {mix(from.x, to.x, t), mix(from.y, to.y, t)}; };
  });
}

Action rotateBy(float degrees, float seconds) {
  return over(seconds, [=](Node* node) {
    return [=, others = double(node->rotation), last = node->rotation](float t) mutable {
      // Adds up with other rotations in the same way as Travel does for places.
      others += double(node->rotation) - last;
      node->rotation = last = float(others + double(degrees) * t);
    };
  });
}

Action rotateTo(float degrees, float seconds) {
  return over(seconds, [=](Node* node) {
    // The remainder lies within -180 to 180, which is the shorter way round: from 350 to 10 it is
    // 20. The node turns up to 370, and the last update then writes 10.
    const float from = node->rotation, way = std::remainder(degrees - from, 360.0f);
    return [=](float t) { node->rotation = t < 1 ? from + way * t : degrees; };
  });
}

Action skewTo(Vec2 degrees, float seconds) {
  return over(seconds, [=](Node* node) {
    const Vec2 from = node->skew;
    return [=](float t) { node->skew = {mix(from.x, degrees.x, t), mix(from.y, degrees.y, t)}; };
  });
}

Action tintTo(Rgb to, float seconds) {
  return over(seconds, [=](Node* node) {
    const Rgb from = node->colour;
    return [=](float t) { node->colour = {mix(from.r, to.r, t), mix(from.g, to.g, t), mix(from.b, to.b, t)}; };
  });
}

Action fadeTo(int opacity, float seconds) {
  // Limited before the cast, since 300 would otherwise wrap round to 44.
  const auto to = uint8_t(std::clamp(opacity, 0, 255));
  return over(seconds, [=](Node* node) {
    const uint8_t from = node->opacity;
    return [=](float t) { node->opacity = mix(from, to, t); };
  });
}

Action fadeIn(float seconds) { return fadeTo(255, seconds); }
Action fadeOut(float seconds) { return fadeTo(0, seconds); }

Action frames(std::vector<std::string> names, float secondsEach, bool restore) {
  const auto shared = std::make_shared<const std::vector<std::string>>(std::move(names));
  const int count = int(shared->size());
  // Without a name there would be no valid index below.
  if (count == 0) return {};
  return over(double(secondsEach) * count, [=](Node* node) {
    // On a node that is no Sprite the step only takes its time.
    auto* sprite = dynamic_cast<Sprite*>(node);
    return [=, before = restore && sprite ? sprite->picture() : Picture(), shown = -1](float t) mutable {
      if (!sprite) return;
      // The small addition makes up for a t that falls just short of a picture's start. At t = 1
      // the index would equal `count`, so it is held at the last picture.
      const int now = std::min(int(t * float(count) + 1e-4f), count - 1);
      if (now != shown) sprite->setPicture((*shared)[size_t(shown = now)]);
      if (t == 1 && restore) sprite->setPicture(before);
    };
  });
}

Action tween(float from, float to, float seconds, std::function<void(float)> set) {
  return over(seconds, [=, set = std::move(set)](Node*) { return [=](float t) { set(mix(from, to, t)); }; });
}

Action timed(std::function<Update(Node*)> begin, float seconds) {
  return over(seconds, [begin = std::move(begin)](Node* node) {
    // `begin` may return an empty Update; the step then only lasts its time.
    return [update = begin(node)](float t) {
      if (update) update(t);
    };
  });
}

Action place(Vec2 at) {
  // The lambda becomes a Call through Action's converting constructor. A move running at the same
  // time takes the jump as a shift and goes on from there.
  return [=](Node* node) { node->position = at; };
}
Action show() {
  return [](Node* node) { node->visible = true; };
}
Action hide() {
  return [](Node* node) { node->visible = false; };
}
Action removeSelf() {
  return [](Node* node) { node->remove(); };
}

}  // namespace stage
