#pragma once

namespace kernel {

// The geometry of a face, edge or vertex becomes an orphan, unless others use it too.
void DetachGeometry(int topol);

// Orphans and free geometry of the same body are used themselves, others are copied. Answers what is used. Neither
// asks whether the vertices lie on the curve: the other may follow.
enum class Sense { Against = 0, Along = 1, Fitting };
int AttachCurve(int edge, int curve, Sense sense);
int AttachPoint(int vertex, int point);

}  // namespace kernel
