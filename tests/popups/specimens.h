// Every popup in each of its variants, with believable content: what the layout test checks and `popup_sheets` shows.
#pragma once

#include <functional>
#include <span>

#include "economy/popup_id.h"
#include "host/session.h"

struct Specimen {
  const char* name;
  PopUpId id;
  const char* steps = "player 30";  // of a script with the Java side, parted by semicolons
  void (*prepare)() = nullptr;      // runs before each opening
};
std::span<const Specimen> specimens();

struct Device {
  const char* name;
  int width, height, notchTop, notchBottom;
  int languages;  // English, and so on in the order of the setting
};
constexpr Device devices[] = {{"phone", 720, 1280, 0, 0, 5},
                              {"tall", 1080, 2400, 120, 100, 1},
                              {"tablet", 1536, 2048, 0, 0, 1},
                              {"notched", 1536, 2048, 170, 85, 1}};

// Starts a game of its own and calls `look` for each language of the device, when the popup has come to rest. Throws a
// StepError when a step fails or an asset is missing.
void showSpecimen(const Specimen& specimen, const Device& device, const std::function<void(int language)>& look);
