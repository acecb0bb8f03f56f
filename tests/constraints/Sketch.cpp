/*
 * Builds a sketch inside an app in a chosen order, evaluates it and reads the parts back. Whatever
 * the order, each shape and bond is stored under its index in the sketch, so results of different
 * orders can be compared part by part.
 */
#include "constraints/Sketch.h"

#include <algorithm>
#include <numeric>

namespace fake {
namespace {

std::vector<int> Ordered(size_t count, int order) {
  std::vector<int> all(count);
  std::iota(all.begin(), all.end(), 0);
  if (count == 0) return all;
  // Each pair of orders starts one element later, and the odd one of the pair runs backwards: 3
  // elements in order 3 give 1, 2, 0 and then 0, 2, 1. The return above keeps an empty list from a
  // division by zero.
  std::rotate(all.begin(), all.begin() + order / 2 % static_cast<int>(count), all.end());
  if (order % 2 != 0) std::reverse(all.begin(), all.end());
  return all;
}

}  // namespace

Made::Made(const Sketch& sketch, int order) : parts(sketch.parts.size()), links(sketch.links.size()) {
  // Shapes come first, as sets and bonds take pointers to them.
  for (const int i : Ordered(parts.size(), order)) {
    parts[i] = &app.Add(sketch.parts[i].shape);
    if (sketch.parts[i].isFixed) app.Fixed(*parts[i]);
  }
  for (const int i : Ordered(sketch.sets.size(), order)) {
    std::vector<Geometry*> members;
    for (const int member : sketch.sets[i]) members.push_back(parts[member]);
    app.AddSet(members);
  }
  for (const int i : Ordered(links.size(), order)) {
    const Link& link = sketch.links[i];
    Bond bond{.type = link.type, .value = link.value, .sides = link.sides};
    for (const int end : link.ends) bond.ends.push_back(parts[end]);
    if (link.reference >= 0) bond.reference = parts[link.reference];
    links[i] = &app.Add(bond);
  }
  app.Evaluate();
}

Geometry Made::Now(int part) const {
  // The move is applied to a copy, so the app's shape keeps its start.
  Geometry now = *parts[part];
  const Move move = app.MoveOf(now);
  now.point = move(now.point);
  now.direction = move.Apply(now.direction, 0);
  now.a += move.a, now.b += move.b;
  return now;
}

}  // namespace fake
