/*
 * Checks which behaviour a pattern is given by the selection that is dragged. Each case makes six
 * bosses on a plate and a pattern of some of them, then passes face numbers to Decide. That sets
 * up the drag, the solver and the manager and lets the decision run seed by seed. The answer is
 * read from the pattern that the case made, and the finder is stubbed out so that no other pattern
 * can take part.
 */
#include "configure/algorithm2/PatternGroupBehaviour.h"

#include <gtest/gtest.h>

#include "configure/algorithm1/ConfigureManager.h"
#include "features/patterns/CircularPattern.h"
#include "features/patterns/RectangularPattern.h"
#include "host/Enums.h"
#include "interaction/Reference.h"
#include "modelling/operations/OperationsManager.h"
#include "solver/Solver.h"
#include "support/Interaction.h"
#include "update/UpdateManager.h"

using namespace VOVERAD019;

namespace {

using Behaviour = StructureObject::Behaviour;
constexpr auto kSpacing = QOR::StructureObjectBehaviourTypeChangeSpacing,
               kLeafShape = QOR::StructureObjectBehaviourTypeChangeLeafShape,
               kRigid = QOR::StructureObjectBehaviourTypeAllRigid;

// Without a find: only what the host has made ties the patterns.
struct Decider : PatternGroupBehaviour {
  using PatternGroupBehaviour::PatternGroupBehaviour;
  void FindEquivalenceClassesAndRelations(const std::vector<RefDefPair>&) override {}
  std::vector<Pattern*> GetFoundPatterns(const RefDefPair&) const override { return {}; }
};

// Two rows of three round bosses. A wall and an end each: numbers 2 n and 2 n + 1.
struct Bosses {
  Bosses() {
    // The lower row holds bosses 0 to 2 and so faces 0 to 5, the upper one bosses 3 to 5 and faces
    // 6 to 11. Face 9, for example, is the end of boss 4, at x 50 and y 45.
    for (const double y : {15, 45}) {
      for (const double x : {20, 50, 80}) {
        // A boss has a radius of 5 and its end lies at height 30, so a point 5 beside its middle
        // at height 25 meets the wall.
        faces.push_back(Reference::Create(interaction, FaceAt(plate, {x + 5, y, 25}), nullptr));
        faces.push_back(Reference::Create(interaction, FaceAt(plate, {x, y, 30}), nullptr));
      }
    }
  }
  std::vector<Object*> Boss(int number) { return {faces[2 * number], faces[2 * number + 1]}; }
  RectangularPattern* MakeRow(int first) {
    // Three in the first direction, 30 apart, matches the bosses at x 20, 50 and 80. Create gets
    // only the first boss, so the other two must be set one by one.
    RectangularPattern* const row = RectangularPattern::Create(interaction, Boss(first), 3, 1, 30, 0, side, nullptr);
    for (int i = 1; i < 3; ++i) row->SetOccurrence(Boss(first + i), i, 0);
    return row;
  }
  RectangularPattern* MakeRows() {
    RectangularPattern* const lower = MakeRow(0);
    // The members of this pattern are rows, not faces: two of them in the second direction, 30
    // apart, as y goes from 15 to 45. The second row starts at boss 3.
    RectangularPattern* const rows = RectangularPattern::Create(interaction, {lower}, 1, 2, 0, 30, nullptr, back);
    rows->SetOccurrence({MakeRow(3)}, 0, 1);
    return rows;
  }
  // The host drags these faces.
  void Decide(const std::vector<int>& selected) {
    std::vector<RefDefPair> seeds;
    for (const int face : selected) {
      // The selection is told to the interaction as well as gathered as seeds, because the manager
      // gets its seeds separately.
      interaction->TestAddSelectedReference(faces[face]);
      seeds.push_back(faces[face]->GetRefDefPair());
    }
    interaction->EnsureUpdateManager();
    interaction->GetUpdateManager()->CreateSolver();  // begins the edit that the decision belongs to
    OperationsManager& operations = *interaction->GetOperationsManager();
    // The drag must exist before AddSolverData passes the operations on to the solver.
    operations.CreateDragLinearOperation({}, {0, 0, 1}, {});
    Solver solver(interaction, nullptr, false, 530002);
    operations.AddSolverData(solver);
    ConfigureManager manager(interaction, nullptr, &operations, nullptr);
    manager.AddInitialSeedEntities(seeds);
    Decider decider(manager, operations);
    // The reset comes once, before the loop, so the seeds of one selection are judged together.
    // Face 3 alone gives a change of leaf shape, but faces 3 and 9 give a rigid pattern.
    decider.ResetForConfigure();
    for (const RefDefPair& seed : seeds) decider.DeterminePatternGroupAndBehaviour(seed);
  }

  // The interaction comes first because the plate and the references are made in it. The list of
  // faces is filled only in the constructor body, when all of these members are ready.
  const LiveInteraction interaction;
  const int plate = MakePlate(
      {.roundBosses = {
           {20, 15, 5, 10}, {50, 15, 5, 10}, {80, 15, 5, 10}, {20, 45, 5, 10}, {50, 45, 5, 10}, {80, 45, 5, 10}}});
  Reference* const side = Reference::Create(interaction, FaceAt(plate, {100, 30, 10}), nullptr);
  Reference* const back = Reference::Create(interaction, FaceAt(plate, {50, 60, 10}), nullptr);
  std::vector<Reference*> faces;
};

}  // namespace

TEST(PatternGroupBehaviour, FollowsFromWhatIsSelected) {
  const struct {
    const char* what;
    // A plain function pointer, so the lambdas in the table cannot capture and must get the bosses
    // as an argument.
    Pattern* (*make)(Bosses&);
    std::vector<int> selected;
    Behaviour expected;
  } cases[] = {
      {"a boss of a row that stays", [](Bosses& b) -> Pattern* { return b.MakeRow(0); }, {0, 1}, {kRigid, kNoSpacing}},
      {"a boss of a row that may change",
       [](Bosses& b) -> Pattern* {
         Pattern* const row = b.MakeRow(0);
         // The row of the first case is left as it was made and turns out rigid. Here its spacing
         // may change, and the behaviour set beforehand is also the expected one.
         row->SetSpacingBehaviour(QOR::FacePatternSpacingBehaviourTypeChange);
         row->SetStructureObjectBehaviourType(kSpacing, kSpacingOfMembers);
         return row;
       },
       {0, 1},
       {kSpacing, kSpacingOfMembers}},
      {"an end of a boss",
       [](Bosses& b) -> Pattern* {
         Pattern* const row = b.MakeRow(0);
         // Starting from rigid shows that the decision replaces an earlier behaviour when only an
         // end is dragged.
         row->SetStructureObjectBehaviourType(kRigid, kNoSpacing);
         return row;
       },
       {1},
       {kLeafShape, kNoSpacing}},
      {"a boss in a circle",
       [](Bosses& b) -> Pattern* {
         // Face 4 is the wall of boss 2, a round face that can serve as the axis.
         Pattern* const arc = CircularPattern::CreateOpen(b.interaction, b.Boss(0), 2, 1, b.faces[4]);
         arc->SetStructureObjectBehaviourType(kSpacing, kSpacingOfMembers);
         return arc;
       },
       {0, 1},
       {kSpacing, kSpacingOfMembers}},
      {"a row in a pattern",
       [](Bosses& b) -> Pattern* { return b.MakeRows(); },
       {0, 1, 2, 3, 4, 5},
       {kSpacing, kOwnSpacing}},
      {"the first boss of a row in a pattern",
       [](Bosses& b) -> Pattern* { return b.MakeRows(); },
       {0, 1},
       {kSpacing, kSpacingOfMembers}},
      {"an end in a pattern", [](Bosses& b) -> Pattern* { return b.MakeRows(); }, {3}, {kLeafShape, kNoSpacing}},
      {"ends in both rows", [](Bosses& b) -> Pattern* { return b.MakeRows(); }, {3, 9}, {kRigid, kNoSpacing}},
  };
  for (const auto& c : cases) {
    // Each case needs bosses of its own, since selecting and deciding leave their marks on the
    // interaction.
    Bosses bosses;
    // For the cases that use MakeRows this is the outer pattern. Faces 0 to 5 are the whole lower
    // row, one member of it, and give its own spacing. Faces 0 and 1 are just one boss of that row
    // and give the spacing of the members.
    const Pattern* const pattern = c.make(bosses);
    bosses.Decide(c.selected);
    EXPECT_EQ(c.expected, pattern->GetStructureObjectBehaviour()) << c.what;
  }
}
