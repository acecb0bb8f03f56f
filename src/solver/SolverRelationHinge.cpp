#include <algorithm>
#include <cmath>
#include <numbers>
#include <optional>

#include "adaptors/kernel/BXUtils.h"
#include "adaptors/kernel/KernelRecords.h"
#include "adaptors/toolkit/KYMUtils.h"
#include "geometry/GeometryUtils.h"
#include "geometry/Tolerances.h"
#include "interaction/Instance.h"
#include "interaction/InteractionBase.h"
#include "interaction/Reference.h"
#include "interaction/geometry/VirtualVertexFoundation.h"
#include "modelling/operations/OperationsManager.h"
#include "relations/Relation.h"
#include "solver/SolverRelation.h"
#include "solver/geometry/Geometry.h"

namespace VOVERAD019 {
namespace {

EntityClass ReadHinged(int face, const Xform* placement, GeometryDefinition& shape) {
  BXUtils kernel;
  return kernel.EntityIsFace(face) ? kernel.EntityGetGeometryDefinition(face, shape, placement) : EntityClass::None;
}

bool HasHingedDirection(const ReferenceBase& face, GeometryDefinition& shape) {
  const EntityClass kind = ReadHinged(face.GetEntityTag(), XformOf(face.GetInstance()), shape);
  return kind == EntityClass::Plane || kind == EntityClass::Cylinder || kind == EntityClass::Cone;
}

// How the straight edges of two faces run, and the others from end to end; and their corners.
struct HingedOutline {
  std::vector<Dir> edges, chords;
  std::vector<Vec> corners;

  void Add(const ReferenceBase& face) {
    BXUtils kernel;
    const Xform* const placement = XformOf(face.GetInstance());
    for (const int edge : kernel.FaceGetEdges(face.GetEntityTag())) {
      GeometryDefinition shape;
      if (kernel.EntityGetGeometryDefinition(edge, shape, placement) == EntityClass::Line) {
        edges.push_back(shape.axis);
      } else if (const std::vector<Vec> ends = kernel.EdgeGetVertexPositions(edge); ends.size() == 2) {
        const Dir chord(ends[1] - ends[0]);
        chords.push_back(placement ? *placement * chord : chord);
      }
    }
    for (const int vertex : kernel.FaceGetVertices(face.GetEntityTag())) {
      GeometryDefinition shape;
      if (kernel.EntityGetGeometryDefinition(vertex, shape, placement) == EntityClass::Point) {
        corners.push_back(shape.position);
      }
    }
  }
  double WidthAlong(const Dir& way) const {
    const auto [low, high] =
        std::ranges::minmax(corners, {}, [&](const Vec& corner) { return DotProduct(corner, way); });
    return DotProduct(high, way) - DotProduct(low, way);
  }
};

// The bend of a hem between the plates of two faces: the second one opens about this way from the first. Nothing for
// other faces.
std::optional<Dir> FindHemBetween(QOR::Version version, int first, int second) {
  int joint = 0, inner = 0, outer = 0;
  std::vector<int> contactEdges;
  BXUtils kernel;
  if (!KYMUtils::IsLayerFace(version, first) || !KYMUtils::IsLayerFace(version, second) ||
      !KYMUtils::FindJointBetweenPlates(version, KYMUtils::AskFacePlate(version, first),
                                        KYMUtils::AskFacePlate(version, second), &joint) ||
      !KYMUtils::IsJointParallel(version, joint)) {
    return {};
  }
  KYMUtils::AskJointBendFaces(version, joint, inner, outer, contactEdges);
  GeometryDefinition bend, from, to;
  if (!inner || kernel.EntityGetGeometryDefinition(inner, bend) != EntityClass::Cylinder) return {};
  kernel.EntityGetGeometryDefinition(first, from);
  kernel.EntityGetGeometryDefinition(second, to);
  const Vec across = to.axis * DotProduct(to.position - from.position, to.axis);
  Vec along;  // from the bend into the plate
  for (const int vertex : kernel.FaceGetVertices(second)) along += kernel.VertexGetPosition(vertex) - bend.position;
  return DotProduct(CrossProduct(along, across), bend.axis) > 0 ? bend.axis : -bend.axis;
}

}  // namespace

// An angle can open between faces or axes of one direction about any line across it, and to either side. They turn as
// if cut from a plate: about the edges along which they are narrowest. Where a hem joins them, they open about its
// bend.
GeometryBase* SolverRelation::MakeHinge(const std::vector<GeometryBase*>& geometries, double angle) {
  if (solver_.IsTemporarySolver() || relation_.GetNumReferences() < 2) return nullptr;
  const ReferenceBase *first = relation_.GetReference(0), *second = relation_.GetReference(1);
  GeometryDefinition hinge, other;
  const bool areParallel = HasHingedDirection(*first, hinge) && HasHingedDirection(*second, other) &&
                           AreDirsParallel(hinge.axis, other.axis);
  if (!areParallel || !IsAngleToChange(hinge.axis, other.axis, angle)) return nullptr;

  const auto makeLine = [&](const Dir& way) {
    hinge.axis = way;
    GeometryBase* const line = solver_.MakeConstructionGeometryFromDefinition(nullptr, EntityClass::Line, hinge, true);
    line->Fix(true);
    return line;
  };
  Dir normals[2];
  if (first->GetInstance() == second->GetInstance() && geometries[0]->GetNormal(normals[0], true) &&
      geometries[1]->GetNormal(normals[1], true)) {
    const QOR::Version version = BaseOf(relation_.GetInteraction())->GetInterfaceVersion();
    const Xform* const placement = XformOf(first->GetInstance());
    if (std::optional<Dir> hem = FindHemBetween(version, first->GetEntityTag(), second->GetEntityTag())) {
      if (placement) hem = *placement * *hem;
      return makeLine(DotProduct(normals[0], normals[1]) > 0 ? *hem : -*hem);
    }
  }

  const bool isSwapped = first->GetEntityTag() > second->GetEntityTag();
  if (isSwapped) std::swap(first, second);
  HingedOutline outline;
  outline.Add(*first);
  outline.Add(*second);
  outline.edges.insert(outline.edges.end(), outline.chords.begin(), outline.chords.end());
  std::erase_if(outline.edges, [&](const Dir& edge) { return !AreDirsPerpendicular(edge, hinge.axis); });
  const auto narrowest =
      std::ranges::min_element(outline.edges, IsLessLinear, [&](const Dir& edge) { return outline.WidthAlong(edge); });
  if (narrowest == outline.edges.end()) return nullptr;
  return makeLine(isSwapped ? -*narrowest : *narrowest);
}

// Faces of a part that meet, be it only where their corner is rounded, turn about the line in which they do: it is the
// same on the way back.
void SolverRelation::TurnAboutCommonLine(const std::vector<GeometryBase*>& geometries, double angle) {
  if (solver_.IsTemporarySolver() || relation_.GetNumReferences() < 2) return;
  const RefDefPair first = relation_.GetReference(0)->GetRefDefPair(),
                   second = relation_.GetReference(1)->GetRefDefPair();
  GeometryDefinition plane, other;
  Vec position;
  Dir direction;
  const bool meet = first.instance == second.instance &&
                    ReadHinged(first.entity, nullptr, plane) == EntityClass::Plane &&
                    ReadHinged(second.entity, nullptr, other) == EntityClass::Plane &&
                    IntersectPlanes(plane.position, plane.axis, other.position, other.axis, &position, &direction) &&
                    IsAngleToChange(plane.axis, other.axis, angle) &&
                    VirtualVertexFoundation::s_doAllReachLine(relation_.GetInteraction(), nullptr,
                                                              {first.entity, second.entity}, position, direction);
  if (!meet) return;
  for (GeometryBase* const end : {geometries[0], geometries[1]}) {
    if (auto* const face = dynamic_cast<Geometry*>(end)) face->TurnAbout(position, direction);
  }
}

// Whether they are to stand otherwise than they do.
bool SolverRelation::IsAngleToChange(const Dir& first, const Dir& second, double angle) const {
  const double wanted = std::abs(std::remainder(angle, std::numbers::pi));
  return !IsEqualAngular(wanted, AbsoluteMinRadAngleBetweenDirs(first, second)) ||
         BaseOf(relation_.GetInteraction())->GetOperationsManager()->GetRelationsToChange().contains(&relation_);
}

}  // namespace VOVERAD019
