/*
 * Lets a host create relations between references and read or change their value, alignment,
 * subtype, sense and half space. An EntryScope turns tags into objects, and calls about one end
 * use RelationReference to find relation and reference together. What may be set hinges on the
 * relation's type and often on the geometry of its ends, which the helpers at the top judge; a
 * request that does not fit is answered with ResultTypeNotAllowed. CreateRelation destroys a new
 * relation again when its parts do not hold.
 */
#include "relations/Relation.h"

#include <cmath>

#include "adaptors/kernel/BXUtils.h"
#include "adaptors/toolkit/KYMUtils.h"
#include "api/Entries.h"
#include "api/EntryScope.h"
#include "api/EntryTimers.h"
#include "api/InputChecks.h"
#include "api/RelationReference.h"
#include "common/Lists.h"
#include "interaction/InteractionBase.h"
#include "interaction/base/ReferenceBase.h"
#include "relations/EquivalenceClass.h"
#include "relations/records/RelationTraits.h"

namespace VOVERAD019::Implementation {

using VOVERAD019::Relation;

namespace {

bool IsCurve(const ReferenceBase& reference) {
  BXUtils bx;
  return bx.EntityIsCurve(bx.EntityGetGeometry(reference.GetEntityTag()));
}

// Offsets between surfaces have a sense for each class of identical faces that they hold.
bool HasOwnSense(const Relation& relation, const ReferenceBase& reference) {
  // Filled by IsEquivalenceClassHeadReference. The chain of tests reads members just after that
  // call has returned true, so their order must stay.
  VOVERAD019::EquivalenceClass* members = nullptr;
  return relation.GetRelationType() == RelationTypeOffset && reference.IsFEVGReference() && !IsCurve(reference) &&
         reference.IsEquivalenceClassHeadReference(&members) &&
         members->GetClassType() == EquivalenceClassTypeIdentical;
}

// Between two ends each must have its part: flat and straight ones have neither centre nor axis, and a ball no axis.
bool CanRelatePart(const Relation& relation, const ReferenceBase& reference, RelationSubtype part) {
  // Ends are the references at index 0 and 1; a further one passes without a look at its shape.
  const bool isEnd = &reference == relation.GetReference(0) || &reference == relation.GetReference(1);
  if (!isEnd || TraitsOf(relation.GetRelationType()).references < 2) return true;
  const EntityClass shape = BXUtils().EntityGetGeometryClass(reference.GetEntityTag());
  // A plane at an end fails for whatever part is asked, a sphere passes for RelationSubtypeCentre
  // alone, and a cylinder passes for the part that is given.
  return !IsOneOf(shape, {EntityClass::Plane, EntityClass::Line, EntityClass::Point}) &&
         (shape != EntityClass::Sphere || part == RelationSubtypeCentre);
}

// Directed distances have an alignment in the plane alone.
bool HasAlignment(const Interaction& interaction, const Relation& relation) {
  return relation.GetRelationType() == RelationTypeOffset ||
         (relation.GetRelationType() == RelationTypeDirectedDistance &&
          BaseOf(interaction).GetProfileSolverType() == ProfileSolverType2D);
}

}  // namespace

// Relations of the toolkit that a change from outside has left behind. One flag for each entity.
bool RepairRelations(EntryHandle& handle, const Array<int>& entities, int, Array<int>& repaired, ResultType& result) {
  const EntryScope entry(handle, result);
  entry.See(entities);
  if (!entry) return false;
  std::vector<int> flags;
  // Kept apart from result, so that the toolkit's code reaches the host through Refuse, and the
  // flags are handed out just when there is no code.
  ResultType code = ResultTypeSuccess;
  const bool isRepaired =
      KYMUtils::RepairRelations(BaseOf(entry)->GetInterfaceVersion(), FromHost(entities), flags, &code);
  if (code) {
    entry.Refuse(code);
  } else {
    ToHost(flags, &repaired);
  }
  return isRepaired;
}

int CreateRelation(EntryHandle& handle, RelationType type, const Array<int>& references, ResultType& result) {
  const EntryScope entry(handle, result);
  if (!entry) return 0;
  const ConfigureCallbackTimer timer(*entry, InfoCollectorType::CreateRelation);
  Relation* const relation = Relation::Create(entry, type, entry.Get<ReferenceBase>(references), result);
  if (!relation) return 0;
  // The relation exists by now, so it has to be destroyed when its parts do not hold; otherwise it
  // would be left behind with its tag unknown to the host.
  if (!relation->FindPartsThatHold()) {
    relation->Destroy();
    result = ResultTypeConflict;
    return 0;
  }
  relation->FindSideOfLoops();
  return TagOf(relation);
}

int GetRelationCount(EntryHandle& handle, ResultType& result) {
  const EntryScope entry(handle, result);
  return entry ? static_cast<int>(BaseOf(entry)->GetRelations().size()) : 0;
}

// Indexes the list that GetRelationCount counts, so an index is meaningful until relations come or
// go.
int GetRelation(EntryHandle& handle, int index, ResultType& result) {
  const EntryScope entry(handle, result);
  return entry ? entry.TagAt(BaseOf(entry)->GetRelations(), index) : 0;
}

RelationType RelationGetType(EntryHandle& handle, int relation, ResultType& result) {
  const EntryScope entry(handle, result);
  const auto* const found = entry.Find<Relation>(relation);
  return found ? found->GetRelationType() : RelationType{};
}

double RelationGetValue(EntryHandle& handle, int relation, ResultType& result) {
  const EntryScope entry(handle, result);
  const auto* const found = entry.Find<Relation>(relation, ResultTypeFailed, ResultTypeFailed);
  return found ? found->GetValue() : 0;
}

void RelationSetValue(EntryHandle& handle, int relation, double value, ResultType& result) {
  const EntryScope entry(handle, result);
  auto* const found = entry.Find<Relation>(relation);
  if (!found) return;
  // NaN and infinity stop here; zero and negative values go on to the relation.
  if (!std::isfinite(value)) return entry.Refuse(ResultTypeNotAllowed);
  found->SetValue(value);
}

// True is the neutral answer, given for a relation that is not found and for one that is not an
// offset.
bool RelationGetValueConstrained(EntryHandle& handle, int relation, ResultType& result) {
  const EntryScope entry(handle, result);
  const auto* const found = entry.Find<Relation>(relation);
  if (!found) return true;
  if (found->GetRelationType() == RelationTypeOffset) return found->GetIsValueConstrained();
  entry.Refuse(ResultTypeNotAllowed);
  return true;
}

void RelationSetValueConstrained(EntryHandle& handle, int relation, bool value, ResultType& result) {
  const EntryScope entry(handle, result);
  auto* const found = entry.Find<Relation>(relation);
  if (!found) return;
  // Narrower than the getter: an offset for which IsLoopOffsetRelation is false can be asked but
  // not set.
  if (found->IsLoopOffsetRelation()) {
    found->SetIsValueConstrained(value);
  } else {
    entry.Refuse(ResultTypeNotAllowed);
  }
}

AlignmentType RelationGetAlignment(EntryHandle& handle, int relation, ResultType& result) {
  // Set ahead of the lookup and replaced once the relation is found, by success or
  // ResultTypeNotAllowed.
  result = ResultTypeNotFound;
  const EntryScope entry(handle, result, ResultTypeNotFound);
  const auto* const found = entry.Find<Relation>(relation);
  if (!found) return AlignmentTypeCurrent;
  const bool isServed = HasAlignment(*entry, *found);
  result = isServed ? ResultTypeSuccess : ResultTypeNotAllowed;
  return isServed ? found->GetAlignment() : AlignmentTypeCurrent;
}

// Curves keep the side on which they lie.
void RelationSetAlignment(EntryHandle& handle, int relation, AlignmentType alignment, ResultType& result) {
  result = ResultTypeNotFound;
  const EntryScope entry(handle, result, ResultTypeNotFound);
  auto* const found = entry.Find<Relation>(relation);
  if (!found || !IsNamed(entry, alignment)) return;
  // The null test on the first reference must come before IsCurve, which needs an object to read
  // from.
  const bool isBetweenCurves =
      found->GetRelationType() == RelationTypeOffset && found->GetReference(0) && IsCurve(*found->GetReference(0));
  // Alignment can thus be read for an offset between curves, though it cannot be set.
  const bool isServed = HasAlignment(*entry, *found) && !isBetweenCurves;
  if (isServed) found->SetAlignment(alignment);
  result = isServed ? ResultTypeSuccess : ResultTypeNotAllowed;
}

RelationSubtype RelationGetSubtype(EntryHandle& handle, int relation, int reference, ResultType& result) {
  const EntryScope entry(handle, result);
  const RelationReference found(entry, relation, reference);
  return found ? found->GetRelationSubtype(found.reference) : RelationSubtypeBoundary;
}

void RelationSetSubtype(EntryHandle& handle, int relation, int reference, RelationSubtype subtype, bool remeasure,
                        ResultType& result) {
  const EntryScope entry(handle, result);
  const RelationReference found(entry, relation, reference);
  if (!found || !IsNamed(entry, subtype)) return;
  // RelationSubtypeBoundary is accepted whatever the relation's type, which lets a host go back to
  // it. Other parts need a relation that is no offset: a sphere as one of two ends may take
  // RelationSubtypeCentre, while a plane there is answered with ResultTypeNotAllowed.
  const bool isServed =
      subtype == RelationSubtypeBoundary ||
      (found->GetRelationType() != RelationTypeOffset && CanRelatePart(*found.relation, *found.reference, subtype));
  if (isServed) found->SetRelationSubtype(found.reference, subtype, remeasure);
  result = isServed ? ResultTypeSuccess : ResultTypeNotAllowed;
}

bool RelationGetReferenceSense(EntryHandle& handle, int relation, int reference, ResultType& result) {
  const EntryScope entry(handle, result);
  const RelationReference found(entry, relation, reference);
  if (!found) return true;
  // An offset answers for a loop when it is the first reference; faces answer under the rule of
  // HasOwnSense.
  const bool isFirstLoop = found->GetRelationType() == RelationTypeOffset && found.reference->IsLoopReference() &&
                           found->GetReference(0) == found.reference;
  if (isFirstLoop || HasOwnSense(*found.relation, *found.reference)) return found->GetReferenceSense(found.reference);
  entry.Refuse(ResultTypeNotAllowed);
  return true;
}

// In an offset of loops the first loop steers the rest, other loops cannot be set singly, and a
// reference that is no loop is set by itself. Elsewhere HasOwnSense decides.
void RelationSetReferenceSense(EntryHandle& handle, int relation, int reference, bool sense, ResultType& result) {
  const EntryScope entry(handle, result);
  const RelationReference found(entry, relation, reference);
  if (!found) return;
  if (!found->IsLoopOffsetRelation()) {
    if (HasOwnSense(*found.relation, *found.reference)) {
      found->SetReferenceSense(found.reference, sense, found->GetAlignment() != AlignmentTypeCurrent);
    } else {
      entry.Refuse(ResultTypeNotAllowed);
    }
  } else if (!found.reference->IsLoopReference()) {
    found->SetReferenceSense(found.reference, sense, true);
  } else if (found.reference == found->GetReference(0)) {
    // The other loops lie on the other side.
    found->SetReferenceSense(found.reference, sense, true);
    // With sense true and three references, index 0 gets true and indexes 1 and 2 get false.
    for (int i = 1; i < found->GetNumReferences(); ++i) found->SetReferenceSense(found->GetReference(i), !sense, false);
  } else {
    // The sense of a later loop follows from the first, so it is refused here and changed through
    // the first.
    entry.Refuse(ResultTypeNotAllowed);
  }
}

ReferenceHalfSpaceType RelationGetReferenceHalfSpace(EntryHandle& handle, int relation, int reference,
                                                     ResultType& result) {
  const EntryScope entry(handle, result);
  const RelationReference found(entry, relation, reference);
  return found ? found->GetReferenceHalfSpace(found.reference) : ReferenceHalfSpaceTypeNotSpecified;
}

void RelationSetReferenceHalfSpace(EntryHandle& handle, int relation, int reference, ReferenceHalfSpaceType halfSpace,
                                   ResultType& result) {
  const EntryScope entry(handle, result);
  const RelationReference found(entry, relation, reference);
  if (found && IsNamed(entry, halfSpace)) found->SetReferenceHalfSpace(found.reference, halfSpace, false);
}

// Slots of what the interface once had.
void RelationSetUnsupported(EntryHandle&, int, int, ResultType& result) { result = ResultTypeNotAllowed; }
// The comma operator writes the code first and then yields 0 as the answer.
int RelationGetUnsupported(EntryHandle&, int, ResultType& result) { return result = ResultTypeNotAllowed, 0; }

}  // namespace VOVERAD019::Implementation
