/*
 * Answers whether two faces or two edges are tangent where they meet, working out the meeting
 * place itself before it asks the query. Faces are asked about at their common edges and edges at
 * their common vertices. Edges that share no vertex are asked about at the ends of both.
 */
#include "testers/RelationQueryTester.h"

#include "adaptors/kernel/BXUtils.h"

namespace VOVERAD019 {

RelationQuery::Answer RelationQueryTester::TestDoTangentAtEdgeIsSatisfiedQuery(Query& query, const RefDefPair& first,
                                                                               const RefDefPair& second,
                                                                               std::vector<int>* tangentVertices) {
  BXUtils kernel;
  const bool areFaces = kernel.EntityIsFace(first.entity) && kernel.EntityIsFace(second.entity);
  const bool areEdges = kernel.EntityIsEdge(first.entity) && kernel.EntityIsEdge(second.entity);
  // A face with an edge, an entity with itself and entities of different instances get an empty
  // answer, which is not the same as false.
  if ((!areFaces && !areEdges) || first == second || first.instance != second.instance) return {};
  if (areFaces) {
    return query.DoTangentAtEdgeIsSatisfiedQuery(first, second,
                                                 kernel.FacesGetCommonEdges(first.entity, second.entity));
  }
  const std::vector<int> common = kernel.EdgesGetCommonVertices(first.entity, second.entity);
  if (!common.empty()) return query.DoTangentAtEdgeIsSatisfiedQuery(first, second, common, tangentVertices);

  // They must be tangent at all ends.
  std::vector<int> ends = kernel.EdgeGetVertices(first.entity), tangentEnds;
  const std::vector<int> others = kernel.EdgeGetVertices(second.entity);
  ends.insert(ends.end(), others.begin(), others.end());
  // A zero left in would raise the number of ends that must be tangent below.
  std::erase(ends, 0);
  const Answer answer = query.DoTangentAtEdgeIsSatisfiedQuery(first, second, ends, &tangentEnds);
  // Two edges with two ends each give four ends, and three tangent ones are not enough.
  const bool areTangent = answer == true && tangentEnds.size() == ends.size();
  if (areTangent && tangentVertices) tangentVertices->push_back(ends.front());
  // This tests whether there is an answer, not whether it is true, so false stays false and empty
  // stays empty.
  return answer ? Answer(areTangent) : std::nullopt;
}

}  // namespace VOVERAD019
