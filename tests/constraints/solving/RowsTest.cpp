/*
 * Checks that a row basis adds up two entries for the same unknown, one its own and one that
 * follows. The position of that unknown runs through all columns, so the result cannot depend on
 * where it stands.
 */
#include <gtest/gtest.h>

#include "constraints/linear.h"

namespace {

using namespace QS3X160000;

// One unknown of a row may also follow in it, and then stands there twice.
TEST(ConstraintRows, TellWhatAnUnknownThatAlsoFollowsAdds) {
  const auto rowOf = [](std::initializer_list<Entry> entries) {
    Rows rows;
    // Entries hold the follow flag before the value, while Add takes it last.
    for (const auto& [column, follows, value] : entries) rows.Add(column, value, follows);
    rows.End();
    return rows;
  };
  constexpr int kUnknowns = 4;
  for (int own = 0; own < kUnknowns; ++own) {
    const int a = (own + 1) % kUnknowns, b = (own + 2) % kUnknowns;
    RowBasis basis(rowOf({{own, false, 2}, {own, true, -3}, {a, false, 1}, {b, false, 1}}), {}, kUnknowns);
    const Rows twice = rowOf({{own, false, 2}, {own, true, -3}, {a, false, 1}, {b, false, 1}});
    // The two entries for `own` add up to 2 - 3 = -1, so this row says the same as `twice`:
    // nothing new with 0 on the right, and impossible with 1.
    const Rows once = rowOf({{own, false, -1}, {a, false, 1}, {b, false, 1}});
    EXPECT_EQ(RowBasis::Answer::Independent, basis.Add(twice[0], 0)) << own;
    EXPECT_EQ(RowBasis::Answer::Redundant, basis.Add(once[0], 0)) << own;
    EXPECT_EQ(RowBasis::Answer::Contradictory, basis.Add(once[0], 1)) << own;
  }
}

}  // namespace
