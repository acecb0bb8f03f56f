/*
 * Gathers what a point of a directed distance may move with, and picks the one that lies most
 * across the direction. Collect must succeed before GetMostNormal is asked, since it fills the two
 * maps: surfaces by their normals, others by their axes. Its sources are the references of virtual
 * vertices, the plates beside a bend, the partners in coincident relations, or the faces of a
 * vertex. Positions and directions are kept in assembly space, so that entities of different
 * instances can be compared.
 */
#include "relations/MostNormalCandidates.h"

#include <algorithm>
#include <cmath>
#include <numbers>

#include "adaptors/kernel/BXUtils.h"
#include "adaptors/kernel/KernelRecords.h"
#include "adaptors/toolkit/KYMUtils.h"
#include "features/ModelDataCache.h"
#include "geometry/GeometryUtils.h"
#include "geometry/Tolerances.h"
#include "geometry/Xform.h"
#include "host/Enums.h"
#include "interaction/Instance.h"
#include "interaction/InteractionBase.h"
#include "interaction/Reference.h"
#include "interaction/geometry/VirtualVertex.h"
#include "relations/Relation.h"
#include "sheetmetal/BendConstruction.h"

namespace VOVERAD019 {
namespace {

constexpr Xform kInPart{};

// Without an instance the entity lies in the part itself, and the identity placement leaves its
// coordinates as they are.
const Xform& PlacementOf(const RefDefPair& pair) { return pair.instance ? pair.instance->GetXform() : kInPart; }

}  // namespace

MostNormalCandidates::MostNormalCandidates(const ReferenceBase& end) : end_(end), interaction_(*end.GetInteraction()) {
  GeometryDefinition shape;
  BXUtils().EntityGetGeometryDefinition(end.GetEntityTag(), shape, &PlacementOf(end.GetRefDefPair()));
  position_ = shape.position;
}

bool MostNormalCandidates::Collect() {
  std::vector<VirtualVertex*> vertices;
  if (end_.IsVirtualVertexPointReference(vertices)) return AddVirtualVertices(vertices);
  const std::vector<Relation*> coincident = GetRelationsOfPoint();
  // The partners of the coincident relations are only asked when none of them is the axis of a
  // bend; at a bend the plates replace them.
  if (!coincident.empty()) return AddFacesAtBend(coincident) || AddRelated(coincident);
  return BXUtils().EntityIsVertex(end_.GetEntityTag()) && AddFacesOfVertex();
}

std::vector<Relation*> MostNormalCandidates::GetRelationsOfPoint() const {
  if (!BXUtils().EntityIsClass(end_.GetEntityTag(), EntityClass::Point)) return {};
  return end_.CollectRelationsOfType(QOR::RelationTypeCoincident);
}

std::optional<RefDefPair> MostNormalCandidates::GetMostNormal(const Dir& direction) const {
  std::optional<RefDefPair> best;
  double bestAngle = 0;
  bool isTied = false;
  const auto compare = [&](const RefDefPair& pair, double angle, double tolerance) {
    // A tie counts only against the best so far. Angles of 10, 10 and 5 degrees tie at first, but
    // the third clears that and wins; 5, 10 and 10 never tie.
    if (best && std::abs(angle - bestAngle) <= tolerance) {
      isTied = true;
    } else if (!best || angle < bestAngle) {
      best = pair;
      bestAngle = angle;
      isTied = false;
    }
  };
  for (const auto& [pair, normal] : normals_) {
    compare(pair, AbsoluteMinRadAngleBetweenDirs(normal, direction), AngularTolerance);
  }
  for (const auto& [pair, axis] : axes_) {
    // An axis lies best when it is square to the direction, so its angle is turned round to
    // compare with normals. An axis 85 degrees off the direction counts as 5 and beats a normal
    // that is 10 degrees off.
    compare(pair, std::numbers::pi / 2 - AbsoluteMinRadAngleBetweenDirs(axis, direction), LinearTolerance);
  }
  return isTied ? std::nullopt : best;
}

bool MostNormalCandidates::AddNormal(const RefDefPair& pair) {
  Dir normal;
  const Xform& place = PlacementOf(pair);
  // The kernel evaluates in the entity's own space, so the position is taken back through the
  // placement and the normal is brought forward again. On failure the map is left without an entry
  // for the pair.
  if (!BXUtils().EntityEvaluateNormalAtPosition(pair.entity, place.Inverse() * position_, normal)) return false;
  normals_[pair] = place * normal;
  return true;
}

bool MostNormalCandidates::AddVirtualVertices(const std::vector<VirtualVertex*>& vertices) {
  return std::ranges::all_of(vertices, [this](const VirtualVertex* vertex) {
    return std::ranges::all_of(vertex->GetDefiningReferenceArray(),
                               [this](const Reference* reference) { return AddNormal(reference->GetRefDefPair()); });
  });
}

bool MostNormalCandidates::AddFacesOfVertex() {
  // One face without a normal at the point fails the whole vertex. A vertex without faces passes,
  // but then GetMostNormal has nothing to choose from.
  return std::ranges::all_of(BXUtils().VertexGetFaces(end_.GetEntityTag()), [this](int face) {
    return AddNormal({face, end_.GetInstance()});
  });
}

// A point on the axis of a bend moves with the plates that the bend joins. False for a point anywhere else.
bool MostNormalCandidates::AddFacesAtBend(const std::vector<Relation*>& coincident) {
  bool isAtBend = false;
  for (const Relation* const relation : coincident) {
    for (const ReferenceBase* const other : relation->GetReferences()) {
      const int face = other == &end_ ? 0 : GetBendFace(*other, isAtBend);
      for (const int neighbour : face ? BXUtils().FaceGetAdjacentFaces(face) : std::vector<int>()) {
        // Only layer faces are taken; other neighbours of the bend face are passed over.
        if (BaseOf(interaction_).Model()->FaceIsLayerFace(neighbour)) AddLayerFace(neighbour);
      }
    }
  }
  return isAtBend;
}

// The inner or outer face of the bend whose axis on that side the reference is.
int MostNormalCandidates::GetBendFace(const ReferenceBase& axis, bool& isAtBend) {
  int face = 0;
  for (const BendConstruction* const bend : axis.GetBendConstructions()) {
    const bool isInner = bend->GetInnerGeometry() == &axis;
    if (!isInner && bend->GetOuterGeometry() != &axis) continue;
    // Set even when no face is found below, so that the caller still treats the point as lying at
    // a bend. It is never set back, as one matching bend among the references is enough.
    isAtBend = true;
    int inner = 0, outer = 0;
    std::vector<int> edges;
    KYMUtils::AskJointBendFaces(BaseOf(interaction_).GetInterfaceVersion(), bend->GetConnector(), inner, outer, edges);
    face = isInner ? inner : outer;
  }
  return face;
}

void MostNormalCandidates::AddLayerFace(int face) {
  // The point on the bend axis need not lie on the plate, so no normal may be found there. A plane
  // has the same normal everywhere, and the one at its middle serves; a curved face is left out.
  if (AddNormal({face, nullptr}) || !BXUtils().FaceIsPlanar(face)) return;
  Vec middle;
  BXUtils().FaceGetMidPointAndNormal(face, middle, normals_[{face, nullptr}]);
}

bool MostNormalCandidates::AddRelated(const std::vector<Relation*>& coincident) {
  for (const Relation* const relation : coincident) {
    for (const ReferenceBase* const other : relation->GetReferences()) {
      if (other == &end_) continue;
      const RefDefPair pair = other->GetRefDefPair();
      const QOR::RelationSubtype subtype = relation->GetRelationSubtype(other);
      // A partner held by its boundary must have a normal here, or the collection fails. One held
      // by its axis goes to the other map, and further subtypes add nothing.
      if (subtype == QOR::RelationSubtypeBoundary && !AddNormal(pair)) return false;
      if (subtype != QOR::RelationSubtypeAxis) continue;
      GeometryDefinition shape;
      BXUtils().EntityGetGeometryDefinition(pair.entity, shape, &PlacementOf(pair));
      axes_[pair] = Dir(shape.axis);
    }
  }
  return true;
}

}  // namespace VOVERAD019
