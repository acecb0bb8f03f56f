#pragma once

// Sheet metal is made of plates and the joints between them. A plate is two sides at one distance and the border
// between them: named as such, it keeps its thickness in every edit.

#include "host/Names.h"
#include "host/Registration.h"

namespace QOR::slot {

// Names faces that are there. `identifier` is the host's own number for it. A face belongs to one plate: Failed when
// another one has it, as where a border runs along several.
inline constexpr MainSlot<int(EntryHandle&, int identifier, const Array<int>& firstSideFaces,
                              const Array<int>& secondSideFaces, double thickness, const Array<int>& borderFaces,
                              int options, ResultType&)>
    MakePlate{405};

inline constexpr MainSlot<int(EntryHandle&, ResultType&)> CreatePlateOptions{404};

// Keeps the faces. Both sides still keep their distance in later edits, as after `MakeOffset`.
inline constexpr MainSlot<void(EntryHandle&, int plate, ResultType&)> PlateDelete{406};

inline constexpr MainSlot<int(EntryHandle&, int face, ResultType&)> FaceGetPlate{415};
inline constexpr MainSlot<int(EntryHandle&, int body, int identifier, Array<int>* plates, ResultType&)>
    BodyGetPlatesById{407};
inline constexpr MainSlot<void(EntryHandle&, int plate, int identifier, ResultType&)> PlateSetIdentifier{409};
inline constexpr MainSlot<int(EntryHandle&, int plate, ResultType&)> PlateGetIdentifier{408};

// To change it, stage `OperationSetChangeSheetMetalThicknessValues`.
inline constexpr MainSlot<double(EntryHandle&, int plate, ResultType&)> PlateGetThickness{414};

// The faces of both sides.
inline constexpr MainSlot<int(EntryHandle&, int plate, Array<int>* firstSide, Array<int>* secondSide, ResultType&)>
    PlateGetLayerFaces{411};

inline constexpr MainSlot<void(EntryHandle&, int plate, const Array<int>& faces, ResultType&)> PlateSetFirstSideFaces{
    420};
inline constexpr MainSlot<int(EntryHandle&, int plate, Array<int>* faces, ResultType&)> PlateGetFirstSideFaces{419};
inline constexpr MainSlot<int(EntryHandle&, int plate, Array<int>* faces, ResultType&)> PlateGetBorderFaces{412};
inline constexpr MainSlot<void(EntryHandle&, int plate, const Array<int>& faces, ResultType&)> PlateAddBorderFaces{413};
inline constexpr MainSlot<void(EntryHandle&, const Array<int>& faces, ResultType&)> FacesRemoveFromPlate{418};
inline constexpr MainSlot<int(EntryHandle&, int plate, Array<int>* joints, ResultType&)> PlateGetJoints{410};

// A plate that is only planned: the plane in which faces are to close. As long as there is one, configure algorithm 1
// answers NotAllowed to staged edits.

inline constexpr MainSlot<int(EntryHandle&, int plate, ResultType&)> CreatePlateConstruction{737};
inline constexpr MainSlot<int(EntryHandle&, int plate, ResultType&)> PlateGetPlateConstruction{739};
inline constexpr MainSlot<int(EntryHandle&, int plateConstruction, ResultType&)> PlateConstructionGetPlate{740};
inline constexpr MainSlot<int(EntryHandle&, int plateConstruction, int entity, ResultType&)>
    PlateConstructionGetHealPlane{741};
inline constexpr MainSlot<int(EntryHandle&, int plateConstruction, int entity, ResultType&)>
    PlateConstructionGetOrCreateHealPlane{738};

}  // namespace QOR::slot
