/*
 * Hands the API directions, placements, enum values and tolerances that make no sense, and checks
 * that each is refused with the expected result code. The fixture builds a small model and takes a
 * copy of it through a snapshot. The direction and placement tests compare the model with that
 * copy after the refused calls, to show that nothing was made or altered. The enum and tolerance
 * tests read some of the values back instead. The placement test ends with unusual but sound
 * matrices, which have to be accepted.
 */
#include <gtest/gtest.h>

#include <cmath>
#include <functional>

#include "HostedEdit.h"
#include "api/Places.h"
#include "host/Features.h"
#include "host/Journal.h"
#include "host/Operations.h"
#include "host/slots/CoordinateSystem.h"
#include "host/slots/Dimension.h"
#include "host/slots/Drag.h"
#include "host/slots/EquivalenceClass.h"
#include "host/slots/Geometry.h"
#include "host/slots/Interaction.h"
#include "host/slots/Loop.h"
#include "host/slots/Options.h"
#include "host/slots/Part.h"
#include "host/slots/Pattern.h"
#include "host/slots/Profile.h"
#include "host/slots/Relation.h"
#include "host/slots/Rule.h"

using namespace QOR;

namespace {

// Members are initialized from top to bottom, so each can use the tags of those above it, and the
// copy at the end takes in all of them. An entity made by a member below the copy would be missing
// from it, and the comparison would fail.
struct SenselessInput : HostedEdit, testing::Test {
  // Equal next ids show that no entity was made. DebugCompare then looks at what is there and
  // writes what differs into the string, for the failure message.
  void ExpectNothingChanged() {
    EXPECT_EQ(copy.Call(slot::GetNextEntityId), part.Call(slot::GetNextEntityId)) << "something was made";
    std::string differences;
    EXPECT_TRUE(part.Call(slot::DebugCompare, copy.Tag(), InteractionCompareType{0}, &differences)) << differences;
  }

  const int reference = Select(top);
  const int other = part.Call(slot::CreateReference, FaceAt(body, {50, 30, 0}), 0);
  const int corner = part.Call(slot::CreateReference, VertexAt(body, {0, 0, 0}), 0);
  const int oppositeCorner = part.Call(slot::CreateReference, VertexAt(body, {100, 60, 20}), 0);
  const int instance = part.Call(slot::CreateInstance, body, Double4x4());
  const int wire = MakeWire(std::vector<Vec3>{{0, 0, 0}, {10, 0, 0}, {10, 10, 0}}, true);
  const int drawing = part.Call(slot::CreateReference, wire, 0);  // which makes the wire known
  const int frame = part.Call(slot::CreateCoordinateSystem, body);
  InteractionHandle copy = [this] {
    SnapshotRepresentation snapshot;
    part.Call(slot::GetSnapshot, snapshot);
    return host.Adopt(part.Call(slot::CreateInteractionFromSnapshot, kNewestVersion, snapshot));
  }();
};

constexpr double kPoint[] = {50, 30, 20};

// Sets only the diagonal and leaves the other entries as Double4x4 makes them. Scaled(1, 1, 0)
// flattens along z, and Scaled(-1, 1, 1) mirrors in x.
Double4x4 Scaled(double x, double y, double z) {
  Double4x4 matrix;
  matrix.m[0][0] = x, matrix.m[1][1] = y, matrix.m[2][2] = z;
  return matrix;
}

}  // namespace

// Runs each call with the vector (0, size, 0) for a size of zero, NaN and infinity, none of which
// can be brought to unit length. The expected code depends on the call and not on the kind of bad
// size. One comparison after the loops covers all the calls, as none of them may leave a trace.
TEST_F(SenselessInput, IsRefusedForADirection) {
  using Way = const double*;
  const struct {
    const char* call;
    ResultType expected;
    std::function<void(Way way)> make;
  } cases[] = {
      {"line", ResultTypeDirectionZero,
       [&](Way way) {
         part.Call(slot::CreateLine, LineData{{}, way});
       }},
      {"plane", ResultTypeDirectionZero,
       [&](Way way) {
         part.Call(slot::CreatePlane, PlaneData{{}, way});
       }},
      {"circle", ResultTypeAxesInvalid,
       [&](Way way) {
         part.Call(slot::CreateCircle, CircleData{{}, way, kAlongX, 5});
       }},
      {"where a circle begins", ResultTypeAxesInvalid,
       [&](Way way) {
         part.Call(slot::CreateCircle, CircleData{{}, kUp, way, 5});
       }},
      {"ellipse", ResultTypeAxesInvalid,
       [&](Way way) {
         part.Call(slot::CreateEllipse, EllipseData{{}, kUp, way, 5, 3});
       }},
      {"plane of axes", ResultTypeFailed,
       [&](Way way) { part.Call(slot::CreateCoplaxisPlane, Array<int>{reference}, kPoint, way); }},
      {"dimension", ResultTypePlaneInvalid,
       [&](Way way) {
         DimensionDefinition depth;
         depth.dimensionEnds = {{DimensionEndTypeSimple, {corner}}, {DimensionEndTypeSimple, {oppositeCorner}}};
         depth.dimensionPlane = {kPoint, way, kAlongX};
         part.Call(slot::CreateDimension, depth);
       }},
      {"axis of a body's frame", ResultTypeNotFound,
       [&](Way way) {
         const Direction axis(way);
         part.Call(slot::CoordinateSystemSetAxisDirections, frame, &axis, nullptr, nullptr);
       }},
      {"profile", ResultTypePlaneInvalid,
       [&](Way way) { part.Call(slot::CreateProfile, Array<int>{wire}, kOrigin, way, kAlongX); }},
      {"drag along", ResultTypeDirectionZero,
       [&](Way way) { part.Call(slot::OperationSetDragLinear, kPoint, way, kPoint); }},
      {"drag in a plane", ResultTypeDirectionZero,
       [&](Way way) { part.Call(slot::OperationSetDragPlanar, kPoint, way, kPoint); }},
      {"drag round", ResultTypeDirectionZero, [&](Way way) { part.Call(slot::OperationSetDragRotate, kPoint, way); }},
      {"direct drag along", ResultTypeDirectionZero,
       [&](Way way) { part.Call(slot::DragLinearStart, kPoint, way, kPoint); }},
      {"direct drag in a plane", ResultTypeDirectionZero,
       [&](Way way) { part.Call(slot::DragPlanarStart, kPoint, way, kPoint); }},
  };
  for (const auto& c : cases) {
    for (const double size : {0., double(NAN), HUGE_VAL}) {
      const double way[] = {0, size, 0};
      c.make(way);
      EXPECT_EQ(c.expected, part.Result()) << c.call << " " << size;
    }
  }
  ExpectNothingChanged();
  // A refused drag must not leave a half-staged operation behind, so a proper linear drag can
  // still be staged right afterwards.
  EXPECT_EQ(ResultTypeSuccess, StageLinear()) << "nothing is staged";
}

// Puts each matrix through three calls that take a placement: making an instance, moving one and
// laying out a pattern. Scaling, a flattened axis, a diagonal of zeros, NaN, shear and an infinite
// entry in the last column must all fail in each of them.
TEST_F(SenselessInput, IsRefusedForAPlacement) {
  const std::function<void(const Double4x4&)> calls[] = {
      [&](const Double4x4& place) { part.Call(slot::CreateInstance, body, place); },
      [&](const Double4x4& place) { part.Call(slot::InstanceSetTransform, instance, place); },
      [&](const Double4x4& place) {
        part.Call(slot::LayoutUserDefinedPattern, Array<Array<int>>{{reference}, {reference}}, Array<Double4x4>{place});
      }};
  Double4x4 sheared, endless;
  sheared.m[0][1] = 0.5;
  endless.m[1][3] = HUGE_VAL;
  for (const Double4x4& place :
       {Scaled(2, 2, 2), Scaled(1, 1, 0), Scaled(0, 0, 0), Scaled(NAN, 1, 1), sheared, endless}) {
    for (const auto& call : calls) {
      call(place);
      EXPECT_EQ(ResultTypeFailed, part.Result()) << place.m[0][0] << " " << place.m[0][1] << " " << place.m[1][3];
    }
  }
  ExpectNothingChanged();

  // A mirror image, and what another program has rounded.
  Double4x4 turned = Scaled(float(std::cos(1)), float(std::cos(1)), 1);
  // Together with the diagonal this turns by one radian about z. The values are cut to float
  // first, so sine and cosine squared add up to one only to about seven digits. The check has to
  // allow for that and still refuse a scale of 2.
  turned.m[1][0] = float(std::sin(1));
  turned.m[0][1] = -turned.m[1][0];
  for (const Double4x4& place : {Scaled(-1, 1, 1), turned}) {
    // These calls succeed and do change the part, so they have to follow the comparison with the
    // copy.
    for (const auto& call : calls) {
      call(place);
      EXPECT_EQ(ResultTypeSuccess, part.Result()) << place.m[0][0];
    }
  }
}

// Casts 7 to enum types in which it stands for nothing. The rule keeps the state it was made with,
// and as no equivalence class is made, its tag comes back as 0.
TEST_F(SenselessInput, IsRefusedForWhatHasNoName) {
  const int rule = part.Call(slot::CreateRule, RuleTypeDoNotMove, reference, nullptr);
  part.Call(slot::RuleSetState, rule, RuleState(7));
  EXPECT_EQ(ResultTypeNotFound, part.Result());
  EXPECT_EQ(RuleStateApply, part.Call(slot::RuleGetState, rule));
  part.Call(slot::ReferenceSetBehaviour, reference, ReferenceBehaviour(7));
  EXPECT_EQ(ResultTypeNotFound, part.Result());
  EXPECT_EQ(0, part.Call(slot::CreateEquivalenceClass, EquivalenceClassType(7), Array<int>{reference}, nullptr));
  EXPECT_EQ(ResultTypeNotFound, part.Result());
}

// A file could not hold it.
TEST_F(SenselessInput, IsRefusedForWhatHasNoNameInARelationOrLoop) {
  // The calls below name a relation, references, a loop and an edge that all exist, so the value 7
  // is what is left to refuse. The edge is found at (5, 0, 0), the middle of the wire's first
  // side.
  const Array<int> ends{reference, other};
  const int offset = part.Call(slot::CreateRelation, RelationTypeOffset, ends);
  const int edge = part.Call(slot::CreateReference, EdgeAt(wire, {5, 0, 0}), 0);
  const int loop = part.Call(slot::CreateLoop, Array<int>{edge});
  const std::pair<const char*, std::function<void()>> calls[] = {
      {"alignment", [&] { part.Call(slot::RelationSetAlignment, offset, AlignmentType(7)); }},
      {"subtype", [&] { part.Call(slot::RelationSetSubtype, offset, other, RelationSubtype(7), true); }},
      {"half space", [&] { part.Call(slot::RelationSetReferenceHalfSpace, offset, other, ReferenceHalfSpaceType(7)); }},
      {"help",
       [&] {
         const ReferenceHelpData help{.referenceHelpDataType = ReferenceHelpDataType(7)};
         part.Call(slot::RelationSetReferenceHelpData, offset, other, help);
       }},
      {"end",
       [&] {
         const Array<RelationEndBehaviourType> behaviours{RelationEndBehaviourType(7)};
         part.Call(slot::RelationSetEndData, offset, other, Array<int>{}, Array<int>{reference}, behaviours);
       }},
      {"cap", [&] { part.Call(slot::LoopEdgeSetCapType, loop, edge, LoopEdgeCapType(7)); }},
      {"open end",
       [&] { part.Call(slot::LoopEdgeSetPointConstrainMode, loop, edge, 0, LoopEdgeOpenEndConstrainMode(7)); }},
  };
  for (const auto& [what, set] : calls) {
    set();
    EXPECT_EQ(ResultTypeNotFound, part.Result()) << what;
  }
  EXPECT_EQ(AlignmentTypeCurrent, part.Call(slot::RelationGetAlignment, offset));
}

TEST_F(SenselessInput, IsRefusedForATolerance) {
  const double before = part.Call(slot::GetModellingTolerance);
  // NaN compares false with everything, so a plain test for less than zero would let it through.
  for (const double tolerance : {-1e-6, double(NAN), HUGE_VAL}) {
    part.Call(slot::SetModellingTolerance, tolerance);
    EXPECT_EQ(ResultTypeNotFound, part.Result()) << tolerance;
    EXPECT_EQ(before, part.Call(slot::GetModellingTolerance)) << tolerance;
  }
}
