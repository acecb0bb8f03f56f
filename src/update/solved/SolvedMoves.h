/*
 * Declares the part of an update that turns the solver's results into a SolvedChanges record. The
 * private steps share the record handed to GetTransforms and depend on the order in which it calls
 * them.
 */
#pragma once

#include <list>
#include <map>

#include "update/UpdatePart.h"
#include "update/solved/SolvedChanges.h"

namespace VOVERAD019 {

class GNode;
class Geometry;
class GeometryBase;

// What the solver moved, entity by entity.
class SolvedMoves : public UpdatePart {
 public:
  SolvedMoves(UpdateManager& update, RunningEdit& edit) : UpdatePart(update, edit) {}

  // Replaces wholeBodies and adds to the rest. When the outcome is a failure, changes keeps what
  // was gathered.
  StepOutcome GetTransforms(bool onlyDriven, SolvedChanges& changes);
  void ProfileHeightLockedBcurveGetTransforms(SolvedChanges& changes);  // after all that may change the curves

 private:
  bool AskChange(GNode* node, GeometryChangeForUpdate& change);
  void TakeOffsetCurvesAlong(SolvedChanges& changes);
  void AddOffsetCurveBaseChange(const QORBody& body, int edge, SolvedChanges& changes);
  void FaceGetTransforms(const std::list<Geometry*>& faces, SolvedChanges& changes);
  void EdgeGetTransforms(const std::list<Geometry*>& edges, SolvedChanges& changes);
  void KeepOtherCone(int edge, SolvedChanges& changes);
  // The amount is the difference to the present radius, not the new radius.
  void ChangeBlendsWithEnd(int edge, double amount, SolvedChanges& changes);
  void VertexGetTransforms(const std::list<Geometry*>& vertices, const std::map<GeometryBase*, int>& tippingVertices,
                           SolvedChanges& changes);
  void VirtualGeometryGetTransforms(const std::list<Geometry*>& others, SolvedChanges& changes);
  StepOutcome EntityGroupGetTransforms(SolvedChanges& changes);
  void ReshapeConics(SolvedChanges& changes);
};

}  // namespace VOVERAD019
