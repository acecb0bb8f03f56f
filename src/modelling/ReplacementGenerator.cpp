/*
 * Builds sheet bodies from faces of the model and offsets or tapers them there, so the result can
 * serve as replacement geometry. Both ways run alike: copy the faces to a sheet, strip relations
 * and removable inner loops, then let a FaceChanger work on the sheet. For tapers, the references
 * are first led from the model to the sheet by a map of copied faces and edges. A sheet that
 * cannot be finished is deleted, and the caller gets a null body.
 */
#include "modelling/ReplacementGenerator.h"

#include <algorithm>

#include "adaptors/kernel/BXUtils.h"
#include "adaptors/kernel/KernelRecords.h"
#include "adaptors/kernel/PartitionMarks.h"
#include "adaptors/toolkit/ToolkitRecords.h"
#include "adaptors/toolkit/ToolkitResults.h"
#include "configure/CoincidentControlData.h"
#include "configure/OffsetDataArray.h"
#include "configure/ReblendChainArray.h"
#include "features/chamfers/ChamferChainArray.h"
#include "host/Enums.h"
#include "interaction/InteractionBase.h"
#include "modelling/FaceChanger.h"
#include "modelling/options/TaperOptions.h"

namespace VOVERAD019 {

QORBody ReplacementGenerator::CreateOffsetSheetBody(int face, double distance, QOR::StepFaceType stepFaces,
                                                    int& sheetFace) {
  sheetFace = 0;
  const QOR::Version version = BaseOf(interaction_)->GetInterfaceVersion();
  QORBody sheet = QORBody::MakeSheetBodyFromFaces(face);
  if (!sheet.IsNotNull()) return sheet;
  // With no edges to keep, an inner loop goes if its edges have no second face. The answer is not
  // looked at, so the offset is tried with the loops still there if they cannot be removed.
  RemoveInnerLoopsFromSheetBody(sheet, {});
  const std::vector<int> faces = sheet.GetFaces(version);
  if (faces.size() == 1) {
    RemoveRelationsFromSheetBody(sheet);
    FaceChanger changer(interaction_, {}, {}, {}, {}, {}, stepFaces, stepFaces);
    changer.AddOffsetOperation(faces.front(), distance, KYM::Alignment::Aligned, nullptr);
    // Success of the change is not enough: the face must still exist under its tag, because that
    // tag is handed out as sheetFace.
    if (!changer.ChangeFaces() && BaseOf(interaction_)->GetBXUtils().EntityIsValid(faces.front())) {
      sheetFace = faces.front();
      return sheet;
    }
  }
  sheet.Delete(version);
  return {};
}

// The map leads from the model's faces and edges to their copies. It is filled only together with
// a usable sheet; otherwise it comes back empty.
QORBody ReplacementGenerator::CreateSheetBodyAndMapping(const std::vector<int>& faces,
                                                        std::map<int, int>& sheetEntities) {
  sheetEntities.clear();
  std::vector<QORBody> sheets;
  std::vector<TrackRecord> track;
  if (!QORBody::MakeSheetBodiesFromFaces(faces, sheets, &track)) return {};

  std::set<int> entities(faces.begin(), faces.end());
  for (const int face : faces) {
    const std::vector<int> edges = BaseOf(interaction_)->GetBXUtils().FaceGetEdges(face);
    entities.insert(edges.begin(), edges.end());
  }
  for (const TrackRecord& record : track) {
    // Records with several inputs or outputs give no clear counterpart and are passed over.
    const bool isCopy = record.type == BX::TrackType::Copied && record.inputs.size() == 1 && record.outputs.size() == 1;
    if (isCopy && entities.contains(record.inputs.front())) {
      sheetEntities[record.inputs.front()] = record.outputs.front();
    }
  }
  // Two squares that share an edge make 2 faces and 7 edges, so 9 entries are needed, and all in a
  // single sheet. One missing copy makes the whole result useless, and all sheets are deleted.
  if (sheets.size() == 1 && sheetEntities.size() == entities.size()) return sheets.front();
  for (QORBody& sheet : sheets) sheet.Delete(BaseOf(interaction_)->GetInterfaceVersion());
  sheetEntities.clear();
  return {};
}

bool ReplacementGenerator::RemoveInnerLoopsFromSheetBody(const QORBody& sheet, const std::set<int>& keptEdges) {
  BXUtils& kernel = BaseOf(interaction_)->GetBXUtils();
  PartitionMarks marks(kernel);
  if (!sheet.IsSheetBody() || !marks.Mark(sheet.GetPartition())) return false;
  const std::vector<int> loops =
      GetRemovableInnerLoops(sheet.GetFaces(BaseOf(interaction_)->GetInterfaceVersion()), keptEdges);
  // Nothing to remove counts as success. If the deletion fails, the function leaves without
  // keeping the marks.
  if (!loops.empty() && !kernel.LoopDeleteFromSheetBody(loops)) return false;
  marks.Keep();
  return true;
}

std::vector<int> ReplacementGenerator::GetRemovableInnerLoops(const std::vector<int>& faces,
                                                              const std::set<int>& keptEdges) const {
  BXUtils& kernel = BaseOf(interaction_)->GetBXUtils();
  // An edge with a second face joins parts of the sheet, so its loop must stay, as must a loop
  // with an edge that is still needed.
  const auto isFree = [&](int edge) { return !keptEdges.contains(edge) && kernel.EdgeGetFaces(edge).size() == 1; };
  // The set drops repeats, so a loop is not passed on for deletion twice.
  std::set<int> loops;
  for (const int face : faces) {
    for (const int loop : kernel.FaceGetLoops(face)) {
      const bool isInner = kernel.LoopGetType(loop) == BX::LoopType::Inner;
      if (isInner && std::ranges::all_of(kernel.LoopGetEdges(loop), isFree)) loops.insert(loop);
    }
  }
  return {loops.begin(), loops.end()};
}

void ReplacementGenerator::RemoveRelationsFromSheetBody(const QORBody& sheet) const {
  const ExtractRelationsOptions forGood{.store = false, .keptTypes = {}};
  sheet.ExtractRelations(BaseOf(interaction_)->GetInterfaceVersion(), &forGood);
}

// The options say themselves what becomes of their edges.
void ReplacementGenerator::RemoveOptionsReferenceEdges(Tapers& tapers, const TaperOptions* options) {
  if (!options) return;
  const TaperSettings& settings = options->GetSettings();
  std::set<int> edges(settings.normalEdges.begin(), settings.normalEdges.end());
  edges.insert(settings.taperEdges.begin(), settings.taperEdges.end());
  // References 11, 12 and 13 become 11 and 13 when the options name 12. A taper may lose all its
  // references this way; CreateTaperFacesSheetBody gives up in that case.
  for (TaperOperation::Taper& taper : tapers) {
    std::erase_if(taper.references, [&edges](int reference) { return edges.contains(reference); });
  }
}

// Faces and edges must be there; other references stay what they are.
bool ReplacementGenerator::MapTapersToSheetBody(Tapers& tapers, const std::map<int, int>& sheetEntities) const {
  BXUtils& kernel = BaseOf(interaction_)->GetBXUtils();
  const auto map = [&](int& entity) {
    const auto found = sheetEntities.find(entity);
    if (found == sheetEntities.end() || !kernel.EntityIsValid(found->second)) return false;
    entity = found->second;
    return true;
  };
  // Changes the tapers in place and stops at the first failure, which leaves them partly mapped.
  // They are of no use then, so the caller must work on a list it can throw away.
  return std::ranges::all_of(tapers, [&](TaperOperation::Taper& taper) {
    return map(taper.face) && std::ranges::all_of(taper.references, [&](int& reference) {
             return (!kernel.EntityIsFace(reference) && !kernel.EntityIsEdge(reference)) || map(reference);
           });
  });
}

// sheetFaces runs parallel to the tapers and holds 0 where no face is known, also when no sheet is
// returned.
QORBody ReplacementGenerator::CreateTaperFacesSheetBody(const std::vector<TaperOperation::Taper>& tapers,
                                                        const TaperOptions* options, std::vector<int>& sheetFaces) {
  sheetFaces.assign(tapers.size(), 0);
  Tapers onSheet = tapers;
  RemoveOptionsReferenceEdges(onSheet, options);
  // Checked before a sheet exists, so there is nothing to delete on this way out.
  if (std::ranges::any_of(onSheet, [](const auto& taper) { return taper.references.empty(); })) return {};

  std::vector<int> faces;
  for (const TaperOperation::Taper& taper : tapers) faces.push_back(taper.face);
  std::map<int, int> sheetEntities;
  QORBody sheet = CreateSheetBodyAndMapping(faces, sheetEntities);
  if (!sheet.IsNotNull()) return sheet;

  RemoveRelationsFromSheetBody(sheet);
  std::set<int> referenceEdges;
  // The references still carry tags of the model here. They are translated to the sheet's tags,
  // because the inner loops are searched for kept edges by those.
  for (const TaperOperation::Taper& taper : onSheet) {
    for (const int reference : taper.references) {
      if (sheetEntities.contains(reference)) referenceEdges.insert(sheetEntities[reference]);
    }
  }
  RemoveInnerLoopsFromSheetBody(sheet, referenceEdges);
  // Mapping after the removal of the loops lets its validity check catch a reference that went
  // with them.
  if (MapTapersToSheetBody(onSheet, sheetEntities) && TaperSheet(sheet, onSheet, options, sheetFaces)) {
    return sheet;
  }
  sheet.Delete(BaseOf(interaction_)->GetInterfaceVersion());
  return {};
}

// A face that the toolkit makes anew takes over the group of the old one.
bool ReplacementGenerator::TaperSheet(const QORBody& sheet, const Tapers& tapers, const TaperOptions* options,
                                      std::vector<int>& sheetFaces) const {
  BXUtils& kernel = BaseOf(interaction_)->GetBXUtils();
  KYM_FACE_change_taper_o_s record;
  if (options) options->SetUpKYMTaperOptions(record);
  // The options name edges of the model, which do not belong to the sheet. The lists are emptied
  // after the options have been set up, since that step could fill them again.
  record.taperEdges = record.normalEdges = nullptr;
  record.taperEdgeCount = record.normalEdgeCount = 0;
  record.laminar = KYM::TaperLaminar::First;

  FaceChanger changer(interaction_, {}, {}, {}, {}, {}, QOR::StepFaceOff, QOR::StepFaceOff);
  std::vector<int> groups;
  for (const TaperOperation::Taper& taper : tapers) {
    changer.AddTaperOperation(taper.face, taper.direction, taper.angle, taper.references, &record);
    // The group has to exist before the change: it is the way to a new face once the old tag is no
    // longer valid.
    groups.push_back(kernel.GroupCreateFromEntities(sheet.tag(), {taper.face}));
  }
  if (changer.ChangeFaces()) return false;
  for (std::size_t i = 0; i < tapers.size(); ++i) {
    // If face 21 is gone and its group now starts with 35, the entry for that taper becomes 35.
    // When neither is valid it stays 0, and the other tapers still count.
    const int face = kernel.EntityIsValid(tapers[i].face) ? tapers[i].face : kernel.GroupGetFirstEntity(groups[i]);
    if (kernel.EntityIsValid(face)) sheetFaces[i] = face;
  }
  return std::ranges::any_of(sheetFaces, [](int face) { return face != 0; });  // else nobody could name the sheet
}

}  // namespace VOVERAD019
