// Faces that the host replaces or tapers without staging it.

#include <algorithm>
#include <cmath>

#include "adaptors/kernel/BXUtils.h"
#include "configure/CoincidentControlData.h"
#include "configure/OffsetDataArray.h"
#include "configure/ReblendChainArray.h"
#include "features/LaminarEdgeControlDataUnit.h"
#include "features/chamfers/ChamferChainArray.h"
#include "host/Result.h"
#include "interaction/Interaction.h"
#include "interaction/Reference.h"
#include "modelling/DirectEdits.h"
#include "modelling/FaceChanger.h"
#include "modelling/PatchFaces.h"
#include "modelling/operations/SelectionChecks.h"
#include "modelling/options/ReplaceOptions.h"
#include "modelling/options/TaperOptions.h"
#include "relations/EquivalenceClass.h"
#include "relations/MeasuredEnds.h"
#include "relations/Relation.h"

namespace VOVERAD019 {
namespace {

// What follows the faces: blends that are made again, and the other sides of walls.
struct Followers {
  ReblendChainArray reblends;
  OffsetDataArray offsets;
  // Filled only by FindThemselves. The constructor leaves it empty.
  ChamferChainArray chamfers;

  // Serves the settings of both replacing and tapering, which must each have reblendFaces,
  // rechamferFaces and maintainShell.
  template <class Settings>
  Followers(Interaction* interaction, const std::vector<int>& faces, const Settings& settings) {
    reblends.FindAndAddReblendChainData(interaction->GetInterfaceVersion(), settings.reblendFaces);
    // Without the wish to keep the shell no walls are gathered, and offsets stays empty.
    if (!settings.maintainShell) return;
    offsets.FindAndAddOffsetData(interaction, settings.reblendFaces);
    offsets.FindAndAddOffsetData(interaction, settings.rechamferFaces);
    offsets.FindAndAddOffsetData(interaction, faces);
  }

  // All that hangs on the faces, for a host that names nothing. Walls whose sides are both given keep no distance.
  QOR::ResultType FindThemselves(Interaction* interaction, const std::vector<int>& faces) {
    // Collected apart from offsets, so that each find can be weighed before it is added, while
    // blends and chamfers go straight into the members.
    OffsetDataArray met;
    LaminarEdgeControlDataUnitArray laminarEdges;
    CoincidentControlDataArray coincidents;
    const std::set<int> given(faces.begin(), faces.end());
    const QOR::ResultType result = interaction->FindAllDependentDataRecursivelyFromFaces(
        interaction->GetInterfaceVersion(), interaction->GetModellingTolerance(),
        interaction->GetIncludeMutuallyDependentBlends(), given, reblends, met, chamfers, laminarEdges, coincidents);
    const auto isSettled = [&](int face) { return given.contains(face) || offsets.ContainsFace(face); };
    // An offset is left out as soon as one of its faces is given or already covered. With face 10
    // given, an offset between 10 and 20 is skipped and one between 30 and 40 is added. Because
    // offsets grows during the loop, the order of the finds matters.
    for (const OffsetData& offset : met.GetOffsetDataArray()) {
      if (std::ranges::none_of(offset.GetAllFaces(), isSettled)) offsets.AddOffsetData(offset, nullptr);
    }
    return result;
  }
};

// What relations and classes say of faces that get another kind of surface. What cannot hold any more lets go of them,
// or it would refuse every edit to come.
class TiesOfFaces {
 public:
  // Must be built before the faces change, since it notes the kind of surface each reference has
  // now. Faces without references leave no entry.
  TiesOfFaces(Interaction& interaction, const std::vector<int>& faces) : interaction_(interaction) {
    for (const int face : faces) {
      const EntityClass kind = BXUtils().EntityGetGeometryClass(face);
      for (const Reference* const reference : Reference::FindInteractionReferences(&interaction, face)) {
        kinds_.emplace_back(reference->GetTag(), kind);
      }
    }
  }

  // To be called only after the change has succeeded, as it compares the present surfaces with the
  // kinds noted before.
  void LetGo() const {
    for (const auto& [tag, kind] : kinds_) {
      // Looked up again by tag, because the change may have removed the reference. One that is
      // gone, or whose surface is of the same kind as before, is passed over.
      auto* const reference = dynamic_cast<Reference*>(BaseOf(interaction_).FindTaggedEntityFromTag(tag));
      if (!reference || BXUtils().EntityGetGeometryClass(reference->GetEntityTag()) == kind) continue;
      for (Relation* const relation : reference->GetRelations()) {
        bool isSatisfied = false;
        // Two answers come back: whether the relation can be judged at all, and through the
        // argument whether it holds.
        const bool isKnown = relation->IsSatisfied(isSatisfied);
        const int end = relation->GetReference(0) == reference ? 0 : 1;
        // Here kind is the surface from before the change. A face that was a plane loses an
        // unsatisfied relation only if it also counts to the wrong side; a face that was a
        // cylinder keeps it as long as it can be judged. Being unsatisfied alone is not enough.
        const bool isLost =
            kind == EntityClass::Plane && !isSatisfied && CountsToWrongSide(*relation, end, GetMeasuredEnds(*relation));
        if (!isKnown || isLost) relation->RemoveReference(reference);
      }
      // Classes are not weighed like relations: once the kind has changed, the reference leaves
      // every one.
      for (EquivalenceClass* const sharing : reference->GetEquivalenceClasses()) sharing->RemoveReference(reference);
    }
  }

 private:
  Interaction& interaction_;
  // Tags are stored instead of pointers, so an entry does no harm if its reference does not
  // outlive the change.
  std::vector<std::pair<int, EntityClass>> kinds_;  // of each reference, before
};

}  // namespace

QOR::ResultType DoReplaceFaces(Interaction* interaction, const std::vector<int>& faces,
                               const std::vector<int>& surfaces, const std::vector<bool>& senses,
                               const ReplaceOptions* options) {
  // Entry i of surfaces and senses belongs to face i, so all three lists must be equally long
  // before anything is indexed.
  if (surfaces.size() != faces.size() || senses.size() != faces.size()) return QOR::ResultTypeNotAllowed;
  if (faces.empty() || !AreAlive(*interaction, surfaces)) return QOR::ResultTypeNotFound;
  if (const QOR::ResultType refusal = CheckFacesOnce(*interaction, faces)) return refusal;
  Followers followers(interaction, faces, options ? options->GetSettings() : ReplaceSettings());
  // A host that passes options has named its blends and chamfers. One that passes none gets
  // everything that depends on the faces.
  if (!options) {
    if (const QOR::ResultType result = followers.FindThemselves(interaction, faces)) return result;
  }
  std::vector<int> round;  // on a plane there is no place for the other pieces
  for (std::size_t i = 0; i < faces.size(); ++i) {
    // The new surface decides, not the old one. If face a gets a plane and face b a cylinder, only
    // b is searched for further pieces.
    if (interaction->GetBXUtils().EntityGetClass(surfaces[i]) != EntityClass::Plane) round.push_back(faces[i]);
  }
  FaceChanger changer(interaction, followers.reblends, followers.offsets, followers.chamfers, {},
                      FindUnnamedPieces(interaction->GetInterfaceVersion(), round, faces), QOR::StepFaceOff,
                      QOR::StepFaceOff);
  changer.SetupForReplace(faces, surfaces, senses, options);
  // Handed to ChangeFaces by pointer, so it has to live until that call returns. Without options
  // it goes in with its defaults.
  FaceChangeOptions changeOptions;
  if (options) options->SetUpKYMFaceChangeOptions(changeOptions);
  // Stands before ChangeFaces to catch the old kinds. On failure the function returns without
  // LetGo, and the relations stay as they were.
  const TiesOfFaces ties(*interaction, faces);
  if (changer.ChangeFaces({.options = &changeOptions})) return QOR::ResultTypeFaceChangeFailed;
  ties.LetGo();
  return QOR::ResultTypeSuccess;
}

QOR::ResultType DoReplaceFacesWithSheet(Interaction* interaction, const std::vector<int>& faces, int sheetBody) {
  const QORBody sheet = QORBody::FromTag(sheetBody);
  if (faces.empty() || !sheet.IsValid()) return QOR::ResultTypeNotFound;
  if (const QOR::ResultType refusal = CheckFacesOnce(*interaction, faces)) return refusal;
  // The sheet is used up as a whole body, so it must be bare, and this is settled before any face
  // is touched.
  if (!interaction->IsBareBody(sheet)) return QOR::ResultTypeSheetNotBare;
  const TiesOfFaces ties(*interaction, faces);
  const QOR::ResultType result =
      PatchFaces({.interaction = interaction, .faces = faces, .groupFaces = true, .sheetBody = sheetBody});
  // A result of zero is success, and only then may relations and classes be let go.
  if (!result) ties.LetGo();
  return result;
}

QOR::ResultType TaperFaces(Interaction* interaction, const std::vector<int>& faces, const Vec& direction, double angle,
                           const std::vector<std::vector<int>>& references, const TaperOptions& options) {
  std::vector<double> angles = options.GetSettings().angles;
  // Angles in the options take precedence over the single one. Three faces with angle 0.1 and no
  // list get {0.1, 0.1, 0.1}, whereas a list of two is refused below.
  if (angles.empty()) angles.assign(faces.size(), angle);
  if (references.size() != faces.size() || angles.size() != faces.size()) return QOR::ResultTypeNotAllowed;
  const auto areAlive = [interaction](const std::vector<int>& entities) { return AreAlive(*interaction, entities); };
  if (faces.empty() || !std::ranges::all_of(references, areAlive)) return QOR::ResultTypeNotFound;
  if (const QOR::ResultType refusal = CheckFacesOnce(*interaction, faces)) return refusal;

  // Only followers named in the settings are gathered here. Nothing is searched for as it is when
  // replacing without options, and no chamfers are passed on.
  const Followers followers(interaction, faces, options.GetSettings());
  // Faces are given both as those to search and as those already named, so pieces are sought for
  // every one of them, whatever its surface.
  FaceChanger changer(interaction, followers.reblends, followers.offsets, {}, {},
                      FindUnnamedPieces(interaction->GetInterfaceVersion(), faces, faces), QOR::StepFaceOff,
                      QOR::StepFaceOff);
  changer.SetupForTapers(faces, references, angles, direction, options, false);
  const TiesOfFaces ties(*interaction, faces);
  if (changer.ChangeFaces()) return QOR::ResultTypeFailed;
  ties.LetGo();
  return QOR::ResultTypeSuccess;
}

}  // namespace VOVERAD019
