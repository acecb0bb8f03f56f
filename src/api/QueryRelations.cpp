/*
 * Answers whether relations, rules and their references fit what a call is about to do with them.
 * Each query first finds the interaction and returns at once without one, then looks up its tags
 * and writes a single result. The helpers return ResultTypeSuccess, which tests as false, so
 * checks are chained with "if (!result)" and the first failure stands. Several queries set a
 * result early and leave it in place on a bare return, so the order of assignments and returns is
 * part of the answer.
 */
#include <algorithm>
#include <set>

#include "adaptors/kernel/BXUtils.h"
#include "api/ConnectedObjects.h"
#include "api/Entries.h"
#include "api/HostGeometry.h"
#include "api/InputChecks.h"
#include "common/Lists.h"
#include "configure/ConfigureOptions.h"
#include "geometry/Tolerances.h"
#include "host/Operations.h"
#include "interaction/Reference.h"
#include "interaction/geometry/OwnedGeometry.h"
#include "relations/EquivalenceClass.h"
#include "relations/Relation.h"
#include "relations/Rule.h"

namespace VOVERAD019::Implementation {
namespace {

// Support of one end.

ResultType ReadBindingObjects(const Interaction& interaction, const Array<int>& tags, BindableObjects& objects) {
  for (const int tag : tags) {
    const auto* const bindable = Find<RelationBindableObject>(interaction, tag);
    const auto* const relation = dynamic_cast<const Relation*>(bindable);
    // relation is null for a bindable object that is no relation, and such an object passes. A
    // relation is refused once it has end data of its own.
    if (!bindable || (relation && relation->HasEndData())) return ResultTypeNotAllowed;
    // insert gives false in second if the object was there already, so the set serves both as the
    // output and as the test for repeats.
    if (!objects.insert(bindable).second) return ResultTypeRepeated;
  }
  return ResultTypeSuccess;
}

// Collects entities rather than references, so that two references to one entity count as a
// repeat: if references 11 and 12 both stand for face 40, the second gives ResultTypeRepeated.
ResultType ReadSupportingEntities(Interaction& interaction, const Array<int>& tags, std::set<int>& entities) {
  for (const int tag : tags) {
    const auto* const reference = Find<ReferenceBase>(interaction, tag);
    if (!reference) return ResultTypeNotFound;
    const int entity = reference->GetEntityTag();
    const bool isFit =
        BaseOf(interaction).GetBXUtils().EntityIsFace(entity) || BaseOf(interaction).IsProfileEntity(entity);
    // A face or profile entity seen through an instance is refused, even if it would fit without
    // one.
    if (reference->GetInstance() || !isFit) return ResultTypeNotAllowed;
    if (!entities.insert(entity).second) return ResultTypeRepeated;
  }
  return ResultTypeSuccess;
}

// Help data of a reference to an edge or curve.

bool IsPointOfCurve(const Reference& curve, const Reference& point, EntityClass shape) {
  if (shape == EntityClass::Circle) {
    // The point must be one of the vertices of the edge. The count is returned as a bool, so any
    // number above 0 is true.
    return std::ranges::count(BXUtils().EdgeGetVertices(curve.GetEntityTag()), point.GetEntityTag());
  }
  // On a B-curve the point must be a control or interpolation point whose owner is this very
  // reference. For a shape that is neither circle nor B-curve the answer is false.
  return shape == EntityClass::Bcurve && std::ranges::any_of(OwnedPointsOf(point), [&](const OwnedGeometry* owned) {
           const ObjectType type = owned->GetType();
           return (type == ObjectTypeControlPoint || type == ObjectTypeInterpolationPoint) &&
                  owned->GetOwnerEntityReference() == &curve;
         });
}

// Decides by the kind of help which shapes, relations and values fit. The caller has already made
// sure that the reference is to an edge or curve.
bool IsHelpValid(const Interaction& interaction, const Relation& relation, const Reference& reference,
                 const ReferenceHelpData& help) {
  BXUtils kernel;
  const int entity = reference.GetEntityTag();
  const EntityClass shape = kernel.EntityGetGeometryClass(entity);
  switch (help.referenceHelpDataType) {
    case ReferenceHelpDataTypePosition:
      // A position needs its three coordinates, and it applies only where the relation meets the
      // circle or ellipse at its boundary.
      return (shape == EntityClass::Circle || shape == EntityClass::Ellipse) && help.value.GetSize() == 3 &&
             relation.GetRelationSubtype(&reference) == RelationSubtypeBoundary;
    case ReferenceHelpDataTypeParameter: {
      Interval interval;
      // The order guards the reads: the size is tested before value[0], and the interval is filled
      // before it is compared. Both ends belong to it, so in an interval from 0 to 1 the values
      // 0.25 and 1 pass and 1.5 does not.
      return shape != EntityClass::Line && shape != EntityClass::Circle && help.value.GetSize() == 1 &&
             kernel.CurveGetInterval(kernel.EntityGetGeometry(entity), interval) && interval.low <= help.value[0] &&
             help.value[0] <= interval.high;
    }
    case ReferenceHelpDataTypePoint: {
      const RelationType type = relation.GetRelationType();
      const auto* const point = Find<Reference>(interaction, help.pointReferenceTag);
      // The point must be found before its geometry is asked for, and only then is it tied to the
      // curve.
      return (type == RelationTypeEqualDirection || type == RelationTypeEqualCurvature) && point &&
             kernel.EntityGetGeometryClass(point->GetEntityTag()) == EntityClass::Point &&
             IsPointOfCurve(reference, *point, shape);
    }
    default:
      // Help of another kind does not depend on the shape and passes.
      return true;
  }
}

// Groups of edges that an offset of loops lays side by side.

ResultType CheckLoopOffsetGroupsByReference(const Interaction& interaction, const Relation::References& references,
                                            const Array<Array<int>>& groups) {
  // The first reference of each group goes into bases and the rest into others. Keeping them apart
  // lets one edge be the base of one group and a side in another.
  std::set<const Reference*, TaggedEntityPtrLessThan> bases, others;
  for (const Array<int>& group : groups) {
    if (group.GetSize() != 2 && group.GetSize() != 3) return ResultTypeNotFound;
    // Made anew for each group, so ResultTypeGivenTwice means twice in the same group.
    std::set<int> seen;
    for (int i = 0; i < group.GetSize(); ++i) {
      const auto* const reference = Find<Reference>(interaction, group[i]);
      if (!reference) return ResultTypeNotFound;
      if (!seen.insert(group[i]).second) return ResultTypeGivenTwice;
      // The reference must belong to the relation and must not have had the same role in an
      // earlier group. With {A, B} and {A, C} the second A fails as a base.
      if (!Contains(references, reference) || !(i == 0 ? bases : others).insert(reference).second) {
        return ResultTypeEdgeExpected;
      }
    }
  }
  // merge moves over only what bases lacks, so an edge in both sets counts once: {A, B} and {B, C}
  // leave A, B and C.
  bases.merge(others);
  // Everything collected is a reference of the relation, so equal sizes mean that none was left
  // out. With references A, B, C, D the group {A, B} alone gives 2 against 4 and is incomplete.
  // The set on the right drops references that the relation names twice.
  return bases.size() == std::set(references.begin(), references.end()).size() ? ResultTypeSuccess
                                                                               : ResultTypeGroupIncomplete;
}

// Here the place in a group says which loop the edge must come from. With two loops each group is
// an edge of the first followed by an edge of the second; swapped, they give
// ResultTypeEdgeExpected.
ResultType CheckLoopOffsetGroupsByLoop(const Interaction& interaction, const std::vector<Loop*>& loops,
                                       const Array<Array<int>>& groups) {
  // Shared by all groups, so an edge may appear only once in the whole input, unlike in the check
  // by reference.
  std::set<int> seen;
  for (const Array<int>& group : groups) {
    if (group.GetSize() != static_cast<int>(loops.size())) return ResultTypeNotFound;
    for (int i = 0; i < group.GetSize(); ++i) {
      const auto* const reference = Find<Reference>(interaction, group[i]);
      if (!reference) return ResultTypeNotFound;
      if (!seen.insert(group[i]).second) return ResultTypeGivenTwice;
      if (reference->GetOwningLoop() != loops[i]) return ResultTypeEdgeExpected;
    }
  }
  return ResultTypeSuccess;
}

// The vertices of an edge, or of all edges of a class that it stands for.
std::set<int> GetVerticesOfSide(const ReferenceBase& side) {
  // Begins with the side alone, and is replaced by the members of the class if the side is its
  // head.
  std::vector<const Object*> members = {&side};
  EquivalenceClass* equivalenceClass = nullptr;
  if (side.IsEquivalenceClassHeadReference(&equivalenceClass)) {
    const std::vector<Object*> all = equivalenceClass->GetAllMembers();
    members.assign(all.begin(), all.end());
  }
  std::set<int> vertices;
  for (const Object* const member : members) {
    const auto* const reference = dynamic_cast<const Reference*>(member);
    // Members that are no references, or are references to something other than an edge, add no
    // vertices.
    if (!reference || !BXUtils().EntityIsEdge(reference->GetEntityTag())) continue;
    const std::vector<int> ends = BXUtils().EdgeGetVertices(reference->GetEntityTag());
    // A vertex shared by two edges is kept once, so two edges that meet at one end give three
    // vertices.
    vertices.insert(ends.begin(), ends.end());
  }
  return vertices;
}

}  // namespace

void QueryReferenceInstanceMatches(Interface& iface, int reference, int flag, ResultType& result) {
  Interaction* const interaction = FindInteraction(iface, result);
  if (!interaction) return;
  const auto* const found = Find<Reference>(*interaction, reference);
  // A flag other than 0 asks for a reference without an instance, 0 for one with an instance. A
  // tag that finds nothing matches neither.
  const bool isMatch = found && (found->GetInstance() == nullptr) == (flag != 0);
  result = isMatch ? ResultTypeSuccess : ResultTypeNotFound;
}

void QueryReferenceIsOnModelBody(Interface& iface, int tag, int mode, ResultType& result) {
  Interaction* const interaction = FindInteraction(iface, result);
  if (!interaction) return;
  result = ResultTypeSuccess;
  // Mode 1 passes before the tag is looked up, so even an unknown tag is accepted.
  if (mode == 1) return;
  const auto* const object = Find<Object>(*interaction, tag);
  const auto* const reference = dynamic_cast<const ReferenceBase*>(object);
  if (!object) {
    result = ResultTypeGroupInvalid;
  } else if (reference && reference->IsFEVGReference()) {
    const int entity = reference->GetEntityTag();
    // An entity that is valid, has no instance and is in a default QORBody is refused first, then
    // a profile entity with a different result. Any other keeps the success set above.
    if (BaseOf(interaction)->GetBXUtils().EntityIsValid(entity) && !reference->GetInstance() &&
        reference->IsEntityInBody(QORBody())) {
      result = ResultTypeGroupInvalid;
    } else if (BaseOf(interaction)->IsProfileEntity(entity)) {
      result = ResultTypeNotAllowed;
    }
  } else {
    // Reached for objects that are no reference to an entity. A loop reference gets its own
    // result, to tell it from objects of another kind.
    result = reference && reference->IsLoopReference() ? ResultTypeNotAllowed : ResultTypeFailed;
  }
}

void QueryRelationEndDataIsValid(Interface& iface, int relation, int endReference, const Array<int>& bindingObjects,
                                 const Array<int>& supportingReferences, int, ResultType& result) {
  Interaction* const interaction = FindInteraction(iface, result);
  if (!interaction) return;
  const auto* const found = Find<Relation>(*interaction, relation);
  const auto* const end = Find<ReferenceBase>(*interaction, endReference);
  BindableObjects objects;
  std::set<int> entities;
  // The first condition that applies decides, and the test for null must stay first because the
  // later ones read the relation. The relation may not already have bound relations, may not be
  // bound to itself, and must own the end reference.
  result = !found                                   ? ResultTypeNotFound
           : !found->GetBoundRelations().empty()    ? ResultTypeNotAllowed
           : Contains(bindingObjects, relation)     ? ResultTypeNotAllowed
           : !Contains(found->GetReferences(), end) ? ResultTypeReferenceRepeated
                                                    : ResultTypeSuccess;
  if (!result) result = ReadBindingObjects(*interaction, bindingObjects, objects);
  if (!result) result = ReadSupportingEntities(*interaction, supportingReferences, entities);
  const bool isFirstAlgorithm =
      BaseOf(interaction)->GetConfigureOptions()->GetConfigureAlgorithm() == ConfigureAlgorithm1;
  // The connected objects are checked only for the first configure algorithm and only if there is
  // something to bind. Otherwise the result so far is the answer.
  if (result || (objects.empty() && entities.empty()) || !isFirstAlgorithm) return;
  // Success up to here means that the relation was found and that end is among its references, so
  // both can be dereferenced.
  result = DoCheckConnectedObjects(*found, *end, objects, entities);
}

// The modes ask for round shapes, the second also for those with an axis.
void QueryRuleHasReference(Interface& iface, int reference, int mode, int rule, ResultType& result) {
  Interaction* const interaction = FindInteraction(iface, result);
  if (!interaction) return;
  result = ResultTypeSuccess;
  const auto* const found = Find<Reference>(*interaction, reference);
  const auto* const holder = Find<Rule>(*interaction, rule);
  // A tag that finds no reference or no rule leaves the success set above; only a known pair can
  // be refused.
  if (!found || !holder) return;
  const EntityClass shape = BaseOf(interaction)->GetBXUtils().EntityGetGeometryClass(found->GetEntityTag());
  const bool isRound = shape == EntityClass::Sphere || shape == EntityClass::Torus || shape == EntityClass::Circle;
  const bool hasAxis = isRound || shape == EntityClass::Cylinder || shape == EntityClass::Cone;
  // A cylinder fails in mode 1 and passes in mode 2, and a sphere passes in both. In other modes
  // the shape does not matter.
  const bool isFit = mode == 1 ? isRound : mode != 2 || hasAxis;
  if (!Contains(holder->GetReferences(), found) || !isFit) result = ResultTypeNotFound;
}

void QueryRelationHasReference(Interface& iface, int relation, int reference, ResultType& result) {
  Interaction* const interaction = FindInteraction(iface, result);
  if (!interaction) return;
  const auto* const holder = Find<Relation>(*interaction, relation);
  const auto* const found = Find<ReferenceBase>(*interaction, reference);
  // Refused only when both are found and the relation does not hold the reference. If either is
  // missing the answer is success.
  const bool isForeign = holder && found && !Contains(holder->GetReferences(), found);
  result = isForeign ? ResultTypeNotFound : ResultTypeSuccess;
}

void QueryDirectionsArePerpendicular(Interface& iface, void* record, const double* a, const double* b,
                                     ResultType& result) {
  if (!FindInteraction(iface, result)) return;
  result = ResultTypePlaneInvalid;
  // The record only has to be there; nothing is read from it.
  if (!record || !a || !b) return;
  const Vec first = FromHost(a), second = FromHost(b);
  // The lengths are tested first because a zero vector has a zero dot product with any other and
  // has no direction. (1, 0, 0) with (0, 1, 0) passes; (0, 0, 0) with either gives
  // ResultTypePlaneInvalid.
  if (first.Length() != 0 && second.Length() != 0 && AreVecsPerpendicular(first, second)) result = ResultTypeSuccess;
}

void QueryReferenceHelpDataIsValid(Interface& iface, int relation, int reference, const ReferenceHelpData& help,
                                   ResultType& result) {
  Interaction* const interaction = FindInteraction(iface, result);
  if (!interaction) return;
  const auto* const holder = Find<Relation>(*interaction, relation);
  const auto* const found = Find<ReferenceBase>(*interaction, reference);
  // Stands for a missing relation or reference, and also for help that does not fit in either
  // branch below.
  result = ResultTypeNotFound;
  if (!holder || !found) return;
  if (const auto* const entity = dynamic_cast<const Reference*>(found)) {
    BXUtils& kernel = BaseOf(interaction)->GetBXUtils();
    // IsHelpValid asks for curve geometry, so other entities are stopped here.
    if (!kernel.EntityIsCurve(entity->GetEntityTag()) && !kernel.EntityIsEdge(entity->GetEntityTag())) {
      result = ResultTypeNotAllowed;
    } else if (IsHelpValid(*interaction, *holder, *entity, help)) {
      result = ResultTypeSuccess;
    }
  } else if (!found->IsLoopReference()) {
    // What is neither a Reference nor a loop reference cannot take help data.
    result = ResultTypeNotAllowed;
  } else if (help.referenceHelpDataType == ReferenceHelpDataTypeParameter ||
             help.referenceHelpDataType == ReferenceHelpDataTypeFixedParameter) {
    // For a loop reference the kind of help is enough; the value is not examined.
    result = ResultTypeSuccess;
  }
}

void QueryLineDataIsValid(Interface& iface, const LineData& line, ResultType& result) {
  if (!FindInteraction(iface, result)) return;
  result = CheckPlaced(line.position, line.direction);
}

void QueryPlaneDataIsValid(Interface& iface, const PlaneData& plane, ResultType& result) {
  if (!FindInteraction(iface, result)) return;
  // A plane is checked like a line, with its normal in the place of the direction.
  result = CheckPlaced(plane.position, plane.normal);
}

// With the flag, only references to entities.
void QueryReferenceKindIsAllowed(Interface& iface, int tag, int flag, ResultType& result) {
  Interaction* const interaction = FindInteraction(iface, result);
  if (!interaction) return;
  const auto* const found = Find<ReferenceBase>(*interaction, tag);
  // A reference to an entity passes with either flag, a loop reference only with flag 0.
  const bool isAllowed = found && (found->IsFEVGReference() || (!flag && found->IsLoopReference()));
  result = isAllowed ? ResultTypeSuccess : ResultTypeNotFound;
}

void QueryLoopOffsetGroupsAreValid(Interface& iface, int relation, const Array<Array<int>>& referenceGroups,
                                   ResultType& result) {
  Interaction* const interaction = FindInteraction(iface, result);
  if (!interaction) return;
  const auto* const found = Find<Relation>(*interaction, relation);
  std::vector<Loop*> loops;
  // IsLoopOffsetRelation also fills loops, so it must run before loops is tested or used.
  if (!found || !found->IsLoopOffsetRelation(&loops) || loops.empty()) {
    result = ResultTypeNotFound;
  } else if (found->GetReference(0)->IsLoopReference()) {
    // The first reference shows how the relation was built: on whole loops, where groups follow
    // the order of the loops, or on single edges, where they must cover all references.
    result = CheckLoopOffsetGroupsByLoop(*interaction, loops, referenceGroups);
  } else {
    result = CheckLoopOffsetGroupsByReference(*interaction, found->GetReferences(), referenceGroups);
  }
}

void QueryRelationIsDistanceOrOffsetIn2D(Interface& iface, int tag, int, int, ResultType& result) {
  Interaction* const interaction = FindInteraction(iface, result);
  if (!interaction) return;
  const auto* const found = Find<Relation>(*interaction, tag);
  if (!found) {
    result = ResultTypeNotFound;
    return;
  }
  const RelationType type = found->GetRelationType();
  // A relation that passes leaves result as FindInteraction set it, since only refusals are
  // written here.
  if (BaseOf(interaction)->GetProfileSolverType() == ProfileSolverType3D ||
      (type != RelationTypeDistance && type != RelationTypeOffset)) {
    result = ResultTypeNotAllowed;
  }
}

void QuerySymmetricRelationVerticesAreValid(Interface& iface, int relation, int sideReference,
                                            const Array<int>& vertexReferences, ResultType& result) {
  Interaction* const interaction = FindInteraction(iface, result);
  if (!interaction) return;
  const auto* const found = Find<Relation>(*interaction, relation);
  const auto* const side = Find<ReferenceBase>(*interaction, sideReference);
  // The answer for each bare return below, until the last line replaces it.
  result = ResultTypeNotFound;
  if (!found || !side) return;
  if (found->GetRelationType() != RelationTypeSymmetric) {
    result = ResultTypeNotAllowed;
    return;
  }
  // The relation must have exactly three references, and the side may not be the third of them.
  if (found->GetNumReferences() != 3 || found->GetReference(2) == side) return;
  // Computed once, before the loop, as all vertices are measured against the same side.
  const std::set<int> candidates = GetVerticesOfSide(*side);
  for (const int tag : vertexReferences) {
    const auto* const vertex = Find<ReferenceBase>(*interaction, tag);
    if (!vertex) return;
    // Something that is no vertex gets ResultTypeNotAllowed, while a vertex that is not on the
    // side keeps ResultTypeNotFound.
    if (!BaseOf(interaction)->GetBXUtils().EntityIsVertex(vertex->GetEntityTag())) {
      result = ResultTypeNotAllowed;
      return;
    }
    if (!candidates.contains(vertex->GetEntityTag())) return;
  }
  // An empty list of vertices also gets here and passes.
  result = ResultTypeSuccess;
}

}  // namespace VOVERAD019::Implementation
