/*
 * Turns a list of candidates into chains. Candidates are first grouped by size, and within a group
 * each face not yet in a chain becomes the seed of a new one, which grows breadth first over
 * neighbours and over coincident pieces. The links of a group carry the shared state: isInChain
 * marks a face as taken, so the chains of one group have no face in common. The comparisons at the
 * end decide whether two separate faces are pieces of one chamfer.
 */
#include <algorithm>
#include <deque>

#include "adaptors/kernel/BXUtils.h"
#include "adaptors/kernel/KernelRecords.h"
#include "diagnostics/StageTimer.h"
#include "features/SurfaceIndex.h"
#include "features/chamfers/ChamferChainLink.h"
#include "geometry/GeometryUtils.h"
#include "geometry/Tolerances.h"
#include "interaction/InteractionBase.h"

namespace VOVERAD019 {

ChamferChainFinder::Chains ChamferChainFinder::AssembleChainsFromCandidates(Chain candidates, bool takesTwoSizes) {
  const auto isEdge = [](const auto& chamfer) { return chamfer.entityType == ChamferDataUnit::EntityType::Edge; };
  // Comes before the grouping because it may change the candidates, and the groups are made of
  // copies.
  if (std::ranges::any_of(candidates, isEdge)) ConfigureOffsetEdgeChamferPairs(candidates);
  Chains chains;
  for (const Chain& group : GroupCandidatesByChamferSize(candidates, takesTwoSizes)) ProcessChamferGroup(group, chains);
  return chains;
}

std::map<int, double> ChamferChainFinder::MapEqualDistanceChamferSizes(const Chain& chamfers) {
  std::map<int, double> sizes;
  for (const ChamferDataUnit& chamfer : chamfers) {
    // Chamfers without one equal distance are left out, so a corner that rests on one of them
    // finds no size for it.
    if (chamfer.IsEqualDistanceChamfer()) sizes.emplace(chamfer.chamferEntity, chamfer.params.front());
  }
  return sizes;
}

std::optional<double> ChamferChainFinder::GetEqualDistanceChamferSize(const std::map<int, double>& sizes,
                                                                      const ChamferDataUnit& chamfer) {
  // Two equal params make a size here; any other number of params gives none.
  if (chamfer.chamferType != QOR::ChamferTypeVertex) {
    const bool isEqual = chamfer.params.size() == 2 && IsEqualLinear(chamfer.params[0], chamfer.params[1]);
    return isEqual ? std::optional(chamfer.params[0]) : std::nullopt;
  }
  const Tags unders = chamfer.GetFlatUnders();
  if (unders.size() != 3) return {};
  std::optional<double> common;
  for (const int under : unders) {
    const auto size = sizes.find(under);
    // The first size found is the measure for the other two. Unders of 2, 2, 2 give 2, while a
    // different size or an under missing from the map gives nothing.
    if (size == sizes.end() || (common && !IsEqualLinear(*common, size->second))) return {};
    if (!common) common = size->second;
  }
  return common;
}

// The smallest first. A chamfer of two sizes has a group of its own while it is edited or such ones are asked for.
ChamferChainFinder::Chains ChamferChainFinder::GroupCandidatesByChamferSize(const Chain& candidates,
                                                                            bool takesTwoSizes) {
  // Made from all candidates before they are split up, since a corner needs the sizes of the three
  // chamfers it rests on. If the thresholds removed one of these, the corner has no size either.
  const std::map<int, double> sizes = MapEqualDistanceChamferSizes(candidates);
  // The pointers lead into candidates, which must stay unchanged until the groups are filled.
  std::vector<std::pair<double, const ChamferDataUnit*>> sized;
  Chains edited;
  for (const ChamferDataUnit& chamfer : candidates) {
    if (const auto size = GetEqualDistanceChamferSize(sizes, chamfer)) {
      sized.emplace_back(*size, &chamfer);
    } else if (takesTwoSizes || IsBeingEdited(chamfer)) {
      edited.push_back({chamfer});
    }
  }
  // Stable, so chamfers of equal size keep the order of the candidates.
  std::ranges::stable_sort(sized, {}, &std::pair<double, const ChamferDataUnit*>::first);
  Chains groups;
  for (std::size_t i = 0; i < sized.size(); ++i) {
    // Each size is compared with the one before it, not with the first of the group. Sizes 1, 1, 2
    // give a group of two and a group of one.
    if (i == 0 || !IsEqualLinear(sized[i - 1].first, sized[i].first)) groups.emplace_back();
    groups.back().push_back(*sized[i].second);
  }
  groups.insert(groups.end(), edited.begin(), edited.end());
  return groups;
}

// The edges of profiles stand alone.
void ChamferChainFinder::ProcessChamferGroup(const Chain& group, Chains& chains) {
  Links links;
  for (const ChamferDataUnit& chamfer : group) {
    if (chamfer.entityType == ChamferDataUnit::EntityType::Edge) {
      chains.push_back({chamfer});
    } else {
      links.emplace(chamfer.chamferEntity, ChamferChainLink(kernel_, chamfer));
    }
  }
  // The index holds the faces of this group alone, so whatever it returns has an entry in links.
  SurfaceIndex surfaces(kernel_);
  for (const auto& [face, link] : links) surfaces.Add(face);
  for (const auto& [face, link] : links) {
    // The flag is read afresh for each face, as growing a chain sets it on the links this loop
    // still has to visit. Nothing is added to links meanwhile.
    if (!link.isInChain) chains.push_back(ProcessChamferChainFromInitialSeed(links, surfaces, face));
  }
}

// The seed, then the others as they are reached.
ChamferChainFinder::Chain ChamferChainFinder::ProcessChamferChainFromInitialSeed(Links& links,
                                                                                 const SurfaceIndex& surfaces,
                                                                                 int seed) {
  const StageTimer timer(BaseOf(interaction_).GetInfoCollector(),
                         InfoCollectorType::ProcessChamferChainFromInitialSeed);
  Chain chain;
  std::deque<int> reached;
  TagSet compared;  // faces whose coincident ones are in the chain already
  const auto reach = [&](int face) {
    ChamferChainLink& link = links.at(face);
    if (link.isInChain) return;
    // Marked when it is queued, not when its turn comes, so a face reached from two sides enters
    // the chain once.
    link.isInChain = true;
    chain.push_back(*link.chamfer);
    reached.push_back(face);
  };
  for (reach(seed); !reached.empty(); reached.pop_front()) {
    const ChamferChainLink& link = links.at(reached.front());
    Tags coincident;
    if (!compared.contains(link.face)) {
      // Looked up before the neighbours are reached, because faces already in the chain are left
      // out of the answer and would then be missing from compared. With neighbour 2 and coincident
      // face 7, seed 1 gives the chain 1, 2, 7. Face 7 is not compared again, but its neighbours
      // are still followed.
      coincident = FindCoincidentChamferFaces(links, surfaces, link);
      compared.insert(coincident.begin(), coincident.end());
    }
    std::ranges::for_each(FindNeighbouringChainLinks(links, link), reach);
    std::ranges::for_each(coincident, reach);
  }
  return chain;
}

ChamferChainFinder::Tags ChamferChainFinder::FindCoincidentChamferFaces(const Links& links,
                                                                        const SurfaceIndex& surfaces,
                                                                        const ChamferChainLink& link) {
  Tags faces = surfaces.FindNear(link.face);
  std::erase_if(faces, [&](int face) {
    const ChamferChainLink& other = links.at(face);
    // The flag is tested first, which spares the costlier comparison and also drops the link
    // itself, already in the chain by now.
    return other.isInChain || !ChamfersAreCoincident(link, other);
  });
  return faces;
}

// Across its own edges: chamfers that share an under with it, or of which one rests on the other.
ChamferChainFinder::Tags ChamferChainFinder::FindNeighbouringChainLinks(const Links& links,
                                                                        const ChamferChainLink& link) {
  const KernelTags neighbourFaces = kernel_.FaceGetOuterLoopNeighbourFaces(link.face);
  const KernelTagSet across(neighbourFaces.begin(), neighbourFaces.end());
  const auto restsOn = [](const ChamferChainLink& a, const ChamferChainLink& b) {
    // Both this search and the intersection below need the unders of a link in ascending order.
    return std::ranges::binary_search(a.unders, b.face);
  };
  Tags neighbours;
  for (const int face : across) {
    const auto other = links.find(face);
    if (other == links.end() || face == link.face) continue;
    // One way only: a chamfer with two params does not lead to a chamfer it rests on. From that
    // other chamfer, the last test below still leads back to this one.
    if (link.chamfer->params.size() == 2 && restsOn(link, other->second)) continue;
    Tags common;
    std::ranges::set_intersection(link.unders, other->second.unders, std::back_inserter(common));
    if (!common.empty() || restsOn(link, other->second) || restsOn(other->second, link)) neighbours.push_back(face);
  }
  return neighbours;
}

// Pieces of one chamfer, between which something else has been cut.
bool ChamferChainFinder::ChamfersAreCoincident(const ChamferChainLink& a, const ChamferChainLink& b) {
  const StageTimer timer(BaseOf(interaction_).GetInfoCollector(), InfoCollectorType::ChamfersAreCoincident);
  // Chamfers without two sides are refused here, before their first and second unders are
  // compared.
  if (a.surface.entityClass != b.surface.entityClass || !a.HasTwoSides() || !b.HasTwoSides()) return false;
  switch (a.surface.entityClass) {
    case EntityClass::Plane:
      // The directions must agree as well, so faces on one plane that look opposite ways are not
      // pieces of one chamfer.
      if (!a.surface.IsPlaneOf(b.surface) || !AreDirsEqual(a.surface.geometry.axis, b.surface.geometry.axis)) {
        return false;
      }
      break;
    case EntityClass::Cone:
      if (!a.surface.IsConeOf(b.surface)) return false;
      break;
    default:
      if (!kernel_.EntitiesAreCoincident(a.face, b.face)) return false;
  }
  return UnderGeomsAreCoincident(a, b);
}

// The chain must not be empty, as its first chamfer is the measure for the rest. The others are
// not compared with each other.
bool ChamferChainFinder::ArePiecesOfOneChamfer(const Chain& chain) {
  if (chain.size() == 1) return true;
  const ChamferChainLink first(kernel_, chain.front());
  return std::all_of(chain.begin() + 1, chain.end(), [&](const ChamferDataUnit& chamfer) {
    return ChamfersAreCoincident(first, ChamferChainLink(kernel_, chamfer));
  });
}

bool ChamferChainFinder::UnderGeomsAreCoincident(const ChamferChainLink& a, const ChamferChainLink& b) {
  const StageTimer timer(BaseOf(interaction_).GetInfoCollector(), InfoCollectorType::ChamferUndersComparison);
  const auto &a1 = a.firstUnder, &a2 = a.secondUnder, &b1 = b.firstUnder, &b2 = b.secondUnder;
  if (a1.entityClass != b1.entityClass) return false;
  const auto haveEqualEnds = [&] { return a2.IsPlaneOf(b2) && AreDirsEqual(a2.geometry.axis, b2.geometry.axis); };
  switch (a1.entityClass) {
    case EntityClass::Plane:
      // The pieces may list their two planes in opposite order, so both pairings count.
      return (a1.IsPlaneOf(b1) && a2.IsPlaneOf(b2)) || (a1.IsPlaneOf(b2) && a2.IsPlaneOf(b1));
    case EntityClass::Cylinder:
      // No swapped pairing here: the round under is expected first and the plane that ends it
      // second, in both links.
      return haveEqualEnds() && a1.IsCylinderOf(b1);
    case EntityClass::Cone:
      return haveEqualEnds() && a1.IsConeOf(b1);
    default: {
      const auto areSame = [&](int ofA, int ofB) {
        // Each side is represented by its first entity alone. Again the sides may be listed in
        // either order.
        return kernel_.EntitiesAreCoincident(a.chamfer->unders[ofA].front(), b.chamfer->unders[ofB].front());
      };
      return (areSame(0, 0) && areSame(1, 1)) || (areSame(1, 0) && areSame(0, 1));
    }
  }
}

}  // namespace VOVERAD019
