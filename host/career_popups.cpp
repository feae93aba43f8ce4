// What the player of a career answers to each popup. One that is not in the table has no business on his road.
#include <algorithm>
#include <utility>

#include "economy/inventory.h"
#include "economy/lives.h"
#include "economy/parallel_events.h"
#include "economy/popup_id.h"
#include "economy/timed_items.h"
#include "host/career.h"
#include "host/career_facts.h"
#include "host/sight.h"
#include "platform/tickets.h"
#include "popups/popup_manager.h"
#include "stage/input.h"
#include "state/database.h"
#include "state/shared_game_data.h"

using namespace stage;

namespace {

constexpr int savings = 80;  // gems, for the next portal
constexpr int hour = 3600;

SharedGameData& game() { return *SharedGameData::getSingleton(); }
ParallelManager& events() { return *ParallelManager::getSingleton(); }
BoosterManager& inventory() { return *BoosterManager::getSingleton(); }

void close(Career& career) {
  // The back key comes at once half the time, and otherwise only when there is no x button to
  // press.
  if (career.oneIn(2) || !career.press("x_button.png")) input::key(Key::back);
}

// ---- levels ---------------------------------------------------------------------------------------------------------

// False when that led to the shop, as he has none.
bool takeBooster(Career& career) {
  if (!career.oneIn(5)) return true;
  const int item = ITEM_STRIPE + int(career.dice() % 3);
  const Node* panel = PopUpManager::getSingleton()->topFrame()->child("boosterPanel");
  career.session.tap(panel->child<Menu>(item)->first()->worldPosition());
  // Asked after the tap: a booster that was taken may be missing at the next audit, while a tap
  // that selected nothing allows no loss.
  career.ledger.maySpend(item, inventory().isBoosterSelected(item));
  career.counts["boosters"] += inventory().isBoosterSelected(item);
  // On false the callers press nothing more, as the shop now lies on top and is answered by
  // buyBooster next.
  return PopUpManager::getSingleton()->topId() != BUY_BOOSTER;
}

void buyBooster(Career& career) {
  // Read before paying, since the popup that shows the goods may be gone afterwards. The promise
  // is made only once the payment went through, as the audit demands it exactly.
  const Ledger::Entries goods = prizesOnScreen();
  if (!career.pay("Get Now!", inventory().currentItemType, savings)) return close(career);
  career.ledger.expect(goods);
  ++career.counts["boosters bought"];
}

// Now and then he turns down the level that the map offers, and looks what else there is to do.
void startLevel(Career& career) {
  // exchange clears the wish, so that one choice on the map vouches for one popup only. If neither
  // holds, he closes the popup once his last level is passed, and one time in three before that.
  const bool wanted = std::exchange(career.choseLevel, false) || game().isOnBalloonLevel();
  if (!wanted && (game().getProgressLevel() > career.lastLevel || career.oneIn(3))) return close(career);
  if (takeBooster(career)) career.press("Play!");
}

void requireWinStored() {
  DatabaseHelper& database = *DatabaseHelper::getSingleton();
  const int level = game().getCurrentLevel();
  if (events().getIsParallel()) return;
  const int best = game().isOnBalloonLevel() ? database.selectBalloonUserDataLevelX(level)
                                             : database.SelectScoreFromUserDataForXLevel(level);
  // The bar is at least 1, so that a best of 0 does not pass for a stored win even when the
  // current score is 0.
  if (best < std::max(game().currentScore.get(), 1)) throw StepError("the score of the win is not stored");
  // After a win at level 12 the progress must be 13 or more, also when 12 is an old level played
  // again.
  if (!game().isOnBalloonLevel() && game().getProgressLevel() <= level)
    throw StepError("the win has not opened the next level");
}

void leaveWin(Career& career) {
  requireWinStored();
  if (career.oneIn(10)) return close(career);
  career.press(game().isOnBalloonLevel() ? "Next" : "fwd_btn.png");
}

void leaveLoss(Career& career) {
  if (career.oneIn(5)) return close(career);
  if (game().isOnBalloonLevel()) {
    career.press("Restart");
  } else if (takeBooster(career)) {
    career.press("rpl_btn.png");
  }
}

// Only the phone's application opens the wheel.
void weighPlayingOn(Career& career) {
  auto& java = career.session.javaSide;
  // The ways are tried in turn: the free wheel, a video one time in three, gems only after a near
  // miss, and else he closes the popup. A press or a payment that fails falls through to the next
  // way.
  if (java && !ShopManager::getSingleton()->isNotFreeSpin()) {
    java->tell("call JavaInterface.showPopUp " + std::to_string(DAILY_SPIN));
  } else if (java && career.oneIn(3) && career.press("MOVES!")) {
    ++career.counts["videos"];
    career.session.pass(3);
  } else if (game().nearMissLoss && career.pay("Play On!", ITEM_CONTINUE_MOVES, savings)) {
    ++career.counts["continues"];
  } else {
    close(career);
  }
}

void spinWheel(Career& career) {
  if (career.press("Free Spin!")) {
    ++career.counts["spins"];
    return career.session.pass(4);
  }
  // While "Spin it!" shows, the condition is settled and he closes without pressing; otherwise he
  // closes only if neither of the two buttons could be pressed.
  if (sight::shows("Spin it!") || !(career.press("Claim!") || career.press("Try Again!"))) close(career);
}

void weighGivingUp(Career& career) {
  if (career.oneIn(2)) return close(career);
  // The cause is given before the press, so that it stands when the next audit finds the chest
  // gone.
  if (game().isOnBalloonLevel()) career.ledger.mayLoseChestOf(game().getCurrentLevel());
  career.counts["quits"] += career.press("Quit");
}

// ---- the map --------------------------------------------------------------------------------------------------------

void getLives(Career& career) {
  LivesCounter& lives = *LivesCounter::getSingleton();
  if (lives.canPlay()) return close(career);
  if (career.oneIn(10) && career.pay(std::to_string(inventory().priceOfBooster(ITEM_LIVES)), ITEM_LIVES, savings)) {
    ++career.counts["refills"];
    return;
  }
  if (career.session.javaSide && career.oneIn(10) && career.press("Ask")) return;
  const bool night = !events().getIsParallel() && career.oneIn(4);
  // He is away for 3 hours, or for 12 one time in four outside events. Either must be enough for
  // all lives, and updateStatus has to run before they are compared.
  career.session.away((night ? 12 : 3) * hour);
  lives.updateStatus();
  if (lives.getRemainingLives() < lives.getFullLives()) throw StepError("the lives have not come back");
  ++career.counts["waits for lives"];
}

void unlockPortal(Career& career) {
  TicketManager& tickets = *TicketManager::getSingleton();
  // Decided once, before he pays: passageOf looks at the gems and the progress, and could give
  // another answer afterwards.
  const Passage passage = passageOf(career);
  if (passage == Passage::gems) career.pay("Unlock Now!", ITEM_UNLOCK_EPISODE);
  if (passage == Passage::keys) career.press("fb_new_blue.png");
  if (passage == Passage::time) career.session.away(tickets.getPortalSecondsLeft());
  constexpr const char* ways[] = {"portals by time", "portals by gems", "portals by keys"};
  // Only a portal that opens within 2 seconds is counted. The names in ways must stand in the
  // order of Passage, whose value is the index.
  if (career.session.passUntil([&] { return !tickets.isTicketMode(); }, 2)) ++career.counts[ways[int(passage)]];
}

// He goes back to the map and waits for their answers.
void askFriends(Career& career) {
  career.press("Ask Now!");
  career.session.pass(6);
  // At most two popups are closed, so that one which does not go away cannot hold him here.
  for (int left = 2; left > 0 && !sight::popups().empty(); --left) {
    close(career);
    career.session.pass(1);
  }
  career.session.pass(13);
}

void acceptMail(Career& career) {
  career.press("Accept!");
  if (!career.session.passUntil([] { return PopUpManager::getSingleton()->topId() != MAILBOX; }, 5)) close(career);
}

void claimOrClose(Career& career) {
  if (!career.claim()) close(career);
}

void joinEvent(Career& career) {
  if (!career.press("Let's Play!")) close(career);
}

void buyGifts(Career& career) {
  if (!career.pay("Get Now!", ITEM_EXTRA_GIFTS)) return close(career);
  ++career.counts["floors bought"];
}

// He presses the button, or else does what the function says.
struct Answer {
  PopUpId popup;
  const char* button = nullptr;
  void (*act)(Career&) = nullptr;
  const char* countedAs = nullptr;
};
// Each row needs a button or a function; with both, the function would win and the button would
// not be pressed.
constexpr Answer answers[] = {
    {TERMS_CONSENT, "Accept!"},
    {.popup = LEVEL_START, .act = startLevel},
    {.popup = BUY_BOOSTER, .act = buyBooster},
    {PURCHASE_POWERUP_DONE, "OK"},
    {POWERUP_UNLCOKED, "Continue"},
    {.popup = WIN, .act = leaveWin, .countedAs = "wins"},
    {.popup = LOSE, .act = leaveLoss, .countedAs = "losses"},
    {.popup = ABOUT_TO_LOSE, .act = weighPlayingOn},
    {.popup = DAILY_SPIN, .act = spinWheel},
    {.popup = EXIT, .act = weighGivingUp},
    {.popup = EVENT_QUIT_CONFIRM, .act = close},
    {.popup = GET_LIVES, .act = getLives},
    {PURCHASE_LIVES_DONE, "OK"},
    {.popup = UNLOCK_PORTAL, .act = unlockPortal},
    {FACEBOOK_UNLOCK_NEW, "OK"},
    {BALLOON_POP_START, "Continue!"},
    {BALLOON_POP_REWARDS, "Claim!"},
    {.popup = PARALLEL_START, .act = joinEvent},
    {.popup = PARALLEL_GET_MORE, .act = buyGifts},
    {.popup = PARALLEL_FLOOR_COMPLETE, .act = claimOrClose},
    {.popup = PARALLEL_PRIZE, .act = claimOrClose},
    {.popup = ACHIEVEMENTS, .act = claimOrClose},

    // With Java
    {.popup = FACEBOOK_LOADING, .act = [](Career&) {}},
    {FACEBOOK_SYNC_SUCCEED, "Continue"},
    {.popup = REQUEST_LIVES, .act = askFriends},
    {.popup = REQUEST_TICKETS, .act = askFriends},
    {.popup = MAILBOX, .act = acceptMail},
    {.popup = VIDEO_REWARD, .act = close},
    {.popup = FACEBOOK_BENEFITS, .act = close},
    {.popup = FACEBOOK_SHARE_VICTORY, .act = close},
    {.popup = RATE_US, .act = close},
    {.popup = REMOVE_ADS_OFFER, .act = close},
    {.popup = BALLOON_DEAL_OFFER, .act = close},
};

}  // namespace

void Career::answerPopup(int id) {
  const auto& stack = PopUpManager::getSingleton()->popupStack;
  // The stack must not be empty here. If this popup closes or is covered within the next second,
  // it gets no answer in this round.
  const Weak<Node> popup(stack.back());
  if (session.passUntil([&] { return stack.empty() || stack.back() != popup.get(); }, 1)) return;
  requireTrueScreen(session);
  const auto* answer = std::ranges::find(answers, id, &Answer::popup);
  if (answer == std::end(answers)) throw StepError("popup " + std::to_string(id) + " has opened unasked");

  // A popup can be answered more than once, as when the press did not close it; lastPopup keeps
  // one win from counting as two.
  if (lastPopup.get() != popup.get() && answer->countedAs) ++counts[answer->countedAs];
  lastPopup = popup;
  const bool ofEvent = id == PARALLEL_START || id == PARALLEL_PRIZE;
  photograph("popup " + std::to_string(id) + (ofEvent ? " of " + std::to_string(events().getParallelEventNum()) : ""));
  if (answer->act) return answer->act(*this);
  press(answer->button);
}
