/*
 * Writes kernel bodies as Base64 text of what the kernel transmits, and names entities by
 * identifier, class and the id and index of their body. The body table ties the two together:
 * WriteBody and ReadBody enter a body under its id, and the functions for entities look up the
 * owner there, or the body to search. A body therefore has to be read before the entities that
 * name it. Free geometry can get its id when it is first named, and the caller then fetches it
 * with TakeNamedGeometries.
 */
#include <cctype>

#include "adaptors/kernel/BXUtils.h"
#include "adaptors/kernel/PartitionMarks.h"
#include "diagnostics/DomDocument.h"
#include "diagnostics/SnapshotXMLIO.h"
#include "host/Journal.h"
#include "interaction/Instance.h"

namespace VOVERAD019 {

namespace {

// A valid entity that lies in no body stands for itself, so the tag of the result equals the
// entity; NameEntityOwner tells free geometry by that. For one that has ended the result stays
// null.
QORBody BodyOf(int entity) {
  const QORBody body = QORBody::QORBodyOfEntity(entity);
  return body.IsNotNull() || !BXUtils().EntityIsValid(entity) ? body : QORBody::FromTag(entity);
}

}  // namespace

// Makes the first context on demand. The pointer leads into a vector, so it must not be kept
// beyond the next BeginBodyIdContext or PrepareForLoadOrSave.
QOR::BodyIdTable* SnapshotXMLIO::GetBodyIdTable() {
  if (bodyIdContexts_.empty()) BeginBodyIdContext();
  return &bodyIdContexts_.back();
}

void SnapshotXMLIO::BeginBodyIdContext() { bodyIdContexts_.emplace_back(); }

bool SnapshotXMLIO::ToSnapshotEntityDataArray(QOR::SnapshotRepresentation& representation) {
  // The rows of the latest table go behind those that the representation has already.
  QOR::SnapshotEntityDataArray rows = representation.GetEntityData();
  for (const QOR::BodyIdTableEntry& row : *GetBodyIdTable()) {
    QOR::SnapshotEntityData data;
    data.SetBody(row.body.tag());
    data.SetBodyId(row.bodyId);
    data.SetBodyIndex(row.bodyIndex);
    data.SetIsVirtualGeomPart(row.isVirtualGeomPart);
    rows.Add(data);
  }
  representation.SetEntityData(rows);
  return true;
}

// Bodies.

bool SnapshotXMLIO::DoIOBody(QOR::Version version, QORBody& body, int& id, bool isVirtualGeomPart,
                             const QOR::ReplayPartitionPairArray* partitions) {
  // WriteBody opens the element itself once the partition is marked, so that a refusal there
  // leaves no empty element behind.
  if (!isReading_) return WriteBody(version, body, id, isVirtualGeomPart);
  const SnapshotXMLElementScope element(*this, "Body");
  return element && ReadBody(version, body, id, isVirtualGeomPart, partitions);
}

bool SnapshotXMLIO::WriteBody(QOR::Version version, const QORBody& body, int& id, bool isVirtualGeomPart) {
  int partition = body.GetPartition();
  BXUtils kernel;
  // The steps below change the body for the transmission. Keep is not called here, so what they do
  // in the partition is taken back when the function ends, whichever way it returns.
  PartitionMarks marks(kernel);
  if (!marks.Mark(partition)) return false;
  const SnapshotXMLElementScope element(*this, "Body");
  if (!element) return false;

  QORBody written = body;
  bool isVirtual = false;
  if (body.IsBody()) {
    RemoveDebugAttributes(version, body);
    MakeConstructionCrefs(version, body);
    DeleteConstructionCrefs(version, body);
    AddConstructionBodyIds(version, body);
    if (id != 0) AddBodyId(version, body, id, 0, isVirtualGeomPart);
    body.ContractConstruction(version);
  } else if (BXUtils().EntityIsGeometry(body.tag())) {
    // The geometry travels inside a body made for it, but the table gets the geometry itself,
    // since that is what entities refer to.
    written = QORBody::CreateMinimumBodyForGeometry(body.tag());
    isVirtual = true;
    if (id != 0) AddBodyId(version, body, id, 0, true);
  }
  std::string bytes;
  if (!written.TransmitToBuffer(bytes)) return false;
  AddText(DomBase64Encode(bytes, true));
  // Without an id the flag is left out as well, because ReadBody looks for it only beside an id.
  // The partition is written in either case.
  return (id == 0 || DoIO("id", id)) && (id == 0 || !isVirtual || DoIO("isVirtualGeomPart", isVirtual)) &&
         DoIO("partitionTag", partition);
}

// What a body that is refused has left in the partition is taken back.
bool SnapshotXMLIO::ReadBody(QOR::Version version, QORBody& body, int& id, bool isVirtual,
                             const QOR::ReplayPartitionPairArray* partitions) {
  BXUtils bx;
  int recordedPartition = 0;
  DoIO("id", id);
  if (id != 0) DoIO("isVirtualGeomPart", isVirtual, isVirtual);
  DoIO("partitionTag", recordedPartition);
  // From here on a refusal leaves the caller with a null body.
  body.Clear();

  std::string text;
  DoIO(text);
  const std::string bytes = DomBase64Decode(text);
  if (bytes.empty()) return false;
  int partition = bx.SessionGetCurrentPartition();
  // With a recorded partition and a table of pairs the body goes where the table says, and a tag
  // without a pair is refused. Otherwise it goes to the present partition.
  const bool isReplayed = recordedPartition != 0 && partitions;
  if (isReplayed && !partitions->GetPartitionToUse(recordedPartition, partition)) return false;

  // Parts are received into the current partition, so the switch comes first. The mark comes
  // before the receiving so that it covers what arrives.
  const CurrentPartitionSwitch current(partition);
  PartitionMarks marks(bx);
  marks.Mark(partition);
  const KernelTags parts = QORBody::ReceiveFromBuffer(bytes);
  if (parts.size() != 1) return false;
  QORBody received = QORBody::FromTag(parts.front());

  const KernelTags geometries = isVirtual ? bx.PartGetCurves(received.tag()) : KernelTags();
  // Undoes the wrapping of WriteBody. The curve is taken out before its body is deleted, so that
  // it lives on. With no curve or several, the part is treated as an ordinary body.
  if (geometries.size() == 1) {
    bx.PartRemoveGeometries(version, received);
    bx.EntityDelete(received.tag());
    received = QORBody::FromTag(geometries.front());
  } else {
    AddConstructionBodyIds(version, received);
    RestoreConstructionCrefs(version, received);
    RemoveDebugAttributes(version, received);
  }
  // Entities find their body by this row, so a body that can't be entered is refused. Keep follows
  // as soon as nothing more can fail.
  if (id != 0 && !AddBodyId(version, received, id, 0, isVirtual)) return false;
  marks.Keep();
  body = received;
  return true;
}

bool SnapshotXMLIO::RemoveDebugAttributes(QOR::Version version, const QORBody& body) {
  for (const char* name : {"ZOL/QOR_REF_DEV", "ZOL/QOR_INST_DEV", "ZOL/QOR_REL_DEV"}) {
    RemoveDebugAttributesOfDefinition(version, body, name);
  }
  return true;
}

bool SnapshotXMLIO::RemoveDebugAttributesOfDefinition(QOR::Version version, const QORBody& body,
                                                      const std::string& name) {
  BXUtils bx;
  const KernelTag attdef = bx.AttdefFind(name);
  // A definition that the session doesn't know can't be on the body, so there is nothing to
  // remove.
  if (!attdef) return true;
  // The owners are groups made to carry them.
  for (const KernelTag attrib : body.GetAllAttribs(version, attdef)) bx.EntityDelete(bx.AttribGetOwner(attrib));
  return true;
}

// Entities.

bool SnapshotXMLIO::CanNameEntity(int entity) {
  int bodyId = 0, bodyIndex = 0;
  return BXUtils().EntityIsValid(entity) && GetBodyIdFromBody(BodyOf(entity), bodyId, bodyIndex);
}

// What the host deleted in the meantime has no element, as if nothing stood there.
bool SnapshotXMLIO::DoIOEntityTag(int& entity, const char* elementName, bool force) {
  if (!isReading_ && !force && (entity == 0 || (elementName && !BXUtils().EntityIsValid(entity)))) return true;
  if (!elementName) return DoIOEntityAttributes(entity, force, {});
  const SnapshotXMLElementScope element(*this, elementName);
  if (element) return DoIOEntityAttributes(entity, force, {});
  // An element that isn't there reads as a null entity and is no failure, whereas a writer that
  // gets no element fails.
  entity = 0;
  return isReading_;
}

bool SnapshotXMLIO::DoIONamedEntityTag(int& entity, const std::string& name, bool force) {
  if (!isReading_ && entity == 0 && !force) return true;
  // The name top gives topId, topClass, topBodyId and topBodyIndex; an empty name gives the plain
  // attributes.
  return DoIOEntityAttributes(entity, force,
                              name.empty()
                                  ? EntityAttributes()
                                  : EntityAttributes{name + "Id", name + "Class", name + "BodyId", name + "BodyIndex"});
}

bool SnapshotXMLIO::DoIOEntityOfElement(const char* name, int& entity, bool force) {
  return (!isReading_ && entity == 0 && !force) || DoIOEntityAttributes(entity, force, {.id = name});
}

bool SnapshotXMLIO::DoIOEntityElements(const char* name, std::vector<int>& entities) {
  // A copy, so that writing doesn't shorten the caller's list. The filter has to run before
  // DoIOList, which opens an element for each entry.
  std::vector<int> named = entities;
  if (!isReading_) std::erase_if(named, [this](int entity) { return !CanNameEntity(entity); });
  const bool isDone = DoIOList(name, named, [=, this](int& entity) { return DoIOEntityOfElement(name, entity); });
  if (isReading_) entities = named;
  return isDone;
}

// Free geometry has no identifier. It gets an id like a body, under which who writes the document adds it.
bool SnapshotXMLIO::NameEntityOwner(int entity, int& bodyId, int& bodyIndex) {
  const QORBody body = BodyOf(entity);
  if (GetBodyIdFromBody(body, bodyId, bodyIndex)) return true;
  // An entity inside a body without a row can't be named, since the reader would have no body to
  // search.
  if (body.tag() != entity || !BXUtils().EntityIsGeometry(entity)) return false;
  bodyId = GetNextBodyId();
  namedGeometries_.push_back(entity);
  return AddBodyId(QOR::kNewestVersion, body, bodyId, 0, true);
}

bool SnapshotXMLIO::DoIOEntityAttributes(int& entity, bool force, const EntityAttributes& names) {
  BXUtils bx;
  int identifier = 0, kernelClass = 0, bodyId = 0, bodyIndex = 0;
  if (!isReading_) {
    identifier = bx.EntityGetIdentifier(entity);
    kernelClass = bx.EntityAskKernelClass(entity);
    const bool isKnown = NameEntityOwner(entity, bodyId, bodyIndex);
    if (!force && !isKnown) return false;
  }
  if (!DoIO(names.id.c_str(), identifier) || !DoIOEntityClass(names.kernelClass.c_str(), kernelClass) ||
      !DoIO(names.bodyId.c_str(), bodyId)) {
    return false;
  }
  // An index of 0 is left out unless forced, since a missing one reads as 0.
  if (!isReading_) return (bodyIndex == 0 && !force) || DoIO(names.bodyIndex.c_str(), bodyIndex);

  DoIO(names.bodyIndex.c_str(), bodyIndex);
  if (kernelClass == BXUtils::EntityClassToKernelClass(EntityClass::None)) {
    kernelClass = BXUtils::EntityClassToKernelClass(EntityClass::Face);  // as the oldest files mean it
  }
  QORBody body;
  GetBodyFromBodyId(body, bodyId, bodyIndex);
  // An entity that isn't found reads as 0 while the result is still true, so callers have to look
  // at the tag.
  entity = FindEntity(body, kernelClass, identifier);
  return true;
}

// The entity that a class and an identifier name in what the body table gave.
int SnapshotXMLIO::FindEntity(const QORBody& body, int kernelClass, int identifier) {
  const bool isBodyClass = BXUtils::KernelClassToEntityClass(kernelClass) == EntityClass::Body;
  // For free geometry and for the class of bodies the answer is what the table gave, whatever the
  // identifier. Other classes are searched for inside the body.
  return !body.IsBody() || isBodyClass ? body.tag() : FindEntityByIdent(body, kernelClass, identifier);
}

// The kernel looks through the whole body for each, and a snapshot may name all that a body consists of.
int SnapshotXMLIO::FindEntityByIdent(const QORBody& body, int kernelClass, int identifier) {
  const EntityClass entityClass = BXUtils::KernelClassToEntityClass(kernelClass);
  const auto list = entityClass == EntityClass::Face     ? &QORBody::GetFaces
                    : entityClass == EntityClass::Edge   ? &QORBody::GetEdges
                    : entityClass == EntityClass::Vertex ? &QORBody::GetVertices
                                                         : nullptr;
  if (!list) return body.FindEntityByIdent(kernelClass, identifier);
  BXUtils bx;
  // The first question for a body and class fills a map of its faces, edges or vertices, and later
  // ones are answered from it.
  std::unordered_map<int, int>& entities = entitiesOfBodies_[{body.tag(), entityClass}];
  if (entities.empty()) {
    for (const KernelTag entity : (body.*list)(QOR::kNewestVersion, true)) {
      entities[bx.EntityGetIdentifier(entity)] = entity;
    }
  }
  const auto found = entities.find(identifier);
  // Entities may have ended or changed their identifier since the map was filled, so a hit counts
  // only if the entity still bears it. Otherwise, as for entities made later, the kernel is asked.
  const bool isStillThere = found != entities.end() && bx.EntityGetIdentifier(found->second) == identifier;
  return isStillThere ? found->second : body.FindEntityByIdent(kernelClass, identifier);
}

bool SnapshotXMLIO::DoIOEntityTagArray(const char* elementName, std::vector<int>& entities, bool force) {
  if (isReading_) entities.assign(GetChildElementCount(elementName), 0);
  for (int& entity : entities) {
    // Without force the list shrinks: if the second of three entities has ended, two elements are
    // written and two entities come back. Forced, each keeps its place.
    if (!isReading_ && !force && !CanNameEntity(entity)) continue;
    if (!DoIOEntityTag(entity, elementName, force)) return false;
  }
  return true;
}

bool SnapshotXMLIO::DoIOEntityTagArrayArray(const char* listName, const char* elementName,
                                            std::vector<std::vector<int>>& lists, bool force) {
  // An empty inner list still has its element, so the lists keep their number and order.
  return DoIOList(listName, lists,
                  [&](std::vector<int>& entities) { return DoIOEntityTagArray(elementName, entities, force); });
}

bool SnapshotXMLIO::DoIORefDefPair(Interaction* interaction, const char* elementName, RefDefPair& pair) {
  const SnapshotXMLElementScope element(*this, elementName);
  return element && (isReading_ ? ReadRefDefPair(interaction, pair) : WriteRefDefPair(pair));
}

bool SnapshotXMLIO::WriteRefDefPair(const RefDefPair& pair) {
  BXUtils bx;
  int identifier = bx.EntityGetIdentifier(pair.entity), kernelClass = bx.EntityAskKernelClass(pair.entity);
  int instanceId = IdOf(pair.instance), bodyId = 0, bodyIndex = 0;
  // An instance is enough without a body id, because ReadRefDefPair can take the first body of its
  // part.
  const bool isKnown = GetBodyIdFromBody(BodyOf(pair.entity), bodyId, bodyIndex) || pair.instance;
  DoIO("entityID", identifier);
  DoIO("class", kernelClass);
  if (pair.instance) DoIO("instanceID", instanceId);
  if (bodyId != 0) DoIO("bodyID", bodyId);
  if (bodyIndex != 0) DoIO("bodyIndex", bodyIndex);
  return isKnown;
}

bool SnapshotXMLIO::ReadRefDefPair(Interaction* interaction, RefDefPair& pair) {
  int identifier = 0, kernelClass = 0, instanceId = 0, bodyId = 0, bodyIndex = 0;
  DoIO("entityID", identifier);
  DoIO("class", kernelClass);
  DoIO("instanceID", instanceId);
  DoIO("bodyID", bodyId);
  DoIO("bodyIndex", bodyIndex);

  pair = {};
  if (instanceId != 0) {
    pair.instance = dynamic_cast<Instance*>(FindObject(interaction, instanceId));
    if (!pair.instance) return false;
  }
  QORBody body;
  GetBodyFromBodyId(body, bodyId, bodyIndex);
  if (!body.IsNotNull() && pair.instance) {  // older files leave the body of its part out
    const std::vector<QORBody>& bodies = pair.instance->GetQORPart().GetParentBodies();
    if (!bodies.empty()) body = bodies.front();
  }
  if (!body.IsValid()) return true;
  // Free geometry is itself the entity, even with identifier 0. In a body, identifier 0 leaves the
  // entity null and is accepted, while an identifier of 12 without a match makes the pair fail.
  if (!body.IsBody() || identifier != 0) pair.entity = FindEntity(body, kernelClass, identifier);
  return pair.entity != 0 || identifier == 0;
}

bool SnapshotXMLIO::DoIORefDefPairArray(Interaction* interaction, const char* listName, const char* elementName,
                                        std::vector<RefDefPair>& pairs) {
  const SnapshotXMLElementScope list(*this, listName);
  if (!list) return false;
  if (isReading_) pairs.assign(GetChildElementCount(elementName), {});
  for (RefDefPair& pair : pairs) {
    // Unlike DoIOEntityTagArray this skips nothing: the first pair that can't be written or read
    // ends the list with false.
    if (!DoIORefDefPair(interaction, elementName, pair)) return false;
  }
  return true;
}

bool SnapshotXMLIO::DoIORefDefPairArrayArray(Interaction* interaction, const char* outerName, const char* listName,
                                             const char* elementName, std::vector<std::vector<RefDefPair>>& lists) {
  const SnapshotXMLElementScope outer(*this, outerName);
  if (!outer) return false;
  if (isReading_) lists.assign(GetChildElementCount(listName), {});
  for (std::vector<RefDefPair>& pairs : lists) {
    // Each list gets its own element there, even an empty one, so the count above gives the reader
    // as many lists as were written.
    if (!DoIORefDefPairArray(interaction, listName, elementName, pairs)) return false;
  }
  return true;
}

}  // namespace VOVERAD019
