// A change that ends just as something has shrunk to nothing. A sheet may only lose what reaches from rim to rim.
#include "toolkit/change/placing/Collapse.h"
#include "toolkit/change/ways/Ways.h"

namespace toolkit {

using namespace kernel;

bool EndAtNothing(Case& change) {
  Shape& shape = change.shape;
  if (TheModel().Get<Body>(shape.before.body).type != BX::BodyType::Solid) {
    const auto isOpen = [&](int edge) {
      const auto [left, right] = shape.Sides()[edge];
      return left < 0 || right < 0;
    };
    if (change.task.options.growingFaces == KYM::GrowingFaces::Fail ||
        !std::ranges::all_of(change.faults.shrunkEdges, isOpen)) {
      return false;
    }
  }
  shape.ReadAround(change.faults.EdgesAmiss());
  Net placed = shape.wished;
  Placement placement(shape.before, placed, shape.motions, change.task.guide, &change.search.meetings);
  placement.Run();
  return Collapse(placement, placed) && change.builder.Finish({std::move(placed)}, {});
}

// What would become one face with what it comes to lie beside keeps an edge there.
bool EndApart(Case& change) { return !change.task.options.mergesFaces && EndAtNothing(change); }

}  // namespace toolkit
