// What one hit does to a cell: first to its cover, else to its piece, then to the paper and the item below.
#include <algorithm>

#include "engine/glogic.h"

namespace {

struct wornsounds {
  ic code;
  const char* destroyed;
  const char* worn;
};
// The second column is for the last hit, the third for a hit that leaves some on the counter. The
// first matching row wins; eggs are handled before this table is searched.
constexpr wornsounds destructionsounds[] = {
    {"cook"_ic, "destcookie", "decrcookie"},
    {"ice"_ic, "destice", "decrice"},
    {"iccr"_ic, "desticcr", "decrice"},
    {"#"_ic, "destghost", "decrghost"},
    {"golm"_ic, "destgmw", "destgmw"},
    {"golw"_ic, "destgw", "destgw"},
    {"!"_ic, "destw", "destw"},
    {"g"_ic, "destmw", "destmw"},
    {"o"_ic, "destmy", "destmy"},
    {"/"_ic, "freedj", "freedj"},
    {"p"_ic, "freedp", "freedp"},
    {"web"_ic, "freedp", "freedp"},
    {"s"_ic, "freeds", "freeds"},
};

bool anyof(ic code, std::initializer_list<ic> codes) {
  return std::find(codes.begin(), codes.end(), code) != codes.end();
}

// Sweeps of a stripe: the four kinds that pass through a cell and the four that leave the striped piece.
constexpr int sweepways[4] = {0, 4, 2, 6};
// Both tests need the eight sweep kinds to be consecutive, first the four that pass and then the
// four that start, each in the order right, left, up, down. passon relies on the same layout when
// it takes the offset modulo 4.
bool sweeping(int kind) { return kind >= hit::right && kind <= hit::startdown; }
bool passing(int kind) { return kind >= hit::right && kind <= hit::down; }

frag kickof(const engine_settings& settings, int kind) {
  if (sweeping(kind) || kind == hit::line) return settings.kickstripe;
  if (kind == '+' || kind == '~') return settings.kickwrap;
  return kind == 's' ? settings.kickscissor : settings.kickdefault;
}

// How the scene is told that a special piece appears.
char creationletter(int kind) {
  if (kind == hit::right || kind == hit::left) return '-';
  if (kind == hit::up || kind == hit::down) return '|';
  if (kind == hit::line) return '/';
  return kind > 0 ? char(kind) : 'A';
}

// How it is told that a piece goes whose cell is marked; 0 as usual. No rule leaves the marks 1 and 14.
char toolletter(int toolmark) { return toolmark == 1 ? 'F' : toolmark == 14 ? 'o' : toolmark == meteormark ? 'H' : 0; }

// Lives for one hit: built for a cell and a spark, resolved once, then dropped. It writes straight
// into the engine's cell, while `before` keeps the piece as it was found, so later steps can still
// ask what was hit after the cell has changed. The spark is held by reference and must outlive the
// object.
class explosion {
 public:
  explosion(glogic& g, int cell, const spark& s)
      : g(g),
        s(s),
        cell(cell),
        c(g.crec[cell]),
        aux(g.caux[cell]),
        work(g.cscr[cell]),
        kind(aux.hitkind),
        origin(aux.hitfrom < 0 ? cell : aux.hitfrom),
        before{c.ic1, c.cnt1, c.prop},
        covered(c.prop & bit::immovable) {}

  void resolve() {
    // Taken ahead of the early returns, so the pending mark is cleared from the cell whichever way
    // this hit ends.
    const ic made = takepending();
    // The sweep moves on before this cell is worked out. The four starting kinds end here, because
    // they only send the sweep off from the striped piece and do not hit its own cell.
    if (sweeping(kind)) {
      passon();
      if (!passing(kind)) return;
    }
    if (kind == 'n' && work.skipn) return;
    // Several hits can overlap on one cell; taking the maximum keeps a short late hit from cutting
    // off a longer earlier one.
    c.hitend = std::max(c.hitend, c.hittime + c.hitdur);
    c.hitlast = std::max(c.hitlast, c.hittime);
    if (kind == 'n' && !feelsneighbours()) return;
    // A special made here, or a wrapped piece between its two blasts, ignores further hits while
    // this flag is set.
    if (work.justmade) return;

    namesmash();
    // Raised before any record is made, since record() copies the number to order hits that share
    // a time.
    ++g.explodecount;
    if (covered) {
      hitcover();
    } else if (!hitbulky()) {
      return;
    }
    g.makeprop(cell);
    // A piece that cannot break still marks its cell and books whatever points the cover brought.
    if (!breakable()) {
      mark();
      return fixpts();
    }
    if (covered) {
      // A cover without points of its own, such as a web, is worth 25; ice and bees have already
      // set theirs.
      if (!points) points = 25;
    } else if (c.ic1 != "dama"_ic) {
      countgoals();
      // countgoals comes first because the removal record carries the slot it finds. The paper is
      // also decided here, before hitpiece changes the cell.
      const bool paper = reachespaper();
      hitpiece(made);
      if (paper) {
        wearpaper();
        wearitem();
      }
    }
    finish();
  }

 private:
  // A mark waits for the colour of the piece, anything else is a whole piece.
  ic takepending() {
    ic made = std::exchange(c.pendspecial, 0);
    // A pending '+' over a piece of base colour 'b' becomes "b+". Longer codes and other single
    // characters are used as they are, and a mark over a piece without a colour is lost.
    if (!made || made > 0xff || !oneof(first(made), "%&'+-=@_`|~")) return made;
    ic colour = baseofic(c.ic1);
    return colour ? withsecond(colour, first(made)) : 0;
  }

  bool guarded() const { return before.prop & bit::guards; }

  // A sweep runs on to the next cell; where it stops, the ray is shown from the striped piece to here.
  void passon() {
    // A starting kind and its passing kind give the same way: the offsets 5 and 1 both yield 1,
    // which is direction 4 and letter 'l'. The next cell then receives the passing kind.
    const int way = (kind - hit::right) % 4;
    const int next = g.nbr(cell, sweepways[way]);
    // A guarding piece or the edge of the board ends the sweep. The origin is handed along
    // unchanged, so the last cell can draw the whole ray.
    if (!guarded() && next >= 0) {
      spark* sweep = g.doignite2(next, s.t + g.settings.ignite, origin, hitkind_t(hit::right + way), g.settings.explode,
                                 g.settings.xexplode);
      // The line's start time, colour and sprite travel with the spark, because the ray is
      // recorded only where the sweep stops.
      sweep->linet = s.linet;
      sweep->linecolor = s.linecolor;
      sweep->linesprite = s.linesprite;
      return;
    }
    if (g.simdepth) return;
    g.queuesound("str", s.linet, origin);
    // The ray lasts one ignite interval for each step of distance: with 40 and a distance of 5 it
    // takes 200.
    outputq ray = g.makerecord(s.linesprite, 50, g.settings.ignite * g.idist(origin, cell), origin, cell, 'Q', 'Q');
    ray.semi = s.linet;
    ray.path = g.pathfromto(origin, cell);
    ray.shorttext = {'r', "rlud"[way], s.linecolor ? s.linecolor : '.'};
    // The ray text ends in one of three ways: 'v' when the sweep ran off the board, 'b' when it
    // met a golm or golw with no count left, and no extra letter before any other guard.
    bool bare = guarded() && !before.cnt1 && anyof(before.ic1, {"golm"_ic, "golw"_ic});
    if (bare || !guarded()) ray.shorttext += bare ? 'b' : 'v';
    g.queue(ray);
  }

  // What a hit passed on from a neighbour can wear down.
  bool feelsneighbours() const {
    const cellrec& target = g.crec[bulkycell()];
    return target.prop & bit::egg || icecover(target.ic3) || anyof(target.ic3, {"s"_ic, "bee"_ic, "bef"_ic}) ||
           anyof(target.ic1, {"!"_ic, "#"_ic, "g"_ic, "o"_ic, "tote"_ic, "totf"_ic, "cook"_ic, "pump"_ic, "golw"_ic,
                              "iccr"_ic, "golm"_ic});
  }

  // A filler part of a big cookie is hit at the cookie's anchor.
  int bulkycell() const { return c.ic1 == "daen"_ic && work.anchor >= 0 ? work.anchor : cell; }

  void namesmash() {
    // Later lines override earlier ones, so ginger3 beats ginger2 and ginger1. ginger4 gives its
    // name only when none is set yet.
    if (c.prop & bit::ginger1) work.smashname = "gingersmash";
    if (c.prop & bit::ginger2) work.smashname = "ginger2smash";
    if (c.prop & bit::ginger3) work.smashname = "ginger3smash";
    if (c.prop & bit::ginger4 && !work.smashname) work.smashname = "ginger4smash";
  }

  void mark() {
    c.matched = true;
    c.exploded = false;
    g.boardchanged = 1;
  }

  // ---- records

  outputq record(int sprite, int letter, char subkind, const std::string& oldtext, const char* sound, frag start) {
    outputq made = g.makerecord(sprite, 1, c.hitdur, origin, cell, letter, subkind);
    made.extra = c.hitparam;
    made.text = oldtext;
    made.sound = sound;
    made.semi = start;
    made.pnew = g.explodecount;  // of several hits at one time the last one is told last
    return made;
  }
  // `at` is the cell in which the piece stands; undo brings it back there.
  void showremoval(int sprite, const std::string& oldtext, const char* sound, frag start, int at = -1) {
    if (g.simdepth || !sprite) return;
    // No away line exists for plain hits and for those of a rolling piece.
    bool lettered = kind && kind != 'r';
    outputq gone = record(sprite, lettered ? kind : 'A', 0, oldtext, sound, start);
    if (at >= 0) gone.cell2 = at;
    g.queue(gone);
  }
  // The text holds the piece before the change and shorttext the piece after it. Nothing is queued
  // in a simulation or for a cell without a sprite.
  void showchange(int sprite, piece was, piece now, const char* sound, frag start, char letter = 0) {
    if (g.simdepth || !sprite) return;
    outputq change = record(sprite, 'C', letter, charsz(was.code, was.count), sound, start);
    change.shorttext = charsz(now.code, now.count);
    g.queue(change);
  }
  // Reads the new piece from the cell, so call it after the cell has been changed and pass the old
  // piece in.
  void showpiece(piece was, const char* sound) { showchange(c.sprite1, was, {c.ic1, c.cnt1}, sound, c.hittime); }

  // ---- goals and points

  void count(std::string_view kindname) { points += g.handleorder(kindname, 1, cell, c.hittime, true, 0, &slot); }
  void fixpts() {
    // Points take the colour of the piece hit. Covered or colourless pieces use the initial colour
    // of the cell the hit came from instead.
    bool coloured = before.prop & bit::colours && !covered;
    g.addscore(work.ignitecell, points, coloured ? first(before.ic1) : g.crec[origin].l1atinit, c.hittime);
  }

  // ---- cover

  void hitcover() {
    const piece was = {c.ic3, c.cnt3};
    const int left = hitcounterofc(c.cnt3);
    const char* sound = nullptr;
    // Stays empty unless a branch below names what remains; an empty code then removes the cover
    // together with its sprite.
    piece now;
    if (icecover(was.code)) {
      // Every hit on ice earns 25 points and reaches the boss, but the goal counts only when the
      // last layer goes.
      points += 25;
      ++g.icehits;
      g.bossgothit();
      if (was.code == "ice"_ic) sound = left ? "decrice" : "destice";
      if (left) now.code = was.code;
      if (!left) count("eice");
    } else if (was.code == "bee"_ic || was.code == "bef"_ic) {
      now.code = "bef"_ic;
      // A bee turns into "bef" and counts once. A "bef" stays as it is and counts again only while
      // a hive lies under it.
      if (was.code == "bee"_ic || c.ic1 == "hive"_ic) {
        points += 1000;
        count("ebee");
      }
    } else if (anyof(was.code, {"webb"_ic, "webc"_ic, "webd"_ic})) {
      // The fourth character sits in the top byte, so taking one from it leads from "webd" through
      // "webc" and "webb" to "weba". The next hit removes "weba" without a sound.
      now.code = was.code - (1u << 24);  // the letter before
    } else if (was.code != "weba"_ic) {
      sound = g.soundoficdest(was.code, was.count);
      // Only these four covers use their counter. Any other cover that gets here goes with the
      // first hit, whatever its count.
      if (left && anyof(was.code, {"/"_ic, "p"_ic, "s"_ic, "web"_ic})) now.code = was.code;
    }
    if (now.code) {
      now.count = was.count;
      // The counter drops only if the code is unchanged; a web that loses a letter, or a bee that
      // becomes "bef", keeps its count.
      if (now.code == was.code && left) sethitcounterofc(now.count, left - 1);
      showchange(c.sprite3, was, now, sound, s.t);
    } else {
      showremoval(c.sprite3, charsz(was.code, was.count), sound, s.t);
      c.sprite3 = 0;
    }
    c.ic3 = now.code;
    c.cnt3 = now.count;
    g.makeprop(cell);
    g.handletilesaround(cell, c.hittime, false);
    g.checkteddybearat(cell, c.hittime);
  }

  // ---- pieces with rules of their own; false when the hit ends with them

  bool hitbulky() {
    // Among the pieces listed here, only a cookie taking its last hit returns true, which lets
    // resolve go on to the points and the paper below.
    switch (g.crec[bulkycell()].ic1) {
      case "cook"_ic:
        return hitcookie(bulkycell());
      case "pump"_ic:
        hitpumpkin();
        break;
      case "tote"_ic:
      case "totf"_ic:
        hittotem();
        break;
      default:
        return true;
    }
    return false;
  }

  bool hitcookie(int anchor) {
    cellrec& cookie = g.crec[anchor];
    const piece was = {cookie.ic1, cookie.cnt1};
    // The counter lives at the anchor, which may be another cell than the one hit. With 2 left,
    // the first two hits lower it to 1 and 0, and the third destroys the cookie.
    const int left = hitcounterofc(cookie.cnt1);
    mark();
    if (left) {
      sethitcounterofc(cookie.cnt1, left - 1);
      showchange(cookie.sprite1, was, {cookie.ic1, cookie.cnt1}, "decrcookie", s.t);
      g.makeprop(anchor);
      return false;
    }
    showremoval(cookie.sprite1, charsz(was.code, was.count), "destcookie", s.t, anchor);
    // Must run while the anchor still holds "cook"; checkcookieat returns at once for any other
    // code and the filler parts would stay on the board.
    g.checkcookieat(anchor);
    cookie.sprite1 = 0;
    cookie.ic1 = 0;
    cookie.cnt1 = 0;
    g.makeprop(anchor);
    return true;
  }

  // Bit 0 of the counter: lit. Bit 1: stays lit.
  void hitpumpkin() {
    // Once the game has a result or the pumpkins are full, a hit changes nothing and leaves the
    // cell unmarked.
    if (g.gamestatus || g.pumpkinfull) return;
    constexpr const char* sounds[] = {"pump0", "pump1", "pump2", "pump3"};
    const piece was = {c.ic1, c.cnt1};
    // The counter goes 0 to 1, 1 to 0, 2 to 3, and 3 stays 3. The change in lit pumpkins is then
    // +1, -1, +1 and 0, and the score follows it, so putting a light out takes its 1000 points
    // back.
    c.cnt1 = was.count & 2 ? was.count | 1 : was.count ^ 1;
    const int change = (c.cnt1 & 1) - (was.count & 1);
    if (c.cnt1 != was.count) showpiece(was, sounds[c.cnt1 & 3]);
    g.pumpson += change;
    g.setprogress("p", cell, g.pumpson - change, g.pumpson, g.realpumpmax(), g.realpumpmax(), 0, c.hittime);
    g.addscore(cell, 1000 * change, 0, c.hittime);
    mark();
    g.makeprop(cell);
  }

  // "tote" costs a move, "totf" gives one, once a move.
  void hittotem() {
    if (!c.totemflag && !g.gamestatus) {
      const int moves = g.movecur;
      const bool limited = g.movemax > 0;
      if (c.ic1 == "tote"_ic) ++g.movecur;
      if (c.ic1 == "totf"_ic && limited) ++g.movemax;
      // With move 20 of 20, "tote" would make it 21, so the counter is set back to 20 and the hit
      // is shown without a change in progress. Without a move limit the hit is counted as it is.
      const bool counted = !limited || g.movecur <= g.movemax;
      if (!counted) g.movecur = g.movemax;
      showtotem('o', 0, "totemhit");
      if (counted) {
        g.setprogress("y", cell, moves, g.movecur, g.movemax, g.movemax, 0, c.hittime);
        showtotem('o', 256, "totemminus");
      }
      showtotem('Q', counted ? 256 : 0, nullptr);
    }
    // Set even when the game already has a result, so the totem answers no second hit until the
    // flag is cleared.
    c.totemflag = true;
    mark();
    g.makeprop(cell);
  }
  void showtotem(char letter, frag duration, const char* sound) {
    outputq shown = g.makerecord(c.sprite1, 50, duration, cell, cell, letter, letter);
    if (letter == 'Q') shown.shorttext = "to";
    shown.path = g.pathat(cell);
    shown.sound = sound;
    shown.semi = c.hittime;
    g.queue(shown);
  }

  bool breakable() const {
    // Asks about both the present piece and the one found, because hitcookie may have emptied the
    // cell while `before` still says "cook" or "daen".
    return shortcode(c.ic1) || c.ic1 == "golm"_ic || c.prop & bit::egg ||
           anyof(before.ic1, {"tote"_ic, "totf"_ic, "quad"_ic, "daen"_ic, "matr"_ic, "golw"_ic, "cbb"_ic, "dama"_ic,
                              "cook"_ic, "golm"_ic, "iccr"_ic});
  }

  // ---- goals of a piece that is hit

  void countgoals() {
    const ic code = before.ic1;
    const char letter = first(code), mark = second(code);
    const bool last = !hitcounterofc(before.cnt1);
    if (before.prop & bit::colours) {
      if (passing(kind) || kind == hit::line || oneof(kind > 0 ? char(kind) : 0, "+-Xmsx|~")) points += 50;
    } else if (code == '#') {
      points += 150;
    } else if (anyof(code, {"!"_ic, "g"_ic, "golw"_ic, "golm"_ic})) {
      points += 25;
    }
    // Goals need a destructible piece that is free to move; the points given above are kept either
    // way.
    if (!(before.prop & bit::destructible) || c.prop & bit::immovable) return;

    struct finalgoal {
      ic code;
      const char* name;
    };
    constexpr finalgoal finalgoals[] = {
        {"golm"_ic, "egolm"}, {"golw"_ic, "egolw"}, {"!"_ic, "ewall"}, {"g"_ic, "ewalm"}};
    if (before.prop & bit::colours) count("e?");
    if (last && before.prop & bit::egg) {
      points += 1000;
      count("eegg");
    }
    for (const finalgoal& goal : finalgoals) {
      // Hard pieces count for their goal only with the hit that finds their counter at zero.
      if (!last || goal.code != code) continue;
      points += 1000;
      count(goal.name);
    }
    if (code == "iccr"_ic) {
      g.bossgothit();
      if (last) count("eiccr");
      if (!last) points += 25;
    }
    // Only codes of one or two characters name a colour or another simple piece.
    if (!shortcode(code)) return;
    // A "b-" counts for "eb", "eb/", "e/" and "e-"; a "b=" for "eb", "eb+" and "e+"; a "b&" for
    // "eb", "eb&", "e&" and "r&".
    const std::string plain = {'e', letter};
    count(plain);
    if (mark == '+' || mark == '=') {
      count(plain + '+');
      count("e+");
    } else if (mark == '-' || mark == '|') {
      count(plain + '/');
      count("e/");
      count(std::string{'e', mark});
    } else if (oneof(mark, "&_%@")) {
      count(plain + mark);
      count(std::string{'e', mark});
      count(std::string{'r', mark});
    }
  }

  // ---- piece

  bool reachespaper() const {
    const ic code = before.ic1;
    if (anyof(code, {"^"_ic, "cbb"_ic, "dama"_ic, "cook"_ic})) return true;
    // These pieces absorb the hit, so neither the paper nor the item below feels it, not even on
    // the last hit.
    if (anyof(code, {"!"_ic, "#"_ic, "golw"_ic, "golm"_ic, "g"_ic, "v"_ic, "iccr"_ic})) return false;
    if (passing(kind) || kind == hit::line || oneof(kind > 0 ? char(kind) : 0, "'+-/=X`msx|")) return true;
    if (oneof(second(code), "'+-/=`|")) return true;
    // A plain hit reaches coloured paper only if the colours agree: piece 'b' is 98, and 98 - 32
    // is 'B', the second letter of the paper. An empty paper code passes too, so the item below is
    // still hit.
    return c.ic2 == "patb"_ic || c.ic2 <= 0xff || second(c.ic2) == first(code) - 32;
  }

  void hitpiece(ic made) {
    // Runs first because a wrapped piece may fill in `made` with what its first blast leaves, and
    // the removal and creation below depend on that.
    const bool removed = setoff(made);
    g.kickaround(cell, kickof(g.settings, kind));
    // setoff may have put another piece in the cell, so its properties are rebuilt before the
    // immovable bit is read.
    g.makeprop(cell);
    const bool gingers = before.prop & bit::gingers;
    if (removed && !(c.prop & bit::immovable)) remove(made, gingers);
    g.makeprop(cell);
    c.matched = true;
    c.exploded = false;
    if (made) create(made, gingers);
  }

  // Sets off a special piece or wears down a hard one. False: the piece stays.
  bool setoff(ic& made) {
    const ic code = before.ic1;
    const char letter = first(code), mark = second(code);
    if (c.cbfired) return true;
    if (code == "cbb"_ic) return false;
    // The first hit arms the piece by turning it into "cbb". After that hits leave it standing
    // until cbfired is set.
    if (code == '^') {
      made = "cbb"_ic;
      points += 500;
      return true;
    }
    if (letter == '$' || letter == 'v') return false;
    if (letter == 'n') return true;
    // Only short codes carry a mark in the second character; in a word such as "golw" it is just a
    // letter.
    switch (shortcode(code) ? mark : 0) {
      case '+':
        return blast(9, withsecond(letter, '\''), made);
      // The size counts cells, 9 or 25. A '+' piece leaves a "'" piece and a '=' piece leaves a
      // '`' piece, and the second blast of those leaves nothing.
      case '=':
        return blast(25, withsecond(letter, '`'), made);
      case '\'':
        return blast(9, 0, made);
      case '`':
        return blast(25, 0, made);
      case '|':
      case '-':
        // A stripe that has already fired is not set off again, but it is still removed.
        if (!work.fired) {
          g.dohv(cell, 1, mark == '-', mark == '|');
          points += 300;
        }
        return true;
      case '~':
        g.dopsari(cell);
        return true;
      case 'j':
      case 'i':
        // Two layers come off one at a time, "bj" to "bi" and then to "b", and the piece stays
        // both times.
        c.ic1 = mark == 'j' ? withsecond(code, 'i') : ic(letter);
        showpiece({code, before.cnt1}, nullptr);
        return false;
    }
    if (code == "quad"_ic) {
      g.dopsari(cell);
      return true;
    }
    if (letter == 'k') return false;
    return !wear();
  }

  // Wrapped pieces go off twice: `next` is what the first blast leaves.
  bool blast(int size, ic next, ic& made) {
    if (work.fired) return true;
    g.dowrap(cell, size);
    points += 400;
    if (next) work.justmade = true;
    // A special already pending in this cell takes the place of the second blast.
    if (!made) made = next;
    return true;
  }

  // True when the piece took the hit and stays.
  bool wear() {
    const piece was = {before.ic1, before.cnt1};
    const ic code = was.code;
    if (was.code == 'o') {
      // The drawn piece is written straight into the cell. If the draw gives nothing, the cell is
      // empty and the mystery piece goes like any other.
      g.newmystery(c.ic1, c.cnt1);
      if (c.ic1) showpiece(was, "destmy");
      return c.ic1;
    }
    const bool wholeword = code == 'g' || code == "golm"_ic;
    const bool layered = before.prop & bit::egg || anyof(code, {"!"_ic, "#"_ic, "cook"_ic, "golw"_ic, "iccr"_ic});
    // For 'g' and "golm" the whole count is the number of hits left; the other layered pieces are
    // asked through hitcounterofc.
    if (wholeword ? was.count <= 0 : !layered || !hitcounterofc(was.count)) return false;
    --c.cnt1;
    if (code == '#') ++g.ghosthits;
    if (code == "iccr"_ic) ++g.icehits;
    showpiece(was, g.soundoficdest(code, was.count));
    return true;
  }

  void remove(ic made, bool gingers) {
    const ic code = before.ic1;
    if (!made && code == '#') {
      ++g.ghostsdone;
      ++g.ghosthits;
      g.setprogress("g", cell, g.ghostsdone - 1, g.ghostsdone, g.realghostmax(), g.realghostmax(), 0, c.hittime);
    }
    if (!made && code == "iccr"_ic) ++g.icehits;
    // A new special takes the sprite over; gingerbread figures walk off and leave the special behind.
    if (!made || gingers) {
      showpieceremoval();
      c.sprite1 = 0;
    }
    c.ic1 = 0;
    c.cnt1 = 0;
    g.makeprop(cell);
    g.handletilesaround(cell, c.hittime, false);
  }

  void showpieceremoval() {
    if (g.simdepth || !c.sprite1) return;
    g.insertkillanim(c.sprite1, c.hittime);
    // A tool mark matters only when the hit did not come from another cell. It then replaces the
    // letter of the hit and silences the record.
    const char tool = aux.hitfrom < 0 ? toolletter(c.toolmark) : 0;
    const char* sound = work.smashname;
    if (!sound && aux.hitfrom >= 0) sound = g.soundoficdest(before.ic1, before.cnt1);
    outputq gone = record(c.sprite1,
                          tool                  ? tool
                          : kind && kind != 'r' ? kind
                                                : 'A',
                          0, charsz(before.ic1, before.cnt1), tool ? nullptr : sound, c.hittime);
    gone.flags = slot;
    g.queue(gone);
  }

  void create(ic made, bool gingers) {
    const piece was = {before.ic1, before.cnt1};
    // Cleared so that the new piece is not taken for one that has already fired; justmade then
    // protects it from hits that are still to come.
    c.cbfired = false;
    work.justmade = true;
    c.ic1 = made;
    c.cnt1 = 0;
    // Gingerbread has lost its sprite in remove, so the special needs a new one. Otherwise the old
    // sprite stays and is only told to change.
    if (gingers) {
      c.sprite1 = g.callcreate(made);
      outputq created = g.makerecord(c.sprite1, 110, 0, cell, cell, '1', '1');
      created.path = g.pathat(cell);
      created.semi = c.hittime;
      g.queue(created);
    } else {
      showchange(c.sprite1, was, {made, 0}, work.smashname, c.hittime, creationletter(kind));
    }
    g.makeprop(cell);
  }

  // ---- below the piece

  void wearpaper() {
    const piece was = {c.ic2, c.cnt2};
    if (was.code == "patb"_ic) {
      c.ic2 = "pata"_ic;
      // "patb" is worn to "pata" and then no longer reacts. Paper beginning with 'l' counts down,
      // and it scores and counts for its goals only when it goes.
      c.cnt2 = 0;
    } else if (first(was.code) != 'l') {
      return;
    } else if (was.count > 0) {
      --c.cnt2;
    } else {
      count("el");
      if (second(was.code)) count(std::string{'e', 'l', second(was.code)});
      showremoval(c.sprite2, charsz(was.code & 0xffff), "paper1", c.hittime);
      c.ic2 = 0;
      c.sprite2 = 0;
      points += 1000;
      return;
    }
    // A further number places this record after the one for the piece above, which may carry the
    // same time.
    ++g.explodecount;
    showchange(c.sprite2, was, {c.ic2, c.cnt2}, "paper2", c.hittime);
  }

  void wearitem() {
    const piece was = {c.ic4, c.cnt4};
    if (was.code == 'q') {
      if (int left = hitcounterofc(was.count)) {
        sethitcounterofc(c.cnt4, left - 1);
        showchange(c.sprite4, was, {c.ic4, c.cnt4}, "destdb", c.hittime);
      } else {
        // The item is not cleared but becomes ':', a code that keeps pieces from falling into the
        // cell.
        c.ic4 = ':';
        if (g.settings.colonsprites) {
          showchange(c.sprite4, was, {':', 0}, "destdb", c.hittime);
        } else {
          showremoval(c.sprite4, charsz(was.code, was.count), "destb", c.hittime);
          c.sprite4 = 0;
        }
      }
      g.makeprop(cell);
    }
    g.checkteddybearat(cell, c.hittime);
  }

  void finish() {
    c.toolmark = 0;
    c.matched = true;
    g.boardchanged = 1;
    work.smashname = nullptr;
    // Comes after the cover, piece, paper and item have added their points, so the hit is booked
    // as one sum.
    fixpts();
    g.queuesound(work.matchsound, c.hittime, cell);
    work.fired = false;
    if (!guarded() && passing(kind) && !covered && takesjam(before.ic1)) {
      // The cell the sweep came from lies the opposite way: for a sweep to the right, direction 0
      // becomes 4, and for one down, 6 becomes 2.
      int previous = g.nbr(cell, (sweepways[(kind - hit::right) % 4] + 4) % 8);
      if (previous >= 0) g.passthejam(cell, previous, s.t);
    }
  }

  glogic& g;
  const spark& s;
  const int cell;
  // Members are initialised in the order they are declared. kind and origin read aux, and before
  // and covered read c, so those references have to stay ahead of them.
  cellrec& c;
  cellaux& aux;
  cellscratch& work;
  const int kind, origin;
  const struct {
    ic ic1;
    iccount cnt1;
    uint32_t prop;
  } before;  // the piece as the hit finds it
  const bool covered;
  int points = 0;
  int slot = 0;  // whether the hit served a goal; the scene is told with the removal
};

}  // namespace

void glogic::reallydoexplode_hodor(int cell, const spark& s) { explosion(*this, cell, s).resolve(); }

const char* glogic::soundoficdest(ic code, iccount count) {
  const bool worn = hitcounterofc(count);
  const char family = char(code >> 16), colour = char(code >> 24);
  // Reads the code as bytes: "eggb" has "eg" in the low two, then 'g' as the family and 'b' as the
  // colour.
  if ((code & 0xffff) == "eg"_ic && family >= 'g' && family <= 'k' && colour >= '@' && colour <= 'h')
    return worn ? "decregg" : "destegg";
  for (const wornsounds& row : destructionsounds)
    if (row.code == code) return worn ? row.worn : row.destroyed;
  return nullptr;
}

// Removes the filler parts of the big cookie to which the cell belongs.
void glogic::checkcookieat(int cell) {
  const int anchor = cell < 0 ? -1 : cscr[cell].anchor;
  if (anchor < 0 || crec[anchor].ic1 != "cook"_ic) return;
  // Follows the nextpart links until a negative index. The anchor and parts that no longer hold
  // "daen" are passed over, so they get no removal record.
  for (int part = cscr[anchor].nextpart; part >= 0; part = cscr[part].nextpart) {
    cellrec& c = crec[part];
    if (part == anchor || c.ic1 != "daen"_ic) continue;
    outputq gone = makerecord(c.sprite1, 1, c.hitdur, -1, part, 'A', 0);
    gone.extra = c.hitparam;
    gone.semi = c.hittime;
    gone.sound = "paper1";
    gone.text = "daen";
    queue(gone);
    c.sprite1 = 0;
    c.ic1 = 0;
    makeprop(part);
  }
}

// Draws the piece that a mystery piece becomes.
void glogic::newmystery(ic& code, iccount& count) {
  code = 0;
  count = 0;
  if (reevaldepth) {
    code = hidden::trialpiece;
    return;
  }
  const std::vector<piece>& items = movecur == 1 && !fmystery.items.empty() ? fmystery.items : mystery.items;
  if (items.empty()) return;
  auto plain = [](ic drawn) { return drawn == '?' || (drawn <= 0xff && colourletter(first(drawn))); };
  piece drawn = items[rng.below(int(items.size()))];
  // Once the game has a result, up to three more draws look for a plain piece; the fourth draw is
  // kept whatever it is.
  for (int i = 0; i < 3 && gamestatus && !plain(drawn.code); ++i) drawn = items[rng.below(int(items.size()))];
  code = drawn.code;
  count = drawn.count;
  // A '?' in front is replaced by a random colour while the rest of the code stays; a ',' means
  // that nothing appears.
  if (first(code) == '?') code = withfirst(code, colorletters[rng.below(ncolors)]);
  if (code == ',') code = 0;
  if (code == '#') ++ghosthits;
}

void glogic::insertkillanim(int sprite, frag time) {
  if (!sprite || simdepth) return;
  animation end;
  end.key = sprite;
  end.start = end.end = time;
  end.kill = true;
  addanimation(end);
}
