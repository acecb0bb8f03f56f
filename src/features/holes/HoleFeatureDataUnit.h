#pragma once

#include <set>

#include "features/FeatureDataUnit.h"

namespace VOVERAD019 {

// One segment of a hole.
struct HoleSignatureComponentUnit {
  QOR::HoleSignatureComponentType type = QOR::HoleSignatureComponentTypeStraight;
  double depth = 0;   // along the axis, from the hole's origin to the end of the segment
  double radius = 0;  // of a tapered segment: at the end of the hole that it touches, 0 when it touches none
  double angle = 0;   // of a tapered segment
  int surface = 0;
  std::vector<int> faces;
  double length = 0;      // from the end of the segment before
  bool isEnding = false;  // the first one, and the last of a through hole: its length is up to the body

  static bool IsBlendType(QOR::HoleSignatureComponentType type);
  bool IsBlend() const { return IsBlendType(type); }
  double GetData() const;  // the number that shapes a segment of this type
  // Reads groups, each with the faces of a segment and its surface after them, and deletes them. Faces may also come
  // by themselves. False when there was no such group.
  bool SetSurfaceAndFaces(const std::vector<int>& entities);
};

// The segments of a hole, from its origin on.
struct HoleSignatureUnit {
  std::vector<HoleSignatureComponentUnit> components;

  bool Flip();  // as seen from the other end. False, and no change, when a type is unknown
  // Whether both describe the same kind of hole, wherever it is and whatever it goes through.
  bool IsEquivalentTo(const HoleSignatureUnit& other) const;
};

// A hole. Its axis runs from its origin, in the under, into the material.
class HoleFeatureDataUnit : public FeatureDataUnit {
 public:
  HoleFeatureDataUnit() : FeatureDataUnit(QOR::FindGeometricFeatureTypeHole) {}
  ~HoleFeatureDataUnit() override;

  bool ConfirmOrientation(const Xform& transform, const FeatureDataUnit& other, double angularTolerance) const override;

  int profile = 0;  // may be missing
  HoleSignatureUnit signature;
  double originBlendRadius = 0;   // 0 where there is no blend
  double openEndBlendRadius = 0;  // at the far end of a through hole
  Vec openEndOrigin;
  int openEndUnder = 0;  // none when the far end opens in several faces
  int openEndFace = 0;   // one of these: the under of the flipped hole
  QOR::HoleFeatureType holeType = QOR::HoleFeatureTypeBlind;
  QOR::HoleFeatureUpdateType updateType = QOR::HoleFeatureUpdateTypeFirst;
  int identifier = 0;  // of the feature in the toolkit, if there is one

  bool operator==(const HoleFeatureDataUnit& other) const;

  int GetUnder() const { return unders.size() == 1 ? unders.front() : 0; }
  void CalculateOpenEndOrigin(double depth);
  double CalculateRadiusAtHoleEnd(bool atOpenEnd) const;  // 0 where it has none

  // A through hole can be seen from either end. Seeds are unders from which holes are preferred to start.
  bool Flip();  // does nothing to other holes; false, and no change, for a hole that is not whole
  bool MayThroughHoleBeFlipped(const std::set<int>& seedUnders) const;     // both ends are as good
  bool ShouldThroughHoleBeFlipped(const std::set<int>& seedUnders) const;  // the other end is better
};

}  // namespace VOVERAD019
