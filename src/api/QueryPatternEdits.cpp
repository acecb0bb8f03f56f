// Whether patterns can be edited as a host wants. Each entry answers with its result alone.

#include <algorithm>
#include <set>

#include "api/Entries.h"
#include "api/InputChecks.h"
#include "configure/ConfigureOptions.h"
#include "features/patterns/CircularPattern.h"
#include "features/patterns/PatternEdits.h"
#include "features/patterns/RectangularPattern.h"
#include "host/Operations.h"
#include "interaction/base/HostArrays.h"

namespace VOVERAD019::Implementation {
namespace {

// The pattern with its siblings in patterns of patterns, which change alike.
template <class Kind, class Check>
bool CanAllChange(const Interaction& interaction, int tag, const Check& check) {
  // The tag must name a pattern of the kind being edited, or there is nothing to compare siblings
  // with.
  const auto* const edited = Find<Kind>(interaction, tag);
  if (!edited) return false;
  // A set, because the pattern turns up again among the members of its own parents and would
  // otherwise be checked twice.
  std::set<const Object*> patterns = {edited};
  for (const StructureObject* const parent : edited->GetStructureObjectParents()) {
    for (const std::vector<Object*>& occurrence : parent->GetStructureMembers()) {
      // Just the occurrences that consist of one object add a sibling. The null test keeps empty
      // places out of the set.
      if (occurrence.size() == 1 && occurrence.front()) patterns.insert(occurrence.front());
    }
  }
  return std::ranges::all_of(patterns, [&check](const Object* object) {
    // A member of another kind casts to null and fails the whole edit, as the check cannot be put
    // to it.
    const auto* const pattern = dynamic_cast<const Kind*>(object);
    return pattern && check(*pattern);
  });
}

// Each occurrence there is has its action, and only those without faces can go. No actions keep them all.
template <class IsMissing>
bool AreActionsFit(const Array<EditFacePatternActionType>& actions, int count, const IsMissing& isMissing) {
  // For 4 occurrences, a list whose actions cover 3 existing ones is refused, and so is one that
  // covers 5. The removed ones are then put to isMissing one by one.
  const PatternActionList list = FromHost(actions);
  return list.empty() || (CountExisting(list) == count && std::ranges::all_of(FindRemoved(list), isMissing));
}

// Along x or along y.
bool CanEditDirection(const RectangularPattern& grid, int axis, const Array<EditFacePatternActionType>& actions,
                      bool hasNewSpacing) {
  // A direction that is left alone passes even if the pattern has no reference for it. This must
  // come before the next test, or a pattern with one direction could not be edited.
  if (actions.GetSize() == 0 && !hasNewSpacing) return true;
  if (!(axis == 0 ? grid.GetXDirection() : grid.GetYDirection())) return false;
  // Indexed by axis, with 0 for x and 1 for y, so that 1 - axis gives the other direction.
  const int counts[] = {grid.GetXCount(), grid.GetYCount()};
  return AreActionsFit(actions, counts[axis], [&](int place) {
    // Removing a place takes away everything across it. In a grid of 3 by 2, removing place 1
    // along x needs occurrences (1, 0) and (1, 1) both to be missing.
    for (int other = 0; other < counts[1 - axis]; ++other) {
      // GetOccurrenceNum takes the x place first, so the arguments change places when y is edited.
      const int occurrence = axis == 0 ? grid.GetOccurrenceNum(place, other) : grid.GetOccurrenceNum(other, place);
      if (!grid.IsOccurrenceMissing(occurrence)) return false;
    }
    return true;
  });
}

}  // namespace

void QueryPatternHasEntityMembers(Interface& iface, int pattern, ResultType& result) {
  Answer(iface, result, [pattern](const Interaction& interaction) {
    const auto* const found = Find<Pattern>(interaction, pattern);
    // A user-defined pattern passes whatever its members are, while other patterns must have
    // references as members.
    return found && (found->GetType() == ObjectTypeUserDefinedPattern ||
                     found->GetMemberObjectType() == StructureObject::MemberObjectType::References);
  });
}

void QueryEditCircularFacePatternDataIsValid(Interface& iface, int pattern, const EditCircularFacePatternData& data,
                                             int flag, ResultType& result) {
  Answer(iface, result, [&](const Interaction& interaction) {
    return CanAllChange<CircularPattern>(interaction, pattern, [&](const CircularPattern& edited) {
      // These conditions are put to the siblings too, so one without an axis or with occurrences
      // that are not rigid refuses the edit. A closed pattern can still take actions, but no new
      // spacing.
      return flag == 0 && edited.GetAxisReference() && edited.GetRigidOccurrences() &&
             !(edited.IsClosed() && data.newSpacing) &&
             AreActionsFit(data.GetActions(), edited.GetOccurrenceCount(),
                           [&edited](int occurrence) { return edited.IsOccurrenceMissing(occurrence); });
    });
  });
}

void QueryEditRectangularFacePatternDataIsValid(Interface& iface, int pattern,
                                                const EditRectangularFacePatternData& data, int flag,
                                                ResultType& result) {
  Answer(iface, result, [&](Interaction& interaction) {
    // Read once for the interaction, as it holds for all siblings. Automatic behaviour lifts the
    // demand for rigid occurrences.
    const bool isAutomatic =
        BaseOf(interaction).GetConfigureOptions()->GetPatternBehaviourType() == PatternBehaviourTypeAutomatic;
    return CanAllChange<RectangularPattern>(interaction, pattern, [&](const RectangularPattern& edited) {
      // The directions are judged separately, so an edit along x alone is not held up by a missing
      // y direction.
      return flag == 0 && (isAutomatic || edited.GetRigidOccurrences()) &&
             CanEditDirection(edited, 0, data.GetXDirectionActions(), data.newXDirectionSpacing.has_value()) &&
             CanEditDirection(edited, 1, data.GetYDirectionActions(), data.newYDirectionSpacing.has_value());
    });
  });
}

}  // namespace VOVERAD019::Implementation
