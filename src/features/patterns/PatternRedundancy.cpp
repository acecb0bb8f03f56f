// What of a pattern follows by itself once one occurrence, or two, have moved.

#include <algorithm>

#include "adaptors/kernel/BXUtils.h"
#include "adaptors/toolkit/KYMUtils.h"
#include "features/ModelDataCache.h"
#include "features/patterns/CircularPattern.h"
#include "features/patterns/RectangularPattern.h"
#include "interaction/InteractionBase.h"
#include "interaction/Reference.h"

namespace VOVERAD019 {
namespace {

// 0 when the member is missing, here or in the model.
int LiveFaceOf(const Object* member) {
  const auto* const reference = dynamic_cast<const Reference*>(member);
  const int face = reference ? reference->GetEntityTag() : 0;
  return face && BXUtils().EntityIsValid(face) ? face : 0;
}

// Feature 0 has no unders, so callers may pass the 0 they get for a missing member.
std::vector<int> AskUnders(Interaction& interaction, int feature) {
  std::vector<int> unders;
  if (feature)
    KYMUtils::AskFeatureUnders(feature, *BaseOf(interaction).GetFeatureMultipleBodyParameters(feature), unders);
  return unders;
}

}  // namespace

// Faces come first. Then two occurrences picked by NeighbourOccurrences show which face each
// member's feature rests on, and a feature elsewhere that rests on the same face is entered
// together with its occurrence.
void Pattern::InsertRedundantData(
    bool isSparse, std::set<int>& faces, std::map<int, Pattern*>& features,
    std::map<Pattern*, std::set<std::pair<int, int>>, TaggedEntityPtrLessThan>& positions) {
  InsertRedundantFaces(isSparse, faces);
  int memberCount = 0;
  // Running from the last occurrence to the first leaves the size of the lowest-numbered one that
  // has members: sizes 0, 4, 5 give 4.
  for (int i = GetOccurrenceCount() - 1; i >= 0; --i) {
    const int count = static_cast<int>(GetStructureMembers()[i].size());
    if (count > 0) memberCount = count;
  }
  const std::vector<int> neighbours = NeighbourOccurrences(GroupOccurrencesByLiveFaceCount(), memberCount);
  const std::vector<int> common =
      neighbours.empty() ? std::vector<int>() : FindCommonRPFUnders(neighbours, memberCount);
  Interaction& interaction = *GetInteraction();
  for (int i = 0; !common.empty() && i < GetOccurrenceCount(); ++i) {
    // The neighbours are what the rest follows from, so they are never redundant themselves.
    if (std::ranges::count(neighbours, i)) continue;
    const std::vector<Object*>& members = GetStructureMembers()[i];
    for (std::size_t j = 0; j < std::min(members.size(), common.size()); ++j) {
      const auto* const reference = dynamic_cast<const Reference*>(members[j]);
      const int feature =
          reference && common[j] ? BaseOf(interaction).Model()->TopolGetRigidFeature(reference->GetEntityTag()) : 0;
      // A 0 in common means that the neighbours share no under for this member, so nothing is
      // entered for it.
      if (!feature || !std::ranges::count(AskUnders(interaction, feature), common[j])) continue;
      positions[this].emplace(feature, i);
      // An entry that another pattern already made for the feature stays, since emplace does not
      // overwrite.
      features.emplace(feature, this);
    }
  }
}

// The faces that repeat those of the most complete occurrence, or of the first.
void Pattern::InsertRedundantFaces(bool isSparse, std::set<int>& faces) const {
  if (!AllowsNonRigidOccurrences()) return;
  if (GetMemberObjectType() == MemberObjectType::Structures) {
    // Occurrence 0 is left out as the one that the others repeat; isSparse plays no part here.
    for (int i = 1; i < GetOccurrenceCount(); ++i) {
      std::vector<Reference*> ofChild;
      if (const Pattern* const child = GetChildPattern(i)) child->GetFilteredFaces(ofChild);
      for (const Reference* const face : ofChild) faces.insert(face->GetEntityTag());
    }
    return;
  }
  const OccurrencesByFaceCount groups = GroupOccurrencesByLiveFaceCount();
  if (groups.empty() || groups.rbegin()->first == 0) return;
  // With live face counts 3, 4, 4 the master is occurrence 1, the first of the fullest group, but
  // occurrence 0 when sparse.
  const int master = isSparse ? 0 : groups.rbegin()->second.front();
  const std::vector<Object*> masters = GetOccurrence(master, true);
  for (int i = 0; i < GetOccurrenceCount(); ++i) {
    if (i == master) continue;
    const std::vector<Object*> members = GetOccurrence(i, true);
    for (std::size_t j = 0; j < std::min(members.size(), masters.size()); ++j) {
      // Members are paired by index. Where the master has no live face the copy has nothing to
      // follow, so it is not entered.
      const int face = LiveFaceOf(masters[j]) ? LiveFaceOf(members[j]) : 0;
      if (face) faces.insert(face);
    }
  }
}

// Occurrences are added in ascending order, so the front of each group is its lowest number. Those
// without a live face stand under 0.
Pattern::OccurrencesByFaceCount Pattern::GroupOccurrencesByLiveFaceCount() const {
  OccurrencesByFaceCount groups;
  for (int i = 0; i < GetOccurrenceCount(); ++i) {
    groups[static_cast<int>(std::ranges::count_if(GetOccurrence(i, true), LiveFaceOf))].push_back(i);
  }
  return groups;
}

// For each member the face that the features there rest on in all these occurrences, or 0. Empty when there is none.
std::vector<int> Pattern::FindCommonRPFUnders(const std::vector<int>& occurrences, int memberCount) const {
  std::vector<int> common(memberCount);
  Interaction& interaction = *GetInteraction();
  for (int member = 0; member < memberCount; ++member) {
    for (const int occurrence : occurrences) {
      const std::vector<Object*> members = GetOccurrence(occurrence, true);
      const auto* const reference =
          member < std::ssize(members) ? dynamic_cast<const Reference*>(members[member]) : nullptr;
      const std::vector<int> unders = AskUnders(
          interaction, reference ? BaseOf(interaction).Model()->TopolGetRigidFeature(reference->GetEntityTag()) : 0);
      const bool isFirst = occurrence == occurrences.front();
      // The first under in the first occurrence is the candidate, and each further occurrence must
      // have it among its own. With unders {12, 15} and {15, 12} the result is 12; an occurrence
      // without unders gives 0.
      if (isFirst && !unders.empty()) common[member] = unders.front();
      if (!std::ranges::count(unders, common[member])) {
        common[member] = 0;
        break;
      }
    }
  }
  return std::ranges::any_of(common, [](int under) { return under > 0; }) ? common : std::vector<int>();
}

// Two occurrences that tell both directions where there are two.
std::vector<int> RectangularPattern::NeighbourOccurrences(const OccurrencesByFaceCount& occurrences,
                                                          int memberCount) const {
  // Only occurrences with all their live faces count, less the members that are ignored on
  // purpose.
  const auto found = occurrences.find(memberCount - CountIgnoredMembers());
  if (found == occurrences.end() || found->second.size() < 2) return {};
  const std::vector<int>& complete = found->second;
  const int x = GetXCount(), y = GetYCount();
  int first = complete[0], second = complete[1];
  if (x < 2 || y < 2) return {first, second};
  if (GetRigidOccurrences()) {
    const auto isComplete = [&complete](int occurrence) { return std::ranges::count(complete, occurrence) > 0; };
    // Each pair is one step apart in both directions. For 4 columns and 3 rows they are {1, 4},
    // {4, 9}, {0, 5} and {5, 8}; the first pair that is complete wins.
    std::vector<std::pair<int, int>> pairs = {{1, x}, {0, x + 1}};
    if (y > 2) pairs = {{1, x}, {(y - 2) * x, (y - 1) * x + 1}, {0, x + 1}, {(y - 2) * x + 1, (y - 1) * x}};
    for (const auto& [a, b] : pairs) {
      if (isComplete(a) && isComplete(b)) return {a, b};
    }
  }
  const bool isSameRow = first / x == second / x, isSameColumn = first % x == second % x;
  if (!isSameRow && !isSameColumn) return {first, second};
  const auto lineOf = [&](int occurrence) { return isSameRow ? occurrence / x : occurrence % x; };
  const auto placeOf = [&](int occurrence) { return isSameRow ? occurrence % x : occurrence / x; };
  // Both lie in one row or column, so one of them gives way to an occurrence outside it. With 3
  // columns and complete {0, 1, 6}, 6 stands in the column of 0 and replaces it, giving {6, 1}; 7
  // instead of 6 would replace 1.
  for (std::size_t i = complete.size(); i-- > 2;) {
    const int other = complete[i];
    if (lineOf(other) == lineOf(first)) continue;
    (placeOf(other) == placeOf(first) ? first : second) = other;
    return {first, second};
  }
  // All complete occurrences lie in one line, which leaves the other direction untold.
  return {};
}

}  // namespace VOVERAD019
