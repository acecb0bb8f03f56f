/*
 * Checks the record that describes a hole: turning it round, comparing it with others, choosing
 * the end it starts from and building it from segments or kernel entities. The components of a
 * signature run from the origin to the open end, and each depth is measured from the origin to
 * where that component stops. Many of the checks follow from this, since depths, types, unders and
 * blends all have to change together when the hole is seen from its other end.
 */
#include "features/holes/HoleFeatureDataUnit.h"

#include "adaptors/kernel/BXUtils.h"
#include "features/holes/ToolkitHoles.h"
#include "geometry/Tolerances.h"
#include "geometry/Xform.h"
#include "support/KernelTest.h"

using namespace VOVERAD019;
using namespace QOR;

namespace {

HoleFeatureDataUnit HoleOf(const std::vector<HoleSignatureComponentUnit>& components) {
  HoleFeatureDataUnit hole;
  hole.holeType = HoleFeatureTypeThrough;
  hole.unders = {7};
  hole.openEndUnder = 8;
  hole.signature.components = components;
  return hole;
}

// A plate with a hole, and a cylinder for round faces.
class HoleRecords : public KernelTest {
 protected:
  // The hole has radius 5 around (50, 30), so (55, 30, 10) lies on its wall. cylinder_ is the
  // surface under that wall and not a face, and round_ is the curved side of a separate body.
  const int plate_ = MakePlate({.holes = {{50, 30, 5}}});
  const int top_ = TopFace(plate_), bottom_ = FaceAt(plate_, {5, 5, 0}), wall_ = FaceAt(plate_, {55, 30, 10});
  const int cylinder_ = BXUtils().TopolGetGeometry(wall_);
  const int round_ = FaceAt(MakeCylinder(30, 40), {30, 0, 20});
};

}  // namespace

TEST_F(HoleRecords, AreTheSameSeenTwiceFromTheOtherEnd) {
  HoleFeatureDataUnit hole = HoleOf({{.type = HoleSignatureComponentTypeTapered, .depth = 5, .angle = 0.5},
                                     {.type = HoleSignatureComponentTypeEnd, .depth = 8, .radius = 3},
                                     {.type = HoleSignatureComponentTypeStraight, .depth = 20, .radius = 2}});
  hole.openEndOrigin = {0, 0, 20};
  hole.originBlendRadius = 1;
  hole.faces = {1, 2, 3};
  const HoleFeatureDataUnit before = hole;

  EXPECT_TRUE(hole.Flip());
  const std::vector<HoleSignatureComponentUnit>& flipped = hole.signature.components;
  EXPECT_EQ(HoleSignatureComponentTypeStraight, flipped[0].type);
  EXPECT_EQ(HoleSignatureComponentTypeEndFlip, flipped[1].type);
  EXPECT_EQ(HoleSignatureComponentTypeTaperedFlip, flipped[2].type);
  // Seen from the far end, each component stops where it used to start: 20 - 8 = 12, 20 - 5 = 15
  // and 20 - 0 = 20, with the components in reverse order.
  EXPECT_EQ((std::vector<double>{12, 15, 20}), (std::vector{flipped[0].depth, flipped[1].depth, flipped[2].depth}));
  EXPECT_EQ(8, hole.GetUnder());
  EXPECT_EQ(1, hole.openEndBlendRadius);
  // Half a turn about x reverses the axis and so fits the flipped record, while the identity does
  // not.
  EXPECT_TRUE(before.ConfirmOrientation(Xform({}, {1, 0, 0}, {0, -1, 0}, {0, 0, -1}), hole, AngularTolerance));
  EXPECT_FALSE(before.ConfirmOrientation(Xform(), hole, AngularTolerance));
  EXPECT_TRUE(hole.Flip());
  EXPECT_EQ(before, hole);

  // A type that has no flipped form. It sits in the middle, so a flip that converted components
  // one by one in place would leave the record half turned.
  hole.signature.components[1].type = HoleSignatureComponentType(9);
  const HoleFeatureDataUnit unknown = hole;
  EXPECT_FALSE(hole.Flip());
  EXPECT_EQ(unknown, hole) << "it stays as it was";
  hole.holeType = HoleFeatureTypeBlind;
  // The unknown type is still there, but a blind hole has nothing to turn round, so the call
  // succeeds.
  EXPECT_TRUE(hole.Flip()) << "and so does a blind one";
}

TEST_F(HoleRecords, AreOfOneKindWhateverTheyGoThrough) {
  const auto signature = [](double first, double middle, double radius) {
    // The first component ends the hole, so its length depends on the thickness of the plate and
    // is not compared: 30 is as good as 20. The length of the second one belongs to the hole
    // itself and counts.
    return HoleSignatureUnit{{{.radius = 4, .length = first, .isEnding = true},
                              {.type = HoleSignatureComponentTypeEnd, .radius = radius, .length = middle}}};
  };
  const struct {
    const char* what;
    HoleSignatureUnit other;
    bool isEquivalent;
  } cases[] = {
      {"another plate", signature(30, 5, 2), true},
      {"another depth within", signature(20, 6, 2), false},
      {"another radius", signature(20, 5, 3), false},
      {"fewer segments", {{{.radius = 4, .length = 20, .isEnding = true}}}, false},
  };
  for (const auto& c : cases) EXPECT_EQ(c.isEquivalent, signature(20, 5, 2).IsEquivalentTo(c.other)) << c.what;
}

TEST_F(HoleRecords, StartAtTheBetterEnd) {
  const struct {
    const char* what;
    int under, openEndUnder;
    double radius, openEndRadius;
    std::set<int> seeds;
    // should means that the other end is better, may that both are equally good. No case expects
    // both to be true.
    bool should, may;
  } cases[] = {
      {"alike", top_, bottom_, 5, 5, {}, false, true},
      {"wider at the far end", top_, bottom_, 5, 6, {}, true, false},
      {"narrower at the far end", top_, bottom_, 6, 5, {}, false, false},
      {"a seed at the far end", top_, bottom_, 6, 5, {bottom_}, true, false},
      {"a seed at the origin", top_, bottom_, 5, 5, {top_}, false, false},
      {"both seeds", top_, bottom_, 5, 5, {top_, bottom_}, false, true},
      {"flat at the far end", round_, top_, 5, 5, {}, true, false},
      {"flat at the origin", top_, round_, 5, 5, {}, false, false},
  };
  for (const auto& c : cases) {
    HoleFeatureDataUnit hole = HoleOf({{.depth = 10, .radius = c.radius, .surface = cylinder_},
                                       {.depth = 20, .radius = c.openEndRadius, .surface = cylinder_}});
    hole.unders = {c.under};
    hole.openEndUnder = c.openEndUnder;
    EXPECT_EQ(c.should, hole.ShouldThroughHoleBeFlipped(c.seeds)) << c.what;
    EXPECT_EQ(c.may, hole.MayThroughHoleBeFlipped(c.seeds)) << c.what;
    // A blind hole can only start at its one open end, so neither question may be answered with
    // yes, whatever the case says.
    hole.holeType = HoleFeatureTypeBlind;
    EXPECT_FALSE(hole.ShouldThroughHoleBeFlipped(c.seeds) || hole.MayThroughHoleBeFlipped(c.seeds)) << c.what;
  }
}

TEST_F(HoleRecords, AreReadFromSegments) {
  constexpr auto kStraight = HoleSignatureComponentTypeStraight, kTapered = HoleSignatureComponentTypeTapered,
                 kBlend = HoleSignatureComponentTypeBlend, kEnd = HoleSignatureComponentTypeEnd;
  const struct {
    const char* what;
    std::vector<HoleSegment> segments;
    const char* expected;  // type, depth, radius, length and whether it ends the hole, for each component
    double originBlend, openEndBlend;
  } cases[] = {
      {"through", {{kStraight, 0, 5}, {kStraight, 19, 5}, {kStraight, 20, 5}}, "0/20/5/20! ", 0, 0},
      {"rounded at both ends",
       {{kStraight, 0, 7}, {kBlend, 2, 2}, {kStraight, 18, 5}, {kBlend, 19, 1}, {kStraight, 20, 6}},
       "0/20/5/20! ",
       2,
       1},
      {"tapered through",
       {{kStraight, 0, 7}, {kTapered, 4, 0.5}, {kTapered, 8, 0.1}, {kTapered, 20, 0.2}, {kStraight, 20, 3}},
       "1/4/7/4! 1/8/0/4 1/20/3/12! ",
       0,
       0},
      {"flat", {{kStraight, 0, 5}, {kStraight, 8, 5}, {kEnd, 8, 5}}, "0/8/5/8! 7/8/5/0 ", 0, 0},
      {"pointed", {{kStraight, 0, 5}, {kStraight, 8, 5}, {kTapered, 11, 1}, {kEnd, 11, 0}}, "0/8/5/8! 1/11/0/3 ", 0, 0},
      {"without a wall", {{kStraight, 0, 5}, {kStraight, 20, 5}}, "", 0, 0},
      {"nothing", {}, "", 0, 0},
  };
  for (const auto& c : cases) {
    HoleFeatureDataUnit hole;
    // The build has to succeed exactly when some text is expected for the components.
    EXPECT_EQ(*c.expected != 0, BuildSignatureComponents(c.segments, hole)) << c.what;
    std::ostringstream text;
    for (const HoleSignatureComponentUnit& component : hole.signature.components) {
      text << component.type << "/" << component.depth << "/" << component.radius << "/" << component.length
           << (component.isEnding ? "! " : " ");
    }
    EXPECT_EQ(c.expected, text.str()) << c.what;
    EXPECT_EQ(c.originBlend, hole.originBlendRadius) << c.what;
    EXPECT_EQ(c.openEndBlend, hole.openEndBlendRadius) << c.what;
  }
}

TEST_F(HoleRecords, TakeFacesAndSurfaceOutOfAGroup) {
  BXUtils kernel;
  const int group = kernel.GroupCreateFromEntities(plate_, {wall_, top_, bottom_});
  HoleSignatureComponentUnit component;
  EXPECT_FALSE(component.SetSurfaceAndFaces({wall_, cylinder_, 0}));
  EXPECT_EQ(std::vector{wall_}, component.faces);
  EXPECT_TRUE(component.SetSurfaceAndFaces({group}));
  // The faces are added to the wall from the first call, which is why it appears twice.
  EXPECT_EQ((std::vector{wall_, wall_, top_}), component.faces);
  EXPECT_EQ(bottom_, component.surface) << "the last one";
  // The call deletes the group it has read, so its tag must not be used afterwards.
  EXPECT_FALSE(kernel.EntityIsValid(group));
}
