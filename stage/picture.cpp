#include "stage/picture.h"

#include <GLES2/gl2.h>
#include <SDL.h>
#include <SDL_image.h>

#include <algorithm>
#include <deque>
#include <filesystem>
#include <map>
#include <unordered_map>

#include "core/discreet.h"
#include "stage/files.h"
#include "stage/log.h"
#include "stage/log_once.h"
#include "stage/paint.h"
#include "stage/tree.h"
#include "stage/worker.h"

namespace stage {
namespace {

using Pixels = std::shared_ptr<SDL_Surface>;  // four bytes each, colours premultiplied

// Null when the file is missing, broken or incomplete.
Pixels decode(const std::string& path) {
  const auto bytes = files::read(path);
  if (!bytes) return nullptr;
  SDL_Surface* surface = IMG_Load_RW(SDL_RWFromConstMem(bytes->data(), int(bytes->size())), 1);
  if (surface && surface->format->format != SDL_PIXELFORMAT_RGBA32) {
    SDL_Surface* other = surface;
    surface = SDL_ConvertSurfaceFormat(other, SDL_PIXELFORMAT_RGBA32, 0);
    SDL_FreeSurface(other);
  }
  if (!surface) return nullptr;
  // In place, as large pictures take longer to copy than to change. Rows of four bytes a pixel have no gaps.
  auto* pixel = static_cast<uint8_t*>(surface->pixels);
  for (int i = surface->w * surface->h; i > 0; --i, pixel += 4)
    for (int k = 0; k < 3; ++k) {
      const unsigned product = pixel[k] * pixel[3] + 128;
      pixel[k] = uint8_t((product + (product >> 8)) >> 8);  // the product / 255, rounded
    }
  return {surface, SDL_FreeSurface};
}

// What tells whether a file is still the one that was read.
struct Stamp {
  std::filesystem::file_time_type time;
  uintmax_t size = 0;
  bool operator==(const Stamp&) const = default;
  static Stamp of(const std::string& path) {
    std::error_code none;
    return {std::filesystem::last_write_time(path, none), std::filesystem::file_size(path, none)};
  }
};

// A downloaded picture is named after somebody's id.
std::string forTheLog(const std::string& path) {
  const std::string folder = files::writable();
  const bool downloaded = path.starts_with(folder) && path.find('/', folder.size()) == path.npos;
  return downloaded ? folder + discreet(path.substr(folder.size())) : path;
}

struct FileTexture : Texture {
  std::string name, path;
  Stamp stamp;
  Pixels pixels;  // waiting for the graphics card
  bool broken = false, unpacking = false;

  void take(Pixels picture) {
    broken = !picture || std::max(picture->w, picture->h) > view::maxTextureSize();
    if (broken) return logOnce(forTheLog(path) + " is no picture that can be shown");
    w = picture->w;
    h = picture->h;
    if (view::isOpen()) pixels = std::move(picture);
  }

 protected:
  bool fill(bool fresh) override {
    if (!fresh) return !broken;
    if (!pixels) take(decode(path));
    if (broken) return false;
    glTexImage2D(GL_TEXTURE_2D, 0, GL_RGBA, w, h, 0, GL_RGBA, GL_UNSIGNED_BYTE, pixels->pixels);
    pixels = nullptr;
    return true;
  }
};
using FileTexturePtr = std::shared_ptr<FileTexture>;

struct Hash {
  using is_transparent = void;
  size_t operator()(std::string_view text) const { return std::hash<std::string_view>()(text); }
};

struct Sheet {
  std::string list;
  std::unordered_map<std::string, Picture, Hash, std::equal_to<>> frames;
};

struct Request {
  int number;
  FileTexturePtr texture;  // null for a missing file
  std::function<void()> done;
  bool ready;
  unsigned from = Tree::frame + 1;  // the first frame in which it may be told
};

// Never destroyed: the game's own statics may hold pictures.
struct Pictures {
  std::vector<Sheet> sheets;
  std::map<std::string, std::weak_ptr<FileTexture>> known;  // by path
  std::map<std::string, FileTexturePtr> held;               // by the name given to load()
  std::deque<Request> requests;
  int lastRequest = 0;
  bool reporting = false;
  Worker decoder;
};
Pictures& own = *new Pictures;

// Null when there is no such file.
FileTexturePtr textureOf(const std::string& name) {
  const std::string path = files::find(name);
  if (path.empty()) return nullptr;
  auto& known = own.known[path];
  const Stamp stamp = Stamp::of(path);
  FileTexturePtr texture = known.lock();
  if (!texture || texture->stamp != stamp) {
    texture = std::make_shared<FileTexture>();
    texture->name = name;
    texture->path = path;
    texture->stamp = stamp;
    known = texture;
  }
  return texture;
}

// "x y w h left top W H": the packed rectangle from the texture's upper left corner, and where it lies in the
// untrimmed picture.
bool readFrame(std::string_view text, Picture& into) {
  const auto n = files::numbers(text);
  if (n.size() < 8 || !std::ranges::all_of(n, [](float number) { return number >= 0; })) return false;
  const float points = 1 / view::contentScale();
  into.packed = {{n[0], n[1]}, {n[2], n[3]}};
  into.trimmed = {{n[4] * points, (n[7] - n[5] - n[3]) * points}, {n[2] * points, n[3] * points}};
  into.whole = {n[6] * points, n[7] * points};
  return true;
}

void report();

void reportSoon() {
  if (!own.reporting) post(report);
  own.reporting = true;
}

// Tells the requests of earlier frames whose pictures are ready, in order. At most one picture a frame goes to the
// graphics card, since a large one takes longer than a frame.
void report() {
  own.reporting = false;
  bool sent = false;
  const auto ready = [] { return !own.requests.empty() && own.requests.front().ready; };
  while (ready() && own.requests.front().from <= Tree::frame) {
    const auto& texture = own.requests.front().texture;
    if (texture && texture->pixels) {
      if (sent) break;
      sent = true;
      texture->bind();
    }
    const auto done = std::move(own.requests.front().done);
    own.requests.pop_front();
    if (done) done();
  }
  if (ready()) reportSoon();
}

void decoded(int request, Pixels pixels) {
  for (Request& r : own.requests) {
    if (r.number != request) continue;
    r.texture->unpacking = false;
    if (!r.texture->onCard()) r.texture->take(std::move(pixels));
    r.ready = true;
    return reportSoon();
  }
}

}  // namespace

void tellMissing(std::string_view picture) { logOnce("There is no picture " + std::string(picture)); }

Picture Picture::named(std::string_view frame) {
  for (auto sheet = own.sheets.rbegin(); sheet != own.sheets.rend(); ++sheet)
    if (const auto found = sheet->frames.find(frame); found != sheet->frames.end()) return found->second;
  return {};
}

Picture Picture::file(const std::string& name) {
  const auto texture = textureOf(name);
  if (texture && texture->w == 0 && !texture->broken) texture->take(decode(texture->path));
  if (!texture) tellMissing(name);
  if (!texture || texture->broken) return {};
  Picture picture;
  const float w = float(texture->w), h = float(texture->h), points = 1 / view::contentScale();
  picture.texture = texture;
  picture.packed = {{}, {w, h}};
  picture.whole = {w * points, h * points};
  picture.trimmed = {{}, picture.whole};
  picture.title = std::make_shared<std::string>(name);
  return picture;
}

const std::string& Picture::name() const {
  static const std::string& none = *new std::string;
  return title ? *title : none;
}

bool sheets::add(const std::string& list, const std::string& texture) {
  if (has(list)) return true;
  const auto frames = files::readList(files::find(list));
  const auto* rows = frames ? std::get_if<Dict>(&*frames) : nullptr;
  const auto picture = textureOf(texture);
  if (!rows || !picture) {
    logOnce("The sheet " + list + " cannot be used: no " + (rows ? texture : "list"));
    return false;
  }
  Sheet sheet{list, {}};
  for (const auto& [name, row] : *rows) {
    Picture frame;
    const auto* text = std::get_if<std::string>(&row);
    if (!text || !readFrame(*text, frame)) {
      logOnce(list + ": the frame " + name + " cannot be read");
      continue;
    }
    frame.texture = picture;
    frame.title = std::make_shared<std::string>(name);
    sheet.frames.emplace(name, std::move(frame));
  }
  own.sheets.push_back(std::move(sheet));
  return true;
}

bool sheets::has(const std::string& list) {
  return std::any_of(own.sheets.begin(), own.sheets.end(), [&](const Sheet& sheet) { return sheet.list == list; });
}

void sheets::remove(const std::string& list) {
  std::erase_if(own.sheets, [&](const Sheet& sheet) { return sheet.list == list; });
}

void textures::load(const std::string& file, std::function<void()> done) {
  const auto texture = textureOf(file);
  if (texture)
    own.held[file] = texture;
  else
    tellMissing(file);
  // Two requests for one file need one decoding: they are told in order.
  const bool isUnpacked = texture && (texture->onCard() || texture->pixels);
  const bool inBackground = texture && view::hasWindow() && !isUnpacked && !texture->unpacking;
  own.requests.push_back({++own.lastRequest, texture, std::move(done), !inBackground});
  if (!inBackground) return reportSoon();
  texture->unpacking = true;
  own.decoder.add([request = own.lastRequest, path = texture->path] {
    post([request, pixels = decode(path)] { decoded(request, pixels); });
  });
}

void textures::remove(const std::string& file) { own.held.erase(file); }

std::string textures::describe() {
  std::string text;
  size_t sum = 0;
  for (const auto& [path, known] : own.known) {
    const auto texture = known.lock();
    if (!texture) continue;
    const size_t kilobytes = size_t(texture->w) * texture->h * 4 / 1024;
    sum += kilobytes;
    text += texture->name + ": " + std::to_string(texture->w) + " x " + std::to_string(texture->h) + ", " +
            std::to_string(kilobytes) + " KB\n";
  }
  return text + "together " + std::to_string(sum) + " KB\n";
}

void textures::reset() {
  own.sheets.clear();
  own.known.clear();
  own.held.clear();
  own.requests.clear();
  own.reporting = false;
}

}  // namespace stage
