/*
 * Turns each question about blends into a set of options and a BlendIdentifyType, and passes it
 * down through AskBlends or AskBlendRadius. The plain forms use the options of the interaction as
 * they stand, while the mutually dependent and labelled forms change one flag on a copy. Records
 * of single faces in entityData_ are the shared state: a radius can be read straight from them,
 * and unders are read from them once EntityIsBlend has had the chance to fill them. A false answer
 * can mean that nothing was found, that the question was refused or that identification failed.
 */
#include <algorithm>

#include "adaptors/toolkit/KYMUtils.h"
#include "adaptors/toolkit/ToolkitRecords.h"
#include "features/BodyInformationCache.h"
#include "features/DataCacheObject.h"
#include "features/ModelDataCache.h"
#include "features/blends/BlendDataObject.h"
#include "features/blends/BlendDataUnit.h"
#include "interaction/InteractionBase.h"
#include "relations/GeometricFindOptions.h"

// Questions about blends. All but those about labels come to FaceIdentifyBlends, with options of their own.
namespace VOVERAD019 {
namespace {

// The options come by value, so the flag is set on a copy and the options of the interaction stay
// as they are.
KYMIdentifyBlendsOptions WithMutuallyDependent(KYMIdentifyBlendsOptions options) {
  options.includeMutuallyDependentBlends = true;
  return options;
}

// This takes the unlabelled blends away but does not switch the labelled ones on. If
// identifyLabelledBlends is false in the options given, neither kind is asked for.
KYMIdentifyBlendsOptions LabelledOnly(KYMIdentifyBlendsOptions options) {
  options.identifyUnLabelledBlends = false;
  return options;
}

}  // namespace

// One entity that is neither face nor edge refuses the whole list, even if the others are blends.
// An empty list passes here, so FaceIdentifyBlends tests for that itself.
bool ModelDataCache::CanAnswerBlendQueries(const Tags& entities) const {
  return !blendQueriesSuppressed_ && BaseOf(interaction_)->GetGeometricFindOptions()->GetFindGeometricBlends() &&
         std::ranges::all_of(entities, [this](int entity) { return IsFaceOrEdge(entity); });
}

// When FaceIdentifyBlends refuses the question it returns before it writes, and blends keeps its
// old contents. Callers have to go by the returned value, not by whether the list is empty.
bool ModelDataCache::AskBlends(const KYMIdentifyBlendsOptions& options, const Tags& entities,
                               QOR::BlendIdentifyType type, Tags& blends) {
  return FaceIdentifyBlends(options, entities, type, nullptr, &blends, nullptr, nullptr) > 0;
}

// Are they blends?

bool ModelDataCache::EntityIsBlend(int entity) {
  // The question goes by way of the radius because AskBlendRadius can read a filled record
  // directly. The radius itself is dropped.
  double radius = 0;
  return EntityGetBlendRadius(entity, radius);
}
bool ModelDataCache::EntityIsBlend(const Tags& entities, Tags& blends) {
  return AskBlends(GetIdentifyBlendsOptions(), entities, QOR::BlendIdentifyTypeBlends, blends);
}
bool ModelDataCache::EntityIsBlendWithMutuallyDependent(int entity) {
  Tags blends;
  return EntityIsBlendWithMutuallyDependent({entity}, blends);
}
bool ModelDataCache::EntityIsBlendWithMutuallyDependent(const Tags& entities, Tags& blends) {
  return AskBlends(WithMutuallyDependent(GetIdentifyBlendsOptions()), entities, QOR::BlendIdentifyTypeBlends, blends);
}

// The checks stand before the read of the record, so an edge gets a plain no and never reaches
// GetBlendDataOfFace.
bool ModelDataCache::EntityIsBlendLabelledOnly(int entity) {
  return CanAnswerBlendQueries({entity}) && IsFace(entity) && BodyCanHaveLabelledBlends(entity) &&
         GetBlendDataOfFace(entity).IsLabelledBlend();
}

// While the information is not current, bodies_ is not consulted and the answer is yes. Callers
// then go on to look, where a wrong no would hide labelled blends.
bool ModelDataCache::BodyCanHaveLabelledBlends(int entity) {
  return !IsCurrent() || bodies_->EntityIsLabelledBlendBody(entity);
}

// Their sizes, and what they rest on.

// What is known of a face is asked again and again, so it is read where it stands.
bool ModelDataCache::AskBlendRadius(const KYMIdentifyBlendsOptions& options, int entity, double& radius) {
  const auto entry = entityData_.find(entity);
  BlendDataObject* const known = entry == entityData_.end() ? nullptr : entry->second->GetBlendDataObject();
  // CanAnswerBlendQueries is the same test that FaceIdentifyBlends makes, so the short way cannot
  // answer where the long way would refuse.
  if (known && known->HasBlendDataPopulated() && CanUseBlendDataCache(options) && CanAnswerBlendQueries({entity})) {
    CountCacheUse(1, 0);
    // The radius is read into a local first, so the caller's value stays untouched when the face
    // turns out to be no blend under these options.
    double own = 0;
    const bool isBlend = known->IsBlend(options, &own);
    if (isBlend) radius = own;
    return isBlend;
  }
  std::vector<double> radii;
  if (FaceIdentifyBlends(options, {entity}, QOR::BlendIdentifyTypeBlends, nullptr, nullptr, &radii, nullptr) == 0) {
    return false;
  }
  // For type Blends the answer is cut down to the asked face, so one radius is expected. With any
  // other number the caller's radius keeps its value.
  if (radii.size() == 1) radius = radii.front();
  return true;
}
bool ModelDataCache::EntityGetBlendRadius(int entity, double& radius) {
  return AskBlendRadius(GetIdentifyBlendsOptions(), entity, radius);
}
bool ModelDataCache::EntityGetBlendRadiusWithMutuallyDependent(int entity, double& radius) {
  return AskBlendRadius(WithMutuallyDependent(GetIdentifyBlendsOptions()), entity, radius);
}

bool ModelDataCache::EntityGetBlendUnders(int entity, TagGroups& undersBySide) {
  // This has to come first. Where records are kept, it is the call that fills the unders read at
  // the end.
  if (!EntityIsBlend(entity)) return false;
  // Options of the interaction can be such that nothing is kept.
  if (!CanUseBlendDataCache(GetIdentifyBlendsOptions())) {
    return EntityGetBlendUndersWithMutuallyDependent(entity, undersBySide);
  }
  undersBySide = GetBlendDataOfFace(entity).GetUnders();
  return true;
}
bool ModelDataCache::EntityGetBlendUnders(int entity, Tags& unders) {
  TagGroups undersBySide;
  if (!EntityGetBlendUnders(entity, undersBySide)) return false;
  unders = KYMUtils::FlattenLists(undersBySide);
  return true;
}

bool ModelDataCache::EntityGetBlendUndersWithMutuallyDependent(int entity, TagGroups& undersBySide) {
  BlendChainDataUnit chains;
  // Chains are not kept with the records, so asking for them makes a blend be identified anew at
  // each call.
  if (FaceIdentifyBlends(WithMutuallyDependent(GetIdentifyBlendsOptions()), {entity}, QOR::BlendIdentifyTypeBlends,
                         &chains, nullptr, nullptr, nullptr) != 1) {
    return false;
  }
  // The count of one tested above is what allows taking the first blend of the first chain.
  undersBySide = chains.GetAllBlendChains().front().front().unders;
  return true;
}
bool ModelDataCache::EntityGetBlendUndersWithMutuallyDependent(int entity, Tags& unders) {
  TagGroups undersBySide;
  if (!EntityGetBlendUndersWithMutuallyDependent(entity, undersBySide)) return false;
  unders = KYMUtils::FlattenLists(undersBySide);
  return true;
}

// Their chains.

bool ModelDataCache::EntityGetBlendExcChain(int entity, Tags& blends) {
  // An exclusive chain is kept with each of its blends. Once 4 has led to the chain 4, 5, 6, a
  // question about 5 can be answered from its record.
  return AskBlends(GetIdentifyBlendsOptions(), {entity}, QOR::BlendIdentifyTypeExclusiveChain, blends);
}
bool ModelDataCache::EntityGetBlendExcChainWithMutuallyDependent(int entity, Tags& blends) {
  return EntityGetBlendExcChainWithMutuallyDependent(Tags{entity}, blends);
}
bool ModelDataCache::EntityGetBlendExcChainWithMutuallyDependent(const Tags& entities, Tags& blends) {
  return AskBlends(WithMutuallyDependent(GetIdentifyBlendsOptions()), entities, QOR::BlendIdentifyTypeExclusiveChain,
                   blends);
}
bool ModelDataCache::EntityGetBlendIncChain(int entity, Tags& blends) {
  // Unlike an exclusive chain, this one is kept for the asked face alone, so a question about
  // another blend of the chain is identified again.
  return AskBlends(GetIdentifyBlendsOptions(), {entity}, QOR::BlendIdentifyTypeInclusiveChain, blends);
}
bool ModelDataCache::EntityGetBlendIncChainWithMutuallyDependent(int entity, Tags& blends) {
  return AskBlends(WithMutuallyDependent(GetIdentifyBlendsOptions()), {entity}, QOR::BlendIdentifyTypeInclusiveChain,
                   blends);
}

// The blends that rest on them.

bool ModelDataCache::EntityGetDependentBlends(int entity, Tags& blends) {
  return EntityGetDependentBlends(Tags{entity}, blends);
}
bool ModelDataCache::EntityGetDependentBlends(const Tags& entities, Tags& blends) {
  // The asked entities are taken out of the answer. If 8 rests on 7 and both are asked about
  // together, 8 is not reported.
  return AskBlends(GetIdentifyBlendsOptions(), entities, QOR::BlendIdentifyTypeDependentBlends, blends);
}
bool ModelDataCache::EntityGetDependentBlendsWithMutuallyDependent(int entity, Tags& blends) {
  return EntityGetDependentBlendsWithMutuallyDependent(Tags{entity}, blends);
}
bool ModelDataCache::EntityGetDependentBlendsWithMutuallyDependent(const Tags& entities, Tags& blends) {
  return AskBlends(WithMutuallyDependent(GetIdentifyBlendsOptions()), entities, QOR::BlendIdentifyTypeDependentBlends,
                   blends);
}

bool ModelDataCache::IsUnderOfDependentBlend(const KYMIdentifyBlendsOptions& options, int entity) {
  Tags blends;
  // The dependents can include blends that reach the entity through another blend, or merely touch
  // it. So each is checked against the unders in its own record, and a blend without a record does
  // not count.
  return AskBlends(options, {entity}, QOR::BlendIdentifyTypeDependentBlends, blends) &&
         std::ranges::any_of(blends, [&](int blend) {
           BlendDataObject* const data = GetBlendDataObject(blend);
           return data && data->IsUnder(GetIdentifyBlendsOptions(), entity);
         });
}
bool ModelDataCache::EntityIsBlendUnder(int entity) {
  return IsUnderOfDependentBlend(GetIdentifyBlendsOptions(), entity);
}
bool ModelDataCache::EntityIsBlendUnderLabelledOnly(int entity) {
  // Labels are sought on faces, and a body known to have none saves the whole question.
  if (!IsFace(entity) || !BodyCanHaveLabelledBlends(entity)) return false;
  return IsUnderOfDependentBlend(LabelledOnly(GetIdentifyBlendsOptions()), entity);
}

}  // namespace VOVERAD019
