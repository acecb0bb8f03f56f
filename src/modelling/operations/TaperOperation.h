#pragma once

#include <vector>

#include "modelling/operations/Operation.h"

namespace VOVERAD019 {

class TaperOptions;

// Tapers faces from edges along a direction.
class TaperOperation : public Operation {
 public:
  TaperOperation(Interaction* interaction, const std::vector<int>& faces, const std::vector<std::vector<int>>& edges,
                 const std::vector<double>& angles, const Vec& direction, TaperOptions* options);
  ~TaperOperation() override;

  QOR::OperationType GetType() const override;
  void GetSeedData(RefDefPairs& seeds) override;
  TaperOptions* GetOptions() const { return options_; }
  const Vec& GetTaperDirection() const;
  struct Taper {
    int face = 0;
    std::vector<int> references;  // edges or faces in which it stays
    double angle = 0;
  };
  std::vector<Taper> GetTapersForBody(const QORBody& body) const;

 private:
  TaperOptions* const options_;
};

}  // namespace VOVERAD019
