/*
 * Passes label requests on to the toolkit's construction references and keeps references that are
 * no handles out of the search results. Creating, deleting and querying a handle are thin calls on
 * its tag, while the two searches gather candidates and put each through IsHandle before it
 * counts.
 */
#include "interaction/EntityHandle.h"

#include "adaptors/kernel/QORBody.h"
#include "adaptors/toolkit/KYMUtils.h"
#include "host/Result.h"

namespace VOVERAD019 {
namespace {

// Success, and any code other than ResultTypeFailed, leaves the caller's value as it was.
void Report(QOR::ResultType local, QOR::ResultType* result) {
  if (result && local == QOR::ResultTypeFailed) *result = local;
}

// Type 1001 with identifier 1 passes; type 1000 or identifier 0 does not. The identifier is asked
// for only once the type has passed.
bool IsHandle(QOR::Version version, int reference, QOR::ResultType* result) {
  return EntityHandle::IsValidCustomerType(KYMUtils::AskCrefType(version, reference, result)) &&
         EntityHandle::IsValidCustomerIdentifier(KYMUtils::AskCrefIdentifier(version, reference, result));
}

}  // namespace

int EntityHandle::DoMakeEntityHandle(QOR::Version version, int entity, int type, int identifier,
                                     QOR::ResultType* result) {
  return DoMakeEntityHandle(version, std::vector{entity}, type, identifier, result);
}

int EntityHandle::DoMakeEntityHandle(QOR::Version version, const std::vector<int>& entities, int type, int identifier,
                                     QOR::ResultType* result) {
  // An empty list gives 0 without a call to the toolkit, and the result is then not written.
  return entities.empty() ? 0 : KYMUtils::MakeCref(version, entities, type, identifier, result);
}

void EntityHandle::DoDeleteEntityHandle(QOR::Version version, int handle, QOR::ResultType* result) {
  QOR::ResultType local = QOR::ResultTypeSuccess;
  KYMUtils::AskCrefType(version, handle, &local);  // refuses any other tag, whose entity would go as well
  // A nonzero code from the type query skips the deletion. A deletion that answers false becomes
  // ResultTypeFailed, whatever code it set itself.
  if (!local && !KYMUtils::DeleteEntity(version, handle, &local)) local = QOR::ResultTypeFailed;
  Report(local, result);
}

int EntityHandle::DoEntityHandleGetEntities(QOR::Version version, int handle, std::vector<int>& entities,
                                            QOR::ResultType* result) {
  entities = KYMUtils::AskCrefEntities(version, handle, result);
  return static_cast<int>(entities.size());
}

int EntityHandle::DoEntityHandleGetType(QOR::Version version, int handle, QOR::ResultType* result) {
  return KYMUtils::AskCrefType(version, handle, result);
}

int EntityHandle::DoEntityHandleGetIdentifier(QOR::Version version, int handle, QOR::ResultType* result) {
  return KYMUtils::AskCrefIdentifier(version, handle, result);
}

int EntityHandle::DoEntityGetEntityHandles(QOR::Version version, int entity, std::vector<int>* handles,
                                           QOR::ResultType* result) {
  QOR::ResultType local = QOR::ResultTypeSuccess;
  if (handles) handles->clear();
  const std::vector<int> references = KYMUtils::AskEntityCrefs(version, entity, &local);
  int count = 0;
  for (const int reference : references) {
    const bool isHandle = IsHandle(version, reference, &local);
    // The code is looked at before isHandle, since the answer of a failed query decides nothing.
    // The count and the list keep the handles found until then.
    if (local) break;
    if (!isHandle) continue;
    ++count;
    if (handles) handles->push_back(reference);
  }
  if (result) *result = local;
  return count;
}

int EntityHandle::DoBodyGetEntityHandles(QOR::Version version, const QORBody& body, int identifier,
                                         std::vector<int>* handles, QOR::ResultType* result) {
  if (handles) handles->clear();
  const std::vector<int> references = KYMUtils::FindCrefsById(version, body, identifier, result);
  int count = 0;
  for (const int reference : references) {
    // Passing null keeps these queries from writing to the caller's result, which here tells of
    // the search alone.
    if (!IsHandle(version, reference, nullptr)) continue;
    ++count;
    if (handles) handles->push_back(reference);
  }
  return count;
}

}  // namespace VOVERAD019
