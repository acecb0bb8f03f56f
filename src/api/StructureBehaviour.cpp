// How structures may change while the model is edited.

#include "api/Entries.h"
#include "api/EntryScope.h"
#include "api/InputChecks.h"
#include "features/patterns/RectangularPattern.h"
#include "host/Operations.h"

namespace VOVERAD019::Implementation {

// Every kind of Pattern is accepted, but only a rectangular one is given the spacing behaviour
// itself. For the others the choice shows in the structure behaviour alone.
void FacePatternSetSpacingBehaviour(EntryHandle& handle, int pattern, FacePatternSpacingBehaviourType behaviour,
                                    ResultType& result) {
  const EntryScope entry(handle, result);
  auto* const found = entry.Find<Pattern>(pattern, ResultTypeFailed, ResultTypeFailed);
  if (!found || !IsNamed(entry, behaviour)) return;
  if (found->GetType() == ObjectTypeRectangularPattern) found->SetSpacingBehaviour(behaviour);
  // Fixed spacing leaves the leaf shape as the thing that may change, whatever the structure
  // behaviour was before.
  if (behaviour == FacePatternSpacingBehaviourTypeFixed) {
    found->SetStructureObjectBehaviourType(StructureObjectBehaviourTypeChangeLeafShape, kNoSpacing);
  } else if (found->GetStructureObjectBehaviour().first == StructureObjectBehaviourTypeChangeLeafShape) {
    // Only a structure that changed its leaf shape is switched over. Another type, such as
    // StructureObjectBehaviourTypeAllRigid, survives a call that asks for changing spacing.
    found->SetStructureObjectBehaviourType(StructureObjectBehaviourTypeChangeSpacing, kSpacingOfMembers);
  }
}

void RectangularPatternGetBehaviour(EntryHandle& handle, int pattern, RectangularFacePatternBehaviourData& behaviour) {
  const EntryScope entry(handle);
  const auto* const found = entry.Find<RectangularPattern>(pattern);
  // For an unknown pattern, behaviour keeps what the caller had in it.
  if (!found) return;
  behaviour.SetRigidOccurrences(found->GetRigidOccurrences());
  behaviour.SetSpacingBehaviour(found->GetSpacingBehaviour(nullptr));
}

void RectangularPatternSetBehaviour(EntryHandle& handle, int pattern,
                                    const RectangularFacePatternBehaviourData& behaviour) {
  const EntryScope entry(handle);
  auto* const found = entry.Find<RectangularPattern>(pattern);
  if (!found) return;
  found->SetSpacingBehaviour(behaviour.GetSpacingBehaviour());
  // Occurrences that are not rigid decide the case before the spacing is looked at, so they give
  // ChangeLeafShape even with fixed spacing. Rigid ones give AllRigid when the spacing is fixed
  // and ChangeSpacing otherwise.
  if (!behaviour.GetRigidOccurrences()) {
    found->SetStructureObjectBehaviourType(StructureObjectBehaviourTypeChangeLeafShape, kNoSpacing);
  } else if (behaviour.GetSpacingBehaviour() == FacePatternSpacingBehaviourTypeFixed) {
    found->SetStructureObjectBehaviourType(StructureObjectBehaviourTypeAllRigid, kNoSpacing);
  } else {
    found->SetStructureObjectBehaviourType(StructureObjectBehaviourTypeChangeSpacing, kSpacingOfMembers);
  }
}

// Without another object the structure changes its own spacing.
void StructureObjectSetBehaviour(EntryHandle& handle, int object, int otherObject, StructureObjectBehaviourType type,
                                 ResultType& result) {
  const EntryScope entry(handle, result, ResultTypeNotFound);
  if (result) return;
  auto* const found = entry.Find<StructureObject>(object, ResultTypeNotFound, ResultTypeNotFound);
  if (!found || !IsNamed(entry, type)) return;
  const bool changesSpacing = type == StructureObjectBehaviourTypeChangeSpacing;
  // Only whether another object is meant is kept, not which one. For object 7, an otherObject of 0
  // or 7 gives kOwnSpacing, and 9 gives kSpacingOfMembers.
  const int level = otherObject && otherObject != object ? kSpacingOfMembers : kOwnSpacing;
  found->SetStructureObjectBehaviourType(type, changesSpacing ? level : 0);
  // A rectangular pattern of references also holds a spacing behaviour, which has to follow the
  // type just set, or the two would disagree.
  if (found->GetMemberObjectType() != StructureObject::MemberObjectType::References) return;
  if (auto* const pattern = dynamic_cast<RectangularPattern*>(found)) {
    pattern->SetSpacingBehaviour(changesSpacing ? FacePatternSpacingBehaviourTypeChange
                                                : FacePatternSpacingBehaviourTypeFixed);
  }
}

// The other object is the one whose spacing changes.
StructureObjectBehaviourType StructureObjectGetBehaviour(EntryHandle& handle, int object, int& otherObject,
                                                         ResultType& result) {
  // Cleared before the lookup, so that the early returns leave no old tag behind.
  otherObject = 0;
  const EntryScope entry(handle, result, ResultTypeNotFound);
  const auto* const found = entry.Find<StructureObject>(object, ResultTypeNotFound, ResultTypeNotFound);
  if (!found) return {};
  const auto [type, level] = found->GetStructureObjectBehaviour();
  const bool changesSpacing = type == StructureObjectBehaviourTypeChangeSpacing;
  if (found->GetMemberObjectType() == StructureObject::MemberObjectType::Mixed) {
    entry.Refuse(ResultTypeNotAllowed);
    return {};
  }
  // A structure of references names itself, even when its type is not ChangeSpacing.
  if (found->GetMemberObjectType() == StructureObject::MemberObjectType::References ||
      (changesSpacing && level == kOwnSpacing)) {
    otherObject = object;
  } else if (changesSpacing) {
    for (const std::vector<Object*>& occurrence : found->GetStructureMembers()) {
      // The first member of the first occurrence that has one stands for the rest: occurrences {},
      // {41, 42} and {51} give 41. This need not be the object once passed to
      // StructureObjectSetBehaviour.
      if (!otherObject && !occurrence.empty()) otherObject = TagOf(occurrence.front());
    }
  }
  return type;
}

}  // namespace VOVERAD019::Implementation
