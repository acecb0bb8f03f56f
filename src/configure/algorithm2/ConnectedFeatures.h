#pragma once

#include <map>
#include <set>
#include <vector>

#include "common/TagSet.h"
#include "configure/algorithm2/ConfigureStep.h"
#include "host/Names.h"
#include "interaction/base/Orderings.h"

namespace VOVERAD019 {

class ConfigureRule;
class CoordinateSystem;
class Object;
class Reference;
class ReferenceBase;
class Rule;
class TaggedEntity;

// Features that an entity belongs to or carries: those that move as a whole, and those that the host makes anew.
class ConnectedFeatures : public ConfigureStep {
 public:
  explicit ConnectedFeatures(ConfigureManager2& manager) : ConfigureStep(manager) {}

  // Complex features. False when the host's callback failed, which fails the configure. [ConnectedFeatures.cpp]
  bool AddConnectedComplexProceduralFeatureData(int entity);
  bool AddAllCPFsThatShareSeedGeometry(int entity);
  bool ProcessComplexProceduralFeature(int feature);
  bool IsCPFProcessed(int feature) const { return processedComplexFeatures_.contains(feature); }

  // Rigid features. [ConnectedFeaturesRigid.cpp]
  void AddConnectedRigidRPFData(const RefDefPair& pair, RigidTies* ties = nullptr);
  void ProcessRigidProceduralFeature(int feature);
  bool AddConnectedBodyCoordinateSystem(const RefDefPair& pair, RigidTies* ties);
  bool RigidFeatureHasLayerFace(QOR::Version version, int face, int rigidFeature);
  void RemoveFacesOfSameRigidFeature(int face, std::vector<int>& faces);  // also those that the feature rests on

  // Around the configure. [ConnectedFeaturesResults.cpp]
  bool SetPlatesChangingRadius();                // false when the host stops it
  std::vector<int> CalculateRecreateFeatures();  // once the library has configured

 private:
  friend class ConfigureManager2Tester;

  using PairSet = std::set<RefDefPair, RefDefPairLessThan>;

  // What the host has told of a complex feature.
  struct Construction {
    std::vector<Rule*> rules;
    std::vector<const ReferenceBase*> references;
  };
  // One way each from an entity to the complex features that it leads to.
  bool AddConnectedDirectCPFData(int entity);
  bool AddConnectedDependentCPFData(int entity);
  bool AddConnectedBendConstructionCPFData(int entity);
  bool AddConnectedPlateConstructionCPFData(int entity);
  bool ProcessCPFOfIdentifier(int entity, int identifier);  // false when the body has several
  bool ConstructFeature(int feature);
  bool TakeConstructionObject(int feature, TaggedEntity* object, Construction& construction);
  bool TakeEquations(const QOR::Array<QOR::Array<QOR::IntegerDoublePair>>& equations);
  std::set<int> FindThicknessFaces(const Construction& construction) const;

  // Rigid features.
  void AddConnectedRPFDataFromTopology(int entity, RigidTies* ties);
  void AddConnectedRPFDataFromConnectedCSys(const RefDefPair& pair, RigidTies* ties);
  void AddConnectedDependentRPFData(int entity);
  void TieEntitiesOfRPF(int feature, RigidTies& ties);  // once
  void SetUpRigidFeatureUnder(int under, int feature, bool skipRigidity);
  void AddDNMToFeatureUnderSet(int feature, int under);
  void GenerateRPFRigidityRules(int under, int feature);

  // Results.
  bool AddPlatesChangingRadiusWith(std::set<int>& plates);
  struct Reached {
    PairSet ableToMove;
    std::set<int> configured;
  };
  bool IsCPFAbleToMove(int feature, const Reached& reached) const;
  bool CanThicknessFaceMove(int face) const;
  void AddFeaturesOfCornersAndRows(std::set<int>& features) const;
  void AddFeaturesOfCorner(int under, std::set<int>& seen, std::set<int>& features) const;
  std::vector<int> AddFeaturesOfRows(int bend, std::set<OccurrenceLessThan::Key, OccurrenceLessThan>& seen,
                                     std::set<int>& features) const;
  bool IsPlateEndAbleToMove(int plate, int connector) const;
  bool CanBendFollowFlange(int bend) const;
  bool IsBetweenTwoKeptCorners(int bend) const;
  bool HasPlainBendShape(int bend) const;

  std::set<int> processedForComplexFeatures_;  // entities
  TagSet followedSeedGeometries_;              // the same
  std::set<int> processedComplexFeatures_;
  std::map<int, PairSet> constructionEntities_;  // by complex feature: what its construction names
  std::set<int> processedRigidFeatures_;
  std::set<int> collectedRigidFeatures_;
};

}  // namespace VOVERAD019
