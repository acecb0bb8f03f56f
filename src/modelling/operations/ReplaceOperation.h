#pragma once

#include <set>
#include <utility>
#include <vector>

#include "modelling/operations/Operation.h"

namespace VOVERAD019 {

class ReplaceOptions;

// Replaces faces by surfaces or sheet bodies, or features by new ones.
class ReplaceOperation : public Operation {
 public:
  ReplaceOperation(Interaction* interaction, const std::vector<int>& features);
  ReplaceOperation(Interaction* interaction, const std::vector<int>& faces,
                   const std::vector<std::pair<int, QORBody>>& replacements, const std::vector<int>& features,
                   ReplaceOptions* options);
  ~ReplaceOperation() override;

  QOR::OperationType GetType() const override;
  void GetSeedData(RefDefPairs& seeds) override;
  virtual bool SetExtendedReplacementSurfaceData(int oldSurface, int extendingSurface);
  virtual void GetSurfacesOfAllInputParameters(std::set<int>& surfaces);
  virtual void GetSurfaceInputParameters(std::set<int>& surfaces);
  ReplaceOptions* GetOptions() const { return options_; }
  struct FaceReplacement {
    int face = 0;
    int entity = 0;  // a surface, or an entity of a sheet body
    QORBody sheet;   // may be null
    bool isSameSense = true;
  };
  std::vector<FaceReplacement> GetFaceReplacementDataForBody(const QORBody& body) const;

 private:
  ReplaceOptions* const options_;
};

}  // namespace VOVERAD019
