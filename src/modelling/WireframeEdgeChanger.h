#pragma once

#include <map>
#include <memory>
#include <set>

#include "adaptors/kernel/QORBody.h"
#include "geometry/Vec.h"

namespace VOVERAD019 {

class ConfigureConnectionArray;
class FaceChanger;
class GeometryChangeForUpdate;
class Interaction;
class OperationsManager;
class SolutionChangeData;
class UpdateManager;

// One change of the edges and vertices of wires after a solve. The face changer works out what follows, as it does for
// faces, but no face changes.
class WireframeEdgeChanger {
 public:
  using Changes = std::map<int, GeometryChangeForUpdate>;

  // What the solver did is recorded unless nobody wants it (null).
  WireframeEdgeChanger(Interaction& interaction, const std::set<QORBody>& bodies, SolutionChangeData* solutionChanges,
                       const ConfigureConnectionArray& connections);
  ~WireframeEdgeChanger();

  // The changes must outlive the changer, and get those that follow. Others, which may be null, are of free geometry.
  bool Setup(Changes& changes, OperationsManager& operations, UpdateManager& updateManager,
             const Changes* otherChanges);
  bool CallEdgeChange();  // changes nothing when the host only wants to see it

  std::map<int, int> GetEdgesToChange() const;  // with their kernel transforms, 0 for one that stays
  const std::map<int, Vec>& GetVertexPositions() const { return positions_; }  // where they go

 private:
  friend class FaceChangerTester;

  void PlaceVertices(const Changes& changes);

  Interaction& interaction_;
  const std::unique_ptr<ConfigureConnectionArray> connections_;  // a copy: they are used up
  const std::unique_ptr<FaceChanger> changer_;
  std::map<int, Vec> positions_;
};

}  // namespace VOVERAD019
