/*
 * Collects what edges and vertices are to do in a face change and turns it into the record that
 * the toolkit reads. The adding methods fill lists of edge changes, vertex positions and help
 * points; the first call of GetKYMOptions copies them into parallel arrays and points the record
 * at those. The record refers to memory of this object, which therefore has to outlive its use.
 * Kernel entities made on the way are cleared up by the destructors: transforms with the record,
 * circles when no edge has taken them.
 */
#include "modelling/FaceChangeOptions.h"

#include <algorithm>

#include "adaptors/kernel/AlternateEntities.h"
#include "adaptors/kernel/AnswerScope.h"
#include "adaptors/kernel/BXUtils.h"
#include "adaptors/kernel/KernelRecords.h"
#include "adaptors/toolkit/ToolkitResults.h"
#include "host/StaticData.h"
#include "update/solved/GeometryChangeForUpdate.h"

namespace VOVERAD019 {
namespace {

int Alternate(int entity) {
  return QOR::StaticData::GetGetAlternateBodyCallback() ? GetAlternateOrSelf(entity) : entity;
}

// Both enumerations of the toolkit run on from their first values.
int ToKYM(QOR::EdgeChangeMethodType method) {
  // The value 0 gives TakeEntity and last gives Projected; anything outside falls back to
  // TakeEntity.
  const int last = KYM::EdgeMethod::Projected - KYM::EdgeMethod::TakeEntity;
  return KYM::EdgeMethod::TakeEntity + (method >= 0 && method <= last ? method : 0);
}
int ToKYM(QOR::ReplaceEdgesUseType type) {
  const bool isKnown = type >= QOR::ReplaceEdgesUseTypeAttempt && type <= QOR::ReplaceEdgesUseTypeExisting;
  return KYM::EdgeUse::Try + (isKnown ? type - QOR::ReplaceEdgesUseTypeAttempt : 0);
}

BX_VECTOR_s ToKernel(const Vec& v) { return {{v.x, v.y, v.z}}; }

// The edge's circle with another radius, in the edge's partition.
int MakeCircle(BXUtils& kernel, int edge, double radiusChange) {
  GeometryDefinition circle;
  kernel.EntityGetGeometryDefinition(edge, circle);
  const CurrentPartitionSwitch partition(kernel.EntityGetPartition(edge));
  // The radius is a change, not a new value: a circle of 4 with 1.5 becomes one of 5.5. The
  // partition switch above has to be in force by now.
  return kernel.CircleCreate(circle.position, circle.axis, circle.radius + radiusChange, &circle.refDirection);
}

}  // namespace

// The options hold bare pointers into these vectors, so the Set methods may run only after the
// last entry has been added; a growing vector would move its data away.
struct FaceChangeOptions::ToolkitRecord {
  // The lists are those of the options, place by place.
  std::vector<BX_ENTITY_array_s> edges;
  std::vector<int> methods, entities, transforms, uses, vertices, helpedEdges, helpedVertices;
  std::vector<BX_VECTOR_s> directions, positions, edgeHelps, vertexHelps;
  std::vector<BX_LOGICAL_t> reversals;
  std::vector<double> offsets, tolerances, vertexTolerances;
  KYM_FACE_change_o_s options;

  ~ToolkitRecord() {
    AnswerScope::TidyUp([this] {
      BXUtils kernel;
      for (const int transform : transforms) {
        if (transform) kernel.EntityDelete(transform);
      }
    });
  }

  // Adds one entry to each of the nine edge lists, so that one index means the same change in all
  // of them. The edges are not copied: the entry points into the change, which must outlive the
  // record.
  void Add(EdgeChange& change) {
    BXUtils kernel;
    const KernelMatrix matrix = change.transform.ToKernelTransform();
    edges.push_back({change.edges.data(), static_cast<int>(change.edges.size())});
    methods.push_back(ToKYM(change.method));
    directions.push_back(ToKernel(change.direction));
    entities.push_back(change.entity);
    reversals.push_back(change.isReversed);
    offsets.push_back(change.offset);
    transforms.push_back(BXUtils::MatrixIsIdentity(matrix) ? 0 : kernel.TransfCreateFromMatrix(matrix));
    tolerances.push_back(change.tolerance);
    uses.push_back(ToKYM(change.useType));
  }

  void SetEdges() {
    options.edgeChangeCount = static_cast<int>(edges.size());
    options.edges = edges.data();
    options.methods = methods.data();
    options.directions = directions.data();
    options.entities = entities.data();
    options.reversals = reversals.data();
    options.offsets = offsets.data();
    options.transforms = transforms.data();
    options.tolerances = tolerances.data();
    options.uses = uses.data();
  }

  void SetVertices() {
    options.vertexCount = static_cast<int>(vertices.size());
    options.vertices = vertices.data();
    options.positions = positions.data();
    options.vertexTolerances = vertexTolerances.data();
  }

  void SetHelps() {
    options.edgeHelpCount = static_cast<int>(helpedEdges.size());
    options.helpedEdges = helpedEdges.data();
    options.edgeHelps = edgeHelps.data();
    options.vertexHelpCount = static_cast<int>(helpedVertices.size());
    options.helpedVertices = helpedVertices.data();
    options.vertexHelps = vertexHelps.data();
  }
};

// Defined here, as is the destructor, because ToolkitRecord is incomplete in the header and the
// unique_ptr needs the whole type.
FaceChangeOptions::FaceChangeOptions() = default;
FaceChangeOptions::~FaceChangeOptions() {
  AnswerScope::TidyUp([this] {
    BXUtils kernel;
    for (const int curve : madeCurves_) {
      // A curve that an edge has taken is in use by then and must stay; one may also be gone
      // already.
      if (kernel.EntityIsValid(curve) && kernel.CurveGetEdges(curve).empty()) kernel.EntityDelete(curve);
    }
  });
}

void FaceChangeOptions::AddEdge(int edge, EdgeChange change) {
  edge = Alternate(edge);
  // A second change of the edge is dropped. A circle made for it by AddEdgeChange stays in
  // madeCurves_ and goes with this object.
  if (!changedEdges_.insert(edge).second) return;
  change.edges = {edge};
  change.useType = QOR::ReplaceEdgesUseTypeYes;
  edges_.push_back(std::move(change));
}

void FaceChangeOptions::AddEdgeChange(int edge, const GeometryChangeForUpdate& change, double tolerance) {
  BXUtils kernel;
  const int kind = change.GetChange();
  EdgeChange edgeChange{.tolerance = tolerance};
  // The kinds are bits and can be set together: an edge can get a circle of another radius and
  // have it moved.
  if (kind & GeometryChangeForUpdate::RadiusChanged) {
    edgeChange.entity = MakeCircle(kernel, Alternate(edge), change.GetRadius());
    madeCurves_.push_back(edgeChange.entity);
  } else {
    edgeChange.entity = kernel.EntityGetGeometry(Alternate(edge));
  }
  if (kind & GeometryChangeForUpdate::Moved) edgeChange.transform = Xform(change.GetTransform());
  AddEdge(edge, edgeChange);
}

void FaceChangeOptions::AddEdgeData(int edge, int curve, bool isReversed, double offset, int transform,
                                    double tolerance) {
  EdgeChange change{.entity = curve, .isReversed = isReversed, .offset = offset, .tolerance = tolerance};
  KernelMatrix matrix;
  if (transform && BXUtils().TransfGetMatrix(transform, matrix)) change.transform = Xform(matrix);
  AddEdge(edge, change);
}

void FaceChangeOptions::AddVertexData(int vertex, const Vec& position, double tolerance) {
  vertex = Alternate(vertex);
  if (changedVertices_.insert(vertex).second) vertices_.push_back({vertex, position, tolerance});
}

// The edges are neither switched to alternates nor noted as changed, so they do not hold back a
// later AddEdge.
void FaceChangeOptions::AddEdgeChangeRecord(const EdgeChange& change) { edges_.push_back(change); }

void FaceChangeOptions::Merge(const FaceChangeOptions& other) {
  const auto isChanged = [this](int edge) { return changedEdges_.contains(edge); };
  for (const EdgeChange& change : other.edges_) {
    // One edge that has a change already rules out the whole record: with 4 changed, a change of 3
    // and 4 is dropped for 3 as well.
    if (std::ranges::none_of(change.edges, isChanged)) edges_.push_back(change);
  }
  for (const VertexChange& change : other.vertices_) {
    if (!HasVertexData(change.vertex)) vertices_.push_back(change);
  }
  edgeHelps_.insert(edgeHelps_.end(), other.edgeHelps_.begin(), other.edgeHelps_.end());
  vertexHelps_.insert(vertexHelps_.end(), other.vertexHelps_.begin(), other.vertexHelps_.end());
  // Joined only after the loops, so that several changes of one edge within the other options do
  // not shut each other out.
  changedEdges_.insert(other.changedEdges_.begin(), other.changedEdges_.end());
  changedVertices_.insert(other.changedVertices_.begin(), other.changedVertices_.end());
}

void FaceChangeOptions::AddEdgeDataList(const std::vector<int>& edges, const std::vector<int>& entities,
                                        const std::vector<double>& tolerances, QOR::ReplaceEdgesUseType useType) {
  std::vector<EdgeChange> changes;
  // The three lists go together by index; entities and tolerances need at least as many entries as
  // edges.
  for (std::size_t i = 0; i < edges.size(); ++i) {
    changes.push_back({.edges = {edges[i]}, .entity = entities[i], .tolerance = tolerances[i], .useType = useType});
  }
  AddEdgeChangeDataArrays(changes);
}

void FaceChangeOptions::AddEdgeChangeDataArrays(const std::vector<EdgeChange>& changes) {
  for (const EdgeChange& change : changes) {
    // The stored copy is altered, not the caller's change. Unlike AddEdge, this lets several
    // changes name the same edge.
    for (int& edge : edges_.emplace_back(change).edges) changedEdges_.insert(edge = Alternate(edge));
  }
}

void FaceChangeOptions::SetVertexData(const std::vector<VertexChange>& changes) {
  for (const VertexChange& change : changes) {
    vertices_.push_back({Alternate(change.vertex), change.position, change.tolerance});
    changedVertices_.insert(vertices_.back().vertex);
  }
}

void FaceChangeOptions::SetEdgeHelpPoints(const std::vector<HelpPoint>& points) {
  for (const HelpPoint& help : points) edgeHelps_.push_back({Alternate(help.entity), help.point});
}

void FaceChangeOptions::SetVertexHelpPoints(const std::vector<HelpPoint>& points) {
  for (const HelpPoint& help : points) vertexHelps_.push_back({Alternate(help.entity), help.point});
}

const KYM_FACE_change_o_s& FaceChangeOptions::GetKYMOptions() {
  if (record_) return record_->options;
  record_ = std::make_unique<ToolkitRecord>();
  for (EdgeChange& change : edges_) record_->Add(change);
  for (const VertexChange& change : vertices_) {
    record_->vertices.push_back(change.vertex);
    record_->positions.push_back(ToKernel(change.position));
    record_->vertexTolerances.push_back(change.tolerance);
  }
  for (const HelpPoint& help : edgeHelps_) {
    record_->helpedEdges.push_back(help.entity);
    record_->edgeHelps.push_back(ToKernel(help.point));
  }
  for (const HelpPoint& help : vertexHelps_) {
    record_->helpedVertices.push_back(help.entity);
    record_->vertexHelps.push_back(ToKernel(help.point));
  }
  // All lists are complete here, so their data stays where it is.
  record_->SetEdges();
  record_->SetVertices();
  record_->SetHelps();
  return record_->options;
}

}  // namespace VOVERAD019
