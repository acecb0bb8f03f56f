#pragma once

#include "interaction/base/SerializableObject.h"

class FeatureMultipleBodyParameters;

namespace VOVERAD019 {

// How the bend at a connector is made: by cylinders like its inside and its outside, which follow an edit and from
// which the host makes the bend anew. It owns them.
class BendConstruction : public SerializableObject {
 public:
  static BendConstruction* Create(Interaction* interaction, int connector);  // or the one that there is
  static BendConstruction* CreateFromXML(Interaction* interaction, SnapshotXMLIO& io);
  ~BendConstruction() override;

  bool CheckValidity(std::vector<TaggedEntity*>& invalid, std::vector<QOR::InvalidityType>& types) override;
  RollableReference Clone() const override;
  void CopyStateTo(RollableEntity& target) const override;
  void RestoreStateFrom(const RollableEntity& source) override;
  int Compare(const TaggedEntity* other, CompareMode mode) override;
  void SwapToAlternate() override;
  std::vector<int> GetOwnGeometry() const override;
  void ForgetObjects(const IsForgotten& isForgotten) override;
  bool DoIO(SnapshotXMLIO& io) override;

  int GetConnector() const { return connector_; }
  int DetermineCPF() const;  // the feature that is the bend; 0 for none, and before a cylinder was made
  Reference* GetInnerGeometry() const { return inner_; }
  Reference* GetOuterGeometry() const { return outer_; }
  // Null where the plates meet without a bend.
  Reference* GetOrCreateInnerGeometry();
  Reference* GetOrCreateOuterGeometry();

  // Whether the faces of a bend still make one. Adds to count and lists, which may be null. [BendChecks.cpp]
  static void CheckBendFeatureInvalidities(Interaction* interaction, int feature,
                                           FeatureMultipleBodyParameters& parameters, int* count,
                                           std::vector<int>* entities, std::vector<QOR::InvalidityType>* types);

 private:
  explicit BendConstruction(Interaction* interaction);
  Reference* GetOrCreate(Reference*& geometry, bool isInner);

  int connector_ = 0;
  Reference* inner_ = nullptr;
  Reference* outer_ = nullptr;
};

}  // namespace VOVERAD019
