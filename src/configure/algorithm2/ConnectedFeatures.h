#pragma once

#include <set>
#include <vector>

#include "configure/algorithm2/ConfigureStep.h"
#include "host/Names.h"

namespace VOVERAD019 {

class CoordinateSystem;

// Features that an entity belongs to or carries: those that move as a whole, and those that the host makes anew.
class ConnectedFeatures : public ConfigureStep {
 public:
  explicit ConnectedFeatures(ConfigureManager2& manager) : ConfigureStep(manager) {}

  // Complex features. False when the host's callback failed, which fails the configure. [ConnectedFeatures.cpp]
  bool AddConnectedComplexProceduralFeatureData(int entity);
  bool AddAllCPFsThatShareSeedGeometry(int entity);
  bool ProcessCPF(int feature);
  bool IsCPFProcessed(int feature) const { return processedComplexFeatures_.contains(feature); }

  // Rigid features. [ConnectedFeaturesRigid.cpp]
  void AddConnectedRigidRPFData(const RefDefPair& pair, RigidTies* ties = nullptr);
  void ProcessRPF(int feature);
  bool AddConnectedBodyCoordinateSystem(const RefDefPair& pair, RigidTies* ties);

  // Around the configure. [ConnectedFeaturesResults.cpp]
  bool SetPlatesChangingRadius();                // false when the host stops it
  std::vector<int> CalculateRecreateFeatures();  // once the library has configured
  bool IsCPFAbleToMove(int feature) const;
  bool RigidFeatureHasLayerFace(QOR::Version version, int face, int rigidFeature);
  void RemoveFacesOfSameRigidFeature(int face, std::vector<int>& faces);  // also those that the feature rests on

 private:
  bool AddConnectedPlateConstructionCPFData(int entity);
  bool ProcessCPFOfIdentifier(int entity, int identifier);  // false unless the body has just one
  void FollowRPF(int feature, int entity, RigidTies* ties);
  void FollowRPFsOfCoordinateSystems(const RefDefPair& pair, RigidTies* ties);
  bool AddBodyCoordinateSystem(CoordinateSystem& system, RigidTies* ties);
  bool AddPlatesChangingRadiusWith(std::set<int>& plates);
  void CompleteRecreateFeatures(std::set<int>& features);

  std::set<int> processedForComplexFeatures_;  // entities
  std::set<int> processedComplexFeatures_;
  std::set<int> processedRigidFeatures_;
};

}  // namespace VOVERAD019
