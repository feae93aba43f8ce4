#include "state/first_run.h"

#include "core/singleton.h"
#include "stage/store.h"
#include "state/keys.h"

using namespace stage;

namespace {

struct FirstRun : Singleton<FirstRun> {
  void init() {
    store::set(key::isFirstRun, !store::get(key::CreateAppData, false));
    store::set(key::CreateAppData, true);
    store::flush();
  }
};

}  // namespace

bool isFirstRun() {
  FirstRun::getSingleton();
  return store::get(key::isFirstRun, true);
}
