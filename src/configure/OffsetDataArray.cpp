/*
 * Stores offsets between faces, finds them by face and alignment, and carries a face change from
 * one side of an offset to the other. The offsets sit in a deque and the two indexes hold
 * positions in it, so both must change together. Adding keeps earlier pointers good, while
 * assigning or clearing ends them. As a connection, an offset turns a change of one face into
 * dependent operations for the faces on both sides that take part.
 */
#include "configure/OffsetDataArray.h"

#include <algorithm>
#include <ranges>

#include "adaptors/toolkit/KYMUtils.h"
#include "adaptors/toolkit/ToolkitRecords.h"
#include "configure/ConfigureConnectionArray.h"
#include "features/ModelDataCache.h"
#include "interaction/InteractionBase.h"
#include "modelling/KYMFaceChangeOperationData.h"
#include "modelling/operations/OperationsManager.h"
#include "relations/FoundDataManager.h"
#include "relations/Relation.h"
#include "solver/Solver.h"

namespace VOVERAD019 {
namespace {

void Insert(const OffsetData& offset, std::set<int>& faces) {
  for (const std::vector<int>* const side : {&offset.GetSide1Faces(), &offset.GetSide2Faces()}) {
    faces.insert(side->begin(), side->end());
  }
}

}  // namespace

int OffsetData::GetAlignment() const { return KYMUtils::GetKYMAlignment(relation_.alignmentType); }

std::vector<int> OffsetData::GetAllFaces() const {
  std::vector<int> faces = relation_.side1Faces;
  faces.insert(faces.end(), relation_.side2Faces.begin(), relation_.side2Faces.end());
  return faces;
}

bool OffsetData::FindExistingRule(ConfigureManagerBase* manager, const ConfigureRule& rule, ConfigureRule& found) {
  return rules_.FindExistingRule(*manager, GetAllFaces(), rule, found);
}

std::vector<int> OffsetData::ConfigureConnectionGetAllFaces() const { return GetAllFaces(); }

// Both sides: the first face that takes part leads the other side, and the first of those leads its own.
void OffsetData::ConfigureConnectionKYMPropagationWithoutDependentOperations(int face,
                                                                             const KYMFaceChangeOperationData&,
                                                                             FaceChangePropagation& propagation) const {
  // References to the stored sides, not copies: the comparison of addresses below relies on that.
  const std::vector<int>& own = relation_.GetSideOf(face);
  const std::vector<int>& across = relation_.GetSideAcross(face);
  const bool isAligned = relation_.alignmentType == QOR::AlignmentTypeAligned;
  // With thickness 2 and aligned sides, a face on side 1 sends side 2 to 2 and its own side back
  // by -2; from side 2 the signs are reversed. Opposed sides use 2 both ways.
  const double towards = isAligned && &own == &relation_.side2Faces ? -relation_.thickness : relation_.thickness;
  Follow(own, across, towards, propagation);
  Follow(across, own, isAligned ? -towards : towards, propagation);

  // The groups take in whole sides, including faces that do not take part in the connections.
  propagation.equivalentFaces.AddMutualFaceGroup(own);
  propagation.equivalentFaces.AddMutualFaceGroup(across);
  propagation.dependentFaces.AddFaceGroupMembers(own, across);
  propagation.dependentFaces.AddFaceGroupMembers(across, own);
}

// Gives the followers that take part an operation that refers to one leader, the first of its side
// that takes part. Without such a leader nothing is generated.
void OffsetData::Follow(const std::vector<int>& leaders, const std::vector<int>& followers, double distance,
                        FaceChangePropagation& propagation) const {
  const auto takesPart = [&](int face) { return propagation.connections.IsTopologyEntity(face); };
  const auto leader = std::ranges::find_if(leaders, takesPart);
  if (leader == leaders.end()) return;
  for (const int face : followers | std::views::filter(takesPart)) {
    propagation.Add(face).GenerateDependentOffsetDataOperation(distance, GetAlignment(), *leader,
                                                               KYMFaceChangeType::Offset);
  }
}

void OffsetData::ConfigureConnectionKYMPropagationWithoutChainOperations(int face,
                                                                         const KYMFaceChangeOperationData& operation,
                                                                         FaceChangePropagation& propagation) const {
  ConfigureConnectionKYMPropagationWithoutDependentOperations(face, operation, propagation);
}

// From one face the path can go on to the others of both sides, its own included.
std::vector<int> OffsetData::ConfigureConnectionGetNextSteps(int entity, Interaction&) const {
  std::vector<int> faces = GetAllFaces();
  std::erase(faces, entity);
  return faces;
}

bool OffsetData::ConfigureConnectionIsConfigured(Solver& solver) const {
  bool isConfigured = false;
  solver.IsConfigured(relation_, isConfigured);
  return isConfigured;
}

bool OffsetData::ConfigureConnectionIsRelaxed(Interaction& interaction) const {
  return BaseOf(interaction).GetFoundDataManager().IsRelaxed(relation_);
}

// The edit changes the thickness itself.
bool OffsetData::ComputeIsOperationConnection(Interaction& interaction) const {
  const OperationsManager& operations = *BaseOf(interaction).GetOperationsManager();
  const auto isSeed = [&](const std::vector<int>& side) {
    // The first face speaks for its side, and an empty side has none to ask.
    return !side.empty() && operations.IsShellThicknessSeed(side.front());
  };
  return isSeed(relation_.side1Faces) || isSeed(relation_.side2Faces);
}

// The argument is already a separate copy, so swapping suffices and no element needs assigning,
// which OffsetData forbids. The former offsets go away with the argument, and pointers to them
// with it.
OffsetDataArray& OffsetDataArray::operator=(OffsetDataArray other) {
  offsets_.swap(other.offsets_);
  opposed_.swap(other.opposed_);
  aligned_.swap(other.aligned_);
  return *this;
}

void OffsetDataArray::AddOffsetData(const OffsetData& offset, ConfigureConnectionArray* connections) {
  OffsetData& added = offsets_.emplace_back(offset);
  Places& places = added.GetAlignment() == KYM::Alignment::Opposed ? opposed_ : aligned_;
  // A later offset takes over the face: if those at positions 0 and 1 are both opposed and share
  // face 12, the index gives 1 for it. The earlier one remains in the array.
  for (const int face : added.GetAllFaces()) places[face] = offsets_.size() - 1;
  // The address must be that of the stored copy, as the argument may not outlive the call.
  if (connections) connections->IndexConfigureConnection(&added);
}

// Asks the model about faces that have no offset here yet. Since additions count at once, a face
// covered by an offset found for an earlier one is skipped.
int OffsetDataArray::FindAndAddOffsetData(Interaction* interaction, const std::vector<int>& faces) {
  const std::size_t known = offsets_.size();
  const std::set<int> given(faces.begin(), faces.end());
  const ModelQuestion model = BaseOf(interaction)->Model();
  for (const int face : faces) {
    std::vector<QOROffsetData> relations;
    if (ContainsFace(face) || !model->FaceGetOffsetData(face, relations)) continue;
    for (QOROffsetData& relation : relations) {
      const auto& across = relation.GetSideAcross(face);
      // An offset between two of the given faces is left out, as both of its sides belong to the
      // request.
      if (std::ranges::any_of(across, [&](int other) { return given.contains(other); })) continue;
      OffsetData offset(relation);
      // Puts the given face on side 1: if face 4 came on side 2, then side 1 lies across from it,
      // and the two are exchanged.
      if (&across == &relation.side1Faces) offset.SwapSides();
      AddOffsetData(offset, nullptr);
    }
  }
  return static_cast<int>(offsets_.size() - known);
}

std::vector<OffsetData*> OffsetDataArray::GetOffsetDataPointers(int face) {
  std::vector<OffsetData*> offsets;
  for (const int alignment : {KYM::Alignment::Opposed, KYM::Alignment::Aligned}) {
    if (OffsetData* const offset = GetOffsetDataOfType(face, alignment)) offsets.push_back(offset);
  }
  return offsets;
}

std::vector<const OffsetData*> OffsetDataArray::GetOffsetDataConst(int face) const {
  // The cast is only there to share the lookup, which changes nothing; the pointers become const
  // again on return.
  const std::vector<OffsetData*> offsets = const_cast<OffsetDataArray*>(this)->GetOffsetDataPointers(face);
  return {offsets.begin(), offsets.end()};
}

OffsetData* OffsetDataArray::GetOffsetDataOfType(int face, int alignment) {
  const Places& places = alignment == KYM::Alignment::Opposed ? opposed_ : aligned_;
  const auto place = places.find(face);
  // The pointer stays good while offsets are added, but not after an assignment or Clear.
  return place == places.end() ? nullptr : &offsets_[place->second];
}

// Goes through the offsets themselves, so it also finds faces of an offset that the indexes no
// longer lead to.
std::vector<int> OffsetDataArray::GetAllOffsetFaces() const {
  std::set<int> faces;
  for (const OffsetData& offset : offsets_) Insert(offset, faces);
  return {faces.begin(), faces.end()};
}

// Goes through the indexes instead, so at most one offset of each alignment contributes, and an
// unknown face gives an empty list.
std::vector<int> OffsetDataArray::GetOffsetsFaces(int face) const {
  std::set<int> faces;
  for (const OffsetData* const offset : GetOffsetDataConst(face)) Insert(*offset, faces);
  return {faces.begin(), faces.end()};
}

// One impure offset is enough: a face that also belongs to a pure one is still included.
std::set<int> OffsetDataArray::GetFacesOfImpureOffsets() const {
  std::set<int> faces;
  for (const OffsetData& offset : offsets_) {
    if (!offset.IsPure()) Insert(offset, faces);
  }
  return faces;
}

}  // namespace VOVERAD019
