// Patterns whose spacing or number changes: each occurrence ends where a user expects it.

#include <gtest/gtest.h>

#include <algorithm>
#include <array>
#include <cmath>
#include <functional>
#include <numbers>
#include <set>

#include "adaptors/kernel/BXUtils.h"
#include "adaptors/kernel/KernelRecords.h"
#include "api/Hosted.h"
#include "api/LinearDrag.h"
#include "host/Operations.h"
#include "host/slots/ConfigureOptions.h"
#include "host/slots/DeleteFaces.h"
#include "host/slots/Geometry.h"
#include "host/slots/Mark.h"
#include "host/slots/Pattern.h"
#include "host/slots/Relation.h"
#include "host/slots/Selection.h"
#include "host/slots/Structure.h"
#include "support/Kernel.h"
#include "support/Workpiece.h"

using namespace QOR;

namespace {

using kernel::kPi;
// EditPlaces sets this behaviour on a ring before it hands over its actions. The drag test sets it
// just for the cases whose spacing may stretch.
constexpr auto kChange = FacePatternSpacingBehaviourTypeChange;
// A list of these holds one action for each place of a circular pattern, in the order in which the
// places follow each other. Places that are added stand at the end of the list.
constexpr auto kKeep = EditFacePatternActionTypeKeep, kRemove = EditFacePatternActionTypeRemove,
               kAdd = EditFacePatternActionTypeAdd;
using Places = std::vector<std::pair<double, double>>;

// Positions are compared as text, so that a failure shows both lists at once. Six decimals hide
// the noise of the solver, and adding 0.0 turns a negative zero into a plain one, which would
// otherwise print with a sign and differ.
std::string Print(const Places& places) {
  std::string all;
  for (const auto& [x, y] : places) {
    char text[80];
    std::snprintf(text, sizeof text, "(%.6f, %.6f) ", x + 0.0, y + 0.0);
    all += text;
  }
  return all;
}

// A plate with holes, which a host lays out and edits.
struct Plate : Hosted {
  // The order of the places becomes the order of the holes, and the tests address holes by that
  // index from here on.
  explicit Plate(const Places& places, double radius = 4) {
    PlateShape shape;
    for (const auto& [x, y] : places) {
      // The plate grows until 20 are left to the right of the farthest centre. With a last hole at
      // 150 it reaches at least to 170.
      shape.x = std::max(shape.x, x + 20);
      shape.holes.push_back({x, y, radius});
    }
    body = MakePlate(shape);
    for (const auto& [x, y] : places) {
      // The wall is looked up at its rightmost point, one radius from the centre. A reference is
      // kept instead of the face itself, so that later steps can ask which face it stands for by
      // then.
      holes.Add({part.Call(slot::CreateReference, FaceAt(body, {x + radius, y, 10}), 0)});
    }
  }

  int Line(const Vec3& position, const Vec3& direction) {
    const LineData line{{position.x, position.y, position.z}, {direction.x, direction.y, direction.z}};
    return part.Call(slot::CreateReference, part.Call(slot::CreateLine, line), 0);
  }
  // The members run along the first direction of the grid. The second one has a count of 1, no
  // spacing and no direction. Members may be single holes or whole patterns, as LayRows and the
  // cases with pairs use it.
  int LayRow(const Array<Array<int>>& members, double spacing, const Vec3& way = {1, 0, 0}) {
    return part.Call(slot::CreateRectangularPattern, members, members.GetSize(), 1, spacing, 0.0, Line({}, way), 0);
  }
  int LayColumn(const Array<Array<int>>& members, double spacing) {
    return part.Call(slot::CreateRectangularPattern, members, 1, members.GetSize(), 0.0, spacing, 0,
                     Line({}, {0, 1, 0}));
  }
  // The axis passes through (50, 30), the point about which AroundMiddle and kRing lay their
  // holes. An up of -1 turns it over, so that the holes follow each other against its sense. A
  // closed ring is laid without a spacing of its own.
  int LayRing(bool isClosed, double spacing = 0, double up = 1) {
    return part.Call(slot::CreateCircularPattern, holes, 0, isClosed, spacing, Line({50, 30, 0}, {0, 0, up}));
  }
  // Two rows of three, one above the other.
  std::array<int, 3> LayRows(int first = 0) {
    const int lower = LayRow({holes[first], holes[first + 1], holes[first + 2]}, 30);
    const int upper = LayRow({holes[first + 3], holes[first + 4], holes[first + 5]}, 30);
    // The third pattern has the two rows as its members, not their holes. Callers pick by index: 0
    // is the lower row, 1 the upper one, 2 the pattern of both.
    return {lower, upper, LayColumn({{lower}, {upper}}, 30)};
  }

  // A drag that does not start counts as failed. The operation is ended and the selection emptied
  // in either case, so that a second drag begins with nothing left from the first one.
  UpdateStatus Drag(int hole, const Vec3& way) {
    part.Call(slot::AddSelectedReference, holes[hole][0]);
    const UpdateStatus status = StartLinearDrag(part, way) ? StepLinearDrag(part, way) : UpdateStatusFailed;
    End();
    part.Call(slot::ClearSelections);
    return status;
  }
  // Takes one action per place, including places whose hole has been deleted before. The behaviour
  // has to be set first, because the distance between the places follows from their number on a
  // closed ring.
  UpdateStatus EditPlaces(int ring, const Array<EditFacePatternActionType>& actions) {
    EditCircularFacePatternData data;
    data.SetActions(actions);
    part.Call(slot::FacePatternSetSpacingBehaviour, ring, kChange);
    part.Call(slot::OperationSetEditCircularFacePattern, ring, data, 0);
    const UpdateStatus status = Step();
    End();
    // Added places stand in the list too, so just the removed ones are taken off. Six actions of
    // which two remove leave four places, whether or not a hole stands in each of them.
    const auto places = actions.GetSize() - std::ranges::count(actions, kRemove);
    EXPECT_EQ(places, part.Call(slot::FacePatternGetOccurrenceCount, ring));
    return status;
  }
  // Runs what has been set up on the part. The order is configure, start, update, and nothing is
  // started when configuring fails. It leaves the operation open: the caller has to call End after
  // it, also on failure.
  UpdateStatus Step() {
    if (!part.Call(slot::OperationConfigure)) return UpdateStatusFailed;
    part.Call(slot::OperationStart);
    return part.Call(slot::OperationUpdate);
  }
  void End() {
    part.Call(slot::OperationEnd);
    part.Call(slot::OperationClear);
  }
  // The face is asked for at the moment of deletion, as earlier edits may have changed what the
  // reference stands for. The entry in holes stays, so that the indices of the other holes do not
  // shift.
  int Delete(int hole) {
    const Array<int> faces = {part.Call(slot::ReferenceGetEntity, holes[hole][0])};
    part.Call(slot::DeleteFaces, faces, part.Call(slot::CreateDeleteFacesOptions));
    return part.Result();
  }

  std::string Centres() {
    Places places;
    for (const Array<int>& hole : holes) {
      const int face = part.Call(slot::ReferenceGetEntity, hole[0]);
      VOVERAD019::GeometryDefinition cylinder;
      // A deleted hole leaves an entry whose reference leads to no valid face. It is passed over,
      // so the text lists the remaining holes in their first order.
      if (!face || !VOVERAD019::BXUtils().EntityIsValid(face)) continue;
      VOVERAD019::BXUtils().EntityGetGeometryDefinition(face, cylinder);
      places.emplace_back(cylinder.position.x, cylinder.position.y);
    }
    return Print(places);
  }
  // What a host can read of the holes and their patterns.
  std::string Read() {
    // Taken before an edit, after it, and after rolling back and forth. Besides the shape it holds
    // the spacings and counts of the patterns, so that an undo which restores the holes but not a
    // spacing is noticed as well.
    std::string all = Dump(body) + Centres();
    for (int i = 0; i < part.Call(slot::GetRectangularPatternCount); ++i) {
      const int grid = part.Call(slot::GetRectangularPattern, i);
      // The two spacings go through Print as if they were a place, which gives them the same
      // rounding as the centres.
      all += Print({{part.Call(slot::RectangularPatternGetXSpacing, grid),
                     part.Call(slot::RectangularPatternGetYSpacing, grid)}});
    }
    for (int i = 0; i < part.Call(slot::GetCircularPatternCount); ++i) {
      const int ring = part.Call(slot::GetCircularPattern, i);
      all += Print(
          {{part.Call(slot::CircularPatternGetSpacing, ring), part.Call(slot::FacePatternGetOccurrenceCount, ring)}});
    }
    return all;
  }

  int body = 0;
  // Each hole is an array with the one reference to its wall, since the pattern slots take a list
  // of faces for each member.
  Array<Array<int>> holes;
};

// The ring starts to the right of the middle and goes counter-clockwise in quarter turns. In the
// staggered grid the middle column stands 10 higher, which is half of the 20 between its rows.
const Places kRow = {{20, 30}, {40, 30}, {60, 30}, {80, 30}}, kRing = {{70, 30}, {50, 50}, {30, 30}, {50, 10}},
             kRows = {{20, 15}, {50, 15}, {80, 15}, {20, 45}, {50, 45}, {80, 45}},
             kStaggered = {{20, 15}, {40, 25}, {60, 15}, {20, 35}, {40, 45}, {60, 35}};

Places Moved(Places places, double x, double y) {
  for (auto& place : places) place = {place.first + x, place.second + y};
  return places;
}

// Counter-clockwise on a radius of 20, beginning at (70, 30). That start is the first occurrence,
// which most of the ring cases expect to stay.
Places AroundMiddle(int count, double spacing) {
  Places places;
  for (int i = 0; i < count; ++i) {
    places.emplace_back(50 + 20 * std::cos(i * spacing), 30 + 20 * std::sin(i * spacing));
  }
  return places;
}

// The indices count in the full list, so that several can be given without minding how the earlier
// ones shift the rest.
Places TakeOut(const Places& places, const std::set<int>& missing) {
  Places left;
  for (int i = 0; i < std::ssize(places); ++i) {
    if (!missing.contains(i)) left.push_back(places[i]);
  }
  return left;
}

// Four rows of two, 12 apart, from a distance on and to the left of their ray.
Places RowsAboutMiddle(double distance, double left) {
  Places places;
  for (int i = 0; i < 4; ++i) {
    // Rounding gives exact zeros and ones, where the cosine of a quarter turn would leave a tiny
    // rest.
    const double x = std::round(std::cos(i * kPi / 2)), y = std::round(std::sin(i * kPi / 2));
    for (const double along : {distance, distance + 12}) {
      // Left of a ray (x, y) is (-y, x). For the ray that points up, a distance of 12 and 1 to the
      // left give (49, 42) and (49, 54).
      places.emplace_back(50 + along * x - left * y, 30 + along * y + left * x);
    }
  }
  return places;
}

Places TwoPairsOfRows(double columns = 30, double rows = 30) {
  Places places;
  // Integer divisions pick the place: i / 6 the pair, i % 3 the column, i / 3 % 2 the row. With
  // the usual spacings hole 10 is in the second pair, second column, upper row: (150, 45).
  for (int i = 0; i < 12; ++i) places.emplace_back(20 + i / 6 * 100 + i % 3 * columns, 15 + i / 3 % 2 * rows);
  return places;
}

}  // namespace

// The first occurrence stays, and the others go where the pattern has them. What cannot be changes nothing.
TEST(EditedPatterns, EndWhereAUserExpectsThem) {
  // What lay returns is the pattern that edit gets. An empty list in after means that the edit has
  // to be refused and must leave the plate as it was.
  const struct {
    const char* what;
    Places holes;
    std::function<int(Plate&)> lay;
    std::function<UpdateStatus(Plate&, int)> edit;
    Places after;  // none: it is refused
  } cases[] = {
      {"row",
       kRow,
       [](Plate& p) { return p.LayRow(p.holes, 20); },
       [](Plate& p, int row) { return p.part.Call(slot::RectangularPatternEditXSpacing, row, 24.0); },
       {{20, 30}, {44, 30}, {68, 30}, {92, 30}}},
      {"row without its first",
       kRow,
       [](Plate& p) {
         // With its first hole gone, the next one takes over as the one that stays: 40 is kept,
         // and 24 more each time gives 64 and 88.
         const int row = p.LayRow(p.holes, 20);
         EXPECT_EQ(ResultTypeSuccess, p.Delete(0));
         return row;
       },
       [](Plate& p, int row) { return p.part.Call(slot::RectangularPatternEditXSpacing, row, 24.0); },
       {{40, 30}, {64, 30}, {88, 30}}},
      {"row beyond the plate",
       {{20, 30}, {40, 30}, {60, 30}, {80, 30}},
       [](Plate& p) { return p.LayRow(p.holes, 20); },
       [](Plate& p, int row) { return p.part.Call(slot::RectangularPatternEditXSpacing, row, 30.0); },
       {}},
      {"row whose direction points back",
       kRow,
       [](Plate& p) {
         // The members run from left to right while the direction points left. The holes still
         // have to spread to the right from the first one.
         return p.LayRow(p.holes, 20, {-1, 0, 0});
       },
       [](Plate& p, int row) { return p.part.Call(slot::RectangularPatternEditXSpacing, row, 24.0); },
       {{20, 30}, {44, 30}, {68, 30}, {92, 30}}},
      {"row that is held by its third",
       kRow,
       [](Plate& p) {
         const int row = p.LayRow(p.holes, 20);
         // A fixed hole takes precedence over the first one. The third stays at 60, so that the
         // first goes to 60 - 2 * 24 = 12 and the fourth to 84.
         p.part.Call(slot::CreateRelation, RelationTypeFixed, p.holes[2]);
         return row;
       },
       [](Plate& p, int row) { return p.part.Call(slot::RectangularPatternEditXSpacing, row, 24.0); },
       {{12, 30}, {36, 30}, {60, 30}, {84, 30}}},
      {"arc", AroundMiddle(5, kPi / 4), [](Plate& p) { return p.LayRing(false, kPi / 4); },
       [](Plate& p, int arc) { return p.part.Call(slot::CircularPatternEditSpacing, arc, kPi / 6); },
       AroundMiddle(5, kPi / 6)},
      {"arc whose axis points down", AroundMiddle(4, kPi / 4), [](Plate& p) { return p.LayRing(false, kPi / 4, -1); },
       [](Plate& p, int arc) { return p.part.Call(slot::CircularPatternEditSpacing, arc, kPi / 3); },
       AroundMiddle(4, kPi / 3)},
      {"a place more on a circle", kRing, [](Plate& p) { return p.LayRing(true); },
       [](Plate& p, int ring) {
         // Five places share the full turn, 72 degrees apart. The added place gets no hole, so the
         // four old ones stand at 0, 72, 144 and 216 degrees.
         return p.EditPlaces(ring, {kKeep, kKeep, kKeep, kKeep, kAdd});
       },
       TakeOut(AroundMiddle(5, 2 * kPi / 5), {4})},
      {"a place less on a circle", kRing,
       [](Plate& p) {
         const int ring = p.LayRing(true);
         // The hole is deleted before its place is. Until the edit the ring still counts four
         // places with one of them empty.
         EXPECT_EQ(ResultTypeSuccess, p.Delete(1));
         return ring;
       },
       [](Plate& p, int ring) {
         return p.EditPlaces(ring, {kKeep, kRemove, kKeep, kKeep});
       },
       AroundMiddle(3, 2 * kPi / 3)},
      {"a circle with twice as many", kRing, [](Plate& p) { return p.LayRing(true); },
       [](Plate& p, int ring) {
         // Eight places stand 45 degrees apart. The four holes move together into the first half
         // of the circle and the four new places stay empty.
         return p.EditPlaces(ring, {kKeep, kKeep, kKeep, kKeep, kAdd, kAdd, kAdd, kAdd});
       },
       TakeOut(AroundMiddle(8, kPi / 4), {4, 5, 6, 7})},
      {"a circle by its spacing, which follows from the places",
       kRing,
       [](Plate& p) { return p.LayRing(true); },
       [](Plate& p, int ring) {
         EditCircularFacePatternData data;
         // On a closed ring a full turn divided by the number of places gives the spacing, so a
         // spacing from outside contradicts it and has to be refused.
         data.SetNewSpacing(1);
         p.part.Call(slot::OperationSetEditCircularFacePattern, ring, data, 0);
         const UpdateStatus status = p.Step();
         p.End();
         return status;
       },
       {}},
      {"an arc that closes up", AroundMiddle(5, kPi / 5),
       [](Plate& p) {
         const int arc = p.LayRing(false, kPi / 5);
         // What is left are the first and the last hole, 144 degrees apart. Once the three empty
         // places between them are removed, they are neighbours at the old 36 degrees.
         for (const int hole : {1, 2, 3}) EXPECT_EQ(ResultTypeSuccess, p.Delete(hole));
         return arc;
       },
       [](Plate& p, int arc) {
         return p.EditPlaces(arc, {kKeep, kRemove, kRemove, kRemove, kKeep});
       },
       AroundMiddle(2, kPi / 5)},
      // Its first two stand half a turn apart: the third tells which way they follow each other.
      {"a circle from below that closes up", AroundMiddle(6, kPi / 3),
       [](Plate& p) {
         const int ring = p.LayRing(true, 0, -1);
         for (const int hole : {1, 2, 4}) EXPECT_EQ(ResultTypeSuccess, p.Delete(hole));
         return ring;
       },
       [](Plate& p, int ring) {
         // Of the places 0, 2, 3 and 5 that remain, 2 has no hole. They spread to quarter turns,
         // which puts the holes 0, 3 and 5 at 0, 180 and 270 degrees and leaves 90 empty.
         return p.EditPlaces(ring, {kKeep, kRemove, kKeep, kKeep, kRemove, kKeep});
       },
       TakeOut(AroundMiddle(4, kPi / 2), {1})},
      {"rigid circle", kRing,
       [](Plate& p) {
         const int ring = p.LayRing(true);
         p.part.Call(slot::StructureObjectSetBehaviour, ring, 0, StructureObjectBehaviourTypeAllRigid);
         return ring;
       },
       [](Plate& p, int) {
         EXPECT_EQ(UpdateStatusModelChanged, p.Drag(0, {-3, 0, 0}));  // and again: the axis has come along
         return p.Drag(1, {0, 2, 0});
       },
       Moved(kRing, -3, 2)},
      {"rows closer together",
       kRows,
       [](Plate& p) { return p.LayRows()[2]; },
       [](Plate& p, int both) { return p.part.Call(slot::RectangularPatternEditYSpacing, both, 24.0); },
       {{20, 15}, {50, 15}, {80, 15}, {20, 39}, {50, 39}, {80, 39}}},
      {"both rows by one",
       kRows,
       [](Plate& p) { return p.LayRows()[0]; },
       [](Plate& p, int row) { return p.part.Call(slot::RectangularPatternEditXSpacing, row, 25.0); },
       {{20, 15}, {45, 15}, {70, 15}, {20, 45}, {45, 45}, {70, 45}}},
      {"two pairs of rows", TwoPairsOfRows(),
       [](Plate& p) {
         // A pattern of patterns of rows: the two inner grids are its members, 100 apart.
         return p.LayRow({{p.LayRows()[2]}, {p.LayRows(6)[2]}}, 100);
       },
       [](Plate& p, int) {
         return p.Drag(10, {3, 2, 0});
       },
       Moved(TwoPairsOfRows(), 3, 2)},
      {"one row of two pairs, with holes missing", TwoPairsOfRows(),
       [](Plate& p) {
         const int first = p.LayRows()[2];
         const std::array<int, 3> second = p.LayRows(6);
         p.LayRow({{first}, {second[2]}}, 100);
         for (const int hole : {0, 7}) EXPECT_EQ(ResultTypeSuccess, p.Delete(hole));
         // The edit goes to the upper row of the second pair, but the other three rows have to
         // take the new spacing over, although each of the pairs lacks a hole.
         return second[1];
       },
       [](Plate& p, int row) { return p.part.Call(slot::RectangularPatternEditXSpacing, row, 25.0); },
       TakeOut(TwoPairsOfRows(25), {0, 7})},
      {"the rows of one pair of two", TwoPairsOfRows(),
       [](Plate& p) {
         const int first = p.LayRows()[2];
         p.LayRow({{first}, {p.LayRows(6)[2]}}, 100);
         return first;
       },
       [](Plate& p, int both) { return p.part.Call(slot::RectangularPatternEditYSpacing, both, 24.0); },
       TwoPairsOfRows(30, 24)},
      {"rows about an axis", RowsAboutMiddle(10, 0),
       [](Plate& p) {
         Array<Array<int>> rows;
         for (int i = 0; i < 4; ++i) {
           const double angle = i * kPi / 2;
           // The direction of a row points away from the middle, so that its spacing is measured
           // along its own ray.
           rows.Add({p.LayRow({p.holes[2 * i], p.holes[2 * i + 1]}, 12, {std::cos(angle), std::sin(angle), 0})});
         }
         return p.part.Call(slot::CreateCircularPattern, rows, 0, true, 0.0, p.Line({50, 30, 0}, {0, 0, 1}));
       },
       [](Plate& p, int) {
         // Hole 3 is the outer one of the row that points up. For that row the way means 2 further
         // out and 1 to the left, and the other rows do the same along their own rays.
         return p.Drag(3, {-1, 2, 0});
       },
       RowsAboutMiddle(12, 1)},
      {"staggered",
       kStaggered,
       [](Plate& p) {
         const int grid = p.part.Call(slot::CreateRectangularPattern, p.holes, 3, 2, 20.0, 20.0, p.Line({}, {1, 0, 0}),
                                      p.Line({}, {0, 1, 0}));
         // The stagger is set after the grid is laid and lifts the middle column by half the
         // distance between the rows. With 16 instead of 20 that is 8, hence 23 and 39.
         p.part.Call(slot::RectangularPatternSetYStaggerType, grid, StaggerTypeHalfOffset);
         return grid;
       },
       [](Plate& p, int grid) {
         const UpdateStatus status = p.part.Call(slot::RectangularPatternEditYSpacing, grid, 16.0);
         EXPECT_NEAR(16, p.part.Call(slot::RectangularPatternGetYSpacing, grid), 1e-9);
         return status;
       },
       {{20, 15}, {40, 23}, {60, 15}, {20, 31}, {40, 39}, {60, 31}}},
  };
  for (const auto& c : cases) {
    SCOPED_TRACE(c.what);
    Plate plate(c.holes, 3);
    InteractionHandle& part = plate.part;
    const int pattern = c.lay(plate);
    // The mark lies after the pattern has been laid, so that rolling back undoes the edit alone.
    const int start = part.Call(slot::CreateMark);
    const std::string before = plate.Read();
    // Both sides are truth values: a case with no expected places must not report a changed model,
    // and the others must.
    EXPECT_EQ(c.after.empty(), c.edit(plate, pattern) != UpdateStatusModelChanged) << part.Result();
    const std::string after = plate.Read();
    if (c.after.empty()) {
      EXPECT_EQ(before, after);
    } else {
      EXPECT_EQ(Print(c.after), plate.Centres());
    }
    const int end = part.Call(slot::CreateMark);
    // Back and forth once. Refused edits take the same way, since they must not leave anything
    // between the marks that shows up when it is replayed.
    part.Call(slot::RollToMark, start);
    EXPECT_EQ(before, plate.Read());
    part.Call(slot::RollToMark, end);
    EXPECT_EQ(after, plate.Read());
  }
}

// A drag of one occurrence takes the spacing along, where that may change. The farthest one is held first.
TEST(DraggedSpacings, StretchFromTheFarEndWithTheSecondAlgorithm) {
  // Dragging the first hole by -6 tells the cases apart. With the far end held at 80 the spacing
  // becomes 33, and with the middle held at 50 it becomes 36.
  const Places row = {{20, 30}, {50, 30}, {80, 30}};
  const struct {
    const char* what;
    Places holes;
    bool changesSpacing;
    int fixed;  // none: -1
    int dragged;
    Vec3 way;
    Places after;
  } cases[] = {
      {"fixed spacing", row, false, -1, 0, {-6, 0, 0}, {{14, 30}, {44, 30}, {74, 30}}},
      {"any spacing", row, true, -1, 0, {-6, 0, 0}, {{14, 30}, {47, 30}, {80, 30}}},
      {"about its middle", row, true, 1, 0, {-6, 0, 0}, {{14, 30}, {50, 30}, {86, 30}}},
      {"grid", kRows, true, -1, 1, {2, -3, 0}, {{20, 12}, {52, 12}, {84, 12}, {20, 45}, {52, 45}, {84, 45}}},
  };
  for (const auto& c : cases) {
    SCOPED_TRACE(c.what);
    Plate plate(c.holes);
    InteractionHandle& part = plate.part;
    part.Call(slot::SetConfigureAlgorithm, ConfigureAlgorithm2);
    const int pattern = c.holes.size() == 3 ? plate.LayRow(plate.holes, 30)
                                            : part.Call(slot::CreateRectangularPattern, plate.holes, 3, 2, 30.0, 30.0,
                                                        plate.Line({}, {1, 0, 0}), plate.Line({}, {0, 1, 0}));
    // Without this behaviour the spacing stays at 30 and the drag shifts the whole row.
    if (c.changesSpacing) part.Call(slot::FacePatternSetSpacingBehaviour, pattern, kChange);
    if (c.fixed >= 0) part.Call(slot::CreateRelation, RelationTypeFixed, plate.holes[c.fixed]);
    EXPECT_EQ(UpdateStatusModelChanged, plate.Drag(c.dragged, c.way)) << part.Result();
    EXPECT_EQ(Print(c.after), plate.Centres());
    // The pattern has to report the distance that the holes really have, also where it has not
    // changed.
    EXPECT_NEAR(c.after[1].first - c.after[0].first, part.Call(slot::RectangularPatternGetXSpacing, pattern), 1e-9);
  }
}

// The side that shows the direction goes along with the last hole, from which its distance is told.
TEST(EditedPatterns, LeaveTheFirstHoleWhereASideShowsTheDirection) {
  Plate plate({{20, 30}, {50, 30}, {80, 30}});
  InteractionHandle& part = plate.part;
  // The right side is both the direction of the row and the thing from which the last hole is
  // measured, so the two depend on each other in the solve.
  const int side = part.Call(slot::CreateReference, FaceAt(plate.body, {100, 30, 10}), 0);
  part.Call(slot::CreateRelation, RelationTypeDistance, Array<int>{plate.holes[2][0], side});
  const int row = part.Call(slot::CreateRectangularPattern, plate.holes, 3, 1, 30.0, 0.0, side, 0);
  EXPECT_EQ(UpdateStatusModelChanged, part.Call(slot::RectangularPatternEditXSpacing, row, 32.0));
  EXPECT_EQ(Print({{20, 30}, {52, 30}, {84, 30}}), plate.Centres());
  // The last hole has gone from 80 to 84, and the side that keeps its distance of 20 from it from
  // 100 to 104.
  EXPECT_NO_THROW(FaceAt(plate.body, {104, 30, 10}));
}

// Slots about the origin, of which the last one is held by a side, an end or an edge.
TEST(EditedPatterns, TurnAboutAnOccurrenceThatIsHeld) {
  using Find = int (*)(int body, const Vec3&);
  // The three things that hold the last slot: its flat flank, its round end, and the upper edge of
  // its flank.
  for (const auto& [find, place] :
       {std::pair<Find, Vec3>{FaceAt, {50, 4, 5}}, {FaceAt, {64, 0, 5}}, {EdgeAt, {50, 4, 10}}}) {
    Hosted hosted;
    InteractionHandle& part = hosted.part;
    Workpiece disc = Rod({}, {0, 0, 10}, 80);
    const Workpiece tool = Oblong({40, 0, -1}, {60, 0, -1}, 4, 12);
    const double spacing = 0.7;
    const auto turn = [](double angle) { return kernel::Transform::Rotation({}, {0, 0, 1}, angle); };
    for (const int i : {-2, -1, 0}) disc.Cut(tool.At(turn(i * spacing)));
    const int body = disc.Make(part);
    // One point on each of the four walls of the slot that lies along the x axis. Turned by a
    // slot's angle, they find the walls of that slot, before the edit as well as after it.
    const std::vector<Vec3> walls = {{50, 4, 5}, {50, -4, 5}, {64, 0, 5}, {36, 0, 5}};
    Array<Array<int>> slots;
    for (const int i : {-2, -1, 0}) {
      // The slots are listed from -2 to 0, so the held one is the last member and i + 2 its index.
      slots.Add({});
      for (const Vec3& wall : walls)
        slots[i + 2].Add(part.Call(slot::CreateReference, FaceAt(body, turn(i * spacing).Point(wall)), 0));
    }
    part.Call(slot::CreateRelation, RelationTypeFixed,
              Array<int>{part.Call(slot::CreateReference, find(body, place), 0)});
    const int axis = part.Call(slot::CreateLine, LineData{{0, 0, 0}, {0, 0, 1}});
    const int arc =
        part.Call(slot::LayoutCircularPatternOpen, slots, spacing, part.Call(slot::CreateReference, axis, 0));
    EXPECT_EQ(UpdateStatusModelChanged, part.Call(slot::CircularPatternEditSpacing, arc, 0.8));
    // The held slot stays at angle 0, and the others turn from -0.7 and -1.4 to -0.8 and -1.6. The
    // pattern must not keep its first member in place here.
    for (const int i : {-2, -1, 0})
      for (const Vec3& wall : walls) EXPECT_NO_THROW(FaceAt(body, turn(i * 0.8).Point(wall))) << i;
  }
}
