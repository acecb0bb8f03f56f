#pragma once

#include <set>
#include <vector>

#include "geometry/Vec.h"

namespace VOVERAD019 {

class GeometryChangeForUpdate;
class Interaction;

// Edges and vertices between faces that relations are about, where the solver has put them. The change of faces makes
// them anew: where faces touch, or meet at two places, that need not be where the solver counted on them.
class PlacedEdges {
 public:
  static bool HasRelations(Interaction& interaction, int entity);  // and lies between faces
  // Before the bodies change.
  void Expect(int entity, const GeometryChangeForUpdate& change);
  // Those that the configure has left to the face change, which knows nothing of their relations.
  void ExpectUnsolved(Interaction& interaction, const std::set<int>& solved);
  // Afterwards. A relation may also hold with an edge that lies elsewhere.
  bool AreRelationsKept(Interaction& interaction) const;

 private:
  struct Place {
    int entity;
    Vec position, alongAxis;  // of its geometry, and further on
    double radius;
  };

  static bool IsKept(const Place& place);

  std::vector<Place> places_;
};

}  // namespace VOVERAD019
