#pragma once

#include "adaptors/kernel/KernelTag.h"
#include "host/Names.h"

namespace VOVERAD019 {

struct AttributeDefinition;

// What the unit keeps on a rigid feature in an attribute of the kernel, so that it travels with the model. A feature
// without the attribute has the values of an empty one.
class FeatureProperties {
 public:
  FeatureProperties(KernelTag attdef, QOR::Version version, KernelTag feature);
  // Empty, and of no feature, when the attribute has another definition.
  static FeatureProperties FromAttrib(QOR::Version version, KernelTag attdef, KernelTag attrib);

  static const char* GetAttDefName() { return "VARNEXA/QOR_FEATURE_PROPERTIES"; }
  static const char* GetIntegerFieldName() { return "integer"; }
  static void InitialiseAttDefDescription(AttributeDefinition& description);

  bool GetFlag() const { return flag_; }
  int GetValue() const { return value_; }
  bool IsMultiBody() const { return isMultiBody_; }  // the feature has siblings on other bodies
  bool IsCurrentVersion() const { return version_ >= kCurrentVersion; }
  bool IsEqual(const FeatureProperties& other, bool compareVersions) const;

  // Each writes the attribute, which is made when it is missing. False when that fails.
  bool SetFlag(bool flag);
  bool SetValue(int value);  // 0 needs no attribute
  bool SetMultiBody(bool isMultiBody);

 private:
  static constexpr int kCurrentVersion = 3;

  FeatureProperties(QOR::Version interfaceVersion, KernelTag attdef)
      : attdef_(attdef), interfaceVersion_(interfaceVersion) {}
  void Read();
  bool HasOrMakesAttrib();
  bool WriteIntegers() const;
  bool RaiseVersion(int version);

  KernelTag attdef_;
  QOR::Version interfaceVersion_;
  KernelTag feature_ = 0;
  KernelTag attrib_ = 0;
  int version_ = 0;  // of the attribute: the value is there from 2 on, the last flag from 3 on
  bool flag_ = false;
  int value_ = 0;
  bool isMultiBody_ = false;
};

}  // namespace VOVERAD019
