/*
 * Declares the host's calls for making, identifying and editing chamfers. IdentifyChamfers and
 * EditChamfers each take an int for options, which comes from the Create call of the same name and
 * can be adjusted by the setters in between. The chains that IdentifyChamfers fills have the type
 * that EditChamfers reads, so what was found can be changed and handed back. Every call reports
 * through its result argument.
 */
#pragma once

#include "host/Names.h"

namespace VOVERAD019::Implementation {

using namespace QOR;

int CreateIdentifyChamfersOptions(EntryHandle& handle, ResultType& result);
void MakeChamfer(EntryHandle& handle, const ChamferData&, ResultType& result);
void DeleteChamferLabels(EntryHandle& handle, int face, ResultType& result);
// Both arrays are open to change: chains carries the answer, and faces is no const reference, so a
// caller should not count on it staying as it was.
int IdentifyChamfers(EntryHandle& handle, Array<int>& faces, ChamferIdentifyType, int options,
                     Array<Array<ChamferData>>& chains, ResultType& result);
int CreateEditChamfersOptions(EntryHandle& handle, ResultType& result);
void EditChamfers(EntryHandle& handle, const Array<Array<ChamferData>>& chains, int options, ResultType& result);
void EditChamfersOptionsSetMaintainShell(EntryHandle& handle, int options, bool value, ResultType& result);
bool EditChamfersOptionsGetMaintainShell(EntryHandle& handle, int options, ResultType& result);
void EditChamfersOptionsSetReblendFaces(EntryHandle& handle, int options, const Array<int>& faces, ResultType& result);
int EditChamfersOptionsGetReblendFaces(EntryHandle& handle, int options, Array<int>* tags, ResultType& result);
void EditChamfersOptionsSetFacesToRechamfer(EntryHandle& handle, int options, const Array<int>& faces,
                                            ResultType& result);
int EditChamfersOptionsGetFacesToRechamfer(EntryHandle& handle, int options, Array<int>* tags, ResultType& result);
// Labelled and unlabelled chamfers are switched separately, so one set of options can ask for
// either kind or both.
void IdentifyChamfersOptionsSetIdentifyLabelledChamfers(EntryHandle& handle, int options, bool value,
                                                        ResultType& result);
void IdentifyChamfersOptionsSetIdentifyUnlabelledChamfers(EntryHandle& handle, int options, bool value,
                                                          ResultType& result);
bool IdentifyChamfersOptionsGetIdentifyLabelledChamfers(EntryHandle& handle, int options, ResultType& result);
bool IdentifyChamfersOptionsGetIdentifyUnlabelledChamfers(EntryHandle& handle, int options, ResultType& result);

}  // namespace VOVERAD019::Implementation
