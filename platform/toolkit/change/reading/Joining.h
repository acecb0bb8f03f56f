// Takes needless edges and vertices out of a net. Geometry is not looked at: the caller knows that it goes on smoothly.
#pragma once

#include "toolkit/change/reading/Around.h"

namespace toolkit {

// Items keep their places in a net while it is worked on: a face that went has no surface, an edge or a vertex that
// went is not used.
inline bool IsGone(const Net::Face& face) { return !face.surface; }
void TakeOut(Net& net, int face);
// Without the faces that went, as the kernel wants it.
Net Packed(Net net);

// With all items of another one behind its own.
void Append(Net& net, const Net& other);

// Whether its loops close, and no edge bounds two of them the same way. Geometry is not looked at.
bool IsClosed(const Net& net);

// The edge goes and the faces beside it become one: that which had more loops stays. Answers the one that went, -1 when
// both were one already.
int JoinFaces(Net& net, int edge);

// Gives each area that the loops of a face enclose a face of its own.
void PartLoops(Net& net, int face);

// Whether a curve without a period ends where it begins.
bool MeetsItself(const kernel::Curve& curve);
// An edge runs along its curve from corner to corner.
void FitEnds(const Net& net, Net::Edge& edge);

// Two edges that meet at one of the vertices become one, a closed one becomes a ring. Where more hangs on a vertex,
// nothing happens.
void JoinEdges(Net& net, const std::vector<int>& vertices);

// Where something hung on a net that is gone, its corners part edges for nothing.
void DropOldCorners(Net& net, const Around& before);

}  // namespace toolkit
