/*
 * Declares a connection that holds one edge and stands for its scaling. Having only an edge tag,
 * it ties no second entity and needs no lookup to answer.
 */
#pragma once

#include "configure/ConfigureConnection.h"

namespace VOVERAD019 {

// An edge that the staged operation scales. It changes no face of its own.
class ConfigureConnectionScaledEdge : public NewConfigureConnection {
 public:
  explicit ConfigureConnectionScaledEdge(int edge)
      : NewConfigureConnection(ConfigureConnectionTypeScaledEdge), edge_(edge) {}

  int GetEdge() const { return edge_; }

  std::vector<int> ConfigureConnectionGetAllFaces() const override;
  // The edge itself is returned whatever entity is asked about, so a path gains no new entity
  // here.
  std::vector<int> ConfigureConnectionGetNextSteps(int, Interaction&) const override { return {edge_}; }
  bool ConfigureConnectionIsConfigured(Solver& solver) const override;
  bool IsSupportedForPathEvaluation() const override { return true; }
  bool IsFullyDefiningConnection() const override { return true; }
  void CopyToArray(ConfigureConnectionArray& target) const override;

 private:
  // Holds without asking the interaction, since such a connection exists only for a staged
  // operation.
  bool ComputeIsOperationConnection(Interaction&) const override { return true; }

  int edge_;
};

}  // namespace VOVERAD019
