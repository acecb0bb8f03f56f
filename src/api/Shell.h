#pragma once

#include "host/Names.h"

namespace VOVERAD019::Implementation {

using namespace QOR;

int CreateShellOptions(EntryHandle& handle, ResultType& result);
void ShellOptionsSetShellType(EntryHandle& handle, int options, ShellType, ResultType& result);
void ShellOptionsSetPierceFaces(EntryHandle& handle, int options, const Array<int>& faces, ResultType& result);
void ShellOptionsSetLocalFaces(EntryHandle& handle, int options, const Array<int>& faces, ShellLocalFaceType,
                               ResultType& result);
void ShellOptionsSetOffsetInFaces(EntryHandle& handle, int options, const Array<int>& faces,
                                  const Array<double>& offsets, ResultType& result);
void ShellOptionsSetOffsetOutFaces(EntryHandle& handle, int options, const Array<int>& faces,
                                   const Array<double>& offsets, ResultType& result);
void Shell(EntryHandle& handle, double offset, int body, int options, ResultType& result);
int CreateRemoveFaceShellPersistentDataOptions(EntryHandle& handle, ResultType& result);
void RemoveFaceShellPersistentData(EntryHandle& handle, int face, int options, ResultType& result);

}  // namespace VOVERAD019::Implementation
