#include <algorithm>

#include "adaptors/kernel/BXUtils.h"
#include "interaction/Interaction.h"
#include "sheetmetal/Profile.h"
#include "sheetmetal/Section.h"
#include "sheetmetal/ThreeDSketch.h"
#include "update/UpdateManager.h"

namespace VOVERAD019 {
namespace {

template <class Drawing>
Drawing* FindByWireBody(const std::vector<Drawing*>& drawings, const QORBody& body) {
  const auto found = std::ranges::find_if(drawings, [&](const Drawing* drawing) {
    return std::ranges::find(drawing->GetWireBodies(), body) != drawing->GetWireBodies().end();
  });
  return found == drawings.end() ? nullptr : *found;
}

}  // namespace

Profile* Interaction::GetProfile(const QORBody& body, bool isParentBody) {
  if (GetProfiles().empty()) return nullptr;
  const QORBody parent = isParentBody ? body : GetParentBody(body);
  // During an operation its own table is the only source.
  if (updateManager_ && !updateManager_->GetBodyToProfileInstanceMap().empty()) {
    const auto found = updateManager_->GetBodyToProfileInstanceMap().find(parent);
    return found == updateManager_->GetBodyToProfileInstanceMap().end() ? nullptr : found->second;
  }
  return FindByWireBody(GetProfiles(), parent);
}

ThreeDSketch* Interaction::GetSketch(const QORBody& body, bool isParentBody) {
  if (GetThreeDSketches().empty()) return nullptr;
  const QORBody parent = isParentBody ? body : GetParentBody(body);
  if (updateManager_ && !updateManager_->GetBodyToSketchInstanceMap().empty()) {
    const auto found = updateManager_->GetBodyToSketchInstanceMap().find(parent);
    return found == updateManager_->GetBodyToSketchInstanceMap().end() ? nullptr : found->second;
  }
  return FindByWireBody(GetThreeDSketches(), parent);
}

bool Interaction::IsProfileOrSketchBody(const QORBody& body) {
  return GetSketch(body, false) || GetProfile(body, false);
}

bool Interaction::IsProfileEntity(int entity, Profile** profile) {
  Profile* const found = GetProfiles().empty() ? nullptr : GetProfile(EntityGetParentBody(entity), true);
  if (profile) *profile = found;
  return found;
}

bool Interaction::IsSketchEntity(int entity, ThreeDSketch** sketch) {
  ThreeDSketch* const found = GetThreeDSketches().empty() ? nullptr : GetSketch(EntityGetParentBody(entity), true);
  if (sketch) *sketch = found;
  return found;
}

bool Interaction::IsProfileOrSketchEntity(int entity) { return IsProfileEntity(entity) || IsSketchEntity(entity); }

bool Interaction::EntityIsProfileEdge(int entity) { return kernel_->EntityIsEdge(entity) && IsProfileEntity(entity); }

bool Interaction::EntityIsProfileVertex(int entity) {
  return kernel_->EntityIsVertex(entity) && IsProfileEntity(entity);
}

bool Interaction::EntityIsSketchEdge(int entity) { return kernel_->EntityIsEdge(entity) && IsSketchEntity(entity); }

bool Interaction::EntityIsSketchVertex(int entity) { return kernel_->EntityIsVertex(entity) && IsSketchEntity(entity); }

bool Interaction::EntityIsSketchEdgeOrVertex(int entity) {
  return EntityIsSketchEdge(entity) || EntityIsSketchVertex(entity);
}

bool Interaction::EntityIsProfileOrSketchEdge(int entity) {
  return kernel_->EntityIsEdge(entity) && IsProfileOrSketchEntity(entity);
}

bool Interaction::EntityIsProfileOrSketchVertex(int entity) {
  return kernel_->EntityIsVertex(entity) && IsProfileOrSketchEntity(entity);
}

bool Interaction::IsASectionEntity(int entity) const {
  return std::ranges::any_of(GetSections(),
                             [entity](const Section* section) { return section->IsASectionEntity(entity); });
}

void Interaction::GetSourceEntities(int sectionEntity, std::vector<int>& entities) const {
  for (const Section* const section : GetSections()) section->GetSourceEntities(sectionEntity, entities);
}

}  // namespace VOVERAD019
