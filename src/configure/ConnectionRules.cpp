/*
 * Answers whether a rule like the given one stands on one of the faces, by trying it on each face
 * until the manager knows it. A hit is kept by rule type and answers later calls without a search;
 * a miss is not kept.
 */
#include "configure/ConnectionRules.h"

#include "adaptors/kernel/BXUtils.h"
#include "configure/ConfigureManagerBase.h"

namespace VOVERAD019 {

bool ConnectionRules::FindExistingRule(ConfigureManagerBase& manager, const std::vector<int>& faces,
                                       const ConfigureRule& rule, ConfigureRule& found) {
  // Only the first pair is looked at, so the rule must have one.
  const auto& [pair, subtype] = rule.refDefPairs.front();
  if (rule.refDefPairs.size() > 1 && pair.instance && BXUtils().EntityIsFace(pair.entity)) return false;

  auto known = rules_.find(rule.type);
  for (std::size_t i = 0; i < faces.size() && known == rules_.end(); ++i) {
    const RefDefPair facePair{faces[i], nullptr};
    ConfigureRule candidate(rule.type, {facePair}, rule.translateDirOrAxis, rule.foundLevel);
    candidate.SetRefDefGeometrySubType(facePair, subtype);
    // An added rule is kept as the manager holds it; otherwise the candidate itself is kept.
    if (const ConfigureRule* const added = manager.GetAddedRule(candidate)) {
      known = rules_.emplace(rule.type, *added).first;
    } else if (manager.FindExistingRule(candidate)) {
      known = rules_.emplace(rule.type, candidate).first;
    }
  }
  if (known == rules_.end()) return false;
  found = known->second;
  return true;
}

}  // namespace VOVERAD019
