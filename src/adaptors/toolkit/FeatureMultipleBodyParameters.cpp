/*
 * Groups the rigid features of a part that share an identifier, and picks one of each group as its
 * master. FindRPFSiblingFeatures is the way in for the other questions: MayHaveSiblings decides
 * whether a search is worthwhile, SearchByIdentifier runs it over the bodies, and
 * SetApartOnOneBody splits off features that share no more than the number. Their findings meet in
 * known_, where the body of a feature must be noted before it is set apart or looked up by body.
 */
#include "adaptors/toolkit/FeatureMultipleBodyParameters.h"

#include <algorithm>

#include "adaptors/toolkit/KYMUtils.h"
#include "adaptors/toolkit/ToolkitRecords.h"
#include "common/Stopwatch.h"

using namespace VOVERAD019;

namespace {

// Searches for siblings are the most frequent questions to the toolkit. Their time is added up, process-wide.
double searchSeconds = 0;

struct SearchTimer {
  ~SearchTimer() { searchSeconds += watch.TimeElapsedSeconds(); }
  Stopwatch watch;
};

bool IsHoleOnSeveralBodies(QOR::Version version, KernelTag feature) {
  KernelTags holes;
  KYMUtils::AskHoles(version, {feature}, holes);
  if (holes.empty() || holes.front() == 0) return false;
  KYMHoleRecord hole;
  KYMUtils::AskHole(holes.front(), hole);
  return hole.isOnSeveralBodies;
}

}  // namespace

void KYMUtils::ResetFindRPFSiblingFeaturesTimer() { searchSeconds = 0; }

double KYMUtils::GetFindRPFSiblingFeaturesTime() { return searchSeconds; }

FeatureMultipleBodyParameters::FeatureMultipleBodyParameters(std::vector<QORBody> bodies, QOR::Version version,
                                                             Tag propertiesAttdef, bool mode, bool searchAll)
    : bodies_(std::move(bodies)),
      version_(version),
      propertiesAttdef_(propertiesAttdef),
      mode_(mode),
      searchAll_(searchAll) {}

// Without a definition no properties are read, and with the mode off only a hole on several bodies
// leads to a search; other features are alone.
FeatureMultipleBodyParameters FeatureMultipleBodyParameters::OfBodyWith(QOR::Version version, Tag entity) {
  return {{QORBody::QORBodyOfEntity(entity)}, version, 0, false, true};
}

FeatureMultipleBodyParameters FeatureMultipleBodyParameters::Anew() const {
  return {bodies_, version_, propertiesAttdef_, mode_, searchAll_};
}

// Siblings.

bool FeatureMultipleBodyParameters::FindRPFSiblingFeatures(Tag feature, Tags& siblings) {
  const SearchTimer timer;
  int identifier = 0;
  if (MayHaveSiblings(feature)) {
    auto known = known_.identifier.find(feature);
    if (known == known_.identifier.end()) {
      known = known_.identifier.emplace(feature, KYMUtils::AskFeatureIdentifier(feature)).first;
    }
    identifier = known->second;
  }
  // SearchByIdentifier enters this identifier even when it finds nothing, so one success is
  // enough. A failed search enters none and is tried again at the next question.
  if (identifier != 0 && !known_.siblings.contains(identifier) && !SearchByIdentifier(identifier)) return false;
  if (identifier == 0 || known_.apart.contains(feature)) {
    // The search may not have come by this feature, yet GetFeatureBodies and
    // FindSiblingFeatureOnBody look up its body here.
    known_.body[feature] = QORBody::BodyTagOfEntity(feature);
    siblings = {feature};
  } else {
    siblings = known_.siblings[identifier];
  }
  return true;
}

// Holes are asked first because they count even with the mode off. With two bodies, an unmarked
// feature whose attribute has version 2 goes on to the type check, one with version 3 does not,
// and one without the attribute counts as version 0 and goes on.
bool FeatureMultipleBodyParameters::MayHaveSiblings(Tag feature) {
  if (IsHoleOnSeveralBodies(version_, feature)) return true;
  if (!mode_) return false;
  if (!GetFeaturePropertiesValue(feature)) {
    // A feature whose properties are older than the note about siblings may have some all the same.
    if (bodies_.size() < 2) return false;
    if (propertiesAttdef_ && GetProperties(feature).IsCurrentVersion()) return false;
  }
  auto type = known_.type.find(feature);
  if (type == known_.type.end()) {
    type = known_.type.emplace(feature, KYMUtils::AskFeatureType(version_, feature)).first;
  }
  return type->second == KYM::FeatureType::Rigid;
}

bool FeatureMultipleBodyParameters::SearchByIdentifier(int identifier) {
  const int wanted = searchAll_ ? 0 : identifier;
  std::map<int, Tags> found{{identifier, {}}};
  for (const QORBody& body : bodies_) {
    if (!body.IsNotNull()) continue;
    Tags features;
    if (!KYMUtils::FindPartFeaturesOfType(version_, body.tag(), wanted, KYM::FeatureType::Rigid, features)) {
      return false;
    }
    for (const Tag feature : features) {
      known_.body[feature] = body.tag();
      found[searchAll_ ? KYMUtils::AskFeatureIdentifier(feature) : identifier].push_back(feature);
    }
  }
  found.erase(0);  // without an identifier they have nothing in common
  for (auto& [key, siblings] : found) {
    // This reads known_.body, which the loop above has filled, and must come before the list is
    // moved away.
    SetApartOnOneBody(siblings);
    known_.siblings[key] = std::move(siblings);
  }
  return true;
}

// Only features with topologies compete. If 11, 12 and 13 lie on one body, none is marked or a
// hole on several bodies, and 13 has only unders, then 11 and 12 are set apart while 13 stays in
// the group. If 11 alone held topologies, all three would stay.
void FeatureMultipleBodyParameters::SetApartOnOneBody(Tags& siblings) {
  std::map<Tag, Tags> onBody;
  for (const Tag sibling : siblings) onBody[known_.body[sibling]].push_back(sibling);
  for (auto& [body, features] : onBody) {
    if (features.size() < 2) continue;
    std::erase_if(features, [&](Tag feature) { return !KYMUtils::FeatureHoldsTopols(version_, feature); });
    if (features.size() < 2) continue;
    for (const Tag feature : features) {
      if (!GetFeaturePropertiesValue(feature) && !IsHoleOnSeveralBodies(version_, feature)) {
        known_.apart.insert(feature);
      }
    }
  }
  std::erase_if(siblings, [&](Tag sibling) { return known_.apart.contains(sibling); });
}

bool FeatureMultipleBodyParameters::FindSiblingFeatureOnBody(Tag body, Tag feature, Tag& sibling, bool withTopols) {
  Tags siblings;
  if (!FindRPFSiblingFeatures(feature, siblings)) return false;
  std::erase_if(siblings, [&](Tag candidate) {
    const auto owner = known_.body.find(candidate);
    if (owner == known_.body.end() || owner->second != body) return true;
    return KYMUtils::FeatureHoldsTopols(version_, candidate) != withTopols;
  });
  if (siblings.size() != 1) return false;
  sibling = siblings.front();
  return true;
}

std::set<FeatureMultipleBodyParameters::Tag> FeatureMultipleBodyParameters::GetFeatureBodies(Tag feature) {
  Tags siblings;
  FindRPFSiblingFeatures(feature, siblings);
  std::set<Tag> bodies;
  for (const Tag sibling : siblings) bodies.insert(known_.body[sibling]);
  return bodies;
}

// Masters.

FeatureMultipleBodyParameters::Tag FeatureMultipleBodyParameters::GetMasterFeature(Tag feature) {
  const auto known = known_.master.find(feature);
  if (known != known_.master.end()) return known->second;

  Tags siblings;
  FindRPFSiblingFeatures(feature, siblings);
  if (siblings.size() > 1) {
    // One that stands for the others: it has unders only.
    Tags candidates = siblings;
    std::erase_if(candidates, [&](Tag sibling) {
      return !GetFeaturePropertiesValue(sibling) || KYMUtils::FeatureHoldsTopols(version_, sibling);
    });
    if (!candidates.empty()) siblings = std::move(candidates);
  }
  // The lowest tag makes the answer the same whichever sibling is asked: 17 for the group 42, 17
  // and 30, but 30 if that one alone is marked and holds only unders.
  const Tag master = siblings.empty() ? 0 : std::ranges::min(siblings);
  known_.master[feature] = master;
  return master;
}

bool FeatureMultipleBodyParameters::ReduceToMasterFeatures(Tags& features) {
  Tags masters;
  std::set<Tag> met;
  for (const Tag feature : features) {
    const Tag master = GetMasterFeature(feature);
    if (master == 0) return false;
    // Features with the masters 5, 3 and 5 give 5, 3: the first of each group sets the order.
    if (met.insert(master).second) masters.push_back(master);
  }
  features = std::move(masters);
  return true;
}

// Properties and mode.

const FeatureProperties& FeatureMultipleBodyParameters::GetProperties(Tag feature) {
  const auto known = known_.properties.find(feature);
  if (known != known_.properties.end()) return known->second;
  // Later insertions into a std::map leave references intact, so this one holds until SetMode
  // drops the cache.
  return known_.properties.emplace(feature, FeatureProperties(propertiesAttdef_, version_, feature)).first->second;
}

bool FeatureMultipleBodyParameters::GetFeaturePropertiesValue(Tag feature) {
  return propertiesAttdef_ != 0 && GetProperties(feature).IsMultiBody();
}

void FeatureMultipleBodyParameters::SetMode(bool mode) {
  if (mode == mode_) return;
  mode_ = mode;
  // What was found depends on the mode: with it off, a feature may have been noted as its own
  // master.
  known_ = {};
}
