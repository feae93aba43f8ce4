// The motions of a falling pass become output records: every piece follows one path at a time, and swings back a
// little where it lands.
#include <cmath>

#include "engine/glogic.h"

namespace {

// The fraction u runs from 0, which gives a, to 256, which gives b: between 0 and 100, u = 64
// gives 25.
point middle(point a, point b, frag u) { return {a.x + (b.x - a.x) * u / 256, a.y + (b.y - a.y) * u / 256}; }

// The point at fraction u of a path.
point pointat(const souvla& path, frag u) {
  // The first two points and the last two are each blended, then the results with each other. The
  // curve is therefore quadratic in u and passes through p[0] and p[3].
  point from = middle(path.p[0], path.p[1], u), to = middle(path.p[2], path.p[3], u);
  return {(256 - u) * from.x / 256 + u * to.x / 256, (256 - u) * from.y / 256 + u * to.y / 256};
}

// Multiplies by u twice: at u = 128, 100 becomes 25. Since the curve is quadratic, its outer
// differences shrink with the square of the part kept; a single factor would bend the cut pieces
// away from the original path.
point scaled(point p, frag u) { return {p.x * u / 256 * u / 256, p.y * u / 256 * u / 256}; }

souvla firstpart(const souvla& path, frag u) {
  point end = pointat(path, u);
  return {{path.p[0], path.p[0] + scaled(path.p[1] - path.p[0], u), end - scaled(path.p[3] - path.p[2], u), end}};
}

souvla lastpart(const souvla& path, frag u) {
  point start = pointat(path, u);
  frag v = 256 - u;
  return {{start, start + scaled(path.p[1] - path.p[0], v), path.p[3] - scaled(path.p[3] - path.p[2], v), path.p[3]}};
}

// Ends the motion at t and returns what follows.
animation cutoff(animation& a, frag t) {
  // The end must lie after the start, or this divides by zero. The product is taken in 64 bits so
  // that long times do not overflow. A motion from 100 to 612 cut at 228 gives u = 64.
  frag u = frag(int64_t(t - a.start) * 256 / (a.end - a.start));
  animation rest = a;
  rest.start = t;
  if (a.haspath) {
    rest.path = lastpart(a.path, u);
    a.path = firstpart(a.path, u);
  }
  if (a.hasoffset) {
    rest.offs = lastpart(a.offs, u);
    a.offs = firstpart(a.offs, u);
  }
  a.end = t;
  // The marks of the start stay with the first part, those of the end go with the rest; a piece leaves at its end.
  rest.endout = rest.startin = false;
  a.endin = a.startout = false;
  return rest;
}

void swingback(glogic& g, const animation& landed, frag start, frag duration, int share) {
  animation recoil;
  recoil.key = landed.key;
  recoil.start = start;
  recoil.end = start + duration;
  recoil.hasoffset = true;
  // Zero only because it is not negative: sendmotions marks motions with negative cells as
  // entering or leaving the board.
  recoil.fromcell = recoil.tocell = 0;
  recoil.sync = g.syncid;
  // Points from the landing place back to where the motion began. By pointat, the swing peaks at
  // half of `top`: after a motion of 200 with share 2, that is 50 back.
  point way = landed.frompt - landed.topt, top = {way.x / share, way.y / share};
  recoil.offs = {{{}, top, top, {}}};
  g.addanimation(recoil);
}

// Landings are copied out first and the swings added afterwards, because adding would change the
// tree while it is being walked.
void twerk(glogic& g) {
  if (g.settings.loweffect) return;
  std::vector<animation> landed;
  const animation* last = nullptr;
  for (const animation& a : g.animtree) {
    if (a.hasoffset) continue;
    // A piece lands where its motions end or pause. With motions 0 to 512, 512 to 1024 and 1500 to
    // 1756 it swings after 1024 and after 1756, but not at 512, where the next one follows
    // directly.
    if (last && (last->key != a.key || a.start > last->end)) landed.push_back(*last);
    last = &a;
  }
  if (last) landed.push_back(*last);
  for (const animation& a : landed) {
    swingback(g, a, a.end, 512, 2);
    swingback(g, a, a.end + 512, 256, 4);
  }
}

// Both motions must cover the same span, which the caller ensures by cutting. Two paths are
// averaged, while offsets are added, so a swing lies on top of a path.
void merge(animation& into, const animation& other) {
  if (other.haspath) {
    if (into.haspath)
      for (int i = 0; i < 4; ++i) {
        point sum = into.path.p[i] + other.path.p[i];
        into.path.p[i] = {sum.x / 2, sum.y / 2};
      }
    else
      into.path = other.path;
    into.haspath = true;
  }
  if (other.hasoffset) {
    if (into.hasoffset)
      for (int i = 0; i < 4; ++i) into.offs.p[i] = into.offs.p[i] + other.offs.p[i];
    else
      into.offs = other.offs;
    into.hasoffset = true;
  }
  into.endin |= other.endin;
  into.endout |= other.endout;
  into.startout |= other.startout;
  into.startin |= other.startin;
}

}  // namespace

// The nearer the second point is to the end, the faster the piece sets off. Step 1 leaves it on
// the start, step 2 puts it halfway, step 3 at three quarters, any other step at the end.
void animation::season(int step) {
  const frag speed = step == 1 ? 0 : step == 2 ? 128 : step == 3 ? 192 : 256;
  path.p[1] = middle(path.p[0], path.p[3], speed);
}

void glogic::addanimation(animation made) {
  made.serial = animid++;
  animtree.insert2(std::move(made));
}

bool glogic::procanim() {
  if (!sendmotions()) return false;
  // Hit times are cleared only when a motion was sent; otherwise they stay as they are.
  for (cellrec& cell : crec) cell.hittime = cell.hitlast = cell.hitend = 0;
  return true;
}

bool glogic::sendmotions() {
  animend = 0;
  if (simdepth) animtree.clear();
  if (animtree.empty()) return false;
  twerk(*this);
  for (auto i = animtree.begin(); i != animtree.end(); ++i) {
    animation& a = animtree.at(i);
    a.endin = a.startin = a.fromcell < 0;
    a.endout = a.startout = a.tocell < 0;
  }

  int sprite = 0;
  point lastpos;
  bool gone = false;  // the piece has left the board or was destroyed
  bool moved = false;
  auto cutinsertanim = [&](animation& a, frag t) { addanimation(cutoff(a, t)); };
  while (!animtree.empty()) {
    animation p = animtree.takefirst();
    // A negative key is an index into fallos, which supplies sprite and text; other keys are the
    // sprite number itself.
    const fallo* entered = p.key < 0 && -p.key < int(fallos.size()) ? &fallos[-p.key] : nullptr;
    int id = entered ? entered->sprite : p.key;
    if (id != sprite) {
      sprite = id;
      lastpos = p.path.p[0];
      gone = false;
    }

    while (!gone && !p.kill && !animtree.empty()) {
      auto next = animtree.begin();
      if (next->key != p.key || next->start >= p.end) break;
      // The kill record stays in the tree and comes up later as p. One that starts later first
      // cuts p at its own start, so the motion up to that moment is still sent.
      if (next->kill && next->start == p.start) {
        gone = true;
      } else if (next->start == p.start) {
        // Equal starts: the longer one is cut to the shorter and its rest goes back into the tree.
        // Motions 300 to 512 and 300 to 812 merge into 300 to 512, leaving 512 to 812 for a later
        // round.
        animation q = animtree.take(next);
        if (q.end < p.end)
          cutinsertanim(p, q.end);
        else if (p.end < q.end)
          cutinsertanim(q, p.end);
        merge(p, q);
      } else {
        cutinsertanim(p, next->start);
      }
    }
    if (p.kill) gone = true;
    if (gone) continue;

    outputq record = makerecord(id, 'V', p.end - p.start, -1, -1,
                                p.startout  ? '2'
                                : p.startin ? '1'
                                            : '0',
                                p.endout  ? '2'
                                : p.endin ? '1'
                                          : '0');
    record.seq = p.sync;
    record.semi = p.start;
    record.text = entered ? charsz(entered->filled.code, entered->filled.count) : p.text;
    // A motion with nothing but an offset swings around the place where the last path ended.
    // Offsets never enter lastpos, so swings do not shift the piece.
    if (!p.haspath) p.path = pathfromto(lastpos, lastpos);
    for (int i = 0; i < 4; ++i) record.path.p[i] = p.hasoffset ? p.path.p[i] + p.offs.p[i] : p.path.p[i];
    queue(std::move(record));
    moved = true;
    animend = std::max(animend, p.end);
    if (p.haspath) lastpos = p.path.p[3];
    gone = p.startout;
  }
  animid = 0;
  return moved;
}

// Blocks a cell through which a piece would circle for ever; the block goes away at the end of the pass.
void glogic::stopitdammit(int cell, frag t) {
  crec[cell].ic3 = hidden::stopblock;
  crec[cell].sprite3 = callcreate(hidden::stopblock);
  outputq record = makerecord(crec[cell].sprite3, '2', 0, cell, cell, '1', '1');
  record.semi = t;
  record.path = pathat(cell);
  queue(std::move(record));
  makeprop(cell);
  // Every cell's limit is set anew from its present chain length: length 3 gives 6, length 0 gives
  // 1.
  for (cellscratch& other : cscr) other.chainlim = std::max(1, 2 * other.chainlen);
}

void glogic::setui(frag a, frag b, frag c, frag d) {
  int wide = c ? 65536 / c : 0, narrow = d > 256 ? 65536 / d : 0;
  // Turns count in 256ths of a half turn, with 804 / 256 standing for pi. If c is 1024 and d is 0,
  // wide is 64, an eighth of a full turn, and both tangents come out near 1.
  auto tangent = [](int turns) { return tofrag(std::tan(turns * 804 / 256 / 256.0)); };
  uigeom[0] = a;
  uigeom[1] = b;
  uigeom[2] = tangent(wide + narrow);
  uigeom[3] = tangent(wide - narrow);
}

// How long the n-th cell of a fall takes.
frag glogic::durfromstraight(int n) {
  // Falls speed up: five cells take 512 + 512 + 256 + 128 + 128 = 1536. A negative n gets 128 as
  // well.
  constexpr frag droptime[] = {512, 512, 256};
  return n >= 0 && n < 3 ? droptime[n] : 128;
}
