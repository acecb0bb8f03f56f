#pragma once

#include "host/Names.h"
#include "host/Registration.h"

namespace QOR::slot {

inline constexpr MainSlot<int(EntryHandle&, int, int firstPlate, int secondPlate, int options, ResultType&)>
    MakeConnector{421};
inline constexpr MainSlot<void(EntryHandle&, int connector, ResultType&)> ConnectorDelete{422};
inline constexpr MainSlot<int(EntryHandle&, int body, int identifier, Array<int>* joints, ResultType&)>
    BodyFindJointsById{423};
inline constexpr MainSlot<void(EntryHandle&, int connector, int& firstPlate, int& secondPlate, ResultType&)>
    ConnectorGetPlates{424};
inline constexpr MainSlot<void(EntryHandle&, int connector, double radius, ResultType&)> ConnectorSetBendRadius{425};
inline constexpr MainSlot<double(EntryHandle&, int connector, ResultType&)> ConnectorGetBendRadius{426};
inline constexpr MainSlot<void(EntryHandle&, int connector, ConnectorAxisType, ResultType&)>
    ConnectorSetConnectorAxisType{427};
inline constexpr MainSlot<ConnectorAxisType(EntryHandle&, int connector, ResultType&)> ConnectorGetConnectorAxisType{
    428};
inline constexpr MainSlot<int(EntryHandle&, int connector, ResultType&)> ConnectorGetIdentifier{429};
inline constexpr MainSlot<void(EntryHandle&, int connector, int identifier, ResultType&)> ConnectorSetIdentifier{430};
inline constexpr MainSlot<int(EntryHandle&, ResultType&)> CreateConnectorOptions{431};
inline constexpr MainSlot<void(EntryHandle&, int options, double offset, ResultType&)> ConnectorOptionsSetAxisOffset{
    432};
inline constexpr MainSlot<double(EntryHandle&, int options, ResultType&)> ConnectorOptionsGetAxisOffset{433};
inline constexpr MainSlot<void(EntryHandle&, int options, ConnectorAxisType, ResultType&)> ConnectorOptionsSetAxisType{
    434};
inline constexpr MainSlot<ConnectorAxisType(EntryHandle&, int options, ResultType&)> ConnectorOptionsGetAxisType{435};
inline constexpr MainSlot<void(EntryHandle&, ConnectorAxisType, ResultType&)> SetConnectorAxisType{436};
inline constexpr MainSlot<ConnectorAxisType(EntryHandle&, ResultType&)> GetConnectorAxisType{437};
inline constexpr MainSlot<int(EntryHandle&, int connector, ResultType&)> ConnectorGetConstruction{722};
inline constexpr MainSlot<void(EntryHandle&, int connector, Position&, Direction&, ResultType&)> ConnectorAskAxis{878};
inline constexpr MainSlot<void(EntryHandle&, int connector, double neutralFactor, ResultType&)>
    ConnectorSetNeutralFactor{899};
inline constexpr MainSlot<double(EntryHandle&, int connector, ResultType&)> ConnectorGetNeutralFactor{900};

}  // namespace QOR::slot
