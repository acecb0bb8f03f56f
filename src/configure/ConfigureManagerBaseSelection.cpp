// What the staged operations select, and what an algorithm has made of it.

#include <algorithm>
#include <iterator>

#include "adaptors/kernel/BXUtils.h"
#include "adaptors/kernel/TangentFaces.h"
#include "configure/ConfigureManagerBase.h"
#include "configure/OffsetDataArray.h"
#include "features/ModelDataCache.h"
#include "geometry/GeometryUtils.h"
#include "interaction/Instance.h"
#include "interaction/Interaction.h"
#include "interaction/InteractionBase.h"
#include "interaction/base/ReferenceBase.h"
#include "modelling/operations/OperationsManager.h"
#include "relations/Relation.h"
#include "sheetmetal/Section.h"
#include "solver/Solver.h"
#include "solver/geometry/GeometryData.h"

namespace VOVERAD019 {

RefDefPair ConfigureManagerBase::InPart(const RefDefPair& pair) const {
  const bool isShown = pair.instance && IsModellingQORPart(pair.instance->GetQORPart());
  return {pair.entity, isShown ? nullptr : pair.instance};
}

ConfigureManagerBase::Pairs ConfigureManagerBase::GetShownFaces(const RefDefPair& pair) const {
  Section* section = nullptr;
  if (!interaction_->FindSectionReferringToRefDefPair(pair, section)) return {};
  Instance* const cut = pair.instance ? section->GetCutInstance(pair.instance) : section->GetCutInstance(pair.entity);
  Pairs faces;
  for (const int face : section->GetSourceEntities(cut, pair.entity)) faces.push_back(InPart({face, cut}));
  return faces;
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

const std::vector<ConfigureManagerBase::MovedAxis>& ConfigureManagerBase::GetMovedAxes() {
  if (movedAxes_) return *movedAxes_;
  movedAxes_.emplace();
  const auto add = [&](const RefDefPair& moved) {
    const GeometryData geometry(moved);
    if (geometry.HasAxis()) movedAxes_->push_back({moved, geometry.GetPosition(), geometry.GetDirection()});
  };
  for (const RefDefPair& selected : GetSelection()) {
    const Pairs shown = GetShownFaces(selected);
    std::ranges::for_each(shown.empty() ? Pairs{selected} : shown, add);
  }
  // A distance to an axis moves that; one to a wall may as well change a size. Of two axes, a fixed one stays.
  const auto addEnds = [&](const Relation* relation) {
    Pairs axes;
    for (const ReferenceBase* const end : relation->GetReferences()) {
      if (relation->GetRelationSubtype(end) == QOR::RelationSubtypeAxis) axes.push_back(end->GetRefDefPair());
    }
    for (const RefDefPair& axis : axes) {
      const bool isFixed = HasUnrelaxedRelationOfType(axis.entity, QOR::RelationTypeFixed);
      if (axes.size() == 1 || !isFixed) add(InPart(axis));
    }
  };
  if (operationsManager_) std::ranges::for_each(operationsManager_->GetRelationsAdded(), addEnds);
  return *movedAxes_;
}

bool ConfigureManagerBase::IsCarried(const RefDefPair& pair) {
  if (GetMovedAxes().empty()) return false;
  const GeometryData own(pair);
  return own.HasAxis() &&
         (GetSelection().contains(pair) || std::ranges::any_of(GetMovedAxes(), [&](const MovedAxis& moved) {
            return AreLinesCoincident(moved.position, moved.direction, own.GetPosition(), own.GetDirection());
          }));
}

// What the operations say of blends. The eyes of a crank are none where one goes with its bore: its sides lean, and the
// others stay about theirs.
void ConfigureManagerBase::ReadOperationBlendData() {
  operationsManager_->GetBlendData(reblendFaces_, nonReblendFaces_);
  if (!LooksForTangents()) return;  // only as blends do they stay smooth
  const std::vector<int> eyes = FindCarriedEyes();
  nonReblendFaces_.insert(eyes.begin(), eyes.end());
  if (ModelDataCache* const cache = BaseOf(interaction_)->GetModelDataCache()) {
    cache->PrePopulateCacheWithFalse(eyes, true, false);
  }
}

// From a moved bore over its bevels and the flat faces in which it ends. A hub may stand between.
std::vector<int> ConfigureManagerBase::FindCarriedEyes() {
  BXUtils& kernel = BaseOf(interaction_)->GetBXUtils();
  std::vector<int> carried, eyes;
  std::set<int> known;
  const auto add = [&](int face) {
    if (IsCarried({face, nullptr}) && known.insert(face).second) carried.push_back(face);
  };
  for (const MovedAxis& moved : GetMovedAxes())
    if (!moved.pair.instance && kernel.EntityIsFace(moved.pair.entity)) add(moved.pair.entity);
  for (std::size_t i = 0; i < carried.size(); ++i) {
    if (!std::ranges::count(eyes, carried[i]))
      std::ranges::copy(FindEyesOfCrank(kernel, carried[i]), std::back_inserter(eyes));
    for (const int end : kernel.FaceGetAdjacentFaces(carried[i])) {
      if (!kernel.FaceIsPlanar(end))
        add(end);
      else if (known.insert(end).second)
        std::ranges::for_each(kernel.FaceGetAdjacentFaces(end), add);
    }
  }
  return eyes;
}

void ConfigureManagerBase::AddInitialSeedEntities(const Pairs& pairs) {
  for (const RefDefPair& pair : pairs) {
    initialSeedEntities_.insert(pair.entity);
    for (const RefDefPair& face : GetShownFaces(pair)) initialSeedEntities_.insert(face.entity);
  }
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
