#pragma once

namespace VOVERAD019 {

class Object;
class Reference;
enum class EntityClass : int;
struct GeometryDefinition;

// Free geometry that a construction makes for itself, in the partition of an entity. Null when the kernel refuses.
Reference* CreateOwnGeometry(const Object& owner, int entity, EntityClass surface, const GeometryDefinition& shape);

}  // namespace VOVERAD019
