#pragma once

#include <map>
#include <type_traits>
#include <vector>

#include "interaction/base/Object.h"

namespace VOVERAD019 {

// The words for Object::ForgetObjects, by what a field is: one object, several, or something of each.

template <class T>
void ForgetIn(const Object::IsForgotten& isForgotten, T*& object) {
  if (object && isForgotten(object)) object = nullptr;
}

template <class T>
void ForgetIn(const Object::IsForgotten& isForgotten, std::vector<T*>& objects) {
  std::erase_if(objects, [&](T* object) { return object && isForgotten(object); });
}

template <class T, class Value, class Order>
void ForgetIn(const Object::IsForgotten& isForgotten, std::map<T*, Value, Order>& byObject) {
  std::erase_if(byObject, [&](const auto& entry) { return isForgotten(entry.first); });
}

template <class First, class Second, class... Others>
void ForgetIn(const Object::IsForgotten& isForgotten, First& first, Second& second, Others&... others) {
  ForgetIn(isForgotten, first);
  ForgetIn(isForgotten, second, others...);
}

}  // namespace VOVERAD019
