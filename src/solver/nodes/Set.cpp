/*
 * Groups geometries so that the library moves them as one. Membership is kept twice, in the set's
 * member list and as a pointer in the geometry, and a third time in the library once both are
 * there. AddGeometry and RemoveGeometry change these together, and AddToQuaSen catches up on
 * members that came before the set was in the library. The orientation methods add two lines to
 * the set, taken from entities or copied from other lines.
 */
#include "solver/nodes/Set.h"

#include <algorithm>

#include "adaptors/kernel/BXUtils.h"
#include "adaptors/kernel/KernelRecords.h"
#include "solver/dimsys/DimSys.h"
#include "solver/dimsys/TypedBond.h"
#include "solver/geometry/GLine.h"
#include "solver/geometry/Geometry.h"

namespace VOVERAD019 {

Set* Set::Create(DimSys& dimSys, bool addNow, bool isScalable) {
  auto* set = new Set(dimSys, isScalable);
  if (addNow) set->AddToQuaSen();
  return set;
}

Set::Set(DimSys& dimSys, bool isScalable) : GNode(dimSys), isScalable_(isScalable) {}

Set::~Set() = default;

bool Set::AddToQuaSen() {
  if (!CheckAndSetAddToQuaSenFlag() || DoesQuaSenNodeExist()) return DoesQuaSenNodeExist();
  if (!SetQuaSenNode(GetDimSys().AddGeometry(this))) return false;
  // Members outside the library are passed over, as there is nothing to move yet.
  for (GeometryBase* member : members_)
    if (member->DoesQuaSenNodeExist()) GetDimSys().MoveToSet(member, this);
  return true;
}

std::string Set::ToString() const { return isScalable_ ? "Scalable Set" : "Set"; }

bool Set::GetGType(DimSysGType& type) const {
  type = isScalable_ ? DimSysGTypeScalableSet : DimSysGTypeSet;
  return true;
}

void Set::AddGeometry(GeometryBase* geometry) {
  if (geometry->GetSet() == this) return;
  // This must come before SetSet below, because RemoveGeometry clears the geometry's pointer to
  // its set.
  if (geometry->GetSet()) geometry->GetSet()->RemoveGeometry(geometry);
  members_.insert(geometry);
  geometry->SetSet(this);
  if (!DoesQuaSenNodeExist()) return;

  GeometryBase* base = nullptr;
  double offset = 0;
  if (geometry->GetOffsetCurveData(&base, &offset, nullptr, nullptr) && base) {
    // An offset curve follows its base, not the set.
    TypedBond::Create(GetDimSys(), DimSysDTypeDistance, geometry, base, offset)->AddToQuaSen();
  } else if (geometry->DoesQuaSenNodeExist()) {
    GetDimSys().MoveToSet(geometry, this);
  }
}

void Set::RemoveGeometry(GeometryBase* geometry) {
  // Stops a geometry of another set from losing its pointer to that set.
  if (members_.erase(geometry) == 0) return;
  geometry->SetSet(nullptr);
  if (DoesQuaSenNodeExist() && geometry->DoesQuaSenNodeExist()) GetDimSys().MoveToSet(geometry, nullptr);
}

std::pair<GLine*, GLine*> Set::MakeOrientationLinesFromGeoms(GLine* first, GLine* second, const Xform& x) {
  const auto copy = [&](const GLine* line) {
    Vec position;
    Dir direction;
    line->GetLocation(position, false);
    line->GetDirection(direction, false);
    GLine* moved = GLine::Create(GetDimSys(), x * position, x * direction);
    moved->AddToQuaSen();
    AddGeometry(moved);
    return moved;
  };
  GLine* firstCopy = copy(first);
  return {firstCopy, copy(second)};
}

// Members count if they have been processed, and so does the geometry itself when it is not a
// member yet. The list is written only when the answer is true, and it is empty when the set alone
// has been processed.
bool Set::AddingOrRemovingGeometryBreaksAddSupports(GeometryBase* geometry,
                                                    std::vector<GeometryBase*>* processed) const {
  std::vector<GeometryBase*> found;
  const auto isProcessed = [](const GNode* node) { return node->HasBeenProcessedForAddSupports(); };
  std::ranges::copy_if(members_, std::back_inserter(found), isProcessed);
  bool breaks = !found.empty() || isProcessed(this);
  if (!members_.contains(geometry) && isProcessed(geometry)) {
    found.push_back(geometry);
    breaks = true;
  }
  if (breaks && processed) *processed = found;
  return breaks;
}

bool Set::MakeOrientation(int first, int second, std::pair<GeometryBase*, GeometryBase*>& lines) {
  // Both entities are checked before a geometry is made, and both geometries are made before one
  // joins the set, so a false return leaves the members as they were.
  const int entities[] = {first, second};
  Dir directions[2];
  for (int i = 0; i < 2; ++i) {
    EntityClass kind{};
    int line = 0;
    GeometryDefinition definition;
    if (!Geometry::FindConstrainableGeomClassFromEntity(entities[i], &kind, &line) || kind != EntityClass::Line) {
      return false;
    }
    BXUtils().EntityGetGeometryDefinition(line, definition);
    directions[i] = definition.axis;
  }
  // Two parallel lines would leave the rotation about their direction open.
  if (AreDirsParallel(directions[0], directions[1])) return false;
  GeometryBase* made[2];
  for (int i = 0; i < 2; ++i) {
    made[i] = Geometry::Create(GetDimSys(), {entities[i], nullptr}, nullptr, false);
    if (!made[i]) return false;
  }
  for (GeometryBase* const line : made) {
    line->AddToQuaSen();
    AddGeometry(line);
  }
  lines = {made[0], made[1]};
  return true;
}

}  // namespace VOVERAD019
