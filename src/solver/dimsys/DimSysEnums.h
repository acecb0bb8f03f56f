#pragma once

namespace VOVERAD019 {

// The constraint model's own words. The numbers are those of the constraint library where it has the same notion;
// DimSys3DUtils translates. EnumeratorsOf gives the names, which debug texts and journals show.
#define DIMSYS_ENUM(Type, ...)     \
  enum Type : int { __VA_ARGS__ }; \
  constexpr const char* EnumeratorsOf(Type) { return #__VA_ARGS__; }

// Dimensions, from the number 26 up unknown to the library by this name, but for the length of an arc.
DIMSYS_ENUM(DimSysDType, DimSysDTypeDistance, DimSysDTypeAngle, DimSysDTypeConcentric, DimSysDTypeRadius,
            DimSysDTypeParallel, DimSysDTypePerpendicular, DimSysDTypeCoincident, DimSysDTypeTangent,
            DimSysDTypeMajorRadius, DimSysDTypeMinorRadius, DimSysDTypeEqualRadius, DimSysDTypeMidpoint,
            DimSysDTypeDependence, DimSysDTypeEqualParameter, DimSysDTypeEqualDirection, DimSysDTypeEqualCurvature,
            DimSysDTypeEqualFirstDerivative, DimSysDTypeEqualSecondDerivative, DimSysDTypeCurveLength,
            DimSysDTypeSymmetric, DimSysDTypeHalfAngle, DimSysDTypeCoincidentAroundSpine,
            DimSysDTypeCoincidentWithSpine, DimSysDTypeEqualHalfAngle, DimSysDTypeEqualCurvatureVector,
            DimSysDTypeAnglePlanar, DimSysDTypeIdentical, DimSysDTypeEqualDistance, DimSysDTypePatterned,
            DimSysDTypeNormal, DimSysDTypeOffset, DimSysDTypeSimpleDependence, DimSysDTypePatterned2D,
            DimSysDTypePatternValue, DimSysDTypePatterned2DValue1, DimSysDTypePatterned2DValue2,
            DimSysDTypeEqualRelativeTransform, DimSysDTypeArcLength, DimSysDTypeLockWhole, DimSysDTypeLockCentre,
            DimSysDTypeLockDirection, DimSysDTypeConicRho);

// Geometries. A loop has no name: it is none to the library.
DIMSYS_ENUM(DimSysGType, DimSysGTypePoint, DimSysGTypeLine, DimSysGTypeCircle, DimSysGTypePlane, DimSysGTypeCylinder,
            DimSysGTypeSphere, DimSysGTypeSweepSurface, DimSysGTypeParametricSurface, DimSysGTypeParametricCurve,
            DimSysGTypeSplineCurve, DimSysGTypeSet, DimSysGTypeTorus, DimSysGTypeCone, DimSysGTypeEllipse,
            DimSysGTypeSplineSurface, DimSysGTypeSpinSurface, DimSysGTypeConic, DimSysGTypeScalableSet,
            DimSysGTypeUniScalableSet, DimSysGTypeOffsetCurve = 20);
inline constexpr DimSysGType kLoopGType{19};

DIMSYS_ENUM(DimSysRuleType, DimSysRuleTypeDoNotMove, DimSysRuleTypeDoNotRotate, DimSysRuleTypeRelativeAngle,
            DimSysRuleTypeTranslate, DimSysRuleTypeMinimiseTranslation, DimSysRuleTypeKeepRadius,
            DimSysRuleTypeKeepMinorRadius, DimSysRuleTypeKeepHalfAngle, DimSysRuleTypeKeepPlanarAngle,
            DimSysRuleTypeKeepParallel, DimSysRuleTypeKeepCoincident, DimSysRuleTypeKeepDistance,
            DimSysRuleTypeKeepPatternValue, DimSysRuleTypeComposite, DimSysRuleTypeKeepAngle);

DIMSYS_ENUM(DimSysRuleStatus, DimSysRuleStatusUnknown, DimSysRuleStatusImposed, DimSysRuleStatusNotImposedOverDefining,
            DimSysRuleStatusNotImposedRedundant);

// What became of a step of the library.
DIMSYS_ENUM(DimSysConfigureResult, DimSysConfigureResultSucceeded, DimSysConfigureResultFailedOverDefined,
            DimSysConfigureResultFailedNoSolution, DimSysConfigureResultFailedAddSupports,
            DimSysConfigureResultFailedModelNotSupported, DimSysConfigureResultFailed, DimSysConfigureResultAborted,
            DimSysConfigureResultFailedAddDirectConditions, DimSysConfigureResultFailedInvalidNextRule,
            DimSysConfigureResultFailedUndesirableSolutionImplied, DimSysConfigureResultFailedInactiveMadeUnsatisfied,
            DimSysConfigureResultNoDrivingDimension, DimSysConfigureResultFailedNotConsistent,
            DimSysConfigureResultFailedCouldNotBeExcited, DimSysConfigureResultFailedUnexpectedMovement);
DIMSYS_ENUM(DimSysAutodefineResult, DimSysAutodefineOutcomeSucceeded, DimSysAutodefineOutcomeInitialModelFailed,
            DimSysAutodefineOutcomeFailed, DimSysAutodefineOutcomeAborted);

// Where the library asks whether to go on.
DIMSYS_ENUM(DimSysAbortCode, DimSysAbortCodeStartingNumericalSolving, DimSysAbortCodeNumericalSize,
            DimSysAbortCodeOverdefinedAny, DimSysAbortCodeOverdefinedRegions, DimSysAbortCodeOther,
            DimSysAbortCodeSolveSize, DimSysAbortCodeStatusCalcSize, DimSysAbortCodeVRMAutodefineEvalStart,
            DimSysAbortCodeVRMConfigure);

// Statuses: of geometries, variables and parameters; of dimensions, equations and rules.
DIMSYS_ENUM(DimSysGNodeStatus, DimSysGNodeStatusUnknown, DimSysGNodeStatusFixed, DimSysGNodeStatusOverDefined,
            DimSysGNodeStatusNotConsistent, DimSysGNodeStatusNotConsistentDimensions,
            DimSysGNodeStatusNotConsistentOther, DimSysGNodeStatusNotConsistentUnknown, DimSysGNodeStatusNotChanged,
            DimSysGNodeStatusWellDefined, DimSysGNodeStatusUnderDefined, DimSysGNodeStatusWithinBounds,
            DimSysGNodeStatusFrozen, DimSysGNodeStatusNonAlgebraic);
enum DimSysDNodeStatus : int {
  DimSysDNodeStatusUnknown,  // also outside the library
  DimSysDNodeStatusOverDefined,
  DimSysDNodeStatusNotConsistent,
  DimSysDNodeStatusNotConsistentDimensions,
  DimSysDNodeStatusNotConsistentOther,
  DimSysDNodeStatusNotConsistentUnknown,
  DimSysDNodeStatusWithinSet = 7,  // between members of one rigid set: nothing to solve
  DimSysDNodeStatusBetweenFixed,   // the same, between fixed geometries
  DimSysDNodeStatusCollapsed,      // its direction vanished
  DimSysDNodeStatusSolved,
};
enum DimSysFreedomExcitationStatus : int {
  DimSysFreedomExcitationStatusNotReached,
  DimSysFreedomExcitationStatusDetermined,  // moves as the drag wants
  DimSysFreedomExcitationStatusFree,        // moves, with freedom left
  DimSysFreedomExcitationStatusCannotMove,
};
enum DimSysSatisfiedStatus : int {
  DimSysSatisfiedStatusNotMeasurable,
  DimSysSatisfiedStatusNotSatisfied,
  DimSysSatisfiedStatusSatisfied = 3,
  DimSysSatisfiedStatusWrongNode,
};

// Dragging without a driving dimension.
DIMSYS_ENUM(DimSysDragOption, DimSysDragOptionPossible, DimSysDragOptionSpecific);
DIMSYS_ENUM(DimSysDragTransformation, DimSysDragTransformationTranslation, DimSysDragTransformationAxialRotation,
            DimSysDragTransformationGeneral, DimSysDragTransformationRadius, DimSysDragTransformationMinorRadius = 5,
            DimSysDragTransformationHalfAngle, DimSysDragTransformationAlongCurve,
            DimSysDragTransformationOffsetDistance, DimSysDragTransformationScaleFactor);

// Over-defined regions and the pieces that they consist of.
enum DimSysOverdefinedRegionsReturn : int {
  DimSysOverdefinedRegionsReturnNone,
  DimSysOverdefinedRegionsReturnOverDefined,
  DimSysOverdefinedRegionsReturnNotConsistent,
};
DIMSYS_ENUM(DimSysOverdefinedRegionType, DimSysOverdefinedRegionClassContradictionParallel,
            DimSysOverdefinedRegionClassContradictionPosition, DimSysOverdefinedRegionGeneral,
            DimSysOverdefinedRegionOrphaned);
DIMSYS_ENUM(DimSysPieceType, DimSysPieceTypeDNode, DimSysPieceTypeRNode, DimSysPieceTypeENode,
            DimSysPieceTypePNodeFixed, DimSysPieceTypeGNodeRigid, DimSysPieceTypeGNodeFixed, DimSysPieceTypeGNode,
            DimSysPieceTypeDImpliedParallel = 20, DimSysPieceTypeDImpliedPerpendicular,
            DimSysPieceTypeDImpliedCoincident, DimSysPieceTypeDImpliedEqualRadius,
            DimSysPieceTypeDImpliedEqualMinorRadius, DimSysPieceTypeDImpliedEqualHalfAngle,
            DimSysPieceTypeImpliedParallel = 40, DimSysPieceTypeImpliedPerpendicular, DimSysPieceTypeImpliedCoincident,
            DimSysPieceTypeRigidParallel = 60, DimSysPieceTypeRigidPerpendicular, DimSysPieceTypeRigidAngle,
            DimSysPieceTypeRigidCoincident, DimSysPieceTypeRigidDistance, DimSysPieceTypeClassParallel = 80,
            DimSysPieceTypeClassConcentric, DimSysPieceTypeClassPlanar);

// Relationships of the rigid-body manager.
DIMSYS_ENUM(JXMRelationshipType, JXMRelationshipTypeCoplanar, JXMRelationshipTypeCoaxial, JXMRelationshipTypeParallel,
            JXMRelationshipTypePerpendicular, JXMRelationshipTypeCoplaxis, JXMRelationshipTypeTangent,
            JXMRelationshipTypeSymmetric, JXMRelationshipTypeSimilar, JXMRelationshipTypeTangentAtEdge);

// Which of the library's lists keeps a node. It has no loops.
enum DimSysNodeType : int {
  DimSysNodeTypeGNode,  // a geometry
  DimSysNodeTypeDNode,  // a dimension between geometries
  DimSysNodeTypeRNode,  // a dimension on one geometry
  DimSysNodeTypeENode,  // an equation
  DimSysNodeTypeVNode,  // a variable
  DimSysNodeTypePNode,  // a geometry's parameter in a dimension
  DimSysNodeTypeRule,
  DimSysNodeTypeLoop,
  DimSysNodeTypeLoopEdge,
};

// The side of a geometry on which the other one of a dimension lies.
enum DimSysHalfSpace : int { DimSysHalfSpaceNotGiven, DimSysHalfSpacePositive, DimSysHalfSpaceNegative };

// What of a geometry a dimension is measured to. Other values mean the geometry itself.
enum DimSysDimensionTo : int {
  DimSysDimensionToGeometry = 0,
  DimSysDimensionToAxis = 3,
  DimSysDimensionToCentreCircle = 5,  // of a torus
};

enum DimSysPatternType : int { DimSysPatternTypeCircular, DimSysPatternTypeLinear };

// Splines.
enum DimSysBsStatus : int {
  DimSysBsStatusSuccess,
  DimSysBsStatusInvalidData,
  DimSysBsStatusRefused,
  DimSysBsStatusNotASpline,
  DimSysBsStatusNotSupported,
};
enum DimSysBsRigidity : int { DimSysBsRigidityFlexible, DimSysBsRigidityScalable, DimSysBsRigidityRigid };
enum DimSysOffsetCurveSide : int { DimSysOffsetCurveSideFirst, DimSysOffsetCurveSideSecond };

// Loops.
enum DimSysLoopEdgeType : int { DimSysLoopEdgeTypeOpen, DimSysLoopEdgeTypeClosed, DimSysLoopEdgeTypeCapped };
enum DimSysLoopCapType : int { DimSysLoopCapTypeArc = 1, DimSysLoopCapTypeLine = 2, DimSysLoopCapTypeOther = 4 };
enum DimSysLoopEdgeEndConstrainMode : int {
  DimSysLoopEdgeEndConstrainModeAligned,
  DimSysLoopEdgeEndConstrainModeFree,
};

}  // namespace VOVERAD019
