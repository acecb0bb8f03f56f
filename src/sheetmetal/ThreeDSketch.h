/*
 * Adds creation, comparison and a snapshot form to WireDrawing, which holds the bodies; the
 * constructor is private, so callers obtain a sketch from Create, CreateFromXML or Clone.
 */
#pragma once

#include "sheetmetal/WireDrawing.h"

namespace VOVERAD019 {

// A drawing of straight edges in space.
class ThreeDSketch : public WireDrawing {
 public:
  ~ThreeDSketch() override;

  static ThreeDSketch* Create(Interaction* interaction, const std::vector<QORBody>& bodies, QOR::ResultType* result);
  static ThreeDSketch* CreateFromXML(Interaction* interaction, SnapshotXMLIO& io);

  RollableReference Clone() const override;
  int Compare(const TaggedEntity* other, CompareMode mode) override;
  bool DoIO(SnapshotXMLIO& io) override;

 private:
  explicit ThreeDSketch(Interaction* interaction);
};

}  // namespace VOVERAD019
