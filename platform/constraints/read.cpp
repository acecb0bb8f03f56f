/*
 * Collects what a solve starts from: values, numbers, references, options and shapes. Where a node
 * or dimension has its own data, that is used and the application is not asked. StartShape keeps
 * the result of ShapeOf for the length of one reading and stamps the node when its shape differs
 * from the last one. AskReference also renews links when a dimension gets another reference.
 */
#include <algorithm>

#include "constraints/ask.h"
#include "constraints/system.h"

namespace QS3X160000 {
namespace {

using Role = QS3X_g_node::Role;
using D = QS3X_QSN3_d_type;

// The identity remains when the callback is null. Axes are columns and the translation is column
// 3, so m[0][3] = 5 gives a point whose first coordinate is 5.
Shape ReadTransform(const QS3X_KVF_frustum_functions& ask, void* application) {
  double m[4][4] = {{1, 0, 0, 0}, {0, 1, 0, 0}, {0, 0, 1, 0}, {0, 0, 0, 1}};
  if (ask.initial_transform_of_rt) ask.initial_transform_of_rt(m, application);
  auto column = [&m](int i) { return Vec{m[0][i], m[1][i], m[2][i]}; };
  return {QS3X_QSN3_g_type::Set, column(3), column(0), column(1), column(2)};
}

// Free forms are made anew by each reading.
bool AreSame(const Shape& a, const Shape& b) {
  // One form on either side is enough for false, so StartShape counts such a node as changed in
  // each reading.
  return !a.form && !b.form && a.type == b.type && a.point == b.point && a.x == b.x && a.y == b.y && a.z == b.z &&
         a.a == b.a && a.b == b.b;
}

}  // namespace

double System::AskValue(const Dimension& dimension) const {
  return dimension.own ? dimension.own->value : Ask(ask.qsn.value_of_d, 0.0, dimension.application);
}

bool System::AskRigid(const Dimension& dimension) const {
  return dimension.own ? dimension.own->isRigid : Ask(ask.qsn.rigid_d, 0, dimension.application) != 0;
}

// The constant and the coefficients of an equation.
std::vector<double> System::AskNumbers(const QS3X_e_node& equation) const {
  // The constant comes first, so the number of term i stands at index i + 1.
  std::vector<double> numbers = {equation.constant ? *equation.constant
                                                   : Ask(ask.qsn.constant_of_e, 0.0, equation.application)};
  for (const auto& term : equation.terms) {
    numbers.push_back(term.object ? Ask(ask.qsn.coefficient_value, 0.0, 0, 0, term.object) : term.coefficient);
  }
  return numbers;
}

// The geometry that gives a distance its direction or an angle its plane, or null.
QS3X_g_node* System::ReferenceOf(const Dimension& dimension) const {
  if (dimension.own) return dimension.own->reference;
  if (dimension.kind != QS3X_VRM_all_node_types::D) return nullptr;
  if (dimension.type == D::Angle) {
    return Ask(ask.qsn.plane_of_angle_d, static_cast<QS3X_g_node*>(nullptr), dimension.application);
  }
  if (dimension.type != D::Distance || dimension.ends.size() != 2) return nullptr;
  constexpr int kAlongGeometry = 2;
  double direction[3] = {};
  void* along = nullptr;
  const int kind = Ask(ask.qsn.directed_distance_of_d, 0, dimension.application, direction, &along);
  // Only this kind lets along be taken for a node; for the others the result is null.
  return kind == kAlongGeometry ? static_cast<QS3X_g_node*>(along) : nullptr;
}

void System::AskReference(Node& relation) {
  if (relation.kind != QS3X_VRM_all_node_types::D) return;
  auto& dimension = static_cast<Dimension&>(relation);
  QS3X_g_node* reference = ReferenceOf(dimension);
  // Links are renewed only on a change, so asking again with the same outcome leaves them alone.
  if (reference == dimension.reference) return;
  dimension.reference = reference;
  auto relink = [](Node& node) { Unlink(node), Link(node); };
  relink(relation);
  if (dimension.rule) relink(*dimension.rule);
  for (auto* variable : dimension.variables) {
    for (auto* equation : variable->equations) relink(*equation);
  }
}

Shape System::ShapeOf(QS3X_g_node* node) {
  using enum QS3X_QSN3_g_type;
  if (node->own) return *node->own;
  if (node->role == Role::Geometry) {
    const bool isAsked = node->type == SweepSurface || node->type == ParametricSurface;
    if (isAsked) node->form = std::make_shared<AskedSurface>(ask.qsn, node->type, node->application);
    if (!node->form) return ReadShape(ask.qsn, node->type, node->application);
    const Rotation& frame = node->form->Frame();
    return {node->type, node->form->Origin(), frame.x, frame.y, frame.z, 0, 0, node->form};
  }
  if (node->role == Role::Parameter) return StartParameters(*node);
  if (node->role == Role::RelativeTransform) return ReadTransform(ask.kvf, node->application);
  // The remaining roles start from unit axes and add only what they have: a middle, or a number in
  // a.
  Shape shape{node->type, {}, {1, 0, 0}, {0, 1, 0}, {0, 0, 1}};
  if (node->role == Role::Set) {
    // It turns about the middle of its places: how it came to be put together does not count.
    int places = 0;
    // Places at x = 0, 4 and 5 give a middle of 9 / 3 = 3. Pivots would pull it aside and are
    // passed over.
    for (auto* member : node->members) {
      if (member->type != QS3X_QSN3_g_type::Point || member->isPivot) continue;
      shape.point = shape.point + ShapeOf(member).point;
      ++places;
    }
    if (places > 0) {
      shape.point = shape.point * (1.0 / places);
    } else if (!node->members.empty()) {
      // Without a place to average, the first member gives the point, even if it is a pivot; an
      // empty set keeps the default one.
      shape.point = ShapeOf(node->members.front()).point;
    }
  } else if (node->role == Role::Pattern) {
    Ask(ask.kvf.initial_spacing_of_pattern, 0, &shape.a, node->application);
  } else if (node->role == Role::EqualDistance) {
    shape.a = Ask(ask.kvf.value_of_equal_distance_node, 0.0, node->application);
  }
  return shape;
}

const Shape& System::StartShape(QS3X_g_node* node) {
  if (node->readAt == reading_) return node->start;
  // Set before ShapeOf runs, so a nested request for this node in the same reading gets the stored
  // start instead of reading again.
  node->readAt = reading_;
  Shape shape = ShapeOf(node);
  // While changedAt is 0, no shape has been stored yet, so the first one counts as a change
  // whatever start holds.
  if (node->changedAt == 0 || !AreSame(shape, node->start)) {
    node->start = std::move(shape);
    node->changedAt = changedAt_ = reading_;
  }
  // Noted even when the shape is unchanged, but once per reading, because later calls return at
  // the top.
  if (journal.IsOpen()) journal.Note(*node, node->start);
  return node->start;
}

EndOptions System::AskOptions(const Dimension& dimension, int end) const {
  if (dimension.own) return {dimension.own->halfSpace[end], dimension.own->second[end]};
  void* const bond = dimension.application;
  void* const g = dimension.ends[end]->application;
  EndOptions options;
  // Tested before the type, because an end of an equal distance is asked about through another
  // function than that of a plain distance.
  if (dimension.ends.back()->role == Role::EqualDistance) {
    options.halfSpace = Ask(ask.kvf.half_space_of_g_in_equal_distance_d, options.halfSpace, bond, g);
  } else if (dimension.type == D::Distance || dimension.type == D::Tangent) {
    options.halfSpace = Ask(ask.qsn.half_space_of_g_in_d, options.halfSpace, bond, g);
  } else if (dimension.type == D::EqualRadius) {
    options.second = Ask(ask.qsn.equal_radius_d_type_of_g, D::MajorRadius, bond, g) == D::MinorRadius;
  }
  return options;
}

}  // namespace QS3X160000
