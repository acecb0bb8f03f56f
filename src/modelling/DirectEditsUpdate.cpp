// Edits that run as an operation of their own, staged beside those of the host.

#include <algorithm>
#include <cmath>

#include "geometry/Tolerances.h"
#include "host/Enums.h"
#include "host/Operations.h"
#include "host/Result.h"
#include "interaction/Interaction.h"
#include "modelling/DirectEdits.h"
#include "modelling/operations/OperationsManager.h"
#include "modelling/operations/SelectionChecks.h"

namespace VOVERAD019 {
namespace {

// Writes result only on failure, so callers must have set it to success beforehand. Any status
// other than a changed model counts as failure, but the status itself is still returned.
QOR::UpdateStatus Run(Interaction* interaction, OperationsManager& operations, QOR::ResultType& result) {
  const QOR::UpdateStatus status = interaction->Update(&operations);
  if (status != QOR::UpdateStatusModelChanged) result = QOR::ResultTypeFailed;
  return status;
}

}  // namespace

QOR::UpdateStatus ChangeBlendRadius(Interaction* interaction, const std::vector<int>& blends, double radius,
                                    QOR::ResultType& result) {
  result = blends.empty() ? QOR::ResultTypeNotFound : CheckBlendRadiusFaces(*interaction, blends);
  // Written as a negated comparison so that NaN, which is greater than nothing, is refused too.
  // Infinity passes the comparison and needs the second test.
  if (!result && !(radius > LinearTolerance && std::isfinite(radius))) result = QOR::ResultTypeFailed;
  // The empty status says nothing of the reason, so callers have to read result.
  if (result) return {};
  OperationsManager operations(interaction);
  operations.CreateBlendRadiusOperation(blends, &radius);
  return Run(interaction, operations, result);
}

QOR::UpdateStatus DoOffsetFaces(Interaction* interaction, const std::vector<int>& faces,
                                const std::vector<double>& offsets, OffsetFacesOptions* options,
                                QOR::ResultType& result) {
  result = ValidateOffsetFaces(*interaction, faces);
  if (result) return {};
  // The operation takes a single value, so all offsets must equal the first within tolerance: {2,
  // 2} passes, {2, 3} does not. The test for emptiness protects front() further down.
  if (offsets.empty() ||
      !std::ranges::all_of(offsets, [&](double offset) { return IsEqualLinear(offset, offsets.front()); })) {
    result = QOR::ResultTypeNotFound;
    return {};
  }
  OperationsManager operations(interaction);
  operations.CreateOffsetFacesOperation(faces, options, int(OffsetFacesOperation::OffsetType::Values), true);
  operations.SetNewValueOfLastOperation(offsets.front());
  return Run(interaction, operations, result);
}

QOR::UpdateStatus ChangeOffsetFacesThickness(Interaction* interaction, const std::vector<int>& given, double thickness,
                                             bool isSymmetric, QOR::ResultType& result) {
  result = ValidateOffsetFaces(*interaction, given);
  if (result) return {};
  // Works on the walls among the given faces, so fewer faces may be changed than were passed in.
  const std::vector<int> faces = GetWallsAmong(*interaction, given);
  double change = 0;
  // Yields the kind of offset for the operation and, through change, how far the thickness is from
  // the wanted one.
  const auto type = CalculateShellThicknessOffsetType(*interaction, faces, isSymmetric, thickness, &change, result);
  if (result) return {};
  // A wall that already has the wanted thickness is reported as changed, with result still at
  // success, and no operation is run.
  if (std::abs(change) <= LinearTolerance) return QOR::UpdateStatusModelChanged;
  OperationsManager operations(interaction);
  operations.CreateOffsetFacesOperation(faces, nullptr, int(type), true);
  // Takes the wanted thickness itself and not the change, which served only for the test above. A
  // refused value ends the call before the update.
  result = operations.SetNewValueOfLastOperation(thickness);
  if (result) return {};
  return Run(interaction, operations, result);
}

}  // namespace VOVERAD019
