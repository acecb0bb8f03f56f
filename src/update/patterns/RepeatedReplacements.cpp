/*
 * Carries replacements of faces that are already staged over to the faces that patterns and
 * mirrors repeat. The staged faces form a work list that grows: for each, the search gives pairs
 * of a face and its copy with the transform between them, and a pair that is in place goes to the
 * OperationsManager. A copy that could be staged joins the list, so that the mirror image of an
 * occurrence is reached too. One search serves the whole run, because it remembers which pattern
 * members it has expanded.
 */
#include "update/patterns/RepeatedReplacements.h"

#include <algorithm>
#include <optional>
#include <set>
#include <utility>
#include <vector>

#include "adaptors/kernel/BXUtils.h"
#include "adaptors/kernel/KernelRecords.h"
#include "common/Lists.h"
#include "configure/ConfigureOptions.h"
#include "features/patterns/MirrorManager.h"
#include "features/patterns/Pattern.h"
#include "host/Enums.h"
#include "interaction/InteractionBase.h"
#include "interaction/Reference.h"
#include "modelling/RepeatedFace.h"
#include "modelling/operations/OperationsManager.h"

namespace VOVERAD019 {
namespace {

class RepetitionSearch {
 public:
  explicit RepetitionSearch(Interaction& interaction) : interaction_(interaction) {}

  std::vector<RepeatedFace> Find(int face) {
    std::vector<RepeatedFace> found;
    for (const Reference* const reference : Reference::FindInteractionReferences(&interaction_, face)) {
      for (Pattern* const pattern : reference->GetFilteredFacePatterns()) {
        AddOccurrences(*reference, pattern->GetOutermostPattern(), found);
      }
      AddMirrored(*reference, found);
    }
    return found;
  }

 private:
  // The first face of each member finds all others.
  void AddOccurrences(const Reference& reference, const Pattern& pattern, std::vector<RepeatedFace>& found) {
    if (pattern.GetRigidOccurrences()) return;
    std::vector<std::vector<Object*>> occurrences;
    // Stays -1 when the reference is in none of the occurrences. They are kept in a list, since
    // pairs can be made only once the own one is known.
    int own = -1;
    std::size_t member = 0;
    for (int i = 0; i < pattern.GetNestedOccurrenceCount(); ++i) {
      occurrences.push_back(pattern.GetNestedOccurrence(i, true));
      const auto at = std::ranges::find(occurrences.back(), static_cast<const Object*>(&reference));
      if (at == occurrences.back().end()) continue;
      own = i;
      member = at - occurrences.back().begin();
    }
    // Inserting fails for a member that was expanded before. With occurrences A, B and C and a
    // replaced A, the pairs A-B and A-C come out once; when B's turn comes, it adds none from this
    // pattern.
    if (own < 0 || !repeatedMembers_.emplace(pattern.GetTag(), member).second) return;
    for (int i = 0; i < std::ssize(occurrences); ++i) {
      // Null where an occurrence is too short to have this member, or has something other than a
      // reference there.
      const auto* const copy =
          member < occurrences[i].size() ? dynamic_cast<Reference*>(occurrences[i][member]) : nullptr;
      RepeatedFace repeated = {reference.GetEntityTag(), copy ? copy->GetEntityTag() : 0, {}};
      // The call also fills in the transform from the own occurrence to the other one, so it has
      // to come before the pair is stored.
      if (copy && i != own && pattern.GetTransformBetweenNestedOccurrences(own, i, repeated.way, true)) {
        found.push_back(repeated);
      }
    }
  }

  // The first algorithm does not know mirrors.
  void AddMirrored(const Reference& reference, std::vector<RepeatedFace>& found) {
    if (BaseOf(interaction_).GetMirrors().empty() ||
        BaseOf(interaction_).GetConfigureOptions()->GetConfigureAlgorithm() == QOR::ConfigureAlgorithm1) {
      return;
    }
    if (!mirrors_) mirrors_.emplace(interaction_);
    for (const auto& [mirror, sides] : mirrors_->FindMirrorSymmetries(reference.GetRefDefPair())) {
      // The reference may be on either side of the symmetric pair.
      const Reference* const copy = sides.first == &reference ? sides.second : sides.first;
      const Reference* const plane = mirror->GetMirrorPlaneReference();
      GeometryDefinition shape;
      if (!copy || !plane) continue;
      BXUtils().EntityGetGeometryDefinition(plane->GetEntityTag(), shape);
      // Position and axis of the mirror plane go through the transform for this reference's
      // instance before they define the reflection.
      const Xform place = mirror->GetPlaneTransform(reference.GetInstance());
      RepeatedFace repeated = {reference.GetEntityTag(), copy->GetEntityTag(), {}};
      if (Xform::CreateReflection(repeated.way, place * shape.position, place * shape.axis)) found.push_back(repeated);
    }
  }

  Interaction& interaction_;
  std::set<std::pair<int, std::size_t>> repeatedMembers_;  // of patterns, by their tags
  std::optional<MirrorManager> mirrors_;
};

}  // namespace

void RepeatReplacements(Interaction& interaction, OperationsManager& operations) {
  std::vector<int> features, faces;
  std::vector<std::pair<int, QORBody>> surfaces;
  if (!operations.GetReplacementData(features, faces, surfaces)) return;
  RepetitionSearch search(interaction);
  std::set<int> settled;
  // By index and with the size read anew each round, as the body appends to the list and may
  // reallocate it. It ends because settled copies are not appended again.
  for (std::size_t i = 0; i < faces.size(); ++i) {
    settled.insert(faces[i]);
    for (const RepeatedFace& repeated : search.Find(faces[i])) {
      // A copy that the host has staged too, but whose turn has not come, is not settled: Repeat
      // is still asked about it.
      if (settled.contains(repeated.copy) || !repeated.IsInPlace(BaseOf(interaction).GetBXUtils())) continue;
      if (!operations.Repeat(repeated)) continue;
      settled.insert(repeated.copy);
      if (!Contains(faces, repeated.copy)) faces.push_back(repeated.copy);
    }
  }
}

}  // namespace VOVERAD019
