#pragma once

#include <set>
#include <vector>

#include "adaptors/toolkit/ToolkitRecords.h"
#include "host/Names.h"

namespace VOVERAD019 {

class ChamferDataUnit;
class Interaction;
class UpdateManager;

// Labels a face as a chamfer for the span of one change of faces. Some chamfers need others to be labelled before them.
class TemporaryChamferLabelData {
 public:
  // One that is the offset of another needs that one.
  static TemporaryChamferLabelData CreateFromChamferDataUnit(Interaction& interaction, const ChamferDataUnit& chamfer);

  // Both do nothing when the result says already that something went wrong. A face that has the label keeps it.
  void SetChamferLabels(QOR::ResultType& result);
  void UnsetChamferLabels(QOR::ResultType& result);
  // Whether anything was named anew.
  bool MapToSweptFacesIfEntitiesAreProfileEdges(const UpdateManager& updateManager);

  int GetFace() const { return face_; }

 private:
  // Labels may name each other in a circle, so it is kept whose sides are being gone through.
  using Visited = std::set<int>;

  TemporaryChamferLabelData(Interaction& interaction, int face, const ChamferDescription& chamfer, Visited& visited);
  static TemporaryChamferLabelData Create(Interaction& interaction, const ChamferDataUnit& chamfer, Visited& visited);
  void AddLabelsOfSides(Interaction& interaction, Visited& visited);

  QOR::Version version_;
  int face_;
  ChamferDescription chamfer_;
  std::vector<TemporaryChamferLabelData> subLabels_;  // set before this one
  bool isSet_ = false;
};

}  // namespace VOVERAD019
