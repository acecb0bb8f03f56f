#include <algorithm>

#include "constraints/ask.h"
#include "constraints/impl.h"

namespace QS3X160000 {

using Role = QS3X_g_node::Role;
using Manager = QS3X_VRM_dimension_system_manager;

namespace {

// Hands out a list of many: counts all, writes those that fit.
template <class T>
class Listing {
 public:
  Listing(int capacity, T** nodes, void** applications)
      : capacity_(capacity), nodes_(nodes), applications_(applications) {}

  void Add(T* node) {
    if (!node || node->isErased || !node->application) return;
    if (count_ < capacity_ && nodes_) nodes_[count_] = node;
    if (count_ < capacity_ && applications_) applications_[count_] = node->application;
    ++count_;
  }
  int Count() const { return count_; }

 private:
  int capacity_;
  T** nodes_;
  void** applications_;
  int count_ = 0;
};

template <class T>
int List(const Nodes<T>& all, int capacity, T** nodes, void** applications) {
  Listing<T> listing(capacity, nodes, applications);
  for (const auto& node : all) listing.Add(node.get());
  return listing.Count();
}

template <class T>
int ListUses(QS3X_g_node* g, QS3X_VRM_all_node_types kind, int capacity, T** nodes, void** applications) {
  Listing<T> listing(capacity, nodes, applications);
  if (!g) return 0;
  for (Node* relation : g->uses) {
    if (relation->kind != kind) continue;
    auto* dimension = static_cast<T*>(relation);
    if (std::ranges::find(dimension->ends, g) != dimension->ends.end()) listing.Add(dimension);
  }
  return listing.Count();
}

// What the application gave may be no number; it does not get that back as an answer.
double Told(double number) { return std::isfinite(number) ? number : 0; }

double Angular(double linear, double size) { return size > 0 ? linear / size : linear; }

}  // namespace

Manager::QS3X_VRM_dimension_system_manager(void* application, int behaviourVersion)
    : impl_(std::make_unique<Impl>(application, behaviourVersion)) {}
Manager::~QS3X_VRM_dimension_system_manager() = default;

// Tables

void Manager::ask_frustum(QS3X_frustum_functions& table) const { table = impl_->ask.base; }
void Manager::ask_frustum(QS3X_QSN3_frustum_functions& table) const { table = impl_->ask.qsn; }
void Manager::ask_frustum(QS3X_KVF_frustum_functions& table) const { table = impl_->ask.kvf; }
void Manager::ask_frustum(QS3X_VRM_frustum_functions& table) const { table = impl_->ask.vrm; }
void Manager::register_frustum(const QS3X_frustum_functions& table) { impl_->ask.base = table; }
void Manager::register_frustum(const QS3X_QSN3_frustum_functions& table) { impl_->ask.qsn = table; }
void Manager::register_frustum(const QS3X_KVF_frustum_functions& table) { impl_->ask.kvf = table; }
void Manager::register_frustum(const QS3X_VRM_frustum_functions& table) { impl_->ask.vrm = table; }

// Geometries

QS3X_g_node* Manager::add_g(void* application) {
  using enum QS3X_QSN3_g_type;
  auto request = impl_->Note("add_g");
  const auto type = impl_->ask.qsn.g_type_of_g ? impl_->ask.qsn.g_type_of_g(application) : Point;
  if (type == SplineCurve || type == SplineSurface) return request.Answer((QS3X_g_node*)nullptr);
  auto* node = impl_->AddGeometry(application, type == Set ? Role::Set : Role::Geometry, type);
  node->standsForOthers = Ask(impl_->ask.qsn.stands_for_others_g, 0, application) != 0;
  node->isDatum = Ask(impl_->ask.qsn.is_datum_g, 0, application) != 0;
  node->isPivot = Ask(impl_->ask.qsn.is_pivot_g, 0, application) != 0;
  const int roundEnd = Ask(impl_->ask.qsn.is_round_end_g, 0, application);
  node->isRoundEnd = roundEnd != 0;
  node->isFirmEnd = roundEnd == 2;
  node->isEye = roundEnd >= 3;
  node->isEndOfEar = roundEnd == 4;
  return request.Answer(node);
}

QS3X_g_node* Manager::add_relative_transform(void* application) {
  auto request = impl_->Note("add_relative_transform");
  return request.Answer(impl_->AddGeometry(application, Role::RelativeTransform, QS3X_QSN3_g_type::Set));
}

QS3X_g_node* Manager::add_equal_distance_node(void* application) {
  auto request = impl_->Note("add_equal_distance_node");
  return request.Answer(impl_->AddGeometry(application, Role::EqualDistance, QS3X_QSN3_g_type::Point));
}

QS3X_g_node* Manager::add_pattern(void* application, QS3X_g_node* directionOrAxis, QS3X_KVF_pattern_type type) {
  auto request = impl_->Note("add_pattern", directionOrAxis, type);
  if (!directionOrAxis || directionOrAxis->role != Role::Geometry) return request.Answer((QS3X_g_node*)nullptr);
  auto* node = impl_->AddGeometry(application, Role::Pattern, QS3X_QSN3_g_type::Point);
  node->direction = directionOrAxis;
  directionOrAxis->namedBy.push_back(node);
  node->pattern = type;
  return request.Answer(node);
}

int Manager::move_to_set(QS3X_g_node* g, QS3X_g_node* set) {
  auto request = impl_->Note("move_to_set", g, set);
  return request.Answer(impl_->MoveToSet(g, set) ? 1 : 0);
}

void Manager::fix(QS3X_g_node* g) {
  auto request = impl_->Note("fix", g);
  if (g) impl_->Fix(g);
}

void Manager::fix(QS3X_p_node* p) {
  auto request = impl_->Note("fix", p);
  if (p && p->number) impl_->Fix(p->number);
}

double Manager::enquire_pattern_value(QS3X_g_node* pattern) const {
  return pattern ? Told(impl_->NumberOf(*pattern)) : 0;
}
double Manager::enquire_equal_distance_value(QS3X_g_node* node) const {
  return node ? Told(impl_->NumberOf(*node)) : 0;
}

// Splines

namespace {

std::vector<QS3X_g_node*> ControlsOf(const QS3X_QSN3_bs_data& data) {
  std::vector<QS3X_g_node*> controls;
  if (!data.nodes || !(data.mask & QS3X_QSN3_bs_mask_nodes)) return controls;
  for (int i = 0; i < data.count; ++i) controls.push_back(static_cast<QS3X_g_node*>(data.nodes[i]));
  return controls;
}

}  // namespace

QS3X_g_node* Manager::add_spline_g(void* application, const QS3X_QSN3_bs_data& data, QS3X_QSN3_bs_status* status) {
  auto request = impl_->Note("add_spline_g", data.degree, data.count);
  auto spline = Spline::Make(data);
  if (status) *status = spline ? QS3X_QSN3_bs_status::Success : QS3X_QSN3_bs_status::InvalidData;
  return request.Answer(spline ? impl_->AddSpline(application, std::move(spline), ControlsOf(data)) : nullptr);
}

QS3X_g_node* Manager::add_spline_surface_g(void* application, const QS3X_QSN3_bs_surface_data& data,
                                           QS3X_QSN3_bs_status* status) {
  auto request = impl_->Note("add_spline_surface_g", data.degreeU, data.degreeV, data.countU, data.countV);
  auto spline = Spline::Make(data);
  if (status) *status = spline ? QS3X_QSN3_bs_status::Success : QS3X_QSN3_bs_status::InvalidData;
  return request.Answer(spline ? impl_->AddSpline(application, std::move(spline), {}) : nullptr);
}

QS3X_QSN3_bs_status Manager::update_spline(QS3X_g_node* g, const QS3X_QSN3_bs_data& data) {
  using enum QS3X_QSN3_bs_status;
  auto request = impl_->Note("update_spline", g, data.degree, data.count);
  if (!g || g->type != QS3X_QSN3_g_type::SplineCurve) return request.Answer(NotASpline);
  auto spline = Spline::Make(data);
  if (!spline) return request.Answer(InvalidData);
  impl_->Replace(g, std::move(spline), ControlsOf(data));
  return request.Answer(Success);
}

QS3X_QSN3_bs_status Manager::enquire_spline(QS3X_g_node* g, QS3X_QSN3_bs_data& data) const {
  if (!g || g->type != QS3X_QSN3_g_type::SplineCurve) return QS3X_QSN3_bs_status::NotASpline;
  const auto& spline = static_cast<const Spline&>(*g->form);
  auto asks = [&data](QS3X_QSN3_bs_mask mask) { return (data.mask & mask) != 0; };
  using Rationality = QS3X_QSN3_bs_rationality;
  using Periodicity = QS3X_QSN3_bs_periodicity;
  if (asks(QS3X_QSN3_bs_mask_rigidity)) data.rigidity = spline.rigidity;
  if (asks(QS3X_QSN3_bs_mask_periodicity)) {
    data.periodicity = spline.isPeriodic ? Periodicity::Periodic : Periodicity::Open;
  }
  if (asks(QS3X_QSN3_bs_mask_rationality)) {
    data.rationality = spline.weights.empty() ? Rationality::Polynomial : Rationality::Rational;
  }
  if (asks(QS3X_QSN3_bs_mask_degree)) data.degree = spline.u.degree;
  if (asks(QS3X_QSN3_bs_mask_count)) data.count = spline.u.count;
  if (asks(QS3X_QSN3_bs_mask_knots) && data.knots) std::ranges::copy(spline.u.knots, data.knots);
  if (asks(QS3X_QSN3_bs_mask_weights) && data.weights) std::ranges::copy(spline.weights, data.weights);
  if (asks(QS3X_QSN3_bs_mask_nodes) && data.nodes) {
    std::fill_n(data.nodes, spline.u.count, nullptr);
    std::ranges::copy(g->controls, data.nodes);
  }
  if (asks(QS3X_QSN3_bs_mask_points) && data.points) {
    double* out = data.points;
    for (const Vec& point : impl_->ControlPoints(g)) *out++ = point.x, *out++ = point.y, *out++ = point.z;
  }
  return QS3X_QSN3_bs_status::Success;
}

// Dimensions

QS3X_d_node* Manager::add_d(void* application, QS3X_g_node* g1, QS3X_g_node* g2) {
  auto request = impl_->Note("add_d", g1, g2);
  return request.Answer(impl_->AddDimension(application, {g1, g2}));
}

QS3X_d_node* Manager::add_d(void* application, QS3X_g_node* g1, QS3X_g_node* g2, QS3X_g_node* g3) {
  auto request = impl_->Note("add_d", g1, g2, g3);
  return request.Answer(impl_->AddDimension(application, {g1, g2, g3}));
}

QS3X_d_node* Manager::add_d(void* application, QS3X_g_node* g1, QS3X_g_node* g2, QS3X_g_node* g3, QS3X_g_node* g4) {
  auto request = impl_->Note("add_d", g1, g2, g3, g4);
  return request.Answer(impl_->AddDimension(application, {g1, g2, g3, g4}));
}

QS3X_d_node* Manager::add_d(void* application, QS3X_p_node* p1, QS3X_p_node* p2) {
  auto request = impl_->Note("add_d", p1, p2);
  return request.Answer(impl_->AddDimension(application, p1, p2));
}

QS3X_r_node* Manager::add_r(void* application, QS3X_g_node* g) {
  auto request = impl_->Note("add_r", g);
  return request.Answer(impl_->AddDimension(application, g));
}

QS3X_p_node* Manager::parameter_node(void* application, QS3X_g_node* g, QS3X_d_node* d) {
  auto request = impl_->Note("parameter_node", g, d);
  return request.Answer(impl_->AddParameter(application, g, d));
}

// Equations

QS3X_v_node* Manager::add_v(void* application) {
  auto request = impl_->Note("add_v");
  return request.Answer(impl_->AddVariable(application, nullptr));
}

QS3X_v_node* Manager::add_v(void* application, QS3X_d_node* d) {
  auto request = impl_->Note("add_v", d);
  return request.Answer(d ? impl_->AddVariable(application, d) : nullptr);
}

QS3X_v_node* Manager::add_v(void* application, QS3X_r_node* r) {
  auto request = impl_->Note("add_v", r);
  return request.Answer(r ? impl_->AddVariable(application, r) : nullptr);
}

QS3X_e_node* Manager::add_e(void* application) {
  auto request = impl_->Note("add_e");
  return request.Answer(impl_->AddEquation(application, std::nullopt));
}

QS3X_e_node* Manager::add_e(void* application, double constant) {
  auto request = impl_->Note("add_e", constant);
  return request.Answer(impl_->AddEquation(application, constant));
}

int Manager::add_v_to_e(double coefficient, QS3X_e_node* e, QS3X_v_node* v) {
  auto request = impl_->Note("add_v_to_e", coefficient, e, v);
  return request.Answer(impl_->AddTerm(e, {coefficient, nullptr, v}) ? 1 : 0);
}

int Manager::add_v_to_e(void* coefficient, QS3X_e_node* e, QS3X_v_node* v) {
  auto request = impl_->Note("add_v_to_e", e, v);
  return request.Answer(impl_->AddTerm(e, {0, coefficient, v}) ? 1 : 0);
}

// Rules

QS3X_rule_node* Manager::add_rule(void* application, const QS3X_VRM_rule_data& data, double order) {
  auto request = impl_->Note("add_rule", data.type, data.g, data.axis, data.translate, order);
  return request.Answer(impl_->AddRule(application, {data}, order));
}

QS3X_rule_node* Manager::add_composite_rule(void* application, int count, const QS3X_VRM_rule_data* data,
                                            double order) {
  auto request = impl_->Note("add_composite_rule", count, order);
  return request.Answer(impl_->AddRule(application, {data, data + count}, order));
}

int Manager::add_bond_to_rule(QS3X_rule_node* rule, QS3X_d_node* d) {
  auto request = impl_->Note("add_bond_to_rule", rule, d);
  return request.Answer(impl_->AddBond(rule, d) ? 1 : 0);
}

int Manager::add_bond_to_rule(QS3X_rule_node* rule, QS3X_r_node* r) {
  auto request = impl_->Note("add_bond_to_rule", rule, r);
  return request.Answer(impl_->AddBond(rule, r) ? 1 : 0);
}

void Manager::update_rule_order(QS3X_rule_node* rule, double order) {
  auto request = impl_->Note("update_rule_order", rule, order);
  if (rule) rule->order = order;
}

QS3X_VRM_rule_status Manager::get_rule_status(QS3X_rule_node* rule) const {
  if (!rule) return QS3X_VRM_rule_status::Unknown;
  return rule->isLetGo ? QS3X_VRM_rule_status::OverDefining : rule->status;
}

QS3X_QSN3_d_node_status Manager::get_rule_qsn_status(QS3X_rule_node* rule) const {
  return rule ? impl_->Status(*rule) : QS3X_QSN3_d_node_status::Unknown;
}

QS3X_VRM_autodefine_result Manager::autodefine() {
  auto request = impl_->Note("autodefine");
  return request.Answer(impl_->Autodefine());
}

QS3X_VRM_configure_result Manager::configure_model() {
  auto request = impl_->Note("configure_model");
  return request.Answer(impl_->Configure());
}

void Manager::reset_configure() {
  auto request = impl_->Note("reset_configure");
  impl_->ResetConfigure();
}

bool Manager::is_reached(QS3X_g_node* g) const { return impl_->IsReached(g); }
QS3X_VRM_freedom_excitation_status Manager::freedom_excitation_status(QS3X_g_node* g) const {
  return impl_->Excitation(g);
}
QS3X_VRM_freedom_excitation_status Manager::freedom_excitation_status(QS3X_v_node* v) const {
  return v ? impl_->Excitation(*v) : QS3X_VRM_freedom_excitation_status::NotReached;
}
QS3X_VRM_freedom_excitation_status Manager::freedom_excitation_status(QS3X_p_node* p) const {
  return impl_->Excitation(p ? p->g : nullptr);
}

int Manager::count_changes_of_freedom() const { return impl_->CountChangesOfFreedom(); }

int Manager::enquire_configure_failures(int capacity, QS3X_VRM_configure_failure* failures) const {
  const auto& all = impl_->ConfigureFailures();
  const int count = static_cast<int>(all.size());
  if (failures) std::copy_n(all.begin(), std::min(capacity, count), failures);
  return count;
}

// Any node

template <class T>
void Manager::Erase(T* node) {
  auto request = impl_->Note("erase", node);
  if (node) impl_->Erase(node);
}

void Manager::erase(QS3X_g_node* g) { Erase(g); }
void Manager::erase(QS3X_d_node* d) { Erase(d); }
void Manager::erase(QS3X_r_node* r) { Erase(r); }
void Manager::erase(QS3X_e_node* e) { Erase(e); }
void Manager::erase(QS3X_v_node* v) { Erase(v); }
void Manager::erase(QS3X_p_node* p) { Erase(p); }
void Manager::erase(QS3X_rule_node* rule) { Erase(rule); }

// Labels are for the journal.
template <class T>
void Manager::SetLabel(T* node, const char* label) {
  auto request = impl_->Note("set_label", node, label);
}

void Manager::set_label(QS3X_g_node* g, const char* label) { SetLabel(g, label); }
void Manager::set_label(QS3X_d_node* d, const char* label) { SetLabel(d, label); }
void Manager::set_label(QS3X_r_node* r, const char* label) { SetLabel(r, label); }
void Manager::set_label(QS3X_e_node* e, const char* label) { SetLabel(e, label); }
void Manager::set_label(QS3X_v_node* v, const char* label) { SetLabel(v, label); }
void Manager::set_label(QS3X_p_node* p, const char* label) { SetLabel(p, label); }
void Manager::set_label(QS3X_rule_node* rule, const char* label) { SetLabel(rule, label); }
void* Manager::application_pointer(QS3X_g_node* g) const { return g ? g->application : nullptr; }

// Evaluation

void Manager::re_evaluate(bool full, QS3X_QSN3_evaluate_mode, QS3X_QSN3_solve_type* type) {
  {
    auto request = impl_->Note("re_evaluate", full);
    const bool isNeeded = impl_->Evaluate(full);
    if (type) *type = isNeeded ? QS3X_QSN3_solve_type::NeedsSolve : QS3X_QSN3_solve_type::StillHolds;
  }
  impl_->journal.Flush();
}

void Manager::dynamic_evaluate(int count, QS3X_g_node* const* g, const double m[4][4], QS3X_QSN3_drag_result* result,
                               QS3X_QSN3_drag_transformation transformation, QS3X_QSN3_drag_mode,
                               QS3X_QSN3_drag_option option, const double* held) {
  {
    auto* node = count > 0 && g ? *g : nullptr;
    auto request = impl_->Note("dynamic_evaluate", node, std::span(&m[0][0], 16), transformation, option);
    auto column = [m](int i) { return Vec{m[0][i], m[1][i], m[2][i]}; };
    const Rotation rotation{column(0), column(1), column(2)};
    const bool isSpecific = option == QS3X_QSN3_drag_option::Specific;
    const auto place = held ? std::optional(Vec{held[0], held[1], held[2]}) : std::nullopt;
    const bool moved = node && impl_->Evaluate({node, rotation, column(3), transformation, isSpecific, place});
    const auto answer = request.Answer(moved ? QS3X_QSN3_drag_result::Moved : QS3X_QSN3_drag_result::Refused);
    if (result) *result = answer;
  }
  impl_->journal.Flush();
}

void Manager::give(QS3X_g_node* g, const double m[4][4], double a, double b, QS3X_QSN3_drag_option option) {
  auto request = impl_->Note("give", g, std::span(&m[0][0], 16), a, b, option);
  auto column = [m](int i) { return Vec{m[0][i], m[1][i], m[2][i]}; };
  if (g)
    impl_->Give(*g, {{column(0), column(1), column(2)}, column(3), {a, b}, option == QS3X_QSN3_drag_option::Specific});
}

int Manager::follow() {
  int follows = 0;
  {
    auto request = impl_->Note("follow");
    follows = request.Answer(impl_->Follow() ? 1 : 0);
  }
  impl_->journal.Flush();
  return follows;
}

QS3X_QSN3_solve_type Manager::next_re_evaluate_type(int, QS3X_g_node* const*, QS3X_QSN3_evaluate_mode) const {
  auto request = impl_->Note("next_re_evaluate_type");
  using enum QS3X_QSN3_solve_type;
  return request.Answer(impl_->StillHolds() ? StillHolds : NeedsSolve);
}

void Manager::undo_evaluation(QS3X_QSN3_undo_mode) {
  auto request = impl_->Note("undo_evaluation");
  impl_->Undo();
}

void Manager::reset() {
  auto request = impl_->Note("reset");
  impl_->Reset();
}

void Manager::read_anew() {
  auto request = impl_->Note("read_anew");
  impl_->ReadAnew();
}

// Results

int Manager::transform(QS3X_g_node* g, double m[4][4], double* a, double* b) const {
  const auto body = g ? impl_->Motion(g) : std::nullopt;
  if (!body || body->isNumber) return 0;
  int change = 0;
  if (body->rotation != Rotation() || body->shift != Vec()) change |= QS3X_QSN3_change_motion;
  if (!g->set && body->size[0] != 0) {
    change |= g->type == QS3X_QSN3_g_type::Cone ? QS3X_QSN3_change_half_angle : QS3X_QSN3_change_first_size;
  }
  if (!g->set && body->size[1] != 0) change |= QS3X_QSN3_change_second_size;

  Rotation turn = body->rotation;
  Vec shift = body->Moved({});
  if (g->type == QS3X_QSN3_g_type::Line && !g->set && turn != Rotation()) {
    // On its way a line may have rolled a little, which nothing holds. What is swept from it would lean.
    const Shape& line = g->start;
    const Vec is = turn * line.z, across = Cross(line.z, is);
    const Rotation straight = Turn(Unit(across) * std::atan2(Length(across), Dot(line.z, is)));
    if (Length(straight * line.x - turn * line.x) < kernel::kSmooth) {
      turn = straight;
      shift = body->Moved(line.point) - turn * line.point;
    }
  }
  const double motion[4][4] = {{turn.x.x, turn.y.x, turn.z.x, shift.x},
                               {turn.x.y, turn.y.y, turn.z.y, shift.y},
                               {turn.x.z, turn.y.z, turn.z.z, shift.z},
                               {0, 0, 0, 1}};
  if (m) std::copy_n(&motion[0][0], 16, &m[0][0]);
  if (a) *a = body->size[0];
  if (b) *b = body->size[1];
  return change;
}

int Manager::all_hold() const { return impl_->DoAllHold(); }

QS3X_QSN3_g_node_status Manager::status(QS3X_g_node* g) const {
  return g ? impl_->Status(*g) : QS3X_QSN3_g_node_status::Unknown;
}
QS3X_QSN3_g_node_status Manager::status(QS3X_v_node* v) const {
  return v ? impl_->Status(*v) : QS3X_QSN3_g_node_status::Unknown;
}
QS3X_QSN3_g_node_status Manager::status(QS3X_p_node* p) const {
  return p ? impl_->Status(*p) : QS3X_QSN3_g_node_status::Unknown;
}
QS3X_QSN3_d_node_status Manager::status(QS3X_d_node* d) const {
  return d ? impl_->Status(*d) : QS3X_QSN3_d_node_status::Unknown;
}
QS3X_QSN3_d_node_status Manager::status(QS3X_r_node* r) const {
  return r ? impl_->Status(*r) : QS3X_QSN3_d_node_status::Unknown;
}
QS3X_QSN3_d_node_status Manager::status(QS3X_e_node* e) const {
  return e ? impl_->Status(*e) : QS3X_QSN3_d_node_status::Unknown;
}

double Manager::value(QS3X_v_node* v) const { return v ? Told(impl_->Measured(*v).value_or(0)) : 0; }

QS3X_QSN3_satisfied_status Manager::satisfied(QS3X_d_node* d, double linear, double size) const {
  return d ? impl_->Satisfied(*d, linear, Angular(linear, size)) : QS3X_QSN3_satisfied_status::NotMeasurable;
}
QS3X_QSN3_satisfied_status Manager::satisfied(QS3X_r_node* r, double linear, double size) const {
  return r ? impl_->Satisfied(*r, linear, Angular(linear, size)) : QS3X_QSN3_satisfied_status::NotMeasurable;
}
QS3X_QSN3_satisfied_status Manager::satisfied(QS3X_e_node* e, double linear, double) const {
  return e ? impl_->Satisfied(*e, linear) : QS3X_QSN3_satisfied_status::NotMeasurable;
}

void Manager::help_point(QS3X_g_node* g, QS3X_d_node* d, double out[3]) const {
  if (!g || !d || d->isOrphan) return;
  const Vec place = impl_->HelpPoint(g, *d);
  if (!std::isfinite(place.x + place.y + place.z)) return;
  out[0] = place.x, out[1] = place.y, out[2] = place.z;
}

double Manager::help_parameter(QS3X_g_node* g, QS3X_d_node* d) const {
  return g && d ? Told(impl_->HelpParameters(g, *d).a) : 0;
}

void Manager::help_parameters(QS3X_g_node* g, QS3X_d_node* d, double* u, double* v) const {
  const Shape parameters = g && d ? impl_->HelpParameters(g, *d) : Shape();
  if (u) *u = Told(parameters.a);
  if (v) *v = Told(parameters.b);
}

// Failures

QS3X_QSN3_overdefined_regions_return Manager::overdefined_regions(int* count) const {
  using enum QS3X_QSN3_overdefined_regions_return;
  const auto failures = impl_->Failures();
  if (count) *count = static_cast<int>(failures.size());
  if (failures.empty()) return None;
  return std::ranges::any_of(failures, &Blame::isOverDefined) ? OverDefined : NotConsistent;
}

int Manager::get_overdefined_region(int index, QS3X_QSN3_overdefined_region_type* type, int capacity,
                                    QS3X_QSN3_piece_data* pieces) const {
  const auto failures = impl_->Failures();
  if (index < 0 || index >= static_cast<int>(failures.size())) return 0;
  if (type) *type = QS3X_QSN3_overdefined_region_type::General;

  std::vector<QS3X_QSN3_piece_data> all;
  auto add = [&](const Node& node, QS3X_QSN3_piece_type piece) {
    if (node.application) all.push_back({.application1 = node.application, .kind1 = node.kind, .type = piece});
  };
  std::vector<const Node*> relations = {failures[index]->node};
  relations.insert(relations.end(), failures[index]->with.begin(), failures[index]->with.end());
  std::vector<QS3X_g_node*> ends;
  for (const Node* relation : relations) {
    using enum QS3X_VRM_all_node_types;
    if (relation->kind == Rule) continue;
    add(*relation, relation->kind == G   ? QS3X_QSN3_piece_type::GNodeFixed
                   : relation->kind == D ? QS3X_QSN3_piece_type::DNode
                   : relation->kind == R ? QS3X_QSN3_piece_type::RNode
                                         : QS3X_QSN3_piece_type::ENode);
    const auto& joined = relation->joined;
    ends.insert(ends.end(), joined.begin(), joined.end());
  }
  std::ranges::sort(ends, {}, &Node::id);
  const auto repeated = std::ranges::unique(ends);
  ends.erase(repeated.begin(), repeated.end());
  for (auto* end : ends) {
    if (end->isFixed) add(*end, QS3X_QSN3_piece_type::GNodeFixed);
    if (!end->isFixed && end->set) add(*end, QS3X_QSN3_piece_type::GNodeRigid);
  }
  const int count = static_cast<int>(all.size());
  if (pieces) std::copy_n(all.begin(), std::min(capacity, count), pieces);
  return count;
}

// The list of a region is flat: no piece has pieces of its own.
int Manager::get_pieces(void*, int, QS3X_QSN3_piece_data*) const { return 0; }

// Lists

int Manager::list_g_nodes(int capacity, QS3X_g_node** nodes, void** applications) const {
  return List(impl_->g, capacity, nodes, applications);
}
int Manager::list_d_nodes(int capacity, QS3X_d_node** nodes, void** applications) const {
  return List(impl_->d, capacity, nodes, applications);
}
int Manager::list_r_nodes(int capacity, QS3X_r_node** nodes, void** applications) const {
  return List(impl_->r, capacity, nodes, applications);
}
int Manager::list_v_nodes(int capacity, QS3X_v_node** nodes, void** applications) const {
  return List(impl_->v, capacity, nodes, applications);
}
int Manager::list_e_nodes(int capacity, QS3X_e_node** nodes, void** applications) const {
  return List(impl_->e, capacity, nodes, applications);
}
int Manager::list_p_nodes(int capacity, QS3X_p_node** nodes, void** applications) const {
  return List(impl_->p, capacity, nodes, applications);
}
int Manager::list_rule_nodes(int capacity, QS3X_rule_node** nodes, void** applications) const {
  return List(impl_->rules, capacity, nodes, applications);
}

int Manager::list_moved_g_nodes(int capacity, QS3X_g_node** nodes, void** applications) const {
  Listing<QS3X_g_node> listing(capacity, nodes, applications);
  for (auto* node : impl_->MovedNodes()) listing.Add(node);
  return listing.Count();
}

int Manager::list_passive_g_nodes(int capacity, QS3X_g_node** nodes, void** applications) const {
  Listing<QS3X_g_node> listing(capacity, nodes, applications);
  for (const auto& node : impl_->g) {
    if (node->isPassive) listing.Add(node.get());
  }
  return listing.Count();
}

int Manager::get_r_of_g(QS3X_g_node* g, int capacity, QS3X_r_node** nodes, void** applications) const {
  return ListUses(g, QS3X_VRM_all_node_types::R, capacity, nodes, applications);
}
int Manager::get_d_of_g(QS3X_g_node* g, int capacity, QS3X_d_node** nodes, void** applications) const {
  return ListUses(g, QS3X_VRM_all_node_types::D, capacity, nodes, applications);
}

int Manager::get_g_of_g(QS3X_g_node* set, int capacity, QS3X_g_node** members, void** applications) const {
  Listing<QS3X_g_node> listing(capacity, members, applications);
  if (!set) return 0;
  for (auto* member : set->members) listing.Add(member);
  return listing.Count();
}

int Manager::get_g_of_d(QS3X_d_node* d, int capacity, QS3X_g_node** nodes, void** applications) const {
  Listing<QS3X_g_node> listing(capacity, nodes, applications);
  if (!d) return 0;
  for (auto* end : d->ends) listing.Add(end);
  return listing.Count();
}

int Manager::get_s_of_g(QS3X_g_node* g, QS3X_g_node** set, void** application) const {
  Listing<QS3X_g_node> listing(1, set, application);
  listing.Add(g ? g->set : nullptr);
  return listing.Count();
}

int Manager::get_g_of_r(QS3X_r_node* r, QS3X_g_node** g, void** application) const {
  Listing<QS3X_g_node> listing(1, g, application);
  listing.Add(r ? r->ends.front() : nullptr);
  return listing.Count();
}

// Versions

int Manager::get_version(QS3X_QSN3_version_info& version) const {
  version = {16, 0, 0};
  return 1;
}

int Manager::get_behaviour_version(QS3X_QSN3_version_info& version) const {
  const int number = impl_->version;
  version = {number / 10000, number / 100 % 100, number % 100};
  return 1;
}

int Manager::get_all_behaviour_versions(int capacity, QS3X_QSN3_version_info* versions) const {
  if (capacity > 0 && versions) get_behaviour_version(*versions);
  return 1;
}

void Manager::journal_by_ptr(QS3X_file* file, int level, int) {
  constexpr int kStart = 7, kEnd = 16;
  if (level == kStart && file) impl_->journal.Open(*file);
  if (level == kEnd) impl_->journal.Close();
}

}  // namespace QS3X160000
