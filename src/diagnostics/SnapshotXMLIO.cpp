/*
 * Keeps a snapshot as a tree of XML elements and moves a cursor, current_, through it, so that the
 * same calls either build the tree or walk it. isReading_ decides which: Clear starts a tree to
 * write, Load and LoadNodeFromString switch to reading. BeginElement moves the cursor down and
 * EndElement back up, so a successful begin needs its end. While reading, levels_ holds a map for
 * each open element with the place where the next search for a name goes on. Line breaks and
 * indentation are texts that stand in the tree among the children.
 */
#include "diagnostics/SnapshotXMLIO.h"

#include <cstdio>
#include <fstream>
#include <initializer_list>

#include "adaptors/kernel/BXUtils.h"
#include "adaptors/kernel/KernelRecords.h"
#include "adaptors/toolkit/ToolkitSession.h"
#include "diagnostics/DomDocument.h"
#include "host/StaticData.h"
#include "os/System.h"
#include "solver/dimsys/BehaviourVersion.h"

namespace VOVERAD019 {

bool SnapshotXMLIO::checksFileNameCase_ = true;

SnapshotXMLIO::SnapshotXMLIO(const std::string& rootName, bool skipsIdCheck, bool writesVersionInfo)
    : XMLIOBase("QORXML"), skipsIdCheck_(skipsIdCheck), rootName_(rootName) {
  Clear();
  // The version elements go below current_ and are written, not read, because Clear has just set
  // the cursor and the direction.
  if (writesVersionInfo) DoVersionInfo();
}

SnapshotXMLIO::~SnapshotXMLIO() = default;

// Documents.

void SnapshotXMLIO::Clear() {
  root_ = current_ = DomElement::CreateTop(rootName_);
  levels_.assign(1, {});
  root_.AddText("\n");
  isReading_ = false;
  PrepareForLoadOrSave();
}

// Drops what belongs to a single run. SaveToFile comes here too, so errors and body ids have to be
// fetched before saving.
void SnapshotXMLIO::PrepareForLoadOrSave() {
  seenIds_.clear();
  errors_.clear();
  bodyIdContexts_.clear();
}

namespace {

// All line breaks are texts of our own.
void SetOptions(DomEncoding encoding) { DomSetOptions(encoding, true, false); }

// What does not tell its encoding, such as wide text, becomes UTF-8 whatever file was read before.
void SetOptionsForFile(const std::string& path) {
  std::ifstream file(path, std::ios::binary);
  if (!file) return;
  char head[200];
  file.read(head, sizeof head);
  const DomEncoding guess = DomGuessEncoding({head, size_t(file.gcount())}, true);
  SetOptions(guess == DomEncoding::Unknown ? DomEncoding::Utf8 : guess);
}

// Compares the end of the path: a name on disk of Part.xml refuses dir/part.xml and accepts
// dir/Part.xml. An empty name passes, and Load then finds out whether the file opens.
bool HasLetterCaseOnDisk(const std::string& path) {
  const std::string name = FileNameOnDisk(path);
  return name.empty() || path.ends_with(name);
}

void ReportParseError(DomErrorCode code, const char* text) {
  std::fprintf(stderr, "\n**** Error [%d] occurred parsing XML string '%s'\n", int(code), text ? text : "(null)");
}

}  // namespace

bool SnapshotXMLIO::Load(const std::string& path, const char* rootTag) {
  PrepareForLoadOrSave();
  isReading_ = true;
  levels_.assign(1, {});
  if (checksFileNameCase_ && !HasLetterCaseOnDisk(path)) {
    std::printf("Failed to match case on filename\n");
    return false;
  }

  // Eleven tries with ten pauses between them make up to 100 seconds of waiting. Without the
  // host's setting the first failure is final.
  constexpr int kAttempts = 11, kSecondsBetween = 10;
  DomParseResult result;
  for (int attempt = 1;; ++attempt) {
    // Done anew for each try, since the file may have appeared meanwhile and its encoding has to
    // be set before it is parsed.
    if (IsRegularFile(path)) SetOptionsForFile(path);
    root_ = current_ = DomParseFile(path, rootTag ? rootTag : rootName_, &result);
    if (result.code != DomErrorCode::CannotOpenFile) break;
    if (attempt == kAttempts || !QOR::StaticData::GetTryOpeningFileMultipleTimes()) {
      std::fprintf(stderr, "\n**** File not found: %s\n ", path.c_str());
      SetError(0, SnapshotXMLErrorCode::UnreadableFile);
      return false;
    }
    std::fprintf(stderr, "\n**** File not found: %s: Tried %d times \n", path.c_str(), attempt);
    SleepSeconds(kSecondsBetween);
  }
  if (result.code == DomErrorCode::None) return true;
  if (result.code == DomErrorCode::RootNotFound) {
    SetError(0, SnapshotXMLErrorCode::MissingRoot);
    return false;
  }
  ReportParseError(result.code, path.c_str());
  SetError(0, SnapshotXMLErrorCode::UnreadableFile);
  return false;
}

// Puts the parsed element below the present one and leaves the cursor where it was, so
// BeginElement is still needed to enter it. The object counts as reading from here on, also after
// a failure.
bool SnapshotXMLIO::LoadNodeFromString(const char* text, const std::string& rootTag) {
  SetOptions(DomEncoding::Utf8);
  isReading_ = true;
  DomParseResult result;
  const DomElement node = DomParseString(text, rootTag, &result);
  if (result.code == DomErrorCode::None) {
    // Content keeps its order, so the indentation goes in before the child. AddEndLayout comes
    // after the attaching because it asks the node for its parent.
    AddIndentation(current_, current_);
    current_.AttachChild(node);
    AddEndLayout(node, true, true);
    return true;
  }
  if (result.code == DomErrorCode::RootNotFound) {
    SetError(0, SnapshotXMLErrorCode::MissingRoot);
    return false;
  }
  ReportParseError(result.code, text);
  SetError(0, SnapshotXMLErrorCode::UnreadableText);
  return false;
}

bool SnapshotXMLIO::SaveToFile(const std::string& path, bool append) {
  PrepareForLoadOrSave();
  if (path.empty()) return false;
  SetOptions(DomEncoding::Utf8);
  AddNewline();
  return DomWriteFile(root_, path, "utf-8", false, append) == DomErrorCode::None;
}

void SnapshotXMLIO::GetCurrentElementText(std::string& text) const { text = DomToString(current_, false); }

void SnapshotXMLIO::DoVersionInfo() {
  // Reading, the values go into temporaries: nothing depends on them.
  using Texts = std::initializer_list<std::pair<const char*, std::string>>;
  // The entries of an initializer list are const, while DoIO needs a variable that it can fill,
  // hence the copy of each pair.
  const auto doTexts = [this](const Texts& texts) {
    for (auto [name, text] : texts) DoIO(name, text);
  };
  const auto doVersion = [this](KernelVersion version) {
    DoIO("major", version.major);
    DoIO("minor", version.minor);
    DoIO("build", version.build);
  };

  if (const SnapshotXMLElementScope info(*this, "Info"); info) {
    doTexts({{"dateTime", GetDateTimeString()},
             {"os", GetOperatingSystemString()},
             {"user", GetUserNameString()},
             {"node", GetComputerNameString()},
             {"appName", GetExecutableName()}});
  }
  int processors = 0, speed = 0;
  std::string name, identifier, vendor;
  if (GetProcessorDescription(processors, speed, name, identifier, vendor)) {
    if (const SnapshotXMLElementScope processor(*this, "CPUInfo"); processor) {
      DoIO("count", processors);
      DoIO("speedMHz", speed);
      doTexts({{"name", name}, {"identifier", identifier}, {"vendor", vendor}});
    }
  }
  AddNewline();

  if (const SnapshotXMLElementScope version(*this, "QORVersion"); version) {
    doVersion({19, 2, 14});
    doTexts({{"date", "2/19/2020 4:24:19 PM"}, {"buildType", GetBuildType()}, {"platform", GetPlatformName()}});
  }
  AddNewline();
  KernelVersion solver;
  GetQS3XLibraryVersion(solver.major, solver.minor, solver.build);
  // These elements share one name and differ in their name attribute. A reader gets them in the
  // order of the document, one for each pass of the loop.
  const std::pair<const char*, KernelVersion> components[] = {
      {"Brenta", BXUtils().SessionGetKernelVersion()}, {"KYM", GetToolkitVersion()}, {"QS3X", solver}};
  for (const auto& [component, version] : components) {
    const SnapshotXMLElementScope element(*this, "ComponentVersion");
    if (!element) continue;
    doTexts({{"name", component}});
    doVersion(version);
  }
  AddNewline();
  AddNewline();

  std::string product, productVersion;
  if (GetFileVersionString(product, productVersion)) {
    if (const SnapshotXMLElementScope module(*this, "ModuleInfo"); module) {
      doTexts({{"productName", product}, {"version", productVersion}});
    }
    AddNewline();
  }

  if (const SnapshotXMLElementScope options(*this, "QOROptions"); options) {
    bool allowsMultipleInteractions = QOR::StaticData::GetAllowMultipleInteractions();
    bool checksArguments = QOR::StaticData::GetCheckArgumentsDefault();
    DoIO("allowMultipleInteractions", allowsMultipleInteractions);
    DoIO("checkArguments", checksArguments, true);
  }
  AddNewline();
}

// The present element.

// A line break, and two spaces for each element around the given one.
void SnapshotXMLIO::AddIndentation(DomElement element, const DomElement& below) const {
  std::string text = "\n";
  for (DomElement outer = below.GetParent(); !outer.IsEmpty(); outer = outer.GetParent()) text += "  ";
  element.AddText(text);
}

void SnapshotXMLIO::AddEndLayout(DomElement element, bool indentsEnd, bool addsBlankLine) const {
  const bool hasChildren = element.ChildCount() > 0;
  DomElement parent = element.GetParent();
  // BeginElement indented the start tag by the parent's depth, so the parent is given here to line
  // up the end tag. An element with neither children nor text stays on one line.
  if (indentsEnd && (hasChildren || element.TextCount() > 0)) AddIndentation(element, parent);
  if (addsBlankLine && hasChildren) parent.AddText("\n");
}

// Without an index the search goes on from the place kept for the name. With one it starts at the
// front: index 2 passes over two elements and gives the third. A failed search leaves the kept
// place as it was.
DomElement SnapshotXMLIO::FindElement(const std::string& name, int index) {
  int& next = levels_.back()[name];
  int position = index < 0 ? next : 0;
  for (; index > 0; --index) current_.GetChild(name, &position);
  const DomElement element = current_.GetChild(name, &position);
  if (!element.IsEmpty()) next = position;
  return element;
}

// Writing, each call adds a new element and the index has no effect. Reading, false means that
// neither the cursor nor levels_ has moved, so EndElement must not follow.
bool SnapshotXMLIO::BeginElement(const std::string& name, int index) {
  if (current_.IsEmpty()) return false;
  if (!isReading_) {
    AddIndentation(current_, current_);
    current_ = current_.AddChild(name);
    return true;
  }
  const DomElement element = FindElement(name, index);
  if (element.IsEmpty()) return false;
  current_ = element;
  levels_.emplace_back();
  return true;
}

void SnapshotXMLIO::EndElement(bool indentsEnd, bool addsBlankLine) {
  try {
    if (!isReading_) AddEndLayout(current_, indentsEnd, addsBlankLine);
  } catch (const std::bad_alloc&) {  // scopes end here: the text is whole without a line break
  }
  current_ = current_.GetParent();
  // LoadNodeFromString can switch to reading while written elements are open, for which no map was
  // added. The first map has to stay, as FindElement uses the last one.
  if (isReading_ && levels_.size() > 1) levels_.pop_back();
}

int SnapshotXMLIO::GetChildElementCount(const std::string& name) const { return current_.ChildCountByName(name); }

// Walks back from the kept place to the nearest element of the name. With a text at 0, the element
// at 1 and a kept place of 2 it stops at 1, and the next BeginElement finds that element again.
// False for a name not yet looked for here.
bool SnapshotXMLIO::Rewind(const std::string& name) {
  const auto next = levels_.back().find(name);
  if (!isReading_ || next == levels_.back().end()) return false;
  const std::vector<DomElement::Content>& content = current_.GetContent();
  int& position = next->second;
  const auto isFound = [&] {  // texts and other elements stand between two of them
    const DomElement* const element = std::get_if<DomElement>(&content[position]);
    return element && element->IsNamed(name);
  };
  while (position > 0) {
    --position;
    if (isFound()) break;
  }
  return true;
}

bool SnapshotXMLIO::DeleteElement(const std::string& name, int index) {
  // Writing doesn't keep the places up to date, so the search starts from the front.
  if (!isReading_) levels_.back().clear();
  DomElement element = FindElement(name, index);
  if (element.IsEmpty()) return false;
  element.Release();
  // What stood behind it has moved up.
  const int removed = levels_.back()[name];
  // The comparison counts as 0 or 1. If the place behind the deleted element was 3, then 5 becomes
  // 4, 3 becomes 2, and 2 stays.
  for (auto& [each, next] : levels_.back()) next -= next >= removed;
  return true;
}

bool SnapshotXMLIO::DeleteChildNodes() {
  current_.DeleteChildren();
  while (current_.AttributeCount() > 0) current_.DeleteAttribute(0);
  while (current_.TextCount() > 0) current_.DeleteText(0);
  // The places pointed into content that is gone.
  levels_.back().clear();
  return true;
}

void SnapshotXMLIO::AddNewline() {
  if (!isReading_) current_.AddText("\n");
}

void SnapshotXMLIO::AddText(const std::string& text) { current_.AddText(text); }

}  // namespace VOVERAD019
