// What a configure leaves for the host and for the next one: the host sees it between them, and may relax it.

#include <algorithm>

#include "adaptors/kernel/BXUtils.h"
#include "adaptors/kernel/KernelRecords.h"
#include "configure/ConfigureFoundData.h"
#include "configure/ConfigureManagerBase.h"
#include "configure/ReblendChainArray.h"
#include "features/QOROffsetData.h"
#include "interaction/Interaction.h"
#include "interaction/Reference.h"
#include "modelling/operations/OperationsManager.h"
#include "relations/EquivalenceClass.h"
#include "relations/FoundDataManager.h"
#include "relations/Relation.h"

namespace VOVERAD019 {

namespace {

// Lines that are not parallel have no offset.
bool IsOffsetOfSlantedLines(const Relation& relation) {
  // A relation with any other number of references than two is not judged here and counts as not
  // slanted.
  if (relation.GetRelationType() != QOR::RelationTypeOffset || relation.GetNumReferences() != 2) return false;
  const ReferenceBase *const first = relation.GetReference(0), *const second = relation.GetReference(1);
  const auto readLine = [](const ReferenceBase* end, GeometryDefinition& line) {
    return end->IsFEVGReference() &&
           BXUtils().EntityGetGeometryDefinition(end->GetEntityTag(), line) == EntityClass::Line;
  };
  GeometryDefinition lines[2];
  // Geometry is read by entity tag alone, without the placement of an instance, so axes are
  // compared only when both ends share one. The order matters: each readLine fills its definition
  // before AreDirsParallel reads the axes.
  return first->GetInstance() == second->GetInstance() && readLine(first, lines[0]) && readLine(second, lines[1]) &&
         !AreDirsParallel(lines[0].axis, lines[1].axis);
}

}  // namespace

// It ties nothing until an edit is about it.
bool ConfigureManagerBase::IsRelationRelaxed(const Relation* relation) const {
  // What the found data manager holds as relaxed stays relaxed, even when the edit is about this
  // very relation.
  if (interaction_->GetFoundDataManager().IsRelaxed(relation)) return true;
  // Without an operations manager no relation counts as meant, so an offset of slanted lines is
  // then relaxed.
  const bool isMeant = operationsManager_ && operationsManager_->IsRelationBeingChanged(relation);
  return !isMeant && IsOffsetOfSlantedLines(*relation);
}

bool ConfigureManagerBase::IsVirtualVertexRelaxed(const VirtualVertex* virtualVertex) const {
  return interaction_->GetFoundDataManager().IsRelaxed(virtualVertex);
}

// Speaks for the class as a whole. For the head reference, IsHeldByClass also asks whether the
// member is relaxed; for the others it asks only that.
bool ConfigureManagerBase::IsEquivalenceClassRelaxed(const EquivalenceClass* equivalenceClass) const {
  return interaction_->GetFoundDataManager().IsRelaxed(equivalenceClass);
}

bool ConfigureManagerBase::HasUnrelaxedRelationOfType(int entity, QOR::RelationType type,
                                                      const QOR::RelationSubtype* subtype) {
  return interaction_->EntityHasRelationOfType(entity, type, subtype);
}

namespace {

// A type that is not listed is passed over without an error, so a new one reaches the host only
// once it is added here.
bool IsForTheHost(const ConfigureFoundData& data) {
  switch (data.type) {
    case ConfigureFoundDataType::ProceduralFeature:
    case ConfigureFoundDataType::Relation:
    case ConfigureFoundDataType::Shell:
    case ConfigureFoundDataType::Offset:
    case ConfigureFoundDataType::VirtualVertex:
    case ConfigureFoundDataType::Reblend:
    case ConfigureFoundDataType::RPFUnder:
    case ConfigureFoundDataType::EquivalenceClass:
    case ConfigureFoundDataType::CoplaxisPlane:
    case ConfigureFoundDataType::ChamferChain:
    case ConfigureFoundDataType::Dimension:
      return true;
    default:
      return false;
  }
}

bool IsOffset(const ConfigureFoundData& data) {
  return data.type == ConfigureFoundDataType::Shell || data.type == ConfigureFoundDataType::Offset;
}

// A face on both sides comes twice, which does no harm: the callers only look faces up or gather
// blends into a set.
std::vector<int> FacesOf(const QOROffsetData& offset) {
  std::vector<int> faces = offset.side1Faces;
  faces.insert(faces.end(), offset.side2Faces.begin(), offset.side2Faces.end());
  return faces;
}

}  // namespace

// On failure the method returns at once, but what the manager has been given up to then stays
// there.
bool ConfigureManagerBase::CreateOrUpdateFoundDataAndRules() {
  FoundDataManager& manager = BaseOf(interaction_)->GetFoundDataManager();
  std::vector<const ConfigureFoundData*> otherOffsets;
  std::set<int> reblendedFaces;
  for (const ConfigureFoundData& data : foundData_->GetRecords()) {
    if (!IsForTheHost(data)) continue;
    bool isInSolver = false;
    bool isImpure = true;
    if (!GetFoundDataSolverStatus(data, &isInSolver, &isImpure)) return false;
    if (isInSolver) manager.AddOrUpdateFoundData(data, isImpure, WasValueApplied(data));
    if (!IsOffset(data)) continue;
    if (isInSolver) {
      reblendedFaces.merge(GetBlendsOver(FacesOf(data.offset)));
    } else {
      // Has to wait, since a later record may still add to the reblended faces. If this offset has
      // face 7, and a later one in the solver has face 3 with blend 7 over it, only the second
      // loop can tell. The pointer needs the records unchanged until then.
      otherOffsets.push_back(&data);
    }
  }
  // Blends that are made again take the offsets with them that they belong to.
  for (const ConfigureFoundData* const data : otherOffsets) {
    // One shared face is enough. Blends over an offset that is taken along are not added to the
    // set, so this does not spread from offset to offset.
    const bool isReblended =
        std::ranges::any_of(FacesOf(data->offset), [&](int face) { return reblendedFaces.contains(face); });
    // Recorded as impure and applied, whatever the solver status said, because the offset follows
    // its blends rather than being solved.
    if (isReblended) manager.AddOrUpdateFoundData(*data, true, true);
  }
  if (!UpdatePersistentRules()) return false;

  for (Relation* const relation : operationsManager_->GetRelationsAdded()) manager.AddFoundData(relation);
  for (EquivalenceClass* const members : operationsManager_->GetEquivalenceClasses()) manager.AddFoundData(members);
  for (EquivalenceClass* const members : foundClassesToRecord_) manager.AddFoundData(members);
  for (Relation* const relation : foundRelationsToRecord_) manager.AddFoundData(relation);
  return true;
}

// Faces of a chain that rests on several of the given faces come once, as the result is a set.
// Without faces it is empty.
std::set<int> ConfigureManagerBase::GetBlendsOver(const std::vector<int>& unders) {
  std::set<int> blends;
  for (const int face : unders) {
    for (const ReblendChain* const chain : GetReblendChainData().ContainsTagAsBlendUnder(face)) {
      std::ranges::copy(chain->GetBlendFaces(), std::inserter(blends, blends.end()));
    }
  }
  return blends;
}

}  // namespace VOVERAD019
