#include "api/Entries.h"
#include "api/OptionsObjects.h"
#include "interaction/Interaction.h"
#include "sheetmetal/PlateOptions.h"

namespace VOVERAD019::Implementation {

int CreatePlateOptions(EntryHandle& handle, ResultType& result) { return CreateOptions<PlateOptions>(handle, result); }

int BodyGetPlatesById(EntryHandle& handle, int body, int identifier, Array<int>* plates, ResultType& result) {
  const EntryScope entry(handle, result);
  entry.See(body);
  if (!entry) return 0;
  const std::vector<int> found =
      QORBody::FromTag(body).FindPlatesById(entry->GetInterfaceVersion(), identifier, &result);
  ToHost(found, plates);
  return static_cast<int>(found.size());
}

}  // namespace VOVERAD019::Implementation
