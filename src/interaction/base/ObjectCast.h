#pragma once

#include <algorithm>
#include <array>
#include <type_traits>

#include "host/Enums.h"

namespace VOVERAD019 {

class CoplaxisPlane;
class EquivalenceClass;
class EquivalenceClassReference;
class OwnedGeometry;
class Reference;
class ReferenceBase;
class Relation;
class VirtualVertex;

template <class T>
inline constexpr std::array<QOR::ObjectType, 0> kTypesOf{};
template <>
inline constexpr std::array kTypesOf<CoplaxisPlane>{QOR::ObjectTypeCoplaxisPlane};
template <>
inline constexpr std::array kTypesOf<EquivalenceClass>{QOR::ObjectTypeEquivalenceClass};
template <>
inline constexpr std::array kTypesOf<EquivalenceClassReference>{QOR::ObjectTypeEquivalenceClassReference};
template <>
inline constexpr std::array kTypesOf<OwnedGeometry>{QOR::ObjectTypeControlPoint, QOR::ObjectTypeInterpolationPoint,
                                                    QOR::ObjectTypeCentrePoint, QOR::ObjectTypeCoincidentPoint};
template <>
inline constexpr std::array kTypesOf<Reference>{QOR::ObjectTypeReference};
template <>
inline constexpr std::array kTypesOf<ReferenceBase>{QOR::ObjectTypeReference, QOR::ObjectTypeEquivalenceClassReference,
                                                    QOR::ObjectTypeLoopReference};
template <>
inline constexpr std::array kTypesOf<Relation>{QOR::ObjectTypeRelation};
template <>
inline constexpr std::array kTypesOf<VirtualVertex>{QOR::ObjectTypeVirtualVertex};

// A dynamic_cast by the type that each object knows. It takes no walk through the bases of a class, which counts where
// thousands are asked.
template <class T, class From>
auto* ObjectCast(From* object) {
  using To = std::conditional_t<std::is_const_v<From>, const T, T>;
  if constexpr (kTypesOf<T>.empty()) {
    return dynamic_cast<To*>(object);
  } else {
    return object && std::ranges::count(kTypesOf<T>, object->GetType()) ? static_cast<To*>(object) : nullptr;
  }
}

}  // namespace VOVERAD019
