#pragma once

#include <map>
#include <optional>
#include <set>
#include <vector>

#include "interaction/base/Orderings.h"
#include "modelling/FaceChanger.h"

namespace VOVERAD019 {

class EquivalenceClass;
class Reference;
class Relation;

// Of the reference, and of the classes that it is a member of.
std::vector<Relation*> GetRelationsWithThoseOfClasses(const Interaction& interaction, const Reference& reference);

// Edges of profiles and sketches pass on how they change: to those that keep a distance from them, that mirror them or
// are the same. The changes so found join those of the solve. An edge that was swept for the update stands there under
// its face.
class WireChangeWalk {
 public:
  using Changes = FaceChanger::Changes;

  // The operations are those that are known already. The other changes, which may be null, are of free geometry.
  WireChangeWalk(FaceChanger& changer, Changes& changes, const Changes* otherChanges,
                 const std::vector<FaceOperation>& operations);
  void Run();

 private:
  using Pairs = std::vector<RefDefPair>;

  void CollectOperationTransforms(const std::vector<FaceOperation>& operations);
  std::set<int> CollectChangedEdges() const;
  int FindWireEdge(int entity) const;  // that the entity is or was swept from, 0 for none
  std::optional<GeometryChangeForUpdate> FindChange(int edge) const;

  void Follow(const RefDefPair& pair);
  bool IsFollowed(const Relation* relation, const Reference& reference) const;
  void FollowRelation(const Relation& relation, const Reference& reference, const GeometryChangeForUpdate& change);
  std::optional<GeometryChangeForUpdate> Mirror(const Relation& relation, const GeometryChangeForUpdate& change) const;
  void FollowClass(const Reference& reference, GeometryChangeForUpdate& change);
  void PassOn(const RefDefPair& member, const GeometryChangeForUpdate& change);

  Interaction& interaction_;
  UpdateManager& updateManager_;
  ConfigureConnectionArray& connections_;
  Changes& changes_;
  const Changes* otherChanges_;
  std::map<int, KernelMatrix> operationTransforms_;
  std::set<const TaggedEntity*, TaggedEntityPtrLessThan> editedObjects_;
  std::set<RefDefPair, RefDefPairLessThan> visited_;
  std::set<EquivalenceClass*, TaggedEntityPtrLessThan> visitedClasses_;
  Pairs next_;
};

}  // namespace VOVERAD019
