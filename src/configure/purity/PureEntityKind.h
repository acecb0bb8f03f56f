#pragma once

namespace VOVERAD019 {

class Interaction;

// What decides on the connections that an entity can have.
struct PureEntityKind {
  PureEntityKind(Interaction& interaction, int entity);

  bool HasConnections() const {
    return isFace || isProfileEdge || isSketchEdge || isWireVertex || isPatternMember || isClassHead ||
           hasControlPoints || hasInterpolationPoints;
  }

  bool isFace = false;
  bool isProfileEdge = false;
  bool isSketchEdge = false;
  bool isWireVertex = false;  // of a profile or sketch
  bool isPatternMember = false;
  bool isClassHead = false;
  bool hasControlPoints = false;
  bool hasInterpolationPoints = false;
};

}  // namespace VOVERAD019
