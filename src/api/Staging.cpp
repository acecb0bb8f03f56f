#include "api/Entries.h"
#include "api/EntryScope.h"
#include "api/HostCurves.h"
#include "api/HostGeometry.h"
#include "api/InputChecks.h"
#include "api/OptionEntries.h"
#include "features/chamfers/ChamferDataUnit.h"
#include "features/patterns/CircularPattern.h"
#include "features/patterns/RectangularPattern.h"
#include "geometry/Tolerances.h"
#include "host/Features.h"
#include "host/Operations.h"
#include "interaction/Interaction.h"
#include "modelling/EntityChangeDataUnit.h"
#include "modelling/options/CreateOffsetOptions.h"
#include "modelling/options/OffsetFacesOptions.h"
#include "modelling/options/ReplaceOptions.h"
#include "modelling/options/TaperOptions.h"
#include "relations/EquivalenceClass.h"
#include "relations/Relation.h"
#include "sheetmetal/Corner.h"

namespace VOVERAD019::Implementation {
namespace {

// A spacing that the host gives, when it is another one than the pattern has. Null otherwise.
const double* ChangedSpacing(bool isGiven, const double& value, double present, bool (*isEqual)(double, double)) {
  return isGiven && !isEqual(value, present) ? &value : nullptr;
}

}  // namespace

// Drags of the selection.

void OperationSetDragLinear(EntryHandle& handle, const double* linePoint, const double* direction, const double* start,
                            ResultType& result) {
  const EntryScope entry(handle, result);
  if (!entry) return;
  if (!HasDirection(direction)) return entry.Refuse(ResultTypeDirectionZero);
  result = entry->OperationSetDragLinear(FromHost(linePoint), FromHost(direction), FromHost(start));
}

void OperationSetDragPlanar(EntryHandle& handle, const double* planePoint, const double* normal, const double* start,
                            ResultType& result) {
  const EntryScope entry(handle, result);
  if (!entry) return;
  if (!HasDirection(normal)) return entry.Refuse(ResultTypeDirectionZero);
  result = entry->OperationSetDragPlanar(FromHost(planePoint), FromHost(normal), FromHost(start));
}

void OperationSetDragRotate(EntryHandle& handle, const double* axisPoint, const double* axisDirection,
                            ResultType& result) {
  const EntryScope entry(handle, result);
  if (!entry) return;
  if (!HasDirection(axisDirection)) return entry.Refuse(ResultTypeDirectionZero);
  result = entry->OperationSetDragRotate(FromHost(axisPoint), FromHost(axisDirection));
}

void OperationSetDragByTransform(EntryHandle& handle, ResultType& result) {
  const EntryScope entry(handle, result);
  if (entry) result = entry->OperationSetDragByTransform();
}

// Edits of the entities given.

void OperationSetDragScaleValue(EntryHandle& handle, const Array<int>& faces, const double* centre, int,
                                ResultType& result) {
  const EntryScope entry(handle, Cleared(result), ResultTypeNotFound);
  entry.See(faces);
  if (entry) result = entry->OperationSetDragScaleValue(FromHost(faces), FromHost(centre));
}

void OperationSetDragBlendRadius(EntryHandle& handle, const Array<int>& blendFaces, ResultType& result) {
  const EntryScope entry(handle, result);
  entry.See(blendFaces);
  if (entry) result = entry->OperationSetDragBlendRadius(FromHost(blendFaces));
}

void OperationSetDragShellThickness(EntryHandle& handle, const Array<int>& faces, bool bothSides, ResultType& result) {
  const EntryScope entry(handle, result);
  entry.See(faces);
  if (entry) result = entry->OperationSetDragShellThickness(FromHost(faces), bothSides);
}

void OperationSetDragOffsetValues(EntryHandle& handle, const Array<int>& faces, int options, ResultType& result) {
  const EntryScope entry(handle, result);
  entry.See(faces);
  if (entry) result = entry->OperationSetDragOffsetValues(FromHost(faces), entry.Get<OffsetFacesOptions>(options));
}

void OperationSetDragConicRho(EntryHandle& handle, const Array<int>& conicFaces, ResultType& result) {
  const EntryScope entry(handle, result);
  if (entry && Allows(entry, SolvesProfilesIn2D)) result = entry->OperationSetDragConicRho(FromHost(conicFaces));
}

void OperationSetDragRadiateValues(EntryHandle& handle, const Array<RadiateGroup>& groups, const Position& position,
                                   const Direction& direction, int, ResultType& result) {
  const EntryScope entry(handle, result);
  entry.See(groups);
  if (!entry) return;
  if (!HasDirection(direction)) return entry.Refuse(ResultTypeDirectionZero);
  std::vector<std::vector<int>> faces;
  for (const RadiateGroup& group : groups) faces.push_back(FromHost(group.entities));
  result = entry->OperationSetDragRadiateValues(faces, FromHost(position), DirFromHost(direction));
}

void OperationSetChangeSheetMetalThicknessValues(EntryHandle& handle, const Array<int>& entities,
                                                 const Array<double>& newThicknessValues, int, ResultType& result) {
  const EntryScope entry(handle, result);
  entry.See(entities);
  if (!entry) return;
  if (const ResultType fault = CheckPlateThicknesses(entities, newThicknessValues)) return entry.Refuse(fault);
  result = entry->OperationSetChangeSheetMetalThicknessValues(FromHost(entities), FromHost(newThicknessValues));
}

void OperationSetChangeConnectorNeutralFactor(EntryHandle& handle, const Array<int>& connectorEntities,
                                              const Array<double>& newNeutralFactors, int, ResultType& result) {
  const EntryScope entry(handle, result);
  entry.See(connectorEntities);
  if (!entry) return;
  const bool isOneForEach = connectorEntities.GetSize() == newNeutralFactors.GetSize();
  const ResultType fault =
      isOneForEach ? CheckNeutralFactors(*entry, connectorEntities, newNeutralFactors) : ResultTypeNotAllowed;
  if (fault) return entry.Refuse(fault);
  result = entry->OperationSetChangeConnectorNeutralFactor(FromHost(connectorEntities), FromHost(newNeutralFactors));
}

void OperationSetCreateOffset(EntryHandle& handle, const Array<Array<int>>& firstFaces,
                              const Array<Array<int>>& secondFaces, const Array<double>& offsets, int options,
                              ResultType& result) {
  const EntryScope entry(handle, result);
  entry.See(firstFaces, secondFaces);
  if (!entry) return;
  result = entry->OperationSetCreateOffset(FromHost(firstFaces), FromHost(secondFaces), FromHost(offsets),
                                           entry.Get<CreateOffsetOptions>(options));
}

void OperationSetReplace(EntryHandle& handle, const Array<int>& faces, const Array<int>& replacements,
                         const Array<int>& features, int options, ResultType& result) {
  const EntryScope entry(handle, result);
  entry.See(faces, replacements);
  if (!entry) return;
  result = entry->OperationSetReplace(FromHost(faces), FromHost(replacements), FromHost(features),
                                      entry.Get<ReplaceOptions>(options));
}

void OperationSetTaper(EntryHandle& handle, const Array<int>& faces, const Array<Array<int>>& groups,
                       const Array<double>& angles, const double* direction, int options, ResultType& result) {
  const EntryScope entry(handle, result);
  entry.See(faces, groups);
  if (!entry) return;
  if (!HasDirection(direction)) return entry.Refuse(ResultTypeDirectionZero);
  result = entry->OperationSetTaper(FromHost(faces), FromHost(groups), FromHost(angles), FromHost(direction),
                                    entry.Get<TaperOptions>(options));
}

void OperationSetEditFeatures(EntryHandle& handle, const Array<int>& features, int, ResultType& result) {
  const EntryScope entry(handle, result);
  entry.See(features);
  if (entry) result = entry->OperationSetEditFeatures(FromHost(features));
}

void OperationSetEditChamfers(EntryHandle& handle, const Array<Array<ChamferData>>& chains, int options,
                              ResultType& result) {
  const EntryScope entry(handle, result);
  entry.See(chains);
  if (!entry) return;
  if (options) result = ResultTypeNotFound;
  if (result) return;
  result = entry->OperationSetEditChamfers(ChamferDataUnit::ChamferDataArrayArrayToChamferDataUnitArrayArray(chains));
}

void OperationSetEditCorners(EntryHandle& handle, const Array<int>& corners, int, ResultType& result) {
  const EntryScope entry(handle, Cleared(result), ResultTypeNotFound);
  std::vector<Corner*> edited;
  if (entry && entry.Find(corners, edited)) result = entry->OperationSetEditCorners(edited);
}

// Each change belongs to the entity at its place.
void OperationSetEntityChanges(EntryHandle& handle, const Array<int>& entities, const Array<EntityChange>& changes,
                               ResultType& result) {
  const EntryScope entry(handle, result);
  entry.See(entities);
  if (!entry) return;
  if (entry->ConfigureHasBeenAttempted()) return entry.Refuse(ResultTypeConfigureAttempted);
  if (entities.GetSize() != changes.GetSize()) return entry.Refuse(ResultTypeCountsDiffer);
  std::vector<EntityChangeDataUnit> units;
  for (int i = 0; i < changes.GetSize(); ++i) units.push_back(FromHost(entities[i], changes[i]));
  result = entry->OperationSetEntityChanges(units);
}

// Relations and classes.

void OperationSetNewRelation(EntryHandle& handle, int relation, ResultType& result) {
  const EntryScope entry(handle, result);
  Relation* const added = entry.Find<Relation>(relation);
  if (!added) return;
  // An offset that is to stay as it is needs to know its sides.
  if (added->GetRelationType() == RelationTypeOffset && added->GetAlignment() == AlignmentTypeCurrent) {
    for (const ReferenceBase* const reference : added->GetReferences()) {
      if (added->GetReferenceHalfSpace(reference) == ReferenceHalfSpaceTypeNotSpecified) {
        return entry.Refuse(ResultTypeNotFound);
      }
    }
  }
  result = entry->OperationSetNewRelation(added);
}

void OperationSetDragRelationValue(EntryHandle& handle, int relation, ResultType& result) {
  const EntryScope entry(handle, result);
  if (entry) result = entry->OperationSetDragRelationValue(entry.Get<Relation>(relation));
}

void OperationSetDragEqualRelationsValue(EntryHandle& handle, const Array<int>& relations, ResultType& result) {
  const EntryScope entry(handle, result);
  if (entry) result = entry->OperationSetDragEqualRelationsValue(entry.Get<Relation>(relations));
}

void OperationSetNewEquivalenceClass(EntryHandle& handle, int equivalenceClass, ResultType& result) {
  const EntryScope entry(handle, result);
  if (!entry) return;
  auto* const found = entry.Get<EquivalenceClass>(equivalenceClass);
  if (equivalenceClass && !found) return entry.Refuse(ResultTypeNotFound);
  result = entry->OperationSetNewEquivalenceClass(found);
}

// Patterns.

void OperationSetDragCircularFacePatternSpacing(EntryHandle& handle, int pattern, ResultType& result) {
  const EntryScope entry(handle, result);
  auto* const edited = entry.Find<CircularPattern>(pattern, ResultTypeFailed, ResultTypeFailed);
  if (edited) result = entry->OperationSetDragCircularFacePatternSpacing(edited);
}

void OperationSetDragRectangularFacePatternXSpacing(EntryHandle& handle, int pattern, ResultType& result) {
  const EntryScope entry(handle, result);
  auto* const edited = entry.Find<RectangularPattern>(pattern, ResultTypeFailed, ResultTypeFailed);
  if (edited) result = entry->OperationSetDragRectangularFacePatternXSpacing(edited);
}

void OperationSetDragRectangularFacePatternYSpacing(EntryHandle& handle, int pattern, ResultType& result) {
  const EntryScope entry(handle, result);
  auto* const edited = entry.Find<RectangularPattern>(pattern, ResultTypeFailed, ResultTypeFailed);
  if (edited) result = entry->OperationSetDragRectangularFacePatternYSpacing(edited);
}

void OperationSetEditCircularFacePattern(EntryHandle& handle, int pattern, const EditCircularFacePatternData& data, int,
                                         ResultType& result) {
  const EntryScope entry(handle, result);
  auto* const edited = entry.Find<CircularPattern>(pattern, ResultTypeNotFound, ResultTypeNotFound);
  if (!edited) return;
  double given = 0;
  const bool isGiven = data.GetNewSpacing(given);
  result = entry->OperationSetEditCircularFacePattern(
      edited, FromHost(data.actions), ChangedSpacing(isGiven, given, edited->GetSpacing(), IsEqualAngular));
}

void OperationSetEditRectangularFacePattern(EntryHandle& handle, int pattern,
                                            const EditRectangularFacePatternData& data, int, ResultType& result) {
  const EntryScope entry(handle, result);
  auto* const edited = entry.Find<RectangularPattern>(pattern, ResultTypeNotFound, ResultTypeNotFound);
  if (!edited) return;
  double x = 0, y = 0;
  const bool isXGiven = data.GetNewXDirectionSpacing(x), isYGiven = data.GetNewYDirectionSpacing(y);
  result = entry->OperationSetEditRectangularFacePattern(
      *edited, FromHost(data.xDirectionActions), FromHost(data.yDirectionActions),
      ChangedSpacing(isXGiven, x, edited->GetXSpacing(), IsEqualLinear),
      ChangedSpacing(isYGiven, y, edited->GetYSpacing(), IsEqualLinear));
}

}  // namespace VOVERAD019::Implementation
