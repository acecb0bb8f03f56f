// Which face of a pattern repeats which.

#include <algorithm>
#include <set>

#include "features/patterns/Pattern.h"
#include "interaction/InteractionBase.h"
#include "interaction/Reference.h"

namespace VOVERAD019 {

// Writes into the places of this pattern while it walks the holder, which is this pattern or one
// below it. Children get blocks of nested numbers of equal size: with 6 nested occurrences in 2
// children, inChild is 3 and those of the second child start at 3.
void Pattern::RecordPlaces(const Pattern& holder, int firstOccurrence) const {
  const int inChild = holder.GetNestedOccurrenceCount() / std::max(holder.GetOccurrenceCount(), 1);
  for (int i = 0; i < holder.GetOccurrenceCount(); ++i) {
    const std::vector<Object*>& members = holder.GetStructureMembers()[i];
    for (std::size_t j = 0; j < members.size(); ++j) {
      if (const auto* const member = dynamic_cast<const Reference*>(members[j])) {
        places_[member] = {firstOccurrence + i, static_cast<int>(j)};
      } else if (const auto* const child = dynamic_cast<const Pattern*>(members[j])) {
        RecordPlaces(*child, firstOccurrence + i * inChild);
      }
    }
  }
}

// The places are worked out when they are first needed. An empty map counts as not yet worked out,
// so whatever changes the members has to clear it. The answer points into that map and is good
// until then.
const Pattern::Place* Pattern::FindPlace(int entity) const {
  const Reference* const reference = BaseOf(GetInteraction())->FindInReferenceMap(entity, nullptr);
  if (!reference) return nullptr;
  if (places_.empty()) RecordPlaces(*this, 0);
  const auto found = places_.find(reference);
  return found == places_.end() ? nullptr : &found->second;
}

// In a pattern of patterns the answer is the nested occurrence, not one of its own. The member is
// written on success alone.
int Pattern::FindOccurrenceFromTag(int entity, int* member, bool includeIgnored) const {
  const Place* const place = FindPlace(entity);
  if (!place || (!includeIgnored && GetIgnoredMembers().contains(place->second))) return -1;
  if (member) *member = place->second;
  return place->first;
}

// Undoes the numbering of RecordPlaces: with 6 nested occurrences in 2 of its own, nested 4 gives
// 4 / 3 = 1.
int Pattern::GetOwnOccurrence(int entity) const {
  const int nested = FindOccurrenceFromTag(entity, nullptr, false), count = GetNestedOccurrenceCount();
  return nested < 0 || nested >= count ? -1 : nested / (count / GetOccurrenceCount());
}

// Within the child, when it is in one.
bool Pattern::GetOccurrenceIndex(int entity, int& occurrence, int* member, int* outerOccurrence) const {
  // Walks the members instead of the recorded places, because a face in a child is wanted by its
  // number within that child, not by the one counted through all children.
  occurrence = -1;
  const std::set<int>& ignored = GetIgnoredMembers();
  for (int i = 0; i < GetOccurrenceCount(); ++i) {
    const std::vector<Object*>& members = GetStructureMembers()[i];
    for (std::size_t j = 0; j < members.size(); ++j) {
      if (ignored.contains(static_cast<int>(j))) continue;
      if (const auto* const reference = dynamic_cast<const Reference*>(members[j])) {
        if (reference->GetEntityTag() != entity) continue;
        occurrence = i;
        if (member) *member = static_cast<int>(j);
        return true;
      }
      // Children are entered when the caller asks for the outer occurrence. The call below does
      // not ask for it, so the search goes one level down and no further.
      const auto* const child = outerOccurrence ? dynamic_cast<const Pattern*>(members[j]) : nullptr;
      if (child && child->GetOccurrenceIndex(entity, occurrence, member)) {
        *outerOccurrence = i;
        return true;
      }
    }
  }
  return false;
}

int Pattern::GetPatternFace(int entity, int occurrence) const {
  const Place* const place = FindPlace(entity);
  if (!place || GetIgnoredMembers().contains(place->second)) return 0;
  const std::vector<Object*> members = GetOccurrence(occurrence, false);
  if (place->second >= std::ssize(members)) return 0;
  const auto* const face = dynamic_cast<const Reference*>(members[place->second]);
  return face ? face->GetEntityTag() : 0;
}

// Compares what the occurrences lack. If 0 lacks members 1 and 2, 1 lacks member 2, and 2 lacks
// members 2 and 3, then all lack member 2 and the answer is 1. When several qualify, the lowest
// number wins, unless the entity's own is among them.
int Pattern::GetMostCompleteOccurrence(int entity) const {
  std::map<int, std::set<std::size_t>> missing;
  std::set<std::size_t> missingInAll;
  for (const int occurrence : GetOccurrenceIndices()) {
    const std::vector<Object*> members = GetOccurrence(occurrence, true);
    if (members.empty()) continue;
    std::set<std::size_t>& ofOccurrence = missing[occurrence];
    for (std::size_t i = 0; i < members.size(); ++i) {
      if (!members[i]) ofOccurrence.insert(i);
    }
    // The first occurrence with members starts the common set; those after it can only take away
    // from it.
    if (missing.size() == 1) missingInAll = ofOccurrence;
    std::erase_if(missingInAll, [&ofOccurrence](std::size_t member) { return !ofOccurrence.contains(member); });
  }
  const int own = entity ? GetOwnOccurrence(entity) : -1;
  if (own >= 0 && missing[own] == missingInAll) return own;
  const auto complete =
      std::ranges::find_if(missing, [&missingInAll](const auto& entry) { return entry.second == missingInAll; });
  return complete == missing.end() ? -1 : complete->first;
}

// A child adds the faces of all its occurrences through GetFilteredFaces, which comes back here
// for them, so patterns at any depth end up in one flat list.
bool Pattern::GetFilteredFacesFromOccurrence(int occurrence, std::vector<Reference*>& faces) const {
  faces.clear();
  const std::vector<Object*> members = GetOccurrence(occurrence, true);
  for (Object* const member : members) {
    if (auto* const face = dynamic_cast<Reference*>(member)) faces.push_back(face);
    if (const auto* const child = dynamic_cast<const Pattern*>(member)) {
      std::vector<Reference*> ofChild;
      child->GetFilteredFaces(ofChild);
      faces.insert(faces.end(), ofChild.begin(), ofChild.end());
    }
  }
  // An occurrence of patterns counts even when no face is left in it. One of faces needs a list
  // with something in it, though that may be null.
  const bool isOccurrence = occurrence >= 0 && occurrence < GetOccurrenceCount();
  return isOccurrence && (GetMemberObjectType() == MemberObjectType::Structures || !members.empty());
}

void Pattern::GetFilteredFaces(std::vector<Reference*>& faces) const {
  std::vector<Reference*> all, ofOccurrence;
  for (int i = 0; i < GetOccurrenceCount(); ++i) {
    GetFilteredFacesFromOccurrence(i, ofOccurrence);
    all.insert(all.end(), ofOccurrence.begin(), ofOccurrence.end());
  }
  faces = std::move(all);
}

std::vector<int> Pattern::GetOccurrenceIndices() const {
  std::vector<int> indices(GetOccurrenceCount());
  for (int i = 0; i < GetOccurrenceCount(); ++i) indices[i] = i;
  return indices;
}

// With the indices given above nothing is left to add. This matters for a kind of pattern that
// overrides them to name fewer.
void Pattern::GetFilteredFacesOfOtherOccurrences(std::vector<Reference*>& faces) const {
  const std::vector<int> present = GetOccurrenceIndices();
  const std::set<int> indices(present.begin(), present.end());
  std::vector<Reference*> ofOccurrence;
  for (int i = 0; i < GetOccurrenceCount(); ++i) {
    if (indices.contains(i)) continue;
    GetFilteredFacesFromOccurrence(i, ofOccurrence);
    faces.insert(faces.end(), ofOccurrence.begin(), ofOccurrence.end());
  }
}

// One for each occurrence that has the member.
std::vector<Reference*> Pattern::GetFacesAtMember(int member, bool includeMissing) const {
  std::vector<Reference*> faces;
  for (int i = 0; i < GetOccurrenceCount(); ++i) {
    const std::vector<Object*> members = GetOccurrence(i, false);
    const bool isMissing = IsOccurrenceMissing(i);
    // A missing occurrence goes on to the next line and becomes a null entry if the caller wants
    // those. One that is there but has no such member gets no entry at all. The index is not used
    // on a missing one, since its length was not tested.
    if (!isMissing && member >= std::ssize(members)) continue;
    auto* const face = isMissing ? nullptr : dynamic_cast<Reference*>(members[member]);
    if (face || includeMissing) faces.push_back(face);
  }
  return faces;
}

bool Pattern::GetPatternedFaces(int entity, int& member, std::vector<Reference*>& faces, bool includeMissing) const {
  member = -1;
  faces.clear();
  if (GetMemberObjectType() == MemberObjectType::Structures) {
    return GetPatternedFacesFromParent(entity, member, faces, includeMissing);
  }
  const Place* const place = FindPlace(entity);
  if (!place || GetIgnoredMembers().contains(place->second)) return false;
  member = place->second;
  faces = GetFacesAtMember(member, includeMissing);
  return !faces.empty();
}

// The same face of the same occurrence of each child.
bool Pattern::GetPatternedFacesFromParent(int entity, int& member, std::vector<Reference*>& faces,
                                          bool includeMissing) const {
  // The outer occurrence is asked for because GetOccurrenceIndex looks into children only then;
  // its value is not used. The occurrence and the member are those within the child.
  int occurrence = -1, outer = -1;
  if (!GetOccurrenceIndex(entity, occurrence, &member, &outer)) return false;
  for (int i = 0; i < GetOccurrenceCount(); ++i) {
    const Pattern* const child = GetChildPattern(i);
    // A child that is gone is treated like one that lacks this occurrence: both leave the list of
    // members empty, and so give a null entry when missing ones are wanted.
    const bool isMissing = !child || child->IsOccurrenceMissing(occurrence);
    const std::vector<Object*> members = isMissing ? std::vector<Object*>() : child->GetOccurrence(occurrence, false);
    auto* const face = member < std::ssize(members) ? dynamic_cast<Reference*>(members[member]) : nullptr;
    if (face || includeMissing) faces.push_back(face);
  }
  return !faces.empty();
}

// Takes the member that GetPatternedFaces found. With 2 children of 3 occurrences that one answers
// up to 2 faces, one for each child, and this one up to 6. Where no patterns are nested, or the
// member is negative, the list stays as it was.
void Pattern::ExpandPatternedFacesFromChildren(int member, std::vector<Reference*>& faces, bool includeMissing) const {
  if (GetMemberObjectType() != MemberObjectType::Structures || member < 0) return;
  faces.clear();
  for (int i = 0; i < GetNestedOccurrenceCount(); ++i) {
    const std::vector<Object*> members = GetNestedOccurrence(i, false);
    auto* const face = member < std::ssize(members) ? dynamic_cast<Reference*>(members[member]) : nullptr;
    if (face || includeMissing) faces.push_back(face);
  }
}

}  // namespace VOVERAD019
