// Who stands beside whom.
#pragma once

#include <functional>
#include <ranges>
#include <set>
#include <vector>

#include "kernel/net.h"

namespace kernel {
struct Arc;
struct NetGrowth;
struct NetPlaces;
}  // namespace kernel

namespace toolkit {

using kernel::Net;

// The normal of a face, or of what one is to become, at a place near it, and how far the place lies above it; both
// outwards.
template <class Face>
kernel::Vec3 OutwardAt(const Face& face, const kernel::Vec3& p) {
  return (face.forward ? 1 : -1) * face.surface->Normal(face.surface->Nearest(p));
}
template <class Face>
double HeightOver(const Face& face, const kernel::Vec3& p) {
  return (face.forward ? 1 : -1) * face.surface->Height(p);
}

// On which side of a surface a place lies: 1 where that looks to, -1 behind it. 0 on the surface itself, as exactly as
// places are known.
inline int SideOf(const kernel::Surface& surface, const kernel::Vec3& p) {
  const double height = surface.Height(p);
  return (height > kernel::kLinear) - (height < -kernel::kLinear);
}
template <class Face>
int SideOf(const Face& face, const kernel::Vec3& p) {
  return (face.forward ? 1 : -1) * SideOf(*face.surface, p);
}

// How the outsides of two faces look that lie on one surface. No: they do not.
template <class Face = Net::Face, class Other = Net::Face>
kernel::Facing FacingOf(const Face& a, const Other& b) {
  const kernel::Facing facing = Coincident(*a.surface, *b.surface);
  if (facing == kernel::Facing::No || a.forward == b.forward) return facing;
  return facing == kernel::Facing::Same ? kernel::Facing::Opposed : kernel::Facing::Same;
}

// All that bounds a face, loop by loop.
inline auto FinsRound(const Net::Face& face) {
  return face.loops | std::views::transform(&Net::Loop::fins) | std::views::join;
}

// As the kernel's ReadNet and ExtendNet. They refuse faces and edges without geometry: nothing can follow those.
Net ReadShape(std::span<const int> faces);
void ExtendShape(Net& net, std::span<const int> faces);
kernel::NetGrowth ExtendShape(Net& net, std::span<const int> faces, kernel::NetPlaces& places);

// As the kernel's CheckFaces, of all faces of a net.
kernel::NetResult CheckAll(const Net& net);

struct Around {
  explicit Around(const Net& net);

  // The faces that have an edge's fin along it and against it; -1: none, or its loop was not read.
  struct Sides {
    int left = -1, right = -1;
    int Other(int face) const { return face == left ? right : left; }
    bool operator==(const Sides&) const = default;
  };
  kernel::NetList<Sides> sides;             // by edge
  kernel::NetList<std::vector<int>> edges;  // at each vertex; one that begins and ends there stands once
  kernel::NetList<std::vector<int>> faces;  // at each vertex
};

// Those alone.
kernel::NetList<Around::Sides> SidesOf(const Net& net);

// Which way two faces fold where they meet: a convex edge, with these beside it, runs along that, a concave one against
// it. As long as the sine between them.
kernel::Vec3 FoldAt(const Net& net, const Around::Sides& sides, const kernel::Vec3& p);
// Whether the faces beside an edge go on into each other, or enclose material as those of a block do; seen at its
// middle.
bool IsSmooth(const Net& net, const Around& around, int edge);
bool IsConvex(const Net& net, const Around& around, int edge);

// Faces that hang together with the first ones: over an edge to the next, as long as that belongs to them.
using Belongs = std::function<bool(int edge, int face)>;  // the first come over no edge, -1
std::set<int> ConnectedFaces(const Net& net, const std::vector<Around::Sides>& sides, const std::set<int>& first,
                             const Belongs& belongs);

// In a body: the other faces on the edges of a face, one for each edge that they share.
struct FaceAcross {
  int face, edge;
};
std::vector<FaceAcross> FacesAcross(int face);
// An edge of a body as it runs round a face, with that on its left.
kernel::Arc ArcRound(int face, int edge);

}  // namespace toolkit
