#include "testers/MostNormalTester.h"

#include "adaptors/kernel/BXUtils.h"
#include "geometry/GeometryUtils.h"
#include "host/Enums.h"
#include "interaction/Reference.h"
#include "relations/Relation.h"

namespace VOVERAD019 {

bool MostNormalTester::TestRelationEndDataPresentForEndReference(const Relation& relation, const ReferenceBase& end) {
  const Relation::EndData* const data = relation.GetEndData(&end);
  return data && !data->supports.empty();
}

bool MostNormalTester::TestCanFindMostNormalBehaviourFromRelationEndData(const Relation& relation,
                                                                         const ReferenceBase& end,
                                                                         std::vector<ReferenceBase*>& moving,
                                                                         std::vector<ReferenceBase*>& fixed) {
  if (!TestRelationEndDataPresentForEndReference(relation, end)) return false;
  for (const auto& [support, behaviour] : relation.GetEndData(&end)->supports) {
    if (behaviour == QOR::RelationEndBehaviourTypeMoving) moving.push_back(support);
    if (behaviour == QOR::RelationEndBehaviourTypeFixed) fixed.push_back(support);
  }
  return moving.size() + fixed.size() == 1;
}

// Kinds of ends.

bool MostNormalTester::TestRelationEndIsVirtualVertex(const ReferenceBase& end) {
  std::vector<VirtualVertex*> vertices;
  return end.IsVirtualVertexPointReference(vertices);
}

bool MostNormalTester::TestRelationEndIsConstructionPoint(const ReferenceBase& end,
                                                          std::vector<Relation*>* coincident) {
  const std::vector<Relation*> relations = Candidates(end).GetRelationsOfPoint();
  if (coincident) *coincident = relations;
  return !relations.empty();
}

bool MostNormalTester::TestRelationEndIsVertex(const ReferenceBase& end) {
  return BXUtils().EntityIsVertex(end.GetEntityTag());
}

// What each may move with.

bool MostNormalTester::Collect(const ReferenceBase& end, Directions& faces, Directions* axes) {
  Candidates candidates(end);
  const bool isCollected = candidates.Collect();
  faces = candidates.normals_;
  if (axes) *axes = candidates.axes_;
  return isCollected && !(candidates.normals_.empty() && candidates.axes_.empty());
}

bool MostNormalTester::TestRelationEndVirtualVertexGetDefiningFaces(const ReferenceBase& end, Directions& faces) {
  return TestRelationEndIsVirtualVertex(end) && Collect(end, faces);
}

bool MostNormalTester::TestRelationEndConstructionPointGetDefiningFaces(const ReferenceBase& end, Directions& faces,
                                                                        Directions& axes) {
  return TestRelationEndIsConstructionPoint(end) && Collect(end, faces, &axes);
}

bool MostNormalTester::TestRelationEndConstructionPointIsCoiToBendGeom(const ReferenceBase& end,
                                                                       const std::vector<Relation*>& coincident,
                                                                       std::vector<RefDefPair>& faces) {
  Candidates candidates(end);
  const bool isAtBend = candidates.AddFacesAtBend(coincident);
  for (const auto& [face, normal] : candidates.normals_) faces.push_back(face);
  return isAtBend;
}

bool MostNormalTester::TestRelationEndVertexGetDefiningFaces(const ReferenceBase& end, Directions& faces) {
  return TestRelationEndIsVertex(end) && Collect(end, faces);
}

// The choice.

std::optional<RefDefPair> MostNormalTester::TestMostNormalRDPToReferenceDir(const ReferenceBase& end,
                                                                            const Dir& direction,
                                                                            const Directions& faces,
                                                                            const Directions& axes) {
  Candidates candidates(end);
  candidates.normals_ = faces;
  candidates.axes_ = axes;
  return candidates.GetMostNormal(direction);
}

double MostNormalTester::TestAbsoluteMinRadAngleBetweenDirs(const Dir& a, const Dir& b) {
  return AbsoluteMinRadAngleBetweenDirs(a, b);
}

}  // namespace VOVERAD019
