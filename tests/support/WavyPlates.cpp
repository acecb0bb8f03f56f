#include "support/WavyPlates.h"

#include <cmath>
#include <numeric>
#include <stdexcept>

#include "kernel/bx.h"
#include "kernel/model/Call.h"
#include "kernel/model/Contents.h"
#include "toolkit/kym.h"

using namespace kernel;

SurfacePtr MakeWave() {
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

int MakeWavyPlate(const PlateShape& shape) {
  const int body = MakePlate(shape), top = FaceAt(body, {1, 1, shape.z}), only = 0;
  KYM_FACE_change_s change;
  change.token = KYM::Change::Replace, change.replacement.sense = 1;
  const auto replace = [&] { change.replacement.surface = CreateGeometry(TheModel().CurrentPartition(), MakeWave()); };
  if (Change("wave", replace) != 0 || KYM_FACE_change(1, &top, &only, 1, &change, 1e-6, nullptr, nullptr) != 0)
    throw std::runtime_error("the wave does not fit");
  return body;
}

RoundedPlate MakeRoundedWavyPlate(double radius) {
  const int body = MakeWavyPlate();
  const SurfacePtr wave = MakeWave();
  if (!RoundEdges(body, {wave->Point({100, 30})}, radius)) throw std::runtime_error("the fillet does not fit");
  int count = 0, *faces = nullptr;
  BX_BODY_ask_faces(body, &count, &faces);
  RoundedPlate plate{body, FaceAt(body, wave->Point({50, 30})), 0};
  for (int i = 0; i < count; ++i) {
    int surface = 0, cls = 0;
    BX_FACE_ask_surf(faces[i], &surface);
    BX_ENTITY_ask_class(surface, &cls);
    if (cls == BX_CLASS_blendsf) plate.fillet = faces[i];
  }
  BX_MEMORY_free(faces);
  return plate;
}
