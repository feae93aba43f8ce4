// A piece leaves the board. Its look is chosen by its kind, else by its mark, else by the way in which it was removed.

#include "board/pieces/effects.h"
#include "board/pieces/looks.h"
#include "board/scene/game_scene.h"

using namespace stage;

namespace {

// Takes a piece off the board with a look that fits it. object::away hands an undo to awayReverse;
// otherwise it may first start a flight to the boss or the goal, then asks byKind, byMark and
// byMode in that order until one has dealt with the piece. They schedule actions on the piece
// rather than wait, and dieAfter puts the piece's death at the end of such a sequence.
constexpr float slowSplit = 0.91f;  // seconds in which a wrap or a plate falls apart

// One removal. Each of the three rules says whether it knew the piece.
struct Leaving : object::Removal {
  object* piece;
  When when;
  // Both are computed from `when`, so they must stay declared after it. A duration of 5 gives 0.65
  // s.
  float wait = when.wait(), seconds = when.seconds();

  bool byKind() const;
  bool byMark() const;
  void byMode() const;

  // Without steps the piece dies as soon as the wait is over. With steps it lives until the last
  // one ends, so a trailing delay keeps it alive for a look that still needs it.
  template <class... Steps>
  void dieAfter(Steps... steps) const {
    piece->run(after(wait, std::move(steps)..., piece->die()));
  }
  Action burst() const {
    // The members are copied into the action because this Leaving is a local of object::away and
    // is gone before the action runs.
    return [piece = piece, seconds = seconds, cell = cell] { addNormalMatchExplotion(piece, seconds, cell); };
  }
  void throwOff(std::string_view frame) const { throwPart(piece, frame, wait, piece->placeAt(cell), source); }
  void split(std::string_view frame, float length) const { jellyAway(piece, wait, length, cell, frame); }
  void blowUp(Blast size) const;
  void leaveAs(void (*look)(object*, Cell, When)) const;
  void hatch() const;
};

// A case that breaks gets the plain death at the end of the wait, below the switch; a case that
// returns true has arranged its own. False passes the piece on to byMark.
bool Leaving::byKind() const {
  switch (piece->type) {
    case kind::wall:
      throwOff("object!.png");
      break;
    case kind::movingWall:
    case kind::goldenWall:
    case kind::goldenMovingWall:
      throwOff(piece->name);
      break;
    case kind::bunny:
      ghostAway(wait, cell);
      break;
    case kind::cage:
      throwOff("enslaved_1.png");
      throwOff("enslaved_2.png");
      break;
    // These go without a look of their own and simply die when the wait ends.
    case kind::hiddenBlocker:
    case kind::creaturePart:
    case kind::screwPart:
    case kind::goldenScrewPart:
    case kind::colourBomb:
    case kind::armedColourBomb:
      break;
    case kind::web:
      webDrops(piece, piece->centre(), 10, wait, {0.4f, seconds - 0.2f});
      // The web turns invisible at once but stays alive for `seconds` longer.
      dieAfter(fadeOut(0), delay(seconds));
      return true;
    case kind::smoke:
      split("objects.png", seconds);
      break;
    case kind::wrap:
      if (reskinned(Reskin::sweets)) {
        particlesExplotionNew(piece, wrapFragments(), source, cell, wait);
      } else {
        split(piece->name, slowSplit);
      }
      break;
    case kind::teddy:
      dieAfter([piece = piece] { candyAwayAnimation(piece); }, delay(0.3f));
      return true;
    case kind::brick:
      dieAfter([cell = cell, code = code] { carrotAwayAnimation(cell, code); }, delay(0.3f));
      return true;
    case kind::keys:
      dieAfter([piece = piece, cell = cell] { keysAwayAnimation(piece, cell); });
      return true;
    case kind::egg:
      hatch();
      return true;
    case kind::creature:
      awayTrain(piece, wait, cell);
      // After its train look the creature also shatters like ice and shares the plain death.
      [[fallthrough]];
    case kind::ice:
      split("iceo.png", seconds);
      break;
    case kind::cakeTeddy:  // it hangs from its upper left corner
      throwPart(piece, "cake.png", wait, piece->box().at + piece->box().size / 2, source);
      break;
    case kind::cake:
      cakePieceAwayAnimation(piece, wait);
      break;
    case kind::bridge:
      particlesExplotionNew(piece, bridgeFragments(piece->name == "bridge_broken_r.png", true), source, cell, wait);
      break;
    default:
      return false;
  }
  dieAfter();
  return true;
}

bool Leaving::byMark() const {
  switch (piece->typeSpecial) {
    case mark::fluffy:
      if (runningBoard()->bossActive) {  // a copy flies into the boss instead
        dieAfter(fadeOut(0.01f));
        return false;
      }
      [[fallthrough]];
    case mark::masked:
      leaveAs(epicSnailAwayAnimation);
      return true;
    case mark::vampire:
      leaveAs(vampireSnailAwayAnimation);
      return true;
    case mark::litBomb:
      blowUp(Blast::single);
      return true;
    case mark::rowStripes:
    case mark::columnStripes: {
      // Read now and captured, so the direction does not depend on the mark the piece has when the
      // wait ends.
      const bool horizontal = piece->typeSpecial == mark::rowStripes;
      dieAfter([piece = piece, cell = cell, horizontal] { strippedExplosion(piece, 0.5f, horizontal, cell); },
               delay(seconds));
      return true;
    }
    case mark::plate:
      split(piece->name, slowSplit);
      // The halves take 0.91 s whatever the duration, while the plate itself dies after `seconds`.
      dieAfter(delay(seconds));
      return true;
    default:
      return false;
  }
}

void Leaving::byMode() const {
  switch (mode) {
    case '-':  // by a rocket
    case '|':
    case 'A':
      // The burst starts together with the shrinking, as it is a call that takes no time in the
      // sequence.
      return dieAfter(burst(), scaleTo(0, seconds));
    case '+':  // by a bomb, or in a match
    case 'J':
    case 'm':
    case 's':
      // Hidden first, the piece leaves the view to the burst and dies when its time is up.
      return dieAfter(fadeOut(0), burst(), delay(seconds));
    case 'X':  // by the colour bomb
    case 'x':
      return dieAfter(burst());
    case '*':  // it merges into a special piece
      // Here `source` is the cell of the merge, and the piece fades out on the way there.
      return dieAfter(all(moveTo(piece->placeAt(source), seconds).easeOut(2), fadeOut(seconds)));
    case '/':
      return blowUp(Blast::joined);
    case 'k':
      flyKicked(piece, cell, source, flyToGoal && runningBoard()->bossActive);
      // What flies is drawn by flyKicked, so the piece itself is hidden without waiting.
      piece->visible = false;
      return dieAfter();
    case 'F':  // it stays
      return;
    default:
      return dieAfter(fadeOut(seconds));
  }
}

void Leaving::blowUp(Blast size) const {
  // The kind serves as the colour and is read before the wait. With 0.65 s the piece swells to
  // twice its rest size in 0.325 s, then shrinks to nothing in the other 0.325 s, fading
  // throughout.
  const auto blast = [colour = piece->type, seconds = seconds, cell = cell, size] {
    addWrappedExplosion(colour, seconds, cell, size);
  };
  dieAfter(blast, all(scaleThrough({{2 * GameScene::pieceScale, seconds / 2}, {0, seconds / 2}}), fadeOut(seconds)));
}

void Leaving::leaveAs(void (*look)(object*, Cell, When)) const {
  // The wait is already spent when the look is called, so its start is 0; passing `when` on would
  // wait twice. No death is scheduled here.
  const When atOnce{0, when.duration};
  piece->run(after(wait, [look, piece = piece, cell = cell, atOnce] { look(piece, cell, atOnce); }));
}

void Leaving::hatch() const {
  if (reskinned(Reskin::boxes)) {
    dieAfter(burst(), scaleTo(0, seconds));
    robixAwayAnimation(cell, wait);
  } else {
    dieAfter(delay(seconds / 2));
    flyEggToGoal(piece, when, cell);
    split("egg.png", seconds);
  }
}

}  // namespace

void object::away(const Removal& removal, When when) {
  if (when.reverse) return awayReverse(this, removal, when);

  // The flight is an extra beside the look chosen below. An active boss takes the piece whatever
  // its kind; alowFlyAnimation is asked only without one.
  if (removal.flyToGoal && !runningBoard()->kindInUse) {
    if (runningBoard()->bossActive) {
      flyIntoBoss(this, when.wait(), removal.cell);
    } else if (alowFlyAnimation()) {
      flyToGoal(this, removal.code, when.wait(), removal.cell);
    }
  }

  const Leaving leaving{removal, this, when};
  if (leaving.byKind()) return;
  // Set before the rules by mark and by mode, since several of their looks fade the piece.
  passOpacity = true;  // eyes, wings and stars fade with the piece
  if (!leaving.byMark()) leaving.byMode();
}

bool object::alowFlyAnimation() const {
  // These two refusals come first, so they outweigh the list of kinds below. A duck mark then
  // suffices whatever the kind.
  if (runningBoard()->kindInUse || typeSpecial == mark::fluffy) return false;
  return typeSpecial == mark::duck || kind::isColour(type) || type == kind::gold || type == kind::wrap ||
         type == kind::teddy || type == kind::brick || type == kind::keys;
}
