// Effects wait here until the pass of a request is over; then they leave together as timed lines.
#include <algorithm>
#include <initializer_list>

#include "engine/glogic.h"

namespace {

// Events without a cell are placed just left of the board.
point place(const glogic& g, int cell) { return cell < 0 ? point{-256, 0} : g.position(cell); }

std::string placetext(const glogic& g, int cell) {
  point p = place(g, cell);
  return compose("%f %f", real(p.x), real(p.y));
}

std::string pathtext(std::initializer_list<point> points) {
  std::string text;
  for (point p : points) text += " " + floatsz(p.x) + " " + floatsz(p.y);
  return text;
}

// Sounds of one name at one instant share an entry. The pans are summed here and processoutputq
// divides them by the count, which gives the mean; of the durations the longest is kept.
void addsound(ordered<soundinfo>& sounds, frag when, const char* name, frag pan, frag ypan, frag dur) {
  for (auto i = sounds.begin(); i != sounds.end(); ++i) {
    soundinfo& known = sounds.at(i);
    if (known.when != when || std::strcmp(known.name, name) != 0) continue;
    ++known.count;
    known.pansum += pan;
    known.ypansum += ypan;
    known.dur = std::max(known.dur, dur);
    return;
  }
  soundinfo sound;
  sound.when = when;
  // Just the pointer is kept, so the name must stay alive until processoutputq has written the
  // sounds.
  sound.name = name;
  sound.dur = dur;
  sound.pansum = pan;
  sound.ypansum = ypan;
  sounds.insert2(sound);
}

// Sounds of the same name that follow within the window are merged into the first.
void doquantize(ordered<soundinfo>& sounds, frag window) {
  for (auto first = sounds.begin(); first != sounds.end(); ++first) {
    soundinfo& sound = sounds.at(first);
    // A sound that was merged opens no window of its own. With a window of 2, sounds of one name
    // at 0, 2 and 3 become one at 0 and one at 3, because the window is measured from the first.
    if (sound.quiet) continue;
    // Leaving the loop at the first sound beyond the window relies on the list being ordered by
    // time.
    for (auto next = std::next(first); next != sounds.end() && next->when <= sound.when + window; ++next) {
      soundinfo& later = sounds.at(next);
      if (later.quiet || std::strcmp(later.name, sound.name) != 0) continue;
      sound.count += later.count;
      sound.pansum += later.pansum;
      sound.ypansum += later.ypansum;
      // It stays in the list and still goes out, as a "quiet" line with its own count and pan.
      later.quiet = true;
    }
  }
}

// A piece text under the name by which the scene knows the piece: it makes the piece again from it when a step is
// undone.
std::string shown(const std::string& text) {
  // A code that ic2vantorel turns into 0 leaves no letters, just the count if there is one.
  piece p = str2piece(text);
  return charsz(ic2vantorel(p.code), p.count);
}

// The letter of an "away" line for the ways in which a piece is hit; 0 for records of other kinds.
char awayletter(int kind) {
  if (kind == hit::line || (kind >= hit::right && kind <= hit::down)) return char(killer2vantorel(hitkind_t(kind)));
  return kind > 0 && oneof(char(kind), "'*+-=JX`kmnxy|~") ? char(kind) : 0;
}

// Moves whose lines differ only in the word.
struct moveword {
  char kind;
  const char* word;
  bool sounds;  // a sound of the same name goes with it
};
// A letter added here must not be one that awayletter accepts, as write() asks that first, nor one
// of the switch in write(), whose case would no longer be reached.
constexpr moveword movewords[] = {
    {'U', "usermove", true},    {'u', "userfail", true},     {'g', "gingermove", true},   {'h', "ginger2move", true},
    {'r', "grapplemove", true}, {'i', "ginger3move", false}, {'j', "ginger4move", false}, {'W', "ginger6move", false},
};

// Turns one record into its lines and adds its sound to g.sounds. It holds references to the
// engine and the record, so neither may go away while it works.
class recordwriter {
 public:
  // The extra time lengthens the line alone: processoutputq works out the starts of later records
  // from r.time.
  recordwriter(glogic& g, const outputq& r, frag start) : g(g), r(r), start(start), duration(r.time + r.extra) {}

  void write() {
    if (char letter = awayletter(r.kind)) return away(letter, true, true);
    for (const moveword& move : movewords) {
      if (r.kind != move.kind) continue;
      sound(move.sounds ? move.word : r.sound, true);
      return line(compose("%s %d %c ", move.word, r.id1, r.subkind) + from() + " " + to());
    }
    // A kind without a case here writes nothing.
    switch (r.kind) {
      case 'A':
        return away('A', true, false);
      case 'F':
      case 'G':
      case 'H':
      case 'f':
      case 'l':
      case 's':
        return away(char(r.kind), false, false);
      case '0':
      case '1':
      case '2':
      case '3':
        return motion();
      case 'B':
      case 'L':
      case 'R':
      case 'T':
        return portal();
      case 'S':
        return line(compose("shufflemove2 %d ", r.id1) + from() + " " + to());
      case 'z':
        return line(compose("shufflemove %d ", r.id1) + from() + " " + to());
      case 'C':
        return transform();
      case 'E':
        return line(compose("%s %d %d", r.meta ? r.meta : "", r.num1, r.num2));
      case 'M':
        // The test is needed: progress() takes the second character of the text for this kind, and
        // substr throws when the text is empty.
        if (!r.shorttext.empty()) progress();
        return;
      case 'O':
        return progress();
      case 'Q':
        return animate();
      case 'b':
        return line(compose("bossput %d %f %f", r.id1, real(r.path.p[3].x), real(r.path.p[3].y)));
      case 'o':
        return sound(r.sound, true, r.time);
    }
  }

 private:
  void line(const std::string& event) { g.atsf(r.serial, start, duration, event); }

  // The sound is placed midway between the balances of both cells. With twocells false both points
  // are that of r.cell, so the mean is that point itself.
  void sound(const char* name, bool twocells, frag length = 0) {
    if (!name) return;
    point one = g.balance(r.cell), other = g.balance(twocells ? r.cell2 : r.cell);
    addsound(g.sounds, start, name, (one.x + other.x) / 2, (one.y + other.y) / 2, length);
  }

  std::string from() const { return placetext(g, r.cell); }
  std::string to() const { return placetext(g, r.cell2); }
  // A number without a text gets "." in place of the text, so 3 alone gives " 3 ."; with neither
  // there is no suffix at all.
  std::string suffix() const {
    if (!r.sufnum && r.suftext.empty()) return "";
    return compose(" %d %s", r.sufnum, r.suftext.empty() ? "." : r.suftext.c_str());
  }
  std::string textorpoint() const { return r.text.empty() ? " ." : " " + shown(r.text); }

  // Records with id 0 write no line and make no sound. The place of cell2 comes before the letter
  // and that of cell behind it.
  void away(char letter, bool flagged, bool twocells) {
    if (!r.id1) return;
    if (flagged) sound(r.sound, twocells);
    std::string event = compose("away %d ", r.id1) + to() + compose(" %c ", letter) + from() + " " + r.text;
    line(flagged ? event + compose(" %d", r.flags) : event);
  }

  // Paths are written end points first. The marks tell how the piece appears and disappears.
  void motion() {
    if (!r.id1) return;
    sound(r.sound, true);
    const point* p = r.path.p;
    std::string path = pathtext({p[0], p[3], p[1], p[2]});
    // Unlike path, this form has a "." behind the id and an additional point between the end
    // points and the inner ones; halves() puts the place of cell3 there.
    std::string still = compose(" %d .", r.id1) + pathtext({p[0], p[3], {}, p[1], p[2]});
    // The waxoff mark stands at the very start and the waxon mark at the very end, both without
    // duration, around whatever line the kind writes.
    if (r.subkind == '2') g.atsf(r.serial, start, 0, "waxoff" + still);
    if (r.kind == '0') line(compose("move %d", r.id1) + path + suffix());
    if (r.kind == '1') line("pocus" + still + suffix());
    if (r.kind == '2') line(compose("hocus %d 2", r.id1) + path + textorpoint() + suffix());
    if (r.kind == '3') halves();
    if (r.subkind == '1') g.atsf(r.serial, start + duration, 0, "waxon" + still);
  }

  // Splits the path into two lines of half the duration that meet in a middle point, the mean of
  // the midpoints of the first and the last leg. With x at 0, 40, 80 and 120 the legs have
  // midpoints 20 and 100, so the middle is 60; the inner points are 10 and 50 for the first half,
  // 70 and 110 for the second.
  void halves() {
    const point* p = r.path.p;
    auto part = [](point a, int n) { return point{a.x / n, a.y / n}; };
    point out = p[1] - p[0], in = p[3] - p[2];
    point middle = part(p[2] + part(in, 2), 2) + part(p[0] + part(out, 2), 2);
    frag half = duration / 2;
    g.atsf(r.serial, start, half,
           compose("pocus %d %c", r.id1, r.subkind) +
               pathtext({p[0], middle, place(g, r.cell3), p[0] + part(out, 4), middle - part(in, 4)}));
    g.atsf(r.serial, start + half, half,
           compose("hocus %d 3", r.id1) + pathtext({middle, p[3], middle + part(out, 4), p[3] - part(in, 4)}) +
               textorpoint());
  }

  void portal() {
    // With one of these letters as subkind the record joins two cells and has a fixed sound;
    // otherwise it concerns one cell and plays the record's own sound.
    if (oneof(r.subkind, "BLRT")) {
      sound("hocuspocus", true);
      line(compose("hocuspocus %d %c %c ", r.id1, r.kind, r.subkind) + from() + " " + to());
    } else {
      sound(r.sound, false);
      line(compose("hocus %d %c ", r.id1, r.kind) + from());
    }
  }

  void transform() {
    sound(r.sound, false);
    // The new piece is written before the old one, as maketransform keeps the new one in shorttext
    // and the old one in text.
    line(compose("transform %d %s %s ", r.id1, shown(r.shorttext).c_str(), shown(r.text).c_str()) + to() +
         compose(" %f %f %c", real(r.x), real(r.y), r.subkind));
  }

  // A score record carries the colour of its points behind the "s". The count of moves is shown by undo itself.
  void progress() {
    // For a marked record the first character is the kind and the second goes to the end of the
    // line: "sb" gives kind "s" and a final "b". Other records use the whole text as their kind.
    bool marked = r.kind == 'M' || r.shorttext[0] == 's';
    std::string kind = marked ? r.shorttext.substr(0, 1) : r.shorttext;
    const char* word = g.replaying && !marked && kind[0] == 'y' ? "ignoreprogress" : "progress";
    std::string event = compose("%s %d ", word, r.id1) + from() +
                        compose(" %s %d %d %d %d", kind.c_str(), r.pold, r.pnew, r.pgoal, r.pgoal2);
    line(marked ? event + " " + r.shorttext.substr(1, 1) : event);
  }

  void animate() {
    sound(r.sound, false);
    if (r.shorttext.empty()) return line(compose("animate %d %d", r.id1, r.id1));
    point a = r.path.p[0], b = r.path.p[3];
    // A negative id2 means that there is no second piece, and id1 is written twice.
    line(compose("animate %d %d %s %f %f %f %f%s%s", r.id1, r.id2 >= 0 ? r.id2 : r.id1, r.shorttext.c_str(), real(a.x),
                 real(a.y), real(b.x), real(b.y), r.text.empty() ? "" : " ", r.text.c_str()));
  }

  glogic& g;
  const outputq& r;
  frag start, duration;
};

void dumpoutputq(glogic& g) {
  // A zero would vanish from the line, since compose leaves out a zero character.
  auto letter = [](int kind) { return kind ? char(kind) : '?'; };
  for (const outputq& r : g.outq)
    g.callbackf("nitro seq %d/%d semi:%f id1 %d c:%c/%c i:%d/%d time:%f meta:%s", r.seq, r.order, real(r.semi), r.id1,
                letter(r.kind), letter(r.subkind), r.cell, r.cell2, real(r.time), r.meta ? r.meta : "");
}

}  // namespace

// Spreads positions 0 to size - 1 over -256 to 256: of 9 positions the fifth gives 2 * (4 * 256 /
// 8) - 256 = 0. A size below 2 has no spread and would divide by zero.
static frag pan(int position, int size) { return size < 2 ? 0 : 2 * (position * 256 / (size - 1)) - 256; }

frag glogic::mkhbal(int cell) const { return cell < 0 ? 0 : pan(xof(cell), boardw); }
frag glogic::mkvbal(int cell) const { return cell < 0 ? 0 : pan(yof(cell), boardh); }

// Fills a record without queueing it. It takes the current syncid, so it belongs to the step that
// is open when it is made, not when it is queued.
outputq glogic::makerecord(int id1, int order, frag time, int cell, int cell2, int kind, char subkind) const {
  outputq record;
  record.id1 = record.id2 = id1;
  record.seq = syncid;
  record.order = order;
  record.time = time;
  record.cell = cell;
  record.cell2 = record.cell3 = cell2;
  record.kind = int8_t(kind);
  record.subkind = subkind;
  point p = place(*this, cell);
  record.x = p.x;
  record.y = p.y;
  return record;
}

void glogic::queue(outputq record) {
  // While simdepth is set the record is dropped and uses up no serial number.
  if (simdepth) return;
  record.serial = outserial++;
  outq.insert2(std::move(record));
}

outputq glogic::maketransform(int id1, ic oldcode, ic newcode, iccount oldcount, iccount newcount) const {
  outputq record = makerecord(id1, 0, 0, -1, -1, 'C', 0);
  record.text = charsz(oldcode, oldcount);
  record.shorttext = charsz(newcode, newcount);
  return record;
}

void glogic::queuesound(const char* name, frag start, int cell, int id1) {
  if (!name || simdepth) return;
  outputq record = makerecord(id1, 99, 0, cell, cell, 'o', 0);
  record.sound = name;
  // The start is an offset within the step, so it goes into semi; the record itself takes no time.
  record.semi = start;
  queue(std::move(record));
}

// The record sorts behind everything of its step and before everything of the next.
int glogic::happen_syncreal(int value) {
  // This has to come before the number grows, so that records made in it still get the number of
  // the step being closed.
  sendmotions();
  // The closing record has a number to itself: from step 4 it gets 5 and the next step is 6.
  ++syncid;
  queue(makerecord(0, value, 0, -1, -1, 'Z', 0));
  return ++syncid;
}

void glogic::closestep() {
  const int before = syncid;
  happen_syncreal(closedby::fall);
  // The start moves along by the same amount, so its distance from syncid is what it was before
  // the call.
  syncstart += syncid - before;
}

void glogic::processoutputq(bool reverse) {
  if (halted || simdepth) return;
  replaying = reverse;
  callback("sync");
  if (reverse) atsf(0, 0, replayend, "undo");

  // These point into outq, which must not lose a record until the lines are written.
  std::vector<std::pair<const outputq*, frag>> lines;
  frag base = 0, end = 0;
  for (const outputq& r : outq) {
    if (r.kind == 'Z') {
      // The next step starts when the longest record so far has ended. After records that end at 3
      // and 5 the base is 5, and a record with semi 1 starts at 6.
      base = std::max(base, end);
      batchend = std::max(batchend, base);
      continue;
    }
    frag start = base + r.semi;
    end = std::max(end, start + r.time);
    lines.push_back({&r, start});
    if (r.id1) batchend = std::max(batchend, start + r.time);
    // An 'E' record holds up the rest of its own step as well: with base 5, semi 1 and time 2 the
    // records behind it count from 8.
    if (r.kind == 'E') base += r.semi + r.time;
  }

  // Just the order of writing is turned round; the starts stay as worked out above.
  if (reverse) std::reverse(lines.begin(), lines.end());
  // Writing the records is what fills the list of sounds, so it must come before the merging.
  for (auto [record, start] : lines) recordwriter(*this, *record, start).write();

  doquantize(sounds, settings.quantize);
  for (const soundinfo& s : sounds) {
    if (reverse) break;
    atsf(0, s.when, s.dur,
         compose("%s %s %d %f %f", s.quiet ? "quiet" : "sound", s.name, s.count, real(s.pansum / s.count),
                 real(s.ypansum / s.count)));
  }
  // Needed in reverse too, where the sounds were gathered but not written.
  sounds.clear();

  if (reverse) {
    dumpoutputq(*this);
    outq.clear();
    // An undo lasts as long as replayend says, whatever the records add up to.
    batchend = replayend;
    replaying = 0;
  } else {
    saveundoanim();
  }

  if (!letsplayed) {
    letsplayed = true;
    // tbase has not moved on yet, so this is the end of the present batch.
    callbackf("at 0 %f 0.0 sound %s 0 0", real(tbase + batchend), "letsplay");
  }
  tbase += batchend;
  batchend = 0;
}

void glogic::cleartemp() {
  for (int cell = 0; cell < ncells; ++cell) {
    crec[cell].hittime = crec[cell].hitdur = crec[cell].hitparam = 0;
    crec[cell].cbfired = false;
    caux[cell].hitkind = hit::plain;
    // Cell 0 is a real cell, hence -1 for none.
    caux[cell].hitfrom = -1;
    cscr[cell].smashname = cscr[cell].matchsound = nullptr;
  }
  resetscorebuf();
}
