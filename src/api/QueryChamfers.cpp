/*
 * Checks chamfer data from the host, first by its form and then, for the chain queries, against
 * what the model itself identifies as chamfers. CheckChamfer judges one chamfer by its faces,
 * sizes and orientations, and CheckChains applies a check to chains in order until one fails.
 * QueryChamferChainsAreIdentified runs both stages, so identification starts only with well-formed
 * data. QueryTwoUnderChamferChainsAreValid has its own form rules and identifies each face
 * separately.
 */
#include <algorithm>
#include <map>
#include <set>

#include "adaptors/kernel/BXUtils.h"
#include "api/Entries.h"
#include "api/EntryScope.h"
#include "api/InputChecks.h"
#include "features/FeatureFinder.h"
#include "features/ModelDataCache.h"
#include "features/chamfers/ChamferDataUnit.h"
#include "features/chamfers/EntityIdentifyChamfersOptions.h"
#include "host/Features.h"
#include "interaction/InteractionBase.h"

namespace VOVERAD019::Implementation {
namespace {

ResultType CheckUsableFace(int interaction, int face) {
  BXUtils kernel;
  if (!kernel.EntityIsFace(face)) return ResultTypeNotFound;
  if (const ResultType result = InterfaceManager::CheckEntityForInteractionUsage(interaction, face)) return result;
  // Asked last, so a face the host withholds reports the usage result, and a usable face that is
  // not analytic gives ResultTypeNotFound.
  return kernel.EntityIsAnalyticSurface(face) ? ResultTypeSuccess : ResultTypeNotFound;
}

ResultType CheckChamfer(int interaction, const ChamferData& chamfer) {
  if (const ResultType result = CheckUsableFace(interaction, chamfer.chamferFace)) return result;
  const bool isVertex = chamfer.chamferType == ChamferTypeVertex;
  const int sides = chamfer.unders.GetSize();
  // The type is tested as a range between two enumerators. A vertex chamfer carries no
  // orientations, any other type one for each side.
  const bool isWhole = chamfer.chamferType >= ChamferTypeFaceOffset && chamfer.chamferType <= ChamferTypeVertex &&
                       sides > 0 && chamfer.orientations.GetSize() == (isVertex ? 0 : sides);
  if (!isWhole) return ResultTypeNotFound;
  for (const Array<int>& under : chamfer.unders) {
    if (under.GetSize() != 1) return ResultTypeNotFound;
    if (const ResultType result = CheckUsableFace(interaction, under[0])) return result;
  }
  // All orientations must equal the first, and that must be First or Second. A vertex chamfer has
  // none, so all_of passes and orientations[0] is not read.
  const bool isOneSided = std::ranges::all_of(chamfer.orientations, [&](ChamferOrientationType orientation) {
    return orientation == chamfer.orientations[0] &&
           (orientation == ChamferOrientationTypeFirst || orientation == ChamferOrientationTypeSecond);
  });
  const bool isSized = chamfer.params.GetSize() == (isVertex ? 0 : 2) && AreSizes(chamfer.params);
  return isOneSided && isSized ? ResultTypeSuccess : ResultTypeNotFound;
}

// Whether a chamfer rests on the same faces, on the same side of each, as the one that was found.
bool Agree(const ChamferDataUnit& found, const ChamferData& given) {
  const auto sidesOf = [](const auto& unders, const auto& orientations) {
    // Multisets make the order of sides and of faces irrelevant: {5}, {9} agrees with {9}, {5} if
    // the orientations go along with their faces. A side without an orientation is marked -1.
    std::multiset<std::pair<std::multiset<int>, int>> sides;
    for (int i = 0; i < static_cast<int>(std::size(unders)); ++i) {
      const bool hasOrientation = i < static_cast<int>(std::size(orientations));
      sides.insert({{unders[i].begin(), unders[i].end()}, hasOrientation ? int(orientations[i]) : -1});
    }
    return sides;
  };
  const std::vector<Array<int>> unders(given.unders.begin(), given.unders.end());
  // The counts are compared separately because sidesOf walks the unders and would not notice
  // surplus orientations.
  return found.orientations.size() == FromHost(given.orientations).size() &&
         sidesOf(found.unders, found.orientations) == sidesOf(unders, FromHost(given.orientations));
}

// Whether the shape shows this very chamfer, with two sides.
ResultType CheckTwoUnderChamfer(Interaction& interaction, const ChamferData& chamfer) {
  const Array<ChamferOrientationType>& orientations = chamfer.orientations;
  // The sizes come first in this chain, so the elements are read only where they exist.
  const bool isWhole = chamfer.unders.GetSize() == 2 && chamfer.unders[0].GetSize() == 1 &&
                       chamfer.unders[1].GetSize() == 1 && orientations.GetSize() == 2 &&
                       orientations[0] == orientations[1] && chamfer.params.GetSize() == 2 && AreSizes(chamfer.params);
  const bool isOfProfile = BaseOf(interaction).IsProfileEntity(chamfer.chamferFace);
  // On a profile the orientation must be Other. Since isWhole is tested first, orientations[0] is
  // there to be read.
  if (!isWhole || (isOfProfile && orientations[0] != ChamferOrientationTypeOther)) return ResultTypeNotFound;
  ResultType result = ResultTypeSuccess;
  const ChamferDataUnit::Chains chains =
      FeatureFinder(interaction).IdentifyChamfers({chamfer.chamferFace}, ChamferIdentifyTypeOwn, {}, result);
  if (result) return result;
  // One face must yield a single chain, whose first chamfer is then compared.
  if (chains.size() != 1 || chains[0].empty()) return ResultTypeNotFound;
  const std::vector<int> unders = chains[0][0].GetFlatUnders();
  const std::set<int> given = {chamfer.unders[0][0], chamfer.unders[1][0]};
  // The first two unders found must both be among the given ones, in either order: given 5 and 9,
  // found 9 and 5 match, but 5 and 12 do not.
  const bool isSame = unders.size() >= 2 && given.contains(unders[0]) && given.contains(unders[1]);
  return isSame ? ResultTypeSuccess : ResultTypeNotFound;
}

// The first failure among the chamfers of all chains, none of which may be empty.
template <class Check>
ResultType CheckChains(const Array<Array<ChamferData>>& chains, const Check& check) {
  // No chains at all gives success, so a caller that needs one has to test for it. Chamfers are
  // visited in order, which lets check gather state.
  for (const Array<ChamferData>& chain : chains) {
    if (chain.GetSize() == 0) return ResultTypeNotFound;
    for (const ChamferData& chamfer : chain) {
      if (const ResultType result = check(chamfer)) return result;
    }
  }
  return ResultTypeSuccess;
}

}  // namespace

void QueryChamferDataIsValid(Interface& iface, const ChamferData& chamfer, ResultType& result) {
  if (FindInteraction(iface, result)) result = CheckChamfer(iface.GetTag(), chamfer);
}

void QueryChamferDataListIsValid(Interface& iface, const Array<ChamferData>& chamfers, ResultType& result) {
  if (!FindInteraction(iface, result)) return;
  // Stays for an empty list, which therefore passes.
  result = ResultTypeSuccess;
  for (const ChamferData& chamfer : chamfers) {
    result = CheckChamfer(iface.GetTag(), chamfer);
    if (result) return;
  }
}

void QueryChamferChainsAreIdentified(Interface& iface, const Array<Array<ChamferData>>& chains, ResultType& result) {
  Interaction* const interaction = FindInteraction(iface, result);
  if (!interaction) return;
  std::vector<int> faces;
  result = CheckChains(chains, [&](const ChamferData& chamfer) {
    // Faces are gathered during the form check, so one walk prepares the input for identification.
    faces.push_back(chamfer.chamferFace);
    return CheckChamfer(iface.GetTag(), chamfer);
  });
  if (result) return;
  EntityIdentifyChamfersOptions options = BaseOf(interaction)->GetDefaultEntityIdentifyChamfersOptions();
  options.identifyLabelledChamfers = true;
  ChamferDataUnit::Chains identified;
  BaseOf(interaction)
      ->Model()
      ->EntityIdentifyChamfers(faces, ChamferIdentifyTypeOwn, options, nullptr, &identified, &result);
  if (result) return;
  // Holds pointers into identified, which must stay unchanged while the map is in use.
  std::map<int, const ChamferDataUnit*> found;
  for (const std::vector<ChamferDataUnit>& chain : identified) {
    for (const ChamferDataUnit& chamfer : chain) found[chamfer.chamferEntity] = &chamfer;
  }
  // Matching goes by chamfer face: how the model groups chamfers in chains is not compared, and
  // surplus ones it found are ignored.
  result = CheckChains(chains, [&](const ChamferData& chamfer) {
    const auto same = found.find(chamfer.chamferFace);
    return same != found.end() && Agree(*same->second, chamfer) ? ResultTypeSuccess : ResultTypeNotFound;
  });
}

void QueryTwoUnderChamferChainsAreValid(Interface& iface, const Array<Array<ChamferData>>& chains, ResultType& result) {
  Interaction* const interaction = FindInteraction(iface, result);
  if (!interaction) return;
  result = ResultTypeNotFound;
  if (chains.GetSize() == 0) return;
  std::set<int> seen;
  result = CheckChains(chains, [&](const ChamferData& chamfer) {
    const ResultType outcome = CheckTwoUnderChamfer(*interaction, chamfer);
    // A failed chamfer returns its own outcome and is not recorded. Since seen spans all chains, a
    // face repeated in another chain also gives ResultTypeGivenTwice.
    return outcome || seen.insert(chamfer.chamferFace).second ? outcome : ResultTypeGivenTwice;
  });
}

void QueryFaceIsChamfer(Interface& iface, int face, ResultType& result) {
  Interaction* const interaction = FindInteraction(iface, result);
  if (!interaction) return;
  ResultType outcome = ResultTypeSuccess;
  const bool isChamfer = BaseOf(interaction)->Model()->FaceIsChamfer(face, &outcome);
  // An error from the model is not passed on but reported as ResultTypeNotFound, even if the face
  // was called a chamfer.
  result = isChamfer && !outcome ? ResultTypeSuccess : ResultTypeNotFound;
}

}  // namespace VOVERAD019::Implementation
