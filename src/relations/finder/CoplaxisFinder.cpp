/*
 * Finds planes that contain the axes of a seed and a target and run along the direction of a named
 * reference. Initialise takes the references from the options, SetupFrom builds the planes of seed
 * and reference, SetupTo picks the references still to be tried for the target, and
 * FindCoplaxisBetween runs both setups and tests the target. Planes are numbered by their place in
 * planes_, and these indices hold until Clear, so all targets of one seed share them.
 */
#include "relations/finder/CoplaxisFinder.h"

#include <algorithm>

#include "geometry/GeometryUtils.h"
#include "interaction/Reference.h"
#include "relations/GeometricFindOptions.h"
#include "relations/finder/GeometricFinderCache.h"
#include "relations/finder/GeometryComparison.h"

namespace VOVERAD019 {
namespace {

bool IsAxisInPlane(const GeometryData& axis, const CanonicalPlane& plane) {
  return IsLineInPlane(axis.GetPosition(), axis.GetDirection(), plane.offset * plane.normal, plane.normal);
}

// An axis along z through (0, 2, 0) and the direction x give the plane y = 2. The two must not be
// parallel, or they would span no single plane.
CanonicalPlane GetPlaneAlong(const GeometryData& axis, const Dir& direction) {
  return MakeCanonicalPlane(axis.GetPosition(), GetNormalDir(axis.GetDirection(), direction));
}

}  // namespace

void GeometricFinder::CoplaxisFinder::Initialise() {
  references_.clear();
  for (const VOVERAD019::Reference* const reference : finder_.GetGeometricFindOptions()->GetCoplaxisReferences())
    references_.emplace_back(reference->GetRefDefPair());
  Clear();
}

void GeometricFinder::CoplaxisFinder::Clear() {
  from_ = to_ = GeometryData();
  planes_.clear();
  candidates_.clear();
  seedReferences_.clear();
}

void GeometricFinder::CoplaxisFinder::SetupFrom(const RefDefPair& pair, const FoundRelationshipData* record) {
  // Returning early for the same seed keeps its planes, and with them the indices given to earlier
  // targets.
  if (references_.empty() || pair == from_.GetRefDefPair()) return;
  Clear();
  if (!record) record = &finder_.GetFoundData().GetOrCreateFoundRelationshipData(pair);
  from_ = record->GetGeometryData();
  if (!from_.HasAxis()) return;
  for (const GeometryData& geometry : references_) {
    const RefDefPair& reference = geometry.GetRefDefPair();
    if (record->IsCoplaxisCompletedWith(reference) || !finder_.AreRefDefPairsInSameSpace(pair, reference)) continue;
    Reference usable{geometry, AreDirectionsParallel(from_, geometry), {}};
    // Gives the reference its one plane, which FindCoplaxisBetween later reads without checking
    // that there is one. A parallel reference gets planes only together with a target.
    if (!usable.isParallel) FindOrAddPlane(GetPlaneAlong(from_, geometry.GetDirection()), usable);
    seedReferences_.push_back(std::move(usable));
  }
}

void GeometricFinder::CoplaxisFinder::SetupTo(const RefDefPair& pair, const FoundRelationshipData* record) {
  if (references_.empty() || pair == to_.GetRefDefPair()) return;
  // The candidates point into seedReferences_, which therefore must not change while they are in
  // use.
  candidates_.clear();
  if (!record) record = &finder_.GetFoundData().GetOrCreateFoundRelationshipData(pair);
  to_ = record->GetGeometryData();
  if (!to_.HasAxis()) return;
  for (Reference& reference : seedReferences_) {
    const CoplaxisPlaneRecord* searched = nullptr;
    if (record->IsCoplaxisCompletedWith(reference.geometry.GetRefDefPair(), &searched)) continue;
    const auto holdsSeed = [this](const CanonicalPlane& plane) { return IsAxisInPlane(from_, plane); };
    // A reference already searched in some planes stays a candidate only if none of those planes
    // holds the seed's axis.
    if (!searched || std::ranges::none_of(searched->planes, holdsSeed)) candidates_.push_back(&reference);
  }
}

int GeometricFinder::CoplaxisFinder::FindOrAddPlane(const CanonicalPlane& plane, Reference& reference) {
  const auto known = std::ranges::find_if(
      planes_, [&](const Plane& candidate) { return CanonicalPlanesEqual(candidate.plane, plane); });
  // Taken before emplace_back, which may invalidate the iterator. With two planes known and no
  // match it is 2, the place of the new one.
  const int index = static_cast<int>(known - planes_.begin());
  Plane& found = known == planes_.end() ? planes_.emplace_back(Plane{plane, {}}) : *known;
  found.references.insert(reference.geometry.GetRefDefPair());
  reference.planes.insert(index);
  return index;
}

// Through the axes of seed and target; the reference is parallel to the seed, the target is not.
std::optional<CanonicalPlane> GeometricFinder::CoplaxisFinder::GetPlaneThroughAxes(
    const GeometryData& reference) const {
  const CanonicalPlane plane = GetPlaneAlong(to_, reference.GetDirection());
  // The plane is parallel to the seed's axis in any case, so this fails when the axis lies beside
  // it.
  if (!IsAxisInPlane(from_, plane)) return {};
  return plane;
}

std::vector<FoundRelationshipAuxInfo> GeometricFinder::CoplaxisFinder::FindCoplaxisBetween(const GeometryData& from,
                                                                                           const GeometryData& to) {
  SetupFrom(from.GetRefDefPair());
  SetupTo(to.GetRefDefPair());
  const bool areParallel = AreDirectionsParallel(from, to);
  // Several references can lead to the same plane; the set leaves one entry for it.
  std::set<int> indices;
  PairSet parallelReferences;
  for (Reference* const reference : candidates_) {
    if (!reference->isParallel) {
      const int index = *reference->planes.begin();
      if (IsAxisInPlane(to, planes_[index].plane)) indices.insert(index);
    } else if (areParallel) {
      parallelReferences.insert(reference->geometry.GetRefDefPair());
    } else if (const std::optional<CanonicalPlane> plane = GetPlaneThroughAxes(reference->geometry)) {
      indices.insert(FindOrAddPlane(*plane, *reference));
    }
  }

  std::vector<FoundRelationshipAuxInfo> found;
  const auto add = [&](int index, const GeometryData& geometry, const PairSet& references) {
    FoundRelationshipAuxInfo& info = found.emplace_back();
    info.type = QOR::GeometricFindRelationshipTypeCoplaxis;
    info.index = index;
    info.geometry = std::make_shared<GeometryData>(geometry);
    info.refDefPairSet = references;
  };
  // When all three directions are parallel, the reference does not pick out a plane. The seed's
  // own geometry is passed on instead, and -1 says that there is no entry in planes_.
  if (!parallelReferences.empty()) add(-1, from, parallelReferences);
  for (const int index : indices) {
    const Plane& plane = planes_[index];
    add(index, GeometryData::CreatePlane(plane.plane.normal, plane.plane.offset), plane.references);
  }
  return found;
}

}  // namespace VOVERAD019
