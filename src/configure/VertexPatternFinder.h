#pragma once

#include <vector>

namespace VOVERAD019 {

class Interaction;
class Pattern;
class PurityManager;
class Reference;

// The vertices that repeat one vertex of a wire, in the order of the occurrences: no pattern stores them, only the
// edges there. The first leads the others.
class VertexPatternFinder {
 public:
  using Vertices = std::vector<int>;

  // With the purity manager, the free end of an edge counts only when the solver must know one of its copies. Corners,
  // which get their place from their edges, count when asked for.
  VertexPatternFinder(Interaction& interaction, int vertex, PurityManager* purity = nullptr, bool countCorners = false);

  // All are empty without one.
  Vertices FindVertexPattern();
  Vertices FindVertexPatternForEquivalenceClass(Pattern& pattern);  // of either kind
  Vertices FindVertexPatternForReferencePattern(Pattern& pattern);
  Vertices FindVertexPatternForParentPattern(Pattern& parent);

  // How it takes part in all of them.
  struct Usage {
    bool isMaster = false;
    bool isSparseMaster = false;  // of one that the solver can work out occurrence by occurrence
    bool isInAny = false;
    bool hasNonSparseUse = false;
  };
  Usage FindVertexPatternUsage();
  bool CanBeSparselyComputed();  // another one places it
  bool IsMasterInASparseVertexPattern() { return FindVertexPatternUsage().isSparseMaster; }
  bool IsNonMasterInAllVertexPatterns();
  bool HasNonSparseVertexPatternUse() { return FindVertexPatternUsage().hasNonSparseUse; }

 private:
  enum class Kind { None, SingleEnd, TJunction, YJunction, CurveEnd };
  // Edges at the vertex that stand in one occurrence.
  struct Candidate {
    Pattern* pattern;
    std::vector<int> members;
  };

  Kind Classify() const;
  const Candidate* FindCandidate(const Pattern& pattern) const;
  void FindCandidates();
  Vertices FindCopies(const Candidate& candidate, Pattern* parent);
  bool IsAtSamePlace(Pattern& pattern, const Vertices& copies) const;
  bool MeetsSameEdges(int copy, const std::vector<int>& members, const std::vector<Reference*>& occurrence) const;
  bool IsAtCurveEnd(int vertex) const;

  Interaction& interaction_;
  PurityManager* const purity_;
  const int vertex_;
  std::vector<int> edges_;  // all that meet there
  Kind kind_ = Kind::None;
  int edge_ = 0;  // that has the vertex, and which of its ends it is
  int end_ = -1;
  std::vector<Candidate> candidates_;
};

}  // namespace VOVERAD019
