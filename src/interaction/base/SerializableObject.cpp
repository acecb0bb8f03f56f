#include "interaction/base/SerializableObject.h"

namespace VOVERAD019 {

SerializableObject::SerializableObject(Interaction* interaction, QOR::ObjectType type) : Object(interaction, type) {}

SerializableObject::~SerializableObject() = default;

}  // namespace VOVERAD019
