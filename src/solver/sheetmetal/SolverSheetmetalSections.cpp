// What a section has left of an instance lies in the section's plane, and on what it was left of.

#include <algorithm>

#include "adaptors/kernel/BXUtils.h"
#include "configure/ConfigureOptions.h"
#include "features/ModelDataCache.h"
#include "host/Enums.h"
#include "host/Result.h"
#include "interaction/Instance.h"
#include "interaction/InteractionBase.h"
#include "interaction/Reference.h"
#include "sheetmetal/Section.h"
#include "sheetmetal/SectionClusterData.h"
#include "solver/BodyStar.h"
#include "solver/EntityGroup.h"
#include "solver/Solver.h"
#include "solver/dimsys/TypedBond.h"
#include "solver/geometry/Geometry.h"
#include "solver/nodes/Set.h"
#include "solver/sheetmetal/SolverSheetmetal.h"

namespace VOVERAD019 {
namespace {

// The spine plane of a torus is the third of its centre's constructions.
constexpr std::size_t kSpinePlane = 2;

using Behaviours = ByPair<QOR::ReferenceBehaviour>;

// Starts from Modelling, so an entity for which the lookup leaves the variable untouched counts as
// Modelling.
QOR::ReferenceBehaviour GetBehaviour(Interaction* interaction, int entity) {
  QOR::ReferenceBehaviour behaviour = QOR::ReferenceBehaviourModelling;
  Reference::FindBehaviourForEntity(interaction, entity, behaviour);
  return behaviour;
}

// A blend keeps its place to what it rests on, unless that is a blend too. Adds what keeps together; false when that is
// not supported.
bool CollectSectionBlendBehaviours(Interaction* interaction, int entity, Instance* instance, Behaviours& behaviours) {
  std::vector<int> unders;
  // An entity that is no blend adds nothing and still succeeds. Callers that need to know whether
  // it was a blend look at whether their map stayed empty, not at the answer.
  if (!BaseOf(interaction)->Model()->EntityIsBlend(entity)) return true;
  BaseOf(interaction)->Model()->EntityGetBlendUnders(entity, unders);
  // Tested before the first insertion, so a refusal leaves the map as it was given.
  if (std::ranges::any_of(unders,
                          [interaction](int under) { return BaseOf(interaction)->Model()->EntityIsBlend(under); }))
    return false;
  // The blend and its unders are recorded in the same instance. try_emplace keeps the behaviour a
  // pair already has, so a face under two blends stays one entry.
  behaviours.try_emplace({entity, instance}, GetBehaviour(interaction, entity));
  for (const int under : unders) behaviours.try_emplace({under, instance}, GetBehaviour(interaction, under));
  return true;
}

// A face that was cut along an open edge of its own brings the edge along.
std::vector<int> GetSources(const SectionClusterData& cluster) {
  BXUtils kernel;
  std::vector<int> sources = cluster.GetSection()->GetSourceEntities(cluster.GetCutInstance(), cluster.GetEntity());
  // Just a lone face is widened. With two or more sources, or a lone edge, the list goes back as
  // the section gave it.
  if (sources.size() != 1 || !kernel.EntityIsFace(sources.front())) return sources;
  for (const int edge : kernel.FaceGetEdgesOfType3701(sources.front())) {
    // The edge joins the face and does not replace it: sources {12} become {12, 40} when edge 40
    // coincides with the section's entity.
    if (kernel.EntitiesAreCoincident(edge, cluster.GetEntity())) sources.push_back(edge);
  }
  return sources;
}

// Ties one entity of a section. Each step answers false when the solver does not take it.
class SectionTies {
 public:
  // placed_ is made from the members before it, and members are initialised in the order of their
  // declaration, so it has to stay declared last. It may be null, which both ties check.
  SectionTies(Solver& solver, const SectionClusterData& cluster)
      : solver_(solver),
        section_(*cluster.GetSection()),
        instance_(cluster.GetCutInstance()),
        entity_(cluster.GetEntity()),
        placed_(solver.GetOrMakeGeometry({entity_, section_.GetSectionInstance(instance_)}, true, false)) {}

  // A bond that is there already counts as success, so a second call adds nothing and still
  // answers true.
  bool TieToPlane() {
    GeometryBase* const plane = solver_.GetOrMakeGeometry(section_.GetSectionPlane());
    return placed_ && plane && Bind(DimSysDTypeCoincident, *placed_, *plane, nullptr) != Outcome::Refused;
  }

  // Bonds the section's entity to one source in the cut instance, then brings the source into the
  // body star. For free-form sources the bond runs to the entity's geometry without an instance,
  // and the entity also joins the set of the blend.
  bool TieToSource(int source) {
    if (!placed_) return false;
    const bool isFreeForm = Geometry::EntityIsFreeForm(source);
    const RefDefPair pair{source, instance_};
    Geometry* geometry = solver_.GetOrMakeGeometry(pair, true, false);
    // A free-form source that has no geometry in the cut instance may still get one without an
    // instance. Other sources have no such second try and are refused below.
    if (!geometry && isFreeForm) geometry = solver_.GetOrMakeGeometry({source, nullptr}, true, true);
    // What lies on free-form geometry is held in the part itself.
    Geometry* const own = isFreeForm ? solver_.GetOrMakeGeometry({entity_, nullptr}, true, false) : placed_;
    if (!geometry || !own) return false;

    Vec help;
    // The bond is made in the part, but the help point is taken from where the section shows the
    // entity.
    if (isFreeForm) placed_->GetLocation(help, true);
    const Outcome outcome = Bind(GetBondType(source), *own, *geometry, isFreeForm ? &help : nullptr);
    // A bond found in place ends the work with true, before the blend and the star are touched.
    // Those steps belong to a newly made bond.
    if (outcome != Outcome::Bound) return outcome == Outcome::WasBound;
    if (isFreeForm && !JoinBlend(source, *own)) return false;
    AddToStar(pair);
    return true;
  }

 private:
  // WasBound is kept apart from Bound because TieToSource goes on after a new bond only, while
  // TieToPlane takes both as success.
  enum class Outcome { Bound, WasBound, Refused };

  Outcome Bind(DimSysDType type, Geometry& geometry, GeometryBase& other, const Vec* help) {
    // The type is part of the question: a coincident bond between the same two does not stop one
    // around the spine.
    if (solver_.HasBondBetween(&geometry, &other, type)) return Outcome::WasBound;
    // Refused covers both a bond that could not be created and one that AddToQuaSen turned down.
    TypedBond* const bond = TypedBond::Create(solver_.GetDimSys(), type, &geometry, &other, 0, help);
    return bond && bond->AddToQuaSen() ? Outcome::Bound : Outcome::Refused;
  }

  DimSysDType GetBondType(int source) const {
    BXUtils kernel;
    // A plane through the axis of a torus cuts it in circles of the tube, whose centres lie on the
    // spine. All three conditions must hold; an edge cut from a torus by a plane beside the axis
    // gets the plain coincident bond.
    const bool isAroundSpine = kernel.EntityIsEdge(entity_) &&
                               kernel.EntityGetGeometryClass(source) == EntityClass::Torus &&
                               section_.IsTheAxisOnSectionPlane(source, instance_->GetXform());
    return isAroundSpine ? DimSysDTypeCoincidentAroundSpine : DimSysDTypeCoincident;
  }

  // Puts the entity's geometry into the body level set that the blend and its unders share in the
  // cut instance, so that it moves with them.
  bool JoinBlend(int source, Geometry& own) {
    Behaviours behaviours;
    if (!CollectSectionBlendBehaviours(solver_.GetInteraction(), source, instance_, behaviours)) return false;
    // Empty means that the source is no blend. There is nothing to join, and that is no failure.
    if (behaviours.empty()) return true;
    std::vector<RefDefBehaviourPair> members;
    for (const auto& [pair, behaviour] : behaviours) members.push_back({pair, behaviour});
    const EntityGroup* const group = solver_.MakeEntityGroup(members, false, nullptr, nullptr);
    Set* const set = group ? group->GetBodyLevelSet(instance_) : nullptr;
    if (set) solver_.UnionGeometryWithSet(set, &own);
    // The pointer answers as a bool: false when there was no group or no set in it.
    return set;
  }

  void AddToStar(const RefDefPair& pair) {
    BodyStar* const star = solver_.GetBodyStar(instance_->GetQORPart());
    // A part without a star needs no entry, and the tie still counts as made.
    if (!star) return;
    const std::vector<Reference*> references =
        BaseOf(solver_.GetInteraction())->FindAllInReferenceMap(pair.entity, pair.instance);
    // The first reference to the pair decides the behaviour. Without one, the behaviour of the
    // section's own entity is used in place of the source's.
    star->AddReference(
        pair, references.empty() ? GetBehaviour(solver_.GetInteraction(), entity_) : references.front()->GetBehaviour(),
        GeometrySubtype::Whole);
  }

  // Solver and section are held by reference, so both must outlive this object. AddSectionCluster
  // keeps it on the stack for one cluster.
  Solver& solver_;
  const Section& section_;
  Instance* const instance_;
  const int entity_;
  Geometry* const placed_;  // where the section shows it
};

// The entity is tested as a curve, its sources as any geometry. An edge with a plain curve
// therefore still counts as free-form when one of its sources is.
bool IsEntityOrSectionSourceFreeForm(int entity, const Section& section) {
  std::vector<int> sources;
  section.GetSourceEntities(entity, sources);
  return Geometry::EntityIsFreeFormCurve(entity) || std::ranges::any_of(sources, Geometry::EntityIsFreeForm);
}

// The edge and what it was cut from, with their behaviours. False when that is not supported.
bool CollectSectionEdgeBehaviours(Interaction* interaction, const SectionClusterData& cluster, Behaviours& behaviours) {
  const Section& section = *cluster.GetSection();
  Instance* const instance = cluster.GetCutInstance();
  // The assignment drops what the map held before. The edge is paired with the section's instance,
  // its sources below with the instance that was cut.
  behaviours = {
      {{cluster.GetEntity(), section.GetSectionInstance(instance)}, GetBehaviour(interaction, cluster.GetEntity())}};
  for (const int source : section.GetSourceEntities(instance, cluster.GetEntity())) {
    behaviours.try_emplace({source, instance}, GetBehaviour(interaction, source));
    // On false the map may hold part of the pairs, so callers must not use it then.
    if (!CollectSectionBlendBehaviours(interaction, source, instance, behaviours)) return false;
  }
  return true;
}

// Holds the axis, centre or spine plane of round sources to the section plane, as far as they lie
// right for it now. Sources of other shapes get nothing here.
void AddSectionSourceEntityConstraints(Solver& solver, const SectionClusterData& cluster) {
  const Section& section = *cluster.GetSection();
  Instance* const instance = cluster.GetCutInstance();
  const Xform& place = instance->GetXform();
  GeometryBase* const plane = solver.GetOrMakeGeometry(section.GetSectionPlane());
  const auto bind = [&](int source, GeometrySubtype subtype, std::size_t index, DimSysDType type) {
    std::vector<GeometryBase*> constructions;
    solver.GetOrMakeConstructionGeometry(subtype, {source, instance}, constructions);
    // Too few constructions, or a bond of this type already there, means nothing to do. The spine
    // plane has index 2, so it needs a list of at least three.
    if (index >= constructions.size() || solver.HasBondBetween(constructions[index], plane, type)) return;
    TypedBond::Add(type, {constructions[index], plane});
  };

  for (const int source : section.GetSourceEntities(instance, cluster.GetEntity())) {
    const EntityClass shape = BXUtils().EntityGetGeometryClass(source);
    // This is the one bond a sphere can get, since the next test skips it.
    if (shape == EntityClass::Sphere && section.IsCentreOnSectionPlane(source, place)) {
      bind(source, GeometrySubtype::Centre, 0, DimSysDTypeCoincident);
    }
    if (shape != EntityClass::Cylinder && shape != EntityClass::Cone && shape != EntityClass::Torus) continue;
    // Coincidence is asked first because an axis in the plane is parallel to it as well, and would
    // otherwise get the weaker bond.
    if (section.IsTheAxisOnSectionPlane(source, place)) {
      bind(source, GeometrySubtype::Axis, 0, DimSysDTypeCoincident);
    } else if (section.IsTheAxisParallelToSectionPlane(source, place)) {
      bind(source, GeometrySubtype::Axis, 0, DimSysDTypeParallel);
    }
    // Here the axis stands square to the section plane, so neither of the two cases above has
    // applied to this torus.
    if (shape == EntityClass::Torus && section.IsTorusSpinePlaneCoincidentToSectionPlane(source, place)) {
      bind(source, GeometrySubtype::Centre, kSpinePlane, DimSysDTypeCoincident);
    }
  }
}

// A free-form edge of the cut and what it was cut from keep their places to the plane.
void AddSectionInstanceToPlane(Solver& solver, const SectionClusterData& cluster, QOR::ResultType& result) {
  Behaviours behaviours;
  std::vector<RefDefBehaviourPair> members;
  const bool isFreeForm = IsEntityOrSectionSourceFreeForm(cluster.GetEntity(), *cluster.GetSection());
  if (isFreeForm && CollectSectionEdgeBehaviours(solver.GetInteraction(), cluster, behaviours)) {
    // When the edge is not free-form or its blends are not supported, members stays empty, and so
    // group, set and plane below all come out null.
    for (const auto& [pair, behaviour] : behaviours) members.push_back({pair, behaviour});
  }
  EntityGroup* const group = members.empty() ? nullptr : solver.MakeEntityGroup(members, false, nullptr, nullptr);
  Set* const set = group ? group->GetGlobalSet() : nullptr;
  const RefDefPair planePair = cluster.GetSection()->GetSectionPlane()->GetRefDefPair();
  GeometryBase* const plane = set ? solver.GetOrMakeGeometry(planePair, true, false) : nullptr;
  if (plane) {
    plane->AddToQuaSen();
    // The plane joins the global set of the group, which ties the edge and its sources to it
    // without a bond for each.
    solver.UnionGeometryWithSet(set, plane);
  } else if (BaseOf(solver.GetInteraction())->GetConfigureOptions()->GetUnsupportedGeometryChecking()) {
    result = QOR::ResultTypeSectionEdgesMissing;
  }
}

}  // namespace

std::vector<RefDefPair> SolverSheetmetal::GetPairsHeldWithSection(const SectionClusterData& cluster) const {
  Behaviours behaviours;
  std::vector<RefDefPair> held;
  const Reference* const plane = cluster.GetSection()->GetSectionPlane();
  // The plane is tested first because its pair is needed at the end. An empty list is the answer
  // whenever one of these conditions fails.
  if (!plane || !BXUtils().EntityIsEdge(cluster.GetEntity()) ||
      !IsEntityOrSectionSourceFreeForm(cluster.GetEntity(), *cluster.GetSection()) ||
      !CollectSectionEdgeBehaviours(interaction_, cluster, behaviours)) {
    return held;
  }
  for (const auto& [pair, behaviour] : behaviours) held.push_back(pair);
  // The plane's pair comes last, after the edge, its sources and the unders of their blends.
  held.push_back(plane->GetRefDefPair());
  return held;
}

// Asks for a free-form edge, or one with a free-form source, whose pairs can be collected; no
// source has to be a blend for true. The map is optional and is filled on success only.
bool SolverSheetmetal::IsSectionEdgeOfFreeFormBlend(const SectionClusterData& edge, Behaviours* behaviours) const {
  Behaviours found;
  const bool isFreeForm =
      BXUtils().EntityIsEdge(edge.GetEntity()) && IsEntityOrSectionSourceFreeForm(edge.GetEntity(), *edge.GetSection());
  if (!isFreeForm || !CollectSectionEdgeBehaviours(interaction_, edge, found)) return false;
  if (behaviours) behaviours->merge(found);
  return true;
}

bool SolverSheetmetal::IsSectionEdgeOfBlendSource(const SectionClusterData& edge, int source, Behaviours* behaviours,
                                                  QOR::ResultType* result) const {
  Behaviours found;
  // False has two meanings, and the result tells them apart: the code is set for a blend that is
  // not supported, while a source that is no blend leaves it alone.
  if (!CollectSectionBlendBehaviours(interaction_, source, edge.GetCutInstance(), found)) {
    if (result) *result = QOR::ResultTypeSectionEdgesMissing;
    return false;
  }
  // Judged on the local map, since the caller's may already hold pairs from other sources.
  const bool isBlend = !found.empty();
  if (behaviours) behaviours->merge(found);
  return isBlend;
}

bool SolverSheetmetal::IsSectionEdgeOfBlendSources(const SectionClusterData& edge, const std::vector<int>& sources,
                                                   Behaviours* behaviours) const {
  bool isFound = IsSectionEdgeOfFreeFormBlend(edge, behaviours);
  for (const int source : sources) {
    // Without a map to fill, the first hit settles the answer. With one, the loop runs on to
    // collect the pairs of the remaining sources too.
    if (isFound && !behaviours) break;
    if (Geometry::EntityIsFreeForm(source) && IsSectionEdgeOfBlendSource(edge, source, behaviours)) isFound = true;
  }
  return isFound;
}

bool SolverSheetmetal::IsSectionEdgeOfBlend(const SectionClusterData& edge, Behaviours* behaviours) const {
  return IsSectionEdgeOfBlendSources(
      edge, edge.GetSection()->GetSourceEntities(edge.GetCutInstance(), edge.GetEntity()), behaviours);
}

bool SolverSheetmetal::IsSectionEdgeOfDependentBlend(const SectionClusterData& edge, int face,
                                                     Behaviours* behaviours) const {
  std::vector<int> dependents;
  BaseOf(interaction_)->Model()->EntityGetDependentBlends(face, dependents);
  std::vector<int> sources = edge.GetSection()->GetSourceEntities(edge.GetCutInstance(), edge.GetEntity());
  // Keeps the sources that are blends dependent on the face. The test of the edge itself, made
  // first in the call below, goes by the cluster and not by this list.
  std::erase_if(sources, [&](int source) { return std::ranges::count(dependents, source) == 0; });
  return IsSectionEdgeOfBlendSources(edge, sources, behaviours);
}

// What the solver does not take stays out, unless the host wants to hear of it. So does a section whose plane has gone.
void SolverSheetmetal::AddSectionCluster(const SectionClusterData& cluster, QOR::ResultType& result) {
  const int entity = cluster.GetEntity();
  const bool isChecked = BaseOf(interaction_)->GetConfigureOptions()->GetUnsupportedGeometryChecking();
  if (!cluster.GetSection()->GetSectionPlane()) {
    if (isChecked) result = QOR::ResultTypeSectionEdgesMissing;
    return;
  }
  // Free-form edges are held through a shared set with the plane, so they leave here before the
  // bonds of SectionTies.
  if (BXUtils().EntityIsEdge(entity) && IsEntityOrSectionSourceFreeForm(entity, *cluster.GetSection())) {
    AddSectionInstanceToPlane(solver_, cluster, result);
    return;
  }
  // An entity that is not taken here gets no ties at all, whether or not checking is on.
  bool isOk = solver_.AddEntityToBodyStarMap(entity);
  if (isOk) {
    SectionTies ties(solver_, cluster);
    isOk = ties.TieToPlane();
    for (const int source : GetSources(cluster)) {
      // TieToSource stands before isOk so that it runs even after a failure. If the plane is
      // refused with two sources, both are still tied without checking and neither with it; isOk
      // stays false in both cases.
      if (isOk || !isChecked) isOk = ties.TieToSource(source) && isOk;
    }
    // Without checking, these are added even after a refused tie, so the solver holds what it can.
    if (isOk || !isChecked) AddSectionSourceEntityConstraints(solver_, cluster);
  }
  if (!isOk && isChecked) result = QOR::ResultTypeSectionEdgesMissing;
}

// Goes by the interaction of the instance given, not by the solver's own. The first section that
// knows the instance decides.
Instance* SolverSheetmetal::GetCutInstance(Instance* sectionInstance) const {
  for (const Section* const section : BaseOf(sectionInstance->GetInteraction())->GetSections()) {
    if (Instance* const cut = section->GetCutInstance(sectionInstance)) return cut;
  }
  return nullptr;
}

bool SolverSheetmetal::IsASectionInstance(Instance* instance) const {
  return interaction_ && std::ranges::any_of(BaseOf(interaction_)->GetSections(), [instance](const Section* section) {
           return section->IsASectionInstance(instance);
         });
}

Reference* SolverSheetmetal::GetSectionPlaneForInstance(Instance* instance) const {
  for (const Section* const section : BaseOf(interaction_)->GetSections()) {
    // Null can also come from here, when the section is found but its plane has gone.
    if (section->GetCutInstance(instance)) return section->GetSectionPlane();
  }
  return nullptr;
}

}  // namespace VOVERAD019
