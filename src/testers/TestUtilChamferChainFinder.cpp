/*
 * Runs single parts of the chamfer chain search and reads measures that the finder offers only as
 * ranks of a chain. Where a measure needs a chain, a chain of one chamfer is built from the given
 * face or edge, passed to RankChain, and one slot of the merits or the extent is picked out. The
 * slot numbers must agree with the order in which RankChain fills them, so a change of that order
 * has to be followed here.
 */
#include "testers/TestUtilChamferChainFinder.h"

#include "adaptors/kernel/BXUtils.h"
#include "features/SurfaceIndex.h"
#include "features/chamfers/ChamferChainLink.h"
#include "features/chamfers/ChamferChainRanking.h"

namespace VOVERAD019 {
namespace {

// Sets the entity, its type and its unders; the other fields keep their defaults, so measures read
// from such a chamfer should not depend on sizes.
ChamferDataUnit MakeChamfer(ChamferDataUnit::EntityType type, int entity, const std::vector<int>& unders) {
  ChamferDataUnit chamfer;
  chamfer.chamferEntity = entity;
  chamfer.entityType = type;
  chamfer.SetSingleEntityUnders(unders);
  return chamfer;
}

ChamferChainFinder::Chain MakeFaceChain(int face, const std::vector<int>& unders) {
  return {MakeChamfer(ChamferDataUnit::EntityType::Face, face, unders)};
}

// The pair becomes a list of two unders, first before second.
ChamferChainFinder::Chain MakeEdgeChain(int edge, ChamferChainFinder::TagPair unders) {
  return {MakeChamfer(ChamferDataUnit::EntityType::Edge, edge, {unders.first, unders.second})};
}

}  // namespace

ChamferChainFinder::Chain TestUtilChamferChainFinder::TestGetChamfersWithinInputEntities(const Options& options,
                                                                                         const Tags& entities,
                                                                                         TagSet& rejected,
                                                                                         QOR::ResultType& result) {
  // Built once from the options and used for the whole list, so every entity is held to the same
  // limits.
  const Thresholds thresholds(interaction_, options);
  Chain chamfers;
  for (const int entity : entities) {
    // Accepted chamfers keep the order of the input, and an entity listed twice gives two of them.
    // The same result goes into each call.
    if (const auto chamfer = finder_.MakeCandidateChamferForFace(entity, options, thresholds, result)) {
      chamfers.push_back(*chamfer);
    } else {
      // Adds to the caller's set without clearing it, so entries from an earlier call stay.
      rejected.insert(entity);
    }
  }
  return chamfers;
}

ChamferChainFinder::Tags TestUtilChamferChainFinder::TestFindGeometricallyIdentical(int face) {
  return finder_.FindGeometricallyIdentical(face);
}

ChamferChainFinder::Tags TestUtilChamferChainFinder::TestFindCoincidentChamferFaces(const Chain& candidates, int face) {
  // The search needs a link for each candidate and an index of the same faces, so both are filled
  // in one loop.
  Finder::Links links;
  SurfaceIndex surfaces(finder_.kernel_);
  for (const ChamferDataUnit& chamfer : candidates) {
    links.emplace(chamfer.chamferEntity, Finder::ChamferChainLink(finder_.kernel_, chamfer));
    surfaces.Add(chamfer.chamferEntity);
  }
  // The face must belong to one of the candidates: at() throws std::out_of_range for a key that
  // was not put in.
  return finder_.FindCoincidentChamferFaces(links, surfaces, links.at(face));
}

bool TestUtilChamferChainFinder::TestUnderGeomsAreCoincident(const ChamferDataUnit& a, const ChamferDataUnit& b) {
  return finder_.UnderGeomsAreCoincident({finder_.kernel_, a}, {finder_.kernel_, b});
}

void TestUtilChamferChainFinder::TestChamferFaceGetExternalLoopEdges(int face, Tags& edges) {
  // Collected in a set first, then appended. Edges already in the caller's vector are not looked
  // for, so a second call with the same face adds them again.
  const KernelTagSet found = finder_.kernel_.FaceGetLoopEdges(face);
  edges.insert(edges.end(), found.begin(), found.end());
}

bool TestUtilChamferChainFinder::TestThresholdChamferGetEdgeParamLength(const Tags& edges, int curve, double& length) {
  // Starts as true and is passed along for the finder to clear. The length is written in either
  // case, so use it only when the return is true.
  bool arePlaced = true;
  length = finder_.ThresholdChamferGetEdgeParamLength(edges, curve, arePlaced);
  return arePlaced;
}

int TestUtilChamferChainFinder::TestCountPrincipallyAlignedUnders(const Chain& chain) {
  // The -1 keeps an empty chain apart from a chain whose count is 0. An empty chain does not reach
  // RankChain.
  return chain.empty() ? -1 : finder_.RankChain(chain).merits[2];
}

double TestUtilChamferChainFinder::TestMeasureChamferAspectRatio(const Chain& chain) {
  return chain.empty() ? 0 : finder_.RankChain(chain).extent[0];
}

double TestUtilChamferChainFinder::TestMeasureChamferAspectRatio(int face, TagPair unders) {
  // The chain made here has one chamfer, so the answer for an empty chain never applies.
  return TestMeasureChamferAspectRatio(MakeFaceChain(face, {unders.first, unders.second}));
}

double TestUtilChamferChainFinder::TestMeasureFaceArea(int face) {
  // The area is read without naming unders, so the list is empty.
  return finder_.RankChain(MakeFaceChain(face, {})).extent[3];
}

bool TestUtilChamferChainFinder::TestIsConeChamfer(int face) {
  // Merits are numbers; above 0 counts as yes.
  return finder_.RankChain(MakeFaceChain(face, {})).merits[5] > 0;
}

bool TestUtilChamferChainFinder::TestMeasureEqualCantednessProfileEdgeChamfer(int edge) {
  // The edge serves as the chamfer and as both of its unders, because the caller names no others.
  return finder_.RankChain(MakeEdgeChain(edge, {edge, edge})).merits[3] > 0;
}

int TestUtilChamferChainFinder::TestMeasurePrincipallyAlignedProfileEdgeUnders(TagPair unders) {
  // The first under also stands as the chamfer's own entity, since the caller gives only the pair.
  // Slot 2 is the one that the count for a whole chain reads.
  return finder_.RankChain(MakeEdgeChain(unders.first, unders)).merits[2];
}

bool TestUtilChamferChainFinder::TestMeasureUnderEdgesAt90Degrees(TagPair unders) {
  return finder_.RankChain(MakeEdgeChain(unders.first, unders)).merits[4] > 0;
}

}  // namespace VOVERAD019
