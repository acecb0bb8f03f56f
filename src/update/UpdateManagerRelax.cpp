// Found data that over-defines the system is let go, and the configure begins anew.

#include <algorithm>
#include <limits>

#include "adaptors/kernel/BXUtils.h"
#include "configure/ConfigureManagerBase.h"
#include "configure/ConfigureManagerFactory.h"
#include "configure/ConfigureOptions.h"
#include "configure/ConfigureRuleArray.h"
#include "configure/behaviour/BehaviourGraph.h"
#include "diagnostics/UnitAccessData.h"
#include "host/Enums.h"
#include "host/Result.h"
#include "interaction/InteractionBase.h"
#include "interaction/NonPersistentObjectManager.h"
#include "interaction/Reference.h"
#include "modelling/operations/OperationsManager.h"
#include "relations/EquivalenceClass.h"
#include "relations/EquivalenceClassMemberAnalyser.h"
#include "relations/FoundData.h"
#include "relations/OverdefinedRegion.h"
#include "relations/Relation.h"
#include "relations/records/RelationTraits.h"
#include "sheetmetal/ProfileModelUtils.h"
#include "solver/Solver.h"
#include "solver/rules/SolverRules.h"
#include "update/RunningEdit.h"
#include "update/UpdateManager.h"
#include "update/intent/OverdefiningRelationsAndECs.h"

namespace VOVERAD019 {
namespace {

// Coincidence and tangency are judged by their geometry, since a T-junction or the tangency
// between a blend and its under must hold. Other types may go only if their traits let them hold
// for some of their members.
bool CanBeAutoRelaxed(const Relation& relation) {
  const QOR::RelationType type = relation.GetRelationType();
  if (type == QOR::RelationTypeCoincident) return !ProfileModelUtils::RelationIsTJunctionCoincident(relation);
  if (type == QOR::RelationTypeTangent) return !relation.IsTangentAtEdgeBetweenABlendAndItsUnder();
  return TraitsOf(type).CanHoldForSomeMembers();
}

// What a region can do without: of the lowest category, that which lies nearest to the edit.
class RegionRelaxer {
 public:
  // Finds the lowest rank among the candidates of all groups, so that Relax can then pick those
  // that share it. The arguments are kept by reference and must outlive the relaxer, and the
  // depths of the graph must be complete before this runs.
  RegionRelaxer(const OverdefinedRegionUnit& region, const BehaviourGraph& graph,
                const std::vector<TaggedEntity*>& operationObjects);

  // False when nothing could be relaxed; otherwise it is recorded.
  bool Relax(int pass, std::vector<OverdefinedRegionUnit>& relaxed) const;

 private:
  using Rank = std::pair<FoundCategory, int>;  // and depth
  // Stands for data that the graph gives no depth, and sorts behind every real depth of the same
  // category.
  static constexpr int kNoDepth = std::numeric_limits<int>::max();

  Rank GetRank(const FoundData& data) const;
  bool IsCandidate(const FoundData& data) const;
  static bool Relax(FoundData& data);

  const OverdefinedRegionUnit& region_;
  const BehaviourGraph& graph_;
  const std::vector<TaggedEntity*>& operationObjects_;
  // Stays empty when the region has no candidate, and Relax then returns false.
  std::optional<Rank> lowest_;
};

RegionRelaxer::RegionRelaxer(const OverdefinedRegionUnit& region, const BehaviourGraph& graph,
                             const std::vector<TaggedEntity*>& operationObjects)
    : region_(region), graph_(graph), operationObjects_(operationObjects) {
  for (const OverdefinedGroupUnit& group : region.groups) {
    for (const FoundData* const data : group.foundData) {
      // The first candidate is compared with itself through value_or, so no separate start value
      // is needed. Ranks compare by category and then by depth: of (2, 5), (2, 3) and (3, 1), the
      // lowest is (2, 3), although (3, 1) lies nearer to the edit.
      if (IsCandidate(*data)) lowest_ = std::min(lowest_.value_or(GetRank(*data)), GetRank(*data));
    }
  }
}

RegionRelaxer::Rank RegionRelaxer::GetRank(const FoundData& data) const {
  const int depth = graph_.GetDepth(data);
  // A negative depth means that there is none. Left as it is, -1 would sort ahead of depth 0 and
  // be relaxed first.
  return {data.GetCategoryCode(), depth < 0 ? kNoDepth : depth};
}

bool RegionRelaxer::IsCandidate(const FoundData& data) const {
  // Data on an object that the operations themselves act on is kept, because letting it go would
  // work against the edit that was asked for.
  const bool isEdited = data.GetQORObject() && std::ranges::count(operationObjects_, data.GetQORObject()) > 0;
  return data.GetCategoryCode() != FoundCategory::None && !isEdited && IsOfRelaxableKind(data);
}

// Everything that shares the lowest rank is let go together, not just the first found. Only data
// whose state was really changed is recorded, and groups left empty are dropped. The pass number
// is stored with each group, so that the record shows in which round it went.
bool RegionRelaxer::Relax(int pass, std::vector<OverdefinedRegionUnit>& relaxed) const {
  OverdefinedRegionUnit ofRegion;
  for (const OverdefinedGroupUnit& group : region_.groups) {
    OverdefinedGroupUnit ofGroup{{}, pass};
    for (FoundData* const data : group.foundData) {
      if (IsCandidate(*data) && GetRank(*data) == lowest_ && Relax(*data)) ofGroup.foundData.push_back(data);
    }
    if (!ofGroup.foundData.empty()) ofRegion.groups.push_back(std::move(ofGroup));
  }
  if (ofRegion.groups.empty()) return false;
  relaxed.push_back(std::move(ofRegion));
  return true;
}

// Members of a class leave the classes at the top. Other kinds stay as they are.
bool RegionRelaxer::Relax(FoundData& data) {
  // SetState returns zero on success, hence the negation; SetMemberState below is read in the same
  // way.
  if (data.GetFoundDataType() == QOR::FoundDataTypeRelation) return !data.SetState(QOR::FoundDataStateRelax);
  auto* const equivalenceClass = dynamic_cast<EquivalenceClass*>(data.GetQORObject());
  bool isRelaxed = false;
  if (!equivalenceClass) return false;
  // The members are those of the class that was found, but their state is set in the classes at
  // the top. Each object returned as a parent must itself be an equivalence class, since the cast
  // is used without a test.
  for (Object* const top : EquivalenceClassMemberAnalyser::GetTopLevelParents(equivalenceClass)) {
    FoundData* const ofTop = dynamic_cast<EquivalenceClass*>(top)->GetFoundData();
    for (Object* const member : ofTop ? data.GetMembers() : std::vector<Object*>()) {
      // One member let go is enough for the class to count as relaxed, even if others refuse.
      if (!ofTop->SetMemberState(member, QOR::FoundDataStateRelax)) isRelaxed = true;
    }
  }
  return isRelaxed;
}

// A member that leaves a class leaves all that speaks of the class.
class MemberRelaxer {
 public:
  // Refers to the list in the access data of the interaction, so the tags recorded here remain
  // after the relaxer is gone.
  explicit MemberRelaxer(Interaction& interaction)
      : affected_(BaseOf(interaction).GetUnitAccessData().foundDataAffectedByAutoRelax) {}

  // Relaxes the member in its own class, if that has found data, and records the tags of both. The
  // users are visited in either case, because a class above may have found data where this one has
  // none.
  void Relax(EquivalenceClass* equivalenceClass, Object* member) {
    if (equivalenceClass->GetFoundData()) {
      RelaxMember(*equivalenceClass->GetFoundData(), equivalenceClass, member);
      affected_.push_back(member->GetTag());
    }
    RelaxInUsers(equivalenceClass, member);
  }
  template <class Kind>
  void RelaxWhole(Kind* object) {
    if (!object->GetFoundData()) return;
    object->GetFoundData()->SetState(QOR::FoundDataStateRelax);
    affected_.push_back(object->GetTag());
  }
  // Relations of the class have nothing left to hold.
  void RelaxWithRelations(EquivalenceClass* equivalenceClass) {
    RelaxWhole(equivalenceClass);
    const Reference* const head = equivalenceClass->GetHeadReference();
    // A class without a head reference has no relations to visit, and the empty vector keeps the
    // loop valid.
    for (Relation* const relation : head ? head->GetRelations() : std::vector<Relation*>()) RelaxWhole(relation);
  }

 private:
  void RelaxMember(FoundData& data, const Object* owner, Object* member) {
    data.SetMemberState(member, QOR::FoundDataStateRelax);
    affected_.push_back(owner->GetTag());
  }
  // Climbs from class to class: each class that uses this one relaxes the member and is then
  // searched for its own users. The climb ends at classes that no other class uses, so the use of
  // classes must not form a cycle. A class reached along two ways is visited, and its tag
  // recorded, twice.
  void RelaxInUsers(const EquivalenceClass* equivalenceClass, Object* member) {
    for (Object* const user : equivalenceClass->GetUsingObjects()) {
      auto* const above = dynamic_cast<EquivalenceClass*>(user);
      if (!above) continue;
      if (above->GetFoundData()) RelaxMember(*above->GetFoundData(), above, member);
      RelaxInUsers(above, member);
    }
    const Reference* const head = equivalenceClass->GetHeadReference();
    // Relations are reached through the head reference, as users that are not classes were passed
    // over above.
    for (Relation* const relation : head ? head->GetRelations() : std::vector<Relation*>()) {
      if (relation->GetFoundData()) RelaxMember(*relation->GetFoundData(), relation, member);
    }
  }

  UnitAccessData::Entities& affected_;
};

}  // namespace

bool UpdateManager::ShouldPerformAutoRelax(ConfigureManagerBase&) const {
  if (BaseOf(interaction_)->GetConfigureOptions()->GetConfigureAutoRelaxMode() != QOR::AutoRelaxModeFoundOnly)
    return false;
  static const std::set<int> kFitTypes = {QOR::OperationTypeDragLinear, QOR::OperationTypeDragPlanar,
                                          QOR::OperationTypeDragRotate, QOR::OperationTypeChangeAndEvaluate,
                                          QOR::OperationTypeRelation,   QOR::OperationTypeEquivalenceClass};
  std::set<int> types;
  BaseOf(interaction_)->GetOperationsManager()->GetOperationTypes(types);
  const SolvedStatus status = edit_->solver->GetSolvedStatus();
  // Each operation type present must be among the fit ones, so {DragLinear, Relation} passes,
  // while one other type in the set rules relaxing out. The includes test needs both ranges
  // sorted, which std::set provides.
  return std::ranges::includes(kFitTypes, types) &&
         (status == SolvedStatus::NotSolved || status == SolvedStatus::OverDefined);
}

// Whether anything was found that can be let go. The library blames one condition for what contradicts, and any may be
// it: all are weighed against each other, and only what is declined then goes.
bool UpdateManager::PopulateUnsolvedRelationsAndECs(ConfigureManagerBase& manager) {
  // Starts afresh with only what is left open carried over, so that relations and rules from an
  // earlier call do not pile up.
  OverdefiningRelationsAndECs overdefining{.leftOpen = edit_->overdefining.leftOpen};
  const NonPersistentObjectManager& found = BaseOf(interaction_)->GetNonPersistentObjectManager();
  for (Relation* const relation : BaseOf(interaction_)->GetRelations()) {
    // Relations that the user gave are not created ones and so are not offered; only those made
    // for this edit, with found data and of a relaxable kind, are weighed.
    if (found.IsCreatedRelation(relation) && relation->GetFoundData() && CanBeAutoRelaxed(*relation)) {
      overdefining.unsolvedRelations.push_back(relation);
    }
  }
  for (EquivalenceClass* const equivalenceClass : BaseOf(interaction_)->GetEquivalenceClasses()) {
    if (equivalenceClass->GetFoundData()) overdefining.AddOverdefiningEC(*interaction_, equivalenceClass);
  }
  if (BaseOf(interaction_)->GetConfigureOptions()->GetOrthoLockingMode() ==
      QOR::OrthoLockingModeLocalXYZRelationshipBased) {
    for (const ConfigureRule& rule : manager.GetRules().GetRules()) {
      // In this mode the hard rules against rotation join the weighing too, as they can contradict
      // the relations just as well.
      if (rule.isHardRule && rule.GetType() == QOR::RuleTypeDoNotRotate) overdefining.relaxedRules.insert(rule);
    }
  }
  edit_->overdefining = std::move(overdefining);
  return !edit_->overdefining.IsEmpty();
}

// The same edit with a fresh solver. What relaxing has to say survives.
bool UpdateManager::ConfigureAgain(OperationsManager* operations, std::unique_ptr<ConfigureManagerBase>& manager,
                                   const std::vector<OverdefinedRegionUnit>& relaxed) {
  // Read before CreateSolver replaces the solver that knows it. The old manager is released first
  // as well, since it was set up to work with the state that is about to be renewed.
  const QOR::ConfigureAlgorithm algorithm = edit_->solver->GetConfigureAlgorithm();
  manager.reset();
  OverdefiningRelationsAndECs overdefining = std::move(edit_->overdefining);
  CreateSolver();
  edit_->overdefining = std::move(overdefining);
  edit_->overdefinedRegions = relaxed;
  if (operations) operations->ResetConfigure();
  QOR::ResultType unused{};
  const bool isPrepared =
      ConstructReplacementLookup(operations) && InitialiseProfileData(unused) && InitialiseSketchData(unused);
  // Made even when the preparation failed, so that the caller holds a manager afterwards and can
  // ask it for a result. Configure itself runs only after a successful preparation.
  manager = CreateConfigureManager(interaction_, this, operations, algorithm, &edit_->connections);
  state_ = State::Configuring;
  return isPrepared && manager->Configure();
}

bool UpdateManager::AutoRelaxOverdefinedRelationsAndECs(std::unique_ptr<ConfigureManagerBase>& manager,
                                                        bool isConfigured) {
  // With nothing to let go, the configure is not repeated and the earlier answer stands.
  if (!PopulateUnsolvedRelationsAndECs(*manager)) return isConfigured;
  isConfigured = ConfigureAgain(BaseOf(interaction_)->GetOperationsManager(), manager, {});
  // Asked only after the new configure, because what was declined is known only then. Members go
  // first, then whole classes with their relations, then single relations.
  const OverdefiningRelationsAndECs::Relaxed relaxed = edit_->overdefining.GetRelaxedECMembersAndECs(*interaction_);
  MemberRelaxer relaxer(*interaction_);
  for (const auto& [equivalenceClass, member] : relaxed.members) relaxer.Relax(equivalenceClass, member);
  for (EquivalenceClass* const equivalenceClass : relaxed.classes) relaxer.RelaxWithRelations(equivalenceClass);
  for (Relation* const relation : edit_->overdefining.GetRelaxedRelations()) relaxer.RelaxWhole(relation);
  return isConfigured;
}

// At most twice: what is over-defined then stays so.
bool UpdateManager::AutoRelaxOverdefinedSystem(OperationsManager* operations,
                                               std::unique_ptr<ConfigureManagerBase>& manager, bool isConfigured,
                                               QOR::ResultType& result) {
  constexpr int kPasses = 2;
  std::vector<TaggedEntity*> operationObjects;
  if (operations) operations->GetOperationObjects(operationObjects);
  std::vector<OverdefinedRegionUnit> relaxed, regions;
  for (int pass = 0; pass < kPasses; ++pass) {
    // The solver is fetched from the edit in each pass, because ConfigureAgain puts a new one in
    // its place. The same holds for the graph below, which is taken from the current manager.
    edit_->solver->BringSolutionUpToDate();
    regions.clear();
    edit_->solver->GetOverdefinedRegions(regions, nullptr);
    if (regions.empty()) return isConfigured;
    BehaviourGraph* const graph = BehaviourGraph::OfManager(*manager);
    if (!graph) return false;
    // RegionRelaxer ranks by these depths, so they are completed before the first region is looked
    // at.
    graph->CompleteGraphDepthsWithBFS();
    bool isAnyRelaxed = false;
    for (const OverdefinedRegionUnit& region : regions) {
      // The compound assignment does not short-circuit, so each region is relaxed even after an
      // earlier one has succeeded.
      isAnyRelaxed |= RegionRelaxer(region, *graph, operationObjects).Relax(pass, relaxed);
    }
    // In the first pass, finding nothing to relax is a failure, whatever the configure said. In
    // the second, the outcome of the first repeat is kept.
    if (!isAnyRelaxed) return pass > 0 && isConfigured;
    // The record grows over both passes: if the first lets go of something in one region and the
    // second in another, the second configure is given both.
    isConfigured = ConfigureAgain(operations, manager, relaxed);
    result = manager->GetConfigureResult();
    state_ = isConfigured ? State::Configured : State::ConfigureFailed;
  }
  return isConfigured;
}

}  // namespace VOVERAD019
