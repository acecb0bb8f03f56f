#pragma once

#include "features/FeatureDataObject.h"

namespace VOVERAD019 {

class FeatureDataObjectTester {
 public:
  // What is known of an entity so far, as the host's harness writes it. The type is that of its first feature.
  struct Flags {
    int rigidFaceState = 0;  // 0: not known yet
    int featureType = 1;     // 0: none, 1: not known yet, 4: rigid, 5: complex
    int feature = -1;        // -1: not known yet
    int hasNonVariationalComplex = 2, hasDependentRigid = 2, hasDependentComplex = 2;  // 2: not known yet
    int hasAssociatedNonVariationalComplex = 2;

    bool operator==(const Flags& other) const = default;
  };
  static bool FlagsEqual(const FeatureDataObject& object, const Flags& flags);
};

}  // namespace VOVERAD019
