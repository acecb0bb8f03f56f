// Staged operations that give faces a new surface: an offset, a replacement or a taper.

#include <algorithm>

#include "adaptors/kernel/BXUtils.h"
#include "configure/ConfigureConnectionArray.h"
#include "host/Result.h"
#include "interaction/Interaction.h"
#include "modelling/FaceChanger.h"
#include "modelling/KYMFaceChangeOperationData.h"
#include "modelling/operations/OperationKinds.h"
#include "modelling/options/CreateOffsetOptions.h"
#include "modelling/options/ReplaceOptions.h"
#include "modelling/options/TaperOptions.h"
#include "update/UpdateManager.h"

namespace VOVERAD019 {

// Turns staged offsets, replacements and tapers into operation data, face by face. Most records
// are created in store_, filled by a generator and handed to StoreFaceOperation, while
// replacements go to the SetupForReplace methods. Offsets of given entities are checked against
// bodies_ one at a time, whereas the other setups ask the operation for its data body by body. The
// answer false tells the caller that the setup has failed or that there was nothing to set up.
bool FaceChanger::SetupOffsetFacesOperation(const OffsetFacesOperation& operation) {
  using Type = OffsetFacesOperation::OffsetType;
  double distance = 0;
  operation.GetNewValue(distance);
  switch (operation.GetOffsetType()) {
    case Type::Values:
      // The first entity that fails ends the loop. Offsets stored before it stay stored, and the
      // later entities are not tried.
      return std::ranges::all_of(operation.GetEntities(),
                                 [&](int entity) { return StoreOffset(operation, entity, distance); });
    case Type::SheetMetalThickness:
      // The second face of a pair is the reference on which the offset of the first depends. Only
      // the first has to lie in the bodies.
      for (const auto& [face, reference] : operation.GetSide2FaceToSide1FacePairs()) {
        if (!IsInBodies(face)) continue;
        KYMFaceChangeOperationData* const offset = KYMFaceChangeOperationData::Create(store_);
        offset->GenerateDependentOffsetDataOperation(distance, operation.GetKYMOffsetOptions().alignment, reference,
                                                     KYMFaceChangeType::Offset);
        StoreFaceOperation(face, offset, true);
      }
      return true;
    default:
      // For a shell thickness only the faces of side 1 are offset here. UseOffsetConnection then
      // marks the connection of each such face as used.
      for (const int face : operation.GetOffsetType() == Type::ShellThickness ? operation.GetSide1Faces()
                                                                              : operation.GetAllOffsetFaces()) {
        StoreOffset(operation, face, distance);
        UseOffsetConnection(face, operation.GetKYMOffsetOptions().alignment);
      }
      return true;
  }
}

// An edge of a profile is offset by its swept face, towards the side that the user has pointed to.
bool FaceChanger::StoreOffset(const OffsetFacesOperation& operation, int entity, double distance) {
  int face = entity;
  if (!GetSweptEntity(entity, face)) return false;
  // GetSweptEntity begins with the entity itself, so a difference means that a profile edge was
  // given. A face given directly keeps the sign of its distance and needs no direction.
  if (face != entity) {
    const Dir* const direction = operation.GetOffsetDirection(entity);
    BXUtils& kernel = interaction_->GetBXUtils();
    if (!direction || !kernel.EntityIsFace(face)) return false;
    Vec middle;
    if (!kernel.EdgeGetMidPosition(entity, middle)) return false;
    const Dir normal = kernel.FaceGetNormalAtPlacedPosition(face, middle, Xform());
    // The normal is taken at the middle of the edge. If it points away from the wanted side, a
    // distance of 2 becomes -2, and a right angle counts as pointing away.
    if (DotProduct(normal, *direction) <= 0) distance = -distance;
  }
  // A face of another body is no failure, so the remaining entities are still handled. IsInBodies
  // also notes a lost entity, which SetupFromOperations looks at once the operation is through.
  if (!IsInBodies(face)) return true;
  const KYM_FACE_change_offset_o_s& options = operation.GetKYMOffsetOptions();
  KYMFaceChangeOperationData* const offset = KYMFaceChangeOperationData::Create(store_);
  s_GenerateOffsetData(*offset, &options, options.alignment, distance, otherFacesStep_);
  StoreFaceOperation(face, offset, true);
  return true;
}

// The operation itself says what becomes of the other side.
void FaceChanger::UseOffsetConnection(int face, int alignment) {
  // The connection is looked up by the profile edge if the face was swept from one, so the mapping
  // has to come first.
  if (updateManager_) updateManager_->MapToProfileEdgeIfEntityIsSweptFace(face);
  if (OffsetData* const connection = connections_->GetOffsetConnectionOfFace(face, alignment)) {
    connection->SetUsedInKYMPropagationFlag(true);
  }
}

// By surfaces at once, by sheets one after the other.
bool FaceChanger::SetupReplaceOperation(const ReplaceOperation& operation) {
  BXUtils& kernel = interaction_->GetBXUtils();
  for (const QORBody& body : bodies_) {
    std::vector<int> faces, surfaces;
    std::vector<bool> senses;
    std::map<QORBody, std::vector<int>> facesOfSheet;
    for (const auto& replacement : operation.GetFaceReplacementDataForBody(body)) {
      // The three lists run in parallel: face, surface and sense at one index belong together and
      // must be added together.
      if (kernel.EntityIsSurface(replacement.entity)) {
        faces.push_back(replacement.face);
        surfaces.push_back(replacement.entity);
        senses.push_back(replacement.isSameSense);
        continue;
      }
      // A sheet that is named outright goes before the body that owns the entity. Grouping by
      // sheet lets all its faces be replaced in one call.
      const QORBody sheet =
          replacement.sheet.IsNotNull() ? replacement.sheet : QORBody::QORBodyOfEntity(replacement.entity);
      if (sheet.IsSheetBody()) facesOfSheet[sheet].push_back(replacement.face);
    }
    if (!faces.empty()) SetupForReplaceSurfaces(faces, surfaces, senses, operation.GetOptions());
    for (const auto& [sheet, replaced] : facesOfSheet) SetupForReplaceWithBody(replaced, sheet.tag());
  }
  return true;
}

bool FaceChanger::SetupCreateOffsetOperation(const CreateOffsetOperation& operation) {
  std::vector<int> alignments;
  for (const QORBody& body : bodies_) {
    for (const auto& group : operation.GetOffsetsForBody(body)) {
      // One alignment is noted for each group over all bodies, even for a group without replaced
      // faces. The result therefore says whether there was any group at all.
      alignments.push_back(group.alignment);
      // Opposed ones are taken from the other side.
      const double distance = group.alignment == KYM::Alignment::Opposed ? -group.offset : group.offset;
      for (const int face : group.replacedFaces) {
        KYMFaceChangeOperationData* const offset = KYMFaceChangeOperationData::Create(store_);
        // Only the first base face serves as reference, so a group with replaced faces must have
        // at least one base face.
        offset->GenerateDependentOffsetDataOperation(distance, group.alignment, group.baseFaces.front(),
                                                     KYMFaceChangeType::Offset);
        StoreFaceOperation(face, offset, true);
      }
    }
  }
  CreateOffsetOptions* const options = operation.GetOptions();
  // Alignments that are already set are kept. The gathered ones only fill an empty list.
  if (options && options->GetSettings().alignments.empty()) options->SetAlignments(alignments);
  return !alignments.empty();
}

bool FaceChanger::SetupTaperOperation(const TaperOperation& operation) {
  KYM_FACE_change_taper_o_s options;
  // Without options from the operation, the default ones are used for every taper.
  if (operation.GetOptions()) operation.GetOptions()->SetUpKYMTaperOptions(options);
  bool hasTaper = false;
  for (const QORBody& body : bodies_) {
    for (const auto& [face, references, angle] : operation.GetTapersForBody(body)) {
      hasTaper = true;
      KYMFaceChangeOperationData* const taper = KYMFaceChangeOperationData::Create(store_);
      s_GenerateTaperData(*taper, operation.GetTaperDirection(), angle, references, &options);
      StoreFaceOperation(face, taper, true);
    }
  }
  return hasTaper;
}

}  // namespace VOVERAD019
