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
#include "host/slots/Relation.h"
#include "host/slots/RelationshipFind.h"
#include "host/slots/Selection.h"
#include "host/slots/Staging.h"
#include "host/slots/Stepping.h"
#include "kernel/bx.h"
#include "support/Kernel.h"
#include "support/WavyPlates.h"

namespace {

using QOR::Array;

constexpr double kUpwards[] = {0, 0, 1}, kSideways[] = {1, 0, 0};

// A drag of all that is selected, from its configure to its steps.
class Drag {
 public:
  // The selection has to be made before the drag is configured, and the callers make it before
  // they construct this. Both arguments are kept as references, so they must live as long as the
  // drag does.
  Drag(QOR::InteractionHandle& part, const double (&way)[3]) : part_(part), way_(way) {
    const double place[] = {0, 0, 0};
    part.Call(QOR::slot::OperationSetDragLinear, place, way, place);
  }
  // Runs once, because a second run would configure an operation that is configured already.
  double TimeConfiguring() {
    return bench::Seconds(
        [this] {
          if (!part_.Call(QOR::slot::OperationConfigure)) std::abort();
        },
        1);
  }
  // Needs a configured drag, and runs once because the first run leaves nothing for a second one
  // to clear.
  double TimeClearing() {
    return bench::Seconds([this] { part_.Call(QOR::slot::OperationClear); }, 1);
  }
  // Configures by itself and drops the time of that, then starts the operation, since steps come
  // only after both. The result is the best of up to three steps.
  double TimeStepping() {
    TimeConfiguring();
    part_.Call(QOR::slot::OperationStart);
    double along = 0;
    return bench::Seconds(
        [&] {
          // Adds up over the runs, so that the steps go to 0.1, 0.2 and 0.3 along the way. A step
          // to the same place again would give the update nothing to change, and any status but a
          // changed model aborts.
          along += 0.1;
          const double place[] = {along * way_[0], along * way_[1], along * way_[2]};
          part_.Call(QOR::slot::OperationStepDragLinear, place);
          if (part_.Call(QOR::slot::OperationUpdate) != QOR::UpdateStatusModelChanged) std::abort();
        },
        3);
  }

 private:
  QOR::InteractionHandle& part_;
  // Refers to the caller's array. The two directions above are static, so they outlast every drag
  // made with them.
  const double (&way_)[3];
};

// Holes stand in a square grid over 1,000 by 1,000, so the first centre is half a spacing from
// both sides. For 10,000 holes there are 100 in a row, the centre is at (5, 5) and the point on
// the wall is (7, 5, 5); for 100 holes it is (52, 50, 5). Rounding up allows for counts that are
// no squares.
int FirstHole(int plate, int holes) {
  const double place = 500.0 / std::ceil(std::sqrt(holes));
  return FaceAt(plate, {place + 2, place, 5});
}

// With a plane of the assembly as the one for symmetries.
void FindUsualRelationships(QOR::InteractionHandle& part, double middle) {
  using namespace QOR;
  // Planes are looked for in the same plane and cylinders on the same axis or of the same shape.
  // Both are also looked for as tangent and as symmetric, and the latter refers to the plane set
  // below.
  for (const auto surface : {GeometricFindGeometryTypePlane, GeometricFindGeometryTypeCylinder}) {
    const bool isPlane = surface == GeometricFindGeometryTypePlane;
    bench::LookFor(part, surface,
                   {isPlane ? GeometricFindRelationshipTypeSamePlane : GeometricFindRelationshipTypeSameAxis,
                    isPlane ? GeometricFindRelationshipTypeSamePlane : GeometricFindRelationshipTypeSameShape,
                    GeometricFindRelationshipTypeTangent, GeometricFindRelationshipTypeSymmetric});
  }
  // The plane stands across x at the given middle. Its reference has 0 for the instance, as it
  // belongs to the assembly and not to a placed part.
  const int plane = part.Call(slot::CreatePlane, PlaneData{{middle, 0, 0}, {1, 0, 0}});
  part.Call(slot::SetSymmetryPlanes, Array<int>{part.Call(slot::CreateReference, plane, 0)});
  if (part.Result() != ResultTypeSuccess) std::abort();
}

// The same ones, as the older find algorithm names them.
void FindUsualRelations(QOR::InteractionHandle& part) {
  part.Call(QOR::slot::SetGeometricFindAlgorithm, QOR::GeometricFindAlgorithmRelationBased);
  for (const auto type : {QOR::FindRelationTypeCoPlanar, QOR::FindRelationTypeConcentric, QOR::FindRelationTypeTangent,
                          QOR::FindRelationTypeSymmetric, QOR::FindRelationTypeSimilar}) {
    // Goes through ordered pairs, so that a plane to a cylinder and a cylinder to a plane are both
    // set.
    for (int from = 0; from < QOR::FindGeometryTypeMax; ++from) {
      for (int to = 0; to < QOR::FindGeometryTypeMax; ++to) {
        part.Call(QOR::slot::SetRelationGeometryOption, type, QOR::FindGeometryType(from), QOR::FindGeometryType(to),
                  2);
      }
    }
  }
}

// Keeps only the body of what is made, which gives MakeOnce a plain function from a number to a
// body.
int MakeRibs(int ribs) { return MakeRibbedPlate(ribs).body; }

// The top of a plate with ribs.
double TimeSteppingRibs(int ribs) {
  const KernelSession session;
  QOR::Host host;
  QOR::InteractionHandle part = host.CreateInteraction();
  bench::SelectFace(part, FaceAt(bench::MakeOnce(MakeRibs, ribs), {5, 5, 20}));
  return Drag(part, kUpwards).TimeStepping();
}

// Unlike the step above, this sets up the finds first, so that the configure has relations to look
// for.
double TimeConfiguringRibs(int ribs) {
  const KernelSession session;
  QOR::Host host;
  QOR::InteractionHandle part = host.CreateInteraction();
  FindUsualRelations(part);
  bench::SelectFace(part, FaceAt(bench::MakeOnce(MakeRibs, ribs), {5, 5, 20}));
  return Drag(part, kUpwards).TimeConfiguring();
}

// Members are initialized in the order of their declaration, whatever the order in the
// constructor. The session, the host and the handle are thus there before the plate is made, and
// they go only after the plate and hole numbers are done with.
struct Perforated {
  explicit Perforated(int holes) : plate(MakePerforatedPlate(holes)), hole(FirstHole(plate, holes)) {}

  const KernelSession session;
  QOR::Host host;
  QOR::InteractionHandle part = host.CreateInteraction();
  // The plate has to stay before the hole, which is looked up on it.
  const int plate, hole;
};

double TimeSteppingTop(int holes) {
  Perforated model(holes);
  bench::SelectFace(model.part, TopFace(model.plate));
  return Drag(model.part, kUpwards).TimeStepping();
}

double TimeSteppingAll(int holes) {
  Perforated model(holes);
  // The kernel allocates this array, and the caller has to free it. The loop only reads face
  // numbers from it, so it can go before the drag starts.
  int count = 0, *faces = nullptr;
  BX_BODY_ask_faces(model.plate, &count, &faces);
  for (int i = 0; i < count; ++i) bench::SelectFace(model.part, faces[i]);
  BX_MEMORY_free(faces);
  return Drag(model.part, kUpwards).TimeStepping();
}

double TimeSteppingAmongEqual(int holes) {
  Perforated model(holes);
  // Only cylinders of the same shape are looked for, which all holes of the plate are to each
  // other. The time is that of a step, so what the configure spends on finding them is left out.
  bench::LookFor(model.part, QOR::GeometricFindGeometryTypeCylinder, {QOR::GeometricFindRelationshipTypeSameShape});
  bench::SelectFace(model.part, model.hole);
  return Drag(model.part, kSideways).TimeStepping();
}

double TimeConfiguringHole(int holes) {
  Perforated model(holes);
  // The middle of a plate that is 1,000 wide. With 10,000 holes the first one has its centre at x
  // = 5 and its mirror image at x = 995.
  FindUsualRelationships(model.part, 500);
  bench::SelectFace(model.part, model.hole);
  return Drag(model.part, kSideways).TimeConfiguring();
}

double TimeClearingHole(int holes) {
  Perforated model(holes);
  FindUsualRelationships(model.part, 500);
  bench::SelectFace(model.part, model.hole);
  Drag drag(model.part, kSideways);
  // Called for its effect: without it there would be no drag to clear. Its time is dropped.
  drag.TimeConfiguring();
  return drag.TimeClearing();
}

double TimeFinding(int holes) {
  Perforated model(holes);
  model.part.Call(QOR::slot::SetConfigureAlgorithm, QOR::ConfigureAlgorithm2);
  FindUsualRelationships(model.part, 500);
  bench::LookFor(model.part, QOR::GeometricFindGeometryTypeCylinder, {QOR::GeometricFindRelationshipTypeOffset});
  // No drag is set up here: the find is called directly, so it can be repeated without clearing
  // anything between the runs.
  return bench::Seconds([&] {
    using Groups = QOR::Array<QOR::Array<int>>;
    model.part.Call(QOR::slot::FindGeometricRelations, Groups{{model.plate, model.hole}}, Groups());
    if (model.part.Result() != QOR::ResultTypeSuccess) std::abort();
  });
}

double TimeSteppingHousing(int pieces) {
  const KernelSession session;
  QOR::Host host;
  QOR::InteractionHandle part = host.CreateInteraction();
  // The second number counts pieces in both directions, so 12 makes 144 of them and 3 makes 9.
  const int housing = MakeRoundHousing(30, pieces);
  bench::SelectFace(part, FaceAt(housing, {60, 40, 30}));
  return Drag(part, kUpwards).TimeStepping();
}

// Plates of their own, side by side, and a hole in the middle one, which is wider than all others.
struct Placed {
  explicit Placed(int parts) {
    for (int i = 0; i < parts; ++i) {
      // Whole division: part 250 of 500, or part 2 of 5, counting from 0.
      const bool isMiddle = i == parts / 2;
      const double radius = isMiddle ? 6 : 5;
      const int plate = MakePlate({.holes = {{20, 20, radius}, {80, 20, 5}, {80, 40, 5}, {20, 40, 5}}});
      QOR::Double4x4 place;
      place.m[0][3] = 200 * i;
      const int placed = part.Call(QOR::slot::CreateInstance, plate, place);
      // The face belongs to the plate's own body, and the instance says where that body stands.
      // Only the two together name the hole in the assembly. The point is on the wall of the wider
      // hole, as 20 + 6 = 26.
      if (isMiddle) hole = FaceAt(plate, {26, 20, 10}), instance = placed;
    }
  }

  const KernelSession session;
  QOR::Host host;
  QOR::InteractionHandle part = host.CreateInteraction();
  // Set in the constructor's body, when the middle plate is reached. With no parts at all both
  // would stay 0.
  int hole = 0, instance = 0;
};

double TimeConfiguringPlaced(int parts) {
  Placed model(parts);
  // The middle of the whole row. The plates are centred at 50, 250 and so on, so for five of them
  // the first is at 50, the last at 850, and the middle at 450 = 100 * 5 - 50.
  FindUsualRelationships(model.part, 100 * parts - 50);
  model.part.Call(QOR::slot::AddSelectedReference,
                  model.part.Call(QOR::slot::CreateReference, model.hole, model.instance));
  return Drag(model.part, kSideways).TimeConfiguring();
}

double TimeOffsettingPlaced(int parts) {
  Placed model(parts);
  double offset = 0.1;
  return bench::Seconds([&] {
    // Changes its sign with each run, so that the hole goes to and fro between two sizes. An
    // offset of one sign would let it drift away from the size that is to be measured.
    offset = -offset;
    model.part.Call(QOR::slot::OffsetFaces, Array<int>{model.hole}, Array<double>{offset}, 0);
    if (model.part.Result() != QOR::ResultTypeSuccess) std::abort();
  });
}

// Bosses stand 10 apart, 5 wide, 5 deep and 5 high, on a bar 10 thick, so that their tops share
// the plane at 15. Each adds a top and four sides: 200 bosses make 1,000 faces, beside those of
// the bar.
int MakeBar(int bosses) {
  PlateShape shape{.x = 10.0 * bosses, .y = 20, .z = 10};
  for (int i = 0; i < bosses; ++i) shape.bosses.push_back({10.0 * i + 5, 10, 5, 5, 5});
  return MakePlate(shape);
}

// A bar with many bosses that is placed once, which adds little to what it costs by itself.
struct PlacedBar {
  explicit PlacedBar(int bosses)
      : bar(MakeBar(bosses)), instance(part.Call(QOR::slot::CreateInstance, bar, QOR::Double4x4())) {}

  const KernelSession session;
  QOR::Host host;
  QOR::InteractionHandle part = host.CreateInteraction();
  // The bar has to be declared before the instance, which is made from it.
  const int bar, instance;
};

double TimeConfiguringPlacedTop(int bosses) {
  PlacedBar model(bosses);
  model.part.Call(QOR::slot::SetConfigureAlgorithm, QOR::ConfigureAlgorithm2);
  bench::LookForAllRelationsWithEdges(model.part);
  // The top of the first boss. The tops of all others lie in the same plane, so the finds have
  // many partners for it.
  bench::SelectFace(model.part, FaceAt(model.bar, {5, 10, 15}));
  return Drag(model.part, kUpwards).TimeConfiguring();
}

double TimeConfiguringPlacedEnd(int bosses) {
  PlacedBar model(bosses);
  // The narrow side at x = 0, which no boss touches. No finds are set here, so the bosses are only
  // there as bulk.
  bench::SelectFace(model.part, FaceAt(model.bar, {0, 10, 5}));
  return Drag(model.part, kSideways).TimeConfiguring();
}

// Makes a reference to each face of the bar in its place. The references are not kept, as it is
// enough that the part knows them.
void NameAll(PlacedBar& model) {
  int count = 0, *faces = nullptr;
  BX_BODY_ask_faces(model.bar, &count, &faces);
  for (int i = 0; i < count; ++i) model.part.Call(QOR::slot::CreateReference, faces[i], model.instance);
  BX_MEMORY_free(faces);
}

double TimeNamingPlacedFaces(int bosses) {
  PlacedBar model(bosses);
  // One run, since a second would meet the references that the first has made.
  return bench::Seconds([&] { NameAll(model); }, 1);
}

// Two equal bars that lie flush, mated, while planes in common are looked for.
struct MatedBars : PlacedBar {
  // The base is complete before this body runs, so the handle, the bar and its instance can be
  // used here.
  MatedBars(int bosses, QOR::ConfigureAlgorithm algorithm) : PlacedBar(bosses) {
    part.Call(QOR::slot::SetConfigureAlgorithm, algorithm);
    part.Call(QOR::slot::SetRelationGeometryOption, QOR::FindRelationTypeCoPlanar, QOR::FindGeometryTypePlane,
              QOR::FindGeometryTypePlane, 2);
    const int equal = MakeBar(bosses);
    QOR::Double4x4 beside;
    // As far as the bar is deep. The side at y = 20 of the first bar then meets the side at y = 0
    // of the second, and the mate holds from the start without moving either.
    beside.m[1][3] = 20;
    const int other = part.Call(QOR::slot::CreateInstance, equal, beside);
    mated = Place(FaceAt(bar, {5, 20, 5}), instance);
    part.Call(QOR::slot::CreateRelation, QOR::RelationTypeCoPlanar,
              Array<int>{mated, Place(FaceAt(equal, {5, 0, 5}), other)});
    if (part.Result() != QOR::ResultTypeSuccess) std::abort();
  }
  // Marks the reference as one for positioning, which the references made elsewhere here are not.
  // The mate and the selection of a whole body both go through it.
  int Place(int entity, int where) {
    const int reference = part.Call(QOR::slot::CreateReference, entity, where);
    part.Call(QOR::slot::ReferenceSetBehaviour, reference, QOR::ReferenceBehaviourPositioning);
    return reference;
  }

  int mated;
};

// By its mate, with all of its faces named.
template <QOR::ConfigureAlgorithm algorithm>
double TimeConfiguringNamed(int bosses) {
  MatedBars model(bosses, algorithm);
  // Comes before the selection and the configure, so that the drag has to deal with all the named
  // faces.
  NameAll(model);
  model.part.Call(QOR::slot::AddSelectedReference, model.mated);
  return Drag(model.part, kUpwards).TimeConfiguring();
}

// By its body, which takes the other one along.
template <QOR::ConfigureAlgorithm algorithm>
double TimeSteppingFlush(int bosses) {
  MatedBars model(bosses, algorithm);
  // Takes the body as the entity instead of a face. The drag goes upwards, which lies within the
  // mated plane, so that the mate can hold during the steps.
  model.part.Call(QOR::slot::AddSelectedReference, model.Place(model.bar, model.instance));
  return Drag(model.part, kUpwards).TimeStepping();
}

// One screw in many places, dragged by all that is known of its shank.
template <QOR::ConfigureAlgorithm algorithm>
double TimeScrews(int places) {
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
    // Uses 0 for none yet, so it keeps the first instance that is not 0.
    if (!first) first = instance;
  }
  for (const auto surface : {QOR::GeometricFindGeometryTypePlane, QOR::GeometricFindGeometryTypeCylinder}) {
    for (int type = 0; type < QOR::GeometricFindRelationshipTypeMax; ++type) {
      if (type == QOR::GeometricFindRelationshipTypeOffset) continue;  // the first algorithm takes none
      bench::LookFor(part, surface, {QOR::GeometricFindRelationshipType(type)});
    }
  }
  // The head is 4 high and the shank rises 12 from it around (4, 4) with a radius of 2, so (6, 4,
  // 10) is halfway up the shank.
  part.Call(QOR::slot::AddSelectedReference, part.Call(QOR::slot::CreateReference, FaceAt(screw, {6, 4, 10}), first));
  return Drag(part, kSideways).TimeConfiguring();
}

// Subjects run in the order of their names and not in the order they are written here. Within one
// of them the rows are told apart by number when a new process goes on after a failure, so they
// must come in the same order each time.
const bench::Subject ribs("real parts: ribs", [] {
  bench::ReportTime("step of the top: 500 ribs with rounded feet / 5", TimeSteppingRibs, 500, 5, 500);
  bench::ReportTime("configure the top, find algorithm 2: 500 ribs / 5", TimeConfiguringRibs, 500, 5, 300);
});
const bench::Subject holes("real parts: holes", [] {
  bench::ReportTime("step of the top: 10,000 holes / 100", TimeSteppingTop, 10'000, 100, 200);
  bench::ReportTime("step of all faces: 10,000 holes / 100", TimeSteppingAll, 10'000, 100, 150);
  bench::ReportTime("step of a hole among equal ones: 10,000 / 100", TimeSteppingAmongEqual, 10'000, 100, 4);
  bench::ReportTime("configure a hole, finding its relations: 10,000 / 100", TimeConfiguringHole, 10'000, 100, 400);
  bench::ReportTime("clear that drag: 10,000 holes / 100", TimeClearingHole, 10'000, 100, 40);
  bench::ReportTime("find what relates to a hole, with offsets: 10,000 / 100", TimeFinding, 10'000, 100, 200);
});
const bench::Subject housings("real parts: housing", [] {
  // The sizes are pieces along one side, as the name of the row says.
  bench::ReportTime("step of a free-form top, round all about: 12 x 12 pieces / 3 x 3", TimeSteppingHousing, 12, 3,
                    150);
});
const bench::Subject placed("real parts: placed", [] {
  bench::ReportTime("configure a hole in one of 500 placed parts / 5", TimeConfiguringPlaced, 500, 5, 50);
  bench::ReportTime("offset a hole in one of 500 placed parts / 5", TimeOffsettingPlaced, 500, 5, 3);
  // The wanted time also sets how long a run may take: ten times 2 seconds here, while rows that
  // want less than a second get 10 seconds.
  bench::ReportTime("configure a top of a placed part, in one plane with 900 / 90", TimeConfiguringPlacedTop, 900, 90,
                    2000);
  bench::ReportTime("configure the end of a placed part with 2,000 bosses / 200", TimeConfiguringPlacedEnd, 2000, 200,
                    20);
  bench::ReportTime("name all faces of that / 200", TimeNamingPlacedFaces, 2000, 200, 90);
  // The sizes are bosses, with five faces each: 200 and 50 stand for the 1,000 and 250 faces in
  // the name.
  bench::ReportTime("configure a drag of a mated part of which 1,000 faces are named / 250",
                    TimeConfiguringNamed<QOR::ConfigureAlgorithm1>, 200, 50, 10);
  bench::ReportTime("the same with the second algorithm", TimeConfiguringNamed<QOR::ConfigureAlgorithm2>, 200, 50, 10);
  bench::ReportTime("step of two equal parts with 1,000 faces that lie flush / 250",
                    TimeSteppingFlush<QOR::ConfigureAlgorithm1>, 200, 50, 40);
  bench::ReportTime("the same with the second algorithm", TimeSteppingFlush<QOR::ConfigureAlgorithm2>, 200, 50, 40);
  bench::ReportTime("configure one of 100 equal screws / 10", TimeScrews<QOR::ConfigureAlgorithm1>, 100, 10, 40);
  bench::ReportTime("the same with the second algorithm", TimeScrews<QOR::ConfigureAlgorithm2>, 100, 10, 20);
});

}  // namespace
