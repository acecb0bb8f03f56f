#pragma once

#include <set>

#include "configure/algorithm2/ConfigureStep.h"
#include "configure/behaviour/TippingCondition.h"
#include "sheetmetal/ProfileModelUtils.h"

namespace VOVERAD019 {

class EquivalenceClass;
class TippingRules;

// What an edge or vertex of a wire could tip about: the ends of the wire's edges, and what is tangent there.
class ProfileTippingConditions : public ConfigureStep {
 public:
  using Conditions = std::vector<TippingCondition>;

  explicit ProfileTippingConditions(ConfigureManager2& manager);

  Conditions Collect(const RefDefPair& seed);

 private:
  // Tangent neighbours, each with all that is identical to it. Those that no relation tells of were only found.
  struct TangentPivots {
    std::vector<Pairs> related;
    std::vector<Pairs> found;
    std::set<int> vertices;  // where they meet the seed
  };
  TangentPivots CollectTangentPivots(const RefDefPair& seed, bool isHead, const Pairs& edges);
  void AddVerticesBetweenEdges(const Pairs& edges, const Pairs& others, std::set<int>& vertices);
  static void AddOnlyFoundPivot(const RefDefPair& seed, const TangentPivots& pivots, Conditions& conditions);

  Conditions CollectForVertex(const RefDefPair& seed);
  Conditions CollectForVertexClass(const RefDefPair& seed, const EquivalenceClass& identical);
  bool CanVertexTipAboutEdge(int vertex, int edge);
  bool GoesWithMiddleOfSide(int vertex, int edge) const;
  bool ShiftsWithItsMiddle(int side) const;
  Conditions CollectForEdge(const RefDefPair& seed);
  Conditions CollectForPoint(const RefDefPair& point) const;

  // Edges that offsets tie to others tip with them: the side that the edit holds decides about what.
  Conditions CollectForEdgeClass(const RefDefPair& seed, const EquivalenceClass& identical);
  Conditions CollectFromIdenticalClass(const RefDefPair& seed, const EquivalenceClass& identical);
  using Junctions = ProfileModelUtils::KnownTJunctions;
  void AddConditionsAtEnds(const RefDefPair& seed, int edge, const Junctions& junctions, bool skipsOpenEnds,
                           std::set<int>& met, Conditions& conditions);
  bool MovesWithItsEdges(int vertex);
  static Pairs GetJunctionsOf(const Junctions& junctions, int edge);
  std::vector<RefDefPair> GetOffsetPartners(const RefDefPair& seed, const EquivalenceClass& identical);

  TippingRules& tipping_;
};

}  // namespace VOVERAD019
