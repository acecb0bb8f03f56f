/*
 * Declares the enumerations and keeps, for those made with QOR_ENUM, the source text of their
 * enumerators. Each such line yields the enum and a NamesOf with the type's name, the enumerators
 * as one string and the value for unknown names. TableOf in host/EnumNames.h reads that string
 * into rows on first use, so the compiler and the table both number from the same text. Renaming
 * an enumerator here therefore changes what is read and written, and inserting one shifts the
 * values that follow without a number. Version gets its names from code instead, and the plain
 * enums have none.
 */
#pragma once

// The public enumerations. Files carry their names, so the names, their order and the values bind.

namespace QOR {

// Declared but not defined, so asking for the names of an enumeration without a specialisation
// does not compile. Version has none either; its own TableOf goes round this template.
template <class Enum>
struct NamesOf;

// An enumeration with names that files carry; host/EnumNames.h turns values into names and back. A name that
// is none of them reads as the first one, or as the value given here.
#define QOR_ENUM(Type, ...) QOR_ENUM_READ_AS(kFirstName, Type, __VA_ARGS__)
// Must stand in namespace QOR, since it specialises a template there. The enums are unscoped, so
// an enumerator's name has to be unique among all of them, which is also what lets Unknown name an
// enumerator of the enum just declared. ReadRows understands a bare name or a name with a decimal
// number: in "= Other" it would find 0 while the compiler takes the value of Other, and the two
// would part.
#define QOR_ENUM_READ_AS(Unknown, Type, ...)                 \
  enum Type : int { __VA_ARGS__ };                           \
  template <>                                                \
  struct NamesOf<Type> {                                     \
    static constexpr const char* type = #Type;               \
    static constexpr const char* enumerators = #__VA_ARGS__; \
    static constexpr int unknown = Unknown;                  \
  }
// Stands for the first row until EnumTable has read the rows and puts that row's value in its
// place: 0 for AlignmentType, 1 for ShellType. No enumerator may use -1 as its own value and be
// the one given for unknown names.
inline constexpr int kFirstName = -1;

QOR_ENUM(AlignmentType, AlignmentTypeOpposed, AlignmentTypeAligned, AlignmentTypeCurrent);
// The same three kinds, in the same order, as RelaxableObjectType further down: constraint 0,
// constant dimension 1, driving dimension 2.
QOR_ENUM(ApplicationProperty, ApplicationPropertyConstraint, ApplicationPropertyConstantDimension,
         ApplicationPropertyDrivingDimension);
QOR_ENUM(AutoIgnoreSelectedBoundaryBlendsType, AutoIgnoreSelectedBoundaryBlendsTypeOff,
         AutoIgnoreSelectedBoundaryBlendsTypeAll);
// With Off in front, as in several of the modes here, an unknown name leaves the mode off. Putting
// another enumerator first would change that as well as the numbers.
QOR_ENUM(AutoRelaxMode, AutoRelaxModeOff, AutoRelaxModeFoundOnly);
QOR_ENUM(AxisLockingMode, AxisLockingModeOff, AxisLockingModeOn);
QOR_ENUM(BlendConvexityType, BlendConvexityTypeAny, BlendConvexityTypeConcave, BlendConvexityTypeConvex);
QOR_ENUM(BlendCrossSectionType, BlendCrossSectionTypeConic);
// Unknown is a value of its own, 2. A name that cannot be read does not become it but InFront, 0.
QOR_ENUM(BlendOrientationType, BlendOrientationTypeInFront, BlendOrientationTypeBehind, BlendOrientationTypeUnknown);
// None is 1 here, not 0, so a zeroed value means FaceOffset.
QOR_ENUM(BlendParameterType, BlendParameterTypeFaceOffset, BlendParameterTypeNone);
QOR_ENUM(BlendRadiusChangeBehaviourAutomaticType, BlendRadiusChangeBehaviourAutomaticTypeOff,
         BlendRadiusChangeBehaviourAutomaticTypeAlgorithm1);
// Starts at 1, so 0 is none of the enumerators and NameOf gives an empty text for it. The same
// goes for the others whose first enumerator is set to 1.
QOR_ENUM(BlendRecognitionMethod, BlendRecognitionMethodNormal = 1, BlendRecognitionMethodInferConsumedUnders);
QOR_ENUM(BlendTippingPositionType, BlendTippingPositionTypeAutomatic, BlendTippingPositionTypeAxis);
QOR_ENUM(BodyPersistentDataType, BodyPersistentDataTypeBlend, BodyPersistentDataTypeChamfer,
         BodyPersistentDataTypeCoincident, BodyPersistentDataTypeOffset, BodyPersistentDataTypePaste);
QOR_ENUM(BoundaryMatchType, BoundaryMatchTypeAuto, BoundaryMatchTypeExact);
QOR_ENUM(ChamferType, ChamferTypeFaceOffset, ChamferTypeEdgeOffset, ChamferTypeEdgeAngle, ChamferTypeVertex);
QOR_ENUM(CoincidentPointType, CoincidentPointTypeMidPoint, CoincidentPointTypeExtremePositiveX);
// The start at 1 keeps the digit in the name equal to the value. Since ValueOf adds the type in
// front, "2" alone reads as ConfigureAlgorithm2, which is 2.
QOR_ENUM(ConfigureAlgorithm, ConfigureAlgorithm1 = 1, ConfigureAlgorithm2);
QOR_ENUM(ConfigureRuleBehaviourType, ConfigureRuleBehaviourTypeDirectedDistance,
         ConfigureRuleBehaviourTypePlateConnector, ConfigureRuleBehaviourTypeThicknessFaceRigidity);
// An unknown name reads as Inside, 1, although Default, 0, comes first.
QOR_ENUM_READ_AS(ConnectorAxisTypeInside, ConnectorAxisType, ConnectorAxisTypeDefault, ConnectorAxisTypeInside,
                 ConnectorAxisTypeInsidePlusOffset, ConnectorAxisTypeOutside, ConnectorAxisTypeOutsidePlusOffset);
QOR_ENUM(CoordinateSystemConstrainingType, CoordinateSystemConstrainingTypeFree,
         CoordinateSystemConstrainingTypeAxisLocking, CoordinateSystemConstrainingTypeRigidToNCS);
QOR_ENUM(CornerType, CornerTypeFixedGapSize, CornerTypeDynamicGapSize, CornerTypeFixedGapSizeWithOverlap,
         CornerTypeFlared);
QOR_ENUM(CreateFoundDataType, CreateFoundDataTypeRelaxable, CreateFoundDataTypeAll);
QOR_ENUM(CutOptionsHealAction, CutOptionsHealActionAuto = 1, CutOptionsHealActionLaminar);
// Numbered from 1: Auto 1, No 2, PlanarCap 3, CapOnly 4, Laminar 5. The heal action for profile
// edges below counts from 0, so a number cannot be carried from one to the other: 1 is Auto here
// and DoNotHeal there.
QOR_ENUM(DeleteFacesOptionsHealAction, DeleteFacesOptionsHealActionAuto = 1, DeleteFacesOptionsHealActionNo,
         DeleteFacesOptionsHealActionPlanarCap, DeleteFacesOptionsHealActionCapOnly,
         DeleteFacesOptionsHealActionLaminar);
QOR_ENUM(DeleteProfileEdgesOptionsHealAction, DeleteProfileEdgesOptionsHealActionAuto,
         DeleteProfileEdgesOptionsHealActionDoNotHeal, DeleteProfileEdgesOptionsHealActionLinearCapOnly);
QOR_ENUM(DimensionEndType, DimensionEndTypeSimple);
QOR_ENUM(DimensionType, DimensionTypeHorizontalDistance, DimensionTypeVerticalDistance);
// Fail is 1 and Remove 2, and an unknown name reads as Remove, the last one.
QOR_ENUM_READ_AS(DiscoveredCPFUpdateBehaviourTypeRemove, DiscoveredCPFUpdateBehaviourType,
                 DiscoveredCPFUpdateBehaviourTypeFail = 1, DiscoveredCPFUpdateBehaviourTypeRemove);
QOR_ENUM(EdgeChangeMethodType, EdgeChangeMethodTypeEntity, EdgeChangeMethodTypeSwept, EdgeChangeMethodTypeRuled,
         EdgeChangeMethodTypeProjected);
// The first six agree in value with GeometricFindRelationshipType, Identical 0 to SameShape 5.
// SameProjection does not: it is 6 here and 16 there, where 6 is Perpendicular. A plain cast
// between the two goes wrong for that one.
QOR_ENUM(EquivalenceClassType, EquivalenceClassTypeIdentical, EquivalenceClassTypeSamePlane,
         EquivalenceClassTypeSameAxis, EquivalenceClassTypeSameCentre, EquivalenceClassTypeSameDirection,
         EquivalenceClassTypeSameShape, EquivalenceClassTypeSameProjection);
QOR_ENUM(FacePatternSpacingBehaviourType, FacePatternSpacingBehaviourTypeFixed,
         FacePatternSpacingBehaviourTypeFixedIfPossible, FacePatternSpacingBehaviourTypeChange);
QOR_ENUM(FeatureLabelVariationalType, FeatureLabelVariationalTypeNotVariational,
         FeatureLabelVariationalTypeRemainVariational);
// An unknown name reads as Simple, 1, not as None, 0.
QOR_ENUM_READ_AS(FeatureTypeSimple, FeatureType, FeatureTypeNone, FeatureTypeSimple, FeatureTypeSimpleRecreate,
                 FeatureTypeComplexRecreate, FeatureTypeRigid, FeatureTypeComplex);
// The names do not begin with FindFullWidthFlangesMode, so ValueOf puts nothing in front and takes
// whole names only. Any other text reads as All, 1.
QOR_ENUM_READ_AS(FindFullWidthFlangesAll, FindFullWidthFlangesMode, FindFullWidthFlangesNone, FindFullWidthFlangesAll);
QOR_ENUM(FindGeometricMirrorsMode, FindGeometricMirrorsModeOff, FindGeometricMirrorsModeRelationshipBased,
         FindGeometricMirrorsModeObjectBased);
QOR_ENUM(FindGeometricSlotdogsType, FindGeometricSlotdogsTypeOff, FindGeometricSlotdogsTypeAuto);
// Max is no kind of geometry but the count of those before it, 13. A kind added in front of it
// moves Max up by one, along with whatever is sized or bounded by it.
QOR_ENUM(FindGeometryType, FindGeometryTypePlane, FindGeometryTypeCylinderFull, FindGeometryTypeCylinderPartial,
         FindGeometryTypeConeFull, FindGeometryTypeConePartial, FindGeometryTypeTorusMajorFull,
         FindGeometryTypeTorusMajorPartial, FindGeometryTypeTorusMinorFull, FindGeometryTypeTorusMinorPartial,
         FindGeometryTypeLinearEdge, FindGeometryTypeCircularEdge, FindGeometryTypeSphereFull,
         FindGeometryTypeSpherePartial, FindGeometryTypeMax);
QOR_ENUM(FindOrthogonalMode, FindOrthogonalModeAll, FindOrthogonalModeExcludeLocalXYZ);
QOR_ENUM(FindPerpendicularMode, FindPerpendicularModeAll, FindPerpendicularModeTouching);
// All is 0 and None is 1, so neither a zeroed value nor an unknown name switches these off.
QOR_ENUM(FindRectangularPatternOccurrencesType, FindRectangularPatternOccurrencesTypeAll,
         FindRectangularPatternOccurrencesTypeNone, FindRectangularPatternOccurrencesTypeCorners,
         FindRectangularPatternOccurrencesTypeCornersAndCentre);
// Numbered apart from RelationType, even where the names agree: Perpendicular is 3 here and 10
// there, Concentric 1 and 12. Max, 9, counts the kinds before it.
QOR_ENUM(FindRelationType, FindRelationTypeCoPlanar, FindRelationTypeConcentric, FindRelationTypeParallel,
         FindRelationTypePerpendicular, FindRelationTypeCoPlaxis, FindRelationTypeTangent,
         FindRelationTypeTangentAtEdge, FindRelationTypeSymmetric, FindRelationTypeSimilar, FindRelationTypeMax);
// Same values as RuleState: Apply 0, Relax 1.
QOR_ENUM(FoundDataState, FoundDataStateApply, FoundDataStateRelax);
QOR_ENUM(FoundDataType, FoundDataTypeRelation, FoundDataTypeShell, FoundDataTypeFeature, FoundDataTypeEquivalenceClass,
         FoundDataTypeCoplaxisPlane, FoundDataTypeOffset, FoundDataTypeChamferChain, FoundDataTypeVirtualVertex,
         FoundDataTypeBlend, FoundDataTypeDimension);
// None is 1 here, not 0. An unknown name reads as RelationBased, 2, so that it does not read as
// None.
QOR_ENUM_READ_AS(GeometricFindAlgorithmRelationBased, GeometricFindAlgorithm, GeometricFindAlgorithmNone = 1,
                 GeometricFindAlgorithmRelationBased, GeometricFindAlgorithmEquivalenceClassBased);
// Max is 12, the count of the kinds before it. The numbers differ from FindGeometryType, which
// splits full from partial surfaces, and from GeometryType below: a cylinder is 1 here and 7
// there, while 7 here is a point.
QOR_ENUM(GeometricFindGeometryType, GeometricFindGeometryTypePlane, GeometricFindGeometryTypeCylinder,
         GeometricFindGeometryTypeCone, GeometricFindGeometryTypeTorus, GeometricFindGeometryTypeSphere,
         GeometricFindGeometryTypeLine, GeometricFindGeometryTypeCircle, GeometricFindGeometryTypePoint,
         GeometricFindGeometryTypeBCurve, GeometricFindGeometryTypeEllipse, GeometricFindGeometryTypeConic,
         GeometricFindGeometryTypeOffsetCurve, GeometricFindGeometryTypeMax);
// The values rise from None through One to All, but NotSupported, 3, stands above All. A test such
// as "at least One" therefore lets NotSupported through as well.
QOR_ENUM(GeometricFindLevel, GeometricFindLevelNone, GeometricFindLevelOne, GeometricFindLevelAll,
         GeometricFindLevelNotSupported);
// Holds the kinds of EquivalenceClassType together with further relations, 17 in all, which is the
// value of Max. SameProjection comes after the others at 16, so the class kinds are not one
// unbroken range.
QOR_ENUM(GeometricFindRelationshipType, GeometricFindRelationshipTypeIdentical, GeometricFindRelationshipTypeSamePlane,
         GeometricFindRelationshipTypeSameAxis, GeometricFindRelationshipTypeSameCentre,
         GeometricFindRelationshipTypeSameDirection, GeometricFindRelationshipTypeSameShape,
         GeometricFindRelationshipTypePerpendicular, GeometricFindRelationshipTypeLiesOnPlane,
         GeometricFindRelationshipTypeLiesOnAxis, GeometricFindRelationshipTypeCoplaxis,
         GeometricFindRelationshipTypeSymmetric, GeometricFindRelationshipTypeTangent,
         GeometricFindRelationshipTypeTangentAtEdge, GeometricFindRelationshipTypeOffset,
         GeometricFindRelationshipTypeLiesOnEdge, GeometricFindRelationshipTypeLiesOnCurve,
         GeometricFindRelationshipTypeSameProjection, GeometricFindRelationshipTypeMax);
QOR_ENUM(GeometryStretchMode, GeometryStretchModeOff, GeometryStretchModeHeightLocked, GeometryStretchModeScaled);
// Runs from 1, Auto, to 5, Fail; No is 4, so leaving growth out is not the zero value.
QOR_ENUM(GrowFaceType, GrowFaceTypeAuto = 1, GrowFaceTypeMoving, GrowFaceTypeFixed, GrowFaceTypeNo, GrowFaceTypeFail);
QOR_ENUM(IdentifyBlendsOptimiseChainType, IdentifyBlendsOptimiseChainTypeNo, IdentifyBlendsOptimiseChainTypeForDelete);
QOR_ENUM(LoopEdgeCapType, LoopEdgeCapTypeArc, LoopEdgeCapTypeLine);
// An unknown name reads as Aligned, 1, though Free, 0, comes first.
QOR_ENUM_READ_AS(LoopEdgeOpenEndConstrainModeAligned, LoopEdgeOpenEndConstrainMode, LoopEdgeOpenEndConstrainModeFree,
                 LoopEdgeOpenEndConstrainModeAligned);
// Counts from 0 up to FindGeometricChamfersOptions, 62. Three face pattern names then go back to
// give 14, 16 and 17 a second name, and "= 63" takes up the count again; without it ContourFlange
// would be 18 and clash with FeatureProcedureData. NameOf finds the earlier row, so 14 is written
// as ObjectTypeUserDefinedPattern, while both names read back as 14. A new type belongs at the
// end, after Dimension, 79.
QOR_ENUM(ObjectType, ObjectTypeUnknown, ObjectTypeInteraction, ObjectTypeInstance, ObjectTypeReference,
         ObjectTypeRelation, ObjectTypeFeature, ObjectTypeMappingData, ObjectTypeReorderBlendsOptions,
         ObjectTypeCutOptions, ObjectTypeCopyOptions, ObjectTypeDeleteFacesOptions, ObjectTypeShellOptions,
         ObjectTypePasteOptions, ObjectTypeOffsetFacesOptions, ObjectTypeUserDefinedPattern, ObjectTypeSection,
         ObjectTypeRectangularPattern, ObjectTypeCircularPattern, ObjectTypeFeatureProcedureData,
         ObjectTypeVirtualVertex, ObjectTypeRule, ObjectTypeFoundData, ObjectTypeTaperOptions, ObjectTypeReplaceOptions,
         ObjectTypeMakeFeatureOptions, ObjectTypeReplaceFacesWithSheetOptions,
         ObjectTypeExtractBodyPersistentDataOptions, ObjectTypeRestoreBodyPersistentDataOptions,
         ObjectTypeRemoveFaceShellPersistentDataOptions, ObjectTypeBodyIsPasteToolOptions, ObjectTypeMakeOffsetOptions,
         ObjectTypePlateOptions, ObjectTypeConnectorOptions, ObjectTypeIdentifyChamfersOptions,
         ObjectTypeEditChamfersOptions, ObjectTypeCoordinateSystem, ObjectTypeFeatureSetUndersOptions,
         ObjectTypeFeatureRestoreTopolsOptions, ObjectTypeRPFInformation, ObjectTypeCreateOffsetOptions,
         ObjectTypeFeatureRemoveTopolsOptions, ObjectTypeEquivalenceClass, ObjectTypeEquivalenceClassReference,
         ObjectTypeFoundDataMember, ObjectTypeMakeBlendsOptionsTag, ObjectTypeIdentifyBlendsOptionsTag,
         ObjectTypeDeleteBlendsOptionsTag, ObjectTypeSectionGenerateGeometryOptions, ObjectTypeIdentifyBlendsOptions,
         ObjectTypeBodyExpandConstructionBodiesOptions, ObjectTypeCoplaxisPlane, ObjectTypeFoundRelationshipInformation,
         ObjectTypeOperationGetMissedRelationshipsOptions, ObjectTypePart, ObjectTypeSectionAddGeometryOptions,
         ObjectTypeBendConstruction, ObjectTypeFindGeometricHoleFeaturesOptions, ObjectTypePlateConstruction,
         ObjectTypeProfile, ObjectTypeDeleteProfileEdgesOptions, ObjectTypeFeatureProcedureRecreateCallbackInformation,
         ObjectTypeFindOffsetClustersOptions, ObjectTypeFindGeometricChamfersOptions,
         ObjectTypeUserDefinedFacePattern = 14, ObjectTypeRectangularFacePattern = 16, ObjectTypeCircularFacePattern,
         ObjectTypeContourFlange = 63, ObjectTypeFindGeometricFeaturePatternsOptions, ObjectTypeStructureObject,
         ObjectTypeCorner, ObjectTypeFindGeometricCloneFeaturesOptions, ObjectTypeMirror, ObjectTypeThreeDSketch,
         ObjectTypeWrapCut, ObjectTypeCheckOptionsTag, ObjectTypeControlPoint, ObjectTypeInterpolationPoint,
         ObjectTypeLoop, ObjectTypeLoopReference, ObjectTypeCreateWireBodiesOptions, ObjectTypeCentrePoint,
         ObjectTypeCoincidentPoint, ObjectTypeDimension);
// None is 1, so a test against zero does not find it.
QOR_ENUM(OffsetDominanceType, OffsetDominanceTypeNone = 1, OffsetDominanceTypeFirst, OffsetDominanceTypeSecond,
         OffsetDominanceTypeSymmetric);
QOR_ENUM(OperationDetachMode, OperationDetachModeOff, OperationDetachModeOn);
// The drags do not form one range: Evaluate, 5, lies between DragRotate and the pattern spacings,
// and DragScaleValue, 20, DragConicRho, 24, and DragRadiateValues, 25, come much later. Whether an
// operation is a drag has to be asked by name, not by comparing numbers.
QOR_ENUM(OperationType, OperationTypeNone, OperationTypeDragLinear, OperationTypeDragByTransform,
         OperationTypeDragPlanar, OperationTypeDragRotate, OperationTypeEvaluate,
         OperationTypeDragCircularFacePatternSpacing, OperationTypeDragRectangularFacePatternXSpacing,
         OperationTypeDragRectangularFacePatternYSpacing, OperationTypeDragBlendRadius, OperationTypeDragOffsetFaces,
         OperationTypeDragShellThickness, OperationTypeChangeSheetMetalThickness, OperationTypeReplace,
         OperationTypeEditFeatures, OperationTypeCreateOffset, OperationTypeTaper, OperationTypeEditFacePattern,
         OperationTypeEditChamfers, OperationTypeEditCorners, OperationTypeDragScaleValue,
         OperationTypeChangeConnectorNeutralFactor, OperationTypePreviewConfigure, OperationTypeChangeAndEvaluate,
         OperationTypeDragConicRho, OperationTypeDragRadiateValues, OperationTypeRelation,
         OperationTypeEquivalenceClass);
// Off is 1, and an unknown name reads as PrinciplePlanes, 3. "LocalXYZ" gives 2 and is not
// mistaken for LocalXYZRelationshipBased, since ValueOf compares whole names.
QOR_ENUM_READ_AS(OrthoLockingModePrinciplePlanes, OrthoLockingMode, OrthoLockingModeOff = 1, OrthoLockingModeLocalXYZ,
                 OrthoLockingModePrinciplePlanes, OrthoLockingModeLocalXYZRelationshipBased);
QOR_ENUM(PasteType, PasteTypeDefault, PasteTypeAdd, PasteTypeSubtract);
QOR_ENUM(PatternBehaviourType, PatternBehaviourTypeExplicit, PatternBehaviourTypeAutomatic);
// Has the two shapes of PatternDataType below, but other numbers: Circular is 2 here and 1 there.
QOR_ENUM(PatternShape, PatternShapeRectangular, PatternShapeLinear, PatternShapeCircular, PatternShapeSkewedGrid,
         PatternShapeCircularRadial);
QOR_ENUM(PreviewMode, PreviewModeOff, PreviewModeFailureOnly, PreviewModeAlways);
// The short names are "2D", 0, and "3D", 1. An unknown name reads as 3D.
QOR_ENUM_READ_AS(ProfileSolverType3D, ProfileSolverType, ProfileSolverType2D, ProfileSolverType3D);
QOR_ENUM(ReferenceBehaviour, ReferenceBehaviourModelling = 1, ReferenceBehaviourPositioning);
QOR_ENUM(ReferenceHalfSpaceType, ReferenceHalfSpaceTypeNotSpecified, ReferenceHalfSpaceTypePositive,
         ReferenceHalfSpaceTypeNegative);
QOR_ENUM(ReferenceHelpDataType, ReferenceHelpDataTypeNone, ReferenceHelpDataTypePosition,
         ReferenceHelpDataTypeParameter, ReferenceHelpDataTypeFixedParameter, ReferenceHelpDataTypePoint);
// RelationSubtype below has the same three in the same order, Boundary 0, Centre 1 and Axis 2.
// They are still two types, so an enumerator added to one must be added to the other to keep the
// values equal.
QOR_ENUM(ReferenceSubtype, ReferenceSubtypeBoundary, ReferenceSubtypeCentre, ReferenceSubtypeAxis);
QOR_ENUM(RelationEndBehaviourType, RelationEndBehaviourTypeMoving, RelationEndBehaviourTypePotentiallyFixed,
         RelationEndBehaviourTypeFixed);
QOR_ENUM(RelationSubtype, RelationSubtypeBoundary, RelationSubtypeCentre, RelationSubtypeAxis);
// Unknown names read as Fixed, 17, from the middle of the list. That is why it is given by name:
// inserting a type before it would move its number, and the fallback would follow.
QOR_ENUM_READ_AS(RelationTypeFixed, RelationType, RelationTypeDistance, RelationTypeDirectedDistance, RelationTypeAngle,
                 RelationTypePlanarAngle, RelationTypeHalfAngle, RelationTypeRadius, RelationTypeMinorRadius,
                 RelationTypeEqualRadius, RelationTypeSimilar, RelationTypeParallel, RelationTypePerpendicular,
                 RelationTypeCoincident, RelationTypeConcentric, RelationTypeTangent, RelationTypeSymmetric,
                 RelationTypeCoPlanar, RelationTypeCoPlaxis, RelationTypeFixed, RelationTypeRigid, RelationTypeMidPoint,
                 RelationTypeOffset, RelationTypeEqualDirection, RelationTypeEqualCurvature, RelationTypeLength,
                 RelationTypeScalable, RelationTypeEqualLength, RelationTypeNormal);
QOR_ENUM(RelaxableObjectMode, RelaxableObjectModeNone, RelaxableObjectModeAll);
// Matches ApplicationProperty value for value, 0 to 2, under longer names.
QOR_ENUM(RelaxableObjectType, RelaxableObjectTypeApplicationConstraint, RelaxableObjectTypeApplicationConstantDimension,
         RelaxableObjectTypeApplicationDrivingDimension);
QOR_ENUM(RepairDistantClashMode, RepairDistantClashModeOff, RepairDistantClashModeOn);
QOR_ENUM(ReplaceEdgesUseType, ReplaceEdgesUseTypeAttempt = 1, ReplaceEdgesUseTypeYes, ReplaceEdgesUseTypeExisting);
QOR_ENUM(ReplaceMergeType, ReplaceMergeTypeNo = 1, ReplaceMergeTypeIn, ReplaceMergeTypeOut);
QOR_ENUM(RuleState, RuleStateApply, RuleStateRelax);
// DoNotSlide is 16, at the end and away from DoNotMove, 0, and DoNotRotate, 1. The prohibitions
// are thus no range that could be tested by comparing numbers.
QOR_ENUM(RuleType, RuleTypeDoNotMove, RuleTypeDoNotRotate, RuleTypeRelativeAngle, RuleTypeTranslateInDir,
         RuleTypeMinimiseTranslation, RuleTypeKeepRadius, RuleTypeKeepMinorRadius, RuleTypeKeepHalfAngle,
         RuleTypeTreatAsBlend, RuleTypeKeepCoincident, RuleTypeKeepParallel, RuleTypeKeepPlanarAngle,
         RuleTypeKeepDistance, RuleTypeKeepRigid, RuleTypeKeepPerpendicular, RuleTypeKeepPatternSpacing,
         RuleTypeDoNotSlide);
QOR_ENUM(SelfSymmetricBehaviourType, SelfSymmetricBehaviourTypeAutomatic,
         SelfSymmetricBehaviourTypeMergeIntoPositiveSide);
QOR_ENUM(ShellLikeMode, ShellLikeModeOff = 1, ShellLikeModeIgnoreShellLikeConcentricCylinders);
QOR_ENUM(ShellLocalFaceType, ShellLocalFaceTypeNone, ShellLocalFaceTypeExclude, ShellLocalFaceTypeAdd);
// Inwards 1, Outwards 2, Symmetric 3: a zeroed value is no direction at all.
QOR_ENUM(ShellType, ShellTypeInwards = 1, ShellTypeOutwards, ShellTypeSymmetric);
QOR_ENUM(SolutionDataMode, SolutionDataModeOff, SolutionDataModeOn);
// None is 1, so no stagger is not the same as a zeroed value.
QOR_ENUM(StaggerType, StaggerTypeNone = 1, StaggerTypeHalfOffset, StaggerTypeDimensionedOffset);
// The enumerators begin with StepFace, not StepFaceType, so ValueOf cannot complete a short name.
// "OnAllEdges" alone is unknown and reads as StepFaceOff; "StepFaceOnAllEdges" reads as 1.
QOR_ENUM(StepFaceType, StepFaceOff, StepFaceOnAllEdges, StepFaceOnSmoothEdges, StepFaceOnIfNotCoincident,
         StepFaceOnSmoothNonSiteEdges);
QOR_ENUM(StructureObjectBehaviourType, StructureObjectBehaviourTypeAllRigid,
         StructureObjectBehaviourTypeChangeLeafShape, StructureObjectBehaviourTypeChangeSpacing);
QOR_ENUM(TaperLaminarEdgeType, TaperLaminarEdgeTypeNormal = 1, TaperLaminarEdgeTypeDraw);
QOR_ENUM(TaperMethodType, TaperMethodTypeCurve = 1, TaperMethodTypeSurface, TaperMethodTypeIsocline,
         TaperMethodTypeOffset, TaperMethodTypeNormal);
// Unlike StepFaceType, short names work here: "Fail" reads as 1. Off is the last, 2, so an unknown
// name gives SmoothOnly and not Off.
QOR_ENUM(TaperStepFaceType, TaperStepFaceTypeSmoothOnly, TaperStepFaceTypeFail, TaperStepFaceTypeOff);
QOR_ENUM(UpdateMethod, UpdateMethodFaceChange, UpdateMethodAutomaticRecovery, UpdateMethodAutomatic,
         UpdateMethodMultiple);
// With a single enumerator every name, known or not, reads as 0.
QOR_ENUM(UpdateSteppingMode, UpdateSteppingModeFromStart);

// The version of the interface that an interaction was made for: major times 100 plus minor. The two oldest
// stand alone. Names are "Version_19_02" and the like.
enum Version : int {};
// Keeps versions comparable with < although the two oldest stand outside the formula: 1, 2, 201
// for 2.1, up to 1902. VersionRows writes this value and the next one over its first two rows.
inline constexpr Version kOldestVersion{1};     // Version_01_02
inline constexpr Version kSecondVersion{2};     // Version_02_00
// Must agree with the last range in VersionRows, where 19 * 100 + 2 is 1902, or the value has no
// name. It is also what an unknown version name reads as, so raising it changes how such names are
// read.
inline constexpr Version kNewestVersion{1902};  // Version_19_02

// Enumerations that no file holds.

// What one update did.
QOR_ENUM(UpdateStatus, UpdateStatusFailed, UpdateStatusNotSolved, UpdateStatusSolvedWithoutChange,
         UpdateStatusModelChanged);

// The names mislead: 0 says that the object holds, 1 that it does not, 2 that it only holds since its ends cannot move.
enum SolveStatus : int { SolveStatusUnset, SolveStatusNotSolved, SolveStatusSolved };

// Three answers, not a yes or no: CannotMove is 0, but both CanMove and Unknown are non-zero. Used
// as a condition, Unknown would count as able to move.
enum GeometryMobilityStatus : int {
  GeometryMobilityStatusCannotMove,
  GeometryMobilityStatusCanMove,
  GeometryMobilityStatusUnknown
};

// NotTried is 0, so a zeroed value says that nothing has been attempted. GivenUp and Applied are
// both non-zero and have to be told apart.
enum SnappingConditionStatus : int {
  SnappingConditionStatusNotTried,
  SnappingConditionStatusGivenUp,
  SnappingConditionStatusApplied
};

// What changes when a blend gets another radius: the blend itself, or the faces under it.
enum BlendRadiusChangeBehaviourType : int {
  BlendRadiusChangeBehaviourTypeNone,
  BlendRadiusChangeBehaviourTypeBlend,
  BlendRadiusChangeBehaviourTypeUnders
};

// The question asked of blend identification.
enum BlendIdentifyType : int {
  BlendIdentifyTypeExclusiveChain = 1,
  BlendIdentifyTypeInclusiveChain = 2,
  BlendIdentifyTypeThirdChain = 3,
  // 4 is passed over, hence the numbers written out. A loop from 1 to 6 would meet a value without
  // an enumerator.
  BlendIdentifyTypeBlends = 5,
  BlendIdentifyTypeDependentBlends = 6
};

// The question asked of chamfer identification.
enum ChamferIdentifyType : int {
  // Counts from 0, unlike BlendIdentifyType, so the questions of the two have no numbers in common
  // by meaning: 1 is the exclusive chain there and Dependent here.
  ChamferIdentifyTypeOwn,
  ChamferIdentifyTypeDependent,
  ChamferIdentifyTypeFirstChain,
  ChamferIdentifyTypeSecondChain
};

enum ChamferOrientationType : int {
  ChamferOrientationTypeFirst,
  ChamferOrientationTypeSecond,
  ChamferOrientationTypeOther
};

enum BlendCapDeleteType : int { BlendCapDeleteTypeFirst, BlendCapDeleteTypeSecond };

// Unset is 0 and apart from both senses, so the value cannot be reduced to a bool without losing
// it; as a condition, WithoutSense is true.
enum EdgeSenseType : int { EdgeSenseTypeUnset, EdgeSenseTypeWithSense, EdgeSenseTypeWithoutSense };

enum ContourFlangeEditType : int {
  ContourFlangeEditTypeNone,
  ContourFlangeEditTypeColumn,
  ContourFlangeEditTypeAllColumns,
  ContourFlangeEditTypeEqualRadii
};

// One for each occurrence along a direction, in order; the added ones stand where they are to come.
enum EditFacePatternActionType : int {
  // With three occurrences, of which the second goes and a new one comes last, the actions are
  // Keep, Remove, Keep, Add: four actions for three occurrences.
  EditFacePatternActionTypeKeep,
  EditFacePatternActionTypeRemove,
  EditFacePatternActionTypeAdd
};

enum FindGeometricFeatureType : int {
  FindGeometricFeatureTypeHole,
  FindGeometricFeatureTypePattern,
  FindGeometricFeatureTypeClone,
  FindGeometricFeatureTypeAssemblyClone
};

// Covers two shapes only, with numbers of its own: Circular is 1 here, while in PatternShape 1 is
// Linear. Convert by name.
enum PatternDataType : int { PatternDataTypeRectangular, PatternDataTypeCircular };

enum CircularPatternSpacingType : int { CircularPatternSpacingTypeArc, CircularPatternSpacingTypeFullCircle };

enum HoleFeatureType : int { HoleFeatureTypeBlind, HoleFeatureTypeThrough, HoleFeatureTypeOther };

enum HoleFeatureUpdateType : int { HoleFeatureUpdateTypeFirst, HoleFeatureUpdateTypeSecond };

// Kinds with a flip are followed by it: what they are when the hole is seen from its other end.
enum HoleSignatureComponentType : int {
  // Straight, 0, has no flip. After it an odd value is the plain kind and the next even one its
  // flip: Tapered 1 and 2, Blend 3 and 4, SecondBlend 5 and 6, End 7 and 8. A new kind must come
  // as such a pair at the end for this to stay true.
  HoleSignatureComponentTypeStraight,
  HoleSignatureComponentTypeTapered,
  HoleSignatureComponentTypeTaperedFlip,
  HoleSignatureComponentTypeBlend,
  HoleSignatureComponentTypeBlendFlip,
  HoleSignatureComponentTypeSecondBlend,
  HoleSignatureComponentTypeSecondBlendFlip,
  HoleSignatureComponentTypeEnd,
  HoleSignatureComponentTypeEndFlip
};

// Where a feature stands after grouping: in no list, in the first, or in the second or tied to it.
enum FeatureGroupStatus : int { FeatureGroupStatusNone, FeatureGroupStatusFirst, FeatureGroupStatusSecond };

enum RelationshipMemberType : int { RelationshipMemberTypeEntity, RelationshipMemberTypeFoundRelationship };

// Not to be mixed with TrackingDataType, which starts at 1 and has another order: Created is 1
// here and 3 there, Deleted is 2 here and 1 there.
enum FeatureTrackingEventType : int {
  FeatureTrackingEventTypeTransformed,
  FeatureTrackingEventTypeCreated,
  FeatureTrackingEventTypeDeleted,
  FeatureTrackingEventTypeDelabelled
};

enum TrackingDataType : int {
  // The others count on from here up to Other, 7, and 0 is no event.
  TrackingDataTypeDeleted = 1,
  TrackingDataTypeMerged,
  TrackingDataTypeCreated,
  TrackingDataTypeSplit,
  TrackingDataTypeReplaced,
  TrackingDataTypeChanged,
  TrackingDataTypeOther
};

// What a validity check found wrong. Values 8 to 37 come from the checks of single items.
enum InvalidityType : int {
  InvalidityTypeUsedObject = 1,
  InvalidityTypeOwnContent,
  InvalidityTypeReferenceAttribute,
  InvalidityTypeReferenceGroup,
  InvalidityTypeDeadEntity,
  InvalidityTypeDoubleReference,
  // This is 7, the last value before those of the single items begin at 8. Another enumerator
  // after it would take a number that already has a meaning.
  InvalidityTypeBody
};

enum CheckItemType : int {
  CheckItemTypePlate,
  CheckItemTypeComplexFeature,
  CheckItemTypeCorner,
  CheckItemTypeWrapCut,
  CheckItemTypeRelation,
  CheckItemTypeEquivalenceClass,
  CheckItemTypeLoop
};

enum CheckResultIssueType : int { CheckResultIssueTypeFirst, CheckResultIssueTypeSecond };

// How two interactions are compared, 0 to 7: the interaction says what each means.
enum InteractionCompareType : int {};

enum ParameterChangeType : int { ParameterChangeTypeSame, ParameterChangeTypeChanged };

// Says which way was taken, not which was asked for, and shares no numbers with UpdateMethod:
// FaceChange is 2 here and 0 there.
enum AppliedUpdateMethod : int { AppliedUpdateMethodCut, AppliedUpdateMethodPaste, AppliedUpdateMethodFaceChange };
enum AppliedUpdateMethodResult : int {
  // Done is 0 and both other results are non-zero, so used as a condition this tells of trouble,
  // not of success.
  AppliedUpdateMethodResultDone,
  AppliedUpdateMethodResultFailed,
  AppliedUpdateMethodResultBlendsNotRemade
};

enum OffsetCurveSide : int { OffsetCurveSideFirst, OffsetCurveSideSecond };

// Only cylinders can be stretched.
enum GeometryType : int { GeometryTypeCylinder = 7 };

enum RPFLabelRelationshipType : int { RPFLabelRelationshipTypeSame };

// A callback's answer on two features.
enum FeaturePriority : int { FeaturePriorityFirst, FeaturePrioritySecond, FeaturePriorityNone };

// Any value but success is a failure.
enum FeatureProcedureCallbackStatus : int { FeatureProcedureCallbackStatusSuccess };
enum SurfaceExtensionCallbackStatus : int { SurfaceExtensionCallbackStatusSuccess };

// Starts at 1, so a host's callback does not see 0 for either kind.
enum ClashType : int { ClashTypeFirst = 1, ClashTypeSecond };

// A clash callback's answer, 1 to 6: all but Stop let the update go on.
enum ClashCallbackBehaviour : int { ClashCallbackBehaviourStop = 5, ClashCallbackBehaviourPreset };

// Places that a running operation passes and tells the host of, 1 to 50. At all but `Entry` the host may stop it.
enum CodePosition : int {
  // Only this number is written; the others count on from it to 50. A host that compares these
  // numbers would be misled by a place inserted in the middle, so a new one goes at the end.
  CodePositionHeavyCallWanted = 1,
  CodePositionHeavyCallBegins,
  CodePositionHeavyCallAborted,
  CodePositionHeavyCallDone,
  CodePositionHeavyCallUnlocked,
  CodePositionAbortLocked,
  CodePositionLibrarySolving,
  CodePositionLibraryDefining,
  CodePositionSupportAdded,
  CodePositionBeforeAutodefine,
  CodePositionAfterAutodefine,
  CodePositionBeforeSolve,
  CodePositionAfterSolve,
  CodePositionBeforeLibraryConfigure,
  CodePositionAfterLibraryConfigure,
  CodePositionPropagationPair,
  CodePositionConfigured,
  CodePositionUpdateSolved,
  CodePositionUpdateApplied,
  CodePositionUpdateRepaired,
  CodePositionFeatureRecreate,
  CodePositionFeatureRemove,
  CodePositionPivotVertex,
  CodePositionSolveInformation,
  CodePositionFoundRelationFilter,
  CodePositionFoundRelationSecondFilter,
  CodePositionFoundRelationThirdFilter,
  CodePositionCoplanarClasses,
  CodePositionConcentricClasses,
  CodePositionFeatureConstruction,
  CodePositionDependentBlends,
  CodePositionRelationClasses,
  CodePositionRelationClassesMerge,
  CodePositionGeometricFindSeed,
  CodePositionClassExpansion,
  CodePositionSymmetryGrouping,
  CodePositionSymmetryGroupingPair,
  CodePositionNextRule,
  CodePositionRuleAssessmentBegins,
  CodePositionRuleAssessmentEnds,
  CodePositionBlendRadiusGroup,
  CodePositionBehaviourGraphNode,
  CodePositionExpansionPair,
  CodePositionDirectConditions,
  CodePositionPlatesChangingRadius,
  CodePositionRigidFeatures,
  // This is 47, in the midst of the others, so the place where the host cannot stop the operation
  // has to be tested for by name and not as the first or last value.
  CodePositionEntry,
  CodePositionChamferChain,
  CodePositionCloneMatching,
  CodePositionChangeableEntitySeed
};

}  // namespace QOR
