#include "modelling/options/KYMDeleteFacesOptions.h"

#include "adaptors/toolkit/ToolkitList.h"

namespace VOVERAD019 {
namespace {

int ToKYM(QOR::DeleteFacesOptionsHealAction action) {
  switch (action) {
    case QOR::DeleteFacesOptionsHealActionNo:
      return KYM::Heal::LeaveOpen;
    case QOR::DeleteFacesOptionsHealActionPlanarCap:
      return KYM::Heal::PlanarCap;
    case QOR::DeleteFacesOptionsHealActionCapOnly:
      return KYM::Heal::CapsOnly;
    case QOR::DeleteFacesOptionsHealActionLaminar:
      return KYM::Heal::LeaveLaminar;
    default:
      return KYM::Heal::CloseOrCap;
  }
}

}  // namespace

KYMDeleteFacesOptions::KYMDeleteFacesOptions(const DeleteFacesSettings& settings)
    : settings_(settings), blends_(settings.blendData) {
  for (const auto& [blend, entity, isKept] : settings.blendCaps) {
    caps_.push_back({blend, entity, isKept ? KYM_blend_delete_keep_yes_c : KYM_blend_delete_keep_no_c});
  }
  for (const std::vector<int>& faces : settings.cappedFaces) {
    cappedFaces_.push_back({ToolkitList(faces), static_cast<int>(faces.size())});
  }
}

KYM_FACE_delete_o_s KYMDeleteFacesOptions::GetOptions() const {
  const auto count = [](const auto& list) { return static_cast<int>(list.size()); };
  return {.negation = settings_.allowNegated ? KYM::Negation::Allow : KYM::Negation::Refuse,
          .report = settings_.reportMethods ? KYM::ReportMethods::Yes : KYM::ReportMethods::No,
          .mappingCount = count(settings_.mappings),
          .mappings = ToolkitList(settings_.mappings),
          .methodCount = count(settings_.methods),
          .methods = ToolkitList(settings_.methods),
          .blendFaceCount = count(settings_.blendFaces),
          .blendFaces = ToolkitList(settings_.blendFaces),
          .blendCount = count(blends_.GetRecords()),
          .blends = ToolkitList(blends_.GetRecords()),
          .blendsOf = ToolkitList(blends_.GetBlendFaces()),
          .capCount = count(caps_),
          .caps = ToolkitList(caps_),
          .heal = ToKYM(settings_.healAction),
          .cappingSurfaceCount = count(settings_.cappingSurfaces),
          .cappingSurfaces = ToolkitList(settings_.cappingSurfaces),
          .cappedFaces = ToolkitList(cappedFaces_),
          .dependentBlends = settings_.includeDependentBlends};
}

}  // namespace VOVERAD019
