/*
 * Narrows a list of pairs to those that may be related to a given pair, so that costly exact
 * checks run on few. For each type asked, a rule adds positions in the list, by place, by
 * direction or from the topology of a body, and these are merged in ascending order. If a type
 * cannot be narrowed there is no result, and the whole list has to be compared. The sorted places,
 * stacks and other helpers are built at first use and kept, so they hold as long as the list stays
 * the same.
 */
#include "relations/finder/PossiblePartners.h"

#include <algorithm>
#include <iterator>

#include "adaptors/kernel/BXUtils.h"
#include "relations/finder/CoplaxisFinder.h"
#include "relations/finder/GeometricFinderCache.h"
#include "relations/finder/GeometryComparison.h"
#include "relations/finder/RelationshipTypes.h"
#include "relations/finder/SymmetryFinder.h"
#include "relations/finder/TangentAtEdgeFinder.h"

namespace VOVERAD019 {
namespace {

bool IsSurface(const GeometryData& geometry) {
  // Told by exclusion: whatever is neither a curve nor like a point counts as a surface.
  return !IsCurveGeometryType(geometry.GetType()) && !IsPointLikeGeometryType(geometry.GetType());
}

bool IsLineOrCircle(const GeometryData& geometry) {
  return geometry.GetType() == QOR::GeometricFindGeometryTypeLine ||
         geometry.GetType() == QOR::GeometricFindGeometryTypeCircle;
}

// Both lists must be ascending without doubles, and so is the result: {1, 4} and {2, 4} give {1,
// 2, 4}.
void Merge(std::vector<int>& positions, std::vector<int> more) {
  if (positions.empty()) {
    positions = std::move(more);
    return;
  }
  std::vector<int> all;
  std::ranges::set_union(positions, more, std::back_inserter(all));
  positions = std::move(all);
}

}  // namespace

PossiblePartners::Pairs PossiblePartners::Get(const RefDefPair& pair, const FindRelationshipTypes& types) {
  std::optional<Pairs> near = FindNear(pair, types);
  // No value means that nothing could be ruled out. An empty list is an answer: there are no
  // partners.
  return near ? std::move(*near) : pairs_;
}

// Collects the candidates of the types asked, adds what may be identical to the pair, and turns
// positions into pairs at the end. One type that cannot be narrowed makes the whole answer void,
// as any pair in the list could then be a partner.
std::optional<PossiblePartners::Pairs> PossiblePartners::FindNear(const RefDefPair& pair,
                                                                  const FindRelationshipTypes& types,
                                                                  const LeftOut& leftOut, bool isPlaneTold) {
  Found found{leftOut, isPlaneTold, {}};
  FindRelationshipTypes left = types;
  if (types[QOR::GeometricFindRelationshipTypeTangent] && IsLineOrCircle(GeometryOf(pair)) && !IsEdgeOfOnlyBody(pair)) {
    // They touch each other only in the plane of a circle, and other curves anywhere. No flat face tells that.
    left.reset(QOR::GeometricFindRelationshipTypeTangent).set(QOR::GeometricFindRelationshipTypeLiesOnPlane);
    // A circle needs the curves that lie in its plane, so both directions of the search are wanted
    // here.
    found.isPlaneTold = false;
    // Assigned, not merged, which is right while nothing else has been found.
    found.positions = GetFreeCurves();
  }
  for (int type = 0; type < QOR::GeometricFindRelationshipTypeMax; ++type) {
    if (left[type] && !AddPartners(pair, Type{type}, found)) return std::nullopt;
  }
  // Without any type the result stays empty; the pair itself is not added either.
  if (types.any()) AddPossibleClass(pair, found);
  Pairs possible;
  for (const int position : found.positions) {
    // Checked once more because some rules, such as those for perpendicular or touching geometry,
    // do not look at what is left out.
    if (!leftOut.Has(position)) possible.push_back(pairs_[position]);
  }
  return possible;
}

// True means that the candidates of this type are complete, even if none was added. False means
// that the list cannot be narrowed for it.
bool PossiblePartners::AddPartners(const RefDefPair& pair, Type type, Found& found) {
  switch (type) {
    case QOR::GeometricFindRelationshipTypeIdentical:
    case QOR::GeometricFindRelationshipTypeSamePlane:
    case QOR::GeometricFindRelationshipTypeSameAxis:
    case QOR::GeometricFindRelationshipTypeSameCentre:
    case QOR::GeometricFindRelationshipTypeSameDirection:
      AddNear(GeometryOf(pair), type, found);
      return true;
    case QOR::GeometricFindRelationshipTypePerpendicular:
      AddPerpendicular(GeometryOf(pair), found);
      return true;
    case QOR::GeometricFindRelationshipTypeLiesOnPlane:
      AddWhatLiesOn(ParallelStacks::Of::Planes, GeometryOf(pair), found);
      return true;
    case QOR::GeometricFindRelationshipTypeLiesOnAxis:
      AddWhatLiesOn(ParallelStacks::Of::Axes, GeometryOf(pair), found);
      return true;
    case QOR::GeometricFindRelationshipTypeSymmetric:
      // The partner in a symmetry coincides with the mirrored pair, so each image is searched for
      // as if for identical geometry.
      for (const GeometryData& image : finder_.GetSymmetryFinder().GetImages(pair)) {
        AddNear(image, kIdentical, found);
      }
      return true;
    case QOR::GeometricFindRelationshipTypeCoplaxis:
      // Without references there is nothing to add and the answer is complete. With them any pair
      // may take part.
      return !finder_.GetCoplaxisFinder().HasReferences();
    case QOR::GeometricFindRelationshipTypeTangent:
      if (IsEdgeOfOnlyBody(pair)) {
        AddTangentEdges(pair, found);
        return true;
      }
      // Faces of one body are tangent at edges, or not at all.
      return IsFaceOfOnlyBody(pair) || AddTouchingSurfaces(GeometryOf(pair), found);
    case QOR::GeometricFindRelationshipTypeTangentAtEdge:
      AddTangentAtEdge(pair, found);
      return true;
    case QOR::GeometricFindRelationshipTypeOffset:
      return AddAtOffset(GeometryOf(pair), found);
    default:
      // A type without a rule here falls back to comparing with the whole list.
      return false;
  }
}

void PossiblePartners::AddNear(const GeometryData& geometry, Type type, Found& found) {
  // Made once for each type. It refers to the list of pairs instead of copying it.
  const auto sorted = sorted_.try_emplace(type, finder_.GetFoundData(), pairs_, type).first;
  Merge(found.positions, sorted->second.FindNear(geometry, found.leftOut));
}

void PossiblePartners::AddPerpendicular(const GeometryData& geometry, Found& found) {
  // Directions and types are copied out once, as each search goes through the whole list.
  if (directions_.empty()) {
    for (const RefDefPair& pair : pairs_) {
      directions_.emplace_back(GeometryOf(pair).GetDirection(), GeometryOf(pair).GetType());
    }
  }
  Positions perpendicular;
  for (std::size_t i = 0; i < directions_.size(); ++i) {
    const auto& [direction, type] = directions_[i];
    // The type checked is that of the other geometry. Going by index keeps the positions ascending
    // for the merge.
    if (AreDirsPerpendicular(direction, geometry.GetDirection()) && finder_.IsFindEnabled(type, kPerpendicular)) {
      perpendicular.push_back(static_cast<int>(i));
    }
  }
  Merge(found.positions, std::move(perpendicular));
}

// Round things at an offset share their axis or centre. Planes and lines may be anywhere.
bool PossiblePartners::AddAtOffset(const GeometryData& geometry, Found& found) {
  const QOR::GeometricFindGeometryType kind = geometry.GetType();
  // With no shared axis or centre to go by, these cannot be narrowed.
  if (kind == QOR::GeometricFindGeometryTypePlane || kind == QOR::GeometricFindGeometryTypeLine) return false;
  const bool isSphere = kind == QOR::GeometricFindGeometryTypeSphere;
  AddNear(geometry,
          isSphere ? QOR::GeometricFindRelationshipTypeSameCentre : QOR::GeometricFindRelationshipTypeSameAxis, found);
  return true;
}

// All that can be identical to it. Where its class is known, or identical geometry makes none, that is itself.
void PossiblePartners::AddPossibleClass(const RefDefPair& pair, Found& found) {
  // While the class is still open, everything at the same place is taken in.
  if (finder_.IsFindEnabled(GeometryOf(pair).GetType(), kIdentical) &&
      !finder_.IsRefDefPairCompletedForRelationshipType(pair, kIdentical)) {
    return AddNear(GeometryOf(pair), kIdentical, found);
  }
  // If the pair is already among the positions, the map below need not be built.
  if (std::ranges::any_of(found.positions, [&](int position) { return pairs_[position] == pair; })) return;
  if (positionOf_.empty()) {
    // If a pair were in the list twice, the first position would stay.
    for (std::size_t i = 0; i < pairs_.size(); ++i) positionOf_.emplace(pairs_[i], static_cast<int>(i));
  }
  // A pair that is not in the list has no position, and nothing is added.
  if (const auto own = positionOf_.find(pair); own != positionOf_.end()) Merge(found.positions, {own->second});
}

void PossiblePartners::AddWhatLiesOn(ParallelStacks::Of kind, const GeometryData& geometry, Found& found) {
  auto stacks = stacks_.find(kind);
  if (stacks == stacks_.end()) {
    ParallelStacks::Geometries geometries;
    // The stacks keep references to geometry held by the cache, so that data has to stay where it
    // is while they are used.
    for (const RefDefPair& pair : pairs_) geometries.emplace_back(GeometryOf(pair));
    stacks = stacks_.try_emplace(kind, kind, std::move(geometries)).first;
  }
  // For planes the search for what lies on the geometry is skipped when the caller has told the
  // plane. Axes are searched both ways regardless.
  const bool withLying = kind == ParallelStacks::Of::Axes || !found.isPlaneTold;
  Merge(found.positions, stacks->second.Find(geometry, withLying, found.leftOut));
}

const PossiblePartners::Positions& PossiblePartners::GetFreeCurves() {
  // The optional tells a list that was not made yet from one that was made and is empty, so a list
  // without such curves is gone through once.
  if (!freeCurves_) {
    freeCurves_.emplace();
    for (std::size_t i = 0; i < pairs_.size(); ++i) {
      const GeometryData& geometry = GeometryOf(pairs_[i]);
      const bool isFree = IsCurveGeometryType(geometry.GetType()) && !IsLineOrCircle(geometry);
      if (isFree) freeCurves_->push_back(static_cast<int>(i));
    }
  }
  return *freeCurves_;
}

void PossiblePartners::AddTangentAtEdge(const RefDefPair& pair, Found& found) {
  // The tangent face may be next to another member of the class, so the members are asked in turn,
  // and whatever may be identical to a partner found is added too.
  for (const RefDefPair& member : GetPossibleClass(pair)) {
    for (const RefDefPair& partner : finder_.GetTangentAtEdgeFinder().GetTangentAtEdgeRefDefPairs(member)) {
      AddNear(GeometryOf(partner), kIdentical, found);
    }
  }
}

// Edges of one body touch where they have a vertex in common, or not at all.
void PossiblePartners::AddTangentEdges(const RefDefPair& pair, Found& found) {
  for (const RefDefPair& member : GetPossibleClass(pair)) {
    for (const int edge : BXUtils().EdgeGetAdjacentEdges(member.entity)) {
      // The neighbour need not be in the list itself. It gives the geometry by which identical
      // pairs in the list are found.
      const GeometryData& other = GeometryOf({edge, nullptr});
      // A common vertex is not enough: the curves must also have a tangent point.
      if (!finder_.FindTangentPointBetweenCurveGeometries(GeometryOf(member), other).empty()) {
        AddNear(other, kIdentical, found);
      }
    }
  }
}

// All that can be in one class with it.
PossiblePartners::Pairs PossiblePartners::GetPossibleClass(const RefDefPair& pair) {
  // A known class is taken as it is. If identical geometry is not looked for, the pair stands
  // alone. Otherwise the pairs at the same place are given, which may be more than the real class.
  const auto known = finder_.GetFoundData().GetFoundRelationships(pair, kIdentical);
  if (!known.empty()) return known.front()->GetMemberRefDefPairs();
  const GeometryData& geometry = GeometryOf(pair);
  if (!finder_.IsFindEnabled(geometry.GetType(), kIdentical)) return {pair};
  // Nothing is left out here, because a member that the caller leaves out may still lead to
  // partners.
  Found found;
  AddNear(geometry, kIdentical, found);
  Pairs members;
  for (const int position : found.positions) members.push_back(pairs_[position]);
  return members;
}

// Surfaces touch each other anywhere, but no curves, and no plane touches another one.
bool PossiblePartners::AddTouchingSurfaces(const GeometryData& geometry, Found& found) {
  if (!IsSurface(geometry)) return false;
  const bool isPlane = geometry.GetType() == QOR::GeometricFindGeometryTypePlane;
  // Two lists are kept. Among five planes and three cylinders, a plane gets the three cylinders
  // and a cylinder gets all eight, itself included.
  std::optional<Positions>& touching = isPlane ? roundSurfaces_ : surfaces_;
  if (!touching) {
    touching.emplace();
    for (std::size_t i = 0; i < pairs_.size(); ++i) {
      const GeometryData& other = GeometryOf(pairs_[i]);
      const bool canTouch = IsSurface(other) && !(isPlane && other.GetType() == QOR::GeometricFindGeometryTypePlane);
      if (canTouch) touching->push_back(static_cast<int>(i));
    }
  }
  // The place is not used, so this narrows by kind of geometry alone.
  Merge(found.positions, *touching);
  return true;
}

// Holds when the pair is a face without an instance and the surfaces of the list are faces of that
// same body. Curves and points in the list do not matter.
bool PossiblePartners::IsFaceOfOnlyBody(const RefDefPair& pair) {
  BXUtils kernel;
  if (pair.instance || !kernel.EntityIsFace(pair.entity)) return false;
  const QORBody body = finder_.GetBodyOfEntity(pair.entity);
  // The list is checked once, against the body of the first face that asks. A null body records
  // that the check failed, and later calls then answer no without repeating it.
  if (!onlyBody_) {
    const bool isOnly = std::ranges::all_of(pairs_, [&](const RefDefPair& other) {
      return !IsSurface(GeometryOf(other)) ||
             (!other.instance && kernel.EntityIsFace(other.entity) && finder_.GetBodyOfEntity(other.entity) == body);
    });
    onlyBody_ = isOnly ? body : QORBody();
  }
  return onlyBody_->IsNotNull() && *onlyBody_ == body;
}

// The same idea for edges, with the curves of the list in place of its surfaces. The body must
// also be a solid or a sheet.
bool PossiblePartners::IsEdgeOfOnlyBody(const RefDefPair& pair) {
  BXUtils kernel;
  if (pair.instance || !kernel.EntityIsEdge(pair.entity)) return false;
  const QORBody body = QORBody::QORBodyOfEntity(pair.entity);
  if (!onlyBodyOfEdges_) {
    const bool isOnly =
        (body.IsSolidBody() || body.IsSheetBody()) && std::ranges::all_of(pairs_, [&](const RefDefPair& other) {
          return !IsCurveGeometryType(GeometryOf(other).GetType()) ||
                 (!other.instance && kernel.EntityIsEdge(other.entity) &&
                  QORBody::QORBodyOfEntity(other.entity) == body);
        });
    // The outcome for the first edge is kept for later ones, with a null body for failure.
    onlyBodyOfEdges_ = isOnly ? body : QORBody();
  }
  return onlyBodyOfEdges_->IsNotNull() && *onlyBodyOfEdges_ == body;
}

const GeometryData& PossiblePartners::GeometryOf(const RefDefPair& pair) const {
  // The data is made on demand, so even this const method may add to the cache of the finder.
  return finder_.GetFoundData().GetOrCreateFoundRelationshipData(pair).GetGeometryData();
}

}  // namespace VOVERAD019
