// The occurrences of patterns.

#include <algorithm>

#include "api/Entries.h"
#include "api/HostGeometry.h"
#include "api/PatternEntries.h"
#include "features/patterns/UserDefinedPattern.h"

namespace VOVERAD019::Implementation {
namespace {

// Null, with a code, unless the pattern has that occurrence.
const Pattern* FindWithOccurrence(const EntryScope& entry, int pattern, int occurrence) {
  // Find gets the same code that is used below for a missing occurrence, so a caller of this
  // helper sees null and ResultTypeNotFound in both cases.
  const auto* const found = entry.Find<Pattern>(pattern, ResultTypeNotFound, ResultTypeNotFound);
  if (!found || found->HasOccurrence(occurrence)) return found;
  entry.Refuse(ResultTypeNotFound);
  return nullptr;
}

void TransformToHost(const Xform& from, double (*transform)[4]) {
  // The values are copied in one run from the first element on, across the rows of four. The
  // host's array must have room for the whole kernel transform; a null array is skipped.
  if (transform) std::ranges::copy(from.ToKernelTransform(), &transform[0][0]);
}

}  // namespace

int FacePatternGetOccurrenceCount(EntryHandle& handle, int pattern, ResultType& result) {
  return AskPattern<Pattern>(handle, pattern, result, 0, &Pattern::GetOccurrenceCount);
}

bool FacePatternGetRigidOccurrences(EntryHandle& handle, int pattern, ResultType& result) {
  return AskPattern<Pattern>(handle, pattern, result, false, &Pattern::GetRigidOccurrences);
}

// What the host has in its list stays there.
void FacePatternGetOccurrence(EntryHandle& handle, int pattern, int occurrenceIndex, Array<int>& tags,
                              ResultType& result) {
  const EntryScope entry(handle, result);
  const Pattern* const found = FindWithOccurrence(entry, pattern, occurrenceIndex);
  // The index is known to be valid here, because FindWithOccurrence gives null for an occurrence
  // the pattern lacks. The list is then left alone.
  if (found) AppendToHost(TagsOf(found->GetOccurrence(occurrenceIndex, false)), &tags);
}

// The second list holds the blends that only join the occurrence to what lies around it.
void FacePatternGetFacesOfOccurrence(EntryHandle& handle, int pattern, int occurrenceIndex, Array<int>& faces,
                                     Array<int>& facesOfType1, ResultType& result) {
  const EntryScope entry(handle, result);
  const Pattern* const found = FindWithOccurrence(entry, pattern, occurrenceIndex);
  if (!found) return;
  const std::vector<int> members = TagsOf(found->GetOccurrence(occurrenceIndex, false));
  // The position in this list is also the number of the pattern face, so the order must stay and
  // zeros must not be dropped before the loop below has run.
  ToHost(members, &faces);
  facesOfType1.RemoveAll();
  for (int i = 0; i < faces.GetSize(); ++i) {
    // A zero tag marks a pattern face with no face in this occurrence. With members 12, 0, 15 and
    // boundary blends at positions 1 and 2, only 15 is added.
    if (members[i] && found->GetPatternFaceType(i) == PatternFaceType::BoundaryBlend) facesOfType1.Add(members[i]);
  }
}

void FacePatternGetOccurrenceTransform(EntryHandle& handle, int pattern, int fromIndex, int toIndex,
                                       double (*transform)[4], ResultType& result) {
  const EntryScope entry(handle, Cleared(result));
  const auto* const found = entry.Find<Pattern>(pattern, ResultTypeFailed, ResultTypeFailed);
  if (!found) return;
  // A missing occurrence gives a different code from two existing ones with no transform between
  // them, which is refused as failed. In both cases the host's array stays as it was.
  if (!found->HasOccurrence(fromIndex) || !found->HasOccurrence(toIndex)) return entry.Refuse(ResultTypeNotFound);
  Xform between;
  if (!found->GetTransformBetweenOccurrences(fromIndex, toIndex, between)) return entry.Refuse(ResultTypeFailed);
  TransformToHost(between, transform);
}

void UserDefinedPatternTransformBetweenOccurrences(EntryHandle& handle, int pattern, int fromIndex, int toIndex,
                                                   double (*transform)[4], ResultType& result) {
  const EntryScope entry(handle, result);
  const auto* const found = entry.Find<UserDefinedPattern>(pattern, ResultTypeFailed, ResultTypeFailed);
  if (!found) return;
  Xform between;
  // There is no separate test of the two indices here, so a missing occurrence and a missing
  // transform share one code. The copy below runs after a refusal too; callers must look at result
  // before they use the array.
  if (!found->GetTransformBetweenOccurrences(fromIndex, toIndex, between)) entry.Refuse(ResultTypeNotFound);
  TransformToHost(between, transform);
}

void UserDefinedPatternRemoveOccurrence(EntryHandle& handle, int pattern, int occurrenceIndex, ResultType& result) {
  const EntryScope entry(handle, result);
  auto* const found = entry.Find<UserDefinedPattern>(pattern, ResultTypeFailed, ResultTypeFailed);
  // Sets result on success as well as on failure. If the pattern itself was not found, result is
  // left as Find set it.
  if (found) result = found->ClearOccurrence(occurrenceIndex) ? ResultTypeSuccess : ResultTypeNotFound;
}

}  // namespace VOVERAD019::Implementation
