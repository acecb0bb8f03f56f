/*
 * Opens the solver's inner workings to tests: it drives single steps, such as a configure, a drag
 * or the making of a rule, and reads back the geometries, bonds and nodes that result. The methods
 * are all static and nothing is stored here, so state lives in the Solver or in the object passed
 * in, and one call affects the next only through it. The inline getters read fields of those
 * classes directly, so renaming such a field breaks the build here, and where a field is not
 * public its class must befriend SolverTester.
 */
#pragma once

#include <map>
#include <memory>
#include <set>
#include <vector>

#include "solver/EntityGroup.h"
#include "solver/OffsetConstruction.h"
#include "solver/Solver.h"
#include "solver/SolverHeightLockedBcurve.h"
#include "solver/TemporarySolver.h"
#include "solver/dimsys/DimSys.h"
#include "solver/nodes/LinearEquation.h"
#include "solver/patterns/SolverPatterns.h"
#include "solver/patterns/SolverScaledEntity.h"
#include "solver/rules/SolverRules.h"
#include "solver/sheetmetal/SolverSheetmetal.h"
#include "solver/sheetmetal/SolverWrapCut.h"

namespace VOVERAD019 {

// Only pointers to these two are returned below, so declaring them is enough here. Code that looks
// inside one must include its full definition.
class EntityPatternStar;
class SparseEntityPatternStar;

// Also of what the solver makes.
class SolverTester {
 public:
  // The configure.
  static void TestSetVRMConfigureActive(Solver& solver, bool isActive) {
    // The switch sits in the DimSys that the solver hands out, so set it before the configure it
    // is meant to affect.
    solver.GetDimSys().TestSetConfigureActive(isActive);
  }
  // Goes to the same DimSys as the switch above. The pointer is passed on unchecked, null
  // included.
  static void TestSetCurrentAddSupportsGNode(Solver& solver, GNode* node) { solver.GetDimSys().SetSupportsGNode(node); }
  static DimSysConfigureResult TestVRMConfigure(Solver& solver, ConfigureCallbackHandler& handler) {
    // The handler must be in place before the configure starts, or this run could not call it. It
    // is not taken out again here afterwards.
    solver.TestSetConfigureCallbackHandler(handler);
    return solver.VRMConfigure();
  }

  // Drags by the matrix: about an axis, or as the library sees fit.
  static SolvedStatus TestDragByTransform(Solver& solver, GNode* node, const KernelMatrix& change,
                                          DimSysDragTransformation kind);
  // The shorter form of a drag, with a vector in place of the matrix and no kind to choose.
  static SolvedStatus TestDragByTranslation(Solver& solver, GNode* node, const Vec& translation);

  // Geometry.
  static void TestUpdateFromQuaSen(Geometry& geometry, const SubstituteGeomProperties& solved);  // as if it were solved
  // Whatever the add returns is dropped, so look the geometry up afterwards if the test needs it.
  static void TestAddFixedEntity(Solver& solver, int entity) { solver.AddEntityGeometry(entity, true); }
  // Whether neither the entity nor that part of it has any.
  static bool TestCheckGeometryDeleted(const Solver& solver, const RefDefPair& pair, GeometrySubtype subtype) {
    // Both lookups must come back null: if only the entity's own geometry is gone and a
    // construction geometry of that subtype remains, the answer is false. An entity that was never
    // added gives true as well, so a test should check that it was there before the deletion.
    return !solver.FindGeometry(pair, false) && !solver.FindConstructionGeometry(pair, subtype);
  }
  static GeometryBase* TestFindConstructionGeometry(const Solver& solver, const GeometryBase* source,
                                                    GeometrySubtype subtype);  // null for none
  // Of a reference, or of what represents a class, which is added; null for none.
  static GeometryBase* TestGetEquivalenceClassGeom(Solver& solver, Object* object);
  // The plane of a same-projection class, and what keeps it across the direction; null for any other.
  static GeometryBase* TestGetSameProjectionGeometry(const Solver& solver, EquivalenceClass* equivalenceClass);
  static Bond* TestGetSameProjectionGeometryBond(const Solver& solver, EquivalenceClass* equivalenceClass);
  // The caller owns the group. The plain new matters if the constructor is open to this class
  // alone, since std::make_unique would call it from outside.
  static std::unique_ptr<EntityGroup> TestCreateRigidEntityGroup(Solver& solver, const EntityGroup::Members& members) {
    return std::unique_ptr<EntityGroup>(new EntityGroup(solver, members));  // without sets
  }

  // Relations and distances.
  static const std::list<Bond*>* TestGetRelationBonds(const Solver& solver, const Relation* relation);
  // The pointer comes back through the last argument, so test the bool before using it.
  static bool GetEDVFromRelation(const Solver& solver, Relation* relation, EqualDistanceValue*& value);
  // Plain auto drops any reference, so the caller gets a copy of the container. It does not follow
  // later changes in the solver, and pointers held in it still lead to the same objects.
  static auto GetRelationToEDVMap(const Solver& solver) { return solver.equalDistanceValues_; }
  // The two getters below take the construction by reference, so check this pointer for null
  // before passing on what it points to.
  static OffsetConstruction* GetOffsetConstruction(const Solver& solver, int face) {
    return solver.FindOffsetConstruction(face);
  }
  // The const of the construction does not reach through the pointer: the node that comes back can
  // be changed, and that changes what the construction uses.
  static EqualDistanceNode* TestGetEqualDistanceNode(const OffsetConstruction& offset) { return offset.node_; }
  static EqualDistanceValue* TestGetEqualDistanceValue(const OffsetConstruction& offset) { return offset.valueBond_; }
  static bool TestComputeQSNHalfSpaceForNegativeOffsetDistance(const OffsetConstruction& offset,
                                                               const Geometry& geometry, const GeometryBase* plane,
                                                               DimSysHalfSpace expected);
  static Bond* CreateEqualDistanceConstraint(Solver& solver, Geometry* first, Geometry* second, EntityClass kind,
                                             int alignment, EqualDistanceNode* node, bool setHalfSpaces,
                                             Relation* relation);
  static std::vector<double> TestGetCoefficients(const LinearEquation& equation);
  static std::vector<VNode*> TestGetVNodes(const LinearEquation& equation);
  // Of the first bond of the relation, by reference; false for none.
  static bool DebugComputeHelpDataForRelation(TemporarySolver& solver, Relation& relation,
                                              std::map<ReferenceBase*, HelpData>& help);

  // Rules. Null for one that cannot be made so.
  static Bond* TestCreateHardRule(Solver& solver, const RuleData& rule, double priority);
  static RuleNode* TestCreateRuleNode(Solver& solver, const RuleData& rule, double priority);
  // The vector is the caller's own, so rules made later do not appear in one fetched earlier.
  static std::vector<RuleNode*> TestGetRuleNodes(const Solver& solver);
  static std::vector<SolverRule*> TestGetSolverRules(const Solver& solver);
  static std::vector<Geometry*> TestGetConstructionPointsForTipping(const Solver& solver);
  static std::vector<Geometry*> TestGetConstructionPointFromTippingVertex(const Solver& solver, int vertex);

  // Patterns, and what scales.
  static EntityPatternStar* TestGetEntityPatternStarDerived(const Solver& solver, const Pattern* pattern);
  static SparseEntityPatternStar* TestGetSparseEntityPatternStarDerived(const Solver& solver, const Pattern* pattern);
  // Gives a reference, unlike the copied map of equal distance values above, so it shows later
  // changes and must not be kept beyond the solver. Because the type is deduced, the body has to
  // stay in the header where callers can see it.
  static const auto& GetSolverMirrorRigidGroupArray(const Solver& solver) {
    return solver.Patterns().mirrorRigidGroups_;
  }
  enum class SolverScaledEntityType { LinearEdge, CircularEdge, Vertex, HeightLockedBcurveEdge };
  static SolverScaledEntityType TestGetScaledEntityType(const SolverScaledEntity& scaled);
  static int TestGetScaledEntity(const SolverScaledEntity& scaled) { return scaled.entity_; }
  // The bonds are copied, while the constructions below come by reference. The overload for
  // height-locked curves gives its bonds by reference too.
  static std::vector<Bond*> TestGetBonds(const SolverScaledEntity& scaled) { return scaled.scalingBonds_; }
  static const auto& TestGetConstructionGeometries(const SolverScaledEntity& scaled) { return scaled.constructions_; }

  // Curves that keep their height.
  static const auto& TestGetBonds(const SolverHeightLockedBcurve& curve) { return curve.bonds_; }
  // Like the other field getters for such a curve, this refers into the curve itself, so the
  // result is valid only as long as the curve is.
  static const auto& TestGetConstructionGeometries(const SolverHeightLockedBcurve& curve) {
    return curve.constructions_;
  }
  static const auto& TestGetVertexGeometries(const SolverHeightLockedBcurve& curve) { return curve.ends_; }
  static const auto& TestGetTangentGeometries(const SolverHeightLockedBcurve& curve) { return curve.tangents_; }
  // Which end of the edge the vertex is, -1 for none.
  static int TestFindTangentAtVertexPosition(const SolverHeightLockedBcurve& curve, int vertex, Dir& tangent);

  // Sheet metal.
  static const auto& TestGetContourFlangeColumnsToFix(const Solver& solver) {
    return solver.Sheetmetal().contourFlangeColumnsToFix_;
  }
  // There are two answers, so both come back through references. No return value tells whether
  // they were set, so give them known values before the call.
  static void TestGetBasePlateAndSupportingConnectorForBehaviour(const SolverWrapCut& cut, Plate*& plate,
                                                                 int& connector);
};

}  // namespace VOVERAD019
