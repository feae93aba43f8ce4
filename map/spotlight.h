// What the map's tutorials are made of: a shade with holes over the whole map, and the mascot who says something.
#pragma once

#include <functional>
#include <string>

#include "stage/sprite.h"

class MapLayer;

struct SpotlightStyle {
  int shadeTag = 111, contentTag = 113;  // of its two nodes in the map
  bool mascotOnTop = false;              // of the screen, instead of at half its height
};

// A handle on nodes that belong to the map. Making one locks the gear.
class Spotlight {
 public:
  Spotlight(MapLayer& map, const std::string& speech, const SpotlightStyle& style = {});

  stage::Sprite* addHole(const std::string& frame, stage::Vec2 world, stage::Scale scale = 1.0f);
  void addSkip(std::function<void()> then);  // the button removes the spotlight first

  stage::ColourLayer* shade;
  stage::Layer* content;

 private:
  stage::Layer* holes;
  stage::Node* box;
};
