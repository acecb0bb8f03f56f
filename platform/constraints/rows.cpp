/*
 * Stores sparse rows one after another in a single list of entries, with starts_ telling where
 * each begins. Entries gather in an open row until End sorts, merges and closes it. Append and the
 * product rely on rows that are closed.
 */
#include "constraints/rows.h"

#include <algorithm>
#include <cmath>
#include <numeric>

namespace QS3X160000 {

double LengthOf(std::span<const Entry> row) {
  double square = 0;
  for (const Entry& entry : row) square += entry.value * entry.value;
  return std::sqrt(square);
}

double LengthOf(std::span<const double> way) { return std::sqrt(Dot(way, way)); }

// Runs over the length of a, so b must be at least as long.
double Dot(std::span<const double> a, std::span<const double> b) {
  return std::inner_product(a.begin(), a.end(), b.begin(), 0.0);
}

void Rows::Append(const Rows& rows) {
  // The offsets of the other rows count from their own beginning, so they move up by what is
  // already here. No row may be open on either side.
  const int first = starts_.back();
  entries_.insert(entries_.end(), rows.entries_.begin(), rows.entries_.end());
  for (int row = 1; row <= rows.Count(); ++row) starts_.push_back(first + rows.starts_[row]);
}

void Rows::Reserve(const Rows& rows) {
  entries_.reserve(entries_.size() + rows.entries_.size());
  starts_.reserve(starts_.size() + rows.Count());
}

void Rows::End(double rounding) {
  const auto first = entries_.begin() + starts_.back();
  const auto place = [](const Entry& entry) { return std::pair(entry.column, entry.follows); };
  if (!std::ranges::is_sorted(first, entries_.end(), {}, place))
    std::ranges::stable_sort(first, entries_.end(), {}, place);
  // Merges in place: columns 1, 3, 3 with values 2, 1, 4 become 1, 3 with 2, 5. Entries of one
  // column that differ in `follows` stay apart.
  auto last = first;
  for (auto entry = first; entry != entries_.end(); ++entry) {
    if (entry == first) continue;
    if (place(*entry) == place(*last)) {
      last->value += entry->value;
    } else {
      *++last = *entry;
    }
  }
  if (first != entries_.end()) entries_.erase(last + 1, entries_.end());
  // Comes after merging, so that terms which nearly cancel are dropped by their sum.
  if (rounding > 0) {
    const auto isRounding = [=](const Entry& entry) { return std::abs(entry.value) <= rounding; };
    entries_.erase(std::remove_if(first, entries_.end(), isRounding), entries_.end());
  }
  // A row left without entries still counts, which keeps row numbers in step with lists kept
  // beside them.
  starts_.push_back(static_cast<int>(entries_.size()));
}

std::vector<double> Rows::operator*(const std::vector<double>& x) const {
  std::vector<double> result(Count());
  for (int row = 0; row < Count(); ++row) {
    for (const auto& entry : (*this)[row]) result[row] += entry.value * x[entry.column];
  }
  return result;
}

}  // namespace QS3X160000
