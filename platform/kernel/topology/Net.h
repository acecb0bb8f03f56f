// What the functions of the net share.
#pragma once

#include <optional>

#include "kernel/geometry/Plain.h"
#include "kernel/model/TagNumbers.h"
#include "kernel/net.h"
#include "kernel/topology/Inside.h"
#include "kernel/topology/Walk.h"

namespace kernel {

// Edges of arcs are indices of the net plus one.
Arc ArcOf(const Net& net, const Net::Fin& fin);
Patch PatchOf(const Net& net, int face);
using TagSet = std::shared_ptr<const TagNumbers>;
inline TagSet ReadTags(const Net& net) {
  TagNumbers tags;
  tags.Reserve(net.read.size());
  for (const int tag : net.read) tags.Add(tag);
  return std::make_shared<const TagNumbers>(std::move(tags));
}
// Where a net holds what, by tag: good as long as it only grows by being read. Who asks for more again and again keeps
// it, so that each time costs what is read then.
struct NetPlaces {
  explicit NetPlaces(const Net& net);
  TagNumbers read, vertices, edges, faces;
};
// Places of what was read now, and of what was there and has more round it.
struct NetGrowth {
  std::vector<int> vertices, edges, faces;
};
NetGrowth ExtendNet(Net& net, std::span<const int> faces, NetPlaces& places);

// Of the loops in the net and those that were not read; the latter's edges are named by their negative tags.
Boundary BoundaryOf(const Net& net, int face, const TagSet& read);

// Whether a loop of the net runs as its record does.
bool IsSameLoop(const Model& model, const Net& net, const Net::Face& face, const Net::Loop& loop);

// How a net differs from the model, entity by entity; also what it does not use any more. Worked out once: all checks
// read it, and who writes the net.
struct NetChanges {
  explicit NetChanges(const Net& net);
  enum Fate : char { Same, Grown, Other };  // Grown: an edge still runs along its old curve, and only ends elsewhere
  std::vector<char> vertices;               // new, or another value
  std::vector<Fate> edges;
  std::vector<char> faces;
  std::vector<char> surfaces;  // of faces; the others only changed their boundary
  // How far an edge moved as it is, or a face with all its edges. None for one that changed otherwise, or stands where
  // it stood.
  using Shift = std::optional<Vec3>;
  std::vector<Shift> edgeShifts, faceShifts;
  static bool AreAlike(const Shift& a, const Shift& b) { return a && b && Distance(*a, *b) <= kLinear / 100; }
  std::vector<char> usedVertices, usedEdges;
};

// Whether somebody has said something of it.
inline bool HasLabels(const Entity& entity) { return entity.attributes.first || entity.memberships.first; }

// Splines of a net that are planes, cylinders, lines or the like, as many systems write them.
struct PlainForms {
  enum Whose { New, Unnamed };  // what is no spline in the body yet; all but edges of which somebody has said something
  PlainForms(const Net& net, Whose whose);
  PlainForms() = default;
  explicit operator bool() const { return !faces.empty() || !edges.empty(); }
  void PutInto(Net& net) const;
  // With faces and axes that run along each other, or square, as far as the places on them can tell.
  PlainForms Settled(const Net& net) const;

  std::vector<std::pair<int, PlainSurface>> faces;
  std::vector<std::pair<int, CurvePiece>> edges;
  std::vector<std::pair<int, Vec3>> vertices;

 private:
  void SettlePlaces(const Net& net, const std::vector<PlainSurface>& forms, std::vector<CurvePiece> pieces);
};
// Corners tell where a body lies more exactly than directions with few decimals do, the more so the larger it is. Here
// lines, planes and pipes follow their corners and rims; false when that turns one of them by more than decimals can.
bool FitToCorners(Net& net);
// Whether two are nearly parallel, or meet nearly square: they may have been written with fewer decimals.
bool HasLeaningFaces(const Model& model, std::span<const int> faces, std::span<const int> edges);

NetResult CheckNet(const Net& net, const NetChanges& changes, std::span<const int> faces);
NetResult CheckNet(const Net& net, const NetChanges& changes);  // the faces that differ

inline int StartOf(const Net& net, const Net::Fin& fin) {
  return fin.forward ? net.edges[fin.edge].start : net.edges[fin.edge].end;
}
inline int EndOf(const Net& net, const Net::Fin& fin) { return StartOf(net, {fin.edge, !fin.forward}); }
inline Interval IntervalOf(const Net::Edge& edge) { return {edge.t0, edge.t1}; }

}  // namespace kernel
