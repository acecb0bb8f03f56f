/*
 * Carries a face change across a mirror, so that a change arriving for one entity of the pair
 * becomes a change for the other. GetPartner picks the receiving side, and GetMirrorPlane gives
 * the plane against which transforms and replacement surfaces are reflected. Offsets and blends
 * are duplicated as they stand. New operations go to the propagation that the caller hands in, and
 * the connection itself changes no state.
 */
#include "configure/ConfigureConnectionMirrorSymmetryPair.h"

#include "adaptors/kernel/BXUtils.h"
#include "configure/ConfigureConnectionArray.h"
#include "features/patterns/Mirror.h"
#include "interaction/Reference.h"
#include "modelling/FaceChanger.h"
#include "modelling/KYMFaceChangeOperationData.h"
#include "solver/Solver.h"
#include "solver/geometry/GeometryData.h"

namespace VOVERAD019 {

std::pair<int, int> ConfigureConnectionMirrorSymmetryPair::GetPairEntities() const {
  return {pair_.second.first->GetEntityTag(), pair_.second.second->GetEntityTag()};
}

// With the pair 12 and 15, 12 gives 15, 15 gives 12 and 20 gives 0. Callers take 0 as the sign to
// do nothing.
int ConfigureConnectionMirrorSymmetryPair::GetPartner(int entity) const {
  const auto [first, second] = GetPairEntities();
  if (entity == first) return second;
  return entity == second ? first : 0;
}

std::vector<int> ConfigureConnectionMirrorSymmetryPair::ConfigureConnectionGetAllFaces() const {
  const auto [first, second] = GetPairEntities();
  return {first, second};
}

// The plane is read from the entity behind the mirror's plane reference and then moved by the
// transform for the instance of the first entity. Position and normal must go through the same
// transform to describe one plane.
void ConfigureConnectionMirrorSymmetryPair::GetMirrorPlane(Vec& position, Dir& normal) const {
  const GeometryData plane({pair_.first->GetMirrorPlaneReference()->GetEntityTag(), nullptr});
  const Xform transform = pair_.first->GetPlaneTransform(pair_.second.first->GetInstance());
  position = transform * plane.GetPosition();
  normal = transform * plane.GetDirection();
}

void ConfigureConnectionMirrorSymmetryPair::ConfigureConnectionKYMPropagationWithoutDependentOperations(
    int face, const KYMFaceChangeOperationData& operation, FaceChangePropagation& propagation) const {
  const int partner = GetPartner(face);
  if (!partner) return;
  const CurrentPartitionSwitch partition(BXUtils().EntityGetPartition(face));  // what is mirrored is made there
  switch (operation.type) {
    case KYMFaceChangeType::Transform:
    case KYMFaceChangeType::Replace: {
      Vec position;
      Dir normal;
      GetMirrorPlane(position, normal);
      const FaceTransform* const transform = operation.Get<FaceTransform>();
      const FaceReplacement* const replacement = operation.Get<FaceReplacement>();
      // The operation is listed before it is known whether it can be mirrored. Position, normal
      // and both payload pointers are ready by now, so nothing else is added between here and the
      // check.
      KYMFaceChangeOperationData& mirrored = propagation.Add(partner);
      const bool isMirrored =
          transform ? mirrored.GenerateMirrorSymmetryTransformOperation(transform->transform, position, normal)
                    : replacement && mirrored.GenerateMirrorSymmetryReplaceOperation(
                                         replacement->surface, replacement->sense, position, normal);
      // Takes back the entry just added, which is still the last one. Otherwise the partner would
      // be left with an operation that was never filled, for instance when a Replace carries no
      // replacement.
      if (!isMirrored) propagation.operations.pop_back();
      break;
    }
    case KYMFaceChangeType::Blend:
    case KYMFaceChangeType::DependentBlend:
      // The partner is entered under the face that was changed, which the plain offset below does
      // not need.
      propagation.dependentFaces.AddFaceGroupMember(face, partner);
      [[fallthrough]];
    case KYMFaceChangeType::Offset:
      propagation.AddDuplicate(partner, operation);
      break;
    // Nothing is added for other types, so the array does not mark this connection as used and may
    // ask it again.
    default:
      break;
  }
}

void ConfigureConnectionMirrorSymmetryPair::ConfigureConnectionKYMPropagationWithoutChainOperations(
    int face, const KYMFaceChangeOperationData& operation, FaceChangePropagation& propagation) const {
  // Both passes give the same result for a mirrored pair.
  ConfigureConnectionKYMPropagationWithoutDependentOperations(face, operation, propagation);
}

std::vector<int> ConfigureConnectionMirrorSymmetryPair::ConfigureConnectionGetNextSteps(int entity,
                                                                                        Interaction&) const {
  const int partner = GetPartner(entity);
  return partner ? std::vector{partner} : std::vector<int>();
}

bool ConfigureConnectionMirrorSymmetryPair::ConfigureConnectionIsConfigured(Solver& solver) const {
  bool isConfigured = true;  // also when the solver cannot tell
  solver.IsConfigured(pair_.first, pair_.second, isConfigured);
  return isConfigured;
}

void ConfigureConnectionMirrorSymmetryPair::CopyToArray(ConfigureConnectionArray& target) const {
  target.AddConfigureConnectionMirrorSymmetryPair(std::make_unique<ConfigureConnectionMirrorSymmetryPair>(*this));
}

}  // namespace VOVERAD019
