/*
 * Finds chains of chamfers by two routes. Whole bodies are sorted by part and the faces or edges
 * of a part are identified in one go, while a search from some entities grows step by step to
 * whatever is connected with them. Both keep just the candidates that pass the thresholds and hand
 * them to AssembleChainsFromCandidates. Where the best chains are wanted,
 * FindBestChamferChainsInInput then chooses among the result. A failure travels in result, which
 * callers must test before they use the chains.
 */
#include "features/chamfers/ChamferChainFinder.h"

#include <algorithm>

#include "adaptors/kernel/BXUtils.h"
#include "adaptors/kernel/KernelRecords.h"
#include "diagnostics/StageTimer.h"
#include "features/chamfers/ChamferChainFinderThresholdOptions.h"
#include "features/chamfers/ChamferFinder.h"
#include "features/chamfers/EntityIdentifyChamfersOptions.h"
#include "geometry/Tolerances.h"
#include "host/Result.h"
#include "host/StaticData.h"
#include "interaction/InteractionBase.h"
#include "interaction/base/QORPart.h"

namespace VOVERAD019 {
namespace {

constexpr int kStepsBetweenStops = 1000;

}  // namespace

ChamferChainFinder::ChamferChainFinder(Interaction& interaction, ChamferFinder& chamferFinder)
    : interaction_(interaction), kernel_(BaseOf(interaction).GetBXUtils()), chamferFinder_(chamferFinder) {}

// Each part is searched once, in the order of its first body.
ChamferChainFinder::Chains ChamferChainFinder::FindAllChamferChains(const Options& options,
                                                                    const std::vector<QORBody>& bodies,
                                                                    QOR::ResultType& result) {
  // The map has an order of its own, so it holds positions in bodiesOfParts instead of the bodies.
  // Bodies of parts P, Q, P end up as the first and third in list 0 and the second in list 1.
  std::map<QORPart, std::size_t> indexOfPart;
  std::vector<std::vector<QORBody>> bodiesOfParts;
  for (const QORBody& body : bodies) {
    const auto [part, isNew] = indexOfPart.emplace(QORPart(&interaction_, body, false), bodiesOfParts.size());
    if (isNew) bodiesOfParts.emplace_back();
    bodiesOfParts[part->second].push_back(body);
  }
  Chains chains;
  for (const auto& bodiesOfPart : bodiesOfParts) {
    // Once result is set, the calls for later parts return at their first body, but the chains of
    // earlier parts stay in the list.
    Chains more = FindAllChamferChainsInPart(options, bodiesOfPart, result);
    chains.insert(chains.end(), std::make_move_iterator(more.begin()), std::make_move_iterator(more.end()));
  }
  return chains;
}

ChamferChainFinder::Chains ChamferChainFinder::FindBestChamferChains(const Options& options,
                                                                     const std::vector<QORBody>& bodies,
                                                                     QOR::ResultType& result) {
  // Checked ahead of the search, so that one unsuitable body ends the call before any chamfer is
  // identified.
  if (!std::ranges::all_of(bodies, [this](const QORBody& body) { return CollectBodyEntities(body).has_value(); })) {
    result = QOR::ResultTypeNotAllowed;
  }
  if (result) return {};
  const Chains all = FindAllChamferChains(options, bodies, result);
  if (result) return {};
  TagSet rejected;
  return FindBestChamferChainsInInput(options, all, true, rejected);
}

ChamferChainFinder::GeometricChamfers ChamferChainFinder::FindGeometricChamfersWithin(const Options& options,
                                                                                      const Tags& entities,
                                                                                      QOR::ResultType& result) {
  GeometricChamfers found;
  const Chains all = FindAllConnectedChamferChains(options, entities, found.rejected, result);
  if (result) return found;
  // A single profile in the interaction turns the validation of chains off.
  const bool validatesChains = BaseOf(interaction_).GetProfiles().empty();
  const TagSet asked(entities.begin(), entities.end());
  for (const Chain& chain : FindBestChamferChainsInInput(options, all, validatesChains, found.rejected)) {
    Chain within, outside;
    // A chain may run beyond what was asked, so it is split, each half in the order of the chain.
    // With 5 and 9 asked, a chain of 5, 7, 9 gives 5, 9 within and 7 outside.
    for (const ChamferDataUnit& chamfer : chain) {
      (asked.contains(chamfer.chamferEntity) ? within : outside).push_back(chamfer);
    }
    // Empty halves are left out, so equal positions in within and outside need not come from one
    // chain.
    if (!within.empty()) found.within.push_back(std::move(within));
    if (!outside.empty()) found.outside.push_back(std::move(outside));
  }
  return found;
}

ChamferChainFinder::Chains ChamferChainFinder::FindAllChamferChainsInPart(const Options& options,
                                                                          const std::vector<QORBody>& bodies,
                                                                          QOR::ResultType& result) {
  Tags entities;
  for (const QORBody& body : bodies) {
    if (result) return {};
    const std::optional<Tags> own = CollectBodyEntities(body);
    if (!own) {
      result = QOR::ResultTypeNotAllowed;
      return {};
    }
    entities.insert(entities.end(), own->begin(), own->end());
  }
  Chain candidates;
  {
    const StageTimer timer(BaseOf(interaction_).GetInfoCollector(), InfoCollectorType::IdentifyChamfersForChains);
    candidates = chamferFinder_.IdentifyChamfers(entities, options.offsetChamferType, QOR::ChamferIdentifyTypeOwn, {},
                                                 options.includeSheetMetal, result);
  }
  if (result) return {};
  const Thresholds thresholds(interaction_, options);
  std::erase_if(candidates,
                [&](const auto& chamfer) { return !ApplyQualityThresholdsToCandidateChamfer(chamfer, thresholds); });
  return AssembleChainsFromCandidates(std::move(candidates), options.takesTwoSizes);
}

// The edges of a profile, or the faces of a solid or a sheet. Nothing for other bodies.
std::optional<ChamferChainFinder::Tags> ChamferChainFinder::CollectBodyEntities(const QORBody& body) {
  if (BaseOf(interaction_).GetProfile(body, true)) return body.GetEdges(BaseOf(interaction_).GetInterfaceVersion());
  // No list means that the body cannot be searched, which callers turn into ResultTypeNotAllowed.
  // An empty list is a valid answer.
  if (!body.IsSolidBody() && !body.IsSheetBody()) return {};
  return body.GetOwnFaces();
}

// Chamfers lead to those beside them, on the same surface or at a distance from them, until no new one is found.
ChamferChainFinder::Chains ChamferChainFinder::FindAllConnectedChamferChains(const Options& options,
                                                                             const Tags& entities, TagSet& rejected,
                                                                             QOR::ResultType& result) {
  // An entity is examined once at most, as it lands in found or in rejected and both are looked up
  // first. pending holds those in found whose surroundings are still to be searched, so the loop
  // ends when nothing new turns up.
  std::map<int, ChamferDataUnit> found;
  TagSet pending;
  const Thresholds thresholds(interaction_, options);
  const auto examine = [&](int entity) {
    if (found.contains(entity) || rejected.contains(entity)) return;
    if (auto chamfer = MakeCandidateChamferForFace(entity, options, thresholds, result)) {
      found.emplace(entity, *std::move(chamfer));
      pending.insert(entity);
    } else {
      rejected.insert(entity);
    }
  };
  std::ranges::for_each(entities, examine);
  for (int step = 0; !pending.empty() && !result; ++step) {
    // Asked at step 0, 1000, 2000 and so on, so a stop takes effect within 1000 seeds.
    if (step % kStepsBetweenStops == 0 && QOR::StaticData::IsStoppedAt(QOR::CodePositionChamferChain)) {
      result = QOR::ResultTypeAborted;
      break;
    }
    // The seed leaves pending but stays in found, so neighbours that lead back to it do not queue
    // it again.
    const int seed = pending.extract(pending.begin()).value();
    std::ranges::for_each(CollectNeighbourEntities(seed), examine);
    std::ranges::for_each(FindGeometricallyIdentical(seed), examine);
    std::ranges::for_each(FindGeometricOffsets(found.at(seed)), examine);
  }
  if (result) return {};
  Chain candidates;
  for (auto& [entity, chamfer] : found) candidates.push_back(std::move(chamfer));
  return AssembleChainsFromCandidates(std::move(candidates), options.takesTwoSizes);
}

// A corner counts only together with the three chamfers that meet there.
std::optional<ChamferDataUnit> ChamferChainFinder::MakeCandidateChamferForFace(int face, const Options& options,
                                                                               const Thresholds& thresholds,
                                                                               QOR::ResultType& result) {
  const auto identify = [&](const Tags& entities) {
    return chamferFinder_.IdentifyChamfers(entities, options.offsetChamferType, QOR::ChamferIdentifyTypeOwn, {}, false,
                                           result);
  };
  Chain chamfers = identify({face});
  if (result || chamfers.size() != 1) return {};
  const bool isCorner = chamfers.front().chamferType == QOR::ChamferTypeVertex;
  if (isCorner) {
    // The face goes last because own is taken from the back below, which relies on
    // IdentifyChamfers answering in the order asked. A corner 9 on 4, 5 and 6 asks for 4, 5, 6, 9
    // and needs four chamfers back.
    Tags entities = chamfers.front().GetFlatUnders();
    entities.push_back(face);
    chamfers = identify(entities);
    if (result || chamfers.size() != entities.size()) return {};
  }
  const ChamferDataUnit& own = chamfers.back();
  const auto isGood = [&](const auto& chamfer) {
    return ApplyQualityThresholdsToCandidateChamfer(chamfer, thresholds);
  };
  // The size of a corner comes from its unders, which chamfers holds by now: 2, 2, 2 will do, but
  // 2, 2, 3 only if two sizes are taken or the corner is being edited. It matters that there is a
  // common size, not what it is.
  const bool hasRightSizes = options.takesTwoSizes ||
                             GetEqualDistanceChamferSize(MapEqualDistanceChamferSizes(chamfers), own) ||
                             IsBeingEdited(own);
  // For a corner this covers its unders too, so one poor chamfer among them refuses the corner.
  if (!hasRightSizes || !std::ranges::all_of(chamfers, isGood)) return {};
  return own;
}

KernelTagSet ChamferChainFinder::CollectNeighbourEntities(int entity) {
  if (kernel_.EntityIsFace(entity)) return kernel_.FaceGetAdjacentFaceSet(entity);
  const KernelTags edges = kernel_.EdgeGetAdjacentEdges(entity);
  return {edges.begin(), edges.end()};
}

// The other faces of its part on the same plane or cone.
ChamferChainFinder::Tags ChamferChainFinder::FindGeometricallyIdentical(int face) {
  const EntityClass surface = kernel_.EntityGetGeometryClass(face);
  if (!kernel_.EntityIsFace(face) || (surface != EntityClass::Plane && surface != EntityClass::Cone)) return {};
  const QORPart part(&interaction_, face);
  // The index of a part is filled at the first request, from all bodies of the part, and reused
  // without a refresh. Faces added to the model later would be missed.
  const auto [surfaces, isNew] = surfacesOfParts_.try_emplace(part, kernel_);
  if (isNew) {
    for (const QORBody& body : part.GetParentBodies()) {
      const Tags faces = body.GetFaces(BaseOf(interaction_).GetInterfaceVersion());
      std::ranges::for_each(faces, [&](int other) { surfaces->second.Add(other); });
    }
  }
  // The index just proposes faces, and the kernel decides which of them coincide. The face asked
  // about can be among them and is taken out.
  Tags identical = surfaces->second.FindNear(face);
  std::erase_if(identical, [&](int other) { return other == face || !kernel_.EntitiesAreCoincident(face, other); });
  return identical;
}

}  // namespace VOVERAD019
