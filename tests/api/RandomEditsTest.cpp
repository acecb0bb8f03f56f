// Edits at random of a model with one of everything. The variable RANDOM_EDITS asks for that many rounds of 12 edits,
// RANDOM_EDITS_FIRST for the first one: a round is the same wherever it runs.

#include <gtest/gtest.h>

#include "LinearDrag.h"
#include "ModelText.h"
#include "OneOfEach.h"
#include "Processes.h"
#include "RandomChoices.h"
#include "adaptors/kernel/BXUtils.h"
#include "adaptors/kernel/QORBody.h"
#include "api/Places.h"
#include "host/slots/All.h"
#include "kernel/bx_tokens.h"
#include "modelling/FeatureHosts.h"

using namespace QOR;
using VOVERAD019::BXUtils;
using VOVERAD019::QORBody;

namespace {

using List = Array<int>;

// A round seeds the generator in Begin and then takes steps until one fails or kSteps are done.
// TakeStep makes one edit, checks the model, saves and reads it, and rolls back and forth over the
// edit, comparing the text of the model each time.
struct RandomEdits : testing::Test, OneOfEach, RandomChoices {
  static constexpr int kSteps = 12;  // of one round

  RandomEdits() : RandomChoices(host, part) {
    // Tell describes the bodies in this list, so grid and featured have to be in it for changes to
    // them to be noticed.
    bodies.insert(bodies.end(), {grid, featured});
    MakePatterns();
    MakeOffset();
    const int feature = MakeFeature(featured, KYM::FeatureType::Rigid, kBoss, {{5, 5, 20}});
    EXPECT_NE(0, part.Call(slot::CreateCoordinateSystem, feature));
    EXPECT_NE(0, part.Call(slot::CreateInstance, featured, MovedBy({})));
  }

  // Rows of holes in a pattern, mirrored as well.
  void MakePatterns() {
    const int x = Refer(FaceAt(grid, {100, 30, 10})), y = Refer(FaceAt(grid, {50, 60, 10}));
    List rows, walls;
    for (const double place : {15, 45}) {
      Array<List> row;
      for (const double along : {20, 50, 80}) {
        // The point lies on the wall of the hole: the hole at 20, 15 has radius 4, so 24, 15 is on
        // it. Walls 0 to 2 belong to the row at 15, walls 3 to 5 to the row at 45.
        walls.Add(Refer(FaceAt(grid, {along + 4, place, 10})));
        row.Add({walls[walls.GetSize() - 1]});
      }
      // The numbers must fit the plate: three holes at 20, 50 and 80 are 30 apart. Below, the two
      // rows become members of a pattern in the other direction, 15 and 45 again being 30 apart.
      rows.Add(part.Call(slot::CreateRectangularPattern, row, 3, 1, 30.0, 0.0, x, 0));
    }
    EXPECT_NE(0, part.Call(slot::CreateRectangularPattern, Array<List>{{rows[0]}, {rows[1]}}, 1, 2, 0.0, 30.0, 0, y));
    // The plane at 30 lies midway between the rows, so walls 0 and 1 have walls 3 and 4 as their
    // images.
    const int middle = Refer(BXUtils().PlaneCreate({0, 30, 0}, VOVERAD019::GetYAxisDir()));
    EXPECT_NE(0, part.Call(slot::CreateMirror, middle, List{walls[0], walls[1]}, List{walls[3], walls[4]}));
  }

  // Two rectangles, one 5 outside the other.
  void MakeOffset() {
    const double origin[3] = {0, 0, 0}, normal[3] = {0, 0, 1}, x[3] = {1, 0, 0};
    List wires, loops, edges[2];
    for (const double margin : {0.0, 5.0}) {
      const double right = 60 + margin, back = 40 + margin;
      // With margin 5 the corners run from -5, -5 to 65, 45, around the inner rectangle from 0, 0
      // to 60, 40.
      const Vec3 corners[] = {{-margin, -margin, 0}, {right, -margin, 0}, {right, back, 0}, {-margin, back, 0}};
      wires.Add(MakeWire(corners, true));
      // The middles of the four sides, in the same order for both rectangles. The mapping below
      // relies on this when it pairs edges by their index.
      for (const Vec3& place : {Vec3{30, -margin, 0}, {right, 20, 0}, {30, back, 0}, {-margin, 20, 0}}) {
        edges[margin > 0].Add(Refer(EdgeAt(wires[wires.GetSize() - 1], place)));
      }
    }
    EXPECT_NE(0, part.Call(slot::CreateProfile, wires, origin, normal, x));
    for (const List& own : edges) loops.Add(Refer(part.Call(slot::CreateLoop, own)));
    // The outer loop comes first here, and the outer edge first in each pair of the mapping.
    const int offset = part.Call(slot::CreateRelation, RelationTypeOffset, List{loops[1], loops[0]});
    Array<List> mapping;
    for (int i = 0; i < 4; ++i) mapping.Add({edges[1][i], edges[0][i]});
    part.Call(slot::RelationSetOffsetLoopEdgeMapping, offset, mapping);
    EXPECT_TRUE(part.Call(slot::ObjectIsSatisfied, offset));
  }

  // Every other round is for the first algorithm, which refuses models with some kinds of objects.
  void Begin(int round) {
    // Seeding and clearing told make a round independent of the ones this process did before.
    random.seed(round);
    told.clear();
    const bool isFirst = round % 2 == 1;
    part.Call(slot::SetConfigureAlgorithm, isFirst ? ConfigureAlgorithm1 : ConfigureAlgorithm2);
    for (const ObjectType type :
         {ObjectTypeBendConstruction, ObjectTypePlateConstruction, ObjectTypeCoordinateSystem}) {
      // All answers a finished list, so destroying objects in the loop doesn't disturb it. This
      // happens before the first step, so the marks of the steps lie after it and only the roll at
      // the end of the round brings the objects back.
      for (const int object : isFirst ? All(type) : std::vector<int>()) part.Call(slot::DestroyObject, object);
    }
  }

  // Choices.

  int AnyFace() {
    // Draws references until one stands on a face, at most 50 times, so that a model with few or
    // no such references can't hold it up. The answer is then 0.
    for (int i = 0; i < 50; ++i) {
      const int entity = part.Call(slot::ReferenceGetEntity, AnyReference());
      if (BXUtils().EntityIsFace(entity)) return entity;
    }
    return 0;
  }
  // From 0.5 to 4 in either direction and never zero, so an edit by this length does ask for a
  // change.
  double AnyLength() { return (Any(8) + 1) * (Any(2) ? 0.5 : -0.5); }
  Vec3 AnyWay() {
    const double length = AnyLength();
    // The last way is aslant, such as {4, 2, 0}, and so follows no single axis.
    const Vec3 ways[] = {{length, 0, 0}, {0, length, 0}, {0, 0, length}, {length, length / 2, 0}};
    return ways[Any(4)];
  }

  // What is staged, with all ways out.
  void Finish() {
    // An operation that can't be configured isn't started, but Leave still clears what was staged.
    if (part.Call(slot::OperationConfigure)) {
      part.Call(slot::OperationStart);
      part.Call(slot::OperationUpdate);
    }
    Leave();
  }
  void Leave() {
    // One in four is aborted, the rest ended. Both paths then clear the operation and the
    // selection, so nothing staged reaches the next step.
    if (Any(4) == 0) {
      part.Call(slot::OperationAbort);
    } else {
      part.Call(slot::OperationEnd);
    }
    part.Call(slot::OperationClear);
    part.Call(slot::ClearSelections);
  }

  struct Step {
    const char* what;
    void (*take)(RandomEdits& model);
  };
  static const std::vector<Step> kKinds;

  // Undo leaves it when a rule was applied.
  std::string Tell() {
    std::string text = DescribeModel(part, bodies);
    const std::string applied = " wasApplied=\"true\"";
    // The replacement doesn't contain the text searched for, so each pass leaves one fewer and the
    // loop ends.
    for (std::size_t at; (at = text.find(applied)) != std::string::npos;) {
      text.replace(at, applied.size(), " wasApplied=\"false\"");
    }
    return text;
  }
  // Corners and sections tell when they have lost what they stand on, so that the host ends them.
  void EndLostObjects() {
    List invalid;
    part.Call(slot::DebugCheckValidity, part.Tag(), &invalid, nullptr);
    for (const int one : invalid) {
      const ObjectType type = part.Call(slot::GetObjectType, one);
      // Other invalid objects are left alone, so that ExpectSound still reports them.
      if (type == ObjectTypeCorner || type == ObjectTypeSection) part.Call(slot::DestroyObject, one);
    }
  }
  // Answers whether all holds.
  bool TakeStep() {
    const std::string before = Tell();
    // Set before the edit and after the text was taken, so that rolling here must give that text
    // again.
    const int undo = part.Call(slot::CreateMark);
    const Step& step = kKinds[Any(static_cast<int>(kKinds.size()))];
    const int known = CountFailures();
    // Holds all steps of the round so far, and the trace prints it with any failure, so the whole
    // way to it can be read.
    told += std::string(told.empty() ? "" : ", ") + step.what;
    SCOPED_TRACE(told);
    step.take(*this);
    // Must come before the text is taken and the model checked, since these objects would
    // otherwise count as invalid. It lies between the two marks, so undoing covers it too.
    EndLostObjects();
    const std::string after = Tell();
    ExpectSound();
    ExpectSameInFile();
    // Marks the state after the edit, which rolling back to undo would otherwise leave no way to
    // name.
    const int redo = part.Call(slot::CreateMark);
    part.Call(slot::RollToMark, undo);
    ExpectSameText(before, Tell(), "undone");
    part.Call(slot::RollToMark, redo);
    ExpectSameText(after, Tell(), "done again");
    // Compares with the count from before the step, so failures that came earlier don't stop the
    // round.
    return CountFailures() == known;
  }

  std::string told;
  const int grid = MakePlate({.holes = {{20, 15, 4}, {50, 15, 4}, {80, 15, 4}, {20, 45, 4}, {50, 45, 4}, {80, 45, 4}}});
  const int featured = MakePlate({.bosses = {{50, 30, 20, 20, 10}}});
};

// Without weights, each kind is equally likely. Many choices can be 0 or unsuitable; the host may
// then refuse, and the step is checked all the same.
const std::vector<RandomEdits::Step> RandomEdits::kKinds = {
    {"drag",
     [](RandomEdits& model) {
       model.part.Call(slot::AddSelectedReference, model.AnyReference());
       const Vec3 way = model.AnyWay();
       // Leave follows even when the drag couldn't start, because the selected reference has to be
       // cleared.
       if (StartLinearDrag(model.part, way)) StepLinearDrag(model.part, way);
       model.Leave();
     }},
    {"end of an object", [](RandomEdits& model) { model.part.Call(slot::DestroyObject, model.AnyOf(model.All())); }},
    {"deleted face",
     [](RandomEdits& model) {
       model.part.Call(slot::DeleteFaces, List{model.AnyFace()}, model.part.Call(slot::CreateDeleteFacesOptions));
     }},
    {"offset",
     [](RandomEdits& model) {
       model.part.Call(slot::OffsetFaces, List{model.AnyFace()}, Array<double>{model.AnyLength()}, 0);
     }},
    {"spacing",
     [](RandomEdits& model) {
       const int pattern = model.AnyOf(model.All(ObjectTypeRectangularPattern));
       const double spacing = model.part.Call(slot::RectangularPatternGetXSpacing, pattern);
       model.part.Call(slot::RectangularPatternEditXSpacing, pattern, spacing + model.AnyLength());
     }},
    // A face with what stands out beside it.
    {"cut and paste",
     [](RandomEdits& model) {
       InteractionHandle& part = model.part;
       const int face = model.AnyFace();
       List faces{face};
       for (const int other : BXUtils().FaceCollectAdjacentFaces(face)) {
         const int edge = BXUtils().FacesGetCommonEdge(face, other);
         // Only neighbours across a convex edge come along, so the face takes the walls of a boss
         // with it but not the plate around its foot.
         if (BXUtils().EdgeGetConvexity(edge) == BX::Convexity::Convex) faces.Add(other);
       }
       const int tool = model.Any(2) ? part.Call(slot::Cut, faces, 0, part.Call(slot::CreateCutOptions))
                                     : part.Call(slot::Copy, faces, 0, part.Call(slot::CreateCopyOptions));
       // Without a tool there is nothing to paste, and the step ends as whatever the cut or copy
       // left.
       if (!tool) return;
       part.Call(slot::InstanceSetTransform, tool, MovedBy(model.AnyWay()));
       const int target =
           part.Call(slot::CreateInstance, model.AnyOf({model.grid, model.featured, model.plate}), MovedBy({}));
       part.Call(slot::PasteBody, tool, target, part.Call(slot::CreatePasteOptions));
       // In half the cases the tool is gone after pasting, so the result is checked both with and
       // without it.
       if (model.Any(2)) part.Call(slot::DestroyObject, tool);
     }},
    {"taper",
     [](RandomEdits& model) {
       const int face = model.AnyFace();
       const std::vector<int> edges = BXUtils().FaceGetEdges(face);
       const double up[] = {0, 0, 1};
       model.part.Call(slot::OperationSetTaper, List{face}, Array<List>{{model.AnyOf(edges)}}, Array<double>{0.05}, up,
                       model.part.Call(slot::CreateTaperOptions));
       model.Finish();
     }},
    {"relation",
     [](RandomEdits& model) {
       const RelationType types[] = {RelationTypeDistance, RelationTypeParallel, RelationTypeConcentric,
                                     RelationTypeFixed, RelationTypeRadius};
       const RelationType type = types[model.Any(5)];
       const List ends = type == RelationTypeFixed || type == RelationTypeRadius
                             ? List{model.AnyReference()}
                             : List{model.AnyReference(), model.AnyReference()};
       model.part.Call(slot::CreateRelation, type, ends);
     }},
    {"value",
     [](RandomEdits& model) {
       const int relation = model.AnyOf(model.All(ObjectTypeRelation));
       const double value = model.part.Call(slot::RelationGetValue, relation);
       // A quarter of the length changes the value by 0.125 to 1, up or down.
       model.part.Call(slot::RelationSetValue, relation, value + model.AnyLength() / 4);
       model.part.Call(slot::Update);
     }},
    {"mirror",
     [](RandomEdits& model) {
       model.part.Call(slot::CreateMirror, model.AnyReference(), List{model.AnyReference()},
                       List{model.AnyReference()});
     }},
    {"class",
     [](RandomEdits& model) {
       model.part.Call(slot::CreateEquivalenceClass, EquivalenceClassTypeSamePlane,
                       List{model.AnyReference(), model.AnyReference()}, nullptr);
     }},
    {"member of a class",
     [](RandomEdits& model) {
       const int members = model.AnyOf(model.All(ObjectTypeEquivalenceClass)), one = model.AnyReference();
       if (model.Any(2))
         model.part.Call(slot::EquivalenceClassAddMember, members, one, 0);
       else
         model.part.Call(slot::EquivalenceClassRemoveMember, members, one, 0);
     }},
    {"two classes in one",
     [](RandomEdits& model) {
       const std::vector<int> classes = model.All(ObjectTypeEquivalenceClass);
       // Both draws come from the same list, so a class can also be merged with itself.
       model.part.Call(slot::EquivalenceClassMerge, model.AnyOf(classes), model.AnyOf(classes));
     }},
    {"edge of a drawing",
     [](RandomEdits& model) {
       List wires;
       model.part.Call(slot::ProfileGetBodies, model.AnyOf(model.All(ObjectTypeProfile)), wires);
       // A profile without wires, or no profile at all, must stop here, because Any can't choose
       // among none.
       if (wires.GetSize() == 0) return;
       const std::vector<int> edges = QORBody::FromTag(wires[model.Any(wires.GetSize())]).GetOwnEdges();
       if (edges.size() < 2) return;  // some must be left
       model.part.Call(slot::DeleteProfileEdges, List{model.AnyOf(edges)},
                       model.part.Call(slot::CreateDeleteProfileEdgesOptions));
     }},
    {"unused references", [](RandomEdits& model) { model.part.Call(slot::DestroyUnusedReferences); }},
    {"pattern",
     [](RandomEdits& model) {
       model.part.Call(slot::CreateRectangularPattern, Array<List>{{model.AnyReference()}, {model.AnyReference()}}, 2,
                       1, model.AnyLength(), 0.0, model.AnyReference(), 0);
     }},
    {"body without intent",
     [](RandomEdits& model) {
       // Two of three draws do nothing, which keeps the bodies with their intent for longer.
       if (model.Any(3) == 0) model.part.Call(slot::MakeBodyBare, List{model.AnyOf(model.bodies)});
     }},
};

}  // namespace

TEST_F(RandomEdits, LeaveASoundModel) {
  const int rounds = NumberFrom("RANDOM_EDITS", 8), first = NumberFrom("RANDOM_EDITS_FIRST", 0);
  // Mark and text are taken once, before the rounds are shared out, so every process compares with
  // the same start.
  const int mark = part.Call(slot::CreateMark);
  const std::string before = Tell();
  InProcesses([&](int share, int shares) {
    for (int round = first + share; round < first + rounds; round += shares) {
      SCOPED_TRACE("round " + std::to_string(round));
      Begin(round);
      // The body is empty because TakeStep does the work in the condition. The first failing step
      // ends the round, as later ones would build on a broken model.
      for (int i = 0; i < kSteps && TakeStep(); ++i) {
      }
      // Undoes the whole round, including what Begin destroyed, so the next round of this share
      // starts from the same model.
      part.Call(slot::RollToMark, mark);
      ExpectSameText(before, Tell(), "all undone");
    }
  });
}
