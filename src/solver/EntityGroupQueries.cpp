/*
 * Answers questions about a group of entity and instance pairs: which sets its geometry lies in,
 * whether those sets can move, and what its solve status is. Most answers start from GetSets,
 * which gathers the set of the global geometry and the sets of the body-level geometries. The
 * body-level geometries are kept by instance, with null as a key of its own for what lies outside
 * instances. The solve status combines these sets with the bonds that tie geometry inside a part
 * to the global set.
 */
#include <algorithm>

#include "interaction/Instance.h"
#include "solver/BodyStar.h"
#include "solver/EntityGroup.h"
#include "solver/Solver.h"
#include "solver/StarElement.h"
#include "solver/dimsys/Bond.h"
#include "solver/geometry/Geometry.h"
#include "solver/nodes/Set.h"

namespace VOVERAD019 {

// Stops at the first member whose supports fail, so later members are not asked. The flag then
// stays false.
bool EntityGroup::AddSupports(GNode*) {
  hasCalledAddSupports_ = std::ranges::all_of(
      members_, [this](const RefDefBehaviourPair& member) { return solver_.AddSupportsForRefDefPair(member.pair); });
  return hasCalledAddSupports_;
}

// Filled from members_ on the first call and kept. A later change to members_ shows here only
// after pairs_ is reset.
const EntityGroup::PairSet& EntityGroup::GetRefDefPairs() const {
  if (!pairs_) {
    pairs_.emplace();
    for (const auto& [pair, behaviour] : members_) pairs_->insert(pair);
  }
  return *pairs_;
}

std::vector<RefDefPair> EntityGroup::GetRefDefPairList() const {
  std::vector<RefDefPair> pairs;
  for (const auto& [pair, behaviour] : members_) pairs.push_back(pair);
  return pairs;
}

// Null is a valid key here. An instance that is not in the map and an entry without geometry both
// give null.
Set* EntityGroup::GetBodyLevelSet(Instance* instance) const {
  const auto geometry = bodyLevelGeometries_.find(instance);
  return geometry == bodyLevelGeometries_.end() || !geometry->second ? nullptr : geometry->second->GetSet();
}

// An entity that is not known gives null, while a known one with a null instance goes on to the
// set outside instances.
Set* EntityGroup::GetBodyLevelSetForEnt(int entity) const {
  const auto instance = instances_.find(entity);
  if (instance == instances_.end()) return nullptr;
  return instance->second ? GetBodyLevelSet(instance->second) : GetSetOutsideInstances();
}

// The global set stands in only if no member has an instance. With members {face, null} and {face,
// instance}, the second is enough to make the answer null.
Set* EntityGroup::GetSetOutsideInstances() const {
  if (Set* const set = GetBodyLevelSet(nullptr)) return set;
  const bool isPlaced = std::ranges::any_of(members_, [](const auto& member) { return member.pair.instance; });
  return isPlaced ? nullptr : GetGlobalSet();
}

Set* EntityGroup::GetGlobalSet() const { return globalGeometry_ ? globalGeometry_->GetSet() : nullptr; }

// The global geometry decides alone where there is one. Otherwise only the first entry of the map
// is asked.
Set* EntityGroup::GetDragSet() const {
  if (globalGeometry_) return globalGeometry_->GetSet();
  return bodyLevelGeometries_.empty() ? nullptr : GetBodyLevelSet(bodyLevelGeometries_.begin()->first);
}

// The global set comes first. Geometries that share a set list it more than once.
std::vector<Set*> EntityGroup::GetSets() const {
  std::vector<Set*> sets;
  if (Set* const global = GetGlobalSet()) sets.push_back(global);
  for (const auto& [instance, geometry] : bodyLevelGeometries_) {
    if (Set* const set = GetBodyLevelSet(instance)) sets.push_back(set);
  }
  return sets;
}

EntityGroup::Geometries EntityGroup::GetGeometries() const {
  Geometries geometries;
  for (const Set* const set : GetSets()) geometries.insert(set->GetGeometry().begin(), set->GetGeometry().end());
  return geometries;
}

// The answers are in the out parameters, joined by "or" over the sets. The return value says only
// that the question was answered: a group without sets gives able = false and returns true.
bool EntityGroup::IsAbleToMove(bool& able, bool* configured) const {
  able = false;
  if (configured) *configured = false;
  for (Set* const set : GetSets()) {
    bool isConfigured = false;
    // The call stands before "|| able" so that it still runs when able is already true. Otherwise
    // isConfigured would not be filled for the later sets.
    able = set->IsAbleToMove(&isConfigured) || able;
    if (configured) *configured = *configured || isConfigured;
    // Nothing can change any more once able is true and configured is either true or not wanted.
    if (able && (!configured || *configured)) break;
  }
  return true;
}

bool EntityGroup::IsConfigured(bool& configured) const {
  configured = std::ranges::any_of(GetSets(), [](Set* set) { return set->IsConfigured(); });
  return true;
}

// Gathers what belongs to the group by part, then takes from the star element of each instance the
// bonds that tie such geometry to the global set.
std::vector<Bond*> EntityGroup::GetRTConsToCheckForSolveStatusComputation(Interaction* interaction) const {
  std::vector<Bond*> constraints;
  const Set* const global = GetGlobalSet();
  if (!global) return constraints;

  std::vector<std::pair<QORPart, Geometries>> geometriesByPart;
  // The reference holds only until a new part is added, as the vector may reallocate. Finish with
  // one before asking for the next.
  const auto geometriesOf = [&](const QORPart& part) -> Geometries& {
    const auto known = std::ranges::find(geometriesByPart, part, &std::pair<QORPart, Geometries>::first);
    return known == geometriesByPart.end() ? geometriesByPart.emplace_back(part, Geometries()).second : known->second;
  };
  for (const auto& [pair, behaviour] : members_) {
    const QORPart part = PartOf(interaction, pair);
    Geometry* const geometry = solver_.FindGeometry({pair.entity, nullptr}, false);
    if (part.IsNotNull() && geometry) geometriesOf(part).insert(geometry);
  }

  for (const auto& [instance, geometry] : bodyLevelGeometries_) {
    if (!instance || instance->GetQORPart().IsNull() || !GetBodyLevelSet(instance)) continue;
    Geometries& ofPart = geometriesOf(instance->GetQORPart());
    // The two orientation lines of an instance count as geometry of the group too, so bonds on
    // them are found as well.
    if (const auto lines = orientations_.find(instance); lines != orientations_.end()) {
      ofPart.insert({lines->second.first, lines->second.second});
    }
    const BodyStar* const star = solver_.GetBodyStar(instance->GetQORPart());
    const StarElement* const element = star ? star->GetStarElement(instance) : nullptr;
    if (!element) continue;
    // A bond may name its two geometries in either order, so this is asked both ways round.
    const auto ties = [&](GeometryBase* inPart, const GeometryBase* inAssembly) {
      return ofPart.contains(inPart) && inAssembly && inAssembly->GetSet() == global;
    };
    std::ranges::copy_if(element->GetRTCons(), std::back_inserter(constraints), [&](const Bond* bond) {
      return ties(bond->GetGeom(0), bond->GetGeom(1)) || ties(bond->GetGeom(1), bond->GetGeom(0));
    });
  }
  return constraints;
}

bool EntityGroup::ComputeSolveStatus(Interaction* interaction, QOR::SolveStatus& status) const {
  status = {};
  std::vector<Bond*> bonds = GetRTConsToCheckForSolveStatusComputation(interaction);
  // Must come before the extraction, which gets only bonds that have a node.
  std::erase_if(bonds, [](const Bond* bond) { return !bond->DoesQuaSenNodeExist(); });
  const std::vector<Set*> sets = GetSets();
  const std::vector<GNode*> nodes(sets.begin(), sets.end());
  std::vector<Bond*> chosenBonds;
  std::vector<GNode*> chosenNodes;
  // The first call fills the chosen bonds and nodes that the second one reads, and the second is
  // skipped if the first fails.
  return solver_.ExtractNodesForSolveStatus(bonds, nodes, chosenBonds, chosenNodes, status, false) &&
         solver_.ExtractSolveStatusFromInputStatus(chosenBonds, chosenNodes, status, false);
}

}  // namespace VOVERAD019
