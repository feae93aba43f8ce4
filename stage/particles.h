// One burst of particles, read from a property list; it removes itself when its last particle is gone.
#pragma once

#include "stage/node.h"

namespace stage {

class Particles : public Node {
 public:
  explicit Particles(const std::string& list);
  ~Particles() override;

 protected:
  void paint(Painter& painter) override;

 private:
  struct Private;
  std::unique_ptr<Private> own;
};

}  // namespace stage
