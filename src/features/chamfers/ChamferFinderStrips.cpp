/*
 * Treats a chamfer that is split into several faces on one surface as a whole. GetPieces gathers
 * those faces and caches them; the rim is then made of the edges that have no piece on their other
 * side, and RecognizeStrip hands it to the same recognition of planes and cones that single faces
 * go through. The other lookups try the face itself first and turn to its pieces only when that is
 * not enough.
 */
#include <algorithm>

#include "adaptors/kernel/BXUtils.h"
#include "common/Lists.h"
#include "features/chamfers/ChamferFinder.h"

namespace VOVERAD019 {

const ChamferFinder::Tags& ChamferFinder::GetPieces(int face) {
  const auto [known, isNew] = pieces_.try_emplace(face, Tags{face});
  Tags& pieces = known->second;
  // The list grows while it is walked, so pieces that touch the face only through other pieces are
  // reached too. Each candidate is compared with the first face, not with the piece beside it, so
  // that small deviations cannot add up along the way.
  for (std::size_t i = 0; isNew && i < pieces.size(); ++i) {
    for (const int next : kernel_.FaceCollectAdjacentFaces(pieces[i])) {
      if (!Contains(pieces, next) && kernel_.EntitiesAllCoincident({face, next})) pieces.push_back(next);
    }
  }
  return pieces;
}

std::optional<ChamferDataUnit> ChamferFinder::RecognizeStrip(int face, QOR::ChamferType sizes) {
  const EntityClass surface = kernel_.EntityGetGeometryClass(face);
  // A face that is its only piece has no other rim than its own.
  if ((surface != EntityClass::Plane && surface != EntityClass::Cone) || GetPieces(face).size() == 1) return {};
  const TagSet rim = GetRimOfPieces(face);
  return surface == EntityClass::Plane ? RecognizePlane(face, rim, sizes) : RecognizeCone(face, rim, sizes);
}

// Without the edges between them.
ChamferFinder::TagSet ChamferFinder::GetRimOfPieces(int face) {
  TagSet rim;
  const Tags& pieces = GetPieces(face);
  for (const int piece : pieces) {
    for (const int edge : kernel_.FaceGetLoopEdges(piece)) {
      if (!Contains(pieces, kernel_.EdgeGetOtherFace(piece, edge))) rim.insert(edge);
    }
  }
  return rim;
}

ChamferFinder::TagSet ChamferFinder::GetRim(int face, TagPair unders) {
  const bool touchesBoth =
      kernel_.FacesGetCommonEdge(face, unders.first) && kernel_.FacesGetCommonEdge(face, unders.second);
  return touchesBoth || GetPieces(face).size() == 1 ? TagSet(kernel_.FaceGetLoopEdges(face)) : GetRimOfPieces(face);
}

int ChamferFinder::GetFaceBeyond(int face, int edge) {
  const Tags sides = kernel_.EdgeGetFaces(edge);
  if (Contains(sides, face)) return kernel_.EdgeGetOtherFace(face, edge);
  // The edge belongs to another piece, so the face beyond is the side that is no piece at all.
  const auto beyond = std::ranges::find_if(sides, [&](int side) { return !Contains(GetPieces(face), side); });
  return beyond == sides.end() ? 0 : *beyond;
}

int ChamferFinder::GetCommonEdge(int chamfer, int under) {
  if (const int edge = kernel_.FacesGetCommonEdge(chamfer, under)) return edge;
  for (const int piece : GetPieces(chamfer)) {
    if (const int edge = kernel_.FacesGetCommonEdge(piece, under)) return edge;
  }
  return 0;
}

}  // namespace VOVERAD019
