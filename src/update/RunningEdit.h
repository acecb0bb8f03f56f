#pragma once

#include <map>
#include <memory>
#include <set>
#include <string>
#include <utility>
#include <vector>

#include "adaptors/kernel/KernelResults.h"
#include "adaptors/kernel/QORBody.h"
#include "configure/ConfigureConnectionArray.h"
#include "configure/SheetMetalRecords.h"
#include "features/FeatureCycles.h"
#include "features/LaminarEdgeControlDataUnit.h"
#include "features/blends/TemporaryNotchBlendLabelManager.h"
#include "features/patterns/EditedBehaviours.h"
#include "geometry/Xform.h"
#include "modelling/RigidFeatureRecord.h"
#include "relations/OverdefinedRegion.h"
#include "update/UpdateManager.h"
#include "update/bodies/UpdateChangeRecord.h"
#include "update/intent/HeldIntent.h"
#include "update/intent/OverdefiningRelationsAndECs.h"
#include "update/sheetmetal/HealFaces.h"
#include "update/solved/GeometryChangeForUpdate.h"
#include "update/tracking/SmallChangeDetector.h"

namespace VOVERAD019 {

class ProfileSweepManager;
class Solver;

// What a configure hands on: whole before the host hears of it, and the same until the edit ends.
struct ConfiguredModel {
  using RefDefPairSet = UpdateManager::RefDefPairSet;

  std::set<int> entities;
  std::vector<int> movingEntities, otherEntities;  // the seeds and what lies next to them, then what else could move
  std::vector<std::vector<int>> alternateTopologyGroups;  // one of each is enough: features between them go and come
  RefDefPairSet fixedBoundaryPairs;
  RefDefPairSet fixedAxisPairs;
  RefDefPairSet notFixedPairs;
  std::map<int, int> representativeFaces;  // one for each rigid feature that a pattern moves as a whole
  SheetMetalRecords sheetMetal;
  LaminarEdgeControlDataUnitArray laminarEdgeControls;
};

// What complex features leave behind when they go for the time of the steps.
struct RemovedFeatures {
  std::set<int> replacedEntities;  // configured ones that went along; others stand for them
  HealFaces healFaces;             // where bends have gone
  std::multimap<int, int> geometryToFaceLateBinding;
};

// What one way from a solution to the model leaves, for its own later steps, for the host and for a repair.
struct UpdatePass {
  std::map<int, GeometryChangeForUpdate> appliedFaceChanges;
  std::map<int, Vec> replacementVertexPositions;
  std::vector<UpdateManager::AdditionalEdgeChange> additionalEdgeChanges;
  std::vector<FeatureBodyId> discoveredFeatures;  // complex ones that were in the way
  std::map<int, int> recreatedFeatures;           // rigid ones that the host has made anew
  KernelReport faceChangeReport;
  std::unique_ptr<HeldIntent> intent;
  std::unique_ptr<SmallChangeDetector> smallChanges;  // only when the host wants reports
};

// What one update leaves. It may take several passes.
struct UpdateOutcome {
  UpdatePass pass;  // the last one
  std::vector<UpdateChangeRecord> changeRecords;
  std::map<OccurrenceLessThan::Key, Xform, OccurrenceLessThan> occurrenceTransforms;
  bool hasRestartedTracking = false;
};

// What an edit owns from its configure to its end.
struct RunningEdit {
  explicit RunningEdit(Interaction& interaction);
  ~RunningEdit();
  RunningEdit(const RunningEdit&) = delete;
  RunningEdit& operator=(const RunningEdit&) = delete;

  // Ends what stands in the kernel for the edit alone. Takes no memory.
  void CleanOperationData();
  void ClearBXTransformCache();
  void RecordBeforeChange(const std::set<int>& entities);  // where the host wants reports of small changes
  // Model and solver go to where every update starts from.
  bool RollToSolveUndoMark(EditMarks& marks, bool isNewStep = false);

  Interaction& interaction;
  std::unique_ptr<Solver> solver;

  // The configure works with these. They are whole when it ends.
  std::map<QORBody, Profile*> profileBodies;  // wire bodies of the edit
  std::map<QORBody, ThreeDSketch*> sketchBodies;
  ConfigureConnectionArray connections;
  OverdefiningRelationsAndECs overdefining;
  std::vector<OverdefinedRegionUnit> overdefinedRegions;
  EditedBehaviours behaviours;
  std::unique_ptr<const ConfiguredModel> configured = std::make_unique<ConfiguredModel>();

  // Features that go and come back around an update.
  std::vector<FeatureBodyId> recreateFeatures;  // in the order of remaking
  RemovedFeatures removed;                      // by the last start
  std::map<int, RigidFeatureRecord> rigidFeatures;

  // What outlives a single update.
  std::map<KernelMatrix, int> kernelTransforms;
  std::set<int> declinedSurfaces;
  std::unique_ptr<ProfileSweepManager> profileSweep;  // null before it meets a profile
  std::set<int> knownIntent;                          // relations and classes that did not hold before the edit
  TemporaryNotchBlendLabelManager notchBlendLabels;

  UpdateOutcome update;  // the last one
};

}  // namespace VOVERAD019
