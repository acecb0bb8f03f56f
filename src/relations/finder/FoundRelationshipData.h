#pragma once

#include <map>
#include <set>
#include <vector>

#include "common/CopyOnWrite.h"
#include "geometry/CanonicalPlane.h"
#include "geometry/ValueOrderings.h"
#include "host/Enums.h"
#include "interaction/base/Orderings.h"
#include "relations/finder/FindRelationshipTypes.h"
#include "solver/geometry/GeometryData.h"

namespace VOVERAD019 {

class FoundRelationship;
class OffsetEntityGroup;
class SymmetryChain;

// The planes through the axes of two entities that were searched already.
struct CoplaxisPlaneRecord {
  std::vector<CanonicalPlane> planes;
  bool areParallel = false;  // otherwise there is one plane at most
};

// What the finder knows of one entity: its geometry, what was found for it, and which searches are complete, so that
// none is done twice. The cache owns it and what it lists.
class FoundRelationshipData {
 public:
  using Type = QOR::GeometricFindRelationshipType;

  explicit FoundRelationshipData(const RefDefPair& pair) : geometry_(pair) {}

  const GeometryData& GetGeometryData() const { return geometry_; }

  const std::vector<FoundRelationship*>& GetFoundRelationships() const { return foundRelationships_; }
  std::vector<FoundRelationship*> GetFoundRelationships(Type type) const;
  // The class that it is in, once all of its members are known; null where it is in several or none.
  const FoundRelationship* GetCompleteClass(Type type) const;
  void AddFoundRelationship(FoundRelationship* relationship);  // once for all members that are this entity
  const std::vector<FoundRelationship*>& GetRejectedRelationships() const { return rare_->rejectedRelationships; }
  void AddRejectedRelationship(FoundRelationship* relationship) {
    rare_.Edit().rejectedRelationships.push_back(relationship);
  }

  // Searches that are complete. For what lies on planes and axes, the centre, axis and plane of a torus or a circle are
  // searched one by one, for directions one by one or at once.
  const FindRelationshipTypes& GetCompletedRelationshipTypes() const { return completedTypes_; }
  void AddCompletedRelationshipTypes(const FindRelationshipTypes& types) { completedTypes_ |= types; }
  void SetRelationshipTypeCompleted(Type type, GeometrySubtype subtype = GeometrySubtype::Whole);
  bool IsRelationshipTypeCompleted(Type type, GeometrySubtype subtype = GeometrySubtype::Whole) const;

  // Classes that it is alone in, and that nobody has asked for yet.
  bool IsClassWaiting(Type type) const { return waitingClasses_.test(type); }
  void SetClassWaiting(Type type, bool isWaiting) { waitingClasses_.set(type, isWaiting); }

  // Searches that are complete with one partner, or in one direction.
  void AddCompletedSymmetryPartner(const RefDefPair& partner) { rare_.Edit().symmetryPartners.insert(partner); }
  bool IsSymmetryPartnerCompleted(const RefDefPair& partner) const;
  void AddCompletedSameProjectionDirection(const Dir& direction) {
    rare_.Edit().sameProjectionDirections.insert(direction);
  }
  bool IsSameProjectionDirectionCompleted(const Dir& direction) const;
  std::size_t GetCompletedSameProjectionDirectionCount() const { return rare_->sameProjectionDirections.size(); }
  void AddCoplaxisPlanes(const GeometryData& plane, const std::vector<RefDefPair>& partners);
  // The planes that were searched, when only some were, are in the record.
  bool IsCoplaxisCompletedWith(const RefDefPair& partner, const CoplaxisPlaneRecord** record = nullptr) const;

  OffsetEntityGroup* GetOffsetEntityGroup() const { return rare_->offsetEntityGroup; }
  void SetOffsetEntityGroup(OffsetEntityGroup* group) { rare_.Edit().offsetEntityGroup = group; }
  SymmetryChain* GetSymmetryChain() const { return rare_->symmetryChain; }
  void SetSymmetryChain(SymmetryChain* chain) { rare_.Edit().symmetryChain = chain; }

 private:
  // What few entities have.
  struct Rare {
    std::vector<FoundRelationship*> rejectedRelationships;
    OffsetEntityGroup* offsetEntityGroup = nullptr;
    SymmetryChain* symmetryChain = nullptr;
    // Searches that are complete in part.
    std::map<Type, std::set<GeometrySubtype>> subtypes;
    std::set<RefDefPair, RefDefPairLessThan> symmetryPartners;
    std::set<Dir, DirLessThan> sameProjectionDirections;
    std::map<RefDefPair, CoplaxisPlaneRecord, RefDefPairLessThan> coplaxisPlanes;
  };

  GeometryData geometry_;
  std::vector<FoundRelationship*> foundRelationships_;  // type by type, each in the order of finding
  FindRelationshipTypes completedTypes_;
  FindRelationshipTypes waitingClasses_;
  CopyOnWrite<Rare> rare_;
};

}  // namespace VOVERAD019
