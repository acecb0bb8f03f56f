// Which of its operations a face keeps, and what that means for the faces that change with it.

#include <algorithm>

#include "adaptors/kernel/BXUtils.h"
#include "adaptors/toolkit/KYMUtils.h"
#include "configure/ConfigureConnectionArray.h"
#include "interaction/InteractionBase.h"
#include "modelling/FaceChanger.h"
#include "modelling/KYMFaceChangeOperationData.h"
#include "relations/Relation.h"

namespace VOVERAD019 {
namespace {

using Operations = std::vector<KYMFaceChangeOperationData*>;

// It counts before all others: what the edit radiates, else what scales the face. Null for none.
const KYMFaceChangeOperationData* FindOverriding(const Operations& operations) {
  // The whole list is read, so the last match of each kind wins, and a radiating one beats a
  // scaling one wherever it stands. For a scaling Transform followed by an Own operation with
  // radiation, the Own one is returned.
  const KYMFaceChangeOperationData* scaled = nullptr;
  const KYMFaceChangeOperationData* radiated = nullptr;
  for (const KYMFaceChangeOperationData* const operation : operations) {
    const FaceTransform* const transform = operation->Get<FaceTransform>();
    // Both the type and the data must fit. An operation of another type that carries a transform
    // does not count as scaling, and the pointer is tested before the kernel is asked about it.
    if (operation->type == KYMFaceChangeType::Transform && transform &&
        BXUtils().TransfHasScale(transform->transform)) {
      scaled = operation;
    }
    if (operation->type == KYMFaceChangeType::Own && operation->Get<FaceRadiation>()) radiated = operation;
  }
  return radiated ? radiated : scaled;
}

// The test is a range over KYMFaceChangeType, so it rests on the order of the enumerators: a type
// put between CoincidentOffset and Offset would count as a following offset too. Without a
// reference face the answer is false.
bool IsFollowingOffset(const KYMFaceChangeOperationData& operation) {
  return operation.GetOffsetReference() && operation.type >= KYMFaceChangeType::CoincidentOffset &&
         operation.type <= KYMFaceChangeType::Offset;
}

// ProcessDependentFace may take these without a decided reference face, provided that all
// candidates of the face are left to others.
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
    // It counts as left to others when its connection is pure; one without a connection does not.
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

// Whether its face would be laid at a distance from itself.
bool FaceChanger::IsCircular(int face, const KYMFaceChangeOperationData& operation) const {
  // A reference of zero means that the operation keeps no distance, so nothing can be circular.
  // Otherwise, if face 7 is to be laid off face 9 and 7 is itself among the offset references
  // found from 9, the operation is refused.
  const int reference = operation.GetOffsetReference();
  return reference && GetAllOffsetReferenceEntitiesOfSeedRecursively(reference).contains(face);
}

// Patches, and the first other one that holds.
FaceChanger::Operations FaceChanger::ChooseOperations(const Operations& candidates, int face,
                                                      const Competition& competition) const {
  // Found over all candidates before any is chosen, because the overriding one may stand behind
  // others that would otherwise be taken first.
  const KYMFaceChangeOperationData* const overriding = FindOverriding(candidates);
  Operations chosen;
  for (KYMFaceChangeOperationData* const operation : candidates) {
    // Patches pass by the override, the waiting and the circle test, and do not end the search. A
    // face can so get a patch and another operation together.
    if (operation->Get<FacePatch>()) {
      chosen.push_back(operation);
      continue;
    }
    if (overriding && operation != overriding) continue;
    // An offset waits when the face has other candidates and its reference face is not decided
    // yet. With the candidates Offset from face 8 and Transform, and 8 undecided, the offset is
    // passed over and the Transform is tried. A sole candidate does not wait, as there is nothing
    // to take in its place.
    const bool mustWait = IsFollowingOffset(*operation) && candidates.size() > 1 &&
                          !competition.decided.contains(operation->GetOffsetReference());
    if (mustWait || IsCircular(face, *operation)) continue;
    chosen.push_back(operation);
    break;
  }
  return chosen;
}

void FaceChanger::ProcessFaces(const std::vector<int>& faces, Competition& competition) {
  std::vector<std::pair<int, Operations>> chosen;
  for (const int face : faces) {
    // Asking with brackets leaves an empty entry for a face without candidates. It gives no
    // operations, so the face stays undecided and can still be reached as an equivalent of another
    // one.
    if (competition.decided.contains(face) || !connections_->IsTopologyEntity(face)) continue;
    Operations operations = ChooseOperations(competition.operations[face], face, competition);
    if (operations.empty()) continue;
    // Marked while the choice is still going on: a later face in the list may be offset from this
    // one and then needs not wait. The order of the faces can therefore change the result.
    competition.decided.insert(face);
    chosen.emplace_back(face, std::move(operations));
  }

  std::set<int> dependents;
  // Operations are added after all faces have chosen. If equivalents were settled in the first
  // loop, they could take faces further down the list before those had chosen for themselves.
  for (const auto& [face, operations] : chosen) {
    for (KYMFaceChangeOperationData* const operation : operations) {
      AddFilteredOperation(face, operation, competition);
      // A patch concerns its own face alone, so it spreads neither to equivalents nor to
      // dependents.
      if (operation->Get<FacePatch>()) continue;
      const std::set<int> equivalents = GetEquivalentFaces(face);
      ProcessEquivalentFaces(equivalents, face, operation, competition);
      InsertAll(GetDependentFaces(face), dependents);
      for (const int equivalent : equivalents) InsertAll(GetDependentFaces(equivalent), dependents);
    }
  }
  ProcessDependentFaces(dependents, competition);
}

// Level by level. The first ones are asked twice: more is decided then.
void FaceChanger::ProcessDependentFaces(const std::set<int>& faces, Competition& competition) {
  // With 3 leading to 5, 5 leading back to 3, and no equivalents, the list becomes 3, 3, 5. The
  // second asking costs little, since a face that was decided in the meantime is passed over.
  std::vector<int> waiting(faces.begin(), faces.end());
  std::set<int> visited;
  std::set<int> level = faces;
  while (!level.empty()) {
    // Equivalents are not put on the waiting list, but their dependents make up the next level
    // along with those of the level itself.
    std::set<int> reached = level;
    for (const int face : level) InsertAll(GetEquivalentFaces(face), reached);
    waiting.insert(waiting.end(), level.begin(), level.end());
    InsertAll(reached, visited);
    level.clear();
    for (const int face : reached) InsertAll(GetDependentFaces(face), level);
    // Without this, faces that depend on each other in a ring would keep the loop running forever.
    std::erase_if(level, [&visited](int face) { return visited.contains(face); });
  }
  for (const int face : waiting) ProcessDependentFace(face, competition);
}

// What one face does, its equivalents do. A patch of their own they keep.
void FaceChanger::ProcessEquivalentFaces(const std::set<int>& faces, int seed,
                                         KYMFaceChangeOperationData* seedOperation, Competition& competition) {
  // Collected first and added after the loop, so that all equivalents are marked as decided before
  // the first operation is added.
  std::vector<FaceOperation> kept;
  for (const int face : faces) {
    if (competition.decided.contains(face) || !connections_->IsTopologyEntity(face)) continue;
    const auto found = competition.operations.find(face);
    const Operations own = found == competition.operations.end() ? Operations() : found->second;
    const std::size_t keptBefore = kept.size();
    // Looks at the first candidate alone, so a patch has to stand in front to be kept. The
    // operation that follows the seed is then added behind it.
    if (!own.empty() && own.front()->Get<FacePatch>()) kept.push_back({face, own.front()});
    if (KYMFaceChangeOperationData* const operation = FollowSeed(face, own, seed, seedOperation)) {
      kept.push_back({face, operation});
    }
    // A face that got neither a patch nor an operation stays open for a later turn.
    if (kept.size() > keptBefore) competition.decided.insert(face);
  }
  for (const auto& [face, operation] : kept) AddFilteredOperation(face, operation, competition);
}

// Null when there is nothing to do: the face is what the seed keeps its distance from.
KYMFaceChangeOperationData* FaceChanger::FollowSeed(int face, const Operations& own, int seed,
                                                    KYMFaceChangeOperationData* seedOperation) {
  // A blend is shared as it is, unless the face has work of another kind. Own candidates Patch and
  // Offset give the Offset; Patch and Blend, or none at all, give the operation of the seed.
  if (seedOperation->Get<FaceBlend>()) {
    const auto isBlend = [](const auto* operation) { return operation->GetToken() == KYM::Change::Blend; };
    const auto isPatch = [](const auto* operation) { return operation->GetToken() == KYM::Change::Patch; };
    const auto other = std::ranges::find_if_not(own, isPatch);
    return std::ranges::any_of(own, isBlend) || other == own.end() ? seedOperation : *other;
  }
  const int reference = seedOperation->GetOffsetReference();
  // Without a reference the same object serves both faces, not a copy, so a later change to it
  // would reach both.
  if (!reference) return seedOperation;
  if (reference == face) return nullptr;

  // The distance counts from the reference face, so only the side of the face can differ.
  QOR::AlignmentType alignment = seedOperation->GetOffsetAlignment() == KYM::Alignment::Opposed
                                     ? QOR::AlignmentTypeOpposed
                                     : QOR::AlignmentTypeAligned;
  double ignored = 0;
  Relation::ConvertOffsetToOtherPairOfCoiFaces(interaction_, {{reference, true}, {seed, true}},
                                               {{reference, true}, {face, true}}, alignment, ignored);
  // A new operation, because the alignment may differ from that of the seed, whose own must stay
  // as it is. It is created with distance 0, and the distance of the seed is set right after: a
  // seed at 2.0 from face 9 gives this face 2.0 from 9 as well.
  KYMFaceChangeOperationData* const operation = KYMFaceChangeOperationData::Create(store_);
  operation->GenerateDependentOffsetDataOperation(0, KYMUtils::GetKYMAlignment(alignment), reference,
                                                  KYMFaceChangeType::CoincidentOffset);
  operation->Get<FaceOffset>()->distance = seedOperation->Get<FaceOffset>()->distance;
  return operation;
}

void FaceChanger::ProcessDependentFace(int face, Competition& competition) {
  const auto found = competition.operations.find(face);
  if (found == competition.operations.end() || competition.decided.contains(face) ||
      !connections_->IsTopologyEntity(face)) {
    return;
  }
  // Asked over all candidates, not just the one at hand: a DependentBlend beside a Transform is
  // not taken for being a finish, while one that stands alone is.
  const bool isLeftToOthers = std::ranges::all_of(found->second, IsLeftToOthers);
  Operations chosen;
  for (KYMFaceChangeOperationData* const operation : found->second) {
    if (operation->Get<FacePatch>()) {
      chosen = {operation};  // the last one
      continue;
    }
    // The face follows once the face it is laid off has been decided. This is why the order of the
    // waiting list matters.
    const bool follows = competition.decided.contains(operation->GetOffsetReference()) && !IsCircular(face, *operation);
    if (!follows && !(IsRemadeFinish(*operation) && isLeftToOthers)) continue;
    chosen.push_back(operation);
    break;
  }
  // The face stays undecided, so a second asking can still succeed.
  if (chosen.empty()) return;

  // Set before the equivalents are settled, so that the face is not handled again should it turn
  // up among them.
  competition.decided.insert(face);
  for (KYMFaceChangeOperationData* const operation : chosen) {
    AddFilteredOperation(face, operation, competition);
    if (!operation->Get<FacePatch>()) ProcessEquivalentFaces(GetEquivalentFaces(face), face, operation, competition);
  }
}

// Where faces of both sides of a wall change, each side is settled by itself, and taken out of the faces. False when
// there is no such wall.
bool FaceChanger::ProcessShellSides(const std::set<int>& laidFaces, std::vector<int>& faces, Competition& competition) {
  // The first changing face that is also laid decides which wall is looked at; the others are not
  // tried.
  const auto start = std::ranges::find_if(faces, [&laidFaces](int face) { return laidFaces.contains(face); });
  if (start == faces.end()) return false;
  KernelTags sides[2];
  double thickness = 0;
  if (KYMUtils::FaceFindShellSides(*start, sides[0], sides[1], thickness) != 0) return false;

  const std::size_t countBefore = faces.size();
  // The second side sees what the first has decided. All faces of a side leave the list, even
  // those that found no operation. With faces 1, 2, 3, 4 and the sides {1, 2} and {3}, face 4 is
  // left and the result is true.
  for (const KernelTags& side : sides) {
    const std::set<int> members(side.begin(), side.end());
    std::vector<int> onSide;
    std::ranges::copy_if(faces, std::back_inserter(onSide), [&members](int face) { return members.contains(face); });
    ProcessFaces(onSide, competition);
    std::erase_if(faces, [&members](int face) { return members.contains(face); });
  }
  return faces.size() < countBefore;
}

}  // namespace VOVERAD019
