#pragma once

#include <deque>
#include <map>
#include <set>
#include <vector>

#include "configure/ConfigureConnection.h"
#include "host/Names.h"

namespace VOVERAD019 {

// Blends that are made again when faces change.
class ReblendConnection : public OldConfigureConnection {
 public:
  // What it rests on moves as one.
  bool AreUndersInOneCollection() const { return areUndersInOneCollection_; }
  void SetUndersInOneCollection() { areUndersInOneCollection_ = true; }
  bool IsSymmetryPreserving() const override { return true; }

 protected:
  using OldConfigureConnection::OldConfigureConnection;

 private:
  bool areUndersInOneCollection_ = false;
};

// One blend, which follows the faces that it rests on. The array of connections files it under those.
class ReblendFace : public ReblendConnection {
 public:
  ReblendFace(int entity, bool isSharp)
      : ReblendConnection(ConfigureConnectionTypeDependentBlend), entity_(entity), isSharp_(isSharp) {}

  int GetEntity() const { return entity_; }
  bool IsSharp() const { return isSharp_; }

  std::vector<int> ConfigureConnectionGetAllFaces() const override;
  std::vector<int> GetAllMasterFaces() const override { return {}; }
  void ConfigureConnectionKYMPropagationWithoutChainOperations(int face, const KYMFaceChangeOperationData& operation,
                                                               FaceChangePropagation& propagation) const override;
  std::vector<int> ConfigureConnectionGetNextSteps(int entity, Interaction& interaction) const override;

 private:
  int entity_;
  bool isSharp_;
};

// Blends of one radius, in a row.
class ReblendChain : public ReblendConnection {
 public:
  explicit ReblendChain(double radius = 0) : ReblendConnection(ConfigureConnectionTypeBlendChain), radius_(radius) {}
  ReblendChain(const std::vector<int>& blends, const std::vector<bool>& areSharp, double radius);
  // One blend; the additional faces are made again when its radius changes.
  ReblendChain(int blend, const std::vector<int>& additionalFaces, double radius, bool isSharp);

  void AddFace(int blend, bool isSharp) { faces_.emplace_back(blend, isSharp); }
  std::deque<ReblendFace>& GetFaces() { return faces_; }
  const std::deque<ReblendFace>& GetFaces() const { return faces_; }
  std::vector<int> GetBlendFaces() const { return ConfigureConnectionGetAllFaces(); }
  const std::vector<int>& GetAdditionalReblendFaces() const { return additionalFaces_; }
  bool HasSharpFace() const;
  double GetRadius() const { return radius_; }
  void SetRadius(double radius) { radius_ = radius; }

  std::vector<int> ConfigureConnectionGetAllFaces() const override;
  void ConfigureConnectionKYMPropagationWithoutDependentOperations(int face,
                                                                   const KYMFaceChangeOperationData& operation,
                                                                   FaceChangePropagation& propagation) const override;
  std::vector<int> ConfigureConnectionGetNextSteps(int entity, Interaction& interaction) const override;

 private:
  std::deque<ReblendFace> faces_;  // which stay where they are
  double radius_;
  std::vector<int> additionalFaces_;
};

// Chains of blends that change themselves, and dependent ones, which lean on a face that changes. A blend is in one
// chain at most, but can be in many dependent ones.
class ReblendChainArray {
 public:
  using Chains = std::deque<ReblendChain>;  // which stay where they are
  using Places = std::vector<std::size_t>;

  // A chain that shares a blend with another one joins it. The array of connections, if any, is told of what is new.
  // Answers the blends that were new.
  std::vector<int> AddChain(const ReblendChain& chain, ConfigureConnectionArray* connections);
  void AddDependentChain(int face, const ReblendChain& chain);  // it rests on the face
  // From now on all dependent chains of any of the faces rest on all of them. False when there is nothing to merge.
  bool MergeDependentChains(const std::vector<int>& faces, ConfigureConnectionArray* connections);
  // Blends that are not in a chain yet become one each, and keep their radius. Answers how many they were.
  int FindAndAddReblendChainData(QOR::Version version, const std::vector<int>& blends);
  // All blends that lean on the faces, but for the faces themselves and, when asked, those of complex features.
  void AddDependentChainsOfFaces(Interaction* interaction, const std::set<int>& faces, bool skipComplex);
  void UpdateBlendRadius(Interaction* interaction);  // as the model has it now
  void Clear() { *this = {}; }

  bool ContainsChain(const ReblendChain& chain) const;                       // one of the same blends and radius
  const ReblendChain* ContainsTagAsBlend(int blend) const;                   // its chain, null for none
  bool ContainsTagAsSharpBlend(int blend) const;                             // its chain has a sharp one
  std::vector<const ReblendChain*> ContainsTagAsBlendUnder(int face) const;  // the dependent chains that rest on it
  struct DependentBlend {
    std::vector<int> masterFaces;  // with repeats
    std::vector<const ReblendChain*> chains;
  };
  DependentBlend ContainsTagAsDependentBlend(int blend) const;  // empty for any other face

  const Chains& GetReblendChainVector() const { return chains_; }
  const Chains& GetDependentReblendChainVector() const { return dependentChains_; }
  Chains& GetReblendChainVector() { return chains_; }
  Chains& GetDependentReblendChainVector() { return dependentChains_; }
  const std::map<int, Places>& GetDependentChainsByFace() const { return dependentChainsOfFace_; }
  std::vector<int> GetDependentChainMasterFaces(const ReblendChain* chain) const;
  std::vector<int> GetAllBlendFaces() const { return GetBlendFaces(chains_); }
  std::vector<int> GetAllDependentBlendFaces() const { return GetBlendFaces(dependentChains_); }
  int GetTotalFaceCount() const { return static_cast<int>(dependentChains_.size() + chainOfBlend_.size()); }

 private:
  static std::vector<int> GetBlendFaces(const Chains& chains);

  Chains chains_;
  Chains dependentChains_;
  std::map<int, std::size_t> chainOfBlend_;
  std::map<int, Places> dependentChainsOfFace_;
  std::map<int, Places> dependentChainsOfBlend_;
  std::vector<std::vector<int>> masterFaces_;  // of each dependent chain
};

}  // namespace VOVERAD019
