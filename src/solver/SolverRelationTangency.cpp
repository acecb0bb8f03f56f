// Tangency at an edge, which two geometries keep where they touch.

#include <algorithm>

#include "adaptors/kernel/BXUtils.h"
#include "adaptors/kernel/KernelRecords.h"
#include "geometry/Tolerances.h"
#include "interaction/InteractionBase.h"
#include "interaction/Reference.h"
#include "relations/EquivalenceClass.h"
#include "relations/FoundDataManager.h"
#include "relations/Relation.h"
#include "solver/EntityGroup.h"
#include "solver/Solver.h"
#include "solver/SolverHeightLockedBcurve.h"
#include "solver/SolverRelation.h"
#include "solver/dimsys/TypedBond.h"
#include "solver/geometry/Geometry.h"
#include "solver/nodes/Set.h"

namespace VOVERAD019 {
namespace {

// The end of one of the edges where they touch: at the help point, where they meet, or any. 0 without ends.
int FindTangencyVertex(const Relation& relation, int edge, int other) {
  BXUtils bx;
  Vec help;
  if (relation.HasSingleHelpPoint(help)) {
    for (const int entity : {edge, other}) {
      const KernelTags ends = bx.EdgeGetVertices(entity);
      // An edge with two equal entries has no distinct ends to choose from, so the other edge is
      // tried.
      if (ends.size() == 2 && ends[0] == ends[1]) continue;
      // An entry can be 0, which is tested before its position is asked for.
      const auto found = std::ranges::find_if(
          ends, [&](int vertex) { return vertex && ArePositionsCoincident(bx.VertexGetPosition(vertex), help); });
      if (found != ends.end()) return *found;
    }
  }
  // Reached without a single help point, or when no end lies on it. A vertex that both edges share
  // goes before one that belongs to just one of them.
  const KernelTags common = bx.EdgesGetCommonVertices(edge, other);
  if (!common.empty()) return common.front();
  for (const int entity : {edge, other}) {
    for (const int vertex : bx.EdgeGetVertices(entity)) {
      if (vertex) return vertex;
    }
  }
  return 0;
}

DimSysDType GetTangencyType(DimSysGType first, DimSysGType second) {
  // Two lines that are tangent where they touch are one and the same line, so coincidence says it
  // all.
  return first == DimSysGTypeLine && second == DimSysGTypeLine ? DimSysDTypeCoincident : DimSysDTypeTangent;
}

bool IsLineOrCircle(DimSysGType type) { return type == DimSysGTypeLine || type == DimSysGTypeCircle; }

}  // namespace

// False when the relation holds anywhere else.
bool SolverRelation::AddTangentAtEdgeBonds() {
  Relation::RefDefPairs first, second;
  Solver::PairMap mapping;
  // The two lists run in parallel: first[i] touches second[i]. The mapping goes along to
  // SetTangentAtEdgeBondHelpData, which needs it to find the joined member for a reference.
  if (!relation_.IsTangentAtEdgeRelation(&first, &second, false, &mapping)) return false;
  const std::vector<EquivalenceClass*> classes = relation_.IsBetweenEquivalenceClasses();
  // Without two classes the references themselves are joined. The mapping is then empty, so no
  // help data is carried over from the relation.
  if (classes.size() != 2) return AddTangencyOf(ListReferences(), {});

  // Of the members that their classes hold, one pair does for all.
  const Interaction& interaction = *relation_.GetInteraction();
  bool isHeld = false, isMade = true;
  for (std::size_t i = 0; i < first.size(); ++i) {
    Reference* const a = BaseOf(interaction).FindInReferenceMap(first[i].entity, first[i].instance);
    Reference* const b = BaseOf(interaction).FindInReferenceMap(second[i].entity, second[i].instance);
    if (!a || !b) continue;
    const FoundDataManager& found = BaseOf(relation_.GetInteraction())->GetFoundDataManager();
    const bool areInClasses = !found.IsMembershipRelaxed(a, classes[0]) && !found.IsMembershipRelaxed(b, classes[1]);
    // For pairs inside both classes the exchange gives false once and true from then on, so the
    // first gets the bond and the others are skipped. A pair outside them is joined on its own
    // unless one of its sides is relaxed. With pairs 0 and 1 inside and pair 2 outside but not
    // relaxed, bonds are asked for 0 and 2.
    if (areInClasses ? std::exchange(isHeld, true) : IsRelaxed(a) || IsRelaxed(b)) continue;
    isMade = AddTangencyOf({{a, GeometrySubtype::Whole}, {b, GeometrySubtype::Whole}}, mapping);
  }
  return isMade;
}

// Needs at least two references and looks at the first two. The class of each entity decides what
// stands in for it: a B-curve or its end tangent, a line at the end of a conic, or else the
// geometry of the reference.
bool SolverRelation::AddTangencyOf(const ReferenceList& references, const Solver::PairMap& mapping) {
  Solver::Tangency tangency;
  for (std::size_t i = 0; i < 2; ++i) {
    const auto& [reference, subtype] = references[i];
    const int entity = reference->GetEntityTag();
    const int other = references[1 - i].first->GetEntityTag();
    switch (BXUtils().EntityGetGeometryClass(entity)) {
      case EntityClass::Bcurve:
        tangency.ends[i] = FindTangencyEnd(entity, other, tangency.position);
        break;
      case EntityClass::Conic:
        tangency.ends[i] = {MakeTangentOfConic(entity, other)};
        break;
      default:
        tangency.ends[i] = {GetReferenceGeometry(reference, subtype)};
    }
    // Both ends must be there before a bond is made, so a failure here leaves no bond behind.
    if (!tangency.ends[i].geometry) return false;
  }
  std::vector<Bond*> made;
  const bool isMade = solver_.MakeTangentAtEdgeBond(tangency, &relation_, mapping, made);
  // The bonds are taken over even if the call failed: MakeTangentAtEdgeBond lists a bond before it
  // adds it to the library.
  bonds_.insert(bonds_.end(), made.begin(), made.end());
  return isMade;
}

// Of a B-curve. One that keeps its height is tangent with the line at its end.
Solver::TangencyEnd SolverRelation::FindTangencyEnd(int edge, int other, std::optional<Vec>& position) {
  const int vertex = FindTangencyVertex(relation_, edge, other);
  if (!vertex) return {};
  // The position is what MakeTangentAtEdgeBond later turns into curve parameters. It is set for
  // B-curves only, so a tangency without one gets no parameters there.
  position = BXUtils().VertexGetPosition(vertex);
  if (!solver_.IsHeightLockedBcurveEdge(edge)) {
    // The vertex may have come from the other edge. Only if this edge has a matching one is the
    // end marked as being at a vertex.
    return {solver_.GetOrMakeGeometry({edge, nullptr}, true, false),
            BXUtils().EdgeFindMatchingVertex(vertex, edge) != 0};
  }
  SolverHeightLockedBcurve* const curve = solver_.GetOrMakeSolverHeightLockedBcurve(edge);
  return {curve ? curve->GetOrMakeTangentGeomAtVertexPosition(vertex) : nullptr};
}

// A line at its end, which goes with what the conic moves with.
GeometryBase* SolverRelation::MakeTangentOfConic(int edge, int other) {
  // The vertex found may be that of the other edge, while the tangent is asked of this one, so it
  // is first exchanged for the matching vertex here.
  const int vertex = BXUtils().EdgeFindMatchingVertex(FindTangencyVertex(relation_, edge, other), edge);
  const auto groups = solver_.GetEntityGroups().find({edge, nullptr});
  // A conic that is in no group has nothing for the line to move with. The result is then null,
  // and AddTangencyOf gives up.
  const bool isInGroup = groups != solver_.GetEntityGroups().end() && !groups->second.empty();
  Set* const moving = isInGroup ? groups->second.front()->GetBodyLevelSetForEnt(edge) : nullptr;
  GeometryDefinition line;
  if (!vertex || !moving || !BXUtils().EdgeGetTangentAtVertex(edge, vertex, line.axis)) return nullptr;
  line.position = BXUtils().VertexGetPosition(vertex);
  GeometryBase* const tangent = solver_.MakeConstructionGeometryFromDefinition(nullptr, EntityClass::Line, line, true);
  if (!tangent) return nullptr;
  // Registered so that CountProfileGeometries counts the line. Otherwise the pair would fall short
  // of two and go to the library as a relationship.
  solver_.AddProfileAuxiliaryGeometry(tangent);
  // In the same set the line follows the body of the conic, and a bond on the line thus acts on
  // the conic.
  moving->AddGeometry(tangent);
  return tangent;
}

bool Solver::MakeTangentAtEdgeBond(const Tangency& tangency, Relation* relation, const PairMap& mapping,
                                   std::vector<Bond*>& bonds) {
  const std::vector<GeometryBase*> geometries = {tangency.ends[0].geometry, tangency.ends[1].geometry};
  // With one profile geometry and one from elsewhere the count is 1, and the pair only joins the
  // pending list. No bond comes back then. Those that ProcessListsForAddBonds makes later reach
  // the relation through AddBond.
  if (CountProfileGeometries(geometries) != 2) {
    MakeJXMRelationship(geometries, JXMRelationshipTypeTangentAtEdge, relation);
    return true;
  }
  DimSysGType first{}, second{};
  // A geometry that has no type in the library gets no bond, which is not treated as a failure.
  if (!geometries[0]->GetGType(first) || !geometries[1]->GetGType(second)) return true;
  const DimSysDType type = GetTangencyType(first, second);
  TypedBond* const bond = TypedBond::Create(*dimSys_, type, geometries);
  if (!bond) return false;
  // Has to come before the loop below, which leaves alone each geometry that already has help data
  // and would otherwise compute parameters for it.
  if (relation) SetTangentAtEdgeBondHelpData(*relation, *bond, mapping);

  // Lines and circles among themselves need no starting parameters. As soon as one side is another
  // kind of curve, both sides are looked at.
  const bool needsHelp = tangency.position && !(IsLineOrCircle(first) && IsLineOrCircle(second));
  for (int i = 0; needsHelp && i < 2; ++i) {
    HelpData known;
    const auto* const curve = dynamic_cast<const Geometry*>(geometries[i]);
    if (!curve || !TypedBond::DoesGeometryRequireHelpDataForBond(curve, type, geometries[1 - i]) ||
        bond->GetHelpData(geometries[i], known)) {
      continue;
    }
    double u = 0, v = 0;
    // The touching point is expressed in the parameters of the curve. If that fails, the bond goes
    // on without help for this side.
    if (BXUtils().EntityParameteriseVector(curve->GetEntityTag(), *tangency.position, &u, &v)) {
      bond->SetHelpParams(i, u, v, tangency.ends[i].isAtVertex);
    }
  }
  // Listed before it is added, so that the caller gets hold of the bond even if the library
  // refuses it.
  bonds.push_back(bond);
  return bond->AddToQuaSen();
}

// What the relation says of a class goes to the member that the bond joins.
void Solver::SetTangentAtEdgeBondHelpData(const Relation& relation, TypedBond& bond, const PairMap& mapping) const {
  HelpDataMap helpData;
  for (const ReferenceBase* const reference : relation.GetReferences()) {
    const HelpData* const help = relation.GetReferenceHelpData(reference);
    // The key is the pair that the relation names, the value the pair that is really joined. A
    // reference without help data, or without an entry, adds nothing.
    const auto joined = mapping.find(reference->GetRefDefPair());
    if (!help || joined == mapping.end()) continue;
    if (Geometry* const geometry = FindGeometry(joined->second, false)) helpData.emplace(geometry, *help);
  }
  if (!helpData.empty()) bond.SetHelpData(helpData, false);
}

void Solver::AddProfileAuxiliaryGeometry(GeometryBase* geometry) { profileAuxiliaryGeometries_.insert(geometry); }

// Those that belong to a profile, or were made for one.
int Solver::CountProfileGeometries(const std::vector<GeometryBase*>& geometries) const {
  return static_cast<int>(std::ranges::count_if(geometries, [this](GeometryBase* geometry) {
    // A construction geometry is no Geometry, so the cast gives null and only the registered set
    // can make it count. A geometry that is listed twice counts twice.
    const auto* const entity = dynamic_cast<const Geometry*>(geometry);
    return (entity && BaseOf(interaction_)->IsProfileEntity(entity->GetEntityTag())) ||
           profileAuxiliaryGeometries_.contains(geometry);
  }));
}

}  // namespace VOVERAD019
