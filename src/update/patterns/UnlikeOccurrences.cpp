/*
 * Compares the faces that stand at the same index in the occurrences of a pattern, and takes the
 * deviating occurrences out. For each pattern that is neither held by another nor rigid, a search
 * walks the faces twice: first to count the shapes of each member, then to collect the occurrences
 * whose shape is not the common one. Both walks must number surfaces alike, so the search keeps
 * those it has met. The references found are then removed from the pattern and from those nested
 * in it.
 */
#include "update/patterns/UnlikeOccurrences.h"

#include <algorithm>
#include <map>
#include <set>

#include "adaptors/kernel/BXUtils.h"
#include "features/patterns/Pattern.h"
#include "interaction/InteractionBase.h"
#include "interaction/Reference.h"
#include "modelling/RepeatedFace.h"
#include "update/bodies/ReplacementLookup.h"

namespace VOVERAD019 {
namespace {

// The number tells surfaces of one kind apart that do not repeat each other.
using Shape = std::pair<EntityClass, int>;

// The same member of every occurrence.
struct Likeness {
  // How many occurrences have the shape, and how many of these have it only through a replacement.
  struct Frequency {
    int count = 0, replaced = 0;
  };
  std::map<Shape, Frequency> shapes;

  // What most have. Where that decides nothing, the edited ones are the ones to go.
  Shape GetCommon() const {
    // Two shapes with a count of 2 each, of which 2 and 0 are replaced, rank as (2, -2) and (2,
    // 0): the unreplaced one wins. On a full tie the first in the order of the map is taken. The
    // map must not be empty.
    const auto rank = [](const auto& entry) { return std::pair(entry.second.count, -entry.second.replaced); };
    return std::ranges::max_element(shapes, {}, rank)->first;
  }
  // One has been moved or drafted. Other kinds have never repeated, and the solver refuses them.
  bool HaveRepeated() const {
    std::set<EntityClass> kinds;
    for (const auto& [shape, frequency] : shapes) kinds.insert(shape.first);
    return kinds.size() == 1 || kinds == std::set{EntityClass::Cylinder, EntityClass::Cone};
  }
};

class UnlikeSearch {
 public:
  UnlikeSearch(Pattern& pattern, ReplacementLookup* lookup) : pattern_(pattern), lookup_(lookup) {}

  std::vector<Reference*> FindMembersToLeave() {
    std::map<std::size_t, Likeness> members;
    ForEachFace([&](int, std::size_t member, const Shape& shape, bool isReplaced) {
      Likeness::Frequency& known = members[member].shapes[shape];
      ++known.count;
      known.replaced += isReplaced;
    });
    // One shape throughout means alike. Without a lookup, members whose kinds do not fit each
    // other are passed over as well; with one, any difference counts.
    std::erase_if(members, [this](const auto& entry) {
      return entry.second.shapes.size() == 1 || !(lookup_ || entry.second.HaveRepeated());
    });
    if (members.empty()) return {};
    std::set<int> unlike;
    // The surfaces are known by now, so each gets the number it had in the first walk.
    ForEachFace([&](int occurrence, std::size_t member, const Shape& shape, bool) {
      const auto found = members.find(member);
      if (found != members.end() && shape != found->second.GetCommon()) unlike.insert(occurrence);
    });
    std::vector<Reference*> leaving;
    for (const int occurrence : unlike) {
      // The whole occurrence leaves, not just the face that differs.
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
        if (!face || !kernel.EntityIsFace(face)) continue;
        // Without a replacement surface, the face counts as it is.
        const int surface = lookup_ && lookup_->IsBeingReplaced(face) ? lookup_->GetReplacement(face) : 0;
        const EntityClass shape = kernel.EntityGetGeometryClass(surface ? surface : face);
        visit(i, member, Shape(shape, FindRepeated(member, shape, i, surface ? surface : face)), surface != 0);
      }
    }
  }

  // Its number among the surfaces that this member has somewhere, and that do not repeat each other.
  int FindRepeated(std::size_t member, EntityClass shape, int occurrence, int surface) {
    BXUtils kernel;
    // What cannot be compared by place counts as the first of its kind.
    if (!kernel.EntityIsSurface(surface) && !kernel.EntityIsFace(surface)) return 0;
    // Numbers start at 0 for each member and kind. Of three cylinders with the second one moved,
    // the first is stored as 0, the second matches nothing and becomes 1, and the third, which the
    // pattern's transform brings into line with the first, gets 0.
    std::vector<std::pair<int, int>>& known = surfaces_[{member, shape}];
    const auto found = std::ranges::find_if(known, [&](const auto& other) {
      RepeatedFace repeated{other.second, surface, {}};
      // One surface given to several faces is one shape, whatever the transform says.
      return other.second == surface ||
             (pattern_.GetTransformBetweenNestedOccurrences(other.first, occurrence, repeated.way, true) &&
              repeated.IsInPlace(kernel));
    });
    // When nothing is found, this is the size of the list, and so the index that the new entry
    // gets.
    const int number = static_cast<int>(found - known.begin());
    if (found == known.end()) known.emplace_back(occurrence, surface);
    return number;
  }

  Pattern& pattern_;
  ReplacementLookup* const lookup_;
  std::map<std::pair<std::size_t, EntityClass>, std::vector<std::pair<int, int>>> surfaces_;  // with the occurrence
};

}  // namespace

bool LeaveUnlikeOccurrences(Interaction& interaction, ReplacementLookup* lookup) {
  bool isAnyGone = false;
  for (Pattern* const pattern : BaseOf(interaction).GetPatterns()) {
    if (pattern->GetHoldingPattern() || pattern->GetRigidOccurrences()) continue;  // shapes stay, or the holder decides
    // The list is complete before the first reference is removed, so that the search does not work
    // on occurrences that are changing.
    for (Reference* const member : UnlikeSearch(*pattern, lookup).FindMembersToLeave()) {
      for (Pattern* const user : member->GetUnfilteredFacePatterns()) {
        // The face may also be in patterns outside this one, and these keep it.
        if (&user->GetOutermostPattern() == pattern) user->RemoveReference(member);
      }
      isAnyGone = true;
    }
  }
  return isAnyGone;
}

}  // namespace VOVERAD019
