// A scene on an offscreen view with one pixel a point, and small pictures to put on it.
#pragma once

#include <gtest/gtest.h>

#include <cstdlib>

#include "stage/stage.h"
#include "tests/stage/folder.h"
#include "tests/stage/printed.h"

using namespace stage;

constexpr Rgba black{0, 0, 0, 255}, white{255, 255, 255, 255}, red{255, 0, 0, 255}, green{0, 255, 0, 255},
    blue{0, 0, 255, 255}, clear{0, 0, 0, 0};

struct Drawn : testing::Test {
  Folder folder;
  Ref<Scene> scene;

  explicit Drawn(bool window = false) {
    reset();
    files::setSearch({folder.path});
    view::setContentScale(1);
    EXPECT_TRUE(view::open("test", 320, 480, window));
    present(scene = make<Scene>());
    step(0);
  }
  ~Drawn() override {
    scene = nullptr;
    reset();
    files::setSearch({});
  }

  // A picture file of equal columns, one for each colour.
  std::string file(const std::string& name, std::vector<Rgba> columns, int w, int h) {
    Image image{w, h, {}};
    for (int i = 0; i < w * h; ++i) {
      const Rgba c = columns[size_t(i % w) * columns.size() / w];
      image.rgba.insert(image.rgba.end(), {c.r, c.g, c.b, c.a});
    }
    EXPECT_TRUE(image.save(folder / name));
    return name;
  }
  Picture picture(std::vector<Rgba> columns, int w, int h) { return Picture::file(file("picture.png", columns, w, h)); }

  // The colour at a point of the screen.
  static Rgba at(float x, float y) {
    const Image image = shot();
    return image.at(int(x), image.h - 1 - int(y));
  }
};

// The same in a window; SDL has one that nobody sees.
struct Windowed : Drawn {
  Windowed() : Drawn((setenv("SDL_VIDEODRIVER", "offscreen", 1), true)) {}
  ~Windowed() override { unsetenv("SDL_VIDEODRIVER"); }
};
