/*
 * Declares checks on feature, face and blend data and on the lists that go with it. Each function
 * returns void and hands its verdict back through the result reference, its last parameter, so a
 * caller must read that variable. The data comes in by const reference, while the interface is
 * passed as changeable.
 */
#pragma once

#include "host/Names.h"

namespace VOVERAD019::Implementation {

using namespace QOR;

void QueryMakeFeatureDataIsValid(Interface& iface, const Array<int>& faces, const Array<int>& labels, int options,
                                 ResultType& result);
void QueryFeatureListIsValid(Interface& iface, const Array<int>& features, int flag, ResultType& result);
void QueryBlendDataArrayIsValid(Interface& iface, const Array<BlendData>&, int flag, ResultType& result);
void QueryIdentifyBlendsInputIsValid(Interface& iface, const Array<int>& faces, int mode, int options,
                                     ResultType& result);
void QueryFacesShareMainBody(Interface& iface, const Array<int>& faces, int flag, ResultType& result);
void QueryFeaturesMatchEntityBody(Interface& iface, int reference, const Array<int>& features, ResultType& result);
void QueryFeatureDataIndicesAreValid(Interface& iface, int, const Array<FeatureData>&, const Array<int>& a,
                                     const Array<int>& b, ResultType& result);
void QueryHoleFeatureDataIsValid(Interface& iface, const HoleFeatureData&, ResultType& result);

}  // namespace VOVERAD019::Implementation
