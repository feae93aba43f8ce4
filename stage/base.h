// Points, sizes and colours, and the counted objects that the tree and everything in it are made of.
#pragma once

#include <atomic>
#include <cmath>
#include <cstdint>
#include <memory>
#include <numbers>
#include <type_traits>
#include <utility>

namespace stage {

constexpr float radians = std::numbers::pi_v<float> / 180;  // in one degree

// Layout is written with whole and broken numbers alike: `{column * 35, size.h * 0.5}`.
template <class T>
concept Number = std::is_convertible_v<T, float>;

struct Vec2 {
  float x = 0, y = 0;
  constexpr Vec2() = default;
  constexpr Vec2(Number auto x, Number auto y) : x(float(x)), y(float(y)) {}
  friend constexpr Vec2 operator+(Vec2 a, Vec2 b) { return {a.x + b.x, a.y + b.y}; }
  friend constexpr Vec2 operator-(Vec2 a, Vec2 b) { return {a.x - b.x, a.y - b.y}; }
  friend constexpr Vec2 operator-(Vec2 a) { return {-a.x, -a.y}; }
  friend constexpr Vec2 operator*(Vec2 a, float k) { return {a.x * k, a.y * k}; }
  friend constexpr Vec2 operator*(float k, Vec2 a) { return a * k; }
  friend constexpr Vec2 operator/(Vec2 a, float k) { return {a.x / k, a.y / k}; }
  constexpr Vec2& operator+=(Vec2 other) { return *this = *this + other; }
  constexpr Vec2& operator-=(Vec2 other) { return *this = *this - other; }
  bool operator==(const Vec2&) const = default;
  float length() const { return std::hypot(x, y); }
};

struct Size {
  float w = 0, h = 0;
  constexpr Size() = default;
  constexpr Size(Number auto w, Number auto h) : w(float(w)), h(float(h)) {}
  friend constexpr Size operator*(Size a, float k) { return {a.w * k, a.h * k}; }
  friend constexpr Size operator/(Size a, float k) { return {a.w / k, a.h / k}; }
  constexpr operator Vec2() const { return {w, h}; }                    // the upper right corner: `position = size / 2`
  constexpr Vec2 at(float x, float y) const { return {w * x, h * y}; }  // the point at these fractions
  bool operator==(const Size&) const = default;
};

struct Rect {
  Vec2 at;
  Size size;
  bool has(Vec2 p) const {  // edges included
    return p.x >= at.x && p.y >= at.y && p.x <= at.x + size.w && p.y <= at.y + size.h;
  }
};

struct Scale {
  float x, y;
  constexpr Scale() : Scale(1) {}
  constexpr Scale(Number auto both) : Scale(both, both) {}
  constexpr Scale(Number auto x, Number auto y) : x(float(x)), y(float(y)) {}
  friend constexpr Scale operator*(Scale a, float k) { return {a.x * k, a.y * k}; }
  bool operator==(const Scale&) const = default;
};

struct Rgb {
  uint8_t r = 255, g = 255, b = 255;
  bool operator==(const Rgb&) const = default;
};

struct Rgba {
  uint8_t r = 0, g = 0, b = 0, a = 255;
  bool operator==(const Rgba&) const = default;
};

// An object lives as long as a parent or a `Ref` holds it, and then to the end of the frame.
class Object {
 public:
  Object(const Object&) = delete;
  Object& operator=(const Object&) = delete;
  virtual ~Object() = default;

 protected:
  Object() = default;

 private:
  template <class T, class... A>
  friend T* make(A&&... args);
  template <class T>
  friend struct Ref;
  template <class T>
  friend struct Weak;
  friend void sweep();

  void hold() const { ++holders; }
  void release() const;
  void await() const;  // its end, unless somebody holds it by then

  mutable std::atomic<int> holders = 0;
  mutable bool awaiting = false;
  mutable std::shared_ptr<char> alive;  // made for the first `Weak`
};

// Destroys what nobody holds any more: the last step of a frame.
void sweep();

// The one way to create an object. Until it is added or held it lives to the end of the frame.
template <class T, class... A>
T* make(A&&... args) {
  auto* object = new T(std::forward<A>(args)...);
  object->await();
  return object;
}

// Keeps an object alive. May be copied and dropped on any thread.
template <class T>
struct Ref {
  Ref(T* object = nullptr) : object(object) { hold(); }
  Ref(const Ref& other) : object(other.object) { hold(); }
  Ref(Ref&& other) noexcept : object(std::exchange(other.object, nullptr)) {}
  Ref& operator=(Ref other) noexcept {
    std::swap(object, other.object);
    return *this;
  }
  ~Ref() {
    if (object) static_cast<const Object*>(object)->release();
  }
  T* get() const { return object; }
  T* operator->() const { return object; }
  operator T*() const { return object; }

 private:
  void hold() const {
    if (object) static_cast<const Object*>(object)->hold();
  }
  T* object;
};

// Points to an object without holding it: null once the object is destroyed.
template <class T>
struct Weak {
  Weak(T* object = nullptr) : object(object) {
    if (!object) return;
    auto& alive = static_cast<const Object*>(object)->alive;
    if (!alive) alive = std::make_shared<char>();
    watch = alive;
  }
  T* get() const { return watch.expired() ? nullptr : object; }
  T* operator->() const { return get(); }
  operator T*() const { return get(); }

 private:
  T* object;
  std::weak_ptr<char> watch;
};

}  // namespace stage
