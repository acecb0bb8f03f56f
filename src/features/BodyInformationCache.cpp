#include "features/BodyInformationCache.h"

#include "adaptors/toolkit/KYMUtils.h"
#include "interaction/Interaction.h"

namespace VOVERAD019 {

void BodyInformationCache::SetEntityBodyIsLabelledBlendBody(int entity, bool isLabelled) {
  bodies_[interaction_->EntityGetParentBody(entity)][LabelledBlend] = isLabelled;
}

int BodyInformationCache::CountSheetMetalBodies() {
  int count = 0;
  for (auto& [body, information] : bodies_) count += BodyHas(body, information, SheetMetal);
  return count;
}

bool BodyInformationCache::EntityIsBodyWith(int entity, Kind kind) {
  const QORBody body = interaction_->EntityGetParentBody(entity);
  return BodyHas(body, bodies_[body], kind);
}

bool BodyInformationCache::BodyHas(const QORBody& body, BodyInformation& information, Kind kind) {
  using Question = bool (*)(QOR::Version, KernelTag);
  static constexpr Question kQuestions[Rigid] = {
      KYMUtils::BodyHasOffsetRelations,     KYMUtils::BodyHasCoincidentRelations, KYMUtils::BodyHasLaminarEdgeRelations,
      KYMUtils::BodyHasSheetMetalRelations, KYMUtils::BodyHasFeatureRelations,    KYMUtils::BodyHasBlendRelations,
      KYMUtils::BodyHasChamferRelations};
  BooleanDataType& answer = information[kind];
  if (!answer) {
    answer = kind == Rigid ? interaction_->IsEntityInBodyWithBodyCoordinateSystem(body.tag())
                           : kQuestions[kind](interaction_->GetInterfaceVersion(), body.tag());
  }
  return *answer;
}

}  // namespace VOVERAD019
