#pragma once

#include <vector>

#include "geometry/Vec.h"
#include "host/Names.h"
#include "solver/dimsys/Node.h"

namespace VOVERAD019 {

class Bond;
class GNode;
struct DimSysRuleData;

// One rule for the library, or several that hold together or not at all. The library imposes rules by ascending
// priority and declines what is redundant or contradicts.
class RuleNode : public Node {
 public:
  // Each with one entry for each rule: its geometries, its type, its direction or axis.
  static RuleNode* Create(DimSys& dimSys, const std::vector<std::vector<GNode*>>& nodes,
                          const std::vector<DimSysRuleType>& types, const std::vector<Vec>& directions,
                          double c1Priority);
  // Around bonds that the caller has added; null without any.
  static RuleNode* Create(DimSys& dimSys, Bond* bond);
  static RuleNode* Create(DimSys& dimSys, const std::vector<Bond*>& bonds);
  ~RuleNode() override;

  DimSysNodeType GetDimSysNodeType() const override { return DimSysNodeTypeRule; }
  bool AddToQuaSen() override;
  bool IsConfigured() override;
  std::string ToString() const override;

  // A node of one rule keeps the last bond alone.
  void AddBond(Bond* bond);
  bool IsCompositeRuleNode() const { return types_.size() > 1 || bonds_.size() > 1; }

  const std::vector<std::vector<GNode*>>& GetGNodeArrays() const { return nodes_; }
  const std::vector<DimSysRuleType>& GetTypeArray() const { return types_; }
  const std::vector<Vec>& GetTranslateDirOrAxisArray() const { return directions_; }
  const std::vector<Bond*>& GetBondArray() const { return bonds_; }
  double GetC1Priority() const { return c1Priority_; }
  void SetC1Priority(double c1Priority);
  bool IsDemanded() const { return isDemanded_; }
  void SetIsDemanded(bool isDemanded) { isDemanded_ = isDemanded; }

  // Unknown outside the library.
  DimSysRuleStatus GetImposedStatus() const;
  DimSysDNodeStatus GetDStatus() const;
  std::string GetAbbreviatedStatusString() const;
  // False when nothing is known, which counts as not solved.
  bool UpdateInputStatus(QOR::SolveStatus& status) const;

  // The library's record of one rule. Adds the geometries to the library.
  static DimSysRuleData GetDimSysRuleData(const std::vector<GNode*>& nodes, DimSysRuleType type, const Vec& direction);

 private:
  RuleNode(DimSys& dimSys, const std::vector<std::vector<GNode*>>& nodes, const std::vector<DimSysRuleType>& types,
           const std::vector<Vec>& directions, double c1Priority);

  const std::vector<std::vector<GNode*>> nodes_;
  const std::vector<DimSysRuleType> types_;
  const std::vector<Vec> directions_;  // zero for rules without one
  std::vector<Bond*> bonds_;           // they know this node as their owner
  double c1Priority_;
  bool isDemanded_ = false;  // others go as far as they have to for it
};

}  // namespace VOVERAD019
