#pragma once

#include <optional>
#include <vector>

#include "relations/MostNormal.h"
#include "relations/MostNormalCandidates.h"

namespace VOVERAD019 {

// Also of the candidates among which it chooses.
class MostNormalTester {
 public:
  using Candidates = MostNormalCandidates;
  using Directions = MostNormalCandidates::Directions;

  // What the host has said of the end.
  static bool TestRelationEndDataPresentForEndReference(const Relation& relation, const ReferenceBase& end);
  // Whether just one reference moves or holds it.
  static bool TestCanFindMostNormalBehaviourFromRelationEndData(const Relation& relation, const ReferenceBase& end,
                                                                std::vector<ReferenceBase*>& moving,
                                                                std::vector<ReferenceBase*>& fixed);

  // Kinds of ends.
  static bool TestRelationEndIsVirtualVertex(const ReferenceBase& end);
  static bool TestRelationEndIsConstructionPoint(const ReferenceBase& end,
                                                 std::vector<Relation*>* coincident = nullptr);
  static bool TestRelationEndIsVertex(const ReferenceBase& end);

  // What each may move with. False for an end of another kind, and when something has no normal.
  static bool TestRelationEndVirtualVertexGetDefiningFaces(const ReferenceBase& end, Directions& faces);
  static bool TestRelationEndConstructionPointGetDefiningFaces(const ReferenceBase& end, Directions& faces,
                                                               Directions& axes);
  static bool TestRelationEndConstructionPointIsCoiToBendGeom(const ReferenceBase& end,
                                                              const std::vector<Relation*>& coincident,
                                                              std::vector<RefDefPair>& faces);
  static bool TestRelationEndVertexGetDefiningFaces(const ReferenceBase& end, Directions& faces);

  // The choice.
  static std::optional<Dir> TestRelationEndGetDefiningDirection(const ReferenceBase& direction) {
    return MostNormal::GetDefiningDirection(direction);
  }
  static std::optional<RefDefPair> TestMostNormalRDPToReferenceDir(const ReferenceBase& end, const Dir& direction,
                                                                   const Directions& faces, const Directions& axes);
  static double TestAbsoluteMinRadAngleBetweenDirs(const Dir& a, const Dir& b);

 private:
  static bool Collect(const ReferenceBase& end, Directions& faces, Directions* axes = nullptr);
};

}  // namespace VOVERAD019
