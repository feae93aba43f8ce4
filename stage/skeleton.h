// A figure of flat parts on bones, with its animations.
#pragma once

#include "stage/node.h"

namespace stage {

class Skeleton : public Node {
 public:
  Skeleton(const std::string& json, const std::string& atlas, float scale);
  ~Skeleton() override;
  void play(std::string_view animation, bool loop);   // at once
  void queue(std::string_view animation, bool loop);  // when the present one has ended
  void onEnter() override;

 protected:
  void paint(Painter& painter) override;

 private:
  struct Private;
  std::unique_ptr<Private> own;
};

}  // namespace stage
