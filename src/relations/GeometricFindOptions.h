#pragma once

#include <vector>

#include "host/Names.h"
#include "interaction/base/RollableEntity.h"

namespace VOVERAD019 {

class Interaction;
class Reference;
class SnapshotXMLIO;

// What the host wants found, between which kinds of geometry, and how far.
class GeometricFindOptions : public RollableEntity {
 public:
  explicit GeometricFindOptions(Interaction* interaction);
  ~GeometricFindOptions() override;

  RollableReference Clone() const override;
  void CopyStateTo(RollableEntity& target) const override;
  void RestoreStateFrom(const RollableEntity& source) override;

  QOR::GeometricFindAlgorithm GetGeometricFindAlgorithm() const;
  void SetGeometricFindAlgorithm(QOR::GeometricFindAlgorithm algorithm);
  QOR::GeometricFindLevel GetFindLevel(QOR::GeometricFindRelationshipType relationship,
                                       QOR::GeometricFindGeometryType geometry) const;
  bool SetFindLevel(QOR::GeometricFindRelationshipType relationship, QOR::GeometricFindGeometryType geometry,
                    QOR::GeometricFindLevel level);

  const std::vector<Reference*>& GetSymmetryPlanes() const;
  const std::vector<Reference*>& GetCoplaxisReferences() const;
  void RemoveReference(Reference* reference);  // it is being destroyed
  bool GetFindGeometricChamfers() const;
  double GetFindGeometricChamfersMinUnderRatio() const;
  QOR::FindGeometricSlotdogsType GetFindGeometricSlotdogsMode() const;

  bool Compare(const GeometricFindOptions* other, int mode) const;
  bool DoIO(SnapshotXMLIO& io);

 private:
  Interaction* interaction_;  // null in an undo copy
  std::vector<Reference*> symmetryPlanes_;
  std::vector<Reference*> coplaxisReferences_;
  std::vector<Reference*> localVirtualGeometries_;
  std::vector<Reference*> globalVirtualGeometries_;
};

}  // namespace VOVERAD019
