/*
 * Entry points that add, count, read and remove the entries of a MappingData found by its tag.
 * Indexes aren't checked here: the data judges them, and its false becomes ResultTypeNotFound.
 */
#include "api/Entries.h"
#include "api/EntryScope.h"
#include "modelling/MappingData.h"

namespace VOVERAD019::Implementation {

void MappingDataAddEntry(EntryHandle& handle, int mapping, int first, int second, ResultType& result) {
  const EntryScope entry(handle, result);
  entry.See(first, second);
  // AddEntry's own code becomes the result, so result is written here only when the mapping is
  // found.
  if (auto* const data = entry.Find<MappingData>(mapping)) result = data->AddEntry(first, second, true);
}

int MappingDataGetCount(EntryHandle& handle, int mapping, ResultType& result) {
  const EntryScope entry(handle, result);
  const auto* const data = entry ? entry.Get<MappingData>(mapping) : nullptr;
  // An empty mapping and a missing one both answer 0.
  return data ? data->GetCount() : 0;
}

void MappingDataGetEntry(EntryHandle& handle, int mapping, int index, int& first, int& second, ResultType& result) {
  const EntryScope entry(handle, result);
  const auto* const data = entry.Find<MappingData>(mapping);
  if (data && !data->GetEntry(index, first, second)) entry.Refuse(ResultTypeNotFound);
}

void MappingDataRemoveEntry(EntryHandle& handle, int mapping, int index, ResultType& result) {
  const EntryScope entry(handle, result);
  auto* const data = entry.Find<MappingData>(mapping);
  if (data && !data->RemoveEntry(index)) entry.Refuse(ResultTypeNotFound);
}

}  // namespace VOVERAD019::Implementation
