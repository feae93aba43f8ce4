// The list of achievements: a row for each group, showing the tier that the player is at.
#include "platform/achievements.h"

#include <algorithm>

#include "popups/panels/lists.h"
#include "state/shared_game_data.h"

using namespace stage;
using namespace panel;

namespace {

// `lastTier` is both the number of a group's final tier and the number of marks in a row, so the
// two change together.
constexpr int achievementsTag = 45, lastTier = 3;
constexpr Vec2 rewardPlace{230, 43};

GamecenterManager& trophies() { return *GamecenterManager::getSingleton(); }

std::string outOf(int count, int total) { return std::to_string(count) + "/" + std::to_string(total); }

// Of each group the first tier that has not been claimed, or else its last.
std::vector<Achievement*> currentTiers() {
  // Only the last tier added is compared, so the tiers of a group must lie side by side and in
  // rising order. With tier 1 claimed and 2 in progress, 1 is skipped, 2 is taken, and 3 is
  // skipped as its group is already there. With all three claimed, 3 is taken for being the last.
  std::vector<Achievement*> tiers;
  for (Achievement* one : trophies().achievements) {
    if (!tiers.empty() && tiers.back()->getAchievementGroup() == one->getAchievementGroup()) continue;
    if (one->getState() != ACHIEVEMENT_CLAIMED || one->getGroupNum() == lastTier) tiers.push_back(one);
  }
  return tiers;
}

// A counter below 1 shows as 0. For the group of days, a tier in progress shows the current run of
// days from SharedGameData instead of its own counter; once it is no longer in progress, its own
// counter is shown again.
int shownCounter(const Achievement& tier) {
  if (tier.getCounter() < 1) return 0;
  const bool countsDays = tier.getAchievementGroup() == GROUP_DAYS && tier.getState() == ACHIEVEMENT_IN_PROGRESS;
  return countsDays ? SharedGameData::getSingleton()->getDaysInRowCounter() : tier.getCounter();
}

void addDescription(Node* board, const Achievement& tier) {
  Node* box = addNineSlice(board, "box4.png", {45, 45}, {5, board->size.h / 2 + 2.5f}, {.anchor = {0, 0.5f}});
  fitInside(addCentred(box, trophies().getAchievementIconbyGroup(tier.getAchievementGroup())), box->size, {10, 10});
  HelperAdd::addTextTitles(board, {50, 45}, tier.getTitle(),
                           {.size = 12, .colour = colour::cocoa, .z = 1, .anchor = {0, 0.5f}, .shrinkTo = {145, 0}});
  HelperAdd::addText(
      board, {50, 30}, tier.getDescription(),
      {.size = 9, .colour = colour::cocoa, .z = 1, .anchor = {0, 0.5f}, .align = Align::left, .shrinkTo = {145, 18}});
}

void addProgress(Node* board, const Achievement& tier) {
  Node* plate = addSprite(board, "achievements/bar-plate.png", {50, 15}, {.anchor = {0, 0.5f}});
  auto* bar = plate->add(make<Bar>("achievements/bar.png"), 1, 1);
  bar->position = plate->centre();
  bar->percent = tier.getPercentage();
  HelperAdd::addText(plate, plate->centre(), outOf(shownCounter(tier), tier.getCounterToReach()),
                     {.size = 8, .outline = 1, .z = 1});
}

void addReward(Node* board, const Achievement& tier) {
  fitInside(addSprite(board, "gemIc.png", rewardPlace, {.rotation = 10}), {37, 37}, {10, 10});
  HelperAdd::addTextTitles(board, rewardPlace, std::to_string(tier.getRewardCounter()),
                           {.size = 12, .outline = 1, .outlineColour = colour::green, .z = 1});
}

// Pockets stand at x 208, 228 and 248, and the first `passed` of them are filled. A row that is at
// tier 2 and in progress passes 1, a fully claimed one passes 3.
void addTierMarks(Node* board, int passed) {
  for (int i = 0; i < lastTier; ++i) {
    const Vec2 at{208 + 20 * i, 18};
    addSprite(board, "achievements/pocket.png", at, {.scale = 0.9f});
    if (i < passed) addSprite(board, "achievements/icon.png", at, {.scale = 0.7f});
  }
}

// A claimed tier gets a tick in the reward's place and all marks, without bar or reward. The other
// states get both, and then either the marks or the claim button: the button sits at x 225 on the
// same height as the marks, so a row can't hold the two together.
void fillRow(Node* board, const Achievement& tier, const Press& claim) {
  addDescription(board, tier);
  if (tier.getState() == ACHIEVEMENT_CLAIMED) {
    addSprite(board, "booster_selected.png", rewardPlace);
    return addTierMarks(board, lastTier);
  }
  addProgress(board, tier);
  addReward(board, tier);
  if (tier.getState() == ACHIEVEMENT_IN_PROGRESS) return addTierMarks(board, tier.getGroupNum() - 1);
  HelperAdd::addButton(board, {225, 18}, localisedText(text::claim), {.scale = 0.5f, .tag = 1}, claim);
}

void addFooter(Node* list, Vec2 middle) {
  addPictureButton(list, "gplay.png", middle - Vec2{40, 0}, {.z = 10, .scale = 0.95f}, [](Item* button) {
    ignoreSecondTap(button);
    trophies().showAchievments();
  });
  addSprite(list, "achievements/icon.png", middle + Vec2{40, 0}, {.z = 10});
  HelperAdd::addText(list, middle + Vec2{55, 0},
                     outOf(trophies().getClaimedAchievementsCount(), trophies().getTotalAchievementsCounts()),
                     {.size = 12, .colour = colour::cocoa, .z = 1, .name = "completedLb", .anchor = {0, 0.5f}});
}

}  // namespace

// Builds the whole list anew each time. The old one is found by its tag and removed first, so a
// second call replaces the list instead of laying another over it.
void PopUpManager::addAchievements(Node* parent, Vec2 position) {
  // The sorting has to come before `currentTiers`, which takes the achievements in the order it
  // finds them.
  trophies().sortAchievementsBasedOnClaimed();
  parent->remove(achievementsTag);
  Node* list = parent->add(make<Node>(), 0, achievementsTag);

  const auto [w, h] = parent->size;
  // `position.y` is the upper edge of the panel; the lower divider, the footer and the scroll view
  // are measured up from `bottom`.
  const float bottom = position.y - h;
  addDivider(list, "line.png", position - Vec2{0, 100}, w, {.z = 21, .flipY = true});
  addDivider(list, "line.png", {position.x, bottom + 80}, w, {.z = 21});
  addFooter(list, {position.x, bottom + 50});

  // The height of 585 is nine steps of 65: the first row is at y 550 and the ninth at 30. More
  // groups than nine would run below the content, so the height must grow with them.
  const Size content{MultiResolutionData::getWinSize().w, 585};
  Node* view = addScrollView(list, {0.9f * content.w, h - 170}, content, {0, bottom + 76}, 10);
  float y = content.h - 35;
  for (Achievement* tier : currentTiers()) {
    Node* board = addNineSlice(view, "achievements/boards.png", {260, 60}, {content.w / 2 - 10, y});
    // The press keeps copies only, nothing of the row itself. Its last step removes the list that
    // this very button lies in, so nothing may use the old list after it. The reward is claimed
    // before the rebuild, so that the new rows are chosen from the new state.
    fillRow(board, *tier, [this, tier, parent, position] {
      playSound("achievement");
      tier->claimAchievementReward();
      addAchievements(parent, position);
    });
    y -= 65;
  }
}
