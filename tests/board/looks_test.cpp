// What happens while a look plays. That the board is right afterwards is shown_test's matter.
#include <algorithm>
#include <cmath>
#include <functional>
#include <iterator>
#include <optional>
#include <set>

#include "app/kit/characters.h"
#include "board/pieces/effects.h"
#include "board/pieces/looks.h"
#include "board/scene/game_scene.h"
#include "host/board_steps.h"
#include "state/shared_game_data.h"
#include "tests/game.h"

using namespace stage;

namespace {

constexpr int ID = 5000;  // of a piece that the engine does not know
constexpr float rest = GameScene::pieceScale;

// Puts pieces of the test's own onto a running board and calls their looks directly. The engine
// has no part in them, so a test checks pictures, positions and nodes, and has to remove the
// pieces that stay.
struct Looks : Game {
  using Game::Game;
  // The spy set in open() holds this fixture, so it has to be taken away before the fixture is
  // gone.
  ~Looks() override { audio::spy({}); }

  // Listening starts last, so the sounds of a first opening are not in heard. When a test opens a
  // second board the earlier spy is still there, and heard has to be cleared by hand. A failed
  // ASSERT returns from here but does not end the test.
  void open(const std::vector<std::string>& lines = {}) {
    openBoard(*this, lines);
    ASSERT_TRUE(awaitTurn(*this));
    pass(3);
    runningBoard()->resetHint();
    audio::spy([this](const std::string& file, bool) { heard += file + " "; });
  }

  // The board finds a piece by its id, so two pieces that are there at once need different ids,
  // and an id is free again after dieCallback() or after the piece has left.
  object* put(const std::string& word, Cell cell = {4, 4}, int id = ID) {
    runningBoard()->createMonster(word, id, false);
    object* piece = runningBoard()->piece(id);
    piece->put(cell.col, cell.row);
    return piece;
  }

  // Where the sprite of the HUD with this picture was last seen.
  std::optional<Vec2> lastSeen(const std::string& frame, float seconds) {
    std::optional<Vec2> seen;
    // The answer is false on purpose: passUntil then runs for the whole time and calls this as a
    // probe. What remains in seen is the last position at which the sprite was shown, or nothing
    // if it was not shown at all. The objectives board is left out because its icons can have the
    // same picture as what flies to them.
    const auto watch = [&] {
      for (const Sprite* sprite : sprites(runningBoard()->hudLayer, frame, true))
        if (sprite->shown() && !isPartOf(sprite, runningBoard()->objectivesBoard))
          seen = sprite->toWorld(sprite->centre());
      return false;
    };
    passUntil(watch, seconds);
    return seen;
  }

  // Climbs through the parents until it meets whole or runs out of nodes. A node counts as part of
  // itself.
  static bool isPartOf(const Node* node, const Node* whole) {
    return node && (node == whole || isPartOf(node->parent(), whole));
  }

  // Matches the beginning of the picture's name, so "objecta" also finds "objecta+.png", and an
  // empty beginning finds every sprite with a picture. The parent itself is not looked at. With
  // deep, a sprite comes before those below it.
  static std::vector<Sprite*> sprites(const Node* parent, std::string_view frameStart, bool deep = false) {
    std::vector<Sprite*> found;
    for (Node* child : parent->children()) {
      auto* sprite = dynamic_cast<Sprite*>(child);
      if (sprite && sprite->picture() && sprite->picture().name().starts_with(frameStart)) found.push_back(sprite);
      if (deep) std::ranges::copy(sprites(child, frameStart, true), std::back_inserter(found));
    }
    return found;
  }

  // Counts the direct children of the scene and of the HUD without the pieces. Tests compare it
  // before and after a look to see whether an effect left a node behind, and pieces that were put
  // on the board in between do not disturb the count.
  static size_t looseNodes() {
    const GameScene* board = runningBoard();
    return board->children().size() - board->pieces.size() + board->hudLayer->children().size();
  }

  std::string heard;
};

// On a tablet the board is scaled and the HUD is not.
struct LooksOnATablet : Looks {
  LooksOnATablet() : Looks({.width = 768, .height = 1024}) {}
};

// A flight begins in a cell of the scaled board and ends at an icon in the unscaled HUD, so a
// mistake between the two coordinate systems shows here. Both ends are therefore compared in world
// coordinates.
TEST_F(LooksOnATablet, WhatIsCollectedFliesToTheIconOfItsGoal) {
  // Each row has the goals of the level, the piece that leaves, the picture that should fly, the
  // icon it should reach and the sound it should make. Where two goals are given, the right one
  // has to be picked: "a|" goes to "e/" although "ea" comes first, while "a+" goes to "ea".
  const struct {
    std::vector<std::string> level;
    const char *word, *frame, *icon, *sound;
  } flights[] = {
      {{"goal order eb 9", "goal order ea 9"}, "a", "objecta.png", "ea", ""},
      {{"goal order ea 9", "goal order e/ 9"}, "a|", "objecta|.png", "e/", ""},
      {{"goal order eb 9", "goal order ea 9"}, "a+", "objecta+.png", "ea", ""},
      {{"goal order eb 9", "goal order ea 9"}, "a35", "objectabomb.png", "ea", ""},
      {{"goal order e@ 9"}, "c@", "objectc@.png", "e@", ""},
      {{"goal order eegg 9"}, "egg@,4", "egg.png", "eegg", ""},
      {{"goal order eegg 9", "flags reskin 1"}, "egg@,4", "robix_objective.png", "eegg", "robbixObj"},
      {{"goal order etede 9"}, "tede,,,1,1", "keys.png", "etede", "carrotObj"},
      {{"goal order etede 9"}, "tede,,,2,1", "keys.png", "etede", "carrotObj"},
      {{"goal order ftedd 9"}, "tedd1", "carrot.png", "ftedd", ""},
  };
  for (const auto& flight : flights) {
    SCOPED_TRACE(flight.word);
    open(flight.level);
    put(flight.word, {2, 6})
        ->away({.cell = {2, 6}, .source = {0, 6}, .mode = 'm', .code = flight.word, .flyToGoal = true}, {1, 3});
    const std::optional<Vec2> end = lastSeen(flight.frame, 3);
    ASSERT_TRUE(end);
    EXPECT_LT((*end - goalIcon(flight.icon)->worldPosition()).length(), 10);
    EXPECT_NE(heard.find(flight.sound), heard.npos);
    EXPECT_FALSE(runningBoard()->piece(ID));
  }
}

TEST_F(Looks, AStraightCarrotShrinksIntoItsIcon) {
  open({"goal order ftedd 9"});
  for (const Cell step : {Cell{1, 0}, Cell{0, 1}}) {
    // Six pieces with the ids ID to ID + 5 lie in a line from cell 2,2: first in the columns 2 to
    // 7 of row 2, then in the rows 2 to 7 of column 2. The animation is told just the first cell
    // and the word, and has to find the direction itself.
    for (int i = 0; i < 6; ++i) put("tedd1", {2 + step.col * float(i), 2 + step.row * float(i)}, ID + i);
    carrotAwayAnimation({2, 2}, "tedd1");
    pass(1.25f);
    const auto cells = sprites(runningBoard()->hudLayer, "carrot.png", true);
    // This search does not leave out the objectives board as lastSeen() does, so there may be more
    // than the six flying parts.
    EXPECT_GE(cells.size(), 6u);
    for (const Sprite* cell : cells)
      EXPECT_LT((cell->worldPosition() - goalIcon("ftedd")->worldPosition()).length(), 20);
    // The first carrot has to be gone before the next direction uses the same ids again.
    pass(1);
  }
}

TEST_F(Looks, NothingFliesWhileTheColourBucketCollects) {
  open({"goal order ea 9"});
  // The removal below still asks for flyToGoal. The slot in use is what has to hold the flight
  // back, so lastSeen() must come back empty.
  runningBoard()->slot(ITEM_KIND).inUse = true;
  put("a")->away({.cell = {4, 4}, .source = {}, .mode = 'm', .code = "a", .flyToGoal = true}, {0, 3});
  EXPECT_FALSE(lastSeen("objecta.png", 2));
}

TEST_F(Looks, ThePandaChewsWhatTheBossDoesNotGetIntoHisEye) {
  const object::Removal doughnut{.cell = {4, 4}, .source = {}, .mode = 'm', .code = "tede,,,1,1"};
  open({"flags reskin 2", "goal order etede 9"});
  const Node* head = runningBoard()->shelfCharacter->child(part::pandaHead);
  put(doughnut.code)->away(doughnut, {0, 3});
  // Times the meal in three steps. At 1.2 seconds the sweet is at the mouth, which is open; at 2
  // the cheeks are full and the chewing has been heard; at 3 the ordinary mouth is back and the
  // head has its own scale.
  const Vec2 end = lastSeen("koufetta.png", 1.2f).value();
  EXPECT_LT((end - head->child(part::pandaMouth)->worldPosition()).length(), 5);
  EXPECT_TRUE(head->child(part::pandaHungryMouth)->visible);
  pass(0.8f);
  EXPECT_TRUE(head->child(part::pandaCheeks)->visible);
  EXPECT_NE(heard.find("bunnyChew"), heard.npos);
  pass(1);
  EXPECT_TRUE(head->child(part::pandaMouth)->visible);
  EXPECT_EQ(head->scale, Scale(1));

  for (const char* boss : {"boss 1 1 1 1 5", "boss 4 1 1 0 5"}) {
    open({"flags reskin 2", "goal order etede 9", boss});
    // The spy of the board before this one also heard the new board open, and the check below
    // wants silence from the flight alone.
    heard.clear();
    put(doughnut.code)->away(doughnut, {0, 3});
    EXPECT_LT((lastSeen("koufetta.png", 3).value() - goalIcon("etede")->worldPosition()).length(), 5) << boss;
    EXPECT_EQ(heard, "");
  }
}

TEST_F(Looks, DebrisFliesAwayFromWhereTheHitCameFrom) {
  open({"flags reskin 2"});
  const struct {
    const char *word, *debris;
    size_t count;
  } breaks[] = {{"!", "object!.png", 1}, {"/", "enslaved_", 2}, {"l", "objectlexplosion/", 11}};
  for (const auto& [word, debris, count] : breaks) {
    for (const float sourceCol : {0.f, 8.f}) {
      put(word)->away({.cell = {4, 4}, .source = {sourceCol, 4}, .mode = '-', .code = word}, {0, 3});
      // After 0.8 seconds the debris is still in the air and can be counted. The further second
      // after the checks lets it vanish, so that the next hit is not counted together with this
      // one.
      pass(0.8f);
      const auto flying = sprites(runningBoard(), debris);
      EXPECT_EQ(flying.size(), count) << word;
      // A hit from column 0 has to drive the debris to the right of column 4, and one from column
      // 8 to its left. Both sides of the comparison are true in the first case and false in the
      // second.
      for (const Sprite* part : flying) EXPECT_EQ(part->position.x > boardPoint({4, 4}).x, sourceCol < 4) << word;
      pass(1);
    }
  }
}

TEST_F(Looks, EveryKindLeavesInEveryWayAndComesBackAsItWas) {
  open();
  const size_t before = looseNodes();
  const std::string words[] = {"a",    "b-",    "c|",    "d+",    "e'",     "a`",     "a@",      "b%",
                               "c&",   "d_",    "a8",    "^",     "cbb",    "o",      "k",       "!",
                               "g",    "golw",  "golm",  "#",     "/",      "s",      "web",     "web1",
                               "l",    "lA",    "jam",   "ice,2", "iccr,2", "ictl1",  "q",       "q,1",
                               "cblk", "scrw1", "tedd1", "mosh",  "pata",   "egg@,4", "ice,1,6", "tede,,,1,2"};
  for (const char mode : std::string_view("-m*x/kG")) {
    // Filled in the forward round from new pieces and read in the reverse round, so the index has
    // to follow the order of words in both.
    std::vector<Scale> scales;
    for (const bool reverse : {false, true}) {
      // The 40 words get the ids 5000 to 5039 in order, which is how the loop after the wait finds
      // the piece for a word again. The forward round must leave none of these ids on the board,
      // so the reverse round can use them anew.
      int id = ID;
      for (const std::string& word : words) {
        object* piece = put(word, {3, 4}, id++);
        if (!reverse) scales.push_back(piece->scale);
        piece->away({.cell = {3, 4}, .source = {5, 4}, .mode = mode, .code = word}, {2, 3, reverse});
      }
      pass(reverse ? 3 : 6);
      for (size_t i = 0; i < std::size(words); ++i) {
        SCOPED_TRACE(words[i] + " by " + mode);
        object* piece = runningBoard()->piece(ID + int(i));
        // Forwards the piece has to be gone and there is nothing more to check. In reverse it has
        // to be there and look like a piece at rest.
        ASSERT_EQ(piece != nullptr, reverse);
        if (!piece) continue;
        EXPECT_TRUE(piece->visible && piece->opacity == 255);
        EXPECT_EQ(piece->position, piece->placeAt({3, 4}));
        EXPECT_EQ(piece->z(), GameScene::returnZorder(piece->type, piece->typeSpecial));
        EXPECT_NEAR(piece->scale.x, scales[i].x, 0.101f);  // some breathe or shiver
        piece->dieCallback();
      }
      EXPECT_EQ(looseNodes(), before) << mode;
    }
  }
}

TEST_F(Looks, CreaturesArriveOnTheirFeetInEveryDirectionAndBack) {
  open();
  const struct {
    const char* word;
    void (object::*move)(Route, When);
  } creatures[] = {{"a@", &object::gingermove},      {"b", &object::gingermove},   {"c&", &object::ginger2move},
                   {"bee,,1", &object::ginger2move}, {"d%", &object::ginger3move}, {"mosh", &object::ginger6move}};
  for (const auto& [word, move] : creatures) {
    object* piece = put(word);
    const Vec2 anchor = piece->anchor;
    // The eight neighbours of cell 4,4. One piece goes through them all: forwards to the
    // neighbour, then in reverse to 4,4, from where the next direction starts. An error would
    // carry over into the next move, so the checks below are ASSERTs that end the test.
    for (const Cell to : {Cell{3, 3}, {4, 3}, {5, 3}, {3, 4}, {5, 4}, {3, 5}, {4, 5}, {5, 5}}) {
      for (const bool reverse : {false, true}) {
        (piece->*move)({{4, 4}, to}, {1, 6, reverse});
        pass(1.3f);
        SCOPED_TRACE(word);
        const Cell end = reverse ? Cell{4, 4} : to;
        ASSERT_EQ(piece->anchor, anchor);
        ASSERT_EQ((Cell{piece->col, piece->row}), end);
        ASSERT_LE((piece->position - piece->placeAt(end)).length(), 2);  // the beaver hovers
        ASSERT_NEAR(piece->rotation, 0, 0.01f);
        ASSERT_EQ(piece->z(), GameScene::returnZorder(piece->type, piece->typeSpecial));
      }
    }
    piece->dieCallback();
  }
}

TEST_F(Looks, WhatHadLeftTheBoardComesBackInFrontOfIt) {
  open();
  for (const char* word : {"a", "#"}) {
    object* piece = put(word);
    // Neither look has been played forwards on this piece. The reverse alone has to give it the z
    // order of a piece that lies on the board.
    piece->hocus({{4, 4}, {4, 9}}, {1, 3, true});
    piece->waxOff({1, 3, true});
    pass(1);
    EXPECT_EQ(piece->z(), GameScene::returnZorder(piece->type, piece->typeSpecial)) << word;
    piece->dieCallback();
  }
}

TEST_F(Looks, AStripedPieceGlintsAlongItsStripesUntilItIsStopped) {
  open();
  object *row = put("a-"), *column = put("a|", {5, 4}, ID + 1);
  pass(0.3f);
  // The piece stretches along its stripes and keeps its size across them: "a-" grows in x, "a|" in
  // y. The glint adds four children to the piece, and stopping has to remove them all.
  EXPECT_GT(row->scale.x, rest + 0.15f);
  EXPECT_FLOAT_EQ(row->scale.y, rest);
  EXPECT_FLOAT_EQ(column->scale.x, rest);
  EXPECT_GT(column->scale.y, rest + 0.15f);
  EXPECT_EQ(row->children().size(), 4u);
  row->stopIddleAnimation();
  EXPECT_TRUE(row->children().empty());
}

TEST_F(Looks, AGiftUnderTheFingerIsDarkerThanItsNeighboursAndInPlainSight) {
  constexpr Rgb cell{21, 49, 80};
  // Relative luminance with a gamma of 2.2, plus the 0.05 that contrast ratios add. The tint
  // multiplies each channel, so 255 under a tint of 255 counts as 1, and 128 under the same tint
  // as about 0.22.
  const auto luminance = [](Rgb colour, Rgb tint) {
    const auto part = [](int value, int by) { return std::pow(float(value * by) / (255 * 255), 2.2f); };
    return 0.05f + 0.21f * part(colour.r, tint.r) + 0.72f * part(colour.g, tint.g) + 0.07f * part(colour.b, tint.b);
  };
  open();
  for (const char gift : std::string_view("abcdef")) {
    object* piece = put({gift});
    piece->act();
    pass(0.2f);
    const Rgb colour = SharedGameData::getColor3BviaType(gift);
    const float selected = luminance(colour, piece->colour);
    // Two bounds hold the tint in between: more than 1.5 times as bright as the cell behind it, so
    // that it is still seen, and less than 0.7 times as bright as the same gift without the tint,
    // so that it stands out.
    EXPECT_GT(selected, 1.5f * luminance(cell, {})) << gift;
    EXPECT_LT(selected, 0.7f * luminance(colour, {})) << gift;
    piece->dieCallback();
  }
}

TEST_F(Looks, AGiftThatBecomesACreatureStaysInItsCell) {
  open();
  object* piece = put("a");
  runningBoard()->transformMonster(ID, "a%", "a", {4, 4}, {4, 4}, '.', {0, 1});
  pass(1);
  // The creature is anchored elsewhere than at its middle. A new anchor alone would shift the
  // picture, so the position has to agree with placeAt() as well.
  EXPECT_EQ(piece->anchor, Vec2(0.5f, 0));
  EXPECT_EQ(piece->position, piece->placeAt({4, 4}));
}

TEST_F(Looks, AnUndoShowsEveryStepOfAGiftInItsTurn) {
  open();
  const object* gift = put("a'");
  // The call names the later word before the earlier one, and in reverse the piece ends as the
  // earlier. So "a'" becomes "a+" at once, and the step that starts at 8 turns it into "a". If the
  // last step showed its picture too soon, "a+" would be missing at half a second.
  runningBoard()->transformMonster(ID, "a'", "a+", {4, 4}, {4, 4}, '.', {0, 1, true});
  runningBoard()->transformMonster(ID, "a+", "a", {4, 4}, {4, 4}, '.', {8, 1, true});
  pass(0.5f);
  EXPECT_EQ(gift->picture().name(), "objecta+.png");
  pass(1);
  EXPECT_EQ(gift->picture().name(), "objecta.png");
}

TEST_F(Looks, APieceThatLosesALayerAndRegainsItLooksLikeANewOneEachTime) {
  // The names of all pictures that can be seen on a piece and its direct children. It is a
  // multiset, so a part that is there twice by mistake makes a difference, while faded parts do
  // not count.
  const auto seen = [](const object* piece) {
    std::multiset<std::string> frames;
    if (piece->opacity > 0) frames.emplace(piece->picture().name());
    for (const Sprite* part : sprites(piece, ""))
      if (part->opacity > 0) frames.emplace(part->picture().name());
    return frames;
  };
  const std::pair<const char*, const char*> hits[] = {{"l1", "l"},         {"/1", "/"},          {"#1", "#"},
                                                      {"q1", "q"},         {"golw2", "golw1"},   {"s2", "s1"},
                                                      {"ice1,2", "ice,2"}, {"egg@1,4", "egg@,4"}};
  for (const char* look : {"flags reskin 1", "flags reskin 2"}) {
    open({look});
    for (const auto& [whole, hit] : hits) {
      const object* piece = put(whole);
      for (const bool reverse : {false, true}) {
        runningBoard()->transformMonster(ID, hit, whole, {4, 4}, {3, 4}, '.', {0, 3, reverse});
        pass(1.2f);
        // The same piece first loses the layer and then regains it. After either step it has to
        // show what a newly made piece shows: for "l1" that is "l" after the hit and "l1" after
        // the undo.
        EXPECT_EQ(seen(piece), seen(put(reverse ? whole : hit, {6, 4}, ID + 1))) << whole << ", " << look;
        runningBoard()->piece(ID + 1)->dieCallback();
      }
      runningBoard()->piece(ID)->dieCallback();
    }
  }
}

TEST_F(Looks, AnUndoBringsAPlateToTheCellInWhichTheWallLostIt) {
  open();
  put("g", {4, 7});
  // The piece stands in row 7 but lost its plate in row 2. The plate has to come back near cell
  // 4,2, not where the piece is now.
  runningBoard()->transformMonster(ID, "g", "g1", {4, 2}, {3, 2}, '.', {0, 4, true});
  pass(0.77f);
  const auto plates = sprites(runningBoard(), "objectgPart.png");
  ASSERT_EQ(plates.size(), 1u);
  EXPECT_LT((plates[0]->position - boardPoint({4, 2})).length(), 17);
}

TEST_F(Looks, AMagnetCountsDownAndPullsWithALineForEachCellBetween) {
  open();
  const object* magnet = put("magn");
  const Node *shade = magnet->child(1), *plate = magnet->companionNode;
  const auto countTo = [&](const char* word) {
    // The word to reach comes first. "magn3" shows the shade and the plate with the number, and
    // plain "magn" hides both again.
    runningBoard()->transformMonster(ID, word, "magn", {4, 4}, {4, 4}, '.', {0, 1});
    pass(0.5f);
  };
  countTo("magn3");
  EXPECT_TRUE(shade->visible && plate->visible);
  EXPECT_EQ(shade->opacity, 153);
  EXPECT_EQ(plate->child<Label>(object::MAGNET_LABEL_TAG)->text(), "3");
  countTo("magn");
  EXPECT_FALSE(shade->visible || plate->visible);

  for (const auto& [cells, lines] : {std::pair{1.f, 0u}, {2.f, 1u}, {2.5f, 2u}}) {
    // The lines fill the cells between, and a part of a cell counts as a whole one: a distance of
    // 1 gives none, 2 gives one and 2.5 gives two. They are counted before time passes, and the
    // second of waiting clears them for the next round.
    object::magnetAnimation(ID, {4 + cells, 4}, {0, 5});
    EXPECT_EQ(sprites(runningBoard(), "magn_line").size(), lines);
    pass(1);
    // The remainder takes off full turns, so 270 and -90 are the same direction.
    EXPECT_NEAR(std::remainder(magnet->rotation, 360.f), -90, 0.01f);
  }
}

TEST_F(Looks, AWhirlTurnsItsWayAndAnUndoTurnsItBack) {
  open();
  // The expected angle has a sign: "whil,2,1" ends at -180, "whir,3,1" at 90. The undo starts from
  // that angle and must end at 0 with the scale of a piece at rest.
  for (const auto& [word, degrees] : {std::pair{"whil,2,1", -180.f}, {"whir,3,1", 90.f}, {"whir", 180.f}}) {
    object* whirl = put(word);
    whirl->animate(ID, word, {4, 4}, {4, 4}, "", {0, 5});
    pass(1.5f);
    EXPECT_FLOAT_EQ(whirl->rotation, degrees);
    whirl->animate(ID, word, {4, 4}, {4, 4}, "", {0, 5, true});
    pass(1.5f);
    EXPECT_NEAR(whirl->rotation, 0, 0.01f);
    EXPECT_EQ(whirl->scale, Scale(rest));
    whirl->dieCallback();
  }
}

TEST_F(Looks, AColourBombIsCountedAndHeardOnlyForwardsAndWithItsPartner) {
  open();
  // A bomb with a coloured piece counts 1 and one with another bomb counts 2. An undo counts
  // nothing, and neither does a partner id that no piece has: in the last row the partner stands
  // there as ID + 1, but the look is told ID + 9.
  const struct {
    const char *animation, *partner;
    int partnerId;
    bool reverse;
    int counted;
  } bombs[] = {{"cs", "a", ID + 1, false, 1},
               {"cc", "^", ID + 1, false, 2},
               {"cc", "^", ID + 1, true, 0},
               {"cs", "a", ID + 9, false, 0}};
  for (const auto& [animation, partner, partnerId, reverse, counted] : bombs) {
    SharedGameData::getSingleton()->setMatch5Counter(0);
    heard.clear();
    object *bomb = put("^"), *other = put(partner, {5, 4}, ID + 1);
    bomb->animate(partnerId, animation, {4, 4}, {5, 4}, "", {1, 9, reverse});
    pass(3);
    EXPECT_EQ(SharedGameData::getSingleton()->getMatch5Counter(), counted);
    EXPECT_EQ(heard.find("cbombEnd") != heard.npos, counted > 0);
    EXPECT_EQ(bomb->opacity, counted > 0 ? 0 : 255);
    bomb->dieCallback();
    other->dieCallback();
  }
}

TEST_F(Looks, ACreatureThatLeavesIsNeverOutOfSight) {
  open();
  for (const char* word : {"a%", "a&"}) {
    SCOPED_TRACE(word);
    // Becomes null when the piece is gone, so it can be asked in every frame.
    const Weak<object> piece = put(word);
    piece->away({.cell = {4, 4}, .source = {}, .mode = 'm', .code = word}, {3, 3});
    for (int frame = 0; frame < 40; ++frame) {
      const auto copies = sprites(runningBoard()->hudLayer, "objecta");
      // In each of the 40 frames there has to be the piece itself or a fully opaque copy in the
      // HUD. A gap of a single frame between the two would be seen as a flicker.
      EXPECT_TRUE(piece || (!copies.empty() && copies[0]->opacity == 255)) << frame;
      pass(1 / 60.0f);
    }
    pass(8);
  }
}

TEST_F(Looks, EffectsThatNoLevelShowsPlayAndLeaveNothingBehind) {
  open();
  const size_t before = looseNodes();
  const Fragments crumbs{"objectlexplosion/.png", wrapFragments().anchors};
  const std::function<void(object*)> effects[] = {
      [](object* piece) {
        snailAwayAnimation(piece, {4, 4}, {1, 3});
      },
      [](object* piece) {
        webSplash2(piece, 5, {0, 0.5f}, {4, 4}, 0);
      },
      [](object* piece) {
        movingWallAway(piece, 0, 2, {4, 4});
      },
      [](object* piece) {
        purpleBeeAnimation(piece, {4, 4}, {1, 3});
      },
      [](object* piece) {
        purpleBeeAnimation(piece, {4, 4}, {1, 3, true});
      },
      [&](object* piece) {
        particlesExplotion(piece, crumbs, {0, 4}, 0);
      },
      [&](object* piece) {
        particlesExplotionR(piece, crumbs, {0, 4}, 0, 1);
      },
      [](object* piece) { bossHitExplosion(piece->position); },
      trailCallBack,
      [](object* piece) {
        // exploCallback() is given no piece, so the node it needs is hung into the HUD beforehand
        // and removed right after.
        Node* bursting = runningBoard()->hudLayer->add(make<Node>(), 0, 1122);
        bursting->position = piece->position;
        exploCallback();
        bursting->remove();
      },
  };
  for (const auto& effect : effects) {
    // Some of the effects may remove the piece and others leave it, so it is held weakly and
    // removed below if it is still there.
    const Weak<object> piece = put("a@");
    effect(piece);
    // Without this an effect that did nothing at all would pass the check that nothing is left
    // behind.
    EXPECT_GT(looseNodes(), before);
    pass(5);
    EXPECT_EQ(looseNodes(), before);
    if (piece) piece->dieCallback();
  }
}

}  // namespace
