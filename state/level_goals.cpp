// The goals of a level as the player sees them: pictures, counts and what kind of level it is.
#include <algorithm>

#include "state/above.h"
#include "state/line_words.h"
#include "state/shared_game_data.h"

namespace {

// Turns the lines of the loaded level into the goals, icons and lose cause kept in meta.
// parsek3Meta walks the lines and hands each goal's code to lookOf, which asks shownAs whether the
// level shows that piece as another, then tries the table of own looks, and at last builds a
// picture name from the code. The answers depend on the lines and reskin flags of the level loaded
// at that moment, so these must be in place first.
struct GoalLook {
  int kind;
  std::string mainIcon, picture;
};

constexpr const char* gifts = "gamePlayIcons/unwrap.png";

// By the rules engine's code, or by what the piece is in this level. All other goals look like the piece itself.
constexpr struct {
  // Compared with what shownAs returns, so names such as firefly or moon key must be spelt the
  // same in both places.
  std::string_view goal;
  int kind;
  const char *mainIcon, *picture;
} ownLooks[] = {
    {"s", GOAL_KIND_SCORE, "gamePlayIcons/stars.png", "objectb.png"},
    {"k", GOAL_KIND_GOLD, "objectk.png", "objectk.png"},
    {"g", GOAL_KIND_GHOSTS, "object#.png", "object#.png"},
    {"p", GOAL_KIND_PUMPKINS, "pump3.png", "pump3.png"},
    {"el", GOAL_KIND_JELLY, "objectl.png", "objectl.png"},
    {"jam", GOAL_KIND_JAM, "choco.png", "choco.png"},
    {"eegg", GOAL_KIND_EGGS, "objecteg.png", "objecteg.png"},
    {"squirrel", GOAL_KIND_SQUIRRELS, "robix_objective.png", "robix_objective.png"},
    {"etede", GOAL_KIND_KEYS, "keysObjective.png", "keysObjective.png"},
    {"moon key", GOAL_KIND_KEYS, "moon/keysObjective.png", "moon/keysObjective.png"},
    {"doughnut", GOAL_KIND_TEDDIES, "koufetta.png", "objectiveCandy.png"},
    {"cake", GOAL_KIND_CAKES, "objectiveCake.png", "objectiveCake.png"},
    {"ebee", GOAL_KIND_BEES, "bee_objective.png", "bee_objective.png"},
    {"firefly", GOAL_KIND_BEES, "objectiveFireFly.png", "objectiveFireFly.png"},
    {"eice", GOAL_KIND_ICE, "empty.png", "ice_objective.png"},
    {"eiccr", GOAL_KIND_TRAINS, "creature.png", "creature.png"},
    {"ftedd", GOAL_KIND_COLOUR_OR_ORDER, gifts, "carrottaki.png"},
    {"emosh", GOAL_KIND_COLOUR_OR_ORDER, gifts, "objectiveMosh.png"},
    {"e//", GOAL_KIND_COLOUR_OR_ORDER, gifts, "objectiveStripes.png"},
    {"e/+", GOAL_KIND_COLOUR_OR_ORDER, gifts, "objectiveStripeBomb.png"},
    {"e^/", GOAL_KIND_COLOUR_OR_ORDER, gifts, "objectiveCbombStripe.png"},
    {"e^+", GOAL_KIND_COLOUR_OR_ORDER, gifts, "objectiveCbombBomb.png"},
    {"e++", GOAL_KIND_COLOUR_OR_ORDER, gifts, "objectiveBombBomb.png"},
    {"e^^", GOAL_KIND_COLOUR_OR_ORDER, gifts, "objectiveCbombCbomb.png"},
};

// Some pieces are others in some levels.
std::string_view shownAs(std::string_view code, const LoadedLevel& level) {
  // Bound by position, so the order of the flags matters here.
  const auto [boxes, sweets, turntables] = level.reskinFlags;
  if (code == "eegg" && boxes) return "squirrel";
  if (code == "ebee") {
    auto isFirefly = [](std::string_view line) { return LineWords(line)[2] == "bee,,1"; };
    return std::ranges::any_of(level.levelMetaLines, isFirefly) ? "firefly" : code;
  }
  // From here on the code is etede, which has several reskins: sweets win over turntables, and
  // both over the moon event.
  if (code != "etede") return code;
  if (sweets) return "doughnut";
  if (turntables) return "cake";
  constexpr int moonEvent = 7;
  return above::getIsParallel() && above::getParallelEventNum() == moonEvent ? "moon key" : code;
}

// Gives 0 behind the end, which matches no sign or letter asked for, so short and empty codes need
// no checks of their own.
char letter(std::string_view word, size_t at) { return at < word.size() ? word[at] : 0; }

const char* snailIcon(char sign) {
  switch (sign) {
    case '%':
      return "gamePlayIcons/ancient_snail.png";
    case '&':
      return "gamePlayIcons/vampire_snail.png";
    case '_':
      return "gamePlayIcons/himalaya_snails.png";
    case '@':
      return "gamePlayIcons/snails.png";
    default:
      return nullptr;
  }
}

GoalLook lookOf(std::string_view code, const LoadedLevel& level) {
  const std::string_view goal = shownAs(code, level);
  for (const auto& own : ownLooks)
    if (own.goal == goal) return {own.kind, own.mainIcon, own.picture};

  // Takes up to two letters behind the first: ea gives objecta.png. The min keeps substr from
  // throwing on an empty code.
  const std::string picture = "object" + std::string(code.substr(std::min<size_t>(1, code.size()), 2)) + ".png";
  // Plain el was found in the table, so this is for longer codes: elb becomes a jelly with the
  // picture objectlb.png.
  if (letter(code, 1) == 'l') return {GOAL_KIND_JELLY, "gamePlayIcons/color_jellies.png", picture};
  const bool creature = letter(code, 0) == 'c';
  // The sign of a snail may be the second or the third letter; the second is tried first.
  const char* snail = snailIcon(letter(code, 1));
  if (!snail) snail = snailIcon(letter(code, 2));
  if (creature)
    return {GOAL_KIND_CREATURES, snail ? "gamePlayIcons/popupsakkinc.png" : "gamePlayIcons/popupsakkin.png", picture};
  return {GOAL_KIND_COLOUR_OR_ORDER, snail ? snail : gifts, picture};
}

}  // namespace

std::string SharedGameData::goalPicture(std::string_view code) const { return lookOf(code, *this).picture; }

void SharedGameData::parsek3Meta() {
  // All lines are split beforehand, since a score goal looks for the moves and time lines wherever
  // they stand.
  std::vector<LineWords> lines(levelMetaLines.begin(), levelMetaLines.end());
  auto goalLine = [&](std::string_view name) {
    return std::ranges::find_if(lines, [=](const LineWords& words) { return words[1] == "goal" && words[2] == name; });
  };
  // Appends to meta.goals, which resetAndInitMeta has emptied, but overwrites kind and main icon,
  // so the last goal decides these.
  auto goal = [&](std::string_view code, int count) {
    GoalLook look = lookOf(code, *this);
    meta.goalKind = look.kind;
    meta.mainIcon = look.mainIcon;
    meta.goals.push_back({std::string(code), look.picture, count});
  };

  meta.hasBoss = false;
  meta.bossValues.fill(-1);
  for (const LineWords& words : lines) {
    std::string_view verb = words[1], what = words[2], code = words[3];
    int third = words.number(3), fourth = words.number(4);

    if (what == "score" && third >= 1) {
      auto moves = goalLine("moves"), time = goalLine("time");
      // A moves goal of 0 means playing against the clock: with time 60 the limit becomes 60.
      // Without a moves line the level is not timed, and without a time line the limit is 0.
      bool timed = moves != lines.end() && moves->number(3) == 0;
      goal("s", third);
      // Must follow the call of goal, which has just set the kind for plain scores.
      if (timed) meta.goalKind = GOAL_KIND_TIMED_SCORE;
      meta.goalMode = timed ? LOSE_CAUSE_TIME : LOSE_CAUSE_NONE;
      meta.timeLimit = timed && time != lines.end() ? time->number(3) : 0;
    } else if (verb == "goal" && what == "gold" && third >= 1) {
      goal("k", third);
    } else if (verb == "goal" && what == "ghost" && (third == -1 || third >= 1)) {
      goal("g", third);
      // -1 stands for all ghosts and stays as the count of the goal.
      if (third == -1) meta.goalKind = GOAL_KIND_ALL_GHOSTS;
    } else if (verb == "supp" && what == "pumpkin" && third >= 1) {
      goal("p", third);
    } else if (verb == "goal" && what == "color" && fourth >= 1) {
      // The digit of the colour becomes a letter: 0 gives ea, 1 gives eb.
      goal(std::string{'e', char(letter(code, 0) + 'a' - '0')}, fourth);
      meta.goalMode = 0;
    } else if (verb == "goal" && what == "order" && (fourth >= 1 || code == "jam")) {
      // An order needs a count of at least 1, except jam, which is taken with whatever count it
      // has.
      goal(code, fourth);
      meta.goalMode = 0;
    } else if (verb == "boss") {
      meta.hasBoss = true;
      // The values are words 2 to 6. The last two may be left out and are then 1.
      for (size_t n = 0; n < 5; ++n) meta.bossValues[n] = n < 3 || !words[n + 2].empty() ? words.number(n + 2) : 1;
    }
  }

  // Bees set the kind wherever their line stands. The list holds the code as written, so ebee is
  // sought even where fireflies are shown; those also take over the main icon.
  if (std::ranges::find(meta.goals, "ebee", &LevelGoal::code) != meta.goals.end()) {
    meta.goalKind = GOAL_KIND_BEES;
    if (shownAs("ebee", *this) == "firefly") meta.mainIcon = goalPicture("ebee");
  }
  if (meta.goals.empty()) meta.goalKind = meta.goalMode = 0;
  // Copied after the loop, as a later colour or order goal can take back the mode of a timed
  // score.
  meta.loseCause = meta.goalMode;
}
