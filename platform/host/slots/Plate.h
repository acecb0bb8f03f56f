#pragma once

#include "host/Names.h"
#include "host/Registration.h"

namespace QOR::slot {

inline constexpr MainSlot<int(EntryHandle&, ResultType&)> CreatePlateOptions{404};
inline constexpr MainSlot<int(EntryHandle&, int, const Array<int>& firstSideFaces, const Array<int>& secondSideFaces,
                              double, const Array<int>& borderFaces, int options, ResultType&)>
    MakePlate{405};
inline constexpr MainSlot<void(EntryHandle&, int plate, ResultType&)> PlateDelete{406};
inline constexpr MainSlot<int(EntryHandle&, int body, int identifier, Array<int>* plates, ResultType&)>
    BodyGetPlatesById{407};
inline constexpr MainSlot<int(EntryHandle&, int plate, ResultType&)> PlateGetIdentifier{408};
inline constexpr MainSlot<void(EntryHandle&, int plate, int identifier, ResultType&)> PlateSetIdentifier{409};
inline constexpr MainSlot<int(EntryHandle&, int plate, Array<int>* tags, ResultType&)> PlateGetJoints{410};
inline constexpr MainSlot<int(EntryHandle&, int plate, Array<int>* firstSide, Array<int>* secondSide, ResultType&)>
    PlateGetLayerFaces{411};
inline constexpr MainSlot<int(EntryHandle&, int plate, Array<int>* tags, ResultType&)> PlateGetBorderFaces{412};
inline constexpr MainSlot<void(EntryHandle&, int plate, const Array<int>& faces, ResultType&)> PlateAddBorderFaces{413};
inline constexpr MainSlot<double(EntryHandle&, int plate, ResultType&)> PlateGetThickness{414};
inline constexpr MainSlot<int(EntryHandle&, int face, ResultType&)> FaceGetPlate{415};
inline constexpr MainSlot<void(EntryHandle&, const Array<int>& faces, ResultType&)> FacesRemoveFromPlate{418};
inline constexpr MainSlot<int(EntryHandle&, int plate, Array<int>* tags, ResultType&)> PlateGetFirstSideFaces{419};
inline constexpr MainSlot<void(EntryHandle&, int plate, const Array<int>& faces, ResultType&)> PlateSetFirstSideFaces{
    420};
inline constexpr MainSlot<int(EntryHandle&, int plate, ResultType&)> CreatePlateConstruction{737};
inline constexpr MainSlot<int(EntryHandle&, int plateConstruction, int entity, ResultType&)>
    PlateConstructionGetOrCreateHealPlane{738};
inline constexpr MainSlot<int(EntryHandle&, int plate, ResultType&)> PlateGetPlateConstruction{739};
inline constexpr MainSlot<int(EntryHandle&, int plateConstruction, ResultType&)> PlateConstructionGetPlate{740};
inline constexpr MainSlot<int(EntryHandle&, int plateConstruction, int entity, ResultType&)>
    PlateConstructionGetHealPlane{741};

}  // namespace QOR::slot
