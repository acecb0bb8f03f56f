#include "Bench.h"
#include "kernel/bx.h"
#include "support/Kernel.h"
#include "toolkit/kym.h"

namespace {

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
  drag();
  return bench::Seconds(drag);
}

void CompareSmallAndLarge() {
  double hole[2], side[2];
  int at = 0;
  for (const int holes : {10, 10'000}) {
    const KernelSession session;
    const int plate = MakePerforatedPlate(holes);
    int count = 0, *faces = nullptr;
    BX_BODY_ask_faces(plate, &count, &faces);
    side[at] = SecondsFor(FaceAt(plate, {1000, 500, 5}));
    hole[at++] = SecondsFor(faces[6]);  // the first behind the plate's own sides
    BX_MEMORY_free(faces);
  }
  bench::Report("dragging a hole: 10,000 holes / 10", hole[1] / hole[0]);
  bench::Report("dragging a side: 10,000 holes / 10", side[1] / side[0]);
}

const bench::Subject subject("face changes", CompareSmallAndLarge);

}  // namespace
