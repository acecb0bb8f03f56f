#pragma once

#include <vector>

#include "interaction/base/OptionsObject.h"
#include "modelling/FaceChangeOptions.h"

struct KYM_FACE_change_replace_o_s;

namespace VOVERAD019 {

struct ReplaceSettings {
  static constexpr QOR::ObjectType kType = QOR::ObjectTypeReplaceOptions;
  static constexpr const char* kElement = "ReplaceOptions";

  struct ReplacedEdge {
    int edge = 0;       // the first one of the change, or the only one when the host gave no more than its curve
    EdgeChange change;  // its edges are empty then
    int newCurve = 0;   // 0 when the edges have the curve already
  };

  QOR::ReplaceMergeType mergeType = QOR::ReplaceMergeTypeNo;
  QOR::ReplaceEdgesUseType edgeUseType = QOR::ReplaceEdgesUseTypeAttempt;  // of edges given by their curves alone
  bool maintainShell = true;
  bool usesEdgeGeometry = false;  // the edges came as whole changes
  std::vector<ReplacedEdge> edges;
  std::vector<VertexChange> vertices;
  std::vector<HelpPoint> edgeHelps, vertexHelps;
  std::vector<int> reblendFaces, rechamferFaces;
  std::vector<int> replaceModes;  // one for each replaced face; not saved to files

  bool DoIO(SnapshotXMLIO& io);
  int Compare(const ReplaceSettings& other, int mode) const;  // lists by their lengths alone
};

// How faces are replaced, and what becomes of their edges and of blends and chamfers beside them.
class ReplaceOptions : public OptionsObject<ReplaceOptions, ReplaceSettings> {
 public:
  explicit ReplaceOptions(Interaction* interaction) : OptionsObject(interaction) {}

  // False, and no change, unless each edge has a curve and a tolerance. Whole changes that were set before stay.
  bool SetEdgeData(const std::vector<int>& edges, const std::vector<int>& curves, const std::vector<double>& tolerances,
                   QOR::ReplaceEdgesUseType useType);
  void SetEdgeGeometryData(const std::vector<EdgeChange>& changes);

  // For the toolkit.
  void SetUpKYMReplaceOptions(KYM_FACE_change_replace_o_s& options) const;
  int GetFaceReplaceMethod(int face) const;  // by its place among the replaced faces
  void SetUpKYMFaceChangeOptions(FaceChangeOptions& options) const;
};

}  // namespace VOVERAD019
