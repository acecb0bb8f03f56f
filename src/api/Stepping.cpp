/*
 * Moves a staged drag on to a new value and reads back what the interaction holds about the drag,
 * the solve and the last update. Each entry point builds an EntryScope from the handle and result,
 * and does its work on the Interaction only if that scope tests true. Inputs are turned from host
 * form into internal values on the way in, and answers are turned back on the way out. A zero
 * result counts as success, so many functions test it before they write their outputs. The small
 * helpers at the top carry the steps and queries that share one shape; the rest are written out
 * because they check more.
 */
#include <algorithm>
#include <cmath>

#include "adaptors/kernel/BXUtils.h"
#include "api/Entries.h"
#include "api/EntryScope.h"
#include "api/HostCurves.h"
#include "api/HostGeometry.h"
#include "api/OptionEntries.h"
#include "features/patterns/CircularPattern.h"
#include "features/patterns/RectangularPattern.h"
#include "host/Operations.h"
#include "interaction/Interaction.h"
#include "modelling/EntityChangeDataUnit.h"
#include "relations/Relation.h"
#include "update/UpdateManager.h"
#include "update/bodies/UpdateChangeRecord.h"

namespace VOVERAD019::Implementation {
namespace {

// A radius keeps its side, and is a number.
bool IsRadiusFit(double radius, double present) {
  // The product is negative only when the signs differ. With a present radius of 5, a new 3 gives
  // 15 and fits, while -2 gives -10 and does not. A present radius of 0 has no side, so either
  // sign fits. Zero itself is turned down on its own, because its product would pass.
  return std::isfinite(radius) && radius != 0 && radius * present >= 0;
}

// Kind picks the pattern class to look for, and Step is left open because the member functions
// take different pattern classes. The pattern is looked up on every step, and the step is skipped
// when none is found.
template <class Kind, class Step>
void StepPattern(EntryHandle& handle, int pattern, double value, ResultType& result, Step step) {
  const EntryScope entry(handle, result);
  auto* const edited = entry.Find<Kind>(pattern, ResultTypeFailed, ResultTypeFailed);
  if (edited) result = ((*entry).*step)(*edited, value);
}

// Value is deduced both from the argument and from the member function's parameter, so the two
// must be exactly the same type. Callers therefore convert host data with FromHost or
// MatrixFromHost first, which also means that the conversion runs before the entry is opened.
template <class Value>
void StepValue(EntryHandle& handle, const Value& value, ResultType& result,
               ResultType (Interaction::*step)(const Value&)) {
  const EntryScope entry(handle, result);
  if (entry) result = (entry->*step)(value);
}

// Separate from StepValue because these member functions take a plain double, and a pointer to
// them does not match one that takes a const reference.
void StepNumber(EntryHandle& handle, double value, ResultType& result, ResultType (Interaction::*step)(double)) {
  const EntryScope entry(handle, result);
  if (entry) result = (entry->*step)(value);
}

// Three doubles of the host; left alone when there is no answer.
void GetVector(EntryHandle& handle, double* values, ResultType& result, ResultType (Interaction::*get)(Vec&)) {
  const EntryScope entry(handle, result);
  Vec found;
  if (!entry) return;
  // The answer goes into a local Vec first, so the host's doubles are not touched until the result
  // is known.
  result = (entry->*get)(found);
  if (!result) ToHost(found, values);
}

// The sets may still name entities that are no longer valid, and those are dropped. Since a
// std::set is ordered, the tags come out ascending: {4, 7, 9} with 7 invalid gives 4, 9.
std::vector<int> LiveOnes(Interaction& interaction, const std::set<int>& entities) {
  std::vector<int> live;
  std::ranges::copy_if(entities, std::back_inserter(live),
                       [&](int entity) { return interaction.GetBXUtils().EntityIsValid(entity); });
  return live;
}

}  // namespace

// Steps.

void OperationStepDragLinear(EntryHandle& handle, const double* position, ResultType& result) {
  StepValue(handle, FromHost(position), result, &Interaction::OperationStepDragLinear);
}

void OperationStepDragPlanar(EntryHandle& handle, const double* position, ResultType& result) {
  StepValue(handle, FromHost(position), result, &Interaction::OperationStepDragPlanar);
}

void OperationStepDragRotate(EntryHandle& handle, double angle, ResultType& result) {
  StepNumber(handle, angle, result, &Interaction::OperationStepDragRotate);
}

void OperationStepDragByTransform(EntryHandle& handle, const double (*transform)[4], ResultType& result) {
  StepValue(handle, MatrixFromHost(transform), result, &Interaction::OperationStepDragByTransform);
}

void OperationStepDragScaleValue(EntryHandle& handle, double scale, ResultType& result) {
  // StepNumber does not fit here: this call passes result through Cleared and gives the scope a
  // code of its own, as OperationGetDragScaleValue does.
  const EntryScope entry(handle, Cleared(result), ResultTypeNotFound);
  if (entry) result = entry->OperationStepDragScaleValue(scale);
}

void OperationStepDragConicRho(EntryHandle& handle, Array<double>& rhos, ResultType& result) {
  StepValue(handle, FromHost(rhos), result, &Interaction::OperationStepDragConicRho);
}

void OperationStepDragOffsetValues(EntryHandle& handle, Array<double>& offsets, ResultType& result) {
  StepValue(handle, FromHost(offsets), result, &Interaction::OperationStepDragOffsetValues);
}

void OperationStepDragShellThickness(EntryHandle& handle, double thickness, ResultType& result) {
  StepNumber(handle, thickness, result, &Interaction::OperationStepDragShellThickness);
}

void OperationStepDragRadiateValues(EntryHandle& handle, const Array<RadiateMotion>& motions, ResultType& result) {
  const EntryScope entry(handle, result);
  // Splits the motions into two lists of equal length, where the same index in both belongs to the
  // same motion. The order of the host's array must be kept for that reason.
  std::vector<double> radial, axial;
  for (const RadiateMotion& motion : motions) {
    radial.push_back(motion.radialDisplacement);
    axial.push_back(motion.axialDisplacement);
  }
  if (entry) result = entry->OperationStepDragRadiateValues(radial, axial);
}

void OperationStepDragBlendRadius(EntryHandle& handle, double newRadius, ResultType& result) {
  const EntryScope entry(handle, result);
  double present = 0;
  if (!entry) return;
  // The present radius has to be read first, since the new one is judged against it. If that
  // reading fails, its result is returned and no step is made.
  result = entry->OperationGetDragBlendRadius(present);
  if (result) return;
  result =
      IsRadiusFit(newRadius, present) ? entry->OperationStepDragBlendRadius(newRadius) : ResultTypeRadiusCrossesZero;
}

void OperationStepDragRelationValue(EntryHandle& handle, int relation, double value, ResultType& result) {
  const EntryScope entry(handle, result);
  Relation* const edited = entry.Find<Relation>(relation);
  if (!edited) return;
  // Only a radius is held to its side. The value of another kind of relation is passed on
  // unchecked, so it may be zero or change sign.
  const bool isRadius = edited->GetRelationType() == RelationTypeRadius;
  if (isRadius && !IsRadiusFit(value, edited->GetValue())) result = ResultTypeRadiusCrossesZero;
  // Testing result here stops both a radius that was just turned down and an error that was
  // already set when the relation was found.
  if (!result) result = entry->OperationStepDragRelationValue(edited, value);
}

void OperationStepDragCircularFacePatternSpacing(EntryHandle& handle, int pattern, double spacing, ResultType& result) {
  StepPattern<CircularPattern>(handle, pattern, spacing, result,
                               &Interaction::OperationStepDragCircularFacePatternSpacing);
}

void OperationStepDragRectangularFacePatternXSpacing(EntryHandle& handle, int pattern, double value,
                                                     ResultType& result) {
  StepPattern<RectangularPattern>(handle, pattern, value, result,
                                  &Interaction::OperationStepDragRectangularFacePatternXSpacing);
}

void OperationStepDragRectangularFacePatternYSpacing(EntryHandle& handle, int pattern, double value,
                                                     ResultType& result) {
  StepPattern<RectangularPattern>(handle, pattern, value, result,
                                  &Interaction::OperationStepDragRectangularFacePatternYSpacing);
}

// What is staged.

void OperationGetDirection(EntryHandle& handle, double* direction, ResultType& result) {
  GetVector(handle, direction, result, &Interaction::OperationGetDirection);
}

// Gives the current point of the drag, not a direction, as the called member function shows.
void OperationGetDragDirection(EntryHandle& handle, double* point, ResultType& result) {
  GetVector(handle, point, result, &Interaction::OperationGetDragCurrentPoint);
}

// Gives the point where the drag began, which does not follow the steps; OperationGetDragDirection
// gives the current one.
void OperationGetStagedPosition(EntryHandle& handle, double* position, ResultType& result) {
  GetVector(handle, position, result, &Interaction::OperationGetInitialDragPoint);
}

void OperationGetPosition(EntryHandle& handle, int, double* position, ResultType& result) {
  GetVector(handle, position, result, &Interaction::OperationGetPosition);
}

// The normals of the two planes that the drag is measured from.
void OperationGetCurrentPlanarPoints(EntryHandle& handle, double* firstNormal, double* secondNormal,
                                     ResultType& result) {
  const EntryScope entry(handle, result);
  Vec first, second;
  if (!entry) return;
  result = entry->OperationGetDragPlanarDirections(first, second);
  // Both normals are written or neither, so the host does not end up with one new and one old.
  if (result) return;
  ToHost(first, firstNormal);
  ToHost(second, secondNormal);
}

void OperationGetDragTransform(EntryHandle& handle, double (*transform)[4], ResultType& result) {
  const EntryScope entry(handle, result);
  KernelMatrix found{};
  if (!entry) return;
  result = entry->OperationGetDragTransform(found);
  // The matrix is copied as one run in its own element order, filling the host's rows one after
  // another, so element 5 lands in transform[1][1]. A null transform is accepted: the query still
  // runs and its result is still reported.
  if (!result && transform) std::ranges::copy(found, &transform[0][0]);
}

double OperationGetDragScaleValue(EntryHandle& handle, ResultType& result) {
  const EntryScope entry(handle, Cleared(result), ResultTypeNotFound);
  // Without an entry the returned scale is 0, so a caller has to look at result before using the
  // number.
  double scale = 0;
  if (entry) result = entry->OperationGetDragScaleValue(scale);
  return scale;
}

double OperationGetDragValue(EntryHandle& handle, int entityOrObject, ResultType& result) {
  const EntryScope entry(handle, result);
  if (!entry) return 0;
  // One number serves for two kinds of tag. If it names an object, the value of that object is
  // read; a nonzero tag that names none is taken as a face. Zero goes to OperationGetDragValue
  // with a null object, not to the face query.
  Object* const object = entry.Get<Object>(entityOrObject);
  return object || !entityOrObject ? entry->OperationGetDragValue(object, result)
                                   : entry->OperationGetFaceDragValue(entityOrObject, result);
}

bool OperationGetBothSides(EntryHandle& handle, int, ResultType& result) {
  const EntryScope entry(handle, result);
  bool isOnBothSides = false;
  if (entry) result = entry->OperationGetShellOffsetTypeFlag(isOnBothSides);
  return isOnBothSides;
}

void OperationGetEntities(EntryHandle& handle, Array<int>& entities, ResultType& result) {
  const EntryScope entry(handle, result);
  std::vector<RefDefPair> seeds;
  if (!entry) return;
  result = entry->OperationGetSeedData(seeds);
  // Only the entity of each seed pair is handed on. The tags are added to the array without
  // emptying it first.
  for (const RefDefPair& seed : seeds) entities.Add(seed.entity);
}

int OperationGetObjects(EntryHandle& handle, Array<int>& output, ResultType& result) {
  const EntryScope entry(handle, result);
  std::vector<TaggedEntity*> objects;
  if (!entry) return 0;
  result = entry->OperationGetObjects(objects);
  if (result) return 0;
  // Objects go in first and changing entities after them, in one array. The returned count covers
  // the objects alone and so marks the border: with 2 objects and 3 entities, 5 tags are appended
  // and 2 is returned.
  AppendToHost(TagsOf(objects), &output);
  std::vector<int> entities;
  entry->OperationGetChangingEntities(entities);
  AppendToHost(entities, &output);
  return static_cast<int>(objects.size());
}

int OperationGetOptions(EntryHandle& handle, int operation, ResultType& result) {
  const EntryScope entry(handle, result);
  return entry ? entry->OperationGetOptions(operation, nullptr) : 0;
}

// What the solver knows.

bool OperationGetSolveStatusAvailable(EntryHandle& handle, ResultType& result) {
  const EntryScope entry(handle, result);
  // No entry and no solve information both answer false; result is what tells them apart.
  return entry && entry->OperationSolveInformationAvailable();
}

void OperationGetSolveInformation(EntryHandle& handle, int entity, int, SolveInformation& information,
                                  ResultType& result) {
  const EntryScope entry(handle, result);
  if (!entry) return;
  // Both are zero-initialised because they are written to the information even if the query fails.
  SolveStatus status{};
  GeometryMobilityStatus mobility{};
  result = entry->OperationGetSolveInformation(entity, status, mobility);
  information.SetSolveStatus(status);
  information.SetGeometryMobilityStatus(mobility);
}

// What the last update did.

void OperationGetSnapEntities(EntryHandle& handle, Array<int>& first, Array<int>& second, ResultType& result) {
  const EntryScope entry(handle, result);
  if (!entry) return;
  // The entities are given only with preview off. In any other mode the call is refused and both
  // arrays stay as they were.
  if (entry->GetPreviewMode() != PreviewModeOff) return entry.Refuse(ResultTypeNotAllowed);
  std::set<int> moving, notFixed;
  result = entry->OperationGetUpdatedEntities(moving, notFixed);
  // Filtered because an entity recorded by the update need not be valid any more.
  ToHost(LiveOnes(*entry, moving), &first);
  ToHost(LiveOnes(*entry, notFixed), &second);
}

void OperationGetSmallChangeReport(EntryHandle& handle, const SmallChangeData& thresholds, int,
                                   SmallChangeReport& report, ResultType& result) {
  const EntryScope entry(handle, Cleared(result));
  if (!entry) return;
  // Two conditions come before the report: small change reporting must be switched on, and the
  // operation must be configured. Each has its own code, and the flag is tested first.
  if (!entry->GetSmallChangeReportingFlag()) return entry.Refuse(ResultTypeFailed);
  if (!entry->OperationConfigured()) return entry.Refuse(ResultTypeNotConfigured);
  report = entry->GetUpdateManager()->ReportSmallChanges(thresholds);
}

void OperationGetPatternOccurrenceTransform(EntryHandle& handle, int, int pattern, int occurrenceIndex,
                                            Double4x4& transform, ResultType& result) {
  const EntryScope entry(handle, result);
  // An error already present in result ends the call here, so it is not replaced by one of the
  // codes below.
  if (!entry || result) return;
  const UpdateManager* const update = entry->GetUpdateManager();
  if (!update) return entry.Refuse(ResultTypeNoOccurrenceTransform);
  auto* const found = entry.Find<Pattern>(pattern, ResultTypeNotFound, ResultTypeNotFound);
  if (!found) return;
  // The index is zero-based over the structure members: with 4 of them, 0 to 3 are accepted and 4
  // gets ResultTypeNotFound, the same code as an unknown pattern. ResultTypeNoOccurrenceTransform
  // means instead that the update has no placement to give.
  const int count = static_cast<int>(found->GetStructureMembers().size());
  Xform placed;
  if (occurrenceIndex < 0 || occurrenceIndex >= count) return entry.Refuse(ResultTypeNotFound);
  if (!update->GetOccurrenceTransform(found, occurrenceIndex, placed)) {
    return entry.Refuse(ResultTypeNoOccurrenceTransform);
  }
  transform = ToHost(placed.ToKernelTransform());
}

void OperationGetEntityChanges(EntryHandle& handle, Array<int>& entities, Array<EntityChange>& changes,
                               ResultType& result) {
  const EntryScope entry(handle, result);
  if (!entry) return;
  // Emptied only once there is an entry. From here the two arrays grow together, so the change at
  // an index describes the entity at the same index.
  entities = {};
  changes = {};
  std::vector<EntityChangeDataUnit> units;
  result = entry->OperationGetEntityChanges(units);
  for (const EntityChangeDataUnit& unit : units) {
    entities.Add(unit.entity);
    changes.Add(ToHost(unit));
  }
}

void OperationGetUpdateInformation(EntryHandle& handle, UpdateInformation& information, ResultType& result) {
  const EntryScope entry(handle, result);
  if (!entry) return;
  // Change records are read from the update manager, so an operation that has not started is
  // refused before it is asked for.
  if (!entry->OperationStarted()) return entry.Refuse(ResultTypeNotStarted);
  if (result) return;
  Array<LumpUpdateInformation> lumps;
  // Each change record becomes one lump entry, in the same order. The list is handed to the
  // information in one go after the loop, so an early return leaves the host's information
  // unchanged.
  for (const UpdateChangeRecord& record : entry->GetUpdateManager()->GetUpdateChangeRecords()) {
    LumpUpdateInformation lump;
    lump.SetOriginalFaces(ToHost(record.originalFaces));
    lump.SetNewFaces(ToHost(record.newFaces));
    lump.SetAppliedUpdateMethodArray(ToHost(record.methods));
    lump.SetAppliedUpdateMethodResultArray(ToHost(record.results));
    lumps.Add(lump);
  }
  information.SetLumpUpdateInformationArray(lumps);
}

}  // namespace VOVERAD019::Implementation
