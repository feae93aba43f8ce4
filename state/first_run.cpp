#include "state/first_run.h"

#include "core/singleton.h"
#include "stage/store.h"
#include "state/keys.h"

using namespace stage;

namespace {

struct FirstRun : Singleton<FirstRun> {
  void init() {
    // Either key tells of an earlier launch, so that damage to one does not make a new player.
    store::set(key::isFirstRun, !store::get(key::CreateAppData, false) && !store::has(key::isFirstRun));
    store::set(key::CreateAppData, true);
    store::flush();
  }
};

}  // namespace

bool isFirstRun() {
  FirstRun::getSingleton();
  return store::get(key::isFirstRun, true);
}
