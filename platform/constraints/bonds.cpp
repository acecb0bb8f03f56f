#include "constraints/bonds.h"

#include <algorithm>
#include <numbers>

#include "constraints/figures.h"

namespace QS3X160000 {

using D = QS3X_QSN3_d_type;

namespace {

// Null is no set, so the methods that ask this first refuse it, too.
bool IsSet(const QS3X_g_node* node) { return node && node->role == QS3X_g_node::Role::Set; }

// Types without a kind of their own here, such as a cylinder or a sphere, are told as points.
QS3X_JXM_made_kind KindOf(G type) {
  using enum QS3X_JXM_made_kind;
  return type == G::Plane ? Plane : type == G::Circle ? Circle : type == G::Line ? Line : Point;
}

void Write(double (&out)[3], const Vec& a) { out[0] = a.x, out[1] = a.y, out[2] = a.z; }

// How the application learns of an end.
QS3X_JXM_made_geometry Describe(const QS3X_d_node& d, QS3X_g_node* node, size_t end) {
  // A node without data of its own is described by its handle, type and half space alone. Kind,
  // place and radius are filled in for those that the system made, so that the application can
  // create a match.
  QS3X_JXM_made_geometry made{.g = node, .application = node->application};
  made.halfSpace = d.own->halfSpace[end];
  // Between tori, an equal radius is one of the minor radii when it names the type.
  made.type = d.type == D::EqualRadius && node->type == G::Torus && !d.own->second[end] ? G::Circle : node->type;
  if (!node->own) return made;
  made.isNew = 1;
  made.creation = QS3X_JXM_made_geometry::kNew;
  made.kind = KindOf(node->type);
  Write(made.position, node->own->point);
  Write(made.direction, node->own->z);
  made.radius = node->own->a;
  return made;
}

}  // namespace

// Both nodes start from one shape, so the pair coincides until something moves the set. The z axis
// of the frame follows `direction`: it is the normal of a plane and the run of a line.
Bonds::Pair Bonds::AddPair(QS3X_g_node* set, G type, const Vec& point, const Vec& direction) {
  const Rotation frame = FrameOf(direction);
  const Shape shape{type, point, frame.x, frame.y, frame.z};
  const Pair pair{system_.AddOwn(shape), system_.AddOwn(shape)};
  // A plane along which something is dragged is no part of the model. An axis is: what turns about it may go far.
  for (auto* node : {pair.ground, pair.moving}) node->standsForOthers = type == G::Plane;
  // The ground has to stay in space while its twin moves with the set; the dimension between them
  // then measures the motion.
  system_.Fix(pair.ground);
  system_.MoveToSet(pair.moving, set);
  return pair;
}

QS3X_d_node* Bonds::Make(D type, const std::vector<QS3X_g_node*>& ends, const OwnDimension& own) {
  // The system may refuse and give null. Then nothing is recorded, and callers pass the null on as
  // false.
  auto* d = system_.AddOwn(type, ends, own);
  if (d) made_.push_back(d);
  return d;
}

void Bonds::Drive(const Pair& pair) {
  using enum QS3X_QSN3_half_space;
  // Not rigid, which `Tell` passes on as 0: the value is there to be changed.
  Make(D::Distance, {pair.ground, pair.moving}, {.isRigid = false, .halfSpace = {Positive, Negative}});
}

// For a direction along z, the two held planes stand across x and y. Together they stop every turn
// and leave just the slide along z, which the last pair drives. A zero direction gives no frame
// and is refused.
bool Bonds::AddTranslation(QS3X_g_node* set, const Vec& direction) {
  if (!IsSet(set) || direction == Vec()) return false;
  const Vec place = system_.ShapeOf(set).point;
  const Rotation frame = FrameOf(direction);
  Hold(AddPair(set, G::Plane, place, frame.x));
  Hold(AddPair(set, G::Plane, place, frame.y));
  Drive(AddPair(set, G::Plane, place, frame.z));
  return true;
}

// The held plane leaves sliding within it and turning about its normal. The two driven pairs then
// measure the slide along x and y of the frame, in this order.
bool Bonds::AddPlanarTranslation(QS3X_g_node* set, const Vec& normal) {
  if (!IsSet(set) || normal == Vec()) return false;
  const Vec place = system_.ShapeOf(set).point;
  const Rotation frame = FrameOf(normal);
  Hold(AddPair(set, G::Plane, place, frame.z));
  Drive(AddPair(set, G::Plane, place, frame.x));
  Drive(AddPair(set, G::Plane, place, frame.y));
  return true;
}

// The held axis still lets the set slide along it, and the held plane across the axis stops that.
// What is left is the turn, measured between two lines at right angles to the axis.
bool Bonds::AddRotation(QS3X_g_node* set, const Vec& point, const Vec& axis) {
  if (!IsSet(set) || axis == Vec()) return false;
  const Rotation frame = FrameOf(axis);
  const Pair axes = AddPair(set, G::Line, point, frame.z);
  Hold(axes);
  Hold(AddPair(set, G::Plane, point, frame.z));
  const Pair hands = AddPair(set, G::Line, point, frame.x);
  // The fixed axis is the reference about which the angle is measured. `Tell` hands it over as a
  // third geometry.
  Make(D::Angle, {hands.ground, hands.moving}, {.isRigid = false, .reference = axes.ground});
  return true;
}

// Marks the set and makes no dimension, so `Tell` has nothing to report for it.
bool Bonds::AddGeneral(QS3X_g_node* set) {
  if (!IsSet(set)) return false;
  set->isDesired = true;
  return true;
}

bool Bonds::Add(const QS3X_JXM_dnode_data_s& relationship) {
  using enum QS3X_JXM_relation_type;
  const auto& end = relationship.end;
  // The third geometry may be null for relationships between two; `AddCommonPlane` checks it by
  // itself.
  auto *a = end[0].g, *b = end[1].g, *c = end[2].g;
  if (!a || !b) return false;
  switch (relationship.type) {
    case Coplanar:
      return AddCoplanar(a, b);
    case Coaxial:
      return Make(D::Concentric, {a, b});
    case Parallel:
      return Make(D::Parallel, {a, b});
    case Perpendicular:
      return Make(D::Perpendicular, {a, b});
    case Coplaxis:
      return AddCommonPlane(a, b, c);
    case Tangent:
      return Make(D::Tangent, {a, b});
    case TangentAtEdge:
      return Make(D::Tangent, {a, b}, {.halfSpace = {end[0].halfSpace, end[1].halfSpace}});
    case Symmetric:
      return Make(D::Symmetric, {a, b, c});
    case Similar:
      if (a->type == G::Cone) return Make(D::EqualHalfAngle, {a, b});
      if (!Make(D::EqualRadius, {a, b})) return false;
      // A torus has two radii, so two of them need a second dimension, which names the other
      // radius at both ends.
      return a->type != G::Torus || b->type != G::Torus || Make(D::EqualRadius, {a, b}, {.second = {true, true}});
    default:
      return false;
  }
}

// What is made of others, to hold them.
QS3X_g_node* Bonds::AddStandIn(const Shape& shape) {
  auto* const node = system_.AddOwn(shape);
  node->standsForOthers = true;
  return node;
}

// One of them is a plane, or a torus whose ring lies in one.
bool Bonds::AddCoplanar(QS3X_g_node* a, QS3X_g_node* b) {
  // Brings the plane to `a`, so that the rest has one order to deal with. A cylinder and a plane
  // are swapped; a plane that comes first stays.
  if (a->type != G::Plane && (b->type == G::Plane || b->type == G::Torus)) std::swap(a, b);
  if (!HasDirection(b->type) && b->type != G::Sphere) return false;
  if (a->type == G::Torus) {
    Shape shape = system_.ShapeOf(a);
    shape.type = G::Plane;
    // The torus gets a plane through its middle, across its axis. Its ring is held in that plane,
    // which then takes the place of the torus.
    auto* const ring = PartInPlane(a, shape.z);
    a = AddStandIn(shape);
    Make(D::Coincident, {ring, a});
  }
  return a->type == G::Plane && Make(D::Coincident, {a, PartInPlane(b, system_.ShapeOf(a).z)});
}

// A sphere lies there with its centre, a torus with its ring or, where that stands upright, with its axis.
QS3X_g_node* Bonds::PartInPlane(QS3X_g_node* node, const Vec& normal) {
  Shape shape = system_.ShapeOf(node);
  // The bound is the cosine of 45 degrees. An axis tilted by 30 degrees from the normal gives
  // 0.87, so the ring is laid in the plane; one tilted by 60 gives 0.5, and the torus itself is
  // returned.
  const bool isLevelRing = node->type == G::Torus && std::abs(Dot(shape.z, normal)) > std::numbers::sqrt2 / 2;
  if (!isLevelRing && node->type != G::Sphere) return node;
  shape.type = isLevelRing ? G::Circle : G::Point;
  auto* const part = AddStandIn(shape);
  Make(isLevelRing ? D::CoincidentWithSpine : D::Concentric, {part, node});
  return part;
}

// A circle would lie there itself, so a line has its axis.
QS3X_g_node* Bonds::AxisOf(QS3X_g_node* node) {
  if (node->type != G::Circle) return node;
  Shape shape = system_.ShapeOf(node);
  shape.type = G::Line;
  auto* const axis = AddStandIn(shape);
  Make(D::Concentric, {axis, node});
  return axis;
}

// Holds two axes in one plane, which stands upright on the third geometry.
bool Bonds::AddCommonPlane(QS3X_g_node* a, QS3X_g_node* b, QS3X_g_node* upright) {
  auto hasAxis = [](QS3X_g_node* node) {
    return node->type == G::Line || node->type == G::Circle || node->type == G::Cylinder || node->type == G::Cone ||
           node->type == G::Torus;
  };
  if (!upright || !HasDirection(upright->type) || !hasAxis(a) || !hasAxis(b)) return false;
  const Shape axis = system_.ShapeOf(a);
  // The plane has to contain the axis of `a` and the direction of `upright`. With these along x
  // and z, the normal is along -y. If they are parallel the product vanishes and no plane is
  // determined, so it stops before anything is made.
  const Vec normal = Cross(axis.z, system_.ShapeOf(upright).z);
  if (Length(normal) < kAngularTolerance) return false;
  const Rotation frame = FrameOf(normal);
  auto* const plane = AddStandIn({G::Plane, axis.point, frame.x, frame.y, frame.z});
  Make(D::Coincident, {AxisOf(a), plane});
  Make(D::Coincident, {AxisOf(b), plane});
  Make(D::Perpendicular, {plane, upright});
  return true;
}

void Bonds::Tell(const QS3X_JXM_frustum_functions& ask) {
  if (!ask.bond_for_d) return;
  // Held until the function returns, so the system counts as busy during the calls to the
  // application.
  const auto busy = system_.BeBusy();
  for (size_t i = 0; i < made_.size(); ++i) {
    QS3X_d_node* const d = made_[i];
    if (d->isErased || !d->own) continue;
    QS3X_JXM_made_dimension made{.type = d->type, .value = d->own->value, .rigid = d->own->isRigid ? 1 : 0, .d = d};
    // A copy, so that the reference can be added as a further end without changing the dimension.
    std::vector<QS3X_g_node*> ends = d->ends;
    if (d->own->reference) ends.push_back(d->own->reference);
    for (size_t end = 0; end < ends.size(); ++end) made.geometry[end] = Describe(*d, ends[end], end);

    void* bond = nullptr;
    // These start as null, so an entry that the application leaves alone means that it made
    // nothing for that end.
    void* applications[3] = {};
    ask.bond_for_d(made, nullptr, &bond, applications);
    for (size_t end = 0; end < ends.size(); ++end) {
      // Geometry that came from the application has no data of its own here and keeps the handle
      // it has.
      if (ends[end]->own && applications[end]) system_.TakeOver(ends[end], applications[end]);
    }
    if (bond) system_.TakeOver(d, bond);
  }
}

}  // namespace QS3X160000
