#include "relations/ReferenceAnalyser.h"

#include <algorithm>
#include <map>

#include "host/Result.h"
#include "interaction/Instance.h"
#include "interaction/InteractionBase.h"
#include "interaction/Reference.h"
#include "interaction/base/QORPart.h"
#include "relations/Dimension.h"
#include "sheetmetal/Loop.h"
#include "solver/geometry/Geometry.h"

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
      const QORBody body = BaseOf(interaction_)->EntityGetParentBody(record.entity);
      if (body.IsNotNull()) {
        positionsByBody[body].insert(position);
      } else {
        ++bodylessCount_;
      }
    }
    if (const auto* const loop = dynamic_cast<const Loop*>(record.referencedObject)) {
      for (const Reference* const edge : loop->GetReferences()) {
        positionsByBody[BaseOf(interaction_)->EntityGetParentBody(edge->GetEntityTag())].insert(position);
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

bool ReferenceAnalyser::HasDuplicateReferences(const std::vector<ReferenceRecord>& records) {
  for (auto record = records.begin(); record != records.end(); ++record) {
    if (std::find(record + 1, records.end(), *record) != records.end()) return true;
  }
  return false;
}

bool ReferenceAnalyser::WouldDimensionEndCombinationBeValid(QOR::DimensionType type,
                                                            const std::vector<DimensionEndDef>& ends,
                                                            QOR::ResultType& result) {
  const auto isValid = [](const DimensionEndDef& end) {
    const bool isSimple = end.type == QOR::DimensionEndTypeSimple;
    const std::vector<ReferenceRecord> records =
        MakeReferenceRecords({end.definingRefs.begin(), end.definingRefs.end()}, nullptr);
    if (isSimple && records.size() != 1) return false;
    return !HasDuplicateReferences(records) && std::ranges::all_of(records, [isSimple](const ReferenceRecord& record) {
      EntityClass geometry{};
      return Geometry::FindConstrainableGeomClassFromEntity(record.entity, &geometry, nullptr) &&
             (!isSimple || geometry == EntityClass::Point);
    });
  };
  const bool isDistance = type == QOR::DimensionTypeHorizontalDistance || type == QOR::DimensionTypeVerticalDistance;
  const bool hasEnds = !isDistance || ends.size() == 2;
  const bool areValid = hasEnds && std::ranges::all_of(ends, isValid);
  result = areValid ? QOR::ResultTypeSuccess : QOR::ResultTypeConflict;
  return areValid;
}

}  // namespace VOVERAD019
