// A container that keeps its records in order: T::earlier(other) says whether a record comes before another.
// Of records that are equal in order the newest comes first.
#pragma once

#include <set>
#include <utility>

template <class T>
class ordered {
  struct rule {
    bool operator()(const T& a, const T& b) const { return a.earlier(b); }
  };
  using tree = std::multiset<T, rule>;

 public:
  using iterator = typename tree::iterator;

  // What earlier() reads must not be changed while the record is in here; take it out and insert it again.
  T& insert2(T record) {
    auto place = records.lower_bound(record);
    return at(records.insert(place, std::move(record)));
  }
  static T& at(iterator place) { return const_cast<T&>(*place); }

  T take(iterator place) { return std::move(records.extract(place).value()); }
  T takefirst() { return take(records.begin()); }

  bool empty() const { return records.empty(); }
  int count() const { return int(records.size()); }
  void clear() { records.clear(); }
  iterator begin() const { return records.begin(); }
  iterator end() const { return records.end(); }
  auto rbegin() const { return records.rbegin(); }
  auto rend() const { return records.rend(); }

 private:
  tree records;
};
