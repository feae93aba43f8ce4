/*
 * Counts the player's progress, pays the rewards and reports percentages to the platform. init
 * builds the achievements from the `groups` table and loads their stored states; after that
 * updateLevelAchievment feeds in the game's counters, and updateAchievment a single count, through
 * Achievement::updateAchievement, which finishes an achievement at its target and passes the
 * percentage on to the JNI side. Claiming is a separate step that grants the reward. The objects
 * stay put in `all`, while `achievements` holds pointers to them that are reordered for display.
 */
#include "platform/achievements.h"

#include <algorithm>
#include <cmath>
#include <iterator>

#include "core/text_ids.h"
#include "economy/inventory.h"
#include "platform/jni_manager.h"
#include "platform/sync_interface.h"
#include "stage/frame.h"
#include "stage/log.h"
#include "stage/store.h"
#include "state/keys.h"
#include "state/shared_game_data.h"

using namespace stage;

namespace {

constexpr int tiers = 3;
constexpr int gemsOfTier[tiers] = {3, 6, 12};

// In the order of `AchievementGroup`. The texts of the higher tiers follow those of the first.
struct Group {
  // The prefix with 01, 02 or 03 behind it is the achievement's id and also its key in the store,
  // so a changed prefix no longer finds what was saved under the old one.
  const char *prefix, *icon;
  TextId title, description;
  int targets[tiers];
};
constexpr Group groups[] = {
    {"GIFTS", "ach/matches.png", text::giftCollector1, text::matchGifts1, {1000, 10000, 100000}},
    {"LEVELS", "ach/levels.png", text::puzzleSolver1, text::passLevels1, {30, 90, 300}},
    {"MATCH5", "ach/coloredGift.png", text::matchFiveExpert1, text::useMatchFive1, {30, 90, 300}},
    {"STARS", "ach/stars.png", text::upcomingStar1, text::passWithThreeStars1, {20, 60, 150}},
    {"BLOCKS", "ach/blocker.png", text::blockBuster1, text::destroyBlockers1, {250, 2500, 250000}},
    {"BOSS", "ach/boss.png", text::youAreTheBoss1, text::defeatBosses1, {2, 5, 10}},
    {"DAYS", "ach/calendar.png", text::dayByDay1, text::playDaysInRow1, {3, 7, 14}},
    {"BOOSTERS", "ach/booster.png", text::boosterMaster1, text::useBoosters1, {10, 50, 100}},
    {"FRIENDS", "ach/fb.png", text::playTogether1, text::haveFriends1, {2, 5, 10}},
};

// What the game has counted for the group; 0, which changes nothing, for the friends.
int countOf(AchievementGroup group, int level) {
  auto& game = *SharedGameData::getSingleton();
  // In the order of AchievementGroup, without the friends at its end. Levels count as passed below
  // the given one: level 31 gives 30, which finishes LEVELS01.
  const int counts[] = {game.getMatchCounter(),     level - 1,
                        game.getMatch5Counter(),    game.getStarsCounter(),
                        game.getBlockCounter(),     game.getBossDefeatCounter(),
                        game.getDaysInRowCounter(), game.getBoosterCounter()};
  return size_t(group) < std::size(counts) ? counts[group] : 0;
}

int countInState(const std::vector<Achievement*>& achievements, AchievementState state) {
  return int(std::ranges::count(achievements, state, &Achievement::getState));
}

void grant(AchievementRewardsType type, int count) {
  auto& inventory = *BoosterManager::getSingleton();
  const char* reason = "achievement";
  switch (type) {
    case REWARD_GEMS:
      return inventory.addFreeGems(count, reason);
    case REWARD_LIVES:
      return SharedGameData::mailLivesFromMascot(count);
    case REWARD_MINEBUG:
      return inventory.addRemoveItem(ITEM_MINEBUG, count, reason);
    case REWARD_KIND:
      return inventory.addRemoveItem(ITEM_KIND, count, reason);
    case REWARD_ROW:
      return inventory.addRemoveItem(ITEM_ROW, count, reason);
    case REWARD_COLUMN:
      return inventory.addRemoveItem(ITEM_COLUMN, count, reason);
  }
}

}  // namespace

Achievement::Achievement(std::string id, int titleId, int descriptionId, int counterToReach, int rewardCounter,
                         AchievementRewardsType typeOfReward, AchievementGroup achievementGroup, int groupNum)
    : id(std::move(id)),
      descriptionId(descriptionId),
      titleId(titleId),
      counterToReach(counterToReach),
      rewardCounter(rewardCounter),
      typeOfReward(typeOfReward),
      achievementGroup(achievementGroup),
      groupNum(groupNum) {}

std::string Achievement::getTitle() const { return above::localisedText(titleId); }
std::string Achievement::getDescription() const { return above::localisedText(descriptionId); }

float Achievement::getPercentage() const {
  if (state == ACHIEVEMENT_FINISHED) return 100;
  if (counter == 0) return 0;
  // Days in a row begin again when one is missed.
  const int count = achievementGroup == GROUP_DAYS ? SharedGameData::getSingleton()->getDaysInRowCounter() : counter;
  return float(count) / float(counterToReach) * 100;
}

void Achievement::updateAchievement(int value) {
  const bool countsLevels = achievementGroup == GROUP_LEVELS || achievementGroup == GROUP_STARS;
  const bool levelsAreReplaced = countsLevels && value < counter;
  // With 25 counted and 12 given, the counter drops to -1, so that 12 counts as a rise and is
  // stored below. A finished or claimed achievement keeps its count.
  if (levelsAreReplaced && state == ACHIEVEMENT_IN_PROGRESS) counter = -1;
  if (value < 1) return;
  logf("A::updateAchievement %s %d", id.c_str(), counter);
  if (value > counter) {
    counter = std::min(value, counterToReach);
    // The counter stops at the target, so 45 of 30 is kept as 30. The check of the state keeps a
    // claimed achievement from becoming finished, and claimable, again.
    if (counter == counterToReach && state == ACHIEVEMENT_IN_PROGRESS) setAchievementState(ACHIEVEMENT_FINISHED);
    logf("Achievement::updateAchievement %s %d", id.c_str(), counter);
    store::set(id, counter);
    store::flush();
    setOnlineGameCenterPercentage();
  } else if (float(counter) > std::ceil(gameCenterPercentage / 100 * float(counterToReach))) {
    // The count has not risen, but the platform lags behind it. Rounding up allows for whole
    // percents: 10 of 30 is sent as 33, and if 33 comes back, 33 percent of 30 is 9.9, rounded up
    // to 10, so it is not sent again.
    setOnlineGameCenterPercentage();
    logf("Achievement::updateAchievement gameCenter %s %d", id.c_str(), counter);
  }
}

void Achievement::loadState() {
  // Claimed is looked up first, because claiming leaves the finished flag in the store too.
  if (store::get(id + key::achievementClaimed, false)) return setAchievementState(ACHIEVEMENT_CLAIMED);
  if (!store::get(id + key::achievementFinished, false)) return;
  state = ACHIEVEMENT_FINISHED;  // whatever is counted now
  counter = counterToReach;
}

void Achievement::setAchievementState(AchievementState next) {
  state = next;
  if (state == ACHIEVEMENT_IN_PROGRESS) return;
  store::set(id + (state == ACHIEVEMENT_CLAIMED ? key::achievementClaimed : key::achievementFinished), true);
  store::flush();
}

void Achievement::claimAchievementReward() {
  if (state == ACHIEVEMENT_CLAIMED) return;
  store::Together claimAndReward;
  // Claimed before the grant, so that a second call returns at the top and pays nothing.
  setAchievementState(ACHIEVEMENT_CLAIMED);
  grant(typeOfReward, rewardCounter);
}

void Achievement::setOnlineGameCenterPercentage() {
  // Ids that begin with V wait two seconds on the running scene; the percentage is read when the
  // wait ends, not when it begins.
  if (!id.starts_with('V') || !scene()) return gameCenterCallback();
  scene()->run(seq(delay(2), [this] { gameCenterCallback(); }));
}

void Achievement::gameCenterCallback() {
  GamecenterManager::getSingleton()->updateAchievementGameCenter(id, getPercentage());
}

bool GamecenterManager::init() {
  for (int number = 0; const Group& group : groups) {
    for (int tier = 0; tier < tiers; ++tier) {
      all.emplace_back(group.prefix + ("0" + std::to_string(tier + 1)), group.title + tier, group.description + tier,
                       group.targets[tier], gemsOfTier[tier], REWARD_GEMS, AchievementGroup(number), tier + 1);
    }
    ++number;
  }
  // Only after `all` is filled, since a growing vector moves its elements and would leave these
  // pointers dangling.
  for (Achievement& achievement : all) achievements.push_back(&achievement);
  loadAchievementState();
  return true;
}

void GamecenterManager::loadAchievementState() {
  for (Achievement& achievement : all) achievement.loadState();
}

void GamecenterManager::updateLevelAchievment(int level) {
  store::Together oneFlush;
  for (auto* achievement : achievements)
    achievement->updateAchievement(countOf(achievement->getAchievementGroup(), level));
}

void GamecenterManager::updateAchievment(const std::string& id, int count) {
  logf("updateAchievment %s %d", id.c_str(), count);
  // An unknown id is ignored. The friends need this way in, as countOf has no counter for them.
  if (auto found = std::ranges::find(all, id, &Achievement::getId); found != all.end()) found->updateAchievement(count);
}

void GamecenterManager::sortAchievementsBasedOnClaimed() {
  // A bubble sort of whole groups, which relies on the three tiers of a group standing side by
  // side. A finished achievement at 7 belongs to the group that starts at 7 / 3 * 3 = 6, so 6 to 8
  // change places with 3 to 5. Two groups that both have a reward may also swap, so their order
  // among themselves is not kept.
  for (size_t pass = 0; pass < achievements.size(); ++pass) {
    for (size_t i = tiers; i < achievements.size(); ++i) {
      if (achievements[i]->getState() != ACHIEVEMENT_FINISHED) continue;
      const auto group = achievements.begin() + i / tiers * tiers;
      std::swap_ranges(group, group + tiers, group - tiers);
    }
  }
}

int GamecenterManager::getAvailableAchievementsCount() { return countInState(achievements, ACHIEVEMENT_IN_PROGRESS); }
int GamecenterManager::getNumofFinishedAchievments() { return countInState(achievements, ACHIEVEMENT_FINISHED); }
int GamecenterManager::getClaimedAchievementsCount() { return countInState(achievements, ACHIEVEMENT_CLAIMED); }

std::string GamecenterManager::getAchievementIconbyGroup(int group) {
  // The cast turns a negative group into a huge number, so one check covers both ends. The index
  // is an AchievementGroup, not a place in the sorted list.
  return size_t(group) < std::size(groups) ? groups[group].icon : "empty.png";
}

void GamecenterManager::printAll() {
  for (const Achievement* one : achievements) {
    print("%s %d %d %f %d\n", one->getId().c_str(), one->getCounterToReach(), one->getCounter(),
          one->getGameCenterPercentage(), one->getState());
  }
}

void GamecenterManager::setPercentageGameCenter(const std::string& id, float percent) {
  // A NaN would make the comparison with it in updateAchievement false, so a lagging platform
  // would not be told again.
  if (!std::isfinite(percent)) return logf("The percentage of %s is no number", id.c_str());
  if (auto found = std::ranges::find(all, id, &Achievement::getId); found != all.end()) {
    found->setGameCenterPercentage(percent);
  }
}

void GamecenterManager::updateAchievementGameCenter(const std::string& id, float percent) {
  // Cuts off the fraction, so 29 of 30, about 96.7 percent, is sent as 96 and not rounded up.
  jniManager::getSingleton()->updateAchievementJNI(id, int(percent));
}

void GamecenterManager::updateOneTimeAchievEment(const std::string& id) { updateAchievementGameCenter(id, 100); }
void GamecenterManager::showAchievments() { jniManager::getSingleton()->showAchievmentsJNI(); }
void GamecenterManager::resetAchievments() { jniManager::getSingleton()->resetAchievmentsJNI(); }
