/*
 * Declares the entry points through which a host sets and reads the data of an RPFInformation,
 * named by its tag: a tool body, label-to-shell pairs, label relationships and a flag. The setters
 * for shells and relationships need a tool body, so a host calls RPFInformationSetToolBody before
 * them.
 */
#pragma once

#include "host/Names.h"

namespace VOVERAD019::Implementation {

using namespace QOR;

void RPFInformationSetToolBody(EntryHandle& handle, int rpfInformation, int body, ResultType& result);
int RPFInformationGetToolBody(EntryHandle& handle, int rpfInformation, ResultType& result);
// Both arrays run in step: shells[i] belongs to targetLabels[i].
void RPFInformationSetTargetLabelToolShells(EntryHandle& handle, int rpfInformation, const Array<int>& targetLabels,
                                            const Array<int>& shells, ResultType& result);
void RPFInformationGetTargetLabelToolShells(EntryHandle& handle, int rpfInformation, Array<int>& targetLabels,
                                            Array<int>& shells, ResultType& result);
// The three arrays are read by the same index, with targetLabels setting how many entries count.
void RPFInformationSetTargetToToolLabelRelationships(EntryHandle& handle, int rpfInformation,
                                                     const Array<int>& targetLabels, const Array<int>& toolLabels,
                                                     const Array<RPFLabelRelationshipType>&, ResultType& result);
void RPFInformationGetTargetToToolLabelRelationships(EntryHandle& handle, int rpfInformation, Array<int>& targetLabels,
                                                     Array<int>& toolLabels, Array<RPFLabelRelationshipType>&,
                                                     ResultType& result);
void RPFInformationSetForceRemoveRecreate(EntryHandle& handle, int rpfInformation, bool value, ResultType& result);
bool RPFInformationGetForceRemoveRecreate(EntryHandle& handle, int rpfInformation, ResultType& result);

}  // namespace VOVERAD019::Implementation
