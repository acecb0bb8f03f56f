// The host keeps a pocket in the middle of a plate: it takes the pocket out before the plate's end is dragged, and puts
// it back in the new middle.

#include <cstdio>

#include "Bodies.h"
#include "host/Array.h"
#include "host/Geometry.h"
#include "host/Host.h"
#include "host/slots/Body.h"
#include "host/slots/Callback.h"
#include "host/slots/CutPaste.h"
#include "host/slots/DeleteFaces.h"
#include "host/slots/Feature.h"
#include "host/slots/Geometry.h"
#include "host/slots/Object.h"
#include "host/slots/Operation.h"
#include "host/slots/Part.h"
#include "host/slots/Reference.h"
#include "host/slots/Selection.h"
#include "host/slots/Staging.h"
#include "host/slots/Stepping.h"

using namespace QOR;

namespace {

constexpr int kPocket = 7;  // the host's number for this kind of feature

// Callbacks are plain functions: what they work with waits here.
InteractionHandle* part = nullptr;
int endOfPlate = 0;  // a reference
int taken = 0;       // the instance of a copy of the pocket
double takenFrom = 0;

// The plate begins at x = 0, so its middle is at half the x of its end. The face is asked for its
// place on each call: before an edit this gives the old middle, after it the new one.
double GetMiddle() {
  PlaneData end;
  part->Call(slot::EntityGetPlaneData, part->Call(slot::ReferenceGetEntity, endOfPlate), &end);
  return end.position.x / 2;
}

// Finds the faces by their places, floor first and then the four sides, so the pocket has to be in
// the middle of the plate as it is now. The unders are the top it is cut into and the end that its
// middle depends on.
void NamePocket(int plate) {
  const double x = GetMiddle();
  const Array<int> faces{FaceAt(plate, {x, 30, 15}), FaceAt(plate, {x - 10, 30, 17}), FaceAt(plate, {x + 10, 30, 17}),
                         FaceAt(plate, {x, 25, 17}), FaceAt(plate, {x, 35, 17})};
  const Array<int> unders{FaceAt(plate, {1, 1, 20}), part->Call(slot::ReferenceGetEntity, endOfPlate)};
  Array<int> labels{1, 2, 3, 4, 5};
  const int options = part->Call(slot::CreateMakeFeatureOptions);
  part->Call(slot::MakeFeatureOptionsSetType, options, FeatureTypeComplex);
  part->Call(slot::MakeFeatureOptionsSetUnders, options, unders, Array<int>{1, 2}, 2);
  part->Call(slot::MakeFeature, faces, labels, 5, kPocket, options);
}

// The order matters: the faces are read before the feature that lists them is deleted, and copied
// before they are deleted from the plate. The old middle is noted while the end still stands
// there.
FeatureProcedureCallbackStatus TakeOut(int, int feature, int, int, int, int) {
  Array<int> faces, labels;
  part->Call(slot::FeatureGetTopols, feature, faces, labels);
  part->Call(slot::FeatureDelete, feature);  // else the copy is one, too
  taken = part->Call(slot::Copy, faces, 0, part->Call(slot::CreateCopyOptions));
  takenFrom = GetMiddle();
  part->Call(slot::DeleteFaces, faces, part->Call(slot::CreateDeleteFacesOptions));
  return FeatureProcedureCallbackStatus(part->Result());
}

FeatureProcedureCallbackStatus PutBack(int, int, int plate, int, int) {
  Double4x4 placement;
  // From a length of 100 to 110 the middle goes from 50 to 55, so the copy is shifted by 5 along
  // x.
  placement.m[0][3] = GetMiddle() - takenFrom;
  part->Call(slot::InstanceSetTransform, taken, placement);
  const int target = part->Call(slot::CreateInstance, plate, Double4x4());
  part->Call(slot::PasteBody, taken, target, part->Call(slot::CreatePasteOptions));
  if (part->Result() == ResultTypeSuccess) NamePocket(plate);
  // Taken here, so that a failed paste or naming is reported and not the outcome of the clean-up
  // below.
  const ResultType result = part->Result();
  const int tool = part->Call(slot::InstanceGetBody, taken);
  part->Call(slot::DestroyObject, taken);
  part->Call(slot::DeleteBody, tool, 0);
  return FeatureProcedureCallbackStatus(result);
}

}  // namespace

int main() {
  Host host;
  InteractionHandle interaction = host.CreateInteraction();
  part = &interaction;
  const int plate = MakeBlock();
  Paste(interaction, plate, MakeBox({50, 30, 20}, 20, 10, 10), PasteTypeSubtract);
  endOfPlate = part->Call(slot::CreateReference, FaceAt(plate, {100, 30, 10}), 0);
  NamePocket(plate);
  part->Call(slot::SetComplexProceduralFeatureCallbacks, TakeOut, PutBack, nullptr, nullptr);

  // The drag starts at x = 100, where the end is, so the x of each step is the length of the
  // plate. Steps count from this start and not from the last one: 90 after 130 makes the plate
  // shorter than at first.
  const double start[] = {100, 0, 0}, along[] = {1, 0, 0};
  part->Call(slot::AddSelectedReference, endOfPlate);
  part->Call(slot::OperationSetDragLinear, start, along, start);
  part->Call(slot::OperationConfigure);
  part->Call(slot::OperationStart);
  for (const double length : {110.0, 130.0, 90.0}) {
    const double end[] = {length, 0, 0};
    part->Call(slot::OperationStepDragLinear, end);
    part->Call(slot::OperationUpdate);
    // For 110 the short sides have to be at x = 45 and 65.
    const bool isInMiddle = FaceAt(plate, {length / 2 - 10, 30, 17}) && FaceAt(plate, {length / 2 + 10, 30, 17});
    std::printf("a plate %3g long: volume %g, the pocket %s\n", length, Volume(plate),
                isInMiddle ? "is in the middle" : "has gone");
  }
  part->Call(slot::OperationEnd);
}
