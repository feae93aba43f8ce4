// What the editor's plain buttons say to the rules engine. "edit l1 a b" chooses a layer and a palette, through which
// the taps on a cell then go; "edit x" chooses a tool (engine/editor.cpp). The engine gives "nin" codes no meaning.
#pragma once

namespace editor {

using Line = const char*;

// Pieces and covers
constexpr Line EditGifts = "edit l1 ?";
// One button can offer several pieces: after the layer come as many codes as wanted, parted by
// blanks, here six.
constexpr Line EditGifts2 = "edit l1 a b c d e f";
// No layer and no palette, only the letter of a tool.
constexpr Line EditModifiers = "edit m";
constexpr Line EditSpecial = "edit l1 ^ o tote magn";
constexpr Line EditPumpkins = "edit l1 pump";
constexpr Line EditBird = "edit l1 k";
constexpr Line EditGhost = "edit l1 # #1";
constexpr Line EditCreatures = "edit l1 iccr,2 iccr1,2 iccr2,2";
constexpr Line EditEgg = "edit l1 egg@4,4 egg@3,4 egg@2,4 egg@1,4 egg@,4";
constexpr Line EditTimeBombs = "edit l1 ?5 ?10 ?15";
constexpr Line EditWalls1 = "edit l1 ! !1 !2 !3 !4";
constexpr Line EditWalls2 = "edit l1 g g1 g2 g3 g4 ";
constexpr Line EditGoldenWalls1 = "edit l1 golw golw1 golw2 golw3 golw4";
constexpr Line EditGoldenWalls2 = "edit l1 golm golm1 golm2";
// This group goes to layer 3, while the walls above go to layer 1. The number after the l decides
// that, not the bar on which the button stands.
constexpr Line EditEnslavements1 = "edit l3 / /1";
constexpr Line EditEnslavements2 = "edit l3 s s1,2 s2,2";
constexpr Line EditEnslavements3 = "edit l3 web web1 web2";
constexpr Line EditIceWalls = "edit l3 ice,2 ice1,2 ice2,2";
constexpr Line EditMosh = "edit l1 mosh";
constexpr Line EditCake = "edit l4 tede,,3,1,1";
// Layer 3, unlike EditCake, which works on layer 4, though the two buttons stand in one column.
constexpr Line EditCakePieces = "edit l3 ice,1,5 ice1,1,5 ice,1,6 ice1,1,6 ice,1,7 ice1,1,7 ice,1,8 ice1,1,8";

// The board and what stays on it
constexpr Line EditGrid = "edit w";
// Differs from EditGrid only by the capital letter, so the case of these lines has to be kept.
constexpr Line EditThinWalls = "edit W";
constexpr Line EditEmits = "edit x";
constexpr Line EditGravity = "edit g";
constexpr Line EditTeleports = "edit t";
constexpr Line EditRemoveTeleports = "edit u";
// The place tells the meaning: l2 right after "edit" is the layer, while l and l1 behind it are
// entries of the palette.
constexpr Line EditJellies = "edit l2 l l1";
constexpr Line EditJelliesColor = "edit l2 lA lB lC lD lE lF";
constexpr Line EditV = "edit v";
constexpr Line EditW = "edit w";
constexpr Line EditCoveyorsVer = "edit l1 v4 v5 v6 v7";
// Together with EditCoveyorsVer this covers v and v1 to v9, each code once: v4 to v7 are there,
// the others here.
constexpr Line EditCoveyorsHor = "edit l1 v v1 v2 v3 v8 v9";
// The compiler joins the two literals into one line. The blank at the end of the first keeps the
// entries on either side of the break apart.
constexpr Line EditBear2X3 =
    "edit l4 tede,,,1,1 tede,,,3,3 tede,,,1,2 tede,,,1, tede,,,1,3 tede,,,2,1 tede,,,2,5 tede,,,2,2 tede,,,3,1 "
    "tede,,,3,7 tede,,,,1 tede,,,5,2 tede,,,7,3";
constexpr Line EditGrave = "edit l1 $ $1";
constexpr Line EditDama = "edit l1 dama";
constexpr Line EditStone = "edit l1 ston ston,,1 ston,,2";
constexpr Line EditWhirlRight = "edit l4 whir2,2,1";
constexpr Line EditWhirlLeft = "edit l4 whil2,2,1";
constexpr Line EditMoshPath = "edit l2 pata patb";
constexpr Line EditMoshHouse = "edit l1 home";
constexpr Line EditBee = "edit l3 bee bee,,1";
constexpr Line EditHive = "edit l1 hive hive,,1";
constexpr Line EditJar = "edit l1 hivg,,1";
constexpr Line EditJam = "edit l2 jam";
constexpr Line EditJam2 = "edit l2 berr";

// Settings and actions
constexpr Line EditC4 = "colors 4", EditC5 = "colors 5", EditC6 = "colors 6";
// These do not begin with "edit": they are commands of their own and choose neither a layer nor a
// tool.
constexpr Line EditPhilemonOn = "philemon 1", EditPhilemonOff = "philemon 0";
constexpr Line EditTestMove = "edit z";
constexpr Line EditGenerate = "generate";
// The same line as the keypad composes when 8 and then the send key are pressed.
constexpr Line EditAutoplay = "nin 8";
constexpr Line EditSaveMap = "savemap";
constexpr Line EditShuffle = "nin 832";
// pressOf makes an empty press of a null line, so nothing is sent to the engine.
constexpr Line showHideSeed = nullptr;  // says nothing

// These have no button; a row in a table of editor_bars.cpp gives them one.
constexpr Line EditEgga = "edit l1 egga,4 egga1,4 egga2,4 egga3,4 egga4,4";
constexpr Line EditEggb = "edit l1 eggb,4 eggb1,4 eggb2,4 eggb3,4 eggb4,4";
constexpr Line EditEggc = "edit l1 eggc,4 eggc1,4 eggc2,4 eggc3,4 eggc4,4";
constexpr Line EditEggd = "edit l1 eggd,4 eggd1,4 eggd2,4 eggd3,4 eggd4,4";
constexpr Line EditEgge = "edit l1 egge,4 egge1,4 egge2,4 egge3,4 egge4,4";
constexpr Line EditEggf = "edit l1 eggf,4 eggf1,4 eggf2,4 eggf3,4 eggf4,4";
constexpr Line EditIceCorners = "edit l4 ictl1 ictl2 ictl3 ictl4";
// The counts are fixed here; LevelEditor::EditEvaluate builds the same kind of line from the
// number in a box.
constexpr Line EditEvaluate1 = "evaluate 1", EditEvaluate3 = "evaluate 3";
constexpr Line EditEvaluate10 = "evaluate 10", EditEvaluate100 = "evaluate 100";
constexpr Line EditWaterPlus = "water +1", EditWaterMinus = "water -1";
constexpr Line EditSaveNew = "savemap";
// Being null, it may stand in a table row, but the button would send nothing.
constexpr Line EditConnects = nullptr;

}  // namespace editor
