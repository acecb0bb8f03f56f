#include <algorithm>

#include "adaptors/kernel/BXUtils.h"
#include "common/Lists.h"
#include "geometry/Tolerances.h"
#include "host/Interface.h"
#include "interaction/Instance.h"
#include "interaction/InteractionState.h"
#include "interaction/Reference.h"
#include "interaction/TagManager.h"
#include "interaction/base/ObjectCast.h"
#include "interaction/base/QORPart.h"
#include "interaction/geometry/VirtualVertex.h"
#include "relations/EquivalenceClass.h"
#include "relations/finder/RelationshipFinder.h"
#include "sheetmetal/Loop.h"

namespace VOVERAD019 {
namespace {

using Entry = ReferenceMap::value_type;

}  // namespace

ReferenceMap Interaction::GetReferenceMap() const { return state_->references; }

void Interaction::AddToReferenceMap(int entity, Instance* instance, Reference* reference) {
  const Entry entry({entity, instance}, reference);
  if (std::ranges::count(state_->references.EqualRange(entry.first), entry) == 0) Change(state_->references).Add(entry);
}

void Interaction::RemoveFromReferenceMap(int entity, Instance* instance, Reference* reference) {
  const auto present = state_->references.EqualRange(RefDefPair{entity, instance});
  const auto found = std::ranges::find(present, reference, &Entry::second);
  if (found != present.end()) Change(state_->references).erase(found);
}

Reference* InteractionBase::FindInReferenceMap(int entity, Instance* instance) const {
  const RefDefPair pair{entity, instance};
  const ReferenceMap& references = state_->references;
  const auto found = references.Find(pair);
  if (found == references.end()) return nullptr;
  const bool isOnly = std::next(found) == references.end() || std::next(found)->first != pair;
  return isOnly ? found->second : nullptr;
}

Reference* InteractionBase::FindInReferenceMap(const RefDefPair& pair, bool fallBackToNoInstance) const {
  const bool fallsBack = fallBackToNoInstance && pair.instance && !state_->references.contains(pair);
  return FindInReferenceMap(pair.entity, fallsBack ? nullptr : pair.instance);
}

std::vector<Reference*> InteractionBase::FindAllInReferenceMap(int entity, Instance* instance) const {
  std::vector<Reference*> references;
  for (const Entry& entry : state_->references.EqualRange(RefDefPair{entity, instance}))
    references.push_back(entry.second);
  return references;
}

std::vector<Reference*> InteractionBase::FindAllInReferenceMap(int entity) const {
  std::vector<Reference*> references;
  for (const Entry& entry : state_->references.EqualRange(entity)) references.push_back(entry.second);
  return references;
}

std::vector<EquivalenceClassReference*> InteractionBase::FindInEquivalenceClassReferenceMap(
    EquivalenceClass* equivalenceClass, Instance* instance) const {
  std::vector<EquivalenceClassReference*> references;
  const std::pair key(equivalenceClass, instance);
  for (const auto& entry : state_->equivalenceClassReferences.EqualRange(key)) references.push_back(entry.second);
  return references;
}

EquivalenceClassReference* InteractionBase::FindEquivalenceClassReference(EquivalenceClass* equivalenceClass,
                                                                          Instance* instance) const {
  const std::vector<EquivalenceClassReference*> references =
      FindInEquivalenceClassReferenceMap(equivalenceClass, instance);
  return references.size() == 1 ? references[0] : nullptr;
}

std::vector<EquivalenceClassReference*> InteractionBase::GetAllEquivalenceClassReferences() const {
  std::vector<EquivalenceClassReference*> references;
  for (const auto& [key, reference] : state_->equivalenceClassReferences) references.push_back(reference);
  return references;
}

LoopReference* InteractionBase::FindInLoopReferenceMap(Loop* loop, Instance* instance) const {
  const auto found = state_->loopReferences.Find(std::pair(loop, instance));
  return found == state_->loopReferences.end() ? nullptr : found->second;
}

std::set<Reference*, TaggedEntityPtrLessThan> InteractionBase::GetAllReferences() const {
  std::set<Reference*, TaggedEntityPtrLessThan> references;
  for (const Entry& entry : state_->references) references.insert(entry.second);
  return references;
}

void Interaction::InterfaceSetOnReferences() {
  QOR::Interface* const hostInterface = QOR::InterfaceManager::FindInterface(GetTag());
  if (!hostInterface) return;
  for (const Entry& entry : state_->references) entry.second->SetQORPointers(hostInterface);
}

bool InteractionBase::IsEntityReferenceEquivalenceClassHead(int entity, EquivalenceClass** equivalenceClass) const {
  const Reference* const reference = FindInReferenceMap(entity, nullptr);
  return reference && reference->IsEquivalenceClassHeadReference(equivalenceClass);
}

VirtualVertex* Interaction::FindCommonVirtualVertex(const std::vector<Reference*>& references,
                                                    const Vec* position) const {
  const auto tagsOf = [](const Reference* reference) {
    const std::vector<VirtualVertex*> vertices = reference->GetVirtualVertices();
    std::set<int> tags;
    for (const VirtualVertex* const vertex : vertices) tags.insert(vertex->GetTag());
    return tags;
  };
  if (references.empty()) return nullptr;
  std::set<int> common = tagsOf(references.front());
  for (const Reference* const reference : references) {
    const std::set<int> tags = tagsOf(reference);
    std::erase_if(common, [&tags](int tag) { return !tags.contains(tag); });
  }
  for (const int tag : common) {
    VirtualVertex* const vertex = GetTagManager()->FindVirtualVertexFromTag(tag);
    if (!position || ArePositionsCoincident(vertex->GetVirtualPointPosition(), *position)) return vertex;
  }
  return nullptr;
}

bool Interaction::PositioningReferencesExist() const {
  return std::ranges::any_of(state_->references, [](const Entry& entry) {
    return entry.second->GetBehaviour() == QOR::ReferenceBehaviourPositioning;
  });
}

void Interaction::FindReferencesOutsideParts(std::vector<Reference*>& withoutBody,
                                             std::vector<std::pair<TaggedEntity*, QORBody>>& withBody,
                                             const std::set<int>& leftOutBodies) {
  withBody.clear();
  withoutBody.clear();
  const std::set<Reference*, TaggedEntityPtrLessThan> references = GetAllReferences();
  for (Reference* const reference : references) {
    if (!kernel_->EntityIsValid(reference->GetEntityTag())) continue;
    const QORBody body = EntityGetParentBody(reference->GetEntityTag());
    if (!body.IsNotNull()) {
      withoutBody.push_back(reference);
    } else if (!leftOutBodies.contains(body.tag()) && !QORPart(this, body, true).GetPart()) {
      withBody.emplace_back(reference, body);
    }
  }
}

int Interaction::GetVirtualGeometryReferences(std::vector<Reference*>& withBody,
                                              std::vector<Reference*>& withoutBody) const {
  withBody.clear();
  withoutBody.clear();
  std::set<Reference*, TaggedEntityPtrLessThan> references;
  for (const Entry& entry : state_->references) {
    if (entry.second->IsGeometrySupported()) references.insert(entry.second);
  }
  for (Reference* const reference : references) {
    (reference->IsEntityInBody(QORBody()) ? withoutBody : withBody).push_back(reference);
  }
  return static_cast<int>(withBody.size() + withoutBody.size());
}

int Interaction::GetGeometryReferenceEntities(std::vector<int>& onBody, std::vector<int>& onNone) const {
  for (const Reference* const reference : GetAllReferences()) {
    if (reference->IsEntityInBody(QORBody())) {
      onNone.push_back(reference->GetEntityTag());
    } else if (reference->IsGeometrySupported()) {
      onBody.push_back(reference->GetEntityTag());
    }
  }
  return static_cast<int>(onBody.size() + onNone.size());
}

bool Interaction::IsFreeGeometryRefDefPair(const RefDefPair& pair) {
  return !pair.instance && BXUtils().EntityIsValid(pair.entity) && !QORBody::QORBodyOfEntity(pair.entity).IsNotNull();
}

std::vector<RefDefPair> Interaction::ExpandRefDefPairsToInstances(const std::vector<RefDefPair>& pairs) {
  std::vector<RefDefPair> expanded;
  RefDefPairSet known;
  const auto add = [&](const RefDefPair& pair) {
    if (known.insert(pair).second) expanded.push_back(pair);
  };
  for (const RefDefPair& pair : pairs) {
    add(pair);
    const QORBody body = pair.instance ? QORBody() : EntityGetParentBody(pair.entity);
    if (!body.IsNotNull()) continue;
    for (Instance* const instance : GetInstances()) {
      if (Contains(instance->GetQORPart().GetParentBodies(), body)) add({pair.entity, instance});
    }
  }
  return expanded;
}

std::vector<Reference*> Interaction::GetCurveReferences(const QORBody& body) {
  std::vector<Reference*> references;
  if (body.IsNotNull()) {
    for (const int geometry : body.GetCurves(GetInterfaceVersion())) {
      const std::vector<Reference*> onCurve = Reference::FindInteractionReferences(this, geometry);
      references.insert(references.end(), onCurve.begin(), onCurve.end());
    }
    return references;
  }
  const std::vector<int> partitions = GetPartitions();
  for (const int partition : partitions) {
    for (const int geometry : kernel_->PartitionGetGeometries(partition)) {
      if (Reference* const reference = FindInReferenceMap(geometry, nullptr)) references.push_back(reference);
    }
  }
  return references;
}

Reference* Interaction::TrueMemberForRedundantRefDefPair(const RefDefPair& pair) {
  const EquivalenceClass* const owner = relationshipFinder_->RedundantRefDefPairGetOwningEC(pair);
  return owner ? ObjectCast<Reference>(owner->GetTrueMemberForRefDefPair(pair)) : nullptr;
}

}  // namespace VOVERAD019
