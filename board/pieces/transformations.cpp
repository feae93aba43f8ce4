// A piece becomes another kind, or loses or regains a layer. It is of the new kind at once; its picture follows when
// the look gets there, and some looks change only the layers and keep the picture.

#include <algorithm>
#include <string>

#include "board/pieces/effects.h"
#include "board/pieces/looks.h"
#include "board/scene/game_scene.h"
#include "stage/label.h"
#include "stage/log.h"
#include "state/shared_game_data.h"

using namespace stage;

namespace {

constexpr char ELECTRIC = 'x', BONUS = 'y';
constexpr int MAGNET_BLINK_ACTION = 1;

// One transformation. The pair of kinds decides first, then the new mark, then the new kind.
struct Changing : object::Transformation {
  object* piece;
  When when;
  float wait = when.wait(), seconds = when.seconds();
  bool squashing = false;

  bool byPair();
  bool loseOrRegainLayer() const;
  void byMark();
  void byKind();

  bool both(Type type) const { return fromType == type && toType == type; }
  Action change() const;
  void changeAfter(float lag = 0) const { piece->run(after(wait + lag, change())); }
  void squash();

  void dropLayer(int tag) const;
  Sprite* regainLayer(float lag, float fade) const;  // null when the piece has no such layer

  void breakBridge() const;
  void openMystery();
  void blast(Blast size) const;
  void smokeTransformation() const;
  void wallMovWallTransformation() const;
  void enslavedTransformation() const;
  void wrapTransformation() const;
  void bunnyTransformation() const;
  void magnetTransformation() const;
  void changeWhirlpoolLabel() const;
};

bool Changing::byPair() {
  if (mark == ELECTRIC && toSpecial != mark::litBomb && !when.reverse) {
    lightingCall(when, source, cell);
    return false;
  }
  if (mark == BONUS) {
    squash();
    piece->blinkingWrapAnimation();
    happySack(piece, 10, wait, "lake_star1.png");
  } else if (both(kind::bridge)) {
    breakBridge();
  } else if (fromType == kind::firedBee && toType == kind::bee) {
    if (fromSpecial == mark::beaver || toSpecial == mark::beaver) print("cow aou");
  } else if (fromType == kind::berry && toType == kind::jam) {
    piece->scale = 0;
    const auto splash = [piece = piece, cell = cell] { addJamSplashAnimation(piece, 0.65f, cell); };
    piece->run(after(wait, change(), splash, scaleTo(1, 0.3f)));
  } else if (fromType == kind::jam && toType == kind::berry) {
    piece->run(after(wait, scaleTo(0, 0.3f), change(), scaleTo(1, 0.01f)));
  } else if (both(kind::ice) || both(kind::creature)) {
    smokeTransformation();
  } else if (fromSpecial == toSpecial && mark::oneOf(toSpecial, "@%&_")) {
    changeAfter();
  } else if (toType == kind::egg) {
    eggTransformation(piece, cell, source, when, change());
  } else if (toType == kind::whirl) {
    changeWhirlpoolLabel();
  } else if (fromSpecial == mark::closedPath && toSpecial == mark::openPath) {
    print("transform path regular\n");
    return false;
  } else if (fromSpecial == mark::openPath && toSpecial == mark::closedPath) {
    print("transform path reverse\n");
    return false;
  } else {
    return loseOrRegainLayer();
  }
  return true;
}

bool Changing::loseOrRegainLayer() const {
  const bool hit = mark != ELECTRIC, counted = piece->value >= 0;
  const bool wall =
      both(kind::wall) || both(kind::movingWall) || both(kind::goldenWall) || both(kind::goldenMovingWall);
  if (wall && hit && counted) {
    wallMovWallTransformation();
  } else if (both(kind::cage) && hit) {
    enslavedTransformation();
  } else if (both(kind::smoke) && hit) {
    smokeTransformation();
  } else if (both(kind::cake) && hit && !when.reverse) {
    strawberryAwayAnimation(piece, wait, change());
  } else if (both(kind::wrap) && counted) {
    wrapTransformation();
  } else if (both(kind::bunny) && counted) {
    bunnyTransformation();
  } else {
    return false;
  }
  return true;
}

void Changing::byMark() {
  if (fromType == kind::mystery) return openMystery();
  switch (toSpecial) {
    case mark::none:
      return byKind();
    case mark::litBomb:
      return blast(Blast::single);
    case mark::litBigBomb:
      return blast(Blast::joined);
    case mark::bomb:
      return when.reverse ? blast(Blast::single) : changeAfter();
    case mark::bigBomb:
      return when.reverse ? blast(Blast::joined) : changeAfter();
    case mark::rowStripes:
    case mark::columnStripes:
      return squash();
    case mark::countdown: {
      const auto count = [piece = piece, text = std::to_string(piece->value)] {
        piece->changeLabelChildText(object::COUNTDOWN_LABEL_TAG, text);
      };
      return piece->run(after(wait, count, change()));
    }
    default:
      squash();
      return byKind();
  }
}

void Changing::byKind() {
  switch (toType) {
    case 0:
    case kind::cage:  // these three keep their picture, and electricity does not shake what fills its cell
    case kind::smoke:
    case kind::ice:
      return;
    case kind::magnet:
      return magnetTransformation();
    case kind::litPumpkin:
    case kind::pumpkin:
      return piece->run(seq(piece->toTop(), change(), piece->toOwnOrder()));
    case kind::web:
    case kind::web1:
    case kind::web2:
      if (when.reverse) return squash();
      webDrops(runningBoard(), piece->position, piece->z(), wait, {0.1f, 0.4f});
      return changeAfter(0.4f);
    case kind::armedColourBomb:
      return piece->blinkingWrapAnimation();
    case kind::path:
      return changeAfter();
    default:
      return squash();
  }
}

// An undo asks for all changes of a move at once, and a gift shows each in its turn. Other kinds may change late, so
// they show the frame that they have by then and cannot take back a later transformation.
Action Changing::change() const {
  return [piece = piece, into = Transformation(*this), quiet = when.reverse] {
    const bool gift = kind::isColour(into.toType) && kind::isColour(piece->type);
    piece->changeSprite(Picture::named(gift ? into.frame : piece->name), into.label, quiet, into.mark);
  };
}

void Changing::squash() {
  if (!squashing) defaultAnimation(piece, wait, change());
  squashing = true;
}

// Layers

void Changing::dropLayer(int tag) const {
  if (Node* layer = piece->child(tag)) layer->run(after(wait, removeSelf()));
}

Sprite* Changing::regainLayer(float lag, float fade) const {
  Sprite* layer = piece->addObjectLayerPartLive(piece, piece->name, piece->type, piece->typeSpecial, piece->value);
  if (layer) layer->run(after(wait + lag, fadeIn(fade)));
  return layer;
}

// Of ice and smoke only the top layer is seen; the piece's own picture is the lowest.
void Changing::smokeTransformation() const {
  const auto layer = [this](int number) {
    Node* found = number >= 1 ? piece->child(number) : nullptr;
    return found ? found : piece;
  };
  const char* shard = piece->type == kind::smoke ? "objects.png" : "ice.png";
  removeElectros(piece, wait);
  if (when.reverse) {
    regainLayer(seconds, 0.01f);
    if (piece->type != kind::creature) layer(piece->value - 1)->run(after(wait + seconds, fadeOut(0.1f)));
    jellyAwayR(piece, wait, seconds, cell, shard);
  } else {
    jellyAway(piece, wait, seconds, cell, shard);
    dropLayer(piece->value + 1);
    layer(piece->value)->run(after(wait, fadeIn(0.1f)));
  }
}

// The line's cell counts: in an undo, a wall that fell after the hit has not yet moved back.
void Changing::wallMovWallTransformation() const {
  const Sprite* plate = when.reverse ? regainLayer(seconds * 1.5f, 0.01f) : piece->child<Sprite>(piece->value + 1);
  if (!plate) return;
  const Vec2 place = boardPoint(cell) + (plate->position - piece->centre()) * GameScene::pieceScale;
  if (when.reverse) return throwPartReverse(piece, plate->picture().name(), when, place);
  throwPart(piece, plate->picture().name(), wait, place, source);
  dropLayer(plate->tag);
}

void Changing::enslavedTransformation() const {
  if (when.reverse) {
    regainLayer(seconds * 1.5f, 0.01f);
    if (piece->value == 1) throwPartReverse(piece, "enslaved_layer1.png", when, piece->position);
  } else {
    if (piece->value == 0) throwPart(piece, "enslaved_layer1.png", wait, piece->position, source);
    dropLayer(piece->value + 1);
  }
}

void Changing::wrapTransformation() const {
  if (!when.reverse) {
    if (reskinned(Reskin::sweets)) {
      particlesExplotionNew(piece, wrapFragments(), source, cell, wait);
    } else {
      jellyAway(piece, wait, 0.91f, cell, "objectllayer.png");
    }
    dropLayer(piece->value + 1);
    return piece->run(after(wait, fadeIn(0.1f)));
  }
  regainLayer(seconds, 0.1f);
  if (!reskinned(Reskin::sweets)) return jellyAwayR(piece, wait, seconds, cell, "objectllayer.png");
  particlesExplotionRNew(piece, wrapFragments(), source, cell, wait, seconds);
  piece->run(after(wait + seconds, fadeOut(0.1f)));
}

void Changing::bunnyTransformation() const {
  const Vec2 face = boardPoint(cell);  // the bunny's own position is at its feet
  for (const char* part : {"evilBunny/mask.png", "evilBunny/kolani.png"}) {
    if (when.reverse) {
      throwPartReverse(piece, part, when, face);
    } else {
      throwPart(piece, part, wait, face, source);
    }
  }
  if (when.reverse) {
    regainLayer(seconds, 0.1f);
  } else {
    dropLayer(object::MASK_TAG);
  }
}

// Kinds with a look of their own

void Changing::breakBridge() const {
  const Fragments planks = bridgeFragments(frame.ends_with("_r.png"), false);
  if (when.reverse) {
    particlesExplotionRNew(piece, planks, source, cell, wait, 0.8f);
    changeAfter(0.8f);
  } else {
    particlesExplotionNew(piece, planks, source, cell, wait);
    changeAfter();
  }
}

void Changing::openMystery() {
  piece->rotation = 0;
  if (when.reverse) return squash();
  SharedGameData* game = SharedGameData::getSingleton();
  game->setMatchCounter(game->getMatchCounter() + 1);
  changeAfter();
  mysteryOpenAnimation(piece, wait, cell);
}

// A gift bomb is lit by its first blast; an undo makes it whole again with the blast drawn in.
void Changing::blast(Blast size) const {
  const bool lit = toSpecial == mark::litBomb || toSpecial == mark::litBigBomb;
  const auto effect = lit ? addWrappedExplosion : addWrappedExplosionR;
  const auto play = [effect, colour = toType, seconds = seconds, cell = cell, size] {
    effect(colour, seconds, cell, size);
  };
  piece->run(after(wait, play, change()));
}

// The magnet sleeps for `value` moves: its shade thins out with the count, and blinks at the last one.
void Changing::magnetTransformation() const {
  Node* shade = piece->child(object::MAGNET_SHADE_TAG);
  Node* plate = piece->companionNode;
  Label* counter = plate ? plate->child<Label>(object::MAGNET_LABEL_TAG) : nullptr;
  if (!shade || !counter) return;
  const int moves = piece->value;
  counter->run(after(wait, [counter, moves] { counter->setText(std::to_string(moves)); }));
  for (Node* node : std::initializer_list<Node*>{shade, plate, counter})
    node->run(after(wait, moves == 0 ? hide() : show()));
  shade->stop(MAGNET_BLINK_ACTION);
  if (moves == 1) {
    shade->run(after(wait, glowing(100, 255, 1)), MAGNET_BLINK_ACTION);
  } else if (moves != 0) {
    shade->run(after(wait, fadeTo(51 * std::min(moves, 5), 0.13f)));
  }
}

void Changing::changeWhirlpoolLabel() const {
  auto* counter = dynamic_cast<Label*>(piece->companionNode.get());
  if (!counter) return;
  counter->run(after(wait, [counter, text = std::to_string(piece->value + 1)] { counter->setText(text); }));
}

// A cannon fires and keeps the cannon's parts; a beaver only flinches and stays what it is.
void hitBee(object* piece, const object::Transformation& into) {
  if (into.fromSpecial == mark::beaver || piece->typeSpecial == mark::beaver) return hitBeaverAnimation(piece);
  piece->changeTypes(kind::firedBee, into.toSpecial);
  piece->name = into.frame;
  cannonShootAnimation(piece);
}

}  // namespace

void object::transform(const Transformation& into, When when) {
  if ((into.fromType == kind::bee || into.fromType == kind::firedBee) && into.toType == kind::firedBee) {
    if (!when.reverse) hitBee(this, into);
    return;
  }
  changeTypes(into.toType, into.toSpecial);
  name = into.frame;
  stopBlinking();
  remove(OVERLAY_TAG);

  Changing changing{into, this, when};
  if (!changing.byPair()) changing.byMark();
}
