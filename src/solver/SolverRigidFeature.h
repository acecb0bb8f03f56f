#pragma once

#include <memory>
#include <vector>

#include "adaptors/kernel/QORBody.h"
#include "geometry/Vec.h"
#include "host/Names.h"

namespace VOVERAD019 {

class CoordinateSystem;
class EntityGroup;
class GeometryBase;
class Instance;
class Interaction;
class RigidFeatureCSys;
class Set;
class Solver;

// A feature that moves as a whole, with its coordinate system and the body that this ties to it. Nodes and group are
// the solver's.
class SolverRigidFeature {
 public:
  // Null for a feature of another kind, and for one that cannot be grouped. The unders may move with it.
  static std::unique_ptr<SolverRigidFeature> CreateSolverRigidFeature(Interaction& interaction, Solver& solver,
                                                                      int feature, bool includeUnders);
  ~SolverRigidFeature();

  int GetFeature() const { return feature_; }
  int GetUnder() const { return under_; }  // the face that it stands on, or 0
  bool GetUnders(std::vector<int>& unders) const;
  QORBody GetAuxiliaryBodyToTransform() const { return auxiliaryBody_; }  // its own, if it has one
  EntityGroup* GetEntityGroup() const { return group_; }                  // null when there was nothing to group
  Set* GetFeatureSet() const;                                             // null until the feature moves

  // The feature's own frame, and the one that keeps it upright on its under, which is made once.
  RigidFeatureCSys* GetRigidFeatureFCS() const { return fcs_.get(); }
  RigidFeatureCSys* GetRigidFeatureNCS() const { return ncs_.get(); }
  void MakeRigidFeatureNCS();

  // Null for an axis that it does not have. The axes are numbered X, Y, Z from 1; 4 is the origin on the under.
  GeometryBase* GetNCSAxis(int axis) const;  // of the system that sits on the under: X or Z
  // The origin writes the under's normal into the direction.
  GeometryBase* GetRuleAxisGeometry(int axis, Vec& direction, QOR::RuleType rule) const;

 private:
  SolverRigidFeature(Interaction& interaction, Solver& solver, int feature);

  bool MakeGroup(std::vector<int> entities, const CoordinateSystem* system);
  EntityGroup* MakeGroupInInstances(const std::vector<int>& entities, std::size_t ownCount,
                                    const CoordinateSystem& system, Instance* auxiliary);

  Interaction& interaction_;
  Solver& solver_;
  const int feature_;
  int under_ = 0;
  EntityGroup* group_ = nullptr;
  Instance* mainInstance_ = nullptr;  // where the group is, when the frame ties two instances
  QORBody auxiliaryBody_;
  std::unique_ptr<RigidFeatureCSys> fcs_;
  std::unique_ptr<RigidFeatureCSys> ncs_;
};

}  // namespace VOVERAD019
