#pragma once

#include <span>
#include <vector>

#include "constraints/rows.h"

namespace QS3X160000 {

// Unknowns that rows tie together go as one train, each so many times as far as it does; some cannot go at all. Most
// rows say no more than that, and few are left between the trains.
class Gearing {
 public:
  // By those of the rows that come to 0. It costs that much to move an unknown by a length; what is left of a row is
  // nothing when it is shorter than that share of it.
  Gearing(const Rows& rows, std::vector<int> still, const std::vector<double>& costs, double least);

  int Unknowns() const { return static_cast<int>(ties_.size()); }
  int Trains() const { return trains_; }  // an unknown that is tied to no other is one, too
  const Rows& Left() const { return left_; }

  // A motion of the trains as one of the unknowns, which costs as much; and back, without what the ties forbid.
  std::vector<double> Spread(const std::vector<double>& motion) const;
  std::vector<double> Gather(const std::vector<double>& motion) const;
  // A row between the unknowns as one between the trains.
  void Add(std::span<const Entry> row, Rows& rows) const;

 private:
  static constexpr int kStill = -1;
  struct Tie {
    int to;
    double ratio;
  };
  class Making;

  std::vector<Tie> ties_;  // of each unknown to its train
  int trains_ = 0;
  Rows left_;
};

}  // namespace QS3X160000
