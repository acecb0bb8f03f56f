/*
 * Reads bodies into nets and works out which faces lie beside the edges and vertices of a net.
 * SidesOf fills a table by edge, Around adds lists by vertex, and the tests of edges and the walk
 * over connected faces look things up there. These tables do not follow later changes of the net
 * and have to be made anew after one. FacesAcross and ArcRound use no net but ask the kernel's
 * model, so their numbers are those of the body.
 */
#include "toolkit/change/reading/Around.h"

#include <algorithm>
#include <numeric>
#include <ranges>

#include "kernel/topology/Net.h"
#include "toolkit/change/reading/Objection.h"

namespace toolkit {

namespace {

// From the first new face and edge on.
void RequireGeometry(const Net& net, std::size_t face, std::size_t edge) {
  const bool isWhole =
      std::ranges::all_of(net.faces | std::views::drop(face), [](const auto& f) { return f.surface != nullptr; }) &&
      std::ranges::all_of(net.edges | std::views::drop(edge), [](const auto& e) { return e.curve != nullptr; });
  Require(isWhole, KYM::Error::CannotRebuild, "a face or an edge beside the change has no geometry");
}

}  // namespace

Net ReadShape(std::span<const int> faces) {
  Net net = kernel::ReadNet(faces);
  RequireGeometry(net, 0, 0);
  return net;
}

void ExtendShape(Net& net, std::span<const int> faces) {
  // Counted before the net grows, so that only what is added gets checked.
  const std::size_t face = net.faces.size(), edge = net.edges.size();
  ExtendNet(net, faces);
  RequireGeometry(net, face, edge);
}

kernel::NetGrowth ExtendShape(Net& net, std::span<const int> faces, kernel::NetPlaces& places) {
  const std::size_t face = net.faces.size(), edge = net.edges.size();
  kernel::NetGrowth growth = ExtendNet(net, faces, places);
  RequireGeometry(net, face, edge);
  return growth;
}

kernel::NetResult CheckAll(const Net& net) {
  std::vector<int> faces(net.faces.size());
  std::iota(faces.begin(), faces.end(), 0);
  return CheckFaces(net, faces);
}

kernel::NetList<Around::Sides> SidesOf(const Net& net) {
  kernel::NetList<Around::Sides> sides(net.edges.size());
  // A seam that one face uses both ways gets that face on both sides, and Other then returns the
  // face itself. An edge in no loop keeps -1 twice.
  for (std::size_t i = 0; i < net.faces.size(); ++i)
    for (const Net::Loop& loop : net.faces[i].loops)
      for (const Net::Fin& fin : loop.fins)
        (fin.forward ? sides[fin.edge].left : sides[fin.edge].right) = static_cast<int>(i);
  return sides;
}

Around::Around(const Net& net) : sides(SidesOf(net)), edges(net.vertices.size()), faces(net.vertices.size()) {
  const auto add = [](std::vector<int>& list, int item) {
    constexpr std::size_t kFew = 4;
    if (list.empty()) list.reserve(kFew);
    // The search keeps entries single: two edges of a face that meet at a vertex would otherwise
    // list the face there twice.
    if (std::find(list.begin(), list.end(), item) == list.end()) list.push_back(item);
  };
  for (std::size_t i = 0; i < net.faces.size(); ++i) {
    const int face = static_cast<int>(i);
    for (const Net::Loop& loop : net.faces[i].loops) {
      // A loop may be a mere vertex without fins; its face would be missed if only edges were
      // followed.
      if (loop.vertex >= 0) add(faces[loop.vertex], face);
      for (const Net::Fin& fin : loop.fins)
        for (const int vertex : {net.edges[fin.edge].start, net.edges[fin.edge].end}) {
          // A closed ring has no vertices and -1 at both ends, which must not be used as an index.
          if (vertex < 0) continue;
          add(edges[vertex], fin.edge);
          add(faces[vertex], face);
        }
    }
  }
}

kernel::Vec3 FoldAt(const Net& net, const Around::Sides& sides, const kernel::Vec3& p) {
  return Cross(OutwardAt(net.faces[sides.left], p), OutwardAt(net.faces[sides.right], p));
}

bool IsSmooth(const Net& net, const Around& around, int index) {
  const auto [left, right] = around.sides[index];
  if (left < 0 || right < 0) return false;
  const Net::Edge& edge = net.edges[index];
  const kernel::Vec3 middle = edge.curve->Point(IntervalOf(edge).Middle());
  return AreSmoothAt(middle, net.faces[left], net.faces[right]);
}

bool IsConvex(const Net& net, const Around& around, int index) {
  const auto [left, right] = around.sides[index];
  if (left < 0 || right < 0) return false;
  const Net::Edge& edge = net.edges[index];
  const double t = IntervalOf(edge).Middle();
  // The tangent follows the curve, so it is turned round where the edge runs against that.
  const kernel::Vec3 p = edge.curve->Point(t), along = (edge.forward ? 1 : -1) * edge.curve->Tangent(t);
  // With the left face looking along (0, 0, 1) and the right one along (1, 0, 0) the fold is (0,
  // 1, 0); an edge that runs along +y gives 1 and is convex, one along -y gives -1. Where both
  // normals agree the fold is about zero and its sign tells nothing.
  return Dot(FoldAt(net, around.sides[index], p), along) > 0;
}

std::set<int> ConnectedFaces(const Net& net, const std::vector<Around::Sides>& sides, const std::set<int>& first,
                             const Belongs& belongs) {
  std::set<int> connected;
  std::vector<std::pair<int, int>> next;  // edge and face
  for (const int face : first) next.push_back({-1, face});
  while (!next.empty()) {
    const auto [from, face] = next.back();
    next.pop_back();
    // A refused face is not remembered, so it can still be reached over another edge that belongs.
    // The first faces are put to the same question.
    if (face < 0 || connected.contains(face) || !belongs(from, face)) continue;
    connected.insert(face);
    for (const Net::Loop& loop : net.faces[face].loops)
      for (const Net::Fin& fin : loop.fins) next.push_back({fin.edge, sides[fin.edge].Other(face)});
  }
  return connected;
}

std::vector<FaceAcross> FacesAcross(int face) {
  const kernel::Model& model = kernel::TheModel();
  std::vector<FaceAcross> across;
  for (const int loop : kernel::Items(model, kernel::kLoops, model.Get<kernel::Face>(face)))
    for (const int fin : FinsIn(model, model.Get<kernel::Loop>(loop))) {
      const int edge = model.Get<kernel::Fin>(fin).edge;
      // A seam adds nothing for the face itself, and an open edge has no other face to add.
      for (const int side : FinsOn(model, model.Get<kernel::Edge>(edge)))
        if (const int other = FaceOf(model, model.Get<kernel::Fin>(side)); other != face)
          across.push_back({other, edge});
    }
  return across;
}

kernel::Arc ArcRound(int face, int edge) {
  const kernel::Model& model = kernel::TheModel();
  // Stays true if the face has no fin on this edge; the arc then runs as the edge does.
  bool isAlong = true;
  for (const int fin : FinsOn(model, model.Get<kernel::Edge>(edge)))
    if (FaceOf(model, model.Get<kernel::Fin>(fin)) == face) isAlong = model.Get<kernel::Fin>(fin).forward;
  return ArcOf(model, edge, isAlong);
}

}  // namespace toolkit
