#include "modelling/operations/PreviewConfigureOperation.h"

#include "host/Enums.h"
#include "host/Result.h"
#include "interaction/Interaction.h"

namespace VOVERAD019 {

PreviewConfigureOperation::PreviewConfigureOperation(Interaction* interaction, const RefDefPair& seed)
    : Operation(interaction), seed_(seed) {}

QOR::OperationType PreviewConfigureOperation::GetType() const { return QOR::OperationTypePreviewConfigure; }

// In a plane an edge would have to be pulled by its points alone, which the dimension system does not offer.
bool PreviewConfigureOperation::AddLateSolverData(Solver&) {
  return interaction_->GetProfileSolverType() != QOR::ProfileSolverType2D;
}

bool PreviewConfigureOperation::GetSolveParameters(bool&, DimSysTransformData&, bool&, bool&) { return false; }

QOR::ResultType PreviewConfigureOperation::StepDragLinear(const Vec&) { return QOR::ResultTypeSuccess; }

void PreviewConfigureOperation::GetSeedData(RefDefPairs& seeds) { seeds.push_back(seed_); }

}  // namespace VOVERAD019
