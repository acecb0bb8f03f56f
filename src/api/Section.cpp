#include "api/Section.h"

#include "api/EntryScope.h"
#include "interaction/Reference.h"
#include "sheetmetal/Section.h"

namespace VOVERAD019::Implementation {

int CreateSection(EntryHandle& handle, int planeReference, ResultType& result) {
  const EntryScope entry(handle, result);
  if (!entry) return 0;
  const int section = TagOf(VOVERAD019::Section::Create(entry, entry.Get<Reference>(planeReference)));
  if (!section) entry.Refuse(ResultTypeNotFound);
  return section;
}

int GetSectionCount(EntryHandle& handle, ResultType& result) {
  const EntryScope entry(handle, result);
  return entry ? static_cast<int>(entry->GetSections().size()) : 0;
}

int GetSection(EntryHandle& handle, int index, ResultType& result) {
  const EntryScope entry(handle, result);
  return entry ? entry.TagAt(entry->GetSections(), index) : 0;
}

}  // namespace VOVERAD019::Implementation
