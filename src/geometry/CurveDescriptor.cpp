/*
 * Compares and moves a curve definition whose kind is known only at run time. The variant picks
 * the matching AreEqual overload, and the offset curve's overload builds on those for its possible
 * bases. Transform hands the work to the definition held, and an empty descriptor stays empty.
 */
#include "geometry/CurveDescriptor.h"

#include "geometry/Tolerances.h"

namespace VOVERAD019 {
namespace {

bool AreEqual(const std::monostate&, const std::monostate&) { return true; }
bool AreEqual(const BcurveDef& a, const BcurveDef& b) { return a == b; }
bool AreEqual(const ConicDef& a, const ConicDef& b) { return a.IsEqual(b); }
// Radii are compared in their given order, so an ellipse described with radii swapped and the
// reference direction turned to match counts as different.
bool AreEqual(const EllipseDefinition& a, const EllipseDefinition& b) {
  return IsEqualLinear(a.firstRadius, b.firstRadius) && IsEqualLinear(a.secondRadius, b.secondRadius) &&
         AreDirsEqual(a.axis, b.axis) && AreDirsEqual(a.refDirection, b.refDirection) &&
         ArePositionsCoincident(a.centre, b.centre);
}
bool AreEqual(const OffsetCurveDefinition& a, const OffsetCurveDefinition& b) {
  return a.baseClass == b.baseClass && a.side == b.side && IsEqualLinear(a.offset, b.offset) &&
         AreEqual(a.ellipse, b.ellipse) && a.conic.IsEqual(b.conic) && a.bcurve == b.bcurve;
}

}  // namespace

bool CurveDescriptor::operator==(const CurveDescriptor& other) const {
  const auto isSame = [&other](const auto& own) {
    // The pointer is null when the other descriptor holds another kind, which makes the two
    // unequal before any values are compared.
    const auto* const theirs = std::get_if<std::decay_t<decltype(own)>>(&other.definition_);
    return theirs && AreEqual(own, *theirs);
  };
  return std::visit(isSame, definition_);
}

void CurveDescriptor::Transform(const Xform& transform) {
  if (auto* const curve = std::get_if<BcurveDef>(&definition_)) curve->Transform(transform);
  if (auto* const curve = std::get_if<ConicDef>(&definition_)) curve->Transform(transform);
  // The ellipse, conic and B-curve are all moved, whichever of them baseClass selects; the radii,
  // offset and side keep their values.
  if (auto* const curve = std::get_if<OffsetCurveDefinition>(&definition_)) {
    curve->ellipse.centre = transform * curve->ellipse.centre;
    curve->ellipse.axis = transform * curve->ellipse.axis;
    curve->ellipse.refDirection = transform * curve->ellipse.refDirection;
    curve->conic.Transform(transform);
    curve->bcurve.Transform(transform);
  }
}

}  // namespace VOVERAD019
