// Edits cost what they change, not what the body has.

#include <cmath>

#include "Bench.h"
#include "host/Array.h"
#include "host/Enums.h"
#include "host/Features.h"
#include "host/Geometry.h"
#include "host/Host.h"
#include "host/slots/Chamfer.h"
#include "host/slots/CutPaste.h"
#include "host/slots/DeleteFaces.h"
#include "host/slots/FindOptions.h"
#include "host/slots/Mark.h"
#include "host/slots/Offset.h"
#include "host/slots/Operation.h"
#include "host/slots/Part.h"
#include "host/slots/Reference.h"
#include "host/slots/Selection.h"
#include "host/slots/Staging.h"
#include "host/slots/Stepping.h"
#include "kernel/bx.h"
#include "support/Kernel.h"

namespace {

using QOR::Array;

// The body stays the same from run to run apart from the length, so the growth shows whether the
// holes, which do not change, are gone through as well.
double TimeLaying(int holes) {
  const KernelSession session;
  QOR::Host host;
  QOR::InteractionHandle part = host.CreateInteraction();
  const int plate = MakePerforatedPlate(holes);
  // The plate reaches from 0 to 1000 along x, and each of the two sides is found by a point on it.
  const Array<Array<int>> side = {{FaceAt(plate, {1000, 500, 5})}}, opposite = {{FaceAt(plate, {0, 500, 5})}};
  const int options = part.Call(QOR::slot::CreateCreateOffsetOptions);
  double length = 1000;
  return bench::Seconds([&] {
    // Longer by 1 each time, 1001 and then 1002, so that every run has something to move.
    length += 1;
    part.Call(QOR::slot::CreateOffset, side, opposite, Array<double>{-length}, options);
  });
}

// The face has to exist already, so the caller opens the session and keeps it until this returns.
// Selecting, configuring and starting are done once; only the steps are measured.
double TimeStepping(int face) {
  QOR::Host host;
  QOR::InteractionHandle part = host.CreateInteraction();
  part.Call(QOR::slot::AddSelectedReference, part.Call(QOR::slot::CreateReference, face, 0));
  double place[] = {0, 0, 0};
  const double way[] = {1, 0, 0};
  part.Call(QOR::slot::OperationSetDragLinear, place, way, place);
  part.Call(QOR::slot::OperationConfigure);
  part.Call(QOR::slot::OperationStart);
  return bench::Seconds([&] {
    // The place is where the drag has got to, not how far it goes in this step: 0.1, then 0.2. A
    // place that stayed the same would leave the model unchanged and end the program below.
    place[0] += 0.1;
    part.Call(QOR::slot::OperationStepDragLinear, place);
    if (part.Call(QOR::slot::OperationUpdate) != QOR::UpdateStatusModelChanged) std::abort();
  });
}

double TimeDraggingSide(int holes) {
  const KernelSession session;
  return TimeStepping(FaceAt(MakePerforatedPlate(holes), {1000, 500, 5}));
}

// Behind the plate's own sides.
Array<int> Holes(int plate) {
  // The kernel allocates the array, so the ids are copied before it is freed.
  int count = 0, *faces = nullptr;
  BX_BODY_ask_faces(plate, &count, &faces);
  Array<int> holes;
  for (int i = 6; i < count; ++i) holes.Add(faces[i]);
  BX_MEMORY_free(faces);
  return holes;
}

// Needs a plate with at least one hole.
int FirstHole(int plate) { return Holes(plate)[0]; }

double TimeDraggingHole(int holes) {
  const KernelSession session;
  return TimeStepping(FirstHole(MakePerforatedPlate(holes)));
}

double TimeOffsettingHole(int holes) {
  const KernelSession session;
  QOR::Host host;
  QOR::InteractionHandle part = host.CreateInteraction();
  const Array<int> wall = {FirstHole(MakePerforatedPlate(holes))};
  double offset = 0.1;
  return bench::Seconds([&] {
    // The sign changes with each run, so the hole is back at its size after every second one and
    // does not grow or close however many runs there are.
    offset = -offset;
    part.Call(QOR::slot::OffsetFaces, wall, Array<double>{offset}, 0);
    if (part.Result() != QOR::ResultTypeSuccess) std::abort();
  });
}

// From staging to the end.
double TimeOffsettingAllHoles(int holes) {
  const KernelSession session;
  QOR::Host host;
  QOR::InteractionHandle part = host.CreateInteraction();
  const Array<int> walls = Holes(MakePerforatedPlate(holes));
  Array<double> offset = {0.1};
  // Each run goes through a whole operation, and clearing it at the end lets the next one begin
  // anew. The offset changes its sign, 0.1 and then -0.1, so that the walls go to and fro between
  // two sizes.
  return bench::Seconds(
      [&] {
        part.Call(QOR::slot::OperationSetDragOffsetValues, walls, 0);
        part.Call(QOR::slot::OperationConfigure);
        part.Call(QOR::slot::OperationStart);
        part.Call(QOR::slot::OperationStepDragOffsetValues, offset);
        if (part.Call(QOR::slot::OperationUpdate) != QOR::UpdateStatusModelChanged) std::abort();
        part.Call(QOR::slot::OperationEnd);
        part.Call(QOR::slot::OperationClear);
        offset[0] = -offset[0];
      },
      3);
}

// The first hole goes and comes back.
double TimeDeleting(int holes) {
  const KernelSession session;
  QOR::Host host;
  QOR::InteractionHandle part = host.CreateInteraction();
  const int plate = MakePerforatedPlate(holes);
  // The middle of the first cell of the grid, which is 1000 / side wide: 10,000 holes give a side
  // of 100 and a middle of 5, 10 holes give 4 and 125. The point 2 beside it is on the wall of the
  // hole.
  const double middle = 500 / std::ceil(std::sqrt(holes));
  const Array<int> wall = {FaceAt(plate, {middle + 2, middle, 5})};
  const int options = part.Call(QOR::slot::CreateDeleteFacesOptions);
  // The mark is set before the first deletion, so rolling back to it restores the hole and each
  // run deletes the same face. The time covers both.
  const int mark = part.Call(QOR::slot::CreateMark);
  return bench::Seconds([&] {
    part.Call(QOR::slot::DeleteFaces, wall, options);
    if (part.Result() != QOR::ResultTypeSuccess) std::abort();
    part.Call(QOR::slot::RollToMark, mark);
  });
}

// One more in the corner, which goes again. The others have mouths.
double TimeDrilling(int holes) {
  const KernelSession session;
  QOR::Host host;
  QOR::InteractionHandle part = host.CreateInteraction();
  QOR::Double4x4 place;
  // Rounds down, so the rows fill the plate exactly only for square numbers, as the sizes of the
  // rows are: 1,600 gives 40 and a plate of 800 by 800.
  const int side = static_cast<int>(std::sqrt(holes));
  PlateShape shape{.x = 20.0 * side, .y = 20.0 * side, .z = 10};
  for (int i = 0; i < holes; ++i)
    shape.holes.push_back({.x = 20.0 * (i % side) + 10, .y = 20.0 * (i / side) + 10, .radius = 3, .chamfer = 1});
  const int plate = part.Call(QOR::slot::CreateInstance, MakePlate(shape), place);
  // The drill stands at 1.5, 1.5 and reaches from -5 to 15, through the plate and out on both
  // sides. The nearest hole has its axis at 10, 10 and a mouth of radius 4, so the two do not
  // meet.
  place.m[0][3] = place.m[1][3] = 1.5, place.m[2][3] = -5;
  const int drill = part.Call(QOR::slot::CreateInstance, MakeCylinder(1, 20), place);
  const int options = part.Call(QOR::slot::CreatePasteOptions);
  part.Call(QOR::slot::PasteOptionsSetPasteType, options, QOR::PasteTypeSubtract);
  // Set after both instances are made, so that rolling back brings the drill back as well as the
  // plate.
  const int mark = part.Call(QOR::slot::CreateMark);
  return bench::Seconds([&] {
    part.Call(QOR::slot::PasteBody, drill, plate, options);
    if (part.Result() != QOR::ResultTypeSuccess) std::abort();
    part.Call(QOR::slot::RollToMark, mark);
  });
}

// Of the mouth of one hole, while the others have mouths, too, and chamfers are looked for.
double TimeEditingChamfer(int holes) {
  const KernelSession session;
  QOR::Host host;
  QOR::InteractionHandle part = host.CreateInteraction();
  // Switched on before the edit, so that its time includes looking for chamfers among all the
  // other mouths.
  part.Call(QOR::slot::SetFindGeometricChamfers, true);
  const int side = static_cast<int>(std::sqrt(holes));
  PlateShape shape{.x = 20.0 * side, .y = 20.0 * side, .z = 10};
  for (int i = 0; i < holes; ++i)
    shape.holes.push_back({.x = 20.0 * (i % side) + 10, .y = 20.0 * (i / side) + 10, .radius = 3, .chamfer = 1});
  // The mouth widens from radius 3 at height 9 to 4 at height 10. Half way up, at 9.5, it has 3.5,
  // which puts the point at x = 10 + 3.5.
  QOR::Array<int> mouth = {FaceAt(MakePlate(shape), {13.5, 10, 9.5})};
  const int options = part.Call(QOR::slot::CreateIdentifyChamfersOptions);
  part.Call(QOR::slot::IdentifyChamfersOptionsSetIdentifyUnlabelledChamfers, options, true);
  QOR::Array<QOR::Array<QOR::ChamferData>> chains;
  part.Call(QOR::slot::IdentifyChamfers, mouth, QOR::ChamferIdentifyTypeOwn, options, chains);
  // Identifying is done once. The new size of 1.5 instead of 1 is written into its answer, which
  // every run then passes on.
  for (QOR::Array<QOR::ChamferData>& chain : chains)
    for (QOR::ChamferData& chamfer : chain) chamfer.params = {1.5, 1.5};
  const int edit = part.Call(QOR::slot::CreateEditChamfersOptions), mark = part.Call(QOR::slot::CreateMark);
  return bench::Seconds([&] {
    part.Call(QOR::slot::EditChamfers, chains, edit);
    // Exactly one chain is expected for the one face; with none, the edit would have nothing to do
    // and the time would mean nothing.
    if (chains.GetSize() != 1 || part.Result() != QOR::ResultTypeSuccess) std::abort();
    part.Call(QOR::slot::RollToMark, mark);
  });
}

// Of the tops between slots that divide one labelled chamfer.
double TimeOffsettingDivided(int slots) {
  const KernelSession session;
  QOR::Host host;
  QOR::InteractionHandle part = host.CreateInteraction();
  // The sloping side from 100, 17 to 97, 20 is the chamfer, 3 by 3. The bar is 10 long for each
  // slot.
  const int bar = MakeProfile({{0, 0}, {100, 0}, {100, 17}, {97, 20}, {0, 20}}, 10.0 * slots);
  QOR::ChamferData chamfer;
  // The middle of the slope, with y = 1 to stay in the part before the first slot. The two faces
  // beside it are the top at height 20 and the side at x = 100.
  chamfer.chamferFace = FaceAt(bar, {98.5, 1, 18.5});
  chamfer.unders = {{FaceAt(bar, {50, 1, 20})}, {FaceAt(bar, {100, 1, 5})}};
  chamfer.params = {3, 3};
  chamfer.orientations = {QOR::ChamferOrientationTypeSecond, QOR::ChamferOrientationTypeSecond};
  chamfer.chamferType = QOR::ChamferTypeEdgeOffset;
  part.Call(QOR::slot::MakeChamfer, chamfer);

  // Its teeth stand across the bar.
  std::vector<std::array<double, 2>> comb = {{10.0 * slots, 30}, {0, 30}};
  // Each tooth is 4 wide and followed by a gap of 6: the first reaches from 3 to 7, the next from
  // 13 to 17. They go down to height 10, half the height of the bar and well below the chamfer,
  // which is therefore cut through.
  for (int i = 0; i < slots; ++i) {
    const double from = 10.0 * i + 3, to = from + 4;
    comb.insert(comb.end(), {{from, 25}, {from, 10}, {to, 10}, {to, 25}});
  }
  QOR::Double4x4 place;
  const int plate = part.Call(QOR::slot::CreateInstance, bar, place);
  // A quarter turn about z: x becomes 150 - y, and y becomes x. The teeth then follow each other
  // along the bar, and the depth of 200 reaches from 150 to -50, beyond both sides of the bar.
  place.m[0][0] = place.m[1][1] = 0, place.m[0][1] = -1, place.m[1][0] = 1, place.m[0][3] = 150;
  const int tool = part.Call(QOR::slot::CreateInstance, MakeProfile(comb, 200), place);
  const int options = part.Call(QOR::slot::CreatePasteOptions);
  part.Call(QOR::slot::PasteOptionsSetPasteType, options, QOR::PasteTypeSubtract);
  part.Call(QOR::slot::PasteBody, tool, plate, options);
  if (part.Result() != QOR::ResultTypeSuccess) std::abort();

  Array<int> tops;
  // A point 1 behind each multiple of 10 lies between two slots: 11 is between 7 and 13. This
  // takes one top for each slot, from the one before the first slot on.
  for (int i = 0; i < slots; ++i) tops.Add(FaceAt(bar, {50, 10.0 * i + 1, 20}));
  const Array<double> up{0.2};
  const int offset = part.Call(QOR::slot::CreateOffsetFacesOptions), mark = part.Call(QOR::slot::CreateMark);
  // All tops go up by 0.2 in one call, and the pieces of the chamfer beside them are affected
  // together. Rolling back gives each run the same bar.
  return bench::Seconds([&] {
    if (part.Call(QOR::slot::OffsetFaces, tops, up, offset) != QOR::UpdateStatusModelChanged) std::abort();
    part.Call(QOR::slot::RollToMark, mark);
  });
}

// The last number of a row is a factor for ReportGrowth and milliseconds for ReportTime. A factor
// of 3 for 10,000 holes against 10 leaves no room for work on every hole, while offsetting all
// holes has to touch each and is given a time instead.
const bench::Subject subject("edits", [] {
  bench::ReportGrowth("laying a side at a distance: 10,000 holes / 10", TimeLaying, 10'000, 10, 3);
  bench::ReportGrowth("a step of a side: 10,000 holes / 10", TimeDraggingSide, 10'000, 10, 2);
  bench::ReportGrowth("a step of a hole: 10,000 holes / 10", TimeDraggingHole, 10'000, 10, 3);
  bench::ReportGrowth("offsetting a hole: 10,000 holes / 10", TimeOffsettingHole, 10'000, 10, 3);
  bench::ReportTime("offsetting all holes: 2,000 / 500", TimeOffsettingAllHoles, 2'000, 500, 200);
  bench::ReportGrowth("deleting a hole: 10,000 holes / 10", TimeDeleting, 10'000, 10, 3);
  bench::ReportGrowth("another size for a chamfer: 2,500 holes / 25", TimeEditingChamfer, 2'500, 25, 3);
  bench::ReportTime("drilling a hole: 1,600 holes / 400", TimeDrilling, 1'600, 400, 80);
  bench::ReportTime("offsetting the tops of a chamfer in pieces: 180 / 45", TimeOffsettingDivided, 180, 45, 80);
});

}  // namespace
