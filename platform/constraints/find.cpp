/*
 * Finds geometric relations that already hold between faces and edges, such as coplanar, coaxial
 * or tangent, and hands each to the caller's found_relationship. Finder::Find turns the pointers
 * it is given into candidates with shapes and kinds, drops those no enabled relation asks about,
 * and looks for partners by direction and offset before any exact test. Comparison then decides
 * which relations to try for a pair, and Tests measures them within the linear and angular
 * tolerances of the search. Whether a round face closes is asked late, once the geometry holds,
 * and kept per face for that search. What was read to compare with is kept in the Finder between
 * searches and used again while faces, surface revisions, places and tolerances are the same.
 */
#include "constraints/find.h"

#include <algorithm>
#include <array>
#include <bitset>
#include <cmath>
#include <functional>
#include <map>
#include <numbers>
#include <optional>
#include <set>
#include <span>
#include <utility>

#include "constraints/figures.h"
#include "constraints/residual.h"
#include "constraints/system.h"
#include "kernel/bx.h"
#include "kernel/model/Lists.h"
#include "kernel/model/Model.h"
#include "kernel/model/TagNumbers.h"
#include "kernel/operations/Redundant.h"

namespace QS3X160000 {
namespace {

using Kind = Finder::Kind;
using Option = Finder::Option;
using G = QS3X_QSN3_g_type;
using D = QS3X_QSN3_d_type;
using Pointer = QS3X_JXM_pointer_s;

// An array that the kernel hands out.
std::vector<int> Take(int error, int count, int* array) {
  // The array is copied before it is freed, and freed even when the call reports an error. The
  // caller gets an empty list on failure and owns nothing of the kernel's.
  std::vector<int> taken;
  if (error == 0 && array) taken.assign(array, array + count);
  if (array) BX_MEMORY_free(array);
  return taken;
}

std::vector<int> AskAll(int (*ask)(int, int*, int**), int entity) {
  int count = 0, *array = nullptr;
  // The call has a statement of its own because the order in which arguments are evaluated is not
  // fixed: inside the call of Take, count and array could be read before the kernel has filled
  // them.
  const int error = ask(entity, &count, &array);
  return Take(error, count, array);
}

// Gives 0 when the kernel cannot tell, and callers compare with a named class or fall to a
// default, so such an entity is handled like one of a class that does not matter to them.
int ClassOf(int entity) {
  int cls = 0;
  return BX_ENTITY_ask_class(entity, &cls) == 0 ? cls : 0;
}

// The same entity in two instances counts as two, so both parts belong to the order. Entity goes
// first, the instance decides among equals.
struct PointerLess {
  bool operator()(const Pointer& a, const Pointer& b) const {
    return std::pair(a.entity, a.pointer) < std::pair(b.entity, b.pointer);
  }
};
using PointerSet = std::set<Pointer, PointerLess>;

// Bodies give way to their faces.
std::vector<Pointer> FacesOf(std::span<const Pointer> pointers) {
  // Each face takes over the instance of its body, so that it can be placed later. What is not a
  // body passes as it is, edges included, and a body whose faces cannot be asked for adds nothing.
  std::vector<Pointer> faces;
  for (const Pointer& pointer : pointers) {
    if (ClassOf(pointer.entity) != BX_CLASS_body) {
      faces.push_back(pointer);
      continue;
    }
    for (const int face : AskAll(BX_BODY_ask_faces, pointer.entity)) faces.push_back({face, pointer.pointer});
  }
  return faces;
}

// A configure asks thousands of times, and each time it has looked at one more. Most stand in no instance.
class KnownPointers {
 public:
  // The split by instance must be the same here and in Contains: an entity without an instance is
  // looked up by its tag alone, one with an instance by the pair. The same face in an instance is
  // therefore not known just because its bare tag is.
  void Add(const std::vector<Pointer>& pointers) {
    for (const Pointer& pointer : pointers)
      if (pointer.pointer) {
        placed_.insert(pointer);
      } else {
        tags_.Add(pointer.entity);
      }
  }
  bool Contains(const Pointer& pointer) const {
    return pointer.pointer ? placed_.contains(pointer) : tags_.contains(pointer.entity);
  }

 private:
  kernel::TagNumbers tags_;
  PointerSet placed_;
};

// The faces that carry on smoothly beyond an edge of the face.
std::set<int> SmoothNeighboursOf(int face, double angular) {
  std::set<int> neighbours;
  if (ClassOf(face) != BX_CLASS_face) return neighbours;
  for (const int edge : AskAll(BX_FACE_ask_edges, face)) {
    BX_LOGICAL_t isSmooth = 0;
    // An edge for which the question fails is passed over like a sharp one.
    if (BX_EDGE_is_smooth(edge, angular, &isSmooth) != 0 || !isSmooth) continue;
    for (const int other : AskAll(BX_EDGE_ask_faces, edge)) neighbours.insert(other);
  }
  // The faces asked of an edge include the face we came from, which is no neighbour of itself.
  neighbours.erase(face);
  return neighbours;
}

Vec VectorOf(const BX_VECTOR_s& a) { return {a.coord[0], a.coord[1], a.coord[2]}; }

// Completes the frame with y = z x x, so it is right-handed: z (0,0,1) and x (1,0,0) give y
// (0,1,0). What a and b mean depends on the type: a radius for cylinders, spheres and circles,
// half angle and radius for cones, major and minor radius for tori. AreSimilar and the distance
// tests count on that.
Shape Placed(G type, const BX_BASIS_s& basis, double a = 0, double b = 0) {
  const Vec z = VectorOf(basis.axis), x = VectorOf(basis.refDirection);
  return {type, VectorOf(basis.location), x, Cross(z, x), z, a, b};
}

// Of a surface or a curve; none when it is not analytic.
std::optional<Shape> GeometryOf(int geometry) {
  // A failed question gives none as well, and Reader then leaves the entity out rather than
  // compare a shape that was not filled.
  switch (ClassOf(geometry)) {
    case BX_CLASS_plane: {
      BX_PLANE_sf_s plane;
      if (BX_PLANE_ask(geometry, &plane) != 0) return {};
      return Placed(G::Plane, plane.basis);
    }
    case BX_CLASS_cyl: {
      BX_CYL_sf_s cylinder;
      if (BX_CYL_ask(geometry, &cylinder) != 0) return {};
      return Placed(G::Cylinder, cylinder.basis, cylinder.radius);
    }
    case BX_CLASS_cone: {
      BX_CONE_sf_s cone;
      if (BX_CONE_ask(geometry, &cone) != 0) return {};
      return Placed(G::Cone, cone.basis, cone.halfAngle, cone.radius);
    }
    case BX_CLASS_sphere: {
      BX_SPHERE_sf_s sphere;
      if (BX_SPHERE_ask(geometry, &sphere) != 0) return {};
      return Placed(G::Sphere, sphere.basis, sphere.radius);
    }
    case BX_CLASS_torus: {
      BX_TORUS_sf_s torus;
      if (BX_TORUS_ask(geometry, &torus) != 0) return {};
      // The major radius is taken without its sign, so that tori are compared by size alone.
      return Placed(G::Torus, torus.basis, std::abs(torus.majorRadius), torus.minorRadius);
    }
    case BX_CLASS_line: {
      BX_LINE_sf_s line;
      if (BX_LINE_ask(geometry, &line) != 0) return {};
      // A line brings no reference direction, so the x and y of its frame are made up from the
      // direction and carry no meaning of their own.
      const Rotation frame = FrameOf(VectorOf(line.direction));
      return Shape{G::Line, VectorOf(line.position), frame.x, frame.y, frame.z};
    }
    case BX_CLASS_circle: {
      BX_CIRCLE_sf_s circle;
      if (BX_CIRCLE_ask(geometry, &circle) != 0) return {};
      return Placed(G::Circle, circle.basis, circle.radius);
    }
    default:
      return {};
  }
}

// Whether a cylinder or cone closes with others on its surface: other systems write a bore in halves.
bool ClosesWithOthers(int face) {
  std::vector<int> pieces{face};
  // The list grows while it is walked, so this goes by index: an iterator would not survive the
  // push_back. Each face is added once, which ends the walk.
  for (size_t i = 0; i < pieces.size(); ++i) {
    for (const int edge : AskAll(BX_FACE_ask_edges, pieces[i])) {
      // The walk crosses straight edges that the kernel calls redundant, and no others. That keeps
      // it from leaving the bore over an edge that really bounds it.
      int curve = 0;
      if (BX_EDGE_ask_curve(edge, &curve) != 0 || ClassOf(curve) != BX_CLASS_line || !kernel::IsRedundantEdge(edge))
        continue;
      for (const int side : AskAll(BX_EDGE_ask_faces, edge)) {
        if (!std::ranges::count(pieces, side)) pieces.push_back(side);
      }
    }
  }
  double around = 0;
  for (const int piece : pieces) {
    BX_UVBOX_s box;
    // A face alone does not close with others, so a single piece fails here. A range that cannot
    // be asked for makes the whole answer no, since the sum would lack a part.
    if (pieces.size() < 2 || BX_FACE_find_uvbox(piece, &box) != 0) return false;
    around += box.uHigh - box.uLow;
  }
  // Two halves of a bore sum to pi + pi and pass; a half and a quarter reach 1.5 pi and do not.
  // The small allowance takes up rounding in the ranges, which could leave a full turn just short.
  return around > 2 * std::numbers::pi - kAlike;
}

// Round faces are of one kind when they close and of another when they do not. Which it is costs more than all other
// questions: until that matters, the closed kind stands for both.
Kind OpenKindOf(Kind closed) {
  using enum Kind;
  // A kind that comes back unchanged has no open counterpart. FindKinds relies on that to skip the
  // question to the kernel.
  switch (closed) {
    case CylinderFull:
      return CylinderPartial;
    case ConeFull:
      return ConePartial;
    case SphereFull:
      return SpherePartial;
    case TorusMajorFull:
      return TorusMajorPartial;
    case TorusMinorFull:
      return TorusMinorPartial;
    default:
      return closed;
  }
}

// Round faces are given their closed kinds here, which stand for the open ones until FindKinds
// settles it. A torus gets two, one for each way round. A type without a kind yields an empty
// list, and such a candidate is not sought.
std::vector<Kind> KindsOf(G type) {
  using enum Kind;
  switch (type) {
    case G::Plane:
      return {Plane};
    case G::Cylinder:
      return {CylinderFull};
    case G::Cone:
      return {ConeFull};
    case G::Sphere:
      return {SphereFull};
    case G::Torus:
      return {TorusMajorFull, TorusMinorFull};
    case G::Line:
      return {LinearEdge};
    case G::Circle:
      return {CircularEdge};
    default:
      return {};
  }
}

// An entity with its shape, and the kinds as which it counts.
struct Candidate {
  Pointer pointer;
  // Null when the caller has no node for the entity; the shape then comes from the kernel.
  QS3X_g_node* node = nullptr;
  Shape shape;
  std::vector<Kind> kinds;
};

// Of none: it leaves things where they are.
void AskTransform(void* instance, const QS3X_JXM_frustum_functions& ask, double (&m)[4][4]) {
  // The identity is written first, so the matrix is usable when there is no instance or no
  // function to ask.
  for (int i = 0; i < 4; ++i)
    for (int j = 0; j < 4; ++j) m[i][j] = i == j;
  if (instance && ask.transform_of_instance) ask.transform_of_instance(instance, m);
}

// Turns pointers into candidates. It holds references to the system and the functions, which must
// outlive it; Find keeps one for the length of a search.
class Reader {
 public:
  Reader(System& system, const QS3X_JXM_frustum_functions& ask) : system_(system), ask_(ask) {}

  std::vector<Candidate> Read(std::span<const Pointer> pointers) const {
    std::vector<Candidate> candidates;
    for (const Pointer& pointer : FacesOf(pointers)) Add(pointer, candidates);
    return candidates;
  }

 private:
  void Add(const Pointer& pointer, std::vector<Candidate>& candidates) const {
    Candidate candidate{pointer};
    const int cls = ClassOf(pointer.entity);
    // The caller's own node goes before the kernel's geometry. Its shape is used as the system
    // gives it and is not placed again, whereas a shape read from the kernel is moved into its
    // instance below.
    if (ask_.g_for_entity) candidate.node = ask_.g_for_entity(pointer.entity, pointer.pointer);
    if (candidate.node) {
      candidate.shape = system_.ShapeOf(candidate.node);
    } else {
      // An entity that is neither face nor edge is taken for geometry itself. Should it turn out
      // not to be analytic, GeometryOf gives none and it is left out.
      int geometry = pointer.entity;
      if (cls == BX_CLASS_face && BX_FACE_ask_surf(pointer.entity, &geometry) != 0) return;
      if (cls == BX_CLASS_edge && BX_EDGE_ask_curve(pointer.entity, &geometry) != 0) return;
      const auto shape = GeometryOf(geometry);
      if (!shape) return;
      candidate.shape = *shape;
      if (pointer.pointer) Place(pointer.pointer, candidate.shape);
    }
    candidate.kinds = KindsOf(candidate.shape.type);
    candidates.push_back(std::move(candidate));
  }

  void Place(void* instance, Shape& shape) const {
    double m[4][4];
    AskTransform(instance, ask_, m);
    // The matrix multiplies column vectors: columns 0 to 2 turn, column 3 moves. With no turn and
    // a column 3 of (5,0,0), the point (1,0,0) goes to (6,0,0) while x, y and z stay, as
    // directions are only turned. The sizes a and b are left alone.
    auto column = [&m](int i) { return Vec{m[0][i], m[1][i], m[2][i]}; };
    const Rotation turn{column(0), column(1), column(2)};
    shape.point = turn * shape.point + column(3);
    shape.x = turn * shape.x, shape.y = turn * shape.y, shape.z = turn * shape.z;
  }

  System& system_;
  const QS3X_JXM_frustum_functions& ask_;
};

// The kinds that have a plane of their own to be coplanar with. A torus has it as TorusMinorFull
// and not as TorusMajorFull, so the kind decides here and not the type.
bool IsFlat(Kind kind) { return kind == Kind::Plane || kind == Kind::TorusMinorFull || kind == Kind::CircularEdge; }

// What of a shape takes part in positions and directions: its plane, its axis or its centre.
Shape AspectOf(Shape shape, Kind kind, bool wantsPlane) {
  // Point and frame are kept and only the type changes, so z serves as normal or as axis. A circle
  // becomes its plane when one is wanted and its axis otherwise; a cylinder is its axis either
  // way.
  if (wantsPlane && IsFlat(kind)) {
    shape.type = G::Plane;
  } else if (shape.type == G::Sphere) {
    shape.type = G::Point;
  } else if (shape.type != G::Plane) {
    shape.type = G::Line;
  }
  return shape;
}

// Dimensions take a plane by its normal. What is found is said of the plane itself: an axis that stands upright on it
// is perpendicular.
bool ArePlaneAndAxis(const Shape& a, const Shape& b) {
  const auto isAxis = [](G type) { return type == G::Line || type == G::Cylinder || type == G::Cone; };
  return (a.type == G::Plane && isAxis(b.type)) || (b.type == G::Plane && isAxis(a.type));
}

// Measures whether relations hold for given shapes. It knows nothing of what is enabled or how
// ends are reported; that is left to Comparison.
class Tests {
 public:
  explicit Tests(const Finder::Search& search) : search_(search) {}

  // Puts the relation to the same residuals that the constraints use, with a value of 0 and
  // default options for the ends, and asks whether they are already small enough.
  bool Hold(D type, const Shape& a, const Shape& b) const {
    const Shape shapes[] = {a, b};
    const EndOptions options[2];
    return Holds(Relate(type, 0, true, shapes, 2, options), shapes);
  }

  // Relations that need no third end.
  bool Hold(Option option, const Candidate& a, Kind kindA, const Candidate& b, Kind kindB) const {
    // The cheap look goes first, since it spares the rows of an exact evaluation for most pairs.
    if (IsFarOff(option, a.shape, b.shape)) return false;
    const bool isPosition = option == Option::Coplanar;
    const Shape first = AspectOf(a.shape, kindA, isPosition), second = AspectOf(b.shape, kindB, isPosition);
    switch (option) {
      case Option::Coplanar:
        // The first shape must be the plane; the second may be an axis or a centre that lies in
        // it. Report therefore tries a pair both ways round.
        return first.type == G::Plane && Hold(D::Coincident, first, second);
      case Option::Concentric:
        return Hold(D::Concentric, first, second);
      case Option::Parallel:
        // The exact test takes a plane by its normal, so the two words change places. For a plane
        // with normal (0,0,1) and an axis along (1,0,0), the normal is perpendicular to the axis,
        // and the plane is reported as parallel to it.
        return Hold(ArePlaneAndAxis(a.shape, b.shape) ? D::Perpendicular : D::Parallel, first, second);
      case Option::Perpendicular:
        return Hold(ArePlaneAndAxis(a.shape, b.shape) ? D::Parallel : D::Perpendicular, first, second);
      case Option::Tangent:
        // Shapes that coincide also touch everywhere, and are not to be told as tangent.
        return Hold(D::Tangent, a.shape, b.shape) && !Hold(D::Coincident, a.shape, b.shape);
      case Option::TangentAtEdge:
        // An edge joins faces of one body, not those of its copies in other places.
        return a.pointer.pointer == b.pointer.pointer && SmoothNeighbours(a.pointer.entity).contains(b.pointer.entity);
      case Option::Similar:
        return AreSimilar(a.shape, b.shape);
      default:
        return false;
    }
  }

  // With inexact symmetry the second shape takes on the sizes of the first, so that a difference
  // in radius does not count and position and direction alone decide. The shape is passed by value
  // for this; the candidate stays as it was.
  bool AreSymmetric(const Shape& a, Shape b, const Shape& mirror) const {
    if (a.type != b.type) return false;
    if (!search_.options.symmetryExact) b.a = a.a, b.b = a.b;
    const Shape shapes[] = {a, b, mirror};
    return Holds({.form = Form::Symmetric}, shapes);
  }

  // Both axes lie in a plane that stands upright on the reference.
  bool AreInLine(const Shape& a, const Shape& b, const Shape& upright) const {
    // The types must be lines by now, which AspectOf sees to; planes and centres drop out here.
    // Axes that coincide are left to the concentric relation.
    if (a.type != G::Line || b.type != G::Line || !Hold(D::Parallel, a, b) || Hold(D::Coincident, a, b)) return false;
    // The normal belongs to the plane through the first axis that stands upright on the reference.
    // With the axis along (0,0,1) and a reference normal of (0,1,0) it is (-1,0,0) : a second axis
    // (0,20,0) away lies at 0 and passes, one (3,20,0) away lies at 3 and fails.
    const Vec normal = Cross(a.z, upright.z);
    // An axis along the reference normal spans no such plane. The length is tested first because
    // Unit would otherwise be given a vector of nearly no length.
    return Length(normal) > search_.angular && std::abs(Dot(b.point - a.point, Unit(normal))) <= search_.linear;
  }

  const std::set<int>& SmoothNeighbours(int face) const {
    // Each face is worked out once per search. The returned reference stays valid when more faces
    // are added, as a map does not move its elements.
    const auto [known, isNew] = smoothNeighbours_.try_emplace(face);
    if (isNew) known->second = SmoothNeighboursOf(face, search_.angular);
    return known->second;
  }

 private:
  // Most pairs of a body lie far off each other's axis or plane. That is seen at a fraction of the cost of an exact
  // comparison, and with some room where that one decides.
  bool IsFarOff(Option option, const Shape& a, const Shape& b) const {
    const Vec between = b.point - a.point;
    // A distance that stays 0 means that nothing cheap can be said, as for a plane and a sphere,
    // and the pair goes on to the exact test.
    double distance = 0;
    if (option == Option::Coplanar) {
      distance = std::abs(Dot(between, a.z));
    } else if (option == Option::Concentric && a.type != G::Sphere && a.type != G::Point) {
      distance = Length(Cross(between, a.z));
    } else if (option == Option::Tangent && a.type == G::Plane && b.type != G::Plane) {
      const double height = std::abs(Dot(between, a.z));
      // A plane touches a cylinder when the axis lies one radius away. With radius 5, a height of
      // 5 gives 0, while a height of 30 gives 25 and is far off.
      if (b.type == G::Cylinder) distance = std::abs(height - b.a);
      if (b.type == G::Line) distance = height;
      if (b.type == G::Circle) distance = height - b.a;  // in what way it leans, it reaches no farther
    } else if (option == Option::Tangent && b.type == G::Plane && a.type != G::Plane) {
      // Swaps the two so that the plane comes first. The branch above then applies, so this goes
      // one level deep.
      return IsFarOff(option, b, a);
    }
    // A small error in direction shifts the distance more the farther apart the points are, so the
    // limit grows with that. With tolerances of 0.01 and 0.001 and points 100 apart it is 0.02 +
    // 0.4 = 0.42. It must stay wider than the exact test, or relations that hold would be lost.
    return distance > 2 * search_.linear + 4 * search_.angular * Length(between);
  }

  bool Holds(const Relation& relation, const Shape* shapes) const {
    RowsOf<double> rows;
    Evaluate(relation, shapes, rows);
    // Without the count, a relation that yields no rows would pass, since all_of is true of
    // nothing. Angles and lengths each have their own tolerance.
    return rows.Count() > 0 && std::ranges::all_of(rows, [this](const auto& row) {
             return std::abs(row.error) <= (row.isAngle ? search_.angular : search_.linear);
           });
  }

  bool AreSimilar(const Shape& a, const Shape& b) const {
    if (a.type != b.type || (search_.options.similarMatchAxes && !Hold(D::Parallel, a, b))) return false;
    // The first size of a cone is its half angle and is measured as an angle. The second size
    // counts for tori alone, so cones of one angle are similar whatever their radius.
    const double tolerance = a.type == G::Cone ? search_.angular : search_.linear;
    return std::abs(a.a - b.a) <= tolerance && (a.type != G::Torus || std::abs(a.b - b.b) <= search_.linear);
  }

  const Finder::Search& search_;
  mutable std::map<int, std::set<int>> smoothNeighbours_;  // of faces that were asked about
};

bool LiesAboutAxis(G type) { return type == G::Cylinder || type == G::Cone || type == G::Torus; }

// Most faces of a body lie where nothing relates to them. Planes, and faces about an axis, are sorted by direction and
// offset, so that an entity meets only those at certain distances.
class SortedCandidates {
 public:
  // From a plane or an axis to what is parallel to it; nothing when others relate to it, too. A plane relates to axes
  // along it at whatever distance.
  using Distances = std::optional<std::vector<double>>;

  SortedCandidates(const std::vector<Candidate>& candidates, double linear, double angular,
                   const std::function<bool(const Candidate&)>& isWanted)
      : linear_(linear), angular_(angular) {
    for (std::size_t i = 0; i < candidates.size(); ++i) {
      if (!isWanted(candidates[i])) continue;
      const Shape& shape = candidates[i].shape;
      // Spheres, lines and circles are not sorted and go to the list that every search returns.
      if (shape.type != G::Plane && !LiesAboutAxis(shape.type)) {
        others_.push_back(i);
        continue;
      }
      // Directions are rounded to steps of the angular tolerance, so nearly parallel shapes mostly
      // share a family. Two that fall on either side of a step, or point opposite ways, get
      // families of their own; that loses nothing, as AddAt judges each family by its direction.
      const auto rounded = [angular](double part) { return std::llround(part / angular); };
      const Key key{static_cast<long long>(shape.type), rounded(shape.z.x), rounded(shape.z.y), rounded(shape.z.z)};
      const Vec across = shape.type == G::Plane ? shape.z : AcrossAxes(shape.z);
      // The first member lends the family its direction and the line along which offsets are
      // measured. Later ones are measured along that same line and not along their own, or their
      // offsets could not be compared.
      Family& family = families_.try_emplace(key, Family{shape.type, shape.z, across, {}}).first->second;
      family.byOffset.emplace(Dot(shape.point, family.across), Place{i, candidates[i].pointer.pointer});
      // The farthest point from the origin tells how much a small error in direction can shift an
      // offset; AddAt widens its search by it.
      reach_ = std::max(reach_, Length(shape.point));
    }
  }

  // In no order, and some twice. The distances are told by the type of what is found there. What is sorted of one
  // instance can be left out.
  std::vector<std::size_t> FindAt(const Shape& shape, const std::map<G, Distances>& distancesOf,
                                  std::optional<void*> except) const {
    std::vector<std::size_t> found = others_;
    const auto add = [&](const auto& from, const auto& end) {
      for (auto place = from; place != end; ++place) {
        // An empty except differs from every instance, so nothing is left out. One that holds null
        // is something else: it leaves out what stands in no instance.
        if (place->second.instance != except) found.push_back(place->second.candidate);
      }
    };
    for (const auto& [key, family] : families_) {
      // Distances must be given for each type that is sorted, as at throws for a missing one.
      // Comparison::DistancesOf fills in plane, cylinder, cone and torus, the same four that the
      // constructor sorts.
      const Distances& distances = distancesOf.at(family.type);
      if (distances) {
        AddAt(shape, *distances, family, add);
      } else {
        add(family.byOffset.begin(), family.byOffset.end());
      }
    }
    return found;
  }

 private:
  using Key = std::array<long long, 4>;
  struct Place {
    std::size_t candidate;
    void* instance;
  };
  struct Family {
    G type;
    Vec direction, across;  // offsets are measured across it
    std::multimap<double, Place> byOffset;
  };

  // Slanted, so that those of a row are told apart.
  static Vec AcrossAxes(const Vec& direction) {
    const Rotation frame = FrameOf(direction);
    // The factors keep the length at 1, as 0.64 + 0.36 = 1. Axes 10 apart along x differ by 8 in
    // offset, and 10 apart along y by 6; measured along x alone, the latter would all share one
    // offset.
    return frame.x * 0.8 + frame.y * 0.6;
  }

  template <class Add>
  void AddAt(const Shape& shape, const std::vector<double>& distances, const Family& family, const Add& add) const {
    // The sine of the angle between two normals or two axes, or, for a plane and an axis, how far
    // the axis leans out of the plane. Both are 0 when parallel, and opposite directions give 0 as
    // well.
    const double slope = LiesAboutAxis(shape.type) == LiesAboutAxis(family.type)
                             ? Length(Cross(shape.z, family.direction))
                             : std::abs(Dot(shape.z, family.direction));
    // Members may stray from the direction of their family by about 1.7 times the tolerance, as
    // each of three parts differs by at most one step. The limit of 8 leaves room for that and for
    // the tolerance of the test itself.
    if (slope > 8 * angular_) return;
    // The offsets of axes are measured along a slanted line that has nothing to do with the normal
    // of this plane, so they cannot be searched by distance. An empty list still means that
    // nothing relates, and adds nothing.
    if (shape.type == G::Plane && LiesAboutAxis(family.type) && !distances.empty()) {
      add(family.byOffset.begin(), family.byOffset.end());
      return;
    }
    const double room = 2 * linear_ + 8 * angular_ * (reach_ + Length(shape.point));
    for (const double distance : distances) {
      // Both sides are searched since a partner may lie either way. A cylinder of radius 5 whose
      // axis is at height 20 finds level planes at about 15 and 25. A distance of 0 finds its
      // partners twice, which FindPartners clears up.
      for (const double side : {-distance, distance}) {
        const double offset = Dot(shape.point, family.across) + side;
        add(family.byOffset.lower_bound(offset - room), family.byOffset.upper_bound(offset + room));
      }
    }
  }

  double linear_, angular_;
  std::map<Key, Family> families_;
  std::vector<std::size_t> others_;
  double reach_ = 0;
};

// A tangency is told as such, wherever it was looked for.
QS3X_JXM_relation_type TypeOf(Option option) {
  using R = QS3X_JXM_relation_type;
  // Read by the number of the option, so the entries must stand in the order in which Option
  // declares its values. A new option needs its entry at the same place.
  constexpr R kTypes[] = {R::Coplanar, R::Coaxial, R::Parallel,  R::Perpendicular, R::Coplaxis,
                          R::Tangent,  R::Tangent, R::Symmetric, R::Similar};
  return kTypes[static_cast<int>(option)];
}

// The ends keep the order in which they are given: the two entities first, then the mirror or the
// upright where there is one.
QS3X_JXM_dnode_data_s Describe(Option option, std::initializer_list<const Candidate*> candidates) {
  QS3X_JXM_dnode_data_s found{.type = TypeOf(option)};
  int end = 0;
  for (const Candidate* candidate : candidates) {
    found.end[end].g = candidate->node;
    found.end[end].data = candidate->pointer.pointer;
    found.end[end++].entity = candidate->pointer.entity;
  }
  return found;
}

std::span<const Pointer> ListOf(const Pointer* pointers, int count) {
  // A negative count becomes 0; converted to an unsigned size it would turn into an enormous
  // length.
  return {pointers, static_cast<std::size_t>(std::max(count, 0))};
}

// Tells what holds between two entities.
class Comparison {
 public:
  Comparison(const Finder& finder, const Finder::Search& search, const Reader& reader,
             const QS3X_JXM_frustum_functions& ask)
      : finder_(finder),
        ask_(ask),
        tests_(search),
        isApart_(search.options.apart),
        mirrors_(reader.Read(ListOf(search.options.symmetryPlanes, search.options.symmetryPlaneCount))),
        uprights_(reader.Read(ListOf(search.options.coplaxis, search.options.coplaxisCount))) {
    for (int option = 0; option < kOptions; ++option) {
      for (int a = 0; a < kKinds; ++a) {
        for (int b = 0; b < kKinds; ++b) {
          // Settles once what each pair of kinds is to be tested for, so that comparing does not
          // ask the finder again for each option. The table reads the same both ways round, since
          // CanBeWanted does, and one row is enough to tell whether a kind is sought.
          if (CanBeWanted(Option(option), Kind(a), Kind(b))) sought_[a][b].push_back(Option(option));
        }
      }
    }
  }

  bool IsSought(const Candidate& candidate) const {
    return std::ranges::any_of(candidate.kinds, [this](Kind kind) {
      return std::ranges::any_of(sought_[static_cast<int>(kind)], [](const auto& options) { return !options.empty(); });
    });
  }

  // What meets at an edge is found without a look at the rest of the body.
  bool AreOnlyNeighboursSought() const {
    return std::ranges::all_of(sought_, [](const auto& row) {
      return std::ranges::all_of(row, [](const std::vector<Option>& options) {
        return std::ranges::all_of(options, [](Option option) { return option == Option::TangentAtEdge; });
      });
    });
  }
  // As far as they, or their bodies, are among the pointers.
  std::vector<Pointer> FindNeighbours(const std::vector<Candidate>& candidates,
                                      const std::vector<Pointer>& pointers) const {
    // Saves reading whole bodies, yet keeps to what the caller listed: a neighbour counts when it,
    // or the body it belongs to, was given in the same instance.
    const PointerSet among(pointers.begin(), pointers.end());
    std::vector<Pointer> neighbours;
    for (const Candidate& candidate : candidates) {
      void* const instance = candidate.pointer.pointer;
      for (const int face : tests_.SmoothNeighbours(candidate.pointer.entity)) {
        int body = 0;
        BX_FACE_ask_body(face, &body);
        if (among.contains({face, instance}) || among.contains({body, instance}))
          neighbours.push_back({face, instance});
      }
    }
    return neighbours;
  }

  // Where all relations of an entity are known.
  std::optional<void*> FindKnownInstance(const Candidate& candidate) const {
    // With apart set, Report drops pairs of one instance, so they need not be looked up. Symmetric
    // and in-line relations are tested before that rule and hold within an instance, too; with a
    // mirror or an upright given, nothing may be left out.
    if (!isApart_ || !mirrors_.empty() || !uprights_.empty()) return {};
    return candidate.pointer.pointer;
  }
  // At which distances planes, or axes, relate to an entity; those beyond its edges are found by these.
  std::map<G, SortedCandidates::Distances> DistancesOf(const Candidate& candidate) const {
    std::map<G, SortedCandidates::Distances> distances;
    for (const G type : {G::Plane, G::Cylinder, G::Cone, G::Torus}) distances[type] = DistancesOf(type, candidate);
    return distances;
  }
  // Where that counts.
  std::set<int> FindBeyondEdges(const Candidate& candidate) const {
    // DistancesOf gives no distance for tangency at an edge, so neighbours must come in this way
    // or they would be missed. The faces are asked for when some kind of the candidate has use for
    // them.
    const bool isSought = std::ranges::any_of(candidate.kinds, [this](Kind own) {
      return std::ranges::any_of(sought_[static_cast<int>(own)], [](const auto& options) {
        return std::ranges::count(options, Option::TangentAtEdge);
      });
    });
    return isSought ? tests_.SmoothNeighbours(candidate.pointer.entity) : std::set<int>();
  }

  void Compare(const Candidate& a, const Candidate& b) const {
    std::bitset<kOptions> found;  // a torus counts as two kinds
    for (const Kind kindA : a.kinds) {
      for (const Kind kindB : b.kinds) {
        for (const Option option : sought_[static_cast<int>(kindA)][static_cast<int>(kindB)]) {
          const auto index = static_cast<size_t>(option);
          // Once an option was reported for the pair, its other kinds are not tried, so a torus
          // does not report the same relation twice. A kind that failed leaves the next one its
          // chance.
          if (!found[index]) found[index] = Report(option, a, kindA, b, kindB);
        }
      }
    }
  }

 private:
  static constexpr int kOptions = static_cast<int>(Option::None), kKinds = static_cast<int>(Kind::None);

  bool IsWanted(Option option, Kind a, Kind b) const {
    // A relation may be enabled for the kinds in either order, while Enable stores the order it
    // was given. Both are asked here, so that it does not matter which entity comes first.
    return a != Kind::None && b != Kind::None && (finder_.IsEnabled(option, a, b) || finder_.IsEnabled(option, b, a));
  }
  bool CanBeWanted(Option option, Kind a, Kind b) const {
    // Rules out what cannot hold whatever is enabled: coplanar needs something flat on one side,
    // and a plane has no axis to be concentric with.
    if (option == Option::Coplanar && !IsFlat(a) && !IsFlat(b)) return false;
    if (option == Option::Concentric && (a == Kind::Plane || b == Kind::Plane)) return false;
    // The table knows closed kinds alone, so a relation enabled just for open ones must count
    // here, too. Which of them applies is decided in Report.
    return IsWanted(option, a, b) || IsWanted(option, a, OpenKindOf(b)) || IsWanted(option, OpenKindOf(a), b) ||
           IsWanted(option, OpenKindOf(a), OpenKindOf(b));
  }

  // However far round their faces go: the kernel is asked only where that decides.
  bool IsAlwaysWanted(Option option, Kind a, Kind b) const {
    // When all four pairings are enabled, the answer cannot depend on whether the faces close, and
    // the kernel is spared.
    return IsWanted(option, a, b) && IsWanted(option, a, OpenKindOf(b)) && IsWanted(option, OpenKindOf(a), b) &&
           IsWanted(option, OpenKindOf(a), OpenKindOf(b));
  }

  // None when the kernel cannot tell. A half of a bore counts as both: it is open, and all of them are one.
  std::vector<Kind> FindKinds(const Candidate& candidate, Kind closed) const {
    const Kind open = OpenKindOf(closed);
    const int entity = candidate.pointer.entity;
    if (open == closed || ClassOf(entity) != BX_CLASS_face) return {closed};
    // Kept by entity without the instance, as a face closes or not wherever it is placed.
    const auto [known, isNew] = periodicity_.try_emplace(entity);
    auto& [error, u, v, closesWithOthers] = known->second;
    if (isNew) {
      error = BX_FACE_is_periodic(entity, &u, &v);
      // The walk over the neighbouring faces is costly and is taken just for a face that does not
      // close by itself.
      closesWithOthers = u != BX::Periodic::Yes && ClosesWithOthers(entity);
    }
    // With an empty list AreWanted finds no pairing, so nothing is reported that would hang on
    // this face.
    if (error != 0) return {};
    if (closesWithOthers) return {closed, open};
    // A torus can close in two directions: its minor kind goes by v, while the other round kinds
    // go by u.
    return {(closed == Kind::TorusMinorFull ? v : u) == BX::Periodic::Yes ? closed : open};
  }
  bool AreWanted(Option option, const std::vector<Kind>& some, const std::vector<Kind>& others) const {
    return std::ranges::any_of(some, [&](Kind one) {
      return std::ranges::any_of(others, [&](Kind other) { return IsWanted(option, one, other); });
    });
  }

  // One relation between two entities, taken as these kinds.
  bool Report(Option option, const Candidate& a, Kind kindA, const Candidate& b, Kind kindB) const {
    bool isFound = false;
    // Called after the geometry has proved to hold, so that FindKinds asks the kernel about few
    // faces. The result stays false when the kinds turn out not to be wanted, and Compare may go
    // on to another pair of kinds.
    const auto report = [&](std::initializer_list<const Candidate*> ends) {
      if (!IsAlwaysWanted(option, kindA, kindB) && !AreWanted(option, FindKinds(a, kindA), FindKinds(b, kindB))) return;
      isFound = true;
      ask_.found_relationship(Describe(option, ends));
    };
    // The options with a third end are tried against each reference, and each that fits gives a
    // report of its own. They come before the rule about one instance, which does not apply to
    // them; FindKnownInstance depends on this order.
    if (option == Option::Symmetric) {
      for (const auto& mirror : mirrors_) {
        if (tests_.AreSymmetric(a.shape, b.shape, mirror.shape)) report({&a, &b, &mirror});
      }
    } else if (option == Option::Coplaxis) {
      const Shape axisA = AspectOf(a.shape, kindA, false), axisB = AspectOf(b.shape, kindB, false);
      for (const auto& upright : uprights_) {
        if (tests_.AreInLine(axisA, axisB, upright.shape)) report({&a, &b, &upright});
      }
    } else if (isApart_ && a.pointer.pointer == b.pointer.pointer) {
      return false;
    } else if (tests_.Hold(option, a, kindA, b, kindB) ||
               (option == Option::Coplanar && tests_.Hold(option, b, kindB, a, kindA))) {
      report({&a, &b});
    }
    return isFound;
  }

  // Tells at which distances shapes of this type can relate to the candidate. No value and an
  // empty list are opposites: without a value the whole family must be compared, as some sought
  // option holds at any distance; an empty list means that no sorted shape of this type needs
  // comparing.
  SortedCandidates::Distances DistancesOf(G type, const Candidate& candidate) const {
    const G ownType = candidate.shape.type;
    const bool areBothPlanes = type == G::Plane && ownType == G::Plane;
    const bool haveBothAxes = LiesAboutAxis(type) && LiesAboutAxis(ownType);
    const auto hasOnlyAxis = [](G each) { return each == G::Cylinder || each == G::Cone; };  // a torus has a plane, too
    const bool arePlaneAndAxis =
        (type == G::Plane && hasOnlyAxis(ownType)) || (ownType == G::Plane && hasOnlyAxis(type));
    std::vector<double> distances;
    // Gives false for an option that no distance can narrow down, such as parallel, and that ends
    // the narrowing for this type. Options that cannot occur, or that are found by way of the
    // edges, give true and add nothing. A new option falls to false, which costs time but loses no
    // partner.
    const auto add = [&](Option option) {
      const bool isWithoutThird =
          (option == Option::Symmetric && mirrors_.empty()) || (option == Option::Coplaxis && uprights_.empty());
      if (option == Option::TangentAtEdge || isWithoutThird) return true;
      if ((areBothPlanes && option == Option::Coplanar) || (haveBothAxes && option == Option::Concentric) ||
          (arePlaneAndAxis && option == Option::Coplanar) ||
          (ownType == G::Plane && type == G::Cylinder && option == Option::Tangent)) {
        // For a plane that looks for axes the number itself is not used; AddAt just needs the list
        // not to be empty. Between planes, between axes, and from an axis to planes it is the
        // offset to look at.
        distances.push_back(0);
      } else if (option == Option::Tangent && ownType == G::Cylinder && type == G::Plane) {
        // A cylinder of radius 5 sought for both coplanar and tangent ends up with 0 and 5: planes
        // through its axis and planes that touch it.
        distances.push_back(candidate.shape.a);
      } else {
        return false;
      }
      return true;
    };
    for (const Kind own : candidate.kinds) {
      for (const Kind kind : KindsOf(type)) {
        if (!std::ranges::all_of(sought_[static_cast<int>(own)][static_cast<int>(kind)], add)) return {};
      }
    }
    return distances;
  }

  struct Periodicity {
    int error = 0;
    int u = 0, v = 0;
    bool closesWithOthers = false;
  };

  const Finder& finder_;
  const QS3X_JXM_frustum_functions& ask_;
  const Tests tests_;
  const bool isApart_;
  const std::vector<Candidate> mirrors_, uprights_;
  std::vector<Option> sought_[kKinds][kKinds];
  mutable std::map<int, Periodicity> periodicity_;  // of faces for which it mattered
};

}  // namespace

bool Finder::Enable(Option relation, Kind a, Kind b, bool isEnabled) {
  // The values select a cell in enabled_, so what lies outside the enums is refused before it is
  // used as an index.
  if (relation < Option() || relation >= Option::None || a < Kind() || a >= Kind::None || b < Kind() ||
      b >= Kind::None) {
    return false;
  }
  enabled_[CellOf(relation, a, b)] = isEnabled;
  return true;
}

// What was read to compare with.
struct Finder::Surroundings {
  Surroundings(std::vector<Candidate> read, const Search& search)
      : candidates(ListOnce(std::move(read))),
        sorted(candidates, search.linear, search.angular, [](const Candidate&) { return true; }) {
    for (std::size_t i = 0; i < candidates.size(); ++i) places.emplace(candidates[i].pointer, i);
  }

  static std::vector<Candidate> ListOnce(std::vector<Candidate> candidates) {
    PointerSet known;
    // The first of equal pointers stays and the order is kept. A face given both by itself and
    // through its body would otherwise be reported twice.
    std::erase_if(candidates, [&](const Candidate& candidate) { return !known.insert(candidate.pointer).second; });
    return candidates;
  }
  // Places of those that may relate to it, in their order.
  std::vector<std::size_t> FindPartners(const Candidate& candidate, const Comparison& comparison) const {
    return FindPartners(candidate, comparison, sorted);
  }
  std::vector<std::size_t> FindPartners(const Candidate& candidate, const Comparison& comparison,
                                        const SortedCandidates& among) const {
    std::vector<std::size_t> partners =
        among.FindAt(candidate.shape, comparison.DistancesOf(candidate), comparison.FindKnownInstance(candidate));
    // Neighbours are looked up among all that was read, even when the search runs over a narrower
    // sorting. They may thus include known ones, and Find has to check again.
    for (const int face : comparison.FindBeyondEdges(candidate)) {
      const auto place = places.find({face, candidate.pointer.pointer});
      if (place != places.end()) partners.push_back(place->second);
    }
    // Sorting makes the order of the reports follow that in which things were read and not that of
    // the families. It also brings equal places together, as unique removes just those that are
    // adjacent.
    std::ranges::sort(partners);
    partners.erase(std::ranges::unique(partners).begin(), partners.end());
    return partners;
  }
  // Which faces they are, with the revisions of their surfaces, and where they stand; none when something else decides,
  // too.
  static std::optional<State> StateOf(const std::vector<Pointer>& pointers, const QS3X_JXM_frustum_functions& ask) {
    const kernel::Model& model = kernel::TheModel();
    State state;
    const auto add = [&](int tag) {
      const kernel::Face* const face = model.Find<kernel::Face>(tag);
      const kernel::Entity* const surface = face ? model.Head(face->surface) : nullptr;
      if (surface) state.faces.emplace_back(tag, surface->revision);
      // A tag that is no face, or whose surface is not found, makes the whole state unknown, so
      // that nothing is kept under a description that misses a part.
      return surface != nullptr;
    };
    void* instance = nullptr;
    for (const Pointer& pointer : pointers) {
      // A place is noted whenever the instance changes, with the number of faces before it. Two
      // bodies of 6 and 4 faces in one instance and a third in another give places at 0 and 10.
      // Pointers without an instance at the start give none, as the walk begins with null.
      if (std::exchange(instance, pointer.pointer) != pointer.pointer) {
        State::Place& place = state.places.emplace_back(state.faces.size(), pointer.pointer);
        AskTransform(pointer.pointer, ask, place.transform);
      }
      const kernel::Body* const body = model.Find<kernel::Body>(pointer.entity);
      if (!body && !add(pointer.entity)) return {};
      if (!body) continue;
      for (const int face : kernel::Items(model, kernel::kFaces, *body)) {
        if (!add(face)) return {};
      }
    }
    return state;
  }

  const std::vector<Candidate> candidates;
  const SortedCandidates sorted;
  std::map<Pointer, std::size_t, PointerLess> places;
};

// A configure asks about thousands of entities, one after the other, and the bodies stay as they are.
std::shared_ptr<const Finder::Surroundings> Finder::ReadSurroundings(const Search& search, System& system,
                                                                     const QS3X_JXM_frustum_functions& ask) const {
  constexpr std::size_t kMostKept = 4;  // a find looks at bodies, and at what of them may hold a blend of some size
  auto state = Surroundings::StateOf(search.to, ask);
  const auto isKnown = [&](const Known& known) {
    // The tolerances belong to the key because directions were rounded and families formed with
    // them.
    return known.linear == search.linear && known.angular == search.angular && known.state == *state;
  };
  if (state) {
    const auto known = std::ranges::find_if(known_, isKnown);
    if (known != known_.end()) {
      // Asked for the second of A, B, C, D, the order becomes A, C, D, B. When another one comes
      // in, A is dropped from the front as the one unused for longest.
      std::rotate(known, known + 1, known_.end());  // the one that was asked for last goes last
      return known_.back().surroundings;
    }
  }
  auto read = std::make_shared<const Surroundings>(Reader(system, ask).Read(search.to), search);
  // Without a state nothing could tell later whether it still applies, so it serves this search
  // and is not kept.
  if (!state) return read;
  if (known_.size() == kMostKept) known_.erase(known_.begin());
  known_.push_back({search.linear, search.angular, std::move(*state), read});
  return read;
}

void Finder::Find(const Search& search, System& system, const QS3X_JXM_frustum_functions& ask) const {
  if (!ask.found_relationship) return;
  const Reader reader(system, ask);
  const Comparison comparison(*this, search, reader, ask);
  std::vector<Candidate> from = reader.Read(search.from);
  std::erase_if(from, [&](const Candidate& candidate) { return !comparison.IsSought(candidate); });
  if (from.empty()) return;
  // Without anything else to compare with, the entities are compared among themselves.
  if (search.options.within || search.to.empty()) {
    const Surroundings among(std::move(from), search);
    for (std::size_t i = 0; i < among.candidates.size(); ++i) {
      const Candidate& candidate = among.candidates[i];
      for (const std::size_t other : among.FindPartners(candidate, comparison)) {
        // Each pair is compared once, and nothing with itself. A pair is thus looked up from its
        // earlier entity alone, so DistancesOf must lead to the partner whichever of the two comes
        // first: from the plane to the cylinder as well as from the cylinder to the plane.
        if (other > i) comparison.Compare(candidate, among.candidates[other]);
      }
    }
    return;
  }
  KnownPointers known;
  // Taken from what the caller gave and not from the filtered list. Entities of this search and
  // those already done are not compared here, even if the surroundings contain them.
  known.Add(FacesOf(search.from));
  known.Add(FacesOf(search.done));
  const auto surroundings =
      comparison.AreOnlyNeighboursSought()
          ? std::make_shared<const Surroundings>(reader.Read(comparison.FindNeighbours(from, search.to)), search)
          : ReadSurroundings(search, system, ask);
  // Thousands in one plane would each meet all others there. To leave those out takes as long as a few of them.
  constexpr std::size_t kFew = 10;
  // Holds places in the list of the surroundings, as their own sorting does, so either can be
  // handed to FindPartners.
  std::optional<SortedCandidates> unknown;
  if (from.size() > kFew) {
    unknown.emplace(surroundings->candidates, search.linear, search.angular,
                    [&](const Candidate& candidate) { return !known.Contains(candidate.pointer); });
  }
  for (const Candidate& candidate : from) {
    for (const std::size_t other :
         surroundings->FindPartners(candidate, comparison, unknown ? *unknown : surroundings->sorted)) {
      const Candidate& near = surroundings->candidates[other];
      // Needed even with the narrower sorting: neighbours beyond an edge are looked up among all,
      // and with few entities nothing was left out before.
      if (!known.Contains(near.pointer)) comparison.Compare(candidate, near);
    }
  }
}

}  // namespace QS3X160000
