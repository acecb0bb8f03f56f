#include <cmath>

#include "Bench.h"
#include "kernel/bx.h"
#include "support/Kernel.h"

namespace {

// The wall of the first hole of a plate; the six sides of the plate come before it.
int WallOf(int plate) {
  int count = 0, *faces = nullptr;
  BX_BODY_ask_faces(plate, &count, &faces);
  const int wall = faces[6];
  BX_MEMORY_free(faces);
  return wall;
}

void AskAboutAFace(int face) {
  int count = 0, *items = nullptr;
  BX_FACE_ask_faces_adjacent(1, &face, nullptr, &count, &items);
  BX_MEMORY_free(items);
  BX_FACE_ask_edges(face, &count, &items);
  BX_MEMORY_free(items);
  BX_BOX_s box;
  BX_TOPOL_find_box(face, &box);
}

double TimeAsking(int holes) {
  const KernelSession session;
  const int wall = WallOf(MakePerforatedPlate(holes));
  return bench::Seconds([&] {
    for (int i = 0; i < 1000; ++i) AskAboutAFace(wall);
  });
}

const bench::Subject subject("kernel bodies", [] {
  bench::ReportGrowth("neighbours, edges, box of a face: 10,000 holes / 9", TimeAsking, 10'000, 9, 2);
});

}  // namespace
