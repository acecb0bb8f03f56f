// A folded sheet that is cut across its bend, and a host that makes the bend anew after each step of an edit.

#include <gtest/gtest.h>

#include <cmath>
#include <filesystem>
#include <map>

#include "BendMaker.h"
#include "Hosted.h"
#include "LinearDrag.h"
#include "adaptors/BentPlate.h"
#include "adaptors/kernel/BXUtils.h"
#include "adaptors/kernel/KernelRecords.h"
#include "geometry/Dir.h"
#include "host/slots/Connector.h"
#include "host/slots/Interaction.h"
#include "host/slots/Mark.h"
#include "host/slots/Object.h"
#include "host/slots/Operation.h"
#include "host/slots/Plate.h"
#include "host/slots/QueryReferences.h"
#include "host/slots/Reference.h"
#include "host/slots/Selection.h"
#include "host/slots/SheetMetal.h"
#include "support/Files.h"

using namespace QOR;

namespace {

struct CutBend : Hosted, BentPlate {
  using BentPlate::body_, BentPlate::levelInner_, BentPlate::uprightInner_, BentPlate::joint_;

  CutBend() {
    BendMaker::body = body_;
    BendMaker::inner = {levelInner_, uprightInner_};
    BendMaker::outer = {levelOuter_, uprightOuter_};
    BendMaker::finish = [this] { EndBend(); };
    BendMaker::Attach(part);
    const std::vector<int> rims = {FaceAt(body_, {50, 0, 1}), FaceAt(body_, {104, 0, 30})};
    part.Call(slot::PlateAddBorderFaces, level_, Array<int>{rims[0]});
    part.Call(slot::PlateAddBorderFaces, upright_, Array<int>{rims[1]});
    part.Call(slot::ConnectorSetNeutralFactor, joint_, 0.4);
    for (const int rim : rims) cut.Add(part.Call(slot::CreateReference, rim, 0));
    wrapCut = part.Call(slot::CreateWrapCut, cut);
  }

  Array<int> cut;
  int wrapCut = 0;

 private:
  // Parts the ends of the bend from the rims of the plates, and makes it the host's feature.
  void EndBend() {
    using namespace VOVERAD019;
    BXUtils kernel;
    std::vector<int> faces = BendMaker::FindCylinders();
    std::vector<int> labels = {1, 2};
    GeometryDefinition bend;
    kernel.EntityGetGeometryDefinition(faces[0], bend);
    const QORBody body = QORBody::FromTag(body_);
    EXPECT_TRUE(body.ImprintPlane(kernel.PlaneCreate(bend.position, GetXAxisDir())));
    EXPECT_TRUE(body.ImprintPlane(kernel.PlaneCreate(bend.position, GetZAxisDir())));
    std::map<double, std::vector<int>> ends;  // by place along the bend
    for (const int face : kernel.FaceGetAdjacentFaceSet(faces[0])) {
      GeometryDefinition end;
      kernel.EntityGetGeometryDefinition(face, end);
      if (face != levelInner_ && face != uprightInner_) ends[std::round(1e4 * end.position.y)].push_back(face);
    }
    for (const auto& [place, parts] : ends) {
      if (parts.size() > 1) {
        KYMUtils::RemoveFacesFromPlate(kVersion, parts);
        EXPECT_EQ(0, kernel.TopolDeleteRedundant({kernel.FacesGetCommonEdge(parts[0], parts[1])}));
      }
      faces.push_back(kernel.EntityIsValid(parts[0]) ? parts[0] : parts[1]);
      labels.push_back(static_cast<int>(faces.size()));
    }
    // The rims on either side of one end lie in one plane: they are one under.
    std::vector<int> unders = {levelInner_, uprightInner_}, underLabels = {1, 2};
    for (const int end : {2, 3}) {
      for (const int rim : kernel.FaceGetAdjacentFaceSet(faces[end])) {
        if (!kernel.FaceIsPlanar(rim)) continue;
        unders.push_back(rim);
        underLabels.push_back(end + 1);
      }
    }
    FeatureMultipleBodyParameters parameters({body}, kVersion, 0, false, true);
    EXPECT_NE(0, KYMUtils::MakeFeature(parameters, {.topols = faces,
                                                    .labels = labels,
                                                    .canonicalTopols = 4,
                                                    .unders = unders,
                                                    .underLabels = underLabels,
                                                    .canonicalUnders = 4,
                                                    .type = KYM::FeatureType::Complex,
                                                    .identifier = 5}));
  }
};

}  // namespace

TEST(WrapCut, StaysWhileTheSheetIsDragged) {
  const double before = 12902.654825, wide = before / 40;
  const struct {
    const char* what;
    Vec3 face, way;
    double growth;  // of the body, for each step along the way
  } cases[] = {
      {"the upright", {103, 20, 30}, {1, 0, 0}, 80}, {"the level plate", {50, 20, 2}, {0, 0, 1}, -80},
      {"the far end", {0, 20, 1}, {-1, 0, 0}, 80},   {"the top", {104, 20, 60}, {0, 0, 1}, 80},
      {"the back", {50, 40, 1}, {0, 1, 0}, wide},    {"the cut", {50, 0, 1}, {0, -1, 0}, wide},
  };
  for (const auto& c : cases) {
    SCOPED_TRACE(c.what);
    CutBend sheet;
    InteractionHandle& part = sheet.part;
    ASSERT_NE(0, sheet.wrapCut) << part.Result();
    const int mark = part.Call(slot::CreateMark);
    const std::string original = Dump(sheet.body_, DumpWith::Labels);
    part.Call(slot::AddSelectedReference, part.Call(slot::CreateReference, FaceAt(sheet.body_, c.face), 0));
    ASSERT_TRUE(StartLinearDrag(part, c.way)) << part.Result();
    for (const double way : {1e-6, 20.0, -3.0, 5.0}) {
      EXPECT_EQ(UpdateStatusModelChanged, StepLinearDrag(part, way * c.way)) << way << ": " << part.Result();
      EXPECT_NEAR(before + c.growth * way, Volume(sheet.body_), 1e-6) << way;
      part.Call(slot::QueryWrapCutReferencesAreValid, sheet.cut);
      EXPECT_EQ(ResultTypeSuccess, part.Result()) << way;
    }
    part.Call(slot::OperationEnd);
    part.Call(slot::OperationClear);

    const std::string dragged = Dump(sheet.body_, DumpWith::Labels);
    const int after = part.Call(slot::CreateMark);
    for (int i = 0; i < 2; ++i) {
      part.Call(slot::RollToMark, mark);
      EXPECT_EQ(original, Dump(sheet.body_, DumpWith::Labels));
      part.Call(slot::RollToMark, after);
      EXPECT_EQ(dragged, Dump(sheet.body_, DumpWith::Labels));
    }
    const std::string path = TestFilePath("WrapCut.xml");
    part.Call(slot::DebugSaveToFile, path.c_str());
    const int copy = part.Call(slot::DebugCreateFromFile, kNewestVersion, path.c_str());
    std::filesystem::remove(path);
    ASSERT_NE(0, copy);
    InteractionHandle read = sheet.host.Adopt(copy);
    std::string differences;
    EXPECT_TRUE(part.Call(slot::DebugCompare, copy, InteractionCompareType{0}, &differences)) << differences;
    Array<int> cuts, cut;
    ASSERT_EQ(1, read.Call(slot::GetObjectsOfType, ObjectTypeWrapCut, &cuts));
    read.Call(slot::WrapCutGetCutFaceRefs, cuts[0], &cut);
    read.Call(slot::QueryWrapCutReferencesAreValid, cut);
    EXPECT_EQ(ResultTypeSuccess, read.Result());
  }
}
