/*
 * Lets a host taper faces and prepare the options for it. CreateTaperOptions comes first, then the
 * setters, which take the tag it returns, and finally Taper with the same tag. Each call reports
 * its outcome in result.
 */
#pragma once

#include "host/Names.h"

namespace VOVERAD019::Implementation {

using namespace QOR;

// The options must be the tag of an existing taper options object, or no face is changed. Both
// faces and edgesPerFace hold tags, the latter as one list within another.
void Taper(EntryHandle& handle, const Array<int>& faces, const double* direction, double angle,
           const Array<Array<int>>& edgesPerFace, int options, ResultType& result);
int CreateTaperOptions(EntryHandle& handle, ResultType& result);
void TaperOptionsSetTaperMethodType(EntryHandle& handle, int options, TaperMethodType, ResultType& result);
void TaperOptionsSetTaperLaminarEdgeType(EntryHandle& handle, int options, TaperLaminarEdgeType, ResultType& result);
void TaperOptionsSetMaintainShell(EntryHandle& handle, int options, bool value, ResultType& result);
void TaperOptionsSetReblendFaces(EntryHandle& handle, int options, const Array<int>& faces, ResultType& result);
void TaperOptionsSetTaperEdges(EntryHandle& handle, int options, const Array<int>& edges, ResultType& result);
void TaperOptionsSetNormalEdges(EntryHandle& handle, int options, const Array<int>& edges, ResultType& result);
void TaperOptionsSetRechamferFaces(EntryHandle& handle, int options, const Array<int>& faces, ResultType& result);
// The list comes back through tags, and the returned int is separate from it.
// TaperOptionsGetTaperAngles has the same form for numbers.
int TaperOptionsGetRechamferFaces(EntryHandle& handle, int options, Array<int>* tags, ResultType& result);
void TaperOptionsSetTaperAngles(EntryHandle& handle, int options, const Array<double>& angles, ResultType& result);
int TaperOptionsGetTaperAngles(EntryHandle& handle, int options, Array<double>*, ResultType& result);
void TaperOptionsSetBoundaryStepFaceType(EntryHandle& handle, int options, TaperStepFaceType, ResultType& result);
TaperStepFaceType TaperOptionsGetBoundaryStepFaceType(EntryHandle& handle, int options, ResultType& result);
void TaperOptionsSetInternalStepFaceType(EntryHandle& handle, int options, TaperStepFaceType, ResultType& result);
TaperStepFaceType TaperOptionsGetInternalStepFaceType(EntryHandle& handle, int options, ResultType& result);
// Replaces the body and the edges together; TaperOptionsGetPartingData reads the same pair.
void TaperOptionsSetPartingData(EntryHandle& handle, int options, int body, const Array<int>& edges,
                                ResultType& result);
// Look at result before using partingBody or partingEdges, since a call that finds no options does
// not write them.
void TaperOptionsGetPartingData(EntryHandle& handle, int options, int& partingBody, Array<int>& partingEdges,
                                ResultType& result);

}  // namespace VOVERAD019::Implementation
