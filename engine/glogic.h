// The rules engine: one instance that runs command lines and answers with event lines.
// Members are grouped by the source file in which they live; steps that only one file needs are plain functions of
// that file. Cells and directions: see cells.h.
#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "engine/api.h"
#include "engine/cells.h"
#include "engine/codes.h"
#include "engine/frag.h"
#include "engine/ordered.h"
#include "engine/random.h"
#include "engine/records.h"
#include "engine/settings.h"
#include "engine/state.h"
#include "engine/todolist.h"

// The board and the state head as they were at some moment.
struct snapshot {
  gstate head;
  std::vector<cellrec> crec;
  std::vector<cellaux> caux;
};

// What one step of the player changed, and the lines that showed it.
struct undobuf {
  std::vector<cellrec> cells;
  undostate head;
  ordered<outputq> anim;
  frag animtime = 0;             // length of the kept batches
  int serial0 = 0, serial1 = 0;  // record numbers before the step and after it
};

// The words of one command line. Every position can be read; what is not there is "".
struct arguments {
  std::vector<std::string> words;  // the command word first
  std::string rest;                // the line behind the command word and one blank, as it came
  const std::string& operator[](int i) const {
    static const std::string none;
    return i >= 0 && i < int(words.size()) ? words[i] : none;
  }
};

// The unit steps of the eight directions: those in y are those in x, a quarter turn further.
inline constexpr int OCTOXY[10] = {1, 1, 0, -1, -1, -1, 0, 1, 1, 1};
inline constexpr const int *dx = OCTOXY, *dy = OCTOXY + 2;

class glogic : public gstate {
 public:
  glogic();

  // ---- interpreter.cpp: running lines
  int apij2c(const char* text);      // any number of lines, then the readiness reply
  int apij2c3(const char*& cursor);  // one line
  int apij2c2(const char*& cursor) { return apij2c3(cursor); }
  void setup(const char* word, ...);  // runs "setup" with these words, ended by a null pointer
  void sendready();                   // "happ" or the hints and "ready", by cbreadyt
  int dok3load(int level);            // main catalogue, test catalogue, empty catalogue: 0 found, 1 unknown
  int dok3loadtest(int level);
  int dok3loadqa(int level);

  int gflags = 0;       // tested by the guards of lines
  float cbreadyt = -2;  // when to call again: -2 nothing to report, below 0 wait for the player
  int happpending = 0, happencount = 0, cmdline = 0, ninja = 1;
  int textdepth = 0;  // texts that run inside one another
  int gamesleft = 0;  // of self-play that the outermost text may still ask for

  // ---- commands.cpp: the command table and its handlers
  int runcommand(const arguments& line);
  void skiptut();  // no forced tutorial moves

  // ---- event_output.cpp: the one way out
  int callback(const std::string& line);  // returns the host's answer, 0 in simulated play
  // Composes and sends a line: compose() of codes.h.
  int callbackf(const char* format, ...) __attribute__((format(printf, 2, 3)));
  // A timed line "at ID START DURATION ..."; while undo replays, a "ta" line that mirrors it. None in simulated play.
  void atsf(int id, frag start, frag duration, const std::string& event);
  void maydayf(const std::string& report);  // fatal: the level is lost and the engine halts until the next "init"
  void dumpstatus(const std::string& prefix);
  void dumpobj(const std::string& prefix);

  int simdepth = 0;  // above 0 in simulated play: no records, lines leave as "fyi"
  int testmode = 0;
  uint32_t eventhash = 0;
  int halted = 0;
  frag tbase = 0;         // start of the present request's next batch
  int replaying = 0;      // undo writes a step backwards:
  frag replayend = 0;     //   its length
  int replayids[2] = {};  //   and the numbers that its ids are mirrored between

  // ---- board_state.cpp: the board and its neighbour table
  void reset();
  void dealloc();  // gives the memory of the level back: no board until the next "init"
  void init(int width, int height, int mode);
  void make_trbl();              // neighbours, links and multi-cell pieces
  void set_diagdefault(int on);  // diagonal swaps count for hints and refills
  void set_diagplay(int on);     // and the player may make them
  void resetscorebuf();
  int readcoord(const std::string& text);  // reports the coordinate; -1 when it names no cell
  bool oncells(int x, int y) const { return x >= 0 && y >= 0 && x < boardw && y < boardh; }
  int cellat(int x, int y) const { return oncells(x, y) ? x + y * boardw : -1; }
  int xof(int cell) const { return clay[cell].x; }
  int yof(int cell) const { return clay[cell].y; }
  int nbr(int cell, int k) const { return clay[cell].nbr[k]; }
  int lnk(int cell, int k) const { return clay[cell].lnk[k]; }
  int opn(int cell, int k) const { return clay[cell].opn[k]; }
  frag fxpos(int cell) const { return xof(cell) * 256; }
  frag fypos(int cell) const;  // in board mode 6 odd columns sit half a cell lower than even ones
  point position(int cell) const { return {fxpos(cell), fypos(cell)}; }
  // The same position as event lines write it, in cells.
  double xpos(int cell) const { return real(fxpos(cell)); }
  double ypos(int cell) const { return real(fypos(cell)); }

  int boardw = 0, boardh = 0, boardmode = 4, ncells = 0;
  std::vector<celllayout> clay;
  std::vector<cellrec> crec;
  std::vector<cellaux> caux;
  std::vector<cellscratch> cscr;
  std::vector<cellmasks> cmsk;
  std::vector<cellpassages> cpas;
  std::vector<std::vector<piece>> specs;  // the list of pieces of each cell, mostly empty
  todolist worklist;                      // for one operation at a time
  todolist fallstraight, falldiag, fallnext, exitlist;
  int diagdefault = 1;
  std::string flagstext, comments, semt, semt2, semtoffset, semtfunnelstart, semtfunnelend, semtmoveadd, semtbegin;
  cemitter fmystery, mystery, emitters[13];

  // ---- piece_codes.cpp (with the functions of codes.h)
  void makeprop(int cell) {  // call it after every change of ic1, ic3, ic4 or cnt1
    if (cell < 0) return;
    cellrec& c = crec[cell];
    c.prop = icprop(c.ic1, c.ic3, c.ic4, c.cnt1);
    ++propversion;
  }
  void makepropreal();       // of all cells
  unsigned propversion = 0;  // a board with the same number holds the same pieces

  // ---- random_generator.cpp
  void seedfeed();  // the generator again from rngbase, seed, seedstep, undo count and fallseq
  void makeuorder();
  void shuffleorder(std::vector<int>& order);  // 0 .. ncells - 1 in random order, one draw a cell
  void rndback();
  void fixrandom();  // generates the whole board
  myrand rng;
  uint32_t rngbase = 0, seed = 0;
  std::vector<int> uorder;                // the order in which the phases visit the cells
  std::vector<int> fallorder;             // order of the last falling pass; others use it as a work list
  std::string colorletters = "abcdefgh";  // always eight characters, unused ones 0
  int ncolors = 6;

  // ---- settings.cpp
  void resettimers();
  void vantoreltimers();
  void setting(const std::string& name, const std::string& value);
  engine_settings settings{};
  int chaos = 1;

  // ---- level_patterns.cpp: the pattern language of "fill" and "xf"
  void fill(int x0, int y0, int x1, int y1, std::string_view pattern);
  void katharizo();                // puts the defined pieces into their normal form
  int overcell = -1, overdir = 0;  // portal that a pattern has begun

  // ---- board_generation.cpp
  void fixrandom(int x0, int y0, int x1, int y1, bool fresh);
  void initreset();
  void fixboosters();
  int callcreate(ic code, iccount count = 0);  // the new sprite; 0 for pieces without one and in simulated play
  int xerox(int cell);                         // one more sprite of the cell's piece; 0 without a piece
  void generatesprites();
  void generatesprites(int x0, int y0, int x1, int y1);
  void killsprites();
  void zload(uint32_t value, bool start);
  int boost_cbomb = 0, boost_bomb = 0, boost_stripe = 0, boost_moves = 0;

  // ---- random_levels.cpp: "generate"
  void generate(uint32_t value);
  bool generate2(uint32_t value);

  // ---- background.cpp
  void pastourmas();
  void pastourmassprites();
  bool ispastourmas(int cell) const;
  void setretsina(int cell, int slot, int sprite);
  void findteddybears();

  // ---- gravity_order.cpp
  void enumerategravity();
  // Puts the cells that are wanted to the front of `fallorder`, from the top of the board down. Returns how many.
  int listcells(bool (*wanted)(const cellrec& cell));
  void sortlisted(int count);  // sorts the front of `fallorder` by gravorder

  // ---- goals.cpp
  static const char* const orderkinds[orderrows];
  // Counts hits of one kind of order. Returns the bonus, 0 or a multiple of 1000; unless noscore is set it is booked
  // at once. flags: bit 0 a goal was hit, bit 1 an open one.
  int handleorder(std::string_view kind, int amount, int cell, frag time, bool noscore = false, char mark = 0,
                  int* flags = nullptr);
  void handleordersend(int row, frag time);
  // Queues a progress record. mark: colour letter of a score record, 0 takes the last one of the move.
  void setprogress(std::string_view kind, int cell, int old, int now, int goal, int goal2, char mark, frag time);
  void count_stuff();
  void setordergoal(std::string_view kind, int goal);  // -1 automatic
  void setordermax(std::string_view kind, int max);
  int realpumpmax() const { return goal_pumpkin < 0 ? pumptotal : goal_pumpkin; }
  int realghostmax() const { return goal_ghost < 0 ? ghostsmade : goal_ghost; }
  void bossgothit();

  // ---- level_start.cpp
  void initdone();
  int initgo();
  void initgoreal();
  void dotutblock();
  int gocount = 0, initdones = 0, k3game2 = 0;
  int nophilemon = 0, nofix = 0, k3game = 0;
  int putmode = 0;  // the first fill is placed without motion

  // ---- turn_script.cpp
  void parsek3imain(std::string_view text);  // into k3script
  void happen_k3i();                         // up to the next "react" or the end
  std::string aftermove;                     // text of the script, "" the usual one
  std::vector<k3in> k3script;                // statement 0 is the first
  bool inscript = false;                     // a conveyor or whirlpool runs for the script

  // ---- level_export.cpp
  void savemap();

  // ---- touch.cpp: touches and tools
  void user(char kind, frag x, frag y);
  void abortmove(int start, bool sound);
  void abortpowerup(int cell);
  void abortwhatever(int cell);  // the tool if one is armed, then the move
  void beginstep(int kind);      // deselects and pushes an undo record (kind 0: none); before every request
  std::vector<int> actcells;     // selected cells
  std::vector<int> scissorcells;
  int toolcell = -1;
  frag rawdownx = 0, rawdowny = 0, downx = 0, downy = 0, lastx = 0, lasty = 0;
  bool rawdown = false, dragarmed = false;
  frag uigeom[4] = {128, 512, 169, 50};               // drag geometry: inner and outer radius, wide and narrow tangent
  int tutfrom[7], tutto[7], tutboth[7], tutcells[7];  // forced tutorial moves and cells, -1 none
  void droptut();                                     // the first forced move is done

  // ---- editor.cpp: touches in the level editor
  void edittouch(char kind, int cell);
  int editmode = 0, editlayer = 0, editlast = -1;
  char edittool = 0;
  std::string editname, edittext;
  std::vector<piece> editpalette;
  piece editpiece;

  // ---- matches.cpp
  // create: queue a match action. Absent cells are -1.
  bool test_match(int mustcell, matchinfo& info, char shape, bool create, int c1, int c2, int c3, int c4 = -1,
                  int c5 = -1, bool cbomb = false);
  bool test_all_matches(int anchor, matchinfo& info, int mustcell);
  int test_all_matches_extra(int cell, matchinfo& info);
  bool test_matches_at_point(int cell);
  int swappable(int a, int b);                                              // 0 no, 1 ordinary, 2 special pair
  int legalswapm(int a, int b, matchinfo& mia, matchinfo& mib, bool play);  // 0 illegal, else 2 or the shapes found
  int color07ati(int cell) const;  // the number of its colour; 0 also without one
  bool willpoofginger(int a, int b);
  void doswap(int a, int b);
  bool isstable2(bool nomatch);       // nomatch: ready-made matches do not count
  bool movablepiece(int cell) const;  // the rules for one cell that swap, move list and shuffle share

  // ---- moves.cpp
  bool domove(int a, int b);        // false: refused
  int insertat(int cell, ic code);  // 0 pushed in, 1 no way from the cell
  int hash() const;

  // ---- ignition.cpp
  // doignite2 makes the spark; flags bit 0 chains to neighbouring blockers, bit 1 also to those of this chain.
  // doignite raises the busy window and tests the cell first (flags bit 2: no test); doigniteold does so with the
  // usual durations. Null when nothing was made; use the result before the next ignition.
  spark* doignite2(int cell, frag t, int src, hitkind_t kind, frag dur, frag xdur, int flags = 0, int origin = -1);
  spark* doignite(int cell, frag t, int src, hitkind_t kind, frag dur, frag xdur, int flags = 0, int origin = -1);
  spark* doigniteold(int cell, frag t, int src, hitkind_t kind);
  int ignitecells(bool (*wanted)(const cellrec& cell));  // one after the other from the top; returns how many
  bool ignitable(int cell) const;
  void raisewindow(int cell, frag start, frag end);  // hitlast and hitend, never lowered
  bool targetable(int cell) const;                   // tools and fish may strike it
  bool carriable(int cell) const;                    // the grapple can carry its piece
  bool isgrappleable(int cell);
  frag fidist(int a, int b) const;  // straight distance
  int idist(int a, int b) const;    // columns and rows between
  frag sqrtdist(int a, int b) const { return fidist(a, b); }
  frag irad(int a, int b, frag ref = 0) const;  // the angle from "up" by way of "left"; below ref, a full turn more
  bool isdiagview(int a, int b) const { return xof(a) != xof(b) && yof(a) != yof(b); }
  int isdiagonal(int a, int b) const;  // how many diagonal links lead from one to the other
  void unarm(int cell) { cscr[cell].fired = true; }
  void spcall(int cell);  // takes away a piece with its "L" and "M" parts
  ordered<spark> sparks;
  int sparkcount = 0;

  // ---- explosion.cpp
  void reallydoexplode_hodor(int cell, const spark& s);
  static const char* soundoficdest(ic code, iccount count);
  void checkcookieat(int cell);
  void newmystery(ic& code, iccount& count);
  void insertkillanim(int sprite, frag time);

  // ---- kicks_score.cpp
  void kickaround(int cell, frag strength);
  bool kickgift(int cell, int origin, frag time, frag strength);
  void makesound(int cell, const char* name, frag time);
  void addscore(int cell, int points, char mark, frag time);  // books points into the cell's buffer
  void emptyscorebuf();
  // Some cascades never end; the score stops growing before it overflows.
  void earn(int points) { score = std::min(score + points, 2000000000); }

  // ---- actions.cpp
  void addaction(action made);  // draws the tie key
  ordered<action> actions;

  // ---- shuffle.cpp
  bool happen_shuffle();
  int randswap(int cell);  // tries used, 0 when the piece cannot be shuffled
  // Boards of one or two colours cannot be put in order: after so many tries nobody goes on.
  static constexpr int shufflepatience = 300000;
  void willitmove();  // the free pieces: plain colours without cover and counter
  bool hasswap();     // some swap is legal and can be touched
  int checksnailmagnet();
  int noshuffle = 0;

  // ---- hints.cpp
  void make_possibilities(bool directed, bool countonly);
  bool happen_hints(bool quiet);  // true: an automatic move waits
  int getpriopoints(int c1, int c2, int c3, int c4, int c5);
  void countswap(int a, int b, countclass& out);  // adds what the swap would make, when it is legal
  ordered<possibility> possibilities;
  int possmoves = 0, possspecial = 0, possfour = 0, possfive = 0;  // of the last listing
  uint8_t priomask[4] = {};
  int evaldepth = 0, evaluating = 0, evalticks = 0, reevaldepth = 0;  // trial play

  // ---- snapshots.cpp
  void save(snapshot& slot) const;
  void restore(const snapshot& slot);
  void save_philemon() { save(philemonslot); }
  void restore_philemon() { restore(philemonslot); }
  void save_snail() { save(snailslot); }
  void restore_snail() { restore(snailslot); }
  void save_deepeval0() { save(deepevalslot); }
  void restore_deepeval0() { restore(deepevalslot); }
  void save_evaluate();  // this slot keeps the layout and the lists too
  void restore_evaluate();
  snapshot evaluateslot, philemonslot, snailslot, deepevalslot;
  std::vector<celllayout> evaluatelayout;
  std::vector<std::vector<piece>> evaluatespecs;

  // ---- self_play.cpp
  void evaluate(int runs, bool adapt, int mode);
  void evalrnd(int number);
  int evaluateboardplus();
  int evalpct = 100, emt = 0, emtfreeze = 0;
  int autopilot = 0;  // 0 the player plays

  // ---- distance_maps.cpp
  void makepop();    // fall destinations and feeders, when popdirty is set
  void makeepop();   // eesrc, eedist: cheapest way to an empty or entry cell
  void makeeepop();  // the same along fall paths only
  void calculatedisttocollector();
  void spreadmagnetism(int mode);  // 0 magnets, 1 homes
  int feeder(int cell, int i) const {
    int place = caux[cell].firstfeeder + i;
    return caux[place / 3].feederpool[place % 3];
  }
  int popdirty = 1;

  // ---- specials.cpp
  void docbomb(int cell);
  void docbomb(int bomb, int partner, int mode);  // 0 swapped, 1 fired, 2 paintbrush
  void dobomb(int a, int b);
  void dowrap(int cell, int size);  // 9 or 25 cells
  void dohv(int cell, int size, bool rows, bool columns, int c = -1, int d = -1);
  enum class kaffe { none = 0, vertical = 3, horizontal = 4 };
  void kokakaffe(int cell, kaffe stripe);  // gives a colour piece this stripe
  void dopsari(int cell);
  bool doroll(int cell, int partner);
  void passthejam(int to, int from, frag t);
  void broom(int cell, int towardx, int towardy);
  void docleankind(int cell);
  static const char* stripesound(int k);  // "cbmks1" .. "cbmks20" and "cbmkw1" .. "cbmkw20" for the k-th piece
  static const char* wrapsound(int k);

  // ---- tick.cpp: requests and ticks
  int happen(int kind);
  int happen_rest();         // 1 work was done, 0 at rest
  void happen_xsomething();  // one tick, without its frame
  void userabouttomove(int moves, bool keep);
  bool overbudget() const { return syncid - syncstart > 1; }
  int happened = 0;  // the last tick ended because something happened

  // ---- cascade.cpp
  int happen_fallrepeat();
  int happen_matchandfallrepeat(int carry);
  int happen_igniterepeat();

  // ---- output_queue.cpp
  // An effect of `cell` (and `cell2`) at the present step. Fill in the rest and queue it; queue() drops it in
  // simulated play, so test simdepth before composing texts.
  outputq makerecord(int id1, int order, frag time, int cell, int cell2, int kind, char subkind) const;
  void queue(outputq record);
  // Paths that rest at a cell or lead from one to another.
  souvla pathat(int cell) const { return pathfromto(position(cell), position(cell)); }
  souvla pathfromto(int from, int to) const { return pathfromto(position(from), position(to)); }
  static souvla pathfromto(point from, point to) { return {{from, from, to, to}}; }
  outputq maketransform(int id1, ic oldcode, ic newcode, iccount oldcount, iccount newcount) const;
  void queuesound(const char* name, frag start, int cell = -1, int id1 = 0);  // "o" record of class 99, duration 0
  // Where a sound of the cell comes from: -256 left or top, 256 right or bottom, the middle without a cell.
  frag mkhbal(int cell) const;
  frag mkvbal(int cell) const;
  point balance(int cell) const { return {mkhbal(cell), mkvbal(cell)}; }
  int happen_syncreal(int value);  // closes the step; `value` is one of closedby::
  void closestep();                // the same, without using up the tick's budget
  void processoutputq(bool reverse);
  void cleartemp();
  ordered<outputq> outq;
  ordered<soundinfo> sounds;
  int outserial = 1;
  frag batchend = 0;
  bool letsplayed = false;

  // ---- endings.cpp: win, loss and bonus
  void check_winlose(bool incascade);
  bool iswinning() const;  // won, or found to be so by the next step, whatever it brings
  void happen_last();
  int happen_happyending();
  int xhappen_happyimplode();  // sets off every special piece; returns how many
  void disablestuff();
  int countplain() const;  // plain pieces on the board
  void queuefail();        // counts `available`, writes what waits, queues "fail0"

  // ---- undo.cpp
  void saveundoarea(int kind);  // 0 does nothing
  void saveundoanim();
  void undostep(bool silent);  // the command "undo"; silent after a refused swap
  void dropundo() { undochain.clear(); }
  void addpowerups(int striped, int wrapped, int colourbombs);
  std::vector<undobuf> undochain;  // the newest last
  int undo = 0;                    // steps taken back in this level

  // ---- timeline.cpp: motions of a falling pass
  bool procanim();                    // at the end of a falling pass; true when something moves
  bool sendmotions();                 // queues the motions that wait; at the end of every step
  void addanimation(animation made);  // numbers it
  void stopitdammit(int cell, frag t);
  void setui(frag a, frag b, frag c, frag d);
  static frag durfromstraight(int n);
  ordered<animation> animtree;
  int animid = 0;
  frag animend = 0;

  // ---- falling.cpp
  int happen_fallingyesforsure();
  int happen_falling();  // a pass, and a second one when fillers of the first fill went away
  int happen_fallingcleanphilemon();
  int growFallos(int n);      // makes room for at least n records; returns how many fit
  std::vector<fallo> fallos;  // record 0 is not used by entered pieces
  int fallocount = 0;         // placeholders on the board
  int fallsync0 = 0;

  // ---- refill.cpp, refill_progress.cpp
  void fillfallos_emt2();
  void newnewgift2(int entry, ic& code, iccount& count, int cell, bool plain);
  void fillfallos() { fillfallos_emt2(); }
  void newnewgift(int entry, ic& code, iccount& count, int cell, bool plain) {
    newnewgift2(entry, code, count, cell, plain);
  }
  bool wouldcollectat(int cell, ic code);
  bool maybewouldmatchat(int cell) const;
  int calcprogressleftint();  // 0 when every goal is met; fills `worth`
  std::vector<ic> giftcodes;
  int giftsgiven = 0;

  // ---- board_analysis.cpp
  int makecnt();  // ready-made shapes on the board
  void makeparfut();
  int snailbadness();

  // ---- first_fill.cpp
  bool stabilize();
  void summon_philemon();
  bool philemonrun = false;

  // ---- creatures.cpp
  bool preyat(int cell) const;  // spiders and the boss aim at it: an uncovered colour piece or colour bomb
  int happen_spider();
  int happen_boss();
  bool send_bossin(bool hit, bool quiet);  // true: the boss acts now
  void happen_bee();
  void happen_meteors();
  int happen_fish();

  // ---- gingerbread.cpp
  int happen_ginger(int mode);  // 0 "@" pieces, 1 walkers
  int happen_ginger2();
  int happen_ginger3() { return due(once::ginger3) ? happen_gingers(3, 2) : 0; }
  int happen_ginger4() { return due(once::ginger4) ? happen_gingers(4, 3) : 0; }
  int happen_gingers(int kind, int actions);

  // ---- mechanisms.cpp, conveyors.cpp
  int happen_chocolate();
  int happen_semit();
  int happen_ice();
  int happen_timebombs();
  int happen_conveyor(int belt);
  void happen_whirl();
  int xhappen_2nd();
  int xhappen_cbb();
  int xhappen_bridge();
  int xhappen_matr();

  // ---- tiles.cpp
  void handletiles(frag time, bool immediate);  // of the whole board
  void handletilesat(int cell, frag time, bool immediate);
  void handletilesaround(int cell, frag time, bool immediate);
  void checkteddybearat(int cell, frag time);
  // A teddy is checked when one of its cells is hit, so none is ever left for these two.
  int checkallteddybears() const { return 0; }
  int checkteddybearatx(int, frag) const { return 0; }
  void handleretsinas();
};

// While it is set, a change of the fall direction ends a straight chain of falling pieces.
extern int ytro;

// The one instance.
glogic& gl();
