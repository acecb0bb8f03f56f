/*
 * Builds small models, searches them for geometric relationships from a chosen face, edge or
 * placed part, and checks which classes and relations come back. A test first sets what to look
 * for, then finds, then reads the found tags, mostly as sets of faces in which order does not
 * matter. A face is a pair of its tag and the instance it is seen through, with 0 for none. The
 * later tests add what could disturb a search: a stop by the host, a drag that is undone, and
 * rolling between marks.
 */
#include <gtest/gtest.h>

#include <cmath>

#include "DrawnEdit.h"
#include "HostedFind.h"
#include "host/StaticData.h"
#include "host/slots/Drag.h"
#include "host/slots/Mark.h"
#include "host/slots/Operation.h"
#include "host/slots/Part.h"
#include "host/slots/Selection.h"
#include "host/slots/Staging.h"
#include "host/slots/Stepping.h"
#include "support/FoldedSheets.h"
#include "support/Turned.h"

using namespace QOR;

namespace {

using Faces = HostedFind::Faces;
using Classes = std::multiset<Faces>;

constexpr auto kSamePlane = GeometricFindRelationshipTypeSamePlane;

Faces Own(std::initializer_list<int> faces) {
  Faces own;
  for (const int face : faces) own.insert({face, 0});
  return own;
}

// A plate with three bosses.
int MakeBosses(double first, double second, double third) {
  // The arguments are the heights. The plate is 20 thick, so a height of 10 puts a top at z = 30,
  // and 10.001 puts it at 30.001.
  return MakePlate({.bosses = {{20, 30, 10, 10, first}, {50, 30, 10, 10, second}, {80, 30, 10, 10, third}}});
}

}  // namespace

TEST(GeometricFind, TellsWhichTopsLieInOnePlane) {
  HostedFind host;
  const int plate = MakeBosses(10, 10, 10);
  const int tops[] = {FaceAt(plate, {20, 30, 30}), FaceAt(plate, {50, 30, 30}), FaceAt(plate, {80, 30, 30})};
  host.LookFor(kSamePlane);
  const Array<int> found = host.Find(plate, tops[0]);
  EXPECT_EQ(4, found.GetSize());
  EXPECT_EQ(Classes{Own({tops[0], tops[1], tops[2]})}, host.GetClasses(found, EquivalenceClassTypeSamePlane));
  EXPECT_EQ((Classes{Own({tops[0]}), Own({tops[1]}), Own({tops[2]})}),
            host.GetClasses(found, EquivalenceClassTypeIdentical));
  EXPECT_EQ(found, host.Find(plate, tops[0])) << "asked again";
}

TEST(GeometricFind, LeavesOutTopsOfOtherHeights) {
  // In the first case two tops share a plane: two classes of tops and one of the plane make 3. In
  // the second the other two tops share one, at 30.001, but the find starts from the first top and
  // so gives 0.
  const struct {
    double second, third;
    int expected;
  } cases[] = {{10, 10.001, 3}, {10.001, 10.001, 0}, {11, 12, 0}};
  for (const auto& c : cases) {
    HostedFind host;
    const int plate = MakeBosses(10, c.second, c.third);
    host.LookFor(kSamePlane);
    EXPECT_EQ(c.expected, host.Find(plate, FaceAt(plate, {20, 30, 30})).GetSize()) << c.second << ", " << c.third;
  }
}

TEST(GeometricFind, FollowsItsLevels) {
  HostedFind host;
  const int block = MakeBlock();
  const int top = TopFace(block), bottom = FaceAt(block, {50, 30, 0});
  host.LookFor(GeometricFindRelationshipTypeSameDirection);
  EXPECT_EQ(Classes{Own({top, bottom})}, host.GetClasses(host.Find(block, top), EquivalenceClassTypeSameDirection));

  // The faces of a block have three directions. Level one relates the direction of the start face
  // to the other two, which makes 2 relations; going on through all levels adds the one between
  // those two, which makes 3.
  const struct {
    GeometricFindLevel level;
    std::size_t expected;
  } cases[] = {{GeometricFindLevelOne, 2}, {GeometricFindLevelAll, 3}};
  for (const auto& c : cases) {
    host.LookFor({{GeometricFindRelationshipTypeSameDirection, GeometricFindLevelAll},
                  {GeometricFindRelationshipTypePerpendicular, c.level}});
    EXPECT_EQ(c.expected, host.GetRelations(host.Find(block, top), RelationTypePerpendicular).size());
  }
}

TEST(GeometricFind, FollowsOptionsThatChangeBetweenFinds) {
  HostedFind host;
  const int plate = MakeBosses(10, 10, 10);
  const int first = FaceAt(plate, {20, 30, 30}), second = FaceAt(plate, {50, 30, 30}),
            third = FaceAt(plate, {80, 30, 30});
  host.LookFor(kSamePlane);
  const auto find = [&] { return host.GetClasses(host.Find(plate, first), EquivalenceClassTypeSamePlane); };
  EXPECT_EQ(Classes{Own({first, second, third})}, find());
  // The face is named by a path, first the body and then the face. The empty list further down
  // lifts the exclusion, so the full plane must come back.
  host.part.Call(slot::SetTagsOfEntitiesToExcludeFromFind, Array<Array<int>>{{plate, second}});
  EXPECT_EQ(Classes{Own({first, third})}, find());
  host.part.Call(slot::SetTagsOfEntitiesToExcludeFromFind, Array<Array<int>>());
  EXPECT_EQ(Classes{Own({first, second, third})}, find());
}

TEST(GeometricFind, TellsCylindersOfOneAxisAndOneRadius) {
  HostedFind host;
  const int shaft = MakeShaft({10, 6, 10});
  const int cylinders[] = {FaceAt(shaft, {10, 0, 20}), FaceAt(shaft, {6, 0, 60}), FaceAt(shaft, {10, 0, 100})};
  host.LookFor(GeometricFindRelationshipTypeSameAxis);
  EXPECT_EQ(Classes{Own({cylinders[0], cylinders[1], cylinders[2]})},
            host.GetClasses(host.Find(shaft, cylinders[0]), EquivalenceClassTypeSameAxis));
  // The radii are 10, 6 and 10, so the shape leaves out the middle cylinder, which the axis took
  // in.
  host.LookFor(GeometricFindRelationshipTypeSameShape);
  EXPECT_EQ(Classes{Own({cylinders[0], cylinders[2]})},
            host.GetClasses(host.Find(shaft, cylinders[0]), EquivalenceClassTypeSameShape));
}

TEST(GeometricFind, SeesFacesWhereInstancesPutThem) {
  for (const double height : {0.0, 5.0}) {
    HostedFind host;
    const int block = MakeBlock();
    const int top = TopFace(block);
    Double4x4 placement;
    const int first = host.part.Call(slot::CreateInstance, block, placement);
    // The last column of the matrix holds the shift: 150 along x, and height along z.
    placement.m[0][3] = 150;
    placement.m[2][3] = height;
    const int second = host.part.Call(slot::CreateInstance, block, placement);
    host.LookFor(kSamePlane);
    const Classes planes = host.GetClasses(host.Find(first, top), EquivalenceClassTypeSamePlane);
    // One face tag stands for two faces here, told apart by their instances. They share a plane as
    // long as the second is not raised.
    const Faces both{{top, first}, {top, second}};
    EXPECT_EQ(height == 0 ? 1u : 0u, planes.count(both)) << "moved up by " << height;
  }
}

// A block touches a hole's wall, and both its rims. Whatever else is looked for hides none of that.
TEST(GeometricFind, TellsWherePlacedPartsTouch) {
  for (const GeometricFindLevel levelOfOthers : {GeometricFindLevelNone, GeometricFindLevelAll}) {
    HostedFind host;
    const int plate = MakePlate({.holes = {{20, 30, 5}}}), block = MakeBlock(40, 30, 20);
    Double4x4 placement;
    const int bored = host.part.Call(slot::CreateInstance, plate, placement);
    // The hole's wall reaches x = 20 + 5 = 25, where the block's side now stands, and the block's
    // y from 20 to 50 takes in the hole's middle at 30. Both parts are 20 high, so the side also
    // meets the rims above and below.
    placement.m[0][3] = 25, placement.m[1][3] = 20;
    host.part.Call(slot::CreateInstance, block, placement);
    GeometricFindData levels;
    host.part.Call(slot::GetGeometricFindData, levels);
    // Entries marked NotSupported stay as they were read. Tangency is sought in full in both
    // passes, and just the levels of the other two types vary.
    for (const auto type : {GeometricFindRelationshipTypeTangent, kSamePlane, GeometricFindRelationshipTypeLiesOnPlane})
      for (GeometricFindLevel& level : levels.levels[type])
        if (level != GeometricFindLevelNotSupported)
          level = type == GeometricFindRelationshipTypeTangent ? GeometricFindLevelAll : levelOfOthers;
    host.part.Call(slot::SetGeometricFindData, levels);
    host.part.Call(slot::FindGeometricRelations, Array<Array<int>>{{bored}}, Array<Array<int>>());
    Array<int> found;
    host.part.Call(slot::GetFoundRelations, &found);
    EXPECT_EQ(3u, host.GetRelations(found, RelationTypeTangent).size());
  }
}

TEST(GeometricFind, TellsWhichHolesAreMirrorImages) {
  // The mirror stands at x = 50, so the image of the hole at (20, 30) is at (80, 30), with the
  // same radius of 5. The last case is off by just 0.00001 and must still not count.
  const struct {
    const char* what;
    PlateShape::Hole other;
    bool hasPlane;
    std::size_t expected;
  } cases[] = {{"images", {80, 30, 5}, true, 1},
               {"no plane", {80, 30, 5}, false, 0},
               {"another radius", {80, 30, 4}, true, 0},
               {"beside the image", {80, 31, 5}, true, 0},
               {"just beside it", {80, 30.00001, 5}, true, 0}};
  for (const auto& c : cases) {
    SCOPED_TRACE(c.what);
    HostedFind host;
    const int plate = MakePlate({.holes = {{20, 30, 5}, c.other}, .pockets = {{60, 50, 20, 10, 5}}});
    const int hole = FaceAt(plate, {15, 30, 10});
    const int middle = host.part.Call(slot::CreateReference, FaceAt(plate, {50, 50, 18}), 0);
    if (c.hasPlane) host.part.Call(slot::SetSymmetryPlanes, Array<int>{middle});
    host.LookFor(GeometricFindRelationshipTypeSymmetric, {GeometricFindGeometryTypeCylinder});
    const auto relations = host.GetRelations(host.Find(plate, hole), RelationTypeSymmetric);
    ASSERT_EQ(c.expected, relations.size());
    if (c.expected) {
      const int image = FaceAt(plate, {75, 30, 10});
      // Order matters here, unlike in the classes: the start hole, its image, then the plane.
      EXPECT_EQ((std::vector<Faces>{Own({hole}), Own({image}), host.FacesOf(middle)}), *relations.begin());
    }
  }
}

TEST(GeometricFind, KeepsTheSidesOfASymmetryApart) {
  HostedFind host;
  const int plate =
      MakePlate({.holes = {{20, 10, 5}, {20, 50, 5}, {80, 10, 5}, {80, 50, 5}}, .pockets = {{60, 30, 20, 10, 5}}});
  const auto hole = [plate](double x, double y) { return FaceAt(plate, {x - 5, y, 10}); };
  const int middle = host.part.Call(slot::CreateReference, FaceAt(plate, {50, 30, 18}), 0);
  host.part.Call(slot::SetSymmetryPlanes, Array<int>{middle});
  host.LookFor({{GeometricFindRelationshipTypeSameShape, GeometricFindLevelAll},
                {GeometricFindRelationshipTypeSymmetric, GeometricFindLevelAll}});
  const Array<int> found = host.Find(plate, hole(20, 10));
  // Four holes have the radius 5, yet the class must hold just the two at x = 20, because those at
  // x = 80 are their images.
  EXPECT_EQ(Classes{Own({hole(20, 10), hole(20, 50)})}, host.GetClasses(found, EquivalenceClassTypeSameShape))
      << "the other side follows from the symmetries";
  EXPECT_EQ(2u, host.GetRelations(found, RelationTypeSymmetric).size());
}

// The plane belongs to one of two placed plates, and divides both.
TEST(GeometricFind, KeepsTheSidesApartWhereverTheyArePlaced) {
  for (const double shift : {0.0, 7.0}) {
    HostedFind host;
    const int plate =
        MakePlate({.holes = {{20, 10, 5}, {20, 50, 5}, {80, 10, 5}, {80, 50, 5}}, .pockets = {{60, 30, 20, 10, 5}}});
    Double4x4 placement;
    placement.m[0][3] = shift;
    const int lower = host.part.Call(slot::CreateInstance, plate, placement);
    placement.m[2][3] = 300;
    const int upper = host.part.Call(slot::CreateInstance, plate, placement);
    // Taken through the lower instance, so the plane moves with it: a shift of 7 puts it at x =
    // 57. The upper plate has the same shift and is 300 higher, so the plane runs between its left
    // and right holes too.
    const int middle = host.part.Call(slot::CreateReference, FaceAt(plate, {50, 30, 18}), lower);
    host.part.Call(slot::SetSymmetryPlanes, Array<int>{middle});
    host.LookFor({{GeometricFindRelationshipTypeSameShape, GeometricFindLevelAll},
                  {GeometricFindRelationshipTypeSymmetric, GeometricFindLevelAll}});
    const int holes[] = {FaceAt(plate, {15, 10, 10}), FaceAt(plate, {15, 50, 10})};
    const Classes shapes = host.GetClasses(host.Find(lower, holes[0]), EquivalenceClassTypeSameShape);
    const Faces left{{holes[0], lower}, {holes[1], lower}, {holes[0], upper}, {holes[1], upper}};
    EXPECT_EQ(1u, shapes.count(left)) << "moved by " << shift;
  }
}

// One line ends on the other, and the circles stand side by side.
TEST(GeometricFind, TellsTheSameInADrawingThatIsPlacedAslant) {
  const double half = std::sqrt(0.5);
  // A turn by 45 degrees about z, after which none of the lines runs along x or y.
  const Double4x4 turned = {{{half, -half, 0, 0}, {half, half, 0, 0}, {0, 0, 1, 0}, {0, 0, 0, 1}}};
  const std::pair<GeometricFindRelationshipType, Vec3> cases[] = {
      {GeometricFindRelationshipTypeLiesOnEdge, {10, 0, 0}},
      {GeometricFindRelationshipTypeSameProjection, {-5, 50, 0}}};
  for (const auto& [type, place] : cases)
    for (const bool isPlaced : {false, true}) {
      DrawnEdit edit([] {
        NetBuilder drawing(BX::BodyType::Wire);
        drawing.Straight({0, 0, 0}, {40, 0, 0});
        drawing.Straight({20, 0, 0}, {20, 30, 0});
        DrawHole(drawing, {0, 50, 0}, 5);
        DrawHole(drawing, {20, 50, 0}, 5);
        return drawing.Commit();
      });
      edit.LookFor(type);
      const int seen = isPlaced ? edit.part.Call(slot::CreateInstance, edit.wire, turned) : edit.wire;
      // The edge is looked up in the wire by its unplaced position in both cases. Just the first
      // entry of the path says whether it is seen through the instance.
      edit.part.Call(slot::FindGeometricRelations, Array<Array<int>>{{seen, edit.At(place)}}, Array<Array<int>>());
      EXPECT_EQ(ResultTypeSuccess, edit.part.Result()) << type << isPlaced;
      Array<int> found;
      edit.part.Call(slot::GetFoundRelations, &found);
      EXPECT_LT(0, found.GetSize()) << type << isPlaced;
    }
}

// A side counts as tangent to a fillet that is related to more than other fillets, which is searched on the way.
TEST(GeometricFind, EndsWithAnySearchThatTheHostStops) {
  HostedFind host;
  const int plate = MakePlate({.pockets = {{60, 50, 20, 10, 5}}});
  ASSERT_TRUE(RoundEdges(plate, {{0, 30, 20}, {100, 30, 20}}, 3));
  const int middle = host.part.Call(slot::CreateReference, FaceAt(plate, {50, 50, 18}), 0);
  host.part.Call(slot::SetSymmetryPlanes, Array<int>{middle});
  host.LookFor(GeometricFindRelationshipTypeTangentAtEdge);
  // The levels are read back after LookFor and then raised, so that the tangent search stays on.
  // The fillets are cylinders, so they now have directions and symmetries of their own to look
  // for.
  GeometricFindData levels;
  host.part.Call(slot::GetGeometricFindData, levels);
  for (const auto type : {GeometricFindRelationshipTypeSameDirection, GeometricFindRelationshipTypeSymmetric}) {
    levels.SetFindLevel(type, GeometricFindGeometryTypeCylinder, GeometricFindLevelAll);
  }
  host.part.Call(slot::SetGeometricFindData, levels);

  const Array<Array<int>> side{{plate, FaceAt(plate, {100, 30, 10})}};
  // The stop falls inside the symmetry search that the tangent search leads to, and the outer find
  // must report it as its own result.
  StaticData::AbortAt(CodePositionSymmetryGrouping);
  host.part.Call(slot::FindGeometricRelations, side, Array<Array<int>>());
  EXPECT_EQ(ResultTypeAborted, host.part.Result());
  // The stop is static state and belongs to no single host. It is reset here so that the same find
  // can run to its end, and so that later tests are not stopped either.
  StaticData::AbortAt(0);
  StaticData::ClearAbort();
  host.part.Call(slot::FindGeometricRelations, side, Array<Array<int>>());
  EXPECT_EQ(ResultTypeSuccess, host.part.Result());
}

// What a direct drag had found of the model was taken back with it.
TEST(GeometricFind, TellsTheSameToAConfigureAfterADragWasUndone) {
  HostedFind host;
  InteractionHandle& part = host.part;
  GeometricFindData data;
  part.Call(slot::GetGeometricFindData, data);
  for (auto& ofType : data.levels) {
    for (GeometricFindLevel& level : ofType) {
      if (level != GeometricFindLevelNotSupported) level = GeometricFindLevelOne;
    }
  }
  part.Call(slot::SetGeometricFindData, data);
  const int sheet = MakeSlottedBend();
  const auto select = [&](const Vec3& place) {
    part.Call(slot::AddSelectedReference, part.Call(slot::CreateReference, FaceAt(sheet, place), 0));
  };
  const double origin[] = {0, 0, 0}, along[] = {1, 0, 0}, across[] = {0, 1, 0};
  // Configures a drag from scratch and clears the operation and the selections afterwards, so that
  // two runs can be compared. The findings are counted before OperationClear, while the configure
  // still stands.
  const auto countFindings = [&] {
    select({0, 20, 1});
    part.Call(slot::OperationSetDragLinear, origin, along, origin);
    EXPECT_TRUE(part.Call(slot::OperationConfigure));
    Array<int> found;
    part.Call(slot::GetObjectsOfType, ObjectTypeFoundData, &found);
    part.Call(slot::OperationClear);
    part.Call(slot::ClearSelections);
    return found.GetSize();
  };
  const auto before = countFindings();
  // Made after the first count, so rolling back to it undoes just the direct drag.
  const int mark = part.Call(slot::CreateMark);
  const double half = std::sqrt(0.5);
  // A point on the bend of radius 3 about the axis at x = 100 and z = 5, at 45 degrees: roughly
  // (102.12, 7, 2.88).
  select({100 + 3 * half, 7, 5 - 3 * half});
  part.Call(slot::DragLinearStart, origin, across, origin);
  part.Call(slot::DragLinearStep, across);
  part.Call(slot::DragLinearEnd);
  part.Call(slot::ClearSelections);
  part.Call(slot::RollToMark, mark);
  EXPECT_EQ(before, countFindings());
}

// The upright edge stands on the level one, or has left it and is in line with the third.
TEST(GeometricFind, TellsTheModelOfNowWhateverRelationsWereAskedBefore) {
  DrawnEdit edit([] {
    NetBuilder drawing(BX::BodyType::Wire);
    drawing.Straight({0, 0, 0}, {40, 0, 0});
    drawing.Straight({20, 0, 0}, {20, 30, 0});
    drawing.Straight({55, 50, 0}, {55, 70, 0});
    return drawing.Commit();
  });
  InteractionHandle& part = edit.part;
  edit.LookFor(GeometricFindRelationshipTypeIdentical);
  part.Call(slot::SetFindPerpendicularMode, FindPerpendicularModeTouching);
  const int upright = edit.At({20, 15, 0});
  const int square = edit.Relate({RelationTypePerpendicular, {{10, 0, 0}, {20, 15, 0}}});
  const int foot = edit.Relate({RelationTypeCoincident, {{20, 0, 0}, {10, 0, 0}}});
  // Both answers depend on whether the foot of the upright edge lies on the level one, which spans
  // x = 0 to 40, so they must change together.
  const auto expect = [&](bool isOnEdge) {
    Array<Array<int>> first, second;
    EXPECT_EQ(isOnEdge, part.Call(slot::RelationGetLiesOnEdgePairs, foot, first, second));
    EXPECT_EQ(isOnEdge, part.Call(slot::RelationGetPerpendicularPairs, square, first, second));
  };
  const int before = part.Call(slot::CreateMark);
  expect(true);
  // The shift of 35 takes the upright edge from x = 20 to 55, past the end of the level edge at 40
  // and onto the line of the third.
  EXPECT_EQ(UpdateStatusModelChanged, edit.Drag(upright, {35, 0, 0}));
  // Asked before Finish, while the drag is still open, so an answer kept from its start would
  // show.
  expect(false);
  edit.Finish();
  const int after = part.Call(slot::CreateMark);
  // Back, forward and back again, so that an answer remembered from one state would show up in the
  // other.
  for (const bool isBack : {true, false, true}) {
    part.Call(slot::RollToMark, isBack ? before : after);
    part.Call(slot::FindGeometricRelations, Array<Array<int>>{{edit.wire, upright}}, Array<Array<int>>());
    // At x = 55 the upright edge lies on one line with the third, which gives one finding. At x =
    // 20 it has no partner.
    EXPECT_EQ(isBack ? 0 : 1, part.Call(slot::GetFoundRelations, nullptr));
    part.Call(slot::ClearFoundRelationships, true);
    expect(isBack);
  }
}
