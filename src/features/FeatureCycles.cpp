/*
 * Searches depth first for features that depend on each other in a cycle.
 * FindFeatureDependencyCycle prepares one CycleSearch for each kind of dependency wanted and runs
 * them from every given feature until one reports a cycle; the variants for one feature and for a
 * body only supply the list of features. Within a search, the state kept for each feature carries
 * over from one start to the next, so the parts already found free of cycles are not walked again.
 */
#include "features/FeatureCycles.h"

#include <algorithm>
#include <map>
#include <set>

#include "adaptors/kernel/EntityOrderings.h"
#include "adaptors/toolkit/FeatureMultipleBodyParameters.h"
#include "adaptors/toolkit/KYMUtils.h"
#include "host/Result.h"
#include "interaction/base/Orderings.h"

namespace VOVERAD019 {

namespace {

// Follows dependencies from feature to feature. Each is looked at once, also when the search starts anew.
class CycleSearch {
 public:
  // The members start out with the pair of questions for topologies. Both must be replaced
  // together, as the second is asked about what the first one yields.
  CycleSearch(QOR::Version version, FeatureMultipleBodyParameters& parameters, FeatureDependency dependency)
      : version_(version), parameters_(parameters) {
    if (dependency != FeatureDependency::ThroughUnders) return;
    askTopols_ = KYMUtils::CollectFeatureUnders;
    askDependents_ = KYMUtils::AskTopolDependentFeatures;
  }

  // A feature without an entry counts as New, the first enumerator. After true the path is left
  // marked OnPath, so the same search must not be run again.
  bool Run(KernelTag start) { return state_[start] != State::Done && Visit(start); }

  KernelTags cycle;
  std::vector<KernelTags> topols;

 private:
  using Question = bool (*)(QOR::Version, KernelTag, FeatureMultipleBodyParameters&, KernelTags&);
  enum class State { New, OnPath, Done };

  // Returns true once a dependent is met that is still on the path. The lists are filled while the
  // recursion unwinds, the closing feature first: if 2 depends on 1 and 1 on 2, a start at 1
  // visits 2, which pushes 1, and then the visit of 1 pushes 2, so the cycle is 1, 2. A feature
  // that depends on itself gives a cycle of one.
  bool Visit(KernelTag feature) {
    state_[feature] = State::OnPath;
    for (const auto& [dependent, through] : Dependents(feature)) {
      const State state = state_[dependent];
      if (state == State::Done || (state == State::New && !Visit(dependent))) continue;
      cycle.push_back(dependent);
      topols.push_back(through);
      std::ranges::stable_sort(topols.back(), EntityLessThanById());
      return true;
    }
    // Done means that nothing reachable from here leads back to the path, so later visits may skip
    // the feature.
    state_[feature] = State::Done;
    return false;
  }

  // With the topologies through which they depend. A question that fails adds none.
  std::map<KernelTag, KernelTags, FeatureLessThanById> Dependents(KernelTag feature) {
    // The order of this map decides which dependent is followed first, and thereby which of
    // several cycles is reported.
    std::map<KernelTag, KernelTags, FeatureLessThanById> dependents;
    KernelTags own;
    askTopols_(version_, feature, parameters_, own);
    for (const KernelTag topol : KernelTagSet(own.begin(), own.end())) {
      KernelTags features;
      askDependents_(version_, topol, parameters_, features);
      for (const KernelTag dependent : features) dependents[dependent].push_back(topol);
    }
    return dependents;
  }

  QOR::Version version_;
  FeatureMultipleBodyParameters& parameters_;
  Question askTopols_ = KYMUtils::CollectNotVariationalTopols;
  Question askDependents_ = KYMUtils::AskDependentFeatures;
  std::map<KernelTag, State> state_;
};

}  // namespace

FeatureBodyId::FeatureBodyId(KernelTag feature, const QORBody& body, int identifier)
    : feature(feature), body(body), identifier(identifier) {
  // With no feature there is nothing to ask, so the given body and identifier stay as they are.
  if (feature == 0) return;
  if (!body.IsNotNull()) this->body = QORBody::QORBodyOfEntity(feature);
  if (identifier == 0) this->identifier = KYMUtils::AskFeatureIdentifier(feature);
}

bool FindFeatureDependencyCycle(QOR::Version version, const KernelTags& features, FeatureDependency dependency,
                                FeatureMultipleBodyParameters& parameters, KernelTags& cycle,
                                std::vector<KernelTags>& topols, QOR::ResultType* result) {
  if (result) *result = QOR::ResultTypeSuccess;
  // The outputs are emptied before the features are read, so the caller must not pass the same
  // list as features and as cycle.
  cycle.clear();
  topols.clear();
  std::vector<CycleSearch> searches;
  for (const FeatureDependency kind : {FeatureDependency::ThroughTopols, FeatureDependency::ThroughUnders}) {
    // Each kind has a search of its own, because a feature that is done for one kind can still lie
    // on a cycle of the other.
    if (dependency == FeatureDependency::Both || dependency == kind) searches.emplace_back(version, parameters, kind);
  }
  for (const KernelTag start : std::set<KernelTag, FeatureLessThanById>(features.begin(), features.end())) {
    for (CycleSearch& search : searches) {
      if (!search.Run(start)) continue;
      cycle = std::move(search.cycle);
      topols = std::move(search.topols);
      return true;
    }
  }
  return false;
}

bool FindFeatureDependencyCycleOfFeature(QOR::Version version, KernelTag feature, FeatureDependency dependency,
                                         FeatureMultipleBodyParameters& parameters, KernelTags& cycle,
                                         std::vector<KernelTags>& topols, QOR::ResultType* result) {
  return FindFeatureDependencyCycle(version, {feature}, dependency, parameters, cycle, topols, result);
}

bool FindFeatureDependencyCycleOfBody(QOR::Version version, const QORBody& body,
                                      FeatureMultipleBodyParameters& parameters, KernelTags& cycle,
                                      std::vector<KernelTags>& topols, QOR::ResultType* result) {
  KernelTags features;
  const bool isKnown = body.FindFeatures(0, parameters, features);
  const bool isCyclic = FindFeatureDependencyCycle(version, features, FeatureDependency::ThroughTopols, parameters,
                                                   cycle, topols, result);
  // This has to follow the search, which sets the result to success first. A cycle among the
  // features that were gathered is still returned.
  if (!isKnown && result) *result = QOR::ResultTypeFailed;
  return isCyclic;
}

}  // namespace VOVERAD019
