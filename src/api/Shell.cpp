#include "adaptors/toolkit/KYMUtils.h"
#include "api/Entries.h"
#include "api/OptionsObjects.h"
#include "interaction/InteractionBase.h"
#include "modelling/ShellFaces.h"
#include "modelling/options/PlainOptions.h"
#include "modelling/options/ShellOptions.h"

namespace VOVERAD019::Implementation {
namespace {

const OptionsFields<ShellOptions> kShellFields = {ResultTypeNotFound};

template <class Change>
void ChangeFaces(EntryHandle& handle, int options, const Array<int>& faces, ResultType& result, Change change) {
  const EntryScope entry(handle, result);
  entry.See(faces);
  auto* const found = entry.Find<ShellOptions>(options, ResultTypeNotFound, ResultTypeNotFound);
  if (found) change(*found, FromHost(faces));
}

void SetFaceOffsets(EntryHandle& handle, int options,
                    bool (ShellOptions::*set)(const std::vector<int>&, const std::vector<double>&),
                    const Array<int>& faces, const Array<double>& offsets, ResultType& result) {
  ChangeFaces(handle, options, faces, result, [&](ShellOptions& found, const std::vector<int>& tags) {
    if (!IsFinite(offsets) || !(found.*set)(tags, FromHost(offsets))) result = ResultTypeNotAllowed;
  });
}

}  // namespace

void Shell(EntryHandle& handle, double offset, int body, int options, ResultType& result) {
  const EntryScope entry(handle, result);
  entry.See(body);
  const auto* const found = entry.Find<ShellOptions>(options, ResultTypeNotFound, ResultTypeNotFound);
  if (found) result = ShellBody(entry, QORBody::FromTag(body), offset, *found);
}

int CreateShellOptions(EntryHandle& handle, ResultType& result) { return CreateOptions<ShellOptions>(handle, result); }

void ShellOptionsSetShellType(EntryHandle& handle, int options, ShellType type, ResultType& result) {
  kShellFields.Set(handle, options, &ShellSettings::type, type, result);
}

void ShellOptionsSetPierceFaces(EntryHandle& handle, int options, const Array<int>& faces, ResultType& result) {
  ChangeFaces(handle, options, faces, result,
              [](ShellOptions& found, const std::vector<int>& tags) { found.SetPierceFaces(tags); });
}

void ShellOptionsSetLocalFaces(EntryHandle& handle, int options, const Array<int>& faces, ShellLocalFaceType type,
                               ResultType& result) {
  ChangeFaces(handle, options, faces, result,
              [type](ShellOptions& found, const std::vector<int>& tags) { found.SetLocalFaces(tags, type); });
}

void ShellOptionsSetOffsetInFaces(EntryHandle& handle, int options, const Array<int>& faces,
                                  const Array<double>& offsets, ResultType& result) {
  SetFaceOffsets(handle, options, &ShellOptions::SetOffsetInFaces, faces, offsets, result);
}

void ShellOptionsSetOffsetOutFaces(EntryHandle& handle, int options, const Array<int>& faces,
                                   const Array<double>& offsets, ResultType& result) {
  SetFaceOffsets(handle, options, &ShellOptions::SetOffsetOutFaces, faces, offsets, result);
}

int CreateRemoveFaceShellPersistentDataOptions(EntryHandle& handle, ResultType& result) {
  return CreateOptions<RemoveFaceShellPersistentDataOptions>(handle, result);
}

void RemoveFaceShellPersistentData(EntryHandle& handle, int face, int options, ResultType& result) {
  const EntryScope entry(handle, result);
  entry.See(face);
  if (!entry.Find<RemoveFaceShellPersistentDataOptions>(options, ResultTypeNotFound, ResultTypeNotFound)) return;
  if (!KYMUtils::RemoveShellRelations(BaseOf(entry)->GetInterfaceVersion(), face)) entry.Refuse(ResultTypeNotFound);
}

}  // namespace VOVERAD019::Implementation
