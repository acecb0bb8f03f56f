#include "constraints/gearing.h"

#include <algorithm>
#include <cmath>
#include <limits>

namespace QS3X160000 {
namespace {

constexpr double kCancelled = 1e-13;  // of a row: what rounding leaves where its entries cancel each other
constexpr double kWorthwhile = 0.9;   // of the rows: when more are left over, another round ties little
constexpr size_t kMostEnds = 16;      // a longer row ties nobody to one other

}  // namespace

// Each train has a leader. Its weight is how much farther all of it goes; what cannot go is infinitely heavy.
class Gearing::Making {
 public:
  Making(const std::vector<double>& costs, double least)
      : costs_(costs), least_(least), ties_(costs.size()), weights_(costs.size(), 1) {
    for (size_t i = 0; i < ties_.size(); ++i) ties_[i] = {static_cast<int>(i), 1};
  }

  // Who leads an unknown, and how far that goes when the leader goes by 1. Shortens the way for the next time.
  Tie Find(int unknown) {
    double ratio = 1;
    while (ties_[unknown].to != unknown) {
      Tie& tie = ties_[unknown];
      const Tie& next = ties_[tie.to];
      tie = {next.to, tie.ratio * next.ratio};
      ratio *= tie.ratio;
      unknown = tie.to;
    }
    return {unknown, ratio};
  }

  // Whether the ties say all that a row does.
  bool Take(std::span<const Entry> row) {
    if (row.size() > kMostEnds || std::ranges::any_of(row, &Entry::follows)) return false;
    double square = 0;
    ends_.clear();
    for (const Entry& entry : row) {
      const double value = entry.value * costs_[entry.column];
      square += value * value;
      const auto [leader, ratio] = Find(entry.column);
      const double part = value * ratio / weights_[leader];
      const auto known = std::ranges::find(ends_, leader, &Tie::to);
      known == ends_.end() ? ends_.push_back({leader, part}) : void(known->ratio += part);
    }
    const double length = std::sqrt(square);
    std::erase_if(ends_, [&](const Tie& end) { return std::abs(end.ratio) <= kCancelled * length; });
    if (std::ranges::all_of(ends_, [&](const Tie& end) { return std::abs(end.ratio) <= least_ * length; })) return true;
    if (ends_.size() > 2) return false;
    if (ends_.size() == 1) {
      weights_[ends_.front().to] = std::numeric_limits<double>::infinity();
    } else {
      Join(ends_.front(), ends_.back());
    }
    return true;
  }

  bool IsStill(int leader) const { return std::isinf(weights_[leader]); }

 private:
  // What two trains add to a row comes to 0.
  void Join(Tie leader, Tie other) {
    if (weights_[leader.to] < weights_[other.to]) std::swap(leader, other);
    const double ratio = -leader.ratio * weights_[leader.to] / (other.ratio * weights_[other.to]);
    ties_[other.to] = {leader.to, ratio};
    weights_[leader.to] = std::hypot(weights_[leader.to], ratio * weights_[other.to]);
  }

  const std::vector<double>& costs_;
  double least_;
  std::vector<Tie> ties_;        // to another one of the same train; a leader to itself
  std::vector<double> weights_;  // of leaders
  std::vector<Tie> ends_;        // of the present row: trains, and what they add to it
};

Gearing::Gearing(const Rows& rows, std::vector<int> still, const std::vector<double>& costs, double least) {
  Making making(costs, least);
  size_t before;
  do {
    before = still.size();
    std::erase_if(still, [&](int row) { return making.Take(rows[row]); });
  } while (still.size() < kWorthwhile * before);

  std::vector<int> trains(costs.size(), kStill);
  std::vector<double> squares;
  for (size_t i = 0; i < costs.size(); ++i) {
    const auto [leader, ratio] = making.Find(static_cast<int>(i));
    if (making.IsStill(leader)) {
      ties_.push_back({kStill, 0});
      continue;
    }
    int& train = trains[leader];
    if (train == kStill) {
      train = static_cast<int>(squares.size());
      squares.push_back(0);
    }
    const double cost = ratio * costs[i];
    ties_.push_back({train, cost});
    squares[train] += cost * cost;
  }
  for (Tie& tie : ties_) {
    if (tie.to != kStill) tie.ratio /= std::sqrt(squares[tie.to]);
  }
  trains_ = static_cast<int>(squares.size());
  for (const int row : still) Add(rows[row], left_);
}

std::vector<double> Gearing::Spread(const std::vector<double>& motion) const {
  std::vector<double> spread(ties_.size());
  for (size_t i = 0; i < spread.size(); ++i) {
    if (ties_[i].to != kStill) spread[i] = ties_[i].ratio * motion[ties_[i].to];
  }
  return spread;
}

std::vector<double> Gearing::Gather(const std::vector<double>& motion) const {
  std::vector<double> gathered(trains_);
  for (size_t i = 0; i < motion.size(); ++i) {
    if (ties_[i].to != kStill) gathered[ties_[i].to] += ties_[i].ratio * motion[i];
  }
  return gathered;
}

void Gearing::Add(std::span<const Entry> row, Rows& rows) const {
  for (const Entry& entry : row) {
    const Tie& tie = ties_[entry.column];
    if (tie.to != kStill) rows.Add(tie.to, entry.value * tie.ratio, entry.follows);
  }
  rows.End(kCancelled * LengthOf(row));
}

}  // namespace QS3X160000
