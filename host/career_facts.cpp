/*
 * Compares the texts on the screen with strings worked out from the game's state. The table of
 * facts says, for the map, the board or the popup on top, where a text stands, which function
 * gives the truth and how the text is read. difference() takes one view, runs through the rows of
 * that screen and words the first mismatch; requireTrueScreen() repeats this until nothing differs
 * or its time is up. Numbers beside pictures are joined to the nearest one, and prizesOnScreen()
 * uses the same reading to tell the ledger what a claim has to bring.
 */
#include "host/career_facts.h"

#include <algorithm>
#include <limits>
#include <set>
#include <span>

#include "board/hud/boosters.h"
#include "board/hud/hud.h"
#include "core/words.h"
#include "economy/chest_prizes.h"
#include "economy/event_floors.h"
#include "economy/lives.h"
#include "economy/parallel_events.h"
#include "economy/timed_items.h"
#include "engine/glogic.h"
#include "host/board_steps.h"
#include "host/sight.h"
#include "map/map_layer.h"
#include "platform/achievements.h"
#include "platform/tickets.h"
#include "popups/above.h"
#include "popups/popup_manager.h"
#include "state/configurations.h"
#include "state/level_numbers.h"
#include "state/shared_game_data.h"

using namespace stage;
using std::to_string;

namespace {

SharedGameData& game() { return *SharedGameData::getSingleton(); }
BoosterManager& inventory() { return *BoosterManager::getSingleton(); }
LivesCounter& lives() { return *LivesCounter::getSingleton(); }
ShopManager& shop() { return *ShopManager::getSingleton(); }
PopUpManager& popups() { return *PopUpManager::getSingleton(); }

// Goals and prizes reach this in multisets, so both sides are sorted alike and their places on the
// screen do not matter; other texts keep the order of reading.
std::string joined(const auto& words) {
  std::string all;
  for (const std::string& word : words) all += (all.empty() ? "" : " ") + word;
  return all;
}

// ---- what the screen says -------------------------------------------------------------------------------------------

struct Seen : sight::Thing {
  Vec2 at;
};
using View = std::vector<Seen>;                       // the topmost first
using Pictures = std::map<std::string, std::string>;  // to what they show

// Without what lies in the shade under a popup.
View look() {
  const Node* stage = popups().parent();
  View view;
  for (const sight::Thing& thing : sight::things()) {
    // Climbs to the ancestor that hangs directly on the popups' parent, as its z tells whether the
    // thing lies below the shade.
    const Node* layer = thing.node;
    while (layer->parent() && layer->parent() != stage) layer = layer->parent();
    if (popups().popupStack.empty() || layer->z() >= POPUP_DIM_Z)
      view.push_back({thing, thing.node->toWorld(thing.node->centre())});
  }
  return view;
}

// On pictures of these names, or else those that begin with this word; line by line.
View textsAt(const View& view, std::string_view place) {
  View texts;
  for (size_t i = 0; i < view.size(); ++i) {
    const Seen& text = view[i];
    // The place is a list of picture names in one string, so a picture belongs to it when its name
    // occurs there and its node lies under the text's centre.
    auto carriesIt = [&](const Seen& below) {
      return !below.isText && place.find(below.words) != place.npos && below.node->hit(text.at);
    };
    // The view runs from top to bottom, so from index i on come only the text itself and what lies
    // beneath it.
    const bool there = place.ends_with(".png") ? std::ranges::any_of(std::span(view).subspan(i), carriesIt)
                                               : text.words.starts_with(place);
    if (text.isText && there) texts.push_back(text);
  }
  // Higher lines come first and each runs from left to right: (100, 500) gives -900, (300, 500)
  // gives -700 and (100, 300) gives -500. This holds while a line is less wide than twice the
  // distance to the next.
  std::ranges::sort(texts, {}, [](const Seen& text) { return text.at.x - 2 * text.at.y; });
  return texts;
}

std::string readTexts(const View& view, const char* place) {
  std::vector<std::string> words;
  for (const Seen& text : textsAt(view, place)) words.push_back(text.words);
  return joined(words);
}

// A number belongs to the nearest of the pictures.
std::string meantBy(const Seen& number, const View& view, const Pictures& pictures) {
  float least = std::numeric_limits<float>::max();
  std::string meant = "nothing";
  for (const Seen& one : view) {
    const auto picture = one.isText ? pictures.end() : pictures.find(one.words);
    const float distance = (one.at - number.at).length();
    // Of two pictures at the same distance the upper one stays, as it comes first in the view.
    // Without a known picture the answer is "nothing", which then shows up in the comparison.
    if (picture == pictures.end() || distance >= least) continue;
    least = distance;
    meant = picture->second;
  }
  return meant;
}

void addPictures(const Node* node, const std::string& meaning, std::multimap<std::string, std::string>& into) {
  const auto* sprite = dynamic_cast<const Sprite*>(node);
  if (sprite && sprite->picture().name() != "empty.png") into.emplace(sprite->picture().name(), meaning);
  for (const Node* child : node->children()) addPictures(child, meaning, into);
}

// Those of the loaded level, by their codes. What two goals have in common tells nothing.
Pictures goalPictures() {
  std::multimap<std::string, std::string> all;
  for (const LevelGoal& goal : game().levelMeta->goals) {
    auto* icon = make<Sprite>("empty.png");
    HelperAdd::addIconSprites(icon, goal.code, game().goalPicture(goal.code));
    addPictures(icon, goal.code, all);
  }
  // Counts in a copy, since erasing changes the counts: a picture of two goals has 2 there and
  // both entries go, whereas in the shrinking map the second would count 1 and stay.
  std::erase_if(all, [&, copy = all](const auto& entry) { return copy.count(entry.first) > 1; });
  return {all.begin(), all.end()};
}

std::string readGoals(const View& view, const char* place) {
  const Pictures pictures = goalPictures();
  std::multiset<std::string> goals;
  // A 12 nearest to the picture of goal "k" becomes "k:12", the form that goalsOfLevel() and
  // goalsLeft() give too.
  for (const Seen& count : textsAt(view, place)) goals.insert(meantBy(count, view, pictures) + ":" + count.words);
  return joined(goals);
}

const Pictures& itemPictures() {
  // Built once, at the first call. The names are the ones the ledger uses for its entries, so
  // prizes read from the screen can be checked there.
  static const Pictures pictures = [] {
    std::vector<int> items{ITEM_GEMS, ITEM_STRIPE, ITEM_BOMB, ITEM_COLORBOMB, ITEM_UNLIMITED_LIVES};
    for (const BarBooster& booster : barBoosters()) items.push_back(booster.item);
    Pictures all;
    for (const int item : items)
      all[inventory().SpriteIconOfBooster(item)->picture().name()] = inventory().NameOfBoosterEngish(item);
    return all;
  }();
  return pictures;
}

// An amount is "x3" or "30 mins".
std::string readPrizes(const View& view, const char*) {
  std::multiset<std::string> prizes;
  for (const Seen& one : view) {
    // The flag serves as an index: in "x3" the digit is looked for at 1, in "30 mins" at 0. "Level
    // 5" has a space too, but no digit at 0.
    const bool count = one.words.starts_with('x'), time = one.words.find(' ') != std::string::npos;
    if (one.isText && (count || time) && std::isdigit(one.words[count]))
      prizes.insert(meantBy(one, view, itemPictures()) + ":" + one.words);
  }
  return joined(prizes);
}

// ---- what is so -----------------------------------------------------------------------------------------------------

bool inEventWorld() { return MapLayer::onScreen()->inEventWorld(); }

std::string gems() { return to_string(inventory().gems); }

int missingLives() {
  lives().updateStatus();
  return std::max(lives().getFullLives() - lives().getRemainingLives(), 0);
}

std::string livesAndTime() {
  if (shop().isLivesUnlimited()) return shop().convertSecondsToDate(shop().getUnlimitedLivesSecondsLeft());
  const bool full = missingLives() == 0;
  return to_string(lives().getRemainingLives()) + " " +
         (full ? "FULL" : shop().convertSecondsToDate(lives().getRemainingSeconds()));
}

std::string refill() { return missingLives() ? "+" + to_string(missingLives()) : ""; }
std::string lostLife() { return game().isOnBalloonLevel() || shop().isLivesUnlimited() ? "" : "-1"; }

std::string achievements() {
  GamecenterManager& all = *GamecenterManager::getSingleton();
  // An empty string is an expectation too: there must be no text at that place, as here in the
  // event world.
  if (inEventWorld()) return "";
  return to_string(all.getClaimedAchievementsCount()) + "/" + to_string(all.getTotalAchievementsCounts());
}

std::string messages() {
  auto all = SharedGameData::readMessagerequestscell();
  const size_t count = all.size();
  SocialData::clear(all);
  return inEventWorld() ? "" : to_string(count);
}

std::string level() { return "Level " + to_string(numberInWorld(game().getCurrentLevel())); }
std::string levelOfResult() { return game().isOnBalloonLevel() ? "" : level(); }

std::string moves() { return to_string(gl().movemax - gl().movecur); }
std::string score() { return to_string(gl().score); }

std::string collectedForEvent() {
  // With 4 in goldgot and an order row of a counting kind at 6 the sum is 10; rows of other kinds
  // add nothing.
  int collected = countsForEvent("k") ? gl().goldgot : 0;
  for (int row = 0; row < orderrows; ++row)
    if (countsForEvent(glogic::orderkinds[row])) collected += gl().orders[row].ocount;
  return to_string(collected);
}

std::string giftsInChest() { return chestColour() ? collectedForEvent() : ""; }

std::string result() {
  if (game().isOnBalloonLevel()) return "";
  return inCollectingEvent() ? collectedForEvent() : "Score " + score();
}

std::string goalsOfLevel() {
  std::multiset<std::string> goals;
  for (const LevelGoal& goal : game().levelMeta->goals)
    if (goal.count >= 0) goals.insert(goal.code + ":" + to_string(goal.count));
  return joined(goals);
}

// On the board a met goal shows no number, hence the least of 1; before a loss it is shown with 0.
// A template, because the table holds plain function pointers without arguments.
template <int least>
std::string goalsLeft() {
  std::multiset<std::string> goals;
  for (const auto& [code, left] : missingGoals())
    if (left >= least) goals.insert(code + ":" + to_string(left));
  return joined(goals);
}

std::string stockOf(int item) {
  const std::string count = inventory().NumOfBooster(item);
  return count == "0" ? "+" : count;
}

// The unlocked ones show their stock, the locked ones the level that opens them. The order of the
// bar matters, since the texts are compared in reading order.
template <bool unlocked>
std::string boosters() {
  std::vector<std::string> numbers;
  for (const BarBooster& booster : barBoosters())
    if (inventory().isPowerUpUnLocked(booster.item) == unlocked)
      numbers.push_back(unlocked ? stockOf(booster.item) : to_string(inventory().levelToUnlockBooster(booster.item)));
  return joined(numbers);
}

// A level with a lesson takes none.
std::string boostersToTake() {
  std::vector<std::string> numbers;
  for (const int item : {ITEM_STRIPE, ITEM_BOMB, ITEM_COLORBOMB}) {
    const bool unlocked = inventory().isPowerUpUnLocked(item);
    if (!unlocked) numbers.push_back(to_string(inventory().levelToUnlockBooster(item)));
    if (unlocked && !above::isTutorialLevel()) numbers.push_back(stockOf(item));
  }
  return joined(numbers);
}

std::string boostersToRetry() { return game().isOnBalloonLevel() ? "" : boostersToTake(); }

std::string priceOf(int item) { return to_string(inventory().priceOfBooster(item)); }

// Of moves alone, and of moves with a hammer. Who pays less than the first time sees the full price too.
std::string pricesOfMoves() {
  // With a price of 9 and a full price of 12 this gives "9 12", and "9 12 9 12" once ITEM_MINEBUG
  // is learnt; at the full price it is "12" or "12 12".
  std::string price = priceOf(ITEM_CONTINUE_MOVES);
  const int fullPrice = Configurations::getSingleton()->intValue(CONF_CONTINUE_PRICE);
  if (inventory().priceOfBooster(ITEM_CONTINUE_MOVES) < fullPrice) price += " " + to_string(fullPrice);
  return inventory().isLearnt(ITEM_MINEBUG) ? price + " " + price : price;
}

std::string pricesOfLives() {
  // Each offer has its own condition: with full lives the first is missing, while lives are
  // unlimited the second.
  std::vector<std::string> prices;
  if (missingLives()) prices.push_back(priceOf(ITEM_LIVES));
  if (!shop().isLivesUnlimited()) prices.push_back(priceOf(ITEM_UNLIMITED_LIVES));
  return joined(prices);
}

std::string priceOfBooster() { return priceOf(inventory().currentItemType); }
std::string priceOfPortal() { return to_string(TicketManager::getSingleton()->portalPrice()); }
std::string priceOfSpin() { return sight::shows("Spin it!") ? priceOf(ITEM_DAILY_SPIN) : ""; }

std::string priceOfGifts() {
  const auto gifts = event_floors::gifts(event_floors::inPlay());
  // The price is the number of gifts still missing: with 35 collected of a goal of 50 it is 15.
  return to_string(gifts.goal - gifts.have);
}

// The popup has made the main level at which the chest stands the current one.
std::string prizesOfChest() {
  std::multiset<std::string> prizes;
  for (const int holder : SharedGameData::sideLevels()) {
    if (!game().getIsLevelHiden(holder) || game().findParentdependLevel(holder) != game().getCurrentLevel()) continue;
    for (const auto& [word, count] : game().getLevelRewards(holder)) {
      const ItemType item = chestPrizeNamed(word).value();
      // This one is counted in minutes: 30 becomes 1800 seconds and is shown as a time, while the
      // others read like "x3".
      const bool timed = item == ITEM_UNLIMITED_LIVES;
      prizes.insert(inventory().NameOfBoosterEngish(item) + ":" +
                    (timed ? shop().convertSecondsToDate(toInt(count) * 60LL) : "x" + count));
    }
  }
  return joined(prizes);
}

// ---- the comparison -------------------------------------------------------------------------------------------------

constexpr int onMap = -1, onBoard = -2;
// Has to end in ".png", or textsAt() would look for texts that begin with it. The space after the
// fourth name keeps the joined names apart.
constexpr char eventChests[] =
    "firework/blueChest.png firework/orangeChest.png firework/greenChest.png firework/pinkChest.png "
    "moon/objectsBox.png";

struct Fact {
  // Negative for the map and the board, so they cannot clash with a popup, whose id is 0 or more.
  int screen;         // or the popup on top
  const char* place;  // for textsAt()
  std::string (*truth)();
  std::string (*read)(const View&, const char* place) = readTexts;
};
constexpr Fact facts[] = {
    {onMap, "gem_status_btn.png", gems},
    {onMap, "lives_status_btn.png", livesAndTime},
    {onMap, "ach_status_btn.png", achievements},
    {onMap, "inbox_status_btn.png", messages},
    {onBoard, "movesBoard.png", moves},
    {onBoard, "scoreBoard.png", score},
    {onBoard, "objectivesBoard.png", goalsLeft<1>, readGoals},
    {onBoard, eventChests, giftsInChest},
    {onBoard, "activeBooster.png inactivePlate.png", boosters<true>},
    {onBoard, "lockedBooster.png", boosters<false>},
    {LEVEL_START, "Level ", level},
    {LEVEL_START, "text_box_objectives.png", goalsOfLevel, readGoals},
    {LEVEL_START, "booster_select.png booster_lock.png", boostersToTake},
    {BUY_BOOSTER, "gem_status_btn.png", gems},
    {BUY_BOOSTER, "gemIc.png", priceOfBooster},
    {WIN, "Level ", levelOfResult},
    {WIN, "obj_play_repeat.png", result},
    {LOSE, "Level ", levelOfResult},
    {LOSE, "bigHeart.png", lostLife},
    {LOSE, "booster_select.png booster_lock.png", boostersToRetry},
    {ABOUT_TO_LOSE, "gem_status_btn.png", gems},
    {ABOUT_TO_LOSE, "text_box_objectives.png", goalsLeft<0>, readGoals},
    {ABOUT_TO_LOSE, "gemIc.png", pricesOfMoves},
    {EXIT, "brokeheart.png", lostLife},
    {GET_LIVES, "bigHeart.png", refill},
    {GET_LIVES, "gemIc.png", pricesOfLives},
    {UNLOCK_PORTAL, "gemIc.png", priceOfPortal},
    {BALLOON_POP_REWARDS, "", prizesOfChest, readPrizes},
    {PARALLEL_GET_MORE, "gem_status_btn.png", gems},
    {PARALLEL_GET_MORE, "gemIc.png", priceOfGifts},
    {DAILY_SPIN, "gemIc.png", priceOfSpin},
};

std::string difference() {
  // The popup wins over the map and the map over the board, which is also the answer when neither
  // is found.
  const int popup = popups().topId(), screen = popup >= 0 ? popup : MapLayer::onScreen() ? onMap : onBoard;
  const View view = look();
  for (const Fact& fact : facts) {
    if (fact.screen != screen) continue;
    const std::string shown = fact.read(view, fact.place), truth = fact.truth();
    if (shown != truth) return "the screen shows \"" + shown + "\" instead of \"" + truth + "\" at " + fact.place;
  }
  return "";
}

}  // namespace

void requireTrueScreen(Session& session) {
  constexpr float patience = 4;
  std::string found;
  // The last mismatch is kept in found, so the error names what was still wrong when the time ran
  // out.
  if (!session.passUntil([&] { return (found = difference()).empty(); }, patience)) throw StepError(found);
}

Ledger::Entries prizesOnScreen() {
  const View view = look();
  Ledger::Entries prizes;
  // "x3" counts as 3, amounts of the same item add up, and one that comes out as 0 is passed over.
  // Times such as "30 mins" are not taken in.
  for (const Seen& amount : textsAt(view, "x"))
    if (const int count = toInt(amount.words.substr(1))) prizes[meantBy(amount, view, itemPictures())] += count;
  if (!prizes.empty()) return prizes;

  // Without such amounts the prize is an achievement's gems. Several numbers may be in view, so
  // the one nearest to the topmost "Claim!" is taken; without a button or a number the result is
  // empty.
  const auto button = std::ranges::find(view, "Claim!", &Seen::words);
  const View gems = textsAt(view, "gemIc.png");
  if (button == view.end() || gems.empty()) return prizes;
  const Seen& nearest =
      *std::ranges::min_element(gems, {}, [&](const Seen& gem) { return (gem.at - button->at).length(); });
  return {{inventory().NameOfBoosterEngish(ITEM_GEMS), toInt(nearest.words)}};
}
