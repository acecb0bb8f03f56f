// What a section holds to its plane.

#include "adaptors/kernel/BXUtils.h"
#include "configure/ConfigureOptions.h"
#include "host/Result.h"
#include "interaction/Instance.h"
#include "interaction/Interaction.h"
#include "interaction/Reference.h"
#include "sheetmetal/Section.h"
#include "sheetmetal/SectionClusterData.h"
#include "solver/EntityGroup.h"
#include "solver/Solver.h"
#include "solver/dimsys/TypedBond.h"
#include "solver/geometry/Geometry.h"
#include "solver/nodes/Set.h"

namespace VOVERAD019 {
namespace {

// The spine plane of a torus is the third of its centre's constructions.
constexpr std::size_t kSpinePlane = 2;

}  // namespace

// Adds bonds between the plane and what characterises a source's shape: the centre of a sphere,
// the axis of a cylinder, cone or torus, and the spine plane of a torus. Each is added only where
// the section already has that position, so the bonds preserve a relation and do not create one.
// An oblique cylinder axis, for instance, gets none.
void Solver::AddSectionSourceEntityConstraints(const SectionClusterData& cluster) {
  const Section& section = *cluster.GetSection();
  Instance* const instance = cluster.GetCutInstance();
  const Xform& place = instance->GetXform();
  GeometryBase* const plane = GetOrMakeGeometry(section.GetSectionPlane());
  const auto bind = [&](int source, GeometrySubtype subtype, std::size_t index, DimSysDType type) {
    std::vector<GeometryBase*> constructions;
    GetOrMakeConstructionGeometry(subtype, {source, instance}, constructions);
    // Passes over a source that offers too few constructions, as with index 2 in a list of two,
    // and a bond that exists already. Neither is reported.
    if (index >= constructions.size() || HasBondBetween(constructions[index], plane, type)) return;
    TypedBond* const bond = TypedBond::Create(*dimSys_, type, constructions[index], plane);
    if (bond) bond->AddToQuaSen();
  };

  for (const int source : section.GetSourceEntities(instance, cluster.GetEntity())) {
    const EntityClass shape = BXUtils().EntityGetGeometryClass(source);
    if (shape == EntityClass::Sphere && section.IsCentreOnSectionPlane(source, place)) {
      bind(source, GeometrySubtype::Centre, 0, DimSysDTypeCoincident);
    }
    if (shape != EntityClass::Cylinder && shape != EntityClass::Cone && shape != EntityClass::Torus) continue;
    // The order matters: an axis that lies on the plane is parallel to it as well, and must get
    // the stronger bond.
    if (section.IsTheAxisOnSectionPlane(source, place)) {
      bind(source, GeometrySubtype::Axis, 0, DimSysDTypeCoincident);
    } else if (section.IsTheAxisParallelToSectionPlane(source, place)) {
      bind(source, GeometrySubtype::Axis, 0, DimSysDTypeParallel);
    }
    // The torus axis is square to its spine plane, so a section along the spine plane adds this
    // bond and not one of the axis bonds above.
    if (shape == EntityClass::Torus && section.IsTorusSpinePlaneCoincidentToSectionPlane(source, place)) {
      bind(source, GeometrySubtype::Centre, kSpinePlane, DimSysDTypeCoincident);
    }
  }
}

// A free-form edge of the cut and what it was cut from keep their places to the plane.
bool Solver::AddSectionInstanceToPlane(const SectionClusterData& cluster, QOR::ResultType& result) {
  ByPair<QOR::ReferenceBehaviour> behaviours;
  std::vector<RefDefBehaviourPair> members;
  const bool isFreeForm = IsEntityOrSectionSourceFreeForm(cluster.GetEntity(), *cluster.GetSection());
  if (isFreeForm && CollectSectionEdgeBehaviours(cluster, behaviours)) {
    for (const auto& [pair, behaviour] : behaviours) members.push_back({pair, behaviour});
  }
  // A failure at one step makes the following ones null, so the single test of plane below covers
  // an empty member list, a missing group, a missing set and a missing plane.
  EntityGroup* const group = members.empty() ? nullptr : MakeEntityGroup(members, false, nullptr, nullptr);
  Set* const set = group ? group->GetGlobalSet() : nullptr;
  const RefDefPair planePair = cluster.GetSection()->GetSectionPlane()->GetRefDefPair();
  GeometryBase* const plane = set ? GetOrMakeGeometry(planePair, true, false) : nullptr;
  if (plane) {
    plane->AddToQuaSen();
    UnionGeometryWithSet(set, plane);
    return true;
  }
  if (!interaction_->GetConfigureOptions()->GetUnsupportedGeometryChecking()) return true;
  result = QOR::ResultTypeSectionEdgesMissing;
  return false;
}

}  // namespace VOVERAD019
