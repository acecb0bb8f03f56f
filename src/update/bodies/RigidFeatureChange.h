#pragma once

#include <map>
#include <memory>
#include <set>
#include <vector>

#include "adaptors/kernel/QORBody.h"
#include "host/Names.h"
#include "update/StepOutcome.h"

namespace VOVERAD019 {

class CutAndPaster;
class FaceChanger;
class Interaction;
class MappingData;
class OperationsManager;
class UpdateManager;
struct CutAndPasteLump;
struct RunningEdit;

// One change of faces, made as the host wants its updates, with the rigid features that it meets. A tool body of the
// host's brings each feature back into the changed model. Where that fails, or where the host wants it so, the host
// takes features out of the model before the change and makes them anew after it.
class RigidFeatureChange {
 public:
  RigidFeatureChange(UpdateManager& update, RunningEdit& edit, FaceChanger& changer, OperationsManager& operations);
  ~RigidFeatureChange();  // with its copies of tool bodies
  RigidFeatureChange(const RigidFeatureChange&) = delete;
  RigidFeatureChange& operator=(const RigidFeatureChange&) = delete;

  // False when the model is not as the solver wants it.
  StepOutcome ChangeFaces(const std::set<int>& features, StepOutcome soFar);
  // By their old tags, what has left the body and come back as something new.
  const std::map<int, int>& GetReplacedEntities() const { return replacedEntities_; }

 private:
  // On the alternate body that the host edits in place of the feature's.
  struct Alternate {
    int feature = 0;
    int mappingData = 0;
  };

  // Features come back as their tool bodies.
  bool SetUpReintegration(int feature);
  QORBody CopyToolBody(int feature) const;
  MappingData* FindMappingData(int feature) const;
  void CallRemakeCallbacks();

  // Features go, and are made anew. [RigidFeatureRecreation.cpp]
  int RemoveFeaturesAndChangeFaces(int previousError, QOR::ResultType& result);
  std::vector<int> GetFeaturesThatMustGo() const;  // by the host's word, of those that this change meets
  std::vector<int> ChooseFeaturesToRemove(bool isFirstTry, const std::set<int>& removed) const;
  std::vector<int> DetermineAffectedRigidFeatures() const;
  bool FindFeaturesByIdentifier(std::vector<int>& features) const;
  bool ValidateModelAfterRemoveRigidFeatures(const std::vector<std::vector<int>>& groups,
                                             const std::set<int>& removedFaces, const std::set<int>& keptFaces) const;
  bool DoMergedFacesMoveAlike(const std::vector<int>& faces) const;

  // The change itself, by the update method of the host. Answers 0 or an error. [RigidFeatureLumps.cpp]
  int UpdateModelByFaceChange();
  int ChangeFacesOnce(CutAndPaster* lumps);
  int ChangeFacesBetweenLumps();
  void AppendLumpUpdateRecords(const std::vector<CutAndPasteLump>& lumps);

  UpdateManager& update_;
  RunningEdit& edit_;
  Interaction& interaction_;
  FaceChanger& changer_;
  OperationsManager& operations_;
  std::map<int, QORBody> toolBodies_;  // copies, by feature
  std::map<int, Alternate> alternates_;
  std::vector<MappingData*> mappings_;
  std::map<int, int> replacedEntities_;
};

}  // namespace VOVERAD019
