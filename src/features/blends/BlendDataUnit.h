#pragma once

#include <set>
#include <vector>

#include "host/Enums.h"
#include "host/Names.h"

struct KYM_blend_data_s;

namespace VOVERAD019 {

class KYMIdentifyBlendsResults;
class SnapshotXMLIO;

// One blend face: what it rests on, and how. As the toolkit takes it: KYMBlendStructs.
class BlendDataUnit {
 public:
  using Unders = std::vector<std::vector<int>>;

  BlendDataUnit() = default;
  explicit BlendDataUnit(const QOR::BlendData& data);
  BlendDataUnit(int face, const KYM_blend_data_s& data);

  int blendFace = 0;
  Unders unders;  // the faces of each side; 0 for one that is not in the model
  std::vector<QOR::BlendOrientationType> orientationTypes;  // of each side
  QOR::BlendCrossSectionType crossSectionType = QOR::BlendCrossSectionTypeConic;
  QOR::BlendParameterType parameterType = QOR::BlendParameterTypeNone;
  std::vector<double> parameters;  // a radius stands twice
  QOR::BlendConvexityType convexityType = QOR::BlendConvexityTypeConcave;
  bool isNotch = false;  // the first side is then one virtual under, 0 until it is known; the others are live

  bool operator==(const BlendDataUnit& other) const = default;

  double GetBlendRadius() const { return parameters.empty() ? 0 : parameters.front(); }
  std::vector<int> GetFlattenedUnders() const;
  void PopulateBlendData(QOR::BlendData& data) const;
  // In the element that its owner has begun. What can't be read whole changes nothing.
  bool DoIO(SnapshotXMLIO& io);

  // Notches. Other blends have neither kind of unders, and setting them changes nothing.
  bool IsCylindricalOrToroidalNotch() const { return isNotch && unders.size() == 2; }
  int GetNotchBlendVirtualUnder() const;  // 0 while it is not known
  void SetNotchBlendVirtualUnder(int face);
  Unders GetNotchBlendLiveUnders() const;
  std::vector<int> GetNotchBlendLiveUnderFaces() const;
  void SetNotchBlendLiveUnders(const Unders& liveUnders);  // forgets the virtual one

 private:
  bool HasVirtualUnder() const { return isNotch && !unders.empty() && unders.front().size() == 1; }
};

// What one identification has found: chains of blends.
class BlendChainDataUnit {
 public:
  using Chain = std::vector<BlendDataUnit>;

  const std::vector<Chain>& GetAllBlendChains() const { return chains_; }
  const std::set<int>& GetAllBlendFaces() const { return faces_; }

  void Add(BlendChainDataUnit other);
  void Add(Chain chain);
  void Add(const BlendDataUnit& blend) { Add(Chain{blend}); }
  void AddKYMBlendChains(const KYMIdentifyBlendsResults& results);  // the whole answer, not its groups
  void RemoveBlends(const std::set<int>& faces);                    // and the chains that this empties
  void SetUnderMissing(int blendFace, int under);                   // where the blend has it first, it becomes 0
  void Clear() { *this = {}; }
  void PopulateBlendData(QOR::Array<QOR::Array<QOR::BlendData>>& chains) const;

 private:
  std::vector<Chain> chains_;
  std::set<int> faces_;  // of all blends in them
};

}  // namespace VOVERAD019
