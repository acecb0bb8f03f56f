/*
 * Makes the operations that a chamfer needs when faces change: for the chamfer face itself a blend
 * with the cross section of a chamfer, and for the partner of an offset chamfer a dependent
 * offset. The operations for an edited and for a dependent chamfer differ only in their type and
 * share one method. The offset is put into a propagation instead, along with the group that ties
 * the two faces.
 */
#include "adaptors/kernel/BXUtils.h"
#include "configure/ConfigureConnection.h"
#include "features/chamfers/ChamferDataUnit.h"
#include "features/chamfers/KYMChamferStructs.h"
#include "modelling/FaceChanger.h"
#include "modelling/KYMFaceChangeOperationData.h"

namespace VOVERAD019 {

KYMFaceChangeOperationData* KYMFaceChangeOperationData::CreateChamferOperation(FaceChanger& changer, bool withSizes,
                                                                               const ChamferDataUnit* chamfer,
                                                                               KYMFaceChangeType type) {
  KYMFaceChangeOperationData* const operation = Create(changer.GetOperationDataManager());
  operation->type = type;
  FaceBlend& change = operation->change.emplace<FaceBlend>();
  change.options.form = KYM::CrossSection::Chamfer;
  // Without data the operation is still returned, with nothing set but its type and form.
  if (!chamfer) return operation;
  // Replaces all the options, including the form set above, by those made from the chamfer.
  if (withSizes) change.SetOptions(KYMChamferChange(*chamfer).GetOptions());
  if (chamfer->labelData) changer.AddTemporaryChamferLabel(*chamfer->labelData);
  return operation;
}

KYMFaceChangeOperationData* KYMFaceChangeOperationData::CreateChamferEditOperation(FaceChanger& changer, bool withSizes,
                                                                                   const ChamferDataUnit* chamfer) {
  return CreateChamferOperation(changer, withSizes, chamfer, KYMFaceChangeType::ChamferEdit);
}

KYMFaceChangeOperationData* KYMFaceChangeOperationData::CreateDependentChamferOperation(
    FaceChanger& changer, bool withSizes, const ChamferDataUnit* chamfer) {
  return CreateChamferOperation(changer, withSizes, chamfer, KYMFaceChangeType::DependentChamfer);
}

void KYMFaceChangeOperationData::CreateDependentOffsetChamferOperation(const ChamferDataUnit& chamfer,
                                                                       FaceChangePropagation& propagation) {
  const int face = chamfer.chamferEntity;
  const int partner = chamfer.offsetPartnerEntity;
  // Only the second configuration with a known partner leads to an offset. In all other cases the
  // propagation stays as it was.
  if (chamfer.offsetConfiguration != ChamferDataUnit::OffsetConfiguration::Second || !partner ||
      chamfer.offsetPartner.empty()) {
    return;
  }
  BXUtils kernel;
  const Dir normal = kernel.FaceGetPlaneNormal(face);
  const bool isAligned = AreDirsEqual(normal, kernel.FaceGetPlaneNormal(partner));
  // Measured from the chamfer to its partner along the chamfer's normal, which takes both faces to
  // be planar.
  const double distance = DotProduct(kernel.FaceGetPlanePosition(partner) - kernel.FaceGetPlanePosition(face), normal);

  // With a partner 3 further along the normal, an aligned one is passed as 3 and an opposed one as
  // -3. GenerateDependentOffsetDataOperation negates the opposed one again, so 3 is stored for
  // both.
  propagation.Add(partner).GenerateDependentOffsetDataOperation(
      isAligned ? distance : -distance, isAligned ? KYM::Alignment::Aligned : KYM::Alignment::Opposed, face,
      KYMFaceChangeType::Offset);
  propagation.dependentFaces.AddFaceGroupMember(face, partner);
}

}  // namespace VOVERAD019
