/*
 * Finds the counterparts of a face, in the other occurrences of its patterns or across its
 * mirrors. Both searches start from the interaction's references to the face and answer with
 * entity tags.
 */
#include "features/patterns/RepeatedFaces.h"

#include <algorithm>

#include "common/Lists.h"
#include "features/patterns/Mirror.h"
#include "features/patterns/Pattern.h"
#include "interaction/Reference.h"

namespace VOVERAD019 {

// Occurrences are read as parallel lists: the place of the face in its own occurrence picks the
// counterpart in the others. With occurrences {a, b} and {c, d} and face b, member becomes 1 and d
// is returned.
std::vector<int> GetRepeatedFaces(Interaction& interaction, int face) {
  std::vector<int> repeated;
  for (const Reference* const reference : Reference::FindInteractionReferences(&interaction, face)) {
    for (Pattern* const pattern : reference->GetUnfilteredFacePatterns()) {
      const Pattern& outermost = pattern->GetOutermostPattern();
      std::vector<std::vector<Object*>> occurrences;
      // Stays at -1 when no occurrence holds the reference, and the pattern then adds nothing.
      std::ptrdiff_t member = -1;
      for (int i = 0; i < outermost.GetNestedOccurrenceCount(); ++i) {
        const std::vector<Object*>& members = occurrences.emplace_back(outermost.GetNestedOccurrence(i, false));
        const auto own = std::ranges::find(members, static_cast<const Object*>(reference));
        if (own != members.end()) member = own - members.begin();
      }
      for (const std::vector<Object*>& members : occurrences) {
        // An occurrence may be too short or hold something else at this place; it then yields tag
        // 0, which is skipped.
        const auto* const other =
            member >= 0 && member < std::ssize(members) ? dynamic_cast<const Reference*>(members[member]) : nullptr;
        const int entity = other ? other->GetEntityTag() : 0;
        if (entity && entity != face && !Contains(repeated, entity)) repeated.push_back(entity);
      }
    }
  }
  return repeated;
}

std::vector<int> GetMirroredFaces(Interaction& interaction, int face) {
  std::vector<int> mirrored;
  for (const Reference* const reference : Reference::FindInteractionReferences(&interaction, face)) {
    for (const Mirror* const mirror : reference->GetPersistentMirrors()) {
      Mirror::SymmetryPair pair;
      Reference* partner = nullptr;
      // The partner is read only after success.
      if (mirror->GetSymmetryPairForMember(reference, pair, &partner)) mirrored.push_back(partner->GetEntityTag());
    }
  }
  return mirrored;
}

}  // namespace VOVERAD019
