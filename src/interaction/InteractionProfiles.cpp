#include <algorithm>

#include "interaction/Interaction.h"
#include "sheetmetal/Profile.h"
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

}  // namespace VOVERAD019
