#pragma once

#include "adaptors/toolkit/ToolkitRecords.h"
#include "host/Enums.h"
#include "interaction/base/OptionsObject.h"

// How the host wants features of the toolkit to be made and changed.

namespace VOVERAD019 {

struct MakeFeatureSettings : FeatureDefinition {  // what is said beside its topologies
  static constexpr QOR::ObjectType kType = QOR::ObjectTypeMakeFeatureOptions;
  static constexpr const char* kElement = "MakeFeatureOptions";

  bool DoIO(SnapshotXMLIO& io);
  int Compare(const MakeFeatureSettings& other, int mode) const;
};

// Its changes are not undone.
class MakeFeatureOptions : public OptionsObject<MakeFeatureOptions, MakeFeatureSettings> {
 public:
  explicit MakeFeatureOptions(Interaction* interaction) : OptionsObject(interaction) {}

  void SetType(QOR::FeatureType type);
  // Each under has its label.
  void SetUnders(const std::vector<int>& unders, const std::vector<int>& labels, int canonicalUnders);
  void SetVariationalLabels(const std::vector<int>& labels);  // topologies with these stay variational
};

struct FeatureSetUndersSettings : FeatureUndersEdit {
  static constexpr QOR::ObjectType kType = QOR::ObjectTypeFeatureSetUndersOptions;
  static constexpr const char* kElement = "FeatureSetUndersOptions";

  bool DoIO(SnapshotXMLIO& io);
  int Compare(const FeatureSetUndersSettings& other, int mode) const;
};

class FeatureSetUndersOptions : public OptionsObject<FeatureSetUndersOptions, FeatureSetUndersSettings> {
 public:
  explicit FeatureSetUndersOptions(Interaction* interaction) : OptionsObject(interaction) {}

  // The bodies of unders are known to the interaction from now on.
  void SetDeleteLabels(const std::vector<int>& labels) { ChangeSettings().deletedLabels = labels; }
  void SetDeleteUnders(const std::vector<int>& unders);
  void SetNewUnders(const std::vector<int>& unders, const std::vector<int>& labels);
};

// Some edges of the topologies that are taken out of a feature, or put back.
template <QOR::ObjectType type>
struct FeatureEdgesSettings {
  static constexpr bool isForRemoval = type == QOR::ObjectTypeFeatureRemoveTopolsOptions;
  static constexpr QOR::ObjectType kType = type;
  static constexpr const char* kElement = isForRemoval ? "FeatureRemoveTopolsOptions" : "FeatureRestoreTopolsOptions";

  std::vector<int> edges;

  bool DoIO(SnapshotXMLIO& io);
  int Compare(const FeatureEdgesSettings& other, int mode) const;
};

using FeatureRemoveTopolsSettings = FeatureEdgesSettings<QOR::ObjectTypeFeatureRemoveTopolsOptions>;
using FeatureRestoreTopolsSettings = FeatureEdgesSettings<QOR::ObjectTypeFeatureRestoreTopolsOptions>;

class FeatureRemoveTopolsOptions : public OptionsObject<FeatureRemoveTopolsOptions, FeatureRemoveTopolsSettings> {
 public:
  explicit FeatureRemoveTopolsOptions(Interaction* interaction) : OptionsObject(interaction) {}

  void SetBoundaryEdges(const std::vector<int>& edges);  // around the part of a face that is meant
};

class FeatureRestoreTopolsOptions : public OptionsObject<FeatureRestoreTopolsOptions, FeatureRestoreTopolsSettings> {
 public:
  explicit FeatureRestoreTopolsOptions(Interaction* interaction) : OptionsObject(interaction) {}

  void SetNonBoundaryEdges(const std::vector<int>& edges);
};

}  // namespace VOVERAD019
