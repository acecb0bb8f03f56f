#include "adaptors/kernel/BXUtils.h"
#include "diagnostics/SnapshotXMLIO.h"
#include "diagnostics/XMLData.h"
#include "host/Journal.h"
#include "interaction/Interaction.h"

// A host's record of its calls. The interactions stand in it as snapshots, and the bodies of the calls are added to
// the interactions that the calls worked on, so that the host can replay them.

namespace VOVERAD019 {
namespace {

void ReadArgumentBodies(QOR::Version version, SnapshotXMLIO& io, std::vector<QORBody>& bodies) {
  const QOR::ReplayPartitionPairArray partitions;
  QORBody body;
  for (int noId = 0; io.DoIOBody(version, body, noId, false, &partitions);) {
    if (body.IsBody()) bodies.push_back(body);
  }
}

// The interaction that a call has named, or 0. Its arguments can be read again.
int ReadInteractionTag(SnapshotXMLIO& io) {
  int tag = 0, visited = 0;
  for (bool isFound = false; !isFound && io.BeginElement("Argument"); ++visited) {
    std::string direction, type;
    io.DoIO("argType", direction);
    io.DoIO("type", type);
    isFound = direction != "output" && type == "InteractionTag" && io.DoIO("tag", tag);
    io.EndElement();
  }
  for (; visited > 0; --visited) io.Rewind("Argument");
  return tag;
}

std::vector<QORBody> ReadBodiesOfCall(QOR::Version version, SnapshotXMLIO& io) {
  std::vector<QORBody> bodies;
  ReadArgumentBodies(version, io, bodies);
  while (io.BeginElement("Argument")) {
    ReadArgumentBodies(version, io, bodies);
    io.EndElement();
  }
  return bodies;
}

void AddBodies(QOR::Version version, const std::vector<QORBody>& bodies, Interaction*& interaction) {
  if (bodies.empty()) return;
  if (!interaction) interaction = new Interaction(version);
  for (const QORBody& body : bodies) interaction->BodyAdded(body);
}

}  // namespace

Interaction* XMLData::CreateInteractionFromJournal(QOR::Version version, SnapshotXMLIO& io) {
  Interaction* interaction = nullptr;
  if (io.GetChildElementCount("Interaction") > 0) {
    interaction = CreateInteractionFromXML(version, io, false, nullptr, nullptr);
    if (!interaction) return nullptr;
  }
  while (io.BeginElement("Function")) {
    AddBodies(version, ReadBodiesOfCall(version, io), interaction);
    io.EndElement();
  }
  return interaction;
}

void XMLData::CreateInteractionsFromJournal(QOR::Version version, SnapshotXMLIO& io,
                                            std::vector<Interaction*>& interactions) {
  // Bodies of calls go where those of their interaction are: an undo takes back all that lies in a partition.
  struct Recorded {
    Interaction* interaction = nullptr;
    int partition = 0;
  };
  std::map<int, Recorded> byTag;
  BXUtils kernel;
  bool isRead = true;
  for (int count = io.GetChildElementCount("Interaction"); count > 0; --count) {
    io.PrepareForLoadOrSave();
    int tag = 0;
    Interaction* const interaction = CreateInteractionFromXML(version, io, false, nullptr, &tag);
    byTag[tag] = {interaction, kernel.SessionGetCurrentPartition()};
    if (interaction) interactions.push_back(interaction);
    isRead = isRead && interaction;
  }
  while (isRead && io.BeginElement("Function")) {
    Recorded& recorded = byTag[ReadInteractionTag(io)];
    if (!recorded.partition) recorded.partition = kernel.PartitionCreateEmpty();
    const CurrentPartitionSwitch current(recorded.partition);
    const bool isNew = !recorded.interaction;
    AddBodies(version, ReadBodiesOfCall(version, io), recorded.interaction);
    if (isNew && recorded.interaction) interactions.push_back(recorded.interaction);
    io.EndElement();
  }
  for (const auto& [tag, recorded] : byTag) {
    if (isRead && !recorded.interaction) kernel.PartitionDelete(recorded.partition);  // no call has brought a body
  }
}

}  // namespace VOVERAD019
