// A plate with a screw in each of its holes. All screws are places of one part.

#include <algorithm>
#include <array>
#include <cmath>
#include <cstdlib>
#include <numbers>
#include <vector>

#include "Bench.h"
#include "Configuring.h"
#include "host/Array.h"
#include "host/Geometry.h"
#include "host/Host.h"
#include "host/slots/ConfigureOptions.h"
#include "host/slots/Interaction.h"
#include "host/slots/Operation.h"
#include "host/slots/Part.h"
#include "host/slots/Reference.h"
#include "host/slots/Relation.h"
#include "host/slots/Selection.h"
#include "host/slots/Staging.h"
#include "host/slots/Stepping.h"
#include "support/Finding.h"
#include "support/Kernel.h"

namespace {

using namespace QOR;

// Sets up the model that the rows about screws share: the constructor builds the plate, places it
// and one screw for each hole, and leaves the ids that the timing functions select and mate.
// `bores[i]` is the wall of the hole in which `instances[i]` stands, as both are filled in the
// same pass.
struct ScrewedPlate {
  explicit ScrewedPlate(int screws) {
    // The holes fill a square grid row by row, and rounding up leaves room for all of them: 1,000
    // screws give a side of 32 and a plate of 330 by 330, 250 give 16 and 170 by 170.
    const int side = static_cast<int>(std::ceil(std::sqrt(screws)));
    PlateShape shape{.x = 10.0 * side + 10, .y = 10.0 * side + 10, .z = 10};
    for (int i = 0; i < screws; ++i) shape.holes.push_back({10.0 * (i % side) + 10, 10.0 * (i / side) + 10, 2});
    plate = MakePlate(shape);
    plateInstance = part.Call(slot::CreateInstance, plate, Double4x4());
    for (const PlateShape::Hole& hole : shape.holes) {
      // The wall is found by a point on it: one radius from the axis, at a height inside the
      // plate.
      bores.push_back(FaceAt(plate, {hole.x + hole.radius, hole.y, 4}));
      Double4x4 place;  // upside down, the underside of its head on the plate
      place.m[1][1] = place.m[2][2] = -1;
      // The axis of the screw is at 3, 3 of its own block and lands on that of the hole: x - 3 + 3
      // and y + 3 - 3. Its underside at height 3 comes to 13 - 3 = 10, the top of the plate.
      place.m[0][3] = hole.x - 3, place.m[1][3] = hole.y + 3, place.m[2][3] = shape.z + 3;
      instances.push_back(part.Call(slot::CreateInstance, screw, place));
    }
  }

  int Refer(int face, int instance, ReferenceBehaviour behaviour = ReferenceBehaviourModelling) {
    const int reference = part.Call(slot::CreateReference, face, instance);
    part.Call(slot::ReferenceSetBehaviour, reference, behaviour);
    return reference;
  }

  // Members are set up in the order of their declaration: the session has to come before whatever
  // makes bodies, and `screw` before the two faces looked up on it.
  const KernelSession session;
  Host host;
  InteractionHandle part = host.CreateInteraction();
  const int screw = MakePlate({.x = 6, .y = 6, .z = 3, .roundBosses = {{3, 3, 1.8, 8, 0.5}}});
  const int under = FaceAt(screw, {0.5, 0.5, 3}), shaft = FaceAt(screw, {4.8, 3, 6});
  int plate = 0, plateInstance = 0;
  std::vector<int> bores, instances;
};

// A screw, while planes and axes are looked for.
double TimeScrew(int screws) {
  ScrewedPlate model(screws);
  // LookFor reads the levels back before it changes them, so the second pass adds cylinders to the
  // planes of the first.
  for (const auto surface : {GeometricFindGeometryTypePlane, GeometricFindGeometryTypeCylinder}) {
    bench::LookFor(model.part, surface,
                   {GeometricFindRelationshipTypeSamePlane, GeometricFindRelationshipTypeSameAxis});
  }
  model.part.Call(slot::AddSelectedReference, model.Refer(model.shaft, model.instances.back()));
  return bench::TimeConfiguringDrag(model.part, {1, 0, 0});
}

// The algorithm is a template argument so that each choice is a function of the size alone, which
// is what a row takes.
template <ConfigureAlgorithm algorithm>
double TimeTop(int screws) {
  ScrewedPlate model(screws);
  model.part.Call(slot::SetConfigureAlgorithm, algorithm);
  model.part.Call(slot::SetOrthoLockingMode, OrthoLockingModeLocalXYZ);
  LookAsTheGuideSays(model.part);
  model.part.Call(slot::AddSelectedReference, model.Refer(TopFace(model.plate), model.plateInstance));
  return bench::TimeConfiguringDrag(model.part, {0, 0, 1});
}

// Each screw has mates with the plate.
struct MatedPlate : ScrewedPlate {
  explicit MatedPlate(int screws) : ScrewedPlate(screws) {
    const auto refer = [&](int face, int instance) { return Refer(face, instance, ReferenceBehaviourPositioning); };
    // One reference to the top serves the mates of all screws, while each screw has its own
    // reference to its bore.
    top = refer(TopFace(plate), plateInstance);
    for (std::size_t i = 0; i < instances.size(); ++i) {
      const int instance = instances[i], bore = refer(bores[i], plateInstance);
      part.Call(slot::CreateRelation, RelationTypeCoPlanar, Array<int>{top, refer(under, instance)});
      part.Call(slot::CreateRelation, RelationTypeConcentric, Array<int>{bore, refer(shaft, instance)});
      if (part.Result() != ResultTypeSuccess) std::abort();
    }
  }
  int top;
};

// It goes as a whole.
double TimeMates(int screws) {
  MatedPlate model(screws);
  model.part.Call(slot::AddSelectedReference, model.top);
  return bench::TimeConfiguringDrag(model.part, {0, 0, 1});
}

// Also by a quarter turn in one step.
double TimeTurn(int screws) {
  MatedPlate model(screws);
  model.part.Call(slot::AddSelectedReference, model.top);
  model.part.Call(slot::OperationSetDragByTransform);
  model.part.Call(slot::OperationConfigure);
  model.part.Call(slot::OperationStart);
  const auto turn = kernel::Transform::Rotation({}, {0, 0, 1}, std::numbers::pi / 2);
  // Configuring and starting stay outside the measurement. There is one run, as the work sends the
  // same fixed turn each time and aborts unless the model changes.
  return bench::Seconds(
      [&] {
        model.part.Call(slot::OperationStepDragByTransform, turn.m);
        if (model.part.Call(slot::OperationUpdate) != UpdateStatusModelChanged) std::abort();
      },
      1);
}

double TimeUpdatingMates(int screws) {
  MatedPlate model(screws);
  return bench::Seconds([&] { model.part.Call(slot::Update); });
}

// Blocks are put on each other, each with two mates.
double TimeStacking(int blocks) {
  const KernelSession session;
  Host host;
  InteractionHandle part = host.CreateInteraction();
  const int block = MakePlate({.x = 10, .y = 10, .z = 10});
  const std::array faces = {FaceAt(block, {5, 5, 0}), TopFace(block), FaceAt(block, {0, 5, 5})};
  return bench::Seconds(
      [&] {
        // References to the block before, in the order of `faces`: bottom, top, side.
        std::array<int, 3> below = {};
        for (int i = 0; i < blocks; ++i) {
          Double4x4 place;
          // Each block is put where its mates want it: the top of block 0 and the bottom of block
          // 1 are both at height 10.
          place.m[2][3] = 10 * i;
          const int instance = part.Call(slot::CreateInstance, block, place);
          std::array<int, 3> own;
          std::ranges::transform(faces, own.begin(), [&](int face) {
            const int reference = part.Call(slot::CreateReference, face, instance);
            part.Call(slot::ReferenceSetBehaviour, reference, ReferenceBehaviourPositioning);
            return reference;
          });
          // The first block has none below it, so 500 blocks get 499 pairs of mates.
          if (i) part.Call(slot::CreateRelation, RelationTypeCoPlanar, Array<int>{below[1], own[0]});
          if (i) part.Call(slot::CreateRelation, RelationTypeCoPlanar, Array<int>{below[2], own[2]});
          if (part.Result() != ResultTypeSuccess) std::abort();
          below = own;
        }
      },
      1);
}

const bench::Subject subject("assemblies", [] {
  bench::ReportTime("configure a drag of one of 1,000 screws / 250", TimeScrew, 1'000, 250, 250);
  bench::ReportTime("a drag of the top below their heads: 1,000 / 250", TimeTop<ConfigureAlgorithm1>, 1'000, 250, 100);
  bench::ReportTime("the same with the second algorithm", TimeTop<ConfigureAlgorithm2>, 1'000, 250, 150);
  bench::ReportTime("a drag of the plate, on which 1,000 screws have mates / 250", TimeMates, 1'000, 250, 300);
  bench::ReportTime("turn it by a quarter", TimeTurn, 1'000, 250, 300);
  bench::ReportTime("update these", TimeUpdatingMates, 1'000, 250, 300);
  bench::ReportTime("put blocks on each other, each with two mates: 500 / 100", TimeStacking, 500, 100, 250);
});

}  // namespace
