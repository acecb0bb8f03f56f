#pragma once

#include "adaptors/kernel/KernelTag.h"

namespace VOVERAD019 {

// Orders of kernel entities that a copy of the model, or the same model read again, gives as well: tags differ there.
// They ask the kernel at every step. Where the tag will do, use the tag.

// By the kernel's identifiers; entities of different bodies may share one.
struct EntityLessThanById {
  bool operator()(KernelTag a, KernelTag b) const;
};

class RefEntityLessThan {
 public:
  // With a geometry mode, entities are ordered by class and shape, otherwise by identifier. With the flag, what is
  // still equal is told apart by identifier, body and tag, and directions count with their sense.
  RefEntityLessThan(int geometryMode, bool flag) : comparesGeometry_(geometryMode != 0), breaksTies_(flag) {}

  bool operator()(KernelTag a, KernelTag b) const { return CompareEntities(a, b) < 0; }
  // Negative, 0 or positive. A dead entity comes before a live one.
  int CompareEntities(KernelTag a, KernelTag b) const;

 private:
  int CompareShapes(KernelTag a, KernelTag b) const;
  int CompareFaces(KernelTag a, KernelTag b) const;
  int CompareEdges(KernelTag a, KernelTag b) const;
  int CompareEdgeCurves(KernelTag a, KernelTag b) const;
  int CompareVertices(KernelTag a, KernelTag b) const;
  int CompareGeometries(KernelTag a, KernelTag b) const;
  // Both lists are as long, and are put in this order.
  int CompareSorted(KernelTags& a, KernelTags& b, int (RefEntityLessThan::*compare)(KernelTag, KernelTag) const) const;

  bool comparesGeometry_;
  bool breaksTies_;
};

}  // namespace VOVERAD019
