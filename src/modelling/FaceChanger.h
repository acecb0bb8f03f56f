#pragma once

#include <list>
#include <map>
#include <memory>
#include <optional>
#include <set>
#include <utility>
#include <vector>

#include "adaptors/kernel/QORBody.h"
#include "configure/FaceGroups.h"
#include "features/LaminarEdgeControlDataUnit.h"
#include "geometry/Vec.h"
#include "host/Names.h"
#include "modelling/FaceChangeOptions.h"
#include "modelling/KYMOperationDataManager.h"
#include "modelling/OperationPacket.h"

struct KYM_FACE_change_offset_o_s;
struct KYM_FACE_change_patch_o_s;
struct KYM_FACE_change_replace_o_s;
struct KYM_FACE_change_taper_o_s;

namespace VOVERAD019 {

class BlendDataUnit;
class ChamferChainArray;
class ChamferDataUnit;
class CoincidentControlDataArray;
class ConfigureConnectionArray;
class CreateOffsetOptions;
class CutAndPaster;
class Dir;
class EditChamfersOptions;
class GeometryChangeForUpdate;
class Interaction;
class MappingData;
class OffsetDataArray;
class Operation;
class OperationsManager;
class ReblendChainArray;
class ReplaceOptions;
class SolutionChangeData;
class TaperOperation;
class TaperOptions;
class TemporaryChamferLabelData;
class UpdateManager;
struct FaceChangePropagation;
struct FaceChangeRequest;
struct FaceReplacement;
struct FeatureBodyId;
struct KYMEntityTrackInfo;
struct KernelReport;
struct ReplacedFace;

// What a caller adds to one run of a face changer. Each may be left out.
struct FaceChangeRun {
  FaceChangeOptions* options = nullptr;  // take in those of the changer, and count in their place
  KYMEntityTrackInfo* tracking = nullptr;
  std::vector<MappingData*> mappings;  // they follow their entities
  KernelReport* report = nullptr;
  CutAndPaster* cutAndPaster = nullptr;  // with it the operations are filtered already
};

// One change of faces: it is told what each face does, works out what follows, and changes the model. Made for one
// change, and gone after it.
class FaceChanger {
 public:
  using Changes = std::map<int, GeometryChangeForUpdate>;  // by entity

  // For edits without a configure: what follows the faces is given.
  FaceChanger(Interaction* interaction, const ReblendChainArray& reblends, const OffsetDataArray& offsets,
              const ChamferChainArray& chamfers, const LaminarEdgeControlDataUnitArray& laminarEdges,
              const CoincidentControlDataArray& coincidents, QOR::StepFaceType selectedFaces,
              QOR::StepFaceType otherFaces);
  // For the update of a staged edit. The connections are what its configure has found; they are used up.
  FaceChanger(Interaction* interaction, const std::set<QORBody>& bodies, bool recordsSolutionChanges,
              SolutionChangeData* solutionChanges, ConfigureConnectionArray& connections,
              const LaminarEdgeControlDataUnitArray& laminarEdges, QOR::StepFaceType selectedFaces,
              QOR::StepFaceType otherFaces);
  ~FaceChanger();
  FaceChanger(const FaceChanger&) = delete;
  FaceChanger& operator=(const FaceChanger&) = delete;

  Interaction* GetInteraction() const { return interaction_; }
  UpdateManager* GetUpdateManager() const { return updateManager_; }  // null until the setup
  void SetUpdateManager(UpdateManager* updateManager) { updateManager_ = updateManager; }
  KYMOperationDataManager& GetOperationDataManager() { return store_; }
  ConfigureConnectionArray& GetConfigureConnections() { return *connections_; }
  OperationPacket& TestGetOperationPacket() { return working_; }
  FaceChangeOptions& TestGetFaceChangeOptions() { return options_; }
  void SetFeatureBodyIds(std::vector<FeatureBodyId>* features) { features_ = features; }
  void SetTopologyChangedFlag(bool* flag) { isTopologyChanged_ = flag; }
  void AddTemporaryBodies(const std::vector<int>& bodies) {  // they go with the changer
    temporaryBodies_.insert(temporaryBodies_.end(), bodies.begin(), bodies.end());
  }
  void BackupOperationPacket() { backup_ = working_; }
  void RestoreOperationPacket() { working_ = backup_; }

  // Setup from what a solve has moved. [FaceChangerSetup.cpp]
  // False when the changes do not go together. The changes must outlive the changer; sketches and profiles add theirs.
  bool Setup(Changes& changes, OperationsManager* operations, UpdateManager* updateManager,
             const Changes* additionalChanges);
  bool SetupForSingleBody(Changes& changes, OperationsManager* operations, const QORBody& body,
                          UpdateManager* updateManager);
  void StoreFaceOperation(int face, KYMFaceChangeOperationData* operation, bool isOwn);
  // For sketches, whose edges move themselves: each stands in the place of a face. [FaceChangerWires.cpp]
  bool SetupForWires(Changes& changes, OperationsManager& operations, UpdateManager& updateManager,
                     const Changes* additionalChanges);

  // For staged operations, which say themselves what their own faces do. [FaceChangerOperations.cpp,
  // FaceChangerProfiles.cpp]
  const std::set<QORBody>& GetBodies() const { return bodies_; }
  bool IsInBodies(int entity);
  // The change of a face, which says nothing yet. Null when the face lies on another body.
  KYMFaceChangeOperationData* AddOwnOperation(int face);
  void KeepThicknessOfPlates(const std::vector<int>& faces);
  void AddOwnChamferEditOperation(const ChamferDataUnit& chamfer);
  // The seeds go where the solver has put them. False when one of them cannot.
  bool AddSolvedSeedChanges(Operation& operation);
  // The seeds, each once; the solver adds nothing to them any more. Those of profiles stand for what was swept from
  // them.
  std::vector<int> CollectEntitiesMappingProfileEntities(Operation& operation);
  bool GetSweptEntity(int entity, int& swept) const;  // false when an entity of a profile has none
  bool IsSweptFace(int face) const;
  std::set<int> GetChangedEntities() const;  // that the solve has moved
  bool RecordsSolution() const { return solutionChanges_ != nullptr; }
  QOR::StepFaceType GetOtherFacesStep() const { return otherFacesStep_; }
  FaceChangePropagation MakePropagation();

  // Faces whose solved change changes nothing, for reports of tests.
  struct NullChangeCounts {
    int identityTransforms = 0;
    int cylinderRadii = 0, sphereRadii = 0, torusRadii = 0, minorRadii = 0, angles = 0;
    int blendUnders = 0, chamferFaces = 0, offsetFaces = 0;
  };
  const NullChangeCounts& GetNullChangeCounts() const { return nullChanges_; }

  // Setups for edits that know what their faces do. Surfaces come with their senses: whether the face keeps the side of
  // the surface. [FaceChangerSetups.cpp]
  void SetupForBlends(const std::vector<BlendDataUnit>& blends);
  void SetupForChamferChains(const std::vector<std::vector<ChamferDataUnit>>& chains,
                             const EditChamfersOptions& options);
  void UseAllLaminarEdgeControls();
  const FaceGroups& GetAllEquivalentFaces() const { return equivalentFaces_; }
  bool SetupForOffsets(const std::vector<int>& faces, const std::vector<double>& distances, int alignment);
  // Each group is laid at a distance from the first face of its reference group.
  void SetupForCreateOffsetFaces(const std::vector<std::vector<int>>& faces,
                                 const std::vector<std::vector<int>>& referenceFaces,
                                 const std::vector<double>& distances, const CreateOffsetOptions* options,
                                 bool leavesFinishes);
  // The maps, when there are any, one for each face, name the partners of sheet faces.
  void SetupForPatches(const std::vector<int>& faces, const std::vector<int>& sheets, bool followDependents,
                       bool groupFaces, const std::vector<std::map<int, int>>& partners);
  void SetupForReplaceWithBody(const std::vector<int>& faces, int sheetBody);
  bool SetupForReplaceSurfacesWithSides(const std::vector<int>& faces, const std::vector<int>& surfaces,
                                        const std::vector<bool>& senses, const std::vector<bool>& keepParameterSides);
  void SetupForReplace(const std::vector<int>& faces, const std::vector<int>& surfaces, const std::vector<bool>& senses,
                       const ReplaceOptions* options);
  void SetupForReplaceSurfaces(const std::vector<ReplacedFace>& faces, const ReplaceOptions* options);
  void SetupForTapers(const std::vector<int>& faces, const std::vector<std::vector<int>>& edges,
                      const std::vector<double>& angles, const Vec& direction, const TaperOptions& options,
                      bool leavesFinishes);
  void SetupForTaperOperation(const std::vector<int>& faces, const Vec& direction,
                              const std::vector<std::vector<int>>& edges, double angle,
                              const TaperOperation& operation);
  void AddTaperOperations(const std::vector<int>& faces, const std::vector<std::vector<int>>& edges,
                          const std::vector<double>& angles, const Vec& direction,
                          const KYM_FACE_change_taper_o_s& options);
  void AddNullOperationToPacket(int entity);

  // The change itself. Answers 0 or an error, after which the model is as it was. [FaceChangerRun.cpp]
  int ChangeFaces(const FaceChangeRun& run = {});
  // One operation for each face and what follows from it. [FaceChangerFilter.cpp]
  void FilterOperations();
  void ApplyLaminarEdgeControls(FaceChangeOptions& options);
  // Drops operations that need a removed face. Answers whether any was dropped, and which faces are left.
  // [FaceChangerRemoval.cpp]
  bool RemoveFacesFromOperations(const std::set<int>& removedFaces, std::set<int>& keptFaces);
  static bool IsValidWithFacesRemoved(const KYMFaceChangeOperationData& operation, const std::set<int>& removedFaces);

  // What will change. [FaceChangerQueries.cpp]
  std::vector<int> GetFacesToChange() const;  // one for each operation
  int GetNumberOfFacesToChange() const { return static_cast<int>(working_.operations.size()); }
  FaceOperation GetFaceToChange(int index) const;   // without a face behind the last one
  std::vector<int> GetFacesForCutAndPaste() const;  // faces that can be taken out with a rigid lump

  // Operations for a face and what goes with it. A face that has one of the kind keeps it. [FaceChangerAdders.cpp]
  void AddOperation(int face, KYMFaceChangeOperationData* operation, bool keepOrigin);
  void AddBlendChangeOperation(int face, double oldRadius, double newRadius, const BlendDataUnit* blend);
  void AddChamferEditOperation(const ChamferDataUnit& chamfer);
  void AddDependentChamferOperation(const ChamferDataUnit& chamfer);
  void AddDependentOffsetOperation(int face, int referenceFace, double thickness, int alignment);
  void AddOffsetOperation(int face, double distance, int alignment, const KYM_FACE_change_offset_o_s* options);
  void AddReplaceSurfaceOperation(int face, int surface, bool sense, const KYM_FACE_change_replace_o_s* options);
  void AddTaperOperation(int face, const Vec& direction, double angle, const std::vector<int>& edges,
                         const KYM_FACE_change_taper_o_s* options);
  void AddTransformOperation(int face, int transform, QOR::StepFaceType stepFaces);
  void AddNullOperation(int face);  // unless it has any operation
  // What hangs on the face. A change, which may be null, is given to all faces of its side.
  void AddOffsetDataOperations(int face, GeometryChangeForUpdate* change);
  bool AddReblendChainOperations(int face, const GeometryChangeForUpdate& change);
  void AddDependentBlendAndChamferOperations(const std::vector<int>& faces);

  // A chamfer's face bears its label while the faces change.
  void AddTemporaryChamferLabel(const TemporaryChamferLabelData& label);
  void RemoveTemporaryChamferLabels();

  // Each makes the operation one of a kind. Options that are given are copied. [FaceChangerRecords.cpp]
  static void s_GenerateOffsetData(KYMFaceChangeOperationData& operation, const KYM_FACE_change_offset_o_s* options,
                                   int alignment, double distance, QOR::StepFaceType stepFaces);
  static void s_GeneratePatchData(KYMFaceChangeOperationData& operation, int sheet,
                                  const KYM_FACE_change_patch_o_s* options);
  static void s_GenerateRadiateData(KYMFaceChangeOperationData& operation, const Vec& position, const Dir& direction,
                                    double radial, double axial);
  static void s_GenerateReplaceSurfaceData(KYMFaceChangeOperationData& operation, int surface, bool sense,
                                           const KYM_FACE_change_replace_o_s* options);
  static void s_GenerateTaperData(KYMFaceChangeOperationData& operation, const Vec& direction, double angle,
                                  const std::vector<int>& edges, const KYM_FACE_change_taper_o_s* options);
  static void s_GenerateTransformData(KYMFaceChangeOperationData& operation, int transform,
                                      QOR::StepFaceType stepFaces);

 private:
  friend class FaceChangerTester;

  using FaceOperations = std::vector<FaceOperation>;

  // The run.
  void RemoveDeadFaces(OperationPacket& packet);
  int ChangeFacesOnAlternateBodies(FaceChangeOptions& options, const FaceChangeRun& run);
  int ChangeModel(const OperationPacket& packet, FaceChangeOptions& options, const FaceChangeRun& run);

  // Steps of the setup.
  bool SetupFromOperations(OperationsManager& operations);
  bool SetupFaceChanges(const std::vector<int>& faces, bool isOwn);
  void AddReblendsOfFace(int face, bool isOwn);
  void AddConnectionDependentOperations();
  void AddPacketConnectionDependentOperations();
  bool IsEdgeChangeToApply(int edge, GeometryChangeForUpdate& change) const;
  void CountNullChangeForTest(int face, GeometryChangeForUpdate& change);
  void AddOffsetsOfFaces(const std::vector<int>& faces);
  void AddFinishes(const std::vector<int>& reblendFaces, const std::vector<int>& rechamferFaces);
  void EndSetup();
  void CollectLaminarEdgeControls();
  void CollectLaminarEdgeControlsOfFace(int face);
  void PropagateProfileAndSketchChanges(const Changes* additionalChanges);  // [FaceChangerWires.cpp]

  // Steps of the filtering. [FaceChangerFilter.cpp]
  void RecordSolutionChanges();
  void OrderOperationsByFaceGroups();
  int MergeTransformOperations();
  void DeleteUnusedReplacementSurfaces();

  // What hangs on the changed faces, edges and connectors. [FaceChangerAdders.cpp]
  void HoldFixedEnds();
  void AddEdgeChanges();
  void AddBendlessConnectorEdgeChanges();

  // Solved changes of faces become operations, which are appended. False when a face cannot change so.
  // [FaceChangerShapes.cpp]
  bool AddTransformChange(int face, GeometryChangeForUpdate& change, FaceOperations& operations);
  bool AddSizeChange(int face, GeometryChangeForUpdate& change, FaceOperations& operations);
  bool AddGeometryChangeOperation(int face, GeometryChangeForUpdate& change);
  bool MakeReplacement(int face, const GeometryChangeForUpdate& change, KYMFaceChangeOperationData& operation);
  bool ShiftPlane(int face, const GeometryChangeForUpdate& change, KYMFaceChangeOperationData& operation);
  void RecordSolution(const GeometryChangeForUpdate& change, KYMFaceChangeOperationData& operation) const;
  QOR::StepFaceType GetStepFacesOf(int face) const;

  // Faces that were swept from the edges of profiles, whose edges change with them. [FaceChangerProfiles.cpp]
  bool AddProfileOrSizeChange(int face, int profileEdge, GeometryChangeForUpdate& change, FaceOperations& operations);
  int MakeSweptSurface(int profileEdge, const GeometryChangeForUpdate& change, int& curve);
  void MoveSweptEdgesAtProfileVertices(int profileEdge, int newCurve);
  void KeepProfileCurveLabels(int face);
  void AddProfileEdgeChange(int face, const KYMFaceChangeOperationData& operation, FaceChangeOptions& options);
  void ScaleProfileEdge(int edge, int transform, FaceChangeOptions& options);
  void ReplaceProfileCircle(int face, int edge, const FaceReplacement& replacement, FaceChangeOptions& options);

  Interaction* interaction_;
  UpdateManager* updateManager_ = nullptr;
  std::set<QORBody> bodies_;
  QOR::StepFaceType selectedFacesStep_;  // StepFaceOff: the next one counts for all faces
  QOR::StepFaceType otherFacesStep_;
  SolutionChangeData* solutionChanges_ = nullptr;  // null when nobody wants them
  LaminarEdgeControlDataUnitArray laminarEdgeControls_;
  std::unique_ptr<ConfigureConnectionArray> ownConnections_;  // null when the caller has them
  ConfigureConnectionArray* connections_;
  Changes* changes_ = nullptr;                      // what the solve has moved
  std::vector<FeatureBodyId>* features_ = nullptr;  // for the change of the model, as the next
  bool* isTopologyChanged_ = nullptr;

  KYMOperationDataManager store_;
  FaceOperations stored_;  // not in a packet yet
  OperationPacket working_, backup_;
  FaceChangeOptions options_;
  bool isOwnOperation_ = false;               // what is added comes from the edit itself
  bool isAnyEntityLost_ = false;              // the kernel does not tell where one is
  std::set<int> handledEntities_;             // seeds, to which the solve adds nothing
  std::vector<std::vector<int>> faceGroups_;  // faces of the staged operations, which come first
  FaceGroups equivalentFaces_, dependentFaces_;
  std::list<TemporaryChamferLabelData> chamferLabels_;
  std::vector<int> temporaryBodies_;
  std::vector<int> madeSurfaces_;  // for faces that take them; what none has taken goes with the changer
  NullChangeCounts nullChanges_;
};

}  // namespace VOVERAD019
