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

void MoveAHole(int face, double by) {
  using namespace kernel;
  Net net = ReadNet(std::span(&face, 1));
  const Transform shift = Transform::Translation({by, 0, 0});
  net.faces[0].surface = net.faces[0].surface->Transformed(shift);
  for (const Net::Loop& loop : net.faces[0].loops)
    for (const Net::Fin& fin : loop.fins) net.edges[fin.edge].curve = net.edges[fin.edge].curve->Transformed(shift);
  CommitNet(net);
}

void CompareSmallAndLarge() {
  double ask[2], move[2];
  int at = 0;
  for (const int holes : {9, 10'000}) {
    const KernelSession session;
    const int wall = WallOf(MakePerforatedPlate(holes));
    ask[at] = bench::Seconds([&] {
      for (int i = 0; i < 1000; ++i) AskAboutAFace(wall);
    });
    MoveAHole(wall, 0.1);  // makes the index of places
    move[at++] = bench::Seconds([&] {
      for (int i = 0; i < 50; ++i) MoveAHole(wall, i % 2 ? 0.1 : -0.1);
    });
  }
  bench::Report("neighbours, edges, box of a face: 10,000 holes / 9", ask[1] / ask[0]);
  bench::Report("moving a hole: 10,000 holes / 9", move[1] / move[0]);
}

const bench::Subject subject("kernel bodies", CompareSmallAndLarge);

}  // namespace
