// Pictures: frames of sprite sheets and single files.
#pragma once

#include <functional>
#include <memory>
#include <string>
#include <string_view>

#include "stage/base.h"

namespace stage {

struct Texture;  // paint.h

void tellMissing(std::string_view picture);  // one line in the log for each name

// Part of a texture. Cheap to copy; keeps the texture.
class Picture {
 public:
  static Picture named(std::string_view frame);  // from the sheets; empty when there is none
  static Picture file(const std::string& name);  // png or webp; empty when missing or incomplete
  explicit operator bool() const { return texture != nullptr; }
  Size size() const { return whole; }  // untrimmed, in points
  const std::string& name() const;

  // What drawing needs: the packed rectangle in texture pixels, and where it lies in the untrimmed picture, in points
  // from the lower left corner.
  std::shared_ptr<Texture> texture;
  Rect packed, trimmed;
  Size whole;
  std::shared_ptr<const std::string> title;
};

namespace sheets {
bool add(const std::string& list, const std::string& texture);
bool has(const std::string& list);
void remove(const std::string& list);
}  // namespace sheets

namespace textures {
void load(const std::string& file, std::function<void()> done);  // decodes in the background; reports exactly once
void remove(const std::string& file);
std::string describe();  // each texture with its size and memory
void reset();
}  // namespace textures

}  // namespace stage
