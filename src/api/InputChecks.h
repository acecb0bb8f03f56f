#pragma once

#include <algorithm>
#include <cmath>
#include <set>

#include "api/EntryScope.h"
#include "geometry/Tolerances.h"
#include "host/Array.h"
#include "host/EnumNames.h"
#include "interaction/InteractionBase.h"

namespace VOVERAD019::Implementation {

// For the entries that tell whether a call would take its input: they answer with their result alone.

// Null when the tag names no such object.
template <class Kind>
Kind* Find(const Interaction& interaction, int tag) {
  return dynamic_cast<Kind*>(BaseOf(interaction).FindTaggedEntityFromTag(tag));
}

template <class Check>
void Answer(const QOR::Interface& iface, QOR::ResultType& result, const Check& check) {
  if (Interaction* const interaction = FindInteraction(iface, result)) {
    result = check(*interaction) ? QOR::ResultTypeSuccess : QOR::ResultTypeNotFound;
  }
}

// For what objects keep: files hold enumerators by their names. Options are kept as they come, and refused where they
// count.
template <class Enumerator>
bool IsNamed(const EntryScope& entry, Enumerator value) {
  const bool isNamed = *QOR::EnumToName(value) != 0;
  if (!isNamed) entry.Refuse(QOR::ResultTypeNotFound);
  return isNamed;
}

inline bool AreDifferent(const QOR::Array<int>& tags) {
  return std::set(tags.begin(), tags.end()).size() == static_cast<std::size_t>(tags.GetSize());
}

bool AreSizes(const auto& values) {
  return std::ranges::all_of(values, [](double value) { return value > 0 && std::isfinite(value); });
}

// A radius stands twice.
bool IsBlendRadius(const auto& parameters) {
  return AreSizes(parameters) && (std::size(parameters) != 2 || IsEqualLinear(parameters[0], parameters[1]));
}

// Changes of sheet metal. [QueryReferences.cpp]
QOR::ResultType CheckPlateThicknesses(const QOR::Array<int>& bodies, const QOR::Array<double>& thicknesses);
QOR::ResultType CheckNeutralFactors(Interaction& interaction, const QOR::Array<int>& joints,
                                    const QOR::Array<double>& factors);

}  // namespace VOVERAD019::Implementation
