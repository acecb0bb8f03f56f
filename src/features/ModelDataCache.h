#pragma once

#include <map>
#include <memory>
#include <optional>
#include <set>
#include <span>
#include <unordered_map>
#include <vector>

#include "host/Names.h"

namespace VOVERAD019 {

class BlendChainDataUnit;
class BlendDataObject;
class BodyInformationCache;
class ChamferDataObject;
class ChamferDataUnit;
class DataCacheObject;
class FeatureDataObject;
class FeatureFinder;
class Interaction;
class InteractionBase;
class LaminarEdgeControlDataUnit;
class OffsetDataObject;
class QOROffsetData;
class SheetMetalDataObject;
class Slotdog;
class TemporaryNotchBlendLabelManager;
enum class RPFFaceState : int;
struct EntityIdentifyChamfersOptions;
struct IdentifiedBlends;
struct IdentifiedChamfers;
struct KYMIdentifyBlendsOptions;

// What the toolkit has answered about the model, for the span of one configure or one question. An answer stays until
// the cache is dropped, so the model may not change meanwhile.
//
// Questions answer no, and leave their outputs alone, for entities that they are not about. Lists that are outputs are
// replaced.
class ModelDataCache {
 public:
  using Tags = std::vector<int>;
  using TagGroups = std::vector<Tags>;
  using ChamferChains = std::vector<std::vector<ChamferDataUnit>>;

  explicit ModelDataCache(Interaction* interaction);
  ~ModelDataCache();
  ModelDataCache(const ModelDataCache&) = delete;
  ModelDataCache& operator=(const ModelDataCache&) = delete;
  Interaction* GetInteraction() const { return interaction_; }

  // How it is filled. [ModelDataCache.cpp]
  void SetAllowAdditionalExpansion(bool allow) { allowAdditionalExpansion_ = allow; }  // one question answers more
  void SetBlendQueriesSuppressed(bool isSuppressed) { blendQueriesSuppressed_ = isSuppressed; }  // no face is a blend
  int PrePopulateCacheWithFalse(const Tags& entities, bool setNotBlend, bool setNoDependentBlends);
  int PrePopulateCacheWithKnownNonChamfers(const Tags& faces);
  int GetOperationsSeen() const { return operationsSeen_; }
  void AddOperationsNonBlendFaces(const Tags& faces, int operationCount);  // faces that operations treat as no blends
  // Who labels the notches that are found. Null takes it back.
  void SetTemporaryNotchBlendLabelManager(TemporaryNotchBlendLabelManager* labels) { notchBlendLabels_ = labels; }
  const KYMIdentifyBlendsOptions& GetIdentifyBlendsOptions();  // those of its own questions
  bool CanUseBlendDataCache(const KYMIdentifyBlendsOptions& options) const;
  bool CanUseChamferDataCache(const EntityIdentifyChamfersOptions& options) const;
  static bool ChamferOptionsAreCompatibleWithCacheData(const EntityIdentifyChamfersOptions& a,
                                                       const EntityIdentifyChamfersOptions& b);

  // What it has done and knows, for diagnostics.
  struct Counters {
    int isBlendData = 0;                                  // blends and others that became known
    int prePopulate = 0, populate = 0, postPopulate = 0;  // written by callers, by one answer, by a whole question
    int kymCalls = 0;
    double totalKYMTime = 0;                       // seconds
    int fullyUsed = 0, semiUsed = 0, notUsed = 0;  // questions that the cache answered, in part, or not at all
    int identifyKnownChamfer = 0;
    int findGeometricChamfers = 0;
  };
  const Counters& GetCounters() const { return counters_; }
  int GetCacheSize() const { return static_cast<int>(entityData_.size()); }
  bool AnyBlendDataCached() const;
  bool AnyChamferDataCached() const;
  bool AnySheetMetalBodyCached();

  // Blends. [ModelDataCacheBlends.cpp, ModelDataCacheRibbons.cpp, ModelDataCacheIdentifyBlends.cpp]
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
  bool BodyCanHaveLabelledBlends(int entity);
  bool EntityIsBlendUnder(int entity);
  bool EntityIsBlendUnderLabelledOnly(int entity);
  bool EntityIsMutuallyDependentBlendNoChecks(int entity);
  bool CanAnswerBlendQueries(const Tags& entities) const;

  // Blends that rest on each other. They are no blends, but for every other one of a ribbon: a row of them that ends at
  // faces which break it. [ModelDataCacheRibbons.cpp]
  struct Ribbon {
    std::map<int, TagGroups> members;  // with their unders by side
    std::set<int> blends;              // the members that count as blends
    bool isResolved = false;
  };
  const std::set<int>& GetMutuallyDependentRibbonBreakers() const { return ribbonBreakers_; }
  void SetMutuallyDependentRibbonBreakers(const std::set<int>& breakers);  // they are no blends from now on
  // The partners are blends on which it rests, and which rest on it. A labelled one can be asked to have only labelled
  // partners. The unders may be known, and that it is a blend.
  bool EntityIsMutuallyDependentBlend(int face, bool checkLabels, bool isKnownBlend, const Tags* unders = nullptr,
                                      Tags* partners = nullptr);
  Ribbon GenerateRibbonForMutuallyDependentBlend(int face);
  void PrePopulateCacheForMutuallyDependentBlend(int face, const TagGroups& unders, bool isBlend);
  void PrePopulateCacheForNonRibbonBlend(int entity);
  bool FaceIsRibbonBlend(int face, const KYMIdentifyBlendsOptions* options = nullptr);

  // Chamfers, slots and the edges of sheets. Without options those of the interaction hold.
  // [ModelDataCacheChamfers.cpp, ModelDataCacheQueries.cpp]
  bool EntityIsChamfer(int entity, QOR::ResultType* result = nullptr);
  bool FaceIsChamfer(int face, QOR::ResultType* result = nullptr);
  bool CanPlaneBeBlendOrChamfer(int face);  // or any other plane of its body
  bool FaceIsChamferUnder(int face, QOR::ResultType* result = nullptr);
  bool EntityGetDependentChamfers(int entity, Tags* chamfers, QOR::ResultType* result = nullptr);
  int EntityGetChamferUnders(int entity, Tags* unders, QOR::ResultType* result = nullptr);
  int EntityGetChamferUnders(int entity, TagGroups* undersBySide, QOR::ResultType* result = nullptr);
  int EntityIdentifyChamfers(const Tags& entities, QOR::ChamferIdentifyType type,
                             const EntityIdentifyChamfersOptions& options, Tags* chamfers,
                             std::vector<std::vector<ChamferDataUnit>>* chains, QOR::ResultType* result);
  bool EntityGetDependentChamfers(int entity, const EntityIdentifyChamfersOptions& options, Tags* chamfers,
                                  QOR::ResultType* result);
  int EntityGetChamferUnders(int entity, Tags* unders, const EntityIdentifyChamfersOptions& options,
                             QOR::ResultType* result = nullptr);
  int EntityGetChamferUnders(int entity, TagGroups* undersBySide, const EntityIdentifyChamfersOptions& options,
                             QOR::ResultType* result = nullptr);
  bool EntityIsChamfer(int entity, const EntityIdentifyChamfersOptions& options, QOR::ResultType* result);
  bool EntityIsChamfer(const Tags& entities, const EntityIdentifyChamfersOptions& options, Tags& chamfers,
                       QOR::ResultType* result);
  bool EntityIsChamferUnder(int entity, const EntityIdentifyChamfersOptions& options, QOR::ResultType* result);
  int FaceFindSlotdogs(int face, std::vector<Slotdog>& slots);
  bool EntityHasLaminarEdgeControl(int entity);
  bool EntityGetLaminarEdgeControls(int entity, std::vector<LaminarEdgeControlDataUnit>& controls);

  // Offsets, plates, connectors. [ModelDataCacheQueries.cpp]
  bool FaceGetCoiControlFaces(int face, Tags& faces);
  bool FaceGetOffsetData(int face, std::vector<QOROffsetData>& offsets);
  bool FaceGetAllignedOffsetData(int face, QOROffsetData& offset);
  bool FaceGetOpposedOffsetData(int face, QOROffsetData& offset);
  bool FaceGetOffsetFaces(int face, Tags& ownSide, Tags& otherSide);
  bool FaceIsInOffset(int face);
  int FaceGetPlate(int face);
  bool FaceIsLayerFace(int face);
  bool FaceIsThicknessFace(int face);
  int DetermineCPFForConnector(int connector);
  int DetermineConnectorForCPF(int feature);

  // Features. [ModelDataCacheQueries.cpp]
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
  RPFFaceState EntityGetRPFFaceState(int entity);

  // For the classes that the cache is made of.
  DataCacheObject& GetOrMakeDataCacheObject(int entity);
  BlendDataObject* GetBlendDataObject(int entity);      // null for what is neither face nor edge
  BlendDataObject& GetBlendDataOfFace(int face);        // or of an edge
  ChamferDataObject* GetChamferDataObject(int entity);  // the same
  FeatureFinder& GetOrMakeFeatureFinder();
  BodyInformationCache& GetBodyInformation() { return *bodies_; }
  bool FaceIsBlendCandidate(int face, bool identifyChamfers);  // it looks like one, or like a chamfer
  // What the toolkit says of the faces among them.
  IdentifiedChamfers CallIdentifyChamfers(const Tags& entities, QOR::ChamferIdentifyType type,
                                          const EntityIdentifyChamfersOptions& options);
  void CountPopulate() { ++counters_.populate; }
  void CountIsBlendData() { ++counters_.isBlendData; }
  void PopulateOffsetDataOfOtherFaces(int face, const QOROffsetData& relation);
  // Answers the toolkit's own opinion, after some have been turned down. False when the toolkit failed.
  bool IdentifyBlendsNoCachedData(const KYMIdentifyBlendsOptions& options, const Tags& entities,
                                  QOR::BlendIdentifyType type, bool isExpanded, bool checksMutualDependency,
                                  IdentifiedBlends& found);
  BlendChainDataUnit IdentifyBlendsWithoutChecks(const Tags& faces, QOR::BlendIdentifyType type);
  Tags AddCoiControlFaces(const Tags& faces);  // each once
  // The round faces on which a group of faces on one surface rests. Those of one of them may be known.
  Tags GetRadiusUndersOfCoiFaces(const Tags& group, int face, const Tags* undersOfFace);
  bool HasRadius(int entity) const;  // it is a cylinder, a torus, a circle or a B-curve
  bool CoiEntitiesAreInBlendIncChainWithoutMutuallyDependent(const Tags& entities);
  bool IsBoundarySheetMetalRPFBlend(int face);
  bool IsOperationsNonBlendFace(int face) const { return operationNonBlendFaces_.contains(face); }
  void SetEntityIsLabelledBlend(int entity);

 private:
  friend class ModelDataCacheTester;

  // [ModelDataCache.cpp, ModelDataCacheChamfers.cpp]
  bool IsCurrent() const;  // not made for one question alone
  bool IsFace(int entity) const;
  bool IsFaceOrEdge(int entity) const;
  bool CanBeChamfer(int entity, QOR::ResultType* result) const;
  bool CanIdentifyChamfers(std::span<const int> entities, const EntityIdentifyChamfersOptions& options);

  // [ModelDataCacheBlends.cpp]
  bool AskBlends(const KYMIdentifyBlendsOptions& options, const Tags& entities, QOR::BlendIdentifyType type,
                 Tags& blends);
  bool AskBlendRadius(const KYMIdentifyBlendsOptions& options, int entity, double& radius);
  bool IsUnderOfDependentBlend(const KYMIdentifyBlendsOptions& options, int entity);

  // How blends are identified. [ModelDataCacheIdentifyBlends.cpp]
  static Tags EachOnce(const Tags& entities);  // in their order
  void CountCacheUse(std::size_t asked, std::size_t pending);
  std::optional<IdentifiedBlends> FindCachedBlends(const KYMIdentifyBlendsOptions& options, int entity,
                                                   QOR::BlendIdentifyType type, bool wantsChains);
  bool ExpandFacesToIdentify(const KYMIdentifyBlendsOptions& options, QOR::BlendIdentifyType type, bool wantsChains,
                             Tags& entities);
  void SplitEntitiesToIdentify(const Tags& entities, QOR::BlendIdentifyType type, bool identifyChamfers,
                               bool isExpanded, Tags& faces, Tags& edges);
  int CallIdentifyBlends(const KYMIdentifyBlendsOptions& options, const Tags& faces, const Tags& edges,
                         QOR::BlendIdentifyType type, bool isExpanded, IdentifiedBlends& found);
  void AddAdditionalDependentBlends(const Tags& unders, IdentifiedBlends& found);
  Tags FindAdjacentLabelledBlends(int under, const std::set<int>& known);
  Tags FindLabelledBlendsAroundBlends(int under, const Tags& blends);
  void PopulateCacheFromResults(QOR::BlendIdentifyType type, const Tags& entities, bool isExpanded,
                                const IdentifiedBlends& found);
  void PopulateBlendDataFromChains(const BlendChainDataUnit& chains);
  void PopulateDependentBlendsFromChains(const Tags& entities, const BlendChainDataUnit& chains);
  bool FaceIsUnderCandidate(int face, bool identifyChamfers);
  bool EdgeHasCandidateGeometry(int edge, bool allowLine);
  bool EdgeHasCandidateNeighbour(int edge, bool allowLine);

  // How chamfers are identified. [ModelDataCacheChamfers.cpp]
  template <class Unders>
  int AskChamferUnders(int entity, Unders* unders, QOR::ResultType* result);
  IdentifiedChamfers IdentifyOwnChamfers(const Tags& entities, QOR::ChamferIdentifyType type,
                                         const EntityIdentifyChamfersOptions& options, bool wantsChains);
  IdentifiedChamfers IdentifyDependentChamfers(const Tags& entities, const EntityIdentifyChamfersOptions& options);
  IdentifiedChamfers IdentifyDependentChamfersGeometric(const Tags& seeds,
                                                        const EntityIdentifyChamfersOptions& options);
  std::optional<IdentifiedChamfers> FindCachedChamfers(int entity, const EntityIdentifyChamfersOptions& options,
                                                       bool wantsChains);
  Tags FilterChamferCandidates(const Tags& entities);
  void PopulateChamferDataFromChamfer(const ChamferDataUnit& chamfer);

  // Null for an entity that cannot have such data. [ModelDataCacheQueries.cpp]
  OffsetDataObject* GetOffsetDataObject(int face);
  SheetMetalDataObject* GetSheetMetalDataObject(int face);
  FeatureDataObject* GetFeatureDataObject(int entity);
  bool AskFeatureData(int entity, bool (FeatureDataObject::*question)());

  Interaction* const interaction_;
  bool allowAdditionalExpansion_ = false;
  bool blendQueriesSuppressed_ = false;
  TemporaryNotchBlendLabelManager* notchBlendLabels_ = nullptr;           // lent
  std::unordered_map<int, std::unique_ptr<DataCacheObject>> entityData_;  // of every entity asked about
  const std::unique_ptr<BodyInformationCache> bodies_;
  std::set<int> ribbonBreakers_;
  std::map<int, bool> coiInBlendIncChain_;
  std::map<int, int> connectorForCPF_, cpfForConnector_;
  int operationsSeen_ = 0;
  std::set<int> operationNonBlendFaces_;
  const std::unique_ptr<EntityIdentifyChamfersOptions> acceptableChamferOptions_;  // under which answers are kept
  std::unique_ptr<KYMIdentifyBlendsOptions> identifyBlendsOptions_;                // null until first needed
  std::unique_ptr<FeatureFinder> featureFinder_;                                   // the same
  Counters counters_;
};

// One question about the model, as InteractionBase::Model() hands it out: the running cache answers or, without one, a
// cache for this question alone. Who asks thousands of times makes a cache for all of them.
class ModelQuestion {
 public:
  explicit ModelQuestion(InteractionBase& interaction);
  ~ModelQuestion();
  ModelQuestion(const ModelQuestion&) = delete;
  ModelQuestion& operator=(const ModelQuestion&) = delete;

  ModelDataCache* operator->() const { return cache_; }

 private:
  InteractionBase& interaction_;
  ModelDataCache* cache_;
  const bool isOwn_;
};

}  // namespace VOVERAD019
