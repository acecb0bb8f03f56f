/*
 * Holds one edge of a loop with its ends, sense and type, and adds nothing to the library itself.
 * Its loop and index are set later, when a LoopNode takes it in.
 */
#include "solver/nodes/LoopEdgeNode.h"

#include "solver/geometry/GeometryBase.h"

namespace VOVERAD019 {

LoopEdgeNode* LoopEdgeNode::Create(DimSys& dimSys, GeometryBase* edge, GeometryBase* start, GeometryBase* end,
                                   bool sense, DimSysLoopEdgeType type) {
  return new LoopEdgeNode(dimSys, edge, start, end, sense, type);
}

LoopEdgeNode* LoopEdgeNode::Create(DimSys& dimSys, GeometryBase* edge) {
  return Create(dimSys, edge, nullptr, nullptr, true, DimSysLoopEdgeTypeClosed);
}

LoopEdgeNode::LoopEdgeNode(DimSys& dimSys, GeometryBase* edge, GeometryBase* start, GeometryBase* end, bool sense,
                           DimSysLoopEdgeType type)
    : Node(dimSys), edge_(edge), start_(start), end_(end), sense_(sense), type_(type) {
  // The edge may be null; otherwise its geometry learns of this node here.
  if (edge) edge->SetLoopEdgeNode(this);
}

LoopEdgeNode::~LoopEdgeNode() = default;

bool LoopEdgeNode::AddToQuaSen() { return true; }

}  // namespace VOVERAD019
