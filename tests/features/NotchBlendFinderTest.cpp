/*
 * Checks the recognition of notch blends, fillets of which only the part next to one level is left
 * because the other level cuts them off. The first test extrudes profiles whose cut lies at
 * different heights and looks at single faces. The second needs a closed ring of such pieces,
 * which LowLevel builds face by face from planes, cylinders and tori. Both also reject a face and
 * expect the finder to drop it, and in the ring its whole chain with it.
 */
#include "features/blends/NotchBlendFinder.h"

#include <gtest/gtest.h>

#include <array>
#include <cmath>
#include <numbers>

#include "adaptors/RoundedProfile.h"
#include "diagnostics/UnitAccess.h"
#include "host/Array.h"
#include "host/Features.h"
#include "support/Interaction.h"
#include "support/Up.h"

using namespace VOVERAD019;

namespace {

constexpr double kFootRadius = 10;

// A block 100 x 60 x 16 with a level of 20 in its middle. The foot around that is a fillet of which only the lower part
// is left: four cylinders and four tori that run into each other.
class LowLevel {
 public:
  // Builds the net of the body. Neighbouring faces use the same edge in opposite directions, and
  // that decides the order of points and the forward flags below.
  LowLevel() : builder_(BX::BodyType::Solid) {
    const std::array<Vec3, 4> low = {Vec3{0, 0, 0}, {100, 0, 0}, {100, 60, 0}, {0, 60, 0}};
    NetBuilder::Fins rim;
    for (int i = 0; i < 4; ++i) {
      const Vec3 &a = low[i], &b = low[(i + 1) % 4];
      builder_.Polygon(std::array{a, b, b + 16 * kUp, a + 16 * kUp});
      rim.push_back(builder_.Straight(a + 16 * kUp, b + 16 * kUp));
    }
    // Taken backwards, so that the bottom faces down.
    builder_.Polygon(std::array{low[3], low[2], low[1], low[0]});
    NetBuilder::Fins foot, top;
    for (int i = 0; i < 4; ++i) {
      for (const bool isCorner : {true, false}) {
        // The foot is a hole in the level at z = 16. It therefore runs the other way round than
        // the rim: each piece is reversed and put in front of those before it.
        foot.insert(foot.begin(), Way(i, isCorner, 0, false));
        // The top outline is the outer loop of its face, so its pieces follow each other forwards.
        top.push_back(Way(i, isCorner, kAngle, true));
        AddFillet(i, isCorner);
      }
    }
    builder_.Face(kernel::MakePlane(kernel::Frame(16 * kUp, kUp)), true, {rim, foot});
    builder_.Face(kernel::MakePlane(kernel::Frame(20 * kUp, kUp)), true, {top});
    body = builder_.Commit();
  }
  // The middle of each piece, a corner before the side that follows it.
  std::vector<int> GetFillets() const {
    std::vector<int> faces;
    for (int i = 0; i < 4; ++i) {
      // The direction halfway round a corner: for i = 0 it is -45 degrees, between the sides that
      // face -y and +x.
      const double angle = std::numbers::pi / 2 * (i - 0.5);
      const Vec3 across{std::cos(angle), std::sin(angle), 0};
      faces.push_back(FaceAt(body, Corner(i) + OnSection(across, kAngle / 2)));
      faces.push_back(FaceAt(body, 0.5 * (Corner(i) + Corner(i + 1)) + OnSection(Outwards(i), kAngle / 2)));
    }
    return faces;
  }

  int body = 0;

 private:
  static constexpr double kCentres = 15;  // of the fillet's section, from the axes of the corners
  // The sine is 0.8 and the cosine 0.6. The section so ends at 15 - 8 = 7 from the corner axes and
  // at z = 26 - 6 = 20, the height of the upper level.
  static inline const double kAngle = std::acos(0.6);

  static Vec3 Corner(int i) {
    // Wraps round, so that i + 1 after the last corner gives the first.
    return std::array<Vec3, 4>{Vec3{65, 20, 0}, {65, 40, 0}, {35, 40, 0}, {35, 20, 0}}[i % 4];
  }
  static Vec3 Outwards(int i) {
    // Adding 4 first lets i be -1, which is asked for the side before corner 0.
    return std::array<Vec3, 4>{Vec3{1, 0, 0}, {0, 1, 0}, {-1, 0, 0}, {0, -1, 0}}[(i + 4) % 4];
  }
  static Vec3 OnSection(const Vec3& outwards, double angle) {
    // The angle is counted from the lowest point of the section. At 0 this is 15 outwards and z =
    // 16, where the fillet touches the lower level.
    return (kCentres - kFootRadius * std::sin(angle)) * outwards + (26 - kFootRadius * std::cos(angle)) * kUp;
  }
  // Along a corner or the side after it, at some height.
  kernel::Net::Fin Way(int i, bool isCorner, double angle, bool forward) {
    const Vec3 at = OnSection(Outwards(i), angle);
    if (!isCorner) {
      const Vec3 a = Corner(i) + at, b = Corner(i + 1) + at;
      return forward ? builder_.Straight(a, b) : builder_.Straight(b, a);
    }
    // The circle starts at the side before the corner, and a quarter turn about the upward axis
    // brings it to side i. Only the height of the point above is used here.
    const kernel::Frame frame(Corner(i) + at.z * kUp, kUp, Outwards(i - 1));
    return builder_.Along(kernel::MakeCircle(frame, kCentres - kFootRadius * std::sin(angle)),
                          {0, std::numbers::pi / 2}, forward);
  }
  // Up the fillet, where a corner ends at one of its sides.
  kernel::Net::Fin Section(int corner, int side, bool forward) {
    const Vec3 centre = Corner(corner) + kCentres * Outwards(side) + 26 * kUp;
    // Parameter 0 points straight down, and from there the circle turns inwards and up, in step
    // with OnSection.
    const kernel::Frame frame(centre, Cross(kUp, Outwards(side)), -kUp);
    return builder_.Along(kernel::MakeCircle(frame, kFootRadius), {0, kAngle}, forward);
  }
  void AddFillet(int i, bool isCorner) {
    // A corner sweeps the section about its upright axis, which gives a torus with radii 15 and
    // 10. A side moves it along a straight line, which gives a cylinder.
    const kernel::SurfacePtr surface =
        isCorner ? kernel::MakeTorus(kernel::Frame(Corner(i) + 26 * kUp, kUp), kCentres, kFootRadius)
                 : kernel::MakeCylinder(kernel::Frame(Corner(i) + kCentres * Outwards(i) + 26 * kUp, Outwards(i + 1)),
                                        kFootRadius);
    // The loop runs along the foot, up the far end, back along the top and down the near end.
    // Corner i and side i share Section(i, i), which the one takes upwards and the other
    // downwards. The flag is false, unlike for the planes, because the material lies outside the
    // tube.
    builder_.Face(surface, false,
                  {{Way(i, isCorner, 0, true), Section(isCorner ? i : i + 1, i, true), Way(i, isCorner, kAngle, false),
                    Section(i, isCorner ? i - 1 : i, false)}});
  }

  NetBuilder builder_;
};

}  // namespace

// A step from one level down to z = 16, joined by a piece of a cylinder of radius 10 that touches the lower level.
TEST(NotchBlendFinder, KnowsWhatIsLeftOfABlend) {
  const LiveInteraction interaction;
  // Each upper level begins on the circle of radius 10 about (60, 26). For (52, 20) the distances
  // are 8 and 6, and the arc turns by 53 degrees; from x = 50.5 it turns by 72, from x = 58 by
  // only 12. An uncut quarter would end at z = 26.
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
    // The point at 45 degrees lies on both long arcs but beyond the end of the short one, which
    // needs a point nearer its foot.
    const int round =
        FaceAt(body, c.isNotch ? Vec3{60 - 10 * half, 30, 26 - 10 * half} : Vec3{59, 30, 26 - std::sqrt(99)});
    NotchBlendFinder finder(*interaction.get());
    BlendDataUnit blend;
    ASSERT_EQ(c.isNotch, finder.FaceIsNotchBlend(round, &blend)) << c.what;
    // Without a notch there is no description to look at.
    if (!c.isNotch) continue;
    EXPECT_DOUBLE_EQ(10, blend.GetBlendRadius());
    // Only the level that the round touches is left to rest on; the upper one merely cuts it.
    EXPECT_EQ(std::vector{FaceAt(body, {80, 30, 16})}, blend.GetNotchBlendLiveUnderFaces());
    std::vector<int> notches;
    QOR::Array<QOR::BlendData> blends;
    // The flat face is passed in as well and must not be reported.
    UnitAccess::IdentifyNotchBlends(interaction->GetTag(), {FaceAt(body, {80, 30, 16}), round}, notches, blends);
    EXPECT_EQ(std::vector{round}, notches);
    EXPECT_EQ(1, blends.GetSize());
    finder.RejectNotches({round});
    EXPECT_FALSE(finder.FaceIsNotchBlend(round)) << "known to be something else";
  }
}

TEST(NotchBlendFinder, FollowsThemAround) {
  const LiveInteraction interaction;
  const LowLevel level;
  const std::vector<int> fillets = level.GetFillets();
  std::vector<int> chain;
  for (const int face : fillets) {
    // A new one for each start, so that no chain is left over from the face before.
    NotchBlendFinder finder(*interaction.get());
    std::vector<int> found;
    for (const BlendDataUnit& blend : finder.FaceGetNotchBlendChain(face)) found.push_back(blend.blendFace);
    ASSERT_TRUE(std::ranges::is_permutation(fillets, found)) << found.size();
    // The first chain sets the order that the others have to repeat.
    if (chain.empty()) chain = found;
    EXPECT_EQ(chain, found) << "in one order, wherever it was asked";
  }
  NotchBlendFinder finder(*interaction.get());
  // The point is on the level around the foot, which all eight pieces touch. They still make one
  // chain.
  EXPECT_EQ(1U, finder.IdentifyDependentNotchBlendsAndTheirChains({FaceAt(level.body, {1, 1, 16})}).size());
  // Index 3 is the side after the second corner. Without it the ring is not reported in part but
  // dropped, although this finder has just found it whole.
  finder.RejectNotches({fillets[3]});
  EXPECT_TRUE(finder.IdentifyNotchBlendsAndTheirChains(fillets).empty()) << "one is something else";
}
