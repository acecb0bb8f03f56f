// Setups for edits that know what their faces do.

#include <algorithm>
#include <set>
#include <utility>

#include "features/ModelDataCache.h"
#include "features/blends/BlendDataUnit.h"
#include "features/chamfers/ChamferDataUnit.h"
#include "features/chamfers/ChamferFinder.h"
#include "features/chamfers/EntityIdentifyChamfersOptions.h"
#include "host/Result.h"
#include "interaction/InteractionBase.h"
#include "modelling/FaceChanger.h"
#include "modelling/KYMFaceChangeOperationData.h"
#include "modelling/operations/ReplaceOperation.h"
#include "modelling/operations/TaperOperation.h"
#include "modelling/options/CreateOffsetOptions.h"
#include "modelling/options/EditChamfersOptions.h"
#include "modelling/options/ReplaceOptions.h"
#include "modelling/options/TaperOptions.h"
#include "update/solved/GeometryChangeForUpdate.h"

namespace VOVERAD019 {
namespace {

// Operations that are added while it lives come from the edit itself.
class OwnOperations {
 public:
  // The flag is set for the life of the object, so the scope around it decides which operations
  // count as the edit's own. Offsets and finishes that merely follow must be added outside of it.
  explicit OwnOperations(bool& flag) : flag_(flag) { flag_ = true; }
  // Sets false and not the former value, so one inside another would end the outer one early.
  ~OwnOperations() { flag_ = false; }
  // A copy would clear the flag when it goes, while the first one is still in use.
  OwnOperations(const OwnOperations&) = delete;
  OwnOperations& operator=(const OwnOperations&) = delete;

 private:
  bool& flag_;
};

// Keeps the order of the groups, and keeps duplicates.
std::vector<int> Join(const std::vector<std::vector<int>>& groups) {
  std::vector<int> all;
  for (const std::vector<int>& group : groups) all.insert(all.end(), group.begin(), group.end());
  return all;
}

// The callers pass a place in the list of the host here, not the tag of a face. Without options
// the record keeps its defaults.
KYM_FACE_change_replace_o_s MakeReplaceOptions(const ReplaceOptions* options, int face) {
  KYM_FACE_change_replace_o_s record;
  if (options) {
    options->SetUpKYMReplaceOptions(record);
    record.edges = options->GetFaceReplaceMethod(face);
  }
  return record;
}

// The chamfers that rest on edited ones: those that bear a label, and by their shape the neighbours, but for what an
// edited one rests on itself. The patch between three stays when one of them alone gets another size: later nothing
// would tell that it was one, and lead it back.
std::vector<int> FindRestingOn(Interaction& interaction, const ChamferDataUnit::Chains& chains) {
  const std::vector<int> edited = ChamferDataUnit::GetChamferEntitiesOfChains(chains);
  EntityIdentifyChamfersOptions options = BaseOf(interaction).GetDefaultEntityIdentifyChamfersOptions();
  // The first search is by labels alone. The setting is remembered, as it tells whether the search
  // by shape is wanted afterwards.
  const bool looksForShapes = std::exchange(options.findGeometricChamfers, false);
  options.findGeometricEdgeChamfers = false;
  ChamferDataUnit::Chains labelled;
  BaseOf(interaction)
      .Model()
      ->EntityIdentifyChamfers(edited, QOR::ChamferIdentifyTypeDependent, options, nullptr, &labelled, nullptr);
  std::vector<int> resting = ChamferDataUnit::GetChamferEntitiesOfChains(labelled);
  if (!looksForShapes) return resting;

  // Handed to the search by shape along with the edited ones: the edited chamfers, those already
  // found by label, and the faces that the edited ones lie on. Without the labelled ones a chamfer
  // could be listed twice.
  std::set<int> others(edited.begin(), edited.end());
  others.insert(resting.begin(), resting.end());
  for (const std::vector<ChamferDataUnit>& chain : chains) {
    for (const ChamferDataUnit& chamfer : chain) {
      const std::vector<int> unders = chamfer.GetFlatUnders();
      others.insert(unders.begin(), unders.end());
    }
  }
  QOR::ResultType result = QOR::ResultTypeSuccess;
  for (const ChamferDataUnit& chamfer :
       ChamferFinder(interaction)
           .IdentifyChamfers(edited, QOR::ChamferTypeEdgeOffset, QOR::ChamferIdentifyTypeDependent, others, false,
                             result)) {
    const auto isEdited = [&](int under) { return std::ranges::count(edited, under) > 0; };
    // A patch between chamfers is taken if all it rests on is edited. Resting on 4, 5 and 6, it
    // stays out when 4 alone is edited and comes in when all three are. Other chamfers need no
    // such test.
    if (chamfer.chamferType != QOR::ChamferTypeVertex || std::ranges::all_of(chamfer.GetFlatUnders(), isEdited))
      resting.push_back(chamfer.chamferEntity);
  }
  return resting;
}

}  // namespace

// What keeps its distance from the faces goes along.
void FaceChanger::AddOffsetsOfFaces(const std::vector<int>& faces) {
  // The setups call this before they mark operations as their own, so these count as following.
  for (const int face : faces) AddOffsetDataOperations(face, nullptr);
}

// Blends and chamfers that the host wants to be made again, as large as they are.
void FaceChanger::AddFinishes(const std::vector<int>& reblendFaces, const std::vector<int>& rechamferFaces) {
  // An empty change asks for the chain to be made again without a new size.
  for (const int face : reblendFaces) AddReblendChainOperations(face, GeometryChangeForUpdate());
  ChamferFinder finder(*interaction_);
  for (const int face : rechamferFaces) {
    AddOffsetDataOperations(face, nullptr);
    // The face is tested by its shape. If it is a chamfer, it gets temporary label data; if not, a
    // bare unit naming just the face takes its place, so the optional is filled in either case
    // when it is read below.
    std::optional<ChamferDataUnit> chamfer = finder.FaceIsChamfer(face, QOR::ChamferTypeEdgeOffset);
    if (chamfer) {
      chamfer->CreateTemporaryChamferLabelData(*interaction_);
    } else {
      chamfer.emplace().chamferEntity = face;
    }
    AddDependentChamferOperation(*chamfer);
  }
}

void FaceChanger::EndSetup() {
  // Without operations there is no face to ask for a body.
  if (working_.operations.empty()) return;
  // The body of the first operation stands for all of them.
  bodies_.insert(BaseOf(interaction_)->EntityGetParentBody(working_.operations.front().face));
}

void FaceChanger::SetupForBlends(const std::vector<BlendDataUnit>& blends) {
  std::vector<int> faces;
  for (const BlendDataUnit& blend : blends) {
    faces.push_back(blend.blendFace);
    AddOffsetDataOperations(blend.blendFace, nullptr);
    // Begins after the offset operations and ends with each turn of the loop, so neither they nor
    // the dependent finishes count as own.
    const OwnOperations own(isOwnOperation_);
    AddBlendChangeOperation(blend.blendFace, 0, 0, &blend);
  }
  // Called once with all blends, after the last has been added, so that no finish is worked out
  // while edits are still missing.
  AddDependentBlendAndChamferOperations(faces);
  CollectLaminarEdgeControls();
  EndSetup();
}

void FaceChanger::SetupForChamferChains(const ChamferDataUnit::Chains& chains, const EditChamfersOptions& options) {
  const std::vector<int> edited = ChamferDataUnit::GetChamferEntitiesOfChains(chains);
  std::vector<int> followers = options.GetSettings().rechamferFaces;
  // Names from the host win; the search runs when its list is empty.
  if (followers.empty()) followers = FindRestingOn(*interaction_, chains);  // for a host that names none
  AddOffsetsOfFaces(edited);
  {
    // The inner scope ends before the finishes are added, which would otherwise count as edits of
    // the user.
    const OwnOperations own(isOwnOperation_);
    for (const auto& chain : chains) {
      for (const ChamferDataUnit& chamfer : chain) AddChamferEditOperation(chamfer);
    }
  }
  AddFinishes(options.GetSettings().reblendFaces, followers);
  EndSetup();
}

void FaceChanger::UseAllLaminarEdgeControls() {
  const std::vector<LaminarEdgeControlDataUnit>& controls = laminarEdgeControls_.GetUnits();
  // Whatever was selected before is replaced by all indices. Three units give 0, 1 and 2.
  working_.laminarEdgeControls.clear();
  for (std::size_t i = 0; i < controls.size(); ++i) working_.laminarEdgeControls.insert(static_cast<int>(i));
  // The body comes from the first entity of the first unit, so without one no body is added.
  if (controls.empty() || controls.front().entities.empty()) return;
  bodies_.insert(BaseOf(interaction_)->EntityGetParentBody(controls.front().entities.front()));
}

bool FaceChanger::SetupForOffsets(const std::vector<int>& faces, const std::vector<double>& distances, int alignment) {
  // Tested before anything is added: three faces with two distances leave the object untouched.
  if (faces.size() != distances.size()) return false;
  AddOffsetsOfFaces(faces);
  {
    const OwnOperations own(isOwnOperation_);
    for (std::size_t i = 0; i < faces.size(); ++i) AddOffsetOperation(faces[i], distances[i], alignment, nullptr);
  }
  AddDependentBlendAndChamferOperations(faces);
  EndSetup();
  return true;
}

void FaceChanger::SetupForCreateOffsetFaces(const std::vector<std::vector<int>>& faces,
                                            const std::vector<std::vector<int>>& referenceFaces,
                                            const std::vector<double>& distances, const CreateOffsetOptions* options,
                                            bool leavesFinishes) {
  const CreateOffsetSettings settings = options ? options->GetSettings() : CreateOffsetSettings();
  AddOffsetsOfFaces(Join(faces));
  {
    const OwnOperations own(isOwnOperation_);
    // The lists run in step: group i of the faces uses distance i and the reference group i, so
    // those lists must be at least as long as the groups.
    for (std::size_t i = 0; i < faces.size(); ++i) {
      // Without alignments all groups are opposed; otherwise there must be one for each group. An
      // opposed group with distance 5 is passed on with -5, an aligned one with 5.
      const int alignment = settings.alignments.empty() ? KYM::Alignment::Opposed : settings.alignments[i];
      // Opposed ones are taken from the other side.
      const double distance = alignment == KYM::Alignment::Opposed ? -distances[i] : distances[i];
      for (const int face : faces[i]) {
        // All faces of the group are laid off the first reference face, so no reference group may
        // be empty.
        AddDependentOffsetOperation(face, referenceFaces[i].front(), distance, alignment);
      }
    }
  }
  // Finishes come after the scope, as followers of the edit.
  if (!leavesFinishes) AddFinishes(settings.reblendFaces, settings.rechamferFaces);
  EndSetup();
}

void FaceChanger::SetupForPatches(const std::vector<int>& faces, const std::vector<int>& sheets, bool followDependents,
                                  bool groupFaces, const std::vector<std::map<int, int>>& partners) {
  // The faces are recorded together before any of them is patched.
  if (groupFaces) faceGroups_.push_back(faces);
  AddOffsetsOfFaces(faces);
  for (std::size_t i = 0; i < faces.size(); ++i) {
    // A changeable local copy, because the options below need its address.
    int face = faces[i];
    // A face that is already patched is passed over. One processed with another kind of operation
    // still gets its patch.
    if (working_.processed.IsFaceInProcessed(face, KYM::Change::Patch)) continue;
    KYM_FACE_change_patch_o_s options;
    int partner = 0;
    // The partners may be fewer than the faces, or may not name this one; the pairing then keeps
    // its default.
    if (i < partners.size() && partners[i].contains(face)) {
      partner = partners[i].at(face);
      options.pairing = KYM::PatchPairing::Given;
      options.pairCount = 1;
      // Points to locals of this turn, so the options must be used before the turn ends and not be
      // kept for later.
      options.sheetFaces = &partner;
      options.modelFaces = &face;
    }
    KYMFaceChangeOperationData* const operation = KYMFaceChangeOperationData::Create(store_);
    s_GeneratePatchData(*operation, sheets[i], &options);
    AddOperation(face, operation, false);
  }
  if (followDependents) AddDependentBlendAndChamferOperations(faces);
  EndSetup();
}

void FaceChanger::SetupForReplaceWithBody(const std::vector<int>& faces, int sheetBody) {
  // Each face gets an operation of its own, all made from the same sheet body, and is stored as
  // the edit's own.
  for (const int face : faces) {
    KYMFaceChangeOperationData* const operation = KYMFaceChangeOperationData::Create(store_);
    s_GeneratePatchData(*operation, sheetBody, nullptr);
    StoreFaceOperation(face, operation, true);
  }
  EndSetup();
}

bool FaceChanger::SetupForReplaceSurfacesWithSides(const std::vector<int>& faces, const std::vector<int>& surfaces,
                                                   const std::vector<bool>& senses,
                                                   const std::vector<bool>& keepParameterSides) {
  // All four lists are read by the same index, so any difference in length is refused before
  // something is added.
  if (surfaces.size() != faces.size() || senses.size() != faces.size() || keepParameterSides.size() != faces.size()) {
    return false;
  }
  AddOffsetsOfFaces(faces);
  for (std::size_t i = 0; i < faces.size(); ++i) {
    KYM_FACE_change_replace_o_s options;
    // Where the flag is false, the default way of treating the edges stays.
    if (keepParameterSides[i]) options.edges = KYM::ReplaceEdges::KeepParameterSide;
    AddReplaceSurfaceOperation(faces[i], surfaces[i], senses[i], &options);
  }
  AddDependentBlendAndChamferOperations(faces);
  CollectLaminarEdgeControls();
  EndSetup();
  return true;
}

void FaceChanger::SetupForReplace(const std::vector<int>& faces, const std::vector<int>& surfaces,
                                  const std::vector<bool>& senses, const ReplaceOptions* options) {
  AddOffsetsOfFaces(faces);
  for (std::size_t i = 0; i < faces.size(); ++i) {
    // Made anew for each face, since the method for the edges can differ from one to the next.
    const KYM_FACE_change_replace_o_s record = MakeReplaceOptions(options, static_cast<int>(i));
    AddReplaceSurfaceOperation(faces[i], surfaces[i], senses[i], &record);
  }
  if (options) {
    // With options the host says which finishes are remade, and empty lists mean none. Without
    // options they are found from the faces that are to change.
    AddFinishes(options->GetSettings().reblendFaces, options->GetSettings().rechamferFaces);
  } else {
    AddDependentBlendAndChamferOperations(GetFacesToChange());  // the other sides of walls, too
  }
  CollectLaminarEdgeControls();
  EndSetup();
}

void FaceChanger::SetupForReplaceSurfaces(const std::vector<ReplacedFace>& faces, const ReplaceOptions* options) {
  for (const ReplacedFace& replaced : faces) {
    // The place comes with the face and not from the loop, so this list may be ordered otherwise
    // than that of the host.
    const KYM_FACE_change_replace_o_s record = MakeReplaceOptions(options, replaced.place);
    KYMFaceChangeOperationData* const operation = KYMFaceChangeOperationData::Create(store_);
    s_GenerateReplaceSurfaceData(*operation, replaced.replacement.first, replaced.isSameSense, &record);
    StoreFaceOperation(replaced.face, operation, true);
  }
  // The operations so far are merely stored. This hands them on with what follows from them, and
  // the next call starts from the result, so the two cannot change places.
  AddConnectionDependentOperations();
  AddPacketConnectionDependentOperations();
  CollectLaminarEdgeControls();
  EndSetup();
}

void FaceChanger::SetupForTapers(const std::vector<int>& faces, const std::vector<std::vector<int>>& edges,
                                 const std::vector<double>& angles, const Vec& direction, const TaperOptions& options,
                                 bool leavesFinishes) {
  // Recorded as one group, as the faces are tapered together.
  faceGroups_.push_back(faces);
  AddOffsetsOfFaces(faces);
  KYM_FACE_change_taper_o_s record;
  // Filled once and shared by all faces; what differs from face to face is the angle and the
  // edges.
  options.SetUpKYMTaperOptions(record);
  {
    const OwnOperations own(isOwnOperation_);
    AddTaperOperations(faces, edges, angles, direction, record);
  }
  if (!leavesFinishes) AddFinishes(options.GetSettings().reblendFaces, options.GetSettings().rechamferFaces);
  EndSetup();
}

void FaceChanger::SetupForTaperOperation(const std::vector<int>& faces, const Vec& direction,
                                         const std::vector<std::vector<int>>& edges, double angle,
                                         const TaperOperation& operation) {
  std::vector<double> angles = operation.GetOptions()->GetSettings().angles;
  // One angle for all when the options give none: three faces and an angle of 0.1 give 0.1 three
  // times. If the options do give angles, there must be one for each face.
  if (angles.empty()) angles.assign(faces.size(), angle);
  SetupForTapers(faces, edges, angles, direction, *operation.GetOptions(), false);
}

void FaceChanger::AddTaperOperations(const std::vector<int>& faces, const std::vector<std::vector<int>>& edges,
                                     const std::vector<double>& angles, const Vec& direction,
                                     const KYM_FACE_change_taper_o_s& options) {
  // Angles and edges are read by the index of the face without a test, so both lists must be at
  // least as long as the faces.
  for (std::size_t i = 0; i < faces.size(); ++i) {
    AddTaperOperation(faces[i], direction, angles[i], edges[i], &options);
  }
}

void FaceChanger::AddNullOperationToPacket(int entity) {
  // The operation is added just as it was created, with no data filled in.
  AddOperation(entity, KYMFaceChangeOperationData::Create(store_), false);
}

}  // namespace VOVERAD019
