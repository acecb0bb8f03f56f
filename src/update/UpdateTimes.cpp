#include "update/UpdateManager.h"

namespace VOVERAD019 {
namespace {

double libraryTime = 0;  // seconds in the constraint library

}  // namespace

double UpdateManager::GetQ3Time() { return libraryTime; }

double UpdateManager::IncrementQ3Time(double seconds) { return libraryTime += seconds; }

}  // namespace VOVERAD019
