/*
 * Carries the settings of the kernel session to and from a snapshot, with one code path for both
 * directions: the constructor fills the fields from the running session, and the nested element
 * functions hand them to io, which writes or replaces them. Thread format and software options
 * stand in the file as names and in the fields as tokens, so they are translated on the way.
 * Reading ends by applying the fields to the session.
 */
#include "diagnostics/XMLBrentaSessionInfo.h"

#include <algorithm>

#include "diagnostics/SnapshotXMLIO.h"

namespace VOVERAD019 {
namespace {

using Names = BrentaSessionInfo::Names;

// Empty, and 0, for what is not in the table. The names are told apart by letter case.
std::string NameOf(const Names& names, int token) {
  const auto found = std::ranges::find(names, token, &Names::value_type::first);
  return found == names.end() ? "" : found->second;
}

int TokenOf(const Names& names, const std::string& name) {
  const auto found = std::ranges::find(names, name, &Names::value_type::second);
  return found == names.end() ? 0 : found->first;
}

}  // namespace

XMLBrentaSessionInfo::XMLBrentaSessionInfo() { ReadFromSession(); }
XMLBrentaSessionInfo::~XMLBrentaSessionInfo() = default;

bool XMLBrentaSessionInfo::DoIO(SnapshotXMLIO& io) {
  const SnapshotXMLElementScope element(io, "BrentaSessionInfo");
  if (!element) return false;
  io.DoIO("generalTopology", generalTopology, generalTopology);
  io.DoIO("checkArguments", checkArguments, checkArguments);
  io.DoIO("sweptSpunSurfs", sweptSpunSurfaces, sweptSpunSurfaces);
  io.DoIO("checkSelfInt", checkSelfIntersection, checkSelfIntersection);
  io.DoIO("precision", precision);
  io.DoIO("anglePrecision", anglePrecision);
  DoIOSMP(io);
  DoIOSoftwareOptions(io);
  // Stands after the nested elements, so that the session gets the whole set at once and not field
  // by field.
  if (io.IsReading() && isValid) ApplyToSession();
  return true;
}

bool XMLBrentaSessionInfo::DoIOSMP(SnapshotXMLIO& io) {
  const SnapshotXMLElementScope element(io, "SMP");
  if (!element) return false;
  std::string format = NameOf(ThreadFormatNames(), threadFormat);
  io.DoIO("threads", threads);
  io.DoIO("onSingleProcessor", onSingleProcessor);
  io.DoIO("threadFormat", format);
  // Needed for reading; when writing, it only looks up the name made above.
  threadFormat = TokenOf(ThreadFormatNames(), format);
  return true;
}

bool XMLBrentaSessionInfo::DoIOSoftwareOptions(SnapshotXMLIO& io) {
  const auto doOption = [&io](std::string& name, int& value) {
    io.DoIO("option", name);
    io.DoIO("value", value);
  };
  if (!io.IsReading()) {
    for (auto& [token, value] : softwareOptions) {
      if (value == 0) continue;
      const SnapshotXMLElementScope element(io, "SoftwareOption");
      std::string name = NameOf(SoftwareOptionNames(), token);
      doOption(name, value);
    }
    return true;
  }
  // Takes one element per turn until none is left. EndElement must come before the next turn, or
  // the search would go on inside the element just read.
  while (io.BeginElement("SoftwareOption")) {
    std::string name;
    int value = 0;
    doOption(name, value);
    io.EndElement();
    // A name without a token is passed over. Entries that the file does not name keep their
    // values.
    if (const int token = TokenOf(SoftwareOptionNames(), name)) softwareOptions[token] = value;
  }
  return true;
}

}  // namespace VOVERAD019
