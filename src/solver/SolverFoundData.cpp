// What a configure hands over, record by record.

#include <algorithm>

#include "configure/ConfigureFoundData.h"
#include "configure/ConfigureManagerBase.h"
#include "features/patterns/Pattern.h"
#include "host/Interface.h"
#include "host/Result.h"
#include "interaction/InteractionBase.h"
#include "interaction/Reference.h"
#include "interaction/geometry/CentrePoint.h"
#include "interaction/geometry/CoincidentPoint.h"
#include "interaction/geometry/CoordinateSystem.h"
#include "interaction/geometry/VirtualVertex.h"
#include "modelling/operations/OperationsManager.h"
#include "relations/Dimension.h"
#include "relations/EquivalenceClass.h"
#include "relations/Relation.h"
#include "sheetmetal/ContourFlange.h"
#include "sheetmetal/Corner.h"
#include "sheetmetal/Loop.h"
#include "sheetmetal/ProfileModelUtils.h"
#include "sheetmetal/WrapCut.h"
#include "solver/Solver.h"
#include "solver/SolverHeightLockedBcurve.h"
#include "solver/geometry/Geometry.h"
#include "solver/nodes/LoopNode.h"
#include "solver/patterns/SolverPatterns.h"
#include "solver/rules/SolverRules.h"
#include "solver/sheetmetal/SolverSheetmetal.h"
#include "update/UpdateManager.h"

namespace VOVERAD019 {
namespace {

// False when the record is about something else.
template <class Kind, class Add>
bool With(const ConfigureFoundData& data, Add add) {
  // The cast gives null for a missing object as well as for one of another class, and either way
  // the record is refused.
  auto* const object = dynamic_cast<Kind*>(data.object);
  return object && add(object);
}

}  // namespace

// A single record has its waiting lists processed at once, so it cannot be deferred as an array
// can.
bool Solver::AddFoundData(ConfigureFoundData& data, QOR::ResultType* result) {
  return AddFoundRecord(data, result) && ProcessListsForAddBonds();
}

bool Solver::AddFoundData(ConfigureFoundDataArray& found, bool deferRelationships, QOR::ResultType* result) {
  for (ConfigureFoundData& data : found.GetRecords()) {
    // The first failure ends the run before the lists are processed. Records built so far keep
    // their mark, so another call with the same array skips them.
    if (!AddFoundRecord(data, result)) return false;
  }
  // A caller that defers must see to it that the lists are processed later, or the bonds waiting
  // in them are not made.
  return deferRelationships || ProcessListsForAddBonds();
}

// Once one record has left a code in the solver, all later ones fail with it.
bool Solver::AddFoundRecord(ConfigureFoundData& data, QOR::ResultType* result) {
  // Skipped records count as success, and the caller's result is not written, so it should hold a
  // value beforehand.
  if (data.isAddedToSolver || data.isPure) return true;
  QOR::ResultType code = QOR::ResultTypeSuccess;
  const bool isBuilt = BuildFoundRecord(data, code);
  // The record's own code comes first; the solver's stands in when the record reported none, as
  // when a step below only set solverResult_.
  if (code == QOR::ResultTypeSuccess) code = solverResult_;
  if (result) *result = code;
  // Both must hold. A builder can return false and leave the code at success, so callers have to
  // look at the returned value and not only at the code.
  data.isAddedToSolver = isBuilt && code == QOR::ResultTypeSuccess;
  return data.isAddedToSolver;
}

// Most kinds cannot be refused, and tell of a failure by a code.
bool Solver::BuildFoundRecord(ConfigureFoundData& data, QOR::ResultType& result) {
  using Type = ConfigureFoundDataType;
  const std::vector<int>& entities = data.entities;
  switch (data.type) {
    case Type::ProceduralFeature:
      // Its only report of a failure is the solver's code, set under the second algorithm;
      // otherwise a feature that cannot be made is passed over.
      AddProceduralFeature(data);
      break;
    case Type::Shell:
    case Type::Offset:
      return AddOffset(data.offset);
    case Type::SectionCluster:
      sheetmetal_->AddSectionCluster(data.sectionCluster, result);
      break;
    // Returns its own answer as well as a code, so it can be refused without one.
    case Type::Reblend:
      return AddReblend(data.reblend, result);
    case Type::Topological:
      return AddTopological(entities, result);
    case Type::TippingPoint:
      rules_->AddTippingPoint(*data.tippingPoint);
      break;
    case Type::RPFUnder:
      AddRPFUnder(data.entity, data.defineRPFUnderRigidity, data.isFixedEntity, data.skipRigidFeatureCoordinateSystem);
      break;
    case Type::Plate:
      sheetmetal_->AddPlate(data);
      break;
    case Type::RigidThicknessFace:
      sheetmetal_->AddRigidThicknessFace(data.entity);
      break;
    case Type::Connector:
      sheetmetal_->AddConnector(data.entity, data.object);
      break;
    case Type::Equation:
      AddEquation(data.equation);
      break;
    case Type::CoincidentFeatureUnders:
    case Type::CoincidentControl:
      AddCoincidentFaces(entities);
      break;
    case Type::FixedEntity:
      // The answer is dropped on purpose of the kind: an entity without a geometry does not make
      // this record fail, whereas EntityGeometry below returns it.
      AddEntityGeometry(data.entity, true);
      break;
    case Type::BodyStar:
      return AddToBodyStarMap({data.entity, data.instance}, data.behaviour, GeometrySubtype::Whole);
    // Nothing to build, but it needs its own case: the default would hand it on to
    // BuildObjectRecord, which refuses kinds it does not list.
    case Type::CoplaxisPlane:
      break;
    case Type::PatternPosition:
      patterns_->AddPatternPosition(*data.patternPosition);
      break;
    case Type::HeightLockedBcurve:
      AddHeightLockedBcurve(entities);
      break;
    case Type::ScaledEdgeOrVertex:
      patterns_->GetOrMakeSolverScaledEdgeOrVertex(data.entity);
      break;
    case Type::Mirror:
      // A record without mirrors counts as built.
      if (data.mirrors) patterns_->AddMirrorConstructions(*data.mirrors);
      break;
    case Type::RigidEntityGroup:
      MakeRigidEntityGroup(entities, nullptr);
      break;
    case Type::Slotdog:
      return GetOrMakeSolverSlotdog(*data.slotdog);
    case Type::ConstructionLine:
      sheetmetal_->AddConstructionLine(data.entity, data.constructionObjects);
      break;
    case Type::EntityGeometry:
      return AddEntityGeometry(data.entity, false);
    default:
      // The kinds that need an object; a type that is not known there either gives false.
      return BuildObjectRecord(data, result);
  }
  // Reached by the kinds that cannot be refused. AddFoundRecord still fails them if they left a
  // code.
  return true;
}

// Kinds that are about an object. Without it there is nothing to build.
bool Solver::BuildObjectRecord(const ConfigureFoundData& data, QOR::ResultType& result) {
  using Type = ConfigureFoundDataType;
  // Without an update manager nothing is left open. Only relations and equivalence classes are
  // asked about.
  const auto isLeftOpen = [this](const Object* object) {
    UpdateManager* const update = BaseOf(interaction_)->GetUpdateManager();
    return update && update->IsLeftOpen(object);
  };
  switch (data.type) {
    case Type::Relation:
      return With<Relation>(data, [&](Relation* relation) {
        // One that is left open adds nothing to the model but counts as built, so the record is
        // marked and not tried again.
        if (isLeftOpen(relation)) return true;
        return AddRelation(relation, data.addRelationAsRigidGroups, &data.additionalSymmetricPairs, &result);
      });
    case Type::EquivalenceClass:
      return With<EquivalenceClass>(data, [&](EquivalenceClass* equivalenceClass) {
        if (isLeftOpen(equivalenceClass)) return true;
        return AddEquivalenceClass(equivalenceClass, data.isHeadReferenceOnly);
      });
    case Type::Dimension:
      return With<Dimension>(data, [this](Dimension* dimension) { return AddDimension(dimension); });
    case Type::Loop:
      return With<Loop>(data, [this](Loop* loop) { return AddLoop(loop); });
    case Type::ReferenceGeometry:
      return With<ReferenceBase>(data, [this](const ReferenceBase* reference) {
        // The instance is left null, so the geometry is looked up under the entity alone.
        Geometry* const geometry = GetOrMakeGeometry({reference->GetEntityTag(), nullptr}, true, false);
        return geometry && geometry->AddToQuaSen();
      });
    case Type::VirtualVertex:
      return With<VirtualVertex>(data, [this](VirtualVertex* vertex) { return AddVirtualVertex(vertex); });
    case Type::CentrePoint:
      return With<CentrePoint>(data, [this](CentrePoint* point) { return AddCentrePoint(point, false); });
    case Type::CoincidentPoint:
      return With<CoincidentPoint>(data, [this](CoincidentPoint* point) { return AddCoincidentPoint(point); });
    // The comma gives true after the call, so a failure can show only through the code in result.
    // Corners and symmetric plates take the same form, but hand over no result.
    case Type::WrapCut:
      return With<WrapCut>(data,
                           [&](WrapCut* cut) { return sheetmetal_->AddWrapCut(cut, data.entities, result), true; });
    case Type::BodyCoordinateSystem:
      return With<CoordinateSystem>(
          data, [&](CoordinateSystem* system) { return AddBodyCoordinateSystem(system, data.entities, result); });
    case Type::Pattern:
      return With<Pattern>(data, [&](Pattern* pattern) { return patterns_->AddPattern(pattern, data); });
    case Type::ContourFlangePosition:
      return With<ContourFlange>(data, [&](ContourFlange* flange) {
        sheetmetal_->AddContourFlangePosition(flange, data.column, data.row);
        return true;
      });
    case Type::ContourFlangeRigidPlates:
      return With<ContourFlange>(data, [&](ContourFlange* flange) {
        sheetmetal_->AddContourFlangeRigidPlates(flange, data.entities, data.column);
        return true;
      });
    case Type::ContourFlange:
      return With<ContourFlange>(data, [&](ContourFlange* flange) {
        // The two entities are the master and the other one, in that order; any other count
        // refuses the record.
        if (data.entities.size() != 2) return false;
        sheetmetal_->AddContourFlangeLinkedEntities(flange, data.entities[0], data.entities[1], data.column);
        return true;
      });
    // The joints say all there is to know, so no object is looked for and With is not used.
    case Type::GeneralCornerRowConnectorsPlane:
      sheetmetal_->AddGeneralCornerRowConnectors(data.row, data.joints);
      return true;
    case Type::GeneralCorner:
      return With<Corner>(data, [&](Corner* corner) { return sheetmetal_->AddCorner(corner, data.cornerFaces), true; });
    case Type::SymmetricPlates:
      return With<Relation>(
          data, [&](Relation* symmetry) { return sheetmetal_->AddSymmetricPlates(data.entities, *symmetry), true; });
    default:
      return false;
  }
}

// An entity without a geometry stays out of the model.
bool Solver::AddEntityGeometry(int entity, bool isFixed) {
  Geometry* const geometry = GetOrMakeGeometry({entity, nullptr}, true, false);
  // Fixing comes last, once the geometry is known to have entered the model.
  if (!geometry || !geometry->AddToQuaSen()) return false;
  if (isFixed) geometry->Fix(true);
  return true;
}

// The library has none: the edges are held one by one, as are those that are left of a torn one.
bool Solver::AddLoop(Loop* loop) {
  if (BaseOf(interaction_)->GetProfileModelUtils().ComputeLoopTopology(*loop).result) return true;
  LoopNode* const node = GetOrMakeLoopNode(loop);
  if (node) node->AddToQuaSen();
  // The pointer is the answer: a loop for which no node could be made is refused.
  return node;
}

// The curve, then the ends whose heights are kept.
void Solver::AddHeightLockedBcurve(const std::vector<int>& edgeAndEnds) {
  // The first entry is the edge and the rest are ends: {12, 5, 6} makes the curve of 12 and
  // control points for 5 and 6.
  if (edgeAndEnds.empty()) return;
  SolverHeightLockedBcurve* const curve = GetOrMakeSolverHeightLockedBcurve(edgeAndEnds.front());
  // The curve is tested in the loop condition, so when it cannot be made no control points are
  // asked for. A list with the edge alone makes just the curve.
  for (std::size_t i = 1; curve && i < edgeAndEnds.size(); ++i) curve->GetOrMakeVertexControlPointGeom(edgeAndEnds[i]);
}

}  // namespace VOVERAD019
