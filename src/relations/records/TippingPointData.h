#pragma once

#include <set>
#include <vector>

namespace VOVERAD019 {

class Geometry;
class TypedBond;

// The pivot about which a face tips, and what the solver made of it.
struct TippingPointData {
  int fixedEntity = 0;          // the vertex that stays
  std::set<int> fixedEntities;  // it, or those that define its virtual vertex
  int supportingFace = 0;
  std::vector<int> adjacentEntities;
  bool makeOwnGeometry = false;
  bool useConstructionPoint = false;
  bool addSupportingConstraints = true;  // ties the pivot to the face

  TypedBond* createdBond = nullptr;
  Geometry* createdGeometry = nullptr;
};

}  // namespace VOVERAD019
