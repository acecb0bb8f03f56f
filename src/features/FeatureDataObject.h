#pragma once

#include <map>
#include <optional>
#include <vector>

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

  // The first one, of any type or of one; 0 for none.
  int GetFeature();
  int GetRigidFeature();
  int GetComplexFeature();
  bool HasFeature() { return GetFeature() != 0; }
  bool HasRigidFeature() { return GetRigidFeature() != 0; }
  bool HasComplexFeature() { return GetComplexFeature() != 0; }
  bool HasNonVariationalComplexFeature();
  bool HasAssociatedNonVariationalComplexFeature();  // also one of its neighbours

  bool EntityHasDependentFeature() { return EntityHasDependentRigidFeature() || EntityHasDependentComplexFeature(); }
  bool EntityHasDependentRigidFeature();
  bool EntityHasDependentComplexFeature();

  RPFFaceState GetRPFFaceState();

 private:
  friend class FeatureDataObjectTester;

  FeatureMultipleBodyParameters& GetParameters() const;
  const std::vector<int>& GetFeatures();
  int GetFeatureType(int feature);  // the toolkit's token
  int GetFeatureOfType(int type);
  void ComputeDependentFeatures();
  void ComputeRPFFaceStates();

  DataCacheObject& owner_;
  std::optional<std::vector<int>> features_;
  std::map<int, int> featureTypes_;
  BooleanDataType hasNonVariationalComplex_;
  BooleanDataType hasAssociatedNonVariationalComplex_;
  BooleanDataType hasDependentRigid_;
  BooleanDataType hasDependentComplex_;
  std::optional<RPFFaceState> rigidFaceState_;
};

}  // namespace VOVERAD019
