#pragma once

#include <initializer_list>

#include "host/Enums.h"
#include "host/Host.h"

// A host that looks for relationships by geometry, and gets ready for a drag.
namespace bench {

void LookFor(QOR::InteractionHandle& part, QOR::GeometricFindGeometryType surface,
             std::initializer_list<QOR::GeometricFindRelationshipType> types);

void SelectFace(QOR::InteractionHandle& part, int face);
// Of all that is selected.
double TimeConfiguringDrag(QOR::InteractionHandle& part, const double (&way)[3]);

}  // namespace bench
