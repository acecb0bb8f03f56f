#pragma once

namespace VOVERAD019 {

class Interaction;

// What the unit keeps on a joint in an attribute, so that it travels with the model.
class ConnectorProperties {
 public:
  // A joint has one attribute at most. Several say nothing for certain and go.
  ConnectorProperties(Interaction* interaction, int connector);

  // False, and nothing written, while none is set.
  bool GetConnectorNeutralFactor(double& factor) const;
  bool SetConnectorNeutralFactor(double factor);
  bool CompareReadWriteData(const ConnectorProperties& other, bool compareVersions) const;
  int GetVersion() const { return version_; }

  static const char* GetDoubleFieldName() { return "real"; }
  static int GetNeutralFactorDoubleIndex() { return 0; }
  int TestGetAttrib() const { return attribute_; }

 private:
  static constexpr int kCurrentVersion = 1;
  static constexpr double kUnset = -1;

  Interaction* interaction_;
  int connector_;
  int attribute_ = 0;
  int version_ = kCurrentVersion;
  double neutralFactor_ = kUnset;
};

}  // namespace VOVERAD019
