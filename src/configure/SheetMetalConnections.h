#pragma once

#include <set>
#include <utility>
#include <vector>

#include "configure/ConfigureConnection.h"
#include "configure/SheetMetalRecords.h"

namespace VOVERAD019 {

// Ties the faces of one column of a contour flange to those of the column that leads it, row by row.
class ContourFlangeMasterDependency : public NewConfigureConnection {
 public:
  // The row behind the last one stands for the thickness faces along the top.
  ContourFlangeMasterDependency(Interaction* interaction, const std::vector<int>& masterFaces,
                                const std::vector<int>& dependentFaces, const FlangePosition& position);

  const FlangePosition& GetPosition() const { return position_; }
  bool IsTopRowThickness() const;

  std::vector<int> ConfigureConnectionGetAllFaces() const override;
  std::vector<int> GetAllMasterFaces() const override;
  std::vector<int> ConfigureConnectionGetNextSteps(int entity, Interaction& interaction) const override;
  void CopyToArray(ConfigureConnectionArray& target) const override;

 private:
  std::set<int> masterFaces_;
  std::set<int> dependentFaces_;
  std::set<int> leadingFaces_;  // those of them from which a configure goes back to the master
  FlangePosition position_;
};

// Ties the thickness faces on the sides of one corner: the second group lies between the two others.
class CornerThicknessFaceConnection : public NewConfigureConnection {
 public:
  using Label = std::pair<Corner*, int>;

  // The third group can be empty.
  CornerThicknessFaceConnection(const Label& label, const std::vector<int>& first, const std::vector<int>& second,
                                const std::vector<int>& third = {})
      : NewConfigureConnection(ConfigureConnectionTypeCornerThicknessFace),
        label_(label),
        first_(first),
        second_(second),
        third_(third) {}

  const Label& GetLabel() const { return label_; }
  bool HasOppositeLabel() const { return !third_.empty(); }  // it also counts for the opposite side of the corner

  std::vector<int> ConfigureConnectionGetAllFaces() const override;
  std::vector<int> ConfigureConnectionGetNextSteps(int entity, Interaction& interaction) const override;
  void CopyToArray(ConfigureConnectionArray& target) const override;

 private:
  Label label_;
  std::vector<int> first_, second_, third_;
};

}  // namespace VOVERAD019
