/*
 * Loads the unit's library, lets it fill a table of entries and hands out handles that call those
 * entries for one interaction. A host fills its table before the manager learns of it, and
 * withdraws it before the library goes. Creating and adopting both leave the interface with the
 * manager; the handle merely points to it.
 */
#include "host/Host.h"

#include <algorithm>
#include <filesystem>

#include "host/slots/Interaction.h"
#include "os/Library.h"

namespace QOR {
namespace {

const std::string kUnitName = "VOVERAD019.so";

void InThisLibrary() {}

std::array<std::filesystem::path, 2> PlacesOfUnit() {
  std::error_code error;
  std::filesystem::path library = VOVERAD019::Library::FileOf(InThisLibrary);
  return {library.replace_filename(kUnitName),
          std::filesystem::read_symlink("/proc/self/exe", error).replace_filename(kUnitName)};
}

}  // namespace

// A program that keeps handles in global objects may end its host first. The unit may be gone by then, too.
InteractionHandle::~InteractionHandle() {
  if (!interface_) return;
  // Removal comes last, because Tag() still reads the interface.
  if (InterfaceManager::HasRecord(record_->words.data())) Call(slot::DestroyInteraction);
  InterfaceManager::Remove(Tag());
}

// Swapped, not released: after a = std::move(b), the former interaction of a lives on in b and
// ends with b.
InteractionHandle& InteractionHandle::operator=(InteractionHandle&& other) noexcept {
  std::swap(record_, other.record_);
  std::swap(interface_, other.interface_);
  std::swap(result_, other.result_);
  return *this;
}

Interface& InteractionHandle::NoInterface() {
  // One object serves all handles without an interaction, so a tracking flag set through one of
  // them holds for the others too.
  static Interface none(0, kNewestVersion);
  return none;
}

Host::Host(const std::string& unitPath) : unit_(std::make_unique<VOVERAD019::Library>(unitPath)) {
  const auto registerUnit = reinterpret_cast<void (*)(void**)>(unit_->Find("RegisterImplementation"));
  if (unit_->IsOpen() && !registerUnit) throw std::runtime_error(unitPath + " does not register anything");
  if (!registerUnit) {
    const auto [besideLibrary, besideProgram] = PlacesOfUnit();
    const std::string looked =
        "; it is neither " + besideLibrary.string() + ", " + besideProgram.string() + " nor where the system looks";
    throw std::runtime_error(unit_->Error() + (unitPath == kUnitName ? looked : ""));
  }
  registerUnit(record_.words.data());
  InterfaceManager::AddRecord(record_.words.data());
}

Host::~Host() { InterfaceManager::RemoveRecord(record_.words.data()); }

std::array<int, 4> Host::EntryCounts() const {
  // Counts the words that are not null: a table of ten with two null words behind the first four
  // gives 10 - 4 - 2 = 4.
  const auto written = [](const auto& table, int from) {
    return int(table.size()) - from - int(std::count(table.begin() + from, table.end(), nullptr));
  };
  constexpr int firstEntry = 4;  // after the words that lead to the other tables
  return {written(record_.words, firstEntry), written(record_.a, 0), written(record_.b, 0), written(record_.c, 0)};
}

InteractionHandle Host::CreateInteraction(Version version) {
  InteractionHandle handle(record_);
  const int tag = handle.Call(slot::CreateInteraction, version);
  if (tag != 0) handle.interface_ = &InterfaceManager::Add(tag, version);
  return handle;
}

InteractionHandle Host::Adopt(int tag, Version version) {
  InteractionHandle handle(record_);
  // Add would replace the interface under this tag and leave the first handle pointing at a
  // destroyed one.
  if (InterfaceManager::FindInterface(tag)) {
    handle.result_ = ResultTypeNotAllowed;
    return handle;
  }
  handle.interface_ = &InterfaceManager::Add(tag, version);
  // The interface has to be in place by now, since its tag names the interaction.
  handle.Call(slot::InteractionInstallInterface);
  if (handle.result_) {  // there is no such interaction
    // Without this the handle's destructor would try to end the interaction.
    handle.interface_ = nullptr;
    InterfaceManager::Remove(tag);
  }
  return handle;
}

std::string Host::UnitPath() {
  std::error_code error;
  for (const std::filesystem::path& path : PlacesOfUnit()) {
    if (std::filesystem::exists(path, error)) return path.string();
  }
  return kUnitName;
}

}  // namespace QOR
