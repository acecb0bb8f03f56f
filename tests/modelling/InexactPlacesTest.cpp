// Parts of other systems: each surface, curve and corner lies a little off its place, by less than the kernel tells
// apart. They are edited and read like those that were made here.

#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>
#include <functional>
#include <random>

#include "adaptors/RoundedProfile.h"
#include "api/Hosted.h"
#include "api/LinearDrag.h"
#include "api/Places.h"
#include "host/Features.h"
#include "host/slots/Blend.h"
#include "host/slots/Chamfer.h"
#include "host/slots/ConfigureOptions.h"
#include "host/slots/Connector.h"
#include "host/slots/CutPaste.h"
#include "host/slots/FeatureFind.h"
#include "host/slots/FeatureFindOptions.h"
#include "host/slots/FindOptions.h"
#include "host/slots/Interaction.h"
#include "host/slots/Offset.h"
#include "host/slots/Part.h"
#include "host/slots/Plate.h"
#include "host/slots/Relation.h"
#include "host/slots/Selection.h"
#include "host/slots/Taper.h"
#include "kernel/geometry/Transform.h"
#include "support/KernelAsk.h"
#include "support/Turned.h"
#include "support/Workpiece.h"

using namespace QOR;

namespace {

// Faces may also lean by so much, now this way and now that.
int MakeInexactAndLean(int body, double lean) {
  // The seed is fixed, so a given body is shifted in the same way on each run and a failure can be
  // repeated. All draws below come from this one sequence: another order of the loops gives other
  // shifts.
  std::mt19937 random(1);
  const auto shift = [&random](double most) {
    // The quotient runs from 0 to 2 and less 1 from -1 to 1: a draw at a quarter of the range,
    // with a most of 2e-9, shifts by -1e-9. The factor 2.0 stands first to make this a division of
    // doubles; one of whole numbers would nearly always give 0.
    const auto along = [&] { return most * (2.0 * random() / std::mt19937::max() - 1); };
    const double x = along(), y = along(), z = along();
    return kernel::Transform::Translation({x, y, z});
  };
  kernel::Net net = kernel::ReadNet(FacesIn(body));
  // Each vertex, curve and surface gets a shift of its own, and that is what parts them; one shift
  // for all would just move the body. Along an axis a vertex can come to lie 3e-9 from its curve,
  // 2e-9 by its own shift and 1e-9 by that of the edge.
  for (auto& vertex : net.vertices) vertex.point = shift(2e-9).Point(vertex.point);
  for (auto& edge : net.edges) edge.curve = edge.curve->Transformed(shift(1e-9));
  for (auto& face : net.faces) {
    // Turns and shifts leave sizes as they are, so a torus is also made anew with a minor radius
    // that is greater by up to 1e-9. Rings that were equally thick then no longer match to the
    // last digit.
    if (const auto* const torus = kernel::As<kernel::Torus>(face.surface))
      face.surface =
          kernel::MakeTorus(torus->frame, torus->major, torus->minor + 1e-9 * random() / std::mt19937::max());
    // The assignment hands over the negated lean and keeps it for the next face: with 1e-10 the
    // first face turns by -1e-10, the second by 1e-10, the third by -1e-10 again. The axis has
    // length 1, as 0.36 + 0.64 = 1. With a lean of 0 just the shift is left.
    const auto turn = kernel::Transform::Rotation({50, 30, 10}, {0.6, 0, 0.8}, lean = -lean);
    face.surface = face.surface->Transformed(turn.Then(shift(2e-9)));
  }
  // This is an expectation because an assertion of the test library needs a function without a
  // result, while the callers need the body back.
  EXPECT_TRUE(kernel::CommitNet(net));
  return body;
}

// It takes one argument so that the tests can pass it by name as a change from body to body,
// beside a lambda that gives the body back as it is.
int MakeInexact(int body) { return MakeInexactAndLean(body, 0); }

// Its ends tell where it runs no better than that.
void TurnEdge(int body, const Vec3& middle, double angle) {
  kernel::Net net = kernel::ReadNet(FacesIn(body));
  // The middle has to lie on an edge of the body, as the entry found is used at once. Just the
  // curve of that edge is turned; its vertices and the surfaces beside it stay where they are.
  const auto edge = std::ranges::find(net.edges, EdgeAt(body, middle), &kernel::Net::Edge::tag);
  // The axis is upright and goes through the middle, so that point keeps its place and the ends
  // swing: at an angle of 1e-10 a point 30 away moves by 3e-9.
  edge->curve = edge->curve->Transformed(kernel::Transform::Rotation(middle, {0, 0, 1}, angle));
  EXPECT_TRUE(kernel::CommitNet(net));
}

// What comes of the slot of a plate when some of its walls are dragged and smooth joints are kept.
std::string DragWalls(int body, const std::vector<Vec3>& walls, const Vec3& way, InteractionHandle& part) {
  // The option is told for each ordered pair of types, so that a joint counts whichever of its two
  // faces is taken first. It has to be set before the drag starts.
  for (int from = 0; from < FindGeometryTypeMax; ++from)
    for (int to = 0; to < FindGeometryTypeMax; ++to)
      part.Call(slot::SetRelationGeometryOption, FindRelationTypeTangentAtEdge, FindGeometryType(from),
                FindGeometryType(to), 1);
  // The walls are looked up by their places in the undragged body, so this has to come before the
  // first step.
  for (const Vec3& wall : walls)
    part.Call(slot::AddSelectedReference, part.Call(slot::CreateReference, FaceAt(body, wall), 0));
  EXPECT_TRUE(StartLinearDrag(part, way));
  EXPECT_EQ(UpdateStatusModelChanged, StepLinearDrag(part, way));
  // The text lets two bodies be compared that were made in different sessions. Two texts match
  // only if differences of about 1e-9 do not show in them.
  return Dump(body);
}

}  // namespace

TEST(InexactPlaces, LetWallsBeDragged) {
  // The points lie 5 and 15 from the middle of the slot at {50, 30}. In the first case all four
  // walls go along by 3, in the others just the side at y = 25 moves, outwards to 23.5 or inwards
  // to 26.5, and the joints with its neighbours have to be kept.
  const std::vector<Vec3> walls = {{50, 25, 17}, {65, 30, 17}, {50, 35, 17}, {35, 30, 17}};
  const struct {
    std::vector<Vec3> walls;
    Vec3 way;
  } cases[] = {{walls, {3, 0, 0}}, {{walls[0]}, {0, -1.5, 0}}, {{walls[0]}, {0, 1.5, 0}}};
  for (const auto& c : cases) {
    // Each run has its own host, so the options that DragWalls sets and the body it changes do not
    // reach the run it is compared with.
    const auto drag = [&c](const std::function<int(int)>& change) {
      Hosted hosted;
      return DragWalls(change(MakeSlotted(-5)), c.walls, c.way, hosted.part);
    };
    EXPECT_EQ(drag([](int body) { return body; }), drag(MakeInexact)) << c.walls.size() << ' ' << c.way.y;
  }
}

// Where faces come to lie on others, or hardly lean against those beside them, nothing must hang on the last digits.
TEST(InexactPlaces, LetFacesComeLevelBeTaperedAndCopied) {
  // The inner lambda outlives this call and so captures by value; that also copies the place
  // behind the reference. The face is looked up when the edit runs, because each run works on a
  // body of its own.
  const auto offset = [](const Vec3& face, double by) {
    return [=](InteractionHandle& part, int body) {
      part.Call(slot::OffsetFaces, Array<int>{FaceAt(body, face)}, Array<double>{by}, 0);
    };
  };
  const auto taper = [](const Vec3& face, const Vec3& edge, double angle) {
    return [=](InteractionHandle& part, int body) {
      const double up[] = {0, 0, 1};
      part.Call(slot::Taper, Array<int>{FaceAt(body, face)}, up, angle, Array<Array<int>>{{EdgeAt(body, edge)}},
                part.Call(slot::CreateTaperOptions));
    };
  };
  const auto copy = [](const std::vector<Vec3>& places, const Vec3& way) {
    return [=](InteractionHandle& part, int body) {
      Array<int> faces;
      for (const Vec3& place : places) faces.Add(FaceAt(body, place));
      // The faces become a body of their own first, which is moved and then pasted. The transform
      // has to be set before the paste, as the paste joins the copy where its instance stands.
      const int copied = part.Call(slot::Copy, faces, 0, part.Call(slot::CreateCopyOptions));
      part.Call(slot::InstanceSetTransform, copied, MovedBy(way));
      part.Call(slot::PasteBody, copied, part.Call(slot::CreateInstance, body, Double4x4()),
                part.Call(slot::CreatePasteOptions));
    };
  };
  const Workpiece plate = Block({0, 0, 0}, {60, 40, 10});
  // The rod has a radius of 15 about y = 5 and so reaches to y = -10, past the side of the plate
  // at 0. Its underside is level with the top at z = 10 until the edit lowers that to 5.
  const Workpiece cover = Workpiece(plate).Add(Rod({40, 5, 10}, {40, 5, 15}, 15));
  // The block is 10 thick, from y = 5 to 15, so an offset of its front by -10 brings it right onto
  // the back. The post has its axis in that back plane and stands 5 higher than the block.
  const Workpiece post = Workpiece(plate).Add(Block({15, 5, 10}, {45, 15, 20})).Add(Rod({35, 15, 10}, {35, 15, 25}, 5));
  const Workpiece pocket = Workpiece(plate).Cut(RoundBlock({15, 10, 4}, {45, 30, 12}, 5));
  const Workpiece rib = Workpiece(plate).Add(Block({20, 0, 10}, {24, 40, 25})).Round({{20, 20, 10}, {24, 20, 10}}, 0.5);
  // The middle of a fillet's arc lies r * (1 - sqrt(0.5)) from each of the two faces it joins. For
  // r = 0.5 that is about 0.146, so the left fillet of the rib is found at x = 19.854, z = 10.146.
  const double foot = 0.5 * (1 - std::sqrt(0.5));
  const Workpiece lug = Workpiece(plate).Add(Block({10, 0, 10}, {25, 12, 20}));
  // The side at y = 0 is not among them, as it lies in one plane with the side of the plate. Moved
  // by {20, 0, 2} these faces end at z = 12, above the top at 10.
  const std::vector<Vec3> sides{{10, 6, 15}, {25, 6, 15}, {17, 12, 15}, {17, 6, 20}};
  std::vector<Vec3> whole = sides;
  // The distance grows with the radius, so the fillets of 1 round the lug need twice the foot of
  // those of 0.5, about 0.293.
  const double wide = 2 * foot;
  whole.insert(whole.end(), {{10 - wide, 6, 10 + wide}, {25 + wide, 6, 10 + wide}, {17, 12 + wide, 10 + wide}});
  // The pocket's corner has its axis at {20, 15} and a radius of 5, so the middle of its arc is
  // near {16.46, 11.46}. At z = 4 this names the edge at the floor, and 3 higher the round face
  // itself.
  const Vec3 corner{20 - 5 * std::sqrt(0.5), 15 - 5 * std::sqrt(0.5), 4};
  const struct {
    const char* what;
    Workpiece made;
    std::function<void(InteractionHandle&, int)> edit;
  } cases[] = {
      {"the top leaves a cover that hangs over", cover, offset({5, 30, 10}, -5)},
      {"a block comes to nothing beside a post", post, offset({20, 5, 15}, -10)},
      {"a side leans beside round corners", pocket, taper({30, 10, 7}, {30, 10, 4}, -0.03)},
      {"a rib is copied with its fillets", rib,
       copy({{20, 20, 20}, {24, 20, 20}, {22, 20, 25}, {20 - foot, 20, 10 + foot}, {24 + foot, 20, 10 + foot}},
            {20, 0, 0})},
      {"a lug comes too high", lug, copy(sides, {20, 0, 2})},
      {"a lug is copied with its fillets", Workpiece(lug).Round({{10, 6, 10}, {25, 6, 10}, {17, 12, 10}}, 1),
       copy(whole, {22, 10, 0})},
      {"a round corner leans", pocket, taper(corner + Vec3{0, 0, 3}, corner, 0.03)},
  };
  for (const auto& c : cases) {
    const auto edit = [&c](const std::function<int(int)>& change) {
      Hosted hosted;
      const int body = change(c.made.Make(hosted.part));
      const std::string before = Dump(body);
      c.edit(hosted.part, body);
      // Without this, an edit that does nothing would pass, since both runs would then give the
      // same untouched body.
      EXPECT_NE(before, Dump(body)) << c.what;
      return Dump(body);
    };
    EXPECT_EQ(edit([](int body) { return body; }), edit(MakeInexact)) << c.what;
  }
}

// The flat bevels at the mouth of a slot go on as cones, which touch them in lines as short as the bevels are wide.
TEST(InexactPlaces, LetSlotsWithBevelledMouthsBeEdited) {
  // The slot goes right through, from x = 26 to 34 and y = 6 to 34. The plate is wide enough for
  // the far wider slot below: walls moved by 15 end at y = -9 and 49, between the sides at -20 and
  // 60.
  Workpiece plate = Block({-20, -20, 0}, {80, 60, 10}).Cut(Oblong({30, 10, 0}, {30, 30, 0}, 4, 10));
  // The bevels are 1 wide: a cone at either end grows from radius 4 at z = 9 to 5 at z = 10, and
  // the bar cuts the same slope along the straight sides. Cone and flat meet in a line from {26,
  // 9} to {25, 10}, about 1.41 long.
  for (const double y : {10, 30}) plate.Cut(Turned({{4, 9}, {5, 10}}).At(kernel::Transform::Translation({30, y, 0})));
  plate.Cut(Bar({{26, 9}, {34, 9}, {35, 10}, {25, 10}}, 10, 30));
  const auto facesAt = [](int body, const std::vector<Vec3>& places) {
    Array<int> faces;
    for (const Vec3& place : places) faces.Add(FaceAt(body, place));
    return faces;
  };
  const auto offset = [&](const std::vector<Vec3>& places, double by) {
    return [=](InteractionHandle& part, int body) {
      part.Call(slot::OffsetFaces, facesAt(body, places), Array<double>{by}, 0);
    };
  };
  const auto widen = [&](InteractionHandle& part, int body) {
    const int options = part.Call(slot::CreateIdentifyChamfersOptions);
    // The bevels were cut as mere shapes, and no call has told the host that they are chamfers.
    part.Call(slot::IdentifyChamfersOptionsSetIdentifyUnlabelledChamfers, options, true);
    Array<int> mouth = facesAt(body, {{25.5, 20, 9.5}, {34.5, 20, 9.5}, {30, 5.5, 9.5}, {30, 34.5, 9.5}});
    Array<Array<ChamferData>> chains;
    part.Call(slot::IdentifyChamfers, mouth, ChamferIdentifyTypeOwn, options, chains);
    // Both loops go by reference, so that the new widths end up in the chains that are handed on.
    // Each value grows by 0.5, say from 1 to 1.5.
    for (Array<ChamferData>& chain : chains)
      for (ChamferData& bevel : chain) {
        Array<double> widths;
        for (const double width : bevel.GetParams()) widths.Add(width + 0.5);
        bevel.SetParams(widths);
      }
    part.Call(slot::EditChamfers, chains, part.Call(slot::CreateEditChamfersOptions));
  };
  const struct {
    const char* what;
    std::function<void(InteractionHandle&, int)> edit;
  } cases[] = {{"the top rises", offset({{5, 5, 10}}, 3)},
               {"it rises far past the old bevels", offset({{5, 5, 10}}, 30)},
               {"a wider slot", offset({{26, 20, 5}, {34, 20, 5}, {30, 6, 5}, {30, 34, 5}}, -1)},
               {"a far wider slot", offset({{26, 20, 5}, {34, 20, 5}, {30, 6, 5}, {30, 34, 5}}, -15)},
               {"wider bevels", widen}};
  for (const auto& c : cases) {
    const auto edit = [&](const std::function<int(int)>& change) {
      Hosted hosted;
      // The host is new for each run, so this has to be set again each time, and before the edit.
      hosted.part.Call(slot::SetFindGeometricChamfers, true);
      const int body = change(plate.Make(hosted.part));
      const std::string before = Dump(body);
      c.edit(hosted.part, body);
      EXPECT_NE(before, Dump(body)) << c.what;
      return Dump(body);
    };
    EXPECT_EQ(edit([](int body) { return body; }), edit(MakeInexact)) << c.what;
  }
}

// What is off there is more of a millimetre when that counts as a thousandth: round faces hardly show where they begin,
// and two that touch a side in one corner part or cross beside it.
TEST(InexactPlaces, LetFilletsOfPartsInMetresGetAnotherRadius) {
  // The three radii are given to one body in turn, so each edit starts from the outcome of the one
  // before. Places and radii are multiplied by the scale, but the shifts of MakeInexact are not.
  const auto edit = [](double scale, const std::function<int(int)>& change) {
    Hosted hosted;
    const Workpiece block = Block({0, 0, 0}, scale * Vec3{60, 40, 20}).Round({scale * Vec3{60, 0, 10}}, scale * 4);
    const int body = Workpiece(block).Round({scale * Vec3{10, 0, 20}}, scale).Make(hosted.part);
    change(body);
    std::vector<double> volumes;
    for (const double radius : {0.4, 2.5, 3.5}) {
      // The fillet has to be found by the radius it has before the edit: 1 as made, then 0.4, then
      // 2.5. The number of volumes so far tells which. At first that puts the point at y = 0.293
      // and z = 19.707 for a scale of 1.
      const double out = (volumes.empty() ? 1 : volumes.size() == 1 ? 0.4 : 2.5) * (1 - std::sqrt(0.5));
      const Array<int> fillet{FaceAt(body, scale * Vec3{10, out, 20 - out})};
      EXPECT_EQ(UpdateStatusModelChanged, hosted.part.Call(slot::EditBlendRadius, fillet, scale * radius)) << radius;
      // Dividing by the scale three times brings the volumes of both scales to the same unit.
      volumes.push_back(Volume(body) / scale / scale / scale);
    }
    return volumes;
  };
  // At a scale of 0.001 a shift of 2e-9 weighs as much as 2e-6 at full size. A block of 60 by 40
  // by 20 has a surface of 8800, so faces off by that much change its volume by up to about 0.018
  // by themselves.
  const std::vector<double> drawn = edit(1, [](int body) { return body; }), read = edit(0.001, MakeInexact);
  for (std::size_t i = 0; i < drawn.size(); ++i) EXPECT_NEAR(drawn[i], read[i], 0.02) << i;
}

TEST(InexactPlaces, LetChamfersAndPatternsBeFound) {
  Hosted hosted;
  InteractionHandle& part = hosted.part;
  const int identify = part.Call(slot::CreateIdentifyChamfersOptions);
  part.Call(slot::IdentifyChamfersOptionsSetIdentifyUnlabelledChamfers, identify, true);
  for (const double width : {0.5, 2.0, 5.0}) {
    const Vec3 middle{100 - width / 2, 30, 20 - width / 2};
    const int block = MakeInexact(MakeChamferBlock(width));
    // The two long edges of the chamfer are turned opposite ways, so they are 2e-10 away from
    // parallel. The face must still count as one chamfer, also where it is only 0.5 wide.
    TurnEdge(block, {100 - width, 30, 20}, 1e-10);
    TurnEdge(block, {100, 30, 20 - width}, -1e-10);
    Array<int> chamfer = {FaceAt(block, middle)};
    Array<Array<ChamferData>> chains;
    part.Call(slot::IdentifyChamfers, chamfer, ChamferIdentifyTypeOwn, identify, chains);
    EXPECT_EQ(1, chains.GetSize()) << width;
  }

  // Small errors add up along a pattern.
  std::vector<PlateShape::Hole> row, grid, circle, arc;
  // The row has 40 holes from x = 4.1 to 93.8. In the grid i % 4 gives the column and the whole
  // quotient i / 4 the row, so hole 6 lies at {20.6, 17.1}.
  for (int i = 0; i < 40; ++i) row.push_back({4.1 + 2.3 * i, 10, 0.5});
  for (int i = 0; i < 16; ++i) grid.push_back({10 + 5.3 * (i % 4), 10 + 7.1 * (i / 4), 1.5});
  for (int i = 0; i < 60; ++i) {
    // Steps of 6 degrees close the circle after 60 holes. The arc takes steps of 6.6 degrees and
    // has 40 holes, the last at 257.4 degrees, so it stays open.
    const double turn = i * kernel::kPi / 30;
    circle.push_back({50 + 25 * std::cos(turn), 30 + 25 * std::sin(turn), 0.5});
    if (i < 40) arc.push_back({50 + 25 * std::cos(1.1 * turn), 30 + 25 * std::sin(1.1 * turn), 0.5});
  }
  for (const auto& places : {row, grid, circle, arc}) {
    Array<HoleFeatureData> holes;
    part.Call(slot::FindGeometricHoleFeatures, part.Call(slot::CreateFindGeometricHoleFeaturesOptions),
              Array<int>{MakeInexact(MakePlate({.holes = places}))}, holes);
    Array<FeatureData> features;
    for (const HoleFeatureData& hole : holes) features.Add(hole);
    Array<PatternData> patterns;
    part.Call(slot::FindGeometricFeaturePatterns, part.Call(slot::CreateFindGeometricFeaturePatternsOptions), features,
              patterns);
    // This has to be an assertion, as the next line reads the first pattern and there must be one.
    ASSERT_EQ(1, patterns.GetSize()) << places.size();
    // Negative entries stand for no hole and are left out, so the counts agree only if the pattern
    // holds each hole that was made.
    EXPECT_EQ(places.size(), std::ranges::count_if(patterns[0].indices, [](int index) { return index >= 0; }));
  }
}

// Two slots, without and with a fillet round their floor.
TEST(InexactPlaces, LetCopiesBeFound) {
  for (const double radius : {0, 1}) {
    Hosted hosted;
    InteractionHandle& part = hosted.part;
    Workpiece plate = Block({0, 0, 0}, {90, 60, 10});
    for (const double y : {15, 45}) {
      plate.Cut(Oblong({30, y, 4}, {60, y, 4}, 5, 10));
      plate.Round({{45, y - 5, 4}, {65, y, 4}, {45, y + 5, 4}, {25, y, 4}}, radius);
    }
    const int body = MakeInexactAndLean(plate.Make(part), 1e-10);
    // Just the walls of the first slot are named, not its floor; with a radius of 1 the four
    // fillets are added. The fillet between the side at y = 10 and the floor at z = 4 is then
    // found at y = 10.293, z = 4.293.
    Array<int> slot = {FaceAt(body, {45, 10, 8}), FaceAt(body, {65, 15, 8}), FaceAt(body, {45, 20, 8}),
                       FaceAt(body, {25, 15, 8})};
    if (radius > 0) {
      const double side = radius * (1 - std::sqrt(0.5));
      for (const Vec3& fillet : {Vec3{45, 10 + side, 0}, {65 - side, 15, 0}, {45, 20 - side, 0}, {25 + side, 15, 0}})
        slot.Add(FaceAt(body, fillet + Vec3{0, 0, 4 + side}));
    }
    Array<CloneFeatureData> found;
    part.Call(slot::FindGeometricCloneFeatures, slot, Array<int>{body}, 0, found);
    // The plate has just two slots, so the count includes the one that was handed over.
    EXPECT_EQ(2, found.GetSize()) << radius;
  }
}

// Its plates are as parallel as its places are exact, so that its bend is no corner between them.
TEST(InexactPlaces, LetAHemGetAnotherRadius) {
  Hosted hosted;
  InteractionHandle& part = hosted.part;
  // The sheet is 2 thick and bends back about {60, 3}: the outer arc has a radius of 3, the inner
  // one of 1. The lower plate lies between heights 0 and 2, the hem between 4 and 6.
  const int sheet = MakeInexact(MakeRoundedProfile(
      {{0, 0}, {60, 0, 1, 60, 3}, {60, 6}, {40, 6}, {40, 4}, {60, 4, -1, 60, 3}, {60, 2}, {0, 2}}, 40));
  const auto name = [&](const Vec3& inner, const Vec3& outer) {
    return part.Call(slot::MakePlate, 1, Array<int>{FaceAt(sheet, inner)}, Array<int>{FaceAt(sheet, outer)}, 2.0,
                     Array<int>(), 0);
  };
  const int level = name({30, 20, 2}, {30, 20, 0}), hem = name({50, 20, 4}, {50, 20, 6});
  // Both plates have to be named before they can be connected, and without the connector the rest
  // of the test would mean nothing, so it stops here.
  ASSERT_NE(0, part.Call(slot::MakeConnector, 2, level, hem, part.Call(slot::CreateConnectorOptions)));
  part.Call(slot::SetFindGeometricBlends, true);
  const int bend = part.Call(slot::CreateReference, FaceAt(sheet, {61, 20, 3}), 0);
  const int radius = part.Call(slot::CreateRelation, RelationTypeRadius, Array<int>{bend});
  // The inner face of the bend has a radius of 1 and the gap between the plates is 2. With 1.75
  // the gap has to become 3.5 while both plates stay parallel.
  part.Call(slot::RelationSetValue, radius, 1.75);
  EXPECT_EQ(UpdateStatusModelChanged, part.Call(slot::Update)) << part.Result();
}
