/*
 * Narrows the selected references before a configure. If the options ask for it, selected blends
 * are dropped unless something pins them down: faces that are no blends, and blends that depend on
 * no other selected blend, are kept at once, and the rest are judged by the faces they rest on.
 * Dropped blends are recorded in the access data and can add under faces as extra pairs. The blend
 * steps share cache_, which lives only while FilterSelectedBoundaryBlends runs. Last, the geometry
 * of a coincident point gives way to its proxy.
 */
#include <algorithm>

#include "adaptors/kernel/BXUtils.h"
#include "adaptors/kernel/QORBody.h"
#include "configure/ConfigureOptions.h"
#include "diagnostics/StageTimer.h"
#include "diagnostics/UnitAccessData.h"
#include "features/ModelDataCache.h"
#include "host/Enums.h"
#include "interaction/Instance.h"
#include "interaction/Interaction.h"
#include "interaction/Reference.h"
#include "interaction/SelectionManager.h"
#include "interaction/geometry/CoincidentPoint.h"

namespace VOVERAD019 {
namespace {

bool ContainsAny(const std::set<int>& faces, const std::vector<int>& side) {
  return std::ranges::any_of(side, [&faces](int face) { return faces.contains(face); });
}

}  // namespace

void SelectionManager::FilterSelectedReferences() {
  additionalPairs_ = {};
  const ConfigureOptions& options = *interaction_->GetConfigureOptions();
  // Both the option and the algorithm have to match; otherwise the whole selection passes
  // unchanged.
  if (options.GetAutoIgnoreSelectedBoundaryBlendsType() == QOR::AutoIgnoreSelectedBoundaryBlendsTypeAll &&
      options.GetConfigureAlgorithm() == QOR::ConfigureAlgorithm2) {
    const StageTimer timer(interaction_->GetInfoCollector(), InfoCollectorType::FilterSelectedBoundaryBlends);
    FilterSelectedBoundaryBlends();
  } else {
    filtered_ = selected_;
  }

  // A proxy stands for the geometry of its point.
  for (const CoincidentPoint* const point : interaction_->GetCoincidentPoints()) {
    const Reference* const proxy = point->GetProxyReference();
    // Without a proxy the geometry reference stays in the selection.
    if (!proxy || std::ranges::find(filtered_, point->GetGeometryReference()) == filtered_.end()) continue;
    filtered_.erase(std::ranges::find(filtered_, point->GetGeometryReference()));
    additionalPairs_.push_back(proxy->GetRefDefPair());
  }
}

// Keeps of the selected blends those that the rest of the selection pins down.
void SelectionManager::FilterSelectedBoundaryBlends() {
  cache_ = std::make_shared<FilterCache>();
  filtered_ = {};
  // Each instance is judged by itself, since a face selected in one says nothing about its
  // neighbours in another. References without an instance go under the null key.
  std::map<Instance*, std::set<int>, TaggedEntityPtrLessThan> selectedByInstance;
  for (const Reference* const reference : selected_) {
    selectedByInstance[reference->GetInstance()].insert(reference->GetEntityTag());
  }

  BXUtils& kernel = interaction_->GetBXUtils();
  // Collects tags without their instance: if face 40 is selected in two instances and kept in one,
  // both of its references survive.
  std::set<int> keptInAll;
  for (const auto& [instance, entities] : selectedByInstance) {
    Faces selected, kept, others, candidates;
    for (const int entity : entities) {
      if (!kernel.EntityIsFace(entity)) {
        others.insert(entity);
        continue;
      }
      // A face with a rigid feature is kept without further test. It still counts as selected, so
      // blends next to it can rest on it.
      selected.insert(entity);
      (interaction_->Model()->TopolHasRigidFeature(entity) ? kept : candidates).insert(entity);
    }
    Faces blends, dependent;
    SplitSelectedBlends(candidates, blends, kept);
    SplitDependentBlends(blends, dependent, kept);

    Faces plain, mutual;
    for (const int blend : dependent) (interaction_->Model()->EntityIsBlend(blend) ? plain : mutual).insert(blend);
    for (const Faces* const faces : {&plain, &mutual, &kept}) {
      for (const int face : *faces) {
        // CollectUnderFacesOfIgnoredBlends asks only whether a face has an entry here, so the kept
        // ones, stored as false, count as well.
        cache_->considered[face] = faces != &kept;
        cache_->isBlend[face] = faces == &mutual;
      }
    }
    // Comes before the loop, because the blends kept here can pin down plain ones. These are
    // judged against the selection, the plain ones against what is kept.
    KeepDependentBlends(mutual, selected, kept);
    std::size_t before;
    // Repeats until a pass keeps nothing new. With 1 and 2 kept, blend 3 on 1 and 2, and blend 4
    // on 2 and 3, the first pass keeps 3, the second 4, and the empty set ends the loop.
    do {
      before = kept.size();
      KeepResolvedBlends(plain, kept);
    } while (kept.size() > before && !plain.empty());

    keptInAll.insert(others.begin(), others.end());
    keptInAll.insert(kept.begin(), kept.end());
  }

  std::vector<int> dropped;
  for (std::size_t i = 0; i < selected_.size(); ++i) {
    if (keptInAll.contains(selected_[i]->GetEntityTag())) {
      filtered_.push_back(selected_[i]);
    } else {
      dropped.push_back(static_cast<int>(i));
    }
  }
  // Has to run before the cache is released, as it reads the under sides stored there.
  CollectUnderFacesOfIgnoredBlends(dropped);
  for (const int position : dropped) {
    const Reference* const reference = selected_[position];
    const Instance* const instance = reference->GetInstance();
    interaction_->GetUnitAccessData().boundaryBlendEntities.emplace_back(reference->GetEntityTag(),
                                                                         instance ? instance->GetTag() : 0);
  }

  // The configure that follows starts with a clean cache.
  if (interaction_->GetModelDataCache()) {
    interaction_->DeleteModelDataCache();
    interaction_->MakeModelDataCache(true);
  }
  cache_.reset();
}

void SelectionManager::SplitSelectedBlends(const Faces& faces, Faces& blends, Faces& kept) {
  for (const int face : faces) {
    std::vector<std::vector<int>> sides;
    // False means that the face is no blend to be judged, so it is kept.
    if (!interaction_->Model()->EntityGetBlendUndersWithMutuallyDependent(face, sides)) {
      kept.insert(face);
      continue;
    }
    blends.insert(face);
    std::vector<int>& unders = cache_->unders[face];
    unders.clear();  // it may be selected in several instances
    // The flat list is filled before the sides are moved away into the cache.
    for (const std::vector<int>& side : sides) unders.insert(unders.end(), side.begin(), side.end());
    cache_->underSides[face] = std::move(sides);
  }
}

void SelectionManager::SplitDependentBlends(const Faces& blends, Faces& dependent, Faces& kept) {
  Faces onOthers;
  for (const int blend : blends) {
    const std::vector<int>& found = GetDependentBlends(blend);
    onOthers.insert(found.begin(), found.end());
  }
  // If 6 depends on 5 and both are in the set, 5 is kept and 6 has to be judged further.
  for (const int blend : blends) (onOthers.contains(blend) ? dependent : kept).insert(blend);
}

void SelectionManager::KeepDependentBlends(const Faces& blends, const Faces& selected, Faces& kept) {
  for (const int blend : blends) {
    std::vector<int> chain;
    interaction_->Model()->EntityGetBlendIncChainWithMutuallyDependent(blend, chain);
    // A blend that is alone in its chain is kept without looking at its sides.
    if (chain.size() == 1 || IsDependentBlendKept(blend, selected)) kept.insert(blend);
  }
}

bool SelectionManager::IsDependentBlendKept(int blend, const Faces& selected) {
  const std::vector<std::vector<int>>& sides = GetBlendUnderSides(blend);
  const auto isSelected = [&selected](const std::vector<int>& side) { return ContainsAny(selected, side); };
  const auto selectedSides = std::ranges::count_if(sides, isSelected);
  // Two selected sides pin the blend down; none, or more than two, do not. Only a single one needs
  // the closer look below.
  if (selectedSides != 1) return selectedSides == 2;

  // The other side may be one blend in several faces.
  const auto other = std::find_if_not(sides.rbegin(), sides.rend(), isSelected);
  std::vector<int> geometries;
  bool areBlends = true;
  for (const int face : other == sides.rend() ? sides.front() : *other) {
    if (selected.contains(face)) continue;
    areBlends = areBlends && IsBlendFace(face);
    geometries.push_back(interaction_->GetBXUtils().EntityGetGeometry(face));
  }
  // Several faces count as one blend only if their geometries coincide. With no unselected face
  // left the test passes too.
  if (areBlends && (geometries.size() < 2 || interaction_->GetBXUtils().EntitiesAllCoincident(geometries))) return true;

  // Or a selected blend next to it is pinned down elsewhere.
  const std::vector<int>& side = *std::ranges::find_if(sides, isSelected);
  // Such a neighbour rests on a face other than this blend that is neither selected nor a blend
  // itself.
  return std::ranges::any_of(side, [&](int face) {
    if (!selected.contains(face) || !IsBlendFace(face)) return false;
    return std::ranges::any_of(GetBlendUnders(face), [&](int under) {
      return under != blend && !selected.contains(under) && !IsBlendFace(under);
    });
  });
}

void SelectionManager::KeepResolvedBlends(Faces& blends, Faces& kept) {
  BXUtils& kernel = interaction_->GetBXUtils();
  const auto isResolved = [&](int blend) {
    const std::vector<int>& unders = GetBlendUnders(blend);
    const std::vector<std::vector<int>>& sides = GetBlendUnderSides(blend);
    // With more than two under faces in two sides, the sides are compared: both touch a kept face
    // or neither does. Otherwise every under face has to be kept.
    const bool arePinned = unders.size() > 2 && sides.size() == 2
                               ? ContainsAny(kept, sides[0]) == ContainsAny(kept, sides[1])
                               : std::ranges::all_of(unders, [&kept](int under) { return kept.contains(under); });
    if (arePinned) return true;
    std::vector<int> chain;
    // A blend that is not pinned still passes if it is a cylinder, alone in its chain, and all
    // blends depending on it are analytic surfaces.
    if (kernel.EntityGetGeometryClass(blend) != EntityClass::Cylinder) return false;
    interaction_->Model()->EntityGetBlendIncChain(blend, chain);
    return chain.size() == 1 && std::ranges::all_of(GetDependentBlends(blend), [&kernel](int dependent) {
             return kernel.EntityIsAnalyticSurface(dependent);
           });
  };
  // Collected first, so a pass judges all blends against the same kept set and nothing is erased
  // from blends while it is iterated.
  Faces resolved;
  for (const int blend : blends) {
    if (isResolved(blend)) resolved.insert(blend);
  }
  // Comes before the merge, which moves the elements out of resolved.
  for (const int blend : resolved) blends.erase(blend);
  kept.merge(resolved);
}

void SelectionManager::CollectUnderFacesOfIgnoredBlends(const std::vector<int>& droppedPositions) {
  for (const int position : droppedPositions) {
    const Reference* const reference = selected_[position];
    const QORBody body = QORBody::QORBodyOfEntity(reference->GetEntityTag());
    for (const std::vector<int>& side : cache_->underSides[reference->GetEntityTag()]) {
      const bool isElsewhere =
          std::ranges::any_of(side, [&body](int face) { return QORBody::QORBodyOfEntity(face) != body; });
      const bool isConsidered =
          std::ranges::any_of(side, [this](int face) { return cache_->considered.contains(face); });
      // A side is added as a whole when at least one of its faces lies on another body and none
      // was considered before.
      if (!isElsewhere || isConsidered) continue;
      for (const int face : side) additionalPairs_.push_back({face, reference->GetInstance()});
    }
  }
}

bool SelectionManager::IsBlendFace(int face) {
  const auto known = cache_->isBlend.find(face);
  if (known != cache_->isBlend.end()) return known->second;
  const bool isBlend = interaction_->Model()->EntityIsBlendWithMutuallyDependent(face);
  // Only a negative answer is stored. It also marks the face as considered, which keeps its side
  // out of the additional pairs later.
  if (!isBlend) cache_->considered[face] = cache_->isBlend[face] = false;
  return isBlend;
}

const std::vector<std::vector<int>>& SelectionManager::GetBlendUnderSides(int face) {
  // For selected blends SplitSelectedBlends has already stored the sides, mutually dependent ones
  // included; the plain query serves other faces. The returned reference points into cache_ and
  // must not outlive it.
  const auto [entry, isNew] = cache_->underSides.try_emplace(face);
  if (isNew) interaction_->Model()->EntityGetBlendUnders(face, entry->second);
  return entry->second;
}

const std::vector<int>& SelectionManager::GetBlendUnders(int face) {
  const auto [entry, isNew] = cache_->unders.try_emplace(face);
  if (isNew) interaction_->Model()->EntityGetBlendUndersWithMutuallyDependent(face, entry->second);
  return entry->second;
}

const std::vector<int>& SelectionManager::GetDependentBlends(int face) {
  // An empty result is stored as well, so a face without dependents is asked about only once.
  const auto [entry, isNew] = cache_->dependents.try_emplace(face);
  if (isNew) interaction_->Model()->EntityGetDependentBlendsWithMutuallyDependent(face, entry->second);
  return entry->second;
}

}  // namespace VOVERAD019
