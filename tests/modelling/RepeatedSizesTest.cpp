// Fillets and chamfers that repeat with what they stand on go where it goes, and get their sizes together.

#include <gtest/gtest.h>

#include <cmath>
#include <functional>
#include <numbers>

#include "adaptors/kernel/BXUtils.h"
#include "adaptors/kernel/QORBody.h"
#include "api/HostedEdit.h"
#include "api/LinearDrag.h"
#include "host/Features.h"
#include "host/slots/Blend.h"
#include "host/slots/Chamfer.h"
#include "host/slots/FindOptions.h"
#include "host/slots/Geometry.h"
#include "host/slots/Interaction.h"
#include "host/slots/Offset.h"
#include "host/slots/Pattern.h"
#include "host/slots/Relation.h"
#include "host/slots/Structure.h"
#include "modelling/Bodies.h"
#include "support/Workpiece.h"

using namespace QOR;

namespace {

using List = Array<int>;

// Centres of a grid of two by two, 50 apart in x and 30 in y. The x runs first, so places 0 and 1
// form one row and 2 and 3 the other. LayPattern and the patterns of rows rely on that order. Only
// x and y are read; each shape brings its own radius.
const std::vector<PlateShape::Hole> kPlaces = {{25, 15, 0}, {75, 15, 0}, {25, 45, 0}, {75, 45, 0}};

// Builds the part before an edit and also the part expected after it, so a test needs no numbers
// of its own. A boss stands 9 high on the plate, from 20 to 29. Its foot edge is found by a point
// on the circle: for the first boss with radius 8 that is {33, 15, 20}.
int MakeBosses(double foot, double chamfer, double radius = 8) {
  PlateShape shape;
  std::vector<Vec3> feet;
  for (const auto& at : kPlaces) {
    shape.roundBosses.push_back({at.x, at.y, radius, 9, chamfer});
    feet.push_back({at.x + radius, at.y, 20});
  }
  const int plate = MakePlate(shape);
  EXPECT_TRUE(RoundEdges(plate, feet, foot));
  return plate;
}

// Both have fillets round their floors.
int MakePockets(double corner, double floor = 1.5) {
  // A pocket is 26 by 20 and 7 deep, so the left one has its walls at x 12 and 38 and y 20 and 40,
  // and its floor at 13.
  const int plate = MakePlate({.pockets = {{25, 30, 26, 20, 7}, {75, 30, 26, 20, 7}}});
  std::vector<Vec3> corners, floors;
  for (const double x : {25, 75}) {
    for (const int a : {-1, 1}) {
      floors.insert(floors.end(), {{x + 13 * a, 30, 13}, {x, 30.0 + 10 * a, 13}});
      for (const int b : {-1, 1}) {
        // Once a corner is round, the floor edge runs along an arc whose middle lies this far in
        // from the sharp corner, both in x and in y. For a corner of 4 that is 4 - 2.83 = 1.17.
        const double in = corner * (1 - kDiagonal);
        corners.push_back({x + 13 * a, 30.0 + 10 * b, 17});
        floors.push_back({x + (13 - in) * a, 30 + (10 - in) * b, 13});
      }
    }
  }
  // The corners have to come first: the points for the floor lie on arcs that exist only once the
  // corners are round. The && keeps that order.
  EXPECT_TRUE(RoundEdges(plate, corners, corner) && RoundEdges(plate, floors, floor));
  return plate;
}

// Rounds the outer corner at the low y of either pocket. As 12 and 88 are equally far from x = 50,
// the result is its own mirror image, which a pattern step of 50 would not give.
int MakePocketsWithOneCorner(double radius) {
  const int plate = MakePlate({.pockets = {{25, 30, 26, 20, 7}, {75, 30, 26, 20, 7}}});
  EXPECT_TRUE(RoundEdges(plate, {{12, 20, 17}, {88, 20, 17}}, radius));
  return plate;
}

// Rounds the foot along the left wall of either boss. The edges at x 15 and 65 are one pattern
// step of 50 apart, so the result repeats by shifting and not by mirroring.
int MakeBossesWithOneFoot(double radius) {
  const int plate = MakePlate({.bosses = {{25, 30, 20, 20, 10}, {75, 30, 20, 20, 10}}});
  EXPECT_TRUE(RoundEdges(plate, {{15, 30, 20}, {65, 30, 20}}, radius));
  return plate;
}

// Offers the ways in which a host changes a size. Those that drag or edit choose what changes
// first and then go through Run. The maker is a plain function pointer, so a lambda given to the
// constructor cannot capture; sizes have to be written inside it.
struct RepeatedEdit : HostedEdit {
  explicit RepeatedEdit(int (*make)()) : HostedEdit(make) { part.Call(slot::SetFindGeometricChamfers, true); }

  // The place must lie on the wanted face as the body stands at the time of the call, so
  // references are taken before the edit.
  int Refer(const Vec3& place) { return part.Call(slot::CreateReference, FaceAt(body, place), 0); }
  // Lays two by two occurrences with the steps of kPlaces, along the directions of the end at x =
  // 100 and the side at y = 60. Every occurrence has to list its faces in the same order, since
  // members are paired by their index.
  int LayPattern(const Array<List>& occurrences) {
    const int x = Refer({100, 30, 10}), y = Refer({50, 60, 10});
    const int pattern = part.Call(slot::CreateRectangularPattern, occurrences, 2, 2, 50.0, 30.0, x, y);
    EXPECT_NE(0, pattern) << part.Result();
    return pattern;
  }
  // The caller has already said what is to change, as the configure works on that. New values come
  // in with the step, between start and update. A failed configure leaves only this method, so the
  // calling test still runs on to its own comparisons.
  void Run(const std::function<void()>& step) {
    ASSERT_TRUE(part.Call(slot::OperationConfigure)) << part.Result();
    part.Call(slot::OperationStart);
    step();
    EXPECT_EQ(UpdateStatusModelChanged, part.Call(slot::OperationUpdate)) << part.Result();
  }
  // Takes faces, where DriveRadius takes a reference. The fillets are named before the configure
  // and their radius is given only in the step.
  void DragRadius(const List& fillets, double radius) {
    part.Call(slot::OperationSetDragBlendRadius, fillets);
    Run([&] { part.Call(slot::OperationStepDragBlendRadius, radius); });
  }
  // One distance serves all the faces given. A negative one moves a face into the material, so -1
  // turns a bore of radius 4 into one of 5.
  void DragOffset(const List& faces, double distance) {
    part.Call(slot::OperationSetDragOffsetValues, faces, 0);
    Array<double> distances{distance};
    Run([&] { part.Call(slot::OperationStepDragOffsetValues, distances); });
  }
  // Adds a radius relation to a reference and drags the value of that relation, so the solver
  // changes the size instead of a blend edit.
  void DriveRadius(int fillet, double radius) {
    const int relation = part.Call(slot::CreateRelation, RelationTypeRadius, List{fillet});
    part.Call(slot::OperationSetDragRelationValue, relation);
    Run([&] { part.Call(slot::OperationStepDragRelationValue, relation, radius); });
  }
  // Reads the data of the chamfer back from its face, overwrites both sizes and hands the chains
  // back as the edit. The new sizes are in the chains before the configure, so the step has
  // nothing to do.
  void EditChamfer(int chamfer, double size) {
    const int options = part.Call(slot::CreateIdentifyChamfersOptions);
    part.Call(slot::IdentifyChamfersOptionsSetIdentifyUnlabelledChamfers, options, true);
    Array<Array<ChamferData>> chains;
    List faces = {chamfer};
    part.Call(slot::IdentifyChamfers, faces, ChamferIdentifyType{}, options, chains);
    // Guards the access to the first chain below, as a face that is not recognised as a chamfer
    // would yield none.
    ASSERT_EQ(1, chains.GetSize());
    chains[0][0].SetParams({size, size});
    part.Call(slot::OperationSetEditChamfers, chains, 0);
    Run([] {});
  }
};

}  // namespace

// Changes the foot or the chamfer of a single boss and compares the body with one built at the new
// size throughout. The three neighbours have to follow, and the size that was not edited has to
// stay.
TEST(RepeatedSizes, ChangeTogether) {
  const struct {
    const char* what;
    double foot, chamfer;  // after the edit of 2 and 1.5
    void (*edit)(RepeatedEdit& edit, int foot, int chamfer);
  } cases[] = {
      {"a foot", 1, 1.5, [](RepeatedEdit& edit, int foot, int) { edit.DragRadius({foot}, 1); }},
      {"a foot at once", 1, 1.5,
       [](RepeatedEdit& edit, int foot, int) {
         EXPECT_EQ(UpdateStatusModelChanged, edit.part.Call(slot::EditBlendRadius, List{foot}, 1.0));
       }},
      {"a chamfer", 2, 1, [](RepeatedEdit& edit, int, int chamfer) { edit.EditChamfer(chamfer, 1); }},
  };
  for (const auto& c : cases) {
    // The first and the last occurrence are diagonal neighbours in the grid, so a change has to
    // spread along both directions, and both ways.
    for (const int edited : {0, 3}) {
      SCOPED_TRACE(testing::Message() << c.what << " of boss " << edited);
      RepeatedEdit edit([] { return MakeBosses(2, 1.5); });
      Array<List> bosses;
      for (const auto& at : kPlaces) {
        // Wall, top, foot fillet and chamfer, in this order; the edits below pick members 2 and 3.
        // The foot of 2 has its centre 10 out and at height 22, so its middle lies 1.41 nearer in
        // both. The chamfer of 1.5 runs from {6.5, 29} to {8, 27.5}, with its middle at {7.25,
        // 28.25}.
        bosses.Add({edit.Refer({at.x + 8, at.y, 25}), edit.Refer({at.x, at.y, 29}),
                    edit.Refer({at.x + 10 - 2 * kDiagonal, at.y, 22 - 2 * kDiagonal}),
                    edit.Refer({at.x + 7.25, at.y, 28.25})});
      }
      edit.LayPattern(bosses);
      const auto face = [&](int member) { return edit.part.Call(slot::ReferenceGetEntity, bosses[edited][member]); };
      c.edit(edit, face(2), face(3));
      EXPECT_EQ(Dump(MakeBosses(c.foot, c.chamfer)), Dump(edit.body));
    }
  }
}

TEST(RepeatedSizes, StayWhenAllOfThemMove) {
  RepeatedEdit edit([] {
    PlateShape shape;
    for (const auto& at : kPlaces) shape.holes.push_back({at.x, at.y, 4, 1});
    return MakePlate(shape);
  });
  const double volume = Volume(edit.body);
  Array<List> bores;
  for (const auto& at : kPlaces) bores.Add({edit.Refer({at.x + 4, at.y, 10}), edit.Refer({at.x + 4.5, at.y, 19.5})});
  edit.part.Call(slot::StructureObjectSetBehaviour, edit.LayPattern(bores), 0, StructureObjectBehaviourTypeAllRigid);
  for (const double way : {0.7, 3.0}) {
    // Only the bore is selected. Its countersink and the other three holes have to come along
    // through the pattern.
    edit.part.Call(slot::AddSelectedReference, bores[1][0]);
    ASSERT_TRUE(StartLinearDrag(edit.part, {1, 0, 0})) << edit.part.Result();
    EXPECT_EQ(UpdateStatusModelChanged, StepLinearDrag(edit.part, {way, 0, 0}));
    // Holes that merely move take away as much as before, so a countersink that grew, shrank or
    // was lost would show here.
    EXPECT_NEAR(volume, Volume(edit.body), 1e-6);
    for (const auto& at : kPlaces) EXPECT_NO_THROW(FaceAt(edit.body, {at.x + way + 4.5, at.y, 19.5}));
    // Takes the step back, since the next distance is again measured from the first places.
    // Without it the holes would be sought at 3.0 while they stood at 3.7.
    edit.part.Call(slot::OperationAbort);
    edit.part.Call(slot::OperationClear);
    edit.part.Call(slot::ClearSelections);
  }
}

// All faces of the pockets are paired, also the fillets between the corners and the floors.
TEST(RepeatedSizes, ChangeOnBothSidesOfAMirror) {
  for (const bool isByRelation : {false, true}) {
    RepeatedEdit edit([] { return MakePockets(4); });
    edit.part.Call(slot::SetConfigureAlgorithm, ConfigureAlgorithm2);
    VOVERAD019::BXUtils kernel;
    List left, right;
    for (const int face : VOVERAD019::QORBody::FromTag(edit.body).GetFaces(kNewestVersion)) {
      VOVERAD019::Vec at;
      ASSERT_TRUE(kernel.FaceFindInteriorVector(face, at));
      // Keeps what lies strictly inside the block around the left pocket. The bounds leave out the
      // top at 20, the bottom at 0 and the outer sides of the plate.
      const bool isOfLeftPocket = at.x > 10 && at.x < 40 && at.y > 15 && at.y < 45 && at.z > 1 && at.z < 19.9;
      if (!isOfLeftPocket) continue;
      left.Add(edit.part.Call(slot::CreateReference, face, 0));
      // The partner is found at the mirrored point, so both lists run in step: what lies at x = 13
      // on the left is paired with what lies at 87.
      right.Add(edit.Refer({100 - at.x, at.y, at.z}));
    }
    // Four walls, four corners, the floor, four fillets along the walls and four rings beneath the
    // corners make 17.
    ASSERT_EQ(17, left.GetSize());
    const int middle = edit.part.Call(slot::CreateReference, kernel.PlaneCreate({50, 0, 0}, {1, 0, 0}), 0);
    ASSERT_NE(0, edit.part.Call(slot::CreateMirror, middle, left, right));
    if (isByRelation) {
      // Middle of the floor fillet along the wall at y = 20: its centre is at y 21.5 and height
      // 14.5, and the face lies 1.06 nearer to wall and floor. One fillet is driven to 1, and the
      // others round both floors have to follow.
      edit.DriveRadius(edit.Refer({25, 21.5 - 1.5 * kDiagonal, 14.5 - 1.5 * kDiagonal}), 1);
      EXPECT_EQ(Dump(MakePockets(4, 1)), Dump(edit.body));
      continue;
    }
    List corners;
    // Points on the four corners of the left pocket only. The corner of 4 at x = 12 and y = 20 has
    // its axis at {16, 24}, so its middle is at {13.17, 21.17}.
    for (const double x : {16 - 4 * kDiagonal, 34 + 4 * kDiagonal})
      for (const double y : {24 - 4 * kDiagonal, 36 + 4 * kDiagonal}) corners.Add(FaceAt(edit.body, {x, y, 17}));
    edit.DragRadius(corners, 3);
    EXPECT_EQ(Dump(MakePockets(3)), Dump(edit.body));
  }
}

// The rings at the floor are solved by themselves, since something names them, and pass their old places.
TEST(RepeatedSizes, ShrinkWithPairedRingsBeneathThem) {
  RepeatedEdit edit([] { return MakePockets(4); });
  // The middle of a ring lies further in than that of its corner. With 1.5 the ring stands 1.5 -
  // 1.06 = 0.44 off the corner, which adds 0.31 in x and in y: 1.17 + 0.31 = 1.48. Its height
  // above the floor is the same 0.44.
  const double in = 4 - 4 * kDiagonal, near = in + 1.5 * (1 - kDiagonal) * kDiagonal;
  List left, right;
  for (const double x : {-1, 1}) {
    for (const double y : {-1, 1}) {
      left.Add(edit.Refer({25 + x * (13 - near), 30 + y * (10 - near), 13 + 1.5 * (1 - kDiagonal)}));
      right.Add(edit.Refer({75 - x * (13 - near), 30 + y * (10 - near), 13 + 1.5 * (1 - kDiagonal)}));
      // All eight corners get a relation of their own, going from 4 to 2. The mirror names just
      // the rings, so nothing in it ties the corners of the two pockets to each other.
      for (const double middle : {25, 75}) {
        const List corner = {edit.Refer({middle + x * (13 - in), 30 + y * (10 - in), 17})};
        edit.part.Call(slot::RelationSetValue, edit.part.Call(slot::CreateRelation, RelationTypeRadius, corner), 2.0);
      }
    }
  }
  const int middle = edit.part.Call(slot::CreateReference, VOVERAD019::BXUtils().PlaneCreate({50, 0, 0}, {1, 0, 0}), 0);
  ASSERT_NE(0, edit.part.Call(slot::CreateMirror, middle, left, right));
  EXPECT_EQ(UpdateStatusModelChanged, edit.part.Call(slot::Update));
  EXPECT_EQ(Dump(MakePockets(2)), Dump(edit.body));
}

// They join the bosses to the plate, which does not repeat.
TEST(RepeatedSizes, ChangeByARelationInAPattern) {
  // The same change runs once through a drag and once through a plain update. In both the second
  // boss is edited and the first has to follow.
  for (const bool isDragged : {true, false}) {
    RepeatedEdit edit([] { return MakeBossesWithOneFoot(2); });
    const double near = 2 - 2 * kDiagonal;
    Array<List> bosses;
    // The two walls across x and the foot stand for a boss; the walls at y 20 and 40 are not
    // listed. The foot of 2 reaches its middle 0.59 outside the wall and 0.59 above the plate.
    for (const double x : {15, 65})
      bosses.Add({edit.Refer({x, 30, 26}), edit.Refer({x + 20, 30, 26}), edit.Refer({x - near, 30, 20 + near})});
    const int x = edit.Refer({100, 30, 10});
    ASSERT_NE(0, edit.part.Call(slot::CreateRectangularPattern, bosses, 2, 1, 50.0, 0.0, x, 0));
    if (isDragged) {
      edit.DriveRadius(bosses[1][2], 1);
    } else {
      const int radius = edit.part.Call(slot::CreateRelation, RelationTypeRadius, List{bosses[1][2]});
      edit.part.Call(slot::RelationSetValue, radius, 1.0);
      EXPECT_EQ(UpdateStatusModelChanged, edit.part.Call(slot::Update));
    }
    EXPECT_EQ(Dump(MakeBossesWithOneFoot(1)), Dump(edit.body)) << isDragged;
  }
}

// The walls beside the corners are free, and stay all the same.
TEST(RepeatedSizes, ChangeByARelationOnBothSidesOfAMirror) {
  // Only the two round corners are paired. Driving the left one from 4 to 3 has to bring the right
  // one along without moving a wall of either pocket.
  RepeatedEdit edit([] { return MakePocketsWithOneCorner(4); });
  edit.part.Call(slot::SetConfigureAlgorithm, ConfigureAlgorithm2);
  const int middle = edit.part.Call(slot::CreateReference, VOVERAD019::BXUtils().PlaneCreate({50, 0, 0}, {1, 0, 0}), 0);
  const double in = 4 - 4 * kDiagonal;
  const int left = edit.Refer({12 + in, 20 + in, 17}), right = edit.Refer({88 - in, 20 + in, 17});
  ASSERT_NE(0, edit.part.Call(slot::CreateMirror, middle, List{left}, List{right}));
  edit.DriveRadius(left, 3);
  EXPECT_EQ(Dump(MakePocketsWithOneCorner(3)), Dump(edit.body));
}

TEST(RepeatedSizes, ChangeForChamfersOnBothSidesOfAMirror) {
  for (const bool isOffset : {false, true}) {  // with its hole
    RepeatedEdit edit([] { return MakePlate({.holes = {{25, 30, 4, 1}, {75, 30, 4, 1}}}); });
    edit.part.Call(slot::SetConfigureAlgorithm, ConfigureAlgorithm2);
    const int middle =
        edit.part.Call(slot::CreateReference, VOVERAD019::BXUtils().PlaneCreate({50, 0, 0}, {1, 0, 0}), 0);
    const List left = {edit.Refer({29, 30, 10}), edit.Refer({29.5, 30, 19.5})};
    const List right = {edit.Refer({79, 30, 10}), edit.Refer({79.5, 30, 19.5})};
    ASSERT_NE(0, edit.part.Call(slot::CreateMirror, middle, left, right));
    double radius = 4, chamfer = 2;
    if (isOffset) {
      // Offsets the right hole and expects the left to match. The cone moves by 1 square to
      // itself, which is 1.41 outwards at the top, while the bore gains 1. The mouth goes from 5
      // to 6.41 over a bore of 5, so the countersink measures the root of 2.
      edit.DragOffset({FaceAt(edit.body, {79, 30, 10}), FaceAt(edit.body, {79.5, 30, 19.5})}, -1);
      radius = 5, chamfer = std::numbers::sqrt2;
    } else {
      edit.EditChamfer(edit.part.Call(slot::ReferenceGetEntity, right[1]), 2);
    }
    const int wanted = MakePlate({.holes = {{25, 30, radius, chamfer}, {75, 30, radius, chamfer}}});
    EXPECT_NEAR(Volume(wanted), Volume(edit.body), 1e-6) << isOffset;
  }
}

// Its walls would stay.
TEST(RepeatedSizes, ChangeForNoChamferBehindAMirrorWhenOffsetAtOnce) {
  // The right hole is offset by a single call and not by a drag. It gets a bore of 5 and a
  // countersink of 1.41, while the left one is expected to keep 4 and 1 despite the mirror.
  RepeatedEdit edit([] { return MakePlate({.holes = {{25, 30, 4, 1}, {75, 30, 4, 1}}}); });
  edit.part.Call(slot::SetConfigureAlgorithm, ConfigureAlgorithm2);
  const int middle = edit.part.Call(slot::CreateReference, VOVERAD019::BXUtils().PlaneCreate({50, 0, 0}, {1, 0, 0}), 0);
  const List left = {edit.Refer({29, 30, 10}), edit.Refer({29.5, 30, 19.5})};
  const List right = {edit.Refer({79, 30, 10}), edit.Refer({79.5, 30, 19.5})};
  ASSERT_NE(0, edit.part.Call(slot::CreateMirror, middle, left, right));
  const List offset = {FaceAt(edit.body, {79, 30, 10}), FaceAt(edit.body, {79.5, 30, 19.5})};
  EXPECT_EQ(UpdateStatusModelChanged, edit.part.Call(slot::OffsetFaces, offset, Array<double>{-1}, 0));
  const int wanted = MakePlate({.holes = {{25, 30, 4, 1}, {75, 30, 5, std::numbers::sqrt2}}});
  EXPECT_NEAR(Volume(wanted), Volume(edit.body), 1e-6);
}

TEST(RepeatedSizes, KeepTheirBevelsInPatternsOfPatterns) {
  for (const int driven : {0, 3}) {
    RepeatedEdit edit([] { return MakeBosses(2, 1.5); });
    edit.part.Call(slot::SetConfigureAlgorithm, ConfigureAlgorithm2);
    Array<List> bosses;
    for (const auto& at : kPlaces) {
      bosses.Add(
          {edit.Refer({at.x + 8, at.y, 25}), edit.Refer({at.x, at.y, 29}), edit.Refer({at.x + 7.25, at.y, 28.25})});
    }
    const int x = edit.Refer({100, 30, 10}), y = edit.Refer({50, 60, 10});
    Array<List> rows;
    for (const int first : {0, 2}) {
      const Array<List> row = {bosses[first], bosses[first + 1]};
      // The pattern of a row is itself the only member of an occurrence of the outer pattern, so a
      // change has to pass through the inner pattern and then across to the other row.
      rows.Add({edit.part.Call(slot::CreateRectangularPattern, row, 2, 1, 50.0, 0.0, x, 0)});
    }
    ASSERT_NE(0, edit.part.Call(slot::CreateRectangularPattern, rows, 1, 2, 0.0, 30.0, 0, y));
    // Radius 8 becomes 9 for one boss. All four have to follow, with bevels still 1.5, so their
    // middles move from 7.25 to 8.25 out. The feet are in no pattern and have to stay at 2.
    edit.DriveRadius(bosses[driven][0], 9);
    EXPECT_EQ(Dump(MakeBosses(2, 1.5, 9)), Dump(edit.body)) << driven;
  }
}

// The host has said that one bevel lies about the axis of its boss.
TEST(RepeatedSizes, KeepBevelsOfWhichSomethingIsTold) {
  for (const ConfigureAlgorithm algorithm : {ConfigureAlgorithm1, ConfigureAlgorithm2}) {
    RepeatedEdit edit([] { return MakeBosses(2, 1.5); });
    edit.part.Call(slot::SetConfigureAlgorithm, algorithm);
    Array<List> bosses;
    for (const auto& at : kPlaces) {
      bosses.Add(
          {edit.Refer({at.x + 8, at.y, 25}), edit.Refer({at.x, at.y, 29}), edit.Refer({at.x + 7.25, at.y, 28.25})});
    }
    edit.LayPattern(bosses);
    // The relation ties wall and bevel of the first boss, while the second is driven. The told
    // bevel must not be treated differently from the three of which nothing is said.
    ASSERT_NE(0, edit.part.Call(slot::CreateRelation, RelationTypeConcentric, List{bosses[0][0], bosses[0][2]}));
    edit.DriveRadius(bosses[1][0], 9);
    EXPECT_EQ(Dump(MakeBosses(2, 1.5, 9)), Dump(edit.body)) << algorithm;
  }
}

// All sides of one pocket are offset, and its corners with them.
TEST(RepeatedSizes, ChangeForRoundCornersWhoseSidesMove) {
  // Corners of the pocket when its sides stand further out by the given amount. The floor stays at
  // 13, and the upper end at 25 lies above the plate, so the cut opens its top. The corner radius
  // grows by the same amount, as an offset of the sides makes of it: 3 becomes 4.
  const auto low = [](double x, double more) { return Vec3{x - 10 - more, 20 - more, 13}; };
  const auto high = [](double x, double more) { return Vec3{x + 10 + more, 40 + more, 25}; };
  Hosted hosted;
  hosted.part.Call(slot::SetConfigureAlgorithm, ConfigureAlgorithm2);
  const auto make = [&](double more) {
    Workpiece plate = Block({0, 0, 0}, {100, 60, 20});
    for (const double x : {25, 75}) plate.Cut(RoundBlock(low(x, more), high(x, more), 3 + more));
    return plate.Make(hosted.part);
  };
  const int body = make(0);
  Array<List> pockets;
  for (const double x : {25, 75}) {
    List walls;
    for (const Vec3& wall : Around(low(x, 0), high(x, 0), 3, 16)) walls.Add(FaceAt(body, wall));
    pockets.Add(walls);
  }
  // A copy of the faces has to be taken here, because the loop below overwrites the lists with
  // references while the offset needs the faces themselves.
  const List offset = pockets[1];
  for (List& pocket : pockets)
    for (int& wall : pocket) wall = hosted.part.Call(slot::CreateReference, wall, 0);
  const int x = hosted.part.Call(slot::CreateReference, FaceAt(body, {100, 30, 10}), 0);
  ASSERT_NE(0, hosted.part.Call(slot::CreateRectangularPattern, pockets, 2, 1, 50.0, 0.0, x, 0));
  hosted.part.Call(slot::OperationSetDragOffsetValues, offset, 0);
  ASSERT_TRUE(hosted.part.Call(slot::OperationConfigure)) << hosted.part.Result();
  hosted.part.Call(slot::OperationStart);
  Array<double> outwards{-1};
  hosted.part.Call(slot::OperationStepDragOffsetValues, outwards);
  EXPECT_EQ(UpdateStatusModelChanged, hosted.part.Call(slot::OperationUpdate));
  hosted.part.Call(slot::OperationEnd);
  hosted.part.Call(slot::OperationClear);
  EXPECT_EQ(Dump(make(1)), Dump(body));
}

// The host pairs the countersinks, too. They are made again on both sides, or offset with one of the holes.
TEST(RepeatedSizes, KeepCountersinksThatMirrorEachOther) {
  for (const bool isOffset : {false, true}) {
    RepeatedEdit edit([] { return MakePlate({.holes = {{25, 30, 4, 1}, {75, 30, 4, 1}}}); });
    const int plane = VOVERAD019::BXUtils().PlaneCreate({50, 0, 0}, {1, 0, 0});
    // The plane becomes part of the body's geometry and is then fixed, so symmetry can only be met
    // by changing the holes and not by shifting the middle.
    edit.part.Call(slot::GeometryAddToBody, plane, edit.body, 0);
    const int middle = edit.part.Call(slot::CreateReference, plane, 0);
    edit.part.Call(slot::CreateRelation, RelationTypeFixed, List{middle});
    const List left = {edit.Refer({29, 30, 10}), edit.Refer({29.5, 30, 19.5})};
    const List right = {edit.Refer({79, 30, 10}), edit.Refer({79.5, 30, 19.5})};
    for (const int i : {0, 1}) {
      ASSERT_NE(0, edit.part.Call(slot::CreateRelation, RelationTypeSymmetric, List{left[i], right[i], middle}));
    }
    double sink = 1;
    if (isOffset) {
      const List hole = {FaceAt(edit.body, {29, 30, 10}), FaceAt(edit.body, {29.5, 30, 19.5})};
      EXPECT_EQ(UpdateStatusModelChanged, edit.part.Call(slot::OffsetFaces, hole, Array<double>{-2}, 0));
      // An offset by 2 widens the bore by 2 but the mouth of the cone by 2.83, so the countersink
      // gains the difference and becomes 1.83. A driven radius leaves it at 1. Both ways end with
      // bores of 6.
      sink += (std::numbers::sqrt2 - 1) * 2;
    } else {
      edit.DriveRadius(left[0], 6);
    }
    EXPECT_NEAR(Volume(MakePlate({.holes = {{25, 30, 6, sink}, {75, 30, 6, sink}}})), Volume(edit.body), 1e-6)
        << isOffset;
  }
}

// One hole is offset with its countersink.
TEST(RepeatedSizes, ChangeForCountersinksThatAreOffset) {
  for (const double wider : {-0.5, 1.0}) {
    RepeatedEdit edit([] { return MakePlate({.holes = {{25, 30, 4, 2}, {75, 30, 4, 2}}}); });
    edit.part.Call(slot::SetFindGeometricChamfers, true);
    Array<List> holes;
    for (const double x : {25, 75}) holes.Add({edit.Refer({x + 4, 30, 10}), edit.Refer({x + 5, 30, 19})});
    const int x = edit.Refer({100, 30, 10});
    ASSERT_NE(0, edit.part.Call(slot::CreateRectangularPattern, holes, 2, 1, 50.0, 0.0, x, 0));
    const List hole = {FaceAt(edit.body, {79, 30, 10}), FaceAt(edit.body, {80, 30, 19})};
    EXPECT_EQ(UpdateStatusModelChanged, edit.part.Call(slot::OffsetFaces, hole, Array<double>{-wider, -wider}, 0));
    // Narrowing by 0.5 gives a bore of 3.5 and a countersink of 2 - 0.21 = 1.79; widening by 1
    // gives 5 and 2.41. The offsets carry the opposite sign, because a positive one fills a hole.
    const double radius = 4 + wider, sink = 2 + (std::numbers::sqrt2 - 1) * wider;
    const int wanted = MakePlate({.holes = {{25, 30, radius, sink}, {75, 30, radius, sink}}});
    EXPECT_NEAR(Volume(wanted), Volume(edit.body), 1e-6) << wider;
  }
}

// The whole boss is selected, with its foot, and stands in a pattern of patterns.
TEST(RepeatedSizes, FollowAWholeBoss) {
  RepeatedEdit edit([] { return MakeBosses(2, 0); });
  const double volume = Volume(edit.body);
  const int x = edit.Refer({100, 30, 10}), y = edit.Refer({50, 60, 10});
  Array<List> bosses;
  for (const auto& at : kPlaces) {
    bosses.Add({edit.Refer({at.x + 8, at.y, 25}), edit.Refer({at.x, at.y, 29}),
                edit.Refer({at.x + 10 - 2 * kDiagonal, at.y, 22 - 2 * kDiagonal})});
  }
  Array<List> rows;
  for (const int first : {0, 2}) {
    rows.Add({edit.part.Call(slot::CreateRectangularPattern, Array<List>{bosses[first], bosses[first + 1]}, 2, 1, 50.0,
                             0.0, x, 0)});
  }
  const int both = edit.part.Call(slot::CreateRectangularPattern, rows, 1, 2, 0.0, 30.0, 0, y);
  // Only the outer pattern is told to be rigid, yet the drag of one boss by 3 has to move the
  // bosses within its own row as well as those of the other. Their walls are then sought at 8 + 3
  // = 11 from the old centres.
  edit.part.Call(slot::StructureObjectSetBehaviour, both, 0, StructureObjectBehaviourTypeAllRigid);
  for (const int face : bosses[0]) edit.part.Call(slot::AddSelectedReference, face);
  ASSERT_TRUE(StartLinearDrag(edit.part, {1, 0, 0})) << edit.part.Result();
  EXPECT_EQ(UpdateStatusModelChanged, StepLinearDrag(edit.part, {3, 0, 0}));
  EXPECT_NEAR(volume, Volume(edit.body), 1e-6);
  for (const auto& at : kPlaces) EXPECT_NO_THROW(FaceAt(edit.body, {at.x + 11, at.y, 25}));
}
