#pragma once

#include "host/Enums.h"
#include "kernel/bx.h"

// Kernel calls that behave as they did for an interface version. There is one behaviour so far.
namespace QOR::VersionedBX {

inline int BX_EDGE_delete(Version, int count, const int* edges, const BX_EDGE_delete_o_s* options,
                          BX_TOPOL_track_r_s* track, BX_TOPOL_local_r_s* local) {
  return ::BX_EDGE_delete(count, edges, options, track, local);
}

}  // namespace QOR::VersionedBX
