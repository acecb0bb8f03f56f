#include "api/Debug.h"

#include <cstring>

namespace VOVERAD019::Implementation {
namespace {

constexpr char kUnitName[] = "VOVERAD019";
constexpr int kUnitNameKind = 1;

}  // namespace

int DebugGetInformationString(int, int kind, char* buffer) {
  if (kind != kUnitNameKind) return -1;
  if (buffer) std::memcpy(buffer, kUnitName, sizeof kUnitName);
  return sizeof kUnitName;
}

}  // namespace VOVERAD019::Implementation
