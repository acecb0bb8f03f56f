/*
 * Decides whether two equally long lists of tags can mirror each other in a plane, entry by entry.
 * The plane and the list sizes are checked first, then the tags of each pair are looked up and
 * compared in kind and build. A pair that gets through goes with the plane to ReferenceAnalyser,
 * which judges the symmetric relation. The first pair that fails ends the query.
 */
#include <algorithm>
#include <span>

#include "adaptors/kernel/BXUtils.h"
#include "api/Entries.h"
#include "api/InputChecks.h"
#include "api/MatchingPairs.h"
#include "features/patterns/Mirror.h"
#include "host/Enums.h"
#include "interaction/Reference.h"
#include "relations/ReferenceAnalyser.h"

namespace VOVERAD019::Implementation {
namespace {

// Entities of one shape, none of them of a profile.
bool AreAlike(Interaction& interaction, const Reference& a, const Reference& b) {
  BXUtils& kernel = BaseOf(interaction).GetBXUtils();
  const auto isFit = [&](int entity) {
    // The test for 0 comes first, so a reference without an entity is refused before the kernel is
    // asked.
    return entity && !BaseOf(interaction).IsProfileEntity(entity) &&
           (kernel.EntityIsFaceEdgeOrVertex(entity) || kernel.EntityIsGeometry(entity));
  };
  const int first = a.GetEntityTag(), second = b.GetEntityTag();
  return isFit(first) && isFit(second) && kernel.EntityGetGeometryClass(first) == kernel.EntityGetGeometryClass(second);
}

bool AreBuiltAlike(const Mirror& a, const Mirror& b) {
  // A missing member counts as the default type, so it is not dereferenced and matches a missing
  // member at the same place.
  const auto typeOf = [](const Object* member) { return member ? member->GetType() : ObjectType{}; };
  const Mirror::Side &mine = a.GetSide1Objects(), &theirs = b.GetSide1Objects();
  // The size test must stay ahead of first(), which needs a count no larger than the span.
  return a.GetPairCount() == b.GetPairCount() && !mine.empty() && mine.size() <= theirs.size() &&
         std::ranges::equal(mine, std::span(theirs).first(mine.size()), {}, typeOf, typeOf);
}

// Whether two references, or two mirrors, would mirror each other in the plane. One of them may be missing.
bool CheckSymmetricPair(Interaction& interaction, Reference* plane, int a, int b) {
  auto* const first = Find<Object>(interaction, a);
  auto* const second = Find<Object>(interaction, b);
  // Tag 0 stands for a missing partner, but a nonzero tag must be found.
  if ((a && !first) || (b && !second)) return false;
  const auto isMember = [](const Object* object) {
    return !object || object->GetType() == ObjectTypeReference || object->GetType() == ObjectTypeMirror;
  };
  if (!isMember(first) || !isMember(second)) return false;
  if (!first || !second) return true;

  // A null entry marks an object that is no reference, so a reference beside a mirror is refused
  // below. For two mirrors the list is handed to GetPairedMirrorReferences instead.
  std::vector<Reference*> pair = {dynamic_cast<Reference*>(first), dynamic_cast<Reference*>(second)};
  const auto *const mirror = dynamic_cast<const Mirror*>(first), *const image = dynamic_cast<const Mirror*>(second);
  if (mirror && image) {
    if (!AreBuiltAlike(*mirror, *image) || !GetPairedMirrorReferences(*mirror, *image, pair)) return false;
  } else if (!pair[0] || !pair[1] || !AreAlike(interaction, *pair[0], *pair[1])) {
    return false;
  }
  pair.push_back(plane);
  return ReferenceAnalyser(&interaction, pair).WouldReferenceCombinationBeValid(RelationTypeSymmetric, true, nullptr);
}

}  // namespace

void QueryMirrorPairsAreValid(Interface& iface, int planeReference, const Array<int>& side1, const Array<int>& side2,
                              ResultType& result) {
  Interaction* const interaction = FindInteraction(iface, result);
  if (!interaction) return;
  // Set before the checks, so that each early return below reports not found.
  result = ResultTypeNotFound;
  auto* const plane = Find<Reference>(*interaction, planeReference);
  if (!plane || !BaseOf(interaction)->GetBXUtils().EntityIsClass(plane->GetEntityTag(), EntityClass::Plane)) return;
  // Equal sizes let one index serve both lists.
  if (side1.GetSize() == 0 || side1.GetSize() != side2.GetSize()) return;
  for (int i = 0; i < side1.GetSize(); ++i) {
    if (!CheckSymmetricPair(*interaction, plane, side1[i], side2[i])) return;
  }
  result = ResultTypeSuccess;
}

}  // namespace VOVERAD019::Implementation
