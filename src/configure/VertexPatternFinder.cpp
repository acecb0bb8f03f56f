/*
 * Finds the vertices that repeat a given profile or sketch vertex, by way of the patterns of the
 * edges that meet there. The constructor sorts the vertex by how its edges meet, picks one edge
 * and the end at which it has the vertex, and collects the patterns that hold all those edges in
 * one occurrence. The queries go through these candidates, and FindCopies makes a list from one by
 * taking the same end of each patterned edge and checking places and edges. No query changes the
 * members, so their order is free, but a finder keeps its candidates when the model changes.
 */
#include "configure/VertexPatternFinder.h"

#include <algorithm>
#include <set>

#include "adaptors/kernel/BXUtils.h"
#include "adaptors/kernel/KernelRecords.h"
#include "configure/purity/PurityManager.h"
#include "features/patterns/Pattern.h"
#include "geometry/Tolerances.h"
#include "geometry/Xform.h"
#include "interaction/Interaction.h"
#include "interaction/Reference.h"
#include "sheetmetal/ProfileModelUtils.h"

namespace VOVERAD019 {
namespace {

using MemberType = StructureObject::MemberObjectType;

Vec GetPlaceOf(int vertex) {
  GeometryDefinition point;
  BXUtils().EntityGetGeometryDefinition(vertex, point);
  return point.position;
}

}  // namespace

VertexPatternFinder::VertexPatternFinder(Interaction& interaction, int vertex, PurityManager* purity, bool countCorners)
    : interaction_(interaction), purity_(purity), vertex_(vertex) {
  // Leaving here keeps candidates_ empty, so the lists asked for later are empty and the usage is
  // all false.
  if (interaction.GetPatterns().empty() || !interaction.EntityIsProfileOrSketchVertex(vertex)) return;
  edges_ = interaction.GetProfileModelUtils().ProfileVertexGetAllEdges(vertex);
  kind_ = Classify();
  // A plain corner gets no candidates unless corners count. The first edge that lists the vertex
  // among its ends is used; one that does not is passed over here but stays in edges_ for the
  // comparisons.
  for (const int edge : kind_ == Kind::None && !countCorners ? std::vector<int>() : edges_) {
    const std::vector<int> ends = interaction.GetBXUtils().EdgeGetVertices(edge);
    const auto end = std::ranges::find(ends, vertex);
    if (end == ends.end()) continue;
    edge_ = edge;
    end_ = static_cast<int>(end - ends.begin());
    FindCandidates();
    return;
  }
}

// The order decides for a vertex that fits several kinds: a lone edge comes first, then a Y
// junction, then a T junction, and a curve end is asked for last.
VertexPatternFinder::Kind VertexPatternFinder::Classify() const {
  ProfileModelUtils& profiles = interaction_.GetProfileModelUtils();
  if (edges_.size() == 1) return Kind::SingleEnd;
  if (edges_.size() > 1 && profiles.ProfileVertexIsAtYJunction(vertex_)) return Kind::YJunction;
  if (edges_.size() > 1 && profiles.ProfileVertexGetTJunctions(vertex_).size() == 1) return Kind::TJunction;
  return IsAtCurveEnd(vertex_) ? Kind::CurveEnd : Kind::None;
}

bool VertexPatternFinder::IsAtCurveEnd(int vertex) const {
  BXUtils& kernel = interaction_.GetBXUtils();
  return std::ranges::any_of(kernel.VertexGetOrientedEdges(vertex),
                             [&](int edge) { return kernel.VertexIsAtCurveEnd(vertex, edge); });
}

// Patterns that have all edges there, in one occurrence.
void VertexPatternFinder::FindCandidates() {
  const std::vector<Reference*> references = Reference::FindInteractionReferences(&interaction_, edge_);
  if (references.empty()) return;
  for (Pattern* const pattern : references.front()->GetFilteredFacePatterns()) {
    // Patterns of structures are no candidates themselves. They come in later, as parents of one.
    if (pattern->GetRigidOccurrences() || pattern->GetMemberObjectType() != MemberType::References) continue;
    std::set<int> occurrences;
    std::vector<int> members;
    for (const int edge : edges_) {
      int member = -1;
      // Equal occurrences fall together in the set: 2 and 2 leave one entry and pass, 2 and 3
      // leave two and fail, and -1 throughout leaves one that the test below turns down.
      occurrences.insert(pattern->FindOccurrenceFromTag(edge, &member, false));
      members.push_back(member);
    }
    if (occurrences.size() == 1 && *occurrences.begin() >= 0) candidates_.push_back({pattern, std::move(members)});
  }
}

const VertexPatternFinder::Candidate* VertexPatternFinder::FindCandidate(const Pattern& pattern) const {
  const auto found = std::ranges::find(candidates_, &pattern, &Candidate::pattern);
  return found == candidates_.end() ? nullptr : &*found;
}

VertexPatternFinder::Vertices VertexPatternFinder::FindVertexPattern() {
  for (const Candidate& candidate : candidates_) {
    const std::vector<StructureObject*>& parents = candidate.pattern->GetStructureObjectParents();
    // A pattern with parents is not taken by itself, only through those parents that are patterns.
    // The first list that is not empty wins.
    Vertices found = parents.empty() ? FindVertexPatternForReferencePattern(*candidate.pattern) : Vertices();
    for (StructureObject* const parent : parents) {
      auto* const holder = dynamic_cast<Pattern*>(parent);
      if (found.empty() && holder) found = FindVertexPatternForParentPattern(*holder);
    }
    if (!found.empty()) return found;
  }
  return {};
}

VertexPatternFinder::Vertices VertexPatternFinder::FindVertexPatternForEquivalenceClass(Pattern& pattern) {
  return pattern.GetMemberObjectType() == MemberType::Structures ? FindVertexPatternForParentPattern(pattern)
                                                                 : FindVertexPatternForReferencePattern(pattern);
}

VertexPatternFinder::Vertices VertexPatternFinder::FindVertexPatternForReferencePattern(Pattern& pattern) {
  const Candidate* const candidate = FindCandidate(pattern);
  return candidate ? FindCopies(*candidate, nullptr) : Vertices();
}

VertexPatternFinder::Vertices VertexPatternFinder::FindVertexPatternForParentPattern(Pattern& parent) {
  for (int i = 0; parent.GetMemberObjectType() == MemberType::Structures && i < parent.GetOccurrenceCount(); ++i) {
    const Pattern* const child = parent.GetChildPattern(i);
    if (!child) break;
    if (const Candidate* const candidate = FindCandidate(*child)) return FindCopies(*candidate, &parent);
  }
  return {};
}

// All or nothing: one copy that fails empties the list. The position of a copy is the number of
// its occurrence, so a gap would shift the rest.
VertexPatternFinder::Vertices VertexPatternFinder::FindCopies(const Candidate& candidate, Pattern* parent) {
  Pattern& pattern = parent ? *parent : *candidate.pattern;
  int member = -1;
  std::vector<Reference*> edges;
  if (!candidate.pattern->GetPatternedFaces(edge_, member, edges, true)) return {};
  if (parent) parent->ExpandPatternedFacesFromChildren(member, edges, true);
  Vertices copies;
  for (const Reference* const edge : edges) {
    const std::vector<int> ends =
        edge ? interaction_.GetBXUtils().EdgeGetVertices(edge->GetEntityTag()) : std::vector<int>();
    // A null reference has no ends and stops here too, as end_ is at least 0 once there are
    // candidates.
    if (end_ >= std::ssize(ends)) return {};
    copies.push_back(ends[end_]);
  }
  if (!IsAtSamePlace(pattern, copies)) return {};
  const bool mustBeImpure = kind_ == Kind::SingleEnd && purity_;
  // Unknown purity counts as not impure. The pointer is only followed when mustBeImpure has found
  // it set.
  const auto isImpure = [this](int copy) { return purity_->EntityIsImpure(copy).value_or(false); };
  if (mustBeImpure && std::ranges::none_of(copies, isImpure)) return {};
  for (int i = 0; i < std::ssize(copies); ++i) {
    std::vector<Reference*> occurrence;
    for (Object* const one : pattern.GetNestedOccurrence(i, false)) {
      // What is no reference becomes null but keeps its position, because the member numbers index
      // this list.
      occurrence.push_back(dynamic_cast<Reference*>(one));
    }
    if (copies[i] != vertex_ && !MeetsSameEdges(copies[i], candidate.members, occurrence)) return {};
  }
  return copies;
}

// Where the pattern would put them.
bool VertexPatternFinder::IsAtSamePlace(Pattern& pattern, const Vertices& copies) const {
  const Vec first = GetPlaceOf(copies.front());
  for (int i = 1; i < std::ssize(copies); ++i) {
    Xform place;
    if (!pattern.GetTransformBetweenNestedOccurrences(0, i, place)) return false;
    // If the first copy lies at (0, 0, 0) and occurrence 2 is moved by 20 along x, copies[2] must
    // lie at (20, 0, 0) within the linear tolerance. This also catches an edge whose ends are
    // listed the other way round.
    if (!IsZeroLinear((place * first - GetPlaceOf(copies[i])).Length())) return false;
  }
  return true;
}

bool VertexPatternFinder::MeetsSameEdges(int copy, const std::vector<int>& members,
                                         const std::vector<Reference*>& occurrence) const {
  ProfileModelUtils& profiles = interaction_.GetProfileModelUtils();
  const std::vector<int> edges = profiles.ProfileVertexGetAllEdges(copy);
  if (edges.size() != edges_.size()) return false;
  if (kind_ == Kind::YJunction && !profiles.ProfileVertexIsAtYJunction(copy)) return false;
  if (kind_ == Kind::TJunction && profiles.ProfileVertexGetTJunctions(copy).size() != 1) return false;
  if (kind_ == Kind::CurveEnd && !IsAtCurveEnd(copy)) return false;
  std::set<int> expected;
  for (const int member : members) {
    const Reference* const edge = member >= 0 && member < std::ssize(occurrence) ? occurrence[member] : nullptr;
    // A missing edge goes in as 0 instead of being dropped: with 7 and a missing one, {0, 7} does
    // not equal the edges {7, 8} of the copy.
    expected.insert(edge ? edge->GetEntityTag() : 0);
  }
  return expected == std::set<int>(edges.begin(), edges.end());
}

VertexPatternFinder::Usage VertexPatternFinder::FindVertexPatternUsage() {
  Usage usage;
  // Unlike FindVertexPattern, this goes on after the first hit. The flags only ever turn on, so a
  // parent met through two candidates does no harm. Sparseness is asked of the parent where there
  // is one.
  const auto record = [&](Pattern& pattern, const Vertices& copies) {
    if (copies.empty()) return;
    const bool isSparse = interaction_.IsStructureSupportedForSparseSolving(&pattern);
    const bool isMaster = copies.front() == vertex_;
    usage.isInAny = true;
    usage.isMaster |= isMaster;
    usage.isSparseMaster |= isMaster && isSparse;
    usage.hasNonSparseUse |= !isSparse;
  };
  for (const Candidate& candidate : candidates_) {
    const std::vector<StructureObject*>& parents = candidate.pattern->GetStructureObjectParents();
    if (parents.empty()) record(*candidate.pattern, FindCopies(candidate, nullptr));
    for (StructureObject* const parent : parents) {
      if (auto* const holder = dynamic_cast<Pattern*>(parent)) {
        record(*holder, FindVertexPatternForParentPattern(*holder));
      }
    }
  }
  return usage;
}

bool VertexPatternFinder::CanBeSparselyComputed() {
  const Usage usage = FindVertexPatternUsage();
  // A vertex that is third in one sparse pattern passes; a further use in a pattern that is not
  // sparse, or a place at the head of any, makes it fail. Without isInAny a vertex in no pattern
  // would pass.
  return usage.isInAny && !usage.isMaster && !usage.hasNonSparseUse;
}

bool VertexPatternFinder::IsNonMasterInAllVertexPatterns() {
  const Usage usage = FindVertexPatternUsage();
  return usage.isInAny && !usage.isMaster;
}

}  // namespace VOVERAD019
