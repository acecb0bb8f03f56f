#pragma once

#include <string>
#include <vector>

#include "configure/FaceGroups.h"

namespace VOVERAD019 {

class ConfigureConnectionArray;
class FaceChanger;
class Interaction;
class KYMFaceChangeOperationData;
class Solver;
struct FaceOperation;

enum ConfigureConnectionType : int {
  ConfigureConnectionTypeNone,
  ConfigureConnectionTypeOffset,
  ConfigureConnectionTypeCoincidentControl,
  ConfigureConnectionTypeBlendChain,
  ConfigureConnectionTypeDependentBlend,
  ConfigureConnectionTypeDependentChamfer,
  ConfigureConnectionTypeOffsetRelation,
  ConfigureConnectionTypeContourFlangeMasterDependency,
  ConfigureConnectionTypeIdenticalEC,
  ConfigureConnectionTypeMirrorSymmetryPair,
  ConfigureConnectionTypeFacePatternMasterDependency,
  ConfigureConnectionTypeScaledEdge,
  ConfigureConnectionTypeCornerThicknessFace,
  ConfigureConnectionTypeControlPoint,
  ConfigureConnectionTypeInterpolationPoint,
};

// A pure connection is left to the face change; an impure one ties entities that the solver moves.
enum ConfigureConnectionPurityStatus : int {
  ConfigureConnectionPurityStatusPure,
  ConfigureConnectionPurityStatusImpure,
  ConfigureConnectionPurityStatusUndetermined,
};

// What connections add to a face change, and what they may use for it.
struct FaceChangePropagation {
  FaceChanger& changer;  // owns the operations
  ConfigureConnectionArray& connections;
  FaceGroups& equivalentFaces;  // each with all that change as it does
  FaceGroups& dependentFaces;   // each with those that depend on it

  std::vector<FaceOperation> operations;  // of the faces that follow

  KYMFaceChangeOperationData& Add(int face);  // a new operation, which says nothing yet
  void AddDuplicate(int face, const KYMFaceChangeOperationData& operation);
  // In an update the edges of profiles are swept to faces. Any other entity is its own; 0 when nothing stands for it.
  int GetSweptFace(int entity) const;
  int GetProfileEdge(int face) const;
};

// A tie between entities that a configure and the face changes after it must follow. Its state is set on the way: by
// the configure, once the solver is done, and during a face change.
class ConfigureConnection {
 public:
  virtual ~ConfigureConnection() = default;

  ConfigureConnectionType GetConfigureConnectionType() const { return type_; }
  std::string GetDebugString() const;  // empty for the kinds that have no name

  ConfigureConnectionPurityStatus GetPurity() const { return purity_; }
  bool IsPure() const { return purity_ == ConfigureConnectionPurityStatusPure; }
  void SetPurity(bool isPure) {
    purity_ = isPure ? ConfigureConnectionPurityStatusPure : ConfigureConnectionPurityStatusImpure;
  }
  bool IsRedundant() const { return isRedundant_; }  // what it ties is tied by others already
  void SetRedundancy(bool isRedundant) { isRedundant_ = isRedundant; }
  bool IsRigid() const { return isRigid_; }  // a blend that moves with what it rests on
  void SetIsRigid(bool isRigid) { isRigid_ = isRigid; }
  bool IsConnectedToAConfiguredEntity() const { return isConnectedToAConfiguredEntity_; }
  void SetConnectedToAConfiguredEntity(bool isConnected) { isConnectedToAConfiguredEntity_ = isConnected; }
  bool IsUsedInConfigurePropagation() const { return isUsedInConfigurePropagation_; }
  void SetUsedInConfigurePropagation(bool isUsed) { isUsedInConfigurePropagation_ = isUsed; }
  bool IsUsedInKYMPropagation() const { return isUsedInKYMPropagation_; }  // by the present face change
  void SetUsedInKYMPropagationFlag(bool isUsed) { isUsedInKYMPropagation_ = isUsed; }

  // What it ties together, and those of it whose change it carries on.
  virtual std::vector<int> ConfigureConnectionGetAllFaces() const = 0;
  virtual std::vector<int> GetAllMasterFaces() const { return ConfigureConnectionGetAllFaces(); }

  // A face change goes through the connections twice: first from what the edit and the solver change, then from all
  // faces that change by now. Each adds what follows from the operation of a master face.
  virtual void ConfigureConnectionKYMPropagationWithoutDependentOperations(int face,
                                                                           const KYMFaceChangeOperationData& operation,
                                                                           FaceChangePropagation& propagation) const;
  virtual void ConfigureConnectionKYMPropagationWithoutChainOperations(int face,
                                                                       const KYMFaceChangeOperationData& operation,
                                                                       FaceChangePropagation& propagation) const;

  // Where a configure gets from an entity.
  virtual std::vector<int> ConfigureConnectionGetNextSteps(int entity, Interaction& interaction) const;
  virtual bool ConfigureConnectionIsConfigured(Solver& solver) const;
  virtual bool ConfigureConnectionIsRelaxed(Interaction& interaction) const;  // then it is not followed

  // For the search for paths that leave nothing open.
  virtual bool IsSupportedForPathEvaluation() const { return false; }
  virtual bool IsFullyDefiningConnection() const { return false; }
  virtual bool IsSymmetryPreserving() const { return false; }
  // The staged operation itself makes or changes it. Asked once; the answer stays.
  bool IsOperationConnection(Interaction& interaction);

  struct StatusCounts {
    int impure = 0, pure = 0, undetermined = 0;
  };
  static StatusCounts CountConfigureConnectionStatuses(const std::vector<ConfigureConnection*>& connections);

 protected:
  explicit ConfigureConnection(ConfigureConnectionType type) : type_(type) {}
  ConfigureConnection(const ConfigureConnection&) = default;
  ConfigureConnection& operator=(const ConfigureConnection&) = default;

 private:
  virtual bool ComputeIsOperationConnection(Interaction& interaction) const;

  enum class Answer { NotAsked, No, Yes };

  ConfigureConnectionType type_;
  ConfigureConnectionPurityStatus purity_ = ConfigureConnectionPurityStatusUndetermined;
  bool isUsedInKYMPropagation_ = false;
  bool isUsedInConfigurePropagation_ = false;
  bool isConnectedToAConfiguredEntity_ = false;
  bool isRedundant_ = false;
  bool isRigid_ = false;
  Answer isOperationConnection_ = Answer::NotAsked;
};

// Those that a store of their own keeps: offsets, coincident faces, blends.
class OldConfigureConnection : public ConfigureConnection {
 protected:
  using ConfigureConnection::ConfigureConnection;
};

// Those that the array of connections owns.
class NewConfigureConnection : public ConfigureConnection {
 public:
  virtual void CopyToArray(ConfigureConnectionArray& target) const = 0;

 protected:
  using ConfigureConnection::ConfigureConnection;
};

}  // namespace VOVERAD019
