// Follows the engine's event lines as a scene does and knows which piece stands where.
#pragma once

#include <map>
#include <string>
#include <vector>

class Screen {
 public:
  // One event line, and all that waits after the command that caused it.
  void receive(const std::string& line);
  void play();

  // The first difference from the pieces that the engine holds, "" when there is none.
  std::string difference() const;

 private:
  struct Sprite {
    std::string name;
    int x = -1, y = -1;
  };
  struct Event {
    bool backwards;
    double start, end;
    std::vector<std::string> words;  // the event word and its arguments
  };
  void apply(const Event& event);
  void show(int id, const std::string& name) { sprites[id].name = name; }
  void put(int id, const std::string& x, const std::string& y);

  std::map<int, Sprite> sprites;
  std::map<std::string, int> counts;  // the score and what the goals count
  std::vector<Event> waiting;
  int last = 1;
};
