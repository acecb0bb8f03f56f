/*
 * Gathers the tags of all that lies in a body by walking its lists from the top down. Each entity
 * taken brings its attributes along at once, through the recursion in Take. Memberships are
 * reached through the groups alone, not through their entities, so that none comes twice.
 */
#include "kernel/model/Lists.h"

#include <algorithm>

namespace kernel {

namespace {

class Gatherer {
 public:
  explicit Gatherer(const Model& model) : model_(model) {}

  void Take(int tag) {
    tags.push_back(tag);
    const Entity& head = *model_.Head(tag);
    for (const int attribute : Items(model_, kAttributes, head)) Take(attribute);
  }
  // Geometry may be shared: taken by its first user.
  void TakeGeometry(int tag, int user) {
    // A surface under faces 5 and 8, with 5 first among its users, is taken at 5 and passed over
    // at 8. Tag 0 means no geometry.
    if (tag && model_.Get<Geometry>(tag).users.first == user) Take(tag);
  }

  std::vector<int> tags;

 private:
  const Model& model_;
};

}  // namespace

std::vector<int> ContentOf(const Model& model, int bodyTag) {
  const Body& body = model.Get<Body>(bodyTag);
  Gatherer gather(model);
  gather.Take(bodyTag);
  for (const int region : Items(model, kRegions, body)) {
    gather.Take(region);
    for (const int shell : Items(model, kShells, model.Get<Region>(region))) gather.Take(shell);
  }
  for (const int faceTag : Items(model, kFaces, body)) {
    const Face& face = model.Get<Face>(faceTag);
    gather.Take(faceTag);
    gather.TakeGeometry(face.surface, faceTag);
    for (const int loopTag : Items(model, kLoops, face)) {
      const int first = model.Get<Loop>(loopTag).firstFin;
      gather.Take(loopTag);
      // Fins form a ring with no 0 at its end, so the walk stops when the next one is the first
      // again. A loop without fins has 0 here and is skipped.
      for (int fin = first; fin; fin = model.Get<Fin>(fin).inLoop.next == first ? 0 : model.Get<Fin>(fin).inLoop.next) {
        gather.Take(fin);
      }
    }
  }
  for (const int edge : Items(model, kEdges, body)) {
    gather.Take(edge);
    gather.TakeGeometry(model.Get<Edge>(edge).curve, edge);
  }
  for (const int vertex : Items(model, kVertices, body)) {
    gather.Take(vertex);
    gather.TakeGeometry(model.Get<Vertex>(vertex).point, vertex);
  }
  for (const int geometry : Items(model, kFreeGeometry, body)) gather.Take(geometry);
  for (const int group : Items(model, kGroups, body)) {
    gather.Take(group);
    for (const int membership : Items(model, kMembers, model.Get<Group>(group))) gather.Take(membership);
  }
  return std::move(gather.tags);
}

}  // namespace kernel
