/*
 * Takes out of a pattern the occurrences whose faces no longer have the same kind of surface as
 * their counterparts. A first pass over the faces counts, for each member position, the geometry
 * classes found across the occurrences, taking a replacement surface from the lookup where there
 * is one. A second pass marks every occurrence that differs from the common class at a disputed
 * position, and its references then leave the pattern and those nested in it.
 */
#include "update/UnlikeOccurrences.h"

#include <algorithm>
#include <map>
#include <set>

#include "adaptors/kernel/BXUtils.h"
#include "features/patterns/Pattern.h"
#include "interaction/InteractionBase.h"
#include "interaction/Reference.h"
#include "update/ReplacementLookup.h"

namespace VOVERAD019 {
namespace {

// The same member of every occurrence.
struct Likeness {
  struct Shape {
    int count = 0, replaced = 0;
  };
  std::map<EntityClass, Shape> shapes;

  // What most have. Where that decides nothing, the edited ones are the ones to go.
  EntityClass GetCommon() const {
    // Count decides first, then fewer replaced faces: two replaced cones give (2, -2) and lose to
    // two untouched cylinders with (2, 0). On a full tie the lowest EntityClass wins, since
    // max_element keeps the first. The map must not be empty.
    const auto rank = [](const auto& entry) { return std::pair(entry.second.count, -entry.second.replaced); };
    return std::ranges::max_element(shapes, {}, rank)->first;
  }
  // One has been drafted. What differs in another way has never repeated, and the solver refuses it.
  bool IsOfStraightAndDrafted() const {
    return shapes.size() == 2 && shapes.contains(EntityClass::Cylinder) && shapes.contains(EntityClass::Cone);
  }
};

class UnlikeSearch {
 public:
  UnlikeSearch(Pattern& pattern, ReplacementLookup* lookup) : pattern_(pattern), lookup_(lookup) {}

  std::vector<Reference*> FindMembersToLeave() {
    std::map<std::size_t, Likeness> members;
    ForEachFace([&](int, std::size_t member, EntityClass shape, bool isReplaced) {
      Likeness::Shape& known = members[member].shapes[shape];
      ++known.count;
      known.replaced += isReplaced;
    });
    // Without a lookup, only a mix of exactly cylinders and cones stays in dispute.
    std::erase_if(members, [this](const auto& entry) {
      return entry.second.shapes.size() == 1 || !(lookup_ || entry.second.IsOfStraightAndDrafted());
    });
    if (members.empty()) return {};
    std::set<int> unlike;
    // This needs a second pass, as the common class is known only once all occurrences are
    // counted.
    ForEachFace([&](int occurrence, std::size_t member, EntityClass shape, bool) {
      const auto found = members.find(member);
      if (found != members.end() && shape != found->second.GetCommon()) unlike.insert(occurrence);
    });
    std::vector<Reference*> leaving;
    for (const int occurrence : unlike) {
      // One unlike face is enough for all references of its occurrence to leave.
      for (Object* const member : pattern_.GetNestedOccurrence(occurrence, false)) {
        if (auto* const reference = dynamic_cast<Reference*>(member)) leaving.push_back(reference);
      }
    }
    return leaving;
  }

 private:
  template <class Visit>
  void ForEachFace(const Visit& visit) {
    BXUtils kernel;
    for (int i = 0; i < pattern_.GetNestedOccurrenceCount(); ++i) {
      const std::vector<Object*> members = pattern_.GetNestedOccurrence(i, true);
      for (std::size_t member = 0; member < members.size(); ++member) {
        const auto* const reference = dynamic_cast<const Reference*>(members[member]);
        const int face = reference ? reference->GetEntityTag() : 0;
        // Skipped members still use up their index, so positions keep matching between
        // occurrences.
        if (!face || !kernel.EntityIsFace(face)) continue;
        // A face being replaced without a replacement surface yet gives 0 and counts with its
        // present geometry, as not replaced.
        const int surface = lookup_ && lookup_->IsBeingReplaced(face) ? lookup_->GetReplacement(face) : 0;
        visit(i, member, kernel.EntityGetGeometryClass(surface ? surface : face), surface != 0);
      }
    }
  }

  Pattern& pattern_;
  ReplacementLookup* const lookup_;
};

}  // namespace

bool LeaveUnlikeOccurrences(Interaction& interaction, ReplacementLookup* lookup) {
  bool isAnyGone = false;
  // The loop walks a copy of the list, so removals below cannot disturb it.
  for (Pattern* const pattern : std::vector(BaseOf(interaction).GetPatterns())) {
    if (pattern->GetHoldingPattern() || pattern->GetRigidOccurrences()) continue;  // shapes stay, or the holder decides
    for (Reference* const member : UnlikeSearch(*pattern, lookup).FindMembersToLeave()) {
      for (Pattern* const user : member->GetUnfilteredFacePatterns()) {
        if (&user->GetOutermostPattern() == pattern) user->RemoveReference(member);
      }
      isAnyGone = true;
    }
  }
  return isAnyGone;
}

}  // namespace VOVERAD019
