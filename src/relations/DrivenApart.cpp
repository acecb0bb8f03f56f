#include "relations/DrivenApart.h"

#include <algorithm>
#include <optional>

#include "geometry/Dir.h"
#include "geometry/Tolerances.h"
#include "host/Enums.h"
#include "interaction/InteractionBase.h"
#include "interaction/Reference.h"
#include "modelling/operations/OperationsManager.h"
#include "relations/Relation.h"
#include "relations/records/RelationTraits.h"
#include "solver/geometry/GeometryData.h"

namespace VOVERAD019 {
namespace {

// Along which a relation holds a distance: across a plane, or from one axis or line to the other.
std::optional<Dir> GetWay(const Relation& relation) {
  if (relation.GetNumReferences() < 2) return {};
  const GeometryData a(relation.GetReference(0)->GetRefDefPair()), b(relation.GetReference(1)->GetRefDefPair());
  for (const GeometryData* const end : {&a, &b}) {
    if (end->GetType() == QOR::GeometricFindGeometryTypePlane) return end->GetDirection();
  }
  const auto isLine = [](const GeometryData& end) {
    return end.GetType() == QOR::GeometricFindGeometryTypeLine || end.HasAxis();
  };
  if (!isLine(a) || !isLine(b)) return {};
  const Vec& along = a.GetDirection();
  const Vec between = b.GetPosition() - a.GetPosition();
  const Vec across = AreDirsParallel(a.GetDirection(), b.GetDirection()) ? between - DotProduct(between, along) * along
                                                                         : CrossProduct(along, b.GetDirection());
  return IsEqualLinear(across.Length(), 0) ? std::nullopt : std::optional(Dir(across));
}

bool HoldsAlong(const Relation& relation, const Dir& way) {
  if (relation.GetRelationType() == QOR::RelationTypeRigid) return true;
  if (relation.GetRelationType() == QOR::RelationTypeConcentric) {
    return AreDirsPerpendicular(GeometryData(relation.GetReference(0)->GetRefDefPair()).GetDirection(), way);
  }
  if (TraitsOf(relation.GetRelationType()).gap == RelationTraits::Gap::Any) return false;
  const std::optional<Dir> own = GetWay(relation);
  return own && AreDirsParallel(*own, way);
}

bool IsOfPart(const Relation& relation) {
  return std::ranges::none_of(relation.GetReferences(), [](const ReferenceBase* end) { return end->GetInstance(); });
}

}  // namespace

DrivenApart::DrivenApart(Interaction& interaction) {
  const OperationsManager::Relations driven = BaseOf(&interaction)->GetOperationsManager()->GetRelationsAdded();
  std::set<int> fixed;  // they stay together
  const auto follow = [&](int end, const Dir& way) {
    Side side{end};
    std::vector<int> reached{end};
    const auto reach = [&](int entity) {
      if (side.insert(entity).second) reached.push_back(entity);
    };
    while (!reached.empty()) {
      const int entity = reached.back();
      reached.pop_back();
      if (fixed.contains(entity)) std::ranges::for_each(fixed, reach);
      for (const Reference* const reference : Reference::FindInteractionReferences(&interaction, entity)) {
        for (Relation* const relation : reference->GetRelations()) {
          const bool counts = !driven.contains(relation) && !relation->GetMadeByConfigure() && !relation->IsRelaxed() &&
                              IsOfPart(*relation);
          if (!counts || !HoldsAlong(*relation, way)) continue;
          for (const ReferenceBase* const other : relation->GetReferences()) reach(other->GetEntityTag());
        }
      }
    }
    return side;
  };
  for (const Relation* const relation : driven) {
    const std::optional<Dir> way =
        TraitsOf(relation->GetRelationType()).gap == RelationTraits::Gap::Value && IsOfPart(*relation)
            ? GetWay(*relation)
            : std::nullopt;
    if (!way) continue;
    if (fixed.empty()) {
      for (const Relation* const each : BaseOf(&interaction)->GetRelations()) {
        if (each->GetRelationType() != QOR::RelationTypeFixed || each->IsRelaxed() || !IsOfPart(*each)) continue;
        for (const ReferenceBase* const end : each->GetReferences()) fixed.insert(end->GetEntityTag());
      }
    }
    const int first = relation->GetReference(0)->GetEntityTag(), second = relation->GetReference(1)->GetEntityTag();
    Side ofFirst = follow(first, *way);
    if (ofFirst.contains(second)) continue;  // the host has said too much
    sides_.emplace_back(std::move(ofFirst), follow(second, *way));
    ends_.insert({first, second});
  }
}

bool DrivenApart::Leaves(int entity, const std::set<int>& others) const {
  if (ends_.contains(entity)) return false;
  const auto isAny = [&](const Side& side) {
    const auto& [few, many] =
        std::minmax(side, others, [](const auto& a, const auto& b) { return a.size() < b.size(); });
    return std::ranges::any_of(few, [&many = many](int each) { return many.contains(each); });
  };
  return std::ranges::any_of(sides_, [&](const auto& sides) {
    return (sides.first.contains(entity) && isAny(sides.second)) ||
           (sides.second.contains(entity) && isAny(sides.first));
  });
}

}  // namespace VOVERAD019
