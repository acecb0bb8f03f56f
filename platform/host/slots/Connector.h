#pragma once

// The joint between two plates, with its bend. Joints are named like plates, and keep their radius.

#include "host/Names.h"
#include "host/Registration.h"

namespace QOR::slot {

inline constexpr MainSlot<int(EntryHandle&, int identifier, int firstPlate, int secondPlate, int options, ResultType&)>
    MakeConnector{421};
inline constexpr MainSlot<void(EntryHandle&, int connector, ResultType&)> ConnectorDelete{422};
inline constexpr MainSlot<void(EntryHandle&, int connector, int& firstPlate, int& secondPlate, ResultType&)>
    ConnectorGetPlates{424};
inline constexpr MainSlot<int(EntryHandle&, int body, int identifier, Array<int>* joints, ResultType&)>
    BodyFindJointsById{423};
inline constexpr MainSlot<void(EntryHandle&, int connector, int identifier, ResultType&)> ConnectorSetIdentifier{430};
inline constexpr MainSlot<int(EntryHandle&, int connector, ResultType&)> ConnectorGetIdentifier{429};

// The inner one, as the host has noted it, or an edit for the axis type InsidePlusOffset. Set, it leaves the faces as
// they are: to make the bend wider, drag a Radius relation on its inner face. The outer face follows.
inline constexpr MainSlot<void(EntryHandle&, int connector, double radius, ResultType&)> ConnectorSetBendRadius{425};
inline constexpr MainSlot<double(EntryHandle&, int connector, ResultType&)> ConnectorGetBendRadius{426};

// Where in the thickness, from 0 to 1, the sheet keeps its length; -1 forgets it. NoNeutralFactor for joints without.
inline constexpr MainSlot<void(EntryHandle&, int connector, double neutralFactor, ResultType&)>
    ConnectorSetNeutralFactor{899};
inline constexpr MainSlot<double(EntryHandle&, int connector, ResultType&)> ConnectorGetNeutralFactor{900};

// About which axis the plates turn.
inline constexpr MainSlot<void(EntryHandle&, int connector, ConnectorAxisType type, ResultType&)>
    ConnectorSetConnectorAxisType{427};
inline constexpr MainSlot<ConnectorAxisType(EntryHandle&, int connector, ResultType&)> ConnectorGetConnectorAxisType{
    428};

// NotFound for the axis type Default, and Failed for a hem, whose plates are parallel.
inline constexpr MainSlot<void(EntryHandle&, int connector, Position& position, Direction& direction, ResultType&)>
    ConnectorAskAxis{878};
inline constexpr MainSlot<int(EntryHandle&, int connector, ResultType&)> ConnectorGetConstruction{722};
inline constexpr MainSlot<int(EntryHandle&, ResultType&)> CreateConnectorOptions{431};
inline constexpr MainSlot<void(EntryHandle&, int options, ConnectorAxisType type, ResultType&)>
    ConnectorOptionsSetAxisType{434};
inline constexpr MainSlot<ConnectorAxisType(EntryHandle&, int options, ResultType&)> ConnectorOptionsGetAxisType{435};
inline constexpr MainSlot<void(EntryHandle&, int options, double offset, ResultType&)> ConnectorOptionsSetAxisOffset{
    432};
inline constexpr MainSlot<double(EntryHandle&, int options, ResultType&)> ConnectorOptionsGetAxisOffset{433};

// For joints that say nothing themselves.

// NotFound for Default.
inline constexpr MainSlot<void(EntryHandle&, ConnectorAxisType type, ResultType&)> SetConnectorAxisType{436};
inline constexpr MainSlot<ConnectorAxisType(EntryHandle&, ResultType&)> GetConnectorAxisType{437};

}  // namespace QOR::slot
