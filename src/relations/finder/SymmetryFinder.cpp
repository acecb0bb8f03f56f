#include "relations/finder/SymmetryFinder.h"

#include <algorithm>

#include "adaptors/kernel/BXUtils.h"
#include "geometry/GeometryUtils.h"
#include "geometry/Tolerances.h"
#include "interaction/Instance.h"
#include "interaction/InteractionBase.h"
#include "interaction/Reference.h"
#include "relations/GeometricFindOptions.h"
#include "relations/finder/GeometricFinderCache.h"
#include "relations/finder/GeometryComparison.h"
#include "relations/finder/RelationQuery.h"
#include "relations/finder/RelationshipFinder.h"
#include "relations/finder/RelationshipTypes.h"

namespace VOVERAD019 {
namespace {

bool IsTyped(const GeometryData& geometry) { return geometry.GetType() < QOR::GeometricFindGeometryTypeMax; }

bool IsAlongAxis(const Dir& direction) {
  return std::ranges::any_of(std::array{Dir(1, 0, 0), Dir(0, 1, 0), Dir(0, 0, 1)},
                             [&direction](const Dir& axis) { return AreDirsParallel(direction, axis); });
}

AlignedBox UniteBoxes(const AlignedBox& a, const AlignedBox& b) {
  return {{std::min(a.low.x, b.low.x), std::min(a.low.y, b.low.y), std::min(a.low.z, b.low.z)},
          {std::max(a.high.x, b.high.x), std::max(a.high.y, b.high.y), std::max(a.high.z, b.high.z)}};
}

int GetSense(double distance) { return IsZeroLinear(distance) ? 0 : distance > 0 ? 1 : -1; }

}  // namespace

void GeometricFinder::SymmetryFinder::Initialise(const GeometricFindOptions& options) {
  planes_.clear();
  bodyInstances_.clear();
  seedSenses_.clear();
  Clear();
  if (!finder_.interaction_ || options.GetSymmetryPlanes().empty()) return;

  bool isAnyGlobal = false;
  for (const Reference* const reference : options.GetSymmetryPlanes()) {
    const RefDefPair pair = reference->GetRefDefPair();
    Plane& plane = planes_[pair] = {GeometryData(pair), GetSpace(pair), {}};
    plane.geometry.CalculateReferenceDirection();
    isAnyGlobal = isAnyGlobal || plane.space.isGlobal;
  }
  for (Instance* const instance : BaseOf(finder_.interaction_)->GetInstances()) {
    for (const QORBody& body : instance->GetQORPart().GetParentBodies()) bodyInstances_[body].push_back(instance);
  }
  const Pairs seeds = finder_.relationshipFinder_ ? finder_.relationshipFinder_->GetOperationSeedData() : Pairs();
  if (isAnyGlobal || seeds.empty()) return;
  for (const auto& [pair, plane] : planes_) {
    seedSenses_[pair] = ComputeSensesAboutSymmetryPlanes(seeds, {{pair, nullptr}}).front().sense;
  }
}

void GeometricFinder::SymmetryFinder::Clear() {
  images_.clear();
  openPlanes_.clear();
  from_ = to_ = fromInAnySpace_ = {};
}

GeometricFinder::Pairs GeometricFinder::SymmetryFinder::GetSymmetryPlanes() const {
  Pairs pairs;
  for (const auto& [pair, plane] : planes_) pairs.push_back(pair);
  return pairs;
}

GeometricFinder::SymmetryFinder::Space GeometricFinder::SymmetryFinder::GetSpace(const RefDefPair& pair) {
  if (!BaseOf(finder_.interaction_)->GetBXUtils().EntityIsValid(pair.entity)) return {};
  const QORBody body = finder_.GetBodyOfEntity(pair.entity);
  return {finder_.IsRefDefPairGlobal(pair), QORPart(finder_.interaction_, body, true)};
}

// The part is looked up only when a plane lies in one.
std::vector<const std::pair<const RefDefPair, GeometricFinder::SymmetryFinder::Plane>*>
GeometricFinder::SymmetryFinder::GetPlanesWith(const RefDefPair& pair) {
  const bool isGlobal = finder_.IsRefDefPairGlobal(pair);
  std::optional<QORPart> part;
  std::vector<const std::pair<const RefDefPair, Plane>*> planes;
  for (const auto& entry : planes_) {
    const Space& space = entry.second.space;
    if (space.isGlobal != isGlobal) continue;
    if (!isGlobal && !part) part = GetSpace(pair).part;
    if (isGlobal || space.part == *part) planes.push_back(&entry);
  }
  return planes;
}

// As it is seen in the instance: a plane of the assembly from the part, a plane of the part from the assembly.
const GeometryData& GeometricFinder::SymmetryFinder::GetPlane(const SymmetryPlaneDefPair& definition) {
  const auto& [pair, instance] = definition;
  Plane& plane = planes_[pair];
  if (!instance) return plane.geometry;
  const auto seen = plane.seenInInstances.find(instance);
  if (seen != plane.seenInInstances.end()) return seen->second;
  const Xform& placement = instance->GetXform();
  return plane.seenInInstances[instance] =
             plane.geometry.Transform(plane.space.isGlobal ? placement.Inverse() : placement);
}

bool GeometricFinder::SymmetryFinder::LieAllPlanesWith(const RefDefPair& pair) {
  return GetPlanesWith(pair).size() == planes_.size();
}

std::vector<GeometryData> GeometricFinder::SymmetryFinder::GetImages(const RefDefPair& pair) {
  const FoundRelationshipData& record = finder_.cache_->GetOrCreateFoundRelationshipData(pair);
  std::vector<GeometryData> images;
  if (!IsTyped(record.GetGeometryData())) return images;
  for (const auto* const plane : GetPlanesWith(pair)) {
    if (!record.IsSymmetryPartnerCompleted(plane->first)) {
      images.push_back(record.GetGeometryData().Mirror(plane->second.geometry));
    }
  }
  return images;
}

// One space.

void GeometricFinder::SymmetryFinder::SetupFromGeometry(const RefDefPair& from, const FoundRelationshipData* record) {
  if (from == from_.GetRefDefPair()) return;
  if (!record) record = &finder_.cache_->GetOrCreateFoundRelationshipData(from);
  from_ = record->GetGeometryData();
  to_ = {};
  images_.clear();
  if (planes_.empty() || !IsTyped(from_) || !finder_.desiredTypes_[kSymmetric] ||
      record->IsRelationshipTypeCompleted(kSymmetric) || !finder_.IsFindEnabled(from_.GetType(), kSymmetric)) {
    return;
  }
  for (const auto* const plane : GetPlanesWith(from)) {
    if (!record->IsSymmetryPartnerCompleted(plane->first)) {
      images_[plane->first] = from_.Mirror(plane->second.geometry);
    }
  }
}

void GeometricFinder::SymmetryFinder::SetupFromAndToGeometries(const RefDefPair& from,
                                                               const FoundRelationshipData* fromRecord,
                                                               const RefDefPair& to,
                                                               const FoundRelationshipData* toRecord) {
  SetupFromGeometry(from, fromRecord);
  if (to == to_.GetRefDefPair()) return;
  if (!toRecord) toRecord = &finder_.cache_->GetOrCreateFoundRelationshipData(to);
  to_ = toRecord->GetGeometryData();
  openPlanes_.clear();
  for (const auto& [pair, image] : images_) {
    if (!toRecord->IsSymmetryPartnerCompleted(pair)) openPlanes_.insert(pair);
  }
}

std::vector<std::pair<RefDefPair, bool>> GeometricFinder::SymmetryFinder::FindSymmetryInSameSpace(
    const GeometryData& from, const GeometryData& to) {
  SetupFromAndToGeometries(from.GetRefDefPair(), nullptr, to.GetRefDefPair(), nullptr);
  RelationQuery* const query = finder_.GetRelationQuery();
  std::vector<std::pair<RefDefPair, bool>> found;
  if (!query || !IsTyped(from_) || !IsTyped(to_)) return found;
  for (const RefDefPair& pair : openPlanes_) {
    const GeometryData& plane = planes_[pair].geometry;
    if (!IsSymmetryPossible(from_, to_, plane, &images_[pair])) continue;
    bool areGeometriesSymmetric = false;
    const bool isExact =
        query->DoSymmetricIsSatisfiedQuery(from_, to_, plane, false, &areGeometriesSymmetric).value_or(false);
    if (areGeometriesSymmetric) found.emplace_back(pair, isExact);
  }
  return found;
}

// Cheap. What coincides on the plane is identical, not symmetric, when the find looks for that too.
bool GeometricFinder::SymmetryFinder::IsSymmetryPossible(const GeometryData& from, const GeometryData& to,
                                                         const GeometryData& plane, const GeometryData* image) {
  if (finder_.IsFindEnabled(from.GetType(), kIdentical) && finder_.IsFindEnabled(to.GetType(), kIdentical)) {
    Interaction& interaction = *finder_.interaction_;
    const int a = from.GetRefDefPair().entity;
    const int b = to.GetRefDefPair().entity;
    if (from.GetRefDefPair() == to.GetRefDefPair()) {
      if (!BaseOf(interaction).GetBXUtils().EntityIsFaceEdgeOrVertex(a)) return false;
    } else if (from.HasCentre() && to.HasCentre()) {
      const bool areInProfiles = BaseOf(interaction).IsProfileEntity(a) && BaseOf(interaction).IsProfileEntity(b);
      if (!areInProfiles && ArePositionsCoincident(from.GetPosition(), to.GetPosition()) &&
          IsPointOnPlane(from.GetPosition(), plane.GetPosition(), plane.GetDirection())) {
        return false;
      }
    } else if (from.HasAxis() && to.HasAxis() &&
               AreLinesCoincident(from.GetPosition(), from.GetDirection(), to.GetPosition(), to.GetDirection()) &&
               IsLineInPlane(from.GetPosition(), from.GetDirection(), plane.GetPosition(), plane.GetDirection())) {
      return false;
    }
  }
  return !image || CompareGeometryData(*image, to).isIdentical;
}

// Any space.

// None when the planes and the entity do not all lie in one space.
const GeometricFinder::SymmetryFinder::Images& GeometricFinder::SymmetryFinder::GetImagesInAnySpace(
    const GeometryData& from) {
  if (!LieAllPlanesWith(from.GetRefDefPair())) {
    imagesInAnySpace_.clear();
    fromInAnySpace_ = {};
    return imagesInAnySpace_;
  }
  const bool isKnown = !imagesInAnySpace_.empty() && CompareGeometryData(from, fromInAnySpace_).isIdentical;
  if (isKnown) return imagesInAnySpace_;
  fromInAnySpace_ = from;
  for (const auto& [pair, plane] : planes_) imagesInAnySpace_[pair] = from.Mirror(plane.geometry);
  return imagesInAnySpace_;
}

std::vector<SymmetryPlaneDefPair> GeometricFinder::SymmetryFinder::GetPlanesBetween(const GeometryData& from,
                                                                                    const GeometryData& to) {
  const Space space = GetSpace(from.GetRefDefPair());
  std::vector<SymmetryPlaneDefPair> definitions;
  for (const auto& [pair, plane] : planes_) {
    if (plane.space.isGlobal == space.isGlobal && (space.isGlobal || plane.space.part == space.part)) {
      definitions.emplace_back(pair, nullptr);
    } else if (!space.isGlobal && plane.space.isGlobal) {
      const std::vector<QORBody>& bodies = space.part.GetParentBodies();
      if (bodies.empty()) continue;
      for (Instance* const instance : bodyInstances_[bodies.front()]) definitions.emplace_back(pair, instance);
    } else if (space.isGlobal && !plane.space.isGlobal && plane.space.part == space.part) {
      Instance* const instance = from.GetRefDefPair().instance;
      if (instance && instance == to.GetRefDefPair().instance) definitions.emplace_back(pair, instance);
    }
  }
  return definitions;
}

std::vector<SymmetryPlaneDefPair> GeometricFinder::SymmetryFinder::FindSymmetryInAnySpace(const GeometryData& from,
                                                                                          const GeometryData& to,
                                                                                          bool geometricOnly,
                                                                                          const PlaneSet& excluded) {
  RelationQuery* const query = finder_.GetRelationQuery();
  if (!query || from.GetType() != to.GetType()) return {};
  const Images& images = GetImagesInAnySpace(from);
  const auto isImage = [&](const SymmetryPlaneDefPair& definition) {
    if (excluded.contains(definition)) return false;
    const GeometryData& plane = GetPlane(definition);
    const auto image = images.find(definition.first);
    const bool isKnown = image != images.end();
    if (!IsSymmetryPossible(from, to, plane, isKnown ? &image->second : nullptr)) return false;
    if (!isKnown) return query->DoSymmetricIsSatisfiedQuery(from, to, plane, geometricOnly) == true;
    return geometricOnly || query->DoSymmetricTopologyTests(from, to, plane) == true;
  };
  std::vector<SymmetryPlaneDefPair> definitions = GetPlanesBetween(from, to);
  std::erase_if(definitions, [&](const SymmetryPlaneDefPair& definition) { return !isImage(definition); });
  return definitions;
}

// Sides.

std::vector<GeometricFinder::SymmetryFinder::Side> GeometricFinder::SymmetryFinder::ComputeSensesAboutSymmetryPlanes(
    const Pairs& seeds, const std::vector<SymmetryPlaneDefPair>& planes) {
  const bool areAligned = !seeds.empty() && !finder_.IsRefDefPairGlobal(seeds.front()) &&
                          std::ranges::all_of(planes, [this](const SymmetryPlaneDefPair& plane) {
                            return IsAlongAxis(GetPlane(plane).GetDirection());
                          });
  if (areAligned) return ComputeSidesOfAlignedPlanes(seeds, planes);
  std::vector<Side> sides;
  for (const SymmetryPlaneDefPair& plane : planes) sides.push_back(ComputeSide(seeds, GetPlane(plane)));
  return sides;
}

// One box serves all planes.
std::vector<GeometricFinder::SymmetryFinder::Side> GeometricFinder::SymmetryFinder::ComputeSidesOfAlignedPlanes(
    const Pairs& seeds, const std::vector<SymmetryPlaneDefPair>& planes) {
  const auto box = finder_.ComputeBoxOfRefDefPairs(seeds);
  if (!box) return std::vector<Side>(planes.size());
  std::vector<Side> sides;
  for (const SymmetryPlaneDefPair& definition : planes) {
    const GeometryData& plane = GetPlane(definition);
    const Vec centre = (box->first + box->second) * 0.5;
    const double distance = DotProduct(centre - plane.GetPosition(), plane.GetDirection());
    sides.push_back({GetSense(distance), std::abs(distance), (box->second - box->first).Length()});
  }
  return sides;
}

// The box along the plane, which is brought into the part of each seed.
GeometricFinder::SymmetryFinder::Side GeometricFinder::SymmetryFinder::ComputeSide(const Pairs& seeds,
                                                                                   const GeometryData& plane) {
  const Dir& normal = plane.GetDirection();
  const Dir across = plane.GetReferenceDirection() ? *plane.GetReferenceDirection() : GetPerpendicularDir(normal);
  BXUtils& kernel = BaseOf(finder_.interaction_)->GetBXUtils();
  std::optional<AlignedBox> all;
  double size = 0;
  for (const RefDefPair& seed : seeds) {
    const Xform toPart = seed.instance ? seed.instance->GetXform().Inverse() : Xform();
    AlignedBox box;
    if (!kernel.EntityIsFaceEdgeOrVertex(seed.entity) ||
        !kernel.TopolFindNonAlignedBox(seed.entity, 0, toPart * plane.GetPosition(), toPart * normal, toPart * across,
                                       box)) {
      continue;
    }
    size = std::max(size, (box.high - box.low).Length());
    all = all ? UniteBoxes(*all, box) : box;
  }
  if (!all) return {};
  const Vec centre = GetBoxCentre(*all);
  return {GetSense(centre.z), centre.Length(), size};
}

}  // namespace VOVERAD019
