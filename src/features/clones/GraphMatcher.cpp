/*
 * Searches depth first, on a stack of its own, for the ways to pair a sample's faces, edges and
 * loops with a candidate's. From one start MatchRegion pairs what follows over loops and
 * neighbours, then notes branches it did not reach. The next branch that is due, or else the next
 * region, goes on the stack with its possible starts; when neither is left, the pairs are a
 * solution. Pairs and noted branches are shared by the whole search, so each state has a mark to
 * which they are taken back before another start is tried.
 */
#include "features/clones/GraphMatcher.h"

#include <algorithm>

#include "features/clones/FaceEdgeGraph.h"
#include "features/clones/GraphMatcherBranchingManager.h"
#include "host/Enums.h"
#include "host/StaticData.h"

namespace VOVERAD019 {
namespace {

// Of the sample.
PlacedEntity Place(const FaceElement& face) { return {face.GetTag(), face.GetGraph().GetInstance()}; }
PlacedEntity Place(const FaceElement& face, const EdgeElement& edge) {
  return {edge.GetTag(), face.GetGraph().GetInstance()};
}

}  // namespace

const FaceMap& GraphMatchSolutionGroup::GetFaceMapAtIndex(std::size_t index) const {
  static const FaceMap none;
  return index < solutions_.size() ? solutions_[index].first : none;
}

const EdgeMap& GraphMatchSolutionGroup::GetEdgeMapAtIndex(std::size_t index) const {
  static const EdgeMap none;
  return index < solutions_.size() ? solutions_[index].second : none;
}

// Pairs stay one to one in both directions, and a refused pair changes nothing. After 1 with 7,
// the same pair again is true but not counted twice, while 1 with 8 and 2 with 7 are false.
bool GraphMatchPairs::Add(const PlacedEntity& sample, const PlacedEntity& candidate) {
  if (const PlacedEntity* known = Find(sample)) return *known == candidate;
  if (!samples_.emplace(candidate, sample).second) return false;
  candidates_.emplace(sample, candidate);
  added_.push_back(sample);
  return true;
}

const PlacedEntity* GraphMatchPairs::Find(const PlacedEntity& sample) const {
  const auto found = candidates_.find(sample);
  return found == candidates_.end() ? nullptr : &found->second;
}

void GraphMatchPairs::TakeBackTo(std::size_t size) {
  for (; added_.size() > size; added_.pop_back()) {
    // The candidate is read from this entry, so its reverse pair has to go before the entry does.
    const auto last = candidates_.find(added_.back());
    samples_.erase(last->second);
    candidates_.erase(last);
  }
}

GraphMatchSolutionGroup GraphMatcher::FindAllMatches(FaceEdgeGraph& templateGraph, const PlacedEntity& candidateFace,
                                                     const PlacedEntity& candidateEdge, QOR::ResultType& result) {
  TakeBackTo({});
  s_numDeterministicmatches = 0;
  GraphMatchSolutionGroup solutions;
  FaceElement* const root = templateGraph.GetRootFaceElement();
  if (!root || !root->GetFirstEdge()) return solutions;

  open_ = {{{root, root->GetFirstEdge()}, {{candidateFace, candidateEdge}}, GetMark()}};
  while (!open_.empty()) {
    GraphMatchState& state = open_.back();
    // Clears what the start tried before has left, also when it failed halfway: the functions that
    // match do not clean up after themselves.
    TakeBackTo(state.mark);
    if (state.tried == state.starts.size()) {
      open_.pop_back();
      continue;
    }
    if (QOR::StaticData::IsStoppedAt(QOR::CodePositionCloneMatching)) {
      result = QOR::ResultTypeAborted;
      return {};
    }
    // The count goes up before anything else is done, as RemoveMisplacedStarts finds the chosen
    // start of each open state at tried - 1. After the push below, the reference to the state may
    // be dead.
    if (!MatchRegion(state.branch, state.starts[state.tried++])) continue;
    if (const std::optional<Branch> next = GetNextIndependentBranch(state.branch.face->GetGraph())) {
      // The mark is taken after the match and after the branch was picked, so going back to it
      // keeps both. With no starts, the new state is dropped in the next round and the one below
      // tries its next start.
      open_.push_back({*next, GetStarts(*next), GetMark()});
    } else {
      solutions.Add(faces_.GetMap(), edges_.GetMap());
    }
  }
  return solutions;
}

GraphMatcher::Mark GraphMatcher::GetMark() const {
  return {faces_.GetSize(), edges_.GetSize(), loops_.GetSize(), branches_.size(), nextBranch_};
}

void GraphMatcher::TakeBackTo(const Mark& mark) {
  faces_.TakeBackTo(mark.faces);
  edges_.TakeBackTo(mark.edges);
  loops_.TakeBackTo(mark.loops);
  // Only ever shortens the list, as a mark is never newer than what stands.
  branches_.resize(mark.branches);
  nextBranch_ = mark.nextBranch;
}

// What follows from one face and edge without a choice.
bool GraphMatcher::MatchRegion(const Branch& branch, const CloneFeatureCandidate& start) {
  ++s_numDeterministicmatches;
  FaceElement* const face = candidateGraph_.GetOrCreateFaceElement(start.face.first);
  EdgeElement* const edge = face->GetThisEdge(start.edge.first);
  candidateInstance_ = start.face.second;
  if (!edge || !MatchFace(*branch.face, *face)) return false;

  walks_ = {{branch.face, branch.edge, face, edge}};
  queuedLoops_ = {branch.face->GetLoop(branch.edge->GetTag())->GetLoopID()};
  // MatchEdge appends to walks_ while this runs. So the loop goes by index, and MatchLoop gets a
  // copy, since an append may move the elements to other memory.
  for (std::size_t i = 0; i < walks_.size(); ++i) {
    if (!MatchLoop(Walk(walks_[i]))) return false;
  }
  // Waits until the walks are done: a loop not matched yet may still be reached over a neighbour,
  // and would be noted as a choice without need.
  for (const Walk& walk : walks_) NoteBranches(walk);
  return true;
}

// Round a loop. Along a branch to its end, and from the start back to its beginning: the candidate's loop is whole, and
// may go on in another way.
bool GraphMatcher::MatchLoop(const Walk& walk) {
  EdgeChainElement& chain = *walk.templateFace->GetLoop(walk.templateEdge->GetTag());
  EdgeChainElement& loop = *walk.candidateFace->GetLoop(walk.candidateEdge->GetTag());
  // Branches of one loop give the same pair again, which passes only if they lie in the same loop
  // of the candidate.
  if (!loops_.Add(chain.GetLoopTagAndInstance(), {loop.GetLoopTagAndInstance().first, candidateInstance_}))
    return false;
  // What lies beyond such a loop, and so its edges, may differ. It still says where the candidate starts.
  if (chain.IsAllBoundary())
    return edges_.Add(Place(*walk.templateFace, *walk.templateEdge),
                      {walk.candidateEdge->GetTag(), candidateInstance_});
  // A whole loop needs as many edges as its counterpart. A branch may have fewer, as the
  // candidate's loop also holds what lies between branches.
  if (!chain.Compare(loop) || (!chain.IsBranch() && chain.GetNumEdges() != loop.GetNumEdges())) return false;

  // A whole loop of a, b, c, d started at c is done in one round: c, d, a, b. As a branch it takes
  // c, d, then is set back to c and takes c, b, a. The second c is known by then and passes.
  for (const int step : {1, -1}) {
    chain.SetEdgeIndex(walk.templateEdge->GetTag());
    loop.SetEdgeIndex(walk.candidateEdge->GetTag());
    Walk at = walk;
    for (int i = 0; at.templateEdge && i < chain.GetNumEdges(); ++i) {
      if (!MatchEdge(at)) return false;
      at.templateEdge = chain.GetCurrentEdge(step);
      at.candidateEdge = loop.GetCurrentEdge(step);
    }
    if (!chain.IsBranch()) break;
  }
  return true;
}

bool GraphMatcher::MatchEdge(const Walk& walk) {
  const PlacedEntity edge = Place(*walk.templateFace, *walk.templateEdge);
  const PlacedEntity candidate(walk.candidateEdge->GetTag(), candidateInstance_);
  // The neighbours were seen to when the edge was first paired, so from the other side only the
  // pair is checked.
  if (const PlacedEntity* known = edges_.Find(edge)) return *known == candidate;
  if (!edges_.Add(edge, candidate) || !walk.templateEdge->Compare(*walk.candidateEdge)) return false;

  if (walk.templateEdge->GetIsBoundary()) return true;
  const std::vector<FaceElement*> others = walk.templateEdge->GetNextFaces(walk.templateFace->GetTag());
  if (others.empty()) return true;
  const std::vector<FaceElement*> candidates = walk.candidateEdge->GetNextFaces(walk.candidateFace->GetTag());
  if (others.size() != candidates.size()) return false;
  // Neighbours are paired by their position in the two lists. Those outside the region are passed
  // over here, but still count in the comparison of sizes above.
  for (std::size_t i = 0; i < others.size(); ++i) {
    if (!walk.templateFace->GetGraph().IsInRegion(others[i]->GetTag())) continue;
    if (!MatchFace(*others[i], *candidates[i])) return false;
    const EdgeChainElement* const chain = others[i]->GetLoop(edge.first);
    // A loop is queued once in a region, over whichever edge reaches it first. Its other edges are
    // checked when it is walked.
    if (chain && queuedLoops_.insert(chain->GetLoopID()).second) {
      walks_.push_back({others[i], walk.templateEdge, candidates[i], walk.candidateEdge});
    }
  }
  return true;
}

bool GraphMatcher::MatchFace(FaceElement& templateFace, FaceElement& candidateFace) {
  const PlacedEntity face = Place(templateFace), candidate(candidateFace.GetTag(), candidateInstance_);
  if (const PlacedEntity* known = faces_.Find(face)) return *known == candidate;
  // The pair is noted before the faces are compared, and stays when they differ, until the
  // caller's next TakeBackTo.
  return faces_.Add(face, candidate) && templateFace.Compare(candidateFace);
}

// What belongs to a matched face, but was not reached from it.
void GraphMatcher::NoteBranches(const Walk& walk) {
  const EdgeChainElement& chain = *walk.templateFace->GetLoop(walk.templateEdge->GetTag());
  if (chain.GetNextChain()) branches_.push_back(chain.GetNextChain());
  for (const KernelTag loop : walk.templateFace->GetLoopTags()) {
    EdgeChainElement* const other = walk.templateFace->GetLoopChain(loop);
    // Only the first branch of another loop is noted. Those after it are noted one by one, each
    // when the branch before it has been walked.
    if (other && other->GetFirstEdge() && !other->IsAllBoundary() && !loops_.Find(other->GetLoopTagAndInstance())) {
      branches_.push_back(other);
    }
  }
}

bool GraphMatcher::IsMatched(const EdgeChainElement& chain) const {
  // One edge is enough to tell, since MatchLoop pairs the edges of a chain not wholly on the
  // border or fails.
  return edges_.Find(Place(chain.GetFace(), *chain.GetFirstEdge()));
}

// Of a loop that is matched in part, the branches come one after the other.
bool GraphMatcher::IsNext(const EdgeChainElement& chain) const {
  if (IsMatched(chain)) return false;
  // The first branch found in a loop can lie anywhere, but a later one is sought from the end of
  // its predecessor, which therefore has to be matched.
  return !loops_.Find(chain.GetLoopTagAndInstance()) || IsMatched(*chain.GetPreviousChain());
}

// The next region comes when all of the present one is matched.
std::optional<GraphMatcher::Branch> GraphMatcher::GetNextIndependentBranch(FaceEdgeGraph& region) {
  while (nextBranch_ < branches_.size()) {
    // A branch passed over here is not lost. If of A, B and C only B was reached over a neighbour,
    // a noted A is skipped as C is not matched; B has noted C, and C notes A again.
    const EdgeChainElement& chain = *branches_[nextBranch_++];
    if (IsNext(chain)) return Branch{&chain.GetFace(), chain.GetFirstEdge()};
  }
  FaceElement* const next = manager_ ? region.GetNextGraphRootFaceElement() : nullptr;
  if (!next || !next->GetFirstEdge()) return std::nullopt;
  return Branch{next, next->GetFirstEdge()};
}

std::vector<CloneFeatureCandidate> GraphMatcher::GetStarts(const Branch& branch) const {
  const PlacedEntity face = Place(*branch.face), edge = Place(*branch.face, *branch.edge);
  const EdgeChainElement& chain = *branch.face->GetLoop(edge.first);
  std::vector<CloneFeatureCandidate> starts;
  if (const PlacedEntity* const candidateFace = faces_.Find(face)) {
    const bool goesOn = loops_.Find(chain.GetLoopTagAndInstance());
    starts =
        goesOn ? GetCandidateEdgesForNextChain(chain, *candidateFace) : GetCandidateEdgesForOtherLoop(*candidateFace);
  } else {
    // A face without a partner can only be the root of a next region, and GetNextIndependentBranch
    // gives one only when there is a manager.
    starts = manager_->GetNextRegionCandidates({face, edge}, faces_.GetMap(), edges_.GetMap());
  }
  // A neighbour's only start is soon tried, but one region after another may lie wrong.
  if (manager_ && (starts.size() > 1 || !faces_.Find(face))) RemoveMisplacedStarts(branch, starts);
  return starts;
}

void GraphMatcher::RemoveMisplacedStarts(const Branch& branch, std::vector<CloneFeatureCandidate>& starts) const {
  const PlacedEntity face = Place(*branch.face), edge = Place(*branch.face, *branch.edge);
  if (manager_->IsPlaceKnown(faces_.GetMap(), edges_.GetMap())) {
    // Unless the match is exact, an edge at the border may be cut differently in the candidate,
    // and the manager is told so.
    const bool mayBeCut = branch.face->GetGraph().GetBoundaryMatchType() != QOR::BoundaryMatchTypeExact &&
                          (branch.edge->GetIsBoundary() || branch.edge->GetIsAdjacentToBoundary());
    return manager_->RemoveMisplacedStarts({face, edge}, mayBeCut, starts);
  }
  std::vector<GraphMatcherBranchingManager::EdgePair> chosen;
  // While the place is unknown, the edges chosen so far are the measure. The new branch is not on
  // the stack yet, so each state here has a start that was tried.
  for (const GraphMatchState& state : open_) {
    chosen.emplace_back(Place(*state.branch.face, *state.branch.edge), state.starts[state.tried - 1].edge);
  }
  manager_->RemoveStartsAtOtherDistances(edge, chosen, starts);
}

std::vector<CloneFeatureCandidate> GraphMatcher::GetCandidateEdgesForOtherLoop(
    const PlacedEntity& candidateFace) const {
  std::vector<CloneFeatureCandidate> starts;
  FaceElement& face = *candidateGraph_.GetOrCreateFaceElement(candidateFace.first);
  // Each edge of each loop still free is a start: with loops of 4, 6 and 3 edges and the first one
  // taken, that makes 9. Loops of the wrong length are sorted out in MatchLoop.
  for (const KernelTag loop : face.GetLoopTags()) {
    if (loops_.HasCandidate({loop, candidateFace.second})) continue;
    const EdgeChainElement* const chain = face.GetLoopChain(loop);
    if (!chain) continue;
    for (const KernelTag edge : chain->GetEdgeTags()) starts.push_back({candidateFace, {edge, candidateFace.second}});
  }
  return starts;
}

// At least one edge of the border lies between two branches. What is not matched yet has to fit in before the loop
// comes to a branch that is.
std::vector<CloneFeatureCandidate> GraphMatcher::GetCandidateEdgesForNextChain(
    const EdgeChainElement& branch, const PlacedEntity& candidateFace) const {
  // There is a partner because IsNext lets a later branch through only after its predecessor.
  const KernelTag last = edges_.Find(Place(branch.GetFace(), *branch.GetPreviousChain()->GetLastEdge()))->first;
  EdgeChainElement& loop = *candidateGraph_.GetOrCreateFaceElement(candidateFace.first)->GetLoop(last);

  int needed = 0;
  const EdgeChainElement* next = &branch;
  // Ends at the latest at the predecessor, since the branches of a loop form a ring. The 1 is the
  // border edge that has to follow each branch.
  for (; !IsMatched(*next); next = next->GetNextChain()) needed += next->GetNumEdges() + 1;
  const KernelTag end = edges_.Find(Place(branch.GetFace(), *next->GetFirstEdge()))->first;

  loop.SetEdgeIndex(last);
  // This first step leaves out the edge right after the last matched one, which has to be border.
  // With free at 8 and one missing branch of 3 edges, needed is 4, and the starts are the second
  // to the fifth free edge.
  const int free = loop.GetEdgeDistance(loop.GetCurrentEdge(1)->GetTag(), end);
  std::vector<CloneFeatureCandidate> starts;
  for (int i = needed; i < free; ++i) {
    starts.push_back({candidateFace, {loop.GetCurrentEdge(1)->GetTag(), candidateFace.second}});
  }
  return starts;
}

bool GraphMatcher::DoDeterministicMatch(FaceEdgeGraph& templateGraph, int candidateFace, int candidateEdge,
                                        std::map<int, int>& faces) {
  TakeBackTo({});
  FaceElement* const root = templateGraph.GetRootFaceElement();
  if (!root || !root->GetFirstEdge()) return false;
  const bool isMatched = MatchRegion({root, root->GetFirstEdge()}, {{candidateFace, 0}, {candidateEdge, 0}});
  // The caller gets the pairs found so far even when the match fails, so the map means a full
  // match only if the result is true. Entries it already holds for the same faces are overwritten.
  for (const auto& [sample, candidate] : faces_.GetMap()) faces[sample.first] = candidate.first;
  return isMatched;
}

// A search by FindAllMatches that has run to its end has taken its pairs back, so this answers
// during a search or after DoDeterministicMatch.
PlacedEntity GraphMatcher::GetCandidateFaceFromSampleFace(const PlacedEntity& face) const {
  const PlacedEntity* const found = faces_.Find(face);
  return found ? *found : PlacedEntity();
}

}  // namespace VOVERAD019
