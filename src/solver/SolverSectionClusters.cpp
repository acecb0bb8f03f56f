// What a section has left of an instance lies in the section's plane, and on what it was left of.

#include <algorithm>

#include "adaptors/kernel/BXUtils.h"
#include "configure/ConfigureOptions.h"
#include "host/Enums.h"
#include "host/Result.h"
#include "interaction/Instance.h"
#include "interaction/Interaction.h"
#include "interaction/Reference.h"
#include "sheetmetal/Section.h"
#include "sheetmetal/SectionClusterData.h"
#include "solver/BodyStar.h"
#include "solver/EntityGroup.h"
#include "solver/Solver.h"
#include "solver/dimsys/TypedBond.h"
#include "solver/geometry/Geometry.h"
#include "solver/nodes/Set.h"

namespace VOVERAD019 {
namespace {

using Behaviours = std::map<RefDefPair, QOR::ReferenceBehaviour, RefDefPairLessThan>;

QOR::ReferenceBehaviour GetBehaviour(Interaction* interaction, int entity) {
  // Modelling is the answer unless FindBehaviourForEntity writes another.
  QOR::ReferenceBehaviour behaviour = QOR::ReferenceBehaviourModelling;
  Reference::FindBehaviourForEntity(interaction, entity, behaviour);
  return behaviour;
}

// A blend keeps its place to what it rests on, unless that is a blend too. Adds what keeps together; false when that is
// not supported.
bool CollectSectionBlendBehaviours(Interaction* interaction, int entity, Instance* instance, Behaviours& behaviours) {
  std::vector<int> unders;
  // An entity that is no blend is supported but adds nothing, so callers must take an unchanged
  // map together with true as a normal result.
  if (!interaction->EntityIsBlend(entity)) return true;
  interaction->EntityGetBlendUnders(entity, unders);
  // Checked before the first insertion, so a refused blend leaves the map as it was.
  if (std::ranges::any_of(unders, [interaction](int under) { return interaction->EntityIsBlend(under); })) return false;
  behaviours.try_emplace({entity, instance}, GetBehaviour(interaction, entity));
  for (const int under : unders) behaviours.try_emplace({under, instance}, GetBehaviour(interaction, under));
  return true;
}

// A face that was cut along an open edge of its own brings the edge along.
std::vector<int> GetSources(const SectionClusterData& cluster) {
  BXUtils kernel;
  std::vector<int> sources = cluster.GetSection()->GetSourceEntities(cluster.GetCutInstance(), cluster.GetEntity());
  // Only a single source that is a face is looked at further. Several sources, an edge or an empty
  // list go back unchanged.
  if (sources.size() != 1 || !kernel.EntityIsFace(sources.front())) return sources;
  for (const int edge : kernel.FaceGetEdgesOfType3701(sources.front())) {
    if (kernel.EntitiesAreCoincident(edge, cluster.GetEntity())) sources.push_back(edge);
  }
  return sources;
}

// Ties one entity of a section. Each step answers false when the solver does not take it.
class SectionTies {
 public:
  // placed_ may come out null, so both ties test it before use. Creating the object adds no bonds.
  SectionTies(Solver& solver, const SectionClusterData& cluster)
      : solver_(solver),
        section_(*cluster.GetSection()),
        instance_(cluster.GetCutInstance()),
        entity_(cluster.GetEntity()),
        placed_(solver.GetOrMakeGeometry({entity_, section_.GetSectionInstance(instance_)}, true, false)) {}

  // A bond that was there already counts as success, so the tie may be asked for repeatedly.
  bool TieToPlane() {
    GeometryBase* const plane = solver_.GetOrMakeGeometry(section_.GetSectionPlane());
    return placed_ && plane && Bind(DimSysDTypeCoincident, *placed_, *plane, nullptr) != Outcome::Refused;
  }

  // Binds the cut entity to one thing it was cut from. For an ordinary source both ends are taken
  // in their instances. For a free-form one the cut entity is taken without an instance, the
  // source falls back to that form too if its instance has no geometry, and the bond gets a help
  // point read from placed_.
  bool TieToSource(int source) {
    if (!placed_) return false;
    const bool isFreeForm = Geometry::EntityIsFreeForm(source);
    const RefDefPair pair{source, instance_};
    Geometry* geometry = solver_.GetOrMakeGeometry(pair, true, false);
    if (!geometry && isFreeForm) geometry = solver_.GetOrMakeGeometry({source, nullptr}, true, true);
    // What lies on free-form geometry is held in the part itself.
    Geometry* const own = isFreeForm ? solver_.GetOrMakeGeometry({entity_, nullptr}, true, false) : placed_;
    if (!geometry || !own) return false;

    Vec help;
    if (isFreeForm) placed_->GetLocation(help, true);
    const Outcome outcome = Bind(GetBondType(source), *own, *geometry, isFreeForm ? &help : nullptr);
    // An existing bond ends the work with true, without joining the blend or adding to the star
    // again. A refused one gives false.
    if (outcome != Outcome::Bound) return outcome == Outcome::WasBound;
    if (isFreeForm && !JoinBlend(source, *own)) return false;
    AddToStar(pair);
    return true;
  }

 private:
  enum class Outcome { Bound, WasBound, Refused };

  Outcome Bind(DimSysDType type, Geometry& geometry, GeometryBase& other, const Vec* help) {
    // Looking for an equal bond first keeps a second one of the same type from being made between
    // the same two geometries.
    if (solver_.HasBondBetween(&geometry, &other, type)) return Outcome::WasBound;
    TypedBond* const bond = TypedBond::Create(solver_.GetDimSys(), type, &geometry, &other, 0, help);
    return bond && bond->AddToQuaSen() ? Outcome::Bound : Outcome::Refused;
  }

  DimSysDType GetBondType(int source) const {
    BXUtils kernel;
    // A plane through the axis of a torus cuts it in circles around the tube, which is the case
    // for the spine bond. It needs all three: the cut entity is an edge, the source is a torus,
    // and the torus axis lies on the section plane. Anything else gets plain coincidence.
    const bool isAroundSpine = kernel.EntityIsEdge(entity_) &&
                               kernel.EntityGetGeometryClass(source) == EntityClass::Torus &&
                               section_.IsTheAxisOnSectionPlane(source, instance_->GetXform());
    return isAroundSpine ? DimSysDTypeCoincidentAroundSpine : DimSysDTypeCoincident;
  }

  // Puts a blend and its unders in one group and unites the cut geometry with that group's set, so
  // that they keep their places to each other. A source that is no blend collects nothing and
  // passes.
  bool JoinBlend(int source, Geometry& own) {
    Behaviours behaviours;
    if (!CollectSectionBlendBehaviours(solver_.GetInteraction(), source, instance_, behaviours)) return false;
    if (behaviours.empty()) return true;
    std::vector<RefDefBehaviourPair> members;
    for (const auto& [pair, behaviour] : behaviours) members.push_back({pair, behaviour});
    const EntityGroup* const group = solver_.MakeEntityGroup(members, false, nullptr, nullptr);
    Set* const set = group ? group->GetBodyLevelSet(instance_) : nullptr;
    if (set) solver_.UnionGeometryWithSet(set, &own);
    return set;
  }

  void AddToStar(const RefDefPair& pair) {
    BodyStar* const star = solver_.GetBodyStar(instance_->GetQORPart());
    // A part without a star is no failure; the tie made by the caller still stands.
    if (!star) return;
    const std::vector<Reference*> references =
        solver_.GetInteraction()->FindAllInReferenceMap(pair.entity, pair.instance);
    star->AddReference(
        pair, references.empty() ? GetBehaviour(solver_.GetInteraction(), entity_) : references.front()->GetBehaviour(),
        GeometrySubtype::Whole);
  }

  // Members are initialised in the order of declaration, and placed_ is built from entity_,
  // section_ and instance_. It has to stay below them.
  Solver& solver_;
  const Section& section_;
  Instance* const instance_;
  const int entity_;
  Geometry* const placed_;  // where the section shows it
};

}  // namespace

// What the solver does not take stays out, unless the host wants to hear of it.
void Solver::AddSectionCluster(const SectionClusterData& cluster, QOR::ResultType& result) {
  const int entity = cluster.GetEntity();
  if (BXUtils().EntityIsEdge(entity) && IsEntityOrSectionSourceFreeForm(entity, *cluster.GetSection())) {
    AddSectionInstanceToPlane(cluster, result);
    return;
  }
  const bool isChecked = interaction_->GetConfigureOptions()->GetUnsupportedGeometryChecking();
  bool isOk = AddEntityToBodyStarMap(entity);
  if (isOk) {
    SectionTies ties(*this, cluster);
    isOk = ties.TieToPlane();
    for (const int source : GetSources(cluster)) {
      // The tie is called before isOk is read, so that short-circuiting cannot skip it. With
      // checking off and sources a and b, a failure at a still lets b be tied, while isOk stays
      // false.
      if (isOk || !isChecked) isOk = ties.TieToSource(source) && isOk;
    }
    if (isOk || !isChecked) AddSectionSourceEntityConstraints(cluster);
  }
  if (!isOk && isChecked) result = QOR::ResultTypeSectionEdgesMissing;
}

// An entity that is not free-form itself still counts when at least one of its sources is.
bool Solver::IsEntityOrSectionSourceFreeForm(int entity, const Section& section) {
  std::vector<int> sources;
  section.GetSourceEntities(entity, sources);
  return Geometry::EntityIsFreeFormCurve(entity) || std::ranges::any_of(sources, Geometry::EntityIsFreeForm);
}

bool Solver::CollectSectionEdgeBehaviours(const SectionClusterData& cluster,
                                          ByPair<QOR::ReferenceBehaviour>& behaviours) {
  const Section& section = *cluster.GetSection();
  Instance* const instance = cluster.GetCutInstance();
  // The cut entity is filed under the section's instance and its sources under the cut instance.
  // For an entity E whose source S is a blend on faces A and B, the map ends up with E, S, A and
  // B.
  Behaviours found = {
      {{cluster.GetEntity(), section.GetSectionInstance(instance)}, GetBehaviour(interaction_, cluster.GetEntity())}};
  for (const int source : section.GetSourceEntities(instance, cluster.GetEntity())) {
    found.try_emplace({source, instance}, GetBehaviour(interaction_, source));
    if (!CollectSectionBlendBehaviours(interaction_, source, instance, found)) return false;
  }
  // The output is filled only after each source has passed, so a false result leaves it untouched.
  behaviours.insert(found.begin(), found.end());
  return true;
}

}  // namespace VOVERAD019
