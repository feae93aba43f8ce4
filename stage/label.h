// Texts.
#pragma once

#include "stage/node.h"

namespace stage {

enum class Align { left, centre, right };

class Label : public Node {
 public:
  Label(std::string text, std::string font, float points, Align align = Align::centre);
  ~Label() override;
  const std::string& text() const;
  void setText(std::string utf8);
  void setAlign(Align align);
  void setOutline(Rgba colour, float width);  // points, 0 for none
  void setOutline(Rgba colour);               // keeps the width
  void setShadow(Rgba colour, Vec2 offset);
  void setMaxWidth(float points);  // wraps at blanks
  void setBox(Size points);        // wraps, and leaves out lines that do not fit
  float lineHeight() const;        // texture pixels
  void setLineHeight(float texturePixels);

 protected:
  void paint(Painter& painter) override;

 private:
  struct Private;
  std::unique_ptr<Private> own;
};

namespace fonts {
void setFallback(std::vector<std::string> files);
void setLineRatio(const std::string& font, float timesSize);
void reset();
}  // namespace fonts

int letters(std::string_view utf8);  // characters, not bytes

}  // namespace stage
