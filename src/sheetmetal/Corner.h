#pragma once

#include "interaction/base/SerializableObject.h"

namespace VOVERAD019 {

class QORBody;

// Where flanges meet.
class Corner : public SerializableObject {
 public:
  ~Corner() override = default;

  bool IsSatisfied(QOR::ResultType& result);

  // Deletes the features by which corners of this interaction sit on the body.
  static void DeleteFeaturesOnBody(Interaction& interaction, const QORBody& body);

 protected:
  using SerializableObject::SerializableObject;
};

}  // namespace VOVERAD019
