/*
 * Carries a change of one entity of an equivalence class over to the others. The active members
 * are read once, on construction, while the head and the representative are asked from the class
 * each time. In a face change, the face swept from the representative leads: the head and the
 * members that are geometry get their geometry changes first, then a transform is copied to the
 * other members, and any other operation becomes zero offsets between leader and members. The
 * remaining methods list neighbouring entities, make the operations for an edit of the class, and
 * ask the solver and the operations manager about it.
 */
#include "configure/ConfigureConnectionIdenticalEC.h"

#include <algorithm>
#include <optional>

#include "adaptors/kernel/BXUtils.h"
#include "adaptors/toolkit/ToolkitRecords.h"
#include "configure/ConfigureConnectionArray.h"
#include "features/ModelDataCache.h"
#include "interaction/InteractionBase.h"
#include "interaction/Reference.h"
#include "modelling/FaceChanger.h"
#include "modelling/KYMFaceChangeOperationData.h"
#include "modelling/operations/OperationsManager.h"
#include "relations/EquivalenceClass.h"
#include "relations/FoundDataManager.h"
#include "relations/Relation.h"
#include "solver/Solver.h"
#include "update/solved/GeometryChangeForUpdate.h"

namespace VOVERAD019 {
namespace {

// How one face lies to another; none when that cannot be told.
std::optional<int> GetAlignment(int face, int other, const FaceChangePropagation& propagation) {
  // Only the alignment is used; the offset value and the sides that come with it are dropped.
  Relation::KYMOffset offset;
  Relation::OffsetSides ignored;
  const bool isFound = Relation::ComputeKYMAlignmentAndValueForGivenEntities(
      propagation.changer.GetInteraction(), {face, true}, {other, true}, offset, ignored);
  return isFound ? std::optional(offset.alignment) : std::nullopt;
}

}  // namespace

ConfigureConnectionIdenticalEC::ConfigureConnectionIdenticalEC(EquivalenceClass* equivalenceClass)
    : NewConfigureConnection(ConfigureConnectionTypeIdenticalEC), equivalenceClass_(equivalenceClass) {
  // The list is a snapshot: a membership relaxed later does not change it. The class itself is
  // kept by pointer and must outlive the connection.
  for (const Reference* const member : GetActiveMemberReferences(equivalenceClass)) {
    memberEntities_.push_back(member->GetEntityTag());
  }
}

int ConfigureConnectionIdenticalEC::GetHeadEntity() const {
  // A class may have no head, and callers take 0 to mean that.
  const Reference* const head = equivalenceClass_->GetHeadReference();
  return head ? head->GetEntityTag() : 0;
}

// An offset relation that holds the head of the class holds the member as well, until it is relaxed there.
std::vector<Reference*> ConfigureConnectionIdenticalEC::GetActiveMemberReferences(
    const EquivalenceClass* equivalenceClass) {
  const FoundDataManager& found = BaseOf(equivalenceClass->GetInteraction())->GetFoundDataManager();
  const Relation* offset = nullptr;
  if (const Reference* const head = equivalenceClass->GetHeadReference()) {
    const std::vector<Relation*> relations = head->GetRelations();
    // Only the first offset relation that still holds the head is considered.
    const auto relation = std::ranges::find_if(relations, [&](const Relation* relation) {
      return relation->GetRelationType() == QOR::RelationTypeOffset && !found.IsMembershipRelaxed(head, relation);
    });
    if (relation != relations.end()) offset = *relation;
  }

  std::vector<Reference*> active;
  for (Reference* const reference : equivalenceClass->GetAllMemberReferences()) {
    // A member drops out only when nothing holds it any more. If it is relaxed from the class but
    // the offset relation found above still holds it, it stays active; without such a relation,
    // the class alone decides.
    if ((offset && !found.IsMembershipRelaxed(reference, offset)) ||
        !found.IsMembershipRelaxed(reference, equivalenceClass)) {
      active.push_back(reference);
    }
  }
  return active;
}

int ConfigureConnectionIdenticalEC::GetRepresentativeEntity(const EquivalenceClass& equivalenceClass) {
  RefDefPair pair;
  // 0 stands for a class without a representative, which the edit operations test for.
  return equivalenceClass.GetRepresentativeMember(pair) ? pair.entity : 0;
}

std::vector<int> ConfigureConnectionIdenticalEC::ConfigureConnectionGetAllFaces() const {
  std::vector<int> entities = memberEntities_;
  // The head counts as an entity of the connection even though it is kept apart from the members;
  // a missing one is left out, so no 0 gets into the list.
  if (const int head = GetHeadEntity()) entities.push_back(head);
  return entities;
}

void ConfigureConnectionIdenticalEC::ConfigureConnectionKYMPropagationWithoutDependentOperations(
    int face, const KYMFaceChangeOperationData& operation, FaceChangePropagation& propagation) const {
  const int representative = GetRepresentativeEntity(*equivalenceClass_);
  // The class can consist of profile entities, while the operations act on the faces swept from
  // them. Without a swept face there is nothing to lead the others.
  const int leader = propagation.GetSweptFace(representative);
  if (!leader) return;
  BXUtils kernel;
  // The head and the geometry members are served before the purity test below, so they get their
  // changes even when the faces are left alone.
  PropagateToHead(representative, operation, propagation);
  for (const int member : memberEntities_) {
    if (!kernel.EntityIsGeometry(member)) continue;
    propagation.connections.SetGeometryChangeFromOperation(member, representative, operation);
  }
  // The representative has to be a face itself, so a class of profile edges does not count here
  // even if the leader belongs to a plate.
  const bool isOfPlate = kernel.EntityIsFace(representative) &&
                         BaseOf(propagation.changer.GetInteraction())->Model()->FaceGetPlate(leader);
  // An undetermined purity stops the face operations altogether. A connection that is not pure
  // stops them only on a plate; elsewhere it goes on like a pure one.
  if (GetPurity() == ConfigureConnectionPurityStatusUndetermined || (!IsPure() && isOfPlate)) return;

  // A transform can be repeated on the other members as it is. Other operations are not copied;
  // the members are laid onto the leader instead.
  if (const FaceTransform* const transform = operation.Get<FaceTransform>()) {
    Transform(face, leader, operation, transform->transform, propagation);
  } else {
    LayOnto(leader, propagation);
  }
}

void ConfigureConnectionIdenticalEC::ConfigureConnectionKYMPropagationWithoutChainOperations(
    int face, const KYMFaceChangeOperationData& operation, FaceChangePropagation& propagation) const {
  // Both passes need the same operations from a class, so this one forwards.
  ConfigureConnectionKYMPropagationWithoutDependentOperations(face, operation, propagation);
}

// An offset curve takes over what the solver does to the curves that it stands for.
void ConfigureConnectionIdenticalEC::PropagateToHead(int representative, const KYMFaceChangeOperationData& operation,
                                                     FaceChangePropagation& propagation) const {
  const int head = GetHeadEntity();
  if (!head) return;
  BXUtils kernel;
  ConfigureConnectionArray& connections = propagation.connections;
  // Any other kind of head gets the operation itself, as a recorded geometry change and as a
  // duplicate. An offset curve goes on below and only receives changes that are already recorded.
  if (kernel.EntityGetGeometryClass(head) != EntityClass::OffsetCurve) {
    connections.SetGeometryChangeFromOperation(head, representative, operation);
    propagation.AddDuplicate(head, operation);
    return;
  }
  // The change is looked up under the face swept from the source. Without a target or a recorded
  // change nothing happens.
  const auto takeOver = [&](int target, int source) {
    const GeometryChangeForUpdate* const change =
        connections.GetGeometryChangeOfEntity(propagation.GetSweptFace(source));
    if (target && change) connections.SetGeometryChange(target, *change);
  };
  // The first reference of the class serves as the source, so the class must have at least one.
  const int member = equivalenceClass_->GetAllReferences().front().entity;
  // Both start at 0, and takeOver skips a base of 0.
  int memberBase = 0, headBase = 0;
  kernel.OffsetCurveGetUltimateBase(member, memberBase);
  kernel.OffsetCurveGetBaseEntity(head, headBase);
  takeOver(head, member);
  // The base curve under the head has to follow as well, or the offset curve and its base would be
  // changed differently.
  takeOver(headBase, memberBase);
}

// A plane cannot be scaled, but moves as the scale moves it.
void ConfigureConnectionIdenticalEC::Transform(int face, int leader, const KYMFaceChangeOperationData& operation,
                                               int transform, FaceChangePropagation& propagation) const {
  BXUtils kernel;
  if (kernel.TransfHasScale(transform) && kernel.EntityGetGeometryClass(leader) == EntityClass::Plane) {
    int translation = 0;
    KernelMatrix matrix;
    // When no translation or matrix can be had, the method ends before any member gets an
    // operation.
    if (!kernel.TransfScaleToTranslationForEntity(transform, leader, translation)) return;
    if (!kernel.TransfGetMatrix(translation, matrix)) return;
    for (const int member : memberEntities_) {
      if (member == face) continue;
      propagation.AddDuplicate(member, operation);
      // AddDuplicate puts the copy at the end of the operations, where it is edited. The transform
      // and the entity change must both be replaced, or one of them would still carry the scale.
      // The operation passed in keeps its scale.
      KYMFaceChangeOperationData& moved = *propagation.operations.back().operation;
      moved.Get<FaceTransform>()->transform = translation;
      moved.entityChange.SetTransform(matrix);
    }
    return;
  }
  // A face that the transform maps onto itself, such as a plane shifted within itself, gives the
  // others no reason to move.
  if (kernel.EntityIsInvariantUnderTransf(transform, face)) return;
  for (const int member : memberEntities_) {
    const int follower = propagation.GetSweptFace(member);
    // Members without a swept face are skipped, and so is the face that already has the operation.
    if (follower && follower != face) propagation.AddDuplicate(follower, operation);
  }
  propagation.equivalentFaces.AddMutualFaceGroup(memberEntities_);
}

// Each member lies on the leader, and the leader on each member, whichever of them changes.
void ConfigureConnectionIdenticalEC::LayOnto(int leader, FaceChangePropagation& propagation) const {
  // Members are sorted by how they lie to the leader. With leader 10, an aligned member 11 and an
  // opposed member 12, the groups are {10, 11} and {12}, since opposed members are aligned with
  // each other and not with the leader.
  std::vector<int> aligned = {leader}, opposed;
  for (const int member : memberEntities_) {
    if (member == leader) continue;
    const std::optional<int> alignment = GetAlignment(member, leader, propagation);
    // One unknown alignment ends the method before the groups are made; operations added for
    // earlier members stay.
    if (!alignment) return;
    (*alignment == KYM::Alignment::Aligned ? aligned : opposed).push_back(member);
    // The offset is 0 in both directions, and the same alignment serves both, as it is mutual.
    propagation.Add(leader).GenerateDependentOffsetDataOperation(0, *alignment, member,
                                                                 KYMFaceChangeType::CoincidentOffset);
    propagation.Add(member).GenerateDependentOffsetDataOperation(0, *alignment, leader,
                                                                 KYMFaceChangeType::CoincidentOffset);
  }
  propagation.equivalentFaces.AddMutualFaceGroup(aligned);
  propagation.equivalentFaces.AddMutualFaceGroup(opposed);
}

void ConfigureConnectionIdenticalEC::GenerateEquivalenceClassEditOperations(FaceChangePropagation& propagation) const {
  // The members are grouped first, so this also holds when the method returns early for a missing
  // leader or one from a profile.
  propagation.equivalentFaces.AddMutualFaceGroup(memberEntities_);
  const int leader = GetRepresentativeEntity(*equivalenceClass_);
  if (!leader || BaseOf(propagation.changer.GetInteraction())->IsProfileEntity(leader)) return;
  for (const int member : memberEntities_) {
    if (member == leader) continue;
    const std::optional<int> alignment = GetAlignment(member, leader, propagation);
    if (!alignment) return;
    // Unlike in LayOnto, the operations go one way: members are laid onto the leader, which gets
    // none itself.
    propagation.Add(member).GenerateDependentOffsetDataOperation(0, *alignment, leader,
                                                                 KYMFaceChangeType::EquivalenceOffset);
  }
  if (const int head = GetHeadEntity()) {
    // The head is not measured against the leader but taken as aligned. Its geometry change is
    // recorded too, with the profile edge of the leader as the replacement.
    KYMFaceChangeOperationData& operation = propagation.Add(head);
    operation.GenerateDependentOffsetDataOperation(0, KYM::Alignment::Aligned, leader,
                                                   KYMFaceChangeType::EquivalenceOffset);
    propagation.connections.SetGeometryChangeFromOperation(head, propagation.GetProfileEdge(leader), operation);
  }
}

std::vector<int> ConfigureConnectionIdenticalEC::ConfigureConnectionGetNextSteps(int entity, Interaction&) const {
  // All entities of the class are one step apart. With members 1 and 2 and head 3, the steps from
  // 2 are 1 and 3.
  std::vector<int> entities = ConfigureConnectionGetAllFaces();
  std::erase(entities, entity);
  return entities;
}

bool ConfigureConnectionIdenticalEC::ConfigureConnectionIsConfigured(Solver& solver) const {
  bool isConfigured = true;  // also when the solver cannot tell
  solver.IsConfigured(equivalenceClass_, isConfigured);
  return isConfigured;
}

bool ConfigureConnectionIdenticalEC::ComputeIsOperationConnection(Interaction& interaction) const {
  return BaseOf(interaction).GetOperationsManager()->IsRelationOrEquivalenceClassBeingAdded(equivalenceClass_);
}

void ConfigureConnectionIdenticalEC::CopyToArray(ConfigureConnectionArray& target) const {
  // The copy keeps the member list as it was captured and refers to the same class. The target
  // indexes it under the tag of that class.
  target.AddConfigureConnectionIdenticalEquivalenceClass(std::make_unique<ConfigureConnectionIdenticalEC>(*this));
}

}  // namespace VOVERAD019
