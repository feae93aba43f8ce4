/*
 * Turns the level's layout into a board in play and gives its pieces sprites. fixrandom copies the
 * layout words into the cell records and settles what they leave open: random colours, palette
 * letters and fillers. initreset clears the state of a game, seeds the generator, has the board
 * filled and then sets the cell order. The scene owns the sprites: callback hands back a number,
 * the cell records keep it per layer, and 0 stands for none.
 */
#include "engine/glogic.h"

// Covers x0 up to but not including x1, and rows likewise. The layers are rebuilt from the layout,
// so changes made to them in play are lost. Without `fresh` the first colour tried comes from the
// cell's stored cellrnd, which repeats the same choice while the palette stays.
void glogic::fixrandom(int x0, int y0, int x1, int y1, bool fresh) {
  makepropreal();
  for (int y = y0; y < y1; ++y)
    for (int x = x0; x < x1; ++x) {
      int c = x + y * boardw;
      celllayout& defined = clay[c];
      cellrec& cell = crec[c];
      bool closed = defined.dic4 == ':';
      if (closed) {
        // A closed cell loses these layers in the layout itself, so later rebuilds find them empty
        // too.
        defined.dic1 = defined.dic2 = defined.dic3 = 0;
        defined.dcnt1 = defined.dcnt2 = defined.dcnt3 = 0;
      }
      for (const layerwords& layer : layers) {
        cell.*layer.code = defined.*layer.defined;
        cell.*layer.count = defined.*layer.definedcount;
      }
      makeprop(c);

      if (first(defined.dic1) == '?') {
        auto colour = [&](uint32_t drawn) {
          // With six colours a draw of 20 gives 20 % 6 = 2, the third palette letter.
          char letter = colorletters[drawn % uint32_t(ncolors)];
          cell.ic1 = letter ? withfirst(cell.ic1, letter) : 0;
          makeprop(c);
        };
        colour(fresh ? rng.next() : cell.cellrnd);
        // An exit that takes every colour keeps the last one drawn.
        for (int draws = 0; draws < 1000 && wouldcollectat(c, cell.ic1); ++draws) colour(rng.next());
      }

      // Levels are written in the letters a to f; the palette says which colours these are.
      if (shortcode(cell.ic1) && colourletter(first(defined.dic1))) {
        // The test reads the layout, not the record, so a colour drawn above, already a palette
        // letter, is not translated again. With a palette that starts "ba", an 'a' in the level
        // becomes 'b'.
        char letter = colorletters[first(defined.dic1) - 'a'];
        cell.ic1 = letter ? withfirst(cell.ic1, letter) : 0;
      }
      if (char mark = second(defined.dic2); mark >= 'A' && mark <= 'F') {
        char letter = colorletters[mark - 'A'];
        // Subtracting 32 makes the small palette letter a capital: with 'c' second in the palette,
        // 'B' becomes 'C'.
        cell.ic2 = withsecond(cell.ic2, letter ? char(letter - 32) : 0);
      }
      if (!cell.ic1 && !closed && !cell.ic3) cell.ic1 = "matr"_ic;
      makeprop(c);
    }
}

void glogic::initreset() {
  animtree.clear();
  outq.clear();
  syncstart = 0;
  autopilot = 0;
  dropundo();
  if (!simdepth) callback("undoable 0 0");

  rngbase = seed;
  rng.seed(seed);
  undo = 0;
  seedstep = 0;
  fallseq = 0;
  seedfeed();
  happencount = 0;
  cleartemp();
  tbase = 0;
  syncid = 0;
  popdirty = 1;
  cntpieces = pumptotal = ghostsmade = ordersinit = ghostsdone = 0;

  fixrandom();
  // Drawn after the board, so that boards depend on their seed alone.
  makeuorder();
  fallorder = uorder;

  shufflekind = 0;
  rngbase = 0;
  // The board and the order have used the seed; from here rng.x has the same value whatever the
  // seed was.
  rng.x = myrand::start;
  outserial = 1;  // the scene takes 0 for the lines of the level's set-up
  replayids[0] = replayids[1] = 0;
  sparkcount = 0;
  sparks.clear();
  actions.clear();
  possibilities.clear();
  matrpending = 0;
  emtleft0 = abovetarget = belowtarget = 0;
  halted = 0;
  letsplayed = false;
  score = 0;
  revived = revivecount = 0;
  tool = 0;
  callback("editmode 0");
  editmode = 0;
}

void glogic::fixboosters() {
  struct booster {
    int count;
    char mark;  // 0: the colour bomb replaces the piece
  };
  // Hits and misses both use up the 100 draws, so a board with few plain coloured pieces may get
  // fewer boosters than asked for. A marked piece fails the second() test and is not marked twice.
  for (booster kind : {booster{boost_cbomb, 0}, booster{boost_bomb, '+'}, booster{boost_stripe, '-'}})
    for (int draws = 0; draws < 100 && kind.count > 0; ++draws) {
      cellrec& cell = crec[rng.below(ncells)];
      if (!shortcode(cell.ic1) || second(cell.ic1) || !colourletter(first(cell.ic1))) continue;
      cell.ic1 = kind.mark ? withsecond(cell.ic1, kind.mark) : '^';
      // The number is thrown away, but the draw moves the generator on; without it later stripes
      // would land elsewhere.
      if (kind.mark == '-') rng.next();
      --kind.count;
    }
  movemax += boost_moves;
}

int glogic::callcreate(ic code, iccount count) {
  code = ic2vantorel(code);
  if (!code || simdepth) return 0;
  return callback("create " + charsz(code, count));
}

void glogic::killsprites() {
  callback("killsprites");
  // The numbers kept in the records would otherwise name sprites that the scene has dropped.
  for (int c = 0; c < ncells; ++c) {
    for (const layerwords& layer : layers) crec[c].*layer.sprite = 0;
    for (int i = 0; i < 4; ++i) clay[c].decosprite[i] = crec[c].cornersprite[i] = crec[c].cornerkind[i] = 0;
    std::fill(std::begin(clay[c].retsprite), std::end(clay[c].retsprite), 0);
  }
}

void glogic::generatesprites() {
  killsprites();
  pastourmas();
  pastourmassprites();
  generatesprites(0, 0, boardw, boardh);
  handletiles(0, true);
}

void glogic::generatesprites(int x0, int y0, int x1, int y1) {
  // The order in which the layers of a cell go and come.
  static constexpr int order[] = {0, 3, 1, 2, 4};
  for (int y = y0; y < y1; ++y)
    for (int x = x0; x < x1; ++x) {
      int c = x + y * boardw;
      for (int layer : order) {
        int& sprite = crec[c].*layers[layer].sprite;
        if (sprite) callbackf("at 0 0 0 away %d %f %f . . . .", sprite, xpos(c), ypos(c));
        sprite = 0;
      }
      for (int layer : order) {
        const cellrec& cell = crec[c];
        ic code = cell.*layers[layer].code;
        // 'L' and 'M' are parts of a larger piece, whose sprite belongs to its top left cell.
        if (layer == 0 && (cell.ic4 == ':' || code == 'L' || code == 'M')) continue;
        if (layer == 0 && editmode && first(clay[c].dic1) == '?' && shortcode(clay[c].dic1))
          code = withfirst(code, '?');
        if (layer == 3 && code == ':' && !settings.colonsprites) continue;
        int sprite = callcreate(code, cell.*layers[layer].count);
        crec[c].*layers[layer].sprite = sprite;
        if (sprite) callbackf("put %d %f %f", sprite, xpos(c), ypos(c));
      }
    }
}

void glogic::zload(uint32_t value, bool start) {
  seed = rngbase = value;
  if (start) {
    initdone();
    initgoreal();
  }
  save_evaluate();
  // Output queued by the steps above is dropped.
  outq.clear();
}

// The new sprite's number is returned but not stored, so the caller has to keep it.
int glogic::xerox(int cell) {
  const cellrec& c = crec[cell];
  if (!c.ic1) return 0;
  return callback("create " + letters(c.ic1) + (c.cnt1 ? std::to_string(c.cnt1) : ""));
}
