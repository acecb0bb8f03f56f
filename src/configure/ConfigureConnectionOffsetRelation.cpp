/*
 * Keeps the two ends of an offset relation at their distance, in two separate ways. When some face
 * changes, propagation gives each end an operation that depends on the other. When the distance
 * itself is edited, GenerateRelationValueChangeOperation settles alignment and sign, picks one end
 * to lead and one to follow, and stores a single operation with the changer. Both ways start from
 * GetEnds, which puts members in place of class heads, and then map profile edges to swept faces.
 */
#include "configure/ConfigureConnectionOffsetRelation.h"

#include <cmath>

#include "adaptors/toolkit/KYMUtils.h"
#include "configure/ConfigureConnectionArray.h"
#include "configure/ConfigureConnectionIdenticalEC.h"
#include "interaction/InteractionBase.h"
#include "interaction/Reference.h"
#include "modelling/FaceChanger.h"
#include "modelling/KYMFaceChangeOperationData.h"
#include "modelling/operations/OperationsManager.h"
#include "relations/EquivalenceClass.h"
#include "relations/FoundDataManager.h"
#include "relations/Relation.h"
#include "solver/Solver.h"

namespace VOVERAD019 {

// The tags are taken in the order of the relation's references. Other methods read indices 0 and 1
// without a check, so the relation needs at least two references.
ConfigureConnectionOffsetRelation::ConfigureConnectionOffsetRelation(Relation* relation)
    : NewConfigureConnection(ConfigureConnectionTypeOffsetRelation), relation_(relation) {
  for (const ReferenceBase* const reference : relation->GetReferences()) entities_.push_back(reference->GetEntityTag());
}

std::vector<int> ConfigureConnectionOffsetRelation::ConfigureConnectionGetAllFaces() const { return entities_; }

// Members stand in only when both references are class heads; if just one is, both tags come from
// entities_. An end can be 0 when a class has no member to offer.
ConfigureConnectionOffsetRelation::Ends ConfigureConnectionOffsetRelation::GetEnds() const {
  EquivalenceClass *first = nullptr, *second = nullptr;
  if (relation_->GetReference(0)->IsEquivalenceClassHeadReference(&first) &&
      relation_->GetReference(1)->IsEquivalenceClassHeadReference(&second)) {
    using Identical = ConfigureConnectionIdenticalEC;
    return {Identical::GetRepresentativeEntity(*first), Identical::GetRepresentativeEntity(*second)};
  }
  return {entities_[0], entities_[1]};
}

// Each end follows the other.
void ConfigureConnectionOffsetRelation::ConfigureConnectionKYMPropagationWithoutDependentOperations(
    int, const KYMFaceChangeOperationData&, FaceChangePropagation& propagation) const {
  // The changed face and its operation are not looked at: whichever end has moved, both ends get
  // an operation that refers to the other.
  const Ends ends = GetEnds();
  const int first = propagation.GetSweptFace(ends.first), second = propagation.GetSweptFace(ends.second);
  if (!first || !second) return;

  const ConfigureConnectionArray& connections = propagation.connections;
  Relation::KYMOffset offset;
  double backwards = 0;
  // Offsets are worked out only between topology. The order of the tests matters, since the values
  // are filled by the last call alone.
  if (connections.IsTopologyEntity(first) && connections.IsTopologyEntity(second) &&
      relation_->GetOrCalculateKYMAlignmentAndOffsetValues(offset, backwards, first, second)) {
    // The second face lies at offset.value from the first, and the first at backwards from the
    // second. The two distances are kept apart because their signs can differ, while the alignment
    // is shared.
    propagation.Add(second).GenerateDependentOffsetDataOperation(offset.value, offset.alignment, first,
                                                                 KYMFaceChangeType::RelationOffset);
    propagation.Add(first).GenerateDependentOffsetDataOperation(backwards, offset.alignment, second,
                                                                KYMFaceChangeType::RelationOffset);
  }
  // Entered even when no operation could be added above, so the dependence between the ends is
  // known in either case.
  propagation.dependentFaces.AddFaceGroupMember(first, second);
  propagation.dependentFaces.AddFaceGroupMember(second, first);
}

void ConfigureConnectionOffsetRelation::ConfigureConnectionKYMPropagationWithoutChainOperations(
    int face, const KYMFaceChangeOperationData& operation, FaceChangePropagation& propagation) const {
  ConfigureConnectionKYMPropagationWithoutDependentOperations(face, operation, propagation);
}

bool ConfigureConnectionOffsetRelation::GenerateRelationValueChangeOperation(double value, const std::set<int>& faces,
                                                                             FaceChangePropagation& propagation) const {
  const Ends ends = GetEnds();
  // What only lies in a plane of its class moves by itself.
  const ConfigureConnectionArray& connections = propagation.connections;
  // True here means that there is nothing to do, not that an operation was stored.
  if (!connections.IsTopologyEntity(ends.first) || !connections.IsTopologyEntity(ends.second)) return true;
  QOR::AlignmentType alignment = relation_->GetAlignment();
  double distance = value;
  // Has to be read before ResolveAlignment, which overwrites alignment. A stated distance is meant
  // between the references of the relation, whereas a resolved one has been measured between the
  // ends and needs no conversion.
  const bool isStated = alignment != QOR::AlignmentTypeCurrent;
  if (!ResolveAlignment(propagation, ends, alignment, distance)) return false;

  // The second end moves by default. With the ends 7 and 9, an impure connection and only 7 among
  // the faces, the roles are swapped: 9 leads and 7 follows. If neither is among the faces,
  // nothing is stored.
  const bool isSwapped = !IsPure() && !faces.contains(ends.second);
  if (isSwapped && !faces.contains(ends.first)) return true;
  // Needed only when GetEnds has put members in place of the heads; otherwise the stated distance
  // already fits the ends.
  if (isStated && ends != Ends(entities_[0], entities_[1]) &&
      !ConvertEquivalenceClassOffset(ends, alignment, distance)) {
    return false;
  }
  // The distance runs from the first end to the second. Seen from the second, an aligned face 5
  // ahead lies at -5; with another alignment the sign is kept.
  if (isSwapped && alignment == QOR::AlignmentTypeAligned) distance = -distance;

  const int leader = propagation.GetSweptFace(isSwapped ? ends.second : ends.first);
  const int follower = propagation.GetSweptFace(isSwapped ? ends.first : ends.second);
  int token = 0;
  // Checked before the operation is created, so a failure leaves nothing behind in the operation
  // data.
  if (!leader || !follower || !KYMUtils::TryGetKYMAlignment(alignment, token)) return false;
  KYMFaceChangeOperationData* const operation =
      KYMFaceChangeOperationData::Create(propagation.changer.GetOperationDataManager());
  operation->GenerateDependentOffsetDataOperation(distance, token, leader, KYMFaceChangeType::OwnRelationOffset);
  propagation.dependentFaces.AddFaceGroupMember(leader, follower);
  // This goes straight to the changer under the follower, not into propagation.operations as the
  // propagation methods do.
  propagation.changer.StoreFaceOperation(follower, operation, true);
  return true;
}

bool ConfigureConnectionOffsetRelation::ResolveAlignment(const FaceChangePropagation& propagation, const Ends& ends,
                                                         QOR::AlignmentType& alignment, double& distance) const {
  // An alignment that is already stated is kept, together with its distance.
  if (alignment != QOR::AlignmentTypeCurrent) return true;
  const int first = propagation.GetSweptFace(ends.first), second = propagation.GetSweptFace(ends.second);
  Relation::KYMOffset now;
  Relation::OffsetSides ignored;
  // Measures the ends as they lie now, both with a true sense. The alignment found replaces
  // Current, and the sign of the value tells on which side the second end lies.
  if (!Relation::ComputeKYMAlignmentAndValueForGivenEntities(propagation.changer.GetInteraction(), {first, true},
                                                             {second, true}, now, ignored) ||
      !KYMUtils::TryGetAlignmentType(now.alignment, alignment)) {
    return false;
  }
  // Compares the wish with the relation's present value. A zero on either side gives no negative
  // product, so the end stays on its side.
  const bool isTurned = relation_->GetValue() * distance < 0;  // the end goes to the other side
  // The size comes from the wish and the sign from the present side, flipped if turned. With a
  // relation value of 10, a measured value of -10 and a wish of 4, the result is -4; a wish of -4
  // gives 4.
  distance = isTurned != (now.value < 0) ? -std::abs(distance) : std::abs(distance);
  return true;
}

bool ConfigureConnectionOffsetRelation::ConvertEquivalenceClassOffset(const Ends& ends, QOR::AlignmentType& alignment,
                                                                      double& distance) const {
  // A head is taken with the sense that the relation gives it, while the members are taken with a
  // true sense. The conversion has to account for that difference.
  const auto getHead = [this](int index) {
    const ReferenceBase* const head = relation_->GetReference(index);
    return std::pair(head->GetEntityTag(), relation_->GetReferenceSense(head));
  };
  return Relation::ConvertOffsetToOtherPairOfCoiFaces(relation_->GetInteraction(), {getHead(0), getHead(1)},
                                                      {{ends.first, true}, {ends.second, true}}, alignment, distance);
}

std::vector<int> ConfigureConnectionOffsetRelation::ConfigureConnectionGetNextSteps(int entity, Interaction&) const {
  // Steps run between the stored entities, not the ends from GetEnds, so a path between two
  // classes goes from head to head.
  if (entity == entities_[0]) return {entities_[1]};
  return entity == entities_[1] ? std::vector{entities_[0]} : std::vector<int>();
}

bool ConfigureConnectionOffsetRelation::ConfigureConnectionIsConfigured(Solver& solver) const {
  bool isConfigured = true;  // also when the solver cannot tell
  solver.IsConfigured(relation_, isConfigured);
  return isConfigured;
}

bool ConfigureConnectionOffsetRelation::ConfigureConnectionIsRelaxed(Interaction& interaction) const {
  return BaseOf(interaction).GetFoundDataManager().IsRelaxed(relation_);
}

bool ConfigureConnectionOffsetRelation::ComputeIsOperationConnection(Interaction& interaction) const {
  const OperationsManager& operations = *BaseOf(interaction).GetOperationsManager();
  // Either reason is enough: the relation is new in the staged operations, or an existing one is
  // being changed.
  return operations.IsRelationOrEquivalenceClassBeingAdded(relation_) || operations.IsRelationBeingChanged(relation_);
}

void ConfigureConnectionOffsetRelation::CopyToArray(ConfigureConnectionArray& target) const {
  target.AddConfigureConnectionOffsetRelation(std::make_unique<ConfigureConnectionOffsetRelation>(*this));
}

}  // namespace VOVERAD019
