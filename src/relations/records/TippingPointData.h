#pragma once

#include <set>
#include <vector>

namespace VOVERAD019 {

class Geometry;
class TypedBond;
class VirtualVertex;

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

  TippingPointData() = default;
  TippingPointData(int vertex, int face, const std::vector<int>& adjacent, VirtualVertex* virtualVertex,
                   bool ownGeometry, bool constructionPoint, bool constraints);

  static void FillEntitySet(VirtualVertex* virtualVertex, std::set<int>& entities);
};

}  // namespace VOVERAD019
