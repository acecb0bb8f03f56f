#pragma once

#include <vector>

#include "host/Names.h"

namespace VOVERAD019 {

class QORBody;

// Labels of the host on model entities: a type and an identifier that travel with them. The toolkit keeps them, as
// construction references; those that the system makes for itself have lower types and are no handles.
class EntityHandle {
 public:
  static bool IsValidCustomerType(int type) { return type >= 1001; }
  static bool IsValidCustomerIdentifier(int identifier) { return identifier >= 1; }

  static int DoMakeEntityHandle(QOR::Version version, int entity, int type, int identifier, QOR::ResultType* result);
  static int DoMakeEntityHandle(QOR::Version version, const std::vector<int>& entities, int type, int identifier,
                                QOR::ResultType* result);
  static void DoDeleteEntityHandle(QOR::Version version, int handle, QOR::ResultType* result);

  static int DoEntityHandleGetEntities(QOR::Version version, int handle, std::vector<int>& entities,
                                       QOR::ResultType* result);
  static int DoEntityHandleGetType(QOR::Version version, int handle, QOR::ResultType* result);
  static int DoEntityHandleGetIdentifier(QOR::Version version, int handle, QOR::ResultType* result);
  // Both answer the count; the list may be left out.
  static int DoEntityGetEntityHandles(QOR::Version version, int entity, std::vector<int>* handles,
                                      QOR::ResultType* result);
  static int DoBodyGetEntityHandles(QOR::Version version, const QORBody& body, int identifier,
                                    std::vector<int>* handles, QOR::ResultType* result);
};

}  // namespace VOVERAD019
