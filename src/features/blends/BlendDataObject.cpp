/*
 * Answers questions about a face or an edge as a blend from stored values, and has the model's
 * cache identify what is not stored yet. The stored values have three states, unknown, false and
 * true, and the setters refuse to replace most answers once they are known. Identifying one member
 * of a row of mutually dependent blends can also fill in the objects of the others, so an answer
 * may arrive here from outside before anyone asks for it. A failed identification stores nothing.
 */
#include "features/blends/BlendDataObject.h"

#include <algorithm>
#include <map>
#include <set>

#include "adaptors/kernel/BXUtils.h"
#include "adaptors/toolkit/KYMUtils.h"
#include "adaptors/toolkit/ToolkitRecords.h"
#include "adaptors/toolkit/ToolkitResults.h"
#include "diagnostics/StageTimer.h"
#include "features/DataCacheObject.h"
#include "features/ModelDataCache.h"
#include "features/blends/IdentifiedBlends.h"
#include "geometry/Tolerances.h"
#include "host/Result.h"
#include "interaction/Interaction.h"

namespace VOVERAD019 {
namespace {

void SetResult(QOR::ResultType* result, bool succeeded) {
  if (result) *result = succeeded ? QOR::ResultTypeSuccess : QOR::ResultTypeFailed;
}

}  // namespace

bool BlendDataObject::IsBlend(const KYMIdentifyBlendsOptions& options, double* radius, QOR::ResultType* result) {
  const bool isKnown = isBlend_ || PopulateBlendData(options);
  SetResult(result, isKnown);
  // The radius is -1 when the identification failed and 0 for a face that is known to be no blend.
  if (radius) *radius = isKnown ? radius_ : -1;
  return isKnown && *isBlend_;
}

bool BlendDataObject::IsRibbonBlend(const KYMIdentifyBlendsOptions& options, QOR::ResultType* result) {
  // While it is being identified it may pass for one: the ribbon decides afterwards.
  if (isBeingPopulated_) return true;
  // PopulateBlendData settles the ribbon answer together with the blend answer, since Set stores
  // both.
  const bool isKnown = isRibbon_ || PopulateBlendData(options);
  SetResult(result, isKnown);
  return isKnown && *isRibbon_;
}

bool BlendDataObject::IsUnder(const KYMIdentifyBlendsOptions& options, int face) {
  // IsBlend has to come first, as it is what fills the unders that are searched here.
  return IsBlend(options) && std::ranges::any_of(GetUnders(), [face](const Tags& side) {
           return std::ranges::find(side, face) != side.end();
         });
}

bool BlendDataObject::GetDependentBlends(const KYMIdentifyBlendsOptions& options, Tags& blends,
                                         QOR::ResultType* result) {
  const bool isKnown = dependentBlends_ || PopulateDependentBlends(options);
  SetResult(result, isKnown);
  // On failure the caller's list is left untouched. False with a successful result means that no
  // blends rest on this one.
  if (isKnown) blends = *dependentBlends_;
  return isKnown && !blends.empty();
}

bool BlendDataObject::IsLabelledBlend() {
  if (!isLabelled_) PopulateLabelledBlend();
  // Still unknown after a failed call to the toolkit: the answer is then false, but nothing is
  // stored and the next call tries again.
  return isLabelled_.value_or(false);
}

bool BlendDataObject::IsBlendOrHasDependentBlends() const {
  // Looks only at what is stored and identifies nothing, so unknown counts as false.
  return isBlend_.value_or(false) || (dependentBlends_ && !dependentBlends_->empty());
}

bool BlendDataObject::SetBlendAndRadius(double radius, const Unders& unders, bool isRibbon) {
  // Set comes first because it refuses a second answer; radius and unders then stay those of the
  // first.
  if (!Set(true, isRibbon)) return false;
  radius_ = radius;
  ofBlend_.Edit().unders = unders;
  return true;
}

bool BlendDataObject::SetAsNonBlend() {
  if (!Set(false, false)) return false;
  radius_ = 0;
  // What is no blend has no label either, which spares IsLabelledBlend a call to the toolkit.
  isLabelled_ = false;
  return true;
}

// Both answers are stored together or not at all. After SetAsNonRibbonBlend, for example,
// isRibbon_ is known and isBlend_ is not: an ordinary blend is then accepted and a ribbon blend
// refused.
bool BlendDataObject::Set(bool isBlend, bool isRibbon) {
  if (isBlend_) return false;
  // What is no ribbon blend may still be an ordinary one.
  if (isRibbon_ && isRibbon) return false;
  isBlend_ = isBlend;
  isRibbon_ = isRibbon;
  owner_.GetModelDataCache().CountIsBlendData();
  return true;
}

bool BlendDataObject::SetAsNonRibbonBlend() {
  if (isRibbon_) return false;
  isRibbon_ = false;
  return true;
}

bool BlendDataObject::SetDependentBlends(const Tags& blends) {
  if (dependentBlends_) return false;
  dependentBlends_ = blends;
  return true;
}

// Unlike SetDependentBlends this extends a known list, and it skips blends already in it. Even an
// empty argument makes the list known.
void BlendDataObject::AddDependentBlends(const Tags& blends) {
  if (!dependentBlends_) dependentBlends_.emplace();
  for (const int blend : blends) {
    if (std::ranges::find(*dependentBlends_, blend) == dependentBlends_->end()) dependentBlends_->push_back(blend);
  }
}

bool BlendDataObject::PopulateBlendData(const KYMIdentifyBlendsOptions& options) {
  ModelDataCache& cache = owner_.GetModelDataCache();
  cache.CountPopulate();
  // Marks the time in which IsRibbonBlend must answer without identifying; otherwise a question
  // about this object during the call below would start the same identification again. It is
  // cleared before the result is tested, so that a failure can't leave it set.
  isBeingPopulated_ = true;
  IdentifiedBlends found;
  const bool succeeded = cache.IdentifyBlendsNoCachedData(options, {owner_.GetEntityTag()},
                                                          QOR::BlendIdentifyTypeBlends, false, true, found);
  isBeingPopulated_ = false;
  if (!succeeded) return false;

  bool isRibbon = false;
  const bool isBlend = !found.blends.empty() && StaysBlendInRibbon(options, isRibbon);
  // The setter refuses when an answer has been stored in the meantime. That answer stands, and the
  // call still counts as a success.
  if (!isBlend) return SetAsNonBlend() || isBlend_;
  const auto& chains = found.chains.GetAllBlendChains();
  // Unders are stored only if the identification found a single chain with a single blend. For
  // longer or several chains the radius is kept and the unders stay empty.
  const bool isAlone = chains.size() == 1 && chains.front().size() == 1;
  return SetBlendAndRadius(found.blends.front().radius, isAlone ? chains.front().front().unders : Unders(), isRibbon) ||
         isBlend_;
}

// Blends that rest on each other are sorted out together, as far as faces are known that break their row.
bool BlendDataObject::StaysBlendInRibbon(const KYMIdentifyBlendsOptions& options, bool& isRibbon) {
  ModelDataCache& cache = owner_.GetModelDataCache();
  const int entity = owner_.GetEntityTag();
  Tags partners;
  // Without known breakers or without partners there is no row to sort out, so the blend stays one
  // and isRibbon keeps the false that the caller gave it.
  if (options.includeMutuallyDependentBlends || cache.GetMutuallyDependentRibbonBreakers().empty() ||
      !cache.EntityGetMutuallyDependentBlendsNoChecks(entity, partners)) {
    return true;
  }
  const ModelDataCache::Ribbon ribbon = cache.GenerateRibbonForMutuallyDependentBlend(entity);
  if (ribbon.blends.size() > 1) Interaction::IncrementTestAttribute("RibbonFoundBiggerThan1");
  // If the ribbon keeps 12 and 14 and this entity is 13, the result is false and the caller stores
  // 13 as no blend.
  isRibbon = ribbon.blends.contains(entity);
  for (const auto& [member, unders] : ribbon.members) {
    // The entity itself is left to the caller, which still has to store its radius and unders.
    if (member == entity) continue;
    // A resolved ribbon settles for each other member whether it is a blend. An unresolved one
    // gives them only the answer that they are no ribbon blends.
    if (ribbon.isResolved) {
      cache.PrePopulateCacheForMutuallyDependentBlend(member, unders, ribbon.blends.contains(member));
    } else {
      cache.PrePopulateCacheForNonRibbonBlend(member);
    }
  }
  return isRibbon;
}

bool BlendDataObject::PopulateDependentBlends(const KYMIdentifyBlendsOptions& options) {
  ModelDataCache& cache = owner_.GetModelDataCache();
  cache.CountPopulate();
  IdentifiedBlends found;
  if (!cache.IdentifyBlendsNoCachedData(options, {owner_.GetEntityTag()}, QOR::BlendIdentifyTypeDependentBlends, false,
                                        true, found)) {
    return false;
  }
  // As with the blend data, a list that was stored in the meantime stays and counts as a success.
  return SetDependentBlends(found.GetFaces()) || dependentBlends_;
}

void BlendDataObject::PopulateLabelledBlend() {
  InteractionBase& interaction = *BaseOf(owner_.GetInteraction());
  const int face = owner_.GetEntityTag();
  // An entity that is no face, such as an edge, is settled as unlabelled without asking the
  // toolkit.
  if (!interaction.GetBXUtils().EntityIsFace(face)) {
    isLabelled_ = false;
    return;
  }
  const StageTimer timer(interaction.GetInfoCollector(), InfoCollectorType::IdentifyBlendsLabelledOnly);
  const KYM_FACE_identify_blends_o_s options{
      .recordsWanted = 1, .labelled = 1, .unlabelled = 0, .tolerance = LinearTolerance};
  KYMIdentifyBlendsResults results;
  // Only a return of 0 stores an answer; with any other value isLabelled_ stays unknown.
  if (KYMUtils::FaceIdentifyBlends(interaction.GetInterfaceVersion(), {face}, KYM::Identify::OfFaces, options,
                                   results.held) == 0) {
    isLabelled_ = results.held.count > 0;
  }
}

}  // namespace VOVERAD019
