/*
 * Chooses the rules for dragging a handle, in order of precedence. A midpoint handle holds what
 * lies at the ends of the edge, so that the middle can move; another handle holds the centre and
 * keeps its proxy on the geometry. A handle without a proxy gets no rules.
 */
#include "configure/HandleRules.h"

#include "adaptors/kernel/BXUtils.h"
#include "adaptors/toolkit/WireJoints.h"
#include "configure/ConfigureRule.h"
#include "host/Enums.h"
#include "interaction/InteractionBase.h"
#include "interaction/Reference.h"
#include "interaction/geometry/CoincidentPoint.h"
#include "sheetmetal/ProfileModelUtils.h"

namespace VOVERAD019 {
namespace {

using Pairs = std::vector<RefDefPair>;

ConfigureRule KeepCentre(const RefDefPair& owner) {
  ConfigureRule rule(QOR::RuleTypeDoNotMove, {owner});
  rule.SetRefDefGeometrySubType(owner, GeometrySubtype::Centre);
  return rule;
}

// The edge keeps its ends, or those that it runs into keep their place and it slides between them.
std::vector<ConfigureRule> KeepBesideMiddle(const CoincidentPoint& handle) {
  const RefDefPair owner = handle.GetOwnerEntityReference()->GetRefDefPair();
  Pairs edges, vertices;
  for (const int vertex : BXUtils().EdgeGetVertices(owner.entity)) {
    // An end at such a junction is held neither by a neighbour nor by its vertex.
    if (BaseOf(handle.GetInteraction())->GetProfileModelUtils().ProfileVertexIsAtYJunction(vertex)) continue;
    const int neighbour = FindSmoothNeighbour(owner.entity, vertex);
    const EntityClass kind = neighbour ? BXUtils().EntityGetGeometryClass(neighbour) : EntityClass::None;
    // No smooth neighbour, or one of another kind, means that the vertex itself is held.
    const bool isSimple = kind == EntityClass::Line || kind == EntityClass::Circle || kind == EntityClass::Ellipse;
    isSimple ? edges.push_back({neighbour, nullptr}) : vertices.push_back({vertex, nullptr});
  }
  std::vector<ConfigureRule> rules;
  // Neighbours go before vertices, since earlier rules win.
  for (const Pairs& held : {edges, vertices}) {
    if (held.empty()) continue;
    // Both ends can run into the same edge: neighbours 7 and 7 give a plain rule for 7, while 7
    // and 9 give one rule for the set.
    const bool isGroup = held.size() > 1 && held[0] != held[1];
    rules.push_back(isGroup ? ConfigureRule::CreateDoNotMoveSetRule(held)
                            : ConfigureRule(QOR::RuleTypeDoNotMove, {held.front()}));
  }
  // Added last, so the centre yields to the rules for the ends.
  if (BXUtils().EntityGetGeometryClass(owner.entity) == EntityClass::Circle) rules.push_back(KeepCentre(owner));
  return rules;
}

}  // namespace

std::vector<ConfigureRule> MakeHandleRules(const CoincidentPoint& handle) {
  const Reference* const proxy = handle.GetProxyReference();
  if (!proxy) return {};
  if (handle.GetCoincidentPointType() == QOR::CoincidentPointTypeMidPoint) return KeepBesideMiddle(handle);
  return {KeepCentre(handle.GetOwnerEntityReference()->GetRefDefPair()),
          ConfigureRule(QOR::RuleTypeKeepCoincident,
                        {proxy->GetRefDefPair(), handle.GetGeometryReference()->GetRefDefPair()})};
}

}  // namespace VOVERAD019
