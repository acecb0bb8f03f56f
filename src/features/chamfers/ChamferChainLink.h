/*
 * Holds one chamfer together with its own surface and those of its two sides. The constructor
 * reads all of them from the kernel; the coincidence tests then work on the stored geometry alone.
 */
#pragma once

#include <algorithm>
#include <utility>

#include "adaptors/kernel/BXUtils.h"
#include "adaptors/kernel/KernelRecords.h"
#include "features/chamfers/ChamferChainFinder.h"
#include "geometry/GeometryUtils.h"

namespace VOVERAD019 {

// A chamfer face on the way into a chain, with the geometry that tells whether another one continues it.
struct ChamferChainFinder::ChamferChainLink {
  struct Surface {
    EntityClass entityClass{};
    GeometryDefinition geometry;

    Surface() = default;
    Surface(BXUtils& kernel, int face) : entityClass(kernel.EntityGetGeometryClass(face)) {
      kernel.EntityGetGeometryDefinition(face, geometry);
      // A plane's axis is replaced by the face normal, which is what IsPlaneOf compares.
      if (entityClass == EntityClass::Plane) geometry.axis = kernel.FaceGetPlaneNormal(face);
    }
    // None of the three tests looks at entityClass, so matching classes are up to the caller.
    bool IsPlaneOf(const Surface& other) const {
      return ArePlanesCoincident(geometry.position, geometry.axis, other.geometry.position, other.geometry.axis);
    }
    bool IsConeOf(const Surface& other) const {
      const GeometryDefinition &a = geometry, &b = other.geometry;
      return AreConesCoincident(a.position, a.axis, a.halfAngle, a.radius, b.position, b.axis, b.halfAngle, b.radius);
    }
    bool IsCylinderOf(const Surface& other) const {
      const GeometryDefinition &a = geometry, &b = other.geometry;
      return AreCylindersCoincident(a.position, a.axis, a.radius, b.position, b.axis, b.radius);
    }
  };

  // Keeps a pointer to the unit, which must outlive the link.
  ChamferChainLink(BXUtils& kernel, const ChamferDataUnit& unit)
      : face(unit.chamferEntity), chamfer(&unit), surface(kernel, face), unders(unit.GetFlatUnders()) {
    std::ranges::sort(unders);
    if (!HasTwoSides()) return;
    // The front face stands for its whole side. With a plane first and a cylinder second the two
    // are swapped, so the plane ends up as secondUnder; a plane already second stays there.
    int first = unit.unders[0].front(), second = unit.unders[1].front();
    if (!kernel.FaceIsPlanar(second)) std::swap(first, second);
    firstUnder = Surface(kernel, first);
    secondUnder = Surface(kernel, second);
  }
  bool HasTwoSides() const {
    return chamfer->unders.size() == 2 && !chamfer->unders[0].empty() && !chamfer->unders[1].empty();
  }

  int face;
  const ChamferDataUnit* chamfer;
  Surface surface;
  Tags unders;                      // ascending
  Surface firstUnder, secondUnder;  // the second one is plane, if one is
  bool isInChain = false;
};

}  // namespace VOVERAD019
