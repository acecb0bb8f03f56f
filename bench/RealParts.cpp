// What a user waits for on parts as large as real ones, with finds switched on.

#include <cmath>
#include <cstdlib>

#include "Bench.h"
#include "Configuring.h"
#include "host/Array.h"
#include "host/Geometry.h"
#include "host/Host.h"
#include "host/Operations.h"
#include "host/slots/ConfigureOptions.h"
#include "host/slots/FindOptions.h"
#include "host/slots/Geometry.h"
#include "host/slots/Offset.h"
#include "host/slots/Operation.h"
#include "host/slots/Part.h"
#include "host/slots/Reference.h"
#include "host/slots/RelationshipFind.h"
#include "host/slots/Selection.h"
#include "host/slots/Staging.h"
#include "host/slots/Stepping.h"
#include "kernel/bx.h"
#include "support/Kernel.h"

namespace {

using QOR::Array;

constexpr double kUpwards[] = {0, 0, 1}, kSideways[] = {1, 0, 0};

// A drag of all that is selected, from its configure to its steps.
class Drag {
 public:
  Drag(QOR::InteractionHandle& part, const double (&way)[3]) : part_(part), way_(way) {
    const double place[] = {0, 0, 0};
    part.Call(QOR::slot::OperationSetDragLinear, place, way, place);
  }
  double TimeConfiguring() {
    return bench::Seconds(
        [this] {
          if (!part_.Call(QOR::slot::OperationConfigure)) std::abort();
        },
        1);
  }
  double TimeClearing() {
    return bench::Seconds([this] { part_.Call(QOR::slot::OperationClear); }, 1);
  }
  double TimeStepping() {
    TimeConfiguring();
    part_.Call(QOR::slot::OperationStart);
    double along = 0;
    return bench::Seconds(
        [&] {
          along += 0.1;
          const double place[] = {along * way_[0], along * way_[1], along * way_[2]};
          part_.Call(QOR::slot::OperationStepDragLinear, place);
          if (part_.Call(QOR::slot::OperationUpdate) != QOR::UpdateStatusModelChanged) std::abort();
        },
        3);
  }

 private:
  QOR::InteractionHandle& part_;
  const double (&way_)[3];
};

int FirstHole(int plate, int holes) {
  const double place = 500.0 / std::ceil(std::sqrt(holes));
  return FaceAt(plate, {place + 2, place, 5});
}

// With a plane of the assembly as the one for symmetries.
void FindUsualRelationships(QOR::InteractionHandle& part, double middle) {
  using namespace QOR;
  for (const auto surface : {GeometricFindGeometryTypePlane, GeometricFindGeometryTypeCylinder}) {
    const bool isPlane = surface == GeometricFindGeometryTypePlane;
    bench::LookFor(part, surface,
                   {isPlane ? GeometricFindRelationshipTypeSamePlane : GeometricFindRelationshipTypeSameAxis,
                    isPlane ? GeometricFindRelationshipTypeSamePlane : GeometricFindRelationshipTypeSameShape,
                    GeometricFindRelationshipTypeTangent, GeometricFindRelationshipTypeSymmetric});
  }
  const int plane = part.Call(slot::CreatePlane, PlaneData{{middle, 0, 0}, {1, 0, 0}});
  part.Call(slot::SetSymmetryPlanes, Array<int>{part.Call(slot::CreateReference, plane, 0)});
  if (part.Result() != ResultTypeSuccess) std::abort();
}

// The same ones, as the older find algorithm names them.
void FindUsualRelations(QOR::InteractionHandle& part) {
  part.Call(QOR::slot::SetGeometricFindAlgorithm, QOR::GeometricFindAlgorithmRelationBased);
  for (const auto type : {QOR::FindRelationTypeCoPlanar, QOR::FindRelationTypeConcentric, QOR::FindRelationTypeTangent,
                          QOR::FindRelationTypeSymmetric, QOR::FindRelationTypeSimilar}) {
    for (int from = 0; from < QOR::FindGeometryTypeMax; ++from) {
      for (int to = 0; to < QOR::FindGeometryTypeMax; ++to) {
        part.Call(QOR::slot::SetRelationGeometryOption, type, QOR::FindGeometryType(from), QOR::FindGeometryType(to),
                  2);
      }
    }
  }
}

struct RibTimes {
  double step, configure;
};

RibTimes TimeRibs(int ribs) {
  const KernelSession session;
  QOR::Host host;
  const RibbedPlate plate = MakeRibbedPlate(ribs);
  const int top = FaceAt(plate.body, {5, 5, 20});
  RibTimes times;
  {
    QOR::InteractionHandle part = host.CreateInteraction();
    bench::SelectFace(part, top);
    times.step = Drag(part, kUpwards).TimeStepping();
    part.Call(QOR::slot::OperationEnd);
  }
  QOR::InteractionHandle part = host.CreateInteraction();
  FindUsualRelations(part);
  bench::SelectFace(part, top);
  times.configure = Drag(part, kUpwards).TimeConfiguring();
  return times;
}

struct HoleTimes {
  double stepOfTop, stepOfAll, stepAmongEqual, configure, clear, find;
};

HoleTimes TimeHoles(int holes) {
  const KernelSession session;
  QOR::Host host;
  const int plate = MakePerforatedPlate(holes), hole = FirstHole(plate, holes);
  HoleTimes times;
  {
    QOR::InteractionHandle part = host.CreateInteraction();
    bench::LookFor(part, QOR::GeometricFindGeometryTypeCylinder, {QOR::GeometricFindRelationshipTypeSameShape});
    bench::SelectFace(part, hole);
    times.stepAmongEqual = Drag(part, kSideways).TimeStepping();
    part.Call(QOR::slot::OperationAbort);
  }
  {
    QOR::InteractionHandle part = host.CreateInteraction();
    FindUsualRelationships(part, 500);
    bench::SelectFace(part, hole);
    Drag drag(part, kSideways);
    times.configure = drag.TimeConfiguring();
    times.clear = drag.TimeClearing();
  }
  {
    QOR::InteractionHandle part = host.CreateInteraction();
    part.Call(QOR::slot::SetConfigureAlgorithm, QOR::ConfigureAlgorithm2);
    FindUsualRelationships(part, 500);
    bench::LookFor(part, QOR::GeometricFindGeometryTypeCylinder, {QOR::GeometricFindRelationshipTypeOffset});
    using Groups = QOR::Array<QOR::Array<int>>;
    times.find = bench::Seconds([&] { part.Call(QOR::slot::FindGeometricRelations, Groups{{plate, hole}}, Groups()); });
    if (part.Result() != QOR::ResultTypeSuccess) std::abort();
  }
  {
    QOR::InteractionHandle part = host.CreateInteraction();
    bench::SelectFace(part, TopFace(plate));
    times.stepOfTop = Drag(part, kUpwards).TimeStepping();
    part.Call(QOR::slot::OperationAbort);
  }
  QOR::InteractionHandle part = host.CreateInteraction();
  int count = 0, *faces = nullptr;
  BX_BODY_ask_faces(plate, &count, &faces);
  for (int i = 0; i < count; ++i) bench::SelectFace(part, faces[i]);
  BX_MEMORY_free(faces);
  times.stepOfAll = Drag(part, kUpwards).TimeStepping();
  return times;
}

struct PlacedTimes {
  double configure, offset;
};

// Plates of their own, side by side.
PlacedTimes TimePlaced(int parts) {
  const KernelSession session;
  QOR::Host host;
  std::vector<std::array<int, 2>> holes;  // with the instance of each
  QOR::InteractionHandle part = host.CreateInteraction();
  for (int i = 0; i < parts; ++i) {
    const int plate = MakePlate({.holes = {{20, 20, 5}, {80, 20, 5}, {80, 40, 5}, {20, 40, 5}}});
    QOR::Double4x4 place;
    place.m[0][3] = 200 * i;
    holes.push_back({FaceAt(plate, {25, 20, 10}), part.Call(QOR::slot::CreateInstance, plate, place)});
  }
  const auto [hole, instance] = holes[parts / 2];
  PlacedTimes times;
  double offset = 0.1;
  const Array<int> wall{hole};
  times.offset = bench::Seconds([&] {
    offset = -offset;
    part.Call(QOR::slot::OffsetFaces, wall, Array<double>{offset}, 0);
    if (part.Result() != QOR::ResultTypeSuccess) std::abort();
  });
  FindUsualRelationships(part, 100 * parts - 50);
  part.Call(QOR::slot::AddSelectedReference, part.Call(QOR::slot::CreateReference, hole, instance));
  times.configure = Drag(part, kSideways).TimeConfiguring();
  return times;
}

// One screw in many places, dragged by all that is known of its shank.
double TimeScrews(int places, QOR::ConfigureAlgorithm algorithm) {
  const KernelSession session;
  QOR::Host host;
  const int screw = MakePlate({.x = 8, .y = 8, .z = 4, .roundBosses = {{.x = 4, .y = 4, .radius = 2, .height = 12}}});
  QOR::InteractionHandle part = host.CreateInteraction();
  part.Call(QOR::slot::SetConfigureAlgorithm, algorithm);
  int first = 0;
  for (int i = 0; i < places; ++i) {
    QOR::Double4x4 place;
    place.m[0][3] = 20 * i;
    const int instance = part.Call(QOR::slot::CreateInstance, screw, place);
    if (!first) first = instance;
  }
  for (const auto surface : {QOR::GeometricFindGeometryTypePlane, QOR::GeometricFindGeometryTypeCylinder}) {
    for (int type = 0; type < QOR::GeometricFindRelationshipTypeMax; ++type) {
      if (type == QOR::GeometricFindRelationshipTypeOffset) continue;  // the first algorithm takes none
      bench::LookFor(part, surface, {QOR::GeometricFindRelationshipType(type)});
    }
  }
  part.Call(QOR::slot::AddSelectedReference, part.Call(QOR::slot::CreateReference, FaceAt(screw, {6, 4, 10}), first));
  return Drag(part, kSideways).TimeConfiguring();
}

void MeasureRibs() {
  const RibTimes small = TimeRibs(5), large = TimeRibs(500);
  bench::ReportGrowth("step of the top: 500 ribs with rounded feet / 5", large.step, small.step, 300);
  bench::ReportGrowth("configure the top, find algorithm 2: 500 ribs / 5", large.configure, small.configure, 300);
}

void MeasureHoles() {
  const HoleTimes small = TimeHoles(100), large = TimeHoles(10'000);
  bench::ReportGrowth("step of the top: 10,000 holes / 100", large.stepOfTop, small.stepOfTop, 200);
  bench::ReportGrowth("step of all faces: 10,000 holes / 100", large.stepOfAll, small.stepOfAll, 100);
  bench::ReportGrowth("step of a hole among equal ones: 10,000 / 100", large.stepAmongEqual, small.stepAmongEqual, 8);
  bench::ReportGrowth("configure a hole, finding its relations: 10,000 / 100", large.configure, small.configure, 250);
  bench::ReportGrowth("clear that drag: 10,000 holes / 100", large.clear, small.clear, 25);
  bench::ReportGrowth("find what relates to a hole, with offsets: 10,000 / 100", large.find, small.find, 200);
}

void MeasurePlaced() {
  const PlacedTimes small = TimePlaced(5), large = TimePlaced(500);
  bench::ReportGrowth("configure a hole in one of 500 placed parts / 5", large.configure, small.configure);
  bench::ReportGrowth("offset a hole in one of 500 placed parts / 5", large.offset, small.offset);
  for (const auto algorithm : {QOR::ConfigureAlgorithm1, QOR::ConfigureAlgorithm2}) {
    const bool isFirst = algorithm == QOR::ConfigureAlgorithm1;
    bench::ReportGrowth(isFirst ? "configure one of 100 equal screws / 10" : "the same with the second algorithm",
                        TimeScrews(100, algorithm), TimeScrews(10, algorithm));
  }
}

const bench::Subject holes("real parts: holes", MeasureHoles);
const bench::Subject placed("real parts: placed", MeasurePlaced);
const bench::Subject ribs("real parts: ribs", MeasureRibs);

}  // namespace
