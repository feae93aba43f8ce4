// One piece, blocker, collectable or marker on the board. GameScene::createMonster makes it as a child of the board,
// tagged with the engine's id. Every look builds its actions at once and nobody waits for it.
#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "board/pieces/drawing_order.h"
#include "board/pieces/kinds.h"
#include "board/pieces/timing.h"
#include "stage/sprite.h"

class object : public stage::Sprite {
 public:
  // Children of a piece; a layer's tag is its number
  static constexpr int DECORATION_TAG = 10, MASK_TAG = 12, SPIDER_TAG = 15, LID_TAG = 100, LARGE_PICTURE_TAG = 2143,
                       NUMBER_LABEL_TAG = 9923, COUNTDOWN_LABEL_TAG = 12345, ROBIX_TAG = 98123,
                       OVERLAY_TAG = 778899;                                    // the hint's shine, or electricity
  static constexpr int CLOSED_EYES_TAG = 1, OPEN_EYES_TAG = 2, PUPILS_TAG = 3;  // of a creature
  static constexpr int LEFT_WING_TAG = 1, RIGHT_WING_TAG = 2, EYELIDS_TAG = 3;  // of a beaver
  static constexpr int LEFT_BAT_WING_TAG = 30, RIGHT_BAT_WING_TAG = 40;         // of a vampire
  static constexpr int LIGHT_TAG = 1;                                           // of an entry, a portal or a pumpkin
  static constexpr int WHIRL_DIAL_TAG = 1, WHIRL_SHADOW_TAG = 2;
  static constexpr int MAGNET_SHADE_TAG = 1;
  static constexpr int MAGNET_LABEL_TAG = 3;  // child of a magnet's companion
  // Actions on a piece
  static constexpr int WOBBLE_ACTION = 1, IDLE_ACTION = 10, HINT_ACTION = 1500, PATH_ACTION = 126735,
                       PULSE_ACTION = 3211231;
  // Children of the HUD over a booster's target; the glove's second target has the next ones
  static constexpr int TARGET_TAG = 200, TARGET_GLOW_TAG = 210;

  // `name` holds the name of the piece's frame.
  stage::Weak<stage::Node> companionNode;  // beside the piece on the board; placed and removed with it
  Type type = 0;
  TypeSpecial typeSpecial = 0;
  float col = -5, row = 8;
  float pendingMoveEnd = 0;  // of the path move that ends last, in engine time
  int pendingMoveId = 0;
  int value = 0;          // layers, hits or a countdown
  int glowIndex = 0;      // a gravity arrow's turn in the glow
  bool selected = false;  // from act() to deact(); it does not look so while the glove is armed

  // Making and changing (piece.cpp). Null when there is no such frame.
  static object* create(const std::string& frame, Type type, TypeSpecial special, const std::string& label, int value);
  virtual bool init(const std::string& frame, Type type, TypeSpecial special, const std::string& label, int value);
  void changeSprite(stage::Picture frame, const std::string& label, bool quiet, char mark);  // after the kind changed
  void changeLabelChildText(int labelTag, const std::string& text);
  void createLabelDebug(const std::string& text);
  void changeName(const std::string& frame) { name = frame; }
  void changeTypes(Type newType, TypeSpecial newSpecial);
  void changeTypesDummy(Type, TypeSpecial, const std::string& frame) { name = frame; }

  // Place and drawing order (piece.cpp)
  stage::Vec2 placeAt(Cell cell) const;  // its position in that cell, with the anchor it has now
  virtual void setXY(float col, float row);
  virtual void setXYWithFinalCheck(float col, float row, int moveId);
  virtual void setXY2(float col, float row, stage::Vec2 offset);
  void changeAnchor(stage::Vec2 to);  // and stays in its cell
  static void changeAnchor2(stage::Node* node);
  void changeAnchor4(int mode);
  void resetZ2Callback();  // the order of its kind
  void resetTheZ() { resetZ2Callback(); }
  void resetZAboveCallback();   // above all other pieces
  void resetZBehindCallback();  // behind the backdrop
  static void zInFrontCallback(stage::Node* node);
  void dieCallback();  // off the board, with its companion

  // The same as steps of the piece's own sequences
  stage::Action arrive(Cell cell);  // setXY
  stage::Action toOwnOrder();
  stage::Action toTop();
  stage::Action toBehind();
  stage::Action die();

  // Children and layers (layers.cpp), on the piece itself or on a flying copy of it
  void addObjectChilds(stage::Sprite* target, const std::string& frame, Type type, TypeSpecial special);
  void addObjectLayerParts(stage::Sprite* target, const std::string& frame, Type type, TypeSpecial special, int count);
  static void fitCountdown(stage::Node* label);
  // One layer at opacity 0; null when there is none.
  stage::Sprite* addObjectLayerPartLive(stage::Sprite* target, const std::string& frame, Type type, TypeSpecial special,
                                        int layer);

  // Selection and hints (selection.cpp)
  void act();
  void actGrap(int index);
  void sact();
  void deact();
  void hintMove(int partnerTag);
  void hint();

  // Moves (moves.cpp). Of the two pieces of a swap one passes over the other.
  enum SwapMode { UNDER = 4, OVER = 5 };
  stage::Curve curveOf(const Route& route, stage::Vec2 controlOffset) const;
  void put(float col, float row);
  void usermove(Route route, When when, SwapMode mode);
  void userFailmove(Route route, When when, SwapMode mode);
  void move(Route route, When when, int serial);
  void grapplemove(Route route, When when, int marker);
  void shufflemove(Route route, When when);
  void shufflemove2(Route route, When when);

  // Leaving and entering the board (jumps.cpp)
  void hocus(Route route, When when);
  void pocus(Route route, When when, int throwerId);
  void waxOn(When when);
  void waxOff(When when);
  void bossPut(Cell cell, When when);
  void bossPut2(Cell cell, When when);

  // At rest (idle.cpp)
  void startIddleAnimation();
  void stopIddleAnimation();     // what would fight a move
  void blinkingWrapAnimation();  // the shiver of a lit bomb
  void stopBlinking();

  // Creatures on their way (creatures.cpp)
  void gingermove(Route route, When when);   // crawls
  void ginger2move(Route route, When when);  // flies
  void ginger3move(Route route, When when);  // hops
  void ginger4move(Route route, When when) { ginger3move(route, when); }
  void ginger5move(Route route, When when) { ginger3move(route, when); }
  void ginger6move(Route route, When when);  // the mosh

  // Looks that the engine asks for by name (named_animations.cpp)
  void animate(int otherId, const std::string& animation, Cell cell, Cell cell2, const std::string& text, When when);
  static void magnetAnimation(int magnetId, Cell cell, When when);

  // Into another kind (transformations.cpp); `value` holds the new count already
  struct Transformation {
    std::string frame, label;
    Cell cell, source;  // the piece's own, and that of the cause
    char mark = 0;      // 'x' by electricity, 'y' in the bonus at the end of a level
    Type fromType = 0;
    TypeSpecial fromSpecial = 0;
    Type toType = 0;
    TypeSpecial toSpecial = 0;
  };
  void transform(const Transformation& into, When when);

  // Off the board, and back for an undo (removal.cpp)
  struct Removal {
    Cell cell, source;  // the piece's own, and that of the cause
    char mode = 0;
    std::string code;  // the piece's word
    bool flyToGoal = false;
  };
  void away(const Removal& removal, When when);
  bool alowFlyAnimation() const;
  bool canByScaled() const { return !fillsItsCell(type, typeSpecial); }

  // Single effects (explosions.cpp, breakage.cpp, collectables.cpp, spider.cpp); `start` is engine time
  void electricAnimation(float start, stage::Action instead = {});
  void webSplash(int strands, stage::Vec2 strandAnchor, Cell cell, float start);
  void missleAwayAnimation(Cell cell, float start);
  stage::Sprite* addSpider();
};

// Points of a cell: in the board's space, at a fraction of the cell, and in that of the HUD, which is not scaled.
stage::Vec2 boardPoint(Cell cell, stage::Vec2 offset = {0.5f, 0.5f});
stage::Vec2 hudPoint(Cell cell);
