// The panel of the daily reward: today's gift above the row of days, and what happens to both at the claim.
#include "app/kit/kit.h"
#include "economy/inventory.h"
#include "map/daily_button.h"
#include "platform/sync_interface.h"
#include "popups/popup_manager.h"
#include "stage/input.h"

using namespace stage;
using HelperAdd::addText, HelperAdd::addTextTitles;

namespace {

// claimTag goes to dailyBtnCallback and giftBoxTag marks a child of the frame, so their equal
// values do not meet.
constexpr int closeTag = 0, claimTag = 1, giftBoxTag = 1;
// claimAnimation and dailyBtnCallback find the parts of an open panel by these names, as no
// pointers to them are kept.
constexpr char frameName[] = "mainFrame", rowName[] = "dailyPanel", claimMenuName[] = "claimBtn";
constexpr Rgb grey{75, 75, 75};

// Heights count from the bottom, so the distance is taken from the top edge: 50 points in a frame
// of 300 by 385 give (150, 335).
Vec2 belowTop(const Node* frame, float points) { return {frame->size.w / 2, frame->size.h - points}; }

// ---- the row of days ------------------------------------------------------------------------------------------------

struct Day {
  int number;
  DailyCalendar::Gift gift;
  bool first, last;
  // After the claim a day is both taken and today.
  bool taken, today, tomorrow;

  // The first and the last day share one picture, which addCell mirrors for the last.
  std::string frame(const char* variant) const {
    return std::string(first || last ? "newDaily/boxR" : "newDaily/box") + variant + ".png";
  }
};

void addTab(Node* cell, const Day& day) {
  // Today's tab hangs 12 points lower than the others, since the marker added below stands on top
  // of it.
  auto* tab = addSprite(cell, "newDaily/daysBack.png", belowTop(cell, day.today ? 15 : 3) + Vec2{day.last ? -1 : 1, 0},
                        {.z = 3, .anchor = {0.5, 1}, .passOpacity = true});
  const std::string name =
      day.tomorrow ? localisedText(text::tomorrow) : localisedText(text::day) + std::to_string(day.number);
  addTextTitles(tab, tab->size.at(0.5, 0.6), name,
                {.size = 9, .colour = day.taken ? grey : colour::cocoa, .z = 10, .shrinkTo = {34, 0}});
  if (!day.today) return;
  auto* marker =
      addSprite(tab, "newDaily/todayBack.png", tab->size.at(0.5, 1), {.anchor = {0.5, 0}, .passOpacity = true});
  addTextTitles(marker, marker->centre(), localisedText(text::today),
                {.size = 8, .outline = 1, .outlineColour = {155, 8, 31}, .z = 10, .shrinkTo = {35, 0}});
}

void addClaimedBanner(Node* cell, const Day& day) {
  auto* banner = addCentred(cell, day.frame("Cbanner"), {.z = 3, .flipX = day.last, .passOpacity = true});
  banner->position.y = banner->size.h / 2 + 4;
  addText(banner, banner->centre(), localisedText(text::claimed), {.size = 7, .colour = grey, .z = 1});
}

void addCell(Node* row, const Day& day) {
  auto* cell = addSprite(row, day.frame(""), {}, {.flipX = day.last, .passOpacity = true});
  // Neighbours overlap by one point. With cells 49.5 wide the step is 48.5, the figure that
  // addDailyPanel uses to place the row, and day 3 stands at 97.
  cell->position.x = (day.number - 1) * (cell->size.w - 1);
  const bool waiting = day.today && !day.taken;
  // A coming day gets no overlay. Today's changes from the waiting one to the taken one at the
  // claim.
  if (day.taken || waiting) addCentred(cell, day.frame(waiting ? "G" : "C"), {.flipX = day.last});

  auto& inventory = *BoosterManager::getSingleton();
  auto* icon = cell->add(
      day.taken ? inventory.SpriteIconOfBoosterDisable(day.gift.type) : inventory.SpriteIconOfBooster(day.gift.type),
      1);
  // The icon and its amount are lowered together on the waiting day.
  const Vec2 lowered{0, waiting ? -5 : 0};
  fitInside(icon, cell->size, {16, 20});
  icon->position = cell->size.at(0.5, 0.42) + lowered;
  addTextTitles(cell, Vec2{33, 17} + lowered, std::to_string(day.gift.amount),
                {.size = 11, .outline = 1, .outlineColour = day.taken ? grey : colour::brown, .z = 2});
  addTab(cell, day);
  if (day.taken) addClaimedBanner(cell, day);
}

Node* addDailyPanel(Node* frame) {
  const auto gifts = DailyCalendar::plan();
  const int days = int(gifts.size());
  const bool claimed = DailyCalendar::getIsClaimed();
  // Days count from one, while the gifts are indexed from zero.
  int today = DailyCalendar::getDailyState();
  // With 0 no day counts as taken or as today, and day 1 becomes tomorrow.
  if (claimed && today == days) today = 0;  // the calendar is through: the next one is shown

  auto* row = frame->add(make<Node>(), 10, rowName);
  row->passOpacity = true;
  // The row begins half its length left of the middle: seven days give 6 * 0.5 * 48.5 - 4 = 141.5
  // points.
  row->position = belowTop(frame, 246) - Vec2{(days - 1) * 0.5 * 48.5 - 4, 0};
  for (int day = 1; day <= days; ++day) {
    // If day 3 is claimed, days 1 to 3 are taken, 3 is today and 4 is tomorrow. Before the claim,
    // only 1 and 2 are taken.
    addCell(row, {.number = day,
                  .gift = gifts[day - 1],
                  .first = day == 1,
                  .last = day == days,
                  .taken = day < today || (claimed && day == today),
                  .today = day == today,
                  .tomorrow = day == today + 1});
  }
  return row;
}

// ---- the rest of the panel ------------------------------------------------------------------------------------------

Node* addFrame(Node* shade) {
  auto* frame = addNineSlice(shade, "box7.png", {300, 385}, MultiResolutionData::CenterCenter(),
                             {.name = frameName, .passOpacity = true});
  HelperAdd::addPattern(frame, "patstar.png", 180);

  auto* banner = addNineSlice(frame, "box9.png", {195.5, frameSize("box9.png").h}, belowTop(frame, 50), {.z = 2});
  HelperAdd::addSpineVippa(banner, banner->size.at(0.5, 0.42));
  addTextTitles(banner, banner->centre(), localisedText(text::dailyGift),
                {.size = 17, .colour = colour::cocoa, .z = 1, .shrinkTo = {135, 0}});
  addText(frame, belowTop(frame, 92), localisedText(text::newGiftEveryDay),
          {.size = 12, .colour = colour::cocoa, .z = 1});
  HelperAdd::fitMascot(shade);

  // The frame starts at nothing and springs open. What is added to it afterwards grows with it.
  frame->scale = 0;
  frame->run(scaleTo(1, 0.2f).bounceOut());
  return frame;
}

void addRays(Vec2 at, float scale, Node* parent) { HelperAdd::addRays(parent, at, scale, 10)->passOpacity = true; }

void addGiftBox(Node* frame, DailyCalendar::Gift gift) {
  auto* box = addSprite(frame, "popopo.png", belowTop(frame, 143),
                        {.z = 10, .tag = giftBoxTag, .scale = 0.65, .passOpacity = true});
  addRays(box->centre(), 0.8f, box);
  auto* icon = box->add(BoosterManager::getSingleton()->SpriteIconOfBooster(gift.type), 11, 1);
  icon->position = box->centre();
  // fitInside gives the scale that fits the icon, and the icon takes 95 percent of it.
  icon->scale = fitInside(icon, box->size, {25, 25}) * 0.95f;
  addTextTitles(box, box->size.at(1.1, 0.35), "x" + std::to_string(gift.amount),
                {.size = 32, .outline = 2, .z = 10, .anchor = {0, 0}});
}

void addClaimButton(Node* frame, Press press) {
  auto* button = addPictureButton(frame, "green_button.png", belowTop(frame, 342), {.z = 10}, std::move(press));
  // The name goes to the button's parent, so that removing it by name takes the button away
  // together with its holder.
  button->parent()->name = claimMenuName;
  addTextTitles(
      button, button->centre(), localisedText(text::claimDailyGift),
      {.size = 16, .outline = 1, .outlineColour = {10, 93, 10}, .z = 1, .shrinkTo = {button->size.w - 16, 0}});
}

void addComeTomorrow(Node* frame) {
  addText(frame, belowTop(frame, 335), localisedText(text::comeTomorrow),
          {.size = 12, .colour = colour::cocoa, .z = 1, .shrinkTo = {250, 0}});
}

Node* addClock(Node* frame) {
  auto* clock =
      addSprite(frame, "clock-portal.png", belowTop(frame, 143), {.z = 10, .scale = 1.2, .passOpacity = true});
  // The anchor near the lower end makes the hand turn about that end and not about its middle.
  addSprite(clock, "diktis-portal.png", clock->centre() - Vec2{0, 4}, {.anchor = {0.5, 0.1}, .scale = 0.95})
      ->run(spinning(12));
  addCentred(clock, "giallada.png");
  return clock;
}

void fadeInLater(Node* node, float wait, float seconds) {
  // Hidden at once, or the node would stand in full view during the wait.
  node->opacity = 0;
  node->run(after(wait, fadeIn(seconds)));
}

// Must run after claim(), because the new row is drawn from the calendar as it then stands.
void claimAnimation(Node* frame) {
  frame->remove(claimMenuName);
  addComeTomorrow(frame);
  // The old row is looked up before the new one is added, as both bear the same name. It fades
  // from the first second, just as the new one appears.
  frame->child(rowName)->run(after(1, fadeOut(0.25f), removeSelf()));
  fadeInLater(addDailyPanel(frame), 1, 0.5f);

  Node* box = frame->child(giftBoxTag);
  addCentred(box, "newDaily/blackHole.png", {.z = 100, .opacity = 0, .passOpacity = true})->run(fadeTo(150, 0.3f));
  addCentred(box, "newDaily/tick.png", {.z = 101, .opacity = 0})->run(fadeIn(0.3f));
  // The box fades from second 2 to 3, and the clock comes in at the same place from second 3, so
  // the two do not overlap.
  box->run(after(2, fadeOut(1)));
  fadeInLater(addClock(frame), 3, 1);
}

}  // namespace

void Daily::openDaily() {
  // The panel's name in the map serves as the sign that it is open, so a second call adds no
  // second panel.
  if (!isUnlocked() || parent()->child(panelName)) return;
  auto* shade = parent()->add(make<ColourLayer>(Rgba{0, 0, 0, 180}), 10001, panelName);
  shade->block();
  Node* frame = addFrame(shade);
  addDailyPanel(frame);

  auto* close = addPictureButton(frame, "x_button.png", {}, {.z = 10}, [this] { dailyBtnCallback(closeTag); });
  // The button's middle lies half its own size inside the upper right corner: 40 by 40 in a frame
  // of 300 by 385 gives (280, 365).
  close->position = Vec2(frame->size) - close->centre();
  close->parent()->name = "shopBtns";
  SyncInterface::getSingleton()->updateMailboxLabel();

  if (getIsClaimed()) {
    addComeTomorrow(frame);
    addClock(frame);
  } else {
    addClaimButton(frame, [this] { dailyBtnCallback(claimTag); });
    // An unclaimed reward needs a state between 1 and the number of gifts, or this index leaves
    // the plan.
    addGiftBox(frame, plan()[getDailyState() - 1]);
  }
}

void Daily::dailyBtnCallback(int tag) {
  Node* shade = parent()->child(panelName);
  // The panel is looked up afresh at each press. If it has gone meanwhile, nothing is claimed.
  if (!shade) return;
  if (tag != claimTag) {
    PopUpManager::getSingleton()->lockTouch(input::quickLeft());  // or a double tap presses what lies below
    return shade->remove();
  }
  playSound("achievement");
  // The claim comes first, since both the animation and reloadBut ask getIsClaimed for what to
  // draw.
  claim();
  claimAnimation(shade->child(frameName));
  reloadBut();
}
