#pragma once

#include <vector>

namespace QS3X160000 {

// An entry beside the diagonal of a symmetric matrix. It joins two vertices.
struct Link {
  int first, second;
  double value;
};

// A symmetric matrix taken apart, so that equations with it can be solved.
class Factors {
 public:
  // No two links join the same vertices. No pivot may become zero, whatever the order.
  Factors(const std::vector<Link>& links, const std::vector<double>& diagonal);
  Factors() = default;

  // From the right side to the solution. What no link joins is left as it is.
  void Solve(std::vector<double>& x) const;
  std::vector<int> Order() const;  // of the vertices, as they were worked off

 private:
  friend class Elimination;
  // Some vertices that left together: they stand after those that stayed.
  struct Step {
    int staying, all;
  };
  std::vector<Step> steps_;
  std::vector<int> vertices_;   // of one step after the other
  std::vector<double> values_;  // of each that left: with all before it, then its pivot
};

}  // namespace QS3X160000
