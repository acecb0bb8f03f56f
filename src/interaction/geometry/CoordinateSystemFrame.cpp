/*
 * Makes, moves and reads the frame, in which the origin is a reference on a kernel point and the
 * axes are references on kernel lines. The origin has to come first, since SetAxisDirections draws
 * its lines through it. Positions and directions are not stored in the object but read from the
 * kernel when asked for. MakeJointFrame derives a frame from the joint itself, and the last
 * functions gather the entities that go with the carrying body or the tied one.
 */
#include <algorithm>
#include <set>

#include "adaptors/kernel/BXUtils.h"
#include "adaptors/kernel/KernelNumbers.h"
#include "adaptors/kernel/KernelRecords.h"
#include "adaptors/toolkit/FeatureMultipleBodyParameters.h"
#include "adaptors/toolkit/KYMUtils.h"
#include "adaptors/toolkit/ToolkitRecords.h"
#include "geometry/AlignedBox.h"
#include "host/Result.h"
#include "interaction/Instance.h"
#include "interaction/InteractionBase.h"
#include "interaction/Reference.h"
#include "interaction/geometry/CSysAttribData.h"
#include "interaction/geometry/CoordinateSystem.h"
#include "modelling/Model.h"

namespace VOVERAD019 {
namespace {

// A joint's axis may be given by a point a long way from the plates. It gets one near the middle of the world, where
// it comes there; that of a body far from there keeps its own.
void BringNear(Vec& position, const Dir& direction) {
  // One coordinate beyond 500 is enough to move the point. A joint at (2000, 0, 0) with its axis
  // along x gets (0, 0, 0), the middle of the stretch inside the box. With its axis along y the
  // line misses the box, and the point stays.
  constexpr double kSpace = 500;
  const auto isInside = [](double x) { return x >= -kSpace && x <= kSpace; };
  if (isInside(position.x) && isInside(position.y) && isInside(position.z)) return;
  const AxisRanges space{-kSpace, kSpace, -kSpace, kSpace, -kSpace, kSpace};
  GetMidpointOfLineInBox(space, position, direction, position);
}

}  // namespace

// Missing references are left out, so the list can be empty or shorter than four.
std::vector<Reference*> CoordinateSystem::GetFrameReferences() const {
  std::vector<Reference*> references{origin_, axes_[0], axes_[1], axes_[2]};
  std::erase(references, nullptr);
  return references;
}

int CoordinateSystem::GetOriginPoint() const { return origin_ ? origin_->GetEntityTag() : 0; }

bool CoordinateSystem::GetOriginVec(Vec& position) const {
  if (!origin_) return false;
  GeometryDefinition point;
  BXUtils().EntityGetGeometryDefinition(origin_->GetEntityTag(), point);
  position = point.position;
  return true;
}

// The caller must pass 0, 1 or 2 for x, y or z. The direction is left alone when that axis is
// missing.
bool CoordinateSystem::GetAxisDir(int axis, Dir& direction) const {
  if (!axes_[axis]) return false;
  GeometryDefinition line;
  BXUtils().EntityGetGeometryDefinition(axes_[axis]->GetEntityTag(), line);
  direction = line.axis;
  return true;
}

// Making and moving.

Reference* CoordinateSystem::MakeFrameReference(int geometry) {
  if (!geometry) return nullptr;
  Reference* const reference = Reference::Create(GetInteraction(), geometry, nullptr);
  // Without a reference the geometry would stay in the model with nothing here to lead to it.
  if (!reference) BaseOf(GetInteraction())->GetBXUtils().EntityDelete(geometry);
  return reference;
}

bool CoordinateSystem::SetOrigin(const Vec& position, bool writeAttribute) {
  BXUtils& kernel = BaseOf(GetInteraction())->GetBXUtils();
  bool isSet = false;
  if (Vec present; GetOriginVec(present)) {
    std::vector<int> geometries;
    AppendReferenceEntities(geometries);
    // Point and lines get the same shift, which keeps the lines running through the origin: from
    // (1, 0, 0) to (4, 0, 0) the whole frame moves by (3, 0, 0) and no direction turns.
    const int transform = kernel.TransfCreate(Xform(Rot(), position - present));
    isSet = Model::GeomTransform(GetInteraction(), geometries, transform, true) == 0;
    // The transform serves this one call and goes whether or not the move succeeded.
    kernel.EntityDelete(transform);
  } else {
    const QORBody body = GetBody();
    Change([&] { origin_ = MakeFrameReference(kernel.PointCreate(position, &body)); });
    isSet = origin_;
  }
  if (writeAttribute && origin_) WriteKYMData(GetCurrentAttribVersion(), false, false);
  return isSet;
}

// Tries the position on a copy of the data and moves nothing. A joint or body accepts any
// position; on a rigid feature the check against its under decides.
bool CoordinateSystem::ValidateOriginToSet(const Vec& position) const {
  EntityType type{};
  int under = 0;
  if (!GetCSysEntityType(type, &under)) return false;
  if (type != EntityType::RigidFeature) return true;
  CSysAttribData data(*this);
  data.origin = position;
  return data.ValidateData(under);
}

bool CoordinateSystem::ValidateAndSetOrigin(const Vec& position, bool writeAttribute) {
  return ValidateOriginToSet(position) && SetOrigin(position, writeAttribute);
}

bool CoordinateSystem::SetAxisDirections(const Dir* x, const Dir* y, const Dir* z, bool writeAttribute) {
  const std::array<const Dir*, 3> directions = {x, y, z};
  // A pair with a missing direction passes, so a single axis or two perpendicular ones will do.
  const auto arePerpendicular = [](const Dir* a, const Dir* b) { return !a || !b || AreDirsPerpendicular(*a, *b); };
  if (!origin_ || !arePerpendicular(x, y) || !arePerpendicular(x, z) || !arePerpendicular(y, z)) return false;

  NotifyModified();
  Vec origin;
  GetOriginVec(origin);
  for (std::size_t i = 0; i < axes_.size(); ++i) {
    if (directions[i]) {
      if (!ReplaceAxis(axes_[i], origin, *directions[i])) return false;
    } else if (axes_[i]) {
      // Takes the link along, through RemoveReference.
      Reference::DestroyInteractionReferences(GetInteraction(), axes_[i]->GetEntityTag());
    }
  }
  if (writeAttribute) WriteKYMData(GetCurrentAttribVersion(), false, false);
  return true;
}

// An existing axis keeps its reference and gets a new line under it, so what holds the reference
// stays tied to the axis. Other references on the old line move as well, and that line is deleted
// last, or they would name a dead entity.
bool CoordinateSystem::ReplaceAxis(Reference*& axis, const Vec& origin, const Dir& direction) {
  BXUtils& kernel = BaseOf(GetInteraction())->GetBXUtils();
  const QORBody body = GetBody();
  const int line = kernel.LineCreate(origin, direction, &body);
  if (!line) return false;
  if (!axis) {
    Change([&] { axis = MakeFrameReference(line); });
    return axis;
  }
  const int oldLine = axis->GetEntityTag();
  const std::vector<Reference*> references = Reference::FindInteractionReferences(GetInteraction(), oldLine);
  for (Reference* const reference : references) reference->ReplaceEntityTag(line);
  // Covers an axis whose reference was not among those found.
  if (axis->GetEntityTag() == oldLine) axis->ReplaceEntityTag(line);
  kernel.EntityDelete(oldLine);
  return true;
}

bool CoordinateSystem::MakeJointFrame() {
  Interaction* const interaction = GetInteraction();
  FeatureMultipleBodyParameters& parameters = *BaseOf(interaction)->GetFeatureMultipleBodyParameters(entity_);
  const QOR::ConnectorAxisType axisType = BaseOf(interaction)->GetConnectorAxisType();
  QOR::ResultType result{};
  Vec origin;
  Dir direction;
  KYMUtils::GetJointPositionAndDirection(parameters, entity_, axisType, origin, direction, &result, true);
  // The construction point replaces the first position, and asking for it can still turn the
  // result into a failure.
  if (result == QOR::ResultTypeSuccess) {
    origin = KYMUtils::GetJointConstructionPoint(parameters, entity_, axisType, result);
  }
  const bool isMade = result == QOR::ResultTypeSuccess;
  if (isMade) {
    BringNear(origin, direction);
    SetOrigin(origin, false);
    // A joint gives one direction, which becomes the x axis; y and z stay unset.
    SetAxisDirections(&direction, nullptr, nullptr, false);
  }
  // The frame comes from the joint itself, so an attribute found on it is deleted, whether or not
  // the frame was made.
  if (const int attribute = FindCSysAttrib(interaction, entity_))
    BaseOf(interaction)->GetBXUtils().EntityDelete(attribute);
  return isMade;
}

// What belongs to it.

void CoordinateSystem::AppendReferenceEntities(std::vector<int>& entities) const {
  for (const Reference* const reference : GetFrameReferences()) entities.push_back(reference->GetEntityTag());
}

void CoordinateSystem::AppendReferenceRefDefPairs(std::vector<RefDefPair>& pairs) const {
  for (const Reference* const reference : GetFrameReferences()) pairs.push_back(reference->GetRefDefPair());
}

// Adds nothing unless a body carries the frame. A mesh gives vertices and faces, a profile gives
// edges, free wire ends and curves, and other bodies give faces, curves and, unless solid, certain
// edges.
void CoordinateSystem::AppendMainBodyRigidTopolsAndGeoms(std::vector<int>& entities) const {
  EntityType type{};
  if (!GetCSysEntityType(type) || type != EntityType::Body) return;
  Interaction* const interaction = GetInteraction();
  BXUtils& kernel = BaseOf(interaction)->GetBXUtils();
  const QOR::Version version = BaseOf(interaction)->GetInterfaceVersion();
  const QORBody body = GetBody();
  if (body.GetGeometryCategory() == BX::GeomCategory::Mesh) {
    Append(entities, body.GetVertices(version));
    Append(entities, body.GetFaces(version));
    return;
  }

  const std::vector<int> curves = body.GetCurves(version);
  if (BaseOf(interaction)->GetProfile(body, true)) {
    Append(entities, body.GetEdges(version));
    Append(entities, kernel.BodyGetFreeWireEndVertices(version, body));
    Append(entities, curves);
    return;
  }

  std::vector<int> faces = body.GetFaces(version);
  std::vector<int> edges;
  // For a solid the list stays empty, and the filter below has nothing to do.
  if (body.GetType() != BX::BodyType::Solid) edges = body.GetEdges(version);
  std::erase_if(edges, [&kernel](int edge) { return !kernel.EntityIsEdgeOfType3701(edge); });

  // Faces that a complex feature makes anew follow it.
  FeatureMultipleBodyParameters& parameters = *BaseOf(interaction)->GetFeatureMultipleBodyParameters(body);
  std::vector<int> features;
  body.FindFeaturesOfType(version, 0, KYM::FeatureType::Complex, parameters, features);
  // A set, so that a face handled by two features does no harm and the test for each face stays
  // quick.
  std::set<int> left;
  for (const int feature : features) {
    const std::vector<int> handled =
        KYMUtils::AskFeatureTopolsOfRole(version, feature, KYM::Role::NotVariational, parameters);
    left.insert(handled.begin(), handled.end());
  }
  std::erase_if(faces, [&left](int face) { return left.contains(face); });

  Append(entities, faces);
  Append(entities, edges);
  Append(entities, curves);
}

void CoordinateSystem::AppendAuxiliaryBodyFaces(std::vector<int>& faces) const {
  // The faces of each body in the part are added, whereas GetAuxiliaryBody gives an answer just
  // for a part with a single one.
  if (auxiliaryInstance_) {
    for (const QORBody& body : auxiliaryInstance_->GetQORPart().GetParentBodies()) {
      Append(faces, body.GetFaces(GetVersion()));
    }
  } else if (auxiliaryBody_.IsNotNull()) {
    Append(faces, auxiliaryBody_.GetFaces(GetVersion()));
  }
}

void CoordinateSystem::AppendAuxiliaryBodyFaceRefDefs(std::vector<RefDefPair>& pairs) const {
  std::vector<int> faces;
  AppendAuxiliaryBodyFaces(faces);
  // The instance tells in which placement the face is meant; it is null for a body that is tied
  // directly.
  for (const int face : faces) pairs.push_back({face, auxiliaryInstance_});
}

}  // namespace VOVERAD019
