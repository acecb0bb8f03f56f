/*
 * Checks lists of entities that an edit is to be built from, and works out which of them the edit
 * means and what kind it is. The functions keep nothing between calls: they ask the kernel and the
 * model behind the interaction afresh each time. The checks that return a result code walk the
 * list in order and stop at the first entity that fails, so the order of the list and of the tests
 * decides which code is told. An empty list passes.
 */
#include "modelling/operations/SelectionChecks.h"

#include <algorithm>
#include <cmath>
#include <set>

#include "adaptors/kernel/BXUtils.h"
#include "adaptors/toolkit/KYMUtils.h"
#include "adaptors/toolkit/ToolkitRecords.h"
#include "common/Lists.h"
#include "features/ModelDataCache.h"
#include "features/QOROffsetData.h"
#include "features/blends/BlendDataUnit.h"
#include "geometry/Tolerances.h"
#include "host/Enums.h"
#include "host/Result.h"
#include "interaction/InteractionBase.h"
#include "interaction/Reference.h"

namespace VOVERAD019 {
namespace {

using OffsetType = OffsetFacesOperation::OffsetType;

// One reference with a relation of the type is enough, whichever of the face's references holds
// it. A face without references has no relation.
bool HasRelation(const Interaction& interaction, int face, QOR::RelationType type) {
  return std::ranges::any_of(BaseOf(interaction).FindAllInReferenceMap(face), [type](const Reference* reference) {
    return !reference->CollectRelationsOfType(type).empty();
  });
}

}  // namespace

// The order of the tests ranks the codes: a face that is fixed and also has a radius given is
// reported as fixed. For {7, 7} the first 7 goes through all the tests, and only the second one
// yields the code for repetition.
QOR::ResultType ValidateOffsetFaces(Interaction& interaction, const std::vector<int>& faces) {
  std::set<int> seen;
  for (const int face : faces) {
    if (!seen.insert(face).second) return QOR::ResultTypeRepeated;
    // Edges pass here, while CheckFacesOnce refuses them.
    if (!AreFacesOrEdges(interaction, {face})) return QOR::ResultTypeNotFound;
    if (HasRelation(interaction, face, QOR::RelationTypeFixed)) return QOR::ResultTypeFaceFixed;
    if (HasRelation(interaction, face, QOR::RelationTypeRadius) ||
        HasRelation(interaction, face, QOR::RelationTypeMinorRadius)) {
      return QOR::ResultTypeFaceRadiusGiven;
    }
  }
  return QOR::ResultTypeSuccess;
}

QOR::ResultType CheckFacesOnce(Interaction& interaction, const std::vector<int>& faces) {
  std::set<int> seen;
  for (const int face : faces) {
    if (!BaseOf(interaction).GetBXUtils().EntityIsFace(face)) return QOR::ResultTypeNotFound;
    if (!seen.insert(face).second) return QOR::ResultTypeRepeated;
  }
  return QOR::ResultTypeSuccess;
}

bool AreAlive(Interaction& interaction, const std::vector<int>& entities) {
  return std::ranges::all_of(entities,
                             [&](int entity) { return BaseOf(interaction).GetBXUtils().EntityIsValid(entity); });
}

bool AreFacesOrEdges(Interaction& interaction, const std::vector<int>& entities) {
  BXUtils& kernel = BaseOf(interaction).GetBXUtils();
  return std::ranges::all_of(entities,
                             [&](int entity) { return kernel.EntityIsFace(entity) || kernel.EntityIsEdge(entity); });
}

// The chains are run together into one list, so a caller can't tell from the result where one
// chain ends and the next begins. An empty result means that none of the faces qualifies, which is
// how CheckBlendRadiusFaces uses it.
std::vector<BlendDataUnit> FindResizableBlends(Interaction& interaction, const std::vector<int>& faces,
                                               bool withChains) {
  const ModelQuestion model = BaseOf(interaction).Model();
  KYMIdentifyBlendsOptions options = model->GetIdentifyBlendsOptions();
  // Set on top of the model's own options, for this question only. The test for larger blends in
  // CheckBlendRadiusFaces needs this wider answer.
  options.includeMutuallyDependentBlends = options.includeLargerBlends = true;
  const auto type = withChains ? QOR::BlendIdentifyTypeExclusiveChain : QOR::BlendIdentifyTypeBlends;
  BlendChainDataUnit chains;
  model->FaceIdentifyBlends(options, faces, type, &chains, nullptr, nullptr, nullptr);
  std::vector<BlendDataUnit> blends;
  for (const auto& chain : chains.GetAllBlendChains()) blends.insert(blends.end(), chain.begin(), chain.end());
  return blends;
}

bool HaveShapes(Interaction& interaction, const std::vector<int>& entities) {
  BXUtils& kernel = BaseOf(interaction).GetBXUtils();
  return std::ranges::all_of(
      entities, [&](int entity) { return kernel.EntityIsFaceEdgeOrVertex(entity) || kernel.EntityIsGeometry(entity); });
}

// Blends on the two sides of a wall keep its thickness: one of them leads, and those of one side go together. Where two
// run into each other there, the larger one could not follow.
QOR::ResultType CheckBlendRadiusFaces(Interaction& interaction, const std::vector<int>& faces) {
  // Two lists are in use below: the pieces added to the second one help to complete a side, but
  // only faces that were really given count as given across the wall.
  const ModelQuestion model = BaseOf(interaction).Model();
  std::vector<int> named = faces;  // who names one half of a fillet means both
  KYMUtils::AddPieces(BaseOf(interaction).GetInterfaceVersion(), named);
  for (const int face : faces) {
    // Asked for one face at a time, as a single answer for the whole list would hide a face that
    // is no blend among others that are.
    if (FindResizableBlends(interaction, {face}).empty()) return QOR::ResultTypeNotFound;
    std::vector<int> ownSide, otherSide;
    // A fillet without any faces on either side passes all three tests below, since each of them
    // holds for empty lists.
    model->FaceGetOffsetFaces(face, ownSide, otherSide);
    const bool isAcrossGiven = std::ranges::any_of(otherSide, [&](int other) { return Contains(faces, other); });
    // With 11 and 12 on one side and only 11 given, 12 must be a piece that was added for 11, or
    // else the result is a conflict.
    const bool isSideComplete =
        std::ranges::all_of(ownSide, [&](int other) { return other == face || Contains(named, other); });
    // Larger means that it can be resized, yet the model does not count it as a blend with mutual
    // dependence.
    const auto isLarger = [&](int blend) {
      return !model->EntityIsBlendWithMutuallyDependent(blend) && !FindResizableBlends(interaction, {blend}).empty();
    };
    const bool keepsThickness = otherSide.empty() || (!isLarger(face) && std::ranges::none_of(otherSide, isLarger));
    if (isAcrossGiven || !isSideComplete || !keepsThickness) return QOR::ResultTypeBlendConflict;
  }
  return QOR::ResultTypeSuccess;
}

// Returns a part of the given faces in their old order. Other pieces of a divided wall only help
// to decide and are not added to the result.
std::vector<int> GetWallsAmong(Interaction& interaction, const std::vector<int>& faces) {
  const ModelQuestion model = BaseOf(interaction).Model();
  const auto undersOf = [&model](int fillet) {
    std::vector<int> unders;
    model->EntityGetBlendUnders(fillet, unders);
    return unders;
  };
  // Holds when each face rests on something, so there is no wall among them.
  if (std::ranges::none_of(faces, [&](int face) { return undersOf(face).empty(); })) return faces;

  std::set<int> changing(faces.begin(), faces.end());  // with the other pieces of divided walls
  for (const int face : faces) {
    QOROffsetData offset;
    if (!model->FaceGetOpposedOffsetData(face, offset)) continue;
    const std::vector<int>& pieces = offset.GetSideOf(face);
    changing.insert(pieces.begin(), pieces.end());
  }
  const auto changes = [&changing](int face) { return changing.contains(face); };
  // One face below that does not change is enough. A wall rests on nothing, so this is false for
  // it.
  const auto restsOnOthers = [&](int fillet) { return !std::ranges::all_of(undersOf(fillet), changes); };
  const auto follows = [&](int face) {
    std::vector<int> chain;
    model->EntityGetBlendExcChain(face, chain);
    return restsOnOthers(face) || std::ranges::any_of(chain, restsOnOthers);
  };
  // Each round also takes the dropped fillets out of the changing set, which can make others drop
  // in the next one. Say 1 is a wall, 5 rests on 1 and on 2, which stays, and 6 rests on 1 and 5.
  // From {1, 6, 5} the first round drops 5, the second drops 6, the third drops nothing and ends
  // the loop with {1}.
  std::vector<int> walls = faces;
  // What rests on a fillet that follows does so, too.
  while (std::erase_if(walls, [&](int face) { return follows(face) && changing.erase(face); }) > 0) continue;
  return walls;
}

// The first face sets the pattern: the others must match its thickness within tolerance, its
// dominance type, and whether faces across from it are given too. An empty list succeeds with the
// type asked for and leaves the change untouched.
OffsetType CalculateShellThicknessOffsetType(Interaction& interaction, const std::vector<int>& faces, bool isSymmetric,
                                             double thickness, double* change, QOR::ResultType& result) {
  OffsetType type = isSymmetric ? OffsetType::SymmetricShellThickness : OffsetType::ShellThickness;
  result = QOR::ResultTypeSuccess;
  if (faces.empty()) return type;

  QOROffsetData first;
  bool areBothSidesGiven = false;
  const ModelQuestion model = BaseOf(interaction).Model();
  for (const int face : faces) {
    QOROffsetData offset;
    if (!model->FaceGetOpposedOffsetData(face, offset)) {
      result = QOR::ResultTypeNotFound;
      return type;
    }
    // A zero stands for no entity, so it must not count as a given face.
    const bool isAcrossGiven =
        std::ranges::any_of(offset.GetSideAcross(face), [&](int other) { return other && Contains(faces, other); });
    if (face == faces.front()) {
      first = offset;
      areBothSidesGiven = isAcrossGiven;
    }
    const bool isAlike = isAcrossGiven == areBothSidesGiven && offset.dominanceType == first.dominanceType &&
                         IsEqualLinear(offset.thickness, first.thickness);
    if (!isAlike) {
      result = QOR::ResultTypeNotFound;
      return type;
    }
  }
  // The change has no sign: going from 3 to 5 and from 3 to 1 both give 2. When the thickness
  // stays the same within tolerance, the caller's value is kept.
  const double difference = std::abs(thickness - first.thickness);
  if (change && !IsZeroLinear(difference)) *change = difference;
  // This overrides the caller's wish: a shell given on both sides, or a symmetric one, gets the
  // symmetric type even when isSymmetric is false.
  const bool movesBothSides = areBothSidesGiven || first.dominanceType == QOR::OffsetDominanceTypeSymmetric;
  return movesBothSides ? OffsetType::SymmetricShellThickness : type;
}

}  // namespace VOVERAD019
