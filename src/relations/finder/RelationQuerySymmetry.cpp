/*
 * Decides whether two entities are mirror images, first by geometry and then by topology.
 * AreSymmetric compares spline curves by their definitions, conics by a mirrored copy, and leaves
 * other kinds to a bond in the small model. Only a geometric yes leads on to the topology, where
 * MirrorImages judges faces and edges. Vertices are judged by the edges that meet there, and those
 * go through the whole query again.
 */
#include <algorithm>

#include "adaptors/kernel/BXUtils.h"
#include "features/ModelDataCache.h"
#include "geometry/BcurveDef.h"
#include "geometry/ConicDef.h"
#include "host/Enums.h"
#include "interaction/InteractionBase.h"
#include "relations/finder/MirrorImages.h"
#include "relations/finder/RelationQuery.h"
#include "solver/geometry/GeometryData.h"

namespace VOVERAD019 {
namespace {

bool IsEmpty(const GeometryData& data) { return data.GetRefDefPair() == RefDefPair(); }

bool IsTopology(EntityClass entityClass) {
  return entityClass == EntityClass::Face || entityClass == EntityClass::Edge || entityClass == EntityClass::Vertex;
}

// The image may run the other way.
bool AreConicsSymmetric(const GeometryData& first, const GeometryData& second, const GeometryData& plane) {
  const GeometryData image = first.Mirror(plane);
  const ConicDef& conic = *image.GetConicDef();
  // Points a, b, c of the image are also tried as c, b, a, with the same rho. Both arguments must
  // be conics, because their definitions are dereferenced; AreSymmetric sees to that.
  const ConicDef reversed({conic.GetPoints().rbegin(), conic.GetPoints().rend()}, conic.GetRho());
  return conic.IsEqual(*second.GetConicDef()) || reversed.IsEqual(*second.GetConicDef());
}

}  // namespace

RelationQuery::Answer RelationQuery::DoSymmetricIsSatisfiedQuery(const GeometryData& first, const GeometryData& second,
                                                                 const GeometryData& plane, bool geometricOnly,
                                                                 bool* geometricPassed) {
  // Cleared before anything can return, so the caller reads a definite value even when the
  // question is undecided.
  if (geometricPassed) *geometricPassed = false;
  if (IsEmpty(first) || IsEmpty(second) || IsEmpty(plane)) return {};
  const Answer passed = AreSymmetric(first, second, plane);
  // This holds for false and for no value alike, and both are handed on as they are.
  if (passed != true) return passed;
  if (geometricPassed) *geometricPassed = true;
  return geometricOnly ? true : DoSymmetricTopologyTests(first, second, plane);
}

RelationQuery::Answer RelationQuery::DoSymmetricIsSatisfiedQuery(const RefDefPair& first, const RefDefPair& second,
                                                                 const RefDefPair& plane, bool* geometricPassed) {
  return DoSymmetricIsSatisfiedQuery(GeometryData(first), GeometryData(second), GeometryData(plane), false,
                                     geometricPassed);
}

// Geometry.

RelationQuery::Answer RelationQuery::AreSymmetric(const GeometryData& first, const GeometryData& second,
                                                  const GeometryData& plane) {
  const DimSysGType kind = first.GetEffectiveKind();
  // Different kinds give no value rather than false. The check of the plane also keeps the
  // mirror's place in the small model to one kind.
  if (kind != second.GetEffectiveKind() || plane.GetEffectiveKind() != DimSysGTypePlane) return {};
  if (kind == DimSysGTypeSplineCurve) return AreBcurvesSymmetric(first, second, plane);
  if (kind == DimSysGTypeConic) return AreConicsSymmetric(first, second, plane);
  return DoSolverSymmetricTest(first, second, plane);
}

RelationQuery::Answer RelationQuery::AreBcurvesSymmetric(const GeometryData& first, const GeometryData& second,
                                                         const GeometryData& plane) {
  const BcurveDef* const a = first.GetBcurveDef();
  const BcurveDef* const b = second.GetBcurveDef();
  if (!a || !b || !a->IsValid() || !b->IsValid()) return {};
  // A reflection moves the control points but leaves degree, knots and weights alone, so a
  // difference in these settles it without asking the library.
  if (a->degree != b->degree || a->form != b->form || a->knotType != b->knotType || a->isPeriodic != b->isPeriodic ||
      a->isClosed != b->isClosed || a->isRational != b->isRational || !AreParameterListsEqual(a->knots, b->knots) ||
      !AreParameterListsEqual(a->weights, b->weights))
    return false;
  // Control points are compared in order, one question each, up to the first that fails. Lists of
  // different length are unequal, and a point left undecided counts as not symmetric.
  return std::ranges::equal(a->controlPoints, b->controlPoints, [&](const Vec& point, const Vec& image) {
    return DoSolverSymmetricTest(GeometryData::CreatePoint(point), GeometryData::CreatePoint(image), plane) == true;
  });
}

RelationQuery::Answer RelationQuery::DoSolverSymmetricTest(const GeometryData& first, const GeometryData& second,
                                                           const GeometryData& plane) {
  // All three must be in place before the bond is fetched. For the same two kinds it is the same
  // bond again, now judging the new values.
  GeometryBase* const a = PutInPlace(first, Place::First);
  GeometryBase* const b = PutInPlace(second, Place::Second);
  GeometryBase* const mirror = PutInPlace(plane, Place::SymmetryPlane);
  if (!a || !b || !mirror) return {};
  return IsSatisfied(GetOrMakeBond(DimSysDTypeSymmetric, {a, b, mirror}));
}

// Topology.

RelationQuery::Answer RelationQuery::DoSymmetricTopologyTests(const GeometryData& first, const GeometryData& second,
                                                              const GeometryData& plane) {
  BXUtils kernel;
  const EntityClass firstClass = kernel.EntityGetClass(first.GetRefDefPair().entity);
  const EntityClass secondClass = kernel.EntityGetClass(second.GetRefDefPair().entity);
  // Where neither is a face, edge or vertex there is no topology to compare, and the geometric yes
  // stands.
  if (!IsTopology(firstClass) && !IsTopology(secondClass)) return true;
  // A face against an entity of another class fails here, even though their geometry matched.
  if (firstClass != secondClass) return false;
  if (firstClass == EntityClass::Face) return MirrorImages(plane).AreFaces(first, second);
  if (firstClass == EntityClass::Edge) return MirrorImages(plane).AreEdges(first, second);
  // Two vertices are left at this point. They count only if both belong to a profile or sketch.
  return BaseOf(interaction_)->IsProfileOrSketchEntity(first.GetRefDefPair().entity) &&
         BaseOf(interaction_)->IsProfileOrSketchEntity(second.GetRefDefPair().entity) &&
         DoSymmetricVertexTests(first, second, plane);
}

// Vertices are symmetric through an edge that joins them, or through edges of theirs that are.
bool RelationQuery::DoSymmetricVertexTests(const GeometryData& first, const GeometryData& second,
                                           const GeometryData& plane) {
  BXUtils kernel;
  const RefDefPair& a = first.GetRefDefPair();
  const RefDefPair& b = second.GetRefDefPair();
  const KernelTags firstEdges = kernel.VertexGetOrientedEdges(a.entity);
  const KernelTags secondEdges = kernel.VertexGetOrientedEdges(b.entity);
  bool doMeet = false;
  // A common edge takes precedence. A straight line between two mirror points is its own image,
  // and a circle is accepted likewise. If they share only edges of other curves the answer is
  // false, and the remaining edges are not tried.
  for (const int edge : firstEdges) {
    if (!std::ranges::count(secondEdges, edge)) continue;
    const EntityClass curve = kernel.EntityGetGeometryClass(edge);
    if (curve == EntityClass::Line || curve == EntityClass::Circle) return true;
    doMeet = true;
  }
  if (doMeet) return false;

  const auto areSymmetric = [&](int firstEdge, int secondEdge) {
    // Each edge takes the instance of its own vertex, so that both lie where the vertices do. As
    // edges they are passed to MirrorImages by DoSymmetricTopologyTests, which does not lead back
    // to this vertex test.
    const GeometryData from({firstEdge, a.instance}), to({secondEdge, b.instance});
    return from.GetType() != QOR::GeometricFindGeometryTypeOffsetCurve &&
           to.GetType() != QOR::GeometricFindGeometryTypeOffsetCurve &&
           DoSymmetricIsSatisfiedQuery(from, to, plane) == true;
  };
  // Each edge of the first vertex is tried with each of the second, at most six pairs for three
  // and two edges, until one pair fits.
  const bool isFound = std::ranges::any_of(firstEdges, [&](int firstEdge) {
    return std::ranges::any_of(secondEdges, [&](int secondEdge) { return areSymmetric(firstEdge, secondEdge); });
  });
  const auto isChamfer = [this](int edge) { return BaseOf(interaction_)->Model()->EntityIsChamfer(edge); };
  // One chamfer at either vertex is enough to refuse, even when a symmetric pair was found.
  return isFound && std::ranges::none_of(firstEdges, isChamfer) && std::ranges::none_of(secondEdges, isChamfer);
}

}  // namespace VOVERAD019
