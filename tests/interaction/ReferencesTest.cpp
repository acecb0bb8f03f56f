/*
 * Checks that references keep naming the right faces and edges while the kernel changes the body
 * beneath them. The fixture makes a block, refers to its entities, splits or merges them in the
 * kernel, and reads from each reference a mapping of old to new tags. A reference is identified by
 * its entity and its instance together, and can be moved to another entity with ReplaceEntityTag.
 * Other tests cover dangling references, copies, marks, validity checks, the selection and reading
 * from XML. Positions are used to find entities again, because tags may change hands in a split or
 * merge.
 */
#include "interaction/Reference.h"

#include <gtest/gtest.h>

#include <algorithm>

#include "adaptors/kernel/BXUtils.h"
#include "adaptors/kernel/QORBody.h"
#include "configure/ConfigureOptions.h"
#include "diagnostics/SnapshotXMLIO.h"
#include "geometry/Xform.h"
#include "host/Result.h"
#include "interaction/Instance.h"
#include "interaction/SelectionManager.h"
#include "modelling/TrackedEntityMapping.h"
#include "relations/GeometricFindOptions.h"
#include "support/Interaction.h"

using namespace VOVERAD019;

namespace {

// A block of 100 x 60 x 20 whose faces and edges are referenced.
class References : public testing::Test {
 protected:
  // Returns the existing reference if this entity is already named with the same instance.
  Reference* Refer(int entity, Instance* instance = nullptr) {
    return Reference::Create(interaction_, entity, instance);
  }
  // Splits what lies on both sides of a place along x.
  void Split(double x = 50) { ASSERT_TRUE(block_.ImprintPlane(kernel_.PlaneCreate({x, 0, 0}, GetXAxisDir()))); }
  // Takes the edges between the pieces away again.
  void Merge(double x = 50) {
    // A cut at x leaves a ring of four edges around the block. The places are their middles on the
    // top, the bottom, the front and the back of the 60 x 20 cross-section.
    std::vector<int> edges;
    for (const Vec3& middle : {Vec3{x, 30, 20}, Vec3{x, 30, 0}, Vec3{x, 0, 10}, Vec3{x, 60, 10}}) {
      edges.push_back(EdgeAt(block_.tag(), middle));
    }
    // An ASSERT in a helper leaves only the helper, so the test itself goes on after a failure
    // here.
    ASSERT_EQ(0, kernel_.TopolDeleteRedundant(edges));
  }
  static TrackedEntityMapping MappingOf(const Reference* reference) {
    TrackedEntityMapping mapping;
    EXPECT_TRUE(reference->GetEntityMapping(mapping));
    return mapping;
  }

  // Declared first and so destroyed last: the kernel outlives the interaction and everything made
  // in it.
  KernelSession session_;
  LiveInteraction interaction_{session_};
  BXUtils kernel_;
  const QORBody block_ = QORBody::FromTag(MakeBlock());
};

}  // namespace

TEST_F(References, StayThroughAMove) {
  Reference* const face = Refer(TopFace(block_.tag()));
  Reference* const edge = Refer(EdgeAt(block_.tag(), {50, 0, 20}));
  // Lifts the block by 30, so its top goes from height 20 to 50. The entities are then looked up
  // there and have to be the ones already named.
  const int transform = kernel_.TransfCreate(Xform(Rot(), {0, 0, 30}));
  ASSERT_TRUE(block_.Transform(transform, 1e-8));

  EXPECT_EQ(FaceAt(block_.tag(), {10, 10, 50}), face->GetEntityTag());
  EXPECT_EQ(EdgeAt(block_.tag(), {50, 0, 50}), edge->GetEntityTag());
  // A move keeps the tags, so there is nothing to map and the kind stays 0.
  for (const Reference* const reference : {face, edge}) EXPECT_EQ(0, MappingOf(reference).kind);
}

TEST_F(References, KnowThePiecesOfASplit) {
  const int top = TopFace(block_.tag());
  const int front = EdgeAt(block_.tag(), {50, 0, 20});
  // Made before the split, since a reference can only follow what happens after it exists.
  Reference* const references[] = {Refer(top), Refer(front)};
  Split();
  const struct {
    Reference* reference;
    int entity;
    int pieces[2];
  } cases[] = {
      {references[0], top, {FaceAt(block_.tag(), {10, 10, 20}), FaceAt(block_.tag(), {90, 10, 20})}},
      {references[1], front, {EdgeAt(block_.tag(), {10, 0, 20}), EdgeAt(block_.tag(), {90, 0, 20})}},
  };
  for (const auto& c : cases) {
    ASSERT_NE(c.pieces[0], c.pieces[1]);
    const TrackedEntityMapping mapping = MappingOf(c.reference);
    EXPECT_EQ(QOR::TrackingDataTypeSplit, mapping.kind);
    EXPECT_EQ(std::vector{c.entity}, mapping.oldTags);
    // One piece keeps the old tag, and which one is up to the kernel. The other piece is the new
    // one, so the expected tag is chosen by comparing with the old.
    EXPECT_EQ(std::vector{c.entity == c.pieces[0] ? c.pieces[1] : c.pieces[0]}, mapping.newTags);
  }
}

TEST_F(References, MeetInAMergedFace) {
  Split();
  // Taken after the split and before the merge, so each half has its own tag and its own
  // reference.
  const int halves[] = {FaceAt(block_.tag(), {10, 10, 20}), FaceAt(block_.tag(), {90, 10, 20})};
  Reference* const references[] = {Refer(halves[0]), Refer(halves[1])};
  Merge();
  const int merged = TopFace(block_.tag());
  for (const Reference* const reference : references) {
    const TrackedEntityMapping mapping = MappingOf(reference);
    EXPECT_EQ(QOR::TrackingDataTypeMerged, mapping.kind);
    // The order of the old tags is left open here; both halves just have to be there. Both
    // references report the same merge.
    EXPECT_TRUE(std::ranges::is_permutation(mapping.oldTags, halves));
    EXPECT_EQ(std::vector{merged}, mapping.newTags);
  }

  // The one whose face has gone can go over to the one that is left.
  Reference* const orphan = references[halves[0] == merged];
  // If halves[0] survived as the merged face, the index is 1 and the orphan is the reference to
  // halves[1]; otherwise it is 0.
  EXPECT_TRUE(orphan->GetIsDangling());
  orphan->ReplaceEntityTag(merged);
  EXPECT_FALSE(orphan->GetIsDangling());
  // Two references may then name one face, even with the same instance, which Create alone would
  // not bring about.
  const std::vector<Reference*> named = interaction_->FindAllInReferenceMap(merged, nullptr);
  EXPECT_EQ(2u, named.size());
}

// What takes the other one over has lost a piece.
TEST_F(References, MeetInAMergedFaceThatWasSplit) {
  // The large face reaches from 0 to 90 and the small one from 90 to 100. The cut at 25 then
  // splits the large one, and the merge at 90 joins its far piece with the small face.
  Split(90);
  const int large = FaceAt(block_.tag(), {10, 10, 20}), small = FaceAt(block_.tag(), {95, 10, 20});
  Refer(large);
  Reference* const orphan = Refer(small);
  Split(25);
  Merge(90);
  // The expectations below hold only if the large face's tag stayed with the far piece and took
  // over the small one, so this is made certain first.
  ASSERT_EQ(large, FaceAt(block_.tag(), {95, 10, 20}));
  const TrackedEntityMapping mapping = MappingOf(orphan);
  EXPECT_EQ(QOR::TrackingDataTypeMerged, mapping.kind);
  // The survivor comes first among the old tags and is also the new one.
  EXPECT_EQ((std::vector{large, small}), mapping.oldTags);
  EXPECT_EQ(std::vector{large}, mapping.newTags);
}

TEST_F(References, SayThatTheirEntityIsGone) {
  Reference* const face = Refer(TopFace(block_.tag()));
  // Delete needs an object that can be changed, and block_ is const.
  QORBody block = block_;
  block.Delete(QOR::kNewestVersion);
  EXPECT_TRUE(face->GetIsDangling());
  const TrackedEntityMapping mapping = MappingOf(face);
  EXPECT_EQ(QOR::TrackingDataTypeDeleted, mapping.kind);
  // A dangling reference still knows the tag it had, which the mapping names as the old one.
  EXPECT_EQ(std::vector{face->GetEntityTag()}, mapping.oldTags);

  std::vector<TaggedEntity*> invalid;
  std::vector<QOR::InvalidityType> types;
  EXPECT_FALSE(interaction_->CheckValidity(invalid, types));
  // Searches the list instead of comparing it, as the dead entity may lead to further findings.
  EXPECT_NE(types.end(), std::ranges::find(types, QOR::InvalidityTypeDeadEntity));
}

TEST_F(References, CanBeClearedFromACopyWhenTheyAreGone) {
  Reference* const face = Refer(TopFace(block_.tag()));
  // Copied while the reference exists, so the copy carries its group along.
  const QORBody copy = block_.Copy(QOR::kNewestVersion);
  // With a mark before the destruction, the undo log keeps hold of the reference. The group on the
  // copy can still be found, but it no longer leads to a live reference.
  interaction_->CreateMark();
  face->Destroy();
  const std::vector<int> groups = Reference::FindInteractionReferencesGroupsForBody(interaction_, copy);
  EXPECT_EQ(1u, groups.size());
  const std::vector<Reference*> found = Reference::FindInteractionReferences(interaction_, TopFace(copy.tag()));
  EXPECT_TRUE(found.empty()) << "the undo log still holds it";
}

TEST_F(References, LeaveTheirOldFaceWhenAnotherNamesItToo) {
  Instance* const instance = Instance::Create(interaction_, block_, nullptr);
  const int top = TopFace(block_.tag()), side = FaceAt(block_.tag(), {0, 30, 10});
  // Two references to one face, one without and one with an instance. When the second moves to the
  // side face, only the first may still be found at the top.
  Refer(top);
  Reference* const placed = Refer(top, instance);
  placed->ReplaceEntityTag(side);
  const std::vector<Reference*> found = Reference::FindInteractionReferences(interaction_, top);
  EXPECT_EQ(1u, found.size());
}

TEST_F(References, GoOverToAnotherPartitionAndBack) {
  Reference* const reference = Refer(TopFace(block_.tag()));
  int elsewhere = 0;
  {
    // The second body is made in a partition of its own, and the scope ends the switch before the
    // reference is moved there.
    const CurrentPartitionSwitch other(kernel_.PartitionCreateEmpty());
    elsewhere = TopFace(MakeBlock());
  }
  const int mark = interaction_->CreateMark();
  reference->ReplaceEntityTag(elsewhere);
  std::vector<Reference*> found = Reference::FindInteractionReferences(interaction_, elsewhere);
  EXPECT_EQ(std::vector{reference}, found);
  // The reference returns to its old face, and the other partition must not keep a trace of it.
  interaction_->RollToMark(mark);
  found = Reference::FindInteractionReferences(interaction_, elsewhere);
  EXPECT_TRUE(found.empty());
}

TEST_F(References, AreOneForEachEntityAndInstance) {
  Instance* const instance = Instance::Create(interaction_, block_, nullptr);
  const int top = TopFace(block_.tag());
  Reference* const plain = Refer(top);
  Reference* const placed = Refer(top, instance);
  EXPECT_NE(plain, placed);
  // The same entity with the same instance gives the same object again, while the plain reference
  // and the one in the instance stay apart.
  EXPECT_EQ(plain, Refer(top));
  EXPECT_EQ(placed, Refer(top, instance));

  EXPECT_TRUE(interaction_->IsBodyInstanced(block_));
  EXPECT_TRUE(interaction_->IsBodyReferenced(block_));
  // Afterwards the body counts as bare, and the reference map no longer has an entry for its top
  // face.
  interaction_->MakeBodyBare(block_);
  EXPECT_TRUE(interaction_->IsBareBody(block_));
  EXPECT_EQ(nullptr, interaction_->FindInReferenceMap(top, nullptr));

  Refer(block_.tag());  // as a host does that has to find it in a file
  std::vector<TaggedEntity*> invalid;
  std::vector<QOR::InvalidityType> types;
  EXPECT_TRUE(interaction_->CheckValidity(invalid, types));
}

TEST_F(References, ToTheFreeCurvesOfABodyAreFoundTogether) {
  // A set, because the order in which the curves are found doesn't matter.
  std::set<Reference*> made;
  for (const double height : {30., 40.}) {
    // Passing the block puts the line into its part without making it an edge. Both heights lie
    // above the block's top at 20.
    made.insert(Refer(kernel_.LineCreate({0, 0, height}, GetXAxisDir(), &block_)));
  }
  const std::vector<Reference*> found = interaction_->GetCurveReferences(block_);
  EXPECT_EQ(made, std::set(found.begin(), found.end()));
}

// The checks of an interaction find what its test hooks break.
TEST_F(References, AreCheckedAgainstTheirAnchors) {
  const int top = TopFace(block_.tag());
  const int side = FaceAt(block_.tag(), {0, 30, 10});
  // Each kind breaks a reference in its own way, and the check has to report the matching type,
  // possibly among others.
  const struct {
    int kind;
    QOR::InvalidityType found;
  } cases[] = {{2, QOR::InvalidityTypeReferenceGroup},
               {5, QOR::InvalidityTypeUsedObject},
               {7, QOR::InvalidityTypeReferenceAttribute},
               {8, QOR::InvalidityTypeReferenceGroup},
               {9, QOR::InvalidityTypeReferenceGroup}};
  for (const auto& c : cases) {
    Reference* const broken = Reference::TestCreateInvalid(c.kind, interaction_, top, side, nullptr);
    std::vector<TaggedEntity*> invalid;
    std::vector<QOR::InvalidityType> types;
    EXPECT_FALSE(broken->CheckValidity(invalid, types)) << c.kind;
    EXPECT_NE(types.end(), std::ranges::find(types, c.found)) << c.kind;
    // Needs the same kind as the creation, and clears the faces for the next case, which uses them
    // again.
    broken->TestDestroyInvalid(c.kind);
  }
}

TEST_F(References, AreSelectedWhenTheyLieInOnePart) {
  SelectionManager& selection = interaction_->GetSelectionManager();
  Reference* const top = Refer(TopFace(block_.tag()));
  Reference* const edge = Refer(EdgeAt(block_.tag(), {50, 0, 20}));
  // Lies on a different body, so it can't be selected together with the first two.
  Reference* const elsewhere = Refer(TopFace(MakeCylinder(5, 10)));

  QOR::ResultType result = QOR::ResultTypeSuccess;
  EXPECT_TRUE(selection.AddSelectedReference(top, &result));
  EXPECT_TRUE(selection.AddSelectedReference(edge, &result));
  // Adding a reference twice succeeds but doesn't list it twice, so two entries are expected
  // below, in the order in which they were added.
  EXPECT_TRUE(selection.AddSelectedReference(top, &result)) << "selected already";
  EXPECT_EQ(QOR::ResultTypeSuccess, result);
  EXPECT_FALSE(selection.AddSelectedReference(elsewhere, &result));
  EXPECT_EQ(QOR::ResultTypeNotSelectable, result);
  EXPECT_EQ((std::vector{top, edge}), std::vector<Reference*>(selection.GetSelectedReferences()));

  // Destroying a reference also takes it out of the selection.
  top->Destroy();
  EXPECT_EQ(std::vector{edge}, std::vector<Reference*>(selection.GetSelectedReferences()));
}

TEST_F(References, AreNotMadeUpWhenAFileNamesNone) {
  SnapshotXMLIO file("R", false, false);
  // The elements are there but name no object. Each reader has to skip them, as otherwise a null
  // entry would end up in the selection or the lists of options.
  const char* const text =
      "<R><SelectedReferences><SelRef/></SelectedReferences>"
      "<GeometricFindOptions><SymmetryRef/><CoplaxisRef/></GeometricFindOptions>"
      "<ConfigureOptions><PrincipleRef/></ConfigureOptions></R>";
  ASSERT_TRUE(file.LoadNodeFromString(text, "R") && file.BeginElement("R"));
  interaction_->GetSelectionManager().SnapshotIO(file);
  EXPECT_TRUE(interaction_->IsSelectionEmpty());
  interaction_->GetGeometricFindOptions()->DoIO(file);
  EXPECT_TRUE(interaction_->GetGeometricFindOptions()->GetSymmetryPlanes().empty());
  EXPECT_TRUE(interaction_->GetGeometricFindOptions()->GetCoplaxisReferences().empty());
  interaction_->GetConfigureOptions()->DoIO(file);
  EXPECT_TRUE(interaction_->GetConfigureOptions()->GetPrinciplePlanes().empty());
}
