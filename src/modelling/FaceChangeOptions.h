#pragma once

#include <memory>
#include <set>
#include <vector>

#include "geometry/Xform.h"
#include "host/Enums.h"

struct KYM_FACE_change_o_s;

namespace VOVERAD019 {

class GeometryChangeForUpdate;

// How edges get their curve when the faces beside them change.
struct EdgeChange {
  std::vector<int> edges;
  QOR::EdgeChangeMethodType method = QOR::EdgeChangeMethodTypeEntity;
  Vec direction;
  int entity = 0;  // the curve that they take; 0: their own
  bool isReversed = false;
  double offset = 0;
  Xform transform;
  double tolerance = 0;
  QOR::ReplaceEdgesUseType useType = QOR::ReplaceEdgesUseTypeExisting;
};

struct VertexChange {
  int vertex = 0;
  Vec position;
  double tolerance = 0;
};

// A point near which the new edge or vertex is sought.
struct HelpPoint {
  int entity = 0;
  Vec point;
};

// What a face change is told besides the changes of its faces. Where the host has alternate bodies, tags become those
// of the alternates. Once the toolkit's record has been asked for, nothing more can be added.
class FaceChangeOptions {
 public:
  FaceChangeOptions();
  ~FaceChangeOptions();
  FaceChangeOptions(const FaceChangeOptions&) = delete;
  FaceChangeOptions& operator=(const FaceChangeOptions&) = delete;

  // The first change of an edge counts, and the first position of a vertex.
  void AddEdgeChange(int edge, const GeometryChangeForUpdate& change, double tolerance);
  // The edge takes the curve, moved by the transform when it is not 0.
  void AddEdgeData(int edge, int curve, bool isReversed, double offset, int transform, double tolerance);
  void AddVertexData(int vertex, const Vec& position, double tolerance);
  bool HasVertexData(int vertex) const { return changedVertices_.contains(vertex); }
  void AddEdgeChangeRecord(const EdgeChange& change);  // as it is
  // What the other ones say of further edges and vertices.
  void Merge(const FaceChangeOptions& other);

  // From the options of a replacement, each once.
  void AddEdgeDataList(const std::vector<int>& edges, const std::vector<int>& entities,
                       const std::vector<double>& tolerances, QOR::ReplaceEdgesUseType useType);
  void AddEdgeChangeDataArrays(const std::vector<EdgeChange>& changes);
  void SetVertexData(const std::vector<VertexChange>& changes);
  void SetEdgeHelpPoints(const std::vector<HelpPoint>& points);
  void SetVertexHelpPoints(const std::vector<HelpPoint>& points);

  // It points into this object.
  const KYM_FACE_change_o_s& GetKYMOptions();

 private:
  struct ToolkitRecord;

  void AddEdge(int edge, EdgeChange change);  // unless it has one

  std::vector<EdgeChange> edges_;
  std::vector<VertexChange> vertices_;
  std::vector<HelpPoint> edgeHelps_, vertexHelps_;
  std::set<int> changedEdges_, changedVertices_;
  std::vector<int> madeCurves_;            // for edges that take them
  std::unique_ptr<ToolkitRecord> record_;  // null until it is asked for
};

}  // namespace VOVERAD019
