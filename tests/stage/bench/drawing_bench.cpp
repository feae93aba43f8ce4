// How long drawing and texts take.
#include <GLES2/gl2.h>
#include <benchmark/benchmark.h>

#include <filesystem>

#include "stage/stage.h"

using namespace stage;

namespace {

// A sheet of 16 soft squares, 48 pixels each, in a scene of its own.
Scene* sceneWithSheet() {
  const std::string folder = std::filesystem::temp_directory_path();
  Image image{256, 256, std::vector<uint8_t>(256 * 256 * 4, 200)};
  image.save(folder + "/bench.png");
  Dict frames;
  for (int i = 0; i < 16; ++i) {
    // Squares lie 50 pixels apart in rows of four, which leaves a gap of 2: piece6 is at 100 50.
    const std::string at = std::to_string(i % 4 * 50) + " " + std::to_string(i / 4 * 50);
    frames["piece" + std::to_string(i)] = at + " 48 48 0 0 48 48";
  }
  files::writeList(folder + "/bench.plist", frames);
  reset();
  view::open("bench", 720, 1280, false);
  sheets::add(folder + "/bench.plist", folder + "/bench.png");
  auto* scene = make<Scene>();
  present(scene);
  pass(0.1f);
  return scene;
}

void sprites(benchmark::State& state) {
  Scene* scene = sceneWithSheet();
  for (int i = 0; i < state.range(0); ++i) {
    auto* piece = scene->add(make<Sprite>("piece" + std::to_string(i % 16)));
    // The steps 7 and 13 scatter the sprites over the view: number 50 lands at (30, 82).
    piece->position = {float(i * 7 % 320), float(i * 13 % 568)};
    // Wraps around after 255, so sprite 300 has opacity 44.
    piece->opacity = uint8_t(i);
    if (i % 5 == 0) piece->blend = Blend::add;
  }
  for (auto _ : state) {
    draw();
    // Waits until the commands are carried out; otherwise the time would cover little more than
    // handing them over.
    glFinish();
  }
}

// The run with 0 sprites gives the cost of an empty frame to compare with.
BENCHMARK(sprites)->Arg(0)->Arg(3000)->Unit(benchmark::kMillisecond);

// A map of level buttons: most lie outside the window, and all share ten digits.
void buttons(benchmark::State& state) {
  Scene* scene = sceneWithSheet();
  fonts::setFallback({"/usr/share/fonts/truetype/dejavu/DejaVuSans-Bold.ttf"});
  auto* map = scene->add(make<Layer>());
  for (int i = 0; i < 780; ++i) {
    auto* button = map->add(make<Sprite>("piece" + std::to_string(i % 16)));
    // The column is 780 x 33 = 25,740 points high in a view of about 569, so roughly the first 18
    // buttons can be seen.
    button->position = {float(i * 37 % 320), float(i) * 33};
    auto* number = button->add(make<Label>(std::to_string(i), "digits", 14));
    number->setOutline({0, 0, 0, 255}, 1);
    number->position = {12, 12};
  }
  for (auto _ : state) {
    draw();
    glFinish();
  }
}
BENCHMARK(buttons)->Unit(benchmark::kMillisecond);

void measureCaption(benchmark::State& state) {
  reset();
  fonts::setFallback({"/usr/share/fonts/truetype/dejavu/DejaVuSans-Bold.ttf"});
  Ref<Label> label = make<Label>("", "caption", 24);
  const std::string captions[] = {"Play again!", "Continue"};
  // The two captions take turns, so each setText brings a text that differs from the one before.
  for (int i = 0; auto _ : state) {
    label->setText(captions[++i % 2]);
    // Keeps the compiler from dropping the size as an unused result.
    benchmark::DoNotOptimize(label->size);
  }
}
BENCHMARK(measureCaption);

}  // namespace
