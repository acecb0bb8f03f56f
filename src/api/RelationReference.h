#pragma once

#include <algorithm>

#include "api/EntryScope.h"
#include "host/Result.h"
#include "interaction/base/ReferenceBase.h"
#include "relations/Relation.h"

namespace VOVERAD019 {

// A relation with one of its references.
struct RelationReference {
  // Null, and the result says why, when one is not there or does not belong to the other.
  RelationReference(const EntryScope& entry, int relationTag, int referenceTag,
                    QOR::ResultType notItsOwn = QOR::ResultTypeNotAllowed) {
    auto* const foundRelation = entry.Find<Relation>(relationTag);
    auto* const foundReference = foundRelation ? entry.Find<ReferenceBase>(referenceTag) : nullptr;
    if (!foundReference) return;
    const Relation::References& references = foundRelation->GetReferences();
    if (std::ranges::find(references, foundReference) == references.end()) {
      entry.Refuse(notItsOwn);
      return;
    }
    relation = foundRelation;
    reference = foundReference;
  }
  explicit operator bool() const { return relation; }
  Relation* operator->() const { return relation; }

  Relation* relation = nullptr;
  ReferenceBase* reference = nullptr;
};

}  // namespace VOVERAD019
