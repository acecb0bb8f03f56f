#include "api/Entries.h"
#include "api/EntryScope.h"
#include "interaction/Reference.h"
#include "sheetmetal/WrapCut.h"

namespace VOVERAD019::Implementation {

int CreateWrapCut(EntryHandle& handle, const Array<int>& references, ResultType& result) {
  const EntryScope entry(handle, result);
  if (!entry) return 0;
  if (result) {
    entry.Refuse(ResultTypeFailed);
    return 0;
  }
  std::vector<Reference*> cutFaces;
  if (!entry.Find(references, cutFaces)) return 0;
  const int cut = TagOf(WrapCut::Create(entry, cutFaces, result));
  return result ? 0 : cut;
}

int WrapCutGetCutFaceRefs(EntryHandle& handle, int wrapCut, Array<int>* references, ResultType& result) {
  const EntryScope entry(handle, result);
  const auto* const found = entry.Find<WrapCut>(wrapCut);
  if (!found) return 0;
  const std::vector<int> tags = TagsOf(found->GetCutFaceRefs());
  AppendToHost(tags, references);
  return static_cast<int>(tags.size());
}

}  // namespace VOVERAD019::Implementation
