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

struct Times {
  double making, marking;
};

// A host opens a plate for editing: an interaction with an instance and a reference. Then it puts down undo marks, with
// a change before each.
Times TimeOpening(int holes) {
  const KernelSession session;
  QOR::Host host;
  const int plate = MakePerforatedPlate(holes);
  const int top = TopFace(plate);
  const QOR::Double4x4 inPlace;

  const auto open = [&] {
    QOR::InteractionHandle part = host.CreateInteraction();
    part.Call(QOR::slot::CreateInstance, plate, inPlace);
    if (!part.Call(QOR::slot::CreateReference, top, 0)) std::abort();
    return part;
  };
  open();  // what is built at the first question
  Times times;
  times.making = bench::Seconds([&] {
    for (int i = 0; i < 20; ++i) open();
  });
  QOR::InteractionHandle part = open();
  times.marking = bench::Seconds([&] {
    for (int i = 0; i < 100; ++i) {
      part.Call(QOR::slot::CreateInstance, plate, inPlace);
      if (!part.Call(QOR::slot::CreateMark)) std::abort();
    }
  });
  return times;
}

void OpenPlates() {
  const Times small = TimeOpening(10);
  const Times large = TimeOpening(10'000);
  bench::Report("make an interaction: 10,000 holes / 10 holes", large.making / small.making);
  bench::Report("make an undo mark: 10,000 holes / 10 holes", large.marking / small.marking);
}

struct FileTimes {
  double writing, reading;
};

FileTimes TimeFile(QOR::Host& host, QOR::InteractionHandle& part) {
  const std::string file = TestFilePath("bench.xml");
  FileTimes times;
  times.writing = bench::Seconds([&] { part.Call(QOR::slot::DebugSaveToFile, file.c_str()); });
  times.reading = bench::Seconds([&] {
    const int tag = part.Call(QOR::slot::DebugCreateFromFile, QOR::kNewestVersion, file.c_str());
    if (!tag) std::abort();
    host.Adopt(tag);
  });
  std::remove(file.c_str());
  return times;
}

// Each face and edge of a plate has a reference, and a relation that holds it. The interaction is written and read
// again.
FileTimes TimeFiles(int holes) {
  const KernelSession session;
  QOR::Host host;
  const int plate = MakePerforatedPlate(holes);
  QOR::InteractionHandle part = host.CreateInteraction();
  for (const auto ask : {BX_BODY_ask_faces, BX_BODY_ask_edges}) {
    int count = 0, *entities = nullptr;
    ask(plate, &count, &entities);
    for (int i = 0; i < count; ++i) {
      const int reference = part.Call(QOR::slot::CreateReference, entities[i], 0);
      if (!part.Call(QOR::slot::CreateRelation, QOR::RelationTypeFixed, QOR::Array<int>{reference})) std::abort();
    }
    BX_MEMORY_free(entities);
  }
  return TimeFile(host, part);
}

void KeepReferences() {
  const FileTimes small = TimeFiles(1'000), large = TimeFiles(10'000);
  bench::Report("write a reference: among 10,000 / among 1,000", large.writing / small.writing / 10);
  bench::Report("read a reference: among 10,000 / among 1,000", large.reading / small.reading / 10);
}

// Blocks, each with a reference.
FileTimes TimeFilesOfBodies(int bodies) {
  const KernelSession session;
  QOR::Host host;
  QOR::InteractionHandle part = host.CreateInteraction();
  for (int i = 0; i < bodies; ++i) {
    if (!part.Call(QOR::slot::CreateReference, TopFace(MakeBlock()), 0)) std::abort();
  }
  return TimeFile(host, part);
}

void KeepBodies() {
  const FileTimes small = TimeFilesOfBodies(1'000), large = TimeFilesOfBodies(10'000);
  bench::Report("write bodies: 10,000 / 1,000", large.writing / small.writing);
  bench::Report("read bodies: 10,000 / 1,000", large.reading / small.reading);
}

// What undo keeps when a mark follows each new reference.
std::size_t MarkBytes(int marks) {
  const KernelSession session;
  QOR::Host host;
  const int plate = MakePerforatedPlate(marks);
  QOR::InteractionHandle part = host.CreateInteraction();
  int count = 0, *faces = nullptr;
  BX_BODY_ask_faces(plate, &count, &faces);
  const std::size_t before = bench::HeapBytes();
  for (int i = 0; i < marks; ++i) {
    if (!part.Call(QOR::slot::CreateReference, faces[i], 0) || !part.Call(QOR::slot::CreateMark)) std::abort();
  }
  const std::size_t bytes = bench::HeapBytes() - before;
  BX_MEMORY_free(faces);
  return bytes;
}

void KeepMarks() {
  const auto small = static_cast<double>(MarkBytes(1'000)), large = static_cast<double>(MarkBytes(10'000));
  bench::Report("memory of undo marks: 10,000 / 1,000", large / small);
}

// A host selects every face.
double TimeSelecting(int holes) {
  const KernelSession session;
  QOR::Host host;
  const int plate = MakePerforatedPlate(holes);
  QOR::InteractionHandle part = host.CreateInteraction();
  int count = 0, *faces = nullptr;
  BX_BODY_ask_faces(plate, &count, &faces);
  const double time = bench::Seconds([&] {
    part.Call(QOR::slot::ClearSelections);
    for (int i = 0; i < count; ++i) {
      part.Call(QOR::slot::AddSelectedReference, part.Call(QOR::slot::CreateReference, faces[i], 0));
    }
  });
  if (part.Call(QOR::slot::GetSelectedReferenceCount) != count) std::abort();
  BX_MEMORY_free(faces);
  return time;
}

void SelectFaces() {
  bench::Report("select a face: among 10,000 / among 1,000", TimeSelecting(10'000) / TimeSelecting(1'000) / 10);
}

// One face, seen in many places, has a reference in each.
double TimeNaming(int places) {
  const KernelSession session;
  QOR::Host host;
  const int block = MakeBlock(), top = TopFace(block);
  return bench::Seconds([&] {
    QOR::InteractionHandle part = host.CreateInteraction();
    for (int i = 0; i < places; ++i) {
      const int instance = part.Call(QOR::slot::CreateInstance, block, QOR::Double4x4());
      if (!part.Call(QOR::slot::CreateReference, top, instance)) std::abort();
    }
  });
}

void NameAFaceInManyPlaces() {
  bench::Report("name a face in its places: 10,000 / 1,000", TimeNaming(10'000) / TimeNaming(1'000));
}

// Beside thousands of other bodies a face gets a reference.
double TimeNamingBeside(int bodies) {
  const KernelSession session;
  QOR::Host host;
  QOR::InteractionHandle part = host.CreateInteraction();
  const auto name = [&] {
    if (!part.Call(QOR::slot::CreateReference, TopFace(MakeBlock()), 0)) std::abort();
  };
  for (int i = 0; i < bodies; ++i) name();
  return bench::Seconds([&] {
    for (int i = 0; i < 100; ++i) name();
  });
}

void NameAFaceBesideManyBodies() {
  bench::Report("name a face: beside 5,000 bodies / beside 10", TimeNamingBeside(5'000) / TimeNamingBeside(10));
}

const bench::Subject marks("marks", KeepMarks);
const bench::Subject names("names", NameAFaceInManyPlaces);
const bench::Subject bodies("names beside bodies", NameAFaceBesideManyBodies);
const bench::Subject selection("selection", SelectFaces);
const bench::Subject files("files", KeepReferences);
const bench::Subject bodyFiles("body files", KeepBodies);
const bench::Subject subject("interactions", OpenPlates);

}  // namespace
