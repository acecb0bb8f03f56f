/*
 * Measures how the cost of interactions grows with the size of a part: opening them, setting undo
 * marks, naming and selecting faces, writing and reading files. Each measuring function takes a
 * size and sets up a kernel session, then a host, then bodies, so that nothing is shared between
 * two measurements. It returns the seconds or heap bytes of the step in question, with the
 * preparation left out. The subjects at the end pass these functions to the reports with a large
 * and a small size. Checked calls abort on zero, so a failure can't pass for a fast run.
 */
#include <cstdio>
#include <cstdlib>
#include <string>

#include "Bench.h"
#include "host/Geometry.h"
#include "host/Host.h"
#include "host/slots/Interaction.h"
#include "host/slots/Mark.h"
#include "host/slots/Part.h"
#include "host/slots/Reference.h"
#include "host/slots/Relation.h"
#include "host/slots/Selection.h"
#include "kernel/bx.h"
#include "support/Files.h"
#include "support/Kernel.h"

namespace {

// A host opens a plate for editing: an interaction with an instance and a reference.
QOR::InteractionHandle Open(QOR::Host& host, int plate, int top) {
  QOR::InteractionHandle part = host.CreateInteraction();
  part.Call(QOR::slot::CreateInstance, plate, QOR::Double4x4());
  if (!part.Call(QOR::slot::CreateReference, top, 0)) std::abort();
  return part;
}

double TimeOpening(int holes) {
  const KernelSession session;
  QOR::Host host;
  const int plate = MakePerforatedPlate(holes), top = TopFace(plate);
  // Each returned handle is destroyed within the loop, so its destruction is timed along with the
  // opening.
  return bench::Seconds([&] {
    for (int i = 0; i < 20; ++i) Open(host, plate, top);
  });
}

// With a change before each undo mark.
double TimeMarking(int holes) {
  const KernelSession session;
  QOR::Host host;
  const int plate = MakePerforatedPlate(holes);
  QOR::InteractionHandle part = Open(host, plate, TopFace(plate));
  return bench::Seconds([&] {
    for (int i = 0; i < 100; ++i) {
      part.Call(QOR::slot::CreateInstance, plate, QOR::Double4x4());
      if (!part.Call(QOR::slot::CreateMark)) std::abort();
    }
  });
}

enum class File { Write, Read };
double TimeFile(QOR::Host& host, QOR::InteractionHandle& part, File what) {
  const std::string file = TestFilePath("bench.xml");
  const auto write = [&] { part.Call(QOR::slot::DebugSaveToFile, file.c_str()); };
  const auto read = [&] {
    const int tag = part.Call(QOR::slot::DebugCreateFromFile, QOR::kNewestVersion, file.c_str());
    if (!tag) std::abort();
    host.Adopt(tag);
  };
  // Reading needs a file that exists, so one untimed write goes ahead of either measurement.
  write();
  const double seconds = what == File::Write ? bench::Seconds(write) : bench::Seconds(read);
  std::remove(file.c_str());
  return seconds;
}

// Each face and edge of a plate has a reference, and a relation that holds it. The interaction is written and read
// again. For each hole.
template <File what>
double TimeFiles(int holes) {
  const KernelSession session;
  QOR::Host host;
  const int plate = MakePerforatedPlate(holes);
  QOR::InteractionHandle part = host.CreateInteraction();
  // Both kernel functions have the same signature, so one loop serves faces and edges. Each round
  // gets a list of its own and frees it.
  for (const auto ask : {BX_BODY_ask_faces, BX_BODY_ask_edges}) {
    int count = 0, *entities = nullptr;
    ask(plate, &count, &entities);
    for (int i = 0; i < count; ++i) {
      const int reference = part.Call(QOR::slot::CreateReference, entities[i], 0);
      if (!part.Call(QOR::slot::CreateRelation, QOR::RelationTypeFixed, QOR::Array<int>{reference})) std::abort();
    }
    BX_MEMORY_free(entities);
  }
  // Faces and edges grow with the holes. Divided by them, linear work gives the same figure for
  // 1,000 and 10,000 holes.
  return TimeFile(host, part, what) / holes;
}

// Blocks, each with a reference.
template <File what>
double TimeFilesOfBodies(int bodies) {
  const KernelSession session;
  QOR::Host host;
  QOR::InteractionHandle part = host.CreateInteraction();
  for (int i = 0; i < bodies; ++i) {
    if (!part.Call(QOR::slot::CreateReference, TopFace(MakeBlock()), 0)) std::abort();
  }
  return TimeFile(host, part, what);
}

// What undo keeps when a mark follows each new reference.
double MarkBytes(int marks) {
  const KernelSession session;
  QOR::Host host;
  // Each hole adds a wall to the six sides, so a plate with as many holes as marks has a different
  // face for every reference.
  const int plate = MakePerforatedPlate(marks);
  QOR::InteractionHandle part = host.CreateInteraction();
  int count = 0, *faces = nullptr;
  BX_BODY_ask_faces(plate, &count, &faces);
  // Taken once the plate, the interaction and the face list exist, so that only references and
  // marks add to the difference.
  const std::size_t before = bench::HeapBytes();
  for (int i = 0; i < marks; ++i) {
    if (!part.Call(QOR::slot::CreateReference, faces[i], 0) || !part.Call(QOR::slot::CreateMark)) std::abort();
  }
  // This comes before the face list is freed. The list is part of the first figure, and freeing it
  // earlier would lower the result.
  const std::size_t bytes = bench::HeapBytes() - before;
  BX_MEMORY_free(faces);
  return static_cast<double>(bytes);
}

// A host selects every face. For each hole.
double TimeSelecting(int holes) {
  const KernelSession session;
  QOR::Host host;
  const int plate = MakePerforatedPlate(holes);
  QOR::InteractionHandle part = host.CreateInteraction();
  int count = 0, *faces = nullptr;
  BX_BODY_ask_faces(plate, &count, &faces);
  const double time = bench::Seconds([&] {
    // Without this a repeated run would add to the selections of the one before, and the count
    // checked below would no longer match the faces.
    part.Call(QOR::slot::ClearSelections);
    for (int i = 0; i < count; ++i) {
      part.Call(QOR::slot::AddSelectedReference, part.Call(QOR::slot::CreateReference, faces[i], 0));
    }
  });
  if (part.Call(QOR::slot::GetSelectedReferenceCount) != count) std::abort();
  BX_MEMORY_free(faces);
  return time / holes;
}

// One face, seen in many places, has a reference in each.
double TimeNaming(int places) {
  const KernelSession session;
  QOR::Host host;
  const int block = MakeBlock(), top = TopFace(block);
  return bench::Seconds([&] {
    // A new interaction for each run starts without the instances of an earlier one.
    QOR::InteractionHandle part = host.CreateInteraction();
    for (int i = 0; i < places; ++i) {
      const int instance = part.Call(QOR::slot::CreateInstance, block, QOR::Double4x4());
      if (!part.Call(QOR::slot::CreateReference, top, instance)) std::abort();
    }
  });
}

// Beside thousands of other bodies a face gets a reference.
double TimeNamingBeside(int bodies) {
  const KernelSession session;
  QOR::Host host;
  QOR::InteractionHandle part = host.CreateInteraction();
  // The time includes making the block, which is the same work however many bodies there are.
  const auto name = [&] {
    if (!part.Call(QOR::slot::CreateReference, TopFace(MakeBlock()), 0)) std::abort();
  };
  // These bodies are there before the clock starts. One timed run then adds 100 more, so 10 become
  // 110 and 5,000 become 5,100.
  for (int i = 0; i < bodies; ++i) name();
  return bench::Seconds([&] {
    for (int i = 0; i < 100; ++i) name();
  });
}

const bench::Subject marks("marks", [] {
  bench::ReportMemory("memory of undo marks: 10,000 / 1,000", MarkBytes, 10'000, 1'000, 12);
});
// TimeNaming returns the whole time. With ten times the places, linear work takes about 10 times
// as long and quadratic work about 100 times.
const bench::Subject names("names", [] {
  bench::ReportGrowth("name a face in its places: 10,000 / 1,000", TimeNaming, 10'000, 1'000, 25);
});
const bench::Subject bodies("names beside bodies", [] {
  bench::ReportGrowth("name a face: beside 5,000 bodies / beside 10", TimeNamingBeside, 5'000, 10, 2);
});
// TimeSelecting has already divided by the holes, so here linear work comes out near 1 and
// quadratic work near 10.
const bench::Subject selection("selection", [] {
  bench::ReportGrowth("select a face: among 10,000 / among 1,000", TimeSelecting, 10'000, 1'000, 3);
});
const bench::Subject files("files", [] {
  bench::ReportGrowth("write a reference: among 10,000 / among 1,000", TimeFiles<File::Write>, 10'000, 1'000, 3);
  bench::ReportGrowth("read a reference: among 10,000 / among 1,000", TimeFiles<File::Read>, 10'000, 1'000, 3);
});
const bench::Subject bodyFiles("body files", [] {
  bench::ReportGrowth("write bodies: 10,000 / 1,000", TimeFilesOfBodies<File::Write>, 10'000, 1'000, 25);
  bench::ReportGrowth("read bodies: 10,000 / 1,000", TimeFilesOfBodies<File::Read>, 10'000, 1'000, 25);
});
// Both functions do the same number of steps at either size, so a difference comes from the size
// of the plate alone.
const bench::Subject subject("interactions", [] {
  bench::ReportGrowth("make an interaction: 10,000 holes / 10 holes", TimeOpening, 10'000, 10, 3);
  bench::ReportGrowth("make an undo mark: 10,000 holes / 10 holes", TimeMarking, 10'000, 10, 3);
});

}  // namespace
