#include "features/NotchBlendFinder.h"

#include <gtest/gtest.h>

#include "adaptors/RoundedProfile.h"
#include "support/Interaction.h"

using namespace VOVERAD019;

// A step from one level down to z = 16, joined by a piece of a cylinder of radius 10 that touches the lower level.
TEST(NotchBlendFinder, KnowsWhatIsLeftOfABlend) {
  const LiveInteraction interaction;
  const struct {
    const char* what;
    double x, z;  // where the upper level begins
    bool isNotch;
  } cases[] = {
      {"cut off", 52, 20, true},
      {"nearly as high as the blend", 50.5, 26 - std::sqrt(100 - 9.5 * 9.5), true},
      {"so low that it hardly turns", 58, 26 - std::sqrt(96), false},
  };
  for (const auto& c : cases) {
    const int body = MakeRoundedProfile({{0, 0}, {100, 0}, {100, 16}, {60, 16, -1, 60, 26}, {c.x, c.z}, {0, c.z}}, 60);
    const double half = std::sqrt(0.5);
    const int round =
        FaceAt(body, c.isNotch ? Vec3{60 - 10 * half, 30, 26 - 10 * half} : Vec3{59, 30, 26 - std::sqrt(99)});
    NotchBlendFinder finder(*interaction.get());
    BlendDataUnit blend;
    ASSERT_EQ(c.isNotch, finder.FaceIsNotchBlend(round, &blend)) << c.what;
    if (!c.isNotch) continue;
    EXPECT_DOUBLE_EQ(10, blend.GetBlendRadius());
    EXPECT_EQ(std::vector{FaceAt(body, {80, 30, 16})}, blend.GetNotchBlendLiveUnderFaces());
    finder.RejectNotches({round});
    EXPECT_FALSE(finder.FaceIsNotchBlend(round)) << "known to be something else";
  }
}
