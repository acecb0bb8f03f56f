#pragma once

#include <vector>

#include "geometry/Xform.h"
#include "modelling/operations/Operation.h"
#include "solver/dimsys/DimSysEnums.h"

namespace VOVERAD019 {

class DimSys;
class GNode;

// Where a drag began, stands and goes. A step counts from the start, not from the step before.
template <class Value>
class DragSteps {
 public:
  explicit DragSteps(const Value& start) : start_(start), current_(start), new_(start) {}

  void Step(const Value& value) {
    current_ = new_;
    new_ = value;
  }
  void Reset() { current_ = new_ = start_; }

  const Value& GetStart() const { return start_; }
  const Value& GetCurrent() const { return current_; }  // before the last step
  const Value& GetNew() const { return new_; }

 private:
  const Value start_;
  Value current_;
  Value new_;
};

// A dimension of the constraint library that carries a drag, with the value that it had at first.
struct DragBond {
  Bond* bond = nullptr;
  double initialValue = 0;

  DragBond() = default;
  explicit DragBond(Bond* driving);
  void Drive(double amount) const;  // nothing without a bond
};

// Moves the selection as one rigid body. As a rule the library makes the bonds that carry the motion; otherwise the
// solve gets the motion as a transform of the group's drag set.
class DragOperation : public Operation {
 public:
  void AddSolverData(Solver& solver, bool allSuitMultipleRigidGroups) override;
  bool AddLateSolverData(Solver& solver) override;
  void GetSeedData(RefDefPairs& seeds) override;
  bool HasValidRigidGroups() const override { return rigidGroup_ != nullptr; }
  QOR::StepFaceType GetStepFaceType() const override;

 protected:
  explicit DragOperation(Interaction* interaction);

  // False when the library refuses the motion.
  virtual bool AddDesiredMotion(DimSys& dimSys, GNode* dragSet, std::vector<Bond*>& bonds) = 0;
  virtual void KeepBonds(const std::vector<Bond*>& bonds);
  DimSysTransformData MakeTransformData(const KernelMatrix& change, DimSysDragTransformation kind) const;
  // From where the mouse takes hold to where it is.
  DimSysTransformData MakeTranslationData(const DragSteps<Vec>& positions) const;

 private:
  bool TouchesPlacedPart(const Vec& position) const;
};

}  // namespace VOVERAD019
