/*
 * Saves and puts back the board and game state; the evaluate pair also keeps layout and specs,
 * which a plain snapshot leaves out.
 */
#include "engine/glogic.h"

void glogic::save(snapshot& slot) const {
  slot.head = *this;
  slot.crec = crec;
  slot.caux = caux;
}

void glogic::restore(const snapshot& slot) {
  static_cast<gstate&>(*this) = slot.head;
  crec = slot.crec;
  caux = slot.caux;
  ++propversion;
}

void glogic::save_evaluate() {
  save(evaluateslot);
  evaluatelayout = clay;
  evaluatespecs = specs;
}

void glogic::restore_evaluate() {
  restore(evaluateslot);
  clay = evaluatelayout;
  specs = evaluatespecs;
}
