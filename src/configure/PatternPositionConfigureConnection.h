/*
 * Declares a connection that holds the faces of a leading and a dependent pattern position and can
 * be followed from either side. Instances come from Create, which refuses a position without
 * entities, or by copying an existing one, as CopyToArray does.
 */
#pragma once

#include <memory>
#include <set>
#include <vector>

#include "configure/ConfigureConnection.h"
#include "features/patterns/PatternPosition.h"

namespace VOVERAD019 {

// Ties the faces at one position of a pattern to those at the position that leads it.
class PatternPositionConfigureConnection : public NewConfigureConnection {
 public:
  // Null when one of the positions has no entities.
  static std::unique_ptr<PatternPositionConfigureConnection> Create(const PatternPosition& master,
                                                                    const PatternPosition& dependent);

  const PatternPosition& GetDependentPosition() const { return dependent_; }
  const std::set<int>& GetAllDependentFaces() const { return dependentFaces_; }

  std::vector<int> ConfigureConnectionGetAllFaces() const override;
  std::vector<int> ConfigureConnectionGetNextSteps(int entity, Interaction& interaction) const override;
  bool IsSymmetryPreserving() const override { return true; }
  void CopyToArray(ConfigureConnectionArray& target) const override;

 private:
  // Private so that new links pass the checks in Create. The vectors become sets here, which drops
  // duplicates and sorts the faces by tag.
  PatternPositionConfigureConnection(const PatternPosition& dependent, const std::vector<int>& masterFaces,
                                     const std::vector<int>& dependentFaces)
      : NewConfigureConnection(ConfigureConnectionTypeFacePatternMasterDependency),
        dependent_(dependent),
        masterFaces_(masterFaces.begin(), masterFaces.end()),
        dependentFaces_(dependentFaces.begin(), dependentFaces.end()) {}

  // Only the dependent position is kept; of the master just its faces remain.
  PatternPosition dependent_;
  std::set<int> masterFaces_, dependentFaces_;
};

}  // namespace VOVERAD019
