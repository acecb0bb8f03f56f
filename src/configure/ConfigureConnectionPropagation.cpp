// How a face change goes on through the connections.

#include <algorithm>
#include <iterator>
#include <memory>
#include <numbers>
#include <optional>
#include <ranges>
#include <utility>

#include "adaptors/kernel/BXUtils.h"
#include "configure/ConfigureConnectionArray.h"
#include "geometry/Tolerances.h"
#include "modelling/FaceChanger.h"
#include "modelling/KYMFaceChangeOperationData.h"
#include "solver/geometry/GeometryData.h"
#include "update/UpdateManager.h"
#include "update/solved/GeometryChangeForUpdate.h"

namespace VOVERAD019 {

// The list holds a pointer, so the returned reference stays good while the list grows. The entry
// is listed before it is filled, and a caller that cannot fill it has to remove it again.
KYMFaceChangeOperationData& FaceChangePropagation::Add(int face) {
  KYMFaceChangeOperationData* const operation = KYMFaceChangeOperationData::Create(changer.GetOperationDataManager());
  operations.push_back({face, operation});
  return *operation;
}

// A duplicate is needed because Propagate writes the connection into each added operation; sharing
// the master would overwrite what is noted there.
void FaceChangePropagation::AddDuplicate(int face, const KYMFaceChangeOperationData& operation) {
  operations.push_back(
      {face, KYMFaceChangeOperationData::DuplicateOperation(changer.GetOperationDataManager(), &operation)});
}

// The parameter is a local copy that the mapping may overwrite. Without an update manager, the
// entity comes back unchanged.
int FaceChangePropagation::GetSweptFace(int entity) const {
  if (const UpdateManager* const update = changer.GetUpdateManager())
    update->MapToSweptFaceIfEntityIsProfileEdge(entity);
  return entity;
}

// The way back from GetSweptFace, with the same fallback when there is no update manager.
int FaceChangePropagation::GetProfileEdge(int face) const {
  if (const UpdateManager* const update = changer.GetUpdateManager()) update->MapToProfileEdgeIfEntityIsSweptFace(face);
  return face;
}

// The tag is tested for validity only when validateTags_ is set, and before the kernel is asked
// what it is. Without that setting, callers must pass live tags.
bool ConfigureConnectionArray::IsTopologyEntity(int entity) const {
  BXUtils kernel;
  return (!validateTags_ || kernel.EntityIsValid(entity)) && !kernel.EntityIsGeometry(entity);
}

// The flags outlast a propagation and PropagateFaceChangeOperations does not clear them, so a
// connection used in one run is passed over in the next until this is called.
void ConfigureConnectionArray::ResetUsedInKYMPropagationFlags() {
  for (ConfigureConnection* const connection : connections_) connection->SetUsedInKYMPropagationFlag(false);
}

void ConfigureConnectionArray::Propagate(const FaceOperation& master, Pass pass, FaceChangePropagation& propagation) {
  if (master.operation->type == KYMFaceChangeType::NoChange) return;
  // Both candidates are called through a member pointer, and the call still reaches the override
  // of the actual connection class.
  const auto propagate = pass == Pass::WithoutDependentOperations
                             ? &ConfigureConnection::ConfigureConnectionKYMPropagationWithoutDependentOperations
                             : &ConfigureConnection::ConfigureConnectionKYMPropagationWithoutChainOperations;
  for (ConfigureConnection* const connection : GetDependentObjects(master.face)) {
    if (connection->IsRedundant() || connection->IsUsedInKYMPropagation()) continue;
    // Remembers where this connection's own additions begin. If three operations are listed and it
    // adds two, only entries 3 and 4 get its name.
    const std::size_t known = propagation.operations.size();
    (connection->*propagate)(master.face, *master.operation, propagation);
    for (const FaceOperation& added : propagation.operations | std::views::drop(known)) {
      added.operation->connection = connection;
      // Set only when something was added. A connection that had nothing to give for this face can
      // still be asked through another face or in a later wave.
      connection->SetUsedInKYMPropagationFlag(true);
    }
  }
}

// Wave by wave. It ends, since a connection that has added something is not asked again.
std::vector<FaceOperation> ConfigureConnectionArray::PropagateFaceChangeOperations(
    FaceChanger& changer, const std::vector<FaceOperation>& operations, Pass pass, FaceGroups& equivalentFaces,
    FaceGroups& dependentFaces) {
  // Holds only what was derived; the operations passed in are not repeated in it.
  std::vector<FaceOperation> following;
  for (std::vector<FaceOperation> wave = operations; !wave.empty();) {
    // Each wave collects into a list of its own, so the one being walked does not grow. If A leads
    // to B and B to C, the waves are A, B and C, and B and C are returned.
    FaceChangePropagation next{changer, *this, equivalentFaces, dependentFaces, {}};
    for (const FaceOperation& master : wave) Propagate(master, pass, next);
    wave = std::move(next.operations);
    std::ranges::copy_if(wave, std::back_inserter(following), [this](const FaceOperation& operation) {
      return IsTopologyEntity(operation.face);  // points go on too, but not into the face change
    });
  }
  return following;
}

// The changes that the solver has found.

void ConfigureConnectionArray::SetGeometryChanges(const GeometryChanges& changes) {
  // Only the address is kept, so the changes must stay alive as long as they are asked for here.
  geometryChanges_ = std::addressof(changes);
}

// Null means either that no changes were set or that this entity has none. Changes stored through
// SetGeometryChange are not searched.
const GeometryChangeForUpdate* ConfigureConnectionArray::GetGeometryChangeOfEntity(int entity) const {
  if (!geometryChanges_) return nullptr;
  const auto change = geometryChanges_->find(entity);
  return change == geometryChanges_->end() ? nullptr : &change->second;
}

// Kept apart from the solver's changes, and a later change for the same entity replaces the
// earlier one.
void ConfigureConnectionArray::SetGeometryChange(int entity, const GeometryChangeForUpdate& change) {
  pointGeometryChanges_[entity] = change;
}

void ConfigureConnectionArray::SetGeometryChangeFromOperation(int entity, int replacement,
                                                              const KYMFaceChangeOperationData& operation) {
  if (operation.GetToken() == KYM::Change::None) return;
  GeometryChangeForUpdate change;
  change.SetChange(GeometryChangeForUpdate::Moved);
  KernelMatrix matrix;
  const FaceTransform* const transform = operation.Get<FaceTransform>();
  // A transform is used only if its matrix can be read. Everything else, including a transform
  // without a readable matrix, is recorded as a replacement by the given surface.
  if (transform && BXUtils().TransfGetMatrix(transform->transform, matrix)) {
    change.SetTransform(matrix);
  } else {
    GeometryChangeForUpdate::Replacement surface;
    surface.kind = GeometryChangeForUpdate::Replacement::Kind::Surface;
    surface.surface = replacement;
    change.SetReplacement(surface);
  }
  SetGeometryChange(entity, change);
}

// Of a chain with one round blend between two planes or cylinders: the blend vanishes when they come to lie opposite
// each other.
bool ConfigureConnectionArray::IsBlendOpened(const ReblendChain& chain) const {
  // The first face is read before the size is tested, so the chain must not be empty.
  const int blendFace = chain.GetFaces().front().GetEntity();
  const std::vector<int> unders = reblends_.ContainsTagAsDependentBlend(blendFace).masterFaces;
  if (chain.GetFaces().size() != 1 || unders.size() != 2) return false;

  GeometryData before[3], after[3];  // the blend and what it rests on
  for (int i = 0; i < 3; ++i) {
    const int face = i == 0 ? blendFace : unders[i - 1];
    if (!before[i].SetGeometryData({face, nullptr}, GeometrySubtype::Whole)) return false;
    const QOR::GeometricFindGeometryType type = before[i].GetType();
    // The blend at index 0 has to be a cylinder; the two faces it rests on may be cylinders or
    // planes. Other shapes count as not opened.
    if (type != QOR::GeometricFindGeometryTypeCylinder && (i == 0 || type != QOR::GeometricFindGeometryTypePlane)) {
      return false;
    }
    // A face without a change keeps its present geometry, so it still takes part in the angle
    // afterwards.
    const GeometryChangeForUpdate* const change = GetGeometryChangeOfEntity(face);
    after[i] = change ? before[i].ApplyGeometryChange(change->GetChange(), change->GetTransform(), change->GetRadius(),
                                                      change->GetRadiusMinor())
                      : before[i];
  }
  double uSpan = 0, vSpan = 0;
  BXUtils().FaceGetUVSpans(blendFace, uSpan, vSpan);
  std::optional<double> angle = ComputeBlendAngle(before[0], before[1], before[2]);
  // A blend that spans more than half a turn, or whose starting angle cannot be computed, is not
  // judged and counts as not opened.
  if (uSpan > std::numbers::pi || !angle) return false;
  // The starting angle decides in which order the two faces are taken. From 3/2 pi they are
  // swapped for the second measurement, from 1/2 pi they are not.
  if (*angle > std::numbers::pi) std::swap(after[1], after[2]);
  angle = ComputeBlendAngle(after[0], after[1], after[2]);
  // Opposite is reached at pi, less the tolerance, and anything beyond counts too. An angle that
  // cannot be computed leaves the blend standing.
  return angle && *angle >= std::numbers::pi - AngularTolerance;
}

const ReblendChain* ConfigureConnectionArray::CanReblendBlendFace(int face) const {
  const ReblendChain* const chain = ContainsTagAsBlend(face);
  if (!chain || chain->HasSharpFace()) return nullptr;
  const GeometryChangeForUpdate* const change = GetGeometryChangeOfEntity(face);
  // Without a recorded change the chain is accepted as it is. Otherwise a scaling matrix rules it
  // out first, and the costlier angle test runs only when there is no scale.
  if (change && (BXUtils::MatrixHasScale(change->GetTransform()) || IsBlendOpened(*chain))) return nullptr;
  return chain;
}

}  // namespace VOVERAD019
