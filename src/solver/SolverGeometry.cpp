// The nodes of entities and of the loops that they make up.

#include <algorithm>

#include "adaptors/kernel/BXUtils.h"
#include "adaptors/toolkit/KYMUtils.h"
#include "common/Lists.h"
#include "configure/algorithm2/ConfigureCallbackHandler.h"
#include "host/Result.h"
#include "interaction/Instance.h"
#include "interaction/Interaction.h"
#include "interaction/Reference.h"
#include "interaction/geometry/ControlPoint.h"
#include "interaction/geometry/InterpolationPoint.h"
#include "interaction/geometry/VirtualVertex.h"
#include "relations/EquivalenceClass.h"
#include "relations/Relation.h"
#include "sheetmetal/BendConstruction.h"
#include "sheetmetal/ContourFlange.h"
#include "sheetmetal/Corner.h"
#include "sheetmetal/Loop.h"
#include "sheetmetal/ProfileModelUtils.h"
#include "solver/EntityGroup.h"
#include "solver/Solver.h"
#include "solver/dimsys/DimSys.h"
#include "solver/dimsys/DimSysUtils.h"
#include "solver/geometry/DimSysUserCurveData.h"
#include "solver/geometry/LateGeometry.h"
#include "solver/geometry/SubstituteGeomProperties.h"
#include "solver/nodes/LoopEdgeNode.h"
#include "solver/nodes/LoopGeometry.h"
#include "solver/nodes/LoopNode.h"
#include "solver/nodes/Set.h"
#include "solver/sheetmetal/Connector.h"
#include "solver/sheetmetal/SolverSheetmetal.h"

namespace VOVERAD019 {
namespace {

// Where a round face is told in pieces, its rim is, too: the edges that go on where nothing but seams ends at it.
KernelTags FindRestOfRim(KernelTag edge) {
  // Anything but a circular edge that borders at least one face has no rim to follow, and gives an
  // empty list.
  BXUtils kernel;
  if (!kernel.EntityIsEdge(edge) || kernel.EdgeGetFaces(edge).empty() ||
      kernel.EntityGetGeometryClass(edge) != EntityClass::Circle) {
    return {};
  }
  KernelTags rest;
  for (const int vertex : kernel.EdgeGetVertices(edge)) {
    KernelTags others = kernel.VertexGetOrientedEdges(vertex);
    // At each end vertex the edge itself and the seams are dropped, a seam being an edge whose
    // faces all coincide with one another. With the edge, one seam and one further edge at the
    // vertex, just the further edge is left.
    std::erase_if(others,
                  [&](int other) { return other == edge || kernel.EntitiesAllCoincident(kernel.EdgeGetFaces(other)); });
    // The rim goes on only if one edge remains and lies on the same circle. Two or more remaining
    // edges mean that something else ends here, so that end adds nothing.
    if (others.size() == 1 && kernel.EntitiesAreCoincident(edge, others[0])) rest.push_back(others[0]);
  }
  return rest;
}

// Conditions at a point of the curve: relations that name the curve as well.
void AddContinuityConditions(const OwnedGeometry& point, int index, DimSysUserCurveData& data) {
  // The point's own relations are walked, and those that do not also refer to the owner of the
  // point, the curve, are passed over. Equal direction marks the index as G1, equal curvature as
  // G2.
  for (const Relation* const relation : point.GetGeometryReference()->GetRelations()) {
    if (!relation->GetReferenceHelpData(point.GetOwnerEntityReference())) continue;
    if (relation->GetRelationType() == QOR::RelationTypeEqualDirection) data.AddG1ConstrainedIndex(index);
    if (relation->GetRelationType() == QOR::RelationTypeEqualCurvature) data.AddG2ConstrainedIndex(index);
  }
}

}  // namespace

// The flags matter only when a node has to be made; a known node comes back as it is. The map can
// hold a node under an entity that is merely equivalent to the node's own, so the tag is compared
// first. A match or a vertex may share the node, while any other entity is detached and gets the
// result of that.
Geometry* Solver::GetOrMakeGeometry(const RefDefPair& pair, bool addOffsetConstruction, bool allowFreeForm) {
  const auto known = geometries_.find(pair);
  if (known == geometries_.end()) return MakeGeometry(pair, addOffsetConstruction, allowFreeForm);
  // Only vertices share a node for good.
  if (known->second->GetEntityTag() == pair.entity || BXUtils().EntityIsVertex(pair.entity)) return known->second;
  return DetachEquivalentEntity(pair.entity, known->second, nullptr);
}

// Faces, edges, vertices and the like go by their pair, always with offset construction and
// without free form. A loop gets geometry built on its loop node, and other kinds of reference
// give null.
GeometryBase* Solver::GetOrMakeGeometry(ReferenceBase* reference) {
  if (reference->IsFEVGReference()) return GetOrMakeGeometry(reference->GetRefDefPair(), true, false);
  return reference->IsLoopReference() ? GetOrMakeLoopGeometry(static_cast<Loop*>(reference->GetReferencedObject()))
                                      : nullptr;
}

// Lookup that never makes or detaches a node. A node that belongs to an equivalent entity is
// handed out only for vertices or when the caller passes anyOwner; otherwise the answer is null,
// although the pair is in the map.
Geometry* Solver::FindGeometry(const RefDefPair& pair, bool anyOwner) const {
  const auto known = geometries_.find(pair);
  if (known == geometries_.end()) return nullptr;
  const bool isOwn = known->second->GetEntityTag() == pair.entity;
  return isOwn || anyOwner || BXUtils().EntityIsVertex(pair.entity) ? known->second : nullptr;
}

// For loops anyOwner has no effect: the loop node either exists and gives its geometry, or the
// answer is null.
GeometryBase* Solver::FindGeometry(ReferenceBase* reference, bool anyOwner) const {
  if (reference->IsFEVGReference()) return FindGeometry(reference->GetRefDefPair(), anyOwner);
  if (!reference->IsLoopReference()) return nullptr;
  const LoopNode* const node = FindLoopNode(static_cast<Loop*>(reference->GetReferencedObject()));
  return node ? node->GetLoopGeometry() : nullptr;
}

// In every instance.
std::vector<Geometry*> Solver::FindGeometries(int entity) const {
  std::vector<Geometry*> found;
  // This counts on the map being sorted by entity first, with the null instance ahead of others,
  // so that the entries of one entity are neighbours. Changing the order of the keys would make
  // the walk miss instances.
  for (auto entry = geometries_.lower_bound({entity, nullptr});
       entry != geometries_.end() && entry->first.entity == entity; ++entry) {
    // Entries that were attached as equivalents carry another entity's tag and are left out.
    if (entry->second->GetEntityTag() == entity) found.push_back(entry->second);
  }
  return found;
}

// Members of an identical class stay out of the model together.
bool Solver::IsWithoutGeometry(const RefDefPair& pair) const {
  // The cheap answers come first. The equivalence class is looked up only when there are radiated
  // faces at all and the pair is not itself among them.
  if (heightLockedBcurveEntities_.contains(pair.entity)) return true;
  if (radiatedFacesWithoutConstruction_.empty()) return false;
  if (radiatedFacesWithoutConstruction_.contains(pair)) return true;
  const Reference* const reference = interaction_ ? interaction_->FindInReferenceMap(pair.entity, nullptr) : nullptr;
  EquivalenceClass* equivalenceClass = nullptr;
  // The class is searched only through its head reference, found without an instance. One listed
  // member is then enough to keep the head out as well.
  return reference && reference->IsEquivalenceClassHeadReference(&equivalenceClass) &&
         equivalenceClass->IsIdenticalClass() &&
         std::ranges::any_of(equivalenceClass->GetAllReferences(), [this](const RefDefPair& member) {
           return radiatedFacesWithoutConstruction_.contains(member);
         });
}

// Makes and registers the node of a pair that has none yet. The order counts: the node enters the
// map, then its equivalents, then it is given a purpose, a replacement shape, fixing and groups,
// and offset construction and profile constraints come last. Null means that the pair stays out of
// the model or that no geometry could be created.
Geometry* Solver::MakeGeometry(const RefDefPair& pair, bool addOffsetConstruction, bool allowFreeForm) {
  if (IsWithoutGeometry(pair)) return nullptr;
  Geometry* const geometry = CreateGeometry(pair, allowFreeForm);
  if (!geometry) return nullptr;
  const Reference* const inPart = interaction_ ? interaction_->FindInReferenceMap(pair.entity, nullptr) : nullptr;
  // Of a face that is told in pieces one counts in an edit.
  BXUtils kernel;
  // A piece counts as known only if it has a node in the same instance and coincides with this
  // entity, so the first piece to arrive is the ordinary one and later ones stand for others.
  const auto isKnownPiece = [&](int other) {
    return geometries_.contains({other, pair.instance}) && kernel.EntitiesAreCoincident(pair.entity, other);
  };
  const bool isPieceOfFace = kernel.FaceHasRedundantEdges(pair.entity) &&
                             std::ranges::any_of(kernel.FaceGetAdjacentFaceSet(pair.entity), isKnownPiece);
  const bool isPiece =
      !IsTemporarySolver() && (isPieceOfFace || std::ranges::any_of(FindRestOfRim(pair.entity), isKnownPiece));
  const bool isRoundedCorner = inPart && BaseOf(interaction_)->IsProfileOrSketchEntity(pair.entity) &&
                               VirtualVertex::FindVirtualVertexPointReferences(interaction_, pair.entity);
  // What a section shows goes as its face does, unless that is fixed: then it stays as well.
  const auto isFixed = [this](int face) { return interaction_->EntityHasRelationOfType(face, QOR::RelationTypeFixed); };
  // An entity of a section with no source entities passes this test too, since none of them is
  // fixed. A single fixed source is enough to make it false.
  const bool isShown = interaction_ && interaction_->IsASectionEntity(pair.entity) &&
                       std::ranges::none_of(interaction_->GetSourceEntities(pair.entity), isFixed);
  if (isPiece || isRoundedCorner || isShown || (inPart && inPart->IsEquivalenceClassHeadReference()))
    geometry->SetStandsForOthers();

  // Registered before the steps below, because they can ask for geometry of the same entity. A
  // lookup then finds this node instead of making a second one.
  geometries_[pair] = geometry;
  // Everything but faces is also kept in this list.
  if (!BXUtils().EntityIsFace(pair.entity)) looseGeometries_.push_back(geometry);
  // Each coincident vertex is entered under its own key with the same node, so a later request for
  // any of them ends here. The pair itself is already in the map and is skipped.
  const Pairs equivalents = GetEquivalentPairs(pair);
  for (const RefDefPair& equivalent : equivalents) {
    if (equivalent != pair) AttachEquivalentEntity(equivalent.entity, geometry);
  }

  DetermineGeometryPurpose(geometry);
  // On failure the node is still returned and stays in the map; the caller learns of the failure
  // from the solver result. The replacement, fixing, groups and constraints are all skipped.
  if (geometry->GetGeometryPurpose() == GeometryPurpose::Other && !geometry->AddToQuaSen()) {
    solverResult_ = QOR::ResultTypeGeometryNotSolvable;
    return geometry;
  }
  ReadFromReplacement(geometry);
  // Fixing one of several coincident vertices fixes the shared node. Only entities outside
  // instances are matched, as the list of entities to fix holds no instance.
  const bool isToBeFixed = std::ranges::any_of(equivalents, [this](const RefDefPair& equivalent) {
    return !equivalent.instance && entitiesToFix_.contains(equivalent.entity);
  });
  if (isToBeFixed) {
    geometry->AddToQuaSen();
    geometry->Fix(true);
  }
  // Equivalents can belong to different groups. Going through all of them merges those groups'
  // sets by way of the shared node.
  for (const RefDefPair& equivalent : equivalents) AddToGroupSet(equivalent, pair.entity, geometry);

  // Offset construction and profile constraints are added by entity alone, so a node in an
  // instance is finished here.
  if (pair.instance) return geometry;
  if (addOffsetConstruction) AddOffsetConstruction(pair.entity, nullptr);
  if (interaction_ && interaction_->IsProfileEntity(pair.entity)) AddProfileEntityConstraints(pair.entity, geometry);
  return geometry;
}

// A rolling blend between planes stands for the cylinder that it is.
Geometry* Solver::CreateGeometry(const RefDefPair& pair, bool allowFreeForm) {
  BXUtils kernel;
  std::unique_ptr<SubstituteGeomProperties> substitute;
  Vec position, axis;
  double radius = 0;
  if (interaction_ && kernel.EntityIsFace(pair.entity) &&
      interaction_->GetPlanarBlendAxis(pair.entity, &position, &axis, &radius)) {
    substitute = std::make_unique<SubstituteGeomProperties>();
    substitute->DefineSubstituteCylinder(Dir(axis), position, radius);
  }
  GeometryBase* base = nullptr;
  // An offset curve is created on top of its base, so the geometry of the base has to exist first.
  // For other entities base stays null.
  if (kernel.EntityGetGeometryClass(pair.entity) == EntityClass::OffsetCurve) {
    base = GetOrMakeOffsetCurveBaseGeometry(pair.entity, substitute);
  }
  const Xform* const x = XformOf(pair.instance);
  const bool isFaceOriented = UseFaceNormalForPlanarFace(pair.entity);
  // With a substitute the free form flag is not passed on, since the shape is already settled as a
  // cylinder.
  return substitute ? Geometry::Create(*dimSys_, pair, x, isFaceOriented, std::move(substitute), base)
                    : Geometry::Create(*dimSys_, pair, x, isFaceOriented, allowFreeForm, base);
}

// Vertices of profiles that lie on each other are one point.
Solver::Pairs Solver::GetEquivalentPairs(const RefDefPair& pair) const {
  // The result is never empty: without an interaction, for other entities, or with fewer than two
  // coincident vertices it is the pair alone. If vertices 12 and 15 coincide, asking for 12 in an
  // instance gives both, each in that instance.
  if (!interaction_ || !interaction_->EntityIsProfileOrSketchVertex(pair.entity)) return {pair};
  const std::vector<int> vertices =
      interaction_->GetProfileModelUtils().ProfileVertexGetCoincidentVertices(pair.entity);
  if (vertices.size() < 2) return {pair};
  Pairs equivalents;
  for (const int vertex : vertices) equivalents.push_back({vertex, pair.instance});
  return equivalents;
}

// The node keeps its own entity tag, and only the map gains a key. That difference is what
// GetOrMakeGeometry and FindGeometry test for.
void Solver::AttachEquivalentEntity(int entity, Geometry* geometry) {
  geometry->AddEquivalentEntity(entity);
  geometries_[{entity, geometry->GetInstance()}] = geometry;
}

// What the operation puts in the place of an entity is what the solver sees.
void Solver::ReadFromReplacement(Geometry* geometry) const {
  const int replacement = GetReplacementEntity(geometry->GetEntityTag());
  EntityClass entityClass{};
  int shape = 0;
  // With no replacement, or one whose shape has no valid class, the node keeps its own geometry. A
  // face is noted as an alternative tag and a bare surface as the geometry itself.
  if (!replacement || !Geometry::GetValidFrustrumGeomClassFromEntity(replacement, &entityClass, &shape)) return;
  if (BXUtils().EntityIsFace(replacement)) {
    geometry->SetAltFEVTag(replacement);
  } else if (BXUtils().EntityIsSurface(replacement)) {
    geometry->SetFrustumGeomTag(replacement);
  }
}

// Puts the node in the set of the member's group, where that has one. The entity is the one the
// node was made for, and can differ from the member when vertices coincide.
void Solver::AddToGroupSet(const RefDefPair& member, int entity, Geometry* geometry) {
  const auto groups = entityGroups_.find(member);
  if (groups == entityGroups_.end() || groups->second.empty()) return;
  geometry->AddToQuaSen();
  const EntityGroup& group = *groups->second.front();
  // An entity of a body, outside instances, goes straight to the body level set. Free geometry
  // outside instances tries the global set first and then the body level set, and a member in an
  // instance can only use the global set.
  const bool isInBody = !member.instance && QORBody::QORBodyOfEntity(member.entity).IsNotNull();
  Set* target = isInBody ? nullptr : group.GetGlobalSet();
  if (!target && !member.instance) target = group.GetBodyLevelSetForEnt(member.entity);  // free geometry, too
  if (!target) return;

  Set* const present = geometry->GetSet();
  // A rigid set and one that scales cannot be merged, so this is reported as a failure before
  // either is touched.
  if (present && present->IsRigid() != target->IsRigid()) {
    solverResult_ = QOR::ResultTypeFailed;
    return;
  }
  // The node joins the target before its former set is merged into it, which brings the former
  // companions along.
  if (present != target) {
    target->AddGeometry(geometry);
    if (present) UnionSets(target, present);
  }
  if (const DimSysUserCurveData* const data = geometry->GetUserCurveData()) {  // it goes with the points that hold it
    for (const auto& [index, point] : data->GetAllPointGeoms()) UnionGeometryWithSet(target, point);
  }
  // An offset curve and its base have to move together, so the base joins the same set if it
  // already has geometry.
  int base = 0;
  if (!BXUtils().EntityIsLabelledOffsetCurve(entity) || !BXUtils().OffsetCurveGetBaseEntity(entity, base)) return;
  if (GeometryBase* const curve = GetOffsetCurveBaseGeometry(base)) UnionGeometryWithSet(target, curve);
}

// Curves that are defined by points.

bool Solver::IsCurveWithPoints(const Geometry& geometry) {
  DimSysGType type{};
  return geometry.GetGType(type) && (type == DimSysGTypeSplineCurve || type == DimSysGTypeConic);
}

// Where no configure is there to ask, the references of the curve tell.
bool Solver::CollectAdditionalCurveDataForGeometry(Geometry* curve) {
  // False means only that the curve is not defined by points. A spline or conic without a
  // reference still gives true, but gets no data.
  if (!IsCurveWithPoints(*curve)) return false;
  const RefDefPair pair{curve->GetEntityTag(), nullptr};
  DimSysUserCurveData data;
  if (configureCallbackHandler_) {
    configureCallbackHandler_->CollectAdditionalCurveData(pair, data);
  } else {
    const Reference* const reference =
        interaction_ ? BaseOf(interaction_)->FindInReferenceMap(pair.entity, nullptr) : nullptr;
    if (!reference) return true;
    for (const ControlPoint* const point : reference->GetControlPoints()) {
      data.AddControlPointGeom(point->GetPointReference()->GetRefDefPair(), point->GetUIndex());
      AddContinuityConditions(*point, point->GetUIndex(), data);
    }
    for (const InterpolationPoint* const point : reference->GetInterpolationPoints()) {
      data.AddInterpolationPointGeom(point->GetPointReference()->GetRefDefPair(), point->GetIndex());
      AddContinuityConditions(*point, point->GetIndex(), data);
    }
  }
  SetUserCurveData(*curve, data);
  return true;
}

// Points that are entities get their nodes first.
void Solver::SetUserCurveData(Geometry& curve, DimSysUserCurveData& data) {
  for (const DimSysUserCurveData::Points& points : {data.GetControlPoints(), data.GetInterpolationPoints()}) {
    for (const auto& [index, pair] : points) {
      // The curve receives its data only after this loop, when the nodes of its points are
      // recorded in it. Each point joins the solver's model first, and a point that has no
      // geometry is passed over.
      Geometry* const point = GetOrMakeGeometry(pair, true, false);
      if (!point) continue;
      point->AddToQuaSen();
      data.AddReferencedPointGeom(pair, index, point);
    }
  }
  curve.SetUserCurveData(data);
}

// Loops.

LoopNode* Solver::FindLoopNode(Loop* loop) const { return FindOrNull(loopNodes_, loop); }

LoopNode* Solver::GetOrMakeLoopNode(Loop* loop) {
  if (LoopNode* const known = FindLoopNode(loop)) return known;
  // The topology is worked out once for each loop and its node is then reused. A topology that
  // fails sets the solver result and stores nothing, so the next request tries again.
  const LoopTopology topology = interaction_->GetProfileModelUtils().ComputeLoopTopology(*loop);
  if (topology.result != QOR::ResultTypeSuccess) {
    solverResult_ = topology.result;
    return nullptr;
  }
  std::vector<LoopEdgeNode*> edges;
  for (const LoopTopology::Edge& edge : topology.edges) {
    const auto geometryOf = [this](int entity) { return GetOrMakeGeometry({entity, nullptr}, true, false); };
    // An edge that lacks a start or end vertex, such as a full circle, gets a node of the edge
    // alone, with no sense, cap or constrain modes.
    if (!edge.startVertex || !edge.endVertex) {
      edges.push_back(LoopEdgeNode::Create(*dimSys_, geometryOf(edge.edge)));
      continue;
    }
    LoopEdgeNode* const node =
        LoopEdgeNode::Create(*dimSys_, geometryOf(edge.edge), geometryOf(edge.startVertex), geometryOf(edge.endVertex),
                             edge.sense, edge.isCapped ? DimSysLoopEdgeTypeCapped : DimSysLoopEdgeTypeOpen);
    if (edge.isCapped) node->SetCapType(DimSysUtils::ApiTypeToDimSysType(edge.capType));
    node->SetStartConstrainMode(DimSysUtils::ApiTypeToDimSysType(edge.startMode));
    node->SetEndConstrainMode(DimSysUtils::ApiTypeToDimSysType(edge.endMode));
    edges.push_back(node);
  }
  LoopNode* const node = LoopNode::Create(*dimSys_, edges, topology.isClosed);
  if (node) loopNodes_[loop] = node;
  return node;
}

LoopGeometry* Solver::GetOrMakeLoopGeometry(Loop* loop) {
  LoopNode* const node = GetOrMakeLoopNode(loop);
  return node ? LoopGeometry::Create(*dimSys_, node) : nullptr;
}

// Geometry that is bound while the model changes.

void Solver::RegisterLateGeometry(LateGeometry* geometry) { lateGeometries_.insert(geometry); }

// Binds a cylinder that the solver held before its face existed to the entity now created. The
// entity is matched with the inner or outer geometry of the bend to choose the cylinder of the
// connector.
void Solver::NotifyCallbackBendConstructionEntityCreated(int entity, const BendConstruction& bend) {
  const Connector* const connector = sheetmetal_->FindConnector(bend.GetConnector());
  if (!connector) return;
  const auto isEntity = [entity](const Reference* axis) { return axis && axis->GetEntityTag() == entity; };
  GeometryBase* cylinder = nullptr;
  if (isEntity(bend.GetInnerGeometry())) {
    cylinder = connector->GetInnerCylinderGeometry();
  } else if (isEntity(bend.GetOuterGeometry())) {
    cylinder = connector->GetOuterCylinderGeometry();
  }
  auto* const late = dynamic_cast<LateGeometry*>(cylinder);
  // Nothing happens if neither side matched, if the cylinder is of another kind, if it already has
  // a geometry tag, or if it refuses the entity. Only a bound cylinder is entered in the map.
  if (!late || late->GetFrustumGeomTag() || !late->SetEntityTag(entity)) return;
  geometries_[{entity, nullptr}] = late;
  looseGeometries_.push_back(late);
}

void Solver::NotifyReferenceEntitySwapped(int oldEntity, const Reference& reference) {
  const RefDefPair pair = reference.GetRefDefPair(), oldPair{oldEntity, pair.instance};
  auto* const late = dynamic_cast<LateGeometry*>(FindGeometry(oldPair, false));
  // The swap is refused if the new pair already has a node or the old entity merely shares this
  // one, so no other node loses its key.
  if (!late || FindGeometry(pair, false) || late->GetEntityTag() != oldEntity) return;
  // The map is changed only after the node has taken the new tag, which keeps key and tag in step.
  if (!late->SwapEntityTag(pair.entity)) return;
  geometries_.erase(oldPair);
  geometries_[pair] = late;
}

// What decides how a geometry is made.

// Thickness faces of sheet metal: their normals follow the material.
void Solver::BuildFaceNormalPlanarFaces() {
  if (!interaction_) return;
  const QOR::Version version = interaction_->GetInterfaceVersion();
  const auto add = [this](const std::vector<int>& faces) { faceNormalPlanarFaces_.insert(faces.begin(), faces.end()); };
  for (const QORBody& body : interaction_->GetSeenBodies(false, false, false)) {
    for (const int plate : body.FindPlatesById(version, 0)) {
      // Only plates with a cylindrical layer count, and of their border faces only the planar
      // ones.
      if (KYMUtils::AskPlateLayerGeometryClass(version, plate) != EntityClass::Cylinder) continue;
      for (const int face : KYMUtils::AskPlateBorderFaces(version, plate)) {
        if (BXUtils().FaceIsPlanar(face)) faceNormalPlanarFaces_.insert(face);
      }
    }
  }
  for (const ContourFlange* const flange : interaction_->GetContourFlanges()) {
    for (int column = 0; column < flange->GetColumnCount(); ++column) {
      add(flange->GetTopRowThicknessFaceTagsForColumn(column));
    }
  }
  // Thickness faces of contour flanges and corners are taken as they are listed, without the test
  // for planarity made above.
  for (const Corner* const corner : interaction_->GetCorners()) add(corner->GetVariationalThicknessFaces());
}

// MakeGeometry reads this list while it makes a node. Nodes that exist already are not changed
// here, so entities have to be added before their geometry is asked for.
void Solver::AddEntitiesToFix(const std::vector<int>& entities) {
  entitiesToFix_.insert(entities.begin(), entities.end());
}

// The node is made, if at all, on the way through the body star map and then looked up. The result
// can be null, also when the entity only shares the node of another one and is not a vertex.
Geometry* Solver::GetOrMakeGeometryToDrag(Reference* reference) {
  AddToBodyStarMap(reference, GeometrySubtype::Whole);
  return FindGeometry(reference->GetRefDefPair(), false);
}

}  // namespace VOVERAD019
