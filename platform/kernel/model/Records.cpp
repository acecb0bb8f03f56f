#include "kernel/model/Records.h"

#include <iterator>

namespace kernel {

// A face with its loops, fins and edges is what one step of a drag saves.
static_assert(sizeof(Record) <= 128);

const Entity* HeadOf(const Record& record) {
  return std::visit(
      []<class T>(const T& own) -> const Entity* {
        if constexpr (std::is_same_v<T, std::monostate>) {
          return nullptr;
        } else {
          return &own;
        }
      },
      record);
}

int ClassOf(const Record& record) {
  if (const auto* const geometry = std::get_if<Geometry>(&record)) {
    if (const auto* const curve = std::get_if<CurvePtr>(&geometry->value)) return (*curve)->Class();
    if (const auto* const surface = std::get_if<SurfacePtr>(&geometry->value)) return (*surface)->Class();
    return BX_CLASS_point;
  }
  // In the order of the records. Nobody outside sees memberships.
  static constexpr int classes[] = {BX_CLASS_null,   BX_CLASS_body, BX_CLASS_region, BX_CLASS_shell,
                                    BX_CLASS_face,   BX_CLASS_loop, BX_CLASS_fin,    BX_CLASS_edge,
                                    BX_CLASS_vertex, BX_CLASS_null, BX_CLASS_transf, BX_CLASS_appitem,
                                    BX_CLASS_group,  BX_CLASS_null, BX_CLASS_attrib};
  static_assert(std::size(classes) == std::variant_size_v<Record>);
  return classes[record.index()];
}

}  // namespace kernel
