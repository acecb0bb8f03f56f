/*
 * Keeps a list of proposals and finds them again by key, then turns the wanted ones into
 * relations. The main index is filled lazily: adding a record does not touch it, and LookUp()
 * first catches up with the records added since. The symmetry index is separate and does not
 * follow later additions, so it must be rebuilt to see them.
 */
#include <algorithm>
#include <utility>

#include "adaptors/kernel/BXUtils.h"
#include "host/Enums.h"
#include "host/Result.h"
#include "interaction/InteractionBase.h"
#include "relations/FoundRelationData.h"
#include "relations/RelationFinder.h"

namespace VOVERAD019 {
namespace {

// Whatever the plane; and what lies in one instance is the same in all.
FoundRelationData::RelationKey SymmetryKey(RefDefPair a, RefDefPair b) {
  // The record is a throwaway that serves to sort the ends, so it needs no interaction. Its third
  // end stays empty, which makes symmetries about different planes equal.
  if (a.instance == b.instance) a.instance = b.instance = nullptr;
  return FoundRelationData(nullptr, 0, QOR::RelationTypeSymmetric, a, b).GetKey();
}

}  // namespace

void FoundRelationDataArray::IndexRecords() {
  for (; indexedCount_ < GetSize(); ++indexedCount_) {
    // Overwriting makes the latest record win, as LookUp() promises.
    index_.insert_or_assign(Get(indexedCount_).GetKey(), indexedCount_);
  }
}

void FoundRelationDataArray::Append(FoundRelationDataArray& other) {
  for (FoundRelationData& record : other) {
    if (!record.IsWanted() || record.IsCreated()) continue;
    records_.push_back(record);
    // Marked after the copy, so the copy here still counts as not created.
    record.SetCreated(true);
  }
}

FoundRelationData* FoundRelationDataArray::LookUp(const FoundRelationData& like) {
  IndexRecords();
  const auto found = index_.find(like.GetKey());
  // The pointer leads into the vector and may dangle once a record is added.
  return found == index_.end() ? nullptr : &Get(found->second);
}

int FoundRelationDataArray::RemoveDuplicates() {
  std::vector<FoundRelationData::RelationKey> keys;
  keys.reserve(records_.size());
  for (const FoundRelationData& record : records_) keys.push_back(record.GetKey());
  std::ranges::sort(keys);
  // Sorted keys put equal ones side by side. Without any, records and index stay untouched.
  if (std::ranges::adjacent_find(keys) == keys.end()) return GetSize();
  index_.clear();
  indexedCount_ = 0;
  for (const FoundRelationData& record : std::exchange(records_, {})) {
    // The current size is the place the record is about to take. Keys A, B, A give A at 0 and B at
    // 1; the second A is dropped and 2 is returned.
    if (!index_.try_emplace(record.GetKey(), GetSize()).second) continue;
    records_.push_back(record);
    ++indexedCount_;
  }
  return GetSize();
}

void FoundRelationDataArray::BuildSymmetricRelationIndex() {
  symmetricPairs_.clear();
  for (const FoundRelationData& record : records_) {
    if (record.GetType() == QOR::RelationTypeSymmetric) {
      symmetricPairs_.insert(SymmetryKey(record.GetFrom(), record.GetTo()));
    }
  }
}

bool FoundRelationDataArray::HasSymmetricRelation(const RefDefPair& a, const RefDefPair& b) const {
  // Answers false before the index is built and after it is cleared.
  return !symmetricPairs_.empty() && symmetricPairs_.contains(SymmetryKey(a, b));
}

void FoundRelationDataArray::AddTangentRelationsOfAdjacentFaces(int face, int exceptFace,
                                                                FoundRelationDataArray& target) {
  for (const int neighbour : BaseOf(interaction_)->GetBXUtils().FaceGetAdjacentFaces(face)) {
    if (neighbour == exceptFace) continue;
    // Level 0 is a placeholder: keys ignore the level, and the known record supplies the real one
    // below.
    FoundRelationData tangent(interaction_, 0, QOR::RelationTypeTangent, {face, nullptr}, {neighbour, nullptr});
    const FoundRelationData* const known = LookUp(tangent);
    if (!known) continue;
    tangent.SetLevel(known->GetLevel());
    // The copy becomes wanted without asking the host, whatever the state of the known record.
    tangent.SetWanted(true, false);
    target.Add(tangent);
  }
}

QOR::ResultType FoundRelationDataArray::CreateRelations(RelationFinderClusterData& clusters,
                                                        std::vector<Relation*>* relations) {
  const auto report = [relations](Relation* relation) {
    if (relations) relations->push_back(relation);
  };
  RelationFinder& finder = BaseOf(interaction_)->GetRelationFinder();
  // Taken before anything is made here. With no earlier relations the search for equal ones is
  // skipped.
  const bool haveOthers = !BaseOf(interaction_)->GetRelations().empty();
  for (FoundRelationData& record : records_) {
    if (!haveOthers || !record.IsWanted() || record.IsCreated()) continue;
    for (Relation* const existing : record.FindExistingRelations(clusters)) {
      record.SetCreated(true);
      finder.AddFoundRelation(existing, record.GetLevel());
      report(existing);
    }
  }
  // Making starts after all searches are over, so a relation made here is not taken for an
  // existing one by another record.
  for (FoundRelationData& record : records_) {
    if (!record.IsWanted() || record.IsCreated()) continue;
    Relation* const made = record.CreateRelation();
    // Stops at the first failure; relations made or found before it stay and have been reported.
    if (!made) return QOR::ResultTypeFailed;
    report(made);
  }
  return QOR::ResultTypeSuccess;
}

}  // namespace VOVERAD019
