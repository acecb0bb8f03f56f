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

// A null output is not wanted.
template <class T>
void AppendToHost(const std::vector<T>& items, QOR::Array<T>* output) {
  if (output && !items.empty()) output->Add(items.data(), int(items.size()));
}

// Replaces what the array held.
template <class T>
void ToHost(const std::vector<T>& items, QOR::Array<T>* output) {
  if (output) output->RemoveAll();
  AppendToHost(items, output);
}

template <class T>
QOR::Array<T> ToHost(const std::vector<T>& items) {
  QOR::Array<T> array;
  AppendToHost(items, &array);
  return array;
}

template <class T>
void ToHost(const std::vector<std::vector<T>>& groups, QOR::Array<QOR::Array<T>>* output) {
  if (!output) return;
  output->RemoveAll();
  for (const auto& group : groups) output->Add(ToHost(group));
}

}  // namespace VOVERAD019
