#pragma once

namespace VOVERAD019 {

class Object;
class Reference;
enum class EntityClass : int;
struct GeometryDefinition;

// Free geometry that a construction makes for itself, in the partition of an entity. Null when the kernel refuses.
Reference* CreateOwnGeometry(Object& owner, int entity, EntityClass surface, const GeometryDefinition& shape);
// With all other references to it.
void DestroyOwnGeometry(Object& owner, Reference* reference);

}  // namespace VOVERAD019
