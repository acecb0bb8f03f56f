/*
 * Passes requests to the constraint library's rigid-body manager and turns its answers into bonds
 * and found relationships of the model. Results are read from the lists of a JXMCallGuard, so a
 * guard must be in place before the call whose results are wanted. A desired motion goes from the
 * set's handle to the library, then through TakeDesiredMotion to TakeNewBonds, which fetches the
 * bonds under a guard of its own. Driving bonds are appended to the caller's list, while AddBonds
 * and FindRelationships replace theirs.
 */
#include <algorithm>
#include <utility>

#include "geometry/Tolerances.h"
#include "host/StaticData.h"
#include "solver/dimsys/Bond.h"
#include "solver/dimsys/DimSys3DLibrary.h"
#include "solver/dimsys/GNode.h"

namespace VOVERAD019 {
namespace {

using Utils = DimSys3DUtils;

QS3X_g_node* SetHandle(const GNode* set) { return Utils::HandleOf<QS3X_g_node>(set); }

std::vector<QS3X_JXM_pointer_s> Pointers(const std::vector<DimSysEntityPointerPair>& pairs) {
  std::vector<QS3X_JXM_pointer_s> pointers;
  pointers.reserve(pairs.size());
  for (const DimSysEntityPointerPair& pair : pairs) pointers.push_back({pair.entity, pair.pointer});
  return pointers;
}

// An empty vector's data() need not be null, so an empty list is made to go over as null with a
// count of 0.
template <class Entry>
Entry* DataOrNull(std::vector<Entry>& list) {
  return list.empty() ? nullptr : list.data();
}

}  // namespace

JXMCallGuard* JXMCallGuard::current_ = nullptr;

// The counting flags are saved before both are switched off. With nested guards the inner one
// saves and restores false, and the outer one brings back what was set before.
JXMCallGuard::JXMCallGuard(DimSys& system)
    : dimSys(system),
      outer_(std::exchange(current_, this)),
      countedArgumentErrors_(QOR::StaticData::GetCountBXArgumentErrors()),
      countedOtherErrors_(QOR::StaticData::GetCountBXOtherErrors()) {
  QOR::StaticData::SetCountBXArgumentErrors(false);
  QOR::StaticData::SetCountBXOtherErrors(false);
}

// Guards must end in the reverse order of their making, as locals do, or current_ would be left
// pointing at a guard that is gone.
JXMCallGuard::~JXMCallGuard() {
  current_ = outer_;
  QOR::StaticData::SetCountBXArgumentErrors(countedArgumentErrors_);
  QOR::StaticData::SetCountBXOtherErrors(countedOtherErrors_);
}

std::vector<Bond*> DimSys3D::TakeNewBonds() {
  JXMCallGuard call(*this);
  // Declared after the guard and so destroyed before it: the changes are reset once the return
  // value has taken the bonds, while this guard is still the current one.
  const AtEnd end{[this] { library_->jxm.reset_changes(); }};
  library_->Jxm()->get_bonds(static_cast<DimSys*>(this));
  return std::move(call.bonds);
}

bool DimSys3D::TakeDesiredMotion(int libraryResult, std::initializer_list<DimSysDType> drivingTypes,
                                 std::vector<Bond*>& driving) {
  if (libraryResult != 0) return false;
  for (Bond* bond : TakeNewBonds()) {
    DimSysDType type;
    // Starts as true, so a bond whose GetRigid leaves the value alone is not taken for a driving
    // one.
    bool isRigid = true;
    bond->GetRigid(isRigid);
    if (!isRigid && bond->GetDType(type) && std::ranges::count(drivingTypes, type) > 0) driving.push_back(bond);
  }
  // True even if no new bond had a wanted type, so it does not tell that driving has grown.
  return true;
}

bool DimSys3D::AddDesiredTranslation(GNode* set, const Vec& direction, std::vector<Bond*>& driving) {
  const JXMCallGuard call(*this);
  const double along[] = {direction.x, direction.y, direction.z};
  if (!SetHandle(set)) return false;
  const int result = library_->Jxm()->add_desired_translation(SetHandle(set), along, 0);
  return TakeDesiredMotion(result, {DimSysDTypeDistance}, driving);
}

bool DimSys3D::AddDesiredPlanarTranslation(GNode* set, const Vec& normal, std::vector<Bond*>& driving) {
  const JXMCallGuard call(*this);
  const double across[] = {normal.x, normal.y, normal.z};
  if (!SetHandle(set)) return false;
  const int result = library_->Jxm()->add_desired_planar_translate(SetHandle(set), across, 0);
  return TakeDesiredMotion(result, {DimSysDTypeDistance}, driving);
}

bool DimSys3D::AddDesiredRotation(GNode* set, const Vec& axisPoint, const Vec& axis, std::vector<Bond*>& driving) {
  const JXMCallGuard call(*this);
  const double point[] = {axisPoint.x, axisPoint.y, axisPoint.z};
  const double direction[] = {axis.x, axis.y, axis.z};
  if (!SetHandle(set)) return false;
  const int result = library_->Jxm()->add_desired_rotation(SetHandle(set), point, direction, 0);
  return TakeDesiredMotion(result, {DimSysDTypeAngle}, driving);
}

bool DimSys3D::AddDesiredGeneralTransform(GNode* set, std::vector<Bond*>& driving) {
  const JXMCallGuard call(*this);
  if (!SetHandle(set)) return false;
  const int result = library_->Jxm()->add_desired_general_transform(SetHandle(set), 0);
  return TakeDesiredMotion(result, {DimSysDTypeDistance, DimSysDTypeAngle}, driving);
}

bool DimSys3D::AddBonds(const JXMRelationship& relationship, std::vector<Bond*>& bonds) {
  const JXMCallGuard call(*this);
  QS3X_JXM_dnode_data_s request;
  // Fails when a geometry has no library handle; bonds then keeps its old contents.
  if (!Utils::DimSysTypeToQS3XType(relationship, request)) return false;
  if (library_->Jxm()->add_bonds(&request, 1, nullptr, 0) != 0) return false;
  bonds = TakeNewBonds();
  return true;
}

bool DimSys3D::SetFindRelationsOption(QOR::FindRelationType type, QOR::FindGeometryType from, QOR::FindGeometryType to,
                                      bool find) {
  // Here 1 means success, unlike add_bonds and find_relationships, where 0 does.
  return library_->Jxm()->set_fr_option(Utils::Same<QS3X_JXM_option_relation_type>(type),
                                        Utils::Same<QS3X_JXM_option_geom_type>(from),
                                        Utils::Same<QS3X_JXM_option_geom_type>(to), find) == 1;
}

bool DimSys3D::FindRelationships(const std::vector<DimSysEntityPointerPair>& from,
                                 const std::vector<DimSysEntityPointerPair>& to,
                                 const std::vector<DimSysEntityPointerPair>& handledBefore,
                                 const JXMFindRelationsOptions& options, int tag, JXMFoundRelationships& found) {
  // These vectors must live until the library call returns, as its options and arguments point
  // into their storage.
  std::vector<QS3X_JXM_pointer_s> fromList = Pointers(from), toList = Pointers(to);
  std::vector<QS3X_JXM_pointer_s> thirdList = Pointers(handledBefore);
  std::vector<QS3X_JXM_pointer_s> planes = Pointers(options.symmetryPlanes);
  std::vector<QS3X_JXM_pointer_s> references = Pointers(options.coplaxisReferences);
  const QS3X_JXM_fr_option_s libraryOptions = {options.within,         options.symmetryExact,  options.similarMatchAxes,
                                               DataOrNull(references), int(references.size()), DataOrNull(planes),
                                               int(planes.size()),     options.apart};

  JXMCallGuard call(*this);
  int unused[3];
  const int result = library_->Jxm()->find_relationships(
      LinearTolerance, AngularTolerance, libraryOptions, DataOrNull(fromList), int(fromList.size()), DataOrNull(toList),
      int(toList.size()), DataOrNull(thirdList), int(thirdList.size()), &unused[0], &unused[1], &unused[2]);
  // Handed over even when the result below is false, so a caller may find entries after a failed
  // search.
  found = std::move(call.found);
  for (JXMFoundRelationship& relationship : found) relationship.tag = tag;
  return result == 0 && !call.areValuesMissing;
}

bool DimSys3D::AddDesiredLinearTranslate(const std::vector<GNode*>&, const Vec&, std::vector<Bond*>&) { return false; }

bool DimSys3D::ChangeEntities(const std::vector<GeometryBase*>&, const std::vector<EntityChangeDataUnit>&) {
  return false;
}

}  // namespace VOVERAD019
