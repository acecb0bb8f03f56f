#include "configure/ConfigureOptions.h"

#include <algorithm>
#include <numbers>

#include "adaptors/kernel/BXUtils.h"
#include "interaction/InteractionBase.h"
#include "interaction/Reference.h"

namespace VOVERAD019 {

ConfigureOptions::ConfigureOptions(Interaction* interaction) : RollableOptions(interaction) { NotifyCreated(); }

ConfigureOptions::~ConfigureOptions() = default;

RollableReference ConfigureOptions::Clone() const { return FillCopy(new ConfigureOptions(nullptr)); }

void ConfigureOptions::CopyStateTo(RollableEntity& target) const {
  if (auto* const copy = dynamic_cast<ConfigureOptions*>(&target)) copy->values_ = values_;
}

void ConfigureOptions::RestoreStateFrom(const RollableEntity& source) {
  if (const auto* const copy = dynamic_cast<const ConfigureOptions*>(&source)) values_ = copy->values_;
}

void ConfigureOptions::KeepChoices(const RollableEntity& copy) {
  Values chosen = dynamic_cast<const ConfigureOptions&>(copy).values_;
  chosen.principlePlanes = values_.principlePlanes;
  IfNew(values_, chosen);
}

void ConfigureOptions::RemovePrinciplePlane(Reference* plane) {
  if (std::ranges::find(values_.principlePlanes, plane) == values_.principlePlanes.end()) return;
  NotifyModified();
  std::erase(values_.principlePlanes, plane);  // the host may have listed it twice
}

bool ConfigureOptions::IsPrinciplePlane(Reference* plane) const {
  const auto& planes = values_.principlePlanes;
  return interaction_ && std::find(planes.begin(), planes.end(), plane) != planes.end() &&
         BaseOf(interaction_)->GetBXUtils().EntityGetClass(plane->GetEntityTag()) == EntityClass::Plane;
}

void ConfigureOptions::SetRuleBehaviour(QOR::ConfigureRuleBehaviourType type, bool isOn) {
  if (GetRuleBehaviour(type) == isOn) return;
  NotifyModified();
  values_.ruleBehaviours[type] = isOn;
}

QOR::GeometryStretchMode ConfigureOptions::GetGeometryStretchMode(QOR::GeometryType type) const {
  return type == QOR::GeometryTypeCylinder ? values_.cylinderStretch : QOR::GeometryStretchModeOff;
}

void ConfigureOptions::SetGeometryStretchMode(QOR::GeometryType type, QOR::GeometryStretchMode mode) {
  if (type == QOR::GeometryTypeCylinder) IfNew(values_.cylinderStretch, mode);
}

double ConfigureOptions::GetAngleThresholdForCylinderStretching() { return 350 * std::numbers::pi / 180; }

QOR::RelaxableObjectMode ConfigureOptions::GetRelaxableObjectMode(QOR::RelaxableObjectType type) const {
  const auto found = values_.relaxableModes.find(type);
  return found == values_.relaxableModes.end() ? QOR::RelaxableObjectModeNone : found->second;
}

void ConfigureOptions::SetRelaxableObjectMode(QOR::RelaxableObjectType type, QOR::RelaxableObjectMode mode) {
  const auto found = values_.relaxableModes.find(type);
  if (found != values_.relaxableModes.end() && found->second == mode) return;
  NotifyModified();
  values_.relaxableModes[type] = mode;
}

bool ConfigureOptions::HasRelaxableObjectModes() const {
  return std::any_of(values_.relaxableModes.begin(), values_.relaxableModes.end(),
                     [](const auto& entry) { return entry.second != QOR::RelaxableObjectModeNone; });
}

}  // namespace VOVERAD019
