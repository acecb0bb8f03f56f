/*
 * Wraps dlopen so that a failed load leaves a null handle, which Find and the destructor check.
 */
#include "os/Library.h"

#include <dlfcn.h>

namespace VOVERAD019 {

Library::Library(const std::string& path) : handle_(dlopen(path.c_str(), RTLD_NOW | RTLD_LOCAL)) {
  // Read at once, as a later dl call may replace the text.
  if (!handle_) error_ = dlerror();
}

Library::~Library() {
  if (handle_) dlclose(handle_);
}

void* Library::Find(const char* name) const { return handle_ ? dlsym(handle_, name) : nullptr; }

std::string Library::FileOf(void (*function)()) {
  Dl_info found;
  return dladdr(reinterpret_cast<void*>(function), &found) && found.dli_fname ? found.dli_fname : "";
}

}  // namespace VOVERAD019
