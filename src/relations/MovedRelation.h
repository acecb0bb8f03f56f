#pragma once

namespace VOVERAD019 {

class Reference;
class Relation;

// The relation goes on about the new reference as it did about the old one: by its axis, say. Only where both name the
// same: otherwise what is said of that end alone is dropped. False when the relation does not fit there.
bool MoveRelation(Relation& relation, Reference* from, Reference* to, bool isIdentical = true);

}  // namespace VOVERAD019
