#include "kernel/model/Records.h"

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

namespace {

struct ClassAnswer {
  int operator()(const std::monostate&) const { return BX_CLASS_null; }
  int operator()(const Body&) const { return BX_CLASS_body; }
  int operator()(const Region&) const { return BX_CLASS_region; }
  int operator()(const Shell&) const { return BX_CLASS_shell; }
  int operator()(const Face&) const { return BX_CLASS_face; }
  int operator()(const Loop&) const { return BX_CLASS_loop; }
  int operator()(const Fin&) const { return BX_CLASS_fin; }
  int operator()(const Edge&) const { return BX_CLASS_edge; }
  int operator()(const Vertex&) const { return BX_CLASS_vertex; }
  int operator()(const Geometry& geometry) const { return std::visit(*this, geometry.value); }
  int operator()(const Vec3&) const { return BX_CLASS_point; }
  int operator()(const CurvePtr& curve) const { return curve->Class(); }
  int operator()(const SurfacePtr& surface) const { return surface->Class(); }
  int operator()(const TransformItem&) const { return BX_CLASS_transf; }
  int operator()(const AppItem&) const { return BX_CLASS_appitem; }
  int operator()(const Group&) const { return BX_CLASS_group; }
  int operator()(const Membership&) const { return BX_CLASS_null; }  // never seen from outside
  int operator()(const Attribute&) const { return BX_CLASS_attrib; }
};

}  // namespace

int ClassOf(const Record& record) { return std::visit(ClassAnswer{}, record); }

}  // namespace kernel
