#include <algorithm>

#include "adaptors/kernel/BXUtils.h"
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

using Entry = std::pair<RefDefPair, Reference*>;

auto EntriesOf(const std::vector<Entry>& references, const RefDefPair& pair) {
  return std::ranges::equal_range(references, pair, RefDefPairLessThan(), &Entry::first);
}

}  // namespace

std::shared_ptr<const std::vector<Entry>> Interaction::GetReferenceMap() const { return state_->references.Share(); }

void Interaction::AddToReferenceMap(int entity, Instance* instance, Reference* reference) {
  const auto& references = *state_->references;
  const auto present = EntriesOf(references, {entity, instance});
  if (std::ranges::find(present, reference, &Entry::second) != present.end()) return;
  const auto position = present.end() - references.begin();
  auto& changed = Change(state_->references);
  changed.insert(changed.begin() + position, {{entity, instance}, reference});
}

void Interaction::RemoveFromReferenceMap(int entity, Instance* instance, Reference* reference) {
  const auto& references = *state_->references;
  const auto present = EntriesOf(references, {entity, instance});
  const auto found = std::ranges::find(present, reference, &Entry::second);
  if (found == present.end()) return;
  const auto position = found - references.begin();
  auto& changed = Change(state_->references);
  changed.erase(changed.begin() + position);
}

Reference* InteractionBase::FindInReferenceMap(int entity, Instance* instance) const {
  const RefDefPair pair{entity, instance};
  const auto& references = *state_->references;
  const auto first = std::ranges::lower_bound(references, pair, RefDefPairLessThan(), &Entry::first);
  if (first == references.end() || first->first != pair) return nullptr;
  const bool isOnly = std::next(first) == references.end() || std::next(first)->first != pair;
  return isOnly ? first->second : nullptr;
}

Reference* InteractionBase::FindInReferenceMap(const RefDefPair& pair, bool fallBackToNoInstance) const {
  const bool hasNone = EntriesOf(*state_->references, pair).empty();
  return FindInReferenceMap(pair.entity, hasNone && fallBackToNoInstance ? nullptr : pair.instance);
}

std::vector<Reference*> InteractionBase::FindAllInReferenceMap(int entity, Instance* instance) const {
  std::vector<Reference*> references;
  for (const Entry& entry : EntriesOf(*state_->references, {entity, instance})) references.push_back(entry.second);
  return references;
}

std::vector<Reference*> InteractionBase::FindAllInReferenceMap(int entity) const {
  const auto entityOf = [](const Entry& entry) { return entry.first.entity; };
  std::vector<Reference*> references;
  for (const Entry& entry : std::ranges::equal_range(*state_->references, entity, {}, entityOf)) {
    references.push_back(entry.second);
  }
  return references;
}

std::vector<EquivalenceClassReference*> InteractionBase::FindInEquivalenceClassReferenceMap(
    EquivalenceClass* equivalenceClass, Instance* instance) const {
  std::vector<EquivalenceClassReference*> references;
  const auto [first, last] = state_->equivalenceClassReferences->equal_range({equivalenceClass, instance});
  for (auto entry = first; entry != last; ++entry) references.push_back(entry->second);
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
  for (const auto& [key, reference] : *state_->equivalenceClassReferences) references.push_back(reference);
  return references;
}

LoopReference* InteractionBase::FindInLoopReferenceMap(Loop* loop, Instance* instance) const {
  const auto found = state_->loopReferences->find({loop, instance});
  return found == state_->loopReferences->end() ? nullptr : found->second;
}

std::set<Reference*, TaggedEntityPtrLessThan> InteractionBase::GetAllReferences() const {
  std::set<Reference*, TaggedEntityPtrLessThan> references;
  for (const Entry& entry : *state_->references) references.insert(entry.second);
  return references;
}

void Interaction::InterfaceSetOnReferences() {
  QOR::Interface* const hostInterface = QOR::InterfaceManager::FindInterface(GetTag());
  if (!hostInterface) return;
  for (const Entry& entry : *state_->references) entry.second->SetQORPointers(hostInterface);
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
  return std::ranges::any_of(*state_->references, [](const Entry& entry) {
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
  const std::set<Reference*, TaggedEntityPtrLessThan> references = GetAllReferences();
  for (Reference* const reference : references) {
    if (reference->IsGeometrySupported()) {
      (reference->IsEntityInBody(QORBody()) ? withoutBody : withBody).push_back(reference);
    }
  }
  return static_cast<int>(withBody.size() + withoutBody.size());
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
