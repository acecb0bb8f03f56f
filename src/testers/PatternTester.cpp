#include "testers/PatternTester.h"

#include "interaction/Interaction.h"
#include "interaction/Reference.h"

namespace VOVERAD019 {

// The entity must have one reference, and that one pattern.
bool PatternTester::TestGetPatternOfEntity(Interaction* interaction, int entity, Pattern*& pattern) {
  const Reference* const reference = interaction ? interaction->FindInReferenceMap(entity, nullptr) : nullptr;
  if (!reference) return false;
  const std::vector<Pattern*> patterns = reference->GetFilteredFacePatterns();
  if (patterns.size() != 1) return false;
  pattern = patterns.front();
  return true;
}

}  // namespace VOVERAD019
