#include <algorithm>

#include "constraints/system.h"

namespace QS3X160000 {
namespace {

using Role = QS3X_g_node::Role;
using D = QS3X_QSN3_d_type;

// Asks the application, if it has set the callback.
template <class Answer, class... Args>
Answer Ask(Answer (*callback)(Args...), Answer neutral, std::type_identity_t<Args>... args) {
  return callback ? callback(args...) : neutral;
}

Shape ReadTransform(QS3X_KVF_frustum_functions const& ask, void* application) {
  double m[4][4] = {{1, 0, 0, 0}, {0, 1, 0, 0}, {0, 0, 1, 0}, {0, 0, 0, 1}};
  if (ask.initial_transform_of_rt) ask.initial_transform_of_rt(m, application);
  auto column = [&m](int i) { return Vec{m[0][i], m[1][i], m[2][i]}; };
  return {QS3X_QSN3_g_type::Set, column(3), column(0), column(1), column(2)};
}

// The part of a geometry to which a dimension measures.
QS3X_QSN3_g_type PartOf(QS3X_QSN3_g_type type, QS3X_QSN3_dimension_to to) {
  using enum QS3X_QSN3_g_type;
  bool const isRound = type == Cylinder || type == Cone || type == Circle || type == Torus;
  if (to == QS3X_QSN3_dimension_to::Axis && isRound) return Line;
  if (to == QS3X_QSN3_dimension_to::CentreCircle && type == Torus) return Circle;
  return type;
}

}  // namespace

double System::AskValue(Dimension const& dimension) const {
  return dimension.own ? dimension.own->value : Ask(ask.qsn.value_of_d, 0.0, dimension.application);
}

bool System::AskRigid(Dimension const& dimension) const {
  return dimension.own ? dimension.own->isRigid : Ask(ask.qsn.rigid_d, 0, dimension.application) != 0;
}

// The constant and the coefficients of an equation.
std::vector<double> System::AskNumbers(QS3X_e_node const& equation) const {
  std::vector<double> numbers = {equation.constant ? *equation.constant
                                                   : Ask(ask.qsn.constant_of_e, 0.0, equation.application)};
  for (auto const& term : equation.terms) {
    numbers.push_back(term.object ? Ask(ask.qsn.coefficient_value, 0.0, 0, 0, term.object) : term.coefficient);
  }
  return numbers;
}

// The geometry that gives a distance its direction or an angle its plane.
void System::AskReference(Node& relation) {
  if (relation.kind != QS3X_VRM_all_node_types::D) return;
  auto& dimension = static_cast<Dimension&>(relation);
  QS3X_g_node* reference = nullptr;
  if (dimension.own) {
    reference = dimension.own->reference;
  } else if (dimension.type == D::Angle) {
    reference = Ask(ask.qsn.plane_of_angle_d, reference, dimension.application);
  } else if (dimension.type == D::Distance && dimension.ends.size() == 2) {
    constexpr int kAlongGeometry = 2;
    double direction[3] = {};
    void* along = nullptr;
    if (Ask(ask.qsn.directed_distance_of_d, 0, dimension.application, direction, &along) == kAlongGeometry) {
      reference = static_cast<QS3X_g_node*>(along);
    }
  }
  if (reference == dimension.reference) return;
  dimension.reference = reference;
  if (reference) reference->uses.push_back(&relation);
}

Shape System::ShapeOf(QS3X_g_node const* node) const {
  if (node->own) return *node->own;
  if (node->role == Role::Geometry) return ReadShape(ask.qsn, node->type, node->application);
  if (node->role == Role::RelativeTransform) return ReadTransform(ask.kvf, node->application);
  Shape shape{node->type, {}, {1, 0, 0}, {0, 1, 0}, {0, 0, 1}};
  if (node->role == Role::Set) {
    // It turns about its first member.
    if (!node->members.empty()) shape.point = ShapeOf(node->members.front()).point;
  } else if (node->role == Role::Pattern) {
    Ask(ask.kvf.initial_spacing_of_pattern, 0, &shape.a, node->application);
  } else if (node->role == Role::EqualDistance) {
    shape.a = Ask(ask.kvf.value_of_equal_distance_node, 0.0, node->application);
  }
  return shape;
}

Shape const& System::StartShape(QS3X_g_node* node) {
  if (node->readAt == reading_) return node->start;
  node->readAt = reading_;
  node->start = ShapeOf(node);
  if (journal.IsOpen()) journal.Note(*node, node->start);
  return node->start;
}

EndOptions System::AskOptions(Dimension const& dimension, int end) const {
  if (dimension.own) return {dimension.own->halfSpace[end], dimension.own->second[end]};
  void* const bond = dimension.application;
  void* const g = dimension.ends[end]->application;
  EndOptions options;
  if (dimension.ends.back()->role == Role::EqualDistance) {
    options.halfSpace = Ask(ask.kvf.half_space_of_g_in_equal_distance_d, options.halfSpace, bond, g);
  } else if (dimension.type == D::Distance || dimension.type == D::Tangent) {
    options.halfSpace = Ask(ask.qsn.half_space_of_g_in_d, options.halfSpace, bond, g);
  } else if (dimension.type == D::EqualRadius) {
    options.second = Ask(ask.qsn.equal_radius_d_type_of_g, D::MajorRadius, bond, g) == D::MinorRadius;
  }
  return options;
}

// What a dimension measures, in the branch that its start shapes choose.
Measure System::MeasureOf(Dimension const& dimension) {
  auto const& ends = dimension.ends;
  auto* last = ends.back();
  Measure measure;
  Relation& relation = measure.relation;
  auto add = [&](QS3X_g_node* node, bool follows = false) {
    measure.ends[measure.count++] = {node, StartShape(node), node->IsStill() ? End::kStill : node->body, follows};
  };

  if (last->role == Role::RelativeTransform) {
    bool const places = Ask(ask.kvf.flag_of_rt_constraint, 0, dimension.application) != 0;
    add(ends[0]), add(ends[1]), add(last, !places);
    relation.form = Form::Image;
    return measure;
  }
  if (last->role == Role::Pattern && ends.size() > 1) {
    if (!last->direction) return measure;
    add(ends[0]), add(ends[1]), add(last), add(last->direction, true);
    bool const isLinear = last->pattern == QS3X_KVF_pattern_type::Linear;
    relation.form = isLinear ? Form::LinearPattern : Form::CircularPattern;
    relation.multiplier =
        Ask(ask.kvf.multiplier_of_pattern_d, 0, dimension.application, ends[0]->application, ends[1]->application);
    return measure;
  }
  if (last->IsNumber() && ends.size() == 1) {
    add(last);
    relation = {.form = Form::FirstSize, .value = dimension.value};
    return measure;
  }

  bool const isEqualDistance = last->role == Role::EqualDistance;
  auto* held = dimension.own || ends.size() == 1
                   ? nullptr
                   : Ask(ask.vrm.bond_cannot_drive_gnode, (QS3X_g_node*)nullptr, dimension.application);
  std::array<Shape, 4> shapes;
  std::array<EndOptions, 4> options;
  int const count = static_cast<int>(ends.size()) - (ends.size() > 2 && isEqualDistance ? ends.size() - 2 : 0);
  for (int i = 0; i < count; ++i) {
    add(ends[i], held && ends[i]->Root() == held->Root());
    Shape& shape = measure.ends[i].start;
    if (!dimension.own && ends.size() > 1) {
      shape.type = PartOf(shape.type, Ask(ask.qsn.dimension_to_of_g_in_d, QS3X_QSN3_dimension_to::Geometry,
                                          dimension.application, ends[i]->application));
    }
    shapes[i] = shape;
    options[i] = AskOptions(dimension, i);
  }
  if (isEqualDistance) {
    bool const isInPlane = ends.size() == 4 && ends[2];
    relation = RelateEqualDistance(shapes.data(), isInPlane, options.data());
    add(last);
    if (isInPlane) add(ends[2], true);
    return measure;
  }
  if (dimension.reference) {
    add(dimension.reference, true);
    shapes[measure.count - 1] = measure.ends[measure.count - 1].start;
  }
  relation = Relate(dimension.type, dimension.value, dimension.isRigid, shapes.data(), measure.count, options.data());
  return measure;
}

// The same with the ends where the last evaluation put them.
Measure System::SolvedMeasureOf(Dimension dimension) {
  if (!isEvaluated_) {
    dimension.value = AskValue(dimension);
    dimension.isRigid = AskRigid(dimension);
  }
  Measure measure = MeasureOf(dimension);
  for (int i = 0; i < measure.count; ++i) {
    End& end = measure.ends[i];
    if (auto const* motion = Motion(end.node)) end.start = Moved(end.start, *motion);
  }
  return measure;
}

System::Standing System::StandingOf(Dimension const& dimension) const {
  if (dimension.isOrphan) return Standing::Orphan;
  auto* const root = dimension.ends.front()->Root();
  bool isStill = true, isPassive = false, isOneSet = root->role == Role::Set;
  for (auto* end : dimension.ends) {
    if (!end) continue;
    isStill = isStill && end->IsStill();
    isPassive = isPassive || end->Root()->isPassive;
    isOneSet = isOneSet && end->Root() == root;
  }
  if (isStill && isPassive) return Standing::Passive;
  return isStill ? Standing::BetweenFixed : isOneSet ? Standing::InOneSet : Standing::Free;
}

void System::ReadDimension(Dimension& dimension, std::vector<Condition>& conditions) {
  if (StandingOf(dimension) != Standing::Free) return;
  Condition condition;
  static_cast<Measure&>(condition) = MeasureOf(dimension);
  if (condition.relation.form == Form::None) return;
  condition.node = &dimension;
  condition.isDriving = !dimension.isRigid;
  // With a variable it only measures, unless the application is driving it now.
  if (dimension.variable) {
    bool const isDriven = std::abs(ValueAtStart(condition) - dimension.value) > kLinearTolerance;
    condition.isDriving = condition.isDriving && isDriven;
    condition.relation.imposesValue = condition.isDriving;
  }
  conditions.push_back(std::move(condition));
}

void System::ReadEquation(QS3X_e_node& equation, std::vector<Condition>& conditions) {
  Condition condition;
  condition.node = &equation;
  condition.isDriving = !equation.constant;
  condition.relation.value = equation.told.front();
  bool isStill = true;
  for (size_t i = 0; i < equation.terms.size(); ++i) {
    auto const& variable = *equation.terms[i].variable;
    Measure measure;
    if (variable.dimension) {
      measure = MeasureOf(*variable.dimension);
    } else {
      measure.relation.form = Form::FirstSize;
      measure.ends[measure.count++] = {variable.number, StartShape(variable.number), variable.number->body};
    }
    measure.relation.value = 0;
    for (int end = 0; end < measure.count; ++end) isStill = isStill && measure.ends[end].body == End::kStill;
    condition.terms.push_back({equation.told[i + 1], measure});
  }
  if (!isStill) conditions.push_back(std::move(condition));
}

void System::Read(Group& group, bool withRules) {
  std::vector<Body> bodies;
  for (auto* node : group.geometries) {
    if (node->set) continue;
    node->body = static_cast<int>(bodies.size());
    Body body{.centre = StartShape(node).point, .isNumber = node->IsNumber()};
    if (node->role == Role::Geometry) {
      using enum QS3X_QSN3_g_type;
      bool const hasTwo = node->type == Torus || node->type == Ellipse;
      bool const hasOne = node->type == Circle || node->type == Cylinder || node->type == Sphere || node->type == Cone;
      body.sizes = hasTwo ? 2 : hasOne ? 1 : 0;
    } else if (node->IsNumber()) {
      body.sizes = 1;
    }
    bodies.push_back(body);
  }

  std::vector<Condition> conditions;
  for (auto* node : group.geometries) {
    if (!node->set) continue;
    StartShape(node);
    node->body = node->Root()->body;
    if (!node->isFixed) continue;
    conditions.push_back(Unchanged(*node, Form::Coincident, *node));
    conditions.back().ends[0].body = node->body;
  }
  for (Node* relation : group.relations) {
    if (relation->kind == QS3X_VRM_all_node_types::E) {
      ReadEquation(static_cast<QS3X_e_node&>(*relation), conditions);
    } else if (relation->kind == QS3X_VRM_all_node_types::Rule) {
      auto& rule = static_cast<QS3X_rule_node&>(*relation);
      if (withRules && rule.IsImposed()) ReadRule(rule, conditions);
    } else if (auto& dimension = static_cast<Dimension&>(*relation); !dimension.rule) {
      ReadDimension(dimension, conditions);
    }
  }
  group.component.Begin(std::move(bodies), std::move(conditions));
}

Condition System::Unchanged(QS3X_g_node& node, Form form, Node& by) {
  Condition condition;
  condition.node = &by;
  condition.relation.form = form;
  condition.ends[0] = {&node, StartShape(&node), node.IsStill() ? End::kStill : node.body};
  condition.ends[1] = {&node, node.start, End::kStill};
  condition.count = form == Form::FirstSize || form == Form::SecondSize ? 1 : form == Form::ShiftedAlong ? 3 : 2;
  return condition;
}

namespace {

// A direction that nothing moves.
End Still(double const (&direction)[3]) {
  Rotation const frame = FrameOf({direction[0], direction[1], direction[2]});
  return {nullptr, {QS3X_QSN3_g_type::Line, {}, frame.x, frame.y, frame.z}};
}

}  // namespace

// The relation between the geometries of a rule stays as it is.
Condition System::Kept(QS3X_VRM_rule_data const& record) {
  using enum QS3X_VRM_rule_type;
  Condition condition;
  for (auto* node : record.g) {
    if (!node) continue;
    condition.ends[condition.count++] = {node, StartShape(node), node->IsStill() ? End::kStill : node->body};
  }
  if (condition.count == 1) condition.ends[condition.count++] = Still(record.axis);

  D const type = record.type == KeepParallel     ? D::Parallel
                 : record.type == KeepCoincident ? D::Coincident
                 : record.type == KeepDistance   ? D::Distance
                                                 : D::Angle;
  std::array<Shape, 4> shapes;
  for (int i = 0; i < condition.count; ++i) shapes[i] = condition.ends[i].start;
  EndOptions const options[4];
  condition.relation = Relate(type, 1, false, shapes.data(), condition.count, options);
  condition.relation = Relate(type, ValueAtStart(condition), true, shapes.data(), condition.count, options);
  return condition;
}

void System::ReadRule(QS3X_rule_node& rule, std::vector<Condition>& conditions) {
  using enum QS3X_VRM_rule_type;
  if (rule.isOrphan) return;
  size_t const first = conditions.size();
  auto keep = [&](QS3X_g_node& node, Form form) -> Condition& {
    return conditions.emplace_back(Unchanged(node, form, rule));
  };
  for (auto* bond : rule.bonds) ReadDimension(*bond, conditions);
  for (auto const& record : rule.records) {
    if (!rule.bonds.empty()) break;
    if (record.type == RelativeAngle || (record.type >= KeepPlanarAngle && record.type <= KeepDistance)) {
      conditions.push_back(Kept(record));
      conditions.back().node = &rule;
      continue;
    }
    for (auto* node : record.g) {
      if (!node) continue;
      if (record.type == DoNotMove) keep(*node, Form::Coincident);
      if (record.type == DoNotRotate || record.type == Translate) keep(*node, Form::Unturned);
      if (record.type == MinimiseTranslation) keep(*node, Form::Unshifted);
      if (record.type == Translate) keep(*node, Form::ShiftedAlong).ends[2] = Still(record.translate);
      if (record.type == KeepMinorRadius) keep(*node, Form::SecondSize).relation.value = node->start.b;
      if (record.type == KeepRadius || record.type == KeepHalfAngle || record.type == KeepPatternValue) {
        keep(*node, Form::FirstSize).relation.value = node->start.a;
      }
    }
  }
  for (size_t i = first; i < conditions.size(); ++i) {
    conditions[i].rule = &rule;
    conditions[i].isDriving = false;
  }
}

}  // namespace QS3X160000
