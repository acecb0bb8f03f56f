/*
 * Tries changes out on a body and hands back the resulting net, or nothing where the rebuild
 * fails. Two of the functions first commit a net to the model inside a ChangeScope, so that a
 * Rebuild can work on it as if it were real. When that scope ends the model is as it was, and tags
 * handed out in between mean nothing. Supposed outlives the scope for this reason: it remembers
 * what each committed item came from and translates the result back to tags that are still live.
 */
#include "toolkit/change/ways/Foreseen.h"

#include <unordered_map>

#include "kernel/model/Call.h"
#include "kernel/topology/Net.h"
#include "toolkit/change/wishes/Parting.h"

namespace toolkit {

using namespace kernel;

namespace {

// Goes through the items in a fixed order. Supposed relies on this to pair those of two nets by
// position.
template <class Visit>
void ForEachItem(auto& net, const Visit& visit) {
  for (auto& face : net.faces) visit(face);
  for (auto& edge : net.edges) visit(edge);
  for (auto& vertex : net.vertices) visit(vertex);
}

// The model as it would be with a net, for as long as that is asked about. What comes of it can then be written to the
// model as it is.
class Supposed {
 public:
  // Must run inside a ChangeScope, as it commits. The given net is held by reference and has to
  // outlive this.
  explicit Supposed(const Net& net) : given_(net), net_(net) {
    isSound_ = bool(CommitNet(net_));
    std::vector<const std::vector<int>*> sources;
    ForEachItem(given_, [&](const auto& item) { sources.push_back(&item.from); });
    auto source = sources.begin();
    net_.read.clear();
    const auto add = [&](int tag) {
      if (TheModel().IsLive(tag)) net_.read.push_back(tag);
    };
    ForEachItem(net_, [&](auto& item) {
      // The key is the tag after the commit, the value what the given item at the same position
      // came from.
      if (!(*source)->empty()) sources_[item.tag] = **source;
      item.from.clear(), ++source;
      add(item.tag);
    });
    for (const Net::Face& face : net_.faces)
      for (const Net::Loop& loop : face.loops) add(loop.tag);
  }

  bool IsSound() const { return isSound_; }
  const Net& AsRead() const { return net_; }

  // Once the model is as it was: what is new since then has no name yet.
  void Name(Net& body) const {
    const auto isThere = [](int tag) { return TheModel().IsLive(tag); };
    ForEachItem(body, [&](auto& item) {
      std::vector<int> from;
      const auto add = [&](int tag) {
        if (const auto sources = sources_.find(tag); sources != sources_.end())
          from.insert(from.end(), sources->second.begin(), sources->second.end());
      };
      // A tag that is gone is replaced by its sources: if 90 was committed from {5}, a face that
      // came from {90} now comes from {5}.
      for (const int tag : item.from) isThere(tag) ? from.push_back(tag) : add(tag);
      add(item.tag);
      item.from = from;
      // Only after the lookup above, which still needs the trial's tag.
      if (!isThere(item.tag)) item.tag = 0;
    });
    for (Net::Face& face : body.faces)
      for (Net::Loop& loop : face.loops)
        if (!isThere(loop.tag)) loop.tag = 0;
    std::set<int> read(given_.read.begin(), given_.read.end());
    std::ranges::copy_if(body.read, std::inserter(read, read.end()), isThere);
    body.read.assign(read.begin(), read.end());
  }

 private:
  const Net& given_;
  Net net_;
  bool isSound_ = false;
  std::unordered_map<int, std::vector<int>> sources_;  // what its entities came from, or took in
};

}  // namespace

bool AreLevels(const Net::Face& from, const Net& net, int other) {
  const Net::Face& to = net.faces[other];
  // The offset passes through one point of the other face, so only a surface parallel throughout
  // coincides with it. Planes at heights 0 and 10 that both face up are levels; a tilted one is
  // not. The other face needs a loop with a fin.
  const SurfacePtr there = MakeOffset(from.surface, from.surface->Height(ArcOf(net, to.loops[0].fins[0]).Start()));
  return there && FacingOf({.surface = there, .forward = from.forward}, to) == Facing::Same;
}

std::optional<Net> ForeseeWithout(const std::set<int>& tags, Net body, const RebuildOptions& options) {
  std::vector<int> going;
  // Places are collected before the body is moved into the rebuild. Tags that it lacks are passed
  // over.
  for (int face = 0; face < std::ssize(body.faces); ++face)
    if (tags.contains(body.faces[face].tag)) going.push_back(face);
  Rebuild off(std::move(body), options);
  for (const int face : going) off.Remove(face);
  const std::optional<Made> closed = off.Foresee();
  return closed ? std::optional(closed->body) : std::nullopt;
}

std::optional<Made> ForeseeWithout(const std::vector<int>& faces, const Made& made, const RebuildOptions& options) {
  std::optional<Supposed> supposed;
  std::optional<Made> closed;
  {
    const ChangeScope trial;
    supposed.emplace(made.body);
    if (!supposed->IsSound()) return std::nullopt;
    Rebuild off(supposed->AsRead(), options);
    for (const int face : faces) off.Remove(face);
    closed = off.Foresee();
  }
  // Outside the block, since Name tells old tags from new by what is live. A cut made in the
  // earlier step still counts.
  if (closed) supposed->Name(closed->body), closed->isCut |= made.isCut;
  return closed;
}

std::optional<Made> ForeseeChange(const Case& change, const Net& sharp) {
  const Shape& shape = change.shape;
  const Blends& blends = change.task.blends;
  std::optional<Supposed> supposed;
  std::optional<Made> changed;
  {
    const ChangeScope trial;
    supposed.emplace(sharp);
    if (!supposed->IsSound()) return std::nullopt;
    Net body = supposed->AsRead();
    Motions motions(body.faces.size());
    std::vector<int> places(body.faces.size());  // in the shape, by face; what was not read there has not changed
    for (std::size_t i = 0; i < body.faces.size(); ++i) {
      places[i] = shape.Find(body.faces[i].tag);
      if (places[i] >= 0 && !blends.Has(places[i])) motions[i] = shape.motions[places[i]];
    }
    PartFromRims(body, motions);
    Rebuild there(std::move(body), change.task.options);
    // Counts by places, as the body has been moved away by now.
    for (std::size_t i = 0; i < places.size(); ++i) {
      const int face = static_cast<int>(i), old = places[i];
      if (old < 0) continue;
      // A blend gets its wish alone, neither a surface nor a motion.
      if (blends.Has(old)) {
        there.SetBlend(face, blends.WishOf(old));
        continue;
      }
      if (shape.IsChanged(old))
        there.SetSurface(face, shape.wished.faces[old].surface, shape.wished.faces[old].forward);
      if (motions[i]) there.SetMotion(face, *motions[i]);  // also where the face has slid along itself
    }
    changed = there.Foresee();
  }
  if (changed) supposed->Name(changed->body);
  return changed;
}

}  // namespace toolkit
