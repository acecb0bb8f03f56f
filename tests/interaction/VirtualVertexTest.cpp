/*
 * Checks virtual vertices, the points where edges or faces would meet had a chamfer or fillet not
 * cut their corner away. The earlier tests call the calculations of VirtualVertexFoundation
 * directly on kernel tags. The later ones share a fixture that makes VirtualVertex objects from
 * face references and a kernel point, then follow them through lookup, loss of references or
 * point, rolls between marks and XML. The blocks reach from (0, 0, 0) to (100, 60, 20).
 */
#include <gtest/gtest.h>

#include "adaptors/kernel/BXUtils.h"
#include "diagnostics/SnapshotXMLIO.h"
#include "geometry/Tolerances.h"
#include "interaction/NonPersistentObjectManager.h"
#include "interaction/Reference.h"
#include "interaction/TagManager.h"
#include "interaction/geometry/VirtualVertex.h"
#include "interaction/geometry/VirtualVertexFoundation.h"
#include "relations/records/PivotVertexData.h"
#include "support/Interaction.h"
#include "support/Kernel.h"

using namespace VOVERAD019;

TEST(VirtualVertices, StandWhereEdgesWouldMeet) {
  const KernelSession session;
  const int body = MakeChamferBlock(4);  // cuts off the edge x = 100, z = 20
  const int top = EdgeAt(body, {50, 0, 20});
  const int right = EdgeAt(body, {100, 0, 10});
  // The chamfer ends the top edge at x = 96 and the right one at z = 16; carried on, both reach
  // (100, 0, 20). The hint picks the end to extend: (1, 0, 19) is next to the x = 0 end of the top
  // edge, and going on from there leads away from the crossing. A zero hint makes no such choice.
  const struct {
    const char* what;
    int first, second;
    Vec hint;
    bool isExpected;
  } cases[] = {
      {"beyond both", top, right, {99, 0, 19}, true},
      {"anywhere", top, right, {}, true},
      {"beyond the other end of one", top, right, {1, 0, 19}, false},
      {"parallel edges", top, EdgeAt(body, {50, 60, 20}), {99, 0, 19}, false},
      {"a face", top, TopFace(body), {99, 0, 19}, false},
  };
  for (const auto& c : cases) {
    Vec position;
    EXPECT_EQ(c.isExpected,
              VirtualVertexFoundation::s_computeEdgeEdgeVirtualIntersection(c.first, c.second, c.hint, position))
        << c.what;
    EXPECT_TRUE(ArePositionsCoincident(c.isExpected ? Vec{100, 0, 20} : Vec(), position)) << c.what;
  }
}

TEST(VirtualVertices, StandWhereFacesWouldMeet) {
  const LiveInteraction interaction;
  const int body = MakeFilletBlock(5);  // rounds the edge x = 100, z = 20
  const int top = TopFace(body), right = FaceAt(body, {100, 30, 10});
  const int front = FaceAt(body, {50, 0, 10}), back = FaceAt(body, {50, 60, 10});
  // The planes z = 20, x = 100 and y = 0 share one point, so a distant hint changes nothing. Two
  // planes share a whole line; the hint then settles the place on it, here y = 0, and the result
  // is flagged as under-defined. Front and back are parallel, so a third face cannot help.
  const struct {
    const char* what;
    std::vector<int> faces;
    Vec hint;
    bool isExpected, isUnderDefined;
  } cases[] = {
      {"a corner", {top, right, front}, {99, 1, 19}, true, false},
      {"a corner, from afar", {top, right, front}, {-9000, 1, 19000}, true, false},
      {"an edge", {top, right}, {99, 0, 19}, true, true},
      {"parallel faces", {front, back, top}, {99, 1, 19}, false, false},
  };
  for (const auto& c : cases) {
    PivotVertexData pivot;
    bool isUnderDefined = false;
    EXPECT_EQ(c.isExpected, VirtualVertexFoundation::s_makeVirtualVertexData(interaction, c.faces, c.hint, pivot,
                                                                             isUnderDefined, true))
        << c.what;
    EXPECT_EQ(c.isUnderDefined, isUnderDefined) << c.what;
    // Unlike the edge calculation, a refusal here leaves the hint itself as the position.
    EXPECT_TRUE(ArePositionsCoincident(c.isExpected ? Vec{100, 0, 20} : c.hint, pivot.position)) << c.what;
  }
}

TEST(VirtualVertices, AnEdgeGoesOnBeyondItsNearerEnd) {
  const KernelSession session;
  const int body = MakeBlock();
  BXUtils kernel;
  // Edges run with their curves or against them; the piece beyond an end never holds the other one.
  for (const Vec3& middle : {Vec3{50, 0, 20}, Vec3{50, 60, 20}, Vec3{50, 0, 0}, Vec3{50, 60, 0}}) {
    const int edge = EdgeAt(body, middle);
    const int curve = kernel.EdgeGetCurve(edge);
    // Both places lie 10 past an end of the edge, which spans x = 0 to 100, and so ask for the
    // piece on that side.
    for (const double x : {-10.0, 110.0}) {
      Interval interval;
      ASSERT_TRUE(VirtualVertexFoundation::s_getEdgeExtensionInterval(edge, {x, middle.y, middle.z}, interval));
      double beyond = 0;
      double inside = 0;
      ASSERT_TRUE(kernel.CurveParameteriseVector(curve, {x, middle.y, middle.z}, &beyond));
      ASSERT_TRUE(kernel.CurveParameteriseVector(curve, {middle.x, middle.y, middle.z}, &inside));
      // The interval is in curve parameters with low below high, even where the curve runs towards
      // falling x and 110 has a lower parameter than the middle.
      EXPECT_TRUE(interval.low < beyond && beyond < interval.high) << x;
      EXPECT_FALSE(interval.low < inside && inside < interval.high) << x;
    }
  }
}

TEST(VirtualVertices, PivotsOfAFaceComeFarthestFirst) {
  const KernelSession session;
  const int body = MakeBlock();
  const int corner = VertexAt(body, {0, 0, 20});
  std::vector<PivotVertexData> pivots;
  ASSERT_TRUE(VirtualVertexFoundation::s_findExisitingPivotPoints(corner, TopFace(body), pivots));
  ASSERT_EQ(3u, pivots.size()) << "without the corner itself";
  // Distances count from the corner passed in: about 116.6 across the diagonal, then 100 and 60
  // along the sides.
  EXPECT_NEAR(std::hypot(100, 60), pivots[0].distance, 1e-8);
  EXPECT_NEAR(100, pivots[1].distance, 1e-8);
  EXPECT_NEAR(60, pivots[2].distance, 1e-8);
  EXPECT_EQ(VertexAt(body, {100, 60, 20}), pivots[0].vertex);
  EXPECT_EQ(3u, pivots[0].definingEntities.size());
  EXPECT_FALSE(pivots[0].isVirtual);
}

namespace {

// Member order matters: ReferTo needs interaction_ and body_ when the three references are
// initialised, and members are initialised in the order of their declaration. Each call of Make
// brings its own kernel point.
class VirtualVertexLife : public testing::Test {
 protected:
  VirtualVertex* Make(const std::vector<Reference*>& references, const Vec& position) {
    return VirtualVertex::CreateForEntity(interaction_, references, kernel_.PointCreate(position, &body_));
  }
  Reference* ReferTo(const Vec3& point) { return Reference::Create(interaction_, FaceAt(body_.tag(), point), nullptr); }

  const LiveInteraction interaction_;
  BXUtils kernel_;
  const QORBody body_ = QORBody::FromTag(MakeChamferBlock(4));
  Reference* const top_ = ReferTo({50, 30, 20});
  Reference* const right_ = ReferTo({100, 30, 10});
  Reference* const front_ = ReferTo({50, 0, 10});
};

}  // namespace

TEST_F(VirtualVertexLife, IsFoundByWhatDefinesIt) {
  VirtualVertex* const corner = Make({top_, right_, front_}, {100, 0, 20});
  VirtualVertex* const other = Make({top_, right_}, {100, 60, 20});
  const Vec farCorner{100, 60, 20};
  const Vec elsewhere{0, 0, 20};
  // Some of a vertex's references are enough to find it. Where several vertices fit, the first one
  // made wins, unless a position is given, which must then match too. One fitting reference beside
  // a stranger does not do, and an empty query finds nothing.
  EXPECT_EQ(corner, interaction_->FindCommonVirtualVertex({top_, front_}));
  EXPECT_EQ(corner, interaction_->FindCommonVirtualVertex({top_, right_})) << "the first one made";
  EXPECT_EQ(other, interaction_->FindCommonVirtualVertex({top_, right_}, &farCorner));
  EXPECT_EQ(nullptr, interaction_->FindCommonVirtualVertex({top_, right_}, &elsewhere));
  EXPECT_EQ(nullptr, interaction_->FindCommonVirtualVertex({top_, ReferTo({0, 30, 10})}));
  EXPECT_EQ(nullptr, interaction_->FindCommonVirtualVertex({}));

  std::vector<VirtualVertex*> users;
  EXPECT_TRUE(
      VirtualVertex::FindVirtualVertexPointReferences(interaction_, corner->GetVirtualPointEntityTag(), &users));
  EXPECT_EQ(std::vector{corner}, users);
  EXPECT_FALSE(VirtualVertex::FindVirtualVertexPointReferences(interaction_, top_->GetEntityTag()));
}

TEST_F(VirtualVertexLife, LosesReferencesOneByOne) {
  // top_ is given twice, and one RemoveReference has to take out both entries, leaving right_ at
  // index 0.
  VirtualVertex* const vertex = Make({top_, right_, top_}, {100, 0, 20});
  const int point = vertex->GetVirtualPointEntityTag();
  vertex->RemoveReference(top_);
  EXPECT_EQ(std::vector{right_}, vertex->GetDefiningReferenceArray()) << "wherever it stood";
  EXPECT_EQ(nullptr, vertex->GetDefiningReference(1));
  EXPECT_EQ(nullptr, vertex->GetDefiningReference(-1));
  EXPECT_TRUE(kernel_.EntityIsValid(point));

  // The kernel point goes with its reference, but the vertex outlives both and answers with tag 0
  // and a zero position.
  vertex->GetPointReference()->Destroy();
  EXPECT_FALSE(kernel_.EntityIsValid(point));
  EXPECT_EQ(0, vertex->GetVirtualPointEntityTag());
  EXPECT_TRUE(vertex->GetVirtualPointPosition().IsZero());
}

TEST_F(VirtualVertexLife, CanLoseItsPointDuringAFind) {
  NonPersistentObjectManager& found = interaction_->GetNonPersistentObjectManager();
  for (const bool isPointCopied : {true, false}) {
    VirtualVertex* const vertex = Make({top_, right_}, {100, 0, 20});
    found.AddPreFindObject(vertex);
    if (isPointCopied) found.AddPreFindObject(vertex->GetPointReference());
    // The point goes after the vertex was registered and before Clear(true), which must not bring
    // back a reference to it, whether or not that reference was registered as well.
    vertex->GetPointReference()->Destroy();
    found.Clear(true);
    EXPECT_EQ(nullptr, vertex->GetPointReference()) << isPointCopied;
  }
}

TEST_F(VirtualVertexLife, RollsWithItsPoint) {
  const int before = interaction_->CreateMark();
  VirtualVertex* const vertex = Make({top_, right_}, {100, 0, 20});
  const int tag = vertex->GetTag();
  const int point = vertex->GetVirtualPointEntityTag();
  const int made = interaction_->CreateMark();
  vertex->Destroy();
  EXPECT_FALSE(kernel_.EntityIsValid(point));
  EXPECT_EQ(0, top_->GetObjectCount());
  interaction_->CreateMark();

  ASSERT_TRUE(interaction_->RollToMark(made));
  // The roll has to revive the same object at its old address, since the pointer held here is used
  // again afterwards.
  EXPECT_EQ(vertex, interaction_->GetTagManager()->FindVirtualVertexFromTag(tag));
  EXPECT_TRUE(ArePositionsCoincident({100, 0, 20}, vertex->GetVirtualPointPosition()));
  EXPECT_EQ(1, top_->GetObjectCount());
  ASSERT_TRUE(interaction_->RollToMark(before));
  EXPECT_TRUE(interaction_->GetVirtualVertices().empty());
  EXPECT_FALSE(kernel_.EntityIsValid(point));
}

TEST_F(VirtualVertexLife, ComesBackFromAFile) {
  VirtualVertex* const vertex = Make({top_, right_}, {100, 0, 20});
  SnapshotXMLIO writer("R", false, false);
  ASSERT_TRUE(vertex->DoIO(writer));
  std::string text;
  writer.GetCurrentElementText(text);
  const auto read = [this](const std::string& content) {
    SnapshotXMLIO reader("R", false, false);
    EXPECT_TRUE(reader.LoadNodeFromString(content.c_str(), "R") && reader.BeginElement("R"));
    return VirtualVertex::CreateFromXML(interaction_, reader);
  };
  VirtualVertex* const copy = read(text);
  ASSERT_NE(nullptr, copy);
  EXPECT_EQ(vertex->GetDefiningReferenceArray(), copy->GetDefiningReferenceArray());
  EXPECT_EQ(vertex->GetPointReference(), copy->GetPointReference());
  EXPECT_EQ(2, top_->GetObjectCount());

  const std::size_t point = text.find("VirtualVertexPointRef");
  ASSERT_NE(std::string::npos, point);
  // Both names have 13 letters, so just the front of the word changes and the reader misses the
  // point. The count below shows that the failed read left no half-made vertex behind.
  EXPECT_EQ(nullptr, read(text.replace(point, 13, "AnotherVertex"))) << "without its point";
  EXPECT_EQ(2u, interaction_->GetVirtualVertices().size());
}
