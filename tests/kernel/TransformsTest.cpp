/*
 * Makes transforms through the BX calls and applies them to bodies and to free geometry. Small
 * helpers return the tag of a shift, mirror, scaling or product, which the tests combine. Bodies
 * are moved in place and then rolled back to a mark, so that tags, volume and dump can be compared
 * before and after.
 */
#include "support/KernelTest.h"

namespace {

using Transforms = KernelTest;

int Translation(const Vec3& by) {
  const BX_VECTOR_s vector = {{by.x, by.y, by.z}};
  int transf = 0;
  EXPECT_EQ(0, BX_TRANSF_create_translation(&vector, &transf));
  return transf;
}
int Reflection() {  // at x = 0
  const BX_VECTOR_s place, normal = {{1, 0, 0}};
  int transf = 0;
  EXPECT_EQ(0, BX_TRANSF_create_reflection(&place, &normal, &transf));
  return transf;
}
int Scaling(double factor) {
  const BX_VECTOR_s centre = {{1, 2, 3}};
  int transf = 0;
  EXPECT_EQ(0, BX_TRANSF_create_equal_scale(factor, &centre, &transf));
  return transf;
}
// The order matters: first is applied to a point before then.
int Product(int first, int then) {
  int transf = 0;
  EXPECT_EQ(0, BX_TRANSF_transform(first, then, &transf));
  return transf;
}

Vec3 Moved(const Vec3& p, int transf) {
  BX_VECTOR_s vector = {{p.x, p.y, p.z}};
  EXPECT_EQ(0, BX_VECTOR_transform(&vector, transf, &vector));
  return {vector.coord[0], vector.coord[1], vector.coord[2]};
}

TEST_F(Transforms, MoveBodiesWithAllTags) {
  const struct {
    const char* what;
    int transf;
    double scale;
  } cases[] = {
      {"shift", Translation({5, -3, 2}), 1},
      {"mirror", Reflection(), 1},
      {"grow", Scaling(2.5), 2.5},
      {"mirror, shift and shrink", Product(Product(Reflection(), Translation({1, 1, 1})), Scaling(0.5)), 0.5},
  };
  for (const auto& c : cases) {
    SCOPED_TRACE(c.what);
    for (const int body : {MakePlate({.holes = {{20, 20, 5}}, .pockets = {{60, 30, 10, 8, 5}}}), MakeFilletBlock(4)}) {
      // Both places exist on either body, so the tags found there can be looked up again at the
      // moved places.
      const Vec3 onTop{10, 10, 20}, corner{0, 0, 0};
      const int top = FaceAt(body, onTop), vertex = VertexAt(body, corner);
      const double volume = Volume(body);
      const std::string before = Dump(body);
      int partition = 0, mark = 0;
      BX_SESSION_ask_curr_partition(&partition);
      // The mark has to be made before the move, so that going to it undoes the move and nothing
      // else.
      BX_PARTITION_make_pmark(partition, &mark);

      BX_TOPOL_local_r_s local;
      ASSERT_EQ(0, BX_BODY_transform_2(body, c.transf, 1e-8, nullptr, nullptr, &local));
      EXPECT_EQ(BX::LocalStatus::Good, local.status);
      EXPECT_EQ(top, FaceAt(body, Moved(onTop, c.transf)));
      EXPECT_EQ(vertex, VertexAt(body, Moved(corner, c.transf)));
      // Volume goes with the cube of the scale: 2.5 gives 15.625 and 0.5 gives 0.125. A mirror
      // must not make it negative.
      EXPECT_NEAR(volume * std::pow(c.scale, 3), Volume(body), 1e-6 * volume);
      int faults = 0;
      EXPECT_EQ(0, BX_BODY_check(body, nullptr, &faults, nullptr));
      EXPECT_EQ(0, faults);

      BX_PMARK_goto_2(mark, nullptr, nullptr, nullptr, nullptr, nullptr, nullptr, nullptr);
      EXPECT_EQ(before, Dump(body));
      BX_PMARK_delete(1, &mark, nullptr);
    }
  }
}

TEST_F(Transforms, TellTheirMatrixAndScale) {
  BX_TRANSF_sf_s matrix;
  int copy = 0;
  ASSERT_EQ(0, BX_ENTITY_copy(Scaling(4), &copy));
  ASSERT_EQ(0, BX_TRANSF_ask(copy, &matrix));
  // A scale of 4 is kept as its inverse, 1 / 4, in the last element, while the diagonal stays at
  // 1.
  EXPECT_EQ(0.25, matrix.matrix[3][3]);
  for (int i = 0; i < 3; ++i) EXPECT_EQ(1, matrix.matrix[i][i]);
  // Points are divided by the last element: y' = (y + t) / 0.25. Scaling by 4 about y = 2 asks for
  // 4y - 6, so t = -1.5, which is 2 * (0.25 - 1).
  EXPECT_EQ(2 * (0.25 - 1), matrix.matrix[1][3]);  // where callers find the centre

  BX_TRANSF_class_s answer;
  ASSERT_EQ(0, BX_TRANSF_classify(Product(Reflection(), Scaling(4)), nullptr, &answer));
  EXPECT_EQ(4, answer.scale);
  ASSERT_EQ(0, BX_TRANSF_classify(Reflection(), nullptr, &answer));
  EXPECT_EQ(1, answer.scale);

  BX_TRANSF_sf_s sheared;
  sheared.matrix[0][1] = 0.5;
  int transf = 0;
  EXPECT_EQ(BX::Error::BadArgument, BX_TRANSF_create(&sheared, &transf));
}

TEST_F(Transforms, MoveFreeGeometryOrCopiesOfIt) {
  const BX_POINT_sf_s place = {{{1, 0, 0}}};
  int point = 0, copy = 0, kind = 0;
  ASSERT_EQ(0, BX_POINT_create(&place, &point));
  BX_GEOM_transform_o_s options;
  options.result = BX::TransformResult::Copies;
  const int shift = Translation({0, 2, 0});
  ASSERT_EQ(0, BX_GEOM_transform_2(1, &point, shift, &options, &copy, &kind));
  ASSERT_NE(point, copy);
  const auto expectAt = [](int geom, double y) {
    BX_POINT_sf_s at;
    EXPECT_EQ(0, BX_POINT_ask(geom, &at));
    EXPECT_EQ(y, at.position.coord[1]);
  };
  expectAt(point, 0);
  expectAt(copy, 2);
  // Without options the point itself is moved, and the answer is its own tag.
  ASSERT_EQ(0, BX_GEOM_transform_2(1, &point, shift, nullptr, &copy, &kind));
  EXPECT_EQ(point, copy);
  expectAt(point, 2);

  int surface = 0;
  ASSERT_EQ(0, BX_FACE_ask_surf(TopFace(MakeBlock()), &surface));
  // This surface belongs to a face; moving it alone would tear it off the edges, so the call
  // refuses.
  EXPECT_EQ(BX::Error::InUse, BX_GEOM_transform_2(1, &surface, shift, nullptr, &copy, &kind));
}

}  // namespace
