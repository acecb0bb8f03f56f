#include <algorithm>

#include "adaptors/kernel/AlternateEntities.h"
#include "adaptors/kernel/BXUtils.h"
#include "adaptors/kernel/KernelNumbers.h"
#include "geometry/EntityClass.h"
#include "host/Journal.h"
#include "host/Result.h"
#include "host/StaticData.h"
#include "interaction/Instance.h"
#include "interaction/InteractionState.h"
#include "interaction/Part.h"
#include "interaction/Reference.h"
#include "interaction/TagManager.h"
#include "interaction/geometry/CoordinateSystem.h"
#include "modelling/MappingData.h"
#include "sheetmetal/BendConstruction.h"
#include "sheetmetal/Corner.h"
#include "sheetmetal/PlateConstruction.h"
#include "sheetmetal/Profile.h"
#include "sheetmetal/Section.h"
#include "sheetmetal/ThreeDSketch.h"
#include "sheetmetal/WrapCut.h"

namespace VOVERAD019 {
namespace {

using Alternates = std::map<QORBody, QORBody>;

Alternates AlternatesOf(const std::vector<QORBody>& bodies) {
  Alternates alternates;
  for (const QORBody& body : bodies) {
    if (const QORBody alternate = GetAlternateBody(body); alternate.IsNotNull()) alternates[body] = alternate;
  }
  return alternates;
}

// Swapping may change the list that it runs over.
template <class Objects>
void SwapAll(const Objects& objects) {
  const Objects all = objects;
  for (auto* const object : all) object->SwapToAlternate();
}

}  // namespace

std::set<int> Interaction::FindConnectedFaces(int face, const std::set<int>& allowed) {
  std::set<int> region;
  std::vector<int> open = {face};
  while (!open.empty()) {
    const int next = open.back();
    open.pop_back();
    if (!allowed.contains(next) || !region.insert(next).second) continue;
    for (const int edge : kernel_->FaceGetEdges(next)) {
      for (const int neighbour : kernel_->EdgeGetFaces(edge)) open.push_back(neighbour);
    }
  }
  return region;
}

QOR::ResultType Interaction::MapFaceRegionsToFeatures(const std::vector<int>& faces, const std::set<int>& singleFaces,
                                                      const std::set<int>& allowed,
                                                      const std::map<int, int>& faceFeature,
                                                      std::set<int>& unassignedFeatures,
                                                      std::map<int, std::vector<int>>& featureFaces) {
  std::set<int> processed, unassigned;
  for (const int face : faces) {
    if (processed.contains(face) || !kernel_->EntityIsFace(face)) continue;
    std::set<int> region;
    if (singleFaces.empty()) {
      region = FindConnectedFaces(face, allowed);
      processed.insert(region.begin(), region.end());
    } else {
      region = {face};
    }

    int feature = 0;
    for (const int member : region) {
      if (!allowed.contains(member)) return QOR::ResultTypeFailed;
      const auto known = faceFeature.find(member);
      if (known == faceFeature.end()) continue;
      if (feature && feature != known->second) return QOR::ResultTypeFailed;
      feature = known->second;
    }
    if (feature) {
      unassignedFeatures.erase(feature);
      std::vector<int>& assigned = featureFaces[feature];
      assigned.insert(assigned.end(), region.begin(), region.end());
    } else if (singleFaces.empty() && unassigned.empty()) {
      unassigned = std::move(region);
    } else {
      return QOR::ResultTypeFailed;
    }
  }
  // One region and one feature left over belong together.
  if (!unassigned.empty() && unassignedFeatures.size() == 1) {
    std::vector<int>& assigned = featureFaces[*unassignedFeatures.begin()];
    assigned.insert(assigned.end(), unassigned.begin(), unassigned.end());
  }
  return QOR::ResultTypeSuccess;
}

QOR::ResultType Interaction::FormAlternateMappingData(MappingData& source, MappingData*& made) {
  if (!QOR::StaticData::GetGetAlternateEntitiesCallback()) return QOR::ResultTypeFailed;
  made = MappingData::Create(this);
  if (!made) return QOR::ResultTypeFailed;
  for (int i = 0; i < source.GetCount(); ++i) {
    int entity = 0, key = 0;
    source.GetEntry(i, entity, key);
    std::vector<int> alternates;
    if (kernel_->EntityIsValid(entity)) QOR::StaticData::GetAlternateEntities(entity, BX_CLASS_face, alternates);
    made->AddEntry(alternates.empty() ? 0 : alternates.front(), key, true);
  }
  return QOR::ResultTypeSuccess;
}

void Interaction::SwapToAlternate() {
  if (!QOR::StaticData::GetGetAlternateBodyCallback()) return;

  // By the instances they know what they cut.
  SwapAll(GetSections());

  // Instances take their parts along, each part once.
  std::set<Part*, TaggedEntityPtrLessThan> done;
  const auto isNew = [&done](Part* part) { return !part || done.insert(part).second; };
  const SharedList<Instance*> instances = GetInstances();
  for (Instance* const instance : instances) {
    Part* const part = instance->GetQORPart().GetPart();
    if (!isNew(part)) continue;
    const Alternates alternates = AlternatesOf(instance->GetQORPart().GetParentBodies());
    if (alternates.empty()) continue;
    if (part) {
      part->SwapToAlternate(alternates);
    } else {
      instance->ReplaceBody(alternates.begin()->second);
    }
    for (const auto& [body, alternate] : alternates) RemoveSeenBody(body);
  }

  const SharedList<QORBody> seen = state_->seenBodies;
  for (const QORBody& body : seen) {
    const QORPart known(this, body, false);
    if (!isNew(known.GetPart())) continue;
    const Alternates alternates = AlternatesOf(known.GetParentBodies());
    if (alternates.empty()) continue;
    if (known.GetPart()) {
      known.GetPart()->SwapToAlternate(alternates);
    } else {
      BodyAdded(alternates.begin()->second);
    }
    for (const auto& [old, alternate] : alternates) RemoveSeenBody(old);
  }

  SwapAll(GetProfiles());
  SwapAll(GetThreeDSketches());
  const SharedList<CoordinateSystem*> systems = GetCoordinateSystems();
  for (CoordinateSystem* const system : systems) {
    const QORBody body = QORBody::QORBodyOfEntity(system->GetCoordinateSystemEntity());
    if (GetAlternateBody(body).IsNotNull()) system->SwapToAlternate();
  }
  SwapAll(GetBendConstructions());
  SwapAll(GetPlateConstructions());
  SwapAll(GetCorners());
  SwapAll(GetWrapCuts());
  std::vector<TaggedEntity*> options;
  for (const auto& [tag, object] : tagManager_->GetTaggedEntities()) {
    if (object->GetType() == QOR::ObjectTypeSectionGenerateGeometryOptions ||
        object->GetType() == QOR::ObjectTypeSectionAddGeometryOptions) {
      options.push_back(object);
    }
  }
  SwapAll(options);

  std::set<Reference*, TaggedEntityPtrLessThan> references = GetAllReferences();
  for (Reference* const reference : references) {
    if (!reference->DoesReferToSections()) reference->SwapToAlternate();
  }
  DestroyRepeatedReferences();
  DeleteReplacedBodies();

  references = GetAllReferences();
  std::erase_if(references, [](const Reference* reference) { return !reference->GetIsDangling(); });
  DestroyObjects(references);
}

// Two references that have come to name the same: the older one stays.
void Interaction::DestroyRepeatedReferences() {
  std::vector<Reference*> repeated;
  std::map<RefDefPair, Reference*, RefDefPairLessThan> kept;
  const std::set<Reference*, TaggedEntityPtrLessThan> references = GetAllReferences();
  for (Reference* const reference : references) {
    const auto [entry, isFirst] = kept.emplace(reference->GetRefDefPair(), reference);
    if (isFirst) continue;
    Reference* younger = reference;
    if (reference->GetId() < entry->second->GetId()) std::swap(younger, entry->second);
    repeated.push_back(younger);
  }
  DestroyObjects(repeated);
}

// A journal that is replayed knows all bodies that have stood for one: the last of them is the one in use.
void Interaction::DeleteReplacedBodies() {
  std::vector<QORBody> replaced;
  for (const auto& [body, alternates] : QOR::JournalReplay::GetBodyToAllAleternateBodyInLoadOrderMap()) {
    if (alternates.empty()) continue;
    replaced.push_back(QORBody::FromTag(body));
    for (std::size_t i = 0; i + 1 < alternates.size(); ++i) replaced.push_back(QORBody::FromTag(alternates[i]));
  }
  for (QORBody& body : replaced) {
    RemoveSeenBody(body);
    if (body.IsBody()) body.Delete(GetInterfaceVersion());
  }
}

int Interaction::FindCommonEntities(const std::vector<int>& first, const std::vector<int>& second,
                                    std::vector<std::pair<int, int>>* positions) {
  std::vector<std::pair<int, int>> common;
  for (int j = 0; j < static_cast<int>(second.size()); ++j) {
    for (int i = 0; i < static_cast<int>(first.size()); ++i) {
      if (first[i] == second[j]) common.emplace_back(i, j);
    }
  }
  if (positions) *positions = common;
  return static_cast<int>(common.size());
}

}  // namespace VOVERAD019
