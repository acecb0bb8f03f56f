/*
 * Holds what patterns and mirrors have in common: members by occurrence and place, the structures
 * above, and the behaviour. Links run both ways, as a holder lists its members and a nested
 * structure lists its holders, so code that changes one end must also change the other. Linking
 * and setting the stored behaviour call NotifyModified before they touch the fields. A place is
 * emptied rather than removed when its member goes, because equal indices in different occurrences
 * belong together. The queries walk down recursively through nested structures, in the order of
 * the members.
 */
#include "features/patterns/StructureObject.h"

#include <algorithm>

#include "features/patterns/EditedBehaviours.h"
#include "interaction/Reference.h"
#include "interaction/base/NamedObjects.h"

namespace VOVERAD019 {

StructureObject::StructureObject(Interaction* interaction, QOR::ObjectType type)
    : SerializableObject(interaction, type) {}

StructureObject::~StructureObject() = default;

void StructureObject::CopyStateTo(RollableEntity& target) const {
  SerializableObject::CopyStateTo(target);
  // A target of another type gets the base part only. The pointers are copied as they are: the
  // copy names the same members and parents, but these are not told of it. A new field put into
  // Fields is taken along without a change here.
  if (auto* const copy = dynamic_cast<StructureObject*>(&target)) copy->fields_ = fields_;
}

void StructureObject::RestoreStateFrom(const RollableEntity& source) {
  SerializableObject::RestoreStateFrom(source);
  if (const auto* const copy = dynamic_cast<const StructureObject*>(&source)) fields_ = copy->fields_;
}

// The structures that hold it keep its place, empty. A member knows it as often as it is one.
void StructureObject::Destroy() {
  for (const std::vector<Object*>& occurrence : fields_.occurrences) {
    for (Object* const member : occurrence) {
      if (member) member->RemoveUsingObject(this);
    }
  }
  for (StructureObject* const parent : fields_.parents) {
    // Reported before the parent's places are emptied. A parent listed twice is gone through
    // twice, and the second time finds nothing to replace.
    parent->NotifyModified();
    for (std::vector<Object*>& occurrence : parent->fields_.occurrences) {
      // With sides M, c and N, d, destroying M leaves null, c. So c is still at index 1, opposite
      // d.
      std::ranges::replace(occurrence, static_cast<Object*>(this), nullptr);
    }
  }
  SerializableObject::Destroy();
}

// They leave their places empty.
void StructureObject::ForgetObjects(const IsForgotten& isForgotten) {
  for (std::vector<Object*>& occurrence : fields_.occurrences) {
    for (Object*& member : occurrence) ForgetIn(isForgotten, member);
  }
}

// An undo copy belongs to no interaction.
EditedBehaviour* StructureObject::FindEditedBehaviour() const {
  EditedBehaviours* const edited = GetInteraction() ? GetEditedBehaviours(*GetInteraction()) : nullptr;
  // The default iterator only gives both branches one type; it is not compared, since the next
  // line tests the map first.
  const auto found = edited ? edited->find(GetId()) : EditedBehaviours::iterator();
  return edited && found != edited->end() ? &found->second : nullptr;
}

StructureObject::Behaviour StructureObject::GetStructureObjectBehaviour() const {
  const EditedBehaviour* const edited = FindEditedBehaviour();
  // An entry may exist without a behaviour, and then the stored one holds.
  return edited && edited->behaviour ? *edited->behaviour : fields_.behaviour;
}

void StructureObject::SetStructureObjectBehaviourType(QOR::StructureObjectBehaviourType type, int level) {
  NotifyModified();
  fields_.behaviour = {type, level};
  // Otherwise a decision of the running edit would go on hiding the value just stored. Only the
  // behaviour is dropped, the entry stays.
  if (EditedBehaviour* const edited = FindEditedBehaviour()) edited->behaviour.reset();
}

// Leaves the stored behaviour alone and reports no change. The structure must be in an interaction
// that has a map of edited behaviours; the entry is made when there is none yet.
void StructureObject::SetBehaviourInEdit(QOR::StructureObjectBehaviourType type, int level) {
  (*GetEditedBehaviours(*GetInteraction()))[GetId()].behaviour = {type, level};
}

void StructureObject::AddUsingObject(Object* object) {
  auto* const parent = dynamic_cast<StructureObject*>(object);
  // Users that are no structures are not recorded here, and cause no report.
  if (!parent) return;
  NotifyModified();
  fields_.parents.push_back(parent);
}

void StructureObject::RemoveUsingObject(Object* object) {
  const auto found = std::ranges::find(fields_.parents, object);
  if (found == fields_.parents.end()) return;
  NotifyModified();
  // One entry goes for each call, to match AddUsingObject: a structure that stands twice in the
  // same parent still knows it after one removal.
  fields_.parents.erase(found);
}

void StructureObject::GetTopLevelMirrors(std::vector<StructureObject*>& mirrors) const {
  for (StructureObject* const parent : fields_.parents) {
    // A pattern at the top adds nothing, because the call on it finds no parents and ends. A
    // mirror that is reached along two ways is appended twice.
    if (parent->fields_.parents.empty() && parent->GetType() == QOR::ObjectTypeMirror) {
      mirrors.push_back(parent);
    } else {
      parent->GetTopLevelMirrors(mirrors);
    }
  }
}

bool StructureObject::IsMember(const Object* object) const {
  return std::ranges::any_of(fields_.occurrences, [object](const std::vector<Object*>& occurrence) {
    return std::ranges::find(occurrence, object) != occurrence.end();
  });
}

// Finds empty places only. An occurrence that is missing as a whole has no place to find, and does
// not count.
bool StructureObject::HasMissingMembers() const { return IsMember(nullptr); }

bool StructureObject::IsCoveredBy(const std::set<TaggedEntity*, TaggedEntityPtrLessThan>& objects) const {
  if (objects.contains(const_cast<StructureObject*>(this))) return true;
  std::vector<Object*> members;
  GetAllDirectMembers(members, true);
  // Missing members do not stand in the way, so a structure that has lost all its members counts
  // as covered.
  return std::ranges::all_of(members, [&](Object* member) { return !member || objects.contains(member); });
}

bool StructureObject::HasOccurrenceContaining(const StructureObject& other) const {
  std::vector<Object*> members;
  other.GetAllDirectMembers(members, false);
  return std::ranges::any_of(fields_.occurrences, [&](const std::vector<Object*>& occurrence) {
    // All must be in the same occurrence: a mirror of a and b is held by a side a, b, c, but not
    // by sides a, c and b, d. A missing member matches an empty place, and a structure without
    // members fits into any occurrence, so callers have to rule these out.
    return std::ranges::all_of(
        members, [&](Object* member) { return std::ranges::find(occurrence, member) != occurrence.end(); });
  });
}

void StructureObject::AddAllDirectMembers(std::set<Object*, TaggedEntityPtrLessThan>& members, bool withPlanes) const {
  std::vector<Object*> direct;
  GetAllDirectMembers(direct, withPlanes);
  members.insert(direct.begin(), direct.end());
}

void StructureObject::AppendLeafReferences(std::vector<Reference*>& references, bool withPlanes) const {
  for (const std::vector<Object*>& occurrence : fields_.occurrences) {
    for (Object* const member : occurrence) {
      if (auto* const reference = dynamic_cast<Reference*>(member)) references.push_back(reference);
      if (const auto* const structure = dynamic_cast<StructureObject*>(member)) {
        // This version adds no planes itself. It hands the wish on through the virtual call, so
        // that an override in a nested structure can add its own.
        structure->AppendLeafReferences(references, withPlanes);
      }
    }
  }
}

void StructureObject::GetAllLeafReferences(std::vector<Reference*>& references, bool withPlanes) const {
  // Cleared here and not in AppendLeafReferences, which calls itself for nested structures and
  // would lose what it has gathered.
  references.clear();
  AppendLeafReferences(references, withPlanes);
}

void StructureObject::GetAllLeafMembers(std::vector<Object*>& leaves, bool withMissing) const {
  for (const std::vector<Object*>& occurrence : fields_.occurrences) {
    for (Object* const member : occurrence) {
      // The cast also fails for an empty place, which then counts as a leaf if missing ones are
      // wanted. The nested structure itself is not listed.
      if (const auto* const structure = dynamic_cast<StructureObject*>(member)) {
        structure->GetAllLeafMembers(leaves, withMissing);
      } else if (member || withMissing) {
        leaves.push_back(member);
      }
    }
  }
}

void StructureObject::CollectLeafReferencesAndStructureObjects(
    std::deque<Reference*>& references, std::set<Object*, TaggedEntityPtrLessThan>& structures) const {
  for (const std::vector<Object*>& occurrence : fields_.occurrences) {
    for (Object* const member : occurrence) {
      if (auto* const reference = dynamic_cast<Reference*>(member)) references.push_back(reference);
      const auto* const structure = dynamic_cast<StructureObject*>(member);
      // Each structure is entered once, and one that the caller's set already holds is not entered
      // at all. References are not checked in this way and may repeat.
      if (structure && structures.insert(member).second) {
        structure->CollectLeafReferencesAndStructureObjects(references, structures);
      }
    }
  }
}

int StructureObject::GetLeafMemberCount() const {
  std::vector<Object*> leaves;
  // Empty places count, so sides a, b and c, null give 4. Thus a holder never has fewer than a
  // structure in it, which orderings from nested to outer rely on.
  GetAllLeafMembers(leaves, true);
  return static_cast<int>(leaves.size());
}

Reference* StructureObject::GetFirstLeafReference() const {
  for (const std::vector<Object*>& occurrence : fields_.occurrences) {
    for (Object* const member : occurrence) {
      if (auto* const reference = dynamic_cast<Reference*>(member)) return reference;
      const auto* const structure = dynamic_cast<StructureObject*>(member);
      // A nested structure without any reference does not end the search; it goes on with the next
      // member.
      if (Reference* const first = structure ? structure->GetFirstLeafReference() : nullptr) return first;
    }
  }
  return nullptr;
}

bool StructureObject::ReplaceMembersWithStructureObjects(const std::set<std::size_t>& indices,
                                                         const std::vector<StructureObject*>& newMembers) {
  const auto canBeReplaced = [&indices](const std::vector<Object*>& occurrence) {
    return std::ranges::all_of(indices, [&occurrence](std::size_t index) {
      // An index past the end refuses the whole call. An empty place may be replaced, a pattern
      // may not.
      if (index >= occurrence.size()) return false;
      const Object* const member = occurrence[index];
      return !member || member->GetType() == QOR::ObjectTypeReference || member->GetType() == QOR::ObjectTypeMirror;
    });
  };
  if (newMembers.size() != fields_.occurrences.size()) return false;
  // Everything is checked for all occurrences before the first change, so that a refusal leaves
  // nothing half done.
  if (!std::ranges::all_of(fields_.occurrences, canBeReplaced)) return false;

  NotifyModified();
  for (std::size_t i = 0; i < newMembers.size(); ++i) {
    std::vector<Object*>& occurrence = fields_.occurrences[i];
    // From the back, so that erasing does not shift the indices still to come: for 0 and 2 in a,
    // b, c first c goes, then a, and with the new member the result is b, M.
    for (auto index = indices.rbegin(); index != indices.rend(); ++index) {
      if (Object* const member = occurrence[*index]) member->RemoveUsingObject(this);
      occurrence.erase(occurrence.begin() + static_cast<std::ptrdiff_t>(*index));
    }
    // At the end of each occurrence, so the new members face each other as long as the occurrences
    // are equally long. The new member must not be null, and learns of its holder at once.
    occurrence.push_back(newMembers[i]);
    newMembers[i]->AddUsingObject(this);
  }
  return true;
}

void StructureObject::GetOccurrenceRefDefPairs(std::vector<std::vector<RefDefPair>>& pairs,
                                               const Occurrences& occurrences, int seed) {
  pairs.clear();
  const auto pairsOf = [](const std::vector<Object*>& occurrence) {
    std::vector<RefDefPair> found;
    for (const Object* const member : occurrence) {
      // Unchecked cast: each member has to be a reference, neither missing nor a structure.
      found.push_back(static_cast<const Reference*>(member)->GetRefDefPair());
    }
    return found;
  };
  // For a, b and c, d and e, f with seed 0 the result is a, b and then c, d, e, f each alone.
  // Without a seed it is the three occurrences as they are.
  if (seed >= 0) pairs.push_back(pairsOf(occurrences[seed]));
  for (std::size_t i = 0; i < occurrences.size(); ++i) {
    if (static_cast<int>(i) == seed) continue;
    const std::vector<RefDefPair> found = pairsOf(occurrences[i]);
    if (seed < 0) {
      pairs.push_back(found);
    } else {
      for (const RefDefPair& pair : found) pairs.push_back({pair});
    }
  }
}

bool StructureObject::IsCircularOrRectangularPattern(const Object& object) {
  return object.GetType() == QOR::ObjectTypeCircularPattern || object.GetType() == QOR::ObjectTypeRectangularPattern;
}

}  // namespace VOVERAD019
