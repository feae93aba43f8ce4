// Every step of the player is kept with the lines that showed it, so that it can be taken back and shown backwards.
#include <algorithm>

#include "engine/glogic.h"

// So many steps can be taken back; older ones are forgotten.
static constexpr size_t longestchain = 100;
// A cascade that never ends would keep its lines for ever; nobody takes back a step of so many.
static constexpr int mostlines = 20000;

void glogic::saveundoarea(int kind) {
  if (!kind || simdepth) return;
  if (undochain.size() >= longestchain) undochain.erase(undochain.begin());
  undobuf& record = undochain.emplace_back();
  record.cells = crec;
  record.head = *this;
  record.serial0 = record.serial1 = outserial;
}

void glogic::saveundoanim() {
  if (!undochain.empty() && undochain.back().anim.count() > mostlines) dropundo();
  if (undochain.empty()) {
    callbackf("undoable 0 %d", movecur != 0);
    outq.clear();
    return;
  }
  undobuf& record = undochain.back();
  record.serial1 = outserial;
  record.animtime += batchend;
  // The steps of this batch follow all that are kept.
  const int offset = record.anim.empty() ? 0 : std::max(0, record.anim.rbegin()->seq) + 1;
  while (!outq.empty()) {
    outputq next = outq.take(std::prev(outq.end()));  // the last first: of equal ones the newest leads
    next.seq += offset;
    record.anim.insert2(std::move(next));
  }
  callback("undoable 1 0");
}

static bool sameboard(const std::vector<cellrec>& a, const std::vector<cellrec>& b) {
  for (size_t cell = 0; cell < a.size(); ++cell)
    for (const layerwords& layer : layers)
      if (a[cell].*layer.sprite != b[cell].*layer.sprite || a[cell].*layer.code != b[cell].*layer.code ||
          a[cell].*layer.count != b[cell].*layer.count)
        return false;
  return true;
}

void glogic::undostep(bool silent) {
  // Something else may have happened along with the refused swap, a shuffle for one; that stays.
  if (silent && !undochain.empty() && !sameboard(undochain.back().cells, crec)) return;
  if (!undochain.empty()) {
    undobuf record = std::move(undochain.back());
    undochain.pop_back();
    crec = std::move(record.cells);
    static_cast<undostate&>(*this) = record.head;
    makepropreal();

    if (!silent) {
      outq = std::move(record.anim);
      replayids[0] = record.serial1 - 1;
      replayids[1] = outserial;
      outserial += record.serial1 - record.serial0;
      replayend = record.animtime;
      processoutputq(true);

      // Taking a step back costs a move, whichever step is taken back next.
      if (movemax >= 1) {
        const int restored = movemax--;
        for (undobuf& older : undochain) --older.head.movemax;
        setprogress("y", -1, movecur, movecur, restored, movemax, 0, 0);
        if (movecur >= movemax) {
          lose(loss::outofmoves);
          queuefail();
        }
      }
      droptut();
      ++undo;
    }
    happen_syncreal(closedby::other);
    processoutputq(false);
    bhmn = threw = 0;
    callbackf("at 0 0 0 use %s", "undo");
  }
  if (!silent) {
    callbackf("cbreadyset %f %d", real(tbase), 0);
    if (tbase >= 1) cbreadyt = float(real(tbase));
  }
  tbase = replayend = 0;
}

// Gives boosters to plain pieces, uncovered ones first: colour bombs, then wrapped pieces, then striped ones.
void glogic::addpowerups(int striped, int wrapped, int colourbombs) {
  int made = 0;
  available = 0;
  for (bool under : {false, true}) {
    for (int cell : uorder) {
      cellrec& c = crec[cell];
      const bool plain = c.ic1 == '?' || (c.ic1 <= 0xff && colourletter(first(c.ic1)));
      if (under != (c.ic3 != 0) || c.cnt1 || !plain) continue;
      ++available;

      const ic old = c.ic1;
      const char* sound = nullptr;
      if (colourbombs > 0) {
        --colourbombs;
        c.ic1 = '^';
        sound = "cbmkn";
      } else if (wrapped > 0) {
        --wrapped;
        c.ic1 = withsecond(old, '+');
        sound = wrapsound(made);
      } else if (striped > 0) {
        --striped;
        c.ic1 = withsecond(old, rng.next() & 1 ? '-' : '|');
        sound = stripesound(made);
      } else {
        break;
      }
      ++made;
      makeprop(cell);
      outputq change = makerecord(c.sprite1, 1, settings.colorother, cell, cell, 'C', 'y');
      change.extra = settings.xcolorother;
      change.text = charsz(old);
      change.shorttext = charsz(c.ic1);
      change.sound = sound;
      queue(change);
    }
  }
  processoutputq(false);
}
