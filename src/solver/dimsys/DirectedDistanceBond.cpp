/*
 * Creates a distance bond whose third geometry, if there is one, gives the direction, and extends
 * the base class's debug texts. The alignment shows up in the short text, the direction in the one
 * with geometries.
 */
#include "solver/dimsys/DirectedDistanceBond.h"

#include "solver/geometry/GeometryBase.h"

namespace VOVERAD019 {

DirectedDistanceBond* DirectedDistanceBond::Create(DimSys& dimSys, DimSysDType type,
                                                   const std::vector<GeometryBase*>& geometries, double value) {
  return new DirectedDistanceBond(dimSys, type, NodesOf(geometries), value);
}

DirectedDistanceBond::~DirectedDistanceBond() = default;

std::string DirectedDistanceBond::ToString() const {
  const char* tag = alignment_ == NotSpecified  ? "(NS)"
                    : alignment_ == Aligned     ? "(Align)"
                    : alignment_ == AntiAligned ? "(Anti)"
                                                : "(?)";
  // The setter takes a plain int, so a number without an enumerator, such as 1, ends up as the
  // question mark.
  return TypedBond::ToString() + tag;
}

std::string DirectedDistanceBond::ToStringWithGeometries() const {
  std::string text = TypedBond::ToStringWithGeometries();
  if (const GeometryBase* direction = GetDirectionGeometry())
    text.insert(text.size() - 1, " and " + direction->ToString());
  return text;
}

GeometryBase* DirectedDistanceBond::GetDirectionGeometry() const {
  return GetGeoms().size() == 3 ? GetGeom(2) : nullptr;
}

}  // namespace VOVERAD019
