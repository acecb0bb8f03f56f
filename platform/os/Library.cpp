#include "os/Library.h"

#include <dlfcn.h>

namespace VOVERAD019 {

Library::Library(const std::string& path) : handle_(dlopen(path.c_str(), RTLD_NOW | RTLD_LOCAL)) {
  if (!handle_) error_ = dlerror();
}

Library::~Library() {
  if (handle_) dlclose(handle_);
}

void* Library::Find(const char* name) const { return handle_ ? dlsym(handle_, name) : nullptr; }

}  // namespace VOVERAD019
