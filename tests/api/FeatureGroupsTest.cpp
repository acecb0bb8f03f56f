/*
 * Groups features that share faces and checks both the status of each feature and the groups,
 * whose order counts in the comparison.
 */
#include "HostedOptions.h"
#include "host/Features.h"
#include "host/slots/FeatureFind.h"

using namespace QOR;

// Two features with a face each, one that has both faces, one that repeats the first, and one with the face of the
// first in another place of the assembly.
TEST_F(HostedOptions, FeaturesOfAnAssemblyHangTogetherByTheirFaces) {
  const auto faces = [](const Array<TagIndexPair>& instanceFaces) {
    FeatureData feature;
    feature.type = FindGeometricFeatureTypeAssemblyClone;
    feature.instanceFaces = instanceFaces;
    return feature;
  };
  // The second number tells apart places in the assembly, so a and elsewhere do not count as the
  // same face although their tags agree.
  const TagIndexPair a{bottom, 0}, b{top, 0}, elsewhere{bottom, 1};
  const Array<FeatureData> features = {faces({a}), faces({b}), faces({a, b}), faces({a}), faces({elsewhere})};
  constexpr auto none = FeatureGroupStatusNone, first = FeatureGroupStatusFirst, second = FeatureGroupStatusSecond;
  // With feature 0 taken, 2 and 3 share its face and become second; 1 shared a face only with 2,
  // so it is left alone in a group. Where 0 is free, its repeat 3 stays out of the groups without
  // a status. An index in both lists counts as first.
  const struct {
    const char* what;
    Array<int> first, second;
    Array<FeatureGroupStatus> statuses;
    Array<Array<int>> groups;
  } cases[] = {
      {"all", {}, {}, {none, none, none, none, none}, {{0, 2, 1}, {4}}},
      {"one taken", {0}, {}, {first, none, second, second, none}, {{4}, {1}}},
      {"one left out", {}, {2}, {none, none, second, none, none}, {{0}, {4}, {1}}},
      {"in both lists", {1}, {1}, {none, first, second, none, none}, {{0}, {4}}},
  };
  for (const auto& c : cases) {
    Array<FeatureGroupStatus> statuses;
    Array<Array<int>> groups;
    part.Call(slot::GroupFeatures, features, c.first, c.second, 0, statuses, groups);
    EXPECT_EQ(c.statuses, statuses) << c.what;
    EXPECT_EQ(c.groups, groups) << c.what;
  }
  // Valid indices run from 0 to 4 for the five features, so these lie just outside at either end.
  for (const int outside : {-1, 5}) {
    Array<FeatureGroupStatus> statuses;
    Array<Array<int>> groups;
    part.Call(slot::GroupFeatures, features, Array<int>{outside}, Array<int>(), 0, statuses, groups);
    EXPECT_EQ(ResultTypeNotFound, part.Result());
    EXPECT_EQ(0, groups.GetSize());
  }
}
