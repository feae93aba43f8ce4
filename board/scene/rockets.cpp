// The rocket of a striped piece or a cleaner: it flies along its row or column with a trail behind it, and bursts at
// the end or, in the long form, leaves the screen.
#include <optional>

#include "app/kit/kit.h"
#include "board/pieces/piece.h"
#include "board/scene/game_scene.h"
#include "state/shared_game_data.h"

using namespace stage;

namespace {

// What a name such as "rdav" says: "r", the direction, the colour, and "v" for the long form.
struct Flight {
  // One of 'r', 'l', 'u' and 'd'; flightOf lets no other letter through, so the code below can
  // branch on it without a fallback.
  char direction;
  Rgb tint;
  bool leavesScreen;
  Vec2 start, nearEnd, farEnd;
};

// Empty for a name of fewer than three characters or with an unknown direction, and both
// animations then end without adding anything to the board. The first letter is not looked at.
// "rdav" gives direction 'd', the colour of 'a' and the long form; "rda" is the same flight in the
// short form.
std::optional<Flight> flightOf(const std::string& name, Route route) {
  // A letter's place here is the index of its heading below, so the two lists must keep the same
  // order: 'u' is at 2 and heads for {0, 1}, because y grows upwards on the board.
  constexpr std::string_view directions = "rlud";
  constexpr Vec2 headings[] = {{1, 0}, {-1, 0}, {0, 1}, {0, -1}};
  // The length is tested first because name[1] and, further down, name[2] are read without another
  // check.
  const size_t index = name.size() >= 3 ? directions.find(name[1]) : directions.npos;
  if (index == directions.npos) return std::nullopt;

  const Vec2 heading = headings[index];
  const Size cell = SharedGameData::getSingleton()->tileSize;
  // Both ends are measured from this one point: nearEnd is half a cell further along the heading,
  // farEnd 200 units further. For 'r' the second argument comes to {0, 0.5}, for 'u' to {0.5, 0}.
  const Vec2 lastCellsEdge = boardPoint(route.to, Vec2{0.5f, 0.5f} - heading * 0.5f);
  return Flight{.direction = name[1],
                .tint = SharedGameData::returnColorViaType(name[2]),
                .leavesScreen = name.size() > 3 && name[3] == 'v',
                .start = boardPoint(route.from),
                .nearEnd = lastCellsEdge + Vec2{heading.x * cell.w / 2, heading.y * cell.h / 2},
                .farEnd = lastCellsEdge + heading * 200};
}

// The pictures fly to the right.
Sprite* aimed(Sprite* sprite, char direction) {
  // The anchor sits at the nose, so a flier's position is where its tip is and the body lies
  // behind it. A flight to the left mirrors the picture, which brings the nose to x = 0; up and
  // down keep the nose at x = 1 and turn the picture around it.
  sprite->anchor = {direction == 'l' ? 0.f : 1.f, 0.5f};
  sprite->rotation = direction == 'u' ? -90 : direction == 'd' ? 90 : 0;
  sprite->flipX = direction == 'l';
  // The mirroring is handed on to the parts that are there already, so they must be added before
  // this call. The cast is unchecked: each child has to be a Sprite.
  for (Node* part : sprite->children()) static_cast<Sprite*>(part)->flipX = sprite->flipX;
  return sprite;
}

// The colour lies on a second picture behind the first, so only that one is tinted. The sprite
// starts at scale 0 and stays unseen until the caller scales it.
Sprite* addTinted(Node* board, const char* frame, const char* tintedFrame, Rgb tint, Vec2 at, int z) {
  Sprite* sprite = addSprite(board, frame, at, {.z = z, .scale = 0.f, .passOpacity = true});
  addCentred(sprite, tintedFrame, {.z = -1, .tag = 1, .colour = tint});
  return sprite;
}

Sprite* addTrail(Node* board, const Flight& flight, Vec2 at) {
  return aimed(addTinted(board, "haduken2.png", "haduken1.png", flight.tint, at, order::rocket), flight.direction);
}

// Three layers: the tinted picture at z -1, the body, and a third picture at z 1 that keeps its
// own colours. The aiming comes last because it has to reach all the layers.
Sprite* addRocket(Node* board, const Flight& flight, Vec2 at, int z) {
  Sprite* rocket = addTinted(board, "rocket2.png", "rocket1.png", flight.tint, at, z);
  addCentred(rocket, "rocket3.png", {.z = 1, .tag = 2});
  return aimed(rocket, flight.direction);
}

// The column cleaner's picture stands upright already.
Sprite* addBoosterRocket(GameScene* board, Flight flight) {
  // The flight is a copy, so the white stays with this rocket and the trail keeps the colour from
  // the name.
  flight.tint = colour::white;
  Sprite* rocket = addRocket(board, flight, flight.start, order::rocket);
  // An armed row or column cleaner has one finished picture, so the tinted layers are thrown away
  // and the body's picture is replaced.
  if (board->rowArmed || board->columnArmed) {
    rocket->removeAll();
    rocket->setPicture(board->columnArmed ? "rocketred.png" : "blueRocket.png");
  }
  // This takes back what the aiming did for vertical flights: no turn, and the position is the
  // middle of the picture instead of its nose. Downwards is a mirror image of upwards.
  if (flight.direction == 'u' || flight.direction == 'd') {
    rocket->anchor = {0.5f, 0.5f};
    rocket->rotation = 0;
    rocket->flipY = flight.direction == 'd';
  }
  return rocket;
}

// A burst and the scale it has at its largest: the forward flight grows to it, the backward one
// shrinks from it.
struct Burst {
  Sprite* sprite;
  float fullScale;
};

// Both bursts are added at nearEnd with scale 0 and opacity 0, so the caller decides when they
// show. The callers use them in the short form only.
std::array<Burst, 2> addBursts(Node* board, const Flight& flight) {
  Sprite* blast = addTinted(board, "blast2.png", "blast1.png", flight.tint, flight.nearEnd, order::blast);
  blast->opacity = 0;
  Sprite* bubble =
      addSprite(board, "explodebubble.png", flight.nearEnd, {.z = order::shockWave, .scale = 0.f, .opacity = 0});
  return {{{blast, 2}, {bubble, 3.5f}}};
}

}  // namespace

// Start is counted in engine steps, seconds is the time of the flight itself. Trail and rocket
// each run two actions side by side, one growing to 0.8 and one flying. With seconds = 0.4 they
// reach nearEnd 0.4 s after the launch; in the short form the bursts begin at that moment, swell
// for 0.5 s and meanwhile fade in and out for 0.25 s each.
void GameScene::addRocketAnimation(const std::string& name, Route route, float start, float seconds,
                                   bool boosterRocket) {
  const std::optional<Flight> flight = flightOf(name, route);
  if (!flight) return;
  const float launch = start * stepSeconds + 0.05f;

  Sprite* trail = addTrail(this, *flight, flight->start);
  Sprite* rocket =
      boosterRocket ? addBoosterRocket(this, *flight) : addRocket(this, *flight, flight->start, order::rocket);
  // In the short form an empty action fills this place in the sequence, so one line serves both
  // forms.
  const Action onwards = flight->leavesScreen ? moveTo(flight->farEnd, 0.5f) : Action();
  for (Sprite* flier : {trail, rocket}) {
    flier->run(after(launch, scaleTo(0.8f, 0.2f)));
    flier->run(after(launch, moveTo(flight->nearEnd, seconds), onwards, scaleTo({0, 0.8f}, 0.01f), removeSelf()));
  }
  if (flight->leavesScreen) return;
  for (auto [burst, fullScale] : addBursts(this, *flight))
    burst->run(
        after(launch + seconds, all(scaleTo(fullScale, 0.5f), seq(fadeIn(0.25f), fadeOut(0.25f))), removeSelf()));
}

// The same flight played backwards: the fliers are made at the far end, return to the start and
// vanish there, and the bursts shrink instead of growing.
void GameScene::addRocketAnimationR(const std::string& name, Route route, float start, float seconds) {
  const std::optional<Flight> flight = flightOf(name, route);
  if (!flight) return;
  const float wait = start * stepSeconds;

  const Vec2 end = flight->leavesScreen ? flight->farEnd : flight->nearEnd;
  // Both forms arrive at wait + seconds. The long one begins 0.31 s early, 0.01 s to appear and
  // 0.3 s to come in from farEnd, so that it passes nearEnd exactly at wait. The short one takes
  // its 0.05 s of growing out of the flight time.
  const Action back = flight->leavesScreen ? after(wait - 0.31f, scaleTo(0.8f, 0.01f), moveTo(flight->nearEnd, 0.3f),
                                                   moveTo(flight->start, seconds))
                                           : after(wait, scaleTo(0.8f, 0.05f), moveTo(flight->start, seconds - 0.05f));
  const float vanishing = flight->leavesScreen ? 0.2f : 0.01f;
  for (Sprite* flier : {addTrail(this, *flight, end), addRocket(this, *flight, end, order::rocket + 1)}) {
    flier->run(seq(back, removeSelf()));
    // The fading ends just as the flier arrives and is removed. In the long form with seconds =
    // 0.5 it runs from 0.3 s to 0.5 s after wait.
    flier->run(after(wait, delay(seconds - vanishing), all(fadeOut(vanishing), scaleTo(0, vanishing))));
  }
  if (flight->leavesScreen) return;
  for (auto [burst, fullScale] : addBursts(this, *flight)) {
    // The full size can be set at once because the opacity is still 0; the burst is first seen
    // when it fades in, half a step before wait.
    burst->scale = fullScale;
    burst->run(after((start - 0.5f) * stepSeconds, all(fadeIn(0.01f), scaleTo(0, 0.35f)), removeSelf()));
  }
}
