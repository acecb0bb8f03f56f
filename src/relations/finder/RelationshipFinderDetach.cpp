/*
 * Finds the one edge that runs on tangentially from a given edge at a vertex, and ties the two for
 * a detach operation. The geometric finder lists the edges at the vertex and confirms the
 * tangency; then a relation is found or made between class heads that the two entities have for
 * themselves. Help data fixes the tangency at the place of the vertex, and a coincidence of vertex
 * and neighbour may follow. Classes and relations made on the way are handed to the non-persistent
 * object manager, and those used are set to found level 0.
 */
#include <algorithm>

#include "adaptors/kernel/BXUtils.h"
#include "adaptors/kernel/KernelRecords.h"
#include "host/Result.h"
#include "interaction/InteractionBase.h"
#include "interaction/NonPersistentObjectManager.h"
#include "interaction/Reference.h"
#include "relations/EquivalenceClass.h"
#include "relations/RelationDefData.h"
#include "relations/finder/GeometricFinder.h"
#include "relations/finder/RelationshipFinder.h"
#include "solver/geometry/GeometryData.h"

namespace VOVERAD019 {
namespace {

// The head of a class that the entity has for itself.
Reference* GetOwnHead(Interaction* interaction, int entity) {
  Reference* const reference = Reference::Create(interaction, entity, nullptr);
  if (!reference) return nullptr;
  NonPersistentObjectManager& objects = BaseOf(interaction)->GetNonPersistentObjectManager();
  EquivalenceClass* own = reference->GetEquivalenceClass(0);
  // A class with other members would bring them into the relation, so the reference is split off
  // into its own. With no class at all, one is made that holds the reference alone. A class that
  // already has a single member is used as it is and not listed as created.
  if (!own || own->GetMembers().size() > 1) {
    QOR::ResultType refused{};
    own = own ? own->Split({reference}, refused)
              : EquivalenceClass::Create(interaction, QOR::EquivalenceClassTypeIdentical, {reference}, refused);
    if (!own) return nullptr;
    objects.AddCreatedObject(own);
  }
  objects.SetFoundLevel(own, 0);
  return own->GetOrMakeHeadReference();
}

Relation* MakeRelationBetweenClassHeads(Interaction* interaction, int first, int second, QOR::RelationType type) {
  Reference* const heads[] = {GetOwnHead(interaction, first), GetOwnHead(interaction, second)};
  if (!heads[0] || !heads[1]) return nullptr;
  RelationDefData definition(type, 0);
  definition.SetReferencesAndSubtypes(
      {{heads[0], QOR::RelationSubtypeBoundary}, {heads[1], QOR::RelationSubtypeBoundary}});
  definition.comparesValue = false;
  const Relation::FoundOrCreated found = Relation::FindOrCreateRelation(interaction, definition);
  if (found.relations.empty()) return nullptr;
  NonPersistentObjectManager& objects = BaseOf(interaction)->GetNonPersistentObjectManager();
  // Only a relation made here is listed as created. One that was there before just gets its found
  // level set.
  if (found.isCreated) objects.AddCreatedObject(found.relations.front());
  objects.SetFoundLevel(found.relations.front(), 0);
  return found.relations.front();
}

// Lines and circles take the position itself as help. Other shapes take the parameters of the
// position, with a type of their own for a Bcurve.
HelpData GetHelpAt(int entity, const Vec& position) {
  BXUtils kernel;
  const EntityClass shape = kernel.EntityGetGeometryClass(entity);
  if (shape == EntityClass::Line || shape == EntityClass::Circle) return HelpData(position);
  double u = 0, v = 0;
  kernel.EntityParameteriseVector(entity, position, &u, &v);
  HelpData help(u, v);
  help.type =
      shape == EntityClass::Bcurve ? QOR::ReferenceHelpDataTypeFixedParameter : QOR::ReferenceHelpDataTypeParameter;
  return help;
}

}  // namespace

RelationshipFinder::DetachedTangency RelationshipFinder::FindTangentAtEdgeRelationForDetachMode(
    int edge, int vertex, const std::set<QOR::GeometricFindGeometryType>& types) {
  if (BaseOf(interaction_)->GetOperationDetachMode() == QOR::OperationDetachMode{}) return {};
  const auto isWanted = [&types](int entity) { return types.contains(GeometryData({entity, nullptr}).GetType()); };
  const std::vector<int> edges = geometricFinder_->CollectNeighbourEdgesAtVertex(vertex);
  // Exactly two different edges must meet, or there is no single partner. With edges {7, 9} and
  // edge 7 the partner is 9; three edges, or the same one twice as in {7, 7}, give an empty
  // result.
  if (!isWanted(edge) || edges.size() != 2 || edges[0] == edges[1]) return {};
  const int other = edges[0] == edge ? edges[1] : edges[0];
  if (!isWanted(other)) return {};

  BXUtils kernel;
  GeometryDefinition place;
  kernel.EntityGetGeometryDefinition(vertex, place);
  GeometricFinder::Conditions conditions;
  // The conditions keep a pointer to the position, so the definition has to stay alive until the
  // find has returned.
  conditions.position = &place.position;
  const GeometricFinder::SatisfyingPairs tangent = geometricFinder_->FindRDPsThatSatisfyRelation(
      QOR::GeometricFindRelationshipTypeTangentAtEdge, {{edge, nullptr}}, {{other, nullptr}}, conditions);
  if (tangent.first.empty() || tangent.second.empty()) return {};

  DetachedTangency found;
  found.tangent = MakeRelationBetweenClassHeads(interaction_, edge, other, QOR::RelationTypeTangent);
  if (!found.tangent) return {};
  // The two entities parameterise the same point differently, so the help is worked out for each
  // reference from its own entity.
  for (ReferenceBase* const reference : found.tangent->GetReferences()) {
    found.tangent->SetReferenceHelpData(reference, GetHelpAt(reference->GetEntityTag(), place.position));
  }
  if (!kernel.EdgeHasVertex(vertex, other)) {
    found.coincident = MakeRelationBetweenClassHeads(interaction_, vertex, other, QOR::RelationTypeCoincident);
    // The tangency is still returned when the coincidence can't be made. The edge is then left
    // unset, which tells this case from a full result.
    if (!found.coincident) return found;
  }
  found.edge = other;
  return found;
}

}  // namespace VOVERAD019
