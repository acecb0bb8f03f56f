/*
 * Brings recognised patterns into a common direction and order of places, and works out which X
 * direction of each clone fits at its place. AlignPatterns drives this: patterns of patterns go
 * first and take their children with them, then the clone directions of those children are set,
 * and last come the patterns that no parent has claimed. The directions to turn to come from the
 * face below the first feature of a pattern. Turning can reorder indices, and orientationIndices
 * is filled place by place from them, so it has to be computed after the turning.
 */
#include "features/patterns/recognition/PatternDataUnit.h"

#include <algorithm>
#include <cmath>
#include <iterator>

#include "adaptors/kernel/BXUtils.h"
#include "adaptors/kernel/KernelRecords.h"
#include "features/clones/CloneFeatureDataUnit.h"
#include "geometry/GeometryUtils.h"
#include "host/Enums.h"

namespace VOVERAD019 {

PatternDataUnit::PatternDataUnit(QOR::PatternDataType type, QOR::PatternShape shape, std::vector<int> indices)
    : type(type), shape(shape), indices(std::move(indices)) {}

PatternDataUnit::~PatternDataUnit() = default;

std::size_t PatternDataUnit::GetNumberOfNonMissingOccurrences() const {
  return std::ranges::count_if(indices, [](int index) { return index >= 0; });
}

int PatternDataUnit::GetFirstNonMissingPosition() const {
  return static_cast<int>(std::ranges::find_if(indices, [](int index) { return index >= 0; }) - indices.begin());
}

// Needs at least one filled place: without one, GetFirstNonMissingPosition returns indices.size()
// and the lookup would run past the end.
const FeatureDataUnit& PatternDataUnit::GetExemplar(const FeatureDataUnits& features) const {
  return *features[GetFirstNonMissingIndex()];
}

// Carries one X direction from place to place and asks the clone at each of them which of its own
// directions matches. If the first feature is no clone, orientationIndices stays as it was.
void PatternDataUnit::CalculateAndSetOrientationIndexArray(const FeatureDataUnits& features, const Dir* reference) {
  const auto* const exemplar = dynamic_cast<const CloneFeatureDataUnit*>(&GetExemplar(features));
  if (!exemplar) return;
  Dir atFirstPlace = exemplar->xAxis;
  if (reference) {
    atFirstPlace = *reference;
  } else if (!exemplar->xDirections.empty()) {
    // The first clone need not stand at the first place, so its direction is turned back to there.
    // If it stands at place 2 of a circle with 60 degrees of spacing, it goes back by 120 degrees,
    // and the loop below turns it forward by the same 120 when it reaches place 2.
    atFirstPlace = GetRotFromFirstNonMissingOccToFirstOcc() * exemplar->xDirections.front();
  }
  orientationIndices.assign(indices.size(), -1);
  for (int place = 0; place < static_cast<int>(indices.size()); ++place) {
    if (indices[place] < 0) continue;
    const auto* const clone = dynamic_cast<const CloneFeatureDataUnit*>(features[indices[place]].get());
    orientationIndices[place] =
        clone ? static_cast<int>(clone->CalculateOrientationIndex(GetRotationBySteps(place) * atFirstPlace)) : 0;
  }
}

PatternDataUnit::UnderFace PatternDataUnit::GetCommonUnderFace(const FeatureDataUnits& features) const {
  // Copies are sought without a face below them: they sit on those around them.
  const auto getUnders = [](const FeatureDataUnit& feature) -> const std::vector<int>& {
    const auto* const clone = dynamic_cast<const CloneFeatureDataUnit*>(&feature);
    return clone ? clone->neighbourFaces : feature.unders;
  };
  const std::vector<int>& unders = getUnders(GetExemplar(features));
  // Gives face 0, which DetermineAndSetPatternDirections takes to mean that there is nothing to
  // align with.
  if (unders.empty()) return {};
  const int face = unders.front();
  // Whole lists are compared, so a feature that sits on this face and on a second one makes it not
  // common, even if that is the first feature itself. Empty places do not count against it.
  return {face, std::ranges::all_of(indices, [&](int index) {
            return index < 0 || getUnders(*features[index]) == std::vector<int>{face};
          })};
}

// A plane offers two directions and its normal, a cylinder just its axis, which then stands for
// all three. Without a face, or on any other surface, the pattern stays as it was found.
void PatternDataUnit::DetermineAndSetPatternDirections(const FeatureDataUnits& features) {
  const int face = GetCommonUnderFace(features).face;
  if (!face) return;
  BXUtils kernel;
  GeometryDefinition geometry;
  const EntityClass surface = kernel.EntityGetGeometryDefinition(face, geometry);

  if (surface == EntityClass::Plane) {
    if (shape == QOR::PatternShapeCircularRadial) return;
    Dir normal, u, v;
    if (!kernel.FaceEvaluateAtPosition(face, geometry.position, &normal, &u, &v)) return;
    bool isAlongSurface = true;
    kernel.TopolGetOrientedGeometry(face, isAlongSurface);
    AlignPatternWithDirections({isAlongSurface ? u : -u, v, normal, true}, features);
  } else if (surface == EntityClass::Cylinder) {
    const PatternDirections axis = {geometry.axis, geometry.axis, geometry.axis, true};
    if (shape == QOR::PatternShapeLinear) AlignPatternWithDirections(axis, features);
    if (shape != QOR::PatternShapeCircularRadial || dynamic_cast<const CloneFeatureDataUnit*>(&GetExemplar(features))) {
      return;
    }
    // Round the cylinder, a pattern begins where the surface does.
    int start = -1;
    // Has no meaning until start is set: the first place that can be evaluated is taken whatever
    // its u, and among equal values the earlier place stays.
    double lowest = 0;
    for (int place = 0; place < static_cast<int>(indices.size()); ++place) {
      if (indices[place] < 0) continue;
      const Vec& origin = features[indices[place]]->origin;
      const Vec foot = ProjectPointOnLine(origin, geometry.position, geometry.axis);
      double u = 0;
      // A feature's origin may lie off the surface, so it is moved along the radius onto the
      // cylinder, at the same height, before u is asked for. Places that cannot be evaluated drop
      // out; if all do, start stays -1 and the pattern is aligned without a reference occurrence.
      if (!kernel.FaceEvaluateAtPosition(face, foot + geometry.radius * Dir(origin - foot), nullptr, nullptr, nullptr,
                                         &u)) {
        continue;
      }
      if (start >= 0 && u >= lowest) continue;
      start = place;
      lowest = u;
    }
    AlignPatternWithDirections(axis, features, start);
  }
}

void PatternDataUnit::AlignClosedCircularOccurrenceOrder(PatternDataUnit& child, const PatternDirections& reference,
                                                         const FeatureDataUnits& features) {
  const auto* const circle = dynamic_cast<const CircularPatternDataUnit*>(&child);
  if (!circle || !circle->IsFullCircle()) return;
  const Vec start = child.GetPatternDirections(features).second;
  // Rounding can push the product slightly beyond 1 or -1, where acos has no result.
  const double angle = std::acos(std::clamp(DotProduct(start, reference.second), -1.0, 1.0));
  const int count = circle->GetCount();
  // Adding 0.5 rounds to the nearest place: with 6 places 60 degrees apart and an angle of 120
  // degrees, steps is 2. The angle does not tell to which side it opens, so the first reference
  // direction decides: if it points against start, place 6 - 2 = 4 comes first instead. The
  // remainder turns 6 - 0 into place 0.
  const int steps = static_cast<int>(angle / circle->spacing + 0.5) % count;
  const int first = DotProduct(start, reference.first) < 0 ? (count - steps) % count : steps;
  std::ranges::rotate(child.indices, child.indices.begin() + first);
}

void PatternDataUnit::AlignPatterns(const PatternDataUnits& patternsOfPatterns, const PatternDataUnits& patterns,
                                    const FeatureDataUnits& patternFeatures, const FeatureDataUnits& features) {
  std::set<int> aligned;
  AlignPatternOfPatternDirectionsAndOccurrenceOrders(patternsOfPatterns, patterns, aligned, features, patternFeatures);
  AlignPatternOfPatternCloneOrientations(patternsOfPatterns, patterns, features);
  for (int position = 0; position < static_cast<int>(patterns.size()); ++position) {
    if (aligned.contains(position)) continue;
    patterns[position]->DetermineAndSetPatternDirections(features);
    patterns[position]->CalculateAndSetOrientationIndexArray(features, nullptr);
  }
}

void PatternDataUnit::AlignPatternOfPatternDirectionsAndOccurrenceOrders(const PatternDataUnits& patternsOfPatterns,
                                                                         const PatternDataUnits& patterns,
                                                                         std::set<int>& aligned,
                                                                         const FeatureDataUnits& features,
                                                                         const FeatureDataUnits& patternFeatures) {
  for (const auto& parent : patternsOfPatterns) {
    const int firstIndex = parent->GetFirstNonMissingIndex();
    PatternDataUnit& firstChild = *patterns[firstIndex];
    // An aligned child turns again only for a parent of its own shape.
    const auto mayTurn = [&](int index) {
      // Asking also marks the child as aligned, so this may be called just once for a child of a
      // parent: a second call would find it taken and fall back on comparing shapes.
      return aligned.insert(index).second || parent->shape == patterns[index]->shape;
    };
    // The first child turns before the others because it is the model they are brought into line
    // with below. It serves as the model even when it may not turn again itself.
    if (mayTurn(firstIndex)) {
      firstChild.DetermineAndSetPatternDirections(features);
      parent->AlignPatternOfPatternDirections(firstChild, patternFeatures, features);
    }
    const std::vector<int>& indices = parent->indices;
    const int firstPosition = static_cast<int>(std::ranges::find(indices, firstIndex) - indices.begin());
    for (int position = 0; position < static_cast<int>(indices.size()); ++position) {
      const int index = indices[position];
      if (index < 0 || position == firstPosition || !mayTurn(index)) continue;
      parent->UpdatePatternOfPatternOccurrence(firstPosition, position, firstChild, *patterns[index], features);
    }
  }
}

void PatternDataUnit::AlignPatternOfPatternCloneOrientations(const PatternDataUnits& patternsOfPatterns,
                                                             const PatternDataUnits& patterns,
                                                             const FeatureDataUnits& features) {
  for (const auto& parent : patternsOfPatterns) {
    const PatternDataUnit& firstChild = *patterns[parent->GetFirstNonMissingIndex()];
    const auto* const clone = dynamic_cast<const CloneFeatureDataUnit*>(&firstChild.GetExemplar(features));
    if (!clone || clone->xDirections.empty()) continue;
    // The X direction at the first place of the first child, even if that place is empty.
    const Dir start = firstChild.GetRotFromFirstNonMissingOccToFirstOcc() * clone->xDirections.front();
    const int firstPosition = parent->GetFirstNonMissingPosition();
    for (int position = 0; position < static_cast<int>(parent->indices.size()); ++position) {
      if (parent->indices[position] < 0) continue;
      // Steps count from the parent's first filled place, so the first child gets start unchanged.
      // In a circular parent with 90 degrees of spacing, the child two places on gets it turned by
      // 180 degrees; in a grid all children get the same direction.
      const Dir running = parent->GetRotationBySteps(position - firstPosition) * start;
      patterns[parent->indices[position]]->CalculateAndSetOrientationIndexArray(features, &running);
    }
  }
}

}  // namespace VOVERAD019
