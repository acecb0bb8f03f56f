// What took part in a configure, in words, for a host that collects them in its tests.

#include <algorithm>

#include "adaptors/kernel/BXUtils.h"
#include "configure/ConfigureRule.h"
#include "features/patterns/Pattern.h"
#include "host/EnumNames.h"
#include "host/Enums.h"
#include "interaction/Interaction.h"
#include "interaction/Reference.h"
#include "interaction/geometry/VirtualVertex.h"
#include "modelling/operations/OperationsManager.h"
#include "modelling/operations/RelationOperation.h"
#include "relations/EquivalenceClass.h"
#include "relations/Relation.h"
#include "solver/EntityGroup.h"
#include "solver/Solver.h"
#include "solver/SolverDebug.h"
#include "solver/SolverEquivalenceClass.h"
#include "solver/SolverRelation.h"
#include "solver/dimsys/Bond.h"
#include "solver/geometry/Geometry.h"
#include "solver/patterns/EntityPatternStarBase.h"
#include "solver/patterns/SolverPatterns.h"
#include "solver/rules/SolverRule.h"
#include "solver/rules/SolverRules.h"

namespace VOVERAD019 {
namespace {

// Marks that something of this name took part; List adds the details under a name.
void Tell(const std::string& name) { Interaction::InsertTestAttribute(name, true); }

// What has no name is left out.
void List(const std::string& name, const std::string& text) {
  if (!text.empty()) Interaction::InsertListTestAttribute(name, text);
}

// Other types give an empty name, which List drops.
std::string NameGeometry(const GNode& node) {
  DimSysGType type{};
  if (!node.GetGType(type)) return {};
  switch (type) {
    case DimSysGTypePoint:
      return "Point";
    case DimSysGTypeLine:
      return "Line";
    case DimSysGTypeCircle:
      return "Circle";
    case DimSysGTypeEllipse:
      return "Ellipse";
    case DimSysGTypeConic:
      return "Conic";
    case DimSysGTypeSplineCurve:
      return "SplineCurve";
    default:
      return {};
  }
}

std::string NameEntity(int entity) {
  // The class is asked only of a valid entity. Each path here gives a text, so unlike NameGeometry
  // this leaves an entry for entities of other kinds too.
  if (!BXUtils().EntityIsValid(entity)) return "Error";
  switch (BXUtils().EntityGetGeometryClass(entity)) {
    case EntityClass::Point:
      return "Point";
    case EntityClass::Line:
      return "Line";
    case EntityClass::Circle:
      return "Circle";
    case EntityClass::Ellipse:
      return "Ellipse";
    case EntityClass::Bcurve:
      return "SplineCurve";
    case EntityClass::Conic:
      return "Conic";
    default:
      return "GeometryTypeNot2DSupported";
  }
}

std::string NamePatternKind(const Object* pattern) {
  switch (pattern ? pattern->GetType() : QOR::ObjectType{}) {
    case QOR::ObjectTypeUserDefinedPattern:
      return "UserDefinedPattern";
    case QOR::ObjectTypeRectangularPattern:
      return "RectangularPattern";
    case QOR::ObjectTypeCircularPattern:
      return "CircularPattern";
    default:
      return "NotDefined";
  }
}

// The key serves twice: as the name under which faces are listed, or, for a pattern of other
// objects, as a mark and as the start of a longer name.
void TellPatternMembers(const Pattern& pattern, const std::string& key) {
  if (pattern.GetMemberObjectType() == StructureObject::MemberObjectType::References) {
    std::vector<Reference*> faces;
    pattern.GetFilteredFaces(faces);
    for (const Reference* const face : faces) List(key, GetReferenceLabel(face));
    return;
  }
  Tell(key);
  std::string kind = "NotDefined";
  // The first occurrence that begins with a known kind of pattern decides; empty ones are passed
  // over. For a circular pattern of rectangular ones, "CircularPatternOfPatterns" gets
  // "RectangularPattern". If none fits, "NotDefined" is listed.
  for (const std::vector<Object*>& occurrence : pattern.GetStructureMembers()) {
    if (!occurrence.empty()) kind = NamePatternKind(occurrence.front());
    if (kind != "NotDefined") break;
  }
  List(key + "OfPatterns", kind);
}

void TellCurve(const Geometry& curve) {
  DimSysBcurveData data;
  // The plain name stays if the curve gives no data.
  std::string name = "SplineCurve";
  if (curve.GetBcurveData(data, false)) {
    name = data.interpolationPoints.empty() ? "ControlPointSplineCurve" : "InterpolationPointSplineCurve";
  }
  List("GeometryType", name);
  // Control points are asked for first, so a curve that has both kinds of user points is told as
  // one of control points. With neither, no SplineCurveType is listed.
  if (curve.HasUserCurveControlPoints()) {
    List("SplineCurveType", "ReferencedControlPointSplineCurve");
  } else if (curve.HasUserCurveInterpolationPoints()) {
    List("SplineCurveType", "ReferencedInterpolationPointSplineCurve");
  }
}

std::string NameOperation(const Operation& operation) {
  const auto* const ofRelations = dynamic_cast<const RelationOperation*>(&operation);
  // A new relation comes before dragged values, so an operation that has both is named after the
  // relation.
  if (ofRelations && ofRelations->GetNewRelation()) return "OperationTypeNewRelation";
  // An operation that is not of relations counts as dragging nothing and falls through to the name
  // of its type.
  const std::size_t dragged = ofRelations ? ofRelations->GetRelationsAndValues().size() : 0;
  // One relation with a value is a plain drag; two or more dragged together are told as equal
  // values.
  if (dragged) return dragged == 1 ? "OperationTypeDragRelationValue" : "OperationTypeDragEqualRelationValue";
  return QOR::EnumToName(operation.GetType());
}

void TellOperations(const OperationsManager& operations) {
  for (const std::unique_ptr<Operation>& operation : operations.GetOperations()) {
    const std::string name = NameOperation(*operation);
    // The name is first a value under "OperationType" and then itself the key for the seeds. A new
    // relation on a line gives "OperationTypeNewRelation" and, under that name, "Line".
    List("OperationType", name);
    Operation::RefDefPairs seeds;
    operation->GetSeedData(seeds);
    for (const RefDefPair& pair : seeds) List(name, NameEntity(pair.entity));
  }
}

void AddGeometryTestAttributes(const Solver& solver) {
  for (const auto& [pair, geometry] : solver.GetGeometries()) {
    // Geometries that were not configured leave no mark at all.
    if (!geometry->IsConfigured()) continue;
    Tell("Geometry");
    const std::string name = NameGeometry(*geometry);
    if (name == "SplineCurve") {
      // TellCurve lists a finer GeometryType in place of the plain "SplineCurve", so the two
      // branches must not both run.
      TellCurve(*geometry);
    } else {
      List("GeometryType", name);
    }
  }
}

void AddObjectTestAttributes(const Solver& solver) {
  // Shared by the loops over classes and relations. It is read only after IsConfigured has
  // succeeded, so a value from an earlier object does not count.
  bool isConfigured = false;
  for (const auto& [equivalenceClass, solved] : solver.GetSolverEquivalenceClasses()) {
    if (!solved->IsConfigured(isConfigured) || !isConfigured) continue;
    const std::string name = QOR::EnumToName(equivalenceClass->GetClassType());
    Tell("EquivalenceClass");
    List("EquivalenceClassType", name);
    for (const GeometryBase* const geometry : solved->GetMemberGeometries()) List(name, NameGeometry(*geometry));
  }
  for (const auto& [vertex, bonds] : solver.GetVirtualVertexNodes()) {
    // One configured bond is enough for the vertex to count. Whether its node exists is asked
    // before whether it is configured.
    if (std::ranges::none_of(bonds, [](Bond* bond) { return bond->DoesQuaSenNodeExist() && bond->IsConfigured(); })) {
      continue;
    }
    Tell("VirtualVertex");
    for (const Reference* const under : vertex->GetDefiningReferenceArray()) {
      List("VirtualVertexUnder", GetReferenceLabel(under));
    }
  }
  for (const auto& [relation, solved] : solver.GetSolverRelations()) {
    if (!solved->IsConfigured(isConfigured) || !isConfigured) continue;
    const std::string name = QOR::EnumToName(relation->GetRelationType());
    Tell("Relation");
    List("RelationType", name);
    // References are listed under the name of the relation type, so relations of one type share a
    // list.
    for (const ReferenceBase* const reference : relation->GetReferences()) List(name, GetReferenceLabel(reference));
  }
}

void AddPatternTestAttributes(const Solver& solver) {
  for (Pattern* const pattern : solver.Patterns().GetSolverAddedPatterns()) {
    const EntityPatternStarBase* const star = solver.Patterns().GetEntityPatternStar(pattern);
    QOR::SolveStatus status = QOR::SolveStatusNotSolved;
    // Patterns are judged by their status, not by a flag: only one that can be computed and is
    // still Unset counts as having taken part.
    if (!star->ComputeSolveStatus(status) || status != QOR::SolveStatusUnset) continue;
    const std::string kind = NamePatternKind(pattern);
    Tell("Pattern");
    List("PatternType", kind);
    TellPatternMembers(*pattern, kind);
  }
  for (const auto& [pattern, group] : solver.Patterns().GetRigidPatternGroups()) {
    bool isConfigured = false;
    // A pattern may be listed without a group; it is then passed over.
    if (!group || !group->IsConfigured(isConfigured) || !isConfigured) continue;
    const std::string kind = NamePatternKind(pattern);
    Tell("RigidPattern");
    List("RigidPatternType", kind);
    // The prefix keeps these apart from the patterns above: the members of a rigid circular
    // pattern go under "RigidCircularPattern".
    TellPatternMembers(*pattern, "Rigid" + kind);
  }
}

}  // namespace

// A null reference, or one that is not a Reference, fails the cast and gets the same label as a
// Reference that is no FEVG reference.
std::string GetReferenceLabel(const ReferenceBase* reference) {
  const auto* const named = dynamic_cast<const Reference*>(reference);
  return named && named->IsFEVGReference() ? NameEntity(named->GetEntityTag()) : "NonFEVGReference";
}

// Tells of geometries, then classes, virtual vertices and relations, then patterns, rules and
// operations. It only reads the solver; the results go to the Interaction's static collection.
void AddSolverTestAttributes(const Solver& solver) {
  AddGeometryTestAttributes(solver);
  AddObjectTestAttributes(solver);
  AddPatternTestAttributes(solver);
  for (const auto& [data, rule] : solver.Rules().GetSolverRules()) {
    // Rules that the solver knows but did not take are left out.
    if (rule->GetRuleSolverStatus() != ConfigureRule::Taken) continue;
    const std::string name = QOR::EnumToName(data.type);
    Tell("Rule");
    List("RuleType", name);
    for (const RuleData::Member& member : data.refDefPairs) List(name, NameEntity(member.first.entity));
  }
  const Interaction* const interaction = solver.GetInteraction();
  // A solver may stand without an interaction, and then there are no operations to tell of.
  if (interaction) TellOperations(*interaction->GetOperationsManager());
}

}  // namespace VOVERAD019
