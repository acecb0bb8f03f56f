// Finds the bolt circle of a plate, makes it last and moves one hole outwards: the others follow.

#include <cmath>
#include <cstdio>
#include <numbers>

#include "Bodies.h"
#include "host/Features.h"
#include "host/Host.h"
#include "host/slots/FeatureFind.h"
#include "host/slots/FeatureFindOptions.h"
#include "host/slots/Geometry.h"
#include "host/slots/Operation.h"
#include "host/slots/Pattern.h"
#include "host/slots/Reference.h"
#include "host/slots/Selection.h"
#include "host/slots/Staging.h"
#include "host/slots/Stepping.h"

using namespace QOR;

namespace {

// The pattern search takes FeatureData, so the holes are handed on as such. Their order stays, and
// the indices of a pattern count in it.
Array<FeatureData> FindHoles(InteractionHandle& part, int plate) {
  Array<HoleFeatureData> holes;
  part.Call(slot::FindGeometricHoleFeatures, part.Call(slot::CreateFindGeometricHoleFeaturesOptions), Array<int>{plate},
            holes);
  Array<FeatureData> features;
  for (const HoleFeatureData& hole : holes) features.Add(hole);
  return features;
}

void Print(const Array<FeatureData>& holes, const Position& middle) {
  for (const FeatureData& hole : holes) {
    std::printf("  a hole at (%.2f, %.2f), %g from the middle\n", hole.origin.x, hole.origin.y,
                std::hypot(hole.origin.x - middle.x, hole.origin.y - middle.y));
  }
}

}  // namespace

int main() {
  Host host;
  InteractionHandle part = host.CreateInteraction();
  const int plate = MakeBlock();
  // Six holes of radius 3, 60 degrees apart on a circle of radius 20 about (50, 30): the first at
  // (70, 30), the next at (60, 47.32).
  for (int i = 0; i < 6; ++i) {
    const double angle = i * std::numbers::pi / 3;
    Drill(part, plate, 50 + 20 * std::cos(angle), 30 + 20 * std::sin(angle), 3);
  }

  const Array<FeatureData> holes = FindHoles(part, plate);
  Array<PatternData> patterns;
  part.Call(slot::FindGeometricFeaturePatterns, part.Call(slot::CreateFindGeometricFeaturePatternsOptions), holes,
            patterns);
  if (patterns.GetSize() != 1) return 1;
  const PatternData& circle = patterns[0];
  std::printf("a circle of %d about (%g, %g)\n", circle.count, circle.centre.x, circle.centre.y);
  Print(holes, circle.centre);

  // One group for each hole, in the order of circle.indices, so walls[0][0] belongs to the hole
  // that is dragged below.
  Array<Array<int>> walls;
  for (const int index : circle.indices) {
    walls.Add({part.Call(slot::CreateReference, holes[index].faces[0], 0)});
  }
  const int axis = part.Call(slot::CreateLine, LineData{circle.centre, circle.axis});
  part.Call(slot::LayoutCircularPatternClosed, walls, part.Call(slot::CreateReference, axis, 0));

  const Position& hole = holes[circle.indices[0]].origin;
  // From the middle to the hole, 20 long, so a quarter of it is the 5 to move. For the hole at
  // (70, 30) way is (20, 0) and the drag ends at (75, 30).
  const double start[] = {hole.x, hole.y, 0}, way[] = {hole.x - circle.centre.x, hole.y - circle.centre.y, 0};
  const double end[] = {hole.x + way[0] / 4, hole.y + way[1] / 4, 0};
  part.Call(slot::AddSelectedReference, walls[0][0]);
  part.Call(slot::OperationSetDragLinear, start, way, start);
  part.Call(slot::OperationConfigure);
  part.Call(slot::OperationStart);
  part.Call(slot::OperationStepDragLinear, end);
  part.Call(slot::OperationUpdate);
  part.Call(slot::OperationEnd);
  std::printf("one of them moved outwards by 5:\n");
  // Searched for again, since holes still has the old places. The distances from the old middle
  // should now read 25.
  Print(FindHoles(part, plate), circle.centre);
}
