#pragma once

#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "features/patterns/recognition/PatternDataUnit.h"
#include "geometry/TolerancePredicates.h"
#include "geometry/Tolerances.h"

namespace VOVERAD019 {

// Places in a pattern tell each other where to lie. In each such question there are some, and all can be off.
inline constexpr double kPatternTolerance = 4 * LinearTolerance;
bool IsMultipleInPattern(double way, double step);
inline double GetAngularToleranceOver(double distance) { return kernel::AngularOver(distance / 4); }
inline bool RunAlike(const Dir& a, const Dir& b, double distance) {
  return AreDirsParallelWithinTolerance(a, b, GetAngularToleranceOver(distance));
}

// Features of one signature, among which patterns are looked for. Each step names them by their place here.
struct SignatureGroup {
  std::vector<FeatureDataUnit*> features;
  std::vector<int> lowestFaces;  // decide between equals, so that the order in which features were found does not
  std::vector<char> isUsed;      // by a pattern that was accepted
};

// Some of them that could lie in one pattern, by what they have in common.
enum class PatternGroupType { Coplanar, Ring, General };
struct FeatureGroup {
  PatternGroupType type;
  std::vector<int> members;
};

struct GridPosition {
  int x = 0, y = 0;
};

// The guess that a feature and its neighbours begin a pattern.
class PatternIndicator {
 public:
  virtual ~PatternIndicator();

  const int seed;           // the feature by which it was found
  bool isConsumed = false;  // a row that has become part of a grid

  // Whether both tell of one pattern. The finer of the two is to stay.
  struct Merge {
    bool isOtherBetter = false;
  };
  virtual std::optional<Merge> IsMergeableWith(const PatternIndicator& other) const = 0;
  virtual std::optional<GridPosition> GetGridPosition(const Vec& point) const = 0;
  // Three neighbours gave the guess, and what they are off adds up along the pattern. From there outwards all that lie
  // on it say where it runs.
  void Fit(const SignatureGroup& group, const FeatureGroup& candidates);
  virtual std::string ToString() const = 0;  // for debugging
  // Whether a feature, carried along the pattern, lies as the other one does.
  virtual bool IsOrientationConsistent(const FeatureDataUnit& from, const FeatureDataUnit& to) const = 0;
  // All unused members on the grid; null for fewer than three.
  virtual std::unique_ptr<PatternDataUnit> CreatePatternDataUnit(const SignatureGroup& group,
                                                                 const FeatureGroup& candidates) const = 0;

 protected:
  explicit PatternIndicator(int seed) : seed(seed) {}

  struct Occurrence {
    int feature;
    GridPosition position;
  };
  virtual bool MayJoin(const FeatureDataUnit& first, const FeatureDataUnit& feature, PatternGroupType) const {
    return IsOrientationConsistent(first, feature);
  }
  std::vector<Occurrence> FindOccurrences(const SignatureGroup& group, const FeatureGroup& candidates) const;
  struct Place {
    Vec point;
    GridPosition position;
  };
  virtual void FitTo(const std::vector<Place>& places) = 0;  // without the seed's
  // A raster with many more places than features is chance, and may be larger than memory.
  static bool IsTooSparse(double places, std::size_t features) { return places > 100.0 * features; }
};

class CircularPatternIndicator : public PatternIndicator {
 public:
  CircularPatternIndicator(int seed, const Vec& first, const Vec& centre, const Dir& axis, double spacing);

  std::optional<Merge> IsMergeableWith(const PatternIndicator& other) const override;
  std::optional<GridPosition> GetGridPosition(const Vec& point) const override;
  std::string ToString() const override { return Describe("Circular", "Circle Origin"); }
  bool IsOrientationConsistent(const FeatureDataUnit& from, const FeatureDataUnit& to) const override;
  std::unique_ptr<PatternDataUnit> CreatePatternDataUnit(const SignatureGroup& group,
                                                         const FeatureGroup& candidates) const override;

 protected:
  void FitTo(const std::vector<Place>& places) override;
  std::string Describe(const char* type, const char* origin) const;

 private:
  int FindCircularStartPosition(const SignatureGroup& group, const std::vector<int>& features) const;
  std::optional<int> CountSteps(double turn) const;
  double GetCentreTolerance() const;

  const Vec first_;  // of the seed, at place 0
  Vec centre_;
  const Dir axis_;
  double spacing_;
  double radius_;
  double reach_;  // how far round the places go that told the circle
  int count_;     // of an arc: as many as fit on the circle
  bool isFullCircle_;
};

// Three features about the axis of a round face. Without such a face, any three of equal distance would do.
class CircularThreeOccWithCenterPatternIndicator : public CircularPatternIndicator {
 public:
  CircularThreeOccWithCenterPatternIndicator(int seed, const Vec& first, const Vec& centre, const Dir& axis);
  std::string ToString() const override { return Describe("CircularThreeOccWithCenter", "Origin"); }

 private:
  // The axis of a hole says nothing that its group does not.
  bool MayJoin(const FeatureDataUnit& first, const FeatureDataUnit& feature, PatternGroupType type) const override;
};

// A grid, or a row when its y spacing is 0: then both directions are equal.
class RectangularPatternIndicator : public PatternIndicator {
 public:
  RectangularPatternIndicator(int seed, const Vec& origin, const Dir& xDirection, const Dir& yDirection,
                              double xSpacing, double ySpacing)
      : PatternIndicator(seed),
        origin(origin),
        xDirection(xDirection),
        yDirection(yDirection),
        xSpacing(xSpacing),
        ySpacing(ySpacing) {}

  const Vec origin;
  Dir xDirection, yDirection;
  double xSpacing, ySpacing;

  bool IsLinear() const { return ySpacing == 0; }
  std::string ToString() const override;

  std::optional<Merge> IsMergeableWith(const PatternIndicator& other) const override;
  std::optional<GridPosition> GetGridPosition(const Vec& point) const override;
  bool IsOrientationConsistent(const FeatureDataUnit& from, const FeatureDataUnit& to) const override;
  std::unique_ptr<PatternDataUnit> CreatePatternDataUnit(const SignatureGroup& group,
                                                         const FeatureGroup& candidates) const override;

 protected:
  void FitTo(const std::vector<Place>& places) override;
};

// A grid or, where one of its counts is 1, a row.
std::unique_ptr<RectangularPatternDataUnit> MakeRectangularPattern(std::vector<int> indices,
                                                                   RectangularPatternDataUnit::Grid grid);

}  // namespace VOVERAD019
