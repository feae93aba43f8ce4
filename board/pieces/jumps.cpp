// Pieces that leave the board or come onto it: behind the backdrop, by a jump, on a thread, or thrown.
#include "app/kit/kit.h"
#include "board/pieces/effects.h"
#include "board/pieces/looks.h"
#include "board/pieces/piece.h"
#include "board/scene/game_scene.h"

using namespace stage;

namespace {

constexpr float rest = GameScene::pieceScale;

// An entry goes behind the backdrop before it is put on the first cell, so it is not seen jumping
// there. In reverse the piece is set on its cell, slides away and dies. An entry whose two cells
// are equal has no path and just arrives after the wait.
void slideIn(object& piece, Route route, When when) {
  const Action slide = SouvlaTo(piece.curveOf(route, piece.anchor), when.seconds());
  if (when.reverse) {
    if (piece.type == kind::mystery) {
      piece.passOpacity = true;
      piece.run(after(when.wait(), hide()));
    }
    piece.run(after(when.wait(), piece.toBehind(), piece.arrive(route.from), slide, piece.die()));
  } else if (route.from == route.to) {
    piece.run(after(when.wait(), piece.arrive(route.to)));
  } else {
    piece.run(after(when.wait(), piece.toBehind(), place(piece.placeAt(route.from)), slide, piece.arrive(route.to)));
  }
}

void jumpIn(object& bunny, Route route, When when) {
  constexpr float seconds = 0.26f;
  bunny.setXY(route.from.col, route.from.row);
  // The breathing also works on the scale and would fight the growth below, so it rests until the
  // bunny has landed.
  bunny.stopIddleAnimation();
  bunny.run(after(when.wait(), jumpTo(bunny.placeAt(route.to), 50, seconds), bunny.arrive(route.to),
                  [&bunny] { bunny.startIddleAnimation(); }));
  if (when.reverse) return bunny.run(after(when.wait(), fadeOut(seconds), bunny.die()));

  // The target size is read here, before the last line sets the scale to 0; with the order changed
  // the bunny would grow to nothing.
  bunny.run(after(when.wait(), all(scaleTo(bunny.scale, seconds / 2), fadeIn(seconds))));
  bunny.opacity = 0;
  bunny.scale = 0;
}

void spin(object& web, Route route, When when) {
  const float half = when.seconds() / 2;
  if (Node* spider = web.addSpider()) {
    const Vec2 bottom = hudPoint(route.to), top{bottom.x, topOfScreen({}).y};
    runningBoard()->hudLayer->add(spider, -1, -1)->position = top;  // its tag is also that of a booster there
    // The bounce takes 0.2 s out of the second half, so the spider leaves exactly at seconds; this
    // needs seconds of at least 0.4. For 1.2 s it is down at 0.6, still at 0.8 and climbs from
    // 1.2.
    spider->run(after(when.wait(), sound("spiderBitch"), moveTo(bottom, half), moveBy({0, 15}, 0.1f).easeOut(2),
                      moveBy({0, -15}, 0.1f).easeIn(2), delay(half - 0.2f), moveBy({0, -15}, 0.05f), moveTo(top, 1),
                      removeSelf()));
    wriggleSpider(spider);
  }
  // The web changes at two thirds of the time, while the spider is at the bottom: at 0.8 s of 1.2.
  // In reverse it vanishes at that moment instead of appearing.
  const float spun = when.wait() + when.seconds() * 2 / 3;
  web.run(when.reverse ? after(spun, scaleTo(0, 0.01f), web.die())
                       : after(spun, web.arrive(route.to), scaleTo(rest, 0.05f)));
}

// The ice waits unseen at its landing cell while a separate snowball flies. For a whole of 1 s the
// ball lands at 0.9, the splash starts there, and the ice fades in over the last 0.1 s. In reverse
// there is no ball: the ice fades, splashes and dies about two seconds later.
void throwSnowball(object& ice, Route route, When when, int throwerId) {
  const float wait = when.wait(), whole = when.seconds();
  const Vec2 landing = ice.placeAt(route.to);
  auto splash = [&ice](Cell cell, float start) { ice.webSplash(5, {0, 0.5f}, cell, start); };
  ice.position = landing;
  ice.opacity = 0;
  ice.passOpacity = true;
  if (when.reverse) {
    ice.run(after(wait, fadeOut(0.1f), delay(2), ice.die()));
    return splash(route.from, when.start);
  }

  // The thrower may no longer be on the board; the ball then flies without its hop.
  if (object* thrower = runningBoard()->piece(throwerId)) thrower->run(after(wait, jumpBy({}, 3, whole).bounceOut()));
  ice.run(after(
      wait + 0.9f * whole, [=] { splash(route.to, 0); }, fadeIn(0.1f * whole), ice.arrive(route.to)));
  addSprite(runningBoard(), "snowball.png", ice.placeAt(route.from), {.z = order::flying, .scale = 0.f})
      ->run(after(wait,
                  all(jumpTo(landing, 25, 0.9f * whole), rotateBy(360, 0.9f * whole),
                      seq(scaleTo(1.5f, 0.45f * whole), scaleTo(0.7f, 0.45f * whole), fadeOut(0.1f))),
                  removeSelf()));
}

// These two come in by a look of their own, in front of the board.
bool staysInFront(Type type) { return type == kind::bunny || type == kind::web2; }

// The piece waits unseen in its cell until its thrown copy has come down.
void awaitThrow(object& piece, Cell cell, When when) {
  piece.opacity = 0;
  piece.visible = false;  // or its layers would show
  piece.position = piece.placeAt(cell);
  // The piece arrives in its cell before it is shown, and goes to its own drawing order last.
  piece.run(after(when.wait() + when.seconds(), piece.arrive(cell), show(), fadeIn(0.001f), sound("bossThrowBam"),
                  piece.toOwnOrder()));
}

void takeThrowBack(object& piece, When when) { piece.run(after(when.wait(), scaleTo(0, when.seconds()), piece.die())); }

}  // namespace

void object::hocus(Route route, When when) {
  route = route.played(when);
  // The wobble has to end first, as it would go on acting on the piece during the slide.
  if (running(WOBBLE_ACTION)) deact();
  const Action slide = SouvlaTo(curveOf(route, {0.5f, 0.5f}), when.seconds());
  if (when.reverse)
    run(after(when.wait(), staysInFront(type) ? Action() : toBehind(), place(placeAt(route.from)), slide,
              arrive(route.to)));
  else
    run(after(when.wait(), slide, die()));
}

void object::pocus(Route route, When when, int throwerId) {
  // The route is adjusted to the direction of play once, here; the helpers take its ends as they
  // come and must not do it again.
  route = route.played(when);
  switch (type) {
    case kind::ice:
      return throwSnowball(*this, route, when, throwerId);
    case kind::web2:
      return spin(*this, route, when);
    case kind::bunny:
      return jumpIn(*this, route, when);
    default:
      return slideIn(*this, route, when);
  }
}

void object::waxOn(When when) {
  // The drawing order changes at the end of the move, not at its start: forwards the piece comes
  // to its own order, in reverse it goes behind.
  if (!staysInFront(type)) run(after(when.wait() + when.seconds(), when.reverse ? toBehind() : toOwnOrder()));
}

void object::waxOff(When when) {
  // When is a copy, so turning it round does not reach the caller.
  when.reverse = !when.reverse;
  waxOn(when);
}

void object::bossPut(Cell cell, When when) {
  if (when.reverse) return takeThrowBack(*this, when);
  awaitThrow(*this, cell, when);

  GameScene* board = runningBoard();
  Sprite* copy =
      addSprite(board->hudLayer, picture(), topOfScreen({20, -20}), {.z = 21, .scale = 0.1f, .visible = false});
  // The copy needs the same children and layers as the piece, or the look would change when the
  // real one replaces it on landing.
  addObjectChilds(copy, name, type, typeSpecial);
  addObjectLayerParts(copy, name, type, typeSpecial, value);
  copy->run(after(when.wait(), show(), moveTo(hudPoint(cell), when.seconds()), removeSelf()));
  // The copy flies on the HUD, outside the board's scaling, so the board's scale is multiplied in
  // to match the piece's size there. It is reached at half the flight.
  copy->run(after(when.wait(), scaleTo(board->scale.x * scale.x, when.seconds() / 2)));
}

void object::bossPut2(Cell cell, When when) {
  if (when.reverse) return takeThrowBack(*this, when);
  // The piece is faded in after the throw, and its layers have to follow that opacity.
  passOpacity = true;
  awaitThrow(*this, cell, when);

  const std::string frame = type == kind::ice && name == "empty.png" ? "ice1.png" : name;
  Sprite* copy = addSprite(runningBoard()->hudLayer, frame, topOfScreen({10, -20}), {.z = 110, .visible = false});
  addObjectChilds(copy, frame, type, typeSpecial);
  addObjectLayerPartLive(copy, frame, type, typeSpecial, value);
  // The throw starts after 0.3 of the time and flies for the other 0.7, so it lands just when
  // awaitThrow shows the piece. With a wait of 1 and seconds of 1 it leaves at 1.3 and lands at 2.
  const float thrown = when.wait() + 0.3f * when.seconds(), flight = 0.7f * when.seconds();
  copy->run(after(thrown, show(), moveTo(hudPoint(cell), flight), removeSelf()));
  copy->run(after(thrown, scaleTo(rest + 0.3f, flight / 2), scaleTo(rest, flight / 2)));
}
