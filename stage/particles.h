// One burst of particles, read from a property list; it removes itself when its last particle is gone.
#pragma once

#include "stage/node.h"

namespace stage {

// The values of the list; of those with two numbers each particle gets one between them.
//   picture  frame of a sheet          count    how many                seconds  over which they leave
//   life     seconds, "from to"        speed    points a second         angle    0 to the right, clockwise
//   spin     degrees a second          gravity  "x y", points a s^2     area     "width height" around the node
//   size     points, "start end"       colours  "r g b a r g b a", start and end, 0 to 255
//   add      true for glowing ones
class Particles : public Node {
 public:
  explicit Particles(const std::string& list);
  ~Particles() override;
  void onEnter() override;

 protected:
  void paint(Painter& painter) override;

 private:
  struct Private;
  std::unique_ptr<Private> own;
};

}  // namespace stage
