/*
 * Keeps groups of faces that share a surface and passes a change of one face on to the rest. A
 * group checks that its blends or chamfers fit together, and during a face change it duplicates
 * the operation of one member for the others. The array owns copies of the groups and finds them
 * by face through an index, which must be updated with each group added. FindUnnamedPieces builds
 * such an array from the pieces of given faces, without telling any array of connections.
 */
#include "configure/CoincidentControlData.h"

#include <algorithm>
#include <ranges>
#include <set>

#include "adaptors/toolkit/KYMUtils.h"
#include "adaptors/toolkit/ToolkitRecords.h"
#include "configure/ConfigureConnectionArray.h"
#include "features/ModelDataCache.h"
#include "interaction/InteractionBase.h"
#include "modelling/KYMFaceChangeOperationData.h"

namespace VOVERAD019 {
namespace {

using Sides = std::vector<std::vector<int>>;  // what a blend or chamfer rests on

// All sides of the others meet those of the first one, or what lies on the same surfaces.
bool RestOnSameSides(Interaction& interaction, const std::vector<Sides>& finishes) {
  // Needs at least one finish, which the caller checks before. If the first rests on {1} and {2},
  // and 9 is coincident with 2, then {1} and {9} pass, {1} and {8} fail, and a finish with a
  // single side fails by its count. One supported face is enough for a side.
  std::set<int> supports;
  for (const std::vector<int>& side : finishes.front()) {
    supports.insert(side.begin(), side.end());
    for (const int face : side) {
      std::vector<int> coincident;
      if (BaseOf(interaction).Model()->FaceGetCoiControlFaces(face, coincident))
        supports.insert(coincident.begin(), coincident.end());
    }
  }
  const auto isSupported = [&supports](const std::vector<int>& side) {
    return std::ranges::any_of(side, [&supports](int face) { return supports.contains(face); });
  };
  return std::ranges::all_of(finishes | std::views::drop(1), [&](const Sides& sides) {
    return sides.size() == finishes.front().size() && std::ranges::all_of(sides, isSupported);
  });
}

}  // namespace

bool CoincidentControlData::AreFacesValidForConfigure(Interaction* interaction) const {
  std::vector<Sides> blends, chamfers;
  for (const int face : faces_) {
    if (BaseOf(interaction)->Model()->FaceIsChamfer(face))
      BaseOf(interaction)->Model()->EntityGetChamferUnders(face, &chamfers.emplace_back());
    if (BaseOf(interaction)->Model()->EntityIsBlend(face))
      BaseOf(interaction)->Model()->EntityGetBlendUnders(face, blends.emplace_back());
  }
  // No finish of a kind is fine, but one among the faces demands that all are of that kind: two
  // blends in a group of three faces give 2 against 3 and fail. An empty group is never valid.
  const auto areValid = [&](const std::vector<Sides>& finishes) {
    return finishes.empty() || (finishes.size() == faces_.size() && RestOnSameSides(*interaction, finishes));
  };
  return !faces_.empty() && areValid(chamfers) && areValid(blends);
}

std::vector<int> CoincidentControlData::ConfigureConnectionGetAllFaces() const { return faces_; }

// Faces that the solver moves itself need no copy of a transform.
void CoincidentControlData::ConfigureConnectionKYMPropagationWithoutDependentOperations(
    int face, const KYMFaceChangeOperationData& operation, FaceChangePropagation& propagation) const {
  const bool isTransform = operation.GetToken() == KYM::Change::Transform;
  for (const int other : faces_) {
    if (other == face || !propagation.connections.IsTopologyEntity(other)) continue;
    // Only a transform is held back here; any other change is still copied to faces whose geometry
    // the solver changes.
    if (isTransform && propagation.connections.GetGeometryChangeOfEntity(other)) continue;
    propagation.AddDuplicate(other, operation);
  }
  // The whole group is registered, including the face itself and those that were skipped above.
  propagation.equivalentFaces.AddMutualFaceGroup(faces_);
}

void CoincidentControlData::ConfigureConnectionKYMPropagationWithoutChainOperations(
    int face, const KYMFaceChangeOperationData& operation, FaceChangePropagation& propagation) const {
  ConfigureConnectionKYMPropagationWithoutDependentOperations(face, operation, propagation);
}

// The argument is already a copy or a moved array, so swapping is enough, and it needs no
// assignment of groups, which they forbid. The former groups die with the argument, and pointers
// to them end here; Clear comes this way, too.
CoincidentControlDataArray& CoincidentControlDataArray::operator=(CoincidentControlDataArray other) {
  groups_.swap(other.groups_);
  groupOfFace_.swap(other.groupOfFace_);
  return *this;
}

void CoincidentControlDataArray::AddCoincidentControlData(const CoincidentControlData& data,
                                                          ConfigureConnectionArray* connections) {
  // The connections get the address of the stored copy, not of the argument. It stays good because
  // a deque does not move its elements when one is appended at the end.
  CoincidentControlData& added = groups_.emplace_back(data);
  // Later groups overwrite earlier ones: after {1, 2} and {2, 3}, face 1 leads to group 0 and face
  // 2 to group 1. Indices, unlike pointers, also hold in a copy of the array.
  for (const int face : added.GetCoincidentFaces()) groupOfFace_[face] = groups_.size() - 1;
  if (connections) connections->IndexConfigureConnection(&added);
}

CoincidentControlData* CoincidentControlDataArray::CoincidentControlDataOfFace(int face) {
  const auto group = groupOfFace_.find(face);
  return group == groupOfFace_.end() ? nullptr : &groups_[group->second];
}

const CoincidentControlData* CoincidentControlDataArray::CoincidentControlDataOfFace(int face) const {
  return const_cast<CoincidentControlDataArray*>(this)->CoincidentControlDataOfFace(face);
}

CoincidentControlDataArray FindUnnamedPieces(QOR::Version version, const std::vector<int>& faces,
                                             const std::vector<int>& named) {
  CoincidentControlDataArray found;
  std::set<int> known(named.begin(), named.end());
  for (const int face : faces) {
    std::vector<int> pieces = {face};
    KYMUtils::AddPieces(version, pieces);
    // The face itself stays; a piece goes if it is named or an earlier face has claimed it. With
    // only 1 named, pieces {1, 2, 3} form a group, and {5, 2} then shrinks to {5}, which is too
    // few for one.
    std::erase_if(pieces, [&](int piece) { return piece != face && !known.insert(piece).second; });
    if (pieces.size() > 1) found.AddCoincidentControlData(CoincidentControlData(pieces), nullptr);
  }
  return found;
}

}  // namespace VOVERAD019
