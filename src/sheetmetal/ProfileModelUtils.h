#pragma once

#include <map>
#include <set>
#include <vector>

#include "geometry/Dir.h"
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
  std::vector<Dir> GetProfilePlaneDirections() const;  // x and y of the first profile; none without one
  void Clear() { vertexEdges_.clear(); }

  // Where three edges or more meet. The lists get all vertices there, and all edges, a closed one twice.
  bool ProfileVertexIsAtYJunction(int vertex, std::vector<int>* vertices = nullptr, std::vector<int>* edges = nullptr);
  std::vector<int> ProfileVertexGetCoincidentVertices(int vertex);  // itself among them
  // The edges that end at it or at a coincident one, and those that it lies on.
  const std::vector<int>& ProfileVertexGetAllEdges(int vertex);
  int ProfileVertexIsOpenEnd(int vertex);     // answers the edge that ends there alone, else 0
  bool ProfileVertexEdgesDiffer(int vertex);  // not all of its edges lie on each other
  // Where a vertex lies on an edge that goes on there: the edges, with their classes; and the classes of vertices that
  // lie on an edge, with the heads of these by edge. [ProfileModelUtilsJunctions.cpp]
  std::vector<int> ProfileVertexGetTJunctions(int vertex, std::vector<EquivalenceClass*>* classes = nullptr);
  struct KnownTJunctions {
    std::vector<EquivalenceClass*> classes;
    std::map<int, std::vector<int>> heads;
  };
  KnownTJunctions ProfileEdgeGetKnownTJunctions(int edge);                       // at this edge
  KnownTJunctions ProfileEdgeGetKnownTJunctions(const EquivalenceClass& edges);  // at any edge of the class
  static bool RelationIsTJunctionCoincident(const Relation& relation);
  LoopTopology ComputeLoopTopology(const std::vector<Reference*>& edges);
  LoopTopology ComputeLoopTopology(const Loop& loop);  // with its caps
  bool EntityIsCapEdgeInLoopOffsetRelation(int entity);
  std::vector<Relation*> ProfileEdgeGetUsingLoopOffsetRelations(int edge);

  // Merges vertices that lie on each other, but for those that may not be merged; all without a list.
  bool ProfileBodyMergeCoiVertices(QOR::Version version, const QORBody& body, const std::set<int>* vertices = nullptr);

 private:
  void SeedGeometricFind(int vertex);  // what a configure has not looked for yet
  KnownTJunctions FindTJunctionsOfEdges(const EquivalenceClass& edges, int only);

  Interaction* interaction_ = nullptr;
  std::map<int, std::vector<int>> vertexEdges_;  // as far as asked
};

}  // namespace VOVERAD019
