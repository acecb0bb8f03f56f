#pragma once

#include <memory>

#include "interaction/base/SerializableObject.h"

namespace VOVERAD019 {

// What all options objects have in common, whatever their settings.
class OptionsObjectBase : public SerializableObject {
 public:
  ~OptionsObjectBase() override;

  bool DoIO(SnapshotXMLIO& io) override;

 protected:
  using SerializableObject::SerializableObject;

  // False, and the object ended, when it cannot be read.
  bool Read(SnapshotXMLIO& io);
  // From now on the interaction calls AfterSolverOperation.
  void FollowUpdates();
  virtual const char* GetElementName() const = 0;
  virtual bool DoIOSettings(SnapshotXMLIO& io) = 0;
};

// An object by which the host hands over the settings of one kind of call. They are a plain record, which undo copies
// whole. The record knows the object's type and element, and reads, writes and compares itself.
template <class Options, class Settings>
class OptionsObject : public OptionsObjectBase {
 public:
  ~OptionsObject() override = default;

  // Null when the kernel has no tag for it: a host could neither use nor end it.
  static Options* Create(Interaction* interaction) {
    std::unique_ptr<Options> options(new Options(interaction));
    if (!options->GetTag()) return nullptr;
    options->NotifyCreated();
    return options.release();
  }
  static Options* CreateFromXML(Interaction* interaction, SnapshotXMLIO& io) {
    auto* const options = new Options(interaction);
    return options->Read(io) ? options : nullptr;
  }

  RollableReference Clone() const override { return FillCopy(new Options(nullptr)); }
  void CopyStateTo(RollableEntity& target) const override {
    SerializableObject::CopyStateTo(target);
    if (auto* const copy = dynamic_cast<OptionsObject*>(&target)) copy->settings_ = settings_;
  }
  void RestoreStateFrom(const RollableEntity& source) override {
    SerializableObject::RestoreStateFrom(source);
    if (const auto* const copy = dynamic_cast<const OptionsObject*>(&source)) settings_ = copy->settings_;
  }
  int Compare(const TaggedEntity* other, CompareMode mode) override {
    if (const int difference = SerializableObject::Compare(other, mode)) return difference;
    const auto* const same = dynamic_cast<const OptionsObject*>(other);
    return same ? settings_.Compare(same->settings_, mode) : 1;
  }

  const Settings& GetSettings() const { return settings_; }
  // Reports the change.
  Settings& ChangeSettings() {
    NotifyModified();
    return settings_;
  }

 protected:
  explicit OptionsObject(Interaction* interaction) : OptionsObjectBase(interaction, Settings::kType) {}

  Settings& EditSettings() { return settings_; }  // for changes that are not undone

  const char* GetElementName() const override { return Settings::kElement; }
  bool DoIOSettings(SnapshotXMLIO& io) override { return settings_.DoIO(io); }

 private:
  Settings settings_;
};

// Options that forget what an update has removed from the model.
template <class Options, class Settings>
class OptionsObjectOfModel : public OptionsObject<Options, Settings> {
 public:
  ~OptionsObjectOfModel() override = default;

  static Options* Create(Interaction* interaction) {
    return Follow(OptionsObject<Options, Settings>::Create(interaction));
  }
  static Options* CreateFromXML(Interaction* interaction, SnapshotXMLIO& io) {
    return Follow(OptionsObject<Options, Settings>::CreateFromXML(interaction, io));
  }

  void AfterSolverOperation() override = 0;

 protected:
  using OptionsObject<Options, Settings>::OptionsObject;

 private:
  static Options* Follow(Options* options) {
    if (options) options->FollowUpdates();
    return options;
  }
};

// Options that stand for what the toolkit does by itself.
#define QOR_OPTIONS_WITHOUT_SETTINGS(Name)                                  \
  struct Name##Settings {                                                   \
    static constexpr QOR::ObjectType kType = QOR::ObjectType##Name;         \
    static constexpr const char* kElement = #Name;                          \
    bool DoIO(SnapshotXMLIO&) { return true; }                              \
    int Compare(const Name##Settings&, int) const { return 0; }             \
  };                                                                        \
  class Name : public OptionsObject<Name, Name##Settings> {                 \
   public:                                                                  \
    explicit Name(Interaction* interaction) : OptionsObject(interaction) {} \
  };

}  // namespace VOVERAD019
