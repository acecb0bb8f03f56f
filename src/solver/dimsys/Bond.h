#pragma once

#include <vector>

#include "host/Names.h"
#include "solver/dimsys/Node.h"

namespace VOVERAD019 {

class GNode;
class GeometryBase;
class RuleNode;
class TypedBond;

// One constraint between geometry nodes, or on one. Operations that a kind of bond does not have answer false.
class Bond : public Node {
 public:
  ~Bond() override;

  virtual const TypedBond* AsTypedBond() const { return nullptr; }  // itself, when it is one

  // Also false between fixed geometries and within one set.
  bool IsConfigured() override;
  std::string ToString() const override;

  virtual bool GetDType(DimSysDType& type) const;

  // The library reads value and rigidity when it evaluates. A value that is not rigid drives.
  virtual bool SetValue(double value);
  virtual bool GetValue(double& value) const;
  virtual bool SetRigid(bool rigid);
  virtual bool GetRigid(bool& rigid) const;

  // A geometry of the bond that the bond must not move; null for none.
  virtual bool SetCannotDriveGNode(GNode* node);
  virtual GNode* GetCannotDriveGNode() const;

  virtual bool HasHelpData() const { return false; }  // places, which a solve may change
  virtual std::string ToStringWithGeometries() const;

  // The nodes in the order given, which decides what the bond says; the geometries among them.
  const std::vector<GNode*>& GetGNodes() const { return nodes_; }
  std::vector<GeometryBase*> GetGeoms() const;
  GeometryBase* GetGeom(int index) const;  // null for a node that is no geometry

  // Those whose supports have been asked for.
  std::vector<GeometryBase*> GeomsHaveBeenProcessedForAddSupports() const;

  RuleNode* GetOwningRuleNode() const { return owningRuleNode_; }
  void SetOwningRuleNode(RuleNode* node) { owningRuleNode_ = node; }

  // Unknown outside the library.
  DimSysDNodeStatus GetDStatus() const;
  // False when nothing is known.
  bool UpdateInputStatus(QOR::SolveStatus& status) const;

 protected:
  Bond(DimSys& dimSys, std::vector<GNode*> nodes, void* quaSenNode = nullptr);

 private:
  const std::vector<GNode*> nodes_;
  RuleNode* owningRuleNode_ = nullptr;
};

}  // namespace VOVERAD019
