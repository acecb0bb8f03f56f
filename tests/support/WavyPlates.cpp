/*
 * Makes bodies with free-form faces by starting from a plain block or plate and exchanging some of
 * its faces for cubic splines. A spline is laid over a frame from a height function, `Replace`
 * puts it in place of a face, and fillets are added afterwards, since they have to run along the
 * new edges. What does not fit ends in an exception.
 */
#include "support/WavyPlates.h"

#include <cmath>
#include <numeric>
#include <stdexcept>

#include "kernel/bx.h"
#include "kernel/model/Call.h"
#include "kernel/model/Contents.h"
#include "kernel/topology/Walk.h"
#include "toolkit/kym.h"

using namespace kernel;

namespace {

Knots KnotsOver(double low, double high, int pieces) {
  // Both ends come to four equal knots, so the spline begins and ends on its outer poles. There
  // are `pieces` + 3 poles: 7 pieces from -20 to 120 are 20 long each and have 10.
  Knots knots{3, {low, low, low}};
  for (int i = 0; i <= pieces; ++i) knots.values.push_back(low + (high - low) * i / pieces);
  knots.values.insert(knots.values.end(), 3, high);
  return knots;
}

// Over a frame, with x and y for parameters, and as high at each pole as is told.
template <class Height>
SurfacePtr MakeSpline(const Frame& frame, const Knots& u, const Knots& v, const Height& height) {
  const auto placeOf = [](const Knots& knots, int pole) {
    // With each pole at the mean of its three inner knots, a cubic spline reproduces x and y
    // exactly, which makes them the parameters. The height function is met by the poles; where it
    // curves, the surface itself only comes near it.
    return std::accumulate(&knots.values[pole + 1], &knots.values[pole + 4], 0.0) / 3;
  };
  std::vector<Pole> poles;
  for (int i = 0; i < u.Poles(); ++i)
    for (int j = 0; j < v.Poles(); ++j) {
      const double x = placeOf(u, i), y = placeOf(v, j);
      const Vec3 p = frame.At(x, y, height(x, y));
      poles.push_back({p.x, p.y, p.z});
    }
  return MakeBSurface(u, v, poles);
}

void Replace(const std::vector<int>& faces, const std::vector<SurfacePtr>& surfaces) {
  std::vector<KYM_FACE_change_s> changes(faces.size());
  // Serves twice: as the index for the loop, and as the list that tells the kernel which change
  // belongs to which face.
  std::vector<int> numbers(faces.size());
  std::iota(numbers.begin(), numbers.end(), 0);
  const auto replace = [&] {
    for (const int i : numbers) {
      changes[i].token = KYM::Change::Replace, changes[i].replacement.sense = 1;
      changes[i].replacement.surface = CreateGeometry(TheModel().CurrentPartition(), surfaces[i]);
    }
  };
  const int count = static_cast<int>(faces.size());
  if (Change("splines", replace) != 0 ||
      KYM_FACE_change(count, faces.data(), numbers.data(), count, changes.data(), 1e-6, nullptr, nullptr) != 0)
    throw std::runtime_error("the splines do not fit");
}

}  // namespace

SurfacePtr MakeWave() {
  return MakeSpline(Frame(), KnotsOver(-20, 120, 7), KnotsOver(-20, 80, 5),
                    [](double x, double y) { return 20 + 6 * std::sin(x / 25) * std::cos(y / 30) + 0.02 * x; });
}

int MakeWavyPlate(const PlateShape& shape) {
  const int body = MakePlate(shape);
  // Looks for the top close to a corner, away from what may stand in the middle of the plate.
  Replace({FaceAt(body, {1, 1, shape.z})}, {MakeWave()});
  return body;
}

int MakeRoundHousing(double height, int pieces) {
  const int body = MakeBlock(120, 80, height);
  const Frame sides[] = {{{60, 40, height}, {0, 0, 1}},
                         {{0, 40, 15}, {-1, 0, 0}},
                         {{120, 40, 15}, {1, 0, 0}},
                         {{60, 0, 15}, {0, -1, 0}},
                         {{60, 80, 15}, {0, 1, 0}}};
  const Knots knots = KnotsOver(-100, 100, pieces);
  std::vector<int> faces;
  std::vector<SurfacePtr> bulges;
  for (const Frame& side : sides) {
    const SurfacePtr bulge = MakeSpline(side, knots, knots, [](double x, double y) { return -(x * x + y * y) / 800; });
    faces.push_back(FaceAt(body, side.origin));
    // The poles lie on a dome, so the surface stays below them and misses the middle of the side.
    // Moving it by that gap puts its highest point there.
    bulges.push_back(bulge->Transformed(Transform::Translation(side.origin - bulge->Point({}))));  // to touch the block
  }
  Replace(faces, bulges);
  const auto round = [&](double low, double high, double radius) {
    std::vector<Vec3> places;
    // Edges are picked by the height of their middles, on the body as it is at this call. The
    // bottom edges, at z = 0, are never among them.
    for (const int edge : Items(TheModel(), kEdges, TheModel().Get<Body>(body))) {
      const Arc arc = ArcOf(TheModel(), edge);
      const Vec3 middle = arc.curve->Point(arc.within.Middle());
      if (middle.z > low && middle.z < high) places.push_back(middle);
    }
    if (!RoundEdges(body, places, radius)) throw std::runtime_error("the fillets do not fit");
  };
  // The upright edges come first, so that the second round also meets the arcs which their fillets
  // leave around the top. The height has to put the middles of the upright edges between 5 and 20,
  // and those of the top edges above 20.
  round(5, 20, 8), round(20, 2 * height, 3);
  return body;
}

RoundedPlate MakeRoundedWavyPlate(double radius) {
  const int body = MakeWavyPlate();
  const SurfacePtr wave = MakeWave();
  // The parameters of the wave are x and y, so this is the point of the right edge at y = 30.
  if (!RoundEdges(body, {wave->Point({100, 30})}, radius)) throw std::runtime_error("the fillet does not fit");
  int count = 0, *faces = nullptr;
  BX_BODY_ask_faces(body, &count, &faces);
  RoundedPlate plate{body, FaceAt(body, wave->Point({50, 30})), 0};
  for (int i = 0; i < count; ++i) {
    int surface = 0, cls = 0;
    BX_FACE_ask_surf(faces[i], &surface);
    BX_ENTITY_ask_class(surface, &cls);
    // The fillet is known by the class of its surface; `fillet` stays 0 if there is no such face.
    if (cls == BX_CLASS_blendsf) plate.fillet = faces[i];
  }
  BX_MEMORY_free(faces);
  return plate;
}
