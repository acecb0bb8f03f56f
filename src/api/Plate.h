/*
 * Declares the plate calls of the interface, covering plates, the faces on their sides and
 * borders, their joints, and plate constructions with heal planes. Plates, faces and constructions
 * are passed as integer tags, lists come back through arrays, and the outcome goes into the
 * ResultType reference that ends each parameter list.
 */
#pragma once

#include "host/Names.h"

namespace VOVERAD019::Implementation {

using namespace QOR;

int CreatePlateOptions(EntryHandle& handle, ResultType& result);
// The unnamed double is the thickness, and the unnamed int after the handle is the identifier that
// BodyGetPlatesById searches for.
int MakePlate(EntryHandle& handle, int, const Array<int>& firstSideFaces, const Array<int>& secondSideFaces, double,
              const Array<int>& borderFaces, int options, ResultType& result);
void PlateDelete(EntryHandle& handle, int plate, ResultType& result);
int BodyGetPlatesById(EntryHandle& handle, int body, int identifier, Array<int>* plates, ResultType& result);
int PlateGetIdentifier(EntryHandle& handle, int plate, ResultType& result);
void PlateSetIdentifier(EntryHandle& handle, int plate, int identifier, ResultType& result);
int PlateGetJoints(EntryHandle& handle, int plate, Array<int>* tags, ResultType& result);
int PlateGetLayerFaces(EntryHandle& handle, int plate, Array<int>* firstSide, Array<int>* secondSide,
                       ResultType& result);
int PlateGetBorderFaces(EntryHandle& handle, int plate, Array<int>* tags, ResultType& result);
void PlateAddBorderFaces(EntryHandle& handle, int plate, const Array<int>& faces, ResultType& result);
double PlateGetThickness(EntryHandle& handle, int plate, ResultType& result);
int FaceGetPlate(EntryHandle& handle, int face, ResultType& result);
void FacesRemoveFromPlate(EntryHandle& handle, const Array<int>& faces, ResultType& result);
int PlateGetFirstSideFaces(EntryHandle& handle, int plate, Array<int>* tags, ResultType& result);
// Accepts exactly the faces of one of the plate's two sides; another selection is refused.
void PlateSetFirstSideFaces(EntryHandle& handle, int plate, const Array<int>& faces, ResultType& result);
int CreatePlateConstruction(EntryHandle& handle, int plate, ResultType& result);
// The entity is the connector whose plane is wanted.
int PlateConstructionGetOrCreateHealPlane(EntryHandle& handle, int plateConstruction, int entity, ResultType& result);
int PlateGetPlateConstruction(EntryHandle& handle, int plate, ResultType& result);
int PlateConstructionGetPlate(EntryHandle& handle, int plateConstruction, ResultType& result);
int PlateConstructionGetHealPlane(EntryHandle& handle, int plateConstruction, int entity, ResultType& result);

}  // namespace VOVERAD019::Implementation
