// The course of a career: one step after the other, each of them audited.
#include "host/career.h"

#include <climits>

#include "core/words.h"
#include "economy/inventory.h"
#include "economy/lives.h"
#include "host/career_facts.h"
#include "host/script.h"
#include "host/sight.h"
#include "map/map_layer.h"
#include "popups/popup_manager.h"
#include "stage/stage.h"
#include "state/clock.h"
#include "state/keys.h"
#include "state/shared_game_data.h"

using namespace stage;

namespace {

// check() counts first and compares afterwards, so the step that brings the idle count to 201
// throws.
constexpr int mostIdleSteps = 200, mostVainAttempts = 2000;
constexpr int stepsBetweenRestarts = 400;  // on average

int progress() { return SharedGameData::getSingleton()->getProgressLevel(); }

// A popup lies over the map or the board, so it is answered first. With none of the three there,
// half a second passes before the next look.
void act(Career& career) {
  if (const int popup = PopUpManager::getSingleton()->topId(); popup >= 0) return career.answerPopup(popup);
  if (MapLayer* map = MapLayer::onScreen()) return career.actOnMap(*map);
  if (sight::screen() == "board") return career.actOnBoard();
  career.session.pass(0.5f);
}

// The audit itself raises the counts of chests and events, so they are compared before and after
// it, and vainAttempts is cleared before its limit is tested.
void check(Career& career) {
  auto finishedThings = [&] { return career.ledger.chests + career.ledger.events; };
  const int before = finishedThings();
  career.ledger.audit();
  if (finishedThings() > before) career.vainAttempts = 0;

  if (std::string missing = career.session.takeMissing(); !missing.empty()) throw StepError(missing);
  if (++career.idleSteps > mostIdleSteps) throw StepError("the player does not get to make a move any more");
  if (career.vainAttempts > mostVainAttempts) throw StepError("the player does not get any further");
  if (career.session.javaSide) career.session.javaSide->takeCalls();
}

}  // namespace

// The first audit finds an empty ledger and only records where the career starts.
void Career::play() {
  session.arrive();
  ledger.audit();
  while (!finished) {
    // Read before act(), which may win the level: a rise within this step clears vainAttempts.
    const int level = progress();
    act(*this);
    if (progress() > level) vainAttempts = 0;
    check(*this);
    if (oneIn(stepsBetweenRestarts)) restart();
  }
  restart();
}

std::string Career::figures() const {
  auto all = counts;
  all.insert({{"chests", ledger.chests},
              {"events", ledger.events},
              {"daily gifts", ledger.gifts},
              {"achievements", ledger.achievements}});
  // The level under way is not yet won, hence the minus one. Days count from 1: 90000 seconds
  // after the first moment, 90000 / 86400 = 1, plus 1, is day 2.
  std::string line = "level " + std::to_string(progress() - 1) + " on day " +
                     std::to_string((game_clock::now() - Session::firstMoment) / 86400 + 1);
  for (const auto& [what, count] : all) line += ", " + std::to_string(count) + " " + what;
  return line;
}

bool Career::press(std::string_view words) {
  const auto button = sight::button(words);
  if (button) session.tap(button->at);
  return button.has_value();
}

bool Career::claim() {
  if (!sight::shows("Claim!")) return false;
  // The prizes are read before the tap, while they still stand on the screen; the next audit holds
  // them against the change in stock.
  ledger.expect(prizesOnScreen());
  return press("Claim!");
}

bool Career::pay(std::string_view button, int itemType, int gemsToKeep) {
  BoosterManager& inventory = *BoosterManager::getSingleton();
  const int price = inventory.priceOfBooster(itemType);
  // With a price of 90 and 50 gems to keep he needs 140; at 139 he does not pay.
  if (inventory.gems < price + gemsToKeep) return false;
  // Announced before the tap, since the audit complains of a fall in gems without a cause.
  ledger.maySpend(ITEM_GEMS, price);
  return press(button);
}

// A win whose shows were cut short is booked at the launch; else nothing at all may change.
void Career::restart() {
  auto lives = [] {
    LivesCounter::getSingleton()->updateStatus();
    return LivesCounter::getSingleton()->getRemainingLives();
  };
  // Has to be read before the restart, because the launch books the win, and auditRestart() would
  // take its changes for errors.
  const bool winIsDue = store::has(key::unbookedWin);
  const int livesBefore = lives();
  session.restart();
  if (!winIsDue) ledger.auditRestart();
  if (lives() < livesBefore) throw StepError("a life was lost at a restart");
  session.arrive();
  ++counts["restarts"];
}

void Career::photograph(const std::string& name) {
  if (album.empty() || !photographed.insert(name).second) return;
  if (!shot().save(album + "/" + filledIn(name, " ", "_") + ".png")) throw StepError("the picture cannot be written");
}

// The time of day is kept with the progress, so that a career can go on from its folder.
void careerStep(Session& session, Words& words) {
  const int level = words.whole(1, SharedGameData::mainLevels), seed = words.whole(0, INT_MAX);
  Career career{session, level, std::mt19937(seed), words.empty() ? "" : words.rest()};
  const std::string clockFile = session.folder + "/career_clock.txt";
  game_clock::set(std::max(game_clock::now(), toLong(files::read(clockFile).value_or(""))));
  // Runs after a finished career and after a StepError alike, so the time is saved before the
  // error goes on to the caller.
  auto conclude = [&] {
    files::write(clockFile, std::to_string(game_clock::now()));
    std::fprintf(session.terminal, "career: %s\n", career.figures().c_str());
    std::fflush(session.terminal);
  };
  try {
    career.play();
  } catch (const StepError&) {
    conclude();
    throw;
  }
  conclude();
}
