/*
 * Brings a body in the model into line with an edited net and tells the caller what became of its
 * faces, edges and vertices. CommitNet first tries a copy of the net with plainer forms and falls
 * back on the net as given; each attempt is checked before a change is opened. The writing then
 * goes from vertices to edges to faces with their loops and fins, since each step needs the tags
 * that earlier ones put into the net, and what the net no longer holds is erased after that.
 * Records that are already in the model keep their tags where they can.
 */
#include <array>
#include <map>
#include <optional>
#include <set>

#include "kernel/model/Call.h"
#include "kernel/topology/Check.h"
#include "kernel/topology/Measure.h"
#include "kernel/topology/Net.h"
#include "kernel/topology/Relink.h"
#include "kernel/topology/Shells.h"

namespace kernel {
namespace {

// Made for one call of Write. It holds pointers to tags inside the net, and reads flags that go by
// the same indices as the net's items, so the net's vectors must not be resized or reordered while
// it lives.
class Writer {
 public:
  Writer(Net& net, const NetChanges& changes, const CopyRule& rule) : net_(net), changes_(changes), rule_(rule) {}
  // A net that was not written keeps the tags that it came with.
  ~Writer() {
    // Goes backwards so that a tag named twice ends with its oldest value.
    for (auto name = named_.rbegin(); name != named_.rend() && !isWritten_; ++name) *name->first = name->second;
  }

  // False when a solid comes out with its material outside.
  bool Write(std::vector<Event>& events) {
    // A net without a body gets one here, before anything else, because all other records are
    // created in it. It has no shells yet, hence the mark that they must be made.
    if (net_.body == 0) {
      Body body;
      body.type = net_.type;
      Name(net_.body, model_.Create(net_.partition ? net_.partition : model_.CurrentPartition(), 0, body));
      isRegrouped_ = true;
    }
    // This and the shells have to be noted before the first write, as they describe the body as it
    // was.
    const bool wereLoose = HoldsLooseSheets(net_.body);
    NoteShells();
    for (std::size_t i = 0; i < net_.vertices.size(); ++i)
      if (changes_.usedVertices[i]) WriteVertex(net_.vertices[i], changes_.vertices[i]);
    WriteEdges();
    WriteFaces();
    TellSplitsAndCopies();
    CopyGroups();
    EraseMissing();
    // Without turned faces, shells stay untouched if nothing was joined or parted. Otherwise they
    // stay only if StaysOnePiece agrees, and that call also hands the old shells to the new faces,
    // so it is more than a test. If neither holds, the shells are built anew.
    const bool hasTurned = !turned_.empty();
    // Those of one among several pieces may have turned all of it.
    const bool keepsShells = hasTurned ? IsInOnePiece(net_.body) && StaysOnePiece() : !isRegrouped_ || StaysOnePiece();
    if (!keepsShells && !RenewShells(net_.body, hasTurned)) return false;
    if (wereLoose && model_.Get<Body>(net_.body).type == BX::BodyType::Sheet)
      model_.Modify<Body>(net_.body).type = BX::BodyType::General;
    // Needs the shells in their final state and the list of erased faces, so it comes after both.
    if (LacksOutside()) return false;
    events = Events();
    ReadAgain();
    // Set as the very last step: a return or an exception at any point before leaves it false, and
    // the destructor puts the old tags back.
    return isWritten_ = true;
  }

 private:
  template <class Record>
  int Create(Record record) {
    return CreateIn(net_.body, std::move(record));
  }
  // Tags in the net that get a created record must be set through here, or a failed write would
  // leave them pointing at records that were not kept.
  void Name(int& tag, int created) {
    named_.push_back({&tag, tag});
    tag = created;
  }
  template <class Value>
  int CreateGeometry(Value value) {
    Geometry geometry;
    geometry.value = std::move(value);
    return Create(std::move(geometry));
  }

  // The shells of all that was read, when there is only one on either side, and not the same as in a sheet that becomes
  // a solid. In a solid two faces meet at each edge, so that these stay as long as the faces hang together.
  void NoteShells() {
    if (model_.Get<Body>(net_.body).type != BX::BodyType::Solid) return;
    std::set<std::array<int, 2>> shells;
    for (const int tag : net_.read)
      if (const Face* face = model_.Find<Face>(tag)) shells.insert({face->shells[0], face->shells[1]});
    // If all faces read have shells 5 and 8, those are noted. With 5, 8 on one face and 5, 9 on
    // another the set has two entries, nothing is noted, and StaysOnePiece will say no.
    if (shells.size() == 1 && (*shells.begin())[0] != (*shells.begin())[1]) shells_ = *shells.begin();
  }
  // Needs the tags of new faces, so it cannot run before WriteFaces. When it says yes it has also
  // written the noted shells into each new face; when it says no it has changed nothing.
  bool StaysOnePiece() {
    std::vector<int> faces;
    for (const Net::Face& face : net_.faces) faces.push_back(face.tag);
    if (!shells_ || faces.empty() || !HangTogether(faces)) return false;
    for (const int face : faces)
      if (isNew_.contains(face)) std::ranges::copy(*shells_, model_.Edit<Face>(face).shells);
    return true;
  }

  // A solid that has lost faces may be left with the walls of a hole alone, and one of which faces have turned may have
  // its outside in.
  bool LacksOutside() const {
    const bool mayLackIt = !turned_.empty() || std::ranges::any_of(gone_, [](const auto& entity) {
      return entity.second == BX_CLASS_face;
    });
    return mayLackIt && model_.Get<Body>(net_.body).type == BX::BodyType::Solid && !HoldsMaterial(net_.body);
  }

  // A tag that the model no longer knows counts as no tag, and the vertex is created.
  void WriteVertex(Net::Vertex& vertex, bool isChanged) {
    if (vertex.tag && model_.Find<Vertex>(vertex.tag)) {
      if (!isChanged) return;
      // The point lives in a geometry record of its own, so changing it leaves the vertex record
      // as it was; that is why the vertex is touched separately.
      model_.Modify<Geometry>(model_.Get<Vertex>(vertex.tag).point).value = vertex.point;
      model_.Touch(vertex.tag);
      return;
    }
    Name(vertex.tag, CreateVertex(net_.body, vertex.point));
    isNew_.Add(vertex.tag);
  }

  // Items that have the same value share a geometry record. One whose users all get the same new value keeps its tag.
  template <class Item, class Pointer>
  void WriteGeometry(const Chain<Geometry, Item>& chain, const std::vector<std::pair<int, Pointer>>& wishes,
                     std::map<Pointer, int>& made, int Item::*field) {
    // The first pass looks for records that can be changed in place. Say edges 10 and 11 are the
    // users of curve record 7: if both wish for the same new curve, 7 takes it and keeps its tag.
    // If 10 alone has a wish, two users stand against one wish, and 7 is left for 11.
    std::map<int, std::vector<const std::pair<int, Pointer>*>> byRecord;
    for (const auto& wish : wishes) byRecord[model_.Get<Item>(wish.first).*field].push_back(&wish);
    for (const auto& [record, users] : byRecord) {
      // A new item has no geometry record yet; the second pass gives it one.
      if (record == 0) continue;
      const Pointer& value = users.front()->second;
      const bool isAll = TagsOf(model_, chain, model_.Get<Geometry>(record)).size() == users.size() &&
                         std::all_of(users.begin(), users.end(), [&](auto* wish) { return wish->second == value; });
      // A value that already has a record is not written into a second one; its users move over to
      // the known record below.
      if (!isAll || made.contains(value)) continue;
      model_.Modify<Geometry>(record).value = value;
      made[value] = record;
    }
    // The second pass moves the items whose record is not the one for their value. Those served in
    // place find their own record in the map and need nothing. A record created here is entered at
    // once, so the next item with that value shares it.
    for (const auto& [user, value] : wishes) {
      const int now = model_.Get<Item>(user).*field;
      const auto known = made.find(value);
      const int target = known != made.end() ? known->second : value ? CreateGeometry(value) : 0;
      if (value) made[value] = target;
      if (now != target) {
        if (now) LeaveGeometry(chain, now, user);
        if (target) Append(model_, chain, target, user);
        model_.Edit<Item>(user).*field = target;
      }
    }
  }

  // Takes the tags of the end vertices from the net, so the vertices must be written first.
  // Geometry is left to the end, when all wishes are known and sharing can be judged.
  void WriteEdges() {
    std::vector<std::pair<int, CurvePtr>> wishes;
    std::map<CurvePtr, int> made;
    for (std::size_t i = 0; i < net_.edges.size(); ++i) {
      Net::Edge& edge = net_.edges[i];
      if (!changes_.usedEdges[i]) continue;
      const bool isOld = edge.tag && model_.Find<Edge>(edge.tag);
      if (isOld && !changes_.edges[i]) {
        // An unchanged edge offers its curve record, so that a changed edge with the same curve
        // joins it instead of getting another.
        if (edge.curve) made.emplace(CurveOf(model_, model_.Get<Edge>(edge.tag)), model_.Get<Edge>(edge.tag).curve);
        continue;
      }
      if (!isOld) {
        Name(edge.tag, Create(Edge()));
        Append(model_, kEdges, net_.body, edge.tag);
        isNew_.Add(edge.tag);
      }
      Edge& record = model_.Modify<Edge>(edge.tag);
      record.forward = edge.forward, record.t0 = edge.t0, record.t1 = edge.t1;
      // A negative index means that the edge has no vertex at that end, which the model stores as
      // tag 0.
      LinkEnd(edge.tag, 0, edge.start < 0 ? 0 : net_.vertices[edge.start].tag);
      LinkEnd(edge.tag, 1, edge.end < 0 ? 0 : net_.vertices[edge.end].tag);
      // A grown edge has new bounds on the curve it already had. Its record is offered for sharing
      // but gets no wish, so the curve is not written.
      if (changes_.edges[i] == NetChanges::Grown) {
        made.emplace(CurveOf(model_, record), record.curve);
      } else {
        wishes.push_back({edge.tag, edge.curve});
      }
    }
    WriteGeometry(kEdgesOnCurve, wishes, made, &Edge::curve);
  }

  void WriteFaces() {
    std::vector<std::pair<int, SurfacePtr>> wishes;
    std::map<SurfacePtr, int> made;
    for (std::size_t i = 0; i < net_.faces.size(); ++i) {
      Net::Face& face = net_.faces[i];
      const bool isOld = face.tag && model_.Find<Face>(face.tag);
      if (isOld && !changes_.faces[i]) {
        made.emplace(SurfaceOf(model_, model_.Get<Face>(face.tag)), model_.Get<Face>(face.tag).surface);
        continue;
      }
      if (!isOld) {
        Name(face.tag, Create(Face()));
        Append(model_, kFaces, net_.body, face.tag);
        isNew_.Add(face.tag);
        isRegrouped_ = true;
      }
      Face& record = model_.Modify<Face>(face.tag);
      // Must be compared before the next line overwrites the old direction. A new face has no
      // earlier direction and so never counts as turned. The entry is the index in the net, not
      // the tag.
      if (isOld && record.forward != face.forward) turned_.insert(i);
      record.forward = face.forward;
      if (changes_.surfaces[i])
        wishes.push_back({face.tag, face.surface});
      else
        made.emplace(SurfaceOf(model_, record), record.surface);
    }
    WriteGeometry(kFacesOnSurface, wishes, made, &Face::surface);
    // Loops come after the face pass because a loop may move to a face that was only just created.
    WriteLoops();
  }

  // Loops that changed give their fins into a pool; whoever needs one along the same edge the same way takes it.
  void WriteLoops() {
    std::vector<std::pair<std::size_t, std::size_t>> changed;  // face, loop
    TagNumbers kept;
    for (std::size_t i = 0; i < net_.faces.size(); ++i)
      for (std::size_t k = 0; k < net_.faces[i].loops.size(); ++k) {
        const Net::Loop& loop = net_.faces[i].loops[k];
        const bool isOld = loop.tag && model_.Find<Loop>(loop.tag);
        if (isOld) kept.Add(loop.tag);
        if (!isOld || !IsSameLoop(model_, net_, net_.faces[i], loop)) changed.push_back({i, k});
      }
    // All fins that are to be given up go into the pool before any loop is filled. When loop 3
    // vanishes into loop 4, the fins of 3 are therefore there for 4 to take, and they keep their
    // tags.
    std::vector<int> gone;
    for (const int tag : net_.read)
      if (model_.Find<Loop>(tag) && !kept.contains(tag)) Empty(tag), gone.push_back(tag);
    for (const auto& [face, loop] : changed)
      if (kept.contains(net_.faces[face].loops[loop].tag)) Empty(net_.faces[face].loops[loop].tag);

    for (const auto& [i, k] : changed) {
      Net::Face& face = net_.faces[i];
      Net::Loop& loop = face.loops[k];
      const bool isOld = kept.contains(loop.tag);
      if (!isOld) Name(loop.tag, Create(Loop()));
      // A loop may pass from one face to another with its tag. It leaves the chain of its old face
      // first; a new loop has no owner to leave.
      const int owner = model_.Get<Loop>(loop.tag).face;
      if (owner != face.tag) {
        if (owner) Remove(model_, kLoops, owner, loop.tag);
        Append(model_, kLoops, face.tag, loop.tag);
      }
      Loop& record = model_.Modify<Loop>(loop.tag);
      record.face = face.tag;
      // A loop without fins stands on a single vertex; one with fins holds 0 here.
      record.vertex = loop.fins.empty() ? net_.vertices[loop.vertex].tag : 0;
      WriteFins(loop);
      isRegrouped_ = true;
    }
    // The faces that owned these loops still exist at this point. EraseMissing relies on this
    // step, since it demands that a face has no loops left.
    for (const int loop : gone) {
      Remove(model_, kLoops, model_.Get<Loop>(loop).face, loop);
      LabelsDeleted(loop);
      model_.Erase(loop);
      isRegrouped_ = true;
    }
    // Fins that nobody took are unhooked from their edges now, while those edges are still in the
    // model.
    for (const auto& [place, fins] : pool_)
      for (const int fin : fins) {
        UnhookFin(fin);
        LabelsDeleted(fin);
        model_.Erase(fin);
      }
    // What was a hole in a face that turned may bound it now, and so may one in a plane where walls changed places.
    for (std::size_t i = 0; i < net_.faces.size(); ++i)
      if (turned_.contains(i) || (changes_.faces[i] && !IsBoundByFirst(net_.faces[i])))
        for (std::size_t k = 0; k < net_.faces[i].loops.size(); ++k) changed.push_back({i, k});
    // The list may hold a loop twice. OrderLoops reads the first loop afresh each time and passes
    // over one that is already in front.
    OrderLoops(changed);
  }

  using Place = std::pair<int, bool>;  // edge and way
  // The fins still name this loop as theirs after they enter the pool, and TakeFin uses that to
  // give them back to the same loop. The two directions of an edge are kept apart: a forward fin
  // of edge 12 is never handed out for a backward one.
  void Empty(int loop) {
    for (const int fin : TagsOfFins(loop))
      pool_[{model_.Get<Fin>(fin).edge, model_.Get<Fin>(fin).forward}].push_back(fin);
    model_.Edit<Loop>(loop).firstFin = 0;
  }
  std::vector<int> TagsOfFins(int loop) const {
    std::vector<int> fins;
    for (const int fin : FinsIn(model_, model_.Get<Loop>(loop))) fins.push_back(fin);
    return fins;
  }

  void WriteFins(const Net::Loop& loop) {
    std::vector<int> fins;
    for (const Net::Fin& fin : loop.fins) fins.push_back(TakeFin(loop.tag, net_.edges[fin.edge].tag, fin.forward));
    // Closes the ring as previous and next. With three fins, fin 0 gets (0 + 3 - 1) % 3 = 2 and 1.
    // The size is added before 1 is taken off because the index is unsigned. A lone fin is its own
    // neighbour on both sides, and without fins the body of the loop does not run.
    for (std::size_t i = 0; i < fins.size(); ++i)
      model_.Edit<Fin>(fins[i]).inLoop = {fins[(i + fins.size() - 1) % fins.size()], fins[(i + 1) % fins.size()]};
    model_.Edit<Loop>(loop.tag).firstFin = fins.empty() ? 0 : fins.front();
  }
  // The loop's own former fin is preferred, which leaves that record's loop as it is. Failing
  // that, the first one in the pool is moved over, and a new one is made only if the pool has none
  // for this edge and direction.
  int TakeFin(int loop, int edge, bool forward) {
    const auto pooled = pool_.find({edge, forward});
    if (pooled != pool_.end()) {
      std::vector<int>& fins = pooled->second;
      auto best = std::find_if(fins.begin(), fins.end(), [&](int fin) { return model_.Get<Fin>(fin).loop == loop; });
      if (best == fins.end()) best = fins.begin();
      const int fin = *best;
      fins.erase(best);
      // Empty entries are dropped, so a place found in the pool has at least one fin and taking
      // the first is valid.
      if (fins.empty()) pool_.erase(pooled);
      if (model_.Get<Fin>(fin).loop != loop) model_.Modify<Fin>(fin).loop = loop;
      return fin;
    }
    Fin record;
    record.loop = loop, record.edge = edge, record.forward = forward;
    const int fin = Create(record);
    HookFin(fin);
    return fin;
  }

  // The question is put only for planes with two or more loops. It is also answered with yes when
  // the model's first loop is not among those of the net, so that the order is then left alone.
  bool IsBoundByFirst(const Net::Face& face) const {
    if (face.loops.size() < 2 || !As<Plane>(face.surface)) return true;
    const auto first = std::ranges::find(face.loops, model_.Get<Face>(face.tag).loops.first, &Net::Loop::tag);
    return first == face.loops.end() || IsOuter(face, *first);
  }
  bool IsOuter(const Net::Face& face, const Net::Loop& loop) const {
    Patch patch{face.surface.get(), face.forward, {{}}};
    for (const Net::Fin& fin : loop.fins) patch.loops[0].push_back(ArcOf(net_, fin));
    const Sweep sweep = SweepOf(patch, patch.loops[0]);
    // The loop is measured as if it alone bounded the face. One that does not wind and has area 12
    // is outer; one with area -3 runs the other way round and is a hole.
    return !sweep.Winds() && sweep.area > 0;
  }
  // The outer loop comes first.
  void OrderLoops(const std::vector<std::pair<std::size_t, std::size_t>>& changed) {
    for (const auto& [i, k] : changed) {
      const Net::Face& face = net_.faces[i];
      const int first = model_.Get<Face>(face.tag).loops.first, loop = face.loops[k].tag;
      // A loop on a single vertex has no arcs to measure and cannot be the outer one.
      if (loop == first || face.loops[k].fins.empty()) continue;
      if (!IsOuter(face, face.loops[k])) continue;
      Remove(model_, kLoops, face.tag, loop);
      InsertBehind(model_, kLoops, face.tag, loop, 0);
    }
  }

  // What became of old entities, by their tags.
  template <class Items, class Visit>
  void ForEachFrom(const Items& items, const std::vector<char>* used, const Visit& visit) {
    for (std::size_t i = 0; i < items.size(); ++i)
      if (!used || (*used)[i])
        for (const int source : items[i].from) visit(items[i].tag, source);
  }
  template <class Visit>
  void ForEachSource(const Visit& visit) {
    ForEachFrom(net_.faces, nullptr, visit);
    ForEachFrom(net_.edges, &changes_.usedEdges, visit);
    ForEachFrom(net_.vertices, &changes_.usedVertices, visit);
  }

  // Must run before EraseMissing, because it looks up the sources and they may be about to go. A
  // source in another body was copied. In the same body, a new tag is a piece split off: from 20
  // to 35 enters 35 under 20. An old tag has swallowed the source: edge 20 with sources 20 and 21
  // skips itself and enters 21 as swallowed by 20.
  void TellSplitsAndCopies() {
    ForEachSource([&](int tag, int source) {
      const Entity* head = source == tag ? nullptr : model_.Head(source);
      if (!head) return;
      if (head->body != net_.body) {
        LabelsCopied(source, tag);
        copies_.push_back({source, tag});
      } else if (isNew_.contains(tag)) {
        LabelsSplit(source, tag);
        pieces_[source].push_back(tag);
      } else {
        // Noted even if the source lives on. Whether it really goes is settled by EraseMissing, so
        // users of this map ask for that as well.
        swallowed_[source] = tag;
      }
    });
  }

  // Members and labels in the order of the source group; those that were not copied are left out.
  void CopyGroups() {
    std::map<int, std::map<int, int>> groups;  // source group: member and its copy
    for (const auto& [source, copy] : copies_)
      for (const int membership : Items(model_, kMemberships, *model_.Head(source)))
        groups[model_.Get<Membership>(membership).group][source] = copy;
    for (const auto& [group, members] : groups) {
      if (!Follows(group)) continue;
      const int target = CreateGroup(net_.body, model_.Get<Group>(group).type, {});
      // Walks the source group's own chain rather than the map, which is sorted by tag and would
      // lose the order.
      for (const int membership : TagsOf(model_, kMembers, model_.Get<Group>(group))) {
        const Membership member = model_.Get<Membership>(membership);
        if (const auto copy = members.find(member.entity); copy != members.end())
          AddMember(target, copy->second, member.label);
      }
      LabelsCopied(group, target);
    }
  }
  // Without the flag for all groups, a group is copied if at least one of its attributes has a
  // listed definition; an empty list then lets none through.
  bool Follows(int group) const {
    if (rule_.allGroups) return true;
    for (const int attribute : Items(model_, kAttributes, *model_.Head(group))) {
      const int definition = model_.Get<Attribute>(attribute).definition;
      if (std::find(rule_.definitions.begin(), rule_.definitions.end(), definition) != rule_.definitions.end())
        return true;
    }
    return false;
  }

  // Goes from users to what they use: faces, then edges, then vertices. Only entities that were
  // read can be erased, so parts of the body outside the net's reading stay.
  void EraseMissing() {
    TagNumbers kept;
    for (const Net::Face& face : net_.faces) kept.Add(face.tag);
    for (std::size_t i = 0; i < net_.edges.size(); ++i)
      if (changes_.usedEdges[i]) kept.Add(net_.edges[i].tag);
    for (std::size_t i = 0; i < net_.vertices.size(); ++i)
      if (changes_.usedVertices[i]) kept.Add(net_.vertices[i].tag);

    std::vector<int> faces, edges, vertices;
    for (const int tag : net_.read) {
      if (kept.contains(tag)) continue;
      if (model_.Find<Face>(tag)) faces.push_back(tag);
      if (model_.Find<Edge>(tag)) edges.push_back(tag);
      if (model_.Find<Vertex>(tag)) vertices.push_back(tag);
    }
    // Lost vertices alone do not count, as they neither join nor part faces.
    isRegrouped_ = isRegrouped_ || !faces.empty() || !edges.empty();
    for (const int face : faces) {
      // A neighbour of which loops were not read cannot go.
      Require(model_.Get<Face>(face).loops.first == 0, BX::Error::CannotDo);
      TellGone(face);
      if (const int surface = model_.Get<Face>(face).surface) LeaveGeometry(kFacesOnSurface, surface, face);
      Remove(model_, kFaces, net_.body, face);
      model_.Erase(face);
    }
    for (const int edge : edges) {
      TellGone(edge);
      EraseEdge(edge);
    }
    for (const int vertex : vertices) {
      TellGone(vertex);
      EraseVertex(vertex);
    }
  }
  // Call before the entity is erased. The survivor gets word of the merge while the labels are
  // still there, and the class is stored because it can't be asked for when the events are made.
  void TellGone(int tag) {
    const auto by = swallowed_.find(tag);
    if (by != swallowed_.end()) LabelsMerged(by->second, tag);
    LabelsDeleted(tag);
    gone_[tag] = ClassOf(model_.At(tag));
  }

  // From now on the net is what was read.
  void ReadAgain() {
    std::vector<int> read;
    for (const Net::Face& face : net_.faces) {
      read.push_back(face.tag);
      for (const Net::Loop& loop : face.loops) read.push_back(loop.tag);
    }
    for (std::size_t i = 0; i < net_.edges.size(); ++i)
      if (changes_.usedEdges[i]) read.push_back(net_.edges[i].tag);
    for (std::size_t i = 0; i < net_.vertices.size(); ++i)
      if (changes_.usedVertices[i]) read.push_back(net_.vertices[i].tag);
    net_.read = std::move(read);
    for (Net::Face& face : net_.faces) face.from.clear();
    const auto forget = [](auto& items, const std::vector<char>& used) {
      // Unused items lose their tag but keep their place, so the indices that fins and edges hold
      // into these lists stay right.
      for (std::size_t i = 0; i < items.size(); ++i) {
        items[i].from.clear();
        if (!used[i]) items[i].tag = 0;
      }
    };
    forget(net_.edges, changes_.usedEdges);
    forget(net_.vertices, changes_.usedVertices);
  }

  // Adds the events of one class. A tag that has had its say in a merge, split, replacement or
  // copy is put into told, which keeps it from being reported again as created, modified or
  // deleted.
  template <class Items, class Changed>
  void AddEvents(const Items& items, const std::vector<Changed>& changed, const std::vector<char>* used, int cls,
                 std::vector<Event>& events) {
    std::vector<Event> own;
    std::set<int> told;
    std::map<int, Event> merges;
    std::map<int, std::vector<int>> replaced;
    for (const auto& [source, survivor] : swallowed_) {
      // The class is asked of the survivor, since the source may be erased. A source that still
      // exists was not merged away and gives no event here.
      if (ClassOf(model_.At(survivor)) != cls || !gone_.contains(source)) continue;
      Event& merge = merges.try_emplace(survivor, Event{EventKind::Merged, {survivor}, {survivor}}).first->second;
      merge.before.push_back(source);
      told.insert(source), told.insert(survivor);
    }
    for (auto& [survivor, merge] : merges) own.push_back(std::move(merge));
    for (const auto& [source, pieces] : pieces_) {
      if (ClassOf(model_.At(pieces.front())) != cls) continue;
      // If 20 stays and 35 was split off, the event is a split from 20 to 20 and 35. If 20 is gone
      // and left 35 and 36, it is a split to those two. If it is gone with 35 alone, that is a
      // replacement, and 21 going into 35 as well makes it one event from 20 and 21 to 35.
      const bool isKept = !gone_.contains(source);
      if (!isKept && pieces.size() == 1) {
        replaced[pieces[0]].push_back(source);
      } else {
        Event event{EventKind::Split, {source}, {}};
        if (isKept) event.after.push_back(source);
        event.after.insert(event.after.end(), pieces.begin(), pieces.end());
        own.push_back(std::move(event));
      }
      told.insert(source), told.insert(pieces.begin(), pieces.end());
    }
    for (auto& [piece, sources] : replaced) own.push_back({EventKind::Replaced, std::move(sources), {piece}});
    for (const auto& [source, copy] : copies_) {
      if (ClassOf(model_.At(copy)) != cls) continue;
      own.push_back({EventKind::Created, {source}, {copy}});
      // The source is not marked as told, because it belongs to another body.
      told.insert(copy);
    }
    for (std::size_t i = 0; i < items.size(); ++i) {
      const int tag = items[i].tag;
      if ((used && !(*used)[i]) || !changed[i] || told.contains(tag)) continue;
      own.push_back(isNew_.contains(tag) ? Event{EventKind::Created, {}, {tag}}
                                         : Event{EventKind::Modified, {tag}, {tag}});
    }
    for (const auto& [tag, itsClass] : gone_)
      if (itsClass == cls && !told.contains(tag)) own.push_back({EventKind::Deleted, {tag}, {}});
    // Events are sorted by their first earlier tag, or by the first later one if nothing came
    // before: a merge of 20 and 21 sorts at 20, a face created as 35 at 35. Equal keys keep the
    // order in which they were added, merges ahead of splits.
    const auto first = [](const Event& event) { return event.before.empty() ? event.after[0] : event.before[0]; };
    std::stable_sort(own.begin(), own.end(), [&](const Event& a, const Event& b) { return first(a) < first(b); });
    for (Event& event : own) event.entityClass = cls;
    std::ranges::move(own, std::back_inserter(events));
  }

  std::vector<Event> Events() {
    std::vector<Event> events;
    AddEvents(net_.faces, changes_.faces, nullptr, BX_CLASS_face, events);
    AddEvents(net_.edges, changes_.edges, &changes_.usedEdges, BX_CLASS_edge, events);
    AddEvents(net_.vertices, changes_.vertices, &changes_.usedVertices, BX_CLASS_vertex, events);
    return events;
  }

  Model& model_ = TheModel();
  Net& net_;
  const NetChanges& changes_;
  const CopyRule& rule_;
  std::vector<std::pair<int*, int>> named_;  // tags of the net, with what they were
  bool isWritten_ = false;
  bool isRegrouped_ = false;      // faces or edges were joined or parted
  std::set<std::size_t> turned_;  // faces that look the other way now
  // Front and back shell for new faces; empty unless NoteShells found exactly one pair with two
  // different shells.
  std::optional<std::array<int, 2>> shells_;

  // Vertices, edges and faces created by this writer. Loops and fins are not entered.
  TagNumbers isNew_;
  std::map<Place, std::vector<int>> pool_;  // fins without a loop
  std::map<int, int> gone_;                 // each with its class
  std::map<int, std::vector<int>> pieces_;  // by what they were split off
  std::map<int, int> swallowed_;            // by whom
  // Source in another body and its copy here, for the groups and the events.
  std::vector<std::pair<int, int>> copies_;
};

NetResult Write(Net& net, const CopyRule& rule) {
  const NetChanges changes(net);
  NetResult result = CheckNet(net, changes);
  if (!result) return result;

  ChangeScope change;
  // The writer is a temporary that ends with this condition, so after a failure the net has its
  // old tags back before the return. Keep is reached only by a write that succeeded.
  if (!Writer(net, changes, rule).Write(result.events)) return {.fault = NetFault::InsideOut, .at = 0};
  change.Keep();
  return result;
}

}  // namespace

NetResult CommitNet(Net& net, const CopyRule& rule) {
  if (const PlainForms plain(net, PlainForms::New); plain) {
    // The attempt works on a copy because writing changes tags and other parts of the net. The
    // caller's net is replaced only on success; after a failure it goes unaltered into the second
    // attempt, whose result is the one the caller sees.
    Net simple = net;
    plain.PutInto(simple);
    if (const NetResult result = Write(simple, rule)) {
      net = std::move(simple);
      return result;
    }
  }
  return Write(net, rule);
}

}  // namespace kernel
