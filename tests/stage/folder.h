// An empty folder that lasts as long as a test, and the log of that time.
#pragma once

#include <stdlib.h>

#include <filesystem>
#include <string>
#include <vector>

#include "stage/log.h"

struct Folder {
  std::string path;
  std::vector<std::string> log;

  Folder() {
    std::string name = std::filesystem::temp_directory_path() / "stage-XXXXXX";
    path = std::string(mkdtemp(name.data())) + "/";
    stage::logTo([this](std::string_view text) { log.emplace_back(text); });
  }
  ~Folder() {
    stage::logTo(nullptr);
    std::filesystem::remove_all(path);
  }
  std::string operator/(const std::string& name) const { return path + name; }
};
