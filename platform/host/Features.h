#pragma once

#include "host/Geometry.h"

namespace QOR {

// Tags in groups, one for each side.
using TagGroups = Array<Array<int>>;

struct BlendData {
  QOR_FIELD(int, blendFace, BlendFace)
  QOR_FIELD(TagGroups, blendUnders, BlendUnders)
  QOR_FIELD(Array<BlendOrientationType>, blendOrientationTypes, BlendOrientationTypes)
  QOR_FIELD(BlendCrossSectionType, blendCrossSectionType, BlendCrossSectionType)
  BlendParameterType blendParameterType = BlendParameterTypeNone;
  QOR_FIELD(Array<double>, blendParameters, BlendParameters)  // a radius stands twice
  QOR_FIELD(BlendConvexityType, blendConvexityType, BlendConvexityType, BlendConvexityTypeConcave)

  const BlendParameterType& GetBlendPararmeterType() const { return blendParameterType; }  // callers spell it so
  void SetBlendParameterType(const BlendParameterType& value) { blendParameterType = value; }
};

struct BlendCapData {
  QOR_FIELD(int, blendTag, BlendTag)
  QOR_FIELD(int, cappingEntityTag, CappingEntityTag)
  QOR_FIELD(BlendCapDeleteType, deleteType, DeleteType)
};

struct ChamferData {
  QOR_FIELD(int, chamferFace, ChamferFace)
  QOR_FIELD(TagGroups, unders, Unders)
  QOR_FIELD(Array<double>, params, Params)
  QOR_FIELD(Array<ChamferOrientationType>, orientations, Orientations)
  QOR_FIELD(ChamferType, chamferType, ChamferType)
};

struct LaminarEdgeControlData {
  QOR_FIELD(int, edge, Edge)
  QOR_FIELD(Array<int>, entities, Entities)
  QOR_FIELD(double, offsetValue, OffsetValue)
  QOR_FIELD(EdgeSenseType, sense, Sense)
};

// One segment of a hole's profile. `depth` is where it ends, from the hole's origin. Between two widths stands an End,
// the level step, with the radius of the second. Tapered gets narrower on its way, TaperedFlip wider: `angle` is half
// of the cone's opening, and `radius` counts at a mouth alone. A countersink of 90 degrees, 12 wide over a hole of 6,
// is Tapered with a depth of 3, a radius of 6 and an angle of pi / 4, then Straight with a radius of 3.
struct HoleSignatureComponent {
  QOR_FIELD(HoleSignatureComponentType, type, Type)
  QOR_FIELD(double, depth, Depth)
  QOR_FIELD(double, radius, Radius)
  QOR_FIELD(double, angle, Angle)
  QOR_FIELD(int, surface, Surface)
  QOR_FIELD(Array<int>, faces, Faces)
};

struct HoleSignature {
  QOR_FIELD(Array<HoleSignatureComponent>, holeSignatureComponentArray, HoleSignatureComponentArray)  // from the origin
};

struct CloneSignature {
  QOR_FIELD(int, cloneSignatureGroupIdentifier, CloneSignatureGroupIdentifier)
};

struct HoleFeatureData;
struct CloneFeatureData;
struct AssemblyCloneFeatureData;

// A found feature. The members of every kind stand here, so that an array of features loses nothing; the kinds
// add how they are made.
struct FeatureData {
  QOR_FIELD(FindGeometricFeatureType, type, Type)
  QOR_FIELD(Array<int>, faces, Faces)
  QOR_FIELD(Array<int>, unders, Unders)
  QOR_FIELD(Position, origin, Origin)
  QOR_FIELD(Direction, xAxis, XAxis, 1, 0, 0)
  QOR_FIELD(Direction, zAxis, ZAxis, 0, 0, 1)

  // Of holes
  QOR_FIELD(HoleFeatureType, holeType, HoleType)
  QOR_FIELD(int, profile, Profile)
  QOR_FIELD(HoleSignature, holeSignature, HoleSignature)
  QOR_FIELD(double, originBlendRadius, OriginBlendRadius)  // rounded mouths are found, but not made
  QOR_FIELD(double, openEndBlendRadius, OpenEndBlendRadius)
  QOR_FIELD(Position, openEndOrigin, OpenEndOrigin)
  QOR_FIELD(int, openEndUnder, OpenEndUnder)
  QOR_FIELD(HoleFeatureUpdateType, updateType, UpdateType)
  QOR_FIELD(int, identifier, Identifier)

  // Of clones. One that looks the same after a turn fits the sample in several ways, each with its own X direction.
  QOR_FIELD(CloneSignature, cloneSignature, CloneSignature)
  QOR_FIELD(Array<Direction>, xDirections, XDirections)
  QOR_FIELD(TagGroups, faceMaps, FaceMaps)  // for each face of the sample, the index of the one that falls onto it
  QOR_FIELD(Array<Double4x4>, transforms, Transforms)  // onto the sample

  // Of clones in assemblies
  QOR_FIELD(Array<Direction>, zDirections, ZDirections)
  QOR_FIELD(Array<TagIndexPair>, instanceFaces, InstanceFaces)  // each face with its placement

  HoleFeatureData GetHoleFeatureData() const;
  CloneFeatureData GetCloneFeatureData() const;
  AssemblyCloneFeatureData GetAssemblyCloneFeatureData() const;
};

struct HoleFeatureData : FeatureData {
  HoleFeatureData() { type = FindGeometricFeatureTypeHole; }
  explicit HoleFeatureData(const FeatureData& data) : FeatureData(data) {}
  HoleFeatureData(HoleFeatureType holeType, const Position& origin, const Direction& zAxis, const Direction& xAxis,
                  const Array<int>& unders, const Array<int>& faces, int profile, const HoleSignature& holeSignature,
                  double originBlendRadius, double openEndBlendRadius, const Position& openEndOrigin, int openEndUnder)
      : HoleFeatureData() {
    this->holeType = holeType;
    this->origin = origin;
    this->zAxis = zAxis;
    this->xAxis = xAxis;
    this->unders = unders;
    this->faces = faces;
    this->profile = profile;
    this->holeSignature = holeSignature;
    this->originBlendRadius = originBlendRadius;
    this->openEndBlendRadius = openEndBlendRadius;
    this->openEndOrigin = openEndOrigin;
    this->openEndUnder = openEndUnder;
  }
};

struct CloneFeatureData : FeatureData {
  CloneFeatureData() { type = FindGeometricFeatureTypeClone; }
  explicit CloneFeatureData(const FeatureData& data) : FeatureData(data) {}
};

struct AssemblyCloneFeatureData : FeatureData {
  AssemblyCloneFeatureData() { type = FindGeometricFeatureTypeAssemblyClone; }
  explicit AssemblyCloneFeatureData(const FeatureData& data) : FeatureData(data) {}

  // Its faces are seen in their placements; the plain ones stay in the base.
  const Array<TagIndexPair>& GetFaces() const { return instanceFaces; }
  void SetFaces(const Array<TagIndexPair>& value) { instanceFaces = value; }
};

inline HoleFeatureData FeatureData::GetHoleFeatureData() const { return HoleFeatureData(*this); }
inline CloneFeatureData FeatureData::GetCloneFeatureData() const { return CloneFeatureData(*this); }
inline AssemblyCloneFeatureData FeatureData::GetAssemblyCloneFeatureData() const {
  return AssemblyCloneFeatureData(*this);
}

// A found pattern, made as one of its kinds below and kept as this.
struct PatternData {
  QOR_FIELD(PatternDataType, type, Type)
  QOR_FIELD(PatternShape, shape, Shape)
  QOR_FIELD(Array<int>, indices, Indices)                        // the feature at each place, -1 for none
  QOR_FIELD(Array<int>, orientationIndices, OrientationIndices)  // of clones: which of its X directions fits there

  // Of rectangular patterns
  QOR_FIELD(int, xCount, XCount)
  QOR_FIELD(int, yCount, YCount)
  QOR_FIELD(Direction, xDirection, XDirection)
  QOR_FIELD(Direction, yDirection, YDirection)
  QOR_FIELD(double, xSpacing, XSpacing)
  QOR_FIELD(double, ySpacing, YSpacing)

  // Of circular patterns
  QOR_FIELD(int, count, Count)
  QOR_FIELD(Direction, axis, Axis)
  QOR_FIELD(Position, centre, Centre)
  QOR_FIELD(double, spacing, Spacing)  // in radians
  QOR_FIELD(CircularPatternSpacingType, spacingType, SpacingType)
};

struct RectangularPatternData : PatternData {
  RectangularPatternData(PatternShape shape, const Array<int>& indices, const Array<int>& orientationIndices,
                         int xCount, int yCount, const Direction& xDirection, const Direction& yDirection,
                         double xSpacing, double ySpacing) {
    this->type = PatternDataTypeRectangular;
    this->shape = shape;
    this->indices = indices;
    this->orientationIndices = orientationIndices;
    this->xCount = xCount;
    this->yCount = yCount;
    this->xDirection = xDirection;
    this->yDirection = yDirection;
    this->xSpacing = xSpacing;
    this->ySpacing = ySpacing;
  }
};

struct CircularPatternData : PatternData {
  CircularPatternData(PatternShape shape, const Array<int>& indices, const Array<int>& orientationIndices, int count,
                      const Direction& axis, const Position& centre, double spacing,
                      CircularPatternSpacingType spacingType) {
    this->type = PatternDataTypeCircular;
    this->shape = shape;
    this->indices = indices;
    this->orientationIndices = orientationIndices;
    this->count = count;
    this->axis = axis;
    this->centre = centre;
    this->spacing = spacing;
    this->spacingType = spacingType;
  }
};

struct FeatureDefinitionData {
  QOR_FIELD(int, feature, Feature)
  QOR_FIELD(int, body, Body)
  QOR_FIELD(int, identifier, Identifier)
};

struct FeatureTrackingEvent {
  QOR_FIELD(FeatureTrackingEventType, type, Type)
  QOR_FIELD(Double4x4, transform, Transform)
  QOR_FIELD(int, newFeatureTag, NewFeatureTag)
  QOR_FIELD(Array<int>, oldFaces, OldFaces)
};

struct FeatureTracking {
  QOR_FIELD(int, identifier, Identifier)
  QOR_FIELD(int, feature, Feature)
  QOR_FIELD(Array<FeatureTrackingEvent>, events, Events)
};

}  // namespace QOR
