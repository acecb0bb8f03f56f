/*
 * Builds patterns of equal copies, and a long chain of rods, in a fake application, changes one
 * value that they share and checks that everything tied to it follows. Each pattern test adds its
 * geometries first, then a pattern node whose app-side geometry holds the spacing in its field a,
 * then bonds that name two copies, that spacing and a multiplier. Evaluate solves them, and MoveOf
 * tells how far a geometry went from where it was drawn. The code keeps pointers to geometries
 * while it adds more, so the application has to leave those already added in place.
 */
#include <gtest/gtest.h>

#include <algorithm>
#include <numbers>

#include "constraints/FakeApp.h"

namespace {

using namespace fake;
// Serves for lengths and, in circular rows, for angles in radians.
constexpr double kPatternClose = 1e-7;

// Copies in a row along x or about z, the first one fixed, each tied to the first or to the one before it.
struct Row {
  const char* what;
  GType type;
  int copies;
  // Lengths in a linear row and radians in a circular one: the spacing as drawn, and the one the
  // solver is asked for.
  double spacing, wanted;
  bool isCircular = false;
  bool isTiedToFirst = true;
};

// Used for the drawn copies as well as the expected ones, so both follow one rule. In a circular
// row place is an angle on a radius of 20: at 45 degrees apart, copy 2 stands at 90 degrees, which
// is (0, 20, 0). Directions along z stay as they are when a copy goes round z; a spoke has to turn
// with its place.
Geometry CopyAt(const Row& row, double place) {
  const Point at = row.isCircular ? Point{20 * std::cos(place), 20 * std::sin(place), 0} : Point{place, 0, 0};
  Point along = {0, 0, 1};
  if (row.type == GType::Plane || row.type == GType::Line) along = {1, 0, 0};
  if (row.type == GType::Line && row.isCircular) along = {std::cos(place), std::sin(place), 0};  // a spoke
  return {.type = row.type, .point = at, .direction = along, .a = 3};
}

TEST(ConstraintPatterns, FollowTheirSpacingHoweverFarItIsDriven) {
  // An error or a step adds up along the row. From 10 to 11 the last of 1,000 copies travels 999,
  // and with the planes at 25 it travels 14,985. The spokes driven from 45 to 70 degrees end with
  // the last one turned by 100 degrees.
  const Row rows[] = {
      {"a little", GType::Point, 1000, 10, 10 + 1e-6},
      {"1,000 copies", GType::Point, 1000, 10, 11},
      {"1,000 holes", GType::Cylinder, 1000, 10, 11},
      {"1,000 planes", GType::Plane, 1000, 10, 25},
      {"1,000 one after the other", GType::Cylinder, 1000, 10, 11, false, false},
      {"five holes closer", GType::Cylinder, 5, 45 * kDegree, 30 * kDegree, true},
      {"five holes wider", GType::Cylinder, 5, 45 * kDegree, 70 * kDegree, true},
      {"spokes", GType::Line, 5, 45 * kDegree, 30 * kDegree, true},
      {"spokes that turn far", GType::Line, 5, 45 * kDegree, 70 * kDegree, true},
      {"spokes in a chain", GType::Line, 5, 45 * kDegree, 70 * kDegree, true, false},
      {"300 points about an axis", GType::Point, 300, 1 * kDegree, 0.5 * kDegree, true},
  };
  for (const Row& row : rows) {
    // The result must not depend on the order of the bonds. Backwards, the last copy is tied first
    // and the bond that drives the spacing comes at the very end.
    for (const bool isBackwards : {false, true}) {
      App app;
      auto& along = app.Fixed(app.AddLine({}, row.isCircular ? Point{0, 0, 1} : Point{1, 0, 0}));
      std::vector<Geometry*> copies;
      for (int i = 0; i < row.copies; ++i) copies.push_back(&app.Add(CopyAt(row, i * row.spacing)));
      app.Fixed(*copies[0]);
      // Starts at the drawn spacing, so the copies agree with it until the bond below asks for
      // another value.
      app.geometries.push_back({.a = row.spacing});
      auto& spacing = app.geometries.back();
      const auto type = row.isCircular ? QS3X_KVF_pattern_type::Circular : QS3X_KVF_pattern_type::Linear;
      spacing.node = app.system.add_pattern(&spacing, along.node, type);
      std::vector<Bond> bonds = {{.value = row.wanted, .isRigid = false, .ends = {&spacing}}};
      for (int i = 1; i < row.copies; ++i) {
        const int from = row.isTiedToFirst ? 0 : i - 1;
        // The multiplier counts the spacings between the two ends: i from the first copy, or 1 in
        // a chain. With a wanted spacing of 11, copy 4 tied to the first must end 44 away from it.
        bonds.push_back({.ends = {copies[from], copies[i], &spacing}, .multiplier = i - from});
      }
      if (isBackwards) std::ranges::reverse(bonds);
      for (const auto& bond : bonds) app.Add(bond);
      app.Evaluate();
      // One count for the whole row gives a single failure message instead of up to a thousand. A
      // copy can add two, one for its place or direction and one for its size.
      int wrong = 0;
      for (int i = 0; i < row.copies; ++i) {
        const Geometry expected = CopyAt(row, i * row.wanted);
        const Move move = app.MoveOf(*copies[i]);
        const Point place = move(copies[i]->point), along = move.Apply(copies[i]->direction, 0);
        // Looks at x and y alone, the plane in which these patterns move.
        auto differ = [](const Point& a, const Point& b) { return std::hypot(a.x - b.x, a.y - b.y) > kPatternClose; };
        // A line may slide along itself and still be the same line, so for lines the direction
        // alone is compared.
        wrong += differ(along, expected.direction) || (row.type != GType::Line && differ(place, expected.point));
        // The a of a move is the change in size, which has to stay zero.
        wrong += std::abs(app.MoveOf(*copies[i]).a) > kPatternClose;
      }
      EXPECT_EQ(0, wrong) << row.what;
      EXPECT_NEAR(row.wanted, app.system.enquire_pattern_value(spacing.node), kPatternClose) << row.what;
    }
  }
}

// None of them is held: they go round, and not nearer to the axis.
TEST(ConstraintPatterns, KeepTheirRadiusWhenTheirSpacingIsDriven) {
  const Row row{"ring", GType::Cylinder, 5, 45 * kDegree, 70 * kDegree, true};
  App app;
  auto& axis = app.Fixed(app.AddLine({}, Point{0, 0, 1}));
  std::vector<Geometry*> copies;
  for (int i = 0; i < row.copies; ++i) copies.push_back(&app.Add(CopyAt(row, i * row.spacing)));
  app.geometries.push_back({.a = row.spacing});
  auto& spacing = app.geometries.back();
  spacing.node = app.system.add_pattern(&spacing, axis.node, QS3X_KVF_pattern_type::Circular);
  app.Add({.value = row.wanted, .isRigid = false, .ends = {&spacing}});
  // With no copy fixed the ring may turn as a whole, so the checks below ask for the radius of 20
  // and not for places.
  for (int i = 1; i < row.copies; ++i) app.Add({.ends = {copies[0], copies[i], &spacing}, .multiplier = i});
  app.Evaluate();
  for (const Geometry* copy : copies) {
    const Point place = app.MoveOf(*copy)(copy->point);
    EXPECT_NEAR(20, std::hypot(place.x, place.y), kPatternClose);
  }
}

// Holes of one radius. The first is shifted.
TEST(ConstraintPatterns, KeepTheirSpacingWhenOneIsDragged) {
  // The middle point is concentric with the first hole and dimensioned from a plane at x = -10, so
  // changing that one distance drags the first hole, and the spacing carries the other four along.
  App app;
  auto& along = app.Fixed(app.AddLine({}, {1, 0, 0}));
  auto& ground = app.Fixed(app.AddPlane({-10, 0, 0}, {1, 0, 0}));
  auto& middle = app.AddPoint({0, 0, 0});
  std::vector<Geometry*> holes;
  for (int i = 0; i < 5; ++i) {
    holes.push_back(&app.Add({.type = GType::Cylinder, .point = {10.0 * i, 0, 0}, .direction = {0, 0, 1}, .a = 3}));
  }
  app.geometries.push_back({.a = 10});
  auto& spacing = app.geometries.back();
  spacing.node = app.system.add_pattern(&spacing, along.node, QS3X_KVF_pattern_type::Linear);
  app.Add({.value = 10, .ends = {&spacing}});
  app.Add({.type = DType::Concentric, .ends = {&middle, holes[0]}});
  for (int i = 1; i < 5; ++i) {
    app.Add({.ends = {holes[0], holes[i], &spacing}, .multiplier = i});
    // Ties every pair, ten relations where four would say the same, so the solver has to cope with
    // many that repeat each other.
    for (int k = 0; k < i; ++k) app.Add({.type = DType::EqualRadius, .ends = {holes[k], holes[i]}});
  }
  auto& place = app.AddDistance(ground, middle, 10, false);
  // Solves the undisturbed state first; the second call then starts from a solved system in which
  // one value has changed.
  app.Evaluate();
  // From the plane at -10 a distance of 13 puts the middle at x = 3, so every hole must shift by 3
  // and none may stay behind.
  place.value = 13;
  app.Evaluate();
  for (const Geometry* hole : holes) EXPECT_NEAR(3, app.MoveOf(*hole).Shift().x, kPatternClose);
  EXPECT_NEAR(10, app.system.enquire_pattern_value(spacing.node), kPatternClose);
}

// Rods side by side, each touching the next; all have one radius, which is driven.
TEST(ConstraintPatterns, ASharedSizeIsDrivenThroughHundredsOfRods) {
  for (const bool isBackwards : {false, true}) {
    App app;
    std::vector<Geometry*> rods;
    for (int i = 0; i < 200; ++i) {
      rods.push_back(&app.Add({.type = GType::Cylinder, .point = {i * 2.0, 0, 0}, .direction = {0, 0, 1}, .a = 1}));
    }
    // Only the first rod has a radius dimension. The others get theirs through 199 equal-radius
    // relations, while the tangencies push neighbours from 2 to 3 apart.
    std::vector<Bond> bonds = {{.type = DType::Radius, .value = 1.5, .isRigid = false, .ends = {rods[0]}}};
    for (int i = 1; i < 200; ++i) {
      bonds.push_back({.type = DType::Tangent, .ends = {rods[i - 1], rods[i]}});
      bonds.push_back({.type = DType::EqualRadius, .ends = {rods[i - 1], rods[i]}});
    }
    if (isBackwards) std::ranges::reverse(bonds);
    for (const auto& bond : bonds) app.Add(bond);
    app.Evaluate();
    int wrong = 0;
    // The radius goes from 1 to 1.5, a change of 0.5 for each rod.
    for (auto* rod : rods) wrong += std::abs(app.MoveOf(*rod).a - 0.5) > kPatternClose;
    for (const auto& bond : app.bonds) wrong += app.Status(bond) != DStatus::Solved;
    EXPECT_EQ(0, wrong);
  }
}

}  // namespace
