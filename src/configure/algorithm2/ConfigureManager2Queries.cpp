// What solver, finders and update ask of a configure while it runs.

#include <algorithm>
#include <cmath>
#include <numbers>

#include "adaptors/kernel/BXUtils.h"
#include "adaptors/kernel/KernelRecords.h"
#include "configure/ConfigureConnectionArray.h"
#include "configure/ConfigureFoundData.h"
#include "configure/algorithm2/ConfigureManager2.h"
#include "configure/algorithm2/ConnectedFeatures.h"
#include "configure/algorithm2/ConnectedProfiles.h"
#include "configure/algorithm2/ConnectedRelations.h"
#include "configure/algorithm2/RuleGenerators.h"
#include "configure/algorithm2/TippingRules.h"
#include "configure/purity/PurityManager.h"
#include "features/ModelDataCache.h"
#include "geometry/GeometryUtils.h"
#include "geometry/Tolerances.h"
#include "host/Enums.h"
#include "interaction/Interaction.h"
#include "interaction/Reference.h"
#include "interaction/geometry/VirtualVertex.h"
#include "modelling/operations/OperationsManager.h"
#include "relations/Relation.h"
#include "relations/Rule.h"
#include "solver/Solver.h"

namespace VOVERAD019 {

// Connections.

LaminarEdgeControlDataUnitArray& ConfigureManager2::GetLaminarEdgeControlData() {
  return purity_->GetLaminarEdgeControls();
}

OffsetDataArray& ConfigureManager2::GetOffsetDataArray() { return purity_->GetConnections().GetOffsetDataArray(); }

CoincidentControlDataArray& ConfigureManager2::GetCoincidentControlDataArray() {
  return purity_->GetConnections().GetCoincidentControlDataArray();
}

const ReblendChainArray& ConfigureManager2::GetReblendChainData() {
  return purity_->GetConnections().GetReblendChainArray();
}

ChamferChainArray& ConfigureManager2::GetChamferChainArray() {
  return purity_->GetConnections().GetChamferChainArray();
}

// Assigns the connections to the caller's array, whereas TestGetConfigureConnectionArray gives the
// address of the one in use.
void ConfigureManager2::GetConfigureConnectionsArray(ConfigureConnectionArray& copy) {
  copy = purity_->GetConnections();
}

ConfigureConnectionArray* ConfigureManager2::TestGetConfigureConnectionArray() const {
  return &purity_->GetConnections();
}

// Each chain of coincident unders is merged on its own, in the connections that the getters above
// also reach.
void ConfigureManager2::MergeDependentReblendChains() {
  for (const std::vector<int>& chain : coincidentUnders_) purity_->GetConnections().MergeDependentChains(chain);
}

// The set is cleared before the test, so without an operations manager the caller finds it empty
// and not with old tags.
bool ConfigureManager2::CollectAddedRelationIds(std::set<int>& relations) {
  relations.clear();
  if (!operationsManager_) return false;
  for (const Relation* const relation : operationsManager_->GetRelationsAdded()) relations.insert(relation->GetTag());
  return false;
}

// The ends of an edge whose configure is only to be seen.
std::set<int> ConfigureManager2::GetPreviewConfigureEntities() {
  std::set<int> vertices;
  // For other operations the set stays empty. The operations manager must exist here, unlike in
  // CollectAddedRelationIds.
  if (operationsManager_->GetFirstOperationType() != QOR::OperationTypePreviewConfigure) return vertices;
  Pairs seeds;
  GetSeedData(seeds);
  for (const RefDefPair& seed : seeds) {
    // The set keeps a shared vertex once: two open edges that meet at one end give three vertices,
    // not four.
    for (const int vertex : interaction_->GetBXUtils().EdgeGetVertices(seed.entity)) vertices.insert(vertex);
  }
  return vertices;
}

namespace {

// Guards the use of definition.axis: for a kind that is not listed, such as a plane, the axis is
// not to be compared.
bool HasAxis(EntityClass kind) {
  switch (kind) {
    case EntityClass::Cylinder:
    case EntityClass::Cone:
    case EntityClass::Torus:
    case EntityClass::Line:
    case EntityClass::Circle:
      return true;
    default:
      return false;
  }
}

}  // namespace

// Looks at the users of the entity's reference without an instance. A rule counts if the
// application defined it and it is not relaxed; other users are passed over, and no reference
// means no rule.
bool ConfigureManager2::HasRuleOfHost(int entity) const {
  const Reference* const reference = BaseOf(interaction_)->FindInReferenceMap(entity, nullptr);
  return reference && std::ranges::any_of(reference->GetUsingObjects(), [](const Object* user) {
           const auto* const rule = dynamic_cast<const Rule*>(user);
           return rule && rule->IsApplicationDefined() && rule->GetState() != QOR::RuleStateRelax;
         });
}

// The geometry is read only for a rotating drag, as the first half of the test ends the rest.
bool ConfigureManager2::EntityIsOnRotateAxis(int entity) const {
  GeometryDefinition definition;
  if (operationsManager_->GetFirstOperationType() != QOR::OperationTypeDragRotate ||
      !HasAxis(interaction_->GetBXUtils().EntityGetGeometryDefinition(entity, definition))) {
    return false;
  }
  Vec position, direction;
  // Both calls return nonzero when they fail, hence the negations: position and direction are
  // compared only after both were filled.
  return !operationsManager_->GetOperationPosition(position) && !operationsManager_->GetDirection(direction) &&
         AreLinesCoincident(position, Dir(direction), definition.position, definition.axis);
}

// What counts as aligned depends on the operation. In a linear drag it is enough that the line
// runs parallel to the direction, wherever it lies; in a scaling drag the line must pass through
// the operation's position. Each case also asks for its own kind of selection. Circles are judged
// by the rotation axis alone.
bool ConfigureManager2::EntityAxisIsAlignedWithOperation(int entity) const {
  if (!interaction_->EntityIsProfileOrSketchEdge(entity)) return false;
  GeometryDefinition definition;
  const EntityClass kind = interaction_->GetBXUtils().EntityGetGeometryDefinition(entity, definition);
  if (kind != EntityClass::Line) return kind == EntityClass::Circle && EntityIsOnRotateAxis(entity);
  const RefDefPair pair = {entity, nullptr};
  // Holds a direction in the first case and a position in the second.
  Vec place;
  switch (operationsManager_->GetFirstOperationType()) {
    case QOR::OperationTypeDragLinear:
      return IsRigidlySelectedOrMadeRigid(pair) && !operationsManager_->GetDirection(place) &&
             AreDirsParallel(Dir(place), definition.axis);
    case QOR::OperationTypeDragScaleValue:
      return IsEffectivelySelectedOrScaled(pair) && !operationsManager_->GetOperationPosition(place) &&
             IsPointOnLine(place, definition.position, definition.axis);
    default:
      return false;
  }
}

// Purity.

bool ConfigureManager2::IsReblendPure(int face, double* radius) { return purity_->GetReblendPurity(face, radius); }

bool ConfigureManager2::IsChamferPure(int face) { return purity_->GetChamferPurity(face); }

// The unnamed number plays no part in the answer.
bool ConfigureManager2::IsFirstEntityListOnlyPure(int, const std::vector<int>& first, const std::vector<int>& second) {
  return purity_->IsFirstEntityListOnlyPure(first, second);
}

// Purity is asked by entity, so the instance makes no difference. An empty list counts as pure.
bool ConfigureManager2::AreAllEntitiesPure(const Pairs& pairs) {
  return std::ranges::none_of(pairs,
                              [this](const RefDefPair& pair) { return purity_->QueryEntityImpurity(pair.entity); });
}

// Before the library has configured, what the solver was given counts. A connection can stand for it.
bool ConfigureManager2::GetFoundDataSolverStatus(const ConfigureFoundData& data, bool* isInSolver, bool* isImpure) {
  *isImpure = true;
  // The order of the branches decides: data that is always configured counts as in the solver even
  // if it would otherwise be left out. The first three branches leave isImpure true, and only the
  // last can clear it.
  if (data.isAlwaysConfigured) {
    *isInSolver = true;
  } else if (IsLeftOutOfFoundData(data)) {
    *isInSolver = false;
  } else if (!solver_->GetVRMConfigureStatusIsAvailable()) {
    *isInSolver = data.IsEffectivelyInSolver(*solver_);
  } else {
    // If the connection is pure, its own answer for isInSolver stands. If it is impure, the data
    // is asked directly and may replace that answer.
    purity_->GetConnections().GetFoundDataConnectionStatus(data, *isImpure, *isInSolver);
    if (*isImpure) data.IsConfigured(*solver_, *isInSolver);
  }
  return true;
}

// A virtual vertex is left out if its object is missing or of another class, or if it is a tipping
// point. A relation is left out only if it was found and is tangent between a blend and its under;
// a reblend, if internal dimensions are not defined as rules. Other types are never left out.
bool ConfigureManager2::IsLeftOutOfFoundData(const ConfigureFoundData& data) const {
  if (data.type == ConfigureFoundDataType::VirtualVertex) {
    const auto* const vertex = dynamic_cast<const VirtualVertex*>(data.object);
    return !vertex || tipping_->IsTippingPoint(vertex->GetVirtualPointEntityTag());
  }
  if (data.type == ConfigureFoundDataType::Relation) {
    // The cast is unchecked, so the type of the data must agree with its object.
    const auto* const relation = static_cast<const Relation*>(data.object);
    return IsRelationFound(relation) && relation->IsTangentAtEdgeBetweenABlendAndItsUnder();
  }
  return data.type == ConfigureFoundDataType::Reblend && !interaction_->DefineInternalDimensionsAsRules();
}

// Fixed. What the edit itself moves never is.

bool ConfigureManager2::IsRefDefPairFixed(const RefDefPair& pair) { return relations_->HasFixedRelation(pair); }

// The seed test goes by entity alone, so a seed is exempt in all its instances.
bool ConfigureManager2::IsRefDefPairFixedForSubtype(const RefDefPair& pair, QOR::RelationSubtype subtype) {
  return !IsInitialSeedEntity(pair.entity) && interaction_->IsRefDefPairFixed(pair, subtype, nullptr);
}

// Rules.

namespace {

// The counts 2, 0 and 1 give "2,0,1"; no counts give an empty text.
std::string JoinCounts(const std::vector<int>& counts) {
  std::string text;
  for (const int count : counts) text += (text.empty() ? "" : ",") + std::to_string(count);
  return text;
}

}  // namespace

// By type, how many there are, and how many of them the library was never given to try.
std::vector<std::string> ConfigureManager2::TestGetRuleTypeStatistics() {
  // The type of a rule is its index, without a bounds check, so RuleTypeDoNotSlide must stay the
  // highest type or the size must grow with it.
  std::vector<int> counts(QOR::RuleTypeDoNotSlide + 1), untried(counts.size());
  bool isAnyCounted = false;
  for (const ConfigureRule& rule : rules_.GetRules()) {
    const ConfigureRule* const added = GetAddedRule(rule);
    // Hard rules are left out, and so are those that another rule stands for, so that a redundant
    // rule is not counted beside its standing one.
    if (rule.isHardRule || (added && !(added->GetRuleData() == rule.GetRuleData()))) continue;
    isAnyCounted = true;
    ++counts[rule.type];
    // Of two rules of one type, one taken and one only built, the counts are 2 and 1 untried.
    if (rule.GetConfigureRuleStatus(solver_) != ConfigureRule::Taken) ++untried[rule.type];
  }
  // No rules counted gives an empty list and not two rows of zeros.
  if (!isAnyCounted) return {};
  return {JoinCounts(counts), JoinCounts(untried)};
}

// Features and heights.

// It rounds the corner between two planes that run nearly the same way.
bool ConfigureManager2::IsBlendUnderConfigurationValid(int blend, const std::vector<std::vector<int>>* unders) {
  BXUtils& kernel = interaction_->GetBXUtils();
  if (kernel.EntityGetGeometryClass(blend) != EntityClass::Cylinder) return false;
  std::vector<std::vector<int>> own;
  // The model is asked only if the caller has not brought the unders along.
  if (!unders) interaction_->Model()->EntityGetBlendUnders(blend, own);
  std::vector<Dir> normals;
  for (const std::vector<int>& side : unders ? *unders : own) {
    // Only the first two sides matter. A third one is not even checked for being a plane.
    if (normals.size() == 2) break;
    // The first face speaks for its whole side.
    if (side.empty() || kernel.EntityGetGeometryClass(side.front()) != EntityClass::Plane) return false;
    normals.push_back(kernel.PlaneGetNormal(kernel.TopolGetGeometry(side.front())));
  }
  // Pi / 9 is 20 degrees. Normals 15 degrees apart give a difference of -5, which is not positive,
  // and pass; 30 degrees give +10 and fail. Exactly 20 still passes.
  constexpr double kLargestAngle = std::numbers::pi / 9;
  // The count is tested first, because with fewer than two sides there is no second normal to
  // read.
  return normals.size() == 2 &&
         !IsPositiveAngular(AbsoluteMinRadAngleBetweenDirs(normals[0], normals[1]) - kLargestAngle) &&
         generators_->EntityAxisIsLockable(blend);
}

bool ConfigureManager2::RigidFeatureHasLayerFace(QOR::Version version, int face, int rigidFeature) {
  return features_->RigidFeatureHasLayerFace(version, face, rigidFeature);
}

bool ConfigureManager2::IsRigidFeaturePure(int feature) { return !purity_->IsRigidFeatureImpure(feature); }

bool ConfigureManager2::ShouldAddProfileArcHeightConstruction(int entity) {
  return profiles_->ShouldAddProfileArcHeightConstruction(entity);
}

// Answered by the cylinder heights of the profiles, which receive the caller's pointers unchanged.
bool ConfigureManager2::GetEntityRecordFlag(int face, int* firstEdge, int* secondEdge, std::vector<int>* vertices) {
  return profiles_->GetCylinderHeight(face, firstEdge, secondEdge, vertices);
}

// Appends: what the caller already has in the list stays, and repeats are not removed.
void ConfigureManager2::GetVirtualVerticesUsedForCylinderHeightLocking(std::vector<VirtualVertex*>& virtualVertices) {
  const std::vector<VirtualVertex*>& used = profiles_->GetVirtualVerticesOfCylinderHeights();
  virtualVertices.insert(virtualVertices.end(), used.begin(), used.end());
}

}  // namespace VOVERAD019
