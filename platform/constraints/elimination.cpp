#include "constraints/elimination.h"

#include <algorithm>
#include <functional>
#include <numeric>
#include <span>
#include <utility>

namespace QS3X160000 {

// Eliminates one vertex after the other, always the one with the fewest neighbours, since it fills in least. What that
// leaves between those neighbours stays a block of its own until the next of them goes: so a hub with thousands of
// spokes costs no more than its spokes.
class Elimination {
 public:
  Elimination(const std::vector<Link>& links, const std::vector<double>& diagonal, Factors& factors);
  void Run();

 private:
  // Values between some vertices, row by row up to the diagonal.
  struct Block {
    std::vector<int> vertices;
    std::vector<double> values;
    double* Row(int i) { return values.data() + static_cast<size_t>(i) * (i + 1) / 2; }
  };

  void Offer(int vertex, size_t neighbours);
  void FindNeighbours(int vertex);
  bool IsEnclosed(int vertex, int count);
  void Eliminate(int vertex);

  struct Neighbour {
    int vertex;
    double value;
  };
  std::span<Neighbour> Linked(int vertex) { return {linked_.data() + starts_[vertex], linked_.data() + ends_[vertex]}; }

  const std::vector<double>& diagonal_;
  std::vector<Neighbour> linked_;   // with each vertex in turn
  std::vector<int> starts_, ends_;  // of those parts; what is done may be left out
  Factors& factors_;
  std::vector<char> isDone_;
  std::vector<Block> blocks_;             // by the vertex that left them; empty once a later one has taken them in
  std::vector<std::vector<int>> within_;  // the blocks that hold a vertex
  std::vector<int> place_;                // of a vertex among those at hand, else -1

  // Each vertex has at least so many neighbours. They are counted when its turn seems to have come.
  std::vector<int> atLeast_;
  std::vector<std::vector<int>> queues_;  // by that number
  size_t shortest_ = 0;                   // no queue before this one has any vertex

  std::vector<int> neighbours_, staying_, leaving_;  // of the present vertex
  std::vector<Block> parts_;                         // that held it
};

Elimination::Elimination(const std::vector<Link>& links, const std::vector<double>& diagonal, Factors& factors)
    : diagonal_(diagonal),
      linked_(2 * links.size()),
      starts_(diagonal.size()),
      ends_(diagonal.size()),
      factors_(factors),
      isDone_(diagonal.size()),
      blocks_(diagonal.size()),
      within_(diagonal.size()),
      place_(diagonal.size(), -1),
      atLeast_(diagonal.size()) {
  for (const Link& link : links) ++ends_[link.first], ++ends_[link.second];
  std::exclusive_scan(ends_.begin(), ends_.end(), starts_.begin(), 0);
  ends_ = starts_;
  for (const auto& [first, second, value] : links) {
    linked_[ends_[first]++] = {second, value};
    linked_[ends_[second]++] = {first, value};
  }
}

void Elimination::Run() {
  factors_.steps_.reserve(diagonal_.size());
  for (int vertex = 0; vertex < static_cast<int>(diagonal_.size()); ++vertex) {
    if (!Linked(vertex).empty()) Offer(vertex, Linked(vertex).size());
  }
  std::vector<int> queue;
  while (shortest_ < queues_.size()) {
    const size_t expected = shortest_++;
    queue.clear();
    queue.swap(queues_[expected]);
    for (const int vertex : queue) {
      if (isDone_[vertex] || static_cast<size_t>(atLeast_[vertex]) != expected) continue;
      FindNeighbours(vertex);
      neighbours_.size() > expected ? Offer(vertex, neighbours_.size()) : Eliminate(vertex);
    }
  }
}

void Elimination::Offer(int vertex, size_t neighbours) {
  atLeast_[vertex] = static_cast<int>(neighbours);
  if (neighbours >= queues_.size()) queues_.resize(neighbours + 1);
  queues_[neighbours].push_back(vertex);
  shortest_ = std::min(shortest_, neighbours);
}

void Elimination::FindNeighbours(int vertex) {
  neighbours_.clear();
  auto add = [&](int other) {
    if (other == vertex || place_[other] >= 0) return;
    place_[other] = 0;
    neighbours_.push_back(other);
  };
  const auto done = std::ranges::remove_if(Linked(vertex), [this](const auto& other) { return isDone_[other.vertex]; });
  ends_[vertex] -= static_cast<int>(done.size());
  for (const auto& other : Linked(vertex)) add(other.vertex);
  std::erase_if(within_[vertex], [this](int block) { return blocks_[block].vertices.empty(); });
  for (const int block : within_[vertex]) std::ranges::for_each(blocks_[block].vertices, add);
  for (const int other : neighbours_) place_[other] = -1;
}

// Whether all its neighbours are at hand, of which there are so many.
bool Elimination::IsEnclosed(int vertex, int count) {
  if (atLeast_[vertex] > count) return false;
  auto& blocks = within_[vertex];
  while (!blocks.empty() && blocks_[blocks.back()].vertices.empty()) blocks.pop_back();
  return blocks.empty() && std::ranges::all_of(Linked(vertex), [this](const Neighbour& other) {
           return isDone_[other.vertex] || place_[other.vertex] >= 0;
         });
}

// Vertices with the same neighbours go together.
void Elimination::Eliminate(int vertex) {
  parts_.clear();
  for (const int block : std::exchange(within_[vertex], {})) parts_.push_back(std::exchange(blocks_[block], {}));

  place_[vertex] = 0;
  for (const int other : neighbours_) place_[other] = 0;
  const int count = static_cast<int>(neighbours_.size());
  staying_.clear(), leaving_.clear();
  for (const int other : neighbours_) (IsEnclosed(other, count) ? leaving_ : staying_).push_back(other);
  std::ranges::sort(leaving_, std::greater());
  leaving_.push_back(vertex);

  // Those that leave stand last: the last row is the next to be worked off.
  const int rest = static_cast<int>(staying_.size());
  const int all = rest + static_cast<int>(leaving_.size());
  Block block;
  block.vertices.reserve(all);
  block.vertices.assign(staying_.begin(), staying_.end());
  block.vertices.insert(block.vertices.end(), leaving_.begin(), leaving_.end());
  for (int i = 0; i < all; ++i) place_[block.vertices[i]] = i;
  block.values.resize(static_cast<size_t>(all) * (all + 1) / 2);
  for (Block& part : parts_) {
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
    for (const auto& other : Linked(block.vertices[i])) {
      const int column = place_[other.vertex];
      if (column >= 0 && column < i) row[column] += other.value;
    }
  }

  for (int last = all - 1; last >= rest; --last) {
    double* column = block.Row(last);
    for (int i = last - 1; i >= 0; --i) {
      const double factor = column[i] / column[last];
      double* row = block.Row(i);
      for (int j = 0; j <= i; ++j) row[j] -= factor * column[j];
      column[i] = factor;
    }
  }
  factors_.steps_.push_back({rest, all});
  factors_.vertices_.insert(factors_.vertices_.end(), block.vertices.begin(), block.vertices.end());
  factors_.values_.insert(factors_.values_.end(), block.Row(rest), block.Row(all));

  for (const int other : block.vertices) place_[other] = -1;
  for (const int other : leaving_) isDone_[other] = true;
  block.vertices.resize(rest);
  block.values.resize(static_cast<size_t>(rest) * (rest + 1) / 2);
  for (const int other : block.vertices) {
    within_[other].push_back(vertex);
    Offer(other, std::max(atLeast_[other] - (all - rest), rest - 1));
  }
  blocks_[vertex] = std::move(block);
}

Factors::Factors(const std::vector<Link>& links, const std::vector<double>& diagonal) {
  Elimination(links, diagonal, *this).Run();
}

std::vector<int> Factors::Order() const {
  std::vector<int> order;
  auto vertices = vertices_.begin();
  for (const Step& step : steps_) {
    for (int i = step.all; i-- > step.staying;) order.push_back(vertices[i]);
    vertices += step.all;
  }
  return order;
}

void Factors::Solve(std::vector<double>& x) const {
  auto sizeOf = [](const Step& step) {
    return static_cast<std::ptrdiff_t>(step.all + step.staying + 1) * (step.all - step.staying) / 2;
  };
  const int* vertices = vertices_.data();
  const double* rows = values_.data();
  for (const Step& step : steps_) {
    rows += sizeOf(step);
    const double* row = rows;
    for (int last = step.all - 1; last >= step.staying; --last) {
      row -= last + 1;
      const double value = x[vertices[last]];
      if (value == 0) continue;
      for (int i = 0; i < last; ++i) x[vertices[i]] -= row[i] * value;
    }
    vertices += step.all;
  }
  for (size_t i = steps_.size(); i-- > 0;) {
    const Step& step = steps_[i];
    vertices -= step.all;
    rows -= sizeOf(step);
    const double* row = rows;
    for (int last = step.staying; last < step.all; row += ++last) {
      double value = x[vertices[last]] / row[last];
      for (int j = 0; j < last; ++j) value -= row[j] * x[vertices[j]];
      x[vertices[last]] = value;
    }
  }
}

}  // namespace QS3X160000
