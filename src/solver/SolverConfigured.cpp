// What the configure has reached, and what of it can move.

#include <algorithm>

#include "adaptors/toolkit/FeatureMultipleBodyParameters.h"
#include "adaptors/toolkit/KYMUtils.h"
#include "adaptors/toolkit/ToolkitRecords.h"
#include "features/QOROffsetData.h"
#include "features/chamfers/ChamferDataUnit.h"
#include "interaction/InteractionBase.h"
#include "interaction/Reference.h"
#include "interaction/geometry/CoordinateSystem.h"
#include "interaction/geometry/VirtualVertex.h"
#include "solver/EntityGroup.h"
#include "solver/Solver.h"
#include "solver/SolverDimension.h"
#include "solver/SolverEquivalenceClass.h"
#include "solver/SolverHeightLockedBcurve.h"
#include "solver/SolverRelation.h"
#include "solver/dimsys/Bond.h"
#include "solver/dimsys/DimSys.h"
#include "solver/geometry/Geometry.h"
#include "solver/nodes/RuleNode.h"
#include "solver/nodes/Set.h"
#include "solver/patterns/SolverMirrorSymmetryPair.h"
#include "solver/patterns/SolverPatterns.h"
#include "solver/sheetmetal/Plate.h"
#include "solver/sheetmetal/SolverSheetmetal.h"

namespace VOVERAD019 {
namespace {

// Such a bond joins things that are already held relative to each other, either in one set or
// between fixed ends.
bool CannotMove(const Bond* bond) {
  const DimSysDNodeStatus status = bond->GetDStatus();
  return status == DimSysDNodeStatusWithinSet || status == DimSysDNodeStatusBetweenFixed;
}

}  // namespace

// Tries geometry, groups, the height-locked curve and representative geometry in that order, and
// the first one found decides. The return value says whether an answer could be had; the answer
// itself is in able. The last two do not write configured, so a caller that reads it should set it
// beforehand.
bool Solver::IsAbleToMove(const RefDefPair& pair, bool& able, bool* configured) {
  able = false;
  if (Geometry* const geometry = FindGeometry(pair, false)) {
    able = geometry->IsAbleToMove(configured);
    return true;
  }
  if (const auto groups = entityGroups_.find(pair); groups != entityGroups_.end()) {
    return IsAbleToMove(groups->second, able, configured);
  }
  if (const SolverHeightLockedBcurve* const curve = FindSolverHeightLockedBcurve(pair.entity)) {
    return curve->IsAbleToMove(able);
  }
  if (GeometryBase* const geometry = GetRepresentativeGeometry(pair.entity)) {
    able = geometry->IsAbleToMove();
    return true;
  }
  // An entity unknown to the solver is an answered question: it cannot move and is not configured.
  if (configured) *configured = false;
  return true;
}

// Joins the answers of the groups: one that can move makes able true, one that is configured makes
// configured true. The latter is only raised here, so callers start it at false. An empty list
// answers true with able false.
bool Solver::IsAbleToMove(const std::list<EntityGroup*>& groups, bool& able, bool* configured) {
  able = false;
  bool isAnswered = true;
  for (const EntityGroup* const group : groups) {
    bool isAble = false, isConfigured = false;
    if (!group->IsAbleToMove(isAble, configured ? &isConfigured : nullptr)) {
      // The remaining groups are still asked, so the flags can be filled although the result is
      // false.
      isAnswered = false;
      continue;
    }
    able = able || isAble;
    // Without a pointer from the caller the group gets none either, so isConfigured stays false
    // and nothing is written through null.
    if (isConfigured) *configured = true;
    // Stops once no later group can change the flags. If the first group is configured but cannot
    // move and the second can move but is not configured, both flags are true after the second and
    // a third is not asked.
    if (able && (!configured || *configured)) break;
  }
  return isAnswered;
}

bool Solver::IsAbleToMove(int plate, bool& able, bool* configured) {
  able = false;
  const Plate* const known = sheetmetal_->FindPlate(plate);
  const EntityGroup* const group = known ? known->GetRigidGroup() : nullptr;
  // A plate that is unknown or has no rigid group gives false, meaning no answer, whereas an
  // unknown pair above gives true. In that case configured is left as it was.
  return group && group->IsAbleToMove(able, configured);
}

// Looks at groups alone and reports membership separately, so a caller can tell a pair outside all
// groups from one whose groups cannot move.
bool Solver::IsEntityGroupAbleToMove(const RefDefPair& pair, bool& isInGroup, bool& able, bool* configured) {
  const auto groups = entityGroups_.find(pair);
  isInGroup = groups != entityGroups_.end();
  if (isInGroup) return IsAbleToMove(groups->second, able, configured);
  able = false;
  if (configured) *configured = false;
  return true;
}

// Returns false when something could not answer, and puts the answer in configured. Geometry of
// the pair settles it at once; otherwise groups, curve and representative geometry are gone
// through.
bool Solver::IsConfigured(const RefDefPair& pair, bool& configured) {
  configured = false;
  if (Geometry* const geometry = FindGeometry(pair, false)) {
    configured = geometry->IsConfigured();
    return true;
  }
  if (const auto groups = entityGroups_.find(pair); groups != entityGroups_.end()) {
    for (const EntityGroup* const group : groups->second) {
      if (!group->IsConfigured(configured)) return false;
      if (configured) break;
    }
  }
  // The curve is asked only while no group has said yes.
  if (!configured) {
    const SolverHeightLockedBcurve* const curve = FindSolverHeightLockedBcurve(pair.entity);
    if (curve && !curve->IsConfigured(configured)) return false;
  }
  // Representative geometry has the last word: its answer replaces whatever the groups or the
  // curve gave.
  if (GeometryBase* const geometry = GetRepresentativeGeometry(pair.entity)) configured = geometry->IsConfigured();
  return true;
}

// This form has no way to report a failure and is not a shorthand for the one above. It goes on to
// the groups even when geometry exists but is not configured, reads their sets directly, and
// leaves out curves and representative geometry.
bool Solver::IsConfigured(const RefDefPair& pair) {
  if (Geometry* const geometry = FindGeometry(pair, false); geometry && geometry->IsConfigured()) return true;
  const auto groups = entityGroups_.find(pair);
  return groups != entityGroups_.end() && std::ranges::any_of(groups->second, [](const EntityGroup* group) {
           return std::ranges::any_of(group->GetSets(), &Set::IsConfigured);
         });
}

// True at the first entity that is configured.
bool Solver::IsAnyConfigured(const std::vector<int>& entities, bool& configured) {
  configured = false;
  for (const int entity : entities) {
    // Each call resets configured, so the loop must stop at the first yes or the next entity would
    // wipe it out. For 4, 8 and 15 with 8 configured, 15 is not asked. An entity without an answer
    // fails the whole question, and an empty list gives true with configured false.
    if (!IsConfigured({entity, nullptr}, configured)) return false;
    if (configured) break;
  }
  return true;
}

bool Solver::IsConfigured(const std::vector<ChamferDataUnit>& chain, bool& configured) {
  // The unders of the whole chain are joined into one list, so one configured under anywhere makes
  // the chain configured.
  std::vector<int> unders;
  for (const ChamferDataUnit& chamfer : chain) std::ranges::copy(chamfer.GetFlatUnders(), std::back_inserter(unders));
  return IsAnyConfigured(unders, configured);
}

bool Solver::IsConfigured(const QOROffsetData& offset, bool& configured) {
  // Both sides are asked as one list, side 1 first, so a configured face on either side is enough.
  std::vector<int> faces = offset.side1Faces;
  faces.insert(faces.end(), offset.side2Faces.begin(), offset.side2Faces.end());
  return IsAnyConfigured(faces, configured);
}

bool Solver::IsFeatureConfigured(int feature, bool& configured, const PairSet& pairs) {
  // A rigid feature is judged by its own topology, together with the references and auxiliary
  // faces of its coordinate system if it has one. Other features are judged by what they lie on
  // and by the given pairs; for a rigid one the pairs are not used.
  if (!KYMUtils::IsFeatureOfType(BaseOf(interaction_)->GetVersion(), feature, KYM::FeatureType::Rigid)) {
    return AreFeatureEntitiesConfigured(feature, configured, pairs);
  }
  FeatureMultipleBodyParameters& parameters = *BaseOf(interaction_)->GetFeatureMultipleBodyParameters(feature);
  std::vector<int> entities;
  KYMUtils::AskFeatureTopolList(feature, parameters, entities);
  if (const CoordinateSystem* const system = BaseOf(interaction_)->FindCoordinateSystem(feature)) {
    system->AppendReferenceEntities(entities);
    system->AppendAuxiliaryBodyFaces(entities);
  }
  return IsAnyConfigured(entities, configured);
}

bool Solver::AreFeatureEntitiesConfigured(int feature, bool& configured, const PairSet& pairs) {
  FeatureMultipleBodyParameters& parameters = *BaseOf(interaction_)->GetFeatureMultipleBodyParameters(feature);
  std::vector<int> unders;
  KYMUtils::AskFeatureUnders(feature, parameters, unders);
  if (!IsAnyConfigured(unders, configured)) return false;
  for (const RefDefPair& pair : pairs) {
    // Tested before the next pair is asked, because asking resets the flag and would lose a yes
    // from the unders or from the pair before.
    if (configured) return true;
    if (!IsConfigured(pair, configured)) return false;
  }
  // A yes from the last pair is caught here first. Only when there is still none are the topols
  // that remain variational asked.
  return configured || IsAnyConfigured(KYMUtils::AskFeatureTopolsOfRole(BaseOf(interaction_)->GetVersion(), feature,
                                                                        KYM::Role::RemainsVariational, parameters),
                                       configured);
}

bool Solver::IsConfigured(const Dimension* dimension, bool& configured) {
  const SolverDimension* const solved = GetSolverDimension(dimension);
  configured = false;
  // A dimension without a counterpart in the solver is answered as not configured; false is left
  // for a counterpart that cannot tell. The two overloads below keep the same rule.
  return !solved || solved->IsConfigured(configured);
}

bool Solver::IsConfigured(const EquivalenceClass* equivalenceClass, bool& configured) {
  const SolverEquivalenceClass* const solved = FindSolverEquivalenceClass(equivalenceClass);
  configured = false;
  return !solved || solved->IsConfigured(configured);
}

bool Solver::IsConfigured(const Relation* relation, bool& configured) {
  const SolverRelation* const solved = GetSolverRelation(relation);
  configured = false;
  return !solved || solved->IsConfigured(configured);
}

bool Solver::IsConfigured(const Mirror* mirror, const std::pair<Reference*, Reference*>& references, bool& configured) {
  configured = false;
  const SolverMirrorSymmetryPair* const pair = patterns_->FindMirrorSymmetryPair(mirror, references);
  // A pair of references the solver does not know is simply not configured, while a known pair
  // that has no bond gives no answer.
  if (!pair) return true;
  Bond* const bond = pair->GetBond();
  configured = bond && bond->IsConfigured();
  return bond;
}

bool Solver::IsConfigured(const VirtualVertex* vertex, bool& configured) {
  configured = false;
  GeometryBase* const point = FindGeometry(vertex->GetPointReference(), false);
  // Without a node in QuaSen there is nothing to judge the point by, so this is no answer rather
  // than a no.
  if (!point || !point->DoesQuaSenNodeExist()) return false;
  configured = point->IsConfigured();
  return true;
}

// Membership of a group is enough; the entity needs no geometry of its own.
bool Solver::IsEffectivelyInSolver(const RefDefPair& pair) const {
  return geometries_.contains(pair) || entityGroups_.contains(pair);
}

// Gathers the nodes at the ends of bonds that were noted for the check and turn out unable to
// move. It reads the status of the bonds, so it belongs after a configure. Nodes are added to
// those already gathered, and the set is not cleared here.
void Solver::ProcessNonconfiguredBonds() {
  if (!interaction_ || !BaseOf(interaction_)->GetBetweenStatusChecking()) return;
  const auto concerns = [this](Bond* bond) {
    return (bondsForBetweenStatusCheck_.contains(bond) || ecBondsForBetweenStatusCheck_.contains(bond)) &&
           CannotMove(bond);
  };
  // Spares the walk over all bonds when none was noted.
  if (bondsForBetweenStatusCheck_.empty() && ecBondsForBetweenStatusCheck_.empty()) return;
  for (Bond* const bond : GetDimSys().ListDNodes()) {
    if (!concerns(bond)) continue;
    for (GNode* const node : GetDimSys().GetGNodesOfD(bond)) endsOfBetweenFixedDNodesToCheck_.insert(node);
  }
  for (Bond* const bond : GetDimSys().ListRNodes()) {
    if (!concerns(bond)) continue;
    // A bond of this kind has at most one node to offer, and it can be null, unlike the list taken
    // for the D nodes above.
    if (GNode* const node = GetDimSys().GetGNodeOfR(bond)) endsOfBetweenFixedDNodesToCheck_.insert(node);
  }
}

// Of a dimension that should drive and cannot.
bool Solver::IsEndOfBetweenFixedDNodesToCheck(const GNode* node) const {
  // The set is keyed by non-const pointers, so the cast serves the lookup alone and the node is
  // not changed.
  return endsOfBetweenFixedDNodesToCheck_.contains(const_cast<GNode*>(node));
}

}  // namespace VOVERAD019
