// Property lists are XML: a `plist` element that holds one value.
#include <pugixml.hpp>

#include <algorithm>
#include <charconv>

#include "core/words.h"
#include "stage/files.h"
#include "stage/log_once.h"
#include "stage/utf8.h"

namespace stage::files {
namespace {

constexpr int deepest = 64;  // lists within lists; more is no list of ours and would eat the stack

std::optional<Value> real(std::string_view text) {
  const auto value = takeDouble(text);
  if (!value || !text.empty()) return {};
  return *value;
}

std::optional<Value> integer(std::string_view text) {
  int64_t value = 0;
  auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), value);
  if (error != std::errc() || end != text.data() + text.size()) return {};
  return value;
}

// Length of the character at the start of the text, 0 when it is broken or XML cannot hold it.
size_t goodCharacter(std::string_view text) {
  char32_t letter;
  const size_t length = firstLetter(text, letter);
  if (length == 0 || letter == 0xFFFE || letter == 0xFFFF) return 0;
  return letter >= ' ' || letter == '\t' || letter == '\n' || letter == '\r' ? length : 0;
}

bool isGood(std::string_view text) {
  while (const size_t length = text.empty() ? 0 : goodCharacter(text)) text.remove_prefix(length);
  return text.empty();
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

// The entries of a dictionary, in which no damaged key takes the place of another. The writer sorts them, so of two
// that are alike the one out of order is damaged.
class Entries {
 public:
  void add(std::string name, Value value) {
    if (isGood(name) && (name > nameBefore || !dict.contains(name))) dict.insert_or_assign(name, std::move(value));
    nameBefore = std::move(name);
  }
  Dict take() { return std::move(dict); }

 private:
  Dict dict;
  std::string nameBefore;
};

std::optional<Value> dictOf(pugi::xml_node node, int depth) {
  Entries entries;
  for (auto key = node.first_child(); key; key = key.next_sibling()) {
    std::string name = key.child_value();
    if (key.name() != std::string_view("key")) return {};
    key = key.next_sibling();
    auto value = valueOf(key, depth);
    if (!value) return {};
    entries.add(std::move(name), std::move(*value));
  }
  return entries.take();
}

std::optional<Value> valueOf(pugi::xml_node node, int depth) {
  std::string_view type = node.name();
  if (depth > deepest) return {};
  if (type == "string") return node.child_value();
  if (type == "true") return true;
  if (type == "false") return false;
  if (type == "integer") return integer(node.child_value());
  if (type == "real") return real(node.child_value());
  if (type == "array") return arrayOf(node, depth + 1);
  if (type == "dict") return dictOf(node, depth + 1);
  return {};
}

// Written by hand: settings are flushed often, and building a document first takes many times as long.
struct Writer {
  std::string out;

  void text(std::string_view raw) {
    for (;;) {
      auto special = std::ranges::find_if(
          raw, [](char c) { return static_cast<signed char>(c) < ' ' || c == '<' || c == '>' || c == '&'; });
      out.append(raw.begin(), special);
      raw.remove_prefix(special - raw.begin());
      if (raw.empty()) return;
      size_t length = goodCharacter(raw);
      switch (length ? raw[0] : 0) {
        case 0:
          length = 1;
          break;  // left out
        case '<':
          out += "&lt;";
          break;
        case '>':
          out += "&gt;";
          break;
        case '&':
          out += "&amp;";
          break;
        case '\r':
          out += "&#13;";
          break;  // readers take a bare one for a line feed
        default:
          out.append(raw, 0, length);
      }
      raw.remove_prefix(length);
    }
  }

  template <class Content>
  void element(std::string_view type, Content content) {
    out.append("<").append(type).append(">");
    content();
    out.append("</").append(type).append(">\n");
  }

  template <class Number>
  void number(std::string_view type, Number value) {
    char digits[64];
    element(type, [&] { out.append(digits, std::to_chars(digits, digits + sizeof digits, value).ptr); });
  }

  void operator()(const std::string& value) {
    element("string", [&] { text(value); });
  }
  void operator()(bool value) { out += value ? "<true/>\n" : "<false/>\n"; }
  void operator()(int64_t value) { number("integer", value); }
  void operator()(double value) { number("real", value); }
  void operator()(const Array& array) {
    element("array", [&] {
      for (const auto& value : array) write(value);
    });
  }
  void operator()(const Dict& dict) {
    element("dict", [&] {
      for (const auto& [key, value] : dict) {
        element("key", [&] { text(key); });
        write(value);
      }
    });
  }
  void write(const Value& value) { std::visit(*this, static_cast<const Value::variant&>(value)); }
};

bool load(pugi::xml_document& document, std::string_view text) {
  // Texts stay as they are: a blank alone, a carriage return.
  constexpr unsigned options = (pugi::parse_default & ~pugi::parse_eol) | pugi::parse_ws_pcdata_single;
  return document.load_buffer(text.data(), text.size(), options);
}

// Every key of a damaged list that is whole and has a whole plain value behind it.
Dict entriesLeft(std::string_view text) {
  Entries entries;
  for (size_t key = text.find("<key>"); key != text.npos; key = text.find("<key>", key + 1)) {
    pugi::xml_document entry;
    size_t end = key;
    for (int tags = 1; tags <= 4 && (end = text.find('>', end + 1)) != text.npos; ++tags) {  // a truth has three
      if (tags < 3 || !load(entry, text.substr(key, end + 1 - key))) continue;
      if (const auto one = dictOf(entry, 0)) {
        for (const auto& [name, value] : std::get<Dict>(*one)) entries.add(name, value);
      }
      break;
    }
  }
  return entries.take();
}

// Either of the two tags between them parts two records.
Array recordsLeft(std::string_view text) {
  Array records;
  for (const std::string& piece : splitWords(text, "dict>")) {
    if (Dict record = entriesLeft(piece); !record.empty()) records.emplace_back(std::move(record));
  }
  return records;
}

}  // namespace

std::optional<Value> readList(const std::string& path) {
  const auto text = read(path);
  auto list = text ? listFromText(*text) : std::nullopt;
  if (!list) logOnce(text ? "The list " + path + " is broken" : "Cannot read the list " + path);
  return list;
}

std::optional<Dict> readKept(const std::string& path, const char* records) {
  if (isMissing(path)) return Dict{};
  const auto text = read(path);
  if (!text) return {};
  auto list = listFromText(*text);
  auto* dict = list ? std::get_if<Dict>(&*list) : nullptr;
  if (dict && (!records || dict->contains(records))) return std::move(*dict);
  Dict left = records ? Dict{{records, recordsLeft(*text)}} : entriesLeft(*text);
  replaceDamaged(path, listToText(left));  // or else at the next reading
  return left;
}

std::vector<float> numbers(std::string_view row) {
  std::vector<float> all;
  while (const auto number = takeDouble(row)) all.push_back(float(*number));
  return all;
}

bool writeList(const std::string& path, const Value& value) { return write(path, listToText(value)); }

std::string listToText(const Value& value) {
  Writer writer{"<?xml version=\"1.0\" encoding=\"UTF-8\"?>\n<plist version=\"1.0\">\n"};
  writer.write(value);
  writer.out += "</plist>\n";
  return std::move(writer.out);
}

std::optional<Value> listFromText(std::string_view text) {
  pugi::xml_document document;
  if (!load(document, text)) return {};
  return valueOf(document.child("plist").first_child(), 0);
}

}  // namespace stage::files
