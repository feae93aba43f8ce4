// A field that Java threads share with the game: copied in and copied out, never held while other code runs.
#pragma once

#include <atomic>
#include <mutex>
#include <type_traits>
#include <utility>

template <class T>
class Shared {
 public:
  Shared(T value = {}) : value(std::move(value)) {}
  Shared(const Shared& other) : value(T(other)) {}
  Shared& operator=(const Shared& other) { return *this = T(other); }
  Shared& operator=(T next) {
    std::lock_guard guard(lock);
    std::swap(value, next);
    return *this;
  }
  operator T() const { return get(); }
  T get() const {
    std::lock_guard guard(lock);
    return value;
  }
  // Changes the value in place, such as by a push_back. The step calls nothing of the game.
  void change(auto step) {
    std::lock_guard guard(lock);
    step(value);
  }

 private:
  mutable std::mutex lock;
  T value;
};

template <class T>
requires std::is_arithmetic_v<T>
class Shared<T> : public std::atomic<T> {
 public:
  Shared(T value = {}) : std::atomic<T>(value) {}
  Shared(const Shared& other) : std::atomic<T>(other.load()) {}
  Shared& operator=(const Shared& other) { return *this = other.load(); }
  using std::atomic<T>::operator=;
  T get() const { return this->load(); }
};
