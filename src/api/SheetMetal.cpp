#include <algorithm>
#include <cmath>

#include "api/Constructions.h"
#include "api/Entries.h"
#include "api/EntryScope.h"
#include "configure/ConfigureManagerBase.h"
#include "geometry/Tolerances.h"
#include "interaction/Interaction.h"
#include "interaction/Reference.h"
#include "sheetmetal/ContourFlange.h"
#include "sheetmetal/Corner.h"
#include "sheetmetal/WrapCut.h"
#include "update/UpdateManager.h"

namespace VOVERAD019::Implementation {
namespace {

std::vector<ContourFlange::References> GetReferences(const EntryScope& entry, const Array<Array<int>>& lists) {
  std::vector<ContourFlange::References> references;
  for (const Array<int>& list : lists) references.push_back(entry.Get<Reference>(list));
  return references;
}

// Of a flange or a corner; the value is neutral when there is none.
template <class T, class Value, class Read>
Value ReadFrom(EntryHandle& handle, int object, ResultType& result, Value missing, Read read) {
  const EntryScope entry(handle, Cleared(result), ResultTypeNotFound);
  T* const found = entry.Find<T>(object, ResultTypeNotFound, ResultTypeNotFound);
  return found ? read(*found) : missing;
}

void ReadLists(EntryHandle& handle, int flange, Array<Array<int>>& byColumn, ResultType& result,
               const std::vector<ContourFlange::References>& (ContourFlange::*get)() const) {
  ReadFrom<ContourFlange>(handle, flange, result, false, [&](const ContourFlange& found) {
    std::vector<std::vector<int>> tags;
    for (const ContourFlange::References& references : (found.*get)()) tags.push_back(TagsOf(references));
    ToHost(tags, &byColumn);
    return true;
  });
}

template <class Value>
void SetOnCorner(EntryHandle& handle, int corner, ResultType& result, void (Corner::*set)(Value), Value value,
                 bool isValid) {
  const EntryScope entry(handle, Cleared(result), ResultTypeNotFound);
  auto* const found = entry.Find<Corner>(corner, ResultTypeNotFound, ResultTypeNotFound);
  if (!found) return;
  if (isValid) {
    (found->*set)(value);
  } else {
    entry.Refuse(ResultTypeNotFound);
  }
}

}  // namespace

// Contour flanges.

int CreateContourFlange(EntryHandle& handle, const Array<Array<int>>& rowConnectorsByColumn,
                        const Array<Array<int>>& topRowThicknessFacesByColumn, const Array<int>& baseFaceReferences,
                        bool isOpen, ResultType& result) {
  const EntryScope entry(handle, Cleared(result));
  if (!entry) return 0;
  return TagOf(ContourFlange::Create(entry,
                                     {.columns = GetReferences(entry, rowConnectorsByColumn),
                                      .tops = GetReferences(entry, topRowThicknessFacesByColumn),
                                      .bases = entry.Get<Reference>(baseFaceReferences),
                                      .isOpen = isOpen},
                                     result));
}

void ContourFlangeGetColumns(EntryHandle& handle, int flange, Array<Array<int>>& byColumn, ResultType& result) {
  ReadLists(handle, flange, byColumn, result, &ContourFlange::GetColumns);
}

void ContourFlangeGetTopRowThicknessFaces(EntryHandle& handle, int flange, Array<Array<int>>& byColumn,
                                          ResultType& result) {
  ReadLists(handle, flange, byColumn, result, &ContourFlange::GetTopRowThicknessFaces);
}

int ContourFlangeGetBaseFaceReferenceForColumn(EntryHandle& handle, int flange, int column, ResultType& result) {
  const int reference = ReadFrom<ContourFlange>(handle, flange, result, 0, [column](const ContourFlange& found) {
    return TagOf(found.GetBaseFaceReferenceForColumn(column));
  });
  if (!reference) result = ResultTypeNotFound;
  return reference;
}

bool ContourFlangeGetIsOpen(EntryHandle& handle, int flange, ResultType& result) {
  return ReadFrom<ContourFlange>(handle, flange, result, false,
                                 [](const ContourFlange& found) { return found.GetIsOpen(); });
}

ContourFlangeEditType ContourFlangeGetEditType(EntryHandle& handle, int flange, ResultType& result) {
  return ReadFrom<ContourFlange>(handle, flange, result, ContourFlangeEditTypeNone, [&](ContourFlange& found) {
    Interaction& interaction = *found.GetInteraction();
    if (const ConfigureManagerBase* const configure = GetConstructingConfigure(interaction)) {
      return configure->GetContourFlangeEditType(&found);
    }
    interaction.CreateUpdateManager();
    return interaction.GetUpdateManager()->GetContourFlangeEditType(&found, result);
  });
}

// Corners.

int CreateCorner(EntryHandle& handle, const Array<Array<int>>& side1, const Array<Array<int>>& side2,
                 int side1Reference, int side2Reference, CornerType type, ResultType& result) {
  const EntryScope entry(handle, Cleared(result));
  entry.See(side1, side2);
  if (!entry) return 0;
  if (GetConstructingConfigure(*entry)) {
    entry.Refuse(ResultTypeFailed);
    return 0;
  }
  return TagOf(Corner::Create(entry, {FromHost(side1), FromHost(side2)},
                              {entry.Get<Reference>(side1Reference), entry.Get<Reference>(side2Reference)}, type,
                              result));
}

void CornerGetThicknessFaces(EntryHandle& handle, int corner, Array<Array<int>>& side1, Array<Array<int>>& side2,
                             ResultType& result) {
  ReadFrom<Corner>(handle, corner, result, false, [&](const Corner& found) {
    Corner::Levels first, second;
    const bool isKnown = found.GetThicknessFaces(first, second);
    ToHost(first, &side1);
    ToHost(second, &side2);
    return isKnown;
  });
}

void CornerGetBasePlateLayerReferences(EntryHandle& handle, int corner, int& side1, int& side2, ResultType& result) {
  side1 = side2 = 0;
  ReadFrom<Corner>(handle, corner, result, false, [&](const Corner& found) {
    Reference *first = nullptr, *second = nullptr;
    found.GetBasePlateLayerReferences(first, second);
    side1 = TagOf(first);
    side2 = TagOf(second);
    return true;
  });
}

double CornerGetGapSize(EntryHandle& handle, int corner, ResultType& result) {
  return ReadFrom<Corner>(handle, corner, result, 0.0, [](const Corner& found) { return found.GetGapSize(); });
}

double CornerGetOverlapRatio(EntryHandle& handle, int corner, ResultType& result) {
  return ReadFrom<Corner>(handle, corner, result, 0.0, [](const Corner& found) { return found.GetOverlapRatio(); });
}

CornerType CornerGetType(EntryHandle& handle, int corner, ResultType& result) {
  return ReadFrom<Corner>(handle, corner, result, CornerTypeFixedGapSize,
                          [](const Corner& found) { return found.GetCornerType(); });
}

void CornerSetGapSize(EntryHandle& handle, int corner, double gap, ResultType& result) {
  SetOnCorner(handle, corner, result, &Corner::SetGapSize, gap, std::isfinite(gap) && gap > LinearTolerance);
}

void CornerSetOverlapRatio(EntryHandle& handle, int corner, double ratio, ResultType& result) {
  const bool isShare = ratio > -LinearTolerance && ratio < 1 + LinearTolerance;
  SetOnCorner(handle, corner, result, &Corner::SetOverlapRatio, std::clamp(ratio, 0.0, 1.0), isShare);
}

void CornerSetType(EntryHandle& handle, int corner, CornerType type, ResultType& result) {
  SetOnCorner(handle, corner, result, &Corner::SetCornerType, type, IsCornerType(type));
}

// Wrap cuts.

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
