#pragma once

#include <array>
#include <cstdint>
#include <string>

namespace VOVERAD019 {

// Calls of the host that can be measured, one bit each.
enum class InfocollectorMainFunctions : int {
  Configure = 1,
  Update = 2,
  FindGeometricChamfers = 4,
  Propagate = 8,
  FindGeometricCloneFeatures = 16,
  FindGeometricFeaturePatterns = 32,
  FindGeometricHoleFeatures = 64,
  GetMissedRelationships = 128,
  ComputeChangeableEntities = 256,
};

// Stages of such a call that are timed by their number.
enum class InfoCollectorType : int {
  CreateRelation = 194,
  CreateReference,
  FindGeometricRelationsFromEntity,
  CreateOuterBendGeometry,
  CreateInnerBendGeometry,
  CreatePlateConstruction,
  CreateHealPlane,
  ComputeChangeableEntities = 390,
  Count = 394,
};

struct InfoCollectorTimer {
  double seconds = 0;
  int count = 0;
  std::int64_t openScopes = 0;
};

// Where an interaction's calls spend their time. It measures one call of the host at a time.
class InfoCollector {
 public:
  InfoCollector();
  ~InfoCollector();

  void Reset();
  // False, and nothing changed, while another call is measured.
  bool StartInfoCollectionForFunction(InfocollectorMainFunctions function);
  bool StopInfoCollectionForFunction(InfocollectorMainFunctions function, double seconds);
  const std::string& GetFunctionName() const { return functionName_; }  // of the call measured last
  double GetTotalTime() const { return totalTime_; }
  void ExportQORDiagnostics();  // to a file, when the environment asks for it

  // Stages that may call themselves: each scope counts itself in before and out after, and only the outermost one adds
  // its time.
  void IncrementNestedCallCount(InfoCollectorType stage);
  void AddOrUpdateGenericTimer(InfoCollectorType stage, double seconds, int count);
  void GetGenericTimer(InfoCollectorType stage, double& seconds, int& count) const;

 private:
  std::string functionName_;
  InfocollectorMainFunctions function_ = InfocollectorMainFunctions::Configure;
  bool isCollecting_ = false;
  double totalTime_ = 0;
  std::array<InfoCollectorTimer, static_cast<int>(InfoCollectorType::Count)> timers_;
};

}  // namespace VOVERAD019
