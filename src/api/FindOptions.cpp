#include "api/Entries.h"
#include "api/OptionEntries.h"
#include "host/Operations.h"
#include "interaction/Interaction.h"
#include "interaction/Reference.h"
#include "relations/GeometricFindOptions.h"

namespace VOVERAD019::Implementation {

QOR_OPTION(GeometricFindOptions, GeometricFindAlgorithm, GeometricFindAlgorithm, GeometricFindAlgorithmNone, Unstaged)
QOR_OPTION(GeometricFindOptions, bool, CreateRelations, false)
QOR_OPTION(GeometricFindOptions, bool, PreferSymmetry, false)
QOR_OPTION(GeometricFindOptions, bool, SymmetryMatchExact, false)
QOR_OPTION(GeometricFindOptions, bool, SimilarMatchAxes, false, NotConfiguredWithClasses)
QOR_OPTION(GeometricFindOptions, bool, FindRPFTopols, true, NotConfiguredWithClasses)
QOR_OPTION(GeometricFindOptions, bool, FindConnectedCoplaxis, true, NotConfiguredWithClasses)
QOR_OPTION(GeometricFindOptions, ShellLikeMode, ShellLikeMode, ShellLikeModeOff, NotConfiguredWithClasses)
QOR_OPTION(GeometricFindOptions, bool, FindGeometricBlends, false, NotConfigured)
QOR_OPTION(GeometricFindOptions, bool, FindGeometricChamfers, false, NotConfigured)
QOR_OPTION(GeometricFindOptions, double, FindGeometricChamfersMinUnderRatio, 0, NotConfigured)
QOR_OPTION(GeometricFindOptions, double, MinimumOffsetSizeRatio, 0, NotConfigured)
QOR_OPTION(GeometricFindOptions, FindGeometricSlotdogsType, FindGeometricSlotdogsMode, FindGeometricSlotdogsTypeOff,
           NotConfigured)
QOR_OPTION(GeometricFindOptions, FindPerpendicularMode, FindPerpendicularMode, FindPerpendicularModeAll, NotConfigured)
QOR_OPTION(GeometricFindOptions, FindOrthogonalMode, FindOrthogonalMode, FindOrthogonalModeAll, NotConfigured)
QOR_OPTION(GeometricFindOptions, FindRectangularPatternOccurrencesType, FindRectangularPatternOccurrencesType,
           FindRectangularPatternOccurrencesTypeAll, NotConfigured)
QOR_OPTION(GeometricFindOptions, FindGeometricMirrorsMode, FindGeometricMirrorsMode, FindGeometricMirrorsModeOff,
           FindsClasses, NotConfigured)
QOR_GET_CLEARED(GeometricFindOptions, SelfSymmetricBehaviourType, SelfSymmetricBehaviour,
                SelfSymmetricBehaviourTypeAutomatic)
QOR_SET_CLEARED(GeometricFindOptions, SelfSymmetricBehaviourType, SelfSymmetricBehaviour, FindsClasses, NotConfigured)

void ResetAllRelationGeometryOptions(EntryHandle& handle, ResultType& result) {
  const EntryScope entry(handle, result);
  if (entry) entry->GetGeometricFindOptions()->ResetAllRelationGeometryOptions();
}

void SetRelationGeometryOption(EntryHandle& handle, FindRelationType relation, FindGeometryType from,
                               FindGeometryType to, int value, ResultType& result) {
  const EntryScope entry(handle, result);
  if (entry && entry->GetGeometricFindOptions()->SetRelationGeometryOption(relation, from, to, value) == -1) {
    entry.Refuse(ResultTypeNotAllowed);
  }
}

int GetRelationGeometryOption(EntryHandle& handle, FindRelationType relation, FindGeometryType from,
                              FindGeometryType to, ResultType& result) {
  const EntryScope entry(handle, result);
  if (!entry) return 0;
  const int level = entry->GetGeometricFindOptions()->GetRelationGeometryOption(relation, from, to);
  if (level == -1) entry.Refuse(ResultTypeNotAllowed);
  return level;
}

void SetSymmetryPlanes(EntryHandle& handle, const Array<int>& references, ResultType& result) {
  SetReferenceList(handle, result, &GeometricFindOptions::SetSymmetryPlanes, references, NotConfiguredWithClasses);
}

int GetSymmetryPlanes(EntryHandle& handle, Array<int>* references, ResultType& result) {
  return GetReferenceList(handle, result, &GeometricFindOptions::GetSymmetryPlanes, references);
}

void SetCoplaxisReferences(EntryHandle& handle, const Array<int>& references, ResultType& result) {
  SetReferenceList(handle, result, &GeometricFindOptions::SetCoplaxisReferences, references, NotConfiguredWithClasses);
}

int GetCoplaxisReferences(EntryHandle& handle, Array<int>* references, ResultType& result) {
  return GetReferenceList(handle, result, &GeometricFindOptions::GetCoplaxisReferences, references);
}

void SetVirtualGeometries(EntryHandle& handle, bool useAll, const Array<int>* references, ResultType& result) {
  const EntryScope entry(handle, result);
  if (!entry || !Allows(entry, NotConfiguredWithClasses)) return;
  std::vector<Reference*> all;
  if (references && !entry.Find(*references, all)) return;

  GeometricFindOptions& options = *entry->GetGeometricFindOptions();
  options.SetUseAllVirtualGeoms(useAll);
  if (!references) return;
  std::vector<Reference*> ofBodies, global;
  for (Reference* const reference : all) {
    const bool isOnBody = entry->EntityGetParentBody(reference->GetEntityTag()).IsNotNull();
    (isOnBody ? ofBodies : global).push_back(reference);
  }
  options.SetLocalVirtualGeoms(ofBodies);
  options.SetGlobalVirtualGeoms(global);
}

bool GetVirtualGeometries(EntryHandle& handle, Array<int>* references, ResultType& result) {
  const EntryScope entry(handle, result);
  if (!entry) return true;
  const GeometricFindOptions& options = *entry->GetGeometricFindOptions();
  ToHost(TagsOf(options.GetLocalVirtualGeoms()), references);
  AppendToHost(TagsOf(options.GetGlobalVirtualGeoms()), references);
  return options.GetUseAllVirtualGeoms();
}

void SetGeometricFindData(EntryHandle& handle, const GeometricFindData& levels, ResultType& result) {
  const EntryScope entry(handle, result);
  if (!entry || !Allows(entry, NotConfiguredWithClasses) || result) return;
  result = entry->SetGeometricFindData(levels);
}

void GetGeometricFindData(EntryHandle& handle, GeometricFindData& levels, ResultType& result) {
  const EntryScope entry(handle, result);
  if (entry) entry->GetGeometricFindData(levels);
}

void SetTagsOfEntitiesToExcludeFromFind(EntryHandle& handle, const Array<Array<int>>& entities, ResultType& result) {
  const EntryScope entry(handle, result);
  entry.See(entities);
  if (entry && Allows(entry, NotConfiguredWithClasses)) {
    entry->GetGeometricFindOptions()->SetTagsOfEntitiesToExcludeFromFind(FromHost(entities));
  }
}

void GetTagsOfEntitiesToExcludeFromFind(EntryHandle& handle, Array<Array<int>>& entities, ResultType& result) {
  const EntryScope entry(handle, result);
  if (!entry) return;
  GeometricFindOptions::TagGroups groups;
  entry->GetGeometricFindOptions()->GetTagsOfEntitiesToExcludeFromFind(groups);
  ToHost(groups, &entities);
}

}  // namespace VOVERAD019::Implementation
