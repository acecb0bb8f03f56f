/*
 * Solver nodes for model entities: which entities are taken, which geometry is read for them, and
 * how a solved shape is held without changing the kernel's. Before a solve BackupNodeData reads
 * the shape into working_. UpdateFromQuaSen then moves that copy and swaps it with substitute_, so
 * that Known answers with the solved shape. RollToInitial or the next backup swaps back. A reading
 * number shared with the DimSys tells whether the copy still matches the model, which saves
 * reading it again.
 */
#include "solver/geometry/Geometry.h"

#include <algorithm>

#include "adaptors/kernel/BXUtils.h"
#include "adaptors/kernel/EntityText.h"
#include "geometry/Tolerances.h"
#include "interaction/Instance.h"
#include "solver/dimsys/DimSys.h"
#include "solver/dimsys/DimSysUserExtension.h"
#include "solver/geometry/DimSysUserCurveData.h"
#include "solver/geometry/GeometryData.h"
#include "solver/geometry/SubstituteGeomProperties.h"

namespace VOVERAD019 {
namespace {

// Surfaces taken only where the caller allows free form. A class added here also needs a row in
// ConvertClassToGType, or it passes the test and finds no library type.
constexpr EntityClass kFreeFormSurfaces[] = {EntityClass::Bsurface, EntityClass::OffsetSurface,
                                             EntityClass::SweptSurface, EntityClass::SpunSurface,
                                             EntityClass::BlendSurface};

bool IsFreeFormSurface(EntityClass entityClass) { return std::ranges::count(kFreeFormSurfaces, entityClass) > 0; }

// The geometry behind a face, edge or vertex, or the geometry itself, when its class is one of those asked for.
bool FindGeometry(int entity, bool allowFreeForm, EntityClass* entityClass, int* geometry) {
  // A tag with no geometry behind it is tried as geometry itself. Both outputs may be null. On
  // refusal those given are still written, with None and 0, and the tag getters below rely on
  // that.
  BXUtils kernel;
  const int behind = kernel.TopolGetGeometry(entity);
  const int tag = behind ? behind : entity;
  const EntityClass found = kernel.EntityGetClass(tag);
  const bool isTaken = BXUtils::IsSupportedGeometryClass(found) || (allowFreeForm && IsFreeFormSurface(found));
  if (entityClass) *entityClass = isTaken ? found : EntityClass::None;
  if (geometry) *geometry = isTaken ? tag : 0;
  return isTaken;
}

}  // namespace

// Making, and what the library takes.

Geometry* Geometry::Create(DimSys& dimSys, const RefDefPair& pair, const Xform* x, bool faceOrientedNormal,
                           bool allowFreeForm, GeometryBase* base) {
  // Only this overload tests the entity. The next one takes it unseen, since a substitute may
  // describe the shape instead.
  if (!FindGeometry(pair.entity, allowFreeForm, nullptr, nullptr)) return nullptr;
  return Create(dimSys, pair, x, faceOrientedNormal, std::unique_ptr<SubstituteGeomProperties>(), base);
}

Geometry* Geometry::Create(DimSys& dimSys, const RefDefPair& pair, const Xform* x, bool faceOrientedNormal,
                           std::unique_ptr<SubstituteGeomProperties> substitute, GeometryBase* base) {
  auto* node = new Geometry(dimSys, pair, x);
  node->isNormalFaceOriented_ = faceOrientedNormal;
  node->substitute_ = std::move(substitute);
  node->base_ = base;
  // The base has to know the node, which leaves the library together with it.
  if (base) base->AddDependent(node);
  return node;
}

Geometry::Geometry(DimSys& dimSys, const RefDefPair& pair, const Xform* x)
    : GeometryBase(dimSys, x, nullptr), pair_(pair) {
  // Tag 0 means no entity and stays out of the set, so distances are not measured to it.
  if (pair.entity) equivalentEntities_.insert(pair.entity);
}

Geometry::~Geometry() = default;

bool Geometry::FindConstrainableGeomClassFromEntity(int entity, EntityClass* entityClass, int* geometry) {
  return FindGeometry(entity, false, entityClass, geometry);
}

bool Geometry::GetValidFrustrumGeomClassFromEntity(int entity, EntityClass* entityClass, int* geometry) {
  return FindGeometry(entity, true, entityClass, geometry);
}

// Several surface classes share the parametric type, so the way back is not unique. For a class
// without a row the answer is false and type is left as it was.
bool Geometry::ConvertClassToGType(EntityClass entityClass, DimSysGType* type) {
  constexpr struct {
    EntityClass entityClass;
    DimSysGType type;
  } types[] = {
      {EntityClass::Plane, DimSysGTypePlane},
      {EntityClass::Cylinder, DimSysGTypeCylinder},
      {EntityClass::Cone, DimSysGTypeCone},
      {EntityClass::Sphere, DimSysGTypeSphere},
      {EntityClass::Torus, DimSysGTypeTorus},
      {EntityClass::Bsurface, DimSysGTypeSplineSurface},
      {EntityClass::OffsetSurface, DimSysGTypeParametricSurface},
      {EntityClass::SweptSurface, DimSysGTypeSweepSurface},
      {EntityClass::SpunSurface, DimSysGTypeParametricSurface},
      {EntityClass::BlendSurface, DimSysGTypeParametricSurface},
      {EntityClass::Line, DimSysGTypeLine},
      {EntityClass::Circle, DimSysGTypeCircle},
      {EntityClass::Ellipse, DimSysGTypeEllipse},
      {EntityClass::Bcurve, DimSysGTypeSplineCurve},
      {EntityClass::Point, DimSysGTypePoint},
      {EntityClass::Conic, DimSysGTypeConic},
      {EntityClass::OffsetCurve, DimSysGTypeOffsetCurve},
  };
  for (const auto& row : types) {
    if (row.entityClass != entityClass) continue;
    *type = row.type;
    return true;
  }
  return false;
}

bool Geometry::EntityIsFreeForm(int entity) {
  const EntityClass entityClass = BXUtils().EntityGetGeometryClass(entity);
  return IsFreeFormSurface(entityClass) || entityClass == EntityClass::Bcurve;
}

// The range test rests on the order in which EntityClass declares its values: one inserted between
// the two ends becomes a free-form curve here. An ellipse counts as one too.
bool Geometry::EntityIsFreeFormCurve(int entity) {
  const EntityClass entityClass = BXUtils().EntityGetGeometryClass(entity);
  return entityClass == EntityClass::Curve ||
         (entityClass >= EntityClass::Ellipse && entityClass <= EntityClass::ConstantParameterCurve);
}

// The entity, and what is read in its place.

int Geometry::GetGeomTag() const {
  int geometry;
  GetValidFrustrumGeomClassFromEntity(pair_.entity, nullptr, &geometry);
  return geometry;
}

int Geometry::GetAltGeomTag() const {
  int geometry;
  GetValidFrustrumGeomClassFromEntity(alternateEntity_, nullptr, &geometry);
  return geometry;
}

// Takes only a valid piece of topology whose geometry the library could have, free-form surfaces
// included. Anything else, 0 among it, clears the alternate, so the node reads its own entity
// again.
void Geometry::SetAltFEVTag(int entity) {
  BXUtils kernel;
  const bool isTaken = kernel.EntityIsValid(entity) && kernel.EntityIsTopology(entity) &&
                       GetValidFrustrumGeomClassFromEntity(entity, nullptr, nullptr);
  alternateEntity_ = isTaken ? entity : 0;
  TellOfReplacement();
}

// An explicit geometry wins over the alternate face, edge or vertex, and that over the node's own
// entity.
int Geometry::GetFrustumGeomTag() const {
  if (frustumGeometry_) return frustumGeometry_;
  return alternateEntity_ ? GetAltGeomTag() : GetGeomTag();
}

std::string Geometry::ToString() const {
  constexpr std::size_t kLongEnough = 512;
  const std::string newLine = "\n" + std::string(48, ' ');
  std::string text = "Geometry " + GetEntityDebugString(pair_.entity);
  for (const int entity : equivalentEntities_) {
    if (entity == pair_.entity) continue;
    text += newLine + GetEntityDebugString(entity);
    // The length is tested after each addition, so the text can pass 512 characters by an entry
    // before the dots end it.
    if (text.size() <= kLongEnough) continue;
    text += newLine + "......";
    break;
  }
  if (const int other = frustumGeometry_ ? frustumGeometry_ : alternateEntity_)
    text += " -> " + GetEntityDebugString(other);
  return text;
}

void Geometry::ReplaceGeometryData(const GeometryData& data) {
  pair_ = data.GetRefDefPair();
  // The cached middle belongs to the face of the old pair.
  middle_.reset();
  // Has to follow the new pair, because the transform comes from its instance.
  SetXform(XformOf(pair_.instance));
  TellOfReplacement();
}

// What else is needed while the library configures.

bool Geometry::AddSupports() {
  DimSysUserExtension* extension = GetDimSys().GetUserExtension();
  return !extension || extension->AddSupportsForGeometry(this);
}

bool Geometry::AddDirectConditions() {
  DimSysUserExtension* extension = GetDimSys().GetUserExtension();
  return !extension || extension->AddDirectConditionsForGeometry(this);
}

// The solved shape.

// What was read of the model holds as long as the reading.
const SubstituteGeomProperties& Geometry::Known() const {
  static const SubstituteGeomProperties nothing;
  if (substitute_) return *substitute_;
  return working_ && reading_ == GetDimSys().GetReading() ? *working_ : nothing;
}

// Two calls cancel out. The flag tells which of the two pointers holds the solved shape, so the
// pointers must not be exchanged elsewhere without it.
void Geometry::SwapSubstitutes() {
  std::swap(substitute_, working_);
  areSubstitutesSwapped_ = !areSubstitutesSwapped_;
}

void Geometry::BackupNodeData() {
  // Brings back what answered before the last solve, so that the new one starts from there.
  if (areSubstitutesSwapped_) SwapSubstitutes();
  // A final substitute is not to be moved by the solver. No backup is marked, so a node never
  // backed up is passed over by the update.
  if (HasFlaggedSubstituteProperties()) return;
  isBackedUp_ = true;
  // The shape was read in this reading and has not moved since, so it can serve again.
  if (reading_ == GetDimSys().GetReading()) return;
  // Keeps Known from answering out of the new, still empty record while it is being filled.
  reading_ = 0;
  working_ = std::make_unique<SubstituteGeomProperties>();
  FillSubstituteGeomProperties(*working_);
  reading_ = GetDimSys().GetReading();
}

void Geometry::UpdateFromQuaSen() {
  // Once swapped, the change is already in the shape, and a second call would apply it twice.
  // Without a backup, or with a shape of no known class, there is nothing to move.
  if (areSubstitutesSwapped_ || !isBackedUp_ || !working_->entityClass) return;
  SubstituteGeomProperties& shape = *working_;
  Xform change;
  double firstSizeChange = 0, secondSizeChange = 0;
  // The curve update below may rewrite these records, so the copy no longer counts as read from
  // the model.
  if (shape.bcurve || shape.conic) reading_ = 0;
  Transition last;
  // A transition of kind 0 means no change: the shape and its reading number stay, and the next
  // backup can reuse them.
  if (GetQuaSenChange(last) && last.kind && EnquireOwnChange(change, firstSizeChange, secondSizeChange)) {
    reading_ = 0;
    if (shape.position) shape.position = change * *shape.position;
    if (shape.direction) shape.direction = change * *shape.direction;
    if (shape.axis) shape.axis = change * *shape.axis;
    if (shape.normal) shape.normal = change * *shape.normal;
    // For a cone the first size change is an angle, and its radius is left alone here. For the
    // others it is a length: radius 5 with a change of 0.5 becomes 5.5. The second belongs to the
    // minor radius alone.
    if (shape.halfAngle)
      *shape.halfAngle += firstSizeChange;
    else if (shape.radius)
      *shape.radius += firstSizeChange;
    if (shape.minorRadius) *shape.minorRadius += secondSizeChange;
  }
  UpdateCurveFromQuaSen(shape);
  // Done even when nothing moved, so that after an update the answers come from the working shape.
  SwapSubstitutes();
}

void Geometry::RollToInitial() {
  GeometryBase::RollToInitial();
  if (areSubstitutesSwapped_) SwapSubstitutes();
  // The next update does nothing until BackupNodeData has run again.
  isBackedUp_ = false;
}

bool Geometry::HasFlaggedSubstituteProperties() const { return substitute_ && substitute_->isFinal; }

void Geometry::SetUseSubstituteGeomProperties(std::unique_ptr<SubstituteGeomProperties> properties) {
  substitute_ = std::move(properties);
  TellOfReplacement();
}

// Distances.

bool Geometry::FindMinimalLocalDistanceBetweenGeometry(const Geometry* a, const Geometry* b, Vec& onA, Vec& onB) {
  // Picks what to measure in the order that GetFrustumGeomTag uses, but keeps faces, edges and
  // vertices as they are, so their bounds count. With neither replacement, all equivalent entities
  // take part.
  const auto measured = [](const Geometry* node) {
    if (node->frustumGeometry_) return KernelTags{node->frustumGeometry_};
    if (node->alternateEntity_) return KernelTags{node->alternateEntity_};
    return KernelTags(node->equivalentEntities_.begin(), node->equivalentEntities_.end());
  };
  const KernelTags first = measured(a), second = measured(b);
  BXUtils kernel;
  // Only the first tag of each list is checked, and it also decides below whether the list is
  // treated as topology.
  if (first.empty() || second.empty() || !kernel.EntityIsValid(first[0]) || !kernel.EntityIsValid(second[0]))
    return false;

  double distance = -1;
  const bool isFirstTopol = kernel.EntityIsTopology(first[0]), isSecondTopol = kernel.EntityIsTopology(second[0]);
  if (isFirstTopol && isSecondTopol) {
    std::pair<Vec, Vec> points;
    if (!kernel.TopolsGetMinimumDistance(first, second, distance, nullptr, &points)) return false;
    std::tie(onA, onB) = points;
    return true;
  }
  // The kernel call takes the geometry first and gives its point first. Here that is b, so the
  // outputs are passed in exchanged order.
  if (isFirstTopol) return kernel.TopolGeometryRangeArray(second[0], first, distance, onB, onA);
  if (isSecondTopol) return kernel.TopolGeometryRangeArray(first[0], second, distance, onA, onB);
  std::vector<Vec> onFirst, onSecond;
  // Two bare geometries can have several near pairs. The first is taken, and none at all is a
  // failure.
  if (!kernel.GeometriesRangeLocal(first[0], second[0], nullptr, &onFirst, &onSecond) || onFirst.empty()) return false;
  onA = onFirst[0];
  onB = onSecond[0];
  return true;
}

}  // namespace VOVERAD019
