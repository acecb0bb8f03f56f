/*
 * Keeps the elements in a std::vector and shows them with int sizes, int indices and plain
 * pointers. The pointers need the elements to lie as T in one block, which std::vector<bool> does
 * not offer.
 */
#pragma once

#include <initializer_list>
#include <vector>

namespace QOR {

// The array that calls take and answer. It owns its elements; there are none of bool.
template <class T>
class Array {
 public:
  Array(std::initializer_list<T> items = {}) : items_(items) {}

  int GetSize() const { return int(items_.size()); }
  T& GetAt(int index) { return items_[index]; }
  const T& GetAt(int index) const { return items_[index]; }
  T& operator[](int index) { return items_[index]; }
  const T& operator[](int index) const { return items_[index]; }
  const T* GetData() const { return items_.data(); }

  // May move the elements, after which earlier pointers and references into the array no longer
  // hold.
  void Add(const T& item) { items_.push_back(item); }
  // The items may not come from this array.
  void Add(const T* items, int count) { items_.insert(items_.end(), items, items + count); }
  void Reserve(int count) { items_.reserve(count); }
  void RemoveAll() { items_.clear(); }

  T* begin() { return items_.data(); }
  T* end() { return items_.data() + items_.size(); }
  const T* begin() const { return items_.data(); }
  const T* end() const { return items_.data() + items_.size(); }

  friend bool operator==(const Array& a, const Array& b) { return a.items_ == b.items_; }

 private:
  std::vector<T> items_;
};

}  // namespace QOR
