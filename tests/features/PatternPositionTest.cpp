/*
 * Checks how a place in a pattern is named by pattern, occurrence and index, or by a vertex, and
 * how it is turned back into entities. The fixture gives a plate with six holes, from which tests
 * build rows, a pattern of rows, a grid and patterns of edges. What occurrence and index count
 * depends on the behaviour set on the pattern, so it is set before a position is made. The tests
 * also look at which position leads another one.
 */
#include "features/patterns/PatternPosition.h"

#include <gtest/gtest.h>

#include "adaptors/kernel/BXUtils.h"
#include "features/patterns/CircularPattern.h"
#include "features/patterns/RectangularPattern.h"
#include "geometry/Tolerances.h"
#include "geometry/Xform.h"
#include "host/Enums.h"
#include "interaction/Reference.h"
#include "support/Interaction.h"

using namespace VOVERAD019;

namespace {

using Tags = std::vector<int>;
using Vertex = PatternPosition::VertexIdentifier;

// A plate with two rows of three holes.
struct PatternPositions : testing::Test {
  Reference* ReferTo(int entity) { return Reference::Create(interaction, entity, nullptr); }

  const LiveInteraction interaction;
  const int plate =
      MakePlate({.holes = {{25, 20, 5}, {50, 20, 5}, {75, 20, 5}, {25, 40, 5}, {50, 40, 5}, {75, 40, 5}}});
  // The end faces serve as axes: patterns step along x by the one and along y by the other.
  Reference* const x = ReferTo(FaceAt(plate, {100, 30, 10}));
  Reference* const y = ReferTo(FaceAt(plate, {50, 60, 10}));
  // Row by row, so that the hole in column i of row j is holes[3 * j + i]. The tests rely on this
  // order.
  const Tags holes = {FaceAt(plate, {30, 20, 10}), FaceAt(plate, {55, 20, 10}), FaceAt(plate, {80, 20, 10}),
                      FaceAt(plate, {30, 40, 10}), FaceAt(plate, {55, 40, 10}), FaceAt(plate, {80, 40, 10})};
  // Create places the first occurrence, the loop the other two. With first = 3 the row takes holes
  // 3, 4 and 5.
  RectangularPattern* MakeRow(int first) {
    RectangularPattern* const row =
        RectangularPattern::Create(interaction, {ReferTo(holes[first])}, 3, 1, 25, 0, x, nullptr);
    for (int i = 1; i < 3; ++i) row->SetOccurrence({ReferTo(holes[first + i])}, i, 0);
    return row;
  }
};

}  // namespace

TEST_F(PatternPositions, NameTheSamePlaceInEveryOccurrence) {
  RectangularPattern* const lower = MakeRow(0);
  RectangularPattern* const both = RectangularPattern::Create(interaction, {lower}, 1, 2, 0, 20, nullptr, y);
  // The second row is itself a pattern and becomes occurrence (0, 1) of the outer one.
  both->SetOccurrence({MakeRow(3)}, 0, 1);
  using Behaviour = StructureObject::Behaviour;
  const Behaviour leaf(QOR::StructureObjectBehaviourTypeChangeLeafShape, kNoSpacing),
      ofMembers(QOR::StructureObjectBehaviourTypeChangeSpacing, kSpacingOfMembers),
      own(QOR::StructureObjectBehaviourTypeChangeSpacing, kOwnSpacing),
      rigid(QOR::StructureObjectBehaviourTypeAllRigid, kNoSpacing);
  const int axis = x->GetEntityTag();
  // With the leaf behaviour the occurrence counts through both rows: 4 = 1 * 3 + 1 is the middle
  // hole of the second row. With the spacing of the members it selects the row and index the place
  // within it, so 1 and 2 give holes[5]. With the outer pattern's own spacing the whole row and
  // its axis answer, whatever the index. Rigid ones have no entities.
  const struct {
    const char* what;
    Behaviour behaviour;
    Pattern* pattern;
    int occurrence, index;
    // A tag of 0 stands for a place that does not exist, which differs from an empty list.
    Tags entities;
  } cases[] = {{"a member", leaf, lower, 1, 0, {holes[1]}},
               {"no member", leaf, lower, 1, 4, {0}},
               {"an occurrence", leaf, lower, 2, PatternPosition::kNone, {holes[2]}},
               {"an axis", leaf, lower, PatternPosition::kXAxis, PatternPosition::kNone, {axis}},
               {"an axis that there is not", leaf, lower, PatternPosition::kYAxis, PatternPosition::kNone, {0}},
               {"through both rows", leaf, both, 4, 0, {holes[4]}},
               {"an occurrence of a row", ofMembers, both, 1, 2, {holes[5]}},
               {"a row's axis", ofMembers, both, 1, PatternPosition::kXAxis, {axis}},
               {"a row with its axis", own, both, 1, 2, {holes[3], holes[4], holes[5], axis}},
               {"nothing", rigid, both, 1, 0, {}}};
  for (const auto& c : cases) {
    // Set on the outer pattern even where the case asks about the lower row, and before the
    // position is made.
    both->SetStructureObjectBehaviourType(c.behaviour.first, c.behaviour.second);
    EXPECT_EQ(c.entities, PatternPosition(c.pattern, c.occurrence, c.index).GetEntitiesOfPosition()) << c.what;
  }
  both->SetStructureObjectBehaviourType(ofMembers.first, ofMembers.second);
  EXPECT_EQ("ChangeSpacing,1", PatternPosition::PatternBehaviourToString(*both));
  // Goes the other way, from an entity to its place: the tag of the x axis is recognised, that of
  // a hole is not an axis.
  EXPECT_EQ(PatternPosition::kXAxis, PatternPosition::MakeAxisPosition(axis, lower).occurrence);
  EXPECT_EQ(PatternPosition::kNoAxis, PatternPosition::MakeAxisPosition(holes[0], lower).occurrence);
}

// In a grid of rigid occurrences the first of a row leads the row.
TEST_F(PatternPositions, AreLedByOthers) {
  RectangularPattern* const grid = RectangularPattern::Create(interaction, {ReferTo(holes[0])}, 3, 2, 25, 20, x, y);
  // Numbers the occurrences row by row: i = 4 goes to column 1 of row 1.
  for (int i = 1; i < 6; ++i) grid->SetOccurrence({ReferTo(holes[i])}, i % 3, i / 3);
  const auto leaderOf = [grid](int occurrence) {
    const PatternPosition position(grid, occurrence, 0);
    // Only a start value, which counts as the leader if the search succeeds. Otherwise -1 is
    // returned.
    PatternPosition master = position;
    return position.FindMasterPosition(master) ? master.occurrence : -1;
  };
  // Before the grid is made rigid, the first occurrence leads each of the others directly.
  EXPECT_EQ((Tags{-1, 0, 0, 0, 0, 0}),
            (Tags{leaderOf(0), leaderOf(1), leaderOf(2), leaderOf(3), leaderOf(4), leaderOf(5)}));
  grid->SetStructureObjectBehaviourType(QOR::StructureObjectBehaviourTypeAllRigid, kNoSpacing);
  // Now 0 leads its own row and 3, the first of the second row, and 3 leads 4 and 5.
  EXPECT_EQ((Tags{-1, 0, 0, 0, 3, 3}),
            (Tags{leaderOf(0), leaderOf(1), leaderOf(2), leaderOf(3), leaderOf(4), leaderOf(5)}));
  // A rigid occurrence is one place as a whole, so the index 0 passed in is dropped.
  EXPECT_EQ(PatternPosition::kNone, PatternPosition(grid, 4, 0).index);
  EXPECT_EQ((Tags{4, 5}), PatternPosition(grid, 3, 0).GetRowOccurrencesAfterFirst());
  // Occurrence 1 is in the middle of its row, 2 at the end of it.
  EXPECT_FALSE(PatternPosition(grid, 1, 0).IsBoundaryPosition());
  EXPECT_TRUE(PatternPosition(grid, 2, 0).IsBoundaryPosition());
}

TEST_F(PatternPositions, FindAVertexByTheEdgesOfOneOccurrence) {
  const int left = EdgeAt(plate, {0, 30, 20}), right = EdgeAt(plate, {100, 30, 20}), front = EdgeAt(plate, {50, 0, 20});
  RectangularPattern* const edges = RectangularPattern::Create(interaction, {ReferTo(left)}, 2, 1, 100, 0, x, nullptr);
  edges->SetOccurrence({ReferTo(right)}, 1, 0);
  for (const Vertex end : {Vertex::First, Vertex::Second}) {
    // The order in which the edge lists its vertices decides which is First and which is Second.
    const int vertex = BXUtils().EdgeGetVertices(right)[end == Vertex::First ? 0 : 1];
    // Made from the vertex alone: the position has to find out that it ends the edge of occurrence
    // 1, and then has to lead back to the same vertex.
    const PatternPosition position(edges, vertex);
    EXPECT_EQ(std::tuple(1, 0, end), std::tuple(position.occurrence, position.index, position.vertex));
    EXPECT_EQ(Tags{vertex}, position.GetEntitiesOfPosition());
  }
  RectangularPattern* const meeting =
      RectangularPattern::Create(interaction, {ReferTo(left)}, 2, 1, 100, 0, x, nullptr);
  // The edges at x = 0 and y = 0 meet in the corner (0, 0, 20). That vertex fits occurrences 0 and
  // 1 alike, so no position is chosen and the pattern stays null.
  meeting->SetOccurrence({ReferTo(front)}, 1, 0);
  EXPECT_EQ(nullptr, PatternPosition(meeting, VertexAt(plate, {0, 0, 20})).pattern) << "it is in both";
}
