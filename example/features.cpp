// Asks what a part is made of that comes as bare faces: a plate with a counterbored hole and a round edge.

#include <cmath>
#include <cstdio>

#include "host/Features.h"
#include "host/Host.h"
#include "host/slots/Blend.h"
#include "host/slots/FeatureFind.h"
#include "host/slots/FeatureFindOptions.h"
#include "support/Turned.h"

using namespace QOR;

namespace {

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
  const int plate = MakeCounterbored();
  if (!RoundEdges(plate, {{100, 30, 20}}, 3)) return 1;

  Array<HoleFeatureData> holes;
  part.Call(slot::FindGeometricHoleFeatures, part.Call(slot::CreateFindGeometricHoleFeaturesOptions), Array<int>{plate},
            holes);
  for (const HoleFeatureData& hole : holes) Print(hole);

  Array<Array<BlendData>> chains;
  const Array<int> faces = {FaceAt(plate, {97 + 3 * std::sqrt(0.5), 30, 17 + 3 * std::sqrt(0.5)})};
  part.Call(slot::IdentifyBlends, faces, BlendIdentifyTypeBlends, 0, chains);
  for (const Array<BlendData>& chain : chains) {
    for (const BlendData& blend : chain) std::printf("a fillet of radius %g\n", blend.blendParameters[0]);
  }
}
