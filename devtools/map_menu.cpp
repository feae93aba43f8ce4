// The developer's menu: a list over the map whose items hand out lives, gems and progress.
#include "devtools/map_menu.h"

#include <cstdlib>
#include <functional>
#include <optional>

#include "app/transition.h"
#include "board/tutorials/tutorial_manager.h"
#include "core/words.h"
#include "devtools/controls.h"
#include "devtools/popup_testing.h"
#include "economy/inventory.h"
#include "economy/lives.h"
#include "economy/parallel_events.h"
#include "economy/timed_items.h"
#include "map/map_layer.h"
#include "platform/achievements.h"
#include "platform/sync_interface.h"
#include "stage/log.h"
#include "stage/store.h"
#include "state/database.h"
#include "state/keys.h"
#include "state/level_numbers.h"
#include "state/shared_game_data.h"

using namespace stage;

namespace {

// toggleMenu and autoScroll find the open list in hudLayer by this name, so initDeveloperMenu must
// add the list under it.
constexpr const char* menuName = "backBack";

SharedGameData& game() { return *SharedGameData::getSingleton(); }

// Writes the count directly instead of going through changeGems or addFreeGems, so no analytics
// event is sent and neither the free gems nor the total of bought gems moves.
void setGems(int gems) {
  BoosterManager::getSingleton()->gems = gems;
  BoosterManager::getSingleton()->saveToLocalDatabase();
}

// The achievement items call this after they have raised their counter.
void countAchievements() { GamecenterManager::getSingleton()->updateLevelAchievment(game().getProgressLevel()); }

// Walks the buttons from last to first. The heading stands where a comma would precede the first
// pair, so no comma is left over at either end: children at (10.7, 20) and (30, 40) print as "30,
// 40,10, 20". The casts drop the fractions.
void printLevelPositions(const MapLayer& map) {
  stage::log("COPY FOLLOWING LEVEL POSITIONS");
  const auto& buttons = map.levelsLayer->children();
  for (auto button = buttons.rbegin(); button != buttons.rend(); ++button) {
    print("%s", button == buttons.rbegin() ? "\nLEVEL POSITIONS - COPY TO WORLD_DATA\n" : ",");
    print("%d, %d", int((*button)->position.x), int((*button)->position.y));
  }
  print("\n\nEND  LEVEL POSITIONS\n");
}

// One item serves for both steps: the first press starts the editing, the next one ends it and
// prints the result. The positions go only to the output, from where they have to be copied by
// hand.
void editLevelPositions(MapLayer& map, TextItem& item) {
  map.levelEditMode = !map.levelEditMode;
  stage::log(map.levelEditMode ? "EDIT MODE ENABLED" : "EDIT MODE DISABLED");
  // The map must hold still while its buttons are being edited, so scrolling is off exactly as
  // long as the mode is on.
  map.scrollView->setTouchEnabled(!map.levelEditMode);
  if (map.levelEditMode) {
    item.setText("Save level positions");
  } else {
    printLevelPositions(map);
  }
}

void unlockAllLevels(MapLayer& map, TextItem&) {
  // Loops over a copy of the child list, so that unlockLevel may add or remove children without
  // upsetting the iteration. Children that are not level buttons are skipped.
  for (Node* child : std::vector(map.levelsLayer->children()))
    if (auto* button = dynamic_cast<MapLevel*>(child)) button->unlockLevel();
}

// Empties a box that holds no number, or one of more than three signs.
std::optional<int> numberIn(TextField* box) {
  std::string_view text = box->text();
  // The length is checked before the number is parsed, and a minus sign counts towards it: "250"
  // fits, "1000" is turned away. The callers get an empty optional for anything refused and then
  // leave the game as it is.
  if (text.size() <= 3 && takeDouble(text)) return toInt(box->text());
  box->setText("");
  return {};
}

// Works on whichever world is being played. In a parallel event only the event's own failures,
// progress and current level change, and the main progress stays untouched.
void setProgress(int level) {
  ParallelManager& events = *ParallelManager::getSingleton();
  if (events.getIsParallel()) {
    game().an_totalFailsLevelParallel = 0;
    events.setParallelProgressLevel(level);
    return events.setParallelCurrentLevel(level);
  }
  game().totalFailsLevel = 0;
  game().resetAllProgress(level);
  SyncInterface& social = *SyncInterface::getSingleton();
  // The main progress is passed on only while a session is active; an event's progress never gets
  // this far.
  if (social.isFacebookSessionActive()) social.developModeSetParseObject(level, 1);
}

// Refused input ends here without a rebuild, so the menu stays open with its emptied box.
void resetProgress(MapLayer& map, TextItem&) {
  const std::optional<int> number = numberIn(map.resetLevelBox);
  if (!number) return;
  // A minus sign is ignored: "-5" sets level 5. With 0, or a level above mainLevels, no progress
  // is written, though the map is still rebuilt below.
  if (const int level = std::abs(*number); level >= 1 && level <= SharedGameData::mainLevels) setProgress(level);
  rebuildMap();
}

void resetShop(MapLayer&, TextItem&) {
  ShopManager::getSingleton()->resetAllShopItems();
  TutorialManager::getSingleton()->resetTutorialMapFlag();
}

// The menu is removed before the delay starts, so that it no longer covers the map when the
// scrolling begins.
void autoScroll(MapLayer& map, TextItem&) {
  map.hudLayer->remove(menuName);
  map.run(after(1, [&map] { map.scrollMapForVideo(); }));
}

// RESET follows this flag too: after a switch it sets the progress of the other world.
void switchWorld(MapLayer&, TextItem&) {
  ParallelManager& events = *ParallelManager::getSingleton();
  events.setIsParallel(!events.getIsParallel());
  rebuildMap();
}

// Of one chest or of all.
void clearChestLevels(std::optional<int> chest) {
  DatabaseHelper& database = *DatabaseHelper::getSingleton();
  // An empty optional matches every listed level, while 2 matches only those for which chestOf
  // gives 2. Levels come as text and are converted for both the comparison and the update.
  for (const auto& [level, score] : database.getAllBalloonsScores())
    if (!chest || chestOf(toInt(level)) == *chest) database.UpdateBalloonUserDataScores(toInt(level), 0, -1, -1);
}

void resetAllChests(MapLayer&, TextItem&) {
  // The empty braces are the optional without a chest, which means all of them.
  clearChestLevels({});
  // The flags are written and flushed before the rebuild, so that the new map already starts from
  // them.
  for (const char* flag : {key::isBalloonFirstTime2, key::isBalloonFirstTime1, key::chestForFirstTime})
    store::set(flag, true);
  store::flush();
  rebuildMap();
}

// A number that belongs to no chest clears nothing, but the map is rebuilt all the same.
void resetChest(MapLayer& map, TextItem&) {
  const std::optional<int> chest = numberIn(map.resetChestBox);
  if (!chest) return;
  clearChestLevels(chest);
  rebuildMap();
}

// The result of remove tells whether a menu was open: if there was one it is now closed, and if
// not, one is built. Both the DEV button and CLOSE rely on this.
void toggleMenu(MapLayer& map) {
  if (map.hudLayer && !map.hudLayer->remove(menuName)) map.initDeveloperMenu();
}

// An item's tag is its place in this list, from 1.
constexpr struct {
  const char* text;
  // Gets the item as well as the map, because editLevelPositions changes the text of the item that
  // was pressed.
  void (*deed)(MapLayer&, TextItem&);
  // Names the field of MapLayer that initDeveloperMenu fills with the new box and that the deed
  // reads later. Null for a row without input.
  Weak<TextField> MapLayer::*box = nullptr;  // stands to the right of it
} items[] = {
    {"-1 Life", [](auto&...) { LivesCounter::getSingleton()->deductLive(); }},
    {"Replenish All lives", [](auto&...) { LivesCounter::getSingleton()->replenishAllLives(); }},
    {"Add life", [](auto&...) { LivesCounter::getSingleton()->addLive(); }},
    {"Edit/Save Level Positions", editLevelPositions},
    {"Unlock all levels", unlockAllLevels},
    {"Gems +=100", [](auto&...) { setGems(BoosterManager::getSingleton()->gems + 100); }},
    {"Gems = 0", [](auto&...) { setGems(0); }},
    {"RESET", resetProgress, &MapLayer::resetLevelBox},
    {"Add Life In MailBox", [](auto&...) { SharedGameData::mailLivesFromMascot(1); }},
    {"ACHIEVEMENTS", [](auto&...) { present(PopupTesting::scene()); }},
    {"LEADERBOARDS", [](auto&...) { GamecenterManager::getSingleton()->showLeaderboards(); }},
    {"RESET ACHIEVMENTS", [](auto&...) { GamecenterManager::getSingleton()->resetAchievments(); }},
    {"Achievement gift collect + = 100",
     [](auto&...) {
       game().setMatchCounter(game().getMatchCounter() + 100);
       countAchievements();
     }},
    {"Achievement match-5 expert + = 10",
     [](auto&...) {
       game().setMatch5Counter(game().getMatch5Counter() + 10);
       countAchievements();
     }},
    {"Achievement block buster + = 50",
     [](auto&...) {
       game().setBlockCounter(game().getBlockCounter() + 50);
       countAchievements();
     }},
    {"Reset Shop - tutorial harvest map", resetShop},
    {"Test Heyzap", [](auto&...) {}},
    {"AutoScroll", autoScroll},
    {"Switch World", switchWorld},
    {"Reset all Chests", resetAllChests},
    {"Reset Chest", resetChest, &MapLayer::resetChestBox},
    {"CLOSE", [](MapLayer& map, TextItem&) { toggleMenu(map); }},
};

}  // namespace

// The callback holds the map by reference, so the button must not outlive it; it hangs in the
// map's own hudLayer.
void addDeveloperButton(MapLayer& map) {
  auto* button = HelperAdd::addButton(map.hudLayer, {}, "DEV", {.frame = "blue_button.png", .scale = 0.4f},
                                      [&map] { toggleMenu(map); });
  // The position depends on the size of the finished button, so it can only be set after the
  // button is made.
  button->position = MultiResolutionData::CenterBottom(button->box().size);
  button->parent()->setZ(0);
}

// Builds list, shade and menu inside one another, so that removing the list from hudLayer takes
// all of them away, the number boxes included. Without a hudLayer nothing is built.
void MapLayer::initDeveloperMenu() {
  if (!hudLayer) return;
  // The page is twice as high as the window, which leaves room to scroll to the items that do not
  // fit.
  const Size window = MultiResolutionData::getWinSize(), page{window.w, 2 * window.h};
  auto* list = hudLayer->add(make<ScrollView>(window, page), 10000, menuName);
  // Starts at the top of the page, as y grows upwards: a window 480 high has a page of 960 and an
  // offset of -480.
  list->setOffset({0, window.h - page.h});
  list->block();
  auto* shade = list->add(make<ColourLayer>(Rgba{0, 0, 0, 200}, page), 0, menuName);
  shade->passOpacity = true;
  auto* menu = shade->add(make<Menu>());

  // Leaves out the strip above the safe area and 30 more. With a window of 480 and a safe limit of
  // 450, the top is 960 - 30 - 30 = 900.
  const float top = page.h - (window.h - MultiResolutionData::getSafeMaxY()) - 30;
  int itemTag = 0;
  for (const auto& row : items) {
    auto* item = make<TextItem>(row.text, 13, std::bind_front(&MapLayer::callbackDeveloperMenu, this));
    // The tag is raised before it is used, so the first row gets 1; callbackDeveloperMenu
    // subtracts that 1 again.
    menu->add(item, 0, ++itemTag);
    item->anchor = {0.5f, 1};
    // Each item hangs from its upper edge, one item height below the last: with a top of 900 and a
    // height of 20, the first is at 880 and the third at 840. This needs rows of equal height.
    item->position = {page.w / 2, top - float(itemTag) * item->size.h};
    // Places the box 5 to the right of the item's right edge. An item 60 wide at x 160 puts it at
    // 160 + 30 + 5 = 195.
    if (row.box) this->*row.box = addNumberBox(shade, item->position + Vec2{item->size.w / 2 + 5, 0}, {50, 20}, 8);
  }
}

void MapLayer::callbackDeveloperMenu(Item* item) {
  // Printed before the deed runs, so "Add Life In MailBox" shows the count from before the gift.
  print("LIVES %d\n", SharedGameData::getLivesOfMailbox());
  // The tag must be that of a row in the table. The cast holds because initDeveloperMenu makes
  // each item a TextItem.
  items[item->tag - 1].deed(*this, static_cast<TextItem&>(*item));
}
