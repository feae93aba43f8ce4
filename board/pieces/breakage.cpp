// What breaks off a piece: halves, parts, fragments and drops; and how it flies back in an undo.

#include <algorithm>
#include <array>
#include <string>

#include "app/kit/anchors.h"
#include "board/pieces/effects.h"
#include "board/pieces/looks.h"
#include "board/scene/game_scene.h"

using namespace stage;

namespace {

float windowHeight() { return MultiResolutionData::getWinSize().h; }

// The golden walls use the same debris frames as the plain ones, so this tint is what tells them
// apart.
Rgb debrisColour(const object* piece) {
  const bool golden = piece->type == kind::goldenWall || piece->type == kind::goldenMovingWall;
  return golden ? Rgb{207, 181, 59} : Rgb{};
}

// Halves

struct Half {
  const char* ending;
  // Sign of the half's sideways drift and of its turn: 1 goes to the right, -1 to the left.
  float side;
};
constexpr Half halves[] = {{"L.png", 1}, {"R.png", -1}};  // "L" holds the right-hand part

// Unseen, where it lies in the whole piece, standing on its lower edge.
Sprite* addHalf(const object* piece, Cell cell, std::string_view frame, const Half& half) {
  Sprite* sprite = onBoard(stemOf(frame) + half.ending, piece->placeAt(cell),
                           {.z = piece->z() + 1, .anchor = {0.5f, 0}, .scale = piece->scale, .opacity = 0});
  // The anchor is at the foot, so the half is let down by half its scaled height to cover the
  // place of a centred picture: at height 40 and scale 0.5 it goes down by 10.
  sprite->position.y -= sprite->size.h / 2 * piece->scale.y;
  return sprite;
}

// Fragments

constexpr size_t mostFragments = 11;
using Offsets = std::array<float, mostFragments>;
// Sideways flight by fragment number, in the order of the anchors in Fragments. These are the
// values of bothWays less 80, and rightwards has them plus 80, so a fragment keeps its place in
// the cloud while the whole cloud drifts: the first one has -20, -100 and 60.
constexpr Offsets leftwards{-100, -110, -120, -80, -40, -50, -60, -90, -80, -80, -80};
constexpr Offsets rightwards{60, 50, 40, 80, 120, 110, 100, 70, 80, 80, 80};
constexpr Offsets bothWays{-20, -30, -40, 0, 40, 30, 20, -10, 0, 0, 0};
// Differs from bothWays in the first four values, which spread evenly about the middle from -35 to
// 35.
constexpr Offsets ofAnEgg{-35, -10, 10, 35, 40, 30, 20, -10, 0, 0, 0};

// Compares columns and ignores rows: a source in column 5 drives a piece in column 3 to the left,
// and one straight above or below it scatters the fragments both ways. The column is the piece's
// own, even where a caller draws the fragments in another cell.
const Offsets& awayFrom(Cell source, const object* piece) {
  if (source.col == piece->col) return bothWays;
  return source.col > piece->col ? leftwards : rightwards;
}

float fragmentTurn(size_t i) {
  // Counted as in wrapFragments, these are the top, bottom and centre fragments, which turn lazily
  // by 20 to 69 degrees. The left column (0 to 2) and the right one (4 to 6) spin by 90 to 269 in
  // opposite directions.
  if (i == 3 || i >= 7) return float(randomBelow(50) + 20);
  return float(randomBelow(180) + 90) * (i < 3 ? -1.0f : 1.0f);
}

using FragmentFrame = std::string (*)(const std::string& name, size_t number);
std::string inFolder(const std::string& name, size_t number) { return name + "/p" + std::to_string(number) + ".png"; }
std::string afterFrame(const std::string& name, size_t number) {
  // A name of eleven characters, such as "smokep1.png", is a fragment's frame already, so it
  // serves for the whole set without a number.
  if (name.size() == 11 && name.starts_with("smokep")) return name;
  return stemOf(name) + "p" + std::to_string(number) + ".png";
}

// Unseen, each in its place in the cell.
std::vector<Sprite*> addFragments(const object* piece, const Fragments& fragments, FragmentFrame frameOf, Cell cell) {
  std::vector<Sprite*> sprites;
  // The cut at mostFragments keeps flyApart and flyTogether, which index Offsets by sprite, inside
  // the table; further anchors are dropped.
  for (size_t i = 0; i < std::min(fragments.anchors.size(), mostFragments); ++i) {
    const Vec2 anchor = fragments.anchors[i];
    // The anchor is used twice: as the point of the cell and as the point of the picture laid on
    // it. Frames are numbered from 1.
    sprites.push_back(onBoard(frameOf(fragments.name, i + 1), boardPoint(cell, anchor),
                              {.z = order::fragment, .anchor = anchor, .opacity = 0, .colour = debrisColour(piece)}));
  }
  return sprites;
}

void crackFlash(Cell cell, float wait) {
  playOnce(
      onBoard("explo.png", boardPoint(cell), {.z = order::splash, .scale = 0, .opacity = 0}), wait,
      seq(all(fadeTo(150, 0.015f), scaleTo(1, 0.015f)).easeIn(2), all(fadeOut(0.75f), scaleTo(0, 0.75f)).easeOut(2)));
}

void flyApart(const std::vector<Sprite*>& sprites, const Offsets& offsets, float height, float wait) {
  for (size_t i = 0; i < sprites.size(); ++i) {
    // The actions run side by side for 1.5 seconds. A drop by the full height of the window takes
    // a fragment off the screen from wherever on it the piece stood.
    playOnce(sprites[i], wait, appear(), scaleTo(0.5f, 1.5f), jumpBy({offsets[i], -windowHeight()}, height, 1.5f),
             rotateBy(fragmentTurn(i), 1.5f));
  }
}

void flyTogether(const std::vector<Sprite*>& sprites, const Offsets& offsets, float wait, float seconds, float fade) {
  for (size_t i = 0; i < sprites.size(); ++i) {
    // The place in the cell has to be noted before the sprite is moved away. Each fragment starts
    // a window's height below it, shifted and turned, and comes home upright; it fades in over the
    // whole flight and out again once it has arrived.
    const Vec2 home = sprites[i]->position;
    sprites[i]->position += {offsets[i], -windowHeight()};
    sprites[i]->rotation = -fragmentTurn(i);
    playOnce(sprites[i], wait, flash(seconds, 0, fade), scaleTo(GameScene::pieceScale, seconds), moveTo(home, seconds),
             rotateTo(0, seconds));
  }
}

// Splashes. Ice and gold splash flakes; all else splashes the strands of a web.

void splash(const object* piece, int strands, Vec2 strandAnchor, Cell cell, float wait, const char* flake) {
  // Gold and ice splash in the cell they are given, while other kinds, the creature with its
  // flakes among them, splash where the piece stands now.
  const bool inGivenCell = piece->type == kind::gold || piece->type == kind::ice;
  const bool flakes = inGivenCell || piece->type == kind::creature;
  const Vec2 at = boardPoint(inGivenCell ? cell : Cell{piece->col, piece->row});

  auto* blobs = make<Sparks>(at, order::splash, 0);
  for (int i = 0; i < 4; ++i) {
    // The first blob goes up; the others follow at 90, 180 and 270 degrees.
    const Vec2 way = i == 0 ? sprayedUp(100) : sprayed(90.0f * float(i));
    blobs->addSpark("webeffect.png", {.scale = i % 2 == 0 ? 0.6f : 0.8f}, way, 100);
  }
  playOnce(blobs, wait, blobs->fly(1), flash(0.01f, 0.69f, 0.3f, 180));
  // Without strands the blobs are the whole splash. The return also guards the division by strands
  // in the loop below.
  if (strands < 1) return;

  auto* spray = make<Sparks>(at, order::splash, 0);
  int made = 0;
  const auto addStrand = [&](const char* frame, const Placing& placing) {
    // Ice flakes spin by 108 to 360 degrees, with the direction changing from one spark to the
    // next; other sparks do not spin.
    const float turn = piece->type == kind::ice ? randomBetween(0.3f, 1) * (made % 2 == 0 ? 360.0f : -360.0f) : 0;
    // The loop below adds 2 * strands + 2 sparks, so this shares the circle out evenly: 3 strands
    // make 8 sparks, 45 degrees apart.
    spray->addSpark(flakes ? flake : frame, placing, sprayed(float(made * (360 / (2 * strands + 2)))), turn);
    ++made;
  };
  for (int i = 0; i <= strands; ++i) {
    const float size = flakes ? randomBetween(0.2f, 0.6f) : 1;
    addStrand("istaki2.png", {.anchor = strandAnchor, .scale = size, .rotation = float(i * (360 / strands) - 90)});
    addStrand("stroke.png", {.scale = size});
  }
  playOnce(spray, wait, spray->fly(1), flash(0.01f, 0.89f, 0.1f, 180));
}

}  // namespace

void jellyAway(const object* piece, float wait, float seconds, Cell cell, std::string_view frame) {
  for (const Half& half : halves) {
    // Both halves tip outwards and drift apart. They shrink from a tenth of the time on, so that
    // 0.1 + 0.9 ends together with the turn.
    playOnce(addHalf(piece, cell, frame, half), wait, rotateBy(50 * half.side, seconds),
             moveBy({10 * half.side, 0}, seconds), flash(0, seconds / 2, seconds / 2),
             after(seconds / 10, scaleTo(0, seconds * 0.9f)));
  }
}

void jellyAwayR(const object* piece, float wait, float seconds, Cell cell, std::string_view frame) {
  for (const Half& half : halves) {
    Sprite* sprite = addHalf(piece, cell, frame, half);
    // Home must be read before the next line overwrites the position. The half then starts where
    // jellyAway would have carried it: 10 to its side, tipped by 50 degrees and shrunk to nothing.
    const Vec2 home = sprite->position;
    sprite->position = piece->placeAt(cell) + Vec2{10 * half.side, -sprite->size.h / 2};
    sprite->rotation = 50 * half.side;
    sprite->scale = 0;
    // The time must be more than 0.2 seconds, or the middle stretch of the flash turns negative.
    // The halves stay 0.01 seconds beyond it, which lets the whole piece appear under them without
    // a gap.
    playOnce(sprite, wait, rotateTo(0, seconds), moveTo(home, seconds), flash(0.2f, seconds - 0.2f, 0.01f),
             scaleTo(piece->scale, seconds * 0.8f));
  }
}

void throwPart(const object* piece, std::string_view frame, float wait, Vec2 from, Cell source) {
  const float side = piece->col < source.col ? -1 : 1;
  // Away from the source by 50 to 99, or by 0 to 19 if both are in one column.
  const float sideways = piece->col == source.col ? float(randomBelow(20)) : side * float(50 + randomBelow(50));
  Sprite* part = onBoard(frame, from, {.scale = piece->scale.x, .visible = false});
  // The part moves to the front when its flight begins, not while it is still waiting out of
  // sight.
  const auto comeToFront = [part] { part->setZ(order::thrownPart); };
  playOnce(part, wait, show(), comeToFront, jumpBy({sideways, -200}, 100, 1), fadeLate(0.7f, 0.3f),
           rotateBy(eitherWay(360), 1));
}

void throwPartReverse(const object* piece, std::string_view frame, When when, Vec2 to) {
  const int first = randomBelow(50);
  // It starts at the lower edge, up to 98 to the left of its goal. Being the sum of two draws, the
  // distance tends towards the middle of that range.
  const Vec2 from{to.x - float(first + randomBelow(50)), 0};
  const float scale = piece->canByScaled() ? GameScene::pieceScale : piece->scale.x;  // it may have yet to grow back
  Sprite* part = onBoard(frame, from, {.z = order::returning, .scale = scale, .visible = false});
  playOnce(part, when.wait(), seq(show(), moveTo(to, when.seconds() * 1.5f), fadeOut(0.01f)));
}

Fragments wrapFragments() {
  return {"objectlexplosion",
          {{0.25, 0.25},
           {0.25, 0.5},
           {0.25, 0.75},
           {0.5, 0.75},
           {0.75, 0.75},
           {0.75, 0.5},
           {0.75, 0.25},
           {0.5, 0.25},
           {0.5, 0.5},
           {0.5, 0.5},
           {0.5, 0.5}}};
}

Fragments bridgeFragments(bool turned, bool lastOfIt) {
  const std::string name = lastOfIt ? "ice_bridge_explo_away" : "ice_bridge_explo";
  if (turned) return {name + "_r", {{0.15, 0.5}, {0.5, 0.85}, {0.8, 0.2}}};
  return {name, {{0.7, 0.8}, {0.25, 0.5}, {0.7, 0.2}}};
}

void particlesExplotionNew(const object* piece, const Fragments& fragments, Cell source, Cell cell, float wait) {
  const bool egg = piece->type == kind::egg;
  // An egg breaks without a flash, with offsets of its own and in a higher arc.
  if (!egg) crackFlash(cell, wait);
  flyApart(addFragments(piece, fragments, inFolder, cell), egg ? ofAnEgg : awayFrom(source, piece), egg ? 160 : 120,
           wait);
}

void particlesExplotionRNew(const object* piece, const Fragments& fragments, Cell source, Cell cell, float wait,
                            float seconds) {
  const std::vector<Sprite*> sprites = addFragments(piece, fragments, inFolder, cell);
  if (piece->type == kind::bridge) {
    for (Sprite* sprite : sprites) sprite->setZ(order::bridgeFragment);
  }
  // With a source in column 0 the fragments come from both sides, whatever the column of the
  // piece.
  flyTogether(sprites, source.col == 0 ? bothWays : awayFrom(source, piece), wait, seconds, 0.2f);
}

void particlesExplotion(const object* piece, const Fragments& fragments, Cell source, float wait) {
  // Unlike particlesExplotionNew, this takes the cell from the piece itself and numbers the frames
  // after the frame's own name.
  const Cell cell{piece->col, piece->row};
  crackFlash(cell, wait);
  flyApart(addFragments(piece, fragments, afterFrame, cell), awayFrom(source, piece), 120, wait);
}

void particlesExplotionR(const object* piece, const Fragments& fragments, Cell source, float wait, float seconds) {
  flyTogether(addFragments(piece, fragments, afterFrame, {piece->col, piece->row}), awayFrom(source, piece), wait,
              seconds, 0.01f);
}

void webDrops(Node* parent, Vec2 around, int z, float wait, Flight flight) {
  // Eight drops, 45 degrees apart, start 15 from the middle and move 10 further out. They reach
  // full size halfway and fade once they have stopped.
  for (int degrees = 0; degrees < 360; degrees += 45) {
    const std::string frame = "web/drop" + std::to_string(randomBelow(4) + 1) + ".png";
    const float seconds = randomBetween(flight.shortest, flight.longest);
    playOnce(addSprite(parent, frame, around + towards(float(degrees), 15), {.z = z, .scale = 0}), wait,
             moveBy(towards(float(degrees), 10), seconds), scaleTo(0.7f, seconds / 2), fadeLate(seconds, 0.2f));
  }
}

// Start counts steps here; webSplash2 takes its wait in seconds.
void object::webSplash(int strands, Vec2 strandAnchor, Cell cell, float start) {
  splash(this, strands, strandAnchor, cell, start * stepSeconds, "snowflake.png");
}

void webSplash2(const object* piece, int strands, Vec2 strandAnchor, Cell cell, float wait) {
  splash(piece, strands, strandAnchor, cell, wait, "emitters/emitter_out_key_heart.png");
}

void mysteryOpenAnimation(object* piece, float wait, Cell cell) {
  constexpr float size = GameScene::pieceScale;
  // The piece is shrunk to nothing and set upright in 0.02 seconds, then grows for 0.3 while the
  // box flattens onto its foot in about the same time.
  piece->run(after(wait, scaleTo(0, 0.01f), rotateTo(0, 0.01f), scaleTo(size, 0.3f)));

  constexpr Vec2 foot{0.5f, 0};
  playOnce(onBoard("objecto.png", boardPoint(cell, foot),
                   {.z = order::mysteryBox, .anchor = foot, .scale = size, .opacity = 0}),
           wait, seq(appear(), scaleTo({size, 0}, 0.3f)));

  const Vec2 way{eitherWay(randomBetween(20, 100)), piece->position.y - windowHeight()};
  playOnce(onBoard("objecto_pano.png", boardPoint(cell), {.z = order::mysteryBox + 1, .scale = size, .opacity = 0}),
           wait, jumpBy(way, 150, 2), rotateBy(-360, 2), scaleTo(1.3f, 1), flash(0, 1, 1));
}

void movingWallAway(const object* piece, float wait, float seconds, Cell cell) {
  struct WallHalf {
    const char* frame;
    int z;
    float sideways, height, turn;
  };
  for (const WallHalf& half : {WallHalf{"objectg1.png", order::shard, -25, 120, -360},
                               WallHalf{"objectg2.png", order::shard + 1, 15, 100, 360}}) {
    Sprite* sprite =
        onBoard(half.frame, piece->placeAt(cell), {.z = half.z, .opacity = 0, .colour = debrisColour(piece)});
    // The halves fall by the height at which the piece stands, to the board's lower edge, in half
    // of the given time, and turn by 540 degrees in opposite directions.
    playOnce(sprite, wait, appear(), jumpBy({half.sideways, -piece->position.y}, half.height, seconds / 2),
             rotateBy(half.turn * 1.5f, seconds / 2), scaleTo(1.2f, seconds / 2));
  }
}
