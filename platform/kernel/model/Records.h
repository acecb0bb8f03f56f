// The records of the model. Entities name each other by tags and lie in lists that run through the records
// themselves, so a record has a fixed size and is saved by copying it.
#pragma once

#include <cstddef>
#include <cstdint>
#include <memory>
#include <string>
#include <utility>
#include <variant>
#include <vector>

#include "kernel/bx_tokens.h"
#include "kernel/geometry/Curve.h"
#include "kernel/geometry/Surface.h"
#include "kernel/geometry/Transform.h"

namespace kernel {

// The neighbours of an item in its list, and the ends of the list at its owner; 0 is none.
struct Links {
  int previous = 0, next = 0;
};
struct List {
  int first = 0, last = 0;
};

struct Entity {
  std::uint64_t revision = 0;  // from a clock of the session; renewed when the entity counts as modified
  int partition = 0;
  int body = 0;   // the body it lies in, a body in itself; 0 for orphans
  int ident = 0;  // unique in the body among its own sort; 0 for bodies and orphans
  List attributes;
  List memberships;  // in order of joining
};

struct Body : Entity {
  int type = 0;  // BX::BodyType
  List regions, faces, edges, vertices, geometry, groups;
  int nextIdent = 1;
  std::uint64_t version = 0;  // renewed by every change of anything in the body; a roll brings it back with the rest
};

struct Region : Entity {
  bool solid = false;
  List shells;
  Links inBody;
};

struct Shell : Entity {
  int region = 0;
  Links inRegion;
};

struct Face : Entity {
  int surface = 0;
  bool forward = true;  // the normal is the surface's
  List loops;
  int shells[2] = {};  // in front of the face, into which its normal points, and behind it
  Links inBody, onGeometry;
};

struct Loop : Entity {
  int face = 0;
  int firstFin = 0;  // 0: a lone vertex
  int vertex = 0;    // of a loop without fins
  Links inFace;
};

struct Fin : Entity {
  int loop = 0;
  int edge = 0;
  bool forward = true;  // along the edge
  Links inLoop;         // a ring
  int nextOnEdge = 0;
};

// One of the two ends of an edge, as the vertex there lists them: the edge's tag, negative for its far end.
using EdgeEnd = int;

struct Edge : Entity {
  int curve = 0;        // may be missing
  bool forward = true;  // runs along the curve, from t0; else from t1
  double t0 = 0, t1 = 0;
  double precision = 0;  // 0: exact
  struct End {
    int vertex = 0;
    EdgeEnd previous = 0, next = 0;
  } ends[2];  // start and end; a ring has no vertex
  int firstFin = 0;
  int shell = 0;  // of an edge without fins
  Links inBody, onGeometry;
};

struct Vertex : Entity {
  int point = 0;
  EdgeEnd firstEnd = 0, lastEnd = 0;
  double precision = 0;
  int shell = 0;  // of a vertex without edges
  Links inBody;
};

using GeometryValue = std::variant<Vec3, CurvePtr, SurfacePtr>;

// A point, curve or surface. Faces or edges of one body may share it.
struct Geometry : Entity {
  GeometryValue value;
  List users;    // faces, edges, or the one vertex
  Links inBody;  // among the body's geometry without users
};

struct TransformItem : Entity {
  std::shared_ptr<const Transform> value;
};

// Lets the application find an address by a tag.
struct AppItem : Entity {
  void* pointer = nullptr;
};

struct Group : Entity {
  int type = 0;  // a class number; 1000 for any
  List members;  // memberships, in the order given
  Links inBody;
};

// One entity in one group; lies in the lists of both.
struct Membership : Entity {
  int group = 0, entity = 0;
  int label = 0;
  Links inGroup, atEntity;
};

using Pointers = std::vector<void*>;
using FieldValue = std::variant<std::monostate, std::vector<int>, std::vector<double>, std::string, Pointers>;
using Fields = std::vector<std::shared_ptr<const FieldValue>>;

struct Attribute : Entity {
  int definition = 0;
  int owner = 0;
  std::shared_ptr<const Fields> fields;
  Links atOwner;
};

// Empty stands for a tag that names nothing.
using Record = std::variant<std::monostate, Body, Region, Shell, Face, Loop, Fin, Edge, Vertex, Geometry, TransformItem,
                            AppItem, Group, Membership, Attribute>;

inline bool IsEmpty(const Record& record) { return record.index() == 0; }
const Entity* HeadOf(const Record& record);  // null for an empty one
inline Entity* HeadOf(Record& record) { return const_cast<Entity*>(HeadOf(std::as_const(record))); }

// The leaf class of a record as the outside names it: BX_CLASS_...
int ClassOf(const Record& record);

}  // namespace kernel
