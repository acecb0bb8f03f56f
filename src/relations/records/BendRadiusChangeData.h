#pragma once

namespace VOVERAD019 {

class Relation;

// A relation that gives a bend a new radius.
struct BendRadiusChangeData {
  int connector = 0;
  Relation* relation = nullptr;
  bool isInner = false;        // of the bend's inner side
  bool isNewRelation = false;  // the one that is being made
};

}  // namespace VOVERAD019
