// Which way the occurrences of a pattern follow each other, and whether they stand where it says. The line or edge that
// gives the direction may point the other way, and the host's spacing is positive all the same.

#include <array>
#include <map>

#include "adaptors/kernel/BXUtils.h"
#include "adaptors/kernel/KernelRecords.h"
#include "features/patterns/CircularPattern.h"
#include "features/patterns/RectangularPattern.h"
#include "geometry/AlignedBox.h"
#include "geometry/GeometryUtils.h"
#include "geometry/Rot.h"
#include "geometry/Tolerances.h"
#include "interaction/Reference.h"
#include "solver/geometry/GeometryData.h"

namespace VOVERAD019 {
namespace {

// With those below its members: by the member, and below that by the nested occurrence and its member. So copies have
// the same place, whatever is missing.
using Leaves = std::map<std::array<int, 3>, const Reference*>;

Leaves GetLeaves(const std::vector<Object*>& members) {
  Leaves leaves;
  for (int i = 0; i < std::ssize(members); ++i) {
    if (const auto* const reference = dynamic_cast<const Reference*>(members[i])) leaves[{i, 0, 0}] = reference;
    const auto* const child = dynamic_cast<const Pattern*>(members[i]);
    for (int nested = 0; child && nested < child->GetNestedOccurrenceCount(); ++nested) {
      const std::vector<Object*> below = child->GetNestedOccurrence(nested, false);
      for (int j = 0; j < std::ssize(below); ++j) {
        if (const auto* const reference = dynamic_cast<const Reference*>(below[j])) leaves[{i, nested, j}] = reference;
      }
    }
  }
  return leaves;
}

// Of what has no ends where it comes nearest to a point. So it goes with each move that leaves the point, and what it
// slides in itself does not show.
std::optional<Vec> FindMiddle(const Reference& reference, const Vec& point) {
  const int entity = reference.GetEntityTag();
  AlignedBox box;
  if (!entity) return std::nullopt;
  if (BXUtils().TopolGetBox(entity, box)) return (box.low + box.high) / 2;
  GeometryDefinition shape;
  switch (BXUtils().EntityGetGeometryDefinition(entity, shape)) {
    case EntityClass::Plane:
      return ProjectPointOnPlane(point, shape.position, shape.axis);
    case EntityClass::Line:
      return ProjectPointOnLine(point, shape.position, shape.axis);
    default:
      return shape.position;
  }
}

// How much of a shift shows: a plane may slide in itself, a cylinder along its axis. Free-form curves tell nothing.
Vec GetVisiblePart(const Vec& shift, const GeometryData& geometry) {
  const Vec along = geometry.GetDirection() * DotProduct(shift, geometry.GetDirection());
  switch (geometry.GetType()) {
    case QOR::GeometricFindGeometryTypePlane:
      return along;
    case QOR::GeometricFindGeometryTypeCylinder:
    case QOR::GeometricFindGeometryTypeCone:
    case QOR::GeometricFindGeometryTypeLine:
      return shift - along;
    case QOR::GeometricFindGeometryTypeTorus:
    case QOR::GeometricFindGeometryTypeSphere:
    case QOR::GeometricFindGeometryTypeCircle:
    case QOR::GeometricFindGeometryTypePoint:
    case QOR::GeometricFindGeometryTypeEllipse:
      return shift;
    default:
      return {};
  }
}

// Spacings may be rounded. What is shifted may stand off along that direction.
bool IsCopy(const GeometryData& seed, const Xform& transform, const GeometryData& copy, const Dir* shifted) {
  constexpr double kRounded = 1e-4;
  const GeometryData expected = seed.Transform(transform);
  if (expected.GetType() != copy.GetType()) return false;
  const bool isDirected = copy.HasAxis() || copy.GetType() == QOR::GeometricFindGeometryTypePlane;
  if (isDirected && CrossProduct(expected.GetDirection(), copy.GetDirection()).Length() > kRounded) return false;
  Vec gap = GetVisiblePart(copy.GetPosition() - expected.GetPosition(), copy);
  const Vec way = shifted ? GetVisiblePart(*shifted, copy) : Vec();
  if (way.Length() > kRounded) gap -= way * (DotProduct(gap, way) / way.SquaredLength());
  return gap.Length() <= LinearTolerance + kRounded * (expected.GetPosition() - seed.GetPosition()).Length();
}

}  // namespace

bool Pattern::IsInPlace() const {
  const auto* const grid = dynamic_cast<const RectangularPattern*>(this);
  Dir alongColumns;
  const bool canShift = grid && grid->GetYDir(alongColumns);
  std::map<std::array<int, 3>, std::pair<int, GeometryData>> seeds;
  for (int i = 0; i < GetOccurrenceCount(); ++i) {
    for (const auto& [place, leaf] : GetLeaves(GetOccurrence(i, false))) {
      const GeometryData geometry({leaf->GetEntityTag(), nullptr});
      const auto& [first, seed] = seeds.try_emplace(place, i, geometry).first->second;
      const bool isShifted = canShift && (i % grid->GetXCount() - first % grid->GetXCount()) % 2 != 0;
      Xform transform;
      if (first != i && !(GetTransformBetweenOccurrences(first, i, transform) &&
                          IsCopy(seed, transform, geometry, isShifted ? &alongColumns : nullptr))) {
        return false;
      }
    }
  }
  return true;
}

bool Pattern::IsReversed(int direction) const {
  std::optional<bool>& known = isReversed_[direction];
  if (!known) known = FindIsReversed(direction);
  return *known;
}

std::optional<Pattern::Neighbours> Pattern::FindNeighbours(const std::vector<int>& occurrences,
                                                           const Vec& still) const {
  Leaves first;
  int firstPlace = 0;
  for (int place = 0; place < std::ssize(occurrences); ++place) {
    if (IsOccurrenceMissing(occurrences[place])) continue;
    const Leaves leaves = GetLeaves(GetOccurrence(occurrences[place], true));
    for (const auto& [member, leaf] : leaves) {
      const auto copied = first.find(member);
      if (copied == first.end()) continue;
      const std::optional<Vec> from = FindMiddle(*copied->second, still), to = FindMiddle(*leaf, still);
      if (from && to) return Neighbours{place, place - firstPlace, *from, *to};
    }
    if (!first.empty()) continue;
    first = leaves;
    firstPlace = place;
  }
  return std::nullopt;
}

// Any row or column with two of them will do.
bool RectangularPattern::FindIsReversed(int axis) const {
  Dir direction;
  if (!GetGivenDirection(axis, direction)) return false;
  for (int line = 0; line < fields_.counts[1 - axis]; ++line) {
    std::vector<int> occurrences;
    for (int place = 0; place < fields_.counts[axis]; ++place) {
      occurrences.push_back(axis == 0 ? GetOccurrenceNum(place, line) : GetOccurrenceNum(line, place));
    }
    const std::optional<Neighbours> found = FindNeighbours(occurrences, {});
    if (found) return DotProduct(found->second - found->first, direction) * fields_.spacings[axis] < 0;
  }
  return false;
}

// Two that stand half a turn apart tell nothing: the next one does.
bool CircularPattern::FindIsReversed(int) const {
  Vec position;
  Dir direction;
  if (!GetGivenAxis(position, direction)) return false;
  std::vector<int> occurrences = Pattern::GetOccurrenceIndices();
  while (const std::optional<Neighbours> found = FindNeighbours(occurrences, position)) {
    const auto distanceAfter = [&](double angle) {
      return (position + Rot(direction, angle) * (found->first - position) - found->second).Length();
    };
    const double angle = found->steps * fields_.spacing, forwards = distanceAfter(angle), back = distanceAfter(-angle);
    if (!IsZeroLinear(forwards - back)) return back < forwards;
    occurrences[found->place] = -1;
  }
  return false;
}

}  // namespace VOVERAD019
