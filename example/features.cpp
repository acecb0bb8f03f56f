// Asks what a part is made of that comes as bare faces: an angle with a counterbored hole.

#include <cmath>
#include <cstdio>

#include "Bodies.h"
#include "host/Features.h"
#include "host/Host.h"
#include "host/slots/Blend.h"
#include "host/slots/FeatureFind.h"
#include "host/slots/FeatureFindOptions.h"

using namespace QOR;

namespace {

// A component of type End is a step, printed with its radius and depth. Every other type is
// printed as a straight piece.
void Print(const HoleFeatureData& hole) {
  std::printf("a hole from z = %g on\n", hole.origin.z);
  for (const HoleSignatureComponent& segment : hole.holeSignature.holeSignatureComponentArray) {
    const bool isStep = segment.type == HoleSignatureComponentTypeEnd;
    std::printf("  %s radius %g %s %g\n", isStep ? "a step to" : "straight,", segment.radius,
                isStep ? "at a depth of" : "down to", segment.depth);
  }
}

}  // namespace

int main() {
  Host host;
  InteractionHandle part = host.CreateInteraction();
  // The thickness lies to the right of the way: the level leg fills z = 0 to 20 and the upright
  // one x = 120 to 140.
  const int plate = MakeBentPlate({{0, 20}, {120, 20, 5}, {120, 80}}, 20);
  Drill(part, plate, 50, 30, 5);
  // The wider rod reaches from z = 14 to 21, one beyond the surface at 20, and leaves a
  // counterbore 6 deep with radius 8.
  Paste(part, plate, MakeRod({50, 30, 14}, 8, 7), PasteTypeSubtract);

  Array<HoleFeatureData> holes;
  part.Call(slot::FindGeometricHoleFeatures, part.Call(slot::CreateFindGeometricHoleFeaturesOptions), Array<int>{plate},
            holes);
  for (const HoleFeatureData& hole : holes) Print(hole);

  Array<Array<BlendData>> chains;
  // Both faces of the bend turn about x = 115, z = 25, with radius 5 inside and 5 + 20 = 25
  // outside. Going 45 degrees down and outwards meets their middles, at about (118.5, 21.5) and
  // (132.7, 7.3).
  const double inner = 5 * std::sqrt(0.5), outer = 25 * std::sqrt(0.5);
  const Array<int> faces = {FaceAt(plate, {115 + inner, 30, 25 - inner}), FaceAt(plate, {115 + outer, 30, 25 - outer})};
  part.Call(slot::IdentifyBlends, faces, BlendIdentifyTypeBlends, 0, chains);
  for (const Array<BlendData>& chain : chains) {
    for (const BlendData& blend : chain) std::printf("a fillet of radius %g\n", blend.blendParameters[0]);
  }
}
