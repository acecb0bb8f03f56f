#include "host/StaticData.h"

#include <atomic>
#include <mutex>

#include "host/Array.h"

namespace QOR {
namespace {

std::atomic<bool> abortWanted = false;
int abortPosition = 0;
std::vector<int>* reachedPositions = nullptr;

std::recursive_mutex heavyweightMutex;
std::recursive_mutex abortMutex;

std::string comparisonError;

}  // namespace

StaticData::Settings StaticData::settings_;

void StaticData::Reset() {
  settings_ = {};
  abortWanted = false;
  abortPosition = 0;
  reachedPositions = nullptr;
  comparisonError.clear();
}

void StaticData::GetAlternateEntities(int entity, int kernelClass, std::vector<int>& alternates) {
  alternates.clear();
  if (!settings_.getAlternateEntities) return;

  Array<Array<int>> found;
  settings_.getAlternateEntities({entity}, kernelClass, found);
  if (found.GetSize() > 0) alternates.assign(found[0].begin(), found[0].end());
}

int StaticData::GetRigidFeatureTagOnOriginalBody(int identifier, FeatureMultipleBodyParameters* parameters) {
  const auto ask = settings_.getRigidFeatureOnOriginalBody;
  return ask ? ask(identifier, parameters) : 0;
}

int StaticData::UseNextBodyId() {
  static int last = 0;
  return ++last;
}

void StaticData::SetCodePositionReached(int position) {
  if (reachedPositions) reachedPositions->push_back(position);
  if (position == abortPosition) RequestAbort();
}

void StaticData::SetAbortableCodePositionReached(int position, bool& abort) {
  SetCodePositionReached(position);
  if (abortWanted) abort = true;
}

void StaticData::RequestAbort() { abortWanted = true; }

void StaticData::ClearAbort() { abortWanted = false; }

void StaticData::AbortAt(int position) { abortPosition = position; }

void StaticData::RecordPositions(std::vector<int>* positions) { reachedPositions = positions; }

bool StaticData::TryLockHeavyweightMutex() { return heavyweightMutex.try_lock(); }

void StaticData::UnlockHeavyweightMutex() { heavyweightMutex.unlock(); }

void StaticData::LockAbortMutex() { abortMutex.lock(); }

void StaticData::UnlockAbortMutex() { abortMutex.unlock(); }

void StaticData::ReportInfoTrueInTest(int infoType, const std::vector<std::string>& texts) {
  if (const auto handler = GetTestDataCallbackHandler()) handler->ReportInfoTrue(infoType, texts);
}

void StaticData::ReportOperationCalledInTest(const char* name) {
  if (const auto handler = GetTestDataCallbackHandler()) handler->ReportOperationCalled(name);
}

void StaticData::ReportOperationConfiguredInTest(OperationType type) {
  if (const auto handler = GetTestDataCallbackHandler()) handler->ReportOperationConfigured(type);
}

void StaticData::ReportConfigureFoundDataInTest(int foundDataType, bool foundByGeometricFind) {
  if (const auto handler = GetTestDataCallbackHandler()) {
    handler->ReportConfigureFoundData(foundDataType, foundByGeometricFind);
  }
}

void StaticData::ResetComparisonError() { comparisonError.clear(); }

void StaticData::AddToComparisonError(const char* line) { comparisonError += line; }

const char* StaticData::GetComparisonError() { return comparisonError.c_str(); }

}  // namespace QOR
