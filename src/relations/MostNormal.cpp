#include "relations/MostNormal.h"

#include <algorithm>
#include <map>
#include <numbers>

#include "adaptors/kernel/BXUtils.h"
#include "adaptors/kernel/KernelRecords.h"
#include "adaptors/toolkit/KYMUtils.h"
#include "features/ModelDataCache.h"
#include "geometry/GeometryUtils.h"
#include "geometry/Tolerances.h"
#include "host/Enums.h"
#include "interaction/Instance.h"
#include "interaction/InteractionBase.h"
#include "interaction/Reference.h"
#include "interaction/base/Orderings.h"
#include "interaction/geometry/VirtualVertex.h"
#include "relations/Relation.h"
#include "sheetmetal/BendConstruction.h"

namespace VOVERAD019 {
namespace {

constexpr Xform kNowhere{};

const Xform& PlaceOf(const RefDefPair& pair) { return pair.instance ? pair.instance->GetXform() : kNowhere; }

// What an end may move with, as it lies in the assembly: surfaces with their normals at the end, and axes.
class EndCandidates {
 public:
  explicit EndCandidates(const ReferenceBase& end) : end_(end), interaction_(*end.GetInteraction()) {
    GeometryDefinition shape;
    kernel_.EntityGetGeometryDefinition(end.GetEntityTag(), shape, &PlaceOf(end.GetRefDefPair()));
    position_ = shape.position;
  }

  // False for an end of another kind, or one that something without a normal holds.
  bool Collect() {
    std::vector<VirtualVertex*> vertices;
    if (end_.IsVirtualVertexPointReference(vertices)) return AddVirtualVertices(vertices);
    const std::vector<Relation*> coincident = end_.CollectRelationsOfType(QOR::RelationTypeCoincident);
    if (kernel_.EntityIsClass(end_.GetEntityTag(), EntityClass::Point) && !coincident.empty()) {
      return AddFacesAtBend(coincident) || AddRelated(coincident);
    }
    return kernel_.EntityIsVertex(end_.GetEntityTag()) && AddFacesOfVertex();
  }

  std::optional<RefDefPair> GetMostNormal(const Dir& direction) const {
    std::optional<RefDefPair> best;
    double bestAngle = 0;
    bool isTied = false;
    const auto compare = [&](const RefDefPair& pair, double angle, double tolerance) {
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
      compare(pair, std::numbers::pi / 2 - AbsoluteMinRadAngleBetweenDirs(axis, direction), LinearTolerance);
    }
    return isTied ? std::nullopt : best;
  }

 private:
  bool AddNormal(const RefDefPair& pair) {
    Dir normal;
    const Xform& place = PlaceOf(pair);
    if (!kernel_.EntityEvaluateNormalAtPosition(pair.entity, place.Inverse() * position_, normal)) return false;
    normals_[pair] = place * normal;
    return true;
  }

  bool AddVirtualVertices(const std::vector<VirtualVertex*>& vertices) {
    return std::ranges::all_of(vertices, [this](const VirtualVertex* vertex) {
      return std::ranges::all_of(vertex->GetDefiningReferenceArray(),
                                 [this](const Reference* reference) { return AddNormal(reference->GetRefDefPair()); });
    });
  }

  bool AddFacesOfVertex() {
    return std::ranges::all_of(kernel_.VertexGetFaces(end_.GetEntityTag()), [this](int face) {
      return AddNormal({face, end_.GetInstance()});
    });
  }

  // A point on the axis of a bend moves with the plates that the bend joins. False for a point anywhere else.
  bool AddFacesAtBend(const std::vector<Relation*>& coincident) {
    bool isAtBend = false;
    for (const Relation* const relation : coincident) {
      for (const ReferenceBase* const other : relation->GetReferences()) {
        const int face = other == &end_ ? 0 : GetBendFace(*other, isAtBend);
        for (const int neighbour : face ? kernel_.FaceGetAdjacentFaces(face) : std::vector<int>()) {
          if (BaseOf(interaction_).Model()->FaceIsLayerFace(neighbour)) AddLayerFace(neighbour);
        }
      }
    }
    return isAtBend;
  }

  // The inner or outer face of the bend whose axis on that side the reference is.
  int GetBendFace(const ReferenceBase& axis, bool& isAtBend) {
    int face = 0;
    for (const BendConstruction* const bend : axis.GetBendConstructions()) {
      const bool isInner = bend->GetInnerGeometry() == &axis;
      if (!isInner && bend->GetOuterGeometry() != &axis) continue;
      isAtBend = true;
      int inner = 0, outer = 0;
      std::vector<int> edges;
      KYMUtils::AskJointBendFaces(BaseOf(interaction_).GetInterfaceVersion(), bend->GetConnector(), inner, outer,
                                  edges);
      face = isInner ? inner : outer;
    }
    return face;
  }

  void AddLayerFace(int face) {
    if (AddNormal({face, nullptr}) || !kernel_.FaceIsPlanar(face)) return;
    Vec middle;
    kernel_.FaceGetMidPointAndNormal(face, middle, normals_[{face, nullptr}]);
  }

  bool AddRelated(const std::vector<Relation*>& coincident) {
    for (const Relation* const relation : coincident) {
      for (const ReferenceBase* const other : relation->GetReferences()) {
        if (other == &end_) continue;
        const RefDefPair pair = other->GetRefDefPair();
        const QOR::RelationSubtype subtype = relation->GetRelationSubtype(other);
        if (subtype == QOR::RelationSubtypeBoundary && !AddNormal(pair)) return false;
        if (subtype != QOR::RelationSubtypeAxis) continue;
        GeometryDefinition shape;
        kernel_.EntityGetGeometryDefinition(pair.entity, shape, &PlaceOf(pair));
        axes_[pair] = Dir(shape.axis);
      }
    }
    return true;
  }

  const ReferenceBase& end_;
  Interaction& interaction_;
  BXUtils kernel_;
  Vec position_;
  std::map<RefDefPair, Dir, RefDefPairLessThan> normals_;
  std::map<RefDefPair, Dir, RefDefPairLessThan> axes_;
};

// What moves or holds the end; none unless there is just one.
std::optional<RefDefPair> GetOnlySupport(const Relation::EndData& data) {
  std::optional<RefDefPair> found;
  for (const auto& [support, behaviour] : data.supports) {
    if (behaviour == QOR::RelationEndBehaviourTypePotentiallyFixed) continue;
    if (found) return std::nullopt;
    found = support->GetRefDefPair();
  }
  return found;
}

}  // namespace

std::optional<std::array<MostNormal::End, 2>> MostNormal::GetMostNormalFaces(const Relation& relation) {
  const ReferenceBase* const direction = relation.GetReference(2);
  if (relation.GetRelationType() != QOR::RelationTypeDirectedDistance || !direction) return std::nullopt;
  std::array<End, 2> ends;
  for (int i = 0; i < 2; ++i) {
    const ReferenceBase& point = *relation.GetReference(i);
    const std::optional<RefDefPair> face = GetMostNormalFace(relation, point, *direction);
    if (!face) return std::nullopt;
    ends[i] = {point.GetRefDefPair(), *face};
  }
  return ends;
}

std::optional<RefDefPair> MostNormal::GetMostNormalFace(const Relation& relation, const ReferenceBase& end,
                                                        const ReferenceBase& direction) {
  const Relation::EndData* const data = relation.GetEndData(&end);
  if (data && !data->supports.empty()) return GetOnlySupport(*data);
  const RefDefPair pair = direction.GetRefDefPair();
  BXUtils kernel;
  GeometryDefinition shape;
  if (!kernel.EntityIsValid(pair.entity)) return std::nullopt;
  kernel.EntityGetGeometryDefinition(pair.entity, shape, &PlaceOf(pair));
  EndCandidates candidates(end);
  return candidates.Collect() ? candidates.GetMostNormal(Dir(shape.axis)) : std::nullopt;
}

}  // namespace VOVERAD019
