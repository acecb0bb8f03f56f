/*
 * Answers questions about one face, edge or other entity by finding or making its cached data
 * object and passing the question on. While the cache is current, the body table filters first, so
 * an entity of a body without offsets, sheet metal, edge controls or features costs no data
 * object. An entity turned away this way yields null, which the public questions turn into false,
 * 0 or an outside state. Joints with their complex features, and the blend chain answers, live in
 * maps of the cache itself. Several lookups also store their result for the other entities
 * involved, so asking one member of a group answers for the rest.
 */
#include <algorithm>

#include "adaptors/kernel/BXUtils.h"
#include "adaptors/toolkit/FeatureMultipleBodyParameters.h"
#include "adaptors/toolkit/FeatureProperties.h"
#include "adaptors/toolkit/KYMUtils.h"
#include "configure/ConfigureOptions.h"
#include "diagnostics/StageTimer.h"
#include "features/BodyInformationCache.h"
#include "features/DataCacheObject.h"
#include "features/FeatureDataObject.h"
#include "features/FeatureFinder.h"
#include "features/ModelDataCache.h"
#include "features/OffsetDataObject.h"
#include "features/blends/BlendDataUnit.h"
#include "interaction/InteractionBase.h"
#include "modelling/operations/OperationsManager.h"
#include "sheetmetal/Slotdog.h"

// Questions about single entities. Each asks the entity's own answers; but a configure, which asks about thousands,
// first asks whether the body has anything of the kind.
namespace VOVERAD019 {

// Offsets, coincident faces, plates.

OffsetDataObject* ModelDataCache::GetOffsetDataObject(int face) {
  // The body table is consulted only while IsCurrent() holds; otherwise the face type alone
  // decides. Null means no offset data can exist here, and callers must test for it.
  if ((IsCurrent() && !bodies_->EntityIsOffsetBody(face)) || !IsFace(face)) return nullptr;
  return &GetOrMakeDataCacheObject(face).GetOrMakeOffsetDataObject();
}

bool ModelDataCache::FaceGetOffsetData(int face, std::vector<QOROffsetData>& offsets) {
  OffsetDataObject* const data = GetOffsetDataObject(face);
  // On false the caller's list keeps its old content, because it is cleared only after this test.
  if (!data || !data->IsInOffset()) return false;
  offsets.clear();
  // The result holds at most two relations, the opposed one before the aligned one, and a missing
  // one leaves no gap.
  for (const QOROffsetData* const offset : {data->GetOpposedOffsetData(), data->GetAllignedOffsetData()}) {
    if (offset) offsets.push_back(*offset);
  }
  return true;
}

bool ModelDataCache::FaceGetOpposedOffsetData(int face, QOROffsetData& offset) {
  OffsetDataObject* const data = GetOffsetDataObject(face);
  const QOROffsetData* const found = data ? data->GetOpposedOffsetData() : nullptr;
  // The output is written only when a relation exists, so it may be read only after a true result.
  if (found) offset = *found;
  return found;
}

bool ModelDataCache::FaceGetAllignedOffsetData(int face, QOROffsetData& offset) {
  OffsetDataObject* const data = GetOffsetDataObject(face);
  const QOROffsetData* const found = data ? data->GetAllignedOffsetData() : nullptr;
  if (found) offset = *found;
  return found;
}

bool ModelDataCache::FaceGetOffsetFaces(int face, Tags& ownSide, Tags& otherSide) {
  std::vector<QOROffsetData> offsets;
  if (!FaceGetOffsetData(face, offsets)) return false;
  // Both lists are emptied only once the lookup has succeeded, then collect the faces of up to two
  // relations.
  ownSide.clear();
  otherSide.clear();
  for (const QOROffsetData& offset : offsets) {
    Append(ownSide, offset.GetSideOf(face));
    Append(otherSide, offset.GetSideAcross(face));
  }
  return true;
}

bool ModelDataCache::FaceIsInOffset(int face) {
  OffsetDataObject* const data = GetOffsetDataObject(face);
  return data && data->IsInOffset();
}

void ModelDataCache::PopulateOffsetDataOfOtherFaces(int face, const QOROffsetData& relation) {
  // The relation is handed to the faces of both sides except the one given. With sides {4, 5} and
  // {9} and face 4, faces 5 and 9 receive it. Their data objects are made on the spot, without the
  // body test of GetOffsetDataObject.
  for (const Tags& side : {relation.side1Faces, relation.side2Faces}) {
    for (const int other : side) {
      if (other != face) GetOrMakeDataCacheObject(other).GetOrMakeOffsetDataObject().AddOffsetData(relation);
    }
  }
}

bool ModelDataCache::FaceGetCoiControlFaces(int face, Tags& faces) {
  if (!IsFace(face)) return false;
  const InteractionBase& interaction = *BaseOf(interaction_);
  const QOR::Version version = interaction.GetInterfaceVersion();
  // A host that wants steps moves the pieces of a face apart, but not what the model keeps together.
  const bool mayStep =
      interaction.GetStepFaceTypeDragging() != QOR::StepFaceOff || interaction.GetStepFaceType() != QOR::StepFaceOff;
  // Kept as a lambda so that the body is asked only when stepping or flattening makes the answer
  // matter. A cache that is not current cannot use the body table and asks the toolkit instead.
  const auto isKept = [&] {
    return IsCurrent() ? bodies_->EntityIsCoiControlBody(face) : KYMUtils::BodyHasCoincidentRelations(version, face);
  };
  // This return comes before any data object is made, and it leaves the caller's list as it was.
  if (mayStep && !isKept()) return false;
  CoiControlDataObject& data = GetOrMakeDataCacheObject(face).GetOrMakeCoiControlDataObject();
  // A null pointer means not searched yet. A search that found nothing stores an empty list, which
  // is not null, so it is not repeated.
  if (!data.GetCoiControlFaces()) {
    data.SetCoiControlFaces(
        std::make_shared<const Tags>(KYMUtils::FindOffsetOrCoincidentFaces(version, face, false, true)));
    // The faces found share one immutable list, so a later question about any of them needs no
    // search of its own.
    for (const int other : *data.GetCoiControlFaces()) {
      GetOrMakeDataCacheObject(other).GetOrMakeCoiControlDataObject().SetCoiControlFaces(data.GetCoiControlFaces());
    }
  }
  faces = *data.GetCoiControlFaces();
  // Only the caller's copy is cleared. The shared list stays complete, because whether an
  // operation flattens these faces is decided anew on each call.
  if (interaction.GetOperationsManager()->FlattensAnyOf(faces) && !isKept()) faces.clear();
  return !faces.empty();
}

SheetMetalDataObject* ModelDataCache::GetSheetMetalDataObject(int face) {
  // The same two gates as for offsets: first the body, if the table is current, then the type of
  // the entity.
  if ((IsCurrent() && !bodies_->EntityIsSheetMetalBody(face)) || !IsFace(face)) return nullptr;
  return &GetOrMakeDataCacheObject(face).GetOrMakeSheetMetalDataObject();
}

int ModelDataCache::FaceGetPlate(int face) {
  SheetMetalDataObject* const data = GetSheetMetalDataObject(face);
  // Zero stands for no plate, both for a face that was turned away and for one without data.
  return data ? data->GetPlate() : 0;
}
bool ModelDataCache::FaceIsLayerFace(int face) {
  SheetMetalDataObject* const data = GetSheetMetalDataObject(face);
  return data && data->IsLayerFace();
}
bool ModelDataCache::FaceIsThicknessFace(int face) {
  SheetMetalDataObject* const data = GetSheetMetalDataObject(face);
  return data && data->IsThicknessFace();
}

// A joint and the complex feature that shapes it. Either question answers both.

int ModelDataCache::DetermineCPFForConnector(int connector) {
  // A stored 0 is a known answer too, so a joint without a feature is determined only once.
  const auto known = cpfForConnector_.find(connector);
  if (known != cpfForConnector_.end()) return known->second;
  const int feature =
      KYMUtils::DetermineCPFForConnector(connector, *BaseOf(interaction_)->GetFeatureMultipleBodyParameters(connector));
  // The reverse entry is written only for a real feature; otherwise joints without one would all
  // claim key 0. For joint 12 and feature 40 the maps gain 40 to 12 here and 12 to 40 below.
  if (feature) connectorForCPF_[feature] = connector;
  return cpfForConnector_[connector] = feature;
}

int ModelDataCache::DetermineConnectorForCPF(int feature) {
  const auto known = connectorForCPF_.find(feature);
  if (known != connectorForCPF_.end()) return known->second;
  const int connector =
      KYMUtils::DetermineConnectorForCPF(feature, *BaseOf(interaction_)->GetFeatureMultipleBodyParameters(feature));
  // The mirror of the step above: a joint that was found learns its feature, while a 0 is
  // remembered only under the feature asked about.
  if (connector) cpfForConnector_[connector] = feature;
  return connectorForCPF_[feature] = connector;
}

// Slots and the edges of sheets.

int ModelDataCache::FaceFindSlotdogs(int face, std::vector<Slotdog>& slots) {
  // With another configure algorithm the count is 0 and the caller's list is not touched, so
  // callers must go by the count.
  if (BaseOf(interaction_)->GetConfigureOptions()->GetConfigureAlgorithm() != QOR::ConfigureAlgorithm2) return 0;
  const StageTimer timer(BaseOf(interaction_)->GetInfoCollector(), InfoCollectorType::IdentifySlotdogs);
  slots = GetOrMakeFeatureFinder().FindSlotdogs(face);
  return static_cast<int>(slots.size());
}

bool ModelDataCache::EntityGetLaminarEdgeControls(int entity, std::vector<LaminarEdgeControlDataUnit>& controls) {
  // Edges are admitted here as well as faces. When this test fails, the list keeps its old
  // content; past it, the list is overwritten even if there are no controls.
  if ((IsCurrent() && !bodies_->EntityIsLaminarEdgeControlBody(entity)) || !IsFaceOrEdge(entity)) return false;
  controls = GetOrMakeDataCacheObject(entity).GetOrMakeLaminarEdgeControlDataObject().GetLaminarEdgeControls();
  return !controls.empty();
}

bool ModelDataCache::EntityHasLaminarEdgeControl(int entity) {
  std::vector<LaminarEdgeControlDataUnit> controls;
  return EntityGetLaminarEdgeControls(entity, controls);
}

// Features.

FeatureDataObject* ModelDataCache::GetFeatureDataObject(int entity) {
  // Vertices count here too, so the type test goes through the kernel helper instead of IsFace.
  // The cheaper body test still comes first.
  if ((IsCurrent() && !bodies_->EntityIsFeatureBody(entity)) ||
      !BaseOf(interaction_)->GetBXUtils().EntityIsFaceEdgeOrVertex(entity)) {
    return nullptr;
  }
  return &GetOrMakeDataCacheObject(entity).GetOrMakeFeatureDataObject();
}

int ModelDataCache::TopolGetFeature(int topology) {
  FeatureDataObject* const data = GetFeatureDataObject(topology);
  return data ? data->GetFeature() : 0;
}
int ModelDataCache::TopolGetComplexFeature(int topology) {
  FeatureDataObject* const data = GetFeatureDataObject(topology);
  return data ? data->GetComplexFeature() : 0;
}
int ModelDataCache::TopolGetRigidFeature(int topology) {
  FeatureDataObject* const data = GetFeatureDataObject(topology);
  return data ? data->GetRigidFeature() : 0;
}

// Lets the yes-or-no questions below share one null test: an entity without feature data answers
// false to whichever member function is passed in.
bool ModelDataCache::AskFeatureData(int entity, bool (FeatureDataObject::*question)()) {
  FeatureDataObject* const data = GetFeatureDataObject(entity);
  return data && (data->*question)();
}
bool ModelDataCache::TopolHasFeature(int topology) { return AskFeatureData(topology, &FeatureDataObject::HasFeature); }
bool ModelDataCache::TopolHasComplexFeature(int topology) {
  return AskFeatureData(topology, &FeatureDataObject::HasComplexFeature);
}
bool ModelDataCache::TopolHasRigidFeature(int topology) {
  return AskFeatureData(topology, &FeatureDataObject::HasRigidFeature);
}
bool ModelDataCache::TopolHasNonVariationalComplexFeature(int topology) {
  return AskFeatureData(topology, &FeatureDataObject::HasNonVariationalComplexFeature);
}
bool ModelDataCache::TopolHasAssociatedNonVariationalComplexFeature(int topology) {
  return AskFeatureData(topology, &FeatureDataObject::HasAssociatedNonVariationalComplexFeature);
}
bool ModelDataCache::TopolIsRemainVariational(int topology) {
  // The first test is needed because an entity without data also answers false to the second one,
  // and would otherwise count as variational.
  return TopolHasComplexFeature(topology) && !TopolHasNonVariationalComplexFeature(topology);
}
bool ModelDataCache::EntityHasDependentComplexFeature(int entity) {
  return AskFeatureData(entity, &FeatureDataObject::EntityHasDependentComplexFeature);
}
bool ModelDataCache::EntityHasDependentRigidFeature(int entity) {
  return AskFeatureData(entity, &FeatureDataObject::EntityHasDependentRigidFeature);
}
bool ModelDataCache::EntityHasDependentFeature(int entity) {
  return AskFeatureData(entity, &FeatureDataObject::EntityHasDependentFeature);
}

RPFFaceState ModelDataCache::EntityGetRPFFaceState(int entity) {
  FeatureDataObject* const data = GetFeatureDataObject(entity);
  // An entity without feature data counts as outside, so the boundary test below fails for it.
  return data ? data->GetRPFFaceState() : RPFFaceState::Outside;
}

// The rim of a rigid feature on a plate is a blend when the feature says so.
bool ModelDataCache::IsBoundarySheetMetalRPFBlend(int face) {
  // The suppression flag must be tested before the unders are asked for, since that is itself a
  // blend query.
  if (blendQueriesSuppressed_ || EntityGetRPFFaceState(face) != RPFFaceState::Boundary) return false;
  Tags unders;
  EntityGetBlendUndersWithMutuallyDependent(face, unders);
  const int feature = TopolGetRigidFeature(face);
  // The face needs a rigid feature and at least one under that is a layer face of a plate.
  if (!feature || std::ranges::none_of(unders, [this](int under) { return FaceIsLayerFace(under); })) return false;
  BXUtils& kernel = BaseOf(interaction_)->GetBXUtils();
  const Tags attribs = kernel.EntityGetAttribs(feature, BaseOf(interaction_)->GetFeaturePropertiesAttDefTag());
  std::vector<int> values;
  // The field is read only when the feature carries exactly one such attribute. With none or
  // several, the values stay empty and the answer is no.
  if (attribs.size() == 1) kernel.AttribGetNamedInts(attribs.front(), FeatureProperties::GetIntegerFieldName(), values);
  return !values.empty() && values.front() == 1;
}

// The entities are treated as one group with a common answer, which is stored for each of them.
bool ModelDataCache::CoiEntitiesAreInBlendIncChainWithoutMutuallyDependent(const Tags& entities) {
  // Uses contains, since the index operator would insert an unknown entity with the answer false.
  const auto isKnown = [this](int entity) { return coiInBlendIncChain_.contains(entity); };
  if (entities.empty()) return false;
  // The first entity can speak for the group only if all are known. A single unknown one leads to
  // a new search, which overwrites the answers of the others.
  if (std::ranges::all_of(entities, isKnown)) return coiInBlendIncChain_[entities.front()];
  const BlendChainDataUnit chains = IdentifyBlendsWithoutChecks(entities, QOR::BlendIdentifyTypeInclusiveChain);
  const std::set<int>& blends = chains.GetAllBlendFaces();
  // A chain needs two different blend faces: {7} gives false and {7, 8} gives true.
  const bool areInChain = blends.size() > 1;
  for (const int entity : entities) coiInBlendIncChain_[entity] = areInChain;
  if (areInChain) {
    // Blends found in a chain are recorded even if nobody asked about them. After a negative
    // result only the entities asked about are stored.
    for (const int blend : blends) coiInBlendIncChain_[blend] = true;
  }
  return areInChain;
}

}  // namespace VOVERAD019
