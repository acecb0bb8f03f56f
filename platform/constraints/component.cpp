/*
 * Measures how far conditions between bodies are from holding, and writes them as linear equations
 * for the bodies' next step. Begin takes bodies and conditions, derives the radius that turns
 * angles into lengths, and then lets the conditions keep the small errors they start with. Later
 * errors are taken where the bodies stand now, less what was kept. Linearise gives slopes in
 * unknowns scaled by the weights of the bodies and Advance undoes that scale, so weights and
 * radius have to stay the same between the two.
 */
#include "constraints/component.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "constraints/figures.h"
#include "constraints/nodes.h"

namespace QS3X160000 {
namespace {

// The unknowns of a body stand in the order shifts, turns, sizes. Sizes may change under every
// freedom, even Turns; InLevel lets through the shifts and only the last turn.
bool Allows(Component::Freedom freedom, int unknown) {
  using enum Component::Freedom;
  if (unknown >= Body::kSizes) return true;
  if (unknown < Body::kTurns) return freedom != Turns;
  return freedom == All || freedom == Turns || (freedom == InLevel && unknown == Body::kSizes - 1);
}

// The error of a value row is what is measured less what is imposed, so adding the imposed value
// gives back the measure: 2 off from 5 is 7. Without such a row the answer is 0.
double ValueOf(const Measure& measure, const RowsOf<double>& rows) {
  for (const auto& row : rows) {
    if (row.isValue) return row.error + measure.relation.value;
  }
  return 0;
}

// Planes and axes have no place of their own.
Vec PlaceNear(const Vec& place, const Shape& shape) {
  // The part of the way that runs along z, which has to be of unit length. Taken off the place it
  // leaves the foot on a plane; added to the shape's point it gives the foot on an axis.
  const Vec along = shape.z * Dot(place - shape.point, shape.z);
  if (shape.type == QS3X_QSN3_g_type::Plane) return place - along;
  return IsLineLike(shape.type) ? shape.point + along : shape.point;
}

// Large ones are made where they stay.
template <class T, size_t... I>
std::array<T, sizeof...(I)> MakeEach(const auto& make, std::index_sequence<I...>) {
  // Braces fix the order of the calls from left to right. That suits a maker that keeps count
  // between calls, as shapeOf in Enter does with its blocks.
  return {make(I)...};
}

}  // namespace

RowsOf<double> AtStart(const Measure& measure) {
  // There is room for kMostEnds ends and no more. Places past the last end stay default shapes.
  std::array<Shape, Measure::kMostEnds> shapes;
  std::ranges::transform(measure.ends, shapes.begin(), &End::start);
  RowsOf<double> rows;
  Evaluate(measure.relation, shapes.data(), rows);
  return rows;
}

bool HoldsAtStart(const Measure& measure) {
  // all_of is also true of no rows at all, so a relation without a form is turned away first.
  if (measure.relation.form == Form::None) return false;
  return std::ranges::all_of(AtStart(measure), [](const auto& row) {
    return std::abs(row.error) <= (row.isAngle ? kAngularTolerance : kLinearTolerance);
  });
}

bool IsSeenAlike(const Measure& measure) {
  const auto& ends = measure.ends;
  if (measure.relation.form != Form::Image || ends[2].body != End::kStill) return false;
  const bool isOneBody = ends[0].body != End::kStill && ends[0].body == ends[1].body;
  // Places are told apart by address, not by what they hold.
  return isOneBody && ends[0].place != ends[1].place && HoldsAtStart(measure);
}

double ValueAtStart(Measure measure) {
  // The measure came by value, so the flag does not reach the caller's.
  measure.relation.isMeasured = true;
  return ValueOf(measure, AtStart(measure));
}

void Component::Begin(std::vector<Body> newBodies, std::vector<Condition> newConditions) {
  bodies = std::move(newBodies);
  conditions = std::move(newConditions);
  // Needs bodies and conditions in place: it measures from the bodies to what stands still, and
  // the ends index into the bodies.
  FindRadius();
  for (auto& condition : conditions) Keep(condition);
}

bool Component::IsOfImages(const Measure& measure) const {
  const auto isImage = [this](const End& end) {
    // kStill is -1 and no index, so it has to be ruled out before the body is looked up.
    return end.body != End::kStill && bodies[end.body].rank == Rank::Image;
  };
  return measure.relation.form == Form::Image || std::ranges::any_of(measure.ends, isImage);
}

const Shape* Component::PlaceOf(const Measure& measure) {
  const auto end = std::ranges::find_if(measure.ends, [](const End& end) { return end.place != nullptr; });
  return end == measure.ends.end() ? nullptr : end->place;
}

// As far as geometry of a rank or a later one reaches: twice as far as anything stands from the middle of what moves,
// or as far as what stands still. How often something takes part does not count, and images nowhere: they may stand far
// off.
double Component::FindSize(Rank first) const {
  Vec amid;
  int count = 0;
  const auto counts = [&](const Body& body) { return !body.isNumber && body.rank >= first; };
  for (const auto& body : bodies) {
    if (counts(body)) amid = amid + body.place, ++count;
  }
  if (count == 0) return 0;  // nobody tells from where to measure
  amid = amid * (1.0 / count);
  double size = 0;
  for (const auto& body : bodies) {
    // Two bodies 10 apart have their middle 5 from each, so the size is 10, the whole span.
    if (counts(body)) size = std::max(size, 2 * Length(body.place - amid));
  }
  for (const auto& condition : conditions) {
    if (IsOfImages(condition)) continue;
    const Shape* const place = PlaceOf(condition);
    // For a condition that holds in an instance, the middle is first carried to where that
    // instance shows it; else the way to still things would be measured from the wrong spot.
    const Vec from = place ? place->point + Rotation{place->x, place->y, place->z} * amid : amid;
    for (const End& end : condition.ends) {
      if (end.body != End::kStill || !end.node || end.node->IsNumber()) continue;
      const double way = Length(PlaceNear(from, end.start) - from);
      if (way > size && RankOf(*end.node) >= first) size = way;
    }
  }
  return size;
}

// How many corners and edges take part says nothing of the size of a part, as long as its faces tell it.
void Component::FindRadius() {
  const double all = FindSize(Rank::Point), ofFaces = FindSize(Rank::Placed);
  // With faces at 0.04, a total of 0.07 leaves the size at 0.04, while 0.1 is more than twice as
  // much and counts itself.
  const double size = 2 * ofFaces < all ? all : ofFaces;
  radius = size > kLeastSize ? size : 1;
}

void Component::Keep(Condition& condition) const {
  // Linear equations keep whatever kept[0] already holds, and isBroken is not touched for them.
  if (!condition.terms.empty()) return;
  const auto rows = AtStart(condition);
  condition.isBroken = false;
  for (int i = 0; i < rows.Count(); ++i) {
    const bool holds = std::abs(rows[i].error) <= (rows[i].isAngle ? kAngularTolerance : kLinearTolerance);
    // An error beyond the tolerance is not kept, so the solve has to remove it whole rather than
    // take it for noise.
    condition.kept[i] = holds ? rows[i].error : 0;
    condition.isBroken = condition.isBroken || !holds;
  }
}

RowsOf<double> Component::Evaluated(const Measure& measure) const {
  std::array<Shape, Measure::kMostEnds> shapes;
  std::ranges::transform(measure.ends, shapes.begin(), [this](const End& end) { return Now(end); });
  RowsOf<double> rows;
  QS3X160000::Evaluate(measure.relation, shapes.data(), rows);
  return rows;
}

void Component::Errors::Add(double error, bool isAngle, double radius) {
  // The tolerance is applied to the angle itself, before the radius makes it a length. An error
  // that is not a number compares false and so clears hold.
  hold = hold && std::abs(error) <= (isAngle ? kAngularTolerance : kLinearTolerance);
  const double length = isAngle ? error * radius : error;
  square += length * length;
  worst = std::max(worst, std::abs(length));
  ++count;
}

// What drives a body in several directions counts as one, as do all that a condition asks for: so it does not matter
// how those directions lie.
double Component::FindOff() const {
  double square = 0;
  std::map<int, double> driven;  // squares, by the body
  for (const Condition& condition : conditions) {
    if (!condition.isHeld) continue;
    if (!condition.terms.empty()) {
      square = std::max(square, std::pow(Sum(condition) - condition.kept[0], 2));
      continue;
    }
    const auto rows = Evaluated(condition);
    double lengths = 0, angles = 0;
    for (int i = 0; i < rows.Count(); ++i) {
      const double error = rows[i].error - condition.kept[i];
      (rows[i].isAngle ? angles : lengths) += error * error;
    }
    if (condition.isDriving) {
      const auto moving = std::ranges::find_if(condition.ends, [](const End& end) { return end.body != End::kStill; });
      // The sum runs on over all driving conditions of one body: 3 one way and 4 across give 9,
      // then 25, so the body is 5 off and not 4.
      if (moving != condition.ends.end()) lengths = driven[moving->body] += lengths;
    }
    // An angle counts with half the radius as its arm: 0.1 at radius 2 is 0.1 off.
    square = std::max({square, lengths, angles * radius * radius / 4});  // nothing is farther from the middle than that
  }
  return std::sqrt(square);
}

double Component::Sum(const Condition& equation) const {
  // The equation holds when constant and terms add up to zero: -10 with terms of 4 and 7 is 1 off.
  double sum = equation.relation.value;
  for (const auto& term : equation.terms) sum += term.coefficient * ValueOf(term.measure, Evaluated(term.measure));
  return sum;
}

Component::Errors Component::Evaluate(Freedom freedom) const {
  Errors errors;
  for (const auto& condition : conditions) {
    if (!condition.isHeld) continue;
    if (!condition.terms.empty()) {
      const double error = Sum(condition) - condition.kept[0];
      // Only Turns narrows what counts; under the other freedoms each held condition is judged in
      // full. If nothing counts, hold stays true.
      if (freedom != Freedom::Turns) errors.Add(error, false, radius);
      continue;
    }
    const auto rows = Evaluated(condition);
    for (int i = 0; i < rows.Count(); ++i) {
      if (freedom == Freedom::Turns && !rows[i].isAngle) continue;
      errors.Add(rows[i].error - condition.kept[i], rows[i].isAngle, radius);
    }
  }
  return errors;
}

std::vector<double> Component::Weights() const {
  std::vector<double> weights;
  weights.reserve(Columns());
  for (const Body& body : bodies) weights.insert(weights.end(), Body::kUnknowns, body.Weight());
  return weights;
}

// Writes the derivatives of a measure: a row for each equation; or, with a coefficient, only that of its value, as a
// part of a row. Answers the equations themselves.
template <int N>
RowsOf<double> Component::Enter(const Measure& measure, Freedom freedom, const double* coefficient, Rows& rows) const {
  struct Block {
    int body;
    int unknown;  // the first of the body's own
    bool follows;
  };
  constexpr int kMost = N / Body::kUnknowns;
  std::array<Block, kMost> blocks;
  int blockCount = 0;
  const auto shapeOf = [&](size_t i) -> ShapeOf<Dual<N>> {
    if (i >= measure.ends.size()) return {};
    const End& end = measure.ends[i];
    // What cannot move enters as a constant and gets no block, so it has no entries in the rows.
    if (end.body == End::kStill || !bodies[end.body].CanMove()) return Constant<Dual<N>>(Now(end));
    // Ends on one body share a block, so their slopes add up in the same columns. Bodies 7, 3, 7
    // take blocks 0, 1 and 0 again.
    int block = 0;
    while (block < blockCount && blocks[block].body != end.body) ++block;
    if (block == blockCount) blocks[blockCount++] = {end.body, block * Body::kUnknowns, true};
    // One end that does not follow is enough for the body not to follow.
    blocks[block].follows = blocks[block].follows && end.follows;
    const Body& body = bodies[end.body];
    return Moved<N>(end.start, end.place ? Seen(body, *end.place) : body, blocks[block].unknown, radius);
  };
  const auto shapes = MakeEach<ShapeOf<Dual<N>>>(shapeOf, std::make_index_sequence<kMost>());

  RowsOf<Dual<N>> equations;
  QS3X160000::Evaluate(measure.relation, shapes.data(), equations);
  const std::span moving(blocks.data(), blockCount);
  // Each block carries its offset into the derivatives along, so sorting does not part a body from
  // its slopes.
  std::ranges::sort(moving, {}, &Block::body);  // as the entries of a row stand
  // Where a movement through the whole model changes nothing, rounding leaves a little.
  const double noSlope = kLinearTolerance / radius;
  for (const auto& equation : equations) {
    if (coefficient && !equation.isValue) continue;
    if (freedom == Freedom::Turns && !equation.isAngle) continue;
    const double factor = coefficient ? *coefficient : equation.isAngle ? radius : 1;
    for (const auto& [body, unknown, follows] : moving) {
      // The level of a part is another one where an instance shows it.
      const bool isElsewhere = freedom == Freedom::InLevel && bodies[body].rank == Rank::Image;
      for (int i = 0; i < Body::kUnknowns; ++i) {
        const double slope = equation.error.d[unknown + i] * factor;
        // The cut is made before the weight comes in, so a heavy body does not lose entries for
        // its weight. Slopes of sizes are dropped only when exactly zero.
        if (slope == 0 || (i < Body::kSizes && std::abs(slope) < noSlope)) continue;
        if (!Allows(isElsewhere ? Freedom::All : freedom, i)) continue;
        if (bodies[body].onlyShifts && i >= Body::kTurns && i < Body::kSizes) continue;
        // Slope 1 at weight 4 is entered as 0.25. A step of 8 there is a movement of 2 once
        // Advance divides it, and both ways the error changes by 2.
        rows.Add(body * Body::kUnknowns + i, slope / bodies[body].Weight(), follows);
      }
    }
    // A row is ended even when it got no entries, which keeps rows and infos in step. With a
    // coefficient it stays open, so that the next term can add to it.
    if (!coefficient) rows.End();
  }
  RowsOf<double> values;
  // Holds all equations, also those that the freedom kept out of the rows; the caller has to skip
  // the same ones.
  for (const auto& [error, isAngle, isValue] : equations) values.Add(error.v, isAngle, isValue);
  return values;
}

RowsOf<double> Component::Enter(const Measure& measure, Freedom freedom, const double* coefficient, Rows& rows) const {
  constexpr int kOfEnd = Body::kUnknowns;
  // The number of derivatives is fixed when compiling, so the smallest that fits is taken; three
  // ends are handled as four.
  if (measure.ends.size() <= 2) return Enter<2 * kOfEnd>(measure, freedom, coefficient, rows);
  if (measure.ends.size() <= 4) return Enter<4 * kOfEnd>(measure, freedom, coefficient, rows);
  return Enter<Measure::kMostEnds * kOfEnd>(measure, freedom, coefficient, rows);
}

Rows Component::Slopes(const Measure& measure) const {
  Rows rows;
  Enter(measure, Freedom::All, nullptr, rows);
  return rows;
}

void Linearised::Append(const Linearised& further, int conditionsBefore) {
  rows.Append(further.rows);
  for (Info info : further.infos) {
    // Condition 2 of the further ones becomes 7 when 5 stand before them.
    info.condition += conditionsBefore;
    infos.push_back(info);
  }
}

Linearised Component::Linearise(Freedom freedom, std::span<const Condition> conditions) const {
  // Entry k of infos belongs to row k. Its condition is an index into the span given here, which
  // need not be the component's own conditions.
  Linearised linear;
  for (int i = 0; i < static_cast<int>(conditions.size()); ++i) {
    const Condition& condition = conditions[i];
    if (!condition.isHeld) continue;
    if (!condition.terms.empty()) {
      if (freedom == Freedom::Turns) continue;
      for (const auto& term : condition.terms) Enter(term.measure, freedom, &term.coefficient, linear.rows);
      linear.rows.End();
      const double error = Sum(condition) - condition.kept[0];
      linear.infos.push_back({i, error, true, std::abs(error) <= kLinearTolerance});
      continue;
    }
    const auto rows = Enter(condition, freedom, nullptr, linear.rows);
    for (int row = 0; row < rows.Count(); ++row) {
      const double error = rows[row].error - condition.kept[row];
      const bool isAngle = rows[row].isAngle;
      // Has to match the test in Enter, or infos would slip against the rows.
      if (freedom == Freedom::Turns && !isAngle) continue;
      linear.infos.push_back({i, isAngle ? error * radius : error, rows[row].isValue,
                              std::abs(error) <= (isAngle ? kAngularTolerance : kLinearTolerance)});
    }
  }
  return linear;
}

void Component::Advance(const std::vector<Body>& from, const std::vector<double>& step, double part) {
  for (size_t i = 0; i < bodies.size(); ++i) {
    // Sets out from the given bodies and not from the present ones, so a smaller part can be tried
    // with the same step without adding to the last try. Bodies that cannot move are put back too.
    bodies[i] = from[i];
    if (from[i].CanMove()) bodies[i].Step(&step[i * Body::kUnknowns], part / from[i].Weight(), radius);
  }
}

}  // namespace QS3X160000
