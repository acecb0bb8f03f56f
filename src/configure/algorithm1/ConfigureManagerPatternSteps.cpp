/*
 * Carries a walk from one member of a pattern to its copies. AddPatternData handles faces through
 * their references and sends profile and sketch vertices to AddVertexPatternData, which finds the
 * patterns through the edges at the vertex. Both note the members done in
 * processedPatternMembers_, add found data and then follow the copies.
 */
#include "configure/ConfigureFoundData.h"
#include "configure/VertexPatternFinder.h"
#include "configure/algorithm1/ConfigureManager.h"
#include "features/patterns/Pattern.h"
#include "interaction/InteractionBase.h"
#include "interaction/Reference.h"
#include "sheetmetal/ProfileModelUtils.h"

namespace VOVERAD019 {

// A pattern whose occurrences keep their shape is taken whole, any other member by member.
void ConfigureManager::AddPatternData(const Walk& walk, const RefDefPair& pair) {
  if (BaseOf(interaction_)->GetPatterns().empty() || fixedReferences_.IsFixed(pair)) return;
  if (BaseOf(interaction_)->EntityIsProfileOrSketchVertex(pair.entity)) return AddVertexPatternData(walk, pair.entity);
  const Reference* const reference = BaseOf(interaction_)->FindInReferenceMap(pair.entity, pair.instance);
  if (!reference) return;
  const std::vector<Pattern*> patterns = reference->GetFilteredFacePatterns();
  if (patterns.empty() || IsReblendFacePure(pair.entity, nullptr, true)) return;

  for (Pattern* const pattern : patterns) {
    std::vector<Reference*> copies;
    ConfigureFoundData data = {.type = ConfigureFoundDataType::Pattern, .foundLevel = walk.level, .object = pattern};
    if (pattern->GetRigidOccurrences()) {
      // A rigid pattern is recorded once as a whole, whichever member is met first, and its
      // defining references are followed along with its faces.
      if (!processedObjects_.insert(pattern).second) continue;
      pattern->GetFilteredFaces(copies);
      pattern->AppendDefiningReferences(copies);
    } else {
      std::set<int>& processed = processedPatternMembers_[pattern];
      if (!processed.insert(pair.entity).second) continue;
      pattern->GetPatternedFaces(pair.entity, data.patternIndex, copies, true);
      // Stored before the list is widened to the outermost pattern and cleared of nulls, so the
      // record keeps the list just as the pattern gave it.
      data.patternReferences = copies;
      pattern->GetOutermostPattern().ExpandPatternedFacesFromChildren(data.patternIndex, copies, true);
      std::erase(copies, nullptr);  // occurrences that lack it
      // The copies are marked too; otherwise each of them would record the same set again when the
      // walk gets there.
      for (const Reference* const copy : copies) processed.insert(copy->GetEntityTag());
    }
    AddFoundData(data);
    for (const Reference* const copy : copies) Follow(walk, copy->GetEntityTag(), copy->GetInstance());
  }
}

// No pattern holds the ends of its drawn edges: they repeat with these, where something moves or holds them by
// themselves.
void ConfigureManager::AddVertexPatternData(const Walk& walk, int vertex) {
  const PurityTerms terms = {.countFound = walk.countFound, .allowEndData = false, .countBoundary = false};
  // A vertex that is no seed and that nothing holds or moves by itself needs no pattern data.
  if (!IsInitialSeedEntity(vertex) && IsPureQOREntity(vertex, terms)) return;
  VertexPatternFinder finder(*interaction_, vertex);
  // Several edges may lead to the same outermost pattern, which the set keeps once. Ordering by
  // tag rather than by address keeps the sequence repeatable.
  std::set<Pattern*, TaggedEntityPtrLessThan> patterns;
  for (const int edge : BaseOf(interaction_)->GetProfileModelUtils().ProfileVertexGetAllEdges(vertex)) {
    const Reference* const reference = BaseOf(interaction_)->FindInReferenceMap(edge, nullptr);
    if (!reference) continue;
    for (Pattern* const pattern : reference->GetFilteredFacePatterns())
      patterns.insert(&pattern->GetOutermostPattern());
  }
  for (Pattern* const pattern : patterns) {
    std::set<int>& processed = processedPatternMembers_[pattern];
    // The vertex is marked before the search for copies, so one without copies is not searched for
    // again in this pattern.
    if (pattern->GetRigidOccurrences() || !processed.insert(vertex).second) continue;
    const std::vector<int> copies = finder.FindVertexPatternForEquivalenceClass(*pattern);
    if (copies.empty()) continue;
    processed.insert(copies.begin(), copies.end());
    AddFoundData(
        {.type = ConfigureFoundDataType::Pattern, .foundLevel = walk.level, .object = pattern, .entities = copies});
    for (const int copy : copies) Follow(walk, copy, nullptr);
  }
}

}  // namespace VOVERAD019
