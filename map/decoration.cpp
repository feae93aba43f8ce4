/*
 * Builds the decorations of the map from a picture's name and puts them into the scenery layer, or
 * into another node that the caller gives. An element is created first, then placed and added, and
 * last gets its loop animation and its touch listener.
 */
#include "map/decoration.h"

#include "map/map_layer.h"

using namespace stage;

MapElement* MapElement::create(const std::string& frame) {
  auto* element = make<MapElement>();
  return element->setPicture(frame) ? element : nullptr;
}

void MapElement::addTouchAnimation() {
  touchListener = listen({.began = [this](Touch touch) {
    if (!hit(touch.at)) return false;
    // A tap in this state is still claimed, but it does not play the sound a second time.
    if (animating) return true;
    animating = true;
    run([this] { animationFinished(); });
    if (soundName != soundFolder) playSound(soundName);
    return true;
  }});
}

MapElement* MapLayer::addElement(const std::string& name, Node* parent, Vec2 position, Vec2 anchor,
                                 const ElementOptions& options) {
  MapElement* element = MapElement::create(name + ".png");
  if (!element) return nullptr;
  element->anchor = anchor;
  element->position = position + Vec2{0, float(options.offsetY)};
  // Appended, because soundName already holds the folder.
  element->soundName += options.sound;
  (parent ? parent : sceneryLayer)->add(element, options.z, options.tag);
  element->flag = options.flag;
  element->addLoopAnimation(options.loopAnimation);
  element->addTouchAnimation();
  return element;
}

void MapLayer::addParticle(const std::string& file, Vec2 position, int z, MapElement* parent) {
  // The choice below needs one common pointer type, hence the copy as a Node.
  Node* holder = parent;
  (holder ? holder : sceneryLayer)->add(make<Particles>(file), z)->position = position;
}
