/*
 * Finds the body of an entity, asks the toolkit about it once for each kind of relation and keeps
 * the answer until Clear. Entities of one body share its record, so a second face needs no new
 * question.
 */
#include "features/BodyInformationCache.h"

#include "adaptors/toolkit/KYMUtils.h"
#include "interaction/Interaction.h"

namespace VOVERAD019 {

void BodyInformationCache::SetEntityBodyIsLabelledBlendBody(int entity, bool isLabelled) {
  FindBody(entity).second[LabelledBlend] = isLabelled;
}

int BodyInformationCache::CountSheetMetalBodies() {
  int count = 0;
  for (Bodies::value_type& body : bodies_) count += BodyHas(body, SheetMetal);
  return count;
}

void BodyInformationCache::Clear() {
  // The three go together, since the first two hold pointers into the third.
  last_ = {};
  bodyOfEntity_.clear();
  bodies_.clear();
}

BodyInformationCache::Bodies::value_type& BodyInformationCache::FindBody(int entity) {
  if (last_.second && last_.first == entity) return *last_.second;
  Bodies::value_type*& known = bodyOfEntity_[entity];
  // A map leaves its nodes in place as it grows, so this pointer holds until Clear.
  if (!known) known = &*bodies_.try_emplace(interaction_->EntityGetParentBody(entity)).first;
  last_ = {entity, known};
  return *known;
}

bool BodyInformationCache::EntityIsBodyWith(int entity, Kind kind) { return BodyHas(FindBody(entity), kind); }

bool BodyInformationCache::BodyHas(Bodies::value_type& body, Kind kind) {
  using Question = bool (*)(QOR::Version, KernelTag);
  // Must stand in the order of Kind, which is the index.
  static constexpr Question kQuestions[Kinds] = {
      KYMUtils::BodyHasOffsetRelations,     KYMUtils::BodyHasCoincidentRelations, KYMUtils::BodyHasLaminarEdgeRelations,
      KYMUtils::BodyHasSheetMetalRelations, KYMUtils::BodyHasFeatureRelations,    KYMUtils::BodyHasBlendRelations,
      KYMUtils::BodyHasChamferRelations};
  BooleanDataType& answer = body.second[kind];
  if (!answer) answer = kQuestions[kind](interaction_->GetInterfaceVersion(), body.first.tag());
  return *answer;
}

}  // namespace VOVERAD019
