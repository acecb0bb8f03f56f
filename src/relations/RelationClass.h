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

class FoundRelationDataArray;
class Interaction;
class RelationFinderInfo;

// References that all stand in one relation to each other: they share a plane or an axis. The first member gives it.
// Members are all free, or all of one body.
class RelationClass {
 public:
  // A reference with what decides where it belongs. It is free in an instance, and when no body has it.
  struct Candidate {
    Candidate(Interaction* interaction, const RefDefPair& pair);

    RefDefPair pair;
    bool isLive = false;
    QORBody body;  // null when it is free
    QOR::ReferenceBehaviour behaviour = QOR::ReferenceBehaviourModelling;
    EntityClass geometry = EntityClass::None;
    Vec position;
    Dir direction;  // a normal or an axis
  };

  virtual ~RelationClass() = default;
  // Null for a type that makes no class. Only a coplaxis class has a reference, whose axis all its planes hold.
  static std::unique_ptr<RelationClass> Create(Interaction* interaction, QOR::RelationType type, int level,
                                               const RefDefPair& coplaxisReference = {});

  bool IsReferenceCompatible(const Candidate& candidate) const;
  bool IsReferenceRelated(const Candidate& candidate) const;
  void AddReference(const Candidate& candidate);  // one that does not fit is left out
  bool ContainsReference(const RefDefPair& pair) const { return known_.contains(pair); }
  int GetReferenceCount() const { return static_cast<int>(members_.size()); }
  const std::vector<RefDefPair>& GetReferences() const { return members_; }
  QOR::RelationType GetRelationType() const { return type_; }
  const Vec& GetPosition() const { return position_; }
  const Dir& GetDirection() const { return direction_; }

  // Adds the fewest relations that tie the members together, as far as the options and the filter of the finder let
  // them. Answers how many.
  int GenerateMinimalRelationSet(RelationFinderInfo& info, FoundRelationDataArray& found) const;

 protected:
  RelationClass(Interaction* interaction, QOR::RelationType type, int level, const RefDefPair& coplaxisReference = {});

  virtual bool SharesGeometry(const Candidate& candidate) const = 0;
  virtual bool DefineBy(const Candidate& first);  // false when it gives no plane or axis
  // As what a member counts in the options of the find.
  virtual QOR::FindRelationType GetFindRelationType() const = 0;
  virtual QOR::FindGeometryType GetFindGeometryType(int entity) const = 0;
  // How two members stand in a relation: no other is needed between them, or none is possible, or one in this order.
  enum class Tie { Implied, Impossible, Forward, Backward };
  virtual Tie GetTie(const RefDefPair& a, const RefDefPair& b) const;

  Interaction* interaction_;
  const RefDefPair coplaxisReference_;
  Vec position_;
  Dir direction_;

 private:
  std::vector<RefDefPair> GetOrderedMembers(const RelationFinderInfo& info) const;
  bool IsWantedBetween(QOR::FindGeometryType a, QOR::FindGeometryType b) const;

  struct Search;
  bool Join(const RefDefPair& a, const RefDefPair& b, Search& search) const;

  const QOR::RelationType type_;
  const int level_;
  std::vector<RefDefPair> members_;
  std::set<RefDefPair, RefDefPairLessThan> known_;
  std::set<Instance*, TaggedEntityPtrLessThan> instances_;  // of members
  QORBody body_;                                            // of all members; none when they are free
};

}  // namespace VOVERAD019
