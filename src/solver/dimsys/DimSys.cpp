/*
 * Keeps the nodes and does the work that is the same whatever library lies behind the virtual
 * operations.
 */
#include "solver/dimsys/DimSys.h"

#include <algorithm>

#include "solver/geometry/GLine.h"
#include "solver/geometry/GPlane.h"
#include "solver/nodes/RuleNode.h"

namespace VOVERAD019 {

DimSys::DimSys() = default;

DimSys::~DimSys() {
  // Each reset empties its slot before deleting, so a node that calls ForgetNode as it ends finds
  // the list still there and releases null.
  for (std::unique_ptr<Node>& node : nodes_) node.reset();
}

// The id is the index plus one: the third node gets 3 and lies at 2. Slots are not erased, since
// that would shift the ids after them.
unsigned DimSys::AddNode(Node* node) {
  nodes_.emplace_back(node);
  return static_cast<unsigned>(nodes_.size());
}

// Releases without deleting, because the node is already ending.
void DimSys::ForgetNode(const Node& node) { nodes_[node.GetCreationId() - 1].release(); }

GPlane* DimSys::CreatePlane(const Vec& position, const Dir& normal) { return GPlane::Create(*this, position, normal); }

std::vector<GeometryBase*> DimSys::GenerateFixedBaseAxisLines() {
  std::vector<GeometryBase*> lines;
  for (const Dir& direction : {GetXAxisDir(), GetYAxisDir(), GetZAxisDir()}) {
    GLine* line = GLine::Create(*this, Vec::Origin(), direction);
    line->AddToQuaSen();
    line->Fix(true);
    lines.push_back(line);
  }
  return lines;
}

bool DimSys::IsRuleExcited(const RuleNode* node) const {
  // One group reached in full is enough. An empty group counts as reached.
  return std::ranges::any_of(node->GetGNodeArrays(), [](const std::vector<GNode*>& group) {
    return std::ranges::all_of(group, &GNode::IsReached);
  });
}

bool DimSys::GetTransform(const GNode* node, Xform& change, double* radiusChange, double* minorRadiusChange) const {
  const Transition transition = GetTransition(node);
  // The outputs then keep what the caller put in them.
  if (!transition.kind) return false;
  change.SetFromKernelTransform(transition.matrix);
  if (radiusChange) *radiusChange = transition.radiusChange;
  if (minorRadiusChange) *minorRadiusChange = transition.minorRadiusChange;
  return true;
}

}  // namespace VOVERAD019
