#pragma once

#include <string>
#include <string_view>

namespace VOVERAD019 {

enum class FileOutcome { Written, NotOpened, NotWritten };

// Writes a file anew. One that stood there is lost only to a whole one, also when the disk is full or the machine stops
// meanwhile; its owner, rights and names stay. Where only the file itself has them, the whole text may be left beside
// it by a machine that has stopped. Goes to where links lead, and takes a device or a pipe as it is.
FileOutcome ReplaceFile(const std::string& path, std::string_view bytes);

}  // namespace VOVERAD019
