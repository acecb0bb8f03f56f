/*
 * Ties two geometries together as members of a pattern, and gives them to the library as a
 * dimension that refers to the pattern node.
 */
#include "solver/nodes/PatternConstraint.h"

#include "solver/dimsys/DimSys.h"
#include "solver/geometry/GeometryBase.h"
#include "solver/nodes/PatternNode.h"

namespace VOVERAD019 {

PatternConstraint* PatternConstraint::Create(DimSys& dimSys, PatternNode* pattern, int steps,
                                             const std::vector<GeometryBase*>& geometries) {
  // AddToQuaSen uses exactly the first and second node, so any other count gives null, which
  // callers have to expect.
  if (geometries.size() != 2) return nullptr;
  return new PatternConstraint(dimSys, pattern, steps, {geometries.begin(), geometries.end()});
}

PatternConstraint::PatternConstraint(DimSys& dimSys, PatternNode* pattern, int steps, std::vector<GNode*> nodes)
    : Bond(dimSys, std::move(nodes)), pattern_(pattern), steps_(steps) {}

PatternConstraint::~PatternConstraint() = default;

bool PatternConstraint::AddToQuaSen() {
  if (!CheckAndSetAddToQuaSenFlag() || DoesQuaSenNodeExist()) return DoesQuaSenNodeExist();
  // Both geometries go in before the dimension that names them.
  for (GNode* node : GetGNodes()) node->AddToQuaSen();
  return SetQuaSenNode(GetDimSys().AddDimension(this, GetGNodes()[0], GetGNodes()[1], pattern_));
}

std::string PatternConstraint::ToString() const { return "PatternConstraint"; }

bool PatternConstraint::GetDType(DimSysDType& type) const {
  type = DimSysDTypePatterned;
  return true;
}

// Asked of the pattern each time, so pattern_ must not be null here.
DimSysPatternType PatternConstraint::GetPatternType() const { return pattern_->GetPatternType(); }

}  // namespace VOVERAD019
