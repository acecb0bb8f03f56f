// What a host does to bodies and faces at once: hollow, delete, cut, copy, paste.

#include <gtest/gtest.h>

#include <climits>
#include <cmath>
#include <functional>
#include <numbers>

#include "adaptors/kernel/BXUtils.h"
#include "api/DrawnEdit.h"
#include "api/HostedEdit.h"
#include "api/Places.h"
#include "host/Features.h"
#include "host/slots/Blend.h"
#include "host/slots/Body.h"
#include "host/slots/CutPaste.h"
#include "host/slots/DeleteFaces.h"
#include "host/slots/Geometry.h"
#include "host/slots/Mark.h"
#include "host/slots/Offset.h"
#include "host/slots/Operation.h"
#include "host/slots/Part.h"
#include "host/slots/Profile.h"
#include "host/slots/Shell.h"
#include "host/slots/Stepping.h"
#include "host/slots/Tracking.h"
#include "kernel/bx.h"
#include "modelling/Bodies.h"
#include "support/KernelAsk.h"
#include "support/Workpiece.h"

using namespace QOR;

namespace {

// Keeps the order of the places, so the face at places[i] is faces[i]. Two places on one face add
// it twice, so the lists here name one point for each face.
Array<int> FacesAt(int body, const std::vector<Vec3>& places) {
  Array<int> faces;
  for (const Vec3& place : places) faces.Add(FaceAt(body, place));
  return faces;
}

// The boss of MakeBossed spans 20 to 40 in x and y and 20 to 30 in z. Its four walls are named at
// half their height, z 25, clear of the edges, and the top at z 30 comes last.
const std::vector<Vec3> kBossPlaces = {{20, 30, 25}, {40, 30, 25}, {30, 20, 25}, {30, 40, 25}, {30, 30, 30}};
// The same outline sunk by 5 into a top at z 20: the floor is at z 15, and z 17 lies on the walls
// between floor and rim.
const std::vector<Vec3> kPocketPlaces = {{20, 30, 17}, {40, 30, 17}, {30, 20, 17}, {30, 40, 17}, {30, 30, 15}};
int MakePocketed() { return MakePlate({.pockets = {{30, 30, 20, 20, 5}}}); }

// Parts each edge by a corner that serves nothing, as some systems do.
void PartEdges(int body) {
  // Works on a copy of the topology: read the net, halve its edges, then put the second halves
  // into the loops, and write it back at the end. Edges and fins are linked by index, so the first
  // halves keep their places and the second halves go to the end.
  kernel::Net net = kernel::ReadNet(FacesIn(body));
  // Taken before the loop adds edges. It bounds the loop, so that new halves are not parted again,
  // and it is the distance from a first half to its second one: with 12 edges, edge 3 goes on as
  // edge 15.
  const int count = static_cast<int>(net.edges.size());
  for (int i = 0; i < count; ++i) {
    // Copies, not references, since push_back below may move the whole vector.
    kernel::Net::Edge first = net.edges[i], second = first;
    // Off the middle, so the two parts differ in length and a mix-up of them would show.
    const double middle = first.t0 + 0.4 * (first.t1 - first.t0);
    (first.forward ? first.t1 : first.t0) = (first.forward ? second.t0 : second.t1) = middle;
    // The index the new vertex gets two lines below, so it has to be read before that push_back.
    first.end = second.start = static_cast<int>(net.vertices.size());
    // The first half keeps the tag of the edge it was copied from. Two entries must not share one,
    // so the second half starts without.
    second.tag = 0;
    net.vertices.push_back({.point = first.curve->Point(middle)});
    net.edges[i] = first;
    net.edges.push_back(second);
  }
  // Second pass, once the second halves exist. The inner loop steps by 2, because each round
  // leaves two fins where there was one, and it asks for the size anew as the loop grows.
  for (kernel::Net::Face& face : net.faces)
    for (kernel::Net::Loop& loop : face.loops)
      for (std::size_t k = 0; k < loop.fins.size(); k += 2) {
        // A copy, as the insertion below shifts the fins or moves them to other memory.
        const kernel::Net::Fin fin = loop.fins[k];
        // A forward fin meets the first half first, so the second goes behind it, at k + 1. A
        // reversed one meets the second half first, so that goes in front, at k + 0. With 12
        // edges, the fins 0 forward and 1 reversed become 0, 12, 13, 1.
        loop.fins.insert(loop.fins.begin() + k + fin.forward, {fin.edge + count, fin.forward});
      }
  // The net is checked and applied as a whole, so a loop with a fin out of order would show here
  // and not in the test that uses the body.
  EXPECT_TRUE(kernel::CommitNet(net));
}

// Pastes the body of an instance, which may be placed elsewhere first.
void Paste(InteractionHandle& part, int tool, int body, const Vec3& way) {
  // The tool is placed absolutely, not moved on from where it is, so one tool can be pasted
  // several times with different ways.
  part.Call(slot::InstanceSetTransform, tool, MovedBy(way));
  // Leaves the failed result in place, for the caller to read from part.Result().
  if (part.Result() != ResultTypeSuccess) return;  // it would be pasted where it was
  // The target is the body where it stands, so the way alone sets the offset between the two.
  const int target = part.Call(slot::CreateInstance, body, MovedBy({}));
  part.Call(slot::PasteBody, tool, target, part.Call(slot::CreatePasteOptions));
}

using Action = std::function<void()>;

// Makes the options at once and leaves only the call itself to the returned action. A test can so
// let the kernel fail during the edit and not during its setup. The action refers to the part,
// which must outlive it.
Action PrepareShell(InteractionHandle& part, int body, ShellType type, double thickness) {
  const int options = part.Call(slot::CreateShellOptions);
  part.Call(slot::ShellOptionsSetShellType, options, type);
  // The top is left open, so the body becomes a tray: the cavity loses one thickness in height but
  // two in length and in width.
  part.Call(slot::ShellOptionsSetPierceFaces, options, Array<int>{TopFace(body)});
  return [=, &part] { part.Call(slot::Shell, thickness, body, options); };
}

Action PrepareDelete(InteractionHandle& part, int body, const std::vector<Vec3>& places) {
  const int options = part.Call(slot::CreateDeleteFacesOptions);
  // The faces are looked up now, while the body is still whole, and the action keeps their tags.
  // It is to be run before another edit takes those faces away.
  return [=, &part, faces = FacesAt(body, places)] { part.Call(slot::DeleteFaces, faces, options); };
}

// Cuts or copies faces, and pastes them elsewhere.
Action PrepareMove(InteractionHandle& part, int body, const std::vector<Vec3>& places, bool keepsFaces,
                   const Vec3& way) {
  // Both ways need options of their own kind, made by the same choice that later picks the call.
  const int options = part.Call(keepsFaces ? slot::CreateCopyOptions : slot::CreateCutOptions);
  return [=, &part, faces = FacesAt(body, places)] {
    const int tool = part.Call(keepsFaces ? slot::Copy : slot::Cut, faces, 0, options);
    // After a refused cut or copy there is no tool to paste. Skipping the paste also keeps that
    // refusal as the last result.
    if (part.Result() == ResultTypeSuccess) Paste(part, tool, body, way);
  };
}

// Each of them, and what it comes to.
const struct BodyEdit {
  // Names the entry in the trace of a failing test.
  const char* what;
  // Makes the body anew for each run, since the edit changes it.
  int (*make)();
  // Does what has to come before the edit and returns the edit itself. For the thickened wall this
  // already hollows the block.
  Action (*prepare)(InteractionHandle& part, int body);
  // Of the body after the edit, worked out from its measures. The plain block has 120000.
  double volume;
  // Counted after the edit. A hollowed block has 11: the 6 outside, with the top reduced to a rim,
  // and 5 inside.
  int faces;
  // Such an entry is run again once for every kernel call it makes. Its prepare must leave the
  // body alone, because a refused edit is prepared a second time: the thickened wall would be
  // hollowed twice.
  bool isTriedWithFailures = false;
} bodyEdits[] = {
    {"shell", [] { return MakeBlock(); },
     [](InteractionHandle& part, int body) { return PrepareShell(part, body, ShellTypeInwards, 2); }, 23232, 11, true},
    {"pocket", MakePocketed, [](InteractionHandle& part, int body) { return PrepareDelete(part, body, kPocketPlaces); },
     120000, 6},
    {"boss", MakeBossed, [](InteractionHandle& part, int body) { return PrepareDelete(part, body, kBossPlaces); },
     120000, 6},
    {"fillet", [] { return MakeFilletBlock(3); },
     [](InteractionHandle& part, int body) {
       // The fillet of radius 3 has its axis at x 97, z 17. Going 3 from there at 45 degrees gives
       // about (99.12, 30, 19.12), the middle of the round face.
       const double half = std::sqrt(0.5);
       return PrepareDelete(part, body, {{97 + 3 * half, 30, 17 + 3 * half}});
     },
     120000, 6},
    {"boss moved", MakeBossed,
     [](InteractionHandle& part, int body) {
       // The boss goes from x 20..40 to 60..80, still on the plate. The gap is closed, so the
       // volume stays 120000 + 20 * 20 * 10, with 6 + 5 faces.
       return PrepareMove(part, body, kBossPlaces, false, {40, 0, 0});
     },
     124000, 11},
    {"hole copied", MakeHoledAside,
     [](InteractionHandle& part, int body) {
       // One wall is the whole hole. The second hole has its axis at x 60, and two of them take 2
       // * 25 * pi * 20, about 3141.59.
       return PrepareMove(part, body, {{35, 30, 10}}, true, {30, 0, 0});
     },
     116858.407346, 8, true},
    {"hole widened", MakeHoledAside,
     [](InteractionHandle& part, int body) -> Action {
       // The wall of a hole looks towards its axis, out of the material. An offset of -2 therefore
       // moves it into the material and widens the radius from 5 to 7, which takes 49 * pi * 20,
       // about 3078.76.
       return
           [&part, wall = FacesAt(body, {{35, 30, 10}})] { part.Call(slot::OffsetFaces, wall, Array<double>{-2}, 0); };
     },
     116921.239199, 7, true},
    {"wall thickened", [] { return MakeBlock(); },
     [](InteractionHandle& part, int body) -> Action {
       // Hollowed first, as the thickness of a wall can be edited only where the body knows of
       // walls.
       PrepareShell(part, body, ShellTypeInwards, 2)();
       // The named face moves and the one opposite it stays. The outside goes from x 100 to 103,
       // which adds 3 * 60 * 20 to the 23232 of the tray. The face is looked up after the
       // hollowing, on the body as it is then.
       return [&part, side = FacesAt(body, {{100, 30, 10}})] { part.Call(slot::EditThickness, side, 5.0, false); };
     },
     26832, 11},
    {"fillet widened", [] { return MakeFilletBlock(3); },
     [](InteractionHandle& part, int body) -> Action {
       const double half = std::sqrt(0.5);
       return [&part, fillet = FacesAt(body, {{97 + 3 * half, 30, 17 + 3 * half}})] {
         // A fillet of radius r takes (1 - pi / 4) * r * r * 60 off the block. For 5 that is about
         // 321.90, which leaves 119678.10.
         part.Call(slot::EditBlendRadius, fillet, 5.0);
       };
     },
     119678.097245, 7, true},
};

}  // namespace

// Each edit has to give the right body, leave an untouched side under its old tag, and be rolled
// back and forth without a trace.
TEST(BodyEdits, ChangeTheModelAndCanBeUndone) {
  for (const BodyEdit& edit : bodyEdits) {
    SCOPED_TRACE(edit.what);
    Hosted hosted;
    // The side at x 0 is one that none of the edits removes or moves, so a reference to it must
    // still lead to the same face.
    const int body = edit.make(), side = FaceAt(body, {0, 30, 10});
    const int reference = hosted.part.Call(slot::CreateReference, side, 0);
    const std::string before = Dump(body);
    // Set before prepare runs, so that rolling back also undoes the hollowing that prepares the
    // thickened wall.
    const int firstMark = hosted.part.Call(slot::CreateMark);
    edit.prepare(hosted.part, body)();
    EXPECT_EQ(ResultTypeSuccess, hosted.part.Result());
    EXPECT_NEAR(edit.volume, Volume(body), 1e-5);
    EXPECT_EQ(edit.faces, CountFaces(body));
    EXPECT_EQ(side, hosted.part.Call(slot::ReferenceGetEntity, reference));
    const std::string after = Dump(body);
    // Without a mark after the edit there would be nothing to roll forward to.
    const int secondMark = hosted.part.Call(slot::CreateMark);
    hosted.part.Call(slot::RollToMark, firstMark);
    // Whole dumps are compared, as a volume would not tell whether each entity is back.
    EXPECT_EQ(before, Dump(body));
    hosted.part.Call(slot::RollToMark, secondMark);
    EXPECT_EQ(after, Dump(body));
  }
}

// Lets one kernel call fail after another, the first, then the second and so on, and asks that the
// edit is then either done or not begun.
TEST(BodyEdits, SurviveEveryFailure) {
  for (const BodyEdit& edit : bodyEdits) {
    int calls = 0;
    // Round 0 runs without a failure and sets calls, which until then holds the loop to that one
    // round. If it counts 40 calls, rounds 1 to 40 follow. The loop ends at the first failed
    // check, or the same trouble would be told over and over.
    for (int nth = 0; edit.isTriedWithFailures && nth <= calls && !HasFailure(); ++nth) {
      SCOPED_TRACE(edit.what + (" " + std::to_string(nth)));
      Hosted hosted;
      const int body = edit.make();
      // Prepared before the failure is armed and before anything is counted, so only the calls of
      // the edit itself are made to fail.
      const Action run = edit.prepare(hosted.part, body);
      const std::string before = Dump(body);
      const int arrays = LiveArrays(), callsBefore = CallsSoFar();
      {
        // INT_MAX is a count that is never reached, so round 0 runs undisturbed. The block around
        // it ends the failing before the checks below, which ask the kernel themselves.
        const FailingCall failure(nullptr, nth ? nth : INT_MAX, BX::Error::NoMemory);
        run();
        if (!nth) calls = CallsSoFar() - callsBefore;
      }
      // An edit that breaks off must have freed the arrays it was given by then.
      EXPECT_EQ(arrays, LiveArrays());
      const bool isUnchanged = before == Dump(body);
      // A failure may be overcome, so success is allowed. But success goes with a changed body and
      // refusal with an unchanged one, never crosswise.
      EXPECT_EQ(isUnchanged, hosted.part.Result() != ResultTypeSuccess);
      // What was refused must work at the second try, which shows that the failure left nothing
      // behind in the part.
      if (isUnchanged) edit.prepare(hosted.part, body)();
      EXPECT_EQ(ResultTypeSuccess, hosted.part.Result());
      EXPECT_NEAR(edit.volume, Volume(body), 1e-5);
    }
  }
}

// Each case asks for a certain result, not merely for a failure, as a host may tell them apart.
// The first wants walls of 31 on both sides of a block only 60 wide: together 62, so no room is
// left for a cavity.
TEST(BodyEdits, AreRefusedWithoutAChange) {
  const struct {
    const char* what;
    std::function<void(InteractionHandle&, int body)> run;
    ResultType expected;
  } cases[] = {
      {"walls too thick", [](InteractionHandle& part, int body) { PrepareShell(part, body, ShellTypeInwards, 31)(); },
       ResultTypeFailed},
      {"unknown way to hollow", [](InteractionHandle& part, int body) { PrepareShell(part, body, ShellType(0), 2)(); },
       ResultTypeShellTypeUnknown},
      {"hollow without options", [](InteractionHandle& part, int body) { part.Call(slot::Shell, 2.0, body, 0); },
       ResultTypeNotFound},
      {"left open",
       [](InteractionHandle& part, int body) {
         const int options = part.Call(slot::CreateDeleteFacesOptions);
         // Without healing the missing top would leave a hole in the solid, so the deletion is
         // refused.
         part.Call(slot::DeleteFacesOptionsSetHealAction, options, DeleteFacesOptionsHealActionNo);
         part.Call(slot::DeleteFaces, Array<int>{TopFace(body)}, options);
       },
       ResultTypeNotHealed},
      {"deleted between sides that never meet",
       [](InteractionHandle& part, int body) {
         // Healing is allowed here, but the four sides stand upright and parallel, so however far
         // they run on they never close over the top.
         part.Call(slot::DeleteFaces, Array<int>{TopFace(body)}, part.Call(slot::CreateDeleteFacesOptions));
       },
       ResultTypeNotHealed},
      {"deleted without options",
       [](InteractionHandle& part, int body) { part.Call(slot::DeleteFaces, Array<int>{TopFace(body)}, 0); },
       ResultTypeFailed},
      {"cut out of a hole that cannot be closed",
       [](InteractionHandle& part, int body) {
         // The body left behind would lack its top, for the same reason as above. A cut fails with
         // the general result and a deletion with its own.
         part.Call(slot::Cut, Array<int>{TopFace(body)}, 0, part.Call(slot::CreateCutOptions));
       },
       ResultTypeFailed},
      {"copied without options",
       [](InteractionHandle& part, int body) { part.Call(slot::Copy, Array<int>{TopFace(body)}, 0, 0); },
       ResultTypeFailed},
      {"pasted beside the body",
       [](InteractionHandle& part, int body) {
         const int options = part.Call(slot::CreateCopyOptions);
         const int tool = part.Call(slot::Copy, FacesAt(body, {{35, 30, 10}}), 0, options);
         // Leaves only this function, not the test. The copy has to succeed, or the result checked
         // later would come from it and not from the paste.
         ASSERT_EQ(ResultTypeSuccess, part.Result());
         // Moved by 300, the hole has its axis at x 330, far off a plate that ends at 100, so its
         // wall meets nothing it could cut.
         Paste(part, tool, body, {300, 0, 0});
       },
       ResultTypeFailed},
  };
  for (const auto& c : cases) {
    SCOPED_TRACE(c.what);
    Hosted hosted;
    // With a hole at x 30, because the last case needs a wall to copy.
    const int body = MakeHoledAside();
    const std::string before = Dump(body);
    c.run(hosted.part, body);
    EXPECT_EQ(c.expected, hosted.part.Result());
    EXPECT_EQ(before, Dump(body));
    // The same body in the same part must still take a proper edit, so a refusal may not leave a
    // half-done state.
    PrepareShell(hosted.part, body, ShellTypeInwards, 2)();
    EXPECT_EQ(ResultTypeSuccess, hosted.part.Result());
  }
}

// The block is 100 x 60 x 20 and open at the top, so the height changes at the bottom alone.
// Inwards: 120000 - 96 * 56 * 18. Symmetric, with 1 on either side: 102 * 62 * 21 - 98 * 58 * 19.
// Outwards: 104 * 64 * 22 - 120000.
TEST(BodyEdits, HollowEitherWay) {
  const std::pair<ShellType, double> cases[] = {
      {ShellTypeInwards, 23232}, {ShellTypeSymmetric, 24808}, {ShellTypeOutwards, 26432}};
  for (const auto& [type, volume] : cases) {
    Hosted hosted;
    const int block = MakeBlock();
    PrepareShell(hosted.part, block, type, 2)();
    EXPECT_EQ(ResultTypeSuccess, hosted.part.Result());
    EXPECT_NEAR(volume, Volume(block), 1e-5);
  }
}

// A slip of the unit.
TEST(BodyEdits, RefuseWallsThatReachFartherThanTheKernel) {
  Hosted hosted;
  const int block = MakeBlock();
  const std::string before = Dump(block);
  PrepareShell(hosted.part, block, ShellTypeInwards, 1e9)();
  EXPECT_EQ(ResultTypeFailed, hosted.part.Result());
  EXPECT_EQ(before, Dump(block));
}

// What is cut out takes the references to its faces, edges and vertices along.
TEST(BodyEdits, GiveBackWhatTheyHaveCutOut) {
  for (const bool areTracked : {true, false}) {
    Hosted hosted;
    InteractionHandle& part = hosted.part;
    // References must follow the faces whether or not the host has changes tracked.
    part.Call(slot::TrackingSetTrackChanges, areTracked);
    const int body = MakeBossed();
    const std::string before = Dump(body);
    const int top = part.Call(slot::CreateReference, TopFace(body), 0);
    // A vertex is followed besides a face, as it has to be matched to its twin in the other body.
    const int corner = part.Call(slot::CreateReference, VertexAt(body, {20, 20, 30}), 0);
    const int tool = part.Call(slot::Cut, FacesAt(body, kBossPlaces), 0, part.Call(slot::CreateCutOptions));
    ASSERT_EQ(ResultTypeSuccess, part.Result());
    // The tool is an instance. The references lead into the body it places, not to the instance.
    const int cutOut = part.Call(slot::InstanceGetBody, tool);
    EXPECT_EQ(TopFace(cutOut), part.Call(slot::ReferenceGetEntity, top));
    EXPECT_EQ(VertexAt(cutOut, {20, 20, 30}), part.Call(slot::ReferenceGetEntity, corner));
    Paste(part, tool, body, {});
    EXPECT_EQ(ResultTypeSuccess, part.Result());
    // Pasted where it was cut out, the boss must give the very same dump and not just the same
    // shape.
    EXPECT_EQ(before, Dump(body));
    // The same tool once more, so a paste may not use it up. Two bosses now stand on the plate:
    // 120000 + 2 * 4000 and 6 + 2 * 5 faces.
    Paste(part, tool, body, {40, 0, 0});
    EXPECT_NEAR(128000, Volume(body), 1e-5);
    EXPECT_EQ(16, CountFaces(body));
    // The references stay with the body that was cut out. The pasted bosses are copies of it and
    // do not draw them over.
    EXPECT_EQ(TopFace(cutOut), part.Call(slot::ReferenceGetEntity, top));
  }
}

// Its sides are one with those of its base, at one end or at both. The base ends where the bend began.
TEST(BodyEdits, CutOutAFlangeThatIsLevelWithItsBase) {
  for (const double width : {60.0, 40.0}) {
    SCOPED_TRACE(width);
    Hosted hosted;
    InteractionHandle& part = hosted.part;
    // An outline in x and z, drawn out from y 0 to 60: a base 2 thick and an upright flange from x
    // 103 to 105. The inner radius of 3 and the outer of 5 share the axis x 100, z 5, so the bend
    // is 2 thick as well and starts at x 100.
    Workpiece angle = Bar({{0, 0}, {105, 0}, {105, 40}, {103, 40}, {103, 2}, {0, 2}}, 0, 60)
                          .Round({{103, 30, 2}}, 3)
                          .Round({{105, 30, 0}}, 5);
    // Takes the flange and its bend away beyond y 40 but leaves the base, as the cutter starts at
    // x 100. One end of the flange is then free and the other, at y 0, still level with the base.
    if (width < 60) angle.Cut(Block({100, width, -1}, {106, 61, 50}));
    const int body = angle.Make(part);
    const std::string before = Dump(body);
    const double half = std::sqrt(0.5), volume = Volume(body);
    // The two flat sides, the rim at z 40, and the inner and outer face of the bend, each named at
    // 45 degrees. The ends level with the base are left out, as those faces belong to both.
    std::vector<Vec3> places = {{103, 20, 20},
                                {105, 20, 20},
                                {104, 20, 40},
                                {100 + 3 * half, 20, 5 - 3 * half},
                                {100 + 5 * half, 20, 5 - 5 * half}};
    // The free end is a face of its own and has to be named as well.
    if (width < 60) places.push_back({104, width, 20});
    const int tool = part.Call(slot::Cut, FacesAt(body, places), 0, part.Call(slot::CreateCutOptions));
    ASSERT_EQ(ResultTypeSuccess, part.Result());
    // The base alone: 100 * 60 * 2, closed at x 100 by a new end.
    EXPECT_NEAR(12000, Volume(body), 1e-6);
    EXPECT_EQ(6, CountFaces(body));
    Paste(part, tool, body, {});
    EXPECT_EQ(before, Dump(body));
    // A flange as wide as the base would hang over it when moved along, so only the narrow one
    // goes on.
    if (width == 60) continue;
    // The flange has been pasted back and must go before it can stand elsewhere. The faces are
    // looked up anew.
    PrepareDelete(part, body, places)();
    // From y 0..40 to 10..50, away from both ends of the base. The volume is the same, but the end
    // once level with the base now has to be closed by a face of its own.
    Paste(part, tool, body, {0, 10, 0});
    EXPECT_NEAR(volume, Volume(body), 1e-6);
    EXPECT_NE(0, FaceAt(body, {104, 10, 20}));
  }
}

// It runs on straight, and is read as what it is then.
TEST(BodyEdits, CloseAGapByAConic) {
  Hosted hosted;
  InteractionHandle& part = hosted.part;
  part.Call(slot::SetProfileSolverType, ProfileSolverType2D);
  const Array<int> curves = {part.Call(slot::CreateConic, ConicData{{40, 0, 0}, {100, 0, 0}, {70, 30, 0}, 0.5}),
                             part.Call(slot::CreateLine, LineData{{100, 0, 0}, {0, -1, 0}}),
                             part.Call(slot::CreateLine, LineData{{100, -40, 0}, {-1, 0, 0}}),
                             part.Call(slot::CreateLine, LineData{{40, -40, 0}, {0, 1, 0}})};
  Array<int> wires, edges;
  // The intervals are parameters: 0 to 1 for the conic, and lengths for the lines, whose
  // directions have length 1.
  part.Call(slot::CreateWireBodies, curves, Array<DoubleDoublePair>{{0, 1}, {0, 40}, {0, 60}, {0, 40}}, 0, wires,
            edges);
  ASSERT_EQ(4, edges.GetSize()) << part.Result();
  // The fourth edge is the side at x 40, from y -40 up to the start of the conic. Its neighbours,
  // the conic and the bottom line, have to run on until they meet.
  part.Call(slot::DeleteProfileEdges, Array<int>{edges[3]}, part.Call(slot::CreateDeleteProfileEdgesOptions));
  ASSERT_EQ(ResultTypeSuccess, part.Result());
  EXPECT_EQ(GeometryClassSplineCurve, part.Call(slot::EntityGetGeometryClass, edges[0]));
  SplineCurveData curve;
  ASSERT_TRUE(part.Call(slot::EntityGetSplineCurveData, edges[0], &curve)) << part.Result();
  // The bottom line lies at y -40, so wherever the two meet, the curve must now start at that
  // height. It is the start that moves, hence the first control point.
  EXPECT_NEAR(-40, curve.controlPointData[0].position.y, 1e-6);
}

// An outline with a slanted corner, from five lines.
TEST(BodyEdits, MakeWiresAndMendTheirGaps) {
  Hosted hosted;
  InteractionHandle& part = hosted.part;
  const std::vector<Vec3> corners = {{0, 0, 0}, {80, 0, 0}, {100, 20, 0}, {100, 60, 0}, {0, 60, 0}};
  Array<int> lines;
  Array<DoubleDoublePair> intervals;
  for (std::size_t i = 0; i < corners.size(); ++i) {
    // The remainder leads from the last corner back to the first, which closes the outline.
    const Vec3 from = corners[i], way = corners[(i + 1) % corners.size()] - from;
    const double length = std::hypot(way.x, way.y);
    LineData line;
    // The direction is brought to length 1, so that the interval from 0 to length ends at the next
    // corner. For the slanted side, (20, 20), that is about 28.28.
    line.position = {from.x, from.y, 0}, line.direction = {way.x / length, way.y / length, 0};
    lines.Add(part.Call(slot::CreateLine, line));
    intervals.Add({0.0, length});
  }
  Array<int> bodies, edges;
  part.Call(slot::CreateWireBodies, lines, intervals, 0, bodies, edges);
  ASSERT_EQ(ResultTypeSuccess, part.Result());
  ASSERT_EQ(1, bodies.GetSize());
  ASSERT_EQ(5, edges.GetSize());
  // On the bottom edge, which will grow when the slanted one beside it goes.
  const int reference = part.Call(slot::CreateReference, edges[0], 0);

  const std::string before = Dump(bodies[0]);
  const int options = part.Call(slot::CreateDeleteProfileEdgesOptions);
  part.Call(slot::DeleteProfileEdgesOptionsSetHealAction, options, 7);
  part.Call(slot::DeleteProfileEdges, Array<int>{edges[1]}, options);
  EXPECT_EQ(ResultTypeFailed, part.Result());
  EXPECT_EQ(before, Dump(bodies[0]));

  part.Call(slot::DeleteProfileEdgesOptionsSetHealAction, options, DeleteProfileEdgesOptionsHealActionAuto);
  // With no edge left there is nothing to close the gap with. That has a result of its own, and
  // the deletion right after shows that the wire is still there.
  part.Call(slot::DeleteProfileEdges, edges, options);
  EXPECT_EQ(ResultTypeEveryEdgeDeleted, part.Result());
  // Without the slanted side the bottom runs on from x 80 to 100 and the right side down from y 20
  // to 0. They meet in a new corner at (100, 0).
  part.Call(slot::DeleteProfileEdges, Array<int>{edges[1]}, options);
  EXPECT_EQ(ResultTypeSuccess, part.Result());
  int count = 0;
  // Without a place for the edges the call only counts them.
  EXPECT_EQ(0, BX_BODY_ask_edges(bodies[0], &count, nullptr));
  EXPECT_EQ(4, count);
  EXPECT_NE(0, VertexAt(bodies[0], {100, 0, 0}));
  // The longer edge is still the old one, so the reference made before leads to it.
  EXPECT_EQ(EdgeAt(bodies[0], {50, 0, 0}), part.Call(slot::ReferenceGetEntity, reference));
}

// Its ends are round corners, and go with it. The other flank would have to meet itself, far around.
TEST(EditedProfiles, KeepAnOvalThatOneFlankCannotClose) {
  Hosted hosted;
  InteractionHandle& part = hosted.part;
  // Each entry is the end of an arc and its centre. The ends have a radius of 10 around (20, 0)
  // and (-20, 0), the flanks 35 around (0, -15) and (0, 15). They join smoothly: (8, 6) and (28,
  // 21) point the same way.
  const int wire = DrawWire({28, -6, 0}, {{{28, 6, 0}, {{20, 0, 0}}},
                                          {{-28, 6, 0}, {{0, -15, 0}}},
                                          {{-28, -6, 0}, {{-20, 0, 0}}},
                                          {{28, -6, 0}, {{0, 15, 0}}}});
  const double origin[] = {0, 0, 0}, up[] = {0, 0, 1}, along[] = {1, 0, 0};
  ASSERT_NE(0, part.Call(slot::CreateProfile, Array<int>{wire}, origin, up, along));
  const std::string before = Dump(wire);
  // The upper flank, whose highest point is at -15 + 35 = 20.
  part.Call(slot::DeleteProfileEdges, Array<int>{EdgeAt(wire, {0, 20, 0})},
            part.Call(slot::CreateDeleteProfileEdgesOptions));
  EXPECT_EQ(ResultTypeGapNotClosed, part.Result());
  EXPECT_EQ(before, Dump(wire));
}

// The ends beside a notch meet, and go when the edge runs on there.
TEST(EditedProfiles, TellOfNothingThatHasGoneSince) {
  Hosted hosted;
  InteractionHandle& part = hosted.part;
  const std::vector<Vec3> outline = {{0, 0, 0},   {100, 0, 0}, {100, 60, 0}, {60, 60, 0},
                                     {60, 40, 0}, {40, 40, 0}, {40, 60, 0},  {0, 60, 0}};
  const int wire = MakeWire(outline, true);
  const double origin[] = {0, 0, 0}, up[] = {0, 0, 1}, along[] = {1, 0, 0};
  ASSERT_NE(0, part.Call(slot::CreateProfile, Array<int>{wire}, origin, up, along));
  // The two sides and the floor of the notch. Without them the pieces of the top side, x 0..40 and
  // 60..100 at y 60, lie on one line and can become one edge.
  const Array<int> notch{EdgeAt(wire, {60, 50, 0}), EdgeAt(wire, {50, 40, 0}), EdgeAt(wire, {40, 50, 0})};
  // Turned on after the wire and the profile are made, so that the deletion is what is tracked.
  part.TrackNextCalls(true);
  part.Call(slot::DeleteProfileEdges, notch, part.Call(slot::CreateDeleteProfileEdgesOptions));
  ASSERT_EQ(ResultTypeSuccess, part.Result());
  part.KeepTrackingData(true);
  Array<int> records, tags;
  part.Call(slot::TrackingGetBrentaMapData, &records);
  // Without a record the loop below would check nothing and pass.
  EXPECT_GT(records.GetSize(), 0);
  for (const int record : records) {
    part.Call(slot::TrackingDataGetNewTags, record, &tags);
    // A host goes on to use these tags, so an entity that was made on the way and merged since may
    // not be among them.
    for (const int tag : tags) EXPECT_TRUE(VOVERAD019::BXUtils().EntityIsValid(tag)) << tag;
  }
}

// Where they are put the pocket's rim is nearer to the bottom, and so may be the hole's upper one while the other one
// stands out there. A wall may look away from what it surrounds, as the inner one of a groove and that of a C do.
TEST(BodyEdits, CutPocketsAndHolesIntoAThickerPlate) {
  const Workpiece plain = Block({}, {100, 60, 20});
  // Cut, Add and Drill change the workpiece they are called on, so each one starts from a copy.
  // The cutters reach beyond the plate, to z 25 or -1, so that no face of theirs coincides with
  // one of its own.
  const Workpiece pocketed = Workpiece(plain).Cut(Block({20, 20, 15}, {40, 40, 25}));
  const Workpiece drilled = Workpiece(plain).Drill({{50, 30, -1}}, 22, 5);
  const Workpiece grooved =
      Workpiece(plain).Cut(Rod({50, 30, 15}, {50, 30, 25}, 9)).Add(Rod({50, 30, 15}, {50, 30, 20}, 5));
  const Workpiece c = Workpiece(plain)
                          .Cut(Block({40, 20, -1}, {44, 40, 25}))
                          .Cut(Block({44, 20, -1}, {60, 24, 25}))
                          .Cut(Block({44, 36, -1}, {60, 40, 25}));
  // The groove in the shape of a C has eight upright walls, named in turn around it. It goes right
  // through, so there is no floor to name.
  const std::vector<Vec3> wallsOfC = {{44, 30, 10}, {52, 24, 10}, {60, 22, 10}, {50, 20, 10},
                                      {40, 30, 10}, {50, 40, 10}, {60, 38, 10}, {52, 36, 10}};
  const struct {
    const Workpiece& source;
    std::vector<Vec3> places;
    // The way is how far the copy is moved up, and cut is what it should take out of a plate twice
    // as thick. The pocket goes down by 10: its floor is at 5, and its walls run on from 10 to 40,
    // so it is 35 deep. The groove keeps its floor at 15, which leaves 25 for a ring of 81 - 25 =
    // 56 times pi. The C covers 4 * 20 + 2 * 16 * 4 = 208.
    double way, cut;
  } cases[] = {{pocketed, kPocketPlaces, -10, 20 * 20 * 35},
               {drilled, {{55, 30, 10}}, 0, 25 * std::numbers::pi * 40},
               {drilled, {{55, 30, 10}}, -5, 25 * std::numbers::pi * 40},
               {grooved, {{59, 30, 17}, {55, 30, 17}, {57, 30, 15}}, 0, 56 * std::numbers::pi * 25},
               {c, wallsOfC, 0, 208 * 40}};
  for (const auto& c : cases) {
    Hosted hosted;
    InteractionHandle& part = hosted.part;
    const int source = c.source.Make(part), plate = MakePlate({.z = 40}), options = part.Call(slot::CreateCopyOptions);
    // Source and target are two bodies here, so the pasted walls cannot simply fall back on the
    // faces they had.
    Paste(part, part.Call(slot::Copy, FacesAt(source, c.places), 0, options), plate, {0, 0, c.way});
    EXPECT_EQ(ResultTypeSuccess, part.Result());
    EXPECT_NEAR(100 * 60 * 40 - c.cut, Volume(plate), 1e-5);
  }
}

TEST(BodyEdits, PasteABossAslantThoughItsEdgesAreParted) {
  const Workpiece plate = Block({0, 0, 0}, {140, 60, 10}), foot = Block({11, 11, 10}, {29, 17, 14});
  const Workpiece part = Workpiece(plate).Add(foot).Add(Block({11, 11, 10}, {17, 29, 14}));
  // The six walls of an L with arms of 18 and a width of 6, and its top at z 14.
  const std::vector<Vec3> boss = {{20, 11, 12}, {29, 14, 12}, {23, 17, 12}, {17, 23, 12},
                                  {14, 29, 12}, {11, 20, 12}, {14, 14, 14}};
  double volumes[2];
  for (const bool areParted : {false, true}) {
    Hosted hosted;
    const int body = part.Make(hosted.part);
    // Before the faces are looked up, as the body is written anew. The shape stays the same, but
    // its edges come in two pieces.
    if (areParted) PartEdges(body);
    const int tool = hosted.part.Call(slot::Copy, FacesAt(body, boss), 0, hosted.part.Call(slot::CreateCopyOptions));
    // Leaned by 0.1 radians in the plane of x and z. The lift of 3 keeps even the lowest corner
    // above the plate: 10 * cos(0.1) - 29 * sin(0.1) + 3 is about 10.05. The walls must therefore
    // run on down to reach it.
    Double4x4 place = MovedBy({70, 10, 3});
    place.m[0][0] = place.m[2][2] = std::cos(0.1);
    place.m[0][2] = std::sin(0.1), place.m[2][0] = -place.m[0][2];
    hosted.part.Call(slot::InstanceSetTransform, tool, place);
    const int target = hosted.part.Call(slot::CreateInstance, body, MovedBy({}));
    hosted.part.Call(slot::PasteBody, tool, target, hosted.part.Call(slot::CreatePasteOptions));
    // Not an assertion that ends the test, so that both volumes are set by the time they are
    // compared.
    EXPECT_EQ(ResultTypeSuccess, hosted.part.Result()) << areParted;
    volumes[areParted] = Volume(body);
  }
  // The exact volume of the slanted boss is not worked out. It only has to be the same with and
  // without the extra corners.
  EXPECT_NEAR(volumes[0], volumes[1], 1e-6);
}

// Only its walls and its top are named.
TEST(BodyEdits, CopyABossThatIsRoundAllOver) {
  Hosted hosted;
  const int body = MakeBossed();
  // The four edges around the top and the four upright ones. The foot, where the boss meets the
  // plate, stays sharp.
  const std::vector<Vec3> edges = {{30, 20, 30}, {30, 40, 30}, {20, 30, 30}, {40, 30, 30},
                                   {20, 20, 25}, {20, 40, 25}, {40, 20, 25}, {40, 40, 25}};
  ASSERT_TRUE(RoundEdges(body, edges, 2));
  const double before = Volume(body);
  // The named places lie in the middle of walls and top, so the rounding does not touch them. The
  // round faces between them are not named and have to come along by themselves.
  PrepareMove(hosted.part, body, kBossPlaces, true, {40, 0, 0})();
  EXPECT_EQ(ResultTypeSuccess, hosted.part.Result());
  // The boss adds before - 120000 to the plate, and a second one adds the same again.
  EXPECT_NEAR(2 * before - 120000, Volume(body), 1e-6);
}

// As other systems write round walls: with a seam, or in two halves.
TEST(BodyEdits, MoveAFilletedBossWhoseWallIsParted) {
  for (const int lines : {1, 2}) {
    Hosted hosted;
    const int body = Workpiece(Block({}, {100, 60, 20})).Add(Rod({30, 30, 20}, {30, 30, 30}, 5)).Make(hosted.part);
    // Around the foot, so a fillet lies between the wall and the plate. It is not named below
    // either.
    ASSERT_TRUE(RoundEdges(body, {{35, 30, 20}}, 2));
    const int wall = FaceAt(body, {35, 30, 25});
    for (int i = 0; i < lines; ++i)
      ASSERT_EQ(0, BX_FACE_split_at_param(wall, 1 + i * std::numbers::pi, BX::ParamDirection::U, nullptr, nullptr,
                                          nullptr, nullptr, nullptr));
    const double before = Volume(body);
    PrepareMove(hosted.part, body, {{35, 30, 25}, {30, 30, 30}}, false, {40, 0, 0})();
    EXPECT_EQ(ResultTypeSuccess, hosted.part.Result()) << lines;
    // The boss moves as a whole with its fillet, so nothing is gained or lost. A half left behind
    // would show here.
    EXPECT_NEAR(before, Volume(body), 1e-6) << lines;
  }
}

// The pasted wall runs beside a round edge, in whichever corner.
TEST(BodyEdits, CutAHoleInEachRoundCorner) {
  Hosted hosted;
  const int plate = MakePlate({.x = 120, .y = 80, .z = 12});
  ASSERT_TRUE(RoundEdges(plate, {{0, 0, 6}, {120, 0, 6}, {120, 80, 6}, {0, 80, 6}}, 10));
  const double before = Volume(plate);
  // The axes are those of the round edges, 10 in from both sides, so the new wall runs parallel to
  // the round one with 7 of material between them. The pin is 14 long and starts at -1, so it
  // stands out by 1 on either side of the plate.
  for (const Vec3& axis : {Vec3{10, 10, -1}, Vec3{110, 10, -1}, Vec3{110, 70, -1}, Vec3{10, 70, -1}}) {
    const int pin = MakeCylinder(3, 14);
    const int tool = hosted.part.Call(slot::CreateInstance, pin, MovedBy(axis));
    const int target = hosted.part.Call(slot::CreateInstance, plate, MovedBy({}));
    const int options = hosted.part.Call(slot::CreatePasteOptions);
    // The pin is a solid and not a copied hole, so the paste has to be told to take it away.
    hosted.part.Call(slot::PasteOptionsSetPasteType, options, PasteTypeSubtract);
    hosted.part.Call(slot::PasteBody, tool, target, options);
    EXPECT_EQ(ResultTypeSuccess, hosted.part.Result()) << axis.x << " " << axis.y;
  }
  // Each hole takes 9 * pi * 12. The plate keeps the earlier ones while the next is made.
  EXPECT_NEAR(before - 4 * 12 * 9 * std::numbers::pi, Volume(plate), 1e-6);
}

// The kernel does not answer a call of one kind, each in turn. At 0 it answers all.
TEST(BodyEdits, AreWholeOrRefusedWithoutAnAnswer) {
  const struct {
    const char* unanswered;
    int (*make)();
    Action (*prepare)(InteractionHandle& part, int body);
  } cases[] = {
      {"BX_TRANSF_create", MakeBossed,
       [](InteractionHandle& part, int body) -> Action {
         // Copy, move and both instances are done beforehand, so that the paste alone meets the
         // missing answer.
         const int tool = part.Call(slot::Copy, FacesAt(body, kBossPlaces), 0, part.Call(slot::CreateCopyOptions));
         part.Call(slot::InstanceSetTransform, tool, MovedBy({40, 0, 0}));
         const int target = part.Call(slot::CreateInstance, body, MovedBy({}));
         return [=, &part, options = part.Call(slot::CreatePasteOptions)] {
           part.Call(slot::PasteBody, tool, target, options);
         };
       }},
      {"BX_BODY_ask_type",
       [] {
         return MakeWire(std::vector<Vec3>{{0, 0, 0}, {50, 0, 0}, {60, 10, 0}, {60, 40, 0}, {0, 40, 0}}, true);
       },
       [](InteractionHandle& part, int body) -> Action {
         // The slanted corner from (50, 0) to (60, 10), named at its middle. Without it the sides
         // meet at (60, 0).
         return [&part, edge = EdgeAt(body, {55, 5, 0}), options = part.Call(slot::CreateDeleteProfileEdgesOptions)] {
           part.Call(slot::DeleteProfileEdges, Array<int>{edge}, options);
         };
       }},
  };
  for (const auto& c : cases) {
    // The dump of round 0, which the later rounds are compared with. That works because each of
    // them builds the same body in a fresh host.
    std::string whole;
    for (int nth = 0; nth <= 12; ++nth) {
      SCOPED_TRACE(c.unanswered + (" " + std::to_string(nth)));
      Hosted hosted;
      const int body = c.make();
      const Action run = c.prepare(hosted.part, body);
      const std::string before = Dump(body);
      {
        const FailingCall failure(c.unanswered, nth ? nth : INT_MAX, 999);
        run();
      }
      if (!nth) whole = Dump(body);
      // Round 0 must have changed the body, or before and whole would be the same and the check
      // below would mean nothing.
      EXPECT_TRUE(nth || before != whole);
      // Nothing in between is allowed: after success it is the complete edit to the last entity,
      // after a refusal the old body.
      EXPECT_EQ(hosted.part.Result() == ResultTypeSuccess ? whole : before, Dump(body));
    }
  }
}

// What the toolkit knows of a wall goes with the body's relations, and comes back.
TEST(BodyEdits, StoreAndForgetWalls) {
  Hosted hosted;
  InteractionHandle& part = hosted.part;
  const int block = MakeBlock();
  PrepareShell(part, block, ShellTypeInwards, 2)();
  // Taken with the labels, so that a change in them alone shows up.
  const std::string before = Dump(block, DumpWith::Labels);
  const int extract = part.Call(slot::CreateExtractBodyPersistentDataOptions);
  const int restore = part.Call(slot::CreateRestoreBodyPersistentDataOptions);
  part.Call(slot::ExtractBodyPersistentDataOptionsSetRetainDataType, extract, BodyPersistentDataTypeBlend, true);
  EXPECT_EQ(1, part.Call(slot::ExtractBodyPersistentData, block, extract));
  // Only the setting for blends differs from the call that succeeds below. A hollowed block has
  // walls to tell of but no blends.
  EXPECT_EQ(ResultTypeNotFound, part.Result());
  part.Call(slot::ExtractBodyPersistentDataOptionsSetRetainDataType, extract, BodyPersistentDataTypeBlend, false);
  EXPECT_EQ(1, part.Call(slot::ExtractBodyPersistentData, block, extract));
  EXPECT_EQ(ResultTypeSuccess, part.Result());
  // The extraction has taken the labels off the body, so a second one, with the same options, has
  // another answer.
  EXPECT_NE(before, Dump(block, DumpWith::Labels));
  EXPECT_EQ(3, part.Call(slot::ExtractBodyPersistentData, block, extract));
  const Array<int> side = FacesAt(block, {{100, 30, 10}});
  part.Call(slot::EditThickness, side, 5.0, false);
  // The wall is still there as a shape, but the body no longer knows it as one, so its thickness
  // cannot be edited.
  EXPECT_EQ(ResultTypeNotFound, part.Result());
  EXPECT_EQ(1, part.Call(slot::RestoreBodyPersistentData, block, restore));
  EXPECT_EQ(before, Dump(block, DumpWith::Labels));

  // The same call as the refused one, on the same face. Once the labels are back it works and adds
  // 3 * 60 * 20.
  part.Call(slot::EditThickness, side, 5.0, false);
  EXPECT_EQ(ResultTypeSuccess, part.Result());
  EXPECT_NEAR(26832, Volume(block), 1e-5);
}

// A fillet that has lost one of the faces it rests on gets a sheet in its place.
TEST(BodyEdits, MakeMissingUndersOfBlends) {
  Hosted hosted;
  InteractionHandle& part = hosted.part;
  const double half = std::sqrt(0.5);
  const int block = MakeFilletBlock(3);
  const std::string before = Dump(block);
  Array<Array<BlendData>> chains;
  part.Call(slot::IdentifyBlends, FacesAt(block, {{97 + 3 * half, 30, 17 + 3 * half}}), BlendIdentifyTypeBlends, 0,
            chains);
  ASSERT_EQ(1, chains.GetSize());
  Array<BlendData> built;
  // An empty list and a blend that has both its faces: with nothing to make, the call fails rather
  // than succeeds idly.
  for (const Array<BlendData>& complete : {Array<BlendData>{}, chains[0]}) {
    part.Call(slot::BuildBlendUnders, complete, 0, built);
    EXPECT_EQ(ResultTypeFailed, part.Result()) << complete.GetSize() << " blends that lack nothing";
  }
  BlendData blend = chains[0][0];
  const int top = TopFace(block);
  // A 0 marks the face that is missing. The block still has its side at x 100, but the blend no
  // longer tells of it.
  blend.SetBlendUnders({{top}, {0}});
  const int mark = part.Call(slot::CreateMark);
  part.Call(slot::BuildBlendUnders, Array<BlendData>{blend}, 0, built);
  EXPECT_EQ(ResultTypeSuccess, part.Result());
  ASSERT_EQ(1, built.GetSize());
  const Array<Array<int>> unders = built[0].GetBlendUnders();
  ASSERT_EQ(2, unders.GetSize());
  // The face that was given stays as it was and in its place. Only the other is filled in.
  EXPECT_EQ(Array<int>{top}, unders[0]);
  const int sheet = part.Call(slot::GetBodyOfEntity, unders[1][0]);
  EXPECT_NE(0, sheet);
  // The new face lies in a sheet body of its own, so the block itself is not changed.
  EXPECT_NE(block, sheet);
  part.Call(slot::RollToMark, mark);
  EXPECT_EQ(before, Dump(block));
  // The sheet was made after the mark, so rolling back takes it away and its face belongs to no
  // body any more.
  EXPECT_EQ(0, part.Call(slot::GetBodyOfEntity, unders[1][0]));
}

// An edit that needs the solver waits until the drag is over.
TEST(BodyEdits, LeaveAStartedDragAlone) {
  HostedEdit hosted([] { return MakeFilletBlock(3); });
  InteractionHandle& part = hosted.part;
  const double half = std::sqrt(0.5);
  const Array<int> fillet = FacesAt(hosted.body, {{97 + 3 * half, 30, 17 + 3 * half}});
  const std::string before = Dump(hosted.body);
  hosted.Select(hosted.top);
  ASSERT_EQ(ResultTypeSuccess, hosted.StageLinear());
  ASSERT_TRUE(part.Call(slot::OperationConfigure));
  part.Call(slot::OperationStart);
  // Refused with a status, not queued: the radius has to be asked for again after the drag.
  EXPECT_EQ(UpdateStatusNotSolved, part.Call(slot::EditBlendRadius, fillet, 5.0));
  EXPECT_EQ(ResultTypeFailed, part.Result());
  const double raised[] = {0, 0, 25};
  part.Call(slot::OperationStepDragLinear, raised);
  // The drag goes on after the refusal as if nothing had been asked.
  EXPECT_EQ(UpdateStatusModelChanged, part.Call(slot::OperationUpdate));
  part.Call(slot::OperationAbort);
  EXPECT_EQ(before, Dump(hosted.body));
  part.Call(slot::OperationClear);
  // The same call as before, now that the operation is cleared. The fillet kept its tag through
  // the drag and its abort.
  EXPECT_EQ(UpdateStatusModelChanged, part.Call(slot::EditBlendRadius, fillet, 5.0));
  EXPECT_NEAR(119678.097245, Volume(hosted.body), 1e-5);
}

TEST(BodyEdits, SplitUpAndRejoinPieces) {
  Hosted hosted;
  InteractionHandle& part = hosted.part;
  const int block = MakeBlock(), aside = MakeProfile({{200, 0}, {210, 0}, {210, 20}, {200, 20}});
  // The first body takes the other in and keeps its tag, though the two do not touch. The addition
  // is 10 * 20 * 60.
  ASSERT_EQ(block, part.Call(slot::RejoinBodies, Array<int>{block, aside}));
  EXPECT_NEAR(132000, Volume(block), 1e-5);
  Array<int> pieces;
  EXPECT_TRUE(part.Call(slot::DisjoinBody, block, nullptr, pieces));
  ASSERT_EQ(2, pieces.GetSize());
  // This reference is all that differs from the joining above, which succeeded, so it is the
  // reason for the refusal.
  part.Call(slot::CreateReference, TopFace(pieces[0]), 0);
  EXPECT_EQ(0, part.Call(slot::RejoinBodies, pieces)) << "one of them is in use";
  EXPECT_EQ(ResultTypeNotFound, part.Result());
}

// Whenever the kernel fails to tell what an entity is; first it does not fail.
TEST(BodyEdits, ChangeTheThicknessOfAllWallsOrNone) {
  // Round 0 does not fail and must succeed. The others may come out either way, as long as it is
  // for both walls.
  for (int nth = 0; nth <= 40 && !HasFailure(); ++nth) {
    SCOPED_TRACE(nth);
    Hosted hosted;
    const int box = MakeBlock();
    PrepareShell(hosted.part, box, ShellTypeInwards, 2)();
    const Array<int> sides = FacesAt(box, {{100, 30, 10}, {0, 30, 10}});
    const std::string before = Dump(box);
    {
      // Armed after the hollowing and after the faces are looked up, so just the edit is hit.
      const FailingCall failure("BX_ENTITY_ask_class", nth ? nth : INT_MAX, 999);
      hosted.part.Call(slot::EditThickness, sides, 5.0, false);
    }
    if (!nth || hosted.part.Result() == ResultTypeSuccess) {
      // Both ends move out by 3, which adds 2 * 3600 to 23232. A single wall changed would give
      // 26832 and fail either branch.
      EXPECT_NEAR(30432, Volume(box), 1e-5);
    } else {
      EXPECT_EQ(before, Dump(box));
    }
  }
}

TEST(BodyEdits, ChangeTheThicknessOfOneWall) {
  Hosted hosted;
  InteractionHandle& part = hosted.part;
  // The second block is never hollowed. Its top stands for a face that is no wall.
  const int box = MakeBlock(), plain = TopFace(MakeBlock());
  PrepareShell(part, box, ShellTypeInwards, 2)();
  const Array<int> side = FacesAt(box, {{100, 30, 10}}), opposite = FacesAt(box, {{0, 30, 10}});
  // Each thickness is the whole one and not an addition to the last. The side moves 60 * 20 = 1200
  // for each unit, so 6 gives 23232 + 4 * 1200. The 6 comes twice, as the same thickness again is
  // no error, and the 2 at the end must lead back to the tray as it began.
  const std::pair<double, double> cases[] = {{5, 26832}, {6, 28032}, {6, 28032}, {2.5, 23832}, {2, 23232}};
  for (const auto& [thickness, volume] : cases) {
    EXPECT_EQ(UpdateStatusModelChanged, part.Call(slot::EditThickness, side, thickness, false)) << thickness;
    EXPECT_EQ(ResultTypeSuccess, part.Result());
    EXPECT_NEAR(volume, Volume(box), 1e-5);
  }
  const std::string before = Dump(box);
  part.Call(slot::EditThickness, Array<int>{plain}, 5.0, false);
  EXPECT_EQ(ResultTypeNotFound, part.Result());
  // A NaN is neither above nor below 0, so a check for values up to 0 would let it through.
  for (const double thickness : {0.0, -3.0, double(NAN)}) {
    part.Call(slot::EditThickness, side, thickness, false);
    EXPECT_EQ(ResultTypeFailed, part.Result()) << thickness;
    EXPECT_EQ(before, Dump(box)) << thickness;
  }

  // Forgets one wall only. The same face, whose thickness was edited above, is then unknown, while
  // the opposite one can still be edited and moves out from x 0 to -3.
  part.Call(slot::RemoveFaceShellPersistentData, side[0], part.Call(slot::CreateRemoveFaceShellPersistentDataOptions));
  part.Call(slot::EditThickness, side, 5.0, false);
  EXPECT_EQ(ResultTypeNotFound, part.Result());
  part.Call(slot::EditThickness, opposite, 5.0, false);
  EXPECT_EQ(ResultTypeSuccess, part.Result());
  EXPECT_NEAR(26832, Volume(box), 1e-5);
}
