#pragma once

#include <map>

#include "interaction/base/SerializableObject.h"

namespace VOVERAD019 {

class Dir;
struct RefDefPair;
struct Vec;

// How a plate ends at its connectors: by heal planes, through the axis of a bend and the line on which it begins. They
// are free planes, which it owns.
class PlateConstruction : public SerializableObject {
 public:
  static PlateConstruction* Create(Interaction* interaction, int plate);  // or the one that there is; null for no plate
  static PlateConstruction* CreateFromXML(Interaction* interaction, SnapshotXMLIO& io);
  ~PlateConstruction() override;

  bool CheckValidity(std::vector<TaggedEntity*>& invalid, std::vector<QOR::InvalidityType>& types) override;
  RollableReference Clone() const override;
  void CopyStateTo(RollableEntity& target) const override;
  void RestoreStateFrom(const RollableEntity& source) override;
  int Compare(const TaggedEntity* other, CompareMode mode) override;
  void SwapToAlternate() override;
  std::vector<int> GetOwnGeometry() const override;
  void ForgetObjects(const IsForgotten& isForgotten) override;
  bool DoIO(SnapshotXMLIO& io) override;

  int GetPlate() const { return plate_; }
  std::vector<int> DetermineCPFs() const;  // complex features that it helps to make, each once, by tag
  std::vector<Reference*> GetHealPlanes() const;
  std::vector<int> GetHealPlaneConnectors() const;  // that have one
  Reference* GetHealPlane(int connector) const;     // null when it has none there
  Reference* GetOrCreateHealPlane(int connector, QOR::ResultType& result);
  int GetConnectorForHealPlaneRDP(const RefDefPair& plane) const;
  void DestroyHealPlanesForStaleConnectors();

  // Where a plate ends at a bend, by its layer faces and a cylinder of the bend. The normal goes with the sense in
  // which the layer runs along it. False when no layer touches the cylinder. [HealPlanes.cpp]
  struct HealPlane;
  static bool ComputeHealPlaneForPlanarPlate(const std::vector<int>& layers, int cylinder, HealPlane& plane);
  static bool ComputeHealPlaneForCylindricalPlate(const std::vector<int>& layers, int cylinder, HealPlane& plane);
  // Where a flat plate and a rolled one meet directly, at one of some edges.
  static bool ComputeHealPlaneForBendlessConnector(QOR::Version version, const std::vector<int>& layers, int otherPlate,
                                                   const std::vector<int>& edges, HealPlane& plane);

 private:
  explicit PlateConstruction(Interaction* interaction);

  int plate_ = 0;
  std::map<int, Reference*> healPlanes_;  // by connector
};

// Whether the faces of a plate still make one. Adds to count and lists, which may be null. [PlateChecks.cpp]
bool CheckPlateForInvalidities(Interaction* interaction, int plate, int* count, std::vector<int>* entities,
                               std::vector<QOR::InvalidityType>* types);

}  // namespace VOVERAD019
