// The pairs under which an entity can be seen: in its part, in each instance of it, and where a section cuts one.

#include <algorithm>
#include <utility>

#include "adaptors/kernel/BXUtils.h"
#include "configure/ConfigureManagerBase.h"
#include "features/ModelDataCache.h"
#include "host/Enums.h"
#include "interaction/Instance.h"
#include "interaction/InteractionBase.h"
#include "interaction/Reference.h"
#include "modelling/operations/OperationsManager.h"
#include "sheetmetal/Section.h"

namespace VOVERAD019 {

// What the host has only named says nothing: the part goes as it would without the name.
void ConfigureManagerBase::AddRefDefPairsOfPart(const QORPart& part, int except, Pairs& pairs) {
  for (const QORBody& body : part.GetParentBodies()) {
    for (const Reference* const reference : Reference::FindInteractionReferencesForBody(interaction_, body)) {
      if (reference->GetEntityTag() == except || reference->GetObjectCount() == 0) continue;
      pairs.push_back({reference->GetEntityTag(), nullptr});
      if (reference->GetInstance()) pairs.push_back(reference->GetRefDefPair());
    }
  }
}

void ConfigureManagerBase::AddEntityRefDefPairs(const RefDefPair& pair, Pairs& pairs, bool followSections) {
  Pairs planes;
  const auto add = [&](int entity) {
    pairs.push_back({entity, nullptr});
    if (BaseOf(interaction_)->GetInstances().empty()) return;
    bool hasPart = false;
    for (const Reference* const reference : Reference::FindInteractionReferences(interaction_, entity)) {
      if (!reference->GetInstance()) continue;
      pairs.push_back({entity, reference->GetInstance()});
      if (reference->GetBehaviour() != QOR::ReferenceBehaviourPositioning) continue;
      // The part is placed as a whole: all that is known of its bodies goes with the entity.
      if (!std::exchange(hasPart, true)) AddRefDefPairsOfPart(QORPart(interaction_, entity), entity, pairs);
      if (followSections) AddSectionPlaneRefDefPairs(*reference, planes);
    }
  };
  add(pair.entity);
  for (std::size_t i = 0; i < planes.size(); ++i) add(planes[i].entity);  // the list grows meanwhile
}

// With an entity of a part that is placed as a whole all others are listed, only not the planes that cut them.
void ConfigureManagerBase::AddEntityRefDefPairsOnce(const RefDefPair& pair, Pairs& pairs, bool followSections,
                                                    TagSet& listed) {
  if (!listed.insert(pair.entity)) {
    pairs.push_back({pair.entity});
    if (pair.instance) pairs.push_back(pair);
    return;
  }
  const std::size_t first = pairs.size();
  AddEntityRefDefPairs(pair, pairs, followSections);
  if (followSections && !BaseOf(interaction_)->GetSections().empty()) return;
  for (std::size_t i = first; i < pairs.size(); ++i) listed.insert(pairs[i].entity);
}

// The planes of the sections that cut the instance, each once: a plane can lie on a part that its own section cuts.
void ConfigureManagerBase::AddSectionPlaneRefDefPairs(const Reference& reference, Pairs& planes) {
  if (reference.IsSectionPlaneReference()) return;
  for (const Section* const section : BaseOf(interaction_)->GetSections()) {
    const Reference* const plane = section->GetSectionPlane();
    if (!plane || !section->IsInstanceCut(reference.GetInstance())) continue;
    if (!std::ranges::count(planes, plane->GetRefDefPair())) planes.push_back(plane->GetRefDefPair());
  }
}

ConfigureManagerBase::Pairs ConfigureManagerBase::GetOtherInstanceRefDefPairs(const RefDefPair& pair) {
  Pairs pairs = {pair};
  if (partInstances_.empty() && !pair.instance) return pairs;
  if (!IsEntityInModellingPart(pair.entity)) return pairs;
  for (Instance* const instance : GetInstancesOfPart(QORPart(interaction_, pair.entity))) {
    if (instance != pair.instance) pairs.push_back({pair.entity, instance});
  }
  if (pair.instance) pairs.push_back({pair.entity, nullptr});
  return pairs;
}

ConfigureManagerBase::Pairs ConfigureManagerBase::CompleteForInstances(const Pairs& pairs) const {
  PairSet seen;
  Pairs completed;
  const auto add = [&](const RefDefPair& pair) {
    if (seen.insert(pair).second) completed.push_back(pair);
  };
  const SharedList<Instance*> instances = BaseOf(interaction_)->GetInstances();
  for (const RefDefPair& pair : pairs) {
    add(pair);
    if (pair.instance || instances.empty()) continue;
    const QORBody body = BaseOf(interaction_)->EntityGetParentBody(pair.entity);
    for (Instance* const instance : instances) {
      if (std::ranges::count(instance->GetQORPart().GetParentBodies(), body)) add({pair.entity, instance});
    }
  }
  return completed;
}

// One entity on a construction body, and none is told.
ConfigureManagerBase::Pairs ConfigureManagerBase::IdentifyEntitiesNotOnBoundary(const Pairs& pairs) {
  BXUtils kernel;
  std::map<Instance*, std::vector<int>, TaggedEntityPtrLessThan> facesByInstance;
  for (const RefDefPair& pair : pairs) {
    if (BaseOf(interaction_)->EntityGetParentBody(pair.entity) != QORBody::QORBodyOfEntity(pair.entity)) return {};
    if (kernel.EntityIsFace(pair.entity)) facesByInstance[pair.instance].push_back(pair.entity);
  }

  Pairs inner;
  for (const auto& [instance, faces] : facesByInstance) {
    const std::set<int> group(faces.begin(), faces.end());
    const auto isInGroup = [&](int face) { return group.contains(face); };
    const auto isInner = [&](int edge) { return std::ranges::all_of(kernel.EdgeGetFaces(edge), isInGroup); };
    for (const int face : faces) {
      if (std::ranges::all_of(kernel.FaceGetEdges(face), isInner)) inner.push_back({face, instance});
    }
  }
  return inner;
}

void ConfigureManagerBase::PrePopulateModelDataCache(const Pairs& pairs) {
  if (!operationsManager_ || !operationsManager_->GetFirstOperation() ||
      operationsManager_->GetFirstOperationType() == QOR::OperationTypeDragBlendRadius) {
    return;
  }
  std::vector<int> faces;
  for (const RefDefPair& pair : IdentifyEntitiesNotOnBoundary(pairs)) faces.push_back(pair.entity);
  if (ModelDataCache* const cache = BaseOf(interaction_)->GetModelDataCache()) {
    cache->PrePopulateCacheWithFalse(faces, true, true);
  }
}

}  // namespace VOVERAD019
