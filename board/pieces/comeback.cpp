// An undo brings a removed piece back. The piece has just been made anew, so its scale and opacity are those of rest.

#include "app/kit/anchors.h"
#include "board/pieces/effects.h"
#include "board/pieces/looks.h"
#include "board/scene/game_scene.h"

using namespace stage;

namespace {

constexpr float slowJoin = 0.65f;  // seconds in which the halves of a wrap or a plate come together

// One return of a hidden piece. Each of the three rules says whether it knew the piece.
struct Returning : object::Removal {
  object* piece;
  When when;
  // Both are worked out from when, so they must stay declared after it.
  float wait = when.wait(), seconds = when.seconds();

  bool byKind() const;
  bool byMark() const;
  void byMode() const;

  void showAfter(float lag, Action then = {}) const { piece->run(after(wait + lag, show(), std::move(then))); }
  void fadeInAfter(float lag, float length) const;
  void growIn(float length) const;
  void join(std::string_view frame, float length) const { jellyAwayR(piece, wait, length, cell, frame); }
  void closeOver(std::string_view frame) const;
  void implodeStripes() const;
  void implodeBomb(Blast size) const;
  void dropIn() const;
};

bool Returning::byKind() const {
  switch (piece->type) {
    case kind::wall:
    case kind::movingWall:
    case kind::goldenWall:
    case kind::teddy:
    case kind::brick:
    case kind::keys:
      fadeInAfter(0, seconds);
      return true;
    case kind::cage:
      // The two parts fly back to the cage's place; the cage itself then follows the bunny's rule.
      throwPartReverse(piece, "enslaved_1.png", when, piece->position);
      throwPartReverse(piece, "enslaved_2.png", when, piece->position);
      [[fallthrough]];
    case kind::bunny:
      showAfter(seconds);
      return true;
    case kind::hiddenBlocker:
    case kind::cakeTeddy:
    case kind::cake:
      fadeInAfter(seconds, 0.1f);
      return true;
    case kind::web:
    case kind::colourBomb:
    case kind::armedColourBomb:
      showAfter(0);
      return true;
    case kind::wrap:
      if (reskinned(Reskin::sweets)) {
        particlesExplotionRNew(piece, wrapFragments(), source, cell, wait, seconds);
        showAfter(seconds);
      } else {
        join(piece->name, slowJoin);
        // Shown a moment before the halves are gone, so that the cell does not blink empty between
        // them.
        showAfter(slowJoin - 0.01f);
      }
      return true;
    case kind::smoke:
      closeOver("objects.png");
      return true;
    case kind::ice:
      closeOver("iceo.png");
      return true;
    case kind::egg:
      if (reskinned(Reskin::boxes)) {
        growIn(0.3f);
      } else {
        // The egg itself is back at once, and its halves close over it.
        fadeInAfter(0, 0.1f);
        join("egg.png", seconds);
      }
      return true;
    case kind::creature:
      fadeInAfter(0, 0.2f);
      return true;
    case kind::bridge:
      // The fragments fly for one second, whatever the undo's own pace, which is why the shared
      // fade below waits for 1.
      particlesExplotionRNew(piece, bridgeFragments(piece->name == "bridge_broken_r.png", true), source, cell, wait, 1);
      [[fallthrough]];
    case kind::creaturePart:
    case kind::screwPart:
    case kind::goldenScrewPart:
      fadeInAfter(1, 0.1f);
      return true;
    default:
      return false;
  }
}

bool Returning::byMark() const {
  switch (piece->typeSpecial) {
    case mark::fluffy:
    case mark::vampire:
    case mark::duck:
    case mark::masked:
      dropIn();
      return true;
    case mark::bomb:
    case mark::rowStripes:
    case mark::columnStripes:
      implodeStripes();
      // A bomb that has not been lit returns like stripes; the two lit ones below draw in a blast
      // of their own size.
      return true;
    case mark::litBomb:
      implodeBomb(Blast::single);
      return true;
    case mark::litBigBomb:
      implodeBomb(Blast::joined);
      return true;
    case mark::plate:
      join(piece->name, slowJoin);
      showAfter(slowJoin);
      return true;
    default:
      return false;
  }
}

void Returning::byMode() const {
  if (mode == 'x') {
    // The closure copies the fields it needs: this Returning is a local of awayReverse and is gone
    // when the action runs. The closures in implodeStripes and implodeBomb do the same.
    showAfter(0,
              [piece = piece, seconds = seconds, cell = cell] { addNormalMatchExplotion(piece, seconds / 4, cell); });
  } else if (mode == '/') {
    implodeStripes();
  } else {
    growIn(seconds);
  }
}

void Returning::fadeInAfter(float lag, float length) const {
  if (piece->opacity == 0) return showAfter(lag);  // only its top layer is seen
  // The resting opacity has to be read before it is set to 0, as it is the goal of the fade.
  const int rest = piece->opacity;
  if (piece->type != kind::smoke && piece->type != kind::ice) piece->passOpacity = true;
  piece->opacity = 0;
  showAfter(lag, fadeTo(rest, length));
}

void Returning::growIn(float length) const {
  const Scale rest = piece->canByScaled() ? GameScene::pieceScale : piece->scale;
  piece->scale = 0;
  showAfter(0, scaleTo(rest, length));
}

void Returning::closeOver(std::string_view frame) const {
  // This comes before join, because the halves are placed one above the piece's order at that
  // moment. The last line puts the piece back once its fade is over.
  piece->setZ(order::returning);
  join(frame, seconds);
  fadeInAfter(seconds, 0.1f);
  piece->run(after(wait + seconds + 0.1f, piece->toOwnOrder()));
}

void Returning::implodeStripes() const {
  piece->run(after(wait, [piece = piece, seconds = seconds] { strippedExplosionR(piece, seconds); }));
  // The piece stays hidden until the stripes have drawn together.
  showAfter(seconds);
}

void Returning::implodeBomb(Blast size) const {
  showAfter(0, [colour = piece->type, seconds = seconds, cell = cell, size] {
    addWrappedExplosionR(colour, seconds, cell, size);
  });
}

// From the top of the screen with a somersault, so that it lands when its time has come.
void Returning::dropIn() const {
  constexpr float rest = GameScene::pieceScale;
  const Vec2 home = piece->position;
  // Early in an undo the fall overlaps with the piece's next move, which may have given it another cell.
  const auto settle = [piece = piece] { piece->setXY(piece->col, piece->row); };
  piece->position.y = MultiResolutionData::getWinSize().h;
  // Times count back from the landing. With a wait of 2 the piece starts to swell and spin at 1.3,
  // appears and falls at 1.4 and lands at 2.
  piece->run(after(wait - 0.6f, show(), piece->toTop(), moveTo(home, 0.6f), settle));
  // 0.4 + 0.2 + 0.1 seconds, so it is back at its normal size just as it lands.
  piece->run(after(wait - 0.7f, scaleTo(rest + 0.5f, 0.4f).easeInOut(2), delay(0.2f), scaleTo(rest, 0.1f).easeIn(2)));
  piece->run(after(wait - 0.7f, rotateBy(eitherWay(360), 0.6f).easeInOut(2), rotateTo(0, 0)));
  // On landing it is squashed, stretched and settled within 0.4 seconds, and then leaves the top
  // for its own order.
  piece->run(after(wait, scaleTo(squashed(0.2f), 0.2f).easeOut(1.5f), scaleTo(squashed(-0.2f), 0.1f).easeInOut(1.5f),
                   scaleTo(rest, 0.1f).bounceInOut(), piece->toOwnOrder()));
}

}  // namespace

void awayReverse(object* piece, const object::Removal& removal, When when) {
  // The place comes first, since the rules read the piece's position as the goal of its flight.
  piece->setXY(removal.cell.col, removal.cell.row);
  piece->visible = false;
  const Returning returning{removal, piece, when};
  if (removal.mode == 'G') return returning.growIn(when.seconds());
  // The rules are asked in turn until one knows the piece: a kind goes before a mark, and the mode
  // of removal decides what neither has claimed.
  if (!returning.byKind() && !returning.byMark()) returning.byMode();
}
