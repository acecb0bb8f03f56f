/*
 * Drives a Solver and looks up what it has built: geometries, bonds, equations, rules, pattern
 * stars and sheet metal data. Some methods only read the solver's tables and answer null or an
 * empty list when nothing is there. Others first add the class, relation or rule they are asked
 * about, and so change the solver. Pointers that are answered still belong to the solver or its
 * model, not to the caller.
 */
#include "testers/SolverTester.h"

#include <algorithm>

#include "adaptors/kernel/BXUtils.h"
#include "interaction/InteractionBase.h"
#include "interaction/Reference.h"
#include "relations/EquivalenceClass.h"
#include "relations/EquivalenceClassReference.h"
#include "relations/Relation.h"
#include "sheetmetal/WrapCut.h"
#include "solver/GeometrySubtypeConstruction.h"
#include "solver/SameProjectionGeometrySolverConstruction.h"
#include "solver/SolverEquivalenceClass.h"
#include "solver/SolverRelation.h"
#include "solver/dimsys/EqualDistanceConstraint.h"
#include "solver/dimsys/EquationCoefficient.h"
#include "solver/dimsys/TypedBond.h"
#include "solver/geometry/Geometry.h"
#include "solver/geometry/SubstituteGeomProperties.h"
#include "solver/patterns/EntityPatternStar.h"
#include "solver/patterns/SparseEntityPatternStar.h"
#include "solver/rules/SolverRule.h"

namespace VOVERAD019 {

// Drags.

SolvedStatus SolverTester::TestDragByTransform(Solver& solver, GNode* node, const KernelMatrix& change,
                                               DimSysDragTransformation kind) {
  // Axial rotation is the one kind that is passed on. The others, translation among them, go in as
  // a general transformation; TestDragByTranslation names its own kind.
  const bool isRotation = kind == DimSysDragTransformationAxialRotation;
  const bool isExact = BaseOf(solver.GetInteraction())->GetExactDragging();
  // The interaction's setting decides whether the drag asks for the specific result or for a
  // possible one.
  const DimSysTransformData drag{node, change, isRotation ? kind : DimSysDragTransformationGeneral,
                                 isExact ? DimSysDragOptionSpecific : DimSysDragOptionPossible};
  return solver.SolveSystem(&drag, false);
}

SolvedStatus SolverTester::TestDragByTranslation(Solver& solver, GNode* node, const Vec& translation) {
  const bool isExact = BaseOf(solver.GetInteraction())->GetExactDragging();
  // The translation is joined to a default rotation, as the solver takes a whole matrix even for a
  // plain shift.
  const DimSysTransformData drag{node, Xform(Rot(), translation).ToKernelTransform(),
                                 DimSysDragTransformationTranslation,
                                 isExact ? DimSysDragOptionSpecific : DimSysDragOptionPossible};
  return solver.SolveSystem(&drag, false);
}

// Geometry.

void SolverTester::TestUpdateFromQuaSen(Geometry& geometry, const SubstituteGeomProperties& solved) {
  // Without working properties, or when these have no entity class, the geometry is left
  // untouched.
  if (!geometry.working_ || !geometry.working_->entityClass) return;
  *geometry.working_ = solved;
  // The swap must follow the assignment, since it is what exchanges the working properties, now
  // the solved ones, with the others.
  geometry.SwapSubstitutes();
}

GeometryBase* SolverTester::TestFindConstructionGeometry(const Solver& solver, const GeometryBase* source,
                                                         GeometrySubtype subtype) {
  for (const auto& construction : solver.madeConstructionGeometries_) {
    // Source and subtype must both match, as one source can have constructions of several
    // subtypes. The source is compared by address.
    if (construction->GetSource() == source && construction->GetSubtype() == subtype) {
      return construction->GetMainGeometry();
    }
  }
  return nullptr;
}

// Takes a reference, a reference to an equivalence class, or the class itself. A plain reference
// leads straight to its geometry; the other two go through the representative of the class. Other
// objects, and null, end in a null answer.
GeometryBase* SolverTester::TestGetEquivalenceClassGeom(Solver& solver, Object* object) {
  if (auto* const reference = dynamic_cast<Reference*>(object)) return solver.FindGeometry(reference, false);
  const auto* const seen = dynamic_cast<EquivalenceClassReference*>(object);
  auto* const shared = seen ? seen->GetEquivalenceClass() : dynamic_cast<EquivalenceClass*>(object);
  // The class has to be in the solver before its representative can be asked for, so this call may
  // add it.
  if (!shared || !solver.AddEquivalenceClass(shared, false)) return nullptr;
  const SolverEquivalenceClass* const added = solver.FindSolverEquivalenceClass(shared);
  EquivalenceClassRepresentative representative;
  if (!added || !added->GetRepresentative(representative)) return nullptr;
  // A class reached through a reference is seen in that reference's instance, so the
  // representative is looked up there and not in its own instance.
  if (seen) representative.pair.instance = seen->GetInstance();
  GeometryBase* const geometry = solver.FindGeometry(representative.pair, false);
  // The representative may have no geometry of its own but a construction of the given subtype,
  // which is tried second.
  return geometry ? geometry : solver.FindConstructionGeometry(representative.pair, representative.subtype);
}

GeometryBase* SolverTester::TestGetSameProjectionGeometry(const Solver& solver, EquivalenceClass* equivalenceClass) {
  // Looked up without adding, so a class that the solver has no construction for gives null.
  const auto plane = solver.sameProjectionConstructions_.find(equivalenceClass);
  return plane == solver.sameProjectionConstructions_.end() ? nullptr : plane->second->GetPlane();
}

Bond* SolverTester::TestGetSameProjectionGeometryBond(const Solver& solver, EquivalenceClass* equivalenceClass) {
  const SolverEquivalenceClass* const shared = solver.FindSolverEquivalenceClass(equivalenceClass);
  // The class is tested first, so hasPlane also vouches that shared is not null in the next line.
  const bool hasPlane = shared && TestGetSameProjectionGeometry(solver, equivalenceClass);
  // Only the first bond of the class is answered, and null when it has none.
  return hasPlane && !shared->GetBonds().empty() ? shared->GetBonds().front() : nullptr;
}

// Relations and distances.

const std::list<Bond*>* SolverTester::TestGetRelationBonds(const Solver& solver, const Relation* relation) {
  const auto found = solver.solverRelations_.find(relation);
  // Null means that the solver does not know the relation, while a known relation without bonds
  // gives an empty list. The pointer leads into the solver's own data, so it lasts no longer than
  // the relation's entry there.
  return found == solver.solverRelations_.end() ? nullptr : &found->second->GetBonds();
}

bool SolverTester::GetEDVFromRelation(const Solver& solver, Relation* relation, EqualDistanceValue*& value) {
  const auto found = solver.equalDistanceValues_.find(relation);
  // Set in both cases, so a value left from an earlier call does not survive a miss.
  value = found == solver.equalDistanceValues_.end() ? nullptr : found->second;
  // The pointer serves as the truth value, so an entry that holds null also answers false.
  return value;
}

bool SolverTester::TestComputeQSNHalfSpaceForNegativeOffsetDistance(const OffsetConstruction& offset,
                                                                    const Geometry& geometry, const GeometryBase* plane,
                                                                    DimSysHalfSpace expected) {
  // The geometry's own entity tag is passed along with it, so the half space is worked out for
  // that entity.
  return offset.ComputeHalfSpace(geometry, geometry.GetEntityTag(), plane) == expected;
}

Bond* SolverTester::CreateEqualDistanceConstraint(Solver& solver, Geometry* first, Geometry* second, EntityClass kind,
                                                  int alignment, EqualDistanceNode* node, bool setHalfSpaces,
                                                  Relation* relation) {
  return solver.CreateEqualDistanceConstraint(first, second, kind, alignment, node, setHalfSpaces, relation);
}

std::vector<double> SolverTester::TestGetCoefficients(const LinearEquation& equation) {
  std::vector<double> coefficients;
  // Walks the terms in the same order as TestGetVNodes. As long as the equation is not changed in
  // between, the coefficient at place i belongs to the variable at place i.
  for (const auto& [variable, coefficient] : equation.terms_) coefficients.push_back(coefficient->GetValue());
  return coefficients;
}

std::vector<VNode*> SolverTester::TestGetVNodes(const LinearEquation& equation) {
  std::vector<VNode*> variables;
  for (const auto& [variable, coefficient] : equation.terms_) variables.push_back(variable);
  return variables;
}

bool SolverTester::DebugComputeHelpDataForRelation(TemporarySolver& solver, Relation& relation,
                                                   std::map<ReferenceBase*, HelpData>& help) {
  // Cleared before anything can fail, so a false answer always comes with an empty map.
  help.clear();
  // The relation must be added first, as its bonds come into being in the solver and are read from
  // there. It is not taken out again here.
  if (!solver.AddRelation(&relation, false, nullptr, nullptr)) return false;
  const std::list<Bond*>* const bonds = TestGetRelationBonds(solver, &relation);
  // Help data is asked of the first bond alone. If that is not a TypedBond, bond is null as it is
  // for a relation without bonds.
  const auto* const bond = bonds && !bonds->empty() ? dynamic_cast<TypedBond*>(bonds->front()) : nullptr;
  // Without a bond the loop runs over an empty list, which is what keeps the bond from being used
  // as null inside it.
  for (ReferenceBase* const reference : bond ? relation.GetReferences() : Relation::References()) {
    GeometryBase* const geometry = solver.FindGeometry(reference, false);
    HelpData data;
    // A reference without geometry, or one that the bond has no help for, is left out of the map.
    // If two of three references have help, the map has two entries and the answer is true.
    if (geometry && bond->GetHelpData(geometry, data)) help[reference] = data;
  }
  return !help.empty();
}

// Rules.

Bond* SolverTester::TestCreateHardRule(Solver& solver, const RuleData& rule, double priority) {
  // Adds the rule with Keep, where TestCreateRuleNode asks for Rebuild. The bond is then read from
  // the rule found under the same data, and not from what this call answers.
  solver.Rules().AddOrUpdateRule(rule, priority, RuleUpdateBehaviour::Keep);
  const SolverRule* const made = solver.Rules().FindSolverRule(rule);
  return made ? made->GetHardRuleBond() : nullptr;
}

RuleNode* SolverTester::TestCreateRuleNode(Solver& solver, const RuleData& rule, double priority) {
  // A node that is there already is answered as it stands, and the given priority is then not
  // used.
  RuleNode* const known = solver.Rules().FindRuleNode(rule);
  return known ? known : solver.Rules().AddOrUpdateRule(rule, priority, RuleUpdateBehaviour::Rebuild);
}

std::vector<RuleNode*> SolverTester::TestGetRuleNodes(const Solver& solver) {
  std::vector<RuleNode*> nodes;
  for (const auto& [data, rule] : solver.Rules().GetSolverRules()) {
    // Rules without a node are skipped, so this list can be shorter than that of
    // TestGetSolverRules and places in the two need not match.
    if (rule->GetRuleNode()) nodes.push_back(rule->GetRuleNode());
  }
  return nodes;
}

std::vector<SolverRule*> SolverTester::TestGetSolverRules(const Solver& solver) {
  std::vector<SolverRule*> rules;
  // The solver keeps ownership, so these pointers are good only while their rules stay in it.
  for (const auto& [data, rule] : solver.Rules().GetSolverRules()) rules.push_back(rule.get());
  return rules;
}

std::vector<Geometry*> SolverTester::TestGetConstructionPointsForTipping(const Solver& solver) {
  std::vector<Geometry*> points;
  // Each entry can hold several pivots, which are flattened into one list; the vertices they
  // belong to are not kept.
  for (const auto& [vertices, pivots] : solver.Rules().tippingPointData_) {
    for (const TippingPointData& pivot : pivots) {
      // A pivot without geometry created for it is passed over, so an empty list does not mean
      // that there are no pivots.
      if (pivot.createdGeometry) points.push_back(pivot.createdGeometry);
    }
  }
  return points;
}

std::vector<Geometry*> SolverTester::TestGetConstructionPointFromTippingVertex(const Solver& solver, int vertex) {
  std::vector<Geometry*> points;
  // The same filter as above, but for the pivots of one vertex.
  for (const TippingPointData& pivot : solver.Rules().GetTippingPointDataForVertex(vertex)) {
    if (pivot.createdGeometry) points.push_back(pivot.createdGeometry);
  }
  return points;
}

// Patterns, and what scales.

EntityPatternStar* SolverTester::TestGetEntityPatternStarDerived(const Solver& solver, const Pattern* pattern) {
  // This and the sparse variant look up the same star and differ in the cast, so a star of the
  // other kind gives null just as a missing one does.
  return dynamic_cast<EntityPatternStar*>(solver.Patterns().GetEntityPatternStar(pattern));
}

SparseEntityPatternStar* SolverTester::TestGetSparseEntityPatternStarDerived(const Solver& solver,
                                                                             const Pattern* pattern) {
  return dynamic_cast<SparseEntityPatternStar*>(solver.Patterns().GetEntityPatternStar(pattern));
}

SolverTester::SolverScaledEntityType SolverTester::TestGetScaledEntityType(const SolverScaledEntity& scaled) {
  // The type is worked out from the geometry that the kernel reports and not read from the scaled
  // entity. Whatever is not a line, circle or point ends as HeightLockedBcurveEdge, not b-curves
  // alone.
  switch (BXUtils().EntityGetGeometryClass(scaled.entity_)) {
    case EntityClass::Line:
      return SolverScaledEntityType::LinearEdge;
    case EntityClass::Circle:
      return SolverScaledEntityType::CircularEdge;
    case EntityClass::Point:
      return SolverScaledEntityType::Vertex;
    default:
      return SolverScaledEntityType::HeightLockedBcurveEdge;
  }
}

int SolverTester::TestFindTangentAtVertexPosition(const SolverHeightLockedBcurve& curve, int vertex, Dir& tangent) {
  // Starts at -1, so that an end which the kernel does not fill in reads as none.
  int end = -1;
  BXUtils().EdgeFindMatchingVertex(vertex, curve.GetEdge(), &end);
  // The end is answered only if the curve also gives a tangent there; otherwise the answer is -1,
  // even when the vertex was matched.
  return curve.GetTangentIntoEdge(vertex, tangent) ? end : -1;
}

// Sheet metal.

void SolverTester::TestGetBasePlateAndSupportingConnectorForBehaviour(const SolverWrapCut& cut, Plate*& plate,
                                                                      int& connector) {
  const std::vector<WrapCut::PlateLink> tree = cut.GetWrapCut().GetPlatePlateConnectorTree();
  // Looked up from the cut's base plate without regard to the tree, so a plate can be answered
  // while the connector is 0.
  plate = cut.GetSolver().Sheetmetal().FindPlate(cut.basePlate_);
  // The connector of the first link in the tree is the one taken, and 0 stands for a tree without
  // links.
  connector = tree.empty() ? 0 : tree.front().connector;
}

}  // namespace VOVERAD019
