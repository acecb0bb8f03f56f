#include <algorithm>
#include <limits>
#include <numbers>
#include <optional>

#include "constraints/ask.h"
#include "constraints/choose.h"
#include "constraints/contact.h"
#include "constraints/system.h"

namespace QS3X160000 {
namespace {

using Role = QS3X_g_node::Role;

// Which end of the dimension it is, as far as that touches at a place; else -1.
int PlaceOf(const QS3X_g_node* node, const Dimension& dimension) {
  for (int i : {0, 1}) {
    if (dimension.parameters[i] && dimension.ends[i] == node) return i;
  }
  return -1;
}

int EndOf(const QS3X_g_node& place) { return place.dimension->parameters[0] == &place ? 0 : 1; }

constexpr int kGiven = 0;

// Where the application says that a dimension touches a geometry.
std::optional<Vec> AskPlace(const QS3X_QSN3_frustum_functions& ask, const Dimension& dimension,
                            const QS3X_g_node& node) {
  double place[3] = {};
  if (dimension.own || !ask.help_point_of_g_in_d) return {};
  if (ask.help_point_of_g_in_d(place, dimension.application, node.application) != kGiven) return {};
  return Vec{place[0], place[1], place[2]};
}

// The two sizes are the parameters. A free form is known where it was at the start.
Shape NearestParameters(const Shape& shape, const Vec& near) {
  Shape nearest;
  const Vec arm = near - shape.point;
  const Vec inFrame{Dot(arm, shape.x), Dot(arm, shape.y), Dot(arm, shape.z)};
  if (shape.form) {
    shape.form->FindNearest(shape.form->Origin() + shape.form->Frame() * inFrame, nearest.a, nearest.b);
  } else {
    nearest.a = std::atan2(inFrame.y / shape.b, inFrame.x / shape.a);
  }
  return nearest;
}

// Puts the place on a curve where it comes nearest to the other end, and that one's place beside it.
void FindNearestPlace(Measure& measure, int curve) {
  constexpr int kSamples = 64;
  const Relation& relation = measure.relation;
  const Shape& shape = measure.ends[curve].start;
  const Shape& other = measure.ends[1 - curve].start;
  const FreeForm::Range range = shape.form ? shape.form->RangeU() : FreeForm::Range{0, 2 * std::numbers::pi};
  Measure nearest = measure;
  double least = std::numeric_limits<double>::infinity();
  for (int i = 0; i <= kSamples; ++i) {
    Shape& place = measure.ends[relation.parameters[curve]].start;
    place.a = range.low + (range.high - range.low) * i / kSamples;
    if (relation.parameters[1 - curve]) {
      const Shape beside = NearestParameters(other, ContactAt(shape, place).position);
      measure.ends[relation.parameters[1 - curve]].start.a = beside.a;
      measure.ends[relation.parameters[1 - curve]].start.b = beside.b;
    }
    double off = 0;
    for (const auto& row : AtStart(measure)) off += row.isAngle ? 0 : row.error * row.error;
    if (off < least) least = off, nearest = measure;
  }
  measure = nearest;
}

// Where two shapes touch, or one lies on the other. None where they do so all along.
std::optional<Vec> FindTouch(const Shape& a, const Shape& b) {
  if (b.type == G::Point) return b.point;
  if (a.type != G::Circle) return a.type == G::Point || b.type == G::Circle ? FindTouch(b, a) : std::nullopt;
  const Vec way = b.point - a.point;
  if (b.type == G::Line) return b.point - b.z * Dot(way, b.z);
  const double apart = Length(way);
  if (b.type != G::Circle || apart < kNearby) return {};
  const bool isInside = a.a < b.a && apart < b.a;
  return a.point + way * ((isInside ? -a.a : a.a) / apart);
}

}  // namespace

// Where a dimension touches a curve or surface is an unknown of its own.
void System::AddParameters(Dimension& dimension) {
  const auto& ends = dimension.ends;
  if (ends.size() != 2 || !TouchesAtPlaces(dimension.type, ends[0]->type, ends[1]->type)) return;
  for (int i : {0, 1}) {
    if (!HasParameters(ends[i]->type)) continue;
    dimension.parameters[i] = AddGeometry(nullptr, Role::Parameter, QS3X_QSN3_g_type::Point);
    dimension.parameters[i]->dimension = &dimension;
  }
}

// Where a dimension touches a curve or surface at the start: where the application says, or at the nearest place.
Shape System::StartParameters(const QS3X_g_node& parameter) {
  const Dimension& dimension = *parameter.dimension;
  if (dimension.isOrphan) return {};
  const int end = EndOf(parameter);
  const Shape shape = StartShape(dimension.ends[end]);
  void* const bond = dimension.application;
  void* const g = dimension.ends[end]->application;
  const auto place = AskPlace(ask.qsn, dimension, *dimension.ends[end]);
  const Vec near = place ? *place : StartShape(dimension.ends[1 - end]).point;
  Shape start = NearestParameters(shape, near);

  double told = std::nan("");
  const bool isTold = !dimension.own && ask.qsn.help_parameter_status_of_g_in_d &&
                      ask.qsn.help_parameter_status_of_g_in_d(bond, g, &told) == kGiven && !std::isnan(told);
  if (!isTold) return start;
  start.a = told;
  if (shape.form && shape.form->IsSurface()) Ask(ask.qsn.help_parameters_of_g_in_d, &start.a, &start.b, bond, g);
  if (shape.type == G::SweepSurface && !parameter.isFixed) {
    // Only the place on the profile is meant.
    const auto foot = shape.form->At(start.a, 0);
    start.b = Dot(near - foot.position, foot.v);
  }
  return start;
}

void System::SetPlace(const QS3X_g_node& parameter, Body& body) {
  const Dimension& dimension = *parameter.dimension;
  if (dimension.isOrphan) return;
  const Shape& shape = dimension.ends[EndOf(parameter)]->start;
  const bool isSurface = shape.form && shape.form->IsSurface();
  const double speed = shape.form ? Length(shape.form->At(parameter.start.a, parameter.start.b).u) : shape.a;
  body.sizes = isSurface ? 2 : 1;
  body.speed = std::max(speed, kLinearTolerance);
}

// Joins the numbers that tell where a dimension touches, and the points that hold control points of its curve.
void System::AddPlaces(const Dimension& dimension, Measure& measure) {
  Relation& relation = measure.relation;
  for (int i : {0, 1}) {
    if (!dimension.parameters[i]) continue;
    relation.parameters[i] = static_cast<int>(measure.ends.size());
    measure.ends.push_back(EndAt(dimension.parameters[i]));
  }
  relation.firstPull = static_cast<int>(measure.ends.size());
  for (int i : {0, 1}) {
    const auto& controls = dimension.ends[i]->controls;
    if (controls.empty() || !dimension.parameters[i]) continue;
    relation.pulled = i;
    const auto pull = static_cast<const Spline&>(*dimension.ends[i]->form).PullAt(dimension.parameters[i]->start.a);
    for (size_t k = 0; k < pull.weight.size() && measure.ends.size() < Measure::kMostEnds; ++k) {
      const int index = pull.first + static_cast<int>(k);
      // Where a set moves the curve, with its points, none of them pulls it.
      if (!controls[index] || controls[index]->Root() == dimension.ends[i]->Root()) continue;
      relation.pulls.push_back(index);
      measure.ends.push_back(EndAt(controls[index]));
    }
    break;
  }
  if (relation.form == Form::DistanceAt && ValueAtStart(measure) < -kLinearTolerance) relation.side = -1;
}

// The same with the places where they come to rest: from where they are, and from where a curve comes nearest to the
// other end. A value has no say in that, since what is a little off would then rest nowhere.
std::vector<Measure> System::FindPlaces(const Dimension& dimension, const Measure& measure) {
  Condition condition;
  static_cast<Measure&>(condition) = measure;
  for (End& end : condition.ends) end.body = End::kStill;
  std::vector<Body> places;
  int curve = -1;
  for (int i : {0, 1}) {
    auto* const place = dimension.parameters[i];
    if (!place || place->isFixed) continue;
    condition.ends[measure.relation.parameters[i]].body = static_cast<int>(places.size());
    places.push_back(BodyOf(*place));
    if (!measure.ends[i].start.form || !measure.ends[i].start.form->IsSurface()) curve = i;
  }
  std::vector<Measure> found;
  const auto settle = [&] {
    Component component;
    Condition sliding = condition;
    sliding.relation.imposesValue = false;
    component.Begin(places, {sliding});
    const Answer answer = QS3X160000::Solve(std::move(component), {}, [] { return true; });
    if (answer.state != Component::State::Solved) return;
    found.push_back(condition);
    for (End& end : found.back().ends) end.start = answer.component.Now(end);
  };
  if (places.empty()) return found;
  settle();
  if (curve < 0) return found;
  FindNearestPlace(condition, curve);
  settle();
  return found;
}

QS3X_g_node* System::AddSpline(void* application, std::unique_ptr<Spline> spline, std::vector<QS3X_g_node*> controls) {
  const auto type = spline->IsSurface() ? QS3X_QSN3_g_type::SplineSurface : QS3X_QSN3_g_type::SplineCurve;
  auto* node = AddGeometry(application, Role::Geometry, type);
  Replace(node, std::move(spline), std::move(controls));
  return node;
}

void System::Replace(QS3X_g_node* node, std::unique_ptr<Spline> spline, std::vector<QS3X_g_node*> controls) {
  Touch(node);
  // What uses the curve uses the points that hold it.
  const auto uses = node->uses;
  for (Node* relation : uses) Part(*relation);
  node->form = std::move(spline);
  node->readAt = 0;
  const bool isHeld = std::ranges::any_of(controls, [](auto* control) { return control != nullptr; });
  for (auto* control : node->controls) {
    if (control) std::erase(control->namedBy, node);
  }
  node->controls = isHeld ? std::move(controls) : std::vector<QS3X_g_node*>();
  for (auto* control : node->controls) {
    if (control) control->namedBy.push_back(node);
  }
  for (Node* relation : uses) Join(*relation);
}

// The places of a point on the curves on which it lies.
std::vector<QS3X_g_node*> System::PlacesUnder(const QS3X_g_node& point) {
  std::vector<QS3X_g_node*> places;
  for (Node* relation : point.uses) {
    if (relation->kind != QS3X_VRM_all_node_types::D || relation->isOrphan) continue;
    const auto& dimension = static_cast<Dimension&>(*relation);
    if (dimension.type != QS3X_QSN3_d_type::Coincident) continue;
    for (auto* place : dimension.parameters) {
      if (place && !place->isFixed) places.push_back(place);
    }
  }
  return places;
}

// Moves a place to the one that is nearest to a point, on the curve where that has gone, and answers its body.
int System::Slide(const QS3X_g_node& place, const Vec& near, std::vector<Body>& bodies) {
  const QS3X_g_node& curve = *place.dimension->ends[EndOf(place)];
  const Shape target =
      NearestParameters(curve.IsConstant() ? curve.start : Moved(curve.start, bodies[curve.body]), near);
  Body& body = bodies[place.body];
  body.size[0] = target.a - place.start.a;
  body.size[1] = target.b - place.start.b;
  return place.body;
}

Vec System::HelpPoint(QS3X_g_node* node, const Dimension& dimension) {
  using enum QS3X_QSN3_d_type;
  if (!isEvaluated_) ++reading_;
  int end = PlaceOf(node, dimension);
  // Where two touch is one place for both.
  const bool areTouching = dimension.ends.size() == 2 && (dimension.type == Tangent || dimension.type == Coincident);
  if (end < 0 && areTouching) end = dimension.parameters[0] ? 0 : dimension.parameters[1] ? 1 : -1;
  if (end >= 0 || areTouching) {
    const auto measure = SolvedMeasureOf(dimension);
    std::array<Shape, Measure::kMostEnds> shapes;
    std::ranges::transform(measure.ends, shapes.begin(), &End::start);
    if (end >= 0) return PlaceOn(measure.relation, shapes.data(), end);
    if (const auto touch = FindTouch(shapes[0], shapes[1])) return *touch;
  }
  // It moves with the geometry.
  const auto place = AskPlace(ask.qsn, dimension, *node);
  const Vec start = place ? *place : StartShape(node).point;
  const auto motion = Motion(node);
  return motion ? motion->Moved(start) : start;
}

Shape System::HelpParameters(QS3X_g_node* node, const Dimension& dimension) {
  const int end = PlaceOf(node, dimension);
  if (end < 0) return {};
  if (!isEvaluated_) ++reading_;
  auto* parameter = dimension.parameters[end];
  const auto motion = Motion(parameter);
  return motion ? Moved(StartShape(parameter), *motion) : StartShape(parameter);
}

std::vector<Vec> System::ControlPoints(QS3X_g_node* node) {
  auto points = static_cast<const Spline&>(*node->form).points;
  const auto motion = Motion(node);
  for (size_t i = 0; i < points.size(); ++i) {
    if (motion) points[i] = motion->Moved(points[i]);
    if (i >= node->controls.size() || !node->controls[i]) continue;
    if (!isEvaluated_) ++reading_;
    points[i] = StartShape(node->controls[i]).point;
    if (const auto held = Motion(node->controls[i])) points[i] = held->Moved(points[i]);
  }
  return points;
}

}  // namespace QS3X160000
