// Faces that are changed at once give what they give one after the other.
#include <algorithm>
#include <numeric>

#include "Changing.h"

using namespace kernel;

namespace {

class SeveralFaces : public KernelTest {};

int Join(int body, int tool, const Vec3& at) {
  KYM_BODY_paste_o_s options;
  options.type = KYM::PasteType::Add;
  EXPECT_EQ(0, KYM_BODY_paste(body, tool, MakeMotion(Transform::Translation(at)), &options, nullptr));
  return body;
}

TEST_F(SeveralFaces, GiveTheSameAtOnceAndInTurn) {
  const auto overhung = [] { return Join(MakeBlock(), MakeBlock(20, 20, 20), {90, 20, 20}); };
  const struct {
    const char* what;
    std::function<int()> make;
    std::vector<std::pair<Vec3, KYM_FACE_change_s>> changes;
  } cases[] = {
      {"a side and what hangs over it", overhung, {{{100, 5, 10}, Offset(-1.5)}, {{105, 30, 20}, Offset(-1)}}},
  };
  for (const auto& c : cases) {
    std::vector<std::size_t> order(c.changes.size());
    std::iota(order.begin(), order.end(), 0);
    const int atOnce = c.make();
    std::vector<Wish> wishes;
    for (const auto& [place, change] : c.changes) wishes.push_back({FaceAt(atOnce, place), change});
    EXPECT_EQ(0, Change(wishes)) << c.what;
    do {
      const int inTurn = c.make();
      std::vector<Wish> steps;
      for (const std::size_t i : order) steps.push_back({FaceAt(inTurn, c.changes[i].first), c.changes[i].second});
      for (const Wish& step : steps) EXPECT_EQ(0, Change({step})) << c.what;
      EXPECT_EQ(Dump(inTurn), Dump(atOnce)) << c.what;
    } while (std::ranges::next_permutation(order).found);
  }
}

}  // namespace
