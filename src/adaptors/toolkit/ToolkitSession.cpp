/*
 * Answers two questions about the toolkit in use: which version it reports, and which class token
 * belongs to a name. The version is asked anew at each call, while the table of names is built
 * once and then shared by reference, so callers can hold on to it.
 */
#include "adaptors/toolkit/ToolkitSession.h"

#include "adaptors/kernel/KernelRecords.h"
#include "kernel/bx_tokens.h"
#include "toolkit/kym.h"
#include "toolkit/kym_tokens.h"

namespace VOVERAD019 {

KernelVersion GetToolkitVersion() {
  KernelVersion version;
  KYM_SESSION_ask_version(&version.major, &version.minor, &version.build);
  return version;
}

const QOR::EnumTable& GetBXClassNames() {
// The # operator takes the argument as it is spelt, even where a token is itself a macro, so a
// name in the table cannot drift from the token beside it. Files hold these names, so renaming a
// token also changes what can be read.
#define ROW(name) \
  { name, #name }
  // A local static is initialised once by the rules of the language, so threads that arrive
  // together still see one complete table.
  static const QOR::EnumTable table(
      "", {ROW(BX_CLASS_attrib),     ROW(BX_CLASS_attdef),    ROW(BX_CLASS_group),   ROW(BX_CLASS_transf),
           ROW(BX_CLASS_ki_list),    ROW(BX_CLASS_topol),     ROW(BX_CLASS_part),    ROW(BX_CLASS_assembly),
           ROW(BX_CLASS_body),       ROW(BX_CLASS_instance),  ROW(BX_CLASS_region),  ROW(BX_CLASS_shell),
           ROW(BX_CLASS_face),       ROW(BX_CLASS_loop),      ROW(BX_CLASS_edge),    ROW(BX_CLASS_fin),
           ROW(BX_CLASS_vertex),     ROW(BX_CLASS_geom),      ROW(BX_CLASS_surf),    ROW(BX_CLASS_plane),
           ROW(BX_CLASS_cyl),        ROW(BX_CLASS_cone),      ROW(BX_CLASS_sphere),  ROW(BX_CLASS_torus),
           ROW(BX_CLASS_bsurf),      ROW(BX_CLASS_offset),    ROW(BX_CLASS_fsurf),   ROW(BX_CLASS_swept),
           ROW(BX_CLASS_spun),       ROW(BX_CLASS_blendsf),   ROW(BX_CLASS_curve),   ROW(BX_CLASS_line),
           ROW(BX_CLASS_circle),     ROW(BX_CLASS_ellipse),   ROW(BX_CLASS_bcurve),  ROW(BX_CLASS_icurve),
           ROW(BX_CLASS_fcurve),     ROW(BX_CLASS_spcurve),   ROW(BX_CLASS_trcurve), ROW(BX_CLASS_cpcurve),
           ROW(BX_CLASS_point),      ROW(BX_CLASS_partition), ROW(BX_CLASS_mark),    ROW(BX_CLASS_pmark),
           ROW(KYM_CLASS_plate),     ROW(KYM_CLASS_joint),    ROW(KYM_CLASS_feat),   ROW(KYM_CLASS_attdef),
           ROW(BX_CLASS_null),       ROW(KYM_CLASS_cref),     ROW(BX_CLASS_mesh),    ROW(BX_CLASS_pline),
           ROW(BX_CLASS_mtopol),     ROW(BX_CLASS_mfacet),    ROW(BX_CLASS_mfin),    ROW(BX_CLASS_mvertex),
           ROW(BX_CLASS_mfin_index), ROW(KYM_CLASS_hole)},
      BX_CLASS_null);
#undef ROW
  return table;
}

}  // namespace VOVERAD019
