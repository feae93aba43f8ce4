/*
 * Builds the parts that popups are put together from: titles, plates, pockets, clocks, sparkles,
 * photos and prize displays. Most functions add nodes to a parent they are given, in its
 * coordinates, and return the main one for further changes; makeShield() leaves the adding to the
 * caller. Larger parts are made of smaller ones, as a prize pocket is of a pocket and an item
 * icon. Movement and timers run as actions on the added nodes, so they end when the node goes.
 */
#include "popups/panels/pieces.h"

#include <algorithm>
#include <cstdlib>

#include "core/words.h"
#include "economy/inventory.h"
#include "platform/sync_interface.h"
#include "state/database.h"
#include "state/shared_game_data.h"

using namespace stage;

namespace panel {
namespace {

// The star starts invisible, waits, flashes and fades while it turns. Fading takes wait + 0.01 + 1
// seconds and the turn lasts equally long, so both begin each round together. The random wait,
// from 0.2 to 0.75 s, keeps neighbouring stars out of step.
void addSparkle(Node* picture, Vec2 at) {
  const float scale = SharedGameData::RandomFloat(0.4f, 0.5f);
  const float wait = scale * SharedGameData::RandomFloat(0.5f, 1.5f);
  addSprite(picture, "magn_star.png", at, {.z = 1, .scale = scale, .opacity = 0})
      ->run(forever(all(after(wait, fadeIn(0.01f), fadeOut(1)), rotateBy(300, wait + 1.01f))));
}

}  // namespace

Label* addTitle(Node* parent, Vec2 at, Phrase words, float size, Size fit, float outline) {
  return HelperAdd::addTextTitles(parent, at, words, {.size = size, .outline = outline, .z = 10, .shrinkTo = fit});
}

Label* addSmallTitle(Node* parent, Vec2 at, Phrase words, float size, Size fit) {
  return HelperAdd::addTextTitles(parent, at, words, {.size = size, .colour = colour::cocoa, .z = 10, .shrinkTo = fit});
}

Label* addBody(Node* parent, Vec2 at, Phrase words, float size, Size fit) {
  return HelperAdd::addText(parent, at, words, {.size = size, .colour = colour::cocoa, .z = 10, .shrinkTo = fit});
}

// Blocks touches at opacity 0 as well, which the mailbox uses for an invisible shield. The opacity
// must lie within 0 to 255 to survive the cast.
Node* makeShield(int opacity) {
  auto* shield = make<ColourLayer>(Rgba{0, 0, 0, uint8_t(opacity)});
  shield->block();
  return shield;
}

void emptyFrame(Node* frame) {
  // Walks over a copy, since remove() changes the frame's own list of children. Actions on the
  // frame itself are not touched.
  for (Node* child : std::vector(frame->children()))
    if (child->tag != POPUP_CLOSE_MENU_TAG) child->remove();
}

void enlarge(Popup& popup) {
  popup.resize({290, 385});
  // Limits the scale so that a window narrower than 300 still holds the frame of 290: at 240 the
  // limit is 0.8 and the frame is 232 wide. A smaller scale is kept.
  popup.frame->scale = std::min(popup.frame->scale.x, view::size().w / 300);
}

void addStarPattern(Node* frame, float opacity) { HelperAdd::addPattern(frame, "patstar.png", opacity); }

Node* addTitlePlate(Node* frame, Vec2 at, Phrase title) {
  auto* plate = addNineSlice(frame, "box9.png", {195.5f, frameSize("box9.png").h}, at, {.z = 2});
  HelperAdd::addTextTitles(plate, plate->centre(), title,
                           {.size = 17, .colour = colour::cocoa, .z = 1, .shrinkTo = {135, 0}});
  return plate;
}

Node* addGoalBoard(Node* frame, Vec2 at, Phrase title, float titleSize) {
  auto* board = addSprite(frame, "obj_play_repeat.png", at, {.z = 9});
  stretchTo(board, {295, board->size.h});
  // Sits on the upper edge of the board, so it depends on the board's height; the stretch before
  // it changes the width alone.
  auto* ribbon = addSprite(frame, "goal_ba.png", at + Vec2{0, board->size.h / 2 - 1}, {.z = 9, .anchor = {0.5f, 0.1f}});
  addTitle(ribbon, ribbon->centre() - Vec2{0, 6}, title, titleSize, {100, 0});
  return board;
}

Node* addPocket(Node* parent, Size size, Vec2 at, const Placing& placing) {
  return addNineSlice(parent, "shop/shop_pocket.png", size, at, placing);
}

// Call it once the crest is in its frame. The upper limit is converted to the frame's coordinates:
// a limit of 480, a frame starting at 40 and scale 0.8 give 550, so a crest reaching 570 is
// lowered by 20. One that already fits is not moved.
void sinkIntoSight(Node* crest) {
  const Node* frame = crest->parent();
  const float room = (MultiResolutionData::getSafeMaxY() - frame->box().at.y) / frame->scale.y;
  crest->position.y -= std::max(0.f, crest->box().at.y + crest->box().size.h - room);
}

Node* addSpinner(Node* parent) {
  auto* spinner = addCentred(parent, "loading_cyrcle.png");
  spinner->run(spinning(1));
  return spinner;
}

// The glass is added last and so covers the hand, which turns about a point near its lower end.
Node* addClock(Node* parent, Vec2 at, const Placing& placing, float handScale, std::string_view glass) {
  auto* clock = addSprite(parent, "clock-portal2.png", at, placing);
  clock->passOpacity = true;
  addSprite(clock, "diktis-portal.png", clock->centre() - Vec2{0, 4}, {.anchor = {0.5f, 0.1f}, .scale = handScale})
      ->run(spinning(12));
  addCentred(clock, glass);
  return clock;
}

Node* addRemark(Node* parent, Vec2 at, Phrase words, const RemarkStyle& style) {
  // Takes away an earlier remark of the same name, so quick repeats do not pile up.
  parent->remove(style.name);
  auto* box = addNineSlice(parent, style.picture, style.size, at,
                           {.z = style.z, .name = style.name, .opacity = 0, .passOpacity = true});
  HelperAdd::addText(box, box->centre(), words,
                     {.size = 12, .colour = colour::darkBrown, .z = 1000, .shrinkTo = style.room});
  // The box removes itself after 2.6 seconds, so the returned pointer must not be kept longer than
  // that.
  box->run(seq(fadeIn(0.2f), delay(2.1f), fadeOut(0.3f), removeSelf()));
  return box;
}

void addSparkles(Node* picture, std::initializer_list<Vec2> places) {
  for (Vec2 at : places) addSparkle(picture, at);
}

void addSparkles(Node* picture) {
  const auto [w, h] = picture->size;
  addSparkles(picture, {{w / 2 + 2, 0.8f * h - 22},
                        {w / 2 - 15, 0.87f * h},
                        {0.8f * w, 0.8f * h - 10},
                        {0.25f * w, 0.4f * h - 12},
                        {0.75f * w, 0.4f * h - 13}});
}

void scatterSparkles(Node* picture, int count, Size spread) {
  for (int i = 0; i < count; ++i) {
    Vec2 offset;
    offset.x = SharedGameData::RandomFloat(0, spread.w);
    offset.y = SharedGameData::RandomFloat(0, spread.h);
    // The random distances are positive; flipping each sign by chance spreads the stars to all
    // sides. A spread of 30 by 20 reaches 30 left and right of the centre and 20 above and below.
    if (lrand48() % 2) offset.x = -offset.x;
    if (lrand48() % 2) offset.y = -offset.y;
    addSparkle(picture, picture->centre() + offset);
  }
}

Action wobbling(float scale, float amount, float seconds, float secondsBack) {
  return forever(scaleTo({scale - amount, scale + amount}, seconds).easeInOut(2),
                 scaleTo({scale + amount, scale - amount}, secondsBack).easeInOut(2));
}

Sprite* addItemIcon(Node* parent, int itemType, Vec2 at, int z) {
  auto* icon = parent->add(BoosterManager::getSingleton()->SpriteIconOfBooster(itemType), z);
  icon->position = at;
  return icon;
}

Node* addPrizePocket(Node* parent, Vec2 at, int itemType, int count) {
  Node* pocket = addPocket(parent, {50, 50}, at);
  fitInside(addItemIcon(pocket, itemType, pocket->centre(), 0), pocket->size, {15, 15});
  HelperAdd::addTextTitles(pocket, {50, 0}, "x" + std::to_string(count),
                           {.size = 16, .outline = 2, .z = 2, .anchor = {1.2f, 0}});
  return pocket;
}

void holdUp(Node* mascot, Node* badge, float up) {
  mascot->add(badge, 11)->position = mascot->centre() + Vec2{0, up};
  fitInside(badge, {mascot->size.w, 100}, {10, 10});
}

Label* addShowcase(Node* frame, Vec2 at, Node* thing, int count, float scale) {
  auto* disc = addSprite(frame, "popopo.png", at, {.scale = 0.8f});
  popups().addRays(at, 0.8f, frame, 9);
  auto* label =
      HelperAdd::addText(frame, at + Vec2{75, 0}, "x" + std::to_string(count), {.size = 32, .outline = 2, .z = 10});
  frame->add(thing, 10)->position = at;
  // A scale of 0 means that the thing is fitted to 60 percent of the disc's unscaled size. The
  // scale is the upper end of the pulse: 0.5 swings between 0.4 and 0.5.
  if (scale == 0) scale = fitInside(thing, disc->size * 0.6f, {10, 10});
  thing->scale = scale;
  thing->run(pulsing(scale - 0.1f, scale, 1));
  return label;
}

void addFriendPhoto(Node* holder, const std::string& file, Photo photo) {
  if (Picture picture = SyncInterface::getSingleton()->friendPicture(file))
    return addPhoto(holder, make<Sprite>(picture), photo);

  auto* placeholder = make<Sprite>("f_default.png");
  addPhoto(holder, placeholder, photo);
  if (photo.spinner) addSpinner(placeholder)->scale = 0.7f;
  // Asks once a second whether the picture has arrived. The lambda outlives this call and
  // therefore copies the file name. It runs on the placeholder and stops when that is removed.
  placeholder->run(forever(
      delay(1), [=] { popups().checkFriendPicture(holder, placeholder, file, photo.heightShare, photo.offset); }));
}

// The photo lies behind its holder at z -1. With a share of 0.8 and a holder 50 high the limit is
// 40: a picture of 100 by 80 becomes 50 by 40, is still too wide, and ends at 40 by 32.
void addPhoto(Node* holder, Sprite* picture, Photo photo) {
  holder->add(picture, -1)->position = holder->centre() + photo.offset;
  const float height = photo.heightShare * holder->size.h;
  fitHeight(picture, height);
  if (picture->box().size.w > height) fitWidth(picture, height);  // a wide one stays behind its holder
}

std::string firstName(std::string_view name) {
  constexpr std::string_view blanks = " \t\n";
  constexpr size_t longest = 48;  // bytes; no label of a popup shows more in a readable size
  // A name of blanks alone finds no first letter; the limit to its size then leaves an empty
  // string. "  Ann Lee" gives "Ann".
  name.remove_prefix(std::min(name.find_first_not_of(blanks), name.size()));
  return std::string(name.substr(0, std::min(name.find_first_of(blanks), longest)));
}

std::vector<Balloon> chestBalloons() {
  const auto scores = DatabaseHelper::getSingleton()->getAllBalloonsScores();
  const auto levels = SharedGameData::getSingleton()->getChestLevelsVector();
  std::vector<Balloon> balloons;
  for (size_t place = 0; place < levels.size(); ++place) {
    const int level = levels[place].levelNumber;
    if (const auto score = scores.find(std::to_string(level)); score != scores.end()) {
      // The place counts all chest levels, including those skipped for want of a score: if the
      // second of three has none, the places are 0 and 2.
      balloons.push_back({place, level, toInt(score->second) >= 1});
    } else {
      logf("Warning: No score for level %d was found in database.", level);
    }
  }
  return balloons;
}

void addBalloonBunch(Popup& popup, float down) {
  popups().addBalloonsBehindPopUp(popup.fromTop(down), popup.frame, "popup_balloons.png");
}

void shapeForBalloons(Popup& popup, Size size) {
  popups().showGemsButton(false);  // it would stick out behind the bunch
  // The size comes first, because the bunch is placed from the top of the popup.
  popup.resize(size);
  popup.centreFrame(-20);
  addBalloonBunch(popup, 40);
}

void addBalloonTitle(Popup& popup, Phrase title) {
  HelperAdd::addTextTitles(popup.frame, popup.fromTop(50), title,
                           {.size = 24, .outline = 2, .outlineColour = colour::cocoa, .z = 1, .shrinkTo = {145, 0}});
}

void addBigPicture(Node* frame, std::string_view name, Vec2 at) {
  auto* picture = addSprite(frame, name, at, {.z = 9});
  const float scale = fitWidth(picture, frame->size.w);
  // Narrowed a little more than it is lowered: a picture 400 wide in a frame of 200 fits at 0.5
  // and ends at 0.425 by 0.45, which is 85 percent of the frame's width.
  picture->scale = {0.85f * scale, 0.9f * scale};
}

void addCaptionUnderPicture(Popup& popup, Phrase words, float heightShare) {
  addBody(popup.frame, popup.frame->size.at(0.5f, heightShare), words, 14)->setMaxWidth(0.75f * popup.frame->size.w);
}

}  // namespace panel
