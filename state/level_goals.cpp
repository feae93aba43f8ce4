// The goals of a level as the player sees them: icons, counts and what kind of level it is.
#include <algorithm>

#include "state/above.h"
#include "state/line_words.h"
#include "state/shared_game_data.h"

namespace {

// Ordered pieces that have a picture and a kind of their own.
struct Ordered {
  const char* code;
  int kind;
  const char *mainIcon, *icon;
};
constexpr Ordered eggs = {"eegg", GOAL_KIND_EGGS, "objecteg.png", "objecteg"};
constexpr Ordered squirrels = {"eegg", GOAL_KIND_SQUIRRELS, "robix_objective.png", "robix_objective"};
constexpr Ordered keys = {"etede", GOAL_KIND_KEYS, "keysObjective.png", "keysObjective"};
constexpr Ordered moonKeys = {"etede", GOAL_KIND_KEYS, "moon/keysObjective.png", "moon/keysObjective"};
constexpr Ordered teddies = {"etede", GOAL_KIND_TEDDIES, "koufetta.png", "objecttedr"};
constexpr Ordered cakes = {"etede", GOAL_KIND_CAKES, "objectiveCake.png", "objectiveCake"};
constexpr Ordered others[] = {
    {"eice", GOAL_KIND_ICE, "empty.png", "objectice"},
    {"eiccr", GOAL_KIND_TRAINS, "creature.png", "creature"},
    {"ebee", GOAL_KIND_BEES, "bee_objective.png", "bee_objective"},
};

const Ordered* findOrdered(std::string_view code, const std::array<bool, 3>& reskin) {
  if (code == eggs.code) return reskin[0] ? &squirrels : &eggs;
  if (code == keys.code) {
    if (reskin[1]) return &teddies;
    if (reskin[2]) return &cakes;
    constexpr int moonEvent = 7;
    bool moon = above::getIsParallel() && above::getParallelEventNum() == moonEvent;
    return moon ? &moonKeys : &keys;
  }
  auto found = std::ranges::find(others, code, &Ordered::code);
  return found == std::end(others) ? nullptr : found;
}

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

char letter(std::string_view word, size_t at) { return at < word.size() ? word[at] : 0; }

}  // namespace

void SharedGameData::parsek3Meta() {
  std::vector<LineWords> lines(levelMetaLines.begin(), levelMetaLines.end());
  auto first = [&](auto&& fits) { return std::ranges::find_if(lines, fits); };
  auto goalLine = [&](std::string_view name) {
    return first([=](const LineWords& words) { return words[1] == "goal" && words[2] == name; });
  };
  auto goal = [&](int kind, std::string_view code, const std::string& icon, int count, const std::string& mainIcon) {
    meta.goalKind = kind;
    meta.mainIcon = mainIcon;
    meta.objectiveCodes.emplace_back(code);
    meta.objectiveIcons.push_back(icon);
    meta.objectiveCounts.push_back(count);
  };
  auto orderedPiece = [&](std::string_view code, int count) {
    if (const Ordered* ordered = findOrdered(code, reskinFlags))
      return goal(ordered->kind, code, std::string(ordered->icon) + ".png", count, ordered->mainIcon);

    bool creature = letter(code, 0) == 'c';
    std::string mainIcon = creature ? "gamePlayIcons/popupsakkin.png" : "gamePlayIcons/unwrap.png";
    for (size_t at : {2, 1}) {
      if (const char* snail = snailIcon(letter(code, at)))
        mainIcon = creature ? "gamePlayIcons/popupsakkinc.png" : snail;
    }
    std::string name(code.substr(std::min<size_t>(1, code.size()), 2));
    goal(creature ? GOAL_KIND_CREATURES : GOAL_KIND_COLOUR_OR_ORDER, code, "object" + name + ".png", count, mainIcon);
  };

  meta.hasBoss = false;
  meta.bossValues.fill(-1);
  for (size_t i = 0; i < lines.size(); ++i) {
    const LineWords& words = lines[i];
    std::string_view verb = words[1], what = words[2], code = words[3];
    int third = words.number(3), fourth = words.number(4);

    if (what == "score" && third >= 1) {
      auto moves = goalLine("moves"), time = goalLine("time");
      bool timed = moves != lines.end() && moves->number(3) == 0;
      meta.goalMode = timed ? 2 : 0;
      meta.timeLimit = timed && time != lines.end() ? time->number(3) : 0;
      goal(timed ? GOAL_KIND_TIMED_SCORE : GOAL_KIND_SCORE, "s", "objectb.png", third, "gamePlayIcons/stars.png");
    } else if (verb == "goal" && what == "gold" && third >= 1) {
      goal(GOAL_KIND_GOLD, "k", "objectk.png", third, "objectk.png");
    } else if (verb == "goal" && what == "ghost" && (third == -1 || third >= 1)) {
      goal(third == -1 ? GOAL_KIND_ALL_GHOSTS : GOAL_KIND_GHOSTS, "g", "object#.png", third, "object#.png");
    } else if (verb == "supp" && what == "pumpkin" && third >= 1) {
      goal(GOAL_KIND_PUMPKINS, "p", "pump3.png", third, "pump3.png");
      auto patch = std::find_if(lines.begin() + i, lines.end(),
                                [](const LineWords& words) { return words[1] == "l1" && words[2] == "pump"; });
      meta.objectiveCounts.push_back(
          patch == lines.end() ? 0 : int(std::ranges::count(levelMetaLines[patch - lines.begin()], ',')));
    } else if (verb == "goal" && what == "order" && code == "el" && fourth >= 1) {
      goal(GOAL_KIND_JELLY, code, "objectl.png", fourth, "objectl.png");
    } else if (verb == "goal" && what == "order" && letter(code, 1) == 'l' && fourth >= 1) {
      goal(GOAL_KIND_JELLY, code, "objectl" + std::string(code.substr(2, 1)) + ".png", fourth,
           "gamePlayIcons/color_jellies.png");
    } else if (verb == "goal" && what == "order" && code == "jam") {
      goal(GOAL_KIND_JAM, code, "objectjam.png", fourth, "choco.png");
    } else if (verb == "goal" && what == "color" && fourth > 0) {
      meta.goalMode = 0;
      std::string colour(1, char(letter(code, 0) + 'a' - '0'));
      goal(GOAL_KIND_COLOUR_OR_ORDER, "e" + colour, "object" + colour + ".png", fourth, "gamePlayIcons/unwrap.png");
    } else if (verb == "goal" && what == "order" && fourth > 0) {
      meta.goalMode = 0;
      orderedPiece(code, fourth);
    } else if (verb == "boss") {
      meta.hasBoss = true;
      for (size_t n = 0; n < 5; ++n) meta.bossValues[n] = n < 3 || !words[n + 2].empty() ? words.number(n + 2) : 1;
    }
  }

  auto& icons = meta.objectiveIcons;
  if (std::ranges::find(icons, "bee_objective.png") != icons.end()) meta.goalKind = GOAL_KIND_BEES;
  auto showInstead = [&](const char* icon, auto&& fits) {
    if (!icons.empty() && first(fits) != lines.end()) meta.mainIcon = icons[0] = icon;
  };
  if (meta.goalKind == GOAL_KIND_BEES)
    showInstead("objectiveFireFly.png", [](const LineWords& words) { return words[2] == "bee,,1"; });
  if (meta.goalKind == GOAL_KIND_KEYS)
    showInstead("objectiveCake.png",
                [](const LineWords& words) { return words[2].find("tede,,3") != std::string_view::npos; });
  if (icons.empty()) meta.goalKind = meta.goalMode = 0;
  meta.loseCause = meta.goalMode;
}
