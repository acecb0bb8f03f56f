#pragma once

#include <array>
#include <optional>

#include "modelling/operations/Operation.h"

namespace VOVERAD019 {

class Pattern;
class PatternSpacing;
class StructureObject;

// Changes one spacing of a pattern.
class EditPatternSpacingOperation : public Operation {
 public:
  // An edit of occurrences may have both spacings, or none when the pattern closes on itself.
  enum class Spacing : int { RectangularX, RectangularY, RectangularBoth, Circular, ClosedCircular };

  // Without a value the pattern keeps its own for now.
  EditPatternSpacingOperation(Interaction* interaction, Pattern* pattern, Spacing spacing, const double* value);
  ~EditPatternSpacingOperation() override;

  QOR::OperationType GetType() const override;
  void AddSolverData(Solver& solver, bool allSuitMultipleRigidGroups) override;
  bool HasValidRigidGroups() const override;
  void ResetConfigure() override;
  bool Reset() override;
  void SetupForSolve(Solver& solver) override;
  bool GetSolveParameters(bool& isDrag, DimSysTransformData& transform, bool& solveFlag, bool& useTransform) override;
  bool AreEndsKept() const override;
  void SetNodesForBetweenStatusCheck(Solver& solver) override;
  QOR::ResultType SetNewValue(double value) override;  // refused where there is no single value
  QOR::ResultType GetNewValue(double& value) const override;

  void GetSeedData(RefDefPairs& seeds) override;
  void GetRDPsWithOperationRigidity(RefDefPairSet& pairs) override;
  std::vector<RefDefPairs> GetAnchors() const override;
  void GetBlendData(std::set<int>& blends, std::set<int>& nonBlends) override;
  void GetNonBlendFaces(std::vector<int>& faces) override;

  Pattern* GetPattern() const { return pattern_; }
  // The pattern may then change its spacing, whatever it and those that hold it say.
  void DecideBehaviour() { decidesBehaviour_ = true; }
  Spacing GetSpacing() const { return spacing_; }
  PatternSpacing* TestGetSpacingDim(int direction) const { return dimensions_[direction]; }

 protected:
  // When it may decide that, also where the host leaves it to the unit. What the solver makes of a pattern goes by it.
  void LetSpacingChange();

  std::array<double, 2> values_ = {};  // around or along x, and along y
  std::array<PatternSpacing*, 2> dimensions_ = {};

 private:
  bool MayDecideBehaviour() const;
  // What has to let the spacing change: the pattern and what holds it, and all that repeats with them. Each with the
  // level at which it changes.
  std::vector<std::pair<StructureObject*, int>> GetChangingStructures() const;
  std::optional<int> GetOnlyDirection() const;
  void ReadSpacings();
  int CountFaces() const;  // that the model has, with those that repeat with the pattern

  Pattern* const pattern_;
  const Spacing spacing_;
  bool decidesBehaviour_ = false;
  std::optional<std::vector<int>> faces_;  // of the pattern, once asked for
  int faceCount_ = 0;                      // when the edit was configured
};

}  // namespace VOVERAD019
