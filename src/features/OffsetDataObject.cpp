/*
 * Answers, for one face, which offset relation it has at each alignment. The toolkit is asked at
 * the first request and the answer is kept; a relation found is also passed to the model cache for
 * the other faces it covers.
 */
#include "features/OffsetDataObject.h"

#include "adaptors/toolkit/KYMUtils.h"
#include "adaptors/toolkit/ToolkitRecords.h"
#include "features/DataCacheObject.h"
#include "features/ModelDataCache.h"
#include "interaction/InteractionBase.h"

namespace VOVERAD019 {

void OffsetDataObject::AddOffsetData(const QOROffsetData& relation) {
  Answer& answer = relation.alignmentType == QOR::AlignmentTypeOpposed ? opposed_ : aligned_;
  if (!answer.isThere) answer = {true, relation};
}

const QOROffsetData* OffsetDataObject::Find(Answer& answer, QOR::AlignmentType alignment) {
  if (!answer.isThere) {
    KYMOffsetData found;
    answer.isThere = KYMUtils::FindOffsetRelation(BaseOf(owner_.GetInteraction())->GetInterfaceVersion(),
                                                  owner_.GetEntityTag(), KYMUtils::GetKYMAlignment(alignment), found);
    // The flag now holds an answer even when the search failed, so a face without a relation is
    // not searched for again.
    if (*answer.isThere) {
      answer.relation = QOROffsetData(found);
      owner_.GetModelDataCache().PopulateOffsetDataOfOtherFaces(owner_.GetEntityTag(), answer.relation);
    }
  }
  return *answer.isThere ? &answer.relation : nullptr;
}

}  // namespace VOVERAD019
