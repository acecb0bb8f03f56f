/*
 * Holds one proposed relation between up to three ends, from the raw search result or from given
 * ends to the finished Relation. The key, the host callback and the created relation are all built
 * from the same stored ends, so a change to how ends are normalised reaches all of them. The
 * predicates in the second half read the ends and the model without changing the record; callers
 * act on their answers through SetWanted(). CreateRelation() tests neither the wanted nor the
 * created flag, and FindExistingRelations() does not mark the record, so callers handle both
 * flags.
 */
#include "relations/FoundRelationData.h"

#include <algorithm>
#include <utility>

#include "adaptors/kernel/BXUtils.h"
#include "configure/ConfigureManagerBase.h"
#include "features/ModelDataCache.h"
#include "features/patterns/Pattern.h"
#include "host/Enums.h"
#include "interaction/Instance.h"
#include "interaction/Interaction.h"
#include "interaction/Reference.h"
#include "relations/FindQuestion.h"
#include "relations/GeometricFindOptions.h"
#include "relations/RelationDefData.h"
#include "relations/RelationFinder.h"
#include "relations/RelationFinderClusterData.h"
#include "relations/RelationFinderInfo.h"
#include "relations/records/RelationTraits.h"
#include "solver/dimsys/DimSysRecords.h"

namespace VOVERAD019 {
namespace {

// Both kinds of tangency become one type, so they give equal keys for the same ends. A kind
// without a case falls through to kNoRelationType.
QOR::RelationType TypeOf(JXMRelationshipType found) {
  switch (found) {
    case JXMRelationshipTypeCoplanar:
      return QOR::RelationTypeCoPlanar;
    case JXMRelationshipTypeCoaxial:
      return QOR::RelationTypeConcentric;
    case JXMRelationshipTypeParallel:
      return QOR::RelationTypeParallel;
    case JXMRelationshipTypePerpendicular:
      return QOR::RelationTypePerpendicular;
    case JXMRelationshipTypeCoplaxis:
      return QOR::RelationTypeCoPlaxis;
    case JXMRelationshipTypeTangent:
    case JXMRelationshipTypeTangentAtEdge:
      return QOR::RelationTypeTangent;
    case JXMRelationshipTypeSymmetric:
      return QOR::RelationTypeSymmetric;
    case JXMRelationshipTypeSimilar:
      return QOR::RelationTypeSimilar;
  }
  return kNoRelationType;
}

// A symmetry that was found without regard to sizes ties only where its ends are.
QOR::RelationSubtype GetTiedPart(const Interaction& interaction, QOR::RelationType type, int entity) {
  // Geometry matters just for a symmetry that need not match exactly. Cylinders of radius 5 and 8
  // cannot mirror each other as surfaces, but their axes can, so the axes are tied.
  if (type != QOR::RelationTypeSymmetric || interaction.GetGeometricFindOptions()->GetSymmetryMatchExact()) {
    return QOR::RelationSubtypeBoundary;
  }
  switch (BXUtils().EntityGetGeometryClass(entity)) {
    case EntityClass::Cylinder:
    case EntityClass::Cone:
      return QOR::RelationSubtypeAxis;
    case EntityClass::Circle:
    case EntityClass::Sphere:
    case EntityClass::Torus:
      return QOR::RelationSubtypeCentre;
    default:
      return QOR::RelationSubtypeBoundary;
  }
}

// The host callback is given tags, while keys are built from ids. Both use 0 for an end without an
// instance.
int TagOf(const Instance* instance) { return instance ? instance->GetTag() : 0; }
int IdOf(const Instance* instance) { return instance ? instance->GetId() : 0; }

}  // namespace

// The cast is unchecked: the pointer of an end must be an Instance or null.
RefDefPair PairOf(const DimSysEntityPointerPair& end) { return {end.entity, static_cast<Instance*>(end.pointer)}; }

FoundRelationData::FoundRelationData(Interaction* interaction, int level, QOR::RelationType type,
                                     const RefDefPair& from, const RefDefPair& to, const RefDefPair& other)
    : interaction_(interaction), level_(level), type_(type), ends_{from, to, other} {}

FoundRelationData::FoundRelationData(Interaction* interaction, const JXMFoundRelationship& found, int level)
    : FoundRelationData(interaction, level, TypeOf(found.type), PairOf(found.ends[0]), PairOf(found.ends[1]),
                        PairOf(found.ends[2])) {
  // A symmetry is found about a surface: a face names it better.
  BXUtils& kernel = interaction->GetBXUtils();
  // These names are references into ends_, so the assignments below change the record itself.
  auto& [from, to, other] = ends_;
  if (type_ == QOR::RelationTypeSymmetric && kernel.EntityIsValid(other.entity)) {
    const std::vector<int> faces = kernel.SurfaceGetFaces(other.entity);
    // The first face stands for the whole surface. A surface without faces is kept as it is.
    if (!faces.empty()) other.entity = faces.front();
  }
  // What lies in one instance holds in the part.
  const bool isOneInstance = from.instance == to.instance;
  // The count depends on type_, which the delegated constructor has set by now. With two ends the
  // third is ignored; with three it must share the instance too. A tangency with both ends in
  // instance A loses its instances, while one between A and B keeps them. One-ended types are left
  // alone.
  const int ends = GetNumberOfEnds();
  if (isOneInstance && (ends == 2 || (ends == 3 && to.instance == other.instance))) {
    from.instance = to.instance = other.instance = nullptr;
  }
}

int FoundRelationData::GetNumberOfEnds() const { return TraitsOf(type_).foundEnds; }

// The span points into this record, so it must not outlive it.
std::span<const RefDefPair> FoundRelationData::GetEnds() const {
  return std::span(ends_).first(static_cast<std::size_t>(GetNumberOfEnds()));
}

// The first two ends are sorted by entity and then by instance id, each id moving with its entity.
// From (40, 0) to (12, 3) gives 12, 3, 40, 0, as does the reverse. The third end keeps its place
// because its role differs. Level and flags are left out, so proposals from different levels can
// be equal.
FoundRelationData::RelationKey FoundRelationData::GetKey() const {
  std::pair first(GetFromEntity(), IdOf(GetFrom().instance)), second(GetToEntity(), IdOf(GetTo().instance));
  if (second < first) std::swap(first, second);
  return {{first.first, first.second, second.first, second.second, GetOtherEntity(), IdOf(GetOther().instance), type_}};
}

bool FoundRelationData::SetWanted(bool isWanted, bool askCallback) {
  // The host is asked just when an unwanted record is to become wanted. Withdrawing it, or
  // confirming one already wanted, needs no question.
  const bool asks = isWanted && !isWanted_ && askCallback;
  const QOR::AcceptRelationCallback accept =
      asks ? interaction_->GetGeometricFindOptions()->GetFindAcceptRelationCallback() : nullptr;
  // Without a callback to ask, the requested value is stored as it is.
  if (!accept) return isWanted_ = isWanted;
  // This must stay a named local: it then lives until the callback has returned, where a temporary
  // would end at once.
  const FindQuestion question(*interaction_);
  // The host's answer replaces the request. After a refusal the record is still unwanted, so a
  // later call can ask again.
  return isWanted_ = accept(interaction_->GetTag(), level_, type_, GetFromEntity(), TagOf(GetFrom().instance),
                            GetToEntity(), TagOf(GetTo().instance), GetOtherEntity(), TagOf(GetOther().instance));
}

// Works in two stages: gather a reference for each end, then build the relation from them. A
// failure in either stage destroys the references that were new here and returns null, with the
// record and the finder untouched.
Relation* FoundRelationData::CreateRelation() {
  Relation::References references, made;
  references.reserve(GetEnds().size());
  for (const RefDefPair& end : GetEnds()) {
    bool alreadyExisted = false;
    references.push_back(Reference::Create(interaction_, end.entity, end.instance, nullptr, &alreadyExisted));
    // References that existed before may serve other relations, so just the new ones are noted for
    // removal. Nulls stay out as well, which lets the cleanup call Destroy() without a check.
    if (!alreadyExisted && references.back()) made.push_back(references.back());
  }
  const bool haveAll = std::ranges::find(references, nullptr) == references.end();
  Relation* const relation = haveAll ? Relation::Create(interaction_, type_, references, nullptr) : nullptr;
  if (!relation) {
    for (ReferenceBase* const reference : made) reference->Destroy();
    return nullptr;
  }
  for (ReferenceBase* const reference : references) {
    const QOR::RelationSubtype part = GetTiedPart(*interaction_, type_, reference->GetEntityTag());
    // Boundary needs no call; just an axis or a centre is set explicitly.
    if (part != QOR::RelationSubtypeBoundary) relation->SetRelationSubtype(reference, part, false);
  }
  RelationFinder& finder = interaction_->GetRelationFinder();
  finder.AddCreatedRelation(relation);
  finder.AddFoundRelation(relation, level_);
  isCreated_ = true;
  return relation;
}

std::vector<Relation*> FoundRelationData::FindExistingRelations(RelationFinderClusterData& clusters) const {
  std::vector<RefDefPair> from = {GetFrom()}, to = {GetTo()};
  // If the clusters of both ends are already related, the search widens from the two ends to all
  // pairs of their faces. Clusters of 2 and 3 faces give up to 6 definitions to look up.
  if (const auto pair = clusters.HaveRelationBetweenTwoClusters(*this); pair.first) {
    from = pair.first->faces;
    to = pair.second->faces;
  }
  std::vector<Relation*> relations;
  for (const RefDefPair& first : from) {
    if (!interaction_->FindInReferenceMap(first, false)) continue;  // no relation knows it
    for (const RefDefPair& second : to) {
      RelationDefData::PairsAndSubtypes ends;
      ends.reserve(std::size(ends_));
      // Three ends are put in first and the surplus is cut off below, so one loop serves types
      // with one, two or three ends.
      for (const RefDefPair& end : {first, second, GetOther()}) {
        ends.emplace_back(end, GetTiedPart(*interaction_, type_, end.entity));
      }
      ends.resize(static_cast<std::size_t>(GetNumberOfEnds()));
      RelationDefData definition(type_, 0.0);
      // A pair that cannot form a definition is passed over; the remaining pairs are still tried.
      if (!definition.SetReferencesAndSubtypes(*interaction_, ends)) continue;
      const std::vector<Relation*> equal = Relation::FindEquivalentRelations(definition, nullptr);
      // Matches are appended without removing repeats, so callers must not rely on distinct
      // entries.
      relations.insert(relations.end(), equal.begin(), equal.end());
    }
  }
  return relations;
}

// What decides whether it is wanted.

bool FoundRelationData::HasRPFFace() const {
  return std::ranges::any_of(GetEnds(), [this](const RefDefPair& end) {
    return interaction_->GetBXUtils().EntityIsFace(end.entity) &&
           interaction_->Model()->TopolHasRigidFeature(end.entity);
  });
}

bool FoundRelationData::HasExcludedRPFFace() const {
  const GeometricFindOptions& options = *interaction_->GetGeometricFindOptions();
  // Differs from HasRPFFace() in that a face which the options include does not count. One
  // excluded end is enough.
  return std::ranges::any_of(GetEnds(), [&](const RefDefPair& end) {
    return interaction_->GetBXUtils().EntityIsFace(end.entity) &&
           interaction_->Model()->TopolHasRigidFeature(end.entity) && !options.ShouldFindIncludeRPFTopol(end.entity);
  });
}

bool FoundRelationData::IsBetweenRigidEntities(const RelationFinderInfo& info) const {
  ConfigureManagerBase* const manager = info.GetConfigureManager();
  // Without a manager the test uses bare entities and disregards instances. With one, the third
  // end merely selects which test is used; it is not passed on itself.
  if (!manager) return interaction_->AreFacesRigid({GetFromEntity(), GetToEntity()});
  return GetOtherEntity() ? manager->AreReferencesInSelectionRigidGroup({GetFrom(), GetTo()})
                          : manager->AreReferencesRigid({GetFrom(), GetTo()}, true);
}

bool FoundRelationData::IsBetweenCoincidentGeometry() const {
  // Coincidence counts just within one body of one instance, so touching faces of two bodies give
  // false.
  if (GetFrom().instance != GetTo().instance ||
      interaction_->EntityGetParentBody(GetFromEntity()) != interaction_->EntityGetParentBody(GetToEntity())) {
    return false;
  }
  BXUtils& kernel = interaction_->GetBXUtils();
  const int first = kernel.EntityGetGeometry(GetFromEntity()), second = kernel.EntityGetGeometry(GetToEntity());
  // The same geometry tag settles it. Otherwise the classes must agree before the geometries are
  // compared.
  return first == second ||
         (kernel.EntityGetClass(first) == kernel.EntityGetClass(second) && kernel.GeometryIsCoincident(first, second));
}

bool FoundRelationData::MayBringBlendAlong() const {
  return type_ == QOR::RelationTypeSimilar || IsTangentBetweenAdjacentFaces();
}

bool FoundRelationData::IsTangentBetweenAdjacentFaces() const {
  BXUtils& kernel = interaction_->GetBXUtils();
  // Adjacency is tested on bare entities, hence the demand for no instances. A search result
  // within one instance still qualifies, because the constructor has cleared its instances.
  return type_ == QOR::RelationTypeTangent && !GetFrom().instance && !GetTo().instance &&
         kernel.EntityIsFace(GetFromEntity()) && kernel.EntityIsFace(GetToEntity()) &&
         kernel.FacesAreAdjacent(GetFromEntity(), GetToEntity());
}

bool FoundRelationData::IsWantedForFacePatterns() const {
  BXUtils& kernel = interaction_->GetBXUtils();
  // Patterns have a say just about two faces in the same instance; everything else passes.
  if (interaction_->GetPatterns().empty() || GetFrom().instance != GetTo().instance ||
      !kernel.EntityIsFace(GetFromEntity()) || !kernel.EntityIsFace(GetToEntity())) {
    return true;
  }
  const std::vector<Pattern*> others = interaction_->FindPatternsContainingEntity(GetToEntity());
  return std::ranges::all_of(interaction_->FindPatternsContainingEntity(GetFromEntity()), [&](const Pattern* pattern) {
    // A pattern that holds just one of the two faces does not object.
    if (std::ranges::find(others, pattern) == others.end()) return true;
    // A shared pattern must have no rigid occurrences and must find both faces in the same
    // occurrence. A relation from a face in occurrence 1 to one in occurrence 2 is therefore
    // refused.
    return !pattern->GetRigidOccurrences() && pattern->FindOccurrenceFromTag(GetFromEntity(), nullptr, true) ==
                                                  pattern->FindOccurrenceFromTag(GetToEntity(), nullptr, true);
  });
}

bool FoundRelationData::IsWantedForPlates() const {
  if (GetFrom().instance != GetTo().instance) return true;
  const int plate = interaction_->Model()->FaceGetPlate(GetFromEntity());
  // The faces must share a plate for the rule below to apply; a face without a plate passes.
  if (!plate || plate != interaction_->Model()->FaceGetPlate(GetToEntity())) return true;
  // Within one plate both faces must be thickness faces. One thickness face paired with another
  // kind is refused.
  return interaction_->Model()->FaceIsThicknessFace(GetFromEntity()) &&
         interaction_->Model()->FaceIsThicknessFace(GetToEntity());
}

}  // namespace VOVERAD019
