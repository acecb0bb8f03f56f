/*
 * Rebuilds a tangled net in a fixed order: cuts it into pieces, finds which faces end at each,
 * joins and places them, then remakes the faces. When it answers false, the net may already be
 * partly changed.
 */
#include "toolkit/change/building/Untangling.h"

#include "kernel/topology/Net.h"
#include "toolkit/change/building/tangle/Pieces.h"
#include "toolkit/change/reading/Joining.h"

namespace toolkit {

using namespace kernel;

bool Untangle(Net& net, const Box& way, const std::function<bool(int, int)>& mayBeOne) {
  try {
    const Around before(net);
    const Tangle tangle(net, way, mayBeOne);
    Corners corners(net, tangle.Near());
    auto [pieces, calm] = CutIntoPieces(tangle, net, corners);
    FindUses(tangle, pieces);
    JoinPieces(pieces, corners);
    PlaceCorners(pieces, corners);
    // Calm edges join only here: they keep their old uses, but the remade faces need their fins.
    pieces.insert(pieces.end(), calm.begin(), calm.end());
    if (!RemakeFaces(net, tangle, pieces)) return false;
    DropOldCorners(net, before);
    return true;
  } catch (const Refusal&) {  // edges that close no loop
    return false;
  }
}

}  // namespace toolkit
