/*
 * Remembers which edges of a section came from which faces of the instances that were cut, and
 * answers questions in both directions. The state holds a mapping for each cut instance, with its
 * section instance and its pairs of source face and section edge, and apart from that what is to
 * be cut of it. Questions about an instance read the mappings; most of those about an entity alone
 * use two indexes derived from them, which must be rebuilt when the state is replaced or read.
 * Writing and reading share their methods, and reading finds entities again by their identifiers
 * within a body.
 */
#include "sheetmetal/Section.h"

#include <algorithm>

#include "adaptors/kernel/BXUtils.h"
#include "adaptors/kernel/KernelNumbers.h"
#include "diagnostics/ObjectComparison.h"
#include "diagnostics/SnapshotXMLIO.h"
#include "host/Enums.h"
#include "interaction/Instance.h"
#include "interaction/InteractionBase.h"
#include "interaction/Reference.h"
#include "interaction/base/NamedObjects.h"
#include "interaction/geometry/VirtualVertex.h"

namespace VOVERAD019 {
namespace {

// A vertex stands for its edges, anything else for itself.
std::vector<int> GetEdges(int entity) {
  // The cuts hold edges only, so a vertex is looked up through those that end at it. A vertex
  // without edges gives an empty list, and whoever takes the front must test for that.
  BXUtils kernel;
  return kernel.EntityIsVertex(entity) ? kernel.VertexGetOrientedEdges(entity) : std::vector{entity};
}

// Where its edges are: the first body that an instance places.
QORBody GetHome(const Instance* instance) {
  const std::vector<QORBody> bodies = instance ? instance->GetQORPart().GetParentBodies() : std::vector<QORBody>();
  return bodies.empty() ? QORBody() : bodies.front();
}

// What has died since counts as nothing, and so do edges of the host's own that no instance places.
std::vector<Section::Cut> GetPlacedCuts(const Section::Mapping& mapping) {
  BXUtils kernel;
  // Without a section instance the home is a null body, so an edge that lies in a body matches
  // nothing and its cut is dropped.
  const QORBody home = GetHome(mapping.sectionInstance);
  std::vector<Section::Cut> cuts = mapping.cuts;
  std::erase_if(cuts, [&](const Section::Cut& cut) {
    // The kinds are tested first, so that a body is asked for only once the edge is known to be
    // alive.
    return !kernel.EntityIsFace(cut.first) || !kernel.EntityIsEdge(cut.second) ||
           QORBody::QORBodyOfEntity(cut.second) != home;
  });
  return cuts;
}

std::vector<Section::Cut> GetIdentifiers(const Section::Mapping& mapping) {
  BXUtils kernel;
  std::vector<Section::Cut> identifiers;
  for (const auto& [source, edge] : GetPlacedCuts(mapping)) {
    identifiers.emplace_back(kernel.EntityGetIdentifier(source), kernel.EntityGetIdentifier(edge));
  }
  // Sorted, so that the order in which cuts were recorded makes no difference to Compare: (8,2),
  // (3,5) and (3,5), (8,2) are equal.
  std::ranges::sort(identifiers);
  return identifiers;
}

int FindEntity(SnapshotXMLIO& io, const QORBody& body, int cls, int identifier) {
  return body.IsNotNull() ? io.FindEntityByIdent(body, cls, identifier) : 0;
}

// A face of what is cut. One that is gone stands as 0.
bool DoIOFace(SnapshotXMLIO& io, const std::string& name, const Instance* cutInstance, int& face) {
  int identifier = 0, bodyId = 0, bodyIndex = 0;
  // A dead face leaves all three numbers at 0 and is still written without an error. It is for the
  // caller to say whether a 0 will do.
  if (!io.IsReading() && BXUtils().EntityIsValid(face)) {
    identifier = BXUtils().EntityGetIdentifier(face);
    if (!io.GetBodyIdFromBody(QORBody::QORBodyOfEntity(face), bodyId, bodyIndex)) return false;
  }
  if (!io.DoIO((name + "Entity").c_str(), identifier) || !io.DoIOIDReference((name + "BodyId").c_str(), bodyId) ||
      !io.DoIO((name + "BodyIndex").c_str(), bodyIndex)) {
    return false;
  }
  if (!io.IsReading()) return true;
  QORBody body;
  io.GetBodyFromBodyId(body, bodyId, bodyIndex);
  const std::vector<QORBody> cut = cutInstance->GetQORPart().GetParentBodies();
  // If the recorded body is not found, the only body of the cut instance can stand in for it. With
  // two or more there is no telling which one was meant, and the face becomes 0.
  if (!body.IsNotNull() && cut.size() == 1) body = cut.front();
  face = FindEntity(io, body, BX_CLASS_face, identifier);
  return true;
}

bool DoIOBody(SnapshotXMLIO& io, QORBody& body) {
  int id = 0, index = 0;
  if (!io.IsReading() && !io.GetBodyIdFromBody(body, id, index)) return false;
  if (!io.DoIOIDReference("bodyId", id) || !io.DoIO("bodyIndex", index)) return false;
  if (io.IsReading()) io.GetBodyFromBodyId(body, id, index);
  // A body that is missing is an error, where a missing face is not.
  return body.IsNotNull();
}

}  // namespace

Section::Section(Interaction* interaction) : SerializableObject(interaction, QOR::ObjectTypeSection) {}

Section::~Section() = default;

// The plane is set before the section is registered, so whoever finds it through the interaction
// finds it with its plane. Without a plane nothing is made.
Section* Section::Create(Interaction* interaction, Reference* plane) {
  if (!plane) return nullptr;
  auto* const made = new Section(interaction);
  made->NotifyCreated();
  made->state_.plane = plane;
  made->RegisterWithInteraction();
  return made;
}

Section* Section::CreateFromXML(Interaction* interaction, SnapshotXMLIO& io) {
  return io.IsReading() ? ReadNewObject(new Section(interaction), io) : nullptr;
}

// Adds one entry to both lists for each fault, so they stay in step and the section can be listed
// several times. The answer goes by the whole list: entries that were in it before the call make
// it false too.
bool Section::CheckValidity(std::vector<TaggedEntity*>& invalid, std::vector<QOR::InvalidityType>& types) {
  const auto tell = [&](QOR::InvalidityType type) {
    invalid.push_back(this);
    types.push_back(type);
  };
  const InteractionBase& interaction = *BaseOf(GetInteraction());
  const auto check = [&](const TaggedEntity* object, QOR::ObjectType type) {
    // The interaction must vouch for the pointer before GetType reads through it, as the object
    // may have been deleted. Null counts as a fault as well.
    const bool isThere = object && interaction.CheckIsValidObject(object) && object->GetType() == type;
    if (!isThere) tell(QOR::InvalidityTypeUsedObject);
  };
  for (const auto& [cutInstance, mapping] : state_.mappings) {
    check(cutInstance, QOR::ObjectTypeInstance);
    check(mapping.sectionInstance, QOR::ObjectTypeInstance);
  }
  check(state_.plane, QOR::ObjectTypeReference);
  for (const auto& [cutInstance, part] : state_.parts) {
    check(cutInstance, QOR::ObjectTypeInstance);
    for (const QORBody& body : part.partBodies) {
      if (!body.IsBody()) tell(QOR::InvalidityTypeDeadEntity);
    }
  }
  return invalid.empty();
}

// The copy is made without an interaction and is not registered here.
RollableReference Section::Clone() const { return FillCopy(new Section(nullptr)); }

void Section::CopyStateTo(RollableEntity& target) const {
  SerializableObject::CopyStateTo(target);
  if (auto* const copy = dynamic_cast<Section*>(&target)) copy->SetState(state_);
}

void Section::RestoreStateFrom(const RollableEntity& source) {
  SerializableObject::RestoreStateFrom(source);
  if (const auto* const copy = dynamic_cast<const Section*>(&source)) SetState(copy->state_);
}

// The indexes follow from the mappings. If they were not rebuilt here, questions by entity would
// still be answered from the old cuts.
void Section::SetState(const State& state) {
  state_ = state;
  IndexEntities();
}

// The indexes do not keep the instance: if face 10 was cut in two instances and left edges 21 and
// 35, then 10 leads to both. GetSectionEntitiesFromSource can tell the instances apart.
void Section::IndexEntities() {
  edgesOfSource_.clear();
  sourcesOfEdge_.clear();
  for (const auto& [cutInstance, mapping] : state_.mappings) {
    for (const auto& [source, edge] : mapping.cuts) {
      edgesOfSource_[source].insert(edge);
      sourcesOfEdge_[edge].insert(source);
    }
  }
}

void Section::ForgetObjects(const IsForgotten& isForgotten) {
  ForgetIn(isForgotten, state_.plane, state_.mappings, state_.parts);
  // A mapping names a second instance besides its key. If that one is forgotten the whole mapping
  // goes, while one that has no section instance stays.
  std::erase_if(state_.mappings, [&](const auto& entry) {
    Instance* const section = entry.second.sectionInstance;
    return section && isForgotten(section);
  });
}

int Section::Compare(const TaggedEntity* other, CompareMode mode) {
  if (const int difference = SerializableObject::Compare(other, mode)) return difference;
  const auto* const that = dynamic_cast<const Section*>(other);
  if (!that) return 1;
  if (const int difference = CompareObjectPointers(state_.plane, that->state_.plane, mode)) return difference;
  std::vector<Instance*> mine = GetCutInstances(), theirs = that->GetCutInstances();
  // The sizes must agree before the loop below, which uses one index for both lists.
  if (mine.size() != theirs.size()) return mine.size() < theirs.size() ? -1 : 1;
  // The mappings of the two sections need not come in the same order, so both lists are sorted by
  // the instances' own comparison before they are compared pair by pair.
  const auto isBefore = [mode](Instance* a, Instance* b) { return a->Compare(b, mode) < 0; };
  std::ranges::sort(mine, isBefore);
  std::ranges::sort(theirs, isBefore);

  for (std::size_t i = 0; i < mine.size(); ++i) {
    if (const int difference = mine[i]->Compare(theirs[i], mode)) return difference;
    if (const int difference = GetPartToCut(mine[i]).Compare(that->GetPartToCut(theirs[i]), mode)) {
      return difference;
    }
    const Mapping &a = *GetSectionMapping(mine[i]), &b = *that->GetSectionMapping(theirs[i]);
    if (const int difference = CompareObjectPointers(a.sectionInstance, b.sectionInstance, mode)) return difference;
    // GetIdentifiers leaves out dead and unplaced cuts, so these alone do not make two sections
    // differ.
    const std::vector<Cut> ours = GetIdentifiers(a), others = GetIdentifiers(b);
    if (ours != others) return ours < others ? -1 : 1;
  }
  return 0;
}

// Files.

bool Section::DoIO(SnapshotXMLIO& io) {
  // One that neither has a plane nor has cut anything says nothing that could be read.
  if (!io.IsReading() && !state_.plane && state_.mappings.empty()) return true;
  const SnapshotXMLElementScope element(io, "Section");
  // When writing this is the number to store; when reading it is replaced by the one in the file.
  int count = static_cast<int>(state_.mappings.size());
  if (!element || !SerializableObject::DoIO(io) || !io.DoIO("mappingCount", count)) return false;
  const bool hasPlane = io.DoIOReferencePointer(GetInteraction(), "planeReference", state_.plane) && state_.plane;
  if (!io.IsReading()) {
    return std::ranges::all_of(state_.mappings, [&](auto& entry) { return DoIOMapping(io, entry.first); });
  }
  // A missing plane is accepted as long as there are mappings to read. With neither there is
  // nothing, and writing would not have produced the element.
  if (!hasPlane && count == 0) return false;
  for (int i = 0; i < count; ++i) {
    if (!DoIOMapping(io, nullptr)) return false;
  }
  // DoIOMapping puts what it reads straight into the state, so the indexes are built once, after
  // the last mapping.
  IndexEntities();
  return true;
}

// The instance is given for writing; for reading it is null at first and comes from the file. One
// that cannot be resolved fails the whole read, as it is the key of the mapping.
bool Section::DoIOMapping(SnapshotXMLIO& io, Instance* cutInstance) {
  const SnapshotXMLElementScope element(io, "Mapping");
  if (!element || !io.DoIOReferencePointer(GetInteraction(), "cutInstance", cutInstance) || !cutInstance) return false;
  Mapping mapping;
  Part part;
  if (!io.IsReading()) {
    // These are copies, so that dead entities can be left out of the file without a change to the
    // state. It has to happen before the counts are taken.
    mapping = state_.mappings.at(cutInstance);
    mapping.cuts = GetPlacedCuts(mapping);
    part = GetPartToCut(cutInstance);
    std::erase_if(part.partBodies, [](const QORBody& body) { return !body.IsValid(); });
  }
  if (!io.DoIOReferencePointer(GetInteraction(), "sectionInstance", mapping.sectionInstance)) return false;
  int cutCount = static_cast<int>(mapping.cuts.size()), faceCount = static_cast<int>(part.faces.size());
  int bodyCount = static_cast<int>(part.partBodies.size());
  if (!io.DoIO("entryCount", cutCount) || !io.DoIO("faceCount", faceCount) || !io.DoIO("BodyCount", bodyCount)) {
    return false;
  }
  const auto doCut = [&](Cut& cut) {
    int identifier = io.IsReading() ? 0 : BXUtils().EntityGetIdentifier(cut.second);
    if (!DoIOFace(io, "source", cutInstance, cut.first) || !io.DoIO("sectionEntity", identifier)) return false;
    // The edge is looked for in the body of the section instance, which is why that instance is
    // read before the cuts.
    if (io.IsReading()) cut.second = FindEntity(io, GetHome(mapping.sectionInstance), BX_CLASS_edge, identifier);
    // A cut is of no use with one side missing, so it fails, whereas a face in the list of faces
    // may come back as 0.
    return cut.first != 0 && cut.second != 0;
  };
  if (!io.DoIOList("FaceEntry", part.faces, [&](int& face) { return DoIOFace(io, "face", cutInstance, face); }) ||
      !io.DoIOList("MapEntry", mapping.cuts, doCut) ||
      !io.DoIOList("BodyEntry", part.partBodies, [&](QORBody& body) { return DoIOBody(io, body); })) {
    return false;
  }
  if (!io.IsReading()) return true;
  // Neither the plane's tag nor the points are in the file. They are worked out again from the
  // plane, which DoIO reads ahead of the mappings, and from the section instance.
  if (state_.plane) mapping.plane = state_.plane->GetEntityTag();
  mapping.points = FindPoints(mapping.sectionInstance);
  state_.mappings[cutInstance] = std::move(mapping);
  // An instance with nothing of its own to cut gets no entry, rather than an empty one.
  if (!part.faces.empty() || !part.partBodies.empty()) state_.parts[cutInstance] = std::move(part);
  return true;
}

// By instance.

const Section::Mapping* Section::GetSectionMapping(const Instance* cutInstance) const {
  // The cast only makes the pointer fit the key's type; nothing is changed through it.
  const auto found = state_.mappings.find(const_cast<Instance*>(cutInstance));
  return found == state_.mappings.end() ? nullptr : &found->second;
}

std::vector<Instance*> Section::GetCutInstances() const {
  std::vector<Instance*> instances;
  for (const auto& [cutInstance, mapping] : state_.mappings) instances.push_back(cutInstance);
  return instances;
}

Instance* Section::GetSectionInstance(const Instance* cutInstance) const {
  const Mapping* const mapping = GetSectionMapping(cutInstance);
  return mapping ? mapping->sectionInstance : nullptr;
}

Instance* Section::GetCutInstance(const Instance* sectionInstance) const {
  for (const auto& [cutInstance, mapping] : state_.mappings) {
    // Without the test for null, a question about no instance would be answered with the first
    // mapping that has no section instance.
    if (sectionInstance && mapping.sectionInstance == sectionInstance) return cutInstance;
  }
  return nullptr;
}

Instance* Section::GetCutInstance(int sectionEntity) const {
  const std::vector<int> edges = GetEdges(sectionEntity);
  for (const auto& [cutInstance, mapping] : state_.mappings) {
    // The index does not know instances, so the cuts themselves are searched. For a vertex the
    // first of its edges decides.
    if (!edges.empty() && std::ranges::count(mapping.cuts, edges.front(), &Section::Cut::second)) return cutInstance;
  }
  return nullptr;
}

Section::Remains Section::GetSectionEntitiesOfCutInstance(Instance* cutInstance) const {
  const Mapping* const mapping = GetSectionMapping(cutInstance);
  if (!mapping) return {};
  Remains remains = {cutInstance, mapping->sectionInstance, {}};
  // Edges that share a vertex each bring it along, so it can be in the list more than once.
  for (const auto& [source, edge] : mapping->cuts) AddWithVertices(edge, remains.entities);
  return remains;
}

Section::Remains Section::GetSectionEntitiesFromSource(const RefDefPair& source) const {
  for (const auto& [cutInstance, mapping] : state_.mappings) {
    // A source without an instance is looked for in each mapping in turn, and the first that has
    // edges from it is the answer; the results of several are not put together.
    if (source.instance && source.instance != cutInstance) continue;
    Remains remains = {cutInstance, mapping.sectionInstance, {}};
    for (const auto& [face, edge] : mapping.cuts) {
      if (face == source.entity) AddWithVertices(edge, remains.entities);
    }
    if (!remains.entities.empty()) return remains;
  }
  return {};
}

std::vector<int> Section::GetSourceEntities(const Instance* cutInstance, int sectionEntity) const {
  std::vector<int> sources;
  const Mapping* const mapping = GetSectionMapping(cutInstance);
  if (!mapping) return sources;
  // A vertex collects the sources of each of its edges, so a face that left two of them is listed
  // twice.
  for (const int edge : GetEdges(sectionEntity)) {
    for (const auto& [source, left] : mapping->cuts) {
      if (left == edge) sources.push_back(source);
    }
  }
  return sources;
}

// By entity.

// Points that the edge has besides, say its middle, follow its ends.
void Section::AddWithVertices(int edge, std::vector<int>& entities) const {
  entities.push_back(edge);
  BXUtils kernel;
  // The edge itself is listed in any case, but its vertices only if it is still a live edge.
  if (kernel.EntityIsEdge(edge)) {
    for (const int vertex : kernel.EdgeGetVertices(edge)) {
      if (vertex) entities.push_back(vertex);
    }
  }
  const Reference* const reference = BaseOf(GetInteraction())->FindInReferenceMap(edge, nullptr);
  if (!reference) return;
  for (const VirtualVertex* const point : reference->GetVirtualVertices()) {
    entities.push_back(point->GetVirtualPointEntityTag());
  }
}

bool Section::IsASectionEntity(int entity) const {
  const std::vector<int> edges = GetEdges(entity);
  return !edges.empty() && sourcesOfEdge_.contains(edges.front());
}

// Adds to the list without clearing it. As a vertex stands for several edges, a source that they
// share is added once for each.
void Section::GetSourceEntities(int sectionEntity, std::vector<int>& entities) const {
  for (const int edge : GetEdges(sectionEntity)) {
    const auto found = sourcesOfEdge_.find(edge);
    if (found != sourcesOfEdge_.end()) entities.insert(entities.end(), found->second.begin(), found->second.end());
  }
}

// Takes in the edges of all cut instances and adds them to what the list already holds. The source
// is looked up as it is, without going from a vertex to its edges.
void Section::GetSectionEntities(int sourceEntity, std::vector<int>& entities) const {
  const auto found = edgesOfSource_.find(sourceEntity);
  if (found != edgesOfSource_.end()) entities.insert(entities.end(), found->second.begin(), found->second.end());
}

void Section::GetSectionEntitiesIncludingVertices(int sourceEntity, std::vector<int>& entities) const {
  std::vector<int> edges;
  GetSectionEntities(sourceEntity, edges);
  for (const int edge : edges) AddWithVertices(edge, entities);
}

bool Section::DoesReferToSections(const RefDefPair& pair) const {
  // If the pair has an instance, that alone decides and the entity is not looked at.
  return pair.instance ? IsASectionInstance(pair.instance) : IsASectionEntity(pair.entity);
}

std::vector<Instance*> Section::GetSectionInstances() const {
  std::vector<Instance*> instances;
  // The order is that of GetCutInstances, one entry for each, so a mapping without a section
  // instance gives a null.
  for (const Instance* const cut : GetCutInstances()) instances.push_back(GetSectionInstance(cut));
  return instances;
}

int Section::GetFaceSetFromInstanceToFacesTagMap(const Instance* cutInstance, std::vector<int>& faces) const {
  const Part part = cutInstance ? GetPartToCut(cutInstance) : Part();
  // With no faces to tell of, the caller's list keeps what it held, so the count that is returned
  // has to be checked before the list is used.
  if (!part.faces.empty()) faces = part.faces;
  return static_cast<int>(part.faces.size());
}

}  // namespace VOVERAD019
