/*
 * Runs edits through a Hosted session and checks the bodies by volume, dump, tracking records and
 * references. The tests that loop over sizeEdits share one path: a row makes a body, prepares an
 * edit of it and gets back a function that applies a size, so the same checks serve fillets,
 * chamfers and offsets. Drags of relations go through configure, start, step and update in that
 * order. Some tests pair a body with an alternate that is changed in its place, and some have a
 * host callback act in the middle of a call.
 */
#include <gtest/gtest.h>

#include <algorithm>
#include <climits>
#include <cmath>
#include <functional>
#include <map>

#include "adaptors/kernel/BXUtils.h"
#include "api/Hosted.h"
#include "api/LinearDrag.h"
#include "host/Features.h"
#include "host/slots/Blend.h"
#include "host/slots/Callback.h"
#include "host/slots/Chamfer.h"
#include "host/slots/Mark.h"
#include "host/slots/Object.h"
#include "host/slots/Offset.h"
#include "host/slots/Operation.h"
#include "host/slots/Options.h"
#include "host/slots/Part.h"
#include "host/slots/Reference.h"
#include "host/slots/Relation.h"
#include "host/slots/Selection.h"
#include "host/slots/Staging.h"
#include "host/slots/Stepping.h"
#include "host/slots/Tracking.h"
#include "kernel/bx.h"
#include "modelling/AlternateHost.h"
#include "modelling/Bodies.h"
#include "modelling/FeatureHosts.h"
#include "modelling/OpenShell.h"
#include "support/CutBlocks.h"
#include "support/Kernel.h"
#include "support/KernelAsk.h"

using namespace QOR;

namespace {

using SetSize = std::function<void(double)>;

SetSize PrepareFillet(InteractionHandle& part, int block) {
  const double half = std::sqrt(0.5);
  Array<Array<BlendData>> chains;
  // The fillet's axis runs at x = 95, z = 15, so the middle of its face lies 5 times the root of a
  // half further out both ways, near (98.54, 30, 18.54).
  part.Call(slot::IdentifyBlends, Array<int>{FaceAt(block, {95 + 5 * half, 30, 15 + 5 * half})},
            BlendIdentifyTypeBlends, 0, chains);
  // The first chain is copied into the function, which overwrites its radii on each call. part is
  // held by reference and has to outlive the function.
  return [&part, blends = chains[0]](double radius) mutable {
    blends[0].SetBlendParameters({radius, radius});
    part.Call(slot::CreateBlends, blends);
  };
}

// The block already has its sloping face when this runs. MakeChamfer is told the face, its
// neighbours and its sizes but cuts nothing, as the table's first volume of 119250 shows; the
// function returned then edits from the same data.
SetSize PrepareChamfer(InteractionHandle& part, int block) {
  ChamferData chamfer;
  chamfer.chamferFace = FaceAt(block, {97.5, 30, 17.5});
  // One list of neighbours for each side of the chamfer: the top, and the side at x = 100. A list
  // takes several faces where a slot divides a side, as in KeepTheLabelOfAChamferThatTheyDivide.
  chamfer.unders = {{TopFace(block)}, {FaceAt(block, {100, 30, 5})}};
  chamfer.params = {5, 5};
  chamfer.orientations = {ChamferOrientationTypeSecond, ChamferOrientationTypeSecond};
  chamfer.chamferType = ChamferTypeEdgeOffset;
  part.Call(slot::MakeChamfer, chamfer);
  const int options = part.Call(slot::CreateEditChamfersOptions);
  return [&part, chamfer, options](double size) mutable {
    chamfer.params = {size, size};
    part.Call(slot::EditChamfers, Array<Array<ChamferData>>{{chamfer}}, options);
  };
}

SetSize PrepareHeight(InteractionHandle& part, int block) {
  const Array<Array<int>> top = {{TopFace(block)}}, bottom = {{FaceAt(block, {80, 30, 0})}};
  const int options = part.Call(slot::CreateCreateOffsetOptions);
  return [&part, top, bottom, options](double height) {
    // The distance leads from the top down to the bottom, so a height of 25 is passed as -25. A
    // height of -25 becomes +25, with the bottom above the top, and has to be refused.
    part.Call(slot::CreateOffset, top, bottom, Array<double>{-height}, options);
  };
}

// How many records tell of each entity that it has changed.
std::map<int, int> CountChanges(InteractionHandle& part) {
  std::map<int, int> counts;
  Array<int> records;
  part.Call(slot::TrackingGetBrentaMapData, &records);
  for (const int record : records) {
    Array<int> tags;
    part.Call(slot::TrackingDataGetNewTags, record, &tags);
    // A face without a record of this type never enters the map, so callers have to read a missing
    // tag as 0.
    if (part.Call(slot::TrackingDataGetType, record) != TrackingDataTypeChanged) continue;
    for (const int tag : tags) ++counts[tag];
  }
  return counts;
}

// What a host does to a body without staging it, with one size that fits and one that does not.
const struct SizeEdit {
  const char* what;
  int (*make)();
  SetSize (*prepare)(InteractionHandle& part, int body);
  double size;
  // With a chamfer of 5 the block of 100 by 60 by 20 loses 60 * 12.5 and has 119250; with 8 it
  // loses 60 * 32 and has 118080.
  double volumeBefore, volume;
  // A fillet or chamfer of 25 is larger than the block's height of 20.
  double badSize;
  // Resizing the fillet or chamfer leaves the bottom and the side at x = 0 alone and alters the
  // other five faces. Raising the plate leaves just the bottom, since the sides and the hole grow
  // with it.
  int keptFaces, changedFaces;
} sizeEdits[] = {
    {"fillet", [] { return MakeFilletBlock(5); }, PrepareFillet, 8, 119678.097245, 119175.928947, 25, 2, 5},
    {"chamfer", [] { return MakeChamferBlock(5); }, PrepareChamfer, 8, 119250, 118080, 25, 2, 5},
    {"offset",
     [] {
       return MakePlate({.holes = {{30, 30, 5}}});
     },
     PrepareHeight, 25, 118429.203673, 148036.504592, -25, 1, 6},
};

// A pocket with fillets of 10 whose walls are gone.
int MakeNotched(InteractionHandle& part, double floor) {
  // The walls stand at x = 30 and 70 and at y = 10 and 50. The depth is counted from the top at
  // 30, so a floor of 12 needs a pocket 18 deep.
  const int plate = MakePlate({.z = 30, .pockets = {{50, 30, 40, 40, 30 - floor}}});
  EXPECT_TRUE(RoundEdges(plate,
                         {{30, 10, 20},
                          {70, 10, 20},
                          {30, 50, 20},
                          {70, 50, 20},
                          {50, 10, floor},
                          {50, 50, floor},
                          {30, 30, floor},
                          {70, 30, floor}},
                         10));
  // Lowers the top from 30 to 16. The fillets reach up to floor + 10, which is 18 to 22 for the
  // floors of 8 to 12 used here, so the new top cuts through them and no flat wall remains.
  part.Call(slot::OffsetFaces, Array<int>{TopFace(plate)}, Array<double>{-14}, 0);
  EXPECT_EQ(ResultTypeSuccess, part.Result());
  return plate;
}

int MakePocketed() { return MakePlate({.pockets = {{70, 30, 20, 20, 10}}}); }
// The points pick the pocket's floor at z = 10, its four walls, and last the top of the plate
// outside the pocket. They fit a plate that is still 20 high, so the feature has to be made before
// an edit moves its faces.
int MakePocketFeature(int plate) {
  return MakeFeature(plate, KYM::FeatureType::Complex,
                     {{70, 30, 10}, {60, 30, 15}, {80, 30, 15}, {70, 20, 15}, {70, 40, 15}}, {{5, 5, 20}});
}

}  // namespace

TEST(HostedEdits, ChangeTheModelOrLeaveIt) {
  for (const SizeEdit& edit : sizeEdits) {
    SCOPED_TRACE(edit.what);
    Hosted hosted;
    InteractionHandle& part = hosted.part;
    const int body = edit.make(), top = TopFace(body);
    const SetSize set = edit.prepare(part, body);
    const int reference = part.Call(slot::CreateReference, top, 0);
    const std::string before = Dump(body, DumpWith::Labels);
    EXPECT_NEAR(edit.volumeBefore, Volume(body), 1e-5);
    set(edit.badSize);
    // The bad size goes first, so the comparison is with a body that no edit has touched. The good
    // size then has to work from the same prepared data.
    EXPECT_EQ(ResultTypeFailed, part.Result());
    EXPECT_EQ(before, Dump(body, DumpWith::Labels));

    // Set after the refused edit and before the good one, so rolling back to it must give the
    // first dump again, labels included.
    const int mark = part.Call(slot::CreateMark);
    set(edit.size);
    EXPECT_EQ(ResultTypeSuccess, part.Result());
    EXPECT_NEAR(edit.volume, Volume(body), 1e-5);
    part.KeepTrackingData(true);
    // The marks of the partition and the toolkit tell of each changed face, once each.
    const std::map<int, int> changes = CountChanges(part);
    std::map<int, int> facesByCount;
    // Faces without a Changed record go under 0. For the fillet the map has to be 2 faces under 0
    // and 5 under 2; a face under 1 would have been told of by one source alone.
    for (const int face : FacesIn(body)) ++facesByCount[changes.contains(face) ? changes.at(face) : 0];
    EXPECT_EQ((std::map<int, int>{{0, edit.keptFaces}, {2, edit.changedFaces}}), facesByCount);
    part.KeepTrackingData(false);
    EXPECT_EQ(TopFace(body), part.Call(slot::ReferenceGetEntity, reference));

    part.Call(slot::RollToMark, mark);
    EXPECT_EQ(before, Dump(body, DumpWith::Labels));
    EXPECT_EQ(TopFace(body), part.Call(slot::ReferenceGetEntity, reference));
  }
}

// One call of the kernel or the toolkit fails, each in turn. At 0 none does.
TEST(HostedEdits, SurviveEveryFailure) {
  for (const SizeEdit& edit : sizeEdits) {
    int calls = 0;
    // The bound starts at 0 and is set by the first pass, which runs without a failure and counts
    // the calls of one edit. The later passes fail call 1, 2 and so on up to that count, each on a
    // fresh session and body, and the loop stops at the first broken expectation.
    for (int nth = 0; nth <= calls && !HasFailure(); ++nth) {
      SCOPED_TRACE(edit.what + (" " + std::to_string(nth)));
      Hosted hosted;
      const int body = edit.make();
      const SetSize set = edit.prepare(hosted.part, body);
      const std::string before = Dump(body);
      // Read after the preparation, so that just the edit itself is measured.
      const int arrays = LiveArrays(), callsBefore = CallsSoFar();
      {
        // Confined to this block, so that the dump, the retry and the volume below run without a
        // forced failure.
        const FailingCall failure(nullptr, nth ? nth : INT_MAX, 999);
        set(edit.size);
        if (!nth) calls = CallsSoFar() - callsBefore;
      }
      EXPECT_EQ(arrays, LiveArrays());
      const bool isUnchanged = before == Dump(body);
      // Two outcomes are accepted: the body is as before, whatever the result, or it has changed
      // and the result is zero. A changed body that comes with an error fails here.
      EXPECT_TRUE(isUnchanged || !hosted.part.Result());
      // The retry uses the same prepared function, so the failed call must not have spoilt its
      // data. If the body did change, there is no retry and the checks below judge the first call.
      if (isUnchanged) set(edit.size);
      EXPECT_EQ(ResultTypeSuccess, hosted.part.Result());
      EXPECT_NEAR(edit.volume, Volume(body), 1e-5);
    }
  }
}

// The inner fillet keeps its distance from the outer one, until nothing is left of it.
TEST(HostedEdits, KeepTheWallsOfShells) {
  Hosted hosted;
  const int block = MakeFilletBlock(5);
  ASSERT_TRUE(HollowFromBelow(block));
  const SetSize set = PrepareFillet(hosted.part, block);
  for (const double radius : {8.0, 2.5, 5.0, 1.0}) {
    set(radius);
    EXPECT_EQ(ResultTypeSuccess, hosted.part.Result()) << radius;
    // The walls are 2 thick, so a radius of 8 leaves 6 inside, while 1 would leave -1 and is taken
    // as 0, a sharp inner edge. cut is the part of a unit square that lies outside a quarter
    // circle.
    const double inner = std::max(radius - 2, 0.0), cut = 1 - std::acos(-1) / 4;
    // The cavity is 96 by 56 by 18, open below, and its fillet takes away from it. For a radius of
    // 8 that gives about 119175.93 - 96335.36 = 22840.57.
    const double outside = 120000 - 60 * radius * radius * cut, inside = 96 * 56 * 18 - 56 * inner * inner * cut;
    EXPECT_NEAR(outside - inside, Volume(block), 1e-5) << radius;
  }
}

TEST(HostedEdits, RefuseFacesThatAreGone) {
  for (const SizeEdit& edit : sizeEdits) {
    SCOPED_TRACE(edit.what);
    Hosted hosted;
    const int body = edit.make();
    const SetSize set = edit.prepare(hosted.part, body);
    // Deleted after the preparation, so the function still holds tags of faces that no longer
    // exist. The result has to say so, and not be the ResultTypeFailed of a bad size.
    BX_ENTITY_delete(1, &body);
    set(edit.size);
    EXPECT_EQ(ResultTypeNotFound, hosted.part.Result());
  }
}

// The walls of a round pocket are gone. What is left of its fillets, with balls in the corners, stays on the floor.
TEST(HostedEdits, LeaveNotchesOnTheirFloor) {
  Hosted hosted;
  InteractionHandle& part = hosted.part;
  part.Call(slot::SetConfigureAlgorithm, ConfigureAlgorithm2);
  // Keyed by the drag: a floor that starts at 10 comes to 12 for a drag of 2 and to 8 for -2. The
  // expected volumes come from bodies built with those floors.
  const std::map<double, double> volumes = {{2, Volume(MakeNotched(part, 12))}, {-2, Volume(MakeNotched(part, 8))}};
  const int plate = MakeNotched(part, 10);
  part.Call(slot::AddSelectedReference, part.Call(slot::CreateReference, FaceAt(plate, {50, 30, 10}), 0));
  ASSERT_TRUE(StartLinearDrag(part, {0, 0, 1})) << part.Result();
  // The map gives -2 before 2, within one drag. Steps count from the start, not from each other:
  // the floor goes to 8 and then to 12, where adding up would bring it back to 10.
  for (const auto& [way, volume] : volumes) {
    EXPECT_EQ(UpdateStatusModelChanged, StepLinearDrag(part, {0, 0, way})) << part.Result();
    EXPECT_NEAR(volume, Volume(plate), 1e-5) << way;
  }
}

TEST(HostedEdits, DragANotchAlikeWithBothAlgorithms) {
  for (const double way : {-2, 2}) {
    std::vector<double> changes;
    for (const auto algorithm : {ConfigureAlgorithm1, ConfigureAlgorithm2}) {
      Hosted hosted;
      InteractionHandle& part = hosted.part;
      part.Call(slot::SetConfigureAlgorithm, algorithm);
      const int plate = MakeNotched(part, 10);
      const double before = Volume(plate);
      // On the fillet along y = 10, whose axis runs at y = 20, z = 20: the point is 6 and 8 away
      // from it, which makes the radius of 10.
      const int notch = FaceAt(plate, {50, 14, 12});
      part.Call(slot::AddSelectedReference, part.Call(slot::CreateReference, notch, 0));
      ASSERT_TRUE(StartLinearDrag(part, {0, -1, 0})) << part.Result();
      EXPECT_EQ(UpdateStatusModelChanged, StepLinearDrag(part, {0, way, 0})) << part.Result();
      changes.push_back(Volume(plate) - before);
    }
    // A move towards +y narrows the pocket and adds material, a move towards -y takes some away.
    // So the change has the sign of the drag, and the product is positive both times.
    EXPECT_LT(0, way * changes[0]);
    EXPECT_NEAR(changes[0], changes[1], 1e-5) << way;
  }
}

TEST(HostedEdits, ChangeTheAlternateBody) {
  Hosted hosted;
  const int block = MakeFilletBlock(5), other = MakeFilletBlock(5);
  const SetSize set = PrepareFillet(hosted.part, block);
  // The edit was prepared on the faces of block before the two were paired. The call still names
  // those faces, yet block keeps its fillet of 5 and other gets the 8.
  const AlternateHost host(block, other);
  set(8);
  EXPECT_EQ(ResultTypeSuccess, hosted.part.Result());
  EXPECT_NEAR(119678.097245, Volume(block), 1e-5);
  EXPECT_NEAR(119175.928947, Volume(other), 1e-5);
}

TEST(HostedEdits, DriveADimensionOfTheAlternateBody) {
  Hosted hosted;
  InteractionHandle& part = hosted.part;
  const int block = MakeBlock(), other = MakeBlock();
  const AlternateHost host(block, other);
  const int bottom = part.Call(slot::CreateReference, FaceAt(block, {50, 30, 0}), 0),
            top = part.Call(slot::CreateReference, TopFace(block), 0);
  // With the bottom held, a new distance can only be met by moving the top.
  part.Call(slot::CreateRelation, RelationTypeFixed, Array<int>{bottom});
  const int height = part.Call(slot::CreateRelation, RelationTypeDistance, Array<int>{bottom, top});
  part.Call(slot::OperationSetDragRelationValue, height);
  ASSERT_TRUE(part.Call(slot::OperationConfigure)) << part.Result();
  part.Call(slot::OperationStart);
  // The relation belongs to faces of block, but the height of 25 shows on other: 100 * 60 * 25 =
  // 150000.
  part.Call(slot::OperationStepDragRelationValue, height, 25.0);
  EXPECT_EQ(UpdateStatusModelChanged, part.Call(slot::OperationUpdate)) << part.Result();
  EXPECT_NEAR(120000, Volume(block), 1e-5);
  EXPECT_NEAR(150000, Volume(other), 1e-5);
}

// It lies in a partition of its own, and the host takes a pocket out of it.
TEST(HostedEdits, BringTheAlternateBodyBack) {
  // Static, so that the callback below can use it without a capture; a lambda that captures does
  // not convert to a plain function pointer.
  static int pocket;  // of the copy
  Hosted hosted;
  InteractionHandle& part = hosted.part;
  const int plate = MakePocketed(), copy = [] {
    const VOVERAD019::CurrentPartitionSwitch elsewhere(VOVERAD019::BXUtils().PartitionCreateEmpty());
    return MakePocketed();
  }();
  pocket = MakePocketFeature(copy);
  // Pairs the bodies and also their pocket features, that of the plate first and that of the copy
  // second.
  const AlternateHost host(plate, copy, {{MakePocketFeature(plate), pocket}});
  // Leaves the feature it is handed unnamed and passes on the copy's pocket instead, so the
  // removal happens on the body that is really edited.
  const auto remove = [](int interaction, int, int body, int identifier, int bindings, int tags) {
    return PocketHost::Remove(interaction, pocket, body, identifier, bindings, tags);
  };
  part.Call(slot::SetComplexProceduralFeatureCallbacks, remove, PocketHost::Recreate, nullptr, nullptr);
  const std::string before = Dump(copy);
  part.Call(slot::AddSelectedReference, part.Call(slot::CreateReference, TopFace(plate), 0));
  ASSERT_TRUE(StartLinearDrag(part, {0, 0, 1})) << part.Result();
  EXPECT_EQ(UpdateStatusModelChanged, StepLinearDrag(part, {0, 0, 5})) << part.Result();
  // The volume of a full block 25 high, with nothing taken off for the pocket: it is out of the
  // copy while the drag is under way.
  EXPECT_NEAR(150000, Volume(copy), 1e-5);
  part.Call(slot::OperationAbort);
  // Abort has to bring back both the old height and the pocket, as the dump was taken with the
  // pocket in place.
  EXPECT_EQ(before, Dump(copy));
}

// The second body has no copy, and a pocket that leaves the model first.
TEST(HostedEdits, ChangeBodiesWithoutAlternatesThemselves) {
  Hosted hosted;
  InteractionHandle& part = hosted.part;
  const int block = MakeBlock(), copy = MakeBlock(), plate = MakePocketed();
  const AlternateHost host(block, copy);
  MakePocketFeature(plate);
  PocketHost::Attach(part);
  part.Call(slot::CreatePart, Array<int>{block, plate});
  part.Call(slot::CreateRelation, RelationTypeFixed,
            Array<int>{part.Call(slot::CreateReference, FaceAt(plate, {5, 5, 0}), 0)});
  // One drag moves both tops, though the first body is changed through its copy and the second
  // directly.
  for (const int body : {block, plate}) {
    part.Call(slot::AddSelectedReference, part.Call(slot::CreateReference, TopFace(body), 0));
  }
  ASSERT_TRUE(StartLinearDrag(part, {0, 0, 1})) << part.Result();
  EXPECT_EQ(UpdateStatusModelChanged, StepLinearDrag(part, {0, 0, 5})) << part.Result();
  EXPECT_NEAR(120000, Volume(block), 1e-5);
  EXPECT_NEAR(150000, Volume(copy), 1e-5);
  // Raised to 25 and without its pocket, which would otherwise take 20 * 20 * 10 or more from this
  // volume.
  EXPECT_NEAR(150000, Volume(plate), 1e-5);
}

// What the host has handed in with a call is read until that has answered.
TEST(HostedEdits, KeepTheirOptionsWhileTheyAskTheHost) {
  Hosted hosted;
  // Static for the sake of the callback, which captures nothing. Both are set anew before the
  // callback can run.
  static InteractionHandle* part;
  static int given;
  part = &hosted.part;
  given = part->Call(slot::CreateOffsetFacesOptions);
  const int plate = MakePocketed();
  MakePocketFeature(plate);
  PocketHost::Attach(*part);
  const auto remove = [](int interaction, int pocket, int body, int identifier, int bindings, int tags) {
    // The options in use must not be destroyed during the call, while new ones made inside the
    // callback may be. The fresh pair of make and destroy shows that the refusal is about the
    // object and not about calling back in.
    for (const int options : {given, part->Call(slot::CreateOffsetFacesOptions)}) {
      part->Call(slot::DestroyObject, options);
      EXPECT_EQ(options == given ? ResultTypeNotAllowed : ResultTypeSuccess, part->Result());
    }
    return PocketHost::Remove(interaction, pocket, body, identifier, bindings, tags);
  };
  part->Call(slot::SetComplexProceduralFeatureCallbacks, remove, PocketHost::Recreate, nullptr, nullptr);
  EXPECT_EQ(UpdateStatusModelChanged,
            part->Call(slot::OffsetFaces, Array<int>{TopFace(plate)}, Array<double>{5}, given));
  // Shows that the callback ran; without it the expectations inside might never have been tried.
  EXPECT_LT(0, PocketHost::removed);
  // The same call that was refused in the callback has to succeed once OffsetFaces has returned.
  part->Call(slot::DestroyObject, given);
  EXPECT_EQ(ResultTypeSuccess, part->Result());
}

// A relation that is staged beside an edit has it configured anew, but not while it is at work.
TEST(HostedEdits, GoOnWhileTheirHostStagesMore) {
  Hosted hosted;
  static InteractionHandle* part;
  static int height;
  part = &hosted.part;
  const int plate = MakePocketed(), top = part->Call(slot::CreateReference, TopFace(plate), 0);
  const int bottom = part->Call(slot::CreateReference, FaceAt(plate, {5, 5, 0}), 0);
  height = part->Call(slot::CreateRelation, RelationTypeDistance, Array<int>{top, bottom});
  MakePocketFeature(plate);
  PocketHost::Attach(*part);
  const auto remove = [](int interaction, int pocket, int body, int identifier, int bindings, int tags) {
    // The very call that staged the relation before the operation is refused here, and the update
    // below still has to finish with a changed model.
    part->Call(slot::OperationSetDragRelationValue, height);
    EXPECT_EQ(ResultTypeNotAllowed, part->Result());
    return PocketHost::Remove(interaction, pocket, body, identifier, bindings, tags);
  };
  part->Call(slot::SetComplexProceduralFeatureCallbacks, remove, PocketHost::Recreate, nullptr, nullptr);
  part->Call(slot::OperationSetDragRelationValue, height);
  ASSERT_TRUE(part->Call(slot::OperationConfigure)) << part->Result();
  part->Call(slot::OperationStart);
  part->Call(slot::OperationStepDragRelationValue, height, 25.0);
  EXPECT_EQ(UpdateStatusModelChanged, part->Call(slot::OperationUpdate)) << part->Result();
  EXPECT_LT(0, PocketHost::removed);
}

// Sizes that are none are refused, and the label tells those that the chamfer has.
TEST(HostedEdits, GiveChamfersWholeSizes) {
  Hosted hosted;
  InteractionHandle& part = hosted.part;
  const int block = MakeChamferBlock(5), identify = part.Call(slot::CreateIdentifyChamfersOptions);
  const int edit = part.Call(slot::CreateEditChamfersOptions);
  // Called just to make the face known as a chamfer of 5 by 5; the function it returns is not
  // needed, as the sizes come from the table.
  PrepareChamfer(part, block);
  Array<int> face = {FaceAt(block, {97.5, 30, 17.5})};
  const struct {
    ChamferType type;
    double first, second;
    // The area of the triangle: offsets of 4 and 10 give 4 * 10 / 2 = 20. With an angle the second
    // size is in radians, so 4 and 0.5 give 4 * 4 * tan(0.5) / 2, about 4.37, while 2 is beyond a
    // right angle and is refused.
    double section;  // cut away, 0 when it is refused
  } cases[] = {
      {ChamferTypeEdgeOffset, 4, 10, 20},
      {ChamferTypeEdgeOffset, 8, 3, 12},
      {ChamferTypeEdgeOffset, 0, 8, 0},
      {ChamferTypeEdgeOffset, -2, 8, 0},
      {ChamferTypeFaceOffset, 4, 4, 8},
      {ChamferTypeEdgeAngle, 4, 2, 0},
      {ChamferTypeEdgeAngle, 4, 0.5, 8 * std::tan(0.5)},
      {ChamferTypeEdgeOffset, 5, 5, 12.5},
  };
  double section = 12.5;
  for (const auto& c : cases) {
    Array<Array<ChamferData>> chains;
    part.Call(slot::IdentifyChamfers, face, ChamferIdentifyTypeOwn, identify, chains);
    chains[0][0].chamferType = c.type;
    chains[0][0].params = {c.first, c.second};
    part.Call(slot::EditChamfers, chains, edit);
    EXPECT_EQ(c.section ? ResultTypeSuccess : ResultTypeFailed, part.Result()) << c.first << ' ' << c.second;
    // A refused row keeps the last accepted section. After 8 and 3 the volume is 120000 - 60 * 12
    // = 119280, and it has to stay so through the two rows that follow.
    if (c.section) section = c.section;
    EXPECT_NEAR(120000 - 60 * section, Volume(block), 1e-5) << c.first << ' ' << c.second;
    part.Call(slot::IdentifyChamfers, face, ChamferIdentifyTypeOwn, identify, chains);
    // Identified afresh, the chamfer has to tell the row's sizes exactly when they were accepted;
    // after a refusal it still tells the earlier ones.
    EXPECT_EQ(c.section != 0, chains[0][0].params == (Array<double>{c.first, c.second}));
  }
}

// By an edit of its own, or since it stays behind when the top goes up. Edited to what it tells, it stays as it is.
TEST(HostedEdits, TellWhatHasBecomeOfAChamfer) {
  const std::pair<ChamferType, Array<double>> cases[] = {{ChamferTypeFaceOffset, {3, 1.5}},
                                                         {ChamferTypeEdgeOffset, {3, 1.5}},
                                                         {ChamferTypeEdgeOffset, {3}},
                                                         {ChamferTypeEdgeAngle, {3, 0.6}}};
  for (const auto& [type, sizes] : cases) {
    for (const bool staysBehind : {false, true}) {
      SCOPED_TRACE(testing::Message() << type << staysBehind);
      Hosted hosted;
      InteractionHandle& part = hosted.part;
      const int block = MakeChamferBlock(5), edit = part.Call(slot::CreateEditChamfersOptions);
      const Array<int> chamfer = {FaceAt(block, {97.5, 30, 17.5})}, top = {TopFace(block)};
      Array<Array<ChamferData>> chains;
      const auto identify = [&] {
        // A copy, since the call takes an array that can be changed and chamfer is const.
        Array<int> face = chamfer;
        const int options = part.Call(slot::CreateIdentifyChamfersOptions);
        part.Call(slot::IdentifyChamfers, face, ChamferIdentifyTypeOwn, options, chains);
      };
      PrepareChamfer(part, block);
      identify();
      chains[0][0].chamferType = type;
      chains[0][0].params = sizes;
      part.Call(slot::EditChamfers, chains, edit);
      part.Call(slot::SetIdentifyLabelledChamfers, !staysBehind);
      const int options = part.Call(slot::CreateOffsetFacesOptions);
      // Either the top rises by 2 or the chamfer's own face goes 0.5 into the block. Both leave
      // the sizes given above out of date.
      part.Call(slot::OffsetFaces, staysBehind ? top : chamfer, Array<double>{staysBehind ? 2.0 : -0.5}, options);
      const double volume = Volume(block);
      identify();
      // Makes sure that the sizes have really changed, as otherwise the edit below would prove
      // nothing.
      EXPECT_NE(sizes, chains[0][0].params);
      // Hands back what was just identified, unaltered, so the volume must not move. Sizes that
      // did not match the face would cut or fill here.
      part.Call(slot::EditChamfers, chains, edit);
      EXPECT_EQ(ResultTypeSuccess, part.Result());
      EXPECT_NEAR(volume, Volume(block), 1e-5);
    }
  }
}

// A slot is cut deeper, and each piece follows the top beside it.
TEST(HostedEdits, KeepTheLabelOfAChamferThatTheyDivide) {
  Hosted hosted;
  InteractionHandle& part = hosted.part;
  const int block = MakeCutEdgeWithSlot(), options = part.Call(slot::CreateOffsetFacesOptions);
  const auto offset = [&](const Vec3& place, double distance) {
    return part.Call(slot::OffsetFaces, Array<int>{FaceAt(block, place)}, Array<double>{distance}, options);
  };
  // Raises the slot's floor from 10 to 15, the height of the chamfer's lower edge. The next step
  // to 17 lets the chamfer run on below the slot, which joins its two pieces.
  ASSERT_EQ(UpdateStatusModelChanged, offset({50, 30, 10}, 5));
  ASSERT_EQ(UpdateStatusModelChanged, offset({50, 30, 15}, 2));  // the chamfer is one face now
  ChamferData chamfer;
  chamfer.chamferFace = FaceAt(block, {97.5, 10, 17.5});
  ASSERT_EQ(chamfer.chamferFace, FaceAt(block, {97.5, 50, 17.5}));
  // The slot still divides the top, so the first side has two neighbours, one at y = 10 and one at
  // y = 50.
  chamfer.unders = {{FaceAt(block, {50, 10, 20}), FaceAt(block, {50, 50, 20})}, {FaceAt(block, {100, 30, 5})}};
  chamfer.params = {5, 5};
  chamfer.orientations = {ChamferOrientationTypeSecond, ChamferOrientationTypeSecond};
  chamfer.chamferType = ChamferTypeEdgeOffset;
  part.Call(slot::MakeChamfer, chamfer);
  ASSERT_EQ(ResultTypeSuccess, part.Result());
  // Back to a floor of 10, below the chamfer's lower edge, so the labelled face falls into two
  // pieces.
  ASSERT_EQ(UpdateStatusModelChanged, offset({50, 30, 17}, -7));
  for (const double height : {20, 21}) {
    for (const double y : {10, 50}) {
      const double before = Volume(block);
      EXPECT_EQ(UpdateStatusModelChanged, offset({50, y, height}, 1));
      // Each strip of the top is 20 wide, and a chamfer that moves up with it adds the full 100 *
      // 20 * 1 = 2000. A chamfer that stayed in its plane would leave a layer 94.5 long on
      // average, and add just 1890.
      EXPECT_NEAR(before + 100 * 20, Volume(block), 1e-5) << height << ' ' << y;
    }
  }
}

// The fillet comes back on both sides of the pocket. What the host keeps on it is on each piece.
TEST(HostedEdits, TellOfAFilletThatTheyDivide) {
  Hosted hosted;
  InteractionHandle& part = hosted.part;
  const int block = MakePlate({.pockets = {{50, 30, 30, 30, 8}}});
  ASSERT_TRUE(RoundEdges(block, {{50, 0, 20}}, 3));
  const double near = 3 * (1 - kDiagonal);
  // Two points halfway round the fillet, on either side of the pocket, which spans x = 35 to 65.
  const Vec3 left{20, near, 20 - near}, right{80, near, 20 - near};
  const int fillet = FaceAt(block, left);
  part.Call(slot::SetRepairDistantClashMode, RepairDistantClashModeOn);
  const int options = part.Call(slot::CreateOffsetFacesOptions);
  const Array<int> wall = {FaceAt(block, {50, 15, 16})};
  part.TrackNextCalls(true);
  // The wall goes from y = 15 to -5, past the front at y = 0. The pocket then opens through the
  // fillet and leaves pieces below x = 35 and above x = 65.
  ASSERT_EQ(UpdateStatusModelChanged, part.Call(slot::OffsetFaces, wall, Array<double>{-20}, options));
  part.KeepTrackingData(true);
  Array<int> records, pieces;
  part.Call(slot::TrackingGetBrentaMapData, &records);
  for (const int record : records) {
    Array<int> old;
    part.Call(slot::TrackingDataGetOldTags, record, &old);
    const bool isSplit = part.Call(slot::TrackingDataGetType, record) == TrackingDataTypeSplit;
    // Only a split whose sole old face is the fillet counts; splits of other faces are passed
    // over.
    if (isSplit && old == Array<int>{fillet}) part.Call(slot::TrackingDataGetNewTags, record, &pieces);
  }
  for (const Vec3& place : {left, right}) EXPECT_EQ(1, std::ranges::count(pieces, FaceAt(block, place))) << place.x;
}

// A chain over a round corner: two lines and the quarter of a ring between them.
TEST(HostedEdits, ShrinkFilletsAsFarAsTheyLike) {
  Hosted hosted;
  const int block = MakeBlock();
  const double near = 10 * (1 - std::sqrt(0.5)), pi = std::acos(-1);
  ASSERT_TRUE(RoundEdges(block, {{100, 0, 10}}, 10));
  // The corner must be round first: the third point lies on the arc that the first call made in
  // the top edge.
  ASSERT_TRUE(RoundEdges(block, {{50, 0, 20}, {100, 30, 20}, {100 - near, near, 20}}, 6));
  const double offset = 6 * (1 - std::sqrt(0.5));
  Array<Array<BlendData>> chains;
  hosted.part.Call(slot::IdentifyBlends, Array<int>{FaceAt(block, {50, offset, 20 - offset})},
                   BlendIdentifyTypeExclusiveChain, 0, chains);
  for (const double radius : {1.0, 6.0, 1e-3, 9.0}) {
    // The three blends of the chain get the same radius before one call applies them together. The
    // data identified at a radius of 6 serves for each later size, also for 9 after a thousandth.
    for (BlendData& blend : chains[0]) blend.SetBlendParameters({radius, radius});
    hosted.part.Call(slot::CreateBlends, chains[0]);
    EXPECT_EQ(ResultTypeSuccess, hosted.part.Result()) << radius;
    // The section turns about the corner's axis, at the distance of its centre of area.
    const double section = (1 - pi / 4) * radius * radius, centre = radius * (5.0 / 6 - pi / 4) / (1 - pi / 4);
    // The straight parts are 100 - 10 and 60 - 10 long. For a radius of 6 the centre of area is
    // about 1.34 in from the sides, so the quarter turn has a radius of 8.66 and adds 13.60, for a
    // path of 153.60.
    const double path = 90 + 50 + pi / 2 * (10 - centre);
    // The first term is the block with its upright corner rounded by 10, and the second is what
    // the chain cuts off, about 1186.7 for a radius of 6.
    EXPECT_NEAR(20 * (6000 - 100 * (1 - pi / 4)) - section * path, Volume(block), 1e-3) << radius;
  }
}
