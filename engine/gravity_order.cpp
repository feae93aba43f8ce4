#include "engine/glogic.h"

// Numbers the cells along the fall paths from the top (1), then levels neighbours that fall side by side.
void glogic::enumerategravity() {
  std::vector<int> gravcol(ncells);  // the cell at the head of the path that last reached a cell
  worklist.reset();
  for (int c : uorder) {
    worklist.push(c);
    crec[c].gravorder = 1;
    gravcol[c] = c;
  }
  // Paths that run in a circle through portals would chase each other for ever.
  for (int turns = ncells * 256; turns > 0 && !worklist.empty(); --turns) {
    int p = worklist.pop(), fall = clay[p].falldir;
    for (int k : {fall, (fall + 7) % 8, (fall + 1) % 8}) {
      int below = lnk(p, k);
      bool later = below >= 0 && crec[below].gravorder <= crec[p].gravorder && gravcol[below] != gravcol[p];
      if (later) {
        crec[below].gravorder = int16_t(crec[p].gravorder + 1);
        gravcol[below] = gravcol[p];
        worklist.push(below);
        if (k == fall) break;  // diagonals count only where the straight step is not taken
      }
    }
  }
  worklist.reset();
  for (int c : uorder) worklist.push(c);
  while (!worklist.empty()) {
    int p = worklist.pop(), fall = clay[p].falldir;
    for (int k : {(fall + 6) % 8, (fall + 2) % 8}) {
      int beside = lnk(p, k);
      if (beside < 0 || crec[beside].gravorder >= crec[p].gravorder || clay[beside].falldir != fall) continue;
      crec[beside].gravorder = crec[p].gravorder;
      worklist.push(beside);
    }
  }
}

void glogic::sortlisted(int count) {
  std::stable_sort(fallorder.begin(), fallorder.begin() + count,
                   [this](int a, int b) { return crec[a].gravorder < crec[b].gravorder; });
}

int glogic::listcells(bool (*wanted)(const cellrec& cell)) {
  int count = 0;
  for (int c : uorder)
    if (wanted(crec[c])) fallorder[count++] = c;
  sortlisted(count);
  return count;
}
