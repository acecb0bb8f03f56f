#pragma once

#include <vector>

#include "features/FeatureFinder.h"
#include "features/blends/IdentifiedBlends.h"

namespace VOVERAD019 {

class InteractionBase;
class ModelDataCache;
class TemporaryNotchBlendLabelManager;
struct KYMIdentifyBlendsOptions;

// The toolkit calls every face a blend that looks like one. This decides which of them are.
class IdentifyBlendsResultsProcessor {
 public:
  // The notches were found apart from the toolkit. They are labelled when they are accepted.
  IdentifyBlendsResultsProcessor(ModelDataCache& cache, const KYMIdentifyBlendsOptions& options,
                                 FeatureFinder::NotchChains notches, TemporaryNotchBlendLabelManager* labels);

  // The accepted blends in their chains.
  IdentifiedBlends ProcessResults(const BlendChainDataUnit& chains, bool checksMutualDependency);

 private:
  using Tags = std::vector<int>;
  using Chain = BlendChainDataUnit::Chain;

  bool IsAccepted(const BlendDataUnit& blend, bool checksMutualDependency);
  bool PassesSimpleChecks(const BlendDataUnit& blend);
  bool PassesMutualDependencyCheck(const BlendDataUnit& blend);
  bool IsArcBetweenSmallerArcs(const BlendDataUnit& blend);
  bool BlendDoesNotEncloseUnder(const BlendDataUnit& blend);
  bool FaceRadiusIsSmallerThanUnder(int face, const Tags& unders);
  bool RestsOnNoLargerBlends(int face, const Tags& group, const Tags& unders);
  Tags FindSameShapeUndersNotLarger(int face, const Tags& candidates);
  Chain* FindNotchChainOfBlend(int face);
  bool LabelNotches(Chain& notches, Chain& accepted);

  ModelDataCache& cache_;
  InteractionBase& interaction_;
  const KYMIdentifyBlendsOptions& options_;
  FeatureFinder::NotchChains notches_;
  TemporaryNotchBlendLabelManager* const labels_;
};

}  // namespace VOVERAD019
