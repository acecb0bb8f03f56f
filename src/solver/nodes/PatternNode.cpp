/*
 * Keeps a pattern's spacing in step with the library: the geometry that gives the direction goes
 * in before the pattern that refers to it, and the value solved for replaces the stored one until
 * a roll back.
 */
#include "solver/nodes/PatternNode.h"

#include "solver/dimsys/DimSys.h"
#include "solver/geometry/GeometryBase.h"

namespace VOVERAD019 {

PatternNode* PatternNode::Create(DimSys& dimSys, DimSysPatternType type, GeometryBase* geometry, double spacing,
                                 bool isReversed) {
  return new PatternNode(dimSys, type, geometry, spacing, isReversed);
}

PatternNode::PatternNode(DimSys& dimSys, DimSysPatternType type, GeometryBase* geometry, double spacing,
                         bool isReversed)
    : GNode(dimSys), type_(type), geometry_(geometry), spacing_(spacing), isReversed_(isReversed) {}

PatternNode::~PatternNode() = default;

bool PatternNode::AddToQuaSen() {
  if (!CheckAndSetAddToQuaSenFlag() || DoesQuaSenNodeExist()) return DoesQuaSenNodeExist();
  geometry_->AddToQuaSen();
  return SetQuaSenNode(GetDimSys().AddPattern(this, geometry_, type_));
}

void PatternNode::BackupNodeData() {
  // A backup that exists is kept. With 10 saved, a solve that gives 12 and a second backup, the
  // roll back still returns to 10.
  if (!backup_) backup_ = spacing_;
}

void PatternNode::UpdateFromQuaSen() { spacing_ = GetValue(); }

// The transitions stay.
void PatternNode::RollToInitial() {
  if (backup_) spacing_ = *backup_;
  backup_.reset();
}

std::string PatternNode::ToString() const { return "PatternNode"; }

bool PatternNode::GetGType(DimSysGType&) const { return false; }

double PatternNode::GetValue() const { return DoesQuaSenNodeExist() ? GetDimSys().GetPatternValue(this) : 0; }

}  // namespace VOVERAD019
