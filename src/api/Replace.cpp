#include <algorithm>

#include "adaptors/toolkit/KYMUtils.h"
#include "api/Entries.h"
#include "api/HostGeometry.h"
#include "api/OptionsObjects.h"
#include "host/Operations.h"
#include "interaction/InteractionBase.h"
#include "modelling/DirectEdits.h"
#include "modelling/options/PlainOptions.h"
#include "modelling/options/ReplaceOptions.h"

namespace VOVERAD019::Implementation {
namespace {

template <class Change, class... Inputs>
void ChangeReplaceOptions(EntryHandle& handle, int options, ResultType& result, Change change,
                          const Inputs&... inputs) {
  ChangeOptions<ReplaceOptions>(handle, result, options, ResultTypeNotFound, change, inputs...);
}

const OptionsFields<ReplaceOptions> kReplaceFields = {ResultTypeNotFound};

void SetFaces(EntryHandle& handle, int options, std::vector<int> ReplaceSettings::*list, const Array<int>& faces,
              ResultType& result) {
  ChangeReplaceOptions(
      handle, options, result, [&](ReplaceOptions& found) { found.ChangeSettings().*list = FromHost(faces); }, faces);
}

// One point for each entity.
void SetHelps(EntryHandle& handle, int options, std::vector<HelpPoint> ReplaceSettings::*list,
              const Array<int>& entities, const Array<Position>& points, ResultType& result) {
  const auto set = [&](ReplaceOptions& found) {
    if (entities.GetSize() != points.GetSize() || !IsFinite(points)) {
      result = ResultTypeNotAllowed;
      return;
    }
    std::vector<HelpPoint> helps;
    for (int i = 0; i < entities.GetSize(); ++i) helps.push_back({entities[i], FromHost(points[i])});
    found.ChangeSettings().*list = helps;
  };
  ChangeReplaceOptions(handle, options, result, set, entities);
}

EdgeChange ChangeFromHost(const EdgeChangeData& data) {
  return {.edges = FromHost(data.edges),
          .method = data.method,
          .direction = FromHost(data.direction),
          .entity = data.entity,
          .isReversed = data.reversal,
          .offset = data.offset,
          .transform = Xform(FromHost(data.transform)),
          .tolerance = data.tolerance,
          .useType = data.useType};
}

EdgeChangeData ChangeToHost(const EdgeChange& change) {
  EdgeChangeData data;
  data.edges = ToHost(change.edges);
  data.method = change.method;
  data.direction = {change.direction.x, change.direction.y, change.direction.z};
  data.entity = change.entity;
  data.reversal = change.isReversed;
  data.offset = change.offset;
  data.transform = ToHost(change.transform.ToKernelTransform());
  data.tolerance = change.tolerance;
  data.useType = change.useType;
  return data;
}

}  // namespace

// Without options the defaults count.
void ReplaceFaces(EntryHandle& handle, const Array<int>& faces, const Array<int>& surfaces, const Array<int>& flags,
                  int options, ResultType& result) {
  const EntryScope entry(handle, result);
  entry.See(faces, surfaces);
  if (!entry) return;
  const std::vector<int> senses = FromHost(flags);
  result = DoReplaceFaces(entry, FromHost(faces), FromHost(surfaces), {senses.begin(), senses.end()},
                          entry.Get<ReplaceOptions>(options));
}

// The sheet is used up.
void ReplaceFacesWithSheet(EntryHandle& handle, const Array<int>& faces, int sheetBody, int options,
                           ResultType& result) {
  const EntryScope entry(handle, result);
  entry.See(faces, sheetBody);
  if (!entry.Find<ReplaceFacesWithSheetOptions>(options, ResultTypeNotFound, ResultTypeNotFound)) return;
  result = DoReplaceFacesWithSheet(entry, FromHost(faces), sheetBody);
  const Version version = BaseOf(entry)->GetInterfaceVersion();
  if (!result && KYMUtils::IsItem(version, sheetBody)) QORBody::FromTag(sheetBody).Delete(version);
}

int CreateReplaceOptions(EntryHandle& handle, ResultType& result) {
  return CreateOptions<ReplaceOptions>(handle, result);
}

int CreateReplaceFacesWithSheetOptions(EntryHandle& handle, ResultType& result) {
  return CreateOptions<ReplaceFacesWithSheetOptions>(handle, result);
}

void ReplaceOptionsSetEdgeData(EntryHandle& handle, int options, const Array<int>& edges, const Array<int>& curves,
                               const Array<double>& tolerances, ReplaceEdgesUseType useType, ResultType& result) {
  const auto set = [&](ReplaceOptions& found) {
    if (!IsFinite(tolerances) || !found.SetEdgeData(FromHost(edges), FromHost(curves), FromHost(tolerances), useType)) {
      result = ResultTypeNotAllowed;
    }
  };
  ChangeReplaceOptions(handle, options, result, set, edges, curves);
}

void ReplaceOptionsSetVertexData(EntryHandle& handle, int options, const Array<int>& vertices,
                                 const Array<Position>& positions, const Array<double>& tolerances,
                                 ResultType& result) {
  const auto set = [&](ReplaceOptions& found) {
    if (vertices.GetSize() != positions.GetSize() || vertices.GetSize() != tolerances.GetSize() ||
        !IsFinite(positions) || !IsFinite(tolerances)) {
      result = ResultTypeNotAllowed;
      return;
    }
    std::vector<VertexChange> changes;
    for (int i = 0; i < vertices.GetSize(); ++i) {
      changes.push_back({vertices[i], FromHost(positions[i]), tolerances[i]});
    }
    found.ChangeSettings().vertices = changes;
  };
  ChangeReplaceOptions(handle, options, result, set, vertices);
}

void ReplaceOptionsSetEdgeHelp(EntryHandle& handle, int options, const Array<int>& edges, const Array<Position>& points,
                               ResultType& result) {
  SetHelps(handle, options, &ReplaceSettings::edgeHelps, edges, points, result);
}

void ReplaceOptionsSetVertexHelp(EntryHandle& handle, int options, const Array<int>& vertices,
                                 const Array<Position>& points, ResultType& result) {
  SetHelps(handle, options, &ReplaceSettings::vertexHelps, vertices, points, result);
}

void ReplaceOptionsSetMergeType(EntryHandle& handle, int options, ReplaceMergeType type, ResultType& result) {
  kReplaceFields.Set(handle, options, &ReplaceSettings::mergeType, type, result);
}

void ReplaceOptionsSetMaintainShell(EntryHandle& handle, int options, bool value, ResultType& result) {
  kReplaceFields.Set(handle, options, &ReplaceSettings::maintainShell, value, result);
}

void ReplaceOptionsSetReblendFaces(EntryHandle& handle, int options, const Array<int>& faces, ResultType& result) {
  SetFaces(handle, options, &ReplaceSettings::reblendFaces, faces, result);
}

void ReplaceOptionsSetRechamferFaces(EntryHandle& handle, int options, const Array<int>& faces, ResultType& result) {
  SetFaces(handle, options, &ReplaceSettings::rechamferFaces, faces, result);
}

int ReplaceOptionsGetRechamferFaces(EntryHandle& handle, int options, Array<int>* tags, ResultType& result) {
  return ReadOptionsList<ReplaceOptions>(handle, result, options, &ReplaceSettings::rechamferFaces, tags);
}

void ReplaceOptionsSetReplaceModes(EntryHandle& handle, int options, const Array<int>& replaceModes,
                                   ResultType& result) {
  kReplaceFields.Set(handle, options, &ReplaceSettings::replaceModes, FromHost(replaceModes), result);
}

// Options that are not there have none.
int ReplaceOptionsGetReplaceModes(EntryHandle& handle, int options, Array<int>* modes, ResultType& result) {
  const EntryScope entry(handle, result);
  const auto* const found = entry ? entry.Get<ReplaceOptions>(options) : nullptr;
  if (!found) return 0;
  ToHost(found->GetSettings().replaceModes, modes);
  return static_cast<int>(found->GetSettings().replaceModes.size());
}

void ReplaceOptionsSetEdgeChangeData(EntryHandle& handle, int options, const Array<EdgeChangeData>& changes,
                                     ResultType& result) {
  const EntryScope entry(handle, result);
  std::vector<EdgeChange> converted;
  for (const EdgeChangeData& data : changes) {
    entry.See(data.edges, data.entity);
    converted.push_back(ChangeFromHost(data));
  }
  auto* const found = entry.Find<ReplaceOptions>(options, ResultTypeNotFound, ResultTypeNotFound);
  if (found && std::ranges::all_of(changes, [&entry](const EdgeChangeData& data) {
        return IsStorable(entry, data.direction) && IsStorable(entry, data.offset) &&
               IsStorable(entry, data.tolerance) && IsStorable(entry, data.transform.m);
      })) {
    found->SetEdgeGeometryData(converted);
  }
}

// Appended.
void ReplaceOptionsGetEdgeChangeData(EntryHandle& handle, int options, Array<EdgeChangeData>& changes,
                                     ResultType& result) {
  ChangeReplaceOptions(handle, options, result, [&](const ReplaceOptions& found) {
    for (const auto& edge : found.GetSettings().edges) changes.Add(ChangeToHost(edge.change));
  });
}

}  // namespace VOVERAD019::Implementation
