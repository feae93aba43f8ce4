// The window or offscreen picture that the game is drawn on, measured in points.
#pragma once

#include <string>
#include <vector>

#include "stage/base.h"

namespace stage {

struct Image {
  int w = 0, h = 0;
  std::vector<uint8_t> rgba;  // rows from the top, colours not premultiplied
  Rgba at(int x, int y) const;
  bool save(const std::string& png) const;
};

struct GlFormat {
  int red = 8, green = 8, blue = 8, alpha = 8, depth = 24, stencil = 8, samples = 0;
};

namespace view {

bool open(const std::string& title, int width, int height, bool window);  // device pixels; without a window: offscreen
bool isOpen();
void setFormat(GlFormat format);  // for the next open()
void setDesignWidth(float points);
void setContentScale(float texturePixelsPerPoint);
float contentScale();
Size size();                             // window and visible area, in points
Rect safeArea();                         // what the notch leaves of it
void setNotch(float top, float bottom);  // device pixels; one that takes more than half the screen is ignored
Size pixels();                           // any thread, as dpi()
float dpi();
int maxTextureSize();
void contextLost();  // textures, glyphs and canvases are made again when next drawn
void keep();         // canvases remember their pictures, in case the context is lost while the game is halted
void clear();        // the whole screen black; what is painted from here on goes there
void show();         // what was drawn comes onto the screen
Image read();        // what was drawn, from the screen; empty without an open view
void close();        // and all settings as at the start

// For the layer's own use.
int context();            // the number of the GL context; 0 while there is none
Size windowPixels();      // a window may have been given another size than pixels()
Rect fitted();            // where in it the picture lies: as large as fits, in its own shape
bool hasTurnedUpright();  // true once, when a window that was opened sideways has got its shape; pixels() follows it
bool hasWindow();         // false offscreen, where nothing is prepared that is not drawn

}  // namespace view
}  // namespace stage
