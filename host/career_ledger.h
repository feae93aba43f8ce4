// All that a player has earned, read again and again. What is wrong with it is thrown as a StepError.
#pragma once

#include <map>
#include <string>

class Ledger {
 public:
  using Entries = std::map<std::string, int>;

  void audit();         // nothing has fallen without a cause, and every prize that became due is paid
  void auditRestart();  // right after a launch: all is as at the last audit

  // Causes. Each holds until it has happened or is forgotten.
  void maySpend(int itemType, int count);
  void mayLoseChestOf(int sideLevel);
  void forgetCauses() { causes.clear(); }

  // What a screen has promised must have come by the next audit, no less and no more.
  void expect(const Entries& prizes) { promised = prizes; }

  int chests = 0, events = 0, gifts = 0, achievements = 0;  // prizes that were paid

 private:
  void auditPrizes(const Entries& now);

  Entries last;
  Entries causes;  // by how much an entry may fall
  Entries promised;
};
