#pragma once

#include "host/Enums.h"

namespace VOVERAD019 {

class Interaction;

// What the user wants of a blend when its radius changes. An attribute of the face keeps it, so that it travels with
// the model.
class BlendAttributeData {
 public:
  // A face has one attribute at most. Several say nothing for certain and go.
  BlendAttributeData(Interaction* interaction, int face);

  int GetAttribute() const { return attribute_; }
  int GetVersion() const { return version_; }
  bool IsOfLaterVersion() const { return version_ > kCurrentVersion; }  // what it says is not understood
  QOR::BlendRadiusChangeBehaviourType GetRadiusChangeBehaviourType() const { return type_; }
  // None takes the attribute away. False, and the old value stays, when the attribute can't be written; one of another
  // version is left alone.
  bool SetRadiusChangeBehaviourType(QOR::BlendRadiusChangeBehaviourType type);

 private:
  static constexpr int kCurrentVersion = 1;

  void Read();
  bool Write(int type);
  bool Remove();

  Interaction* interaction_;
  int face_;
  int attribute_ = 0;
  int version_ = 0;  // of the attribute; 0 without a good one
  QOR::BlendRadiusChangeBehaviourType type_ = QOR::BlendRadiusChangeBehaviourTypeNone;
};

}  // namespace VOVERAD019
