/*
 * Declares the step of an update that changes faces in groups of bodies and moves whole bodies,
 * with SolvedChanges as both its input and the place for its results.
 */
#pragma once

#include "update/UpdatePart.h"
#include "update/solved/SolvedChanges.h"

namespace VOVERAD019 {

class FaceChanger;
class OperationsManager;
struct HelpPoint;

// The change of faces, the heart of an update; and bodies that move as a whole.
class BodyUpdate : public UpdatePart {
 public:
  BodyUpdate(UpdateManager& update, RunningEdit& edit) : UpdatePart(update, edit) {}

  // Gives the outcome of the first group that failed. The entities in the changes may be mapped to
  // swept ones on the way, so they are not left as they came.
  StepOutcome ApplyFaceTransforms(OperationsManager& operations, SolvedChanges& changes);
  StepOutcome ApplyBodyTransforms(SolvedChanges& changes);

 private:
  StepOutcome ChangeGroup(const std::set<QORBody>& bodies, std::map<int, GeometryChangeForUpdate>& group,
                          ConfigureConnectionArray& connections, OperationsManager& operations, SolvedChanges& changes);
  // False if the changer cannot be set up.
  bool SetUpFaceChanger(FaceChanger& changer, std::map<int, GeometryChangeForUpdate>& group,
                        OperationsManager& operations, const SolvedChanges& changes);
  std::vector<HelpPoint> LocateDraggedEdges(const OperationsManager& operations) const;
  std::set<int> CollectFacesToChange(const FaceChanger& changer) const;
  void RecordFinishes(const FaceChanger& changer) const;
  std::set<int> CollectRigidFeaturesAffectedByFaceChange(const std::set<QORBody>& bodies,
                                                         const std::set<int>& faces) const;
};

}  // namespace VOVERAD019
