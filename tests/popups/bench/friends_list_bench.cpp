// A list of 300 friends with their pictures: building it, and a frame while it scrolls.
#include <benchmark/benchmark.h>

#include "platform/sync_interface.h"
#include "popups/panels/lists.h"
#include "tests/no_pixels.h"
#include "tests/popups/specimens.h"

using namespace stage;

namespace {

// The game itself asks for 50 at most.
template <class Measure>
void withFriends(Measure measure) {
  showSpecimen({"friends", REQUEST_LIVES, "player 30; java friends 300; java session on"}, devices[1], [&](int) {
    auto& records = SyncInterface::getSingleton()->requestFriendCells;
    SocialData::clear(records);
    for (int id = 1001; id <= 1300; ++id)
      records.push_back(new Livesrequestscell("Elif Sandström", std::to_string(id) + ".png", std::to_string(id)));
    measure([] { popups().tabFunctions(nullptr, 1, popups().topFrame()); });
  });
}

void building300Friends(benchmark::State& state) {
  withFriends([&](auto build) {
    for (auto _ : state) build();
  });
}

void scrolling300Friends(benchmark::State& state) {
  withFriends([&](auto build) {
    build();
    draw();  // without a window the sheets are decoded only now
    auto* list = popups().topFrame()->child<ScrollView>(panel::listTag);
    for (auto _ : state) {
      list->setOffset(list->offset() + Vec2{0, 20});
      step(1 / 60.f);
      if (state.range(0)) draw();
    }
  });
}

BENCHMARK(building300Friends)->Iterations(1)->Repetitions(3)->Unit(benchmark::kMillisecond);
BENCHMARK(scrolling300Friends)->ArgName("drawn")->Arg(0)->Arg(1)->Iterations(200)->Unit(benchmark::kMillisecond);

}  // namespace
