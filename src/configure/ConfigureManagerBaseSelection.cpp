// What the staged operations select, and what an algorithm has made of it.

#include <algorithm>

#include "adaptors/kernel/BXUtils.h"
#include "configure/ConfigureManagerBase.h"
#include "configure/OffsetDataArray.h"
#include "features/ModelDataCache.h"
#include "geometry/GeometryUtils.h"
#include "interaction/Instance.h"
#include "interaction/InteractionBase.h"
#include "interaction/base/ReferenceBase.h"
#include "modelling/operations/OperationsManager.h"
#include "relations/Relation.h"
#include "solver/Solver.h"
#include "solver/geometry/GeometryData.h"

namespace VOVERAD019 {

RefDefPair ConfigureManagerBase::InPart(const RefDefPair& pair) const {
  const bool isShown = pair.instance && IsModellingQORPart(pair.instance->GetQORPart());
  return {pair.entity, isShown ? nullptr : pair.instance};
}

const ConfigureManagerBase::PairSet& ConfigureManagerBase::GetSelection() {
  static const PairSet kNothing;
  if (!operationsManager_) return kNothing;
  if (!selection_) {
    selection_ = std::make_unique<PairSet>();
    for (const RefDefPair& pair : operationsManager_->GetRigidGroupRDPSet()) selection_->insert(InPart(pair));
  }
  return *selection_;
}

std::set<int> ConfigureManagerBase::GetSelectedEntityTags() {
  std::set<int> entities;
  for (const RefDefPair& pair : GetSelection()) entities.insert(pair.entity);
  return entities;
}

bool ConfigureManagerBase::IsCarried(const RefDefPair& pair) {
  using Axis = std::pair<Vec, Dir>;
  const auto areOne = [](const Axis& a, const Axis& b) {
    return AreLinesCoincident(a.first, a.second, b.first, b.second);
  };
  const auto findAxis = [](const RefDefPair& round) -> std::optional<Axis> {
    const GeometryData geometry(round);
    return geometry.HasAxis() ? std::optional(Axis(geometry.GetPosition(), geometry.GetDirection())) : std::nullopt;
  };
  if (!movedAxes_) {
    movedAxes_.emplace();
    const auto add = [&](const RefDefPair& moved) {
      if (const auto axis = findAxis(moved)) movedAxes_->push_back(*axis);
    };
    std::ranges::for_each(GetSelection(), add);
    // A distance to an axis moves that, unless it is fixed; one to a wall may as well change a size.
    const auto addEnds = [&](const Relation* relation) {
      for (const ReferenceBase* const end : relation->GetReferences()) {
        if (relation->GetRelationSubtype(end) == QOR::RelationSubtypeAxis &&
            !HasUnrelaxedRelationOfType(end->GetEntityTag(), QOR::RelationTypeFixed)) {
          add(InPart(end->GetRefDefPair()));
        }
      }
    };
    if (operationsManager_) std::ranges::for_each(operationsManager_->GetRelationsAdded(), addEnds);
  }
  const auto own = movedAxes_->empty() ? std::nullopt : findAxis(pair);
  return own && (GetSelection().contains(pair) ||
                 std::ranges::any_of(*movedAxes_, [&](const Axis& moved) { return areOne(moved, *own); }));
}

void ConfigureManagerBase::AddInitialSeedEntities(const Pairs& pairs) {
  for (const RefDefPair& pair : pairs) initialSeedEntities_.insert(pair.entity);
}

bool ConfigureManagerBase::IsInitialSeedOrOffsetOfSeed(int entity, bool useFoundOffsets, bool useModel) {
  if (IsInitialSeedEntity(entity)) return true;
  if (initialSeedEntities_.empty() || !BXUtils().EntityIsFace(entity)) return false;

  const auto isSeed = [this](int face) { return IsInitialSeedEntity(face); };
  if (useFoundOffsets && std::ranges::any_of(GetOffsetDataArray().GetOffsetsFaces(entity), isSeed)) return true;
  std::vector<int> ownSide, otherSide;
  return useModel && BaseOf(interaction_)->Model()->FaceGetOffsetFaces(entity, ownSide, otherSide) &&
         (std::ranges::any_of(ownSide, isSeed) || std::ranges::any_of(otherSide, isSeed));
}

int ConfigureManagerBase::AddOperationEntitiesToSolver() {
  if (!operationsManager_ || !solver_) return 0;
  std::vector<int> entities;
  operationsManager_->GetFixedEntities(entities);
  solver_->AddEntitiesToFix(entities);
  return static_cast<int>(entities.size());
}

}  // namespace VOVERAD019
