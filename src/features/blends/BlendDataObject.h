#pragma once

#include <optional>
#include <vector>

#include "common/CopyOnWrite.h"
#include "features/BooleanDataType.h"
#include "host/Names.h"

namespace VOVERAD019 {

class DataCacheObject;
struct KYMIdentifyBlendsOptions;

// What is known of a face or an edge as a blend, and of the blends that rest on it. A first answer stays. Questions
// identify what they need; one that fails makes the result 5 and is asked again the next time.
class BlendDataObject {
 public:
  using Tags = std::vector<int>;
  using Unders = std::vector<Tags>;

  explicit BlendDataObject(DataCacheObject& owner) : owner_(owner) {}

  bool IsBlend(const KYMIdentifyBlendsOptions& options, double* radius = nullptr, QOR::ResultType* result = nullptr);
  // One of a row of blends that rest on each other, in which every other one counts as a plain face.
  bool IsRibbonBlend(const KYMIdentifyBlendsOptions& options, QOR::ResultType* result = nullptr);
  bool IsUnder(const KYMIdentifyBlendsOptions& options, int face);
  bool GetDependentBlends(const KYMIdentifyBlendsOptions& options, Tags& blends, QOR::ResultType* result = nullptr);
  bool IsLabelledBlend();

  // What is known already. Chains are null until they are stored.
  bool HasBlendDataPopulated() const { return isBlend_.has_value(); }
  bool HasDependentBlendsDataPopulated() const { return dependentBlends_.has_value(); }
  bool IsBlendOrHasDependentBlends() const;
  double GetRadius() const { return radius_; }
  const Unders& GetUnders() const { return ofBlend_->unders; }
  const Tags* GetExcChain() const { return ofBlend_->exclusiveChain ? &*ofBlend_->exclusiveChain : nullptr; }
  const Tags* GetIncChain() const { return ofBlend_->inclusiveChain ? &*ofBlend_->inclusiveChain : nullptr; }

  // Answers found elsewhere. False, and no change, for one that is known.
  bool SetBlendAndRadius(double radius, const Unders& unders, bool isRibbon = false);
  bool SetAsNonBlend();
  bool SetAsNonRibbonBlend();
  bool SetDependentBlends(const Tags& blends);
  void AddDependentBlends(const Tags& blends);
  void SetIsLabelledBlend(bool isLabelled) { isLabelled_ = isLabelled; }
  void SetExcChain(const Tags& chain) { ofBlend_.Edit().exclusiveChain = chain; }
  void SetIncChain(const Tags& chain) { ofBlend_.Edit().inclusiveChain = chain; }

 private:
  friend class ModelDataCacheTester;

  bool PopulateBlendData(const KYMIdentifyBlendsOptions& options);
  bool PopulateDependentBlends(const KYMIdentifyBlendsOptions& options);
  void PopulateLabelledBlend();
  bool StaysBlendInRibbon(const KYMIdentifyBlendsOptions& options, bool& isRibbon);
  bool Set(bool isBlend, bool isRibbon);

  DataCacheObject& owner_;
  BooleanDataType isBlend_;
  double radius_ = -1;
  std::optional<Tags> dependentBlends_;
  BooleanDataType isRibbon_;
  BooleanDataType isLabelled_;
  bool isBeingPopulated_ = false;
  // Most faces are none.
  struct OfBlend {
    Unders unders;  // of each side
    std::optional<Tags> exclusiveChain;
    std::optional<Tags> inclusiveChain;
  };
  CopyOnWrite<OfBlend> ofBlend_;
};

}  // namespace VOVERAD019
