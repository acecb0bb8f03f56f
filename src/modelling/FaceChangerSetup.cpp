// From what a solve has moved to the operations of faces, and of all that hangs on them.

#include <algorithm>

#include "adaptors/kernel/BXUtils.h"
#include "adaptors/kernel/KernelAsk.h"
#include "configure/ConfigureConnectionArray.h"
#include "geometry/Tolerances.h"
#include "host/StaticData.h"
#include "interaction/InteractionBase.h"
#include "modelling/FaceChanger.h"
#include "modelling/KYMFaceChangeOperationData.h"
#include "update/UpdateManager.h"
#include "update/solved/GeometryChangeForUpdate.h"

namespace VOVERAD019 {
namespace {

using Pass = ConfigureConnectionArray::Pass;

// A blend of its own radius, or one that is made sharp, only follows its neighbours.
bool GetsNewRadius(const KYMFaceChangeOperationData& operation, double oldRadius) {
  // With an old radius of 2, a radius of 3 is new, while 2 and 0 are not. An operation without
  // blend data is not new either.
  const FaceBlend* const blend = operation.Get<FaceBlend>();
  return blend && !IsZeroAngular(blend->options.radius) && !IsEqualAngular(blend->options.radius, oldRadius);
}

}  // namespace

bool FaceChanger::Setup(Changes& changes, OperationsManager* operations, UpdateManager* updateManager,
                        const Changes* additionalChanges) {
  // Only the address is kept, so the changes must live as long as this object uses them.
  changes_ = &changes;
  connections_->SetGeometryChanges(changes);
  updateManager_ = updateManager;
  // On failure the setup ends here, before any connection has been followed.
  if (operations && !SetupFromOperations(*operations)) return false;
  PropagateProfileAndSketchChanges(additionalChanges);

  // The entities are listed first, so that SetupFaceChanges does not walk the map itself. Those
  // already handled are left out, or they would get a second operation.
  std::vector<int> entities;
  for (const auto& [entity, change] : changes) {
    if (!handledEntities_.contains(entity)) entities.push_back(entity);
  }
  // A failure does not end the setup: the steps below still work on what was stored, and the
  // caller learns of it at the end.
  const bool isOk = SetupFaceChanges(entities, false);
  // Has to come before the next step: this one moves the stored operations on, and the next starts
  // from the working ones.
  AddConnectionDependentOperations();
  AddPacketConnectionDependentOperations();
  HoldFixedEnds();
  AddBendlessConnectorEdgeChanges();
  if (updateManager) {
    const double tolerance = BaseOf(interaction_)->GetModellingTolerance();
    for (const auto& [edge, curve, isReversed] : updateManager->GetAdditionalEdgeChanges()) {
      options_.AddEdgeData(edge, curve, isReversed, 0, 0, tolerance);
    }
  }
  CollectLaminarEdgeControls();
  AddEdgeChanges();
  return isOk;
}

bool FaceChanger::SetupForSingleBody(Changes& changes, OperationsManager* operations, const QORBody& body,
                                     UpdateManager* updateManager) {
  bodies_ = {body};
  return Setup(changes, operations, updateManager, nullptr);
}

void FaceChanger::StoreFaceOperation(int face, KYMFaceChangeOperationData* operation, bool isOwn) {
  // The operation only waits here. AddConnectionDependentOperations hands it on and empties the
  // list.
  stored_.push_back({face, operation});
  operation->SetIsFromQOROperation(isOwn);
}

// The changes of other entities are left alone. At the first face whose change cannot be made the rest gets none.
bool FaceChanger::SetupFaceChanges(const std::vector<int>& faces, bool isOwn) {
  BXUtils& kernel = BaseOf(interaction_)->GetBXUtils();
  FaceOperations operations;
  bool isOk = true;
  for (const int face : faces) {
    const auto change = changes_->find(face);
    if (change == changes_->end()) continue;
    const EntityClass kind = kernel.EntityGetClass(face);
    // An entity that is unknown but not recorded as gone ends the setup at once, and the
    // operations gathered in this call are dropped. A gone one is merely skipped by the next line.
    if (kind == EntityClass::None && !IsGone(face)) return false;
    if (kind != EntityClass::Face) continue;
    AddReblendsOfFace(face, isOwn);
    CountNullChangeForTest(face, change->second);
    // The call writes the profile edge into this variable, so it must be a copy and not the face
    // itself.
    int profileEdge = face;
    const bool isSwept = updateManager_ && updateManager_->MapToProfileEdgeIfEntityIsSweptFace(profileEdge);
    // Tested before the sweep, so a swept face that merely moves gets a transform and not a change
    // of its profile.
    if (change->second.IsTransformOnly()) {
      isOk = AddTransformChange(face, change->second, operations);
    } else if (isSwept) {
      isOk = AddProfileOrSizeChange(face, profileEdge, change->second, operations);
    } else {
      isOk = AddSizeChange(face, change->second, operations);
    }
    if (!isOk) break;
  }
  // Also reached after a failed face, so what the earlier faces got is kept.
  for (const auto& [face, operation] : operations) StoreFaceOperation(face, operation, isOwn);
  return isOk;
}

// A blend that was moved itself is made again with its chain.
void FaceChanger::AddReblendsOfFace(int face, bool isOwn) {
  // A swept face can have chains on its own tag and on that of its profile edge; both are
  // gathered.
  auto chains = connections_->GetDependentObjectsOfType(face, ConfigureConnectionTypeBlendChain);
  int profileEdge = face;
  if (updateManager_ && updateManager_->MapToProfileEdgeIfEntityIsSweptFace(profileEdge)) {
    const auto further = connections_->GetDependentObjectsOfType(profileEdge, ConfigureConnectionTypeBlendChain);
    chains.insert(chains.end(), further.begin(), further.end());
  }
  for (ConfigureConnection* const connection : chains) {
    // Rigid connections are passed over, and so is a face whose chain cannot be blended again.
    const ReblendChain* const chain = connection->IsRigid() ? nullptr : connections_->CanReblendBlendFace(face);
    if (!chain) continue;
    FaceChangePropagation propagation = MakePropagation();
    connection->ConfigureConnectionKYMPropagationWithoutDependentOperations(face, {}, propagation);
    connection->SetUsedInKYMPropagationFlag(true);
    for (const auto& [blend, operation] : propagation.operations) {
      // Decides how the blend competes later. If the chain had radius 2 and the operation says 3,
      // it keeps its type and can count as the edit's own. If it says 2 again, it becomes a
      // DependentBlend, which ProcessDependentFace may take when the face has nothing stronger.
      const bool isChanged = GetsNewRadius(*operation, chain->GetRadius());
      if (!isChanged) operation->type = KYMFaceChangeType::DependentBlend;
      StoreFaceOperation(blend, operation, isChanged && isOwn);
    }
  }
}

// What follows from the operations through the connections.
void FaceChanger::AddConnectionDependentOperations() {
  const FaceOperations following = connections_->PropagateFaceChangeOperations(
      *this, stored_, Pass::WithoutDependentOperations, equivalentFaces_, dependentFaces_);
  // Stored operations are added before those that follow from them, so a face with both has the
  // direct one first.
  for (const auto& [face, operation] : stored_) AddOperation(face, operation, true);
  for (const auto& [face, operation] : following) AddOperation(face, operation, true);
  // Emptied, or a further call would add the same operations again.
  stored_.clear();
}

void FaceChanger::AddPacketConnectionDependentOperations() {
  // The whole result is there before anything is added, so the pass does not read a list that
  // grows under it.
  const FaceOperations following = connections_->PropagateFaceChangeOperations(
      *this, working_.operations, Pass::WithoutChainOperations, equivalentFaces_, dependentFaces_);
  for (const auto& [face, operation] : following) AddOperation(face, operation, true);
}

// Other edges follow their faces.
bool FaceChanger::IsEdgeChangeToApply(int edge, GeometryChangeForUpdate& change) const {
  BXUtils& kernel = BaseOf(interaction_)->GetBXUtils();
  if (!kernel.EntityIsEdge(edge)) return false;
  int vertex = edge;
  // The edge does not come from a profile vertex, so its type alone decides. The call writes to
  // its argument, hence the copy of the tag.
  if (!updateManager_ || !updateManager_->MapToProfileVertexIfEntityIsSweptEdge(vertex)) {
    return kernel.EntityIsEdgeOfType3701(edge);
  }
  // Both an empty change and a pure transform that moves nothing count as unchanged.
  const bool isUnchanged =
      change.GetChange() == 0 || (change.IsTransformOnly() && change.IsBXTransformIdentity(updateManager_));
  if (!isUnchanged) return true;
  const KernelTags faces = kernel.EdgeGetFaces(edge);
  // Even an edge that stays put is applied when a face next to it has a real operation. The
  // working operations must therefore be complete before edges are judged.
  return std::ranges::any_of(working_.operations, [&faces](const FaceOperation& operation) {
    return operation.operation->GetToken() != KYM::Change::None &&
           std::ranges::find(faces, operation.face) != faces.end();
  });
}

void FaceChanger::CountNullChangeForTest(int face, GeometryChangeForUpdate& change) {
  // The counts serve the test callback alone, so without one the work is spared.
  if (!QOR::StaticData::GetTestDataCallbackHandler()) return;
  const int kind = change.GetChange();
  // A change is null when its flag is set but its amount is zero. Half angle and radius are read
  // from the same value, the one measured with the angular and the other with the linear
  // tolerance.
  const bool isStill = (kind & GeometryChangeForUpdate::Moved) && change.IsBXTransformIdentity(updateManager_);
  const bool keepsAngle = (kind & GeometryChangeForUpdate::HalfAngleChanged) && IsZeroAngular(change.GetRadius());
  const bool keepsRadius = (kind & GeometryChangeForUpdate::RadiusChanged) && IsZeroLinear(change.GetRadius());
  const bool keepsMinorRadius =
      (kind & GeometryChangeForUpdate::MinorRadiusChanged) && IsZeroLinear(change.GetRadiusMinor());
  if (!isStill && !keepsAngle && !keepsRadius && !keepsMinorRadius) return;

  // A bool adds 0 or 1, and one change can raise several counts. A cylinder face whose radius
  // changes by zero, and which has offset data, raises cylinderRadii and offsetFaces by one each.
  nullChanges_.identityTransforms += isStill;
  nullChanges_.angles += keepsAngle;
  nullChanges_.minorRadii += keepsMinorRadius;
  if (keepsRadius) {
    BXUtils& kernel = BaseOf(interaction_)->GetBXUtils();
    const EntityClass surface = kernel.EntityGetClass(kernel.EntityGetGeometry(face));
    nullChanges_.cylinderRadii += surface == EntityClass::Cylinder;
    nullChanges_.sphereRadii += surface == EntityClass::Sphere;
    nullChanges_.torusRadii += surface == EntityClass::Torus;
  }
  // These are counted for any null change, whatever its kind.
  nullChanges_.blendUnders += !connections_->ContainsTagAsBlendUnder(face).empty();
  nullChanges_.chamferFaces +=
      !connections_->GetDependentObjectsOfType(face, ConfigureConnectionTypeDependentChamfer).empty();
  nullChanges_.offsetFaces += !connections_->GetOffsetData(face).empty();
}

}  // namespace VOVERAD019
