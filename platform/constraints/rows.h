#pragma once

#include <span>
#include <vector>

namespace QS3X160000 {

struct Entry {
  int column;
  bool follows = false;  // the row sees this unknown move, but must not move it
  double value;
};

double LengthOf(std::span<const Entry> row);
double LengthOf(std::span<const double> way);
double Dot(std::span<const double> a, std::span<const double> b);

// Sparse rows of linear equations.
class Rows {
 public:
  void Add(int column, double value, bool follows = false) {
    if (value != 0) entries_.push_back({column, follows, value});
  }
  void End(double rounding = 0);  // of a row; drops what is less than that
  void Append(const Rows& rows);
  void Reserve(const Rows& rows);  // room for as much as those hold

  // What the left sides are for these unknowns.
  std::vector<double> operator*(const std::vector<double>& x) const;

  int Count() const { return static_cast<int>(starts_.size()) - 1; }
  std::span<const Entry> operator[](int row) const {
    return {entries_.data() + starts_[row], entries_.data() + starts_[row + 1]};
  }

 private:
  std::vector<Entry> entries_;
  std::vector<int> starts_ = {0};
};

}  // namespace QS3X160000
