// A folded sheet that is cut across its bend, and a host that makes the bend anew after each step of an edit.

#include <gtest/gtest.h>

#include <cmath>
#include <filesystem>
#include <map>
#include <numbers>

#include "BendMaker.h"
#include "Hosted.h"
#include "LinearDrag.h"
#include "adaptors/kernel/BXUtils.h"
#include "adaptors/kernel/KernelRecords.h"
#include "adaptors/kernel/QORBody.h"
#include "adaptors/toolkit/FeatureMultipleBodyParameters.h"
#include "adaptors/toolkit/KYMUtils.h"
#include "adaptors/toolkit/ToolkitRecords.h"
#include "diagnostics/UnitAccess.h"
#include "geometry/Dir.h"
#include "host/slots/ConfigureOptions.h"
#include "host/slots/Connector.h"
#include "host/slots/EquivalenceClass.h"
#include "host/slots/Interaction.h"
#include "host/slots/Mark.h"
#include "host/slots/Object.h"
#include "host/slots/Operation.h"
#include "host/slots/Plate.h"
#include "host/slots/QueryReferences.h"
#include "host/slots/Reference.h"
#include "host/slots/Relation.h"
#include "host/slots/Selection.h"
#include "host/slots/SheetMetal.h"
#include "host/slots/Staging.h"
#include "host/slots/Stepping.h"
#include "support/Files.h"
#include "support/FoldedSheets.h"

using namespace QOR;

namespace {

// The sheet is 2 thick and 40 wide. The level plate runs to x = 100, the upright stands between x
// = 103 and 105 up to z = 60, and a cut from y = 15 to 25 crosses the bend between them. The
// members find the body and its faces first; the constructor then makes plates, joint, bend and
// wrap cut, in that order, as each builds on the one before.
struct SlottedBend : Hosted {
  SlottedBend() {
    using VOVERAD019::KYMUtils;
    std::array<int, 2> plates{};
    for (int i = 0; i < 2; ++i) {
      // The faces of each pair lie 2 apart, at z = 2 and 0 for the level plate and at x = 103 and
      // 105 for the upright, which is the offset stated here.
      VOVERAD019::QORBody::FromTag(body).MakeOffsetRelations(
          kNewestVersion, {{.first = {inner[i]}, .second = {outer[i]}, .offset = 2}}, 1e-6, 1e-6);
      plates[i] = KYMUtils::MakePlate(kNewestVersion, {inner[i]}, {outer[i]}, i + 1);
    }
    const double radius = 3;
    // The radius is that of the inner side. With the thickness of 2 the outer side gets 5, so the
    // axis lies at x = 100 and z = 5.
    const int joint =
        KYMUtils::MakeJoint(kNewestVersion, plates[0], plates[1], 9, &radius, KYM::JointAxis::InsidePlusOffset);
    part.Call(slot::ConnectorSetNeutralFactor, joint, 0.4);

    // These are shared by all fixtures, so only the sheet made last can be edited. They are set
    // before the bend maker is attached, and the callback keeps a pointer to this object, which
    // must therefore stay where it is.
    BendMaker::body = body;
    BendMaker::inner = inner;
    BendMaker::outer = outer;
    BendMaker::finish = [this] { EndBend(); };
    BendMaker::Attach(part);
    // Fills the cut in a fixed order: level wall and upright wall at y = 15, then the same two at
    // y = 25. Tests pick the walls of one side by these indices.
    for (const double y : {15, 25}) {
      const int walls[] = {FaceAt(body, {90, y, 1}), FaceAt(body, {104, y, 20})};
      for (int i = 0; i < 2; ++i) {
        part.Call(slot::PlateAddBorderFaces, plates[i], Array<int>{walls[i]});
        cut.Add(part.Call(slot::CreateReference, walls[i], 0));
      }
    }
    // Stays 0 if the cut is refused. The constructor does not check this, so a test that needs the
    // cut has to.
    wrapCut = part.Call(slot::CreateWrapCut, cut);
  }

  // Declared before the faces because their initialisers search this body.
  const int body = MakeSlottedBend();
  const std::array<int, 2> inner = {FaceAt(body, {50, 5, 2}), FaceAt(body, {103, 5, 50})};
  const std::array<int, 2> outer = {FaceAt(body, {50, 5, 0}), FaceAt(body, {105, 5, 50})};
  Array<int> cut;
  int wrapCut = 0;

 private:
  // Parts the ends of the bend from the rims of the plates, and makes it the host's feature.
  void EndBend() {
    using namespace VOVERAD019;
    BXUtils kernel;
    const QORBody ofBend = QORBody::FromTag(body);
    // The labels assume four cylinders with the two of the inner side first, since the neighbours
    // of the first two are compared with the inner faces below.
    std::vector<int> faces = BendMaker::FindCylinders(), labels = {1, 1, 2, 2};
    GeometryDefinition bend;
    kernel.EntityGetGeometryDefinition(faces[0], bend);
    // Both planes pass through the axis of the bend, at first x = 100 and z = 5. These are the
    // places where the bend runs into the plates, so the imprints divide the side faces there.
    EXPECT_TRUE(ofBend.ImprintPlane(kernel.PlaneCreate(bend.position, GetXAxisDir())));
    EXPECT_TRUE(ofBend.ImprintPlane(kernel.PlaneCreate(bend.position, GetZAxisDir())));
    // Rounding to a ten-thousandth lets pieces of one end meet under one key despite small
    // numerical differences; y = 15 becomes 150000. The map also sorts the ends, which makes their
    // labels follow their place along the bend.
    std::map<double, std::vector<int>> ends;  // by place along the bend
    for (const int cylinder : {faces[0], faces[1]}) {
      for (const int face : kernel.FaceGetAdjacentFaceSet(cylinder)) {
        GeometryDefinition end;
        kernel.EntityGetGeometryDefinition(face, end);
        if (!std::ranges::count(inner, face)) ends[std::round(1e4 * end.position.y)].push_back(face);
      }
    }
    // The rims on either side of one end lie in one plane: they are one under.
    std::vector<int> unders = {inner[0], inner[1]}, underLabels = {1, 2};
    // Continues after the two labels of the cylinders. With ends at y = 0, 15, 25 and 40 the
    // labels run to 6, and that last value serves as the count of both the faces and the unders.
    int label = 2;
    for (const auto& [place, parts] : ends) {
      // An end may be in two pieces with an edge between them. They are taken off their plates and
      // then joined by deleting that edge.
      if (parts.size() > 1) {
        KYMUtils::RemoveFacesFromPlate(kNewestVersion, parts);
        EXPECT_EQ(0, kernel.TopolDeleteRedundant({kernel.FacesGetCommonEdge(parts[0], parts[1])}));
      }
      // Joining leaves one of the two pieces alive, and it can be either, so the kernel is asked
      // which.
      faces.push_back(kernel.EntityIsValid(parts[0]) ? parts[0] : parts[1]);
      labels.push_back(++label);
      // Besides the rims, the cylinders border on an end too; they are skipped because they are
      // not planar.
      for (const int rim : kernel.FaceGetAdjacentFaceSet(faces.back())) {
        if (!kernel.FaceIsPlanar(rim)) continue;
        unders.push_back(rim);
        underLabels.push_back(label);
      }
    }
    FeatureMultipleBodyParameters parameters({ofBend}, kNewestVersion, 0, false, true);
    EXPECT_NE(0, KYMUtils::MakeFeature(parameters, {.topols = faces,
                                                    .labels = labels,
                                                    .canonicalTopols = label,
                                                    .unders = unders,
                                                    .underLabels = underLabels,
                                                    .canonicalUnders = label,
                                                    .type = KYM::FeatureType::Complex,
                                                    .identifier = 5}));
  }
};

}  // namespace

TEST(WrapCut, StaysWhileTheSheetIsDragged) {
  // The area of the bend in cross section: a quarter of the ring between the radii 3 and 5, so (25
  // - 9) * pi / 4.
  const double bend = 4 * std::numbers::pi;
  const struct {
    const char* what;
    Vec3 face, way;
    // The front, for example, adds the whole cross section: 2 * 100 for the level plate, 2 * 55
    // for the upright and the bend. A wall of the cut removes 2 * 20 + 2 * 25 and the bend. Moving
    // the upright adds 2 * 30, because the cut takes 10 of the width of 40.
    double growth;  // of the body, for each step along the way
  } cases[] = {
      {"the upright", {103, 5, 50}, {1, 0, 0}, 60},         {"the level plate", {50, 5, 2}, {0, 0, 1}, -60},
      {"the far end", {0, 20, 1}, {-1, 0, 0}, 80},          {"the top", {104, 20, 60}, {0, 0, 1}, 80},
      {"the front", {50, 0, 1}, {0, -1, 0}, 310 + bend},    {"the cut", {90, 15, 1}, {0, -1, 0}, -90 - bend},
      {"the end of the cut", {80, 20, 1}, {-1, 0, 0}, -20},
  };
  for (const auto& c : cases) {
    SCOPED_TRACE(c.what);
    SlottedBend sheet;
    InteractionHandle& part = sheet.part;
    ASSERT_NE(0, sheet.wrapCut) << part.Result();
    const double before = Volume(sheet.body);
    const int mark = part.Call(slot::CreateMark);
    const std::string original = Dump(sheet.body, DumpWith::Labels);
    part.Call(slot::AddSelectedReference, part.Call(slot::CreateReference, FaceAt(sheet.body, c.face), 0));
    ASSERT_TRUE(StartLinearDrag(part, c.way)) << part.Result();
    // Each distance is measured from the start of the drag and not from the step before, as the
    // expected volume shows. The tiny first step must already count as a change, and -3 goes back
    // past the start.
    for (const double way : {1e-6, 10.0, -3.0, 5.0}) {
      EXPECT_EQ(UpdateStatusModelChanged, StepLinearDrag(part, way * c.way)) << way << ": " << part.Result();
      EXPECT_NEAR(before + c.growth * way, Volume(sheet.body), 1e-6) << way;
      // The answer is read from the result of the interaction, as the call itself returns nothing
      // that is used here.
      part.Call(slot::QueryWrapCutReferencesAreValid, sheet.cut);
      EXPECT_EQ(ResultTypeSuccess, part.Result()) << way;
    }
    part.Call(slot::OperationEnd);
    part.Call(slot::OperationClear);

    const std::string dragged = Dump(sheet.body, DumpWith::Labels);
    const int after = part.Call(slot::CreateMark);
    // The second round shows that going back and forth again does not wear the states out.
    for (int i = 0; i < 2; ++i) {
      part.Call(slot::RollToMark, mark);
      EXPECT_EQ(original, Dump(sheet.body, DumpWith::Labels));
      part.Call(slot::RollToMark, after);
      EXPECT_EQ(dragged, Dump(sheet.body, DumpWith::Labels));
    }
    const std::string path = TestFilePath("WrapCut.xml");
    part.Call(slot::DebugSaveToFile, path.c_str());
    const int copy = part.Call(slot::DebugCreateFromFile, kNewestVersion, path.c_str());
    // Removed before the check, so that no file stays behind when reading fails.
    std::filesystem::remove(path);
    ASSERT_NE(0, copy);
    InteractionHandle read = sheet.host.Adopt(copy);
    std::string differences;
    EXPECT_TRUE(part.Call(slot::DebugCompare, copy, InteractionCompareType{0}, &differences)) << differences;
    Array<int> cuts, cut;
    ASSERT_EQ(1, read.Call(slot::GetObjectsOfType, ObjectTypeWrapCut, &cuts));
    // The copy is asked for its own cut, since the tags held by the fixture belong to the first
    // interaction.
    read.Call(slot::WrapCutGetCutFaceRefs, cuts[0], &cut);
    read.Call(slot::QueryWrapCutReferencesAreValid, cut);
    EXPECT_EQ(ResultTypeSuccess, read.Result());
  }
}

// A host may say that the walls on one side of the cut are one, and drive the width between both sides.
TEST(WrapCut, GetsWiderBetweenClassesOfItsWalls) {
  for (const auto algorithm : {ConfigureAlgorithm1, ConfigureAlgorithm2}) {
    SlottedBend sheet;
    InteractionHandle& part = sheet.part;
    part.Call(slot::SetConfigureAlgorithm, algorithm);
    Array<int> heads;
    // Indices 0 and 1 are the walls at y = 15, 2 and 3 those at y = 25, in the order in which the
    // fixture added them.
    for (const int side : {0, 2}) {
      const Array<int> walls = {sheet.cut[side], sheet.cut[side + 1]};
      const int wall = part.Call(slot::CreateEquivalenceClass, EquivalenceClassTypeIdentical, walls, nullptr);
      // The head stands for its whole class in the relation, so one distance drives all four
      // walls.
      heads.Add(part.Call(slot::EquivalenceClassCreateHeadReference, wall));
    }
    const int width = part.Call(slot::CreateRelation, RelationTypeDistance, heads);
    ASSERT_EQ(ResultTypeSuccess, part.Result()) << algorithm;
    const double before = Volume(sheet.body);
    part.Call(slot::OperationSetDragRelationValue, width);
    ASSERT_TRUE(part.Call(slot::OperationConfigure)) << part.Result();
    part.Call(slot::OperationStart);
    part.Call(slot::OperationStepDragRelationValue, width, 14.0);
    EXPECT_EQ(UpdateStatusModelChanged, part.Call(slot::OperationUpdate)) << part.Result();
    // The cut goes from 10 to 14 wide. Each unit of width costs 2 * (20 + 25) = 90 on the plates
    // and 4 pi in the bend, four times over.
    EXPECT_NEAR(before - 4 * (90 + 4 * std::numbers::pi), Volume(sheet.body), 1e-6) << algorithm;
  }
}

// Its ends lie on either plate. In the flat sheet they keep their distance, unless one of them is dragged.
TEST(WrapCut, MovesWithItsBendInOnePiece) {
  const Vec3 end{80, 20, 1}, upperEnd{104, 20, 30};
  // The last two columns say where the ends are to be found after a drag by 4. Pulling the
  // upright, for instance, takes the lower end from x = 80 to 84, which keeps its distance of 20
  // from the bend.
  const struct {
    const char* what;
    Vec3 face, way, end, upperEnd;
  } cases[] = {
      {"the upright", {103, 5, 50}, {4, 0, 0}, {84, 20, 1}, {108, 20, 30}},
      {"the level plate", {50, 5, 2}, {0, 0, 4}, {80, 20, 5}, {104, 20, 34}},
      {"the front", {50, 0, 1}, {0, -4, 0}, end, upperEnd},
      {"an end", end, {4, 0, 0}, {84, 20, 1}, upperEnd},
      {"the upper end", upperEnd, {0, 0, 4}, end, {104, 20, 34}},
  };
  for (const auto& c : cases) {
    SCOPED_TRACE(c.what);
    SlottedBend sheet;
    InteractionHandle& part = sheet.part;
    part.Call(slot::SetConfigureAlgorithm, ConfigureAlgorithm2);
    // The cut of the fixture consists of the four walls alone. It makes way for one that includes
    // both ends.
    part.Call(slot::DestroyObject, sheet.wrapCut);
    const int ends[] = {FaceAt(sheet.body, end), FaceAt(sheet.body, upperEnd)};
    for (int i = 0; i < 2; ++i) {
      // Each end goes to the plate it lies on, which is looked up through the inner face with the
      // same index.
      part.Call(slot::PlateAddBorderFaces, part.Call(slot::FaceGetPlate, sheet.inner[i]), Array<int>{ends[i]});
      sheet.cut.Add(part.Call(slot::CreateReference, ends[i], 0));
    }
    ASSERT_NE(0, part.Call(slot::CreateWrapCut, sheet.cut)) << part.Result();
    part.Call(slot::AddSelectedReference, part.Call(slot::CreateReference, FaceAt(sheet.body, c.face), 0));
    ASSERT_TRUE(StartLinearDrag(part, c.way)) << part.Result();
    EXPECT_EQ(UpdateStatusModelChanged, StepLinearDrag(part, c.way)) << part.Result();
    // Compares tags, so it must be the very same face that is found at the new place, not one made
    // anew there.
    EXPECT_EQ(ends[0], FaceAt(sheet.body, c.end));
    EXPECT_EQ(ends[1], FaceAt(sheet.body, c.upperEnd));

    // As long as the edit lasts, a test harness reads which faces stay at the bend.
    part.Call(slot::OperationEnd);
    std::map<int, bool> kept;
    EXPECT_EQ(0, VOVERAD019::UnitAccess::GetRigidIfPossibleWrapCutFaces(part.Tag(), kept));
  }
}
