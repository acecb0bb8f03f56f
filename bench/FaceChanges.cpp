/*
 * Times how long KYM_FACE_change takes to move faces, with few or many other faces around them.
 * Each benchmark opens a session, builds a body and finds the faces to move before the clock
 * starts. The work goes in as an array of changes, while a second array gives for each face the
 * index of its change, so several faces can share one. A result other than the expected one aborts
 * the run, except for the tilt, where either will do.
 */
#include <cmath>

#include "Bench.h"
#include "kernel/bx.h"
#include "support/Kernel.h"
#include "support/WavyPlates.h"
#include "toolkit/kym.h"

namespace {

// A shift along x. Only this one element is set, so the rest of the matrix is what a fresh
// definition holds.
KYM_FACE_change_s Moved(double by) {
  BX_TRANSF_sf_s definition;
  definition.matrix[0][3] = by;
  KYM_FACE_change_s change;
  change.token = KYM::Change::Transform;
  BX_TRANSF_create(&definition, &change.transform);
  return change;
}

// A face there and back, as a drag does it.
double SecondsFor(int face) {
  const KYM_FACE_change_s changes[] = {Moved(0.1), Moved(-0.1)};
  const int there = 0, back = 1;
  const auto drag = [&] {
    for (int i = 0; i < 20; ++i)
      if (KYM_FACE_change(1, &face, i % 2 ? &back : &there, 2, changes, 1e-6, nullptr, nullptr) != 0) std::abort();
  };
  // Run once before the clock starts, so that the cost of a first change stays out of the time.
  // Its 20 changes alternate, even ones there and odd ones back, so the face ends where it began.
  drag();
  return bench::Seconds(drag);
}

double TimeDraggingHole(int holes) {
  const KernelSession session;
  int count = 0, *faces = nullptr;
  BX_BODY_ask_faces(MakePerforatedPlate(holes), &count, &faces);
  const int hole = faces[6];  // the first behind the plate's own sides
  BX_MEMORY_free(faces);
  return SecondsFor(hole);
}

double TimeDraggingSide(int holes) {
  const KernelSession session;
  return SecondsFor(FaceAt(MakePerforatedPlate(holes), {1000, 500, 5}));
}

// The top of a ribbed plate, with all fillets following: lifted by 1 and put back, tilted, or below the plate's bottom.
enum Lift { Done, Tilted, Refused };
double TimeLifting(int lift) {
  const KernelSession session;
  const RibbedPlate plate = MakeRibbedPlate(3);
  // The top takes change 0, the transform, and each fillet change 1, the blend.
  std::vector<int> faces{FaceAt(plate.body, {5, 5, 20})}, changeOf{0};
  for (const int fillet : plate.fillets) faces.push_back(fillet), changeOf.push_back(1);
  const auto change = [&](double by, double angle = 0) {
    BX_TRANSF_sf_s motion;
    motion.matrix[0][0] = motion.matrix[2][2] = std::cos(angle);
    motion.matrix[0][2] = std::sin(angle), motion.matrix[2][0] = -std::sin(angle);
    motion.matrix[2][3] = by;
    KYM_FACE_change_s changes[2];
    changes[0].token = KYM::Change::Transform;
    changes[1].token = KYM::Change::Blend;
    BX_TRANSF_create(&motion, &changes[0].transform);
    return KYM_FACE_change(static_cast<int>(faces.size()), faces.data(), changeOf.data(), 2, changes, 1e-6, nullptr,
                           nullptr);
  };
  // Two changes make up one run here, so the time is halved to that of one.
  if (lift == Done) {
    return bench::Seconds([&] {
             if (change(1) != 0 || change(-1) != 0) std::abort();
           }) /
           2;
  }
  if (lift == Refused) {
    return bench::Seconds([&] {
      if (change(-30) == 0) std::abort();
    });
  }
  // The turn is about the y axis through the origin and would alone lower the line x = 0, z = 20
  // to 20 * cos(kAngle). The lift of about 0.003 brings it back to height 20. The result is
  // ignored, as a refusal counts too.
  constexpr double kAngle = 0.0175;
  return bench::Seconds([&] { change(20 * (1 - std::cos(kAngle)), kAngle); });
}

// A side with the fillet between it and the top: a plane, or a spline.
double TimeDraggingWithFillet(bool isFreeForm) {
  const auto drag = [](int side, int fillet) {
    const int faces[] = {side, fillet}, there[] = {0, 2}, back[] = {1, 2};
    KYM_FACE_change_s changes[] = {Moved(0.1), Moved(-0.1), {}};
    changes[2].token = KYM::Change::Blend;
    return bench::Seconds([&] {
      for (const int* way : {there, back})
        if (KYM_FACE_change(2, faces, way, 3, changes, 1e-6, nullptr, nullptr) != 0) std::abort();
    });
  };
  const KernelSession session;
  if (isFreeForm) {
    const RoundedPlate wavy = MakeRoundedWavyPlate(2);
    return drag(FaceAt(wavy.body, {100, 30, 10}), wavy.fillet);
  }
  const int plain = MakeFilletBlock(2);
  // How far the middle of a fillet of radius 2 lies from the two sides it joins: about 0.586,
  // which gives the point (99.414, 30, 19.414).
  const double middle = 2 * (1 - std::sqrt(0.5));
  return drag(FaceAt(plain, {100, 30, 10}), FaceAt(plain, {100 - middle, 30, 20 - middle}));
}

// A boss into the next one, which are cut where they meet.
double TimeJoining(int bosses) {
  const KernelSession session;
  PlateShape shape{.x = 30.0 * bosses, .y = 30.0 * bosses};
  for (int i = 0; i < bosses * bosses; ++i)
    shape.bosses.push_back({15 + 30.0 * (i % bosses), 15 + 30.0 * (i / bosses), 20, 20, 10});
  const int body = MakePlate(shape);
  const int faces[] = {FaceAt(body, {5, 15, 25}), FaceAt(body, {25, 15, 25}), FaceAt(body, {15, 5, 25}),
                       FaceAt(body, {15, 25, 25}), FaceAt(body, {15, 15, 30})};
  const int changeOf[5] = {};
  // The boss spans 5 to 25 and the next one starts at 35, so a shift of 15 takes its front to 40,
  // which is 5 into the neighbour.
  const KYM_FACE_change_s change = Moved(15);
  KYM_FACE_change_o_s options;
  options.distantClashes = KYM::DistantClashes::Repair;
  // Only one run, because the boss is not put back and a second would start from another body.
  return bench::Seconds(
      [&] {
        if (KYM_FACE_change(5, faces, changeOf, 1, &change, 1e-6, &options, nullptr) != 0) std::abort();
      },
      1);
}

const bench::Subject subject("face changes", [] {
  bench::ReportGrowth("dragging a hole: 10,000 holes / 10", TimeDraggingHole, 10'000, 10, 2);
  bench::ReportGrowth("dragging a side: 10,000 holes / 10", TimeDraggingSide, 10'000, 10, 3);
  bench::ReportTime("a boss into the next one: 45 x 45 / 10 x 10", TimeJoining, 45, 10, 150);
  bench::ReportGrowth("filleted ribs: a refusal / a success", TimeLifting, Refused, Done, 50);
  bench::ReportGrowth("filleted ribs: a tilt, done or refused / a success", TimeLifting, Tilted, Done, 80);
  bench::ReportTime("dragging a side with its fillet: a free-form top / a plane", TimeDraggingWithFillet, true, false,
                    120);
});

}  // namespace
