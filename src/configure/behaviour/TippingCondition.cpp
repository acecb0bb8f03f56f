/*
 * Builds the two kinds of tipping condition, about tangents or about one neighbour, and compares
 * them by what they are about.
 */
#include "configure/behaviour/TippingCondition.h"

#include <utility>

namespace VOVERAD019 {

TippingCondition TippingCondition::AboutTangents(const RefDefPair& seed, Pairs tangents) {
  TippingCondition condition;
  condition.seed = condition.supporting = seed;
  // The neighbour stays 0, which is how IsAboutTangents tells this kind from the other.
  condition.tangents = std::move(tangents);
  return condition;
}

TippingCondition TippingCondition::AboutNeighbour(const RefDefPair& seed, int neighbour, bool findVirtualVertex) {
  TippingCondition condition;
  condition.seed = condition.supporting = seed;
  condition.neighbour = neighbour;
  condition.findVirtualVertex = findVirtualVertex;
  return condition;
}

RefDefPair TippingCondition::GetPivot() const {
  // A neighbour is an entity alone, hence the null beside it.
  return tangents.empty() ? RefDefPair{neighbour, nullptr} : tangents.front();
}

bool TippingCondition::operator==(const TippingCondition& other) const {
  return neighbour == other.neighbour && tangents == other.tangents;
}

}  // namespace VOVERAD019
