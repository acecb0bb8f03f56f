// Of many motions that serve, a user expects one: what he pulls goes where he pulls, what is tied follows, all else
// stays. Wherever the part lies, and wherever and however often it is placed.

#include <gtest/gtest.h>

#include <array>
#include <cmath>
#include <functional>
#include <numbers>

#include "adaptors/RoundedProfile.h"
#include "adaptors/kernel/BXUtils.h"
#include "adaptors/kernel/TangentFaces.h"
#include "api/HostedFind.h"
#include "api/Places.h"
#include "host/slots/Connector.h"
#include "host/slots/CutPaste.h"
#include "host/slots/DeleteFaces.h"
#include "host/slots/Feature.h"
#include "host/slots/Geometry.h"
#include "host/slots/Interaction.h"
#include "host/slots/Offset.h"
#include "host/slots/Operation.h"
#include "host/slots/Options.h"
#include "host/slots/Part.h"
#include "host/slots/Pattern.h"
#include "host/slots/Plate.h"
#include "host/slots/Reference.h"
#include "host/slots/Relation.h"
#include "host/slots/Replace.h"
#include "host/slots/Section.h"
#include "host/slots/Selection.h"
#include "host/slots/Shell.h"
#include "host/slots/Staging.h"
#include "host/slots/Stepping.h"
#include "host/slots/Taper.h"
#include "kernel/bx.h"
#include "kernel/geometry/Transform.h"
#include "kernel/operations/Imprint.h"
#include "modelling/Bodies.h"
#include "support/Finding.h"
#include "support/Kernel.h"
#include "support/Parts.h"
#include "support/Turned.h"
#include "support/Workpiece.h"

using namespace QOR;
using kernel::Transform;

namespace {

using kernel::kPi;

// A way to tell an edit.
struct Telling {
  const char* what = "";
  Transform home;                 // where the part lies by itself
  std::vector<Transform> placed;  // its instances: the host sees it in the last one
};

// A part that a host edits. All places and ways are those of the part as it was made.
struct PlacedPart : HostedFind {
  // Makes the body, moves it home and then places an instance for each transform. Without one,
  // instance_ stays 0 and seen_ is the home place, so the body is edited by itself.
  explicit PlacedPart(int (*make)(), const Telling& telling = {})
      : body(make()), home_(telling.home), seen_(telling.home) {
    MoveBody(body, home_);
    // Every round overwrites instance_ and seen_, so the last one counts. The instances before it
    // stay in the part, and an edit has to come out the same beside them.
    for (const Transform& transform : telling.placed) {
      Double4x4 place;
      std::copy(&transform.m[0][0], &transform.m[0][0] + 16, &place.m[0][0]);
      instance_ = part.Call(slot::CreateInstance, body, place);
      seen_ = home_.Then(transform);
    }
  }

  // Hands the base a fresh set of levels, reads back what the part then holds and raises the
  // wanted pairs in it. The other entries go back as they came.
  void LookFor(const std::vector<std::pair<GeometricFindRelationshipType, GeometricFindGeometryType>>& wanted) {
    HostedFind::LookFor(Levels());
    GeometricFindData data;
    part.Call(slot::GetGeometricFindData, data);
    for (const auto& [type, geometry] : wanted) data.levels[type][geometry] = GeometricFindLevelAll;
    part.Call(slot::SetGeometricFindData, data);
  }
  void LookForAllClasses() {
    GeometricFindData data;
    part.Call(slot::GetGeometricFindData, data);
    for (auto& type : data.levels) {
      for (auto& level : type) {
        // What is marked as not supported keeps its mark, and all the rest is raised.
        if (level != GeometricFindLevelNotSupported) level = GeometricFindLevelAll;
      }
    }
    part.Call(slot::SetGeometricFindData, data);
  }
  // Faces in one plane, about one axis, and tangent at an edge.
  void LookForTangents() {
    LookFor({{GeometricFindRelationshipTypeSamePlane, GeometricFindGeometryTypePlane},
             {GeometricFindRelationshipTypeSameAxis, GeometricFindGeometryTypeCylinder},
             {GeometricFindRelationshipTypeTangentAtEdge, GeometricFindGeometryTypePlane},
             {GeometricFindRelationshipTypeTangentAtEdge, GeometricFindGeometryTypeCylinder}});
  }
  // About one axis, with their rims.
  void LookForAxes() {
    LookFor({{GeometricFindRelationshipTypeSameAxis, GeometricFindGeometryTypeCylinder},
             {GeometricFindRelationshipTypeSameAxis, GeometricFindGeometryTypeCircle}});
  }
  // An option holds for an ordered pair of geometries, so it is set both ways round. Calls add to
  // each other, so a test can look for several relations, each at a level of its own.
  void LookForRelations(std::initializer_list<FindRelationType> types, FindGeometryType one, FindGeometryType other,
                        int level = 2) {
    part.Call(slot::SetGeometricFindAlgorithm, GeometricFindAlgorithmRelationBased);
    for (const FindRelationType type : types) {
      part.Call(slot::SetRelationGeometryOption, type, one, other, level);
      part.Call(slot::SetRelationGeometryOption, type, other, one, level);
    }
  }
  // Smooth neighbours of flat faces, blends among them.
  void LookForSmoothNeighbours() {
    part.Call(slot::SetFindGeometricBlends, true);
    LookForRelations({FindRelationTypeTangentAtEdge}, FindGeometryTypePlane, FindGeometryTypeCylinderPartial);
  }
  void LookForRelations(std::initializer_list<FindRelationType> types) {
    // Planes with planes, planes with round faces, round faces with each other. Full cylinders are
    // not among them, so a test that wants bores in one piece has to name these.
    constexpr auto kPlane = FindGeometryTypePlane, kRound = FindGeometryTypeCylinderPartial;
    LookForRelations(types, kPlane, kPlane), LookForRelations(types, kPlane, kRound);
    LookForRelations(types, kRound, kRound);
  }

  // The body lies at home whatever its instances do, so the place goes through home_ alone and not
  // through seen_.
  int At(const Vec3& place) const { return FaceAt(body, home_.Point(place)); }
  // With 0 for the instance: what is related is told of the body itself, while what is dragged is
  // named in the last instance.
  int Face(const Vec3& place) { return part.Call(slot::CreateReference, At(place), 0); }
  int Vertex(const Vec3& place) { return part.Call(slot::CreateReference, VertexAt(body, home_.Point(place)), 0); }
  // Reports a relation that cannot be made and still hands the 0 on, as a function with a value
  // cannot leave by an ASSERT.
  int Relate(RelationType type, const Array<int>& ends) {
    const int relation = part.Call(slot::CreateRelation, type, ends);
    EXPECT_NE(0, relation) << part.Result();
    return relation;
  }
  // A plane of its own.
  int Plane(const Vec3& place, const Vec3& normal) {
    // The place is shifted and turned, the normal just turned. The plane is then added to the
    // body, so that a reference can name it like a face.
    const Vec3 p = home_.Point(place), n = home_.Vector(normal);
    const int plane = VOVERAD019::BXUtils().PlaneCreate({p.x, p.y, p.z}, {n.x, n.y, n.z});
    part.Call(slot::GeometryAddToBody, plane, body, 0LL);
    return part.Call(slot::CreateReference, plane, 0);
  }
  // One that mirrors the part.
  void Mirror(const Vec3& place, const Vec3& normal) {
    part.Call(slot::SetSymmetryPlanes, Array<int>{Plane(place, normal)});
  }

  // Edits up to the update. What is selected is seen in the last instance.
  void Select(const Vec3& place) {
    part.Call(slot::AddSelectedReference, part.Call(slot::CreateReference, At(place), instance_));
  }
  // An ASSERT leaves this function but not its caller. Whoever goes on to step the drag has to
  // wrap the call in ASSERT_NO_FATAL_FAILURE, or it would step an edit that has not begun.
  void Start() {
    ASSERT_TRUE(part.Call(slot::OperationConfigure)) << part.Result();
    part.Call(slot::OperationStart);
    ASSERT_EQ(ResultTypeSuccess, part.Result());
  }
  // Adds to what is selected already, so a Select before it makes several faces go in one drag.
  void Drag(const Vec3& face, const Vec3& by) {
    Select(face);
    DragSelected(by);
  }
  // The edge that a plane leaves there. The part must lie where it was made.
  void DragShown(const PlaneData& plane, const Vec3& edge, const Vec3& by) {
    // Cuts the part by a plane and drags the line that a face leaves in the cut. The cut is a body
    // with a placing of its own, so the edge is looked up there and selected together with that
    // placing.
    const int section =
        part.Call(slot::CreateSection, part.Call(slot::CreateReference, part.Call(slot::CreatePlane, plane), 0));
    int placing = 0;
    ASSERT_TRUE(part.Call(slot::SectionGenerateGeometry, section, part.Call(slot::CreateInstance, body, Double4x4()),
                          placing, nullptr, nullptr));
    const int shown = EdgeAt(part.Call(slot::InstanceGetBody, placing), edge);
    part.Call(slot::AddSelectedReference, part.Call(slot::CreateReference, shown, placing));
    DragSelected(by);
  }
  void DragSelected(const Vec3& by) {
    // Told as the host sees it: a part placed 2000 along x and dragged by 5 starts at (2000, 0, 0)
    // and goes to (2005, 0, 0). The direction is the way itself, not brought to a length of 1.
    const Vec3 from = seen_.Point({}), to = seen_.Point(by), way = seen_.Vector(by);
    const double origin[] = {from.x, from.y, from.z}, along[] = {way.x, way.y, way.z}, place[] = {to.x, to.y, to.z};
    part.Call(slot::OperationSetDragLinear, origin, along, origin);
    ASSERT_NO_FATAL_FAILURE(Start());
    part.Call(slot::OperationStepDragLinear, place);
  }
  // The same motion as Drag, but told as a whole transform, which could also turn the face.
  void Shift(const Vec3& face, const Vec3& by) {
    Select(face);
    part.Call(slot::OperationSetDragByTransform);
    ASSERT_NO_FATAL_FAILURE(Start());
    Step(Transform::Translation(seen_.Vector(by)));
  }
  // Takes the whole way from the start of the edit, not what is added to the last step.
  void Step(const Transform& drag) { part.Call(slot::OperationStepDragByTransform, drag.m); }
  // The axis goes through the place by which the face is named. One side of a slot named at its
  // middle thus turns about its middle.
  void Turn(const Vec3& face, const Vec3& axis, double angle) {
    Select(face);
    const Vec3 p = seen_.Point(face), a = seen_.Vector(axis);
    const double place[] = {p.x, p.y, p.z}, direction[] = {a.x, a.y, a.z};
    part.Call(slot::OperationSetDragRotate, place, direction);
    ASSERT_NO_FATAL_FAILURE(Start());
    part.Call(slot::OperationStepDragRotate, angle);
  }
  // Takes a change but steps to a value: a radius of 4 with a change of 2 is stepped to 6. The
  // value is read after the start, so several edits in a row build on each other.
  void Drive(int relation, double change) {
    part.Call(slot::OperationSetDragRelationValue, relation);
    ASSERT_NO_FATAL_FAILURE(Start());
    part.Call(slot::OperationStepDragRelationValue, relation, part.Call(slot::RelationGetValue, relation) + change);
  }
  // Updates and ends the edit, so that the next one can begin.
  void Finish() {
    EXPECT_EQ(UpdateStatusModelChanged, part.Call(slot::OperationUpdate)) << part.Result();
    part.Call(slot::OperationEnd);
    part.Call(slot::OperationClear);
    // What is selected outlives the operation. Left there, it would be dragged along by the next
    // edit.
    part.Call(slot::ClearSelections);
  }
  // Makes a relation that stays in the part, so a second call drives a second one beside it.
  void DriveDistance(const Vec3& from, const Vec3& to, double change) {
    Drive(Relate(RelationTypeDistance, {Face(from), Face(to)}), change);
  }

  const int body;

 private:
  const Transform home_;
  // From the part as made to where the host sees it: home first, then the last instance.
  Transform seen_;
  // 0 names the body itself, without a placing.
  int instance_ = 0;
};

// Corners are told as x and z, and the profile is 60 deep along y. The top falls by 0.1 to the
// left, so its ends are nearly but not quite alike.
int MakeLowered() { return MakeProfile({{0, 0}, {100, 0}, {100, 40}, {0, 39.9}}); }
int MakePrism() { return MakeProfile({{0, 0}, {100, 0}, {80, 40}, {10, 45}}); }
int MakeHoles() { return MakePlate({.holes = {{20, 30, 5}, {50, 30, 5}, {80, 30, 5}}}); }
// Sunk by 10, from z = 20 to a ground at 10. The ends have a radius of 5 about x = 40 and 60, so
// they are met at 35 and 65, and the sides at y = 25 and 35.
int MakeSlot() { return MakeSlotted(-10); }
// The axis of the fillet runs along y at x = 96 and z = 16, 4 from the top and from the side. Its
// middle lies 4 * kDiagonal farther out in both directions.
int MakeFillet() { return MakeFilletBlock(4); }
int MakeSteppedShaft() { return MakeShaft({10, 15, 10}); }
// Corners are radius and height. The wall of 12 ends at 39 in a chamfer that leaves a radius of 11
// on top.
int MakeChamferedBar() { return MakeTurned({{12, 0}, {12, 39}, {11, 40}}); }
int MakeGroovedShaft() { return MakeTurned({{10, 0}, {10, 30}, {8, 30}, {8, 33}, {10, 33}, {10, 60}}); }
// 60 between the axes of its ends, which have a radius of 10.
int MakeLink() { return MakeRoundedProfile({{0, -10}, {60, -10, 1, 60, 0}, {60, 10}, {0, 10, 1, 0, 0}}, 20); }
int MakeRoundPocket() {
  // The pocket spans x = 30 to 70 and y = 15 to 45, its ground is at z = 10, and the axes of its
  // corners stand 5 inside.
  const int body = MakePlate({.pockets = {{50, 30, 40, 30, 10}}});
  EXPECT_TRUE(RoundEdges(body, {{30, 15, 16}, {70, 15, 16}, {30, 45, 16}, {70, 45, 16}}, 5));
  return body;
}
// With a hole in each of its round corners.
int MakeRoundedPlate() {
  // The holes stand at 8 from both sides and the corners have a radius of 8, so each hole shares
  // its axis with a corner.
  const int body = MakePlate({.x = 80, .y = 50, .z = 10, .holes = {{8, 8, 3}, {8, 42, 3}, {72, 8, 3}, {72, 42, 3}}});
  EXPECT_TRUE(RoundEdges(body, {{0, 0, 5}, {80, 0, 5}, {80, 50, 5}, {0, 50, 5}}, 8));
  return body;
}
// With round corners of 8 and a round foot of 3.
int MakeRoundBoss() {
  const int body = MakePlate({.bosses = {{50, 30, 60, 40, 20}}});
  // How far the middle of a round corner lies inside the sharp one, along x and along y alike.
  const double inset = 8 - 8 * kDiagonal;
  std::vector<Vec3> corners, feet = {{50, 10, 20}, {50, 50, 20}, {20, 30, 20}, {80, 30, 20}};
  for (const double x : {20.0, 80.0}) {
    for (const double y : {10.0, 50.0}) {
      corners.push_back({x, y, 30});
      // The foot runs round the corners too, so a place is needed in the middle of each arc, moved
      // inwards from the sharp corner.
      feet.push_back({x + (x < 50 ? inset : -inset), y + (y < 30 ? inset : -inset), 20});
    }
  }
  // The corners have to be round first: the arcs named in feet are edges that this makes. The &&
  // keeps the second call from running after the first has failed.
  EXPECT_TRUE(RoundEdges(body, corners, 8) && RoundEdges(body, feet, 3));
  return body;
}
// The axis of the foot along the front lies at y = 7 and z = 23. The middle of its hollow side is
// nearer to the boss and the plate, at about (50, 9.12, 20.88).
const Vec3 kFoot{50, 10 - (3 - 3 * kDiagonal), 20 + (3 - 3 * kDiagonal)};
// Round, with a radius of 5, and bent by a right angle about the z axis between ends of 30.
int MakeBentBar() {
  // Each frame stands at one end of the bend and looks along the straight part that leaves it, one
  // along -y and the other along -x.
  const kernel::Frame starts[] = {{{20, 0, 0}, {0, -1, 0}}, {{0, 20, 0}, {-1, 0, 0}}};
  NetBuilder builder(BX::BodyType::Solid);
  // Each circle is asked for twice, once in either direction, as the two faces at an edge must run
  // along it oppositely.
  const auto ring = [&](const kernel::Frame& frame, bool forward) {
    return NetBuilder::Fins{builder.Along(kernel::MakeCircle(frame, 5), {0, 2 * kPi}, forward)};
  };
  for (const kernel::Frame& start : starts) {
    const kernel::Frame end(start.origin + start.z * 30, start.z);
    builder.Face(kernel::MakePlane(end), true, {ring(end, true)});
    // The far ring backwards, as the cap has it forwards, and the near one forwards, as the bend
    // below takes it backwards.
    builder.Face(kernel::MakeCylinder(start, 5), true, {ring(end, false), ring(start, true)});
  }
  builder.Face(kernel::MakeTorus(kernel::Frame({}, {0, 0, 1}), 20, 5), true,
               {ring(starts[0], false), ring(starts[1], false)});
  return builder.Commit();
}
// Two eyes of 20 and 6, joined by straight sides, with a bore through the large one.
int MakeLinkOfUnlikeEyes() {
  // A corner with a turn begins an arc about the centre told after it. The sides touch both eyes
  // exactly: the radii differ by 14 over 50, so the lean has a sine of 0.28 and a cosine of 0.96,
  // which gives 20 * 0.28 = 5.6 and 20 * 0.96 = 19.2, and 50 + 6 * 0.28 = 51.68 at the small eye.
  return MakeRoundedProfile({{5.6, -19.2}, {51.68, -5.76, 1, 50, 0}, {51.68, 5.76}, {5.6, 19.2, 1, 0, 0}}, 20,
                            {{{8, 0, -1, 0, 0}, {-8, 0, -1, 0, 0}}});
}
int MakeLinkOfTwoBores() {
  return MakeRoundedProfile({{5.6, -19.2}, {51.68, -5.76, 1, 50, 0}, {51.68, 5.76}, {5.6, 19.2, 1, 0, 0}}, 20,
                            {{{8, 0, -1, 0, 0}, {-8, 0, -1, 0, 0}}, {{53, 0, -1, 50, 0}, {47, 0, -1, 50, 0}}});
}
// Two eyes of 10 with bores of 5, and a fillet of 1 all round.
int MakeFilletedLink() {
  const int body =
      MakeRoundedProfile({{0, -10}, {50, -10, 1, 50, 0}, {50, 10}, {0, 10, 1, 0, 0}}, 20,
                         {{{5, 0, -1, 0, 0}, {-5, 0, -1, 0, 0}}, {{55, 0, -1, 50, 0}, {45, 0, -1, 50, 0}}});
  // Names one place on each piece of the rim at y = 0. The other rim stays sharp. A 0 tells that
  // the edges could not be rounded.
  return RoundEdges(body, {{25, 0, 10}, {60, 0, 0}, {25, 0, -10}, {-10, 0, 0}}, 1) ? body : 0;
}
// The flanks lean by more than 30 degrees.
int MakeCam() {
  // Radii of 20 and 8, their axes 20 apart: the sine of the lean is 12 / 20 = 0.6, nearly 37
  // degrees. The corners follow from that, 20 * 0.6 = 12 and 20 * 0.8 = 16.
  return MakeRoundedProfile({{12, -16}, {24.8, -6.4, 1, 20, 0}, {24.8, 6.4}, {12, 16, 1, 0, 0}}, 20,
                            {{{8, 0, -1, 0, 0}, {-8, 0, -1, 0, 0}}});
}
// These lean so much that its nose turns by less than a quarter.
int MakeBluntCam() {
  // With the axes 15 apart the sine is 12 / 15 = 0.8, a lean of about 53 degrees, so the nose
  // turns by 180 - 2 * 53 = 74.
  return MakeRoundedProfile({{16, -12}, {21.4, -4.8, 1, 15, 0}, {21.4, 4.8}, {16, 12, 1, 0, 0}}, 20,
                            {{{8, 0, -1, 0, 0}, {-8, 0, -1, 0, 0}}});
}
// Three eyes of 10, 60 from each other, each with a bore of 5.
int MakeCrank() {
  // The axes form a triangle with sides of 60, about 51.96 high. The outline runs 10 outside of
  // it, so its corners lie by 10 * cos 30 and 10 * sin 30 = 5 off the axes.
  const double half = std::sqrt(0.75), high = 60 * half, out = 10 * half;
  // Two half circles of 5, which turn the other way than the outline, as they bound a hole.
  const auto bore = [](double x, double z) {
    return std::vector<ProfileCorner>{{x + 5, z, -1, x, z}, {x - 5, z, -1, x, z}};
  };
  return MakeRoundedProfile({{0, -10},
                             {60, -10, 1, 60, 0},
                             {60 + out, 5},
                             {30 + out, high + 5, 1, 30, high},
                             {30 - out, high + 5},
                             {-out, 5, 1, 0, 0}},
                            20, {bore(0, 0), bore(60, 0), bore(30, high)});
}
// It stands on a block, and its sides taper.
int MakeEar() {
  // Chosen so that the sides touch the eye. From its axis at (50, 60) the arc begins at (12, 3.5),
  // a radius of 12.5. The side goes down along (12.6875, -43.5), and 12 * 12.6875 = 3.5 * 43.5
  // makes the two perpendicular.
  constexpr double kFoot = 24.6875;
  return MakeRoundedProfile(
      {{0, 0}, {100, 0}, {100, 20}, {50 + kFoot, 20}, {62, 63.5, 1, 50, 60}, {38, 63.5}, {50 - kFoot, 20}, {0, 20}}, 20,
      {{{55, 60, -1, 50, 60}, {45, 60, -1, 50, 60}}});
}
// The mouths of its bores are round by 1, each of which takes so much away.
int MakeCrankWithRoundMouths() {
  const double high = 60 * std::sqrt(0.75);
  const int body = MakeCrank();
  std::vector<Vec3> mouths;
  // Each bore is made of two halves, so each of its six mouths has two edges, below and above the
  // axis, and both are named.
  for (const double y : {0, 20})
    for (const double z : {-5, 5}) mouths.insert(mouths.end(), {{0, y, z}, {60, y, z}, {30, y, high + z}});
  return RoundEdges(body, mouths, 1) ? body : 0;
}
// What is cut from a mouth is the corner between a right angle and a quarter circle of 1, carried
// round the axis of the bore at a distance of 5 and a little more. That little more is the term 5
// / 6 - kPi / 4. It comes to about 7.04.
const double kMouth = 2 * kPi * (5 * (1 - kPi / 4) + 5 / 6.0 - kPi / 4);
// Turned about the y axis, and written with nine digits.
Vec3 TurnedInFile(double x, double z, double angle) {
  // Rounding each number by itself leaves centres and ends of arcs that fit each other to about
  // 1e-9 and not exactly, just as a file would.
  const auto written = [](double value) { return std::round(value * 1e9) / 1e9; };
  return {written(x * std::cos(angle) - z * std::sin(angle)), 10, written(x * std::sin(angle) + z * std::cos(angle))};
}
// 100 long and 60 wide, with corners of 8 round holes of 3.
int MakeTurnedCoverPlate(double angle) {
  // Both the corner and its centre are turned and rounded. For a corner without an arc the centre
  // stays at the origin and the turn of 0 tells that it is not used.
  const auto corner = [angle](double x, double z, int turn = 0, double centreX = 0, double centreZ = 0) {
    const Vec3 at = TurnedInFile(x, z, angle), centre = TurnedInFile(centreX, centreZ, angle);
    return ProfileCorner{at.x, at.z, turn, centre.x, centre.z};
  };
  std::vector<std::vector<ProfileCorner>> holes;
  for (const double x : {8, 92})
    for (const double z : {8, 52}) holes.push_back({corner(x + 3, z, -1, x, z), corner(x - 3, z, -1, x, z)});
  return MakeRoundedProfile({corner(8, 0), corner(92, 0, 1, 92, 8), corner(100, 8), corner(100, 52, 1, 92, 52),
                             corner(92, 60), corner(8, 60, 1, 8, 52), corner(0, 52), corner(0, 8, 1, 8, 8)},
                            20, holes);
}
int MakeCoverPlate() { return MakeTurnedCoverPlate(0); }
// Around a bore of 8.
double AreaOfEyes(double large, double small, double apart) {
  // The sides lean as the radii differ. Two trapezoids lie between the axes, a sector of 2 * (kPi
  // - lean) belongs to the large eye and one of 2 * lean to the small one. For 20 and 6 at 50 the
  // sides are 48 long, and the trapezoids make 26 * 48 = 1248.
  const double less = large - small, lean = std::acos(less / apart);
  return (large + small) * std::sqrt(apart * apart - less * less) + large * large * (kPi - lean) +
         small * small * lean - 64 * kPi;
}
double AreaOfUnlikeEyes(double apart) { return AreaOfEyes(20, 6, apart); }
// Its corners of 5 turn about points that are 20 from the middle.
int MakeRoundTriangle() {
  std::vector<ProfileCorner> corners;
  for (const double angle : {0., 2 * kPi / 3, 4 * kPi / 3}) {
    // The arc at each corner turns by 120 degrees, from 60 before the direction in which the
    // corner points to 60 after it, so the three sides touch the arcs.
    const double x = 20 * std::cos(angle), y = 20 * std::sin(angle), from = angle - kPi / 3, to = angle + kPi / 3;
    corners.push_back({x + 5 * std::cos(from), y + 5 * std::sin(from), 1, x, y});
    corners.push_back({x + 5 * std::cos(to), y + 5 * std::sin(to)});
  }
  return MakeRoundedProfile(corners, 20);
}
// Its corner of 45 degrees is round.
int MakeGusset(const std::vector<std::vector<ProfileCorner>>& holes) {
  // How far from the sharp corner an arc of 6 touches the sides: 6 / tan(22.5 degrees), about
  // 14.49. The lower side is touched at (cutOff, 0), the leaning one at (on, on).
  const double cutOff = 6 + 6 * std::numbers::sqrt2, on = cutOff * kDiagonal;
  return MakeRoundedProfile({{on, on, 1, cutOff, 6}, {cutOff, 0}, {60, 0}, {40, 40}}, 20, holes);
}
// With a hole of 2 in that corner.
int MakeBoredGusset() {
  // Stands on the axis of the round corner, at (cutOff, 6) of the gusset.
  const double x = 6 + 6 * std::numbers::sqrt2;
  return MakeGusset({{{x + 2, 6, -1, x, 6}, {x - 2, 6, -1, x, 6}}});
}
int FindCornerOfGusset(PlacedPart& p) {
  // From the sharp corner to the axis are 6 / sin(22.5 degrees), about 15.68. Less the radius, the
  // middle of the arc is about 9.68 away, in the direction halfway between the sides.
  const double near = 6 / std::sin(kPi / 8) - 6;
  return p.Face({near * std::cos(kPi / 8), 10, near * std::sin(kPi / 8)});
}
// The sharp triangle has 60 * 40 / 2 = 1200. The corner loses two right triangles with legs of r
// and r * (1 + sqrt 2), but keeps the sector of 135 degrees between them.
double AreaOfGusset(double radius) { return 1200 - radius * radius * (1 + std::numbers::sqrt2 - 3 * kPi / 8); }
// An eye of 15 about a bore, on two sides that lead to the corners of its foot.
int MakeLug() {
  // The sides touch the eye at (14.4, 49.2): 14.4 and 4.2 from the axis make a radius of 15, and
  // the way down, (14.35, -49.2), is perpendicular to that, as 14.4 * 14.35 = 4.2 * 49.2.
  return MakeRoundedProfile({{-28.75, 0}, {28.75, 0}, {14.4, 49.2, 1, 0, 45}, {-14.4, 49.2}}, 20,
                            {{{8, 45, -1, 0, 45}, {-8, 45, -1, 0, 45}}});
}
// A block with round edges of 10 at its front.
int MakeRoundFront() {
  const int body = MakeBlock();
  return RoundEdges(body, {{0, 0, 10}, {100, 0, 10}}, 10) ? body : 0;
}
// Its end stays, from which the axis of the corner across is told. Answers the radius of that.
int RelateRoundFront(PlacedPart& p) {
  p.part.Call(slot::SetFindGeometricBlends, true);
  const double inset = 10 - 10 * std::sqrt(0.5);
  const int end = p.Face({100, 30, 10}), corner = p.Face({inset, inset, 10});
  p.Relate(RelationTypeFixed, {end});
  const int apart = p.Relate(RelationTypeDistance, {end, corner});
  // Counts the distance from the end to the axis, 90, and not to the round face. A larger radius
  // then has to push the side outwards, since the axis cannot give way.
  p.part.Call(slot::RelationSetSubtype, apart, corner, RelationSubtypeAxis, true);
  return p.Relate(RelationTypeRadius, {corner});
}
// A rib with a bore through each of its round ends.
int MakeBoredRib() {
  NetBuilder builder(BX::BodyType::Solid);
  AddSlotted(builder, 6);
  // The places that the two flat ends have among the faces that AddSlotted makes. The loops of the
  // bores are added to them, so that order must not change.
  constexpr int kBottom = 0, kEnd = 6;
  // Through rib and plate, 20 + 6 = 26 long, with a radius of 2 on the axes of the round ends.
  // Each ring is taken once by a flat face and once, the other way round, by the wall of the bore.
  for (const double x : {40, 60}) {
    const Vec3 low{x, 30, 0}, high{x, 30, 26};
    builder.net.faces[kBottom].loops.push_back({.fins = {builder.Ring(low, 2)}});
    builder.net.faces[kEnd].loops.push_back({.fins = {builder.Ring(high, 2, false)}});
    builder.Face(kernel::MakeCylinder(kernel::Frame(low, {0, 0, 1}), 2), false,
                 {{builder.Ring(low, 2, false)}, {builder.Ring(high, 2)}});
  }
  return builder.Commit();
}

// 120 x 80 x 12, its upright corners round by 10.
int MakeRoundPlate(const std::vector<PlateShape::Hole>& holes) {
  const int body = MakePlate({.x = 120, .y = 80, .z = 12, .holes = holes});
  EXPECT_TRUE(RoundEdges(body, {{0, 0, 6}, {120, 0, 6}, {120, 80, 6}, {0, 80, 6}}, 10));
  return body;
}
// The same with its upper rim round by 2.
int MakeRoundRim(const std::vector<PlateShape::Hole>& holes = {}) {
  constexpr double kNear = 10 - 10 * kDiagonal;
  const int body = MakeRoundPlate(holes);
  std::vector<Vec3> rim = {{60, 0, 12}, {60, 80, 12}, {0, 40, 12}, {120, 40, 12}};
  // The rim also runs round the corners that the plate already has, so the middles of these arcs
  // are named too. The corners have to be made before.
  for (const double x : {kNear, 120 - kNear}) {
    for (const double y : {kNear, 80 - kNear}) rim.push_back({x, y, 12});
  }
  EXPECT_TRUE(RoundEdges(body, rim, 2));
  return body;
}
// The slot ends round about x = 23 and 47. Where one end is smaller its sides taper.
int MakeSlottedPlateOf(double left, double right) {
  // The axes are 24 apart. For ends of 5 and 4.5 the sides lean by asin(0.5 / 24), for equal ones
  // not at all.
  const double lean = std::asin((left - right) / 24);
  // The point where a side leaves an end: perpendicular to the leaning side, above the axis for a
  // side of 1 and below it for -1. All of them stand about z = 60.
  const auto corner = [=](double x, double radius, int side, int turn = 0) {
    return ProfileCorner{x + radius * std::sin(lean), 60 + side * radius * std::cos(lean), turn, x, 60};
  };
  return MakeRoundedProfile(
      {{0, 0}, {120, 0}, {120, 80}, {0, 80}}, 12,
      {{corner(23, left, 1), corner(47, right, 1, -1), corner(47, right, -1), corner(23, left, -1, -1)}});
}
int MakeSlottedPlate() { return MakeSlottedPlateOf(5, 5); }
int MakeTaperedSlot() { return MakeSlottedPlateOf(5, 4.5); }
// In one line: the slot between x = 15 and 35, the tongue from the end of the plate, both with ends of 5 at z = 25.
int MakeSlotAndTongueOf(double end, double tip) {
  // The slot and the tongue have their sides in the same two planes, z = 20 and 30. With end and
  // tip one can choose how near to the slot the tongue begins and how long it is.
  return MakeRoundedProfile(
      {{0, 0}, {end, 0}, {end, 20}, {tip, 20, 1, tip, 25}, {tip, 30}, {end, 30}, {end, 50}, {0, 50}}, 12,
      {{{15, 30}, {35, 30, -1, 35, 25}, {35, 20}, {15, 20, -1, 15, 25}}});
}
int MakeSlotAndTongue() { return MakeSlotAndTongueOf(60, 90); }
int MakeSlotAndShortTongue() { return MakeSlotAndTongueOf(40, 55); }
// The same with the slot between x = 20 and 40 at z = 30, in the upper side of the tongue.
int MakeSlotBesideTongue() {
  return MakeRoundedProfile({{0, 0}, {60, 0}, {60, 20}, {90, 20, 1, 90, 25}, {90, 30}, {60, 30}, {60, 50}, {0, 50}}, 12,
                            {{{20, 35}, {40, 35, -1, 40, 30}, {40, 25}, {20, 25, -1, 20, 30}}});
}

// A level plate and an upright one, 2 thick, on a bend of radius 3 about (100, y, 5).
int MakeBentSheet() {
  return MakeRoundedProfile(
      {{0, 0}, {100, 0, 1, 100, 5}, {105, 5}, {105, 60}, {103, 60}, {103, 5, -1, 100, 5}, {100, 2}, {0, 2}}, 40);
}
void MakePlates(PlacedPart& p) {
  // Takes a plate by one face inside and one outside of it, 2 apart.
  const auto make = [&](int id, const Vec3& inner, const Vec3& outer) {
    return p.part.Call(slot::MakePlate, id, Array<int>{p.At(inner)}, Array<int>{p.At(outer)}, 2.0, Array<int>(), 0);
  };
  const int level = make(1, {50, 20, 2}, {50, 20, 0}), upright = make(2, {103, 20, 30}, {105, 20, 30});
  const int options = p.part.Call(slot::CreateConnectorOptions);
  // The axis lies 3 off the inner faces, the inner radius of the bend, and so at (100, y, 5).
  p.part.Call(slot::ConnectorOptionsSetAxisType, options, ConnectorAxisTypeInsidePlusOffset);
  p.part.Call(slot::ConnectorOptionsSetAxisOffset, options, 3);
  EXPECT_NE(0, p.part.Call(slot::MakeConnector, 3, level, upright, options)) << p.part.Result();
}
void TurnUpright(PlacedPart& p, double angle) {
  MakePlates(p);
  const int level = p.Face({50, 20, 0});
  // With the level plate held, the upright one is left to make the change of angle.
  p.Relate(RelationTypeFixed, {level});
  p.Drive(p.Relate(RelationTypeAngle, {level, p.Face({105, 20, 30})}), angle);
}
// One part of a shaft gets wider. A plane through the axis mirrors each part in the others.
void WidenMirrored(PlacedPart& p, bool isExact, const Vec3& wall) {
  p.Mirror({0, 0, 0}, {1, 0, 0});
  // Told before the search: with it just parts of the same radius count as mirrored, so the first
  // and the last part of 10 do, and the middle one of 15 does not.
  p.part.Call(slot::SetSymmetryMatchExact, isExact);
  p.LookForRelations({FindRelationTypeSymmetric}, FindGeometryTypeCylinderFull, FindGeometryTypeCylinderFull, 1);
  p.Drive(p.Relate(RelationTypeRadius, {p.Face(wall)}), 2);
}
// The distance of two axes, the first of which stays.
int RelateToFixedAxis(PlacedPart& p, const Vec3& fixed, const Vec3& other) {
  // The references are kept in one place, as the distance takes both and each is then told once
  // more that its axis is meant.
  const int ends[] = {p.Face(fixed), p.Face(other)};
  p.Relate(RelationTypeFixed, {ends[0]});
  const int apart = p.Relate(RelationTypeDistance, {ends[0], ends[1]});
  for (const int end : ends) p.part.Call(slot::RelationSetSubtype, apart, end, RelationSubtypeAxis, true);
  return apart;
}
// The eyes of a link get 55 apart, by their axes. That of the large one stays.
void SpreadEyes(PlacedPart& p, bool isNew, const Vec3& other = {56, 10, 0}) {
  // Both ways lead to 55: the first edit adds 5 to the 50 that are there, the second sets the new
  // value and names the relation as new. The place of the other eye may also be that of its bore.
  p.LookForRelations({FindRelationTypeConcentric, FindRelationTypeTangentAtEdge});
  const int apart = RelateToFixedAxis(p, {0, 10, 8}, other);
  if (!isNew) return p.Drive(apart, 5);
  p.part.Call(slot::RelationSetValue, apart, 55.0);
  p.part.Call(slot::OperationSetNewRelation, apart);
  p.Start();
}

void TellWhatStaysOfEyes(PlacedPart& p) {
  // All that is said here holds already in the link as it is made, and goes on to hold where an
  // eye shifts straight along it. It has to be no reason for anything else to move.
  const int bore = p.Face({0, 10, 8}), eye = p.Face({-20, 10, 0}), other = p.Face({56, 10, 0});
  const int sides[] = {p.Face({28.64, 10, 12.48}), p.Face({28.64, 10, -12.48})};
  for (const int side : sides) p.Relate(RelationTypeParallel, {eye, side});
  for (const int round : {bore, eye}) p.Relate(RelationTypeParallel, {round, other});
  p.Relate(RelationTypeTangent, {other, sides[1]});
}

// The edit of a case leads up to the update and leaves that to the test. It tells places as the
// part was made, so one row serves for all the ways in which the part can lie.
struct Case {
  const char* what;
  int (*make)();
  std::function<void(PlacedPart&)> edit;
  double volume;
  std::vector<Vec3> places;  // on faces that must be there afterwards
  double second = 0;         // the volume, where the second configure algorithm rightly leads to another one
};

const Case kCases[] = {
    {"the top tips, and no side goes far",
     MakeLowered,
     [](PlacedPart& p) {
       const int right = p.Relate(RelationTypeDistance, {p.Vertex({100, 0, 0}), p.Vertex({100, 0, 40})});
       // Tells the left height without driving it. It keeps its 39.9 while the right one gets 41,
       // and (41 + 39.9) / 2 * 100 * 60 = 242700.
       p.Relate(RelationTypeDistance, {p.Vertex({0, 0, 0}), p.Vertex({0, 0, 39.9})});
       p.Drive(right, 1);
     },
     242700,
     {{0, 30, 10}, {100, 30, 10}}},
    {"a slanted side makes room where corners are held from it",
     MakePrism,
     [](PlacedPart& p) {
       const int side = p.Face({5, 30, 22.5});
       // Both corners at x = 100 are held to the same side, and one of the two distances is
       // driven. The side has to answer it, not the corners.
       const int driven = p.Relate(RelationTypeDistance, {p.Vertex({100, 0, 0}), side});
       p.Relate(RelationTypeDistance, {p.Vertex({100, 60, 0}), side});
       p.Drive(driven, 5);
     },
     224720.219,
     {}},
    {"a fillet grows alone",
     MakeFillet,
     [](PlacedPart& p) {
       p.Drive(p.Relate(RelationTypeRadius, {p.Face({96 + 4 * kDiagonal, 30, 16 + 4 * kDiagonal})}), 2);
     },
     120000 - 60 * 36 * (1 - kPi / 4),
     {{100, 30, 10}, {50, 30, 20}}},
    {"a fillet takes its edges along",
     MakeFillet,
     [](PlacedPart& p) {
       p.LookFor({{GeometricFindRelationshipTypeSameDirection, GeometricFindGeometryTypeCylinder},
                  {GeometricFindRelationshipTypeSameDirection, GeometricFindGeometryTypeLine},
                  {GeometricFindRelationshipTypeSameDirection, GeometricFindGeometryTypeCircle}});
       p.Drive(p.Relate(RelationTypeRadius, {p.Face({96 + 4 * kDiagonal, 30, 16 + 4 * kDiagonal})}), 2);
     },
     120000 - 60 * 36 * (1 - kPi / 4),
     {{100, 30, 10}, {50, 30, 20}}},
    {"the round rim of a pin gets smaller alone",
     [] {
       const int pin = MakeCylinder(15, 20);
       EXPECT_TRUE(RoundEdges(pin, {{15, 0, 20}}, 4));
       return pin;
     },
     [](PlacedPart& p) {
       // From 4 to 3. Below the rim are 225 * 17, in the rim's height a core of 144 * 3, and round
       // that the quarter of a ring, 18 + 54 * kPi, all times kPi.
       p.Drive(p.Relate(RelationTypeMinorRadius, {p.Face({11 + 4 * kDiagonal, 0, 16 + 4 * kDiagonal})}), -1);
     },
     (4275 + 54 * kPi) * kPi,
     {{15, 0, 5}, {0, 0, 20}}},
    {"a round corner goes along with the one that it equals",
     MakeRoundedPlate,
     [](PlacedPart& p) {
       const int driven = p.Face({8 - 8 * kDiagonal, 8 - 8 * kDiagonal, 5});
       // Ties these two corners and not the others: two come to 6 while two stay 8. Of 80 x 50 the
       // corners take 200 - 50 * kPi and the holes 36 * kPi, and the plate is 10 thick.
       p.Relate(RelationTypeSimilar, {driven, p.Face({72 + 8 * kDiagonal, 8 - 8 * kDiagonal, 5})});
       p.Drive(p.Relate(RelationTypeRadius, {driven}), -2);
     },
     38000 + 140 * kPi,
     {}},
    {"a bar is bent more tightly between its straight ends",
     MakeBentBar,
     [](PlacedPart& p) {
       p.LookFor({{GeometricFindRelationshipTypeLiesOnPlane, GeometricFindGeometryTypeTorus},
                  {GeometricFindRelationshipTypeLiesOnPlane, GeometricFindGeometryTypeCircle}});
       // The bend goes from 20 to 18, so its arc is 9 * kPi long. Its ends stay in their planes,
       // and each straight part grows by 2 to 32, 64 together, with a section of 25 * kPi.
       p.Drive(p.Relate(RelationTypeRadius, {p.Face({25 * kDiagonal, 25 * kDiagonal, 0})}), -2);
     },
     (64 + 9 * kPi) * 25 * kPi,
     {{25, -15, 0}, {-15, 25, 0}}},
    {"a block with a fillet gets longer",
     MakeFillet,
     [](PlacedPart& p) {
       p.LookForTangents();
       p.DriveDistance({0, 30, 10}, {100, 30, 10}, 1.5);
     },
     121800 - 60 * 16 * (1 - kPi / 4),
     {}},
    {"a wall goes along with its fillet, and does not tip about a round corner",
     [] {
       const int body = MakeBlock();
       EXPECT_TRUE(RoundEdges(body, {{50, 0, 20}, {0, 0, 10}}, 2));
       return body;
     },
     [](PlacedPart& p) {
       p.LookForRelations({FindRelationTypeTangentAtEdge});
       p.Drag({50, 2 - 2 * kDiagonal, 18 + 2 * kDiagonal}, {0, -3, 0});
     },
     125897.758,
     {{50, -3, 10}}},
    {"a bottom tips about its edge with the side",
     [] { return MakeBlock(); },
     [](PlacedPart& p) {
       const int side = p.Face({100, 30, 10});
       p.Relate(RelationTypeFixed, {side});
       // The bottom turns about its edge at x = 100, so a wedge of 100 by 100 * tan(0.04) is lost
       // over a depth of 60: 300000 * tan(0.04).
       p.Drive(p.Relate(RelationTypeAngle, {p.Face({50, 30, 0}), side}), 0.04);
     },
     120000 - 300000 * std::tan(0.04),
     {{100, 30, 10}}},
    {"parallel sides open as if cut from a plate",
     [] { return MakeBlock(); },
     [](PlacedPart& p) {
       // Each side takes half of the angle and turns about its middle at y = 30. At y = 10 it has
       // moved by 20 * tan(0.05), and what is won at one end is lost at the other.
       p.Drive(p.Relate(RelationTypeAngle, {p.Face({0, 30, 10}), p.Face({100, 30, 10})}), 0.1);
     },
     120000,
     {{20 * std::tan(0.05), 10, 10}, {100 - 20 * std::tan(0.05), 10, 10}}},
    {"a round bar leans along its flat",
     MakeFlattenedBar,
     [](PlacedPart& p) {
       p.Drive(p.Relate(RelationTypeAngle, {p.Face({-20, 0, -20}), p.Face({0, 0, 0})}), 0.1);
     },
     47714.091,
     {}},
    {"the round sides of a bar with two flats lean along these",
     [] {
       // The round sides have a radius of 20, as 16 and 12 tell, and lie above and below. The
       // flats are at x = -16 and 16.
       return MakeRoundedProfile({{16, -12}, {16, 12, 1, 0, 0}, {-16, 12}, {-16, -12, 1, 0, 0}}, 40);
     },
     [](PlacedPart& p) {
       p.Drive(p.Relate(RelationTypeAngle, {p.Face({0, 20, 20}), p.Face({0, 20, -20})}), 0.1);
     },
     45089.797,
     {}},
    {"a slot stays one when a side turns",
     MakeSlot,
     [](PlacedPart& p) {
       p.LookForTangents();
       p.Turn({50, 25, 15}, {0, 0, 1}, 0.04);
     },
     117214.774,
     {{50, 35, 15}}},
    {"a link stays one when a side turns far",
     MakeLink,
     [](PlacedPart& p) {
       p.LookForTangents();
       p.Turn({30, 10, 10}, {0, 1, 0}, 0.2);
     },
     30476.560,
     {{30, 10, -10}}},
    {"holes keep their size",
     MakeHoles,
     [](PlacedPart& p) {
       const int left = p.Face({25, 30, 10}), middle = p.Face({55, 30, 10}), right = p.Face({85, 30, 10});
       // The distances are told, and no drag names the other holes. The last one pulls the middle
       // one and that the first, all by 2, and each keeps its radius of 5.
       p.Relate(RelationTypeDistance, {left, middle});
       p.Relate(RelationTypeDistance, {middle, right});
       p.Drag({85, 30, 10}, {2, 0, 0});
     },
     120000 - 1500 * kPi,
     {{27, 30, 10}, {57, 30, 10}, {87, 30, 10}}},
    {"mirrored parts keep their size when this was not compared",
     MakeSteppedShaft,
     [](PlacedPart& p) {
       // The middle part alone gets from 15 to 17, and its square from 225 to 289.
       WidenMirrored(p, false, {0, 15, 60});
     },
     40 * kPi*(100 + 289 + 100),
     {{0, 17, 60}}},
    {"also one that is like another one",
     MakeSteppedShaft,
     [](PlacedPart& p) {
       WidenMirrored(p, false, {0, 10, 20});
     },
     40 * kPi*(144 + 225 + 100),
     {{0, 12, 20}}},
    {"those found alike stay alike",
     MakeSteppedShaft,
     [](PlacedPart& p) {
       // As radii are compared here, the first and the last part count as a pair, and both come to
       // 12 while the middle one keeps 15.
       WidenMirrored(p, true, {0, 10, 20});
     },
     40 * kPi*(144 + 225 + 144),
     {{0, 15, 60}}},
    {"also in halves, which are no full cylinders alone",
     [] { return InHalves(MakeSteppedShaft()); },
     [](PlacedPart& p) {
       WidenMirrored(p, true, {0, 10, 20});
     },
     40 * kPi*(144 + 225 + 144),
     {{0, 15, 60}}},
    {"the end and the chamfer of a bar stay where its wall moves",
     MakeChamferedBar,
     [](PlacedPart& p) {
       p.LookForAxes();
       p.part.Call(slot::OperationSetDragOffsetValues, Array<int>{p.At({12, 0, 20})}, 0);
       ASSERT_NO_FATAL_FAILURE(p.Start());
       // The wall goes out from 12 to 14. The chamfer keeps its cone and its end of 11 at z = 40,
       // so it now meets the wall at 37: a cylinder of 37 and a frustum of 3.
       Array<double> offsets{2};
       p.part.Call(slot::OperationStepDragOffsetValues, offsets);
     },
     196 * 37 * kPi + Frustum(14, 11, 3),
     {{0, 0, 40}, {11.5, 0, 39.5}}},
    // The arcs on a boss, which the classes tie to each other, show two radii.
    {"upright corners keep their radius when the foot gets another one",
     MakeRoundBoss,
     [](PlacedPart& p) {
       p.LookForAxes();
       p.part.Call(slot::OperationSetDragBlendRadius, Array<int>{p.At(kFoot)});
       ASSERT_NO_FATAL_FAILURE(p.Start());
       // Takes the new radius itself, 4, while the next case drives a relation by 1. Both have to
       // lead to the same volume.
       p.part.Call(slot::OperationStepDragBlendRadius, 4.0);
     },
     167560.081,
     {}},
    {"also by a relation",
     MakeRoundBoss,
     [](PlacedPart& p) {
       p.LookForAxes();
       p.Drive(p.Relate(RelationTypeRadius, {p.Face(kFoot)}), 1);
     },
     167560.081,
     {}},
    {"a top goes up with the edges that lie in it",
     [] { return MakeBlock(); },
     [](PlacedPart& p) {
       p.LookForRelations({FindRelationTypeCoPlanar}, FindGeometryTypePlane, FindGeometryTypeLinearEdge, 1);
       p.Drag({50, 30, 20}, {0, 0, 5});
     },
     150000,
     {{50, 30, 25}}},
    {"a top goes up with its fillet",
     MakeFillet,
     [](PlacedPart& p) {
       p.LookForRelations({FindRelationTypeTangentAtEdge});
       p.Drag({50, 30, 20}, {0, 0, 1.5});
     },
     129000 - 60 * 16 * (1 - kPi / 4),
     {{50, 30, 21.5}}},
    {"both ends of a slot go",
     MakeSlot,
     [](PlacedPart& p) {
       p.LookForTangents();
       // The way is shared: from 30 to 31.5 each end goes 0.75 outwards, to 34.25 and 65.75, and
       // the axes are 21.5 apart.
       p.DriveDistance({35, 30, 15}, {65, 30, 15}, 1.5);
     },
     120000 - 10 * SlotArea(21.5, 5),
     {{34.25, 30, 15}, {65.75, 30, 15}}},
    {"whichever is named first",
     MakeSlot,
     [](PlacedPart& p) {
       p.LookForTangents();
       p.DriveDistance({65, 30, 15}, {35, 30, 15}, 1.5);
     },
     120000 - 10 * SlotArea(21.5, 5),
     {{34.25, 30, 15}, {65.75, 30, 15}}},
    {"both ends of a slot, their axes on the side of a tongue",
     MakeSlotBesideTongue,
     [](PlacedPart& p) {
       std::vector<std::pair<GeometricFindRelationshipType, GeometricFindGeometryType>> wanted;
       for (const auto shape : {GeometricFindGeometryTypePlane, GeometricFindGeometryTypeCylinder}) {
         for (const auto type : {GeometricFindRelationshipTypeSameDirection, GeometricFindRelationshipTypeSameShape,
                                 GeometricFindRelationshipTypeLiesOnPlane, GeometricFindRelationshipTypeTangentAtEdge})
           wanted.emplace_back(type, shape);
       }
       p.LookFor(wanted);
       // Both ends are named, one here and the other by the drag. The plate of 3000, the tongue of
       // 300 and its half circle of 12.5 * kPi keep their size, as does the slot of 200 + 25 *
       // kPi.
       p.Select({15, 6, 30});
       p.Drag({45, 6, 30}, {1.5, 0, 0});
     },
     12 * (3300 + 12.5 * kPi - (200 + 25 * kPi)),
     {{16.5, 6, 30}, {46.5, 6, 30}}},
    {"a slot goes whole with a tongue that its ends are held to, however near relations are looked for",
     MakeSlotBesideTongue,
     [](PlacedPart& p) {
       constexpr auto kPlane = FindGeometryTypePlane, kRound = FindGeometryTypeCylinderPartial;
       p.LookForRelations({FindRelationTypeTangentAtEdge}, kPlane, kRound, 1);
       // The axes of both ends lie in the upper side of the tongue, at z = 30. This relation alone
       // ties the slot to it, as the two have no edge in common.
       for (const double end : {15, 45}) p.Relate(RelationTypeCoPlanar, {p.Face({75, 6, 30}), p.Face({end, 6, 30})});
       p.Select({75, 6, 20});
       p.Select({95, 6, 25});
       // With its lower side and its tip selected too the tongue goes down whole. The sides of the
       // slot were at 35 and 25 and follow by 1.5.
       p.Drag({75, 6, 30}, {0, 0, -1.5});
     },
     12 * (3300 + 12.5 * kPi - (200 + 25 * kPi)),
     {{30, 6, 33.5}, {30, 6, 23.5}}},
    {"the ends of a curved slot go with one of its sides",
     [] {
       // A quarter turn about (60, 45), between radii of 24 and 32, with ends of 4. Its area is
       // 112 * kPi for the ring and 16 * kPi for both ends, and 128 * kPi also after the drag.
       return MakeRoundedProfile(
           {{0, 0}, {120, 0}, {120, 90}, {0, 90}}, 12,
           {{{60, 77, -1, 60, 45}, {92, 45, -1, 88, 45}, {84, 45, 1, 60, 45}, {60, 69, -1, 60, 73}}});
     },
     [](PlacedPart& p) {
       p.LookForTangents();
       p.Drag({60 + 32 * kDiagonal, 6, 45 + 32 * kDiagonal}, {1.5, 0, 0});
     },
     12 * (10800 - 128 * kPi),
     {{89.5, 6, 41}, {57.5, 6, 73}}},
    {"both ends of a rib go with their bores",
     MakeBoredRib,
     [](PlacedPart& p) {
       p.LookForTangents();
       // Told by the bores, not by the ends: their outer walls at 38 and 62 go apart by 1.5, and
       // each end has to follow its bore by 0.75.
       p.DriveDistance({38, 30, 10}, {62, 30, 10}, 1.5);
     },
     120000 + 6 * SlotArea(21.5, 5) - 2 * 26 * 4 * kPi,
     {{34.25, 30, 23}, {65.75, 30, 23}}},
    {"both feet of a rib go, with those of the next one",
     [] { return MakeRibbedPlate(2).body; },
     [](PlacedPart& p) {
       p.part.Call(slot::SetConfigureAlgorithm, ConfigureAlgorithm1);  // the second one holds one of them
       p.LookForTangents();
       p.DriveDistance({30, 52 - 2 * kDiagonal, 22 - 2 * kDiagonal}, {30, 8 + 2 * kDiagonal, 22 - 2 * kDiagonal}, 1.5);
     },
     132194.749,
     {{70, 52.75 - 2 * kDiagonal, 22 - 2 * kDiagonal}, {70, 7.25 + 2 * kDiagonal, 22 - 2 * kDiagonal}}},
    // These overlap before and after: their distance goes from -2 to -0.5.
    {"round corners of a narrow rib go apart",
     [] { return MakeRibbedPlate(1).body; },
     [](PlacedPart& p) {
       constexpr double kNear = 3 - 3 * kDiagonal;
       p.DriveDistance({25 + kNear, 50 - kNear, 30}, {35 - kNear, 50 - kNear, 30}, 1.5);
     },
     78870.519,
     {{24.25, 30, 30}, {35.75, 30, 30}}},
    // About corners that are equally far from a round edge, but for rounding.
    {"a block with round edges tips",
     [] { return MakeRoundBlock(3); },
     [](PlacedPart& p) {
       constexpr double kNear = 3 - 3 * kDiagonal;
       p.part.Call(slot::SetConfigureAlgorithm, ConfigureAlgorithm1);
       p.LookForTangents();
       p.DriveDistance({50, 60 - kNear, kNear}, {50, kNear, 20 - kNear}, 1.5);
     },
     125028.926,
     {}},
    // Whether a face moves at all does not hang on rounding.
    {"both sides of a block go with its round edges",
     [] { return MakeRoundBlock(3); },
     [](PlacedPart& p) {
       constexpr double kNear = 3 - 3 * kDiagonal;
       p.part.Call(slot::SetConfigureAlgorithm, ConfigureAlgorithm2);
       p.LookForAllClasses();
       p.DriveDistance({50, kNear, 20 - kNear}, {50, 60 - kNear, 20 - kNear}, 1.5);
     },
     121633.951,
     {{50, -0.75, 10}, {50, 60.75, 10}}},
    {"a sheet gets thicker with its bend",
     MakeBentSheet,
     [](PlacedPart& p) {
       MakePlates(p);
       p.LookForRelations({FindRelationTypeConcentric}, FindGeometryTypeCylinderPartial,
                          FindGeometryTypeCylinderPartial, 1);
       // To 3 from 2, outwards: the inner faces and the inner radius of 3 stay, and the outer
       // radius gets 6. The section is 100 * 3 + 55 * 3 + (36 - 9) * kPi / 4, and the sheet is 40
       // wide.
       p.part.Call(slot::OperationSetChangeSheetMetalThicknessValues, Array<int>{p.body}, Array<double>{3}, 0);
       p.Start();
     },
     19448.230,
     {{50, 20, 2}, {103, 20, 30}}},
    {"a slot gets wider when a side shifts",
     MakeSlot,
     [](PlacedPart& p) {
       p.LookForTangents();
       // The other side stays at y = 35, so the slot is 11 wide and both ends have to take a
       // radius of 5.5.
       p.Shift({50, 25, 15}, {0, -1, 0});
     },
     120000 - 10 * SlotArea(20, 5.5),
     {{50, 35, 15}}},
    {"a link too",
     MakeLink,
     [](PlacedPart& p) {
       p.LookForTangents();
       p.Shift({30, 10, 10}, {0, 0, 1});
     },
     20 * SlotArea(60, 10.5),
     {{30, 10, -10}}},
    {"an end of a rib goes with its bore and leaves the other one, however near relations are looked for",
     MakeBoredRib,
     [](PlacedPart& p) {
       constexpr auto kRound = FindGeometryTypeCylinderPartial;
       p.LookForRelations({FindRelationTypeConcentric}, FindGeometryTypeCylinderFull, kRound, 1);
       p.LookForRelations({FindRelationTypeTangentAtEdge}, FindGeometryTypePlane, kRound, 1);
       // Across the rib. The other end stays, so the axes are then hypot(20, 1.5) apart and the
       // sides lean, while the ends keep their 5.
       p.Drag({38, 30, 10}, {0, 1.5, 0});
     },
     120000 + 6 * SlotArea(std::hypot(20, 1.5), 5) - 2 * 26 * 4 * kPi,
     {{35, 31.5, 23}, {65, 30, 23}}},
    {"also when a side is rigid with that end",
     MakeBoredRib,
     [](PlacedPart& p) {
       constexpr auto kRound = FindGeometryTypeCylinderPartial;
       p.LookForRelations({FindRelationTypeConcentric}, FindGeometryTypeCylinderFull, kRound, 1);
       p.LookForRelations({FindRelationTypeTangentAtEdge}, FindGeometryTypePlane, kRound, 1);
       p.Relate(RelationTypeRigid, {p.Face({50, 35, 23}), p.Face({35, 30, 23})});
       p.Drag({38, 30, 10}, {0, 1.5, 0});
     },
     120000 + 6 * SlotArea(std::hypot(20, 1.5), 5) - 2 * 26 * 4 * kPi,
     {{35, 31.5, 23}, {65, 30, 23}}},
    {"an eye keeps its radius also when its bore goes straight along the link, and the sides lean",
     MakeLinkOfUnlikeEyes,
     [](PlacedPart& p) {
       p.LookForRelations({FindRelationTypeConcentric, FindRelationTypeTangentAtEdge});
       // The axes get from 50 to 55 apart. With both radii kept, the sides have to lean a little
       // less, and the area follows from the same formula.
       p.Drag({0, 10, 8}, {-5, 0, 0});
     },
     20 * AreaOfUnlikeEyes(55),
     {{-25, 10, 0}, {56, 10, 0}}},
    {"also when its axis is driven away from the other one",
     MakeLinkOfUnlikeEyes,
     [](PlacedPart& p) { SpreadEyes(p, false); },
     20 * AreaOfUnlikeEyes(55),
     {{-20, 10, 0}, {61, 10, 0}}},
    {"also when something is said of one side, however near relations are looked for",
     MakeLinkOfUnlikeEyes,
     [](PlacedPart& p) {
       constexpr auto kRound = FindGeometryTypeCylinderPartial;
       p.LookForRelations({FindRelationTypeConcentric}, FindGeometryTypeCylinderFull, kRound, 1);
       p.LookForRelations({FindRelationTypeTangentAtEdge}, FindGeometryTypePlane, kRound, 1);
       // True already, but said of one side alone. It must not make that side behave otherwise
       // than its twin.
       p.Relate(RelationTypeParallel, {p.Face({28.64, 10, 12.48}), p.Face({0, 10, 8})});
       p.Drag({0, 10, 8}, {-5, 0, 0});
     },
     20 * AreaOfUnlikeEyes(55),
     {{-25, 10, 0}, {56, 10, 0}}},
    {"also when that is that it touches the eye",
     MakeLinkOfUnlikeEyes,
     [](PlacedPart& p) {
       p.LookForRelations({FindRelationTypeConcentric, FindRelationTypeTangentAtEdge});
       p.Relate(RelationTypeTangent, {p.Face({28.64, 10, 12.48}), p.Face({-20, 10, 0})});
       p.Drag({0, 10, 8}, {-5, 0, 0});
     },
     20 * AreaOfUnlikeEyes(55),
     {{-25, 10, 0}, {56, 10, 0}}},
    {"also when the distance of the axes is said for the first time",
     MakeLinkOfUnlikeEyes,
     [](PlacedPart& p) { SpreadEyes(p, true); },
     20 * AreaOfUnlikeEyes(55),
     {{-20, 10, 0}, {61, 10, 0}}},
    {"and when it is that of two bores",
     MakeLinkOfTwoBores,
     [](PlacedPart& p) { SpreadEyes(p, true, {50, 10, 3}); },
     20 * (AreaOfUnlikeEyes(55) - 9 * kPi),
     {{-20, 10, 0}, {61, 10, 0}, {55, 10, 3}}},
    {"the other eye keeps its place, however much is said that stays so",
     MakeLinkOfUnlikeEyes,
     [](PlacedPart& p) {
       TellWhatStaysOfEyes(p);
       p.LookForRelations({FindRelationTypeConcentric, FindRelationTypeTangentAtEdge});
       p.Drag({0, 10, 8}, {-5, 0, 0});
     },
     20 * AreaOfUnlikeEyes(55),
     {{-25, 10, 0}, {56, 10, 0}}},
    {"likewise where classes are looked for",
     MakeLinkOfUnlikeEyes,
     [](PlacedPart& p) {
       TellWhatStaysOfEyes(p);
       p.LookForTangents();
       p.Drag({0, 10, 8}, {-5, 0, 0});
     },
     20 * AreaOfUnlikeEyes(55),
     {{-25, 10, 0}, {56, 10, 0}}},
    {"and when their distance is driven",
     MakeLinkOfTwoBores,
     [](PlacedPart& p) {
       TellWhatStaysOfEyes(p);
       constexpr auto kFull = FindGeometryTypeCylinderFull, kRound = FindGeometryTypeCylinderPartial;
       p.LookForRelations({FindRelationTypeConcentric}, kFull, kRound, 1);
       p.LookForRelations({FindRelationTypeTangentAtEdge}, FindGeometryTypePlane, kRound, 1);
       // Here the small eye is held and the large one goes, so the latter ends at -25 where the
       // cases above leave it at -20.
       p.Drive(RelateToFixedAxis(p, {50, 10, 3}, {0, 10, 8}), 5);
     },
     20 * (AreaOfUnlikeEyes(55) - 9 * kPi),
     {{-25, 10, 0}, {56, 10, 0}, {50, 10, 3}}},
    {"a side between them gets farther from a bore that stays: its eye gets stouter, and the other one does not",
     MakeLinkOfTwoBores,
     [](PlacedPart& p) {
       constexpr auto kFull = FindGeometryTypeCylinderFull, kRound = FindGeometryTypeCylinderPartial;
       p.LookForRelations({FindRelationTypeConcentric}, kFull, kRound, 1);
       p.LookForRelations({FindRelationTypeTangentAtEdge}, FindGeometryTypePlane, kRound, 1);
       // The side is named at its middle, halfway between the points where it touches the eyes.
       const int bore = p.Face({50, 10, 3}), side = p.Face({28.64, 10, 12.48});
       p.Relate(RelationTypeFixed, {bore});
       const int apart = p.Relate(RelationTypeDistance, {bore, side});
       p.part.Call(slot::RelationSetSubtype, apart, bore, RelationSubtypeAxis, true);
       // The side touches the small eye, so it is 6 from that axis, and 8 afterwards. That eye
       // becomes 8, the other keeps 20, and the sides lean by the new difference.
       p.Drive(apart, 2);
     },
     20 * (AreaOfEyes(20, 8, 50) - 9 * kPi),
     {{-20, 10, 0}, {58, 10, 0}, {50, 10, 3}}},
    {"the base circle of a cam gets smaller about its bore, however much the flanks lean",
     MakeCam,
     [](PlacedPart& p) {
       p.LookForRelations({FindRelationTypeConcentric, FindRelationTypeTangentAtEdge});
       // From 20 to 19, with the nose of 8 and both axes in place: its end stays at x = 28, and
       // the flanks have to find a new lean.
       p.Drive(p.Relate(RelationTypeRadius, {p.Face({-20, 10, 0})}), -1);
     },
     20 * AreaOfEyes(19, 8, 20),
     {{-19, 10, 0}, {0, 10, 8}, {28, 10, 0}}},
    {"also when its nose turns by less than a quarter",
     MakeBluntCam,
     [](PlacedPart& p) {
       p.LookForRelations({FindRelationTypeConcentric, FindRelationTypeTangentAtEdge});
       p.Drive(p.Relate(RelationTypeRadius, {p.Face({-20, 10, 0})}), -1);
     },
     20 * AreaOfEyes(19, 8, 15),
     {{-19, 10, 0}, {0, 10, 8}, {23, 10, 0}}},
    {"an eye of a crank gets wider about its bore, and the others stay",
     MakeCrank,
     [](PlacedPart& p) {
       p.LookForRelations({FindRelationTypeConcentric, FindRelationTypeTangentAtEdge});
       p.Drive(p.Relate(RelationTypeRadius, {p.Face({-10 * std::sqrt(0.75), 10, -5})}), 2);
     },
     20 * (3839.81509 - 75 * kPi),
     {{0, 10, 5}, {60, 10, 5}, {60 + 10 * std::sqrt(0.75), 10, -5}}},
    {"the bore of a crank takes its eye along, and the others stay about theirs",
     MakeCrank,
     [](PlacedPart& p) {
       p.part.Call(slot::SetFindGeometricBlends, true);
       p.LookForRelations({FindRelationTypeConcentric, FindRelationTypeTangentAtEdge});
       // The axes then form a triangle with a base of 65 and sides of 60 and sqrt(35^2 + 2700) =
       // sqrt(3925). The plate is that triangle, a strip of 10 along its sides and one full circle
       // of 10, less three bores of 5.
       p.Drag({0, 10, 5}, {-5, 0, 0});
     },
     20 * (65 * 15 * std::sqrt(3) + (125 + std::sqrt(3925)) * 10 + 25 * kPi),
     {{-5, 10, 5}, {60, 10, 5}, {60 + 10 * std::sqrt(0.75), 10, -5}}},
    {"also when its bores have round mouths at both ends",
     MakeCrankWithRoundMouths,
     [](PlacedPart& p) {
       constexpr auto kFull = FindGeometryTypeCylinderFull, kRound = FindGeometryTypeCylinderPartial;
       p.LookForRelations({FindRelationTypeConcentric}, kFull, kRound, 1);
       p.LookForRelations({FindRelationTypeTangentAtEdge}, FindGeometryTypePlane, kRound, 1);
       p.Drag({0, 10, 5}, {-5, 0, 0});
     },
     20 * (65 * 15 * std::sqrt(3) + (125 + std::sqrt(3925)) * 10 + 25 * kPi) - 6 * kMouth,
     {{-5, 10, 5}, {60, 10, 5}, {60 + 10 * std::sqrt(0.75), 10, -5}}},
    {"also when classes are looked for",
     MakeCrank,
     [](PlacedPart& p) {
       p.part.Call(slot::SetFindGeometricBlends, true);
       p.LookForTangents();
       p.Drag({0, 10, 5}, {-5, 0, 0});
     },
     20 * (65 * 15 * std::sqrt(3) + (125 + std::sqrt(3925)) * 10 + 25 * kPi),
     {{-5, 10, 5}, {60, 10, 5}, {60 + 10 * std::sqrt(0.75), 10, -5}}},
    {"both sides of an eye lean, though something is said of the fillet along one",
     MakeFilletedLink,
     [](PlacedPart& p) {
       p.LookForRelations({FindRelationTypeConcentric, FindRelationTypeTangentAtEdge});
       p.Relate(RelationTypeRadius, {p.Face({60, 10, 0})});
       // The distance is from the fillet along one side to the far end face, and nothing like it
       // is said of the other side. Both still have to lean alike.
       p.Relate(RelationTypeDistance, {p.Face({25, 1 - kDiagonal, 9 + kDiagonal}), p.Face({25, 20, 0})});
       p.Drive(p.Relate(RelationTypeRadius, {p.Face({-10, 10, 0})}), 2);
     },
     26505.487,
     {{-12, 10, 0}, {60, 10, 0}}},
    {"all eyes of a crank get wider, each about its bore",
     MakeCrank,
     [](PlacedPart& p) {
       p.LookForRelations({FindRelationTypeConcentric, FindRelationTypeTangentAtEdge});
       const double out = 10 * std::sqrt(0.75), high = 60 * std::sqrt(0.75);
       std::vector<int> radii;
       for (const Vec3& eye : {Vec3{-out, 10, -5}, {60 + out, 10, -5}, {30, 10, high + 10}}) {
         radii.push_back(p.Relate(RelationTypeRadius, {p.Face(eye)}));
         // Each relation has to be named before the start. Below, all three are stepped before the
         // one update, so no eye gets wider ahead of the others.
         p.part.Call(slot::OperationSetDragRelationValue, radii.back());
       }
       ASSERT_NO_FATAL_FAILURE(p.Start());
       for (const int radius : radii) p.part.Call(slot::OperationStepDragRelationValue, radius, 12.0);
     },
     20 * (900 * std::sqrt(3) + 180 * 12 + (144 - 75) * kPi),
     {{0, 10, 5}, {60, 10, 5}, {30, 10, -12}}},
    {"a slot gets wider when one end does, however it lies",
     MakeSlot,
     [](PlacedPart& p) {
       p.part.Call(slot::SetOrthoLockingMode, OrthoLockingModeLocalXYZ);
       p.LookForTangents();
       // The other end follows to 5.5, as the sides stay parallel. Both axes stay, so the ends go
       // out to 34.5 and 65.5.
       p.Drive(p.Relate(RelationTypeRadius, {p.Face({35, 30, 15})}), 0.5);
     },
     120000 - 10 * SlotArea(20, 5.5),
     {{34.5, 30, 15}, {65.5, 30, 15}}},
    {"but not when the other end is told its radius, too",
     MakeSlot,
     [](PlacedPart& p) {
       p.part.Call(slot::SetOrthoLockingMode, OrthoLockingModeLocalXYZ);
       p.LookForTangents();
       // Telling the radius is enough to hold it at 5. The sides then taper between 5.5 and 5. The
       // helper's area leaves out a bore of 8, so the case adds 64 * kPi again.
       p.Relate(RelationTypeRadius, {p.Face({65, 30, 15})});
       p.Drive(p.Relate(RelationTypeRadius, {p.Face({35, 30, 15})}), 0.5);
     },
     120000 - 10 * (AreaOfEyes(5.5, 5, 20) + 64 * kPi),
     {{34.5, 30, 15}, {65, 30, 15}}},
    {"a narrow round corner goes along its sides, and these stay",
     [] { return MakeGusset({}); },
     [](PlacedPart& p) {
       p.LookForRelations({FindRelationTypeConcentric, FindRelationTypeTangentAtEdge});
       // From 6 to 8. The corner slides away from its tip while its two sides stay, so just the
       // part near the tip is lost.
       p.Drive(p.Relate(RelationTypeRadius, {FindCornerOfGusset(p)}), 2);
     },
     20 * AreaOfGusset(8),
     {{40, 10, 0}, {30, 10, 30}}},
    {"also when a hole stands in it",
     MakeBoredGusset,
     [](PlacedPart& p) {
       p.part.Call(slot::SetFindGeometricBlends, true);
       p.Drive(p.Relate(RelationTypeRadius, {FindCornerOfGusset(p)}), 2);
     },
     20 * (AreaOfGusset(8) - 4 * kPi),
     {{40, 10, 0}, {30, 10, 30}}},
    {"and it goes along one side with the other, and takes the hole along",
     MakeBoredGusset,
     [](PlacedPart& p) {
       const int corner = FindCornerOfGusset(p);
       p.Relate(RelationTypeRadius, {corner});
       // Without this nothing would tie the hole to the corner in this case, as no relations are
       // looked for.
       p.Relate(RelationTypeConcentric, {corner, p.Face({6 + 6 * std::numbers::sqrt2, 10, 8})});
       // The lower side is 60 long and, 1.5 farther down, 62.25, as both its neighbours lean. That
       // adds 1.5 * 61.125, and the corner keeps its 6.
       p.Drag({40, 10, 0}, {0, 0, -1.5});
     },
     20 * (AreaOfGusset(6) + 1.5 * 61.125 - 4 * kPi),
     {{40, 10, -1.5}, {30, 10, 30}}},
    {"the sides of a round corner shift with it where no tangencies are looked for, though something is told of them",
     MakeRoundTriangle,
     [](PlacedPart& p) {
       p.part.Call(slot::SetConfigureAlgorithm, ConfigureAlgorithm1);  // the second one leans for that tangency
       const double high = std::sqrt(3);
       p.Relate(RelationTypeTangent, {p.Face({7.5, 10, 7.5 * high}), p.Face({-12.5, 10, 12.5 * high})});
       // The triangle grows evenly: its axes were 30 high and are now 32. That gives 32 * 32 /
       // sqrt 3 for the core, 32 * 30 / sqrt 3 for the strips of 5 and 25 * kPi for the corners.
       p.Drag({25, 10, 0}, {2, 0, 0});
     },
     20 * (32 * (32 + 6 * 5) / std::sqrt(3) + 25 * kPi),
     {{27, 10, 0}, {-15, 10, 0}}},
    {"an eye gets wider about its bore, and none of its sides leaves that to the other",
     MakeLug,
     [](PlacedPart& p) {
       p.LookForRelations({FindRelationTypeConcentric, FindRelationTypeTangentAtEdge});
       p.Drive(p.Relate(RelationTypeRadius, {p.Face({0, 10, 60})}), 1.5);
     },
     45781.254,
     {{0, 10, 61.5}, {0, 10, 53}},
     47324.613},
    {"a corner gets rounder, and takes along the one side that its axis leaves no room",
     MakeRoundFront,
     [](PlacedPart& p) { p.Drive(RelateRoundFront(p), 2); },
     20 * (102 * 60 - (4 - kPi) * 61),
     {{-2, 30, 10}, {100, 30, 10}, {50, 60, 10}}},
    {"a slot that is dragged narrower keeps its other side",
     MakeSlot,
     [](PlacedPart& p) {
       p.LookForRelations({FindRelationTypeParallel, FindRelationTypeTangent});
       // The dragged side goes from y = 25 to 26.5 and the other stays at 35, so the ends get a
       // radius of 4.25.
       p.Drag({50, 25, 15}, {0, 1.5, 0});
     },
     120000 - 10 * SlotArea(20, 4.25),
     {{50, 35, 15}}},
    {"a shaft in halves goes along whole",
     [] { return InHalves(MakeSteppedShaft()); },
     [](PlacedPart& p) {
       p.LookForTangents();
       // One half is named, and all halves of all three parts go: the volume stays, 100 + 225 +
       // 100 = 425 times 40 * kPi.
       p.Drag({0, 10, 20}, {1.5, 0, 0});
     },
     40 * 425 * kPi,
     {{1.5, 10, 20}, {1.5, -15, 60}}},
    {"a groove round a shaft keeps its width",
     MakeGroovedShaft,
     [](PlacedPart& p) {
       p.part.Call(slot::SetConfigureAlgorithm, ConfigureAlgorithm2);  // the first one takes no offsets
       p.LookFor({{GeometricFindRelationshipTypeOffset, GeometricFindGeometryTypePlane},
                  {GeometricFindRelationshipTypeSamePlane, GeometricFindGeometryTypePlane},
                  {GeometricFindRelationshipTypeSamePlane, GeometricFindGeometryTypeCircle}});
       // One wall of the groove is dragged from 30 to 31.5, and the other has to follow from 33 to
       // 34.5. The shaft then still has 57 at a radius of 10 and 3 at 8.
       p.Drag({9, 0, 30}, {0, 0, 1.5});
     },
     (57 * 100 + 3 * 64) * kPi,
     {{9, 0, 31.5}, {9, 0, 34.5}}},
    // The bend stays where it is, and neither plate gets longer for it.
    {"a plate turns about its bend",
     MakeBentSheet,
     [](PlacedPart& p) { TurnUpright(p, 0.2); },
     12991.279,
     {{50, 20, 0}, {100 + 3 * kDiagonal, 20, 5 - 3 * kDiagonal}}},
    {"and back",
     MakeBentSheet,
     [](PlacedPart& p) { TurnUpright(p, -0.2); },
     12993.013,
     {{50, 20, 0}, {100 + 3 * kDiagonal, 20, 5 - 3 * kDiagonal}}},
    // The first algorithm holds the far corner of the pocket, and the wall tips about it.
    {"a wall follows its round corner",
     MakeRoundPocket,
     [](PlacedPart& p) {
       p.LookForTangents();
       p.Drag({35 - 5 * kDiagonal, 20 - 5 * kDiagonal, 15}, {2, 0, 0});
     },
     108573.344,
     {{70, 30, 15}},
     108814.602},
    // All faces turn alike, each about its middle, so that the plate gets neither thicker nor thinner.
    {"a rib turns with its plate",
     [] { return MakeRibbedPlate(1).body; },
     [](PlacedPart& p) {
       p.part.Call(slot::SetConfigureAlgorithm, ConfigureAlgorithm2);
       LookForAllRelations(p.part);
       p.Turn({35, 30, 30}, {0, 1, 0}, 0.04);
     },
     77746.494,
     {}},
    {"a hole goes away from a fixed one",
     MakeRoundedPlate,
     [](PlacedPart& p) {
       p.part.Call(slot::SetConfigureAlgorithm, ConfigureAlgorithm2);
       LookForAllRelations(p.part);
       p.Relate(RelationTypeFixed, {p.Face({11, 42, 5})});
       p.DriveDistance({11, 8, 5}, {11, 42, 5}, 1.5);
     },
     38955.818,
     {{11, 42, 5}}},
    {"the plane stays about which two sides are symmetric",
     [] { return MakeBlock(); },
     [](PlacedPart& p) {
       // The two sides first, then the plane between them. The plane stays at x = 50, so the far
       // side goes out by 1.5 as well, and the block gets 103 long.
       p.Relate(RelationTypeSymmetric, {p.Face({0, 30, 10}), p.Face({100, 30, 10}), p.Plane({50, 30, 10}, {1, 0, 0})});
       p.Drag({0, 30, 10}, {-1.5, 0, 0});
     },
     123600,
     {{-1.5, 30, 10}, {101.5, 30, 10}}},
    {"a vertex that parts an edge is no corner about which a face could turn",
     [] {
       const int body = MakeGroovedBlock();
       EXPECT_EQ(0, BX_EDGE_euler_split(EdgeAt(body, {50, 0, 0}), 1, nullptr, nullptr));
       return body;
     },
     [](PlacedPart& p) {
       const int wall = p.Face({40, 30, 17});
       p.Relate(RelationTypeFixed, {wall});
       // The wall is held, so the bottom turns. It does so about its middle and not about the
       // vertex, and what goes on one side comes on the other, 114000 as before.
       p.Drive(p.Relate(RelationTypeAngle, {wall, p.Face({50, 30, 0})}), 0.04);
     },
     114000,
     {}},
    {"a rim gets another radius all round, told by the piece in one corner",
     [] { return MakeRoundRim(); },
     [](PlacedPart& p) {
       p.part.Call(slot::SetFindGeometricBlends, true);
       p.HostedFind::LookFor(GeometricFindRelationshipTypeLiesOnAxis);
       // The middle of the rim in a corner: its arc has a radius of 2 about a circle of 8, so the
       // place lies 8 + 2 * kDiagonal from the axis.
       constexpr double kOut = 8 + 2 * kDiagonal;  // from the corner's axis
       p.Drive(p.Relate(RelationTypeMinorRadius,
                        {p.Face({10 - kOut * kDiagonal, 10 - kOut * kDiagonal, 10 + 2 * kDiagonal})}),
               0.5);
     },
     113661.140,
     {{60, 0, 5}, {60, 40, 12}}},
    {"a bore counts once, though it is told in two halves",
     [] {
       return InHalves(MakePlate({.holes = {{30, 30, 4}}}));
     },
     [](PlacedPart& p) {
       p.LookForTangents();
       // Side and bore share the way evenly, 0.75 each, which makes the plate 100.75 x 60 = 6045
       // in section. Were each half counted by itself, the shares would not be even.
       p.DriveDistance({30, 34, 10}, {0, 30, 10}, 1.5);
     },
     20 * (6045 - 16 * kPi),
     {}},
    {"faces turn about their edge, however their surfaces lie",
     [] {
       return MakeProfile({{100, 0}, {80, 20}, {0, 20}, {0, 0}});
     },
     [](PlacedPart& p) {
       p.Drive(p.Relate(RelationTypeAngle, {p.Face({50, 30, 0}), p.Face({50, 0, 10})}), 0.04);
     },
     104067.211,
     {}},
    {"the front shifts with a bore, though a round corner could stay if it turned",
     [] {
       return MakeRoundPlate({{40, 28, 6}});
     },
     [](PlacedPart& p) {
       p.LookForSmoothNeighbours();
       // Ties the front to the bore at y = 28. The bore goes back by 1.5 and the front with it,
       // which takes 1.5 * 12 * 120 from the plate.
       p.Relate(RelationTypeDistance, {p.Face({46, 28, 6}), p.Face({60, 0, 6})});
       p.Drag({46, 28, 6}, {0, 1.5, 0});
     },
     112812.743 - 1.5 * 12 * 120,
     {{46, 29.5, 6}, {60, 1.5, 6}}},
    // Of the others many could move, and only do so by rounding.
    {"a hole leaves a wall that would take its round corners along",
     [] {
       return MakeRoundRim({{25, 25, 6}, {95, 25, 6}});
     },
     [](PlacedPart& p) {
       p.part.Call(slot::SetConfigureAlgorithm, ConfigureAlgorithm1);
       LookForAllRelations(p.part);
       p.DriveDistance({101, 25, 6}, {0, 40, 5}, 1.5);
     },
     111129.359,
     {{0, 40, 5}, {120, 40, 5}}},
};

// Turned about an axis that is parallel to none of the part's own, so that nothing can hang on
// faces lying along x, y or z.
const Transform kAskew = Transform::Rotation({10, -20, 5}, kernel::Unit({1, 2, 3}), 0.9);
// Turned first and then moved by thousands, so that the places have large coordinates.
const Transform kFar =
    Transform::Rotation({}, kernel::Unit({2, -1, 1}), 1.1).Then(Transform::Translation({3000, -4000, 0}));

// The first two place no instance, and a test below takes just these. An empty pair of braces
// within a list of placings is one instance that lies where the part does.
const Telling kTellings[] = {{"at home"},
                             {"turned", kAskew},
                             {"away", Transform::Translation({2000, 0, 0})},
                             {"placed at home", {}, {{}}},
                             {"placed far away and turned", {}, {kFar}},
                             {"turned, and placed twice", kAskew, {kFar, Transform::Translation({300, 0, 0})}}};

}  // namespace

// The parameter is the number of a part of the table, so that the parts can run as tests of their
// own.
class GivingWayPart : public testing::TestWithParam<int> {};

// Goes through each case in all six tellings. Volume and places are compared in the body, which an
// edit changes at home wherever its instances lie.
TEST_P(GivingWayPart, IsTheSameHoweverAnEditIsTold) {
  for (const Case& c : PartOf(kCases, GetParam())) {
    for (const Telling& telling : kTellings) {
      SCOPED_TRACE(testing::Message() << c.what << ", " << telling.what);
      PlacedPart part(c.make, telling);
      ASSERT_NO_FATAL_FAILURE(c.edit(part));
      EXPECT_EQ(UpdateStatusModelChanged, part.part.Call(slot::OperationUpdate)) << part.part.Result();
      // A second volume is taken where the case names one and the second algorithm is the one
      // under test. A 0 stands for none.
      EXPECT_NEAR(c.second && IsSecondAlgorithmTested() ? c.second : c.volume, Volume(part.body), 1e-3);
      for (const Vec3& place : c.places) EXPECT_NE(0, part.At(place));
    }
  }
}

INSTANTIATE_TEST_SUITE_P(Table, GivingWayPart, EachPart());

// Though each of its round corners stands about a hole, as the eyes of a crank do.
TEST(GivingWay, AHoleInTheCornerOfASquarePlateTakesBothSidesAlong) {
  PlacedPart p(MakeCoverPlate, kTellings[0]);
  p.part.Call(slot::SetFindGeometricBlends, true);
  p.part.Call(slot::SetOrthoLockingMode, OrthoLockingModeLocalXYZ);
  p.LookForRelations({FindRelationTypeConcentric, FindRelationTypeTangentAtEdge});
  // Diagonally, by the hole alone. Two sides have to go with it, to 105 x 65, while corners of 8
  // and holes of 3 keep their size.
  ASSERT_NO_FATAL_FAILURE(p.Drag({8, 10, 11}, {-5, 0, -5}));
  EXPECT_EQ(UpdateStatusModelChanged, p.part.Call(slot::OperationUpdate)) << p.part.Result();
  EXPECT_NEAR(20 * (105 * 65 - 64 * (4 - kPi) - 36 * kPi), Volume(p.body), 1e-3);
}

// Also when a hole elsewhere is dragged with it.
TEST(GivingWay, ASideTakesAlongTheHolesAboutItsCornersWhoseRadiiAreTold) {
  for (const bool isWithHole : {false, true}) {
    SCOPED_TRACE(isWithHole ? "with a hole" : "alone");
    PlacedPart p([] { return MakeRoundPlate({{110, 10, 4}, {60, 30, 5}}); });
    const double out = 110 + 10 * kDiagonal;
    p.Relate(RelationTypeRadius, {p.Face({out, 10 - 10 * kDiagonal, 6})});
    p.part.Call(slot::SetConfigureAlgorithm, ConfigureAlgorithm1);  // the other one leaves them where they are
    p.part.Call(slot::SetFindGeometricBlends, true);
    constexpr auto kFull = FindGeometryTypeCylinderFull, kRound = FindGeometryTypeCylinderPartial;
    p.LookForRelations({FindRelationTypeConcentric}, kFull, kRound, 1);
    p.LookForRelations({FindRelationTypeTangentAtEdge}, FindGeometryTypePlane, kRound, 1);
    // Named before the drag, so this hole goes by 5 as well. It has no part in what the corner's
    // hole should do.
    if (isWithHole) p.Select({65, 30, 6});
    ASSERT_NO_FATAL_FAILURE(p.Drag({120, 30, 6}, {5, 0, 0}));
    EXPECT_EQ(UpdateStatusModelChanged, p.part.Call(slot::OperationUpdate)) << p.part.Result();
    // The hole about the corner had its wall at x = 114, and after the drag it has to be met at
    // 119.
    EXPECT_NE(0, p.At({119, 10, 6}));
  }
}

// The front goes with the hole, and the hole about the other corner with the side.
TEST(GivingWay, NoSideLeansWhenOneIsDraggedWithTheHoleAboutItsCorner) {
  PlacedPart p([] { return MakeRoundPlate({{10, 10, 4}, {110, 10, 4}, {110, 70, 4}, {10, 70, 4}}); });
  // Tells the radius of all four corners, so that none of them can give way by getting larger or
  // smaller.
  for (const double x : {10 - 10 * kDiagonal, 110 + 10 * kDiagonal})
    for (const double y : {10 - 10 * kDiagonal, 70 + 10 * kDiagonal}) p.Relate(RelationTypeRadius, {p.Face({x, y, 6})});
  p.part.Call(slot::SetConfigureAlgorithm, ConfigureAlgorithm1);
  p.part.Call(slot::SetFindGeometricBlends, true);
  p.part.Call(slot::SetGeometricFindAlgorithm, GeometricFindAlgorithmRelationBased);
  LookAsTheGuideSays(p.part);
  p.Select({120, 30, 6});
  // The side and the hole are dragged together by one way. The side can follow it along x alone,
  // and the front goes down by 2 with the corner: 121.5 x 82.
  ASSERT_NO_FATAL_FAILURE(p.Drag({106, 10, 6}, {1.5, -2, 0}));
  EXPECT_EQ(UpdateStatusModelChanged, p.part.Call(slot::OperationUpdate)) << p.part.Result();
  EXPECT_NEAR(12 * (121.5 * 82 - 100 * (4 - kPi) - 64 * kPi), Volume(p.body), 1e-3);
  // The other hole on that side shifts along x and not along y.
  EXPECT_NE(0, p.At({107.5, 70, 6}));
}

// Does an edit and then its opposite as two finished edits, and the volume has to be back. An edit
// that gave way at another place on its way back would leave a difference.
TEST(GivingWay, LeadsBack) {
  constexpr double kNear = 10 - 10 * kDiagonal;
  const struct {
    const char* what;
    int (*make)();
    RelationType type;
    std::vector<Vec3> related;
    std::function<void(PlacedPart&, int relation, bool isBack)> edit;
  } cases[] = {
      {"a round corner, at a distance from another one",
       [] { return MakeRoundPlate({}); },
       RelationTypeDistance,
       {{kNear, kNear, 6}, {120 - kNear, kNear, 6}},
       [](PlacedPart& p, int, bool isBack) {
         // On the way back the corner is met 1.5 farther along, where the first drag has left it.
         p.Drag({(isBack ? 121.5 : 120) - kNear, kNear, 6}, {isBack ? -1.5 : 1.5, 0, 0});
       }},
      {"one end of a slot",
       MakeSlottedPlate,
       RelationTypeRadius,
       {{18, 6, 60}},
       [](PlacedPart& p, int radius, bool isBack) { p.Drive(radius, isBack ? -0.5 : 0.5); }},
      {"one end of a slot, in line with a tongue",
       MakeSlotAndTongue,
       RelationTypeRadius,
       {{40, 6, 25}},
       [](PlacedPart& p, int radius, bool isBack) {
         // Changes the way of looking that was set before all cases. This one alone needs classes,
         // which tie the sides of the slot to the tongue's.
         p.part.Call(slot::SetGeometricFindAlgorithm, GeometricFindAlgorithmEquivalenceClassBased);
         p.LookForTangents();
         p.Drive(radius, isBack ? -2 : 2);
       }},
      {"one side of a slot",
       MakeSlottedPlate,
       RelationTypeTangent,
       {{18, 6, 60}, {35, 6, 55}},
       [](PlacedPart& p, int, bool isBack) {
         p.Turn({35, 6, 55}, {0, 1, 0}, isBack ? -0.02 : 0.02);
       }},
  };
  for (const auto& c : cases) {
    for (const Telling& telling : {kTellings[0], kTellings[1]}) {
      SCOPED_TRACE(testing::Message() << c.what << ", " << telling.what);
      PlacedPart part(c.make, telling);
      const double before = Volume(part.body);
      part.LookForSmoothNeighbours();
      Array<int> related;
      // The relation stays during both edits, and it is the same one that the cases with a radius
      // drive.
      for (const Vec3& place : c.related) related.Add(part.Face(place));
      const int relation = part.Relate(c.type, related);
      for (const bool isBack : {false, true}) {
        ASSERT_NO_FATAL_FAILURE(c.edit(part, relation, isBack));
        part.Finish();
      }
      EXPECT_NEAR(before, Volume(part.body), 1);
    }
  }
}

TEST(GivingWay, LeavesASideBesideACornerThatIsUpdated) {
  PlacedPart part(MakeRoundFront);
  // Nothing is dragged here: the relation gets its new value of 12 and the part is updated. It has
  // to lead to the same model as the edit that drives the radius by 2.
  part.part.Call(slot::RelationSetValue, RelateRoundFront(part), 12.0);
  EXPECT_EQ(UpdateStatusModelChanged, part.part.Call(slot::Update));
  EXPECT_NEAR(20 * (102 * 60 - (4 - kPi) * 61), Volume(part.body), 1e-3);
}

// As it comes from a file, its corners turn by a quarter and its sides are parallel only nearly.
TEST(GivingWay, LeavesTheSidesOfACoverPlateWhoseCornerIsUpdated) {
  constexpr double kTurn = 74 * kPi / 180, kNear = 8 - 8 * kDiagonal;
  PlacedPart part([] { return MakeTurnedCoverPlate(kTurn); });
  const int corner = part.Face(TurnedInFile(kNear, kNear, kTurn));
  part.part.Call(slot::RelationSetValue, part.Relate(RelationTypeRadius, {corner}), 9);
  EXPECT_EQ(UpdateStatusModelChanged, part.part.Call(slot::Update));
  // One corner gets 9 and three keep 8, while the sides stay at 100 and 60. Each corner takes its
  // square times 1 - kPi / 4, and the four holes of 3 take 36 * kPi.
  EXPECT_NEAR(20 * (100 * 60 - (81 + 3 * 64) * (1 - kPi / 4) - 36 * kPi), Volume(part.body), 1e-3);
}

TEST(GivingWay, KeepsAnEarAboutItsBoreWhenItIsUpdated) {
  PlacedPart part(MakeEar);
  const Vec3 end{50, 10, 72.5};
  const int ear = part.At(end);
  // From 12.5 to 14.5 about the axis at z = 60, so the end goes from 72.5 to 74.5. The tag is kept
  // from before, to show that it is still the same face.
  part.part.Call(slot::RelationSetValue, part.Relate(RelationTypeRadius, {part.Face(end)}), 14.5);
  EXPECT_EQ(UpdateStatusModelChanged, part.part.Call(slot::Update));
  EXPECT_EQ(ear, part.At({50, 10, 74.5}));
}

// It goes along the other one.
TEST(GivingWay, LeavesOneSideOfAnEarWhenTheOtherIsDragged) {
  PlacedPart part(MakeEar);
  // The middles of the two sides. The left one runs from x = 38 at the eye to 50 - 24.6875 at the
  // foot, and the right one is its mirror image about x = 50.
  const Vec3 end{50, 10, 72.5}, left{(38 + 50 - 24.6875) / 2, 10, 41.75}, right{100 - left.x, 10, 41.75};
  part.Relate(RelationTypeRadius, {part.Face(end)});
  part.Relate(RelationTypeConcentric, {part.Face(end), part.Face({50, 10, 65})});
  const int stays = part.At(left);
  part.Drag(right, {1, 0, 0});
  EXPECT_EQ(UpdateStatusModelChanged, part.part.Call(slot::OperationUpdate)) << part.part.Result();
  EXPECT_EQ(stays, part.At(left));
  EXPECT_NE(0, part.At(right + Vec3{1, 0, 0}));
}

// All its corners have bores. That their places or radii are told makes no crank of it.
TEST(GivingWay, LeavesTheSidesOfASlantedPlateWhoseCornerGetsAnotherRadius) {
  // Two corners of this plate have 45 degrees and two 135. An arc of 8 has its centre 8 / tan(22.5
  // degrees) = kOff from a sharp corner, along the side, and just 8 / tan(67.5 degrees) = kBack
  // from a blunt one.
  static constexpr double kOff = 8 * (1 + std::numbers::sqrt2), kBack = 8 * (std::numbers::sqrt2 - 1);
  static const std::array<Vec3, 4> bores{{{kOff, 0, 8}, {100 - kBack, 0, 8}, {160 - kOff, 0, 52}, {60 + kBack, 0, 52}}};
  const double slant = kPi / 8;
  // From each bore towards its corner, as directions of length 1. Eight times that leads to the
  // middle of the round corner.
  const std::array<Vec3, 4> out{{{-std::cos(slant), 0, -std::sin(slant)},
                                 {std::sin(slant), 0, -std::cos(slant)},
                                 {std::cos(slant), 0, std::sin(slant)},
                                 {-std::sin(slant), 0, std::cos(slant)}}};
  for (const bool isUpdated : {false, true}) {
    PlacedPart part([] {
      std::vector<std::vector<ProfileCorner>> holes;
      for (const Vec3& bore : bores)
        holes.push_back({{bore.x + 4, bore.z, -1, bore.x, bore.z}, {bore.x - 4, bore.z, -1, bore.x, bore.z}});
      const int body = MakeRoundedProfile({{0, 0}, {100, 0}, {160, 60}, {60, 60}}, 20, holes);
      return RoundEdges(body, {{0, 10, 0}, {100, 10, 0}, {160, 10, 60}, {60, 10, 60}}, 8) ? body : 0;
    });
    const double before = Volume(part.body);
    const auto corner = [&](int i) { return part.Face(bores[i] + 8 * out[i] + Vec3{0, 10, 0}); };
    for (int i = 0; i < 4; ++i) {
      // Updated, each corner is told to share the axis of its bore. Driven, the other three are
      // told their radii. Neither may make the sides move.
      if (isUpdated)
        part.Relate(RelationTypeConcentric, {corner(i), part.Face(bores[i] + Vec3{0, 10, 4})});
      else if (i > 0)
        part.Relate(RelationTypeRadius, {corner(i)});
    }
    const int radius = part.Relate(RelationTypeRadius, {corner(0)});
    if (isUpdated) {
      part.part.Call(slot::RelationSetValue, radius, 10.0);
      EXPECT_EQ(UpdateStatusModelChanged, part.part.Call(slot::Update));
    } else {
      part.Drive(radius, 2);
      EXPECT_EQ(UpdateStatusModelChanged, part.part.Call(slot::OperationUpdate));
    }
    // The corner of 45 degrees loses r * r * (1 + sqrt 2 - 3 * kPi / 8), here for 10 in place of
    // 8.
    const double more = (100 - 64) * (1 + std::numbers::sqrt2 - 3 * kPi / 8);
    EXPECT_NEAR(before - 20 * more, Volume(part.body), 1e-3) << isUpdated;
  }
}

// A hole in the ground of a pocket is no bore of its corner, and an arm that is level with one side of its part no ear.
TEST(GivingWay, KnowsWhatIsNoEye) {
  Hosted hosted;
  VOVERAD019::BXUtils kernel;
  // The rod goes through the ground below the corner of the pocket and has the same axis, (15,
  // 15), but it does not reach up between the corner's walls.
  const int pocket = Block({0, 0, 0}, {60, 40, 10})
                         .Cut(RoundBlock({10, 10, 4}, {50, 30, 12}, 5))
                         .Cut(Rod({15, 15, -1}, {15, 15, 6}, 2))
                         .Make(hosted.part);
  const double ofPocket = 15 - 5 * std::sqrt(0.5);
  EXPECT_FALSE(VOVERAD019::EnclosesBore(kernel, FaceAt(pocket, {ofPocket, ofPocket, 7})));

  const int arm = MakeRoundedProfile({{0, 0}, {100, 0}, {100, 70}, {40, 70}, {40, 40}}, 20);
  ASSERT_TRUE(RoundEdges(arm, {{0, 10, 0}}, 8));
  // The round corner lies between the lower side and one that leaves it by 45 degrees, so its
  // middle is found as in the gusset, with a radius of 8.
  const double slant = kPi / 8, near = 8 / std::sin(slant) - 8;
  EXPECT_FALSE(VOVERAD019::IsEndOfEar(kernel, FaceAt(arm, {near * std::cos(slant), 10, near * std::sin(slant)})));
}

// Not only between its sides does it run smoothly on.
TEST(GivingWay, KnowsAnEyeWithFilletsAlongItsRims) {
  PlacedPart part(MakeCrank);
  const double out = 10 * std::sqrt(0.75), high = 60 * std::sqrt(0.75);
  std::vector<Vec3> rims;
  for (const double y : {0, 20}) {
    // First the arcs about the three eyes, then the straight sides between them, on both faces of
    // the plate.
    rims.insert(rims.end(), {{-out, y, -5}, {60 + out, y, -5}, {30, y, high + 10}});
    rims.insert(rims.end(), {{30, y, -10}, {45 + out, y, high / 2 + 5}, {15 - out, y, high / 2 + 5}});
  }
  ASSERT_TRUE(RoundEdges(part.body, rims, 1));
  VOVERAD019::BXUtils kernel;
  EXPECT_TRUE(VOVERAD019::TurnsByMoreThanQuarter(kernel, part.At({-out, 10, -5})));
}

// Whether the host tells the radii of the others or not.
TEST(GivingWay, LeavesTheEyesOfACrankAboutTheirBoresWhenOneIsUpdated) {
  // An eye of 12 beside others of 10 at 60 makes the two sides between them lean by asin(2 / 60).
  const double out = 10 * std::sqrt(0.75), high = 60 * std::sqrt(0.75), lean = std::asin(2 / 60.0);
  for (const bool areAllTold : {false, true}) {
    PlacedPart part(MakeCrank);
    const std::vector<Vec3> others = {{60 + out, 10, -5}, {30, 10, high + 10}};
    for (const Vec3& other : others)
      if (areAllTold) part.Relate(RelationTypeRadius, {part.Face(other)});
    part.part.Call(slot::RelationSetValue, part.Relate(RelationTypeRadius, {part.Face({-out, 10, -5})}), 12.0);
    EXPECT_EQ(UpdateStatusModelChanged, part.part.Call(slot::Update));
    // The three sectors less the bores. The larger eye, 12 * 12 / 2 = 72, is reached round by one
    // lean more on either side, and each of the others, 50, by one lean less.
    const double ends = 72 * (2 * kPi / 3 + 2 * lean) + 100 * (2 * kPi / 3 - lean) - 75 * kPi;
    // The triangle of the axes has 900 * sqrt 3. The side between the unchanged eyes adds 60 * 10
    // = 600, and the two leaning ones are 11 wide on average and 60 * cos(lean) long.
    EXPECT_NEAR(20 * (900 * std::sqrt(3) + 600 + 2 * 11 * 60 * std::cos(lean) + ends), Volume(part.body), 1e-3);
  }
}

// A face takes the same along, and leaves the same, where a line of a section or a transform drags it. What it was
// tried to do before does not count.
TEST(GivingWay, ComesOutAlikeHoweverAFaceIsDragged) {
  const struct Case {
    const char* what;
    int (*make)();
    PlaneData at;
    Vec3 place, way;
  } cases[] = {{"the side of a link", MakeLinkOfTwoBores, {{28.64, 0, 0}, {1, 0, 0}}, {28.64, 10, 12.48}, {0, 0, 1}},
               {"the bore of a link", MakeLinkOfTwoBores, {{0, 10, 0}, {0, 1, 0}}, {50, 10, 3}, {4, 0, 2}},
               {"the bore of a crank", MakeCrank, {{0, 10, 0}, {0, 1, 0}}, {0, 10, 5}, {-5, 0, 0}}};
  const struct {
    const char* what;
    void (*drag)(PlacedPart& part, const Case& c);
  } ways[] = {{"by the face", [](PlacedPart& part, const Case& c) { part.Drag(c.place, c.way); }},
              {"by a line", [](PlacedPart& part, const Case& c) { part.DragShown(c.at, c.place, c.way); }},
              {"by a transform", [](PlacedPart& part, const Case& c) { part.Shift(c.place, c.way); }},
              {"by a transform, once turned aside", [](PlacedPart& part, const Case& c) {
                 part.Shift(c.place, c.way);
                 // Tries a turn and updates to it, and the next step then tells the plain shift
                 // again. As a step takes the whole way from the start, nothing of the turn may be
                 // left.
                 part.Step(Transform::Rotation(c.place, {1, 0, 0}, 0.02));
                 part.part.Call(slot::OperationUpdate);
                 part.Step(Transform::Translation(c.way));
               }}};
  for (const ConfigureAlgorithm algorithm : {ConfigureAlgorithm1, ConfigureAlgorithm2}) {
    for (const Case& c : cases) {
      // Begun anew for each case and algorithm: the drag by the face sets what the other ways have
      // to come to, to the last digit of the dump. Two algorithms may differ.
      std::string expected;
      for (const auto& [what, drag] : ways) {
        SCOPED_TRACE(testing::Message() << c.what << ' ' << what << ", algorithm " << algorithm);
        PlacedPart p(c.make);
        LookAsTheGuideSays(p.part);
        p.part.Call(slot::SetGeometricFindAlgorithm, GeometricFindAlgorithmRelationBased);
        p.part.Call(slot::SetOrthoLockingMode, OrthoLockingModeLocalXYZ);
        p.part.Call(slot::SetConfigureAlgorithm, algorithm);
        ASSERT_NO_FATAL_FAILURE(drag(p, c));
        p.Finish();
        if (expected.empty()) expected = Dump(p.body);
        EXPECT_EQ(expected, Dump(p.body));
      }
    }
  }
}

// Its sides may taper so much that they would meet nearby: the other end rounds no corner there, and stays. Nor does an
// end slide along them to where they are as wide as it gets.
TEST(GivingWay, KeepsTheLengthOfASlot) {
  const struct {
    const char* what;
    int (*make)();
    bool areClassesFound;
    Vec3 end, other;
    double centre;
    // The changes of each case add up to 0, as in -4 + 7 - 2 - 1. The radius starts at 5 and is
    // there again at the end, and so must be the volume.
    std::vector<double> changes;
  } cases[] = {{"alone", MakeSlottedPlate, false, {18, 6, 60}, {52, 6, 60}, 23, {-4, 7, -2, -1}},
               {"in line with a tongue", MakeSlotAndTongue, true, {10, 6, 25}, {40, 6, 25}, 15, {-1.5, 1, 0.5}},
               {"its sides alone", MakeSlotAndTongue, false, {10, 6, 25}, {40, 6, 25}, 15, {5, -3.5, -1.5}}};
  for (const auto& c : cases) {
    PlacedPart slot(c.make);
    slot.LookForSmoothNeighbours();
    if (c.areClassesFound) {
      slot.part.Call(slot::SetConfigureAlgorithm, ConfigureAlgorithm1);  // the second one holds the tongue instead
      slot.part.Call(slot::SetGeometricFindAlgorithm, GeometricFindAlgorithmEquivalenceClassBased);
      slot.LookForTangents();
    }
    const double before = Volume(slot.body);
    const int radius = slot.Relate(RelationTypeRadius, {slot.Face(c.end)});
    for (const double change : c.changes) {
      SCOPED_TRACE(testing::Message() << c.what << " " << change);
      slot.Drive(radius, change);
      slot.Finish();
      // The axis of the end has to stay: its place is the centre less the radius that the relation
      // now tells. The other end must not shift either.
      EXPECT_NE(0, slot.At({c.centre - slot.part.Call(slot::RelationGetValue, radius), 6, c.end.z}));
      EXPECT_NE(0, slot.At(c.other));
    }
    EXPECT_NEAR(before, Volume(slot.body), 1e-6);
  }
}

// Its ends get as small as that wants, and the other side does not come along.
TEST(GivingWay, NarrowsASlotByOneSide) {
  const struct {
    int (*make)();
    double left, right;
  } cases[] = {{MakeSlottedPlate, 5, 5}, {MakeTaperedSlot, 5, 4.5}};
  for (const auto& c : cases) {
    const double lean = std::asin((c.left - c.right) / 24), middle = (c.left + c.right) / 2;
    for (const ConfigureAlgorithm algorithm : {ConfigureAlgorithm1, ConfigureAlgorithm2}) {
      PlacedPart slot(c.make);
      slot.part.Call(slot::SetConfigureAlgorithm, algorithm);
      slot.LookForRelations({FindRelationTypeTangentAtEdge});
      const double before = Volume(slot.body);
      // The side leans, so a drag along z has to be longer by 1 / cos(lean) to bring it 8 nearer
      // to the other one. Both radii then shrink by 4.
      slot.Drag({35 + middle * std::sin(lean), 6, 60 + middle * std::cos(lean)}, {0, 0, -8 / std::cos(lean)});
      slot.Finish();
      // The slot loses a strip of 8 along one side, which is 24 * cos(lean) long, and at each end
      // the difference of two sectors. For ends of 5 that makes 192 + 24 * kPi.
      const double sides = 24 * std::cos(lean) * 8, left = c.left - 4, right = c.right - 4;
      const double ends =
          (c.left * c.left - left * left) * (kPi / 2 + lean) + (c.right * c.right - right * right) * (kPi / 2 - lean);
      EXPECT_NEAR(12 * (sides + ends), Volume(slot.body) - before, 1e-6) << c.right;
    }
  }
}

// Its sides lie in one plane with those of the slot, and taper with them: its end would have a radius of 1.
TEST(GivingWay, LeavesMostOfATongueBeyondASlot) {
  for (const auto& [make, change] : {std::pair(&MakeSlotAndTongue, 1.5), std::pair(&MakeSlotAndShortTongue, 4.0)}) {
    PlacedPart slot(make);
    slot.part.Call(slot::SetConfigureAlgorithm, ConfigureAlgorithm1);
    slot.part.Call(slot::SetGeometricFindAlgorithm, GeometricFindAlgorithmEquivalenceClassBased);
    slot.LookForTangents();
    slot.Drive(slot.Relate(RelationTypeRadius, {slot.Face({10, 6, 25})}), change);
    // Refusing is right here. The slot would leave the tongue with hardly an end, so no motion at
    // all is better than such a one.
    EXPECT_EQ(UpdateStatusNotSolved, slot.part.Call(slot::OperationUpdate)) << change;
  }
}

TEST(GivingWay, LeadsASlotBackThatHasTaperedATongue) {
  PlacedPart slot(MakeSlotAndTongue);
  slot.part.Call(slot::SetConfigureAlgorithm, ConfigureAlgorithm2);
  slot.LookForRelations({FindRelationTypeCoPlanar, FindRelationTypeTangentAtEdge});
  const double before = Volume(slot.body);
  const int radius = slot.Relate(RelationTypeRadius, {slot.Face({40, 6, 25})});
  // Adds up to 0 again. The first change tapers the tongue by its common planes with the slot, and
  // the two others have to undo that.
  for (const double change : {5.0, -3.5, -1.5}) {
    slot.Drive(radius, change);
    slot.Finish();
  }
  EXPECT_NEAR(before, Volume(slot.body), 1e-6);
}

// The walls go where the distance wants them, and none makes room for the fillet.
TEST(GivingWay, GrowsAFilletBetweenWallsThatMove) {
  PlacedPart bracket([] {
    return MakeRoundedProfile({{0, 0}, {80, 0}, {80, 10}, {18, 10, -1, 18, 18}, {10, 18}, {10, 60}, {0, 60}}, 30);
  });
  // The fillet is hollow, about (18, 18), so its middle lies on the side towards the corner, about
  // 12.34 along x and z.
  const double near = 10 + 8 - 8 * kDiagonal;
  const int length = bracket.Relate(RelationTypeDistance, {bracket.Face({80, 15, 5}), bracket.Face({10, 15, 40})});
  const int radius = bracket.Relate(RelationTypeRadius, {bracket.Face({near, 15, near})});
  // Both values are set before the one update. The distance goes from 70 to 68.4, and each wall
  // makes half of the way: 80 to 79.2 and 10 to 10.8.
  bracket.part.Call(slot::RelationSetValue, length, 68.4);
  bracket.part.Call(slot::RelationSetValue, radius, 10.2);
  EXPECT_EQ(UpdateStatusModelChanged, bracket.part.Call(slot::Update));
  for (const Vec3& place : {Vec3{79.2, 15, 5}, {10.8, 15, 40}, {50, 15, 10}}) EXPECT_NE(0, bracket.At(place));
}

// A wall turns with its round edge, and does not tip about a corner instead: that hangs on no length.
TEST(GivingWay, TurnsALargePartAsASmallOne) {
  for (const double scale : {1, 10}) {
    SCOPED_TRACE(scale);
    // Scaled by its home, so all places below can stay those of the small part. The angle is the
    // same for both sizes.
    PlacedPart part([] { return MakeRoundRim(); }, {"", Transform::Scaling(scale, {})});
    part.part.Call(slot::SetConfigureAlgorithm, ConfigureAlgorithm1);
    part.LookForTangents();
    part.Turn({2 - 2 * kDiagonal, 40, 10 + 2 * kDiagonal}, {0, 0, 1}, 0.02);
    EXPECT_EQ(UpdateStatusModelChanged, part.part.Call(slot::OperationUpdate)) << part.part.Result();
    EXPECT_NEAR(113843.320, Volume(part.body) / std::pow(scale, 3), 1e-3);
  }
}

// Where faces of the two stood in one plane, they do so no longer.
TEST(GivingWay, TurnsAPartBesideItsCopy) {
  for (const bool areClassesFound : {false, true}) {
    SCOPED_TRACE(areClassesFound);
    PlacedPart block(MakeGroovedBlock, {"", {}, {{}, Transform::Translation({150, 0, 0})}});
    if (areClassesFound) {
      block.LookForTangents();
    } else {
      block.LookForRelations({FindRelationTypeCoPlanar, FindRelationTypeParallel});
    }
    block.Turn({50, 30, 0}, {0, 1, 0}, 0.04);
    EXPECT_EQ(UpdateStatusModelChanged, block.part.Call(slot::OperationUpdate));
    // The bottom turns about its middle at x = 50, so 30 away, at x = 20, it has gone up by 30 *
    // tan(0.04).
    EXPECT_NE(0, FaceAt(block.body, {20, 30, 30 * std::tan(0.04)}));
  }
}

// Its rim gets as small as the cone is there.
TEST(GivingWay, KeepsTheAngleOfAConeWhoseRimGetsSmall) {
  // The cone narrows by 8 over a height of 8. With its top raised by 3 to z = 31 it ends at a
  // radius of 1, 11 above the foot.
  const auto make = [] { return MakeTurned({{30, 0}, {30, 20}, {12, 20}, {4, 28}}); };
  const auto makeInHalves = [] { return InHalves(MakeTurned({{30, 0}, {30, 20}, {12, 20}, {4, 28}})); };
  for (const ConfigureAlgorithm algorithm : {ConfigureAlgorithm1, ConfigureAlgorithm2}) {
    for (const bool isInHalves : {false, true}) {
      SCOPED_TRACE(testing::Message() << "algorithm " << algorithm << (isInHalves ? ", in halves" : ""));
      // The plus turns each lambda into a plain function pointer. Without it the two sides of the
      // choice would have types of their own.
      PlacedPart boss(isInHalves ? +makeInHalves : +make);
      boss.part.Call(slot::SetConfigureAlgorithm, algorithm);
      boss.LookFor({{GeometricFindRelationshipTypeSameDirection, GeometricFindGeometryTypeCircle}});
      boss.Drag({0, 0, 28}, {0, 0, 3});
      boss.Finish();
      EXPECT_NEAR(kPi * 900 * 20 + Frustum(12, 1, 11), Volume(boss.body), 1e-6);
    }
  }
}

// The corner would take two walls along.
TEST(GivingWay, BringsAHoleToARoundCorner) {
  const auto make = [] {
    const int body = MakePlate({.holes = {{70, 30, 5}}});
    EXPECT_TRUE(RoundEdges(body, {{100, 60, 10}}, 10));
    return body;
  };
  constexpr double kOut = 10 * kDiagonal;
  for (const Telling& telling : kTellings) {
    for (const bool isHoleFirst : {false, true}) {
      SCOPED_TRACE(testing::Message() << telling.what << ", " << isHoleFirst);
      PlacedPart part(make, telling);
      const double before = Volume(part.body);
      const int hole = part.Face({75, 30, 10}), corner = part.Face({90 + kOut, 50 + kOut, 10});
      // The order in which the two are named must not decide which one moves.
      part.Relate(RelationTypeConcentric, isHoleFirst ? Array{hole, corner} : Array{corner, hole});
      EXPECT_EQ(UpdateStatusModelChanged, part.part.Call(slot::Update)) << part.part.Result();
      EXPECT_NEAR(before, Volume(part.body), 1e-6);
      // The axis of the corner stands at (90, 50). The hole of 5 has come there from (70, 30), and
      // its reference names the wall that is now met at x = 95.
      EXPECT_EQ(part.At({95, 50, 10}), part.part.Call(slot::ReferenceGetEntity, hole));
    }
  }
}

// Each face is tied to most others. Were a far corner held, the block would tip and get flat.
TEST(GivingWay, WidensABlockWithRoundEdges) {
  constexpr double kNear = 3 - 3 * kDiagonal;  // from the middle of a round edge to either side
  const struct {
    Vec3 fixed, moved;  // on round edges
    double section;
  } cases[] = {{{50, kNear, kNear}, {50, 60 - kNear, kNear}, 100 * 20},
               {{kNear, kNear, 10}, {100 - kNear, kNear, 10}, 60 * 20}};
  for (const auto& c : cases) {
    for (const bool isFixedFirst : {false, true}) {
      PlacedPart block([] { return MakeRoundBlock(3); });
      block.part.Call(slot::SetConfigureAlgorithm, ConfigureAlgorithm2);
      LookForAllRelations(block.part);
      const int moved = block.Face(c.moved), fixed = block.Face(c.fixed);
      block.Relate(RelationTypeFixed, {fixed});
      const double before = Volume(block.body);
      block.Drive(block.Relate(RelationTypeDistance, isFixedFirst ? Array{fixed, moved} : Array{moved, fixed}), 1.5);
      EXPECT_EQ(UpdateStatusModelChanged, block.part.Call(slot::OperationUpdate)) << block.part.Result();
      // The block grows by 1.5 over its section across the way. That section has four round
      // corners of 3, which take (4 - kPi) * 9 together.
      EXPECT_NEAR(before + 1.5 * (c.section - (4 - kPi) * 9), Volume(block.body), 1e-3) << isFixedFirst;
    }
  }
}

// The fillets around the bottom have lost it, and go along with their sides.
TEST(GivingWay, WidensARoundBoxWithoutABottom) {
  // With round uprights one edge of the bottom is named, with sharp ones all four. Static, so that
  // the makers below can use it without capturing.
  static const auto round = [](double uprights) {  // 0: they are sharp
    const int block = MakeBlock();
    if (uprights > 0) {
      EXPECT_TRUE(RoundEdges(block, {{0, 0, 10}, {100, 0, 10}, {100, 60, 10}, {0, 60, 10}}, uprights));
      EXPECT_TRUE(RoundEdges(block, {{50, 60, 0}}, 3));
    } else {
      EXPECT_TRUE(RoundEdges(block, {{50, 0, 0}, {50, 60, 0}, {0, 30, 0}, {100, 30, 0}}, 3));
    }
    return block;
  };
  int (*const makers[])() = {[] { return MakeRoundBlock(3); }, [] { return round(0); }, [] { return round(8); }};
  const double aside = 3 - 3 * std::sqrt(0.5);  // of a fillet's middle
  for (const bool areLookedFor : {false, true}) {
    for (const ConfigureAlgorithm algorithm : {ConfigureAlgorithm1, ConfigureAlgorithm2}) {
      for (int i = 0; i < 3; ++i) {
        SCOPED_TRACE(testing::Message() << i << ", algorithm " << algorithm << ", looked for " << areLookedFor);
        PlacedPart box(makers[i]);
        const int options = box.part.Call(slot::CreateDeleteFacesOptions);
        // Leaves the opening as it is where the bottom was, and the line after it keeps the
        // fillets from being deleted along with the bottom.
        box.part.Call(slot::DeleteFacesOptionsSetHealAction, options, DeleteFacesOptionsHealActionLaminar);
        box.part.Call(slot::DeleteFacesOptionsSetIncludeDependentBlends, options, false);
        box.part.Call(slot::DeleteFaces, Array<int>{box.At({50, 30, 0})}, options);
        const int fillet = box.At({50, 60 - aside, aside});
        box.part.Call(slot::SetConfigureAlgorithm, algorithm);
        if (areLookedFor) LookForAllRelations(box.part);
        ASSERT_NO_FATAL_FAILURE(box.Drag({50, 60, 10}, {0, 4, 0}));
        EXPECT_EQ(UpdateStatusModelChanged, box.part.Call(slot::OperationUpdate)) << box.part.Result();
        // The same fillet, 4 farther out with its wall, and below its open edge, 3 inside of the
        // wall at 64.
        EXPECT_EQ(fillet, box.At({50, 64 - aside, aside}));
        EXPECT_NE(0, EdgeAt(box.body, {50, 61, 0}));
      }
    }
  }
}

// Unless it gets too narrow for its fillet.
TEST(GivingWay, WidensARoundCupWithoutABottom) {
  for (const double by : {2, -1, -15}) {
    PlacedPart cup([] {
      const int rod = MakeCylinder(20, 30);
      EXPECT_TRUE(RoundEdges(rod, {{20, 0, 0}}, 3));
      return rod;
    });
    const int options = cup.part.Call(slot::CreateDeleteFacesOptions);
    cup.part.Call(slot::DeleteFacesOptionsSetHealAction, options, DeleteFacesOptionsHealActionLaminar);
    cup.part.Call(slot::DeleteFacesOptionsSetIncludeDependentBlends, options, false);
    cup.part.Call(slot::DeleteFaces, Array<int>{cup.At({0, 0, 0})}, options);
    // The bound just parts the tried values, 2 and -1 from -15. By -15 the cup would have a radius
    // of 5 with a fillet of 3, and then has to stay as it is.
    const bool fits = by > -14;
    EXPECT_EQ(fits ? UpdateStatusModelChanged : UpdateStatusSolvedWithoutChange,
              cup.part.Call(slot::OffsetFaces, Array<int>{cup.At({20, 0, 15})}, Array<double>{by}, 0));
    const double radius = fits ? 20 + by : 20;
    // The two edges of the fillet, one where the bottom was and one on the wall, show that it went
    // along with its radius of 3.
    EXPECT_NE(0, EdgeAt(cup.body, {radius - 3, 0, 0}));
    EXPECT_NE(0, EdgeAt(cup.body, {radius, 0, 3}));
  }
}

// A host that names one half of a round face, as files from elsewhere often have them, means all of it.
TEST(GivingWay, TakesHalvesOfARoundFaceForOne) {
  const struct {
    const char* what;
    int (*make)();
    Vec3 cut;  // across this direction, at 30 along it
    std::function<void(PlacedPart&)> edit;
  } cases[] = {
      {"a bore shifts",
       MakeHoles,
       {0, 1, 0},
       [](PlacedPart& p) {
         p.Drag({53, 34, 10}, {-1, 1, 0});
       }},
      {"a bore and a side share the way to a new distance",
       MakeHoles,
       {0, 1, 0},
       [](PlacedPart& p) {
         p.LookForRelations({FindRelationTypeConcentric}, FindGeometryTypeCylinderPartial,
                            FindGeometryTypeCircularEdge);
         p.Drive(p.Relate(RelationTypeDistance, {p.Face({50, 0, 10}), p.Face({53, 34, 10})}), 1);
       }},
      {"a corner follows its fillets",
       [] { return MakeRoundBlock(4); },
       {1, 1, 0},
       [](PlacedPart& p) {
         p.Drag({0, 20, 10}, {-1, 0, 0});
       }},
  };
  for (const auto& c : cases) {
    for (const ConfigureAlgorithm algorithm : {ConfigureAlgorithm1, ConfigureAlgorithm2}) {
      SCOPED_TRACE(testing::Message() << c.what << ", algorithm " << algorithm);
      double volumes[2];
      for (const bool isInPieces : {false, true}) {
        PlacedPart part(c.make);
        // For the bores this cuts at y = 30, through their axes. For the block it cuts along x + y
        // = 60, through the round edge at x = 0 and y = 60.
        if (isInPieces) ImprintPlane(part.body, kernel::MakePlane(kernel::Frame(30 * c.cut, c.cut)));
        part.part.Call(slot::SetConfigureAlgorithm, algorithm);
        ASSERT_NO_FATAL_FAILURE(c.edit(part));
        EXPECT_EQ(UpdateStatusModelChanged, part.part.Call(slot::OperationUpdate)) << part.part.Result();
        // Compares the whole body with the one in pieces, so no volume has to be known here.
        volumes[isInPieces] = Volume(part.body);
      }
      EXPECT_NEAR(volumes[0], volumes[1], 1e-3);
    }
  }
}

TEST(GivingWay, HalvesOfABoreLeanTogether) {
  constexpr double kLean = 0.05, kUp[] = {0, 0, 1};
  for (const int named : {1, 2}) {
    PlacedPart part([] { return InHalves(MakePlate({.holes = {{30, 30, 5}}})); });
    Array<int> walls;
    Array<Array<int>> feet;
    for (const double y : {35.0, 25.0}) {
      // In the first round just one half is named with its foot, in the second both. The volume
      // below has to be the same.
      if (walls.GetSize() == named) break;
      walls.Add(part.At({30, y, 10}));
      feet.Add({EdgeAt(part.body, {30, y, 0})});
    }
    part.part.Call(slot::Taper, walls, kUp, kLean, feet, part.part.Call(slot::CreateTaperOptions));
    EXPECT_EQ(ResultTypeSuccess, part.part.Result());
    // The foot at z = 0 keeps its 5, and over a height of 20 the bore opens by 20 * tan(kLean),
    // all round and not just on the named half.
    EXPECT_NEAR(120000 - Frustum(5, 5 + 20 * std::tan(kLean), 20), Volume(part.body), 1e-6) << named;
  }
}

// A side leans as soon as an end shifts, whatever the units: turns cost what they move.
TEST(GivingWay, InMetresAsInMillimetres) {
  for (const ConfigureAlgorithm algorithm : {ConfigureAlgorithm1, ConfigureAlgorithm2}) {
    double volumes[2];
    for (const bool isInMetres : {false, true}) {
      const double unit = isInMetres ? 1e-3 : 1;
      PlacedPart link(MakeLink);
      MoveBody(link.body, kernel::Transform::Scaling(unit, {}));
      LookForAllRelations(link.part);
      link.part.Call(slot::SetConfigureAlgorithm, algorithm);
      ASSERT_NO_FATAL_FAILURE(link.Drag(unit * Vec3{68, 10, 6}, unit * Vec3{0, 0, 2}));
      EXPECT_EQ(UpdateStatusModelChanged, link.part.Call(slot::OperationUpdate)) << link.part.Result();
      // Brought back to cubic millimetres, so that the two can be compared.
      volumes[isInMetres] = Volume(link.body) / (unit * unit * unit);
    }
    EXPECT_NEAR(volumes[0], volumes[1], 1) << "algorithm " << algorithm;
  }
}

// One half of a corner is no fillet while the other one leans.
TEST(GivingWay, CornersOfAPocketInHalvesLean) {
  constexpr double kUp[] = {0, 0, 1};
  for (const ConfigureAlgorithm algorithm : {ConfigureAlgorithm1, ConfigureAlgorithm2}) {
    double volumes[2];
    for (const bool isInHalves : {false, true}) {
      PlacedPart pocket(isInHalves ? +[] { return InHalves(MakeRoundPocket()); } : MakeRoundPocket);
      pocket.part.Call(slot::SetConfigureAlgorithm, algorithm);
      pocket.part.Call(slot::SetFindGeometricBlends, true);
      // At 30 degrees round the corner and not at its middle, on the edge that the wall has in
      // common with the ground.
      const Vec3 foot{35 - 5 * std::sqrt(0.75), 17.5, 10};
      const Array<Array<int>> feet{{EdgeAt(pocket.body, foot)}};
      pocket.part.Call(slot::OperationSetTaper, Array<int>{pocket.At(foot + Vec3{0, 0, 5})}, feet, Array<double>{0.03},
                       kUp, pocket.part.Call(slot::CreateTaperOptions));
      ASSERT_NO_FATAL_FAILURE(pocket.Start());
      EXPECT_EQ(UpdateStatusModelChanged, pocket.part.Call(slot::OperationUpdate)) << pocket.part.Result();
      volumes[isInHalves] = Volume(pocket.body);
    }
    EXPECT_NEAR(volumes[0], volumes[1], 1e-6) << algorithm;
  }
}

// The far half of an end runs on into the other side, and both sides lean about one that gets wider.
TEST(GivingWay, LeadsRoundAnEndInHalves) {
  using Edit = std::function<void(PlacedPart&)>;
  const auto drag = [](const Vec3& place, double by) {
    return Edit([=](PlacedPart& p) {
      LookForAllRelations(p.part);
      p.Drag(place, {0, 0, by});
    });
  };
  const auto widen = [](PlacedPart& p) {
    p.LookForRelations({FindRelationTypeConcentric, FindRelationTypeTangentAtEdge});
    // The place is half a radian off the middle of the small eye, so that it lies within one piece
    // and not on the line between two.
    p.Drive(p.Relate(RelationTypeRadius, {p.Face({50 + 6 * std::cos(0.5), 10, 6 * std::sin(0.5)})}), 1);
  };
  const auto widenEye = [](PlacedPart& p) {
    p.LookForRelations({FindRelationTypeConcentric, FindRelationTypeTangentAtEdge});
    p.Drive(p.Relate(RelationTypeRadius, {p.Face({-10, 10, 0})}), 2);
  };
  const auto dragEye = [](PlacedPart& p) {
    p.LookForRelations({FindRelationTypeConcentric, FindRelationTypeTangentAtEdge});
    p.Select({-10, 10, 0});
    // By eye and bore at once, so both are named. The place on the bore is 3 and 4 from the axis,
    // which makes its radius of 5.
    p.Drag({3, 10, 4}, {-2, 0, -1});
  };
  const std::pair<int (*)(), Edit> edits[] = {{MakeLink, drag({30, 10, 10}, 2)},
                                              {MakeLink, drag({30, 10, 10}, -2)},
                                              {MakeLink, drag({68, 10, 6}, 2)},
                                              {MakeLinkOfUnlikeEyes, widen},
                                              {MakeCrank, widenEye},
                                              {MakeCrank, dragEye}};
  for (const ConfigureAlgorithm algorithm : {ConfigureAlgorithm1, ConfigureAlgorithm2})
    for (const auto& [make, edit] : edits) {
      double volumes[2];
      for (const bool isInHalves : {false, true}) {
        PlacedPart link(make);
        // Parts the faces of the body in place, after the link has been made and before anything
        // refers to them.
        if (isInHalves) InHalves(link.body);
        link.part.Call(slot::SetConfigureAlgorithm, algorithm);
        ASSERT_NO_FATAL_FAILURE(edit(link));
        EXPECT_EQ(UpdateStatusModelChanged, link.part.Call(slot::OperationUpdate)) << link.part.Result();
        volumes[isInHalves] = Volume(link.body);
      }
      EXPECT_NEAR(volumes[0], volumes[1], 1e-3) << "algorithm " << algorithm;
    }
}

// A parting line leaves each of its faces in two.
TEST(GivingWay, KnowsACrankWithAPartingLine) {
  for (const bool isParted : {false, true}) {
    const PlacedPart crank(MakeCrank);
    VOVERAD019::BXUtils kernel;
    const int line = kernel.PlaneCreate({0, 8, 0}, {0, 1, 0});
    if (isParted) {
      ASSERT_EQ(0, BX_BODY_imprint_plane_2(crank.body, line, nullptr, nullptr));
    }
    // The line at y = 8 goes round the whole plate, so each of the three eyes is found in two
    // pieces.
    EXPECT_EQ(isParted ? 6 : 3, VOVERAD019::FindEyesOfCrank(kernel, FaceAt(crank.body, {-10, 10, 0})).size());
  }
}

// So do edits at once, and what the model is to remember. The seams of its neighbours may lie elsewhere.
TEST(GivingWay, TakesAllOfABoreByAHalf) {
  using Edit = std::function<void(PlacedPart&, int bore)>;
  constexpr double kCentre[] = {50, 30, 0}, kUp[] = {0, 0, 1};
  const auto update = [](PlacedPart& p) {
    ASSERT_NO_FATAL_FAILURE(p.Start());
    EXPECT_EQ(UpdateStatusModelChanged, p.part.Call(slot::OperationUpdate)) << p.part.Result();
  };
  const auto widen = [](PlacedPart& p, int face) {
    Array<double> distance{1};
    p.part.Call(slot::OperationSetDragOffsetValues, Array<int>{face}, 0);
    ASSERT_NO_FATAL_FAILURE(p.Start());
    p.part.Call(slot::OperationStepDragOffsetValues, distance);
    EXPECT_EQ(UpdateStatusModelChanged, p.part.Call(slot::OperationUpdate)) << p.part.Result();
  };
  const auto hollow = [](PlacedPart& p, const std::vector<Vec3>& ends) {
    // Leaves walls of 2, open where the named ends are.
    const int options = p.part.Call(slot::CreateShellOptions);
    Array<int> pierced;
    for (const Vec3& end : ends) pierced.Add(p.At(end));
    p.part.Call(slot::ShellOptionsSetPierceFaces, options, pierced);
    p.part.Call(slot::Shell, 2, p.body, options);
    EXPECT_EQ(ResultTypeSuccess, p.part.Result());
  };
  const auto lookAround = [](PlacedPart& p) {
    p.part.Call(slot::SetGeometricFindAlgorithm, GeometricFindAlgorithmRelationBased);
    LookAsTheGuideSays(p.part);
  };
  const struct {
    const char* what;
    Edit edit;
    // Most cases bore in steps: a radius of 5 below, met at (50, 35, 7), and one of 8 above, with
    // a slanted step between them at z = 14.
    int (*make)() = MakeCounterbored;
    Vec3 place = {50, 35, 7};
  } cases[] = {
      {"scaled",
       [&](PlacedPart& p, int bore) {
         p.part.Call(slot::OperationSetDragScaleValue, Array<int>{bore}, kCentre, 0);
         ASSERT_NO_FATAL_FAILURE(p.Start());
         p.part.Call(slot::OperationStepDragScaleValue, 1.2);
         EXPECT_EQ(UpdateStatusModelChanged, p.part.Call(slot::OperationUpdate)) << p.part.Result();
       }},
      {"tapered",
       [&](PlacedPart& p, int bore) {
         const Array<Array<int>> feet{{EdgeAt(p.body, {50, 35, 0})}};
         p.part.Call(slot::OperationSetTaper, Array<int>{bore}, feet, Array<double>{0.05}, kUp,
                     p.part.Call(slot::CreateTaperOptions));
         update(p);
       }},
      {"replaced",
       [](PlacedPart& p, int bore) {
         const int wider = VOVERAD019::BXUtils().CylinderCreate({50, 30, 0}, {0, 0, 1}, 6);
         p.part.Call(slot::ReplaceFaces, Array<int>{bore}, Array<int>{wider}, Array<int>{0}, 0);
       }},
      {"laid beside the wider one",
       [](PlacedPart& p, int bore) {
         const int options = p.part.Call(slot::CreateCreateOffsetOptions);
         p.part.Call(slot::CreateOffsetOptionsSetAlignments, options, Array<AlignmentType>{AlignmentTypeAligned});
         p.part.Call(slot::CreateOffset, Array<Array<int>>{{bore}}, Array<Array<int>>{{p.At({50, 38, 17})}},
                     Array<double>{2}, options);
       }},
      {"deleted with the wider one",
       [](PlacedPart& p, int bore) {
         // The wide bore and the step between are named whole and the narrow bore by one piece.
         // All have to go for the plate to close.
         p.part.Call(slot::DeleteFaces, Array<int>{bore, p.At({50, 38, 17}), p.At({50, 36.5, 14})},
                     p.part.Call(slot::CreateDeleteFacesOptions));
       }},
      {"copied",
       [](PlacedPart& p, int bore) {
         const int copy = p.part.Call(slot::Copy, Array<int>{bore}, 0, p.part.Call(slot::CreateCopyOptions));
         p.part.Call(slot::InstanceSetTransform, copy, MovedBy({20, 0, 0}));
         p.part.Call(slot::PasteBody, copy, p.part.Call(slot::CreateInstance, p.body, Double4x4()),
                     p.part.Call(slot::CreatePasteOptions));
       }},
      {"a feature that moves",
       [&](PlacedPart& p, int bore) {
         const int options = p.part.Call(slot::CreateMakeFeatureOptions);
         p.part.Call(slot::MakeFeatureOptionsSetType, options, FeatureTypeRigid);
         Array<int> labels{1};
         EXPECT_NE(0, p.part.Call(slot::MakeFeature, Array<int>{bore}, labels, 1, 5, options));
         // The feature has been told of one half. Dragged, it has to take the whole bore along.
         p.Drag({50, 35, 7}, {1, 0, 0});
         EXPECT_EQ(UpdateStatusModelChanged, p.part.Call(slot::OperationUpdate)) << p.part.Result();
       }},
      {"keeps its distance from the wider one",
       [](PlacedPart& p, int bore) {
         const int options = p.part.Call(slot::CreateMakeOffsetOptions), wide = p.At({50, 38, 17});
         p.part.Call(slot::MakeOffsetOptionsSetAlignments, options, Array<AlignmentType>{AlignmentTypeAligned});
         // The distance of 3 holds already, 8 - 5. Widening the outer one then has to widen the
         // inner one by as much.
         p.part.Call(slot::MakeOffset, p.body, Array<Array<int>>{{wide}}, Array<Array<int>>{{bore}}, Array<double>{3},
                     options);
         EXPECT_EQ(ResultTypeSuccess, p.part.Result());
         EXPECT_EQ(UpdateStatusModelChanged, p.part.Call(slot::OffsetFaces, Array<int>{wide}, Array<double>{1}, 0));
       }},
      {"in a row",
       [&](PlacedPart& p, int hole) {
         Array<Array<int>> row;
         // A place on each hole away from its middle lines, 4 along and 3 across, which is 5 from
         // the axis.
         for (const double x : {20, 50, 80}) row.Add({p.Face({x + 4, 33, 10})});
         EXPECT_NE(0, p.part.Call(slot::LayoutRectangularPattern, row, 3, 1, 30.0, 0.0, p.Face({100, 30, 10}), 0));
         widen(p, hole);
       },
       [] {
         return MakePlate({.holes = {{20, 30, 5}, {50, 30, 5}, {80, 30, 5}}});
       },
       {24, 33, 10}},
      {"a hollow rod",
       [&](PlacedPart& p, int side) {
         // Off the axis of the rod, so that the place cannot fall on a line through the middle of
         // the end.
         hollow(p, {{1, 1, 30}});
         widen(p, side);
       },
       [] { return MakeCylinder(20, 30); },
       {12, 16, 10}},
      {"a bent bar",
       [&](PlacedPart& p, int side) {
         lookAround(p);
         widen(p, side);
       },
       MakeBentBar,
       {23, -10, 4}},
      {"a hollow bent bar",
       [&](PlacedPart& p, int side) {
         hollow(p, {{20, -30, 0}, {-30, 20, 0}});
         lookAround(p);
         widen(p, side);
       },
       MakeBentBar,
       {23, -10, 4}},
  };
  for (const auto& [what, edit, make, place] : cases) {
    for (const ConfigureAlgorithm algorithm : {ConfigureAlgorithm1, ConfigureAlgorithm2}) {
      SCOPED_TRACE(testing::Message() << what << ", algorithm " << algorithm);
      double volumes[2];
      for (const bool isInHalves : {false, true}) {
        PlacedPart part(make);
        const double before = Volume(part.body);
        if (isInHalves) InHalves(part.body, 0.4);
        part.part.Call(slot::SetConfigureAlgorithm, algorithm);
        ASSERT_NO_FATAL_FAILURE(edit(part, part.At(place)));
        EXPECT_EQ(ResultTypeSuccess, part.part.Result());
        // The change is compared, and not the whole volume.
        volumes[isInHalves] = Volume(part.body) - before;
      }
      EXPECT_NEAR(volumes[0], volumes[1], 1e-5);
    }
  }
}

// Whoever parts a face may mean to edit the parts: half of a top folds, and half of a bore goes alone where the host
// wants steps, or lays it on a plane.
TEST(GivingWay, LeavesPiecesApartThatCanPart) {
  const struct {
    int (*make)();
    Vec3 across;
    std::function<void(PlacedPart&)> edit;
    double growth;
  } cases[] = {
      {[] { return MakeBlock(); },
       {50, 0, 0},
       [](PlacedPart& p) {
         const int left = p.Face({25, 30, 20});
         p.Relate(RelationTypeFixed, {left});
         // The right half turns about its own middle at x = 75. The held half therefore runs on to
         // there, and beyond it rises a wedge 25 long, 25 * tan(0.1) high and 60 deep.
         p.Drive(p.Relate(RelationTypeAngle, {left, p.Face({75, 30, 20})}), 0.1);
       },
       60 * 25 * 25 * std::tan(0.1) / 2},
      {MakeHoles,
       {0, 30, 0},
       [](PlacedPart& p) {
         // Asks for steps, so that the dragged half may leave the other one. It goes by 2 over the
         // full width of 10 and a height of 20, which takes 400 away.
         p.part.Call(slot::SetStepFaceTypeDragging, StepFaceOnAllEdges);
         p.Drag({50, 35, 10}, {0, 2, 0});
       },
       -2 * 10 * 20},
      {MakeHoles,
       {0, 30, 0},
       [](PlacedPart& p) {
         // A plane 3 from the axis cuts off a piece of the bore, 25 * acos(0.6) - 3 * 4 in
         // section, which is filled. The other half stays round.
         const int flat = VOVERAD019::BXUtils().PlaneCreate({50, 33, 0}, {0, -1, 0});
         p.part.Call(slot::OperationSetReplace, Array<int>{p.At({50, 35, 10})}, Array<int>{flat}, Array<int>{1}, 0);
         p.Start();
       },
       20 * (25 * std::acos(0.6) - 3 * 4)},
  };
  for (const auto& c : cases) {
    for (const ConfigureAlgorithm algorithm : {ConfigureAlgorithm1, ConfigureAlgorithm2}) {
      PlacedPart part(c.make);
      // The one vector serves as the point and as the normal of the plane, so the cut is at x = 50
      // or at y = 30, through the middle of the face that is edited.
      ImprintPlane(part.body, kernel::MakePlane(kernel::Frame(c.across, c.across)));
      const double before = Volume(part.body);
      part.part.Call(slot::SetConfigureAlgorithm, algorithm);
      ASSERT_NO_FATAL_FAILURE(c.edit(part));
      EXPECT_EQ(UpdateStatusModelChanged, part.part.Call(slot::OperationUpdate)) << part.part.Result();
      EXPECT_NEAR(before + c.growth, Volume(part.body), 1e-6);
    }
  }
}
