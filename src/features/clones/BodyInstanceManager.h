#pragma once

#include <vector>

#include "adaptors/kernel/KernelRecords.h"
#include "features/clones/CloneFeatureDataUnit.h"
#include "geometry/EntityClass.h"

namespace VOVERAD019 {

// The bodies of a search for copies, each where it is placed. One body may stand in several places.
class BodyInstanceManager {
 public:
  BodyInstanceManager() = default;
  BodyInstanceManager(std::vector<int> bodies, std::vector<Xform> transforms);
  explicit BodyInstanceManager(int body) : bodies_{body}, transforms_{Xform()} {}  // where it is

  int GetNumInstances() const { return int(bodies_.size()); }
  std::vector<int> GetAllInstanceIndices() const;
  int GetBody(int index) const;  // 0 when there is none
  const Xform& GetInstanceTransform(int index) const { return transforms_[index]; }
  const Xform& GetInstanceTransform(const PlacedEntity& entity) const { return transforms_[entity.second]; }

  // As placed. Swept and spun surfaces tell their direction too.
  EntityClass EntityGetGlobalGeometryDefinition(const PlacedEntity& entity, GeometryDefinition& definition) const;
  // What takes the geometry of one placed body to that of another, when the transform takes the one to the other.
  Xform BetweenBodies(int from, const Xform& transform, int to) const;

 private:
  std::vector<int> bodies_;
  std::vector<Xform> transforms_;
};

}  // namespace VOVERAD019
