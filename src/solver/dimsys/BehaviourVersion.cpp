/*
 * Turns an interaction's interface version into the library's behaviour number by a table, which
 * an environment variable can overrule when that version is the current one.
 */
#include "solver/dimsys/BehaviourVersion.h"

#include <cstdlib>

#include "os/System.h"

namespace VOVERAD019 {
namespace {

constexpr int kNoOverride = -1;

int ReadOverride() {
  const char* text = GetEnv("QOR_DEBUG_QS3X_VERSION");
  return text && *text ? std::atoi(text) : kNoOverride;
}

}  // namespace

int GetQS3XVersion(QOR::Version interactionVersion, QOR::Version currentVersion) {
  if (interactionVersion == currentVersion) {
    // Read once, at the first such call; later changes to the environment have no effect.
    static const int override = ReadOverride();
    if (override != kNoOverride) return override;
  }
  constexpr struct {
    int firstInterface;
    int behaviour;
  } table[] = {
      {1700, 530002}, {1500, 510301}, {1400, 500201}, {1300, 490401}, {1200, 490101}, {1100, 470201}, {1000, 460201},
      {809, 440604},  {807, 440603},  {804, 440602},  {800, 440601},  {700, 430401},  {608, 430103},  {603, 430102},
      {600, 430101},  {501, 411002},  {500, 411001},  {403, 410103},  {400, 410101},  {302, 401002},  {301, 401001},
      {300, 400301},  {203, 380603},  {202, 380602},  {2, 38003},     {1, 38001},
  };
  // Rows must stay in descending order, since the first that is not above the version wins: 1450
  // passes 1700 and 1500 and takes 500201 from 1400.
  for (const auto& row : table)
    if (interactionVersion >= row.firstInterface) return row.behaviour;
  return 0;
}

void GetQS3XLibraryVersion(int& major, int& minor, int& patch) {
  major = 16;
  minor = 0;
  patch = 0;
}

}  // namespace VOVERAD019
