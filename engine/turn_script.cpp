// The order in which conveyors and whirlpools act in a move, as the level's script says:
//   {conv(0);react();if(gte(moves,5)){whirl();}else{conv(1);}}
// "react" lets the board settle before the script goes on.
#include "engine/glogic.h"
#include "engine/numbers.h"

namespace {

class parser {
 public:
  parser(std::string_view text, std::vector<k3in>& script) : text(text), script(script) {}

  // One statement; its number in the script, -1 at the end of the text.
  int parsek3i(int depth = 0) {
    std::string word = token();
    // Scripts nest a few levels; whatever goes deeper than the stack of a run is dropped.
    if (word.empty() || depth > 200) {
      text = {};
      return -1;
    }
    const int node = int(script.size());
    script.push_back({word});
    if (word == "{" || word == "(") {
      int last = -1;
      while (!text.empty() && peek() != "}" && peek() != ")" && !peek().empty()) {
        int next = parsek3i(depth + 1);
        if (next < 0) break;
        link(node, last, next);
      }
      token();
    } else if (word == "if") {
      // The vector grows while a part is read, so the part comes first.
      int condition = parsek3i(depth + 1), then = parsek3i(depth + 1), otherwise = -1;
      if (peek() == "else") {
        token();
        otherwise = parsek3i(depth + 1);
      }
      script[node].child = condition;
      script[node].then = then;
      script[node].otherwise = otherwise;
    } else if (peek() == "(") {
      int group = parsek3i(depth + 1);
      script[node].child = group;
    }
    if (peek() == ";" || peek() == ",") token();
    return node;
  }

 private:
  void link(int parent, int& last, int next) {
    (last < 0 ? script[parent].child : script[last].next) = next;
    last = next;
  }

  // Skips blanks and tells where the token ends: a name, a number, or one character of anything else.
  size_t tokenend() {
    text.remove_prefix(std::min(text.find_first_not_of(' '), text.size()));
    auto digit = [](char c) { return (c >= '0' && c <= '9') || c == '_'; };
    auto small = [](char c) { return (c >= 'a' && c <= 'z') || c == '_'; };
    if (text.empty()) return 0;
    size_t size = 1;
    if (small(text[0]))
      while (size < text.size() && (small(text[size]) || digit(text[size]))) ++size;
    else if (digit(text[0]))
      while (size < text.size() && digit(text[size])) ++size;
    return size;
  }
  std::string_view peek() {
    size_t size = tokenend();
    return text.substr(0, size);
  }
  std::string token() {
    std::string word(peek());
    text.remove_prefix(word.size());
    return word.substr(0, 255);
  }

  std::string_view text;
  std::vector<k3in>& script;
};

// Sets the `jump` of a statement, of those that follow it and of all below them; the last one leads to `after`.
void fixnextk3i(std::vector<k3in>& script, int node, int after) {
  for (; node >= 0; node = script[node].next) {
    k3in& statement = script[node];
    const int following = statement.next >= 0 ? statement.next : after;
    statement.jump = statement.child >= 0 ? statement.child : following;
    fixnextk3i(script, statement.child, following);
  }
}

const std::string& textof(const glogic& g, int node) {
  static const std::string none;
  return node < 0 ? none : g.k3script[node].text;
}
int childof(const glogic& g, int node) { return node < 0 ? -1 : g.k3script[node].child; }
int nextof(const glogic& g, int node) { return node < 0 ? -1 : g.k3script[node].next; }

// The only condition there is: (gte(moves, N)).
bool holds(const glogic& g, int condition) {
  int gte = childof(g, condition), group = childof(g, gte), moves = childof(g, group), number = nextof(g, moves);
  return textof(g, condition) == "(" && textof(g, gte) == "gte" && textof(g, group) == "(" &&
         textof(g, moves) == "moves" && number >= 0 && g.movecur >= wholenumber(textof(g, number));
}

// Runs a block, or one branch, before what follows it. The script stops when it nests too deep.
void enterblock(glogic& g, int block) {
  if (g.k3pc >= 0) {
    if (g.k3depth >= int(std::size(g.k3stack))) {
      g.k3pc = -1;
      g.k3depth = 0;
      return;
    }
    g.k3stack[g.k3depth++] = int16_t(g.k3pc);
  }
  g.k3pc = block;
}

}  // namespace

void glogic::parsek3imain(std::string_view text) {
  k3script.clear();
  fixnextk3i(k3script, parser(text, k3script).parsek3i(), -1);
}

void glogic::happen_k3i() {
  while (k3pc >= 0) {
    const int node = k3pc;
    k3pc = nextof(*this, node);
    if (k3pc < 0 && k3depth) k3pc = k3stack[--k3depth];

    const std::string& word = k3script[node].text;
    const int group = childof(*this, node);
    if (word == "{") {
      if (group >= 0) enterblock(*this, group);
    } else if (word == "react") {
      if (std::exchange(k3moved, 0)) happen_fallrepeat();
      return;
    } else if (word == "conv" || word == "whirl") {
      inscript = true;
      if (word == "conv")
        k3moved += happen_conveyor(textof(*this, group) == "(" ? wholenumber(textof(*this, childof(*this, group))) : 0);
      else
        happen_whirl();
      inscript = false;
    } else if (word == "if") {
      int branch = holds(*this, group) ? k3script[node].then : k3script[node].otherwise;
      if (branch >= 0) enterblock(*this, branch);
    }
  }
}
