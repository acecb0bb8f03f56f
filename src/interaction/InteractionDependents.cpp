/*
 * Follows dependencies between faces, blends, chamfers and offsets in both directions.
 * DependentsWalk goes from changing faces to what hangs on them and adds its finds to the caller's
 * arrays. FindTerminalUndersOfBlendOrChamfer goes the other way, level by level, down to faces
 * that rest on nothing further, asking FindSupports at each step and joining overlapping finds
 * with AddMergingGroup. Both keep a set of entities already met, which ends them on circular
 * dependencies. AreFacesShellLike stands apart and matches the surroundings of two faces by their
 * thickness.
 */
#include <algorithm>
#include <functional>

#include "adaptors/kernel/BXUtils.h"
#include "adaptors/toolkit/KYMUtils.h"
#include "configure/CoincidentControlData.h"
#include "configure/OffsetDataArray.h"
#include "configure/ReblendChainArray.h"
#include "features/LaminarEdgeControlDataUnit.h"
#include "features/ModelDataCache.h"
#include "features/QOROffsetData.h"
#include "features/chamfers/ChamferChainArray.h"
#include "features/chamfers/ChamferDataUnit.h"
#include "features/chamfers/EntityIdentifyChamfersOptions.h"
#include "geometry/Tolerances.h"
#include "host/Result.h"
#include "interaction/Interaction.h"

namespace VOVERAD019 {
namespace {

// From faces that are to change to all that hangs on them. Each entity is visited once.
class DependentsWalk {
 public:
  // The given faces count as seen from the start, so one that is reached from another is not
  // queued again. The arrays are held by reference and must outlive the walk.
  DependentsWalk(Interaction& interaction, bool includeMutuallyDependentBlends, const std::set<int>& faces,
                 ReblendChainArray& reblends, OffsetDataArray& offsets, ChamferChainArray& chamfers,
                 LaminarEdgeControlDataUnitArray& laminarEdges, CoincidentControlDataArray& coincidents)
      : interaction_(interaction),
        includeMutuallyDependentBlends_(includeMutuallyDependentBlends),
        seen_(faces),
        reblends_(reblends),
        offsets_(offsets),
        chamfers_(chamfers),
        laminarEdges_(laminarEdges),
        coincidents_(coincidents) {}

  // Goes depth first: what a face leads to is followed to its end before the next face of the set.
  // An error stops the walk at once, and what was collected until then stays in the arrays.
  QOR::ResultType Visit(const std::set<int>& faces) {
    for (const int face : faces) {
      std::set<int> next;
      QOR::ResultType result = Collect(face, next);
      if (result == QOR::ResultTypeSuccess) result = Visit(next);
      if (result != QOR::ResultTypeSuccess) return result;
    }
    return QOR::ResultTypeSuccess;
  }

 private:
  void Meet(const std::vector<int>& entities, std::set<int>& next) {
    for (const int entity : entities) {
      if (seen_.insert(entity).second) next.insert(entity);
    }
  }

  QOR::ResultType Collect(int face, std::set<int>& next) {
    CollectBlends(face, next);
    // The one step that can fail. The offsets, laminar edge controls and coincident faces of this
    // face are then not collected.
    const QOR::ResultType result = CollectChamfers(face, next);
    if (result != QOR::ResultTypeSuccess) return result;
    CollectOffsets(face, next);
    std::vector<LaminarEdgeControlDataUnit> controls;
    interaction_.Model()->EntityGetLaminarEdgeControls(face, controls);
    for (const LaminarEdgeControlDataUnit& control : controls) laminarEdges_.Add(control);
    CollectCoincidentFaces(face, next);
    return result;
  }

  void CollectBlends(int face, std::set<int>& next) {
    std::vector<int> blends;
    if (includeMutuallyDependentBlends_) {
      interaction_.Model()->EntityGetDependentBlendsWithMutuallyDependent(face, blends);
    } else {
      interaction_.Model()->EntityGetDependentBlends(face, blends);
    }
    Meet(blends, next);
    // Without blends there is no chain, and an empty one is not to be recorded.
    if (blends.empty()) return;
    std::vector<bool> areSharp;
    interaction_.BlendsAreSharp(blends, areSharp);
    reblends_.AddDependentChain(face, ReblendChain(blends, areSharp, 0));
  }

  QOR::ResultType CollectChamfers(int face, std::set<int>& next) {
    std::vector<int> chamfers;
    std::vector<std::vector<ChamferDataUnit>> chains;
    QOR::ResultType result = QOR::ResultTypeSuccess;
    interaction_.Model()->EntityIdentifyChamfers({face}, QOR::ChamferIdentifyTypeDependent,
                                                 interaction_.GetDefaultEntityIdentifyChamfersOptions(), &chamfers,
                                                 &chains, &result);
    if (result != QOR::ResultTypeSuccess) return result;
    Meet(chamfers, next);
    for (const std::vector<ChamferDataUnit>& chain : chains) chamfers_.AddChain(chain);
    return result;
  }

  void CollectOffsets(int face, std::set<int>& next) {
    std::vector<QOROffsetData> offsets;
    // A face that an earlier offset has brought in is skipped, or the same offset would be added
    // again from its other faces.
    if (offsets_.ContainsFace(face) || !interaction_.Model()->FaceGetOffsetData(face, offsets)) return;
    for (const QOROffsetData& offset : offsets) {
      Meet(offset.side1Faces, next);
      Meet(offset.side2Faces, next);
      offsets_.AddOffsetData(OffsetData(offset), nullptr);
    }
  }

  void CollectCoincidentFaces(int face, std::set<int>& next) {
    std::vector<int> faces;
    // The same set can be reached from each of its faces. Once faces 10 and 11 have been entered
    // through 10, ContainsFace prevents a second entry when the walk comes to 11.
    if (!interaction_.Model()->FaceGetCoiControlFaces(face, faces) || coincidents_.ContainsFace(face)) return;
    coincidents_.AddCoincidentControlData(CoincidentControlData(faces), nullptr);
    Meet(faces, next);
  }

  Interaction& interaction_;
  const bool includeMutuallyDependentBlends_;
  std::set<int> seen_;
  ReblendChainArray& reblends_;
  OffsetDataArray& offsets_;
  ChamferChainArray& chamfers_;
  LaminarEdgeControlDataUnitArray& laminarEdges_;
  CoincidentControlDataArray& coincidents_;
};

using TagGroups = std::vector<std::vector<int>>;

// What a blend or chamfer rests on, side by side. A face that keeps its distance from chamfers rests on what they do.
// False for any other entity.
bool FindSupports(Interaction& interaction, int entity, TagGroups& sides) {
  const bool isBlend = interaction.Model()->EntityGetBlendUnders(entity, sides);
  if (interaction.Model()->EntityIsChamfer(entity)) {
    interaction.Model()->EntityGetChamferUnders(entity, &sides);
    return true;
  }
  std::vector<int> ownSide, otherSide;
  // For an entity that is no chamfer the answer of the blend query stands, unless it is a face
  // with chamfers among its offset faces.
  if (!interaction.GetBXUtils().EntityIsFace(entity) ||
      !interaction.FindChamfersInOffsets(entity, &ownSide, &otherSide, nullptr)) {
    return isBlend;
  }
  // Chamfers on the face's own side take precedence, and their unders are used as they are. With
  // chamfers on the other side alone, each under is replaced by the faces across its offset:
  // unders {{3}, {4}} add one group for 3 and one for 4, either of which may be empty.
  for (const int chamfer : ownSide.empty() ? otherSide : ownSide) {
    TagGroups unders;
    interaction.Model()->EntityGetChamferUnders(chamfer, &unders);
    if (!ownSide.empty()) {
      sides.insert(sides.end(), unders.begin(), unders.end());
      continue;
    }
    for (const std::vector<int>& side : unders) {
      for (const int under : side) {
        std::vector<int> ownFaces, acrossFaces;
        interaction.Model()->FaceGetOffsetFaces(under, ownFaces, acrossFaces);
        sides.push_back(acrossFaces);
      }
    }
  }
  return true;
}

}  // namespace

QOR::ResultType Interaction::FindAllDependentDataRecursivelyFromFaces(
    QOR::Version, double, bool includeMutuallyDependentBlends, const std::set<int>& faces, ReblendChainArray& reblends,
    OffsetDataArray& offsets, ChamferChainArray& chamfers, LaminarEdgeControlDataUnitArray& laminarEdges,
    CoincidentControlDataArray& coincidents) {
  return DependentsWalk(*this, includeMutuallyDependentBlends, faces, reblends, offsets, chamfers, laminarEdges,
                        coincidents)
      .Visit(faces);
}

// False, with no groups, when the entity rests on nothing. True can also come with no groups, if
// the level limit is reached before a terminal face.
bool Interaction::FindTerminalUndersOfBlendOrChamfer(int entity, int maximumLevel, TagGroups& terminalGroups) {
  terminalGroups.clear();
  TagGroups own;
  if (!FindSupports(*this, entity, own)) return false;  // as most faces
  std::set<int> visited;
  bool hasUnders = false;
  TagGroups level = {{entity}};
  // A limit of zero or less means none. If blend 10 rests on face 1 and blend 20, and 20 on faces
  // 2 and 3, level 1 is {1}, {20} and level 2 is {2}, {3}, which gives the groups {1}, {2}, {3}.
  // With maximumLevel 1 the loop ends before level 2 and finds {1} alone.
  for (int depth = 0; !level.empty() && (maximumLevel <= 0 || depth <= maximumLevel); ++depth) {
    TagGroups next;
    for (const std::vector<int>& group : level) {
      bool isTerminal = true;
      for (const int tag : group) {
        TagGroups sides;
        if (FindSupports(*this, tag, sides)) isTerminal = false;
        visited.insert(tag);
        for (std::vector<int>& side : sides) {
          // Dropping visited faces keeps blends that rest on each other from leading round in
          // circles.
          std::erase_if(side, [&](int face) {
            return visited.contains(face) || Model()->TopolHasAssociatedNonVariationalComplexFeature(face);
          });
          if (!side.empty()) next.push_back(side);
        }
      }
      // A group is terminal only if none of its faces has supports. Two groups of one level can
      // name the same face, which was not yet visited when their sides were filtered; merging
      // makes them one.
      if (isTerminal && depth > 0) AddMergingGroup(terminalGroups, group);
      hasUnders = hasUnders || !isTerminal;
    }
    level = next;
  }
  return hasUnders;
}

bool Interaction::CanPlaneRestOnOthers(int face) { return Model()->CanPlaneBeBlendOrChamfer(face); }

bool Interaction::FindChamfersInOffsets(int face, std::vector<int>* ownSide, std::vector<int>* otherSide,
                                        QOR::ResultType* result) {
  QOR::ResultType outcome = QOR::ResultTypeSuccess;
  std::vector<int> faces[2], chamfers[2];
  // Index 0 is the face's own side and index 1 the other. After the first failed query no more
  // faces are asked, both lists are emptied and the answer is false, so that half a search is not
  // taken for a whole one. The three pointers may be null.
  Model()->FaceGetOffsetFaces(face, faces[0], faces[1]);
  for (int i = 0; i < 2; ++i) {
    for (const int other : faces[i]) {
      if (outcome == QOR::ResultTypeSuccess && Model()->FaceIsChamfer(other, &outcome)) chamfers[i].push_back(other);
    }
  }
  if (result) *result = outcome;
  if (outcome != QOR::ResultTypeSuccess) chamfers[0] = chamfers[1] = {};
  if (ownSide) *ownSide = chamfers[0];
  if (otherSide) *otherSide = chamfers[1];
  return !chamfers[0].empty() || !chamfers[1].empty();
}

bool Interaction::AreFacesShellLike(int a, int b, bool useBlendUnders, TagGroups& groups) {
  // Each under of a needs at least one under of b at the thickness found between a and b. The
  // reverse is not asked: unders of b that match nothing are passed over.
  double thickness = 0;
  if (a == b || !KYMUtils::AreFacesShellLike(a, b, thickness)) return false;
  const auto undersOf = [&](int face) {
    std::vector<int> unders;
    if (!useBlendUnders) return kernel_->FaceGetSmoothlyAdjacentFaces(face, true);
    Model()->EntityGetBlendUnders(face, unders);
    return unders;
  };
  const std::vector<int> undersOfA = undersOf(a), undersOfB = undersOf(b);
  if (undersOfA.empty() || undersOfB.empty()) return false;
  // With thickness 2 and under 5 of a at distance 2 from unders 8 and 9 of b, the group is {5, 8,
  // 9}. An under without a match empties groups altogether, including what the caller had put
  // there.
  for (const int under : undersOfA) {
    std::vector<int> group = {under};
    std::ranges::copy_if(undersOfB, std::back_inserter(group), [&](int other) {
      double distance = 0;
      return KYMUtils::AreFacesShellLike(under, other, distance) && IsEqualLinear(distance, thickness);
    });
    if (group.size() == 1) {
      groups.clear();
      return false;
    }
    groups.push_back(group);
  }
  groups.push_back({a, b});
  return true;
}

// Groups that share no item before the call share none after it. Adding {2, 4} to {1, 2}, {3}, {4,
// 5} picks the first as target, moves {4, 5} to the end and merges it, leaving {1, 2, 4, 5}, {3}.
// The return value is the index of the group that now holds the items, here 0. Empty items match
// nothing and become an empty group of their own.
int Interaction::AddMergingGroup(TagGroups& groups, const std::vector<int>& items) {
  const auto holdsAny = [&items](const std::vector<int>& group) {
    return std::ranges::find_first_of(group, items) != group.end();
  };
  const auto addTo = [](std::vector<int>& group, const std::vector<int>& more) {
    for (const int item : more) {
      if (std::ranges::find(group, item) == group.end()) group.push_back(item);
    }
  };
  const auto target = std::ranges::find_if(groups, holdsAny);
  if (target == groups.end()) {
    groups.push_back(items);
    return static_cast<int>(groups.size()) - 1;
  }
  // Later groups that share an item are one with the first.
  const auto rest = std::stable_partition(target + 1, groups.end(), std::not_fn(holdsAny));
  // No group is added from here on, so target and rest stay valid, and the erase touches only what
  // lies behind target.
  addTo(*target, items);
  for (auto group = rest; group != groups.end(); ++group) addTo(*target, *group);
  groups.erase(rest, groups.end());
  return static_cast<int>(target - groups.begin());
}

}  // namespace VOVERAD019
