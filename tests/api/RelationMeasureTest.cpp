/*
 * Checks what relations measure in the model, when they count as satisfied and what they refuse.
 * HostedRelation makes references and relations from plain entities, reads the value, and counts
 * issues in a way that also compares the answers of several slots. The models are built so that
 * the expected numbers follow from their dimensions. A value of 0 can mean that nothing could be
 * measured, so such cases are checked together with the result or the issues.
 */
#include <gtest/gtest.h>

#include <cmath>
#include <numbers>

#include "Hosted.h"
#include "host/Operations.h"
#include "host/slots/EquivalenceClass.h"
#include "host/slots/FindOptions.h"
#include "host/slots/Interaction.h"
#include "host/slots/Object.h"
#include "host/slots/Part.h"
#include "host/slots/Profile.h"
#include "host/slots/Relation.h"
#include "kernel/bx.h"
#include "kernel/geometry/Surface.h"
#include "support/Turned.h"

using namespace QOR;

namespace {

struct HostedRelation : Hosted {
  // Gives the reference that is already there when the entity and instance have one. The tests use
  // this to name an end of a relation again without keeping its tag.
  int ReferTo(int entity, int instance = 0) { return part.Call(slot::CreateReference, entity, instance); }

  int Create(RelationType type, const std::vector<int>& entities) {
    Array<int> references;
    // The order of the entities becomes the order of the ends, all without an instance.
    for (const int entity : entities) references.Add(ReferTo(entity));
    return Relate(type, references);
  }
  int Relate(RelationType type, const Array<int>& references) {
    return part.Call(slot::CreateRelation, type, references);
  }
  double Value(int relation) { return part.Call(slot::RelationGetValue, relation); }

  // How many issues the check finds, -1 when the answers don't agree.
  int CountIssues(int relation) {
    CheckResult found;
    const bool isFine = part.Call(slot::CheckItems, Array<int>{relation}, Array{CheckItemTypeRelation}, 0, &found);
    const int count = found.issueDataArray.GetSize();
    // Three answers must agree: what the check returns, whether it lists issues, and whether the
    // object is satisfied. One issue with both others false gives 1, but one issue on a relation
    // that calls itself satisfied gives -1, which no expected count equals.
    return isFine == (count == 0) && isFine == part.Call(slot::ObjectIsSatisfied, relation) ? count : -1;
  }
};

// A solid tube: 8 outside, 5 inside, 20 high.
int MakeTube() {
  using namespace kernel;
  NetBuilder builder(BX::BodyType::Solid);
  const Vec3 up{0, 0, 1}, low{0, 0, 0}, high{0, 0, 20};
  // A loop of a single closed edge. Each of the four circles is used by two faces, once forward
  // and once backward, as a closed solid needs: the lower circle of radius 8 runs backward in the
  // bottom and forward in the outer wall.
  const auto ring = [&](const Vec3& at, double radius, bool forward) {
    return NetBuilder::Fins{builder.Ring(at, radius, forward)};
  };
  // The plane faces up, so the false turns the face round to point down and out of the solid.
  builder.Face(MakePlane(Frame(low, up)), false, {ring(low, 8, false), ring(low, 5, true)});
  builder.Face(MakePlane(Frame(high, up)), true, {ring(high, 8, true), ring(high, 5, false)});
  builder.Face(MakeCylinder(Frame(low, up), 8), true, {ring(low, 8, true), ring(high, 8, false)});
  // Turned as well: the material lies outside this cylinder, so the face has to look towards the
  // axis.
  builder.Face(MakeCylinder(Frame(low, up), 5), false, {ring(low, 5, false), ring(high, 5, true)});
  return builder.Commit();
}

}  // namespace

TEST(HostedRelations, HaveTheValueOfTheModel) {
  HostedRelation hosted;
  const int block = MakePlate({.holes = {{30, 30, 5}, {60, 30, 5}}});
  const int top = TopFace(block), bottom = FaceAt(block, {50, 10, 0}), side = FaceAt(block, {0, 30, 10});
  const int hole = FaceAt(block, {35, 30, 10}), other = FaceAt(block, {65, 30, 10});
  const int countersunk = MakeCountersunk();
  // The corners are 100 and 60 apart, which gives the root of 13600, about 116.619. The axis of
  // the countersink stands at (50, 30), so its distance from the upright edge at the origin is the
  // root of 3400, about 58.31.
  const struct {
    const char* what;
    RelationType type;
    std::vector<int> entities;
    double value;
  } cases[] = {
      {"height", RelationTypeDistance, {top, bottom}, 20},
      {"corners", RelationTypeDistance, {VertexAt(block, {0, 0, 0}), VertexAt(block, {100, 60, 0})}, 116.619037896906},
      {"radius of a hole", RelationTypeRadius, {hole}, 5},
      {"top and side", RelationTypeAngle, {top, side}, std::numbers::pi / 2},
      {"axis of a countersink and corner",
       RelationTypeDistance,
       {FaceAt(countersunk, {56, 30, 19}), EdgeAt(countersunk, {0, 0, 10})},
       58.3095189484530},
  };
  for (const auto& c : cases) {
    const int relation = hosted.Create(c.type, c.entities);
    EXPECT_EQ(ResultTypeSuccess, hosted.part.Result()) << c.what;
    EXPECT_NEAR(c.value, hosted.Value(relation), 1e-9) << c.what;
  }

  // The subtype is set at both ends, so the radii don't count and the distance is 60 - 30 = 30.
  const int axes = hosted.Create(RelationTypeDistance, {hole, other});
  for (const int wall : {hole, other}) {
    hosted.part.Call(slot::RelationSetSubtype, axes, hosted.ReferTo(wall), RelationSubtypeAxis, true);
  }
  EXPECT_NEAR(30, hosted.Value(axes), 1e-9);

  // The hole stands upright in the top, so its axis meets that plane whichever of the two subtypes
  // is set.
  const int piercing = hosted.Create(RelationTypeDistance, {hole, top});
  for (const RelationSubtype subtype : {RelationSubtypeAxis, RelationSubtypeCentre}) {
    hosted.part.Call(slot::RelationSetSubtype, piercing, hosted.ReferTo(hole), subtype, true);
    EXPECT_EQ(0, hosted.Value(piercing)) << "the line runs into the plane";
  }
}

TEST(HostedRelations, MeasureBetweenPlacedParts) {
  HostedRelation hosted;
  const int below = MakeBlock(), above = MakeBlock();
  const int top = TopFace(below), bottom = FaceAt(above, {50, 30, 0});
  // The faces belong to two bodies, and without instances nothing says how these lie to each
  // other. No relation is made.
  EXPECT_EQ(0, hosted.Create(RelationTypeDistance, {top, bottom}));
  EXPECT_EQ(ResultTypeConflict, hosted.part.Result());

  Double4x4 lifted;
  // Row 2, column 3 is the shift along z. The upper block's bottom is then at 50 and the lower
  // block's top at 20, which leaves 30.
  lifted.m[2][3] = 50;
  const int lower = hosted.part.Call(slot::CreateInstance, below, Double4x4());
  const int upper = hosted.part.Call(slot::CreateInstance, above, lifted);
  const int gap = hosted.Relate(RelationTypeDistance, {hosted.ReferTo(top, lower), hosted.ReferTo(bottom, upper)});
  EXPECT_EQ(ResultTypeSuccess, hosted.part.Result());
  EXPECT_NEAR(30, hosted.Value(gap), 1e-9);

  const int tube = MakeTube(), hung = hosted.part.Call(slot::CreateInstance, tube, lifted);
  const int edge = EdgeAt(below, {50, 0, 20}), circle = EdgeAt(tube, {8, 0, 0});
  // The centre of the circle is lifted to (0, 0, 50) and the edge runs along x at y 0 and z 20, so
  // they are 30 apart.
  const int across = hosted.Relate(RelationTypeDistance, {hosted.ReferTo(edge, lower), hosted.ReferTo(circle, hung)});
  EXPECT_NEAR(30, hosted.Value(across), 1e-9) << "from the centre";
  // Now the circle itself is meant and not its centre. Its points are not equally far from the
  // edge, so there is no value, and the check reports that as an issue.
  hosted.part.Call(slot::RelationSetSubtype, across, hosted.ReferTo(circle, hung), RelationSubtypeBoundary, true);
  EXPECT_EQ(0, hosted.Value(across)) << "an edge has no one distance from a circle above it";
  EXPECT_EQ(1, hosted.CountIssues(across));
}

TEST(HostedRelations, AreCheckedAgainstTheModel) {
  HostedRelation hosted;
  const int block = MakeFilletBlock(5), tube = MakeTube();
  const int top = TopFace(block), bottom = FaceAt(block, {50, 30, 0}), side = FaceAt(block, {0, 30, 10});
  // The middle of the rounding: its axis runs at x 95 and z 15, and a step of 5 at 45 degrees adds
  // about 3.54 to each, giving 98.54 and 18.54.
  const int fillet = FaceAt(block, {95 + 5 * std::numbers::sqrt2 / 2, 30, 15 + 5 * std::numbers::sqrt2 / 2});
  // A relation that the model does not fulfil is still created with success. Only the check and
  // the value tell.
  const struct {
    const char* what;
    RelationType type;
    std::vector<int> entities;
    int issues;
  } cases[] = {
      {"parallel top and bottom", RelationTypeParallel, {top, bottom}, 0},
      {"perpendicular top and side", RelationTypePerpendicular, {top, side}, 0},
      {"fillet tangent to the top", RelationTypeTangent, {fillet, top}, 0},
      {"concentric walls", RelationTypeConcentric, {FaceAt(tube, {8, 0, 10}), FaceAt(tube, {5, 0, 10})}, 0},
      {"parallel top and side", RelationTypeParallel, {top, side}, 1},
      {"height", RelationTypeDistance, {top, bottom}, 0},
      {"distance of top and side", RelationTypeDistance, {top, side}, 1},
  };
  for (const auto& c : cases) {
    const int relation = hosted.Create(c.type, c.entities);
    EXPECT_EQ(ResultTypeSuccess, hosted.part.Result()) << c.what;
    EXPECT_EQ(c.issues, hosted.CountIssues(relation)) << c.what;
    // Top and side are perpendicular, so neither the failed parallel nor the distance has a value
    // to give.
    if (c.issues > 0) {
      EXPECT_EQ(0, hosted.Value(relation)) << c.what;
    }
  }

  const int height = hosted.Create(RelationTypeDistance, {top, bottom});
  // The block is 20 high and no update follows, so the model stays as it is and the wanted 25 is
  // an issue.
  hosted.part.Call(slot::RelationSetValue, height, 25.0);
  EXPECT_EQ(1, hosted.CountIssues(height));
}

TEST(HostedRelations, MeasureRimsBesideEachOtherAsTheirWalls) {
  HostedRelation hosted;
  InteractionHandle& part = hosted.part;
  const int plate = MakePlate({.holes = {{30, 30, 5}, {70, 30, 4}}});
  const int rim = EdgeAt(plate, {30, 35, 20}), ownWall = FaceAt(plate, {35, 30, 5}), wall = FaceAt(plate, {74, 30, 5});
  // The axes are 40 apart and the radii 5 and 4, so the walls are 40 - 5 - 4 = 31 apart. A rim in
  // place of its wall, at either end, must change nothing.
  for (const std::vector<int>& ends : {std::vector{ownWall, wall}, {rim, wall}, {wall, rim}}) {
    EXPECT_NEAR(31, hosted.Value(hosted.Create(RelationTypeDistance, ends)), 1e-9);
  }
  const int corner = EdgeAt(plate, {0, 0, 10});
  // The upright edge stands at the origin, the hole's axis at (30, 30). From the root of 1800,
  // about 42.43, the radius of 5 is taken off.
  EXPECT_NEAR(std::hypot(30, 30) - 5, hosted.Value(hosted.Create(RelationTypeDistance, {rim, corner})), 1e-9);

  const int distance = hosted.Create(RelationTypeDistance, {rim, wall});
  // With the axis at one end only the other radius counts: 40 - 5 = 35.
  part.Call(slot::RelationSetSubtype, distance, hosted.ReferTo(wall), RelationSubtypeAxis, true);
  EXPECT_NEAR(35, hosted.Value(distance), 1e-9);
  part.Call(slot::RelationSetValue, distance, 37.0);
  // Asking for 37 changes the model, and after that the relation has no issue left.
  EXPECT_EQ(UpdateStatusModelChanged, part.Call(slot::Update));
  EXPECT_EQ(0, hosted.CountIssues(distance));
}

TEST(HostedRelations, NameTheFacesOfTheirClassesThatHold) {
  HostedRelation hosted;
  InteractionHandle& part = hosted.part;
  const int plate = MakePlate({.bosses = {{20, 40, 10, 10, 10}, {80, 40, 10, 10, 10}}});
  const int left = FaceAt(plate, {15, 40, 25}), right = FaceAt(plate, {85, 40, 25}), back = FaceAt(plate, {85, 60, 5});
  // A plane at x 50 with its normal along x, midway between the outer walls at x 15 and 85.
  const BX_PLANE_sf_s middle = {{{50, 0, 0}, {1, 0, 0}, {0, 1, 0}}};
  int plane = 0;
  ASSERT_EQ(0, BX_PLANE_create(&middle, &plane));
  // Ties the loose plane to the plate before a reference is made to it.
  ASSERT_EQ(0, BX_PART_add_geoms(plate, 1, &plane));
  // Gathers one face in a class and gives the reference that stands for the class, so the relation
  // below is made between classes.
  const auto headOf = [&](int face) {
    const Array<int> members = {hosted.ReferTo(face)};
    const int alike = part.Call(slot::CreateEquivalenceClass, EquivalenceClassTypeIdentical, members, nullptr);
    return part.Call(slot::EquivalenceClassCreateHeadReference, alike);
  };
  const int symmetric = hosted.Relate(RelationTypeSymmetric, {headOf(left), headOf(right), hosted.ReferTo(plane)});
  ASSERT_NE(0, symmetric) << part.Result();
  Array<Array<int>> first, second;
  EXPECT_EQ(1, part.Call(slot::RelationGetSymmetricPairs, symmetric, first, second));
  // The pairs name the face itself, with 0 for no instance, and not the class that the relation
  // was given.
  EXPECT_EQ((Array<Array<int>>{{left, 0}}), first);
  EXPECT_EQ((Array<Array<int>>{{right, 0}}), second);

  const int across = hosted.Create(RelationTypePerpendicular, {left, back});
  // A type that fits but has no pairs gives 0 with success. That differs from the calls below,
  // where the type itself is wrong.
  EXPECT_EQ(0, part.Call(slot::RelationGetPerpendicularPairs, across, first, second)) << "only edges of profiles count";
  EXPECT_EQ(ResultTypeSuccess, part.Result());
  for (const auto& other : {slot::RelationGetSymmetricPairs, slot::RelationGetTangentPairs,
                            slot::RelationGetTangentAtEdgePairs, slot::RelationGetLiesOnEdgePairs}) {
    EXPECT_EQ(0, part.Call(other, across, first, second));
    EXPECT_EQ(ResultTypeNotFound, part.Result()) << "of another type";
  }
}

TEST(HostedRelations, NameTheEdgesThatTouchBeforeAnyFind) {
  HostedRelation hosted;
  InteractionHandle& part = hosted.part;
  // Two edges that share the corner at (10, 0, 0) and meet there at a right angle.
  const int wire = MakeWire(std::vector<Vec3>{{0, 0, 0}, {10, 0, 0}, {10, 10, 0}}, false);
  const double origin[] = {0, 0, 0}, up[] = {0, 0, 1}, x[] = {1, 0, 0};
  part.Call(slot::CreateProfile, Array<int>{wire}, origin, up, x);
  // Set before the relation is made. No configure runs here, so the pair has to come from the
  // relation and the model alone.
  part.Call(slot::SetFindPerpendicularMode, FindPerpendicularModeTouching);
  const int corner = hosted.Create(RelationTypePerpendicular, {EdgeAt(wire, {5, 0, 0}), EdgeAt(wire, {10, 5, 0})});
  Array<Array<int>> first, second;
  EXPECT_EQ(1, part.Call(slot::RelationGetPerpendicularPairs, corner, first, second)) << part.Result();
}

TEST(HostedRelations, RefuseWhatTheirTypeDoesNotKnow) {
  HostedRelation hosted;
  InteractionHandle& part = hosted.part;
  const int block = MakeBlock(), top = TopFace(block), bottom = FaceAt(block, {50, 30, 0});
  const int distance = hosted.Create(RelationTypeDistance, {top, bottom});
  // Both relations join the same two faces, so what is refused below depends on the type and not
  // on the faces.
  const int offset = hosted.Create(RelationTypeOffset, {top, bottom}), end = hosted.ReferTo(top);
  part.Call(slot::RelationSetAlignment, distance, AlignmentTypeOpposed);
  EXPECT_EQ(ResultTypeNotAllowed, part.Result());
  part.Call(slot::RelationSetAlignment, offset, AlignmentTypeOpposed);
  EXPECT_EQ(ResultTypeSuccess, part.Result());
  EXPECT_EQ(AlignmentTypeOpposed, part.Call(slot::RelationGetAlignment, offset));
  part.Call(slot::RelationSetReferenceSense, distance, end, false);
  EXPECT_EQ(ResultTypeNotAllowed, part.Result());
  // A distance does not know this question, while an offset answers it with true although nothing
  // was set.
  part.Call(slot::RelationGetValueConstrained, distance);
  EXPECT_EQ(ResultTypeNotAllowed, part.Result());
  EXPECT_TRUE(part.Call(slot::RelationGetValueConstrained, offset));
  part.Call(slot::RelationSetUnsupported, 0, 0);
  EXPECT_EQ(ResultTypeNotAllowed, part.Result());

  Array<int> boundary;
  // Unlike the settings above, boundary references are taken by a distance. They are read back as
  // the same reference that ReferTo gives for the bottom.
  part.Call(slot::RelationSetReferenceBoundaryReferences, distance, end, Array<int>{hosted.ReferTo(bottom)});
  EXPECT_EQ(1, part.Call(slot::RelationGetReferenceBoundaryReferences, distance, end, &boundary));
  EXPECT_EQ(Array<int>{hosted.ReferTo(bottom)}, boundary);
}
