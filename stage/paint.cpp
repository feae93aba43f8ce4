/*
 * Gathers quads into one batch of triangles and hands it to OpenGL ES when something has to
 * change. The Painter's methods supply corners and tints, addQuads() places them and drops, cuts
 * or appends each quad, and send() draws what waits and empties the batch. The batch and a record
 * of GL's settings live in own, so a change of target, stencil or texture has to come after a
 * send(). Clips are cut out of the geometry and need no call of their own, while cutouts use the
 * stencil.
 */
#include "stage/paint.h"

#include <GLES2/gl2.h>

#include <algorithm>
#include <array>
#include <cstddef>

#include "stage/log.h"

namespace stage {
namespace {

struct Vertex {
  // x and y are points of the target, u and v pixels of the texture; the vertex shader scales
  // both.
  float x, y, u, v;
  Rgba colour, dark;  // premultiplied; the alpha of `dark` is 255 for a letter among pictures
};

// The inner side of a clip's edge is where x * p.x + y * p.y >= d.
struct Edge {
  float x, y, d;
  float inside(const Vertex& p) const { return x * p.x + y * p.y - d; }
};

struct Program {
  GLuint id = 0;
  // A name that a variant does not use gives -1, and GL ignores what is set there.
  GLint project, texel, threshold, letters, letterTexel;
};

// Indices have 16 bits. Before a quad is added, a batch that holds more than this less 32 is sent,
// and a cut quad adds at most 16 corners, so no index overflows.
constexpr size_t mostVertices = 65532;
constexpr int mostHoles = 8;  // bits of the stencil

// What waits for the next GL call, and what GL is set to. Never destroyed: the game's own statics may paint.
struct Waiting {
  std::vector<Vertex> vertices;
  std::vector<uint16_t> indices;
  std::shared_ptr<Texture> texture;
  std::shared_ptr<Texture> letters;  // a second one, for texts among the pictures
  Blend blend = Blend::normal;
  std::vector<Edge> edges;  // four a clip

  const Target* target = nullptr;
  Target screen;
  int holes = 0;         // cutouts around what is drawn
  bool marking = false;  // what is drawn makes holes
  float threshold = 0;
  bool shaded = false;  // some of it has a dark colour
  Program plain, dark, holed, lettered;
  std::shared_ptr<Texture> white;
};
Waiting& own = *new Waiting;

constexpr char vertexSource[] = R"(
uniform vec4 project;
uniform vec2 texel, letterTexel;
attribute vec2 at, from;
attribute vec4 colour, dark;
varying vec2 spot;
varying vec4 light;
#ifdef DARK
varying vec4 shade;
#endif
void main() {
  gl_Position = vec4(at * project.xy + project.zw, 0.0, 1.0);
  spot = from * texel;
  light = colour;
#ifdef DARK
  shade = dark;
#endif
#ifdef LETTERS
  if (dark.a > 0.5) spot = from * letterTexel;
#endif
})";

// Colours are premultiplied, so an additive picture is a normal one whose vertex alpha is 0.
constexpr char fragmentSource[] = R"(
precision mediump float;
#ifdef GL_FRAGMENT_PRECISION_HIGH
varying highp vec2 spot;
#else
varying vec2 spot;
#endif
uniform sampler2D picture, letters;
uniform float threshold;
varying vec4 light;
#ifdef DARK
varying vec4 shade;
#endif
void main() {
#ifdef LETTERS
  vec4 c = shade.a > 0.5 ? texture2D(letters, spot) : texture2D(picture, spot);
#else
  vec4 c = texture2D(picture, spot);
#endif
#ifdef HOLES
  if (c.a * light.a <= threshold) discard;
#endif
  gl_FragColor = c * light;
#ifdef DARK
  gl_FragColor.rgb += (c.a - c.rgb) * shade.rgb;
#endif
})";

GLuint compile(GLenum kind, std::initializer_list<const char*> source) {
  const GLuint shader = glCreateShader(kind);
  glShaderSource(shader, int(source.size()), source.begin(), nullptr);
  glCompileShader(shader);
  GLint fine = 0;
  glGetShaderiv(shader, GL_COMPILE_STATUS, &fine);
  if (!fine) {
    char text[1000] = "";
    glGetShaderInfoLog(shader, sizeof text, nullptr, text);
    logf("A shader does not compile: %s", text);
  }
  return shader;
}

Program link(const char* options) {
  Program p;
  p.id = glCreateProgram();
  for (const GLuint shader :
       {compile(GL_VERTEX_SHADER, {options, vertexSource}), compile(GL_FRAGMENT_SHADER, {options, fragmentSource})}) {
    glAttachShader(p.id, shader);
    glDeleteShader(shader);  // with the program
  }
  const char* attributes[] = {"at", "from", "colour", "dark"};
  // Must come before linking to take effect; send() counts on these numbers.
  for (int i = 0; i < 4; ++i) glBindAttribLocation(p.id, i, attributes[i]);
  glLinkProgram(p.id);
  p.project = glGetUniformLocation(p.id, "project");
  p.texel = glGetUniformLocation(p.id, "texel");
  p.threshold = glGetUniformLocation(p.id, "threshold");
  p.letters = glGetUniformLocation(p.id, "letters");
  p.letterTexel = glGetUniformLocation(p.id, "letterTexel");
  return p;
}

// The rows of a canvas lie in its texture from the top, like those of any other picture.
void use(const Program& program) {
  const float turn = own.target->canvas ? -1.f : 1.f;
  const Size points = own.target->points;
  glUseProgram(program.id);
  // Maps points to GL's range from -1 to 1. With a height of 600, y = 600 becomes 1200 / 600 - 1 =
  // 1 in the window and -2 + 1 = -1 on a canvas, which turns the picture upside down.
  glUniform4f(program.project, 2 / points.w, turn * 2 / points.h, -1, -turn);
  glUniform2f(program.texel, 1.f / own.texture->w, 1.f / own.texture->h);
  if (own.marking) glUniform1f(program.threshold, own.threshold);
  if (!own.letters) return;
  glActiveTexture(GL_TEXTURE1);
  own.letters->bind();
  glActiveTexture(GL_TEXTURE0);
  glUniform1i(program.letters, 1);
  glUniform2f(program.letterTexel, 1.f / own.letters->w, 1.f / own.letters->h);
}

void setBlend(Blend blend) {
  switch (blend) {
    case Blend::normal:
    case Blend::add:
      // One formula for both: an alpha of 0 leaves all of the background, so the picture is added
      // to it.
      return glBlendFunc(GL_ONE, GL_ONE_MINUS_SRC_ALPHA);
    case Blend::screen:
      return glBlendFunc(GL_ONE_MINUS_DST_COLOR, GL_ONE);
    case Blend::replace:
      return glBlendFunc(GL_ONE, GL_ZERO);
    case Blend::erase:
      // Writes nothing of its own and dims what is there: an alpha of 0.25 leaves 0.75 of it.
      return glBlendFunc(GL_ZERO, GL_ONE_MINUS_SRC_ALPHA);
  }
}

// The window stays opaque whatever is drawn on it.
void allowColours(bool on) { glColorMask(on, on, on, on && own.target->canvas); }

// Every open cutout has a bit of the stencil for its holes.
void setStencil() {
  if (!own.target) return;
  allowColours(!own.marking);
  if (own.holes == 0) return glDisable(GL_STENCIL_TEST);
  glEnable(GL_STENCIL_TEST);
  // With 3 cutouts open, all is 7 and last is 4. Marking writes just that last bit and leaves
  // those of the outer cutouts alone.
  const GLuint all = (1u << own.holes) - 1, last = 1u << (own.holes - 1);
  glStencilMask(own.marking ? last : 0);
  if (own.marking) {
    glStencilFunc(GL_ALWAYS, int(last), last);
    glStencilOp(GL_KEEP, GL_KEEP, GL_REPLACE);
  } else {
    // Draws where no open cutout has left a mark.
    glStencilFunc(GL_EQUAL, 0, all);
  }
}

// Draws the waiting triangles in one call and starts an empty batch. Without a target, or when the
// texture's fill() says no, they are dropped.
void send() {
  if (own.indices.empty()) return;
  if (own.target && own.texture->bind()) {
    // Linked at the first drawing, as that needs a context, and again after forgetPainting().
    if (!own.plain.id) {
      own.plain = link("");
      own.dark = link("#define DARK\n");
      own.holed = link("#define HOLES\n");
      own.lettered = link("#define DARK\n#define LETTERS\n");
    }
    // Marking comes first because holes need the test against the threshold; the lettered program
    // can do dark colours too.
    use(own.marking ? own.holed : own.letters ? own.lettered : own.shaded ? own.dark : own.plain);
    setBlend(own.blend);
    // GL reads straight from the vectors here, so they must stay untouched until glDrawElements()
    // is done.
    const auto* base = reinterpret_cast<const char*>(own.vertices.data());
    const auto attribute = [&](GLuint i, int count, GLenum type, size_t offset) {
      glEnableVertexAttribArray(i);
      glVertexAttribPointer(i, count, type, type == GL_UNSIGNED_BYTE, sizeof(Vertex), base + offset);
    };
    attribute(0, 2, GL_FLOAT, offsetof(Vertex, x));
    attribute(1, 2, GL_FLOAT, offsetof(Vertex, u));
    attribute(2, 4, GL_UNSIGNED_BYTE, offsetof(Vertex, colour));
    attribute(3, 4, GL_UNSIGNED_BYTE, offsetof(Vertex, dark));
    glDrawElements(GL_TRIANGLES, int(own.indices.size()), GL_UNSIGNED_SHORT, own.indices.data());
  }
  own.vertices.clear();
  own.indices.clear();
  own.shaded = false;
  own.letters = nullptr;
}

// A text joins the pictures before it, so that a row of buttons or pieces with numbers is still one call.
bool joins(const std::shared_ptr<Texture>& texture, Blend blend) {
  // The holed program knows no second texture, and a text from the batch's own texture needs none.
  if (own.marking || blend != own.blend || texture == own.texture) return false;
  if (own.indices.empty() || own.vertices.size() > mostVertices - 32) return false;
  if (!own.letters) own.letters = texture;
  return own.letters == texture;
}

// What follows in the batch is drawn from this texture with this blending.
void choose(const std::shared_ptr<Texture>& texture, Blend blend) {
  // The same to GL, as addQuads() has set the alpha to 0, so additive and normal pictures can
  // share a batch.
  if (blend == Blend::add) blend = Blend::normal;
  if (texture != own.texture || blend != own.blend || own.vertices.size() > mostVertices - 32) {
    send();
    own.texture = texture;
    own.blend = blend;
  }
}

uint8_t byte(float part) { return uint8_t(std::clamp(part, 0.f, 1.f) * 255 + 0.5f); }

void polygon(const Vertex* corners, int count) {
  const size_t first = own.vertices.size();
  own.vertices.insert(own.vertices.end(), corners, corners + count);
  // A fan around the first corner: four corners from 8 on give 8, 9, 10 and 8, 10, 11. That holds
  // for convex shapes, and cutting along a straight edge keeps them convex.
  for (int i = 2; i < count; ++i)
    for (const size_t corner : {first, first + i - 1, first + i}) own.indices.push_back(uint16_t(corner));
}

// Cuts off what lies outside the clips. Each edge adds at most one corner; what would not fit is left as it is.
void clipped(const Vertex* quad) {
  std::array<Vertex, 16> shape, cut;
  int count = 4;
  std::copy_n(quad, 4, shape.begin());
  for (const Edge& edge : own.edges) {
    if (count == int(shape.size())) break;
    int kept = 0;
    for (int i = 0; i < count; ++i) {
      const Vertex &a = shape[i], &b = shape[(i + 1) % count];
      const float inA = edge.inside(a), inB = edge.inside(b);
      if (inA >= 0) cut[kept++] = a;
      if ((inA >= 0) == (inB >= 0)) continue;
      // The share of the way from a to the edge: 3 inside and 1 outside give 3 / 4.
      const float t = inA / (inA - inB);
      const auto mix = [t](float from, float to) { return from + (to - from) * t; };
      cut[kept++] = {mix(a.x, b.x), mix(a.y, b.y), mix(a.u, b.u), mix(a.v, b.v), a.colour, a.dark};
    }
    if (kept < 3) return;
    shape = cut;
    count = kept;
  }
  polygon(shape.data(), count);
}

void addQuads(const Matrix& place, const std::shared_ptr<Texture>& texture, std::span<const Corner> corners, Tint tint,
              Blend blend, Rgb dark, bool text) {
  // With Blend::replace even a transparent picture changes the target.
  if (!own.target || !texture || (tint.a <= 0 && blend != Blend::replace)) return;
  // Holes count the alpha that an additive picture does not write.
  const float alpha = blend == Blend::add && !own.marking ? 0 : tint.a;
  const Rgba colour{byte(tint.r * tint.a), byte(tint.g * tint.a), byte(tint.b * tint.a), byte(alpha)};
  // The last 0 stands for the batch's first texture; a text that joins sets it to 255 below.
  const Rgba shade{byte(dark.r / 255.f * tint.a), byte(dark.g / 255.f * tint.a), byte(dark.b / 255.f * tint.a), 0};
  const Size screen = own.target->points;

  for (size_t i = 0; i + 4 <= corners.size(); i += 4) {
    Vertex quad[4];
    for (int k = 0; k < 4; ++k) {
      const Vec2 at = place(corners[i + k].at);
      quad[k] = {at.x, at.y, corners[i + k].u, corners[i + k].v, colour, shade};
    }
    const auto [left, right] = std::minmax({quad[0].x, quad[1].x, quad[2].x, quad[3].x});
    const auto [low, high] = std::minmax({quad[0].y, quad[1].y, quad[2].y, quad[3].y});
    if (!(right > 0 && left < screen.w && high > 0 && low < screen.h)) continue;

    if (text && joins(texture, blend)) {
      for (Vertex& corner : quad) corner.dark.a = 255;
    } else {
      choose(texture, blend);
    }
    // After choose(), because the send() in it clears the flag.
    own.shaded |= dark != Rgb{0, 0, 0};
    const bool whole = std::all_of(own.edges.begin(), own.edges.end(), [&](const Edge& edge) {
      return std::all_of(quad, quad + 4, [&](const Vertex& corner) { return edge.inside(corner) >= 0; });
    });
    whole ? polygon(quad, 4) : clipped(quad);
  }
}

struct White : Texture {
  White() { w = h = 1; }
  bool fill(bool fresh) override {
    if (fresh) glTexImage2D(GL_TEXTURE_2D, 0, GL_RGBA, 1, 1, 0, GL_RGBA, GL_UNSIGNED_BYTE, "\xff\xff\xff\xff");
    return true;
  }
};

}  // namespace

Texture::~Texture() {
  if (onCard()) glDeleteTextures(1, &id);
}

bool Texture::bind() {
  const bool fresh = !onCard();
  if (fresh) {
    glGenTextures(1, &id);
    context = view::context();
  }
  glBindTexture(GL_TEXTURE_2D, id);
  if (fresh) {
    // OpenGL ES 2 promises textures whose sides are no powers of two only when they are clamped
    // and used without mipmaps.
    for (const GLenum side : {GL_TEXTURE_WRAP_S, GL_TEXTURE_WRAP_T})
      glTexParameteri(GL_TEXTURE_2D, side, GL_CLAMP_TO_EDGE);
    for (const GLenum filter : {GL_TEXTURE_MIN_FILTER, GL_TEXTURE_MAG_FILTER})
      glTexParameteri(GL_TEXTURE_2D, filter, GL_LINEAR);
  }
  // Called at each bind, so a texture may renew its pixels; false keeps send() from drawing.
  return fill(fresh);
}

void Painter::quads(const std::shared_ptr<Texture>& texture, std::span<const Corner> corners, Tint tint, Blend blend,
                    Rgb dark) {
  addQuads(place, texture, corners, tint, blend, dark, true);
}

// Draws a part of the untrimmed picture. With a part from 0 to 100, held pixels from 20 to 80 and
// a destination 200 wide at 0, left and right are 20 and 80 and the quad goes from 40 to 160.
void Painter::picture(const Picture& picture, Rect part, Rect into, Blend blend, Rgb dark) {
  if (!picture || part.size.w <= 0 || part.size.h <= 0) return;
  // Only what the packed rectangle holds of the part is drawn.
  const Rect& held = picture.trimmed;
  const float left = std::max(part.at.x, held.at.x), low = std::max(part.at.y, held.at.y);
  const float right = std::min(part.at.x + part.size.w, held.at.x + held.size.w);
  const float high = std::min(part.at.y + part.size.h, held.at.y + held.size.h);
  if (left >= right || low >= high) return;

  const float across = picture.packed.size.w / held.size.w, up = picture.packed.size.h / held.size.h;
  // Heights count from below in the picture and from the top in the texture, so the upper edge of
  // held gets the first packed row.
  const auto corner = [&](float x, float y) {
    return Corner{{into.at.x + (x - part.at.x) * into.size.w / part.size.w,
                   into.at.y + (y - part.at.y) * into.size.h / part.size.h},
                  picture.packed.at.x + (x - held.at.x) * across,
                  picture.packed.at.y + (held.at.y + held.size.h - y) * up};
  };
  const Corner corners[] = {corner(left, low), corner(right, low), corner(right, high), corner(left, high)};
  addQuads(place, picture.texture, corners, tint, blend, dark, false);
}

void Painter::fill(Size size, Blend blend) {
  if (!own.white) own.white = std::make_shared<White>();
  const Corner corners[] = {
      {{0, 0}, 0.5f, 0.5f}, {{size.w, 0}, 0.5f, 0.5f}, {{size.w, size.h}, 0.5f, 0.5f}, {{0, size.h}, 0.5f, 0.5f}};
  addQuads(place, own.white, corners, tint, blend, {0, 0, 0}, false);
}

// Compares upright bounds, so a turned box near a corner may count as seen; clips are not asked.
bool Painter::sees(Rect box) const {
  if (!own.target) return false;
  const float w = box.size.w, h = box.size.h;
  const Vec2 a = place(box.at), b = place(box.at + Vec2{w, 0}), c = place(box.at + Vec2{w, h}),
             d = place(box.at + Vec2{0, h});
  const auto [left, right] = std::minmax({a.x, b.x, c.x, d.x});
  const auto [low, high] = std::minmax({a.y, b.y, c.y, d.y});
  return right > 0 && left < own.target->points.w && high > 0 && low < own.target->points.h;
}

void Painter::clip(Size size) {
  const Vec2 corners[] = {place({0, 0}), place({size.w, 0}), place({size.w, size.h}), place({0, size.h})};
  const Vec2 across = corners[1] - corners[0], up = corners[3] - corners[0];
  const float area = across.x * up.y - across.y * up.x;  // below 0 where the node is mirrored
  for (int i = 0; i < 4; ++i) {
    const Vec2 from = corners[i], along = corners[(i + 1) % 4] - from;
    const float turn = area > 0 ? 1 : -1;
    // For a box at 0, 0 that is 10 wide and 5 high, the right side runs from 10, 0 along 0, 5: -5x
    // >= -50, that is x <= 10. Mirroring swaps the sides and turn swaps them back.
    const Edge edge{-along.y * turn, along.x * turn, (along.x * from.y - along.y * from.x) * turn};
    own.edges.push_back(area == 0 ? Edge{0, 0, 1} : edge);  // a box without area shows nothing
  }
}

// Takes off the latest clip, so calls must pair up with clip(). It needs no send(): what waits has
// been cut already.
void Painter::unclip() { own.edges.resize(own.edges.size() - 4); }

void Painter::beginHoles(float threshold) {
  // What waits belongs before the holes and must be drawn with the old settings.
  send();
  own.holes = std::min(own.holes + 1, mostHoles);
  own.marking = true;
  own.threshold = threshold;
  setStencil();
  // The mask set by setStencil() limits this to the new bit, so the holes of outer cutouts stay.
  if (own.target) glClear(GL_STENCIL_BUFFER_BIT);
}

void Painter::endHoles() {
  send();
  own.marking = false;
  setStencil();
}

// Comes after endHoles() and after what is drawn around the holes; from here on their bit is
// ignored.
void Painter::closeHoles() {
  send();
  --own.holes;
  setStencil();
}

void Painter::flush() { send(); }

void paintOn(const Target* target) {
  if (target == own.target) return;
  send();
  own.target = target;
  if (!target) return;
  glBindFramebuffer(GL_FRAMEBUFFER, target->frame);
  glViewport(target->x, target->y, target->w, target->h);
  glDisable(GL_DEPTH_TEST);
  glEnable(GL_BLEND);
  // The colour mask depends on whether the target is a canvas, so it is set anew with each target.
  setStencil();
}

bool paintsOn(const Target& target) { return own.target == &target; }

void wipe(Rgba colour) {
  if (!own.target) return;
  own.vertices.clear();  // it would be painted over
  own.indices.clear();
  own.letters = nullptr;
  // glClear() heeds the colour mask, so alpha must be allowed for the moment. It ignores the
  // viewport and so wipes the borders of the window too.
  glColorMask(true, true, true, true);
  const Tint c = colour;
  glClearColor(c.r * c.a, c.g * c.a, c.b * c.a, c.a);
  glClear(GL_COLOR_BUFFER_BIT);
  allowColours(true);
}

Image readBack() {
  send();
  if (!own.target) return {};
  Image image{own.target->w, own.target->h, {}};
  const size_t row = size_t(image.w) * 4;
  image.rgba.resize(row * image.h);
  glPixelStorei(GL_PACK_ALIGNMENT, 1);
  glReadPixels(own.target->x, own.target->y, image.w, image.h, GL_RGBA, GL_UNSIGNED_BYTE, image.rgba.data());
  // GL reads from the lowest row up; a canvas already lies with its top row first.
  if (!own.target->canvas)
    for (int y = 0; y < image.h / 2; ++y)
      std::swap_ranges(&image.rgba[row * y], &image.rgba[row * y] + row, &image.rgba[row * (image.h - 1 - y)]);
  for (size_t i = 0; i < image.rgba.size(); i += 4) {
    const int alpha = image.rgba[i + 3];
    // Takes the alpha back out of the colours: 64 at alpha 128 gives (16320 + 64) / 128 = 128.
    // Alpha 0 would divide by zero, and 255 changes nothing. The limit catches colours brighter
    // than their alpha, as additive pictures can leave them.
    if (alpha != 0 && alpha != 255)
      for (int k = 0; k < 3; ++k)
        image.rgba[i + k] = uint8_t(std::min(255, (image.rgba[i + k] * 255 + alpha / 2) / alpha));
  }
  return image;
}

// Drops what waits without drawing it and clears the programs, so that send() links them anew and
// paintOn() sets everything up again.
void forgetPainting() {
  own.vertices.clear();
  own.indices.clear();
  own.texture = own.letters = nullptr;
  own.target = nullptr;
  own.plain = own.dark = own.holed = own.lettered = {};
}

namespace view {

void clear() {
  if (!isOpen()) return;
  const auto [at, all] = fitted();
  // Without this the next paintOn() would see the same address and return early, leaving the old
  // viewport.
  paintOn(nullptr);  // the window may have changed its size
  own.screen = {.points = size(), .w = int(all.w), .h = int(all.h), .x = int(at.x), .y = int(at.y)};
  paintOn(&own.screen);
  wipe({0, 0, 0, 255});
}

Image read() {
  if (!isOpen()) return {};
  if (own.screen.w == 0) clear();
  paintOn(&own.screen);
  return readBack();
}

}  // namespace view
}  // namespace stage
