#pragma once

#include <array>
#include <map>
#include <memory>
#include <set>
#include <utility>
#include <vector>

#include "configure/CoincidentControlData.h"
#include "configure/ConfigureConnection.h"
#include "configure/OffsetDataArray.h"
#include "configure/ReblendChainArray.h"
#include "features/chamfers/ChamferChainArray.h"
#include "interaction/base/Orderings.h"

namespace VOVERAD019 {

class ConfigureConnectionIdenticalEC;
class ConfigureConnectionMirrorSymmetryPair;
class ConfigureConnectionOffsetRelation;
class ConfigureConnectionScaledEdge;
class ConfigureFoundData;
class ContourFlangeMasterDependency;
class Corner;
class CornerThicknessFaceConnection;
class DependentChamferConnection;
class EntityCollections;
class EquivalenceClass;
class GeometryChangeForUpdate;
class Mirror;
class OperationsManager;
class PatternPositionConfigureConnection;
class Reference;
class Relation;
class UpdateManager;
struct FlangePosition;

// All connections of one configure and of the update that follows it, and where to find them: by the faces whose change
// they carry on, and by the object that they stand for. A connection is good until the array is cleared or destroyed.
class ConfigureConnectionArray {
 public:
  using Connections = std::vector<ConfigureConnection*>;
  using MirrorConnections = std::vector<ConfigureConnectionMirrorSymmetryPair*>;
  using GeometryChanges = std::map<int, GeometryChangeForUpdate>;
  using MirroredPair = std::pair<const Mirror*, std::pair<Reference*, Reference*>>;
  using CornerLabel = std::pair<Corner*, int>;  // the opposite label is the negative one

  ConfigureConnectionArray();
  ConfigureConnectionArray(const ConfigureConnectionArray& other);
  // The connections that the array owns already stay; its stores are replaced.
  ConfigureConnectionArray& operator=(const ConfigureConnectionArray& other);
  ConfigureConnectionArray& operator=(ConfigureConnectionArray&& other);
  ~ConfigureConnectionArray();
  void CopyFrom(const OffsetDataArray& offsets, const ReblendChainArray& reblends, const ChamferChainArray& chamfers,
                const CoincidentControlDataArray& coincidents);
  void Clear();

  // Adding. Of several connections for one object the last one stands for it; all are followed.
  void AddConfigureConnection(std::unique_ptr<NewConfigureConnection> connection);
  void AddConfigureConnectionIdenticalEquivalenceClass(std::unique_ptr<ConfigureConnectionIdenticalEC> connection);
  void AddConfigureConnectionOffsetRelation(std::unique_ptr<ConfigureConnectionOffsetRelation> connection);
  void AddConfigureConnectionMirrorSymmetryPair(std::unique_ptr<ConfigureConnectionMirrorSymmetryPair> connection);
  void AddConfigureConnectionScaledEdge(std::unique_ptr<ConfigureConnectionScaledEdge> connection);
  void AddDependentChamferConnection(std::unique_ptr<DependentChamferConnection> connection);
  void AddContourFlangeMasterDependency(std::unique_ptr<ContourFlangeMasterDependency> connection);
  void AddPatternPositionDependency(std::unique_ptr<PatternPositionConfigureConnection> connection);
  void AddCornerThicknessFaceConnection(std::unique_ptr<CornerThicknessFaceConnection> connection);

  // The stores, which keep copies.
  void AddOffsetData(const OffsetData& offset) { offsets_.AddOffsetData(offset, this); }
  void AddCoincidentControlData(const CoincidentControlData& data) {
    coincidents_.AddCoincidentControlData(data, this);
  }
  std::vector<int> AddReblendChain(const ReblendChain& chain) { return reblends_.AddChain(chain, this); }
  void AddReblendDependentChain(int face, const ReblendChain& chain);  // it rests on the face
  bool MergeDependentChains(const std::vector<int>& faces) { return reblends_.MergeDependentChains(faces, this); }
  OffsetDataArray& GetOffsetDataArray() { return offsets_; }
  ReblendChainArray& GetReblendChainArray() { return reblends_; }
  ChamferChainArray& GetChamferChainArray() { return chamfers_; }
  CoincidentControlDataArray& GetCoincidentControlDataArray() { return coincidents_; }

  std::vector<const OffsetData*> GetOffsetData(int face) const { return offsets_.GetOffsetDataConst(face); }
  std::vector<int> GetOffsetsFaces(int face) const { return offsets_.GetOffsetsFaces(face); }
  const ReblendChain* ContainsTagAsBlend(int blend) const { return reblends_.ContainsTagAsBlend(blend); }
  std::vector<const ReblendChain*> ContainsTagAsBlendUnder(int face) const {
    return reblends_.ContainsTagAsBlendUnder(face);
  }
  const CoincidentControlData* ContainsCoincidentControlFace(int face) const {  // null for none
    return coincidents_.CoincidentControlDataOfFace(face);
  }

  // For what a store keeps: the array only refers to it.
  void IndexConfigureConnection(ConfigureConnection* connection);  // under all its master faces
  void IndexConfigureConnectionUnderFace(int face, ConfigureConnection* connection);

  // By face, in the order of adding.
  Connections GetDependentObjects(int face) const;
  Connections GetDependentObjectsOfType(int face, ConfigureConnectionType type) const;
  OffsetData* GetOffsetConnectionOfFace(int face, int alignment) const;  // KYM::Alignment

  bool HasConnectionOfType(ConfigureConnectionType type) const;

  // By what they stand for; null for none.
  ConfigureConnection* GetConfigureConnectionRepresentingIdenticalEquivalentClass(
      const EquivalenceClass* equivalenceClass) const;
  ConfigureConnection* GetConfigureConnectionRepresentingOffsetRelation(const Relation* relation) const;
  ConfigureConnection* GetConfigureConnectionRepresentingSymmetryPair(const MirroredPair& pair) const;
  ConfigureConnection* GetConfigureConnectionRepresentingScaledEdge(int edge) const;
  DependentChamferConnection* GetDependentChamferConnectionOfChamferEntity(int chamferFace) const;
  ConfigureConnection* GetContourFlangeMasterDependency(const FlangePosition& position) const;
  ConfigureConnection* GetPatternPositionDependency(const PatternPosition& position) const;
  Connections GetCornerThicknessFaceConnectionsForLabel(const CornerLabel& label) const;
  MirrorConnections GetMirrorSymmetryPairConnectionsOfMirror(const Mirror* mirror) const;
  // Those of mirrors with the same plane stand together.
  std::vector<MirrorConnections> GetMirrorSymmetryPairConnectionGroups() const;

  // Of all connections.
  std::set<int> GetAllFaces() const;
  std::vector<int> GetAllMasterFaces() const;
  std::set<int> GetAllConfiguredEntities() const;
  std::set<int> GetAllPureEntities() const;  // without those that any impure tie holds

  // What the connections reach, and how the configure has left them. [ConfigureConnectionStatus.cpp]
  std::set<int> GetAllConnectedEntities(const std::set<int>& seeds, Interaction* interaction,
                                        std::set<ConfigureConnection*>* reached = nullptr) const;
  void SetConfiguredStatusFromSolver(Solver* solver, OperationsManager* operations);
  void MarkConnectionsConnectedToConfiguredEntities(Solver* solver, const std::set<int>& entities);
  void SetRigidityFromEntityCollections(const EntityCollections& collections, Interaction* interaction);
  // Of the connection that stands for what was found. The answers stay as they are when it is impure or none.
  void GetFoundDataConnectionStatus(const ConfigureFoundData& data, bool& isImpure, bool& isConnected) const;

  // A face change. [ConfigureConnectionPropagation.cpp]
  enum class Pass { WithoutDependentOperations, WithoutChainOperations };
  // All that follows from the operations of faces, and from what follows. Each connection is used once.
  std::vector<FaceOperation> PropagateFaceChangeOperations(FaceChanger& changer,
                                                           const std::vector<FaceOperation>& operations, Pass pass,
                                                           FaceGroups& equivalentFaces, FaceGroups& dependentFaces);
  void ResetUsedInKYMPropagationFlags();
  // The chain of a blend that is to be made again under the changes at hand, null for any other face.
  const ReblendChain* CanReblendBlendFace(int face) const;
  void SetValidateTags(bool validate) { validateTags_ = validate; }
  bool IsTopologyEntity(int entity) const;  // and alive, when tags are validated

  // What the solver does to each entity. They stay the caller's, and must outlast the face change.
  void SetGeometryChanges(const GeometryChanges& changes);
  const GeometryChangeForUpdate* GetGeometryChangeOfEntity(int entity) const;  // null for none
  // What connections do to points and heads of classes, which the face change itself does not move.
  void SetGeometryChange(int entity, const GeometryChangeForUpdate& change);
  void SetGeometryChangeFromOperation(int entity, int replacement, const KYMFaceChangeOperationData& operation);
  const GeometryChanges& GetPointGeometryChanges() const { return pointGeometryChanges_; }

  // The connections of profile edges also hold for the faces that were swept from them.
  void DuplicateSweptConfigureConnections(const UpdateManager& updateManager);

 private:
  friend class ConfigureConnectionArrayTester;

  using Tags = std::array<int, 3>;  // of what a connection stands for

  template <class Kind>
  void AddFor(const Tags& tags, std::unique_ptr<Kind>&& connection);
  ConfigureConnection* Find(ConfigureConnectionType type, const Tags& tags) const;  // null for none
  MirrorConnections GetMirrorConnections() const;
  std::set<int> GetFacesOf(bool (*isWanted)(const ConfigureConnection*)) const;
  void ForgetStores();
  void Propagate(const FaceOperation& master, Pass pass, FaceChangePropagation& propagation);
  bool IsBlendOpened(const ReblendChain& chain) const;
  void DuplicateSweptBlends(const UpdateManager& updateManager);

  Connections connections_;  // all, in the order of adding
  std::map<int, Connections> connectionsOfFace_;
  std::map<std::pair<ConfigureConnectionType, Tags>, ConfigureConnection*> connectionsOfObjects_;
  std::map<PatternPosition, ConfigureConnection*, PatternPositionLessThan> connectionsOfPatternPositions_;
  std::map<std::pair<int, int>, Connections> connectionsOfCornerLabels_;  // by the corner's tag
  std::vector<std::unique_ptr<NewConfigureConnection>> owned_;

  OffsetDataArray offsets_;
  ReblendChainArray reblends_;
  ChamferChainArray chamfers_;
  CoincidentControlDataArray coincidents_;

  bool validateTags_ = false;
  const GeometryChanges* geometryChanges_ = nullptr;
  GeometryChanges pointGeometryChanges_;
};

}  // namespace VOVERAD019
