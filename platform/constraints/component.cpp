#include "constraints/component.h"

#include <algorithm>
#include <cmath>
#include <tuple>
#include <utility>

#include "constraints/figures.h"
#include "constraints/nodes.h"

namespace QS3X160000 {
namespace {

constexpr int kMostIterations = 50;
constexpr int kMostHalvings = 10;
constexpr int kAbortInterval = 16;
constexpr double kExact = 1e-14;   // of the model's size: no further step makes it better
constexpr double kSlowest = 0.99;  // an error that falls less in each of some steps is stuck
constexpr int kMostSlow = 4;
constexpr double kOpposed = 0.05;      // of what a step wants: it leaves more only where rows contradict each other
constexpr double kStillOpposed = 0.5;  // of what the next one wants: else they agree from there on
constexpr double kGivenWay = 1e-3;     // likewise: where more is left, a long chain may have given way
constexpr double kAgreed = 1e-8;       // and it has when so little is left with less damping
constexpr double kHalfWay = 1.0 / 16;  // what half the way leaves of the square of an error that grows by the square

bool Allows(Component::Freedom freedom, int unknown) {
  using enum Component::Freedom;
  if (unknown >= Body::kSizes) return true;
  if (unknown < Body::kTurns) return freedom != Turns;
  return freedom == All || freedom == Turns || (freedom == InLevel && unknown == Body::kSizes - 1);
}

double ValueOf(const Measure& measure, const RowsOf<double>& rows) {
  for (const auto& row : rows) {
    if (row.isValue) return row.error + measure.relation.value;
  }
  return 0;
}

// Planes and axes have no place of their own.
Vec PlaceNear(const Vec& place, const Shape& shape) {
  const Vec along = shape.z * Dot(place - shape.point, shape.z);
  if (shape.type == QS3X_QSN3_g_type::Plane) return place - along;
  return IsLineLike(shape.type) ? shape.point + along : shape.point;
}

}  // namespace

RowsOf<double> AtStart(const Measure& measure) {
  std::array<Shape, Measure::kMostEnds> shapes;
  std::ranges::transform(measure.ends, shapes.begin(), &End::start);
  RowsOf<double> rows;
  Evaluate(measure.relation, shapes.data(), rows);
  return rows;
}

bool HoldsAtStart(const Measure& measure) {
  if (measure.relation.form == Form::None) return false;
  return std::ranges::all_of(AtStart(measure), [](const auto& row) {
    return std::abs(row.error) <= (row.isAngle ? kAngularTolerance : kLinearTolerance);
  });
}

bool IsSeenAlike(const Measure& measure) {
  const auto& ends = measure.ends;
  if (measure.relation.form != Form::Image || ends[2].body != End::kStill) return false;
  const bool isOneBody = ends[0].body != End::kStill && ends[0].body == ends[1].body;
  return isOneBody && ends[0].place != ends[1].place && HoldsAtStart(measure);
}

double ValueAtStart(Measure measure) {
  measure.relation.isMeasured = true;
  return ValueOf(measure, AtStart(measure));
}

void Component::Begin(std::vector<Body> bodies, std::vector<Condition> conditions) {
  bodies_ = std::move(bodies);
  conditions_ = std::move(conditions);
  FindRadius();
  for (auto& condition : conditions_) Keep(condition);
}

bool Component::IsOfImages(const Measure& measure) const {
  const auto isImage = [this](const End& end) {
    return end.body != End::kStill && bodies_[end.body].rank == Rank::Image;
  };
  return measure.relation.form == Form::Image || std::ranges::any_of(measure.ends, isImage);
}

// Where an instance stands in which it holds; null in the part itself.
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
  for (const auto& body : bodies_) {
    if (counts(body)) amid = amid + body.place, ++count;
  }
  if (count == 0) return 1;  // nobody tells from where to measure
  amid = amid * (1.0 / count);
  double size = 1;
  for (const auto& body : bodies_) {
    if (counts(body)) size = std::max(size, 2 * Length(body.place - amid));
  }
  for (const auto& condition : conditions_) {
    if (IsOfImages(condition)) continue;
    const Shape* const place = PlaceOf(condition);
    const Vec from = place ? place->point + Rotation{place->x, place->y, place->z} * amid : amid;
    for (const End& end : condition.ends) {
      const bool isStill = end.body == End::kStill && end.node && !end.node->IsNumber();
      if (isStill && RankOf(*end.node) >= first) size = std::max(size, Length(PlaceNear(from, end.start) - from));
    }
  }
  return size;
}

// How many corners and edges take part says nothing of the size of a part, as long as its faces tell it.
void Component::FindRadius() {
  const double all = FindSize(Rank::Point), ofFaces = FindSize(Rank::Placed);
  radius_ = 2 * ofFaces < all ? all : ofFaces;
}

void Component::Keep(Condition& condition) const {
  if (!condition.terms.empty()) return;
  const auto rows = AtStart(condition);
  condition.isBroken = false;
  for (int i = 0; i < rows.Count(); ++i) {
    const bool holds = std::abs(rows[i].error) <= (rows[i].isAngle ? kAngularTolerance : kLinearTolerance);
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
  hold = hold && std::abs(error) <= (isAngle ? kAngularTolerance : kLinearTolerance);
  const double length = isAngle ? error * radius : error;
  square += length * length;
  worst = std::max(worst, std::abs(length));
  ++count;
}

// What drives a body in several directions counts as one, as do all that a condition asks for: so it does not matter
// how those directions lie.
void Component::Off::Add(const Condition& condition, const RowsOf<double>& rows, double radius) {
  double lengths = 0, angles = 0;
  for (int i = 0; i < rows.Count(); ++i) {
    const double error = rows[i].error - condition.kept[i];
    (rows[i].isAngle ? angles : lengths) += error * error;
  }
  if (condition.isDriving) {
    const auto moving = std::ranges::find_if(condition.ends, [](const End& end) { return end.body != End::kStill; });
    if (moving != condition.ends.end()) lengths = driven[moving->body] += lengths;
  }
  square = std::max({square, lengths, angles * radius * radius / 4});  // nothing is farther from the middle than that
}

double Component::Sum(const Condition& equation) const {
  double sum = equation.relation.value;
  for (const auto& term : equation.terms) sum += term.coefficient * ValueOf(term.measure, Evaluated(term.measure));
  return sum;
}

Component::Errors Component::Evaluate(Freedom freedom, Off* off) const {
  Errors errors;
  for (const auto& condition : conditions_) {
    if (!condition.isHeld) continue;
    if (!condition.terms.empty()) {
      const double error = Sum(condition) - condition.kept[0];
      if (freedom != Freedom::Turns) errors.Add(error, false, radius_);
      if (off) off->square = std::max(off->square, error * error);
      continue;
    }
    const auto rows = Evaluated(condition);
    if (off) off->Add(condition, rows, radius_);
    for (int i = 0; i < rows.Count(); ++i) {
      if (freedom == Freedom::Turns && !rows[i].isAngle) continue;
      errors.Add(rows[i].error - condition.kept[i], rows[i].isAngle, radius_);
    }
  }
  return errors;
}

// Whether no weight prefers one to another as it is.
bool Component::AreAllAlike() const {
  const auto haveOtherRanks = [](const Body& a, const Body& b) { return a.rank != b.rank; };
  return std::ranges::adjacent_find(bodies_, haveOtherRanks) == bodies_.end();
}

std::vector<double> Component::Costs() const {
  std::vector<double> costs;
  costs.reserve(Columns());
  for (const Body& body : bodies_) costs.insert(costs.end(), Body::kUnknowns, CostOf(body));
  return costs;
}

// Writes the derivatives of a measure: a row for each equation; or, with a coefficient, only that of its value, as a
// part of a row.
template <int N>
void Component::Enter(const Measure& measure, Freedom freedom, const double* coefficient, Rows& rows) const {
  struct Block {
    int body;
    bool follows;
  };
  constexpr int kMost = N / Body::kUnknowns;
  std::array<Block, kMost> blocks;
  int blockCount = 0;
  std::array<ShapeOf<Dual<N>>, kMost> shapes;
  for (size_t i = 0; i < measure.ends.size(); ++i) {
    const End& end = measure.ends[i];
    if (end.body == End::kStill || !bodies_[end.body].CanMove()) {
      shapes[i] = Constant<Dual<N>>(Now(end));
      continue;
    }
    int block = 0;
    while (block < blockCount && blocks[block].body != end.body) ++block;
    if (block == blockCount) blocks[blockCount++] = {end.body, true};
    blocks[block].follows = blocks[block].follows && end.follows;
    const Body& body = bodies_[end.body];
    shapes[i] = Moved<N>(end.start, end.place ? Seen(body, *end.place) : body, block * Body::kUnknowns, radius_);
  }

  RowsOf<Dual<N>> equations;
  QS3X160000::Evaluate(measure.relation, shapes.data(), equations);
  // Where a movement through the whole model changes nothing, rounding leaves a little.
  const double noSlope = kLinearTolerance / radius_;
  for (const auto& equation : equations) {
    if (coefficient && !equation.isValue) continue;
    if (freedom == Freedom::Turns && !equation.isAngle) continue;
    const double factor = coefficient ? *coefficient : equation.isAngle ? radius_ : 1;
    for (int block = 0; block < blockCount; ++block) {
      const auto [body, follows] = blocks[block];
      // The level of a part is another one where an instance shows it.
      const bool isElsewhere = freedom == Freedom::InLevel && bodies_[body].rank == Rank::Image;
      for (int i = 0; i < Body::kUnknowns; ++i) {
        if (!Allows(isElsewhere ? Freedom::All : freedom, i)) continue;
        if (bodies_[body].onlyShifts && i >= Body::kTurns && i < Body::kSizes) continue;
        const double slope = equation.error.d[block * Body::kUnknowns + i] * factor;
        if (i < Body::kSizes && std::abs(slope) < noSlope) continue;
        rows.Add(body * Body::kUnknowns + i, slope / CostOf(bodies_[body]), follows);
      }
    }
    if (!coefficient) rows.End();
  }
}

void Component::Enter(const Measure& measure, Freedom freedom, const double* coefficient, Rows& rows) const {
  if (measure.ends.size() <= 2) {
    Enter<2 * Body::kUnknowns>(measure, freedom, coefficient, rows);
  } else if (measure.ends.size() <= 4) {
    Enter<4 * Body::kUnknowns>(measure, freedom, coefficient, rows);
  } else {
    Enter<Measure::kMostEnds * Body::kUnknowns>(measure, freedom, coefficient, rows);
  }
}

Rows Component::Slopes(const Measure& measure) const {
  Rows rows;
  Enter(measure, Freedom::All, nullptr, rows);
  return rows;
}

Linearised Component::Linearise(Freedom freedom, std::span<const Condition> conditions) const {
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
    Enter(condition, freedom, nullptr, linear.rows);
    const auto rows = Evaluated(condition);
    for (int row = 0; row < rows.Count(); ++row) {
      const double error = rows[row].error - condition.kept[row];
      const bool isAngle = rows[row].isAngle;
      if (freedom == Freedom::Turns && !isAngle) continue;
      linear.infos.push_back({i, isAngle ? error * radius_ : error, rows[row].isValue,
                              std::abs(error) <= (isAngle ? kAngularTolerance : kLinearTolerance)});
    }
  }
  return linear;
}

void Component::Advance(const std::vector<Body>& from, const std::vector<double>& step, double part) {
  for (size_t i = 0; i < bodies_.size(); ++i) {
    bodies_[i] = from[i];
    if (from[i].CanMove()) bodies_[i].Step(&step[i * Body::kUnknowns], part / CostOf(from[i]), radius_);
  }
}

Component::State Component::Iterate(Freedom freedom, const GoOn& goOn) {
  Errors errors = Evaluate(freedom);
  const auto start = bodies_;
  int slow = 0;
  bool goesHalfWay = false;
  double opposed = 0;  // of what the last step wanted
  const double exact = kExact * radius_ * kExact * radius_ * errors.count;
  for (int iteration = 1; iteration <= kMostIterations && errors.square > exact; ++iteration) {
    if (iteration % kAbortInterval == 0 && !goOn()) return State::Aborted;

    const auto linear = Linearise(freedom);
    std::vector<double> wanted;
    for (int row = 0; row < linear.rows.Count(); ++row) {
      if (!linear.infos[row].holds && linear.rows[row].empty()) return State::Failed;
      wanted.push_back(-linear.infos[row].error);
    }

    const auto from = bodies_;
    Errors next;
    // A step that mends one large error leaves a small one in each condition that it reaches. Thousands of those may
    // sum up to more, and yet the next step mends them all.
    auto levels = [&] { return !errors.hold && next.worst < errors.worst / 2; };
    auto falls = [&](double damping, int halvings) {
      const auto solve = [&](double with) {
        const LeastNorm solver(linear.rows, Columns(), with);
        auto step = solver.Solve(wanted);
        return std::pair(std::move(step), LengthOf(solver.Error()) / LengthOf(wanted));
      };
      auto [step, missed] = solve(damping);
      if (damping == LeastNorm::kExact) {
        if (missed > kGivenWay) {
          if (auto other = solve(LeastNorm::kOfChains); other.second < kAgreed) std::tie(step, missed) = other;
        }
        opposed = missed;
      }
      auto left = [&](double part) {
        Advance(from, step, part);
        next = Evaluate(freedom);
        return next.square / errors.square;
      };
      double part = 1;
      // Where a line in a plane touches a cylinder two answers meet, and each step only goes half the way.
      if (goesHalfWay && left(2) < kHalfWay / 4) return true;
      for (int i = 0; i <= halvings; ++i, part /= 2) {
        if (left(part) < 1 || levels()) return true;
      }
      return false;
    };
    // What holds already goes on as long as that makes it more exact.
    const double opposedBefore = opposed;
    bool fell = falls(LeastNorm::kExact, errors.hold ? 0 : kMostHalvings);
    const bool isStillOpposed = !errors.hold && opposedBefore > kOpposed && opposed > kStillOpposed;
    if ((iteration == 1 && opposed > kOpposed && !fell) || (iteration == 2 && isStillOpposed)) {
      hasLeftDeadCentre_ = true;
      const auto reached = std::exchange(bodies_, start);
      if (LeaveDeadCentre(freedom)) {
        errors = Evaluate(freedom);
        continue;
      }
      bodies_ = reached;
    }
    // More damping than that has never led to an answer.
    if (!errors.hold && freedom != Freedom::Shifts) {
      for (const double damping : {1e-3, 1e-2}) fell = fell || falls(damping, 0);
    }
    if (!fell) {
      bodies_ = from;
      break;
    }
    goesHalfWay = std::abs(next.square / errors.square - kHalfWay) < kHalfWay / 4;
    slow = next.square > errors.square * kSlowest * kSlowest && !levels() ? slow + 1 : 0;
    errors = next;
    if (slow == kMostSlow) break;
  }
  return errors.hold ? State::Solved : State::Failed;
}

// Sets out from where the bodies stand now.
Component::State Component::Move(const GoOn& goOn) {
  const auto start = bodies_;
  State state = MoveSimply(start, goOn);
  areAlike_ = false;
  if (state == State::Failed && !whole_) {
    bodies_ = start;
    const auto conditions = conditions_;
    if (TouchOnOneSide()) state = Iterate(Freedom::All, goOn);
    if (state == State::Failed) conditions_ = conditions;
  }
  if (state == State::Failed && !whole_) {
    bodies_ = start;
    if (LeaveDeadCentre(Freedom::All)) state = Iterate(Freedom::All, goOn);
  }
  return state;
}

Component::State Component::Solve(const GoOn& goOn) {
  hasGoneAway_ = false;
  Off off;
  if (Evaluate(Freedom::All, &off).hold) return State::Solved;
  off_ = std::sqrt(off.square);
  const auto before = bodies_;
  const bool haveSizes = StartSizes();
  StartRings();
  State state = goOn() ? State::Failed : State::Aborted;
  if (state == State::Failed && haveSizes) {
    const auto start = bodies_;
    state = Move(goOn);
    if (state == State::Failed) state = PutThroughPoints(start, goOn);
  }
  for (size_t i = 0; i < bodies_.size(); ++i) {
    std::ranges::copy(before[i].isHeld, bodies_[i].isHeld);
    bodies_[i].isStill = before[i].isStill;
    bodies_[i].onlyShifts = before[i].onlyShifts;
    bodies_[i].axes = before[i].axes;
  }
  if (state == State::Failed) {
    const auto infos = Linearise(Freedom::All).infos;
    const auto error = [](const Linearised::Info& info) { return std::abs(info.error); };
    worst_ = std::ranges::max_element(infos, {}, error)->condition;
  }
  for (auto& body : bodies_) {
    if (state != State::Solved) body.Rest();
    if (!body.isGiven) body.Round();
  }
  return state;
}

}  // namespace QS3X160000
