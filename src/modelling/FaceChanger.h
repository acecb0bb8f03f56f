#pragma once

#include <map>
#include <set>
#include <vector>

#include "adaptors/kernel/QORBody.h"
#include "host/Names.h"

namespace VOVERAD019 {

class BlendDataUnit;
class ChamferChainArray;
class ChamferDataUnit;
class CoincidentControlDataArray;
class ConfigureConnectionArray;
class EditChamfersOptions;
class GeometryChangeForUpdate;
class Interaction;
class LaminarEdgeControlDataUnitArray;
class OffsetDataArray;
class OperationsManager;
class ReblendChainArray;
class SolutionChangeData;
class UpdateManager;

// One change of faces: it is told what each face does, works out what follows, and changes the model.
class FaceChanger {
 public:
  FaceChanger(Interaction* interaction, const ReblendChainArray& reblends, const OffsetDataArray& offsets,
              const ChamferChainArray& chamfers, const LaminarEdgeControlDataUnitArray& laminarEdges,
              const CoincidentControlDataArray& coincidents, QOR::StepFaceType selectedFaces,
              QOR::StepFaceType otherFaces);

  // For the update of a staged edit. The connections are what its configure has found.
  FaceChanger(Interaction* interaction, const std::set<QORBody>& bodies, bool recordsSolutionChanges,
              SolutionChangeData* solutionChanges, ConfigureConnectionArray& connections,
              const LaminarEdgeControlDataUnitArray& laminarEdges, QOR::StepFaceType selectedFaces,
              QOR::StepFaceType otherFaces);
  ~FaceChanger();

  // False when the changes do not go together. Faces that follow by connections are added to the dependent ones.
  bool Setup(const std::map<int, GeometryChangeForUpdate>& changes, OperationsManager* operations,
             UpdateManager* updateManager, std::map<int, GeometryChangeForUpdate>* dependentChanges);
  std::vector<int> GetFacesToChange() const;
  void SetupForBlends(const std::vector<BlendDataUnit>& blends);
  void SetupForChamferChains(const std::vector<std::vector<ChamferDataUnit>>& chains,
                             const EditChamfersOptions& options);
  void UseAllLaminarEdgeControls();
  int ChangeFaces();  // answers 0 or an error
};

}  // namespace VOVERAD019
