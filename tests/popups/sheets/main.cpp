// popup_sheets FOLDER [DEVICE [NAME...]] lays pictures of the popups out on sheets, "phone-1.png" and so on. The device
// is phone (a row of five languages for each popup), english (the phone in English alone), tall, tablet, notched (a
// tablet) or all; with names only the popups whose name begins with one of them are shown.
#include <algorithm>
#include <cstdio>
#include <filesystem>
#include <string>
#include <vector>

#include "stage/stage.h"
#include "tests/popups/specimens.h"

using namespace stage;

namespace {

constexpr int columns = 5, rows = 2, tileWidth = 384, gap = 4;

// Each pixel of the tile is the mean of those that it covers.
void paste(const Image& picture, Image& sheet, int left, int top, int height) {
  for (int y = 0; y < height; ++y) {
    for (int x = 0; x < tileWidth; ++x) {
      int sum[3] = {}, count = 0;
      for (int row = y * picture.h / height; row < (y + 1) * picture.h / height; ++row) {
        for (int column = x * picture.w / tileWidth; column < (x + 1) * picture.w / tileWidth; ++column, ++count)
          for (int part = 0; part < 3; ++part) sum[part] += picture.rgba[4 * (row * picture.w + column) + part];
      }
      uint8_t* pixel = &sheet.rgba[4 * ((top + y) * sheet.w + left + x)];
      for (int part = 0; part < 3; ++part) pixel[part] = sum[part] / count;
      pixel[3] = 255;
    }
  }
}

void makeSheets(const std::string& folder, const Device& device, const std::vector<std::string>& names) {
  const int height = tileWidth * device.height / device.width;
  Image sheet{columns * (tileWidth + gap), rows * (height + gap), {}};
  int tiles = 0;
  auto save = [&] {
    sheet.save(folder + "/" + device.name + "-" + std::to_string((tiles - 1) / (columns * rows) + 1) + ".png");
  };

  for (const Specimen& specimen : specimens()) {
    auto beginsIt = [&](const std::string& name) { return std::string_view(specimen.name).starts_with(name); };
    if (!names.empty() && std::ranges::none_of(names, beginsIt)) continue;
    try {
      showSpecimen(specimen, device, [&](int) {
        const int place = tiles++ % (columns * rows);
        if (place == 0) sheet.rgba.assign(4 * sheet.w * sheet.h, 0);
        paste(shot(), sheet, place % columns * (tileWidth + gap), place / columns * (height + gap), height);
        if (place == columns * rows - 1) save();
      });
    } catch (const StepError& error) {
      std::fprintf(stderr, "%s\n", error.what());
    }
  }
  if (tiles % (columns * rows) != 0) save();
}

}  // namespace

int main(int count, char** words) {
  if (count < 2) {
    std::fputs("popup_sheets FOLDER [phone|english|tall|tablet|notched|all [NAME...]]\n", stderr);
    return 2;
  }
  const std::string folder = words[1], wanted = count > 2 ? words[2] : "all";
  const std::vector<std::string> names(words + std::min(count, 3), words + count);
  std::filesystem::create_directories(folder);
  if (wanted == "english") makeSheets(folder, {"english", devices[0].width, devices[0].height, 0, 0, 1}, names);
  for (const Device& device : devices)
    if (wanted == "all" || wanted == device.name) makeSheets(folder, device, names);
}
