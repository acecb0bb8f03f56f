#pragma once

#include <memory>
#include <set>
#include <vector>

#include "adaptors/kernel/QORBody.h"
#include "geometry/Dir.h"
#include "geometry/EntityClass.h"
#include "geometry/Vec.h"
#include "host/Enums.h"
#include "interaction/base/Orderings.h"

namespace VOVERAD019 {

class FoundRelationData;
class FoundRelationDataArray;
class Interaction;
class RelationFinderInfo;

// References that all stand in one relation to each other: they share a plane or an axis. The first member gives it.
// Members are all free, or all of one body.
class RelationClass {
 public:
  virtual ~RelationClass() = default;
  // Null for a type that makes no class.
  static std::unique_ptr<RelationClass> Create(Interaction* interaction, QOR::RelationType type, int level,
                                               const RefDefPair& coplaxisReference = {});

  // How a reference stands in the model. It is free in an instance, and when no body has it.
  struct Standing {
    bool isLive = false;
    bool isFree = false;
    QORBody body;
    QOR::ReferenceBehaviour behaviour = QOR::ReferenceBehaviourModelling;
  };
  static Standing GetStanding(Interaction* interaction, const RefDefPair& reference);
  static bool IsFreeReference(Interaction* interaction, const RefDefPair& reference, QORBody* body = nullptr);
  struct Definition {
    EntityClass geometry = EntityClass::None;
    Vec position;
    Dir direction;
  };
  static Definition GetReferenceGeometry(Interaction* interaction, const RefDefPair& reference);

  bool IsReferenceCompatible(const RefDefPair& reference, const Standing& standing) const;
  bool IsReferenceRelated(const RefDefPair& reference, const Standing& standing) const;
  void AddReference(const RefDefPair& reference);  // one that does not fit is left out
  bool ContainsReference(const RefDefPair& reference) const { return known_.contains(reference); }
  int GetReferenceCount() const { return static_cast<int>(members_.size()); }
  const std::vector<RefDefPair>& GetReferences() const { return members_; }
  QOR::RelationType GetRelationType() const { return type_; }
  const Definition& GetDefinition() const { return definition_; }

  // As what a member counts in the options of the find.
  virtual QOR::FindGeometryType GetFindGeometryType(int entity) const = 0;
  // Adds the fewest relations that tie all members together, as far as the options and the filter of the finder let
  // them. Answers how many.
  int GenerateMinimalRelationSet(RelationFinderInfo& info, FoundRelationDataArray& found);

 protected:
  RelationClass(Interaction* interaction, QOR::RelationType type, int level, const RefDefPair& coplaxisReference);

  virtual bool SharesGeometry(const Definition& reference) const = 0;
  // The plane or the axis that the first member gives. False when it gives none.
  virtual bool DefineBy(const Definition& first);

  Interaction* interaction_;
  const RefDefPair coplaxisReference_;  // none but in coplaxis classes
  Definition definition_;

 private:
  class SpanningTree;
  bool Register(const RefDefPair& reference, const Standing& standing);

  const QOR::RelationType type_;
  const int level_;
  std::vector<RefDefPair> members_;
  std::set<RefDefPair, RefDefPairLessThan> known_;
  std::set<Instance*, TaggedEntityPtrLessThan> instances_;  // of members
  QORBody body_;                                            // of all members; none when they are free
};

}  // namespace VOVERAD019
