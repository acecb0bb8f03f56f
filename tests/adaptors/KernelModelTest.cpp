/*
 * Exercises the kernel wrapper on a block of known size, so that counts, distances and directions
 * can be worked out by hand. The earlier tests ask about topology, measures, classes and
 * evaluation; the later ones add marks, partitions, failing calls, comparison and transmission.
 * The fixture makes a new session and block for each test, so tags and changes do not carry over.
 * Dumps of the block, taken before and after, show whether an operation left something behind.
 */
#include <gtest/gtest.h>

#include <algorithm>

#include "adaptors/Answers.h"
#include "adaptors/kernel/BXUtils.h"
#include "adaptors/kernel/KernelRecords.h"
#include "adaptors/kernel/QORBody.h"
#include "geometry/AlignedBox.h"
#include "host/Enums.h"
#include "kernel/bx.h"
#include "support/Kernel.h"

using namespace VOVERAD019;

namespace {

// A fresh kernel with a block 100 x 60 x 20, its corner at the origin.
class KernelBlock : public testing::Test {
 protected:
  // The order of these members matters. The session must run before the block is made, and the
  // block must exist before its faces, edge and corner are looked up by points on them.
  KernelSession session_;
  BXUtils bx_;
  const KernelTag body_ = MakeBlock();
  const KernelTag top_ = FaceAt(body_, {50, 30, 20});
  const KernelTag right_ = FaceAt(body_, {100, 30, 10});
  const KernelTag topRight_ = EdgeAt(body_, {100, 30, 20});
  const KernelTag corner_ = VertexAt(body_, {100, 60, 20});
};

}  // namespace

TEST_F(KernelBlock, KnowsWhatSurroundsAFace) {
  EXPECT_EQ(4u, bx_.FaceGetEdges(top_).size());
  EXPECT_EQ(4u, bx_.FaceGetVertices(top_).size());
  EXPECT_EQ(4u, bx_.FaceGetAdjacentFaceSet(top_).size());
  EXPECT_TRUE(bx_.FacesAreAdjacent(top_, right_));
  EXPECT_EQ(topRight_, bx_.FacesGetCommonEdge(top_, right_));
  EXPECT_EQ(right_, bx_.EdgeGetOtherFace(top_, topRight_));
  EXPECT_EQ(2u, bx_.FacesGetCommonVertices(top_, right_).size());
  EXPECT_TRUE(bx_.FaceGetOpenEdges(top_).empty());
  EXPECT_EQ(4u, bx_.FaceGetOuterLoopNeighbourFaces(top_).size());
  EXPECT_TRUE(bx_.FaceGetAdjacentFacesKernel(top_, false).empty());

  const KernelTag bottom = FaceAt(body_, {50, 30, 0});
  // Top and bottom share the four side faces, which are also the faces around the top alone.
  EXPECT_EQ(bx_.FaceGetAdjacentFacesSorted(top_), bx_.FacesGetCommonNeighbours({top_, bottom}));
  const KernelTags all = QORBody::FromTag(body_).GetOwnFaces();
  EXPECT_EQ(6u, all.size());
  EXPECT_EQ(all, bx_.FacesGetEnclosedFaces(all));
  EXPECT_TRUE(bx_.FacesGetBoundaryFaces(all).empty());
  KernelTagSet boundary, interior;
  // Two faces with four edges each make eight uses. The shared edge takes two of them and is
  // interior, which leaves six on the boundary.
  bx_.FacesGetBoundaryAndInteriorEdges({top_, right_}, boundary, interior);
  EXPECT_EQ(KernelTagSet{topRight_}, interior);
  EXPECT_EQ(6u, boundary.size());
}

TEST_F(KernelBlock, GroupsEdgesIntoChains) {
  const KernelTags rim = bx_.FaceGetEdges(top_);
  std::vector<KernelTags> ends;
  EXPECT_EQ((std::vector<KernelTags>{rim}), bx_.EdgesGroupIntoChains(rim, &ends));
  // The rim is closed, so its chain has no ends.
  EXPECT_TRUE(ends.front().empty());
  const KernelTag opposite = EdgeAt(body_, {0, 30, 0});
  // These two edges do not touch, so each is a chain of its own, with its two vertices as ends.
  EXPECT_EQ((std::vector<KernelTags>{{topRight_}, {opposite}}), bx_.EdgesGroupIntoChains({topRight_, opposite}, &ends));
  EXPECT_EQ(Sorted(bx_.EdgeGetVertices(topRight_)), ends.front());
  EXPECT_EQ(12u, bx_.EdgeGetConnectedEdgesWithSenses(topRight_).size());
}

TEST_F(KernelBlock, MeasuresDistancesAndBoxes) {
  double distance = 0;
  EXPECT_TRUE(bx_.TopolRangeVector(top_, {50, 30, 25}, distance));
  EXPECT_NEAR(5, distance, 1e-8);
  Vec nearest;
  // The limit lies just below the distance of 5, so the answer is no, yet the nearest point is
  // filled in all the same.
  EXPECT_FALSE(bx_.TopolIsWithinDistanceOfVector(top_, {50, 30, 25}, 5 - 1e-9, &nearest));
  EXPECT_TRUE(AreVectorsEqual({50, 30, 20}, nearest));
  std::pair<KernelTag, KernelTag> entities;
  EXPECT_TRUE(bx_.TopolsGetMinimumDistance({top_}, {FaceAt(body_, {50, 30, 0})}, distance, &entities));
  EXPECT_NEAR(20, distance, 1e-8);
  AlignedBox box;
  // The frame has world x as its normal and world y as its first axis, which makes world z the
  // second. The face of 60 x 20 is flat along the normal, so the box ends at (60, 20, 0).
  ASSERT_TRUE(bx_.TopolFindNonAlignedBox(right_, 0, {100, 0, 0}, GetXAxisDir(), GetYAxisDir(), box));
  EXPECT_TRUE(AreVectorsEqual({60, 20, 0}, box.high));
}

TEST_F(KernelBlock, KeepsAttributesAndGroups) {
  const KernelTag attdef = bx_.AttdefCreate({.name = "TEST/DATA",
                                             .attributeClass = BX::AttributeClass::Standard,
                                             .ownerClasses = {BX_CLASS_face, BX_CLASS_group},
                                             .fields = {{"numbers", BX::FieldType::Ints},
                                                        {"sizes", BX::FieldType::Doubles},
                                                        {"objects", BX::FieldType::Pointers},
                                                        {"text", BX::FieldType::String}}});
  ASSERT_NE(0, attdef);
  EXPECT_EQ(attdef, bx_.AttdefFind("TEST/DATA"));
  EXPECT_EQ(0, bx_.AttdefFind("TEST/OTHER"));
  KernelTag attrib = 0;
  // The definition allows faces and groups as owners, so an edge is turned down.
  EXPECT_FALSE(bx_.AttribCreateEmpty(topRight_, attdef, attrib));
  ASSERT_TRUE(bx_.AttribCreateEmpty(top_, attdef, attrib));
  // Fields are reached by index, in the order of the definition, or by name. Index 0 is "numbers"
  // and index 1 is "sizes".
  EXPECT_TRUE(bx_.AttribSetInts(attrib, 0, {1, 2}));
  EXPECT_TRUE(bx_.AttribSetDoubles(attrib, 1, {0.5}));
  EXPECT_TRUE(bx_.AttribSetNamedPointers(attrib, "objects", {this}));
  EXPECT_TRUE(bx_.AttribSetNamedString(attrib, "text", "note"));
  EXPECT_EQ(body_, bx_.EntityGetOwningBody(attrib));

  // Zero means success here: the copy is found on the other face right after.
  EXPECT_EQ(0, bx_.AttribCopyToEntity(attrib, right_));
  const KernelTag copy = bx_.EntityGetFirstAttrib(right_, attdef);
  std::vector<int> numbers;
  std::vector<double> sizes;
  EXPECT_TRUE(bx_.AttribGetInts(copy, 0, numbers));
  EXPECT_TRUE(bx_.AttribGetInts(copy, 0, numbers));
  EXPECT_EQ((std::vector<int>{1, 2}), numbers) << "lists are never appended to";
  EXPECT_TRUE(bx_.AttribGetNamedDoubles(copy, "sizes", sizes));
  EXPECT_EQ(std::vector<double>{0.5}, sizes);
  EXPECT_EQ(std::vector<void*>{this}, bx_.AttribGetNamedPointers(copy, "objects"));
  EXPECT_EQ("note", bx_.AttribGetNamedString(copy, "text"));
  EXPECT_EQ("", bx_.AttribGetNamedString(copy, "unknown"));

  const KernelTag group = bx_.GroupCreateFromEntitiesWithLabels(body_, {top_, right_}, {{right_, 7}});
  EXPECT_EQ((KernelTags{top_, right_}), bx_.GroupGetEntities(group));
  EXPECT_EQ(7, bx_.GroupGetEntityLabel(group, right_));
  EXPECT_EQ(top_, bx_.GroupGetFirstEntity(group));
  // A face is no group, and asking it for a first entity gives 0.
  EXPECT_EQ(0, bx_.GroupGetFirstEntity(top_));
  KernelTag first = 0, second = 0;
  ASSERT_TRUE(bx_.AttribCreateEmpty(group, attdef, first));
  EXPECT_EQ(group, bx_.EntityGetGroupWithAttdef(top_, attdef));
  ASSERT_TRUE(bx_.AttribCreateEmpty(group, attdef, second));
  // With two attributes of the same definition on the group the answer is no longer unique, and
  // the search gives 0.
  EXPECT_EQ(0, bx_.EntityGetGroupWithAttdef(top_, attdef));
  // The edge was never in the group, so the call reports failure although the face was.
  EXPECT_FALSE(bx_.GroupRemoveEntities(group, {top_, topRight_}));
  EXPECT_EQ(1, bx_.GroupRemoveAllEntities(group));
}

TEST_F(KernelBlock, HoldsItemsForObjects) {
  const KernelTag item = bx_.AppitemCreate(this);
  EXPECT_TRUE(bx_.AppitemIs(item));
  EXPECT_FALSE(bx_.AppitemIs(top_));
  EXPECT_EQ(this, bx_.AppitemGetPointer(item));
  // A tag that is no item gives a null pointer, so the caller can tell it from an item that holds
  // an object.
  EXPECT_EQ(nullptr, bx_.AppitemGetPointer(top_));
  bx_.AppitemDelete(item);
  EXPECT_FALSE(bx_.AppitemIs(item));
}

TEST_F(KernelBlock, ClassifiesEntitiesAndTheirGeometry) {
  const struct {
    const char* what;
    KernelTag entity;
    EntityClass entityClass, geometryClass;
  } cases[] = {
      {"body", body_, EntityClass::Body, EntityClass::None},
      {"face", top_, EntityClass::Face, EntityClass::Plane},
      {"edge", topRight_, EntityClass::Edge, EntityClass::Line},
      {"vertex", corner_, EntityClass::Vertex, EntityClass::Point},
      {"surface", bx_.EntityGetGeometry(top_), EntityClass::Plane, EntityClass::Plane},
      {"none", 0, EntityClass::None, EntityClass::None},
      {"dead", 1 << 30, EntityClass::None, EntityClass::None},
  };
  // Geometry counts as its own geometry, so the plane gives the same class twice, while a body has
  // none. Zero and a tag that was never handed out give None and no owning body.
  for (const auto& c : cases) {
    EXPECT_EQ(c.entityClass, bx_.EntityGetClass(c.entity)) << c.what;
    EXPECT_EQ(c.geometryClass, bx_.EntityGetGeometryClass(c.entity)) << c.what;
    EXPECT_EQ(c.entityClass == EntityClass::None ? 0 : body_, bx_.EntityGetOwningBody(c.entity)) << c.what;
  }
}

TEST_F(KernelBlock, ReadsPlanesAsTheFacesLook) {
  Dir normal;
  Vec position;
  ASSERT_TRUE(bx_.FaceGetPlaneData(top_, normal, &position));
  EXPECT_TRUE(AreDirsEqual(GetZAxisDir(), normal));
  EXPECT_NEAR(20, position.z, 1e-8);
  const KernelTag bottom = FaceAt(body_, {50, 30, 0});
  // The normal points out of the block, so at the bottom it is the opposite of the one at the top.
  EXPECT_TRUE(AreDirsEqual(-GetZAxisDir(), bx_.FaceGetPlaneNormal(bottom)));
  const Xform turned({GetXAxisDir(), 1.5707963267948966}, {0, 0, 5});
  // Both the position passed in and the normal returned are as placed. The face itself stays where
  // it is in the model.
  EXPECT_TRUE(AreDirsEqual(turned.rotation * GetZAxisDir(),
                           bx_.FaceGetNormalAtPlacedPosition(top_, turned * Vec{50, 30, 20}, turned)));
  double area = 0;
  EXPECT_TRUE(bx_.EntityGetMassProperty(top_, area, 1));
  EXPECT_NEAR(6000, area, 1e-6);
  const KernelTag cylinder = FaceAt(MakeCylinder(5, 10), {5, 0, 5});
  // A face that is not flat has no plane data, and the call says so by its result.
  EXPECT_FALSE(bx_.FaceGetPlaneData(cylinder, normal));
}

TEST_F(KernelBlock, EvaluatesEdges) {
  Dir tangent;
  Vec position;
  ASSERT_TRUE(bx_.EdgeGetMidPosition(topRight_, position));
  EXPECT_TRUE(AreVectorsEqual({100, 30, 20}, position));
  double length = 0;
  EXPECT_TRUE(bx_.EdgeGetLength(topRight_, length));
  EXPECT_NEAR(60, length, 1e-8);
  ASSERT_TRUE(bx_.EdgeGetTangentAtVertex(topRight_, corner_, tangent, &position));
  // Parallel is enough, since the edge may run either way along y.
  EXPECT_TRUE(AreDirsParallel(GetYAxisDir(), tangent));
  EXPECT_TRUE(AreVectorsEqual({100, 60, 20}, position));
  KernelTag holder = 0;
  // A position at the end belongs to the vertex. The edge itself answers no, and holder names the
  // corner.
  EXPECT_FALSE(bx_.EdgeContainsPosition(topRight_, {100, 60, 20}, &holder, false));
  EXPECT_EQ(corner_, holder);
  EXPECT_TRUE(bx_.EdgeContainsPosition(topRight_, {100, 20, 20}, &holder, false));
  EXPECT_NEAR(100, bx_.EdgeGetMaxDistanceToPlane(topRight_, {0, 0, 0}, GetXAxisDir()), 1e-8);
  EXPECT_EQ(BX::Convexity::Convex, bx_.EdgeGetConvexity(topRight_));

  // Seen from its two faces an edge runs in opposite directions.
  Dir onTop, onRight;
  ASSERT_TRUE(bx_.EdgeGetDirectionOnFace(topRight_, top_, onTop));
  ASSERT_TRUE(bx_.EdgeGetDirectionOnFace(topRight_, right_, onRight));
  EXPECT_TRUE(AreDirsEqual(onTop, -onRight));
}

TEST_F(KernelBlock, RollsBackAndTellsWhatChanged) {
  const QORBody body = QORBody::FromTag(body_);
  const std::string before = Dump(body_);
  // The mark belongs to the body's partition. A line made afterwards counts as created since the
  // mark, and going back to the mark removes it and restores the block.
  const KernelTag pmark = bx_.PartitionMakePmark(body.GetPartition());
  ASSERT_TRUE(bx_.PmarkIs(pmark));
  const KernelTag line = bx_.LineCreate({0, 0, 0}, GetXAxisDir(), &body);
  ASSERT_NE(0, line);

  KernelTags created;
  EXPECT_TRUE(bx_.PmarkAskEntitiesOfClasses(pmark, {BX_CLASS_curve}, 0, &created, nullptr, nullptr));
  EXPECT_EQ(1, std::ranges::count(created, line));
  EXPECT_TRUE(bx_.PmarkGoto(pmark));
  EXPECT_EQ(before, Dump(body_));
  EXPECT_FALSE(bx_.EntityIsValid(line));
  EXPECT_TRUE(bx_.PmarkDelete(pmark));
  // A deleted mark can no longer be gone to, so delete it only when no rollback is needed any
  // more.
  EXPECT_FALSE(bx_.PmarkGoto(pmark));
}

TEST_F(KernelBlock, MakesGeometryInItsBodysPartition) {
  const KernelTag home = bx_.SessionGetCurrentPartition();
  const KernelTag other = bx_.PartitionCreateEmpty();
  bx_.PartitionSetCurrent(other);
  const QORBody body = QORBody::FromTag(body_);
  const KernelTag plane = bx_.PlaneCreate({0, 0, 1}, GetZAxisDir(), nullptr, &body);
  // The plane had to be made in the body's partition, which is not the current one. The current
  // one must be the same again afterwards.
  EXPECT_EQ(other, bx_.SessionGetCurrentPartition());
  EXPECT_EQ(home, bx_.EntityGetPartition(plane));
  EXPECT_EQ(body_, bx_.EntityGetOwningBody(plane));
  EXPECT_EQ(other, bx_.EntityGetPartition(bx_.PointCreate({})));
  // The list holds the geometry that the body owns directly, surfaces included. The lines under
  // its edges are not in it.
  EXPECT_EQ(KernelTags{plane}, bx_.PartGetCurves(body_));
}

TEST_F(KernelBlock, LeavesNothingBehindWhenACallFails) {
  const std::string before = Dump(body_);
  for (int nth = 1; nth <= 40; ++nth) {
    // Each round makes a later kernel call fail, so the failure wanders through the sequence below
    // and hits different steps of it.
    const FailingCall failing(nullptr, nth, BX::Error::NoMemory);
    // New in each round, so that nothing it may have looked up earlier spares it a call.
    BXUtils bx;
    Vec position;
    Dir direction;
    bx.EdgeGetEndTangents(topRight_, direction, direction, &position);
    bx.FaceGetMidPointAndNormal(top_, position, direction);
    bx.FacesGetCommonNeighbours({top_, right_});
    bx.EntityGetGroupWithAttdef(top_, 1);
  }
  // The results of the calls are ignored. What counts is that the kernel's arrays were freed on
  // the failing paths too and that the block is unchanged.
  EXPECT_EQ(0, LiveArrays());
  EXPECT_EQ(before, Dump(body_));
}

TEST_F(KernelBlock, IsComparedWithAllItsFreeCurves) {
  const QORBody body = QORBody::FromTag(body_);
  const auto compare = [&](const QORBody& other) {
    BXUtils::Differences differences;
    const bool isEqual =
        bx_.DebugBodyCompare(QOR::kNewestVersion, body, other, false, nullptr, 1e-8, true, true, true, &differences);
    // The list of differences and the answer must agree, or a caller that reads just one of them
    // would be misled.
    EXPECT_EQ(isEqual, differences.empty());
    return differences;
  };
  const QORBody copy = QORBody::FromTag(bx_.EntityCopy(body_));
  EXPECT_TRUE(compare(copy).empty());

  // One that the other lacks, though a curve of a construction body has its identifier.
  const KernelTag line = bx_.LineCreate({}, GetXAxisDir(), &body);
  const QORBody sheets[] = {QORBody::FromTag(MakeSheet(5, 5)), QORBody::FromTag(MakeSheet(5, 5))};
  for (const QORBody& sheet : sheets) bx_.LineCreate({}, GetXAxisDir(), &sheet);
  body.AddConstructionBody(QOR::kNewestVersion, sheets[0]);
  copy.AddConstructionBody(QOR::kNewestVersion, sheets[1]);
  const BXUtils::Differences missing = compare(copy);
  ASSERT_EQ(1u, missing.size());
  // Zero as the partner stands for an entity that the other body lacks.
  EXPECT_EQ(0, missing[0].second);

  // Differences of both kinds.
  const BXUtils::Differences all = compare(QORBody::FromTag(MakeBlock(100, 60, 21)));
  EXPECT_LT(2u, all.size());
  EXPECT_TRUE(std::ranges::count(all, std::pair(line, 0)));
}

TEST_F(KernelBlock, IsComparedWithItsConstructionBodiesWhateverTheTolerance) {
  const QORBody body = QORBody::FromTag(body_), moved = QORBody::FromTag(MakeBlock());
  // The shift of 1e-5 lies between the two tolerances tried below, so the first tells the blocks
  // apart and the second does not.
  ASSERT_TRUE(moved.Transform(bx_.TransfCreateTranslation({1e-5, 0, 0}), 1e-8));
  const auto isEqual = [&](double tolerance) {
    return bx_.DebugBodyCompare(QOR::kNewestVersion, body, moved, false, nullptr, tolerance, true, true, true);
  };
  EXPECT_FALSE(isEqual(1e-8));
  EXPECT_TRUE(isEqual(1e-4));
  body.AddConstructionBody(QOR::kNewestVersion, QORBody::FromTag(MakeSheet(5, 5)));
  // Only one of the two has a construction body now, and no tolerance makes up for that.
  EXPECT_FALSE(isEqual(1e-4));
}

TEST_F(KernelBlock, TravelsThroughABuffer) {
  const QORBody body = QORBody::FromTag(body_);
  bx_.GroupCreateFromEntities(body_, {top_});
  const KernelTag plane = bx_.PlaneCreate({0, 0, 1}, GetZAxisDir(), nullptr, &body);
  std::string bytes;
  ASSERT_TRUE(body.TransmitToBuffer(bytes));
  const KernelTags parts = QORBody::ReceiveFromBuffer(bytes);
  ASSERT_EQ(1u, parts.size());
  // The received part lives in the same session as the original, so its tags are different ones.
  // Entities are matched below by their identifiers, which travel with the part.
  EXPECT_EQ(Dump(body_, DumpWith::Labels), Dump(parts[0], DumpWith::Labels));
  const QORBody copy = QORBody::FromTag(parts[0]);
  EXPECT_EQ(EntityClass::Face, bx_.EntityGetClass(copy.FindFaceByIdent(bx_.EntityGetIdentifier(top_))));
  const KernelTag copiedPlane = copy.FindEntityByIdent(BX_CLASS_surf, bx_.EntityGetIdentifier(plane));
  EXPECT_TRUE(bx_.GeometriesAreEqual(plane, copiedPlane, true));
  // Half of the bytes yield no parts at all, and the check that follows shows that no kernel array
  // is left over from the attempt.
  EXPECT_TRUE(QORBody::ReceiveFromBuffer(bytes.substr(0, bytes.size() / 2)).empty());
  EXPECT_EQ(0, LiveArrays());
}
