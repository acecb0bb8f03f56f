/*
 * Passes the settings for four kinds of shape search through a snapshot by name, and orders two
 * sets of the same kind. Where a DoIO has several fields, they are chained with &&, so the first
 * one that fails ends the chain and the call returns false. The two Compare functions return the
 * first difference that is not zero, so the order of their checks is the order of the sorting.
 */
#include "features/FeatureFindOptions.h"

#include "common/Comparison.h"
#include "diagnostics/ObjectComparison.h"
#include "diagnostics/SnapshotXMLIO.h"
#include "geometry/ValueOrderings.h"

namespace VOVERAD019 {

bool FindGeometricChamfersSettings::DoIO(SnapshotXMLIO& io) {
  constexpr double noLimit = -1;
  // The quoted names belong to the snapshot, not to the members: offsetPreferOutside stands for
  // offsetChamfersPreferOutside, so renaming a member must leave its string alone.
  return io.DoIOEnum("offsetChamferType", offsetChamferType) && io.DoIO("offsetMin", offsetMin, noLimit) &&
         io.DoIO("offsetMax", offsetMax, noLimit) && io.DoIO("underAngleMin", underAngleMin, noLimit) &&
         io.DoIO("underAngleMax", underAngleMax, noLimit) && io.DoIO("minUnderRatio", minUnderRatio, noLimit) &&
         io.DoIO("offsetPreferOutside", offsetChamfersPreferOutside, true) &&
         io.DoIO("findChamfersOnSheetMetal", findChamfersOnSheetMetal, true);
}

// Sheet metal does not count.
int FindGeometricChamfersSettings::Compare(const FindGeometricChamfersSettings& other, int) const {
  if (offsetChamferType != other.offsetChamferType) return CompareNumbers(offsetChamferType, other.offsetChamferType);
  // The upper limit is weighed before the lower one. Ranges of 0.5 to 1.5 and 0.2 to 1.0 are
  // decided by 1.5 against 1.0, without a look at 0.5 and 0.2.
  for (const auto angle :
       {&FindGeometricChamfersSettings::underAngleMax, &FindGeometricChamfersSettings::underAngleMin}) {
    if (const int difference = CompareWithAngularTolerance(this->*angle, other.*angle)) return difference;
  }
  for (const auto length : {&FindGeometricChamfersSettings::offsetMax, &FindGeometricChamfersSettings::offsetMin,
                            &FindGeometricChamfersSettings::minUnderRatio}) {
    if (const int difference = CompareLinear(this->*length, other.*length)) return difference;
  }
  return CompareBools(offsetChamfersPreferOutside, other.offsetChamfersPreferOutside);
}

bool FindGeometricCloneFeaturesSettings::DoIO(SnapshotXMLIO& io) {
  return io.DoIOEnum("boundaryMatchType", boundaryMatchType);
}

bool FindGeometricFeaturePatternsSettings::DoIO(SnapshotXMLIO& io) {
  return io.DoIO("findPatternsOfPatterns", findPatternsOfPatterns);
}

bool FindGeometricHoleFeaturesSettings::DoIO(SnapshotXMLIO& io) {
  return io.DoIO("tolerance", tolerance) && io.DoIO("angularTolerance", angularTolerance) &&
         io.DoIO("createProfile", createProfile) && io.DoIOEntityTagArray("seedFaces", seedFaces) &&
         io.DoIOEntityTagArray("seedUnders", seedUnders);
}

int FindGeometricHoleFeaturesSettings::Compare(const FindGeometricHoleFeaturesSettings& other, int) const {
  // The seeds come last, so they are compared only when the flag and both tolerances show no
  // difference.
  if (const int difference = CompareBools(createProfile, other.createProfile)) return difference;
  if (const int difference = CompareLinear(tolerance, other.tolerance)) return difference;
  if (const int difference = CompareWithAngularTolerance(angularTolerance, other.angularTolerance)) return difference;
  if (const int difference = CompareEntityTagArrays(seedFaces, other.seedFaces, true)) return difference;
  return CompareEntityTagArrays(seedUnders, other.seedUnders, true);
}

}  // namespace VOVERAD019
