/*
 * Thins out the faces given for a sample, one placed body at a time. The constructor groups them
 * by placement and passes each group to Filter, which drops blends and chamfers whose neighbours
 * lie partly inside the group and partly outside. What is left is joined into one list, in
 * ascending order of placement.
 */
#include "features/clones/CloneSampleEntities.h"

#include <algorithm>
#include <map>
#include <set>

#include "features/ModelDataCache.h"
#include "features/chamfers/EntityIdentifyChamfersOptions.h"
#include "interaction/InteractionBase.h"

namespace VOVERAD019 {
namespace {

// With neighbours 1 and 2, a group that holds only 1 gives true; one that holds both, or neither,
// gives false. So does an empty list of neighbours.
bool LiesInAndOut(const std::vector<int>& unders, const std::set<int>& faces) {
  const auto isIn = [&](int under) { return faces.contains(under); };
  return std::ranges::any_of(unders, isIn) && !std::ranges::all_of(unders, isIn);
}

}  // namespace

EntityIdentifyChamfersOptions CloneSampleEntities::GetChamferOptions(const Interaction& interaction) {
  EntityIdentifyChamfersOptions options = BaseOf(interaction).GetDefaultEntityIdentifyChamfersOptions();
  options.findGeometricEdgeChamfers = options.findGeometricChamfers = false;
  options.identifyLabelledChamfers = options.chainChamfers = true;
  return options;
}

CloneSampleEntities::CloneSampleEntities(Interaction& interaction, const std::vector<PlacedEntity>& faces) {
  std::map<int, std::vector<int>> groups;
  std::set<PlacedEntity> seen;
  for (const PlacedEntity& face : faces) {
    // A face given twice is kept once, at its first place.
    if (seen.insert(face).second) groups[face.second].push_back(face.first);
  }
  for (const auto& [placement, group] : groups) {
    const std::vector<int> kept = Filter(interaction, group);
    // One emptied group empties the whole result, so a sample never goes on with one of its bodies
    // missing.
    if (kept.empty()) {
      faces_.clear();
      return;
    }
    for (const int face : kept) faces_.emplace_back(face, placement);
  }
}

std::vector<int> CloneSampleEntities::Filter(Interaction& interaction, const std::vector<int>& faces) {
  // A lone face stays even when it is a blend, as nothing would be left otherwise.
  if (faces.size() == 1) return faces;
  // The group is not reduced while faces are dropped, so the outcome does not depend on their
  // order.
  const std::set<int> members(faces.begin(), faces.end());
  std::set<int> dropped;
  for (const int face : faces) {
    std::vector<int> unders;
    const bool isBlend = BaseOf(interaction).Model()->EntityGetBlendUndersWithMutuallyDependent(face, unders);
    if (isBlend && LiesInAndOut(unders, members)) dropped.insert(face);
  }
  const EntityIdentifyChamfersOptions options = GetChamferOptions(interaction);
  std::vector<int> chamfers;
  BaseOf(interaction)
      .Model()
      ->EntityIdentifyChamfers(faces, QOR::ChamferIdentifyType{}, options, &chamfers, nullptr, nullptr);
  for (const int chamfer : chamfers) {
    std::vector<int> unders;
    const bool isKnown = BaseOf(interaction).Model()->EntityGetChamferUnders(chamfer, &unders, options);
    if (isKnown && LiesInAndOut(unders, members)) dropped.insert(chamfer);
  }
  std::vector<int> kept = faces;
  std::erase_if(kept, [&](int face) { return dropped.contains(face); });
  return kept;
}

}  // namespace VOVERAD019
