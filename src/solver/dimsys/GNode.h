#pragma once

#include <vector>

#include "host/Names.h"
#include "solver/dimsys/Node.h"
#include "solver/dimsys/Transitions.h"

namespace VOVERAD019 {

class DimSysGNodeUser;
class GeometryBase;

// What a geometry stands for in the solver's model of profiles and symmetries.
enum class GeometryPurpose : int {
  Ordinary,  // in its profile's plane, or the head of its equivalence class
  ProfilePlane,
  ClassAxis,  // the head of a same-axis class
  SymmetryPlane,
  CoplaxisOptionPlane,  // one that the find options name
  CoplaxisPlane,
  AnglePlane,  // of a planar angle about Z
  Other,
  TippingPoint,
};

// Whatever the library moves: geometries, rigid sets, relative transforms, patterns.
class GNode : public Node {
 public:
  ~GNode() override;

  DimSysNodeType GetDimSysNodeType() const override { return DimSysNodeTypeGNode; }
  virtual GeometryBase* AsGeometry() { return nullptr; }  // itself, when it is one
  // Takes the dependents out too.
  void RemoveFromQuaSen() override;
  bool IsConfigured() override;
  void RollToInitial() override;
  std::string ToString() const override;

  // False for a node without a geometry type.
  virtual bool GetGType(DimSysGType& type) const = 0;
  virtual void Fix(bool fix);
  // Asked while the library configures; false stops it.
  virtual bool AddSupports();
  virtual bool AddDirectConditions();

  // Nodes made on this one, and the constructions that use it, in the order of adding.
  void AddDependent(GNode* dependent) { dependents_.push_back(dependent); }
  virtual void AddUser(DimSysGNodeUser* user) { users_.push_back(user); }
  const std::vector<DimSysGNodeUser*>& GetUsers() const { return users_; }
  void ClearUsers() { users_.clear(); }

  void SetGeometryPurpose(GeometryPurpose purpose) { purpose_ = purpose; }
  GeometryPurpose GetGeometryPurpose() const { return purpose_; }
  void SetHasBeenProcessedForAddSupports() { isProcessedForAddSupports_ = true; }
  bool HasBeenProcessedForAddSupports() const { return isProcessedForAddSupports_; }

  // What the library says of it. False or 0 outside the library.
  bool IsFixed() const;
  bool GetGStatus(DimSysGNodeStatus& status) const;
  bool IsReached() const;
  DimSysFreedomExcitationStatus GetExcitationStatus() const;
  bool IsAbleToMove(bool* configured = nullptr);
  // False when nothing is known; makes the solve status bad when the node's is.
  bool UpdateInputStatus(QOR::SolveStatus& status) const;

  // How the last evaluation changed it; false outside the library.
  bool GetQuaSenChange(Transition& change);
  bool HasQuaSenChanged();  // since the first values, itself or with its set
  // How all evaluations since the first values did.
  Transition GetTotalTransitions();

 protected:
  explicit GNode(DimSys& dimSys, void* quaSenNode = nullptr);

  void ResetTransitions();

 private:
  void UpdateTransitions();

  std::vector<GNode*> dependents_;
  std::vector<DimSysGNodeUser*> users_;
  Transitions transitions_;
  unsigned evaluation_ = 0;  // the last one that was asked about
  bool isProcessedForAddSupports_ = false;
  GeometryPurpose purpose_{};
};

}  // namespace VOVERAD019
