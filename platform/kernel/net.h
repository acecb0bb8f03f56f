// How the toolkit and the kernel's own operations make and change topology: read a piece of a body as plain values,
// work on them, hand them back once.
#pragma once

#include <cstddef>
#include <span>
#include <utility>
#include <vector>

#include "kernel/geometry/Box.h"
#include "kernel/geometry/Curve.h"
#include "kernel/geometry/Surface.h"
#include "kernel/geometry/Vector.h"

namespace kernel {

[[noreturn]] void RefuseIndex();  // ends a build with assertions

// A list of a net, or of what is known about its items. An index is a bare number, good for one net: who takes it to
// another one that has no such item is refused, as a call with a dead tag is.
template <class Item>
struct NetList : std::vector<Item> {
  using std::vector<Item>::vector;
  const Item& operator[](std::size_t index) const {
    if (index >= this->size()) RefuseIndex();
    return std::vector<Item>::operator[](index);
  }
  Item& operator[](std::size_t index) { return const_cast<Item&>(std::as_const(*this)[index]); }
};

// Indices point into the lists of the net, tags into the model; a tag of 0 is a new entity. Edges and vertices that
// nothing uses any more may stay in the lists: they count as left out. `from` names the old
// entities behind a value: a new piece names what it was split off, a survivor (with its tag) those it swallowed, a
// copy its source in another body.
struct Net {
  struct Vertex {
    int tag = 0;
    Vec3 point;
    bool fixed = false;  // loops or wires outside the net meet here too: may not move
    std::vector<int> from;
  };
  struct Edge {
    int tag = 0;
    CurvePtr curve;
    bool forward = true;  // runs along the curve: the start is at t0, else at t1
    double t0 = 0, t1 = 0;
    int start = -1, end = -1;  // -1 twice: a ring
    bool fixed = false;        // bounds a loop outside the net: may not change
    bool wire = false;         // stands without a face; in a net without faces all do
    std::vector<int> from;
  };
  struct Fin {
    int edge = 0;
    bool forward = true;  // along the edge
  };
  struct Loop {
    int tag = 0;
    std::vector<Fin> fins;  // end to start, the face on the left seen against its normal
    int vertex = -1;        // of a loop without fins
  };
  struct Face {
    int tag = 0;
    SurfacePtr surface;
    bool forward = true;  // the normal is the surface's
    std::vector<Loop> loops;
    bool whole = true;  // false: a neighbour with loops that were not read
    std::vector<int> from;
  };
  int body = 0;       // 0: make a new one
  int type = 0;       // of a new body, a BX::BodyType
  int partition = 0;  // of a new body; 0: the session's current one
  NetList<Vertex> vertices;
  NetList<Edge> edges;
  NetList<Face> faces;    // the asked ones first, in the asked order
  std::vector<int> read;  // every tag that was read; those missing at the end are deleted
};

enum class NetFault {
  None,
  OpenLoop,     // at a face: consecutive fins do not share a vertex
  BadUse,       // at an edge: in a solid without two opposite fins; or something fixed was changed
  OffGeometry,  // at an edge: off its vertices or its faces' surfaces
  Degenerate,   // at an edge without length
  NoArea,       // at a face
  Crossing,     // at an edge that crosses another one of its face
  Piercing,     // at an edge that pierces a face, or beside which its faces lie on each other
  InsideOut,    // at a face whose loops do not enclose it
};

enum class EventKind { Deleted = 1, Merged, Created, Split, Replaced, Modified };

// What became of an entity. A split lists the kept tag first in `after`, a merge the survivor first in `before`.
struct Event {
  EventKind kind;
  std::vector<int> before, after;
  int entityClass = 0;  // of faces, edges or vertices
};

struct NetResult {
  NetFault fault = NetFault::None;
  int at = -1;                // index into the net's faces or edges
  int met = 0;                // the face that was pierced where no edge runs into it
  std::vector<Event> events;  // faces, then edges, then vertices, each ascending by first tag
  explicit operator bool() const { return fault == NetFault::None; }
};

// Which groups take in the copies of their members: all, or those with an attribute of one of the definitions.
struct CopyRule {
  bool allGroups = false;
  std::vector<int> definitions;
};

// The faces with all their loops, and of their neighbours the loops that meet them, if only at a vertex.
Net ReadNet(std::span<const int> faces);
// The faces alone, as copies that make a new sheet beside their body; `from` names what each one copies.
Net ReadCopies(std::span<const int> faces);
// The change has reached these faces: reads them likewise. What the net holds already stays as it is.
void ExtendNet(Net& net, std::span<const int> faces);
// Gives a face new loops from loose fins; further faces are added to the net where the fins enclose several areas.
void Reloop(Net& net, int face, std::span<const Net::Fin> fins);

// The checks of CommitNet for some faces.
NetResult CheckFaces(const Net& net, std::span<const int> faces);
// All or nothing: with a fault the model is unchanged. New tags are written into the net.
NetResult CommitNet(Net& net, const CopyRule& rule = {});

// By the loops of the net and those that were not read; on the boundary counts as in.
bool Contains(const Net& net, int face, const Vec3& point);
// Tags whose boxes meet the given one, ascending. They cost what they find, not the size of the body.
std::vector<int> EdgesNear(int face, const Box& box);
std::vector<int> FacesNear(int body, const Box& box);

}  // namespace kernel
