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

// The bodies of one call, and the tag of the interaction that it named.
std::vector<QORBody> ReadCall(QOR::Version version, SnapshotXMLIO& io, int& tag) {
  std::vector<QORBody> bodies;
  ReadArgumentBodies(version, io, bodies);
  bool isTagKnown = false;
  while (io.BeginElement("Argument")) {
    std::string direction, type;
    io.DoIO("argType", direction);
    io.DoIO("type", type);
    if (!isTagKnown && direction != "output" && type == "InteractionTag") isTagKnown = io.DoIO("tag", tag);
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
    int tag = 0;
    AddBodies(version, ReadCall(version, io, tag), interaction);
    io.EndElement();
  }
  return interaction;
}

void XMLData::CreateInteractionsFromJournal(QOR::Version version, SnapshotXMLIO& io,
                                            std::vector<Interaction*>& interactions) {
  std::map<int, Interaction*> byTag;
  bool isRead = true;
  for (int count = io.GetChildElementCount("Interaction"); count > 0; --count) {
    io.PrepareForLoadOrSave();
    int tag = 0;
    Interaction* const interaction = CreateInteractionFromXML(version, io, false, nullptr, &tag);
    byTag[tag] = interaction;
    if (interaction) interactions.push_back(interaction);
    isRead = isRead && interaction;
  }
  while (isRead && io.BeginElement("Function")) {
    int tag = 0;
    const std::vector<QORBody> bodies = ReadCall(version, io, tag);
    io.EndElement();
    if (bodies.empty()) continue;
    Interaction*& interaction = byTag[tag];
    const bool isNew = !interaction;
    AddBodies(version, bodies, interaction);
    if (isNew) interactions.push_back(interaction);
  }
}

}  // namespace VOVERAD019
