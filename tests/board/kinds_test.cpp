// From the engine's piece words to pieces.
#include "board/pieces/piece.h"
#include "board/scene/game_scene.h"
#include "engine/api.h"
#include "state/shared_game_data.h"
#include "tests/game.h"

namespace {

// The engine answers a create line with an id, and the board finds the piece by it. Callers need a
// running board first.
object* created(const std::string& word) { return runningBoard()->piece(apic2j(("create " + word).c_str())); }

TEST_F(Game, APieceWordGivesKindPictureOrderAndCount) {
  // Each row gives a word and what the piece must look like. The last two columns may be left out
  // and are then 0; `reskin` is an input, the number of the flag to set, while the others are
  // expected results. A word that names no kind still gives a piece, of type 'z' with unknown.png.
  constexpr struct {
    const char* word;
    Type type;
    TypeSpecial special;
    const char* frame;
    int z, value = 0, reskin = 0;
  } rows[] = {
      {"a", 'a', 0, "objecta.png", 39},
      {"b13", 'b', 113, "objectbbomb.png", 39, 13},
      {"c_", 'c', '_', "objectc@.png", 39},
      {"d'", 'd', '\'', "objectd.png", 39},
      {"e,", 'e', ',', "objecte+.png", 39},
      {"cook", 49, 0, "cook0.png", 39},
      {"cook1", 49, 0, "cook1.png", 39},
      {"pump", 54, 0, "pump2.png", 39},
      {"pump1", 53, 0, "pump3.png", 39},
      {"golm2", 120, 0, "objectgg.png", 39, 2},
      {";", '!', 0, "object!.png", 39},
      {"cbb", 1013, 0, "object^.png", 39},
      {"egg@2,4", 1007, '7', "empty.png", 39, 2},
      {"ston,,2", 1014, 2029, "object!g.png", 39},
      {"ice1,2", 1008, 0, "ice.png", 41, 1},
      {"ice,1,7", 1025, 6030, "cake7.png", 40},
      {"ice1,1,5", 1025, 6060, "cake5.png", 39, 1},
      {"web1", 66, 0, "web1.png", 41},
      {"bee,,1", 1019, 2032, "beaver.png", 41},
      {"lB", 'l', '2', "objectlB.png", 2},
      {"l1", 'l', 0, "objectlReskin.png", 2, 1, 2},
      {"jam", 1021, 0, "choco.png", 2},
      {"pata", 1017, 2030, "mosh.png", 3},
      {"whir2,2,1", 1015, 2026, "whirl.png", 0, 3},
      {"whil,,1", 1015, 2025, "blocker2.png", 0, 1, 3},
      {"tede,,,2,2", 1027, 3003, "empty.png", 1},
      {"tede,,,,1", 1027, 1002, "empty.png", 1},
      {"tede,,,2,1", 1005, 3002, "empty.png", 1, 0, 2},
      {"tede,,3,1,1", 1024, 2002, "cake.png", 1, 0, 3},
      {"tedd1", 1029, 0, "carrot.png", 1, 0, 2},
      {"v5", 'v', 0, "conv/box_vertical.png", 29, 5},
      {"q1,1", 5005, 2022, "bridge_full_r.png", 29, 1},
      {".K-k", '.', 'K', "emitters/emitter_out_key.png", 44},
      {".b", '.', 'b', "emitters/teleport_out.png", 31},
      {".Y12", '.', 'Y', "emitters/glow_tile.png", 5},
      {"null", 'z', 0, "unknown.png", 39},
      {"", 'z', 0, "unknown.png", 39},
  };
  PLAY("player 40; board");
  for (const auto& row : rows) {
    // At most one flag is set: 2 gives false, true, false, and 0 clears all three. This precedes
    // the create, and it also removes the flags of the row before.
    SharedGameData::getSingleton()->reskinFlags = {row.reskin == 1, row.reskin == 2, row.reskin == 3};
    const object* piece = created(row.word);
    ASSERT_TRUE(piece) << row.word;
    // Compared as one tuple, so a failure prints all five values of the piece together with the
    // word.
    EXPECT_EQ(std::tuple(piece->type, piece->typeSpecial, piece->name, piece->z(), piece->value),
              std::tuple(row.type, row.special, row.frame, row.z, row.value))
        << row.word;
  }
}

TEST_F(Game, TheFloorIsStackedTheSameWhicheverOfItsPiecesIsMadeFirst) {
  PLAY("player 40; board");
  // Lists begin with the piece that must be drawn lowest.
  const std::vector<const char*> fromTheBottom[] = {{"whir2,2,1", "tede,,,1,1", "l", ".w", ".W", "a"},
                                                    {"whil2,2,1", "jam", ".W"},
                                                    {"whil2,2,1", "patb", "home", ".W"}};
  for (const auto& words : fromTheBottom) {
    std::vector<stage::Node*> stack(words.size());
    // Makes the top piece first and the lowest last, so plain order of creation would stack them
    // the wrong way round. The test comes before the decrement, which lets an unsigned index reach
    // 0 without wrapping.
    for (size_t i = words.size(); i-- > 0;) stack[i] = created(words[i]);
    const auto& drawn = runningBoard()->children();
    // Maps each piece to its position among the board's children; the positions must rise along
    // the list.
    EXPECT_TRUE(std::ranges::is_sorted(stack, {}, [&](stage::Node* one) { return std::ranges::find(drawn, one); }))
        << words[1];
  }
}

TEST_F(Game, LayersStackOrHideOneAnotherByTheirKind) {
  PLAY("player 40; board");
  // Writes "own" if the piece itself can be seen, then the picture of each visible child in
  // drawing order. A piece hidden behind its layers thus begins with a blank, as " ice2.png" does.
  // The cast requires every child to be a sprite.
  auto layersOf = [](const object* piece) {
    std::string text = piece->opacity ? "own" : "";
    for (const stage::Node* layer : piece->children())
      if (layer->opacity) text += " " + static_cast<const stage::Sprite*>(layer)->picture().name();
    return text;
  };
  EXPECT_EQ(layersOf(created("ice2,2")), " ice2.png");
  EXPECT_EQ(layersOf(created("golw2")), "own object!layer1.png object!layer2.png");
  EXPECT_EQ(layersOf(created("/1")), "own enslaved_1.png enslaved_2.png enslaved_layer1.png");
  EXPECT_EQ(layersOf(created("egg@2,4")), "own egg.png egg1.png egg2.png egg3.png");
  // Left to the end, as the flag changes how eggs are made and would upset the check above.
  SharedGameData::getSingleton()->reskinFlags = {true, false, false};
  EXPECT_EQ(layersOf(created("egg@3,4")), "own robix_two.png");
}

TEST_F(Game, ClearingTheBoardTakesCompanionsAlongAndStartsTheIdsAnew) {
  PLAY("player 40; board");
  // A weak pointer, so that it turns empty when the node is destroyed and does not itself keep the
  // node alive.
  const stage::Weak<stage::Node> companion = created(".K")->companionNode;
  ASSERT_TRUE(companion);
  apic2j("killsprites");
  pass(0.1f);
  EXPECT_FALSE(companion);
  EXPECT_EQ(runningBoard()->children().size(), 3u);  // the timers' node and the two canvases
  // 2 is the first id that a piece gets on a cleared board.
  EXPECT_EQ(created("a")->tag, 2);
}

}  // namespace
