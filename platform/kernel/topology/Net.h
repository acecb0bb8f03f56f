// What the functions of the net share.
#pragma once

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
// Of the loops in the net and those that were not read; the latter's edges are named by their negative tags.
Boundary BoundaryOf(const Net& net, int face, const TagSet& read);

// Whether two curves or surfaces agree point by point in their parameters: nothing to write, nothing to report.
bool SameValue(const Curve& a, const Curve& b, const Interval& within);
bool SameValue(const Surface& a, const Surface& b, const Vec3& near);

// How a net differs from the model, entity by entity; also what it does not use any more.
struct NetChanges {
  explicit NetChanges(const Net& net);
  enum Fate : char { Same, Grown, Other };  // Grown: an edge still runs along its old curve, and only ends elsewhere
  std::vector<char> vertices;               // new, or another value
  std::vector<Fate> edges;
  std::vector<char> faces;
  std::vector<char> surfaces;  // of faces; the others only changed their boundary
  std::vector<char> usedVertices, usedEdges;
};

NetResult CheckNet(const Net& net, const NetChanges& changes, std::span<const int> faces);

inline int StartOf(const Net& net, const Net::Fin& fin) {
  return fin.forward ? net.edges[fin.edge].start : net.edges[fin.edge].end;
}
inline int EndOf(const Net& net, const Net::Fin& fin) { return StartOf(net, {fin.edge, !fin.forward}); }

}  // namespace kernel
