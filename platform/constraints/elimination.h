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
  // Some vertices that left together: they stand after those that stayed.
  struct Step {
    std::vector<int> vertices;
    int staying;
    std::vector<double> rows;  // of each that left: its factors with all before it, then its pivot
  };
  std::vector<Step> steps_;
};

}  // namespace QS3X160000
