#include "interaction/geometry/CSysAttribData.h"

#include <algorithm>

#include "adaptors/kernel/BXUtils.h"
#include "adaptors/kernel/KernelRecords.h"
#include "geometry/GeometryUtils.h"
#include "geometry/Tolerances.h"
#include "host/Enums.h"
#include "interaction/InteractionBase.h"
#include "interaction/geometry/CoordinateSystem.h"

namespace VOVERAD019 {
namespace {

// The fields, by index and name.
enum Field : int { kVersion, kIntegers, kDoubles };
constexpr const char* kNames[] = {"version", "integers", "doubles"};
constexpr const char* kStrings = "strings";

bool IsCoordinateSystemAttribute(int attribute, Interaction* interaction) {
  return attribute && BaseOf(interaction)->GetBXUtils().AttribGetAttdef(attribute) ==
                          BaseOf(interaction)->GetCoordinateSystemAttDefTag();
}

void AppendCoordinates(std::vector<double>& values, const Vec& v) { values.insert(values.end(), {v.x, v.y, v.z}); }

bool AreNear(const Vec& a, const Vec& b, double tolerance) {
  const Vec difference = a - b;
  return std::abs(difference.x) < tolerance && std::abs(difference.y) < tolerance && std::abs(difference.z) < tolerance;
}

}  // namespace

CSysAttribData::CSysAttribData(int attribute, Interaction* interaction)
    : attribute(IsCoordinateSystemAttribute(attribute, interaction) ? attribute : 0) {}

CSysAttribData::CSysAttribData(const CoordinateSystem& system)
    : CSysAttribData(system.GetAttrib(), system.GetInteraction()) {
  if (!attribute) return;
  version = CoordinateSystem::GetCurrentAttribVersion();
  system.GetOriginVec(origin);
  for (std::size_t i = 0; i < axes.size(); ++i) {
    Dir direction;
    axes[i].isSet = system.GetAxisDir(static_cast<int>(i), direction);
    if (axes[i].isSet) axes[i].direction = direction;
  }
  constrainingType = system.GetConstrainingType();
  objectTag = system.GetTag();
}

void CSysAttribData::Clear() { *this = CSysAttribData(attribute); }

// Reading and writing. Later versions may hold other things.

bool CSysAttribData::ReadAttributeData() {
  Clear();
  return ReadWriteAttributeVersion(true) && ReadWriteAttributeIntegers(true) && ReadWriteAttributeDoubles(true) &&
         ReadWriteAttributeString(true);
}

bool CSysAttribData::WriteAttributeData(int newVersion) {
  if (newVersion < 1) return false;
  version = newVersion;
  return ReadWriteAttributeVersion(false) && ReadWriteAttributeIntegers(false) && ReadWriteAttributeDoubles(false) &&
         ReadWriteAttributeString(false);
}

bool CSysAttribData::ReadWriteAttributeVersion(bool read) {
  if (!attribute) return false;
  if (!read) return version > 0 && BXUtils().AttribSetInts(attribute, kVersion, {version});
  std::vector<int> values;
  if (!BXUtils().AttribGetNamedInts(attribute, kNames[kVersion], values) || values.size() != 1 || values[0] < 1) {
    return false;
  }
  version = values[0];
  return true;
}

bool CSysAttribData::ReadWriteAttributeIntegers(bool read) {
  if (!attribute || version < 1 || version > CoordinateSystem::GetCurrentAttribVersion()) return false;
  auto& [x, y, z] = axes;
  if (!read) {
    return BXUtils().AttribSetInts(attribute, kIntegers, {x.isSet, y.isSet, z.isSet, constrainingType, objectTag});
  }
  std::vector<int> values;
  if (!BXUtils().AttribGetNamedInts(attribute, kNames[kIntegers], values)) return false;
  if (values.size() != 5) return true;
  for (std::size_t i = 0; i < axes.size(); ++i) axes[i].isSet = values[i];
  constrainingType = values[3];
  objectTag = values[4];
  return true;
}

bool CSysAttribData::ReadWriteAttributeDoubles(bool read) {
  if (!attribute || version < 1 || version > CoordinateSystem::GetCurrentAttribVersion()) return false;
  std::vector<Vec*> vectors = {&origin};
  for (Axis& axis : axes) {
    if (axis.isSet) vectors.push_back(&axis.direction);
  }
  std::vector<double> values;
  if (!read) {
    for (const Vec* const v : vectors) AppendCoordinates(values, *v);
    return BXUtils().AttribSetDoubles(attribute, kDoubles, values);
  }
  if (!BXUtils().AttribGetNamedDoubles(attribute, kNames[kDoubles], values) || values.size() != 3 * vectors.size()) {
    return false;
  }
  for (std::size_t i = 0; i < vectors.size(); ++i) *vectors[i] = {values[3 * i], values[3 * i + 1], values[3 * i + 2]};
  return true;
}

bool CSysAttribData::ReadWriteAttributeString(bool read) {
  if (!attribute || version < 1 || version > CoordinateSystem::GetCurrentAttribVersion()) return false;
  if (!read) return BXUtils().AttribSetNamedString(attribute, kStrings, text);
  text = BXUtils().AttribGetNamedString(attribute, kStrings);
  return text.empty();
}

// Checks.

bool CSysAttribData::IsGeneralSurfaceUnderType(EntityClass surface) {
  switch (surface) {
    case EntityClass::Surface:
    case EntityClass::Cone:
    case EntityClass::Sphere:
    case EntityClass::Torus:
    case EntityClass::Bsurface:
    case EntityClass::OffsetSurface:
    case EntityClass::SweptSurface:
    case EntityClass::SpunSurface:
    case EntityClass::BlendSurface:
      return true;
    default:
      return false;
  }
}

bool CSysAttribData::ValidateData(int under) const {
  BXUtils kernel;
  if (!kernel.EntityIsValid(under)) return false;
  const EntityClass surfaceClass = kernel.EntityGetGeometryClass(under);
  GeometryDefinition surface;
  kernel.EntityGetGeometryDefinition(under, surface);
  const auto isOnUnder = [&] {
    if (surfaceClass == EntityClass::Plane) return IsPointOnPlane(origin, surface.position, surface.axis);
    if (surfaceClass == EntityClass::Cylinder) {
      return IsEqualLinear(DistancePointToLine(origin, surface.position, surface.axis), surface.radius);
    }
    return IsGeneralSurfaceUnderType(surfaceClass) && kernel.EntityParameteriseVector(under, origin, nullptr, nullptr);
  };
  if (!isOnUnder()) return false;

  for (std::size_t i = 0; i < axes.size(); ++i) {
    if (!axes[i].isSet) continue;
    if (!axes[i].direction.IsUnitLength()) return false;
    for (std::size_t j = 0; j < i; ++j) {
      if (axes[j].isSet && !AreDirsPerpendicular(Dir(axes[i].direction), Dir(axes[j].direction))) return false;
    }
  }
  return constrainingType >= 0 && constrainingType <= QOR::CoordinateSystemConstrainingTypeRigidToNCS;
}

bool CSysAttribData::HasSameSettings(const CSysAttribData& other, bool compareVersion) const {
  return (!compareVersion || version == other.version) &&
         std::ranges::equal(axes, other.axes, {}, &Axis::isSet, &Axis::isSet) &&
         constrainingType == other.constrainingType && objectTag == other.objectTag && text.empty() &&
         other.text.empty();
}

bool CSysAttribData::CompareReadWriteData(const CSysAttribData& other, double tolerance, bool compareVersion,
                                          bool compareUnsetAxes) const {
  return HasSameSettings(other, compareVersion) && AreNear(origin, other.origin, tolerance) &&
         std::ranges::equal(axes, other.axes, [&](const Axis& a, const Axis& b) {
           return (!a.isSet && !compareUnsetAxes) || AreNear(a.direction, b.direction, tolerance);
         });
}

bool CSysAttribData::CompareReadWriteData(const CSysAttribData& other, bool compareVersion) const {
  return HasSameSettings(other, compareVersion) && (origin - other.origin).IsZero() &&
         std::ranges::equal(axes, other.axes, [](const Axis& a, const Axis& b) {
           return !a.isSet || (a.direction - b.direction).IsZero();
         });
}

}  // namespace VOVERAD019
