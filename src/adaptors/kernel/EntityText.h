#pragma once

#include <string>

#include "adaptors/kernel/KernelTag.h"

namespace VOVERAD019 {

struct AlignedBox;

// How debug texts name an entity.
struct EntityClassStrings {
  std::string kind;  // F, E, V, S or B for topology, C and G for geometry
  int number = 0;    // its identifier
  std::string geometryName;
  KernelTag geometry = 0;
};
EntityClassStrings GetEntityClassStrings(KernelTag entity);

// An entity for debug texts, for example "F(123)[45]plane(124)" for face 123 with identifier 45 on plane 124. "Null"
// for none and for a dead one.
std::string GetEntityDebugString(KernelTag entity);

// False, and the box left alone, when the kernel cannot tell.
bool GetEntityBox(KernelTag topol, AlignedBox& box);

// Whether the plane of the first face lies on the side to which that looks, seen from the second.
bool IsPlaneLocationBehindFace(KernelTag first, KernelTag second);

}  // namespace VOVERAD019
