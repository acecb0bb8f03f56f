#include "configure/CurvePointConnections.h"

#include "configure/ConfigureConnectionArray.h"
#include "interaction/Reference.h"
#include "interaction/geometry/ControlPoint.h"
#include "interaction/geometry/InterpolationPoint.h"
#include "relations/Relation.h"
#include "solver/Solver.h"

namespace VOVERAD019 {
namespace {

int GetOwnerTag(const OwnedGeometry* point) {
  const Reference* const owner = point ? point->GetOwnerEntityReference() : nullptr;
  return owner ? owner->GetEntityTag() : 0;
}

}  // namespace

CurvePointConnection::CurvePointConnection(ConfigureConnectionType type, OwnedGeometry* point)
    : NewConfigureConnection(type), point_(point), ownerEntity_(GetOwnerTag(point)) {}

std::vector<int> CurvePointConnection::ConfigureConnectionGetAllFaces() const {
  return {ownerEntity_, point_->GetGeometryTag()};
}

// Also when the owner stands in for the one of a profile, as it does in an update.
std::vector<int> CurvePointConnection::ConfigureConnectionGetNextSteps(int entity, Interaction&) const {
  return entity == GetOwnerTag(point_) ? std::vector{point_->GetGeometryTag()} : std::vector<int>();
}

bool CurvePointConnection::ConfigureConnectionIsConfigured(Solver& solver) const {
  return solver.IsConfigured(RefDefPair{ownerEntity_, nullptr});
}

ConfigureConnectionControlPoint::ConfigureConnectionControlPoint(ControlPoint* point)
    : CurvePointConnection(ConfigureConnectionTypeControlPoint, point), controlPoint_(point) {}

void ConfigureConnectionControlPoint::CopyToArray(ConfigureConnectionArray& target) const {
  target.AddConfigureConnection(std::make_unique<ConfigureConnectionControlPoint>(*this));
}

ConfigureConnectionInterpolationPoint::ConfigureConnectionInterpolationPoint(InterpolationPoint* point)
    : CurvePointConnection(ConfigureConnectionTypeInterpolationPoint, point), interpolationPoint_(point) {}

void ConfigureConnectionInterpolationPoint::CopyToArray(ConfigureConnectionArray& target) const {
  target.AddConfigureConnection(std::make_unique<ConfigureConnectionInterpolationPoint>(*this));
}

}  // namespace VOVERAD019
