#pragma once

#include <map>
#include <optional>
#include <vector>

#include "interaction/base/Orderings.h"
#include "modelling/operations/Operation.h"

namespace VOVERAD019 {

class EqualDistanceNode;
class EqualDistanceValue;

// Adds a relation, changes the value that relations share, or solves what there is anew.
class RelationOperation : public Operation {
 public:
  using Values = std::map<Relation*, double, TaggedEntityPtrLessThan>;

  explicit RelationOperation(Interaction* interaction);
  RelationOperation(Interaction* interaction, Relation* newRelation);
  RelationOperation(Interaction* interaction, Relation* relation, double value);
  // Those whose value is another one than that of the first take the opposite of the common value.
  RelationOperation(Interaction* interaction, const std::vector<Relation*>& relations);

  QOR::OperationType GetType() const override;
  void AddSolverData(Solver& solver, bool allSuitMultipleRigidGroups) override;
  bool HasValidRigidGroups() const override;
  bool IsSuitableForMultipleRigidGroups(std::vector<std::vector<ReferenceBase*>>& groups) override;
  void ResetConfigure() override;
  void SetupForSolve(Solver& solver) override;
  void SetNodesForBetweenStatusCheck(Solver& solver) override;

  void GetSeedData(RefDefPairs& seeds) override;
  std::vector<RefDefPairs> GetAnchors() const override;
  void GetRDPsWithOperationRigidity(RefDefPairSet& pairs) override;
  void GetBlendsForRadiusChangeBehaviourControl(std::vector<int>& blends) override;
  void GetPlatesChangingRadius(std::set<int>& plates) override;
  QOR::StepFaceType GetStepFaceType() const override;
  bool AddTiedFaceChanges(FaceChanger& changer) override;

  Relation* GetNewRelation() const { return newRelation_; }
  const Values& GetRelationsAndValues() const { return values_; }  // those that it changes
  std::vector<Relation*> GetRelations() const;                     // the new one, or those that it changes
  bool HasRelation(const Relation* relation) const;
  bool IsAboutDirections() const;  // of those relations, or of any that does not hold where it solves all
  bool SetRelationValue(Relation* relation, double value);  // false when it does not change that relation
  double GetAppliedValue(Relation& relation) const;         // of one that it changes
  void ApplyRelationValues();                               // writes them into the relations
  bool AreEndsKept() const override;
  void GetRelationSeeds(RefDefPairs& seeds) const;

 private:
  friend class OperationTester;

  void AddRelationChangeData(Solver& solver);
  void ResizeRepeatedBlends(FaceChanger& changer) const;
  void MakeMultipleRigidGroups(Solver& solver, const std::vector<std::vector<ReferenceBase*>>& groups);
  // The first reference of each changed radius, where it is a cylinder.
  std::vector<RefDefPair> GetCylindersOfRadii() const;

  Relation* const newRelation_ = nullptr;
  Values values_;
  mutable std::optional<bool> isAboutDirections_;            // once asked
  std::map<Relation*, int, TaggedEntityPtrLessThan> signs_;  // of each value against the common one
  bool needsRigidGroup_ = false;                             // under adaptive lift
  EqualDistanceNode* sharedDistance_ = nullptr;              // the solver's, like its value
  EqualDistanceValue* sharedValue_ = nullptr;
};

}  // namespace VOVERAD019
