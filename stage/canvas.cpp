/*
 * Lets the game draw nodes into a texture that keeps its picture and is itself shown as a node.
 * The texture with its framebuffer and stencil is made when the canvas is first chosen for
 * painting, so an untouched canvas costs no graphics memory. Clearing, drawing and reading go
 * through choose(), which makes the texture if it is not there and directs painting to it.
 * view::keep() copies the pictures to main memory, and fill() uploads such a copy when the texture
 * has to be made again.
 */
#include <GLES2/gl2.h>

#include <algorithm>
#include <vector>

#include "stage/log.h"
#include "stage/sprite.h"
#include "stage/view.h"

namespace stage {

struct Canvas::Surface : Texture {
  Target target;
  GLuint stencil = 0;
  Image kept;  // its picture when the game was last halted

  explicit Surface(Size points) {
    const float scale = view::contentScale();
    // Rounds up and never gives 0: 100.5 points at scale 2 make 201 pixels, and an empty side
    // still makes 1.
    const auto length = [&](float side) { return std::clamp(int(std::ceil(side * scale)), 1, view::maxTextureSize()); };
    w = length(points.w);
    h = length(points.h);
    target = {points, w, h, 0, true};
    all().push_back(this);
  }

  ~Surface() override {
    std::erase(all(), this);
    if (paintsOn(target)) paintOn(nullptr);
    if (!onCard()) return;
    glDeleteFramebuffers(1, &target.frame);
    glDeleteRenderbuffers(1, &stencil);
  }

  static std::vector<Surface*>& all() {
    static auto& surfaces = *new std::vector<Surface*>;
    return surfaces;
  }

  // Nothing has been drawn on it, and it takes no memory.
  bool isBlank() const { return !onCard() && kept.rgba.empty(); }

  // Painting goes here from now on. False without a view.
  bool choose() {
    if (!view::isOpen()) return false;
    // Asked before bind(), which puts the texture on the card, after which isBlank() would say no.
    const bool blank = isBlank();
    if (!onCard()) {
      paintOn(nullptr);
      bind();
    }
    paintOn(&target);
    if (blank) wipe({0, 0, 0, 0});  // a new texture holds anything
    return true;
  }

 protected:
  bool fill(bool fresh) override {
    if (!fresh) return true;
    std::vector<uint8_t> pixels = kept.rgba;  // rows from the top, as in every texture
    // The kept picture has plain colours, the texture premultiplied ones. Adding 127 rounds to the
    // nearest: 200 at alpha 128 gives 25727 / 255 = 100.
    for (size_t i = 0; i < pixels.size(); i += 4)
      for (int k = 0; k < 3; ++k) pixels[i + k] = uint8_t((pixels[i + k] * pixels[i + 3] + 127) / 255);
    glTexImage2D(GL_TEXTURE_2D, 0, GL_RGBA, w, h, 0, GL_RGBA, GL_UNSIGNED_BYTE,
                 pixels.empty() ? nullptr : pixels.data());

    // The caller's framebuffer is bound again below, as this may run in the middle of other
    // painting.
    GLint before = 0;
    glGetIntegerv(GL_FRAMEBUFFER_BINDING, &before);
    glGenFramebuffers(1, &target.frame);
    glGenRenderbuffers(1, &stencil);
    glBindFramebuffer(GL_FRAMEBUFFER, target.frame);
    glFramebufferTexture2D(GL_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, GL_TEXTURE_2D, id, 0);
    glBindRenderbuffer(GL_RENDERBUFFER, stencil);
    glRenderbufferStorage(GL_RENDERBUFFER, GL_STENCIL_INDEX8, w, h);
    glFramebufferRenderbuffer(GL_FRAMEBUFFER, GL_STENCIL_ATTACHMENT, GL_RENDERBUFFER, stencil);
    if (glCheckFramebufferStatus(GL_FRAMEBUFFER) != GL_FRAMEBUFFER_COMPLETE)
      logf("A canvas of %d x %d pixels cannot be drawn on", w, h);
    glBindFramebuffer(GL_FRAMEBUFFER, GLuint(before));
    return true;
  }
};

Canvas::Canvas(Size points) : surface(std::make_shared<Surface>(points)) {
  anchor = {0.5f, 0.5f};
  size = points;
}

Canvas::~Canvas() = default;

void Canvas::clear() {
  if (!surface->isBlank() && surface->choose()) wipe({0, 0, 0, 0});
}

void Canvas::draw(Node* node) {
  if (!node || !surface->choose()) return;
  Painter painter;
  node->draw(painter);
}

Image Canvas::read() const { return surface->choose() ? readBack() : Image{}; }

void Canvas::restore() {
  if (!surface->isBlank()) surface->choose();
}

void Canvas::paint(Painter& painter) {
  if (surface->isBlank()) return;
  if (paintsOn(surface->target)) return;  // it cannot show itself
  const Size s = surface->target.points;
  const float w = float(surface->w), h = float(surface->h);
  // Points count upwards, texture rows downwards, so the lower corners take row h and the upper
  // ones row 0.
  const Corner corners[] = {{{0, 0}, 0, h}, {{s.w, 0}, w, h}, {{s.w, s.h}, w, 0}, {{0, s.h}, 0, 0}};
  painter.flush();  // too large to share a call with another texture, which costs more for each pixel
  painter.quads(surface, corners, painter.tint);
}

void view::keep() {
  for (Canvas::Surface* surface : Canvas::Surface::all())
    if (surface->onCard() && surface->choose()) surface->kept = readBack();
}

}  // namespace stage
