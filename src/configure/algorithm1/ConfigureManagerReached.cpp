/*
 * Keeps the books of a propagation: which entities are queued for the next wave, which have been
 * reached, and which may turn out to stay. Follow joins the first two, queueing an entity in its
 * known places and then marking it as reached. Potentially fixed entities are held in one set in
 * which a plate represents its layer faces, so adding, removing and asking all translate a layer
 * face to its plate first. AddReferenceToNextWave consults that set to hold back supports, so an
 * entity has to be removed from it before it can be queued that way.
 */
#include <algorithm>
#include <iterator>
#include <utility>

#include "adaptors/kernel/BXUtils.h"
#include "configure/ConfigureFoundData.h"
#include "configure/algorithm1/ConfigureManager.h"
#include "features/ModelDataCache.h"
#include "interaction/Instance.h"
#include "interaction/InteractionBase.h"
#include "interaction/Reference.h"
#include "interaction/base/ObjectCast.h"
#include "modelling/operations/OperationsManager.h"
#include "relations/EquivalenceClass.h"

namespace VOVERAD019 {

bool ConfigureManager::AddFoundData(const ConfigureFoundData& data) {
  // A false result tells the caller to stop: PropagateRelation then leaves the ends of the
  // relation unfollowed.
  if (IsFoundDataRelaxed(data)) return false;
  foundData_->AddData(data);
  return true;
}

void ConfigureManager::MarkReached(int entity, Instance* instance, Pairs& reached) {
  reached.push_back({entity, instance});
  // The members of a class headed by the entity join the reached list, but only the entity itself
  // enters reachedEntities_.
  EquivalenceClass* headed = nullptr;
  if (BaseOf(interaction_)->IsEntityReferenceEquivalenceClassHead(entity, &headed))
    std::ranges::copy(headed->GetAllReferences(), std::back_inserter(reached));
  reachedEntities_.insert(entity);
}

// With all places in which the entity is known, and as the classes are seen that led here.
void ConfigureManager::AddToWave(const RefDefPair& pair, Pairs& next) {
  // Marks where the new places begin. If next held 3 pairs and 2 are appended, only those 2 are
  // repeated for the instances in seenIn_.
  const auto first = static_cast<std::ptrdiff_t>(next.size());
  AddEntityRefDefPairsOnce(pair, next, true, inWave_);
  if (seenIn_.empty()) return;
  // Loops over a copy, because push_back on next may reallocate it and invalidate its iterators.
  for (const RefDefPair& place : Pairs(next.begin() + first, next.end())) {
    const QORPart part(interaction_, place.entity);
    for (Instance* const instance : seenIn_) {
      if (instance->GetQORPart() == part) next.push_back({place.entity, instance});
    }
  }
}

void ConfigureManager::Follow(const Walk& walk, int entity, Instance* instance) {
  AddToWave({entity, instance}, walk.next);
  MarkReached(entity, instance, walk.reached);
}

void ConfigureManager::AddReferenceToNextWave(const ReferenceBase* reference, Pairs& next) {
  // A reference that is not of this class gives null and goes straight to the wave.
  const auto* const support = ObjectCast<Reference>(reference);
  if (support && !support->GetInstance() && HasEndData(*support) && IsPotentialFixedEntity(support->GetEntityTag())) {
    return;
  }
  AddToWave(reference->GetRefDefPair(), next);
}

bool ConfigureManager::HasOperationOfType(QOR::OperationType type) const {
  // Without an operations manager there is no operation of any type.
  return operationsManager_ && operationsManager_->HasOperationOfType(type);
}

// Potentially fixed: the plate stands for its layer faces.

void ConfigureManager::AddPotentialFixedEntity(int entity, int level) {
  if (fixedReferences_.IsFixedByConfigure({entity})) return;
  if (!BaseOf(interaction_)->Model()->FaceIsLayerFace(entity)) {
    potentialFixedEntities_.insert(entity);
    return;
  }
  const int plate = BaseOf(interaction_)->Model()->FaceGetPlate(entity);
  if (!plate || plateRecords_.contains(plate)) return;
  // The level and step of the first support are kept when the same plate is met again.
  supportingPlates_.try_emplace(plate, level, propagationStep_);
  potentialFixedEntities_.insert(plate);
}

void ConfigureManager::RemovePotentialFixedEntity(int entity) {
  if (isAddingComplexFeature_ || potentialFixedEntities_.empty()) return;
  const bool isLayerFace = BaseOf(interaction_)->Model()->FaceIsLayerFace(entity);
  // Erasing comes before the visit to the class members, and an entity that is not in the set ends
  // here. Together they keep the recursion finite even if classes refer to each other.
  if (!potentialFixedEntities_.erase(isLayerFace ? BaseOf(interaction_)->Model()->FaceGetPlate(entity) : entity))
    return;

  EquivalenceClass* headed = nullptr;
  // Faces, edges and vertices end here; other entities that head a class pass the removal on to
  // its members.
  if (BaseOf(interaction_)->GetBXUtils().EntityIsFaceEdgeOrVertex(entity)) return;
  if (!BaseOf(interaction_)->IsEntityReferenceEquivalenceClassHead(entity, &headed)) return;
  for (const RefDefPair& member : headed->GetAllReferences(true)) RemovePotentialFixedEntity(member.entity);
}

bool ConfigureManager::IsPotentialFixedEntity(int entity) const {
  // Spares the model query below while nothing is potentially fixed.
  if (potentialFixedEntities_.empty()) return false;
  if (potentialFixedEntities_.contains(entity)) return true;
  return BaseOf(interaction_)->Model()->FaceIsLayerFace(entity) &&
         potentialFixedEntities_.contains(BaseOf(interaction_)->Model()->FaceGetPlate(entity));
}

}  // namespace VOVERAD019
