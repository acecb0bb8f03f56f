#include "constraints/linear.h"

#include <algorithm>
#include <cmath>
#include <numeric>

namespace QS3X160000 {
namespace {

constexpr double kSolved = 1e-14;
constexpr int kMostRounds = 20;
constexpr double kNothing = 1e-13;  // what rounding leaves of a zero
constexpr double kIndependent = 1e-9;

}  // namespace

double Unlike(int i) {
  constexpr double kGolden = 0.6180339887498949;
  return 0.5 + std::fmod(i * kGolden, 1.0);
}

void Rows::End() {
  const auto first = entries_.begin() + starts_.back();
  const auto byColumn = [](const Entry& a, const Entry& b) { return a.column < b.column; };
  if (!std::is_sorted(first, entries_.end(), byColumn)) std::stable_sort(first, entries_.end(), byColumn);
  auto last = first;
  for (auto entry = first; entry != entries_.end(); ++entry) {
    if (entry == first) continue;
    if (entry->column == last->column) {
      last->value += entry->value;
    } else {
      *++last = *entry;
    }
  }
  if (first != entries_.end()) entries_.erase(last + 1, entries_.end());
  starts_.push_back(static_cast<int>(entries_.size()));
}

std::vector<double> Rows::operator*(const std::vector<double>& x) const {
  std::vector<double> result(Count());
  for (int row = 0; row < Count(); ++row) {
    for (const auto& entry : (*this)[row]) result[row] += entry.value * x[entry.column];
  }
  return result;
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
    for (const auto& entry : rows[row]) {
      if (!entry.follows) links.push_back({vertices[entry.column], moved_ + row, entry.value});
    }
  }
  std::vector<double> diagonal(moved_, 1);
  diagonal.resize(moved_ + rows.Count(), -damping);
  factors_ = Factors(links, diagonal);
}

std::vector<double> LeastNorm::Multipliers(const std::vector<double>& b) const {
  std::vector<double> x(moved_ + b.size());
  std::ranges::copy(b, x.begin() + moved_);
  factors_.Solve(x);
  x.erase(x.begin(), x.begin() + moved_);
  return x;
}

double LeastNorm::Norm(const std::vector<double>& a) const {
  double most = 0;
  for (const double value : a) most = std::max(most, std::abs(value));
  return most;
}

std::vector<double> LeastNorm::Solve(const std::vector<double>& b) const {
  const int rounds = damping_ > kExact ? 1 : kMostRounds;
  std::vector<double> x(columns_);
  error_ = b;
  double last = Norm(b), best = last;
  int idle = 0;
  for (int round = 0; round < rounds && last > 0; ++round) {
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
    last = Norm(error_);
    if (last < kSolved) break;
    // Rows that only follow learn of a movement one round later.
    idle = last > best / 2 ? idle + 1 : 0;
    if (idle > (hasFollowers_ ? 5 : 0)) break;
    best = std::min(best, last);
  }
  return x;
}

RowBasis::RowBasis(const Rows& rows, int columns, const Rows& further) : rank_(columns, -1), rows_(columns) {
  constexpr size_t kWide = 100;
  const int count = rows.Count() + further.Count();
  std::vector<Link> links;
  for (int row = 0; row < count; ++row) {
    const auto entries = row < rows.Count() ? rows[row] : further[row - rows.Count()];
    for (size_t i = 0; i < entries.size(); ++i) {
      // What works between many is joined to a vertex of its own, not each to each.
      if (entries.size() > kWide) links.push_back({entries[i].column, columns + row, 0});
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
  for (const int vertex : Factors(links, std::vector<double>(columns + count, 1)).Order()) {
    if (vertex < columns) rank_[vertex] = rank++;
  }
  for (int& other : rank_) {
    if (other < 0) other = rank++;
  }
}

void RowBasis::Keep(int rank) {
  if (isMarked_) changed_.try_emplace(rank, rows_[rank]);
}

void RowBasis::Restore() {
  for (auto& [rank, row] : changed_) rows_[rank] = std::move(row);
  changed_.clear();
}

RowBasis::Answer RowBasis::Add(std::span<const Entry> row, double right) {
  double norm = 0;
  for (const auto& entry : row) norm += entry.value * entry.value;
  norm = std::sqrt(norm);
  if (norm < kIndependent) return std::abs(right) < kIndependent ? Answer::Redundant : Answer::Contradictory;

  Row rest{.right = right / norm};
  for (const auto& entry : row) rest.entries.push_back({rank_[entry.column], entry.value / norm});
  std::ranges::sort(rest.entries, {}, &Entry::column);

  // Turn the row against each row of the basis that starts where it starts, until nothing is left or a place is free.
  std::vector<Entry> kept, left;
  while (true) {
    double size = 0;
    for (const auto& entry : rest.entries) size = std::max(size, std::abs(entry.value));
    if (size < kIndependent) return std::abs(rest.right) < 1e-7 ? Answer::Redundant : Answer::Contradictory;

    const int rank = rest.entries.front().column;
    Keep(rank);
    Row& own = rows_[rank];
    if (own.entries.empty()) {
      own = std::move(rest);
      return Answer::Independent;
    }
    const double a = own.entries.front().value, b = rest.entries.front().value, length = std::hypot(a, b);
    const double c = a / length, s = b / length;
    kept.clear(), left.clear();
    auto put = [&](int column, double first, double second) {
      double const turned = c * first + s * second, other = c * second - s * first;
      if (std::abs(turned) > kNothing) kept.push_back({column, turned});
      if (std::abs(other) > kNothing && column != rank) left.push_back({column, other});
    };
    auto p = own.entries.begin();
    auto q = rest.entries.begin();
    while (p != own.entries.end() || q != rest.entries.end()) {
      if (q == rest.entries.end() || (p != own.entries.end() && p->column < q->column)) {
        put(p->column, p->value, 0), ++p;
      } else if (p == own.entries.end() || q->column < p->column) {
        put(q->column, 0, q->value), ++q;
      } else {
        put(p->column, p->value, q->value), ++p, ++q;
      }
    }
    const double turned = c * own.right + s * rest.right;
    rest.right = c * rest.right - s * own.right;
    own.right = turned;
    own.entries.swap(kept);
    rest.entries.swap(left);
  }
}

}  // namespace QS3X160000
