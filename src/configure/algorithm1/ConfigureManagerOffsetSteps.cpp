/*
 * Records the offset and coincident faces met on a walk and decides whether the solver has to deal
 * with them. AddOffsetData and AddCoincidentControlData both ask IsRequiredInSolver about one face
 * of the group, store found data and a connection, mark the whole group as processed and pass the
 * other faces to FollowTiedFaces. The processed sets make a later visit through another face of
 * the group return at once.
 */
#include <algorithm>

#include "adaptors/kernel/BXUtils.h"
#include "adaptors/toolkit/KYMUtils.h"
#include "configure/ConfigureConnectionArray.h"
#include "configure/ConfigureFoundData.h"
#include "configure/algorithm1/ConfigureManager.h"
#include "features/ModelDataCache.h"
#include "features/QOROffsetData.h"
#include "host/Result.h"
#include "interaction/InteractionBase.h"

namespace VOVERAD019 {

// The face change keeps offset and coincident faces together by itself, unless something holds them besides.
bool ConfigureManager::IsRequiredInSolver(int face, std::set<int>& impure, bool countFound, int plate) {
  if (!BaseOf(interaction_)->GetBXUtils().EntityIsFace(face)) return false;
  IsPureIncludingOffsetAndCoincidentFaces(face, &impure, {.countFound = countFound, .plate = plate});
  // No impure face means that the solver is not needed, and two or more mean that it is. A single
  // one counts only if the face is offset from or coincident with one in nonReblendFaces_.
  return impure.size() == 1 ? IsOffsetOrCoincidentWithNonReblendFace(face) : !impure.empty();
}

bool ConfigureManager::IsOffsetOrCoincidentWithNonReblendFace(int face) {
  if (nonReblendFaces_.empty()) return false;
  return std::ranges::any_of(KYMUtils::FindOffsetOrCoincidentFaces(GetVersion(), face, true, true),
                             [this](int other) { return nonReblendFaces_.contains(other); });
}

void ConfigureManager::AddOffsetData(const Walk& walk, const RefDefPair& pair) {
  const int face = pair.entity;
  if (!BaseOf(interaction_)->GetBXUtils().EntityIsFace(face) || processedOffsetFaces_.contains(face)) return;
  std::vector<QOROffsetData> offsets;
  if (!BaseOf(interaction_)->Model()->FaceGetOffsetData(face, offsets) ||
      BaseOf(interaction_)->Model()->FaceIsLayerFace(face))
    return;

  // Zero stands for a face that is no thickness face.
  const int plate =
      BaseOf(interaction_)->Model()->FaceIsThicknessFace(face) ? BaseOf(interaction_)->Model()->FaceGetPlate(face) : 0;
  for (const QOROffsetData& offset : offsets) {
    // A copy, because the faces across are appended below. The question to IsRequiredInSolver
    // comes before that and goes to the first face on this side.
    std::vector<int> faces = offset.GetSideOf(face);
    const std::vector<int>& across = offset.GetSideAcross(face);
    std::set<int> impure;
    const bool isRequired = !faces.empty() && IsRequiredInSolver(faces.front(), impure, walk.countFound, plate);
    faces.insert(faces.end(), across.begin(), across.end());

    Pairs pairs;
    for (const int member : faces) pairs.push_back({member});
    // Even a required offset counts as pure when its faces are rigid together; then the others are
    // looked at but not marked as reached.
    const bool isFree = isRequired && !AreReferencesRigid(pairs, true);
    // An offset whose data is not added gets no connection, and its faces are neither marked nor
    // followed.
    if (!AddFoundData(
            {.type = ConfigureFoundDataType::Offset, .foundLevel = walk.level, .isPure = !isFree, .offset = offset})) {
      continue;
    }
    connections_->AddOffsetData(OffsetData(offset));
    processedOffsetFaces_.insert(faces.begin(), faces.end());
    FollowTiedFaces(walk, face, faces, isFree);
  }
}

QOR::ResultType ConfigureManager::AddCoincidentControlData(const Walk& walk, const RefDefPair& pair) {
  const int face = pair.entity;
  if (!BaseOf(interaction_)->GetBXUtils().EntityIsFace(face) || processedCoincidentControlFaces_.contains(face))
    return {};
  std::vector<int> faces;
  if (!BaseOf(interaction_)->Model()->FaceGetCoiControlFaces(face, faces) || faces.empty()) return {};

  const CoincidentControlData control(faces);
  connections_->AddCoincidentControlData(control);
  const auto isNoBlend = [this](int piece) { return IsOperationNonBlendFace(piece); };
  // Validity is asked only if at least one piece is not an operation's non-blend face.
  if (!std::ranges::all_of(faces, isNoBlend) && !control.AreFacesValidForConfigure(interaction_)) {
    return QOR::ResultTypeUndersInvalid;
  }

  std::set<int> impure;
  const int plate =
      BaseOf(interaction_)->Model()->FaceIsThicknessFace(face) ? BaseOf(interaction_)->Model()->FaceGetPlate(face) : 0;
  const bool isRequired = IsRequiredInSolver(faces.front(), impure, walk.countFound, plate);
  AddFoundData({.type = ConfigureFoundDataType::CoincidentControl,
                .foundLevel = walk.level,
                .isPure = !isRequired,
                .entities = faces});
  processedCoincidentControlFaces_.insert(faces.begin(), faces.end());
  FollowTiedFaces(walk, face, faces, isRequired);
  return {};
}

// They are looked at; those that the solver moves count as reached too.
void ConfigureManager::FollowTiedFaces(const Walk& walk, int face, const std::vector<int>& faces, bool areInSolver) {
  for (const int other : faces) {
    // The face itself is the one being walked from, so only the others are queued.
    if (other == face) continue;
    AddEntityRefDefPairs({other}, walk.next, true);
    if (areInSolver) MarkReached(other, nullptr, walk.reached);
  }
}

}  // namespace VOVERAD019
