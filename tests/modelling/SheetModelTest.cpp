// Folded sheets, sections and drawings of one model, edited one after the other.

#include <gtest/gtest.h>

#include <filesystem>
#include <functional>

#include "adaptors/BentPlate.h"
#include "adaptors/CornerSheet.h"
#include "api/Hosted.h"
#include "api/LinearDrag.h"
#include "host/Geometry.h"
#include "host/slots/Bend.h"
#include "host/slots/Geometry.h"
#include "host/slots/Interaction.h"
#include "host/slots/Mark.h"
#include "host/slots/Part.h"
#include "host/slots/Plate.h"
#include "host/slots/Profile.h"
#include "host/slots/Section.h"
#include "host/slots/Selection.h"
#include "host/slots/SheetMetal.h"
#include "support/Files.h"

using namespace QOR;

namespace {

// One part holds a drilled plate with a section through it, a bent plate, a flanged sheet with a
// corner, a drawing and a sketch. The edit methods change one of them at a time, Look turns the
// state into text, and ExpectSaved sends it through a file and compares.
struct SheetModel : Hosted {
  struct Bent : BentPlate {
    using BentPlate::body_, BentPlate::joint_, BentPlate::level_, BentPlate::uprightOuter_;
  };
  struct Folded : CornerSheet {
    using CornerSheet::a_, CornerSheet::b_, CornerSheet::base_, CornerSheet::body_, CornerSheet::endOfA_,
        CornerSheet::endOfB_, CornerSheet::topOfA_, CornerSheet::topOfB_;
  };

  SheetModel() {
    const double origin[] = {0, 0, 0}, z[] = {0, 0, 1}, x[] = {1, 0, 0};
    Double4x4 place;
    for (int i = 0; i < 4; ++i) place.m[i][i] = 1;
    instance = part.Call(slot::CreateInstance, plate, place);
    // The plane x = 30 runs through the axis of the hole at (30, 30) with radius 5, so the section
    // opens the hole from y = 25 to y = 35.
    const int plane = Refer(part.Call(slot::CreatePlane, PlaneData{{30, 0, 0}, {1, 0, 0}}));
    section = part.Call(slot::CreateSection, plane);
    EXPECT_TRUE(part.Call(slot::SectionGenerateGeometry, section, instance, cut, nullptr, nullptr));
    EXPECT_NE(0, part.Call(slot::CreateProfile, Array<int>{drawing}, origin, z, x));
    EXPECT_NE(0, part.Call(slot::CreateThreeDSketch, Array<int>{sketch}));

    const int onBase = Refer(folded.base_.inner);
    const Array<Array<int>> columns{{Refer(folded.a_.inner)}, {Refer(folded.b_.inner)}};
    const Array<Array<int>> tops{{Refer(folded.topOfA_)}, {Refer(folded.topOfB_)}};
    EXPECT_NE(0, part.Call(slot::CreateContourFlange, columns, tops, Array<int>{onBase}, true));
    corner = part.Call(slot::CreateCorner, Array<Array<int>>{{folded.endOfA_}}, Array<Array<int>>{{folded.endOfB_}},
                       onBase, onBase, CornerTypeFixedGapSize);
    part.Call(slot::CornerSetGapSize, corner, 18 * std::sqrt(0.5));
    EXPECT_EQ(ResultTypeSuccess, part.Result());
  }

  int Refer(int entity) { return part.Call(slot::CreateReference, entity, 0); }
  // The entity has to be selected first, because the drag is started without naming it. One step
  // then covers the whole way.
  void Drag(int entity, const Vec3& way) {
    part.Call(slot::AddSelectedReference, Refer(entity));
    ASSERT_TRUE(StartLinearDrag(part, way)) << part.Result();
    EXPECT_EQ(UpdateStatusModelChanged, StepLinearDrag(part, way)) << part.Result();
    End();
  }
  void Thicken(int body, double thickness) {
    part.Call(slot::OperationSetChangeSheetMetalThicknessValues, Array<int>{body}, Array<double>{thickness}, 0);
    Update();
  }
  // The gap goes from 18 to 17 times the root of a half, about 12.73 to 12.02. The corner gets its
  // new size before the edit is staged for Update to run.
  void CloseCorner() {
    part.Call(slot::CornerSetGapSize, corner, 17 * std::sqrt(0.5));
    part.Call(slot::OperationSetEditCorners, Array<int>{corner}, 0);
    Update();
  }
  void Update() {
    ASSERT_TRUE(part.Call(slot::OperationConfigure)) << part.Result();
    part.Call(slot::OperationStart);
    EXPECT_EQ(UpdateStatusModelChanged, part.Call(slot::OperationUpdate)) << part.Result();
    End();
  }
  // Drops the operation and the selection too, so that the next edit starts with neither.
  void End() {
    part.Call(slot::OperationEnd);
    part.Call(slot::OperationClear);
    part.Call(slot::ClearSelections);
  }

  // The tags of the section's edges are added to the dumps, so a rollback must bring back the same
  // edges and not only equal shapes.
  std::string Look() {
    std::string all;
    for (const int body : {plate, bent.body_, folded.body_, drawing, sketch}) all += Dump(body, DumpWith::Labels);
    Array<int> sources, edges;
    int made = 0;
    part.Call(slot::SectionGetMapping, section, instance, made, &sources, &edges);
    for (const int edge : edges) all += std::to_string(edge) + " ";
    return all;
  }
  void ExpectSaved() {
    const std::string path = TestFilePath("SheetModelTest.xml");
    part.Call(slot::DebugSaveToFile, path.c_str());
    EXPECT_EQ(ResultTypeSuccess, part.Result());
    const int tag = part.Call(slot::DebugCreateFromFile, kNewestVersion, path.c_str());
    // Removed before the tag is checked, so a failed load leaves no file behind.
    std::filesystem::remove(path);
    ASSERT_NE(0, tag);
    const InteractionHandle copy = host.Adopt(tag);
    std::string differences;
    EXPECT_TRUE(part.Call(slot::DebugCompare, tag, InteractionCompareType{0}, &differences)) << differences;
  }

  // Members are initialised in this order and before the constructor body, which already needs
  // plate and folded.
  const int plate = MakePlate({.holes = {{30, 30, 5}}});
  const int drawing = MakeWire(std::vector<Vec3>{{0, 0, 0}, {100, 0, 0}, {100, 60, 0}, {0, 60, 0}}, true);
  const int sketch = MakeWire(std::vector<Vec3>{{0, 0, 9}, {100, 0, 9}, {100, 60, 9}, {0, 60, 9}}, true);
  const Bent bent;
  const Folded folded;
  int section = 0, instance = 0, cut = 0, corner = 0;
};

}  // namespace

TEST(SheetModels, GoThroughAllTheirEditsBackAndForth) {
  SheetModel model;
  const std::vector<std::pair<const char*, std::function<void()>>> edits = {
      {"a face that a section cuts",
       [&] {
         model.Drag(TopFace(model.plate), {0, 0, 5});
       }},
      {"a hole that leaves the section",
       [&] {
         // The point is on the wall of the hole, 5 from its axis at x = 30. The axis goes to x =
         // 50, so the hole then spans 45 to 55 and the plane x = 30 misses it.
         model.Drag(FaceAt(model.plate, {35, 30, 10}), {20, 0, 0});
       }},
      {"a plate",
       [&] {
         model.Drag(model.bent.uprightOuter_, {10, 0, 0});
       }},
      {"a thickness", [&] { model.Thicken(model.bent.body_, 3); }},
      {"a column of a flange",
       [&] {
         model.Drag(model.folded.a_.inner, {3, 0, 0});
       }},
      {"the gap of a corner", [&] { model.CloseCorner(); }},
      {"an edge of a drawing",
       [&] {
         model.Drag(EdgeAt(model.drawing, {100, 30, 0}), {5, 0, 0});
       }},
      {"an edge of a sketch",
       [&] {
         model.Drag(EdgeAt(model.sketch, {100, 30, 9}), {5, 0, 0});
       }},
  };
  // marks[n] and looks[n] belong to the state after n edits, so both start with the untouched
  // model and end one longer than edits.
  std::vector<int> marks = {model.part.Call(slot::CreateMark)};
  std::vector<std::string> looks = {model.Look()};
  model.ExpectSaved();
  for (const auto& [what, edit] : edits) {
    SCOPED_TRACE(what);
    edit();
    marks.push_back(model.part.Call(slot::CreateMark));
    looks.push_back(model.Look());
    // For an edit without a visible effect, the rollback check below would prove nothing.
    EXPECT_TRUE(looks[looks.size() - 2] != looks.back());
  }
  model.ExpectSaved();
  const int last = static_cast<int>(edits.size());
  // With 8 edits, place runs from 7 down to 0 and then from 1 up to 8. On the way back, state n is
  // the one before edits[n]; on the way forward it is the one after edits[n - 1], hence the two
  // indices in the message.
  for (int i = 1; i <= 2 * last; ++i) {
    const int place = std::abs(last - i);
    model.part.Call(slot::RollToMark, marks[place]);
    EXPECT_EQ(looks[place], model.Look())
        << (i <= last ? "back to before " : "on to after ") << edits[i <= last ? place : place - 1].first;
  }
  model.ExpectSaved();
}
