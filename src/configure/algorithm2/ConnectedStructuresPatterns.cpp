// Patterns that a configure meets: as far as it can, the solver gets only the places that are reached.

#include <algorithm>

#include "adaptors/kernel/BXUtils.h"
#include "configure/ConfigureFoundData.h"
#include "configure/ConfigureOptions.h"
#include "configure/algorithm2/ConfigureFind.h"
#include "configure/algorithm2/ConfigureManager2.h"
#include "configure/algorithm2/ConnectedStructures.h"
#include "configure/algorithm2/PatternGroupBehaviour.h"
#include "configure/behaviour/BehaviourGraph.h"
#include "configure/purity/PurityManager.h"
#include "features/ModelDataCache.h"
#include "features/patterns/Pattern.h"
#include "host/Enums.h"
#include "interaction/InteractionBase.h"
#include "interaction/Reference.h"
#include "modelling/operations/OperationsManager.h"
#include "sheetmetal/ProfileModelUtils.h"

namespace VOVERAD019 {
namespace {

// Ties the search for pattern groups to a running configure: its seeds go to the manager's own
// find, and it is told of no found patterns.
class GroupBehaviourOfConfigure : public PatternGroupBehaviour {
 public:
  explicit GroupBehaviourOfConfigure(ConfigureManager2& manager)
      : PatternGroupBehaviour(manager, *manager.GetOperationsManager()), manager_(manager) {
    // The reset happens once, on construction. DeterminePatternBehaviour keeps the object
    // afterwards, so what it holds carries over to later calls.
    ResetForConfigure();
  }

 private:
  void FindEquivalenceClassesAndRelations(const std::vector<RefDefPair>& seeds) override {
    manager_.Find().FindEquivalenceClassesAndRelations(seeds);
  }
  // A find makes no patterns.
  std::vector<Pattern*> GetFoundPatterns(const RefDefPair&) const override { return {}; }

  ConfigureManager2& manager_;
};

// The occurrence moves as a whole.
bool PatternPositionIsRigid(const PatternPosition& position) {
  const Pattern& pattern = *position.pattern;
  // An axis is never rigid in this sense, even in a pattern whose occurrences are.
  if (position.IsAxisPosition()) return false;
  // When only the spacing may change, the index decides: a position with index 0 or 2 is rigid,
  // one with -1 is not.
  return pattern.GetRigidOccurrences() || (pattern.LetsMembersChangeSpacing() && position.index >= 0);
}

}  // namespace

ConnectedStructures::ConnectedStructures(ConfigureManager2& manager)
    : ConfigureStep(manager), vertexPatterns_(manager) {}

// Defined here because the header only declares PatternGroupBehaviour, and the unique_ptr needs
// the whole class to delete it.
ConnectedStructures::~ConnectedStructures() = default;

void ConnectedStructures::DeterminePatternBehaviour(const Pairs& pairs) {
  const bool isAutomatic =
      BaseOf(interaction_).GetConfigureOptions()->GetPatternBehaviourType() == QOR::PatternBehaviourTypeAutomatic;
  if (!isAutomatic || BaseOf(interaction_).GetPatterns().empty() || manager_.IsPropagatingOnly()) return;
  // Made at the first call that gets this far, so a configure without patterns, or one that only
  // propagates, never pays for it.
  if (!groupBehaviour_) groupBehaviour_ = std::make_unique<GroupBehaviourOfConfigure>(manager_);
  for (const RefDefPair& pair : pairs) groupBehaviour_->DeterminePatternGroupAndBehaviour(pair);
}

// Its faces are no blends and no chamfers, whatever they look like.
void ConnectedStructures::PrePopulateModelDataCacheForPatternSpacingEdits() {
  ModelDataCache* const cache = BaseOf(interaction_).GetModelDataCache();
  for (Pattern* const pattern : BaseOf(interaction_).GetPatterns()) {
    // Without a cache there is nothing to fill; patterns whose spacing is not being edited keep
    // whatever the cache finds out about their faces.
    if (!cache || !manager_.GetOperationsManager()->IsFacePatternSpacingBeingEdited(pattern)) continue;
    std::vector<Reference*> references;
    pattern->GetFilteredFaces(references);
    std::vector<int> faces;
    for (const Reference* const reference : references) faces.push_back(reference->GetEntityTag());
    cache->PrePopulateCacheWithKnownNonChamfers(faces);
    cache->PrePopulateCacheWithFalse(faces, true, false);
  }
}

// An entity in a pattern.

bool ConnectedStructures::IsInStructure(const Reference& reference) { return reference.GetPatternCount() > 0; }

void ConnectedStructures::AddConnectedPatternData(int entity, RigidTies* ties) {
  if (BaseOf(interaction_).GetPatterns().empty() || manager_.IsEntityOnBodyWithCoordinateSystem(entity)) return;
  if (BaseOf(interaction_).EntityIsProfileOrSketchVertex(entity)) {
    // A wire vertex goes by its edges. Two of them may lead to the same position, which
    // ProcessFacePatternPosition then takes only once.
    const std::vector<int> edges = BaseOf(interaction_).GetProfileModelUtils().ProfileVertexGetAllEdges(entity);
    for (const int edge : edges) AddConnectedPatternData(edge, ties);
    return;
  }
  const StructurePositions found = GetPatternPositionsOfEntity(entity);
  for (const PatternPosition& position : found.positions) {
    // A caller with ties wants to know what moves together with the entity, so only rigid
    // positions matter to it. AddRigidPosition brings the ends of edges itself, hence no vertex
    // step here.
    if (ties) {
      AddRigidPosition(position, *ties);
      continue;
    }
    if (manager_.Purity().IsDependentFacePatternPositionImpure(position)) ProcessFacePatternPosition(position);
    // Not tied to the purity of the edge's position: each end is tested for itself.
    AddVertexPositions(position);
  }
  for (Pattern* const pattern : found.whole) {
    const std::vector<StructureObject*> parents = pattern->GetStructureObjectParents();
    // A pattern without parents is added once with none, otherwise once for each parent. A parent
    // that is no pattern becomes null in the cast and so counts as none.
    if (parents.empty()) AddWholePattern(*pattern, entity, nullptr, ties);
    for (StructureObject* const parent : parents) {
      AddWholePattern(*pattern, entity, dynamic_cast<Pattern*>(parent), ties);
    }
  }
}

void ConnectedStructures::AddRigidPosition(const PatternPosition& position, RigidTies& ties) {
  if (!PatternPositionIsRigid(position)) return;
  // Set before the purity test, so the caller learns that the occurrence is one body even when no
  // pairs follow.
  ties.areOneBody = true;
  if (!manager_.Purity().IsDependentFacePatternPositionImpure(position)) return;
  // The result is ignored on purpose of the ties: a position processed earlier must still give
  // this caller its pairs.
  ProcessFacePatternPosition(position);
  for (const int entity : position.GetEntitiesOfPosition()) {
    if (!entity) continue;
    ties.pairs.push_back({entity, nullptr});
    if (!BaseOf(interaction_).EntityIsProfileOrSketchEdge(entity)) continue;
    // The ends of a wire edge move with it. An edge with vertices 7 and 8 gives three pairs, its
    // own and one for each end; a vertex of 0 is left out.
    for (const int vertex : kernel_.EdgeGetVertices(entity)) {
      if (vertex) ties.pairs.push_back({vertex, nullptr});
    }
  }
}

// Edges of wires whose shape changes bring the places of their ends.
void ConnectedStructures::AddVertexPositions(const PatternPosition& position) {
  int edge = 0;
  // The order of the tests matters, as GetFEV fills in the edge that the last one asks about.
  // Rigid positions are left to AddRigidPosition.
  if (!position.IsFace() || PatternPositionIsRigid(position) || !position.GetFEV(edge) ||
      !BaseOf(interaction_).EntityIsProfileOrSketchEdge(edge)) {
    return;
  }
  for (const int vertex : kernel_.EdgeGetVertices(edge)) {
    if (!vertex || !vertexPatterns_.FindSatisfiedVertexPattern(*position.pattern, vertex)) continue;
    const PatternPosition end(position.pattern, vertex);
    // The position built from a vertex may come without a pattern, so that is checked before its
    // purity is asked.
    if (end.pattern && manager_.Purity().IsDependentFacePatternPositionImpure(end)) ProcessFacePatternPosition(end);
  }
}

// The places that follow it go to the solver only when more than the pattern holds them.
bool ConnectedStructures::ProcessFacePatternPosition(const PatternPosition& position) {
  // The reference stays valid through the calls below, because a std::map does not move its
  // entries when others are added.
  PatternPositions& processed = processedPositions_[position.pattern];
  // Inserted before anything else happens, so positions that lead to each other end the recursion
  // here instead of going round.
  if (!processed.insert(position).second) return false;
  manager_.AddFoundDataToSolver({.type = ConfigureFoundDataType::PatternPosition,
                                 .object = position.pattern,
                                 .patternPosition = std::make_shared<const PatternPosition>(position)});
  manager_.GetBehaviourGraph().AddFacePattern(position);
  // The leader is handed over before those that follow it. If it leads B, which is impure, and C,
  // which is not, B is processed now with its own followers. C is not marked, so it can still be
  // processed when the configure reaches it directly.
  for (const PatternPosition& dependent : GetDependentPatternPositions(position)) {
    if (!processed.contains(dependent) && manager_.Purity().IsDependentFacePatternPositionImpure(dependent)) {
      ProcessFacePatternPosition(dependent);
    }
  }
  return true;
}

}  // namespace VOVERAD019
