#pragma once

#include <array>
#include <map>
#include <set>

#include "geometry/CurveDescriptor.h"
#include "solver/SolutionChangeData.h"
#include "update/solved/EntityChangesForUpdate.h"

namespace VOVERAD019 {

// What one solve has moved, on its way into the model. The step that meets an entity first decides about it.
struct SolvedChanges {
  EntityChangesForUpdate entities;
  std::map<QORBody, Xform> wholeBodies;  // their entities have no changes of their own
  std::map<int, GeometryChangeForUpdate> freeGeometries;
  std::map<int, GeometryChangeForUpdate> bodyGeometries;
  bool movesEdgesOfFaces = false;  // or corners: they go along where a face does, and else stay
  std::set<int> seen;
  std::set<int> changedEdges;                         // of profiles and sketches
  EntityChangesForUpdate profileEntities;             // all, before wires become faces
  std::map<int, CurveDescriptor> controlPointCurves;  // by the curve's reference, as they were
  std::map<int, int> joints;                          // each with the face that gives it its radius, if one does
  SolutionChangeData solution;
  std::array<int, 11> faceCounts = {};  // for the host's tests, in the order in which they are told

  bool IsEmpty() const {
    return entities.IsEmpty() && wholeBodies.empty() && freeGeometries.empty() && bodyGeometries.empty();
  }
  bool IsInWholeBody(const QORBody& body) const { return wholeBodies.contains(body); }
};

}  // namespace VOVERAD019
