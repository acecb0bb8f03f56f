/*
 * Checks how two mirrors are compared place by place until both have a reference there, using
 * mirrors put together by hand from three faces of a block.
 */
#include "api/MatchingPairs.h"

#include <gtest/gtest.h>

#include <memory>

#include "features/patterns/Mirror.h"
#include "interaction/Reference.h"
#include "support/Interaction.h"

using namespace VOVERAD019;

namespace {

// Two sides, and nothing else of a mirror.
class Sides : public Mirror {
 public:
  Sides(const Side& first, const Side& second) : Mirror(nullptr) { ChangeOccurrences() = {first, second}; }
};

}  // namespace

TEST(PairedMirrorReferences, StandAtTheSamePlaceOfMirrorsThatAreBuiltAlike) {
  const LiveInteraction interaction;
  const int block = MakeBlock();
  const auto refer = [&](const Vec3& position) {
    return Reference::Create(interaction, FaceAt(block, position), nullptr);
  };
  Reference *const top = refer({50, 30, 20}), *const left = refer({0, 30, 10}), *const right = refer({100, 30, 10});
  // Read in order through both sides, nested gives null, left, top and flat gives top, right, top,
  // so the second place is the first that is filled in both. small has only two places.
  Sides inner({nullptr, left}, {top}), flat({top}, {right, top}), small({left}, {right}), empty({}, {});
  Sides nested({&inner}, {});
  std::vector<Reference*> pair;
  EXPECT_TRUE(GetPairedMirrorReferences(nested, flat, pair));
  EXPECT_EQ((std::vector{left, right}), pair) << "the first that neither misses";
  EXPECT_FALSE(GetPairedMirrorReferences(nested, small, pair));
  EXPECT_TRUE(pair.empty());
  EXPECT_FALSE(GetPairedMirrorReferences(empty, empty, pair));

  std::vector<std::unique_ptr<Sides>> tower;
  Object* highest = &inner;
  // inner is level 1 and tower[i] is level i + 2, so nine levels are still searched and ten are
  // refused.
  for (int level = 2; level <= 10; ++level) {
    tower.push_back(std::make_unique<Sides>(std::vector{highest}, std::vector<Object*>()));
    highest = tower.back().get();
  }
  EXPECT_TRUE(GetPairedMirrorReferences(*tower[7], flat, pair));
  EXPECT_FALSE(GetPairedMirrorReferences(*tower[8], flat, pair)) << "too deep";
}
