/*
 * Keeps bodies and their transforms in two parallel lists, so that one index names a placed body.
 * Geometry is read from the kernel in the body's own space and then moved by the transform of its
 * placement.
 */
#include "features/clones/BodyInstanceManager.h"

#include <numeric>

#include "adaptors/kernel/BXUtils.h"

namespace VOVERAD019 {

BodyInstanceManager::BodyInstanceManager(std::vector<int> bodies, std::vector<Xform> transforms)
    : bodies_(std::move(bodies)), transforms_(std::move(transforms)) {
  // Missing transforms become the default one, which leaves a body where it is, and surplus ones
  // are cut off, so every valid index has both.
  transforms_.resize(bodies_.size());
}

std::vector<int> BodyInstanceManager::GetAllInstanceIndices() const {
  std::vector<int> indices(bodies_.size());
  std::iota(indices.begin(), indices.end(), 0);
  return indices;
}

int BodyInstanceManager::GetBody(int index) const {
  return index >= 0 && index < GetNumInstances() ? bodies_[index] : 0;
}

EntityClass BodyInstanceManager::EntityGetGlobalGeometryDefinition(const PlacedEntity& entity,
                                                                   GeometryDefinition& definition) const {
  BXUtils kernel;
  EntityClass entityClass = kernel.EntityGetGeometryDefinition(entity.first, definition);
  if (entityClass == EntityClass::None) entityClass = kernel.TopolGetGeometryClass(entity.first);
  int profile = 0;
  // Axes of swept and spun surfaces are fetched before the placement is applied below, so that
  // they are turned along with the rest.
  if (entityClass == EntityClass::SweptSurface) {
    kernel.SweptSurfaceGetData(kernel.TopolGetGeometry(entity.first), definition.axis, profile);
  } else if (entityClass == EntityClass::SpunSurface) {
    kernel.SpunSurfaceGetAxis(kernel.TopolGetGeometry(entity.first), definition.position, definition.axis);
  }
  const Xform& placement = GetInstanceTransform(entity);
  definition.position = placement * definition.position;
  definition.axis = placement * definition.axis;
  definition.refDirection = placement * definition.refDirection;
  return entityClass;
}

Xform BodyInstanceManager::BetweenBodies(int from, const Xform& transform, int to) const {
  // Read from right to left: out of the first body's space, through the transform, into the second
  // body's space. With placements shifted by 10 and 30 along X and a transform that shifts by 20,
  // the result is no shift at all.
  return Xform(transforms_[to].Inverse(), Xform(transform, transforms_[from]));
}

}  // namespace VOVERAD019
