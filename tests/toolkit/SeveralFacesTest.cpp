// Faces that are changed at once give what they give one after the other.
#include <algorithm>
#include <numeric>

#include "Changing.h"

using namespace kernel;

namespace {

// Bodies are changed through several faces in one call, and the result is held against the same
// changes made singly, in other orders, or against a body built with the final sizes. Other tests
// paste copied faces, let one face follow another, and stop a change halfway through its
// questions. Where the whole body has to agree its dump is compared, elsewhere its volume.
class SeveralFaces : public KernelTest {};

// Adds the tool to the body, shifted by the given vector, and returns the body's own number so
// that calls can be nested.
int Join(int body, int tool, const Vec3& at) {
  KYM_BODY_paste_o_s options;
  options.type = KYM::PasteType::Add;
  EXPECT_EQ(0, KYM_BODY_paste(body, tool, MakeMotion(Transform::Translation(at)), &options, nullptr));
  return body;
}

TEST_F(SeveralFaces, GiveTheSameAtOnceAndInTurn) {
  const auto overhung = [] { return Join(MakeBlock(), MakeBlock(20, 20, 20), {90, 20, 20}); };
  // The boss has radius 10 and its axis at y = 10, so it just touches the side at y = 0.
  const auto rimmed = [] { return Join(MakeBlock(), MakeCylinder(10, 5), {50, 10, 20}); };
  const struct {
    const char* what;
    std::function<int()> make;
    std::vector<std::pair<Vec3, KYM_FACE_change_s>> changes;
  } cases[] = {
      {"a side and what hangs over it", overhung, {{{100, 5, 10}, Offset(-1.5)}, {{105, 30, 20}, Offset(-1)}}},
      {"a side that a boss touches, and another one",
       rimmed,
       {{{50, 0, 10}, Offset(-1.5)}, {{50, 60, 10}, Offset(-1)}, {{0, 30, 10}, Offset(2)}}},
  };
  for (const auto& c : cases) {
    std::vector<std::size_t> order(c.changes.size());
    // Sorted to begin with, since next_permutation stops after the last order: two changes give 2
    // rounds, three give 6.
    std::iota(order.begin(), order.end(), 0);
    const int atOnce = c.make();
    std::vector<Wish> wishes;
    for (const auto& [place, change] : c.changes) wishes.push_back({FaceAt(atOnce, place), change});
    EXPECT_EQ(0, Change(wishes)) << c.what;
    do {
      const int inTurn = c.make();
      std::vector<Wish> steps;
      // All faces are found before the first step, as a step may move a face off its point or
      // change what lies there.
      for (const std::size_t i : order) steps.push_back({FaceAt(inTurn, c.changes[i].first), c.changes[i].second});
      for (const Wish& step : steps) EXPECT_EQ(0, Change({step})) << c.what;
      EXPECT_EQ(Dump(inTurn), Dump(atOnce)) << c.what;
    } while (std::ranges::next_permutation(order).found);
  }
}

// Of a side and the floor of a pocket that are pasted a little way off, only the side cuts something.
TEST_F(SeveralFaces, ArePastedInAnyOrder) {
  for (const bool isSideFirst : {true, false}) {
    const int body = MakePlate({.pockets = {{50, 30, 20, 20, 10}}});
    std::array faces{FaceAt(body, {50, 0, 10}), FaceAt(body, {50, 30, 10})};
    if (!isSideFirst) std::ranges::reverse(faces);
    int tool = 0;
    ASSERT_EQ(0, KYM_FACE_copy(2, faces.data(), nullptr, &tool, nullptr));
    EXPECT_EQ(0, KYM_BODY_paste(body, tool, Moved(7, 3, 0).transform, nullptr, nullptr)) << isSideFirst;
    // The side comes to y = 3 and leaves 57 of the depth. The floor slides within its own plane at
    // z = 10, so the pocket still takes 20 * 20 * 10 = 4000.
    EXPECT_NEAR(100 * 57 * 20 - 4000, Volume(body), 1e-6) << isSideFirst;
  }
}

// One keeps its distance to the other one's new place.
TEST_F(SeveralFaces, TakeAWallToASideThatComesToMeetIt) {
  const auto make = [](double depth, double back) {
    // The boss is 20 deep and ends at back, so its centre lies 10 before that.
    return MakePlate({.y = depth, .bosses = {{30, back - 10, 20, 20, 10}}});
  };
  const int body = make(60, 40), back = FaceAt(body, {30, 40, 25});
  // The distance of -20 counts from the back wall. That one goes from y = 40 to 50, level with the
  // moved side, so the follower must come to 30; measured from the old place it would stay at 20.
  KYM_FACE_change_offset_o_s beside{.reference = back};
  KYM_FACE_change_s follow = Offset(-20);
  follow.options = &beside;
  EXPECT_EQ(0, Change({{FaceAt(body, {50, 60, 10}), Moved(0, -10, 0)},
                       {back, Moved(0, 10, 0)},
                       {FaceAt(body, {30, 20, 25}), follow}}));
  EXPECT_NEAR(Volume(make(50, 40)), Volume(body), 1e-6);
  // The volume is the same wherever a boss of this size stands, so its front wall is looked for as
  // well.
  EXPECT_NE(0, FaceAt(body, {30, 30, 25}));
}

// Whether it does so when all are to change at once, or one after the other.
TEST_F(SeveralFaces, StayWhereTheHostHasStoppedOne) {
  for (const int stop : {1, 2}) {
    const int body = Join(MakeBlock(), MakeCylinder(10, 5), {50, 10, 20});
    const std::string before = Dump(body);
    struct Answers {
      int asked, stop;
    } answers{0, stop};
    const KYM_FACE_change_o_s options{.clash =
                                          [](int, int, int*, int, int*, int, int*, void* context, int* behaviour) {
                                            // The lambda captures nothing, so the count and the
                                            // call to stop at come through the context. Other
                                            // calls leave the behaviour as it was set.
                                            auto& [asked, stop] = *static_cast<Answers*>(context);
                                            if (++asked == stop) *behaviour = KYM::ClashBehaviour::Stop;
                                          },
                                      .context = &answers};
    EXPECT_NE(0, Change({{FaceAt(body, {50, 0, 10}), Offset(-1.5)},
                         {FaceAt(body, {50, 60, 10}), Offset(-1)},
                         {FaceAt(body, {0, 30, 10}), Offset(2)},
                         {FaceAt(body, {100, 30, 10}), Offset(2)}},
                        nullptr, &options));
    // After the stop no further question may come, and the body must be as it was, whichever
    // question was the one refused.
    EXPECT_EQ(stop, answers.asked);
    EXPECT_EQ(before, Dump(body));
  }
}

}  // namespace
