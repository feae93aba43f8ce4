/*
 * Holds the lessons of the tutorial as one table: the level each belongs to, the events it is for,
 * how it is marked as seen, and the steps it leads through. Small helpers build the steps, so an
 * entry names only what differs from the usual. A step either asks for a certain swap, explains
 * something or has a booster used. The table is built at the first call of lessons(), and later
 * calls hand out the same list.
 */
#include "board/tutorials/lessons.h"

#include "core/text_ids.h"
#include "economy/inventory.h"
#include "economy/parallel_events.h"

namespace {

using Cells = std::vector<LessonCell>;
using Hand = TutorialData::Swap;

// What a swapping step may leave out: only the layout has to be given. Entries name the fields,
// and the language wants them in this order: layout, closeDelay, hand, cells.
struct Look {
  int layout;
  float closeDelay = 0.35f;
  Hand hand = {};
  Cells cells = {};
};

// The values are given by position, so this line depends on the order of the fields in LessonStep.
// In the swaps below, forced names two cells, each as row * 9 + column: "31 40 1" stands for
// column 4, row 3 and column 4, row 4. The hand shows the same two cells and also the direction,
// which may run against the order in forced, as in "31 32 1" with the hand going from column 5 to
// 4.
LessonStep swapping(TextId text, const char* forced, Look look) {
  return {TUTORIAL_MOVE, text, look.layout, look.closeDelay, forced, look.hand, std::move(look.cells)};
}

// Forces no move and shows no hand; the board gives no hints during such a step.
LessonStep telling(TextId text, int layout, Cells cells = {}) {
  return {.type = TUTORIAL_INFO, .text = text, .layout = layout, .closeDelay = 0.3f, .cells = std::move(cells)};
}

// A booster aimed at one cell names that cell twice: "67 67 2" is 7 * 9 + 4, the cell {4, 7} that
// is lit up. The glove writes its two cells as column and row instead, "4,4 4,7 2". The closing
// delay stays at the default of LessonStep.
LessonStep boosting(TutorialType type, TextId text, const char* forced, int layout, Cells cells) {
  return {.type = type, .text = text, .layout = layout, .forced = forced, .cells = std::move(cells)};
}

// A booster's lesson is on the level that unlocks it.
Lesson unlocking(ItemType booster, bool TutorialManager::*stored, std::vector<LessonStep> steps) {
  // The level is asked from the inventory and not written down here, so the lesson follows the
  // booster if its level is changed. The flag is passed as a pointer to a member, which names it
  // without needing a TutorialManager while the table is built.
  return {.level = BoosterManager::levelToUnlockBooster(booster),
          .stored = stored,
          .unlocks = booster,
          .steps = std::move(steps)};
}

// Rectangles of cells, each from its upper left to its lower right one.
Cells areas(std::initializer_list<std::pair<LessonCell, LessonCell>> corners) {
  // Both corners belong to the rectangle: {1, 5} to {3, 7} gives nine cells, and two equal corners
  // give one. The cells come row by row. Corners in the wrong order give none, and cells in two
  // overlapping rectangles are listed twice.
  Cells cells;
  for (auto [first, last] : corners) {
    for (int row = first.row; row <= last.row; ++row) {
      for (int column = first.column; column <= last.column; ++column) cells.push_back({column, row});
    }
  }
  return cells;
}

// From column 4, row 3 to the cell below it; it goes with the forced move "31 40 1".
constexpr Hand downIntoTheMiddle{4, 3, 4, 4};

// clang-format off
std::vector<Lesson> table() {
  using namespace text;
  using Seen = TutorialManager;
  // A level alone does not identify a lesson: level 1 stands here three times, once without events
  // and twice with different ones, so the events must be compared too. The lessons for events come
  // last. A new swap has to keep forced and hand on the same two cells, or the hand would show a
  // move other than the forced one.
  return {
    {.level = 1, .shown = {0}, .steps = {
      swapping(lessonMatchThree, "31 40 1", {.layout = 5, .hand = downIntoTheMiddle}),
      swapping(lessonDiagonal, "41 49 1", {.layout = 5, .hand = {5, 4, 4, 5}, .cells = {{4, 4}}})}},
    {.level = 2, .shown = {1}, .steps = {
      swapping(lessonStriped, "38 39 1", {.layout = 4, .closeDelay = 1, .hand = {2, 4, 3, 4}}),
      swapping(lessonGiftBomb, "22 31 1", {.layout = 5, .closeDelay = 0.75f, .hand = {4, 2, 4, 3}})}},
    {.level = 3, .shown = {2}, .steps = {
      swapping(lessonSquare, "31 32 1", {.layout = 11, .closeDelay = 0.75f, .hand = {5, 3, 4, 3}}),
      swapping(lessonMystery, "49 58 1", {.layout = 11, .hand = {4, 6, 4, 5}, .cells = {{4, 4}}})}},
    {.level = 5, .shown = {3}, .steps = {
      swapping(lessonColorGift, "31 40 1", {.layout = 5, .hand = downIntoTheMiddle}),
      swapping(lessonUseColorGift, "40 49 1", {.layout = 5, .hand = {4, 4, 4, 5}})}},
    {.level = 6, .shown = {4}, .steps = {
      telling(lessonDonut, 5, areas({{{1, 5}, {3, 7}}, {{5, 5}, {7, 7}}}))}},
    {.level = 9, .shown = {5}, .steps = {
      swapping(lessonDucks, "49 58 1", {.layout = 5, .hand = {4, 5, 4, 6}})}},
    unlocking(ITEM_MINEBUG, &Seen::isTutMinebug, {
      boosting(TUTORIAL_HAMMER, lessonHammer, "67 67 2", 0, {{4, 7}})}),
    {.level = 12, .shown = {6}, .steps = {
      swapping(lessonGiftTraps, "4 13 1", {.layout = 1, .hand = {4, 0, 4, 1}})}},
    unlocking(ITEM_UNDO, &Seen::isTutUndo, {
      swapping(lessonAnyMove, "58 67 1", {.layout = 5, .closeDelay = 0.15f}),
      boosting(TUTORIAL_UNDO, lessonUndo, nullptr, 3, {{7, 3}, {8, 4}, {7, 5}})}),
    {.level = 15, .shown = {7}, .steps = {
      swapping(lessonSquirrels, "31 40 1", {.layout = 1, .hand = downIntoTheMiddle, .cells = {{3, 5}, {4, 5}, {5, 5}}})}},
    unlocking(ITEM_ROW, &Seen::isTutRow, {
      boosting(TUTORIAL_ROW, lessonRowCleaner, "76 76 2", 0, {{4, 8}})}),
    {.level = 19, .shown = {8}, .steps = {
      swapping(lessonWraps, "31 40 1", {.layout = 1, .hand = downIntoTheMiddle})}},
    unlocking(ITEM_COLUMN, &Seen::isTutColumn, {
      boosting(TUTORIAL_COLUMN, lessonColumnCleaner, "40 40 2", 0, {{4, 4}})}),
    {.level = 22, .shown = {9}, .steps = {
      swapping(lessonFirework, "58 59 1", {.layout = 4, .hand = {5, 6, 4, 6}, .cells = {{4, 4}, {4, 8}}})}},
    unlocking(ITEM_GRAPPLE, &Seen::isTutGrapple, {
      boosting(TUTORIAL_GLOVE, lessonGlove, "4,4 4,7 2", 12, {{4, 4}, {4, 7}, {4, 8}})}),
    unlocking(ITEM_KIND, &Seen::isTutKind, {
      boosting(TUTORIAL_BUCKET, lessonColorBucket, "40 40 2", 0, {{4, 4}})}),
    {.level = 30, .shown = {11}, .steps = {
      telling(lessonEvilBear, 2)}},
    {.level = 51, .shown = {12}, .steps = {
      swapping(lessonColoredWraps, "20 21 1", {.layout = 1, .hand = {3, 2, 2, 2}}),
      swapping(lessonOnceMore, "23 24 2", {.layout = 1, .hand = {6, 2, 5, 2}})}},
    {.level = 91, .shown = {13}, .steps = {
      swapping(lessonBunnies, "31 40 1", {.layout = 5, .hand = downIntoTheMiddle,
               .cells = areas({{{3, 5}, {5, 5}}, {{2, 6}, {6, 6}}, {{1, 7}, {7, 7}}, {{0, 8}, {8, 8}}})})}},
    {.level = 181, .shown = {14}, .steps = {
      swapping(lessonPanda, "22 31 1", {.layout = 1, .closeDelay = 0.3f, .hand = {4, 2, 4, 3},
               .cells = areas({{{4, 2}, {4, 2}}, {{3, 3}, {5, 4}}})})}},
    {.level = 211, .shown = {15, 16}, .steps = {
      swapping(lessonTrains, "31 40 1", {.layout = 5, .closeDelay = 0.3f, .hand = downIntoTheMiddle,
               .cells = areas({{{4, 3}, {4, 3}}, {{3, 4}, {5, 5}}})})}},
    {.level = 301, .shown = {19}, .steps = {
      swapping(lessonDiscoBalls, "1 10 1", {.layout = 1, .closeDelay = 0.3f, .hand = {1, 0, 1, 1}, .cells = {{1, 2}}})}},
    {.level = 331, .shown = {20}, .steps = {
      swapping(lessonFireflies, "4 13 1", {.layout = 13, .closeDelay = 0.3f, .hand = {4, 0, 4, 1},
               .cells = {{4, 2}, {4, 7}}})}},
    {.level = 391, .shown = {21}, .steps = {
      swapping(lessonJam, "31 40 1", {.layout = 1, .closeDelay = 0.3f, .hand = downIntoTheMiddle})}},

    {.level = 1, .events = {EVENT_MAGIC_FOREST}, .shown = {16, 15}, .steps = {
      swapping(lessonTrains, "31 40 1", {.layout = 1, .hand = downIntoTheMiddle, .cells = {{3, 5}, {4, 5}, {5, 5}}})}},
    {.level = 4, .events = {EVENT_FIREWORK}, .shown = {17}, .steps = {
      swapping(lessonKeys, "38 39 1", {.layout = 4, .hand = {2, 4, 3, 4}, .cells = {{4, 4}, {4, 5}}})}},
    {.level = 1, .events = {EVENT_FIREWORK, EVENT_MOON}, .shown = {18}, .steps = {
      swapping(lessonWantedGifts, "58 67 1", {.layout = 5, .hand = {4, 6, 4, 7}})}},
    {.level = 17, .events = {EVENT_FIREWORK, EVENT_MOON}, .shown = {20}, .steps = {
      swapping(lessonFirework, "65 66 1", {.layout = 4, .hand = {3, 7, 2, 7}, .cells = {{2, 5}, {2, 8}}})}},
  };
}
// clang-format on

}  // namespace

// Built once and kept until the program ends, so the view and references into it stay valid. The
// unlock levels of the boosters are therefore asked a single time, at the first call.
std::span<const Lesson> lessons() {
  static const std::vector<Lesson> all = table();
  return all;
}
