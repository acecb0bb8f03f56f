// Features and holes. Behind the common numbers come those below, then the rows: each topology that was given has one,
// and the pieces into which it falls share it.
#pragma once

#include "toolkit/items.h"
#include "toolkit/kym_tokens.h"

namespace toolkit {

enum FeatureInt {
  CanonicalTopols = FirstOwnInt,
  CanonicalUnders,
  IsDormant,
  HoleTypeInt,  // the next three of holes only
  HoleUpdateInt,
  IsOnSeveralBodies,
  FirstRow,
};

// What a member is to its feature: one of its topologies, an under, or both.
struct FeatureRow {
  int isTopol = 0, label = 0, role = KYM::Role::NotVariational;
  int isUnder = 0, underLabel = 0;
  bool operator==(const FeatureRow&) const = default;
};
FeatureRow RowOf(const std::vector<int>& ints, int number);
void AddRow(std::vector<int>& ints, const FeatureRow& row);

struct FeatureTopol {
  int topol = 0;
  FeatureRow row;
};
// With the numbers as they are to be, without rows.
int MakeFeature(Kind kind, int body, std::vector<int> ints, const std::vector<FeatureTopol>& topols,
                std::vector<double> reals = {});

// The first takes all that the second has, which goes.
void JoinFeature(int feature, int other);

bool IsSpentFeature(int feature);

}  // namespace toolkit
