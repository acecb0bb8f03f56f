/*
 * Checks rectangular, circular and user-defined face patterns on a plate with six holes, through
 * lookup, editing, saving, loading and rolling back. The fixture starts an interaction, makes the
 * plate and refers to a face of each hole; the tests build patterns on those references and ask
 * which occurrence a face belongs to. Occurrences of a grid are numbered along x first, so hole i
 * sits in column i % 3 and row i / 3. Old or damaged files are imitated by writing a pattern to a
 * string, altering the text and reading it back.
 */
#include "features/patterns/CircularPattern.h"

#include <gtest/gtest.h>

#include <numbers>

#include "diagnostics/SnapshotXMLIO.h"
#include "features/patterns/RectangularPattern.h"
#include "features/patterns/UserDefinedPattern.h"
#include "geometry/Tolerances.h"
#include "geometry/Xform.h"
#include "host/Result.h"
#include "interaction/Reference.h"
#include "support/Interaction.h"

using namespace VOVERAD019;

namespace {

constexpr double kPi = std::numbers::pi;
using Action = QOR::EditFacePatternActionType;
constexpr Action kKeep = QOR::EditFacePatternActionTypeKeep, kRemove = QOR::EditFacePatternActionTypeRemove,
                 kAdd = QOR::EditFacePatternActionTypeAdd;

class Patterns : public testing::Test {
 protected:
  // The face is looked up on the plate by a point on it, so the plate has to exist before this is
  // called.
  Reference* ReferTo(const kernel::Vec3& place) {
    return Reference::Create(interaction_, FaceAt(plate_, place), nullptr);
  }
  static std::string Write(SerializableObject& pattern) {
    SnapshotXMLIO writer("R", false, false);
    EXPECT_TRUE(pattern.DoIO(writer));
    std::string text;
    writer.GetCurrentElementText(text);
    return text;
  }
  // The element around the pattern has to be loaded and entered before the pattern can be read. A
  // refused pattern comes back as null.
  RectangularPattern* Read(const std::string& text) {
    SnapshotXMLIO reader("R", false, false);
    EXPECT_TRUE(reader.LoadNodeFromString(text.c_str(), "R") && reader.BeginElement("R"));
    return RectangularPattern::CreateFromXML(interaction_, reader);
  }
  // Three columns and two rows.
  RectangularPattern* MakeGrid() {
    // The first hole is the seed, occurrence 0. The side faces at x = 100 and y = 60 give the
    // directions, and the steps of 25 and 20 are those between the holes.
    RectangularPattern* const grid = RectangularPattern::Create(interaction_, {holes_[0]}, 3, 2, 25, 20,
                                                                ReferTo({100, 30, 10}), ReferTo({50, 60, 10}));
    // Create knows the seed alone, so the other places are filled here: i = 5 goes to column 2,
    // row 1.
    for (int i = 1; i < 6; ++i) grid->SetOccurrence({holes_[i]}, i % 3, i / 3);
    return grid;
  }

  // Members are initialised in the order of their declaration: the references need the plate and
  // the interaction. Destruction runs the other way, so the interaction ends last.
  const LiveInteraction interaction_;
  const int plate_ =
      MakePlate({.holes = {{25, 20, 5}, {50, 20, 5}, {75, 20, 5}, {25, 40, 5}, {50, 40, 5}, {75, 40, 5}}});
  // Each point lies on the wall of its hole, one radius to the right of the centre: 25 + 5 = 30
  // for the first.
  Reference* const holes_[6] = {ReferTo({30, 20, 10}), ReferTo({55, 20, 10}), ReferTo({80, 20, 10}),
                                ReferTo({30, 40, 10}), ReferTo({55, 40, 10}), ReferTo({80, 40, 10})};
};

}  // namespace

TEST_F(Patterns, KnowWhichFaceRepeatsWhich) {
  const RectangularPattern* const grid = MakeGrid();
  int member = -1;
  EXPECT_EQ(5, grid->FindOccurrenceFromTag(holes_[5]->GetEntityTag(), &member, false));
  EXPECT_EQ(0, member);
  // The face keeps its member and changes its occurrence: from hole 5, occurrence 4 leads to hole
  // 4.
  EXPECT_EQ(holes_[4]->GetEntityTag(), grid->GetPatternFace(holes_[5]->GetEntityTag(), 4));
  std::vector<Reference*> faces;
  EXPECT_TRUE(grid->GetPatternedFaces(holes_[2]->GetEntityTag(), member, faces, true));
  EXPECT_EQ(std::vector<Reference*>(std::begin(holes_), std::end(holes_)), faces);

  Xform transform;
  // Occurrence 5 is two columns and one row from the seed, hence 2 * 25 and 1 * 20. Index 6 is one
  // past the last.
  ASSERT_TRUE(grid->GetTransformBetweenOccurrences(0, 5, transform));
  EXPECT_TRUE(ArePositionsCoincident({50, 20, 0}, transform.translation));
  EXPECT_FALSE(grid->GetTransformBetweenOccurrences(0, 6, transform));
}

TEST_F(Patterns, AreRefusedFromAFileThatListsFewerThanItCounts) {
  std::string text = Write(*MakeGrid());
  const RectangularPattern* const copy = Read(text);
  ASSERT_NE(nullptr, copy);
  EXPECT_EQ(6, copy->GetOccurrenceCount());
  for (const std::string name : {"xCount=\"", "yCount=\""}) {
    const std::size_t place = text.find(name);
    ASSERT_NE(std::string::npos, place) << text;
    // The change stays in the text for the second pass. Already 2000000000 columns by 2 rows make
    // 4000000000, more than a signed 32-bit integer holds, so a wrapped product must not pass for
    // a small count.
    text.replace(place + name.size(), 1, "2000000000");
    EXPECT_EQ(nullptr, Read(text));
  }
}

TEST_F(Patterns, NumberTheOccurrencesOfARingInFiles) {
  const std::string text = Write(*CircularPattern::CreateClosed(interaction_, {holes_[0]}, 4, holes_[1]));
  for (const char* const index : {"index=\"0\"", "index=\"3\""}) EXPECT_NE(std::string::npos, text.find(index)) << text;
}

TEST_F(Patterns, ReadTheFlagThatOldFilesHaveForTheirBehaviour) {
  const std::string text = Write(*MakeGrid());
  const std::size_t behaviour = text.find("structureObjectBehaviourType=\""),
                    spacing = text.find("spacingBehaviour=\"");
  ASSERT_TRUE(spacing < behaviour && behaviour != std::string::npos) << text;
  // The case of the letters makes no difference to the flag, and an empty one counts as false.
  const struct {
    const char* flag;
    StructureObject::Behaviour behaviour;
    QOR::FacePatternSpacingBehaviourType spacing;
  } cases[] = {
      {"true",
       {QOR::StructureObjectBehaviourTypeChangeSpacing, 1},
       QOR::FacePatternSpacingBehaviourTypeFixedIfPossible},
      {"True",
       {QOR::StructureObjectBehaviourTypeChangeSpacing, 1},
       QOR::FacePatternSpacingBehaviourTypeFixedIfPossible},
      {"FALSE", {QOR::StructureObjectBehaviourTypeChangeLeafShape, -1}, QOR::FacePatternSpacingBehaviourTypeFixed},
      {"", {QOR::StructureObjectBehaviourTypeChangeLeafShape, -1}, QOR::FacePatternSpacingBehaviourTypeFixed},
  };
  for (const auto& c : cases) {
    std::string old = text;
    // The later attribute is cut first, so that the offset of the earlier one still holds.
    old.replace(behaviour, old.find(' ', behaviour) - behaviour, "");
    old.replace(spacing, old.find(' ', spacing) - spacing, "rigidOccurrences=\"" + std::string(c.flag) + "\"");
    const RectangularPattern* const read = Read(old);
    ASSERT_NE(nullptr, read) << old;
    EXPECT_EQ(c.behaviour, read->GetStructureObjectBehaviour()) << c.flag;
    EXPECT_EQ(c.spacing, read->GetStoredSpacingBehaviour()) << c.flag;
  }
}

// The side faces of the plate give the directions: without one the first column or row is left.
TEST_F(Patterns, LoseWhatTheyLoseTheDirectionOf) {
  RectangularPattern* const grid = MakeGrid();
  const int mark = interaction_->CreateMark();
  // The grid shrinks from 3 by 2 to 1 by 2. Hole 3, in column 0 and row 1, therefore moves from
  // index 3 to index 1, and the holes of the dropped columns lose the pattern as a user.
  grid->GetXDirection()->Destroy();
  EXPECT_EQ(1, grid->GetXCount());
  EXPECT_EQ(2, grid->GetOccurrenceCount());
  EXPECT_EQ(1, grid->FindOccurrenceFromTag(holes_[3]->GetEntityTag(), nullptr, false));
  EXPECT_TRUE(holes_[1]->GetUsingObjects().empty());
  // Rolling back has to restore the counts together with the members, since the index of hole 4
  // depends on the number of columns.
  ASSERT_TRUE(interaction_->RollToMark(mark));
  EXPECT_EQ(6, grid->GetOccurrenceCount());
  EXPECT_EQ(4, grid->FindOccurrenceFromTag(holes_[4]->GetEntityTag(), nullptr, false));
}

TEST_F(Patterns, HoldOnlyWhatTellsThemWhenItGoes) {
  Object* const other = UserDefinedPattern::Create(interaction_, {holes_[5]});
  // The other pattern is not taken as a member, but its place stays as null, so later members
  // would keep their positions.
  const auto* const pattern = UserDefinedPattern::Create(interaction_, {holes_[0], other});
  EXPECT_EQ((std::vector<Object*>{holes_[0], nullptr}), pattern->GetOccurrence(0, false));
}

TEST_F(Patterns, TakeTheActionsOfAnEdit) {
  RectangularPattern* const grid = MakeGrid();
  EXPECT_FALSE(grid->UpdateOccurrences({kKeep, kKeep}, {})) << "one too few";
  // Values that are no known action are skipped and use up no column. The rest keeps column 0,
  // removes column 1, adds an empty one and keeps column 2, so hole 2 is still at index 2.
  ASSERT_TRUE(grid->UpdateOccurrences({Action(7), kKeep, kRemove, kAdd, kKeep}, {kKeep, kKeep, Action(-1)}));
  EXPECT_EQ(3, grid->GetXCount());
  EXPECT_EQ(2, grid->FindOccurrenceFromTag(holes_[2]->GetEntityTag(), nullptr, false));
  EXPECT_TRUE(grid->IsOccurrenceMissing(1));
  EXPECT_TRUE(holes_[1]->GetUsingObjects().empty());

  // Four occurrences share a full turn about the hole at (50, 20), a quarter each. Two steps make
  // a half turn, which takes (25, 20) to (75, 20).
  CircularPattern* const ring = CircularPattern::CreateClosed(interaction_, {holes_[0]}, 4, holes_[1]);
  EXPECT_NEAR(kPi / 2, ring->GetSpacing(), 1e-12);
  Xform turn;
  ASSERT_TRUE(ring->GetTransformBetweenOccurrences(0, 2, turn));
  EXPECT_TRUE(ArePositionsCoincident({75, 20, 0}, turn * Vec{25, 20, 0}));
}

// What holds a pattern, at any depth, counts its occurrences anew.
TEST_F(Patterns, KnowWhatHasChangedBelowThem) {
  const auto hold = [this](Object* inner) {
    return RectangularPattern::Create(interaction_, {inner}, 1, 1, 0, 0, nullptr, nullptr);
  };
  RectangularPattern* const row =
      RectangularPattern::Create(interaction_, {holes_[0]}, 2, 1, 25, 0, ReferTo({100, 30, 10}), nullptr);
  row->SetOccurrence({holes_[1]}, 1, 0);
  const RectangularPattern* const outer = hold(hold(hold(row)));
  const auto find = [&](int hole) {
    return outer->FindOccurrenceFromTag(holes_[hole]->GetEntityTag(), nullptr, false);
  };
  // Asking before the edit matters: a count that the outer pattern kept from here would still give
  // 1 afterwards.
  EXPECT_EQ(1, find(1));
  // The new column goes between the two old ones, which moves hole 1 from index 1 to 2. The single
  // row needs no actions.
  ASSERT_TRUE(row->UpdateOccurrences({kKeep, kAdd, kKeep}, {}));
  EXPECT_EQ(2, find(1));
  row->Destroy();
  EXPECT_EQ(-1, find(1));
}
