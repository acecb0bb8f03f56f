/*
 * Describes a relation by what it states and looks among the existing ones for an equivalent
 * before a new one is made. FindEquivalentRelations gathers the relations that use all references
 * of a definition, and IsEquivalentRelation judges each of them. When none matches,
 * FindOrCreateRelation has MakeRelation create one. The overload that takes a whole definition
 * also writes help data, value and boundary data. Subtypes, senses, half spaces and help data are
 * looked up by reference, and an entry that is absent there has a fixed meaning in the comparison.
 */
#include "relations/RelationDefData.h"

#include <algorithm>

#include "common/Lists.h"
#include "geometry/Tolerances.h"
#include "host/Enums.h"
#include "interaction/InteractionBase.h"
#include "interaction/NonPersistentObjectManager.h"
#include "interaction/Reference.h"
#include "relations/records/RelationTraits.h"

// Relations by what they say: those that are there already, or new ones.

namespace VOVERAD019 {
namespace {

// The traits of the type choose the tolerance, linear for lengths and angular for angles. For a
// type without a value the two numbers are ignored, so they can't keep relations apart.
bool AreValuesEqual(QOR::RelationType type, double a, double b) {
  switch (TraitsOf(type).value) {
    case RelationTraits::Value::None:
      return true;
    case RelationTraits::Value::Length:
      return IsEqualLinear(a, b);
    case RelationTraits::Value::Angle:
      return IsEqualAngular(a, b);
  }
  return true;
}

// Help values are compared with the linear tolerance whatever the type of the relation. Lists of
// different length are unequal, even if one begins with the other.
bool IsSameHelp(const HelpData& a, const HelpData& b) {
  return a.type == b.type && a.helpPoint == b.helpPoint &&
         std::ranges::equal(a.values, b.values, [](double x, double y) { return IsEqualLinear(x, y); });
}

// Gives null when the relation can't be created. The references are passed on in the order of the
// pairs, which matters for the types that IsEquivalentRelation treats as ordered.
Relation* MakeRelation(Interaction* interaction, QOR::RelationType type,
                       const Relation::ReferencesAndSubtypes& references) {
  Relation::References named;
  for (const auto& [reference, subtype] : references) named.push_back(reference);
  Relation* const relation = Relation::Create(interaction, type, named, nullptr);
  if (!relation) return nullptr;
  for (const auto& [reference, subtype] : references) {
    // The last argument is false for the boundary subtype and true for every other one.
    relation->SetRelationSubtype(reference, subtype, subtype != QOR::RelationSubtypeBoundary);
  }
  return relation;
}

std::vector<Reference*> MakeReferences(const Relation& relation, const std::vector<RefDefPair>& pairs) {
  std::vector<Reference*> references;
  for (const RefDefPair& pair : pairs) {
    references.push_back(Reference::Create(relation.GetInteraction(), pair.entity, pair.instance));
  }
  // Pairs for which no reference could be made drop out here, so the result can be shorter than
  // the list of pairs.
  std::erase(references, nullptr);
  return references;
}

// Without the places at which any of the lists names a boundary that the relation has.
RelationDefData::RefDefPairLists GetNew(const RelationDefData::RefDefPairLists& lists, const Interaction& interaction,
                                        const std::set<Reference*, TaggedEntityPtrLessThan>& known) {
  // There is one list for each list given, even if it ends up empty, so that an index still means
  // the same reference to the caller.
  RelationDefData::RefDefPairLists kept(lists.size());
  // The first list sets the number of places, and the test for emptiness keeps front() from being
  // called when there are no lists.
  for (std::size_t place = 0; !lists.empty() && place < lists.front().size(); ++place) {
    // One known entry rules out its place in all lists. With {a, b} and {c, d}, where only d is
    // known, place 1 goes from both and {a} and {c} are left.
    const bool isKnown = std::ranges::any_of(lists, [&](const std::vector<RefDefPair>& pairs) {
      return place < pairs.size() && known.contains(BaseOf(interaction).FindInReferenceMap(pairs[place], false));
    });
    for (std::size_t i = 0; !isKnown && i < lists.size(); ++i) {
      if (place < lists[i].size()) kept[i].push_back(lists[i][place]);
    }
  }
  return kept;
}

}  // namespace

// Starts without references. They have to be set before a search, since FindEquivalentRelations
// returns nothing for a definition that has none.
RelationDefData::RelationDefData(QOR::RelationType type, double value)
    : type(type), value(value), alignment(QOR::AlignmentTypeCurrent) {}

// Help data is left out: relations that differ in nothing else are the same.
RelationDefData::RelationDefData(const Relation& relation)
    : type(relation.GetRelationType()),
      value(relation.GetValue()),
      isValueConstrained(relation.GetIsValueConstrained()),
      alignment(relation.GetAlignment()),
      references(relation.GetReferences()),
      relation(&relation) {
  // Each reference gets its entry in all three maps, so the defaults for absent entries play no
  // part when this definition is compared.
  for (ReferenceBase* const reference : references) {
    subtypes[reference] = relation.GetRelationSubtype(reference);
    senses[reference] = relation.GetReferenceSense(reference);
    halfSpaces[reference] = relation.GetReferenceHalfSpace(reference);
    const std::vector<Reference*> boundary = relation.GetReferenceBoundaryReferences(reference);
    if (!boundary.empty()) boundaryPairs.push_back(Reference::GetRefDefPairs(boundary));
    const std::vector<RefDefPair> vertices = relation.GetImplicitSymmetricVertics(reference);
    if (!vertices.empty()) implicitPairs.push_back(vertices);
  }
}

// Replaces references, subtypes and senses together, as old entries would belong to references
// that are gone. Half spaces, help data and the pair lists stay as they are.
void RelationDefData::SetReferencesAndSubtypes(const Relation::ReferencesAndSubtypes& pairs) {
  references.clear();
  subtypes.clear();
  senses.clear();
  for (const auto& [reference, subtype] : pairs) {
    references.push_back(reference);
    subtypes[reference] = subtype;
  }
}

bool RelationDefData::SetReferencesAndSubtypes(const Interaction& interaction, const PairsAndSubtypes& pairs) {
  Relation::ReferencesAndSubtypes found;
  for (const auto& [pair, subtype] : pairs) {
    Reference* const reference = BaseOf(interaction).FindInReferenceMap(pair, false);
    if (!reference) break;
    found.emplace_back(reference, subtype);
  }
  SetReferencesAndSubtypes(found);
  // The sizes differ just when the loop broke off. If the second of three pairs has no reference,
  // one is set and the result is false. An empty list of pairs gives true.
  return found.size() == pairs.size();
}

Relation::ReferencesAndSubtypes RelationDefData::GetReferencesAndSubtypes() const {
  Relation::ReferencesAndSubtypes pairs;
  for (ReferenceBase* const reference : references) {
    // An absent subtype reads as boundary, the same default that IsEquivalentRelation uses, so a
    // relation made from these pairs matches its definition in this respect.
    pairs.emplace_back(reference, FindOr(subtypes, reference, QOR::RelationSubtypeBoundary));
  }
  return pairs;
}

// Compares the number of references, and their order where it matters, but doesn't test whether
// the other relation uses them all. FindEquivalentRelations makes sure of that before it calls.
bool RelationDefData::IsEquivalentRelation(const Relation& other) const {
  if (references.size() != other.GetReferences().size() || type != other.GetRelationType()) return false;
  if (comparesValue && !AreValuesEqual(type, value, other.GetValue())) return false;

  if (comparesAlignment) {
    const bool isOffset = type == QOR::RelationTypeOffset;
    // For a directed distance or an aligned offset, A to B is not the same as B to A, so the lists
    // must agree in order. For the rest, {A, B} matches {B, A}.
    const bool isOrdered =
        type == QOR::RelationTypeDirectedDistance || (isOffset && alignment == QOR::AlignmentTypeAligned);
    if (isOrdered && references != other.GetReferences()) return false;
    if (isOffset && alignment != other.GetAlignment()) return false;
    // Senses count only for an offset whose alignment is something other than current, and only if
    // the definition has any. Once it has one, a reference without an entry is taken as true.
    const bool hasSenses = isOffset && alignment != QOR::AlignmentTypeCurrent && !senses.empty();
    const bool haveSameSenses = std::ranges::all_of(references, [&](const ReferenceBase* reference) {
      return FindOr(senses, reference, true) == other.GetReferenceSense(reference);
    });
    if (hasSenses && !haveSameSenses) return false;
  }

  // What the host has made counts whatever its help data.
  const bool comparesHelp =
      comparesHelpData && BaseOf(other.GetInteraction())->GetNonPersistentObjectManager().IsCreatedRelation(&other);
  return std::ranges::all_of(references, [&](const ReferenceBase* reference) {
    if (FindOr(subtypes, reference, QOR::RelationSubtypeBoundary) != other.GetRelationSubtype(reference)) return false;
    const auto mine = helpData.find(reference);
    const HelpData* const theirs = other.GetReferenceHelpData(reference);
    // Help data can only tell relations apart if both sides have it. A relation without any still
    // matches, and FindOrCreateRelation can then supply it.
    if (comparesHelp && mine != helpData.end() && theirs && !IsSameHelp(mine->second, *theirs)) return false;
    // An absent half space means not specified, so it doesn't match a relation that specifies one
    // unless comparesHalfSpaces is off.
    return !comparesHalfSpaces || FindOr(halfSpaces, reference, QOR::ReferenceHalfSpaceTypeNotSpecified) ==
                                      other.GetReferenceHalfSpace(reference);
  });
}

// First collects the boundary references that the target has at any of its references, then adds
// only the places at which none of them occurs.
void RelationDefData::ApplyBoundaryAndImplicitData(Relation& target) const {
  std::set<Reference*, TaggedEntityPtrLessThan> known;
  for (ReferenceBase* const reference : target.GetReferences()) {
    const std::vector<Reference*> boundary = target.GetReferenceBoundaryReferences(reference);
    known.insert(boundary.begin(), boundary.end());
  }
  const Interaction& interaction = *target.GetInteraction();
  // With no known boundary there is nothing to filter and the lists are taken whole. The implicit
  // vertices are filtered by the same boundary references.
  const RefDefPairLists boundary = known.empty() ? boundaryPairs : GetNew(boundaryPairs, interaction, known);
  const RefDefPairLists implicit = known.empty() ? implicitPairs : GetNew(implicitPairs, interaction, known);
  // List i goes to reference i. There may be fewer lists than references; those beyond the end, or
  // with an empty list, get nothing.
  for (std::size_t i = 0; i < references.size(); ++i) {
    if (i < boundary.size() && !boundary[i].empty()) {
      target.AddReferenceBoundaryReferences(references[i], MakeReferences(target, boundary[i]));
    }
    if (i < implicit.size() && !implicit[i].empty()) target.SetImplicitSymmetricVertices(references[i], implicit[i]);
  }
}

std::vector<Relation*> Relation::FindEquivalentRelations(const RelationDefData& definition,
                                                         std::vector<Relation*>* withoutHelpData) {
  // The search below needs at least one reference, because the least used one is dereferenced.
  if (definition.references.empty() || definition.isKnownNew) return {};
  // A reference may have thousands of relations, with others that have few.
  const ReferenceBase* const leastUsed = *std::ranges::min_element(
      definition.references, {}, [](const ReferenceBase* reference) { return reference->GetUsingObjects().size(); });
  std::vector<Relation*> users = leastUsed->GetRelations();
  // A relation that uses every reference must also be among the users of the least used one. If A
  // has 5000 relations and B has 3, only those 3 are tested.
  std::erase_if(users, [&](const Relation* user) {
    return !std::ranges::all_of(definition.references,
                                [user](const ReferenceBase* reference) { return user->HasReference(reference); });
  });
  std::vector<Relation*> found;
  for (Relation* const candidate : Relations(users.begin(), users.end())) {
    if (candidate == definition.relation || !definition.IsEquivalentRelation(*candidate)) continue;
    found.push_back(candidate);
    // Matches without help data are reported apart when the definition has some, so that the
    // caller can complete them.
    const bool lacksHelp = !definition.helpData.empty() && candidate->fields_.details->helpData.empty();
    if (withoutHelpData && lacksHelp) withoutHelpData->push_back(candidate);
  }
  return found;
}

// The definition remembers this relation, which keeps it out of its own result. The comparison
// flags have their defaults, so value and half spaces count and alignment doesn't.
std::vector<Relation*> Relation::FindDuplicates() const {
  return FindEquivalentRelations(RelationDefData(*this), nullptr);
}

Relation::FoundOrCreated Relation::FindOrCreateRelation(Interaction* interaction,
                                                        const ReferencesAndSubtypes& references, QOR::RelationType type,
                                                        double value) {
  RelationDefData definition(type, value);
  definition.SetReferencesAndSubtypes(references);
  // More than one relation may match, and all of them are returned.
  if (const std::vector<Relation*> found = FindEquivalentRelations(definition, nullptr); !found.empty()) {
    return {found, false};
  }
  // It has the value that it measures.
  Relation* const relation = MakeRelation(interaction, type, references);
  return relation ? FoundOrCreated{{relation}, true} : FoundOrCreated{};
}

Relation::FoundOrCreated Relation::FindOrCreateRelation(Interaction* interaction, const RelationDefData& definition) {
  std::vector<Relation*> withoutHelpData;
  std::vector<Relation*> found = FindEquivalentRelations(definition, &withoutHelpData);
  const bool isCreated = found.empty();
  if (isCreated) {
    Relation* const relation = MakeRelation(interaction, definition.type, definition.GetReferencesAndSubtypes());
    if (!relation) return {};
    // The new relation is also entered as one without help data, so the loop below serves both
    // found and created ones.
    found = withoutHelpData = {relation};
  }
  for (Relation* const relation : withoutHelpData) {
    for (const auto& [reference, help] : definition.helpData) relation->SetReferenceHelpData(reference, help);
  }
  // Relations that were found keep their own value and constrained state; only a new one takes
  // them from the definition.
  if (isCreated) {
    found.front()->SetValue(definition.value);
    found.front()->SetIsValueConstrained(definition.isValueConstrained);
  }
  // Of several matches, only the first receives the boundary and implicit data.
  definition.ApplyBoundaryAndImplicitData(*found.front());
  return {found, isCreated};
}

}  // namespace VOVERAD019
