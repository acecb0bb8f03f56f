#pragma once

#include <optional>

#include "features/BooleanDataType.h"

class FeatureMultipleBodyParameters;

namespace VOVERAD019 {

class DataCacheObject;

// Where a face lies in its only rigid feature: among other faces of it, or at its rim. Outside: it has none, or
// several.
enum class RPFFaceState : int { Outside = 1, Interior, Boundary };

// Which feature an entity belongs to, and which ones rest on it.
class FeatureDataObject {
 public:
  explicit FeatureDataObject(DataCacheObject& owner) : owner_(owner) {}

  int GetFeature();      // the first one; 0 for none
  int GetFeatureType();  // the toolkit's token; 0 for none
  bool HasFeature() { return GetFeature() != 0; }
  bool HasRigidFeature();
  bool HasComplexFeature();
  bool HasNonVariationalComplexFeature();
  bool HasAssociatedNonVariationalComplexFeature();  // also one of its neighbours

  bool EntityHasDependentFeature() { return EntityHasDependentRigidFeature() || EntityHasDependentComplexFeature(); }
  bool EntityHasDependentRigidFeature();
  bool EntityHasDependentComplexFeature();

  RPFFaceState GetRPFFaceState();

 private:
  FeatureMultipleBodyParameters& GetParameters() const;
  void ComputeDependentFeatures();
  void ComputeRPFFaceStates();

  DataCacheObject& owner_;
  std::optional<int> feature_;
  std::optional<int> featureType_;
  BooleanDataType hasNonVariationalComplex_;
  BooleanDataType hasAssociatedNonVariationalComplex_;
  BooleanDataType hasDependentRigid_;
  BooleanDataType hasDependentComplex_;
  std::optional<RPFFaceState> rigidFaceState_;
};

}  // namespace VOVERAD019
