// What a configure asks of the model a thousand times, looked up once: parts, coordinate systems, constructions.

#include <algorithm>

#include "adaptors/kernel/BXUtils.h"
#include "configure/ConfigureManagerBase.h"
#include "configure/OrtholockFaceExcluder.h"
#include "host/Enums.h"
#include "host/Result.h"
#include "interaction/Instance.h"
#include "interaction/InteractionBase.h"
#include "interaction/Reference.h"
#include "interaction/geometry/CoordinateSystem.h"
#include "modelling/operations/OperationsManager.h"
#include "relations/ChangedRelation.h"
#include "relations/DrivenApart.h"
#include "relations/Relation.h"
#include "relations/ResizedBlends.h"
#include "sheetmetal/BendConstruction.h"
#include "sheetmetal/ContourFlange.h"
#include "sheetmetal/Corner.h"
#include "sheetmetal/PlateConstruction.h"

namespace VOVERAD019 {
namespace {

// True when a blend radius is being dragged, or when at least one relation has changed and all
// changed ones are radii. The test for empty matters, since all_of holds on an empty range and an
// edit that changes no relation would otherwise count.
bool ChangesRadiiAlone(const OperationsManager& operations) {
  OperationsManager::Relations changed = operations.GetRelationsMeant();
  std::erase_if(changed, [&operations](Relation* relation) { return !IsChanged(operations, relation); });
  const auto isRadius = [](const Relation* relation) { return relation->GetRelationType() == QOR::RelationTypeRadius; };
  return operations.GetFirstOperationType() == QOR::OperationTypeDragBlendRadius ||
         (!changed.empty() && std::ranges::all_of(changed, isRadius));
}

// By a relation, say. A reference with which the host once placed it holds nothing.
bool IsHeldAsAWhole(const Instance& instance) {
  // Both conditions are needed: a positioning reference with an object count of zero does not hold
  // the instance.
  return std::ranges::any_of(instance.GetReferences(), [](const Reference* reference) {
    return reference->GetBehaviour() == QOR::ReferenceBehaviourPositioning && reference->GetObjectCount() > 0;
  });
}

// Whether the body of the entity has a coordinate system, and which.
bool FindByBody(const std::map<QORBody, CoordinateSystem*>& systems, Interaction* interaction, int entity,
                CoordinateSystem** found) {
  // With no systems recorded, the parent body need not be looked up. On failure the output is left
  // as it was, and callers who want just the yes or no may pass null for it.
  if (systems.empty()) return false;
  const auto system = systems.find(BaseOf(interaction)->EntityGetParentBody(entity));
  if (system == systems.end()) return false;
  if (found) *found = system->second;
  return true;
}

}  // namespace

void ConfigureManagerBase::InitialiseCachedData() {
  CacheParts();
  CollectPatternRedundantData(BaseOf(interaction_)->GetPatterns());
  CacheCoordinateSystems();
  for (BendConstruction* const bend : BaseOf(interaction_)->GetBendConstructions()) {
    // A feature of 0 means there is nothing to record. If two bends give the same feature, the
    // later one replaces the earlier, whereas the plates below are gathered in a list per feature.
    if (const int feature = bend->DetermineCPF()) cpfBendConstructions_[feature] = bend;
  }
  for (PlateConstruction* const plate : BaseOf(interaction_)->GetPlateConstructions()) {
    for (const int feature : plate->DetermineCPFs()) cpfPlateConstructions_[feature].push_back(plate);
  }
  CacheFlangesAndCorners();
  ortholockFaceExcluder_->SetMirrorManager(GetMirrorManager());
}

// Built on the first call and kept, so later calls return the same object and do not build it from
// the interaction again.
const DrivenApart& ConfigureManagerBase::GetDrivenApart() const {
  if (!drivenApart_) drivenApart_ = std::make_unique<DrivenApart>(*interaction_);
  return *drivenApart_;
}

bool ConfigureManagerBase::IsTooMuchTold() const {
  // The test asks whether an answer is stored, not whether it is true, so a stored false is not
  // worked out again either.
  if (!isTooMuchTold_) isTooMuchTold_ = IsChangedDistanceHeld(*interaction_);
  return *isTooMuchTold_;
}

bool ConfigureManagerBase::IsBevelTold(int face) const {
  if (!toldBevels_) toldBevels_ = std::make_unique<ToldBevels>(*interaction_);
  return toldBevels_->IsTold(face);
}

// Returns a reference into the stored result, which stays valid as long as that member is neither
// replaced nor destroyed.
const std::set<int>& ConfigureManagerBase::GetResizedBlends() const {
  if (!resizedBlends_) resizedBlends_ = FindResizedBlends(*interaction_);
  return *resizedBlends_;
}

// One instance that is held as a whole is enough for a part to keep its shape. Where the edit starts, it decides
// itself.
void ConfigureManagerBase::CacheParts() {
  for (Instance* const instance : BaseOf(interaction_)->GetInstances()) {
    PartInstances& part = partInstances_[instance->GetQORPart()];
    part.instances.push_back(instance);
    // Once false, this stays false for the rest of the loop: if the second of three instances is
    // held, the third cannot make the part modelling again.
    part.isModelling = part.isModelling && !IsHeldAsAWhole(*instance);
  }
  if (partInstances_.empty() || !operationsManager_) return;
  // Seeds come after the loop over instances because they overrule what it found.
  Pairs seeds;
  operationsManager_->GetSeedData(seeds);
  for (const RefDefPair& seed : seeds) {
    const auto part = partInstances_.find(QORPart(interaction_, seed.entity));
    if (part == partInstances_.end()) continue;
    // Preset to modelling, which stands unless the lookup writes another behaviour.
    QOR::ReferenceBehaviour behaviour = QOR::ReferenceBehaviourModelling;
    Reference::FindBehaviourForEntity(interaction_, seed.entity, behaviour);
    // Assigned, not combined with the earlier value: a seed can make a part modelling although one
    // of its instances is held. With two seeds in one part, the later one decides.
    part->second.isModelling = behaviour == QOR::ReferenceBehaviourModelling;
  }
}

void ConfigureManagerBase::CacheCoordinateSystems() {
  for (CoordinateSystem* const system : BaseOf(interaction_)->GetCoordinateSystems()) {
    const QORBody auxiliaryBody = system->GetAuxiliaryBody();
    // Done before the entity type is asked for, so a system without a type still gets into this
    // list.
    if (auxiliaryBody.IsNotNull()) auxiliaryBodyCoordinateSystemLists_[auxiliaryBody].push_back(system);

    CoordinateSystem::EntityType type{};
    if (!system->GetCSysEntityType(type)) continue;
    if (type == CoordinateSystem::EntityType::Body) {
      // The first system found for a body is kept, and later ones for the same body are ignored
      // here. The lists above keep them all.
      bodyCoordinateSystems_.try_emplace(system->GetBody(), system);
    } else if (type == CoordinateSystem::EntityType::RigidFeature && auxiliaryBody.IsNotNull()) {
      auxiliaryBodyCoordinateSystems_.try_emplace(auxiliaryBody, system);
    }
  }
}

// A corner that has lost a side holds nothing, but it cannot be edited. One whose bends differ could not follow plates:
// the edit that makes them alike again moves none.
void ConfigureManagerBase::CacheFlangesAndCorners() {
  for (ContourFlange* const flange : BaseOf(interaction_)->GetContourFlanges()) {
    flange->BuildCachedData(sheetMetal_);
    sheetMetal_.flangeEditTypes.try_emplace(flange);  // the host can ask about each
  }
  // The &= below does not short-circuit, so corners after an unfit one still build their data.
  // Using && with the call on the right would stop that.
  bool areFit = true;
  for (Corner* const corner : BaseOf(interaction_)->GetCorners())
    areFit &= corner->BuildCachedData(sheetMetal_) != QOR::ResultTypeCornerInvalid;
  // An unfit corner is let through if the edit changes radii alone. Without an operations manager
  // there is no such exception. The return also skips the check of edited corners and the handing
  // over of corner data.
  if (!areFit && !(operationsManager_ && ChangesRadiiAlone(*operationsManager_))) {
    configureResult_ = QOR::ResultTypeCornerInvalid;
    return;
  }
  std::set<Corner*, TaggedEntityPtrLessThan> edited;
  if (operationsManager_) operationsManager_->GetEditedCorners(edited);
  const auto hasBothSides = [this](Corner* corner) {
    // The two sides of a corner are filed under 1 and -1, and both keys must be present.
    return sheetMetal_.cornerLabelFaces.contains({corner, 1}) && sheetMetal_.cornerLabelFaces.contains({corner, -1});
  };
  // With no edited corners all_of holds and the result stays as it was. A failure here sets the
  // result but does not return, so the excluder still gets the corner data.
  if (!std::ranges::all_of(edited, hasBothSides)) configureResult_ = QOR::ResultTypeCornerInvalid;
  ortholockFaceExcluder_->SetGeneralCornerData(sheetMetal_);
}

// A null part is not looked up and gives an empty list, as does an unknown one. The list is a
// copy, so changing it leaves the cache alone.
std::vector<Instance*> ConfigureManagerBase::GetInstancesOfPart(const QORPart& part) const {
  const auto found = part.IsNull() ? partInstances_.end() : partInstances_.find(part);
  return found == partInstances_.end() ? std::vector<Instance*>() : found->second.instances;
}

// The order of the tests matters: without any instances even a null part counts as modelling,
// while with instances a null part does not. A part that is not in the map counts as modelling.
bool ConfigureManagerBase::IsModellingQORPart(const QORPart& part) const {
  if (partInstances_.empty()) return true;
  if (part.IsNull()) return false;
  const auto found = partInstances_.find(part);
  return found == partInstances_.end() || found->second.isModelling;
}

bool ConfigureManagerBase::IsEntityInModellingPart(int entity) const {
  // Entities that are not topology are turned down first. The test for empty then spares finding
  // the part when there are no instances.
  return BXUtils().EntityIsTopology(entity) &&
         (partInstances_.empty() || IsModellingQORPart(QORPart(interaction_, entity)));
}

// An instance is not its own image, and two instances of a part that keeps its shape are not
// images either.
bool ConfigureManagerBase::AreImages(const Instance* a, const Instance* b) const {
  return a && b && a != b && a->GetQORPart() == b->GetQORPart() && IsModellingQORPart(a->GetQORPart());
}

// Gives all systems on the auxiliary body, whatever their type, where
// IsEntityOnAuxiliaryBodyWithCoordinateSystem finds just the first one of a rigid feature.
std::vector<CoordinateSystem*> ConfigureManagerBase::GetCoordinateSystemsOnAuxiliaryBodyOfEntity(int entity) const {
  if (auxiliaryBodyCoordinateSystemLists_.empty()) return {};
  const auto found = auxiliaryBodyCoordinateSystemLists_.find(BaseOf(interaction_)->EntityGetParentBody(entity));
  return found == auxiliaryBodyCoordinateSystemLists_.end() ? std::vector<CoordinateSystem*>() : found->second;
}

bool ConfigureManagerBase::IsEntityOnBodyWithCoordinateSystem(int entity, CoordinateSystem** found) const {
  return FindByBody(bodyCoordinateSystems_, interaction_, entity, found);
}

bool ConfigureManagerBase::IsEntityOnAuxiliaryBodyWithCoordinateSystem(int entity, CoordinateSystem** found) const {
  return FindByBody(auxiliaryBodyCoordinateSystems_, interaction_, entity, found);
}

// A pair without a reference in the map gives an empty list, not an error. The two methods below
// do the same.
std::vector<BendConstruction*> ConfigureManagerBase::GetBendConstructionsOfRefDefPair(const RefDefPair& pair) const {
  const Reference* const reference = BaseOf(interaction_)->FindInReferenceMap(pair, false);
  return reference ? reference->GetBendConstructions() : std::vector<BendConstruction*>();
}

std::vector<CoordinateSystem*> ConfigureManagerBase::GetCoordinateSystemsOfRefDefPair(const RefDefPair& pair) const {
  // Spares the lookup in the reference map when the interaction has no coordinate systems.
  if (BaseOf(interaction_)->GetCoordinateSystems().empty()) return {};
  const Reference* const reference = BaseOf(interaction_)->FindInReferenceMap(pair, false);
  return reference ? reference->GetCoordinateSystems() : std::vector<CoordinateSystem*>();
}

std::vector<PlateConstruction*> ConfigureManagerBase::GetPlateConstructionsOfRefDefPair(const RefDefPair& pair) const {
  const Reference* const reference = BaseOf(interaction_)->FindInReferenceMap(pair, false);
  return reference ? reference->GetPlateConstructions() : std::vector<PlateConstruction*>();
}

}  // namespace VOVERAD019
