/*
 * Turns what the application tells of geometries, dimensions, equations and rules into the bodies
 * and conditions that a group's component works with. Read makes a full pass: it numbers the
 * bodies first, then lets fixed members and relations append conditions whose ends carry those
 * numbers, and last derives joints and pivots from the result. Renew walks the same conditions in
 * the same order, replaces what has changed, and falls back on Read where they no longer match.
 * Dimensions, equation terms and the bonds of rules share MeasureOf, which works on start shapes,
 * so ends must have their body numbers before it runs.
 */
#include <algorithm>
#include <deque>
#include <map>
#include <numbers>
#include <tuple>

#include "constraints/ask.h"
#include "constraints/figures.h"
#include "constraints/system.h"

namespace QS3X160000 {
namespace {

using Role = QS3X_g_node::Role;
using D = QS3X_QSN3_d_type;

// The part of a geometry to which a dimension measures.
QS3X_QSN3_g_type PartOf(QS3X_QSN3_g_type type, QS3X_QSN3_dimension_to to) {
  using enum QS3X_QSN3_g_type;
  const bool isRound = type == Cylinder || type == Cone || type == Circle || type == Torus;
  // A cylinder asked for its axis counts as a line, while a sphere or a plane asked for one falls
  // through and stays whole. MeasureBetween replaces just the type, so the line keeps the
  // cylinder's point and directions.
  if (to == QS3X_QSN3_dimension_to::Axis && isRound) return Line;
  if (to == QS3X_QSN3_dimension_to::CentreCircle && type == Torus) return Circle;
  return type;
}

// Its shape is what the application tells, and does not hang on relations.
bool IsPlain(const QS3X_g_node& node) { return node.role == Role::Set || (node.role == Role::Geometry && !node.form); }

// A flat curve lies in a plane when its own plane does.
Shape PlaneOf(const Shape& curve) {
  // The cast is unchecked and the form is dereferenced, so callers must test for SplineCurve
  // first. A curve that is not flat comes back unchanged.
  Rotation frame;
  if (!static_cast<const Spline&>(*curve.form).FindPlane(frame)) return curve;
  return {G::Plane, curve.point, frame.x, frame.y, frame.z};
}

// Three points on a circle tell where it is.
bool GoesThroughPoints(const QS3X_g_node& circle) {
  // The kind is tested before the cast, because a use may also be an equation or a rule. A
  // dimension that belongs to a rule does not count.
  const auto isOnPoint = [&](const Node* use) {
    if (use->kind != QS3X_VRM_all_node_types::D || use->isOrphan) return false;
    const auto& dimension = static_cast<const Dimension&>(*use);
    return dimension.type == D::Coincident && !dimension.rule &&
           std::ranges::any_of(dimension.ends, [](const auto* end) { return end && end->type == G::Point; });
  };
  // At least three such dimensions are needed, since infinitely many circles go through two
  // points. BodyOf then lets the circle invert without asking the application.
  return circle.type == G::Circle && std::ranges::count_if(circle.uses, isOnPoint) > 2;
}

// Of what stands still no condition tells.
bool LiesOnStill(const End& point, const End& curve) {
  if (point.body != End::kStill || curve.body != End::kStill) return false;
  const Shape shapes[] = {point.start, curve.start};
  // Builds a throwaway coincidence of value 0 and looks at its errors at the start: the point lies
  // on the curve when no row is off by more than the linear tolerance.
  const auto rows = AtStart({Relate(D::Coincident, 0, true, shapes, 2, nullptr), {point, curve}});
  return std::ranges::all_of(rows, [](const auto& row) { return std::abs(row.error) <= kLinearTolerance; });
}

// What an instance that stands still shows of a part, as it is there.
End InPart(const End& end) {
  // The place is dereferenced without a test, so this may be called only for ends that have one,
  // as AreSeenAlike makes sure in FindJoints.
  End own = end;
  own.start = Carried(end.start, Inverse(*end.place));
  own.place = nullptr;
  return own;
}

// Two ends count as seen alike when both have a place and these agree in position and in the x and
// z directions. In a rotation y follows from those two, so it need not be compared.
bool AreSeenAlike(const End& a, const End& b) {
  return a.place && b.place && Length(a.place->point - b.place->point) < kLinearTolerance &&
         Length(a.place->x - b.place->x) + Length(a.place->z - b.place->z) < kAngularTolerance;
}

// Tells curves that touch of a point that lies on both, and a plane and a cylinder also of a line. Whether any have
// such a joint.
bool FindJoints(std::vector<Condition>& conditions) {
  // The map holds pointers into the ends of coincident conditions. They stay valid because the
  // second loop appends ends to distance conditions only, and the vector of conditions does not
  // grow here.
  std::map<const QS3X_g_node*, std::vector<const End*>> points;  // on each curve or surface
  // A deque, because adding at its end leaves earlier elements where they are, and the map points
  // to them.
  std::deque<End> inParts;
  for (const Condition& condition : conditions) {
    if (condition.relation.form != Form::Coincident || condition.rule || condition.ends.size() != 2) continue;
    // Either end may be the one that lies on the other, so both orders are tried.
    for (const int i : {0, 1}) {
      const End &point = condition.ends[i], &curve = condition.ends[1 - i];
      const bool isSurface = curve.start.type == G::Plane || curve.start.type == G::Cylinder;
      const bool isCurve = curve.start.type == G::Line || curve.start.type == G::Circle;
      const bool isPoint = point.start.type == G::Point, isLine = point.start.type == G::Line;
      // Lets through a point on a line, circle, plane or cylinder, and a line on a plane or
      // cylinder. A line on another line or on a circle is no candidate.
      if (!(isPoint && isCurve) && !((isPoint || isLine) && isSurface)) continue;
      points[curve.node].push_back(&point);
      // Where both are seen through the same placement, the contact also holds within the part. It
      // is noted under the part's own geometry too, so that a distance to that one finds the
      // point.
      if (isSurface && AreSeenAlike(point, curve))
        points[curve.node->part].push_back(&inParts.emplace_back(InPart(point)));
    }
  }
  if (points.empty()) return false;
  bool areAny = false;
  for (Condition& condition : conditions) {
    if (condition.relation.form != Form::Distance || condition.ends.size() != 2) continue;
    // The comparison gives 1 when the first end stands still, so the second is then the moving
    // one. Otherwise it gives 0, and the second end is treated as the still one even if it moves.
    const int moving = condition.ends[0].body == End::kStill;  // or the first, where both do
    const End still = condition.ends[1 - moving];
    // A plane only turns about such a tube. Rules that refuse that in the end would give way at once.
    if (still.body == End::kStill && still.start.type == G::Cylinder) continue;
    // Looking up a node without points adds an empty list. A std::map keeps references to its
    // elements when others are added, so this one survives the lookup in the next line.
    const std::vector<const End*>& onStill = points[still.node];
    for (const End* point : points[condition.ends[moving].node]) {
      // A shared point is normally found by its node on both lists. Where point and curve both
      // stand still there may be no condition between them, and their positions decide.
      const auto other = std::ranges::find(onStill, point->node, &End::node);
      if (other == onStill.end() && !LiesOnStill(*point, still)) continue;
      // Set before TouchInJoint has its say: a candidate that is refused now may be accepted with
      // other shapes, so Read must be told of it as well.
      areAny = true;
      const Shape shapes[] = {condition.ends[0].start, condition.ends[1].start, point->start};
      if (!TouchInJoint(condition.relation, shapes)) continue;
      // The first point that is accepted becomes the third end, and the search stops there. It
      // follows if it does so on either of the two curves.
      condition.ends.push_back(*point);
      condition.ends.back().follows = point->follows || (other != onStill.end() && (*other)->follows);
      break;
    }
  }
  return areAny;
}

}  // namespace

// The body number is taken as it stands in the node, so Read must have numbered the bodies before
// any relation is read. The place is a borrowed pointer that the root still owns.
End System::EndAt(QS3X_g_node* node, bool follows) {
  return {node, StartShape(node), node->IsConstant() ? End::kStill : node->body, follows, node->Root()->place.get()};
}

// What a dimension measures, in the branch that its start shapes choose.
Measure System::MeasureOf(const Dimension& dimension) {
  const auto& ends = dimension.ends;
  // The last end decides the kind of measure: numbers, transforms and patterns stand there. What
  // none of the tests catches is measured between geometries.
  auto* const last = ends.back();
  if (dimension.type == D::EqualParameter) return {{.form = Form::EqualParameter}, {EndAt(ends[0]), EndAt(ends[1])}};
  if (last->IsNumber() && ends.size() == 1) {
    return {{.form = Form::FirstSize, .value = dimension.value}, {EndAt(last)}};
  }
  if (last->role == Role::RelativeTransform) {
    // With a flag other than 0 the transform does not follow, so it has to give way to the
    // geometries. Without an answer from the application it follows them.
    const bool places = Ask(ask.kvf.flag_of_rt_constraint, 0, dimension.application) != 0;
    const bool isOfSecond = dimension.image == ends[0];
    return {{.form = Form::Image}, {EndAt(ends[0]), EndAt(ends[1], isOfSecond), EndAt(last, !places)}};
  }
  if (last->role == Role::Pattern) {
    // A pattern without a direction cannot be measured, so an empty measure goes back instead of
    // one with a missing end.
    if (!last->direction) return {};
    const bool isLinear = last->pattern == QS3X_KVF_pattern_type::Linear;
    const int multiplier =
        Ask(ask.kvf.multiplier_of_pattern_d, 0, dimension.application, ends[0]->application, ends[1]->application);
    // The order of the ends is fixed: the two geometries, the pattern's number, then its
    // direction, which follows.
    Measure measure{{.form = isLinear ? Form::LinearPattern : Form::CircularPattern, .multiplier = multiplier},
                    {EndAt(ends[0]), EndAt(ends[1]), EndAt(last), EndAt(last->direction, true)}};
    Shape image = measure.ends[0].start;
    if (!isLinear) image = TurnedAbout(image, measure.ends[3].start, measure.ends[2].start.a * multiplier);
    const bool isReversed = isLinear && image.type != G::Cone && Dot(image.z, measure.ends[1].start.z) < 0;
    measure.relation.sense = isReversed ? -1 : 1;
    return measure;
  }
  return MeasureBetween(dimension);
}

// The same between geometries.
Measure System::MeasureBetween(const Dimension& dimension) {
  const auto& ends = dimension.ends;
  auto* const number = ends.back()->role == Role::EqualDistance ? ends.back() : nullptr;
  const bool isAsked = !dimension.own && ends.size() > 1;
  // Stays null when the dimension is the system's own or has a single end, and then no end is made
  // to follow on its account.
  QS3X_g_node* held = nullptr;
  if (isAsked) held = Ask(ask.vrm.bond_cannot_drive_gnode, held, dimension.application);

  Measure measure;
  std::array<Shape, 4> shapes;
  std::array<EndOptions, 4> options;
  // For an equal distance the loop takes just the two geometries. The number and the optional
  // third end are added after it, in another order.
  const size_t count = number ? 2 : ends.size();
  measure.ends.reserve(count + (dimension.reference ? 1 : 0));
  for (size_t i = 0; i < count; ++i) {
    measure.ends.push_back(EndAt(ends[i], held && ends[i]->Root() == held->Root()));
    // A reference, so that a change of type or the replacement of a flat curve by its plane also
    // reaches the end that the condition keeps. The array gets a copy, as Relate wants the shapes
    // side by side.
    Shape& shape = measure.ends[i].start;
    if (isAsked) {
      const auto whole = QS3X_QSN3_dimension_to::Geometry;
      const auto to = Ask(ask.qsn.dimension_to_of_g_in_d, whole, dimension.application, ends[i]->application);
      shape.type = PartOf(shape.type, to);
    }
    // The test for two ends has to come before the access to 1 - i, which would leave the vector
    // for any i above 1.
    const bool isOnPlane = dimension.type == D::Coincident && count == 2 && ends[1 - i]->type == G::Plane;
    if (isOnPlane && shape.type == G::SplineCurve) shape = PlaneOf(shape);
    shapes[i] = shape;
    options[i] = AskOptions(dimension, static_cast<int>(i));
  }
  if (number) {
    // Such a dimension has the ends first, second, third, number, where the third may be null. The
    // third goes into slot 2 of the shapes but behind the number in the measure, so the two orders
    // differ.
    const bool isInPlane = ends.size() == 4 && ends[2];
    if (isInPlane) shapes[2] = StartShape(ends[2]);
    measure.relation = RelateEqualDistance(shapes.data(), isInPlane, options.data());
    measure.ends.push_back(EndAt(number));
    if (isInPlane) measure.ends.push_back(EndAt(ends[2], true));
    return measure;
  }
  // The reference becomes one more end behind the others and follows. Its shape goes into slot
  // count, so that shapes and ends run parallel when Relate reads them.
  if (dimension.reference) {
    measure.ends.push_back(EndAt(dimension.reference, true));
    shapes[count] = measure.ends.back().start;
  }
  // Whoever only measures a distance of 0 need not stand in one place.
  const bool isRigid = dimension.isRigid && dimension.variables.empty();
  measure.relation = Relate(dimension.type, dimension.value, isRigid, shapes.data(),
                            static_cast<int>(measure.ends.size()), options.data());
  if (dimension.parameters[0] || dimension.parameters[1]) AddPlaces(dimension, measure);
  return measure;
}

// The same with the ends where the last evaluation put them.
Measure System::SolvedMeasureOf(Dimension dimension) {
  // An evaluation does not ask about those that impose nothing.
  dimension.value = AskValue(dimension);
  // The dimension is a copy: value, rigidity and reference are refreshed for this one measure
  // without changing what is stored.
  dimension.isRigid = AskRigid(dimension);
  dimension.reference = ReferenceOf(dimension);
  Measure measure = MeasureOf(dimension);
  for (End& end : measure.ends) {
    // An end without a motion stays at its start shape.
    if (const auto motion = Motion(end.node)) end.start = Moved(end.start, *motion);
  }
  // Relate chose from the start shapes. Since the ends have moved, what a distance takes from the
  // way they lie is settled again here, and the side on which they touch only where no variable is
  // involved.
  if (measure.relation.form == Form::Distance) {
    AlignLines(measure.relation, measure.ends[0].start, measure.ends[1].start);
    if (dimension.variables.empty()) {
      TouchOnOneSide(measure.relation, measure.ends[0].start, measure.ends[1].start);
    }
  }
  return measure;
}

// Tells whether a dimension can have any effect. ReadDimension makes conditions only of those that
// are Free, and Conclude reports driving ones that are BetweenFixed. The first end must exist,
// while later ones may be null.
System::Standing System::StandingOf(const Dimension& dimension) const {
  if (dimension.isOrphan) return Standing::Orphan;
  auto* const root = dimension.ends.front()->Root();
  // Starts as false unless the first end belongs to a set, so a dimension on a lone geometry is
  // never taken for one within a set.
  bool isStill = true, isPassive = false, isOneSet = root->role == Role::Set;
  for (auto* end : dimension.ends) {
    if (!end) continue;
    isStill = isStill && end->IsStill();
    isPassive = isPassive || end->Root()->isPassive;
    isOneSet = isOneSet && end->Root() == root;
  }
  // A place that other dimensions share can still be found.
  for (auto* parameter : dimension.parameters) {
    if (parameter && !parameter->isFixed && parameter->uses.size() > 1) return Standing::Free;
  }
  // Standing still is judged before belonging to one set: a dimension within a set that is fixed
  // counts as BetweenFixed, not as InOneSet.
  if (isStill && isPassive) return Standing::Passive;
  return isStill ? Standing::BetweenFixed : isOneSet ? Standing::InOneSet : Standing::Free;
}

// Appends at most one condition, and none when the dimension is not Free, cannot be measured or is
// seen alike. Renew compares the number of conditions before and after, so these early returns can
// cause a full Read.
void System::ReadDimension(Dimension& dimension, std::vector<Condition>& conditions) {
  if (StandingOf(dimension) != Standing::Free) return;
  Condition condition;
  // Assigns just the Measure part of the condition; node and driving flag are set further down.
  static_cast<Measure&>(condition) = MeasureOf(dimension);
  dimension.isMeasurable = condition.relation.form != Form::None;
  if (!dimension.isMeasurable) return;
  // Comes after the flag is stored, so the dimension stays measurable though it adds no condition.
  if (IsSeenAlike(condition)) return;
  condition.node = &dimension;
  condition.isDriving = !dimension.isRigid && condition.relation.form != Form::Image;  // which has no value to drive
  // With a variable it only measures, unless the application is driving it now.
  if (!dimension.variables.empty()) {
    // With a start value of 10 and a told value of 10 the dimension merely measures. When told 12
    // it is off by 2, more than the tolerance, so it drives and imposes its value.
    const bool isDriven = std::abs(ValueAtStart(condition) - dimension.value) > kLinearTolerance;
    condition.isDriving = condition.isDriving && isDriven;
    condition.relation.imposesValue = condition.isDriving;
  }
  conditions.push_back(std::move(condition));
}

// Makes one condition of an equation, with a measure for each variable. The told numbers hold the
// value first and then one for each term: with 5, 1, -2 the value is 5, the first term gets 1 and
// the second -2.
void System::ReadEquation(QS3X_e_node& equation, std::vector<Condition>& conditions) {
  Condition condition;
  condition.node = &equation;
  condition.isDriving = !equation.constant;
  condition.relation.value = equation.told.front();
  bool isStill = true;
  equation.isMeasurable = true;
  for (size_t i = 0; i < equation.terms.size(); ++i) {
    const auto& variable = *equation.terms[i].variable;
    Measure measure;
    // A variable stands either for a dimension, measured as usual, or for a number, whose first
    // size is taken.
    if (variable.dimension) {
      measure = MeasureOf(*variable.dimension);
    } else {
      measure = {{.form = Form::FirstSize}, {EndAt(variable.number)}};
    }
    equation.isMeasurable = equation.isMeasurable && measure.relation.form != Form::None;
    measure.relation.isMeasured = true;
    for (const End& end : measure.ends) isStill = isStill && end.body == End::kStill;
    condition.terms.push_back({equation.told[i + 1], measure});
  }
  // Where nothing can move, or a term cannot be measured, there is nothing to solve. The flag
  // stays stored in the equation either way.
  if (!isStill && equation.isMeasurable) conditions.push_back(std::move(condition));
}

// Describes the start of one body: where it turns, its axes, how many sizes it has and how far
// they may change. Read gives the result a number, and Renew puts a new one in the same slot.
Body System::BodyOf(QS3X_g_node& node) {
  const Shape& start = StartShape(&node);
  Body body{
      .centre = start.point, .axes = {start.x, start.y, start.z}, .isNumber = node.IsNumber(), .rank = RankOf(node)};
  if (node.role == Role::RelativeTransform) {
    // It turns about the first thing that it places.
    const auto places = [](const Node* use) { return use->kind == QS3X_VRM_all_node_types::D && !use->isOrphan; };
    const auto use = std::ranges::find_if(node.uses, places);
    // Without a dimension in use the centre stays at the transform's own point. The second end is
    // the one that is placed.
    if (use != node.uses.end()) body.centre = StartShape(static_cast<Dimension*>(*use)->ends[1]).point;
  } else if (node.role == Role::Geometry) {
    using enum QS3X_QSN3_g_type;
    const bool hasTwo = node.type == Torus || node.type == Ellipse;
    const bool hasOne = node.type == Circle || node.type == Cylinder || node.type == Sphere || node.type == Cone;
    body.sizes = hasTwo ? 2 : hasOne ? 1 : 0;
    // Bounds are changes from the start, not sizes. A radius of 5 may change by at least the
    // tolerance minus 5, so it can shrink almost to 0 but never reach it.
    body.least[0] = kLinearTolerance - node.start.a;
    body.least[1] = kLinearTolerance - node.start.b;
    body.isFirstAngle = node.type == Cone;
    body.isRoundEnd = node.isRoundEnd;
    body.isFirmEnd = node.isFirmEnd;
    body.isEye = node.isEye;
    // The application is asked only if the points do not settle it already, and only about
    // circles, cylinders and cones.
    body.canInvert = GoesThroughPoints(node) || ((node.type == Circle || node.type == Cylinder || node.type == Cone) &&
                                                 Ask(ask.qsn.can_invert_g, 0, node.application) != 0);
    if (body.isFirstAngle) {  // below 0 it leans the other way
      // Just short of a right angle on either side. A cone that starts at 0.3 may change by about
      // -1.87 to 1.27, which replaces the bound set above for radii.
      const double most = std::numbers::pi / 2 - kLinearTolerance;
      body.least[0] = -most - node.start.a, body.most[0] = most - node.start.a;
    }
  } else if (node.role == Role::Parameter) {
    SetPlace(node, body);
  } else if (node.IsNumber()) {
    body.sizes = 1;
  }
  body.isGiven = !node.controls.empty();  // the curve stands where its control points are
  // Must be stored before the next line, which may move the centre to a pivot.
  body.place = body.centre;
  body.centre = FindPivot(node).value_or(body.centre);
  return body;
}

// Where a set turns when it is told to. None for about itself.
std::optional<Vec> System::PivotOf(const QS3X_g_node& set) {
  std::vector<Vec> pivots;
  for (auto* member : set.members) {
    if (member->isPivot) pivots.push_back(StartShape(member).point);
  }
  // Where two lie in one place both sides of a joint belong to the set: nothing turns there.
  const auto isInner = [&](const Vec& pivot) {
    // The count includes the pivot itself, so more than 1 means that another lies in the same
    // place.
    return std::ranges::count_if(pivots, [&](const Vec& other) { return Length(other - pivot) < kLinearTolerance; }) >
           1;
  };
  Vec middle;
  int count = 0;
  for (const Vec& pivot : pivots) {
    // The mean of those that are left. With pivots at 0, 4, 10 and 10 along a line, both at 10
    // drop out and the middle is 2.
    if (!isInner(pivot)) middle = middle + pivot, ++count;
  }
  return count > 0 ? std::optional(middle * (1.0 / count)) : std::nullopt;
}

// What stands upright on another thing turns about the same point, or it would slide on that.
std::optional<Vec> System::FindPivot(const QS3X_g_node& node) {
  if (const auto own = PivotOf(node)) return own;
  const auto turnsWith = ask.qsn.turns_with_g;
  if (!turnsWith) return {};
  // Finds the pivot of the set on which a geometry stands. Only geometries are asked about, so for
  // a set or a number this gives none.
  const auto find = [&](const QS3X_g_node& member) {
    const QS3X_g_node* const under = member.role == Role::Geometry ? turnsWith(member.application) : nullptr;
    return under ? PivotOf(*under->Root()) : std::nullopt;
  };
  for (const auto* member : node.members) {
    // The first member with an answer decides for the whole set. The node itself is tried last,
    // which serves a geometry that is in no set.
    if (const auto pivot = find(*member)) return pivot;
  }
  return find(node);
}

// Two sets that have an angle to each other keep the point about which both turn. What stands upright on one of them
// goes along.
std::vector<Condition> System::FindPivots(const Group& group) {
  std::vector<Condition> pivots;
  if (std::ranges::none_of(group.geometries, &QS3X_g_node::isPivot)) return pivots;
  const auto join = [&](End first, End second) {
    const Shape shapes[] = {first.start, second.start};
    // The shapes are copied and the relation is made before the ends are moved from.
    pivots.emplace_back().relation = Relate(D::Coincident, 0, true, shapes, 2, nullptr);
    pivots.back().ends = {std::move(first), std::move(second)};
  };
  const auto endAt = [this](QS3X_g_node* point, const Vec& axis) {
    End end = EndAt(point);
    // Where something of a set is fixed, the rest could only slide, unless it turns in that plane.
    const auto isHeld = [&](QS3X_g_node* member) {
      // Any fixed member holds the point, except a plane whose normal runs along the axis. With
      // normals x and y at the angle the axis is z: a fixed plane with normal z lets the set turn,
      // one with normal x holds it. Without a clear axis even a plane holds.
      if (!member->isFixed) return false;
      const Shape shape = StartShape(member);
      return shape.type != G::Plane || Length(axis) < kAlike || Length(Cross(shape.z, axis)) > kAlike;
    };
    if (std::ranges::any_of(point->Root()->members, isHeld)) end.body = End::kStill;
    return end;
  };
  std::map<const QS3X_g_node*, std::vector<QS3X_g_node*>> known;
  // Collects the pivots of a set once. The loop below keeps one of these lists while it asks for
  // another, which works because a std::map does not move its elements.
  const auto pointsOf = [&known](const QS3X_g_node* set) -> const std::vector<QS3X_g_node*>& {
    const auto [found, isNew] = known.try_emplace(set);
    if (isNew) std::ranges::copy_if(set->members, std::back_inserter(found->second), &QS3X_g_node::isPivot);
    return found->second;
  };
  std::map<const QS3X_g_node*, QS3X_g_node*> turning;  // sets, each with such a point
  for (const Condition& condition : group.component.conditions) {
    const auto& [form, ends] = std::tie(condition.relation.form, condition.ends);
    const bool isAngle =
        form == Form::Angle || form == Form::PlanarAngle || form == Form::Parallel || form == Form::Perpendicular;
    // Ends without a node are directions given by a rule. They belong to no set.
    if (!isAngle || ends.size() < 2 || !ends[0].node || !ends[1].node) continue;
    const QS3X_g_node *const first = ends[0].node->Root(), *const second = ends[1].node->Root();
    // When just one of the two already turns, the search goes on, so a chain of sets is joined
    // link by link.
    if (first == second || (turning.contains(first) && turning.contains(second))) continue;
    const Vec axis = Cross(ends[0].start.z, ends[1].start.z);
    for (auto* own : pointsOf(first)) {
      for (auto* other : pointsOf(second)) {
        if (Length(StartShape(other).point - StartShape(own).point) > kLinearTolerance) continue;
        join(endAt(own, axis), endAt(other, axis));
        // Inserting does not replace an entry, so a set keeps the first point found for it.
        turning.insert({{first, own}, {second, other}});
      }
    }
  }
  const auto turnsWith = ask.qsn.turns_with_g;
  if (turning.empty() || !turnsWith) return pivots;
  for (auto* node : group.geometries) {
    const QS3X_g_node* const under = node->role == Role::Geometry ? turnsWith(node->application) : nullptr;
    const auto found = under ? turning.find(under->Root()) : turning.end();
    // What stands on its own set moves with it anyway.
    if (found == turning.end() || found->first == node->Root()) continue;
    End upright = EndAt(node);
    // The end rides on the upright geometry's body but gets the shape of the pivot, so the
    // coincidence holds at the start and then makes the body go along with that point.
    upright.start = StartShape(found->second);
    join(EndAt(found->second), std::move(upright));
  }
  return pivots;
}

void System::ReadFixedMember(QS3X_g_node& node, std::vector<Condition>& conditions) {
  conditions.push_back(Unchanged(node, Form::Coincident, node));
  // Whatever EndAt chose, the first end has to ride on the body of the set while the second stands
  // still. That is how one fixed member holds the whole set.
  conditions.back().ends[0].body = node.body;
}

// Clears isTold, which Renew must therefore look at before it reads again. Rules take part only
// when asked for and imposed.
void System::ReadRelation(Node& relation, bool withRules, std::vector<Condition>& conditions) {
  relation.isTold = false;
  if (relation.kind == QS3X_VRM_all_node_types::E) {
    ReadEquation(static_cast<QS3X_e_node&>(relation), conditions);
  } else if (relation.kind == QS3X_VRM_all_node_types::Rule) {
    auto& rule = static_cast<QS3X_rule_node&>(relation);
    if (withRules && rule.IsImposed()) ReadRule(rule, conditions);
  } else if (auto& dimension = static_cast<Dimension&>(relation); !dimension.rule) {
    // Dimensions that belong to a rule are skipped here, because ReadRule reads them as its bonds.
    // They would otherwise count twice, and even while the rule is not imposed.
    ReadDimension(dimension, conditions);
  }
}

void System::Read(Group& group, bool withRules) {
  std::vector<Body> bodies;
  bodies.reserve(group.geometries.size());
  FindImages(group);
  for (auto* node : group.geometries) {
    // Members of sets and shown nodes get no body of their own but share one.
    if (node->set || node->shown) continue;
    node->body = static_cast<int>(bodies.size());
    bodies.push_back(BodyOf(*node));
  }
  for (auto* node : group.geometries) {
    // A second pass, because the node that is shown may come later in the list than the one that
    // shows it.
    if (!node->set && node->shown) node->body = node->shown->body;
  }

  std::vector<Condition> conditions;
  conditions.reserve(group.relations.size());
  for (auto* node : group.geometries) {
    if (!node->set) continue;
    StartShape(node);
    node->body = node->Root()->body;
    // Fixed members come before relations. Renew relies on this order to match conditions with
    // what made them.
    if (node->isFixed) ReadFixedMember(*node, conditions);
  }
  for (Node* relation : group.relations) ReadRelation(*relation, withRules, conditions);
  const bool haveJoints = FindJoints(conditions);  // which change with what is read beside them
  group.component.Begin(std::move(bodies), std::move(conditions));
  // Must follow Begin, since FindPivots reads the conditions from the component.
  group.component.pivots = FindPivots(group);
  group.readAt = withRules && !haveJoints ? reading_ : 0;
}

// What has never moved stands where it did: only an evaluation makes the application change a shape without a word.
bool System::IsSteady(const QS3X_g_node& node, const Group& group) const {
  return IsPlain(node) && !node.hasMoved && node.changedAt <= group.readAt;
}

// What an evaluation leaves as it was read, a later one need not read again.
void System::Renew(Group& group) {
  const auto isPlacedAnew = [&](QS3X_g_node* transform) {
    // StartShape is called first for its effect, so that changedAt is up to date when it is
    // compared.
    return !transform->isErased && (StartShape(transform), transform->changedAt > group.readAt);
  };
  if (group.readAt <= outdated_ || (group.hasImages && std::ranges::any_of(transforms_, isPlacedAnew))) {
    return Read(group, true);
  }
  auto& bodies = group.component.bodies;
  for (auto* node : group.geometries) {
    if (IsSteady(*node, group)) {
      node->readAt = reading_;
    } else if (node->set) {
      StartShape(node);
    } else if (!node->shown) {
      // The body is replaced at its old index, so the ends of conditions that are kept still point
      // to the right one.
      bodies[node->body] = BodyOf(*node);
    }
  }

  // Conditions stand in the order in which they are read.
  auto& conditions = group.component.conditions;
  const auto hasChanged = [&](QS3X_g_node* node) {
    if (!IsPlain(*node)) return true;
    if (node->hasMoved) StartShape(node);  // what stands still now is not among the group's geometries
    return node->changedAt > group.readAt;
  };
  std::vector<Condition> anew;
  // Moves through the conditions as their makers are visited in order. Each call of renew takes
  // the run that belongs to its node.
  size_t next = 0;
  const auto renew = [&](Node& by, const auto& read) {
    const size_t first = next;
    bool isKept = !by.isTold && (by.kind == QS3X_VRM_all_node_types::D || by.kind == QS3X_VRM_all_node_types::R);
    for (; next < conditions.size(); ++next) {
      const Condition& known = conditions[next];
      // For conditions of a rule the rule is compared, because their node may be one of its bonds.
      if (known.rule ? known.rule != &by : known.node != &by) break;
      isKept = isKept && !known.isDriving && !known.isChanged;
    }
    // A dimension that was not told anew, neither drives nor has changed, and joins only unchanged
    // geometries keeps its conditions. Rules, equations and fixed members are always read again.
    if (isKept && std::ranges::none_of(by.joined, hasChanged)) return true;
    anew.clear();
    read();
    // Another number of conditions would shift everything behind them, so the caller gives up and
    // reads the whole group. What was already replaced does not matter then.
    if (anew.size() != next - first) return false;
    for (size_t i = first; i < next; ++i) {
      conditions[i] = std::move(anew[i - first]);
      group.component.Keep(conditions[i]);
    }
    return true;
  };
  const bool isSame = std::ranges::all_of(group.geometries,
                                          [&](auto* node) {
                                            if (!node->set || !node->isFixed) return true;
                                            return renew(*node, [&] { ReadFixedMember(*node, anew); });
                                          }) &&
                      std::ranges::all_of(group.relations, [&](Node* relation) {
                        return renew(*relation, [&] { ReadRelation(*relation, true, anew); });
                      });
  // Conditions left over at the end have no maker among the nodes visited, which also calls for a
  // full Read.
  if (!isSame || next != conditions.size()) return Read(group, true);
  group.component.pivots = FindPivots(group);
  if (changedAt_ == reading_) group.component.FindRadius();
  group.readAt = reading_;
}

// Ties a node to its own start: the second end is the same node with its start shape on no moving
// body. Sizes get one end, and the caller sets the value that they keep.
Condition System::Unchanged(QS3X_g_node& node, Form form, Node& by) {
  Condition condition;
  condition.node = &by;
  condition.relation.form = form;
  condition.ends = {EndAt(&node)};
  if (form != Form::FirstSize && form != Form::SecondSize) condition.ends.push_back({&node, node.start, End::kStill});
  return condition;
}

namespace {

// A direction that nothing moves.
End Still(const double (&direction)[3]) {
  const Rotation frame = FrameOf({direction[0], direction[1], direction[2]});
  return {nullptr, {QS3X_QSN3_g_type::Line, {}, frame.x, frame.y, frame.z}};
}

}  // namespace

// The relation between the geometries of a rule stays as it is.
Condition System::Kept(const QS3X_VRM_rule_data& record) {
  using enum QS3X_VRM_rule_type;
  Condition condition;
  for (auto* node : record.g) {
    if (node) condition.ends.push_back(EndAt(node));
  }
  if (condition.ends.size() == 1 && record.type == RelativeAngle) condition.ends.push_back(Still(record.axis));
  // With fewer than two ends there is nothing to relate, and the condition goes back without a
  // relation.
  if (condition.ends.size() < 2) return condition;

  D const type = record.type == KeepParallel     ? D::Parallel
                 : record.type == KeepCoincident ? D::Coincident
                 : record.type == KeepDistance   ? D::Distance
                                                 : D::Angle;
  std::array<Shape, 4> shapes;
  for (size_t i = 0; i < condition.ends.size(); ++i) {
    // A reference again, so the end changes along with the shape. The ellipse's axes are passed on
    // in a cycle: its x becomes the line's z, the direction from which angles are taken.
    Shape& shape = condition.ends[i].start;
    // An ellipse has an angle to lines in its own plane.
    if (shape.type == G::Ellipse && type == D::Angle) shape = {G::Line, shape.point, shape.y, shape.z, shape.x};
    shapes[i] = shape;
  }
  if (TouchesAtPlaces(type, shapes[0].type, shapes[1].type)) return condition;
  const int count = static_cast<int>(condition.ends.size());
  const EndOptions options[4];
  condition.relation = Relate(type, 1, false, shapes.data(), count, options);
  condition.relation = Relate(type, ValueAtStart(condition), true, shapes.data(), count, options);
  return condition;
}

// Appends the conditions of a rule: first its bonds, then those of its records. Some records give
// several, as Translate does, which forbids turning and ties the shift to a direction.
void System::ReadRule(QS3X_rule_node& rule, std::vector<Condition>& conditions) {
  using enum QS3X_VRM_rule_type;
  if (rule.isOrphan) return;
  const size_t first = conditions.size();
  auto keep = [&](QS3X_g_node& node, Form form) -> Condition& {
    // The reference is good only until the next condition is added, so it is used at once.
    return conditions.emplace_back(Unchanged(node, form, rule));
  };
  for (auto* bond : rule.bonds) ReadDimension(*bond, conditions);
  for (const auto& record : rule.records) {
    // The range test relies on the order of the enumeration, from KeepPlanarAngle to KeepDistance.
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
      if (record.type == Translate) keep(*node, Form::ShiftedAlong).ends.push_back(Still(record.translate));
      if (record.type == KeepMinorRadius) keep(*node, Form::SecondSize).relation.value = node->start.b;
      if (record.type == KeepRadius || record.type == KeepHalfAngle || record.type == KeepPatternValue) {
        keep(*node, Form::FirstSize).relation.value = node->start.a;
      }
    }
  }
  for (size_t i = first; i < conditions.size(); ++i) {
    // Overrides what ReadDimension set for the bonds: a rule holds but never drives. The mark lets
    // Renew find the conditions of the rule again and makes FindJoints pass over its coincidences.
    conditions[i].rule = &rule;
    conditions[i].isDriving = false;
  }
}

}  // namespace QS3X160000
