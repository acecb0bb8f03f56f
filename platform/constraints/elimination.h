#pragma once

#include <vector>

namespace QS3X160000 {

struct Neighbour {
  int vertex;
  double value;
};

// A symmetric matrix taken apart, so that equations with it can be solved.
class Factors {
 public:
  // The entries beside the diagonal stand in both of their rows. No pivot may become zero, whatever the order.
  Factors(std::vector<std::vector<Neighbour>> rows, std::vector<double> diagonal);
  Factors() = default;

  // From the right side to the solution. Rows without entries are left as they are.
  void Solve(std::vector<double>& x) const;

 private:
  friend class Elimination;
  struct Pivot {
    int vertex;
    double value;
    size_t start;  // of its factors
  };
  size_t EndOf(size_t pivot) const { return pivot + 1 < pivots_.size() ? pivots_[pivot + 1].start : factors_.size(); }

  std::vector<Pivot> pivots_;
  std::vector<int> vertices_;  // to which the factors belong
  std::vector<double> factors_;
};

}  // namespace QS3X160000
