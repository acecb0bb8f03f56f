/*
 * Creates a bond that gives a spline the direction of a line or a circle. If a vertex of the
 * circle is named, a helper line along the tangent there takes the circle's place: the main bond
 * joins spline and line, one further bond ties the line to the circle and another to the vertex.
 * Help data is split between the bonds accordingly, and the caller has to add the construction
 * bonds for the helper line to be held.
 */
#include "solver/dimsys/EqualDirectionBond.h"

#include "adaptors/kernel/BXUtils.h"
#include "solver/geometry/GLine.h"
#include "solver/geometry/Geometry.h"

namespace VOVERAD019 {
namespace {

// The tangent of a circular edge at one of its vertices, null when the kernel cannot tell.
GLine* MakeTangentLine(DimSys& dimSys, const Geometry& circle, const Geometry& vertex) {
  Vec position;
  Dir direction;
  if (!BXUtils().EdgeGetTangentAtVertex(circle.GetEntityTag(), vertex.GetEntityTag(), direction, &position))
    return nullptr;
  return GLine::Create(dimSys, position, direction, circle.GetXform());
}

}  // namespace

EqualDirectionBond* EqualDirectionBond::Create(DimSys& dimSys, const std::vector<GeometryBase*>& geometries,
                                               Geometry* helpPoint, Geometry* circleVertex) {
  GeometryBase* spline = FindGNodeOfGType(geometries, DimSysGTypeSplineCurve);
  // A circle that is not a Geometry becomes null here. It still passes the next test, which looks
  // at types alone, but cannot be combined with a vertex.
  auto* circle = dynamic_cast<Geometry*>(FindGNodeOfGType(geometries, DimSysGTypeCircle));
  if (!spline || (!FindGNodeOfGType(geometries, DimSysGTypeLine) && !FindGNodeOfGType(geometries, DimSysGTypeCircle)))
    return nullptr;

  GLine* tangent = nullptr;
  if (circleVertex) {
    tangent = circle ? MakeTangentLine(dimSys, *circle, *circleVertex) : nullptr;
    // Gives up rather than fall back to the circle itself, and does so before the main bond
    // exists.
    if (!tangent) return nullptr;
  }
  auto* bond = new EqualDirectionBond(dimSys, DimSysDTypeEqualDirection,
                                      NodesOf(tangent ? std::vector<GeometryBase*>{spline, tangent} : geometries));
  if (tangent) {
    bond->tangentBond_ = TypedBond::Create(dimSys, DimSysDTypeTangent, circle, tangent);
    bond->lineCoincidentBond_ = TypedBond::Create(dimSys, DimSysDTypeCoincident, circleVertex, tangent);
  }
  if (helpPoint) bond->helpPoint_ = HelpPointConstruction::Make(*bond, spline, helpPoint);
  return bond;
}

EqualDirectionBond::~EqualDirectionBond() = default;

std::string EqualDirectionBond::ToString() const { return "EqualDirectionBond"; }

void EqualDirectionBond::SetHelpData(const HelpDataMap& helpData, bool clearFirst) {
  // Without a tangent bond the main bond holds the geometries themselves, so the base class can
  // take the whole map.
  if (!tangentBond_) return TypedBond::SetHelpData(helpData, clearFirst);
  for (const auto& [geometry, data] : helpData) {
    DimSysGType type;
    if (!geometry->GetGType(type)) continue;
    if (type == DimSysGTypeSplineCurve) TypedBond::SetHelpData(geometry, data);
    // The circle is not part of the main bond in this case, so its data goes to the bond that does
    // hold it. Entries of types other than spline and circle are passed over.
    if (type == DimSysGTypeCircle) tangentBond_->SetHelpData(geometry, data);
  }
}

std::vector<Bond*> EqualDirectionBond::GetConstructionBonds() const {
  std::vector<Bond*> bonds;
  helpPoint_.AppendTo(bonds);
  // Create sets both pointers together, so testing one is enough.
  if (tangentBond_) bonds.insert(bonds.end(), {tangentBond_, lineCoincidentBond_});
  return bonds;
}

}  // namespace VOVERAD019
