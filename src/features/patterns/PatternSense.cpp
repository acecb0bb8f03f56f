// Which way the occurrences of a pattern follow each other, and whether they stand where it says. The line or edge that
// gives the direction may point the other way, and the host's spacing is positive all the same.

#include <algorithm>

#include "adaptors/kernel/BXUtils.h"
#include "adaptors/kernel/KernelRecords.h"
#include "features/patterns/CircularPattern.h"
#include "features/patterns/RectangularPattern.h"
#include "geometry/AlignedBox.h"
#include "geometry/Rot.h"
#include "geometry/Tolerances.h"
#include "interaction/Reference.h"
#include "solver/geometry/GeometryData.h"

namespace VOVERAD019 {
namespace {

// With those below its members, so that the same place in two occurrences holds copies.
std::vector<const Reference*> GetLeaves(const std::vector<Object*>& members) {
  std::vector<const Reference*> leaves;
  for (const Object* const member : members) {
    std::vector<Object*> below;
    if (const auto* const structure = dynamic_cast<const StructureObject*>(member)) {
      structure->GetAllLeafMembers(below, true);
      for (const Object* const leaf : below) leaves.push_back(dynamic_cast<const Reference*>(leaf));
    } else {
      leaves.push_back(dynamic_cast<const Reference*>(member));
    }
  }
  return leaves;
}

std::optional<Vec> FindMiddle(const Reference& reference) {
  AlignedBox box;
  if (!reference.GetEntityTag() || !BXUtils().TopolGetBox(reference.GetEntityTag(), box)) return std::nullopt;
  return (box.low + box.high) / 2;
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
  std::map<std::size_t, std::pair<int, GeometryData>> seeds;
  for (int i = 0; i < GetOccurrenceCount(); ++i) {
    const std::vector<const Reference*> leaves = GetLeaves(GetOccurrence(i, false));
    for (std::size_t place = 0; place < leaves.size(); ++place) {
      if (!leaves[place]) continue;
      const GeometryData geometry({leaves[place]->GetEntityTag(), nullptr});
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

std::optional<Pattern::Neighbours> Pattern::FindNeighbours(const std::vector<int>& occurrences) const {
  std::vector<const Reference*> first;
  int firstPlace = 0;
  for (int place = 0; place < std::ssize(occurrences); ++place) {
    if (IsOccurrenceMissing(occurrences[place])) continue;
    const std::vector<const Reference*> leaves = GetLeaves(GetOccurrence(occurrences[place], true));
    for (std::size_t i = 0; i < std::min(first.size(), leaves.size()); ++i) {
      if (!first[i] || !leaves[i]) continue;
      const std::optional<Vec> from = FindMiddle(*first[i]), to = FindMiddle(*leaves[i]);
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
    const std::optional<Neighbours> found = FindNeighbours(occurrences);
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
  while (const std::optional<Neighbours> found = FindNeighbours(occurrences)) {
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
