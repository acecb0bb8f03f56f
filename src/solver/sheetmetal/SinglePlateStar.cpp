/*
 * Places one plate of a wrap cut twice, folded and flat, and chains the flattening from plate to
 * plate, so a parent's star has to be built before its child's.
 */
#include "solver/sheetmetal/SinglePlateStar.h"

#include "solver/Solver.h"
#include "solver/nodes/RTNode.h"
#include "solver/sheetmetal/PlateStarLink.h"

namespace VOVERAD019 {

SinglePlateStar::SinglePlateStar(const PlateStarLink& link, const SinglePlateStar* parent)
    : Star(link.GetSolver()), centre_(std::make_unique<StarElement>(*this, nullptr, link.GetPlateFrame().GetLines())) {
  const Xform flattening = link.ComputeFlattening();
  // The link flattens against its own parent only, so what the parent went through is combined in.
  const Xform whole = parent ? Xform(parent->GetFlatteningTransform(), flattening) : flattening;
  flattened_ = std::make_unique<StarElement>(*this, &whole, link.GetUnrolledFrame().GetLines());
}

SinglePlateStar::~SinglePlateStar() = default;

Xform SinglePlateStar::GetFlatteningTransform() const { return Xform(flattened_->GetRTNode()->GetInitialXform()); }

}  // namespace VOVERAD019
