#pragma once

#include <map>
#include <set>
#include <vector>

#include "host/Names.h"

namespace VOVERAD019 {

class EquivalenceClass;
class Interaction;
class Loop;
class QORBody;
class Reference;
class Relation;

// The edges of a loop in its order. A result tells why they make none.
struct LoopTopology {
  struct Edge {
    int edge = 0;
    int startVertex = 0, endVertex = 0;  // 0 for none
    bool sense = true;                   // it runs with the loop
    bool isCapped = false;
    QOR::LoopEdgeCapType capType{};
    QOR::LoopEdgeOpenEndConstrainMode startMode{}, endMode{};
  };

  std::vector<Edge> edges;
  bool isClosed = false;
  QOR::ResultType result{};
};

// Questions about the edges and vertices of profiles that the kernel does not answer, since their bodies only touch.
class ProfileModelUtils {
 public:
  ProfileModelUtils();
  ~ProfileModelUtils();

  void Initialise(Interaction* interaction) { interaction_ = interaction; }
  void Clear() { vertexEdges_.clear(); }

  bool ProfileVertexIsAtYJunction(int vertex);                      // where three edges or more meet
  std::vector<int> ProfileVertexGetCoincidentVertices(int vertex);  // itself among them
  // The edges that end at it or at a coincident one, and those that it lies on.
  const std::vector<int>& ProfileVertexGetAllEdges(int vertex);
  int ProfileVertexIsOpenEnd(int vertex);  // answers the edge that ends there alone, else 0
  std::vector<int> ProfileVertexGetTJunctions(int vertex, std::vector<EquivalenceClass*>* classes = nullptr);
  LoopTopology ComputeLoopTopology(const std::vector<Reference*>& edges);
  LoopTopology ComputeLoopTopology(const Loop& loop);  // with its caps
  bool EntityIsCapEdgeInLoopOffsetRelation(int entity);
  std::vector<Relation*> ProfileEdgeGetUsingLoopOffsetRelations(int edge);

  // Merges vertices that lie on each other, but for those that may not be merged; all without a list.
  bool ProfileBodyMergeCoiVertices(QOR::Version version, const QORBody& body, const std::set<int>* vertices = nullptr);

 private:
  Interaction* interaction_ = nullptr;
  std::map<int, std::vector<int>> vertexEdges_;  // as far as asked
};

}  // namespace VOVERAD019
