/*
 * Loads font files, sets lines of text in them and keeps the drawn signs in one shared texture.
 * decodeText() makes the letters, shape() splits a line into runs by the font that has them and
 * lets HarfBuzz place the signs, and glyph() has FreeType draw a sign once and then answers from
 * the atlas. Fonts are known by their index in own.faces, which never loses an entry, so an index
 * stays valid. When the atlas starts anew, places handed out before are void and glyphEdition()
 * changes. Buffer, faces and atlas are shared without a lock, so calls must not overlap.
 */
#include "stage/font.h"

#include <GLES2/gl2.h>
#include <ft2build.h>
#include <hb-ft.h>
#include <hb.h>

#include <algorithm>
#include <map>
#include <unordered_map>

#include "stage/files.h"
#include "stage/label.h"
#include "stage/log.h"
#include "stage/utf8.h"
#include FT_FREETYPE_H
#include FT_GLYPH_H
#include FT_STROKER_H

namespace stage {
namespace {

constexpr float systemLine = 1.15f;                       // of the fonts that have a name, but no file
constexpr float roughAdvance = 0.5f, roughAscent = 0.9f;  // when there is no font at all

struct Face {
  std::string path, bytes;
  FT_Face type = nullptr;
  hb_font_t* shapes = nullptr;
  float unit = 1;  // font units make the size
};

// The texture of all drawn signs, filled row by row. It grows, and starts anew when it cannot.
struct Atlas : Texture {
  static constexpr int width = 1024, leastHeight = 256, mostHeight = 2048;
  std::vector<uint8_t> pixels;  // brightness and alpha, which are equal in premultiplied white
  std::unordered_map<uint64_t, Glyph> places;
  int x = 0, y = 0, row = 0;  // where the next sign goes
  int changedFrom = 0, changedTo = 0, onCardHeight = 0;
  int edition = 1;

  Atlas() { w = width, grow(leastHeight); }

  // The width never changes, so drawn rows stay where they are, places given out remain right, and
  // the new rows are clear.
  void grow(int height) {
    h = height;
    pixels.resize(size_t(w) * h * 2);
  }

  // False when it would not fit into the largest texture.
  bool place(int wide, int high) {
    // Leaves x and y at the free spot but does not move past it; draw() does so once the sign is
    // in. After a false the position may have moved already, so startAnew() has to follow before
    // the next try.
    if (x + wide > w) {
      y += row;
      x = row = 0;
    }
    while (y + high > h) {
      // The height doubles from 256 to at most 2048, or less where the card allows less.
      if (h * 2 > std::min(mostHeight, view::maxTextureSize())) return false;
      grow(h * 2);
    }
    row = std::max(row, high);
    return wide <= w;
  }

  void startAnew() {
    Painter().flush();  // what waits is drawn from the old places
    places.clear();
    std::fill(pixels.begin(), pixels.end(), 0);
    x = y = row = 0;
    changedFrom = 0;
    changedTo = h;
    ++edition;
  }

 protected:
  bool fill(bool fresh) override {
    const GLenum format = GL_LUMINANCE_ALPHA;
    // A grown texture needs a new image of its full height. Otherwise just the rows changed since
    // the last upload are sent, at full width, as they lie together in `pixels`.
    if (fresh || onCardHeight != h)
      glTexImage2D(GL_TEXTURE_2D, 0, format, w, h, 0, format, GL_UNSIGNED_BYTE, pixels.data());
    else if (changedFrom < changedTo)
      glTexSubImage2D(GL_TEXTURE_2D, 0, 0, changedFrom, w, changedTo - changedFrom, format, GL_UNSIGNED_BYTE,
                      &pixels[size_t(changedFrom) * w * 2]);
    onCardHeight = h;
    // An empty range: the next sign pulls both ends to its own rows by min and max.
    changedFrom = h;
    changedTo = 0;
    return true;
  }
};

// Never destroyed: the game's own statics may hold labels.
struct Fonts {
  FT_Library library = nullptr;
  hb_buffer_t* buffer = hb_buffer_create();
  std::vector<Face> faces;
  std::vector<int> fallback;
  std::map<std::string, float> ratios;
  std::map<std::string, Font> named;
  std::shared_ptr<Atlas> atlas;
  Fonts() { FT_Init_FreeType(&library); }
};
Fonts& own = *new Fonts;

// -1 when there is no such font.
int load(const std::string& name) {
  const std::string path = files::find(name);
  if (path.empty()) return -1;
  // A file is loaded once, however many names lead to it.
  for (size_t i = 0; i < own.faces.size(); ++i)
    if (own.faces[i].path == path) return int(i);
  Face face;
  face.path = path;
  face.bytes = files::read(path).value_or("");
  const auto* bytes = reinterpret_cast<const FT_Byte*>(face.bytes.data());
  // FreeType does not copy the bytes, so they must live as long as the face and are kept beside
  // it.
  const bool read = FT_New_Memory_Face(own.library, bytes, FT_Long(face.bytes.size()), 0, &face.type) == 0;
  if (!read || !FT_IS_SCALABLE(face.type)) {
    logf("%s is no font that can be used", path.c_str());
    if (read) FT_Done_Face(face.type);
    return -1;
  }
  hb_face_t* tables = hb_ft_face_create_referenced(face.type);
  face.shapes = hb_font_create(tables);
  hb_face_destroy(tables);
  face.unit = float(face.type->units_per_EM);
  // With this scale HarfBuzz answers in font units, and dividing by `unit` gives parts of the font
  // size: 600 of 1000 units are 0.6, or 12 pixels at size 20.
  hb_font_set_scale(face.shapes, face.type->units_per_EM, face.type->units_per_EM);
  own.faces.push_back(std::move(face));  // FreeType keeps pointing to the bytes: a string this long moves with them
  return int(own.faces.size()) - 1;
}

bool has(int face, char32_t letter) {
  hb_codepoint_t sign;
  return face >= 0 && hb_font_get_nominal_glyph(own.faces[face].shapes, letter, &sign);
}

// The font that draws the letter, or -1.
int faceFor(int face, char32_t letter) {
  // Many fonts lack the unbreakable blank; it must not send its run to another font or count as
  // unknown.
  if (letter == noBreak) letter = ' ';
  if (has(face, letter)) return face;
  for (const int other : own.fallback)
    if (has(other, letter)) return other;
  return -1;
}

// Letters of one font, with its kerning and ligatures.
float shapeRun(int face, std::u32string_view line, size_t from, size_t to, float x, std::vector<Letter>& into) {
  const Face& font = own.faces[face];
  hb_buffer_clear_contents(own.buffer);
  // HarfBuzz gets the whole line and the range to set, so it sees the neighbours, and each cluster
  // is an index into `line`, as used below.
  hb_buffer_add_utf32(own.buffer, reinterpret_cast<const uint32_t*>(line.data()), int(line.size()), unsigned(from),
                      int(to - from));
  // Set before the guess, which fills in just what is still open, here script and language.
  hb_buffer_set_direction(own.buffer, HB_DIRECTION_LTR);
  hb_buffer_guess_segment_properties(own.buffer);
  hb_shape(font.shapes, own.buffer, nullptr, 0);
  unsigned count = 0;
  const auto* signs = hb_buffer_get_glyph_infos(own.buffer, &count);
  const auto* places = hb_buffer_get_glyph_positions(own.buffer, &count);
  for (unsigned i = 0; i < count; ++i) {
    // A blank is not kerned: before a "V" it would all but vanish.
    const bool blank = line[signs[i].cluster] == ' ';
    const float advance =
        float(blank ? hb_font_get_glyph_h_advance(font.shapes, signs[i].codepoint) : places[i].x_advance) / font.unit;
    into.push_back({face, signs[i].codepoint, x + float(places[i].x_offset) / font.unit,
                    float(places[i].y_offset) / font.unit, advance, blank});
    x += advance;
  }
  return x;
}

FT_Glyph outlineOf(const Face& face, unsigned sign, float size, float outline) {
  // FreeType counts in 64ths of a point, and at 72 dots per inch a point is a pixel: size 20
  // becomes 1280.
  FT_Set_Char_Size(face.type, 0, FT_F26Dot6(size * 64), 72, 72);
  FT_Glyph shape = nullptr;
  if (FT_Load_Glyph(face.type, sign, FT_LOAD_NO_HINTING | FT_LOAD_NO_BITMAP)) return nullptr;
  if (FT_Get_Glyph(face.type->glyph, &shape)) return nullptr;
  FT_Stroker stroker = nullptr;
  if (outline > 0 && FT_Stroker_New(own.library, &stroker) == 0) {
    FT_Stroker_Set(stroker, FT_Fixed(outline * 64), FT_STROKER_LINECAP_ROUND, FT_STROKER_LINEJOIN_ROUND, 0);
    // Takes the outer border, so the shape is the sign grown by `outline` pixels on every side,
    // its inside included. The old shape is freed here; the caller frees the one returned.
    FT_Glyph_StrokeBorder(&shape, stroker, false, true);
    FT_Stroker_Done(stroker);
  }
  return shape;
}

// Clears the pixels that the sign itself covers wholly; those at its edge stay, so that no seam shows.
void hollowOut(const FT_BitmapGlyphRec& outline, const Face& face, unsigned sign, float size) {
  FT_Glyph shape = outlineOf(face, sign, size, 0);
  if (!shape) return;
  if (FT_Glyph_To_Bitmap(&shape, FT_RENDER_MODE_NORMAL, nullptr, true) == 0) {
    const auto& letter = *reinterpret_cast<FT_BitmapGlyph>(shape);
    const FT_Bitmap &from = letter.bitmap, &to = outline.bitmap;
    for (unsigned y = 0; y < from.rows; ++y) {
      for (unsigned x = 0; x < from.width; ++x) {
        // Both pictures are measured from where the sign stands. With left 2 and top 10 for the
        // letter, -1 and 13 for the outline, its first pixel falls on column 3, row 3. A negative
        // result wraps to a huge number and fails the test below.
        const unsigned toX = x + letter.left - outline.left, toY = y + outline.top - letter.top;
        if (from.buffer[y * from.pitch + x] == 255 && toX < to.width && toY < to.rows)
          to.buffer[toY * to.pitch + toX] = 0;
      }
    }
  }
  FT_Done_Glyph(shape);
}

Glyph draw(const Face& face, unsigned sign, float size, float outline, bool hollow) {
  FT_Glyph shape = outlineOf(face, sign, size, outline);
  if (!shape) return {};
  Glyph glyph;
  if (FT_Glyph_To_Bitmap(&shape, FT_RENDER_MODE_NORMAL, nullptr, true) == 0) {
    const auto* drawn = reinterpret_cast<FT_BitmapGlyph>(shape);
    if (hollow) hollowOut(*drawn, face, sign, size);
    const FT_Bitmap& from = drawn->bitmap;
    Atlas& atlas = *own.atlas;
    const int w = int(from.width) + 2, h = int(from.rows) + 2;  // a clear edge, for smooth borders
    // A blank has no pixels. It takes no room and yields a Glyph of width 0, which glyph() stores
    // like any other.
    bool fits = from.width > 0 && from.rows > 0;
    if (fits && !atlas.place(w, h)) {
      // One new start is enough: a sign that does not fit into the empty texture is left undrawn.
      atlas.startAnew();
      fits = atlas.place(w, h);
    }
    if (fits) {
      for (unsigned y = 0; y < from.rows; ++y) {
        uint8_t* to = &atlas.pixels[(size_t(atlas.y + 1 + int(y)) * atlas.w + atlas.x + 1) * 2];
        for (unsigned x = 0; x < from.width; ++x, to += 2) to[0] = to[1] = from.buffer[int(y) * from.pitch + int(x)];
      }
      // The corner includes the clear edge: a sign with top 10 and 12 rows reaches down to -2, h
      // is 14, and the corner lies at 10 + 1 - 14 = -3.
      glyph = {{float(drawn->left - 1), float(drawn->top + 1 - h)}, float(atlas.x), float(atlas.y), float(w), float(h)};
      atlas.changedFrom = std::min(atlas.changedFrom, atlas.y);
      atlas.changedTo = std::max(atlas.changedTo, atlas.y + h);
      atlas.x += w;
    }
  }
  FT_Done_Glyph(shape);
  return glyph;
}

}  // namespace

Font fontOf(const std::string& name) {
  if (const auto known = own.named.find(name); known != own.named.end()) return known->second;
  int face = load(name);
  const bool file = face >= 0;
  // A name with a dot is taken for a file name, whose absence is worth a log line; other names
  // quietly get the first fallback font.
  if (!file && name.find('.') != name.npos) log("There is no font " + name);
  if (!file && !own.fallback.empty()) face = own.fallback[0];
  Font font{face, systemLine, roughAscent, systemLine - roughAscent};
  if (face >= 0) {
    const FT_Face type = own.faces[face].type;
    const float unit = own.faces[face].unit;
    font.ascent = type->ascender / unit;
    // FreeType's descender is negative below the line, `descent` is positive: -250 of 1000 units
    // give 0.25.
    font.descent = -type->descender / unit;
    if (file) font.line = type->height / unit;
  }
  if (const auto ratio = own.ratios.find(name); ratio != own.ratios.end()) font.line = ratio->second;
  return own.named[name] = font;
}

void markUnknown(int face, std::u32string& letters) {
  for (char32_t& letter : letters) {
    // ASCII stays as it is, which also keeps the question mark itself from being looked up.
    if (letter < 0x80 || face < 0 || faceFor(face, letter) >= 0) continue;
    // Joiners, marks of direction and choices of a variant have no picture of their own.
    const auto kind = hb_unicode_general_category(hb_unicode_funcs_get_default(), letter);
    if (kind != HB_UNICODE_GENERAL_CATEGORY_FORMAT && kind != HB_UNICODE_GENERAL_CATEGORY_NON_SPACING_MARK)
      letter = '?';
  }
}

void shape(int face, std::u32string_view line, std::vector<Letter>& into) {
  float x = 0;
  if (face < 0) {
    for (const char32_t letter : line) {
      into.push_back({-1, 0, x, 0, roughAdvance, letter == ' '});
      x += roughAdvance;
    }
    return;
  }
  for (size_t from = 0; from < line.size();) {
    // Each run reaches as far as one font draws the letters, and x goes on from run to run.
    // Letters that no font has are skipped and take no room, unless markUnknown() has replaced
    // them before.
    const int drawer = faceFor(face, line[from]);
    size_t to = from + 1;
    while (to < line.size() && faceFor(face, line[to]) == drawer) ++to;
    if (drawer >= 0) x = shapeRun(drawer, line, from, to, x, into);
    from = to;
  }
}

std::u32string decodeText(std::string_view utf8) {
  std::u32string letters;
  letters.reserve(utf8.size());
  while (!utf8.empty()) {
    char32_t letter;
    const size_t length = firstLetter(utf8, letter);
    // A broken character has length 0; one byte is dropped, so the loop moves on and comes to its
    // end.
    utf8.remove_prefix(std::max<size_t>(length, 1));
    if (length == 0) continue;
    letters += letter == U'\u202f' ? noBreak : letter == '\t' ? U' ' : letter;
  }
  return letters;
}

int letters(std::string_view utf8) { return int(decodeText(utf8).size()); }

Glyph glyph(int face, unsigned sign, float size, float outline, bool hollow) {
  if (face < 0) return {};
  glyphs();
  // Lengths are told apart in 64ths of a pixel: 20.5 gives 1312. The upper limit gives 1023 * 64 =
  // 65472, which still fits the 16 bits that each length has in the key.
  const auto part = [](float pixels) { return uint64_t(std::clamp(pixels, 0.f, 1023.f) * 64); };
  const uint64_t key =
      uint64_t(hollow) << 63 | uint64_t(face) << 48 | uint64_t(sign) << 32 | part(size) << 16 | part(outline);
  if (const auto known = own.atlas->places.find(key); known != own.atlas->places.end()) return known->second;
  const Glyph drawn = draw(own.faces[face], sign, size, outline, hollow);
  return own.atlas->places[key] = drawn;
}

const std::shared_ptr<Texture>& glyphs() {
  // A reference is returned, so the pointer to the base type needs a lasting place of its own; one
  // converted from own.atlas on the way out would be gone at once.
  static auto& texture = *new std::shared_ptr<Texture>;
  if (!own.atlas) texture = own.atlas = std::make_shared<Atlas>();
  return texture;
}

int glyphEdition() { return own.atlas ? own.atlas->edition : 0; }

void fonts::setFallback(std::vector<std::string> files) {
  own.fallback.clear();
  // Known names may have been given a font from the old list, so they are looked up anew.
  own.named.clear();
  for (const std::string& file : files)
    if (const int face = load(file); face >= 0) own.fallback.push_back(face);
}

void fonts::setLineRatio(const std::string& font, float timesSize) {
  own.ratios[font] = timesSize;
  own.named.erase(font);
}

// Faces and drawn signs stay, as letters already set refer to faces by index.
void fonts::reset() {
  own.fallback.clear();
  own.named.clear();
  own.ratios.clear();
}

}  // namespace stage
