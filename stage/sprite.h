// Nodes that show pictures, plain colours, holes and what was drawn before.
#pragma once

#include "stage/node.h"

namespace stage {

class Sprite : public Node {
 public:
  Sprite();
  explicit Sprite(std::string_view frame);
  explicit Sprite(Picture picture);
  Picture picture() const { return image; }
  bool setPicture(std::string_view frame);  // changes nothing and is false when there is no such frame
  void setPicture(Picture picture);
  bool flipX = false, flipY = false;
  Blend blend = Blend::normal;

 protected:
  void paint(Painter& painter) override;

 private:
  Picture image;
};

// Keeps the outer thirds of its picture as borders and stretches the middle to any size.
class NineSlice : public Node {
 public:
  explicit NineSlice(std::string_view frame, Size size = {});
  explicit NineSlice(Picture picture, Size size = {});

 protected:
  void paint(Painter& painter) override;

 private:
  Picture picture;
};

// Shows the left `percent` of its picture.
class Bar : public Node {
 public:
  explicit Bar(std::string_view frame);
  explicit Bar(Picture fill);
  float percent = 0;

 protected:
  void paint(Painter& painter) override;

 private:
  Picture fill;
};

// As large as the window and placed by its lower left corner; the anchor is only the pivot.
class Layer : public Node {
 public:
  Layer();

 protected:
  Vec2 corner() const override;
};

class ColourLayer : public Layer {
 public:
  explicit ColourLayer(Rgba colour = {});
  ColourLayer(Rgba colour, Size size);

 protected:
  void paint(Painter& painter) override;
};

// Draws its children everywhere except where the alpha of the holes is above the threshold (0 to 1).
class Cutout : public Node {
 public:
  Cutout(Node* holes, float threshold);
  void draw(Painter& painter) override;

 protected:
  Node* companion() const override { return holes; }

 private:
  Ref<Node> holes;
  float threshold;
};

// A picture that nodes are stamped onto; it stays until it is cleared.
class Canvas : public Node {
 public:
  explicit Canvas(Size points);
  ~Canvas() override;
  void clear();           // to transparent
  void draw(Node* node);  // now, over what is there
  Image read() const;
  void restore();  // after the context was lost: what it held when the game was halted
  using Node::draw;

 protected:
  void paint(Painter& painter) override;

 private:
  friend void view::keep();
  struct Surface;  // the texture drawn on
  std::shared_ptr<Surface> surface;
};

}  // namespace stage
