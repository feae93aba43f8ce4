// Plays levels many times with the engine's own player and keeps how they went in levels/proof.tsv.

#include <sys/wait.h>
#include <unistd.h>

#include <algorithm>
#include <cstdio>
#include <cstdlib>
#include <iostream>
#include <map>
#include <set>
#include <string>
#include <thread>
#include <vector>

#include "tools/proof.h"

namespace {

struct Task {
  int level;
  pid_t child;
  int pipe;
};

Task begin(int level, int runs) {
  int ends[2];
  if (pipe(ends)) std::exit(1);
  pid_t child = fork();
  if (child < 0) std::exit(1);
  if (child == 0) {  // the engine is one for a process, so every level gets a process of its own
    std::string row = proof::written(proof::play(level, runs));
    bool sent = write(ends[1], row.data(), row.size()) == ssize_t(row.size());
    _exit(sent ? 0 : 1);
  }
  close(ends[1]);
  return {level, child, ends[0]};
}

// Waits for any child and returns its row, or nothing when it failed.
std::string finish(std::vector<Task>& tasks) {
  int status = 0;
  pid_t child = wait(&status);
  auto task = std::find_if(tasks.begin(), tasks.end(), [&](const Task& task) { return task.child == child; });
  if (task == tasks.end()) return "";
  char text[400];
  ssize_t length = read(task->pipe, text, sizeof text);
  close(task->pipe);
  if (status || length <= 0) std::cerr << "level " << task->level << " could not be played\n";
  tasks.erase(task);
  return status || length <= 0 ? "" : std::string(text, length);
}

}  // namespace

int main(int count, char** words) {
  int runs = 40;
  unsigned jobs = std::max(1u, std::thread::hardware_concurrency());
  std::string file;
  std::set<int> levels;
  for (int i = 1; i < count; ++i) {
    std::string word = words[i];
    if (word == "-n" && i + 1 < count) {
      runs = std::clamp(std::atoi(words[++i]), 1, 200);  // the engine plays no more at a time
    } else if (word == "-j" && i + 1 < count) {
      jobs = std::max(1, std::atoi(words[++i]));
    } else if (word == "-o" && i + 1 < count) {
      file = words[++i];
    } else {
      int first = 0, last = 0;
      if (std::sscanf(word.c_str(), "%d-%d", &first, &last) < 2) last = first;
      for (int level = first; level <= last; ++level) {
        if (proof::playable(level)) levels.insert(level);
      }
    }
  }
  if (levels.empty() && file.empty()) {
    std::cerr << "prove [-n RUNS] [-j JOBS] [-o levels/proof.tsv] 1-30 101001 ..\n"
                 "Without levels, those of the file that were changed since or are new.\n";
    return 2;
  }

  std::map<int, proof::Row> rows = file.empty() ? std::map<int, proof::Row>() : proof::read(file);
  if (levels.empty()) {
    for (int level : proof::allplayable()) {
      if (!rows.count(level) || rows[level].hash != proof::hash(level)) levels.insert(level);
    }
  }
  std::cout << proof::columns << std::endl;
  std::vector<Task> tasks;
  while (!levels.empty() || !tasks.empty()) {
    if (!levels.empty() && tasks.size() < jobs) {
      tasks.push_back(begin(*levels.begin(), runs));
      levels.erase(levels.begin());
      continue;
    }
    std::string text = finish(tasks);
    if (text.empty()) continue;
    std::cout << text << std::flush;
    proof::Row row = proof::parsed(text);
    rows[row.level] = row;
    if (!file.empty()) proof::write(file, rows);
  }
}
