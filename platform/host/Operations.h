#pragma once

#include "host/Features.h"

namespace QOR {

// Records that configure an operation.

struct EdgeChangeData {
  QOR_FIELD(Array<int>, edges, Edges)
  QOR_FIELD(EdgeChangeMethodType, method, Method)
  QOR_FIELD(Direction, direction, Direction)
  QOR_FIELD(int, entity, Entity)
  QOR_FIELD(bool, reversal, Reversal)
  QOR_FIELD(double, offset, Offset)
  QOR_FIELD(Double4x4, transform, Transform)
  QOR_FIELD(double, tolerance, Tolerance)
  QOR_FIELD(ReplaceEdgesUseType, useType, UseType, ReplaceEdgesUseTypeAttempt)
};

struct OffsetDirectionData {
  QOR_FIELD(int, entityTag, EntityTag)
  QOR_FIELD(Position, position, Position)
  QOR_FIELD(Direction, direction, Direction)
};

struct OffsetClusterData {
  QOR_FIELD(Array<int>, side1Faces, Side1Faces)
  QOR_FIELD(Array<int>, side2Faces, Side2Faces)
  QOR_FIELD(double, thickness, Thickness)
  QOR_FIELD(OffsetDominanceType, dominanceType, DominanceType, OffsetDominanceTypeNone)
  QOR_FIELD(AlignmentType, alignmentType, AlignmentType)
};

struct OperationDetachData {
  QOR_FIELD(TagGroups, selectionEdgeData, SelectionEdgeData)
};

struct OperationPreviewConfigureInputData {
  QOR_FIELD(Array<int>, previewSeeds, PreviewSeeds)
};

struct RadiateGroup {
  QOR_FIELD(Array<int>, entities, Entities)
};

struct RadiateMotion {
  QOR_FIELD(double, radialDisplacement, RadialDisplacement)
  QOR_FIELD(double, axialDisplacement, AxialDisplacement)
};

struct EditCircularFacePatternData {
  QOR_FIELD(Array<EditFacePatternActionType>, actions, Actions)
  QOR_OPTIONAL(double, newSpacing, NewSpacing)
};

struct EditRectangularFacePatternData {
  QOR_FIELD(Array<EditFacePatternActionType>, xDirectionActions, XDirectionActions)
  QOR_FIELD(Array<EditFacePatternActionType>, yDirectionActions, YDirectionActions)
  QOR_OPTIONAL(double, newXDirectionSpacing, NewXDirectionSpacing)
  QOR_OPTIONAL(double, newYDirectionSpacing, NewYDirectionSpacing)
};

struct RectangularFacePatternBehaviourData {
  QOR_FIELD(bool, rigidOccurrences, RigidOccurrences)
  QOR_FIELD(FacePatternSpacingBehaviourType, spacingBehaviour, SpacingBehaviour)
};

struct ReferenceHelpData {
  QOR_FIELD(ReferenceHelpDataType, referenceHelpDataType, ReferenceHelpDataType)
  QOR_FIELD(Array<double>, value, Value)
  QOR_FIELD(int, pointReferenceTag, PointReferenceTag)
};

// How far the finder looks, for each kind of relationship and geometry. `Max` names no kind.
struct GeometricFindData {
  GeometricFindLevel levels[GeometricFindRelationshipTypeMax][GeometricFindGeometryTypeMax] = {};

  GeometricFindLevel GetFindLevel(GeometricFindRelationshipType type, GeometricFindGeometryType geometry) const {
    return levels[type][geometry];
  }
  void SetFindLevel(GeometricFindRelationshipType type, GeometricFindGeometryType geometry, GeometricFindLevel level) {
    levels[type][geometry] = level;
  }
};

// Records that report what was found or done.

struct RelationshipMemberData {
  QOR_FIELD(int, index, Index)  // an entity's tag, or the number of a found relationship
  QOR_FIELD(int, instance, Instance)
  QOR_FIELD(RelationshipMemberType, type, Type)
};

struct RelationshipSymmetryData {
  QOR_FIELD(int, planeReference, PlaneReference)
  QOR_FIELD(int, instance, Instance)
  QOR_FIELD(int, sideOneGroup, SideOneGroup)
  QOR_FIELD(int, sideTwoGroup, SideTwoGroup)
};

struct MissedRelationshipData {
  QOR_FIELD(GeometricFindRelationshipType, relationshipType, RelationshipType)
  QOR_FIELD(TagGroups, members, Members)  // each an entity and its instance, or 0
  QOR_FIELD(Array<int>, auxiliaryReferences, AuxiliaryReferences)
};

struct GeometricRelationshipData {
  QOR_FIELD(GeometricFindRelationshipType, relationshipType, RelationshipType)
  QOR_FIELD(TagGroups, members, Members)  // each an entity and its instance, or 0
  QOR_FIELD(Array<int>, auxiliaryReferences, AuxiliaryReferences)
};

struct SolveInformation {
  QOR_FIELD(SolveStatus, solveStatus, SolveStatus)
  QOR_FIELD(GeometryMobilityStatus, geometryMobilityStatus, GeometryMobilityStatus, GeometryMobilityStatusUnknown)
};

// A threshold, or a change that was found. -1 stands for no value.
struct SmallChangeData {
  QOR_FIELD(int, oldTag, OldTag)
  QOR_FIELD(int, newTag, NewTag)
  QOR_FIELD(double, distance, Distance, -1)
  QOR_FIELD(double, radius1, Radius1, -1)
  QOR_FIELD(double, radius2, Radius2, -1)
  QOR_FIELD(double, angle1, Angle1, -1)
  QOR_FIELD(double, angle2, Angle2, -1)
  QOR_FIELD(double, halfAngle, HalfAngle, -1)
};

struct SmallChangeReport {
  QOR_FIELD(int, distanceChangeCount, DistanceChangeCount)
  QOR_FIELD(int, angle1ChangeCount, Angle1ChangeCount)
  QOR_FIELD(int, angle2ChangeCount, Angle2ChangeCount)
  QOR_FIELD(int, radius1ChangeCount, Radius1ChangeCount)
  QOR_FIELD(int, radius2ChangeCount, Radius2ChangeCount)
  QOR_FIELD(int, halfAngleChangeCount, HalfAngleChangeCount)
  QOR_FIELD(Array<SmallChangeData>, smallChangeDataArray, SmallChangeDataArray)
};

// A surface before and after: values 0 to 3 against 4 to 7.
struct SurfaceChangeData {
  QOR_FIELD(int, surface, Surface)
  QOR_FIELD(double, value0, Value0)
  QOR_FIELD(double, value1, Value1)
  QOR_FIELD(double, value2, Value2)
  QOR_FIELD(double, value3, Value3)
  QOR_FIELD(double, value4, Value4)
  QOR_FIELD(double, value5, Value5)
  QOR_FIELD(double, value6, Value6)
  QOR_FIELD(double, value7, Value7)
  QOR_FIELD(ParameterChangeType, change0, Change0)
  QOR_FIELD(ParameterChangeType, change1, Change1)
  QOR_FIELD(ParameterChangeType, change2, Change2)
  QOR_FIELD(ParameterChangeType, change3, Change3)
};

struct LumpUpdateInformation {
  QOR_FIELD(Array<int>, originalFaces, OriginalFaces)
  QOR_FIELD(Array<int>, newFaces, NewFaces)
  QOR_FIELD(Array<AppliedUpdateMethod>, appliedUpdateMethodArray, AppliedUpdateMethodArray)
  QOR_FIELD(Array<AppliedUpdateMethodResult>, appliedUpdateMethodResultArray, AppliedUpdateMethodResultArray)
};

struct UpdateInformation {
  QOR_FIELD(Array<LumpUpdateInformation>, lumpUpdateInformationArray, LumpUpdateInformationArray)
};

struct CheckResultIssueData {
  QOR_FIELD(int, itemTag, ItemTag)
  QOR_FIELD(CheckItemType, itemType, ItemType)
  QOR_FIELD(CheckResultIssueType, resultIssueType, ResultIssueType)
};

struct CheckResult {
  QOR_FIELD(Array<CheckResultIssueData>, issueDataArray, IssueDataArray)
};

struct OverdefinedGroup {
  QOR_FIELD(Array<int>, foundDataArray, FoundDataArray)
  QOR_FIELD(int, iterationNumber, IterationNumber)
};

struct OverdefinedRegion {
  QOR_FIELD(Array<OverdefinedGroup>, groups, Groups)
};

}  // namespace QOR
