#include "adaptors/kernel/BXUtils.h"
#include "configure/ConfigureFoundData.h"
#include "configure/algorithm1/ConfigureManager.h"
#include "features/patterns/Pattern.h"
#include "interaction/InteractionBase.h"
#include "interaction/Reference.h"

namespace VOVERAD019 {

// A pattern whose occurrences keep their shape is taken whole, any other face by face.
void ConfigureManager::AddPatternData(const Walk& walk, const RefDefPair& pair) {
  if (BaseOf(interaction_)->GetPatterns().empty() || fixedReferences_.IsFixed(pair)) return;
  const Reference* const reference = BaseOf(interaction_)->FindInReferenceMap(pair.entity, pair.instance);
  if (!reference) return;
  const std::vector<Pattern*> patterns = reference->GetFilteredFacePatterns();
  if (patterns.empty() || IsReblendFacePure(pair.entity, nullptr, true)) return;

  for (Pattern* const pattern : patterns) {
    std::vector<Reference*> copies;
    ConfigureFoundData data = {.type = ConfigureFoundDataType::Pattern, .foundLevel = walk.level, .object = pattern};
    if (pattern->GetRigidOccurrences()) {
      if (!processedObjects_.insert(pattern).second) continue;
      pattern->GetFilteredFaces(copies);
      pattern->AppendDefiningReferences(copies);
    } else {
      std::set<int>& processed = processedPatternMembers_[pattern];
      if (!processed.insert(pair.entity).second) continue;
      if (BaseOf(interaction_)->GetBXUtils().EntityIsFace(pair.entity)) {
        pattern->GetPatternedFaces(pair.entity, data.patternIndex, copies, true);
        data.patternReferences = copies;
        pattern->GetOutermostPattern().ExpandPatternedFacesFromChildren(data.patternIndex, copies, true);
        std::erase(copies, nullptr);  // occurrences without the face
        for (const Reference* const copy : copies) processed.insert(copy->GetEntityTag());
      }
    }
    AddFoundData(data);
    for (const Reference* const copy : copies) Follow(walk, copy->GetEntityTag(), copy->GetInstance());
  }
}

}  // namespace VOVERAD019
