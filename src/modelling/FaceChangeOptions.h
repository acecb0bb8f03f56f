#pragma once

#include <vector>

#include "geometry/Xform.h"
#include "host/Enums.h"

namespace VOVERAD019 {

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

// What a face change is told besides the changes of its faces.
class FaceChangeOptions {
 public:
  // From the options of a replacement, each once.
  void AddEdgeDataList(const std::vector<int>& edges, const std::vector<int>& entities,
                       const std::vector<double>& tolerances, QOR::ReplaceEdgesUseType useType);
  void AddEdgeChangeDataArrays(const std::vector<EdgeChange>& changes);
  void SetVertexData(const std::vector<VertexChange>& changes);
  void SetEdgeHelpPoints(const std::vector<HelpPoint>& points);
  void SetVertexHelpPoints(const std::vector<HelpPoint>& points);
};

}  // namespace VOVERAD019
