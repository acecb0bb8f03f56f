#pragma once

#include <algorithm>
#include <memory>
#include <new>

#include "adaptors/kernel/KernelTag.h"
#include "common/Lists.h"
#include "geometry/Interval.h"
#include "geometry/Xform.h"
#include "kernel/bx.h"

// How the adaptor's sources talk to the kernel: arrays that free themselves, the usual questions in one line, and the
// two sides' values turned into each other.
namespace VOVERAD019 {

// An array that the kernel answers. Its two fields go into the call; it is freed with the scope.
template <class T>
struct KernelArray {
  int count = 0;
  T* array = nullptr;

  KernelArray() = default;
  ~KernelArray() {
    if (array) BX_MEMORY_free(array);
  }
  KernelArray(const KernelArray&) = delete;
  KernelArray& operator=(const KernelArray&) = delete;

  const T* begin() const { return array; }
  const T* end() const { return array ? array + count : nullptr; }
  const T& operator[](int i) const { return array[i]; }
  std::vector<T> ToVector() const { return {begin(), end()}; }
};

// An array for a record that the kernel frees: it has to be of the kernel's own memory.
template <class T>
T* AllocateInKernel(std::size_t count) {
  void* memory = nullptr;
  if (count == 0) return nullptr;
  if (BX_MEMORY_alloc(count * sizeof(T), &memory) != BX::Error::Ok) throw std::bad_alloc();
  T* array = static_cast<T*>(memory);
  std::uninitialized_value_construct_n(array, count);
  return array;
}

// Questions about one entity, each with its neutral answer when the kernel fails.
inline KernelTags AskList(int (*question)(int, int*, int**), KernelTag entity) {
  KernelArray<int> answer;
  question(entity, &answer.count, &answer.array);
  return answer.ToVector();
}
inline KernelTags AskList(int (*question)(int, int, int*, int**), KernelTag entity, int which) {
  KernelArray<int> answer;
  question(entity, which, &answer.count, &answer.array);
  return answer.ToVector();
}
inline int AskCount(int (*question)(int, int*, int**), KernelTag entity) {
  int count = 0;
  question(entity, &count, nullptr);
  return count;
}
inline int AskInt(int (*question)(int, int*), KernelTag entity, int neutral = 0) {
  int answer = neutral;
  question(entity, &answer);
  return answer;
}
inline bool AskLogical(int (*question)(int, BX_LOGICAL_t*), KernelTag entity) {
  BX_LOGICAL_t answer = 0;
  return question(entity, &answer) == BX::Error::Ok && answer == 1;
}
// Only when the kernel says so: a question that fails tells nothing.
inline bool IsGone(KernelTag entity) {
  BX_LOGICAL_t isLive = 1;
  return BX_ENTITY_is(entity, &isLive) == BX::Error::Ok && isLive == 0;
}
inline bool IsNoGeometry(KernelTag entity) {
  BX_LOGICAL_t isGeometry = 1;
  return BX_ENTITY_is_geom(entity, &isGeometry) == BX::Error::Ok && isGeometry == 0;
}

// Values. A direction from the kernel is normalised on the way in.
inline Vec ToVec(const BX_VECTOR_s& v) { return {v.coord[0], v.coord[1], v.coord[2]}; }
inline Dir ToDir(const BX_VECTOR_s& v) { return Dir(ToVec(v)); }
inline BX_VECTOR_s FromVec(const Vec& v) { return {{v.x, v.y, v.z}}; }
inline BX_BASIS_s ToBasis(const Vec& location, const Dir& axis, const Dir& refDirection) {
  return {FromVec(location), FromVec(axis), FromVec(refDirection)};
}
inline Interval ToInterval(const BX_INTERVAL_s& i) { return {i.low, i.high}; }
inline BX_INTERVAL_s FromInterval(const Interval& i) { return {i.low, i.high}; }
inline std::vector<Vec> ToVecs(const auto& from) {
  std::vector<Vec> to;
  for (const BX_VECTOR_s& v : from) to.push_back(ToVec(v));
  return to;
}

// Lists, as they go into a call and as they come back.
inline int Count(const auto& list) { return static_cast<int>(list.size()); }

}  // namespace VOVERAD019
