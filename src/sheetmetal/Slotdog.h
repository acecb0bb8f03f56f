#pragma once

#include <map>
#include <vector>

#include "geometry/Dir.h"

namespace VOVERAD019 {

class BXUtils;

// A slot that was found in the model: two sides that face each other, each one plane of one or more faces, and at both
// ends a face that touches them.
class Slotdog {
 public:
  Slotdog() = default;
  // An end touches a side along an edge. The lists say so for the first side with both ends, then for the second.
  Slotdog(int index, int end0, int end1, int side0, int side1, const std::vector<int>& tangentEdges,
          const std::vector<Vec>& edgePositions, const std::vector<Dir>& edgeDirections);

  int GetIndex() const { return index_; }  // among all that were found; -1 for none
  const std::vector<int>& GetAxialEndFaces() const { return axialEnds_; }
  bool TestIsFaceAxialEnd(int face) const;
  bool TestIsFaceConnector(int face) const { return connectorSides_.contains(face); }
  int GetAllFaces(std::vector<int>& faces) const;  // replaces: the ends, then the sides
  void GetPlaneConnectors(std::vector<int>& side0Faces, std::vector<int>& side1Faces) const;  // appends

  const std::vector<int>& GetTangentEdges() const { return tangentEdges_; }
  const std::vector<Vec>& GetEdgePositions() const { return edgePositions_; }
  const std::vector<Dir>& GetEdgeDirections() const { return edgeDirections_; }
  bool AreSidesParallel() const;

  // 0 or 1, -1 for a face that lies in neither side's plane.
  int GetConnectorSide(BXUtils& kernel, int face) const;
  // One more face in a side's plane, and the edges at which it touches the ends. False when it lies in neither plane.
  bool AddConnector(BXUtils& kernel, int face, const std::vector<int>& edges);

 private:
  void SetConnectorSide(int face, int side);

  int index_ = -1;
  std::vector<int> axialEnds_, connectors_;
  std::map<int, int> connectorSides_;
  std::vector<int> tangentEdges_;
  std::vector<Vec> edgePositions_;  // as many as the slot was made with
  std::vector<Dir> edgeDirections_;
};

}  // namespace VOVERAD019
