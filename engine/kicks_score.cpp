// What goes along with every hit: pieces around it are pushed and spring back, and points wait in the cells until the
// ignition is over, so that each place shows one sum.
#include <cstdlib>

#include "engine/glogic.h"

namespace {

// A kick reaches the neighbour in a direction unless a wall stands between or the neighbour is no loose colour piece.
int kickable(const glogic& g, int cell, int direction) {
  int n = g.nbr(cell, direction);
  if (n < 0 || g.lnk(cell, direction) != n) return -1;
  uint32_t prop = g.crec[n].prop;
  return prop & bit::immovable || !(prop & bit::colours) ? -1 : n;
}

void kickspread(glogic& g, int cell, int origin, frag time, frag strength, int direction, int depth) {
  const int limit = g.settings.kickmax;
  if ((limit && depth > limit) || g.cscr[cell].kicked) return;
  g.cscr[cell].kicked = true;
  if (!g.kickgift(cell, origin, time, strength)) return;
  if (limit && depth >= limit) return;
  for (int turn : {0, 1, 7}) {
    int way = (direction + turn) % 8;
    int n = kickable(g, cell, way);
    if (n >= 0 && n != origin && !g.cscr[n].kicked) kickspread(g, n, origin, time, strength, way, depth + 1);
  }
}

}  // namespace

void glogic::kickaround(int cell, frag strength) {
  if (settings.loweffect || simdepth) return;
  for (cellscratch& c : cscr) c.kicked = false;
  cscr[cell].kicked = true;
  for (int k = 0; k < 8; ++k)
    if (int n = kickable(*this, cell, k); n >= 0) kickspread(*this, n, cell, crec[cell].hittime, strength, k, 1);
}

bool glogic::kickgift(int cell, int origin, frag time, frag strength) {
  if (settings.loweffect || simdepth || cell < 0 || origin < 0) return false;
  const cellrec& c = crec[cell];
  if (!c.sprite1 || c.prop & bit::immovable || !(c.prop & bit::colours)) return false;

  // The farther away, the later and the weaker: delay grows with the distance, strength falls with its square.
  const point d = position(cell) - position(origin);
  const int64_t distance = fidist(origin, cell);
  if (distance > 256) time += frag(settings.kickdelay * (distance - 256) / 256);
  int64_t force = strength;
  if (distance) force = force * 256 / distance * 256 / distance;
  if (std::abs(force) < settings.kickthreshold) return false;

  const point push = {frag(force * d.x / 256), frag(force * d.y / 256)};
  animation kick;
  kick.key = c.sprite1;
  kick.hasoffset = true;
  kick.fromcell = kick.tocell = cell;
  kick.sync = syncid;
  kick.frompt = kick.topt = position(cell);
  kick.path = pathat(cell);
  kick.start = time;
  kick.end = time + 256;
  kick.offs = {{{}, push, push, push}};
  addanimation(kick);
  kick.start = time + 256;
  kick.end = time + 1024;
  kick.offs = {{push, push, {}, {}}};
  addanimation(kick);
  return true;
}

void glogic::makesound(int cell, const char* name, frag time) { queuesound(name, time, cell); }

void glogic::addscore(int cell, int points, char mark, frag time) {
  if (cell < 0 || !points) return;
  cellrec& buffer = crec[crec[cell].cellidx];
  if (!buffer.bookpts) buffer.booktime = time;
  buffer.bookpts += points;
  if (!buffer.bookmark) buffer.bookmark = mark;
}

void glogic::emptyscorebuf() {
  for (int cell = 0; cell < ncells; ++cell) {
    cellrec& c = crec[cell];
    if (!c.bookpts) continue;
    setprogress("s", cell, score, score + c.bookpts, goal_score, goal_score, c.bookmark ? c.bookmark : '.', c.booktime);
    earn(c.bookpts);
    c.cellidx = int16_t(cell);
    c.bookpts = 0;
    c.bookmark = 0;
    c.booktime = 0;
  }
}
