#pragma once

#include <map>
#include <span>
#include <vector>

#include "constraints/elimination.h"

namespace QS3X160000 {

// Numbers of which no two are alike, so that none of many freedoms hides behind another.
double Unlike(int i);

struct Entry {
  int column;
  double value;
  bool follows = false;  // the row sees this unknown move, but must not move it
};

// Sparse rows of linear equations.
class Rows {
 public:
  void Add(int column, double value, bool follows = false) {
    if (value != 0) entries_.push_back({column, value, follows});
  }
  void End();  // of a row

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

// Finds the shortest x with rows * x = b. Redundant rows do no harm; rows that contradict each other keep an error.
class LeastNorm {
 public:
  static constexpr double kExact = 2e-10;

  // More damping: a shorter x, which only goes towards b.
  LeastNorm(const Rows& rows, int columns, double damping = kExact);

  std::vector<double> Solve(const std::vector<double>& b) const;
  // What the last Solve left of b.
  const std::vector<double>& Error() const { return error_; }

 private:
  std::vector<double> Multipliers(const std::vector<double>& b) const;

  const Rows& rows_;
  int columns_;
  double damping_;
  bool hasFollowers_ = false;
  std::vector<double> scales_;  // make all rows equally long: none drowns in the rounding of another
  int moved_ = 0;               // how many unknowns the rows move
  Factors factors_;             // of those unknowns, then of the multipliers of the rows
  mutable std::vector<double> error_;
};

// Rows in triangular form, each with a right side. Tells of a further row whether it adds anything.
class RowBasis {
 public:
  // For rows like these, and perhaps further ones: the columns stand in the order in which they fill in least.
  RowBasis(const Rows& rows, int columns, const Rows& further = {});

  enum class Answer { Independent, Redundant, Contradictory };
  // Takes an independent row in.
  Answer Add(std::span<const Entry> row, double right);

  void Mark() { changed_.clear(), isMarked_ = true; }
  void Restore();  // to the last mark

 private:
  struct Term {
    int rank;
    double value;
  };
  struct Row {
    std::vector<Term> terms;  // by rising rank; the first has the row's own rank
    double right = 0;
  };
  void Keep(int rank);
  bool IsImplied(const Term* first, const Term* end, double right);

  std::vector<int> rank_;
  std::vector<Row> rows_;                 // by the rank of their first entry; empty where there is none
  std::vector<Term> rest_, kept_, left_;  // of full length, to write rows in
  std::map<int, Row> changed_;
  bool isMarked_ = false;
};

}  // namespace QS3X160000
