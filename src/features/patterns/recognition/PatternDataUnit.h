#pragma once

#include <memory>
#include <set>
#include <string>
#include <vector>

#include "features/FeatureDataUnit.h"
#include "geometry/Rot.h"

namespace VOVERAD019 {

class PatternDataUnit;

using PatternDataUnits = std::vector<std::unique_ptr<PatternDataUnit>>;

// Three directions by which patterns are compared. What a pattern does not tell is zero.
struct PatternDirections {
  Vec first, second, third;
  bool areKnown = false;
};

// A pattern recognised among found features: which feature stands at each of its places. Each kind knows where the
// places lie. The entries of a pattern of patterns name patterns, in place of features.
class PatternDataUnit {
 public:
  virtual ~PatternDataUnit();

  const QOR::PatternDataType type;
  QOR::PatternShape shape;
  std::vector<int> indices;             // by place: where the feature stands in the list that was searched, or -1
  std::vector<int> orientationIndices;  // of clones: which of its X directions fits there, or -1

  std::size_t GetNumberOfNonMissingOccurrences() const;
  int GetFirstNonMissingPosition() const;  // every pattern has one
  int GetFirstNonMissingIndex() const { return indices[GetFirstNonMissingPosition()]; }

  // Turns axis and directions towards the reference, and orders the places to match. A full circle begins at the
  // reference occurrence, where one is given.
  virtual void AlignPatternWithDirections(const PatternDirections& reference, const FeatureDataUnits& features,
                                          int referenceOccurrence = -1) = 0;
  virtual PatternDirections GetPatternDirections(const FeatureDataUnits& features) const = 0;

  // Of a pattern of patterns: turns the child at a place as the first child would be turned there.
  virtual void UpdatePatternOfPatternOccurrence(int firstPosition, int position, const PatternDataUnit& firstChild,
                                                PatternDataUnit& child, const FeatureDataUnits& features) const = 0;
  // Of a pattern of patterns: turns it towards its first child, which may have to turn as well.
  virtual void AlignPatternOfPatternDirections(PatternDataUnit& firstChild, const FeatureDataUnits& patternFeatures,
                                               const FeatureDataUnits& features) = 0;

  // From one place to a later one. Grids do not turn what stands on them.
  virtual Rot GetRotationBySteps(int steps) const = 0;
  Rot GetOccurrenceStepRotation() const { return GetRotationBySteps(1); }
  Rot GetRotFromFirstNonMissingOccToFirstOcc() const { return GetRotationBySteps(-GetFirstNonMissingPosition()); }
  // The reference is the X direction at the first place; without one it is that of the first clone there is.
  void CalculateAndSetOrientationIndexArray(const FeatureDataUnits& features, const Dir* reference);

  virtual bool IsSimilarTo(const PatternDataUnit& other) const = 0;  // as many places, and as far apart
  virtual double CalculateSpacingMeasure() const = 0;

  // The face on which the first feature sits; common when all others sit on it as well, and on no other one.
  struct UnderFace {
    int face = 0;
    bool isCommon = false;
  };
  UnderFace GetCommonUnderFace(const FeatureDataUnits& features) const;

  // Brings patterns, and patterns of patterns with their children, into one direction and order, as the faces below
  // them suggest.
  static void AlignPatterns(const PatternDataUnits& patternsOfPatterns, const PatternDataUnits& patterns,
                            const FeatureDataUnits& patternFeatures, const FeatureDataUnits& features);

 protected:
  PatternDataUnit(QOR::PatternDataType type, QOR::PatternShape shape, std::vector<int> indices);

  const FeatureDataUnit& GetExemplar(const FeatureDataUnits& features) const;
  // A child that is a full circle can begin anywhere: at the place nearest to the second direction.
  static void AlignClosedCircularOccurrenceOrder(PatternDataUnit& child, const PatternDirections& reference,
                                                 const FeatureDataUnits& features);

 private:
  void DetermineAndSetPatternDirections(const FeatureDataUnits& features);
  static void AlignPatternOfPatternDirectionsAndOccurrenceOrders(const PatternDataUnits& patternsOfPatterns,
                                                                 const PatternDataUnits& patterns,
                                                                 std::set<int>& aligned,
                                                                 const FeatureDataUnits& features,
                                                                 const FeatureDataUnits& patternFeatures);
  static void AlignPatternOfPatternCloneOrientations(const PatternDataUnits& patternsOfPatterns,
                                                     const PatternDataUnits& patterns,
                                                     const FeatureDataUnits& features);
};

// Features at equal angles about an axis. Their own axes run along it or, in a radial pattern, towards it.
class CircularPatternDataUnit : public PatternDataUnit {
 public:
  CircularPatternDataUnit(QOR::PatternShape shape, std::vector<int> indices, const Dir& axis, double spacing,
                          const Vec& centre, double radius, QOR::CircularPatternSpacingType spacingType)
      : PatternDataUnit(QOR::PatternDataTypeCircular, shape, std::move(indices)),
        axis(axis),
        spacing(spacing),
        centre(centre),
        radius(radius),
        spacingType(spacingType) {}

  Dir axis;
  double spacing;  // in radians
  Vec centre;
  double radius;
  QOR::CircularPatternSpacingType spacingType;

  int GetCount() const { return static_cast<int>(indices.size()); }
  std::string ToString() const;  // in one line, for debugging
  bool IsFullCircle() const { return spacingType == QOR::CircularPatternSpacingTypeFullCircle; }

  void AlignPatternWithDirections(const PatternDirections& reference, const FeatureDataUnits& features,
                                  int referenceOccurrence) override;
  PatternDirections GetPatternDirections(const FeatureDataUnits& features) const override;
  void UpdatePatternOfPatternOccurrence(int firstPosition, int position, const PatternDataUnit& firstChild,
                                        PatternDataUnit& child, const FeatureDataUnits& features) const override;
  void AlignPatternOfPatternDirections(PatternDataUnit& firstChild, const FeatureDataUnits& patternFeatures,
                                       const FeatureDataUnits& features) override;
  Rot GetRotationBySteps(int steps) const override { return Rot(axis, steps * spacing); }
  bool IsSimilarTo(const PatternDataUnit& other) const override;
  double CalculateSpacingMeasure() const override;
};

// Features on a grid, row by row. A single row runs along the x direction.
class RectangularPatternDataUnit : public PatternDataUnit {
 public:
  struct Grid {
    int xCount = 0, yCount = 0;
    Dir xDirection{1, 0, 0}, yDirection{0, 1, 0};
    double xSpacing = 0, ySpacing = 0;
    Vec origin;  // the first place

    Vec GetPosition(double x, double y) const { return origin + x * xSpacing * xDirection + y * ySpacing * yDirection; }
    Vec GetMiddle() const { return GetPosition((xCount - 1) / 2.0, (yCount - 1) / 2.0); }
  };

  RectangularPatternDataUnit(QOR::PatternShape shape, std::vector<int> indices, const Grid& grid)
      : PatternDataUnit(QOR::PatternDataTypeRectangular, shape, std::move(indices)), grid(grid) {}

  Grid grid;

  std::string ToString() const;  // in one line, for debugging
  int GetIndex(int x, int y) const { return indices[y * grid.xCount + x]; }
  bool IsSquare() const;  // four places, equally far apart

  void AlignPatternWithDirections(const PatternDirections& reference, const FeatureDataUnits& features,
                                  int referenceOccurrence) override;
  PatternDirections GetPatternDirections(const FeatureDataUnits& features) const override;
  void UpdatePatternOfPatternOccurrence(int firstPosition, int position, const PatternDataUnit& firstChild,
                                        PatternDataUnit& child, const FeatureDataUnits& features) const override;
  void AlignPatternOfPatternDirections(PatternDataUnit& firstChild, const FeatureDataUnits& patternFeatures,
                                       const FeatureDataUnits& features) override;
  Rot GetRotationBySteps(int) const override { return {}; }
  bool IsSimilarTo(const PatternDataUnit& other) const override;
  double CalculateSpacingMeasure() const override;

 private:
  void AlignLinearPatternWithDirections(const PatternDirections& reference);
  void AlignRectangularPatternWithDirections(const PatternDirections& reference);
};

}  // namespace VOVERAD019
