/*
 * Finds the profile or sketch that an entity or wire body belongs to, and answers questions on
 * sections. An entity leads to its parent body, and the body to its drawing, through the update
 * manager's table during an operation and through the drawings' own wire bodies otherwise. On top
 * of this lookup stand the tests for edges and vertices, the search for profile entities that
 * scale together, and the merging of vertices. The section queries are independent of it and
 * mostly ask the sections one after another.
 */
#include <algorithm>
#include <utility>

#include "adaptors/kernel/BXUtils.h"
#include "diagnostics/StageTimer.h"
#include "host/Enums.h"
#include "host/Result.h"
#include "interaction/Interaction.h"
#include "interaction/Reference.h"
#include "relations/FoundDataManager.h"
#include "relations/Relation.h"
#include "sheetmetal/Profile.h"
#include "sheetmetal/ProfileModelUtils.h"
#include "sheetmetal/Section.h"
#include "sheetmetal/ThreeDSketch.h"
#include "update/UpdateManager.h"

namespace VOVERAD019 {
namespace {

// During an operation its own table is the only source. The host may have destroyed what it holds.
template <class Drawing>
Drawing* FindByWireBody(const SharedList<Drawing*>& drawings, const std::map<QORBody, Drawing*>* ofOperation,
                        const QORBody& body) {
  // A null or empty table means that no operation has filled it, and the drawings are searched
  // instead. With a filled table, a body missing from it gives null and the search below is not
  // tried.
  if (ofOperation && !ofOperation->empty()) {
    const auto found = ofOperation->find(body);
    Drawing* const drawing = found == ofOperation->end() ? nullptr : found->second;
    return drawing && drawing->FindTaggedEntityFromTag(drawing->GetTag()) == drawing ? drawing : nullptr;
  }
  const auto found = std::ranges::find_if(drawings, [&](const Drawing* drawing) {
    return std::ranges::find(drawing->GetWireBodies(), body) != drawing->GetWireBodies().end();
  });
  return found == drawings.end() ? nullptr : *found;
}

}  // namespace

// Pass true for isParentBody if the body is already a parent, which saves looking it up again. The
// list is tested first, so a model without profiles costs no lookup at all.
Profile* InteractionBase::GetProfile(const QORBody& body, bool isParentBody) {
  if (GetProfiles().empty()) return nullptr;
  return FindByWireBody(GetProfiles(), updateManager_ ? &updateManager_->GetBodyToProfileInstanceMap() : nullptr,
                        isParentBody ? body : GetParentBody(body));
}

ThreeDSketch* InteractionBase::GetSketch(const QORBody& body, bool isParentBody) {
  if (GetThreeDSketches().empty()) return nullptr;
  return FindByWireBody(GetThreeDSketches(), updateManager_ ? &updateManager_->GetBodyToSketchInstanceMap() : nullptr,
                        isParentBody ? body : GetParentBody(body));
}

bool InteractionBase::IsProfileOrSketchBody(const QORBody& body) {
  return GetSketch(body, false) || GetProfile(body, false);
}

bool InteractionBase::IsProfileEntity(int entity, Profile** profile) {
  // EntityGetParentBody has already gone up to the parent, hence the true.
  Profile* const found = GetProfiles().empty() ? nullptr : GetProfile(EntityGetParentBody(entity), true);
  // Written on failure too, so the caller gets null and not a stale pointer.
  if (profile) *profile = found;
  return found;
}

bool InteractionBase::IsSketchEntity(int entity, ThreeDSketch** sketch) {
  ThreeDSketch* const found = GetThreeDSketches().empty() ? nullptr : GetSketch(EntityGetParentBody(entity), true);
  if (sketch) *sketch = found;
  return found;
}

bool InteractionBase::IsProfileOrSketchEntity(int entity) { return IsProfileEntity(entity) || IsSketchEntity(entity); }

// The cheap type test comes first here and in the functions below, so the parent body is looked up
// only for entities of the right kind.
bool InteractionBase::EntityIsProfileEdge(int entity) {
  return kernel_->EntityIsEdge(entity) && IsProfileEntity(entity);
}

bool InteractionBase::EntityIsProfileVertex(int entity) {
  return kernel_->EntityIsVertex(entity) && IsProfileEntity(entity);
}

bool InteractionBase::EntityIsSketchEdge(int entity) { return kernel_->EntityIsEdge(entity) && IsSketchEntity(entity); }

bool InteractionBase::EntityIsSketchVertex(int entity) {
  return kernel_->EntityIsVertex(entity) && IsSketchEntity(entity);
}

bool InteractionBase::EntityIsProfileOrSketchEdge(int entity) {
  return kernel_->EntityIsEdge(entity) && IsProfileOrSketchEntity(entity);
}

bool InteractionBase::EntityIsProfileOrSketchVertex(int entity) {
  return kernel_->EntityIsVertex(entity) && IsProfileOrSketchEntity(entity);
}

std::vector<RefDefPair> Interaction::GatherAllReferenceableProfileEntities() {
  std::vector<RefDefPair> pairs;
  for (const Profile* const profile : GetProfiles()) {
    for (const QORBody& body : profile->GetWireBodies()) {
      // The three lists are held in locals because the loop below goes over their addresses.
      const std::vector<int> vertices = body.GetVertices(GetInterfaceVersion());
      const std::vector<int> edges = body.GetEdges(GetInterfaceVersion());
      const std::vector<int> curves = body.GetCurves(GetInterfaceVersion());
      for (const std::vector<int>* const entities : {&vertices, &edges, &curves}) {
        for (const int entity : *entities) {
          // Entities that cannot carry a reference are left out, so later steps can rely on
          // getting one. Pairs have no instance.
          if (Reference::CanCreateReference(this, entity)) pairs.push_back({entity, nullptr});
        }
      }
    }
  }
  return pairs;
}

QOR::ResultType Interaction::ComputeChangeableEntities(std::vector<RefDefPair>& pairs) {
  {
    // Lives only in this inner block, so the manager's computation further down is not counted as
    // gathering.
    const StageTimer timer(*infoCollector_, InfoCollectorType::GatherAllReferenceableProfileEntities);
    pairs = GatherAllReferenceableProfileEntities();
  }
  // Leaves before EnsureUpdateManager, which would clear the state of an existing manager for
  // nothing.
  if (pairs.empty()) return QOR::ResultTypeSuccess;

  EnsureUpdateManager();
  return updateManager_->ComputeChangeableEntities(pairs);
}

// Spreads from the seeds in rounds. A round collects the scalable relations at its entities, puts
// their members into found and hands the end vertices of member edges to the next round. It ends
// when a round yields no vertices.
void Interaction::DetermineScalableProfileEntities(const std::vector<RefDefPair>& seeds, RefDefPairSet& found,
                                                   RefDefPairSet& visited) {
  std::vector<RefDefPair> next = seeds;
  while (!next.empty()) {
    std::set<int> vertices;  // of the edges that scale with these
    // Empties next while the loop goes over the old list, so that the pairs pushed at the end of
    // the round belong to the following one.
    for (const RefDefPair& pair : std::exchange(next, {})) {
      // The insert is part of the test: a pair is handled once, even if it is reached again, and
      // this ends the loop on closed profiles. Pairs with an instance or outside a profile are
      // marked as visited but lead no further.
      if (!visited.insert(pair).second || pair.instance || !IsProfileEntity(pair.entity)) continue;

      std::vector<int> entities;
      // Relations on neighbours count as well: an edge brings in its end vertices, a vertex the
      // edges that meet there.
      if (kernel_->EntityIsEdge(pair.entity)) {
        entities = kernel_->EdgeGetVertices(pair.entity);
      } else if (kernel_->EntityIsVertex(pair.entity)) {
        entities = kernel_->VertexGetOrientedEdges(pair.entity);
      }
      entities.insert(entities.begin(), pair.entity);

      std::vector<Relation*> relations;
      for (const int entity : entities) {
        const std::vector<Reference*> references = Reference::FindInteractionReferences(this, entity);
        for (const Reference* const reference : references) {
          if (reference->GetInstance()) continue;
          const std::vector<Relation*> own = reference->CollectRelationsOfType(QOR::RelationTypeScalable);
          relations.insert(relations.end(), own.begin(), own.end());
        }
      }
      for (const Relation* const relation : relations) {
        for (const ReferenceBase* const member : relation->GetReferences()) {
          // A relaxed member no longer scales with the others, so it is neither found nor
          // followed.
          if (foundDataManager_->IsMembershipRelaxed(member, relation)) continue;
          found.insert(member->GetRefDefPair());
          // Members of other kinds are kept in found, but only profile edges carry the search on.
          if (!EntityIsProfileEdge(member->GetEntityTag())) continue;
          for (const int vertex : kernel_->EdgeGetVertices(member->GetEntityTag())) vertices.insert(vertex);
        }
      }
    }
    // If edge A scales with edge B whose ends are 7 and 8, found gets A, B, 7 and 8, and the next
    // round starts from 7 and 8. Relations of the edges meeting there are then picked up too. The
    // set drops repeats within a round, visited those between rounds.
    for (const int vertex : vertices) {
      next.push_back({vertex, nullptr});
      found.insert(next.back());
    }
  }
}

bool Interaction::TestMergeCoiVerticesOfProfileBodies(bool uniteFirst) {
  // Stops at the first profile that fails; profiles before it are already merged. One without wire
  // bodies passes.
  return std::ranges::all_of(GetProfiles(), [&](Profile* profile) {
    if (profile->GetWireBodies().empty()) return true;
    if (uniteFirst && !profile->CombineWireBodies()) return false;
    // Only the first wire body is merged, so a profile with several needs uniteFirst for the rest
    // to be covered.
    return profileModelUtils_->ProfileBodyMergeCoiVertices(GetInterfaceVersion(), profile->GetWireBodies().front());
  });
}

bool Interaction::VertexIsMergeable(int vertex, int& result) {
  result = kernel_->EntityIsVertex(vertex) ? QOR::ResultTypeSuccess : QOR::ResultTypeNotFound;
  // Two cases return true early: an entity that is not a vertex, with ResultTypeNotFound telling
  // it apart, and a vertex outside a wire body. Only a marked vertex of a wire body is not
  // mergeable.
  if (result || !EntityGetParentBody(vertex).IsWireBody()) return true;
  return !kernel_->EntityGetFirstAttrib(vertex, GetNonMergeableVertexAttDefTag());
}

void Interaction::VertexSetMergeable(int vertex, bool isMergeable, int& result) {
  result = QOR::ResultTypeNotFound;
  if (!kernel_->EntityIsVertex(vertex) || !EntityGetParentBody(vertex).IsWireBody()) return;

  // The mark is an empty attribute whose presence alone says "do not merge". If the vertex is
  // already in the wanted state, nothing is written and the call succeeds.
  const std::vector<int> marks = kernel_->EntityGetAttribs(vertex, GetNonMergeableVertexAttDefTag());
  bool isDone = true;
  if (isMergeable) {
    // Deletes every mark found, since one that is left would still block the merge.
    isDone = marks.empty() || kernel_->EntitiesDelete(marks);
  } else if (marks.empty()) {
    int mark = 0;
    isDone = kernel_->AttribCreateEmpty(vertex, GetNonMergeableVertexAttDefTag(), mark);
  }
  result = isDone ? QOR::ResultTypeSuccess : QOR::ResultTypeFailed;
}

std::vector<int> Interaction::GetSectionEntities(int entity) const {
  std::vector<int> sectionEntities;
  for (const Section* const section : GetSections()) section->GetSectionEntities(entity, sectionEntities);
  return sectionEntities;
}

std::vector<int> Interaction::GetSectionEntitiesIncludingVertices(int entity) const {
  std::vector<int> sectionEntities;
  for (const Section* const section : GetSections()) {
    section->GetSectionEntitiesIncludingVertices(entity, sectionEntities);
  }
  return sectionEntities;
}

// With a list, the sections using the entity are collected after clearing it; with null, the first
// hit is enough and ends the search.
bool Interaction::IsASourceEntityForSection(int entity, std::vector<Section*>* sections) const {
  if (sections) sections->clear();
  bool isSource = false;
  for (Section* const section : GetSections()) {
    if (!section->IsASourceEntityForSection(entity)) continue;
    if (!sections) return true;
    isSource = true;
    sections->push_back(section);
  }
  return isSource;
}

bool Interaction::IsTheInstanceSectioned(Instance* instance) const {
  return std::ranges::any_of(GetSections(),
                             [instance](const Section* section) { return section->IsInstanceCut(instance); });
}

bool Interaction::GetSectionsUsingRefDefPair(const RefDefPair& pair, std::vector<Section*>& sections) const {
  // Looks only at the reference of this pair, not at the sections themselves. Without a reference
  // the list comes back empty and old contents are gone.
  const Reference* const reference = FindInReferenceMap(pair, false);
  sections = reference ? reference->GetSections() : std::vector<Section*>();
  return !sections.empty();
}

bool Interaction::FindSectionReferringToRefDefPair(const RefDefPair& pair, Section*& section) const {
  const auto found = std::ranges::find_if(
      GetSections(), [&pair](const Section* candidate) { return candidate->DoesReferToSections(pair); });
  if (found == GetSections().end()) return false;
  // Written only on a hit; otherwise the caller's pointer keeps its value, so test the return
  // value first.
  section = *found;
  return true;
}

bool Interaction::IsASectionEntity(int entity) const {
  return std::ranges::any_of(GetSections(),
                             [entity](const Section* section) { return section->IsASectionEntity(entity); });
}

// The way back from GetSectionEntities: from an entity on a section to those it was cut from.
std::vector<int> Interaction::GetSourceEntities(int sectionEntity) const {
  std::vector<int> entities;
  for (const Section* const section : GetSections()) section->GetSourceEntities(sectionEntity, entities);
  return entities;
}

}  // namespace VOVERAD019
