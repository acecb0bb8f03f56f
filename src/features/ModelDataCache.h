#pragma once

#include <map>
#include <set>
#include <vector>

#include "host/Names.h"

namespace VOVERAD019 {

class BlendChainDataUnit;
class ChamferDataUnit;
class Interaction;
class LaminarEdgeControlDataUnit;
class QOROffsetData;
class Slotdog;
class TemporaryNotchBlendLabelManager;
struct EntityIdentifyChamfersOptions;
struct KYMIdentifyBlendsOptions;

// What the toolkit has answered about the model, for the span of one configure or one question.
class ModelDataCache {
 public:
  using Tags = std::vector<int>;
  using TagGroups = std::vector<Tags>;

  explicit ModelDataCache(Interaction* interaction);
  ~ModelDataCache();

  // How it is filled.
  void SetAllowAdditionalExpansion(bool allow);  // a question may answer others along with it
  int PrePopulateCacheWithFalse(const Tags& entities, bool setNotBlend, bool setNoDependentBlends);
  int GetOperationsSeen() const { return operationsSeen_; }
  void AddOperationsNonBlendFaces(const Tags& faces, int operationCount);  // faces that operations treat as no blends
  const std::set<int>& GetMutuallyDependentRibbonBreakers() const;
  // Who labels the notches that are found. Null takes it back.
  void SetTemporaryNotchBlendLabelManager(TemporaryNotchBlendLabelManager* labels) { notchBlendLabels_ = labels; }

  // Blends.
  int FaceIdentifyBlends(const KYMIdentifyBlendsOptions& options, const Tags& faces, QOR::BlendIdentifyType type,
                         BlendChainDataUnit* chains, Tags* blends, std::vector<double>* radii, QOR::ResultType* result);
  bool EntityGetBlendExcChain(int entity, Tags& blends);
  bool EntityGetBlendExcChainWithMutuallyDependent(int entity, Tags& blends);
  bool EntityGetBlendExcChainWithMutuallyDependent(const Tags& entities, Tags& blends);
  bool EntityGetBlendIncChain(int entity, Tags& blends);
  bool EntityGetBlendIncChainWithMutuallyDependent(int entity, Tags& blends);
  bool EntityGetBlendRadius(int entity, double& radius);
  bool EntityGetBlendRadiusWithMutuallyDependent(int entity, double& radius);
  bool EntityGetBlendUnders(int entity, Tags& unders);
  bool EntityGetBlendUnders(int entity, TagGroups& undersBySide);
  bool EntityGetBlendUndersWithMutuallyDependent(int entity, Tags& unders);
  bool EntityGetBlendUndersWithMutuallyDependent(int entity, TagGroups& undersBySide);
  bool EntityGetDependentBlends(int entity, Tags& blends);
  bool EntityGetDependentBlends(const Tags& entities, Tags& blends);
  bool EntityGetDependentBlendsWithMutuallyDependent(int entity, Tags& blends);
  bool EntityGetDependentBlendsWithMutuallyDependent(const Tags& entities, Tags& blends);
  bool EntityGetMutuallyDependentBlends(int entity, Tags& blends);
  bool EntityGetMutuallyDependentBlendsNoChecks(int entity, Tags& blends);
  bool EntityIsBlend(int entity);
  bool EntityIsBlend(const Tags& entities, Tags& blends);
  bool EntityIsBlendWithMutuallyDependent(int entity);
  bool EntityIsBlendWithMutuallyDependent(const Tags& entities, Tags& blends);
  bool EntityIsBlendLabelledOnly(int entity);
  bool EntityIsBlendUnder(int entity);
  bool EntityIsBlendUnderLabelledOnly(int entity);
  bool EntityIsMutuallyDependentBlendNoChecks(int entity);

  // Chamfers, slots and the edges of sheets.
  int EntityIdentifyChamfers(const Tags& entities, QOR::ChamferIdentifyType type,
                             const EntityIdentifyChamfersOptions& options, Tags* chamfers,
                             std::vector<std::vector<ChamferDataUnit>>* chains, QOR::ResultType* result);
  bool EntityGetDependentChamfers(int entity, const EntityIdentifyChamfersOptions& options, Tags* chamfers,
                                  QOR::ResultType* result);
  int EntityGetChamferUnders(int entity, Tags* unders, const EntityIdentifyChamfersOptions& options,
                             QOR::ResultType* result);
  int EntityGetChamferUnders(int entity, TagGroups* undersBySide, const EntityIdentifyChamfersOptions& options,
                             QOR::ResultType* result);
  bool EntityIsChamfer(int entity, const EntityIdentifyChamfersOptions& options, QOR::ResultType* result);
  bool EntityIsChamfer(const Tags& entities, const EntityIdentifyChamfersOptions& options, Tags& chamfers,
                       QOR::ResultType* result);
  bool EntityIsChamferUnder(int entity, const EntityIdentifyChamfersOptions& options, QOR::ResultType* result);
  int FaceFindSlotdogs(int face, std::vector<Slotdog>& slots);
  bool EntityHasLaminarEdgeControl(int entity);
  bool EntityGetLaminarEdgeControls(int entity, std::vector<LaminarEdgeControlDataUnit>& controls);

  // Offsets, plates, connectors.
  bool FaceGetCoiControlFaces(int face, Tags& faces);
  bool FaceGetOffsetData(int face, std::vector<QOROffsetData>& offsets);
  bool FaceGetOpposedOffsetData(int face, QOROffsetData& offset);
  bool FaceGetOffsetFaces(int face, Tags& opposed, Tags& aligned);
  bool FaceIsInOffset(int face);
  int FaceGetPlate(int face);
  bool FaceIsLayerFace(int face);
  bool FaceIsThicknessFace(int face);
  int DetermineCPFForConnector(int connector);
  int DetermineConnectorForCPF(int feature);

  // Features.
  int TopolGetFeature(int topology);
  int TopolGetComplexFeature(int topology);
  int TopolGetRigidFeature(int topology);
  bool TopolHasFeature(int topology);
  bool TopolHasComplexFeature(int topology);
  bool TopolHasRigidFeature(int topology);
  bool TopolHasNonVariationalComplexFeature(int topology);
  bool TopolHasAssociatedNonVariationalComplexFeature(int topology);
  bool TopolIsRemainVariational(int topology);
  bool EntityHasDependentComplexFeature(int entity);
  bool EntityHasDependentRigidFeature(int entity);
  bool EntityHasDependentFeature(int entity);

 private:
  const std::vector<LaminarEdgeControlDataUnit>& LaminarEdgeControlsOf(int entity);

  Interaction* interaction_;
  TemporaryNotchBlendLabelManager* notchBlendLabels_ = nullptr;
  int operationsSeen_ = 0;
  std::map<int, std::vector<LaminarEdgeControlDataUnit>> laminarEdgeControls_;  // as far as asked
};

}  // namespace VOVERAD019
