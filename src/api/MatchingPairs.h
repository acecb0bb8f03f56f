#pragma once

#include <vector>

#include "host/Names.h"

namespace VOVERAD019 {

class Mirror;
class Reference;
class Relation;

// The entities between which a relation holds, side by side, each as its tag and that of its instance. Relations that
// are told for whole references alone, and none, answer false. The flag asks of tangency only that the surfaces touch.
bool GetPairsThatSatisfyRelation(const Relation* relation, int& count, QOR::Array<QOR::Array<int>>& first,
                                 QOR::Array<QOR::Array<int>>& second, bool plainTangency);

// The first references that two mirrors repeat at the same place. False, and no pair, when they are not built alike.
bool GetPairedMirrorReferences(const Mirror& first, const Mirror& second, std::vector<Reference*>& pair);

}  // namespace VOVERAD019
