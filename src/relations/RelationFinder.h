#pragma once

#include <map>
#include <set>

#include "host/Names.h"
#include "interaction/base/Orderings.h"

namespace VOVERAD019 {

class Interaction;
class Relation;
class RelationFinderInputData;
class SnapshotXMLIO;
class VirtualVertex;

// Finds relations class by class, and remembers what its runs found and made. The interaction owns the objects; every
// change of the records is reported as a change of the interaction, whose undo copy holds a copy of the finder.
class RelationFinder {
 public:
  using FoundRelations = std::map<Relation*, int, TaggedEntityPtrLessThan>;  // with the level of the find, from 1

  RelationFinder();
  ~RelationFinder();
  RelationFinder(const RelationFinder&);
  RelationFinder& operator=(const RelationFinder&);

  void SetInteraction(Interaction* interaction) { interaction_ = interaction; }

  void AddCreatedRelation(Relation* relation);
  void AddFoundRelation(Relation* relation, int level);
  const FoundRelations& GetFoundRelations() const { return foundRelations_; }
  int GetFoundRelationLevel(Relation* relation, QOR::ResultType* result) const;
  bool IsFoundRelation(Relation* relation) const;
  bool IsCreatedVirtualVertex(VirtualVertex* vertex) const;
  bool IsFoundVirtualVertex(VirtualVertex* vertex) const;
  void ForgetRelation(Relation* relation);
  void ForgetVirtualVertex(VirtualVertex* vertex);
  void ClearFoundRelations();
  void ClearFoundVirtualVertices();
  void Clear(bool destroyCreated);

  QOR::ResultType FindRelations(RelationFinderInputData& vary, RelationFinderInputData& environment);
  QOR::ResultType FindGeometricRelations(RelationFinderInputData& vary, RelationFinderInputData& environment);
  int QORFindRelations();
  void SetupFoundRelations();

  bool Compare(const RelationFinder* other, int mode) const;
  bool DoIO(SnapshotXMLIO& io);

 private:
  void NotifyModified();
  bool DoIOFoundRelations(SnapshotXMLIO& io);

  Interaction* interaction_ = nullptr;
  std::set<Relation*, TaggedEntityPtrLessThan> createdRelations_;
  std::set<VirtualVertex*, TaggedEntityPtrLessThan> createdVertices_;
  std::set<VirtualVertex*, TaggedEntityPtrLessThan> foundVertices_;  // also those that were there before
  FoundRelations foundRelations_;
};

}  // namespace VOVERAD019
