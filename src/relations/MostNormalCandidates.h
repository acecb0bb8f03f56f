#pragma once

#include <map>
#include <optional>
#include <vector>

#include "geometry/Vec.h"
#include "interaction/base/Orderings.h"

namespace VOVERAD019 {

class Interaction;
class ReferenceBase;
class Relation;
class VirtualVertex;

// What the end of a directed distance may move with, as it lies in the assembly: surfaces with their normals at the
// end, and axes.
class MostNormalCandidates {
 public:
  explicit MostNormalCandidates(const ReferenceBase& end);

  // False for an end of another kind, or one that something without a normal holds.
  bool Collect();
  // None when two lie equally well.
  std::optional<RefDefPair> GetMostNormal(const Dir& direction) const;

 private:
  friend class MostNormalTester;
  using Directions = std::map<RefDefPair, Dir, RefDefPairLessThan>;

  bool AddNormal(const RefDefPair& pair);
  bool AddVirtualVertices(const std::vector<VirtualVertex*>& vertices);
  bool AddFacesOfVertex();
  std::vector<Relation*> GetRelationsOfPoint() const;  // by which it is held on others; none for another kind of end
  bool AddFacesAtBend(const std::vector<Relation*>& coincident);
  int GetBendFace(const ReferenceBase& axis, bool& isAtBend);
  void AddLayerFace(int face);
  bool AddRelated(const std::vector<Relation*>& coincident);

  const ReferenceBase& end_;
  Interaction& interaction_;
  Vec position_;
  Directions normals_;
  Directions axes_;
};

}  // namespace VOVERAD019
