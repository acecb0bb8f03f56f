// What a host reads of the edits that a model does not take.

#include <gtest/gtest.h>

#include <cmath>
#include <functional>
#include <iterator>
#include <set>
#include <sstream>

#include "api/DrawnEdit.h"
#include "api/HostedEdit.h"
#include "api/LinearDrag.h"
#include "api/Places.h"
#include "diagnostics/DomDocument.h"
#include "host/ApiDebugInformation.h"
#include "host/Features.h"
#include "host/Operations.h"
#include "host/slots/Blend.h"
#include "host/slots/ConfigureOptions.h"
#include "host/slots/CutPaste.h"
#include "host/slots/Debug.h"
#include "host/slots/DeleteFaces.h"
#include "host/slots/Feature.h"
#include "host/slots/Geometry.h"
#include "host/slots/Interaction.h"
#include "host/slots/Object.h"
#include "host/slots/Offset.h"
#include "host/slots/Operation.h"
#include "host/slots/Part.h"
#include "host/slots/Pattern.h"
#include "host/slots/Reference.h"
#include "host/slots/Relation.h"
#include "host/slots/Selection.h"
#include "host/slots/Staging.h"
#include "host/slots/Stepping.h"
#include "modelling/FeatureHosts.h"
#include "support/Finding.h"
#include "support/Kernel.h"
#include "support/KernelAsk.h"
#include "support/Workpiece.h"

using namespace QOR;

namespace {

// The attributes of a Refusal element as text. The entities are numbers with white space between
// them, so whoever wants whole numbers has to split them. Three empty strings mean that no refusal
// was reported.
struct Told {
  std::string by, reason, entities;
};

// Of the last edit; nothing when the model has taken it.
Told AskRefusal(InteractionHandle& part) {
  // The refusal is looked for among the direct children of the root in the diagnostics XML, and
  // the first one counts. It may be asked for repeatedly, and also after the operation was aborted
  // and cleared.
  ApiDebugInformation information;
  part.Call(slot::DebugFillApiDebugInformation, information);
  const auto root = VOVERAD019::DomParseString(information.GetDiagnosticsXML().c_str(), "QORDiagnostics");
  for (int i = 0; i < root.ChildCount(); ++i) {
    const VOVERAD019::DomElement& child = root.GetChild(i);
    if (child.IsNamed("Refusal")) {
      const std::string* const entities = child.GetAttribute("entities");  // none where nothing is in the way
      return {*child.GetAttribute("by"), *child.GetAttribute("reason"), entities ? *entities : ""};
    }
  }
  return {};
}

// Takes the value of a relation through staging, configure, start, step and update. The refusal
// can come from configure, and then nothing is started, or from the update. Either way the
// operation is left as it stands, so a caller with another edit to make has to abort and clear it
// first.
void Drive(InteractionHandle& part, int relation, double value) {
  part.Call(slot::OperationSetDragRelationValue, relation);
  if (!part.Call(slot::OperationConfigure)) return;
  part.Call(slot::OperationStart);
  part.Call(slot::OperationStepDragRelationValue, relation, value);
  part.Call(slot::OperationUpdate);
}

// Which a row does not let change.
void DragSpacing(InteractionHandle& part, int row) {
  // Asks for 25 where the rows in these tests are made with 30. Configure may refuse that already;
  // if it does not, the update has to. The operation stays open here too.
  part.Call(slot::OperationSetDragRectangularFacePatternXSpacing, row);
  if (part.Call(slot::OperationConfigure)) {
    part.Call(slot::OperationStart);
    part.Call(slot::OperationStepDragRectangularFacePatternXSpacing, row, 25.0);
    EXPECT_EQ(UpdateStatusNotSolved, part.Call(slot::OperationUpdate));
  }
}

// The top of a block that has another size told.
TEST(RefusedEdits, SayWhoRefusesThemAndWhy) {
  HostedEdit edit;
  InteractionHandle& part = edit.part;
  const int bottom = FaceAt(edit.body, {50, 30, 0}), front = FaceAt(edit.body, {50, 0, 10});
  edit.Select(edit.top);
  edit.StageLinear();
  ASSERT_TRUE(part.Call(slot::OperationConfigure));
  part.Call(slot::OperationStart);
  const auto drag = [&part](double height) {
    const double end[] = {50, 30, height};
    part.Call(slot::OperationStepDragLinear, end);
    return part.Call(slot::OperationUpdate);
  };
  // At -5 the top would have to pass the bottom at z = 0. The solver has an answer but the model
  // does not take it, so the refusal comes from the face change and names the bottom. The step to
  // 25 succeeds within the same drag, and the refusal is gone.
  EXPECT_EQ(UpdateStatusSolvedWithoutChange, drag(-5));
  EXPECT_EQ("face change", AskRefusal(part).by);
  EXPECT_NE(std::string::npos, AskRefusal(part).entities.find(std::to_string(bottom)));
  EXPECT_EQ(UpdateStatusModelChanged, drag(25));
  EXPECT_EQ("", AskRefusal(part).reason);
  part.Call(slot::OperationEnd);
  part.Call(slot::OperationClear);

  // Between the top and the bottom, which does not move. The second algorithm refuses that at once.
  const Array<int> ends{part.Call(slot::CreateReference, edit.top, 0), part.Call(slot::CreateReference, bottom, 0)};
  // The top now stands at 25. With its distance to the fixed bottom held, a drag to 30 contradicts
  // both relations together, so the reason has to name the two of them.
  part.Call(slot::CreateRelation, RelationTypeDistance, ends);
  part.Call(slot::CreateRelation, RelationTypeFixed, Array<int>{ends[1]});
  for (const auto algorithm : {ConfigureAlgorithm1, ConfigureAlgorithm2}) {
    part.Call(slot::SetConfigureAlgorithm, algorithm);
    edit.StageLinear();
    if (part.Call(slot::OperationConfigure)) {
      part.Call(slot::OperationStart);
      EXPECT_EQ(UpdateStatusNotSolved, drag(30));
    }
    Array<OverdefinedRegion> regions;
    part.Call(slot::DebugGetOverdefinedRegions, regions);
    // The refusal is read after abort and clear, so it has to outlast the operation it came from.
    part.Call(slot::OperationAbort);
    part.Call(slot::OperationClear);
    const Told told = AskRefusal(part);
    EXPECT_EQ("solver", told.by);
    for (const char* relation : {"RelationTypeDistance", "RelationTypeFixed"})
      EXPECT_NE(std::string::npos, told.reason.find(relation)) << algorithm << ": " << told.reason;
    EXPECT_EQ(std::string::npos, told.entities.find(std::to_string(front)));
  }
}

// The front of a block keeps its length, and one side its place. The other side cannot come nearer: that the front tips
// until it fits is no answer.
TEST(RefusedEdits, NameTheLengthThatKeepsASide) {
  using Make = std::function<void(InteractionHandle&, int side, const Array<int>& sides)>;
  // Three ways to ask for the same move, the side at x = 100 going to x = 99: an offset by -1 in
  // one call, a drag of the selected side, and a distance of 99 between both sides.
  const Make offset = [](InteractionHandle& part, int side, const Array<int>&) {
    part.Call(slot::OffsetFaces, Array<int>{side}, Array<double>{-1}, 0);
  };
  const Make drag = [](InteractionHandle& part, int, const Array<int>& sides) {
    part.Call(slot::AddSelectedReference, sides[1]);
    if (StartLinearDrag(part, {-1, 0, 0})) StepLinearDrag(part, {-1, 0, 0});
  };
  const Make update = [](InteractionHandle& part, int, const Array<int>& sides) {
    part.Call(slot::RelationSetValue, part.Call(slot::CreateRelation, RelationTypeDistance, sides), 99.0);
    part.Call(slot::Update);
  };
  for (const auto algorithm : {ConfigureAlgorithm1, ConfigureAlgorithm2}) {
    // Zero leaves the block sharp. With 8 the two upright edges of the front are rounded, and the
    // front edge taken below runs from x = 8 to x = 92. The length that is kept is then 84, not
    // the 100 between the sides.
    for (const double radius : {0.0, 8.0}) {
      for (const Make& make : {offset, drag, update}) {
        HostedEdit edit;
        InteractionHandle& part = edit.part;
        if (radius) {
          EXPECT_TRUE(RoundEdges(edit.body, {{0, 0, 10}, {100, 0, 10}}, radius));
        }
        part.Call(slot::SetConfigureAlgorithm, algorithm);
        LookAsTheGuideSays(part);
        const int side = FaceAt(edit.body, {100, 30, 10});
        const Array<int> sides{part.Call(slot::CreateReference, FaceAt(edit.body, {0, 30, 10}), 0),
                               part.Call(slot::CreateReference, side, 0)};
        // With the left side fixed, shifting the whole block is no way out, and the length of the
        // front edge is what stands against the move.
        part.Call(slot::CreateRelation, RelationTypeFixed, Array<int>{sides[0]});
        const int front = part.Call(slot::CreateReference, EdgeAt(edit.body, {50, 0, 20}), 0);
        const int length = part.Call(slot::CreateRelation, RelationTypeLength, Array<int>{front});
        const std::string before = Dump(edit.body);
        make(part, side, sides);
        EXPECT_EQ(before, Dump(edit.body));
        const std::string reason = AskRefusal(part).reason;
        EXPECT_NE(std::string::npos, reason.find("RelationTypeLength " + std::to_string(length))) << reason;
      }
    }
  }
}

// A hole is dragged into the side of a pocket, and not to its end; then distances are asked that cannot hold: between
// faces that stand across each other, and between fixed ones.
TEST(RefusedEdits, NameWhatIsInTheWay) {
  Hosted host;
  InteractionHandle& part = host.part;
  const int plate =
      Block({0, 0, 0}, {100, 60, 20}).Drill({{30, 30, 0}}, 20, 5).Cut(Block({60, 20, 10}, {80, 34, 20})).Make(part);
  const auto refer = [&](const Vec3& place) { return part.Call(slot::CreateReference, FaceAt(plate, place), 0); };
  // The hole reaches from x = 25 to x = 35. Moved by 26 it would reach 61, which is 1 beyond the
  // pocket's side at x = 60. There it spans y = 27 to 33, which is 30 plus or minus the root of 25
  // - 16, so it stays clear of the pocket's end at y = 34.
  const double start[] = {0, 0, 0}, along[] = {1, 0, 0}, end[] = {26, 0, 0};
  part.Call(slot::AddSelectedReference, refer({35, 30, 10}));
  part.Call(slot::OperationSetDragLinear, start, along, start);
  part.Call(slot::OperationConfigure);
  part.Call(slot::OperationStart);
  part.Call(slot::OperationStepDragLinear, end);
  EXPECT_EQ(UpdateStatusSolvedWithoutChange, part.Call(slot::OperationUpdate));
  std::istringstream named(AskRefusal(part).entities);
  // The numbers are split and compared whole, so that 12 is not found within 112.
  const std::set<int> inTheWay{std::istream_iterator<int>(named), {}};
  EXPECT_TRUE(inTheWay.contains(FaceAt(plate, {60, 27, 15})));
  EXPECT_FALSE(inTheWay.contains(FaceAt(plate, {70, 34, 15})));
  part.Call(slot::OperationAbort);
  part.Call(slot::OperationClear);

  const int top = refer({1, 1, 20}), left = refer({0, 30, 10}), right = refer({100, 30, 10});
  // The distance is destroyed at the end, or it would still contradict what is asked next. The
  // refusal has to be read before that, while the relation it names exists.
  const auto expectNamed = [&](const Array<int>& ends, double value) {
    const int distance = part.Call(slot::CreateRelation, RelationTypeDistance, ends);
    part.Call(slot::RelationSetValue, distance, value);
    EXPECT_EQ(UpdateStatusNotSolved, part.Call(slot::Update));
    EXPECT_NE(std::string::npos, AskRefusal(part).reason.find("RelationTypeDistance " + std::to_string(distance)));
    part.Call(slot::DestroyObject, distance);
  };
  expectNamed({top, right}, 0);
  // The sides are fixed only now, so that the question above is refused without them. They stand
  // 100 apart and cannot get to 105 while both are held.
  for (const int side : {left, right}) part.Call(slot::CreateRelation, RelationTypeFixed, Array<int>{side});
  expectNamed({left, right}, 105);
}

// A row keeps its spacing, and a hole that is named as a feature its size.
TEST(RefusedEdits, NameWhatKeepsItsShape) {
  Hosted host;
  InteractionHandle& part = host.part;
  const int plate = Block({0, 0, 0}, {100, 60, 20}).Drill({{20, 30, 0}, {50, 30, 0}, {80, 30, 0}}, 20, 5).Make(part);
  const auto refer = [&](const Vec3& place) { return part.Call(slot::CreateReference, FaceAt(plate, place), 0); };
  // The space in front keeps the number from matching the tail of a longer one.
  const auto expectNamed = [&part](int keeper) {
    const std::string reason = AskRefusal(part).reason;
    EXPECT_NE(std::string::npos, reason.find(' ' + std::to_string(keeper))) << reason;
  };
  // Two of the three holes form the row, with 30 from x = 20 to x = 50. The one at x = 80 stays
  // out, so the row has no part in the refusal of the feature made from it below.
  const Array<Array<int>> walls{{refer({25, 30, 10})}, {refer({55, 30, 10})}};
  const int row = part.Call(slot::CreateRectangularPattern, walls, 2, 1, 30.0, 0.0, refer({100, 30, 10}), 0);
  DragSpacing(part, row);
  expectNamed(row);
  part.Call(slot::OperationAbort);
  part.Call(slot::OperationClear);

  const int wall = FaceAt(plate, {85, 30, 10});
  // The data repeats the hole as it was drilled: from the top at z = 20 down to z = 0, with radius
  // 5, and its wall as the face of the one straight piece.
  HoleFeatureData hole;
  hole.unders = {FaceAt(plate, {1, 1, 20}), FaceAt(plate, {1, 1, 0})};
  hole.holeType = HoleFeatureTypeThrough;
  hole.origin = {80, 30, 20};
  hole.openEndOrigin = {80, 30, 0};
  hole.zAxis = {0, 0, -1};
  hole.holeSignature.holeSignatureComponentArray = {{HoleSignatureComponentTypeStraight, 20, 5, 0, 0, {wall}}};
  const int feature = part.Call(slot::CreateHoleFeature, hole);
  EXPECT_EQ(UpdateStatusNotSolved, part.Call(slot::OffsetFaces, Array<int>{wall}, Array<double>{-1}, 0));
  expectNamed(feature);

  // This would be refused without the row, too.
  const Array<int> ends{refer({0, 30, 10}), walls[0][0]};
  // With the side and the first hole both fixed, no distance but the present one can hold,
  // whatever the row does. The refusal has to name the distance and leave out the row, though the
  // hole belongs to it.
  for (const int end : ends) part.Call(slot::CreateRelation, RelationTypeFixed, Array<int>{end});
  const int distance = part.Call(slot::CreateRelation, RelationTypeDistance, ends);
  part.Call(slot::RelationSetValue, distance, 30.0);
  EXPECT_EQ(UpdateStatusNotSolved, part.Call(slot::Update));
  expectNamed(distance);
  EXPECT_EQ(std::string::npos, AskRefusal(part).reason.find(' ' + std::to_string(row))) << AskRefusal(part).reason;
}

TEST(RefusedEdits, NameTheRowOfAMatedHole) {
  Hosted host;
  InteractionHandle& part = host.part;
  const int plate = MakePlate({.holes = {{20, 30, 5}, {50, 30, 5}}});
  const Vec3 walls[] = {{25, 30, 10}, {55, 30, 10}};
  const auto refer = [&](const Vec3& at) { return part.Call(slot::CreateReference, FaceAt(plate, at), 0); };
  const int row = part.Call(slot::CreateRectangularPattern, Array<Array<int>>{{refer(walls[0])}, {refer(walls[1])}}, 2,
                            1, 30.0, 0.0, refer({100, 30, 10}), 0);
  Array<int> mated;
  // The first body is the plate with the row, the second has a single hole in the same place. Both
  // are placed alike, so the holes are concentric from the start and the mate asks for no move of
  // its own.
  for (const int body : {plate, MakePlate({.holes = {{20, 30, 5}}})}) {
    const int instance = part.Call(slot::CreateInstance, body, Double4x4());
    const int wall = part.Call(slot::CreateReference, FaceAt(body, walls[0]), instance);
    part.Call(slot::ReferenceSetBehaviour, wall, ReferenceBehaviourPositioning);
    mated.Add(wall);
  }
  ASSERT_NE(0, part.Call(slot::CreateRelation, RelationTypeConcentric, mated));
  DragSpacing(part, row);
  const std::string reason = AskRefusal(part).reason;
  EXPECT_NE(std::string::npos, reason.find("Pattern " + std::to_string(row))) << reason;
}

// The first hole of a row is a feature. The row counts only where it would give the other one's size to that.
TEST(RefusedEdits, NameTheFeatureThatKeepsASize) {
  Hosted host;
  InteractionHandle& part = host.part;
  const int plate = MakePlate({.holes = {{20, 30, 5}, {50, 30, 5}}});
  const int walls[] = {FaceAt(plate, {25, 30, 10}), FaceAt(plate, {55, 30, 10})};
  const auto refer = [&part](int face) { return part.Call(slot::CreateReference, face, 0); };
  const int row = part.Call(slot::CreateRectangularPattern, Array<Array<int>>{{refer(walls[0])}, {refer(walls[1])}}, 2,
                            1, 30.0, 0.0, refer(FaceAt(plate, {100, 30, 10})), 0);
  // The feature takes the wall of the first hole and the top of the plate. The second hole is tied
  // to it just through the row.
  const int feature = MakeFeature(plate, KYM::FeatureType::Rigid, {{25, 30, 10}}, {{1, 1, 20}});

  const auto offset = [&](int hole) { part.Call(slot::OffsetFaces, Array<int>{walls[hole]}, Array<double>{-1}, 0); };
  const auto lift = [&](int hole) {
    part.Call(slot::AddSelectedReference, refer(walls[hole]));
    if (StartLinearDrag(part, {0, 0, 1})) StepLinearDrag(part, {0, 0, 1});
  };
  const auto widen = [&](int hole) {
    Drive(part, part.Call(slot::CreateRelation, RelationTypeRadius, Array<int>{refer(walls[hole])}), 6);
  };
  // The last case alone involves the row: the second hole would go from radius 5 to 6, the row
  // would hand that on to the first, and the feature refuses it, so both are named. In the other
  // three the feature is hit directly, and the row must not be named.
  const struct {
    const char* what;
    std::function<void(int hole)> edit;
    int hole;
    bool isByRow;
  } cases[] = {{"offset", offset, 0, false},
               {"lifted", lift, 0, false},
               {"widened", widen, 0, false},
               {"the other one widened", widen, 1, true}};
  for (const auto& [what, edit, hole, isByRow] : cases) {
    edit(hole);
    const std::string reason = AskRefusal(part).reason;
    EXPECT_NE(std::string::npos, reason.find("FeatureTypeRigid " + std::to_string(feature))) << what << ": " << reason;
    EXPECT_EQ(isByRow, reason.find("Pattern " + std::to_string(row)) != std::string::npos) << what << ": " << reason;
    // An edit may leave an operation open and a wall selected, and without these calls the next
    // case would start with both.
    part.Call(slot::OperationAbort);
    part.Call(slot::OperationClear);
    part.Call(slot::ClearSelections);
  }
}

// A plate stands in two places, and its hole shall get farther from itself.
TEST(RefusedEdits, NameNoFeatureBetweenPlacedParts) {
  Hosted host;
  InteractionHandle& part = host.part;
  part.Call(slot::SetConfigureAlgorithm, ConfigureAlgorithm2);
  const int plate = MakePlate({.holes = {{50, 30, 5}}});
  MakeFeature(plate, KYM::FeatureType::Rigid, {{55, 30, 10}}, {{1, 1, 20}});
  Array<int> holes;
  // The plate stands at y = 0 and at y = 100, by the last column of the matrix, so the holes are
  // 100 apart when 110 is asked for below.
  for (const double y : {0, 100}) {
    const Double4x4 place = {{{1, 0, 0, 0}, {0, 1, 0, y}, {0, 0, 1, 0}, {0, 0, 0, 1}}};
    const int instance = part.Call(slot::CreateInstance, plate, place);
    const auto refer = [&](const Vec3& at) {
      const int reference = part.Call(slot::CreateReference, FaceAt(plate, at), instance);
      part.Call(slot::ReferenceSetBehaviour, reference, ReferenceBehaviourPositioning);
      return reference;
    };
    // Fixing the faces at x = 0 and y = 0 keeps either plate from sliding along x or y to make
    // room.
    for (const Vec3& side : {Vec3{0, 30, 10}, Vec3{50, 0, 10}})
      part.Call(slot::CreateRelation, RelationTypeFixed, Array<int>{refer(side)});
    // Both ends are the same wall of the same body, told apart by the instance. The distance lies
    // between the places, so the rigid feature within the plate does not stand against it.
    holes.Add(refer({55, 30, 10}));
  }
  const int distance = part.Call(slot::CreateRelation, RelationTypeDistance, holes);
  Drive(part, distance, 110);
  const std::string reason = AskRefusal(part).reason;
  EXPECT_NE(std::string::npos, reason.find("RelationTypeDistance " + std::to_string(distance))) << reason;
  EXPECT_EQ(std::string::npos, reason.find("FeatureTypeRigid")) << reason;
}

// A part is mated by its top, which would leave the other one.
TEST(RefusedEdits, NameTheMateThatKeepsAFace) {
  for (const auto algorithm : {ConfigureAlgorithm1, ConfigureAlgorithm2}) {
    Hosted host;
    InteractionHandle& part = host.part;
    part.Call(slot::SetConfigureAlgorithm, algorithm);
    Array<int> mated;
    // The second plate is lifted by 20. The point at 20 - z picks the top of the first, at 20, and
    // the bottom of the second, at its own 0, so both lie at height 20 once placed. The mate holds
    // from the start, and offsetting the first top by 1 would break it.
    for (const double z : {0, 20}) {
      const int plate = MakePlate({});
      const Double4x4 place = {{{1, 0, 0, 0}, {0, 1, 0, 0}, {0, 0, 1, z}}};
      const int instance = part.Call(slot::CreateInstance, plate, place);
      mated.Add(part.Call(slot::CreateReference, FaceAt(plate, {50, 30, 20 - z}), instance));
      part.Call(slot::ReferenceSetBehaviour, mated[mated.GetSize() - 1], ReferenceBehaviourPositioning);
    }
    const int mate = part.Call(slot::CreateRelation, RelationTypeCoPlanar, mated);
    part.Call(slot::OperationSetDragOffsetValues, Array<int>{part.Call(slot::ReferenceGetEntity, mated[0])}, 0);
    if (part.Call(slot::OperationConfigure)) {
      Array<double> offset{1};
      part.Call(slot::OperationStart);
      part.Call(slot::OperationStepDragOffsetValues, offset);
      EXPECT_EQ(UpdateStatusNotSolved, part.Call(slot::OperationUpdate));
    }
    const std::string reason = AskRefusal(part).reason;
    EXPECT_NE(std::string::npos, reason.find("RelationTypeCoPlanar " + std::to_string(mate))) << reason;
  }
}

// The corner itself has nothing told.
TEST(RefusedEdits, NameWhatHoldsTheLinesOfACorner) {
  // A closed rectangle of 50 by 40, whose line on y = 0 gets fixed. Dragged to (3, 2, 0), the
  // corner at the origin would have to leave that line by 2 in y. The reason then names a relation
  // of the line, not of the corner that was dragged.
  DrawnEdit edit([] { return DrawWire({0, 0, 0}, {{{50, 0, 0}}, {{50, 40, 0}}, {{0, 40, 0}}, {{0, 0, 0}}}); });
  const int fixed = edit.Relate({RelationTypeFixed, {{25, 0, 0}}});
  EXPECT_EQ(UpdateStatusNotSolved, edit.Drag(edit.At({0, 0, 0}), {3, 2, 0}));
  const std::string reason = AskRefusal(edit.part).reason;
  EXPECT_NE(std::string::npos, reason.find("RelationTypeFixed " + std::to_string(fixed))) << reason;
}

// A tool that is to cut beside the block, or to be joined within it.
TEST(RefusedEdits, TellThatAToolChangesNothing) {
  HostedEdit edit;
  InteractionHandle& part = edit.part;
  const int tool = MakeBlock(5, 5, 5), body = part.Call(slot::CreateInstance, edit.body, MovedBy({}));
  // At x = 120 the tool is clear of the block, which ends at x = 100, so there is nothing to cut.
  // At (50, 30, 10) it lies within the block, and joining it adds no material.
  const struct {
    PasteType type;
    Vec3 place;
  } cases[] = {{PasteTypeSubtract, {120, 0, 0}}, {PasteTypeAdd, {50, 30, 10}}};
  for (const auto& [type, place] : cases) {
    const int options = part.Call(slot::CreatePasteOptions);
    part.Call(slot::PasteOptionsSetPasteType, options, type);
    part.Call(slot::PasteBody, part.Call(slot::CreateInstance, tool, MovedBy(place)), body, options);
    EXPECT_EQ(ResultTypeFailed, part.Result());
    EXPECT_NE(std::string::npos, AskRefusal(part).reason.find("nothing to join or to take away")) << type;
  }
}

// Each in one call, which has no measures.
TEST(RefusedEdits, InOneCallTellTheirReason) {
  HostedEdit edit([] { return MakeFilletBlock(3); });
  InteractionHandle& part = edit.part;
  // The middle of the fillet lies at 45 degrees from its axis at x = 97, z = 17. With 3 *
  // sqrt(0.5), about 2.12, the point looked up is (99.12, 30, 19.12).
  const double out = 3 * std::sqrt(0.5);
  const Array<int> top{edit.top}, fillet{FaceAt(edit.body, {97 + out, 30, 17 + out})};
  const int tool = part.Call(slot::CreateInstance, MakeBlock(20, 20, 20), MovedBy({-20, -20, 0})),
            body = part.Call(slot::CreateInstance, edit.body, MovedBy({}));
  // The first two ask for too much of a block 20 high: its top is to sink by 25, and the fillet of
  // radius 3 is to grow to 25.
  const std::function<void()> edits[] = {
      [&] { part.Call(slot::OffsetFaces, top, Array<double>{-25}, 0); },
      [&] { part.Call(slot::EditBlendRadius, fillet, 25.0); },
      [&] { part.Call(slot::DeleteFaces, top, part.Call(slot::CreateDeleteFacesOptions)); },
      [&] { part.Call(slot::PasteBody, tool, body, part.Call(slot::CreatePasteOptions)); },
  };
  std::set<std::string> reasons;
  for (const auto& refused : edits) {
    refused();
    EXPECT_NE(ResultTypeSuccess, part.Result());
    const Told told = AskRefusal(part);
    // Inserting a text that is already there gives false, so each edit has to bring a reason of
    // its own. That none of them is empty is checked after the loop.
    EXPECT_TRUE(reasons.insert(told.reason).second) << told.by << ": " << told.reason;
  }
  EXPECT_FALSE(reasons.contains(""));
  // Wrong input has a code of its own, and no other reason stays behind.
  const std::function<void()> mistakes[] = {
      [&] { part.Call(slot::EditBlendRadius, top, 5.0); }, [&] { part.Call(slot::OperationSetDragBlendRadius, top); },
      [&] { part.Call(slot::CreateRelation, RelationTypeDistance, top); }, [&] { part.Call(slot::DestroyObject, 0); }};
  for (const auto& mistake : mistakes) {
    // A refused edit puts a reason in place first. The call that succeeds has to leave it there,
    // and the wrong one has to clear it. Without this edit the last check would hold on an empty
    // reason anyway.
    edits[0]();
    part.Call(slot::CreateReference, edit.top, 0);
    EXPECT_NE("", AskRefusal(part).reason) << "what is done takes no reason away";
    mistake();
    EXPECT_NE(ResultTypeSuccess, part.Result());
    EXPECT_EQ("", AskRefusal(part).reason);
  }
}

// Delete pressed once more, or with the wrong things selected, has nothing to do with the geometry.
TEST(RefusedEdits, TellWhatCannotBeDeleted) {
  HostedEdit edit([] { return MakePlate({.holes = {{50, 30, 5}}}); });
  const Array<int> hole{FaceAt(edit.body, {55, 30, 10})};
  const auto erase = [&](const Array<int>& faces) {
    edit.part.Call(slot::DeleteFaces, faces, edit.part.Call(slot::CreateDeleteFacesOptions));
  };
  // This one has to go through: the number of the wall then belongs to no face any more, which is
  // the first case below.
  erase(hole);
  const int plane = edit.part.Call(slot::CreatePlane, PlaneData{{0, 0, 5}, {0, 0, 1}});
  const std::pair<Array<int>, const char*> cases[] = {
      {hole, "gone"}, {{plane}, "in no body"}, {{edit.body}, "another kind"}, {{edit.top, edit.top}, "twice"}};
  for (const auto& [faces, reason] : cases) {
    erase(faces);
    EXPECT_NE(std::string::npos, AskRefusal(edit.part).reason.find(reason)) << reason;
  }
  // A body goes with its last faces, but comes back where nobody can tell what has changed.
  const FailingCall failure("BX_PARTITION_make_pmark_2", 2, BX::Error::NoMemory);
  Array<int> all;
  for (const int face : FacesIn(edit.body)) all.Add(face);
  // The failure set up above has to be in force during this call, so it is declared earlier in the
  // same scope. What is told then comes from the references.
  erase(all);
  EXPECT_EQ("references", AskRefusal(edit.part).by);
}

}  // namespace
