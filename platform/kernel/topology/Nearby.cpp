/*
 * Finds which faces and edges of a body meet a box, from two grids of boxes per body that one
 * listener of the model keeps. Written only notes a tag; the work waits for the next question,
 * when Refresh measures noted entities again before an index is handed out. Questions come in
 * through Nearby::Of, and a reference from it must not be held across a write or a later question,
 * which may drop the index.
 */
#include "kernel/topology/Nearby.h"

#include <map>

#include "kernel/model/Call.h"
#include "kernel/net.h"
#include "kernel/topology/Measure.h"

namespace kernel {

// Keeps the indices of all bodies that were asked for.
class NearbyKeeper final : public Model::Listener {
 public:
  void Written(int faceOrEdge) override {
    if (indices_.empty()) return;
    try {
      written_.push_back(faceOrEdge);
      if (written_.size() > mostWritten_) TidyWritten();
    } catch (const std::bad_alloc&) {
      // A write that cannot be noted would leave an index stale unseen, so all are dropped and the
      // writer goes on undisturbed.
      ForgetAll();
    }
  }

  // An index that cannot be brought up to date is made anew at the next question.
  Nearby& Of(int body) {
    try {
      return UpToDate(body);
    } catch (...) {
      // A failure may leave an index with only part of its entities in measured_. Dropping
      // everything keeps the containers in step.
      ForgetAll();
      throw;
    }
  }

 private:
  Nearby& UpToDate(int body) {
    Refresh();
    const auto known = indices_.find(body);
    if (known != indices_.end()) return known->second;
    Nearby& index = indices_.emplace(body, Nearby(body)).first->second;
    // Without these states a later Refresh could not tell that an entity has left the body, and
    // its box would stay behind.
    for (const int edge : Items(model_, kEdges, model_.Get<Body>(body))) measured_[edge] = StateOf(edge);
    for (const int face : Items(model_, kFaces, model_.Get<Body>(body))) measured_[face] = StateOf(face);
    return index;
  }

  // In which body an entity stands, and since when as it is.
  struct State {
    int body = 0;
    std::uint64_t revision = 0;
    bool operator==(const State&) const = default;
  };
  State StateOf(int tag) const {
    const Entity* head = model_.Head(tag);
    // One that is gone gets body 0, which differs from where it was measured, so Refresh takes it
    // out of its index.
    return head ? State{head->body, head->revision} : State();
  }

  void ForgetAll() {
    indices_.clear();
    measured_.clear();
    written_.clear();
  }

  // Once in a while: the bodies are many, and each is asked for.
  void ForgetDeadBodies() {
    if (indices_.size() < sizeToClean_) return;
    std::erase_if(indices_, [&](const auto& index) { return !model_.Find<Body>(index.first); });
    // The limit grows with what survives: if 6 of 16 indices live on, the next cleaning waits for
    // 2 * 6 + 16 = 28.
    sizeToClean_ = 2 * indices_.size() + kFewIndices;
  }

  // Nobody may ask for thousands of steps.
  void TidyWritten() {
    std::sort(written_.begin(), written_.end());
    written_.erase(std::unique(written_.begin(), written_.end()), written_.end());
    // 1001 notes of 300 different tags shrink to 300, and Written tidies again only beyond 2 * 300
    // + 1000 = 1600.
    mostWritten_ = 2 * written_.size() + kFewWritten;
  }

  void Refresh() {
    TidyWritten();
    ForgetDeadBodies();
    // Edges first: the box of a face may need theirs.
    for (const int tag : written_) {
      const State state = StateOf(tag);
      const auto known = measured_.find(tag);
      const bool isKnown = known != measured_.end();
      // An equal state counts only once the entity is closed; an open one is measured at each
      // question.
      if (isKnown && known->second == state && !model_.IsOpen(tag)) continue;  // a roll has brought it back
      if (isKnown && known->second.body != state.body) {
        if (const auto index = indices_.find(known->second.body); index != indices_.end()) index->second.Remove(tag);
        measured_.erase(known);
      }
      const auto index = indices_.find(state.body);
      // Either the entity is gone, or nobody has asked for its body, whose index will measure it
      // when made.
      if (index == indices_.end()) continue;
      index->second.Put(tag);
      measured_[tag] = state;
    }
    std::erase_if(written_, [&](int tag) { return !model_.IsOpen(tag); });
  }

  static constexpr std::size_t kFewIndices = 16, kFewWritten = 1000;

  const Model& model_ = TheModel();
  std::map<int, Nearby> indices_;  // by body
  std::size_t sizeToClean_ = kFewIndices;
  std::unordered_map<int, State> measured_;  // what stands in the indices
  std::vector<int> written_;                 // since the last question, or still open
  std::size_t mostWritten_ = kFewWritten;
};

Nearby& Nearby::Of(int body) {
  Model& model = TheModel();
  if (!model.listener) model.listener = std::make_unique<NearbyKeeper>();
  // The cast holds only while the model's listener is a NearbyKeeper; no other kind may be set
  // there.
  return static_cast<NearbyKeeper&>(*model.listener).Of(body);
}

Nearby::Nearby(int body) {
  const Model& model = TheModel();
  std::vector<std::pair<int, Box>> faces, edges;
  std::vector<double> faceSizes, edgeSizes;
  for (const int edge : Items(model, kEdges, model.Get<Body>(body))) {
    edges.push_back({edge, BoxOfEdge(model, edge)});
    edgeSizes.push_back(edges.back().second.Diagonal());
  }
  for (const int face : Items(model, kFaces, model.Get<Body>(body))) {
    faces.push_back({face, BoxOfFace(model, face)});
    faceSizes.push_back(faces.back().second.Diagonal());
  }
  // The cell size depends on all diagonals, so the boxes are gathered first and put in afterwards.
  faces_ = BoxGrid(BoxGrid::CellSizeFor(faceSizes));
  edges_ = BoxGrid(BoxGrid::CellSizeFor(edgeSizes));
  for (const auto& [face, box] : faces) faces_.Put(face, box);
  for (const auto& [edge, box] : edges) edges_.Put(edge, box);
}

void Nearby::Put(int faceOrEdge) {
  const Model& model = TheModel();
  if (model.Find<Face>(faceOrEdge)) {
    faces_.Put(faceOrEdge, BoxOfFace(model, faceOrEdge));
  } else {
    edges_.Put(faceOrEdge, BoxOfEdge(model, faceOrEdge));
  }
}

void Nearby::Remove(int faceOrEdge) {
  // A deleted entity no longer tells its kind, so both grids are asked.
  faces_.Remove(faceOrEdge);
  edges_.Remove(faceOrEdge);
}

Box Nearby::BoxOf(int faceOrEdge) const {
  const Box* box = faces_.BoxOf(faceOrEdge);
  if (!box) box = edges_.BoxOf(faceOrEdge);
  return box ? *box : Box{};
}

Box BoxOfEdge(const Model& model, int edge, const View& view) {
  const Arc arc = ArcOf(model, edge);
  return arc.curve ? BoxOf(*arc.curve, arc.within, view) : Box{};
}

Box BoxOfFace(const Model& model, int face, const View& view) {
  const Patch outline = OutlineOf(model, face);
  return outline.surface ? BoxOf(outline, view) : Box{};
}

Boundary BoundaryOf(const Model& model, int face) {
  constexpr int kFew = 64;
  int loops = 0;
  // Counting stops at 65, so a face with thousands of loops costs no more here than one just over
  // the limit.
  for (int loop = model.Get<Face>(face).loops.first; loop && loops <= kFew; loop = model.Get<Loop>(loop).inFace.next)
    ++loops;
  if (loops <= kFew) return Boundary::Of(PatchOf(model, face));
  // Asks the index anew for each box, while the bounds beside it are those of now. An edge with
  // two fins on the face gives two arcs, each with the direction of its fin.
  return {[&model, face](const Box& box) {
            std::vector<Arc> arcs;
            for (const int edge : EdgesNear(face, box))
              for (const int fin : FinsOn(model, model.Get<Edge>(edge))) {
                const Fin& record = model.Get<Fin>(fin);
                if (FaceOf(model, record) == face) arcs.push_back(ArcOf(model, edge, record.forward));
              }
            return arcs;
          },
          Nearby::Of(model.Get<Face>(face).body).BoxOf(face)};
}

std::vector<int> FacesNear(int body, const Box& box) { return Nearby::Of(body).Faces(box); }

std::vector<int> EdgesNear(int face, const Box& box) {
  const Model& model = TheModel();
  // The index knows edges by body only, so those of other faces come too and are sorted out by
  // their fins.
  std::vector<int> edges = Nearby::Of(model.Get<Face>(face).body).Edges(box);
  std::erase_if(edges, [&](int edge) {
    for (const int fin : FinsOn(model, model.Get<Edge>(edge)))
      if (FaceOf(model, model.Get<Fin>(fin)) == face) return false;
    return true;
  });
  return edges;
}

}  // namespace kernel
