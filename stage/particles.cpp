/*
 * Plays a burst from a property list. The constructor reads the list and creates all particles at
 * once, those that leave later with an age below 0. After onEnter, a repeating step ages and moves
 * them, drops the expired ones and removes the node when none remain. Painting changes no
 * particle: it works out size, colour and place from age and life each time.
 */
#include "stage/particles.h"

#include <algorithm>
#include <array>
#include <random>

#include "stage/files.h"
#include "stage/log_once.h"

namespace stage {
namespace {

constexpr int mostParticles = 2000;

// The numbers of a row, "from to" for instance. The last one stands for all that are missing.
template <size_t count>
std::array<float, count> numbers(const Dict& list, const char* key, float absent) {
  // A missing key, another type or a text without numbers ends at `absent`. Repeating the last
  // number matters for colours: "255 0 0 255" fills all four end values with 255, so red fades to
  // white, not to red.
  std::vector<float> given;
  if (const auto found = list.find(key); found != list.end()) {
    const Value& value = found->second;
    if (const auto* text = std::get_if<std::string>(&value)) given = files::numbers(*text);
    if (const auto* whole = std::get_if<int64_t>(&value)) given = {float(*whole)};
    if (const auto* real = std::get_if<double>(&value)) given = {float(*real)};
  }
  if (given.empty()) given = {absent};
  std::array<float, count> row;
  for (size_t i = 0; i < count; ++i) row[i] = given[std::min(i, given.size() - 1)];
  return row;
}

// Its own numbers, so that the game's repeatable ones stay in step.
float between(std::array<float, 2> range) {
  // The default seed makes the sequence the same in each run of the program. A range may also run
  // downwards.
  static auto& source = *new std::minstd_rand;
  return range[0] + (range[1] - range[0]) * float(source()) / float(std::minstd_rand::max());
}

struct Particle {
  Vec2 at, speed;
  float turn, spin, age, life;  // the age is below 0 until it leaves
};

}  // namespace

// What all particles of the burst share, besides the particles themselves.
struct Particles::Private {
  Picture picture;
  Vec2 gravity;
  std::array<float, 2> size;
  std::array<float, 8> colours;
  Blend blend = Blend::normal;
  std::vector<Particle> particles;

  void read(const Dict& list);
  void step(float seconds);
};

// Meant for a fresh object: it appends particles and never sets the blending back to normal.
void Particles::Private::read(const Dict& list) {
  const auto text = [&](const char* key) {
    const auto found = list.find(key);
    const auto* value = found == list.end() ? nullptr : std::get_if<std::string>(&found->second);
    return value ? *value : std::string();
  };
  picture = Picture::named(text("picture"));
  if (!picture) logOnce("A burst needs the picture " + text("picture"));
  if (const auto add = list.find("add"); add != list.end())
    if (const auto* glows = std::get_if<bool>(&add->second); glows && *glows) blend = Blend::add;
  // Needs the picture read above: without a size, the picture's longer side is used, which gives
  // scale 1.
  size = numbers<2>(list, "size", std::max(picture.size().w, picture.size().h));
  colours = numbers<8>(list, "colours", 255);
  const auto [x, y] = numbers<2>(list, "gravity", 0);
  gravity = {x, y};

  const auto life = numbers<2>(list, "life", 1), speed = numbers<2>(list, "speed", 0);
  const auto angle = numbers<2>(list, "angle", 0), spin = numbers<2>(list, "spin", 0);
  const auto [width, height] = numbers<2>(list, "area", 0);
  const float seconds = numbers<1>(list, "seconds", 0)[0];
  // Fractions are cut off. With 0 the loop doesn't run, so the division by `count` below is never
  // by zero.
  const int count = int(std::clamp(numbers<1>(list, "count", 0)[0], 0.f, float(mostParticles)));
  for (int i = 0; i < count; ++i) {
    // One angle and one speed serve both components. At 90 degrees y gets -fast, which is
    // clockwise where y points up.
    const float way = between(angle) * radians, fast = between(speed);
    // The departures are spread evenly: with 2 seconds and 4 particles the ages start at 0, -0.5,
    // -1 and -1.5.
    particles.push_back({{between({-width / 2, width / 2}), between({-height / 2, height / 2})},
                         {std::cos(way) * fast, -std::sin(way) * fast},
                         0,
                         between(spin),
                         -seconds * float(i) / float(count),
                         between(life)});
  }
}

void Particles::Private::step(float seconds) {
  for (Particle& p : particles) {
    p.age += seconds;
    // From age -0.01 a step of 0.03 leads to 0.02, so it moves for 0.02 only.
    const float moving = std::min(seconds, p.age);  // the one that has just left began within this step
    if (moving <= 0) continue;
    // The speed changes first, so the new one already counts for this step's path.
    p.speed = p.speed + gravity * moving;
    p.at = p.at + p.speed * moving;
    p.turn += p.spin * moving;
  }
  std::erase_if(particles, [](const Particle& p) { return p.age >= p.life; });
}

// Without a usable list there are no particles, and the first step removes the node.
Particles::Particles(const std::string& list) : own(new Private) {
  const auto read = files::readList(files::find(list));
  if (const auto* values = read ? std::get_if<Dict>(&*read) : nullptr)
    own->read(*values);
  else
    logOnce("There is no burst " + list);
}

void Particles::onEnter() {
  const auto step = [this](float seconds) {
    own->step(seconds);
    // Comes last, so that the step doesn't touch the node after its removal.
    if (own->particles.empty()) remove();
  };
  every(0, step, "burst");
}

// Defined here because unique_ptr can delete Private only where the type is complete.
Particles::~Particles() = default;

void Particles::paint(Painter& painter) {
  const Size whole = own->picture.size();
  const float longer = std::max(whole.w, whole.h);
  // Each particle starts from this copy, so that places and tints don't add up from one to the
  // next.
  const Painter before = painter;
  for (const Particle& p : own->particles) {
    if (p.age < 0) continue;
    const float t = p.age / p.life;
    const auto mix = [t](float from, float to) { return from + (to - from) * t; };
    const auto colour = [&](int i) { return mix(own->colours[i], own->colours[i + 4]) / 255; };
    // Size means the longer side: a picture of 64 x 32 at size 16 gets scale 0.25 and is drawn 16
    // x 8.
    const float scale = mix(own->size[0], own->size[1]) / longer, turn = p.turn * radians;
    const float c = std::cos(turn) * scale, s = std::sin(turn) * scale;
    painter.place = before.place * Matrix{c, -s, s, c, p.at.x, p.at.y};
    painter.tint = before.tint * Tint{colour(0), colour(1), colour(2), colour(3)};
    // Centred on the origin, so that it turns around its middle.
    painter.picture(own->picture, {{}, whole}, {{-whole.w / 2, -whole.h / 2}, whole}, own->blend);
  }
  painter = before;
}

}  // namespace stage
