#pragma once

#include <initializer_list>

#include "host/Enums.h"
#include "host/Host.h"

// A host that looks for relationships by geometry, and gets ready for a drag.
namespace bench {

void LookFor(QOR::InteractionHandle& part, QOR::GeometricFindGeometryType surface,
             std::initializer_list<QOR::GeometricFindRelationshipType> types);
// For all of them between any geometries, but for offsets, which no drag can keep.
void LookForAllRelationships(QOR::InteractionHandle& part);
// What the older find algorithm can find between faces and edges.
void LookForAllRelationsWithEdges(QOR::InteractionHandle& part);

// What `make` answers for a size. It is made once: the next row that edits it reads it from its part file, which takes
// a tenth of the time where thousands of edges are round.
int MakeOnce(int (*make)(int size), int size);

void SelectFace(QOR::InteractionHandle& part, int face);
// Of all that is selected.
double TimeConfiguringDrag(QOR::InteractionHandle& part, const double (&way)[3], int runs = 5);

}  // namespace bench
