#pragma once

#include <vector>

#include "host/Names.h"

namespace VOVERAD019 {

class BlendDataUnit;
class ChamferChainArray;
class ChamferDataUnit;
class CoincidentControlDataArray;
class EditChamfersOptions;
class Interaction;
class LaminarEdgeControlDataUnitArray;
class OffsetDataArray;
class ReblendChainArray;

// One change of faces: it is told what each face does, works out what follows, and changes the model.
class FaceChanger {
 public:
  FaceChanger(Interaction* interaction, const ReblendChainArray& reblends, const OffsetDataArray& offsets,
              const ChamferChainArray& chamfers, const LaminarEdgeControlDataUnitArray& laminarEdges,
              const CoincidentControlDataArray& coincidents, QOR::StepFaceType selectedFaces,
              QOR::StepFaceType otherFaces);

  void SetupForBlends(const std::vector<BlendDataUnit>& blends);
  void SetupForChamferChains(const std::vector<std::vector<ChamferDataUnit>>& chains,
                             const EditChamfersOptions& options);
  void UseAllLaminarEdgeControls();
  int ChangeFaces();  // answers 0 or an error
};

}  // namespace VOVERAD019
