/*
 * Follows an entity to the complex procedural features connected with it, and hands these to the
 * solver as found data. AddConnectedComplexProceduralFeatureData tries five routes in turn, and
 * all of them end in ProcessComplexProceduralFeature. There the host may be asked what the feature
 * is made by; the objects, rules and equations it names are given to the manager before the
 * feature goes to the solver. Sets of entities, seed geometries and features already met keep the
 * walk from repeating itself. False from a step travels up and stops the routes that are left.
 */
#include "configure/algorithm2/ConnectedFeatures.h"

#include <algorithm>

#include "adaptors/kernel/BXUtils.h"
#include "adaptors/toolkit/KYMUtils.h"
#include "configure/ConfigureFoundData.h"
#include "configure/OrtholockFaceExcluder.h"
#include "configure/algorithm2/ConfigureManager2.h"
#include "configure/algorithm2/ConnectedRelations.h"
#include "configure/algorithm2/TippingRules.h"
#include "diagnostics/ExpansionTimer.h"
#include "features/ModelDataCache.h"
#include "host/Array.h"
#include "host/Geometry.h"
#include "host/Result.h"
#include "interaction/Interaction.h"
#include "interaction/Reference.h"
#include "interaction/base/Orderings.h"
#include "interaction/geometry/CoordinateSystem.h"
#include "modelling/operations/OperationsManager.h"
#include "relations/Relation.h"
#include "relations/Rule.h"
#include "sheetmetal/BendConstruction.h"
#include "sheetmetal/PlateConstruction.h"

namespace VOVERAD019 {

// True means that the walk may go on, not that a feature was found: entities already met, edges,
// vertices and entities on a body with a coordinate system all give true without being followed.
// The entity is marked before the routes are tried.
bool ConnectedFeatures::AddConnectedComplexProceduralFeatureData(int entity) {
  if (!processedForComplexFeatures_.insert(entity).second) return true;
  const EntityClass entityClass = kernel_.EntityGetClass(entity);
  if (entityClass == EntityClass::Edge || entityClass == EntityClass::Vertex) return true;
  if (manager_.IsEntityOnBodyWithCoordinateSystem(entity)) return true;

  using Times = InfoCollector;
  const auto timed = [this](Times::ExpansionStage stage, const auto& step) {
    return TimeExpansion(manager_, stage, step);
  };
  // The chain stops at the first route that fails, so later ones are neither run nor timed.
  return timed(Times::kExpandAddConnectedDirectCPFDataTime, [&] { return AddConnectedDirectCPFData(entity); }) &&
         timed(Times::kExpandAddConnectedDependentCPFDataTime, [&] { return AddConnectedDependentCPFData(entity); }) &&
         timed(Times::kExpandAddConnectedBendConstructionCPFDataTime,
               [&] { return AddConnectedBendConstructionCPFData(entity); }) &&
         timed(Times::kExpandAddConnectedPlateConstructionCPFDataTime,
               [&] { return AddConnectedPlateConstructionCPFData(entity); }) &&
         timed(Times::kExpandAddAllCPFsThatShareSeedGeometryTime,
               [&] { return AddAllCPFsThatShareSeedGeometry(entity); });
}

// Zero stands for no feature. The entity's own feature is followed only if the entity remains
// variational and is not a corner thickness face; otherwise the walk simply goes on.
bool ConnectedFeatures::AddConnectedDirectCPFData(int entity) {
  const int own = interaction_.Model()->TopolGetComplexFeature(entity);
  const bool isFollowed =
      own && interaction_.Model()->TopolIsRemainVariational(entity) && !interaction_.IsCornerThicknessFace(entity);
  return !isFollowed || ProcessComplexProceduralFeature(own);
}

bool ConnectedFeatures::AddConnectedDependentCPFData(int entity) {
  std::vector<int> dependent;
  interaction_.EntityGetDependentComplexFeatures(entity, dependent);
  // Sorted by id, so that the order in which the host is asked does not depend on how the features
  // were collected.
  std::ranges::sort(dependent, FeatureLessThanById());
  return std::ranges::all_of(dependent, [this](int feature) { return ProcessComplexProceduralFeature(feature); });
}

bool ConnectedFeatures::AddConnectedBendConstructionCPFData(int entity) {
  return std::ranges::all_of(manager_.GetBendConstructionsOfRefDefPair({entity, nullptr}), [this](auto* bend) {
    const int feature = bend->DetermineCPF();
    // A bend without a feature is passed over and does not stop the walk.
    return !feature || ProcessComplexProceduralFeature(feature);
  });
}

// The features of the bends at which the entity ends a plate.
bool ConnectedFeatures::AddConnectedPlateConstructionCPFData(int entity) {
  const RefDefPair pair = {entity, nullptr};
  return std::ranges::all_of(manager_.GetPlateConstructionsOfRefDefPair(pair), [&](const auto* construction) {
    const int feature = interaction_.Model()->DetermineCPFForConnector(construction->GetConnectorForHealPlaneRDP(pair));
    return !feature || ProcessComplexProceduralFeature(feature);
  });
}

// Goes from the entity to its references, and from these to the identifiers of the features that
// use them. An identifier is not yet a feature, so ProcessCPFOfIdentifier looks it up in the
// entity's body.
bool ConnectedFeatures::AddAllCPFsThatShareSeedGeometry(int entity) {
  if (!followedSeedGeometries_.insert(entity)) return true;
  return std::ranges::all_of(Reference::FindInteractionReferences(&interaction_, entity), [&](const auto* reference) {
    return std::ranges::all_of(reference->GetUsingFeatures(),
                               [&](int identifier) { return ProcessCPFOfIdentifier(entity, identifier); });
  });
}

bool ConnectedFeatures::ProcessCPFOfIdentifier(int entity, int identifier) {
  std::vector<int> features;
  KYMUtils::FindFeaturesInPart(interaction_.EntityGetParentBody(entity).tag(), identifier, features,
                               *interaction_.GetFeatureMultipleBodyParameters(entity));
  // No feature for the identifier is fine, and one is processed. Two or more cannot be told apart,
  // so they give false.
  return features.empty() || (features.size() == 1 && ProcessComplexProceduralFeature(features.front()));
}

// The host tells once what its feature is made by.

bool ConnectedFeatures::ProcessComplexProceduralFeature(int feature) {
  // Marked before the host is asked, so a feature that is reached again by another route, or while
  // it is being built, ends here.
  if (!processedComplexFeatures_.insert(feature).second) return true;
  // If the callback is not allowed, the feature still goes to the solver, only with an empty set
  // of entities.
  if (manager_.IsCPFConstructionCallbackAllowed(feature) && !ConstructFeature(feature)) return false;
  // The answer is not passed on: a refusal by the solver does not end the walk, though
  // HandToSolver keeps a result that comes with it.
  manager_.AddFoundDataToSolver({.type = ConfigureFoundDataType::ProceduralFeature,
                                 .entity = feature,
                                 .entitiesUsedInFeatureCallback = constructionEntities_[feature]});
  return true;
}

bool ConnectedFeatures::ConstructFeature(int feature) {
  QOR::Array<int> objects;
  QOR::Array<QOR::Array<QOR::IntegerDoublePair>> equations;
  // A nonzero result is a failure. It becomes the result of the configure, and nothing of the
  // feature is taken.
  if (const QOR::ResultType result = manager_.CPFConstructionCallback(feature, objects, equations)) {
    manager_.SetConfigureResult(result);
    return false;
  }
  if (objects.GetSize() > 0) {
    const std::vector<int> endCaps = KYMUtils::GetBendFeatureFaces(
        manager_.GetVersion(), feature, *interaction_.GetFeatureMultipleBodyParameters(feature));
    OrtholockFaceExcluder& excluder = manager_.GetOrtholockFaceExcluder();
    // The end caps only tell whether the feature has bend faces; what gets excluded is the host's
    // objects. This must precede the request below, which clears the list, and which is made with
    // or without end caps.
    if (!endCaps.empty()) excluder.AddExcludedFaces(objects);
    excluder.RequestRebuildAndClearExcludedList();
  }
  Construction construction;
  for (int i = 0; i < objects.GetSize(); ++i) {
    // One unfit object fails the whole feature. What was registered with the manager for the
    // objects before it stays there.
    if (TakeConstructionObject(feature, interaction_.FindTaggedEntityFromTag(objects[i]), construction)) continue;
    manager_.SetConfigureResult(QOR::ResultTypeObjectUnfit);
    return false;
  }
  // Rules are mapped only now, when all objects have proved fit.
  manager_.MapRulesToConfigureRules(construction.rules);
  if (!TakeEquations(equations)) return false;
  for (const ReferenceBase* const reference : construction.references) {
    // ProcessComplexProceduralFeature reads this set when it hands the feature to the solver, so
    // it must be filled before returning.
    constructionEntities_[feature].insert(reference->GetRefDefPair());
  }
  for (const int face : FindThicknessFaces(construction)) manager_.Tipping().DefineThicknessFaceTippingRule(face);
  return true;
}

// False for an object that makes no feature.
bool ConnectedFeatures::TakeConstructionObject(int feature, TaggedEntity* object, Construction& construction) {
  // Skips null references, so an optional part, such as an axis that is not given, needs no test
  // of its own.
  const auto add = [&](const auto& references) {
    for (const ReferenceBase* const reference : references) {
      if (reference) construction.references.push_back(reference);
    }
  };
  // A null object fails every cast and ends in the last branch, so an unknown tag is treated like
  // an object of an unfit class.
  if (const auto* const relation = dynamic_cast<Relation*>(object)) {
    add(relation->GetReferences());
  } else if (auto* const rule = dynamic_cast<Rule*>(object)) {
    construction.rules.push_back(rule);
    add(rule->GetReferences());
  } else if (const auto* const system = dynamic_cast<CoordinateSystem*>(object)) {
    add(std::initializer_list<const Reference*>{system->GetOrigin(), system->GetXAxis(), system->GetYAxis(),
                                                system->GetZAxis()});
  } else if (auto* const bend = dynamic_cast<BendConstruction*>(object)) {
    manager_.AddConstruction(feature, *bend);
    add(std::initializer_list<const Reference*>{bend->GetInnerGeometry(), bend->GetOuterGeometry()});
  } else if (auto* const plate = dynamic_cast<PlateConstruction*>(object)) {
    manager_.AddConstruction(feature, *plate);
    add(std::initializer_list<const Reference*>{
        plate->GetHealPlane(interaction_.Model()->DetermineConnectorForCPF(feature))});
  } else {
    return false;
  }
  // Reached only after one of the casts has succeeded, which is what the unchecked cast relies on.
  manager_.AddConstructionObject(feature, *static_cast<Object*>(object));
  return true;
}

// Each ties values of relations, which the edit must not drive by itself.
bool ConnectedFeatures::TakeEquations(const QOR::Array<QOR::Array<QOR::IntegerDoublePair>>& equations) {
  for (int i = 0; i < equations.GetSize(); ++i) {
    EquationDataForRelation equation;
    for (int j = 0; j < equations[i].GetSize(); ++j) {
      const QOR::IntegerDoublePair& term = equations[i][j];
      // Tag 0 marks a term without a relation, which carries just its value. The terms (7, 1), (9,
      // -2) and (0, 5) add relation 7 with 1, relation 9 with -2, and 5 with a null relation.
      Relation* const relation = term.GetInteger() ? interaction_.FindRelationFromTag(term.GetInteger()) : nullptr;
      // Any other tag must lead to a relation that has a value and that the operation is not
      // changing; one bad term ends the whole call.
      const bool isUsable = !term.GetInteger() || (relation && Relation::IsValueType(relation->GetRelationType()) &&
                                                   !manager_.GetOperationsManager()->IsRelationBeingChanged(relation));
      if (!isUsable) {
        manager_.SetConfigureResult(QOR::ResultTypeRelationUnusable);
        return false;
      }
      equation.AddTerm(relation, term.GetValue());
    }
    // An equation is passed on only when all its terms are good. Those completed before a failure
    // have already been added.
    manager_.Relations().AddEquation(equation);
  }
  return true;
}

std::set<int> ConnectedFeatures::FindThicknessFaces(const Construction& construction) const {
  std::set<int> faces;
  for (const ReferenceBase* const reference : construction.references) {
    // A face stands for itself, while an edge or vertex brings in the faces around it. The set
    // keeps a face once, even if several references lead to it.
    const int entity = reference->GetEntityTag();
    const std::vector<int> around =
        kernel_.EntityIsFace(entity) ? std::vector{entity} : kernel_.EdgeOrVertexGetFaces(entity);
    std::ranges::copy_if(around, std::inserter(faces, faces.end()),
                         [this](int face) { return interaction_.Model()->FaceIsThicknessFace(face); });
  }
  return faces;
}

}  // namespace VOVERAD019
