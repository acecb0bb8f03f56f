// New curves for edges that a solve has reshaped.

#include <optional>

#include "adaptors/kernel/BXUtils.h"
#include "geometry/EllipseDefinition.h"
#include "interaction/Interaction.h"
#include "sheetmetal/Profile.h"
#include "update/UpdateManager.h"
#include "update/drawings/ProfileCurves.h"
#include "update/solved/GeometryChangeForUpdate.h"

namespace VOVERAD019 {

// Makes replacement curves for profile edges out of the change that a solve has found for them.
// Each creating method makes its curve on the body of the edge and returns the new curve's tag, or
// 0 when there is none. Nothing here attaches the curve to its edge, so that is left to the
// caller. For offset curves the answer is 0 and no curve is made.
int UpdateManager::RegenerateOffsetCurve(int, const GeometryChangeForUpdate&, const QSNChangeStoreForOffsetCurves&) {
  return 0;
}

// Only the normal of the profile's plane is used. If no definition can be generated, the answer is
// 0 and the kernel is not asked to create anything.
int UpdateManager::CreateNewBcurveForProfileEdge(int edge, Profile& profile, const GeometryChangeForUpdate& change) {
  Vec position;
  Dir normal, xDirection;
  profile.GetPlaneDefinition(position, normal, xDirection);
  BXUtils& kernel = interaction_->GetBXUtils();
  std::optional<BcurveDef> curve = GenerateProfileBcurveDef(kernel, edge, normal, change.GetBcurveChangedData());
  const QORBody body = QORBody::QORBodyOfEntity(edge);
  // Has to precede the creation, which takes its shape from this definition.
  if (curve && curve->HasInterpolationPoints()) MoveInterpolationPoints(kernel, *curve);
  return curve ? kernel.BcurveCreate(*curve, &body) : 0;
}

// The change carries the whole new conic, so the old curve is not read.
int UpdateManager::CreateNewConicForProfileEdge(int edge, Profile&, const GeometryChangeForUpdate& change) {
  const QORBody body = QORBody::QORBodyOfEntity(edge);
  return interaction_->GetBXUtils().ConicCreate(change.GetConicChangedData(), &body);
}

int UpdateManager::CreateNewEllipseForProfileEdge(int edge, Profile&, const GeometryChangeForUpdate& change) {
  BXUtils& kernel = interaction_->GetBXUtils();
  EllipseDefinition ellipse;
  kernel.EllipseGetDefinition(kernel.EdgeGetCurve(edge), ellipse);
  const int kind = change.GetChange();
  // The kind is a set of bits, so both radii may change at once. The change holds differences: a
  // first radius of 8 with a change of 2 becomes 10.
  if (kind & GeometryChangeForUpdate::RadiusChanged) ellipse.firstRadius += change.GetRadius();
  if (kind & GeometryChangeForUpdate::MinorRadiusChanged) ellipse.secondRadius += change.GetRadiusMinor();
  const QORBody body = QORBody::QORBodyOfEntity(edge);
  const int curve = kernel.EllipseCreateFromDefinition(ellipse, &body);
  if (!curve || !(kind & GeometryChangeForUpdate::Moved)) return curve;
  if (kernel.GeometryTransform(curve, GetOrCreateBXTransform(change.GetTransform()))) return curve;
  // A curve that could not be moved is deleted, so that it does not stay behind in the body.
  kernel.EntityDelete(curve);
  return 0;
}

}  // namespace VOVERAD019
