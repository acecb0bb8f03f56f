#pragma once

#include <memory>
#include <optional>
#include <vector>

#include "constraints/component.h"
#include "constraints/qs3x.h"

namespace QS3X160000 {

struct Node {
  Node(QS3X_VRM_all_node_types kind, void* application) : kind(kind), application(application) {}

  QS3X_VRM_all_node_types kind;
  void* application;  // a node without one is solved, but never listed
  int id = 0;         // in the order of making, over all kinds
  bool isErased = false;
  bool isOrphan = false;             // something that it names was erased: it imposes nothing
  int visit = 0;                     // the last grouping that came by
  bool isMeasurable = true;          // between its ends as the last evaluation found them
  bool isTold = false;               // the application has told another value since it was read
  std::vector<QS3X_g_node*> joined;  // the geometries between which it works; they know of it
};

// A motion that the application tells: the rotation is about the origin, and comes first.
struct Given {
  Rotation rotation;
  Vec shift;
  double size[2] = {};
  bool stays = false;  // there, and does not only set out from there
};

// What the library says itself of a dimension that it made, until the application has taken it over.
struct OwnDimension {
  double value = 0;
  bool isRigid = true;
  QS3X_QSN3_half_space halfSpace[3] = {};
  bool second[3] = {};               // equal radius: the minor radius
  QS3X_g_node* reference = nullptr;  // an angle is measured about its direction
};

// What a d- and an r-node have in common.
struct Dimension : Node {
  Dimension(QS3X_VRM_all_node_types kind, void* application, QS3X_QSN3_d_type type, std::vector<QS3X_g_node*> ends)
      : Node(kind, application), type(type), ends(std::move(ends)) {}

  QS3X_QSN3_d_type type;
  std::vector<QS3X_g_node*> ends;       // null where one was erased; a last one that is no geometry decides what holds
  std::vector<QS3X_v_node*> variables;  // that stand for its value
  QS3X_rule_node* rule = nullptr;       // holds it or lets it go
  std::shared_ptr<const OwnDimension> own;  // of few
  const QS3X_g_node* image = nullptr;       // with a transform: the end that shows the other one

  // As last told by the application.
  QS3X_g_node* reference = nullptr;  // gives a distance its direction or an angle its plane
  QS3X_g_node* parameters[2] = {};   // numbers: where it touches an end that has parameters
  double value = 0;
  bool isRigid = true;
};

struct QS3X_d_node : Dimension {
  using Dimension::Dimension;
};
struct QS3X_r_node : Dimension {
  using Dimension::Dimension;
};

struct QS3X_g_node : Node {
  enum class Role { Geometry, Set, RelativeTransform, Pattern, EqualDistance, Variable, Parameter };

  QS3X_g_node(void* application, Role role, QS3X_QSN3_g_type type)
      : Node(QS3X_VRM_all_node_types::G, application), role(role), type(type) {}

  bool IsNumber() const { return role >= Role::Pattern; }
  QS3X_g_node* Root() { return set ? set->Root() : this; }
  const QS3X_g_node* Root() const { return set ? set->Root() : this; }
  // It cannot move: fixed, not reached by configure, or a member of such a set.
  bool IsStill() const { return isFixed || isPassive || (set && set->IsStill()); }
  bool IsConstant() const { return isPlaced || IsStill(); }  // for whatever it is related to
  bool IsFixed() const { return isFixed || (set && set->IsFixed()); }

  Role role;
  QS3X_QSN3_g_type type;
  bool standsForOthers = false;  // as the plane of a class, or the axis of a cylinder
  bool isDatum = false;          // a plane that no face shows
  bool isPivot = false;          // a point about which the set turns
  bool isRoundEnd = false;       // an arc that is as wide as its sides are apart
  bool isFirmEnd = false;        // and takes one along with the other, rather than get another radius
  bool isEye = false;            // one that rounds a corner, too, about a bore
  bool isEndOfEar = false;       // and stays there when it gets another radius
  bool isFixed = false;
  bool isPassive = false;
  bool isPlaced = false;   // a transform between fixed things: it could move, but for these
  bool isDesired = false;  // configure starts here, though nothing drives it
  bool isSeed = false;     // of the last configure: something drives it
  bool isReached = false;  // by the last configure
  QS3X_VRM_freedom_excitation_status excitation = QS3X_VRM_freedom_excitation_status::NotReached;
  QS3X_g_node* set = nullptr;
  std::vector<QS3X_g_node*> members;
  std::vector<Node*> uses;           // the d-, r-, e- and rule nodes that name it, in the order of making
  std::vector<Node*> namedBy;        // the patterns, splines and p-nodes that do, in the order in which they began
  QS3X_g_node* direction = nullptr;  // of a pattern
  QS3X_KVF_pattern_type pattern = QS3X_KVF_pattern_type::Linear;
  std::shared_ptr<const FreeForm> form;  // of a spline, or of a surface that the application evaluates
  std::vector<QS3X_g_node*> controls;    // of a spline: which points hold its control points, or null
  Dimension* dimension = nullptr;        // of a parameter: the dimension that touches there
  std::unique_ptr<const Shape> own;      // of a geometry that the library made, until the application has taken it over

  std::unique_ptr<const Given> given;  // where the next evaluation finds it

  bool isTouched = false;
  bool hasMoved = false;  // so the application changes its shape, or puts it back, without a word

  // The last evaluation.
  Shape start;
  int readAt = 0;     // the last reading that asked for it
  int changedAt = 0;  // the one that found another shape
  struct Group* group = nullptr;
  int body = 0;
  const QS3X_g_node* part = nullptr;  // of which it is an image
  // Of what cannot leave its part: that is the body, and this the frame in which it is shown.
  QS3X_g_node* shown = nullptr;
  std::unique_ptr<const Shape> place;
};

struct QS3X_v_node : Node {
  explicit QS3X_v_node(void* application) : Node(QS3X_VRM_all_node_types::V, application) {}
  Dimension* dimension = nullptr;  // whose value it is; else it is free
  QS3X_g_node* number = nullptr;   // a free one
  std::vector<QS3X_e_node*> equations;
};

struct QS3X_e_node : Node {
  struct Term {
    double coefficient;
    void* object;  // gives the coefficient, when there is one
    QS3X_v_node* variable;
  };
  explicit QS3X_e_node(void* application) : Node(QS3X_VRM_all_node_types::E, application) {}
  std::optional<double> constant;  // else the application gives it
  std::vector<Term> terms;
  std::vector<double> told;  // the constant and the coefficients, as last told
};

struct QS3X_p_node : Node {
  explicit QS3X_p_node(void* application) : Node(QS3X_VRM_all_node_types::P, application) {}
  QS3X_g_node* g = nullptr;
  QS3X_g_node* number = nullptr;  // the parameter itself, which the dimension has
};

struct QS3X_rule_node : Node {
  explicit QS3X_rule_node(void* application) : Node(QS3X_VRM_all_node_types::Rule, application) {}
  bool IsImposed() const {
    return status == QS3X_VRM_rule_status::Imposed || status == QS3X_VRM_rule_status::Redundant;
  }

  std::vector<QS3X_VRM_rule_data> records;  // none once it has been given bonds
  std::vector<Dimension*> bonds;            // which it holds or lets go
  double order = 0;
  int askedAs = 0;  // by a configure, which asks for one after the other
  QS3X_VRM_rule_status status = QS3X_VRM_rule_status::Unknown;
  bool isRefused = false;  // by the last configure, for every drag
  bool isLetGo = false;    // by the last evaluation, which could not be solved with it
};

// The transform through which a relation ties an image to its part; null for other relations.
const QS3X_g_node* TransformOf(const Node& relation);

}  // namespace QS3X160000
