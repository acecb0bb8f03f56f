/*
 * Builds and takes apart the graph of nodes that evaluations work on. Nodes are kept in lists by
 * kind, with rising ids, and links run both ways, so that erasing one end finds the other. A
 * change to what a relation works between is framed by Part and Join, and a change to how geometry
 * hangs together is told with Touch, so that the groups are made anew. Erased nodes are marked and
 * stay in memory, relations that lose an end become orphans, and the application is told once of
 * those that are its own.
 */
#include "constraints/system.h"
#include "constraints/ask.h"
#include "constraints/contact.h"

#include <algorithm>
#include <utility>

namespace QS3X160000 {
namespace {

using Role = QS3X_g_node::Role;

// Whether the application sends this type between these ends, and something can be said between them.
bool CanRelate(QS3X_QSN3_d_type type, const std::vector<QS3X_g_node*>& ends) {
  // Tries the relation on sample shapes with upright axes and sizes of 1 and 0.5, as just the
  // types matter here. Callers must have ruled out null ends and more than three of them, since
  // both arrays hold three.
  std::array<Shape, 3> shapes;
  const EndOptions options[3];
  for (size_t i = 0; i < ends.size(); ++i) {
    if (ends[i]->role != Role::Geometry) return false;
    shapes[i] = {ends[i]->type, {}, {1, 0, 0}, {0, 1, 0}, {0, 0, 1}, 1, 0.5};
  }
  // A curve lies in a plane with its own.
  for (int i : {0, 1}) {
    const bool isCurve = ends.size() == 2 && shapes[i].type == G::SplineCurve && shapes[1 - i].type == G::Plane;
    if (isCurve && type == QS3X_QSN3_d_type::Coincident) shapes[i].type = G::Plane;
  }
  return Relate(type, 1, true, shapes.data(), static_cast<int>(ends.size()), options).form != Form::None;
}

}  // namespace

// Tells of all nodes in the order of making, which each list has for itself. This takes no memory.
System::~System() {
  // Gives a cursor for one list that moves on only when its next node has the id asked for. If
  // geometries have the ids 1 and 3 and a dimension has 2, the geometry cursor waits at 3 while
  // the dimension is told. This works because `Make` appends with rising ids.
  const auto walk = [this](const auto& list) {
    return [this, next = list.begin(), end = list.end()](int id) mutable {
      if (next != end && (*next)->id == id) Forget(**next++);
    };
  };
  auto geometries = walk(g);
  auto dimensions = walk(d);
  auto radii = walk(r);
  auto equations = walk(e);
  auto values = walk(v);
  auto patterns = walk(p);
  auto ruled = walk(rules);
  for (int id = 1; id <= lastId_; ++id) {
    geometries(id), dimensions(id), radii(id), equations(id), values(id), patterns(id), ruled(id);
  }
}

// The last that the application hears of a node.
void System::Forget(Node& node) {
  if (node.isErased) return;
  // Marked before the callback, so that a node is not told twice even if the call leads back here.
  node.isErased = hasErased_ = true;
  // Nodes that the library made for itself have no application pointer and go without a word.
  if (node.application && ask.qsn.node_deleted) ask.qsn.node_deleted(0, 0, node.application);
}

QS3X_g_node* System::AddGeometry(void* application, Role role, QS3X_QSN3_g_type type) {
  auto* node = Make(g, application, role, type);
  if (role == Role::RelativeTransform) transforms_.push_back(node);
  Touch(node);
  return node;
}

QS3X_d_node* System::AddDimension(void* application, const std::vector<QS3X_g_node*>& ends) {
  // The plane of an equal distance may be missing.
  for (size_t i = 0; i < ends.size(); ++i) {
    // A missing end is allowed only as the third of four.
    if (!ends[i] && !(ends.size() == 4 && i == 2)) return nullptr;
  }
  auto type = QS3X_QSN3_d_type::Distance;
  // Here the last end settles what the dimension is, so the application is not asked for a type
  // and it stays Distance.
  const bool isDecidedByLast = ends.size() > 2 && ends.back()->role > Role::Set;
  if (isDecidedByLast) {
    if (ends[0]->role != Role::Geometry || ends[1]->role != Role::Geometry) return nullptr;
    const bool isInPlane = ends.size() == 4 && ends[2];
    if (ends.size() == 4 && ends.back()->role != Role::EqualDistance) return nullptr;
    if (isInPlane && ends[2]->type != QS3X_QSN3_g_type::Plane) return nullptr;
  } else {
    if (ask.qsn.d_type_of_d) type = ask.qsn.d_type_of_d(application);
    // The count must be tested before `CanRelate`, which has room for three ends. This also keeps
    // the missing third of four from reaching it.
    if (ends.size() > 3 || !CanRelate(type, ends)) return nullptr;
  }
  auto* node = Make(d, QS3X_VRM_all_node_types::D, application, type, ends);
  if (ends.back()->role == Role::RelativeTransform) {
    QS3X_g_node* const none = nullptr;
    const bool isOfSecond = Ask(ask.vrm.bond_cannot_drive_gnode, none, application) == ends[1];
    // The image is the end that the application did not name. If it names the second, the first is
    // the image; for another answer, or none, it is the second.
    node->image = ends[isOfSecond ? 0 : 1];
  }
  AddParameters(*node);
  Join(*node);
  return node;
}

QS3X_d_node* System::AddDimension(void* application, QS3X_p_node* first, QS3X_p_node* second) {
  // A parameter that has been released has no number any more, so it cannot be made equal to
  // another.
  if (!first || !second || !first->number || !second->number) return nullptr;
  const std::vector<QS3X_g_node*> ends = {first->number, second->number};
  auto* node = Make(d, QS3X_VRM_all_node_types::D, application, QS3X_QSN3_d_type::EqualParameter, ends);
  Join(*node);
  return node;
}

// The node gets its own copy of the shape, which answers in place of the application.
QS3X_g_node* System::AddOwn(const Shape& shape) {
  auto* node = AddGeometry(nullptr, Role::Geometry, shape.type);
  node->own = std::make_unique<const Shape>(shape);
  return node;
}

QS3X_d_node* System::AddOwn(QS3X_QSN3_d_type type, const std::vector<QS3X_g_node*>& ends, const OwnDimension& own) {
  // Null ends go first, because `CanRelate` looks into each end.
  if (std::ranges::find(ends, nullptr) != ends.end() || !CanRelate(type, ends)) return nullptr;
  auto* node = Make(d, QS3X_VRM_all_node_types::D, nullptr, type, ends);
  node->own = std::make_shared<const OwnDimension>(own);
  // Value and rigidity are set before the join, so that the dimension is complete when it enters
  // the graph.
  node->value = own.value;
  node->isRigid = own.isRigid;
  AddParameters(*node);
  Join(*node);
  return node;
}

// From here on the application answers for the node, so the own shape is dropped, and the touch
// lets its group be made anew.
void System::TakeOver(QS3X_g_node* node, void* application) {
  node->application = application;
  node->own.reset();
  Touch(node);
}

void System::TakeOver(QS3X_d_node* dimension, void* application) {
  dimension->application = application;
  dimension->own.reset();
  Touch(*dimension);
}

QS3X_r_node* System::AddDimension(void* application, QS3X_g_node* end) {
  if (!end || end->role == Role::Set || end->role == Role::RelativeTransform) return nullptr;
  auto type = QS3X_QSN3_d_type::Distance;
  // A number has no shape to try, so it stays a Distance without being tested.
  if (!end->IsNumber()) {
    if (ask.qsn.d_type_of_d) type = ask.qsn.d_type_of_d(application);
    if (!CanRelate(type, {end})) return nullptr;
  }
  auto* node = Make(r, QS3X_VRM_all_node_types::R, application, type, std::vector{end});
  Join(*node);
  return node;
}

QS3X_v_node* System::AddVariable(void* application, Dimension* dimension) {
  auto* node = Make(v, application);
  node->dimension = dimension;
  if (dimension) {
    dimension->variables.push_back(node);
    Touch(*dimension);
  } else {
    // A variable without a dimension carries its own number as a hidden node, which is why it goes
    // through the same grouping as geometry.
    node->number = AddGeometry(nullptr, Role::Variable, QS3X_QSN3_g_type::Point);
  }
  return node;
}

// Nothing is joined yet: an equation without terms works between nothing, and each term joins it
// anew.
QS3X_e_node* System::AddEquation(void* application, std::optional<double> constant) {
  auto* node = Make(e, application);
  node->constant = constant;
  return node;
}

bool System::AddTerm(QS3X_e_node* equation, const QS3X_e_node::Term& term) {
  if (!equation || !term.variable) return false;
  const auto& variable = *term.variable;
  // A variable that lost its dimension has neither that nor a number, so there is nothing to put
  // into the equation.
  if (variable.dimension ? variable.dimension->isOrphan : !variable.number) equation->isOrphan = true;
  equation->terms.push_back(term);
  term.variable->equations.push_back(equation);
  // Comes after the term is stored on both sides, as the join goes by what the equation holds by
  // then.
  Join(*equation);
  return true;
}

QS3X_p_node* System::AddParameter(void* application, QS3X_g_node* geometry, QS3X_d_node* dimension) {
  if (!geometry || !dimension) return nullptr;
  for (int i : {0, 1}) {
    // Parameter i belongs to end i: geometry that is the second end gets the second parameter. If
    // it is both ends, the first that has a parameter is taken.
    if (!dimension->parameters[i] || dimension->ends[i] != geometry) continue;
    auto* node = Make(p, application);
    node->g = geometry;
    node->number = dimension->parameters[i];
    // Both are told who names them, so that erasing either one can release the parameter.
    for (auto* named : {node->g, node->number}) named->namedBy.push_back(node);
    return node;
  }
  return nullptr;
}

QS3X_rule_node* System::AddRule(void* application, std::vector<QS3X_VRM_rule_data> records, double order) {
  for (const auto& record : records) {
    if (!record.g[0]) return nullptr;
  }
  if (records.empty()) return nullptr;
  auto* node = Make(rules, application);
  node->records = std::move(records);
  node->order = order;
  Join(*node);
  return node;
}

// A bond belongs to one rule at most. The answer is false when it has one already, this rule
// included; the records give way to bonds in either case.
bool System::AddBond(QS3X_rule_node* rule, Dimension* bond) {
  if (!rule || !bond) return false;
  Part(*rule);
  rule->records.clear();
  const bool isFree = !bond->rule;
  if (isFree) {
    bond->rule = rule;
    rule->bonds.push_back(bond);
  }
  Join(*rule);
  return isFree;
}

void System::Fix(QS3X_g_node* node) {
  // Touched before and after, since being fixed changes what hangs together: the first reaches the
  // old neighbours, the second the new ones.
  Touch(node);
  node->isFixed = !node->isFixed;
  Touch(node);
}

bool System::MoveToSet(QS3X_g_node* node, QS3X_g_node* set) {
  if (!node || (set && set->role != Role::Set)) return false;
  if (node->set == set) return true;
  // Walks up from the new set to keep sets free of circles. With A in B and B in C, moving C into
  // A meets C on the way and is refused.
  for (auto* above = set; above; above = above->set) {
    if (above == node) return false;
  }
  Touch(node);
  if (node->set) std::erase(node->set->members, node);
  node->set = set;
  if (set) set->members.push_back(node);
  Touch(node);
  return true;
}

// Leaves the sets first, then the relations, then the nodes that name it, and is told last, when
// nothing in the graph leads to it any more.
void System::Erase(QS3X_g_node* node) {
  Touch(node);
  MoveToSet(node, nullptr);
  while (!node->members.empty()) MoveToSet(node->members.back(), nullptr);
  for (Node* relation : node->uses) {
    Touch(*relation);
    std::erase(relation->joined, node);
    if (relation->kind == QS3X_VRM_all_node_types::D || relation->kind == QS3X_VRM_all_node_types::R) {
      auto* dimension = static_cast<Dimension*>(relation);
      if (dimension->reference == node) {
        dimension->reference = nullptr;
        // A node that was just the reference is no end, so the dimension lives on without it and
        // is no orphan.
        if (std::ranges::find(dimension->ends, node) == dimension->ends.end()) continue;
      }
      // Null keeps the place of the lost end, so that the other ends stay at their positions.
      std::ranges::replace(dimension->ends, node, nullptr);
    }
    relation->isOrphan = true;
    if (relation->kind == QS3X_VRM_all_node_types::Rule) {
      for (auto& record : static_cast<QS3X_rule_node*>(relation)->records)
        std::ranges::replace(record.g, node, nullptr);
    }
  }
  // The list is taken out first, because `Release` erases from the `namedBy` of this very node and
  // would otherwise change it during the loop.
  for (Node* by : std::exchange(node->namedBy, {})) {
    if (by->kind == QS3X_VRM_all_node_types::P) {
      Release(static_cast<QS3X_p_node&>(*by));
    } else {
      auto* other = static_cast<QS3X_g_node*>(by);
      if (other->direction == node) other->direction = nullptr;
      std::ranges::replace(other->controls, node, nullptr);
    }
  }
  if (node->direction) std::erase(node->direction->namedBy, node);
  for (auto* control : node->controls) {
    if (control) std::erase(control->namedBy, node);
  }
  Forget(*node);
}

// Its variables outlive it with nothing left to measure. The equations that use them are parted
// while the dimension is still there to be found, and joined again once the variables have let go
// of it.
void System::Erase(Dimension* dimension) {
  Part(*dimension);
  for (auto* variable : dimension->variables) {
    for (auto* equation : variable->equations) {
      Part(*equation);
      equation->isOrphan = true;
    }
    variable->dimension = nullptr;
    for (auto* equation : variable->equations) Join(*equation);
  }
  if (auto* rule = dimension->rule) {
    Part(*rule);
    std::erase(rule->bonds, dimension);
    Join(*rule);
  }
  for (auto* parameter : dimension->parameters) {
    // Parameters are nodes that were made for this dimension, so they go with it.
    if (parameter) Erase(parameter);
  }
  Forget(*dimension);
}

void System::Erase(QS3X_e_node* equation) {
  Part(*equation);
  for (const auto& term : equation->terms) std::erase(term.variable->equations, equation);
  Forget(*equation);
}

void System::Erase(QS3X_v_node* variable) {
  for (auto* equation : variable->equations) {
    // Parted before the terms change, so that the links undone are those that the join made.
    Part(*equation);
    equation->isOrphan = true;
    std::erase_if(equation->terms, [=](const auto& term) { return term.variable == variable; });
    Join(*equation);
  }
  if (variable->dimension) {
    Touch(*variable->dimension);
    std::erase(variable->dimension->variables, variable);
  }
  if (variable->number) Erase(variable->number);
  Forget(*variable);
}

void System::Erase(QS3X_p_node* parameter) {
  Release(*parameter);
  Forget(*parameter);
}

// Sets both to null, so a second call finds nothing to do and the parameter can be erased later
// without harm.
void System::Release(QS3X_p_node& parameter) {
  for (auto* named : {parameter.g, parameter.number}) {
    if (named) std::erase(named->namedBy, &parameter);
  }
  parameter.g = parameter.number = nullptr;
}

void System::Erase(QS3X_rule_node* rule) {
  Part(*rule);
  // The dimensions stay and are without a rule again, so another rule can take them as bonds.
  for (auto* bond : rule->bonds) bond->rule = nullptr;
  Forget(*rule);
}

}  // namespace QS3X160000
