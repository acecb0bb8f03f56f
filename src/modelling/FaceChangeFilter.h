#pragma once

#include <map>
#include <set>
#include <vector>

#include "modelling/OperationPacket.h"

namespace VOVERAD019 {

class ConfigureConnectionArray;
class FaceGroups;
class Interaction;
class KYMOperationDataManager;
class UpdateManager;

// Several operations may compete for a face. One wins, and what depends on it follows. A patch is the only one that
// goes together with another.
class FaceChangeFilter {
 public:
  // What the faces are to each other.
  struct Surroundings {
    Interaction* interaction;
    UpdateManager* updateManager;  // null without an update
    ConfigureConnectionArray& connections;
    const FaceGroups& equivalentFaces;  // each with all that change as it does
    const FaceGroups& dependentFaces;   // each with those that depend on it
    KYMOperationDataManager& store;     // owns the operations
  };

  // One packet for each filter.
  FaceChangeFilter(const Surroundings& surroundings, const OperationPacket& packet);
  // Its operations, of bodies that are named anew. Each face owns what happens to it.
  OperationPacket FilterOperations();

 private:
  using Operations = std::vector<KYMFaceChangeOperationData*>;

  void GroupOperationsByFace(const OperationPacket& packet);
  void ProcessFaces(const std::vector<int>& faces);
  Operations ChooseOperations(const Operations& candidates, int face) const;
  bool IsCircular(int face, const KYMFaceChangeOperationData& operation) const;
  std::set<int> GetAllOffsetReferenceEntitiesOfSeedRecursively(int face) const;
  std::set<int> GetEquivalentFaces(int face) const;  // without itself
  void ProcessEquivalentFaces(int seed, KYMFaceChangeOperationData* seedOperation);
  KYMFaceChangeOperationData* FollowSeed(int face, const Operations& own, int seed,
                                         KYMFaceChangeOperationData* seedOperation);
  void ProcessDependentFaces(const std::set<int>& faces);
  void ProcessDependentFace(int face);
  bool ProcessShellSides(const std::set<int>& laidFaces, std::vector<int>& faces);
  void AddFilteredOperation(int face, KYMFaceChangeOperationData* operation);

  const Surroundings around_;
  std::vector<int> faces_;  // in the order of the packet
  std::map<int, Operations> operations_;
  std::set<int> decided_;
  std::set<const KYMFaceChangeOperationData*> kept_;  // by any face
  std::map<int, std::set<int>> offsetReferences_;     // of each face
  OperationPacket filtered_;
};

}  // namespace VOVERAD019
