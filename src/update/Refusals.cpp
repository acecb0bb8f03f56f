/*
 * Turns a failed solve or configure into a Refusal: a reason in words, the names of the conditions
 * involved and the entities they touch. WhyNotSolved and WhyNotConfigured gather the blamed nodes
 * from the library and pass them to RefusedBySolver, which looks for the relations, classes and
 * rules that own them. RefusedFor skips that search, as its caller already knows the broken
 * objects. The Blame overloads write each finding into the same Refusal.
 */
#include "update/Refusals.h"

#include <algorithm>
#include <set>

#include "common/Lists.h"
#include "features/ModelDataCache.h"
#include "host/EnumNames.h"
#include "interaction/InteractionBase.h"
#include "interaction/base/ReferenceBase.h"
#include "relations/EquivalenceClass.h"
#include "relations/Relation.h"
#include "solver/Solver.h"
#include "solver/SolverEquivalenceClass.h"
#include "solver/SolverRelation.h"
#include "solver/dimsys/Bond.h"
#include "solver/dimsys/DimSys.h"
#include "solver/geometry/Geometry.h"
#include "solver/rules/SolverRules.h"

namespace VOVERAD019 {
namespace {

// There is no default here, so a compiler can warn when a new status has no case. Statuses that
// say nothing of the cause fall through to the general words at the end.
const char* ReasonOf(SolvedStatus status) {
  switch (status) {
    case SolvedStatus::Solved:
    case SolvedStatus::NotSolved:
      break;
    case SolvedStatus::OverDefined:
      return "what must hold leaves no room for the edit";
    case SolvedStatus::NotConsistent:
      return "not all that must hold can hold at once";
    case SolvedStatus::NotChanged:
      return "a geometry has no place";
    case SolvedStatus::ValueCollapsed:
      return "a length or an angle would vanish";
    case SolvedStatus::Refused:
      return "what is dragged cannot move so";
    case SolvedStatus::BetweenFixed:
      return "a value is asked between geometries that cannot move";
    case SolvedStatus::Aborted:
      return "the host has stopped it";
  }
  return "there is no solution";
}

const char* ReasonOf(DimSysConfigureResult result) {
  switch (result) {
    case DimSysConfigureResultFailedOverDefined:
      return "what must hold leaves no room for the edit";
    case DimSysConfigureResultFailedNoSolution:
    case DimSysConfigureResultFailedNotConsistent:
      return "not all that must hold can hold at once";
    case DimSysConfigureResultNoDrivingDimension:
    case DimSysConfigureResultFailedCouldNotBeExcited:
      return "what is to move is held";
    case DimSysConfigureResultAborted:
      return "the host has stopped it";
    // Results without words of their own end here, including any added later.
    default:
      return "what the edit reaches cannot be configured";
  }
}

using Nodes = std::set<const Node*, NodePtrLessThan>;

// What does not hold stands behind the reason, by its type and its tag, if it has one.
void Blame(Refusal& refusal, const std::string& name, const std::vector<int>& entities) {
  // The colon tells whether a name has been added before. "there is no solution" becomes "there is
  // no solution: A 12" and then "there is no solution: A 12, B 7". A reason passed in should
  // therefore hold no colon, or its first name would follow a comma.
  refusal.reason += (refusal.reason.find(':') == std::string::npos ? ": " : ", ") + name;
  refusal.entities.insert(refusal.entities.end(), entities.begin(), entities.end());
}

void Blame(Refusal& refusal, const Relation& relation) {
  std::vector<int> ends;
  for (const ReferenceBase* const end : relation.GetReferences()) ends.push_back(end->GetEntityTag());
  // The brackets join the space and the tag into a string first. Were the type name a plain char
  // pointer, adding the space to it directly would move the pointer instead of joining text.
  Blame(refusal, QOR::RelationTypeToString(relation.GetRelationType()) + (' ' + std::to_string(relation.GetTag())),
        ends);
}

void Blame(Refusal& refusal, const EquivalenceClass& shared) {
  std::vector<int> members;
  for (const RefDefPair& member : shared.GetAllReferences()) members.push_back(member.entity);
  Blame(refusal, QOR::EquivalenceClassTypeToString(shared.GetClassType()) + (' ' + std::to_string(shared.GetTag())),
        members);
}

// A blamed geometry gives its own entity, a blamed bond those of the geometries it ties. The set
// drops repeats and sorts the tags.
std::vector<int> GetEntitiesOf(const Nodes& blamed) {
  std::set<int> entities;
  const auto add = [&entities](const Node* node) {
    if (const auto* const geometry = dynamic_cast<const Geometry*>(node)) entities.insert(geometry->GetEntityTag());
  };
  for (const Node* const node : blamed) {
    add(node);
    if (const auto* const bond = dynamic_cast<const Bond*>(node)) std::ranges::for_each(bond->GetGeoms(), add);
  }
  // Tag 0 names no entity of the model.
  entities.erase(0);
  return {entities.begin(), entities.end()};
}

Refusal RefusedBySolver(const Solver& solver, const Nodes& blamed, const char* reason) {
  Refusal refusal{"solver", reason, {}};
  // With nothing to blame, the reason stands alone and names no entities.
  if (blamed.empty()) return refusal;
  const auto isBlamed = [&blamed](const Node* node) { return node && blamed.contains(node); };
  // What is fixed or rigid has no bond: its geometry does not move, or not alone.
  const auto isHeld = [&](const ReferenceBase* end) {
    return isBlamed(solver.FindGeometry(end->GetRefDefPair(), false));
  };
  for (const Relation* const relation : BaseOf(solver.GetInteraction())->GetRelations()) {
    const SolverRelation* const solved = solver.GetSolverRelation(relation);
    const bool isOfGeometry = IsOneOf(relation->GetRelationType(), {QOR::RelationTypeFixed, QOR::RelationTypeRigid});
    // One blamed bond or end is enough, so a relation with several of them is still named once.
    if ((solved && std::ranges::any_of(solved->GetBonds(), isBlamed)) ||
        (isOfGeometry && std::ranges::any_of(relation->GetReferences(), isHeld))) {
      Blame(refusal, *relation);
    }
  }
  for (const auto& [shared, solved] : solver.GetSolverEquivalenceClasses()) {
    if (std::ranges::any_of(solved->GetBonds(), isBlamed)) Blame(refusal, *shared);
  }
  for (const auto& [rule, solved] : solver.Rules().GetSolverRules()) {
    // A rule without a hard bond gives null here, which isBlamed answers with false.
    if (!isBlamed(solved->GetHardRuleBond())) continue;
    std::vector<int> entities;
    for (const auto& [pair, subtype] : rule.GetRefDefPairs()) entities.push_back(pair.entity);
    // Rules are named by type alone, without a tag.
    Blame(refusal, QOR::RuleTypeToString(rule.GetType()), entities);
  }
  // The search stops here once a relation, class or rule has given entities; what follows would
  // only repeat their geometry.
  if (!refusal.entities.empty()) return refusal;

  // What follows from the model itself.
  refusal.entities = GetEntitiesOf(blamed);
  const auto isBlend = [&](int entity) { return BaseOf(solver.GetInteraction())->Model()->EntityIsBlend(entity); };
  // The check for empty is needed because all_of is true for an empty list, which would put the
  // blame on a blend that is not there. The new reason replaces the one from the status.
  if (!refusal.entities.empty() && std::ranges::all_of(refusal.entities, isBlend)) {
    refusal.reason = "a blend lies where the faces on which it rests take it: only its radius can change";
  }
  return refusal;
}

}  // namespace

// The reason is kept as given when the list is empty, and objects that are neither relation nor
// class add nothing.
Refusal RefusedFor(const std::vector<const Object*>& broken, const std::string& reason) {
  Refusal refusal{"relation", reason, {}};
  for (const Object* const object : broken) {
    if (const auto* const relation = dynamic_cast<const Relation*>(object)) Blame(refusal, *relation);
    if (const auto* const shared = dynamic_cast<const EquivalenceClass*>(object)) Blame(refusal, *shared);
  }
  return refusal;
}

// The library knows for each part of the system that has failed which condition stayed furthest from holding, and with
// which others it cannot hold.
Refusal WhyNotSolved(const Solver& solver) {
  const DimSys& library = solver.GetDimSys();
  Nodes blamed;
  // The library fills in the count. While it stays 0 nothing is blamed, and the refusal carries
  // just the words for the solver's status.
  int count = 0;
  library.GetOverdefinedRegions(count);
  for (int i = 0; i < count; ++i) {
    for (const DimSysPieceData& piece : library.GetOverdefinedRegion(i, nullptr)) blamed.insert(piece.nodes[0]);
  }
  return RefusedBySolver(solver, blamed, ReasonOf(solver.GetSolvedStatus()));
}

Refusal WhyNotConfigured(const Solver& solver) {
  const std::vector<DimSysConfigureFailure> failures = solver.GetDimSys().GetConfigureFailures();
  // Without failures of the configure itself, the solver's own status and regions have to explain
  // the refusal.
  if (failures.empty()) return WhyNotSolved(solver);
  Nodes blamed;
  for (const DimSysConfigureFailure& failure : failures) blamed.insert(failure.node);
  // All failures give nodes to blame, but the words come from the first one.
  return RefusedBySolver(solver, blamed, ReasonOf(failures.front().result));
}

}  // namespace VOVERAD019
