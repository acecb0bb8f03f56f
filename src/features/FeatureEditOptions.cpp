/*
 * Stores, compares and reads or writes the settings with which the host has features made and
 * edited. The setters replace whole lists in the settings object, and those of the three editing
 * options also pass the entities they are given to the interaction. Each DoIO serves both
 * directions with the same sequence of elements, and work that only a reader needs stands under
 * IsReading. Each Compare returns the first difference it meets and 0 when there is none.
 */
#include "features/FeatureEditOptions.h"

#include "common/Comparison.h"
#include "diagnostics/ObjectComparison.h"
#include "diagnostics/SnapshotXMLIO.h"
#include "interaction/InteractionBase.h"

namespace VOVERAD019 {
namespace {

// Any host type other than rigid and complex becomes plain.
int KYMType(QOR::FeatureType type) {
  return type == QOR::FeatureTypeRigid     ? KYM::FeatureType::Rigid
         : type == QOR::FeatureTypeComplex ? KYM::FeatureType::Complex
                                           : KYM::FeatureType::Plain;
}

// Files know no plain features: with unders it is a complex one.
QOR::FeatureType TypeForFile(const MakeFeatureSettings& settings) {
  // Only the canonical unders count for a plain feature: with 0 of them it is written as rigid,
  // with 2 as complex, however many entries the list of unders has.
  const bool isRigid = settings.type == KYM::FeatureType::Rigid ||
                       (settings.type != KYM::FeatureType::Complex && settings.canonicalUnders <= 0);
  return isRigid ? QOR::FeatureTypeRigid : QOR::FeatureTypeComplex;
}

// Entities each with a label, of which either list gives the number.
bool DoIOLabelledEntities(SnapshotXMLIO& io, const char* name, std::vector<int>& entities, std::vector<int>& labels) {
  struct Entry {
    int entity = 0, label = 0;
  };
  std::vector<Entry> entries;
  // The entities set the number of entries. Entities 8 and 9 with the single label 3 become the
  // pairs 8, 3 and 9, 0, and surplus labels are dropped.
  for (std::size_t i = 0; i < entities.size(); ++i) entries.push_back({entities[i], i < labels.size() ? labels[i] : 0});
  const bool isDone = io.DoIOList(name, entries, [&io, name](Entry& entry) {
    return io.DoIOEntityOfElement(name, entry.entity, true) && io.DoIO("label", entry.label);
  });
  // Both lists are rebuilt from the same entries, also when reading failed, so they end up equally
  // long.
  if (io.IsReading()) {
    entities.clear();
    labels.clear();
    for (const auto& [entity, label] : entries) {
      entities.push_back(entity);
      labels.push_back(label);
    }
  }
  return isDone;
}

}  // namespace

// The type of a feature without one is guessed as it is when written.
bool MakeFeatureSettings::DoIO(SnapshotXMLIO& io) {
  if (!DoIOLabelledEntities(io, "Under", unders, underLabels)) return false;
  // The count has to come before the type, because a missing type is guessed from it.
  io.DoIO("NumberOfCanonicalUnders", canonicalUnders);
  QOR::FeatureType hostType = TypeForFile(*this);
  bool isMissing = false;
  if (!io.DoIOEnum("FeatureType", hostType, &isMissing)) return false;
  if (io.IsReading()) {
    // Clears the type that the object held before, which would otherwise decide the guess. If the
    // type is missing and 2 canonical unders were read, the feature becomes complex.
    type = KYM::FeatureType::Plain;
    type = KYMType(isMissing ? TypeForFile(*this) : hostType);
  }
  // When writing, this is simply the size of the list. When reading, it takes the stored number,
  // which is checked against the labels that were really read: a count of 3 with only 2 labels
  // makes the whole call fail.
  int labelCount = static_cast<int>(variationalLabels.size());
  const bool isDone =
      io.DoIO("numVariational", labelCount) && io.DoIOList("VariationalLabel", variationalLabels, [&io](int& label) {
        auto variation = QOR::FeatureLabelVariationalTypeRemainVariational;  // there are no others
        return io.DoIOEnum("type", variation) && io.DoIO("label", label);
      });
  // The roles are not stored. Each label gets the same one, as in SetVariationalLabels, which
  // keeps the two lists equally long.
  if (io.IsReading()) variationalRoles.assign(variationalLabels.size(), KYM::Role::RemainsVariational);
  return isDone && labelCount == static_cast<int>(variationalLabels.size());
}

// The first field that differs decides, so the sequence of these tests is part of the ordering and
// moving one changes how settings sort.
int MakeFeatureSettings::Compare(const MakeFeatureSettings& other, int) const {
  if (type != other.type) return CompareNumbers(type, other.type);
  if (const int difference = CompareIntArray(underLabels, other.underLabels, true)) return difference;
  if (canonicalUnders != other.canonicalUnders) return canonicalUnders - other.canonicalUnders;
  if (const int difference = CompareEntityTagArrays(unders, other.unders, true)) return difference;
  if (const int difference = CompareIntArray(variationalLabels, other.variationalLabels, true)) return difference;
  return CompareIntArray(variationalRoles, other.variationalRoles, true);
}

void MakeFeatureOptions::SetType(QOR::FeatureType type) { EditSettings().type = KYMType(type); }

void MakeFeatureOptions::SetUnders(const std::vector<int>& unders, const std::vector<int>& labels,
                                   int canonicalUnders) {
  MakeFeatureSettings& settings = EditSettings();
  settings.unders = unders;
  settings.underLabels = labels;
  settings.canonicalUnders = canonicalUnders;
}

void MakeFeatureOptions::SetVariationalLabels(const std::vector<int>& labels) {
  MakeFeatureSettings& settings = EditSettings();
  settings.variationalLabels = labels;
  // The roles must be replaced along with the labels: 3 labels give 3 roles. Compare looks at both
  // lists, so old roles would make equal labels differ.
  settings.variationalRoles.assign(labels.size(), KYM::Role::RemainsVariational);
}

bool FeatureSetUndersSettings::DoIO(SnapshotXMLIO& io) {
  // The first part that fails ends the call, and the parts after it are neither read nor written.
  return io.DoIOEntityElements("deleteUnders", deletedUnders) &&
         io.DoIOList("deleteLabels", deletedLabels, [&io](int& label) { return io.DoIO("deleteLabels", label); }) &&
         DoIOLabelledEntities(io, "newUnders", newUnders, newLabels);
}

int FeatureSetUndersSettings::Compare(const FeatureSetUndersSettings& other, int) const {
  if (const int difference = CompareEntityTagArrays(deletedUnders, other.deletedUnders, true)) return difference;
  if (const int difference = CompareIntArray(deletedLabels, other.deletedLabels, true)) return difference;
  if (const int difference = CompareEntityTagArrays(newUnders, other.newUnders, true)) return difference;
  return CompareIntArray(newLabels, other.newLabels, true);
}

void FeatureSetUndersOptions::SetDeleteUnders(const std::vector<int>& unders) {
  ChangeSettings().deletedUnders = unders;
  // Unders are entities of the model, so the interaction is told of them. Labels are plain
  // numbers, and their setter only stores them.
  BaseOf(GetInteraction())->EntitiesSeen(unders);
}

void FeatureSetUndersOptions::SetNewUnders(const std::vector<int>& unders, const std::vector<int>& labels) {
  FeatureSetUndersSettings& settings = ChangeSettings();
  settings.newUnders = unders;
  settings.newLabels = labels;
  BaseOf(GetInteraction())->EntitiesSeen(unders);
}

template <QOR::ObjectType type>
bool FeatureEdgesSettings<type>::DoIO(SnapshotXMLIO& io) {
  // The element name depends on the kind of options, so a list written for removal is not found
  // under the name used for restoring.
  return io.DoIOEntityElements(isForRemoval ? "BoundaryEdges" : "NonBoundaryEdges", edges);
}

template <QOR::ObjectType type>
int FeatureEdgesSettings<type>::Compare(const FeatureEdgesSettings& other, int) const {
  return CompareEntityTagArrays(edges, other.edges, true);
}

// The member templates are defined only in this source file, so each type in use has to be
// instantiated here, after the definitions. A further object type would need its own line, or
// linking fails.
template struct FeatureEdgesSettings<QOR::ObjectTypeFeatureRemoveTopolsOptions>;
template struct FeatureEdgesSettings<QOR::ObjectTypeFeatureRestoreTopolsOptions>;

void FeatureRemoveTopolsOptions::SetBoundaryEdges(const std::vector<int>& edges) {
  // Replaces the edges of an earlier call and does not add to them.
  ChangeSettings().edges = edges;
  BaseOf(GetInteraction())->EntitiesSeen(edges);
}

void FeatureRestoreTopolsOptions::SetNonBoundaryEdges(const std::vector<int>& edges) {
  ChangeSettings().edges = edges;
  BaseOf(GetInteraction())->EntitiesSeen(edges);
}

}  // namespace VOVERAD019
