/*
 * Reads and changes single features and groups of siblings. OverSiblings is the core: it fetches
 * the siblings of a feature from the Parameters, runs a toolkit call on each in turn and stops at
 * the first error. Methods that collect clear their output first and let each sibling append to
 * it, so the lists run through the siblings in order. The methods for one feature alone skip this
 * and go straight to the toolkit. Completeness is worked out from the merged labels when there are
 * several siblings.
 */
#include <algorithm>
#include <set>

#include "adaptors/toolkit/FeatureMultipleBodyParameters.h"
#include "adaptors/toolkit/ToolkitCall.h"

// Features: what they consist of. A question about one is asked of all its siblings, and so is a change.
namespace VOVERAD019 {

namespace {

// A null list means that the caller does not want these values.
void AppendTo(std::vector<int>* list, const KernelArray<int>& more) {
  if (list) list->insert(list->end(), more.begin(), more.end());
}

// Asks or changes the siblings one after the other and ends with the first that fails. Answers its error.
template <class Call>
int OverSiblings(KernelTag feature, FeatureMultipleBodyParameters& parameters, const Call& call) {
  KernelTags siblings;
  // The list is complete before the first call is made, so a call may delete siblings without
  // disturbing the loop. When the siblings cannot be found, nothing is called.
  if (!parameters.FindRPFSiblingFeatures(feature, siblings)) return KYM::Error::WrongEntity;
  for (const KernelTag sibling : siblings) {
    // Siblings handled before the failure keep their change; nothing is rolled back here.
    if (const int error = call(sibling)) return error;
  }
  return KYM::Error::Ok;
}

int AppendTopols(KernelTag feature, KernelTags& topols, std::vector<int>* labels) {
  KernelArray<int> found;
  KernelArray<int> foundLabels;
  const int error = KYM_FEAT_ask_topols(feature, &found.count, &found.array, labels ? &foundLabels.array : nullptr);
  // The toolkit gives one count for both arrays. The label array stays null when labels were not
  // asked for or there are none, and must then count 0, or AppendTo would read through null.
  foundLabels.count = foundLabels.array ? found.count : 0;
  AppendTo(&topols, found);
  AppendTo(labels, foundLabels);
  return error;
}

}  // namespace

// One feature alone.

int KYMUtils::AskFeatureType(QOR::Version version, KernelTag feature) {
  // The starting value is the answer when the call fails without writing a type, so Plain does not
  // prove that the feature was read.
  int type = KYM::FeatureType::Plain;
  KYM_FEAT_ask_type(feature, OptionsFor(version), &type);
  return type;
}

bool KYMUtils::IsFeatureOfType(QOR::Version version, KernelTag feature, int type) {
  return AskFeatureType(version, feature) == type;
}

int KYMUtils::AskFeatureIdentifier(KernelTag feature) {
  int identifier = 0;
  KYM_FEAT_ask_identifier(feature, &identifier);
  return identifier;
}

// Asks this tag only. AskFeatureTopols does the same for all siblings.
bool KYMUtils::AskSingleFeatureTopols(KernelTag feature, KernelTags& topols, std::vector<int>* labels) {
  topols.clear();
  if (labels) labels->clear();
  return AppendTopols(feature, topols, labels) == 0;
}

void KYMUtils::AskFeatureCanonicalCount(QOR::Version version, KernelTag feature, int& topols, int& unders,
                                        Result* result) {
  // The counts are not preset here, so a caller that reads them after a failure must set them
  // beforehand, as FeatureHoldsTopols does.
  const int error = KYM_FEAT_ask_n_canonical(feature, OptionsFor(version), &topols, &unders);
  SetResult(result, error ? QOR::ResultTypeFailed : QOR::ResultTypeSuccess);
}

// Topologies without labels do not count as canonical.
bool KYMUtils::FeatureHoldsTopols(QOR::Version version, KernelTag feature) {
  int canonicalTopols = 0;
  int canonicalUnders = 0;
  AskFeatureCanonicalCount(version, feature, canonicalTopols, canonicalUnders);
  KernelTags topols;
  // The topologies are fetched only when the canonical count is 0, which is also what a feature
  // with unlabelled topologies gives.
  return canonicalTopols != 0 || (AskSingleFeatureTopols(feature, topols) && !topols.empty());
}

bool KYMUtils::IsFeatureDormant(KernelTag feature) { return AskLogical(KYM_FEAT_is_dormant, feature); }

// Siblings on other bodies stay. DeleteFeature removes them too.
bool KYMUtils::DeleteFeatureOnly(KernelTag feature) { return KYM_FEAT_delete(feature) == 0; }

// Topologies.

bool KYMUtils::AskFeatureTopols(KernelTag feature, Parameters& parameters, KernelTags& topols,
                                std::vector<int>& labels) {
  topols.clear();
  labels.clear();
  return OverSiblings(feature, parameters, [&](KernelTag sibling) { return AppendTopols(sibling, topols, &labels); }) ==
         0;
}

bool KYMUtils::AskFeatureTopolList(KernelTag feature, Parameters& parameters, KernelTags& topols) {
  topols.clear();
  return OverSiblings(feature, parameters, [&](KernelTag sibling) { return AppendTopols(sibling, topols, nullptr); }) ==
         0;
}

int KYMUtils::AskFeatureTopolsWithRoles(QOR::Version version, KernelTag feature, Parameters& parameters,
                                        KernelTags* topols, std::vector<int>* labels, std::vector<int>* roles) {
  // The order must match found[0] to found[2] below, as the loop pairs them by index. A null list
  // is neither requested nor filled.
  std::vector<int>* const lists[] = {topols, labels, roles};
  for (std::vector<int>* list : lists) {
    if (list) list->clear();
  }
  const KYM_FEAT_ask_topols_2_o_s options{
      .topols = topols != nullptr, .labels = labels != nullptr, .roles = roles != nullptr};
  // Counts topologies even when all three lists are null. Two siblings with 3 and 4 topologies
  // give 7.
  int total = 0;
  OverSiblings(feature, parameters, [&](KernelTag sibling) {
    int count = 0;
    KernelArray<int> found[3];
    KYM_FEAT_ask_topols_2(sibling, OptionsFor(version, options), &count, &found[0].array, &found[1].array,
                          &found[2].array);
    for (int i = 0; i < 3; ++i) {
      // One count serves the three arrays; an array that was not returned gets 0 so that nothing
      // is read from it.
      found[i].count = found[i].array ? count : 0;
      AppendTo(lists[i], found[i]);
    }
    total += count;
    return 0;  // one that fails has none
  });
  return total;
}

KernelTags KYMUtils::AskFeatureTopolsOfRole(QOR::Version version, KernelTag feature, int role, Parameters& parameters) {
  KernelTags all;
  if (IsHole(version, feature)) {
    // It tells the numbers of its segments in place of roles. None of its faces stays variational.
    if (role == KYM::Role::NotVariational) AskFeatureTopolList(feature, parameters, all);
    return all;
  }
  std::vector<int> roles;
  AskFeatureTopolsWithRoles(version, feature, parameters, &all, nullptr, &roles);
  KernelTags topols;
  for (std::size_t i = 0; i < all.size(); ++i) {
    // Topologies and roles are matched by position, which relies on both lists growing by the same
    // count for each sibling.
    if (roles[i] == role) topols.push_back(all[i]);
  }
  return topols;
}

// Has the same signature as the two role-based collectors below, so they are interchangeable for a
// caller.
bool KYMUtils::CollectFeatureTopols(QOR::Version, KernelTag feature, Parameters& parameters, KernelTags& topols) {
  return AskFeatureTopolList(feature, parameters, topols);
}

bool KYMUtils::CollectNotVariationalTopols(QOR::Version version, KernelTag feature, Parameters& parameters,
                                           KernelTags& topols) {
  // A feature without such topologies gives an empty list and still true.
  topols = AskFeatureTopolsOfRole(version, feature, KYM::Role::NotVariational, parameters);
  return true;
}

bool KYMUtils::CollectRemainVariationalTopols(QOR::Version version, KernelTag feature, Parameters& parameters,
                                              KernelTags& topols) {
  topols = AskFeatureTopolsOfRole(version, feature, KYM::Role::RemainsVariational, parameters);
  return true;
}

// Unders.

bool KYMUtils::AskFeatureUnders(KernelTag feature, Parameters& parameters, KernelTags& unders,
                                std::vector<int>* labels) {
  unders.clear();
  if (labels) labels->clear();
  return OverSiblings(feature, parameters, [&](KernelTag sibling) {
           KernelArray<int> found;
           KernelArray<int> foundLabels;
           // Labels are always fetched, and AppendTo drops them when the caller passed no list.
           const int error = KYM_FEAT_ask_unders(sibling, &found.count, &found.array, &foundLabels.array);
           foundLabels.count = found.count;
           AppendTo(&unders, found);
           AppendTo(labels, foundLabels);
           return error;
         }) == 0;
}

bool KYMUtils::CollectFeatureUnders(QOR::Version, KernelTag feature, Parameters& parameters, KernelTags& unders) {
  return AskFeatureUnders(feature, parameters, unders);
}

// Whether the feature is whole.

void KYMUtils::AskFeatureCanonicalCounts(QOR::Version version, KernelTag feature, Parameters& parameters, int& topols,
                                         int& unders, Result* result) {
  topols = 0;
  unders = 0;
  const int error = OverSiblings(feature, parameters, [&](KernelTag sibling) {
    // The first that has any answers for all.
    return topols != 0 ? 0 : KYM_FEAT_ask_n_canonical(sibling, OptionsFor(version), &topols, &unders);
  });
  // A failure may come after a sibling has already written, so both counts go back to 0.
  if (error) topols = unders = 0;
  SetResult(result, error ? QOR::ResultTypeFailed : QOR::ResultTypeSuccess);
}

// A lone feature is judged by the toolkit. With several siblings, each may hold only part of the
// topologies, so their labels are pooled and the distinct ones compared with the canonical count.
// Labels {1, 2, 0} and {2, 3} pool to {1, 2, 3}, which is complete for a count of 3.
bool KYMUtils::IsFeatureComplete(KernelTag feature, Parameters& parameters) {
  KernelTags siblings;
  if (!parameters.FindRPFSiblingFeatures(feature, siblings)) return false;
  if (siblings.size() == 1) return AskLogical(KYM_FEAT_is_complete, siblings.front());

  int canonicalTopols = 0;
  int canonicalUnders = 0;
  Result result = QOR::ResultTypeSuccess;
  AskFeatureCanonicalCounts(parameters.GetVersion(), feature, parameters, canonicalTopols, canonicalUnders, &result);
  if (result != QOR::ResultTypeSuccess) return false;
  std::vector<int> labels;
  AskFeatureTopolsWithRoles(parameters.GetVersion(), feature, parameters, nullptr, &labels, nullptr);
  std::set<int> distinct(labels.begin(), labels.end());
  // Label 0 does not count towards the canonical topologies.
  distinct.erase(0);
  return Count(distinct) == canonicalTopols;
}

// A sibling that is not pristine does not stop the loop; only an error does. So offending gathers
// entries from all siblings that were asked. Without error, a caller cannot tell a failed call
// from a feature that is not pristine.
bool KYMUtils::IsFeaturePristine(KernelTag feature, Parameters& parameters, KernelTags* offending, int* error) {
  if (offending) offending->clear();
  bool isPristine = true;
  const int failure = OverSiblings(feature, parameters, [&](KernelTag sibling) {
    BX_LOGICAL_t answer = 0;
    KernelArray<int> found;
    const int code = KYM_FEAT_is_pristine(sibling, &answer, &found.count, &found.array);
    AppendTo(offending, found);
    // One sibling with any answer but 1 makes the whole feature not pristine.
    isPristine &= answer == 1;
    return code;
  });
  if (error) *error = failure;
  return failure == 0 && isPristine;
}

// Changes.

bool KYMUtils::SetFeatureDormant(KernelTag feature, bool isDormant, Parameters& parameters) {
  // If one sibling fails, those before it already have the new state and those after it keep the
  // old one.
  return OverSiblings(feature, parameters,
                      [&](KernelTag sibling) { return KYM_FEAT_set_dormant(sibling, isDormant); }) == 0;
}

bool KYMUtils::SetFeatureIdentifier(QOR::Version version, KernelTag feature, int identifier, Parameters& parameters) {
  constexpr KYM_options_s options{.version = 2};
  return OverSiblings(feature, parameters, [&](KernelTag sibling) {
           // The call runs through Journalled, whose returned code decides whether the next
           // sibling is changed.
           return Journalled(KYM_NAMED(KYM_FEAT_set_identifier), sibling, identifier, OptionsFor(version, options));
         }) == 0;
}

bool KYMUtils::DeleteFeature(KernelTag feature, Parameters& parameters) {
  // The toolkit function itself serves as the call, so each sibling's tag is passed to it
  // directly.
  return OverSiblings(feature, parameters, KYM_FEAT_delete) == 0;
}

}  // namespace VOVERAD019
