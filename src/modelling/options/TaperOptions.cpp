/*
 * Holds how faces are tapered, with the edges, angles, step kinds and parting data that go with
 * it, and translates this for snapshots and for the toolkit. Setters write through ChangeSettings,
 * and those for entity lists also make the entities known to the interaction. After a solver
 * operation, parting data whose body is no longer valid is dropped, so that a later
 * SetUpKYMTaperOptions does not pass it on. The record filled there points into the vectors of the
 * settings, which must stay alive and unchanged while it is used.
 */
#include "modelling/options/TaperOptions.h"

#include <tuple>

#include "adaptors/toolkit/ToolkitList.h"
#include "adaptors/toolkit/ToolkitResults.h"
#include "diagnostics/ObjectComparison.h"
#include "diagnostics/SnapshotXMLIO.h"
#include "interaction/InteractionBase.h"

namespace VOVERAD019 {
namespace {

// Written when it stands in the document.
bool DoIOPartingBody(SnapshotXMLIO& io, QORBody& body) {
  int id = 0, index = 0;
  // A body without an id is skipped when writing and still counts as success, as otherwise it
  // would stop the rest of the settings from being written.
  if (!io.IsReading() && !io.GetBodyIdFromBody(body, id, index)) return true;
  if (!io.DoIOIDReference("partingBodyId", id) || !io.DoIO("partingBodyIndex", index)) return false;
  // The lookup needs both the id and the index, so it waits until the line above has read them.
  if (io.IsReading()) io.GetBodyFromBodyId(body, id, index);
  return true;
}

int KYMMethod(QOR::TaperMethodType method) {
  switch (method) {
    case QOR::TaperMethodTypeSurface:
      return KYM::TaperMethod::Surface;
    case QOR::TaperMethodTypeIsocline:
      return KYM::TaperMethod::Isocline;
    case QOR::TaperMethodTypeOffset:
      return KYM::TaperMethod::Offset;
    case QOR::TaperMethodTypeNormal:
      return KYM::TaperMethod::Normal;
    // Takes Curve itself and any method not listed above.
    default:
      return KYM::TaperMethod::Curve;
  }
}

// Whatever is neither Fail nor Off becomes SmoothOnly, which is also the default of both step
// settings.
int KYMStep(QOR::TaperStepFaceType type) {
  if (type == QOR::TaperStepFaceTypeFail) return KYM::TaperStep::Fail;
  return type == QOR::TaperStepFaceTypeOff ? KYM::TaperStep::Off : KYM::TaperStep::SmoothOnly;
}

}  // namespace

bool TaperSettings::DoIO(SnapshotXMLIO& io) {
  // The calls run from left to right and stop at the first failure, so fields further on then keep
  // the values they had.
  return io.DoIOEnum("taperMethodType", method) && io.DoIOEnum("taperLaminarEdgeType", laminarEdgeType) &&
         io.DoIOEnum("bondaryStepFaceType", boundaryStepFaceType) &&  // as files spell it
         io.DoIOEnum("internalStepFaceType", internalStepFaceType) && io.DoIO("maintainShell", maintainShell, true) &&
         io.DoIOEntityTagArray("ReblendFace", reblendFaces) && io.DoIOEntityTagArray("TaperedEdge", taperEdges) &&
         io.DoIOEntityTagArray("NormalEdge", normalEdges) && io.DoIOEntityTagArray("RechamferFace", rechamferFaces) &&
         io.DoIODoubleArray("TaperFaceAngles", angles) && DoIOPartingBody(io, partingBody) &&
         io.DoIOEntityTagArray("PartingEdge", partingEdges);
}

int TaperSettings::Compare(const TaperSettings& other, int) const {
  const auto key = [](const TaperSettings& s) {
    // Tuples compare field by field in this order, so an earlier field outweighs all later ones:
    // with equal enums and shell flags, 2 reblend faces against 3 give -1 whatever the other
    // counts are.
    return std::tuple(s.method, s.laminarEdgeType, s.boundaryStepFaceType, s.internalStepFaceType, s.maintainShell,
                      CountLiving(s.reblendFaces), CountLiving(s.taperEdges), CountLiving(s.normalEdges),
                      CountLiving(s.rechamferFaces), s.angles.size(), CountLiving(s.partingEdges));
  };
  const auto mine = key(*this), theirs = key(other);
  return mine == theirs ? 0 : mine < theirs ? -1 : 1;
}

void TaperOptions::AfterSolverOperation() {
  const TaperSettings& settings = GetSettings();
  const bool hasPartingData = settings.partingBody.IsNotNull() || !settings.partingEdges.empty();
  // Without the test for parting data, settings that have none would go through ChangeSettings
  // after each operation. Body and edges are cleared together, as the edges mean nothing without
  // their body.
  if (hasPartingData && !settings.partingBody.IsValid()) SetPartingData({}, {});
}

void TaperOptions::SetBoundaryStepFaceType(QOR::TaperStepFaceType type) {
  if (type != GetSettings().boundaryStepFaceType) ChangeSettings().boundaryStepFaceType = type;
}

void TaperOptions::SetInternalStepFaceType(QOR::TaperStepFaceType type) {
  if (type != GetSettings().internalStepFaceType) ChangeSettings().internalStepFaceType = type;
}

void TaperOptions::SetPartingData(const QORBody& body, const std::vector<int>& edges) {
  TaperSettings& settings = ChangeSettings();
  settings.partingBody = body;
  settings.partingEdges = edges;
}

bool TaperOptions::DoIOSettings(SnapshotXMLIO& io) {
  // The base call comes first because the body to announce is known only once the settings have
  // been read. A null body is not announced.
  if (!OptionsObjectOfModel::DoIOSettings(io)) return false;
  const QORBody& body = GetSettings().partingBody;
  if (io.IsReading() && body.IsNotNull()) BaseOf(GetInteraction())->BodyAdded(body);
  return true;
}

// The pointer to member picks the list to replace, so one method serves the four setters in the
// header.
void TaperOptions::SetEntities(std::vector<int> TaperSettings::*list, const std::vector<int>& entities) {
  ChangeSettings().*list = entities;
  BaseOf(GetInteraction())->EntitiesSeen(entities);
}

// Faces to reblend or rechamfer do not count here, only the three lists of edges.
bool TaperOptions::NamesEdges() const {
  const TaperSettings& settings = GetSettings();
  return !settings.taperEdges.empty() || !settings.normalEdges.empty() || !settings.partingEdges.empty();
}

void TaperOptions::SetUpKYMTaperOptions(KYM_FACE_change_taper_o_s& options) const {
  const TaperSettings& settings = GetSettings();
  // Assigning a whole record also resets the members not named here, so parting data from an
  // earlier use of the same record cannot linger when the method returns early below.
  options = {.taperEdges = ToolkitList(settings.taperEdges),
             .taperEdgeCount = static_cast<int>(settings.taperEdges.size()),
             .normalEdges = ToolkitList(settings.normalEdges),
             .normalEdgeCount = static_cast<int>(settings.normalEdges.size()),
             .method = KYMMethod(settings.method),
             .laminar = settings.laminarEdgeType == QOR::TaperLaminarEdgeTypeDraw ? KYM::TaperLaminar::Second
                                                                                  : KYM::TaperLaminar::First,
             .outerStep = KYMStep(settings.boundaryStepFaceType),
             .innerStep = KYMStep(settings.internalStepFaceType)};
  // A parting body alone is not passed on; it goes to the toolkit only together with at least one
  // edge.
  if (settings.partingEdges.empty()) return;
  options.partingEdges = ToolkitList(settings.partingEdges);
  options.partingEdgeCount = static_cast<int>(settings.partingEdges.size());
  options.partingBody = settings.partingBody.tag();
}

}  // namespace VOVERAD019
