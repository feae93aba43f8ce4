/*
 * Plays bone animations: a JSON file gives bones, slots and timed changes, an atlas the pictures.
 * The constructor reads both once into Private; later only the turns, the time and the pose
 * change. A timer set in onEnter moves the time on through step, while paint has pose build
 * everything anew from the rest pose and the first turn's tracks, then draws slot by slot. Slots,
 * keys and turns hold bare pointers into the maps of attachments and animations, so entries there
 * must stay put.
 */
#include "stage/skeleton.h"

#include <rapidjson/document.h>

#include <algorithm>
#include <array>
#include <charconv>
#include <deque>
#include <map>

#include "stage/files.h"
#include "stage/log_once.h"

namespace stage {
namespace {

using Json = rapidjson::Value;

// Members of the file. What is missing or of another kind counts as absent.
const Json* member(const Json* of, const char* key) {
  if (!of || !of->IsObject()) return nullptr;
  const auto found = of->FindMember(key);
  return found == of->MemberEnd() ? nullptr : &found->value;
}
float number(const Json* of, const char* key, float absent) {
  const Json* value = member(of, key);
  return value && value->IsNumber() ? value->GetFloat() : absent;
}
std::string text(const Json* value) { return value && value->IsString() ? value->GetString() : ""; }
template <class F>
void eachOf(const Json* array, F f) {
  if (array && array->IsArray())
    for (const Json& value : array->GetArray()) f(&value);
}
template <class F>
void eachMember(const Json* object, F f) {
  if (object && object->IsObject())
    for (const auto& [name, value] : object->GetObject()) f(std::string(name.GetString()), &value);
}

// "rrggbb" or "rrggbbaa".
Rgba colourOf(const std::string& hex, Rgba absent) {
  uint32_t bits = 0;
  const auto [end, error] = std::from_chars(hex.data(), hex.data() + hex.size(), bits, 16);
  // The whole text must be digits, and six or eight of them. "ff8000" is read as 0xff8000 and
  // becomes 0xff8000ff below, thus opaque.
  if (error != std::errc() || end != hex.data() + hex.size() || (hex.size() != 6 && hex.size() != 8)) return absent;
  if (hex.size() == 6) bits = bits << 8 | 0xff;
  return {uint8_t(bits >> 24), uint8_t(bits >> 16), uint8_t(bits >> 8), uint8_t(bits)};
}

// A place, turn and scale within the bone above. Turns are in degrees and run counter-clockwise.
struct Joint {
  Vec2 at;
  float turn = 0;
  Scale scale;

  static Joint read(const Json* from) {
    return {{number(from, "x", 0), number(from, "y", 0)},
            number(from, "rotation", 0),
            {number(from, "scaleX", 1), number(from, "scaleY", 1)}};
  }
  // Scales first, then turns, then moves. With a turn of 90 and scale.x 2, the point (1, 0) lands
  // at (0, 2) plus the place.
  Matrix matrix() const {
    const float c = std::cos(turn * radians), s = std::sin(turn * radians);
    return {c * scale.x, s * scale.x, -s * scale.y, c * scale.y, at.x, at.y};
  }
};

struct Bone {
  int parent = -1;  // always an earlier one
  Joint rest;
};

struct Attachment {
  Picture picture;
  Joint place;
  Size size;
};

struct Look {
  const Attachment* shown = nullptr;
  Tint light;
};

struct Slot {
  int bone = 0;
  Look rest;
  Rgb dark{0, 0, 0};
};

struct KeyFrame {
  float time = 0;
  // A turn uses the first, place and scale the first two, a colour all four.
  std::array<float, 4> value{};  // as much of it as the track needs
  const Attachment* picture = nullptr;
  bool stepped = false;
};

enum class Change { turn, place, scale, colour, picture };

struct Track {
  Change what;
  size_t which;  // bone or slot
  std::vector<KeyFrame> keys;

  // The value at that time: nothing before the first key, and the last one for ever.
  const KeyFrame* at(float time, KeyFrame& mixed) const {
    // The first key later than the time, so a key counts from its very moment on. This needs
    // sorted keys, which readAnimation sees to.
    const auto next =
        std::upper_bound(keys.begin(), keys.end(), time, [](float t, const KeyFrame& key) { return t < key.time; });
    if (next == keys.begin()) return nullptr;
    const KeyFrame& from = *(next - 1);
    if (next == keys.end() || from.stepped || what == Change::picture) return &from;
    // The divisor is above zero, since next is later than the time and from is not. Keys of 10 at
    // 1 s and 30 at 3 s give 15 at 1.5 s.
    const float t = (time - from.time) / (next->time - from.time);
    for (size_t i = 0; i < mixed.value.size(); ++i)
      mixed.value[i] = from.value[i] + (next->value[i] - from.value[i]) * t;
    return &mixed;
  }
};

struct Animation {
  std::vector<Track> tracks;
  float length = 0;
};

// The regions of an atlas: the picture file's name, then each region's name with its indented lines.
std::map<std::string, Picture> readAtlas(const std::string& file) {
  std::map<std::string, Picture> regions;
  const std::string lines = files::read(files::find(file)).value_or("");
  Picture whole;
  std::string name;
  for (size_t from = 0; from < lines.size();) {
    const size_t to = std::min(lines.find('\n', from), lines.size());
    std::string line = lines.substr(from, to - from);
    from = to + 1;
    while (!line.empty() && std::isspace(uint8_t(line.back()))) line.pop_back();
    if (line.empty()) continue;
    if (std::isspace(uint8_t(line[0]))) {
      int x = 0, y = 0;
      char key[8] = "";
      // Only a word with a pair of numbers counts, such as "xy: 2, 4"; "rotate: false" is passed
      // over. The width of 7 leaves room for the closing zero.
      if (name.empty() || std::sscanf(line.c_str(), " %7[a-z]: %d, %d", key, &x, &y) != 3) continue;
      Rect& packed = regions[name].packed;
      if (std::string_view(key) == "xy") packed.at = {float(x), float(y)};
      if (std::string_view(key) == "size") packed.size = {float(x), float(y)};
    } else if (!whole) {
      // The picture lies beside the atlas: "a/b.atlas" and "c.png" give "a/c.png". Without a
      // slash, npos + 1 wraps to 0 and no folder is put in front.
      whole = Picture::file(file.substr(0, file.rfind('/') + 1) + line);
      if (!whole) break;
    } else {
      // Enters nothing by itself: a region is made with its first indented pair, so lines about
      // the picture file without one leave no trace.
      name = line;
    }
  }
  if (!whole) logOnce("The atlas " + file + " has no picture");
  const float points = 1 / view::contentScale();
  // Waits until all lines are read, when the sizes are known. A region 100 pixels wide at a
  // content scale of 2 becomes 50 points.
  for (auto& [region, picture] : regions) {
    picture.texture = whole.texture;
    picture.whole = {picture.packed.size.w * points, picture.packed.size.h * points};
    picture.trimmed = {{}, picture.whole};
  }
  return regions;
}

}  // namespace

struct Skeleton::Private {
  float scale = 1;
  std::vector<Bone> bones;
  std::vector<Slot> slots;                                                // from back to front
  std::map<std::pair<std::string, std::string>, Attachment> attachments;  // by the names of slot and picture
  std::map<std::string, Animation, std::less<>> animations;

  struct Turn {
    const Animation* animation;
    bool loop;
  };
  std::deque<Turn> turns;  // the first one plays
  float time = 0;

  // The present pose.
  std::vector<Joint> joints;
  std::vector<Matrix> places;
  std::vector<Look> look;

  void read(const Json& file, const std::map<std::string, Picture>& regions);
  void readAnimation(const Json* from, Animation& into, const std::map<std::string, size_t>& boneNames,
                     const std::map<std::string, size_t>& slotNames);
  const Attachment* attachment(const std::string& slot, const std::string& name) const {
    const auto found = attachments.find({slot, name});
    return found == attachments.end() ? nullptr : &found->second;
  }
  void step(float seconds);
  void pose();
  void apply(const Track& track, const KeyFrame& key);
};

// The order matters: bones and slots need their numbers before animations look up names, and
// attachments must exist before slots and keys point to them.
void Skeleton::Private::read(const Json& file, const std::map<std::string, Picture>& regions) {
  std::map<std::string, size_t> boneNames, slotNames;
  eachOf(member(&file, "bones"), [&](const Json* from) {
    // A parent that is not found, as when it comes later in the file, gives -1 and thus a root.
    const auto parent = boneNames.find(text(member(from, "parent")));
    boneNames[text(member(from, "name"))] = bones.size();
    bones.push_back({parent == boneNames.end() ? -1 : int(parent->second), Joint::read(from)});
  });

  eachMember(member(member(&file, "skins"), "default"), [&](const std::string& slot, const Json* pictures) {
    eachMember(pictures, [&](const std::string& name, const Json* from) {
      const auto region = regions.find(name);
      if (region == regions.end()) return logOnce("The skeleton's atlas has no " + name);
      const Size pixels = region->second.packed.size;
      const Size size{number(from, "width", pixels.w), number(from, "height", pixels.h)};
      attachments[{slot, name}] = {region->second, Joint::read(from), size};
    });
  });

  eachOf(member(&file, "slots"), [&](const Json* from) {
    const auto bone = boneNames.find(text(member(from, "bone")));
    // Its name stays out of slotNames too, so tracks for such a slot are dropped later.
    if (bone == boneNames.end()) return;
    const std::string name = text(member(from, "name"));
    const Rgba dark = colourOf(text(member(from, "dark")), {});
    const Tint light = colourOf(text(member(from, "color")), {255, 255, 255, 255});
    slotNames[name] = slots.size();
    slots.push_back(
        {int(bone->second), {attachment(name, text(member(from, "attachment"))), light}, {dark.r, dark.g, dark.b}});
  });

  eachMember(member(&file, "animations"), [&](const std::string& name, const Json* from) {
    readAnimation(from, animations[name], boneNames, slotNames);
  });
}

void Skeleton::Private::readAnimation(const Json* from, Animation& into, const std::map<std::string, size_t>& boneNames,
                                      const std::map<std::string, size_t>& slotNames) {
  struct Kind {
    const char *list, *name;
    Change what;
  };
  static constexpr Kind kinds[] = {{"bones", "rotate", Change::turn},
                                   {"bones", "translate", Change::place},
                                   {"bones", "scale", Change::scale},
                                   {"slots", "color", Change::colour},
                                   {"slots", "attachment", Change::picture}};
  for (const Kind& kind : kinds) {
    const bool slot = kind.what == Change::colour || kind.what == Change::picture;
    const auto& names = slot ? slotNames : boneNames;
    eachMember(member(from, kind.list), [&](const std::string& name, const Json* changes) {
      const auto which = names.find(name);
      if (which == names.end() || !member(changes, kind.name)) return;
      Track track{kind.what, which->second, {}};
      eachOf(member(changes, kind.name), [&](const Json* k) {
        KeyFrame key;
        key.time = number(k, "time", 0);
        key.stepped = text(member(k, "curve")) == "stepped";
        // What is absent must change nothing: 1 as a factor, 0 as an addend.
        const float absent = kind.what == Change::scale ? 1 : 0;
        key.value = {number(k, "x", absent), number(k, "y", absent)};
        if (kind.what == Change::turn) key.value = {number(k, "angle", 0)};
        if (kind.what == Change::colour) {
          const Tint c = colourOf(text(member(k, "color")), {255, 255, 255, 255});
          key.value = {c.r, c.g, c.b, c.a};
        }
        // A missing or unknown name gives null, which empties the slot from this key on.
        if (kind.what == Change::picture) key.picture = attachment(name, text(member(k, "name")));
        into.length = std::max(into.length, key.time);
        track.keys.push_back(key);
      });
      // The search in Track::at needs rising times. Stable, so that keys of one moment keep the
      // file's order and the last of them wins.
      std::stable_sort(track.keys.begin(), track.keys.end(),
                       [](const KeyFrame& a, const KeyFrame& b) { return a.time < b.time; });
      into.tracks.push_back(std::move(track));
    });
  }
}

void Skeleton::Private::step(float seconds) {
  if (turns.empty()) return;
  time += seconds;
  // One long frame may end several turns. At time 2.5 with lengths 1 and 2 queued, the first is
  // dropped and the second goes on at 1.5.
  while (time >= turns[0].animation->length) {
    const float length = turns[0].animation->length;
    // A waiting turn takes over even from one that loops, at the end of its round.
    if (turns.size() > 1) {
      turns.pop_front();
      time -= length;
    } else if (turns[0].loop && length > 0) {
      // The rest is below the length, which ends the loop. A length of zero is kept out, as fmod
      // would give NaN.
      time = std::fmod(time, length);
    } else {
      // A turn queued later takes over at the next step. The return is needed, as the loop's
      // condition still holds.
      time = length;  // the last pose stays
      return;
    }
  }
}

// Starts from the rest pose each time, so that the changes made by apply do not pile up from frame
// to frame.
void Skeleton::Private::pose() {
  joints.clear();
  look.clear();
  places.clear();
  for (const Bone& bone : bones) joints.push_back(bone.rest);
  for (const Slot& slot : slots) look.push_back(slot.rest);
  KeyFrame mixed;
  if (!turns.empty())
    for (const Track& track : turns[0].animation->tracks)
      if (const KeyFrame* key = track.at(time, mixed)) apply(track, *key);
  for (size_t i = 0; i < bones.size(); ++i) {
    const Matrix above = bones[i].parent < 0 ? Matrix{} : places[bones[i].parent];
    places.push_back(above * joints[i].matrix());
  }
}

// Turns and places add to the rest pose and scales multiply it: rest turn 30 and key 15 make 45.
// Colours and pictures replace it.
void Skeleton::Private::apply(const Track& track, const KeyFrame& key) {
  const auto& v = key.value;
  switch (track.what) {
    case Change::turn:
      joints[track.which].turn += v[0];
      break;
    case Change::place:
      joints[track.which].at = joints[track.which].at + Vec2{v[0], v[1]};
      break;
    case Change::scale: {
      Scale& scale = joints[track.which].scale;
      scale = {scale.x * v[0], scale.y * v[1]};
      break;
    }
    case Change::colour:
      look[track.which].light = {v[0], v[1], v[2], v[3]};
      break;
    case Change::picture:
      look[track.which].shown = key.picture;
      break;
  }
}

// A file that cannot be read counts as empty text, which fails to parse. The skeleton then stays
// empty and draws nothing.
Skeleton::Skeleton(const std::string& json, const std::string& atlas, float scale) : own(new Private) {
  own->scale = scale;
  rapidjson::Document file;
  file.Parse(files::read(files::find(json)).value_or("").c_str());
  if (file.HasParseError())
    logOnce("There is no skeleton " + json);
  else
    own->read(file, readAtlas(atlas));
}

// Interval 0 means each frame. The key makes every() cancel the earlier timer, so entering again
// does not double the speed.
void Skeleton::onEnter() {
  const auto step = [this](float seconds) { own->step(seconds); };
  every(0, step, "skeleton");
}

Skeleton::~Skeleton() = default;

// An unknown name leaves what plays untouched; a known one drops the queue and starts from the
// beginning, even if it is playing already.
void Skeleton::play(std::string_view animation, bool loop) {
  const auto found = own->animations.find(animation);
  if (found == own->animations.end()) return;
  own->turns.clear();
  own->turns.push_back({&found->second, loop});
  own->time = 0;
}

// With no turn before it, the animation starts right away, as time is still 0 then.
void Skeleton::queue(std::string_view animation, bool loop) {
  const auto found = own->animations.find(animation);
  if (found != own->animations.end()) own->turns.push_back({&found->second, loop});
}

void Skeleton::paint(Painter& painter) {
  own->pose();
  const Painter before = painter;
  const Matrix whole = before.place * Matrix{own->scale, 0, 0, own->scale, 0, 0};
  for (size_t i = 0; i < own->slots.size(); ++i) {
    const Attachment* shown = own->look[i].shown;
    if (!shown) continue;
    // Read from the right: the picture's place on its bone, the bone in the skeleton, then the
    // skeleton's scale and the node's place.
    painter.place = whole * own->places[own->slots[i].bone] * shown->place.matrix();
    painter.tint = before.tint * own->look[i].light;
    // Centred on the attachment's origin: 100 by 40 reaches from (-50, -20) to (50, 20).
    const Rect into{{-shown->size.w / 2, -shown->size.h / 2}, shown->size};
    painter.picture(shown->picture, {{}, shown->picture.size()}, into, Blend::normal, own->slots[i].dark);
  }
  painter = before;
}

}  // namespace stage
