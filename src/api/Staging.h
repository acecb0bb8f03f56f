/*
 * Declares the calls that stage an operation on the interaction behind a handle, before it is
 * stepped or solved. The drag setters name what is to move, such as faces, a relation or a
 * pattern, together with any fixed frame such as a point, axis or plane. Where a drag has a
 * matching OperationStep call in src/api/Stepping.h, the changing value arrives there. The edit,
 * change and replace setters take their data in the same call. Outcomes are reported through the
 * trailing result.
 */
#pragma once

#include "host/Names.h"

namespace VOVERAD019::Implementation {

using namespace QOR;

// No radius is given here, only the blend faces. OperationStepDragBlendRadius supplies it later
// and compares its sign with the radius then present.
void OperationSetDragBlendRadius(EntryHandle& handle, const Array<int>& blendFaces, ResultType& result);
void OperationSetDragShellThickness(EntryHandle& handle, const Array<int>& faces, bool bothSides, ResultType& result);
void OperationSetDragOffsetValues(EntryHandle& handle, const Array<int>& faces, int options, ResultType& result);
void OperationSetNewRelation(EntryHandle& handle, int relation, ResultType& result);
// Takes the relation without a value. OperationStepDragRelationValue takes the relation again
// beside the new value, so a caller has to keep the tag.
void OperationSetDragRelationValue(EntryHandle& handle, int relation, ResultType& result);
// The start point belongs to the staging; each later OperationStepDragLinear passes just a
// position.
void OperationSetDragLinear(EntryHandle& handle, const double* linePoint, const double* direction, const double* start,
                            ResultType& result);
void OperationSetDragByTransform(EntryHandle& handle, ResultType& result);
void OperationSetDragPlanar(EntryHandle& handle, const double* planePoint, const double* normal, const double* start,
                            ResultType& result);
void OperationSetDragRotate(EntryHandle& handle, const double* axisPoint, const double* axisDirection,
                            ResultType& result);
// The three pattern spacing drags follow one scheme: the pattern is named here, then named again
// in each step with its spacing.
void OperationSetDragRectangularFacePatternXSpacing(EntryHandle& handle, int pattern, ResultType& result);
void OperationSetDragRectangularFacePatternYSpacing(EntryHandle& handle, int pattern, ResultType& result);
void OperationSetDragCircularFacePatternSpacing(EntryHandle& handle, int pattern, ResultType& result);
// The new thicknesses come in with the entities, so there is no step call for this change in
// Stepping.h.
void OperationSetChangeSheetMetalThicknessValues(EntryHandle& handle, const Array<int>& entities,
                                                 const Array<double>& newThicknessValues, int, ResultType& result);
void OperationSetReplace(EntryHandle& handle, const Array<int>& faces, const Array<int>& replacements,
                         const Array<int>& flags, int options, ResultType& result);
void OperationSetEditFeatures(EntryHandle& handle, const Array<int>& features, int, ResultType& result);
void OperationSetCreateOffset(EntryHandle& handle, const Array<Array<int>>& firstFaces,
                              const Array<Array<int>>& secondFaces, const Array<double>& offsets, int options,
                              ResultType& result);
void OperationSetTaper(EntryHandle& handle, const Array<int>& faces, const Array<Array<int>>& groups,
                       const Array<double>& angles, const double* direction, int options, ResultType& result);
void OperationSetNewEquivalenceClass(EntryHandle& handle, int equivalenceClass, ResultType& result);
void OperationSetEditCircularFacePattern(EntryHandle& handle, int pattern, const EditCircularFacePatternData&, int,
                                         ResultType& result);
void OperationSetEditRectangularFacePattern(EntryHandle& handle, int pattern, const EditRectangularFacePatternData&,
                                            int, ResultType& result);
void OperationSetEditChamfers(EntryHandle& handle, const Array<Array<ChamferData>>& chains, int, ResultType& result);
void OperationSetDragEqualRelationsValue(EntryHandle& handle, const Array<int>& relations, ResultType& result);
void OperationSetEditCorners(EntryHandle& handle, const Array<int>& corners, int, ResultType& result);
void OperationSetDragScaleValue(EntryHandle& handle, const Array<int>& faces, const double* centre, int,
                                ResultType& result);
void OperationSetChangeConnectorNeutralFactor(EntryHandle& handle, const Array<int>& connectorEntities,
                                              const Array<double>& newNeutralFactors, int, ResultType& result);
void OperationSetEntityChanges(EntryHandle& handle, const Array<int>& entities, const Array<EntityChange>& changes,
                               ResultType& result);
// The rho values follow as an array in OperationStepDragConicRho, not as a single number.
void OperationSetDragConicRho(EntryHandle& handle, const Array<int>& conicFaces, ResultType& result);
// Each later step brings a list of RadiateMotion, holding a radial and an axial displacement, to
// be measured against this position and direction.
void OperationSetDragRadiateValues(EntryHandle& handle, const Array<RadiateGroup>&, const Position& position,
                                   const Direction& direction, int, ResultType& result);

}  // namespace VOVERAD019::Implementation
