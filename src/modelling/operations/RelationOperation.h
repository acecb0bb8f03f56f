#pragma once

#include <map>
#include <vector>

#include "interaction/base/Orderings.h"
#include "modelling/operations/Operation.h"

namespace VOVERAD019 {

// Adds a relation, changes the value that relations share, or solves what there is anew.
class RelationOperation : public Operation {
 public:
  explicit RelationOperation(Interaction* interaction);
  RelationOperation(Interaction* interaction, Relation* newRelation);
  RelationOperation(Interaction* interaction, Relation* relation, double value);
  RelationOperation(Interaction* interaction, const std::vector<Relation*>& relations);
  ~RelationOperation() override;

  QOR::OperationType GetType() const override;
  void GetSeedData(RefDefPairs& seeds) override;
  using Values = std::map<Relation*, double, TaggedEntityPtrLessThan>;

  Relation* GetNewRelation() const { return newRelation_; }
  const Values& GetRelationsAndValues() const { return values_; }  // those that it changes
  bool HasRelation(const Relation* relation) const;
  bool SetRelationValue(Relation* relation, double value);  // false when it does not change that relation
  void ApplyRelationValues();                               // writes them into the relations
  void GetRelationSeeds(RefDefPairs& seeds) const;

 private:
  Relation* newRelation_ = nullptr;
  Values values_;
};

}  // namespace VOVERAD019
