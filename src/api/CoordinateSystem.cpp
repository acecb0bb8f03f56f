#include <algorithm>
#include <optional>

#include "adaptors/kernel/BXUtils.h"
#include "adaptors/toolkit/KYMUtils.h"
#include "api/Entries.h"
#include "api/EntryScope.h"
#include "api/HostGeometry.h"
#include "interaction/Instance.h"
#include "interaction/InteractionBase.h"
#include "interaction/Reference.h"
#include "interaction/geometry/CoordinateSystem.h"
#include "relations/CoplaxisPlane.h"
#include "sheetmetal/ContourFlange.h"

namespace VOVERAD019::Implementation {
namespace {

using System = VOVERAD019::CoordinateSystem;

int GetFrameReference(EntryHandle& handle, int csys, VOVERAD019::Reference* (System::*part)() const,
                      ResultType& result) {
  const EntryScope entry(handle, result);
  const auto* const system = entry.Find<System>(csys);
  return system ? TagOf((system->*part)()) : 0;
}

// One that can tie another body to its own; that of a body can't. Null, and the result says why, for any other.
System* FindTyingSystem(const EntryScope& entry, int csys, System::EntityType* kind = nullptr) {
  auto* const system = entry.Find<System>(csys);
  System::EntityType type{};
  if (!system) return nullptr;
  const bool isKnown = system->GetCSysEntityType(type);
  if (!isKnown) entry.Refuse(ResultTypeNotFound);
  if (isKnown && type == System::EntityType::Body) entry.Refuse(ResultTypeNotAllowed);
  if (kind) *kind = type;
  return isKnown && type != System::EntityType::Body ? system : nullptr;
}

// A joint gives its frame itself.
std::optional<System::EntityType> GetTypeWithOwnFrame(const System& system) {
  System::EntityType type{};
  if (!system.GetCSysEntityType(type) || type == System::EntityType::Joint) return std::nullopt;
  return type;
}

}  // namespace

// Bends of a contour flange take their frame from the first column.
int CreateCoordinateSystem(EntryHandle& handle, int entity, ResultType& result) {
  const EntryScope entry(handle, result);
  entry.See(entity);
  if (!entry) return 0;
  const auto isInLaterColumn = [entity](const ContourFlange* flange) {
    return flange->GetColumnForRowConnector(entity) > 0;
  };
  if (KYMUtils::IsJoint(BaseOf(entry)->GetInterfaceVersion(), entity) &&
      std::ranges::any_of(BaseOf(entry)->GetContourFlanges(), isInLaterColumn)) {
    entry.Refuse(ResultTypeNotFound);
  }
  if (result) return 0;
  const int system = TagOf(VOVERAD019::CoordinateSystem::Create(entry, entity));
  if (!system) entry.Refuse(ResultTypeFailed);
  return system;
}

int EntityGetCoordinateSystem(EntryHandle& handle, int entity, ResultType& result) {
  const EntryScope entry(handle, result);
  entry.See(entity);
  if (!entry) return 0;
  const int system = TagOf(BaseOf(entry)->FindCoordinateSystem(entity));
  if (!system) entry.Refuse(ResultTypeNotFound);
  return system;
}

int EntityGetCoordinateSystemAttribute(EntryHandle& handle, int entity, ResultType& result) {
  const EntryScope entry(handle, result);
  entry.See(entity);
  return entry ? System::FindCSysAttrib(entry, entity) : 0;
}

int CreateCoplaxisPlane(EntryHandle& handle, const Array<int>& references, const double* position,
                        const double* direction, ResultType& result) {
  const EntryScope entry(handle, result);
  if (!entry) return 0;
  if (!HasDirection(direction)) {
    entry.Refuse(ResultTypeFailed);
    return 0;
  }
  return TagOf(CoplaxisPlane::Create(entry, entry.Get<Reference>(references), FromHost(QOR::Position(position)),
                                     DirFromHost(QOR::Direction(direction)), result));
}

int CoplaxisGetPlaneReference(EntryHandle& handle, int plane, ResultType& result) {
  const EntryScope entry(handle, result);
  const auto* const found = entry.Find<CoplaxisPlane>(plane, ResultTypeFailed);
  if (found && !found->GetPlaneReference()) entry.Refuse(ResultTypeFailed);
  return found ? TagOf(found->GetPlaneReference()) : 0;
}

int CoplaxisGetDirectionReferences(EntryHandle& handle, int plane, Array<int>& references, ResultType& result) {
  references.RemoveAll();
  const EntryScope entry(handle, result);
  const auto* const found = entry.Find<CoplaxisPlane>(plane, ResultTypeFailed);
  if (found) ToHost(TagsOf(found->GetDirectionReferences()), &references);
  return references.GetSize();
}

int CoordinateSystemGetType(EntryHandle& handle, int csys, ResultType& result) {
  const EntryScope entry(handle, result);
  const auto* const system = entry.Find<System>(csys);
  System::EntityType type{};
  if (system && system->GetCSysEntityType(type)) return static_cast<int>(type);
  if (system) entry.Refuse(ResultTypeFailed);
  return static_cast<int>(System::EntityType::Joint);
}

int CoordinateSystemGetCoordinateSystemEntity(EntryHandle& handle, int csys, ResultType& result) {
  const EntryScope entry(handle, result);
  const auto* const system = entry.Find<System>(csys);
  return system ? system->GetCoordinateSystemEntity() : 0;
}

int CoordinateSystemGetOrigin(EntryHandle& handle, int csys, ResultType& result) {
  return GetFrameReference(handle, csys, &System::GetOrigin, result);
}

int CoordinateSystemGetXAxis(EntryHandle& handle, int csys, ResultType& result) {
  return GetFrameReference(handle, csys, &System::GetXAxis, result);
}

int CoordinateSystemGetYAxis(EntryHandle& handle, int csys, ResultType& result) {
  return GetFrameReference(handle, csys, &System::GetYAxis, result);
}

int CoordinateSystemGetZAxis(EntryHandle& handle, int csys, ResultType& result) {
  return GetFrameReference(handle, csys, &System::GetZAxis, result);
}

int CoordinateSystemSetOrigin(EntryHandle& handle, int csys, const Position& position, ResultType& result) {
  const EntryScope entry(handle, result);
  auto* const system = entry.Find<System>(csys);
  if (!system) return 0;
  const std::optional<System::EntityType> type = GetTypeWithOwnFrame(*system);
  if (!type) {
    entry.Refuse(ResultTypeFailed);
    return 0;
  }
  const bool isSet = system->ValidateAndSetOrigin(FromHost(position), *type != System::EntityType::Body);
  result = isSet ? ResultTypeSuccess : ResultTypeFailed;
  return TagOf(system->GetOrigin());
}

void CoordinateSystemSetAxisDirections(EntryHandle& handle, int csys, const Direction* x, const Direction* y,
                                       const Direction* z, ResultType& result) {
  const EntryScope entry(handle, result);
  auto* const system = entry.Find<System>(csys);
  if (!system) return;
  if (BXUtils().BodyHasGeometryCategory(system->GetBody().tag())) {
    entry.Refuse(ResultTypeNotAllowed);
    return;
  }
  if (!GetTypeWithOwnFrame(*system)) {
    entry.Refuse(ResultTypeFailed);
    return;
  }
  std::optional<Dir> axes[3];
  const Direction* const given[] = {x, y, z};
  for (int i = 0; i < 3; ++i) {
    if (!given[i]) continue;
    if (!IsAxis(*given[i])) {
      entry.Refuse(ResultTypeNotFound);
      return;
    }
    axes[i] = DirFromHost(*given[i]);
  }
  const auto axis = [&axes](int i) { return axes[i] ? &*axes[i] : nullptr; };
  if (!system->SetDirections(axis(0), axis(1), axis(2))) entry.Refuse(ResultTypeFailed);
}

void CoordinateSystemUnset(EntryHandle& handle, int csys, ResultType& result) {
  const EntryScope entry(handle, result);
  if (auto* const system = entry.Find<System>(csys)) system->Unset();
}

CoordinateSystemConstrainingType CoordinateSystemGetConstrainingType(EntryHandle& handle, int csys,
                                                                     ResultType& result) {
  const EntryScope entry(handle, result);
  const auto* const system = FindTyingSystem(entry, csys);
  return system ? system->GetConstrainingType() : CoordinateSystemConstrainingType{};
}

void CoordinateSystemSetConstrainingType(EntryHandle& handle, int csys, CoordinateSystemConstrainingType type,
                                         ResultType& result) {
  const EntryScope entry(handle, result);
  auto* const system = FindTyingSystem(entry, csys);
  if (system && !system->SetConstrainingType(type)) entry.Refuse(ResultTypeFailed);
}

int CoordinateSystemGetAuxiliaryBody(EntryHandle& handle, int csys, ResultType& result) {
  const EntryScope entry(handle, result);
  const auto* const system = FindTyingSystem(entry, csys);
  return system ? system->GetAuxiliaryBody().tag() : 0;
}

void CoordinateSystemSetAuxiliaryBody(EntryHandle& handle, int csys, int body, ResultType& result) {
  const EntryScope entry(handle, result);
  entry.See(body);
  auto* const system = FindTyingSystem(entry, csys);
  if (system && !system->SetAuxiliaryBody(body)) entry.Refuse(ResultTypeFailed);
}

void CoordinateSystemGetAuxiliaryBodyInstance(EntryHandle& handle, int csys, int& firstInstance, int& secondInstance,
                                              ResultType& result) {
  const EntryScope entry(handle, result);
  const auto* const system = FindTyingSystem(entry, csys);
  if (!system) return;
  VOVERAD019::Instance* auxiliary = nullptr;
  VOVERAD019::Instance* own = nullptr;
  system->GetAuxiliaryBodyInstance(auxiliary, own);
  if (auxiliary) firstInstance = auxiliary->GetTag();
  if (own) secondInstance = own->GetTag();
}

// Only rigid features are tied by instances.
void CoordinateSystemSetAuxiliaryBodyInstance(EntryHandle& handle, int csys, int firstInstance, int secondInstance,
                                              ResultType& result) {
  const EntryScope entry(handle, result);
  System::EntityType type{};
  auto* const system = FindTyingSystem(entry, csys, &type);
  if (!system) return;
  if (type != System::EntityType::RigidFeature) {
    entry.Refuse(ResultTypeNotFound);
  } else if (!system->SetAuxiliaryBodyInstance(entry.Get<VOVERAD019::Instance>(firstInstance),
                                               entry.Get<VOVERAD019::Instance>(secondInstance))) {
    entry.Refuse(ResultTypeFailed);
  }
}

}  // namespace VOVERAD019::Implementation
