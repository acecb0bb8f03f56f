/*
 * Declares the host's calls for connectors between plates. Options are created and filled first,
 * then passed to MakeConnector, and the tag that it returns names the connector in the later
 * calls.
 */
#pragma once

#include "host/Names.h"

namespace VOVERAD019::Implementation {

using namespace QOR;

// Returns 0 when it refuses; the unnamed int is the identifier, by which BodyFindJointsById can
// find the joint again.
int MakeConnector(EntryHandle& handle, int, int firstPlate, int secondPlate, int options, ResultType& result);
void ConnectorDelete(EntryHandle& handle, int connector, ResultType& result);
int BodyFindJointsById(EntryHandle& handle, int body, int identifier, Array<int>* joints, ResultType& result);
void ConnectorGetPlates(EntryHandle& handle, int connector, int& firstPlate, int& secondPlate, ResultType& result);
// Works only between planar plates and while the interaction has no coordinate system for the
// connector. The same holds for a real change of the axis type.
void ConnectorSetBendRadius(EntryHandle& handle, int connector, double radius, ResultType& result);
double ConnectorGetBendRadius(EntryHandle& handle, int connector, ResultType& result);
void ConnectorSetConnectorAxisType(EntryHandle& handle, int connector, ConnectorAxisType, ResultType& result);
ConnectorAxisType ConnectorGetConnectorAxisType(EntryHandle& handle, int connector, ResultType& result);
int ConnectorGetIdentifier(EntryHandle& handle, int connector, ResultType& result);
void ConnectorSetIdentifier(EntryHandle& handle, int connector, int identifier, ResultType& result);
int CreateConnectorOptions(EntryHandle& handle, ResultType& result);
void ConnectorOptionsSetAxisOffset(EntryHandle& handle, int options, double offset, ResultType& result);
double ConnectorOptionsGetAxisOffset(EntryHandle& handle, int options, ResultType& result);
void ConnectorOptionsSetAxisType(EntryHandle& handle, int options, ConnectorAxisType, ResultType& result);
ConnectorAxisType ConnectorOptionsGetAxisType(EntryHandle& handle, int options, ResultType& result);
// This pair belongs to the interaction as a whole; the axis type of one connector has its own pair
// above.
void SetConnectorAxisType(EntryHandle& handle, ConnectorAxisType, ResultType& result);
ConnectorAxisType GetConnectorAxisType(EntryHandle& handle, ResultType& result);
int ConnectorGetConstruction(EntryHandle& handle, int connector, ResultType& result);
// Needs planar layers on both plates.
void ConnectorAskAxis(EntryHandle& handle, int connector, Position&, Direction&, ResultType& result);
void ConnectorSetNeutralFactor(EntryHandle& handle, int connector, double neutralFactor, ResultType& result);
double ConnectorGetNeutralFactor(EntryHandle& handle, int connector, ResultType& result);

}  // namespace VOVERAD019::Implementation
