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

void SelectFace(QOR::InteractionHandle& part, int face);
// Of all that is selected.
double TimeConfiguringDrag(QOR::InteractionHandle& part, const double (&way)[3], int runs = 5);

}  // namespace bench
