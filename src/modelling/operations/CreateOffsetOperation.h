#pragma once

#include <vector>

#include "modelling/operations/Operation.h"

namespace VOVERAD019 {

class CreateOffsetOptions;

// Lays faces at a distance from others.
class CreateOffsetOperation : public Operation {
 public:
  CreateOffsetOperation(Interaction* interaction, const std::vector<std::vector<int>>& replacedFaces,
                        const std::vector<std::vector<int>>& baseFaces, const std::vector<double>& offsets,
                        CreateOffsetOptions* options);
  ~CreateOffsetOperation() override;

  QOR::OperationType GetType() const override;
  void GetSeedData(RefDefPairs& seeds) override;
  CreateOffsetOptions* GetOptions() const { return options_; }
  struct Group {
    std::vector<int> replacedFaces;
    std::vector<int> baseFaces;  // they are laid at the distance from the first one
    double offset = 0;
    int alignment = 0;  // KYM::Alignment
  };
  std::vector<Group> GetOffsetsForBody(const QORBody& body) const;

 private:
  CreateOffsetOptions* const options_;
};

}  // namespace VOVERAD019
