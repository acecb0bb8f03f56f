// Free curves whose points the edit may move: the library is to know these, and where the curve must stay smooth.

#include <algorithm>

#include "adaptors/kernel/BXUtils.h"
#include "configure/algorithm2/ConfigureManager2.h"
#include "configure/algorithm2/ConicsWithChangeableRho.h"
#include "configure/algorithm2/ConnectedProfiles.h"
#include "configure/behaviour/BehaviourGraph.h"
#include "configure/purity/PurityManager.h"
#include "features/patterns/Pattern.h"
#include "host/Enums.h"
#include "host/Result.h"
#include "interaction/InteractionBase.h"
#include "interaction/Reference.h"
#include "interaction/geometry/ControlPoint.h"
#include "interaction/geometry/InterpolationPoint.h"
#include "relations/Relation.h"
#include "solver/geometry/DimSysUserCurveData.h"

namespace VOVERAD019 {

namespace {

// A point that a curve goes through, or that draws it.
struct PointOfCurve {
  explicit PointOfCurve(const OwnedGeometry& owned) {
    if (const auto* const control = dynamic_cast<const ControlPoint*>(&owned)) {
      point = control;
      index = control->GetUIndex();
      isControl = true;
      isSecond = index == 1 && control->GetVIndex() == 0;
    } else if (const auto* const interpolated = dynamic_cast<const InterpolationPoint*>(&owned)) {
      point = interpolated;
      index = interpolated->GetIndex();
    }
  }

  const OwnedGeometry* point = nullptr;  // null for one of another kind
  int index = 0;
  bool isControl = false;
  bool isSecond = false;  // of a conic the one in the middle
};

}  // namespace

void ConnectedProfiles::CollectAdditionalCurveData(const RefDefPair& curve, DimSysUserCurveData& data) {
  if (conicsWithChangeableRho_->EntityHasChangeableRho(curve.entity)) data.SetRhoChangeable();
  ContinuityIndices indices;
  // Where the part is placed, points may be named there: they are the part's own.
  for (const Reference* const reference : BaseOf(interaction_).FindAllInReferenceMap(curve.entity)) {
    for (const OwnedGeometry* const owned : OwnedPointsOf(*reference)) {
      if (!IsVariationalPoint(*owned)) continue;
      const PointOfCurve each(*owned);
      const RefDefPair point{each.point->GetGeometryTag(), nullptr};
      if (each.isControl) {
        data.AddControlPointGeom(point, each.index);
      } else {
        data.AddInterpolationPointGeom(point, each.index);
      }
      manager_.GetBehaviourGraph().AddTopological(point.entity, {curve.entity});
      AddContinuityIndices(*owned, indices);
    }
    if (!AddPatternImpliedG1AndG2ConstrainedIndices(*reference, indices)) {
      manager_.SetConfigureResult(QOR::ResultTypeNotAllowed);
    }
  }
  for (const int index : indices.g1) data.AddG1ConstrainedIndex(index);
  for (const int index : indices.g2) data.AddG2ConstrainedIndex(index);
}

// The edit moves it by itself. The one in the middle of a conic always does.
bool ConnectedProfiles::IsVariationalPoint(const OwnedGeometry& owned) {
  const PointOfCurve each(owned);
  if (!each.point) return false;
  const int curve = each.point->GetOwnerEntityReference()->GetEntityTag();
  if (each.isSecond && kernel_.EntityGetGeometryClass(curve) == EntityClass::Conic) return true;
  const int point = each.point->GetGeometryTag();
  if (each.isControl) return manager_.Purity().QueryEntityImpurity(point);
  // The library bends no curve through points: they follow, unless the host drags or holds them.
  return manager_.IsInitialSeedEntity(point) || !manager_.Purity().IsEntityPureForRule(point, 0);
}

void ConnectedProfiles::AddContinuityIndices(const OwnedGeometry& owned, ContinuityIndices& indices) const {
  const PointOfCurve each(owned);
  for (const Relation* const relation : each.point->GetGeometryReference()->GetRelations()) {
    if (manager_.IsRelationRelaxed(relation)) continue;
    if (!relation->GetReferenceHelpData(each.point->GetOwnerEntityReference())) continue;
    if (relation->GetRelationType() == QOR::RelationTypeEqualDirection) indices.g1.insert(each.index);
    if (relation->GetRelationType() == QOR::RelationTypeEqualCurvature) indices.g2.insert(each.index);
  }
}

// What holds the curves that this one repeats holds it too. False for a copy that has points of its own.
bool ConnectedProfiles::AddPatternImpliedG1AndG2ConstrainedIndices(const Reference& curve, ContinuityIndices& indices) {
  if (kernel_.EntityGetGeometryClass(curve.GetEntityTag()) != EntityClass::Bcurve) return true;
  for (const Pattern* pattern : curve.GetFilteredFacePatterns()) {
    if (!pattern->GetStructureObjectParents().empty()) {
      pattern = dynamic_cast<const Pattern*>(pattern->GetStructureObjectParents().front());
    }
    if (!pattern || pattern->GetStructureObjectBehaviour().first != QOR::StructureObjectBehaviourTypeChangeLeafShape) {
      continue;
    }
    int occurrence = -1, member = -1, outer = -1;
    pattern->GetOccurrenceIndex(curve.GetEntityTag(), occurrence, &member, &outer);
    if (occurrence <= 0 && outer <= 0) continue;
    if (!curve.GetControlPoints().empty() || !curve.GetInterpolationPoints().empty()) return false;

    const auto [known, isNew] = patternedIndices_.try_emplace({pattern, member});
    if (isNew) {
      for (const Reference* const master : GetMasterCurves(*pattern, member, outer >= 0)) {
        for (const OwnedGeometry* const owned : OwnedPointsOf(*master)) {
          if (IsVariationalPoint(*owned)) AddContinuityIndices(*owned, known->second);
        }
      }
    }
    indices.g1.insert(known->second.g1.begin(), known->second.g1.end());
    indices.g2.insert(known->second.g2.begin(), known->second.g2.end());
  }
  return true;
}

// The first of the curves, or all that the first of the inner patterns holds.
std::vector<Reference*> ConnectedProfiles::GetMasterCurves(const Pattern& pattern, int member, bool isInner) const {
  const Pattern* const holder = isInner ? pattern.GetChildPattern(0) : &pattern;
  std::vector<Reference*> masters;
  for (int i = 0; holder && i < (isInner ? holder->GetNestedOccurrenceCount() : 1); ++i) {
    const std::vector<Object*> members = holder->GetNestedOccurrence(i, false);
    if (member < 0 || member >= std::ssize(members)) continue;
    if (auto* const master = dynamic_cast<Reference*>(members[member])) masters.push_back(master);
  }
  return masters;
}

}  // namespace VOVERAD019
