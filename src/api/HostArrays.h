#pragma once

#include <vector>

#include "host/Array.h"

namespace VOVERAD019 {

// The host hands in arrays, the unit computes with vectors. Groups convert with their inner arrays.

template <class T>
std::vector<T> FromHost(const QOR::Array<T>& array) {
  return {array.begin(), array.end()};
}

template <class T>
std::vector<std::vector<T>> FromHost(const QOR::Array<QOR::Array<T>>& groups) {
  std::vector<std::vector<T>> vectors;
  for (const auto& group : groups) vectors.push_back(FromHost(group));
  return vectors;
}

// Replaces what the array held; a null output is not wanted.
template <class T>
void ToHost(const std::vector<T>& items, QOR::Array<T>* output) {
  if (!output) return;
  output->RemoveAll();
  if (!items.empty()) output->Add(items.data(), int(items.size()));
}

template <class T>
void ToHost(const std::vector<std::vector<T>>& groups, QOR::Array<QOR::Array<T>>* output) {
  if (!output) return;
  output->RemoveAll();
  for (const auto& group : groups) {
    QOR::Array<T> array;
    ToHost(group, &array);
    output->Add(array);
  }
}

}  // namespace VOVERAD019
