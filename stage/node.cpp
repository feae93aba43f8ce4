/*
 * Links and unlinks nodes, passes entering, leaving and suspension down the tree, and works out
 * places, drawing and the order of listeners. insert() and setZ() keep below sorted by z, and
 * drawing and collect() rely on that. A node holds a reference to itself in kept while it has a
 * parent, so leaving the tree may end its life. onEnter() and onExit() may change the tree, which
 * is why the walks that call them go over copies and check again before going on to a child.
 */
#include "stage/node.h"

#include <algorithm>
#include <cassert>
#include <cmath>
#include <cstdlib>

#include "stage/log.h"
#include "stage/tree.h"

namespace stage {
// Checks in debug builds alone; with NDEBUG defined it does nothing.
void Tree::mustBeStageThread() {
#ifndef NDEBUG
  if (onStageThread()) return;
  log("a node was changed from another thread; post() a task instead");
  std::abort();
#endif
}

Node::Node() { Tree::mustBeStageThread(); }

Node::~Node() {
  // Children that someone else still holds must not point to a parent that is gone; the others die
  // as kept lets go.
  for (Node* child : below) {
    child->above = nullptr;
    child->kept = nullptr;
  }
  Tree::endAll(this);
}

// ---- the tree -------------------------------------------------------------------------------------------------------

void Node::insert(Node* child) {
  Tree::mustBeStageThread();
  if (holder != this) return holder->insert(child);
  assert(child != this);
  child->remove();
  // Behind all of the same z: a new 0 among 0, 0, 2 goes to the third place.
  const auto place = std::upper_bound(below.begin(), below.end(), child->order,
                                      [](int z, const Node* other) { return z < other->order; });
  below.insert(place, child);
  child->above = this;
  child->kept = child;
  if (suspended) child->suspend();
  // Last, when the links are complete, so that onEnter() finds its parent.
  if (staged) Tree::enter(child);
}

// add() runs before holder changes, so the layer goes where children went until now.
void Node::addInside(Node* layer) { holder = add(layer); }

void Node::remove() {
  Tree::mustBeStageThread();
  Node* from = above;
  if (!from) return;
  // Before the unlinking, so that onExit() still sees the parent.
  Tree::leave(this);
  if (above != from) return;  // onExit() has moved it on
  std::erase(from->below, this);
  above = nullptr;
  // Last of all, since this may destroy the node.
  kept = nullptr;
}

bool Node::remove(int tag) {
  Node* found = child(tag);
  if (found) found->remove();
  return found;
}

bool Node::remove(std::string_view name) {
  Node* found = child(name);
  if (found) found->remove();
  return found;
}

void Node::removeAll() {
  for (Node* child : std::vector(holder->below)) {
    if (child->above == holder) child->remove();
  }
}

Node* Node::child(int tag) const {
  if (tag == -1) return nullptr;
  for (Node* child : holder->below) {
    if (child->tag == tag) return child;
  }
  return nullptr;
}

Node* Node::child(std::string_view name) const {
  if (name.empty()) return nullptr;
  for (Node* child : holder->below) {
    if (child->name == name) return child;
  }
  return nullptr;
}

void Node::setZ(int z) {
  Tree::mustBeStageThread();
  order = z;
  if (!above) return;
  auto& row = above->below;
  // Taken out and put in anew, the node lands behind its siblings of the same z, even if z has not
  // changed.
  row.erase(std::find(row.begin(), row.end(), this));
  row.insert(std::upper_bound(row.begin(), row.end(), z, [](int z, const Node* other) { return z < other->order; }),
             this);
}

bool Node::shown() const {
  for (const Node* node = this; node; node = node->above) {
    if (!node->visible) return false;
  }
  return true;
}

void Tree::enter(Node* node) {
  // Set before the handlers, so that one which removes the node clears it again and the walk below
  // stops.
  node->staged = true;
  startAll(node);
  node->onEnter();
  if (Node* other = node->companion(); other && !other->above && !other->staged && node->staged) enter(other);
  for (Node* child : std::vector(node->below)) {  // handlers may change the tree
    if (node->staged && child->above == node && !child->staged) enter(child);
  }
}

void Tree::exit(Node* node) {
  node->staged = false;
  node->onExit();
  if (Node* other = node->companion(); other && !other->above && other->staged) exit(other);
  for (Node* child : std::vector(node->below)) {
    if (child->above == node && child->staged) exit(child);
  }
}

void Tree::leave(Node* node) {
  if (node->staged) exit(node);
  forget(node);
  dropTouches();
}

// Lasting listeners stay, the others are dropped through the whole subtree, and a suspension ends.
void Tree::forget(Node* node) {
  endAll(node);
  std::erase_if(node->hearers, [](Listener* listener) {
    auto* hearer = static_cast<Hearer*>(listener);
    if (!hearer->lasting) hearer->node = nullptr;  // a touch may just be under way to it
    return !hearer->lasting;
  });
  node->suspended = false;
  if (Node* other = node->companion(); other && !other->above) forget(other);
  for (Node* child : node->below) forget(child);
}

void Tree::suspend(Node* node, bool on) {
  mustBeStageThread();
  node->suspended = on;
  if (Node* other = node->companion(); other && !other->above) suspend(other, on);
  for (Node* child : node->below) suspend(child, on);
}

void Node::suspend() {
  Tree::suspend(this, true);
  Tree::dropTouches();
}

// Also resumes children that had been suspended by themselves.
void Node::resume() { Tree::suspend(this, false); }

// ---- places ---------------------------------------------------------------------------------------------------------

Vec2 Node::corner() const { return {position.x - anchor.x * size.w, position.y - anchor.y * size.h}; }

// The right factor acts first: skew, scale, rotation, and then a shift that brings the anchor back
// to its place. With size 100 x 50, anchor 0.5, 0.5, position 200, 100 and scale 2 the corner is
// 150, 75, the pivot 50, 25 and turned 100, 50, so the shift is 100, 50 and the pivot lands on
// 200, 100.
Matrix Node::matrix() const {
  const Vec2 at = corner();
  const Vec2 pivot{anchor.x * size.w, anchor.y * size.h};
  Matrix m{scale.x, 0, 0, scale.y, 0, 0};
  if (skew.x != 0 || skew.y != 0) {
    m = m * Matrix{1, -std::tan(skew.y * radians), std::tan(skew.x * radians), 1, 0, 0};
  }
  if (rotation != 0) {
    const float cos = std::cos(rotation * radians), sin = std::sin(rotation * radians);
    m = Matrix{cos, -sin, sin, cos, 0, 0} * m;
  }
  const Vec2 turned = m(pivot);
  m.tx = at.x + pivot.x - turned.x;
  m.ty = at.y + pivot.y - turned.y;
  return m;
}

Matrix Tree::toWorld(const Node* node) {
  Matrix whole;
  for (; node; node = node->above) whole = node->matrix() * whole;
  return whole;
}

Vec2 Node::toWorld(Vec2 local) const {
  for (const Node* node = this; node; node = node->above) local = node->matrix()(local);
  return local;
}

Vec2 Node::toLocal(Vec2 world) const {
  Matrix back;
  return Tree::toWorld(this).invert(back) ? back(world) : Vec2{NAN, NAN};  // nowhere, where a scale is 0
}

Vec2 Node::worldPosition() const { return above ? above->toWorld(position) : position; }

// A rotated or skewed node gets the upright rectangle around its four corners.
Rect Node::box() const {
  const Matrix m = matrix();
  Vec2 low = m({0, 0}), high = low;
  for (const Vec2 corner : {Vec2{size.w, 0}, Vec2{0, size.h}, Vec2{size.w, size.h}}) {
    const Vec2 at = m(corner);
    low = {std::min(low.x, at.x), std::min(low.y, at.y)};
    high = {std::max(high.x, at.x), std::max(high.y, at.y)};
  }
  return {low, {high.x - low.x, high.y - low.y}};
}

bool Node::hit(Vec2 world) const { return Rect{{}, size}.has(toLocal(world)); }

// ---- drawing --------------------------------------------------------------------------------------------------------

void Node::draw(Painter& painter) {
  if (!visible) return;
  const Matrix place = painter.place;
  const Tint passed = painter.passed, tint = painter.tint;
  painter.place = place * matrix();
  // Colour and opacity multiply: a passed alpha of 0.5 and an opacity of 51 give 0.1.
  painter.tint = {passed.r * colour.r / 255, passed.g * colour.g / 255, passed.b * colour.b / 255,
                  passed.a * opacity / 255};
  // The node's own picture is cut as well, not just the children.
  if (clip) painter.clip(size);
  drawChildren(painter, true);
  paint(painter);
  drawChildren(painter, false);
  if (clip) painter.unclip();
  painter.place = place;
  painter.passed = passed;
  painter.tint = tint;
}

void Node::drawChildren(Painter& painter, bool behind) {
  const Tint passed = painter.passed, tint = painter.tint;
  painter.passed = passColour ? tint : Tint{};
  // Colour and opacity are passed on separately; 1 lets the children start opaque.
  painter.passed.a = passOpacity ? tint.a : 1;
  for (Node* child : below) {
    if ((child->order < 0) == behind) child->draw(painter);
  }
  painter.passed = passed;
}

// ---- listening ------------------------------------------------------------------------------------------------------

Hearer* Tree::hear(Node* node, Touches touches, bool lasting) {
  mustBeStageThread();
  auto* hearer = make<Hearer>();
  hearer->node = node;
  hearer->touches = std::move(touches);
  hearer->lasting = lasting;
  node->hearers.push_back(hearer);
  return hearer;
}

Listener* Node::listen(Touches touches) { return Tree::hear(this, std::move(touches), false); }

Listener* Node::block() {
  return listen({.began = [](Touch) { return true; }, .swallow = true});
}

Listener* Node::onKey(std::function<void(Key)> released) {
  Hearer* hearer = Tree::hear(this, {}, false);
  hearer->key = std::move(released);
  return hearer;
}

// Lists listeners from front to back, the reverse of drawing: children with z from 0 up, the node
// itself, then the children below 0. A touch outside a clipping node skips its children but not
// its own listeners; without a touch no clip is asked.
void Tree::collect(const Node* node, const Vec2* touch, std::vector<Hearer*>& into) {
  const bool reaches = !touch || !node->clip || node->hit(*touch);
  const auto& row = node->below;
  size_t i = row.size();
  for (; reaches && i > 0 && row[i - 1]->order >= 0; --i) collect(row[i - 1], touch, into);
  for (Listener* hearer : node->hearers) into.push_back(static_cast<Hearer*>(hearer));
  for (; reaches && i > 0; --i) collect(row[i - 1], touch, into);
}

}  // namespace stage
