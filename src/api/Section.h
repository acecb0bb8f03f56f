#pragma once

#include "host/Names.h"

namespace VOVERAD019::Implementation {

using namespace QOR;

int CreateSection(EntryHandle& handle, int planeReference, ResultType& result);
bool SectionGenerateGeometry(EntryHandle& handle, int section, int instance, int& sectionInstance, Array<int>* sources,
                             Array<int>* sections, ResultType& result);
bool SectionGetMapping(EntryHandle& handle, int section, int instance, int& sectionInstance, Array<int>* sources,
                       Array<int>* sections, ResultType& result);
bool SectionAddGeometry(EntryHandle& handle, int section, int instance, int sectionInstance, const Array<int>& sources,
                        const Array<int>& sections, ResultType& result);
int GetSectionCount(EntryHandle& handle, ResultType& result);
int GetSection(EntryHandle& handle, int index, ResultType& result);
void SectionGetCutInstances(EntryHandle& handle, int section, Array<int>& tags, ResultType& result);
int SectionGetPlane(EntryHandle& handle, int section, ResultType& result);
int CreateSectionGenerateGeometryOptions(EntryHandle& handle, ResultType& result);
void SectionGenerateGeometryOptionsSetFaces(EntryHandle& handle, int options, const Array<int>& faces,
                                            ResultType& result);
int SectionGenerateGeometryOptionsGetFaces(EntryHandle& handle, int options, Array<int>* tags, ResultType& result);
bool SectionGenerateGeometryWithOptions(EntryHandle& handle, int section, int options, int instance,
                                        int& sectionInstance, Array<int>* sources, Array<int>* sections,
                                        ResultType& result);
void SectionGenerateGeometryOptionsSetBodies(EntryHandle& handle, int options, const Array<int>& bodies,
                                             ResultType& result);
int SectionGenerateGeometryOptionsGetBodies(EntryHandle& handle, int options, Array<int>* tags, ResultType& result);
int CreateSectionAddGeometryOptions(EntryHandle& handle, ResultType& result);
void SectionAddGeometryOptionsSetFaces(EntryHandle& handle, int options, const Array<int>& faces, ResultType& result);
int SectionAddGeometryOptionsGetFaces(EntryHandle& handle, int options, Array<int>* tags, ResultType& result);
void SectionAddGeometryOptionsSetBodies(EntryHandle& handle, int options, const Array<int>& bodies, ResultType& result);
int SectionAddGeometryOptionsGetBodies(EntryHandle& handle, int options, Array<int>* tags, ResultType& result);
bool SectionAddGeometryWithOptions(EntryHandle& handle, int section, int instance, int sectionInstance,
                                   const Array<int>& sources, const Array<int>& sections, int options,
                                   ResultType& result);

}  // namespace VOVERAD019::Implementation
