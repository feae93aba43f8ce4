// The editor's six bars, a table each: five drop down from above the screen, one rises from below.
#include <algorithm>
#include <functional>
#include <span>
#include <variant>

#include "app/kit/kit.h"
#include "board/scene/game_scene.h"
#include "devtools/controls.h"
#include "devtools/editor_lines.h"
#include "devtools/level_editor.h"
#include "economy/parallel_events.h"
#include "engine/api.h"
#include "state/shared_game_data.h"

using namespace stage;
using namespace editor;

namespace {

constexpr int uprightBeltTag = 1000001, holeTag = 1000003, beltTag = 1000004;  // these three look a little different
// Both are depths within the edit layer. A lowered bar moves from barZ to frontZ, and the notch
// cover lies one above that, so it hides even the lowered bar.
constexpr int barZ = 1, frontZ = 10000;
constexpr Vec2 middle{0.5f, 0.5f};

// A place along one side of a bar: this share of its length, and then so many points.
struct Along {
  float share, points = 0;
};
constexpr Along left(float points) { return {0, points}; }
// Counts inwards from the far edge: on a bar 400 points wide, right(40) is 400 - 40 = 360.
constexpr Along right(float points) { return {1, -points}; }
constexpr Along top(float points) { return {1, -points}; }
// The two rows of buttons. On a bar 60 points high, upper is 40 + 1 = 41 and lower is 20 - 1 = 19.
constexpr Along upper{2.f / 3, 1}, lower{1.f / 3, -1}, half{0.5f};

using Handler = void (LevelEditor::*)(Item*);

// One row of a bar's table. The image goes without ".png", which addButton appends, and x and y
// place the anchor point, not the middle of the button.
struct Button {
  Along x, y;
  const char *image, *caption;
  int tag;
  // Either a fixed line for the engine or a method of the editor for what needs more; pressOf
  // turns both into a press. A null line gives a button that does nothing.
  std::variant<Line, Handler> deed;
  float scale = 0.6f;
  Vec2 anchor = {0, 0.5f};
};

// Columns stand 25 points apart for the most part, with an upper and a lower button in each. Tags
// may repeat here, since these presses do not look at them; the carrot button is told by its
// handler.
constexpr Button pieceButtons[] = {
    {left(5), lower, "object?", "", 3, EditGifts},
    {left(5), upper, "objectb", "", 3, EditGifts2},
    {left(30), upper, "objectc+", "", 4, EditModifiers},
    {left(30), lower, "object^", "", 700, EditSpecial},
    {left(55), lower, "pump2", "", 5, EditPumpkins},
    {left(55), upper, "objectk", "", 7, EditBird},
    {left(80), upper, "evilBunny/head", "", 5, EditGhost},
    {left(80), lower, "creature", "", 19022, EditCreatures},
    {left(105), upper, "egg", "", 19022, EditEgg},
    {left(105), lower, "objectbbomb", "", 40, EditTimeBombs},
    {left(130), upper, "object!", "", 13, EditWalls1},
    {left(130), lower, "objectg", "", 3, EditWalls2},
    {left(155), upper, "object!g", "", 1005, EditGoldenWalls1},
    {left(155), lower, "objectgg", "", 1005, EditGoldenWalls2},
    {left(180), upper, "enslaved", "", 5, EditEnslavements1},
    {left(230), lower, "carrot", "", 5, &LevelEditor::EditCarrot},
    {left(180), lower, "objects", "", 1005, EditEnslavements2},
    {left(205), lower, "web2", "", 1005, EditEnslavements3},
    {left(205), upper, "ice2", "", 19022, EditIceWalls},
    {left(230), upper, "unknown", "MSH", 19022, EditMosh},
    {left(267), {0.5f, -10}, "cake", "", 1902, EditCake, 0.3f, middle},
    {left(267), upper, "cake5", "", 1902, EditCakePieces, 0.3f, middle},
};

// The tags uprightBeltTag, beltTag and holeTag change how addButton draws a button: the first
// makes it smaller, the other two lower the caption.
constexpr Button boardButtons[] = {
    {left(5), upper, "e_grid", "", 3, EditGrid},
    {left(5), lower, "e_thinwall", "", 3, EditThinWalls},
    {left(30), upper, "e_emitter", "", 7, EditEmits},
    {left(30), lower, "e_gravity", "", 7, EditGravity},
    {left(55), upper, "e_teleport", "", 7, EditTeleports},
    {left(55), lower, "e_noteleport", "", 7, EditRemoveTeleports},
    {left(80), upper, "objectl", "", 6, EditJellies},
    {left(80), lower, "objectlE", "", 7, EditJelliesColor},
    {left(105), upper, "conv/box", "<>", beltTag, EditV},
    {left(105), lower, "conv/box", "X", holeTag, EditW},
    {left(130), upper, "conv/box_vertical", "", uprightBeltTag, EditCoveyorsVer},
    {left(130), lower, "conv/box", "", 1000002, EditCoveyorsHor},
    {left(155), upper, "koufetta", "", 19022, EditBear2X3, 0.2f},
    {left(155), lower, "unknown", "??", 19022, Line{}},
    {left(180), upper, "object$", "", 5, EditGrave},
    {left(205), lower, "glassy", "da", 19022, EditDama},
    {left(205), upper, "unknown", "st", 19022, EditStone},
    {left(230), lower, "whirl", "R", 19022, EditWhirlRight, 0.19f},
    {left(230), upper, "whirl", "L", 19022, EditWhirlLeft, 0.19f},
    {left(255), upper, "unknown", "Pth", 19022, EditMoshPath},
    {left(255), lower, "unknown", "Hm", 19022, EditMoshHouse},
    {left(280), upper, "beeobj", "", 19022, EditBee},
    {left(280), lower, "beebase", "", 19022, EditHive},
    {left(305), lower, "beaver_nest", "", 19022, EditJar},
};

constexpr Button extraButtons[] = {
    {left(5), upper, "choco", "Jam", 3, EditJam},
    {left(45), upper, "objectl", "berr", 3, EditJam2},
};

// The cheat buttons share one handler, which tells ON from OFF by the tag, so those two tags must
// stay as they are. The Philemon buttons have the same numbers, 12 and 13, but send their own
// lines and never reach that handler.
constexpr Button settingButtons[] = {
    {right(85), top(10), "green_button", "4Col", 43, EditC4, 0.3f, {1, 1}},
    {right(45), top(10), "green_button", "5Col", 44, EditC5, 0.3f, {1, 1}},
    {right(5), top(10), "green_button", "6Col", 45, EditC6, 0.3f, {1, 1}},
    {right(45), top(25), "green_button", "ON", LevelEditor::cheatOnTag, &LevelEditor::mainCallback, 0.3f, {1, 1}},
    {right(5), top(25), "blue_button", "OFF", LevelEditor::cheatOffTag, &LevelEditor::mainCallback, 0.3f, {1, 1}},
    {right(45), top(40), "green_button", "ON", 12, EditPhilemonOn, 0.3f, {1, 1}},
    {right(5), top(40), "blue_button", "OFF", 13, EditPhilemonOff, 0.3f, {1, 1}},
    {{0.45f}, top(10), "green_button", "Test Move", 46, EditTestMove, 0.4f, {0.5f, 1}},
    {{0.45f}, top(30), "green_button", "Show Seed", 46, showHideSeed, 0.4f, {0.5f, 1}},
    {left(0), top(10), "green_button", "EMT", 43, &LevelEditor::EmtFunc, 0.3f, {0, 1}},
    {left(0), top(35), "green_button", "Score", 43, &LevelEditor::scoreFunc, 0.3f, {0, 1}},
};

// The last three rows share EditSavePass, which chooses its code by the tag. Shares of the width
// spread the buttons evenly on any bar; the few extra points only nudge them.
constexpr Button actionButtons[] = {
    {half, {0.7f}, "blue_big", "CLOSE", 5, &LevelEditor::EditClose, 0.5f, middle},
    {half, {0.3f}, "blue_big", "GENERATE", 5, EditGenerate, 0.5f, middle},
    {{1.f / 6, -5}, half, "e_nintendo", "", 3, &LevelEditor::EditNintendoCode, 0.5f, middle},
    {{1.f / 3}, half, "e_play", "", 8, &LevelEditor::EditPlay, 0.2f, middle},
    {{0.25f}, half, "e_autoplay", "", 4, EditAutoplay, 0.2f, middle},
    {{2.f / 3}, half, "e_savemap", "", 5, EditSaveMap, 0.2f, middle},
    {{0.75f}, half, "e_shuffle", "", 7, EditShuffle, 0.2f, middle},
    {{5.f / 6}, half, "e_win", "", LevelEditor::winTag, &LevelEditor::EditSavePass, 0.3f, middle},
    {{0.9f, 5}, half, "e_lose", "", LevelEditor::loseTag, &LevelEditor::EditSavePass, 0.3f, middle},
    {left(15), half, "e_play", "33", LevelEditor::code33Tag, &LevelEditor::EditSavePass, 0.3f, middle},
};

// Pointers to members let one loop in initEditMenu fill the editor's fields and another in
// dropDown go through them. A new drop-down bar needs a field in LevelEditor and a row here, with
// a tabTag that no other button added to that bar before its tab has.
constexpr struct {
  Weak<Sprite> LevelEditor::*bar;
  Along tab;
  int tabTag;
  std::span<const Button> buttons;
} dropDownBars[] = {
    {&LevelEditor::boardBar, {0.25f}, 13, boardButtons}, {&LevelEditor::extrasBar, {0.375f}, 15, extraButtons},
    {&LevelEditor::piecesBar, half, 11, pieceButtons},   {&LevelEditor::settingsBar, right(40), 12, settingButtons},
    {&LevelEditor::spareBar, {0.625f}, 14, {}},
};

// For example, right(5) and top(10) on a bar of 400 by 60 give the point (395, 50).
Vec2 placeOn(const Node* bar, Along x, Along y) { return bar->size.at(x.share, y.share) + Vec2{x.points, y.points}; }

// Where a bar stands when its upper edge is at this height.
Vec2 barAt(float y) { return {MultiResolutionData::getWinSize().w / 2, y}; }

// A bar hangs from its upper edge, so one bar height above the safe area puts its lower edge just
// at the border. The tab is centred on that lower edge, so its lower half still shows and can be
// pressed.
float raisedTop(const Node* bar) { return MultiResolutionData::getSafeMaxY() + bar->size.h; }

// The raised bars rest above the safe area, where a screen with a notch would show them and let them be pressed.
void coverNotch(Node* layer) {
  // The cover is as high as the strip above the safe area; where there is no such strip its height
  // is 0 and its listener claims no touch within the window.
  const Size window = MultiResolutionData::getWinSize();
  const float safeTop = MultiResolutionData::getSafeMaxY();
  auto* cover = layer->add(make<ColourLayer>(Rgba{0, 0, 0, 255}, Size{window.w, window.h - safeTop}), frontZ + 1);
  cover->position = {0, safeTop};
  cover->listen({.began = [safeTop](Touch touch) { return touch.at.y > safeTop; }, .swallow = true});
}

// The anchor is the middle of the upper edge, and that edge starts at height 0, so the bar begins
// just below the screen. The action bar rises from there; initEditMenu lifts the others at once.
Sprite* addBar(Node* layer) {
  return addSprite(layer, "headerbar_edit.png", barAt(0), {.z = barZ, .anchor = {0.5f, 1}});
}

Label* addCaption(Node* parent, Vec2 at, const std::string& text, float size) {
  return HelperAdd::addText(parent, at, text, {.size = size, .outline = 1, .outlineColour = colour::black, .z = 1});
}

// bind_front fixes the editor and leaves the item open, so the handler gets the button that was
// pressed. A line is captured as a bare pointer, which is enough for string literals because they
// live as long as the program.
Press pressOf(LevelEditor* editor, const Button& button) {
  if (const Handler* handler = std::get_if<Handler>(&button.deed)) return std::bind_front(*handler, editor);
  const Line line = std::get<Line>(button.deed);
  return line ? Press([line] { apij2c(line); }) : Press();
}

// Text and name both start at "1" because EditCarrot takes the number to draw from the name. The
// first press thus draws 1, shows 1 and stores 2.
void addCarrotCounter(Item* button) {
  Label* counter = addCaption(button, button->centre(), "1", 14);
  counter->tag = LevelEditor::COUNTER_TAG;
  counter->name = "1";
}

void addButtons(LevelEditor* editor, Node* bar, std::span<const Button> buttons) {
  for (const Button& button : buttons) {
    Item* item = LevelEditor::addButton(placeOn(bar, button.x, button.y), button.anchor, button.caption, button.image,
                                        button.scale, button.tag, bar, pressOf(editor, button));
    // Variants are equal only if they hold the same alternative with the same value, so a row with
    // a line never matches and needs no test beforehand.
    if (button.deed == decltype(button.deed)(&LevelEditor::EditCarrot)) addCarrotCounter(item);
  }
}

// Ends 85 points from the right edge, to the left of the ON button, whose own right edge is at 45.
// Pass the same y as the pair of buttons has, since all of them hang from their upper edge.
void addSwitchCaption(Node* bar, Along y, const std::string& text) {
  Label* caption = addCaption(bar, placeOn(bar, right(85), y), text, 24);
  caption->anchor = {1, 1};
  caption->scale = 0.45f;  // as high as the buttons beside it
}

// Zero opacity hides the picture but leaves the item in its menu. The corner function gets the
// item's size to place it.
Item* addInvisibleButton(Menu* menu, int tag, Vec2 (*corner)(Size, Vec2)) {
  auto* item = menu->add(CustomMenuItemSprite::create("backbutton.png"), 0, tag);
  item->position = corner(item->size, {});
  item->opacity = 0;
  return item;
}

// While a parallel event is running its own level counts, not the one of the main game.
std::string levelCaption() {
  ParallelManager& events = *ParallelManager::getSingleton();
  if (events.getIsParallel()) return "p level " + std::to_string(events.getParallelCurrentLevel());
  return "level " + std::to_string(SharedGameData::getSingleton()->getCurrentLevel());
}

}  // namespace

// Needs the board's HUD layer to exist. Only the small opening button and the caption are made
// here; the bars are built anew by initEditMenu each time the editor opens.
void LevelEditor::initDevMenu() {
  auto* menu = board.hudLayer->add(make<Menu>(), 0, 2);
  editOpenButton = addInvisibleButton(menu, 11, MultiResolutionData::leftTop);
  editOpenButton->callback = [this](Item*) { initEditMenu(); };
  addInvisibleButton(menu, 12, MultiResolutionData::rightTop);
  addCaption(board.hudLayer, MultiResolutionData::CenterBottom({0, 100}), levelCaption(), 12)->setZ(1000);
}

void LevelEditor::initEditMenu() {
  // Keeps a second press from building a second set of bars over the first. EditClose enables the
  // button again.
  editOpenButton->setEnabled(false);
  // The editor may have been closed with a bar down. The new bars all start raised, so the flag
  // has to start anew too, or the first press on a tab would raise instead of lower.
  editBarDown = false;
  editLayer = board.hudLayer->add(make<Layer>(), frontZ);

  for (const auto& row : dropDownBars) {
    Sprite* bar = addBar(editLayer);
    // Stored before the buttons are added; the switch captions, the number boxes and dropDown
    // reach the bars through these fields.
    this->*row.bar = bar;
    bar->position.y = raisedTop(bar);
    // The tab comes first, so it is the one that is found by its tag: other buttons may have the same.
    addButton(placeOn(bar, row.tab, {0}), middle, "", "undo_down", 0.8f, row.tabTag, bar,
              [this, bar] { dropDown(bar); });
    addButtons(this, bar, row.buttons);
  }
  coverNotch(editLayer);
  addSwitchCaption(settingsBar, top(25), "Cheat:");
  addSwitchCaption(settingsBar, top(40), "Philemon:");
  // The boxes stand beside the EMT and Score buttons, whose handlers read them when pressed. Three
  // digits are enough for the 100 that EmtFunc allows at most.
  emtBox = addNumberBox(settingsBar, placeOn(settingsBar, left(50), top(10)), {30, 20}, 3, "min");
  scoreBox = addNumberBox(settingsBar, placeOn(settingsBar, left(50), top(35)), {50, 20}, 6, "min");

  actionBar = addBar(editLayer);
  // The target is the upper edge, so the bar's height is added to the bottom of the screen: a bar
  // 60 points high ends with its top 60 above it, all of it in view.
  actionBar->run(moveTo(barAt(MultiResolutionData::CenterBottom({}).y + actionBar->size.h), 0.25f));
  // Touches that land on the bar between its buttons stop here instead of going on to the board
  // beneath.
  actionBar->listen({.began = [this](Touch touch) { return actionBar->hit(touch.at); }, .swallow = true});
  addButtons(this, actionBar, actionButtons);
}

// One flag serves all five bars because at most one is down: lowering a bar disables the tabs of
// the others, so the next press can only come from the same bar. That press raises it and enables
// every tab again.
void LevelEditor::dropDown(Sprite* bar) {
  editBarDown = !editBarDown;
  for (const auto& row : dropDownBars) {
    Sprite* other = this->*row.bar;
    other->child<Menu>(row.tabTag)->enabled = !editBarDown || other == bar;
  }
  // Ends a move still under way, so that a quick second press does not leave two moves pulling the
  // bar in opposite directions.
  bar->stop();
  bar->run(moveTo(barAt(editBarDown ? MultiResolutionData::getSafeMaxY() : raisedTop(bar)), 0.1f));
  bar->setZ(editBarDown ? frontZ : barZ);
}

// The press is moved into the new item, and the tag is given to the item as well as to addInMenu.
// A scale or tag of one of the belt buttons also changes the size or the caption's place here.
Item* LevelEditor::addButton(Vec2 at, Vec2 anchor, const std::string& caption, const std::string& image, float scale,
                             int tag, Node* parent, Press press) {
  auto* item = CustomMenuItemSprite::create(image + ".png", std::move(press));
  item->setScaleValue(0.8f);
  item->tag = tag;
  item->anchor = anchor;
  item->position = at;
  // With the usual scale of 0.6 the upright belt gets 0.5.
  item->scale = tag == uprightBeltTag ? float(scale - 0.1) : scale;
  if (image == "object!g" || image == "objectgg") item->colour = {207, 181, 59};
  Label* label = addCaption(item, item->size.at(0.5f, tag == holeTag || tag == beltTag ? 0.4f : 0.55f), caption, 24);
  // The label shrinks with its button, so small buttons get a larger one: at 0.2 it is 0.38 / 0.2
  // = 1.9, which comes out as 0.38. From 0.38 upwards the factor stays 1.
  label->scale = std::max(1.f, 0.38f / scale);  // legible on the smallest buttons too
  addInMenu(parent, item, 12, tag);
  return item;
}
