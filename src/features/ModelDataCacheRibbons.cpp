/*
 * Finds blends that rest on one another and chooses which of them may remain blends.
 * EntityIsMutuallyDependentBlend takes the round unders of a face and its coincident faces,
 * identifies the blends there, and checks whether one of those rests back on the group.
 * GenerateRibbonForMutuallyDependentBlend uses that test to grow a row of members from a start
 * face, then has one of the two walks pick alternate members. The breakers must be set first,
 * since without them no ribbon is built. The pre-populating methods write outcomes into the blend
 * data of single faces, where FaceIsRibbonBlend reads them.
 */
#include <algorithm>
#include <deque>

#include "adaptors/kernel/BXUtils.h"
#include "adaptors/kernel/KernelRecords.h"
#include "adaptors/toolkit/KYMUtils.h"
#include "adaptors/toolkit/ToolkitRecords.h"
#include "common/Lists.h"
#include "diagnostics/StageTimer.h"
#include "features/ModelDataCache.h"
#include "features/blends/BlendDataObject.h"
#include "features/blends/BlendDataUnit.h"
#include "interaction/InteractionBase.h"

// Blends that rest on each other. Moving one would have to move the other, so they count as plain faces; but where
// faces are known that end a row of them, every other one of the row can stay a blend.
namespace VOVERAD019 {
namespace {

using Ribbon = ModelDataCache::Ribbon;
using Tags = ModelDataCache::Tags;

// The members on which one rests, ascending.
std::set<int> GetMemberUnders(const Ribbon& ribbon, int member) {
  // The face must be a member, since at() throws otherwise. Unders that did not become members,
  // such as breakers, are dropped, which keeps the walks inside the ribbon.
  std::set<int> unders;
  for (const int under : KYMUtils::FlattenLists(ribbon.members.at(member))) {
    if (ribbon.members.contains(under)) unders.insert(under);
  }
  return unders;
}

// Every other member from the start on. Empty when some are not reached.
std::set<int> WalkRibbonFromFace(const Ribbon& ribbon, int start) {
  std::set<int> blends, visited;
  // Each entry carries the role the face is to take, and the role flips with every step. A row 3,
  // 5, 8, 9 walked from 3 gives {3, 8}.
  std::deque<std::pair<int, bool>> queue{{start, true}};
  while (!queue.empty()) {
    const auto [face, isBlend] = queue.front();
    queue.pop_front();
    // A face may be queued from two sides; the role it is first taken out with stands.
    if (!visited.insert(face).second) continue;
    if (isBlend) blends.insert(face);
    for (const int under : GetMemberUnders(ribbon, face)) {
      if (!visited.contains(under)) queue.emplace_back(under, !isBlend);
    }
  }
  // Only members are ever visited, so equal sizes mean that the whole ribbon was reached.
  return visited.size() == ribbon.members.size() ? blends : std::set<int>();
}

// From both ends to the middle, where two plain faces may meet but no two blends.
std::set<int> WalkRibbonFromTwoFaces(const Ribbon& ribbon, int first, int second) {
  // With an odd count, alternating from one end also makes the other end a blend: five in a row
  // give the first, third and fifth. One walk is then enough.
  if (ribbon.members.size() % 2 == 1) return WalkRibbonFromFace(ribbon, first);
  std::set<int> blends, visited{first};
  // Moves the face to its lowest unvisited neighbour, or leaves it in place and returns false. It
  // does not mark the new face; the loop does that, for the second face at its head and for the
  // first at its foot.
  const auto advance = [&](int& face) {
    for (const int under : GetMemberUnders(ribbon, face)) {
      if (visited.contains(under)) continue;
      face = under;
      return true;
    }
    return false;
  };
  bool isBlend = true;
  while (visited.insert(second).second) {
    const int a = first, b = second;
    if (isBlend) blends.insert({a, b});
    const bool firstMoved = advance(first), secondMoved = advance(second);
    // If either side is stuck on a blend step, the two blends have met in the middle and both are
    // taken back. In a row 1 to 6, faces 1 and 6 are kept, 2 and 5 are plain, and 3 and 4 are
    // added and then erased, which leaves {1, 6}.
    if (isBlend && !(firstMoved && secondMoved)) {
      blends.erase(a);
      blends.erase(b);
    }
    isBlend = !isBlend;
    if (!visited.insert(first).second) break;
  }
  return visited.size() == ribbon.members.size() ? blends : std::set<int>();
}

}  // namespace

bool ModelDataCache::HasRadius(int entity) const {
  switch (BaseOf(interaction_)->GetBXUtils().EntityGetGeometryClass(entity)) {
    case EntityClass::Cylinder:
    case EntityClass::Torus:
    case EntityClass::Circle:
    // Faces of this class pass here, so they can be asked about and serve as unders, but
    // EntityIsMutuallyDependentBlend does not accept them as partners.
    case EntityClass::Bcurve:
      return true;
    default:
      return false;
  }
}

Tags ModelDataCache::AddCoiControlFaces(const Tags& faces) {
  Tags all;
  const auto add = [&all](int face) {
    if (!Contains(all, face)) all.push_back(face);
  };
  std::ranges::for_each(faces, add);
  // Runs over the given faces, not the growing list, so coincident faces are added one level deep.
  // The given faces come first and duplicates are dropped.
  for (const int face : faces) {
    Tags coincident;
    if (FaceGetCoiControlFaces(face, coincident)) std::ranges::for_each(coincident, add);
  }
  return all;
}

Tags ModelDataCache::GetRadiusUndersOfCoiFaces(const Tags& group, int face, const Tags* undersOfFace) {
  Tags all;
  for (const int member : group) {
    Tags unders;
    // Unders supplied by the caller replace the search for the face itself; the other members of
    // the group are always looked up.
    if (member == face && undersOfFace) {
      unders = *undersOfFace;
    } else {
      const BlendChainDataUnit blends = IdentifyBlendsWithoutChecks({member}, QOR::BlendIdentifyTypeBlends);
      if (!blends.GetAllBlendChains().empty()) unders = blends.GetAllBlendChains().front().front().GetFlattenedUnders();
    }
    // Zero entries are dropped before their geometry is asked for. What remains are the unders
    // that could be blends themselves.
    std::erase_if(unders, [this](int under) { return !under || !HasRadius(under); });
    all.insert(all.end(), unders.begin(), unders.end());
  }
  return AddCoiControlFaces(all);
}

bool ModelDataCache::EntityIsMutuallyDependentBlend(int face, bool checkLabels, bool isKnownBlend, const Tags* unders,
                                                    Tags* partners) {
  InfoCollector& collector = BaseOf(interaction_)->GetInfoCollector();
  const StageTimer timer(collector, InfoCollectorType::FaceIsMutuallyDependent);
  // Cleared before the first return, so a false result always leaves an empty list.
  if (partners) partners->clear();
  if (blendQueriesSuppressed_ || !HasRadius(face)) return false;
  if (!isKnownBlend && !EntityIsBlendWithMutuallyDependent(face)) return false;

  const Tags group = AddCoiControlFaces({face});
  const auto isLabelled = [this](int blend) { return EntityIsBlendLabelledOnly(blend); };
  // One labelled member is enough to demand that partners be labelled as well. Without checkLabels
  // the labels play no part.
  const bool needsLabel = checkLabels && std::ranges::any_of(group, isLabelled);
  const Tags roundUnders = GetRadiusUndersOfCoiFaces(group, face, unders);
  if (roundUnders.empty()) return false;

  const StageTimer underTimer(collector, InfoCollectorType::FaceIsMutuallyDependentUnderBlendChecks);
  KYMIdentifyBlendsOptions options = GetIdentifyBlendsOptions();
  // The search is for blends of exactly this kind, so they must be included whatever the current
  // options say.
  options.includeMutuallyDependentBlends = true;
  BlendChainDataUnit blends;
  FaceIdentifyBlends(options, roundUnders, QOR::BlendIdentifyTypeBlends, &blends, nullptr, nullptr, nullptr);
  std::set<int> found;
  for (const BlendChainDataUnit::Chain& chain : blends.GetAllBlendChains()) {
    for (const BlendDataUnit& blend : chain) {
      const auto isOfGroup = [&group](int under) { return Contains(group, under); };
      if (BaseOf(interaction_)->GetBXUtils().EntityGetGeometryClass(blend.blendFace) == EntityClass::Bcurve ||
          std::ranges::none_of(blend.GetFlattenedUnders(), isOfGroup) || (needsLabel && !isLabelled(blend.blendFace))) {
        continue;
      }
      // Without a list to fill, the first partner settles the question. With one, the search goes
      // on, and the set returns the partners ascending and without duplicates.
      if (!partners) return true;
      found.insert(blend.blendFace);
    }
  }
  if (partners) partners->assign(found.begin(), found.end());
  return !found.empty();
}

bool ModelDataCache::EntityIsMutuallyDependentBlendNoChecks(int entity) {
  // Asks first whether blend queries can be answered at all, then skips the label rule.
  // EntityGetMutuallyDependentBlends below makes the same first test but applies the rule.
  return CanAnswerBlendQueries({entity}) && EntityIsMutuallyDependentBlend(entity, false, false);
}
bool ModelDataCache::EntityGetMutuallyDependentBlends(int entity, Tags& blends) {
  return CanAnswerBlendQueries({entity}) && EntityIsMutuallyDependentBlend(entity, true, false, nullptr, &blends);
}
bool ModelDataCache::EntityGetMutuallyDependentBlendsNoChecks(int entity, Tags& blends) {
  return CanAnswerBlendQueries({entity}) && EntityIsMutuallyDependentBlend(entity, false, false, nullptr, &blends);
}

Ribbon ModelDataCache::GenerateRibbonForMutuallyDependentBlend(int start) {
  const StageTimer timer(BaseOf(interaction_)->GetInfoCollector(), InfoCollectorType::GenerateRibbons);
  Ribbon ribbon;
  if (ribbonBreakers_.empty()) return ribbon;

  // It grows from under to under, as far as they rest on a member in turn.
  std::set<int> visited, breakers;
  for (std::deque<int> frontier{start}; !frontier.empty(); frontier.pop_front()) {
    const int face = frontier.front();
    if (!visited.insert(face).second) continue;
    // A breaker is noted but neither joins nor grows the ribbon, so the row ends there.
    if (ribbonBreakers_.contains(face)) {
      breakers.insert(face);
      continue;
    }
    Tags partners;
    const auto isMember = [&ribbon](int partner) { return ribbon.members.contains(partner); };
    // The start joins without this test, as there is no member yet to rest on. Any other face
    // needs a partner that is already a member.
    if (face != start && !(EntityIsMutuallyDependentBlend(face, true, false, nullptr, &partners) &&
                           std::ranges::any_of(partners, isMember))) {
      continue;
    }
    TagGroups undersBySide;
    // A face that is a blend by label only joins with empty unders, so the ribbon does not grow
    // beyond it.
    if (!EntityIsBlendLabelledOnly(face)) {
      EntityGetBlendUndersWithMutuallyDependent(face, undersBySide);
      const Tags unders = KYMUtils::FlattenLists(undersBySide);
      if (unders.empty() || std::ranges::any_of(unders, [this](int f) { return EntityIsBlendLabelledOnly(f); })) {
        continue;
      }
      frontier.insert(frontier.end(), unders.begin(), unders.end());
    }
    ribbon.members[face] = undersBySide;
  }

  // Up to two breakers can mark the ends of a row. With three or more the members are returned,
  // but no blends are chosen.
  ribbon.isResolved = breakers.size() < 3;
  if (!ribbon.isResolved || ribbon.members.empty()) return ribbon;
  if (breakers.empty()) {
    // An end is a member that is not mutually dependent within the ribbon. All ends must agree.
    bool isFirst = true;
    for (const auto& [member, undersBySide] : ribbon.members) {
      const Tags unders = KYMUtils::FlattenLists(undersBySide);
      if (EntityIsMutuallyDependentBlend(member, true, false, &unders)) continue;
      const std::set<int> blends = WalkRibbonFromFace(ribbon, member);
      // A row of three gives {1, 3} from both ends and keeps it. A row of four gives {1, 3} from
      // one end and {2, 4} from the other, so no blends remain.
      if (!isFirst && blends != ribbon.blends) {
        ribbon.blends.clear();
        break;
      }
      ribbon.blends = blends;
      isFirst = false;
    }
    return ribbon;
  }
  if (ribbon.members.size() == 1) {
    // The only member must be the start, because other faces are reached only through it.
    ribbon.blends = {start};
    return ribbon;
  }
  // The members beside the breakers: the ends of the ribbon.
  Tags ends;
  for (const int breaker : breakers) {
    for (const auto& [member, undersBySide] : ribbon.members) {
      if (!Contains(KYMUtils::FlattenLists(undersBySide), breaker)) continue;
      ends.push_back(member);
      // Two breakers contribute one end each. A single breaker collects all members that rest on
      // it, so a row that closes on it from both sides still yields two ends.
      if (breakers.size() == 2) break;
    }
  }
  if (ends.size() == 1) {
    ribbon.blends = WalkRibbonFromFace(ribbon, ends.front());
  } else if (ends.size() > 1) {
    // Only the first two ends are used; the walk returns nothing if they do not lead to all
    // members.
    ribbon.blends = WalkRibbonFromTwoFaces(ribbon, ends[0], ends[1]);
  }
  return ribbon;
}

void ModelDataCache::SetMutuallyDependentRibbonBreakers(const std::set<int>& breakers) {
  ribbonBreakers_ = breakers;
  for (const int breaker : ribbonBreakers_) {
    // The breakers themselves are fixed as plain faces, and the counter adds up what the calls
    // return.
    if (BlendDataObject* const data = GetBlendDataObject(breaker)) counters_.prePopulate += data->SetAsNonBlend();
  }
}

void ModelDataCache::PrePopulateCacheForMutuallyDependentBlend(int face, const TagGroups& unders, bool isBlend) {
  BlendDataObject& data = GetBlendDataOfFace(face);
  if (!isBlend) {
    data.SetAsNonBlend();
    return;
  }
  GeometryDefinition shape;
  // On a torus the rolling radius is that of the tube: radii of 20 and 3 give a blend of radius 3.
  // Other shapes supply their single radius.
  const bool isTorus =
      BaseOf(interaction_)->GetBXUtils().EntityGetGeometryDefinition(face, shape) == EntityClass::Torus;
  data.SetBlendAndRadius(isTorus ? shape.minorRadius : shape.radius, unders, true);
}

void ModelDataCache::PrePopulateCacheForNonRibbonBlend(int entity) {
  if (BlendDataObject* const data = GetBlendDataObject(entity)) data->SetAsNonRibbonBlend();
}

bool ModelDataCache::FaceIsRibbonBlend(int face, const KYMIdentifyBlendsOptions* options) {
  if (ribbonBreakers_.empty()) return false;
  BlendDataObject* const data = GetBlendDataObject(face);
  // Without options from the caller, the cache's current ones apply.
  return data && data->IsRibbonBlend(options ? *options : GetIdentifyBlendsOptions());
}

}  // namespace VOVERAD019
