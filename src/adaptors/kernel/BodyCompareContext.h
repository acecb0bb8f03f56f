#pragma once

#include <map>
#include <utility>
#include <vector>

#include "adaptors/kernel/KernelTag.h"
#include "adaptors/kernel/QORBody.h"

namespace VOVERAD019 {

class BXUtils;

// Matches the topology of two bodies without faces: vertices by position, then the edges between them.
class BodyCompareContext {
 public:
  using Differences = std::vector<std::pair<KernelTag, KernelTag>>;

  // Exact: edges match only when their geometry is the same kind with the same frame.
  BodyCompareContext(BXUtils& bx, QOR::Version version, bool exact, double tolerance)
      : bx_(bx), version_(version), exact_(exact), tolerance_(tolerance) {}

  bool Match(const QORBody& first, const QORBody& second, Differences* differences);
  bool MatchVertices(const QORBody& first, const QORBody& second, Differences& differences);
  bool MatchEdgesAtVertices(KernelTag firstVertex, const KernelTags& firstEdges, KernelTag secondVertex,
                            const KernelTags& secondEdges);
  bool EdgesMatch(KernelTag first, KernelTag second);
  bool GeometriesMatch(KernelTag first, KernelTag second);
  KernelTag GetMatchedEdge(KernelTag firstEdge) const;

 private:
  // Rings, which no vertex leads to.
  void MatchRemainingEdges(const KernelTags& firstEdges, const KernelTags& secondEdges);
  void ReportUnmatchedVertices(const KernelTags& first, const KernelTags& second, Differences& differences) const;
  bool ReportUnmatchedEdges(const KernelTags& first, const KernelTags& second, Differences& differences) const;
  void ReportUnpairedVertices(const KernelTags& first, const KernelTags& second, Differences& differences) const;
  const KernelTags& GetEdgeVertices(KernelTag edge);

  BXUtils& bx_;
  QOR::Version version_;
  bool exact_;
  double tolerance_;
  std::map<KernelTag, KernelTagSet> vertexCandidates_;         // of the first body: those at its place in the second
  std::map<KernelTag, KernelTagSet> reverseVertexCandidates_;  // the other way
  std::map<KernelTag, KernelTag> edgeMatches_;
  std::map<KernelTag, KernelTag> reverseEdgeMatches_;
  std::map<KernelTag, KernelTags> edgeVertices_;  // as asked so far
};

// The free geometries in which two bodies differ, in pairs; 0 stands for one that a side lacks. With the same
// identifiers only those are compared that have one in common.
BodyCompareContext::Differences FindFreeGeometryDifferences(QOR::Version version, const QORBody& a, const QORBody& b,
                                                            bool sameIdentifiers);

}  // namespace VOVERAD019
