#pragma once

#include "geometry/GeometrySubtype.h"
#include "host/Enums.h"

namespace VOVERAD019 {

// What of a reference's geometry a relation is about.
constexpr GeometrySubtype GetRelatedPart(QOR::RelationSubtype subtype) {
  if (subtype == QOR::RelationSubtypeCentre) return GeometrySubtype::Centre;
  return subtype == QOR::RelationSubtypeAxis ? GeometrySubtype::Axis : GeometrySubtype::Whole;
}

}  // namespace VOVERAD019
