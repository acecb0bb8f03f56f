#pragma once

#include <map>
#include <optional>
#include <span>
#include <vector>

#include "constraints/elimination.h"
#include "constraints/gearing.h"

namespace QS3X160000 {

// Numbers of which no two are alike, so that none of many freedoms hides behind another.
double Unlike(int i);

// Finds the shortest x with rows * x = b. Redundant rows do no harm; rows that contradict each other keep an error.
class LeastNorm {
 public:
  static constexpr double kExact = 2e-10;
  // A long chain of light unknowns takes heavy ones along only with less, but rounding then drowns what is redundant.
  static constexpr double kOfChains = 2e-14;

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

// The same where most rows come to 0, whatever the others want.
class Drive {
 public:
  // Where nothing is wanted now, nothing ever will be.
  Drive(const Rows& rows, const std::vector<double>& costs, const std::vector<double>& wanted);
  Drive(const Drive&) = delete;
  Drive& operator=(const Drive&) = delete;

  std::vector<double> Solve(const std::vector<double>& wanted) const;

 private:
  const Rows& rows_;
  std::vector<int> driving_;
  Gearing gearing_;
  Rows between_;  // the trains: what is left of the others, and then those that drive
  LeastNorm solver_;
  mutable std::optional<LeastNorm> whole_;  // shares the error of rows that contradict each other among all
};

// What a motion keeps that changes none of the rows.
std::vector<double> LeftFree(const std::vector<double>& motion, const Rows& rows, const std::vector<double>& costs);

// Rows in triangular form, each with a right side. Tells of a further row whether it adds anything.
class RowBasis {
 public:
  // Starts with those of the rows that come to 0. The columns stand in the order in which rows like these and perhaps
  // further ones fill in least.
  RowBasis(const Rows& rows, std::vector<int> still, int columns, const Rows& further = {});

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
  Answer AddBetweenTrains(std::span<const Entry> row, double length, double right);

  Gearing gearing_;
  std::vector<int> rank_;
  std::vector<Row> rows_;                 // by the rank of their first entry; empty where there is none
  std::vector<Term> rest_, kept_, left_;  // of full length, to write rows in
  std::map<int, Row> changed_;
  bool isMarked_ = false;
};

}  // namespace QS3X160000
