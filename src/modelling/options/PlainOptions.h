#pragma once

#include "host/Enums.h"
#include "interaction/base/OptionsObject.h"

// Options with a switch or two, or none.

namespace VOVERAD019 {

QOR_OPTIONS_WITHOUT_SETTINGS(CopyOptions)
QOR_OPTIONS_WITHOUT_SETTINGS(BodyIsPasteToolOptions)
QOR_OPTIONS_WITHOUT_SETTINGS(RemoveFaceShellPersistentDataOptions)
QOR_OPTIONS_WITHOUT_SETTINGS(RestoreBodyPersistentDataOptions)
QOR_OPTIONS_WITHOUT_SETTINGS(ReorderBlendsOptions)
QOR_OPTIONS_WITHOUT_SETTINGS(ReplaceFacesWithSheetOptions)

struct ExpandConstructionBodiesSettings {
  static constexpr QOR::ObjectType kType = QOR::ObjectTypeBodyExpandConstructionBodiesOptions;
  static constexpr const char* kElement = "BodyExpandConstructionBodiesOptions";

  bool keepDisconnected = false;

  bool DoIO(SnapshotXMLIO& io);
  int Compare(const ExpandConstructionBodiesSettings& other, int mode) const {
    return mode == TaggedEntity::CompareTypeAndId && keepDisconnected != other.keepDisconnected;
  }
};

class BodyExpandConstructionBodiesOptions
    : public OptionsObject<BodyExpandConstructionBodiesOptions, ExpandConstructionBodiesSettings> {
 public:
  explicit BodyExpandConstructionBodiesOptions(Interaction* interaction) : OptionsObject(interaction) {}

  bool GetKeepDisconnected() const { return GetSettings().keepDisconnected; }
  void SetKeepDisconnected(bool keep) {
    if (keep != GetKeepDisconnected()) ChangeSettings().keepDisconnected = keep;
  }
};

struct DeleteProfileEdgesSettings {
  static constexpr QOR::ObjectType kType = QOR::ObjectTypeDeleteProfileEdgesOptions;
  static constexpr const char* kElement = "DeleteProfileEdgesOptions";

  QOR::DeleteProfileEdgesOptionsHealAction healAction = QOR::DeleteProfileEdgesOptionsHealActionAuto;
  bool includeDependentBlends = true;

  bool DoIO(SnapshotXMLIO& io);
  int Compare(const DeleteProfileEdgesSettings& other, int mode) const;
};

// How edges of a profile are deleted.
class DeleteProfileEdgesOptions : public OptionsObject<DeleteProfileEdgesOptions, DeleteProfileEdgesSettings> {
 public:
  explicit DeleteProfileEdgesOptions(Interaction* interaction) : OptionsObject(interaction) {}

  void SetHealAction(QOR::DeleteProfileEdgesOptionsHealAction action) {
    if (action != GetSettings().healAction) ChangeSettings().healAction = action;
  }
  void SetIncludeDependentBlends(bool include) {
    if (include != GetSettings().includeDependentBlends) ChangeSettings().includeDependentBlends = include;
  }
};

struct PasteSettings {
  static constexpr QOR::ObjectType kType = QOR::ObjectTypePasteOptions;
  static constexpr const char* kElement = "PasteOptions";

  QOR::PasteType type = QOR::PasteTypeDefault;
  bool reblend = true;

  bool DoIO(SnapshotXMLIO& io);
  int Compare(const PasteSettings& other, int mode) const;
};

// How one body is pasted into another.
class PasteOptions : public OptionsObject<PasteOptions, PasteSettings> {
 public:
  explicit PasteOptions(Interaction* interaction) : OptionsObject(interaction) {}
};

}  // namespace VOVERAD019
