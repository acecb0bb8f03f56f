/*
 * Checks how the cache treats two blends that each have the other as a neighbour to rest on. The
 * fixture extrudes a step with a convex and a concave fillet that touch along a line. Plain
 * questions reject both, while those that allow for mutual dependence accept them. Naming a
 * breaker face changes the plain answer for one of them.
 */
#include <gtest/gtest.h>

#include "adaptors/RoundedProfile.h"
#include "features/ModelDataCache.h"
#include "support/Interaction.h"

using namespace VOVERAD019;

namespace {

using Tags = std::vector<int>;

class MutualBlends : public testing::Test {
 protected:
  // A block with a step from z = 20 down to z = 12. Its two fillets of radius 5 run into each other.
  static constexpr double kApart = 9.797958971132712;  // of their centres along x
  const LiveInteraction interaction_;
  // The centres are (50, 15) and (59.8, 17). Their distance is the root of 96 + 4, which is 10 = 5
  // + 5, so the arcs touch halfway, at (54.9, 16).
  const int step_ = MakeRoundedProfile({{0, 0},
                                        {100, 0},
                                        {100, 12},
                                        {50 + kApart, 12, -1, 50 + kApart, 17},
                                        {50 + kApart / 2, 16, 1, 50, 15},
                                        {50, 20},
                                        {0, 20}},
                                       60);
  // From the centre (50, 15) this is 3 across and 4 up, so exactly 5 away. The concave point
  // mirrors that: 3 and 4 back from its own centre.
  const int convex_ = FaceAt(step_, {53, 30, 19});
  const int concave_ = FaceAt(step_, {47 + kApart, 30, 13});
  ModelDataCache& cache_ = *interaction_->MakeModelDataCache(true);
};

}  // namespace

TEST_F(MutualBlends, AreNoneUnlessTheyAreWanted) {
  const Tags both = {convex_, concave_};
  Tags found;
  EXPECT_FALSE(cache_.EntityIsBlend(both, found));
  EXPECT_TRUE(cache_.EntityIsBlendWithMutuallyDependent(both, found));
  EXPECT_EQ(both, found);
  EXPECT_TRUE(cache_.EntityGetMutuallyDependentBlends(convex_, found));
  EXPECT_EQ(Tags{concave_}, found);
  EXPECT_TRUE(cache_.EntityIsMutuallyDependentBlendNoChecks(concave_));
}

TEST_F(MutualBlends, StayBlendsFromWhereTheirRowIsBroken) {
  const int floor = FaceAt(step_, {80, 30, 12});
  // The floor touches only the concave fillet, which now counts as a blend. The convex one still
  // does not.
  cache_.SetMutuallyDependentRibbonBreakers({floor});
  EXPECT_TRUE(cache_.EntityIsBlend(concave_));
  EXPECT_FALSE(cache_.EntityIsBlend(convex_));
  EXPECT_TRUE(cache_.FaceIsRibbonBlend(concave_));
}
