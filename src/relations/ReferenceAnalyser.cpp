#include "relations/ReferenceAnalyser.h"

#include <map>

#include "interaction/Instance.h"
#include "interaction/Interaction.h"
#include "interaction/Reference.h"
#include "interaction/base/QORPart.h"
#include "sheetmetal/Loop.h"

namespace VOVERAD019 {

ReferenceRecord::ReferenceRecord(const ReferenceBase& reference)
    : instance(reference.GetInstance()), reference(&reference) {
  if (reference.IsLoopReference() || reference.IsEquivalenceClassReference()) {
    referencedObject = reference.GetReferencedObject();
  } else {
    entity = reference.GetEntityTag();
    behaviour = reference.GetBehaviour();
  }
}

ReferenceAnalyser::ReferenceAnalyser(Interaction* interaction, std::vector<ReferenceRecord> records)
    : interaction_(interaction), records_(std::move(records)) {
  Analyse();
}

std::vector<ReferenceRecord> ReferenceAnalyser::MakeReferenceRecords(
    const std::vector<const ReferenceBase*>& references, const ReferenceBase* another) {
  std::vector<ReferenceRecord> records;
  for (const ReferenceBase* const reference : references) records.emplace_back(*reference);
  if (another) records.emplace_back(*another);
  return records;
}

void ReferenceAnalyser::Analyse() {
  std::map<QORBody, std::set<int>> positionsByBody;
  std::set<Instance*, TaggedEntityPtrLessThan> instances;
  for (int position = 0; position < static_cast<int>(records_.size()); ++position) {
    const ReferenceRecord& record = records_[position];
    if (record.instance) {
      instances.insert(record.instance);
    } else if (!record.referencedObject) {
      const QORBody body = interaction_->EntityGetParentBody(record.entity);
      if (body.IsNotNull()) {
        positionsByBody[body].insert(position);
      } else {
        ++bodylessCount_;
      }
    }
    if (const auto* const loop = dynamic_cast<const Loop*>(record.referencedObject)) {
      for (const Reference* const edge : loop->GetReferences()) {
        positionsByBody[interaction_->EntityGetParentBody(edge->GetEntityTag())].insert(position);
      }
    }
    if (record.behaviour == QOR::ReferenceBehaviourPositioning) ++positioningCount_;
    if (record.reference && record.reference->IsCoplaxisPlaneReference()) ofCoplaxisPlanes_.insert(position);
  }
  bodyCount_ = static_cast<int>(positionsByBody.size());
  instanceCount_ = static_cast<int>(instances.size());
  if (bodyCount_ == 0 || positioningCount_ > 0 || instanceCount_ > 0 || bodylessCount_ > 0) return;

  const QORPart first(interaction_, positionsByBody.begin()->first, true);
  for (const auto& [body, positions] : positionsByBody) {
    const QORPart part(interaction_, body, true);
    if (part.GetProfile()) inProfile_.insert(positions.begin(), positions.end());
    if (part.GetSketch()) inSketch_.insert(positions.begin(), positions.end());
    if (!(part == first)) return;
  }
  isSinglePart_ = true;
}

}  // namespace VOVERAD019
