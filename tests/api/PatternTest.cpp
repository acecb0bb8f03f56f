/*
 * Checks through slot calls how patterns of faces and of other patterns are laid out, edited,
 * queried, saved and refused. The fixture builds one plate with six holes and a 3 by 2 grid over
 * them, anew for each of its tests; the free tests create their own hosted part. A call returns a
 * tag or status, while the outcome is read from the part afterwards, so it must be read before the
 * next call. Where an edit should move material, the tests measure the cylinders of the body as
 * well as asking the pattern.
 */
#include <gtest/gtest.h>

#include <cmath>
#include <filesystem>
#include <fstream>
#include <limits>

#include "Hosted.h"
#include "adaptors/kernel/BXUtils.h"
#include "adaptors/kernel/KernelRecords.h"
#include "adaptors/kernel/QORBody.h"
#include "geometry/Dir.h"
#include "host/Geometry.h"
#include "host/Operations.h"
#include "host/slots/ConfigureOptions.h"
#include "host/slots/Geometry.h"
#include "host/slots/Interaction.h"
#include "host/slots/Mark.h"
#include "host/slots/Object.h"
#include "host/slots/Operation.h"
#include "host/slots/Options.h"
#include "host/slots/Part.h"
#include "host/slots/Pattern.h"
#include "host/slots/QueryPatterns.h"
#include "host/slots/Relation.h"
#include "host/slots/Staging.h"
#include "host/slots/Structure.h"
#include "kernel/geometry/Transform.h"
#include "support/Files.h"

using namespace QOR;

namespace {

using List = Array<int>;

// Three columns and two rows of holes.
class HostedPatterns : public testing::Test, protected Hosted {
 protected:
  // The place must lie on the wanted face itself. For a hole that means its rim, not its centre:
  // {30, 20, 10} finds the hole centred at x 25 with radius 5.
  int At(const Vec3& place) { return part.Call(slot::CreateReference, FaceAt(body, place), 0); }
  // Reads one coordinate from the cylinder that the reference now stands for, so it shows where
  // the hole really is and not what the pattern says. It fits hole references only, as the
  // geometry is taken as a cylinder.
  double PlaceOf(int hole, double VOVERAD019::Vec::*axis) {
    VOVERAD019::GeometryDefinition cylinder;
    VOVERAD019::BXUtils().EntityGetGeometryDefinition(part.Call(slot::ReferenceGetEntity, hole), cylinder);
    return cylinder.position.*axis;
  }
  // Drops what the call returns and answers its outcome, for the tests that care whether a call
  // was accepted and not which tag it gave.
  template <class Slot, class... Arguments>
  ResultType Ask(const Slot& slot, const Arguments&... arguments) {
    part.Call(slot, arguments...);
    return part.Result();
  }

  // The members below are initialized in this order and each builds on earlier ones: the
  // references need the body, the occurrences need the references, and the grid needs them all.
  // Reordering them would read values that are not yet set.
  const int body = MakePlate({.holes = {{25, 20, 5}, {50, 20, 5}, {75, 20, 5}, {25, 40, 5}, {50, 40, 5}, {75, 40, 5}}});
  // Side faces of the plate, at x = 100 and y = 60, whose normals give the two directions of the
  // grid.
  const int x = At({100, 30, 10}), y = At({50, 60, 10});
  // Row by row, so the hole in a column and row has index column + 3 * row: index 4 is the middle
  // column of the second row, centred at 50, 40.
  const int holes[6] = {At({30, 20, 10}), At({55, 20, 10}), At({80, 20, 10}),
                        At({30, 40, 10}), At({55, 40, 10}), At({80, 40, 10})};
  const Array<List> occurrences = {{holes[0]}, {holes[1]}, {holes[2]}, {holes[3]}, {holes[4]}, {holes[5]}};
  const int grid = part.Call(slot::LayoutRectangularPattern, occurrences, 3, 2, 25.0, 20.0, x, y);
};

}  // namespace

TEST_F(HostedPatterns, TakeAnotherSpacing) {
  RectangularFacePatternBehaviourData behaviour;
  behaviour.SetRigidOccurrences(true);
  // Set before the mark is taken, so rolling back to the mark undoes the spacing edits but not
  // this.
  behaviour.SetSpacingBehaviour(FacePatternSpacingBehaviourTypeFixedIfPossible);
  part.Call(slot::RectangularPatternSetBehaviour, grid, behaviour);
  const int mark = part.Call(slot::CreateMark);
  // Starts with a change of only a millionth, which must still count as a change of the model. At
  // 12 the holes of radius 5 keep just 2 between them.
  for (const double spacing : {25 + 1e-6, 22.0, 12.0, 30.0}) {
    EXPECT_EQ(UpdateStatusModelChanged, part.Call(slot::RectangularPatternEditXSpacing, grid, spacing))
        << spacing << " " << part.Result();
    EXPECT_NEAR(spacing, part.Call(slot::RectangularPatternGetXSpacing, grid), 1e-8);
    for (const int row : {0, 3}) {
      // Compares the outer columns with each other, in both rows, so it does not matter which hole
      // stays in place. A spacing of 22 must put them 44 apart.
      EXPECT_NEAR(2 * spacing, PlaceOf(holes[row + 2], &VOVERAD019::Vec::x) - PlaceOf(holes[row], &VOVERAD019::Vec::x),
                  1e-7);
    }
  }
  EXPECT_EQ(UpdateStatusModelChanged, part.Call(slot::RectangularPatternEditYSpacing, grid, 15.0));
  EXPECT_NEAR(15, PlaceOf(holes[4], &VOVERAD019::Vec::y) - PlaceOf(holes[1], &VOVERAD019::Vec::y), 1e-7);
  RectangularFacePatternBehaviourData after;
  // The edits must have left the behaviour as it was set, even though they moved the holes.
  part.Call(slot::RectangularPatternGetBehaviour, grid, after);
  EXPECT_TRUE(after.GetRigidOccurrences());
  EXPECT_EQ(FacePatternSpacingBehaviourTypeFixedIfPossible, after.GetSpacingBehaviour());

  // Rolling back must restore both the numbers of the pattern and the body: the last hole returns
  // to x = 75 after the edits had moved it.
  part.Call(slot::RollToMark, mark);
  int columns = 0, rows = 0, xDirection = 0, yDirection = 0;
  double xSpacing = 0, ySpacing = 0;
  part.Call(slot::RectangularPatternGetParameters, grid, columns, rows, xSpacing, ySpacing, xDirection, yDirection);
  EXPECT_EQ(std::tuple(3, 2, 25.0, 20.0, x, y), std::tuple(columns, rows, xSpacing, ySpacing, xDirection, yDirection));
  EXPECT_NEAR(75, PlaceOf(holes[5], &VOVERAD019::Vec::x), 1e-9);
}

TEST_F(HostedPatterns, StandWhereTheirSpacingSays) {
  // The order is row by row again. Each place is on the rim of a hole, 5 beyond its centre in x,
  // and the shift moves only the second column along y.
  const auto grids = [this](int plate, double shift) {  // two columns, the second one shifted
    Array<List> faces;
    for (const Vec3& place : {Vec3{30, 20, 10}, {55, 20 + shift, 10}, {30, 40, 10}, {55, 40 + shift, 10}}) {
      faces.Add({part.Call(slot::CreateReference, FaceAt(plate, place), 0)});
    }
    return faces;
  };
  // The second column stands 7 higher: 27 and 47 instead of 20 and 40. Within a column the rows
  // are still 20 apart.
  const int staggered = MakePlate({.holes = {{25, 20, 5}, {50, 27, 5}, {25, 40, 5}, {50, 47, 5}}});
  const struct {
    double xSpacing, ySpacing;
    // The sign of a spacing is free and a deviation of 0.0001 is tolerated, but being off by 1 is
    // refused, and so is zero for rows that stand apart.
    ResultType expected;
  } cases[] = {{25, 20, ResultTypeSuccess}, {-25, 20, ResultTypeSuccess}, {25.0001, 20, ResultTypeSuccess},
               {24, 20, ResultTypeFailed},  {25, 19, ResultTypeFailed},   {25, 0, ResultTypeFailed}};
  // Both plates expect the same answers, so the stagger of 7 between the columns must not count
  // against either spacing.
  for (const auto& faces : {grids(body, 0), grids(staggered, 7)}) {
    for (const auto& c : cases) {
      EXPECT_EQ(c.expected, Ask(slot::LayoutRectangularPattern, faces, 2, 2, c.xSpacing, c.ySpacing, x, y))
          << c.xSpacing << " " << c.ySpacing;
    }
  }
  // The six holes form a grid, not steps of 0.5 radians around the middle hole of the second row.
  EXPECT_EQ(ResultTypeFailed, Ask(slot::LayoutCircularPatternOpen, occurrences, 0.5, holes[4]));
  EXPECT_EQ(ResultTypeFailed, Ask(slot::LayoutCircularPatternClosed, occurrences, 0)) << "without an axis";
}

TEST_F(HostedPatterns, RepeatAlsoWhereOneOccurrenceLacksAHole) {
  // An occurrence can be left out as an empty list or as a list holding the tag 0; both must
  // behave alike.
  for (const List& missing : {List{}, List{0}}) {
    Array<List> rows;
    for (const int row : {0, 3}) {
      // Only the first row lacks its middle hole. Its outer holes still stand two spacings of 25
      // apart, so the row is laid out, and the second row is complete.
      const Array<List> members = {{holes[row]}, row == 0 ? missing : List{holes[row + 1]}, {holes[row + 2]}};
      rows.Add({part.Call(slot::LayoutRectangularPattern, members, 3, 1, 25.0, 0.0, x, 0)});
    }
    // The two rows now serve as occurrences themselves. Their distance is 20, so 19 must fail, and
    // the gap in one of them must not prevent the match at 20.
    EXPECT_EQ(ResultTypeFailed, Ask(slot::LayoutRectangularPattern, rows, 1, 2, 0.0, 19.0, 0, y));
    EXPECT_EQ(ResultTypeSuccess, Ask(slot::LayoutRectangularPattern, rows, 1, 2, 0.0, 20.0, 0, y));
  }
}

TEST_F(HostedPatterns, KeepTheirStaggerInAFile) {
  // A dimension is accepted only once the stagger type uses one, hence the same call is refused
  // here and succeeds after the type is set.
  EXPECT_EQ(ResultTypeFailed, Ask(slot::RectangularPatternSetYStaggerDimensionValue, grid, 4.0)) << "there is none";
  ASSERT_EQ(ResultTypeSuccess, Ask(slot::RectangularPatternSetYStaggerType, grid, StaggerTypeDimensionedOffset));
  ASSERT_EQ(ResultTypeSuccess, Ask(slot::RectangularPatternSetYStaggerDimensionValue, grid, 4.0));
  // A number that is no stagger type is refused and must leave the type set above in force, since
  // that is what the file is expected to hold.
  EXPECT_EQ(ResultTypeFailed, Ask(slot::RectangularPatternSetYStaggerType, grid, StaggerType(9)));
  const std::string path = TestFilePath("PatternTest.xml");
  part.Call(slot::DebugSaveToFile, path.c_str());
  // The host takes over the part that was read, and the file can go at once because reading has
  // finished.
  InteractionHandle copy = host.Adopt(part.Call(slot::DebugCreateFromFile, kNewestVersion, path.c_str()));
  std::filesystem::remove(path);
  // The grid is the only rectangular pattern of the part, so it is found at index 0 of the copy.
  const int read = copy.Call(slot::GetRectangularPattern, 0);
  EXPECT_EQ(StaggerTypeDimensionedOffset, copy.Call(slot::RectangularPatternGetYStaggerType, read));
  EXPECT_EQ(4, copy.Call(slot::RectangularPatternGetYStaggerDimensionValue, read));
  EXPECT_EQ(6, copy.Call(slot::FacePatternGetOccurrenceCount, read));
}

TEST_F(HostedPatterns, RefuseWhatTheyCannotBecome) {
  const int row = part.Call(slot::LayoutRectangularPattern, occurrences, 6, 1, 25.0, 0.0, x, 0);
  constexpr double kNone = std::numeric_limits<double>::quiet_NaN();
  const struct {
    int pattern;
    // Besides a missing number, this tries tags that are no pattern: none at all, a reference to a
    // face, and a number that was never given out.
    double spacing;
  } cases[] = {{row, 10}, {grid, kNone}, {0, 10}, {holes[0], 10}, {12345678, 10}};
  for (const auto& c : cases) {
    EXPECT_EQ(UpdateStatusFailed, part.Call(slot::RectangularPatternEditYSpacing, c.pattern, c.spacing)) << c.pattern;
    // A refusal must show twice, in the returned status and in the result of the part.
    EXPECT_NE(ResultTypeSuccess, part.Result()) << c.pattern;
  }
  EXPECT_EQ(ResultTypeFailed, Ask(slot::RectangularPatternSetYStaggerType, row, StaggerTypeHalfOffset));
  EXPECT_EQ(StaggerTypeNone, part.Call(slot::RectangularPatternGetYStaggerType, row));
  EXPECT_EQ(ResultTypeSuccess, Ask(slot::OperationSetDragRectangularFacePatternXSpacing, grid));
  // While a drag of the spacing is staged, a direct edit is turned away with its own result, even
  // though 20 would otherwise be an ordinary spacing.
  EXPECT_EQ(ResultTypeOperationStaged, Ask(slot::RectangularPatternEditXSpacing, grid, 20.0));
}

// What is refused leaves nothing behind.
TEST_F(HostedPatterns, AreLaidOutOfFacesOrOfPatternsAlone) {
  const int relation = part.Call(slot::CreateRelation, RelationTypeFixed, List{holes[5]});
  constexpr double kNone = std::numeric_limits<double>::quiet_NaN();
  // The relation is an object of the part but neither a face nor a pattern. The first pair is
  // valid in itself and serves the cases where only the direction or the spacing is wrong.
  const Array<List> pair = {{holes[0]}, {holes[1]}}, mixed = {{holes[0]}, {grid}}, related = {{holes[0]}, {relation}};
  const struct {
    const char* what;
    Array<List> occurrences;
    double spacing;
    int direction;
  } cases[] = {{"a face and a pattern", mixed, 25, x},
               {"a relation", related, 25, x},
               {"along a relation", pair, 25, relation},
               {"no spacing", pair, kNone, x}};
  // Sums the three kinds of pattern, so a leftover of any of the refused calls below would show.
  // Only the grid of the fixture may be counted at the end.
  const auto count = [this] {
    return part.Call(slot::GetRectangularPatternCount) + part.Call(slot::GetCircularPatternCount) +
           part.Call(slot::GetUserDefinedPatternCount);
  };
  for (const auto& c : cases) {
    EXPECT_EQ(ResultTypeFailed,
              Ask(slot::LayoutRectangularPattern, c.occurrences, 2, 1, c.spacing, 0.0, c.direction, 0))
        << c.what;
    // The same cases are used for a circle, where the spacing is taken as an angle and the
    // direction as the axis.
    EXPECT_EQ(ResultTypeFailed, Ask(slot::LayoutCircularPatternOpen, c.occurrences, c.spacing, c.direction)) << c.what;
  }
  for (const Array<List>& occurrences : {Array<List>{{grid}, {grid}}, mixed, related, {{holes[0]}, {}, {holes[2]}}}) {
    const Array<Double4x4> places = {Double4x4(), Double4x4()};
    EXPECT_EQ(ResultTypeFailed, Ask(slot::LayoutUserDefinedPattern, occurrences, places));
  }
  EXPECT_EQ(ResultTypeFailed, Ask(slot::CreateMirror, x, List{holes[0]}, List{grid}));
  EXPECT_EQ(1, count());
}

// Also one that gives both directions.
TEST_F(HostedPatterns, LetGoOfWhatTheyWereMadeWith) {
  // The same face gives both directions, so the pattern refers to it twice.
  const int row = part.Call(slot::CreateRectangularPattern, Array<List>{{holes[0]}, {holes[1]}}, 2, 1, 25.0, 0.0, x, x);
  ASSERT_NE(0, row);
  List users;
  part.Call(slot::ObjectGetUsers, x, &users);
  // The face names each user once, although the new pattern uses it for both directions.
  EXPECT_EQ((List{grid, row}), users);
  part.Call(slot::DestroyObject, row);
  // The list still holds both tags from before; the call must replace its contents and not add to
  // them.
  part.Call(slot::ObjectGetUsers, x, &users);
  EXPECT_EQ(List{grid}, users);
}

// The spacing counts either way along the line that gives the direction, or round it.
TEST(FreePatterns, StandWhereTheirSpacingSays) {
  Hosted hosted;
  InteractionHandle& part = hosted.part;
  const auto refer = [&part](int geometry) { return part.Call(slot::CreateReference, geometry, 0); };
  // Turns the line and the axis round while the spacings stay positive, so both senses must be
  // accepted.
  for (const double sense : {1, -1}) {
    // The line passes beside the planes and points on purpose: for a straight pattern only its
    // direction matters.
    const int along = refer(part.Call(slot::CreateLine, LineData{{7, 8, 9}, {sense, 0, 0}}));
    const int round = refer(part.Call(slot::CreateLine, LineData{{0, 0, 0}, {0, 0, sense}}));
    Array<List> planes, points, spokes;
    for (const int i : {0, 1, 2}) {
      const double angle = i * 0.5;
      // The origin slides along y from 30 to -10 to -50, but each plane faces x, so only the steps
      // of 10 across the planes may count.
      planes.Add({refer(part.Call(slot::CreatePlane, PlaneData{{10.0 * i, 30.0 - 40 * i, 0}, {1, 0, 0}}))});
      points.Add({refer(part.Call(slot::CreatePoint, PointData{{10.0 * i, 0, 0}}))});
      // The normals turn by 0.5 radians from plane to plane, and each origin lies 5 from the axis
      // in the same direction, so one turn about the axis carries both along.
      const Direction outwards = {std::cos(angle), std::sin(angle), 0};
      spokes.Add(
          {refer(part.Call(slot::CreatePlane, PlaneData{{5 * std::cos(angle), 5 * std::sin(angle), 0}, outwards}))});
    }
    for (const auto& row : {planes, points}) {
      // The true distance is 10. Asking for 9 must give no pattern, whichever way the line runs.
      EXPECT_NE(0, part.Call(slot::LayoutRectangularPattern, row, 3, 1, 10.0, 0.0, along, 0)) << sense;
      EXPECT_EQ(0, part.Call(slot::LayoutRectangularPattern, row, 3, 1, 9.0, 0.0, along, 0)) << sense;
    }
    EXPECT_NE(0, part.Call(slot::LayoutCircularPatternOpen, spokes, 0.5, round)) << sense;
  }
}

// Nothing of a drawing is turned over.
TEST(FreePatterns, StayInThePlaneThatTheyAreSolvedIn) {
  for (const ProfileSolverType solver : {ProfileSolverType2D, ProfileSolverType3D}) {
    Hosted hosted;
    InteractionHandle& part = hosted.part;
    part.Call(slot::SetProfileSolverType, solver);
    const int plate = MakePlate({.holes = {{30, 30, 5}, {70, 30, 5}}});
    // Brings the hole centres to y = 0, at x = 30 and 70, so the half turn below maps one hole
    // onto the other.
    MoveBody(plate, kernel::Transform::Translation({0, -30, -10}));
    Array<List> occurrences;
    for (const double x : {25, 65}) {
      occurrences.Add({part.Call(slot::CreateReference, FaceAt(plate, {x, 0, 0}), 0)});
    }
    Double4x4 turnedOver;
    // Negating y and z is a half turn about the x axis, and the shift of 40 takes the first hole
    // from x = 30 to 70. The place fits in either case, but the turn flips z, which only the 3D
    // solver may accept.
    turnedOver.m[0][3] = 40;
    turnedOver.m[1][1] = turnedOver.m[2][2] = -1;
    const bool isTaken = part.Call(slot::LayoutUserDefinedPattern, occurrences, Array<Double4x4>{turnedOver}) != 0;
    EXPECT_EQ(solver == ProfileSolverType3D, isTaken) << part.Result();
  }
}

// A damaged file may say so, at any depth.
TEST_F(HostedPatterns, AreNotReadWhenTheyHoldThemselves) {
  // Picks the spacing from the direction: 25 between columns along x, 20 between rows for anything
  // else.
  const auto row = [this](const Array<List>& members, int direction) {
    return part.Call(slot::LayoutRectangularPattern, members, 2, 1, direction == x ? 25.0 : 20.0, 0.0, direction, 0);
  };
  part.Call(slot::DestroyObject, grid);
  // Builds three levels: inner holds holes, middle holds inner and a second row, and outer holds
  // middle beside an empty occurrence.
  const int inner = row({{holes[0]}, {holes[1]}}, x), middle = row({{inner}, {row({{holes[3]}, {holes[4]}}, x)}}, y);
  const int outer = row({{middle}, {0}}, x);
  const std::string path = TestFilePath("PatternTest.xml");
  part.Call(slot::DebugSaveToFile, path.c_str());
  std::ifstream stream(path, std::ios::binary);
  const std::string whole(std::istreambuf_iterator<char>(stream), {});
  const auto memberOf = [this](int object) {
    return "memberObject=\"id" + std::to_string(part.Call(slot::ObjectGetId, object)) + "\"";
  };
  // Finds the entry by which middle names inner as its member. The search must succeed, since the
  // position is used for each replacement.
  const std::size_t place = whole.find(memberOf(inner));
  ASSERT_NE(std::string::npos, place);
  for (const int member : {inner, middle, outer}) {
    // Starts from the undamaged text each time, as the position and length hold only for that.
    std::string text = whole;
    // Writing inner changes nothing, so the file must still be read. Writing middle makes it its
    // own member, and writing outer closes a longer loop, from outer to middle and back to outer.
    text.replace(place, memberOf(inner).size(), memberOf(member));
    // The temporary stream closes at the end of the statement, so the whole text is on disk before
    // it is read.
    std::ofstream(path, std::ios::binary) << text;
    const int read = part.Call(slot::DebugCreateFromFile, kNewestVersion, path.c_str());
    EXPECT_EQ(member == inner, read != 0) << member;
    if (read) host.Adopt(read);
  }
  std::filesystem::remove(path);
}

TEST_F(HostedPatterns, ListTheirOccurrences) {
  // The slots used here hand back their list through the last argument, so any further arguments,
  // such as the index of an occurrence, go before it.
  const auto list = [this](const auto& slot, int pattern, auto... more) {
    List tags;
    part.Call(slot, pattern, more..., tags);
    return tags;
  };
  // Filled beforehand to prove that the call empties a list for which it finds nothing.
  List faces, joining = {7};
  part.Call(slot::FacePatternGetFacesOfOccurrence, grid, 4, faces, joining);
  EXPECT_EQ(List{holes[4]}, faces);
  EXPECT_EQ(List(), joining);
  const List all = {holes[0], holes[1], holes[2], holes[3], holes[4], holes[5]};
  EXPECT_EQ(all, list(slot::StructureObjectGetMembers, grid));
  EXPECT_EQ(all, list(slot::StructureObjectGetLeafReferences, grid));
  // The nearest indices outside 0 to 5.
  for (const int occurrence : {-1, 6}) {
    EXPECT_EQ(List(), list(slot::FacePatternGetOccurrence, grid, occurrence));
    EXPECT_EQ(ResultTypeNotFound, part.Result()) << occurrence;
  }

  // The second one becomes the seed, and the third is placed from it.
  const auto movedBy = [](double distance) {
    Double4x4 matrix;
    matrix.m[0][3] = distance;
    return matrix;
  };
  const int free = part.Call(slot::LayoutUserDefinedPattern, Array<List>{{holes[0]}, {holes[1]}, {holes[2]}},
                             Array<Double4x4>{movedBy(25), movedBy(50)});
  part.Call(slot::UserDefinedPatternRemoveOccurrence, free, 3);
  EXPECT_EQ(ResultTypeNotFound, part.Result());
  // The transforms were given from the first hole: 25 for the second and 50 for the third. With
  // the second as seed, the third must now be placed at 50 - 25 = 25.
  part.Call(slot::UserDefinedPatternRemoveOccurrence, free, 0);
  EXPECT_EQ(2, part.Call(slot::FacePatternGetOccurrenceCount, free));
  double transform[4][4] = {};
  for (const auto& slot :
       {slot::FacePatternGetOccurrenceTransform, slot::UserDefinedPatternTransformBetweenOccurrences}) {
    part.Call(slot, free, 0, 1, transform);
    EXPECT_EQ(std::tuple(1, 25, 1), std::tuple(transform[0][0], transform[0][3], transform[3][3]));
  }
  // After the removal only the indices 0 and 1 are left.
  part.Call(slot::FacePatternGetOccurrenceTransform, free, 0, 2, transform);
  EXPECT_EQ(ResultTypeNotFound, part.Result());
}

TEST_F(HostedPatterns, AreMadeOfWhatRepeats) {
  // Makes a line on the body to give a direction, because the queries below take lines and refuse
  // a face in that role.
  const auto lineAlong = [this](const VOVERAD019::Vec& direction) {
    const auto plate = VOVERAD019::QORBody::FromTag(body);
    const int line = VOVERAD019::BXUtils().LineCreate({0, 0, 0}, VOVERAD019::Dir(direction), &plate);
    return part.Call(slot::CreateReference, line, 0);
  };
  const int along = lineAlong({1, 0, 0}), across = lineAlong({0, 1, 0}), up = lineAlong({0, 0, 1});
  const auto rows = [this](int first, int second, double spacing) {
    return part.Call(slot::LayoutRectangularPattern, Array<List>{{holes[first]}, {holes[second]}}, 2, 1, spacing, 0.0,
                     x, 0);
  };
  // The first two rows repeat with equal spacing of 25. The third joins the outer columns with a
  // spacing of 50, so it is no copy of the first.
  const int one = rows(0, 1, 25), other = rows(3, 4, 25), wider = rows(3, 5, 50);
  const struct {
    const char* what;
    Array<List> occurrences;
    int columns, rows, x, y;
    bool isValid;
  } cases[] = {{"holes", occurrences, 3, 2, along, across, true},
               {"one column", {{holes[0]}, {holes[3]}}, 1, 2, 0, across, true},
               {"a direction for one column", {{holes[0]}, {holes[3]}}, 1, 2, along, across, false},
               {"a face for a direction", occurrences, 3, 2, x, across, false},
               {"one missing", {{holes[0]}, {0}}, 2, 1, along, 0, true},
               {"nothing there", {{0}, {}}, 2, 1, along, 0, false},
               {"a hole and a side", {{holes[0]}, {x}}, 2, 1, along, 0, false},
               {"a hole twice", {{holes[0], holes[0]}}, 1, 1, 0, 0, false},
               {"patterns", {{one}, {other}}, 1, 2, 0, across, true},
               {"a pattern twice", {{one}, {one}}, 1, 2, 0, across, false},
               {"patterns of other spacing", {{one}, {wider}}, 1, 2, 0, across, false},
               {"a hole and a pattern", {{one}, {holes[0]}}, 1, 2, 0, across, false}};
  for (const auto& c : cases) {
    EXPECT_EQ(c.isValid ? ResultTypeSuccess : ResultTypeNotFound,
              Ask(slot::QueryRectangularPatternInputIsValid, c.occurrences, c.columns, c.rows, 1.0, 2.0, c.x, c.y))
        << c.what;
  }
  // Around a line the second row must point the other way.
  EXPECT_EQ(ResultTypeNotFound,
            Ask(slot::QueryPatternOccurrencesAreValid, Array<List>{{one}, {other}}, 2, true, 0.0, up));
  // The same two rows are accepted when the flag is off, as a mere shift leaves their directions
  // equal.
  EXPECT_EQ(ResultTypeSuccess,
            Ask(slot::QueryPatternOccurrencesAreValid, Array<List>{{one}, {other}}, 2, false, 0.0, up));
}

TEST_F(HostedPatterns, TellWhichEditsTheyTake) {
  constexpr auto kKeep = EditFacePatternActionTypeKeep, kRemove = EditFacePatternActionTypeRemove,
                 kAdd = EditFacePatternActionTypeAdd;
  // Makes the pattern rigid before it asks, as the edit is refused otherwise. The bare query below
  // must therefore come before the first use of this on the grid.
  const auto ask = [this](const Array<EditFacePatternActionType>& columns, int pattern) {
    EditRectangularFacePatternData data;
    data.SetXDirectionActions(columns);
    part.Call(slot::StructureObjectSetBehaviour, pattern, 0, StructureObjectBehaviourTypeAllRigid);
    return Ask(slot::QueryEditRectangularFacePatternDataIsValid, pattern, data, 0);
  };
  EXPECT_EQ(ResultTypeNotFound,
            Ask(slot::QueryEditRectangularFacePatternDataIsValid, grid, EditRectangularFacePatternData(), 0))
      << "its occurrences may change their shape";
  // One action is due for each of the three existing columns, and a column may be added after
  // them. Two actions leave a column without an answer and are refused.
  EXPECT_EQ(ResultTypeSuccess, ask({kKeep, kKeep, kKeep, kAdd}, grid));
  EXPECT_EQ(ResultTypeNotFound, ask({kKeep, kKeep}, grid));
  EXPECT_EQ(ResultTypeNotFound, ask({kKeep, kRemove, kKeep}, grid)) << "the holes are there";
  // The middle column is empty in both rows, so it may be removed without taking a hole away.
  const Array<List> sides = {{holes[0]}, {}, {holes[2]}, {holes[3]}, {}, {holes[5]}};
  const int gap = part.Call(slot::LayoutRectangularPattern, sides, 3, 2, 25.0, 20.0, x, y);
  EXPECT_EQ(ResultTypeSuccess, ask({kKeep, kRemove, kKeep}, gap));
  EXPECT_EQ(ResultTypeSuccess,
            Ask(slot::QueryStructureBehaviourIsValid, grid, grid, StructureObjectBehaviourTypeChangeSpacing));
  EXPECT_EQ(ResultTypeNotFound,
            Ask(slot::QueryStructureBehaviourIsValid, grid, grid, StructureObjectBehaviourTypeAllRigid));
  EXPECT_EQ(ResultTypeNotFound, Ask(slot::QueryStructureGroupsAreValid, Array<List>{{holes[0], holes[0]}}));
}

TEST_F(HostedPatterns, KeepTheirBehaviourWhenAnotherHoldsThem) {
  // The grid covers the same holes, so it goes first and leaves them to the nested patterns alone.
  part.Call(slot::DestroyObject, grid);
  const auto row = [this](int first) {
    const Array<List> pair = {{holes[first]}, {holes[first + 1]}};
    return part.Call(slot::LayoutRectangularPattern, pair, 2, 1, 25.0, 0.0, x, 0);
  };
  const int one = row(0), other = row(3);
  const int both = part.Call(slot::LayoutRectangularPattern, Array<List>{{one}, {other}}, 1, 2, 0.0, 20.0, 0, y);
  // Lets the spacing of the rows change within the pattern that holds them. Both rows must stay
  // alike there, so editing one to 22 has to carry the other along.
  part.Call(slot::StructureObjectSetBehaviour, both, one, StructureObjectBehaviourTypeChangeSpacing);
  EXPECT_EQ(UpdateStatusModelChanged, part.Call(slot::RectangularPatternEditXSpacing, one, 22.0)) << part.Result();
  EXPECT_NEAR(22, part.Call(slot::RectangularPatternGetXSpacing, other), 1e-8);
  EXPECT_NEAR(22, PlaceOf(holes[4], &VOVERAD019::Vec::x) - PlaceOf(holes[3], &VOVERAD019::Vec::x), 1e-7);
  part.Call(slot::DestroyObject, both);
  RectangularFacePatternBehaviourData behaviour;
  // The permission belonged to the holder, so once that is gone the row must report the fixed
  // spacing again.
  part.Call(slot::RectangularPatternGetBehaviour, one, behaviour);
  EXPECT_EQ(FacePatternSpacingBehaviourTypeFixed, behaviour.GetSpacingBehaviour());
}

// Also where the unit may choose it for the edit.
TEST_F(HostedPatterns, KeepTheirBehaviourWhenAnEditIsTakenBack) {
  part.Call(slot::SetPatternBehaviourType, PatternBehaviourTypeAutomatic);
  part.Call(slot::FacePatternSetSpacingBehaviour, grid, FacePatternSpacingBehaviourTypeFixed);
  // Covers both ways back: clearing an edit that was only configured, and clearing one that was
  // started and then aborted.
  for (const bool starts : {false, true}) {
    part.Call(slot::OperationSetDragRectangularFacePatternXSpacing, grid);
    EXPECT_TRUE(part.Call(slot::OperationConfigure));
    // The comma keeps both calls under the condition. An operation is staged, configured, started,
    // aborted and cleared in that order.
    if (starts) part.Call(slot::OperationStart), part.Call(slot::OperationAbort);
    part.Call(slot::OperationClear);
    RectangularFacePatternBehaviourData behaviour;
    part.Call(slot::RectangularPatternGetBehaviour, grid, behaviour);
    EXPECT_EQ(FacePatternSpacingBehaviourTypeFixed, behaviour.GetSpacingBehaviour()) << starts;
  }
}
