#pragma once

#include <vector>

#include "adaptors/kernel/KernelRecords.h"
#include "update/UpdatePart.h"
#include "update/solved/SolvedChanges.h"

namespace VOVERAD019 {

class OperationsManager;

// Wires of profiles and sketches, which a solve changes edge by edge. Edges of profiles that blends or offsets depend
// on are faces in the meantime, so that one change of faces does for all.
class WireUpdate : public UpdatePart {
 public:
  WireUpdate(UpdateManager& update, RunningEdit& edit) : UpdatePart(update, edit) {}

  StepOutcome PrepareProfilesForUpdate(const OperationsManager& operations, SolvedChanges& changes, bool isSnap);
  StepOutcome ApplyWirebodyEdgeTransforms(OperationsManager& operations, SolvedChanges& changes);  // of sketches
  StepOutcome ApplyProfileEdgeChanges(SolvedChanges& changes);
  StepOutcome RevertSweptProfiles(SolvedChanges& changes, StepOutcome soFar);  // after the change of faces

 private:
  // An edge that mirrors another one. An axis lies in the drawing, as the ways of edges do.
  struct Image {
    int edge = 0;
    GeometryDefinition mirror = {};
    bool isAxis = false;
    Vec Turn(const Vec& way) const;
    GeometryChangeForUpdate Turn(GeometryChangeForUpdate change) const;
  };
  std::vector<Image> FindImages(int edge) const;

  int FindHeldFromShape(const OperationsManager& operations, const SolvedChanges& changes) const;
  void AddOwnCorners(const OperationsManager& operations, SolvedChanges& changes);
  bool AddOwnChanges(const OperationsManager& operations, SolvedChanges& changes);
  void AddMirrored(int edge, const GeometryChangeForUpdate& own, SolvedChanges& changes) const;
  bool IsOffsetByFaces(int edge) const;
  void AddUnlessMoved(int entity, const GeometryChangeForUpdate& own, SolvedChanges& changes) const;
  void AddEdgesAtLeftCorners(SolvedChanges& changes);
  bool SetUpCurveChange(int edge, GeometryChangeForUpdate& change, SolvedChanges& changes);
  void TransformProfileEdgeLabelledData(const SolvedChanges& changes);
  void ReleaseOffsetCurves();
  bool MergeCoincidentProfileVertices(SolvedChanges& changes);
};

}  // namespace VOVERAD019
