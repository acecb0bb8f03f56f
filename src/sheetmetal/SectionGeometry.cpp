// What a section leaves of the instances that it cuts, and how references follow when it cuts them again.

#include <algorithm>
#include <iterator>

#include "adaptors/kernel/AlternateEntities.h"
#include "adaptors/kernel/BXUtils.h"
#include "adaptors/kernel/KernelAsk.h"
#include "adaptors/kernel/KernelNumbers.h"
#include "adaptors/kernel/KernelRecords.h"
#include "adaptors/kernel/KernelResults.h"
#include "geometry/Vec.h"
#include "host/StaticData.h"
#include "interaction/Instance.h"
#include "interaction/InteractionBase.h"
#include "interaction/Part.h"
#include "interaction/Reference.h"
#include "modelling/Model.h"
#include "sheetmetal/Section.h"
#include "update/tracking/TrackingManager.h"

namespace VOVERAD019 {
namespace {

// The section plane as the instance sees it, for as long as it is needed.
class Tool {
 public:
  // The inverse takes the plane into the instance's own space, where its bodies lie. With an
  // instance moved by 10 along z and a plane at z = 25, the copy lies at z = 15. When the copy
  // fails the tag is 0, which callers must check.
  Tool(const Reference& plane, const Instance& cutInstance) {
    if (!kernel_.EntityTransformCopy(plane.GetEntityTag(), cutInstance.GetXform().Inverse(), tag_)) tag_ = 0;
  }
  ~Tool() {
    if (tag_) kernel_.EntityDelete(tag_);
  }
  // Two tools with one tag would both delete the same copy.
  Tool(const Tool&) = delete;
  Tool& operator=(const Tool&) = delete;

  int tag() const { return tag_; }

 private:
  BXUtils kernel_;
  int tag_ = 0;
};

// An edge between two faces was cut in both.
std::vector<Section::Cut> ReadCuts(const std::vector<TrackRecord>& track) {
  BXUtils kernel;
  std::vector<Section::Cut> cuts;
  for (const TrackRecord& record : track) {
    // Inputs and outputs belong together by their index, and what has no partner in the other list
    // is passed over.
    for (std::size_t i = 0; i < record.outputs.size() && i < record.inputs.size(); ++i) {
      const int source = record.inputs[i];
      if (!kernel.EntityIsEdge(source)) {
        cuts.emplace_back(source, record.outputs[i]);
        continue;
      }
      // With source edge 5 between faces 7 and 8 and new edge 30, this adds (7, 30) and (8, 30),
      // so the new edge is found from either face.
      for (const int face : kernel.EdgeGetFaces(source)) cuts.emplace_back(face, record.outputs[i]);
    }
  }
  return cuts;
}

// What splits and merges of the present call have made of a source; none when it was in no such thing.
std::vector<int> GetPieces(int source, TrackingManager* tracking) {
  std::vector<int> pieces;
  if (!tracking) return pieces;
  for (const auto& change : tracking->GetBrentaMapData()) {
    const bool isFollowed =
        change->GetType() == QOR::TrackingDataTypeSplit || change->GetType() == QOR::TrackingDataTypeMerged;
    // One source may be in several changes, and the new tags may name it again, so the pieces can
    // hold repeats.
    if (isFollowed && std::ranges::count(change->GetOldTags(), source)) {
      std::ranges::copy(change->GetNewTags(), std::back_inserter(pieces));
    }
  }
  return pieces;
}

// The source, or what the present call has made of it.
std::vector<int> GetSuccessors(int source, const std::map<int, int>& alternates, TrackingManager* tracking) {
  // An alternate takes the place of the source altogether. Otherwise the source stays first in the
  // list, as a split may leave its tag on one of the pieces: 7 split into 7 and 12 gives 7, 7, 12,
  // and the repeat is dropped where free edges are gathered.
  if (const auto alternate = alternates.find(source); alternate != alternates.end()) return {alternate->second};
  std::vector<int> successors = GetPieces(source, tracking);
  successors.insert(successors.begin(), source);
  return successors;
}

// What a cut has left in place of what the last one had.
class CutSuccessors {
 public:
  CutSuccessors(const Section::Mapping& before, const Section::Mapping& after, const std::map<int, int>& alternates,
                TrackingManager* tracking)
      : old_(before), now_(after) {
    // All sources need their successors before the first pass, because the passes look up
    // neighbouring faces too and expect an entry for each. The passes then go from the surest
    // evidence to the weakest, and each leaves alone what an earlier one has matched. Old edges
    // must still exist here, since their ends and middles are read.
    for (const auto& [source, edge] : before.cuts) {
      if (!sources_.contains(source)) sources_[source] = GetSuccessors(source, alternates, tracking);
    }
    for (const auto& [source, edges] : old_.ofFaces) TakeBetweenSameFaces(source, edges);
    for (const auto& [source, edges] : old_.ofFaces) TakeLyingAlike(source, edges);
    for (const auto& [source, edges] : old_.ofFaces) TakeNext(source, edges);
  }

  int FindEdge(int old) const {
    const auto found = edges_.find(old);
    return found == edges_.end() ? 0 : found->second;
  }
  // Each between the successors of its edges, the others between the same faces.
  std::map<int, int> FindVertices() const {
    std::map<int, int> vertices;
    std::set<int> taken;
    // The first round goes through all vertices before the second starts, so that a match by faces
    // alone cannot take a vertex to which the edges of another one point.
    for (const bool isByEdges : {true, false}) {
      for (const auto& [vertex, faces] : old_.vertices) {
        if (vertices.contains(vertex)) continue;
        const int next = isByEdges ? FindBetweenEdges(vertex) : FindBetweenFaces(faces, taken);
        // A new vertex goes to one old vertex only. One that comes too late in the first round
        // gets another chance in the second.
        if (next && taken.insert(next).second) vertices[vertex] = next;
      }
    }
    return vertices;
  }

 private:
  // The edges that a cut has left of each face, and the faces that meet at its vertices.
  struct Outline {
    explicit Outline(const Section::Mapping& mapping) {
      for (const auto& [source, edge] : mapping.cuts) {
        if (!BXUtils().EntityIsValid(edge)) continue;
        ofFaces[source].push_back(edge);
        for (const int vertex : BXUtils().EdgeGetVertices(edge)) {
          // Zero is no vertex; kept as one, it would make edges that never touch look like
          // neighbours.
          if (vertex) vertices[vertex].insert(source);
        }
      }
    }
    std::set<int> GetFacesAround(int edge) const {
      std::set<int> faces;
      for (const int vertex : BXUtils().EdgeGetVertices(edge)) {
        if (const auto found = vertices.find(vertex); found != vertices.end())
          faces.insert(found->second.begin(), found->second.end());
      }
      return faces;
    }
    std::map<int, std::vector<int>> ofFaces;
    std::map<int, std::set<int>> vertices;
  };

  bool AreAmong(const std::set<int>& old, const std::set<int>& faces) const {
    // Each old face needs at least one successor among the new ones, and further new faces do no
    // harm. If 8 has become 20, the old faces 7 and 8 are found among 7, 9 and 20, but not among 7
    // and 9.
    return std::ranges::all_of(old, [&](int source) {
      return std::ranges::any_of(sources_.at(source), [&](int face) { return faces.contains(face); });
    });
  }
  void Take(int edge, int next) {
    edges_[edge] = next;
    taken_.insert(next);
  }
  // What is left of a face, and has no predecessor yet.
  std::vector<int> GetFree(int source) const {
    std::vector<int> free;
    for (const int face : sources_.at(source)) {
      const auto found = now_.ofFaces.find(face);
      if (found == now_.ofFaces.end()) continue;
      // The condition looks into the list while it grows, so an edge that lies under two
      // successors of the face comes in once.
      std::ranges::copy_if(found->second, std::back_inserter(free),
                           [&](int edge) { return !taken_.contains(edge) && !std::ranges::count(free, edge); });
    }
    return free;
  }
  // Where a face has several edges, most are told apart by the faces beside them.
  void TakeBetweenSameFaces(int source, const std::vector<int>& edges) {
    // Old edges are grouped by the faces around them. If 30 lay between faces 1 and 2 and 31
    // between 3 and 4, and now 40 lies between 3 and 4 and 41 between 1 and 2, then 30 becomes 41
    // and 31 becomes 40, whatever their order.
    std::map<std::set<int>, std::vector<int>> old;
    for (const int edge : edges) {
      if (!edges_.contains(edge)) old[old_.GetFacesAround(edge)].push_back(edge);
    }
    std::vector<std::pair<int, std::set<int>>> now;
    for (const int edge : GetFree(source)) now.emplace_back(edge, now_.GetFacesAround(edge));
    for (const auto& [around, alike] : old) {
      // Edges with the same neighbours cannot be told apart here and are left to the later passes.
      if (alike.size() > 1) continue;
      const auto isAlike = [&](const auto& entry) {
        return !taken_.contains(entry.first) && AreAmong(around, entry.second);
      };
      const auto next = std::ranges::find_if(now, isAlike);
      // A second candidate would make the match a guess, so it is only taken when it is the sole
      // one.
      if (next != now.end() && std::find_if(next + 1, now.end(), isAlike) == now.end())
        Take(alike.front(), next->first);
    }
  }
  // The two lines of a bore stay on their sides, wherever it goes.
  void TakeLyingAlike(int source, std::vector<int> edges) {
    std::erase_if(edges, [&](int edge) { return edges_.contains(edge); });
    std::vector<int> free = GetFree(source);
    // The shift of the common middle means something only when both sides have the same number of
    // edges, and at least two of them.
    if (edges.size() < 2 || edges.size() != free.size()) return;
    // Old edges with middles at x = 0 and 10 and new ones at 32 and 48 have their common middles
    // at 5 and 40, a way of 35. The first is then expected at 35 and gets 32, the second at 45 and
    // gets 48.
    const Vec way = GetMiddle(free) - GetMiddle(edges);
    for (const int edge : edges) {
      const Vec place = GetMiddle({edge}) + way;
      const auto next =
          std::ranges::min_element(free, {}, [&](int candidate) { return (GetMiddle({candidate}) - place).Length(); });
      // The edge is read before the erasure makes the iterator invalid, and the erasure keeps the
      // next old edge from choosing it again.
      Take(edge, *next);
      free.erase(next);
    }
  }
  // The list must not be empty, as the sum is divided by its size.
  static Vec GetMiddle(const std::vector<int>& edges) {
    Vec sum;
    for (const int edge : edges) {
      if (Vec middle; BXUtils().EdgeGetMidPosition(edge, middle)) sum += middle;
    }
    return sum / double(edges.size());
  }
  void TakeNext(int source, const std::vector<int>& edges) {
    // What is still open is paired in the order of the lists. With three old edges and two free
    // ones, the third gets no successor, and references to it will be destroyed.
    const std::vector<int> free = GetFree(source);
    auto next = free.begin();
    for (const int edge : edges) {
      if (next != free.end() && !edges_.contains(edge)) Take(edge, *next++);
    }
  }
  // Of an edge that ends there alone, as those of open sheets do, or that is closed, it is the same end. Two that close
  // each other meet at both of their ends.
  int FindBetweenEdges(int vertex) const {
    std::set<int> old, edges;
    for (const int edge : BXUtils().VertexGetOrientedEdges(vertex)) {
      old.insert(edge);
      // An edge without a successor puts a 0 into the set, which the test for a lone edge needs to
      // see before it is removed.
      edges.insert(FindEdge(edge));
    }
    if (old.size() == 1 && !edges.contains(0)) {
      const std::vector<int> ends = BXUtils().EdgeGetVertices(*old.begin());
      const std::vector<int> now = BXUtils().EdgeGetVertices(*edges.begin());
      // The position in the list of ends carries over: if the old edge ends in 50 and 51 and the
      // new one in 60 and 61, vertex 51 becomes 61.
      const std::size_t end = std::ranges::find(ends, vertex) - ends.begin();
      return end < now.size() ? now[end] : 0;
    }
    edges.erase(0);
    // Fewer than two successors do not fix a corner, and more than two need not share one.
    if (edges.size() != 2) return 0;
    // Where the two new edges share both ends, the nearer to the shifted old place wins. For a
    // vertex at x = 10 and edges whose middle has moved by 5, the place is 15, so of common ends
    // at -5 and 15 the second is chosen.
    const Vec way = GetMiddle({edges.begin(), edges.end()}) - GetMiddle({old.begin(), old.end()});
    const Vec place = BXUtils().VertexGetPosition(vertex) + way;
    const std::vector<int> common = BXUtils().EdgesGetCommonVertices(*edges.begin(), *edges.rbegin());
    const auto next = std::ranges::min_element(
        common, {}, [&](int candidate) { return (BXUtils().VertexGetPosition(candidate) - place).Length(); });
    return next == common.end() ? 0 : *next;
  }
  int FindBetweenFaces(const std::set<int>& faces, const std::set<int>& taken) const {
    const auto found = std::ranges::find_if(now_.vertices, [&](const auto& entry) {
      // One face alone would fit every vertex on its outline, so at least two are asked for.
      return faces.size() > 1 && !taken.contains(entry.first) && AreAmong(faces, entry.second);
    });
    return found == now_.vertices.end() ? 0 : found->first;
  }

  const Outline old_, now_;
  std::map<int, std::vector<int>> sources_;  // what has become of the faces
  std::map<int, int> edges_;
  // New edges that have been given away, so that no two old ones share a successor.
  std::set<int> taken_;
};

std::vector<Reference*> FindReferences(const InteractionBase& interaction, int entity, Instance* sectionInstance) {
  std::vector<Reference*> references = interaction.FindAllInReferenceMap(entity, nullptr);
  // Without this test the same search would run twice when there is no instance, and each
  // reference would be listed and handled twice.
  if (sectionInstance) {
    std::ranges::copy(interaction.FindAllInReferenceMap(entity, sectionInstance), std::back_inserter(references));
  }
  return references;
}

void MoveReferences(const std::vector<Reference*>& references, int entity) {
  for (Reference* const reference : references) {
    // Zero means that nothing has taken the place of the old entity, and a reference to it does
    // not outlive it.
    if (entity) {
      reference->ReplaceEntityTag(entity);
    } else {
      reference->Destroy();
    }
  }
}

// Faces that were cut once, before or now, hand on what the host has written on their edges. Of a face that was split
// or merged since, nobody knows which edge has it now.
void CopyAttributes(const Section::Mapping& before, const Section::Mapping& after, TrackingManager* tracking) {
  BXUtils kernel;
  std::map<int, std::pair<std::vector<int>, std::vector<int>>> edgesOfSource;
  for (const auto& [source, edge] : before.cuts) edgesOfSource[source].first.push_back(edge);
  for (const auto& [source, edge] : after.cuts) edgesOfSource[source].second.push_back(edge);
  for (const auto& [source, edges] : edgesOfSource) {
    // One old edge and three new ones give all three the attributes, and three old ones hand
    // theirs on to a single new one. Two and two are skipped, since the pairs are not known. The
    // old edges must still exist at this point.
    if ((edges.first.size() != 1 && edges.second.size() != 1) || !GetPieces(source, tracking).empty()) continue;
    for (const int old : edges.first) {
      for (const int attribute : kernel.EntityGetAttribs(old, 0)) {
        for (const int edge : edges.second) kernel.AttribCopyToEntity(attribute, edge);
      }
    }
  }
}

// Bodies of wires say so, which the kernel does not ask for.
void SetTypeByContent(const QORBody& body) {
  if (body.GetType() != BX::BodyType::General) return;
  // Edges decide before vertices, as a body of edges may have lone points as well. One with
  // neither keeps its type.
  if (!body.GetOwnEdges().empty()) {
    body.SetType(BX::BodyType::Wire);
  } else if (!body.GetOwnVertices().empty()) {
    body.SetType(BX::BodyType::Minimum);
  }
}

}  // namespace

Section::Part Section::GetPartToCut(const Instance* cutInstance) const {
  const auto found = state_.parts.find(const_cast<Instance*>(cutInstance));
  return found == state_.parts.end() ? Part() : found->second;
}

void Section::SetPartToCut(Instance* cutInstance, const Part& part) {
  NotifyModified();
  // An empty part means the whole instance, which is expressed by having no entry at all.
  if (part.faces.empty() && part.partBodies.empty()) {
    state_.parts.erase(cutInstance);
  } else {
    state_.parts[cutInstance] = part;
  }
}

void Section::AddSectionGeometry(Instance* cutInstance, Instance* sectionInstance, std::vector<Cut> cuts) {
  NotifyModified();
  Mapping mapping = {sectionInstance, std::move(cuts), state_.plane ? state_.plane->GetEntityTag() : 0, {}};
  // Points are looked for only when there are no edges to name.
  if (mapping.cuts.empty()) mapping.points = FindPoints(sectionInstance);
  state_.mappings[cutInstance] = std::move(mapping);
  IndexEntities();
}

bool Section::IsCutByOtherPlane(const Instance* cutInstance) const {
  const Mapping* const mapping = GetSectionMapping(cutInstance);
  return mapping && state_.plane && mapping->plane != state_.plane->GetEntityTag();
}

void Section::RemoveInstance(Instance* instance) {
  // The index by entity depends on the mappings alone, so it is rebuilt only when one of them has
  // gone.
  const std::size_t count = state_.mappings.size();
  Forget(instance);
  if (state_.mappings.size() != count) IndexEntities();
}

// Bodies that have alternates are only cut in their place.
Section::Outcome Section::GenerateSectionGeometry(Instance* cutInstance) {
  if (!cutInstance || !state_.plane) return Outcome::Refused;
  const std::vector<QORBody> bodies = cutInstance->GetQORPart().GetParentBodies();
  const bool haveAlternates =
      std::ranges::any_of(bodies, [](const QORBody& body) { return GetAlternateBody(body).IsNotNull(); });
  // Alternates come in through SwapToAlternate, which calls CutAnew itself with the bodies already
  // exchanged.
  return haveAlternates ? Outcome::Refused : CutAnew(*cutInstance, bodies, {});
}

// What the host has chosen and has died is cut no more, so that nothing may be left.
Section::Part Section::FindPartToCut(const Instance& cutInstance, const std::vector<QORBody>& bodies) const {
  Part part = GetPartToCut(&cutInstance);
  if (part.faces.empty() && part.partBodies.empty()) {
    part.partBodies = bodies;
    std::erase_if(part.partBodies, [](const QORBody& body) { return IsGone(body.tag()); });
    return part;
  }
  // Past this point an empty part no longer means everything: the choice has died, and CutPart
  // reports it as missed instead of cutting the whole instance.
  std::erase_if(part.faces, [](int face) { return !BXUtils().EntityIsValid(face); });
  std::erase_if(part.partBodies, [](const QORBody& body) { return !body.IsValid(); });
  return part;
}

// All of one partition, and of the instance.
Section::Outcome Section::CheckPart(const Part& part, const std::vector<QORBody>& bodies) const {
  std::vector<QORBody> named = part.partBodies;
  // A face is judged by the body to which it belongs, so both kinds of choice pass the same tests.
  for (const int face : part.faces) named.push_back(BaseOf(GetInteraction())->EntityGetParentBody(face));
  std::set<int> partitions;
  for (const QORBody& body : named) {
    if (!std::ranges::count(bodies, body)) return Outcome::Refused;
    partitions.insert(body.GetPartition());
  }
  if (partitions.contains(0)) return Outcome::Failed;
  // Cut only says here that nothing stands in the way; the cutting is still to come.
  return partitions.size() > 1 ? Outcome::Refused : Outcome::Cut;
}

Section::Outcome Section::CutPart(const Part& part, const std::vector<QORBody>& bodies, const Instance& cutInstance,
                                  std::vector<QORBody>& made, std::vector<TrackRecord>& track) const {
  if (part.faces.empty() && part.partBodies.empty()) return Outcome::Missed;
  if (const Outcome outcome = CheckPart(part, bodies); outcome != Outcome::Cut) return outcome;
  // Any of the entities would do, because CheckPart has made sure that they share one partition.
  const int first = part.faces.empty() ? part.partBodies.front().tag() : part.faces.front();
  const CurrentPartitionSwitch current(BXUtils().EntityGetPartition(first));
  if (IsNoGeometry(state_.plane->GetEntityTag())) return Outcome::Refused;  // a face is no tool
  // The partition is switched before the plane is copied, and as the tool is declared later it is
  // deleted first, while that partition is still current.
  const Tool tool(*state_.plane, cutInstance);
  if (!tool.tag()) return Outcome::Failed;
  // Faces take precedence: when some are named, the bodies of the part are checked but not cut.
  const int error = part.faces.empty()
                        ? Model::BodyMakeSection(GetInteraction(), part.partBodies, {tool.tag()}, made, track)
                        : Model::BodyMakeSectionOnFaceset(GetInteraction(), part.faces, {tool.tag()}, made, track);
  if (error) return error == kSectionRefused ? Outcome::Refused : Outcome::Failed;
  return made.empty() ? Outcome::Missed : Outcome::Cut;
}

Section::Outcome Section::CutAnew(Instance& cutInstance, const std::vector<QORBody>& bodies,
                                  const std::map<int, int>& alternates) {
  std::vector<QORBody> made;
  std::vector<TrackRecord> track;
  const Outcome outcome = CutPart(FindPartToCut(cutInstance, bodies), bodies, cutInstance, made, track);
  const Mapping* const known = GetSectionMapping(&cutInstance);
  // A refusal or failure must not touch what the last cut has left. A miss goes on if there was a
  // mapping, as its old edges have to be cleared, and ends here if there was none.
  if (outcome == Outcome::Refused || outcome == Outcome::Failed || (made.empty() && !known)) return outcome;

  NotifyModified();
  // A copy, because the entry to which the pointer leads is overwritten below while the old edges
  // are still needed.
  const Mapping before = known ? *known : Mapping();
  Mapping after = {before.sectionInstance, ReadCuts(track), state_.plane->GetEntityTag(), {}};
  // Has to be read before TakeEdges joins the new body to the old one, after which old and new
  // points would lie together and the new ones would be deleted with the old.
  if (!made.empty()) after.points = FindPoints(made.front());
  CopyAttributes(before, after, BaseOf(GetInteraction())->GetTrackingManager());
  after.sectionInstance = TakeEdges(cutInstance, before.sectionInstance, made.empty() ? QORBody() : made.front());
  state_.mappings[&cutInstance] = after;
  IndexEntities();

  // The instance and its body stay, whatever is left in them.
  FollowEdges(before, after, alternates);
  BXUtils kernel;
  // Only now may the old edges go, since following them reads their geometry. The set names an
  // edge between two faces once, though the cuts hold it twice.
  std::set<int> old;
  for (const auto& [source, edge] : before.cuts) {
    if (kernel.EntityIsValid(edge)) old.insert(edge);
  }
  bool isCleared = kernel.EdgesDeleteWireframe({old.begin(), old.end()}) == 0;
  for (const int point : before.points) {
    // The deletion stands before the flag, so that one failure does not keep the remaining points
    // from being deleted.
    if (kernel.EntityIsValid(point)) isCleared = kernel.VertexDeleteAcorn(point) && isCleared;
  }
  if (after.sectionInstance) {
    // The content counts only after the old edges and points have been cleared away.
    for (const QORBody& body : after.sectionInstance->GetQORPart().GetParentBodies()) SetTypeByContent(body);
  }
  return isCleared ? outcome : Outcome::Failed;
}

std::vector<int> Section::FindPoints(const QORBody& body) {
  std::vector<int> points = body.GetOwnVertices();
  // Vertices at the ends of edges go with their edges; only those that stand alone are points of
  // the cut.
  std::erase_if(points, [](int vertex) { return !BXUtils().VertexGetOrientedEdges(vertex).empty(); });
  return points;
}

std::vector<int> Section::FindPoints(const Instance* sectionInstance) {
  const std::vector<QORBody> bodies =
      sectionInstance ? sectionInstance->GetQORPart().GetParentBodies() : std::vector<QORBody>();
  return bodies.empty() ? std::vector<int>() : FindPoints(bodies.front());
}

Instance* Section::TakeEdges(Instance& cutInstance, Instance* sectionInstance, const QORBody& edges) const {
  // The edges are as the instance sees them, which may have been moved since.
  if (sectionInstance) sectionInstance->SetXform(cutInstance.GetXform());
  // After a miss there is nothing to add, but the instance has still been moved to the place of
  // the cut one.
  if (!edges.IsNotNull()) return sectionInstance;
  if (!sectionInstance) {
    const KernelMatrix place = cutInstance.GetXform().ToKernelTransform();
    return Instance::Create(GetInteraction(), edges, &place);
  }
  const std::vector<QORBody> bodies = sectionInstance->GetQORPart().GetParentBodies();
  // Old and new edges share this body for a while, until CutAnew deletes the old ones.
  if (!bodies.empty()) QORBody::CombineBodiesIntoFirstRegion(bodies.front(), edges);
  return sectionInstance;
}

void Section::FollowEdges(const Mapping& before, const Mapping& after, const std::map<int, int>& alternates) const {
  const InteractionBase& interaction = *BaseOf(GetInteraction());
  const CutSuccessors successors(before, after, alternates, interaction.GetTrackingManager());
  std::map<int, std::vector<Reference*>> ofVertices;
  std::set<int> edges;
  for (const auto& [source, edge] : before.cuts) {
    // An edge that has died is still put into the set, though its vertices are not read. The last
    // loop then finds no successor for it and destroys its references.
    if (!edges.insert(edge).second || !BXUtils().EntityIsValid(edge)) continue;
    for (const int vertex : BXUtils().EdgeGetVertices(edge)) {
      std::vector<Reference*> references = FindReferences(interaction, vertex, before.sectionInstance);
      if (vertex && !references.empty()) ofVertices[vertex] = std::move(references);
    }
  }
  if (!ofVertices.empty()) {
    std::map<int, int> vertices = successors.FindVertices();
    // A vertex without a successor gets 0 from the map, and so its references are destroyed.
    for (const auto& [vertex, references] : ofVertices) MoveReferences(references, vertices[vertex]);
  }
  for (const int edge : edges) {
    MoveReferences(FindReferences(interaction, edge, before.sectionInstance), successors.FindEdge(edge));
  }
}

// The instances themselves go over when all sections have.
void Section::SwapToAlternate() {
  if (!QOR::StaticData::GetGetAlternateBodyCallback() || !state_.plane) return;
  const auto getAlternateFace = [](int face) {
    std::vector<int> alternates;
    QOR::StaticData::GetAlternateEntities(face, BX_CLASS_face, alternates);
    return alternates;
  };
  for (Instance* const cutInstance : GetCutInstances()) {
    std::vector<QORBody> bodies = cutInstance->GetQORPart().GetParentBodies();
    std::map<QORBody, QORBody> alternateBodies;
    for (QORBody& body : bodies) {
      const QORBody alternate = GetAlternateBody(body);
      if (!alternate.IsNotNull()) continue;
      BaseOf(GetInteraction())->BodyAdded(alternate);
      // The old body is the key and must be stored before the next line overwrites it in the list
      // that is cut later.
      alternateBodies[body] = alternate;
      body = alternate;
    }
    if (alternateBodies.empty()) continue;
    std::map<int, int> faces;
    for (const auto& [source, edge] : state_.mappings.at(cutInstance).cuts) {
      const std::vector<int> alternates = getAlternateFace(source);
      // The first alternate becomes the only successor of the face when its edges are followed.
      if (!alternates.empty()) faces[source] = alternates.front();
    }
    NotifyModified();
    // The chosen part has to change over with the bodies, or CheckPart would refuse it for naming
    // bodies that are not among those to be cut.
    if (const auto part = state_.parts.find(cutInstance); part != state_.parts.end()) {
      std::vector<int> alternates;
      for (const int face : part->second.faces)
        std::ranges::copy(getAlternateFace(face), std::back_inserter(alternates));
      if (!alternates.empty()) part->second.faces = std::move(alternates);
      for (QORBody& body : part->second.partBodies) {
        if (alternateBodies.contains(body)) body = alternateBodies[body];
      }
    }
    // The bodies are handed over because the instance itself still has the old ones. The loop runs
    // over a list of its own, so the mapping may be replaced here.
    CutAnew(*cutInstance, bodies, faces);
  }
}

}  // namespace VOVERAD019
