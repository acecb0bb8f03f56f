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
#include "relations/GeometricFindOptions.h"
#include "relations/RelationDefData.h"
#include "relations/RelationFinder.h"
#include "relations/RelationFinderClusterData.h"
#include "relations/RelationFinderInfo.h"
#include "relations/records/RelationTraits.h"
#include "solver/dimsys/DimSysRecords.h"

namespace VOVERAD019 {
namespace {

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

int TagOf(const Instance* instance) { return instance ? instance->GetTag() : 0; }
int IdOf(const Instance* instance) { return instance ? instance->GetId() : 0; }

}  // namespace

RefDefPair PairOf(const DimSysEntityPointerPair& end) { return {end.entity, static_cast<Instance*>(end.pointer)}; }

FoundRelationData::FoundRelationData(Interaction* interaction, int level, QOR::RelationType type,
                                     const RefDefPair& from, const RefDefPair& to, const RefDefPair& other)
    : interaction_(interaction), level_(level), type_(type), from_(from), to_(to), other_(other) {}

FoundRelationData::FoundRelationData(Interaction* interaction, const JXMFoundRelationship& found, int level)
    : FoundRelationData(interaction, level, TypeOf(found.type), PairOf(found.ends[0]), PairOf(found.ends[1]),
                        PairOf(found.ends[2])) {
  // A symmetry is found about a surface: a face names it better.
  BXUtils& kernel = interaction->GetBXUtils();
  if (type_ == QOR::RelationTypeSymmetric && kernel.EntityIsValid(other_.entity)) {
    const std::vector<int> faces = kernel.SurfaceGetFaces(other_.entity);
    if (!faces.empty()) other_.entity = faces.front();
  }
  // What lies in one instance holds in the part.
  const bool isOneInstance = from_.instance == to_.instance;
  const int ends = GetNumberOfEnds();
  if (isOneInstance && (ends == 2 || (ends == 3 && to_.instance == other_.instance))) {
    from_.instance = to_.instance = other_.instance = nullptr;
  }
}

int FoundRelationData::GetNumberOfEnds() const { return TraitsOf(type_).foundEnds; }

std::vector<RefDefPair> FoundRelationData::GetEnds() const {
  std::vector<RefDefPair> ends = {from_, to_, other_};
  ends.resize(static_cast<std::size_t>(GetNumberOfEnds()));
  return ends;
}

FoundRelationData::RelationKey FoundRelationData::GetKey() const {
  std::pair first(from_.entity, IdOf(from_.instance)), second(to_.entity, IdOf(to_.instance));
  if (second < first) std::swap(first, second);
  return {{first.first, first.second, second.first, second.second, other_.entity, IdOf(other_.instance), type_}};
}

bool FoundRelationData::SetWanted(bool isWanted, bool askCallback) {
  const bool asks = isWanted && !isWanted_ && askCallback;
  const QOR::AcceptRelationCallback accept =
      asks ? interaction_->GetGeometricFindOptions()->GetFindAcceptRelationCallback() : nullptr;
  isWanted_ = accept ? accept(interaction_->GetTag(), level_, type_, from_.entity, TagOf(from_.instance), to_.entity,
                              TagOf(to_.instance), other_.entity, TagOf(other_.instance))
                     : isWanted;
  return isWanted_;
}

Relation* FoundRelationData::CreateRelation() {
  Relation::References references, made;
  for (const RefDefPair& end : GetEnds()) {
    bool alreadyExisted = false;
    references.push_back(Reference::Create(interaction_, end.entity, end.instance, nullptr, &alreadyExisted));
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
    if (part != QOR::RelationSubtypeBoundary) relation->SetRelationSubtype(reference, part, false);
  }
  RelationFinder& finder = interaction_->GetRelationFinder();
  finder.AddCreatedRelation(relation);
  finder.AddFoundRelation(relation, level_);
  isCreated_ = true;
  return relation;
}

std::vector<Relation*> FoundRelationData::FindExistingRelations(RelationFinderClusterData& clusters) const {
  std::vector<RefDefPair> from = {from_}, to = {to_};
  if (const auto pair = clusters.HaveRelationBetweenTwoClusters(*this); pair.first) {
    from = pair.first->faces;
    to = pair.second->faces;
  }
  std::vector<Relation*> relations;
  for (const RefDefPair& first : from) {
    for (const RefDefPair& second : to) {
      RelationDefData::PairsAndSubtypes ends;
      for (const RefDefPair& end : {first, second, other_}) {
        ends.emplace_back(end, GetTiedPart(*interaction_, type_, end.entity));
      }
      ends.resize(static_cast<std::size_t>(GetNumberOfEnds()));
      RelationDefData definition(type_, 0.0);
      if (!definition.SetReferencesAndSubtypes(*interaction_, ends)) continue;
      const std::vector<Relation*> equal = Relation::FindEquivalentRelations(definition, nullptr);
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
  return std::ranges::any_of(GetEnds(), [&](const RefDefPair& end) {
    return interaction_->GetBXUtils().EntityIsFace(end.entity) &&
           interaction_->Model()->TopolHasRigidFeature(end.entity) && !options.ShouldFindIncludeRPFTopol(end.entity);
  });
}

bool FoundRelationData::IsBetweenRigidEntities(const RelationFinderInfo& info) const {
  ConfigureManagerBase* const manager = info.GetConfigureManager();
  if (!manager) return interaction_->AreFacesRigid({from_.entity, to_.entity});
  return other_.entity ? manager->AreReferencesInSelectionRigidGroup({from_, to_})
                       : manager->AreReferencesRigid({from_, to_}, true);
}

bool FoundRelationData::IsBetweenCoincidentGeometry() const {
  if (from_.instance != to_.instance ||
      interaction_->EntityGetParentBody(from_.entity) != interaction_->EntityGetParentBody(to_.entity)) {
    return false;
  }
  BXUtils& kernel = interaction_->GetBXUtils();
  const int first = kernel.EntityGetGeometry(from_.entity), second = kernel.EntityGetGeometry(to_.entity);
  return first == second ||
         (kernel.EntityGetClass(first) == kernel.EntityGetClass(second) && kernel.GeometryIsCoincident(first, second));
}

bool FoundRelationData::MayBringBlendAlong() const {
  return type_ == QOR::RelationTypeSimilar || IsTangentBetweenAdjacentFaces();
}

bool FoundRelationData::IsTangentBetweenAdjacentFaces() const {
  BXUtils& kernel = interaction_->GetBXUtils();
  return type_ == QOR::RelationTypeTangent && !from_.instance && !to_.instance && kernel.EntityIsFace(from_.entity) &&
         kernel.EntityIsFace(to_.entity) && kernel.FacesAreAdjacent(from_.entity, to_.entity);
}

bool FoundRelationData::IsWantedForFacePatterns() const {
  BXUtils& kernel = interaction_->GetBXUtils();
  if (interaction_->GetPatterns().empty() || from_.instance != to_.instance || !kernel.EntityIsFace(from_.entity) ||
      !kernel.EntityIsFace(to_.entity)) {
    return true;
  }
  const std::vector<Pattern*> others = interaction_->FindPatternsContainingEntity(to_.entity);
  return std::ranges::all_of(interaction_->FindPatternsContainingEntity(from_.entity), [&](const Pattern* pattern) {
    if (std::ranges::find(others, pattern) == others.end()) return true;
    return !pattern->GetRigidOccurrences() && pattern->FindOccurrenceFromTag(from_.entity, nullptr, true) ==
                                                  pattern->FindOccurrenceFromTag(to_.entity, nullptr, true);
  });
}

bool FoundRelationData::IsWantedForPlates() const {
  if (from_.instance != to_.instance) return true;
  const int plate = interaction_->Model()->FaceGetPlate(from_.entity);
  if (!plate || plate != interaction_->Model()->FaceGetPlate(to_.entity)) return true;
  return interaction_->Model()->FaceIsThicknessFace(from_.entity) &&
         interaction_->Model()->FaceIsThicknessFace(to_.entity);
}

}  // namespace VOVERAD019
