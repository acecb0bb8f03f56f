/*
 * Tells what an entity is, by mapping the kernel's class numbers to EntityClass and back and by
 * answering yes-or-no questions built on that. EntityAskKernelClass gives the kernel's own class,
 * while EntityGetClass also looks for attributes that mark a circle as an ellipse or a B-curve as
 * a conic or an offset curve. EntityGetGeometry leads from topology to the geometry behind it, so
 * EntityGetGeometryClass takes a face or an edge as well as a geometry. Two tables fixed at
 * compile time do the mapping.
 */
#include <algorithm>
#include <array>

#include "adaptors/kernel/AttdefCache.h"
#include "adaptors/kernel/BXUtils.h"
#include "adaptors/kernel/KernelAsk.h"
#include "adaptors/kernel/QORBody.h"

namespace VOVERAD019 {

namespace {

// The kernel's class for each EntityClass up to Polyline.
constexpr int kKernelClasses[] = {
    BX_CLASS_null,
    BX_CLASS_appitem,
    1000,
    502,
    503,
    504,
    505,
    BX_CLASS_mark,
    BX_CLASS_pmark,
    BX_CLASS_partition,
    509,
    510,
    511,
    512,
    513,
    514,
    515,
    516,
    517,
    518,
    519,
    520,
    521,
    522,
    BX_CLASS_attrib,
    BX_CLASS_attdef,
    BX_CLASS_group,
    BX_CLASS_transf,
    BX_CLASS_ki_list,
    BX_CLASS_topol,
    BX_CLASS_part,
    BX_CLASS_assembly,
    BX_CLASS_body,
    BX_CLASS_instance,
    BX_CLASS_region,
    BX_CLASS_shell,
    BX_CLASS_face,
    BX_CLASS_loop,
    BX_CLASS_edge,
    BX_CLASS_fin,
    BX_CLASS_vertex,
    BX_CLASS_geom,
    BX_CLASS_surf,
    BX_CLASS_plane,
    BX_CLASS_cyl,
    BX_CLASS_cone,
    BX_CLASS_sphere,
    BX_CLASS_torus,
    BX_CLASS_bsurf,
    BX_CLASS_offset,
    BX_CLASS_fsurf,
    BX_CLASS_swept,
    BX_CLASS_spun,
    BX_CLASS_blendsf,
    BX_CLASS_curve,
    BX_CLASS_line,
    BX_CLASS_circle,
    BX_CLASS_ellipse,
    BX_CLASS_bcurve,
    BX_CLASS_icurve,
    BX_CLASS_fcurve,
    BX_CLASS_spcurve,
    BX_CLASS_trcurve,
    BX_CLASS_cpcurve,
    BX_CLASS_point,
    2005,
    523,
    524,
    BX_CLASS_mtopol,
    BX_CLASS_mfacet,
    BX_CLASS_mfin,
    BX_CLASS_mvertex,
    BX_CLASS_mesh,
    BX_CLASS_pline,
};
constexpr int kClassCount = std::size(kKernelClasses);
// The position in the table is the EntityClass value, so a new class needs its entry at its own
// place. This catches a missing or surplus entry, but not two that are swapped.
static_assert(kClassCount == static_cast<int>(EntityClass::Polyline) + 1);

// The same, by the kernel's class. Only the classes of meshes are higher.
constexpr auto kByKernelClass = [] {
  std::array<EntityClass, 8000> classes{};
  for (int i = 0; i < kClassCount; ++i) {
    // Inverts the table: entry 6 is 505, so classes[505] becomes the EntityClass of value 6.
    // Numbers of 8000 and more do not fit and are left to a search; slots that no entry fills stay
    // at value 0.
    if (kKernelClasses[i] < std::ssize(classes)) classes[kKernelClasses[i]] = static_cast<EntityClass>(i);
  }
  return classes;
}();

bool IsMeshCategory(KernelTag topol) {
  // The call's error is ignored; a category that was not written stays Classic and means no mesh.
  int category = BX::GeomCategory::Classic;
  BX_TOPOL_categorise_geom(topol, nullptr, &category, nullptr);
  return category == BX::GeomCategory::Mesh;
}

}  // namespace

EntityClass BXUtils::KernelClassToEntityClass(int kernelClass) {
  if (kernelClass >= 0 && kernelClass < std::ssize(kByKernelClass)) return kByKernelClass[kernelClass];
  // Reached by the mesh classes beyond the array, and by negative or unknown large numbers, which
  // end as value 0.
  const auto found = std::ranges::find(kKernelClasses, kernelClass);
  return static_cast<EntityClass>(found == std::end(kKernelClasses) ? 0 : found - kKernelClasses);
}

int BXUtils::EntityClassToKernelClass(EntityClass entityClass) {
  const int index = static_cast<int>(entityClass);
  // A class past Polyline has no entry and gives BX_CLASS_null.
  return index >= 0 && index < kClassCount ? kKernelClasses[index] : BX_CLASS_null;
}

int BXUtils::EntityAskKernelClass(KernelTag entity) { return AskInt(BX_ENTITY_ask_class, entity, BX_CLASS_null); }

// Attributes take precedence over the kernel's class, so a B-curve with conic data is reported as
// Conic and no longer as Bcurve. Callers who want every B-curve must compare the kernel's class
// instead. Conic data is looked for first and wins if both kinds are there.
EntityClass BXUtils::EntityGetClass(KernelTag entity) {
  const int kernelClass = EntityAskKernelClass(entity);
  if (kernelClass == BX_CLASS_circle && GetAttdefCache().GetEllipseDataAttrib(entity)) return EntityClass::Ellipse;
  if (kernelClass == BX_CLASS_bcurve) {
    if (GetAttdefCache().GetConicDataAttrib(entity)) return EntityClass::Conic;
    if (GetAttdefCache().GetOffsetCurveDataAttrib(entity)) return EntityClass::OffsetCurve;
  }
  return KernelClassToEntityClass(kernelClass);
}

EntityClass BXUtils::EntityGetGeometryClass(KernelTag entity) {
  const KernelTag geometry = EntityGetGeometry(entity);
  return geometry ? EntityGetClass(geometry) : EntityClass::None;
}

KernelTag BXUtils::EntityGetGeometry(KernelTag entity) {
  // Topology is tried first and gives the geometry behind it; a geometry answers with itself, and
  // anything else with 0.
  if (const KernelTag behind = TopolGetGeometry(entity)) return behind;
  return EntityIsGeometry(entity) ? entity : 0;
}

int BXUtils::EntityGetGeometryKernelClass(KernelTag entity) { return EntityAskKernelClass(EntityGetGeometry(entity)); }

bool BXUtils::EntityIsClass(KernelTag entity, EntityClass entityClass) { return EntityGetClass(entity) == entityClass; }

bool BXUtils::EntityIsBody(KernelTag entity) { return EntityAskKernelClass(entity) == BX_CLASS_body; }

bool BXUtils::EntityIsFace(KernelTag entity) { return EntityAskKernelClass(entity) == BX_CLASS_face; }

bool BXUtils::EntityIsEdge(KernelTag entity) { return EntityAskKernelClass(entity) == BX_CLASS_edge; }

bool BXUtils::EntityIsVertex(KernelTag entity) { return EntityAskKernelClass(entity) == BX_CLASS_vertex; }

bool BXUtils::EntityIsFaceEdgeOrVertex(KernelTag entity) {
  const EntityClass entityClass = EntityGetClass(entity);
  return entityClass == EntityClass::Face || entityClass == EntityClass::Edge || entityClass == EntityClass::Vertex;
}

bool BXUtils::EntityIsBodyType5604(KernelTag entity) {
  // Only the body itself counts; an edge or vertex of a wire body gives false.
  return EntityIsBody(entity) && QORBody::QORBodyOfEntity(entity).IsWireBody();
}

bool BXUtils::FaceIsOnBodyType5602(KernelTag face) {
  const QORBody body = EntityIsFace(face) ? QORBody::QORBodyOfEntity(face) : QORBody();
  return body.IsNotNull() && AskInt(BX_BODY_ask_type, body.tag()) == BX::BodyType::Sheet;
}

bool BXUtils::FaceIsPlanar(KernelTag face) {
  return EntityIsFace(face) && EntityGetGeometryClass(face) == EntityClass::Plane;
}

bool BXUtils::FaceIsCylindrical(KernelTag face) {
  return EntityIsFace(face) && EntityGetGeometryClass(face) == EntityClass::Cylinder;
}

bool BXUtils::EntityIsEllipseOrSplineCurve(KernelTag entity) {
  // A circle passes only if its attribute makes it an ellipse.
  return IsEllipseOrSplineCurveClass(EntityGetGeometryClass(entity));
}

bool BXUtils::IsEllipseOrSplineCurveClass(EntityClass entityClass) {
  return entityClass == EntityClass::Ellipse || entityClass == EntityClass::Bcurve ||
         entityClass == EntityClass::Conic || entityClass == EntityClass::OffsetCurve;
}

// Accepts five analytic surfaces, the listed curves and points; B-surfaces, swept and spun
// surfaces and all topology fall to false.
bool BXUtils::IsSupportedGeometryClass(EntityClass entityClass) {
  switch (entityClass) {
    case EntityClass::Plane:
    case EntityClass::Cylinder:
    case EntityClass::Cone:
    case EntityClass::Sphere:
    case EntityClass::Torus:
    case EntityClass::Line:
    case EntityClass::Circle:
    case EntityClass::Ellipse:
    case EntityClass::Bcurve:
    case EntityClass::Point:
    case EntityClass::Conic:
    case EntityClass::OffsetCurve:
      return true;
    default:
      return false;
  }
}

bool BXUtils::EntityIsCurve(KernelTag entity) { return AskLogical(BX_ENTITY_is_curve, entity); }

bool BXUtils::EntityIsSurface(KernelTag entity) { return AskLogical(BX_ENTITY_is_surf, entity); }

bool BXUtils::EntityIsGeometry(KernelTag entity) { return AskLogical(BX_ENTITY_is_geom, entity); }

bool BXUtils::EntityIsTopology(KernelTag entity) { return AskLogical(BX_ENTITY_is_topol, entity); }

bool BXUtils::EntityIsLabelledOffsetCurve(KernelTag entity) {
  if (!EntityIsValid(entity)) return false;
  const KernelTag geometry = EntityGetGeometry(entity);
  // The kernel's class is compared here, as EntityGetClass would never say Bcurve for a curve with
  // this attribute.
  return EntityAskKernelClass(geometry) == BX_CLASS_bcurve && GetAttdefCache().GetOffsetCurveDataAttrib(geometry);
}

bool BXUtils::BodyHasGeometryCategory(KernelTag body) { return EntityIsBody(body) && IsMeshCategory(body); }

bool BXUtils::EntityHasGeometryCategory(KernelTag entity) {
  // Topology and geometry have separate kernel calls for this. An entity that is neither keeps
  // Classic and gives false.
  if (EntityIsTopology(entity)) return IsMeshCategory(entity);
  int category = BX::GeomCategory::Classic;
  if (EntityIsGeometry(entity)) BX_GEOM_ask_geom_category(entity, nullptr, &category);
  return category == BX::GeomCategory::Mesh;
}

}  // namespace VOVERAD019
