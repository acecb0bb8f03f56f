#include "constraints/linear.h"

#include <algorithm>
#include <cmath>
#include <numeric>
#include <queue>
#include <utility>

namespace QS3X160000 {
namespace {

constexpr double kSolved = 1e-14;
constexpr int kMostRounds = 20;
constexpr double kNothing = 1e-13;  // what rounding leaves of a zero
constexpr double kIndependent = 1e-9;

// Takes a symmetric matrix apart, one vertex after the other: always the one with the fewest neighbours. What that
// leaves between those neighbours stays a block of its own until the next of them goes. So a hub with thousands of
// spokes costs no more than its spokes.
class Elimination {
 public:
  Elimination(std::vector<std::vector<Entry>> matrix, std::vector<double> diagonal);

  // The next vertex, or -1. Its pivot and its factors are then ready.
  int Next();
  double Pivot() const { return pivot_; }
  const std::vector<int>& Neighbours() const { return neighbours_; }
  const std::vector<double>& Factors() const { return factors_; }

 private:
  struct Block {
    std::vector<int> vertices;   // rising
    std::vector<double> values;  // row by row, up to the diagonal
  };

  void Offer(int vertex, int neighbours);
  void FindNeighbours(int vertex);
  void Eliminate(int vertex);

  std::vector<std::vector<Entry>> matrix_;  // as given, without what is done
  std::vector<double> diagonal_;
  std::vector<Block> blocks_;             // by the vertex that left them; empty once a later one has taken them in
  std::vector<std::vector<int>> within_;  // the blocks that hold a vertex
  std::vector<char> isDone_;

  // At least so many neighbours does each vertex have. They are counted when its turn seems to have come.
  std::vector<int> atLeast_;
  using Candidate = std::pair<int, int>;  // neighbours, vertex
  std::priority_queue<Candidate, std::vector<Candidate>, std::greater<>> candidates_;

  std::vector<int> place_;  // of a neighbour among the present ones
  std::vector<int> neighbours_;
  std::vector<double> factors_, column_;
  double pivot_ = 1;
};

Elimination::Elimination(std::vector<std::vector<Entry>> matrix, std::vector<double> diagonal)
    : matrix_(std::move(matrix)),
      diagonal_(std::move(diagonal)),
      blocks_(matrix_.size()),
      within_(matrix_.size()),
      isDone_(matrix_.size()),
      atLeast_(matrix_.size()),
      place_(matrix_.size(), -1) {
  for (int vertex = 0; vertex < static_cast<int>(matrix_.size()); ++vertex) {
    if (!matrix_[vertex].empty()) Offer(vertex, static_cast<int>(matrix_[vertex].size()));
  }
}

void Elimination::Offer(int vertex, int neighbours) {
  atLeast_[vertex] = neighbours;
  candidates_.push({neighbours, vertex});
}

void Elimination::FindNeighbours(int vertex) {
  neighbours_.clear();
  auto add = [&](int other) {
    if (other == vertex || place_[other] >= 0) return;
    place_[other] = 0;
    neighbours_.push_back(other);
  };
  std::erase_if(matrix_[vertex], [this](const Entry& entry) { return isDone_[entry.column]; });
  for (const auto& entry : matrix_[vertex]) add(entry.column);
  std::erase_if(within_[vertex], [this](int block) { return blocks_[block].vertices.empty(); });
  for (const int block : within_[vertex]) std::ranges::for_each(blocks_[block].vertices, add);
  for (const int other : neighbours_) place_[other] = -1;
}

int Elimination::Next() {
  while (!candidates_.empty()) {
    const auto [neighbours, vertex] = candidates_.top();
    candidates_.pop();
    if (isDone_[vertex] || neighbours != atLeast_[vertex]) continue;
    FindNeighbours(vertex);
    const int count = static_cast<int>(neighbours_.size());
    if (count > neighbours) {
      Offer(vertex, count);
      continue;
    }
    Eliminate(vertex);
    return vertex;
  }
  return -1;
}

void Elimination::Eliminate(int vertex) {
  isDone_[vertex] = true;
  std::ranges::sort(neighbours_);
  const int count = static_cast<int>(neighbours_.size());
  for (int i = 0; i < count; ++i) place_[neighbours_[i]] = i;

  pivot_ = diagonal_[vertex];
  column_.assign(count, 0);
  for (const auto& entry : matrix_[vertex]) column_[place_[entry.column]] += entry.value;
  Block rest{neighbours_, std::vector<double>(static_cast<size_t>(count) * (count + 1) / 2)};
  auto rowOf = [](std::vector<double>& values, int row) {
    return values.data() + static_cast<size_t>(row) * (row + 1) / 2;
  };
  for (const int taken : within_[vertex]) {
    Block block = std::exchange(blocks_[taken], {});
    for (int i = 0; i < static_cast<int>(block.vertices.size()); ++i) {
      const double* from = rowOf(block.values, i);
      const bool isOwn = block.vertices[i] == vertex;
      double* to = isOwn ? nullptr : rowOf(rest.values, place_[block.vertices[i]]);
      for (int j = 0; j <= i; ++j) {
        const bool isOwnColumn = block.vertices[j] == vertex;
        if (isOwn && isOwnColumn) {
          pivot_ += from[j];
        } else if (isOwn || isOwnColumn) {
          column_[place_[block.vertices[isOwn ? j : i]]] += from[j];
        } else {
          to[place_[block.vertices[j]]] += from[j];
        }
      }
    }
  }

  factors_.resize(count);
  for (int i = 0; i < count; ++i) {
    factors_[i] = column_[i] / pivot_;
    double* row = rowOf(rest.values, i);
    for (int j = 0; j <= i; ++j) row[j] -= factors_[i] * column_[j];
  }
  for (const int other : neighbours_) {
    place_[other] = -1;
    within_[other].push_back(vertex);
    Offer(other, std::max(atLeast_[other], count) - 1);
  }
  blocks_[vertex] = std::move(rest);
}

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

LeastNorm::LeastNorm(const Rows& rows, int columns, double damping)
    : rows_(rows), columns_(columns), damping_(damping) {
  Factor();
}

// The unknowns and the multipliers of the rows together make one symmetric matrix, [I J'; J -damping]. It can be
// factored in any order: always the one with the fewest neighbours next.
void LeastNorm::Factor() {
  const int size = columns_ + rows_.Count();
  std::vector<std::vector<Entry>> matrix(size);
  std::vector<double> diagonal(size, 1);
  for (int row = 0; row < rows_.Count(); ++row) {
    diagonal[columns_ + row] = -damping_;
    for (const auto& entry : rows_[row]) {
      if (entry.follows) {
        hasFollowers_ = true;
        continue;
      }
      matrix[entry.column].push_back({columns_ + row, entry.value});
      matrix[columns_ + row].push_back({entry.column, entry.value});
    }
  }

  Elimination elimination(std::move(matrix), std::move(diagonal));
  for (int vertex = elimination.Next(); vertex >= 0; vertex = elimination.Next()) {
    pivots_.push_back({vertex, elimination.Pivot(), static_cast<int>(factors_.size())});
    for (size_t i = 0; i < elimination.Factors().size(); ++i) {
      factors_.push_back({elimination.Neighbours()[i], elimination.Factors()[i]});
    }
  }
}

std::vector<double> LeastNorm::Multipliers(const std::vector<double>& b) const {
  std::vector<double> x(columns_ + b.size());
  std::ranges::copy(b, x.begin() + columns_);
  auto factors = [&](size_t pivot) {
    int const end = pivot + 1 < pivots_.size() ? pivots_[pivot + 1].start : static_cast<int>(factors_.size());
    return std::span(factors_.data() + pivots_[pivot].start, factors_.data() + end);
  };
  for (size_t i = 0; i < pivots_.size(); ++i) {
    const double value = x[pivots_[i].vertex];
    if (value == 0) continue;
    for (const auto& factor : factors(i)) x[factor.column] -= factor.value * value;
  }
  for (size_t i = pivots_.size(); i-- > 0;) {
    double value = x[pivots_[i].vertex] / pivots_[i].value;
    for (const auto& factor : factors(i)) value -= factor.value * x[factor.column];
    x[pivots_[i].vertex] = value;
  }
  x.erase(x.begin(), x.begin() + columns_);
  return x;
}

double LeastNorm::Norm(const std::vector<double>& a) const {
  double most = 0;
  for (const double value : a) most = std::max(most, std::abs(value));
  return most;
}

std::vector<double> LeastNorm::Solve(const std::vector<double>& b) const {
  const int rounds = damping_ > kExact ? 1 : kMostRounds;
  std::vector<double> x(columns_), multipliers(b.size());
  error_ = b;
  double last = Norm(b), best = last;
  int idle = 0;
  for (int round = 0; round < rounds && last > 0; ++round) {
    const auto more = Multipliers(error_);
    for (size_t i = 0; i < b.size(); ++i) multipliers[i] -= more[i];
    std::ranges::fill(x, 0);
    for (int row = 0; row < rows_.Count(); ++row) {
      for (const auto& entry : rows_[row]) {
        if (!entry.follows) x[entry.column] += entry.value * multipliers[row];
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

RowBasis::RowBasis(const Rows& rows, int columns) : rank_(columns), rows_(columns) {
  std::vector<int> uses(columns), order(columns);
  for (int row = 0; row < rows.Count(); ++row) {
    for (const auto& entry : rows[row]) ++uses[entry.column];
  }
  std::iota(order.begin(), order.end(), 0);
  std::ranges::stable_sort(order, {}, [&](int column) { return uses[column]; });
  for (int i = 0; i < columns; ++i) rank_[order[i]] = i;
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
