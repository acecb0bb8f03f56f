/*
 * Keeps the connections of a configure in one list and several indexes, so that they can be walked
 * in the order of adding or found by face or by the object they stand for. The array owns some
 * connections; the others live in its stores for offsets, reblend chains and coincident controls,
 * and the indexes hold raw pointers to both kinds. Adding therefore goes through the index
 * methods, and replacing the stores has to drop the old pointers first. The look-ups return lists
 * by value or null for none, and the last methods gather faces over all connections.
 */
#include "configure/ConfigureConnectionArray.h"

#include <algorithm>
#include <ranges>
#include <utility>

#include "configure/ConfigureConnectionIdenticalEC.h"
#include "configure/ConfigureConnectionMirrorSymmetryPair.h"
#include "configure/ConfigureConnectionOffsetRelation.h"
#include "configure/ConfigureConnectionScaledEdge.h"
#include "configure/DependentChamferConnection.h"
#include "configure/PatternPositionConfigureConnection.h"
#include "configure/SheetMetalConnections.h"
#include "features/patterns/Mirror.h"
#include "interaction/Reference.h"
#include "relations/EquivalenceClass.h"
#include "relations/Relation.h"
#include "sheetmetal/ContourFlange.h"
#include "sheetmetal/Corner.h"
#include "update/solved/GeometryChangeForUpdate.h"

namespace VOVERAD019 {
namespace {

// Null becomes 0, so all null objects share one key. Keys made of tags also give the maps an order
// that does not hang on addresses.
int GetTag(const TaggedEntity* object) { return object ? object->GetTag() : 0; }

// The order of the two references counts: mirror 3 with references 8 and 9 gives {3, 8, 9}, while
// 9 and 8 give {3, 9, 8}, which is another key.
std::array<int, 3> GetTags(const ConfigureConnectionArray::MirroredPair& pair) {
  return {GetTag(pair.first), GetTag(pair.second.first), GetTag(pair.second.second)};
}

// The set drops repeated faces and gives GetFacesOf something that it can merge.
std::set<int> GetFaces(const ConfigureConnection& connection) {
  const std::vector<int> faces = connection.ConfigureConnectionGetAllFaces();
  return {faces.begin(), faces.end()};
}

std::array<int, 3> GetTags(const FlangePosition& position) {
  return {GetTag(position.flange), position.column, position.row};
}

}  // namespace

ConfigureConnectionArray::ConfigureConnectionArray() = default;

// The indexes cannot be copied as they are, since their pointers lead into the other array, so the
// assignment builds them anew on empty members.
ConfigureConnectionArray::ConfigureConnectionArray(const ConfigureConnectionArray& other) { *this = other; }

// Defaulted here and not in the header, because the map of point geometry changes needs the
// complete type GeometryChangeForUpdate, which the header only declares.
ConfigureConnectionArray::~ConfigureConnectionArray() = default;

ConfigureConnectionArray& ConfigureConnectionArray::operator=(ConfigureConnectionArray&& other) = default;

ConfigureConnectionArray& ConfigureConnectionArray::operator=(const ConfigureConnectionArray& other) {
  // Without this test, the loop below would add to the very list that it walks.
  if (this == &other) return *this;
  // Only the pointer is copied, so both arrays read the same changes of the caller. The point
  // geometry changes are not taken over.
  geometryChanges_ = other.geometryChanges_;
  validateTags_ = other.validateTags_;
  // Each connection knows its own kind and calls the fitting Add method of this array, which makes
  // the index entries too. This comes before CopyFrom, so that the chamfers there find the
  // connections that they already have.
  for (const auto& connection : other.owned_) connection->CopyToArray(*this);
  CopyFrom(other.offsets_, other.reblends_, other.chamfers_, other.coincidents_);
  return *this;
}

void ConfigureConnectionArray::CopyFrom(const OffsetDataArray& offsets, const ReblendChainArray& reblends,
                                        const ChamferChainArray& chamfers,
                                        const CoincidentControlDataArray& coincidents) {
  // This must come before the assignments: it inspects the stored connections through their
  // pointers, and these objects are replaced below.
  ForgetStores();
  offsets_ = offsets;
  reblends_ = reblends;
  chamfers_ = chamfers;
  coincidents_ = coincidents;

  // From here on the pointers are taken from this array's own copies, not from the arguments.
  for (OffsetData& offset : offsets_.GetOffsetDataArray()) IndexConfigureConnection(&offset);
  for (ReblendChain& chain : reblends_.GetReblendChainVector()) IndexConfigureConnection(&chain);
  // A blend entity can occur in several dependent chains but enters the list of all connections
  // once. If entity 7 is in two chains, the first ReblendFace is indexed here and the second is
  // reached only through the faces that its chain rests on.
  std::set<int> seen;
  for (ReblendChain& chain : reblends_.GetDependentReblendChainVector()) {
    for (ReblendFace& blend : chain.GetFaces()) {
      if (seen.insert(blend.GetEntity()).second) IndexConfigureConnection(&blend);
    }
  }
  // The places are positions in the vector of dependent chains. Every blend of such a chain is
  // also listed under the face that the chain rests on, which need not be among the master faces
  // of the blend.
  for (const auto& [face, places] : reblends_.GetDependentChainsByFace()) {
    for (const std::size_t place : places) {
      for (ReblendFace& blend : reblends_.GetDependentReblendChainVector()[place].GetFaces()) {
        IndexConfigureConnectionUnderFace(face, &blend);
      }
    }
  }
  for (CoincidentControlData& group : coincidents_.GetAllCoincidentControlData()) IndexConfigureConnection(&group);
  for (const std::vector<ChamferDataUnit>& chain : chamfers_.GetAllChamferData()) {
    for (const ChamferDataUnit& chamfer : chain) {
      // Chamfers have no entry of their own in the indexes; an owned connection stands for each.
      // Connections that the array owned before stay, so a second one for the same entity would be
      // followed twice.
      if (GetDependentChamferConnectionOfChamferEntity(chamfer.chamferEntity)) continue;
      AddDependentChamferConnection(std::make_unique<DependentChamferConnection>(chamfer));
    }
  }
}

// What the stores hold is about to go.
void ConfigureConnectionArray::ForgetStores() {
  // The type tells the two kinds apart: owned connections are NewConfigureConnection, while stored
  // ones are not. The Add methods put only owned connections into the maps by object, pattern
  // position and corner label, so those maps need no sweep.
  const auto isStored = [](const ConfigureConnection* connection) {
    return !dynamic_cast<const NewConfigureConnection*>(connection);
  };
  std::erase_if(connections_, isStored);
  for (auto& [face, connections] : connectionsOfFace_) std::erase_if(connections, isStored);
}

void ConfigureConnectionArray::Clear() {
  // Copy assignment would keep the owned connections, so an empty array is moved in instead. The
  // tag validation setting survives; the pointer to the geometry changes becomes null and the
  // point changes go.
  ConfigureConnectionArray empty;
  empty.validateTags_ = validateTags_;
  *this = std::move(empty);
}

void ConfigureConnectionArray::IndexConfigureConnection(ConfigureConnection* connection) {
  // A connection without master faces still gets into the full list, so HasConnectionOfType and
  // the face gatherers see it although no look-up by face does.
  connections_.push_back(connection);
  for (const int face : connection->GetAllMasterFaces()) IndexConfigureConnectionUnderFace(face, connection);
}

void ConfigureConnectionArray::IndexConfigureConnectionUnderFace(int face, ConfigureConnection* connection) {
  connectionsOfFace_[face].push_back(connection);
}

// The store keeps a copy, and the pointers have to lead to that copy, which is read back as the
// last dependent chain. Each blend is indexed under its master faces and under the face that
// carries the chain.
void ConfigureConnectionArray::AddReblendDependentChain(int face, const ReblendChain& chain) {
  reblends_.AddDependentChain(face, chain);
  for (ReblendFace& blend : reblends_.GetDependentReblendChainVector().back().GetFaces()) {
    IndexConfigureConnection(&blend);
    IndexConfigureConnectionUnderFace(face, &blend);
  }
}

void ConfigureConnectionArray::AddConfigureConnection(std::unique_ptr<NewConfigureConnection> connection) {
  // The raw pointer is taken before the move leaves the argument null. It stays good when the
  // vector of owners grows, since only the unique_ptr objects move and not the connection.
  IndexConfigureConnection(connection.get());
  owned_.push_back(std::move(connection));
}

// The parameter is an rvalue reference on purpose: callers read the tags from the connection in
// the same call, and binding a reference moves nothing. Taken by value, the pointer could be
// emptied before the tags are read.
template <class Kind>
void ConfigureConnectionArray::AddFor(const Tags& tags, std::unique_ptr<Kind>&& connection) {
  // The type is part of the key, so a class and a relation with the same tag do not collide. A
  // later connection replaces an earlier one here, while both stay owned and listed.
  connectionsOfObjects_[{connection->GetConfigureConnectionType(), tags}] = connection.get();
  AddConfigureConnection(std::move(connection));
}

void ConfigureConnectionArray::AddConfigureConnectionIdenticalEquivalenceClass(
    std::unique_ptr<ConfigureConnectionIdenticalEC> connection) {
  // Missing tags are filled with zeros: a class with tag 12 gets the key {12, 0, 0}, the same that
  // the look-up builds.
  AddFor({GetTag(connection->GetEquivalentClass())}, std::move(connection));
}

void ConfigureConnectionArray::AddConfigureConnectionOffsetRelation(
    std::unique_ptr<ConfigureConnectionOffsetRelation> connection) {
  AddFor({GetTag(connection->GetRelation())}, std::move(connection));
}

void ConfigureConnectionArray::AddConfigureConnectionMirrorSymmetryPair(
    std::unique_ptr<ConfigureConnectionMirrorSymmetryPair> connection) {
  AddFor(GetTags(connection->GetPair()), std::move(connection));
}

void ConfigureConnectionArray::AddConfigureConnectionScaledEdge(
    std::unique_ptr<ConfigureConnectionScaledEdge> connection) {
  AddFor({connection->GetEdge()}, std::move(connection));
}

void ConfigureConnectionArray::AddDependentChamferConnection(std::unique_ptr<DependentChamferConnection> connection) {
  AddFor({connection->GetChamferData().chamferEntity}, std::move(connection));
}

void ConfigureConnectionArray::AddContourFlangeMasterDependency(
    std::unique_ptr<ContourFlangeMasterDependency> connection) {
  AddFor(GetTags(connection->GetPosition()), std::move(connection));
}

void ConfigureConnectionArray::AddPatternPositionDependency(
    std::unique_ptr<PatternPositionConfigureConnection> connection) {
  // Positions are ordered by their own comparison and not by tags, hence a separate map.
  connectionsOfPatternPositions_[connection->GetDependentPosition()] = connection.get();
  AddConfigureConnection(std::move(connection));
}

void ConfigureConnectionArray::AddCornerThicknessFaceConnection(
    std::unique_ptr<CornerThicknessFaceConnection> connection) {
  const CornerLabel label = connection->GetLabel();
  // Several connections can share a label, so each label has a list. With an opposite label the
  // same connection is entered twice: label 2 of corner 5 gives the keys {5, 2} and {5, -2}. It is
  // still owned and indexed by face once.
  connectionsOfCornerLabels_[{GetTag(label.first), label.second}].push_back(connection.get());
  if (connection->HasOppositeLabel()) {
    connectionsOfCornerLabels_[{GetTag(label.first), -label.second}].push_back(connection.get());
  }
  AddConfigureConnection(std::move(connection));
}

// Look-ups.

ConfigureConnectionArray::Connections ConfigureConnectionArray::GetDependentObjects(int face) const {
  // The result is a copy, so a caller may add connections while walking it. An unknown face gives
  // an empty list and makes no entry.
  const auto connections = connectionsOfFace_.find(face);
  return connections == connectionsOfFace_.end() ? Connections() : connections->second;
}

bool ConfigureConnectionArray::HasConnectionOfType(ConfigureConnectionType type) const {
  return std::ranges::any_of(connections_, [type](const ConfigureConnection* connection) {
    return connection->GetConfigureConnectionType() == type;
  });
}

ConfigureConnectionArray::Connections ConfigureConnectionArray::GetDependentObjectsOfType(
    int face, ConfigureConnectionType type) const {
  Connections connections = GetDependentObjects(face);
  std::erase_if(connections,
                [type](const auto* connection) { return connection->GetConfigureConnectionType() != type; });
  return connections;
}

OffsetData* ConfigureConnectionArray::GetOffsetConnectionOfFace(int face, int alignment) const {
  // The type filter is what makes the cast valid. When several offsets of the face have the
  // alignment, the first one added wins.
  for (ConfigureConnection* const connection : GetDependentObjectsOfType(face, ConfigureConnectionTypeOffset)) {
    auto* const offset = static_cast<OffsetData*>(connection);
    if (offset->GetAlignment() == alignment) return offset;
  }
  return nullptr;
}

ConfigureConnection* ConfigureConnectionArray::Find(ConfigureConnectionType type, const Tags& tags) const {
  const auto connection = connectionsOfObjects_.find({type, tags});
  return connection == connectionsOfObjects_.end() ? nullptr : connection->second;
}

ConfigureConnection* ConfigureConnectionArray::GetConfigureConnectionRepresentingIdenticalEquivalentClass(
    const EquivalenceClass* equivalenceClass) const {
  // A null class is looked up as tag 0.
  return Find(ConfigureConnectionTypeIdenticalEC, {GetTag(equivalenceClass)});
}

ConfigureConnection* ConfigureConnectionArray::GetConfigureConnectionRepresentingOffsetRelation(
    const Relation* relation) const {
  return Find(ConfigureConnectionTypeOffsetRelation, {GetTag(relation)});
}

ConfigureConnection* ConfigureConnectionArray::GetConfigureConnectionRepresentingSymmetryPair(
    const MirroredPair& pair) const {
  return Find(ConfigureConnectionTypeMirrorSymmetryPair, GetTags(pair));
}

ConfigureConnection* ConfigureConnectionArray::GetConfigureConnectionRepresentingScaledEdge(int edge) const {
  return Find(ConfigureConnectionTypeScaledEdge, {edge});
}

DependentChamferConnection* ConfigureConnectionArray::GetDependentChamferConnectionOfChamferEntity(
    int chamferFace) const {
  // The type in the key makes the cast from the general pointer valid.
  return static_cast<DependentChamferConnection*>(Find(ConfigureConnectionTypeDependentChamfer, {chamferFace}));
}

ConfigureConnection* ConfigureConnectionArray::GetContourFlangeMasterDependency(const FlangePosition& position) const {
  return Find(ConfigureConnectionTypeContourFlangeMasterDependency, GetTags(position));
}

ConfigureConnection* ConfigureConnectionArray::GetPatternPositionDependency(const PatternPosition& position) const {
  const auto connection = connectionsOfPatternPositions_.find(position);
  return connection == connectionsOfPatternPositions_.end() ? nullptr : connection->second;
}

ConfigureConnectionArray::Connections ConfigureConnectionArray::GetCornerThicknessFaceConnectionsForLabel(
    const CornerLabel& label) const {
  // The sign of the label matters: a connection without an opposite label is found under its own
  // sign only.
  const auto connections = connectionsOfCornerLabels_.find({GetTag(label.first), label.second});
  return connections == connectionsOfCornerLabels_.end() ? Connections() : connections->second;
}

std::vector<ConfigureConnectionArray::MirrorConnections>
ConfigureConnectionArray::GetMirrorSymmetryPairConnectionGroups() const {
  const auto getPlane = [](const ConfigureConnectionMirrorSymmetryPair* connection) {
    // The mirror of each pair must not be null here, since it is dereferenced.
    return connection->GetPair().first->GetMirrorPlaneReference();
  };
  std::vector<MirrorConnections> groups;
  for (ConfigureConnectionMirrorSymmetryPair* const connection : GetMirrorConnections()) {
    // Comparing with the first connection of a group is enough, as the whole group shares its
    // plane. Connections with planes A, B, A end up as two groups, the first and third together
    // and the second alone.
    const auto group = std::ranges::find_if(
        groups, [&](const MirrorConnections& others) { return getPlane(others.front()) == getPlane(connection); });
    (group == groups.end() ? groups.emplace_back() : *group).push_back(connection);
  }
  return groups;
}

ConfigureConnectionArray::MirrorConnections ConfigureConnectionArray::GetMirrorSymmetryPairConnectionsOfMirror(
    const Mirror* mirror) const {
  MirrorConnections connections = GetMirrorConnections();
  std::erase_if(connections, [mirror](const auto* connection) { return connection->GetPair().first != mirror; });
  return connections;
}

ConfigureConnectionArray::MirrorConnections ConfigureConnectionArray::GetMirrorConnections() const {
  MirrorConnections connections;
  // This walks the map by object, so a pair has one connection, the last one added, and the order
  // follows the tags and not the adding.
  for (const auto& [key, connection] : connectionsOfObjects_) {
    if (key.first != ConfigureConnectionTypeMirrorSymmetryPair) continue;
    connections.push_back(static_cast<ConfigureConnectionMirrorSymmetryPair*>(connection));
  }
  return connections;
}

// All connections together.

std::set<int> ConfigureConnectionArray::GetFacesOf(bool (*isWanted)(const ConfigureConnection*)) const {
  std::set<int> faces;
  for (const ConfigureConnection* const connection : connections_) {
    // The predicate is a plain function pointer, so the lambdas passed in cannot capture anything.
    // All faces of a wanted connection are taken, without a look at the single face.
    if (isWanted(connection)) faces.merge(GetFaces(*connection));
  }
  return faces;
}

std::set<int> ConfigureConnectionArray::GetAllFaces() const {
  return GetFacesOf([](const ConfigureConnection*) { return true; });
}

std::vector<int> ConfigureConnectionArray::GetAllMasterFaces() const {
  // These are the keys of the index by face, sorted and without repeats. Faces that a connection
  // touches but is not indexed under appear only in GetAllFaces.
  const auto faces = std::views::keys(connectionsOfFace_);
  return {faces.begin(), faces.end()};
}

std::set<int> ConfigureConnectionArray::GetAllConfiguredEntities() const {
  // The answer depends on the status that the connections have at the time of the call.
  return GetFacesOf([](const ConfigureConnection* connection) { return connection->IsConnectedToAConfiguredEntity(); });
}

std::set<int> ConfigureConnectionArray::GetAllPureEntities() const {
  std::set<int> entities = GetAllFaces();
  // One impure connection is enough to remove a face. With a pure one on faces 1 and 2 and an
  // impure one on 2 and 3, only 1 is left. Undetermined connections remove nothing.
  for (const int impure : GetFacesOf([](const ConfigureConnection* connection) {
         return connection->GetPurity() == ConfigureConnectionPurityStatusImpure;
       })) {
    entities.erase(impure);
  }
  return entities;
}

}  // namespace VOVERAD019
