#pragma once

#include <optional>

#include "update/StepOutcome.h"
#include "update/UpdatePart.h"

namespace VOVERAD019 {

class OperationsManager;
class SurfaceExtensions;
struct FeatureRemoval;

// Complex features whose faces the host makes anew after every solve: they leave the model when the edit starts, or
// when a change of faces finds them in its way.
class ComplexFeatures : public UpdatePart {
 public:
  ComplexFeatures(UpdateManager& update, RunningEdit& edit, EditMarks& marks)
      : UpdatePart(update, edit), marks_(marks) {}

  QOR::ResultType RemoveComplexProceduralFeatures();
  QOR::ResultType RecreateFeatures();

  // What a change of faces has left undone: features that were in its way, surfaces that could not be extended.
  // [ComplexFeaturesRepair.cpp]
  std::optional<StepOutcome> PostUpdateModelRepair(OperationsManager& operations, const StepOutcome& soFar);

 private:
  QOR::ResultType RemoveComplexProceduralFeaturesRepeatedly(bool isJournalled, FeatureRemoval& removal);
  std::vector<int> GatherRecreateFeatureEntities();
  // Looks for what is missing only while nothing has failed so far.
  QOR::ResultType CheckConfiguredEntitiesStillExist(const std::vector<int>& entities, QOR::ResultType soFar);
  bool RedirectDeadTopologies(std::set<int>& replaced);

  QOR::ResultType RepairModel(SurfaceExtensions& surfaces, OperationsManager& operations);
  void NameTargetsOfDiscoveredFeatures();
  void AddDiscoveredFeaturesForRecreation();
  QOR::ResultType RemoveDiscoveredFeatures();

  EditMarks& marks_;
};

}  // namespace VOVERAD019
