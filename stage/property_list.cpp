// Property lists are XML: a `plist` element that holds one value.
#include <pugixml.hpp>

#include <charconv>
#include <sstream>

#include "stage/files.h"
#include "stage/log.h"

namespace stage::files {
namespace {

constexpr int deepest = 64;  // lists within lists; more is no list of ours and would eat the stack

template <class Number>
std::optional<Value> number(std::string_view text) {
  Number value{};
  auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), value);
  if (error != std::errc() || end != text.data() + text.size()) return {};
  return value;
}

std::optional<Value> valueOf(pugi::xml_node node, int depth);

std::optional<Value> arrayOf(pugi::xml_node node, int depth) {
  Array array;
  for (auto element : node.children()) {
    auto value = valueOf(element, depth);
    if (!value) return {};
    array.push_back(std::move(*value));
  }
  return array;
}

std::optional<Value> dictOf(pugi::xml_node node, int depth) {
  Dict dict;
  for (auto key = node.first_child(); key; key = key.next_sibling()) {
    std::string name = key.child_value();
    if (key.name() != std::string_view("key")) return {};
    key = key.next_sibling();
    auto value = valueOf(key, depth);
    if (!value) return {};
    dict.insert_or_assign(std::move(name), std::move(*value));
  }
  return dict;
}

std::optional<Value> valueOf(pugi::xml_node node, int depth) {
  std::string_view type = node.name();
  if (depth > deepest) return {};
  if (type == "string") return node.child_value();
  if (type == "true") return true;
  if (type == "false") return false;
  if (type == "integer") return number<int64_t>(node.child_value());
  if (type == "real") return number<double>(node.child_value());
  if (type == "array") return arrayOf(node, depth + 1);
  if (type == "dict") return dictOf(node, depth + 1);
  return {};
}

// Length of the UTF-8 character at the start of the text, 0 when it is broken or XML cannot hold it.
size_t goodCharacter(std::string_view text) {
  auto byte = [&](size_t i) { return i < text.size() ? static_cast<uint8_t>(text[i]) : 0u; };
  unsigned lead = byte(0);
  if (lead < 0x80) return lead >= ' ' || lead == '\t' || lead == '\n' || lead == '\r';
  size_t length = lead >= 0xF0 ? 4 : lead >= 0xE0 ? 3 : 2;
  unsigned code = lead & (0x7F >> length);
  for (size_t i = 1; i < length; ++i) {
    if ((byte(i) & 0xC0) != 0x80) return 0;
    code = code << 6 | (byte(i) & 0x3F);
  }
  constexpr unsigned smallest[] = {0, 0, 0x80, 0x800, 0x10000};
  bool good = lead >= 0xC0 && lead < 0xF8 && code >= smallest[length] && code <= 0x10FFFF &&
              (code < 0xD800 || code > 0xDFFF) && code != 0xFFFE && code != 0xFFFF;
  return good ? length : 0;
}

std::string cleaned(std::string_view text) {
  std::string clean;
  clean.reserve(text.size());
  while (!text.empty()) {
    size_t length = goodCharacter(text);
    clean += text.substr(0, length);
    text.remove_prefix(std::max<size_t>(1, length));
  }
  return clean;
}

template <class Number>
std::string digitsOf(Number value) {
  char text[64];
  return {text, std::to_chars(text, text + sizeof text, value).ptr};
}

struct Writer {
  pugi::xml_node parent;

  void leaf(const char* type, const std::string& text) { parent.append_child(type).text().set(text.c_str()); }
  void operator()(const std::string& text) { leaf("string", cleaned(text)); }
  void operator()(bool truth) { parent.append_child(truth ? "true" : "false"); }
  void operator()(int64_t whole) { leaf("integer", digitsOf(whole)); }
  void operator()(double real) { leaf("real", digitsOf(real)); }
  void operator()(const Array& array) {
    Writer inner{parent.append_child("array")};
    for (const auto& value : array) inner.write(value);
  }
  void operator()(const Dict& dict) {
    Writer inner{parent.append_child("dict")};
    for (const auto& [key, value] : dict) {
      inner.leaf("key", cleaned(key));
      inner.write(value);
    }
  }
  void write(const Value& value) {
    std::visit(*this, static_cast<const std::variant<std::string, bool, int64_t, double, Array, Dict>&>(value));
  }
};

}  // namespace

std::optional<Value> readList(const std::string& path) {
  auto text = read(path);
  if (!text) {
    logf("Cannot read the list %s", path.c_str());
    return {};
  }
  pugi::xml_document document;
  // Texts stay as they are: a blank alone, a carriage return.
  constexpr unsigned options = (pugi::parse_default & ~pugi::parse_eol) | pugi::parse_ws_pcdata_single;
  auto parsed = document.load_buffer(text->data(), text->size(), options);
  std::optional<Value> value;
  if (parsed) value = valueOf(document.child("plist").first_child(), 0);
  if (!value) logf("The list %s is broken: %s", path.c_str(), parsed ? "no property list" : parsed.description());
  return value;
}

bool writeList(const std::string& path, const Value& value) {
  pugi::xml_document document;
  auto declaration = document.append_child(pugi::node_declaration);
  declaration.append_attribute("version") = "1.0";
  declaration.append_attribute("encoding") = "UTF-8";
  auto root = document.append_child("plist");
  root.append_attribute("version") = "1.0";
  Writer{root}.write(value);
  std::ostringstream text;
  document.save(text, "  ");
  return write(path, text.str());
}

}  // namespace stage::files
