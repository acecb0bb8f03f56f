/*
 * Holds the wishes for four kinds of shape search: chamfers, clones, patterns and holes. For each
 * kind a plain struct carries the values with their defaults, their way into a snapshot and their
 * comparison, while a thin class derived from OptionsObject ties that struct to an interaction.
 * The setters read through GetSettings and write through ChangeSettings. A new field needs a
 * default here and a place in DoIO, and one in Compare if it is to tell two sets apart.
 */
#pragma once

#include <vector>

#include "common/Comparison.h"
#include "geometry/Tolerances.h"
#include "host/Enums.h"
#include "interaction/base/OptionsObject.h"

// How the host wants features to be found by their shape.

namespace VOVERAD019 {

struct FindGeometricChamfersSettings {
  // Both constants belong to the type and not to a value, so the kind can be named without an
  // object at hand.
  static constexpr QOR::ObjectType kType = QOR::ObjectTypeFindGeometricChamfersOptions;
  static constexpr const char* kElement = "FindGeometricChamfersOptions";

  QOR::ChamferType offsetChamferType = QOR::ChamferTypeEdgeOffset;
  // A negative limit is none.
  double underAngleMin = -1, underAngleMax = -1;
  double offsetMin = -1, offsetMax = -1;
  // Starts at -1 like the limits above and, though a ratio, is weighed by the same linear
  // comparison as the offsets.
  double minUnderRatio = -1;
  bool offsetChamfersPreferOutside = true;
  bool findChamfersOnSheetMetal = false;

  bool DoIO(SnapshotXMLIO& io);
  int Compare(const FindGeometricChamfersSettings& other, int mode) const;
};

class FindGeometricChamfersOptions : public OptionsObject<FindGeometricChamfersOptions, FindGeometricChamfersSettings> {
 public:
  explicit FindGeometricChamfersOptions(Interaction* interaction) : OptionsObject(interaction) {}

  // Only new values are reported.
  void SetOffsetChamfersPreferOutside(bool prefer) {
    // ChangeSettings is reached only when the value differs, so setting true over true leaves the
    // settings untouched.
    if (prefer != GetSettings().offsetChamfersPreferOutside) ChangeSettings().offsetChamfersPreferOutside = prefer;
  }
  void SetFindChamfersOnSheetMetal(bool find) {
    if (find != GetSettings().findChamfersOnSheetMetal) ChangeSettings().findChamfersOnSheetMetal = find;
  }
};

struct FindGeometricCloneFeaturesSettings {
  static constexpr QOR::ObjectType kType = QOR::ObjectTypeFindGeometricCloneFeaturesOptions;
  static constexpr const char* kElement = "FindGeometricCloneFeaturesOptions";

  QOR::BoundaryMatchType boundaryMatchType = QOR::BoundaryMatchTypeAuto;

  bool DoIO(SnapshotXMLIO& io);
  int Compare(const FindGeometricCloneFeaturesSettings& other, int) const {
    return CompareNumbers(boundaryMatchType, other.boundaryMatchType);
  }
};

class FindGeometricCloneFeaturesOptions
    : public OptionsObject<FindGeometricCloneFeaturesOptions, FindGeometricCloneFeaturesSettings> {
 public:
  explicit FindGeometricCloneFeaturesOptions(Interaction* interaction) : OptionsObject(interaction) {}
};

struct FindGeometricFeaturePatternsSettings {
  static constexpr QOR::ObjectType kType = QOR::ObjectTypeFindGeometricFeaturePatternsOptions;
  static constexpr const char* kElement = "FindGeometricFeaturePatternsOptions";

  bool findPatternsOfPatterns = false;

  bool DoIO(SnapshotXMLIO& io);
  int Compare(const FindGeometricFeaturePatternsSettings& other, int) const {
    // The bools are promoted to int, so true against false gives 1, false against true gives -1
    // and equal values give 0.
    return findPatternsOfPatterns - other.findPatternsOfPatterns;
  }
};

class FindGeometricFeaturePatternsOptions
    : public OptionsObject<FindGeometricFeaturePatternsOptions, FindGeometricFeaturePatternsSettings> {
 public:
  explicit FindGeometricFeaturePatternsOptions(Interaction* interaction) : OptionsObject(interaction) {}
};

struct FindGeometricHoleFeaturesSettings {
  static constexpr QOR::ObjectType kType = QOR::ObjectTypeFindGeometricHoleFeaturesOptions;
  static constexpr const char* kElement = "FindGeometricHoleFeaturesOptions";

  double tolerance = LinearTolerance;
  double angularTolerance = AngularTolerance;
  // Entity tags, which DoIO passes as such and not as plain numbers.
  std::vector<int> seedFaces, seedUnders;
  bool createProfile = true;

  bool DoIO(SnapshotXMLIO& io);
  int Compare(const FindGeometricHoleFeaturesSettings& other, int mode) const;
};

class FindGeometricHoleFeaturesOptions
    : public OptionsObject<FindGeometricHoleFeaturesOptions, FindGeometricHoleFeaturesSettings> {
 public:
  explicit FindGeometricHoleFeaturesOptions(Interaction* interaction) : OptionsObject(interaction) {}
};

}  // namespace VOVERAD019
