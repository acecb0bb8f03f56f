/*
 * Tests equivalence classes, which gather references or other classes that share geometry, on a
 * plate with bosses. Classes are stacked: references go into an identical class, that goes into a
 * plane class, and that into a direction class, so a change at the bottom has to travel up. The
 * tests destroy, merge and split members and look at parents, relations and head references
 * afterwards, often rolling back to a mark to see the links return. Others write classes to text
 * and read them back, with members in an awkward order or redundant members in an older form.
 */
#include "relations/EquivalenceClass.h"

#include <gtest/gtest.h>

#include "adaptors/kernel/BXUtils.h"
#include "diagnostics/SnapshotXMLIO.h"
#include "geometry/Bezier.h"
#include "geometry/CurveDescriptor.h"
#include "geometry/Tolerances.h"
#include "host/Result.h"
#include "interaction/Instance.h"
#include "interaction/Reference.h"
#include "relations/EquivalenceClassMemberAnalyser.h"
#include "relations/EquivalenceClassReference.h"
#include "relations/Relation.h"
#include "support/Interaction.h"

using namespace VOVERAD019;

namespace {

using Members = std::vector<Object*>;

// A plate with three bosses, whose tops lie in one plane.
class Classes : public testing::Test {
 protected:
  Reference* ReferTo(const Vec3& place) { return Reference::Create(interaction_, FaceAt(plate_, place), nullptr); }
  // The result code is dropped here, so a test that cares whether the class was made has to look
  // at the pointer.
  EquivalenceClass* Make(QOR::EquivalenceClassType type, const Members& members) {
    QOR::ResultType result{};
    return EquivalenceClass::Create(interaction_, type, members, result);
  }
  EquivalenceClass* Identical(Reference* member) { return Make(QOR::EquivalenceClassTypeIdentical, {member}); }

  const LiveInteraction interaction_;
  const int plate_ = MakePlate({.bosses = {{20, 30, 10, 10, 5}, {50, 30, 10, 10, 5}, {80, 30, 10, 10, 5}}});
  // One reference for each boss, since a reference that is in one identical class is refused by
  // another.
  Reference* const tops_[3] = {ReferTo({20, 30, 25}), ReferTo({50, 30, 25}), ReferTo({80, 30, 25})};
};

}  // namespace

TEST_F(Classes, LeaveThoseAboveWhenTheyLoseTheirLastMember) {
  EquivalenceClass* const first = Identical(tops_[0]);
  EquivalenceClass* const second = Identical(tops_[1]);
  EquivalenceClass* const plane = Make(QOR::EquivalenceClassTypeSamePlane, {first, second});
  EquivalenceClass* const direction = Make(QOR::EquivalenceClassTypeSameDirection, {plane});
  // The references are gathered through two levels of classes: direction holds plane, which holds
  // first and second, with one reference each.
  EXPECT_EQ(2u, direction->GetAllReferences().size());
  // Set after the stack is complete, so that rolling back restores the links and not only the
  // objects.
  const int mark = interaction_->CreateMark();

  // The first class has no other member. Losing it makes the class leave the plane, which stays in
  // the direction because second is still there.
  tops_[0]->Destroy();
  EXPECT_EQ(Members{second}, plane->GetMembers());
  EXPECT_EQ(Members{plane}, direction->GetMembers());
  // Removing a member without destroying it has the same effect, and here it goes up two levels:
  // second leaves the plane, and the plane, now empty, leaves the direction.
  second->RemoveMember(tops_[1]);
  EXPECT_TRUE(plane->GetMembers().empty());
  EXPECT_TRUE(direction->GetMembers().empty());
  ASSERT_TRUE(interaction_->RollToMark(mark));
  EXPECT_EQ((Members{first, second}), plane->GetMembers());
  EXPECT_EQ(2u, direction->GetAllReferences().size());
  // The way up must be restored along with the way down, so the parents are asked for as well.
  EXPECT_EQ(std::vector{plane}, EquivalenceClassMemberAnalyser::GetParents(first));
}

TEST_F(Classes, TakeOnlyWhatFits) {
  EquivalenceClass* const first = Identical(tops_[0]);
  const int other = MakeBlock();
  Reference* const foreign = Reference::Create(interaction_, TopFace(other), nullptr);
  const struct {
    const char* what;
    QOR::EquivalenceClassType type;
    // Put in before the member under test. Null means that the member is to be refused even as the
    // first one.
    Object* first;
    Object* member;
    // The result code as a number, with 0 for success. A plane class, for instance, takes an
    // identical class but refuses a bare reference with 112.
    int expected;
  } cases[] = {
      {"another top", QOR::EquivalenceClassTypeIdentical, tops_[1], tops_[2], 0},
      {"the same again", QOR::EquivalenceClassTypeIdentical, tops_[1], tops_[1], 108},
      {"one that is in a class", QOR::EquivalenceClassTypeIdentical, tops_[1], tops_[0], 109},
      {"a face of another part", QOR::EquivalenceClassTypeIdentical, tops_[1], foreign, 107},
      {"a reference in a plane", QOR::EquivalenceClassTypeSamePlane, first, tops_[1], 112},
      {"a plane about an axis", QOR::EquivalenceClassTypeSameAxis, nullptr, first, 112},
  };
  for (const auto& c : cases) {
    // A new analyser for each case, as it remembers the members added so far; that is how the same
    // top given twice is noticed.
    EquivalenceClassMemberAnalyser analyser(c.type);
    QOR::ResultType result{};
    const bool isBegun = !c.first || analyser.AddMember(c.first, nullptr, result);
    EXPECT_TRUE(isBegun) << c.what;
    EXPECT_EQ(c.expected == 0, analyser.AddMember(c.member, nullptr, result)) << c.what;
    EXPECT_EQ(c.expected, result) << c.what;
  }
}

TEST_F(Classes, MergeWithAllThatHangsOnThem) {
  EquivalenceClass* const kept = Identical(tops_[0]);
  EquivalenceClass* const other = Identical(tops_[1]);
  EquivalenceClass* const plane = Make(QOR::EquivalenceClassTypeSamePlane, {other});
  // The relation below is tied to this head and not to a member, so merging has to lead it over to
  // the class that stays.
  Reference* const head = other->GetOrMakeHeadReference();
  ASSERT_NE(nullptr, head);
  Reference* const bottom = ReferTo({50, 30, 0});
  Relation* const relation = Relation::CreateBinary(interaction_, QOR::RelationTypeParallel, head, bottom);

  QOR::ResultType result{};
  ASSERT_TRUE(kept->Merge(other, result));
  EXPECT_EQ((Members{tops_[0], tops_[1]}), kept->GetMembers());
  // The plane knew only the other class. It must now hold the kept one in its place, and once
  // only.
  EXPECT_EQ(Members{kept}, plane->GetMembers());
  EXPECT_TRUE(other->GetMembers().empty());
  EXPECT_EQ((Relation::References{kept->GetHeadReference(), bottom}), relation->GetReferences());
  // An identical class cannot take in a plane class, least of all one that it is a member of
  // itself.
  EXPECT_FALSE(kept->Merge(plane, result));
  EXPECT_EQ(QOR::ResultTypeFailed, result);

  // The split-off class joins the same plane as the class it came from, so the plane still covers
  // both tops.
  EquivalenceClass* const split = kept->Split({tops_[1]}, result);
  ASSERT_NE(nullptr, split);
  EXPECT_EQ((Members{kept, split}), plane->GetMembers());
  // The request is refused as a whole: tops_[0] is a member and could be split off, but it stays
  // where it is.
  EXPECT_EQ(nullptr, kept->Split({tops_[0], tops_[2]}, result)) << "one is none of its members";
  EXPECT_EQ(Members{tops_[0]}, kept->GetMembers());
}

TEST_F(Classes, HaveAHeadThatIsWhatTheirMembersShare) {
  const int rim = EdgeAt(MakeCylinder(10, 20), {10, 0, 20});
  Reference* const circle = Reference::Create(interaction_, rim, nullptr);
  const struct {
    QOR::EquivalenceClassType type;
    Reference* member;
    // What is left in common: a plane for coplanar faces, a line for a shared direction, and a
    // point for a circle that is seen in projection.
    EntityClass shared;
  } cases[] = {
      {QOR::EquivalenceClassTypeSamePlane, tops_[0], EntityClass::Plane},
      {QOR::EquivalenceClassTypeSameDirection, tops_[1], EntityClass::Line},
      {QOR::EquivalenceClassTypeSameProjection, circle, EntityClass::Point},
  };
  for (const auto& c : cases) {
    // The member is wrapped in an identical class first, because these types take classes and not
    // bare references.
    EquivalenceClass* const shared = Make(c.type, {Identical(c.member)});
    ASSERT_NE(nullptr, shared) << c.type;
    const Reference* const head = shared->GetOrMakeHeadReference();
    ASSERT_NE(nullptr, head) << c.type;
    EXPECT_EQ(c.shared, interaction_->GetBXUtils().EntityGetGeometryClass(head->GetEntityTag())) << c.type;
  }
}

// A curve of its own, which stays when those of the members go.
TEST_F(Classes, OfCurvesHaveACurveInCommon) {
  BXUtils& kernel = interaction_->GetBXUtils();
  const QORBody body = QORBody::FromTag(plate_);
  // A straight curve at height y that belongs to the plate's body, as the common curve is later
  // expected to do.
  const auto makeBcurve = [&](double y) { return kernel.BcurveCreate(MakeBezier({{0, y, 0}, {10, y, 0}}), &body); };
  const int base = makeBcurve(0), offset = makeBcurve(3);
  // The distance 3 agrees with where the two curves were made, at y = 0 and y = 3, so the offset
  // curve really lies at its stated distance from the base.
  kernel.OffsetCurveSetData(offset, 3, 0, false);
  ASSERT_TRUE(kernel.OffsetCurveGroupJoin(base, offset));
  const int curves[] = {makeBcurve(5), kernel.ConicCreate(ConicDef({{0, 0, 0}, {1, 1, 0}, {2, 0, 0}}, 0.4), &body),
                        offset};
  for (const int curve : curves) {
    EquivalenceClass* const shared = Identical(Reference::Create(interaction_, curve, nullptr));
    ASSERT_NE(nullptr, shared);
    const Reference* const head = shared->GetOrMakeHeadReference();
    ASSERT_NE(nullptr, head);
    const int common = head->GetEntityTag();
    // The head has to be a copy. It differs in its tag but agrees in class, body and the position
    // at parameter 0.3.
    EXPECT_NE(curve, common);
    EXPECT_EQ(kernel.EntityGetClass(curve), kernel.EntityGetClass(common));
    EXPECT_EQ(plate_, kernel.EntityGetOwningBody(common));
    std::vector<Vec> expected, actual;
    ASSERT_TRUE(kernel.CurveEvaluate(curve, 0.3, 0, expected) && kernel.CurveEvaluate(common, 0.3, 0, actual));
    EXPECT_TRUE(ArePositionsCoincident(expected.front(), actual.front()));
    const int mark = interaction_->CreateMark();
    shared->Destroy();
    // The common curve belongs to the class and goes with it. Rolling back must return it under
    // the same tag, since the head refers to it by that tag.
    EXPECT_FALSE(kernel.EntityIsValid(common));
    ASSERT_TRUE(interaction_->RollToMark(mark));
    EXPECT_EQ(common, shared->GetHeadReference()->GetEntityTag());
    EXPECT_TRUE(kernel.CurveEvaluate(common, 0.3, 0, actual));
  }
  EXPECT_TRUE(kernel.EntityIsValid(base)) << "the common offset curve has a base of its own";
}

TEST_F(Classes, AreSeenInInstances) {
  EquivalenceClass* const top = Identical(tops_[0]);
  QOR::ResultType result{};
  const KernelMatrix raised = Xform(Rot(), {0, 0, 7}).ToKernelTransform();
  Instance* const instance = Instance::Create(interaction_, QORBody::QORBodyOfEntity(plate_), &raised);
  ASSERT_NE(nullptr, instance);
  auto* const seen = EquivalenceClassReference::Create(interaction_, top, instance, &result);
  ASSERT_NE(nullptr, seen);
  // Asking again for the same class and instance gives the same object, not a second one beside
  // it.
  EXPECT_EQ(seen, EquivalenceClassReference::Create(interaction_, top, instance, &result));
  // The entity remains that of the original face; only the instance is added to say where it is
  // seen.
  EXPECT_EQ((std::vector<RefDefPair>{{tops_[0]->GetEntityTag(), instance}}), seen->GetAllReferences(false));
  EquivalenceClass* const over = Make(QOR::EquivalenceClassTypeIdentical, {seen});
  EXPECT_TRUE(over->IsDangling());
  // The class seen in the instance cannot outlast the class it shows, so it goes too and leaves
  // the one above without members.
  top->Destroy();
  EXPECT_TRUE(over->GetMembers().empty());
}

TEST_F(Classes, ComeBackFromAFileWhateverTheOrder) {
  EquivalenceClass* const identical = Identical(tops_[0]);
  EquivalenceClass* const plane = Make(QOR::EquivalenceClassTypeSamePlane, {identical});
  SnapshotXMLIO writer("R", false, false);
  // The plane is written before its member, so its reading meets an id that no object has yet.
  ASSERT_TRUE(plane->DoIO(writer) && identical->DoIO(writer));
  std::string text;
  writer.GetCurrentElementText(text);

  // The members end first, so that those that are read are the only ones with their ids.
  const int ids[] = {plane->GetId(), identical->GetId()};
  plane->Destroy();
  identical->Destroy();
  SnapshotXMLIO reader("R", false, false);
  ASSERT_TRUE(reader.LoadNodeFromString(text.c_str(), "R") && reader.BeginElement("R"));
  // Read while its member is still unknown. The link is completed when the identical class is read
  // next, which is why the members are looked at only after both.
  EquivalenceClass* const readPlane = EquivalenceClass::CreateFromXML(interaction_, reader);
  EquivalenceClass* const read = EquivalenceClass::CreateFromXML(interaction_, reader);
  ASSERT_TRUE(readPlane && read);
  EXPECT_EQ(ids[0], readPlane->GetId());
  EXPECT_EQ(Members{read}, readPlane->GetMembers());
  EXPECT_EQ(Members{tops_[0]}, read->GetMembers());
  // With both classes read, no id may be left in the reader's map.
  EXPECT_FALSE(reader.HasIdMapEntries());
}

TEST_F(Classes, TakeTheirRedundantMembersFromOlderFiles) {
  EquivalenceClass* const identical = Identical(tops_[0]);
  const QORBody body = QORBody::QORBodyOfEntity(plate_);
  const auto write = [&body](const auto& content) {
    SnapshotXMLIO writer("R", false, false);
    // Writer and reader are given the same body under the same numbers, so that entities of the
    // plate can be written and found again.
    writer.AddBodyId(QOR::kNewestVersion, body, 1, 0, true);
    EXPECT_TRUE(content(writer));
    std::string text;
    writer.GetCurrentElementText(text);
    return text;
  };
  std::string text = write([&](SnapshotXMLIO& writer) { return identical->DoIO(writer); });
  const std::vector<RefDefPair> redundant = {{tops_[1]->GetEntityTag(), nullptr}, {tops_[2]->GetEntityTag(), nullptr}};
  // One group of three. The first pair is the member that stands for the group, so the reader is
  // expected to report just the other two as redundant.
  std::vector<std::vector<RefDefPair>> lists = {{{tops_[0]->GetEntityTag(), nullptr}, redundant[0], redundant[1]}};
  std::string older = write([&](SnapshotXMLIO& writer) {
    return writer.DoIORefDefPairArrayArray(interaction_, "RefDefPairArrayArray", "RefDefPairArray", "RefDefPair",
                                           lists);
  });
  // Cuts out the array from its opening tag up to the end of the root, so that it can be put
  // inside another element.
  older = older.substr(older.find("<RefDefPairArrayArray"), older.rfind("</R>") - older.find("<RefDefPairArrayArray"));
  // Goes in just before the closing tag, which makes the array a child of the class, where the
  // reader looks for it.
  text.insert(text.rfind("</EquivalenceClass>"), older);

  identical->Destroy();
  SnapshotXMLIO reader("R", false, false);
  reader.AddBodyId(QOR::kNewestVersion, body, 1, 0, true);
  ASSERT_TRUE(reader.LoadNodeFromString(text.c_str(), "R") && reader.BeginElement("R"));
  const EquivalenceClass* const read = EquivalenceClass::CreateFromXML(interaction_, reader);
  ASSERT_NE(nullptr, read);
  EXPECT_EQ(redundant, read->GetRedundantMembers());
}

// What a member stands for may have gone since.
TEST_F(Classes, AreWrittenWithoutRedundantMembersThatAreGone) {
  EquivalenceClass* const identical = Identical(tops_[0]);
  // The second pair has entity 0 and so stands for nothing that could be written. It must not make
  // the writing of the class fail.
  identical->AddRedundantGroup(tops_[0], {{tops_[1]->GetEntityTag(), nullptr}, {0, nullptr}});
  SnapshotXMLIO writer("R", false, false);
  writer.AddBodyId(QOR::kNewestVersion, QORBody::QORBodyOfEntity(plate_), 1, 0, true);
  EXPECT_TRUE(identical->DoIO(writer));
}
