/*
 * Records which objects are bound to the ends of a relation, and which references support each end
 * with what behaviour. All of it sits in one map in the relation's details, keyed by the reference
 * at the end. SetEndData writes that map and the other methods read it. Questions about an end
 * look up its entry, while questions about a support have to go through the supports of the ends
 * with FindSupport.
 */
#include <algorithm>

#include "host/Enums.h"
#include "interaction/base/ReferenceBase.h"
#include "relations/Relation.h"

// What is bound to the ends of a relation, and what supports them.

namespace VOVERAD019 {
namespace {

using Support = std::pair<ReferenceBase*, QOR::RelationEndBehaviourType>;

// Null when the reference does not support the end.
const Support* FindSupport(const Relation::EndData& end, const ReferenceBase* reference) {
  // The pointer returned leads into the list of supports and is good only as long as that list is
  // unchanged.
  const auto found =
      std::ranges::find_if(end.supports, [reference](const Support& support) { return support.first == reference; });
  return found == end.supports.end() ? nullptr : &*found;
}

bool IsMoving(const Support& support) { return support.second == QOR::RelationEndBehaviourTypeMoving; }

}  // namespace

// Null when nothing is recorded for the reference. The pointer must not be kept across SetEndData,
// which can overwrite or erase the entry.
const Relation::EndData* Relation::GetEndData(const ReferenceBase* reference) const {
  const auto found = fields_.details->endData.find(reference);
  return found == fields_.details->endData.end() ? nullptr : &found->second;
}

void Relation::SetEndData(ReferenceBase* reference, const EndData& data) {
  Change([&] {
    // Empty data removes the entry instead of storing it, so an end with nothing bound and no
    // supports reads as one without end data.
    if (data.bindingObjects.empty() && data.supports.empty()) {
      fields_.details.Edit().endData.erase(reference);
    } else {
      fields_.details.Edit().endData[reference] = data;
    }
  });
}

// Asks whether the reference supports some end, not whether it is an end or a bound object.
bool Relation::HasEndDataObject(const ReferenceBase* support) const {
  return std::ranges::any_of(fields_.details->endData,
                             [support](const auto& end) { return FindSupport(end.second, support); });
}

std::vector<Object*> Relation::GetEndDataObjects(const ReferenceBase* reference) const {
  const EndData* const end = GetEndData(reference);
  if (!end) return {};
  return {end->bindingObjects.begin(), end->bindingObjects.end()};
}

// The most movable of all ends counts. Moving, and false, for a reference that supports none.
bool Relation::GetSupportingBehaviour(const ReferenceBase* reference, QOR::RelationEndBehaviourType& behaviour) const {
  behaviour = QOR::RelationEndBehaviourTypeMoving;
  bool isSupport = false;
  for (const auto& [end, data] : fields_.details->endData) {
    const Support* const support = FindSupport(data, reference);
    if (!support) continue;
    // The first support found replaces the preset value, so a reference that is fixed at its sole
    // end comes out as fixed. Later ones are merged by the smaller enumerator, which makes the
    // result depend on the order of the enum.
    behaviour = isSupport ? std::min(behaviour, support->second) : support->second;
    isSupport = true;
  }
  return isSupport;
}

std::vector<ReferenceBase*> Relation::GetMovingSupportingReferences(const ReferenceBase* end) const {
  std::vector<ReferenceBase*> references;
  const EndData* const data = GetEndData(end);
  if (!data) return references;
  for (const Support& support : data->supports) {
    if (IsMoving(support)) references.push_back(support.first);
  }
  return references;
}

// Gives the ends that the reference supports as moving, and an empty list if there are none. It is
// the reverse of GetMovingSupportingReferences.
std::vector<ReferenceBase*> Relation::IsReferenceAMovingSupport(const ReferenceBase* support) const {
  std::vector<ReferenceBase*> ends;
  for (const auto& [end, data] : fields_.details->endData) {
    const Support* const found = FindSupport(data, support);
    if (found && IsMoving(*found)) ends.push_back(end);
  }
  return ends;
}

// Adds to both counters without resetting them, so the caller has to initialise them and can sum
// over several relations.
bool Relation::CountSupportingEndData(const ReferenceBase* reference, int& withFixed, int& withoutFixed) const {
  bool isSupport = false;
  for (const auto& [end, data] : fields_.details->endData) {
    if (!FindSupport(data, reference)) continue;
    isSupport = true;
    // The fixed support may be any at this end, not just the reference asked about. If it supports
    // three ends and one of those has a fixed support, withFixed grows by 1 and withoutFixed by 2.
    const bool hasFixed = std::ranges::any_of(
        data.supports, [](const Support& support) { return support.second == QOR::RelationEndBehaviourTypeFixed; });
    ++(hasFixed ? withFixed : withoutFixed);
  }
  return isSupport;
}

std::set<RelationBindableObject*, TaggedEntityPtrLessThan> Relation::GetAllBindingObjects() const {
  // An object that is bound to several ends appears once.
  std::set<RelationBindableObject*, TaggedEntityPtrLessThan> objects;
  for (const auto& [reference, end] : fields_.details->endData) {
    objects.insert(end.bindingObjects.begin(), end.bindingObjects.end());
  }
  return objects;
}

}  // namespace VOVERAD019
