#include "api/Shell.h"

#include "api/OptionsObjects.h"
#include "modelling/options/PlainOptions.h"

namespace VOVERAD019::Implementation {

int CreateRemoveFaceShellPersistentDataOptions(EntryHandle& handle, ResultType& result) {
  return CreateOptions<RemoveFaceShellPersistentDataOptions>(handle, result);
}

}  // namespace VOVERAD019::Implementation
