/*
 * Turns found relationships other than classes into relations, and passes planes of axes and
 * self-symmetry on to their own steps. CreateOrGetRelationObjects picks the step by type, lets it
 * fill a Results, and gives objects and rules to the relationship only when the step succeeds.
 * Each relation starts as a definition, made of references, comparison flags and help data, with
 * which an equivalent relation is either found or created. The members related_ and
 * lastReferences_ carry over from one call to the next, to spare long runs of relations on the
 * same reference a repeated search.
 */
#include <algorithm>
#include <cmath>

#include "adaptors/kernel/BXUtils.h"
#include "configure/behaviour/ConfigureRuleCluster.h"
#include "features/ModelDataCache.h"
#include "interaction/Instance.h"
#include "interaction/InteractionBase.h"
#include "interaction/Reference.h"
#include "interaction/base/ObjectCast.h"
#include "relations/RelationDefData.h"
#include "relations/finder/FrameworkObjects.h"
#include "relations/finder/GeometricFinder.h"
#include "relations/finder/GeometryComparison.h"
#include "relations/finder/RelationshipFinder.h"
#include "relations/records/RelationTraits.h"

// Relations between the heads of classes, with what tells the solver where on a curve they hold.

namespace VOVERAD019 {
namespace {

using Type = QOR::GeometricFindRelationshipType;
using PairOfPairs = std::pair<RefDefPair, RefDefPair>;

// The four kinds of lying on something all become coincident. Classes have no relation type and
// end in kNoRelationType, so they must not be brought to CreateOrGetRelation.
QOR::RelationType RelationTypeOf(Type type) {
  switch (type) {
    case QOR::GeometricFindRelationshipTypePerpendicular:
      return QOR::RelationTypePerpendicular;
    case QOR::GeometricFindRelationshipTypeTangent:
    case QOR::GeometricFindRelationshipTypeTangentAtEdge:
      return QOR::RelationTypeTangent;
    case QOR::GeometricFindRelationshipTypeOffset:
      return QOR::RelationTypeOffset;
    case QOR::GeometricFindRelationshipTypeLiesOnPlane:
    case QOR::GeometricFindRelationshipTypeLiesOnAxis:
    case QOR::GeometricFindRelationshipTypeLiesOnEdge:
    case QOR::GeometricFindRelationshipTypeLiesOnCurve:
      return QOR::RelationTypeCoincident;
    case QOR::GeometricFindRelationshipTypeSymmetric:
      return QOR::RelationTypeSymmetric;
    case QOR::GeometricFindRelationshipTypeCoplaxis:
      return QOR::RelationTypeCoPlaxis;
    case QOR::GeometricFindRelationshipTypeIdentical:  // classes
    case QOR::GeometricFindRelationshipTypeSamePlane:
    case QOR::GeometricFindRelationshipTypeSameAxis:
    case QOR::GeometricFindRelationshipTypeSameCentre:
    case QOR::GeometricFindRelationshipTypeSameDirection:
    case QOR::GeometricFindRelationshipTypeSameShape:
    case QOR::GeometricFindRelationshipTypeSameProjection:
    case QOR::GeometricFindRelationshipTypeMax:
      break;
  }
  return kNoRelationType;
}

// References are created in the order of the pairs. Callers depend on this when they store help
// data under references[i] for pairs[i].
RelationDefData Define(Interaction* interaction, QOR::RelationType type, double value,
                       const std::vector<RefDefPair>& pairs) {
  RelationDefData definition(type, value);
  Relation::ReferencesAndSubtypes references;
  for (const RefDefPair& pair : pairs) {
    references.emplace_back(Reference::Create(interaction, pair.entity, pair.instance), QOR::RelationSubtypeBoundary);
  }
  definition.SetReferencesAndSubtypes(references);
  definition.comparesAlignment = false;
  return definition;
}

HelpData ParameterHelp(double parameter, QOR::ReferenceHelpDataType type = QOR::ReferenceHelpDataTypeParameter) {
  HelpData help;
  help.type = type;
  help.values = {parameter};
  return help;
}

// The position is where the instance has the curve.
std::optional<double> ParameterOn(const RefDefPair& curve, const Vec& position) {
  // The kernel knows the curve only in its own part. With an instance shifted by (10,0,0), a
  // position of (12,0,0) has to be looked up at (2,0,0). No value is returned when the kernel
  // cannot parameterise the point.
  const Vec local = curve.instance ? curve.instance->GetXform().Inverse() * position : position;
  BXUtils kernel;
  double parameter = 0;
  if (!kernel.CurveParameteriseVector(kernel.EntityGetGeometry(curve.entity), local, &parameter)) return std::nullopt;
  return parameter;
}

// Where on the second one the first one lies.
std::optional<HelpData> GetCoincidentHelpData(const FoundRelationship& relationship, const RefDefPair& first,
                                              const RefDefPair& second) {
  const Vec position = GeometryData(first).GetPosition();
  std::optional<double> parameter;
  // On a line or circle the position itself is the help; on an ellipse, conic or B-curve it is
  // converted to a parameter. For an offset curve the parameter comes from the relationship, if it
  // has one. Other entities, planes among them, get no help.
  switch (BXUtils().EntityGetGeometryClass(second.entity)) {
    case EntityClass::Line:
    case EntityClass::Circle:
      return HelpData(position);
    case EntityClass::Ellipse:
    case EntityClass::Bcurve:
    case EntityClass::Conic:
      parameter = ParameterOn(second, position);
      break;
    case EntityClass::OffsetCurve:
      if (!relationship.GetCurveParameters().empty()) parameter = relationship.GetCurveParameters().front();
      break;
    default:
      break;
  }
  return parameter ? std::optional(ParameterHelp(*parameter)) : std::nullopt;
}

std::optional<HelpData> GetTangentHelpData(const RefDefPair& pair, const Vec& contact) {
  BXUtils kernel;
  const EntityClass shape = kernel.EntityGetGeometryClass(pair.entity);
  if (shape == EntityClass::Circle) return HelpData(contact);
  // Only free curves are tested for an end. A contact at the end of a B-curve gets a fixed
  // parameter, one in its middle an ordinary parameter, and so does any contact on an ellipse or
  // conic. Lines and surfaces leave without help.
  const bool isFree = shape == EntityClass::Bcurve || shape == EntityClass::OffsetCurve;
  if (!isFree && shape != EntityClass::Ellipse && shape != EntityClass::Conic) return std::nullopt;
  const std::optional<double> parameter = ParameterOn(pair, contact);
  if (!parameter) return std::nullopt;
  const bool isAtEnd = isFree && kernel.ParameterIsAtBcurveEnd(*parameter, kernel.EntityGetGeometry(pair.entity));
  return ParameterHelp(*parameter,
                       isAtEnd ? QOR::ReferenceHelpDataTypeFixedParameter : QOR::ReferenceHelpDataTypeParameter);
}

// Ends of symmetric edges, side by side. Those whose own symmetry is redundant are implied.
struct SymmetricVertices {
  // Two lists of equal length: entry i of the first is symmetric to entry i of the second.
  RelationDefData::RefDefPairLists boundary{2};
  RelationDefData::RefDefPairLists implicit{2};
};

// Gathers the end vertices of the edges on each side, then reads which symmetries between them the
// relationship uses. It must complete the vertex seeds before it asks for the used relationships,
// and so it changes what the finder has found. Pairs that are not two edges are skipped.
SymmetricVertices FindSymmetricVertices(RelationshipFinder& finder, const FoundRelationship& relationship) {
  BXUtils kernel;
  std::set<int> first, second;
  for (const auto& [a, b] : relationship.GetPairsThatSatisfyRelationship()) {
    if (!kernel.EntityIsEdge(a.entity) || !kernel.EntityIsEdge(b.entity)) continue;
    for (const auto& [edge, side] : {std::pair(a.entity, &first), std::pair(b.entity, &second)}) {
      for (const int vertex : kernel.EdgeGetVertices(edge)) {
        side->insert(vertex);
        // The edges use the symmetries of their ends once those are found.
        RelationshipFinder::Relationships ignored;
        finder.CompleteSeedAndCollect({vertex, nullptr}, false, nullptr, ignored);
      }
    }
  }
  SymmetricVertices vertices;
  for (const FoundRelationship* const used : relationship.GetUsedRelationships()) {
    RelationDefData::RefDefPairLists& lists = used->IsRedundant() ? vertices.implicit : vertices.boundary;
    for (auto [a, b] : used->GetPairsThatSatisfyRelationship()) {
      // Puts each pair in the order of the sides. With first = {1, 2} and second = {3, 4}, the
      // pair (4, 1) is turned into (1, 4) and kept, while (1, 2) fits neither way and is dropped.
      if (!first.contains(a.entity) || !second.contains(b.entity)) std::swap(a, b);
      if (!first.contains(a.entity) || !second.contains(b.entity)) continue;
      lists[0].push_back(a);
      lists[1].push_back(b);
    }
  }
  return vertices;
}

}  // namespace

bool FrameworkObjects::CreateOrGetRelationObjects(FoundRelationship& relationship) {
  // Objects or rules from an earlier call mean that the work is done, be it for this relationship
  // or for another one that shared its plane. One that ended with neither is tried again.
  if (!relationship.GetFrameworkObjects().empty() || !relationship.GetConfigureRuleClusters().empty()) return true;
  Results results;
  bool isDone = false;
  if (relationship.GetType() == QOR::GeometricFindRelationshipTypeCoplaxis) {
    isDone = CreateOrGetCoplaxisPlane(relationship, results);
  } else if (relationship.GetType() != QOR::GeometricFindRelationshipTypeSymmetric) {
    isDone = CreateOrGetRelation(relationship, results);
  } else if (relationship.IsSelfSymmetry()) {
    isDone = CreateSelfSymmetryRelationObjects(relationship, results);
  } else {
    isDone = CreateOrGetSymmetricRelation(relationship, results);
  }
  if (!isDone) return false;
  // For a plane of axes the objects are empty at this point, because CreateOrGetCoplaxisPlane has
  // already handed them to all contributors.
  if (!results.objects.empty()) relationship.AddFrameworkObjects(results.objects);
  if (!results.rules.empty()) relationship.SetConfigureRuleClusters(std::move(results.rules));
  RecordCreated(results.created);
  return true;
}

bool FrameworkObjects::FindOrCreateRelation(const RelationDefData& definition, Results& results, Relation*& relation) {
  const Relation::FoundOrCreated found = Relation::FindOrCreateRelation(interaction_, definition);
  // Several equivalent relations may come back. The first stands for them in the caller, all of
  // them become objects of the relationship, and only one that was really created is noted as
  // such.
  if (found.relations.empty()) return Fail(QOR::ResultTypeFailed);
  relation = found.relations.front();
  if (found.isCreated) results.created.push_back(relation);
  results.objects.insert(results.objects.end(), found.relations.begin(), found.relations.end());
  return true;
}

// Only tells it of references of which one comes again and again.
bool FrameworkObjects::AreUnrelated(const std::vector<ReferenceBase*>& references) {
  // The iterator points into references, not into lastReferences_, so it stays valid after the
  // assignment. On the first call, or when no reference comes again, the answer is false, which
  // here means not known.
  const auto again = std::ranges::find_first_of(references, lastReferences_);
  lastReferences_ = references;
  if (again == references.end()) return false;

  const std::list<Object*>& users = (*again)->GetUsingObjects();
  const auto addPartners = [&](const Object* user) {
    if (const auto* const relation = ObjectCast<Relation>(user)) {
      for (const ReferenceBase* const end : relation->GetReferences()) related_.partners.insert(end->GetTag());
    }
  };
  // Tells whether the users are those of the last call plus as many new ones at the end. If 5
  // users were counted with R5 as the last, then 6 users with R5 last but one pass wasLast(1), and
  // only the sixth has to be read. The checks on the counts come first, as they keep std::prev
  // within the list.
  const auto wasLast = [&](std::size_t more) {
    return *again == related_.reference && users.size() == related_.userCount + more && related_.userCount > 0 &&
           *std::prev(users.end(), 1 + static_cast<std::ptrdiff_t>(more)) == related_.lastUser;
  };
  if (wasLast(1)) {
    addPartners(users.back());
  } else if (!wasLast(0)) {
    // Another reference, or users that changed in some other way: the partners are cleared and
    // listed afresh from all users.
    related_ = {.reference = *again};
    std::ranges::for_each(users, addPartners);
  }
  related_.userCount = users.size();
  related_.lastUser = users.empty() ? nullptr : users.back();
  // One end that shares no relation with the repeated reference is enough, since no existing
  // relation can then hold them all. The reference itself is left out of the test, as it may be
  // missing from its own partners while it has no relation.
  return std::ranges::any_of(references, [this](const ReferenceBase* end) {
    return end != related_.reference && !related_.partners.contains(end->GetTag());
  });
}

bool FrameworkObjects::CreateOrGetRelation(FoundRelationship& relationship, Results& results) {
  if (relationship.IsRedundant()) return true;
  Pairs pairs;
  if (!GetMemberRefDefPairs(relationship.GetEffectiveMembers(), pairs)) return false;
  const Type type = relationship.GetType();
  // The count is checked on the pairs, where each member appears once. Too few or too many is no
  // failure; the relationship just gets no relation. It also guards the use of pairs[0] and
  // pairs[1] below.
  if (!FoundRelationship::ValidateMemberCount(type, static_cast<int>(pairs.size()), false)) return true;

  // It keeps to the side where it is: no value says whether there is material or a gap between the two.
  RelationDefData definition = Define(interaction_, RelationTypeOf(type), std::abs(relationship.GetValue()), pairs);
  definition.comparesValue = false;
  definition.comparesHalfSpaces = false;
  const bool isOffset = type == QOR::GeometricFindRelationshipTypeOffset;
  // Only an offset can be left with a free value, and only when the relationship does not
  // constrain it.
  definition.isValueConstrained = !isOffset || relationship.IsOffsetValueConstrained();
  if (definition.type == QOR::RelationTypeCoincident) {
    // The help says where on the second entity the first one lies, hence it belongs to the second
    // reference.
    const auto help = GetCoincidentHelpData(relationship, pairs[0], pairs[1]);
    if (help) definition.helpData[definition.references[1]] = *help;
  } else if (definition.type == QOR::RelationTypeTangent && !relationship.GetTouchPositions().empty()) {
    // Both sides are judged by the first touch position, each for its own curve. Where a circle
    // touches a line, the circle gets the contact point and the line gets nothing.
    for (std::size_t i = 0; i < pairs.size(); ++i) {
      const auto help = GetTangentHelpData(pairs[i], relationship.GetTouchPositions().front());
      if (help) definition.helpData[definition.references[i]] = *help;
    }
  }
  definition.isKnownNew = AreUnrelated(definition.references);
  // Comparing the count before and after shows whether the relation is new. One that was found
  // keeps its own setting of the value.
  const std::size_t createdBefore = results.created.size();
  Relation* relation = nullptr;
  if (!FindOrCreateRelation(definition, results, relation)) return false;
  // An offset whose value is a rule keeps it, unless the rule gives way.
  if (results.created.size() > createdBefore && !definition.isValueConstrained &&
      BaseOf(interaction_)->DefineInternalDimensionsAsRules()) {
    relation->SetIsValueConstrained(true);
  }
  return true;
}

// Symmetry.

bool FrameworkObjects::CreateOrGetSymmetricRelation(FoundRelationship& relationship, Results& results) {
  // Members of a symmetry chain get no relation of their own, the same as redundant ones.
  if (relationship.IsRedundant() || relationship.GetSymmetryChain()) return true;
  const EntityClass kind = relationship.GetSymmetricPairEntityClass();
  if (kind == EntityClass::Vertex && !relationship.GetUsingRelationships().empty()) {
    // The edges that rest on it speak for their ends.
    const FoundRelationship::Uses users = relationship.GetUsingRelationships();
    // What the edges yield goes into the results of this vertex relationship. Edges already
    // visited are passed over, and the first failure ends the loop.
    return std::ranges::all_of(users, [&](const FoundRelationship::Use& use) {
      return use.first->IsFrameworkVisited() || CreateOrGetSymmetricRelation(*use.first, results);
    });
  }
  const SymmetricVertices vertices =
      kind == EntityClass::Edge ? FindSymmetricVertices(finder_, relationship) : SymmetricVertices();

  const Members members = relationship.GetEffectiveMembers();
  Pairs pairs;
  if (!GetMemberRefDefPairs(members, pairs)) return false;
  if (!FoundRelationship::ValidateMemberCount(relationship.GetType(), static_cast<int>(pairs.size()), false)) {
    return true;
  }
  // The symmetry plane is added last, after the count was checked, so that it is not taken for a
  // member.
  pairs.push_back(relationship.GetAuxiliarRefDefPair(0));
  // The pairs are kept with their instances for the coincidence check, because the next step may
  // remove them. If both members and the plane lie in the same instance, the symmetry is defined
  // without it; if even one lies in another, all keep theirs.
  const Pairs seen = pairs;
  if (std::ranges::all_of(pairs, [&](const RefDefPair& pair) { return pair.instance == pairs[0].instance; })) {
    for (RefDefPair& pair : pairs) pair.instance = nullptr;
  }
  RelationDefData definition = Define(interaction_, QOR::RelationTypeSymmetric, 0, pairs);
  definition.comparesValue = false;
  // Both lists of a kind grow together, so looking at the first tells whether there are any pairs.
  if (!vertices.boundary[0].empty()) definition.boundaryPairs = vertices.boundary;
  if (!vertices.implicit[0].empty()) definition.implicitPairs = vertices.implicit;
  Relation* relation = nullptr;
  if (!FindOrCreateRelation(definition, results, relation)) return false;

  const Pairs coincident = FindSymmetryKeepCoincidentPairs(relationship, *relation, seen, members);
  if (coincident.empty()) return true;
  // The symmetry alone would let two coinciding entities drift apart. This rule holds them
  // together, stays hidden from outside and may be relaxed.
  ConfigureRule rule(QOR::RuleTypeKeepCoincident, coincident);
  rule.isExternallyVisible = false;
  rule.isAutoRelaxed = true;
  results.rules.emplace_back(ConfigureRuleCluster::KeepCoiAcrossSymmetryPlane, std::vector{rule});
  return true;
}

// Two entities that lie on one another, although the symmetry has split them.
FrameworkObjects::Pairs FrameworkObjects::FindSymmetryKeepCoincidentPairs(const FoundRelationship& relationship,
                                                                          const Relation& relation, const Pairs& pairs,
                                                                          const Members& members) const {
  // During a configure a relaxed symmetry no longer splits anything, so no rule is needed.
  if (finder_.GetConfigureManager() && relation.IsRelaxed()) return {};
  // Two members that the finder had found identical but rejected as such lie on one another. In
  // the same instance both are returned without it. In different instances the answer is empty,
  // and the thickness faces below are not looked at.
  if (members.size() == 2 && finder_.GetGeometricFinder()->AreMembersInRejectedRelationshipOfType(
                                 members[0], members[1], QOR::GeometricFindRelationshipTypeIdentical)) {
    if (pairs[0].instance != pairs[1].instance) return {};
    return {{pairs[0].entity, nullptr}, {pairs[1].entity, nullptr}};
  }
  // Otherwise the first symmetric pair of thickness faces with identical geometry is taken,
  // instances included. Further pairs are not searched.
  for (const auto& [first, second] : relationship.GetPairsThatSatisfyRelationship()) {
    if (BaseOf(interaction_)->Model()->FaceIsThicknessFace(first.entity) &&
        BaseOf(interaction_)->Model()->FaceIsThicknessFace(second.entity) &&
        CompareGeometryData(GeometryData(first), GeometryData(second)).isIdentical) {
      return {first, second};
    }
  }
  return {};
}

}  // namespace VOVERAD019
