/*
 * Decides which entity classes count as kinds of another, and finds attribute definitions and
 * their fields; MaySitOn rests on IsSubclass, so a definition that names a general class also
 * admits those below it.
 */
#include "kernel/model/Definitions.h"

#include <algorithm>

#include "kernel/model/Model.h"

namespace kernel {

bool IsSubclass(int cls, int of) {
  if (cls == of) return true;
  // Rests on the numeric order of the class constants; a curve or surface class outside these
  // ranges has to be named singly, as pline and mesh are.
  const bool isCurve =
      cls == BX_CLASS_curve || (cls >= BX_CLASS_line && cls <= BX_CLASS_trcurve) || cls == BX_CLASS_pline;
  const bool isSurface =
      cls == BX_CLASS_surf || (cls >= BX_CLASS_plane && cls <= BX_CLASS_fsurf) || cls == BX_CLASS_mesh;
  switch (of) {
    case BX_CLASS_curve:
      return isCurve;
    case BX_CLASS_surf:
      return isSurface;
    case BX_CLASS_geom:
      return isCurve || isSurface || cls == BX_CLASS_point;
    case BX_CLASS_topol:
      return cls >= BX_CLASS_vertex && cls <= BX_CLASS_region && cls != BX_CLASS_instance && cls != BX_CLASS_assembly;
    case BX_CLASS_part:
      return cls == BX_CLASS_body || cls == BX_CLASS_assembly;
    // Other classes match only themselves, which the first test has settled.
    default:
      return false;
  }
}

bool Definition::MaySitOn(int ownerClass) const {
  return std::ranges::any_of(owners, [&](int owner) { return IsSubclass(ownerClass, owner); });
}

int Definition::FieldNamed(const std::string& name) const {
  const auto found = std::ranges::find(fieldNames, name);
  return found == fieldNames.end() ? -1 : static_cast<int>(found - fieldNames.begin());
}

Definition* Definitions::Find(std::string_view name) {
  // The map ascends by tag, so of two definitions with one name the lower tag is found.
  const auto found =
      std::ranges::find(byTag_, name, [](const auto& entry) -> std::string_view { return entry.second.name; });
  return found == byTag_.end() ? nullptr : &found->second;
}

Definition& Definitions::Get(int tag) {
  if (Definition* found = Find(tag)) return *found;
  throw Refusal{BX::Error::WrongEntity};
}

}  // namespace kernel
