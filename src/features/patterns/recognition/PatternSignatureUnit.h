#pragma once

#include <vector>

#include "features/patterns/recognition/PatternDataUnit.h"

namespace VOVERAD019 {

struct Xform;

// Whether two found features could be occurrences of one pattern: both are the same hole, copies of one sample, or
// patterns of equal size.
bool HaveSameSignature(const FeatureDataUnit& a, const FeatureDataUnit& b);

// What a pattern is like, for the search for patterns of patterns. The exemplar is its first feature, which lives
// longer.
class PatternSignatureUnit {
 public:
  virtual ~PatternSignatureUnit();

  const QOR::PatternDataType type;
  const QOR::PatternShape shape;
  const FeatureDataUnit& exemplar;

  virtual bool MatchForPatternRecognition(const PatternSignatureUnit& other) const;
  // Whether the transform lays this pattern onto the other one, place by place.
  bool MatchTransformedPatternGrid(const PatternSignatureUnit& other, const Xform& transform) const;

 protected:
  PatternSignatureUnit(const PatternDataUnit& pattern, const FeatureDataUnit& exemplar)
      : type(pattern.type), shape(pattern.shape), exemplar(exemplar) {}

  // Asked for signatures of one type and shape only.
  virtual bool MatchPositions(const PatternSignatureUnit& other, const Xform& transform) const = 0;
  // How the exemplar turns with the pattern, which may start at another place.
  virtual Rot GetExemplarTurn(const PatternSignatureUnit& other, const Xform& transform) const;
  static bool MatchAllPositions(const std::vector<Vec>& positions, const std::vector<Vec>& others,
                                const Xform& transform);

 private:
  friend class TestPatternFeatureDataUnit;

  bool MatchCloneExemplarOrientations(const PatternSignatureUnit& other, const Xform& transform) const;
};

// Places at the ends of an arc that hold nothing do not count.
class CircularPatternSignatureUnit : public PatternSignatureUnit {
 public:
  CircularPatternSignatureUnit(const CircularPatternDataUnit& pattern, const FeatureDataUnit& exemplar);

  const bool isOpen;
  const Vec centre;
  const double radius;
  const double spacing;  // in radians
  const int count;
  const Dir axis;
  const Dir startDirection;

  bool MatchForPatternRecognition(const PatternSignatureUnit& other) const override;

 private:
  friend class TestPatternFeatureDataUnit;

  Vec GetClosedCircularFirstGridPosition() const { return centre + radius * startDirection; }
  std::vector<Vec> GetOpenCircularFirstAndLastGridPositions() const;
  bool MatchPositions(const PatternSignatureUnit& other, const Xform& transform) const override;
  Rot GetExemplarTurn(const PatternSignatureUnit& other, const Xform& transform) const override;
};

class LinearPatternSignatureUnit : public PatternSignatureUnit {
 public:
  LinearPatternSignatureUnit(const RectangularPatternDataUnit& pattern, const FeatureDataUnit& exemplar)
      : PatternSignatureUnit(pattern, exemplar), grid(pattern.grid) {}

  const RectangularPatternDataUnit::Grid grid;

  std::vector<Vec> GetLinearGridPositions() const;  // the first and the last one
  bool MatchForPatternRecognition(const PatternSignatureUnit& other) const override;

 private:
  bool MatchPositions(const PatternSignatureUnit& other, const Xform& transform) const override;
};

class RectangularPatternSignatureUnit : public PatternSignatureUnit {
 public:
  RectangularPatternSignatureUnit(const RectangularPatternDataUnit& pattern, const FeatureDataUnit& exemplar)
      : PatternSignatureUnit(pattern, exemplar), grid(pattern.grid) {}

  const RectangularPatternDataUnit::Grid grid;

  std::vector<Vec> GetRectCornerGridPositions() const;
  Vec GetLowestValueGridCornerPosition() const;  // by x, else by y, else by z
  bool MatchForPatternRecognition(const PatternSignatureUnit& other) const override;

 private:
  bool MatchPositions(const PatternSignatureUnit& other, const Xform& transform) const override;
};

// A found pattern as a feature, so that patterns of patterns are found as patterns of holes are.
class PatternFeatureDataUnit : public FeatureDataUnit {
 public:
  explicit PatternFeatureDataUnit(std::unique_ptr<PatternSignatureUnit> signature);
  ~PatternFeatureDataUnit() override;

  bool ConfirmOrientation(const Xform& transform, const FeatureDataUnit& other, double angularTolerance) const override;
  const PatternSignatureUnit& GetPatternSignature() const { return *signature_; }

  // One for each pattern, in their order. The features live longer.
  static FeatureDataUnits PatternDataUnitToFeatureDataUnit(const PatternDataUnits& patterns,
                                                           const FeatureDataUnits& features);

 private:
  std::unique_ptr<PatternSignatureUnit> signature_;
};

}  // namespace VOVERAD019
