/*
 * Tests the life of a relation: how it is made, changed, undone, found again, written and read,
 * and when it holds. The tests share a block with references to three of its faces and link these
 * by relations of their own. A reference counts the relations that name it in whatever role, and
 * that count shows whether links are made and removed on both sides. Rolling to a mark, clearing
 * the found objects and reading XML are separate ways back to an earlier state, and each is
 * checked for what it restores.
 */
#include "relations/Relation.h"

#include <gtest/gtest.h>

#include "adaptors/kernel/BXUtils.h"
#include "adaptors/toolkit/KYMUtils.h"
#include "diagnostics/SnapshotXMLIO.h"
#include "host/Result.h"
#include "interaction/NonPersistentObjectManager.h"
#include "interaction/Reference.h"
#include "relations/EquivalenceClass.h"
#include "support/Interaction.h"

using namespace VOVERAD019;

namespace {

// On a block; relations that carry no value need no solver.
class Relations : public testing::Test {
 protected:
  Reference* ReferTo(int entity) { return Reference::Create(interaction_, entity, nullptr); }

  // Members are set up in the order they are declared: the references need both the interaction
  // and the block.
  const LiveInteraction interaction_;
  const int block_ = MakeBlock();
  // Top and bottom are parallel and 20 apart, and the side stands upright on both.
  Reference* const top_ = ReferTo(FaceAt(block_, {50, 30, 20}));
  Reference* const bottom_ = ReferTo(FaceAt(block_, {50, 30, 0}));
  Reference* const side_ = ReferTo(FaceAt(block_, {100, 30, 10}));
};

}  // namespace

TEST_F(Relations, AreMadeOfReferencesThatGoTogether) {
  // Parallel takes two references, no fewer and no more, while rigid accepts three. A repeated or
  // null reference and an unknown type are refused as a conflict.
  const struct {
    const char* what;
    QOR::RelationType type;
    Relation::References references;
    QOR::ResultType expected;
  } cases[] = {
      {"one too few", QOR::RelationTypeParallel, {top_}, QOR::ResultTypeConflict},
      {"one too many", QOR::RelationTypeParallel, {top_, bottom_, side_}, QOR::ResultTypeConflict},
      {"the same twice", QOR::RelationTypeParallel, {top_, top_}, QOR::ResultTypeConflict},
      {"none there", QOR::RelationTypeRigid, {top_, nullptr}, QOR::ResultTypeConflict},
      {"no such type", QOR::RelationType(27), {top_, bottom_}, QOR::ResultTypeConflict},
      {"two faces", QOR::RelationTypeParallel, {top_, bottom_}, QOR::ResultTypeSuccess},
      {"as many as there are", QOR::RelationTypeRigid, {top_, bottom_, side_}, QOR::ResultTypeSuccess},
  };
  std::size_t count = 0;
  for (const auto& c : cases) {
    // Starts with a value that no case expects, so a call that leaves it untouched is noticed.
    QOR::ResultType result = QOR::ResultTypeFailed;
    const bool isMade = Relation::Create(interaction_, c.type, c.references, result);
    EXPECT_EQ(c.expected, result) << c.what;
    EXPECT_EQ(c.expected == QOR::ResultTypeSuccess, isMade) << c.what;
    // Adds 0 or 1, so a refused relation must leave the interaction's list as it was: it stays
    // empty through the first five cases and then grows to 1 and 2.
    EXPECT_EQ(count += isMade, interaction_->GetRelations().size()) << c.what;
  }
}

TEST_F(Relations, KeepWhatIsSaidOfEachReference) {
  Relation* const relation = Relation::CreateBinary(interaction_, QOR::RelationTypeParallel, top_, bottom_);
  // This mark holds the relation as it was made and the later one holds it with its changes, so
  // the test can roll back and then forward again.
  const int mark = interaction_->CreateMark();
  relation->SetRelationSubtype(top_, QOR::RelationSubtypeAxis, false);
  relation->SetReferenceHalfSpace(bottom_, QOR::ReferenceHalfSpaceTypeNegative, false);
  relation->SetReferenceSense(top_, false, false);
  relation->SetValue(25);
  const int changed = interaction_->CreateMark();
  // Reads through the pointers taken at the start. They must still serve after a roll, also after
  // one that brings back destroyed objects.
  const auto areChanged = [&] {
    return relation->GetRelationSubtype(top_) == QOR::RelationSubtypeAxis &&
           relation->GetReferenceHalfSpace(bottom_) == QOR::ReferenceHalfSpaceTypeNegative &&
           !relation->GetReferenceSense(top_) && relation->GetValue() == 25;
  };
  ASSERT_TRUE(interaction_->RollToMark(mark));
  // What a new relation starts with: the boundary subtype, a positive sense and the value 0.
  EXPECT_EQ(QOR::RelationSubtypeBoundary, relation->GetRelationSubtype(top_));
  EXPECT_TRUE(relation->GetReferenceSense(top_));
  EXPECT_EQ(0, relation->GetValue());
  ASSERT_TRUE(interaction_->RollToMark(changed));
  EXPECT_TRUE(areChanged());

  // A reference that goes takes its own along, and comes back with it.
  top_->Destroy();
  // The relation lives on with a single reference, although it could not have been made with one.
  EXPECT_EQ(Relation::References{bottom_}, relation->GetReferences());
  EXPECT_EQ(QOR::ReferenceHalfSpaceTypeNegative, relation->GetReferenceHalfSpace(bottom_));
  relation->Destroy();
  EXPECT_EQ(0, bottom_->GetRelationCount());
  // One roll undoes both losses, the reference's and then the relation's, and the links between
  // them have to be whole again.
  ASSERT_TRUE(interaction_->RollToMark(changed));
  EXPECT_TRUE(areChanged());
  EXPECT_EQ(1, top_->GetRelationCount());
}

TEST_F(Relations, AreKnownToAllThatTheyName) {
  Relation* const relation = Relation::CreateBinary(interaction_, QOR::RelationTypeParallel, top_, bottom_);
  Relation* const bound = Relation::CreateBinary(interaction_, QOR::RelationTypePerpendicular, top_, side_);
  // The end data names another relation and a supporting reference, and both learn of it: bound
  // through IsBoundToRelation, the side through its count.
  relation->SetEndData(top_, {{bound}, {{side_, QOR::RelationEndBehaviourTypeFixed}}});
  relation->SetReferenceBoundaryReferences(bottom_, {side_});
  // One count comes from bound and one from relation, although relation names the side twice, as
  // support and as boundary.
  EXPECT_EQ(2, side_->GetRelationCount()) << "once for each";
  EXPECT_TRUE(bound->IsBoundToRelation(relation));

  // The support is still a boundary.
  relation->SetEndData(top_, {});
  // Still one from each, as being a boundary is enough to keep the link to relation.
  EXPECT_EQ(2, side_->GetRelationCount());
  EXPECT_FALSE(bound->IsBoundToRelation(relation));
  // The side was attached to relation without being one of its own references, so those two stay.
  side_->Destroy();
  EXPECT_TRUE(relation->GetReferenceBoundaryReferences(bottom_).empty());
  EXPECT_EQ((Relation::References{top_, bottom_}), relation->GetReferences());
}

TEST_F(Relations, SwapAReferenceOnlyForOneThatFits) {
  Relation* const relation = Relation::CreateBinary(interaction_, QOR::RelationTypeParallel, top_, bottom_);
  const int other = MakeBlock();
  // The bottom is already there, and the swap would name it twice.
  EXPECT_FALSE(relation->SwapReference(top_, bottom_));
  EXPECT_FALSE(relation->SwapReference(top_, ReferTo(FaceAt(other, {50, 30, 20})))) << "of another part";
  EXPECT_EQ((Relation::References{top_, bottom_}), relation->GetReferences());
  // The side is not parallel to the bottom, yet the swap is accepted: it does not ask whether the
  // relation would hold. The new reference takes the place of the old one in the list.
  EXPECT_TRUE(relation->SwapReference(top_, side_));
  EXPECT_EQ((Relation::References{side_, bottom_}), relation->GetReferences());
  EXPECT_EQ(0, top_->GetRelationCount());
}

TEST_F(Relations, AreFoundByWhatTheySay) {
  const Relation::ReferencesAndSubtypes pair = {{top_, QOR::RelationSubtypeBoundary},
                                                {bottom_, QOR::RelationSubtypeBoundary}};
  const auto made = Relation::FindOrCreateRelation(interaction_, pair, QOR::RelationTypeParallel, 0);
  ASSERT_TRUE(made.isCreated);
  // The same request again hands back the relation made before.
  const auto found = Relation::FindOrCreateRelation(interaction_, pair, QOR::RelationTypeParallel, 0);
  EXPECT_FALSE(found.isCreated);
  EXPECT_EQ(made.relations, found.relations);
  // A relation is not its own duplicate.
  EXPECT_TRUE(made.relations.front()->FindDuplicates().empty());

  // Unlike the search above, this makes a second relation even though an equal one exists. Naming
  // the faces the other way round does not hide the likeness.
  Relation* const again = Relation::CreateBinary(interaction_, QOR::RelationTypeParallel, bottom_, top_);
  EXPECT_EQ(made.relations, again->FindDuplicates());
  // A half space on one reference is enough to make the two differ.
  again->SetReferenceHalfSpace(top_, QOR::ReferenceHalfSpaceTypePositive, false);
  EXPECT_TRUE(again->FindDuplicates().empty());
}

TEST_F(Relations, ComeBackFromAFileWhole) {
  // Gives the relation a bit of each kind of data, for its references and for itself, so that
  // whatever gets lost on the way through the text can show up in the comparison.
  Relation* const relation = Relation::CreateBinary(interaction_, QOR::RelationTypeParallel, top_, bottom_);
  relation->SetRelationSubtype(top_, QOR::RelationSubtypeAxis, false);
  relation->SetReferenceSense(bottom_, false, false);
  relation->SetReferenceHalfSpace(bottom_, QOR::ReferenceHalfSpaceTypeNegative, false);
  relation->SetReferenceHelpData(top_, HelpData(Vec{1, 2, 3}));
  relation->SetEndData(top_, {{}, {{side_, QOR::RelationEndBehaviourTypeFixed}}});
  relation->SetReferenceBoundaryReferences(bottom_, {side_});
  // This value has no exact binary form. Since it is compared exactly after reading, the text has
  // to carry enough digits.
  relation->SetValue(0.1);
  SnapshotXMLIO writer("R", false, false);
  ASSERT_TRUE(relation->DoIO(writer));
  std::string text;
  writer.GetCurrentElementText(text);
  // Each reading gets its own reader. The node has to be loaded and entered before a relation can
  // be read from it.
  const auto read = [this](const std::string& content) {
    SnapshotXMLIO reader("R", false, false);
    EXPECT_TRUE(reader.LoadNodeFromString(content.c_str(), "R") && reader.BeginElement("R"));
    return Relation::CreateFromXML(interaction_, reader);
  };
  Relation* const copy = read(text);
  ASSERT_NE(nullptr, copy);
  // Zero means that no difference was found.
  EXPECT_EQ(0, copy->Compare(relation, TaggedEntity::CompareTypeOnly));
  EXPECT_EQ(relation->GetValue(), copy->GetValue());
  // The original and the copy count once each, although both name the side as support and as
  // boundary.
  EXPECT_EQ(2, side_->GetRelationCount());

  // A reference that nobody has leaves nothing behind.
  const std::string id = "\"id" + std::to_string(bottom_->GetId()) + "\"";
  // The quotes are part of the search, so an id that merely begins with the same digits does not
  // match. One mention is replaced and the rest of the text stays good, so the reading fails on
  // this reference alone.
  EXPECT_EQ(nullptr, read(text.replace(text.find(id), id.size(), "\"id999\"")));
  // The count covers the original and the good copy. A link left by the failed reading would make
  // it 3.
  EXPECT_EQ(2, top_->GetRelationCount());
}

TEST_F(Relations, KeepTheirAlignmentInAFile) {
  // One type comes with two references and the other with three, and both are tried with three
  // alignments, which makes six trips through the text.
  const std::pair<QOR::RelationType, Relation::References> cases[] = {
      {QOR::RelationTypeOffset, {top_, bottom_}}, {QOR::RelationTypeDirectedDistance, {top_, bottom_, side_}}};
  for (const auto& [type, references] : cases) {
    for (const auto alignment : {QOR::AlignmentTypeOpposed, QOR::AlignmentTypeAligned, QOR::AlignmentTypeCurrent}) {
      // Built and registered by hand, without going through Create.
      auto* const relation = new Relation(interaction_, type, references);
      relation->RegisterWithInteraction();
      relation->SetAlignment(alignment);
      SnapshotXMLIO writer("R", false, false);
      ASSERT_TRUE(relation->DoIO(writer));
      std::string text;
      writer.GetCurrentElementText(text);
      SnapshotXMLIO reader("R", false, false);
      ASSERT_TRUE(reader.LoadNodeFromString(text.c_str(), "R") && reader.BeginElement("R"));
      const Relation* const copy = Relation::CreateFromXML(interaction_, reader);
      ASSERT_NE(nullptr, copy);
      EXPECT_EQ(alignment, copy->GetAlignment()) << type;
    }
  }
}

TEST_F(Relations, GoBackToWhatTheyWereBeforeAFind) {
  Relation* const relation = Relation::CreateBinary(interaction_, QOR::RelationTypeParallel, top_, bottom_);
  relation->SetReferenceBoundaryReferences(bottom_, {side_});
  relation->SetReferenceHelpData(top_, HelpData(Vec{1, 2, 3}));
  Reference* const front = ReferTo(FaceAt(block_, {50, 0, 10}));
  NonPersistentObjectManager& found = interaction_->GetNonPersistentObjectManager();
  // With its references or without: either puts the links back.
  for (const bool withReferences : {false, true}) {
    // Noted before the changes, as Clear below goes back to the state held here.
    found.AddPreFindObject(relation);
    for (Reference* const reference : {top_, bottom_, side_}) {
      if (withReferences) found.AddPreFindObject(reference);
    }
    // The bottom takes its boundary along when it is swapped out, which is why the side then
    // counts no relation.
    relation->SwapReference(bottom_, front);
    // Help data is the exception to the restoring: it keeps these values and does not return to
    // those it had when the relation was noted.
    relation->SetReferenceHelpData(top_, HelpData(Vec{4, 5, 6}));
    EXPECT_EQ(0, side_->GetRelationCount());
    found.Clear(true);
    EXPECT_EQ((Relation::References{top_, bottom_}), relation->GetReferences());
    EXPECT_EQ(std::vector<Reference*>{side_}, relation->GetReferenceBoundaryReferences(bottom_));
    EXPECT_EQ((std::vector<double>{4, 5, 6}), relation->GetReferenceHelpData(top_)->values) << "as it was dragged";
    // The side is linked through the boundary of the bottom alone, so a count of 1 shows that this
    // came back too. A link made twice or left on front would also upset the second round.
    for (const Reference* const reference : {top_, bottom_, side_}) EXPECT_EQ(1, reference->GetRelationCount());
    EXPECT_EQ(0, front->GetRelationCount());
  }
}

TEST_F(Relations, TellOnWhichSideFacesLieOfEachOther) {
  // The pocket is 20 wide about x 70 and 5 deep, so its walls are at x 60 and 80 and its floor is
  // at z 15, below the top at z 20.
  const int tube = MakePlate({.holes = {{30, 30, 5}}, .pockets = {{70, 30, 20, 20, 5}}});
  // The boss of radius 12 stands about the same axis as the hole of radius 5. Together they bound
  // a wall 12 - 5 = 7 thick, though they belong to two bodies.
  const int boss = MakePlate({.roundBosses = {{30, 30, 12, 4}}});
  // Opposed faces give a positive value with material between them, such as 20 through the block,
  // and a negative one across a gap, such as -20 in the pocket. Aligned faces look the same way,
  // and the value runs from the first to the second in that direction: from the floor at 15 up to
  // the top at 20 is 5, and the other way round is -5.
  const struct {
    const char* what;
    int first, second;
    QOR::AlignmentType alignment;
    double value;
  } cases[] = {
      {"through the material", FaceAt(block_, {50, 30, 20}), FaceAt(block_, {50, 30, 0}), QOR::AlignmentTypeOpposed,
       20},
      {"across a pocket", FaceAt(tube, {60, 30, 18}), FaceAt(tube, {80, 30, 18}), QOR::AlignmentTypeOpposed, -20},
      {"floor and top", FaceAt(tube, {70, 30, 15}), TopFace(tube), QOR::AlignmentTypeAligned, 5},
      {"top and floor", TopFace(tube), FaceAt(tube, {70, 30, 15}), QOR::AlignmentTypeAligned, -5},
      {"hole in a tube", FaceAt(tube, {35, 30, 10}), FaceAt(boss, {42, 30, 22}), QOR::AlignmentTypeOpposed, 7},
  };
  for (const auto& c : cases) {
    Relation::KYMOffset offset;
    Relation::OffsetSides sides;
    // Works from the two faces alone; no relation has to be made first.
    ASSERT_TRUE(Relation::ComputeKYMAlignmentAndValueForGivenEntities(interaction_, {c.first, true}, {c.second, true},
                                                                      offset, sides))
        << c.what;
    EXPECT_EQ(c.alignment, KYMUtils::GetAlignmentType(offset.alignment)) << c.what;
    EXPECT_NEAR(c.value, offset.value, 1e-9) << c.what;
  }
}

// They lie one above the other, and which of the two is named first does not matter.
TEST_F(Relations, HoldBetweenOffsetsOfOneFreeSurface) {
  BXUtils kernel;
  const Vec centre;
  const Dir axis(0, 1, 0), right(1, 0, 0);
  const double radius = 40, minorRadius = 15;
  // The ellipse is swept along its own normal, which gives a surface without a single radius.
  const int profile =
      kernel.GeometryCreate(EntityClass::Ellipse, 0, nullptr, &centre, &axis, &radius, nullptr, &minorRadius, &right);
  const int surface = kernel.SweptSurfaceCreate(profile, axis);
  // At 2 and 8 from the same surface, the two are 6 apart everywhere.
  Reference* const ends[] = {ReferTo(kernel.OffsetSurfaceCreate(surface, 2)),
                             ReferTo(kernel.OffsetSurfaceCreate(surface, 8))};
  for (const int first : {0, 1}) {
    Relation* const offset =
        Relation::CreateBinary(interaction_, QOR::RelationTypeOffset, ends[first], ends[1 - first]);
    ASSERT_NE(nullptr, offset);
    offset->SetAlignment(QOR::AlignmentTypeAligned);
    for (const double value : {6.0, -6.0}) {
      bool isSatisfied = false;
      offset->SetValue(value);
      EXPECT_TRUE(offset->IsSatisfied(isSatisfied));
      // The value is signed from the first reference to the second. It is 6 when the inner offset
      // is named first and -6 when the outer one is, so two of the four combinations hold.
      EXPECT_EQ((value > 0) == (first == 0), isSatisfied) << first << ", " << value;
    }
  }
}

TEST_F(Relations, HoldForTheUserAsForTheSolver) {
  const int plate = MakePlate({.holes = {{50, 30, 5}}});
  const int top = TopFace(plate), side = FaceAt(plate, {100, 30, 10});
  // On the wall of the hole, at 50 + 5 along x. The hole's axis runs along z.
  Reference* const hole = ReferTo(FaceAt(plate, {55, 30, 10}));
  QOR::ResultType result{};
  // The head reference stands for the class that the hole belongs to, and a relation on it must be
  // judged like one on the hole itself.
  Reference* const head = EquivalenceClass::Create(interaction_, QOR::EquivalenceClassTypeIdentical, {hole}, result)
                              ->GetOrMakeHeadReference();
  // A hole is judged by its axis against the face and not against the face's normal. The axis
  // along z is therefore perpendicular to the top and parallel to the side.
  const struct {
    const char* what;
    QOR::RelationType type;
    int face;
    bool holds;
  } cases[] = {
      {"upright on the top", QOR::RelationTypePerpendicular, top, true},
      {"along the top", QOR::RelationTypeParallel, top, false},
      {"along the side", QOR::RelationTypeParallel, side, true},
      {"upright on the side", QOR::RelationTypePerpendicular, side, false},
  };
  for (const auto& c : cases) {
    for (Reference* const reference : {hole, head}) {
      // Relations from earlier rounds stay in the interaction, also those that contradict this
      // one, so the answer has to come from this relation alone.
      Relation* const relation = Relation::CreateBinary(interaction_, c.type, reference, ReferTo(c.face));
      bool isSatisfied = false;
      // The return value says that the relation could be judged, and the argument carries the
      // verdict.
      EXPECT_TRUE(relation->IsSatisfied(isSatisfied)) << c.what;
      EXPECT_EQ(c.holds, isSatisfied) << c.what << (reference == head ? ", as the head of its class" : "");
    }
  }
}
