/*
 * Plays the application side of a geometric constraint solver: it keeps geometries and bonds, and
 * answers the solver's callbacks from those records. Adding a record stores it first, then
 * registers its address with the system, which hands that address back as an untyped pointer.
 * Evaluating leaves the records alone; Apply later copies the solved changes into them, and
 * RollBack undoes that. Driving a set takes the reverse path, with the maker proposing dimensions
 * that become bonds here.
 */
#include "constraints/FakeApp.h"

#include <algorithm>

namespace fake {
namespace {

// The untyped pointers are the addresses given to the system on registration, so records must not
// move in memory while it holds them.
Geometry& G(void* g) { return *static_cast<Geometry*>(g); }
Bond& B(void* d) { return *static_cast<Bond*>(d); }

void Write(double out[3], const Point& p) { out[0] = p.x, out[1] = p.y, out[2] = p.z; }
// Counts position queries, including those made through the cone, torus and ellipse callbacks;
// direction queries are not counted.
void WritePoint(double out[3], void* g) { ++G(g).reads, Write(out, G(g).point); }
void WriteDirection(double out[3], void* g) { Write(out, G(g).direction); }
double Radius(void* g) { return G(g).a; }

// Walks sides rather than ends, so a bond without sides yields NotGiven. If g is at both ends, the
// first side wins.
HalfSpace SideOf(void* d, void* g) {
  const Bond& bond = B(d);
  for (size_t i = 0; i < bond.sides.size(); ++i) {
    if (bond.ends[i] == g) return bond.sides[i];
  }
  return HalfSpace::NotGiven;
}

// Needed by node_deleted, add_supports_g and TakeOver, which take no App from their arguments.
App* current = nullptr;  // the last that was made, or drives a set, or ends

QS3X_QSN3_frustum_functions GeometryTable() {
  QS3X_QSN3_frustum_functions t;
  t.g_type_of_g = [](void* g) { return G(g).type; };
  t.stands_for_others_g = [](void* g) -> int { return G(g).standsForOthers; };
  t.point_location = t.line_location = t.circle_centre = t.plane_location = t.cylinder_location = t.sphere_centre =
      WritePoint;
  t.line_direction = t.circle_axis = t.plane_normal = t.cylinder_axis = WriteDirection;
  t.circle_radius = t.cylinder_radius = t.sphere_radius = Radius;
  // A cone keeps its angle in a and its radius in b, unlike circles, cylinders and spheres, whose
  // radius is a. An angle of 0 gives sine 0 and cosine 1.
  t.cone_data = [](void* g, double position[3], double axis[3], double* radius, double* sine, double* cosine) {
    WritePoint(position, g), WriteDirection(axis, g);
    *radius = G(g).b, *sine = std::sin(G(g).a), *cosine = std::cos(G(g).a);
  };
  t.torus_data = [](void* g, double centre[3], double axis[3], double* major, double* minor, int*) {
    WritePoint(centre, g), WriteDirection(axis, g);
    *major = G(g).a, *minor = G(g).b;
  };
  t.ellipse_data = [](void* g, double centre[3], double axis[3], double major[3], double* a, double* b) {
    WritePoint(centre, g), WriteDirection(axis, g), Write(major, G(g).major);
    *a = G(g).a, *b = G(g).b;
  };
  t.d_type_of_d = [](void* d) { return B(d).type; };
  t.value_of_d = [](void* d) { return B(d).value; };
  t.rigid_d = [](void* d) { return B(d).isRigid ? 1 : 0; };
  t.plane_of_angle_d = [](void* d) {
    return B(d).type == DType::Angle && B(d).reference ? B(d).reference->node : nullptr;
  };
  // Returns 2 only for a distance that has a reference, whose node goes out through g; the double
  // argument is left untouched.
  t.directed_distance_of_d = [](void* d, double*, void** g) {
    if (B(d).type != DType::Distance || !B(d).reference) return 0;
    *g = B(d).reference->node;
    return 2;
  };
  t.half_space_of_g_in_d = SideOf;
  // Anything other than the first end is taken to be the second, so g must belong to the bond.
  t.equal_radius_d_type_of_g = [](void* d, void* g) {
    return B(d).isMinor[B(d).ends[0] == g ? 0 : 1] ? DType::MinorRadius : DType::MajorRadius;
  };
  // NaN in help means no value: the result is then 1 and out stays unwritten, while 0 reports
  // success.
  t.help_parameter_status_of_g_in_d = [](void* d, void*, double* out) {
    if (std::isnan(B(d).help)) return 1;
    *out = B(d).help;
    return 0;
  };
  t.node_deleted = [](int, int, void* node) { current->deleted.push_back(node); };
  // Without a goOn callback solving continues; otherwise a false answer stops it.
  t.abort_check = [](void* app, QS3X_QSN3_abort_code code) {
    auto const& goOn = static_cast<App*>(app)->goOn;
    return goOn && !goOn(static_cast<int>(code)) ? QS3X_QSN3_abort_response::Stop : QS3X_QSN3_abort_response::GoOn;
  };
  return t;
}

// Takes over what the library made.
void TakeOver(const QS3X_JXM_made_dimension& made, void*, void** bond, void* newApplication[3]) {
  Bond taken{.type = made.type, .value = made.value, .isRigid = made.rigid == 1, .d = made.d};
  for (int i = 0; i < 3; ++i) {
    const auto& end = made.geometry[i];
    // The first empty slot ends the list, so later slots are not looked at.
    if (!end.g) break;
    auto* geometry = static_cast<Geometry*>(end.application);
    if (end.creation == QS3X_JXM_made_geometry::kNew) {
      auto point = [](const double(&a)[3]) { return Point{a[0], a[1], a[2]}; };
      // Indexed by the numeric value of kind, so the order here must match that enumeration.
      const GType types[] = {GType::Point, GType::Line, GType::Circle, GType::Plane};
      current->geometries.push_back({.type = types[static_cast<int>(end.kind)],
                                     .point = point(end.position),
                                     .direction = point(end.direction),
                                     .a = end.radius,
                                     .node = end.g});
      // Reports the new record's address so that the maker can pair it with its node; existing
      // geometry leaves this slot alone.
      newApplication[i] = geometry = &current->geometries.back();
    }
    (i < 2 ? taken.ends.emplace_back() : taken.reference) = geometry;
    // Slots 0 and 1 become ends, with sides and isMinor at matching indices; slot 2 becomes the
    // reference and has neither.
    if (i < 2) {
      taken.sides.push_back(end.halfSpace);
      taken.isMinor[i] = made.type == DType::EqualRadius && end.type == GType::Torus;
    }
  }
  current->bonds.push_back(std::move(taken));
  current->made.push_back(&current->bonds.back());
  *bond = current->made.back();
}

}  // namespace

// Exact comparison of the rotation part only: the fourth column is ignored, so a move that shifts
// nothing also counts as a translation.
bool Move::IsTranslation() const {
  for (int i = 0; i < 3; ++i) {
    for (int j = 0; j < 3; ++j) {
      if (m[i][j] != (i == j ? 1 : 0)) return false;
    }
  }
  return true;
}

// w scales the translation column: 0 rotates a direction without shifting it, 1 moves a position.
Point Move::Apply(const Point& p, double w) const {
  auto row = [&](int i) { return m[i][0] * p.x + m[i][1] * p.y + m[i][2] * p.z + m[i][3] * w; };
  return {row(0), row(1), row(2)};
}

App::App() : system(this, 530002), maker(this, 530002, system) {
  current = this;
  QS3X_QSN3_frustum_functions unset;
  system.ask_frustum(unset);
  system.register_frustum(GeometryTable());
  QS3X_VRM_frustum_functions vrm;
  vrm.bond_cannot_drive_gnode = [](void* d) { return B(d).cannotDrive ? B(d).cannotDrive->node : nullptr; };
  // Codes are offset by 100 so that one goOn callback can tell the two sources apart: code 2
  // arrives as 102.
  vrm.abort_check = [](void* app, QS3X_VRM_abort_code code) {
    auto const& goOn = static_cast<App*>(app)->goOn;
    return goOn && !goOn(100 + static_cast<int>(code)) ? QS3X_VRM_abort_response::Stop : QS3X_VRM_abort_response::GoOn;
  };
  // With no addSupports callback the answer is Added.
  vrm.add_supports_g = [](void* g) {
    bool const done = !current->addSupports || current->addSupports(G(g));
    return done ? QS3X_VRM_add_supports_result::Added : QS3X_VRM_add_supports_result::Failed;
  };
  vrm.next_rule = [](void* app) {
    auto const& next = static_cast<App*>(app)->nextRule;
    return next ? next() : nullptr;
  };
  system.register_frustum(vrm);
  QS3X_KVF_frustum_functions kvf;
  // Writes just the translation entries; the rest of the matrix stays as the caller supplied it.
  kvf.initial_transform_of_rt = [](double out[4][4], void* g) {
    out[0][3] = G(g).at.x, out[1][3] = G(g).at.y, out[2][3] = G(g).at.z;
  };
  kvf.multiplier_of_pattern_d = [](void* d, void*, void*) { return B(d).multiplier; };
  kvf.flag_of_rt_constraint = [](void* d) { return B(d).places ? 1 : 0; };
  kvf.initial_spacing_of_pattern = [](double* out, void* g) { return *out = G(g).a, 1; };
  kvf.value_of_equal_distance_node = Radius;
  kvf.half_space_of_g_in_equal_distance_d = SideOf;
  system.register_frustum(kvf);
  QS3X_JXM_frustum_functions jxm;
  jxm.bond_for_d = TakeOver;
  maker.register_frustum(jxm);
  maker.initialise();
}

// Members are destroyed after this body, so callbacks raised during their teardown find this App
// and not a newer one.
App::~App() { current = this; }

std::vector<Bond*> App::DriveAlong(Geometry& set, const Point& direction) {
  const double along[] = {direction.x, direction.y, direction.z};
  current = this;
  // TakeOver appends to this list, so leftovers from an earlier drive must go first. The caller
  // receives a copy of the list, but its pointers still refer to records in bonds.
  made.clear();
  maker.add_desired_translation(set.node, along, 0);
  maker.get_bonds(this);
  maker.reset_changes();
  return made;
}

Geometry& App::Add(Geometry geometry) {
  geometries.push_back(geometry);
  geometries.back().node = system.add_g(&geometries.back());
  return geometries.back();
}

// Members must already have been added, since their nodes are what is moved into the set.
Geometry& App::AddSet(const std::vector<Geometry*>& members) {
  auto& set = Add({.type = GType::Set});
  for (auto* member : members) system.move_to_set(member->node, set.node);
  return set;
}

Geometry& App::AddSpline(const std::vector<Point>& controls, const std::vector<Geometry*>& holders) {
  std::vector<double> points, knots;
  std::vector<void*> nodes;
  for (const auto& p : controls) points.insert(points.end(), {p.x, p.y, p.z});
  // A null holder keeps its place as a null node, so positions still line up with holders.
  for (auto* holder : holders) nodes.push_back(holder ? holder->node : nullptr);
  constexpr int kDegree = 3;
  const int count = static_cast<int>(controls.size());
  // Builds clamped knots: 5 controls give 0,0,0,0,1,2,2,2,2. At least 4 controls are needed for a
  // range that is not empty.
  for (int i = 0; i < count + kDegree + 1; ++i) knots.push_back(std::clamp(i - kDegree, 0, count - kDegree));
  QS3X_QSN3_bs_data data{
      .mask = 0x173F, .degree = kDegree, .knots = knots.data(), .count = count, .points = points.data()};
  if (!nodes.empty()) data.mask |= QS3X_QSN3_bs_mask_nodes, data.nodes = nodes.data();
  auto& geometry = geometries.emplace_back(Geometry{.type = GType::SplineCurve});
  QS3X_QSN3_bs_status status;
  geometry.node = system.add_spline_g(&geometry, data, &status);
  return geometry;
}

Geometry& App::Fixed(Geometry& geometry) {
  system.fix(geometry.node);
  return geometry;
}

// The number of ends picks the call: one end fills r, two to four fill d. Only the third of four
// may be null. With any other count the bond is stored but not registered.
Bond& App::Add(Bond bond) {
  bonds.push_back(std::move(bond));
  Bond& b = bonds.back();
  const auto& ends = b.ends;
  if (ends.size() == 1) b.r = system.add_r(&b, ends[0]->node);
  if (ends.size() == 2) b.d = system.add_d(&b, ends[0]->node, ends[1]->node);
  if (ends.size() == 3) b.d = system.add_d(&b, ends[0]->node, ends[1]->node, ends[2]->node);
  if (ends.size() == 4) {
    b.d = system.add_d(&b, ends[0]->node, ends[1]->node, ends[2] ? ends[2]->node : nullptr, ends[3]->node);
  }
  return b;
}

Bond& App::AddDistance(Geometry& a, Geometry& b, double value, bool isRigid) {
  return Add({.type = DType::Distance, .value = value, .isRigid = isRigid, .ends = {&a, &b}});
}

void App::Evaluate(bool full) {
  QS3X_QSN3_solve_type type;
  system.re_evaluate(full, QS3X_QSN3_evaluate_mode::Standard, &type);
}

// Only queries the system; the geometry itself is unchanged until Apply.
Move App::MoveOf(const Geometry& geometry) const {
  Move move;
  move.change = system.transform(geometry.node, move.m, &move.a, &move.b);
  return move;
}

void App::Apply() {
  // Taken only when no backup is held, so after several Apply calls RollBack returns to the state
  // before the first.
  if (backup_.empty()) backup_ = geometries;
  for (auto& geometry : geometries) {
    const Move move = MoveOf(geometry);
    geometry.point = move(geometry.point);
    geometry.direction = move.Apply(geometry.direction, 0);
    geometry.major = move.Apply(geometry.major, 0);
    geometry.a += move.a, geometry.b += move.b;
  }
}

// Restores the records without calling the system. Read counts and nodes keep their present
// values, and geometries added after the backup are left as they are. With no backup nothing
// changes.
void App::RollBack() {
  for (size_t i = 0; i < backup_.size(); ++i) {
    backup_[i].reads = geometries[i].reads;
    backup_[i].node = geometries[i].node;
    geometries[i] = backup_[i];
  }
  backup_.clear();
}

}  // namespace fake
