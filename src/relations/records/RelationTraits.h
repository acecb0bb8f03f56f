#pragma once

#include <cstddef>

#include "host/Enums.h"

namespace VOVERAD019 {

// Found intent that over-defines a model is let go category by category, the lowest first. None stays.
enum class FoundCategory { None = -1, Distance, Plane, Axis, Fixed, Offset = 21, Feature, CoplaxisPlane = 24 };

// What is true of all relations of one type. A new type gets a row in RelationTraits.cpp, which does not compile
// without.
struct RelationTraits {
  enum class Value { None, Length, Angle };
  enum class Gap { Any, None, Value };         // between its ends
  enum class Third { End, Direction, Plane };  // what the third reference is to the two before it

  QOR::RelationType type;
  std::size_t references;            // so many
  bool takesMoreReferences = false;  // or more
  Third third = Third::End;
  Value value = Value::None;  // that a host gives it
  Gap gap = Gap::Any;

  bool tiesPlaces = false;      // no end leaves alone
  bool tiesDirections = false;  // no end turns alone
  bool movesAsOne = false;      // its ends are equally near to an edit
  bool keepsHelpData = false;   // a solve tells at which places it holds

  // Found relations.
  int foundEnds = 0;              // 0 when the type is never found
  bool isShared = false;          // all that have it with one entity have it with each other
  bool isOneForClusters = false;  // between two clusters of faces one stands for all
  FoundCategory category = FoundCategory::None;

  // Between two classes it can hold for some members alone. Such types are let go in this order, on one scale with
  // the classes themselves; 0 for the others.
  int softRank = 0;
  bool CanHoldForSomeMembers() const { return softRank > 0; }
};

// Nothing is true of it, whatever the references, and no relation is made of it.
inline constexpr QOR::RelationType kNoRelationType{-1};

const RelationTraits& TraitsOf(QOR::RelationType type);

}  // namespace VOVERAD019
