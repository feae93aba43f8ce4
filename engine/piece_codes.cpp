/*
 * Translates pieces between packed codes and text, and works out the property bits that a piece
 * has on its cell. A code holds up to four characters, the first in the lowest byte, and a count
 * is a row of six-bit fields, the first one lowest. Text is read through readspec, api2ic and
 * str2ic and written by letters, charsz and writespec, while ic2vantorel first swaps codes for
 * those the scene uses. icprop joins the bits of the piece with those of its covers. Lines are
 * built by composev, which serves both compose and callbackf.
 */
#include <charconv>
#include <cstdarg>

#include "engine/glogic.h"

namespace {

// The marks of coloured pieces, and what a piece with the mark can do.
struct markprop {
  char mark;
  uint32_t prop;
};
constexpr markprop markprops[] = {{0, 0x82b00},      {'+', 0x86b00},  {'-', 0x92b00},    {'|', 0xa2b00},
                                  {'@', 0xc2b00},    {'~', 0x182b00}, {'&', 0x882b00},   {'%', 0x2082b00},
                                  {'_', 0x20082b00}, {'=', 0x6b00},   {'\'', 0x400ab00}, {'`', 0x400ab00}};

constexpr uint32_t unlisted = 0x1100;

// The colour adds one low bit, counted from 'a': a plain 'c' gives 0x82b00 | 4 = 0x82b04. '?' has
// no colour bit. The caller must have checked the first letter, or the shift would be out of
// range.
uint32_t colouredprop(ic code) {
  for (const markprop& row : markprops)
    if (row.mark == second(code)) return row.prop | (first(code) == '?' ? 0 : 1u << (first(code) - 'a'));
  return unlisted;
}

// "egga" to "eghh", "egg@" and the like: five families of nine.
bool eggcode(ic code) {
  // The last test shuts out the characters between '@' and 'a', such as 'A', which the range alone
  // would let through.
  char family = char(code >> 16 & 0xff), colour = char(code >> 24);
  return (code & 0xffff) == "eg"_ic && family >= 'g' && family <= 'k' && colour >= '@' && colour <= 'h' &&
         (colour == '@' || colour >= 'a');
}

uint32_t layer1prop(ic code, bool underice) {
  if (!code) return bit::empty;
  // Short codes with a colour letter are settled here and do not get as far as the list below.
  if (shortcode(code) && (colourletter(first(code)) || first(code) == '?')) return colouredprop(code);
  switch (code) {
    case '^':
      return 0x82200;
    case 'g':
    case 'k':
    case 'n':
    case 'o':
    case hidden::trialpiece:
    case hidden::unmade:
    case hidden::placeholder:
    case "cbb"_ic:
    case "matr"_ic:
      return 0x2200;
    case "comb"_ic:
      return 0x40002200;
    case "golm"_ic:
      // Under ice this piece and the next lack the bit 0x400.
      return underice ? 0x2200 : 0x2600;
    case "golw"_ic:
      return underice ? 0x3000 : 0x3400;
    case '!':
    case '#':
    case '$':
    case '%':
    case "ki"_ic:
    case "kj"_ic:
    case "hive"_ic:
    case "hivg"_ic:
    case "home"_ic:
    case "iccr"_ic:
    case "mosh"_ic:
    case "quad"_ic:
      return 0x3000;
    case 'v':
      return 0x4003400;
    case "cook"_ic:
    case "flow"_ic:
    case "magn"_ic:
    case "pump"_ic:
    case "tote"_ic:
    case "totf"_ic:
    case "tree"_ic:
      return 0x4001100;
    case "daen"_ic:
    case "dama"_ic:
    case "ston"_ic:
      return 0x4003000;
    case "weba"_ic:
    case "webb"_ic:
    case "webc"_ic:
      return 0;
  }
  return eggcode(code) ? 0x8003000 : unlisted;
}

// Bits that a cover adds to the piece beneath it. The ice and "be" group also freezes; a cover
// that is not listed adds nothing.
uint32_t coverprop(ic code) {
  switch (code) {
    case "ice"_ic:
    case "icea"_ic:
    case "iceb"_ic:
    case "icec"_ic:
    case "iced"_ic:
    case "icee"_ic:
    case "bef"_ic:
    case "bee"_ic:
      return bit::frozen | bit::immovable | bit::held;
    case "web"_ic:
    case "weba"_ic:
    case "webb"_ic:
    case "webc"_ic:
    case "webd"_ic:
    case 'p':
    case 's':
    case '/':
    case hidden::startcover:
    case hidden::startblock:
    case hidden::stopblock:
      return bit::immovable | bit::held;
  }
  return 0;
}

}  // namespace

// Layers can add bits but not remove them; the one exception is "ice" itself, which layer1prop is
// told about beforehand. "icea" to "icee" do not count for that.
uint32_t icprop(ic code1, ic code3, ic code4, iccount count1) {
  uint32_t prop = layer1prop(code1, code3 == "ice"_ic);
  if (code3) prop |= coverprop(code3);
  if (code4 == ':') prop |= bit::held;
  if (count1) prop |= bit::counted;
  return prop;
}

void glogic::makepropreal() {
  for (int c = 0; c < ncells; ++c) makeprop(c);
}

// Digits and commas are left out of the code and make up the count: "a3,5" gives 'a' and 3 + (5 <<
// 6) = 323. A number above 63 runs on into the next field, so "a323" reads the same, and that is
// the form writespec uses.
iccount str2ic(ic& code, iccount& count, std::string_view text) {
  auto digit = [](char letter) { return letter >= '0' && letter <= '9'; };
  code = 0;
  for (size_t i = 0; i < text.size() && i < 4; ++i)
    if (text[i] != ',' && !digit(text[i])) code |= ic(uint8_t(text[i])) << 8 * i;

  uint32_t fields = 0, number = 0;
  int shift = 0;
  auto store = [&] {
    // Shifting by 32 or more is undefined, so fields from the seventh on are dropped.
    if (shift < 32) fields |= number << shift;
    shift += 6;
    number = 0;
  };
  for (char letter : text) {
    if (letter == ' ') break;
    if (letter == ',') store();
    if (digit(letter)) number = number * 10 + uint32_t(letter - '0');
  }
  // The last number has no comma behind it to store it.
  store();
  return count = iccount(fields);
}

std::string_view api2ic(ic& code, iccount& count, std::string_view text) {
  std::string item;
  size_t at = 0;
  if (text.starts_with('(')) {
    at = std::min(text.find(')'), text.size());
    item = text.substr(0, at++);
  } else {
    item = text.substr(0, ++at);
    // Signs joined by '<' belong to one piece: of "a<=<3b" the item is "a=3" and "b" is left for
    // the next call.
    for (; at < text.size() && text[at] == '<'; at += 2) item += text.substr(at + 1, 1);
  }
  str2ic(code, count, item);
  // A '<' at the very end carries the position past the text, where substr would throw.
  return text.substr(std::min(at, text.size()));
}

std::vector<piece> readspec(std::string_view text) {
  std::vector<piece> items;
  // Each round uses up at least one character, so the loop ends; what follows the 256th piece is
  // ignored.
  while (!text.empty() && items.size() < 256) {
    piece& item = items.emplace_back();
    text = api2ic(item.code, item.count, text);
  }
  return items;
}

// Writes the count as one decimal number, whatever its fields: 'a' with 12 becomes "a<1<2".
std::string writespec(const std::vector<piece>& pieces) {
  std::string out;
  for (const piece& item : pieces) {
    std::string signs = letters(item.code);
    if (item.count > 0) {
      std::string digits = std::to_string(item.count);
      signs += digits.substr(digits.size() - std::min<size_t>(digits.size(), 3));
    }
    for (size_t i = 0; i < signs.size(); ++i) {
      if (i) out += '<';
      out += signs[i];
    }
  }
  return out;
}

void cemitter::set(std::string_view spec) {
  // The pieces are read from the shortened text, so both members agree.
  text = spec.substr(0, 255);
  items = readspec(text);
}

// Some marks outweigh the colour and others do not: "a@" becomes '@', "a+" becomes 'a', and "a~"
// stays as it is.
ic collectfilt(ic code) {
  if (oneof(second(code), "%&@_")) return ic(second(code));
  if (oneof(second(code), "+-|")) return withsecond(code, 0);
  return code;
}

ic baseofic(ic code) {
  bool plain = !second(code) || oneof(second(code), "%&+-@_|~");
  return shortcode(code) && plain && colourletter(first(code)) ? first(code) : 0;
}

// The six codes listed are exact ones: '=' by itself passes, but a coloured piece with that mark
// does not, because baseofic gives 0 for it.
bool takesjam(ic code) {
  if (!code || baseofic(code)) return true;
  for (ic special : {"^"_ic, "cbb"_ic, "'"_ic, "`"_ic, "+"_ic, "="_ic})
    if (code == special) return true;
  return false;
}

bool couldbenullid(ic code) {
  return !code || code == hidden::startcover || code == "dama"_ic || code == "daen"_ic || code == "matr"_ic;
}

// Several codes share one result, so there is no way back: "a=" and "a+" both give "a+", and "c~"
// gives "c@".
ic ic2vantorel(ic code) {
  if (couldbenullid(code)) return 0;
  switch (code) {
    case hidden::trialpiece:
      return 'g';
    case hidden::startblock:
    case hidden::stopblock:
      return "cblk"_ic;
    case "quad"_ic:
      return "null"_ic;
  }
  if (!shortcode(code)) return code;
  if (second(code) == '=') return withsecond(code, '+');
  if (second(code) == '`') return withsecond(code, '\'');
  if (second(code) == '~' && first(code) >= 'a' && first(code) <= 'h') return withsecond(code, '@');
  return code;
}

std::string floatsz(frag value) {
  std::string text = compose("%f", real(value));
  // The point stops the search, so zeros before it survive: "100.000000" becomes "100." and then
  // "100".
  text.erase(text.find_last_not_of('0') + 1);
  if (text.back() == '.') text.pop_back();
  return text;
}

std::string letters(ic code) {
  std::string text;
  for (; code & 0xff; code >>= 8) text += first(code);
  return text;
}

std::string charsz(ic code, iccount count) {
  std::string text = letters(code);
  // Unsigned, so that the shift brings in zeros and the loop ends for a negative count too. An
  // empty field leaves just its comma: 5 << 6 gives ",5".
  for (uint32_t fields = uint32_t(count); fields;) {
    if (fields & 0x3f) text += std::to_string(fields & 0x3f);
    fields >>= 6;
    if (fields) text += ',';
  }
  return text;
}

std::string charsz2(ic code) {
  const std::string name = letters(code);
  if (name.size() > 2) return "(" + name + ")<";
  std::string text;
  for (char letter : name) text += {letter, '<'};
  return text;
}

std::string addvals(const char* name, int value) { return compose("%s:%d ", name, value); }

std::string papersz(ic code, iccount count) { return first(code) == 'h' ? "h" : charsz(code, count); }

// Knows %d, %s, %c, %f and %% without widths. The words must match the format in type and number,
// and a null text is not allowed for %s.
static std::string composev(const char* format, va_list words) {
  std::string out;
  // The longest double has 309 digits before the point; with sign, point and six decimals it fits.
  char number[400];
  for (; *format; ++format) {
    if (*format != '%') {
      out += *format;
      continue;
    }
    switch (*++format) {
      case 'd':
        out += std::to_string(va_arg(words, int));
        break;
      case 's':
        out += va_arg(words, const char*);
        break;
      case 'c':
        // A zero character is left out, so records without a subkind put nothing there.
        if (char letter = char(va_arg(words, int))) out += letter;
        break;
      case 'f': {
        auto end = std::to_chars(number, number + sizeof number, va_arg(words, double), std::chars_format::fixed, 6);
        out.append(number, end.ptr);
        break;
      }
      case '%':
        out += '%';
        break;
      // A lone '%' at the end: going on would step past the end of the format.
      case 0:
        return out;
    }
  }
  return out;
}

std::string compose(const char* format, ...) {
  va_list words;
  va_start(words, format);
  std::string line = composev(format, words);
  va_end(words);
  return line;
}

int glogic::callbackf(const char* format, ...) {
  va_list words;
  va_start(words, format);
  std::string line = composev(format, words);
  va_end(words);
  return callback(line);
}

hitkind_t killer2vantorel(hitkind_t kind) {
  if (kind == hit::right || kind == hit::left) return '-';
  if (kind == hit::up || kind == hit::down) return '|';
  if (kind == hit::line) return '/';
  // Directions and the line are settled above; of the rest, kinds -7 to -3 share 'A' and others
  // pass unchanged.
  return kind >= -7 && kind <= -3 ? 'A' : kind;
}
