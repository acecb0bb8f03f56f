#include "constraints/linear.h"

#include <algorithm>
#include <cmath>
#include <functional>
#include <numeric>

namespace QS3X160000 {
namespace {

constexpr double kSolved = 1e-14;
constexpr int kMostRounds = 100;
constexpr double kStuck = 0.999;     // of an error: what a round leaves so much of is there to stay
constexpr int kMostIdle = 5;         // such rounds, while what follows comes after
constexpr double kRounding = 1e-11;  // what rounding leaves of a zero
constexpr double kIndependent = 1e-9;
constexpr double kAgreeing = 1e-7;  // right sides that are as near to each other
constexpr double kShortest = 1e-6;  // a row that is shorter stays so
constexpr double kFelt = 5e-7;      // of a row: a motion that changes it less is as good as none to the damping

}  // namespace

double Unlike(int i) {
  constexpr double kGolden = 0.6180339887498949;
  return 0.5 + std::fmod(i * kGolden, 1.0);
}

// The unknowns and the multipliers of the rows together make one symmetric matrix, [I J'; J -damping]. It can be
// taken apart in any order.
LeastNorm::LeastNorm(const Rows& rows, int columns, double damping)
    : rows_(rows), columns_(columns), damping_(damping) {
  // Most unknowns are moved by no row.
  std::vector<int> vertices(columns, -1);
  for (int row = 0; row < rows.Count(); ++row) {
    for (const auto& entry : rows[row]) {
      hasFollowers_ = hasFollowers_ || entry.follows;
      if (!entry.follows) vertices[entry.column] = 0;
    }
  }
  for (int& vertex : vertices) {
    if (vertex == 0) vertex = moved_++;
  }
  std::vector<Link> links;
  for (int row = 0; row < rows.Count(); ++row) {
    double square = 0;
    for (const auto& entry : rows[row]) square += entry.follows ? 0 : entry.value * entry.value;
    scales_.push_back(1 / std::max(std::sqrt(square), kShortest));
    for (const auto& entry : rows[row]) {
      if (!entry.follows) links.push_back({vertices[entry.column], moved_ + row, entry.value * scales_[row]});
    }
  }
  std::vector<double> diagonal(moved_, 1);
  diagonal.resize(moved_ + rows.Count(), -damping);
  factors_ = Factors(links, diagonal);
}

std::vector<double> LeastNorm::Multipliers(const std::vector<double>& b) const {
  std::vector<double> x(moved_ + b.size());
  std::ranges::transform(b, scales_, x.begin() + moved_, std::multiplies());
  factors_.Solve(x);
  x.erase(x.begin(), x.begin() + moved_);
  std::ranges::transform(x, scales_, x.begin(), std::multiplies());
  return x;
}

std::vector<double> LeastNorm::Solve(const std::vector<double>& b) const {
  const int rounds = damping_ > kExact ? 1 : kMostRounds;
  std::vector<double> x(columns_);
  error_ = b;
  const double solved = kSolved * std::max(1.0, LengthOf(b));
  // Each round lessens the error of the rows as they were made equally long. That of the rows as they are may grow.
  const auto scaledError = [this] {
    double square = 0;
    for (size_t row = 0; row < error_.size(); ++row) square += std::pow(error_[row] * scales_[row], 2);
    return std::sqrt(square);
  };
  double least = scaledError();
  int idle = 0;
  for (int round = 0; round < rounds && least > 0; ++round) {
    // Large multipliers cancel each other in x. What that rounds off, the next round mends.
    const auto multipliers = Multipliers(error_);
    for (int row = 0; row < rows_.Count(); ++row) {
      for (const auto& entry : rows_[row]) {
        if (!entry.follows) x[entry.column] -= entry.value * multipliers[row];
      }
    }
    for (int row = 0; row < rows_.Count(); ++row) {
      double left = b[row];
      for (const auto& entry : rows_[row]) left -= entry.value * x[entry.column];
      error_[row] = left;
    }
    if (LengthOf(error_) < solved) break;
    const double left = scaledError();
    // A round never takes away a larger share of the error than the one before it. But rows that only follow learn of a
    // movement one round later.
    idle = left > kStuck * least ? idle + 1 : 0;
    if (idle > (hasFollowers_ ? kMostIdle : 0)) break;
    least = std::min(least, left);
  }
  return x;
}

namespace {

std::vector<int> RowsThatWant(const std::vector<double>& wanted, bool something) {
  std::vector<int> rows;
  for (size_t row = 0; row < wanted.size(); ++row) {
    if ((wanted[row] != 0) == something) rows.push_back(static_cast<int>(row));
  }
  return rows;
}

// What is left of those that tie, and then those that drive.
Rows BetweenTrains(const Gearing& gearing, const Rows& rows, const std::vector<int>& driving) {
  Rows between = gearing.Left();
  for (const int row : driving) gearing.Add(rows[row], between);
  return between;
}

}  // namespace

Drive::Drive(const Rows& rows, const std::vector<double>& costs, const std::vector<double>& wanted)
    : rows_(rows),
      driving_(RowsThatWant(wanted, true)),
      gearing_(rows, RowsThatWant(wanted, false), costs, kFelt),
      between_(BetweenTrains(gearing_, rows, driving_)),
      solver_(between_, gearing_.Trains()) {}

std::vector<double> Drive::Solve(const std::vector<double>& wanted) const {
  std::vector<double> right(gearing_.Left().Count());
  for (const int row : driving_) right.push_back(wanted[row]);
  const auto motion = solver_.Solve(right);
  if (LengthOf(solver_.Error()) < kAgreeing * LengthOf(right)) return gearing_.Spread(motion);
  if (!whole_) whole_.emplace(rows_, gearing_.Unknowns());
  return whole_->Solve(wanted);
}

std::vector<double> LeftFree(const std::vector<double>& motion, const Rows& rows, const std::vector<double>& costs) {
  std::vector<int> still(rows.Count());
  std::iota(still.begin(), still.end(), 0);
  const Gearing gearing(rows, std::move(still), costs, kFelt);
  auto free = gearing.Gather(motion);
  const auto lost = LeastNorm(gearing.Left(), gearing.Trains()).Solve(gearing.Left() * free);
  std::ranges::transform(free, lost, free.begin(), std::minus());
  return gearing.Spread(free);
}

RowBasis::RowBasis(const Rows& rows, std::vector<int> still, int columns, const Rows& further)
    : gearing_(rows, std::move(still), std::vector<double>(columns, 1), kIndependent),
      rank_(gearing_.Trains(), -1),
      rows_(gearing_.Trains()),
      rest_(gearing_.Trains()),
      kept_(gearing_.Trains()),
      left_(gearing_.Trains()) {
  constexpr size_t kWide = 100;
  const int trains = gearing_.Trains();
  Rows all;
  for (const Rows* const some : {&rows, &further}) {
    for (int row = 0; row < some->Count(); ++row) gearing_.Add((*some)[row], all);
  }
  std::vector<Link> links;
  for (int row = 0; row < all.Count(); ++row) {
    const auto entries = all[row];
    for (size_t i = 0; i < entries.size(); ++i) {
      // What works between many is joined to a vertex of its own, not each to each.
      if (entries.size() > kWide) links.push_back({entries[i].column, trains + row, 0});
      for (size_t j = 0; j < i && entries.size() <= kWide; ++j) {
        links.push_back({entries[j].column, entries[i].column, 0});
      }
    }
  }
  const auto ends = [](const Link& link) { return std::pair(link.first, link.second); };
  std::ranges::sort(links, {}, ends);
  const auto repeated = std::ranges::unique(links, {}, ends);
  links.erase(repeated.begin(), repeated.end());

  int rank = 0;
  for (const int vertex : Factors(links, std::vector<double>(trains + all.Count(), 1)).Order()) {
    if (vertex < trains) rank_[vertex] = rank++;
  }
  for (int& other : rank_) {
    if (other < 0) other = rank++;
  }
  const Rows& left = gearing_.Left();
  for (int row = 0; row < left.Count(); ++row) AddBetweenTrains(left[row], LengthOf(left[row]), 0);
}

void RowBasis::Keep(int rank) {
  if (isMarked_) changed_.try_emplace(rank, rows_[rank]);
}

void RowBasis::Restore() {
  for (auto& [rank, row] : changed_) rows_[rank] = std::move(row);
  changed_.clear();
}

// Whether the rows say it already. Most that do are seen to do so without a change to any row.
bool RowBasis::IsImplied(const Term* first, const Term* end, double right) {
  while (first != end) {
    const Row& own = rows_[first->rank];
    if (own.terms.empty()) return false;
    const double factor = first->value / own.terms.front().value;
    right -= factor * own.right;
    std::vector<Term>& target = first == kept_.data() ? left_ : kept_;
    Term* left = target.data();
    const auto put = [&](int rank, double value) {
      *left = {rank, value};
      left += std::abs(value) > kRounding;
    };
    const Term *p = own.terms.data() + 1, *q = first + 1;
    const Term* const last = own.terms.data() + own.terms.size();
    while (p != last && q != end) {
      const int at = std::min(p->rank, q->rank);
      const bool isInFirst = p->rank == at, isInSecond = q->rank == at;
      put(at, (isInSecond ? q->value : 0) - (isInFirst ? factor * p->value : 0));
      p += isInFirst, q += isInSecond;
    }
    for (; p != last; ++p) put(p->rank, -factor * p->value);
    for (; q != end; ++q) put(q->rank, q->value);
    first = target.data(), end = left;
  }
  return std::abs(right) < kAgreeing;
}

RowBasis::Answer RowBasis::Add(std::span<const Entry> row, double right) {
  const double length = LengthOf(row);
  if (length < kIndependent) return std::abs(right) < kIndependent ? Answer::Redundant : Answer::Contradictory;
  Rows between;
  gearing_.Add(row, between);
  return AddBetweenTrains(between[0], length, right);
}

RowBasis::Answer RowBasis::AddBetweenTrains(std::span<const Entry> row, double length, double right) {
  Term* restEnd = rest_.data();
  for (const auto& entry : row) {
    // An unknown may stand there twice: once as one that only follows.
    if (restEnd != rest_.data() && restEnd[-1].rank == rank_[entry.column])
      --restEnd;
    else
      *restEnd = {rank_[entry.column], 0};
    restEnd->value += entry.value / length;
    restEnd += std::abs(restEnd->value) > kRounding;
  }
  std::sort(rest_.data(), restEnd, [](const Term& a, const Term& b) { return a.rank < b.rank; });
  right /= length;
  if (IsImplied(rest_.data(), restEnd, right)) return Answer::Redundant;

  // Turn the row against each row of the basis that starts where it starts, until nothing is left or a place is free.
  while (true) {
    double size = 0;
    for (const Term* term = rest_.data(); term != restEnd; ++term) size = std::max(size, std::abs(term->value));
    if (size < kIndependent) return std::abs(right) < kAgreeing ? Answer::Redundant : Answer::Contradictory;

    const int rank = rest_.front().rank;
    Keep(rank);
    Row& own = rows_[rank];
    if (own.terms.empty()) {
      own.terms.assign(rest_.data(), restEnd);
      own.right = right;
      return Answer::Independent;
    }
    const double a = own.terms.front().value, b = rest_.front().value, length = std::hypot(a, b);
    const double c = a / length, s = b / length;
    Term *kept = kept_.data(), *left = left_.data();
    auto put = [&](int at, double first, double second) {
      double const turned = c * first + s * second, other = c * second - s * first;
      *kept = {at, turned}, *left = {at, other};
      kept += std::abs(turned) > kRounding;
      left += (std::abs(other) > kRounding) & (at != rank);
    };
    const Term *p = own.terms.data(), *q = rest_.data();
    const Term* const end = p + own.terms.size();
    while (p != end && q != restEnd) {
      const int at = std::min(p->rank, q->rank);
      const bool isInFirst = p->rank == at, isInSecond = q->rank == at;
      put(at, isInFirst ? p->value : 0, isInSecond ? q->value : 0);
      p += isInFirst, q += isInSecond;
    }
    for (; p != end; ++p) put(p->rank, p->value, 0);
    for (; q != restEnd; ++q) put(q->rank, 0, q->value);
    own.terms.assign(kept_.data(), kept);
    rest_.swap(left_);
    restEnd = left;
    const double turned = c * own.right + s * right;
    right = c * right - s * own.right;
    own.right = turned;
  }
}

}  // namespace QS3X160000
