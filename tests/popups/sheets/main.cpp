// Lays pictures of the popups out on sheets.
#include <algorithm>
#include <cstdio>
#include <filesystem>
#include <string>
#include <vector>

#include "stage/stage.h"
#include "tests/popups/specimens.h"

using namespace stage;

namespace {

const char help[] = R"(popup_sheets FOLDER [DEVICE [NAME...]]
Lays pictures of the popups out on sheets: FOLDER/phone-1.png and so on.
DEVICE is phone (a row of five languages for each popup), english (the phone in English alone), tall, tablet, notched (a tablet) or all.
With names, only the popups whose name begins with one of them are shown; tests/popups/specimens.cpp has them all.
)";

// A sheet holds ten tiles, so a device with five languages fills one row with each popup.
constexpr int columns = 5, rows = 2, tileWidth = 384, gap = 4;

// Each pixel of the tile is the mean of those that it covers.
void paste(const Image& picture, Image& sheet, int left, int top, int height) {
  // The picture must be at least as wide and high as the tile, so that each range below holds a
  // pixel and count is not 0. From a picture 1152 wide, the tile's column 1 takes the columns 3 to
  // 5.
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

// An empty beginning matches any name.
bool beginsName(const std::string& begin) {
  return std::ranges::any_of(specimens(),
                             [&](const Specimen& one) { return std::string_view(one.name).starts_with(begin); });
}

std::vector<Device> wantedDevices(const std::string& name) {
  if (name == "english") return {{"english", devices[0].width, devices[0].height, 0, 0, 1}};
  std::vector<Device> wanted;
  // An unknown name leaves the list empty, which main answers with the help.
  std::ranges::copy_if(devices, std::back_inserter(wanted),
                       [&](const Device& device) { return name == "all" || name == device.name; });
  return wanted;
}

// Returns whether all popups could be shown. A sheet that cannot be written ends it.
bool makeSheets(const std::string& folder, const Device& device, const std::vector<std::string>& names) {
  // Keeps the device's proportions, rounded down: 1080 by 1920 gives 384 * 1920 / 1080 = 682.
  const int height = tileWidth * device.height / device.width;
  Image sheet{columns * (tileWidth + gap), rows * (height + gap), {}};
  int tiles = 0;
  bool whole = true;
  // Runs after tiles has been counted up, hence the minus one: 10 tiles still belong to sheet 1,
  // while 11 begin sheet 2.
  auto save = [&] {
    const std::string file =
        folder + "/" + device.name + "-" + std::to_string((tiles - 1) / (columns * rows) + 1) + ".png";
    if (!sheet.save(file)) throw std::runtime_error(file + " cannot be written");
    std::printf("%s\n", file.c_str());
  };

  for (const Specimen& specimen : specimens()) {
    auto beginsIt = [&](const std::string& name) { return std::string_view(specimen.name).starts_with(name); };
    if (!names.empty() && std::ranges::none_of(names, beginsIt)) continue;
    // A popup that fails is reported and the next one goes on at the following place. Tiles
    // already pasted for it stay on the sheet.
    try {
      showSpecimen(specimen, device, [&](int) {
        // Places run along the rows: place 7 is column 2 of row 1.
        const int place = tiles++ % (columns * rows);
        // Gives the pixels their size the first time and wipes the previous sheet later on.
        if (place == 0) sheet.rgba.assign(4 * sheet.w * sheet.h, 0);
        paste(shot(), sheet, place % columns * (tileWidth + gap), place / columns * (height + gap), height);
        if (place == columns * rows - 1) save();
      });
    } catch (const StepError& error) {
      std::fprintf(stderr, "%s: %s\n", specimen.name, error.what());
      whole = false;
    }
  }
  // Only a sheet that is partly filled is still unsaved here; with no tiles at all nothing is
  // written.
  if (tiles % (columns * rows) != 0) save();
  return whole;
}

// Exit code 2 means wrong arguments, as opposed to 1 for a run that failed.
int refuse(const std::string& sentence) {
  std::fprintf(stderr, "%s.\n%s", sentence.c_str(), help);
  return 2;
}

}  // namespace

int main(int count, char** words) {
  const std::string folder = count > 1 ? words[1] : "";
  if (folder == "--help") return std::fputs(help, stdout) < 0;
  if (folder.empty() || folder.starts_with('-')) return refuse("A folder is missing");
  const std::vector<Device> wanted = wantedDevices(count > 2 ? words[2] : "all");
  if (wanted.empty()) return refuse("There is no device " + std::string(words[2]));
  // The min keeps the start from passing the end when no device is given: with two words both ends
  // are words + 2 and the list is empty.
  const std::vector<std::string> names(words + std::min(count, 3), words + count);
  for (const std::string& name : names)
    if (!beginsName(name)) return refuse("There is no popup " + name);
  try {
    std::filesystem::create_directories(folder);
    bool whole = true;
    // The &= still calls makeSheets after a failure, so the remaining devices get their sheets.
    for (const Device& device : wanted) whole &= makeSheets(folder, device, names);
    return whole ? 0 : 1;
  } catch (const std::exception& error) {
    std::fprintf(stderr, "%s.\n", error.what());
    return 1;
  }
}
