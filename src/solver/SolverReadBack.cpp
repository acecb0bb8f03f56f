/*
 * Reads the solved constraint model back, so that the changes can be applied to the kernel's
 * geometry. The central step asks a node for its change, climbing to the set that holds it when
 * the set moves it, and returns a mask of change kinds in which zero means no change. The
 * transform of a rigid feature is that of its set, found the same way. Another pass gathers the
 * geometries that may need an update, from the loose ones and the nodes that moved, and sorts them
 * by entity class. It then adds the tipping points of profile vertices that have no geometry of
 * their own.
 */
#include <algorithm>

#include "adaptors/kernel/BXUtils.h"
#include "common/Lists.h"
#include "interaction/Instance.h"
#include "interaction/InteractionBase.h"
#include "sheetmetal/ProfileModelUtils.h"
#include "solver/BodyStar.h"
#include "solver/EntityGroup.h"
#include "solver/Solver.h"
#include "solver/SolverRelation.h"
#include "solver/SolverRigidFeature.h"
#include "solver/dimsys/DimSys.h"
#include "solver/geometry/Geometry.h"
#include "solver/nodes/RuleNode.h"
#include "solver/nodes/Set.h"
#include "solver/rules/SolverRule.h"
#include "solver/rules/SolverRules.h"
#include "update/solved/GeometryChangeForUpdate.h"

namespace VOVERAD019 {
namespace {

// A laminar edge, or an open end of a wire: nothing else drives it.
bool IsOpenEdgeOrEnd(int entity, EntityClass entityClass) {
  if (entityClass == EntityClass::Vertex) return BXUtils().VertexGetSingleOpenEdge(entity);
  return entityClass == EntityClass::Edge && BXUtils().EntityIsEdgeOfType3701(entity);
}

}  // namespace

// The caller may pass null for change to learn only the kind. When the node is not in the model
// the result is zero and change stays as it was, so read it only after a result other than zero.
int Solver::GetDimSysTransform(GNode* node, GeometryChangeForUpdate* change) {
  DimSysGType type{};
  if (!node->DoesQuaSenNodeExist() || !node->GetGType(type)) return 0;
  const auto* const geometry = dynamic_cast<const Geometry*>(node);
  // Geometry with substitute properties skips its set and is read by its own transitions.
  if (!geometry || !geometry->HasFlaggedSubstituteProperties()) {
    // What is in a set moves as the set does; a point in a scaled one only does so by itself.
    auto* const set = dynamic_cast<Set*>(GetDimSys().GetSetOfG(node));
    // The call repeats for the set itself, so with a set inside another set the outer one decides.
    if (set && (set->IsRigid() || type != DimSysGTypePoint)) return GetDimSysTransform(set, change);
  }
  // These three curve types are not described by a matrix and radii alone, so each has its own
  // computation, which gets change directly and skips the steps below.
  if (type == DimSysGTypeSplineCurve) return ComputeSplineChange(node, change);
  if (type == DimSysGTypeConic) return ComputeConicChange(node, change);
  if (type == DimSysGTypeOffsetCurve) return ComputeOffsetCurveChange(node, change);

  Transition total = node->GetTotalTransitions();
  // This must come before kind is read, so that the mask, the radii and the matrix are all taken
  // from the same adjusted transition.
  if (geometry && type == DimSysGTypeCone) geometry->MoveToKernelsPlace(total);
  int kind = total.kind;
  if (geometry && type == DimSysGTypeCircle && BXUtils().EdgeIsCircularArc(geometry->GetEntityTag()) &&
      IsArcOrientationFlipped(geometry->GetEntityTag())) {
    // The flag is added to the other bits and does not replace them. An arc that only flipped,
    // with a kind of zero so far, is thus still reported as changed.
    kind |= GeometryChangeForUpdate::ArcFlipped;
  }
  if (change) {
    change->SetRadius(total.radiusChange);
    change->SetRadiusMinor(total.minorRadiusChange);
    change->SetChange(kind);
    change->SetTransform(total.matrix);
  }
  return kind;
}

// No value stands for three cases: an unknown feature, a feature without a set, and a set that did
// not change.
std::optional<Xform> Solver::GetFeatureTransform(int feature) {
  const SolverRigidFeature* const solved = FindSolverRigidFeature(feature);
  Set* const set = solved ? solved->GetFeatureSet() : nullptr;
  GeometryChangeForUpdate change;
  if (!set || !GetDimSysTransform(set, &change)) return std::nullopt;
  return Xform(change.GetTransform());
}

std::map<EntityGroup*, Relation*> Solver::GetEntityGroupRelations() const {
  std::map<EntityGroup*, Relation*> relations;
  for (const auto& [relation, solved] : solverRelations_) {
    // emplace keeps the first entry, so a group that two relations share stays with the one that
    // comes first in solverRelations_.
    for (EntityGroup* const group : solved->GetEntityGroups()) relations.emplace(group, &solved->GetRelation());
  }
  return relations;
}

// Only of a part that the edit has reached: nothing moves another.
RTNode* Solver::GetRTNode(Instance* instance) const {
  // The first parent body is the key to the part's star. A null instance gives an empty list and
  // so ends in null, like a part without bodies.
  const std::vector<QORBody> bodies = instance ? instance->GetQORPart().GetParentBodies() : std::vector<QORBody>();
  const auto star = bodies.empty() ? bodyStars_.end() : bodyStars_.find(bodies.front());
  return star == bodyStars_.end() ? nullptr : star->second->GetRTNode(instance);
}

// Results are appended and the lists are not cleared, so the caller decides what they start with.
// With onlyDriven set, geometries that pass none of the tests in isDriven are left out.
void Solver::GetQSNDrivenGeometries(std::list<Geometry*>& faces, std::list<Geometry*>& edges,
                                    std::list<Geometry*>& vertices, std::list<Geometry*>& others,
                                    std::map<GeometryBase*, int>& tippingVertices, bool onlyDriven) {
  // Thousands of faces that have not moved tell nothing.
  std::vector<Geometry*> asked = looseGeometries_;
  for (GNode* const node : dimSys_->ListMovedGNodes()) {
    if (auto* const geometry = dynamic_cast<Geometry*>(node)) asked.push_back(geometry);
  }
  // A loose geometry that also moved is listed twice. Sorting by pair brings the two equal
  // pointers together, which unique needs in order to drop one.
  std::ranges::sort(asked, RefDefPairLessThan(), &Geometry::GetRefDefPair);
  const auto repeated = std::ranges::unique(asked);
  asked.erase(repeated.begin(), repeated.end());
  for (Geometry* const geometry : asked) {
    const int entity = geometry->GetEntityTag();
    // Only the geometry that the map holds for its pair counts. One that is no longer registered,
    // or whose pair now belongs to another, is passed over.
    if (FindOrNull(geometries_, geometry->GetRefDefPair()) != geometry) continue;
    const EntityClass entityClass = BXUtils().EntityGetClass(entity);
    // Kept as a lambda so that the kernel is asked these questions only when onlyDriven is set.
    const auto isDriven = [&] {
      return IsOpenEdgeOrEnd(entity, entityClass) ||
             (entityClass == EntityClass::Vertex &&
              BaseOf(interaction_)->GetProfileModelUtils().ProfileVertexIsAtYJunction(entity)) ||
             geometry->HasFlaggedSubstituteProperties() || geometry->IsConfigured();
    };
    if (onlyDriven && !isDriven()) continue;
    if (entityClass == EntityClass::Face) {
      // Faces have to show a change of their own, so a loose face that stayed put is dropped here.
      // Edges and vertices go in without that test.
      if (geometry->HasQuaSenChanged()) faces.push_back(geometry);
    } else if (entityClass == EntityClass::Edge) {
      edges.push_back(geometry);
    } else if (entityClass == EntityClass::Vertex) {
      vertices.push_back(geometry);
    } else if (BXUtils::IsSupportedGeometryClass(entityClass)) {
      others.push_back(geometry);
    }
  }

  // Vertices of profiles about which something tips move with their tipping points.
  const auto isMoving = [&](int vertex, const SolverRule& rule) {
    const bool hasMovingEdge = std::ranges::any_of(BXUtils().VertexGetOrientedEdges(vertex), [&](int edge) {
      bool able = false;
      // The return value tells whether the question could be answered and able holds the answer,
      // so both must be true.
      return IsAbleToMove(RefDefPair{edge, nullptr}, able) && able;
    });
    RuleNode* const node = hasMovingEdge ? rule.GetRuleNode() : nullptr;
    if (!node || !node->IsConfigured()) return false;
    const DimSysRuleStatus status = node->GetImposedStatus();
    return status == DimSysRuleStatusImposed || status == DimSysRuleStatusNotImposedRedundant;
  };
  // Holds the entities that already have geometry, and later also the vertices handled in this
  // loop. A vertex with its own geometry is so not added again, and two rules on one vertex add
  // its points once. It is filled only when the first tipping rule turns up, which spares the walk
  // over all geometries otherwise.
  std::set<int> seen;
  for (const auto& [data, rule] : rules_->GetSolverRules()) {
    if (!data.GetIsVertexTipping() || data.refDefPairs.empty()) continue;
    if (seen.empty()) {
      for (const auto& [pair, geometry] : geometries_) {
        seen.insert(geometry->GetEntityTag());
        seen.insert(geometry->GetEquivalentEntities().begin(), geometry->GetEquivalentEntities().end());
      }
    }
    const int vertex = data.refDefPairs.front().first.entity;
    if (!seen.insert(vertex).second || !BXUtils().EntityIsValid(vertex)) continue;
    if (!BaseOf(interaction_)->EntityIsProfileOrSketchVertex(vertex) || !isMoving(vertex, *rule)) continue;
    for (const TippingPointData& point : rules_->GetTippingPointDataForVertex(vertex)) {
      if (!point.createdGeometry) continue;
      vertices.push_back(point.createdGeometry);
      // The created geometry is not the vertex itself, so this map leads back from it to the
      // vertex that it moves.
      tippingVertices[point.createdGeometry] = vertex;
    }
  }
}

}  // namespace VOVERAD019
