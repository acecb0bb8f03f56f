/*
 * Finds out what a body, entity or feature belongs to and gathers the bodies of that owner. A body
 * is tried as a profile's, then as a sketch's, then as a persistent part's, and stands for itself
 * or its parent when all three fail. CollectBodies then fills the list from the part if there is
 * one, else from the profile or sketch. Comparisons follow the same split: a persistent part on
 * either side decides, otherwise the bodies do.
 */
#include "interaction/base/QORPart.h"

#include <algorithm>
#include <set>
#include <tuple>

#include "adaptors/toolkit/FeatureMultipleBodyParameters.h"
#include "interaction/InteractionBase.h"
#include "interaction/Part.h"
#include "sheetmetal/Profile.h"
#include "sheetmetal/ThreeDSketch.h"

namespace VOVERAD019 {
namespace {

int TagOf(const TaggedEntity* object) { return object ? object->GetTag() : 0; }

void Append(std::vector<QORBody>& bodies, const std::vector<QORBody>& more) {
  bodies.insert(bodies.end(), more.begin(), more.end());
}

}  // namespace

QORPart::QORPart(Part* part) : interaction_(part->GetInteraction()), part_(part) { CollectBodies(); }

QORPart::QORPart(Interaction* interaction, const QORBody& body, bool isParentBody) : interaction_(interaction) {
  InitialiseFromBody(body, isParentBody);
}

QORPart::QORPart(Interaction* interaction, int entity) : interaction_(interaction) {
  const QORBody parent = BaseOf(interaction)->EntityGetParentBody(entity);
  // Without a parent body only the interaction is set, and IsNull() answers true.
  if (parent.IsNotNull()) InitialiseFromBody(parent, true);
}

void QORPart::InitialiseFromBody(const QORBody& body, bool isParentBody) {
  profile_ = BaseOf(interaction_)->GetProfile(body, false);
  if (!profile_) sketch_ = BaseOf(interaction_)->GetSketch(body, false);
  if (profile_) {
    // A profile or sketch may belong to a persistent part, which then takes precedence in
    // CollectBodies and in comparisons.
    part_ = profile_->GetPart();
  } else if (sketch_) {
    part_ = sketch_->GetPart();
  } else {
    part_ = BaseOf(interaction_)->GetPart(body, isParentBody);
    if (!part_) {
      const QORBody parent = isParentBody ? body : BaseOf(interaction_)->GetParentBody(body);
      if (parent.IsNotNull()) bodies_.push_back(parent);
    }
  }
  CollectBodies();
}

void QORPart::CollectBodies() {
  // The assignments replace the list. A body by itself enters none of the branches, so the one
  // that InitialiseFromBody has put in stays.
  if (part_) {
    bodies_ = part_->GetParentBodies();
    for (const Profile* const profile : part_->GetProfiles()) Append(bodies_, profile->GetWireBodies());
    for (const ThreeDSketch* const sketch : part_->GetSketches()) Append(bodies_, sketch->GetWireBodies());
  } else if (profile_) {
    bodies_ = profile_->GetWireBodies();
  } else if (sketch_) {
    bodies_ = sketch_->GetWireBodies();
  }
}

const std::vector<QORBody>& QORPart::GetParentBodies() const& {
  // A part without profiles and sketches is asked anew at each call. Otherwise the answer is the
  // list gathered at construction, wire bodies included.
  const bool holdsBodiesOnly = part_ && part_->GetProfiles().empty() && part_->GetSketches().empty();
  return holdsBodiesOnly ? part_->GetParentBodies() : bodies_;
}

std::vector<int> QORPart::GetPartitions() const {
  std::vector<int> partitions;
  for (const QORBody& body : GetParentBodies()) {
    const int partition = body.GetPartition();
    if (std::find(partitions.begin(), partitions.end(), partition) == partitions.end()) partitions.push_back(partition);
  }
  return partitions;
}

// A persistent part is itself, whatever bodies it has got since. Anything else is its bodies.
bool QORPart::operator==(const QORPart& other) const {
  if (part_ || other.part_) return part_ == other.part_;
  return bodies_ == other.bodies_;
}

bool QORPart::operator<(const QORPart& other) const {
  // No part counts as tag 0 and so comes before a part with a positive tag.
  if (part_ || other.part_) return TagOf(part_) < TagOf(other.part_);
  return std::tuple(bodies_.size(), bodies_) < std::tuple(other.bodies_.size(), other.bodies_);
}

std::vector<int> QORPart::GetFeatures() const {
  if (bodies_.empty()) return {};
  // The first body's parameters serve the search in all bodies; the test above makes sure that
  // there is a first.
  FeatureMultipleBodyParameters& parameters = *BaseOf(interaction_)->GetFeatureMultipleBodyParameters(bodies_.front());
  // A feature found in several bodies is listed once, and the result is in ascending order.
  std::set<int> all;
  for (const QORBody& body : bodies_) {
    std::vector<int> found;
    body.FindFeatures(0, parameters, found);
    all.insert(found.begin(), found.end());
  }
  return {all.begin(), all.end()};
}

bool QORPart::FeatureGetBodies(Interaction* interaction, int feature, std::vector<int>& bodies) {
  if (!interaction) return false;
  const std::set<int> found = BaseOf(interaction)->GetFeatureMultipleBodyParameters(feature)->GetFeatureBodies(feature);
  // On failure the caller's list stays as it was.
  if (found.contains(0)) return false;  // it is gone
  bodies.assign(found.begin(), found.end());
  return true;
}

bool QORPart::FeatureGetBodiesInSameQORPart(Interaction* interaction, int feature, std::vector<QORBody>& bodies) {
  if (!interaction) return true;
  const QORPart part = FeatureGetQORPart(interaction, feature);
  if (part.IsNull()) return false;
  bodies = part.GetParentBodies();
  return true;
}

}  // namespace VOVERAD019
