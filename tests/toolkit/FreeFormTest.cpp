// Edits of parts whose faces are splines, swept outlines, ellipses and what rolls along them.
#include <numeric>

#include "Changing.h"
#include "kernel/geometry/Surface.h"
#include "kernel/model/Call.h"
#include "kernel/model/Contents.h"

using namespace kernel;

namespace {

constexpr Vec3 kUp{0, 0, 1};

Transform Raised(double height) { return Transform::Translation(height * kUp); }

// A wave over the plate of 100 x 60 and beyond, with x and y for parameters.
SurfacePtr Wave() {
  const auto knotsOver = [](double low, double high, int pieces) {
    Knots knots{3, {low, low, low}};
    for (int i = 0; i <= pieces; ++i) knots.values.push_back(low + (high - low) * i / pieces);
    knots.values.insert(knots.values.end(), 3, high);
    return knots;
  };
  const Knots u = knotsOver(-20, 120, 7), v = knotsOver(-20, 80, 5);
  const auto placeOf = [](const Knots& knots, int pole) {
    return std::accumulate(&knots.values[pole + 1], &knots.values[pole + 4], 0.0) / 3;
  };
  std::vector<Pole> poles;
  for (int i = 0; i < u.Poles(); ++i)
    for (int j = 0; j < v.Poles(); ++j) {
      const double x = placeOf(u, i), y = placeOf(v, j);
      poles.push_back({x, y, 20 + 6 * std::sin(x / 25) * std::cos(y / 30) + 0.02 * x});
    }
  return MakeBSurface(u, v, poles);
}
Vec3 OnWave(double x, double y) {
  static const SurfacePtr wave = Wave();
  return wave->Point({x, y});
}

KYM_FACE_change_s ReplacedBy(const SurfacePtr& surface) {
  KYM_FACE_change_s change;
  change.token = KYM::Change::Replace, change.replacement.sense = 1;
  EXPECT_EQ(0, kernel::Change("test", [&] {
              change.replacement.surface = CreateGeometry(TheModel().CurrentPartition(), surface);
            }));
  return change;
}

// The plate with the wave for its top.
int MakeWavyPlate(PlateShape shape = {}) {
  const int body = MakePlate(shape);
  EXPECT_EQ(0, Change({{FaceAt(body, {1, 1, 20}), ReplacedBy(Wave())}}));
  return body;
}

// The area under a function by Simpson's rule.
double Integral(double low, double high, int steps, const std::function<double(double)>& f) {
  double sum = 0;
  for (int i = 0; i < steps; ++i) {
    const double a = low + (high - low) * i / steps, b = low + (high - low) * (i + 1) / steps;
    sum += (b - a) / 6 * (f(a) + 4 * f((a + b) / 2) + f(b));
  }
  return sum;
}

// What stands on one curve, up to a height: closed, or the first of several that follow each other.
struct Prism {
  std::vector<CurvePtr> outline;  // counter-clockwise seen from above
  double height;

  int Make() const {
    NetBuilder builder(BX::BodyType::Solid);
    builder.Face(MakePlane({outline[0]->Point(0), -kUp}), true, {Rim(builder, 0, false)});
    builder.Face(MakePlane({outline[0]->Point(0) + height * kUp, kUp}), true, {Rim(builder, height, true)});
    AddWalls(builder);
    return builder.Commit();
  }
  // On the plate.
  int MakeBoss() const {
    NetBuilder builder(BX::BodyType::Solid);
    const Vec3 c[] = {{0, 0, 0}, {100, 0, 0}, {100, 60, 0}, {0, 60, 0}};
    const Vec3 up = 20 * kUp;
    builder.Polygon(std::array{c[3], c[2], c[1], c[0]});
    for (int i = 0; i < 4; ++i) builder.Polygon(std::array{c[i], c[(i + 1) % 4], c[(i + 1) % 4] + up, c[i] + up});
    builder.Polygon(std::array{c[0] + up, c[1] + up, c[2] + up, c[3] + up})
        .loops.push_back({.fins = Rim(builder, 0, false)});
    builder.Face(MakePlane({outline[0]->Point(0) + height * kUp, kUp}), true, {Rim(builder, height, true)});
    AddWalls(builder);
    return builder.Commit();
  }

 private:
  NetBuilder::Fins Rim(NetBuilder& builder, double at, bool forward) const {
    NetBuilder::Fins fins;
    for (const CurvePtr& curve : outline)
      fins.push_back(builder.Along(curve->Transformed(Raised(at)), curve->Parameters(), forward));
    if (!forward) std::reverse(fins.begin(), fins.end());
    return fins;
  }
  void AddWalls(NetBuilder& builder) const {
    for (const CurvePtr& low : outline) {
      const CurvePtr high = low->Transformed(Raised(height));
      const Range range = low->Parameters();
      const NetBuilder::Fins foot{builder.Along(low, range)}, rim{builder.Along(high, range, false)};
      if (range.periodic) {
        builder.Face(MakeSwept(low, kUp), true, {foot, rim});
        continue;
      }
      const Vec3 from = low->Point(range.low), to = low->Point(range.high), up = height * kUp;
      builder.Face(MakeSwept(low, kUp), true,
                   {{foot[0], builder.Straight(to, to + up), rim[0], builder.Straight(from + up, from)}});
    }
  }
};

// An arc as a spline that ends where it does.
CurvePtr ArcBetween(const Vec3& from, const Vec3& to, double turn) {
  const Vec3 way = to - from, corner = from + way / 2 + std::tan(turn / 2) / 2 * Cross(way, kUp);
  const double w = std::cos(turn / 2);
  return MakeBCurve({2, {0, 0, 0, 1, 1, 1}},
                    {{from.x, from.y, from.z}, {w * corner.x, w * corner.y, w * corner.z, w}, {to.x, to.y, to.z}});
}

class FreeForm : public KernelTest {
 protected:
  // A body that may have been turned since it was made; places are those at home.
  struct Part {
    int body;
    Transform placed;

    int Face(const Vec3& p) const { return FaceAt(body, placed.Point(p)); }
    std::vector<Wish> Wishes(const std::vector<std::pair<Vec3, KYM_FACE_change_s>>& changes) const {
      std::vector<Wish> wishes;
      for (const auto& [p, change] : changes) wishes.push_back({Face(p), change});
      return wishes;
    }
    int Delete(const std::vector<Vec3>& places) const {
      std::vector<int> faces;
      for (const Vec3& p : places) faces.push_back(Face(p));
      return KYM_FACE_delete(static_cast<int>(faces.size()), faces.data(), nullptr, nullptr);
    }
  };
  struct Edit {
    const char* what;
    std::function<int()> make;
    std::function<int(const Part&)> deed;
    int faces;  // of the result
    double volume;
  };

  static int SavedAndRead(int body) {
    BX_MEMORY_block_s block;
    int count = 0, *parts = nullptr;
    EXPECT_EQ(0, BX_PART_transmit_b(1, &body, nullptr, &block));
    EXPECT_EQ(0, BX_PART_receive_b(block, nullptr, &count, &parts));
    EXPECT_EQ(1, count);
    const int read = parts[0];
    EXPECT_EQ(0, BX_MEMORY_free(parts));
    EXPECT_EQ(0, BX_MEMORY_block_f(&block));
    return read;
  }
  static void Expect(const Edit& edit) {
    const Transform turned = Transform::Rotation({50, 30, 10}, Unit({1, 2, 3}), 1);
    for (const char* where : {"at home", "turned", "saved and read"}) {
      Part part{edit.make(), {}};
      if (where == std::string("turned")) {
        part.placed = turned;
        EXPECT_EQ(0, BX_BODY_transform_2(part.body, MakeMotion(turned), 0, nullptr, nullptr, nullptr));
      } else if (where == std::string("saved and read")) {
        part.body = SavedAndRead(part.body);
      }
      EXPECT_EQ(0, edit.deed(part)) << edit.what << ", " << where;
      int faces = 0;
      EXPECT_EQ(0, BX_BODY_ask_faces(part.body, &faces, nullptr));
      EXPECT_EQ(edit.faces, faces) << edit.what << ", " << where;
      EXPECT_NEAR(edit.volume, Volume(part.body), 1e-5 * edit.volume) << edit.what << ", " << where;
    }
  }
};

// What stood in a free-form face leaves it whole.
TEST_F(FreeForm, ClosesWhereFeaturesWent) {
  const double wavy =
      Integral(0, 100, 400, [](double x) { return Integral(0, 60, 240, [x](double y) { return OnWave(x, y).z; }); });
  const auto plate = [](const PlateShape& shape) { return [shape] { return MakeWavyPlate(shape); }; };
  const Vec3 blade[] = {{20, 30, 20}, {80, 30, 20}};
  const Prism sail{{ArcBetween(blade[0], blade[1], 1), ArcBetween(blade[1], blade[0], 0.5)}, 30};
  const Edit edits[] = {
      {"hole", plate({.holes = {{30, 30, 5}}}),
       [](const Part& part) {
         return part.Delete({{35, 30, 5}});
       },
       6, wavy},
      {"boss", plate({.roundBosses = {{70, 30, 8, 25}}}),
       [](const Part& part) {
         return part.Delete({{78, 30, 40}, {70, 30, 45}});
       },
       6, wavy},
      {"pocket", plate({.pockets = {{50, 30, 10, 10, 15}}}),
       [](const Part& part) {
         return part.Delete({{45, 30, 8}, {55, 30, 8}, {50, 25, 8}, {50, 35, 8}, {50, 30, 5}});
       },
       6, wavy},
      {"blade with free-form sides", [&] { return sail.MakeBoss(); },
       [&](const Part& part) {
         const Vec3 up = 10 * kUp;
         return part.Delete({sail.outline[0]->Point(0.5) + up, sail.outline[1]->Point(0.5) + up, {50, 30, 50}});
       },
       6, 120'000},
  };
  for (const Edit& edit : edits) Expect(edit);
}

// Between two arcs that meet at an angle. Offset, they meet far beyond their ends.
TEST_F(FreeForm, GoesOnToSharpEdges) {
  const double angle = 37 * kPi / 180, by = 0.1, radius = 50 / std::sin(angle / 2);
  const double area = radius * radius * (angle - std::sin(angle)), around = 2 * radius * angle;
  const double tips = 2 / std::tan(angle / 2);  // for sides that go on straight
  const Vec3 from, to{100, 0, 0};
  const Prism lens{{ArcBetween(from, to, angle), ArcBetween(to, from, angle)}, 20};
  Expect({"lens", [&] { return lens.Make(); },
          [&](const Part& part) {
            return Change(part.Wishes({{lens.outline[0]->Point(0.5) + 10 * kUp, Offset(by)},
                                       {lens.outline[1]->Point(0.5) + 10 * kUp, Offset(by)}}));
          },
          4, 20 * (area + around * by + (angle + tips) * by * by)});
}

}  // namespace
