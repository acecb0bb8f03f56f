// What it costs to find features by their shape.

#include "host/Features.h"

#include <cmath>
#include <numbers>

#include "Bench.h"
#include "Configuring.h"
#include "host/Host.h"
#include "host/slots/Blend.h"
#include "host/slots/FeatureFind.h"
#include "host/slots/FeatureFindOptions.h"
#include "support/Kernel.h"

namespace {

// Only the search is timed: the plate and the options are made once, and each run fills an array
// of its own.
double TimeFindingHoles(int holes) {
  const KernelSession session;
  QOR::Host host;
  QOR::InteractionHandle part = host.CreateInteraction();
  const int plate = MakePerforatedPlate(holes);
  const int options = part.Call(QOR::slot::CreateFindGeometricHoleFeaturesOptions);
  part.Call(QOR::slot::FindGeometricHoleFeaturesOptionsSetCreateProfile, options, false);
  return bench::Seconds([&] {
    QOR::Array<QOR::HoleFeatureData> found;
    part.Call(QOR::slot::FindGeometricHoleFeatures, options, QOR::Array<int>{plate}, found);
  });
}

// Opens no session itself, since the plate has to exist already: the caller must hold one until
// this returns. The holes are found once, outside the clock, and handed on as plain features.
double TimeFindingPatterns(int plate) {
  QOR::Host host;
  QOR::InteractionHandle part = host.CreateInteraction();
  const int options = part.Call(QOR::slot::CreateFindGeometricHoleFeaturesOptions);
  part.Call(QOR::slot::FindGeometricHoleFeaturesOptionsSetCreateProfile, options, false);
  QOR::Array<QOR::HoleFeatureData> holes;
  part.Call(QOR::slot::FindGeometricHoleFeatures, options, QOR::Array<int>{plate}, holes);
  QOR::Array<QOR::FeatureData> features;
  for (const QOR::HoleFeatureData& hole : holes) features.Add(hole);
  return bench::Seconds([&] {
    QOR::Array<QOR::PatternData> found;
    part.Call(QOR::slot::FindGeometricFeaturePatterns, 0, features, found);
  });
}

double TimeFindingGrid(int holes) {
  const KernelSession session;
  return TimeFindingPatterns(MakePerforatedPlate(holes));
}

// Of 12 holes each, and each with a radius of its own.
double TimeFindingRings(int rings) {
  const KernelSession session;
  PlateShape plate = {.x = 100.0 * rings, .y = 100};
  for (int ring = 0; ring < rings; ++ring) {
    for (int hole = 0; hole < 12; ++hole) {
      // Twelve holes stand 30 degrees apart around the middle of a square of 100. Hole 0 of ring 3
      // has the radius 20.3 and lies at (370.3, 50). The last of 200 rings has 39.9, so its holes
      // still stay within their square.
      const double angle = hole * std::numbers::pi / 6, radius = 20 + 0.1 * ring;
      plate.holes.push_back({100.0 * ring + 50 + radius * std::cos(angle), 50 + radius * std::sin(angle), 2});
    }
  }
  return TimeFindingPatterns(MakePlate(plate));
}

double TimeIdentifyingFillet(int holes) {
  const KernelSession session;
  QOR::Host host;
  QOR::InteractionHandle part = host.CreateInteraction();
  const int plate = MakePerforatedPlate(holes);
  if (!RoundEdges(plate, {{1000, 500, 10}}, 1)) return 0;
  // The middle of the fillet of radius 1 lies about 0.293 in from both the side and the top, at
  // (999.707, 500, 9.707).
  const double side = 1 - std::sqrt(0.5);
  const QOR::Array<int> fillet = {FaceAt(plate, {1000 - side, 500, 10 - side})};
  return bench::Seconds([&] {
    QOR::Array<QOR::Array<QOR::BlendData>> found;
    part.Call(QOR::slot::IdentifyBlends, QOR::Array<int>(fillet), QOR::BlendIdentifyTypeBlends, 0, found);
  });
}

// Its ends are bounded by arcs of two circles and by the flanks between them.
int MakeGear(int teeth) {
  constexpr Vec3 up{0, 0, 10};
  const double step = kernel::kTurn / (4 * teeth), root = 2.0 * teeth, tip = root + 4;
  // Each tooth has four corners: 0 and 1 at the root, 2 and 3 at the tip. So even sides join
  // corners of one radius and are arcs, and odd sides are the flanks.
  const auto radiusAt = [&](int corner) { return corner % 4 < 2 ? root : tip; };
  const auto placeOf = [&](int corner) {
    // The remainder brings the corner after the last back to angle 0, so that the outline closes
    // on exactly the same point.
    const double angle = corner % (4 * teeth) * step;
    return radiusAt(corner) * Vec3{std::cos(angle), std::sin(angle), 0};
  };
  NetBuilder builder(BX::BodyType::Solid);
  // Makes a new fin at each call. Each edge of an end is asked for twice, forward by one face and
  // backward by the other, so the two faces that share it run along it in opposite directions.
  const auto side = [&](int i, const Vec3& height, bool forward) {
    const Vec3 from = placeOf(i), to = placeOf(i + 1);
    if (i % 2)
      return forward ? builder.Straight(from + height, to + height) : builder.Straight(to + height, from + height);
    return builder.Along(kernel::MakeCircle({height, up, from}, radiusAt(i)), {0, step}, forward);
  };
  NetBuilder::Fins above, below;
  for (int i = 0; i < 4 * teeth; ++i) {
    above.push_back(side(i, up, true));
    // The lower end faces down, so its loop runs the other way round: the sides come in falling
    // order, each of them reversed, and every one starts where the one before ended.
    below.push_back(side(4 * teeth - 1 - i, {}, false));
    const Vec3 from = placeOf(i), to = placeOf(i + 1);
    // The loop goes along the bottom, up, back along the top and down. With the corners
    // counterclockwise, the cross product makes the plane of a flank face outwards.
    builder.Face(
        i % 2 ? kernel::MakePlane({from, Cross(to - from, up)}) : kernel::MakeCylinder({{}, up}, radiusAt(i)), true,
        {{side(i, {}, true), builder.Straight(to, to + up), side(i, up, false), builder.Straight(from + up, from)}});
  }
  builder.Face(kernel::MakePlane({up, up}), true, {above});
  builder.Face(kernel::MakePlane({{}, -up}), true, {below});
  return builder.Commit();
}

double TimeFindingChamfers(int teeth) {
  const KernelSession session;
  QOR::Host host;
  QOR::InteractionHandle part = host.CreateInteraction();
  const QOR::Array<int> gear = {MakeGear(teeth)};
  const int options = part.Call(QOR::slot::CreateFindGeometricChamfersOptions);
  return bench::Seconds([&] {
    QOR::Array<QOR::Array<QOR::ChamferData>> found;
    part.Call(QOR::slot::FindGeometricChamfers, options, gear, found);
  });
}

// A flank, while all that has classes is looked for.
double TimeDraggingFlank(int teeth) {
  const KernelSession session;
  QOR::Host host;
  QOR::InteractionHandle part = host.CreateInteraction();
  bench::LookForAllRelationships(part);
  const double root = 2.0 * teeth, step = kernel::kTurn / (4 * teeth);
  const auto corner = [](double radius, double angle) {
    return Vec3{radius * std::cos(angle), radius * std::sin(angle), 5};
  };
  // The middle of the flank between corners 1 and 2, at half the height. Radii and step repeat
  // those in MakeGear and must change with them, or the point misses the flank. For 50 teeth the
  // radii are 100 and 104.
  bench::SelectFace(part, FaceAt(MakeGear(teeth), 0.5 * (corner(root, step) + corner(root + 4, 2 * step))));
  return bench::TimeConfiguringDrag(part, {0, 1, 0}, 1);
}

const bench::Subject features("features", [] {
  bench::ReportGrowth("find holes: 10,000 / 1,000", TimeFindingHoles, 10'000, 1'000, 30);
  bench::ReportGrowth("find a grid: 2,500 holes / 250", TimeFindingGrid, 2'500, 250, 40);
  // A count of 0 stands for the grid, so that one function can time both shapes. They are close in
  // size: 200 rings of 12 make 2,400 holes.
  bench::ReportGrowth(
      "find 200 rings of 12 / a grid of 2,500",
      [](int rings) { return rings ? TimeFindingRings(rings) : TimeFindingGrid(2'500); }, 200, 0, 30);
  bench::ReportGrowth("identify a fillet: 10,000 holes / 10", TimeIdentifyingFillet, 10'000, 10, 2);
  bench::ReportTime("find the chamfers of a gear: 200 teeth / 50", TimeFindingChamfers, 200, 50, 25);
  bench::ReportTime("configure a drag of a flank of it, looking for all classes", TimeDraggingFlank, 200, 50, 1500);
});

}  // namespace
