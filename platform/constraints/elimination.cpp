#include "constraints/elimination.h"

#include <algorithm>
#include <queue>
#include <utility>

namespace QS3X160000 {

// Eliminates one vertex after the other, always the one with the fewest neighbours, since it fills in least. What that
// leaves between those neighbours stays a block of its own until the next of them goes: so a hub with thousands of
// spokes costs no more than its spokes.
class Elimination {
 public:
  using Matrix = std::vector<std::vector<Neighbour>>;
  Elimination(Matrix matrix, std::vector<double> diagonal, Factors& factors);
  void Run();

 private:
  // Values between some vertices, row by row up to the diagonal.
  struct Block {
    std::vector<int> vertices;
    std::vector<double> values;
    double* Row(int i) { return values.data() + static_cast<size_t>(i) * (i + 1) / 2; }
  };

  void Offer(int vertex, int neighbours);
  std::vector<int> FindNeighbours(int vertex);
  bool IsEnclosed(int vertex, int count);
  void Eliminate(int vertex, const std::vector<int>& neighbours);

  Matrix matrix_;
  std::vector<double> diagonal_;
  Factors& factors_;
  std::vector<char> isDone_;
  std::vector<Block> blocks_;             // by the vertex that left them; empty once a later one has taken them in
  std::vector<std::vector<int>> within_;  // the blocks that hold a vertex
  std::vector<int> place_;                // of a vertex among those at hand, else -1

  // Each vertex has at least so many neighbours. They are counted when its turn seems to have come.
  std::vector<int> atLeast_;
  using Candidate = std::pair<int, int>;  // neighbours, vertex
  std::priority_queue<Candidate, std::vector<Candidate>, std::greater<>> candidates_;
};

Elimination::Elimination(Matrix matrix, std::vector<double> diagonal, Factors& factors)
    : matrix_(std::move(matrix)),
      diagonal_(std::move(diagonal)),
      factors_(factors),
      isDone_(matrix_.size()),
      blocks_(matrix_.size()),
      within_(matrix_.size()),
      place_(matrix_.size(), -1),
      atLeast_(matrix_.size()) {}

void Elimination::Run() {
  for (int vertex = 0; vertex < static_cast<int>(matrix_.size()); ++vertex) {
    if (!matrix_[vertex].empty()) Offer(vertex, static_cast<int>(matrix_[vertex].size()));
  }
  while (!candidates_.empty()) {
    const auto [expected, vertex] = candidates_.top();
    candidates_.pop();
    if (isDone_[vertex] || expected != atLeast_[vertex]) continue;
    const auto neighbours = FindNeighbours(vertex);
    const int count = static_cast<int>(neighbours.size());
    count > expected ? Offer(vertex, count) : Eliminate(vertex, neighbours);
  }
}

void Elimination::Offer(int vertex, int neighbours) {
  atLeast_[vertex] = neighbours;
  candidates_.push({neighbours, vertex});
}

std::vector<int> Elimination::FindNeighbours(int vertex) {
  std::vector<int> found;
  auto add = [&](int other) {
    if (other == vertex || place_[other] >= 0) return;
    place_[other] = 0;
    found.push_back(other);
  };
  std::erase_if(matrix_[vertex], [this](const Neighbour& other) { return isDone_[other.vertex]; });
  for (const auto& other : matrix_[vertex]) add(other.vertex);
  std::erase_if(within_[vertex], [this](int block) { return blocks_[block].vertices.empty(); });
  for (const int block : within_[vertex]) std::ranges::for_each(blocks_[block].vertices, add);
  for (const int other : found) place_[other] = -1;
  return found;
}

// Whether all its neighbours are at hand, of which there are so many.
bool Elimination::IsEnclosed(int vertex, int count) {
  if (atLeast_[vertex] > count) return false;
  auto& blocks = within_[vertex];
  while (!blocks.empty() && blocks_[blocks.back()].vertices.empty()) blocks.pop_back();
  return blocks.empty() && std::ranges::all_of(matrix_[vertex], [this](const Neighbour& other) {
           return isDone_[other.vertex] || place_[other.vertex] >= 0;
         });
}

// Vertices with the same neighbours go together.
void Elimination::Eliminate(int vertex, const std::vector<int>& neighbours) {
  const auto taken = std::exchange(within_[vertex], {});
  std::vector<Block> parts;
  for (const int block : taken) parts.push_back(std::exchange(blocks_[block], {}));

  place_[vertex] = 0;
  for (const int other : neighbours) place_[other] = 0;
  const int count = static_cast<int>(neighbours.size());
  std::vector<int> leaving, staying;
  for (const int other : neighbours) (IsEnclosed(other, count) ? leaving : staying).push_back(other);
  std::ranges::sort(leaving, std::greater());
  leaving.push_back(vertex);

  // Those that leave stand last: the last row is the next to be worked off.
  const int rest = static_cast<int>(staying.size());
  Block block{std::move(staying), {}};
  block.vertices.insert(block.vertices.end(), leaving.begin(), leaving.end());
  const int all = static_cast<int>(block.vertices.size());
  for (int i = 0; i < all; ++i) place_[block.vertices[i]] = i;
  block.values.resize(static_cast<size_t>(all) * (all + 1) / 2);
  for (Block& part : parts) {
    for (int i = 0; i < static_cast<int>(part.vertices.size()); ++i) {
      const double* from = part.Row(i);
      const int row = place_[part.vertices[i]];
      for (int j = 0; j <= i; ++j) {
        const int column = place_[part.vertices[j]];
        block.Row(std::max(row, column))[std::min(row, column)] += from[j];
      }
    }
  }
  for (int i = rest; i < all; ++i) {
    double* row = block.Row(i);
    row[i] += diagonal_[block.vertices[i]];
    for (const auto& other : matrix_[block.vertices[i]]) {
      const int column = place_[other.vertex];
      if (column >= 0 && column < i) row[column] += other.value;
    }
  }

  for (int last = all - 1; last >= rest; --last) {
    const double* column = block.Row(last);
    const double pivot = column[last];
    factors_.pivots_.push_back({block.vertices[last], pivot, factors_.factors_.size()});
    for (int i = 0; i < last; ++i) {
      const double factor = column[i] / pivot;
      factors_.vertices_.push_back(block.vertices[i]);
      factors_.factors_.push_back(factor);
      double* row = block.Row(i);
      for (int j = 0; j <= i; ++j) row[j] -= factor * column[j];
    }
  }

  for (const int other : block.vertices) place_[other] = -1;
  for (const int other : leaving) isDone_[other] = true;
  block.vertices.resize(rest);
  block.values.resize(static_cast<size_t>(rest) * (rest + 1) / 2);
  for (const int other : block.vertices) {
    within_[other].push_back(vertex);
    Offer(other, std::max(atLeast_[other] - (all - rest), rest - 1));
  }
  blocks_[vertex] = std::move(block);
}

Factors::Factors(std::vector<std::vector<Neighbour>> rows, std::vector<double> diagonal) {
  Elimination(std::move(rows), std::move(diagonal), *this).Run();
}

void Factors::Solve(std::vector<double>& x) const {
  for (size_t pivot = 0; pivot < pivots_.size(); ++pivot) {
    const double value = x[pivots_[pivot].vertex];
    if (value == 0) continue;
    for (size_t i = pivots_[pivot].start; i < EndOf(pivot); ++i) x[vertices_[i]] -= factors_[i] * value;
  }
  for (size_t pivot = pivots_.size(); pivot-- > 0;) {
    double value = x[pivots_[pivot].vertex] / pivots_[pivot].value;
    for (size_t i = pivots_[pivot].start; i < EndOf(pivot); ++i) value -= factors_[i] * x[vertices_[i]];
    x[pivots_[pivot].vertex] = value;
  }
}

}  // namespace QS3X160000
