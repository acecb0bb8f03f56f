// What the host's tags stand for. Each entry answers with its result alone.

#include <algorithm>
#include <set>

#include "adaptors/kernel/BXUtils.h"
#include "api/Entries.h"
#include "api/InputChecks.h"
#include "common/Lists.h"
#include "configure/ConfigureOptions.h"
#include "interaction/EntityHandle.h"
#include "interaction/Reference.h"
#include "relations/Relation.h"
#include "update/tracking/TrackingManager.h"

namespace VOVERAD019::Implementation {
namespace {

using Kinds = std::initializer_list<ObjectType>;
// Shared by the two queries that accept structures, so a kind added here widens both of them.
constexpr Kinds kStructures = {ObjectTypeUserDefinedPattern, ObjectTypeRectangularPattern, ObjectTypeCircularPattern,
                               ObjectTypeMirror};

// A result that is there already stays, unless the check fails.
template <class Check>
void Refuse(const Interface& iface, ResultType& result, const Check& check) {
  // Without an interaction the check does not run, and the result stays as FindInteraction left
  // it. A passed check writes no success, so callers must not expect one from here.
  Interaction* const interaction = FindInteraction(iface, result);
  if (interaction && !check(*interaction)) result = ResultTypeNotFound;
}

// Searches the tagged entities of this interaction, and a tag that is not found counts as the
// wrong kind.
bool IsOfKind(const Interaction& interaction, int tag, const Kinds& kinds) {
  const TaggedEntity* const object = BaseOf(interaction).FindTaggedEntityFromTag(tag);
  return object && Contains(kinds, object->GetType());
}

// An interaction is looked up through TagManager instead of among the tagged entities of the one
// at hand, so for that kind the interaction argument plays no part.
bool IsOfKind(const Interaction& interaction, int tag, ObjectType kind) {
  return kind == ObjectTypeInteraction ? TagManager::FindInteractionFromTag(tag) != nullptr
                                       : IsOfKind(interaction, tag, Kinds{kind});
}

// What a relation can be about: topology, or supported geometry that none uses.
bool IsTopologyOrFreeGeometry(int entity) {
  BXUtils kernel;
  return kernel.EntityIsFaceEdgeOrVertex(entity) || kernel.GeometryIsSupported(entity, true);
}

bool IsEdgeOrFace(int entity) { return BXUtils().EntityIsEdge(entity) || BXUtils().EntityIsFace(entity); }

// Each tag must lead to a reference before the check sees it, so checks can take a reference and
// need no null test. An empty list passes.
template <class Check>
bool AllReferences(const Interaction& interaction, const Array<int>& tags, const Check& check) {
  return std::ranges::all_of(tags, [&](int tag) {
    const auto* const reference = Find<Reference>(interaction, tag);
    return reference && check(*reference);
  });
}

// Asks for an entity of class Plane. A flat face is a separate question, which
// QueryReferencesArePlanar puts to FaceIsPlanar.
bool IsPlane(const Reference& reference) {
  return BXUtils().EntityIsClass(reference.GetEntityTag(), EntityClass::Plane);
}

bool IsEntityGroup(const Interface& iface, const Array<int>& group) {
  // The size test comes first because group[0] and begin() + 1 need elements to be there. The list
  // {0} fails for want of an entity, and {12, 13} fails because it does not begin with 0.
  return group.GetSize() >= 2 && group[0] == 0 && std::all_of(group.begin() + 1, group.end(), [&iface](int entity) {
           // Bodies take the other path: they pass unless they are construction bodies, which is
           // asked for the interface's version.
           if (!BXUtils().EntityIsBody(entity)) return IsTopologyOrFreeGeometry(entity);
           return !QORBody::FromTag(entity).IsConstructionBody(iface.GetVersion());
         });
}

}  // namespace

// Objects.

void QueryInteractionExists(Interface& iface, int, ResultType& result) {
  // The check itself holds for whatever interaction it gets, so the verdict rests on Answer alone.
  Answer(iface, result, [](Interaction&) { return true; });
}

void QueryObjectIsOfType(Interface& iface, int objectKind, int tag, ResultType& result) {
  // The number is cast without a range test. One that fits no kind simply matches no object and is
  // refused.
  Answer(iface, result,
         [&](const Interaction& interaction) { return IsOfKind(interaction, tag, ObjectType(objectKind)); });
}

void QueryObjectsAreOfType(Interface& iface, int objectKind, const Array<int>& tags, ResultType& result) {
  Answer(iface, result, [&](const Interaction& interaction) {
    // An empty list passes, as there is no tag to refuse. One tag of another kind fails the whole
    // list.
    return std::ranges::all_of(tags, [&](int tag) { return IsOfKind(interaction, tag, ObjectType(objectKind)); });
  });
}

void QueryTagIsObject(Interface& iface, int tag, ResultType& result) {
  // The pointer from Find serves as the verdict, with null meaning no.
  Answer(iface, result, [tag](const Interaction& interaction) { return Find<Object>(interaction, tag); });
}

void QueryTagIsInteractionOrObject(Interface& iface, int tag, ResultType& result) {
  Answer(iface, result, [tag](const Interaction& interaction) {
    // The interaction's own tag is compared directly, and other tags are looked up among its
    // tagged entities whatever their kind.
    return tag == BaseOf(interaction).GetTag() || BaseOf(interaction).FindTaggedEntityFromTag(tag);
  });
}

void QueryTagIsEntityOrObject(Interface& iface, int tag, ResultType& result) {
  Answer(iface, result, [tag](const Interaction& interaction) {
    // The kernel is asked first, so a valid entity tag passes without a search among the
    // interaction's objects.
    return BXUtils().EntityIsValid(tag) || Find<Object>(interaction, tag);
  });
}

void QueryTagIsEntityOrLoop(Interface& iface, int tag, ResultType& result) {
  Answer(iface, result, [tag](const Interaction& interaction) {
    // The loop is an object of the interaction while the rest are kernel entities, so the tag is
    // tried in both places.
    return IsOfKind(interaction, tag, ObjectTypeLoop) || IsTopologyOrFreeGeometry(tag);
  });
}

void QueryObjectIsReferenceOrStructure(Interface& iface, int tag, ResultType& result) {
  Answer(iface, result, [tag](const Interaction& interaction) {
    return IsOfKind(interaction, tag, ObjectTypeReference) || IsOfKind(interaction, tag, kStructures);
  });
}

void QueryObjectIsPatternOrMirror(Interface& iface, int tag, ResultType& result) {
  Answer(iface, result, [tag](const Interaction& interaction) { return IsOfKind(interaction, tag, kStructures); });
}

void QueryObjectIsRelationOrEquivalenceClass(Interface& iface, int tag, int, int, ResultType& result) {
  const Interaction* const interaction = FindInteraction(iface, result);
  if (!interaction) return;
  // Writes both outcomes itself, because a miss is reported here as not allowed. That covers a tag
  // that is not found as well as one of another kind.
  const bool isEither = IsOfKind(*interaction, tag, {ObjectTypeRelation, ObjectTypeEquivalenceClass});
  result = isEither ? ResultTypeSuccess : ResultTypeNotAllowed;
}

// The older way to configure takes no entities.
void QueryTagIsConstraintObjectOrEntity(Interface& iface, int tag, int flag, ResultType& result) {
  const Interaction* const interaction = FindInteraction(iface, result);
  if (!interaction) return;
  // Stands until the end of the function, so the plain returns below report not found.
  result = ResultTypeNotFound;
  if (tag != 0 && BaseOf(interaction)->FindTaggedEntityFromTag(tag)) {
    // A tag that belongs to an object is judged by its kind alone. If the kind is wrong, the tag
    // is not tried as an entity afterwards.
    if (!IsOfKind(*interaction, tag,
                  {ObjectTypeRelation, ObjectTypeUserDefinedPattern, ObjectTypeRectangularPattern,
                   ObjectTypeCircularPattern, ObjectTypeRule, ObjectTypeEquivalenceClass, ObjectTypeDimension})) {
      return;
    }
  } else if (tag != 0) {
    if (!IsTopologyOrFreeGeometry(tag)) return;
    // The tag is a fit entity by now, so the refusal is about the algorithm and gets a result of
    // its own. It is given whatever the flag is.
    if (BaseOf(interaction)->GetConfigureOptions()->GetConfigureAlgorithm() == ConfigureAlgorithm1) {
      result = ResultTypeNotAllowed;
      return;
    }
  }
  // Tag 0 skips both branches and arrives here directly, so it succeeds with flag 0. A nonzero
  // flag leaves the result at not found.
  if (flag == 0) result = ResultTypeSuccess;
}

void QueryMarkExists(Interface& iface, int mark, ResultType& result) {
  Answer(iface, result, [mark](const Interaction& interaction) { return BaseOf(interaction).GetMarkByTag(mark); });
}

void QueryTrackingDataExists(Interface& iface, int tracking, ResultType& result) {
  // A tracking tag that is found leaves the incoming result alone, because Refuse writes only
  // failures.
  Refuse(iface, result, [tracking](const Interaction& interaction) {
    return BaseOf(interaction).GetTrackingManager()->FindTrackingDataFromTag(tracking);
  });
}

// References.

void QueryReferencesArePlanes(Interface& iface, const Array<int>& tags, ResultType& result) {
  Answer(iface, result, [&tags](const Interaction& interaction) { return AllReferences(interaction, tags, IsPlane); });
}

void QueryReferencesHaveSupportedGeometry(Interface& iface, const Array<int>& tags, ResultType& result) {
  Answer(iface, result, [&tags](const Interaction& interaction) {
    return AllReferences(interaction, tags, [](const Reference& reference) { return reference.IsGeometrySupported(); });
  });
}

void QueryReferenceIsPlane(Interface& iface, int tag, ResultType& result) {
  // Stricter than QueryReferencesArePlanes, since the geometry must be supported as well as be a
  // plane.
  Answer(iface, result, [tag](const Interaction& interaction) {
    return AllReferences(interaction, {tag}, [](const Reference& reference) {
      return reference.IsGeometrySupported() && IsPlane(reference);
    });
  });
}

// The first that is wrong tells whether it is no reference or not flat.
void QueryReferencesArePlanar(Interface& iface, const Array<int>& tags, ResultType& result) {
  const Interaction* const interaction = FindInteraction(iface, result);
  if (!interaction) return;
  constexpr auto kNotPlanar = ResultType(8);
  // The loop changes this only on a failure, so an empty list succeeds.
  result = ResultTypeSuccess;
  for (const int tag : tags) {
    const auto* const reference = Find<Reference>(*interaction, tag);
    if (!reference) {
      result = ResultTypeNotFound;
    } else if (!IsPlane(*reference) && !BXUtils().FaceIsPlanar(reference->GetEntityTag())) {
      result = kNotPlanar;
    }
    // Relies on success converting to false. Leaving at the first failure keeps a later tag from
    // replacing it: for a flat reference, an unknown tag and a curved reference, in that order,
    // the result is not found.
    if (result) return;
  }
}

// Kernel entities.

void QueryTagsAreGeometries(Interface& iface, const Array<int>& tags, ResultType& result) {
  Answer(iface, result, [&tags](const Interaction&) {
    // Zeros are let through as empty places, yet the list itself must hold something: {0} passes
    // and {} fails.
    return tags.GetSize() > 0 &&
           std::ranges::all_of(tags, [](int tag) { return tag == 0 || BXUtils().EntityIsGeometry(tag); });
  });
}

void QueryEntityIsEdgeOrFace(Interface& iface, int entity, ResultType& result) {
  Answer(iface, result, [entity](const Interaction&) { return IsEdgeOrFace(entity); });
}

void QueryEntitiesAreEdgesOrFaces(Interface& iface, const Array<int>& entities, ResultType& result) {
  Answer(iface, result, [&entities](const Interaction&) {
    // The size test is needed because all_of accepts an empty list. Unlike in
    // QueryTagsAreGeometries, zeros get no exception here.
    return entities.GetSize() > 0 && std::ranges::all_of(entities, IsEdgeOrFace);
  });
}

void QueryEntityIsTopologyGeometryOrRigidRelation(Interface& iface, int tag, ResultType& result) {
  Refuse(iface, result, [tag](const Interaction& interaction) {
    const Relation* const relation = BaseOf(interaction).FindRelationFromTag(tag);
    // The relation may be null, since the tag can just as well be an entity. A relation of another
    // type than rigid does not help the tag.
    return IsTopologyOrFreeGeometry(tag) || (relation && relation->GetRelationType() == RelationTypeRigid);
  });
}

// Each group begins with 0.
void QueryEntityGroupsAreValid(Interface& iface, const Array<Array<int>>& groups, ResultType& result) {
  Answer(iface, result, [&](const Interaction&) {
    // No groups at all is valid, although a group that is there needs its leading 0 and at least
    // one entity.
    return std::ranges::all_of(groups, [&iface](const Array<int>& group) { return IsEntityGroup(iface, group); });
  });
}

void QueryEntityHandleDataIsValid(Interface& iface, const Array<int>& entities, int type, int identifier, int flag,
                                  ResultType& result) {
  Refuse(iface, result, [&](const Interaction&) {
    // Refuse would overwrite an earlier failure with not found if the check failed. Returning true
    // here keeps the earlier result, and skips the tests below.
    if (result) return true;
    const auto bodyOf = [&iface](int entity) { return QORBody::GetMainBodyOfEntity(iface.GetVersion(), entity); };
    // Entities are tested for validity before their bodies are asked for. The main body of the
    // first one is the measure, so entities of two bodies are refused.
    return flag == 0 && EntityHandle::IsValidCustomerIdentifier(identifier) &&
           EntityHandle::IsValidCustomerType(type) && entities.GetSize() > 0 &&
           std::ranges::all_of(entities, [](int entity) { return BXUtils().EntityIsValid(entity); }) &&
           std::ranges::all_of(entities, [&](int entity) { return bodyOf(entity) == bodyOf(entities[0]); });
  });
}

// Lists and plain values.

void QueryEntityListPairsAreValid(Interface& iface, const Array<Array<int>>& first, const Array<Array<int>>& second,
                                  ResultType& result) {
  // One side of a pair may be empty, but not both, and neither may contain 0. So {} with {7}
  // passes, while {} with {} and {7} with {0} fail.
  const auto isPair = [](const Array<int>& own, const Array<int>& other) {
    const auto isWhole = [](const Array<int>& list) { return !Contains(list, 0); };
    return own.GetSize() + other.GetSize() > 0 && isWhole(own) && isWhole(other);
  };
  Answer(iface, result, [&](const Interaction&) {
    // With both ends given, std::equal also refuses outer lists of different lengths. Without the
    // size test, two empty ones would pass.
    return first.GetSize() > 0 && std::equal(first.begin(), first.end(), second.begin(), second.end(), isPair);
  });
}

void QueryTagListsAreDistinct(Interface& iface, const Array<Array<int>>& lists, ResultType& result) {
  Answer(iface, result, [&lists](const Interaction&) {
    // One set serves all the lists, so a tag may not recur within a list or in a later one. For
    // {0, 4} and {0, 5} the answer is yes, as zeros are not recorded. For {4} and {5, 4} the
    // second insert of 4 fails.
    std::set<int> seen;
    return std::ranges::all_of(lists, [&seen](const Array<int>& list) {
      return std::ranges::all_of(list, [&seen](int tag) { return tag == 0 || seen.insert(tag).second; });
    });
  });
}

void QueryValueIsSupported(Interface& iface, int value, ResultType& result) {
  Answer(iface, result, [value](const Interaction&) { return value != 8 && value != 13; });
}

void QueryValueIsZero(Interface& iface, const int* value, ResultType& result) {
  // A null pointer is refused before it is read. A zero leaves the result that was there, so this
  // does not report success by itself.
  Refuse(iface, result, [value](const Interaction&) { return value && *value == 0; });
}

}  // namespace VOVERAD019::Implementation
