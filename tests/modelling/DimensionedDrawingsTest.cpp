// Drawings with dimensions, which follow what the user pulls at and the values that he gives.

#include <gtest/gtest.h>

#include <vector>

#include "api/DrawnEdit.h"
#include "host/Operations.h"
#include "host/slots/Interaction.h"
#include "host/slots/Relation.h"

using namespace QOR;

namespace {

struct Held {
  RelationType type;
  std::vector<Vec3> places;  // corners, or places on edges
};

struct DimensionedEdit : DrawnEdit {
  using DrawnEdit::DrawnEdit;

  int At(const Vec3& place) {
    for (const int vertex : VOVERAD019::QORBody::FromTag(wire).GetVertices(Version{})) {
      const VOVERAD019::Vec end = VOVERAD019::BXUtils().VertexGetPosition(vertex);
      if (Distance(place, {end.x, end.y, end.z}) < 1e-6) return vertex;
    }
    return EdgeAt(wire, place);
  }

  int Relate(const Held& held) {
    Array<int> references;
    for (const Vec3& place : held.places) references.Add(part.Call(slot::CreateReference, At(place), 0));
    const int relation = part.Call(slot::CreateRelation, held.type, references);
    EXPECT_EQ(ResultTypeSuccess, part.Result());
    return relation;
  }

  UpdateStatus DragInPlane(const Vec3& place, const Vec3& step) {
    Select(At(place));
    const double origin[] = {0, 0, 0}, up[] = {0, 0, 1}, to[] = {step.x, step.y, step.z};
    part.Call(slot::OperationSetDragPlanar, origin, up, origin);
    if (!part.Call(slot::OperationConfigure)) return UpdateStatusNotSolved;
    part.Call(slot::OperationStart);
    part.Call(slot::OperationStepDragPlanar, to);
    return part.Call(slot::OperationUpdate);
  }

  UpdateStatus Drive(int relation, double value) {
    part.Call(slot::OperationSetDragRelationValue, relation);
    if (!part.Call(slot::OperationConfigure)) return UpdateStatusNotSolved;
    part.Call(slot::OperationStart);
    part.Call(slot::OperationStepDragRelationValue, relation, value);
    return part.Call(slot::OperationUpdate);
  }
};

int MakeRectangle() { return MakeWire(std::vector<Vec3>{{0, 0, 0}, {100, 0, 0}, {100, 60, 0}, {0, 60, 0}}, true); }
int MakeLine() { return MakeWire(std::vector<Vec3>{{0, 0, 0}, {100, 0, 0}}, false); }

}  // namespace

TEST(DimensionedDrawings, FollowADraggedCorner) {
  const auto makeL = [] {
    const std::vector<Vec3> corners = {{0, 0, 0}, {100, 0, 0}, {100, 40, 0}, {60, 40, 0}, {60, 60, 0}, {0, 60, 0}};
    return MakeWire(corners, true);
  };
  const auto makeTriangle = [] { return MakeWire(std::vector<Vec3>{{0, 0, 0}, {100, 0, 0}, {50, 60, 0}}, true); };
  const auto makeSplit = [] {
    return MakeWire(std::vector<Vec3>{{0, 0, 0}, {50, 0, 0}, {100, 0, 0}, {100, 60, 0}, {0, 60, 0}}, true);
  };
  const struct {
    const char* what;
    int (*draw)();
    Held held;
    Vec3 dragged, step;
  } cases[] = {
      {"width", MakeRectangle, {RelationTypeDistance, {{0, 30, 0}, {100, 30, 0}}}, {100, 60, 0}, {3, 2, 0}},
      {"width a bit", MakeRectangle, {RelationTypeDistance, {{0, 30, 0}, {100, 30, 0}}}, {100, 60, 0}, {.03, .02, 0}},
      {"L", makeL, {RelationTypeDistance, {{0, 30, 0}, {60, 50, 0}}}, {0, 0, 0}, {3, 2, 0}},
      {"triangle", makeTriangle, {RelationTypeLength, {{50, 0, 0}}}, {75, 30, 0}, {3, 2, 0}},
      {"line across", MakeLine, {RelationTypeDistance, {{0, 0, 0}, {100, 0, 0}}}, {100, 0, 0}, {0, 5, 0}},
      {"split", makeSplit, {RelationTypeCoincident, {{25, 0, 0}, {75, 0, 0}}}, {0, 0, 0}, {3, 2, 0}},
  };
  for (const auto& c : cases) {
    SCOPED_TRACE(c.what);
    DimensionedEdit edit(c.draw);
    const int relation = edit.Relate(c.held);
    const double before = edit.part.Call(slot::RelationGetValue, relation);
    const UpdateStatus status = edit.DragInPlane(c.dragged, c.step);
    EXPECT_EQ(UpdateStatusModelChanged, status) << edit.part.Result();
    if (status != UpdateStatusModelChanged) continue;
    edit.At(c.dragged + c.step);
    EXPECT_NEAR(before, edit.part.Call(slot::RelationGetValue, relation), 1e-6);
    if (getenv("DUMP")) printf("%s\n%s\n", c.what, Dump(edit.wire).c_str());
  }
}

TEST(DimensionedDrawings, TakeTheValuesGiven) {
  const struct {
    const char* what;
    int (*draw)();
    Held held;
    double value;
  } cases[] = {
      {"length of a line", MakeLine, {RelationTypeLength, {{50, 0, 0}}}, 120},
      {"ends of a line", MakeLine, {RelationTypeDistance, {{0, 0, 0}, {100, 0, 0}}}, 120},
  };
  for (const auto& c : cases) {
    SCOPED_TRACE(c.what);
    DimensionedEdit edit(c.draw);
    const int relation = edit.Relate(c.held);
    EXPECT_EQ(UpdateStatusModelChanged, edit.Drive(relation, c.value)) << edit.part.Result();
    if (getenv("DUMP")) printf("%s\n%s\n", c.what, Dump(edit.wire).c_str());
  }
}

TEST(DimensionedDrawings, TakeTheValuesSet) {
  DimensionedEdit edit(MakeRectangle);
  edit.Relate({RelationTypeFixed, {{0, 0, 0}}});
  edit.Relate({RelationTypeFixed, {{50, 0, 0}}});
  const int width = edit.Relate({RelationTypeDistance, {{0, 0, 0}, {100, 0, 0}}});
  edit.part.Call(slot::RelationSetValue, width, 120.0);
  EXPECT_EQ(UpdateStatusModelChanged, edit.part.Call(slot::Update)) << edit.part.Result();
  if (getenv("DUMP")) printf("%s\n", Dump(edit.wire).c_str());
}

TEST(DimensionedDrawings, GrowWithoutCrossing) {
  DimensionedEdit edit(MakeRectangle);
  edit.part.Call(slot::SetGeometricFindAlgorithm, GeometricFindAlgorithmEquivalenceClassBased);
  edit.part.Call(slot::SetAllowSelfIntersectingProfileBodies, false);
  EXPECT_EQ(UpdateStatusModelChanged, edit.Drag(EdgeAt(edit.wire, {100, 30, 0}), {10, 0, 0})) << edit.part.Result();
  ExpectEnds(edit.wire, {{0, 0, 0}, {110, 0, 0}, {110, 60, 0}, {0, 60, 0}});
}
