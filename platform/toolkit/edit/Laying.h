// Puts a tool where its boundary does not find its way over the body: beyond a rim, over half a hole, into something
// taller.
#pragma once

#include "toolkit/change/Around.h"

namespace toolkit {

// How steeply a face of a tool leads out of the body at a place on its open boundary: 1 upright, below 0 inwards. The
// boundary runs along with the face on its left.
double RiseOf(const Net::Face& face, const kernel::Vec3& p, const kernel::Vec3& along, const kernel::Vec3& outwards);

// The net holds the tool alone, in its place, and the whole solid afterwards. The tool stands on the faces in whose
// planes its boundary lies, whether it has room there or not; a closed one just stands in its place. What then runs
// into each other is cut. False when that does not work out, when the tool changes nothing or does not touch the body,
// or does not add or subtract as the KYM::PasteType tells.
bool LayOnBody(Net& net, int body, int type);

}  // namespace toolkit
