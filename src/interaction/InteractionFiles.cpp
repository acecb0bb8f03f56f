#include "adaptors/kernel/BXUtils.h"
#include "configure/ConfigureOptions.h"
#include "diagnostics/SnapshotXMLIO.h"
#include "diagnostics/XMLData.h"
#include "features/patterns/StructureObject.h"
#include "host/Journal.h"
#include "host/Result.h"
#include "interaction/InteractionState.h"
#include "interaction/NonPersistentObjectManager.h"
#include "interaction/SelectionManager.h"
#include "interaction/TagManager.h"
#include "relations/GeometricFindOptions.h"
#include "relations/RelationFinder.h"
#include "relations/finder/RelationshipFinder.h"

namespace VOVERAD019 {

Interaction* Interaction::CreateFromFile(QOR::Version version, const std::string& path, QOR::ResultType& result) {
  Interaction* const interaction = XMLData().CreateInteractionFromFile(version, path);
  result = interaction ? QOR::ResultTypeSuccess : QOR::ResultTypeFailed;
  return interaction;
}

void Interaction::CreateMultipleFromFile(QOR::Version version, const std::string& path,
                                         std::vector<Interaction*>& interactions, QOR::ResultType& result) {
  XMLData().CreateInteractionsFromFile(version, path, interactions);
  result = interactions.empty() ? QOR::ResultTypeFailed : QOR::ResultTypeSuccess;
}

bool Interaction::SaveToFile(const std::string& path) { return XMLData().SaveToFile(this, path); }

bool Interaction::GetSnapshotRepresentation(QOR::SnapshotRepresentation& representation) {
  SnapshotXMLIO io("Interaction", true, false);
  int tag = GetTag();
  if (!io.DoIO("tag", tag) || !XMLData().SaveToXML(this, io)) return false;
  std::string text;
  io.GetCurrentElementText(text);
  representation.SetCharRep(text.c_str());
  return io.ToSnapshotEntityDataArray(representation);
}

// Options. The groups stand in the order of the file.

bool Interaction::DoIOInteractionOptions(SnapshotXMLIO& io, bool withVersion) {
  if (const SnapshotXMLElementScope element(io, "Options"); element) {
    InteractionOptions options = *state_->options;
    InteractionCallbacks callbacks = *state_->callbacks;
    QOR::Version version = state_->version;
    io.DoIO("exactDragging", options.exactDragging, true);
    io.DoIOEnum("stepFaceType", options.stepFaceTypeDragging);
    io.DoIOEnum("stepFaceTypeGeneral", options.stepFaceType);
    io.DoIOEnum("previewMode", options.previewMode);
    io.DoIOEnum("solutionDataMode", options.solutionDataMode);
    if (withVersion) io.DoIOEnum("version", version);

    io.DoIOEnum("growFaceType", options.growFaceType);
    io.DoIO("adaptiveLiftMode", options.adaptiveLiftMode);
    io.DoIO("includeMutuallyDependentBlends", options.includeMutuallyDependentBlends,
            options.includeMutuallyDependentBlends);
    io.DoIO("modellingTolerance", options.modellingTolerance);
    io.DoIO("betweenStatusChecking", options.betweenStatusChecking);
    io.DoIO("mergeFaces", options.mergeFaces, true);
    io.DoIO("configureSolveChecking", options.configureSolveChecking, true);

    io.DoIO("useBlendRadiusChangeBehaviourControl", options.useBlendRadiusChangeBehaviourControl);
    io.DoIO("blendRadiusChangeAutomaticRadiusRatio", options.blendRadiusChangeAutomaticRadiusRatio,
            options.blendRadiusChangeAutomaticRadiusRatio);
    io.DoIO("positionContourFlangeBends", options.positionContourFlangeBends);

    io.DoIOEnum("connectorAxisType", options.connectorAxisType);
    io.DoIOEnum("createFoundDataOption", options.createFoundDataOption);
    io.DoIOEnum("repairDistantClashMode", options.repairDistantClashMode);
    io.DoIOEnum("discoveredCPFUpdateBehaviour", options.discoveredCPFUpdateBehaviour);
    io.DoIO("surfaceExtensionCallBackRegistered", callbacks.isSurfaceExtensionRegistered);
    io.DoIOEnum("blendRadiusChangeAutomaticType", options.blendRadiusChangeAutomaticType);
    io.DoIO("AllowCallbackBendConstructions", options.allowCallbackBendConstructions);
    io.DoIO("rpfFallbackCallbacksRegistered", callbacks.areRigidFeatureCallbacksRegistered);
    io.DoIO("allowSelfCrossingProfileBodies", options.allowSelfIntersectingProfileBodies, true);
    io.DoIO("allowSmallChangeReporting", options.smallChangeReporting);
    io.DoIO("RPFFeaturesMultibodySupportFlag", options.rpfFeaturesMultibodySupport, true);
    io.DoIOEnum("updateMethod", options.updateMethod);
    io.DoIOEnum("profileSolverType", options.profileSolverType);
    io.DoIOEnum("updateSteppingMode", options.updateSteppingMode);
    io.DoIOEnum("operationDetachMode", options.operationDetachMode);
    if (io.IsReading()) {
      Change(state_->options) = options;
      state_->callbacks.Edit() = callbacks;
      state_->version = version;
    }
  } else if (!io.IsReading()) {
    return false;
  }

  const SnapshotXMLElementScope element(io, "TrackingManager");
  if (!element) return io.IsReading();
  bool tracks = TrackingGetTrackChanges(), merges = TrackingGetMergeCallbackData(),
       reports = TrackingGetReportUpdateData();
  io.DoIO("trackChanges", tracks, true);
  io.DoIO("mergeCallbackData", merges);
  io.DoIO("reportUpdateData", reports);
  if (io.IsReading()) {
    TrackingSetTrackChanges(tracks);
    TrackingSetMergeCallbackData(merges);
    TrackingSetReportUpdateData(reports);
  }
  return true;
}

// What the interaction holds beside its objects.

bool Interaction::DoIOInteractionData(SnapshotXMLIO& io) {
  if (!relationFinder_->DoIO(io)) return false;
  bool holdsFoundObjects = false;  // as older files do
  if (io.IsReading() && !relationshipFinder_->DoIO(io, holdsFoundObjects)) return false;
  if (!holdsFoundObjects) nonPersistentObjects_->DoIO(io);
  if (!geometricFindOptions_->DoIO(io) || !configureOptions_->DoIO(io) || !selectionManager_->SnapshotIO(io)) {
    return false;
  }

  std::vector<Object*> created = GetCallbackCreatedObjects();
  if (io.IsReading() || !created.empty()) {
    const SnapshotXMLElementScope element(io, "CallbackCreatedObjects");
    if (!element && !io.IsReading()) return false;
    if (!element) {
      created.clear();
    } else if (!io.DoIOObjects(this, "CallbackCreatedObject", "objRef", created)) {
      return false;
    }
    if (io.IsReading()) Change(state_->objects).callbackCreated = SharedList(created);
  }
  if (!DoIORigidObjectGroups(io) || !DoIOCreatedGeometries(io)) return false;

  OperationDetachDataUnit detachData = GetOperationDetachData();
  if (!detachData.DoIO(io)) return false;
  if (io.IsReading()) SetOperationDetachData(detachData);
  return true;
}

bool Interaction::DoIORigidObjectGroups(SnapshotXMLIO& io) {
  if (!io.IsReading() && state_->rigidObjectGroups->empty()) return true;
  if (io.IsReading()) Change(state_->rigidObjectGroups).clear();
  const SnapshotXMLElementScope element(io, "RigidObjectGroupsData");
  if (!element) return io.IsReading();

  const auto doGroups = [&](int& parentId, ObjectGroups& groups) {
    if (!io.DoIOIDReference("TopLevelParent", parentId)) return false;
    if (io.IsReading()) groups.assign(io.GetChildElementCount("RigidGroup"), {});
    for (std::vector<Object*>& group : groups) {
      const SnapshotXMLElementScope child(io, "RigidGroup");
      if (!child || !io.DoIOObjects(this, "RigidGroupElement", "referenceRef", group)) return false;
    }
    return true;
  };
  if (!io.IsReading()) {
    for (const auto& [parent, groups] : *state_->rigidObjectGroups) {
      const SnapshotXMLElementScope child(io, "RigidObjectGroupsDataElement");
      int id = parent->GetId();
      ObjectGroups written = groups;
      if (!child || !doGroups(id, written)) return false;
    }
    return true;
  }
  for (int count = io.GetChildElementCount("RigidObjectGroupsDataElement"); count > 0; --count) {
    const SnapshotXMLElementScope child(io, "RigidObjectGroupsDataElement");
    int id = 0;
    ObjectGroups groups;
    if (!doGroups(id, groups)) return false;
    if (auto* const parent = io.Find<StructureObject>(this, id)) state_->rigidObjectGroups.Edit()[parent] = groups;
  }
  return true;
}

// Geometry that the host had made: free, or in the meantime part of a body. What was deleted since stays on the list,
// as an undo may bring it back.
bool Interaction::DoIOCreatedGeometries(SnapshotXMLIO& io) {
  std::vector<int> geometries(state_->createdGeometries.begin(), state_->createdGeometries.end());
  std::erase_if(geometries, [this](int geometry) { return !kernel_->EntityIsValid(geometry); });
  if (!io.IsReading() && geometries.empty()) return true;
  const SnapshotXMLElementScope element(io, "CreatedGeometries");
  if (!element) return io.IsReading();

  int count = static_cast<int>(geometries.size());
  io.DoIO("count", count);
  if (count < 0) return false;
  if (io.IsReading()) geometries.assign(std::min(count, io.GetChildElementCount("Geometry")), 0);
  for (int& geometry : geometries) {
    const SnapshotXMLElementScope child(io, "Geometry");
    int bodyId = 0, bodyIndex = 0, kernelClass = 0, identifier = 0;
    QORBody body;
    bool isFree = false;
    if (!io.IsReading()) {
      body = QORBody::QORBodyOfEntity(geometry);
      isFree = !body.IsNotNull();
      if (!io.GetBodyIdFromBody(isFree ? QORBody::FromTag(geometry) : body, bodyId, bodyIndex)) return false;
      kernelClass = kernel_->EntityAskKernelClass(geometry);
      identifier = kernel_->EntityGetIdentifier(geometry);
    }
    if (io.IsReading() || bodyId != 0) io.DoIOIDReference("partRef", bodyId);
    if (io.IsReading() || bodyIndex != 0) io.DoIO("bodyIndex", bodyIndex);
    io.DoIOEntityClass("class", kernelClass);
    if (io.IsReading() || (!isFree && identifier != 0)) io.DoIO("entityID", identifier);
    if (!io.IsReading()) continue;

    io.GetBodyFromBodyId(body, bodyId, bodyIndex, &isFree);
    geometry = isFree ? body.tag() : body.FindEntityByIdent(kernelClass, identifier);
    if (!geometry) return false;
  }
  if (io.IsReading()) {
    for (const int geometry : geometries) Change(state_->createdGeometries).AddOnce(geometry);
  }
  return true;
}

}  // namespace VOVERAD019
