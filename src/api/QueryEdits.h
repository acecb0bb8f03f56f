#pragma once

#include "host/Names.h"

namespace VOVERAD019::Implementation {

using namespace QOR;

void QueryOffsetDominancesAreValid(Interface& iface, const Array<OffsetDominanceType>&, ResultType& result);
void QueryReplaceModeInputIsValid(Interface& iface, const Array<int>& first, const Array<int>& second,
                                  const Array<int>& third, int options, ResultType& result);
void QueryReplaceInputIsValid(Interface& iface, const Array<int>& faces, const Array<int>& replacements,
                              const Array<int>& flags, int options, ResultType& result);
void QueryTaperGroupsInputIsValid(Interface& iface, const Array<int>& faces, int, int, const Array<Array<int>>& groups,
                                  int options, ResultType& result);
void QueryCreateOffsetInputIsValid(Interface& iface, const Array<Array<int>>& masterFaces,
                                   const Array<Array<int>>& offsetFaces, const Array<double>&, int options,
                                   ResultType& result);
void QueryTaperInputIsValid(Interface& iface, const Array<int>& faces, const Array<Array<int>>& referenceEntities,
                            const Array<double>& angles, int, int options, ResultType& result);
void QuerySectionOptionsFacesAreInInstance(Interface& iface, int instance, int options, ResultType& result);
void QueryLaminarEdgeControlDataAreValid(Interface& iface, const Array<LaminarEdgeControlData>&, ResultType& result);
void QuerySectionAddGeometryInputIsValid(Interface& iface, int section, int sourceInstance, int targetInstance,
                                         const Array<int>& sources, const Array<int>& sectionEntities, int options,
                                         ResultType& result);
void QueryOffsetDirectionDataAreValid(Interface& iface, const Array<OffsetDirectionData>&, ResultType& result);
void QuerySmallChangeDataIsValid(Interface& iface, const SmallChangeData&, ResultType& result);
void QueryCornersAreNotFlared(Interface& iface, const Array<int>& corners, int flag, ResultType& result);
void QueryPreviewConfigureInputIsValid(Interface& iface, const OperationPreviewConfigureInputData&, ResultType& result);
void QueryDetachDataIsValid(Interface& iface, const OperationDetachData&, ResultType& result);
void QueryRadiateGroupsAreDisjoint(Interface& iface, const Array<RadiateGroup>&, ResultType& result);

}  // namespace VOVERAD019::Implementation
