/*
 * Turns a failed configure or solve, or a result code, into a Refusal: where it arose, a sentence
 * with the reason, and the entities concerned. WhyNotSolved and WhyNotConfigured collect the
 * solver nodes that contradict each other and hand them to RefusedBySolver, which looks for the
 * relations, classes and rules behind them. Each find goes through Blame, which lengthens the
 * reason, so an unchanged reason tells the callers that nothing has been named yet and that they
 * should search further. The solver must still be in its failed state, as its nodes and statuses
 * are read here.
 */
#include "update/intent/Refusals.h"

#include <algorithm>
#include <set>

#include "adaptors/toolkit/KYMUtils.h"
#include "common/Lists.h"
#include "features/ModelDataCache.h"
#include "features/patterns/Pattern.h"
#include "host/EnumNames.h"
#include "host/Result.h"
#include "interaction/InteractionBase.h"
#include "interaction/base/Orderings.h"
#include "interaction/base/RefDefPairHash.h"
#include "interaction/base/ReferenceBase.h"
#include "modelling/operations/OperationsManager.h"
#include "relations/EquivalenceClass.h"
#include "relations/Relation.h"
#include "sheetmetal/WrapCut.h"
#include "solver/Solver.h"
#include "solver/SolverEquivalenceClass.h"
#include "solver/SolverRelation.h"
#include "solver/dimsys/Bond.h"
#include "solver/dimsys/DimSys.h"
#include "solver/geometry/Geometry.h"
#include "solver/nodes/Set.h"
#include "solver/rules/SolverRules.h"

namespace VOVERAD019 {
namespace {

// There is no default case, so that a compiler with that warning on points to a status added
// later. Solved and NotSolved share the general sentence at the end.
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
      return "a relation asks its ends for a move that they cannot make";
    case SolvedStatus::Aborted:
      return "the host has stopped it";
  }
  return "there is no solution";
}

// Several results share the wording of the solver statuses above, so the host reads the same
// sentence whichever stage has failed.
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
    default:
      return "what the edit reaches cannot be configured";
  }
}

using Nodes = std::set<const Node*, NodePtrLessThan>;

// What does not hold stands behind the reason, by its type and its tag, if it has one.
void Blame(Refusal& refusal, const std::string& name, const std::vector<int>& entities) {
  // The first name follows a colon and later ones a comma: "there is no solution" becomes "there
  // is no solution: A 12, B 15". The test looks for any colon, so a reason to which names are
  // added should not bring one of its own.
  refusal.reason += (refusal.reason.find(':') == std::string::npos ? ": " : ", ") + name;
  refusal.entities.insert(refusal.entities.end(), entities.begin(), entities.end());
}

void Blame(Refusal& refusal, const Relation& relation) {
  std::vector<int> ends;
  for (const ReferenceBase* const end : relation.GetReferences()) ends.push_back(end->GetEntityTag());
  // The brackets join the space to the number first. Added straight to a plain character pointer,
  // the space would move the pointer instead of adding text.
  Blame(refusal, QOR::RelationTypeToString(relation.GetRelationType()) + (' ' + std::to_string(relation.GetTag())),
        ends);
}

void Blame(Refusal& refusal, const EquivalenceClass& shared) {
  std::vector<int> members;
  for (const RefDefPair& member : shared.GetAllReferences()) members.push_back(member.entity);
  Blame(refusal, QOR::EquivalenceClassTypeToString(shared.GetClassType()) + (' ' + std::to_string(shared.GetTag())),
        members);
}

// No entities are added for a pattern, nor for a rigid feature below. BlameKeepers relies on this,
// as it goes on reading the failing entities while it names keepers.
void Blame(Refusal& refusal, const Pattern& pattern) {
  Blame(refusal, QOR::EnumToName(pattern.GetType()) + (' ' + std::to_string(pattern.GetTag())), {});
}

void BlameRigidFeature(Refusal& refusal, int feature) {
  Blame(refusal, QOR::EnumToName(QOR::FeatureTypeRigid) + (' ' + std::to_string(feature)), {});
}

// A bond is no geometry itself, so its entities come from the geometries that it ties. The set
// drops duplicates and sorts by tag.
std::vector<int> GetEntitiesOf(const Nodes& blamed) {
  std::set<int> entities;
  const auto add = [&entities](const Node* node) {
    if (const auto* const geometry = dynamic_cast<const Geometry*>(node)) entities.insert(geometry->GetEntityTag());
  };
  for (const Node* const node : blamed) {
    add(node);
    if (const auto* const bond = dynamic_cast<const Bond*>(node)) std::ranges::for_each(bond->GetGeoms(), add);
  }
  // Geometry without an entity gives 0, which would mean nothing to the host.
  entities.erase(0);
  return {entities.begin(), entities.end()};
}

// What some nodes stand for, and what moves with that.
std::vector<RefDefPair> GetPairsOf(const Nodes& nodes) {
  std::vector<RefDefPair> pairs;
  const auto add = [&pairs](const Node* node) {
    if (const auto* const geometry = dynamic_cast<const Geometry*>(node)) pairs.push_back(geometry->GetRefDefPair());
  };
  for (const Node* const node : nodes) {
    const auto* const bond = dynamic_cast<const Bond*>(node);
    if (!bond) continue;
    for (const GeometryBase* const geometry : bond->GetGeoms()) {
      add(geometry);
      // Everything in the same set counts, as what holds one geometry of the set holds the others
      // too.
      if (const Set* const set = geometry->GetSet()) std::ranges::for_each(set->GetGeometry(), add);
    }
  }
  return pairs;
}

// The relations that lead from something to what the host has fixed, by the shortest way; else those that it stands in.
std::vector<const Relation*> FindHolding(const Solver& solver, const std::vector<RefDefPair>& pairs) {
  LookUpByPair<std::vector<const Relation*>> relationsAt;
  for (const Relation* const relation : BaseOf(solver.GetInteraction())->GetRelations()) {
    // Relations that the solver does not know cannot hold anything back. Fixed ones are let
    // through regardless, since they are where the search ends.
    if (relation->GetRelationType() != QOR::RelationTypeFixed && !solver.GetSolverRelation(relation)) continue;
    for (const ReferenceBase* const end : relation->GetReferences())
      relationsAt[end->GetRefDefPair()].push_back(relation);
  }
  struct Step {
    const Relation* relation;
    int before;  // the step that led there; -1 for the first
  };
  std::vector<Step> steps;
  std::vector<std::pair<RefDefPair, int>> reached;  // with the step that led there
  std::set<const Relation*, TaggedEntityPtrLessThan> seen;
  PairLookUp known(pairs.begin(), pairs.end());
  for (const RefDefPair& pair : pairs) reached.push_back({pair, -1});
  // The search goes breadth first over pairs, so the first fixed relation that it meets is reached
  // through the fewest relations. For a relation R between a and b with b fixed by F, starting
  // from a: R is step 0 with before -1, b is reached by step 0, F is step 1 with before 0, and the
  // way is R, F.
  for (std::size_t i = 0; i < reached.size(); ++i) {
    // This has to be a copy: the push_back below may move the elements of reached while pair and
    // before are still in use.
    const auto [pair, before] = reached[i];
    for (const Relation* const relation : relationsAt[pair]) {
      // Each relation becomes a step once only, by the first end that is reached, which also ends
      // the search in loops of relations.
      if (!seen.insert(relation).second) continue;
      const int step = static_cast<int>(steps.size());
      steps.push_back({relation, before});
      if (relation->GetRelationType() == QOR::RelationTypeFixed) {
        std::vector<const Relation*> way;
        // Walks back from the fixed relation and inserts at the front, so the way reads from the
        // start towards what is fixed.
        for (int at = step; at >= 0; at = steps[at].before) way.insert(way.begin(), steps[at].relation);
        return way;
      }
      for (const ReferenceBase* const end : relation->GetReferences())
        if (known.insert(end->GetRefDefPair()).second) reached.push_back({end->GetRefDefPair(), step});
    }
  }
  std::vector<const Relation*> own;
  // Nothing fixed was reached. Only relations that touch a starting pair have no step before them;
  // those further off would explain little.
  for (const Step& step : steps)
    if (step.before < 0) own.push_back(step.relation);
  return own;
}

// The rigid feature that has all of some entities, so that no size between them changes; else 0.
int FindRigidFeature(InteractionBase& interaction, const std::vector<int>& entities) {
  int common = 0;
  for (const int entity : entities) {
    const int feature = entity ? interaction.Model()->TopolGetRigidFeature(entity) : 0;
    // One entity outside any rigid feature, or in a second one, is enough for 0: the size between
    // them may then change.
    if (!feature || (common && feature != common)) return 0;
    common = feature;
  }
  return common;
}

// Where a pattern holds some entities; -1 is there when it does not hold all.
std::set<int> GetOccurrences(const Pattern& pattern, const std::vector<int>& entities) {
  std::set<int> occurrences;
  for (const int entity : entities) occurrences.insert(pattern.FindOccurrenceFromTag(entity, nullptr, true));
  return occurrences;
}

// A rigid feature keeps the sizes in it, and with them those that a pattern repeats there.
bool BlameKeeperOf(const Solver& solver, const Relation& size, Refusal& refusal) {
  InteractionBase& interaction = *BaseOf(solver.GetInteraction());
  std::vector<int> ends;
  for (const ReferenceBase* const end : size.GetReferences()) {
    const RefDefPair pair = end->GetRefDefPair();
    // A size between two instances depends on how they are placed, which no rigid feature within a
    // part can keep.
    if (pair.instance != size.GetReferences().front()->GetRefDefPair().instance) return false;  // between placed parts
    ends.push_back(pair.entity);
  }
  if (const int feature = FindRigidFeature(interaction, ends)) {
    BlameRigidFeature(refusal, feature);
    return true;
  }
  for (const Pattern* const pattern : interaction.GetPatterns()) {
    const std::set<int> occurrences = GetOccurrences(*pattern, ends);
    // Exactly one occurrence, and not -1, means that the pattern repeats the whole size and not
    // just one end of it. Ends in occurrences 2 and 2 pass; 2 and 3, or 2 and none, do not.
    if (occurrences.size() != 1 || occurrences.contains(-1)) continue;
    for (int i = 0; i < pattern->GetOccurrenceCount(); ++i) {
      std::vector<int> repeated;
      // Takes the counterparts of both ends in occurrence i. If one rigid feature has them all,
      // the size is kept there, and through the pattern here as well.
      for (const int end : ends) repeated.push_back(pattern->GetPatternFace(end, i));
      const int feature = FindRigidFeature(interaction, repeated);
      if (!feature) continue;
      Blame(refusal, *pattern);
      BlameRigidFeature(refusal, feature);
      return true;
    }
  }
  return false;
}

// What holds either end of a value that the edit drives.
void BlameEndsOf(const Solver& solver, const Relation& driven, Refusal& refusal) {
  if (BlameKeeperOf(solver, driven, refusal)) return;
  // Starting with the driven relation keeps it from being named as its own obstacle, and a
  // relation that holds both ends is named once.
  std::set<const Relation*, TaggedEntityPtrLessThan> told{&driven};
  for (const ReferenceBase* const end : driven.GetReferences())
    for (const Relation* const holding : FindHolding(solver, {end->GetRefDefPair()}))
      if (told.insert(holding).second) Blame(refusal, *holding);
}

// What is asked between geometries that cannot move so: the solver passes over it, and no bond fails.
void BlamePassedOver(const Solver& solver, Refusal& refusal) {
  for (const Relation* const relation : BaseOf(solver.GetInteraction())->GetOperationsManager()->GetRelationsMeant()) {
    const SolverRelation* const solved = solver.GetSolverRelation(relation);
    // Only relations that the edit itself asks for are looked at. One without a solver relation is
    // skipped, as there is nothing to test it by.
    if (solved && (relation->AlignsWhatStandsAcross() || !solver.Holds(*solved))) Blame(refusal, *relation);
  }
}

// What places a part by a face keeps that face in it. Where nothing is known to fail, what is edited does.
void BlameMates(InteractionBase& interaction, Refusal& refusal) {
  // A copy, because Blame adds the ends of each mate to refusal.entities. Read directly, the list
  // would grow during the loop and draw in mates of parts that have nothing to do with the
  // failure.
  std::vector<int> failing = refusal.entities;
  if (failing.empty()) {
    std::vector<RefDefPair> seeds;
    interaction.GetOperationsManager()->GetSeedData(seeds);
    for (const RefDefPair& seed : seeds) failing.push_back(seed.entity);
  }
  for (const Relation* const relation : interaction.GetRelations()) {
    const bool isMate = std::ranges::any_of(relation->GetReferences(), [&failing](const ReferenceBase* end) {
      return end->GetBehaviour() == QOR::ReferenceBehaviourPositioning && Contains(failing, end->GetEntityTag());
    });
    if (isMate) Blame(refusal, *relation);
  }
}

// Patterns and rigid features let what they hold move, but keep its shape or its spacing. A feature does so by itself;
// beside one, a pattern counts where it ties what fails to each other.
void BlameKeepers(const Solver& solver, Refusal& refusal) {
  InteractionBase& interaction = *BaseOf(solver.GetInteraction());
  OperationsManager& operations = *interaction.GetOperationsManager();
  std::set<int> features;
  for (const int entity : refusal.entities) features.insert(interaction.Model()->TopolGetRigidFeature(entity));
  features.erase(0);
  std::vector<TaggedEntity*> edited;
  operations.GetOperationObjects(edited);
  bool isAnyPattern = false;
  for (const Pattern* const pattern : interaction.GetPatterns()) {
    std::set<int> held = GetOccurrences(*pattern, refusal.entities);
    held.erase(-1);
    // An edited pattern always counts. Otherwise, without a rigid feature one held occurrence is
    // enough, and beside a feature it takes two: failing entities in occurrences 0 and 3 count
    // either way, those in 3 alone only without a feature.
    if (!Contains(edited, pattern) && held.size() <= (features.empty() ? 0 : 1)) continue;
    Blame(refusal, *pattern);
    isAnyPattern = true;
  }
  if (features.empty() && !isAnyPattern) {  // an edited feature may rest on what fails
    for (const RefDefPair& pair : operations.GetRigidGroupRDPSet())
      features.insert(interaction.Model()->TopolGetRigidFeature(pair.entity));
    features.erase(0);
    // Of the edited features only those stay that rest on a failing entity. When no entity is
    // known to fail, none stays.
    std::erase_if(features, [&](int feature) {
      std::vector<int> unders;
      KYMUtils::AskFeatureUnders(feature, *interaction.GetFeatureMultipleBodyParameters(feature), unders);
      return std::ranges::none_of(refusal.entities, [&unders](int entity) { return Contains(unders, entity); });
    });
  }
  for (const int feature : features) BlameRigidFeature(refusal, feature);
  // Mates are left out only when no entity is known to fail and a keeper has been named; with
  // failing entities they are named beside the keepers.
  const bool isExplained = refusal.entities.empty() && (isAnyPattern || !features.empty());
  if (!isExplained) BlameMates(interaction, refusal);
}

// The library knows for each part of the system that has failed which condition stayed furthest from holding, and with
// which others it cannot hold.
Nodes GetContradicting(const Solver& solver) {
  const DimSys& library = solver.GetDimSys();
  Nodes contradicting;
  int count = 0;
  library.GetOverdefinedRegions(count);
  for (int i = 0; i < count; ++i) {
    for (const DimSysPieceData& piece : library.GetOverdefinedRegion(i, nullptr)) contradicting.insert(piece.nodes[0]);
  }
  return contradicting;
}

Refusal RefusedBySolver(const Solver& solver, const Nodes& blamed, const char* reason) {
  Refusal refusal{"solver", reason, {}};
  // The check for null lets a lookup that finds nothing count as not blamed.
  const auto isBlamed = [&blamed](const Node* node) { return node && blamed.contains(node); };
  // What is fixed or rigid has no bond: its geometry does not move, or not alone.
  const auto isHeld = [&](const ReferenceBase* end) {
    return isBlamed(solver.FindGeometry(end->GetRefDefPair(), false));
  };
  // Both lists are filled in one pass over the relations, so they have the same order and can be
  // compared directly below.
  std::vector<Relation*> broken, driven;
  for (Relation* const relation : BaseOf(solver.GetInteraction())->GetRelations()) {
    const SolverRelation* const solved = solver.GetSolverRelation(relation);
    const bool isOfGeometry = IsOneOf(relation->GetRelationType(), {QOR::RelationTypeFixed, QOR::RelationTypeRigid});
    if ((solved && std::ranges::any_of(solved->GetHeldNodes(), isBlamed)) ||
        (isOfGeometry && std::ranges::any_of(relation->GetReferences(), isHeld)))
      broken.push_back(relation);
    if (solver.IsOperationDrivenRelation(relation)) driven.push_back(relation);
  }
  for (const Relation* const relation : broken) Blame(refusal, *relation);
  for (const auto& [shared, solved] : solver.GetSolverEquivalenceClasses()) {
    if (std::ranges::any_of(solved->GetBonds(), isBlamed)) Blame(refusal, *shared);
  }
  for (const auto& [rule, solved] : solver.Rules().GetSolverRules()) {
    if (!isBlamed(solved->GetHardRuleBond())) continue;
    std::vector<int> entities;
    for (const auto& [pair, subtype] : rule.GetRefDefPairs()) entities.push_back(pair.entity);
    Blame(refusal, QOR::RuleTypeToString(rule.GetType()), entities);
  }
  // When the relations found are just those that the edit drives, they only repeat what was asked
  // for. The search then turns to what holds their ends. Two empty lists are equal as well, and
  // the loop does nothing.
  if (broken == driven) {  // that the edit asks for something is no reason
    for (const Relation* const relation : driven) BlameEndsOf(solver, *relation, refusal);
  }
  if (!refusal.entities.empty()) return refusal;

  // What follows from the model itself.
  refusal.entities = GetEntitiesOf(blamed);
  const auto isBlend = [&](int entity) { return BaseOf(solver.GetInteraction())->Model()->EntityIsBlend(entity); };
  if (!refusal.entities.empty() && std::ranges::all_of(refusal.entities, isBlend)) {
    // Replacing the reason also tells the callers that an explanation has been found, so they add
    // nothing to it. This needs every failing entity to be a blend; one other face is enough to
    // keep the general reason.
    refusal.reason = "a blend lies where the faces on which it rests take it: only its radius can change";
  }
  if (!refusal.entities.empty()) return refusal;

  // The library knows only that the edit itself has failed.
  for (const Relation* const relation : driven) {
    Blame(refusal, *relation);
    BlameEndsOf(solver, *relation, refusal);
  }
  // The blamed nodes gave no entities of their own, but what moves along in the same sets can
  // still lead to something that holds them.
  const std::vector<RefDefPair> pairs = GetPairsOf(blamed);
  for (const Relation* const relation : FindHolding(solver, pairs)) Blame(refusal, *relation);
  if (refusal.entities.empty())
    for (const RefDefPair& pair : pairs) refusal.entities.push_back(pair.entity);
  return refusal;
}

}  // namespace

// Objects that are neither a relation nor a class add nothing. With an empty list the reason is
// returned as it was given.
Refusal RefusedFor(const std::vector<const Object*>& broken, const std::string& reason) {
  Refusal refusal{"relation", reason, {}};
  for (const Object* const object : broken) {
    if (const auto* const relation = dynamic_cast<const Relation*>(object)) Blame(refusal, *relation);
    if (const auto* const shared = dynamic_cast<const EquivalenceClass*>(object)) Blame(refusal, *shared);
  }
  return refusal;
}

Refusal RefusedWith(QOR::ResultType code) {
  switch (code) {
    case QOR::ResultTypeAborted:
      return {"host", "the host has stopped it", {}};
    case QOR::ResultTypeExtensionCallbackFailed:
      return {"host", "the callback for larger surfaces has refused", {}};
    case QOR::ResultTypeTopologyChanged:
      return {"host", "the callback for larger surfaces has changed the body", {}};
    case QOR::ResultTypeReplacementPending:
      return {"host", "a surface that the host has given is still too small", {}};
    case QOR::ResultTypeFacesNotReplaced:
      return {"face change", "faces cannot take the larger surfaces that the host has given", {}};
    case QOR::ResultTypeConfiguredEntityDead:
      return {"feature", "an entity of the edit has gone with a feature, and nothing takes its place", {}};
    case QOR::ResultTypeConfiguredEntityLost:
      return {"feature", "what the host refers to has gone with a feature: the edit has to be configured again", {}};
    case QOR::ResultTypeUndersInvalid:
      return {"feature", "the faces under a blend or a feature are wrong or gone", {}};
    case QOR::ResultTypeTooManyIterations:  // the callback's answer is told by this code, too
      return {"host", "what the callback for larger surfaces has answered does not fit", {}};
    default:
      // A code without a sentence here is told by its bare name, with no word on where it arose.
      return {"", QOR::EnumToName(code), {}};
  }
}

// The codes about wrap cuts get their sentences only here, for the configure; given to RefusedWith
// directly they would come out as bare names.
Refusal RefusedToConfigure(QOR::ResultType code) {
  switch (code) {
    case QOR::ResultTypeNoNeutralFactor:
      return {"wrap cut", "the joint of the bend that it crosses has no neutral factor", {}};
    case kHasNoBendFeature:
      return {"wrap cut", "the bend that it crosses is no complex feature, which the host makes anew", {}};
    case QOR::ResultTypeNotContinuous:
      return {"wrap cut", "its faces do not go on across the bend", {}};
    default:
      return RefusedWith(code);
  }
}

Refusal WhyNotSolved(const Solver& solver) {
  const SolvedStatus status = solver.GetSolvedStatus();
  const char* const reason = ReasonOf(status);
  Refusal refusal = RefusedBySolver(solver, GetContradicting(solver), reason);
  const bool isBetweenFixed = status == SolvedStatus::BetweenFixed;
  // This comes before the test of the reason below: if a relation that was passed over is named,
  // the reason has changed and no keepers are added.
  if (isBetweenFixed && refusal.entities.empty()) BlamePassedOver(solver, refusal);
  // Compares text, not pointers. Patterns and rigid features take away freedom, so they are only
  // asked about when the status speaks of too little room or of ends that cannot move.
  if (refusal.reason == reason && (isBetweenFixed || status == SolvedStatus::OverDefined))
    BlameKeepers(solver, refusal);
  return refusal;
}

Refusal WhyNotConfigured(const Solver& solver) {
  const std::vector<DimSysConfigureFailure> failures = solver.GetDimSys().GetConfigureFailures();
  // The configure may have gone through and the solve failed afterwards; then the solver's status
  // has the answer.
  if (failures.empty()) return WhyNotSolved(solver);
  Nodes blamed;
  for (const DimSysConfigureFailure& failure : failures) blamed.insert(failure.node);
  // The nodes of all failures are blamed together, but the reason is taken from the first one
  // alone.
  const DimSysConfigureResult result = failures.front().result;
  const char* const reason = ReasonOf(result);
  Refusal refusal = RefusedBySolver(solver, blamed, reason);
  if (refusal.reason != reason) return refusal;
  // It names only what cannot move, as the corner between two lines: what holds that?
  Refusal held = RefusedBySolver(solver, GetContradicting(solver), reason);
  // The second try counts only if it names something. Otherwise the first refusal goes on, as its
  // entities come from the nodes that failed to configure, and BlameKeepers starts from these.
  if (held.reason != reason) return held;
  if (result == DimSysConfigureResultFailedOverDefined) BlameKeepers(solver, refusal);
  return refusal;
}

}  // namespace VOVERAD019
