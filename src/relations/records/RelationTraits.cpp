/*
 * Answers what holds for a relation type from a constant table that is built at compile time.
 * Lookup is by plain index, so the rows must stand in the numeric order of the types. A field that
 * a row does not name keeps its default from the header, so a short row such as that of the
 * midpoint says that nothing else is set for the type. Types outside the table share one fallback
 * row, and callers get a reference in either case, with nothing to free.
 */
#include "relations/records/RelationTraits.h"

#include <array>
#include <iterator>
#include <limits>

#include "common/TypeTable.h"

namespace VOVERAD019 {
namespace {

// The lambda runs at once, which keeps the short names for the enums out of the rest of the file.
constexpr auto kRelationTraits = [] {
  using enum QOR::RelationType;
  using Value = RelationTraits::Value;
  using Gap = RelationTraits::Gap;
  using Third = RelationTraits::Third;
  using Category = FoundCategory;
  // The array takes its length from the rows, so a forgotten row makes it shorter instead of
  // leaving a zeroed one at the end. Within a row the fields must follow the order of their
  // declaration. The soft ranks here run without a gap from 7 for coincident, over symmetric,
  // offset and tangent, to 11 for perpendicular, so a type put between two of them means
  // renumbering.
  return std::to_array<RelationTraits>({
      {.type = RelationTypeDistance,
       .references = 2,
       .value = Value::Length,
       .gap = Gap::Value,
       .keepsHelpData = true,
       .category = Category::Distance},
      {.type = RelationTypeDirectedDistance,
       .references = 3,
       .third = Third::Direction,
       .value = Value::Length,
       .gap = Gap::Value,
       .keepsHelpData = true,
       .category = Category::Distance},
      {.type = RelationTypeAngle, .references = 2, .value = Value::Angle},
      {.type = RelationTypePlanarAngle,
       .references = 3,
       .third = Third::Direction,
       .value = Value::Angle,
       .tiesDirections = true},
      {.type = RelationTypeHalfAngle, .references = 1, .value = Value::Angle},
      {.type = RelationTypeRadius, .references = 1, .value = Value::Length},
      {.type = RelationTypeMinorRadius, .references = 1, .value = Value::Length},
      {.type = RelationTypeEqualRadius, .references = 2, .foundEnds = 2},
      {.type = RelationTypeSimilar, .references = 2, .foundEnds = 2, .isShared = true, .isOneForClusters = true},
      {.type = RelationTypeParallel,
       .references = 2,
       .tiesDirections = true,
       .foundEnds = 2,
       .isShared = true,
       .isOneForClusters = true},
      {.type = RelationTypePerpendicular, .references = 2, .foundEnds = 2, .isOneForClusters = true, .softRank = 11},
      {.type = RelationTypeCoincident,
       .references = 2,
       .gap = Gap::None,
       .keepsHelpData = true,
       .foundEnds = 2,
       .softRank = 7},
      {.type = RelationTypeConcentric,
       .references = 2,
       .gap = Gap::None,
       .tiesPlaces = true,
       .foundEnds = 2,
       .isShared = true,
       .isOneForClusters = true,
       .category = Category::Axis},
      {.type = RelationTypeTangent,
       .references = 2,
       .tiesPlaces = true,
       .keepsHelpData = true,
       .foundEnds = 2,
       .softRank = 10},
      {.type = RelationTypeSymmetric,
       .references = 3,
       .third = Third::Plane,
       .tiesPlaces = true,
       .tiesDirections = true,
       .foundEnds = 3,
       .isOneForClusters = true,
       .softRank = 8},
      {.type = RelationTypeCoPlanar,
       .references = 2,
       .gap = Gap::None,
       .tiesPlaces = true,
       .tiesDirections = true,
       .foundEnds = 2,
       .isShared = true,
       .isOneForClusters = true},
      {.type = RelationTypeCoPlaxis,
       .references = 3,
       .third = Third::Plane,
       .tiesPlaces = true,
       .foundEnds = 3,
       .isShared = true,
       .isOneForClusters = true,
       .category = Category::Axis},
      {.type = RelationTypeFixed,
       .references = 1,
       .takesMoreReferences = true,
       .foundEnds = 1,
       .category = Category::Fixed},
      {.type = RelationTypeRigid,
       .references = 1,
       .takesMoreReferences = true,
       .tiesPlaces = true,
       .tiesDirections = true,
       .movesAsOne = true,
       .foundEnds = 2},
      {.type = RelationTypeMidPoint, .references = 3},
      {.type = RelationTypeOffset,
       .references = 2,
       .takesMoreReferences = true,
       .value = Value::Length,
       .gap = Gap::Value,
       .tiesPlaces = true,
       .tiesDirections = true,
       .movesAsOne = true,
       .softRank = 9},
      {.type = RelationTypeEqualDirection, .references = 2, .keepsHelpData = true},
      {.type = RelationTypeEqualCurvature, .references = 2, .keepsHelpData = true},
      {.type = RelationTypeLength, .references = 1, .takesMoreReferences = true},
      {.type = RelationTypeScalable,
       .references = 1,
       .takesMoreReferences = true,
       .tiesPlaces = true,
       .movesAsOne = true},
      {.type = RelationTypeEqualLength, .references = 2, .takesMoreReferences = true},
      {.type = RelationTypeNormal, .references = 2, .keepsHelpData = true},
  });
}();

// Without this check a row out of place would still compile, and TraitsOf would quietly give one
// type the traits of another.
static_assert(HasRowForEachType(kRelationTraits), "a relation type has no row, or not in its place");

}  // namespace

const RelationTraits& TraitsOf(QOR::RelationType type) {
  // Static, because the caller gets a reference that must outlive the call. The largest possible
  // count makes a test for enough references fail for any real list.
  static constexpr RelationTraits kNone{.type = kNoRelationType, .references = std::numeric_limits<std::size_t>::max()};
  // Both bounds are needed before the index: kNoRelationType is -1 and fails the first, a value
  // equal to the number of rows fails the second.
  return type >= 0 && type < std::ssize(kRelationTraits) ? kRelationTraits[type] : kNone;
}

}  // namespace VOVERAD019
