#include "modelling/options/MissedRelationshipsOptions.h"

#include "diagnostics/ObjectComparison.h"
#include "diagnostics/SnapshotXMLIO.h"
#include "host/Result.h"
#include "interaction/InteractionBase.h"
#include "interaction/Reference.h"
#include "interaction/TagManager.h"

namespace VOVERAD019 {
namespace {

std::vector<int> TagsOf(const std::vector<Reference*>& references) {
  std::vector<int> tags;
  for (const Reference* const reference : references) tags.push_back(reference->GetTag());
  return tags;
}

int CompareReferences(const std::vector<Reference*>& a, const std::vector<Reference*>& b,
                      TaggedEntity::CompareMode mode) {
  std::vector<TaggedEntity*> first(a.begin(), a.end()), second(b.begin(), b.end());
  return CompareObjectArrays(first, second, mode);
}

}  // namespace

bool MissedRelationshipsSettings::DoIO(SnapshotXMLIO& io) {
  GeometricFindOptions::DoIOFindLevels(io, levels);  // may be missing
  return true;
}

int MissedRelationshipsSettings::Compare(const MissedRelationshipsSettings& other, int) const {
  return levels == other.levels ? 0 : levels < other.levels ? -1 : 1;
}

int MissedRelationshipsOptions::Compare(const TaggedEntity* other, CompareMode mode) {
  const int difference = OptionsObject::Compare(other, mode);
  const auto* const same = dynamic_cast<const MissedRelationshipsOptions*>(other);
  if (!same) return difference;
  if (const int planes = CompareReferences(GetSymmetryPlaneRefs(), same->GetSymmetryPlaneRefs(), mode)) return planes;
  if (const int planes = CompareReferences(GetCoPlaxisPlaneRefs(), same->GetCoPlaxisPlaneRefs(), mode)) return planes;
  return difference;
}

MissedRelationshipsOptions::References MissedRelationshipsOptions::Find(const std::vector<int>& tags) const {
  References references;
  for (const int tag : tags) {
    Reference* const reference = BaseOf(GetInteraction())->GetTagManager()->FindReferenceFromTag(tag);
    if (reference) references.push_back(reference);
  }
  return references;
}

void MissedRelationshipsOptions::SetSymmetryPlaneRefs(const References& planes) {
  ChangeSettings().symmetryPlanes = TagsOf(planes);
}

void MissedRelationshipsOptions::SetCoPlaxisPlaneRefs(const References& planes) {
  ChangeSettings().coplaxisPlanes = TagsOf(planes);
}

bool MissedRelationshipsOptions::SetFindLevel(QOR::GeometricFindRelationshipType relationship,
                                              QOR::GeometricFindGeometryType geometry, QOR::GeometricFindLevel level) {
  if (GetSettings().levels[relationship][geometry] == QOR::GeometricFindLevelNotSupported) return true;
  if (level == QOR::GeometricFindLevelNotSupported) return false;
  ChangeSettings().levels[relationship][geometry] = level;
  return true;
}

void MissedRelationshipsOptions::ApplyTo(GeometricFindOptions& options, QOR::ResultType& result) const {
  options.AddSymmetryPlanes(GetSymmetryPlaneRefs());
  options.AddCoplaxisReferences(GetCoPlaxisPlaneRefs());
  for (int r = 0; r < QOR::GeometricFindRelationshipTypeMax; ++r) {
    for (int g = 0; g < QOR::GeometricFindGeometryTypeMax && !result; ++g) {
      const auto relationship = QOR::GeometricFindRelationshipType(r);
      const auto geometry = QOR::GeometricFindGeometryType(g);
      const QOR::GeometricFindLevel known = options.GetFindLevel(relationship, geometry);
      QOR::GeometricFindLevel level = std::max(GetSettings().levels[r][g], known);
      if (level == QOR::GeometricFindLevelAll) level = QOR::GeometricFindLevelOne;
      const bool isDone = level == known || options.SetFindLevel(relationship, geometry, level);
      if (!isDone) result = QOR::ResultTypeFailed;
    }
  }
}

bool MissedRelationshipsOptions::DoIOSettings(SnapshotXMLIO& io) {
  References symmetryPlanes, coplaxisPlanes;
  if (!io.IsReading()) {
    symmetryPlanes = GetSymmetryPlaneRefs();
    coplaxisPlanes = GetCoPlaxisPlaneRefs();
  }
  if (!io.DoIOObjects(GetInteraction(), "SymmetryPlaneRefs", "referenceRef", symmetryPlanes) ||
      !io.DoIOObjects(GetInteraction(), "CoPlaxisPlaneRefs", "referenceRef", coplaxisPlanes)) {
    return false;
  }
  if (io.IsReading()) {
    SetSymmetryPlaneRefs(symmetryPlanes);
    SetCoPlaxisPlaneRefs(coplaxisPlanes);
  }
  return OptionsObject::DoIOSettings(io);
}

}  // namespace VOVERAD019
