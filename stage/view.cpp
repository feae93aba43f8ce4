/*
 * Opens an SDL window, shown or offscreen, with an OpenGL ES 2 context, and converts between its
 * pixels and the game's points. The state sits in the one View behind own(), where the sizes and
 * the dpi are atomic for readers on other threads. open() first shuts what was there, then starts
 * video, sets the GL attributes, makes window and context, and takes the size that really came
 * out. When window or context fails, shut() clears up the half-made view.
 */
#include "stage/view.h"

#include <GLES2/gl2.h>
#include <SDL.h>
#include <SDL_image.h>

#include <algorithm>
#include <atomic>

#include "stage/log.h"
#include "stage/paint.h"

namespace stage {
namespace {

constexpr float usualDpi = 320;

struct View {
  SDL_Window* window = nullptr;
  SDL_GLContext gl = nullptr;
  GlFormat format;
  bool onScreen = false;
  bool sideways = false;  // a phone that is held so turns an upright window only after it has been opened
  int contexts = 0;       // made so far
  int maxTexture = 4096;
  float designWidth = 320, contentScale = 2;
  float notchTop = 0, notchBottom = 0;  // pixels
  // These start above zero, so size() can divide by w before a view is open: 320 points of width
  // then give 320 * 1280 / 720, about 569 of height.
  std::atomic<float> w = 720, h = 1280, dpi = usualDpi;
};

// Made at the first call and never destroyed: the game's own statics may ask for it from first to last.
View& own() {
  static View& it = *new View;
  return it;
}

std::string videoDriver() {
  const char* name = SDL_GetCurrentVideoDriver();
  return name ? name : "";
}

void shut() {
  // Painting is forgotten while its context still exists, and the context goes before its window.
  // Format and design width stay, as open() calls this first and still needs what setFormat()
  // left.
  forgetPainting();
  if (own().gl) SDL_GL_DeleteContext(own().gl);
  if (own().window) SDL_DestroyWindow(own().window);
  own().gl = nullptr;
  own().window = nullptr;
  own().onScreen = false;
  own().w = 720;
  own().h = 1280;
  own().dpi = usualDpi;
}

// SDL's video runs on when the view is closed: graphics drivers leave a mess when they are unloaded.
bool startVideo(bool window) {
  const char* chosen = SDL_GetHint(SDL_HINT_VIDEODRIVER);
  // With a window and no chosen driver, wanted is empty, matches no running driver, and video is
  // started anew.
  const std::string wanted = window ? chosen ? chosen : "" : "offscreen", running = videoDriver();
  if (!running.empty() && running == wanted) return true;
  if (SDL_VideoInit(window ? nullptr : "offscreen") != 0) {
    logf("No video: %s", SDL_GetError());
    return false;
  }
  // What SDL falls back on without a display is no window, unless somebody chose it by name.
  return !window || chosen || (videoDriver() != "offscreen" && videoDriver() != "dummy");
}

// A window larger than the screen could not be reached everywhere: it becomes smaller in its own shape.
void fitOnScreen(int& width, int& height) {
  constexpr float share = 0.92f;  // the rest is for its frame
  SDL_Rect screen;
  if (SDL_GetDisplayUsableBounds(0, &screen) != 0) return;
  // A window of 720 by 1280 on 1920 by 1040 usable pixels: 0.92 * 1040 / 1280 is 0.7475, so it
  // becomes 538 by 956.
  const float part = share * std::min(float(screen.w) / float(width), float(screen.h) / float(height));
  if (part >= 1) return;
  width = int(float(width) * part);
  height = int(float(height) * part);
}

bool makeContext() {
  own().gl = SDL_GL_CreateContext(own().window);
  if (!own().gl) {
    logf("No OpenGL ES 2 context: %s", SDL_GetError());
    return false;
  }
  // Not reset by shut() or close(), so a later context gets a number that context() has not given
  // before.
  ++own().contexts;
  SDL_GL_SetSwapInterval(own().onScreen ? 1 : 0);
  glGetIntegerv(GL_MAX_TEXTURE_SIZE, &own().maxTexture);
  return true;
}

void takeSize() {
  int width = 0, height = 0;
  SDL_GL_GetDrawableSize(own().window, &width, &height);
  own().w = float(width);
  own().h = float(height);
}

float screenDpi() {
  float diagonal = 0;
  const int display = SDL_GetWindowDisplayIndex(own().window);
  const bool told = own().onScreen && SDL_GetDisplayDPI(display, &diagonal, nullptr, nullptr) == 0 && diagonal > 0;
  return told ? diagonal : usualDpi;
}

}  // namespace

Rgba Image::at(int x, int y) const {
  if (x < 0 || y < 0 || x >= w || y >= h) return {0, 0, 0, 0};
  // Four bytes for each pixel, row by row: in an image 10 wide, (3, 2) begins at byte (2 * 10 + 3)
  // * 4 = 92.
  const uint8_t* p = &rgba[(size_t(y) * w + x) * 4];
  return {p[0], p[1], p[2], p[3]};
}

bool Image::save(const std::string& png) const {
  if (rgba.empty()) return false;
  // The surface only borrows the pixels, so freeing it leaves rgba alone; SDL_FreeSurface() also
  // takes null.
  auto* surface =
      SDL_CreateRGBSurfaceWithFormatFrom(const_cast<uint8_t*>(rgba.data()), w, h, 32, w * 4, SDL_PIXELFORMAT_RGBA32);
  const bool saved = surface && IMG_SavePNG(surface, png.c_str()) == 0;
  if (!saved) logf("%s cannot be written: %s", png.c_str(), SDL_GetError());
  SDL_FreeSurface(surface);
  return saved;
}

namespace view {

bool open(const std::string& title, int width, int height, bool window) {
  shut();
  if (!startVideo(window)) return false;
  // SDL reads the GL attributes when it makes the window and the context, so they must be set
  // before.
  SDL_GL_SetAttribute(SDL_GL_CONTEXT_PROFILE_MASK, SDL_GL_CONTEXT_PROFILE_ES);
  SDL_GL_SetAttribute(SDL_GL_CONTEXT_MAJOR_VERSION, 2);
  SDL_GL_SetAttribute(SDL_GL_CONTEXT_MINOR_VERSION, 0);
  SDL_GL_SetAttribute(SDL_GL_RED_SIZE, own().format.red);
  SDL_GL_SetAttribute(SDL_GL_GREEN_SIZE, own().format.green);
  SDL_GL_SetAttribute(SDL_GL_BLUE_SIZE, own().format.blue);
  SDL_GL_SetAttribute(SDL_GL_ALPHA_SIZE, own().format.alpha);
  SDL_GL_SetAttribute(SDL_GL_DEPTH_SIZE, own().format.depth);
  SDL_GL_SetAttribute(SDL_GL_STENCIL_SIZE, own().format.stencil);
  SDL_GL_SetAttribute(SDL_GL_MULTISAMPLEBUFFERS, own().format.samples > 0);
  SDL_GL_SetAttribute(SDL_GL_MULTISAMPLESAMPLES, own().format.samples);
  SDL_GL_LoadLibrary(nullptr);                     // once more than closing the window unloads it
  SDL_SetHint(SDL_HINT_ORIENTATIONS, "Portrait");  // a phone would turn a window that can change its size
  if (window) fitOnScreen(width, height);
  const int centred = SDL_WINDOWPOS_CENTERED;
  own().window =
      SDL_CreateWindow(title.c_str(), centred, centred, width, height, SDL_WINDOW_OPENGL | SDL_WINDOW_RESIZABLE);
  own().onScreen = window;
  if (!own().window) logf("No window: %s", SDL_GetError());
  if (!own().window || !makeContext()) {
    shut();
    return false;
  }
  const bool upright = height > width;
  takeSize();
  // A window of 720 by 1280 that comes out as 1280 by 720 is noted here, and hasTurnedUpright()
  // takes its size again later.
  own().sideways = upright && own().w > own().h;
  own().dpi = screenDpi();
  return true;
}

void close() {
  shut();
  own().format = {};
  own().designWidth = 320;
  own().contentScale = 2;
  setNotch(0, 0);
}

void contextLost() {
  if (!own().gl) return;
  forgetPainting();
  SDL_GL_DeleteContext(own().gl);
  // When this fails gl is null, so isOpen() is false and context() 0, though the window stays.
  makeContext();
}

bool hasTurnedUpright() {
  const Size window = windowPixels();
  if (!own().sideways || window.w > window.h) return false;
  own().sideways = false;
  takeSize();
  return true;
}

bool isOpen() { return own().gl; }
bool hasWindow() { return own().gl && own().onScreen; }
int context() { return own().gl ? own().contexts : 0; }
void setFormat(GlFormat format) { own().format = format; }
void setDesignWidth(float points) { own().designWidth = points; }
void setContentScale(float scale) { own().contentScale = scale; }
float contentScale() { return own().contentScale; }
Size size() { return {own().designWidth, own().designWidth * own().h / own().w}; }
Size pixels() { return {own().w.load(), own().h.load()}; }
float dpi() { return own().dpi; }
int maxTextureSize() { return own().maxTexture; }

void setNotch(float top, float bottom) {
  own().notchTop = std::max(top, 0.f);
  own().notchBottom = std::max(bottom, 0.f);
}

Rect safeArea() {
  const float taken = own().notchTop + own().notchBottom;
  if (2 * taken > own().h) return {{}, size()};
  const auto points = [](float pixels) { return own().designWidth * pixels / own().w; };
  // With 720 by 1280 pixels, 320 points of width and notches of 60 and 40, the area begins at 17.8
  // and is 524.4 points high.
  return {{0, points(own().notchBottom)}, {size().w, points(own().h - taken)}};
}

Size windowPixels() {
  int w = 0, h = 0;
  if (own().window) SDL_GL_GetDrawableSize(own().window, &w, &h);
  return w > 0 && h > 0 ? Size{w, h} : pixels();
}

Rect fitted() {
  const Size window = windowPixels(), whole = pixels();
  // The smaller ratio fits both ways: 720 by 1280 in a window of 1000 by 1280 keeps its size and
  // gets 140 pixels free on either side.
  const float part = std::min(window.w / whole.w, window.h / whole.h);
  const Size picture{std::round(whole.w * part), std::round(whole.h * part)};
  return {{std::floor((window.w - picture.w) / 2), std::floor((window.h - picture.h) / 2)}, picture};
}

void show() {
  if (!own().gl) return;
  Painter().flush();
  SDL_GL_SwapWindow(own().window);
}

}  // namespace view
}  // namespace stage
