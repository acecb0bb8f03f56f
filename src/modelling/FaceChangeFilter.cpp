/*
 * Cuts a packet in which several operations may claim one face down to at most one operation per
 * face besides its patches. The constructor groups the operations by face and sorts them by type;
 * FilterOperations then settles the faces in passes, from the strongest claim to the weakest. A
 * settled face enters decided_, which later passes respect, and its operation spreads to
 * equivalent and then to dependent faces. AddFilteredOperation also notes the offset references of
 * what is kept, so that a later offset can be refused when it would close a circle.
 */
#include "modelling/FaceChangeFilter.h"

#include <algorithm>

#include "adaptors/kernel/BXUtils.h"
#include "adaptors/toolkit/KYMUtils.h"
#include "configure/ConfigureConnectionArray.h"
#include "configure/FaceGroups.h"
#include "geometry/Tolerances.h"
#include "interaction/InteractionBase.h"
#include "modelling/KYMFaceChangeOperationData.h"
#include "relations/Relation.h"
#include "update/UpdateManager.h"
#include "update/solved/GeometryChangeForUpdate.h"

namespace VOVERAD019 {
namespace {

using Operations = std::vector<KYMFaceChangeOperationData*>;

bool IsPatch(const KYMFaceChangeOperationData* operation) { return operation->type == KYMFaceChangeType::Patch; }

bool IsDependentOffset(const KYMFaceChangeOperationData* operation) {
  return operation->type == KYMFaceChangeType::Offset && operation->GetOffsetReference();
}

// The edit itself asks for it.
bool IsOwn(const KYMFaceChangeOperationData* operation) {
  // This relies on the order of the enumeration: a type declared between these two would count as
  // own as well.
  return operation->type >= KYMFaceChangeType::OwnRelationOffset && operation->type <= KYMFaceChangeType::Own;
}

// The edit itself changes the face, or it is patched while an offset keeps it at a distance.
bool IsPrimary(const Operations& operations) {
  return std::ranges::any_of(operations, IsOwn) ||
         (std::ranges::any_of(operations, IsPatch) && std::ranges::any_of(operations, IsDependentOffset));
}

// Something else than its neighbours changes the face.
bool IsSecondary(const Operations& operations) {
  return std::ranges::any_of(operations, [](const KYMFaceChangeOperationData* operation) {
    switch (operation->type) {
      case KYMFaceChangeType::ChamferEdit:
      case KYMFaceChangeType::Transform:
      case KYMFaceChangeType::Taper:
      case KYMFaceChangeType::Replace:
        return true;
      case KYMFaceChangeType::Blend: {
        const FaceBlend* const blend = operation->Get<FaceBlend>();
        return blend && !IsZeroAngular(blend->options.radius);
      }
      default:
        return false;
    }
  });
}

// The edit gives the face a place of its own. Where it does so on both sides of a wall, that gets another thickness.
bool ChangesThickness(const Operations& operations) {
  return std::ranges::any_of(operations, [](const KYMFaceChangeOperationData* operation) {
    // This matters only for operations of type Own. An offset without a reference counts whatever
    // its type is.
    const bool isLaid =
        operation->Get<FaceOffset>() || operation->Get<FaceReplacement>() || operation->Get<FaceTaper>();
    return operation->type == KYMFaceChangeType::DragScale || (operation->type == KYMFaceChangeType::Own && isLaid) ||
           (operation->Get<FaceOffset>() && !operation->GetOffsetReference());
  });
}

// It counts before all others: what scales the face. Null for none.
const KYMFaceChangeOperationData* FindOverriding(const Operations& operations) {
  const KYMFaceChangeOperationData* scaled = nullptr;
  // The loop does not stop at a match, so the last of several scaling transforms wins.
  for (const KYMFaceChangeOperationData* const operation : operations) {
    const FaceTransform* const transform = operation->Get<FaceTransform>();
    if (operation->type == KYMFaceChangeType::Transform && transform &&
        BXUtils().TransfHasScale(transform->transform)) {
      scaled = operation;
    }
  }
  return scaled;
}

bool IsFollowingOffset(const KYMFaceChangeOperationData& operation) {
  return operation.GetOffsetReference() && operation.type >= KYMFaceChangeType::CoincidentOffset &&
         operation.type <= KYMFaceChangeType::Offset;
}

bool IsRemadeFinish(const KYMFaceChangeOperationData& operation) {
  return operation.type == KYMFaceChangeType::DependentBlend || operation.type == KYMFaceChangeType::DependentChamfer;
}

// Its face can wait for others: only what others do to it.
bool IsLeftToOthers(const KYMFaceChangeOperationData* operation) {
  switch (operation->type) {
    case KYMFaceChangeType::Patch:
    case KYMFaceChangeType::Offset:
    case KYMFaceChangeType::DependentChamfer:
    case KYMFaceChangeType::DependentBlend:
      return true;
    case KYMFaceChangeType::RelationOffset:
      return operation->connection && operation->connection->IsPure();
    default:
      return false;
  }
}

template <class Faces>
void InsertAll(const Faces& faces, std::set<int>& into) {
  into.insert(faces.begin(), faces.end());
}

}  // namespace

FaceChangeFilter::FaceChangeFilter(const Surroundings& surroundings, const OperationPacket& packet)
    : around_(surroundings) {
  GroupOperationsByFace(packet);
}

// The first type comes first.
void FaceChangeFilter::GroupOperationsByFace(const OperationPacket& packet) {
  BXUtils& kernel = BaseOf(around_.interaction)->GetBXUtils();
  const auto& movedOtherwise = around_.connections.GetPointGeometryChanges();
  for (const auto& [entity, operation] : packet.operations) {
    int face = entity;
    if (around_.updateManager && !around_.updateManager->GetSweptEntityIfProfileEntity(entity, face)) continue;
    if (movedOtherwise.contains(face) || kernel.EntityIsGeometry(face)) continue;
    Operations& operations = operations_[face];
    // An empty group means the first sight of the face, so faces_ holds each face once and keeps
    // the packet's order, which the map, sorted by tag, would lose.
    if (operations.empty()) faces_.push_back(face);
    operations.push_back(operation);
  }
  for (auto& [face, operations] : operations_) {
    // The value of the type is the rank: ChooseOperations takes the first operation that holds.
    // Equal types stay in the packet's order because the sort is stable.
    std::ranges::stable_sort(operations, {}, &KYMFaceChangeOperationData::type);
  }
}

// Each pass skips faces that are decided already, so the order of the passes is the order of
// precedence. The result is moved out of filtered_, so this is to be called once.
OperationPacket FaceChangeFilter::FilterOperations() {
  std::vector<int> primary, others;
  std::set<int> laidFaces;  // that only keep their distance from others
  for (const int face : faces_) {
    const Operations& operations = operations_[face];
    if (IsPrimary(operations)) primary.push_back(face);
    if (IsSecondary(operations)) others.push_back(face);
    const bool isLaid = std::ranges::any_of(operations, IsDependentOffset);
    // A face with a patch and an offset from face 7 is primary but keeps its thickness, so it is
    // laid. Give it an Own operation with an offset too and it changes the thickness, so it is
    // not.
    if (isLaid && !(IsPrimary(operations) && ChangesThickness(operations))) laidFaces.insert(face);
  }
  // Each round that returns true has taken at least one face out of primary, so the loop ends.
  while (ProcessShellSides(laidFaces, primary)) {
  }
  ProcessFaces(primary);
  // Decided faces are skipped, so repeats do no harm: with faces 5, 8 and 9, of which 8 is
  // secondary, the order is 8, 5, 8, 9. Going one at a time lets each face settle its dependents
  // before the next is asked.
  others.insert(others.end(), faces_.begin(), faces_.end());
  for (const int face : others) ProcessFaces({face});
  return std::move(filtered_);
}

void FaceChangeFilter::AddFilteredOperation(int face, KYMFaceChangeOperationData* operation) {
  if (operation->GetOffsetReference()) offsetReferences_[face].insert(operation->GetOffsetReference());
  // The first face gets the operation itself and every further one a duplicate, so that no two
  // entries of the packet share it.
  const bool isFirst = kept_.insert(operation).second;
  filtered_.operations.push_back(
      {face, isFirst ? operation : KYMFaceChangeOperationData::DuplicateOperation(around_.store, operation)});
  filtered_.bodies.insert(BaseOf(around_.interaction)->EntityGetParentBody(face));
}

// Walks with a stack instead of recursion. A face is followed only when it is newly reached, so
// circles end the walk, and the start is in the result only when a chain leads back to it.
std::set<int> FaceChangeFilter::GetAllOffsetReferenceEntitiesOfSeedRecursively(int face) const {
  std::set<int> reached;
  std::vector<int> waiting = {face};
  while (!waiting.empty()) {
    const auto references = offsetReferences_.find(waiting.back());
    waiting.pop_back();
    if (references == offsetReferences_.end()) continue;
    for (const int reference : references->second) {
      if (reached.insert(reference).second) waiting.push_back(reference);
    }
  }
  return reached;
}

// Whether its face would be laid at a distance from itself.
bool FaceChangeFilter::IsCircular(int face, const KYMFaceChangeOperationData& operation) const {
  // If 2 is already kept at a distance from 3, and 3 from 1, then an offset of 1 from 2 is
  // circular: the walk from 2 reaches 3 and 1.
  const int reference = operation.GetOffsetReference();
  return reference && GetAllOffsetReferenceEntitiesOfSeedRecursively(reference).contains(face);
}

// Patches, and the first other one that holds.
FaceChangeFilter::Operations FaceChangeFilter::ChooseOperations(const Operations& candidates, int face) const {
  const KYMFaceChangeOperationData* const overriding = FindOverriding(candidates);
  Operations chosen;
  for (KYMFaceChangeOperationData* const operation : candidates) {
    if (operation->Get<FacePatch>()) {
      chosen.push_back(operation);
      continue;
    }
    if (overriding && operation != overriding) continue;
    // With the candidates CoincidentOffset from 12 and Taper, the offset is passed over while 12
    // is undecided, and the taper can be taken. As the only candidate the offset would not wait.
    // Patches count as candidates here.
    const bool mustWait =
        IsFollowingOffset(*operation) && candidates.size() > 1 && !decided_.contains(operation->GetOffsetReference());
    if (mustWait || IsCircular(face, *operation)) continue;
    chosen.push_back(operation);
    break;
  }
  return chosen;
}

// Choosing comes before keeping: all faces of the list that get an operation are decided before
// any of them spreads, so two equivalent faces in one list each keep their own choice.
void FaceChangeFilter::ProcessFaces(const std::vector<int>& faces) {
  std::vector<std::pair<int, Operations>> chosen;
  for (const int face : faces) {
    if (decided_.contains(face) || !around_.connections.IsTopologyEntity(face)) continue;
    Operations operations = ChooseOperations(operations_[face], face);
    // The face stays undecided, so a later pass or a neighbour can still settle it.
    if (operations.empty()) continue;
    decided_.insert(face);
    chosen.emplace_back(face, std::move(operations));
  }

  std::set<int> dependents;
  for (const auto& [face, operations] : chosen) {
    for (KYMFaceChangeOperationData* const operation : operations) {
      // This has to come before the equivalents: they may be given the same operation, and then it
      // is they who get the duplicates.
      AddFilteredOperation(face, operation);
      if (operation->Get<FacePatch>()) continue;
      ProcessEquivalentFaces(face, operation);
      InsertAll(around_.dependentFaces.GetMembers(face), dependents);
      for (const int equivalent : GetEquivalentFaces(face)) {
        InsertAll(around_.dependentFaces.GetMembers(equivalent), dependents);
      }
    }
  }
  ProcessDependentFaces(dependents);
}

// Level by level. The first ones are asked twice: more is decided then.
void FaceChangeFilter::ProcessDependentFaces(const std::set<int>& faces) {
  // Say 3 and 4 start here, 3 is offset from 4, and 4 from a decided face. The order 3, 4, 3, 4
  // rejects 3 at first, settles 4, and then accepts 3.
  std::vector<int> waiting(faces.begin(), faces.end());
  std::set<int> visited;
  std::set<int> level = faces;
  while (!level.empty()) {
    std::set<int> reached = level;
    for (const int face : level) InsertAll(GetEquivalentFaces(face), reached);
    waiting.insert(waiting.end(), level.begin(), level.end());
    InsertAll(reached, visited);
    level.clear();
    for (const int face : reached) InsertAll(around_.dependentFaces.GetMembers(face), level);
    // Without this, faces that depend on each other would keep the loop going for ever.
    std::erase_if(level, [&visited](int face) { return visited.contains(face); });
  }
  for (const int face : waiting) ProcessDependentFace(face);
}

std::set<int> FaceChangeFilter::GetEquivalentFaces(int face) const {
  std::set<int> faces = around_.equivalentFaces.GetMembers(face);
  faces.erase(face);
  return faces;
}

// What one face does, its equivalents do. A patch of their own they keep.
void FaceChangeFilter::ProcessEquivalentFaces(int seed, KYMFaceChangeOperationData* seedOperation) {
  std::vector<FaceOperation> kept;
  for (const int face : GetEquivalentFaces(seed)) {
    if (decided_.contains(face) || !around_.connections.IsTopologyEntity(face)) continue;
    const auto found = operations_.find(face);
    const Operations own = found == operations_.end() ? Operations() : found->second;
    const std::size_t keptBefore = kept.size();
    if (!own.empty() && own.front()->Get<FacePatch>()) kept.push_back({face, own.front()});
    if (KYMFaceChangeOperationData* const operation = FollowSeed(face, own, seed, seedOperation)) {
      kept.push_back({face, operation});
    }
    if (kept.size() > keptBefore) decided_.insert(face);
  }
  for (const auto& [face, operation] : kept) AddFilteredOperation(face, operation);
}

// Null when there is nothing to do: the face is what the seed keeps its distance from.
KYMFaceChangeOperationData* FaceChangeFilter::FollowSeed(int face, const Operations& own, int seed,
                                                         KYMFaceChangeOperationData* seedOperation) {
  // A blend takes over an equivalent face that has a blend itself, or nothing but patches. With a
  // patch and a taper the face keeps its taper; with a blend as well it takes the seed's blend.
  if (seedOperation->Get<FaceBlend>()) {
    const auto isBlend = [](const auto* operation) { return operation->GetToken() == KYM::Change::Blend; };
    const auto isPatch = [](const auto* operation) { return operation->GetToken() == KYM::Change::Patch; };
    const auto other = std::ranges::find_if_not(own, isPatch);
    return std::ranges::any_of(own, isBlend) || other == own.end() ? seedOperation : *other;
  }
  const int reference = seedOperation->GetOffsetReference();
  if (!reference) return seedOperation;
  if (reference == face) return nullptr;

  // The distance counts from the reference face, so only the side of the face can differ.
  QOR::AlignmentType alignment = seedOperation->GetOffsetAlignment() == KYM::Alignment::Opposed
                                     ? QOR::AlignmentTypeOpposed
                                     : QOR::AlignmentTypeAligned;
  // The alignment goes in as that of the seed and is used afterwards as that of the face. The
  // converted distance is dropped, as the seed's own distance is copied below.
  double ignored = 0;
  Relation::ConvertOffsetToOtherPairOfCoiFaces(around_.interaction, {{reference, true}, {seed, true}},
                                               {{reference, true}, {face, true}}, alignment, ignored);
  KYMFaceChangeOperationData* const operation = KYMFaceChangeOperationData::Create(around_.store);
  operation->GenerateDependentOffsetDataOperation(0, KYMUtils::GetKYMAlignment(alignment), reference,
                                                  KYMFaceChangeType::CoincidentOffset);
  // Replaces the 0 given above. An operation with an offset reference has to carry offset data.
  operation->Get<FaceOffset>()->distance = seedOperation->Get<FaceOffset>()->distance;
  return operation;
}

void FaceChangeFilter::ProcessDependentFace(int face) {
  const auto found = operations_.find(face);
  if (found == operations_.end() || decided_.contains(face) || !around_.connections.IsTopologyEntity(face)) return;
  const bool isLeftToOthers = std::ranges::all_of(found->second, IsLeftToOthers);
  Operations chosen;
  for (KYMFaceChangeOperationData* const operation : found->second) {
    if (operation->Get<FacePatch>()) {
      chosen = {operation};  // the last one
      continue;
    }
    const bool follows = decided_.contains(operation->GetOffsetReference()) && !IsCircular(face, *operation);
    // A finish may go without a decided reference, but only on a face that is wholly left to
    // others: beside a Transform, a DependentBlend needs one.
    if (!follows && !(IsRemadeFinish(*operation) && isLeftToOthers)) continue;
    chosen.push_back(operation);
    break;
  }
  if (chosen.empty()) return;

  decided_.insert(face);
  for (KYMFaceChangeOperationData* const operation : chosen) {
    AddFilteredOperation(face, operation);
    if (!operation->Get<FacePatch>()) ProcessEquivalentFaces(face, operation);
  }
}

// Where faces of both sides of a wall change, each side is settled by itself, and taken out of the faces. False when
// there is no such wall.
bool FaceChangeFilter::ProcessShellSides(const std::set<int>& laidFaces, std::vector<int>& faces) {
  const auto start = std::ranges::find_if(faces, [&laidFaces](int face) { return laidFaces.contains(face); });
  if (start == faces.end()) return false;
  KernelTags sides[2];
  double thickness = 0;
  if (KYMUtils::FaceFindShellSides(*start, sides[0], sides[1], thickness) != 0) return false;

  const std::size_t countBefore = faces.size();
  for (const KernelTags& side : sides) {
    const std::set<int> members(side.begin(), side.end());
    std::vector<int> onSide;
    std::ranges::copy_if(faces, std::back_inserter(onSide), [&members](int face) { return members.contains(face); });
    // The first side is settled with all that follows from it before the second is looked at.
    // Offsets on the second side can then refer to faces decided on the first.
    ProcessFaces(onSide);
    std::erase_if(faces, [&members](int face) { return members.contains(face); });
  }
  return faces.size() < countBefore;
}

}  // namespace VOVERAD019
