/*
 * Turns an interaction into a snapshot and a snapshot back into an interaction. Loading notes the
 * file's folder, tells a snapshot from a journal, then reads into a fresh partition: first the
 * parts, whose bodies are registered in io under their ids, then the options, the objects and the
 * interaction's data. On the way received_ and madePartitions_ note what the kernel was given, so
 * that a refusal or an exception can take it back. Saving writes the parts before the objects, and
 * errors_ gathers what went wrong either way.
 */
#include "diagnostics/XMLData.h"

#include <cstdio>
#include <exception>
#include <ranges>
#include <utility>

#include "adaptors/kernel/AnswerScope.h"
#include "adaptors/kernel/BXUtils.h"
#include "common/StringHelpers.h"
#include "diagnostics/SnapshotXMLIO.h"
#include "diagnostics/XMLBrentaSessionInfo.h"
#include "host/Journal.h"
#include "interaction/Interaction.h"
#include "interaction/Reference.h"
#include "interaction/TagManager.h"
#include "os/System.h"

namespace VOVERAD019 {
namespace {

constexpr int kMaxMarks = 1'000'000;  // each takes memory, and a damaged file may name any number

// Ends an interaction that was read in part. Its objects may name each other in any way, so none is asked to take leave
// of the others.
void Discard(Interaction* interaction, RollableReference untouched) {
  interaction->DisableRollback();
  // Back to the state right after construction. There is no such copy if cloning itself threw.
  if (untouched) interaction->RestoreStateFrom(*untouched);
  untouched.reset();  // what both share would be copied before it changes, and memory may be short
  // The loop walks its own copy of the table, so that it does not depend on what Release does to
  // the manager's.
  const TagManager::Objects objects = interaction->GetTagManager()->GetTaggedEntities();
  for (const auto& [tag, object] : std::views::reverse(objects)) object->Release();
  interaction->Destroy();
}

}  // namespace

// Files.

bool XMLData::LoadFile(SnapshotXMLIO& io, const std::string& path, bool& isJournal) {
  // Set before anything is loaded, since LoadPart later resolves relative part names against this
  // folder.
  SplitPath(GetFullPath(path.c_str()), &directory_, nullptr, nullptr);
  isJournal = false;
  if (io.Load(path)) return true;
  const auto& errors = io.GetErrors();
  // Only a missing root as the first error suggests the other kind of file. The flag stays true
  // even if the second load fails, so callers must look at the result first.
  isJournal = !errors.empty() && errors.begin()->second == SnapshotXMLErrorCode::MissingRoot;
  return isJournal && io.Load(path, "QORJournal");
}

Interaction* XMLData::CreateInteractionFromFile(QOR::Version version, const std::string& path) {
  SnapshotXMLIO io;
  bool isJournal = false;
  if (!LoadFile(io, path, isJournal)) return nullptr;
  return isJournal ? CreateInteractionFromJournal(version, io)
                   : CreateInteractionFromXML(version, io, false, nullptr, nullptr);
}

void XMLData::CreateInteractionsFromFile(QOR::Version version, const std::string& path,
                                         std::vector<Interaction*>& interactions) {
  SnapshotXMLIO io;
  bool isJournal = false;
  if (!LoadFile(io, path, isJournal)) return;
  if (isJournal) {
    CreateInteractionsFromJournal(version, io, interactions);
  } else if (Interaction* const interaction = CreateInteractionFromXML(version, io, false, nullptr, nullptr)) {
    // A refused snapshot adds nothing, not a null; what the list held before stays.
    interactions.push_back(interaction);
  }
}

bool XMLData::SaveToFile(Interaction* interaction, const std::string& path) {
  if (!interaction) return false;
  const std::string fullPath = GetFullPath(path.c_str());
  SnapshotXMLIO io;
  return SaveToXML(interaction, io) && io.SaveToFile(fullPath);
}

// One interaction. Where the id check is skipped, the document's root is the interaction itself.

bool XMLData::SaveToXML(Interaction* interaction, SnapshotXMLIO& io) {
  if (!io.SkipsIdCheck()) io.BeginElement("Interaction");
  int lastId = interaction->GetLastEntityId(), partition = interaction->GetQORPartition(true);
  io.DoIO("lastEntityId", lastId);
  io.DoIO("QORPartitionTag", partition);
  int marks = interaction->GetMarkCount();
  // Left out at 0, the value from which the reader starts.
  if (io.SkipsIdCheck() && marks > 0) io.DoIO("markCount", marks);

  // What can be written stands in the file, also after a failure.
  XMLBrentaSessionInfo().DoIO(io);
  bool isDone = interaction->DoIOInteractionOptions(io, true);
  // The call stands left of && so that it runs after an earlier failure, too. If the options
  // failed, the parts are still written and the result remains false.
  isDone = WriteParts(*interaction, io) && isDone;
  isDone = interaction->DoIOInteractionData(io) && isDone;
  isDone = WriteObjects(*interaction, io) && isDone;
  // Taken only now, when the data and objects that may name a geometry have been written. Each
  // goes out as a part of its own, marked as free geometry.
  for (const int geometry : io.TakeNamedGeometries()) {
    isDone = WritePart(interaction->GetInterfaceVersion(), io, geometry, true) && isDone;
  }
  errors_.insert(io.GetErrors().begin(), io.GetErrors().end());
  if (!io.SkipsIdCheck()) io.EndElement();
  return isDone;
}

bool XMLData::WritePart(QOR::Version version, SnapshotXMLIO& io, int tag, bool isFreeGeometry) {
  SnapshotPartData part;
  int bodyIndex = 0;
  // A body that io already knows keeps its id, so that what refers to it still finds it; another
  // gets the next one.
  if (!io.GetBodyIdFromBody(QORBody::FromTag(tag), part.id, bodyIndex)) part.id = io.GetNextBodyId();
  part.bodies = {tag};
  part.isVirtualGeomPart = isFreeGeometry;
  return part.DoIO(version, io, nullptr);
}

bool XMLData::WriteParts(Interaction& interaction, SnapshotXMLIO& io) {
  const QOR::Version version = interaction.GetInterfaceVersion();
  const std::set<Reference*, TaggedEntityPtrLessThan> references = interaction.GetAllReferences();
  std::set<int> freeGeometries;  // each once, whoever holds it
  for (const Reference* const reference : references) {
    if (!reference->GetIsDangling() && reference->IsEntityInBody(QORBody())) {
      freeGeometries.insert(reference->GetEntityTag());
    }
  }
  for (const int geometry : interaction.GetCreatedGeometries()) {
    // Created geometry without a body counts as free. The check for validity below leaves out what
    // has been deleted since its creation.
    const bool isFree = !QORBody::QORBodyOfEntity(geometry).IsNotNull();
    if (isFree && BXUtils().EntityIsValid(geometry)) freeGeometries.insert(geometry);
  }
  // In rising order of tags, ahead of the bodies. A geometry with tag 57 that two references hold
  // and the interaction has created is still written once. The first failure ends the writing of
  // parts.
  for (const int geometry : freeGeometries) {
    if (!WritePart(version, io, geometry, true)) return false;
  }
  const std::vector<QORBody> bodies = interaction.GetSeenBodies(false, false, true);
  for (const QORBody& body : bodies) {
    if (!WritePart(version, io, body.tag(), false)) return false;
  }
  return true;
}

// Null if the content is refused, while an exception is passed on after the same cleanup. On
// success the new partition stays current and the settings from the file stay in force; both are
// put back only on failure.
Interaction* XMLData::CreateInteractionFromXML(QOR::Version version, SnapshotXMLIO& io, bool entersInteraction,
                                               QOR::ReplayPartitionPairArray* partitions, int* tag) {
  errors_.clear();
  BXUtils bx;
  // Must be taken before the file's settings are read, as that changes the session.
  const XMLBrentaSessionInfo settingsBefore;
  const int partitionBefore = bx.SessionGetCurrentPartition();
  received_.clear();
  madePartitions_ = {bx.PartitionCreateEmpty()};
  bx.PartitionSetCurrent(madePartitions_.front());

  // The element is skipped only if io skips the id check and the caller did not ask for it; the
  // document's root then serves in its place.
  const bool enters = entersInteraction || !io.SkipsIdCheck();
  const bool hasEntered = enters && io.BeginElement("Interaction");
  Interaction* interaction = nullptr;
  RollableReference untouched;
  bool isRead = false;
  // Held until the cleanup is done, which refusal and exception share, and then thrown again.
  std::exception_ptr failure;
  try {
    const AnswerScope answers;
    XMLBrentaSessionInfo().DoIO(io);
    if (tag) io.DoIO("tag", *tag);
    interaction = new Interaction(version);
    // Copied while still empty, for Discard to go back to.
    untouched = interaction->Clone();
    int lastId = 0, marks = 0, recordedPartition = 0;
    io.DoIO("lastEntityId", lastId);
    io.DoIO("QORPartitionTag", recordedPartition);
    if (io.SkipsIdCheck()) io.DoIO("markCount", marks);
    // The count is tested first, so that a file naming 1,000,001 marks is refused before its parts
    // are read; 1,000,000 would pass.
    isRead = marks <= kMaxMarks && ReadContents(*interaction, io, partitions);
    // Adds to what LoadPart has recorded directly; insert keeps the code that an id already has. A
    // single error of either source refuses the interaction.
    errors_.insert(io.GetErrors().begin(), io.GetErrors().end());
    isRead = isRead && errors_.empty();
    if (isRead) {
      interaction->UpdateNextEntityId(lastId, true);
      // Marks come last, when the content they stand on is complete.
      for (; marks > 0; --marks) interaction->CreateMark();
    }
    if (!answers.AreAllAnswered()) throw std::bad_alloc();  // a body may be missing, and nobody knows
    // Only now: an empty list means something else to the bodies, and the partition of a refused one is gone.
    if (isRead && enters && partitions && recordedPartition != 0) {
      partitions->Add(recordedPartition, interaction->GetQORPartition(true));
    }
  } catch (...) {
    failure = std::current_exception();
  }

  if (!isRead || failure) {
    std::fprintf(stderr, "\nError occurred in XMLData::CreateInteractionFromXML()\n");
    // The order matters: the interaction goes while its bodies still exist, then the bodies, then
    // the former partition becomes current again, and only then are the new partitions deleted,
    // one of which was current until here. The interaction is null if its constructor threw.
    if (interaction) Discard(interaction, std::move(untouched));
    interaction = nullptr;
    for (const int part : received_) DeleteReceived(version, part);
    bx.PartitionSetCurrent(partitionBefore);
    settingsBefore.ApplyToSession();
    for (const int partition : madePartitions_) bx.PartitionDelete(partition);
    if (failure) std::rethrow_exception(failure);
  }
  if (hasEntered) io.EndElement();
  return interaction;
}

// A body or a free geometry, if it is still there.
void XMLData::DeleteReceived(QOR::Version version, int tag) {
  // Tags may have gone already, with the interaction, with a carrier or with a body deleted
  // earlier in the same loop.
  if (!BXUtils().EntityIsValid(tag)) return;
  QORBody body = QORBody::FromTag(tag);
  if (body.IsBody()) {
    body.Delete(version);
  } else {
    BXUtils().EntityDelete(tag);
  }
}

bool XMLData::ReadContents(Interaction& interaction, SnapshotXMLIO& io,
                           const QOR::ReplayPartitionPairArray* partitions) {
  std::vector<int> carriers;  // of free geometry
  if (!ReadParts(interaction, io, partitions, carriers)) return false;
  interaction.DoIOInteractionOptions(io, false);
  // The result is kept while the carriers are removed, which happens after a failed read, too.
  // They must last until the objects and data have been read.
  const bool isRead = ReadObjects(interaction, io) && interaction.DoIOInteractionData(io);
  // Reading may have removed some of them, and only valid tags go to the kernel.
  std::erase_if(carriers, [](int body) { return !BXUtils().EntityIsValid(body); });
  if (!carriers.empty()) BXUtils().EntitiesDelete(carriers);
  return isRead;
}

bool XMLData::ReadParts(Interaction& interaction, SnapshotXMLIO& io, const QOR::ReplayPartitionPairArray* partitions,
                        std::vector<int>& carriers) {
  const QOR::Version version = interaction.GetInterfaceVersion();
  for (int count = io.GetChildElementCount("Part"); count > 0; --count) {
    SnapshotPartData part;
    const bool isRead = part.DoIO(version, io, partitions);
    // A file that cannot be opened does not stop the loop: the part has no bodies then, and the
    // recorded error refuses the interaction at the end.
    if (isRead) LoadPart(version, part);
    // Noted before the result is looked at, as a part that failed may have made its partition
    // already, which must be deleted with the others.
    if (part.partition) madePartitions_.push_back(part.partition);
    if (!isRead) return false;
    for (int index = 0; index < static_cast<int>(part.bodies.size()); ++index) {
      const QORBody body = QORBody::FromTag(part.bodies[index]);
      received_.push_back(body.tag());
      // Bodies of one file share the part's id and differ by index: three bodies of part 4 become
      // 4 with 0, 1 and 2.
      io.AddBodyId(version, body, part.id, index, part.isVirtualGeomPart);
      interaction.PartitionSetRolling(body.GetPartition());
      // Geometry that came without a body needs no carrier removed and is not a seen body.
      if (!body.IsBody()) continue;
      if (part.isVirtualGeomPart) {
        carriers.push_back(body.tag());
        const KernelTags geometries = BXUtils().PartGetCurves(body.tag());
        // Noted apart from their carrier, whose tag no longer leads to them once ReadContents has
        // deleted it.
        received_.insert(received_.end(), geometries.begin(), geometries.end());
      } else {
        interaction.AddSeenBody(body);
      }
    }
  }
  return true;
}

// One that the host holds is named and not looked for.
void XMLData::LoadPart(QOR::Version version, SnapshotPartData& part) {
  // Without a name the body stood in the snapshot itself, and DoIO has read it.
  if (part.name.empty()) return;
  std::string path = part.name;
  if (path.find("qor_part_data:") == std::string::npos) {
    std::string workingDirectory;
    GetCurrentDirectoryText(workingDirectory);
    // GetFullPath goes by the working directory, so the snapshot's folder takes its place for this
    // one call. The former directory is put back at once, as it belongs to the whole process.
    ChangeDirectory(directory_.c_str());
    path = GetFullPath(path.c_str());
    ChangeDirectory(workingDirectory.c_str());
  }
  // Chosen before receiving, so that the bodies arrive in the part's own partition if it asks for
  // one.
  const CurrentPartitionSwitch current(part.ChoosePartition());
  part.bodies = QORBody::ReceiveFromFile(path, 1);
  if (part.bodies.empty()) {
    std::fprintf(stderr, "\nXMLData::LoadPart() Unable to open file: %s\n", path.c_str());
    errors_[part.id] = SnapshotXMLErrorCode::UnreadableBody;
  }
  for (const int body : part.bodies) SnapshotXMLIO::RemoveDebugAttributes(version, QORBody::FromTag(body));
}

int SnapshotPartData::ChoosePartition() {
  // Another call would make another partition and lose the tag of the first, so a part may come
  // here only once: from DoIO if its body is in the snapshot, from LoadPart if it has a name.
  if (newPartition) partition = BXUtils().PartitionCreateEmpty();
  return newPartition ? partition : BXUtils().SessionGetCurrentPartition();
}

bool SnapshotPartData::DoIO(QOR::Version version, SnapshotXMLIO& io, const QOR::ReplayPartitionPairArray* partitions) {
  const SnapshotXMLElementScope element(io, "Part");
  if (!element || !io.DoIOIDReference("id", id)) return false;
  // When writing, a flag that is false is left out; when reading, it is always asked for.
  if (io.IsReading() || newPartition) io.DoIO("newPartition", newPartition);
  io.DoIO("name", name);
  if (io.IsReading() || isVirtualGeomPart) io.DoIO("isVirtualGeomPart", isVirtualGeomPart);
  // The bodies of a named part are in a file of their own, which is left to LoadPart when reading.
  if (!name.empty()) return true;

  int noId = 0;  // the part has it
  if (!io.IsReading()) {
    if (bodies.size() != 1) return true;
    QORBody body = QORBody::FromTag(bodies.front());
    return io.DoIOBody(version, body, noId, isVirtualGeomPart) && io.AddBodyId(version, body, id, 0, isVirtualGeomPart);
  }
  const CurrentPartitionSwitch current(ChoosePartition());
  QORBody body;
  if (!io.DoIOBody(version, body, noId, isVirtualGeomPart, partitions)) {
    // Recorded under the part's id, so that the caller learns which part could not be read and not
    // just that one failed.
    io.SetError(id, SnapshotXMLErrorCode::UnreadableBody);
    return false;
  }
  bodies = {body.tag()};
  return io.AddBodyId(version, body, id, 0, isVirtualGeomPart);
}

}  // namespace VOVERAD019
