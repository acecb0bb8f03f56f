/*
 * Keeps the neutral factor of a connector in a kernel attribute on it. The constructor reads the
 * attribute into members, the getter answers from these, and the setter changes both, making the
 * attribute when there is none.
 */
#include "sheetmetal/ConnectorProperties.h"

#include "adaptors/kernel/BXUtils.h"
#include "adaptors/toolkit/KYMUtils.h"
#include "geometry/Tolerances.h"
#include "interaction/InteractionBase.h"

namespace VOVERAD019 {
namespace {

// Writing goes by these positions, reading by field names, so both must agree with the attribute's
// definition.
enum Field : int { VersionField, IntegerField, DoubleField };
constexpr const char* kVersionField = "version";

}  // namespace

ConnectorProperties::ConnectorProperties(Interaction* interaction, int connector)
    : interaction_(interaction), connector_(connector) {
  BXUtils& kernel = BaseOf(interaction)->GetBXUtils();
  const std::vector<int> attributes =
      kernel.EntityGetAttribs(connector, BaseOf(interaction)->GetConnectorPropertiesAttDefTag());
  if (attributes.size() > 1) kernel.EntitiesDelete(attributes);
  // Without a single attribute the defaults stay: version 1 and a factor of -1, which means unset.
  if (attributes.size() != 1) return;
  attribute_ = attributes.front();

  std::vector<int> version;
  kernel.AttribGetNamedInts(attribute_, kVersionField, version);
  if (version.size() == 1 && version.front() > 0) version_ = version.front();
  std::vector<double> factors;
  kernel.AttribGetNamedDoubles(attribute_, GetDoubleFieldName(), factors);
  if (!factors.empty()) neutralFactor_ = factors.front();
}

bool ConnectorProperties::GetConnectorNeutralFactor(double& factor) const {
  // A factor within tolerance of -1 reads as unset, so that value cannot be kept as a real one.
  if (IsEqualLinear(neutralFactor_, kUnset)) return false;
  factor = neutralFactor_;
  return true;
}

bool ConnectorProperties::SetConnectorNeutralFactor(double factor) {
  neutralFactor_ = factor;
  BXUtils& kernel = BaseOf(interaction_)->GetBXUtils();
  if (!attribute_) {
    KYMUtils::CreateEmptyAttrib(BaseOf(interaction_)->GetInterfaceVersion(), connector_,
                                BaseOf(interaction_)->GetConnectorPropertiesAttDefTag(), attribute_);
    // The member already has the new factor here, even though false is returned.
    if (!attribute_) return false;
    // The version is written only with a new attribute; an existing one keeps its own.
    version_ = kCurrentVersion;
    kernel.AttribSetInts(attribute_, VersionField, {version_});
  }
  return kernel.AttribSetDoubles(attribute_, DoubleField, {factor});
}

bool ConnectorProperties::CompareReadWriteData(const ConnectorProperties& other, bool compareVersions) const {
  const double theirs = IsEqualLinear(other.neutralFactor_, kUnset) ? kUnset : other.neutralFactor_;
  return neutralFactor_ == theirs && (!compareVersions || version_ == other.version_);
}

}  // namespace VOVERAD019
