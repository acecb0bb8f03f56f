/*
 * Takes a snapshot of each entity's geometry before an update and afterwards measures how far the
 * entity, or what it became, has moved from it. RecordEntityData stores the snapshots,
 * ProcessTrackingData adds the successors that the map data names, and BuildReport reads the
 * present shapes from the kernel and sorts the differences by size. The calls must come in that
 * order: without the second step, entities that were merged, split or replaced are compared only
 * under their old tags. GetShape reduces every kind of geometry to the same few values, so Compare
 * can treat before and after alike.
 */
#include "update/tracking/SmallChangeDetector.h"

#include <algorithm>
#include <cmath>

#include "adaptors/kernel/AlternateEntities.h"
#include "adaptors/kernel/BXUtils.h"
#include "adaptors/kernel/KernelRecords.h"
#include "geometry/GeometryUtils.h"
#include "geometry/Tolerances.h"
#include "host/StaticData.h"
#include "interaction/InteractionBase.h"
#include "solver/geometry/GeometryData.h"
#include "update/tracking/TrackingData.h"
#include "update/tracking/TrackingManager.h"

namespace VOVERAD019 {
namespace {

using QOR::SmallChangeData;
using QOR::SmallChangeReport;

// Each measure, with its count in the report and what it must exceed.
const struct {
  // Reads the same measure from a change, from the host's thresholds and from the report entry, so
  // one row serves all three.
  double SmallChangeData::*value;
  int SmallChangeReport::*count;
  // Used twice in BuildReport: as what a change must exceed to count at all, and as slack on top
  // of the host's threshold.
  double tolerance;
} kMeasures[] = {
    {&SmallChangeData::distance, &SmallChangeReport::distanceChangeCount, LinearTolerance},
    {&SmallChangeData::angle1, &SmallChangeReport::angle1ChangeCount, AngularTolerance},
    {&SmallChangeData::angle2, &SmallChangeReport::angle2ChangeCount, AngularTolerance},
    {&SmallChangeData::radius1, &SmallChangeReport::radius1ChangeCount, AngularTolerance},
    {&SmallChangeData::radius2, &SmallChangeReport::radius2ChangeCount, LinearTolerance},
    {&SmallChangeData::halfAngle, &SmallChangeReport::halfAngleChangeCount, LinearTolerance},
};

// Sets just the measures in the table; the tags are for the caller to fill in.
SmallChangeData NoChange() {
  SmallChangeData none;
  for (const auto& measure : kMeasures) none.*measure.value = 0;
  return none;
}

// The range test rests on the order of the enumerators: a kind inserted between Bsurface and
// BlendSurface is taken as free-form too.
bool IsFreeFormSurface(EntityClass kind) {
  return kind == EntityClass::Surface || (kind >= EntityClass::Bsurface && kind <= EntityClass::BlendSurface);
}

bool IsFreeFormCurve(EntityClass kind) {
  return kind == EntityClass::Curve || (kind >= EntityClass::Ellipse && kind <= EntityClass::TrimmedCurve);
}

}  // namespace

SmallChangeDetector::SmallChangeDetector(Interaction& interaction) : interaction_(interaction) {}
SmallChangeDetector::~SmallChangeDetector() = default;

// An entity recorded again keeps its first shape, so its change is measured over all updates since
// then and not just the last one.
void SmallChangeDetector::RecordEntityData(const std::set<int>& entities) {
  for (int entity : entities) {
    entity = GetAlternateOrSelf(entity);
    recorded_.push_back(entity);
    if (entities_.contains(entity)) continue;
    // An entity whose shape cannot be read gets no entry, though it is in recorded_; BuildReport
    // passes it. Recording it again tries once more.
    if (const std::optional<Shape> shape = GetShape(entity)) entities_[entity].shape = *shape;
  }
}

void SmallChangeDetector::ProcessTrackingData(TrackingManager& tracking) {
  // Also leaves the manager's pending data unconverted, since GetBrentaMapData would make a record
  // of each item.
  if (entities_.empty()) return;
  for (const auto& record : tracking.GetBrentaMapData()) {
    const QOR::TrackingDataType type = record->GetType();
    // Other types add no successors; BuildReport compares the entity with itself in any case.
    if (type != QOR::TrackingDataTypeMerged && type != QOR::TrackingDataTypeSplit &&
        type != QOR::TrackingDataTypeReplaced) {
      continue;
    }
    for (const int old : record->GetOldTags()) {
      const auto found = entities_.find(old);
      if (found == entities_.end()) continue;
      std::vector<int>& products = found->second.products;
      for (const int product : record->GetNewTags()) {
        // Several records may name the same product; listed twice, it would be counted twice in
        // the report.
        if (std::ranges::find(products, product) == products.end()) products.push_back(product);
      }
    }
  }
}

// Gives nothing for an entity that is no longer valid or whose geometry cannot be evaluated, and
// callers then leave it out. Free-form geometry has no defining axis or radius, so it is
// represented by one sample point and two directions there.
std::optional<SmallChangeDetector::Shape> SmallChangeDetector::GetShape(int entity) const {
  BXUtils& kernel = BaseOf(interaction_).GetBXUtils();
  if (!kernel.EntityIsValid(entity)) return std::nullopt;
  Shape shape;
  shape.kind = kernel.EntityGetGeometryClass(entity);
  if (IsFreeFormSurface(shape.kind)) {
    std::vector<Vec> corners;
    if (!kernel.FaceGetUVBoxPositions(entity, corners) || corners.empty()) return std::nullopt;
    // Before and after must be sampled at a matching place; the first corner of the parameter box
    // serves as that place.
    shape.position = corners.front();
    const bool isKnown =
        kernel.FaceEvaluateAtPosition(entity, shape.position, &shape.direction, &shape.secondDirection);
    return isKnown ? std::optional(shape) : std::nullopt;
  }
  if (IsFreeFormCurve(shape.kind)) {
    const std::vector<Vec> ends = kernel.EdgeGetVertexPoints(entity);
    // An edge without exactly two end points, such as a closed one, has no start to compare and is
    // not followed.
    if (ends.size() != 2) return std::nullopt;
    shape.position = ends.front();
    const bool isKnown =
        kernel.EdgeEvaluateCurvatureAtPosition(entity, shape.position, shape.direction, shape.secondDirection);
    return isKnown ? std::optional(shape) : std::nullopt;
  }
  GeometryDefinition definition;
  if (kernel.EntityGetGeometryDefinition(entity, definition) == EntityClass::None) return std::nullopt;
  shape.position = definition.position;
  shape.direction = definition.axis;
  shape.radius = definition.radius;
  shape.minorRadius = definition.minorRadius;
  shape.halfAngle = definition.halfAngle;
  // The apex does not depend on where along the cone the definition is placed, so it is the
  // position to compare.
  if (shape.kind == EntityClass::Cone) GeometryData({entity, nullptr}).GetConeApex(shape.position);
  return shape;
}

// By how much each measure has changed.
SmallChangeData SmallChangeDetector::Compare(const Shape& before, const Shape& after) {
  // Measures that do not apply to the kind stay 0 and so never pass a tolerance. The kind is read
  // from the shape before; BuildReport makes sure that both are the same.
  SmallChangeData change = NoChange();
  const bool isParallel = AreDirsParallel(before.direction, after.direction);
  // Directions that count as parallel give exactly 0, so noise within that test is not reported as
  // a turn.
  const double angle = isParallel ? 0 : AbsoluteMinRadAngleBetweenDirs(before.direction, after.direction);
  const double distance = (before.position - after.position).Length();
  if (before.kind == EntityClass::Point) {
    change.distance = distance;
  } else if (before.kind == EntityClass::Plane) {
    change.angle1 = angle;
    // Only the offset across the plane counts: if the origin of the plane z = 0 goes from (0, 0,
    // 0) to (5, 0, 2) with the same normal, the distance is 2. Between tilted planes there is no
    // single offset, so just the angle is given.
    if (isParallel) change.distance = DistancePointToPlane(before.position, after.position, after.direction);
  } else if (IsFreeFormSurface(before.kind) || IsFreeFormCurve(before.kind)) {
    const bool isSecondParallel = AreDirsParallel(before.secondDirection, after.secondDirection);
    change.angle1 = angle;
    if (!isSecondParallel) {
      change.angle2 = AbsoluteMinRadAngleBetweenDirs(before.secondDirection, after.secondDirection);
    }
    // Once a direction has turned, the shift of the sample point is left out and the turn alone is
    // reported.
    if (isParallel && isSecondParallel) change.distance = distance;
  } else {
    change.angle1 = angle;
    change.halfAngle = std::abs(after.halfAngle - before.halfAngle);
    // What slides along itself stays where it is. The apex of a cone also moves when the cone opens.
    const bool isEndless =
        before.kind == EntityClass::Line || before.kind == EntityClass::Cylinder || change.halfAngle > AngularTolerance;
    // A line along x whose position goes from (0, 0, 0) to (7, 3, 0) has moved by 3, not by the
    // length of the whole step, because the 7 runs along itself.
    change.distance = !isEndless ? distance
                      : isParallel
                          ? DistancePointToLine(before.position, after.position, after.direction)
                          : DistanceBetweenLines(before.position, before.direction, after.position, after.direction);
    // A cone's radius depends on where it is measured.
    if (before.kind != EntityClass::Cone) change.radius1 = std::abs(after.radius - before.radius);
    change.radius2 = std::abs(after.minorRadius - before.minorRadius);
  }
  return change;
}

// All that has moved goes to the list, however far.
SmallChangeReport SmallChangeDetector::BuildReport(const SmallChangeData& thresholds, std::set<int>* moved) const {
  SmallChangeReport report;
  for (const int entity : recorded_) {
    const auto found = entities_.find(entity);
    // Happens when the shape could not be read at recording.
    if (found == entities_.end()) continue;
    std::vector<int> products = found->second.products;
    // The entity itself goes first, as it may have survived under its own tag.
    products.insert(products.begin(), entity);
    for (const int product : products) {
      const std::optional<Shape> after = GetShape(product);
      // Shapes of different kinds have no measures in common. A product that has since been
      // deleted has no shape and drops out here as well.
      if (!after || after->kind != found->second.shape.kind) continue;
      const SmallChangeData change = Compare(found->second.shape, *after);
      SmallChangeData small = NoChange();
      small.oldTag = entity;
      small.newTag = product;
      bool isSmall = false;
      for (const auto& [value, count, tolerance] : kMeasures) {
        if (change.*value <= tolerance) continue;
        if (moved) moved->insert(product);
        // With a tolerance of 0.001 and a threshold of 0.1, a change of 0.05 is small, and one of
        // 0.2 is in `moved` but not in the report. Each measure is judged alone, so a large shift
        // does not hide a small turn.
        if (change.*value > thresholds.*value + tolerance) continue;
        small.*value = change.*value;
        ++(report.*count);
        isSmall = true;
      }
      // One entry for each pair of old and new tag, however many of its measures are small; the
      // counts go up once for each measure.
      if (isSmall) report.smallChangeDataArray.Add(small);
    }
  }
  return report;
}

}  // namespace VOVERAD019
