// A plane cuts instances, and what it leaves follows every edit.

#include <gtest/gtest.h>

#include <algorithm>
#include <climits>
#include <cmath>
#include <filesystem>
#include <functional>
#include <map>
#include <numbers>
#include <set>

#include "adaptors/RoundedProfile.h"
#include "adaptors/kernel/BXUtils.h"
#include "adaptors/kernel/KernelNumbers.h"
#include "adaptors/kernel/KernelRecords.h"
#include "adaptors/kernel/QORBody.h"
#include "api/AlternateCopies.h"
#include "api/HostedEdit.h"
#include "api/LinearDrag.h"
#include "host/Geometry.h"
#include "host/slots/DeleteFaces.h"
#include "host/slots/FindOptions.h"
#include "host/slots/Geometry.h"
#include "host/slots/Interaction.h"
#include "host/slots/Mark.h"
#include "host/slots/Object.h"
#include "host/slots/Offset.h"
#include "host/slots/Operation.h"
#include "host/slots/Part.h"
#include "host/slots/Plate.h"
#include "host/slots/Relation.h"
#include "host/slots/Rule.h"
#include "host/slots/Section.h"
#include "host/slots/Shell.h"
#include "host/slots/Staging.h"
#include "host/slots/Stepping.h"
#include "host/slots/Taper.h"
#include "kernel/bx.h"
#include "modelling/OpenShell.h"
#include "support/Files.h"
#include "support/Finding.h"
#include "support/Turned.h"

using namespace QOR;

namespace {

// As an options handle, 0 stands for none and makes Generate take the call without options.
constexpr int kCutEverywhere = 0;

// A plate of 100 x 60 x 20 with a bore of radius 5 at (30, 30), placed by one instance. Sections
// are cut in that instance, so their planes are given in its surroundings, while FaceAt and EdgeAt
// look in the body's own coordinates. With a shift the two differ by that much along x.
struct SectionEdit : HostedEdit {
  // The base is built first, so part and body are there when the instance is created from them.
  explicit SectionEdit(double shift = 0)
      : HostedEdit([] {
          return MakePlate({.holes = {{30, 30, 5}}});
        }),
        instance(part.Call(slot::CreateInstance, body, PlaceAt(shift))) {}

  // The identity with a move along x in the last column. The shift is absolute: placing an
  // instance at 60 and then at 200 leaves it at 200, not at 260.
  static Double4x4 PlaceAt(double shift) {
    Double4x4 place;
    for (int i = 0; i < 4; ++i) place.m[i][i] = 1;
    place.m[0][3] = shift;
    return place;
  }
  // The plane stands across x, so a section of the plate is a 60 x 20 rectangle, or two of 25 x 20
  // where x passes through the axis of the bore.
  int MakeSection(double x) {
    const int plane = part.Call(slot::CreatePlane, PlaneData{{x, 0, 0}, {1, 0, 0}});
    return part.Call(slot::CreateSection, part.Call(slot::CreateReference, plane, 0));
  }
  // May be called again for a section that has been cut already, which cuts it afresh. The
  // instance that shows the result is dropped here; tests that need it make the call themselves.
  bool Generate(int section, int options = kCutEverywhere) {
    int made = 0;
    return options
               ? part.Call(slot::SectionGenerateGeometryWithOptions, section, options, instance, made, nullptr, nullptr)
               : part.Call(slot::SectionGenerateGeometry, section, instance, made, nullptr, nullptr);
  }
  // Count and total length are enough to tell the expected outlines apart: at x = 30 there are two
  // rectangles, 8 edges and 2 * 2 * (25 + 20) = 180; beside the bore there is one, 4 edges and 2 *
  // (60 + 20) = 160.
  struct Left {
    int edges = 0;
    double length = 0;
    bool operator==(const Left&) const = default;
  };
  // Asks the section for its mapping on every call, so it sees the edges as they are after the
  // latest edit. A section that leaves nothing measures as zero edges of length zero.
  Left Measure(int section) {
    int made = 0;
    Array<int> sources, edges;
    EXPECT_TRUE(part.Call(slot::SectionGetMapping, section, instance, made, &sources, &edges));
    Left left;
    // The mapping lists pairs of source and edge, so an edge with two sources would come twice;
    // the set counts it once.
    for (const int edge : std::set<int>(edges.begin(), edges.end())) {
      int curve = 0;
      BX_INTERVAL_s interval;
      double length = 0;
      EXPECT_EQ(0, BX_EDGE_ask_curve(edge, &curve));
      EXPECT_EQ(0, BX_EDGE_find_interval(edge, &interval));
      EXPECT_EQ(0, BX_CURVE_find_length(curve, interval, &length));
      left.length += length;
      ++left.edges;
    }
    // Left compares its doubles exactly, so the noise of the summed lengths has to go first.
    left.length = std::round(left.length * 1e6) / 1e6;
    return left;
  }
  // Sources and edges run in parallel, and the first match wins. Where the bore splits the top
  // there are two edges for one face, so tests that need a definite edge ask for a side that
  // leaves a single one.
  int FindEdge(int section, int face) {  // that the face has left; 0 for none
    int made = 0;
    Array<int> sources, edges;
    part.Call(slot::SectionGetMapping, section, instance, made, &sources, &edges);
    for (int i = 0; i < sources.GetSize(); ++i) {
      if (sources[i] == face) return edges[i];
    }
    return 0;
  }
  // Runs a whole operation from selection to end, for one step. The place is where the face is
  // now, not where it was at first: after a drag by -20 the side at x = 100 is found at 80. A
  // failed assertion leaves this function alone and not the test that called it.
  void Drag(const Vec3& place, const Vec3& way) {
    Select(FaceAt(body, place));
    ASSERT_TRUE(StartLinearDrag(part, way));
    ASSERT_EQ(UpdateStatusModelChanged, StepLinearDrag(part, way));
    // The operation and the selection are both cleared, or the next drag would take this face
    // along.
    part.Call(slot::OperationEnd);
    part.Call(slot::OperationClear);
    part.Call(slot::ClearSelections);
  }

  // Saves the model, reads it back as a second one and lets the host list the differences. The
  // model itself stays in use, so a test may go on editing afterwards.
  void ExpectSaved() {
    const std::string path = TestFilePath("Sections.xml");
    part.Call(slot::DebugSaveToFile, path.c_str());
    EXPECT_EQ(ResultTypeSuccess, part.Result());
    const int copy = part.Call(slot::DebugCreateFromFile, kNewestVersion, path.c_str());
    // Removed before the assertion, so that a failed read leaves no file behind.
    std::filesystem::remove(path);
    ASSERT_NE(0, copy);
    const InteractionHandle other = host.Adopt(copy);
    std::string differences;
    EXPECT_TRUE(part.Call(slot::DebugCompare, copy, InteractionCompareType{0}, &differences)) << differences;
  }

  const int instance;
};

// Lets a failed comparison print both values in readable form.
std::ostream& operator<<(std::ostream& out, const SectionEdit::Left& left) {
  return out << left.edges << " edges, " << left.length;
}

// What a new section shows of the body: the instance that places it.
int MakeCut(HostedEdit& edit, const PlaneData& at) {
  InteractionHandle& part = edit.part;
  const int plane = part.Call(slot::CreatePlane, at);
  const int section = part.Call(slot::CreateSection, part.Call(slot::CreateReference, plane, 0));
  // A new, unshifted instance on every call, so coordinates in the body and in the section's
  // surroundings agree.
  const int instance = part.Call(slot::CreateInstance, edit.body, SectionEdit::PlaceAt(0));
  int placing = 0;
  EXPECT_TRUE(part.Call(slot::SectionGenerateGeometry, section, instance, placing, nullptr, nullptr));
  return placing;
}
// Looks in the body that holds the cut edges, not in the one that was cut; EdgeAt on the latter
// would miss an edge that runs across a face.
int CutAt(HostedEdit& edit, int placing, const Vec3& place) {
  return EdgeAt(edit.part.Call(slot::InstanceGetBody, placing), place);
}

// An edge of a new section.
void SelectCut(HostedEdit& edit, const PlaneData& at, const Vec3& edge) {
  // The reference names the edge together with the instance that shows it, and becomes part of the
  // selection that a drag starts from.
  const int placing = MakeCut(edit, at);
  edit.part.Call(slot::AddSelectedReference,
                 edit.part.Call(slot::CreateReference, CutAt(edit, placing, edge), placing));
}

// Sets a relation to a value in one step. When the configuration is refused nothing is started,
// and the caller sees the same kind of answer as from a step that cannot be solved. The operation
// is left open, since the callers look at the outcome and are done.
UpdateStatus Drive(InteractionHandle& part, int size, double value) {
  part.Call(slot::OperationSetDragRelationValue, size);
  if (!part.Call(slot::OperationConfigure)) return UpdateStatusNotSolved;
  part.Call(slot::OperationStart);
  part.Call(slot::OperationStepDragRelationValue, size, value);
  return part.Call(slot::OperationUpdate);
}

// Drives a size between edges of a new section, or of one.
UpdateStatus DriveCut(HostedEdit& edit, ConfigureAlgorithm algorithm, RelationType type, const std::vector<Vec3>& ends,
                      double value, const PlaneData& at = {{50, 30, 0}, {0, 1, 0}}) {
  InteractionHandle& part = edit.part;
  // Chosen before anything is configured, since Drive configures at once.
  part.Call(slot::SetConfigureAlgorithm, algorithm);
  const int placing = MakeCut(edit, at);
  Array<int> edges;
  // One edge serves for a radius or a length, two for a distance; the order is that of the ends.
  for (const Vec3& end : ends) edges.Add(part.Call(slot::CreateReference, CutAt(edit, placing, end), 0));
  return Drive(part, part.Call(slot::CreateRelation, type, edges), value);
}

// The rounded edge is the circle at z = 20 where the boss meets the plate, so the fillet adds
// material around its foot. Tests build a second body with the wanted sizes and compare volumes
// with it.
int MakeFilletedBoss(double radius, double fillet) {
  const int body = MakePlate({.roundBosses = {{50, 30, radius, 12}}});
  EXPECT_TRUE(RoundEdges(body, {{50 + radius, 30, 20}}, fillet));
  return body;
}

}  // namespace

using Left = SectionEdit::Left;

TEST(Sections, FollowEveryEditAndComeBackWithIt) {
  SectionEdit edit;
  InteractionHandle& part = edit.part;
  // x = 30 passes through the axis of the bore, so the plate falls into two rectangles.
  const int section = edit.MakeSection(30);
  ASSERT_TRUE(edit.Generate(section)) << part.Result();
  EXPECT_EQ((Left{8, 180}), edit.Measure(section));
  // The host names the edge that the top has left, and a corner beside it.
  const auto find = [&](int face) { return edit.FindEdge(section, face); };
  // The side at y = 0 leaves one line, from z = 0 to 20, so there is no doubt which edge is meant.
  // The top leaves two.
  const int side = FaceAt(edit.body, {50, 0, 10});
  int corners[2] = {};
  ASSERT_EQ(0, BX_EDGE_ask_vertices(find(side), corners));
  const int onSide = part.Call(slot::CreateReference, find(side), 0);
  const int onCorner = part.Call(slot::CreateReference, corners[0], 0);

  const int before = part.Call(slot::CreateMark);
  // Both rectangles become 25 x 25, hence 2 * 100 = 200.
  edit.Drag({5, 5, 20}, {0, 0, 5});
  EXPECT_EQ((Left{8, 200}), edit.Measure(section));
  // The cut may have been made anew, so the reference is compared with the edge that the mapping
  // gives now, not with the earlier tag.
  EXPECT_EQ(find(side), part.Call(slot::ReferenceGetEntity, onSide));
  ASSERT_EQ(0, BX_EDGE_ask_vertices(find(side), corners));
  const int corner = part.Call(slot::ReferenceGetEntity, onCorner);
  // Which end comes first is not fixed from one cut to the next, so either corner of the edge will
  // do.
  EXPECT_TRUE(corner == corners[0] || corner == corners[1]);
  const int after = part.Call(slot::CreateMark);
  // Back, forward and back again: the section has to be restored in both directions, not merely
  // recomputed after an edit.
  for (const auto& [mark, length] : {std::pair{before, 180.0}, {after, 200.0}, {before, 180.0}}) {
    part.Call(slot::RollToMark, mark);
    EXPECT_EQ((Left{8, length}), edit.Measure(section));
  }
  // Rolled back, the plate is 20 thick again. The bore moves from 30 to 50 and spans 45 to 55, so
  // the plane at 30 misses it and one rectangle of 160 is left.
  edit.Drag({35, 30, 10}, {20, 0, 0});
  EXPECT_EQ((Left{4, 160}), edit.Measure(section));

  edit.ExpectSaved();

  part.Call(slot::DestroyObject, edit.instance);  // with it goes what was cut of it
  Array<int> cut;
  // The section itself outlives the instance and must report that it cuts nothing.
  part.Call(slot::SectionGetCutInstances, section, cut);
  EXPECT_EQ(0, cut.GetSize());
}

// The floor is laid flush with the top, and goes.
TEST(Sections, FollowAStepThatIsFilledUp) {
  for (const bool isStaged : {false, true}) {
    HostedEdit edit([] { return MakePlate({.pockets = {{50, 30, 30, 30, 8}}}); });
    InteractionHandle& part = edit.part;
    // The pocket is 8 deep in a plate of 20, so its floor lies at 12. The cut has 8 edges at
    // first: bottom, two ends, two pieces of the top, two pocket walls and the floor.
    const int cut = MakeCut(edit, {{50, 30, 0}, {0, 1, 0}}), floor = FaceAt(edit.body, {50, 30, 12});
    if (isStaged) {
      // The same offset by way of configure, start, step and update, which the direct call below
      // does in one go. Both paths have to bring the section along.
      part.Call(slot::OperationSetDragOffsetValues, Array<int>{floor}, 0);
      ASSERT_TRUE(part.Call(slot::OperationConfigure)) << part.Result();
      part.Call(slot::OperationStart);
      Array<double> distance{8};
      part.Call(slot::OperationStepDragOffsetValues, distance);
      EXPECT_EQ(UpdateStatusModelChanged, part.Call(slot::OperationUpdate));
    } else {
      EXPECT_EQ(UpdateStatusModelChanged, part.Call(slot::OffsetFaces, Array<int>{floor}, Array<double>{8}, 0));
    }
    int edges = 0;
    EXPECT_EQ(0, BX_BODY_ask_edges(part.Call(slot::InstanceGetBody, cut), &edges, nullptr));
    // With the pocket gone the two pieces of the top are one line, and a plain rectangle remains.
    EXPECT_EQ(4, edges) << isStaged;
  }
}

// Where one hole leaves the cut, or goes past the other, what is named beside that stays there.
TEST(Sections, KeepTheCornersThatTheHostNames) {
  // The first way lifts the bore to y = 42, where it spans 37 to 47 and leaves the plane at y =
  // 30. The second takes it from x = 30 to 90, past the other bore at 70, so the order of the
  // pieces along the plate changes.
  for (const Vec3& way : {Vec3{0, 12, 0}, {60, 0, 0}}) {
    HostedEdit edit([] { return MakePlate({.holes = {{30, 30, 5}, {70, 30, 5}}}); });
    InteractionHandle& part = edit.part;
    const int left = part.Call(slot::InstanceGetBody, MakeCut(edit, {{50, 30, 0}, {0, 1, 0}}));
    std::map<int, double> corners;  // by reference, where they are
    // These are the rims of the bore that stays, at 70 - 5 and 70 + 5, in the top.
    for (const double x : {65, 75}) corners[part.Call(slot::CreateReference, VertexAt(left, {x, 30, 20}), 0)] = x;
    edit.Select(FaceAt(edit.body, {35, 30, 10}));
    ASSERT_TRUE(StartLinearDrag(part, way));
    EXPECT_EQ(UpdateStatusModelChanged, StepLinearDrag(part, way));
    for (const auto& [corner, x] : corners) {
      const int vertex = part.Call(slot::ReferenceGetEntity, corner);
      // A reference that has lost its corner gives 0, which must be caught before its position is
      // asked for.
      ASSERT_NE(0, vertex) << x;
      EXPECT_NEAR(x, VOVERAD019::BXUtils().VertexGetPosition(vertex).x, 1e-8) << way.y;
    }
  }
}

// A line across the end and an arc of an ellipse meet at both ends.
TEST(Sections, KeepBothCornersOfTwoEdgesApart) {
  HostedEdit edit([] { return MakeCylinder(10, 40); });
  InteractionHandle& part = edit.part;
  // On the end at z = 40 the plane satisfies 0.6 x + 0.8 * 6 = 0, so x = -8, and with a radius of
  // 10 the corners are at y = -6 and 6. On the other side it comes out at z = 26.5 and never
  // reaches the lower end.
  const int left = part.Call(slot::InstanceGetBody, MakeCut(edit, {{0, 0, 34}, {0.6, 0, 0.8}}));
  std::map<int, Vec3> corners;  // by reference
  for (const Vec3& place : {Vec3{-8, -6, 40}, {-8, 6, 40}})
    corners[part.Call(slot::CreateReference, VertexAt(left, place), 0)] = place;
  // The lower end moves away by 3. That leaves the cut where it is, so each corner must still be
  // found at its old place and under its own reference; swapped corners would fail.
  edit.Select(FaceAt(edit.body, {0, 0, 0}));
  ASSERT_TRUE(StartLinearDrag(part, {0, 0, -3}));
  EXPECT_EQ(UpdateStatusModelChanged, StepLinearDrag(part, {0, 0, -3}));
  for (const auto& [corner, place] : corners)
    EXPECT_EQ(VertexAt(left, place), part.Call(slot::ReferenceGetEntity, corner)) << place.y;
}

// Its axis goes past the plane, where the kernel tells the lines in another order.
TEST(Sections, KeepBothLinesOfABoreApart) {
  // Two ways take the axis to either side of the plane at y = 30, and the third also moves the
  // bore along by 15.
  for (const Vec3& way : {Vec3{0, 2, 0}, {0, -2, 0}, {15, 2, 0}}) {
    HostedEdit edit([] { return MakePlate({.holes = {{30, 30, 5}, {70, 30, 5}}}); });
    InteractionHandle& part = edit.part;
    const int left = part.Call(slot::InstanceGetBody, MakeCut(edit, {{50, 30, 0}, {0, 1, 0}}));
    std::map<int, double> lines;  // by reference, where they must be
    for (const double side : {-1, 1}) {
      const int line = EdgeAt(left, {30 + side * 5, 30, 10});
      // With the axis 2 off the plane, half the chord is sqrt(25 - 4), about 4.58. The lines go
      // from 25 and 35 to about 25.42 and 34.58, or 40.42 and 49.58 with the third way. The sign
      // of side ties each reference to its own line.
      lines[part.Call(slot::CreateReference, line, 0)] = 30 + way.x + side * std::sqrt(21);
    }
    edit.Select(FaceAt(edit.body, {35, 30, 10}));
    ASSERT_TRUE(StartLinearDrag(part, way));
    EXPECT_EQ(UpdateStatusModelChanged, StepLinearDrag(part, way));
    for (const auto& [line, x] : lines) {
      EXPECT_EQ(EdgeAt(left, {x, 30, 10}), part.Call(slot::ReferenceGetEntity, line)) << way.x << ' ' << way.y;
    }
  }
}

TEST(Sections, KeepTheEndsOfTheLinesOfOpenSheets) {
  // A sheet leaves a single line from x = 0 to 100, whose ends are corners with no second edge
  // beside them by which they could be told.
  HostedEdit edit([] { return MakeSheet(100, 60); });
  InteractionHandle& part = edit.part;
  const int left = part.Call(slot::InstanceGetBody, MakeCut(edit, {{50, 30, 0}, {0, 1, 0}}));
  std::map<int, double> ends;  // by reference, where they are
  for (const double x : {0, 100}) ends[part.Call(slot::CreateReference, VertexAt(left, {x, 30, 0}), 0)] = x;
  edit.Select(FaceAt(edit.body, {50, 30, 0}));
  // The sheet rises as a whole, so both ends keep their x and have z = 3 afterwards.
  ASSERT_TRUE(StartLinearDrag(part, {0, 0, 3}));
  EXPECT_EQ(UpdateStatusModelChanged, StepLinearDrag(part, {0, 0, 3}));
  for (const auto& [end, x] : ends) {
    EXPECT_EQ(VertexAt(left, {x, 30, 3}), part.Call(slot::ReferenceGetEntity, end)) << x;
  }
}

TEST(Sections, KeepWhatTheHostHasWrittenOnTheirEdges) {
  SectionEdit edit;
  const int section = edit.MakeSection(30), side = FaceAt(edit.body, {50, 0, 10});
  ASSERT_TRUE(edit.Generate(section));
  VOVERAD019::BXUtils kernel;
  // An attribute as an application would define it: one field of integers, allowed on edges.
  const int definition = kernel.AttdefCreate({.name = "TEST/SECTION",
                                              .attributeClass = BX::AttributeClass::Standard,
                                              .ownerClasses = {BX_CLASS_edge},
                                              .fields = {{"number", BX::FieldType::Ints}}});
  int attribute = 0, number = 0;
  // The tag is kept to show below that the edge has really been replaced.
  const int before = edit.FindEdge(section, side);
  ASSERT_TRUE(kernel.AttribCreateEmpty(before, definition, attribute));
  ASSERT_TRUE(kernel.AttribSetInts(attribute, 0, {7}));
  edit.Drag({5, 5, 20}, {0, 0, 5});
  const int after = edit.FindEdge(section, side);
  // If the edge had merely been kept, its attribute would be there anyway and the test would prove
  // nothing about carrying it over.
  ASSERT_NE(before, after);
  kernel.AttribGetNthInt(kernel.EntityGetFirstAttrib(after, definition), 0, 0, number);
  EXPECT_EQ(7, number);
}

// Edits that the host makes with a single call, without configuring or stepping. Each case gets a
// fresh plate with a section through the axis of the bore and says what must be left.
TEST(Sections, FollowEditsInOneCall) {
  const double up[] = {0, 0, 1}, lean = std::tan(0.1);
  const struct {
    const char* what;
    std::function<void(SectionEdit&)> edit;
    Left left;
  } cases[] = {
      {"a side drafted",
       [&](SectionEdit& edit) {
         // The side at y = 0 turns by 0.1 about its lower edge. Its line becomes hypot(20, 20 *
         // lean), about 20.10, and the top loses 20 * lean, about 2.01, so 180 becomes about
         // 178.09.
         edit.part.Call(slot::Taper, Array<int>{FaceAt(edit.body, {50, 0, 10})}, up, 0.1,
                        Array<Array<int>>{{EdgeAt(edit.body, {50, 0, 0})}}, edit.part.Call(slot::CreateTaperOptions));
       },
       {8, 160 + std::hypot(20, 20 * lean) - 20 * lean}},
      {"the hole deleted",
       [](SectionEdit& edit) {
         // Without the bore the two rectangles join into one of 60 x 20.
         edit.part.Call(slot::DeleteFaces, Array<int>{FaceAt(edit.body, {35, 30, 10})},
                        edit.part.Call(slot::CreateDeleteFacesOptions));
       },
       {4, 160}},
      {"hollow, open at the top",
       [](SectionEdit& edit) {
         // Walls of 2 also stand around the bore. Each half is then a U of 8 edges, 25 wide and 20
         // high outside: 25 + 20 + 20 outside, two rims of 2, two inner walls of 18 and a floor of
         // 21, together 126, and twice that is 252.
         const int options = edit.part.Call(slot::CreateShellOptions);
         edit.part.Call(slot::ShellOptionsSetPierceFaces, options, Array<int>{edit.top});
         edit.part.Call(slot::Shell, 2.0, edit.body, options);
       },
       {16, 252}},
  };
  for (const auto& c : cases) {
    SCOPED_TRACE(c.what);
    SectionEdit edit;
    const int section = edit.MakeSection(30);
    ASSERT_TRUE(edit.Generate(section));
    c.edit(edit);
    EXPECT_EQ(ResultTypeSuccess, edit.part.Result());
    const Left left = edit.Measure(section);
    EXPECT_EQ(c.left.edges, left.edges);
    // A tolerance here, since these lengths come from tangents and roots.
    EXPECT_NEAR(c.left.length, left.length, 1e-6);
  }
}

// The plate comes along with the block that is dragged, and the plane stays.
TEST(Sections, FollowWhatOnlyComesAlong) {
  SectionEdit edit;
  // At 20 the plane misses the bore, which begins at 25. Once the plate has moved by -10 the plane
  // stands at 30 in the body and meets the axis, so the measure must differ.
  const int section = edit.MakeSection(20);
  ASSERT_TRUE(edit.Generate(section));
  const Left before = edit.Measure(section);
  InteractionHandle& part = edit.part;
  const int plane = part.Call(slot::SectionGetPlane, section);
  // Holds the plane, so that it cannot come along with the plate and leave the cut as it was.
  part.Call(slot::CreateRelation, RelationTypeFixed, Array<int>{plane});
  const int block = MakeBlock(), placed = part.Call(slot::CreateInstance, block, edit.PlaceAt(200));
  const int side = part.Call(slot::CreateReference, FaceAt(edit.body, {100, 30, 10}), edit.instance);
  const int dragged = part.Call(slot::CreateReference, FaceAt(block, {0, 30, 10}), placed);
  for (const int face : {side, dragged}) {
    // Both faces stand for the placing of their instances, so the drag moves plate and block
    // instead of changing their shape.
    part.Call(slot::ReferenceSetBehaviour, face, ReferenceBehaviourPositioning);
  }
  // The plate ends at 100 and the block begins at 200. Keeping that distance is what pulls the
  // plate along, though nothing of it is selected.
  ASSERT_NE(0, part.Call(slot::CreateRelation, RelationTypeDistance, Array<int>{side, dragged})) << part.Result();
  part.Call(slot::AddSelectedReference, dragged);
  ASSERT_TRUE(StartLinearDrag(part, {-10, 0, 0})) << part.Result();
  ASSERT_EQ(UpdateStatusModelChanged, StepLinearDrag(part, {-10, 0, 0}));
  EXPECT_NE(before, edit.Measure(section));
}

// Nothing fixes it.
TEST(Sections, KeepTheirPlaneWhenTheBodyIsDraggedThroughIt) {
  SectionEdit edit;
  InteractionHandle& part = edit.part;
  // The plane starts clear of the bore, which ends at 35, and meets its axis once the plate has
  // moved by 20.
  const int section = edit.MakeSection(50);
  ASSERT_TRUE(edit.Generate(section));
  EXPECT_EQ((Left{4, 160}), edit.Measure(section));
  const int dragged = part.Call(slot::CreateReference, FaceAt(edit.body, {100, 30, 10}), edit.instance);
  // Without this the side would be pulled out to 120, the bore would stay at 30 and the cut would
  // still measure 160.
  part.Call(slot::ReferenceSetBehaviour, dragged, ReferenceBehaviourPositioning);
  part.Call(slot::AddSelectedReference, dragged);
  ASSERT_TRUE(StartLinearDrag(part, {20, 0, 0}));
  ASSERT_EQ(UpdateStatusModelChanged, StepLinearDrag(part, {20, 0, 0}));
  EXPECT_EQ((Left{8, 180}), edit.Measure(section));
  // The measure tells how plane and plate stand to each other; this tells that it was the plate
  // that moved.
  PlaneData plane;
  const int face = part.Call(slot::ReferenceGetEntity, part.Call(slot::SectionGetPlane, section));
  part.Call(slot::EntityGetPlaneData, face, &plane);
  EXPECT_NEAR(50, plane.position.x, 1e-9);
}

// Whatever lies in it now: a side, or the axis of the hole. Also when it belongs to the body, and when edges
// are looked for, too, as those that the section shows.
TEST(Sections, LeaveTheBodyWhenTheirPlaneIsDragged) {
  for (const ConfigureAlgorithm algorithm : {ConfigureAlgorithm1, ConfigureAlgorithm2}) {
    for (const auto find : {GeometricFindAlgorithmRelationBased, GeometricFindAlgorithmEquivalenceClassBased}) {
      // x = 0 puts the plane into a side of the plate, x = 30 onto the axis of the bore. Either
      // gives the search something in the body that it could take along.
      for (const auto& [x, isOnBody] : {std::pair{0, false}, {30, false}, {0, true}, {30, true}}) {
        SCOPED_TRACE(testing::Message() << "configure " << algorithm << ", find " << find << ", at " << x
                                        << ", on body " << isOnBody);
        SectionEdit edit;
        InteractionHandle& part = edit.part;
        LookAsTheGuideSays(part);
        part.Call(slot::SetRelationGeometryOption, FindRelationTypeCoPlanar, FindGeometryTypePlane,
                  FindGeometryTypeLinearEdge, 1);
        part.Call(slot::SetConfigureAlgorithm, algorithm);
        part.Call(slot::SetGeometricFindAlgorithm, find);
        GeometricFindData levels;
        part.Call(slot::GetGeometricFindData, levels);
        // Raises the search for just those two kinds of coincidence. The levels are read first and
        // written back whole, so the others stay as the host has them.
        levels.levels[GeometricFindRelationshipTypeSamePlane][GeometricFindGeometryTypePlane] = GeometricFindLevelOne;
        levels.levels[GeometricFindRelationshipTypeLiesOnPlane][GeometricFindGeometryTypeLine] = GeometricFindLevelOne;
        part.Call(slot::SetGeometricFindData, levels);
        ASSERT_EQ(ResultTypeSuccess, part.Result());
        int plane = part.Call(slot::CreatePlane, PlaneData{{double(x), 0, 0}, {1, 0, 0}});
        // The same plane made with the kernel and added to the body, in place of one made through
        // the interaction.
        if (isOnBody) {
          plane = VOVERAD019::BXUtils().PlaneCreate({double(x), 0, 0}, {1, 0, 0});
          part.Call(slot::GeometryAddToBody, plane, edit.body, 0LL);
        }
        const int section = part.Call(slot::CreateSection, part.Call(slot::CreateReference, plane, 0));
        ASSERT_TRUE(edit.Generate(section));
        // The whole body is compared as text, which also catches a change that would keep the
        // volume.
        const std::string before = Dump(edit.body);
        part.Call(slot::AddSelectedReference, part.Call(slot::SectionGetPlane, section));
        ASSERT_TRUE(StartLinearDrag(part, {2, 0, 0})) << part.Result();
        EXPECT_EQ(UpdateStatusModelChanged, StepLinearDrag(part, {2, 0, 0}));
        EXPECT_EQ(before, Dump(edit.body));
      }
    }
  }
}

TEST(Sections, AreCutInAnInstanceWhereverItStands) {
  // The instance stands at 60, so the plane at 90 cuts the body at its own x = 30, through the
  // bore.
  SectionEdit edit(60);
  const int section = edit.MakeSection(90);
  ASSERT_TRUE(edit.Generate(section)) << edit.part.Result();
  EXPECT_EQ((Left{8, 180}), edit.Measure(section));
}

TEST(Sections, FollowTheirInstanceWhenTheHostMovesIt) {
  SectionEdit edit;
  const int section = edit.MakeSection(90);
  ASSERT_TRUE(edit.Generate(section)) << edit.part.Result();
  EXPECT_EQ((Left{4, 160}), edit.Measure(section));
  const int before = edit.part.Call(slot::CreateMark);
  // At 200 the plate lies wholly beyond the plane and nothing is left, which must not stop the
  // section from coming back at 60. Each shift replaces the one before.
  for (const auto& [shift, left] : {std::pair{60.0, Left{8, 180}}, {200.0, Left{}}, {60.0, Left{8, 180}}}) {
    edit.part.Call(slot::InstanceSetTransform, edit.instance, edit.PlaceAt(shift));
    EXPECT_EQ(ResultTypeSuccess, edit.part.Result());
    EXPECT_EQ(left, edit.Measure(section)) << shift;
  }
  // The place is in the body's coordinates and does not depend on where the instance stands.
  edit.Drag({5, 5, 20}, {0, 0, 5});
  EXPECT_EQ((Left{8, 200}), edit.Measure(section));
  edit.ExpectSaved();
  // Takes back the moves of the instance and the drag together: the plane again cuts beside the
  // bore, at a thickness of 20.
  edit.part.Call(slot::RollToMark, before);
  EXPECT_EQ((Left{4, 160}), edit.Measure(section));
}

TEST(Sections, LeaveOnePointOfAWire) {
  SectionEdit edit;
  InteractionHandle& part = edit.part;
  const int wire = MakeWire(std::vector<Vec3>{{0, 0, 0}, {100, 0, 0}}, false);
  const int instance = part.Call(slot::CreateInstance, wire, edit.PlaceAt(0));
  int made = 0;
  ASSERT_TRUE(part.Call(slot::SectionGenerateGeometry, edit.MakeSection(50), instance, made, nullptr, nullptr));
  // A wire across the plane leaves no edge but a single vertex, held by the body that the
  // section's own instance shows.
  const auto points = VOVERAD019::QORBody::FromTag(part.Call(slot::InstanceGetBody, made));
  for (const double shift : {10.0, 20.0}) {
    part.Call(slot::InstanceSetTransform, instance, edit.PlaceAt(shift));
    const std::vector<int> left = points.GetOwnVertices();
    ASSERT_EQ(1u, left.size());
    // The point is given in the wire's own coordinates: with the wire moved by 10 the plane at 50
    // meets it at 40, then at 30.
    EXPECT_EQ(50 - shift, VOVERAD019::BXUtils().VertexGetPosition(left[0]).x);
  }
  // One of the host's own stays.
  BX_VECTOR_s place{{0, 0, 5}};
  BX_POINT_sf_s definition{place};
  int point = 0, own = 0;
  ASSERT_EQ(0, BX_POINT_create(&definition, &point));
  ASSERT_EQ(0, BX_POINT_make_minimum_body(point, &own));
  // The host's point joins the very body that the section fills, so the next cut has to tell its
  // own points from this one.
  VOVERAD019::QORBody::CombineBodiesIntoFirstRegion(points, VOVERAD019::QORBody::FromTag(own));
  // The wire now runs from 60 to 160 and misses the plane, so its point goes. The vertex that
  // remains is known by its height of 5.
  part.Call(slot::InstanceSetTransform, instance, edit.PlaceAt(60));
  ASSERT_EQ(1u, points.GetOwnVertices().size());
  EXPECT_EQ(5, VOVERAD019::BXUtils().VertexGetPosition(points.GetOwnVertices()[0]).z);
}

// Also where the face belongs to the border of a plate.
TEST(Sections, ChangeABodyByItsEdges) {
  for (const bool isBorder : {false, true}) {
    SectionEdit edit(60);
    if (isBorder) {
      const Array<int> front = {FaceAt(edit.body, {50, 0, 10})}, back = {FaceAt(edit.body, {50, 60, 10})};
      // Front and back, 60 apart, become the two sides of a plate, and the top belongs to the
      // border between them.
      ASSERT_NE(0, edit.part.Call(slot::MakePlate, 1, front, back, 60.0, Array<int>{edit.top}, 0));
    }
    const int section = edit.MakeSection(90);
    int placing = 0;
    Array<int> sources, edges;
    ASSERT_TRUE(edit.part.Call(slot::SectionGenerateGeometry, section, edit.instance, placing, &sources, &edges));
    // The bore splits the top, so two edges have it as their source. Either will do, since both
    // stand for the same face.
    const auto onTop = std::ranges::find(sources, edit.top);
    ASSERT_NE(sources.end(), onTop);
    edit.part.Call(slot::AddSelectedReference,
                   edit.part.Call(slot::CreateReference, edges[int(onTop - sources.begin())], placing));
    ASSERT_TRUE(StartLinearDrag(edit.part, {0, 0, 5}));
    EXPECT_EQ(UpdateStatusModelChanged, StepLinearDrag(edit.part, {0, 0, 5}));
    // The top has gone up by 5 under both halves: 25 * (6000 - 25 pi), about 148036.5.
    EXPECT_NEAR(25 * (6000 - 25 * std::numbers::pi), Volume(edit.body), 1e-6);
    EXPECT_EQ((Left{8, 200}), edit.Measure(section));
  }
}

TEST(Sections, ChangeACountersinkByItsEdges) {
  for (const ConfigureAlgorithm algorithm : {ConfigureAlgorithm1, ConfigureAlgorithm2}) {
    HostedEdit edit([] { return MakePlate({.holes = {{30, 30, 5, 3}}}); });
    InteractionHandle& part = edit.part;
    part.Call(slot::SetConfigureAlgorithm, algorithm);
    // The countersink is 3 deep and widens from radius 5 to 8, so at z = 18.5 its radius is 6.5
    // and its lines stand at y = 23.5 and 36.5.
    SelectCut(edit, {{30, 0, 0}, {1, 0, 0}}, {30, 36.5, 18.5});
    ASSERT_TRUE(StartLinearDrag(part, {0, 1, 0})) << part.Result();
    EXPECT_EQ(UpdateStatusModelChanged, StepLinearDrag(part, {0, 1, 0}));
    // The dragged line has moved by 1 and the one opposite has stayed. A shift of the whole
    // countersink would put that at 24.5, and growth about the old axis at 22.5.
    for (const double y : {37.5, 23.5}) EXPECT_NE(0, FaceAt(edit.body, {30, y, 18.5})) << y;
  }
}

// The body remembers how thick its walls are.
TEST(Sections, GiveAWallAnotherThickness) {
  for (const ConfigureAlgorithm algorithm : {ConfigureAlgorithm1, ConfigureAlgorithm2}) {
    HostedEdit edit;
    ASSERT_TRUE(HollowFromBelow(edit.body));
    const int outside = edit.part.Call(slot::CreateReference, FaceAt(edit.body, {0, 30, 10}), 0);
    // With the outside held, the inner face has to give way; otherwise the wall could grow
    // outwards as well.
    edit.part.Call(slot::CreateRelation, RelationTypeFixed, Array<int>{outside});
    const double before = Volume(edit.body);
    EXPECT_EQ(UpdateStatusModelChanged, DriveCut(edit, algorithm, RelationTypeDistance, {{0, 30, 10}, {2, 30, 10}}, 5));
    // The wall goes from 2 to 5 over the cavity's 56 x 18. If the other walls grew too, the volume
    // would rise by more.
    EXPECT_NEAR(3 * 56 * 18, Volume(edit.body) - before, 1e-4);
  }
}

TEST(Sections, MakeABodyLongerByTheLengthOfALine) {
  for (const ConfigureAlgorithm algorithm : {ConfigureAlgorithm1, ConfigureAlgorithm2}) {
    HostedEdit edit;
    const int left = edit.part.Call(slot::CreateReference, FaceAt(edit.body, {0, 30, 10}), 0);
    edit.part.Call(slot::CreateRelation, RelationTypeFixed, Array<int>{left});
    // The line in the top is 100 long. Its length hangs on the two sides where it ends, and the
    // left one is fixed, so the right one goes to 110.
    EXPECT_EQ(UpdateStatusModelChanged, DriveCut(edit, algorithm, RelationTypeLength, {{50, 30, 20}}, 110));
    EXPECT_NEAR(110 * 60 * 20, Volume(edit.body), 1e-6);
  }
}

// The corners go with the sides at which they end.
TEST(Sections, TellHowFarRoundCornersAreApart) {
  for (const ConfigureAlgorithm algorithm : {ConfigureAlgorithm1, ConfigureAlgorithm2}) {
    // Between the two roundings of 10 the front line is 80 long. One value is barely longer than
    // that, the other longer by twice the radius.
    for (const double length : {81.0, 100.0}) {
      HostedEdit edit([] {
        const int body = MakeBlock();
        EXPECT_TRUE(RoundEdges(body, {{0, 0, 10}, {100, 0, 10}}, 10));
        return body;
      });
      LookAsTheGuideSays(edit.part);
      const int left = edit.part.Call(slot::CreateReference, FaceAt(edit.body, {0, 30, 10}), 0);
      edit.part.Call(slot::CreateRelation, RelationTypeFixed, Array<int>{left});
      const double before = Volume(edit.body);
      EXPECT_EQ(UpdateStatusModelChanged,
                DriveCut(edit, algorithm, RelationTypeLength, {{50, 0, 10}}, length, {{50, 30, 10}, {0, 0, 1}}));
      // What is added is a full slice of 60 x 20, so the corners have kept their radius: 1200 for
      // a length of 81, 24000 for 100.
      EXPECT_NEAR((length - 80) * 60 * 20, Volume(edit.body) - before, 1e-4);
    }
  }
}

// That shows its arc; a level one shows a circle about the boss.
TEST(Sections, GiveTheFilletOfABossAnotherRadius) {
  // How far the middle of a fillet of radius 1 lies from both the boss and the plate: 1 - cos 45
  // degrees, about 0.293. The fillet's axis is at x = 41, z = 21, so the middle of its arc is at
  // about (41.707, 20.293).
  const double toArc = 1 - std::numbers::sqrt2 / 2;
  const struct {
    PlaneData at;
    double value, radius, fillet;
  } cases[] = {{{{0, 30, 0}, {0, 1, 0}}, 1.6, 8, 1.6}, {{{0, 0, 20 + toArc}, {0, 0, 1}}, 8.6 + toArc, 8.6, 1}};
  for (const ConfigureAlgorithm algorithm : {ConfigureAlgorithm1, ConfigureAlgorithm2}) {
    for (const auto& c : cases) {
      HostedEdit edit([] { return MakeFilletedBoss(8, 1); });
      EXPECT_EQ(UpdateStatusModelChanged,
                DriveCut(edit, algorithm, RelationTypeRadius, {{42 - toArc, 30, 20 + toArc}}, c.value, c.at));
      EXPECT_NEAR(Volume(MakeFilletedBoss(c.radius, c.fillet)), Volume(edit.body), 1e-4);
    }
  }
}

// A drag of its line could turn it about that.
TEST(Sections, KeepTheDirectionOfASideThatIsDraggedByItsLine) {
  HostedEdit edit([] { return MakeBlock(); });
  InteractionHandle& part = edit.part;
  part.Call(slot::SetConfigureAlgorithm, ConfigureAlgorithm1);
  part.Call(slot::SetOrthoLockingMode, OrthoLockingModeLocalXYZ);
  // Refers to the face itself, while the selection below holds the line that the section shows of
  // it. A rule found here has therefore passed from the line to its face.
  const int side = part.Call(slot::CreateReference, FaceAt(edit.body, {100, 30, 10}), 0);
  SelectCut(edit, {{50, 30, 0}, {0, 1, 0}}, {100, 30, 10});
  const double origin[] = {0, 0, 0}, along[] = {1, 0, 0};
  part.Call(slot::OperationSetDragLinear, origin, along, origin);
  ASSERT_TRUE(part.Call(slot::OperationConfigure)) << part.Result();
  // No step is taken: the rule has to be there as soon as the operation is configured.
  Array<int> rules;
  part.Call(slot::ReferenceGetRules, side, rules);
  ASSERT_EQ(1, rules.GetSize());
  EXPECT_EQ(RuleTypeDoNotRotate, part.Call(slot::RuleGetType, rules[0]));
}

// However sharp it is, the sides of the window stay.
TEST(Sections, GiveTheCornerOfATriangularWindowAnotherRadius) {
  for (const ConfigureAlgorithm algorithm : {ConfigureAlgorithm1, ConfigureAlgorithm2}) {
    HostedEdit edit([] {
      // The corner is rounded with 3 about (23, 44), from the upright side at x = 20 to the
      // slanting one, which it meets at (24.8, 46.4).
      return MakeRoundedProfile({{0, 0}, {80, 0}, {80, 70}, {0, 70}}, 20,
                                {{{20, 20}, {20, 44, -1, 23, 44}, {24.8, 46.4}, {60, 20}}});
    });
    LookAsTheGuideSays(edit.part);
    // The middle of the arc lies in the direction (-1, 2) from its centre, so its offset is 3 /
    // sqrt(5) to the left and twice that upwards.
    const double before = Volume(edit.body), toArc = 3 / std::sqrt(5);
    EXPECT_EQ(UpdateStatusModelChanged, DriveCut(edit, algorithm, RelationTypeRadius,
                                                 {{23 - toArc, 10, 44 + 2 * toArc}}, 4, {{0, 10, 0}, {0, 1, 0}}));
    // A corner rounded with r keeps r * r * (2 - atan 2) of material beyond its arc, as the
    // tangents are 2 r long and the arc turns by 2 atan 2. From 3 to 4, over a depth of 20, that
    // makes about 125.
    EXPECT_NEAR(20 * (16 - 9) * (2 - std::atan(2)), Volume(edit.body) - before, 1e-4);
  }
}

// A slanting section would show the height that is asked for.
TEST(Sections, KeepTheirPlaneWhereASizeContradictsTheBody) {
  for (const ConfigureAlgorithm algorithm : {ConfigureAlgorithm1, ConfigureAlgorithm2}) {
    HostedEdit edit;
    const auto refer = [&](double z) {
      return edit.part.Call(slot::CreateReference, FaceAt(edit.body, {50, 30, z}), 0);
    };
    // The body itself is held at 20, so a distance of 21 between two lines of the section cannot
    // be had by moving its faces.
    ASSERT_NE(0, edit.part.Call(slot::CreateRelation, RelationTypeDistance, Array<int>{refer(0), refer(20)}));
    // Accepts any refusal, be it when configuring, where Drive returns early, or at the update.
    EXPECT_NE(UpdateStatusModelChanged,
              DriveCut(edit, algorithm, RelationTypeDistance, {{50, 30, 0}, {50, 30, 20}}, 21));
  }
}

// From one of its lines, as from the plane itself.
TEST(Sections, StandWhereASizeToTheBodyPutsThem) {
  for (const ConfigureAlgorithm algorithm : {ConfigureAlgorithm1, ConfigureAlgorithm2}) {
    SectionEdit edit;
    InteractionHandle& part = edit.part;
    part.Call(slot::SetConfigureAlgorithm, algorithm);
    // The plane starts at 15, beside the bore, and has to end on its axis, so that the number of
    // edges shows that it arrived.
    const int section = edit.MakeSection(15), side = FaceAt(edit.body, {0, 30, 10});
    int placing = 0;
    ASSERT_TRUE(part.Call(slot::SectionGenerateGeometry, section, edit.instance, placing, nullptr, nullptr));
    // Fixed in the body; the size below measures from the same face as the instance places it.
    part.Call(slot::CreateRelation, RelationTypeFixed, Array<int>{part.Call(slot::CreateReference, side, 0)});
    const Array<int> ends = {part.Call(slot::CreateReference, side, edit.instance),
                             part.Call(slot::CreateReference, edit.FindEdge(section, edit.top), placing)};
    const std::string before = Dump(edit.body);
    EXPECT_EQ(UpdateStatusModelChanged, Drive(part, part.Call(slot::CreateRelation, RelationTypeDistance, ends), 30));
    EXPECT_EQ((Left{8, 180}), edit.Measure(section));
    // The plane alone has moved: a plate stretched or shifted to meet the size would give another
    // dump.
    EXPECT_EQ(before, Dump(edit.body));
  }
}

// As a dragged face does, also where the host looks no further than that.
TEST(Sections, TakeAlongWhatBelongsToTheirFaces) {
  for (const ConfigureAlgorithm algorithm : {ConfigureAlgorithm1, ConfigureAlgorithm2}) {
    for (const auto find : {GeometricFindAlgorithmRelationBased, GeometricFindAlgorithmEquivalenceClassBased}) {
      SCOPED_TRACE(testing::Message() << "configure " << algorithm << ", find " << find);
      HostedEdit edit(MakeCounterbored);
      InteractionHandle& part = edit.part;
      LookAsTheGuideSays(part);
      part.Call(slot::SetConfigureAlgorithm, algorithm);
      part.Call(slot::SetGeometricFindAlgorithm, find);
      GeometricFindData levels;
      part.Call(slot::GetGeometricFindData, levels);
      // Asks the search for cylinders on the same axis, which is how the wider bore above can be
      // found from the narrow one.
      levels.levels[GeometricFindRelationshipTypeSameAxis][GeometricFindGeometryTypeCylinder] = GeometricFindLevelOne;
      part.Call(slot::SetGeometricFindData, levels);
      // At z = 8 the plane meets the narrow bore of radius 5 and not the wider one, so that has no
      // line in the section by which it could be taken along.
      SelectCut(edit, {{0, 0, 8}, {0, 0, 1}}, {50, 35, 8});
      ASSERT_TRUE(StartLinearDrag(part, {0, 1, 0})) << part.Result();
      EXPECT_EQ(UpdateStatusModelChanged, StepLinearDrag(part, {0, 1, 0}));
      // Both walls have moved by 1: the narrow one from 35 to 36, the wide one of radius 8 from 38
      // to 39.
      for (const Vec3& wall : {Vec3{50, 36, 8}, {50, 39, 17}}) EXPECT_NE(0, FaceAt(edit.body, wall)) << wall.z;
    }
  }
}

TEST(Sections, ComeBackWithTheirBody) {
  SectionEdit edit;
  const int section = edit.MakeSection(90);
  ASSERT_TRUE(edit.Generate(section));
  EXPECT_EQ((Left{4, 160}), edit.Measure(section));
  // The plate now ends at 80, short of the plane at 90. The section is empty but still remembers
  // what it cuts.
  edit.Drag({100, 5, 5}, {-20, 0, 0});
  EXPECT_EQ((Left{0, 0}), edit.Measure(section));
  // The side is looked for at 80, where the last drag has left it.
  edit.Drag({80, 5, 5}, {20, 0, 0});
  EXPECT_EQ((Left{4, 160}), edit.Measure(section));
}

// The host puts the plane on a side, or drags a side into it.
TEST(Sections, AreCutWhereAFaceLiesInTheirPlane) {
  SectionEdit edit;
  // One plane gets a side dragged into it later, the other lies in a side from the start.
  const int section = edit.MakeSection(50), onSide = edit.MakeSection(0);
  ASSERT_TRUE(edit.Generate(section));
  ASSERT_TRUE(edit.Generate(onSide)) << edit.part.Result();
  // The outline of the side counts as the cut, 60 x 20.
  EXPECT_EQ((Left{4, 160}), edit.Measure(onSide));
  edit.Drag({100, 5, 5}, {-50, 0, 0});
  edit.Drag({5, 5, 20}, {0, 0, 5});
  // Both planes now hold an end face of the plate, which is 25 thick: 2 * (60 + 25) = 170.
  for (const int cut : {section, onSide}) EXPECT_EQ((Left{4, 170}), edit.Measure(cut));
}

// Each is cut from it, and what the host names there stays.
TEST(Sections, GoOverToTheAlternateOfTheirBody) {
  SectionEdit edit;
  // One section passes through the bore and one beside it, so that they can be told apart after
  // the change.
  const int top = FaceAt(edit.body, {50, 5, 20}), sections[] = {edit.MakeSection(30), edit.MakeSection(70)};
  int edges[2];
  for (int i = 0; i < 2; ++i) {
    ASSERT_TRUE(edit.Generate(sections[i]));
    edges[i] = edit.part.Call(slot::CreateReference, edit.FindEdge(sections[i], top), 0);
  }
  int copy = 0;
  {
    // While this lives, edits go to the copy. The block ends before anything is checked, so the
    // sections must have gone over for good.
    const AlternateCopies copies({edit.body});
    copy = copies.Of(edit.body);
    edit.Drag({50, 5, 20}, {0, 0, 5});
  }
  const int newTop = FaceAt(copy, {50, 5, 25});
  EXPECT_EQ((Left{8, 200}), edit.Measure(sections[0]));
  // Beside the bore: 2 * (60 + 25).
  EXPECT_EQ((Left{4, 170}), edit.Measure(sections[1]));
  for (int i = 0; i < 2; ++i) {
    // Checked first, or two lookups that both fail would agree on 0 below.
    EXPECT_NE(0, edit.FindEdge(sections[i], newTop));
    EXPECT_EQ(edit.FindEdge(sections[i], newTop), edit.part.Call(slot::ReferenceGetEntity, edges[i]));
  }
}

// Lets a kernel call fail for want of memory while a section is cut and its body dragged. The
// first round, with nth at 0, lets nothing fail and counts the calls; the later ones fail the 7th,
// the 14th and so on up to that count.
TEST(Sections, AreCutWhollyOrNotAtAll) {
  int calls = 0;
  for (int nth = 0; nth <= calls; nth += 7) {
    SCOPED_TRACE(nth);
    SectionEdit edit;
    const int section = edit.MakeSection(30);
    edit.Select(edit.top);
    const std::string before = Dump(edit.body);
    // Taken before the failure is set up, so that every array made under it has to be given back.
    const int arrays = LiveArrays(), callsBefore = CallsSoFar();
    UpdateStatus status{};
    bool isCut = false;
    {
      // Lives for this block alone, so the checks below run on a kernel that works. INT_MAX is a
      // call that is never reached.
      const FailingCall failure(nullptr, nth ? nth : INT_MAX, BX::Error::NoMemory);
      isCut = edit.Generate(section);
      EXPECT_EQ(isCut, edit.part.Result() == ResultTypeSuccess);
      // A refused start leaves the status at its initial value; the body must then be as it was,
      // which isMoved shows.
      if (StartLinearDrag(edit.part, {0, 0, 5})) status = StepLinearDrag(edit.part, {0, 0, 5});
      edit.part.Call(slot::OperationEnd);
      edit.part.Call(slot::OperationClear);
    }
    // Until this is set the loop's limit is 0, which still lets the first round in.
    if (!nth) calls = CallsSoFar() - callsBefore;
    EXPECT_EQ(arrays, LiveArrays());
    const bool isMoved = Dump(edit.body) != before;  // not when the step itself was refused
    if (isMoved) {
      EXPECT_EQ(UpdateStatusModelChanged, status);
    }
    // Cuts again where the first attempt was refused, which must then succeed. Where it was cut,
    // the section must have followed the drag by itself.
    EXPECT_TRUE(isCut || edit.Generate(section)) << "the next one";
    EXPECT_EQ((Left{8, isMoved ? 200.0 : 180.0}), edit.Measure(section));
  }
}

// A body that has moved on without its section would be shown with edges that are not there.
TEST(Sections, HoldABodyThatTheKernelDoesNotCut) {
  SectionEdit edit;
  const int section = edit.MakeSection(30);
  ASSERT_TRUE(edit.Generate(section));
  edit.Select(edit.top);
  ASSERT_TRUE(StartLinearDrag(edit.part, {0, 0, 5}));
  const std::string before = Dump(edit.body);
  {
    // The drag has already been started, so the failure falls on the cut that belongs to the step
    // and not on the preparations.
    const FailingCall failure("BX_BODY_make_section_with_surfs", 1, BX::Error::WrongEntity);
    EXPECT_EQ(UpdateStatusSolvedWithoutChange, StepLinearDrag(edit.part, {0, 0, 5}));
  }
  EXPECT_EQ(ResultTypeFailed, edit.part.Result());
  EXPECT_EQ(before, Dump(edit.body));
  EXPECT_EQ((Left{8, 180}), edit.Measure(section));
  // The same step, repeated in the same operation, goes through: the failure has not used it up.
  EXPECT_EQ(UpdateStatusModelChanged, StepLinearDrag(edit.part, {0, 0, 5}));
  EXPECT_EQ((Left{8, 200}), edit.Measure(section));
}

TEST(Sections, CutWhatTheHostChooses) {
  SectionEdit edit;
  const int section = edit.MakeSection(30);
  const int options = edit.part.Call(slot::CreateSectionGenerateGeometryOptions);
  edit.part.Call(slot::SectionGenerateGeometryOptionsSetFaces, options, Array<int>{edit.top});
  ASSERT_TRUE(edit.Generate(section, options));
  // Of the 8 edges just the two pieces of the top are left, 25 each.
  EXPECT_EQ((Left{2, 50}), edit.Measure(section));
  // An instance is cut once per section. Geometry from the host is refused here, while Generate
  // above and below may replace its own.
  edit.part.Call(slot::SectionAddGeometry, section, edit.instance, 0, Array<int>{}, Array<int>{});
  EXPECT_EQ(ResultTypeInstanceAlreadyCut, edit.part.Result());

  // Beyond the plate, so there is nothing to cut, and that counts as a failure for a first cut. A
  // section that loses its body later is merely empty.
  const int beside = edit.MakeSection(200);
  EXPECT_FALSE(edit.Generate(beside));
  EXPECT_EQ(ResultTypeFailed, edit.part.Result());

  // What cannot be cut leaves it as it was, and it goes on following.
  ASSERT_TRUE(edit.Generate(section));
  // A face of another body, which the instance does not show.
  edit.part.Call(slot::SectionGenerateGeometryOptionsSetFaces, options, Array<int>{TopFace(MakeBlock())});
  EXPECT_FALSE(edit.Generate(section, options));
  edit.Drag({5, 5, 20}, {0, 0, 5});
  EXPECT_EQ((Left{8, 200}), edit.Measure(section));
}

// They may lie where no instance places them, and are in no file then.
TEST(Sections, CanBeMadeByTheHost) {
  SectionEdit edit;
  // A wire along the top at x = 30, drawn as one line of 60 right across the bore, so it cannot be
  // mistaken for what the kernel would cut.
  const int section = edit.MakeSection(30), drawn = MakeWire(std::vector<Vec3>{{30, 0, 20}, {30, 60, 20}}, false);
  const Array<int> sources{edit.top}, edges{EdgeAt(drawn, {30, 30, 20})};
  // The 0 stands where the instance that places the edges would be named.
  EXPECT_TRUE(edit.part.Call(slot::SectionAddGeometry, section, edit.instance, 0, sources, edges));
  EXPECT_EQ((Left{1, 60}), edit.Measure(section));
  edit.ExpectSaved();
}

// A chosen face that has gone leaves nothing, also after the model was saved.
TEST(Sections, LoseTheFacesThatTheHostHasChosen) {
  SectionEdit edit;
  const int section = edit.MakeSection(30), options = edit.part.Call(slot::CreateSectionGenerateGeometryOptions);
  const int bore = FaceAt(edit.body, {35, 30, 10});
  edit.part.Call(slot::SectionGenerateGeometryOptionsSetFaces, options, Array<int>{bore});
  ASSERT_TRUE(edit.Generate(section, options));
  // The bore alone leaves its two lines of 20.
  EXPECT_EQ((Left{2, 40}), edit.Measure(section));
  edit.part.Call(slot::DeleteFaces, Array<int>{bore}, edit.part.Call(slot::CreateDeleteFacesOptions));
  EXPECT_EQ(ResultTypeSuccess, edit.part.Result());
  // The section still follows the body, but must not fall back to cutting all of it now that its
  // chosen face is missing.
  edit.Drag({5, 5, 20}, {0, 0, 5});
  EXPECT_EQ((Left{0, 0}), edit.Measure(section));
  edit.ExpectSaved();
}

TEST(Sections, GoOnWithoutABodyThatTheHostHasDeleted) {
  SectionEdit edit;
  InteractionHandle& part = edit.part;
  int lost = MakeBlock(30), made = 0;
  // One part holds both bodies, so the instance that is cut shows the lost one as well.
  const int both = part.Call(slot::CreatePart, Array<int>{edit.body, lost});
  const int placed = part.Call(slot::CreateInstance, both, edit.PlaceAt(0));
  ASSERT_TRUE(part.Call(slot::SectionGenerateGeometry, edit.MakeSection(20), placed, made, nullptr, nullptr));
  // Deleted in the kernel directly, so the interaction is not told and still has the tag in its
  // part.
  ASSERT_EQ(0, BX_ENTITY_delete(1, &lost));
  edit.Drag({5, 5, 20}, {0, 0, 5});
  EXPECT_NEAR(25 * (6000 - 25 * std::numbers::pi), Volume(edit.body), 1e-6);
}

// The host has cut the part itself, where the side of its own copy lies.
TEST(Sections, MayHaveTheirPlaneOnAPartThatTheyCut) {
  SectionEdit edit;
  InteractionHandle& part = edit.part;
  const int side = FaceAt(edit.body, {100, 30, 10});
  // The same body placed 50 to the left, which puts its side from x = 100 to 50, right through the
  // instance that is cut.
  const int other = part.Call(slot::CreateInstance, edit.body, edit.PlaceAt(-50));
  const int plane = part.Call(slot::CreateReference, side, other);
  const int section = part.Call(slot::CreateSection, plane);
  // Marks the instance as cut without giving any edges.
  part.Call(slot::SectionAddGeometry, section, edit.instance, 0, Array<int>(), Array<int>());
  ASSERT_EQ(ResultTypeSuccess, part.Result());
  const int dragged = part.Call(slot::CreateReference, side, edit.instance);
  // The instance moves and the shape stays. Its side is the very face that, seen through the other
  // instance, carries the plane, so the step has to tell the two placings apart.
  part.Call(slot::ReferenceSetBehaviour, dragged, ReferenceBehaviourPositioning);
  part.Call(slot::AddSelectedReference, dragged);
  ASSERT_TRUE(StartLinearDrag(part, {1, 0, 0}));
  EXPECT_EQ(UpdateStatusModelChanged, StepLinearDrag(part, {1, 0, 0}));
}

TEST(Sections, AreNotDraggedOnceTheirPlaneHasGone) {
  SectionEdit edit;
  InteractionHandle& part = edit.part;
  const int cut = edit.MakeSection(30);
  ASSERT_TRUE(edit.Generate(cut));
  int made = 0;
  Array<int> sources, edges;
  // The edges and the instance that shows them are kept, to be given to a second section.
  part.Call(slot::SectionGetMapping, cut, edit.instance, made, &sources, &edges);
  // The same edges, cut by a face of a part that is then taken away.
  const int tool = MakeBlock(30);
  const int placed = part.Call(slot::CreateInstance, tool, edit.PlaceAt(0));
  const int plane = part.Call(slot::CreateReference, FaceAt(tool, {30, 30, 10}), placed);
  // The tool's side lies at x = 30, in the plane of the first section, so the edges fit the second
  // one just as well.
  part.Call(slot::SectionAddGeometry, part.Call(slot::CreateSection, plane), edit.instance, made, sources, edges);
  // The order matters: the first section goes while the second already holds the edges, and then
  // the tool's instance goes, and with it the plane of the second.
  part.Call(slot::DestroyObject, cut);
  part.Call(slot::DestroyObject, placed);
  ASSERT_EQ(ResultTypeSuccess, part.Result());

  part.Call(slot::AddSelectedReference, part.Call(slot::CreateReference, edges[0], made));
  // Refused at the start, with a result of its own, since an edge can no longer be traced to a
  // plane that cuts it.
  EXPECT_FALSE(StartLinearDrag(part, {0, 0, 1}));
  EXPECT_EQ(ResultTypeSectionEdgesMissing, part.Result());
}
