// What tests ask the kernel of bodies.
#pragma once

#include <gtest/gtest.h>

#include <vector>

#include "kernel/bx.h"

// A list that the kernel has handed out. Its array is freed.
template <class Item>
std::vector<Item> Taken(int count, Item* items) {
  // The items are copied before the free below, since the vector has to outlive the kernel's
  // array. A count of 0 with a null pointer gives an empty vector.
  std::vector<Item> taken(items, items + count);
  BX_MEMORY_free(items);
  return taken;
}
template <class Ask>
std::vector<int> ListOf(const Ask& ask) {
  // Zero and null are the answer when the ask fails without writing to them: EXPECT_EQ records the
  // failure but does not stop the test, and the list comes out empty.
  int count = 0, *items = nullptr;
  EXPECT_EQ(0, ask(&count, &items));
  return Taken(count, items);
}

inline std::vector<int> FacesIn(int body) {
  return ListOf([=](int* count, int** faces) { return BX_BODY_ask_faces(body, count, faces); });
}
inline std::vector<int> EdgesIn(int body) {
  return ListOf([=](int* count, int** edges) { return BX_BODY_ask_edges(body, count, edges); });
}
inline std::vector<int> VerticesIn(int body) {
  return ListOf([=](int* count, int** vertices) { return BX_BODY_ask_vertices(body, count, vertices); });
}
inline int CountFaces(int body) { return static_cast<int>(FacesIn(body).size()); }

inline int TypeOf(int body) {
  int type = 0;
  EXPECT_EQ(0, BX_BODY_ask_type(body, &type));
  return type;
}
inline bool IsLive(int tag) {
  BX_LOGICAL_t is = 0;
  EXPECT_EQ(0, BX_ENTITY_is(tag, &is));
  return is;
}
