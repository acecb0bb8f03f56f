#include "modelling/options/ReplaceOptions.h"

#include <algorithm>
#include <string>
#include <tuple>

#include "adaptors/kernel/BXUtils.h"
#include "adaptors/toolkit/ToolkitResults.h"
#include "diagnostics/ObjectComparison.h"
#include "diagnostics/SnapshotXMLIO.h"

namespace VOVERAD019 {
namespace {

using ReplacedEdge = ReplaceSettings::ReplacedEdge;

// Entities that a replacement has removed are left out. A free curve is in no body.
bool DoIOEntity(SnapshotXMLIO& io, const std::string& name, int& entity) {
  if (io.IsReading()) return io.DoIONamedEntityTag(entity, name);
  return !BXUtils().EntityIsValid(entity) || io.DoIONamedEntityTag(entity, name, true);
}

bool DoIOCoordinates(SnapshotXMLIO& io, const std::string& name, Vec& vector) {
  return io.DoIO((name + "X").c_str(), vector.x) && io.DoIO((name + "Y").c_str(), vector.y) &&
         io.DoIO((name + "Z").c_str(), vector.z);
}

// A new curve is the edge's curve: its name alone tells whether there is one.
bool DoIONewCurve(SnapshotXMLIO& io, ReplacedEdge& edge) {
  BXUtils kernel;
  if (!io.IsReading() && !kernel.EntityIsValid(edge.newCurve)) return true;
  int identifier = kernel.EntityGetIdentifier(edge.newCurve), kernelClass = kernel.EntityAskKernelClass(edge.newCurve);
  bool isMissing = false;
  if (!io.DoIO("curveAttachedId", identifier) || !io.DoIOEntityClass("curveAttachedClass", kernelClass, &isMissing)) {
    return false;
  }
  if (io.IsReading()) edge.newCurve = isMissing ? 0 : edge.change.entity;
  return true;
}

bool DoIOEdge(SnapshotXMLIO& io, ReplacedEdge& edge) {
  EdgeChange& change = edge.change;
  return io.DoIOEntityTagArray("edgeArray", change.edges) && DoIOEntity(io, "edge", edge.edge) &&
         DoIOEntity(io, "curve", change.entity) && DoIONewCurve(io, edge) && io.DoIO("tolerance", change.tolerance) &&
         DoIOCoordinates(io, "direction", change.direction) && io.DoIOEnum("method", change.method) &&
         io.DoIO("reversal", change.isReversed) && io.DoIO("offset", change.offset) && io.DoIO(change.transform) &&
         io.DoIOEnumOrKeep("useType", change.useType);
}

bool DoIOVertex(SnapshotXMLIO& io, VertexChange& change) {
  return DoIOEntity(io, "", change.vertex) && DoIOCoordinates(io, "replace", change.position) &&
         io.DoIO("tolerance", change.tolerance);
}

bool DoIOHelp(SnapshotXMLIO& io, HelpPoint& help) {
  return DoIOEntity(io, "", help.entity) && DoIOCoordinates(io, "help", help.point);
}

int NewCurve(const std::vector<int>& edges, int curve) {
  const auto hasCurve = [curve](int edge) { return BXUtils().EdgeGetCurve(edge) == curve; };
  return std::ranges::all_of(edges, hasCurve) ? 0 : curve;
}

}  // namespace

bool ReplaceSettings::DoIO(SnapshotXMLIO& io) {
  const auto doList = [&io](const char* name, auto& items, auto doItem) {
    return io.DoIOList(name, items, [&](auto& item) { return doItem(io, item); });
  };
  return io.DoIOEnum("mergeType", mergeType) && io.DoIOEnum("edgeUseType", edgeUseType) &&
         io.DoIO("maintainShell", maintainShell) && io.DoIO("useEdgeGeomData", usesEdgeGeometry) &&
         doList("EdgeData", edges, DoIOEdge) && doList("VertexData", vertices, DoIOVertex) &&
         doList("EdgeHelp", edgeHelps, DoIOHelp) && doList("VertexHelp", vertexHelps, DoIOHelp) &&
         io.DoIOEntityTagArray("ReblendFace", reblendFaces) && io.DoIOEntityTagArray("RechamferFace", rechamferFaces);
}

int ReplaceSettings::Compare(const ReplaceSettings& other, int) const {
  const auto key = [](const ReplaceSettings& s) {
    return std::tuple(s.mergeType, s.edgeUseType, s.maintainShell, s.usesEdgeGeometry, CountLiving(s.reblendFaces),
                      s.edges.size(), CountLiving(s.rechamferFaces));
  };
  const auto mine = key(*this), theirs = key(other);
  return mine == theirs ? 0 : mine < theirs ? -1 : 1;
}

bool ReplaceOptions::SetEdgeData(const std::vector<int>& edges, const std::vector<int>& curves,
                                 const std::vector<double>& tolerances, QOR::ReplaceEdgesUseType useType) {
  if (GetSettings().usesEdgeGeometry) return true;
  if (edges.size() != curves.size() || edges.size() != tolerances.size()) return false;
  ReplaceSettings& settings = ChangeSettings();
  settings.edgeUseType = useType;
  settings.edges.clear();
  for (std::size_t i = 0; i < edges.size(); ++i) {
    settings.edges.push_back({.edge = edges[i],
                              .change = {.entity = curves[i], .tolerance = tolerances[i]},
                              .newCurve = NewCurve({edges[i]}, curves[i])});
  }
  return true;
}

void ReplaceOptions::SetEdgeGeometryData(const std::vector<EdgeChange>& changes) {
  ReplaceSettings& settings = ChangeSettings();
  settings.usesEdgeGeometry = true;
  settings.edges.clear();
  for (const EdgeChange& change : changes) {
    settings.edges.push_back({.edge = change.edges.empty() ? 0 : change.edges.front(),
                              .change = change,
                              .newCurve = NewCurve(change.edges, change.entity)});
  }
}

void ReplaceOptions::SetUpKYMReplaceOptions(KYM_FACE_change_replace_o_s& options) const {
  const QOR::ReplaceMergeType type = GetSettings().mergeType;
  options = {.merge = type == QOR::ReplaceMergeTypeIn    ? KYM::ReplaceMerge::Into
                      : type == QOR::ReplaceMergeTypeOut ? KYM::ReplaceMerge::Out
                                                         : KYM::ReplaceMerge::No};
}

int ReplaceOptions::GetFaceReplaceMethod(int face) const {
  constexpr int kKeepsParameterSide = 1;  // as hosts say it
  const std::vector<int>& modes = GetSettings().replaceModes;
  const bool isListed = face >= 0 && face < static_cast<int>(modes.size());
  return isListed && modes[face] == kKeepsParameterSide ? KYM::ReplaceEdges::KeepParameterSide
                                                        : KYM::ReplaceEdges::Anew;
}

void ReplaceOptions::SetUpKYMFaceChangeOptions(FaceChangeOptions& options) const {
  const ReplaceSettings& settings = GetSettings();
  if (settings.usesEdgeGeometry) {
    std::vector<EdgeChange> changes;
    for (const ReplacedEdge& edge : settings.edges) changes.emplace_back(edge.change).entity = edge.newCurve;
    options.AddEdgeChangeDataArrays(changes);
  } else {
    std::vector<int> edges, curves;
    std::vector<double> tolerances;
    for (const ReplacedEdge& edge : settings.edges) {
      edges.push_back(edge.edge);
      curves.push_back(edge.newCurve);
      tolerances.push_back(edge.change.tolerance);
    }
    options.AddEdgeDataList(edges, curves, tolerances, settings.edgeUseType);
  }
  options.SetVertexData(settings.vertices);
  options.SetEdgeHelpPoints(settings.edgeHelps);
  options.SetVertexHelpPoints(settings.vertexHelps);
}

}  // namespace VOVERAD019
