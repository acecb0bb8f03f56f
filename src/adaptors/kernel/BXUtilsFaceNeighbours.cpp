/*
 * Finds which faces, edges and vertices lie next to one face, are shared by two faces, or surround
 * a list of faces. Nearly all of it rests on walking a face's edges and asking each edge for its
 * faces; the set and sorted variants, the enclosed and outside queries and the common neighbours
 * build on that walk. Neighbours that touch only at a vertex need the vertex walk or the kernel's
 * own adjacency query. Nothing is cached, so each call reflects the model as it stands.
 */
#include <algorithm>

#include "adaptors/kernel/BXUtils.h"
#include "adaptors/kernel/KernelAsk.h"
#include "geometry/Tolerances.h"

namespace VOVERAD019 {

// Of one face.

KernelTag BXUtils::EdgeGetOtherFace(KernelTag face, KernelTag edge) {
  // The first face that differs wins, so on an edge with three or more faces the answer depends on
  // their order. An edge that knows only the given face yields 0.
  for (const KernelTag other : EdgeGetFaces(edge)) {
    if (other != face) return other;
  }
  return 0;
}

KernelTag BXUtils::EdgeGetFaceOtherThan(KernelTag face, KernelTag edge) { return EdgeGetOtherFace(face, edge); }

// Neighbours are gathered edge by edge without removing repeats, so a face met across two edges
// can be listed twice; callers that need each one once go through FaceGetAdjacentFaceSet. Each
// edge also reports the face itself, hence the erase.
KernelTags BXUtils::FaceGetAdjacentFaces(KernelTag face) {
  KernelTags adjacent;
  for (const KernelTag edge : FaceGetEdges(face)) Append(adjacent, EdgeGetFaces(edge));
  std::erase(adjacent, face);
  return adjacent;
}

KernelTagSet BXUtils::FaceGetAdjacentFaceSet(KernelTag face) {
  const KernelTags adjacent = FaceGetAdjacentFaces(face);
  return {adjacent.begin(), adjacent.end()};
}

KernelTags BXUtils::FaceGetAdjacentFacesSorted(KernelTag face) {
  const KernelTagSet adjacent = FaceGetAdjacentFaceSet(face);
  return {adjacent.begin(), adjacent.end()};
}

KernelTagSet BXUtils::FaceCollectAdjacentFaces(KernelTag face) { return FaceGetAdjacentFaceSet(face); }

KernelTagSet BXUtils::FaceGetVertexNeighbourFaces(KernelTag face) {
  KernelTagSet faces;
  for (const KernelTag vertex : FaceGetVertices(face)) {
    for (const KernelTag neighbour : VertexGetFaces(vertex)) {
      if (neighbour != face) faces.insert(neighbour);
    }
  }
  return faces;
}

KernelTags BXUtils::FaceGetAdjacentFacesKernel(KernelTag face, bool allFaces) {
  KernelArray<int> answer;
  BX_FACE_ask_faces_adjacent(1, &face, nullptr, &answer.count, &answer.array);
  KernelTags faces = answer.ToVector();
  // With allFaces false, the faces reached across an edge are taken out, leaving those the kernel
  // calls adjacent though they share no edge with this face.
  if (!allFaces) {
    const KernelTagSet acrossEdges = FaceGetAdjacentFaceSet(face);
    std::erase_if(faces, [&](KernelTag f) { return acrossEdges.contains(f); });
  }
  return faces;
}

KernelTags BXUtils::FaceGetOuterLoopNeighbourFaces(KernelTag face) {
  KernelTags neighbours;
  KernelTag loop = 0;
  // The search can succeed and still give loop 0, so both are checked before the loop's edges are
  // asked.
  if (!FaceFindOuterLoop(face, loop) || loop == 0) return neighbours;
  for (const KernelTag edge : LoopGetEdges(loop)) {
    if (const KernelTag other = EdgeGetOtherFace(face, edge)) neighbours.push_back(other);
  }
  return neighbours;
}

KernelTags BXUtils::FaceGetSmoothlyAdjacentFaces(KernelTag face, bool analyticOnly) {
  KernelTags faces;
  for (const KernelTag edge : FaceGetEdges(face)) {
    if (EdgeIsSmooth(edge, AngularTolerance)) Append(faces, EdgeGetFaces(edge));
  }
  // Each smooth edge brings in both its sides, so the face itself has to be filtered out here
  // along with the non-analytic ones.
  std::erase_if(faces, [&](KernelTag f) { return f == face || (analyticOnly && !EntityIsAnalyticSurface(f)); });
  return faces;
}

// Of two faces.

KernelTags BXUtils::FacesGetCommonEdges(KernelTag first, KernelTag second) {
  return AskList(BX_FACE_find_edges_common, first, second);
}

KernelTag BXUtils::FacesGetCommonEdge(KernelTag first, KernelTag second) {
  const KernelTags edges = FacesGetCommonEdges(first, second);
  return edges.empty() ? 0 : edges.front();
}

bool BXUtils::FacesAreAdjacent(KernelTag first, KernelTag second) {
  // Comparing bodies first spares the search for a common edge when the faces belong to different
  // bodies.
  return EntityGetOwningBody(first) == EntityGetOwningBody(second) && FacesGetCommonEdge(first, second);
}

bool BXUtils::FacesMeetSmoothly(KernelTag first, KernelTag second) {
  const KernelTag edge = FacesGetCommonEdge(first, second);
  return edge && EdgeIsSmooth(edge, AngularTolerance);
}

KernelTags BXUtils::FacesGetCommonVertices(KernelTag first, KernelTag second) {
  // The first face's vertices are asked, for the second may be a plate with a thousand pockets.
  KernelTags common = FaceGetVertices(first);
  std::erase_if(common, [&](KernelTag vertex) { return !Contains(VertexGetFaces(vertex), second); });
  // Sorting makes the result independent of the kernel's order: common vertices 31 and 12 come
  // back as 12, 31, and FacesGetCommonVertex then returns 12.
  std::ranges::sort(common);
  return common;
}

KernelTag BXUtils::FacesGetCommonVertex(KernelTag first, KernelTag second) {
  const KernelTags common = FacesGetCommonVertices(first, second);
  return common.empty() ? 0 : common.front();
}

bool BXUtils::FacesShareNonRedundantVertex(KernelTag first, KernelTag second) {
  const KernelTags others = FaceGetNonRedundantVertices(second);
  return std::ranges::any_of(FaceGetNonRedundantVertices(first), [&](KernelTag v) { return Contains(others, v); });
}

// Of a list of faces.

KernelTags BXUtils::FacesGetBoundaryFaces(const KernelTags& faces) {
  const KernelTags enclosed = FacesGetEnclosedFaces(faces);
  const KernelTagSet inner(enclosed.begin(), enclosed.end());
  KernelTags boundary = faces;
  std::erase_if(boundary, [&](KernelTag face) { return inner.contains(face); });
  return boundary;
}

// A face is enclosed when none of its neighbours across edges is missing from the list. An open
// edge has no neighbour to miss, so a sheet's rim face counts as enclosed if its other neighbours
// are given. FacesGetBoundaryFaces returns the complement.
KernelTags BXUtils::FacesGetEnclosedFaces(const KernelTags& faces) {
  const KernelTagSet given(faces.begin(), faces.end());
  KernelTags enclosed = faces;
  std::erase_if(enclosed, [&](KernelTag face) {
    return std::ranges::any_of(FaceGetAdjacentFaces(face), [&](KernelTag f) { return !given.contains(f); });
  });
  return enclosed;
}

KernelTags BXUtils::FacesGetOutsideNeighbours(const KernelTags& faces) {
  // Seeding the set with the given faces rejects them as neighbours, and the same insert test lets
  // each outside face through once, in the order first met.
  KernelTagSet seen(faces.begin(), faces.end());
  KernelTags outside;
  for (const KernelTag face : faces) {
    for (const KernelTag adjacent : FaceGetAdjacentFaces(face)) {
      if (seen.insert(adjacent).second) outside.push_back(adjacent);
    }
  }
  return outside;
}

// Intersects the neighbour sets and stops early once nothing is left. A given face can't appear in
// the result, since it is missing from its own neighbours.
KernelTags BXUtils::FacesGetCommonNeighbours(const KernelTags& faces) {
  if (faces.empty()) return {};
  KernelTags common = FaceGetAdjacentFacesSorted(faces.front());
  for (size_t i = 1; i < faces.size() && !common.empty(); ++i) {
    const KernelTagSet adjacent = FaceGetAdjacentFaceSet(faces[i]);
    std::erase_if(common, [&](KernelTag face) { return !adjacent.contains(face); });
  }
  return common;
}

void BXUtils::FacesGetBoundaryAndInteriorEdges(const KernelTags& faces, KernelTagSet& boundary,
                                               KernelTagSet& interior) {
  boundary.clear();
  interior.clear();
  const KernelTagSet given(faces.begin(), faces.end());
  KernelTagSet edges;
  for (const KernelTag face : faces) {
    for (const KernelTag edge : FaceGetEdges(face)) edges.insert(edge);
  }
  for (const KernelTag edge : edges) {
    const KernelTags onEdge = EdgeGetFaces(edge);
    // An edge with a single face is put in the boundary although that face is given. For two given
    // faces A and B, the edge between them is interior, while one shared by B and an outside face
    // C is boundary.
    const bool leadsOut =
        onEdge.size() == 1 || std::ranges::any_of(onEdge, [&](KernelTag face) { return !given.contains(face); });
    (leadsOut ? boundary : interior).insert(edge);
  }
}

}  // namespace VOVERAD019
