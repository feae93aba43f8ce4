// Boards that hold every element of the game between them, as level lines for openBoard.
#pragma once

#include <string>
#include <vector>

// Pairs a name with the text lines that set up one board. The catalogue program walks the array in
// order, hands the lines to openBoard and puts the name before a fault. It seeds the random
// numbers anew for each entry, so a new board does not shift the draws of those after it. Some
// entries play nearly the same words in another form: `doughnuts` repeats lines of `keys` below
// `flags reskin 2`, and `beavers` differs from `panda` in the `,,1` of its pieces.
struct ElementBoard {
  // Points at a string literal, so nothing has to own or free it.
  const char* name;
  // Handed over as one list, in the order written. Where a board has a `flags` line it comes
  // first, ahead of the pieces that are to be made under it. A goal line is optional: `walls`,
  // `machines`, `sideways` and `shuffle` have none.
  std::vector<std::string> lines;
};

// clang-format off
inline const ElementBoard elementBoards[] = {
    {"specials", {"l1 ?- 1,1 6,5", "l1 ?| 2,6 7,2", "l1 ?+ 4,4 > 3,7", "l1 ^ 4,2 >", "l1 o 0,8 >> 8,4", "l1 ?35 2,3 6,7",
                  "goal order ea 900", "goal order e/ 90"}},
    {"walls", {"l1 ! 0,4", "l1 !2 1,4", "l1 !4 3,4", "l1 g 5,2", "l1 g3 5,4", "l1 golw2 7,4 2,7", "l1 golm2 6,6 4,7",
               "l1 v 0,6", "l1 v2 1,6", "l4 : 4,5 8,8"}},
    {"covers", {"l3 / 0,5 >>", "l3 /1 6,5 >>", "l3 s 1,7 >", "l3 s2,2 4,6 vv", "l3 ice,2 2,3 >", "l3 ice2,2 5,3 >",
                "l3 web2 7,7", "spider 2 2", "goal order eice auto", "goal order ea 900"}},
    {"keys", {"l2 l 0,3 >>>v<<<v>>>", "l2 l1 5,5 >>v<<v>>", "l2 lA 0,8 >>", "l4 tede,,,1,1 0,3", "l4 tede,,,2,2 5,5",
              "l4 tede,,,,1 3,3", "goal order etede 9", "goal order ea 900"}},
    {"doughnuts", {"flags reskin 2", "l2 l 0,3 >>>v<<<v>>>", "l2 l1 5,5 >>v<<v>>", "l4 tede,,,1,1 0,3",
                   "l4 tede,,,2,2 5,5", "goal order etede 9", "goal order ea 900"}},
    {"carrots", {"l2 l 1,5 >> 6,4 vv", "l4 tedd1 1,5 >>", "l4 tedd2 6,4 vv", "goal order ftedd 9", "goal order ea 900"}},
    {"cakes", {"flags reskin 3", "l1 dama 1,5 >v< 6,4", "l4 tede,,3,1,1 1,5", "l3 ice1,1,5 1,5", "l3 ice,1,6 2,5",
               "l3 ice1,1,7 1,6", "l3 ice1,1,8 2,6", "l4 whil2,2,1 6,4", "goal order etede 9", "goal order ea 900"}},
    {"eggs", {"l1 egg@,4 1,3 7,7", "l1 egg@2,4 3,5 5,3", "l1 egg@4,4 4,7", "l1 iccr,2 7,4", "l1 iccr2,2 1,7",
              "goal order eegg 30", "goal order eiccr 9"}},
    {"boxes", {"flags reskin 1", "l1 egg@1,4 1,3 7,7", "l1 egg@2,4 3,5 5,3", "l1 egg@4,4 4,7", "goal order eegg 30"}},
    {"creatures", {"l1 a@ 1,6 7,3", "l1 b@ 4,7", "l1 c% 2,2 6,6", "l1 d% 3,5", "l1 # 0,4", "l1 #1 5,4", "l1 $ 8,8",
                   "goal order e@ 90", "goal order e% 90", "goal ghost 90"}},
    {"snowballs", {"l1 e_ 1,3 7,7 4,5 6,2 2,7", "goal order ea 900"}},
    {"gold", {"l1 k 1,6 4,7 7,5", "xf 0,8,9,9 &", "goal gold 30", "l1 pump2 2,3 6,2", "goal pumpkin auto"}},
    {"panda", {"l1 hive 3,4 >", "l3 bee 3,4 >", "goal order ebee 200"}},
    {"beavers", {"l1 hivg,,1 3,4 >", "l3 bee,,1 3,4 >", "goal order ebee 200"}},
    {"jam", {"l2 berr 0,4 >>>>>>>>v<<<<<<<<v>>>>>>>>", "l2 jam 0,7 >>>>>>>>", "goal order ea 900"}},
    {"mosh", {"l1 mosh 0,5", "l2 pata 0,5 >", "l2 patb 2,5 >>>vv>>", "l1 home 8,7", "goal order emosh 1",
              "goal order ea 900"}},
    {"machines", {"xf 1,6,2,8 S 1,8,3,9 T 3,7,4,9 U 2,6,4,7 V", "l1 ston 6,3", "l4 whir2,2,1 6,3", "l4 : 4,3 v",
                  "xf 4,2,5,3 w 4,5,5,6 *", "xf 0,4,2,5 t"}},
    {"sideways", {"xf 0,0,9,9 X", "xf 0,0,1,9 .", "l1 !1 4,4", "l1 a@ 6,6"}},
    {"boss", {"boss 1 1 1 1 2", "goal order ea 900", "l1 ?+ 4,4 >"}},
    {"fountain", {"boss 4 1 1 1 2", "goal order ea 900"}},
    {"shuffle", {"colors 6", "l4 : 0,0 vvvvvvvv>^^^^^^^^ 6,0 vvvvvvvv>^^^^^^^^>vvvvvvvv 2,4 >>>v<<<v>>>v<<<v>>>"}},
};
// clang-format on
