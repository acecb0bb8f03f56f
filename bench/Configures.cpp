/*
 * Measures how long a host takes to configure a drag, and how that grows with the body or with the
 * number of relations. Each timing function opens a session and a host, builds a model of the
 * given size, sets what is looked for, selects a face and then measures. Most of them end in
 * bench::TimeConfiguringDrag, which resets the operation before each run; TimeConfiguring repeats
 * its own batch without a reset, and TimeAskingWhatFollows configures once and measures the
 * questions after it. The subject at the end pairs each function with a large and a small size.
 */
#include <array>
#include <cmath>
#include <cstdlib>
#include <vector>

#include "Bench.h"
#include "Configuring.h"
#include "host/Array.h"
#include "host/Enums.h"
#include "host/Host.h"
#include "host/Operations.h"
#include "host/slots/ConfigureOptions.h"
#include "host/slots/EquivalenceClass.h"
#include "host/slots/FindOptions.h"
#include "host/slots/Operation.h"
#include "host/slots/Part.h"
#include "host/slots/Reference.h"
#include "host/slots/Relation.h"
#include "host/slots/Rule.h"
#include "host/slots/Selection.h"
#include "host/slots/Staging.h"
#include "host/slots/Stepping.h"
#include "kernel/bx.h"
#include "support/Kernel.h"
#include "toolkit/kym.h"

namespace {

// A host gets ready to drag one hole of a plate, and may want to know what lies in one plane or on one axis with it.
enum class Find { Nothing, Partners };
// Both choices are template arguments, so that each combination is a function of the number of
// holes alone and can be handed to a row.
template <Find find, QOR::ConfigureAlgorithm algorithm = QOR::ConfigureAlgorithm1>
double TimeConfiguring(int holes) {
  const KernelSession session;
  QOR::Host host;
  const int plate = MakePerforatedPlate(holes);
  QOR::InteractionHandle part = host.CreateInteraction();
  part.Call(QOR::slot::SetConfigureAlgorithm, algorithm);
  int count = 0, *faces = nullptr;
  BX_BODY_ask_faces(plate, &count, &faces);
  const int hole = faces[6];  // the first behind the plate's own sides
  BX_MEMORY_free(faces);
  bench::SelectFace(part, hole);
  // Without this step the options stay as the host has them. With it, planes are compared with
  // planes and full cylinders with full cylinders.
  if (find == Find::Partners) {
    for (const auto type : {QOR::FindRelationTypeCoPlanar, QOR::FindRelationTypeConcentric}) {
      const auto kind =
          type == QOR::FindRelationTypeCoPlanar ? QOR::FindGeometryTypePlane : QOR::FindGeometryTypeCylinderFull;
      part.Call(QOR::slot::SetRelationGeometryOption, type, kind, kind, 1);
    }
  }
  const double point[] = {0, 0, 0}, direction[] = {1, 0, 0};
  part.Call(QOR::slot::OperationSetDragLinear, point, direction, point);
  // One run is a batch of 20 configures, with no reset between them. A configure that answers zero
  // ends the program, so that a failure is never reported as a fast time.
  const auto configure = [&] {
    for (int i = 0; i < 20; ++i) {
      if (!part.Call(QOR::slot::OperationConfigure)) std::abort();
    }
  };
  // Once before the clock starts, so that work done only the first time is not counted.
  configure();
  return bench::Seconds(configure);
}

// The end of a comb, which may run on smoothly into a neighbour. Its front and back have an edge for each side of a
// tooth.
double TimeConfiguringComb(int teeth) {
  const KernelSession session;
  QOR::Host host;
  // The outline goes along the bottom to the right and comes back over the teeth from right to
  // left, which is why the loop counts down.
  std::vector<std::array<double, 2>> outline = {{0, 0}, {10.0 * teeth, 0}};
  for (int i = teeth; i-- > 0;) {
    for (const auto& [x, z] : {std::array{10.0, 10.0}, {7.0, 10.0}, {7.0, 20.0}, {3.0, 20.0}, {3.0, 10.0}}) {
      // Between two teeth the line at height 10 runs straight on, so only the rightmost tooth adds
      // its corner at x = 10. Two teeth give 20, 17, 17, 13, 13, 7, 7, 3, 3 and, after the loop,
      // 0.
      if (x < 10 || i == teeth - 1) outline.push_back({10.0 * i + x, z});
    }
  }
  outline.push_back({0, 10});
  const int comb = MakeProfile(outline);
  QOR::InteractionHandle part = host.CreateInteraction();
  bench::LookFor(part, QOR::GeometricFindGeometryTypePlane, {QOR::GeometricFindRelationshipTypeTangentAtEdge});
  // The end at x = 0, below the teeth: it reaches from height 0 to 10. The drag along x is at
  // right angles to it.
  bench::SelectFace(part, FaceAt(comb, {0, 30, 5}));
  return bench::TimeConfiguringDrag(part, {1, 0, 0});
}

// A plate with a square of round bosses.
struct Bossed {
  // `side` counts the bosses along one edge, so the number of tops is its square: 60 gives 3,600
  // on a plate of 610 by 610. The bosses are 10 apart with a radius of 3, which keeps 4 between
  // neighbours.
  explicit Bossed(int side) {
    PlateShape shape;
    shape.x = shape.y = 10.0 * (side + 1);
    for (int i = 1; i <= side; ++i) {
      for (int j = 1; j <= side; ++j) shape.roundBosses.push_back({10.0 * i, 10.0 * j, 3, 5});
    }
    const int plate = MakePlate(shape);
    int count = 0, *faces = nullptr;
    BX_BODY_ask_faces(plate, &count, &faces);
    for (int i = 0; i < count; ++i) {
      BX_BOX_s box;
      BX_TOPOL_find_box(faces[i], &box);
      // The faces are told apart by their boxes. The wall of a boss begins at the height of the
      // plate, so only a face that lies wholly above it passes this test.
      if (box.low.coord[2] > shape.z + 1) tops.push_back(faces[i]);
      // A box without any height at the level of the plate's top can only be that of the top
      // itself; walls touch this level but go on from it.
      if (box.low.coord[2] == shape.z && box.high.coord[2] == shape.z) upper = faces[i];
      // Nothing of the body lies at a negative x, so a box that ends at 0 is that of the side at x
      // = 0.
      if (box.high.coord[0] == 0) end = faces[i];
    }
    BX_MEMORY_free(faces);
  }
  std::vector<int> tops;
  int upper = 0, end = 0;
};

// Selects the reference in addition to what is selected already, and drags along z, at right
// angles to the level faces that the callers pass.
double TimeConfiguringUpwards(QOR::InteractionHandle& part, int reference) {
  part.Call(QOR::slot::AddSelectedReference, reference);
  return bench::TimeConfiguringDrag(part, {0, 0, 1});
}

// The tops stay on one surface: one is dragged, and all are.
template <QOR::ConfigureAlgorithm algorithm>
double TimeConfiguringCoincident(int side) {
  const KernelSession session;
  QOR::Host host;
  const Bossed body(side);
  // Done on the body itself, before the host has a part or any reference to the faces.
  KYM_FACE_set_coincident(static_cast<int>(body.tops.size()), body.tops.data(), nullptr);
  QOR::InteractionHandle part = host.CreateInteraction();
  part.Call(QOR::slot::SetConfigureAlgorithm, algorithm);
  // Only the first top is selected. The others have to be found through what the faces were given
  // above.
  return TimeConfiguringUpwards(part, part.Call(QOR::slot::CreateReference, body.tops.front(), 0));
}

// The tops are identical, and a host asks for each whether it goes along with the end of the plate.
double TimeAskingWhatFollows(int side) {
  const KernelSession session;
  QOR::Host host;
  const Bossed body(side);
  QOR::InteractionHandle part = host.CreateInteraction();
  QOR::Array<int> members;
  for (const int top : body.tops) members.Add(part.Call(QOR::slot::CreateReference, top, 0));
  // The class is made from references, one for each top, while the questions below name the faces
  // themselves.
  part.Call(QOR::slot::CreateEquivalenceClass, QOR::EquivalenceClassTypeIdentical, members, nullptr);
  bench::SelectFace(part, body.end);
  const double point[] = {0, 0, 0}, direction[] = {-1, 0, 0};
  part.Call(QOR::slot::OperationSetDragLinear, point, direction, point);
  // The questions are about a configured drag, so this has to succeed first; it is not part of the
  // measured time.
  if (!part.Call(QOR::slot::OperationConfigure)) std::abort();
  // A run asks about every top once: 3,600 questions for a side of 60 against 900 for 30. Fourfold
  // time is thus what a constant cost for each question would give.
  return bench::Seconds([&] {
    for (const int top : body.tops) {
      QOR::SolveInformation information;
      part.Call(QOR::slot::OperationGetSolveInformation, top, 0, information);
    }
  });
}

// Each top keeps its height above the plate, which is dragged.
double TimeConfiguringRules(int side) {
  const KernelSession session;
  QOR::Host host;
  const Bossed body(side);
  QOR::InteractionHandle part = host.CreateInteraction();
  // All rules share this one reference, which is also the one that is dragged.
  const int upper = part.Call(QOR::slot::CreateReference, body.upper, 0);
  for (const int top : body.tops) {
    const QOR::Array<int> references{upper, part.Call(QOR::slot::CreateReference, top, 0)};
    part.Call(QOR::slot::CreateRuleForReferences, QOR::RuleTypeKeepDistance, references, nullptr);
    if (part.Result() != QOR::ResultTypeSuccess) std::abort();
  }
  return TimeConfiguringUpwards(part, upper);
}

// One block in many places, each on a level with the one before it. The last is lifted, and takes all along.
double TimeConfiguringPlaced(int count) {
  const KernelSession session;
  QOR::Host host;
  const int block = MakeBlock(), top = TopFace(block);
  QOR::InteractionHandle part = host.CreateInteraction();
  int last = 0;
  for (int i = 0; i < count; ++i) {
    QOR::Double4x4 place;
    // The places are 200 apart along x and differ in nothing else, so the tops are on one level
    // from the start and each relation holds as it is made.
    place.m[0][3] = 200 * i;
    const int reference =
        part.Call(QOR::slot::CreateReference, top, part.Call(QOR::slot::CreateInstance, block, place));
    part.Call(QOR::slot::ReferenceSetBehaviour, reference, QOR::ReferenceBehaviourPositioning);
    // The relations form a chain, and the first place has none before it: 200 places have 199. The
    // drag of the last reaches the first only through all the others.
    if (last) part.Call(QOR::slot::CreateRelation, QOR::RelationTypeCoPlanar, QOR::Array<int>{last, reference});
    last = reference;
  }
  return TimeConfiguringUpwards(part, last);
}

// With the second algorithm, which tries the rules one after the other. The tops lie in one plane, and follow the
// first.
template <bool areRuled>
double TimeConfiguringCoplanar(int side) {
  const KernelSession session;
  QOR::Host host;
  const Bossed body(side);
  QOR::InteractionHandle part = host.CreateInteraction();
  part.Call(QOR::slot::SetConfigureAlgorithm, QOR::ConfigureAlgorithm2);
  bench::LookFor(part, QOR::GeometricFindGeometryTypePlane, {QOR::GeometricFindRelationshipTypeSamePlane});
  // Without rules the loop goes over an empty vector. The selection below is the same in both
  // cases, so the two rows differ by the rules alone.
  for (const int top : areRuled ? body.tops : std::vector<int>()) {
    part.Call(QOR::slot::CreateRule, QOR::RuleTypeDoNotRotate, part.Call(QOR::slot::CreateReference, top, 0), nullptr);
    if (part.Result() != QOR::ResultTypeSuccess) std::abort();
  }
  return TimeConfiguringUpwards(part, part.Call(QOR::slot::CreateReference, body.tops.front(), 0));
}

const bench::Subject subject("configures", [] {
  // The last number is the growth that is wanted: a thousand times as many holes may take about
  // three times as long.
  bench::ReportGrowth("configure a drag of a hole: 10,000 holes / 10", TimeConfiguring<Find::Nothing>, 10'000, 10, 3);
  bench::ReportGrowth("find partners of a hole: 10,000 holes / 1,000", TimeConfiguring<Find::Partners>, 10'000, 1'000,
                      30);
  bench::ReportGrowth("configure a drag of the end of a comb: 2,000 teeth / 200", TimeConfiguringComb, 2'000, 200, 20);
  // These sizes are sides, not counts: 60 and 30 stand for 3,600 and 900 faces, so the work has
  // four times as many faces for a wanted growth of 10.
  bench::ReportGrowth("configure a drag of coincident faces: 3,600 / 900",
                      TimeConfiguringCoincident<QOR::ConfigureAlgorithm1>, 60, 30, 10);
  bench::ReportTime("the same with the second algorithm: 900 / 100",
                    TimeConfiguringCoincident<QOR::ConfigureAlgorithm2>, 30, 10, 100);
  bench::ReportGrowth("ask what follows a drag: 3,600 identical faces / 900", TimeAskingWhatFollows, 60, 30, 8);
  bench::ReportGrowth("configure a drag that rules follow: 900 / 100", TimeConfiguringRules, 30, 10, 20);
  bench::ReportGrowth("the same with the second algorithm: 10,000 holes / 10",
                      TimeConfiguring<Find::Nothing, QOR::ConfigureAlgorithm2>, 10'000, 10, 2);
  bench::ReportGrowth("configure a drag that coplanar faces follow: 400 / 100", TimeConfiguringCoplanar<false>, 20, 10,
                      8);
  bench::ReportGrowth("configure a drag that coplanar faces follow, each with a rule: 400 / 100",
                      TimeConfiguringCoplanar<true>, 20, 10, 8);
  bench::ReportGrowth("configure a drag of a placed part that others follow: 200 / 50", TimeConfiguringPlaced, 200, 50,
                      8);
});

}  // namespace
