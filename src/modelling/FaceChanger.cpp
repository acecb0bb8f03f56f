/*
 * Prepares the connections for a face change and clears up what was made for it. One constructor
 * fills connections that the object owns, the other works on those of the caller. Chamfer labels
 * are set as they are added; the destructor unsets them, then deletes temporary bodies and unused
 * surfaces.
 */
#include "modelling/FaceChanger.h"

#include "adaptors/kernel/AnswerScope.h"
#include "adaptors/kernel/BXUtils.h"
#include "configure/ConfigureConnectionArray.h"
#include "features/chamfers/TemporaryChamferLabelData.h"
#include "host/Result.h"
#include "interaction/InteractionBase.h"

namespace VOVERAD019 {

// The bare pointer connections_ is taken from ownConnections_, so the owner must be declared
// before it in the class.
FaceChanger::FaceChanger(Interaction* interaction, const ReblendChainArray& reblends, const OffsetDataArray& offsets,
                         const ChamferChainArray& chamfers, const LaminarEdgeControlDataUnitArray& laminarEdges,
                         const CoincidentControlDataArray& coincidents, QOR::StepFaceType selectedFaces,
                         QOR::StepFaceType otherFaces)
    : interaction_(interaction),
      selectedFacesStep_(selectedFaces),
      otherFacesStep_(otherFaces),
      laminarEdgeControls_(laminarEdges),
      ownConnections_(std::make_unique<ConfigureConnectionArray>()),
      connections_(ownConnections_.get()) {
  connections_->SetValidateTags(true);
  connections_->CopyFrom(offsets, reblends, chamfers, coincidents);
}

// The caller's connections are altered and kept by pointer, so they must outlive this object.
// Solution changes stay null unless they are to be recorded.
FaceChanger::FaceChanger(Interaction* interaction, const std::set<QORBody>& bodies, bool recordsSolutionChanges,
                         SolutionChangeData* solutionChanges, ConfigureConnectionArray& connections,
                         const LaminarEdgeControlDataUnitArray& laminarEdges, QOR::StepFaceType selectedFaces,
                         QOR::StepFaceType otherFaces)
    : interaction_(interaction),
      bodies_(bodies),
      selectedFacesStep_(selectedFaces),
      otherFacesStep_(otherFaces),
      solutionChanges_(recordsSolutionChanges ? solutionChanges : nullptr),
      laminarEdgeControls_(laminarEdges),
      connections_(&connections) {
  connections_->ResetUsedInKYMPropagationFlags();
  connections_->SetValidateTags(true);
}

FaceChanger::~FaceChanger() {
  AnswerScope::TidyUp([this] {
    RemoveTemporaryChamferLabels();
    InteractionBase& interaction = *BaseOf(interaction_);
    BXUtils& kernel = interaction.GetBXUtils();
    for (const int body : temporaryBodies_) {
      if (kernel.EntityIsValid(body)) QORBody::FromTag(body).Delete(interaction.GetInterfaceVersion());
    }
    for (const int surface : madeSurfaces_) {
      // A surface that a face still uses has to stay.
      if (kernel.EntityIsValid(surface) && kernel.SurfaceGetFaces(surface).empty()) kernel.EntityDelete(surface);
    }
  });
}

void FaceChanger::AddTemporaryChamferLabel(const TemporaryChamferLabelData& label) {
  QOR::ResultType result = QOR::ResultTypeSuccess;
  // The label is stored first and set through the stored copy, since that same object has to unset
  // it later.
  chamferLabels_.emplace_back(label).SetChamferLabels(result);
}

void FaceChanger::RemoveTemporaryChamferLabels() {
  for (TemporaryChamferLabelData& label : chamferLabels_) {
    QOR::ResultType result = QOR::ResultTypeSuccess;
    label.UnsetChamferLabels(result);
  }
  // Emptying the list lets the destructor call this again without unsetting anything twice.
  chamferLabels_.clear();
}

}  // namespace VOVERAD019
