/*
 * Brings features that the host constructs by callback into the find. Such a feature is queued
 * while propagating and otherwise handled at once: it is recorded, the host names the relations,
 * rules and equations behind it, and these are propagated into a pair list of the feature's own.
 * From that list the thickness faces that may tip are picked, and then it is merged into the
 * caller's next wave. The set of handled features keeps the host from being asked twice about the
 * same one.
 */
#include <algorithm>
#include <iterator>

#include "adaptors/kernel/BXUtils.h"
#include "adaptors/toolkit/KYMUtils.h"
#include "configure/ConfigureFoundData.h"
#include "configure/algorithm1/ConfigureManager.h"
#include "features/ModelDataCache.h"
#include "host/Array.h"
#include "host/Geometry.h"
#include "host/Result.h"
#include "interaction/Interaction.h"
#include "interaction/base/ObjectCast.h"
#include "modelling/operations/OperationsManager.h"
#include "relations/Relation.h"
#include "relations/Rule.h"

namespace VOVERAD019 {
QOR::ResultType ConfigureManager::FollowComplexFeature(const Walk& walk, int feature) {
  // Only this path can report a failure of the host. A queued feature reports success, since
  // nothing has been asked yet.
  if (!isPropagating_) return AddComplexProceduralFeatureData(walk, feature, nullptr);
  if (walk.features) walk.features->push_back(feature);
  return {};
}

// The host decides about the plates that its feature holds.
void ConfigureManager::FreePlatesOfFeature(int feature) {
  std::vector<int> topologies;
  KYMUtils::AskFeatureTopolList(feature, *interaction_->GetFeatureMultipleBodyParameters(feature), topologies);
  for (const int topology : topologies) {
    // Only layer faces count, so a thickness face of the feature does not by itself take its plate
    // off the candidates.
    if (!interaction_->Model()->FaceIsLayerFace(topology)) continue;
    const int plate = interaction_->Model()->FaceGetPlate(topology);
    potentialFixedPlates_.RemovePlate(plate);
    featurePlates_.insert(plate);
  }
}

// The host tells by which relations, rules and equations it makes the feature. Each feature is asked about once.
QOR::ResultType ConfigureManager::AddComplexProceduralFeatureData(const Walk& walk, int feature,
                                                                  std::vector<TippingData>* tipping) {
  // Marked before the callback, so a feature for which the callback fails is not tried again
  // either. A second call returns success without doing anything. Rigid features use the same set.
  if (!handledFeatures_.insert(feature).second) return {};
  recreateFeatures_.push_back(feature);
  foundData_->AddData({.type = ConfigureFoundDataType::ProceduralFeature, .foundLevel = walk.level, .entity = feature});

  QOR::Array<int> objects;
  QOR::Array<QOR::Array<QOR::IntegerDoublePair>> equations;
  if (const QOR::ResultType result = CPFConstructionCallback(feature, objects, equations)) return result;

  // The tipping step must see only the pairs that this feature brought in, not those already
  // waiting in walk.next, hence the separate list. The merge also runs after a failure, so pairs
  // collected up to then are kept.
  Pairs next;
  const Walk own = {walk.level, next, walk.reached, walk.countFound};
  QOR::ResultType result = AddConstructionObjects(own, feature, objects);
  if (!result) result = AddEquationData(own, equations, feature);
  if (tipping) AddTippingDataForCPF(feature, next, *tipping);
  std::ranges::copy(next, std::back_inserter(walk.next));
  return result;
}

QOR::ResultType ConfigureManager::AddConstructionObjects(const Walk& walk, int feature, const QOR::Array<int>& tags) {
  std::vector<Rule*> rules;
  for (int i = 0; i < tags.GetSize(); ++i) {
    TaggedEntity* const object = interaction_->FindTaggedEntityFromTag(tags[i]);
    if (auto* const relation = ObjectCast<Relation>(object)) {
      AddConstructionObject(feature, *relation);
      PropagateRelation(walk, relation, feature);
    } else if (auto* const rule = dynamic_cast<Rule*>(object)) {
      AddConstructionObject(feature, *rule);
      rules.push_back(rule);
      PropagateRule(walk, rule);
    } else {
      // An object of another kind ends the loop at once. Those before it have been propagated by
      // then, but the rules gathered so far are not mapped.
      return QOR::ResultTypeObjectUnfit;
    }
  }
  MapExistingRules(rules, isPropagating_, isPropagating_ ? walk.level : -1);
  return {};
}

// Each equation ties values of relations. A term without a relation is the constant.
QOR::ResultType ConfigureManager::AddEquationData(const Walk& walk,
                                                  const QOR::Array<QOR::Array<QOR::IntegerDoublePair>>& equations,
                                                  int feature) {
  for (int i = 0; i < equations.GetSize(); ++i) {
    EquationDataForRelation equation;
    for (int j = 0; j < equations[i].GetSize(); ++j) {
      const QOR::IntegerDoublePair& term = equations[i][j];
      Relation* relation = nullptr;
      // A relation is accepted only if it exists, is not being changed itself and is of a type
      // with a value. Terms (7, 2.0) and (0, -10.0) give one term on the relation with tag 7 and
      // one on a null relation with -10.0.
      if (term.GetInteger()) {
        relation = interaction_->FindRelationFromTag(term.GetInteger());
        if (!relation || operationsManager_->IsRelationBeingChanged(relation) ||
            !Relation::IsValueType(relation->GetRelationType())) {
          return QOR::ResultTypeRelationUnusable;
        }
        PropagateRelation(walk, relation, feature);
        operationsManager_->AddVariableRelation(relation);
      }
      equation.AddTerm(relation, term.GetValue());
    }
    AddFoundData({.type = ConfigureFoundDataType::Equation,
                  .foundLevel = walk.level,
                  .callbackFeature = feature,
                  .equation = equation});
  }
  return {};
}

// A feature that joins two plates, as a bend does: the thickness faces on which it rests may tip, on the plate that
// stays, else on the one that was met later.
void ConfigureManager::AddTippingDataForCPF(int feature, const Pairs& pairs, std::vector<TippingData>& tipping) {
  std::set<int> faces;
  for (const RefDefPair& pair : pairs) {
    // Edges and vertices stand for the faces around them, and the set drops a face that is reached
    // from several of them.
    if (interaction_->GetBXUtils().EntityIsFace(pair.entity))
      faces.insert(pair.entity);
    else
      std::ranges::copy(interaction_->GetBXUtils().EdgeOrVertexGetFaces(pair.entity),
                        std::inserter(faces, faces.end()));
  }
  std::erase_if(faces, [this](int face) { return !interaction_->Model()->FaceIsThicknessFace(face); });
  if (faces.empty()) return;

  std::vector<int> unders;
  std::map<int, std::vector<int>> facesByPlate;
  KYMUtils::AskFeatureUnders(feature, *interaction_->GetFeatureMultipleBodyParameters(feature), unders);
  for (const int face : faces) {
    // A face counts only if the feature rests on it and it has no complex feature of its own.
    if (std::ranges::count(unders, face) && !interaction_->Model()->TopolHasComplexFeature(face))
      facesByPlate[interaction_->Model()->FaceGetPlate(face)].push_back(face);
  }
  // With one plate, or with three, there is no pair to choose between. The map is sorted by plate,
  // so its first and last entries are the two different plates.
  if (facesByPlate.size() != 2) return;
  const auto& [lower, lowerFaces] = *facesByPlate.begin();
  const auto& [higher, higherFaces] = *facesByPlate.rbegin();
  if (!KYMUtils::FindJointBetweenPlates(GetVersion(), lower, higher)) return;

  // The fixed flag is compared first and the plate order second, and the faces of the greater
  // plate tip: (true, 1) beats (false, 5), and (false, 5) beats (false, 3). Equal pairs create
  // nothing.
  const auto orderOf = [this](int plate) { return std::pair(PlateHasFixedLayerFace(plate), GetPlateOrder(plate)); };
  const auto lowerOrder = orderOf(lower);
  const auto higherOrder = orderOf(higher);
  if (lowerOrder != higherOrder) CreateTippingData(lowerOrder > higherOrder ? lowerFaces : higherFaces, tipping);
}

}  // namespace VOVERAD019
