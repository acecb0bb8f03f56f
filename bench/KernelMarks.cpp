/*
 * Measures what undo and its marks cost, in the kernel and through a host: a drag step that is
 * rolled back, closing an interaction full of marks, and the heap that marks keep after drags.
 * Reading a part from memory is timed as well. The kernel's functions return codes that go through
 * Expect, while results from the host's entries are checked where they are called.
 */
#include <cmath>
#include <optional>

#include "Bench.h"
#include "host/Enums.h"
#include "host/Host.h"
#include "host/slots/Mark.h"
#include "host/slots/Operation.h"
#include "host/slots/Reference.h"
#include "host/slots/Selection.h"
#include "host/slots/Staging.h"
#include "host/slots/Stepping.h"
#include "kernel/bx.h"
#include "kernel/model/Call.h"
#include "support/Kernel.h"

namespace {

using namespace kernel;

// Kernel calls return zero on success; any other code ends the run.
void Expect(int code) {
  if (code != 0) std::abort();
}

// The faces of a hole with all that bounds them, a little to the side.
void MoveHole(int face) {
  Expect(Change("MoveHole", [&] {
    Net net = ReadNet(std::span(&face, 1));
    const Transform shift = Transform::Translation({0.1, 0, 0});
    net.faces[0].surface = net.faces[0].surface->Transformed(shift);
    // The edges take the same shift as the surface, or they would no longer lie on it.
    for (const Net::Loop& loop : net.faces[0].loops) {
      for (const Net::Fin& fin : loop.fins) {
        net.edges[fin.edge].curve = net.edges[fin.edge].curve->Transformed(shift);
      }
    }
    Require(bool(CommitNet(net)));
  }));
}

// One step of a drag, as every mouse move makes it: a mark, a change, the way back.
double TimeStep(int holes) {
  const KernelSession session;
  const int plate = MakePerforatedPlate(holes);
  // Half a cell of a square grid that is 1000 wide. For 10 holes the grid has 4 cells a side and
  // the middle is 125, so the wall is looked up at x 127; for 10,000 holes it is 5 and x is 7.
  const double middle = 500 / std::ceil(std::sqrt(holes));
  const int hole = FaceAt(plate, {middle + 2, middle, 5});
  int partition = 0;
  Expect(BX_SESSION_ask_curr_partition(&partition));
  const auto steps = [&] {
    for (int i = 0; i < 100; ++i) {
      int mark = 0;
      Expect(BX_PARTITION_make_pmark(partition, &mark));
      MoveHole(hole);
      // Going back to the mark undoes the move, so every step starts from the same plate. The mark
      // is deleted afterwards, or marks would pile up over the steps.
      Expect(BX_PMARK_goto_2(mark, nullptr, nullptr, nullptr, nullptr, nullptr, nullptr, nullptr));
      Expect(BX_PMARK_delete(1, &mark, nullptr));
    }
  };
  steps();  // what is built at the first question
  return bench::Seconds(steps);
}

// For each hole.
double TimeReading(int holes) {
  const KernelSession session;
  int plate = MakePerforatedPlate(holes);
  BX_MEMORY_block_s file;
  Expect(BX_PART_transmit_b(1, &plate, nullptr, &file));
  const double seconds = bench::Seconds([&] {
    int count = 0, *parts = nullptr;
    Expect(BX_PART_receive_b(file, nullptr, &count, &parts));
    // Removing the received parts keeps the session from growing with each run.
    Expect(BX_ENTITY_delete(count, parts));
    BX_MEMORY_free(parts);
  });
  BX_MEMORY_block_f(&file);
  return seconds / holes;
}

// A body comes in before each mark.
double TimeClosing(int marks) {
  const KernelSession session;
  QOR::Host host;
  // The optional lets the handle be destroyed inside the timed part. A second reset would find it
  // empty and do nothing, so only one run can measure the closing.
  std::optional<QOR::InteractionHandle> part = host.CreateInteraction();
  for (int i = 0; i < marks; ++i) {
    part->Call(QOR::slot::CreateReference, TopFace(MakeBlock()), 0);
    if (!part->Call(QOR::slot::CreateMark)) std::abort();
  }
  return bench::Seconds([&] { part.reset(); }, 1);
}

// What undo keeps of a drag to and fro between two marks.
double KilobytesOfMark(int steps) {
  constexpr int kMarks = 500;
  const KernelSession session;
  QOR::Host host;
  QOR::InteractionHandle part = host.CreateInteraction();
  const int side = FaceAt(MakeBlock(), {100, 30, 10});
  part.Call(QOR::slot::AddSelectedReference, part.Call(QOR::slot::CreateReference, side, 0));
  const std::size_t before = bench::HeapBytes();
  for (int i = 0; i < kMarks; ++i) {
    // The direction alternates, so with 20 steps of 0.1 the side moves out by 2 and the next drag
    // brings it back. The block doesn't grow over the 500 marks.
    const double way[] = {i % 2 == 0 ? 1.0 : -1.0, 0, 0};
    double place[] = {0, 0, 0};
    part.Call(QOR::slot::OperationSetDragLinear, place, way, place);
    part.Call(QOR::slot::OperationConfigure);
    part.Call(QOR::slot::OperationStart);
    for (int step = 0; step < steps; ++step) {
      place[0] += 0.1 * way[0];
      part.Call(QOR::slot::OperationStepDragLinear, place);
      if (part.Call(QOR::slot::OperationUpdate) != QOR::UpdateStatusModelChanged) std::abort();
    }
    part.Call(QOR::slot::OperationEnd);
    part.Call(QOR::slot::OperationClear);
    if (!part.Call(QOR::slot::CreateMark)) std::abort();
  }
  return (bench::HeapBytes() - before) / 1000.0 / kMarks;
}

const bench::Subject marks("marks after drags", [] {
  bench::ReportTime("closing an interaction: 4,000 marks / 1,000", TimeClosing, 4'000, 1'000, 50);
  // For size 0 nothing is measured and 1 is returned, so that the figure for 20 steps set against
  // it stays in kilobytes.
  bench::ReportMemory(
      "memory of a mark after a drag of 20 steps, in kB", [](int steps) { return steps ? KilobytesOfMark(steps) : 1; },
      20, 0, 20);
});
const bench::Subject subject("kernel marks", [] {
  bench::ReportGrowth("mark, moved hole and roll: among 10,000 holes / among 10", TimeStep, 10'000, 10, 3);
  bench::ReportGrowth("reading a part file: 4,000 holes / 4 times 1,000", TimeReading, 4'000, 1'000, 3);
});

}  // namespace
