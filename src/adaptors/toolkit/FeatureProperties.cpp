/*
 * Keeps a flag, a number and a multi-body mark on a feature as three integers of one kernel
 * attribute, next to a version that tells which of them count. The constructor and FromAttrib fill
 * the members through Read; each setter changes its member, makes the attribute if needed and
 * writes all three integers back.
 */
#include "adaptors/toolkit/FeatureProperties.h"

#include "adaptors/kernel/BXUtils.h"
#include "adaptors/kernel/KernelRecords.h"
#include "adaptors/toolkit/KYMUtils.h"
#include "host/Enums.h"
#include "kernel/bx_tokens.h"
#include "toolkit/kym_tokens.h"

namespace VOVERAD019 {

namespace {

// Positions in the field list of InitialiseAttDefDescription: writing goes by position, reading by
// name, so the two orders must agree.
enum Field : int { VersionField, IntegerField };
constexpr const char* kVersionField = "version";

}  // namespace

FeatureProperties::FeatureProperties(KernelTag attdef, QOR::Version version, KernelTag feature)
    : FeatureProperties(version, attdef) {
  feature_ = feature;
  BXUtils bx;
  const KernelTags attribs = bx.EntityGetAttribs(feature, attdef);
  // There is one at most. Several say nothing for certain and go.
  if (attribs.size() > 1) bx.EntitiesDelete(attribs);
  // The list keeps its size after the deletion, so a feature that had several also leaves here,
  // with empty values and version 0.
  if (attribs.size() != 1) return;
  attrib_ = attribs.front();
  Read();
}

FeatureProperties FeatureProperties::FromAttrib(QOR::Version version, KernelTag attdef, KernelTag attrib) {
  FeatureProperties properties(version, attdef);
  BXUtils bx;
  if (bx.AttribGetAttdef(attrib) != attdef) return properties;
  properties.feature_ = bx.AttribGetOwner(attrib);
  properties.attrib_ = attrib;
  properties.Read();
  return properties;
}

void FeatureProperties::InitialiseAttDefDescription(AttributeDefinition& description) {
  description = {.name = GetAttDefName(),
                 .attributeClass = BX::AttributeClass::Standard,
                 .ownerClasses = {KYM_CLASS_feat},
                 .fields = {{kVersionField, BX::FieldType::Ints},
                            {GetIntegerFieldName(), BX::FieldType::Ints},
                            {"real", BX::FieldType::Doubles},
                            {"string", BX::FieldType::String}}};
}

bool FeatureProperties::IsEqual(const FeatureProperties& other, bool compareVersions) const {
  return flag_ == other.flag_ && value_ == other.value_ && isMultiBody_ == other.isMultiBody_ &&
         (!compareVersions || version_ == other.version_);
}

void FeatureProperties::Read() {
  BXUtils bx;
  std::vector<int> version;
  std::vector<int> integers;
  bx.AttribGetNamedInts(attrib_, kVersionField, version);
  bx.AttribGetNamedInts(attrib_, GetIntegerFieldName(), integers);
  if (version.size() == 1 && version.front() > 0) version_ = version.front();
  // Short lists are filled up with 0. With version 2, the integers 1, 7, 1 give the flag, the
  // value 7 and no multi-body mark.
  integers.resize(3);
  flag_ = integers[0] == 1;
  if (version_ >= 2) value_ = integers[1];
  if (version_ >= 3) isMultiBody_ = integers[2] == 1;
}

bool FeatureProperties::SetFlag(bool flag) {
  flag_ = flag;
  return HasOrMakesAttrib() && WriteIntegers();
}

bool FeatureProperties::SetValue(int value) {
  if (value == 0 && attrib_ == 0) return true;
  value_ = value;
  if (!HasOrMakesAttrib() || !WriteIntegers()) return false;
  // Read skips the value below version 2. Raising to 2 and not to 3 leaves open whether the
  // feature has siblings, which MayHaveSiblings asks through IsCurrentVersion.
  return version_ != 1 || RaiseVersion(2);
}

bool FeatureProperties::SetMultiBody(bool isMultiBody) {
  isMultiBody_ = isMultiBody;
  if (!HasOrMakesAttrib() || !WriteIntegers()) return false;
  // Raised for false too, so that a clear mark counts as an answer.
  return IsCurrentVersion() || RaiseVersion(kCurrentVersion);
}

bool FeatureProperties::HasOrMakesAttrib() {
  if (attrib_) return true;
  if (KYMUtils::CreateEmptyAttrib(interfaceVersion_, feature_, attdef_, attrib_) || attrib_ == 0) return false;
  return RaiseVersion(kCurrentVersion);
}

bool FeatureProperties::WriteIntegers() const {
  return BXUtils().AttribSetInts(attrib_, IntegerField, {flag_ ? 1 : 0, value_, isMultiBody_ ? 1 : 0});
}

// On an existing attribute the integers are written first: if this write fails, Read still goes by
// the old version in the model and skips what that version does not have.
bool FeatureProperties::RaiseVersion(int version) {
  version_ = version;
  return BXUtils().AttribSetInts(attrib_, VersionField, {version});
}

}  // namespace VOVERAD019
