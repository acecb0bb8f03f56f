// What goes on over the bends of a sheet.
#pragma once

#include <optional>
#include <set>
#include <vector>

#include "toolkit/change/building/Made.h"
#include "toolkit/change/passing/Passing.h"
#include "toolkit/change/placing/Placement.h"
#include "toolkit/change/reading/Shape.h"

namespace toolkit {

// Whether the other side of a sheet turns about the same axis. That of a fillet does not.
bool IsBend(const Net& net, int face);

// Bends that would tear their plate: a corner has no place any more where one that goes along ends within a side of the
// plate, which stays.
std::set<int> FindBendsWithoutRelief(const Shape& shape, const Faults& faults);

// Whether one side of a plate has passed the other one: what its bends carry would hang on nothing.
bool UseUpAPlate(const Shape& shape, const Passings& passings);

// Whether a side goes straight on where it had turned into a bend, as when a cut-out across that is cut shorter.
bool RunPastABend(const Shape& shape, const Net& cut);

// A hole whose walls run one way from side to side. Where it comes to bends, grows over them or leaves them, it is
// taken out of the body and cut anew.
struct SheetHole {
  std::set<int> walls;
  kernel::Vec3 way;
  bool partsPlates = false;  // it has cut through one, or run over its edge
};

// That to which a wall belongs, whatever its outline, where it leads through a side with such a normal.
std::optional<SheetHole> FindHoleThrough(Shape& shape, int wall, const kernel::Vec3& normal);

// Those to which changed faces belong. None where one of these belongs to no such hole, or no side goes on anywhere.
std::vector<SheetHole> FindChangedHoles(Shape& shape);
// Those that stand still while a bend comes to them, or leaves them.
std::vector<SheetHole> FindHolesInTheWay(Shape& shape, const std::set<int>& passed);

// Such a hole, or what stands out as one would be cut, from a lid to another one: as it was, or as it is wished. The
// lids are the last two faces, the lower one first. None where its walls don't go round.
std::optional<Net> HollowAsItWas(const Shape& shape, const SheetHole& hole, const kernel::Interval& heights);
std::optional<Net> HollowAsWished(const Shape& shape, const SheetHole& hole, const kernel::Interval& heights);

// The edges and vertices of a body that was cut: what lies between the same faces as before is the same.
void NameAsBefore(const Shape& shape, Net& body);

// Cuts them where they are wished, through what their sides have gone on into. The body stands without them. None
// where they don't lead through the sheet all round.
std::optional<Made> CutAnew(const Shape& shape, const std::vector<SheetHole>& holes, Net body);

}  // namespace toolkit
